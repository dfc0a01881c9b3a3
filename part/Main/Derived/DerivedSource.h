#pragma once

#include <vector>

#include "gz/GZxBorrowedDocument.h"
#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/Topology.h"

class GZxRenderingStyle;
class KVxPartDoc;
class QNxDerivedCollector;
class QNxPart;
class UFRxInstance;

// A body on its way from its source into a part that is derived from it.
struct SourceBody {
  uint32_t id;                      // its node id there
  int type;                         // OWx::BodyType
  WrgMatrix3d place;                // in the derived part
  zox::TopologyPtr shape;           // as it is there, with the colours that its faces show
  UloRef<GZxRenderingStyle> color;  // of the whole body; null for that of the part
};

// What something was derived from. Its file is opened when need be, and closed again.
class DerivedSource {
 public:
  explicit DerivedSource(const QNxDerivedCollector& link);

  const UloRef<QNxPart>& Part() const { return part_; }  // null when it can't be found
  // Of the bodies those that the user wants.
  HWxResult Take(std::vector<SourceBody>& bodies) const;

  static UloRef<UFRxInstance> FileOf(const QNxDerivedCollector& link);

  // A number that tells whether the bodies of a part look as before. The file of a part has it, too, so that nobody
  // needs to open it; 0 when it is not known.
  static uint64_t ShapeOf(const QNxDerivedCollector& link);
  static void RecordShape(KVxPartDoc* document);

 private:
  const QNxDerivedCollector& link_;
  GZxBorrowedDocument document_;
  UloRef<QNxPart> part_;
};

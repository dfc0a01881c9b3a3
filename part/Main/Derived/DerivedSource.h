#pragma once

#include <vector>

#include "Main/ShrinkWrap/ShrinkWrapOptions.h"
#include "gz/GZxBorrowedDocument.h"
#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/Topology.h"

class GZxRenderingStyle;
class QNxAssembly;
class QNxBody;
class QNxComponent;
class QNxDerivedCollector;
class QNxPart;
class QNxPassiveOccPath;
class QNxReal;
class UFRxInstance;
struct QNxPlacedPart;
struct UFRxShape;

// A body on its way from its source into a part that is derived from it.
struct SourceBody {
  UloRef<QNxBody> source;
  SourceKey key;                    // by which it is known there
  int type;                         // OWx::BodyType
  WrgMatrix3d place;                // in the derived part, unless its feature has one
  zox::TopologyPtr shape;           // as it is there, with the colours that its faces show
  UloRef<GZxRenderingStyle> color;  // of the whole body; null for that of the part
  bool isBox = false;               // round all that its part or assembly shows
  UloRef<QNxComponent> component = {};  // whose name it has; null for the part of the body
};

// The part or assembly that something was derived from. Its file is opened when need be, and closed again.
class DerivedSource {
 public:
  static constexpr uint32_t kSeveral = 0;  // ends the key of what stands for several bodies

  explicit DerivedSource(const QNxDerivedCollector& link);

  const UloRef<QNxComponent>& Component() const { return component_; }  // null when it can't be found
  // Takes those of the bodies that the user wants.
  HWxResult Take(std::vector<SourceBody>& bodies) const;
  // Whether a body of an assembly is gone only because a file is.
  bool LacksFileOf(const SourceKey& key) const;
  bool HasUsedUp(const SourceKey& key) const;  // a body of the part, for another one

  static UloRef<UFRxInstance> FileOf(const QNxDerivedCollector& link);
  static bool IsThere(const QNxDerivedCollector& link);  // its file is neither missing nor damaged
  // Copies of parameters of the source, which its scale names
  static std::vector<UloRef<QNxReal>> ParametersOf(const QNxDerivedCollector& link);
  // A number that tells whether the bodies look as before; 0 when it is not known.
  static uint64_t ShapeOf(const QNxDerivedCollector& link);
  static UFRxShape ShapeOfPart(const UloRef<QNxPart>& part);

 private:
  HWxResult TakeParts(const UloRef<QNxAssembly>& assembly, std::vector<SourceBody>& bodies) const;
  HWxResult TakeBox(const QNxPassiveOccPath& inner, const std::vector<QNxPlacedPart>& parts,
                    std::vector<SourceBody>& bodies) const;

  const QNxDerivedCollector& link_;
  GZxBorrowedDocument document_;
  UloRef<QNxComponent> component_;
};

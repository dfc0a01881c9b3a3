#pragma once

#include <cstdint>
#include <vector>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class QNxFeature;
class QNxFragment;
class QNxNode;
class QNxPlanarSketch;
class QNxSketch3d;
struct XTxFeatureTag;

// Questions about the features of a part, for those who have its nodes only.
class IFxFeatureUtils : public IFxInterface {
 public:
  static constexpr uint32_t kUnknown = 0xFFFFFFFF;

  virtual UloRef<QNxFeature> GetFeature(const UloRef<QNxNode>& node) = 0;
  virtual UloRef<QNxFeature> GetFeatureByTag(const UloRef<QNxFragment>& fragment, const XTxFeatureTag& tag) = 0;
  virtual bool IsTruncated(const UloRef<QNxNode>& node) = 0;  // stands below the end of the part
  virtual bool IsSuppressed(const UloRef<QNxNode>& node) = 0;
  // The sketches above the end of the part that show something in the active design view; appends.
  virtual void GetVisibleSketches(std::vector<UloRef<QNxPlanarSketch>>& sketches) = 0;
  virtual void GetVisibleSketches3d(std::vector<UloRef<QNxSketch3d>>& sketches) = 0;
  // The next update brings the body of a base feature in again.
  virtual void ReinitCache(const UloRef<QNxFeature>& feature) = 0;
  virtual uint32_t GetFeatureCount() = 0;
};

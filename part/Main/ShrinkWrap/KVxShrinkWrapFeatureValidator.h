#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "Main/ShrinkWrap/ShrinkWrapOptions.h"
#include "zo/simplify/SmallFeatures.h"

// Chooses small features that go: those of some types, within a window of sizes for each. Asked by several threads
// at once.
class KVxShrinkWrapFeatureValidator {
 public:
  using EFeatureType = zox::SmallFeature::EKind;

  // Both bounds are open. Without them any size will do.
  struct SizeWindow {
    double lower = 0, upper = 0;
    bool Contains(double size) const { return lower < size && size < upper; }
  };
  struct FilterFeatureInfo {
    EFeatureType type;
    std::optional<SizeWindow> window;
  };

  void SetFeatureInfo(EFeatureType type, const std::optional<SizeWindow>& window = {}) {
    infos_.push_back({type, window});
  }
  const std::vector<FilterFeatureInfo>& GetFeatureInfos() const { return infos_; }

  // Bosses never go, though they look alike.
  bool IsValidFeature(const zox::Topology& body, const zox::SmallFeature& feature) const;

 private:
  std::vector<FilterFeatureInfo> infos_;
};

// Sets the sizes that the options ask for. The windows are a little wider than the user's limits, and those of holes
// mean diameters.
void ApplySizeWindows(const ShrinkWrapOptions& options, KVxShrinkWrapFeatureValidator& validator);

// Lets only features through that are measured as the user's pick is: the first of IFxShrinkWrapUtil::EMeasured. Holes
// count as cuts when they are included.
void SetMeasureFilter(std::uint32_t kindBits, bool includeHoles, KVxShrinkWrapFeatureValidator& validator);

std::optional<KVxShrinkWrapFeatureValidator::SizeWindow> GetHoleWindow(const ShrinkWrapOptions& options);

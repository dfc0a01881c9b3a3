#pragma once

#include <cstdint>
#include <span>

#include "Main/ShrinkWrap/ShrinkWrapOptions.h"
#include "zo/SmallFeatures.h"

// Which small features of a body a shrink-wrap removes, by their kind and size. Asked by several threads at once.
class KVxShrinkWrapFeatureValidator {
 public:
  explicit KVxShrinkWrapFeatureValidator(const ShrinkWrapOptions& options) : options_(options) {}

  // The user keeps features that have one of these faces.
  bool IsValidFeature(const zox::Topology& body, const zox::SmallFeature& feature,
                      std::span<const zox::EntityId> kept = {}) const;
  // Holes and cuts that are to be closed all the same, by the length of their rims.
  bool IsPatched(const zox::Topology& body, const zox::SmallFeature& feature,
                 std::span<const zox::EntityId> kept = {}) const;
  // The same for an inner loop of a sheet.
  bool IsPatched(const zox::Topology& body, std::uint32_t loop) const;

 private:
  const ShrinkWrapOptions::Limit& LimitOf(zox::SmallFeature::EKind kind) const;

  const ShrinkWrapOptions& options_;
};

#pragma once

#include "yl/feature/FeatureRequest.h"

// The inputs that all patterns have: the features that they repeat.
class KVxPatternData : public InputModel {
 public:
  void Keys(YLxLine& line, bool creates) override;

 protected:
  explicit KVxPatternData(const UloRef<QNxPart>& part) : InputModel(part) {}

  // Between the model and the pattern; false when there is nothing to repeat.
  bool PassFeatures(FeatureStates& states);
  static void ShowDimensions(const FeatureStates& states);

  YLX_INPUT(QNxNodes, FeaturesToPattern, features_);
};

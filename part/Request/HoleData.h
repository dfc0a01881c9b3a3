#pragma once

#include <string>

#include "yl/feature/InputModel.h"

// What the command that makes holes starts from. Lengths are expressions.
class HoleData {
 public:
  explicit HoleData(const UloRef<QNxComponent>& component) : component_(component) {}
  virtual ~HoleData() = default;

  const UloRef<QNxComponent>& GetComponent() const { return component_; }
  // Lengths of this size in the units of the document
  void InitUnits(bool, double length);

  YLX_INPUT(UloRef<QNxFeature>, Feature, feature_);
  YLX_INPUT(std::wstring, HoleDiameter, diameter_);
  YLX_INPUT(std::wstring, HoleDepth, depth_);

 protected:
  HoleData(const HoleData&) = default;
  HoleData& operator=(const HoleData&) = default;

 private:
  UloRef<QNxComponent> component_;
};

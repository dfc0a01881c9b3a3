#pragma once

#include <vector>

// Chordal tolerances of the levels of detail that are saved, in order.
class TQxToleranceList {
 public:
  size_t Count() const { return tolerances_.size(); }
  double operator[](size_t at) const { return tolerances_[at]; }
  void Append(double tolerance) { tolerances_.push_back(tolerance); }
  void Clear() { tolerances_.clear(); }
  void SetToStandardTols() { tolerances_ = {1.0, 0.25, 0.0625}; }

  auto begin() const { return tolerances_.begin(); }
  auto end() const { return tolerances_.end(); }
  bool operator==(const TQxToleranceList&) const = default;

 private:
  std::vector<double> tolerances_;
};

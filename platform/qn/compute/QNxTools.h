#pragma once

#include <span>
#include <vector>

#include "qn/feature/QNxPattern.h"
#include "zo/body/NameLog.h"
#include "zo/details/Hole.h"

// A tool that a feature uses on a body, and that can be used elsewhere
struct QNxTool {
  UloRef<QNxBody> body;
  int operation;  // a QNxOperationEnum: joins or cuts
  zox::HoleTool tool;
  bool needsCheck = false;  // see LeaveSolid
};

// Finds the tools of features for a pattern that repeats them.
class QNxToolSearch {
 public:
  // The space is that in which they will be used, as seen from the place of the feature.
  QNxToolSearch(const UloRef<QNxPattern>& pattern, const BBox& space) : pattern_(pattern), space_(space) {}

  // Asks a feature. One without tools that serve elsewhere gives what it added to its bodies and removed from them.
  HWxResult Run(const UloRef<QNxFeature>& feature);
  const std::vector<QNxTool>& Found() const { return found_; }

  // For the features that are asked
  const BBox& Space() const { return space_; }
  void Add(QNxTool tool) { found_.push_back(std::move(tool)); }

 private:
  HWxResult AddChange(const UloRef<QNxFeature>& feature, const UloRef<QNxBody>& body);
  void KeepNames(const UloRef<QNxFeature>& feature, std::span<QNxTool> tools) const;
  zox::FeatureName Name() const { return zox::NameOfNode(pattern_->GetNodeId()); }

  UloRef<QNxPattern> pattern_;
  BBox space_;
  std::vector<QNxTool> found_;
};

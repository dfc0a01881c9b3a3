#pragma once

#include <span>
#include <vector>

#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxPattern.h"
#include "zo/body/NameLog.h"
#include "zo/details/Hole.h"

// The name that a face has in an occurrence, after the names of those that lead to it
zox::EntityName NameInCopy(std::span<const zox::FeatureName> names, zox::EntityName face);

// Whether a pattern fits a feature to the body in each place. Those of earlier releases do so with ribs, labels,
// drafts, fillets and chamfers; of all others they repeat what these changed in the first place.
QNxFeatureKind::EFollows FollowsIn(const UloRef<QNxPattern>& pattern, const UloRef<QNxFeature>& feature);

// A tool that a feature uses on a body, and that can be used elsewhere
struct QNxTool {
  UloRef<QNxBody> body;
  int operation;  // a QNxOperationEnum: joins, cuts or intersects
  zox::HoleTool tool;
  bool needsCheck = false;  // see LeaveSolid
  zox::TopologyPtr end{};   // the face at which it ends, if that makes it longer or shorter elsewhere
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
  void Add(QNxTool tool);
  // Adds what became of a body as tools that do the same.
  HWxResult AddChange(const UloRef<QNxBody>& body, const zox::TopologyPtr& before, const zox::TopologyPtr& after);

 private:
  void KeepNames(const UloRef<QNxFeature>& feature, std::span<QNxTool> tools) const;
  zox::FeatureName Name() const { return zox::NameOfNode(pattern_->GetNodeId()); }

  UloRef<QNxPattern> pattern_;
  BBox space_;
  std::vector<QNxTool> found_;
};

// What was done to edges and faces that a tool has made, such as a fillet or a draft. It changes the tool, for what it
// did in the first place depends on how much of the tool showed there.
class QNxFinish {
 public:
  static bool Is(const UloRef<QNxFeature>& feature, const UloRef<QNxPattern>& pattern);
  // With the tools of all features before it
  QNxFinish(const UloRef<QNxFeature>& feature, const std::vector<std::vector<QNxTool>>& all)
      : feature_(feature), all_(all) {}

  // False, and the tool stays, when others are concerned, too.
  bool Change(QNxTool& tool, const UloRef<QNxFeature>& maker) const;

 private:
  // Does it to a shape, as if that were the body.
  zox::TopologyPtr Finished(const QNxTool& tool, const zox::TopologyPtr& shape) const;
  bool IsAll(const QNxTool& tool, const UloRef<QNxFeature>& maker, const zox::TopologyPtr& finished) const;
  bool IsOfOthers(const QNxTool& tool, const zox::TopologyPtr& finished) const;

  UloRef<QNxFeature> feature_;
  const std::vector<std::vector<QNxTool>>& all_;
};

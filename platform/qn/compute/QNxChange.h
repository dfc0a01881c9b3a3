#pragma once

#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "qn/compute/QNxTools.h"

// What a feature has changed in its own place, as tools that do the same elsewhere. That is right where the body looks
// alike; where something is in the way or missing, the tools show more or less of their faces.
class QNxChange {
 public:
  using Shapes = std::vector<std::pair<UloRef<QNxBody>, zox::TopologyPtr>>;
  static zox::TopologyPtr& ShapeOf(const UloRef<QNxBody>& body, Shapes& shapes);

  // It has no tools when they don't serve even there. `beside` are those of a feature whose copies it changes, too.
  QNxChange(const UloRef<QNxFeature>& feature, const std::vector<QNxTool>& tools,
            const std::vector<QNxTool>& beside = {});

  const UloRef<QNxFeature>& Feature() const { return feature_; }
  const std::vector<QNxTool>& Tools() const { return tools_; }

  // What is to be seen of faces in the shapes, by name
  using Areas = std::vector<std::pair<UloRef<QNxBody>, std::unordered_map<zox::EntityName, double>>>;
  Areas See(const Shapes& shapes) const;
  // Whether so much is to be seen of the new faces of the copy with these names as of the original's
  bool IsWhole(const Areas& before, const Areas& after, std::span<const zox::FeatureName> names) const;

  bool Meets(const WrgMatrix3d& one, const WrgMatrix3d& other) const;  // whether two copies touch or overlap
  Shapes Without(Shapes shapes) const;                                 // the bodies as if the feature had not been

 private:
  UloRef<QNxFeature> feature_;
  std::vector<QNxTool> tools_, beside_;
  std::vector<BBox> boxes_;  // of the tools
  Areas before_, after_;     // in its own place
  Areas first_;              // the same when its tools are used there like a copy
};

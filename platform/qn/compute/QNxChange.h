#pragma once

#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "qn/compute/QNxOccurrences.h"
#include "qn/compute/QNxTools.h"

// What a feature has changed in its own place, as tools that do the same elsewhere. That is right where the body looks
// alike; where something is in the way or missing, the tools show more or less of their faces.
class QNxChange {
 public:
  using Shapes = std::vector<std::pair<UloRef<QNxBody>, zox::TopologyPtr>>;
  static zox::TopologyPtr& ShapeOf(const UloRef<QNxBody>& body, Shapes& shapes);

  // It has no tools when those that are given don't serve even there. The place is that to which its body was moved;
  // `beside` are the tools of a feature whose copies it changes, too.
  QNxChange(const UloRef<QNxFeature>& feature, const std::vector<QNxTool>& tools, const WrgMatrix3d& place,
            const std::vector<QNxTool>& beside = {});
  // What it changed elsewhere, as seen from its own place
  QNxChange(const UloRef<QNxFeature>& feature, const std::vector<QNxTool>& tools, const Shapes& before,
            const Shapes& after, const WrgMatrix3d& place, const std::vector<QNxTool>& beside);

  const UloRef<QNxFeature>& Feature() const { return feature_; }
  const std::vector<QNxTool>& Tools() const { return tools_; }

  // What is to be seen of faces in the shapes, by name
  using Areas = std::vector<std::pair<UloRef<QNxBody>, std::unordered_map<zox::EntityName, double>>>;
  Areas See(const Shapes& shapes) const;
  // Whether so much is to be seen of the new faces of the copy with these names as of the original's, and as much has
  // gone from those on which it stands
  bool IsWhole(const Areas& before, const Areas& after, std::span<const zox::FeatureName> names) const;

  // Gives the faces that copies have changed the names that they had before, as the feature left them to its own: a
  // tool brings others.
  void KeepNames(std::span<const QNxOccurrences::Copy> copies, const Shapes& before, Shapes& after) const;

  bool Meets(const WrgMatrix3d& one, const WrgMatrix3d& other) const;  // whether two copies touch or overlap
  bool MeetsFirst(const WrgMatrix3d& copy) const { return Meets(copy, place_); }
  // Whether a copy is apart from the others and the original, with all that is changed there, too
  bool IsApart(const QNxOccurrences::Copy& copy, std::span<const QNxOccurrences::Copy> all) const;
  Shapes Without(Shapes shapes) const;  // the bodies as if the feature had not been

 private:
  void FindKept(const QNxTool& tool, const zox::Topology& before, const zox::Topology& after);
  static double AreaIn(const Areas& areas, const UloRef<QNxBody>& body, zox::EntityName face);

  UloRef<QNxFeature> feature_;
  std::vector<QNxTool> tools_, beside_;
  WrgMatrix3d place_;
  std::vector<BBox> boxes_, allBoxes_;                              // of the tools, and with those beside
  std::vector<std::pair<UloRef<QNxBody>, zox::EntityName>> faces_;  // of these, and all others that it changed there
  struct KeptFace {
    UloRef<QNxBody> body;
    zox::EntityName name;
    zox::TopologyPtr before, after;  // as a sheet
  };
  std::vector<KeptFace> kept_;
  Areas before_, after_;  // in its own place
  Areas first_;           // the same when its tools are used there like a copy
};

#pragma once

#include <NCollection_DataMap.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS_Edge.hxx>
#include <span>
#include <vector>

#include "zo/body/Topology.h"

namespace zox {

// Rounds that are no wider than their faces move: nothing is left of them, and the faces beside them meet in a sharp
// edge. Of a whole rim of such rounds only one edge remains, with a corner where there were two.
class LostRounds {
 public:
  LostRounds() = default;
  // Distances are those of all faces of the body.
  LostRounds(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances);

  bool AreKnown() const { return areKnown_; }  // false where they would leave anything else than an edge
  bool Hold(std::uint32_t face) const { return !lost_.empty() && lost_[face]; }
  std::vector<std::uint32_t> Without(std::span<const std::uint32_t> faces) const;

  bool IsPoint(const TopoDS_Edge& edge) const { return points_.Contains(edge); }  // between two others that now meet
  // The edge on the other side of a round, with which this one is now one; or null.
  TopoDS_Edge Across(const TopoDS_Edge& edge) const;
  std::uint32_t CornerOf(std::uint32_t vertex) const { return corners_.empty() ? vertex : corners_[vertex]; }

 private:
  bool Take(const Topology& body, std::uint32_t face, double distance);
  void Join(const Topology& body, const TopoDS_Edge& edge);

  bool areKnown_ = true;
  std::vector<bool> lost_;
  std::vector<std::uint32_t> corners_;
  TopTools_MapOfShape points_;
  NCollection_DataMap<TopoDS_Shape, TopoDS_Edge, TopTools_ShapeMapHasher> across_;
};

}  // namespace zox

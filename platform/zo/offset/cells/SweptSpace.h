#pragma once

#include <BRepAdaptor_Curve.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <Bnd_Box.hxx>
#include <array>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "zo/body/Topology.h"
#include "zo/offset/PlainSurface.h"

namespace zox {

// What the flat and round faces of a body pass over when they move along their normals, all outwards or all inwards.
// Sharp edges stay sharp.
class SweptSpace {
 public:
  struct Side {
    std::uint32_t face = kNoIndex;
    gp_Vec along, up, out;  // of the edge as the face has it, off the face, and away from it over the edge
  };
  struct Edge {
    std::uint32_t index = kNoIndex;
    Side first{}, second{};  // in its middle
    bool isFirstReversed = false;
    bool isSmooth = false;
    bool isRidge = false;          // over which the moved faces part; in a valley they run into each other
    bool isRound = false;          // a ridge beyond which they never meet again
    std::array<bool, 2> goesOn{};  // past its ends, for a neighbour there may move away
    BRepAdaptor_Curve curve{};
    Bnd_Box around{};
  };
  struct Corner {
    gp_Pnt point{};
    std::vector<std::uint32_t> faces{};
    std::vector<gp_Vec> ways{};      // of its edges, away from it
    bool isBend = false;             // an edge of it is sharp
    std::vector<gp_Pnt> meetings{};  // of any three of the moved faces
    double reach = 0;                // how far these are off
    // Faces that go on past the one at which they ended, for it has drawn back
    std::vector<std::pair<std::uint32_t, std::uint32_t>> passed{};
    // Its round ridges and its smooth edges: where they run to, and their faces
    using Ways = std::vector<std::pair<gp_Vec, std::array<std::uint32_t, 2>>>;
    Ways rounds{}, smooth{};
  };

  // Distances are those of all faces of the body. Throws when a face is neither flat nor round.
  SweptSpace(const Topology& body, IndexRange faces, std::span<const double> distances);

  bool Holds(const gp_Pnt& point) const;

  IndexRange Faces() const { return {first_, static_cast<std::uint32_t>(faces_.size())}; }
  const PlainSurface& SurfaceOf(std::uint32_t face) const { return faces_[face - first_].surface; }
  double DistanceOf(std::uint32_t face) const { return distances_[face]; }
  std::span<const Edge> Edges() const { return edges_; }
  std::span<const Corner> Corners() const { return corners_; }
  std::span<const std::uint32_t> SmoothNeighboursOf(std::uint32_t face) const { return faces_[face - first_].smooth; }
  const std::optional<gp_Pnt>& TipOf(std::uint32_t face) const { return faces_[face - first_].tip; }  // once moved
  bool Vanishes(std::uint32_t face) const { return SurfaceOf(face).Vanishes(DistanceOf(face)); }
  double Farthest() const { return farthest_; }
  bool Grows() const { return way_ > 0; }

  // Finds where the moved faces meet next to a point; false when they don't. Two of them meet in many places: what
  // counts is the nearest one, or the one that lies neither before nor behind the point in a direction.
  bool Meet(std::span<const std::uint32_t> faces, gp_Pnt& point, const gp_Vec& across = {}) const;
  Side SideAt(const Edge& edge, bool second, double share, gp_Pnt& point) const;

 private:
  struct Ridge {
    std::uint32_t next;  // the face over it
    std::size_t edge;    // its place among the edges
  };
  struct Face {
    PlainSurface surface;
    std::unique_ptr<BRepTopAdaptor_FClass2d> inside;
    std::optional<gp_Pnt> tip;  // of a moved cone
    Bnd_Box around;
    std::vector<Ridge> ridges;
    std::vector<std::uint32_t> smooth;  // its neighbours in which it goes on smoothly
  };

  double GrowthOf(std::uint32_t face) const { return way_ * distances_[face]; }
  double HeightOver(std::uint32_t face, const gp_Pnt& point) const { return way_ * SurfaceOf(face).HeightOf(point); }
  void AddEdges(const Topology& body, IndexRange faces);
  void AddCorners(const Topology& body);
  void AddMeetings(Corner& corner) const;
  // Whether a face that moves less cuts off, beside the ridge between them, what lies over this foot
  bool IsCutOff(const Ridge& by, const gp_Pnt& foot, const gp_Pnt& point) const;
  bool LiesOver(std::uint32_t face, const gp_Pnt& point) const;
  bool LiesBeside(const Edge& edge, const gp_Pnt& point) const;
  // Where a face vanishes, such as a round that is smaller than the wall, its smooth neighbours go on.
  bool LiesPast(const Edge& edge, const gp_Pnt& point) const;
  bool LiesBefore(const Corner& corner, const gp_Pnt& point) const;

  std::uint32_t first_;
  std::span<const double> distances_;
  double way_ = 1, farthest_ = 0;
  std::vector<Face> faces_;
  std::vector<Edge> edges_;
  std::vector<Corner> corners_;
};

}  // namespace zox

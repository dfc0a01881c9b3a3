#pragma once

#include <Geom_Curve.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Pln.hxx>
#include <vector>

#include "zo/body/Kernel.h"

namespace zox {

// A wire as something that goes along it finds it: legs one after the other, and how the way turns.
class Path {
 public:
  struct Leg {
    Handle(Geom_Curve) curve;  // runs forwards
    double from = 0, to = 0;
    EntityName name = 0;  // of the edge
  };
  // Directions that turn with the path, but not about it
  struct Frame {
    gp_Pnt point;
    gp_Vec along, side;  // of length 1, at right angles
  };

  struct Place {
    std::size_t leg;
    double parameter;
  };

  // Sets out from the end of the wire next to the point. A closed one begins at its place next to the point.
  Path(const Topology& wire, const gp_Pnt& beside);
  explicit Path(std::vector<Leg> legs);  // a piece of one

  const std::vector<Leg>& Legs() const { return legs_; }
  bool IsClosed() const { return isClosed_; }
  double Length() const { return lengths_.back(); }

  double TurnBefore(std::size_t leg) const;  // the angle there
  double SharpestTurn() const;               // pi: it runs back on itself

  const Frame& Start(std::size_t leg = 0) const { return frames_[leg].front(); }
  const Frame& End(std::size_t leg) const { return frames_[leg].back(); }
  Frame At(std::size_t leg, double parameter) const;
  double LengthAt(std::size_t leg, double parameter) const;  // from the start
  double ParameterAt(std::size_t leg, double length) const;  // from the start of the leg
  std::vector<Place> Through(const gp_Pln& plane) const;     // where it comes through the plane
  gp_Vec CurvatureAt(std::size_t leg, double parameter) const;

  TopoDS_Wire MakeWire(std::vector<TopoDS_Edge>& edges) const;  // with an edge for each leg

 private:
  void BeginAt(const gp_Pnt& point);
  void Measure();

  std::vector<Leg> legs_;
  bool isClosed_ = false;
  std::vector<std::vector<Frame>> frames_;  // of each leg, at even steps
  std::vector<double> lengths_{0};          // up to the start of each leg, and of all
};

}  // namespace zox

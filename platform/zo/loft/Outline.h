#pragma once

#include <Geom_Curve.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>
#include <gp_XY.hxx>
#include <vector>

#include "zo/body/Topology.h"

namespace zox {

// A part of a curve as a loft runs through it, from one parameter to the other: backwards when the first is the larger.
struct Stretch {
  Handle(Geom_Curve) curve;
  double from = 0, to = 0;
  std::uint32_t edge = kNoIndex;  // of the section's wire
  double length = 0;

  gp_Pnt At(double parameter) const { return curve->Value(parameter); }
  gp_Pnt Start() const { return At(from); }
  gp_Pnt End() const { return At(to); }
  gp_Vec WayAt(double parameter) const;  // of length 1
  double ParameterAt(double distance) const;
  // The distance from the start to the place that is nearest to the point
  double NearestTo(const gp_Pnt& point, double& gap) const;
  Handle(Geom_Curve) Trimmed() const;  // runs from the start to the end
};

// The two factors by which vectors add up to a third one that lies in their plane
gp_XY SharesOf(const gp_Vec& vector, const gp_Vec& u, const gp_Vec& v);

// A section of a loft: stretches, one after the other. The sides of the loft meet at the corners between them. Places
// are told by the length from the start.
class Outline {
 public:
  explicit Outline(const Topology& wire);

  const std::vector<Stretch>& Stretches() const { return stretches_; }
  bool IsClosed() const { return isClosed_; }
  // Whether it is one curve without a corner, which may begin anywhere.
  bool IsRound() const { return isRound_; }
  double Length() const;
  gp_Pnt Centre() const;
  // The normal of its plane, on the side of this way. A straight outline lies in the plane that is most across it.
  gp_Vec NormalTo(const gp_Vec& way) const;
  std::vector<gp_Pnt> Points(int count) const;  // at equal steps
  double PlaceOf(std::size_t corner) const;     // the length up to it; the number of stretches stands for the end
  gp_Pnt At(double place) const;                // also beyond the end of a closed one
  gp_Vec WayAt(double place) const;
  double NearestTo(const gp_Pnt& point, double& gap) const;
  bool IsSmoothAt(std::size_t corner) const;

  void Reverse();
  void StartAt(double place);        // only when it is closed
  std::size_t Divide(double place);  // makes a corner, and answers its number

 private:
  std::size_t Locate(double& place) const;  // the stretch; the place becomes the distance from its start

  std::vector<Stretch> stretches_;
  bool isClosed_;
  bool isRound_ = false;
};

}  // namespace zox

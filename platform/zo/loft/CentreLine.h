#pragma once

#include <array>
#include <gp_Ax3.hxx>
#include <vector>

#include "hwx/HWxResult.h"
#include "zo/loft/Band.h"

namespace zox {

// A line along which a loft runs. Frames go with it that don't turn about it by themselves. Places are lengths from the
// first section.
class CentreLine {
 public:
  explicit CentreLine(const Topology& wire) : line_(wire) {}

  // A plane that the line has to cut, or a point that it may pass: then there is no normal
  struct Stand {
    gp_Pnt centre;
    gp_Vec normal;
  };
  HWxResult StandOn(const std::vector<Stand>& stands, bool isClosed);

  const std::vector<double>& Places() const { return places_; }  // of a closed loft the first section once more
  gp_Pnt At(double place) const { return line_.At(start_ + place); }
  gp_Vec WayAt(double place) const { return line_.WayAt(start_ + place); }
  double NearestTo(const gp_Pnt& point) const;  // the place of the line next to the point
  gp_Ax3 FrameAt(double place) const;           // its main direction is that of the line

 private:
  Outline line_;
  double start_ = 0;
  std::vector<double> places_;
  std::vector<gp_Ax3> frames_;  // at equal steps
};

}  // namespace zox

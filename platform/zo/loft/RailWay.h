#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "zo/loft/Outline.h"

namespace zox {

// A line that leads through the sections of a loft, told by the places at which these are. Between two sections it
// moves on evenly.
class RailWay {
 public:
  explicit RailWay(const Topology& wire) : line_(wire) {}

  // Fits the line to points of which each lies on a section; a closed way goes on to the first one. Refuses those that
  // aren't passed in order.
  HWxResult PassThrough(const std::vector<gp_Pnt>& points, const std::vector<double>& places, bool isClosed);

  gp_Pnt At(double place) const { return line_.At(LengthAt(place).value); }
  gp_Vec SlopeAt(double place) const;

 private:
  struct Length {
    double value, slope;
  };
  // How far along the line a place of the loft lies, and how fast that grows
  Length LengthAt(double place) const;

  Outline line_;
  // Places of the sections in the loft, the lengths along the line up to them, and the slopes of these
  std::vector<double> places_, lengths_, slopes_;
};

}  // namespace zox

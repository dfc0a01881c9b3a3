#pragma once

#include <gp_XY.hxx>
#include <vector>

#include "hwx/HWxResult.h"
#include "zo/loft/Band.h"
#include "zo/loft/CentreLine.h"
#include "zo/loft/Takeoff.h"

namespace zox {

// Finds the sides of a loft that runs along a line. It computes them in frames that go with the line, so that the
// sections turn into each other as if it were straight.
class LineRun {
 public:
  // The takeoffs are those of the first and the last section; an end without one is free.
  LineRun(const CentreLine& line, const std::vector<Band>& bands, const std::array<Takeoff, 2>& takeoffs,
          bool isClosed);

  // The area that the outline is to enclose at a place of the line
  struct Area {
    double place = 0, area = 0;
    bool isFactor = false;  // of the area that it has by itself
  };
  // Widens or narrows the outlines so that they enclose these areas. At the other sections they stay as they are.
  HWxResult SetAreas(const std::vector<Area>& areas);
  double AreaAt(double place, bool isNatural) const;

  std::vector<Row> RowsAt(double place) const;  // of each band
  void Span(std::vector<Band>& bands) const;

 private:
  struct Frame {
    gp_Pnt origin;
    std::array<gp_Vec, 3> axes;
  };
  struct Enclosed {
    double area = 0;
    gp_XY centre;
  };
  Frame FrameAt(double place) const;
  Row ToFrame(const Row& row, double place) const;
  Row ToSpace(const Row& row, double place) const;
  RowSpline FindTurns() const;
  std::vector<Row> LocalEnd(const std::vector<Row>& takeoff, const Row& row, bool isLast) const;
  Enclosed EnclosedAt(double place) const;
  int QuarterTurns() const;

  const CentreLine& line_;
  const std::vector<Band>& bands_;
  const std::array<Takeoff, 2>& takeoffs_;
  bool isClosed_;
  RowSpline turns_;               // of the frames about the line, so that the sections don't turn in them
  std::vector<RowSpline> local_;  // of each band, in the frames
  RowSpline widths_;              // how much wider the outlines are than by themselves; none: not at all
};

}  // namespace zox

/*
 * Decides by parity whether a point is in a solid: a line from inside crosses the skin an odd
 * number of times. Several slanted lines vote, since one may graze an edge.
 */
#include "zo/body/Inside.h"

#include <Standard_Failure.hxx>
#include <gp_Lin.hxx>

#include "zo/body/ExactBox.h"

namespace zox {

Inside::Inside(const TopoDS_Shape& solid) : box_(BoxOf(solid)), crossings_(solid) {}

bool Inside::Ask(const gp_Pnt& point, int most) {
  if (!box_.Contains({point.X(), point.Y(), point.Z()})) return false;
  int votes = 0, voters = 0;
  for (const gp_Dir& way : {gp_Dir(0.31, 0.52, 0.79), gp_Dir(-0.83, 0.21, 0.36), gp_Dir(0.17, -0.91, -0.28),
                            gp_Dir(-0.47, -0.38, 0.8), gp_Dir(0.62, 0.26, -0.74)}) {
    try {
      votes += crossings_.Count({point, way}) % 2;
    } catch (const Standard_Failure&) {
      // A failed line casts no vote; the next direction takes its place.
      continue;  // the line passes a pole
    }
    if (++voters == most) break;
  }
  // A tie, or no vote at all, means outside.
  return 2 * votes > voters;
}

}  // namespace zox

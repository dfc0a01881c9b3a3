#include <CSLib_Class2d.hxx>
#include <algorithm>
#include <limits>

// Whether a point lies in a face is asked of all its loops, each of which is a polygon here. The kernel tells them how
// far the face reaches. The two functions at the end of this file stand in for its own, since the dynamic linker finds
// them first, and tell each how far it reaches itself: then those that are far from the point answer at once.
namespace {

struct Reach {
  double low[2], high[2];

  template <class Points>
  Reach(const Points& polygon, double minU, double minV, double maxU, double maxV) : low{minU, minV}, high{maxU, maxV} {
    constexpr double kMost = std::numeric_limits<double>::max();
    double least[] = {kMost, kMost}, most[] = {-kMost, -kMost};
    for (const gp_Pnt2d& point : polygon) {
      for (const int axis : {0, 1}) {
        least[axis] = std::min(least[axis], point.Coord(axis + 1));
        most[axis] = std::max(most[axis], point.Coord(axis + 1));
      }
    }
    if (!(least[0] < most[0] && least[1] < most[1])) return;  // flat: the kernel takes it for no polygon
    std::ranges::copy(least, low);
    std::ranges::copy(most, high);
  }
};

}  // namespace

CSLib_Class2d::CSLib_Class2d(const TColgp_Array1OfPnt2d& polygon, const double toleranceU, const double toleranceV,
                             const double minU, const double minV, const double maxU, const double maxV) {
  const Reach own(polygon, minU, minV, maxU, maxV);
  Init(polygon, toleranceU, toleranceV, own.low[0], own.low[1], own.high[0], own.high[1]);
}

CSLib_Class2d::CSLib_Class2d(const TColgp_SequenceOfPnt2d& polygon, const double toleranceU, const double toleranceV,
                             const double minU, const double minV, const double maxU, const double maxV) {
  const Reach own(polygon, minU, minV, maxU, maxV);
  Init(polygon, toleranceU, toleranceV, own.low[0], own.low[1], own.high[0], own.high[1]);
}

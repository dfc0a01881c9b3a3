/*
 * Checks solids swept from flat closed wires along paths of lines and arcs against volumes,
 * centres and face counts worked out by hand. Across and Way build the profile and the path, Sweep
 * joins them under a SweepForm that may add a twist, a taper or a rail, and Measured and
 * ExpectLinked judge the result. Where the section keeps its size and stands square to the path,
 * the expected volume is its area times the length of the line that its centre follows. The wires
 * and the sweep carry different feature names, 9 being that of the sweep.
 */
#include "zo/sweep/Sweep.h"

#include <cmath>

#include "Made.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/sweep/Profiles.h"
#include "zo/wires/Wires.h"

using namespace zox;

namespace {

// A square across the X axis, about the origin
TopologyPtr Across(double size, FeatureName feature = 7) {
  const double h = size / 2;
  const WrgPoint2d corners[] = {{-h, -h}, {h, -h}, {h, h}, {-h, h}};
  std::vector<PlaneCurve> curves;
  // The remainder by 4 leads the last side back to the first corner, which closes the wire. The
  // sides are named from 1 to 4.
  for (std::size_t i = 0; i < 4; ++i) curves.push_back({i + 1, corners[i], corners[(i + 1) % 4]});
  // The wire's own x runs along world Y and its y along world Z, so its normal is X, the direction
  // in which the straight path of the first test sets out.
  const WrgMatrix3d across({}, WrgVector3d::kYAxis, WrgVector3d::kZAxis, WrgVector3d::kXAxis);
  TopologyPtr wire;
  EXPECT_TRUE(MakeWire(feature, curves, across, wire).IsOk());
  return wire;
}

// The centre and the axis stay empty, as two ends are enough for a line.
SpaceCurve Line(std::uint64_t name, const WrgPoint3d& from, const WrgPoint3d& to) {
  return {name, SpaceCurve::Kind::Line, {from, to}, {}, {}};
}
// Equal ends mean a full circle: the ring below has a radius of 3 and a section of 1, hence its
// volume of 6 pi. Otherwise the arc turns counterclockwise about the axis, so that {5, 0, 0} to
// {7, 2, 0} about {5, 2, 0} is a quarter.
SpaceCurve Arc(std::uint64_t name, const WrgPoint3d& from, const WrgPoint3d& to, const WrgPoint3d& centre,
               const WrgVector3d& axis) {
  return {name, SpaceCurve::Kind::Arc, {from, to}, centre, axis};
}
TopologyPtr Way(const std::vector<SpaceCurve>& curves) {
  TopologyPtr wire;
  EXPECT_TRUE(MakeWire(8, curves, wire).IsOk());
  return wire;
}

}  // namespace

TEST(Sweep, HasTheVolumeOfItsFormula) {
  const WrgVector3d up = WrgVector3d::kZAxis;
  const TopologyPtr straight = Way({Line(1, {}, {6, 0, 0})});
  // A mitre adds on the outside of a corner what it takes away on the inside. The volume is thus
  // that of both legs measured along the centre, 5 + 4 = 9.
  const TopologyPtr corner = Way({Line(1, {}, {5, 0, 0}), Line(2, {5, 0, 0}, {5, 4, 0})});
  const TopologyPtr bend =
      Way({Line(1, {}, {5, 0, 0}), Arc(2, {5, 0, 0}, {7, 2, 0}, {5, 2, 0}, up), Line(3, {7, 2, 0}, {7, 6, 0})});
  // The bend has a radius of 0.4, but the square reaches 0.5 to the inside, past the centre of the
  // bend. The table expects a refusal.
  const TopologyPtr tight = Way(
      {Line(1, {}, {5, 0, 0}), Arc(2, {5, 0, 0}, {5.4, 0.4, 0}, {5, 0.4, 0}, up), Line(3, {5.4, 0.4, 0}, {5.4, 6, 0})});
  const TopologyPtr ring = Way({Arc(1, {}, {}, {0, 3, 0}, up)});
  // The legs add up to 8 + 4 + 4 + 8 = 24. The last one crosses the first at {4, 0, 0}, and the
  // unit cube that they share counts once, which leaves 23.
  const TopologyPtr crossing = Way({Line(1, {}, {8, 0, 0}), Line(2, {8, 0, 0}, {8, 4, 0}),
                                    Line(3, {8, 4, 0}, {4, 4, 0}), Line(4, {4, 4, 0}, {4, -4, 0})});
  // The rail is 0.5 away from the straight path at its start and 1 at its end, so it doubles the
  // profile just as the taper called twice does.
  const TopologyPtr rail = Way({Line(1, {0, 0.5, 0}, {6, 1, 0})});
  const TopologyPtr square = Across(1), hole = Across(0.5, 9);
  // The taper is the angle at which the farthest corner leaves the path. It starts sqrt(0.5) away
  // and gains as much over a length of 6, which doubles the square. The frustum then holds 6 / 3 *
  // (1 + 2 + 4) = 14, and a twist does not change that.
  const double twice = std::atan(std::sqrt(0.5) / 6);  // from a size of 1 to one of 2
  // A parallel sweep keeps the profile's plane, so only the way along X counts: 3 for a path to
  // {3, 4, 0}. In "growing parallel" the corner {0, 0.5, 0.5} lies 0.4 along the direction {0.6,
  // 0.8, 0} and therefore sqrt(0.5 - 0.16) = sqrt(0.34) beside the path. Over its length of 10 the
  // square doubles, and 6 * 7 / 3 is 14 again.
  const struct {
    const char* name;
    std::vector<TopologyPtr> profile;
    TopologyPtr path;
    SweepForm form;
    double volume;  // 0: refused
  } cases[] = {
      {"straight", {square}, straight, {}, 6},
      {"a corner", {square}, corner, {}, 9},
      {"a bend", {square}, bend, {}, 9 + kPi},
      {"a corner after a bend",
       {square},
       Way({Line(1, {}, {5, 0, 0}), Arc(2, {5, 0, 0}, {7, 2, 0}, {5, 2, 0}, up), Line(3, {7, 2, 0}, {10, 6, 0})}),
       {},
       10 + kPi + 3.0380449e-4},  // the outside of the bend is cut aslant
      {"a slight corner",
       {square},
       Way({Line(1, {}, {5, 0, 0}), Line(2, {5, 0, 0}, {9, 0.03, 0})}),
       {},
       5 + std::hypot(4, 0.03)},
      {"backwards", {square}, Way({Line(1, {6, 0, 0}, {})}), {}, 6},
      {"a pipe", {square, hole}, bend, {}, 0.75 * (9 + kPi)},
      {"a ring", {square}, ring, {}, 6 * kPi},
      {"parallel", {square}, Way({Line(1, {}, {3, 4, 0})}), {.isParallel = true}, 3},
      {"parallel to the path", {square}, corner, {.isParallel = true}, 0},
      {"too tight a bend", {square}, tight, {}, 0},
      {"across itself", {square}, crossing, {}, 23},
      {"back on itself", {square}, Way({Line(1, {}, {5, 0, 0}), Line(2, {5, 0, 0}, {2, 0, 0})}), {}, 0},
      {"growing", {square}, straight, {.taper = twice}, 14},
      {"growing and twisted", {square}, straight, {.twist = kPi / 2, .taper = twice}, 14},
      {"growing parallel",
       {square},
       Way({Line(1, {}, {6, 8, 0})}),
       {.isParallel = true, .taper = std::atan(std::sqrt(0.34) / 10)},
       14},
      {"to nothing", {square}, straight, {.taper = -twice}, 0},
      {"twisted round a bend", {square}, bend, {.twist = kPi}, 9 + kPi},
      {"twisted round a corner", {square}, corner, {.twist = kPi}, 9},
      {"no room between corners",
       {square},
       Way({Line(1, {}, {5, 0, 0}), Line(2, {5, 0, 0}, {5, 1, 0}), Line(3, {5, 1, 0}, {9, 1, 0})}),
       {.twist = kPi},
       0},
      {"along a rail", {square}, straight, {.rail = rail}, 14},
      {"that says how it turns", {square}, straight, {.twist = kPi, .rail = rail}, 0},
      {"and grows", {square}, straight, {.taper = twice, .rail = rail}, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // A new pointer for each case, so that a refused sweep cannot pass on the body of the case
    // before it.
    TopologyPtr made;
    const HWxResult done = Sweep(9, test.profile, *test.path, test.form, ESweep::Solid, made);
    EXPECT_EQ(done.IsOk(), test.volume > 0) << done.Source() << ' ' << done.Line() << ' ' << std::hex << done.Code();
    // A refusal has to come with a specific code, not with the general one for a failure in the
    // kernel.
    EXPECT_NE(done.Code(), E_KernelFailed);  // its text is no help
    if (!made) continue;
    EXPECT_TRUE(made->IsSolid());
    // The tolerance is well below the 3e-4 that the slanting cut adds in "a corner after a bend",
    // so that term is really tested.
    EXPECT_NEAR(Measured(made).volume, test.volume, 2e-5);
    ExpectLinked(*made);
  }
}

// Wherever the profile stands, the body reaches from end to end of its path. The profile is about the origin.
TEST(Sweep, LiesAlongItsWholePath) {
  const WrgVector3d up = WrgVector3d::kZAxis;
  const TopologyPtr through = Way({Line(1, {-2, 0, 0}, {4, 0, 0})});
  // The rail rises by 1/12 for each unit of X and is 0.5 high at X = 0, where the profile stands.
  // The size is thus 1 + x / 6: 2/3 at the start of the path and 5/3 at its end.
  const TopologyPtr rail = Way({Line(1, {-2, 1.0 / 3, 0}, {4, 5.0 / 6, 0})});
  // The body lies between the radii 2.5 and 3.5. Its mean radius, weighted by area, is ((3.5^3 -
  // 2.5^3) / 3) / ((3.5^2 - 2.5^2) / 2) = 27.25 / 9, a little more than 3. The mean of a sine or
  // cosine over a quarter turn gives the factor 2 / pi.
  const double arc = 27.25 / 9 * 2 / kPi;  // from the centre of a bend of radius 3 to that of the body, in x and y
  // Centres at corners follow from two boxes. "Beyond it, with a corner" is 3.5 long about {3.75,
  // 0} and 2.5 long about {5, 1.75}, so x is (13.125 + 12.5) / 6 = 25.625 / 6. A profile beside
  // the path keeps its distance from it: "beside it, with a corner" runs 1 further inside, 4 + 3 =
  // 7 long, and "past its own start" 1 further outside, 8 + 7 + 12 + 8.8 + 3.5 + 6.2 = 45.5.
  const struct {
    const char* name;
    TopologyPtr path;
    SweepForm form;
    double volume;
    WrgPoint3d centre;
  } cases[] = {
      {"through the profile", through, {}, 6, {1, 0, 0}},
      {"beyond it", Way({Line(1, {2, 0, 0}, {8, 0, 0})}), {}, 6, {5, 0, 0}},
      {"beyond it, backwards", Way({Line(1, {8, 0, 0}, {2, 0, 0})}), {}, 6, {5, 0, 0}},
      {"beside it", Way({Line(1, {0, -1, 0}, {6, -1, 0})}), {}, 6, {3, 0, 0}},
      {"beside and beyond it", Way({Line(1, {2, -1, 0}, {8, -1, 0})}), {}, 6, {5, 0, 0}},
      {"parallel, through it", Way({Line(1, {-3, -4, 0}, {6, 8, 0})}), {.isParallel = true}, 9, {1.5, 2, 0}},
      {"parallel, beyond it", Way({Line(1, {2, 0, 0}, {5, 4, 0})}), {.isParallel = true}, 3, {3.5, 2, 0}},
      {"beyond it, with a corner",
       Way({Line(1, {2, 0, 0}, {5, 0, 0}), Line(2, {5, 0, 0}, {5, 3, 0})}),
       {},
       6,
       {25.625 / 6, 4.375 / 6, 0}},
      {"through it, with a corner",
       Way({Line(1, {-2, 0, 0}, {5, 0, 0}), Line(2, {5, 0, 0}, {5, 4, 0})}),
       {},
       11,
       {30.625 / 11, 7.875 / 11, 0}},
      {"beside it, with a corner",
       Way({Line(1, {0, -1, 0}, {5, -1, 0}), Line(2, {5, -1, 0}, {5, 3, 0})}),
       {},
       7,
       {20.125 / 7, 4.375 / 7, 0}},
      {"through it after a corner",
       Way({Line(1, {-3, -4, 0}, {-3, 0, 0}), Line(2, {-3, 0, 0}, {6, 0, 0})}),
       {},
       13,
       {1.375 / 13, -7.875 / 13, 0}},
      {"through it at a corner", Way({Line(1, {0, -4, 0}, {}), Line(2, {}, {6, 0, 0})}), {}, 10, {1.7875, -0.7875, 0}},
      {"beyond it, with an arc",
       Way({Arc(1, {2, 0, 0}, {5, 3, 0}, {2, 3, 0}, up)}),
       {},
       1.5 * kPi,
       {2 + arc, 3 - arc, 0}},
      {"through it on an arc", Way({Arc(1, {-3, 3, 0}, {3, 3, 0}, {0, 3, 0}, up)}), {}, 3 * kPi, {0, 3 - arc, 0}},
      {"past its own start",
       Way({Line(1, {3, -1, 0}, {-4, -1, 0}), Line(2, {-4, -1, 0}, {-4, -6, 0}), Line(3, {-4, -6, 0}, {6, -6, 0}),
            Line(4, {6, -6, 0}, {6, 0.8, 0}), Line(5, {6, 0.8, 0}, {2.5, 0.8, 0}),
            Line(6, {2.5, 0.8, 0}, {2.5, 8, 0})}),
       {},
       45.5,
       {70.55 / 45.5, -94.825 / 45.5, 0}},
      {"round a square",
       Way({Line(1, {}, {0, 4, 0}), Line(2, {0, 4, 0}, {4, 4, 0}), Line(3, {4, 4, 0}, {4, 0, 0}),
            Line(4, {4, 0, 0}, {})}),
       {},
       16,
       {2, 2, 0}},
      {"growing", through, {.taper = std::atan(std::sqrt(0.5) / 6)}, 26.0 / 3, {47.0 / 26, 0, 0}},
      {"along a rail", through, {.rail = rail}, 26.0 / 3, {47.0 / 26, 0, 0}},
  };
  const std::vector<TopologyPtr> profile{Across(1)};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr made;
    const HWxResult done = Sweep(9, profile, *test.path, test.form, ESweep::Solid, made);
    EXPECT_TRUE(done.IsOk()) << done.Source() << ' ' << done.Line() << ' ' << std::hex << done.Code();
    if (!made) continue;
    const Measures measures = Measured(made);
    EXPECT_NEAR(measures.volume, test.volume, 2e-5);
    // The volume alone would not notice a body of the right length in the wrong place, for
    // instance one that starts at the profile instead of the path.
    EXPECT_NEAR(measures.centre.distanceTo(test.centre), 0, 1e-5);
    ExpectLinked(*made);
  }
}

// A profile that does not stand upright to its path goes round corners as others do, with one wall for each leg.
TEST(Sweep, SlantedProfilesTurnExactly) {
  const double slant = 0.3, radius = 0.5;
  // The normal of the circle is turned by 0.3 from the X axis, along which the first leg runs.
  const WrgMatrix3d place({}, {std::sin(slant), std::cos(slant), 0}, WrgVector3d::kZAxis,
                          {std::cos(slant), -std::sin(slant), 0});
  const PlaneCurve circle{.source = 5, .start = {radius, 0}, .end = {radius, 0}, .isArc = true, .centre = {}};
  const TopologyPtr path = Way({Line(1, {}, {5, 0, 0}), Line(2, {5, 0, 0}, {8, 4, 0}), Line(3, {8, 4, 0}, {8, 4, 5})});
  TopologyPtr profile;
  ASSERT_TRUE(MakeWire(7, {&circle, 1}, place, profile).IsOk());
  // Seen along the first leg the disc is narrower by cos(slant), and this is the section that is
  // swept. The legs are 5 long each, 15 together.
  const double volume = kPi * radius * radius * std::cos(slant) * 15;
  for (const double twist : {0.0, 1.0}) {
    SCOPED_TRACE(twist);
    TopologyPtr made;
    ASSERT_TRUE(Sweep(9, {&profile, 1}, *path, {.twist = twist}, ESweep::Solid, made).IsOk());
    EXPECT_NEAR(Measured(made).volume, volume, 1e-6 * volume);
    // Three walls and two ends. The number of faces is left open for the twisted body.
    EXPECT_TRUE(twist != 0 || made->Faces().size() == 5u) << made->Faces().size();
    ExpectLinked(*made);
  }
}

// A pipe with an elbow: its walls are what they look like, and later features find them when it gets another size.
TEST(Sweep, WallsStayWhatTheyAre) {
  const auto disc = [](double radius, FeatureName feature) {
    const PlaneCurve circle{.source = 5, .start = {radius, 0}, .end = {radius, 0}, .isArc = true, .centre = {}};
    const WrgMatrix3d across({}, WrgVector3d::kYAxis, WrgVector3d::kZAxis, WrgVector3d::kXAxis);
    TopologyPtr wire;
    EXPECT_TRUE(MakeWire(feature, {&circle, 1}, across, wire).IsOk());
    return wire;
  };
  const auto pipe = [&](double radius, double length) {
    const TopologyPtr path = Way(
        {Line(1, {}, {length, 0, 0}), Arc(2, {length, 0, 0}, {length + 2, 2, 0}, {length, 2, 0}, WrgVector3d::kZAxis)});
    // The two circles have the same source, 5, so their feature names 7 and 8 are what tells the
    // outer walls from the inner ones.
    const TopologyPtr profile[] = {disc(radius, 7), disc(radius / 2, 8)};
    TopologyPtr made;
    EXPECT_TRUE(Sweep(9, profile, *path, {}, ESweep::Solid, made).IsOk());
    // The bore has half the radius and takes a quarter of the area. A quarter turn of radius 2
    // adds pi to the length.
    EXPECT_NEAR(Measured(made).volume, 0.75 * kPi * radius * radius * (length + kPi), 1e-5);
    return made;
  };
  const TopologyPtr small = pipe(1, 3), large = pipe(1.5, 6);
  // Each circle gives a cylinder along the line and a torus round the bend, and the two ends are
  // flat rings.
  const auto count = [&](SurfaceKind kind) { return std::ranges::count(small->Faces(), kind, &Face::kind); };
  EXPECT_EQ(count(SurfaceKind::Cylinder), 2);
  EXPECT_EQ(count(SurfaceKind::Torus), 2);
  EXPECT_EQ(count(SurfaceKind::Plane), 2);
  EXPECT_EQ(CountLost(*small, *large), 0u);
}

TEST(Sweep, SidesInOnePlaneAreOneFace) {
  const TopologyPtr path = Way({Line(1, {}, {5, 0, 0}), Arc(2, {5, 0, 0}, {7, 2, 0}, {5, 2, 0}, WrgVector3d::kZAxis),
                                Line(3, {7, 2, 0}, {7, 6, 0})});
  const std::vector<TopologyPtr> profile{Across(1)};
  TopologyPtr made;
  ASSERT_TRUE(Sweep(9, profile, *path, {}, ESweep::Solid, made).IsOk());
  // Top and bottom stay in one plane through the bend, so their three pieces each become one face.
  // Without that there would be 4 * 3 + 2 = 14.
  EXPECT_EQ(made->Faces().size(), 10u);  // two ends, top and bottom, and three on each of the other sides
  EXPECT_NEAR(Measured(made).volume, 9 + kPi, 1e-6);
}

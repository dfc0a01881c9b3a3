/*
 * Tests lofts through wires, points and the borders of faces, mostly against volumes that follow
 * from a formula. The helpers at the top draw wires on planes in space, arcs for paths and rails,
 * and sections that continue a body; Lofted builds the loft and at the same time checks that its
 * input stayed as it was. The tests then look at volume, number and kind of faces, smoothness
 * towards neighbours and names that survive a change. Input that can't be built has to give a
 * certain error code.
 */
#include "zo/loft/Loft.h"

#include <BRepTools.hxx>
#include <cmath>
#include <sstream>

#include "Made.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/entities/EdgePoints.h"
#include "zo/loft/LoftPreview.h"
#include "zo/loft/Neighbour.h"
#include "zo/loft/RowSpline.h"
#include "zo/sweep/Profiles.h"
#include "zo/wires/Wires.h"

using namespace zox;

namespace {
using Points = std::vector<WrgPoint2d>;
using EWay = LoftCondition::EWay;

WrgMatrix3d At(double height) { return WrgMatrix3d::translation({0, 0, height}); }
// A plane through the z axis, with its origin 5 from it
WrgMatrix3d OnRing(double angle) {
  // The plane's x axis points away from the z axis and its y axis points up; -y as the third axis
  // keeps the system right-handed. What is drawn round the origin of the plane therefore goes
  // round the ring at radius 5.
  const WrgMatrix3d upright({5, 0, 0}, WrgVector3d::kXAxis, WrgVector3d::kZAxis, WrgVector3d::kYAxis * -1);
  return WrgMatrix3d::rotation(angle, WrgVector3d::kZAxis) * upright;
}

// Turns about the origin first and moves afterwards, so the origin of the plane lands exactly on
// the given point. The axis may have any length but zero.
WrgMatrix3d Tilted(const WrgPoint3d& at, double angle, const WrgVector3d& axis) {
  return WrgMatrix3d::translation(at - WrgPoint3d()) * WrgMatrix3d::rotation(angle, axis.normal());
}

TopologyPtr Wire(std::vector<PlaneCurve> curves, const WrgMatrix3d& plane) {
  // Numbers the curves from 1 in their order and overwrites what the caller has set, so names in
  // the loft depend on the order in which a wire is drawn.
  for (std::size_t i = 0; i < curves.size(); ++i) curves[i].source = i + 1;
  TopologyPtr wire;
  EXPECT_TRUE(MakeWire(7, curves, plane, wire).IsOk());
  return wire;
}
TopologyPtr Polygon(const Points& points, const WrgMatrix3d& plane, bool closed = true) {
  std::vector<PlaneCurve> curves;
  // A closed outline has as many sides as points, the last one leading back to the start through
  // the remainder. An open one has one side less: 3 points give 2.
  for (std::size_t i = 0; i + (closed ? 0 : 1) < points.size(); ++i) {
    curves.push_back({.start = points[i], .end = points[(i + 1) % points.size()]});
  }
  return Wire(curves, plane);
}
TopologyPtr Square(double side, const WrgMatrix3d& plane) {
  const double half = side / 2;
  return Polygon({{-half, -half}, {half, -half}, {half, half}, {-half, half}}, plane);
}
TopologyPtr Circle(double radius, const WrgMatrix3d& plane) {
  // An arc that ends where it starts is a whole circle, here round the origin of the plane.
  return Wire({{.start = {radius, 0}, .end = {radius, 0}, .isArc = true}}, plane);
}
// A rectangle with rounded corners
TopologyPtr Rounded(double width, double depth, const WrgMatrix3d& plane) {
  // The corners have radius 1, so both sizes must be above 2 to leave straight pieces. The area is
  // width * depth - 4 + pi.
  const double x = width / 2, y = depth / 2;
  return Wire({{.start = {1 - x, -y}, .end = {x - 1, -y}},
               {.start = {x - 1, -y}, .end = {x, 1 - y}, .isArc = true, .centre = {x - 1, 1 - y}},
               {.start = {x, 1 - y}, .end = {x, y - 1}},
               {.start = {x, y - 1}, .end = {x - 1, y}, .isArc = true, .centre = {x - 1, y - 1}},
               {.start = {x - 1, y}, .end = {1 - x, y}},
               {.start = {1 - x, y}, .end = {-x, y - 1}, .isArc = true, .centre = {1 - x, y - 1}},
               {.start = {-x, y - 1}, .end = {-x, 1 - y}},
               {.start = {-x, 1 - y}, .end = {1 - x, -y}, .isArc = true, .centre = {1 - x, 1 - y}}},
              plane);
}

// Two half circles and the straight sides between them
TopologyPtr Slot(double length, double radius, const WrgMatrix3d& plane) {
  // The length is that between the centres of the half circles, so the area is 2 * length * radius
  // + pi * radius * radius.
  const double x = length / 2;
  return Wire({{.start = {-x, -radius}, .end = {x, -radius}},
               {.start = {x, -radius}, .end = {x, radius}, .isArc = true, .centre = {x, 0}},
               {.start = {x, radius}, .end = {-x, radius}},
               {.start = {-x, radius}, .end = {-x, -radius}, .isArc = true, .centre = {-x, 0}}},
              plane);
}

TopologyPtr Path(const SpaceCurve& curve) {
  TopologyPtr path;
  EXPECT_TRUE(MakeWire(8, {&curve, 1}, path).IsOk());
  return path;
}
TopologyPtr Straight(const WrgPoint3d& from, const WrgPoint3d& to) {
  return Path({1, SpaceCurve::Kind::Line, {from, to}, {}, {}});
}
// An arc, counter-clockwise about the axis
TopologyPtr Arc(const WrgPoint3d& from, const WrgPoint3d& to, const WrgPoint3d& centre, const WrgVector3d& axis) {
  return Path({1, SpaceCurve::Kind::Arc, {from, to}, centre, axis});
}
// The default radius is that of OnRing, so the path runs through the origins of those planes.
// Equal angles give the whole circle, as in Bow(0, 0).
TopologyPtr Bow(double from, double to, double radius = 5) {
  const auto at = [&](double angle) { return WrgPoint3d(radius * std::cos(angle), radius * std::sin(angle), 0); };
  return Arc(at(from), at(to), {}, WrgVector3d::kZAxis);
}
// A rail from height 0 to 6, a quarter as far out again in the middle
LoftRail Bulge(double x, double y) {
  const WrgVector3d out(x, y, 0);
  // Half the chord is 3, so an arc that rises by s has the radius (9 + s * s) / (2 * s). For the
  // corner (2, 2) the distance from the axis is 2.83, the rise 0.71 and the radius 6.72, and the
  // arc passes through (2.5, 2.5, 3).
  const double rise = out.length() / 4, radius = (9 + rise * rise) / (2 * rise);
  const WrgPoint3d middle = WrgPoint3d(0, 0, 3) + out * 1.25;
  return {Arc({x, y, 0}, {x, y, 6}, middle - out.normal() * radius, out.cross(WrgVector3d::kZAxis))};
}

// The border of the flat face at this height as a section, where the loft goes on with the faces round it
LoftSection On(const TopologyPtr& body, double height, EWay way) {
  LoftSection section{.condition = {.way = way}};
  // The point (0, 0, height) has to pick the flat face, so the face must lie across the z axis.
  const std::uint32_t top = body->Find(EntityKind::Face, FaceAt(*body, 0, 0, height));
  std::vector<EdgeOf> edges;
  for (std::uint32_t at = 0; at < body->Coedges().size(); ++at) {
    const Coedge& coedge = body->Coedges()[at];
    if (body->Links()->FaceOf(coedge) != top) continue;
    edges.push_back({body, coedge.edge});
    // The partner of a coedge belongs to the face on the other side of the same edge. Edges and
    // faces are added in pairs and so stay in the same order. The face needs a neighbour at each
    // edge, as in a solid, since the partner is used as an index unchecked.
    section.condition.faces.push_back({body, body->Links()->FaceOf(body->Coedges()[coedge.partner])});
  }
  std::vector<TopologyPtr> wires;
  EXPECT_TRUE(JoinEdges(7, edges, wires).IsOk());
  // Takes the first wire, so the face should have a single border and no holes.
  section.wire = wires.front();
  return section;
}

LoftForm Ring(int count, const TopologyPtr& path = nullptr) {
  LoftForm ring{.path = path, .isClosed = true};
  // The first section isn't repeated at the end; isClosed leads the loft back to it. Ring(8) has a
  // circle at every 45 degrees.
  for (int i = 0; i < count; ++i) ring.sections.push_back({Circle(1, OnRing(2 * kPi * i / count))});
  return ring;
}

// The input of a loft as text
std::string Written(const LoftForm& form) {
  std::ostringstream all;
  const auto write = [&](const TopologyPtr& body) {
    // A section that is a point has no wire, and a form may have no path, so null bodies are left
    // out.
    if (body) BRepTools::Write(body->Kernel().shape, all);
  };
  for (const LoftSection& section : form.sections) {
    write(section.wire);
    for (const LoftCondition::FaceBeside& face : section.condition.faces) write(face.body);
  }
  for (const LoftRail& rail : form.rails) write(rail.wire);
  write(form.path);
  return all.str();
}

// Builds a loft that is expected to succeed. A failure is reported with its place in the source,
// but the result is returned all the same and may be null, which is why several callers assert it
// before they go on.
TopologyPtr Lofted(const LoftForm& form) {
  TopologyPtr made;
  const std::string before = Written(form);
  const HWxResult result = Loft(9, form, made);
  EXPECT_TRUE(result.IsOk()) << result.Source() << ' ' << result.Line();
  // As the shapes are compared as text, a loft that writes into a wire or a neighbouring body
  // fails here, whatever the test is about.
  EXPECT_TRUE(Written(form) == before);
  return made;
}
}  // namespace

TEST(Loft, HasTheVolumeOfItsFormula) {
  const LoftCondition upright{.way = EWay::Angle}, slanted{.way = EWay::Angle, .angle = kPi / 3};
  const TopologyPtr wide = Published(5, Block(4, 4, 2, {-2, -2, -2})),
                    narrow = Published(6, Block(2, 2, 2, {-1, -1, 3})), thick = Published(5, Rod(2, 2, {0, 0, -2})),
                    thin = Published(6, Rod(1, 2, {0, 0, 3}));
  // A square of side 4 has twice its area at side 4 * sqrt(2), which is 1.66 more. The side grows
  // by this along a parabola with the mean 2/3 and the mean square 8/15, hence the 16/3 and 8/15
  // in the volume of "doubled in the middle".
  const double widened = 4 * (std::sqrt(2) - 1);
  // Many volumes follow from the side of a square over the share t of the height. Straight from 4
  // to 2 over 3 gives 16 + 8 + 4 = 28. Through 4, 2 and 4 it is a parabola, and 6 * (16 - 32/3 +
  // 32/15) = 44.8. With upright ends it is 4 - 2h, where h = 3t^2 - 2t^3 has the mean 1/2 and the
  // mean square 13/35, so 3 * (8 + 52/35) = 12 * 83/35.
  const struct {
    const char* name;
    // Smooth ends start without bend too, so h is of degree five with the mean square 181/462, and
    // 3 * (8 + 4 * 181/462) = 2210/77. A circle of radius 2 fills pi/4 of a square of side 4,
    // which is the extra factor for the rods.
    LoftForm form;
    // Along a circular path the volume is the area times the way of its centre: pi * 10 * pi for
    // the whole ring, 4 * 2.5 * pi for the quarter with a square of side 2. Eight circles without
    // a path give slightly less, 98.58 against 98.70. A single rail shifts the square without
    // widening it, so 16 * 6 = 96 remains.
    double volume;
    // Sides and end faces together: 4 + 2 for squares, 1 + 2 for circles. A tip has no end face,
    // so the pyramid has 5 and the dome 2, and a closed ring is one side without ends.
    std::size_t faces;
  } cases[] = {
      {"circles", {.sections = {{Circle(2, At(0))}, {Circle(1, At(3))}}}, 7 * kPi, 3},
      {"squares", {.sections = {{Square(4, At(0))}, {Square(2, At(3))}}}, 28, 6},
      {"pyramid", {.sections = {{Square(4, At(0))}, {nullptr, {0, 0, 3}}}}, 16, 5},
      {"slots", {.sections = {{Slot(1, 2, At(0))}, {Slot(5, 0.5, At(5))}}}, 32.5 + 8.75 * kPi, 6},
      {"waist", {.sections = {{Square(4, At(0))}, {Square(2, At(3))}, {Square(4, At(6))}}}, 44.8, 6},
      {"upright ends",
       {.sections = {{Square(4, At(0)), {}, upright}, {Square(2, At(3)), {}, upright}}},
       12 * 83. / 35,
       6},
      {"barrel", {.sections = {{Circle(2, At(0)), {}, slanted}, {Circle(2, At(3)), {}, slanted}}}, 48.1103418, 3},
      {"dome",
       {.sections = {{Circle(2, At(0)), {}, upright}, {nullptr, {0, 0, 3}, {.way = EWay::Tangent}}}},
       22.0360285,
       2},
      {"tangent to blocks", {.sections = {On(wide, 0, EWay::Tangent), On(narrow, 3, EWay::Tangent)}}, 12 * 83. / 35, 6},
      {"smooth with blocks", {.sections = {On(wide, 0, EWay::Smooth), On(narrow, 3, EWay::Smooth)}}, 2210. / 77, 6},
      {"smooth with rods",
       {.sections = {On(thick, 0, EWay::Smooth), On(thin, 3, EWay::Smooth)}},
       2210. / 77 * kPi / 4,
       3},
      {"ring", Ring(8), 98.5755803, 1},
      {"ring along a circle", Ring(3, Bow(0, 0)), 10 * kPi * kPi, 1},
      {"quarter ring",
       {.sections = {{Square(2, OnRing(0))}, {Square(2, OnRing(kPi / 2))}}, .path = Bow(-0.2, 2)},
       10 * kPi,
       6},
      {"narrowing quarter ring",
       {.sections = {{Square(2, OnRing(0)), {}, upright}, {Square(1, OnRing(kPi / 2)), {}, upright}},
        .path = Bow(0, kPi / 2)},
       18.625104,
       6},
      {"doubled in the middle",
       {.sections = {{Square(4, At(0))}, {Square(4, At(6))}},
        .path = Straight({0, 0, 0}, {0, 0, 6}),
        .areas = {{{.distance = 0.5, .isShare = true}, 32}}},
       6 * (16 + 16 * widened / 3 + 8 * widened * widened / 15),
       6},
      {"four rails",
       {.sections = {{Square(4, At(0))}, {Square(4, At(6))}},
        .rails = {Bulge(2, 2), Bulge(-2, 2), Bulge(-2, -2), Bulge(2, -2)}},
       131.60309,
       6},
      {"one rail", {.sections = {{Square(4, At(0))}, {Square(4, At(6))}}, .rails = {Bulge(2, 2)}}, 96, 6},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const TopologyPtr made = Lofted(test.form);
    ASSERT_TRUE(made);
    EXPECT_TRUE(made->IsSolid());
    // The tolerance is a share of the volume, so small and large bodies are held to the same
    // number of digits.
    EXPECT_NEAR(Measured(made).volume, test.volume, 1e-6 * test.volume);
    EXPECT_EQ(made->Faces().size(), test.faces);
    ExpectLinked(*made);
    std::vector<EntityPlace> faults;
    ASSERT_TRUE(FindFaults(*made, faults).IsOk());
    EXPECT_TRUE(faults.empty());
  }
}

TEST(Loft, FindsWhatBelongsTogether) {
  // An L with 6 corners and the area 7. The section with more corners decides the number of sides,
  // so with a square above it there are 6 + 2 = 8 faces.
  const Points corner = {{0, 0}, {4, 0}, {4, 1}, {1, 1}, {1, 4}, {0, 4}};
  const Points turned = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};  // the other way round, from another corner
  const struct {
    const char* name;
    LoftForm form;
    // "merged" has the same sections as "smooth sides", but its 8 sides become one, which leaves 3
    // faces in place of 10.
    std::size_t faces;
    // Mapping a corner to the next one turns the square by a quarter on its way up. The area at
    // the share t is 16 * ((1 - t)^2 + t^2), with the mean 32/3, so the volume is 32 where a
    // straight prism would have 48. The rounded sections have the mean area 4.5 * 6 - 4 + pi,
    // which times 4 is 92 + 4 * pi.
    double volume;
  } cases[] = {
      {"other start and sense", {.sections = {{Square(4, At(0))}, {Polygon(turned, At(3))}}}, 6, 28},
      {"circle to square", {.sections = {{Circle(2, At(0))}, {Square(4, At(3))}}}, 6, 42.9714},
      {"six corners to four", {.sections = {{Polygon(corner, At(0))}, {Square(2, At(3))}}}, 8, 17.0714},
      // A quarter of a turn
      {"mapped by hand",
       {.sections = {{Square(4, At(0))}, {Square(4, At(3))}}, .mapping = {{{2, 2, 0}, {-2, 2, 3}}}},
       6,
       32},
      {"smooth sides", {.sections = {{Rounded(6, 6, At(0))}, {Rounded(3, 6, At(4))}}}, 10, 92 + 4 * kPi},
      {"merged", {.sections = {{Rounded(6, 6, At(0))}, {Rounded(3, 6, At(4))}}, .mergesFaces = true}, 3, 104.543},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const TopologyPtr made = Lofted(test.form);
    ASSERT_TRUE(made);
    EXPECT_EQ(made->Faces().size(), test.faces);
    // Wider than in the test before, as some of the volumes are written with six digits only.
    EXPECT_NEAR(Measured(made).volume, test.volume, 1e-4 * test.volume);
  }
}

TEST(Loft, IsTheSameFromWhicheverCornerASectionWasDrawn) {
  Points hexagon, triangle;
  for (int i = 0; i < 6; ++i) {
    const WrgPoint2d corner(2 * std::cos(kPi / 3 * i), 2 * std::sin(kPi / 3 * i));
    hexagon.push_back(corner);
    // The triangle takes every other corner of the hexagon, so three corners of the hexagon have
    // no counterpart above them.
    if (i % 2 == 0) triangle.push_back(corner);
  }
  for (int i = 0; i < 6; ++i) {
    // Moves the start of the outline on by one corner, so after six passes each corner has been
    // the first.
    std::ranges::rotate(hexagon, hexagon.begin() + 1);
    const TopologyPtr made = Lofted({.sections = {{Polygon(hexagon, At(0))}, {Polygon(triangle, At(3))}}});
    // The volume is that of a loft whose three free corners run to the middles of the triangle's
    // sides, from 2 to 1 away from the axis. With r as that distance the area is 3 * sqrt(3) * r;
    // its mean at r = 1.5 times the height 3 gives 13.5 * sqrt(3).
    EXPECT_NEAR(Measured(made).volume, 13.5 * std::sqrt(3), 1e-6) << i;
  }
}

// A ring of three sections, of which two stand side by side when half of it lies between them
TEST(Loft, GoesRoundInThreeSections) {
  const auto volume = [](double gap) {
    LoftForm ring{.isClosed = true};
    // With a gap of pi the sections stand at 0, 90 and 270 degrees, so the last two lie opposite
    // each other in one plane.
    for (const double turn : {0.0, kPi - gap / 2, kPi + gap / 2}) {
      ring.sections.push_back({Polygon({{1, 0}, {4, 0}, {4, 1}, {1, 1}}, OnRing(turn))});
    }
    return Measured(Lofted(ring)).volume;
  };
  // The exact half turn has no special volume: it has to lie within 2% of the mean of the rings
  // just beside it, with a gap 0.1 smaller and 0.1 larger.
  EXPECT_NEAR(volume(kPi), (volume(kPi - 0.1) + volume(kPi + 0.1)) / 2, 0.02 * volume(kPi));
}

TEST(Loft, IsTheSameRingFromWhicheverSectionItBegins) {
  std::vector<double> volumes;
  for (const int first : {0, 1, 2}) {
    LoftForm ring{.path = Bow(0, 0), .isClosed = true};
    // The index runs past 2, but an angle of a whole turn more is the same place, and size and
    // turn are taken by the remainder. The three rings thus have the same sections and differ in
    // which comes first.
    for (int i = first; i < first + 3; ++i) {
      const double turn[] = {0, 0.6, 0.2}, size[] = {1, 2, 3};
      const WrgMatrix3d place = OnRing(2 * kPi * i / 3) * WrgMatrix3d::rotation(turn[i % 3], WrgVector3d::kZAxis) *
                                WrgMatrix3d::translation({2, 0, 0});
      ring.sections.push_back({Square(size[i % 3], place)});
    }
    volumes.push_back(Measured(Lofted(ring)).volume);
  }
  // Sizes and turns are unequal, so a seam at the first section that were treated differently from
  // the other sections would show in the volume.
  EXPECT_NEAR(volumes[1], volumes[0], 2e-3);
  EXPECT_NEAR(volumes[2], volumes[0], 2e-3);
}

// Spline faces would make whatever is done with the body later slower, and nobody could tell their radius.
TEST(Loft, HasSimpleFacesWhereItCan) {
  using enum SurfaceKind;
  const struct {
    const char* name;
    LoftForm form;
    // Compared with the first face of the body, so the sides must come before the end faces.
    SurfaceKind side;
    // The pipe is a quarter of a torus: the area pi times the way 5 * pi / 2 gives 2.5 * pi^2. The
    // cylinder has sections at the uneven heights 0, 1 and 3 and still has to become one plain
    // face.
    double volume;
  } cases[] = {
      {"cylinder", {.sections = {{Circle(2, At(0))}, {Circle(2, At(1))}, {Circle(2, At(3))}}}, Cylinder, 12 * kPi},
      {"cone", {.sections = {{Circle(2, At(0))}, {nullptr, {0, 0, 3}}}}, Cone, 4 * kPi},
      {"pipe",
       {.sections = {{Circle(1, OnRing(0))}, {Circle(1, OnRing(kPi / 2))}}, .path = Bow(0, kPi / 2)},
       Torus,
       2.5 * kPi * kPi},
      {"upright", {.sections = {{Square(2, At(0))}, {Square(2, At(3))}}}, Plane, 12},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const TopologyPtr made = Lofted(test.form);
    ASSERT_TRUE(made);
    EXPECT_EQ(made->Faces()[0].kind, test.side);
    // An absolute 1e-9, far closer than for the spline lofts above, as these faces have an exact
    // form.
    EXPECT_NEAR(Measured(made).volume, test.volume, 1e-9);
  }
}

TEST(Loft, HasTheHolesOfItsSections) {
  // The wires come in any order: the first form names the hole before the outline in one section
  // and after it in the other.
  const auto section = [](const std::vector<TopologyPtr>& wires) {
    LoftSection made;
    EXPECT_TRUE(MakeLoftSection(wires, made).IsOk());
    return made;
  };
  const auto hole = [](double radius, double x, double height) {
    return Circle(radius, WrgMatrix3d::translation({x, 0, height}));
  };
  const LoftForm forms[] = {
      {.sections = {section({hole(1, 0, 0), Square(6, At(0))}), section({Square(4, At(3)), hole(0.5, 0, 3)})}},
      // In another order
      {.sections = {section({Square(6, At(0)), hole(1, 1.5, 0), hole(0.5, -1, 0)}),
                    section({Square(6, At(3)), hole(0.5, -1, 3), hole(1, 1.5, 3)})}}};
  // The outer squares give 36 + 24 + 16 = 76 and the hole from radius 1 to 0.5 takes away pi * (1
  // + 0.5 + 0.25).
  EXPECT_NEAR(Measured(Lofted(forms[0])).volume, 76 - 1.75 * kPi, 1e-6);
  // Holes that belong together are 1 to 1 and 0.5 to 0.5, which takes away 3.75 * pi. Paired in
  // the order given they would take 2 * 1.75 * pi = 3.5 * pi, so the volume tells the two apart.
  EXPECT_NEAR(Measured(Lofted(forms[1])).volume, 108 - 3.75 * kPi, 1e-6);

  TopologyPtr made;
  // A section without a hole can't be joined to one with a hole.
  EXPECT_EQ(Loft(9, {.sections = {{Square(6, At(0))}, forms[0].sections[1]}}, made).Code(), E_LoftSections);
  LoftSection none;
  const TopologyPtr apart[] = {Square(1, At(0)), Square(1, WrgMatrix3d::translation({4, 0, 0}))};
  // Neither square lies within the other, so there is no outline for the section.
  EXPECT_EQ(MakeLoftSection(apart, none).Code(), E_LoftSections);
}

// The loft and the bodies at both ends have no bend between them.
TEST(Loft, GoesOnSmoothlyFromBodyToBody) {
  // Half a cone that narrows upwards from radius 3 to 2 and ends at z = 0. Its wall leans and its
  // cut side is upright, so the loft has to leave in two different ways.
  const TopologyPtr cone = Published(5, BRepPrimAPI_MakeCone(gp_Ax2({0, 0, -2}, gp::DZ()), 3, 2, 2, kPi).Solid());
  const TopologyPtr outline = Rounded(4, 3, At(3));
  TopologyPtr block;
  ASSERT_TRUE(Extrude(6, {&outline, 1}, {0, 0, 2}, 0, block).IsOk());
  for (const EWay way : {EWay::Tangent, EWay::Smooth}) {
    const TopologyPtr loft = Lofted({.sections = {On(cone, 0, way), On(block, 3, way)}});
    ASSERT_TRUE(loft);
    const TopologyPtr all = Cut(EBoolean::Unite, Cut(EBoolean::Unite, loft, cone), block);
    int borders = 0;
    for (std::uint32_t i = 0; i < all->Edges().size(); ++i) {
      const BBox box = BoxOf(*all, EntityKind::Edge, i);
      const double height = box.Min().z;
      // Keeps the edges that lie flat at one of the two heights where the loft meets a body; the
      // others are edges along the sides or the far ends.
      if (box.Max().z - height > 1e-4 || (std::abs(height) > 1e-4 && std::abs(height - 3) > 1e-4)) continue;
      const WrgPoint3d middle = PointOnEdge(*all, i, 0.5);
      const auto normal = [&](const Coedge& coedge) {
        const TopoDS_Face& face = all->Kernel().faces[all->Links()->FaceOf(coedge)];
        return Neighbour(face).NormalAt({middle.x, middle.y, middle.z});
      };
      const Coedge& coedge = all->Coedges()[all->Edges()[i].coedge];
      // The cross product of the normals on both sides of the edge vanishes where the faces share
      // a tangent plane.
      EXPECT_LT(normal(coedge).Crossed(normal(all->Coedges()[coedge.partner])).Magnitude(), 1e-7);
      ++borders;
    }
    // The half disc has 2 edges and the rounded outline 8, so at least 10 must have been looked
    // at. Without this the test would pass if the loop found none.
    EXPECT_GT(borders, 9);
  }
}

// The rail is the upper edge of a cone, from which its generators lead inwards.
TEST(Loft, GoesOnSmoothlyBesideARail) {
  const gp_Ax2 axes(gp_Pnt(0, 0, -1), gp::DZ());
  const TopologyPtr cone = Published(5, BRepPrimAPI_MakeCone(axes, 2, 1, 1, kPi / 2).Solid());
  const std::uint32_t wall = cone->Find(EntityKind::Face, FaceAt(*cone, 1.1, 1.1, -0.5));
  LoftRail rail = {Bow(0, kPi / 2, 1)};
  const auto section = [](double angle) -> LoftSection {  // sets out along the cone
    const double x = std::cos(angle), y = std::sin(angle);
    // The arc's centre is one further out and one higher than its start, so it sets out at 45
    // degrees inwards and upwards, just as the cone narrows by 1 over a height of 1. Both end
    // sections fit the cone already, and only the rail's condition can make the sheet fit between
    // them.
    return {Arc({x, y, 0}, {x, y, 2}, {2 * x, 2 * y, 1}, {-y, x, 0})};
  };
  // Measures at the middle of the rail, furthest from both sections, how far the sheet and the
  // wall are from a common tangent plane. The rail is captured by reference, so the condition set
  // below counts in the second call.
  const auto kink = [&] {
    const TopologyPtr sheet = Lofted({.sections = {section(0), section(kPi / 2)}, .rails = {rail}, .isSheet = true});
    const gp_Pnt middle(std::sqrt(0.5), std::sqrt(0.5), 0);
    const auto normal = [&](const TopoDS_Face& face) { return Neighbour(face).NormalAt(middle); };
    return normal(sheet->Kernel().faces[0]).Crossed(normal(cone->Kernel().faces[wall])).Magnitude();
  };
  // Without a condition there is a clear kink, which shows that the measure can tell the
  // difference.
  EXPECT_GT(kink(), 0.1);
  rail.condition = {.way = EWay::Tangent, .faces = {{cone, wall}}};
  EXPECT_LT(kink(), 1e-4);
}

// The rail is the equator of a ball, from one meridian to another.
TEST(Loft, BendsBesideARailAsTheFaceThere) {
  const TopologyPtr ball = Published(5, BRepPrimAPI_MakeSphere(gp_Ax2(), 1, -kPi / 2, 0, kPi / 2).Solid());
  const std::uint32_t face = ball->Find(EntityKind::Face, FaceAt(*ball, 0.6, 0.6, -0.5));
  const auto section = [](double angle) -> LoftSection {
    const double x = std::cos(angle), y = std::sin(angle);
    // A meridian of the same ball, from the equator up to 60 degrees: (1/2)^2 + 0.75 = 1. The
    // sections bend as the ball does, and the question is what the sheet does between them.
    return {Arc({x, y, 0}, {x / 2, y / 2, std::sqrt(0.75)}, {}, {y, -x, 0})};
  };
  const gp_Pnt middle(std::sqrt(0.5), std::sqrt(0.5), 0);
  const auto bend = [&](EWay way) {
    const LoftRail rail = {Bow(0, kPi / 2, 1), {.way = way, .faces = {{ball, face}}}};
    const TopologyPtr sheet = Lofted({.sections = {section(0), section(kPi / 2)}, .rails = {rail}, .isSheet = true});
    return std::abs(Neighbour(sheet->Kernel().faces[0]).BendAlong(middle, {0, 0, 1}));
  };
  // A ball of radius 1 bends by 1 in any direction. A common tangent plane alone leaves the sheet
  // with another bend; only Smooth has to match it.
  EXPECT_GT(std::abs(bend(EWay::Tangent) - 1), 0.01);
  EXPECT_NEAR(bend(EWay::Smooth), 1, 1e-3);
}

TEST(Loft, TellsWhatItHasAlongItsLine) {
  // The line starts 1 below the first section and ends 1 above the last. Distances count from the
  // first section all the same, so the second one is at 6 and not at 7.
  const LoftForm form{.sections = {{Square(4, At(0))}, {Circle(2, At(6))}},
                      .path = Straight({0, 0, -1}, {0, 0, 7}),
                      .areas = {{{.distance = 3}, 32}}};
  // Three ways to name a place: by a section, by a share of the length and by a point near the
  // line. The last two both mean the middle, at z = 3.
  const LoftPlace places[] = {{.section = 1}, {.distance = 0.5, .isShare = true}, {.point = WrgPoint3d(1, 0, 3)}};
  std::vector<LoftStation> stations;
  ASSERT_TRUE(FindLoftStations(form, places, stations).IsOk());
  EXPECT_NEAR(stations[0].distance, 6, 1e-9);
  EXPECT_NEAR(stations[0].area, 4 * kPi, 1e-9);
  for (const std::size_t middle : {1, 2}) {
    EXPECT_NEAR(stations[middle].share, 0.5, 1e-9);
    EXPECT_NEAR(stations[middle].area, 32, 1e-9);
    // The area that the sections alone would give there, between 16 for the square and 12.57 for
    // the circle, although 32 is prescribed.
    EXPECT_NEAR(stations[middle].naturalArea, 14.35494, 1e-4);
    EXPECT_TRUE(stations[middle].outline && stations[middle].outline->Wires()[0].closed);
  }
  std::vector<std::vector<WrgPoint3d>> corners;
  ASSERT_TRUE(FindLoftCorners(form, corners).IsOk());
  ASSERT_EQ(corners[1].size(), 4u);
  for (std::size_t i = 0; i < 4; ++i) {
    const WrgPoint3d &square = corners[0][i], &round = corners[1][i];
    // The circle has no corners of its own, so it gets four, each in the same direction from the
    // centre as the corner of the square it belongs to.
    EXPECT_NEAR((square - WrgPoint3d()).normal().dot((round - WrgPoint3d(0, 0, 6)).normal()), 1, 1e-9);
  }
}

TEST(Loft, OfOpenSectionsIsASheet) {
  // The line has one side and the other section two, drawn from the opposite end. The loft has to
  // divide the line and turn one of the two round, which gives two faces.
  const TopologyPtr line = Polygon({{0, 0}, {2, 0}}, At(0), false),
                    bent = Polygon({{2, 1}, {1, 1}, {0, 0}}, At(3), false);
  const TopologyPtr sheet = Lofted({.sections = {{line}, {bent}}, .isSheet = true});
  ASSERT_TRUE(sheet);
  EXPECT_EQ(sheet->Faces().size(), 2u);
  EXPECT_FALSE(sheet->IsSolid());
  TopologyPtr none;
  // Without isSheet a solid is asked for, and open sections can't enclose one.
  EXPECT_EQ(Loft(9, {.sections = {{line}, {bent}}}, none).Code(), E_LoftSections);
}

// Flat pieces of the sides lie in one plane, which is no crossing.
TEST(Loft, MayHaveSteepSections) {
  const TopologyPtr low = Polygon({{1.2, 0}, {0.5, 0.8}, {-0.6, 0.7}, {-1.2, -0.2}, {-0.7, -1.3}, {0.4, -1}},
                                  Tilted({-0.7, -0.7, 0.8}, 0.6, {0.9, 0.4, 0}));
  const TopologyPtr middle =
      Polygon({{1, -0.1}, {0.3, 1.1}, {-0.8, 0.3}, {0.2, -0.7}}, Tilted({0.9, -0.4, 3.5}, 0.9, {0.4, -0.9, 0}));
  const TopologyPtr high =
      Polygon({{0.8, -0.1}, {0.4, 0.7}, {-0.1, 0.6}, {-0.5, 0.3}, {-0.5, -0.2}, {-0.1, -0.7}, {0.4, -0.4}},
              Tilted({1, 0.1, 6.5}, 0.6, {0.8, 0.6, 0}));
  // The sections have 6, 4 and 7 corners on planes tilted by 0.6 to 0.9. That the loft isn't
  // refused is checked inside Lofted.
  EXPECT_NEAR(Measured(Lofted({.sections = {{low}, {middle}, {high}}})).volume, 5.5878, 1e-3);
}

// The sides pass through each other in a place so small that the volume hardly tells.
TEST(Loft, RefusesSidesThatCross) {
  struct Slanted {
    // A single point stands for the width and depth of a rounded rectangle, so the length of this
    // list decides which outline is drawn.
    Points outline;  // of a rounded one its size
    WrgPoint3d at;
    // The plane is tilted by the angle about an axis in the xy plane, and turn is the direction of
    // that axis; both are in radians.
    double angle, turn;  // of the axis, from x
  };
  const Slanted lofts[][3] = {
      {{{{0.9, 0.2}, {0.3, 1.2}, {-0.7, 0.7}, {-0.7, -0.8}, {0.2, -1.3}}, {0, -0.29, -0.05}, 0.06, 1.69},
       {{{1.5, 0.4}, {0.4, 1.7}, {-1.4, 0.4}, {-0.9, -1.2}, {0.1, -1.2}}, {0.81, -0.03, 3.16}, 0.64, 4.19},
       {{{0.5, 0}, {0.3, 0.3}, {-0.2, 0.6}, {-0.6, 0.2}, {-0.4, -0.5}, {0.1, -0.5}}, {-0.93, 0.72, 5.79}, 0.68, 0.55}},
      {{{{0.7, -0.2}, {-0.8, 0.5}, {0.1, -1}}, {1, 0.4, -0.05}, 0.78, 1.55},
       {{{1.1, -0.1}, {0.7, 0.9}, {-0.2, 1.2}, {-0.9, 0.4}, {-1, -0.7}, {-0.3, -1}, {0.5, -1.2}},
        {-0.38, 0.15, 3.16},
        0.88,
        3.34},
       {{{0.6, 0}, {0.1, 0.4}, {-0.6, 0}, {0.1, -0.4}}, {-0.1, -0.99, 6.43}, 0.89, 6.02}},
      {{{{1.1, 0.5}, {-0.1, 1.3}, {-0.2, -1.4}}, {0.31, 0.71, 0.47}, 0.87, 2.21},
       {{{1.3, 0.2}, {0.1, 1.3}, {-1.2, 0.4}, {-0.8, -1.2}, {0.5, -0.9}}, {0.65, 0.53, 2.63}, 0.07, 6.13},
       {{{0.7, -0.1}, {0.5, 0.4}, {-0.1, 0.4}, {-0.5, 0.1}, {-0.2, -0.5}, {0.3, -0.6}},
        {-0.55, 0.86, 5.93},
        0.19,
        4.37}},
      {{{{3.9, 2.5}}, {-0.08, 0.34, 0.61}, 0.43, 0.07},
       {{{2.1, 2.5}}, {0.37, -0.52, 3.37}, 0.33, 1.85},
       {{{3.3, 3.5}}, {-0.05, -0.84, 6.74}, 0.49, 1.13}},
      {{{{4.1, 3.9}}, {-0.65, 0.23, 0.33}, 0.53, 2.03},
       {{{2.1, 4}}, {0.68, -0.53, 3.14}, 0.03, 0.92},
       {{{2.7, 2.2}}, {0.66, -0.8, 6.06}, 0.19, 2.8}},
  };
  for (const auto& loft : lofts) {
    LoftForm form;
    for (const auto& [outline, at, angle, turn] : loft) {
      const WrgMatrix3d plane = Tilted(at, angle, {std::cos(turn), std::sin(turn), 0});
      const WrgPoint2d& size = outline.front();
      form.sections.push_back({outline.size() > 1 ? Polygon(outline, plane) : Rounded(size.x, size.y, plane)});
    }
    TopologyPtr made;
    // The difference of the pointers is the index of the loft in the table, as these lofts have no
    // names.
    EXPECT_EQ(Loft(9, form, made).Code(), E_LoftCrossesItself) << &loft - lofts;
  }
}

// Behind its tip the loft shrinks to a point once more, where all sides are turned inside out.
TEST(Loft, RefusesSidesThatTurn) {
  const TopologyPtr triangle = Polygon({{1, 0}, {-0.5, 0.9}, {-0.5, -0.9}}, At(3));
  // The empty section is a point at the origin, the tip. The default weight of the condition is
  // still accepted; the larger one below makes the same form fail.
  LoftForm form{.sections = {{}, {triangle, {}, {.way = EWay::Angle, .angle = 2.2}}}};
  EXPECT_GT(Measured(Lofted(form)).volume, 0);
  form.sections.back().condition.weight = 1.5;
  TopologyPtr made;
  EXPECT_EQ(Loft(9, form, made).Code(), E_LoftCrossesItself);
}

TEST(Loft, KeepsItsNames) {
  const TopologyPtr before = Lofted({.sections = {{Square(4, At(0))}, {Square(2, At(3))}}});
  const LoftForm after[] = {
      {.sections = {{Square(5, At(0)), {}, {.way = EWay::Angle}}, {Square(1, At(4))}}},
      {.sections = {{Square(4, At(0))}, {Circle(2, At(1))}, {Square(2, At(3))}}},
      {.sections = {{Square(4, At(0))}, {Square(2, At(3))}, {Circle(2, At(6))}}},
  };
  // The form may change in size, gain a section in between or gain one at the end, and no name of
  // the first loft may be missing afterwards.
  for (const LoftForm& form : after) EXPECT_EQ(CountLost(*before, *Lofted(form)), 0u);
  // A side that is divided stays the one from which its pieces come.
  const TopologyPtr divided =
      Lofted({.sections = {{Square(4, At(0))}, {Polygon({{-1, -1}, {1, -1}, {2, 0}, {1, 1}, {-1, 1}}, At(3))}}});
  for (const Face& face : before->Faces()) {
    const auto comes = [&](const Face& piece) { return divided->ComesFrom(piece.name, face.name); };
    EXPECT_TRUE(std::ranges::any_of(divided->Faces(), comes));
  }
}

TEST(Loft, RefusesWhatCannotBeBuilt) {
  const TopologyPtr low = Square(4, At(0)), high = Square(4, At(6)), open = Polygon({{0, 0}, {1, 0}}, At(3), false);
  const TopologyPtr axis = Straight({0, 0, 0}, {0, 0, 6});
  // Tangent needs faces to be tangent to, and this condition has none.
  const LoftCondition flat{.way = EWay::Angle, .angle = kPi}, lost{.way = EWay::Tangent};
  // Starts at (2, 2, 0) and ends at (2, 2, 6), on the corners of squares of side 4. The corner of
  // a square of side 3 is at (1.5, 1.5), which the rail misses.
  const LoftRail rail = Bulge(2, 2);
  LoftForm twisted{.isClosed = true};
  for (int i = 0; i < 4; ++i) {
    // Each section is turned by another 22.5 degrees. After the fourth step the square would be
    // turned by 90 degrees and lie on the first again, but with its sides moved on by one, so the
    // way round doesn't close.
    const WrgMatrix3d turn = WrgMatrix3d::rotation(kPi / 8 * i, WrgVector3d::kZAxis);
    twisted.sections.push_back({Square(2, OnRing(kPi / 2 * i) * turn)});
  }
  const struct {
    const char* name;
    // In "through itself" the upper square is tilted by 0.9 about x at height 1. Its edge 2 away
    // from the axis drops by 2 * sin(0.9) = 1.57, so it ends up 0.57 below the lower section.
    LoftForm form;
    std::uint32_t code;
  } cases[] = {
      {"one section", {.sections = {{low}}}, E_LoftSections},
      {"closed with open", {.sections = {{low}, {open}}}, E_LoftSections},
      {"a point between others", {.sections = {{low}, {nullptr, {0, 0, 3}}, {high}}}, E_LoftSections},
      {"the same section", {.sections = {{low}, {low}}}, E_LoftSections},
      {"in one plane", {.sections = {{low}, {Square(2, At(0))}}}, E_LoftSections},
      {"twisted on the way round", twisted, E_LoftSections},
      {"angle", {.sections = {{low, {}, flat}, {high}}}, E_LoftCondition},
      {"tangent to nothing", {.sections = {{low, {}, lost}, {high}}}, E_LoftCondition},
      {"a rail that misses", {.sections = {{low}, {Square(3, At(6))}}, .rails = {rail}}, E_LoftRails},
      {"two rails in one place", {.sections = {{low}, {high}}, .rails = {rail, rail}}, E_LoftRails},
      {"areas without a line", {.sections = {{low}, {high}}, .areas = {{{.distance = 3}, 9}}}, E_LoftPath},
      {"a line that is too short", {.sections = {{low}, {high}}, .path = Straight({0, 0, 1}, {0, 0, 6})}, E_LoftPath},
      {"another order", {.sections = {{low}, {high}, {Square(4, At(3))}}, .path = axis}, E_LoftPath},
      {"crossed points",
       {.sections = {{low}, {high}},
        .mapping = {{{2, 2, 0}, {2, 2, 6}}, {{2, -2, 0}, {-2, 2, 6}}, {{-2, 2, 0}, {2, -2, 6}}}},
       E_LoftMapping},
      {"sections that cross",
       {.sections = {{low}, {Polygon({{-2, -1}, {2, -1}, {0, 3}}, WrgMatrix3d::rotation(0.6, WrgVector3d::kXAxis))}}},
       E_LoftCrossesItself},
      {"through itself",
       {.sections = {{low}, {Square(4, At(1) * WrgMatrix3d::rotation(0.9, WrgVector3d::kXAxis))}}},
       E_LoftCrossesItself},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr made;
    EXPECT_EQ(Loft(9, test.form, made).Code(), test.code);
    // A refused loft must leave the result null, not a half-built body.
    EXPECT_FALSE(made);
  }
}

// Widths that are given along the line stay between their neighbours, however near to each other the places are.
TEST(Loft, AreasAlongTheLineDoNotOvershoot) {
  // The places are 0.5, 5.5, 0.2 and 3.8 apart. A curve that took no notice of such uneven steps
  // would swing past its points, most visibly between the two equal widths of 2, where it has to
  // stay level.
  const std::vector<double> places{0, 0.5, 6, 6.2, 10}, widths{1, 2, 2, 0.5, 1};
  // Runs once with free ends and once with both ends held level.
  for (const bool isLevel : {false, true}) {
    const RowSpline spline = EvenlyThrough(places, widths, {isLevel, isLevel}, false);
    for (std::size_t i = 0; i + 1 < places.size(); ++i) {
      const auto [low, high] = std::minmax(widths[i], widths[i + 1]);
      // The step is 1/16, which has no rounding error, so the loop reaches exactly 1 and tests
      // both end points of a piece as well.
      for (double share = 0; share <= 1; share += 0.0625) {
        const double width = spline.At(std::lerp(places[i], places[i + 1], share)).front();
        EXPECT_TRUE(width > low - 1e-9 && width < high + 1e-9) << i << ' ' << share << ' ' << width;
      }
    }
  }
}

/*
 * Adds thin walls and round posts to a solid: they grow well past the body, the body is cut out of
 * them, and chosen pieces of the rest are united with it. GrowRib runs the steps. For a wire, Wall
 * fits the ends to the body, makes a flat area, sweeps it to a solid and tapers it; GrowPost makes
 * a cylinder or cone. Both add to one shared Growth, which also collects the names of faces that
 * mark a piece as begun or as still open. ChoosePieces looks these names up after the cut, so all
 * growing has to be done before it, and faces have to keep their names through the boolean
 * operations.
 */
#include "zo/details/Rib.h"

#include <BRepAlgoAPI_Section.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "wrg/BBox.h"
#include "zo/body/Measure.h"
#include "zo/body/Reach.h"
#include "zo/body/Touch.h"
#include "zo/cut/KeepLumps.h"
#include "zo/cut/Operations.h"
#include "zo/details/RibWay.h"
#include "zo/entities/ZOxRayTestBody.h"
#include "zo/names/Naming.h"
#include "zo/wires/Areas.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Rib"};

gp_Vec ToVec(const WrgVector3d& v) { return {v.x, v.y, v.z}; }
gp_Pnt ToPnt(const WrgPoint3d& p) { return {p.x, p.y, p.z}; }
// Callers use the result as a length along the direction, so that has to be a unit vector. An
// empty result is read as nothing being there.
std::optional<double> Hit(const gp_Pnt& from, const gp_Vec& direction, const Topology& body) {
  return ZOxRayTestBody::test({from.X(), from.Y(), from.Z()}, {direction.X(), direction.Y(), direction.Z()}, body);
}

// The parts of a wall, each named after an edge of its wire
enum ERole : std::uint64_t { kRight = 16, kLeft, kStart, kEnd, kFirst, kLast, kSide };

// All that grows from wires and posts. It reaches well past the body; how it is cut there tells which pieces count.
struct Growth {
  FeatureName feature;
  const Topology& body;
  const RibRule& rule;
  gp_Dir normal;
  double reach;  // from any wire this leads out of the body
  std::vector<TopologyPtr> solids;
  std::vector<EntityName> starts;   // faces at which posts begin
  std::vector<EntityName> missing;  // faces that vanish in the body, or else the wall has not ended

  // GrowPost asks for the name of one face twice, once for the lists and once for the face itself,
  // and counts on the same result.
  EntityName NameOf(EntityName source, ERole role) const { return Mix(feature, source, role); }
  // How far a wall can grow: a narrowing one ends before it is gone.
  double Reach(double thickness, double taper) const {
    // Both sides lean inwards, so the width shrinks by twice the length times the tangent. With
    // thickness 2 and a tangent of 0.1 the limit is 9.8, where 2 - 1.96 = 0.04 is left.
    return taper < 0 ? std::min(reach, 0.49 * thickness / std::tan(-taper)) : reach;
  }
};

// Grows one wall from one wire. Grow sets way_, middle_ and towards_ before anything reads them,
// and extended_ and sides_ fill up on the way, so an object serves for a single call.
class Wall {
 public:
  // How far the ends of a wall go on when they do: well past the body, or only out of its box
  enum EEnds { E_Far, E_Near };
  Wall(Growth& growth, EEnds ends) : growth_(growth), rule_(growth.rule), ends_(ends) {}

  HWxResult Grow(const RibWire& wire) {
    HWX_TRY(way_.Read(wire));
    middle_ = ToPnt(wire.middle);
    // Along x with the normal along z, this gives -y: the right hand of one who walks the wire
    // with the normal pointing up.
    const gp_Vec up(growth_.normal), right = ToVec(wire.along).Normalized().Crossed(up);
    towards_ = (rule_.inPlane ? right : up) * (rule_.flipped ? -1 : 1);
    for (const bool last : {false, true}) {
      const RibWay::Place end = way_.End(last);
      // The wire runs into itself at its start and out at its end, so the sign makes this point
      // away from the wire at both.
      const gp_Vec on = end.along * (last ? 1 : -1);
      if (way_.IsClosed()) continue;
      // An end in the air is drawn back to where the body begins to carry it, and is then not
      // extended, or it would go out again.
      if (HangsOver(end, on)) {
        way_.Shorten(last, ToMeetBody(end, -on));
        continue;
      }
      if (!rule_.extended) continue;
      // Remembers that the body stands in the way of this end. The end face must then vanish in
      // the body, which is why the wall may go on far past the first hit.
      extended_[last] = Hit(end.point, on, growth_.body).has_value();
      const double by = !extended_[last] ? ToMeetBody(end, on)
                        : ends_ == E_Far ? 3 * growth_.reach
                                         : ToLeaveBox(end.point, on);
      // A length of zero means that nothing was met: the end stays where it was drawn.
      if (by > kNearest) way_.GoOn(last, on * by);
    }
    TopoDS_Face area;
    // Only a wall in the plane without a distance takes the open side. TakeStrip relies on that:
    // in the plane it reads the distance without a check.
    HWX_TRY(rule_.inPlane && !rule_.distance ? TakeSide(area) : TakeStrip(area));
    return Raise(area);
  }

 private:
  // Finds where a ray leaves the box: the least of the ways to the sides ahead. In a box from 0 to
  // 10, from (4, 6) along (0.6, 0.8), x gives 10 and y gives 5, so it leaves after 5. The
  // thickness is added as a margin.
  double ToLeaveBox(const gp_Pnt& from, const gp_Vec& way) const {
    const BBox box = BoxOf(growth_.body);
    const std::array<double, 3> low{box.Min().x, box.Min().y, box.Min().z}, high{box.Max().x, box.Max().y, box.Max().z};
    double least = growth_.reach;
    for (int i = 0; i < 3; ++i) {
      const double speed = way.Coord(i + 1), end = speed > 0 ? high[i] : low[i];
      // An axis along which the ray hardly moves sets no limit, and would divide by about zero.
      if (std::abs(speed) > kNearest) least = std::min(least, (end - from.Coord(i + 1)) / speed);
    }
    // A start that is already past the box gives a negative way, which counts as none.
    return std::max(least, 0.0) + rule_.front + rule_.back;
  }

  // Points next to the corners of a wall at its end, and in its middle. No plane through them lies in a side of the
  // wall.
  std::array<gp_Pnt, 3> Across(const RibWay::Place& end) const {
    // The middle point is that of the thickness, not of the wire: with front 3 and back 1 it lies
    // 1 to the right of the wire.
    const gp_Vec up(growth_.normal), front = rule_.inPlane ? up : end.along.Crossed(up);
    const double right = rule_.front - kNearest, left = kNearest - rule_.back;
    return {end.point.Translated(front * left), end.point.Translated(front * (left + right) / 2),
            end.point.Translated(front * right)};
  }

  // Whether a wall was drawn past the body, and has nothing to end on there. In the plane of the wire the body parts it
  // itself.
  bool HangsOver(const RibWay::Place& end, const gp_Vec& on) const {
    const auto misses = [&](const gp_Pnt& from) { return !Hit(from, towards_, growth_.body); };
    // Something ahead or behind along the wire is enough to keep the end as drawn. Otherwise one
    // point of the three that finds no body below makes it hang over.
    return !rule_.distance && !Hit(end.point, on, growth_.body) && !Hit(end.point, -on, growth_.body) &&
           std::ranges::any_of(Across(end), misses);
  }

  // How far the end of a wall goes on to meet something steep there, with both corners; 0: it meets nothing. A wall
  // that begins off the body, such as above a housing, comes by that only on its way.
  double ToMeetBody(const RibWay::Place& end, const gp_Vec& on) const {
    std::array<double, 3> lengths{};
    std::ranges::transform(Across(end), lengths.begin(), [&](const gp_Pnt& from) { return ToMeetBody(from, on); });
    const auto& [left, middle, right] = lengths;
    // The outer points lie kNearest inside the corners, so their lengths are carried on in a
    // straight line. With thickness 2 and lengths 5, 4 and 3, the left corner needs 5 + kNearest,
    // and the largest of the three wins. IsSound has made sure that the thickness is not zero.
    const double toCorner = 2 * kNearest / (rule_.front + rule_.back);
    return std::max({left + (left - middle) * toCorner, middle, right + (right - middle) * toCorner});
  }
  double ToMeetBody(const gp_Pnt& from, const gp_Vec& on) const {
    const std::optional<double> floor = Hit(from, towards_, growth_.body);
    // Looks no deeper than the wall grows, nor below the first of the body under this point.
    const double way = rule_.distance.value_or(growth_.reach), depth = std::min(way, floor.value_or(way));
    // MeetPlane leaves out kNearest at the top and at the bottom, so a lower strip would have next
    // to no height.
    if (depth < 3 * kNearest) return 0;
    double first = depth, least = 0;
    // With `on` as its first axis and this normal, the second axis of the plane is towards_, so
    // depth is counted the way the wall grows.
    for (const gp_Pnt& point : MeetPlane(gp_Ax3(from, on.Crossed(towards_), on), depth)) {
      const gp_Vec met(from, point);
      const double down = met.Dot(towards_), away = met.Dot(on);
      // Keeps the corner that comes first on the way of growth, and among those at about the same
      // depth the one nearest to the end.
      if (down > first + kNearest || (down > first - kNearest && least > 0 && away > least)) continue;
      first = down, least = away;
    }
    // Tests how steep the body is just before the corner. With the floor at 6 and the corner 2
    // down and 10 away, the step is 2, so a ray goes down from 8 away. An upright side leaves 4
    // below it, more than the step, and the answer is 10. A gentle ramp with only 1 below gives 0.
    const double step = std::min(least, floor ? (depth - first) / 2 : rule_.front + rule_.back);
    const std::optional<double> before =
        Hit(from.Translated(on * (least - step) + towards_ * first), towards_, growth_.body);
    return !before || *before > step ? least : 0;
  }

  // The corners of the body's section, right of the place and so far along its second axis
  std::vector<gp_Pnt> MeetPlane(const gp_Ax3& place, double depth) const {
    BRepAlgoAPI_Section section;
    TopTools_ListOfShape body, plane;
    body.Append(growth_.body.Kernel().shape);
    // The rectangle begins a little off the place and ends a little above the floor, so neither
    // gives corners. A side that rises beyond the rectangle still does, where its section crosses
    // the border.
    plane.Append(BRepBuilderAPI_MakeFace(gp_Pln(place), kNearest, growth_.reach, kNearest, depth - kNearest).Face());
    section.SetArguments(body);
    section.SetTools(plane);
    // The body is shared and const, and without this the kernel may change tolerances in its
    // shape.
    section.SetNonDestructive(true);
    section.Build();
    std::vector<gp_Pnt> corners;
    // A failed section counts as meeting nothing, so the end just stays as it was.
    if (!section.IsDone()) return corners;
    for (TopExp_Explorer it(section.Shape(), TopAbs_VERTEX); it.More(); it.Next()) {
      corners.push_back(BRep_Tool::Pnt(TopoDS::Vertex(it.Current())));
    }
    return corners;
  }

  // Remembers an edge of the area by its middle, for Raise to find the name of the face that is
  // swept from it.
  struct Side {
    gp_Pnt middle;  // of its edge in the plane
    EntityName name;
    bool isEnd;  // of a strip
  };

  // Takes the area between two parallels of the wire.
  HWxResult TakeStrip(TopoDS_Face& area) {
    const double flip = rule_.flipped ? -1 : 1;
    // In the plane one of the two is zero, so the strip begins at the wire itself: a distance of 5
    // gives right 5 and left 0, and flipped right 0 and left 5.
    const double right = rule_.inPlane ? std::max(0.0, flip * *rule_.distance) : rule_.front;
    const double left = rule_.inPlane ? std::max(0.0, -flip * *rule_.distance) : rule_.back;
    const std::array<TopoDS_Wire, 2> parallels{way_.Parallel(growth_.normal, right),
                                               way_.Parallel(growth_.normal, -left)};
    if (parallels[0].IsNull() || parallels[1].IsNull()) return Fail(E_BadInput, 96);
    std::vector<TopTools_ListOfShape> outlines(1);
    for (int i = 0; i < 2; ++i) {
      // A closed wire gives two outlines, one within the other. An open one gives a single
      // outline, which the two end edges below close.
      if (i == 1 && way_.IsClosed()) outlines.emplace_back();
      for (TopExp_Explorer edge(parallels[i], TopAbs_EDGE); edge.More(); edge.Next()) {
        double distance;
        const gp_Pnt middle = RibWay::At(TopoDS::Edge(edge.Current()), 0.5).point;
        sides_.push_back({middle, growth_.NameOf(way_.NameAt(middle, distance), i == 0 ? kRight : kLeft), false});
        outlines.back().Append(edge.Current());
      }
    }
    for (const bool last : {false, true}) {
      if (way_.IsClosed()) break;
      const RibWay::Place end = way_.End(last);
      const gp_Vec side = end.along.Crossed(gp_Vec(growth_.normal));
      const TopoDS_Edge edge =
          BRepBuilderAPI_MakeEdge(end.point.Translated(side * right), end.point.Translated(side * -left));
      sides_.push_back({RibWay::At(edge, 0.5).point, growth_.NameOf(way_.Name(), last ? kEnd : kStart), true});
      // This end was sent into the body. If its face is still there after the cut, the wall has
      // run past without ending.
      if (extended_[last]) growth_.missing.push_back(sides_.back().name);
      outlines.back().Append(edge);
    }
    return Enclose(outlines, area);
  }

  HWxResult Enclose(const std::vector<TopTools_ListOfShape>& outlines, TopoDS_Face& area) const {
    std::vector<TopologyPtr> wires;
    for (const TopTools_ListOfShape& edges : outlines) {
      BRepBuilderAPI_MakeWire wire;
      wire.Add(edges);
      if (!wire.IsDone()) return Fail(E_BadInput, 128);
      HWX_TRY(Naming(growth_.feature).Publish(wire.Wire(), wires.emplace_back()));
      if (!wires.back()->IsWire() || !wires.back()->Wires().front().closed) return Fail(E_BadInput, 130);
    }
    std::vector<Area> areas;
    HWX_TRY(FindAreas(wires, gp_Pln(middle_, growth_.normal), areas));
    // The sweep takes one face, so an outline that falls into several areas, or into none, is
    // refused.
    if (areas.size() != 1) return Fail(E_BadInput, 133);
    area = areas.front().face;
    return {};
  }

  // Takes all of the plane on one side of the wire, as far as a large rim.
  HWxResult TakeSide(TopoDS_Face& area) {
    for (const bool last : {false, true}) {
      // Ends that do not go on along the wire turn off in the direction of growth and run past the
      // rim, so that the wire parts the plane there too.
      if (!way_.IsClosed() && !extended_[last]) way_.GoOn(last, towards_ * (3 * growth_.reach));
    }
    const double thickness = rule_.front + rule_.back, reach = growth_.reach;
    const gp_Ax3 axes(middle_, growth_.normal, gp_Dir(towards_));
    // The taper changes the thickness along towards_, so the plane may only reach as far as some
    // is left: ahead if the wall narrows, and behind, with the sign turned, if it widens.
    const BRepBuilderAPI_MakeFace plane(gp_Pln(axes), -growth_.Reach(thickness, -rule_.taper),
                                        growth_.Reach(thickness, rule_.taper), -reach, reach);
    TopTools_ListOfShape planes, wire;
    planes.Append(plane.Face());
    for (const TopoDS_Edge& edge : way_.Edges()) wire.Append(edge);
    BRepAlgoAPI_Splitter splitter;
    splitter.SetArguments(planes);
    splitter.SetTools(wire);
    splitter.Build();
    if (!splitter.IsDone() || splitter.HasErrors()) return Fail(E_KernelFailed, 152);
    // A point just beside the wire, on the side of growth, tells which piece of the plane is
    // meant.
    const gp_Pnt beside = middle_.Translated(towards_ * 1e-4);
    for (TopExp_Explorer face(splitter.Shape(), TopAbs_FACE); face.More(); face.Next()) {
      const TopoDS_Face piece = TopoDS::Face(face.Current());
      if (BRepClass_FaceClassifier(piece, beside, kNearest).State() == TopAbs_IN) area = piece;
    }
    if (area.IsNull()) return Fail(E_BadInput, 158);
    for (TopExp_Explorer edge(area, TopAbs_EDGE); edge.More(); edge.Next()) {
      const gp_Pnt middle = RibWay::At(TopoDS::Edge(edge.Current()), 0.5).point;
      double distance;
      const EntityName source = way_.NameAt(middle, distance);
      sides_.push_back({middle, growth_.NameOf(source, distance < kNearest ? kRight : kSide), false});
      // An edge off the wire belongs to the rim. The face above it has to vanish in the body, or
      // the wall was not bounded there.
      if (distance >= kNearest) growth_.missing.push_back(sides_.back().name);
    }
    return {};
  }

  HWxResult Raise(TopoDS_Face area) {
    const gp_Vec up(growth_.normal);
    const double thickness = rule_.front + rule_.back;
    gp_Vec path = towards_ * rule_.distance.value_or(growth_.Reach(thickness, rule_.taper));
    if (rule_.inPlane) {
      // In the plane the sweep gives the thickness, so it starts behind the plane by `back` and
      // goes through to `front`. Only this copy of the area moves.
      gp_Trsf back;
      back.SetTranslation(up * -rule_.back);
      area.Move(TopLoc_Location(back));
      path = up * thickness;
    }
    BRepPrimAPI_MakePrism prism(area, path);
    Naming naming(growth_.feature);
    TopTools_ListOfShape leaning;
    // Takes the shift back, as the middles in sides_ were noted before the area moved.
    const gp_Vec moved = rule_.inPlane ? up * rule_.back : gp_Vec();
    std::vector<std::pair<TopoDS_Shape, EntityName>> names{{prism.FirstShape(), growth_.NameOf(way_.Name(), kFirst)},
                                                           {prism.LastShape(), growth_.NameOf(way_.Name(), kLast)}};
    // Without a distance the far face must end up within the body. In the plane, TakeSide has
    // listed the rim instead.
    if (!rule_.inPlane && !rule_.distance) growth_.missing.push_back(names.back().second);
    // The faces that taper are the two broad ones: here those at both ends of the sweep, otherwise
    // the swept ones except for the ends of the strip.
    if (rule_.inPlane) leaning.Append(prism.FirstShape()), leaning.Append(prism.LastShape());
    for (TopExp_Explorer edge(area, TopAbs_EDGE); edge.More(); edge.Next()) {
      const gp_Pnt middle = RibWay::At(TopoDS::Edge(edge.Current()), 0.5).point.Translated(moved);
      const auto away = [&](const Side& side) { return side.middle.Distance(middle); };
      // Edges are matched by position: the nearest middle wins.
      const Side& side = *std::ranges::min_element(sides_, {}, away);
      for (const TopoDS_Shape& face : prism.Generated(edge.Current())) {
        names.emplace_back(face, side.name);
        if (!rule_.inPlane && !side.isEnd) leaning.Append(face);
      }
    }
    return Lean(prism.Shape(), leaning, names);
  }

  // Tapers the wall. The thickness is that at the wire, or where the wall meets the body.
  HWxResult Lean(const TopoDS_Shape& wall, const TopTools_ListOfShape& faces,
                 const std::vector<std::pair<TopoDS_Shape, EntityName>>& names) {
    BRepOffsetAPI_DraftAngle draft(wall);
    if (rule_.taper != 0) {
      // The faces turn about their lines in this plane, so the thickness stays as given there: at
      // the wire, or where a ray from its middle meets the body.
      gp_Pnt level = middle_;
      if (rule_.thickAtRoot) {
        const std::optional<double> root = Hit(middle_, towards_, growth_.body);
        if (!root) return Fail(E_NoEffect, 212);
        level.Translate(towards_ * *root);
      }
      for (const TopoDS_Shape& face : faces) {
        draft.Add(TopoDS::Face(face), gp_Dir(towards_), -rule_.taper, gp_Pln(level, gp_Dir(towards_)));
        // Checked after each face, so that a failed one ends the wall with an error before
        // anything is built.
        if (!draft.AddDone()) return Fail(E_KernelFailed, 217);
      }
      draft.Build();
      if (!draft.IsDone()) return Fail(E_KernelFailed, 220);
    }
    // Tapering makes new faces, while the names were collected for those of the prism. This leads
    // from the old to the new.
    const auto now = [&](const TopoDS_Shape& shape) { return rule_.taper != 0 ? draft.ModifiedShape(shape) : shape; };
    Naming naming(growth_.feature);
    for (const auto& [face, name] : names) naming.Keep(now(face), name);
    TopologyPtr made;
    HWX_TRY(naming.Publish(now(wall), made));
    // Comes last, so a wall that fails adds no solid, and GrowRib can try again with nearer ends.
    growth_.solids.push_back(std::move(made));
    return {};
  }

  Growth& growth_;
  const RibRule& rule_;
  EEnds ends_;
  RibWay way_;
  gp_Pnt middle_;
  gp_Vec towards_;
  // By `last`: the start, then the end. Set in Grow for ends that have the body ahead of them.
  std::array<bool, 2> extended_{};
  std::vector<Side> sides_;
};

HWxResult GrowPost(Growth& growth, const RibPost& post) {
  const RibRule& rule = growth.rule;
  const gp_Vec towards = gp_Vec(growth.normal) * (rule.flipped ? -1 : 1);
  const gp_Pnt from = ToPnt(post.point).Translated(towards * -rule.postOffset);
  // The offset moves the start back, so it is added to the length: with offset 2 and distance 5
  // the post is 7 long and still ends 5 from the plane.
  const double length =
      rule.distance ? rule.postOffset + *rule.distance : growth.Reach(rule.postDiameter, rule.postTaper);
  const double radius = rule.postDiameter / 2, end = radius + length * std::tan(rule.postTaper);
  // Without a distance, Reach stops a narrowing post in time. With one it may close up: diameter
  // 2, length 20 and a tangent of -0.1 give an end radius of -1, which is refused. Written as a
  // negation, this refuses NaN too.
  if (!(radius > kNearest && end > kNearest && length > kNearest)) return Fail(E_BadInput, 245);
  const gp_Ax2 axes(from, gp_Dir(towards));
  // The kernel makes no cone of two equal radii.
  const TopoDS_Shape solid = std::abs(end - radius) < 1e-9 ? BRepPrimAPI_MakeCylinder(axes, radius, length).Shape()
                                                           : BRepPrimAPI_MakeCone(axes, radius, end, length).Shape();
  growth.starts.push_back(growth.NameOf(post.source, kFirst));
  if (!rule.distance) growth.missing.push_back(growth.NameOf(post.source, kLast));
  Naming naming(growth.feature);
  for (TopExp_Explorer face(solid, TopAbs_FACE); face.More(); face.Next()) {
    // The middle of a face tells its role: at height 0 it is the start, at the full length the far
    // end, and in between the side.
    const double height = gp_Vec(from, MiddleOf(TopoDS::Face(face.Current())).point).Dot(towards);
    const ERole role = height < kNearest ? kFirst : height > length - kNearest ? kLast : kSide;
    naming.Keep(face.Current(), growth.NameOf(post.source, role));
  }
  return naming.Publish(solid, growth.solids.emplace_back());
}

// Checked before any geometry is made: a null normal has no direction, and a taper of a right
// angle has no finite tangent. Posts stand along the normal, so they do not go with walls in the
// plane.
bool IsSound(const RibRule& rule) {
  const auto isAngle = [](double angle) { return std::abs(angle) < std::numbers::pi / 2; };
  return rule.normal.length() > 0 && rule.front >= 0 && rule.back >= 0 && rule.front + rule.back > kNearest &&
         (!rule.distance || *rule.distance > kNearest) && isAngle(rule.taper) && isAngle(rule.postTaper) &&
         (rule.posts.empty() || !rule.inPlane);
}

// Chooses the pieces of the walls outside the body that begin where they were drawn.
HWxResult ChoosePieces(const Growth& growth, std::span<const RibWire> wires, const Topology& outside,
                       TopologyPtr& walls) {
  std::vector<char> begins(outside.Faces().size()), open(begins);
  const auto isOf = [&](std::uint32_t face, const std::vector<EntityName>& names) {
    // The cut may have split or renamed a face, so its descent is asked for and not the name
    // itself.
    return std::ranges::any_of(names,
                               [&](EntityName name) { return outside.ComesFrom(outside.Faces()[face].name, name); });
  };
  for (std::uint32_t face = 0; face < begins.size(); ++face) {
    open[face] = isOf(face, growth.missing);
    begins[face] = isOf(face, growth.starts) || std::ranges::any_of(wires, [&](const RibWire& wire) {
                     return Touch(outside.Kernel().faces[face], wire.wire->Kernel().shape, kNearest);
                   });
  }
  TopologyPtr pieces;
  HWX_TRY(KeepLumps(
      growth.feature, outside, [&](std::uint32_t face) { return begins[face]; },
      [&](std::uint32_t face) { return open[face]; }, pieces));
  // The only piece that is left of a face has its name again.
  std::unordered_map<EntityName, std::uint32_t> left;
  // Counts the kept pieces by the face they come from. If a face was cut in two and one part is
  // dropped, the other takes the old name back. If both stay, both keep their own, as a name must
  // not occur twice.
  for (const Face& face : pieces->Faces()) ++left[pieces->Origin(face.name)];
  NewNames whole;
  for (const Face& face : pieces->Faces()) {
    const EntityName origin = pieces->Origin(face.name);
    if (origin && left[origin] == 1) whole.emplace(face.name, origin);
  }
  walls = WithNames(*pieces, whole);
  return {};
}

}  // namespace

HWxResult GrowRib(FeatureName feature, const TopologyPtr& body, std::span<const RibWire> wires, const RibRule& rule,
                  TopologyPtr& ribbed) {
  if (!body || !body->IsSolid() || wires.empty() || !IsSound(rule)) return Fail(E_BadInput, 296);
  return KernelCall([&]() -> HWxResult {
    BBox all = BoxOf(*body);
    for (const RibWire& wire : wires) {
      if (wire.wire) all.AddBox(BoxOf(*wire.wire));
    }
    // The diagonal of a box around body and wires, with some to spare: 100 gives 111, and a post
    // offset of -4 or 4 makes it 115.
    const double reach = 1.1 * (all.Max() - all.Min()).length() + 1 + std::abs(rule.postOffset);
    Growth growth{feature, *body, rule, gp_Dir(ToVec(rule.normal)), reach, {}, {}, {}};
    for (const RibWire& wire : wires) {
      // Ends that go far may meet outside the body.
      const bool isGrown = Attempt([&] { return Wall(growth, Wall::E_Far).Grow(wire); });
      // Only the second failure is passed on.
      if (!isGrown) HWX_TRY(Wall(growth, Wall::E_Near).Grow(wire));
    }
    for (const RibPost& post : rule.posts) HWX_TRY(GrowPost(growth, post));

    TopologyPtr walls = growth.solids.front(), outside, kept, made;
    const std::span<const TopologyPtr> others = std::span(growth.solids).subspan(1);
    // Walls and posts become one shape first, so that the cut and the choice of pieces see them
    // joined where they cross.
    if (!others.empty()) HWX_TRY(Combine(feature, EBoolean::Unite, *walls, others, walls));
    HWX_TRY(Combine(feature, EBoolean::Subtract, *walls, {&body, 1}, outside));
    // Nothing is left if the walls lie wholly inside the body.
    if (outside->Lumps().empty()) return Fail(E_NoEffect, 314);
    HWX_TRY(ChoosePieces(growth, wires, *outside, kept));
    HWX_TRY(Combine(feature, EBoolean::Unite, *body, {&kept, 1}, made));
    // A piece that does not touch the body adds a lump of its own. Fewer lumps are fine, as a wall
    // may join two of them.
    if (made->Lumps().size() > body->Lumps().size()) return Fail(E_NoEffect, 317);
    // Even if only the walls are wanted, they were united with the body above, so the same ones
    // are refused either way.
    ribbed = rule.onlyWalls ? std::move(kept) : std::move(made);
    return {};
  });
}

}  // namespace zox

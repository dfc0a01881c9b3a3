/*
 * Makes the solids that holes are cut with, and cuts them. DrillHoles has MakeHoleTools check the
 * input and run one Drill over the places, then subtracts the tools and refuses a result without
 * effect or with walls that thin out to a line. Drill turns half a section about the axis, reuses
 * the solid for equal holes and cuts it where an end surface is given. Prepare has to run before
 * MakeTool, which needs its boxes. When a space is given, a through tool may also get the clear
 * way above its mouth, from which OpenMouths extends it into the material around the mouth.
 */
#include "zo/details/Hole.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepGProp_Face.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <GeomAPI_IntCS.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <Geom_Line.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

#include "hwx/HWxResultMessageParent.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Reach.h"
#include "zo/body/Touch.h"
#include "zo/cut/KeepLumps.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Split.h"
#include "zo/cut/WholeSurface.h"
#include "zo/sweep/Profiles.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Hole"};
constexpr double kTurn = 2 * std::numbers::pi, kFlat = std::numbers::pi - 1e-6;

// The sides of a hole. Each has the same name in holes of all forms.
enum ESide : std::uint64_t {
  // The values go into the names through NameOf, so changing one renames faces. The loops over the
  // sides run from kAxis to kSky, and a new side must lie between these.
  kAxis = 1,
  kTop,
  kCollar,
  kCounterbore,
  kFloor,
  kSink,
  kBarrel,
  kBottom,
  kTip,
  kAbove,
  kSky
};

// A given depth makes a counterbore. Otherwise the depth of the cone follows from its angle: from
// radius 3 to mouth 6 at 90 degrees it is 3 / tan(45) = 3.
double MouthDepth(const HoleForm& form) {
  if (form.mouth == 0 || form.mouthDepth > 0) return form.mouthDepth;
  return (form.mouth - form.radius) / std::tan(form.mouthAngle / 2);
}

// How far a face rises above the mouth of a hole within a radius: the drill must come from above it, but from no
// further, or it would cut a wall that stands beside the hole.
double RiseAround(const TopoDS_Face& face, const HolePlace& place, double radius) {
  const gp_Vec into = gp_Vec(place.into.x, place.into.y, place.into.z).Normalized();
  const gp_Pnt mouth(place.point.x, place.point.y, place.point.z);
  const BRepAdaptor_Surface surface(face, false);
  if (surface.GetType() == GeomAbs_Plane) {
    // A slanted plane rises by the radius times the tangent of its slant, so by 5 at 45 degrees
    // and radius 5. One that runs nearly along the hole counts as a wall and gives 0.
    const double cosine = std::abs(into.Dot(surface.Plane().Axis().Direction()));
    return cosine > 1e-3 ? radius * std::sqrt(std::max(0.0, 1 - cosine * cosine)) / cosine : 0;
  }
  constexpr int kRays = 48;
  const gp_Ax2 axes(mouth, into);
  double rise = 0;
  for (int i = 0; i < kRays; ++i) {
    const double angle = i * kTurn / kRays;
    const gp_Vec out = gp_Vec(axes.XDirection()) * std::cos(angle) + gp_Vec(axes.YDirection()) * std::sin(angle);
    const gp_Pnt rim = mouth.Translated(out * radius);
    // The line meets the whole surface, not just the bounded face, and may cross it several times.
    // The crossing nearest to the level of the mouth counts. One below it gives a negative height,
    // which the maximum drops.
    const GeomAPI_IntCS crossing(new Geom_Line(rim, into), BRep_Tool::Surface(face));
    double nearest = 2 * radius;  // one that is steeper counts as a wall
    double height = 0;
    for (int p = 1; p <= crossing.NbPoints(); ++p) {
      const double above = -gp_Vec(rim, crossing.Point(p)).Dot(into);
      if (std::abs(above) < nearest) nearest = std::abs(above), height = above;
    }
    rise = std::max(rise, height * 1.001);  // between the rays
  }
  return rise;
}

// Whether a hole goes straight into a plane face, which then doesn't rise around it. Nearly all do.
bool IsSquare(const TopoDS_Face& face, const HolePlace& place) {
  // This is also true of planes along the hole, whose rise is 0 as well; MakeTool may pass over
  // both.
  return BRepAdaptor_Surface(face, false).GetType() == GeomAbs_Plane && RiseAround(face, place, 1) == 0;
}

// Whether the drill comes out of the body at this face, rather than going in.
bool Leaves(const TopoDS_Face& face, const HolePlace& place) {
  // The normal is taken at the foot of the mouth on the surface and points out of the body. Where
  // it goes with the drill, the material ends there. Without a foot the face counts as entered.
  const GeomAPI_ProjectPointOnSurf foot({place.point.x, place.point.y, place.point.z}, BRep_Tool::Surface(face));
  if (foot.NbPoints() == 0) return false;
  double u, v;
  foot.LowerDistanceParameters(u, v);
  gp_Pnt at;
  gp_Vec out;
  BRepGProp_Face(face).Normal(u, v, at, out);
  return out.Dot({place.into.x, place.into.y, place.into.z}) > 0;
}

// The boxes are widened by kNearest so that rounding doesn't sort out a point or a neighbour that
// just touches the face.
std::vector<Bnd_Box> BoxesOf(const Topology& body) {
  std::vector<Bnd_Box> boxes(body.Faces().size());
  for (std::uint32_t face = 0; face < boxes.size(); ++face) {
    AddAround(body, face, boxes[face]);
    boxes[face].Enlarge(kNearest);
  }
  return boxes;
}

// Whether two lines of sections are the same to the last digit.
bool AreSame(const PlaneCurve& a, const PlaneCurve& b) {
  const auto numbers = [](const PlaneCurve& line) {
    return std::tuple(line.source, line.start.x, line.start.y, line.end.x, line.end.y);
  };
  return numbers(a) == numbers(b);
}

// Whether the drill meets a face sooner or later.
bool LiesAhead(const Topology& sheet, const HolePlace& place) {
  bool isMet = false;
  const auto look = [&]() -> HWxResult {
    const gp_Pnt mouth(place.point.x, place.point.y, place.point.z);
    const gp_Dir into(place.into.x, place.into.y, place.into.z);
    // The line runs both ways from the mouth, so crossings behind it are left out. If the
    // calculation fails, the surface counts as not met.
    const GeomAPI_IntCS crossing(new Geom_Line(mouth, into), BRep_Tool::Surface(sheet.Kernel().faces.front()));
    for (int p = 1; p <= crossing.NbPoints(); ++p) isMet |= gp_Vec(mouth, crossing.Point(p)).Dot(into) > 0;
    return {};
  };
  return Attempt(look) && isMet;
}

class Drill {
 public:
  Drill(FeatureName feature, const Topology& body, const BBox& box, const HoleForm& form, const Topology* end,
        const BBox& space)
      : feature_(feature), body_(body), form_(form), end_(end), isForOthers_(!space.IsEmpty()), space_(space) {
    // isForOthers_ was set from the space as given, before the box of the body joins it here. The
    // body, the form and the end surface are not copied and must outlive the drill.
    space_.AddBox(box);
  }

  HWxResult Prepare() {
    return KernelCall([&]() -> HWxResult {
      boxes_ = BoxesOf(body_);
      return {};
    });
  }

  HWxResult MakeTool(const HolePlace& place, HoleTool& tool) {
    double rise = 0;
    HWX_TRY(KernelCall([&]() -> HWxResult {
      const gp_Pnt point(place.point.x, place.point.y, place.point.z);
      const TopoDS_Vertex mouth = BRepBuilderAPI_MakeVertex(point);
      // Faces at the mouth that the drill enters at a slant or that are curved decide how far
      // above it the tool begins. The highest one counts, and the quick test of the boxes comes
      // first.
      for (std::uint32_t i = 0; i < boxes_.size(); ++i) {
        const TopoDS_Face& face = body_.Kernel().faces[i];
        if (boxes_[i].IsOut(point) || IsSquare(face, place) || !Touch(mouth, face) || Leaves(face, place)) continue;
        rise = std::max(rise, RiseAround(face, place, std::max(form_.radius, form_.mouth)));
      }
      return {};
    }));
    const bool isThrough = form_.depth == 0 || end_;
    const double depth = isThrough ? WayThrough(place) : form_.depth;
    if (depth < kNearest) return Fail(E_NoEffect, 93);
    if (form_.mouth > 0 && MouthDepth(form_) > depth - kNearest) return Fail(E_BadMouth, 92);
    // A through tool goes on beyond the farthest corner by its own radius, so that its bottom
    // doesn't fall into a face on the far side.
    const double beyond = isThrough ? std::max(form_.radius, form_.mouth) : 0;
    HWX_TRY(Turn(place, Section(rise, depth + beyond, isThrough), tool.shape));
    // Turn has stored the uncut solid by now. CutAtEnd puts a new one into the pointer, so the
    // next equal hole still starts from the uncut one.
    if (end_) HWX_TRY(CutAtEnd(Mix(feature_, place.source), place, tool.shape));
    return isThrough && isForOthers_ ? ClearWay(place, rise, tool.above) : HWxResult();
  }

 private:
  // The way up to the far side of the space, or back to the near one
  double WayThrough(const HolePlace& place, double direction = 1) const {
    const WrgPoint3d low = space_.Min(), high = space_.Max();
    double way = 0;
    // The bits of the number choose low or high for x, y and z: 5 is high, low, high. Corners
    // behind the mouth don't count. Drilling down from the top of a box 10 high gives 10, and
    // direction -1 gives 0.
    for (int corner = 0; corner < 8; ++corner) {
      const WrgPoint3d at(corner & 1 ? high.x : low.x, corner & 2 ? high.y : low.y, corner & 4 ? high.z : low.z);
      way = std::max(way, (at - place.point).dot(place.into.normal()) * direction);
    }
    return way;
  }

  // Turns one half of a section about the axis of the hole. Equal holes get the same solid, for they are cut quicker.
  HWxResult Turn(const HolePlace& place, const std::vector<PlaneCurve>& section, TopologyPtr& tool) {
    const auto isEqual = [&](const Turned& other) {
      const WrgVector3d &one = place.into, &into = other.place.into;
      return one.x == into.x && one.y == into.y && one.z == into.z &&
             std::ranges::equal(section, other.section, AreSame);
    };
    const auto equal = std::ranges::find_if(turned_, isEqual);
    if (equal == turned_.end()) {
      HWX_TRY(TurnNew(place, section, tool));
      turned_.push_back({place, section, tool});
      return {};
    }
    HWX_TRY(Transform(*equal->tool, WrgMatrix3d::translation(place.point - equal->place.point), tool));
    NewNames names;
    // The moved copy still has the names of the first hole. Without new ones, the faces of the two
    // couldn't be told apart.
    for (std::uint64_t side = kAxis; side <= kSky; ++side) names[NameOf(equal->place, side)] = NameOf(place, side);
    tool = WithNames(*tool, names);
    return {};
  }

  HWxResult TurnNew(const HolePlace& place, const std::vector<PlaneCurve>& section, TopologyPtr& tool) const {
    const FeatureName feature = Mix(feature_, place.source);
    const WrgVector3d along = place.into.normal();
    const WrgVector3d out = along.perpendicular();
    // The x of the section goes out from the axis and its y into the body, as Section draws it.
    // Where around the axis it starts doesn't change the shape after a full turn.
    const WrgMatrix3d plane(place.point, out, along, out.cross(along));
    TopologyPtr wire;
    HWX_TRY(MakeWire(feature, section, plane, wire));
    HWX_TRY(Revolve(feature, {&wire, 1}, place.point, along, kTurn, tool));
    NewNames names;
    for (std::uint64_t side = kAxis; side <= kSky; ++side) {
      constexpr auto kEdge = static_cast<std::uint64_t>(EntityKind::Edge);
      // The inner value stands for the edge drawn for a side, the outer one for the face that it
      // sweeps. Both steps are replaced by NameOf, which Turn, CutAtEnd and OpenMouth rely on.
      names[Mix(feature, Mix(feature, side, kEdge), kEdge)] = NameOf(place, side);
    }
    tool = WithNames(*tool, names);
    return {};
  }

  // Makes the way above the mouth, as wide as that, when nothing stands in it.
  HWxResult ClearWay(const HolePlace& place, double rise, TopologyPtr& above) {
    // The way ends beyond the near side of the space: with radius 3, no rise and 40 up to that
    // side, at 43. When the space doesn't reach above the rise, none is made and the tool has no
    // way above.
    const double radius = std::max(form_.radius, form_.mouth), top = WayThrough(place, -1) + radius;
    if (top < rise + radius + kNearest) return {};
    const WrgPoint2d low(0, -rise), side(radius, -rise), high(radius, -top), end(0, -top);
    TopologyPtr way, inIt;
    HWX_TRY(Turn(place, {{kTop, low, side}, {kAbove, side, high}, {kSky, high, end}, {kAxis, end, low}}, way));
    const std::vector<TopologyPtr> solid{std::make_shared<const Topology>(body_)};
    const bool isClear =
        Attempt([&] { return Combine(feature_, EBoolean::Intersect, *way, solid, inIt); }) && inIt->Faces().empty();
    if (isClear) above = way;
    return {};
  }

  // One half of the hole's section, with x away from the axis and y into the body
  std::vector<PlaneCurve> Section(double rise, double depth, bool isThrough) const {
    std::vector<PlaneCurve> section;
    WrgPoint2d at(0, -rise);
    const auto to = [&](ESide side, double x, double y) {
      const WrgPoint2d next(x, y);
      // Steps of no length are left out, as they can't become edges. With no rise that is the
      // collar, which would go from the mouth to itself.
      if ((next - at).length() > kNearest) section.push_back({side, at, next});
      at = next;
    };
    to(kTop, std::max(form_.mouth, form_.radius), -rise);
    if (form_.mouthDepth > 0) {
      to(kCounterbore, form_.mouth, form_.mouthDepth);
      to(kFloor, form_.radius, form_.mouthDepth);
    } else if (form_.mouth > 0) {
      to(kCollar, form_.mouth, 0);
      to(kSink, form_.radius, MouthDepth(form_));
    }
    to(kBarrel, form_.radius, depth);
    // The depth is measured to where the full width ends, and the tip comes on top: radius 5 and
    // 90 degrees add 5. A through hole gets a flat bottom.
    const bool isPointed = form_.tip > 0 && form_.tip < kFlat && !isThrough;
    to(isPointed ? kTip : kBottom, 0, isPointed ? depth + form_.radius / std::tan(form_.tip / 2) : depth);
    to(kAxis, 0, -rise);
    return section;
  }

  // The name of a side, after the hole and what the side is in it
  EntityName NameOf(const HolePlace& place, std::uint64_t side) const {
    return Mix(feature_, place.source, kEntityKinds + side);
  }

  // Cuts the tool at the surface where holes end, and leaves the part with the mouth. Its other end is the bottom. A
  // surface beyond the body leaves all of it.
  HWxResult CutAtEnd(FeatureName feature, const HolePlace& place, TopologyPtr& tool) const {
    TopologyPtr whole, parts[2];
    HWX_TRY(WholeSurface(feature, *end_, BoxOf(*tool), place.point, whole));
    HWxResultMessageParent messages;
    const HWxResult split = Split(feature, *tool, *whole, &parts[0], &parts[1]);
    // A surface that misses the tool is accepted just when it lies ahead of the mouth. One behind
    // it, or not met at all, hands on the error of the split.
    if (split.Code() == E_NoEffect && LiesAhead(*whole, place)) {
      messages.AbortMessages();
      return {};
    }
    HWX_TRY(split);
    // Which part has the mouth isn't known beforehand. If KeepLumps fails to keep a lump by a face
    // from the top, the other part is tried.
    for (const TopologyPtr& part : parts) {
      const auto isTop = [&](std::uint32_t face) {
        return part->ComesFrom(part->Faces()[face].name, NameOf(place, kTop));
      };
      const auto isNone = [](std::uint32_t) { return false; };
      TopologyPtr kept;
      if (!Attempt([&] { return KeepLumps(feature, *part, isTop, isNone, kept); })) continue;
      NewNames names;
      // A face that comes from none of the tool's own was made by the cut, so it gets the name
      // that a flat bottom has in other holes.
      for (const Face& face : kept->Faces()) {
        const auto isOf = [&](const Face& side) { return kept->ComesFrom(face.name, side.name); };
        if (std::ranges::none_of(tool->Faces(), isOf)) names[face.name] = NameOf(place, kBottom);
      }
      const auto isBarrel = [&](const Face& face) { return kept->ComesFrom(face.name, NameOf(place, kBarrel)); };
      if (std::ranges::none_of(kept->Faces(), isBarrel)) return Fail(E_BadMouth, 147);
      tool = WithNames(*kept, names);
      return {};
    }
    return Fail(E_NoEffect, 145);
  }

  FeatureName feature_;
  const Topology& body_;
  const HoleForm& form_;
  const Topology* end_;
  bool isForOthers_;
  BBox space_;
  std::vector<Bnd_Box> boxes_;  // of the faces
  struct Turned {
    HolePlace place;
    std::vector<PlaneCurve> section;
    TopologyPtr tool;
  };
  std::vector<Turned> turned_;  // so far, one of each kind
};

// A depth of 0 means through, and a tip or mouth of 0 means none. The angle of the mouth must lie
// strictly between 0 and pi, as MouthDepth divides by the tangent of its half.
bool IsPossible(const HoleForm& form) {
  const auto isAngle = [](double angle) { return angle > 0 && angle < std::numbers::pi; };
  return IsLength(form.radius) && (form.depth == 0 || IsLength(form.depth)) && form.tip >= 0 &&
         form.tip <= std::numbers::pi + 1e-9 &&
         (form.mouth == 0 || (IsLength(form.mouth) && (IsLength(form.mouthDepth) || isAngle(form.mouthAngle))));
}

// Counts the edges at which the body is held together by nothing but a line.
std::size_t CountPinched(const Topology& body) {
  std::vector<int> uses(body.Edges().size());
  // An edge of an ordinary solid is used twice, by the two faces that meet there. Four uses mean
  // that two parts of the body just touch along it.
  for (const Coedge& coedge : body.Coedges()) ++uses[coedge.edge];
  return static_cast<std::size_t>(std::ranges::count_if(uses, [](int count) { return count > 2; }));
}

// Whether two cylinders touch along a line, with nothing between them there. The kernel doesn't see that they meet.
bool AreTangent(const TopoDS_Face& a, const TopoDS_Face& b) {
  const BRepAdaptor_Surface first(a), second(b);
  const gp_Cylinder one = first.Cylinder(), other = second.Cylinder();
  if (!one.Axis().IsParallel(other.Axis(), 1e-9)) return false;
  const gp_Vec along = one.Axis().Direction(), between(one.Location(), other.Location());
  const gp_Vec across = between - along * between.Dot(along);
  const double apart = across.Magnitude(), less = one.Radius() - other.Radius();
  // Cylinders beside each other have axes as far apart as the sum of the radii, one within the
  // other as their difference: 5 and 3 touch at 8 or at 2. A common axis is refused, also because
  // apart is a divisor below.
  const bool isBeside = std::abs(apart - one.Radius() - other.Radius()) < kNearest;
  if (apart < kNearest || !(isBeside || std::abs(apart - std::abs(less)) < kNearest)) return false;
  const double turn = other.Axis().Direction().Dot(one.Axis().Direction()), shift = between.Dot(along);
  // The height range of the second is brought to the axis of the first, with turn at -1 when the
  // axes run against each other. Both must share some length.
  const auto [low, high] =
      std::minmax({shift + turn * second.FirstVParameter(), shift + turn * second.LastVParameter()});
  const double from = std::max(first.FirstVParameter(), low), to = std::min(first.LastVParameter(), high);
  if (to - from < kNearest) return false;
  // The contact lies towards the other axis, except when the first cylinder is the inner one:
  // radius 3 at 0 within radius 5 at 2 touches at -3.
  const double out = isBeside || less > 0 ? one.Radius() : -one.Radius();
  const gp_Pnt point = one.Location().Translated(across * (out / apart) + along * ((from + to) / 2));
  const TopoDS_Vertex middle = BRepBuilderAPI_MakeVertex(point);
  return Touch(middle, a) && Touch(middle, b);
}

// Whether a cylinder and a plane touch in this way. Where they go on in each other, as at the end of a slot,
// they have an edge in common.
bool AreTangentApart(const TopoDS_Face& round, const TopoDS_Face& flat) {
  const BRepAdaptor_Surface first(round), second(flat, false);
  const gp_Cylinder cylinder = first.Cylinder();
  const gp_Vec along = cylinder.Axis().Direction(), normal = second.Plane().Axis().Direction();
  const double apart = gp_Vec(cylinder.Location(), second.Plane().Location()).Dot(normal);
  if (std::abs(along.Dot(normal)) > 1e-9 || std::abs(std::abs(apart) - cylinder.Radius()) > kNearest) return false;
  const double middle = (first.FirstVParameter() + first.LastVParameter()) / 2;
  const TopoDS_Vertex point =
      BRepBuilderAPI_MakeVertex(cylinder.Location().Translated(normal * apart + along * middle));
  if (!Touch(point, round) || !Touch(point, flat)) return false;
  // A shared edge at the point of contact means that the wall runs smoothly into the plane, so
  // nothing thins out to a line there.
  TopTools_IndexedMapOfShape edges;
  TopExp::MapShapes(flat, TopAbs_EDGE, edges);
  for (TopExp_Explorer edge(round, TopAbs_EDGE); edge.More(); edge.Next()) {
    const bool isSeam = BRep_Tool::IsClosed(TopoDS::Edge(edge.Current()), round);  // the wall goes on beyond it
    if (!isSeam && edges.Contains(edge.Current()) && Touch(point, edge.Current())) return false;
  }
  return true;
}

bool HasTangentWall(const Topology& body, const std::vector<bool>& isWall) {
  const std::vector<TopoDS_Face>& faces = body.Kernel().faces;
  const std::vector<Bnd_Box> boxes = BoxesOf(body);
  const auto isOf = [&](std::size_t face, SurfaceKind kind) { return body.Faces()[face].kind == kind; };
  for (std::size_t wall = 0; wall < faces.size(); ++wall) {
    // isWall has the same index as the faces. One of a pair must be a new cylinder wall, so
    // contacts that the body had before don't count against the hole.
    for (std::size_t other = 0; isWall[wall] && isOf(wall, SurfaceKind::Cylinder) && other < faces.size(); ++other) {
      if (other == wall || boxes[wall].IsOut(boxes[other])) continue;
      const bool isBeside = isOf(other, SurfaceKind::Cylinder)
                                ? AreTangent(faces[wall], faces[other])
                                : isOf(other, SurfaceKind::Plane) && AreTangentApart(faces[wall], faces[other]);
      if (isBeside) return true;
    }
  }
  return false;
}

// The margin keeps rounding from passing as a cut. If a measurement fails, the body counts as not
// less.
bool IsLess(const Topology& made, const Topology& body) {
  Measures now, before;
  return Measure(made, now).IsOk() && Measure(body, before).IsOk() && now.volume < before.volume * (1 - 1e-9);
}

// Whether one of the boxes comes into that of a solid, rather than touch it.
bool Meets(const Topology& solid, const std::vector<Bnd_Box>& boxes) {
  // Shrinking makes up for the kNearest by which BoxesOf widens its boxes. Meeting boxes don't
  // prove that the solids meet, which OpenMouth finds out by the intersection.
  const BBox box = BoxOf(solid).GrownBy(-2 * kNearest);
  if (box.IsEmpty()) return false;
  const Bnd_Box within({box.Min().x, box.Min().y, box.Min().z}, {box.Max().x, box.Max().y, box.Max().z});
  return std::ranges::any_of(boxes, [&](const Bnd_Box& other) { return !within.IsOut(other); });
}

// Has a tool begin where the material does in which its mouth lies.
HWxResult OpenMouth(FeatureName feature, const HoleTool& tool, const TopologyPtr& body, TopologyPtr& opened) {
  TopologyPtr closed, over;
  // A lump counts when it keeps a face named as one of the tool, which is the top that both have
  // at the mouth. With the mouth at 10 in a plate from 5 to 15, the piece from 10 to 15 is added.
  // Material further up that doesn't reach the mouth stays.
  HWX_TRY(Combine(feature, EBoolean::Intersect, *tool.above, {&body, 1}, closed));
  const auto isAtMouth = [&](std::uint32_t face) {
    const auto isTop = [&](const Face& top) { return closed->ComesFrom(closed->Faces()[face].name, top.name); };
    return std::ranges::any_of(tool.shape->Faces(), isTop);
  };
  const auto isNone = [](std::uint32_t) { return false; };
  const bool isOpen =
      closed->Faces().empty() || !Attempt([&] { return KeepLumps(feature, *closed, isAtMouth, isNone, over); });
  return isOpen ? HWxResult() : Combine(feature, EBoolean::Unite, *tool.shape, {&over, 1}, opened);
}

}  // namespace

HWxResult MakeHoleTools(FeatureName feature, const Topology& body, const HoleForm& form,
                        std::span<const HolePlace> places, const Topology* end, FeatureName owner, const BBox& space,
                        std::vector<HoleTool>& tools) {
  // The negated comparison refuses a length that is not a number as well as zero.
  const auto isWrong = [](const HolePlace& place) { return !(place.into.length() > 0) || !IsNear(place.point); };
  if (!body.IsSolid() || !IsPossible(form) || places.empty() || std::ranges::any_of(places, isWrong)) {
    return Fail(E_BadInput, 175);
  }
  if (form.mouth != 0 && form.mouth < form.radius + kNearest) return Fail(E_BadMouth, 177);
  constexpr double kMostTimes = 1e4;  // beside a larger tool, the kernel doesn't find the body
  const BBox box = BoxOf(body);
  if (std::max({form.radius, form.mouth, form.depth}) > kMostTimes * (box.Max() - box.Min()).length()) {
    return Fail(E_HoleTooLarge, 178);
  }
  Drill drill(feature, body, box, form, end, space);
  HWX_TRY(drill.Prepare());
  for (const HolePlace& place : places) {
    HoleTool tool;
    HWX_TRY(drill.MakeTool(place, tool));
    for (TopologyPtr* shape : {&tool.shape, &tool.above}) {
      if (owner && *shape) *shape = Renamed(**shape, owner);
    }
    tools.push_back(std::move(tool));
  }
  return {};
}

HWxResult OpenMouths(FeatureName feature, std::span<const HoleTool> tools, const TopologyPtr& body,
                     std::vector<TopologyPtr>& opened) {
  std::vector<Bnd_Box> boxes;
  for (const HoleTool& tool : tools) {
    // A tool gets its entry whether it is changed or not. The reference is good for this round, as
    // the next emplace_back may move the entries.
    TopologyPtr& shape = opened.emplace_back(tool.shape);
    if (!tool.above) continue;
    if (boxes.empty()) boxes = BoxesOf(*body);
    if (Meets(*tool.above, boxes)) HWX_TRY(OpenMouth(feature, tool, body, shape));
  }
  return {};
}

HWxResult DrillHoles(FeatureName feature, const Topology& body, const HoleForm& form, std::span<const HolePlace> places,
                     const Topology* end, TopologyPtr& drilled, FeatureName owner) {
  std::vector<HoleTool> drills;
  HWX_TRY(MakeHoleTools(feature, body, form, places, end, owner, {}, drills));
  std::vector<TopologyPtr> tools;
  for (const HoleTool& drill : drills) tools.push_back(drill.shape);
  TopologyPtr made;
  HWX_TRY(Combine(feature, EBoolean::Subtract, body, tools, made));
  std::vector<bool> isWall;
  for (const Face& face : made->Faces()) {
    // This goes back through the origins of a face until one is found in the old body. When there
    // is none the name ends at 0, and the face was made by a tool.
    EntityName whole = face.name;
    while (whole && body.Find(EntityKind::Face, whole) == kNoIndex) whole = made->Origin(whole);
    isWall.push_back(whole == 0);
  }
  // One that goes on in another of its size has no wall of its own.
  if (std::ranges::find(isWall, true) == isWall.end() && !IsLess(*made, body)) return Fail(E_NoEffect, 187);
  // The count is compared with that before, so that a body which already has such edges can still
  // be drilled elsewhere.
  if (CountPinched(*made) > CountPinched(body)) return Fail(E_ThinWall, 188);
  bool isThin = false;
  HWX_TRY(KernelCall([&]() -> HWxResult {
    isThin = HasTangentWall(*made, isWall);
    return {};
  }));
  if (isThin) return Fail(E_ThinWall, 212);
  drilled = std::move(made);
  return {};
}

}  // namespace zox

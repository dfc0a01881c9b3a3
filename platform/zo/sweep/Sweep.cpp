/*
 * Moves wires along a path and makes a solid or a sheet of them. Sweep checks the input, finds
 * where the profile stands on the path, and builds a Course, which gives the placement of the
 * profile at a leg and parameter. Plain motions go through MakePiece to the kernel's pipe. Those
 * that twist, grow or follow a rail go to Parted, and so do plain ones with corners that the pipe
 * turns inexactly, if there is room. A plain solid that meets itself is made again by MakeInParts.
 * Pipe, Course and Parted hold references to the path, which must outlive them.
 */
#include "zo/sweep/Sweep.h"

#include <BOPAlgo_ArgumentAnalyzer.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBndLib.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepTools.hxx>
#include <Bnd_Box.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Line.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <numbers>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/Measure.h"
#include "zo/body/Reach.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Pieces.h"
#include "zo/cut/Sheets.h"
#include "zo/cut/Split.h"
#include "zo/names/Naming.h"
#include "zo/sweep/Motion.h"
#include "zo/sweep/Path.h"
#include "zo/wires/Areas.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Sweep"};
// Angles are in radians. The limit on turns also bounds the work: PlacesOn takes 8 spans for a
// turn, so 100 turns on a straight leg give about 800.
constexpr double kTurn = 2 * std::numbers::pi, kMostTurns = 100;

// The centre of the box round the wires, not their centre of mass. The box of no wires has no
// corners, so there must be at least one; Sweep refuses empty outlines before.
gp_Pnt MiddleOf(std::span<const TopologyPtr> wires) {
  Bnd_Box box;
  for (const TopologyPtr& wire : wires) BRepBndLib::Add(wire->Kernel().shape, box);
  return gp_Pnt((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
}

// Takes 25 points on an edge, both ends included. So the first and last points of the result are
// ends of the first and last edges, on which PlaneAcross relies. Radius, depth and folds are
// measured at these points, not on the exact curves.
std::vector<gp_Pnt> PointsOn(std::span<const TopologyPtr> wires) {
  constexpr int kPoints = 24;
  std::vector<gp_Pnt> points;
  for (const TopologyPtr& wire : wires) {
    for (const TopoDS_Edge& edge : wire->Kernel().edges) {
      const BRepAdaptor_Curve curve(edge);
      const double from = curve.FirstParameter(), step = (curve.LastParameter() - from) / kPoints;
      for (int i = 0; i <= kPoints; ++i) points.push_back(curve.Value(from + i * step));
    }
  }
  return points;
}

// The plane of a straight profile, which has none of its own: the one that is most upright to the path
gp_Pln PlaneAcross(const gp_Vec& along, const gp_Pnt& middle, const std::vector<gp_Pnt>& profile) {
  const gp_Vec line = gp_Vec(profile.front(), profile.back());
  // The double product leaves the part of the path's direction that is upright to the line. With
  // line (1,0,0) and along (1,0,1) the first product is (0,-1,0) and the second (0,0,1). It is
  // zero if the line runs along the path or its ends coincide; then the path's own direction
  // serves.
  const gp_Vec normal = line.Crossed(along).Crossed(line);
  return {middle, normal.Magnitude() > 1e-9 ? normal : along};
}

// Where a profile stands on its path
struct Stand {
  Path::Place place{};
  gp_Vec off{};  // from there to the plane of the profile, if the path doesn't reach it
  // If true, Sweep leaves the profile where it is instead of first moving it to the start of the
  // path.
  bool isAtStart = true;
};

// The start of the path if it lies in the plane of the profile, or else the next place at which the path comes through.
Stand FindStand(const Path& path, const gp_Pln& plane, const gp_Pnt& middle) {
  // The least cosine between the path and the normal of the plane. Below it the path runs within
  // the plane and doesn't come through.
  constexpr double kAlongIt = 1e-6;
  const gp_Vec normal = plane.Axis().Direction();
  const auto uprightness = [&](const Path::Frame& frame) { return std::abs(normal.Dot(frame.along)); };
  const Path::Frame& start = path.Start();
  Stand stand{{0, path.Legs().front().from}};
  if (plane.Distance(start.point) < kNearest && uprightness(start) > kAlongIt) return stand;
  // A crossing must be no farther from the middle of the profile than the start of the path is, or
  // it is passed over.
  double least = start.point.Distance(middle), best = kAlongIt;
  for (const Path::Place& place : path.Through(plane)) {
    const Path::Frame frame = path.At(place.leg, place.parameter);
    const double distance = frame.point.Distance(middle), upright = uprightness(frame);
    if (upright < kAlongIt || distance > least + kNearest) continue;
    // Both legs at a corner give the same point, so their distances agree within kNearest. The leg
    // that is more upright to the plane wins.
    if (distance > least - kNearest && upright < best) continue;  // the other leg at a corner
    stand = {place, {}, false}, least = distance, best = upright;
  }
  if (stand.isAtStart) {
    // The shortest way from the start to the plane, along its normal. For the plane z = 5 and a
    // start at (1,2,0) it is (0,0,5). It is about zero if the path starts in the plane but runs
    // along it; the profile then counts as standing at the start.
    stand.off = normal * normal.Dot(gp_Vec(start.point, plane.Location()));
    stand.isAtStart = stand.off.Magnitude() < kNearest;
  }
  return stand;
}

// The motion of the profile, with all that the form asks for
class Course {
 public:
  Course(const Path& path, const SweepForm& form, const std::vector<gp_Pnt>& profile, const Stand& stand)
      : path_(path),
        form_(form),
        home_(path.At(stand.place.leg, stand.place.parameter)),
        off_(stand.off),
        wayHome_(path.LengthAt(stand.place.leg, stand.place.parameter)) {
    for (const gp_Pnt& point : profile) {
      // Points are measured as if the profile had already been moved up to the path. A circle of
      // radius 2 centred on the path and upright to it gives a radius of 2 and a depth of 0.
      const gp_Vec out = gp_Vec(home_.point, point) - off_;
      radius_ = std::max(radius_, out.Crossed(home_.along).Magnitude());
      depth_ = std::max(depth_, std::abs(out.Dot(home_.along)));
    }
    if (form.rail) rail_ = std::make_unique<Path>(*form.rail, path.Start().point);
    // Comes last, since the length of a rest depends on the radius and depth found above.
    FindRests();
  }

  // A stretch round a corner on which the profile neither turns nor grows, so that both sides fit together
  struct Rest {
    std::size_t leg;  // that begins at the corner
    double from, to;  // on the way
    double Reach() const { return (to - from) / 2; }
  };
  const std::vector<Rest>& Rests() const { return rests_; }
  // Rests must begin after the start, lie apart from each other and end before the path does.
  // Rests at 3 to 5 and 4.5 to 6.5 fail, because the second begins before the first has ended.
  bool HasRoom() const {
    double end = 0;
    for (const Rest& rest : rests_) {
      if (rest.from < end) return false;
      end = rest.to;
    }
    return end < path_.Length();
  }

  // A parallel sweep counts as plain too, since the kernel's pipe can do it.
  bool IsPlain() const { return form_.twist == 0 && form_.taper == 0 && !rail_; }
  // Growth changes in one direction along the path and pauses at rests, so its least value is at
  // one of the ends.
  double LeastGrowth() const { return std::min(GrowthAt(0), GrowthAt(path_.Length())); }
  const gp_Vec& AlongHome() const { return home_.along; }  // the direction of the path where the profile stands

  // The transformation that takes the profile from where it was drawn to this place on the path.
  // For a plain motion it keeps sizes and angles.
  gp_Trsf At(std::size_t leg, double parameter) const {
    Path::Frame now = path_.At(leg, parameter);
    // With the directions taken from home, the displacement below is a mere shift.
    if (form_.isParallel) now.along = home_.along, now.side = home_.side;
    gp_Trsf move, twist, growth;
    gp_Vec side = home_.side;
    if (rail_) {
      side = ToRail(home_), now.side = ToRail(now);
      // The profile is scaled by the ratio of the distances to the rail: 2 at home and 3 here make
      // it 1.5 times as large. ToRail refuses distances near zero, so the division holds.
      growth.SetScale(now.point, now.side.Magnitude() / side.Magnitude());
    } else if (!IsPlain()) {
      const double way = path_.LengthAt(leg, parameter);
      // The angle is zero at home and spread evenly over the moving way, so that both ends of the
      // path differ by the whole twist. Half a turn over a way of 10 with a rest of 2 is spread
      // over 8.
      twist.SetRotation(gp_Ax1(now.point, now.along), form_.twist * WayFromHome(way) / MovingWay(path_.Length()));
      growth.SetScale(now.point, GrowthAt(way));
    }
    // The first frame includes the offset, so a profile beside the path is also carried up to it.
    move.SetDisplacement(gp_Ax3(home_.point.Translated(off_), home_.along, side),
                         gp_Ax3(now.point, now.along, now.side));
    // The rightmost acts first: the profile is placed, then turned about the path, then scaled
    // about the point on it. The last two leave that point where it is.
    return growth * twist * move;
  }

 private:
  void FindRests() {
    const double slope = std::tan(form_.taper) / radius_;
    // The rests aren't known yet, so this is growth without any pause, which is at least as much
    // as the profile will reach. Both ends are looked at, as a negative taper makes the profile
    // largest at the start.
    const double growth = std::max({1.0, 1 + (path_.Length() - wayHome_) * slope, 1 - wayHome_ * slope});
    for (std::size_t leg = 1; leg < path_.Legs().size(); ++leg) {
      const double turn = path_.TurnBefore(leg), at = path_.LengthAt(leg, path_.Legs()[leg].from);
      // The plane that halves a corner meets the outermost point this far from it. A radius of 2
      // and a turn of 90 degrees give 2 * tan(45) = 2, so a rest of 4. Depth is added for profiles
      // that aren't upright to the path.
      const double reach = (radius_ * std::tan(turn / 2) + depth_) * growth;
      if (turn > kSmoothCurves) rests_.push_back({leg, at - reach, at + reach});
    }
  }
  // The length of the way without the rests on it. With a rest from 3 to 5, a way of 2 stays 2, 4
  // becomes 3, and 10 becomes 8.
  double MovingWay(double way) const {
    double moving = way;
    for (const Rest& rest : rests_) moving -= std::clamp(way - rest.from, 0.0, rest.to - rest.from);
    return moving;
  }
  double WayFromHome(double way) const { return MovingWay(way) - MovingWay(wayHome_); }
  // Is 1 where the profile stands, and less or more before it, since the way from home is negative
  // there. With a radius of 2 and a taper of 45 degrees the profile doubles over a moving way of
  // 2.
  double GrowthAt(double way) const { return 1 + WayFromHome(way) * std::tan(form_.taper) / radius_; }

  // The vector to the rail, in the plane across the path
  gp_Vec ToRail(const Path::Frame& frame) const {
    // The rail may come through the plane across the path more than once; the nearest place
    // counts.
    gp_Vec nearest;
    double least = 1e100;
    for (const Path::Place& place : rail_->Through(gp_Pln(frame.point, frame.along))) {
      const gp_Vec to(frame.point, rail_->Legs()[place.leg].curve->Value(place.parameter));
      if (to.Magnitude() < least) nearest = to, least = to.Magnitude();
    }
    // The first bound means that nothing was found. A vector shorter than the second gives no
    // direction and can't be divided by.
    if (least > 1e99 || least < 1e-6) throw Standard_Failure("The rail ends before the path, or meets it.");
    return nearest;
  }

  // Both references must stay valid as long as the course is in use.
  const Path& path_;
  const SweepForm& form_;
  Path::Frame home_;  // where the profile stands
  gp_Vec off_;        // from there to the profile
  double wayHome_;
  std::unique_ptr<Path> rail_;
  double radius_ = 0, depth_ = 0;  // of the profile about the path, and along it
  std::vector<Rest> rests_;
};

// Whether the profile runs backwards somewhere: it does where the path bends towards it more tightly than it is wide.
bool Folds(const Path& path, const Course& course, const std::vector<gp_Pnt>& profile, gp_Vec normal, bool isParallel) {
  constexpr int kPlaces = 100;
  // The normal must point the way the path goes at home, so that a positive product below means
  // forwards.
  if (normal.Dot(course.AlongHome()) < 0) normal.Reverse();
  for (std::size_t leg = 0; leg < path.Legs().size(); ++leg) {
    const double from = path.Legs()[leg].from, step = (path.Legs()[leg].to - from) / kPlaces;
    for (int i = 0; i <= kPlaces; ++i) {
      const double at = from + i * step;
      const Path::Frame frame = path.At(leg, at);
      const gp_Trsf place = course.At(leg, at);
      // The product of direction and curvature is the rate at which the profile turns as it goes
      // along the path.
      const gp_Vec turned = normal.Transformed(place), bend = frame.along.Crossed(path.CurvatureAt(leg, at));
      for (const gp_Pnt& point : profile) {
        const gp_Vec out(frame.point, point.Transformed(place));
        // A point moves with the path and with its turning. On an arc of radius 5, a point 6
        // towards the centre moves by 1 - 6/5 = -0.2 of the path's step, which is backwards; one
        // at 4 moves by 0.2. A parallel profile doesn't turn, so its points move as the path does.
        const gp_Vec way = isParallel ? frame.along : frame.along + bend.Crossed(out);
        // The transformed normal has grown with the profile, so the bound grows with it. Motion
        // within the plane of the profile counts as a fold too.
        if (turned.Dot(way) < 1e-6 * turned.Magnitude()) return true;
      }
    }
  }
  return false;
}

// The places at which the motion over a leg is taken
std::vector<double> PlacesOn(const Path::Leg& leg, double twist) {
  const GeomAdaptor_Curve curve(leg.curve, leg.from, leg.to);
  // The parameter of a circle is its angle, so the difference is the turn. Other curves are taken
  // to make a full turn, which gives them 9 spans without a twist.
  const double turn = curve.GetType() == GeomAbs_Line     ? 0
                      : curve.GetType() == GeomAbs_Circle ? leg.to - leg.from
                                                          : kTurn;
  // An untwisted arc of 100 degrees gives 1 + int(2.2) = 3 spans, hence 4 places.
  const int spans = 1 + static_cast<int>(8 * (turn + std::abs(twist)) / kTurn);
  std::vector<double> places;
  for (int i = 0; i <= spans; ++i) places.push_back(leg.from + (leg.to - leg.from) * i / spans);
  // A spline may be less smooth at its knots, so the inner ones become places as well. Sorting and
  // dropping near doubles keeps spans from being empty.
  if (const auto spline = Handle(Geom_BSplineCurve)::DownCast(leg.curve)) {
    for (const double knot : spline->Knots()) {
      if (knot > leg.from + 1e-9 && knot < leg.to - 1e-9) places.push_back(knot);
    }
    std::ranges::sort(places);
    const auto isSame = [](double a, double b) { return b - a < 1e-9; };
    places.erase(std::unique(places.begin(), places.end(), isSame), places.end());
  }
  return places;
}

// The numbers that name the flat ends of a profile, beside its own number
struct PipeEnds {
  // These are added to the number that Make gets. With the defaults, a wire numbered 2 has ends 2
  // and 3.
  std::uint32_t first = 0, last = 1;
};

// Sweeps one wire in the kernel's own way.
class Pipe {
 public:
  Pipe(FeatureName feature, const Path& path, bool isParallel, ESweep kind, const PipeEnds& ends = {})
      : feature_(feature), path_(path), isParallel_(isParallel), kind_(kind), ends_(ends) {}

  // The wire must already stand at the start of the path; MakePiece moves it there.
  HWxResult Make(const Topology& wire, std::size_t number, TopologyPtr& made) const {
    std::vector<TopoDS_Edge> legs;
    // Fills legs with the edges of the path. The naming below pairs them with Legs() by index, so
    // both must keep the same order.
    BRepOffsetAPI_MakePipeShell pipe(path_.MakeWire(legs));
    pipe.SetTolerance(1e-7, 1e-7, 1e-4);
    // Sides go on to a sharp edge at a corner instead of being rounded off.
    pipe.SetTransitionMode(BRepBuilderAPI_RightCorner);
    if (isParallel_) pipe.SetMode(gp_Ax2(path_.Start().point, path_.Start().along));
    pipe.Add(wire.Kernel().shape, TopExp::FirstVertex(legs.front(), true));  // it would look for a place itself
    pipe.Build();
    if (!pipe.IsDone()) return Fail(E_KernelFailed, 174);
    if (kind_ == ESweep::Solid && !pipe.MakeSolid()) return Fail(E_KernelFailed, 175);
    Naming naming(feature_);
    for (std::size_t leg = 0; leg < legs.size(); ++leg) {
      // The kernel tells which faces come from a leg and which from an edge of the wire, but a
      // side needs the name of both. So the faces of the leg are gathered first, and those of an
      // edge are named if they are among them.
      TopTools_MapOfShape along;
      for (const TopoDS_Shape& face : pipe.Generated(legs[leg])) along.Add(face);
      for (std::size_t e = 0; e < wire.Edges().size(); ++e) {
        const EntityName name = Mix(wire.Edges()[e].name, path_.Legs()[leg].name);
        for (const TopoDS_Shape& face : pipe.Generated(wire.Kernel().edges[e])) {
          if (along.Contains(face)) naming.Derive(face, name, EntityKind::Edge);
        }
      }
    }
    // On a closed path the solid has no flat ends to number.
    if (kind_ == ESweep::Solid && !path_.IsClosed()) {
      naming.Number(pipe.FirstShape(), static_cast<std::uint32_t>(number) + ends_.first);
      naming.Number(pipe.LastShape(), static_cast<std::uint32_t>(number) + ends_.last);
    }
    return naming.PublishCut(pipe.Shape(), made);  // which makes one face of sides in one plane
  }

 private:
  FeatureName feature_;
  const Path& path_;
  bool isParallel_;
  ESweep kind_;
  PipeEnds ends_;
};

// Makes a pipe for each wire, less those within it.
HWxResult MakePipes(FeatureName feature, const Outlines& wires, std::span<const Area> areas, const Pipe& pipe,
                    ESweep kind, TopologyPtr& made) {
  std::vector<TopologyPtr> parts;
  // Without flat ends there is nothing to number, so wires of a sheet pass 0. Sweep finds no areas
  // for a sheet, and the loop over them is skipped.
  if (kind == ESweep::Sheet) {
    for (const TopologyPtr& wire : wires) HWX_TRY(pipe.Make(*wire, 0, parts.emplace_back()));
  }
  for (const Area& area : areas) {
    std::vector<TopologyPtr> holes;
    TopologyPtr& part = parts.emplace_back();
    for (std::size_t i = 0; i < wires.size(); ++i) {
      TopTools_MapOfShape own;
      for (TopExp_Explorer edge(area.face, TopAbs_EDGE); edge.More(); edge.Next()) own.Add(edge.Current());
      // A wire belongs to the area if its first edge is among those of the face. This works only
      // if the face was made from these very edges, so MakePiece finds the areas again after it
      // has moved the wires.
      if (!own.Contains(wires[i]->Kernel().edges.front())) continue;
      // Numbers go in steps of two, as a wire has two ends. The wire named by the area gives the
      // body; others on its face give holes, which are cut out below.
      HWX_TRY(pipe.Make(*wires[i], 2 * wires.NumberOf(i), i == area.wire ? part : holes.emplace_back()));
    }
    if (!holes.empty()) HWX_TRY(Combine(feature, EBoolean::Subtract, *part, holes, part));
  }
  if (parts.size() == 1) {
    made = std::move(parts.front());
    return {};
  }
  return PutTogether(feature, parts, made);
}

// Has the kernel look for parts of the body that cross each other, the one check that is switched
// on here.
bool MeetsItself(const Topology& body) {
  BOPAlgo_ArgumentAnalyzer analyzer;
  analyzer.SetShape1(body.Kernel().shape);
  analyzer.SelfInterMode() = true;
  analyzer.Perform();
  return analyzer.HasFaulty();
}

// A vector ignores the shift of the transformation but keeps its turn and scale, so the images of
// the axes together with the origin describe all of it.
WrgMatrix3d ToMatrix(const gp_Trsf& move) {
  const auto image = [&](const gp_Dir& axis) {
    const gp_Vec turned = gp_Vec(axis).Transformed(move);
    return WrgVector3d(turned.X(), turned.Y(), turned.Z());
  };
  const gp_XYZ& origin = move.TranslationPart();
  return {{origin.X(), origin.Y(), origin.Z()}, image(gp::DX()), image(gp::DY()), image(gp::DZ())};
}

constexpr std::uint32_t kInner = 1 << 20;  // ends that lie within the solid

// The outer ends keep 0 and 1; inner ones get numbers far above those of the wires. Of three
// pieces, the first has 0 and 1048577, the second 2097152 and 2097153.
PipeEnds EndsOf(std::size_t piece, bool isFirst, bool isLast) {
  const auto number = static_cast<std::uint32_t>(kInner * (piece + 1));
  return {isFirst ? 0 : number, isLast ? 1 : number + 1};
}

// Sweeps over a piece of a path, from this place of the profile.
HWxResult MakePiece(FeatureName feature, const Outlines& wires, const gp_Trsf& start, const Path& piece,
                    bool isParallel, ESweep kind, const PipeEnds& ends, TopologyPtr& made) {
  // Holds pointers of its own, so that the wires of the caller stay in place for the next piece.
  std::vector<TopologyPtr> moved(wires.begin(), wires.end());
  if (start.Form() != gp_Identity) {
    for (TopologyPtr& wire : moved) HWX_TRY(Transform(*wire, ToMatrix(start), wire));
  }
  const Outlines outlines(moved, wires.numbers);
  gp_Pln plane;
  std::vector<Area> areas;
  if (kind == ESweep::Solid) {
    HWX_TRY(FindPlane(*moved.front(), plane));
    HWX_TRY(FindAreas(outlines, plane, areas));
  }
  return MakePipes(feature, outlines, areas, Pipe(feature, piece, isParallel, kind, ends), kind, made);
}

// Sweeps along a path that crosses itself, in parts that don't: each goes round one corner, from the middle of a leg to
// that of the next one.
HWxResult MakeInParts(FeatureName feature, const Outlines& wires, const Path& path, const Course& course,
                      bool isParallel, TopologyPtr& made) {
  const std::vector<Path::Leg>& legs = path.Legs();
  // Two legs would give a single part, the whole path again. A closed path has no loose ends from
  // which the parts could set out.
  if (legs.size() < 3 || path.IsClosed()) return Fail(E_SweepMeetsItself, 266);
  const auto middleOf = [&](std::size_t leg) { return (legs[leg].from + legs[leg].to) / 2; };
  std::vector<TopologyPtr> parts(legs.size() - 1);
  for (std::size_t i = 0; i < parts.size(); ++i) {
    const bool isFirst = i == 0, isLast = i + 1 == parts.size();
    // Four legs give three parts: leg 0 with half of leg 1, the rest of leg 1 with half of leg 2,
    // and the rest of leg 2 with leg 3.
    std::vector<Path::Leg> pair{legs[i], legs[i + 1]};
    if (!isFirst) pair[0].from = middleOf(i);
    if (!isLast) pair[1].to = middleOf(i + 1);
    const PipeEnds ends = EndsOf(i, isFirst, isLast);
    HWX_TRY(
        MakePiece(feature, wires, course.At(i, pair[0].from), Path(pair), isParallel, ESweep::Solid, ends, parts[i]));
    // Such a part bends into itself round a single corner, and uniting it with others wouldn't
    // mend that.
    if (MeetsItself(*parts[i])) return Fail(E_SweepMeetsItself, 287);
  }
  TopologyPtr whole;
  HWX_TRY(Combine(feature, EBoolean::Unite, *parts.front(), std::span(parts).subspan(1), whole));
  // Where the parts fit together nothing is left of the ends between them.
  for (std::size_t i = 0; i < 2 * wires.size() * parts.size(); ++i) {
    const std::size_t end = kInner * (i / (2 * wires.size()) + 1) + i % (2 * wires.size());
    const EntityName name = Mix(feature, end, static_cast<std::uint64_t>(EntityKind::None));
    const auto isIt = [&](const Face& face) { return whole->ComesFrom(face.name, name); };
    if (std::ranges::any_of(whole->Faces(), isIt)) return Fail(E_SweepMeetsItself, 296);
  }
  made = std::move(whole);
  return {};
}

// Goes by the type of the curve: a spline that happens to be straight doesn't count.
bool IsStraight(const Path::Leg& leg) { return GeomAdaptor_Curve(leg.curve).GetType() == GeomAbs_Line; }

// Whether the kernel leads the profile round corners as it is: only walls that are flat or round meet there exactly, if
// both legs are straight. It takes corners that hardly turn for smooth ones.
bool TurnsExactly(std::span<const TopologyPtr> wires, const Path& path, const gp_Dir& along) {
  constexpr double kUpright = 1e-9, kLeastTurn = 0.02;
  const std::vector<Path::Leg>& legs = path.Legs();
  for (std::size_t leg = 1; leg < legs.size(); ++leg) {
    const double turn = path.TurnBefore(leg);
    // Turns between kSmoothCurves and 0.02, about one degree, are corners that the kernel would
    // take for smooth, so they aren't exact either.
    const bool isExact = turn > kLeastTurn && IsStraight(legs[leg - 1]) && IsStraight(legs[leg]);
    if (turn > kSmoothCurves && !isExact) return false;
  }
  return std::ranges::all_of(wires, [&](const TopologyPtr& wire) {
    return std::ranges::all_of(wire->Kernel().edges, [&](const TopoDS_Edge& edge) {
      // An arc makes a round wall only if its axis runs along the path; one that stands aslant
      // would give an elliptic wall.
      const BRepAdaptor_Curve curve(edge);
      return curve.GetType() == GeomAbs_Line ||
             (curve.GetType() == GeomAbs_Circle && curve.Circle().Axis().Direction().IsParallel(along, kUpright));
    });
  });
}

// Sweeps from corner to corner. Between two of them the way is smooth; there each part goes on straight, until both are
// cut where they meet. One that twists or grows has surfaces of our own: the kernel's laws are broken at corners and
// inexact on splines.
class Parted {
 public:
  Parted(FeatureName feature, const Outlines& wires, std::span<const Area> areas, const Path& path,
         const Course& course, double twist)
      : feature_(feature), wires_(wires), areas_(areas), path_(path), course_(course), twist_(twist) {}

  HWxResult Make(TopologyPtr& made) const {
    const std::vector<Course::Rest>& corners = course_.Rests();
    // Two corners make three parts. The first has no corner before it and the last none after it,
    // which the null pointers tell.
    std::vector<TopologyPtr> parts(corners.size() + 1);
    for (std::size_t i = 0; i < parts.size(); ++i) {
      const Course::Rest* before = i == 0 ? nullptr : &corners[i - 1];
      const Course::Rest* after = i == corners.size() ? nullptr : &corners[i];
      HWX_TRY(course_.IsPlain() ? LeadPart(i, before, after, parts[i]) : MakePart(before, after, parts[i]));
      // A part lies in front of the plane at the corner where it begins and behind the one where
      // it ends.
      if (before) HWX_TRY(CutAt(*before, true, parts[i]));
      if (after) HWX_TRY(CutAt(*after, false, parts[i]));
    }
    if (parts.size() > 1) {
      return Combine(feature_, EBoolean::Unite, *parts.front(), std::span(parts).subspan(1), made);
    }
    made = std::move(parts.front());
    return {};
  }

 private:
  // Parts run past the corner by more than the profile's reach, so that the cutting plane passes
  // through their sides and not their ends. A reach of 2 gives 2.4.
  static constexpr double kBeyond = 1.2;  // of what the corner needs

  HWxResult LeadPart(std::size_t number, const Course::Rest* before, const Course::Rest* after,
                     TopologyPtr& part) const {
    // The leg that begins at the next corner belongs to the next part, so end is one past the last
    // leg.
    const std::size_t first = before ? before->leg : 0, end = after ? after->leg : path_.Legs().size();
    const auto leg = [&](std::size_t i) { return path_.Legs().begin() + static_cast<std::ptrdiff_t>(i); };
    std::vector<Path::Leg> legs(leg(first), leg(end));
    const auto on = [](const Path::Frame& at, double from, double to, EntityName name) {
      return Path::Leg{new Geom_Line(at.point, at.along), from, to, name};
    };
    gp_Trsf start = course_.At(first, legs.front().from);
    if (before) {
      const double by = kBeyond * before->Reach();
      gp_Trsf back;
      // The profile has to set out from the new beginning, so it moves back along the tangent by
      // the same length as the path.
      back.SetTranslation(path_.Start(first).along * -by);
      start = back * start;
      // The parameter of a line is its length, so a straight leg is simply made longer and its
      // sides stay single faces. A curved leg gets a straight one beside it, with a name derived
      // from its own.
      if (IsStraight(legs.front())) {
        legs.front().from -= by;
      } else {
        legs.insert(legs.begin(), on(path_.Start(first), -by, 0, Mix(legs.front().name, kBack)));
      }
    }
    if (after) {
      const double by = kBeyond * after->Reach();
      if (IsStraight(legs.back())) {
        legs.back().to += by;
      } else {
        legs.push_back(on(path_.End(end - 1), 0, by, Mix(legs.back().name, kOn)));
      }
    }
    return MakePiece(feature_, wires_, start, Path(legs), false, ESweep::Solid, EndsOf(number, !before, !after), part);
  }

  HWxResult MakePart(const Course::Rest* before, const Course::Rest* after, TopologyPtr& part) const {
    const std::size_t first = before ? before->leg : 0, end = after ? after->leg : path_.Legs().size();
    std::vector<Moved::Stretch> stretches;
    // Placements of the two ends; goStraight moves them outwards when it adds a stretch.
    gp_Trsf ends[2] = {course_.At(first, path_.Legs()[first].from), course_.At(end - 1, path_.Legs()[end - 1].to)};
    const auto goStraight = [&](gp_Trsf& from, const gp_Vec& by, std::uint64_t name) {
      // Keeps a copy of the placement, because the original is changed below while the stretch
      // still needs the old one.
      const auto at = [from, by](double share) {
        gp_Trsf shift;
        shift.SetTranslation(by * share);
        return shift * from;
      };
      const bool isForwards = &from == &ends[1];
      // The stretch before the first leg runs from -1, fully moved back, to 0, so that stretches
      // follow each other in the direction of the path.
      stretches.push_back(
          {isForwards ? Motion(0, 1, 1, at) : Motion(-1, 0, 1, [at](double t) { return at(-t); }), name});
      from = at(1);
    };
    if (before) {
      goStraight(ends[0], path_.Start(first).along * (-kBeyond * before->Reach()),
                 Mix(path_.Legs()[first].name, kBack));
    }
    for (std::size_t leg = first; leg < end; ++leg) AddLeg(leg, stretches);
    if (after) {
      goStraight(ends[1], path_.End(end - 1).along * (kBeyond * after->Reach()), Mix(path_.Legs()[end - 1].name, kOn));
    }
    Moved moved(feature_, wires_, std::move(stretches), ends[0], ends[1]);
    // There are no areas for a sheet, so the wires themselves are moved.
    if (areas_.empty()) {
      for (const TopologyPtr& wire : wires_) HWX_TRY(moved.Add(wire->Kernel().shape, 0));
    }
    for (const Area& area : areas_) HWX_TRY(moved.Add(area.face, 2 * area.number));
    return moved.Publish(part);
  }

  // Adds a leg in pieces that end where the profile comes to rest, for there is a bend.
  void AddLeg(std::size_t leg, std::vector<Moved::Stretch>& stretches) const {
    const Path::Leg& whole = path_.Legs()[leg];
    std::vector<double> ends{whole.from, whole.to};
    for (const Course::Rest& rest : course_.Rests()) {
      for (const double way : {rest.from, rest.to}) {
        // The first is the length from the beginning of the leg to the border of the rest, the
        // second that of the whole leg. For a leg from 4 to 10 and a border at 5 they are 1 and 6.
        // Borders closer than 1e-6 to an end, or on other legs, don't split it.
        const double on = way - path_.LengthAt(leg, whole.from), length = path_.LengthAt(leg, whole.to) - way + on;
        if (on > 1e-6 && on < length - 1e-6) ends.push_back(path_.ParameterAt(leg, on));
      }
    }
    std::ranges::sort(ends);
    for (std::size_t i = 0; i + 1 < ends.size(); ++i) {
      const Path::Leg piece{whole.curve, ends[i], ends[i + 1], whole.name};
      const auto at = [&](double parameter) { return course_.At(leg, parameter); };
      // The first piece keeps the name of the leg; later ones mix in their index, so that their
      // faces differ in name.
      stretches.push_back({Motion(PlacesOn(piece, twist_), at), i == 0 ? whole.name : Mix(whole.name, kPiece + i)});
    }
  }

  HWxResult CutAt(const Course::Rest& corner, bool keepsFront, TopologyPtr& part) const {
    const Path::Frame& on = path_.Start(corner.leg);
    // The sum of the directions into and out of the corner is upright to the plane that halves it:
    // (1,0,0) and (0,1,0) give (1,1,0). It can't vanish, as Sweep refuses paths that turn right
    // back.
    const gp_Vec normal = on.along + path_.End(corner.leg - 1).along;
    TopologyPtr plane, front, back;
    HWX_TRY(PlaneSheet(feature_, {on.point.X(), on.point.Y(), on.point.Z()}, {normal.X(), normal.Y(), normal.Z()},
                       BoxOf(*part), plane));
    HWX_TRY(Split(feature_, *part, *plane, &front, &back));
    part = keepsFront ? front : back;
    return {};
  }

  // The last must stay the greatest: pieces add their index to it, from 1 on, and so don't clash
  // with the other two.
  enum EName : std::uint64_t { kBack = 1, kOn, kPiece };

  FeatureName feature_;
  const Outlines& wires_;
  std::span<const Area> areas_;
  const Path& path_;
  const Course& course_;
  double twist_;
};

// A single line or circle can't cross itself, which spares the costly check. The comparison relies
// on the kernel listing line and circle before its other curve types.
bool MayMeetItself(const Path& path) {
  return path.Legs().size() > 1 || GeomAdaptor_Curve(path.Legs().front().curve).GetType() > GeomAbs_Circle;
}

}  // namespace

HWxResult Sweep(FeatureName feature, const Outlines& outlines, const Topology& path, const SweepForm& form, ESweep kind,
                TopologyPtr& made) {
  const auto isWire = [](const Topology& wire) { return wire.IsWire() && wire.Wires().size() == 1; };
  const auto fits = [&](const TopologyPtr& wire) {
    // A solid needs closed outlines; a sheet may also be made from open ones.
    return wire && isWire(*wire) && (kind == ESweep::Sheet || wire->Wires()[0].closed);
  };
  if (outlines.empty() || !std::ranges::all_of(outlines, fits) || !isWire(path) || (form.rail && !isWire(*form.rail)) ||
      !(std::abs(form.taper) < kTurn / 4) || !std::isfinite(form.twist)) {
    return Fail(E_BadInput, 268);
  }
  if (std::abs(form.twist) > kMostTurns * kTurn) return Fail(E_SweepTwists, 269);
  if (form.rail && (form.twist != 0 || form.taper != 0)) return Fail(E_SweepIsLed, 270);
  return KernelCall([&]() -> HWxResult {
    std::vector<TopologyPtr> own(outlines.size());
    for (std::size_t i = 0; i < own.size(); ++i) HWX_TRY(WritableCopy(*outlines[i], own[i]));
    const Outlines copies(own, outlines.numbers);
    std::vector<Area> areas;
    gp_Pln plane;
    // A sheet may be made from a profile without a plane of its own, so a failure here isn't
    // final.
    const bool isFlat = Attempt([&] { return FindPlane(*own.front(), plane); });
    if (kind == ESweep::Solid) HWX_TRY(isFlat ? FindAreas(copies, plane, areas) : Fail(E_BadInput, 276));
    for (const Area& area : areas) HWX_TRY(CheckCrossings(area.face));

    const gp_Pnt middle = MiddleOf(own);
    const Path way(path, middle);
    // At half a turn the tangent in FindRests has no bound and the cutting plane no normal.
    if (way.SharpestTurn() > kTurn / 2 - kSmoothCurves) return Fail(E_SweepFolds, 279);
    const std::vector<gp_Pnt> profile = PointsOn(own);
    if (!isFlat) plane = PlaneAcross(way.Start().along, middle, profile);
    const Stand stand = FindStand(way, plane, middle);
    const Course course(way, form, profile, stand);
    // At zero the profile is a point, and below it would be turned inside out. With a radius of 2,
    // a taper of -45 degrees and a moving way of 3 from home, growth ends at 1 - 3/2 = -0.5.
    if (!form.rail && course.LeastGrowth() < 1e-6) return Fail(E_SweepVanishes, 288);
    if (isFlat && Folds(way, course, profile, plane.Axis().Direction(), form.isParallel))
      return Fail(E_SweepFolds, 282);
    TopologyPtr swept;
    const bool isOpen = kind == ESweep::Solid && !way.IsClosed() && !form.rail && !form.isParallel;
    const bool hasCorner = way.SharpestTurn() > kSmoothCurves;
    const bool isParted = hasCorner && isOpen && course.HasRoom();
    // The kernel's pipe is used for plain motions, even round inexact corners if the path can't be
    // parted there.
    if (course.IsPlain() && !(isParted && !TurnsExactly(own, way, course.AlongHome()))) {
      const gp_Trsf start = stand.isAtStart ? gp_Trsf() : course.At(0, way.Legs().front().from);
      HWX_TRY(MakePiece(feature, copies, start, way, form.isParallel, kind, {}, swept));
    } else {
      if (hasCorner && !isParted) return Fail(E_SweepHasCorner, 297);
      HWX_TRY(Parted(feature, copies, areas, way, course, form.twist).Make(swept));
    }
    if (MayMeetItself(way) && MeetsItself(*swept)) {
      // MakeInParts makes solids with the kernel's pipe alone, so it can't help sheets or motions
      // that aren't plain.
      if (kind == ESweep::Sheet || !course.IsPlain()) return Fail(E_SweepMeetsItself, 291);
      HWX_TRY(MakeInParts(feature, copies, way, course, form.isParallel, swept));
    }
    // The result is handed over only here, so on a failure the caller's pointer stays as it was.
    made = std::move(swept);
    return {};
  });
}

}  // namespace zox

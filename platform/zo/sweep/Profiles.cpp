/*
 * Makes wires from plane curves, and solids from the areas within closed wires by moving them
 * along a line or about an axis. Extrude and Revolve check their numbers and then share one
 * routine, to which they pass two callbacks: one tells which way the areas set out, the other
 * makes and names the solid of one area. That routine copies the wires, finds their plane and
 * areas, and publishes the solids together. Names of side faces come from the edges of the
 * profile, those of end faces from numbers. Results are built in a local and handed over only
 * after the last step succeeds.
 */
#include "zo/sweep/Profiles.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Wire.hxx>
#include <cmath>
#include <gp_Circ.hxx>
#include <numbers>

#include "hwx/HWxResultMessageParent.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/ExactBox.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Reach.h"
#include "zo/cut/Pieces.h"
#include "zo/names/Naming.h"
#include "zo/sweep/Taper.h"
#include "zo/wires/Areas.h"
#include "zo/wires/EdgeRow.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Profiles"};
constexpr std::uint32_t kBadAxis = 0xE00C0007;

gp_Vec ToVec(const WrgVector3d& v) { return {v.x, v.y, v.z}; }

// The centre counts too, as a flat arc can have near ends and a far centre. Ends and centre within
// the limit keep the whole arc within three times kFarthest. The comparison is false for a value
// that isn't a number, which refuses it.
bool IsInReach(const PlaneCurve& curve) {
  const WrgPoint2d origin;
  const auto isNear = [&](const WrgPoint2d& point) { return (point - origin).length() < kFarthest; };
  return isNear(curve.start) && isNear(curve.end) && (!curve.isArc || isNear(curve.centre));
}

// Draws plane curves as edges in space.
class Drawing {
 public:
  // Keeps a reference to the matrix, which must outlive the drawing.
  explicit Drawing(const WrgMatrix3d& plane) : plane_(plane) {
    WrgPoint3d origin;
    WrgVector3d x, y, z;
    plane.getCoordSystem(origin, x, y, z);
    axes_ = gp_Ax2(gp_Pnt(origin.x, origin.y, origin.z), gp_Dir(ToVec(z)), gp_Dir(ToVec(x)));
  }

  BRepBuilderAPI_MakeEdge Edge(const PlaneCurve& curve) const {
    const gp_Pnt start = At(curve.start), end = At(curve.end);
    // Two equal points make no line; the edge is then not done, and MakeWire refuses it.
    if (!curve.isArc) return {start, end};
    const gp_Ax2 axes(At(curve.centre), axes_.Direction(), axes_.XDirection());
    // The start alone sets the radius. The arc runs counterclockwise about the normal of the
    // plane, from start to end.
    const gp_Circ circle(axes, (curve.start - curve.centre).length());
    // Equal ends mean a whole circle. The same point is passed twice, so that both ends fall on
    // one parameter.
    if (curve.start == curve.end) return BRepBuilderAPI_MakeEdge(circle, start, start);
    return {circle, start, end};
  }

 private:
  gp_Pnt At(const WrgPoint2d& point) const {
    const WrgPoint3d at = plane_ * WrgPoint3d(point.x, point.y, 0);
    return {at.x, at.y, at.z};
  }

  const WrgMatrix3d& plane_;
  gp_Ax2 axes_;
};

using EdgeNames = NCollection_DataMap<TopoDS_Shape, EntityName, TopTools_ShapeMapHasher>;

// Makes a solid of an area that moves along the path. The sides are named after its edges, its two copies by numbers.
HWxResult Raise(const TopoDS_Face& area, const gp_Pln& plane, const gp_Vec& path, double taper, const EdgeNames& edges,
                std::uint32_t number, Naming& naming, TopoDS_Shape& raised) {
  // Starts as the straight solid; with a taper, RaiseLeaning gets it to fill with the leaning one.
  Raised solid(area, path);
  if (taper != 0) HWX_TRY(RaiseLeaning(area, plane, path, taper, solid));
  for (const auto& [face, source] : solid.faces) {
    // A face without a source is the far end and gets the odd number, the area itself the even
    // one. Other faces take the name of the edge from which they rose.
    if (source.IsNull()) naming.Number(face, number + 1);
    else if (source.IsSame(area)) naming.Number(face, number);
    else naming.Derive(face, edges.Find(source), EntityKind::Edge);
  }
  raised = solid.shape;
  return {};
}

// Whether an area lies on both sides of an axis in its plane.
bool Crosses(const TopoDS_Face& area, const gp_Pln& plane, const gp_Ax1& axis) {
  gp_Trsf toAxis;
  // Puts z on the axis and x across it within the plane, so that the sign of x tells the side.
  // This holds only for an axis in the plane, which the caller tests first.
  toAxis.SetTransformation(
      gp_Ax3(axis.Location(), axis.Direction(), plane.Axis().Direction().Crossed(axis.Direction())));
  const BBox box = BoxOf(area.Moved(TopLoc_Location(toAxis)));
  // An area that just touches the axis, say with x from 0 to 5, doesn't cross it.
  return box.Min().x < -kNearest * 10 && box.Max().x > kNearest * 10;
}

// The face on which an edge lies; null for an edge on the axis.
TopoDS_Shape FaceAround(const TopoDS_Shape& solid, const TopoDS_Edge& edge) {
  const BRepAdaptor_Curve curve(edge);
  // The middle is taken because an end of the edge also lies on neighbouring faces. The search
  // works since the profile's edge is itself part of the face that it sweeps in a full turn.
  const gp_Pnt middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
  const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(middle);
  for (TopExp_Explorer face(solid, TopAbs_FACE); face.More(); face.Next()) {
    if (BRepExtrema_DistShapeShape(point, face.Current()).Value() < 1e-9) return face.Current();
  }
  return {};
}

// Makes a solid of each area within closed wires of one plane. The area is seen along the way that it goes, so that the
// solid comes out the right way round.
template <class Towards, class Raise>
HWxResult RaiseAreas(FeatureName feature, const Outlines& wires, Towards towards, Raise raise, TopologyPtr& solid) {
  if (wires.empty()) return Fail(E_BadInput, 141);
  for (const TopologyPtr& wire : wires) {
    // Each outline must be a single closed wire, as only such a one bounds an area.
    if (!wire || !wire->IsWire() || wire->Wires().size() != 1 || !wire->Wires()[0].closed) return Fail(E_BadInput, 142);
  }
  return KernelCall([&]() -> HWxResult {
    std::vector<TopologyPtr> own(wires.size());
    // Areas and the name map below both use the edges of these copies; edges of the given wires
    // wouldn't be the ones to look up.
    for (std::size_t i = 0; i < wires.size(); ++i) HWX_TRY(WritableCopy(*wires[i], own[i]));
    gp_Pln plane;
    HWX_TRY(FindPlane(*own[0], plane));
    // The first wire gives the plane. Its normal is then turned by the direction of travel, before
    // the areas are made on it.
    plane = Facing(plane, towards(plane));
    std::vector<Area> areas;
    HWX_TRY(FindAreas(Outlines(own, wires.numbers), plane, areas));

    EdgeNames edges;
    for (const TopologyPtr& wire : own) {
      for (std::size_t e = 0; e < wire->Edges().size(); ++e) edges.Bind(wire->Kernel().edges[e], wire->Edges()[e].name);
    }
    Naming naming(feature);
    BRep_Builder builder;
    TopoDS_Compound solids;
    builder.MakeCompound(solids);
    for (const Area& area : areas) {
      TopoDS_Shape raised;
      // Twice the number leaves room for two ends: area 3 gets 6 and 7, area 4 gets 8 and 9.
      HWX_TRY(raise(area.face, plane, edges, 2 * area.number, naming, raised));
      builder.Add(solids, raised);
    }
    {
      HWxResultMessageParent messages;
      const HWxResult published = naming.Publish(solids, solid);
      // Only an invalid result goes on to the search for a cause. Its messages are dropped at the
      // end of this block, so that the fault found below stands in their place.
      if (published != E_InvalidResult) return published;
      messages.AbortMessages();
    }
    // Crossings in an area are a more telling answer than the general fault, which remains if no
    // area has any.
    for (const Area& area : areas) HWX_TRY(CheckCrossings(area.face));
    return Fail(E_InvalidResult, 144);
  });
}

}  // namespace

HWxResult MakeWire(FeatureName feature, std::span<const PlaneCurve> curves, const WrgMatrix3d& plane,
                   TopologyPtr& wire) {
  return KernelCall([&]() -> HWxResult {
    const Drawing drawing(plane);
    std::vector<TopoDS_Edge> edges;
    std::vector<std::uint64_t> sources;
    for (const PlaneCurve& curve : curves) {
      if (!IsInReach(curve)) return Fail(E_BadInput, 125);
      BRepBuilderAPI_MakeEdge edge = drawing.Edge(curve);
      if (!edge.IsDone()) return Fail(E_BadInput, 127);
      edges.push_back(edge.Edge());
      // Edges and sources stay in step, one of each for a curve, as JoinRow gets them as parallel
      // lists.
      sources.push_back(curve.source);
    }
    return JoinRow(feature, edges, sources, wire);
  });
}

HWxResult Extrude(FeatureName feature, const Outlines& outlines, const WrgVector3d& path, double taper,
                  TopologyPtr& solid) {
  if (!IsLength(path.length())) return Fail(E_BadInput, 139);
  // Written as a negation so that an angle that isn't a number is refused too.
  if (!(std::abs(taper) < std::numbers::pi / 2)) return Fail(E_BadInput, 140);
  const auto towards = [&](const gp_Pln&) { return ToVec(path); };
  const auto raise = [&](const TopoDS_Face& area, const gp_Pln& plane, const EdgeNames& edges, std::uint32_t number,
                         Naming& naming, TopoDS_Shape& raised) {
    return Raise(area, plane, ToVec(path), taper, edges, number, naming, raised);
  };
  TopologyPtr raised;
  HWX_TRY(RaiseAreas(feature, outlines, towards, raise, raised));
  // Straight sides keep separate areas apart, but leaning ones can bring their solids together.
  if (taper != 0) HWX_TRY(UniteMeetingLumps(feature, raised));
  solid = std::move(raised);
  return {};
}

HWxResult Revolve(FeatureName feature, const Outlines& outlines, const WrgPoint3d& point, const WrgVector3d& direction,
                  double angle, TopologyPtr& solid, bool isOfEarlierRelease) {
  constexpr double kFullTurn = 2 * std::numbers::pi, kLeastAngle = 1e-6;
  // Angles up to 1e-6 are refused, and so are those that exceed a full turn by 1e-6 or more.
  if (!(std::abs(angle) > kLeastAngle && std::abs(angle) < kFullTurn + kLeastAngle)) return Fail(E_BadInput, 190);
  // Snaps to the exact constant, so that the later comparisons with kFullTurn hold. A full turn
  // backwards becomes one forwards, while a half turn backwards keeps its sign.
  const double turn = std::abs(angle) > kFullTurn - kLeastAngle ? kFullTurn : angle;
  const gp_Pnt origin(point.x, point.y, point.z);
  bool isOnBothSides = false;
  const auto towards = [&](const gp_Pln& plane) {
    // The way in which the area sets out, seen from the axis.
    const gp_Vec axis = ToVec(direction);
    // Lies in the plane at right angles to the axis. Its length doesn't matter, since only signs
    // and comparisons are used.
    const gp_Vec out = gp_Vec(plane.Axis().Direction()).Crossed(axis);
    double least = 0, most = 0;
    for (const TopologyPtr& wire : outlines) {
      const BBox box = BoxOf(*wire);
      // Takes the centre of the box, seen from the axis point. Centres at -2 and 3 give least -2
      // and most 3, so there are wires on both sides.
      const double side = out.Dot(ToVec((box.Min() - point + (box.Max() - point)) * 0.5));
      least = std::min(least, side);
      most = std::max(most, side);
    }
    isOnBothSides = least < 0 && most > 0;
    // The farther side decides. With the axis along z and the wire towards x, a positive turn sets
    // out towards y; a wire on the other side or a negative turn flips that.
    return axis.Crossed(out * (most > -least ? most : least)) * turn;
  };
  const auto raise = [&](const TopoDS_Face& area, const gp_Pln& plane, const EdgeNames& edges, std::uint32_t number,
                         Naming& naming, TopoDS_Shape& raised) -> HWxResult {
    const gp_Ax1 axis(origin, gp_Dir(ToVec(direction)));
    // The axis must lie in the plane before Crosses can tell sides, so the order of the two tests
    // matters.
    if (!plane.Contains(gp_Lin(axis), kNearest, kNearest) || Crosses(area, plane, axis)) {
      return Fail(kBadAxis, 209);
    }
    // `isOfEarlierRelease` leaves out this check and also the names that FaceAround finds below,
    // so such a body can have other names.
    if (turn == kFullTurn && !isOfEarlierRelease) HWX_TRY(CheckCrossings(area));
    BRepPrimAPI_MakeRevol revolution(area, axis, turn);
    for (TopExp_Explorer edge(area, TopAbs_EDGE); edge.More(); edge.Next()) {
      const EntityName name = edges.Find(edge.Current());
      const TopTools_ListOfShape& sides = revolution.Generated(edge.Current());
      for (const TopoDS_Shape& side : sides) {
        if (side.ShapeType() == TopAbs_FACE) naming.Derive(side, name, EntityKind::Edge);
      }
      // The history of a full turn doesn't tell the flat faces.
      if (!sides.IsEmpty() || turn != kFullTurn || isOfEarlierRelease) continue;
      // An edge at right angles to the axis sweeps a flat face, found here by its place. One on
      // the axis gives null and gets no name.
      const TopoDS_Shape side = FaceAround(revolution.Shape(), TopoDS::Edge(edge.Current()));
      if (!side.IsNull()) naming.Derive(side, name, EntityKind::Edge);
    }
    // Only a partial turn has end faces: the area where it starts and where it stops. A full turn
    // closes on itself.
    if (turn != kFullTurn) {
      naming.Number(revolution.FirstShape(), number);
      naming.Number(revolution.LastShape(), number + 1);
    }
    raised = revolution.Shape();
    return {};
  };
  TopologyPtr revolved;
  HWX_TRY(RaiseAreas(feature, outlines, towards, raise, revolved));
  // Read only now, since RaiseAreas sets it through `towards`. Areas on opposite sides can run
  // into each other: turned by 200 degrees, each goes 20 degrees past the start of the other.
  // Areas on one side stay apart.
  if (isOnBothSides) HWX_TRY(UniteMeetingLumps(feature, revolved));
  solid = std::move(revolved);
  return {};
}

}  // namespace zox

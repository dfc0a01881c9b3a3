/*
 * Tilts faces by giving the kernel a pull, an angle and a neutral plane for each of them and
 * building the turns together. DraftFaces works on a copy of the solid, has TellTurn restate the
 * turns that the kernel would take for none, and hands out the result once it is named, checked
 * and searched for faces that ran into others. HoldEdge can come before that: it fills the neutral
 * plane of a FaceDraft from an edge, and DraftFaces reads it from there.
 */
#include "zo/faces/Draft.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepLib.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Pln.hxx>
#include <numbers>

#include "zo/body/Kernel.h"
#include "zo/body/Touch.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Draft"};

gp_Dir ToDir(const WrgVector3d& v) { return {v.x, v.y, v.z}; }

// Whether a tilted face has run into another one, such as the wall of a pocket. The kernel does not notice.
bool RunsIntoAnother(const Topology& body, std::uint32_t face) {
  // Faces that share a corner with the tilted one touch it rightly, so they are passed over, as is
  // the face itself. Contact with one of the rest counts as a collision.
  const KernelBody& kernel = body.Kernel();
  TopTools_IndexedMapOfShape own;
  TopExp::MapShapes(kernel.faces[face], TopAbs_VERTEX, own);
  return std::ranges::any_of(kernel.faces, [&](const TopoDS_Face& other) {
    TopTools_IndexedMapOfShape vertices;
    TopExp::MapShapes(other, TopAbs_VERTEX, vertices);
    const auto isOwn = [&](const TopoDS_Shape& vertex) { return own.Contains(vertex); };
    if (other.IsSame(kernel.faces[face]) || std::any_of(vertices.cbegin(), vertices.cend(), isOwn)) return false;
    return Touch(kernel.faces[face], other);
  });
}

// The least angle of a turn: the kernel takes less for none, also when the face leans and is to stand upright.
constexpr double kLeastAngle = 2e-4;

struct PullAndAngle {
  gp_Dir pull;
  double angle;
};
// Tells the kernel the same turn as a larger angle from another pull when that is needed.
HWxResult TellTurn(const Topology& body, const FaceDraft& draft, const gp_Dir& pull, PullAndAngle& turn) {
  const std::uint32_t face = body.Find(EntityKind::Face, draft.face);
  const gp_Vec normal = MiddleOf(body.Kernel().faces[face]).normal, up = pull;
  turn = {pull, draft.angle};
  // A larger angle goes through as it is. So does a small one when the face already stands at it,
  // for then the unit normal has sin(angle) along the pull.
  if (std::abs(draft.angle) > kLeastAngle || std::abs(normal.Dot(up) - std::sin(draft.angle)) < kLeastAngle) return {};
  const gp_Vec line = normal.Crossed(gp_Vec(ToDir(draft.normal)));
  // The turn goes about the line in which the face meets the neutral plane, so it takes a flat
  // face that isn't parallel to that plane.
  if (body.Faces()[face].kind != SurfaceKind::Plane || line.Magnitude() < kLeastAngle) return Fail(E_KernelFailed, 57);
  const gp_Vec along = line.Normalized(), across = up - along * up.Dot(along);
  gp_Vec out = along.Crossed(across).Normalized();
  if (out.Dot(normal) < 0) out.Reverse();
  // The turned normal must have sin(angle) along the pull. Only across, the part of the pull
  // square to the line, can give that, so a part of length 0.5 needs twice the rise.
  const double rise = std::sin(draft.angle) / across.Magnitude();
  const gp_Vec tilted = across.Normalized() * rise + out * std::sqrt(1 - rise * rise);
  // Seen from a pull that leans towards the outside of the face, the same plane has a larger
  // angle. With the pull along z, out along x and an angle of 0, the pull becomes about (0.196, 0,
  // 0.981) and the angle about 0.197.
  turn.pull = gp_Dir(up + out * 0.2);
  turn.angle = std::asin(tilted.Dot(gp_Vec(turn.pull)));
  return {};
}

}  // namespace

HWxResult DraftFaces(FeatureName feature, const Topology& source, const WrgVector3d& pull,
                     std::span<const FaceDraft> faces, TopologyPtr& drafted) {
  // The negation also refuses a length that is not a number. A pull of no length would give no
  // direction.
  if (!source.IsSolid() || faces.empty() || !(pull.length() > 0)) return Fail(E_BadInput, 47);
  for (const FaceDraft& face : faces) {
    const bool isAngle = std::abs(face.angle) < std::numbers::pi / 2;
    if (source.Find(EntityKind::Face, face.face) == kNoIndex || !isAngle) return Fail(E_BadInput, 50);
  }
  return KernelCall([&]() -> HWxResult {
    // Edges are told anew whether their faces meet smoothly: the kernel goes by that, and those that a cut has made
    // don't say it.
    TopologyPtr copy;
    // EncodeRegularity writes into the shape, and the source must stay as it is.
    HWX_TRY(WritableCopy(source, copy));
    BRepLib::EncodeRegularity(copy->Kernel().shape, 1e-4);
    const Topology& body = *copy;
    BRepOffsetAPI_DraftAngle draft(body.Kernel().shape);
    for (const FaceDraft& face : faces) {
      const gp_Pln neutral(gp_Pnt(face.point.x, face.point.y, face.point.z), ToDir(face.normal));
      PullAndAngle turn;
      HWX_TRY(TellTurn(body, face, ToDir(pull), turn));
      draft.Add(body.Kernel().faces[body.Find(EntityKind::Face, face.face)], turn.pull, turn.angle, neutral);
      // Asked after each Add, so that a face that the kernel refuses ends the draft before Build.
      if (!draft.AddDone()) return Fail(E_KernelFailed, 87);
    }
    draft.Build();
    if (!draft.IsDone()) return Fail(E_KernelFailed, 60);
    Naming naming(feature);
    naming.FollowImages(body, [&](const TopoDS_Shape& face) { return draft.ModifiedShape(face); });
    TopologyPtr made;
    HWX_TRY(naming.Publish(draft.Shape(), made));
    if (!made->IsSolid() || !BRepCheck_Analyzer(made->Kernel().shape).IsValid()) return Fail(E_InvalidResult, 65);
    // A valid shape isn't enough: the tilted faces must still be found by their names and keep
    // clear of others. As drafted is set after this, a failure leaves it alone.
    for (const FaceDraft& face : faces) {
      const std::uint32_t tilted = made->Find(EntityKind::Face, face.face);
      if (tilted == kNoIndex || RunsIntoAnother(*made, tilted)) return Fail(E_InvalidResult, 68);
    }
    drafted = std::move(made);
    return {};
  });
}

HWxResult HoldEdge(const Topology& body, EntityName edge, FaceDraft& draft) {
  const std::uint32_t line = body.Find(EntityKind::Edge, edge), face = body.Find(EntityKind::Face, draft.face);
  if (line == kNoIndex || face == kNoIndex || body.Kernel().edges[line].IsNull()) return Fail(E_BadInput, 77);
  return KernelCall([&]() -> HWxResult {
    const BRepAdaptor_Curve curve(body.Kernel().edges[line]);
    gp_Dir normal;
    if (curve.GetType() == GeomAbs_Line) {
      // The plane holds both the edge and the normal of the face, so their cross product stands
      // upright on it. A face that looks along x with an edge along y gets z, and turns about that
      // edge.
      normal = MiddleOf(body.Kernel().faces[face]).normal.Crossed(curve.Line().Direction());
    } else if (curve.GetType() == GeomAbs_Circle) {
      normal = curve.Circle().Axis().Direction();
    } else {
      return Fail(E_BadInput, 86);
    }
    // The whole edge lies in the plane, so its start serves as well as another point.
    const gp_Pnt point = curve.Value(curve.FirstParameter());
    draft.point = {point.X(), point.Y(), point.Z()};
    draft.normal = {normal.X(), normal.Y(), normal.Z()};
    return {};
  });
}

}  // namespace zox

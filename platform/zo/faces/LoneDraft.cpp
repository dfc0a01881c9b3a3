/*
 * Tilts flat faces one by one, by splitting the body along the tilted plane and dropping the piece
 * that carried the face. DraftAlone runs CutAlong for each face on the result of the one before.
 * CutAlong gets the new plane from Tilt, puts back the pieces that were cut off elsewhere, and
 * gives the name of the old face to the one that the cut has made. It refuses when some face of
 * the body would vanish. HaveSmoothNeighbours stands apart and just looks for smooth edges between
 * the chosen faces and others.
 */
#include "zo/faces/LoneDraft.h"

#include <BRepLib.hxx>
#include <algorithm>
#include <cmath>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Reach.h"
#include "zo/cut/KeepLumps.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Sheets.h"
#include "zo/cut/Split.h"
#include "zo/entities/Entities.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\LoneDraft"};

struct Plane {
  WrgPoint3d point;
  WrgVector3d normal;  // of length 1
};

Plane PlaneOf(const Topology& body, std::size_t face) {
  const PointAndNormal middle = MiddleOf(body.Kernel().faces[face]);
  return {{middle.point.X(), middle.point.Y(), middle.point.Z()},
          {middle.normal.X(), middle.normal.Y(), middle.normal.Z()}};
}

// Finds the plane of a flat face after its turn about the line in which it meets the neutral plane.
HWxResult Tilt(const Plane& face, const FaceDraft& draft, const WrgVector3d& pull, Plane& tilted) {
  const WrgVector3d line = face.normal.cross(draft.normal);
  if (line.length() < kNearest) return Fail(E_BadInput, 33);
  // The point sought lies on both planes and has no part along their common line. For a face at x
  // = 3 and a neutral plane at z = 1 it is (3, 0, 1). The length of the neutral normal cancels
  // out.
  const double own = face.normal.dot(face.point.asVector()), neutral = draft.normal.dot(draft.point.asVector());
  const WrgVector3d on = draft.normal.cross(line) * own + line.cross(face.normal) * neutral;
  tilted.point = WrgPoint3d() + on * (1 / line.dot(line));

  const WrgVector3d along = line.normal(), up = pull.normal(), across = up - along * up.dot(along);
  const double rise = std::sin(draft.angle) / across.length();
  // A pull that leans along the line can't reach every angle: with across of length 0.5, 30
  // degrees would need a rise of 1. The negation also catches a pull right along the line, where
  // the division gives no finite number.
  if (!(std::abs(rise) < 1)) return Fail(E_BadInput, 40);
  WrgVector3d out = along.cross(across.normal());
  // The cross product may point into the body, and the tilted normal has to stay on the side to
  // which the face looks.
  if (out.dot(face.normal) < 0) out = out * -1;
  tilted.normal = across.normal() * rise + out * std::sqrt(1 - rise * rise);
  return {};
}

bool IsBehind(const TopologyPtr& body, const Plane& plane) {
  TopologyPtr turned;
  const WrgMatrix3d upright =
      plane.normal.rotateTo(WrgVector3d::kZAxis) * WrgMatrix3d::translation(plane.point.asVector() * -1);
  return Transform(*body, upright, turned).IsOk() && BoxOf(*turned).Max().z < kNearest;
}

bool IsLost(const Topology& body, EntityName face) {
  return std::ranges::none_of(body.Faces(), [&](const Face& one) { return body.ComesFrom(one.name, face); });
}

HWxResult CutAlong(FeatureName feature, const TopologyPtr& body, const WrgVector3d& pull, const FaceDraft& draft,
                   TopologyPtr& cut) {
  const std::uint32_t place = body->Find(EntityKind::Face, draft.face);
  if (place == kNoIndex || body->Faces()[place].kind != SurfaceKind::Plane) return Fail(E_BadInput, 59);
  const Plane face = PlaneOf(*body, place);
  Plane tilted;
  HWX_TRY(Tilt(face, draft, pull, tilted));

  TopologyPtr sheet, off, rest, others;
  HWX_TRY(PlaneSheet(feature, tilted.point, tilted.normal, BoxOf(*body), sheet));
  HWX_TRY(Split(feature, *body, *sheet, &off, &rest));
  // If a piece of the face is left in the rest, the tilted plane runs outside the body there, and
  // cutting alone can't make it.
  if (!IsLost(*rest, draft.face)) return Fail(E_InvalidResult, 69);
  // What the plane meets elsewhere stays.
  const auto isOfFace = [&](std::uint32_t one) { return off->ComesFrom(off->Faces()[one].name, draft.face); };
  const auto isAny = [](std::uint32_t) { return true; };
  const auto isNone = [](std::uint32_t) { return false; };
  // This has to come before off is narrowed down below, since isOfFace reads the faces of off.
  // Finding no such pieces is no failure.
  if (Attempt([&] { return KeepLumps(feature, *off, isAny, isOfFace, others); })) {
    HWX_TRY(Combine(feature, EBoolean::Unite, *rest, {&others, 1}, rest));
  }
  HWX_TRY(KeepLumps(feature, *off, isOfFace, isNone, off));
  // What is dropped has to lie behind the old face. Otherwise something that stands out in front
  // of it would go, too.
  if (!IsBehind(off, face)) return Fail(E_InvalidResult, 78);
  const auto isTilted = [&](const Face& one) {
    if (one.kind != SurfaceKind::Plane || body->Find(EntityKind::Face, one.name) != kNoIndex) return false;
    // The index comes from the address, so one has to be an element of the faces of rest.
    const Plane plane = PlaneOf(*rest, static_cast<std::size_t>(&one - rest->Faces().data()));
    return std::abs((plane.point - tilted.point).dot(tilted.normal)) < kNearest &&
           (plane.normal - tilted.normal).length() < kNearest;
  };
  const auto made = std::ranges::find_if(rest->Faces(), isTilted);
  // The name can go to one face only, so a plane that shows up in several pieces is refused, as is
  // none. This also guards the use of made below.
  if (std::ranges::count_if(rest->Faces(), isTilted) != 1) return Fail(E_InvalidResult, 90);
  TopologyPtr whole = WithNames(*rest, {{made->name, draft.face}});
  const auto isLost = [&](const Face& one) { return IsLost(*whole, one.name); };
  // A cut may shorten the other faces, but each has to leave a piece, or its name would be gone.
  if (std::ranges::any_of(body->Faces(), isLost)) return Fail(E_InvalidResult, 93);
  // DraftAlone passes the same pointer as body and as cut, so it is set last, when body is no
  // longer needed.
  cut = std::move(whole);
  return {};
}

}  // namespace

bool HaveSmoothNeighbours(const Topology& body, std::span<const FaceDraft> faces) {
  const KernelBody& kernel = body.Kernel();
  const auto isDrafted = [&](std::uint32_t face) {
    return std::ranges::find(faces, body.Faces()[face].name, &FaceDraft::face) != faces.end();
  };
  const auto isBorder = [&](const Edge& edge) {
    const Coedge& use = body.Coedges()[edge.coedge];
    if (use.partner == kNoIndex) return false;
    const std::uint32_t a = body.Links()->FaceOf(use), b = body.Links()->FaceOf(body.Coedges()[use.partner]);
    // Edges between two chosen faces, or between two others, don't matter here.
    if (isDrafted(a) == isDrafted(b)) return false;
    const TopoDS_Edge& shape = kernel.edges[static_cast<std::size_t>(&edge - body.Edges().data())];
    return BRepLib::ContinuityOfFaces(shape, kernel.faces[a], kernel.faces[b], 1e-4) >= GeomAbs_G1;
  };
  bool have = false;
  (void)Attempt([&]() -> HWxResult {
    // If the kernel fails on an edge, have stays false, and the answer is the same as for no
    // smooth neighbour.
    have = std::ranges::any_of(body.Edges(), isBorder);
    return {};
  });
  return have;
}

HWxResult DraftAlone(FeatureName feature, const Topology& body, const WrgVector3d& pull,
                     std::span<const FaceDraft> faces, TopologyPtr& drafted) {
  return KernelCall([&]() -> HWxResult {
    TopologyPtr cut;
    HWX_TRY(WritableCopy(body, cut));
    // Angles count from the pull and not from the last position, so earlier cuts don't add to
    // later ones. The result is handed out after the last cut, and a failure leaves drafted as it
    // was.
    for (const FaceDraft& face : faces) HWX_TRY(CutAlong(feature, cut, pull, face, cut));
    drafted = cut;
    return {};
  });
}

}  // namespace zox

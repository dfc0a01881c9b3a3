/*
 * Replaces a flat face by working on the slab of material around it. The body is offset twice, so
 * that its face lies once above the new surface and once below it; the difference is a column,
 * which Split divides along the surface. The lower part of the column is then united with the
 * lower body. Faces are followed through these steps by their ids alone, so the renaming in
 * between has to happen before the operation that follows it.
 */
#include "zo/ReplaceFace.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Geom_ElementarySurface.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Lin.hxx>

#include "zo/Kernel.h"
#include "zo/Measure.h"
#include "zo/OffsetFaces.h"
#include "zo/Operations.h"
#include "zo/Split.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\ReplaceFace"};

// The whole surface of a single flat or round face, as far as it matters; its seam lies on the far side, or the new
// face would come out in two.
HWxResult Unbounded(FeatureId feature, const Topology& sheet, const Topology& body, const gp_Pnt& middle,
                    TopologyPtr& whole) {
  const TopoDS_Face& face = sheet.Kernel().faces.front();
  // A copy, because SetPosition below would otherwise move the surface of the sheet itself.
  auto surface = Handle(Geom_ElementarySurface)::DownCast(BRep_Tool::Surface(face)->Copy());
  if (surface.IsNull()) return Fail(E_BadInput, 33);
  const BBox box = BoxOf(body);
  gp_Ax3 axes = surface->Position();
  // For a body with a diagonal of 100 whose face is 20 from the surface's origin this is 241,
  // enough to cover it on either side.
  const double reach = 2 * ((box.Max() - box.Min()).length() + axes.Location().Distance(middle)) + 1;
  BRepBuilderAPI_MakeFace made;
  if (sheet.Faces().front().kind == SurfaceKind::Plane) {
    made = BRepBuilderAPI_MakeFace(surface, -reach, reach, -reach, reach, 1e-7);
  } else {
    // The seam is where the X axis points, so X is turned from the face towards the origin and
    // beyond.
    gp_Vec away(middle, axes.Location());
    if (away.Magnitude() < 1e-9) return Fail(E_BadInput, 42);
    if (sheet.Faces().front().kind == SurfaceKind::Sphere) {
      const bool direct = axes.Direct();
      // A sphere has no axis that must be kept. One at right angles to this direction puts the
      // poles aside as well.
      const gp_Dir side = gp_Ax2(axes.Location(), gp_Dir(away)).XDirection();
      axes = gp_Ax3(axes.Location(), side, gp_Dir(away));
      // The new axes are right-handed; a left-handed surface would have its normal turned round
      // without this.
      if (!direct) axes.YReverse();
    } else if (!gp_Dir(away).IsParallel(axes.Direction(), 1e-6)) {
      const bool direct = axes.Direct();
      axes = gp_Ax3(axes.Location(), axes.Direction(), gp_Dir(away));
      if (!direct) axes.YReverse();
    }
    surface->SetPosition(axes);
    double u0, u1, v0, v1;
    surface->Bounds(u0, u1, v0, v1);
    // A cylinder or cone has no end along v, but the face needs one.
    v0 = std::max(v0, -reach), v1 = std::min(v1, reach);
    made = BRepBuilderAPI_MakeFace(surface, u0, u1, v0, v1, 1e-7);
  }
  if (!made.IsDone()) return Fail(E_KernelFailed, 59);
  Naming naming(feature);
  // ReplaceFace works out the id of the cut from the id of this face, so it must stay that of the
  // sheet.
  naming.Keep(made.Face(), sheet.Faces().front().id);
  return naming.Publish(made.Face().Oriented(face.Orientation()), whole);
}

// How far the surface lies above the face, at its highest and lowest.
HWxResult Heights(const TopoDS_Face& face, const Topology& surface, double& up, double& down) {
  const gp_Vec normal = MiddleOf(face).normal;
  double u0, u1, v0, v1;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  IntCurvesFace_ShapeIntersector rays;
  rays.Load(surface.Kernel().shape, 1e-7);
  const Handle(Geom_Surface) plane = BRep_Tool::Surface(face);
  up = -1e100, down = 1e100;
  // A grid of 9 by 9 over the parameter bounds, borders included: i = 40 is column 4, row 4, the
  // middle. The points may lie outside a face that isn't a rectangle, and the surface has to reach
  // there too.
  for (int i = 0; i < 81; ++i) {
    const gp_Pnt foot = plane->Value(u0 + (u1 - u0) * (i % 9) / 8, v0 + (v1 - v0) * (i / 9) / 8);
    rays.Perform(gp_Lin(foot, gp_Dir(normal)), -1e8, 1e8);
    if (rays.NbPnt() == 0) return Fail(E_BadInput, 79);
    double nearest = rays.WParameter(1);
    for (int hit = 2; hit <= rays.NbPnt(); ++hit) {
      // A round surface is met twice by a line; of hits at -12 and 3 the 3 counts.
      if (std::abs(rays.WParameter(hit)) < std::abs(nearest)) nearest = rays.WParameter(hit);
    }
    up = std::max(up, nearest);
    down = std::min(down, nearest);
  }
  return {};
}

// Marks refer to faces by index, which differs between the two bodies, so those of the face are
// entered again under its new index. Without the face in the result none are carried over.
TopologyPtr WithMarksOf(const Topology& body, EntityId face, const Topology& result) {
  Marks marks = result.GetMarks();
  const std::uint32_t before = body.Find(EntityKind::Face, face), now = result.Find(EntityKind::Face, face);
  for (MarkRecord record : body.GetMarks().Records()) {
    if (record.kind != EntityKind::Face || record.index != before || now == kNoIndex) continue;
    record.index = now;
    marks.Set(std::move(record));
  }
  return result.WithMarks(std::move(marks));
}

}  // namespace

HWxResult ReplaceFace(FeatureId feature, const Topology& body, EntityId face, const Topology& surface,
                      TopologyPtr& replaced) {
  const std::uint32_t index = body.Find(EntityKind::Face, face);
  const bool isFlat = index != kNoIndex && body.Faces()[index].kind == SurfaceKind::Plane;
  if (!body.IsSolid() || !isFlat || surface.Faces().empty()) return Fail(E_BadInput, 107);
  return KernelCall([&]() -> HWxResult {
    // Shares the kernel shape and marks of the sheet. It remains the tool if Unbounded fails.
    TopologyPtr tool = std::make_shared<const Topology>(surface, surface.SharedKernel(), surface.SharedMarks());
    const gp_Pnt middle = MiddleOf(body.Kernel().faces[index]).point;
    const bool isWhole = surface.Faces().size() == 1;
    if (isWhole) Attempt([&] { return Unbounded(feature, surface, body, middle, tool); });  // a spline stays as it is
    double up, down;
    HWX_TRY(Heights(body.Kernel().faces[index], *tool, up, down));

    // The body with the face a bit above the surface, less the body with the face a bit below, is divided by it.
    const double margin = 0.1 * std::max({std::abs(up), std::abs(down), 1e-3});
    const auto moved = [&](double distance, std::uint64_t number, TopologyPtr& made) {
      // Both calls offset the same body; different numbers keep the features of the two results
      // apart.
      const FaceDistance by{face, distance};
      return OffsetFaces(Mix(feature, number), body, {&by, 1}, made);
    };
    TopologyPtr high, low, column, above, below, result;
    // With up 5 and down -2 the margin is 0.5, and the face goes to 5.5 and to -2.5. Even where
    // the surface lies in the face, the column keeps a thickness of 2e-4.
    HWX_TRY(moved(up + margin, 1, high));
    HWX_TRY(moved(down - margin, 2, low));
    // The face has the same id in both bodies. Under two names the ends of the column can be told
    // apart.
    const EntityId floor = Mix(feature, 3, face), roof = Mix(feature, 4, face);
    low = WithIds(*low, {{face, floor}});
    high = WithIds(*high, {{face, roof}});
    HWX_TRY(Combine(feature, EBoolean::Subtract, *high, {&low, 1}, column));
    HWX_TRY(Split(feature, *column, *tool, above, below));
    const auto has = [](const TopologyPtr& part, EntityId ancestor) {
      // By descent, since an end that was split carries ids of its pieces.
      return std::ranges::any_of(part->Faces(), [&](const Face& one) { return part->ComesFrom(one.id, ancestor); });
    };
    // Which side Split gives first isn't relied on; the part with the floor is the lower one.
    if (has(above, floor)) std::swap(above, below);
    // Fails where the surface doesn't part floor from roof, as when it leaves the column at a
    // side.
    if (!has(below, floor) || has(below, roof) || has(above, floor)) return Fail(E_BadInput, 136);
    if (isWhole) {
      // Must be mixed just as Split does it, or the new face won't get the id of the old one.
      const EntityId cut = Mix(feature, tool->Faces().front().id, static_cast<std::uint64_t>(EntityKind::Face));
      below = WithIds(*below, {{cut, face}});
    }
    HWX_TRY(Combine(feature, EBoolean::Unite, *low, {&below, 1}, result));
    // Assigned last, so a failure before leaves the output as it was.
    replaced = WithMarksOf(body, face, *result);
    return {};
  });
}

}  // namespace zox

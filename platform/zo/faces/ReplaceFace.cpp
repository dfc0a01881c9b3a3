/*
 * Brings a flat face of a solid onto other surfaces. It makes two copies of the body, with the
 * face beyond the surfaces and short of them, cuts the column between the two with each surface,
 * and joins what is left under them to the lower copy. Where the face only goes down and the
 * copies can't be made, CutOff removes what stands on the surface instead. ReplaceTogether cuts
 * several faces down to one and lets ReplaceFace bring it to its place. Faces are followed through
 * these steps by name, so the renaming between them matters as much as the geometry.
 */
#include "zo/faces/ReplaceFace.h"

#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Surface.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Lin.hxx>
#include <vector>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Parts.h"
#include "zo/cut/KeepLumps.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Split.h"
#include "zo/cut/WholeSurface.h"
#include "zo/offset/OffsetFaces.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\ReplaceFace"};

// The heights of surfaces above a flat face, at their highest and lowest. Only the lowest surface counts at each point.
struct Heights {
  // Start beyond any real height, so that the first point sets both.
  double up = -1e100, down = 1e100;
};
// Sends lines through a grid of points on the face's plane and counts heights along its normal,
// negative ones under the face. With surfaces at 3 and 5 over one point and at 4 and 2 over
// another, the lowest are 3 and 2, so up is 3 and down is 2.
HWxResult MeasureHeights(const TopoDS_Face& face, std::span<const TopologyPtr> surfaces, Heights& heights) {
  const gp_Vec normal = MiddleOf(face).normal;
  double u0, u1, v0, v1;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  std::vector<IntCurvesFace_ShapeIntersector> rays(surfaces.size());
  for (std::size_t i = 0; i < surfaces.size(); ++i) rays[i].Load(surfaces[i]->Kernel().shape, 1e-7);
  const Handle(Geom_Surface) plane = BRep_Tool::Surface(face);
  heights = {};
  for (int i = 0; i < 81; ++i) {
    // The grid has 9 by 9 points, with the column from i % 9 and the row from the whole-number
    // division i / 9; i = 40 gives 4 and 4, the centre. It spans the bounds of the face, so points
    // may lie in its holes or outside its outline.
    const gp_Pnt foot = plane->Value(u0 + (u1 - u0) * (i % 9) / 8, v0 + (v1 - v0) * (i / 9) / 8);
    double lowest = 1e100;
    for (IntCurvesFace_ShapeIntersector& ray : rays) {
      ray.Perform(gp_Lin(foot, gp_Dir(normal)), -1e8, 1e8);
      // Each surface has to reach over the whole grid; one miss refuses them all.
      if (ray.NbPnt() == 0) return Fail(E_BadInput, 79);
      double nearest = ray.WParameter(1);
      for (int hit = 2; hit <= ray.NbPnt(); ++hit) {
        // A curved surface can be hit more than once. The hit nearest to the face counts, on
        // whichever side it is.
        if (std::abs(ray.WParameter(hit)) < std::abs(nearest)) nearest = ray.WParameter(hit);
      }
      lowest = std::min(lowest, nearest);
    }
    heights.up = std::max(heights.up, lowest);
    heights.down = std::min(heights.down, lowest);
  }
  return {};
}

// The surfaces, with single faces made longer than their bounds, which don't count
std::vector<TopologyPtr> Widened(FeatureName feature, const Topology& body, const TopoDS_Face& face,
                                 std::span<const TopologyPtr> surfaces) {
  std::vector<TopologyPtr> tools(surfaces.begin(), surfaces.end());
  const gp_Pnt at = MiddleOf(face).point;
  const WrgPoint3d middle(at.X(), at.Y(), at.Z());
  for (TopologyPtr& tool : tools) {
    // Holds the given sheet while tool is being written. If the surface can't be widened, the
    // attempt's failure is ignored, and sheets of several faces are used as they are.
    const TopologyPtr sheet = tool;
    if (sheet->Faces().size() == 1) Attempt([&] { return WholeSurface(feature, *sheet, BoxOf(body), middle, tool); });
  }
  return tools;
}

// Looks for descendants, because a cut may have divided the face and given its pieces other names.
bool HasFaceOf(const TopologyPtr& part, EntityName ancestor) {
  return std::ranges::any_of(part->Faces(), [&](const Face& one) { return part->ComesFrom(one.name, ancestor); });
}

// Gives the face, or what it has been cut into, another name.
TopologyPtr Named(const Topology& body, EntityName face, EntityName name) {
  NewNames names{{face, name}};
  for (const Face& one : body.Faces()) {
    // Pieces can't all have the same name, so each mixes its own into the new one.
    if (one.name != face && body.ComesFrom(one.name, face)) names[one.name] = Mix(name, one.name);
  }
  return WithNames(body, names);
}

// Gives a new face what the one had whose name it has: marks, what it comes from, and its parts.
TopologyPtr LikeBefore(const Topology& body, EntityName face, const Topology& result) {
  const std::uint32_t before = body.Find(EntityKind::Face, face), now = result.Find(EntityKind::Face, face);
  // Without a face of that name there is nothing to pass things on to, and the result stays as it
  // is.
  if (now == kNoIndex) return std::make_shared<const Topology>(result);
  Marks marks = result.GetMarks();
  for (MarkRecord record : body.GetMarks().Records()) {
    if (record.kind != EntityKind::Face || record.index != before) continue;
    // Marks refer to faces by index, and the face may have another index in the result.
    record.index = now;
    marks.Set(std::move(record));
  }
  Origins origins;
  const auto addOrigins = [&](EntityName piece) {
    // Climbs from a piece to what it came from, step by step, until there is no origin left.
    for (EntityName whole = body.Origin(piece); whole; piece = whole, whole = body.Origin(piece)) {
      origins.emplace_back(piece, whole);
    }
  };
  addOrigins(face);
  const auto links = std::make_shared<TopologyLinks>(*result.Links());
  const auto kernel = std::make_shared<KernelBody>(result.Kernel());
  for (const std::uint32_t part : PartsOf(body, before)) {
    const auto& joined = body.Links()->joined[part];
    // Parts that the result still records must not be entered twice.
    if (std::ranges::find(links->joined, joined) != links->joined.end()) continue;
    links->joined.push_back(joined);
    // The two lists run side by side, the same index meaning the same part, so both have to grow
    // together.
    kernel->parts.push_back(body.Kernel().parts[part]);
    addOrigins(joined.first);
  }
  return WithOrigins(Topology(links, kernel, std::make_shared<const Marks>(std::move(marks))), origins);
}

// Lets a face go its own way: a piece of a divided one would keep the edges round it where they are.
TopologyPtr Free(const Topology& body, EntityName face) {
  const std::uint32_t index = body.Find(EntityKind::Face, face);
  std::vector<MarkRecord> marks;
  for (const MarkRecord& record : body.GetMarks().Records()) {
    // Only this one mark of this one face is dropped; the others are carried over.
    const bool holds = record.kind == EntityKind::Face && record.index == index && record.mark == Mark::NoMerge;
    if (!holds) marks.push_back(record);
  }
  return body.WithMarks(Marks(std::move(marks)));
}

// Replaces faces that only go down: cuts off what stands on the surface under them. This way the walls may lean.
HWxResult CutOff(FeatureName feature, const Topology& body, std::span<const EntityName> faces, const Topology& surface,
                 TopologyPtr& replaced) {
  TopologyPtr above, below, top;
  const EntityName kept = faces.front();
  HWX_TRY(Split(feature, body, surface, &above, &below));
  // Which half is called above depends on how the surface is turned. From here on it is the one
  // with the faces.
  if (HasFaceOf(below, kept)) std::swap(above, below);
  const auto isAcross = [&](EntityName face) { return HasFaceOf(below, face); };
  // After the exchange, a face that still has a piece in the lower half crosses the surface and
  // can't be cut off whole.
  if (std::ranges::any_of(faces, isAcross)) return Fail(E_BadInput, 92);
  const auto isUnder = [&](std::uint32_t index) {
    const EntityName name = above->Faces()[index].name;
    return std::ranges::any_of(faces, [&](EntityName face) { return above->ComesFrom(name, face); });
  };
  // The surface may cut the body elsewhere, too. Only lumps that carry one of the faces are to be
  // removed.
  HWX_TRY(KeepLumps(
      feature, *above, isUnder, [](std::uint32_t) { return false; }, top));
  const EntityName cut = Mix(feature, surface.Faces().front().name, static_cast<std::uint64_t>(EntityKind::Face));
  top = WithNames(*top, LastPieces(*top));  // the surface may have cut other lumps, too
  // The underside of the removed lump becomes the new face of the body, so it takes the kept name
  // before the subtraction.
  top = WithNames(*top, {{cut, kept}});
  // The old face gives up its name first, or two different faces would bear it in the subtraction.
  const TopologyPtr blank = WithNames(body, {{kept, Mix(feature, 5, kept)}});
  TopologyPtr made;
  HWX_TRY(Combine(feature, EBoolean::Subtract, *blank, {&top, 1}, made));
  // The faces after the first may vanish, since the one new face stands for them all. Any other
  // face of the body must leave at least a piece.
  const auto isLeft = [&](const Face& one) {
    return HasFaceOf(made, one.name) || std::ranges::find(faces.subspan(1), one.name) != faces.end();
  };
  if (!std::ranges::all_of(body.Faces(), isLeft)) return Fail(E_InvalidResult, 104);  // others went with it
  replaced = std::move(made);
  return {};
}

}  // namespace

HWxResult ReplaceFace(FeatureName feature, const Topology& body, EntityName face, std::span<const TopologyPtr> surfaces,
                      TopologyPtr& replaced) {
  const std::uint32_t index = body.Find(EntityKind::Face, face);
  const bool isFlat = index != kNoIndex && body.Faces()[index].kind == SurfaceKind::Plane;
  const auto isEmpty = [](const TopologyPtr& surface) { return surface->Faces().empty(); };
  if (!body.IsSolid() || !isFlat || surfaces.empty() || std::ranges::any_of(surfaces, isEmpty)) {
    return Fail(E_BadInput, 107);
  }
  return KernelCall([&]() -> HWxResult {
    const TopoDS_Face& old = body.Kernel().faces[index];
    const std::vector<TopologyPtr> tools = Widened(feature, body, old, surfaces);
    Heights heights;
    HWX_TRY(MeasureHeights(old, tools, heights));

    // The body with the face a bit above the surfaces, less the body with the face a bit below, is divided by them.
    // Where they cross they may rise between the points that were measured.
    double margin = 0.1 * std::max({std::abs(heights.up), std::abs(heights.down), 1e-3});
    if (tools.size() > 1) margin += (heights.up - heights.down) / 4;
    const auto moved = [&](double distance, std::uint64_t number, TopologyPtr& made) {
      const FaceDistance by{face, distance};
      // The number keeps the names made for the two copies apart. Those for the floor, the roof
      // and the steps in CutOff and ReplaceTogether have numbers of their own.
      return OffsetFaces(Mix(feature, number), body, {&by, 1}, made, true);
    };
    TopologyPtr high, low, column, result;
    const auto moveBoth = [&]() -> HWxResult {
      HWX_TRY(moved(heights.up + margin, 1, high));
      return moved(heights.down - margin, 2, low);
    };
    // Cutting off needs a surface that lies under the face at all measured points and is a single
    // face, which then gives the new face.
    const bool canCutOff = heights.up < 0 && tools.size() == 1 && tools.front()->Faces().size() == 1;
    if (!canCutOff) {
      // Here there is no other way, so the error goes back to the caller.
      HWX_TRY(moveBoth());
    } else if (!Attempt(moveBoth)) {
      HWX_TRY(CutOff(feature, body, {&face, 1}, *tools.front(), result));
      replaced = LikeBefore(body, face, *result);
      return {};
    }
    // Both copies have the face under the same name. Only with separate names can the bottom and
    // the top of the column be told apart.
    const EntityName floor = Mix(feature, 3, face), roof = Mix(feature, 4, face);
    low = Named(*low, face, floor);
    high = Named(*high, face, roof);
    HWX_TRY(Combine(feature, EBoolean::Subtract, *high, {&low, 1}, column));
    // Each surface cuts what the one before has left, so in the end only material under all of
    // them remains.
    for (const TopologyPtr& tool : tools) {
      TopologyPtr above, below;
      HWX_TRY(Split(feature, *column, *tool, &above, &below));
      if (HasFaceOf(above, floor)) std::swap(above, below);
      // The floor has to lie wholly on one side; a surface that runs through it gives no clear
      // lower part.
      if (!HasFaceOf(below, floor) || HasFaceOf(above, floor)) return Fail(E_BadInput, 136);
      column = below;
    }
    // If some of the roof is left, the surfaces didn't close the column off at the top.
    if (HasFaceOf(column, roof)) return Fail(E_BadInput, 138);
    if (tools.front()->Faces().size() == 1) {
      const EntityName cut =
          Mix(feature, tools.front()->Faces().front().name, static_cast<std::uint64_t>(EntityKind::Face));
      // The face made by the cut takes over the old name, by which LikeBefore finds it.
      column = Named(*column, cut, face);
    }
    HWX_TRY(Combine(feature, EBoolean::Unite, *low, {&column, 1}, result));
    replaced = LikeBefore(body, face, *result);
    return {};
  });
}

HWxResult ReplaceTogether(FeatureName feature, const Topology& body, std::span<const EntityName> faces,
                          const TopologyPtr& surface, TopologyPtr& replaced) {
  const bool isFlat = surface->Faces().size() == 1 && surface->Faces().front().kind == SurfaceKind::Plane;
  if (!body.IsSolid() || !isFlat || faces.empty()) return Fail(E_BadInput, 166);
  return KernelCall([&]() -> HWxResult {
    const auto plane = MiddleOf(surface->Kernel().faces.front());
    gp_Vec out;
    std::vector<gp_Pnt> corners;
    for (const EntityName name : faces) {
      const std::uint32_t face = body.Find(EntityKind::Face, name);
      if (face == kNoIndex) return Fail(E_BadInput, 174);
      out += MiddleOf(body.Kernel().faces[face]).normal;
      for (TopExp_Explorer corner(body.Kernel().faces[face], TopAbs_VERTEX); corner.More(); corner.Next()) {
        corners.push_back(BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())));
      }
    }
    // The plane may be given either way round, so it is turned to the side to which the faces look
    // on the whole.
    const gp_Vec up = plane.normal.Dot(out) < 0 ? -plane.normal : plane.normal;
    double lowest = 1e100;
    for (const gp_Pnt& corner : corners) lowest = std::min(lowest, gp_Vec(plane.point, corner).Dot(up));

    // First one face just below them, which then goes to its place.
    constexpr double kBelow = 1e-2;
    // With corners 3 and 5 over the plane it moves up by 2.99, just under the lowest corner, so
    // that the cut passes below the faces.
    const gp_Vec way = up * (lowest - kBelow);
    TopologyPtr lower, joined;
    HWX_TRY(Transform(*surface, WrgMatrix3d::translation({way.X(), way.Y(), way.Z()}), lower));
    const TopoDS_Face& first = body.Kernel().faces[body.Find(EntityKind::Face, faces.front())];
    // Moving the plane didn't enlarge it, and it has to reach across the body to cut it.
    lower = Widened(feature, body, first, {&lower, 1}).front();
    HWX_TRY(CutOff(Mix(feature, 6), body, faces, *lower, joined));
    joined = Free(*joined, faces.front());
    // The body that joined points to is both read and replaced here, which works only as long as
    // ReplaceFace sets its result last.
    HWX_TRY(ReplaceFace(feature, *joined, faces.front(), {&surface, 1}, joined));
    // Goes by the body as it was given, so the mark that Free took away comes back, too.
    replaced = LikeBefore(body, faces.front(), *joined);
    return {};
  });
}

// Gives the greatest distance on either side, so heights from -7 to 2 make 7. A face that is
// missing or not flat, or a surface that can't be measured, gives -1, which no real distance can
// be.
double DistanceOver(const Topology& body, EntityName face, const Topology& surface) {
  const std::uint32_t index = body.Find(EntityKind::Face, face);
  if (index == kNoIndex || body.Faces()[index].kind != SurfaceKind::Plane) return -1;
  Heights heights;
  // Widened takes shared pointers, so the surface is wrapped in one that shares its kernel body
  // and marks.
  const TopologyPtr own = std::make_shared<const Topology>(surface, surface.SharedKernel(), surface.SharedMarks());
  const TopoDS_Face& old = body.Kernel().faces[index];
  const bool isOver = Attempt([&] { return MeasureHeights(old, Widened(1, body, old, {&own, 1}), heights); });
  return isOver ? std::max(std::abs(heights.up), std::abs(heights.down)) : -1;
}

}  // namespace zox

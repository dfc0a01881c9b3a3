/*
 * Raises a flat area along a path into a solid whose sides lean. RaiseLeaning leans the sides of a
 * prism; if that fails at full length, it does so at a shorter one, lets the sides go on until
 * they meet, and cuts the solid off at the end of the path. Raised holds the solid and its faces
 * with the edge or area each came from, and Follow keeps the two in step after a change.
 */
#include "zo/sweep/Taper.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Defeaturing.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrim_Cone.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>

#include "zo/body/ExactBox.h"
#include "zo/body/Kernel.h"
#include "zo/body/Moments.h"
#include "zo/body/Reach.h"
#include "zo/sweep/Sweep.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Taper"};

// The end has no edge or area to come from, so an empty source marks it.
bool IsEnd(const Raised::Face& face) { return face.source.IsNull(); }

// Goes on with what an operation has made of the solid.
template <class Images>
void Follow(Raised& raised, const TopoDS_Shape& made, Images images) {
  // A face with several images gets an entry for each, with the same source; one without an image
  // drops out.
  std::vector<Raised::Face> faces;
  for (const Raised::Face& face : raised.faces) {
    for (const TopoDS_Shape& image : images(face.face)) faces.push_back({image, face.source});
  }
  raised.faces = std::move(faces);
  raised.shape = made;
}
template <class Operation>
void FollowCut(Raised& raised, Operation& operation) {
  Follow(raised, operation.Shape(), [&](const TopoDS_Shape& face) {
    TopTools_ListOfShape left = operation.Modified(face);
    // The kernel lists no images both for a face it left alone and for one it removed. The first
    // must be kept.
    if (left.IsEmpty() && !operation.IsDeleted(face)) left.Append(face);
    return left;
  });
}

// Fails where a side would end on the way.
HWxResult Lean(const gp_Pln& plane, const gp_Vec& path, double angle, Raised& raised) {
  BRepOffsetAPI_DraftAngle draft(raised.shape);
  for (const Raised::Face& face : raised.faces) {
    // Sides come from edges; the start comes from the area itself and stays flat, as does the end.
    if (IsEnd(face) || face.source.ShapeType() != TopAbs_EDGE) continue;
    draft.Add(TopoDS::Face(face.face), gp_Dir(path), -angle, plane);
  }
  draft.Build();
  if (!draft.IsDone()) return Fail(E_KernelFailed, 1);
  Follow(raised, draft.Shape(), [&](const TopoDS_Shape& face) {
    TopTools_ListOfShape image;
    image.Append(draft.ModifiedShape(face));
    return image;
  });
  // The kernel may succeed although the end has shrunk to nothing, which counts as a failure here
  // and makes the caller try a shorter prism.
  const auto end = std::ranges::find_if(raised.faces, IsEnd);
  return AreaOf(end->face) > kNearest ? HWxResult() : Fail(E_KernelFailed, 2);
}

// Gives 0 if the start is gone, so that CloseEnd then finds a difference and fails.
double AreaOfStart(const Raised& raised, const TopoDS_Face& area) {
  const auto start = std::ranges::find_if(raised.faces, [&](const auto& face) { return area.IsSame(face.source); });
  return start == raised.faces.end() ? 0 : AreaOf(start->face);
}

// Has the sides go on until they meet each other. The kernel doesn't know how round ones end, and may leave them out.
HWxResult CloseEnd(const TopoDS_Face& area, Raised& raised) {
  BRepAlgoAPI_Defeaturing heal;
  heal.SetShape(raised.shape);
  heal.AddFaceToRemove(std::ranges::find_if(raised.faces, IsEnd)->face);
  heal.SetToFillHistory(true);
  heal.Build();
  // A face that the kernel couldn't remove is reported as a mere warning, so warnings fail too.
  if (!heal.IsDone() || heal.HasErrors() || heal.HasWarnings()) return Fail(E_KernelFailed, 3);
  FollowCut(raised, heal);
  // The start must be as large as the area; if sides were left out, it may not be.
  return std::abs(AreaOfStart(raised, area) - AreaOf(area)) < kNearest ? HWxResult() : Fail(E_KernelFailed, 7);
}

// A disc that ends in a point
HWxResult RaiseCone(const TopoDS_Face& area, const gp_Vec& path, double angle, Raised& raised) {
  const TopoDS_Edge edge = TopoDS::Edge(TopExp_Explorer(area, TopAbs_EDGE).Current());
  const BRepAdaptor_Curve rim(edge);
  // Three faces are the start, the end and one side, so the disc has no hole.
  const bool isDisc = rim.GetType() == GeomAbs_Circle && BRep_Tool::IsClosed(edge) && raised.faces.size() == 3;
  const double radius = isDisc ? rim.Circle().Radius() : 0, height = path.Magnitude();
  // The point must lie at the end of the path: a radius of 5, a height of 5 and -45 degrees give 5
  // - 5 = 0.
  if (!isDisc || std::abs(radius + height * std::tan(angle)) > kNearest) return Fail(E_RoundVanishes, 8);
  const gp_Ax2 axes(rim.Circle().Location(), gp_Dir(path), rim.Circle().XAxis().Direction());
  BRepPrimAPI_MakeCone cone(axes, radius, 0, height);
  raised.shape = cone.Solid();
  raised.faces = {{cone.Cone().BottomFace(), area}, {cone.Cone().LateralFace(), edge}};
  return {};
}

double HeightOf(const TopoDS_Shape& shape, const gp_Pln& plane, const gp_Vec& path) {
  // Turns the solid so that the plane lies at zero and the path points up; the top of its box is
  // then the height.
  gp_Trsf upright;
  upright.SetTransformation(gp_Ax3(plane.Location(), gp_Dir(path)));
  return BoxOf(shape.Moved(TopLoc_Location(upright))).Max().z;
}

// Cuts off what lies beyond the end of the path.
HWxResult CutEnd(const gp_Pln& plane, const gp_Vec& path, Raised& raised) {
  const BBox box = BoxOf(raised.shape);
  const double size = (box.Max() - box.Min()).length();
  const gp_Pnt end = plane.Location().Translated(path);
  const TopoDS_Face bound = BRepBuilderAPI_MakeFace(gp_Pln(end, gp_Dir(path)), -size, size, -size, size);
  BRepPrimAPI_MakePrism beyond(bound, gp_Vec(gp_Dir(path)) * size);
  BRepAlgoAPI_Cut cut(raised.shape, beyond.Shape());
  if (!cut.IsDone() || cut.HasErrors()) return Fail(E_KernelFailed, 4);
  // After CloseEnd no face is marked as the end. The near face of the block is added before the
  // cut is followed, so that its image in the solid becomes the new end.
  raised.faces.push_back({beyond.FirstShape(), {}});
  FollowCut(raised, cut);
  return {};
}

}  // namespace

Raised::Raised(const TopoDS_Face& area, const gp_Vec& path) {
  BRepPrimAPI_MakePrism prism(area, path);
  shape = prism.Shape();
  faces = {{prism.FirstShape(), area}, {prism.LastShape(), {}}};
  for (TopExp_Explorer edge(area, TopAbs_EDGE); edge.More(); edge.Next()) {
    for (const TopoDS_Shape& side : prism.Generated(edge.Current())) faces.push_back({side, edge.Current()});
  }
}

HWxResult RaiseLeaning(const TopoDS_Face& area, const gp_Pln& plane, const gp_Vec& path, double angle, Raised& raised) {
  const auto upTo = [&](double share) {
    return Attempt([&] {
      // Starts from a new prism each time, since a failed attempt may have changed the last one.
      raised = Raised(area, path * share);
      return Lean(plane, path, angle, raised);
    });
  };
  if (upTo(1)) return {};
  double share = 0.5;
  while (!upTo(share)) {
    share /= 2;
    // Tries a half, a quarter and so on down to 1/64; the next would be below the bound.
    if (share < 0.01) return Fail(E_KernelFailed, 5);
  }
  if (!Attempt([&] { return CloseEnd(area, raised); })) return RaiseCone(area, path, angle, raised);
  const double height = HeightOf(raised.shape, plane, path), missing = path.Magnitude() - height;
  if (missing > kNearest) return Fail(E_SweepVanishes, 6);
  // For a path of 10, sides that meet at 7 end too early and fail above, while those that meet at
  // 12 are cut back by 2.
  return missing < -kNearest ? CutEnd(plane, path, raised) : HWxResult();
}

}  // namespace zox

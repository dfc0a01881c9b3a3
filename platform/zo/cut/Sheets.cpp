/*
 * Makes the faces and shells that serve as cutting sheets: planes and walls sized to reach past a
 * box, areas and patches within wires, and pieces taken from existing sheets or bodies. Input is
 * checked first where it needs to be; then the kernel work runs inside KernelCall, and a Naming
 * gives the faces their names before it publishes the result. Wires are copied before the kernel
 * builds on them.
 */
#include "zo/cut/Sheets.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepOffsetAPI_MakeFilling.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Builder.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>

#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/names/Naming.h"
#include "zo/wires/Areas.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Sheets"};

gp_Pnt ToPnt(const WrgPoint3d& p) { return {p.x, p.y, p.z}; }

// The length that leads out of the box from any point of the sheet
double Reach(const BBox& around, const WrgPoint3d& from) {
  // Once the box holds `from`, none of its points is farther away than the diagonal. The factor
  // and the 1 add a margin, even for a box that is a single point. A box of 3 by 4 by 0 with
  // `from` inside gives 1.1 * 5 + 1 = 6.5.
  BBox all = around;
  all.AddPoint(from);
  return 1.1 * (all.Max() - all.Min()).length() + 1;
}

}  // namespace

HWxResult PlaneSheet(FeatureName feature, const WrgPoint3d& point, const WrgVector3d& normal, const BBox& around,
                     TopologyPtr& sheet) {
  // Written as a negation so that a normal with a NaN length is refused along with a zero one.
  if (!(normal.length() > 0) || around.IsEmpty()) return Fail(E_BadInput, 32);
  return KernelCall([&]() -> HWxResult {
    // The sheet lies about the foot of the box's centre: the plane's own point may be far away.
    const WrgVector3d up = normal.normal();
    const WrgPoint3d centre = around.Min() + (around.Max() - around.Min()) * 0.5;
    // Takes from the centre its height above the plane. With the plane through (1000, 0, 2), up
    // along z and the centre at (0, 0, 5), the height is 3 and the foot (0, 0, 2).
    const WrgPoint3d foot = centre - up * (centre - point).dot(up);
    const double reach = Reach(around, foot);
    if (!(reach < 1e8)) return Fail(E_NoEffect, 42);  // the kernel finds no end with numbers much larger
    const gp_Pln plane(ToPnt(foot), gp_Dir(up.x, up.y, up.z));
    const BRepBuilderAPI_MakeFace face(plane, -reach, reach, -reach, reach);
    Naming naming(feature);
    naming.Number(face.Face(), 0);
    return naming.Publish(face.Face(), sheet);
  });
}

HWxResult WallSheet(FeatureName feature, const Topology& wire, const WrgVector3d& normal, const BBox& around,
                    TopologyPtr& sheet) {
  if (!wire.IsWire() || wire.Wires().size() != 1 || !(normal.length() > 0)) return Fail(E_BadInput, 50);
  BBox all = around;
  all.AddBox(BoxOf(wire));
  // The box already holds its own corner, so this is its diagonal with the margin. The wire starts
  // that far below its place and is swept twice as far: with a diagonal of 10 the wall runs from
  // 12 below the wire to 12 above it.
  const WrgVector3d reach = normal.normal() * Reach(all, all.Min());
  TopologyPtr low;
  HWX_TRY(Transform(wire, WrgMatrix3d::translation(reach * -1), low));
  return KernelCall([&]() -> HWxResult {
    HWX_TRY(WritableCopy(*low, low));
    BRepPrimAPI_MakePrism prism(low->Kernel().shape, 2 * gp_Vec(reach.x, reach.y, reach.z));
    Naming naming(feature);
    // The prism can only tell what came of the edges it has swept, so names are followed from
    // `low` and not from `wire`.
    naming.Follow(*low, prism);
    return naming.Publish(prism.Shape(), sheet);
  });
}

HWxResult AreaSheet(FeatureName feature, std::span<const TopologyPtr> wires, TopologyPtr& sheet) {
  if (wires.empty()) return Fail(E_BadInput, 70);
  return KernelCall([&]() -> HWxResult {
    std::vector<TopologyPtr> own(wires.size());
    for (std::size_t i = 0; i < wires.size(); ++i) HWX_TRY(WritableCopy(*wires[i], own[i]));
    gp_Pln plane;
    // The first wire alone sets the plane in which the areas of all wires are sought.
    HWX_TRY(FindPlane(*own.front(), plane));
    std::vector<Area> areas;
    HWX_TRY(FindAreas(own, plane, areas));
    BRep_Builder builder;
    TopoDS_Compound faces;
    builder.MakeCompound(faces);
    Naming naming(feature);
    for (const Area& area : areas) {
      builder.Add(faces, area.face);
      // The name comes from the area's own number, not from its position in the list.
      naming.Number(area.face, area.number);
    }
    return naming.Publish(faces, sheet);
  });
}

HWxResult PatchSheet(FeatureName feature, const Topology& wire, TopologyPtr& sheet) {
  if (!wire.IsWire() || wire.Wires().size() != 1 || !wire.Wires().front().closed) return Fail(E_BadInput, 93);
  return KernelCall([&]() -> HWxResult {
    TopologyPtr own;
    HWX_TRY(WritableCopy(wire, own));
    Naming naming(feature);
    const auto publish = [&](const TopoDS_Shape& face) {
      naming.Number(face, 0);
      return naming.Publish(face, sheet);
    };
    BRepBuilderAPI_MakeWire outline;
    TopTools_ListOfShape edges;
    for (const TopoDS_Edge& edge : own->Kernel().edges) edges.Append(edge);
    // Added as a list, the edges may come in any order: the kernel joins them up itself.
    outline.Add(edges);
    // With `true` only a plane is tried, so a wire that is not flat ends up at the filling below.
    if (BRepBuilderAPI_MakeFace flat(outline.Wire(), true); flat.IsDone()) return publish(flat.Face());

    BRepOffsetAPI_MakeFilling fill(3, 15, 2, false, 1e-5, 1e-4, 1e-2, 0.1, 8, 9);
    // C0 asks only that the face meets the edges, not that it is tangent to anything there.
    for (const TopoDS_Shape& edge : edges) fill.Add(TopoDS::Edge(edge), GeomAbs_C0);
    fill.Build();
    // A filling can be done and still stray from the wire, so the largest gap to the edges has to
    // be small too.
    return fill.IsDone() && fill.G0Error() < 2e-3 ? publish(fill.Shape()) : Fail(E_KernelFailed, 113);
  });
}

HWxResult PartSheets(FeatureName feature, const Topology& sheet, std::vector<TopologyPtr>& parts) {
  return KernelCall([&]() -> HWxResult {
    std::vector<TopologyPtr> made;
    for (const TopoDS_Shell& shell : ShellsOf(sheet.Kernel().shape)) {
      Naming naming(feature);
      // The shells are made of the sheet's own faces, so each face is its own image and keeps its
      // name.
      naming.FollowImages(sheet, [](const TopoDS_Shape& face) { return face; });
      HWX_TRY(naming.Publish(shell, made.emplace_back()));
    }
    // Handed over only when all have been published: after a failure `parts` is as it was.
    parts = std::move(made);
    return {};
  });
}

HWxResult FaceSheet(FeatureName feature, const Topology& body, std::uint32_t face, TopologyPtr& sheet) {
  if (face >= body.Faces().size()) return Fail(E_BadInput, 86);
  return KernelCall([&]() -> HWxResult {
    Naming naming(feature);
    // The face keeps the name that it has in the body instead of a number under this feature.
    naming.Keep(body.Kernel().faces[face], body.Faces()[face].name);
    return naming.Publish(body.Kernel().faces[face], sheet);
  });
}

}  // namespace zox

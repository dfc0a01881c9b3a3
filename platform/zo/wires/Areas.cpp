/*
 * Turns closed wires of one plane into faces with holes, by counting for each wire how many others
 * lie around it. FindAreas has FindRegions make a face and a box for each wire, refuse wires that
 * touch and note what lies around what; AreaOf then cuts the holes out of each area. A region
 * keeps the index of its wire throughout, which ties an area to its number. CheckCrossings,
 * FindPlane and Facing work on their own.
 */
#include "zo/wires/Areas.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_FindPlane.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepCheck_Wire.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTools.hxx>
#include <Bnd_Box.hxx>
#include <Geom_Plane.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>

#include "zo/body/Reach.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Areas"};
constexpr std::uint32_t E_OutlinesMeet = 0xE00C004E, E_NoArea = 0xE00C004F, E_CrossesItself = 0xE00C0055;

// The area within a wire, and how many of the other wires it lies in.
struct Region {
  TopoDS_Face area;
  Bnd_Box box;
  std::vector<std::size_t> around;

  // Of three nested squares the outermost has 0 around it and is an area, the middle one has 1 and
  // is a hole, the innermost has 2 and is an area again.
  bool IsHole() const { return around.size() % 2 == 1; }
};

bool Meet(const Region& a, const Region& b) {
  if (a.box.IsOut(b.box)) return false;
  const TopoDS_Wire wire = BRepTools::OuterWire(a.area), other = BRepTools::OuterWire(b.area);
  // Measured between the wires, not the faces: a hole well within an area is at a distance from
  // its outline, while the faces would overlap.
  return BRepExtrema_DistShapeShape(wire, other).Value() < kNearest;
}

// Whether a wire lies inside another one. Wires that do not meet lie wholly inside or outside each other: any point
// tells.
bool IsInside(const Region& inner, const Region& outer) {
  if (inner.box.IsOut(outer.box)) return false;
  const BRepAdaptor_Curve edge(TopoDS::Edge(TopoDS_Iterator(BRepTools::OuterWire(inner.area)).Value()));
  const gp_Pnt point = edge.Value(edge.FirstParameter());
  return BRepClass_FaceClassifier(outer.area, point, kNearest).State() == TopAbs_IN;
}

HWxResult FindRegions(std::span<const TopologyPtr> wires, const gp_Pln& plane, std::vector<Region>& regions) {
  for (const TopologyPtr& wire : wires) {
    // The area is on the inner side, whichever way the wire runs.
    BRepBuilderAPI_MakeFace area(plane, TopoDS::Wire(wire->Kernel().shape));
    if (!area.IsDone()) return Fail(E_NoArea, 97);
    regions.push_back({area.Face(), {}, {}});
    BRepBndLib::Add(area.Face(), regions.back().box);
  }
  for (std::size_t i = 0; i < regions.size(); ++i) {
    for (std::size_t j = 0; j < regions.size(); ++j) {
      // As i is the lower index here, a pair is tested for contact before IsInside sees it in
      // either order. IsInside tries a single point, which tells nothing about wires that cross.
      if (i < j && Meet(regions[i], regions[j])) return Fail(E_OutlinesMeet, 103);
      if (i != j && IsInside(regions[i], regions[j])) regions[i].around.push_back(j);
    }
  }
  return {};
}

// The area of a region without the holes that lie directly in it
TopoDS_Face AreaOf(const std::vector<Region>& regions, std::size_t at) {
  BRepBuilderAPI_MakeFace area(regions[at].area);
  for (const Region& hole : regions) {
    const bool isIn = std::ranges::find(hole.around, at) != hole.around.end();
    // A hole that lies directly in the area has just one more wire around it. Of four nested wires
    // the innermost has 3, so it is cut from the third, which has 2, and not from the first, which
    // has 0.
    if (!isIn || hole.around.size() != regions[at].around.size() + 1) continue;
    area.Add(TopoDS::Wire(BRepTools::OuterWire(hole.area).Reversed()));
  }
  return area.Face();
}

}  // namespace

HWxResult FindAreas(const Outlines& outlines, const gp_Pln& plane, std::vector<Area>& areas) {
  std::vector<Region> regions;
  HWX_TRY(FindRegions(outlines, plane, regions));
  for (std::size_t i = 0; i < regions.size(); ++i) {
    if (!regions[i].IsHole()) areas.push_back({AreaOf(regions, i), i, outlines.NumberOf(i)});
  }
  return {};
}

HWxResult CheckCrossings(const TopoDS_Face& area) {
  for (TopoDS_Iterator wire(area); wire.More(); wire.Next()) {
    TopoDS_Edge one, other;
    BRepCheck_Wire outline(TopoDS::Wire(wire.Value()));
    if (outline.SelfIntersect(area, one, other) == BRepCheck_SelfIntersectingWire) return Fail(E_CrossesItself, 98);
  }
  return {};
}

HWxResult FindPlane(const Topology& wire, gp_Pln& plane) {
  const BRepBuilderAPI_FindPlane found(wire.Kernel().shape);
  if (!found.Found()) return Fail(E_NoArea, 82);
  plane = found.Plane()->Pln();
  return {};
}

gp_Pln Facing(const gp_Pln& plane, const gp_Vec& side) {
  const gp_Dir normal = plane.Axis().Direction();
  // A side that lies in the plane gives 0 and so the reversed normal.
  return {plane.Location(), gp_Vec(normal).Dot(side) > 0 ? normal : normal.Reversed()};
}

}  // namespace zox

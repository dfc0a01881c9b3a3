/*
 * Makes ruled sheets from straight strips whose direction is worked out at each place along an
 * edge. Edges of a body go to MakeStrips directly. A wire has no faces beside it, so it is first
 * extruded into a wall, its edges are found again there, and from then on it takes the same path
 * as a body. The caller's surface is set only after the check for crossings.
 */
#include "zo/surface/RuledSurface.h"

#include <BRepPrimAPI_MakePrism.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Ax1.hxx>
#include <gp_Pln.hxx>

#include "zo/names/Naming.h"
#include "zo/surface/Crossing.h"
#include "zo/wires/Areas.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\RuledSurface"};

gp_Vec DirectionAt(const EdgeFrame& at, const RuledForm& form) {
  // At 30 degrees, Normal gives 0.87 of the normal and 0.5 of the way out; Tangent swaps the two.
  const double along = std::cos(form.angle), across = std::sin(form.angle);
  switch (form.way) {
    case RuledForm::EWay::Normal:
      return at.normal * along + at.out * across;
    case RuledForm::EWay::Tangent:
      return at.out * along + at.normal * across;
    case RuledForm::EWay::Vector:
      break;
  }
  const gp_Vec vector(form.vector.x, form.vector.y, form.vector.z);
  // Normalizing raises an error for a vector of no length, so RuleFromEdges refuses one before any
  // strip is made.
  return vector.Normalized().Rotated(gp_Ax1(at.point, at.along), form.angle);
}

// Makes a narrow wall along the wire, for strips set out from edges with a face beside them. It stands upright on a
// flat wire, so that it is sound whatever the vector is.
HWxResult WallOn(FeatureName feature, const Topology& wire, const RuledForm& form, TopologyPtr& wall) {
  gp_Pln plane;
  const bool isFlat = Attempt([&] { return FindPlane(wire, plane); });
  const gp_Vec up = isFlat ? gp_Vec(plane.Axis().Direction()) : gp_Vec(form.vector.x, form.vector.y, form.vector.z);
  BRepPrimAPI_MakePrism prism(wire.Kernel().shape, up.Normalized());
  Naming naming(feature);
  naming.Follow(wire, prism);
  return naming.Publish(prism.Shape(), wall);
}

}  // namespace

HWxResult RuleFromEdges(FeatureName feature, const Topology& body, std::span<const StripEdge> edges,
                        const RuledForm& form, TopologyPtr& surface) {
  if (form.way == RuledForm::EWay::Vector && form.vector.length() < 1e-9) return Fail(E_BadInput, 50);
  StripForm strips;
  strips.width = std::abs(form.distance);
  strips.trimsCorners = form.trimsCorners;
  strips.fillsCorners = form.fillsCorners;
  // The width has no sign, so a negative distance turns the direction round: -3 gives strips 3
  // wide to the other side.
  strips.direction = [&](const EdgeFrame& at) { return DirectionAt(at, form) * (form.distance < 0 ? -1 : 1); };
  std::vector<StripEdge> each;
  for (const StripEdge& edge : edges) {
    if (std::ranges::find(each, edge.edge, &StripEdge::edge) == each.end()) each.push_back(edge);
  }
  TopologyPtr made;
  HWX_TRY(MakeStrips(feature, body, each, strips, made));
  HWX_TRY(RefuseCrossing(*made));
  surface = made;
  return {};
}

HWxResult RuleFromWire(FeatureName feature, const Topology& wire, const RuledForm& form, TopologyPtr& surface) {
  if (!wire.IsWire() || form.vector.length() < 1e-9) return Fail(E_BadInput, 60);
  TopologyPtr wall;
  HWX_TRY(WritableCopy(wire, wall));
  // Holds on to the copied wire while WallOn puts the extruded wall in its place.
  const TopologyPtr path = wall;
  HWX_TRY(KernelCall([&] { return WallOn(feature, *path, form, wall); }));
  std::vector<StripEdge> edges;
  for (std::size_t i = 0; i < path->Edges().size(); ++i) {
    // The prism is built on the wire's own edges, so they can be found in the wall by identity.
    // Their indices may differ, but the strips keep the names from the wire.
    const auto isSame = [&](const TopoDS_Edge& other) { return other.IsSame(path->Kernel().edges[i]); };
    const auto found = std::ranges::find_if(wall->Kernel().edges, isSame);
    if (found == wall->Kernel().edges.end()) return Fail(E_KernelFailed, 69);
    const auto index = static_cast<std::uint32_t>(found - wall->Kernel().edges.begin());
    const std::uint32_t beside = wall->Links()->FaceOf(wall->Coedges()[wall->Edges()[index].coedge]);
    edges.push_back({index, beside, path->Edges()[i].name});
  }
  RuledForm along = form;
  along.way = RuledForm::EWay::Vector;
  along.angle = -form.angle;  // the wall runs along its lower edge backwards
  return RuleFromEdges(feature, *wall, edges, along, surface);
}

}  // namespace zox

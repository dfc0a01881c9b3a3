/*
 * Turns the edges of a moving profile into spline faces and joins these into solids or sheets. A
 * motion is sampled as affine maps, from which an interpolation makes poles, and a face comes from
 * the poles of an edge carried through these maps. Moved sweeps each edge over each stretch, sews
 * the faces of one wire or area together and gathers the results in one compound. Publish comes
 * after the calls of Add, since these collect the parts and their names.
 */
#include "zo/sweep/Motion.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BSplCLib.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Motion"};
constexpr int kDegree = 8;

}  // namespace

Motion::Motion(double from, double to, int spans, const At& at) {
  knots_.Resize(1, spans + 1, false);
  multiplicities_.Resize(1, spans + 1, false);
  // Inner knots that occur once leave seven continuous derivatives at degree 8. Four spans give 4
  // + 8 = 12 poles.
  multiplicities_.Init(1);
  for (int i = 0; i <= spans; ++i) knots_(i + 1) = from + (to - from) * i / spans;
  Fit(at);
}

Motion::Motion(const std::vector<double>& places, const At& at) {
  const int count = static_cast<int>(places.size());
  knots_.Resize(1, count, false);
  multiplicities_.Resize(1, count, false);
  // An inner knot that occurs seven times leaves only the first derivative continuous, so the
  // higher ones may jump there. Three places give 9 + 7 + 9 - 9 = 16 poles. The places must rise.
  multiplicities_.Init(kDegree - 1);
  for (int i = 0; i < count; ++i) knots_(i + 1) = places[static_cast<std::size_t>(i)];
  Fit(at);
}

void Motion::Fit(const At& at) {
  constexpr int kValues = 12;  // of the upper rows of a matrix
  multiplicities_(1) = multiplicities_(multiplicities_.Upper()) = kDegree + 1;
  int count = -kDegree - 1;
  for (const int multiplicity : multiplicities_) count += multiplicity;
  TColStd_Array1OfReal flat(1, count + kDegree + 1), places(1, count);
  TColStd_Array1OfInteger orders(1, count);
  orders.Init(0);
  BSplCLib::KnotSequence(knots_, multiplicities_, flat);
  // One sample place for each pole, the mean of eight successive flat knots, so that the equations
  // can be solved. The outermost places are the ends of the stretch.
  BSplCLib::BuildSchoenbergPoints(kDegree, flat, places);
  std::vector<double> values;
  for (const double place : places) {
    const gp_Trsf map = at(place);
    for (int i = 0; i < kValues; ++i) values.push_back(map.Value(i / 4 + 1, i % 4 + 1));
  }
  int problem = 0;
  // Solves for the twelve matrix values together and writes the poles over the samples in
  // `values`.
  BSplCLib::Interpolate(kDegree, flat, places, orders, kValues, values.front(), problem);
  maps_.resize(count);
  for (int i = 0; i < kValues * count; ++i) {
    // Index 17 goes to map 1, row 17 % 12 / 4 + 1 = 2, column 17 % 4 + 1 = 2.
    maps_[i / kValues].SetValue(i % kValues / 4 + 1, i % 4 + 1, values[i]);
  }
}

// An affine map moves a rational spline by moving its poles, with the weights kept. The product of
// both splines is therefore the exact image of the converted edge under the fitted map at each
// moment.
TopoDS_Face Motion::Sweep(const TopoDS_Edge& edge) const {
  double from, to;
  const Handle(Geom_Curve) whole = BRep_Tool::Curve(edge, from, to);
  const Handle(Geom_BSplineCurve) curve =
      GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(whole, from, to), Convert_QuasiAngular);
  const int across = curve->NbPoles(), along = static_cast<int>(maps_.size());
  TColgp_Array2OfPnt poles(1, across, 1, along);
  TColStd_Array2OfReal weights(1, across, 1, along);
  for (int i = 1; i <= across; ++i) {
    for (int j = 1; j <= along; ++j) {
      gp_XYZ pole = curve->Pole(i).XYZ();
      maps_[j - 1].Transforms(pole);
      poles(i, j) = pole;
      weights(i, j) = curve->Weight(i);
    }
  }
  const Handle(Geom_Surface) surface = new Geom_BSplineSurface(
      poles, weights, curve->Knots(), knots_, curve->Multiplicities(), multiplicities_, curve->Degree(), kDegree);
  return BRepBuilderAPI_MakeFace(surface, 1e-7);
}

Moved::Moved(FeatureName feature, std::span<const TopologyPtr> wires, std::vector<Stretch> stretches,
             const gp_Trsf& first, const gp_Trsf& last, bool isRing)
    : feature_(feature), stretches_(std::move(stretches)), ends_{first, last}, isRing_(isRing), naming_(feature) {
  for (const TopologyPtr& wire : wires) {
    // The map compares edges without their orientation. Add must get these same kernel edges, as
    // Find throws for one that isn't bound.
    for (std::size_t e = 0; e < wire->Edges().size(); ++e) names_.Bind(wire->Kernel().edges[e], wire->Edges()[e].name);
  }
  BRep_Builder().MakeCompound(parts_);
}

HWxResult Moved::Add(const TopoDS_Shape& edges, std::size_t number) {
  struct Side {
    TopoDS_Shape face;
    EntityName from;
    EntityKind kind;
  };
  std::vector<Side> sides;
  for (TopExp_Explorer edge(edges, TopAbs_EDGE); edge.More(); edge.Next()) {
    const EntityName name = names_.Find(edge.Current());
    for (const Stretch& stretch : stretches_) {
      const TopoDS_Face face = stretch.motion.Sweep(TopoDS::Edge(edge.Current()));
      const EntityName whole = Mix(name, stretch.name), from = stretch.piece ? Mix(whole, stretch.piece) : whole;
      sides.push_back({face, from, EntityKind::Edge});
      if (from == whole) continue;
      constexpr auto kMade = static_cast<std::uint64_t>(EntityKind::Edge);
      // Ties the name of a piece to that of the whole face, so that Publish can hand on where the
      // piece comes from. Piece 0 leaves both names equal and needs no entry.
      pieces_.emplace_back(Mix(feature_, from, kMade), Mix(feature_, whole, kMade));
    }
  }
  const bool isArea = edges.ShapeType() == TopAbs_FACE;
  for (const gp_Trsf& end : ends_) {
    if (!isArea || isRing_) break;
    // The copy at the first place gets `number` and the one at the last place the next, so callers
    // must leave two numbers for each area.
    sides.push_back({BRepBuilderAPI_Transform(edges, end, true).Shape(), number++, EntityKind::None});
  }
  BRepBuilderAPI_Sewing sewing(1e-6);
  for (const Side& side : sides) sewing.Add(side.face);
  sewing.Perform();
  for (const Side& side : sides) {
    // Sewing may replace faces to let them share edges, so names go to the faces that it left, not
    // to those put in.
    naming_.Derive(sewing.IsModified(side.face) ? sewing.Modified(side.face) : side.face, side.from, side.kind);
  }
  TopoDS_Shape sewn = sewing.SewedShape();
  if (isArea) {
    // A solid needs one connected shell; sewing gives another type of shape when the faces fall
    // apart.
    if (sewn.ShapeType() != TopAbs_SHELL) return Fail(E_KernelFailed, 118);
    sewn = BRepBuilderAPI_MakeSolid(TopoDS::Shell(sewn)).Solid();
  }
  BRep_Builder().Add(parts_, sewn);
  return {};
}

HWxResult Moved::Publish(TopologyPtr& body) const {
  TopologyPtr made;
  HWX_TRY(naming_.Publish(parts_, made));
  body = pieces_.empty() ? made : WithOrigins(*made, pieces_);
  return {};
}

}  // namespace zox

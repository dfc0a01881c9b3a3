/*
 * Builds raised or sunk areas wound round a cylinder or cone and unites them with a body or cuts
 * them from it. EmbossWrapped reads the surface from the given faces into a Winding, lays the
 * plane against it and has MakeTool turn the flat areas into solids. WoundTool maps the outline
 * edges into the parameters of two surfaces, one at the face and one at the height, and joins them
 * by walls. A Winding must go through Take and then Touch before it maps points. The end faces get
 * numbers by which the result is checked at last.
 */
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepFill.hxx>
#include <BRepLib.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "zo/body/Reach.h"
#include "zo/cut/Operations.h"
#include "zo/details/Emboss.h"
#include "zo/names/Naming.h"
#include "zo/wires/Areas.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\EmbossWrapped"};
constexpr double kPi = std::numbers::pi;

// Winds a plane round the cylinder or cone that it touches: x runs across the axis, y along the line on which they
// touch, from its point at v = 0.
class Winding {
 public:
  // A cone is turned until its radius grows along the axis, so that slope_ is not negative and the
  // later formulas need no second case.
  HWxResult Take(const TopoDS_Face& face) {
    const BRepAdaptor_Surface surface(face, false);
    if (surface.GetType() == GeomAbs_Cylinder) {
      axes_ = surface.Cylinder().Position();
      radius_ = surface.Cylinder().Radius();
    } else if (surface.GetType() == GeomAbs_Cone) {
      axes_ = surface.Cone().Position();
      radius_ = surface.Cone().RefRadius();
      slope_ = surface.Cone().SemiAngle();
      if (slope_ < 0) axes_.ZReverse();
      slope_ = std::abs(slope_);
    } else {
      return Fail(E_BadInput, 57);
    }
    const PointAndNormal middle = MiddleOf(face);
    // Both products turn what lies across the axis by the same quarter turn, so the sign tells how
    // the normal runs against the radius. Below zero it points at the axis, as in a bore.
    isHole_ = gp_Vec(axes_.Location(), middle.point)
                  .Crossed(axes_.Direction())
                  .Dot(middle.normal.Crossed(gp_Vec(axes_.Direction()))) < 0;
    return {};
  }

  // Locations may lie anywhere on a shared axis, so the radii are compared at one place: with
  // radius 10 and a slope of 45 degrees, a location 5 further along must have radius 15.
  bool HasSameSurface(const Winding& other) const {
    const gp_Lin axis(axes_.Location(), axes_.Direction());
    return isHole_ == other.isHole_ && std::abs(slope_ - other.slope_) < kNearest &&
           axes_.Direction().IsParallel(other.axes_.Direction(), kNearest) &&
           axis.Distance(other.axes_.Location()) < kNearest &&
           std::abs(RadiusAt(other.axes_.Location()) - other.radius_) < kNearest;
  }

  // Lays the plane at the surface: it must touch that on this side, or be parallel to one that does.
  HWxResult Touch(const gp_Vec& out) {
    const gp_Vec axis = axes_.Direction(), side = isHole_ ? out.Reversed() : out;
    // The normal of a cone leans back along the axis by the sine of the slope: -0.5 at 30 degrees,
    // 0 on a cylinder. A plane with another lean can't touch it along a line.
    if (std::abs(side.Dot(axis) + std::sin(slope_)) > kNearest) return Fail(E_BadInput, 78);
    const gp_Vec towards = (side - axis * side.Dot(axis)).Normalized();
    axes_ = gp_Ax3(axes_.Location(), axis, towards.Reversed());  // no seam is met on the side of the plane
    // The line of contact is now at u = pi. There across_ points to where u grows and along_ to
    // where v grows.
    across_ = axis.Crossed(towards);
    along_ = towards * std::sin(slope_) + axis * std::cos(slope_);
    start_ = axes_.Location().Translated(towards * radius_);
    return {};
  }

  // A point of the plane in the parameters of the surface. Lengths stay as they are on the paper that is wound round
  // it.
  gp_Pnt2d At(const gp_Pnt& point) const {
    // On a cylinder of radius 10, a point 5 across gets u = pi + 0.5. A cone unrolls into a
    // sector, so the point is taken in polar form about the apex. With radius 10 and a slope of 30
    // degrees that is 20 away; x = 20, y = 0 then gives an angle of pi / 4, which is pi / 2 in u,
    // and v = 28.28 - 20 = 8.28.
    const gp_Vec from(start_, point);
    const double x = from.Dot(across_), y = from.Dot(along_);
    if (slope_ == 0) return {kPi + x / radius_, y};
    const double apex = radius_ / std::sin(slope_);
    return {kPi + std::atan2(x, apex + y) / std::sin(slope_), std::hypot(x, apex + y) - apex};
  }

  // The surface that is this much higher than the face, with the same parameters
  Handle(Geom_Surface) Raised(double height) const {
    // In a bore, higher means nearer to the axis. A cone moves along its normal: at 30 degrees,
    // radius 10 and height 2 it goes back by 1 along the axis and gets radius 11.73. Equal
    // parameters then lie straight above each other, on which the walls rely.
    const double out = isHole_ ? -height : height;
    if (slope_ == 0) return new Geom_CylindricalSurface(axes_, radius_ + out);
    const gp_Ax3 moved = axes_.Translated(gp_Vec(axes_.Direction()) * (-out * std::sin(slope_)));
    return new Geom_ConicalSurface(moved, slope_, radius_ + out * std::cos(slope_));
  }

  // Whether there is a surface at a place: it ends at its axis, and the plane must not be wound round it more than
  // once.
  bool Reaches(const gp_Pnt2d& at, double height) const {
    // The radius is tested at the face and at the height, as either may be the smaller one. u must
    // stay off the seam, half a turn from the line of contact.
    const double out = isHole_ ? -height : height;
    const double radius = radius_ + at.Y() * std::sin(slope_);
    return std::abs(at.X() - kPi) < kPi - 1e-4 && std::min(radius, radius + out * std::cos(slope_)) > kNearest;
  }

  bool IsCylinder() const { return slope_ == 0; }

 private:
  double RadiusAt(const gp_Pnt& onAxis) const {
    return radius_ + gp_Vec(axes_.Location(), onAxis).Dot(axes_.Direction()) * std::tan(slope_);
  }

  gp_Ax3 axes_;
  // The radius is that at the location of axes_. A slope of exactly 0 marks a cylinder.
  double radius_ = 0, slope_ = 0;
  bool isHole_ = false;
  gp_Pnt start_;
  gp_Vec across_, along_;
};

// An edge of the plane in the parameters of the surface
Handle(Geom2d_Curve) Wound(const TopoDS_Edge& edge, const Winding& winding, double& first, double& last) {
  double a, b;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, a, b);
  // Winding round a cone bends lines, so the edge is interpolated through points evenly spaced in
  // its parameter. Between these it is an approximation.
  if (!winding.IsCylinder()) {
    constexpr int kPoints = 25;
    const Handle(TColgp_HArray1OfPnt2d) points = new TColgp_HArray1OfPnt2d(1, kPoints);
    for (int i = 0; i < kPoints; ++i) {
      points->SetValue(i + 1, winding.At(curve->Value(a + (b - a) * i / (kPoints - 1))));
    }
    Geom2dAPI_Interpolate spline(points, false, 1e-9);
    spline.Perform();
    const Handle(Geom2d_Curve) wound = spline.Curve().get();
    first = wound->FirstParameter(), last = wound->LastParameter();
    return wound;
  }
  // On a cylinder the mapping is affine, so a straight line stays straight. Its parameter runs
  // from 0 to the distance of the ends, measured in u and v.
  if (BRepAdaptor_Curve(edge).GetType() == GeomAbs_Line) {
    const gp_Pnt2d start = winding.At(curve->Value(a)), end = winding.At(curve->Value(b));
    first = 0, last = start.Distance(end);
    return new Geom2d_Line(start, gp_Dir2d(gp_Vec2d(start, end)));
  }
  const Handle(Geom_TrimmedCurve) piece = new Geom_TrimmedCurve(curve, a, b);
  // An affine mapping may be applied to the poles of a spline while its weights, knots and degree
  // stay, so winding adds no error to that of the conversion.
  const Handle(Geom_BSplineCurve) spline = GeomConvert::CurveToBSplineCurve(piece, Convert_QuasiAngular);
  TColgp_Array1OfPnt2d poles(1, spline->NbPoles());
  TColStd_Array1OfReal weights(1, spline->NbPoles());
  for (int i = 1; i <= spline->NbPoles(); ++i) poles(i) = winding.At(spline->Pole(i)), weights(i) = spline->Weight(i);
  first = spline->FirstParameter(), last = spline->LastParameter();
  return new Geom2d_BSplineCurve(poles, weights, spline->Knots(), spline->Multiplicities(), spline->Degree());
}

// Makes the solid between the face and the height, over areas of the plane.
class WoundTool {
 public:
  WoundTool(FeatureName feature, const Winding& winding, double height) : winding_(winding), naming_(feature) {
    surfaces_[0] = winding.Raised(0);
    surfaces_[1] = winding.Raised(height);
    height_ = height;
  }

  HWxResult Add(const Area& area, const NCollection_DataMap<TopoDS_Shape, EntityName, TopTools_ShapeMapHasher>& edges) {
    // The outer wire gives the two end faces, which made keeps, since AddWire overwrites ends for
    // a hole. For that it returns filled patches; their rims, reversed, bound the holes in the
    // kept faces.
    const TopoDS_Wire outline = BRepTools::OuterWire(area.face);
    TopoDS_Face ends[2];
    HWX_TRY(AddWire(outline, edges, ends));
    BRepBuilderAPI_MakeFace made[2] = {ends[0], ends[1]};
    for (TopExp_Explorer hole(area.face, TopAbs_WIRE); hole.More(); hole.Next()) {
      if (hole.Current().IsSame(outline)) continue;
      HWX_TRY(AddWire(TopoDS::Wire(hole.Current()), edges, ends));
      for (int i : {0, 1}) made[i].Add(TopoDS::Wire(BRepTools::OuterWire(ends[i]).Reversed()));
    }
    for (int i : {0, 1}) {
      // Area 3 gets 6 for its end at the face and 7 for the one at the height. EmbossWrapped looks
      // for the same numbers, so both places must change together.
      faces_.push_back({made[i].Face(), 2 * area.number + static_cast<std::uint32_t>(i), EntityKind::None});
    }
    return {};
  }

  HWxResult Make(TopologyPtr& tool) {
    BRepBuilderAPI_Sewing sewing(1e-5);
    for (const Made& face : faces_) sewing.Add(face.face);
    sewing.Perform();
    // Sewing may put a new face in the place of one that was added. The name has to go to that as
    // well, or the solid would lack it.
    for (const Made& face : faces_) {
      naming_.Derive(face.face, face.from, face.kind);
      if (sewing.IsModifiedSubShape(face.face)) {
        naming_.Derive(sewing.ModifiedSubShape(face.face), face.from, face.kind);
      }
    }
    BRep_Builder builder;
    TopoDS_Compound solids;
    builder.MakeCompound(solids);
    for (const TopoDS_Shell& shell : ShellsOf(sewing.SewedShape())) {
      // An open shell encloses no volume, so no solid can be made of it. Closed ones become a
      // solid each, so areas that lie apart end up in one compound.
      if (!BRep_Tool::IsClosed(shell)) return Fail(E_KernelFailed, 194);
      TopoDS_Solid solid;
      builder.MakeSolid(solid);
      builder.Add(solid, shell);
      builder.Add(solids, solid);
    }
    return naming_.Publish(solids, tool);
  }

 private:
  struct Made {
    TopoDS_Face face;
    EntityName from;
    EntityKind kind;
  };

  // Makes the walls over a wire, and what lies within it below and above.
  template <class EdgeNames>
  HWxResult AddWire(const TopoDS_Wire& wire, const EdgeNames& names, TopoDS_Face (&ends)[2]) {
    BRepBuilderAPI_MakeWire wires[2];
    // A vertex of the outline is made once at each of the two heights, so that neighbouring edges
    // share it and the wire closes. A full circle finds its start again as its end.
    NCollection_DataMap<TopoDS_Shape, TopoDS_Vertex, TopTools_ShapeMapHasher> vertices[2];
    for (BRepTools_WireExplorer at(wire); at.More(); at.Next()) {
      // The explorer gives the edges in the order in which they join, as adding them to a wire
      // needs. Taken forward, their vertices match the parameter range from Wound.
      const TopoDS_Edge edge = TopoDS::Edge(at.Current().Oriented(TopAbs_FORWARD));
      double first, last;
      const Handle(Geom2d_Curve) curve = Wound(edge, winding_, first, last);
      for (int i = 0; i <= 8; ++i) {
        if (!winding_.Reaches(curve->Value(first + (last - first) * i / 8), height_)) return Fail(E_BadInput, 217);
      }
      TopoDS_Edge made[2];
      for (int i : {0, 1}) {
        const auto vertexAt = [&](const TopoDS_Vertex& source, double parameter) {
          if (!vertices[i].IsBound(source)) {
            const gp_Pnt2d place = curve->Value(parameter);
            TopoDS_Vertex vertex;
            BRep_Builder().MakeVertex(vertex, surfaces_[i]->Value(place.X(), place.Y()), 1e-7);
            vertices[i].Bind(source, vertex);
          }
          return vertices[i].Find(source);
        };
        const TopoDS_Vertex start = vertexAt(TopExp::FirstVertex(edge), first);
        const TopoDS_Vertex end = vertexAt(TopExp::LastVertex(edge), last);
        BRepBuilderAPI_MakeEdge wound(curve, surfaces_[i], start, end, first, last);
        if (!wound.IsDone()) return Fail(E_KernelFailed, 233);
        made[i] = wound.Edge();
        // The edge has just a curve in the parameters so far. The ruled wall needs one in space.
        if (!BRepLib::BuildCurves3d(made[i], 1e-7, GeomAbs_C1, 14, 60)) return Fail(E_KernelFailed, 235);
        wires[i].Add(made[i]);
        if (!wires[i].IsDone()) return Fail(E_KernelFailed, 237);
      }
      faces_.push_back({BRepFill::Face(made[0], made[1]), names.Find(at.Current()), EntityKind::Edge});
    }
    for (int i : {0, 1}) {
      const BRepBuilderAPI_MakeFace end(surfaces_[i], wires[i].Wire(), true);
      if (!end.IsDone()) return Fail(E_KernelFailed, 243);
      ends[i] = end.Face();
    }
    return {};
  }

  const Winding& winding_;
  Naming naming_;
  double height_;
  Handle(Geom_Surface) surfaces_[2];
  std::vector<Made> faces_;
};

HWxResult MakeTool(FeatureName feature, const Winding& winding, const gp_Vec& out, const Outlines& outlines,
                   double height, TopologyPtr& tool) {
  gp_Pln plane;
  HWX_TRY(FindPlane(*outlines.front(), plane));
  std::vector<Area> areas;
  HWX_TRY(FindAreas(outlines, Facing(plane, out), areas));
  // AddWire finds the names by the identity of the edges, so the areas must be made from these
  // same outlines and not from other copies.
  NCollection_DataMap<TopoDS_Shape, EntityName, TopTools_ShapeMapHasher> edges;
  for (const TopologyPtr& wire : outlines) {
    for (std::size_t e = 0; e < wire->Edges().size(); ++e) edges.Bind(wire->Kernel().edges[e], wire->Edges()[e].name);
  }
  WoundTool made(feature, winding, height);
  for (const Area& area : areas) HWX_TRY(made.Add(area, edges));
  return made.Make(tool);
}

}  // namespace

HWxResult EmbossWrapped(FeatureName feature, const TopologyPtr& body, const Outlines& outlines, const WrgVector3d& into,
                        std::span<const std::uint32_t> faces, double height, TopologyPtr& embossed) {
  const bool isLength = std::abs(height) > kNearest;
  if (!body || !body->IsSolid() || outlines.empty() || faces.empty() || !isLength) return Fail(E_BadInput, 280);
  return KernelCall([&]() -> HWxResult {
    const gp_Vec out = gp_Vec(-into.x, -into.y, -into.z).Normalized();
    Winding winding;
    HWX_TRY(winding.Take(body->Kernel().faces[faces.front()]));
    for (const std::uint32_t face : faces.subspan(1)) {
      Winding other;
      HWX_TRY(other.Take(body->Kernel().faces[face]));
      if (!winding.HasSameSurface(other)) return Fail(E_BadInput, 288);
    }
    HWX_TRY(winding.Touch(out));
    std::vector<TopologyPtr> own(outlines.size());  // the kernel adds curves to the edges
    for (std::size_t i = 0; i < own.size(); ++i) HWX_TRY(WritableCopy(*outlines[i], own[i]));
    TopologyPtr tool, made;
    HWX_TRY(MakeTool(feature, winding, out, Outlines(own, outlines.numbers), height, tool));
    const EBoolean operation = height > 0 ? EBoolean::Unite : EBoolean::Subtract;
    HWX_TRY(Combine(feature, operation, *body, {&tool, 1}, made));
    // What is raised must stand on the body all over, and what is sunk must reach it.
    const auto has = [&](std::uint32_t number) {
      return std::ranges::any_of(made->Faces(),
                                 [&](const Face& face) { return made->ComesFrom(face.name, Mix(feature, number, 0)); });
    };
    // The end at the face vanishes inside the body where the tool stands on it. If some of it is
    // left in the result, the raised area hangs over there.
    for (std::size_t i = 0; i < outlines.size(); ++i) {
      if (height > 0 && has(2 * outlines.NumberOf(i))) return Fail(E_NoEffect, 305);
    }
    bool isNew = false;
    // One end at the height within the result is enough, even if other sunk areas reach nothing.
    for (std::size_t i = 0; i < outlines.size(); ++i) isNew = isNew || has(2 * outlines.NumberOf(i) + 1);
    if (!isNew) return Fail(E_NoEffect, 309);
    embossed = std::move(made);
    return {};
  });
}

}  // namespace zox

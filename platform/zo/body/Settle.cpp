/*
 * Tidies shapes that the kernel has just made, in separate steps that a caller picks from. Settle,
 * Tighten and Tolerances::BringBack write on data that copies of a shape share, so they change it
 * in place. Upright and Outward hand back the shape to go on with, putting new solids round the
 * old shells where they turn one, and SolidsWithin gathers loose shells into new solids. A
 * Tolerances object must be made before the tolerances change, or BringBack has no old values to
 * return to.
 */
#include "zo/body/Settle.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Conic.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SweptSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <Standard_Failure.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>
#include <array>
#include <bit>
#include <cstring>

#include "zo/body/Moments.h"

namespace zox {
namespace {

gp_Ax2 AsRead(const gp_Ax2& axes) { return {axes.Location(), axes.Direction(), axes.XDirection()}; }
gp_Ax3 AsRead(const gp_Ax3& axes) {
  gp_Ax3 read(axes.Location(), axes.Direction(), axes.XDirection());
  // The constructor makes right-handed axes, so the Y direction of left-handed ones has to be
  // turned back, or the geometry would be mirrored.
  if (!axes.Direct()) read.YReverse();
  return read;
}

// Brings axes into the form that they have after storing and reading. No value changes, and nothing at all of geometry
// that another body has, too: that was new once.
template <class Geometry>
void SettleAxes(const Handle(Geometry) & geometry) {
  if (geometry.IsNull()) return;
  const auto axes = geometry->Position();
  auto read = AsRead(axes);
  for (int i = 0; i < 4; ++i) read = AsRead(read);  // those of a mirrored plane change once more
  using Numbers = std::array<double, sizeof axes / sizeof(double)>;
  // Bytes that differ while the numbers are equal mean zeros of the other sign: 0.0 == -0.0, but
  // their sign bits differ. Where a number itself has changed, even in its last digit, the
  // geometry keeps its axes.
  const bool differsInSigns = std::memcmp(&axes, &read, sizeof axes) != 0;
  if (differsInSigns && std::bit_cast<Numbers>(axes) == std::bit_cast<Numbers>(read)) geometry->SetPosition(read);
}

// Settles a curve with all that lies below it: a later operation may take what a trimmed one is based on for a body of
// its own.
void SettleCurve(const Handle(Geom_Curve) & curve) {
  if (const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(curve)) return SettleCurve(trimmed->BasisCurve());
  if (const auto offset = Handle(Geom_OffsetCurve)::DownCast(curve)) return SettleCurve(offset->BasisCurve());
  // A curve that is no conic, such as a line or a spline, gives a null handle here, as does a
  // missing curve; SettleAxes passes over it.
  SettleAxes(Handle(Geom_Conic)::DownCast(curve));
}
void SettleSurface(const Handle(Geom_Surface) & surface) {
  if (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface)) {
    return SettleSurface(trimmed->BasisSurface());
  }
  if (const auto offset = Handle(Geom_OffsetSurface)::DownCast(surface)) return SettleSurface(offset->BasisSurface());
  if (const auto swept = Handle(Geom_SweptSurface)::DownCast(surface)) return SettleCurve(swept->BasisCurve());
  SettleAxes(Handle(Geom_ElementarySurface)::DownCast(surface));
}

// Clears notes of the kernel which change when it looks at a shape again: that it was checked, and that it is part of
// nothing.
void SettleNotes(const TopoDS_Shape& shape) {
  if (shape.TShape()->Checked()) shape.TShape()->Checked(false);
  if (shape.TShape()->Free()) shape.TShape()->Free(false);
  for (TopoDS_Iterator part(shape); part.More(); part.Next()) SettleNotes(part.Value());
}

}  // namespace

void Settle(const TopoDS_Face& face) {
  SettleNotes(face);
  TopLoc_Location location;
  // Asked with a location, the kernel gives the stored surface itself. Without one, a face that
  // was moved would yield a transformed copy, and the settling would be lost. The same holds for
  // the curves below.
  SettleSurface(BRep_Tool::Surface(face, location));
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
    double first, last;
    SettleCurve(BRep_Tool::Curve(TopoDS::Edge(edge.Current()), location, first, last));
  }
}

TopoDS_Shape Upright(const TopoDS_Shape& shape) {
  const auto isUpright = [](const TopoDS_Shape& part) {
    return part.ShapeType() != TopAbs_SOLID || part.Orientation() != TopAbs_REVERSED;
  };
  BRep_Builder builder;
  if (shape.ShapeType() == TopAbs_SOLID && !isUpright(shape)) {
    TopoDS_Solid solid;
    builder.MakeSolid(solid);
    // The iterator passes the orientation of the solid on to its shells, so they arrive reversed,
    // and the new solid, itself forward, bounds the same material.
    for (TopoDS_Iterator shell(shape); shell.More(); shell.Next()) builder.Add(solid, shell.Value());
    return solid;
  }
  if (shape.ShapeType() != TopAbs_COMPOUND) return shape;
  bool areUpright = true;
  TopoDS_Compound all;
  builder.MakeCompound(all);
  for (TopoDS_Iterator part(shape); part.More(); part.Next()) {
    areUpright = areUpright && isUpright(part.Value());
    builder.Add(all, Upright(part.Value()));
  }
  return areUpright ? shape : all;
}

TopoDS_Shape Outward(const TopoDS_Shape& shape) {
  BRep_Builder builder;
  if (shape.ShapeType() == TopAbs_SOLID) {
    // A negative volume means that the faces look inwards. Put as a negation, the test also leaves
    // a solid alone whose volume is zero or not a number.
    if (!(VolumeIn(shape) < 0)) return shape;  // the kernel's own test fails with some coils
    TopoDS_Solid solid;
    builder.MakeSolid(solid);
    for (TopoDS_Iterator shell(shape); shell.More(); shell.Next()) builder.Add(solid, shell.Value().Reversed());
    return solid;
  }
  if (shape.ShapeType() != TopAbs_COMPOUND) return shape;
  TopoDS_Compound all;
  builder.MakeCompound(all);
  for (TopoDS_Iterator part(shape); part.More(); part.Next()) builder.Add(all, Outward(part.Value()));
  return all;
}

TopoDS_Compound SolidsWithin(std::vector<TopoDS_Shell> shells) {
  BRep_Builder builder;
  std::vector<TopoDS_Solid> solids;
  std::vector<TopoDS_Shell> voids;
  for (TopoDS_Shell& shell : shells) {
    // This sets a flag and tests nothing: the caller answers for the shells being closed, without
    // which the sign of the volume says little.
    shell.Closed(true);
    if (VolumeIn(shell) < 0) {
      voids.push_back(shell);
    } else {
      builder.MakeSolid(solids.emplace_back());
      builder.Add(solids.back(), shell);
    }
  }
  for (const TopoDS_Shell& shell : voids) {
    const gp_Pnt inside = BRep_Tool::Pnt(TopoDS::Vertex(TopExp_Explorer(shell, TopAbs_VERTEX).Current()));
    for (TopoDS_Solid& solid : solids) {
      // A single solid takes the voids without a test. Among several, the first one that has the
      // vertex strictly inside takes the void; a vertex on its surface, to within 1e-7, doesn't
      // count.
      if (solids.size() > 1 && BRepClass3d_SolidClassifier(solid, inside, 1e-7).State() != TopAbs_IN) continue;
      builder.Add(solid, shell);
      break;
    }
  }
  TopoDS_Compound all;
  builder.MakeCompound(all);
  for (const TopoDS_Solid& solid : solids) builder.Add(all, solid);
  return all;
}

void Tighten(const TopoDS_Shape& shape) {
  // The check goes through the whole shape before anything is written, so a failure here leaves
  // the tolerances as they were.
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {
    for (TopExp_Explorer edge(face.Current(), TopAbs_EDGE); edge.More(); edge.Next()) {
      double first, last;
      const TopoDS_Edge& one = TopoDS::Edge(edge.Current());
      if (!BRep_Tool::CurveOnSurface(one, TopoDS::Face(face.Current()), first, last).IsNull()) continue;
      throw Standard_Failure("An edge has no curve on its face.");  // the kernel would end the process
    }
  }
  // First the tolerances go down to 1e-7, whatever they were; then the kernel widens them where
  // curves and surfaces lie further apart, up to 0.05. The second step alone would leave wide ones
  // wide, as it doesn't narrow any.
  ShapeFix_ShapeTolerance().SetTolerance(shape, 1e-7, TopAbs_SHAPE);
  TopTools_IndexedMapOfShape none;
  BOPTools_AlgoTools::CorrectTolerances(shape, none, 0.05);
}

Tolerances::Tolerances(const TopoDS_Shape& shape) {
  for (TopExp_Explorer part(shape, TopAbs_EDGE); part.More(); part.Next()) {
    edges_.Bind(part.Current(), BRep_Tool::Tolerance(TopoDS::Edge(part.Current())));
  }
  for (TopExp_Explorer part(shape, TopAbs_VERTEX); part.More(); part.Next()) {
    vertices_.Bind(part.Current(), BRep_Tool::Tolerance(TopoDS::Vertex(part.Current())));
  }
}

void Tolerances::BringBack(const TopoDS_Shape& shape) const {
  // Validity is judged once, before the first tolerance is raised. Edges raised for one face are
  // raised for its neighbours too, which share them.
  const BRepCheck_Analyzer check(shape);
  const BRep_Builder builder;
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {
    if (check.IsValid(face.Current())) continue;
    for (TopExp_Explorer part(face.Current(), TopAbs_EDGE); part.More(); part.Next()) {
      // UpdateEdge and UpdateVertex keep the greater of the old and the new tolerance, so nothing
      // gets narrower here. Find throws for a part that the constructor didn't meet: the shape
      // must still consist of the same edges and vertices.
      builder.UpdateEdge(TopoDS::Edge(part.Current()), edges_.Find(part.Current()));
    }
    for (TopExp_Explorer part(face.Current(), TopAbs_VERTEX); part.More(); part.Next()) {
      builder.UpdateVertex(TopoDS::Vertex(part.Current()), vertices_.Find(part.Current()));
    }
  }
}

// A shape without vertices gives 0.
double Vagueness(const TopoDS_Shape& shape) {
  double worst = 0;  // vertices reach as far as the edges that end there
  for (TopExp_Explorer vertex(shape, TopAbs_VERTEX); vertex.More(); vertex.Next()) {
    worst = std::max(worst, BRep_Tool::Tolerance(TopoDS::Vertex(vertex.Current())));
  }
  return worst;
}

}  // namespace zox

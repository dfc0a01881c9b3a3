#include "zo/body/Measure.h"

#include <BRepAdaptor_Curve2d.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepGProp.hxx>
#include <BRep_Builder.hxx>
#include <Bnd_Box.hxx>
#include <GProp_GProps.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>
#include <map>
#include <mutex>
#include <optional>

#include "zo/body/Kernel.h"

namespace zox {
TopoDS_Shape ShapeOf(const Topology& body, EntityKind kind, std::uint32_t index) {
  const KernelBody& kernel = body.Kernel();
  BRep_Builder builder;
  TopoDS_Compound parts;
  builder.MakeCompound(parts);
  const auto addCoedges = [&](IndexRange coedges) {
    for (std::uint32_t i = coedges.first; i < coedges.End(); ++i) {
      const TopoDS_Edge& edge = kernel.edges[body.Coedges()[i].edge];
      if (edge.IsNull()) {
        builder.Add(parts, kernel.vertices[body.Edges()[body.Coedges()[i].edge].start]);
      } else {
        builder.Add(parts, edge);
      }
    }
  };
  const auto addFaces = [&](IndexRange faces) {
    for (std::uint32_t i = faces.first; i < faces.End(); ++i) builder.Add(parts, kernel.faces[i]);
  };
  switch (kind) {
    case EntityKind::Body:
      return kernel.shape;
    case EntityKind::Lump:
      for (std::uint32_t i = body.Lumps()[index].shells.first; i < body.Lumps()[index].shells.End(); ++i) {
        addFaces(body.Shells()[i].faces);
      }
      break;
    case EntityKind::Shell:
      addFaces(body.Shells()[index].faces);
      break;
    case EntityKind::Face:
      return kernel.faces[index];
    case EntityKind::Loop:
      addCoedges(body.Loops()[index].coedges);
      break;
    case EntityKind::Wire:
      addCoedges(body.Wires()[index].coedges);
      break;
    case EntityKind::Coedge:
      addCoedges({index, 1});
      break;
    case EntityKind::Edge:
      addCoedges({body.Edges()[index].coedge, 1});
      break;
    case EntityKind::Vertex:
      return kernel.vertices[index];
    case EntityKind::None:
      break;
  }
  return parts;
}

namespace {
// Whether the points at which the kernel usually looks won't do: they are too few where poles have weights, up to 1 %
// goes missing, and far too many on other splines.
bool HasSplines(const TopoDS_Face& face) {
  const auto isSpline = [](auto type, auto spline, auto bezier) { return type == spline || type == bezier; };
  const BRepAdaptor_Surface surface(face, false);
  if (isSpline(surface.GetType(), GeomAbs_BSplineSurface, GeomAbs_BezierSurface)) return true;
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
    const BRepAdaptor_Curve2d curve(TopoDS::Edge(edge.Current()), face);
    if (isSpline(curve.GetType(), GeomAbs_BSplineCurve, GeomAbs_BezierCurve) && curve.IsRational()) return true;
  }
  return false;
}

Measures Integrate(const TopoDS_Shape& shape, bool isClosed, bool hasSplines) {
  GProp_GProps surface, solid;
  const auto integrate = [&](auto... error) {
    BRepGProp::SurfaceProperties(shape, surface, error...);
    if (isClosed) BRepGProp::VolumeProperties(shape, solid, error..., true);
  };
  // The accuracy. Below zero: as many points as this error asks for, at once. Above, the kernel divides a face until
  // its share of the volume settles, and where that share is zero there is no end to it but the kernel's own limit.
  constexpr double kError = -1e-12;
  hasSplines ? integrate(kError) : integrate();
  Measures measured;
  measured.volume = solid.Mass();
  measured.area = surface.Mass();
  const GProp_GProps& whole = measured.volume > 0 ? solid : surface;
  const gp_Pnt centre = whole.CentreOfMass();
  measured.centre = {centre.X(), centre.Y(), centre.Z()};
  const gp_Mat inertia = whole.MatrixOfInertia();
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) measured.inertia[row][column] = inertia(row + 1, column + 1);
  }
  return measured;
}

// Keeps what was measured: shapes never change, but are measured again and again.
class KnownMeasures {
 public:
  using Shape = std::shared_ptr<const KernelBody>;

  std::optional<Measures> Find(const Shape& shape) {
    const std::lock_guard lock(mutex_);
    const auto found = known_.find(shape);
    return found == known_.end() ? std::nullopt : std::optional(found->second);
  }
  void Add(const Shape& shape, const Measures& measures) {
    const std::lock_guard lock(mutex_);
    std::erase_if(known_, [](const auto& entry) { return entry.first.expired(); });
    known_.emplace(shape, measures);
  }

 private:
  std::mutex mutex_;
  std::map<std::weak_ptr<const KernelBody>, Measures, std::owner_less<>> known_;
};
}  // namespace

HWxResult Measure(const Topology& body, Measures& measures) {
  static KnownMeasures known;
  if (body.Faces().empty()) {
    measures = {};
    return {};
  }
  if (const std::optional<Measures> found = known.Find(body.SharedKernel())) {
    measures = *found;
    return {};
  }
  return KernelCall([&]() -> HWxResult {
    const KernelBody& kernel = body.Kernel();
    measures = Integrate(kernel.shape, body.Lumps().front().closed, std::ranges::any_of(kernel.faces, HasSplines));
    known.Add(body.SharedKernel(), measures);
    return {};
  });
}

BBox BoxOf(const Topology& body, EntityKind kind, std::uint32_t index) {
  BBox result;
  const bool computed = Attempt([&]() -> HWxResult {  // an entity without extent is no error to tell of
    Bnd_Box box;
    BRepBndLib::AddOptimal(ShapeOf(body, kind, index), box, false, false);
    if (box.IsVoid()) return {};
    double x0, y0, z0, x1, y1, z1;
    box.Get(x0, y0, z0, x1, y1, z1);
    result = BBox({x0, y0, z0}, {x1, y1, z1});
    return {};
  });
  return computed ? result : BBox();
}

HWxResult FindFaults(const Topology& body, std::vector<EntityPlace>& bad) {
  return KernelCall([&]() -> HWxResult {
    bad.clear();
    const KernelBody& kernel = body.Kernel();
    const BRepCheck_Analyzer analyzer(kernel.shape);
    if (analyzer.IsValid()) return {};
    const auto collect = [&](EntityKind kind, const auto& shapes) {
      for (std::uint32_t i = 0; i < shapes.size(); ++i) {
        if (!shapes[i].IsNull() && !analyzer.IsValid(shapes[i])) bad.push_back({kind, i});
      }
    };
    collect(EntityKind::Face, kernel.faces);
    collect(EntityKind::Edge, kernel.edges);
    collect(EntityKind::Vertex, kernel.vertices);
    if (bad.empty()) bad.push_back({EntityKind::Body, 0});  // the faces are sound, but not how they hang together
    return {};
  });
}

}  // namespace zox

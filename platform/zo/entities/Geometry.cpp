/*
 * Measures entities and finds them by place. Questions about the kind of a surface or curve read
 * the tables of the Topology through Is, while lengths, areas, normals and axes go to the kernel
 * through AskKernel, which gives a default value when the entity has vanished or the kernel fails.
 * entity_point_distance reports failure as an HWxResult instead, so entity_at opens a message
 * scope and drops the messages of entities it passes over. average_point and entity_at belong
 * together: the first picks the point that stands for an entity, the second leads from a point
 * back to an entity.
 */
#include "zo/entities/Geometry.h"
#include "zo/body/AxisOf.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <IntTools_Context.hxx>
#include <optional>

#include "hwx/HWxResultMessageParent.h"
#include "zo/body/Kernel.h"
#include "zo/body/Moments.h"
#include "zo/body/Parts.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Near.h"
#include "zo/entities/PartAt.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Geometry"};

WrgPoint3d ToPoint(const gp_Pnt& point) { return {point.X(), point.Y(), point.Z()}; }
WrgVector3d ToVector(const gp_Vec& vector) { return {vector.X(), vector.Y(), vector.Z()}; }

// The type of `kind` picks the table. An index counts within the entity's own kind, so the kind is
// tested before the table is read; otherwise edge 3 would be judged by face 3.
template <class Kind>
bool Is(const ZOxENTITY& entity, Kind kind) {
  const std::uint32_t index = entity.Index();
  if (index == kNoIndex) return false;
  if constexpr (std::is_same_v<Kind, SurfaceKind>) {
    return entity.Kind() == EntityKind::Face && entity.Topology()->Faces()[index].kind == kind;
  } else {
    return entity.Kind() == EntityKind::Edge && entity.Topology()->Edges()[index].kind == kind;
  }
}

// Asks the kernel about the shape of a face or edge. A question that it can't answer gives the default.
template <class Answer, class Ask>
Answer AskKernel(const ZOxENTITY& entity, Ask ask) {
  Answer answer{};
  const std::uint32_t index = entity.Index();
  if (index == kNoIndex) return answer;
  const TopologyPtr body = entity.Topology();
  const bool asked = Attempt([&]() -> HWxResult {
    // Decided at compile time by what the question accepts. A question about edges put to a face,
    // or the reverse, is never asked and gives the default.
    if constexpr (std::is_invocable_v<Ask, const TopoDS_Face&>) {
      if (entity.Kind() == EntityKind::Face) answer = ask(body->Kernel().faces[index]);
    } else {
      // The kernel's list can hold a null shape for an edge, which must not reach the question.
      const bool isCurve = entity.Kind() == EntityKind::Edge && !body->Kernel().edges[index].IsNull();
      if (isCurve) answer = ask(body->Kernel().edges[index]);
    }
    return {};
  });
  return asked ? answer : Answer{};
}

PointAndNormal Plane(const ZOxFACE& face) {
  return is_PlanarFace(face) ? AskKernel<PointAndNormal>(face, MiddleOf) : PointAndNormal();
}

}  // namespace

bool is_PlanarFace(const ZOxENTITY& face) { return Is(face, SurfaceKind::Plane); }
bool is_CylindricalFace(const ZOxENTITY& face) { return Is(face, SurfaceKind::Cylinder); }
bool is_ConicalFace(const ZOxENTITY& face) { return Is(face, SurfaceKind::Cone); }
bool is_SphericalFace(const ZOxENTITY& face) { return Is(face, SurfaceKind::Sphere); }
bool is_ToroidalFace(const ZOxENTITY& face) { return Is(face, SurfaceKind::Torus); }
bool is_SplineFace(const ZOxENTITY& face) { return Is(face, SurfaceKind::Spline) || Is(face, SurfaceKind::Revolution); }

bool is_LinearEdge(const ZOxENTITY& edge) { return Is(edge, CurveKind::Line); }
bool is_CircularEdge(const ZOxENTITY& edge) { return Is(edge, CurveKind::Circle); }
// A circle counts as an ellipse with equal radii; get_edge_axis relies on this to let circles
// through.
bool is_EllipticalEdge(const ZOxENTITY& edge) { return Is(edge, CurveKind::Ellipse) || is_CircularEdge(edge); }
bool is_IntcurveEdge(const ZOxENTITY& edge) { return Is(edge, CurveKind::Spline); }
bool is_ClosedCurveEdge(const ZOxENTITY& edge) {
  const std::uint32_t index = edge.Index();
  if (index == kNoIndex || edge.Kind() != EntityKind::Edge) return false;
  const Edge& at = edge.Topology()->Edges()[index];
  // Without the test for None, an edge of that kind with equal ends would pass as a closed curve.
  return at.kind != CurveKind::None && at.start == at.end;
}

// Measured along the curve, not between the ends: a half circle of radius 2 gives about 6.28,
// though its ends are 4 apart.
double edge_length(const ZOxEDGE& edge) {
  return AskKernel<double>(
      edge, [](const TopoDS_Edge& shape) { return GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(shape)); });
}

double face_area(const ZOxFACE& face) {
  return AskKernel<double>(face, [](const TopoDS_Face& shape) { return AreaOf(shape); });
}

WrgPoint3d edge_start_position(const ZOxEDGE& edge) { return get_position(get_start_vertex(edge)); }
WrgPoint3d edge_end_position(const ZOxEDGE& edge) { return get_position(get_end_vertex(edge)); }

WrgPoint3d edge_mid_position(const ZOxEDGE& edge) {
  // An edge of kind None isn't put to the kernel for a curve; its start stands for the middle.
  if (Is(edge, CurveKind::None)) return edge_start_position(edge);
  return AskKernel<WrgPoint3d>(edge, [](const TopoDS_Edge& shape) {
    const BRepAdaptor_Curve curve(shape);
    // The middle of the parameter range, which on a spline need not be half the length. On a full
    // circle from 0 to 2 pi it is the point opposite the start.
    return ToPoint(curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2));
  });
}

WrgVector3d face_normal(const ZOxFACE& face, const WrgPoint3d& point) {
  return AskKernel<WrgVector3d>(face, [&](const TopoDS_Face& shape) {
    // The point need not lie on the face: the normal is taken at its foot on the whole surface,
    // even beyond the face's borders.
    const GeomAPI_ProjectPointOnSurf nearest(gp_Pnt(point.x, point.y, point.z), BRep_Tool::Surface(shape));
    double u, v;
    nearest.LowerDistanceParameters(u, v);
    return ToVector(NormalAt(shape, u, v).normal);
  });
}

WrgPoint3d plane_point(const ZOxFACE& face) { return ToPoint(Plane(face).point); }
WrgVector3d plane_normal(const ZOxFACE& face) { return ToVector(Plane(face).normal); }

bool get_face_axis(const ZOxFACE& face, WrgPoint3d& point, WrgVector3d& direction) {
  // The optional is empty both when AxisOf finds no axis and when the kernel fails. In either case
  // the caller's point and direction stay untouched.
  const auto axis = AskKernel<std::optional<gp_Ax1>>(face, AxisOf);
  if (!axis) return false;
  point = ToPoint(axis->Location());
  direction = ToVector(axis->Direction());
  return true;
}

bool get_edge_axis(const ZOxEDGE& edge, WrgPoint3d& centre, WrgVector3d& direction) {
  // Lets only circles and ellipses through, because curve.Ellipse() below throws for other curves.
  if (!is_EllipticalEdge(edge)) return false;
  const auto axis = AskKernel<gp_Ax1>(edge, [](const TopoDS_Edge& shape) {
    const BRepAdaptor_Curve curve(shape);
    return curve.GetType() == GeomAbs_Circle ? curve.Circle().Axis() : curve.Ellipse().Axis();
  });
  centre = ToPoint(axis.Location());
  direction = ToVector(axis.Direction());
  return true;
}

// Gives one point that stands for the entity, not a mean of its points. NameOf stores it and
// LiesAt compares with it later, so a change of the choice here affects how stored _GeomIds are
// matched.
WrgPoint3d average_point(const ZOxENTITY& entity) {
  const TopologyPtr& body = entity.Topology();
  // A place known for the part goes before the rules by kind below.
  if (const auto place = body ? PlaceOfPart(*body, entity.Kind(), entity.Name()) : std::nullopt) return *place;
  switch (entity.Kind()) {
    case EntityKind::Vertex:
      return get_position(ZOxVERTEX(entity));
    case EntityKind::Edge:
      return edge_mid_position(ZOxEDGE(entity));
    case EntityKind::Coedge:
      return edge_mid_position(get_edge(ZOxCOEDGE(entity)));
    case EntityKind::Face:
      return AskKernel<WrgPoint3d>(entity, [](const TopoDS_Face& shape) {
        gp_Pnt point;
        gp_Pnt2d parameters;
        // Gives a point within the trimmed face; the middle of a ring-shaped face would fall into
        // its hole. The parameter is a counting handle, which takes over the new context and frees
        // it.
        BOPTools_AlgoTools3D::PointInFace(shape, point, parameters, new IntTools_Context);
        return ToPoint(point);
      });
    case EntityKind::Loop:
      // A loop is picked by its face, if it is the only one, for each edge belongs to two loops.
      if (const ZOxFACE face = get_face(entity); get_all_loops(face).size() == 1) return average_point(face);
      [[fallthrough]];
    case EntityKind::Wire: {
      const std::vector<ZOxEDGE> edges = get_all_edges(entity);
      return edges.empty() ? WrgPoint3d() : edge_mid_position(edges.front());
    }
    // Kinds that are made of faces take their first face. A body without faces is treated as a
    // wire, and the call for the wire ends in the case above.
    default: {
      const std::vector<ZOxFACE> faces = get_all_faces(entity);
      if (!faces.empty()) return average_point(faces.front());
      const ZOxWIRE wire = get_wire(entity);
      return wire.IsNull() ? WrgPoint3d() : average_point(wire);
    }
  }
}

// `closest` and `distance` are written only on success, so callers must look at the result before
// they read them.
HWxResult entity_point_distance(const ZOxENTITY& entity, const WrgPoint3d& point, WrgPoint3d& closest,
                                double& distance) {
  const std::uint32_t index = entity.Index();
  if (index == kNoIndex) return Fail(E_BadInput, 188);
  return KernelCall([&]() -> HWxResult {
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(gp_Pnt(point.x, point.y, point.z));
    // The vertex is the first shape and the entity the second, which is why PointOnShape2 below
    // gives the point on the entity. If several points are equally near, the first solution is
    // taken.
    const BRepExtrema_DistShapeShape nearest(vertex, ShapeOf(*entity.Topology(), entity.Kind(), index));
    if (!nearest.IsDone() || nearest.NbSolution() == 0) return Fail(E_KernelFailed, 192);
    closest = ToPoint(nearest.PointOnShape2(1));
    distance = nearest.Value();
    return {};
  });
}

ZOxENTITY entity_at(const std::vector<ZOxBODY>& bodies, EntityKind kind, const WrgPoint3d& point) {
  HWxResultMessageParent scope;  // an entity that can't be measured is only passed over
  ZOxENTITY found;
  // Starts at the limit for lying on an entity, so one that is get_resfit() or farther away is
  // never found.
  double least = get_resfit();
  const auto look = [&](const auto& entities) {
    for (const ZOxENTITY& entity : entities) {
      WrgPoint3d closest;
      double distance;
      if (!entity_point_distance(entity, point, closest, distance).IsOk() || distance >= least) continue;
      found = entity;
      // A later entity must be nearer by more than get_resabs() to win. After a first one at
      // distance 0 the limit is negative, and another at 0 is passed over.
      least = distance - get_resabs();  // the first of several at one place
    }
  };
  for (const ZOxBODY& body : bodies) {
    if (kind != EntityKind::Loop) {
      look(EntitiesNear(body, kind, point));
      continue;
    }
    // Mirrors average_point, which puts a face's only loop at the point of the face and other
    // loops on an edge. So only faces with several loops have them measured here.
    for (const ZOxENTITY& face : EntitiesNear(body, EntityKind::Face, point)) {
      if (const auto loops = get_all_loops(face); loops.size() > 1) look(loops);
    }
  }
  scope.AbortMessages();
  if (found || kind != EntityKind::Loop) return part_at(found, point);
  // No loop was near enough, so the face at the point is looked up and its first loop taken. The
  // inner call asks for a Face and can't come back to this line.
  const auto loops = get_all_loops(entity_at(bodies, EntityKind::Face, point));
  return loops.empty() ? ZOxENTITY() : part_at(loops.front(), point);
}

WrgPoint3d get_centroid_box(const ZOxENTITY& entity) { return get_centroid_box(std::vector{entity}); }

WrgPoint3d get_centroid_box(const std::vector<ZOxENTITY>& entities) {
  const BBox box = get_entity_box(entities);
  // An empty box has no middle and gives the default point. A box from (0, 0, 0) to (4, 2, 0)
  // gives (2, 1, 0), which need not lie on the entities themselves.
  return box.IsEmpty() ? WrgPoint3d() : box.Min() + (box.Max() - box.Min()) * 0.5;
}

}  // namespace zox

/*
 * Lets names from another body lead to faces of this one. For each face of the other body FaceAt
 * seeks the face here that it touches or looks at, and AlsoKnownAs then hangs the other's names,
 * with their origins and joined parts, onto the chain of origins of that face. Without new origins
 * the result is a plain copy.
 */
#include "zo/names/AlsoKnownAs.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepGProp_Face.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <IntTools_Context.hxx>
#include <Precision.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"
#include "zo/body/Parts.h"
#include "zo/body/Touch.h"
#include "zo/names/Names.h"

namespace zox {
namespace {

// The face of the body on which another one lies, or to which it looks; kNoIndex without one.
std::uint32_t FaceAt(const Topology& body, const TopoDS_Face& other) {
  gp_Pnt point;
  gp_Pnt2d parameters;
  gp_Vec out;
  if (BOPTools_AlgoTools3D::PointInFace(other, point, parameters, new IntTools_Context)) return kNoIndex;
  const std::vector<TopoDS_Face>& faces = body.Kernel().faces;
  const TopoDS_Vertex inside = BRepBuilderAPI_MakeVertex(point);
  const auto on = std::ranges::find_if(faces, [&](const TopoDS_Face& face) { return Touch(inside, face); });
  if (on != faces.end()) return static_cast<std::uint32_t>(on - faces.begin());
  BRepGProp_Face(other).Normal(parameters.X(), parameters.Y(), point, out);
  std::uint32_t nearest = kNoIndex;
  double way = Precision::Infinite();
  // A normal of length zero gives no direction for the line, so nothing is searched then.
  for (std::uint32_t i = 0; i < faces.size() && out.Magnitude() > 0; ++i) {
    IntCurvesFace_Intersector crossing(faces[i], Precision::Confusion());
    crossing.Perform({point, out}, 0, way);
    for (int p = 1; crossing.IsDone() && p <= crossing.NbPnt(); ++p) {
      // Each hit shortens the way for the faces after it; at equal distance the earlier face
      // stays.
      if (crossing.WParameter(p) < way) way = crossing.WParameter(p), nearest = i;
    }
  }
  return nearest;
}

}  // namespace

TopologyPtr AlsoKnownAs(const Topology& body, const Topology& other) {
  Origins origins;
  // Origins added in this call count before those of the body, so chains grow as names are led.
  const auto originOf = [&](EntityName name) {
    const auto known = std::ranges::find(origins, name, &Origins::value_type::first);
    return known != origins.end() ? known->second : body.Origin(name);
  };
  const auto lead = [&](EntityName face, EntityName name) {
    for (EntityName next = face; next; face = next, next = originOf(next)) {
      if (next == name) return;
    }
    // By now face is the last name of its chain. For A, led to B and then to C, this adds {A, B}
    // and {B, C}. A name that already has an origin is left out, as it belongs to a chain.
    if (!originOf(name)) origins.emplace_back(face, name);
  };
  for (std::uint32_t i = 0; i < other.Faces().size(); ++i) {
    const std::uint32_t face = FaceAt(body, other.Kernel().faces[i]);
    if (face == kNoIndex) continue;
    const EntityName name = body.Faces()[face].name;
    for (EntityName known = other.Faces()[i].name; known; known = other.Origin(known)) lead(name, known);
    for (const std::uint32_t part : PartsOf(other, i)) lead(name, other.Links()->joined[part].first);
  }
  return origins.empty() ? std::make_shared<const Topology>(body) : WithOrigins(body, origins);
}

}  // namespace zox

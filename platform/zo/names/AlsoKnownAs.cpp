#include "zo/names/AlsoKnownAs.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <IntTools_Context.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"
#include "zo/body/Parts.h"
#include "zo/body/Touch.h"
#include "zo/names/Names.h"

namespace zox {

TopologyPtr AlsoKnownAs(const Topology& body, const Topology& other) {
  Origins origins;
  const auto originOf = [&](EntityName name) {
    const auto known = std::ranges::find(origins, name, &Origins::value_type::first);
    return known != origins.end() ? known->second : body.Origin(name);
  };
  const auto lead = [&](EntityName face, EntityName name) {
    for (EntityName next = face; next; face = next, next = originOf(next)) {
      if (next == name) return;
    }
    if (!originOf(name)) origins.emplace_back(face, name);
  };
  for (std::uint32_t i = 0; i < other.Faces().size(); ++i) {
    gp_Pnt point;
    gp_Pnt2d parameters;
    BOPTools_AlgoTools3D::PointInFace(other.Kernel().faces[i], point, parameters, new IntTools_Context);
    const TopoDS_Vertex inside = BRepBuilderAPI_MakeVertex(point);
    for (std::uint32_t face = 0; face < body.Faces().size(); ++face) {
      if (!Touch(inside, body.Kernel().faces[face])) continue;
      const EntityName name = body.Faces()[face].name;
      for (EntityName known = other.Faces()[i].name; known; known = other.Origin(known)) lead(name, known);
      for (const std::uint32_t part : PartsOf(other, i)) lead(name, other.Links()->joined[part].first);
      break;
    }
  }
  return origins.empty() ? std::make_shared<const Topology>(body) : WithOrigins(body, origins);
}

}  // namespace zox

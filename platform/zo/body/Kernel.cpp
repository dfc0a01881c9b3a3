/*
 * Turns parts of a Topology back into kernel shapes, groups faces into shells, and evaluates
 * normals on faces. ShapeOf relies on the kernel's lists of faces, edges and vertices having the
 * same indices as the Topology. MiddleOf is NormalAt at the centre of the parameter bounds.
 */
#include "zo/body/Kernel.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>

namespace zox {

TopoDS_Shape ShapeOf(const Topology& body, EntityKind kind, std::uint32_t index) {
  const KernelBody& kernel = body.Kernel();
  BRep_Builder builder;
  TopoDS_Compound parts;
  builder.MakeCompound(parts);
  const auto addCoedges = [&](IndexRange coedges) {
    for (std::uint32_t i = coedges.first; i < coedges.End(); ++i) {
      const TopoDS_Edge& edge = kernel.edges[body.Coedges()[i].edge];
      // An edge without a kernel edge is represented by its start vertex, so a loop made of such
      // an edge still yields a shape.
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
      // Goes through the edge's first coedge, so that an edge without a kernel edge is handled in
      // addCoedges as well.
      addCoedges({body.Edges()[index].coedge, 1});
      break;
    case EntityKind::Vertex:
      return kernel.vertices[index];
    case EntityKind::None:
      break;
  }
  // Kinds made of several parts come back as a compound, which is empty for None.
  return parts;
}

std::vector<TopoDS_Shell> ShellsOf(const TopoDS_Shape& faces) {
  TopTools_ListOfShape groups;
  // Faces belong together when they share an edge; those that meet at a mere corner end up in
  // separate shells.
  BOPTools_AlgoTools::MakeConnexityBlocks(faces, TopAbs_EDGE, TopAbs_FACE, groups);
  BRep_Builder builder;
  std::vector<TopoDS_Shell> shells;
  for (const TopoDS_Shape& group : groups) {
    builder.MakeShell(shells.emplace_back());
    for (TopoDS_Iterator face(group); face.More(); face.Next()) builder.Add(shells.back(), face.Value());
  }
  return shells;
}

PointAndNormal NormalAt(const TopoDS_Face& face, double u, double v) {
  PointAndNormal at;
  BRepGProp_Face(face).Normal(u, v, at.point, at.normal);
  // At a degenerate place, such as the tip of a cone, the normal can be 0. It stays so, as
  // normalizing it would throw; callers have to expect that.
  if (at.normal.Magnitude() > 0) at.normal.Normalize();
  return at;
}

PointAndNormal MiddleOf(const TopoDS_Face& face) {
  double u0, u1, v0, v1;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  // The centre of the bounds need not lie on the face: for a flat ring it falls into the hole.
  return NormalAt(face, (u0 + u1) / 2, (v0 + v1) / 2);
}

}  // namespace zox

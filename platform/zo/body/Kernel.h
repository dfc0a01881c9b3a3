#pragma once

// The side of the bodies that knows the modeling kernel. Only for the sources of zo/ and for the
// computations of features: nothing else includes the kernel's headers.

#include <TopTools_ListOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Shape.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Vertex.hxx>
#include <gp_Vec.hxx>
#include <utility>
#include <vector>

#include "zo/body/KernelCall.h"
#include "zo/body/Topology.h"

namespace zox {

// The kernel's shapes of a body, and of each entity in its Topology.
struct KernelBody {
  TopoDS_Shape shape;  // solids, then sheets, then wires
  // Parallel to the lists of the links. The edge of a one-point wire is null.
  std::vector<TopoDS_Face> faces;
  std::vector<TopoDS_Edge> edges;
  std::vector<TopoDS_Vertex> vertices;
  // Outlines of the parts that faces have, in the order of the links' `joined`. Bodies whose entities have other names
  // share them. They move with the body, while a face that is pushed leaves them behind.
  std::vector<TopoDS_Face> parts;
  // {free edge, a face that it met in the body from which its sheet was copied}, sorted
  std::vector<std::pair<std::uint32_t, EntityName>> beyond;
};

// The kernel's shape of an entity; a loop is the compound of its edges.
TopoDS_Shape ShapeOf(const Topology& body, EntityKind kind, std::uint32_t index);

// The faces of a shape in groups that hang together by edges.
std::vector<TopoDS_Shell> ShellsOf(const TopoDS_Shape& faces);

struct PointAndNormal {
  gp_Pnt point;
  gp_Vec normal;  // of length 1, out of the body
};
PointAndNormal NormalAt(const TopoDS_Face& face, double u, double v);
// The point in the middle of the face's parameters, which may lie in a hole of it.
PointAndNormal MiddleOf(const TopoDS_Face& face);

}  // namespace zox

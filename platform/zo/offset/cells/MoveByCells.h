#pragma once

#include <TopoDS_Shape.hxx>

#include "zo/offset/cells/MovedFaces.h"

namespace zox {

struct MovedSolid {
  TopoDS_Shape shape;            // may come in several parts
  std::vector<MovedFace> faces;  // that have a source in the body
};

bool HasOnlyPlainFaces(const Topology& body, std::uint32_t lump = 0);

// Moves the flat and round faces of a solid, one lump of the body, along their normals: all outwards or all inwards.
// Faces may vanish, run into each other or part the solid: the moved ones cut space into cells, and those that belong
// are kept. Distances are those of all faces of the body.
HWxResult MoveByCells(const Topology& body, std::uint32_t lump, std::span<const double> distances, MovedSolid& moved);

}  // namespace zox

#pragma once

#include <TopTools_ListOfShape.hxx>
#include <TopoDS_Shape.hxx>
#include <functional>
#include <span>

#include "zo/body/Topology.h"

namespace zox {

using FaceImages = std::function<TopTools_ListOfShape(const TopoDS_Shape& face)>;  // what became of a face

// Whether each of the faces that moved lies as far from its source as it should, and not behind those of the other
// side: they may have moved further than the body is thick. The kernel reports success all the same. Distances are
// those of all faces of the body; 0 for one that did not move.
bool AreInPlace(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances,
                const FaceImages& images);

}  // namespace zox

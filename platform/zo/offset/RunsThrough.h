#pragma once

#include <TopTools_ListOfShape.hxx>
#include <TopoDS_Face.hxx>
#include <functional>
#include <span>

#include "zo/body/Topology.h"

namespace zox {

using FaceImages = std::function<TopTools_ListOfShape(const TopoDS_Shape& face)>;  // what became of a face

// Whether faces moved further than the body is thick: they then lie behind those of the other side, or close to them.
// The kernel takes the result for a body all the same. Distances are those of all faces of the body; 0 for one that did
// not move.
bool RunsThrough(const Topology& body, IndexRange faces, std::span<const double> distances, const FaceImages& images);

// Whether the image of a face, offset by this distance along its normal, lies elsewhere. The kernel reports success all
// the same.
bool IsMisplaced(const TopoDS_Face& source, const TopoDS_Face& image, double distance);

}  // namespace zox

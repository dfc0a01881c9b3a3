#pragma once

#include <TopoDS_Shell.hxx>
#include <span>
#include <vector>

#include "zo/Kernel.h"

namespace zox {

struct Skin {
  TopoDS_Shell shell;
  std::vector<TopoDS_Face> faces;  // in their order in the body
};

// Moves the faces of a closed shell along their normals, and takes their edges and corners along, all of which stay.
// Meant for splines: the kernel intersects them anew, which takes from seconds to for ever. Fails with E_BadInput when
// only the kernel can tell, as with faces that go over smoothly into each other; else with what makes the result
// impossible. Distances are those of all faces of the body, which is written into.
HWxResult MoveSkin(const Topology& body, IndexRange faces, std::span<const double> distances, Skin& moved);

}  // namespace zox

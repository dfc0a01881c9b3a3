#pragma once

#include <TopoDS_Shell.hxx>
#include <span>
#include <utility>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/offset/AreInPlace.h"
#include "zo/offset/skins/LostRounds.h"

namespace zox {

// The result of MoveSkin: faces that moved, by the faces and edges that they were
struct MovedSkin {
  TopoDS_Shell shell;
  FaceImages images;                                         // of the body's faces
  std::vector<std::pair<TopoDS_Edge, TopoDS_Edge>> borders;  // free edges, before and after
};

// Moves faces that hang together along their normals, and takes their edges and corners along, all of which stay.
// Meant for splines: the kernel intersects them anew, which takes from seconds to for ever. Fails with E_InvalidResult
// when faces would part that go over smoothly into each other, or that meet in a corner of a moved spline, or when they
// would not be in place; with anything else the kernel may still find a way, such as where an edge vanishes. Faces meet
// where a round between them is lost. Distances are those of all faces of the body, which is written into.
HWxResult MoveSkin(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances,
                   MovedSkin& moved, const LostRounds& lost = {});

}  // namespace zox

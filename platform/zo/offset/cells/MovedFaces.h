#pragma once

#include <TopoDS_Face.hxx>
#include <vector>

#include "hwx/HWxResult.h"
#include "zo/offset/cells/SweptSpace.h"

namespace zox {

// A moved face, or what closes the gap over an edge
struct MovedFace {
  TopoDS_Face face;
  EntityKind kind = EntityKind::Face;  // of its source in the body
  std::uint32_t source = kNoIndex;
  bool isTurned = false;  // it now looks the other way

  bool operator==(const MovedFace& other) const {
    return kind == other.kind && source == other.source && isTurned == other.isTurned;
  }
};

// The faces in their new places, each continued as far as its new neighbours need it. Those that vanish are left out.
HWxResult MakeMovedFaces(const Topology& body, const SweptSpace& swept, std::vector<MovedFace>& faces);

}  // namespace zox

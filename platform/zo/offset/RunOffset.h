#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

class BRepOffset_MakeOffset;

namespace zox {

// Runs the kernel's own offset, for faces that neither MoveByCells nor MoveSkin can move. Some it takes seconds to fail
// with, and it reports success with faces that lie elsewhere: it is asked only for what it may be able to do, and
// believed when all is in place. It is set up with these faces and distances, which are those of all faces of the body.
HWxResult RunOffset(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances,
                    BRepOffset_MakeOffset& offset);

}  // namespace zox

#pragma once

#include "zo/patch/PatchBorder.h"

namespace zox {

// A face within a ring, flat when the ring is and nothing else is asked for. Inside a KernelCall.
HWxResult FillRing(const PatchRing& ring, const PatchForm& form, TopoDS_Face& face);

}  // namespace zox

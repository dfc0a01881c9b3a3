#pragma once

#include "zo/patch/PatchBorder.h"

namespace zox {

// Makes a face within a ring, flat when the ring is and nothing else is asked for. Only for use inside a KernelCall.
HWxResult FillRing(const PatchRing& ring, const PatchForm& form, TopoDS_Face& face);

}  // namespace zox

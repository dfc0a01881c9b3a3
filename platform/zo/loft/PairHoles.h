#pragma once

#include <vector>

#include "zo/loft/Lofting.h"

namespace zox {

// Makes the form of a loft for each hole in the sections: holes belong together when they lie alike in their outlines.
// At points they end with these.
HWxResult PairHoles(const LoftForm& form, const Lofting& outlines, std::vector<LoftForm>& holes);

}  // namespace zox

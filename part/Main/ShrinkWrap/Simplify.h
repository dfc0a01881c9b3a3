#pragma once

#include <vector>

#include "Main/Derived/DerivedSource.h"

struct ShrinkWrapOptions;

// Takes small features, and what nobody sees, off the bodies of an assembly and puts them in their places. Equal shapes
// are simplified once, in all threads.
HWxResult Simplify(std::vector<SourceBody>& bodies, const ShrinkWrapOptions& options);

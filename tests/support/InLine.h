#pragma once

#include <string>

#include "hwx/HWxFormat.h"

// A number as lines have it; std::to_wstring writes that of the language in which the tests run.
inline std::wstring InLine(double number) { return HWx::FormatString16(L"%f", number); }

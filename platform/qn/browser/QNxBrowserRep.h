#pragma once

#include <string>

#include "hwx/HWxGUID.h"

// The look of a node in the browser: the key of its icon, and the text
struct QNxBrowserRep {
  HWxGUID guid;
  std::wstring label;
};

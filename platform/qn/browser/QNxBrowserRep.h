#pragma once

#include <string>

#include "hwx/HWxGUID.h"

// How the browser shows a node: the key of its icon and the text.
struct QNxBrowserRep {
  HWxGUID guid;
  std::wstring label;
};

#pragma once

#include <cstdint>
#include <vector>

#include "ulo/UloIDed.h"

namespace KVx {
// Makes objects known to the transcript under one new request id, from index 1 on, so that recorded lines can name
// them.
void RegisterRefs(const std::vector<UloRef<UloIDed>>& objects);
}  // namespace KVx

struct KVxClipboardUtil {
  static uint32_t GetReorderClipboardFormatId();  // of what is moved within the browser
};

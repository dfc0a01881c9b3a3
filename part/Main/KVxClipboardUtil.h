#pragma once

#include "afx/System.h"

struct KVxClipboardUtil {
  // The format in which entries of the browser are dragged to another place.
  static uint32_t GetReorderClipboardFormatId() {
    static const uint32_t id = RegisterClipboardFormatW(L"qdlvCF_Reorder");
    return id;
  }
};

#pragma once

#include <cstdint>
#include <string>

#include "ulo/UloRef.h"

class HWxGUID;
class QNxNode;

// The texts with which the labels of new nodes begin, by the icon key of their kind
class EntryPrefixMapper {
 public:
  static void RegisterPrefixId(const HWxGUID& key, uint32_t messageId);
  static bool IsKnown(const HWxGUID& key);
  static std::wstring GetPrefix(const HWxGUID& key);  // empty for an unknown key
  static std::wstring NewLabel(const UloRef<QNxNode>& node);
};

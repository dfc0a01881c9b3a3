#pragma once

#include <cstdint>

class HWxGUID;

// The icons of kinds of nodes by key: keys that are registered here or as a prefix, class GUIDs and feature templates.
class KVxEntryIconMapper {
 public:
  enum EIconSwitch : uint32_t { E_Normal = 0, E_Alternate = 1, E_Surface = 2 };  // E_Alternate is mostly the dimmed one

  static void RegisterIcon(const HWxGUID& key);
  // The same index for the same key and switch in every run; 0xFFFFFFFF for an unknown key.
  static uint32_t GetIconIndex(const HWxGUID& key, EIconSwitch iconSwitch);
  static uint32_t GetIconIndex(const HWxGUID& key, bool alternate) {
    return GetIconIndex(key, alternate ? E_Alternate : E_Normal);
  }
};

#pragma once

#include <cstdint>
#include <span>

#include "hwx/HWxGUID.h"

// How the browser shows features, by their icon key. The rows stand with the kinds of features.
struct KVxFeatureLook {
  enum EFlag : uint32_t {
    kSurface = 1,
    kPartType = 2,  // may make a solid part one of surfaces, or the reverse
  };

  HWxGUID key;
  uint32_t name = 0;          // message with which the labels of new features begin; 0: there is none
  const wchar_t* help = L"";  // topic
  uint32_t flags = 0;
  HWxGUID sharedKey{};  // icon key of one that others use, too; null: the same

  static std::span<const KVxFeatureLook> All();
  static const KVxFeatureLook& Of(const HWxGUID& key);  // an empty one for other keys
};

#pragma once

#include <cstdint>

#include "hwx/HWxGUID.h"

using HRESULT = std::uint32_t;
inline constexpr HRESULT S_OK = 0;
inline constexpr HRESULT E_NOINTERFACE = 0x80004002;
inline constexpr HRESULT E_FAIL = 0x80004005;

inline constexpr HWxGUID IID_IUnknown{L"{00000000-0000-0000-C000-000000000046}"};

// Root of the interfaces offered to programs written in any language.
class IUnknown {
 public:
  // Asks for another interface of the object. On success the caller releases what it got.
  virtual HRESULT QueryInterface(const HWxGUID& iid, void** out) = 0;
  virtual std::uint32_t AddRef() = 0;
  virtual std::uint32_t Release() = 0;

 protected:
  ~IUnknown() = default;
};

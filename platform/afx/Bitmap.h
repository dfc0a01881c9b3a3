#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "afx/CountedCObj.h"
#include "afx/System.h"

// Shape of a bitmap; the bits themselves are asked for apart.
struct BITMAP {
  std::int32_t width = 0;
  std::int32_t height = 0;
  std::int32_t bytesPerRow = 0;
  std::uint16_t planes = 1;
  std::uint16_t bitsPerPixel = 32;
};

class AfxBitmap : public CountedCObj {
  AFX_RUNTIME_CLASS(AfxBitmap, CountedCObj)

 public:
  AfxBitmap() = default;
  AfxBitmap(const BITMAP& shape, std::vector<std::uint8_t> bits) : shape_(shape), bits_(std::move(bits)) {}

  const BITMAP& Shape() const { return shape_; }
  const std::vector<std::uint8_t>& Bits() const { return bits_; }
  // Whether the bitmap has a size, and a byte for every pixel of it.
  bool IsReadable() const;

 private:
  BITMAP shape_;
  std::vector<std::uint8_t> bits_;
};

// The last holder to go frees the bitmap.
using HBITMAP = SmartPtr<AfxBitmap>;

// Picture with holes: a pixel is drawn where the mask says so.
class AfxIcon : public CountedCObj {
  AFX_RUNTIME_CLASS(AfxIcon, CountedCObj)

 public:
  HBITMAP image;
  std::vector<bool> mask;
};
using HICON = SmartPtr<AfxIcon>;

// Makes an icon; null for an unreadable bitmap, and for one that has not 24 or 32 bits a pixel.
HICON MakeIcon(const HBITMAP& bitmap, COLORREF transparent);

namespace HWx {

// The 32 bytes before the bits of a stored icon. The last field held an address once and is always 0.
struct _BITMAP64 {
  std::int32_t type = 0;
  std::int32_t width = 0;
  std::int32_t height = 0;
  std::int32_t bytesPerRow = 0;
  std::uint16_t planes = 0;
  std::uint16_t bitsPerPixel = 0;
  std::uint32_t unused = 0;
  std::uint64_t bits = 0;

  static _BITMAP64 Copy(const BITMAP& shape) {
    return {0, shape.width, shape.height, shape.bytesPerRow, shape.planes, shape.bitsPerPixel, 0, 0};
  }
};
static_assert(sizeof(_BITMAP64) == 32);

}  // namespace HWx

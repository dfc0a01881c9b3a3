/*
 * Turns a bitmap into an icon with one colour left out, once its size and bytes are found to
 * agree.
 */
#include "afx/Bitmap.h"

#include <utility>

bool AfxBitmap::IsReadable() const {
  // Counted in 64 bits so that large sizes cannot overflow. Three pixels of 24 bits need 72 bits,
  // so 9 bytes a row are enough.
  const std::int64_t rowBits = std::int64_t{8} * shape_.bytesPerRow;
  return shape_.width > 0 && shape_.height > 0 && rowBits >= std::int64_t{shape_.width} * shape_.bitsPerPixel &&
         static_cast<std::int64_t>(bits_.size()) >= std::int64_t{shape_.height} * shape_.bytesPerRow;
}

HICON MakeIcon(const HBITMAP& bitmap, COLORREF transparent) {
  if (!bitmap || !bitmap->IsReadable()) return nullptr;
  const BITMAP& shape = bitmap->Shape();
  if (shape.bitsPerPixel != 24 && shape.bitsPerPixel != 32) return nullptr;
  const HICON icon(new AfxIcon);
  icon->image = bitmap;
  const std::size_t pixelSize = shape.bitsPerPixel / 8;
  for (std::int32_t row = 0; row < shape.height; ++row) {
    // Rows may be padded, so each start is counted from bytesPerRow.
    const std::uint8_t* pixel = bitmap->Bits().data() + static_cast<std::size_t>(row) * shape.bytesPerRow;
    for (std::int32_t column = 0; column < shape.width; ++column, pixel += pixelSize) {
      // Bytes 10 20 30 (hex) give 0x102030; a fourth byte is ignored.
      const COLORREF colour = static_cast<COLORREF>(pixel[2] | pixel[1] << 8 | pixel[0] << 16);
      icon->mask.push_back(colour != transparent);
    }
  }
  return icon;
}

/*
 * Reads a picture file, finds its size in pixels and adds a picture with the file's bytes to the
 * sketch. Draw runs the whole way and SizeOf picks the format by the leading bytes, whatever the
 * file is called. The image isn't decoded: its size serves to tell whether the file is a picture
 * and to derive the height from the width.
 */
#include "yl/feature/PictureRequest.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "hwx/HWxFile.h"
#include "hwx/HWxPath.h"
#include "qn/node/QNxFragment.h"
#include "qn/sketch/QNxSketch.h"

namespace {
constexpr HWxSource Fail{"yl\\PictureRequest"};
constexpr uint32_t kNoPicture = 0xE04BF2C0, kTooLarge = 0xE04BF2C1, kIdentity = 0x604BF2C2;
// 64 MiB, which is 67,108,864 bytes.
constexpr std::uintmax_t kMostBytes = 64u << 20;

using Bytes = std::vector<uint8_t>;

struct Size {
  uint32_t width = 0, height = 0;
};

// Puts together up to four bytes; those beyond the end count as 0, so callers may ask for any
// place. The bytes 01 02 give 258 with bigEndian and 513 without.
uint32_t Read(const Bytes& bytes, size_t at, size_t count, bool bigEndian) {
  uint32_t number = 0;
  for (size_t i = 0; i < count; ++i) {
    const size_t from = at + (bigEndian ? i : count - 1 - i);
    number = number << 8 | (from < bytes.size() ? bytes[from] : 0);
  }
  return number;
}

bool BeginsWith(const Bytes& bytes, std::initializer_list<uint8_t> signature) {
  return bytes.size() >= signature.size() && std::equal(signature.begin(), signature.end(), bytes.begin());
}

// A file that ends too early, as after a broken download, has no size either.

// Goes from chunk to chunk up to the last one
Size SizeOfPng(const Bytes& bytes) {
  constexpr uint32_t kHeader = 0x49484452, kEnd = 0x49454E44;  // their names
  constexpr size_t kAround = 12;                               // a chunk has its length, its name and a sum
  // The first chunk follows the 8 bytes of the signature. It must be the header, which has the
  // width at 16 and the height at 20.
  size_t at = 8;
  if (Read(bytes, at + 4, 4, true) != kHeader) return {};
  while (at + kAround <= bytes.size() && Read(bytes, at + 4, 4, true) != kEnd) {
    // A header with 13 bytes of data moves on from 8 to 33. Each step is at least 12, so the loop
    // ends even with lengths of 0.
    at += kAround + Read(bytes, at, 4, true);
  }
  return at + kAround <= bytes.size() ? Size{Read(bytes, 16, 4, true), Read(bytes, 20, 4, true)} : Size();
}

Size SizeOfBitmap(const Bytes& bytes) {
  constexpr uint32_t kShortestHead = 54;
  const uint32_t length = Read(bytes, 2, 4, false), pixels = Read(bytes, 10, 4, false);
  // The file must be at least as long as it says, and the pixels must begin behind the head and
  // before the end.
  if (length > bytes.size() || pixels < kShortestHead || pixels >= bytes.size()) return {};
  const auto height = static_cast<int32_t>(Read(bytes, 22, 4, false));  // below zero: from the top down
  // -600 becomes 600. The detour over 64 bits lets the lowest 32-bit number be negated without
  // overflow.
  return {Read(bytes, 18, 4, false), static_cast<uint32_t>(height < 0 ? -int64_t{height} : height)};
}

// Goes from segment to segment up to that of the frame
Size SizeOfJpeg(const Bytes& bytes) {
  for (size_t at = 2; at + 9 < bytes.size() && bytes[at] == 0xFF;) {
    const uint8_t kind = bytes[at + 1];
    // In this range C4, C8 and CC aren't frame headers, so their bytes must not be read as a size.
    const bool isFrame = kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
    if (isFrame) {
      constexpr uint8_t kEnd[] = {0xFF, 0xD9};
      const bool isWhole = !std::ranges::search(bytes.begin() + static_cast<std::ptrdiff_t>(at), bytes.end(),
                                                std::begin(kEnd), std::end(kEnd))
                                .empty();
      return isWhole ? Size{Read(bytes, at + 7, 2, true), Read(bytes, at + 5, 2, true)} : Size();
    }
    // The length counts its own two bytes but not the marker: 16 at place 2 leads to 20. The
    // minimum of 2 keeps a length of 0 from leading into the same segment.
    at += 2 + std::max<size_t>(2, Read(bytes, at + 2, 2, true));
  }
  return {};
}

// The size of a picture in pixels; nothing for what is none.
std::optional<Size> SizeOf(const Bytes& bytes) {
  Size size;
  if (BeginsWith(bytes, {0x89, 'P', 'N', 'G', 0x0D, 0x0A, 0x1A, 0x0A})) {
    size = SizeOfPng(bytes);
  } else if (BeginsWith(bytes, {'B', 'M'})) {
    size = SizeOfBitmap(bytes);
  } else if (BeginsWith(bytes, {0xFF, 0xD8, 0xFF})) {
    size = SizeOfJpeg(bytes);
  }
  // A side of 0 is refused here, as Draw divides by the width.
  if (size.width == 0 || size.height == 0) return {};
  return size;
}
}  // namespace

RQxInsertPictureReq::RQxInsertPictureReq() : DrawRequest(kIdentity) {}

RQxInsertPictureReq::RQxInsertPictureReq(const UloRef<QNxPlanarSketch>& sketch, const std::wstring& file,
                                         const WrgPoint2d& corner, double width)
    : DrawRequest(kIdentity, sketch), file_(file), corner_{corner.x, corner.y}, width_(width) {}

void RQxInsertPictureReq::Inputs(YLxLine& line) {
  SketchRequest::Inputs(line);
  line(L"File", file_);
  line(L"Corner", corner_);
  line(L"Width", width_);
}

HWxResult RQxInsertPictureReq::Draw(GZxSceneDoc*, std::vector<UloRef<UloIDed>>& made) {
  // Written as a negation so that a width that is not a number fails as well.
  if (corner_.size() != 2 || !(width_ > 0 && std::isfinite(width_))) return Fail(kNoPicture, 104, file_);
  std::string read;
  // Only a file over the limit has an error of its own; otherwise the bytes decide, and empty ones
  // fail below as no picture.
  if (HWxFile::Read(HWxPath::OnDisk(file_), kMostBytes, read) == HWxFile::E_TooLarge) {
    return Fail(kTooLarge, 107, file_);
  }
  Bytes bytes(read.begin(), read.end());
  const std::optional<Size> size = SizeOf(bytes);
  if (!size) return Fail(kNoPicture, 113, file_);
  picture_ = UloRef<QNxPicture>(Ulo::New<QNxPicture>(Ulo::SegmentOf(sketch_), sketch_));
  picture_->SetName(HWxPath::FileNameNoExt(file_));
  picture_->SetBytes(std::move(bytes));
  // Keeps the proportions: 800 x 400 pixels at a width of 10 give a height of 5. The product with
  // the double comes first, so no whole numbers are divided.
  picture_->SetFrame({corner_[0], corner_[1]}, {width_, width_ * size->height / size->width});
  made.push_back(picture_);
  return {};
}

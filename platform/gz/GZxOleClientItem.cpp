/*
 * Copies an item and moves it through an archive; Write and Read must keep the same order: three
 * numbers, class id, display name.
 */
#include "gz/GZxOleClientItem.h"

#include <array>
#include <bit>
#include <tuple>

#include "afx/CArchive.h"

namespace {
using Numbers = std::array<std::int32_t, 3>;
constexpr std::size_t kSize = sizeof(Numbers);
}  // namespace

bool GZxOleClientItem::CreateCloneFrom(const GZxOleClientItem* item) {
  if (!item) return false;
  // The assignment overwrites everything, so the number is put aside and restored.
  const int number = number_;
  *this = *item;
  number_ = number;
  return true;
}

void GZxOleClientItem::Write(CArchive& archive) const {
  // The bytes are those in memory, so their order is the machine's.
  const auto numbers = std::bit_cast<std::array<std::uint8_t, kSize>>(Numbers{number_, type_, databaseId_});
  archive.Write(numbers);
  archive.Write(classId_.Bytes());
  archive.WriteText(displayName_);
}

bool GZxOleClientItem::Read(CArchive& archive) {
  std::array<std::uint8_t, kSize> numbers;
  std::array<std::uint8_t, 16> classId;
  if (!archive.Read(numbers) || !archive.Read(classId) || !archive.ReadText(displayName_)) return false;
  std::tie(number_, type_, databaseId_) = std::tuple_cat(std::bit_cast<Numbers>(numbers));
  classId_ = HWxGUID::FromBytes(classId);
  return true;
}

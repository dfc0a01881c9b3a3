/*
 * Holds the parts of the stored form that need no template: strings, marks, the revisions of a
 * class and the growing output buffer. A string is a 32-bit count followed by its units; reading
 * checks that count against the bytes left before it takes them, and Damaged throws when they fall
 * short.
 */
#include "ulo/UloStream.h"

#include "ulo/UloException.h"

// One revision for each level of inheritance, indexed by depth; the class's own comes last, where
// UloStream::Object takes it.
UloStoredClass::UloStoredClass(const UloMetaType* today) : type(today), revisions(today->Depth() + 1) {
  for (const UloMetaType* base = type; base; base = base->Base()) revisions[base->Depth()] = base->GetRevID();
}

void UloStream::Damaged(int line) { throw UloException(0xE04BF001, "ulo\\UloStream", line); }

namespace ulo {
void ExpectMark(UloStream& s, uint32_t mark) {
  if (s.Get<uint32_t>() != mark) UloStream::Damaged(102);
}
}  // namespace ulo

void UloCodec<std::string>::Put(UloBaseStream& s, const std::string& value) {
  s.Put(static_cast<uint32_t>(value.size()));
  s.PutBytes(value.data(), value.size());
}

void UloCodec<std::string>::Get(UloStream& s, std::string& value) {
  value.resize(s.GetCount(1));
  s.GetBytes(value.data(), value.size());
}

void UloCodec<std::wstring>::Put(UloBaseStream& s, const std::wstring& value) {
  size_t units = value.size();
  // A character above 0xFFFF takes two units, and the count goes out before them.
  for (wchar_t c : value) units += c > 0xFFFF;
  s.Put(static_cast<uint32_t>(units));
  uint16_t part[64];
  size_t filled = 0;
  for (wchar_t c : value) {
    // A pair needs two places: with 62 filled it still fits, with 63 the buffer is written out
    // first.
    if (filled > 62) {
      s.PutBytes(part, filled * 2);
      filled = 0;
    }
    if (c > 0xFFFF) {
      part[filled++] = static_cast<uint16_t>(0xD800 + ((c - 0x10000) >> 10));
      part[filled++] = static_cast<uint16_t>(0xDC00 + ((c - 0x10000) & 0x3FF));
    } else {
      part[filled++] = static_cast<uint16_t>(c);
    }
  }
  s.PutBytes(part, filled * 2);
}

void UloCodec<std::wstring>::Get(UloStream& s, std::wstring& value) {
  uint32_t units = s.GetCount(2);
  const std::byte* data = s.Skip(size_t{units} * 2);
  auto unit = [data](uint32_t i) {
    uint16_t u;
    std::memcpy(&u, data + size_t{i} * 2, 2);
    return u;
  };
  value.clear();
  value.reserve(units);
  for (uint32_t i = 0; i < units; ++i) {
    wchar_t c = unit(i);
    // A surrogate without its partner is kept as a character of its own.
    if ((c & 0xFC00) == 0xD800 && i + 1 < units && (unit(i + 1) & 0xFC00) == 0xDC00) {
      c = 0x10000 + ((c & 0x3FF) << 10) + (unit(++i) & 0x3FF);
    }
    value.push_back(c);
  }
}

void UloBaseStream::Mark(const std::type_info& type) { marks_->push_back({part_, &type, Size()}); }

void UloBaseStream::Grow(size_t size) {
  // Doubling keeps repeated small writes cheap; 1000 bytes after 256 used ones make room for 1256.
  size_t used = Size(), room = std::max<size_t>({used * 2, used + size, 256});
  auto larger = std::make_unique_for_overwrite<std::byte[]>(room);
  if (used) std::memcpy(larger.get(), buffer_.get(), used);
  buffer_ = std::move(larger);
  next_ = buffer_.get() + used;
  end_ = buffer_.get() + room;
}

#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloRevisions.h"

class UloMetaType;
class UloSegment;
struct UloOutline;

// Turns the contents of a segment into bytes and back.
class UloLoader {
 public:
  static std::vector<std::byte> Save(UloSegment& segment, UloOutline* outline = nullptr);
  // The same with some classes as earlier revisions had them.
  static std::vector<std::byte> SaveAs(UloSegment& segment, const UloRevisions& older, UloOutline* outline = nullptr);
  // Fails, with nothing left in the segment, when the bytes are refused as a whole. `partial` is the first failure of
  // a single object.
  static HWxResult Load(UloSegment& segment, std::span<const std::byte> bytes, HWxResult& partial);
  // Puts the checksum of the bytes into their head.
  static void Seal(std::vector<std::byte>& bytes);
  // While an object is restored: the revision that one of its base classes was stored with.
  static uint16_t StoredRevision(const UloMetaType* base);

 private:
  struct Reading;

  static inline const UloStoredClass* restoring_ = nullptr;
};

#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"

class UloMetaType;
class UloSegment;

// Turns the contents of a segment into bytes and back.
class UloLoader {
 public:
  static std::vector<std::byte> Save(UloSegment& segment);
  // The same with some classes written as an earlier revision had them.
  static std::vector<std::byte> SaveAs(UloSegment& segment,
                                       const std::vector<std::pair<const UloMetaType*, uint16_t>>& revisions);
  // Fails, with nothing left in the segment, when the bytes are refused as a whole. `partial` is the first failure of
  // a single object.
  static HWxResult Load(UloSegment& segment, std::span<const std::byte> bytes, HWxResult& partial);
  // Puts the checksum of the bytes into their head.
  static void Seal(std::vector<std::byte>& bytes);
};

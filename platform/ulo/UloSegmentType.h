#pragma once

#include <cstdint>
#include <string>

// The schema of one kind of segment.
class UloSegmentType {
 public:
  UloSegmentType(std::wstring name, uint32_t number);
  UloSegmentType(const UloSegmentType&) = delete;
  UloSegmentType& operator=(const UloSegmentType&) = delete;
  ~UloSegmentType();

  static UloSegmentType* Find(const std::wstring& name);

  const std::wstring& GetName() const { return name_; }
  uint32_t HighestVersion() const { return highestVersion_; }

 private:
  std::wstring name_;
  uint32_t number_;
  uint32_t highestVersion_ = 0;
};

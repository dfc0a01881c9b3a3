#pragma once

#include <cstdint>
#include <string>

#include "hwx/HWxResult.h"

class GZxSceneDoc;
class UloSegment;
class UloSegmentType;

// Names one segment of a document, whether it exists or not.
class GZxSegWrapper {
 public:
  GZxSegWrapper(GZxSceneDoc* document, std::wstring name, UloSegmentType* type, std::uint16_t indexedRoots)
      : document_(document), name_(std::move(name)), type_(type), indexedRoots_(indexedRoots) {}

  const std::wstring& GetName() const { return name_; }
  std::uint16_t IndexedRoots() const { return indexedRoots_; }

  // These never read the segment.
  UloSegment* Segment() const;  // null unless it is loaded
  bool IsLoaded() const { return Segment() != nullptr; }
  bool DoesSegmentExist() const;

  // Reads the segment when nobody has; null when it does not exist or can't be read.
  UloSegment* Open() const;
  HWxResult Create(std::uint32_t flags);
  void Clear();

 private:
  UloSegment* Find() const;

  GZxSceneDoc* document_;
  std::wstring name_;
  UloSegmentType* type_;
  std::uint16_t indexedRoots_;
};

#pragma once

#include <cstdint>
#include <map>

#include "afx/GlobalMemory.h"

// The ways in which data may be taken over where it is dropped or pasted, added up.
enum EDropEffect : std::uint32_t { kDropNone = 0, kDropCopy = 1, kDropMove = 2 };

// An object that is copied or dragged. The host puts it on the clipboard.
class GZxSourceObject {
 public:
  bool IsPopulated() const { return populated_; }
  void SetIsPopulated(bool populated) { populated_ = populated; }
  const HGLOBAL& GetHGlobal() const { return block_; }
  void SetHGlobal(HGLOBAL block) { block_ = std::move(block); }
  std::uint16_t GetClipFormat() const { return format_; }
  void SetClipFormat(std::uint32_t format) { format_ = static_cast<std::uint16_t>(format); }
  std::uint32_t GetDropEffect() const { return effect_; }
  void SetDropEffect(std::uint32_t effect) { effect_ = effect; }

 private:
  bool populated_ = false;
  HGLOBAL block_;
  std::uint16_t format_ = 0;
  std::uint32_t effect_ = kDropNone;
};

// The contents of the clipboard, a block for each format.
class COleDataObject {
 public:
  void SetGlobalData(std::uint16_t format, HGLOBAL block) { blocks_[format] = std::move(block); }
  bool IsDataAvailable(std::uint32_t format) const { return blocks_.contains(static_cast<std::uint16_t>(format)); }
  HGLOBAL GetGlobalData(std::uint32_t format) const {  // null when there is none
    const auto block = blocks_.find(static_cast<std::uint16_t>(format));
    return block == blocks_.end() ? HGLOBAL() : block->second;
  }

 private:
  std::map<std::uint16_t, HGLOBAL> blocks_;
};

// Data that is pasted or dropped
class GZxDataObject {
 public:
  explicit GZxDataObject(COleDataObject data) : data_(std::move(data)) {}
  explicit GZxDataObject(const GZxSourceObject& source) {
    data_.SetGlobalData(source.GetClipFormat(), source.GetHGlobal());
  }

  const COleDataObject& GetOleDataObject() const { return data_; }
  bool IsAccepted() const { return accepted_; }
  void SetAccepted(bool accepted) { accepted_ = accepted; }
  std::uint32_t GetDropEffect() const { return effect_; }
  void SetDropEffect(std::uint32_t effect) { effect_ = effect; }

 private:
  COleDataObject data_;
  bool accepted_ = false;
  std::uint32_t effect_ = kDropNone;
};

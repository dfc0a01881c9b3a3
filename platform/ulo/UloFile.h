#pragma once

#include <array>
#include <cstddef>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "hwx/HWxResult.h"

class UloFileAccess;

// The stored form of a database: an SQLite file with a row per segment. It is read as a whole, so that nothing is lost
// when something happens to the file meanwhile, and written as a new file that takes the place of the old one: at any
// time there is one of them, complete.
class UloFile {
 public:
  using Bytes = std::span<const std::byte>;
  struct Segment {
    std::wstring name;
    std::wstring type;
    uint32_t version = 0;
  };
  struct Content {
    Segment segment;
    std::vector<std::byte> bytes;
  };
  using Properties = std::map<std::wstring, std::vector<std::byte>>;

  explicit UloFile(Properties values) : properties_(std::move(values)) {}
  static HWxResult Open(const std::string& path, std::unique_ptr<UloFile>& file);
  static HWxResult ReadValues(const std::string& path, Properties& values);  // no segments
  // Whether it has the name of a file that is not yet in its place. One stays there when its program was killed.
  static bool IsUnfinished(const std::filesystem::path& file);

  const std::vector<Segment>& Segments() const { return segments_; }
  const Properties& Values() const { return properties_; }
  HWxResult Read(const std::wstring& name, const std::function<HWxResult(Bytes)>& use) const;

  void Add(Content content);
  void Keep(const UloFile& source, const std::wstring& name);
  // Replaces what is at the path. It must still be `known` where one is given: somebody else may have saved there.
  HWxResult Write(const std::string& path, const UloFile* known = nullptr);

 private:
  using Head = std::array<std::byte, 100>;  // of an SQLite file; it differs after every change
  struct Held {
    std::shared_ptr<const std::byte> data;
    size_t size;
  };

  HWxResult Fill(const UloFileAccess& file, const std::wstring& path) const;

  std::vector<Segment> segments_;
  std::vector<Held> contents_;  // of the segments
  Properties properties_;
  Head head_{};
};

#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "hwx/HWxResult.h"

struct sqlite3;
struct sqlite3_stmt;

// The stored form of a database: an SQLite file with a row per segment. It changes in one transaction, so a save that
// is cut off leaves the old file or the new one.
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

  static HWxResult Open(const std::string& path, std::unique_ptr<UloFile>& file);
  // Makes a complete new file in place of whatever is at the path. Segments that `kept` names are taken from `source`.
  static HWxResult Create(const std::string& path, const std::vector<Content>& segments, UloFile* source,
                          const std::vector<std::wstring>& kept, const Properties& properties);
  UloFile(const UloFile&) = delete;
  UloFile& operator=(const UloFile&) = delete;
  ~UloFile();

  const std::vector<Segment>& Segments() const { return segments_; }
  const Properties& Values() const { return properties_; }
  bool IsMoved() const;  // another file, or none, has its place now
  HWxResult Read(const std::wstring& name, const std::function<HWxResult(Bytes)>& use);
  // Writes the changed segments and takes out those that `kept` does not name either.
  HWxResult Update(const std::vector<Content>& segments, const std::vector<std::wstring>& kept,
                   const Properties& properties);

 private:
  explicit UloFile(sqlite3* db) : db_(db) {}
  HWxResult ReadDirectory();
  HWxResult Write(const std::vector<Content>& segments, const Properties& properties);

  sqlite3* db_;
  std::vector<Segment> segments_;
  Properties properties_;
};

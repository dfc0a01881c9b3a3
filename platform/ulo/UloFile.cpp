#include "ulo/UloFile.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>

#include "hwx/HWxText.h"

namespace {
constexpr HWxSource Fail{"ulo\\UloFile"};
constexpr uint32_t kNoFile = 0xE04BF010, kNotOurs = 0xE04BF011, kCantWrite = 0xE04BF012, kCantRead = 0xE04BF013;
constexpr int kApplication = 0x4B56584F;

const char* const kLayout =
    "CREATE TABLE segment(name TEXT PRIMARY KEY, type TEXT, version INTEGER, content BLOB);"
    "CREATE TABLE property(name TEXT PRIMARY KEY, value BLOB);";

class Statement {
 public:
  Statement(sqlite3* db, const char* sql) {
    if (sqlite3_prepare_v2(db, sql, -1, &statement_, nullptr) != SQLITE_OK) statement_ = nullptr;
  }
  ~Statement() { sqlite3_finalize(statement_); }
  Statement(const Statement&) = delete;
  Statement& operator=(const Statement&) = delete;

  Statement& Text(int at, const std::wstring& text) {
    std::string utf8 = HWxText::ToUtf8(text);
    sqlite3_bind_text(statement_, at, utf8.data(), static_cast<int>(utf8.size()), SQLITE_TRANSIENT);
    return *this;
  }
  Statement& Number(int at, int64_t value) {
    sqlite3_bind_int64(statement_, at, value);
    return *this;
  }
  Statement& Blob(int at, const std::vector<std::byte>& bytes) {
    sqlite3_bind_blob64(statement_, at, bytes.empty() ? "" : static_cast<const void*>(bytes.data()), bytes.size(),
                        SQLITE_STATIC);
    return *this;
  }
  bool Row() { return statement_ && sqlite3_step(statement_) == SQLITE_ROW; }
  bool Done() { return statement_ && sqlite3_step(statement_) == SQLITE_DONE; }
  void Again() {
    sqlite3_reset(statement_);
    sqlite3_clear_bindings(statement_);
  }

  std::wstring GetText(int at) {
    auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, at));
    return text ? HWxText::FromUtf8(text) : std::wstring();
  }
  uint32_t GetNumber(int at) { return static_cast<uint32_t>(sqlite3_column_int64(statement_, at)); }
  UloFile::Bytes GetBlob(int at) {
    auto* data = static_cast<const std::byte*>(sqlite3_column_blob(statement_, at));
    return {data, static_cast<size_t>(sqlite3_column_bytes(statement_, at))};
  }

 private:
  sqlite3_stmt* statement_ = nullptr;
};

bool Run(sqlite3* db, const char* sql) { return sqlite3_exec(db, sql, nullptr, nullptr, nullptr) == SQLITE_OK; }

bool Flush(const std::string& path) {
  int file = open(path.c_str(), O_RDONLY);
  if (file < 0) return false;
  bool done = fsync(file) == 0;
  close(file);
  return done;
}

std::string FolderOf(const std::string& path) {
  size_t slash = path.rfind('/');
  return slash == std::string::npos ? "." : path.substr(0, slash + 1);
}

// A change in place that was cut off has left its journal, which would be played back into whatever file is there when
// it is opened next. The old file gets it, for it still counts until the new one has its place.
bool SettleJournal(const std::string& path) {
  const std::string journal = path + "-journal";
  if (access(journal.c_str(), F_OK) != 0) return true;
  std::unique_ptr<UloFile> old;
  (void)UloFile::Open(path, old);
  old.reset();
  std::remove(journal.c_str());  // one that held nothing yet, or belongs to no file
  return Flush(FolderOf(path));
}
}  // namespace

UloFile::~UloFile() { sqlite3_close(db_); }

HWxResult UloFile::Open(const std::string& path, std::unique_ptr<UloFile>& file) {
  sqlite3* db = nullptr;
  int answer = sqlite3_open_v2(path.c_str(), &db, SQLITE_OPEN_READWRITE, nullptr);
  std::unique_ptr<UloFile> opened(new UloFile(db));
  if (answer != SQLITE_OK) return Fail(kNoFile, 101);
  Statement application(db, "PRAGMA application_id");
  if (!application.Row() || application.GetNumber(0) != kApplication) return Fail(kNotOurs, 102);
  HWX_TRY(opened->ReadDirectory());
  file = std::move(opened);
  return {};
}

bool UloFile::IsMoved() const {
  int moved = 0;
  return sqlite3_file_control(db_, "main", SQLITE_FCNTL_HAS_MOVED, &moved) == SQLITE_OK && moved;
}

HWxResult UloFile::ReadDirectory() {
  segments_.clear();
  properties_.clear();
  Statement rows(db_, "SELECT name, type, version FROM segment ORDER BY rowid");
  while (rows.Row()) segments_.push_back({rows.GetText(0), rows.GetText(1), rows.GetNumber(2)});
  Statement values(db_, "SELECT name, value FROM property");
  while (values.Row()) {
    Bytes value = values.GetBlob(1);
    properties_[values.GetText(0)].assign(value.begin(), value.end());
  }
  int last = sqlite3_errcode(db_);
  if (last != SQLITE_DONE && last != SQLITE_OK) return Fail(kCantRead, 111);
  return {};
}

HWxResult UloFile::Read(const std::wstring& name, const std::function<HWxResult(Bytes)>& use) {
  Statement row(db_, "SELECT content FROM segment WHERE name = ?");
  if (!row.Text(1, name).Row()) return Fail(kCantRead, 121);
  return use(row.GetBlob(0));
}

HWxResult UloFile::Write(const std::vector<Content>& segments, const Properties& properties) {
  Statement row(db_,
                "INSERT INTO segment VALUES(?, ?, ?, ?) ON CONFLICT(name) DO UPDATE SET type = excluded.type, "
                "version = excluded.version, content = excluded.content");
  for (const Content& content : segments) {
    row.Text(1, content.segment.name).Text(2, content.segment.type).Number(3, content.segment.version);
    if (!row.Blob(4, content.bytes).Done()) return Fail(kCantWrite, 131);
    row.Again();
  }
  if (!Run(db_, "DELETE FROM property")) return Fail(kCantWrite, 132);
  Statement value(db_, "INSERT INTO property VALUES(?, ?)");
  for (const auto& [name, bytes] : properties) {
    if (!value.Text(1, name).Blob(2, bytes).Done()) return Fail(kCantWrite, 133);
    value.Again();
  }
  return {};
}

HWxResult UloFile::Update(const std::vector<Content>& segments, const std::vector<std::wstring>& kept,
                          const Properties& properties) {
  if (!Run(db_, "BEGIN IMMEDIATE")) return Fail(kCantWrite, 141);
  auto change = [&]() -> HWxResult {
    Statement gone(db_, "DELETE FROM segment WHERE name = ?");
    for (const Segment& segment : segments_) {
      bool stays = std::find(kept.begin(), kept.end(), segment.name) != kept.end() ||
                   std::any_of(segments.begin(), segments.end(),
                               [&](const Content& content) { return content.segment.name == segment.name; });
      if (stays) continue;
      if (!gone.Text(1, segment.name).Done()) return Fail(kCantWrite, 142);
      gone.Again();
    }
    return Write(segments, properties);
  };
  HWxResult changed = change();
  if (changed.IsOk() && !Run(db_, "COMMIT")) changed = Fail(kCantWrite, 143);
  if (!changed.IsOk()) {
    if (!sqlite3_get_autocommit(db_)) Run(db_, "ROLLBACK");
    return changed;
  }
  return ReadDirectory();
}

HWxResult UloFile::Create(const std::string& path, const std::vector<Content>& segments, UloFile* source,
                          const std::vector<std::wstring>& kept, const Properties& properties) {
  const std::string fresh = path + ".new";
  std::remove(fresh.c_str());
  auto fill = [&]() -> HWxResult {
    sqlite3* db = nullptr;
    int answer = sqlite3_open_v2(fresh.c_str(), &db, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
    UloFile file(db);
    if (answer != SQLITE_OK) return Fail(kCantWrite, 151);
    // Nobody sees this file before it is whole and on the disk, so it needs no journal of its own.
    const std::string start =
        "PRAGMA page_size = 16384; PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF;"
        "PRAGMA application_id = " +
        std::to_string(kApplication) + "; BEGIN;";
    if (!Run(db, start.c_str()) || !Run(db, kLayout)) return Fail(kCantWrite, 152);
    std::vector<Content> all;
    for (const std::wstring& name : kept) {
      auto segment = std::find_if(source->segments_.begin(), source->segments_.end(),
                                  [&](const Segment& other) { return other.name == name; });
      if (segment == source->segments_.end()) return Fail(kCantRead, 153);
      HWX_TRY(source->Read(name, [&](Bytes bytes) -> HWxResult {
        return file.Write({{*segment, {bytes.begin(), bytes.end()}}}, {});
      }));
    }
    HWX_TRY(file.Write(segments, properties));
    if (!Run(db, "COMMIT")) return Fail(kCantWrite, 154);
    return {};
  };
  HWxResult filled = fill();
  if (filled.IsOk() && (!Flush(fresh) || !SettleJournal(path) || std::rename(fresh.c_str(), path.c_str()) != 0 ||
                        !Flush(FolderOf(path)))) {
    filled = Fail(kCantWrite, 155);
  }
  if (!filled.IsOk()) std::remove(fresh.c_str());
  return filled;
}

/*
 * Reads a database file whole into memory and writes it back as a new file that is renamed into
 * place. Both ways of reading go through Prepare, which takes the read lock, and GetValues, which
 * checks mark and table layouts before it takes a row. Write claims the old file, fills a Beside
 * in the same folder, syncs it and only then moves it. SQLite gets no path but the number of an
 * open descriptor as its file name, so that locks, checks and data concern one file. The head of
 * the file, kept in head_, links what was loaded with what is on disk.
 */
#include "ulo/UloFile.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <random>

#include "hwx/HWxText.h"
#include "ulo/UloFileAccess.h"

namespace {
// The second argument is a different number at every call here and so tells which check failed; a
// new call needs one of its own.
constexpr HWxSource Fail{"ulo\\UloFile"};
constexpr uint32_t kNoFile = 0xE04BF010, kNotOurs = 0xE04BF011, kCantWrite = 0xE04BF012, kCantRead = 0xE04BF013,
                   kInUse = 0xE04BF014, kChanged = 0xE04BF015, kProtected = 0xE04BF016, kOtherKind = 0xE04BF017,
                   kOwnName = 0xE04BF018, kDamaged = 0xE04BF001;
constexpr int kApplication = 0x4B56584F;

// IsPlainTable compares these texts to the letter with what SQLite has stored in the file. A
// change, even of a space, makes existing files count as foreign.
const char* const kSegments = "CREATE TABLE segment(name TEXT PRIMARY KEY, type TEXT, version INTEGER, content BLOB)";
const char* const kValues = "CREATE TABLE property(name TEXT PRIMARY KEY, value BLOB)";

class Database {
 public:
  Database(const UloFileAccess& file, int flags) {
    if (sqlite3_open_v2(std::to_string(file.Number()).c_str(), &db_, flags, UloOpenFiles()) == SQLITE_OK) return;
    // SQLite may hand out a connection even when opening fails, and it must be closed. The null
    // left here makes Run and Statement fail later, so the constructor needs no result.
    sqlite3_close(db_);
    db_ = nullptr;
  }
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;
  ~Database() { sqlite3_close(db_); }
  bool Run(const std::string& sql) {
    return db_ && sqlite3_exec(db_, sql.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK;
  }
  operator sqlite3*() const { return db_; }

 private:
  sqlite3* db_ = nullptr;
};

class Statement {
 public:
  Statement(sqlite3* db, const char* sql) {
    // With a null statement the binding calls do nothing and Row reports an error, so callers
    // check only Row or Done.
    if (!db || sqlite3_prepare_v2(db, sql, -1, &statement_, nullptr) != SQLITE_OK) statement_ = nullptr;
  }
  ~Statement() { sqlite3_finalize(statement_); }
  Statement(const Statement&) = delete;
  Statement& operator=(const Statement&) = delete;

  Statement& Text(int at, const std::wstring& text) {
    std::string utf8 = HWxText::ToUtf8(text);
    // The converted text ends with this call, hence SQLITE_TRANSIENT, by which SQLite makes its
    // own copy.
    sqlite3_bind_text(statement_, at, utf8.data(), static_cast<int>(utf8.size()), SQLITE_TRANSIENT);
    return *this;
  }
  Statement& Number(int at, int64_t value) {
    sqlite3_bind_int64(statement_, at, value);
    return *this;
  }
  Statement& Blob(int at, UloFile::Bytes bytes) {
    // Nothing is copied: the bytes must stay where they are until Done has run. A null pointer
    // would store NULL instead of a blob without bytes, and Contents can't open a NULL.
    sqlite3_bind_blob64(statement_, at, bytes.empty() ? "" : static_cast<const void*>(bytes.data()), bytes.size(),
                        SQLITE_STATIC);
    return *this;
  }
  // The next row; false after the last one, or when it can't be read.
  bool Row() {
    last_ = statement_ ? sqlite3_step(statement_) : SQLITE_ERROR;
    return last_ == SQLITE_ROW;
  }
  bool IsAtEnd() const { return last_ == SQLITE_DONE; }
  bool Done() {
    const bool done = !Row() && IsAtEnd();
    // Makes the statement ready for the next set of values, so that Fill can use one statement for
    // all its rows.
    sqlite3_reset(statement_);
    return done;
  }

  std::wstring GetText(int at) {
    auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, at));
    return text ? HWxText::FromUtf8(text) : std::wstring();
  }
  int64_t GetNumber(int at) { return sqlite3_column_int64(statement_, at); }
  std::vector<std::byte> GetBlob(int at) {
    auto* data = static_cast<const std::byte*>(sqlite3_column_blob(statement_, at));
    return {data, data + sqlite3_column_bytes(statement_, at)};
  }

 private:
  sqlite3_stmt* statement_ = nullptr;
  int last_ = SQLITE_OK;
};

// The contents of segments, without a copy on the way.
class Contents {
 public:
  explicit Contents(sqlite3* db) : db_(db) {}
  Contents(const Contents&) = delete;
  Contents& operator=(const Contents&) = delete;
  ~Contents() { sqlite3_blob_close(blob_); }

  bool MoveTo(int64_t row) {
    // The first call opens the blob, later ones move the same handle to another row. Size and Read
    // count only after this has succeeded.
    return (blob_ ? sqlite3_blob_reopen(blob_, row)
                  : sqlite3_blob_open(db_, "main", "segment", "content", row, 0, &blob_)) == SQLITE_OK;
  }
  size_t Size() const { return static_cast<size_t>(sqlite3_blob_bytes(blob_)); }
  bool Read(std::byte* to) { return sqlite3_blob_read(blob_, to, sqlite3_blob_bytes(blob_), 0) == SQLITE_OK; }

 private:
  sqlite3* db_;
  sqlite3_blob* blob_ = nullptr;
};

// A view of the same name would run whatever somebody has put into the file.
bool IsPlainTable(sqlite3* db, const char* layout) {
  Statement found(db, "SELECT 1 FROM sqlite_schema WHERE type = 'table' AND sql = ?");
  return found.Text(1, HWxText::FromUtf8(layout)).Row();
}

// Tells a part file by its mark, which stands at the beginning: one that was cut short still has it.
bool IsOurs(const UloFileAccess& file) {
  constexpr std::array<unsigned char, 4> mark{kApplication >> 24, kApplication >> 16 & 0xFF, kApplication >> 8 & 0xFF,
                                              kApplication & 0xFF};
  std::array<unsigned char, 4> read{};
  // SQLite keeps the application id at byte 68 of its header, highest byte first. A file too short
  // to have it yields fewer than 4 bytes and is not ours.
  return pread(file.Number(), read.data(), read.size(), 68) == 4 && read == mark;
}

HWxResult GetValues(const UloFileAccess& file, const std::wstring& path, sqlite3* db, UloFile::Properties& values) {
  if (!IsOurs(file)) return Fail(kNotOurs, 102, path);
  // Makes SQLite read the schema, so that an unreadable file is told from one whose tables merely
  // differ; the layout check alone would call both foreign.
  Statement pages(db, "SELECT count(*) FROM sqlite_schema");
  if (!pages.Row()) return Fail(kCantRead, 104, path);
  if (!IsPlainTable(db, kSegments) || !IsPlainTable(db, kValues)) return Fail(kNotOurs, 103, path);
  Statement rows(db, "SELECT name, value FROM property");
  while (rows.Row()) values[rows.GetText(0)] = rows.GetBlob(1);
  // A row that can't be read ends the loop just as the last one does. In that case the values hold
  // the rows before it.
  return rows.IsAtEnd() ? HWxResult() : Fail(kCantRead, 111, path);
}

HWxResult Prepare(const UloFileAccess& file, const std::wstring& path) {
  struct stat state {};
  if (!file.IsOpen() || fstat(file.Number(), &state) != 0) return Fail(kNoFile, 101, path);
  // Both callers open with O_NONBLOCK, so that a pipe at the path doesn't hold them up; it is
  // turned away here.
  if (!S_ISREG(state.st_mode)) return Fail(kNotOurs, 156, path);
  return file.Lock(UloFileAccess::E_Read) ? HWxResult() : Fail(kInUse, 105, path);
}

void Flush(const std::string& folder) {
  const UloFileAccess access(folder, O_RDONLY);
  // Syncing a folder puts a rename in it on the disk. A failure is passed over, as the new file is
  // already in place.
  if (access.IsOpen()) fsync(access.Number());
}

// The file itself, where the path is a link, and be it to one that is to be made.
std::string FollowLinks(std::filesystem::path path) {
  std::error_code error;
  // The limit ends a circle of links. A relative target counts from the folder of its link: /a/x
  // pointing to ../b gives /a/../b, while an absolute target replaces the whole path.
  for (int links = 0; links < 40 && std::filesystem::is_symlink(path, error); ++links) {
    path = path.parent_path() / std::filesystem::read_symlink(path, error);
  }
  return path.string();
}

// Opens the file that is to be replaced, for nobody else to do so meanwhile. There may be none.
HWxResult Claim(const std::string& path, UloFileAccess& old) {
  const std::wstring name = HWxText::FromUtf8(path);
  // Between opening and locking, another program may put a new file at the path. The lock would
  // then be on the replaced one, so everything starts again with the file that is there now.
  for (;;) {
    struct stat state {};
    if (stat(path.c_str(), &state) != 0) return {};
    if (!S_ISREG(state.st_mode)) return Fail(kCantWrite, 141, name);
    constexpr mode_t anybody = S_IWUSR | S_IWGRP | S_IWOTH;  // a super-user may write whatever he likes
    // Renaming over a file needs rights to its folder only, so a write-protected file has to be
    // refused here. With mode 0444 no write bit is set, and that stops even a super-user, to whom
    // access() would say yes.
    if (!(state.st_mode & anybody) || access(path.c_str(), W_OK) != 0) return Fail(kProtected, 142, name);
    UloFileAccess file(path, O_RDWR);
    if (!file.IsOpen()) return Fail(kCantWrite, 143, name);
    if (!file.Lock(UloFileAccess::E_Write)) return Fail(kInUse, 144, name);
    if (!file.IsAt(path)) continue;  // somebody has just saved
    old.swap(file);
    return {};
  }
}

// Who may do what with the old file may do so with the new one.
void TakeRights(const UloFileAccess& old, const UloFileAccess& fresh) {
  struct stat state {};
  if (!old.IsOpen() || fstat(old.Number(), &state) != 0) return;
  // The owner comes before the mode, because a change of owner can clear the set-id bits that
  // fchmod then puts back.
  if (fchown(fresh.Number(), state.st_uid, state.st_gid) != 0) {
    // Only a super-user gives files away; the group may be one of the user's.
    (void)!fchown(fresh.Number(), static_cast<uid_t>(-1), state.st_gid);
  }
  (void)!fchmod(fresh.Number(), state.st_mode & 07777);
  const char* const list = "system.posix_acl_access";
  std::array<char, 4096> rights;
  // Without such a list, or with one of more than 4096 bytes, the size is negative and the new
  // file has the plain mode only.
  const ssize_t size = fgetxattr(old.Number(), list, rights.data(), rights.size());
  if (size > 0) (void)!fsetxattr(fresh.Number(), list, rights.data(), static_cast<size_t>(size), 0);
}

constexpr std::string_view kName = ".kelvo-";  // a number follows

// A file beside the other one, under a name that nobody has. It goes unless it is kept.
class Beside {
 public:
  // It must be the folder of the target, since a rename can't cross file systems. "/a/b" gives
  // "/a/"; for "b" rfind finds nothing, npos + 1 is 0, and the folder stays empty, which means the
  // current one.
  explicit Beside(const std::string& path) : folder_(path.substr(0, path.rfind('/') + 1)) {
    RemoveAbandoned();
    std::random_device random;
    // O_EXCL refuses a name that exists, and then another is drawn. Where no file can be made at
    // all, the tries run out and the file stays closed, which Write checks.
    for (int tries = 0; tries < 100 && !file.IsOpen(); ++tries) {
      path_ = folder_ + std::string(kName) + std::to_string(random());
      UloFileAccess made(path_, O_RDWR | O_CREAT | O_EXCL);
      // Or somebody has already taken it for abandoned.
      if (made.IsOpen() && made.Lock(UloFileAccess::E_Write) && made.IsAt(path_)) file.swap(made);
    }
  }
  ~Beside() {
    // After the move the old name is no longer ours, and without an open file path_ may name what
    // somebody else has made.
    if (file.IsOpen() && !moved_) std::remove(path_.c_str());
  }
  bool MoveTo(const std::string& path) { return moved_ = std::rename(path_.c_str(), path.c_str()) == 0; }
  // Not over a file that has come there meanwhile.
  bool MoveToNew(const std::string& path) {
    moved_ = renameat2(AT_FDCWD, path_.c_str(), AT_FDCWD, path.c_str(), RENAME_NOREPLACE) == 0;
    // EINVAL and ENOSYS mean that this way of renaming is not supported; then the path is looked
    // at first and a plain rename follows. Any other errno is left for Write, which tells EEXIST
    // from the rest.
    const bool isKnown = moved_ || (errno != EINVAL && errno != ENOSYS);  // to this disk
    return isKnown ? moved_ : access(path.c_str(), F_OK) != 0 && MoveTo(path);
  }

  UloFileAccess file;

 private:
  // A program that was killed leaves its file behind.
  void RemoveAbandoned() const {
    std::error_code error;
    const std::filesystem::path folder = folder_.empty() ? "." : folder_;
    for (std::filesystem::directory_iterator next(folder, error), end; !error && next != end; next.increment(error)) {
      const std::string path = next->path().string();
      if (!UloFile::IsUnfinished(next->path())) continue;
      // Neither follows a link nor waits for a pipe that has such a name. IsAt makes sure that the
      // name still belongs to the file that was examined.
      const UloFileAccess left(path, O_RDWR | O_NOFOLLOW | O_NONBLOCK);
      if (left.IsOpen() && left.IsAbandoned() && left.IsAt(path)) std::remove(path.c_str());
    }
  }

  std::string folder_, path_;
  bool moved_ = false;
};

template <class Head>
bool GetHead(const UloFileAccess& file, Head& head) {
  // A file shorter than the head fails, so Write takes one that has shrunk below 100 bytes for
  // changed.
  return pread(file.Number(), head.data(), head.size(), 0) == static_cast<ssize_t>(head.size());
}

// Whatever else there is stays. An empty file is nothing yet.
HWxResult CheckKind(const UloFileAccess& file, const std::string& path) {
  char first;
  return pread(file.Number(), &first, 1, 0) == 0 || IsOurs(file) ? HWxResult()
                                                                 : Fail(kOtherKind, 148, HWxText::FromUtf8(path));
}
}  // namespace

// Whatever else begins like it belongs to somebody else.
bool UloFile::IsUnfinished(const std::filesystem::path& file) {
  const std::string name = file.filename().string();
  // ".kelvo-17" fits; ".kelvo-" and ".kelvo-17a" don't, and RemoveAbandoned leaves them alone.
  return name.starts_with(kName) && name.size() > kName.size() &&
         std::ranges::all_of(name.substr(kName.size()), [](char c) { return c >= '0' && c <= '9'; });
}

HWxResult UloFile::ReadValues(const std::string& path, Properties& values) {
  const std::wstring name = HWxText::FromUtf8(path);
  const UloFileAccess access(path, O_RDONLY | O_NONBLOCK);
  HWX_TRY(Prepare(access, name));
  return GetValues(access, name, Database(access, SQLITE_OPEN_READONLY), values);
}

HWxResult UloFile::Open(const std::string& path, std::unique_ptr<UloFile>& file) {
  const std::wstring name = HWxText::FromUtf8(path);
  const UloFileAccess access(path, O_RDONLY | O_NONBLOCK);
  HWX_TRY(Prepare(access, name));
  // Declared after the access and so closed before it, while the descriptor is still open.
  const Database db(access, SQLITE_OPEN_READONLY);
  auto opened = std::make_unique<UloFile>(Properties());
  HWX_TRY(GetValues(access, name, db, opened->properties_));
  struct stat state {};
  // Read under the same lock as the contents, so that it belongs to them when Write later gets
  // this object as `known`.
  if (!GetHead(access, opened->head_) || fstat(access.Number(), &state) != 0) return Fail(kCantRead, 112, name);
  // In a damaged file rows may share their pages, and then there is no end of them.
  auto left = static_cast<size_t>(state.st_size);
  Contents contents(db);
  Statement rows(db, "SELECT rowid, name, type, version FROM segment ORDER BY rowid");
  while (rows.Row()) {
    // The extra 1 lets empty segments use up the budget too. With 10 bytes left, two segments of 4
    // bytes take 5 each, and a third is refused even if it is empty.
    if (!contents.MoveTo(rows.GetNumber(0)) || contents.Size() + 1 > left) return Fail(kCantRead, 113, name);
    left -= contents.Size() + 1;
    const std::shared_ptr<std::byte[]> bytes = std::make_shared_for_overwrite<std::byte[]>(contents.Size());
    if (!contents.Read(bytes.get())) return Fail(kCantRead, 115, name);
    opened->segments_.push_back({rows.GetText(1), rows.GetText(2), static_cast<uint32_t>(rows.GetNumber(3))});
    // The pointer shares ownership of the whole array but points to its first byte. This entry and
    // the one in segments_ belong together by index, so both lists must always grow together.
    opened->contents_.push_back({{bytes, bytes.get()}, contents.Size()});
  }
  if (!rows.IsAtEnd()) return Fail(kCantRead, 114, name);
  // Set only now: after a failure the caller's pointer is as it was.
  file = std::move(opened);
  return {};
}

HWxResult UloFile::Read(const std::wstring& name, const std::function<HWxResult(Bytes)>& use) const {
  for (size_t i = 0; i < segments_.size(); ++i) {
    // The bytes are lent for the call; whoever needs them longer has to copy them.
    if (segments_[i].name == name) return use({contents_[i].data.get(), contents_[i].size});
  }
  return Fail(kDamaged, 121);
}

void UloFile::Add(Content content) {
  segments_.push_back(std::move(content.segment));
  // The vector moves to the heap before its address is taken, so the address holds when contents_
  // grows. Names are not checked here: a second segment of the same name makes Fill fail at the
  // primary key.
  const auto bytes = std::make_shared<const std::vector<std::byte>>(std::move(content.bytes));
  contents_.push_back({{bytes, bytes->data()}, bytes->size()});
}

void UloFile::Keep(const UloFile& source, const std::wstring& name) {
  for (size_t i = 0; i < source.segments_.size(); ++i) {
    if (source.segments_[i].name != name) continue;
    segments_.push_back(source.segments_[i]);
    // Shares the bytes instead of copying them, and they outlive the source. A name that the
    // source lacks adds nothing.
    contents_.push_back(source.contents_[i]);
  }
}

HWxResult UloFile::Fill(const UloFileAccess& file, const std::wstring& path) const {
  Database db(file, SQLITE_OPEN_READWRITE);
  // Nobody sees this file before it is whole and on the disk, so it needs no journal of its own.
  const int32_t mark = static_cast<int32_t>(std::random_device()());  // tells this state of the file from any other
  // The page size counts only before the first table is made, and the journal mode can't be
  // changed inside a transaction, so both precede BEGIN. The user version lies within the head,
  // which therefore differs between two saves of the same contents.
  if (!db.Run(
          "PRAGMA page_size = 16384; PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF; PRAGMA application_id = " +
          std::to_string(kApplication) + "; PRAGMA user_version = " + std::to_string(mark) + "; BEGIN;") ||
      !db.Run(kSegments) || !db.Run(kValues)) {
    return Fail(kCantWrite, 131, path);
  }
  Statement row(db, "INSERT INTO segment VALUES(?, ?, ?, ?)");
  // The order of insertion becomes the order of rowid, by which Open reads, so segments keep their
  // order.
  for (size_t i = 0; i < segments_.size(); ++i) {
    row.Text(1, segments_[i].name).Text(2, segments_[i].type).Number(3, segments_[i].version);
    if (!row.Blob(4, {contents_[i].data.get(), contents_[i].size}).Done()) return Fail(kCantWrite, 132, path);
  }
  Statement value(db, "INSERT INTO property VALUES(?, ?)");
  for (const auto& [name, bytes] : properties_) {
    if (!value.Text(1, name).Blob(2, bytes).Done()) return Fail(kCantWrite, 133, path);
  }
  return db.Run("COMMIT") ? HWxResult() : Fail(kCantWrite, 134, path);
}

HWxResult UloFile::Write(const std::string& path, const UloFile* known) {
  const std::string target = FollowLinks(path);
  // A later save in this folder could take such a file for an abandoned one and remove it. Checked
  // after the links are followed, so that a link can't lead to such a name either.
  if (IsUnfinished(target)) {
    return Fail(kOwnName, 149, HWxText::FromUtf8(std::filesystem::path(target).filename().string()));
  }
  const std::wstring name = HWxText::FromUtf8(path);
  UloFileAccess old;
  HWX_TRY(Claim(target, old));
  // Here head_ only serves to hold the old file's head, so `known` must be another object:
  // compared with itself it would always match. If the file has vanished there is nothing to
  // compare, and a new one is made.
  if (known && old.IsOpen() && (!GetHead(old, head_) || head_ != known->head_)) return Fail(kChanged, 151, name);
  if (!known && old.IsOpen()) HWX_TRY(CheckKind(old, path));
  Beside fresh(target);
  if (!fresh.file.IsOpen()) return Fail(kCantWrite, 152, name);
  HWX_TRY(Fill(fresh.file, name));
  TakeRights(old, fresh.file);
  // Fill has turned SQLite's own syncing off, so this must come before the move, or a power
  // failure could leave an incomplete file under the target's name. From here head_ describes the
  // new file.
  if (!GetHead(fresh.file, head_) || fsync(fresh.file.Number()) != 0) return Fail(kCantWrite, 153, name);
  // An old file is locked and checked, so it may be replaced. Where there was none, one that has
  // appeared since must not be lost.
  if (!(old.IsOpen() ? fresh.MoveTo(target) : fresh.MoveToNew(target))) {
    return errno == EEXIST ? Fail(kChanged, 154, name) : Fail(kCantWrite, 155, name);
  }
  // Before this reaches the disk there is the old file, complete as well.
  const size_t slash = target.rfind('/');
  Flush(slash == std::string::npos ? "." : target.substr(0, slash + 1));
  return {};
}

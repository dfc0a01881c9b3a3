/*
 * Lets SQLite work on a file through a descriptor that the program has opened itself, and settles
 * who reads and who writes by locks on SQLite's own bytes. UloOpenFiles registers a file system
 * whose file names are descriptor numbers in decimal; its callbacks answer locking, syncing and
 * deletion with plain success. UloFileAccess owns a descriptor, takes the locks on it and closes
 * it. A connection opened by that number only borrows it, so the UloFileAccess has to outlive the
 * connection.
 */
#include "ulo/UloFileAccess.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <charconv>
#include <chrono>
#include <cstring>
#include <thread>

namespace {
// Where SQLite locks a file: writers the first byte, readers those behind it.
constexpr off_t kWriterByte = 0x40000001, kReaderBytes = 0x40000002, kReaderSize = 510;

// SQLite allocates szOsFile bytes for each file and passes the base around, which the callbacks
// cast back to this.
struct OpenFile : sqlite3_file {
  int number;
  int traits;
};
int Number(sqlite3_file* file) { return static_cast<OpenFile*>(file)->number; }

// Leaves the descriptor open, since it belongs to whoever passed its number.
int Close(sqlite3_file*) { return SQLITE_OK; }
int Read(sqlite3_file* file, void* data, int size, sqlite3_int64 at) {
  auto* to = static_cast<char*>(data);
  while (size > 0) {
    const ssize_t got = pread(Number(file), to, static_cast<size_t>(size), at);
    if (got < 0) return SQLITE_IOERR_READ;
    // End of the file. SQLite expects the missing part as zeros: 100 bytes wanted at 4060 of a
    // 4096 byte file are 36 read and 64 cleared.
    if (got == 0) {
      std::memset(to, 0, static_cast<size_t>(size));
      return SQLITE_IOERR_SHORT_READ;
    }
    to += got, at += got, size -= static_cast<int>(got);
  }
  return SQLITE_OK;
}
int Write(sqlite3_file* file, const void* data, int size, sqlite3_int64 at) {
  auto* from = static_cast<const char*>(data);
  while (size > 0) {
    const ssize_t done = pwrite(Number(file), from, static_cast<size_t>(size), at);
    // Writing nothing without an error counts as a full disk, just as ENOSPC does.
    if (done <= 0) return done < 0 && errno != ENOSPC ? SQLITE_IOERR_WRITE : SQLITE_FULL;
    from += done, at += done, size -= static_cast<int>(done);
  }
  return SQLITE_OK;
}
int Truncate(sqlite3_file* file, sqlite3_int64 size) {
  return ftruncate(Number(file), size) == 0 ? SQLITE_OK : SQLITE_IOERR_TRUNCATE;
}
int Sync(sqlite3_file*, int) { return SQLITE_OK; }
int FileSize(sqlite3_file* file, sqlite3_int64* size) {
  struct stat state {};
  if (fstat(Number(file), &state) != 0) return SQLITE_IOERR_FSTAT;
  *size = state.st_size;
  return SQLITE_OK;
}
int Lock(sqlite3_file*, int) { return SQLITE_OK; }
int IsReserved(sqlite3_file*, int* answer) { return *answer = 0, SQLITE_OK; }
// Tells SQLite that the request is not handled here, so that it falls back on its own behaviour.
int Control(sqlite3_file*, int, void*) { return SQLITE_NOTFOUND; }
int SectorSize(sqlite3_file*) { return 4096; }
int Traits(sqlite3_file* file) { return static_cast<OpenFile*>(file)->traits; }

const sqlite3_io_methods methods = [] {
  sqlite3_io_methods all{};
  // Version 1 ends before the methods for shared memory and memory mapping, so SQLite does not
  // look for them.
  all.iVersion = 1;
  all.xClose = Close;
  all.xRead = Read;
  all.xWrite = Write;
  all.xTruncate = Truncate;
  all.xSync = Sync;
  all.xFileSize = FileSize;
  all.xLock = Lock;
  all.xUnlock = Lock;
  all.xCheckReservedLock = IsReserved;
  all.xFileControl = Control;
  all.xSectorSize = SectorSize;
  all.xDeviceCharacteristics = Traits;
  return all;
}();

int Open(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* outFlags) {
  // SQLite calls xClose after a failed open unless this is null.
  file->pMethods = nullptr;
  if (!name || !(flags & SQLITE_OPEN_MAIN_DB)) return SQLITE_CANTOPEN;
  std::from_chars(name, name + std::strlen(name), static_cast<OpenFile*>(file)->number);
  // For a file that is immutable SQLite leaves out locking and the check for changes by others.
  static_cast<OpenFile*>(file)->traits = flags & SQLITE_OPEN_READONLY ? SQLITE_IOCAP_IMMUTABLE : 0;
  file->pMethods = &methods;
  if (outFlags) *outFlags = flags;
  return SQLITE_OK;
}
int Delete(sqlite3_vfs*, const char*, int) { return SQLITE_OK; }
int Exists(sqlite3_vfs*, const char*, int, int* answer) { return *answer = 0, SQLITE_OK; }
int FullName(sqlite3_vfs*, const char* name, int size, char* full) {
  return sqlite3_snprintf(size, full, "%s", name), SQLITE_OK;
}
}  // namespace

const char* UloOpenFiles() {
  static sqlite3_vfs files = [] {
    sqlite3_initialize();
    sqlite3_vfs own = *sqlite3_vfs_find(nullptr);  // time and random numbers
    own.zName = "ulo";
    own.szOsFile = sizeof(OpenFile);
    own.xOpen = Open;
    own.xDelete = Delete;
    own.xAccess = Exists;
    own.xFullPathname = FullName;
    return own;
  }();
  // Runs once for the process. The 0 keeps the usual file system the default for other
  // connections.
  static const int registered = sqlite3_vfs_register(&files, 0);
  return registered == SQLITE_OK ? files.zName : nullptr;
}

static struct flock LockOf(UloFileAccess::ELock kind) {
  struct flock lock {};
  lock.l_type = kind == UloFileAccess::E_Read ? F_RDLCK : F_WRLCK;
  lock.l_whence = SEEK_SET;
  lock.l_start = kind == UloFileAccess::E_Read ? kReaderBytes : kWriterByte;
  lock.l_len = kind == UloFileAccess::E_Read ? kReaderSize : 1;
  return lock;
}

UloFileAccess::UloFileAccess(const std::string& path, int flags) : file_(open(path.c_str(), flags | O_CLOEXEC, 0666)) {}

UloFileAccess::~UloFileAccess() {
  if (IsOpen()) close(file_);
}

bool UloFileAccess::IsAt(const std::string& path) const {
  struct stat own {
  }, there{};
  // Device and inode together identify a file, so this turns false when another file has taken the
  // place at the path.
  return fstat(file_, &own) == 0 && stat(path.c_str(), &there) == 0 && own.st_dev == there.st_dev &&
         own.st_ino == there.st_ino;
}

bool UloFileAccess::Lock(ELock kind) const {
  struct flock lock = LockOf(kind);
  constexpr std::chrono::milliseconds moment(1500), pause(10);
  // At most 150 attempts, 10 ms apart.
  for (auto waited = pause * 0; waited < moment; waited += pause) {
    // This kind of lock belongs to the open file and not to the process, so two UloFileAccess
    // objects of one program exclude each other as well.
    if (fcntl(file_, F_OFD_SETLK, &lock) == 0) return true;
    if (errno != EAGAIN && errno != EACCES) return true;  // there are no locks on this disk
    std::this_thread::sleep_for(pause);
  }
  return false;
}

// The test is an attempt to lock: after true this object holds the writer's byte until the file is
// closed. An error of any kind means false, unlike in Lock.
bool UloFileAccess::IsAbandoned() const {
  struct flock lock = LockOf(E_Write);
  return fcntl(file_, F_OFD_SETLK, &lock) == 0;
}

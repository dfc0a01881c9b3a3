/*
 * Reads a whole regular file into memory, up to the caller's limit, and touches the caller's
 * string only on success.
 */
#include "hwx/HWxFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {
struct Opened {
  // Without O_NONBLOCK, opening a pipe that nobody writes to would wait forever, before its type
  // could be checked.
  explicit Opened(const std::filesystem::path& path) : number(open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)) {}
  Opened(const Opened&) = delete;
  Opened& operator=(const Opened&) = delete;
  ~Opened() {
    if (number >= 0) close(number);
  }
  const int number;
};
}  // namespace

HWxFile::ERead HWxFile::Read(const std::filesystem::path& path, std::uintmax_t most, std::string& bytes) {
  const Opened file(path);
  struct stat state {};
  // Asks the open descriptor, not the path, so the file checked is the file read.
  if (file.number < 0 || fstat(file.number, &state) != 0) return E_Missing;
  if (!S_ISREG(state.st_mode)) return E_Endless;
  if (static_cast<std::uintmax_t>(state.st_size) > most) return E_TooLarge;
  std::string read(static_cast<std::size_t>(state.st_size), '\0');
  std::size_t size = 0;
  while (size < read.size()) {
    const ssize_t got = ::read(file.number, read.data() + size, read.size() - size);
    if (got < 0) return E_Missing;
    if (got == 0) break;  // it was cut meanwhile
    size += static_cast<std::size_t>(got);
  }
  read.resize(size);
  bytes = std::move(read);
  return E_Read;
}

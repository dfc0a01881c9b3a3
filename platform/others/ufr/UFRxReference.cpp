#include "others/ufr/UFRxReference.h"

#include <algorithm>
#include <unordered_map>

#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "ulo/UloDatabase.h"

namespace fs = std::filesystem;

namespace {
constexpr std::uint32_t kReplaced = 0xA04BF292, kSeveral = 0xA04BF293;

bool IsThere(const fs::path& file) {
  std::error_code ignored;
  return fs::exists(file, ignored) || SVxUtil::GetDocManager()->FindDocument(file.wstring());
}

std::vector<fs::path> FilesOf(const HWxGUID& id, const fs::path& folder) {
  std::vector<fs::path> files;
  std::error_code error;
  for (fs::directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
    std::error_code gone;
    if (at->is_regular_file(gone) && !id.IsNull() && UFRxFileSearch::IdOf(at->path()) == id)
      files.push_back(at->path());
  }
  std::ranges::sort(files);
  return files;
}

// Where the file may be; where it was is the last one.
std::vector<fs::path> PlacesOf(const UFRxReference& reference, const std::wstring& document) {
  const fs::path known = HWxPath::OnDisk(reference.path);
  if (document.empty()) return {known};
  const fs::path folder = UFRxReference::Absolute(document).parent_path();
  const fs::path seen = reference.fromDocument.empty() ? known : HWxPath::OnDisk(reference.fromDocument);
  return {(folder / seen).lexically_normal(), folder / known.filename(), (folder / known).lexically_normal()};
}
}  // namespace

fs::path UFRxReference::Absolute(const std::wstring& path) {
  std::error_code ignored;
  return fs::absolute(HWxPath::OnDisk(path), ignored).lexically_normal();
}

std::wstring UFRxReference::Way(const fs::path& file, const std::wstring& document) {
  return file.lexically_relative(Absolute(document).parent_path()).wstring();
}

void UFRxReference::DocumentSaves(const std::wstring& document) {
  const fs::path file = Absolute(path);
  fromDocument = Way(file, document);
  const HWxGUID id = UFRxFileSearch::IdOf(file);
  if (!id.IsNull()) database = id;  // another file may have come there
}

// Reads a file only when it has changed, for rows ask each time they are drawn.
HWxGUID UFRxFileSearch::IdOf(const fs::path& file) {
  struct Read {
    fs::file_time_type written;
    HWxGUID id;
  };
  static auto* known = new std::unordered_map<std::wstring, Read>;
  std::error_code missing;
  const auto written = fs::last_write_time(file, missing);
  if (missing) return {};
  const HWxResultSuspendUserMessages quiet;  // there may be no database
  Read& last = (*known)[file.wstring()];
  if (last.written != written) last = {written, UloDatabase::GuidOfFile(file.wstring())};
  return last.id;
}

void UFRxFileSearch::Warn(std::uint32_t code, const HWxResult::Texts& files) {
  if (told_.insert(files).second) (void)HWxWarning(code, files);
}

UFRxFileSearch::Found UFRxFileSearch::Find(const UFRxReference& reference, const std::wstring& document) {
  const std::vector<fs::path> places = PlacesOf(reference, document);
  const fs::path &seen = places.front(), &known = places.back();
  const bool isThere = IsThere(known);
  if (isThere && HWxPath::IsSameFile(seen.wstring(), known.wstring())) return {known, kInPlace};
  for (const fs::path& place : places) {
    const HWxGUID id = IdOf(place);
    const bool isSame = !id.IsNull() && (id == reference.database || id == IdOf(known));
    if (place != known && isSame) return {place, kMoved};
  }
  std::vector<fs::path> files;
  if (!isThere && IsThere(seen)) files.push_back(seen);
  for (const fs::path& place : places) {
    if (files.empty() && !(isThere && place == known)) files = FilesOf(reference.database, place.parent_path());
  }
  if (files.size() == 1) {
    Warn(kReplaced, {known.wstring(), files.front().wstring()});
    return {files.front(), kRenamed};
  }
  if (isThere) return {known, kInPlace};
  std::wstring names;
  for (const auto& file : files) names += (names.empty() ? L"" : L", ") + file.filename().wstring();
  if (!files.empty()) Warn(kSeveral, {known.wstring(), names});
  return {known, kMissing};
}

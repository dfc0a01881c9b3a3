/*
 * Decides which file a document's reference means now, after files or whole folders were copied,
 * moved or renamed. Find takes candidate places from PlacesOf, compares the database ids that IdOf
 * reads there, and only then searches folders for a single file with the wanted id. Each file it
 * settles on passes through Tell, which picks at most one warning, and Warn drops repeats.
 * ReferFrom works the other way round: it records the relative way and the id that a later Find
 * starts from.
 */
#include "others/ufr/UFRxReference.h"

#include <algorithm>
#include <unordered_map>

#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloFile.h"

namespace fs = std::filesystem;

namespace {
constexpr std::uint32_t kReplaced = 0xA04BF292, kSeveral = 0xA04BF293, kOther = 0xA04BF294, kOtherThere = 0xA04BF295;

bool IsThere(const fs::path& file) {
  std::error_code ignored;
  // A document that is open counts even when nothing is on the disk yet.
  return fs::exists(file, ignored) || SVxUtil::GetDocManager()->FindDocument(HWxPath::FromDisk(file));
}

std::vector<fs::path> FilesOf(const HWxGUID& id, const fs::path& folder) {
  std::vector<fs::path> files;
  std::error_code error;
  // An error ends the loop instead of throwing, so a folder that can't be read gives an empty or
  // partial list.
  for (fs::directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
    std::error_code gone;
    const bool isFile = at->is_regular_file(gone) && !UloFile::IsUnfinished(at->path());
    // Without the null check, a reference with no id would match every file that has no database.
    if (isFile && !id.IsNull() && UFRxFileSearch::IdOf(at->path()) == id) files.push_back(at->path());
  }
  std::ranges::sort(files);
  return files;
}

// Places at which the file may be; the last one is where it was.
std::vector<fs::path> PlacesOf(const UFRxReference& reference, const std::wstring& document) {
  const fs::path known = HWxPath::OnDisk(reference.path);
  if (document.empty()) return {known};
  const fs::path folder = UFRxReference::Absolute(document).parent_path();
  const fs::path seen = reference.fromDocument.empty() ? known : HWxPath::OnDisk(reference.fromDocument);
  // Joining an absolute path to a folder yields that path itself. With document /new/a,
  // fromDocument parts/b and known /old/parts/b, the places are /new/parts/b, /new/b and
  // /old/parts/b.
  return {(folder / seen).lexically_normal(), folder / known.filename(), (folder / known).lexically_normal()};
}
}  // namespace

fs::path UFRxReference::Absolute(const std::wstring& path) {
  std::error_code ignored;
  return fs::absolute(HWxPath::OnDisk(path), ignored).lexically_normal();
}

void UFRxReference::ReferFrom(const std::wstring& document) {
  const fs::path file = Absolute(path);
  // Only the text of the paths is compared, so both must be absolute: /p/parts/b seen from /p/a
  // gives parts/b.
  fromDocument = document.empty() ? L"" : HWxPath::FromDisk(file.lexically_relative(Absolute(document).parent_path()));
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
  Read& last = (*known)[HWxPath::FromDisk(file)];
  // A null id is remembered too, so a file without a database isn't opened again until its time
  // changes.
  if (last.written != written) last = {written, UloDatabase::GuidOfFile(HWxPath::FromDisk(file))};
  return last.id;
}

void UFRxFileSearch::Warn(std::uint32_t code, const HWxResult::Texts& files) {
  if (told_.insert(files).second) (void)HWxWarning(code, files);
}

// The user hears of a file that isn't the one of last time, and of one that was left behind in another folder.
void UFRxFileSearch::Tell(const Found& used, const UFRxReference& reference, const fs::path& seen) {
  const std::wstring file = HWxPath::FromDisk(used.file), expected = HWxPath::FromDisk(seen);
  const HWxGUID id = IdOf(used.file);
  const bool isOther = !id.IsNull() && !reference.database.IsNull() && id != reference.database;
  const bool isSeen = HWxPath::IsSameFile(expected, file);
  const bool isOfFolder = !reference.fromDocument.empty() && !reference.fromDocument.starts_with(L"..");
  // A renamed result at the expected place means that the old file is gone and this one stands in
  // for it, so the old path is named. This must come before the plain isSeen case, which is
  // silent.
  if (isSeen && used.resolution == kRenamed) Warn(kReplaced, {reference.path, file});
  else if (isOther) Warn(kOther, {file});
  else if (isSeen) return;
  else if (IsThere(seen)) Warn(kOtherThere, {expected, file});
  else if (isOfFolder || used.resolution != kInPlace) Warn(kReplaced, {expected, file});
}

UFRxFileSearch::Found UFRxFileSearch::Find(const UFRxReference& reference, const std::wstring& document) {
  const std::vector<fs::path> places = PlacesOf(reference, document);
  const fs::path &seen = places.front(), &known = places.back();
  const auto use = [&](const fs::path& file, EResolution resolution) {
    const Found used{file, resolution};
    Tell(used, reference, seen);
    return used;
  };
  const bool isThere = IsThere(known);
  if (isThere && HWxPath::IsSameFile(HWxPath::FromDisk(seen), HWxPath::FromDisk(known))) return use(known, kInPlace);
  for (const fs::path& place : places) {
    const HWxGUID id = IdOf(place);
    // The second comparison helps when the reference holds no id, or an outdated one: a copy is
    // then recognised by the file still at the old place.
    const bool isSame = !id.IsNull() && (id == reference.database || id == IdOf(known));
    if (place != known && isSame) return use(place, kMoved);
  }
  std::vector<fs::path> files;
  // The loop above returned for a matching id, so a file here has another id or none. It is still
  // preferred to a search by id.
  if (!isThere && IsThere(seen)) files.push_back(seen);
  for (const fs::path& place : places) {
    // The first folder with matches ends the search; later ones aren't added to the list.
    if (files.empty() && !(isThere && place == known)) files = FilesOf(reference.database, place.parent_path());
  }
  if (files.size() == 1) return use(files.front(), kRenamed);
  // With no match or several, the old file wins if it still exists. Otherwise several matches are
  // only named, as nothing tells them apart, and the result is missing.
  if (isThere) return use(known, kInPlace);
  std::wstring names;
  for (const auto& file : files) names += (names.empty() ? L"" : L", ") + HWxPath::FromDisk(file.filename());
  if (!files.empty()) Warn(kSeveral, {HWxPath::FromDisk(known), names});
  return {known, kMissing};
}

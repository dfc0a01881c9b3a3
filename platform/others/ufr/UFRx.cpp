#include "others/ufr/UFRx.h"

#include <algorithm>
#include <filesystem>

#include "gz/GZxDocManager.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "ulo/UloDatabase.h"

ULO_REGISTER(UFRxComponent)
ULO_REGISTER(UFRxDocument)
ULO_REGISTER(UFRxInstance)
ULO_REGISTER(UFRxRep)

namespace {
constexpr wchar_t kSegment[] = L"UFRxSegment";
constexpr std::uint32_t kReplaced = 0xA04BF292, kSeveral = 0xA04BF293;
constexpr std::uint32_t kEarlierRep = 2;  // how references of earlier releases name the one representation

// The instances of all open documents by the path of the file they refer to.
std::unordered_multimap<std::wstring, UFRxInstance*>& InstancesByPath() {
  static auto* instances = new std::unordered_multimap<std::wstring, UFRxInstance*>;
  return *instances;
}

// A path means the same wherever the program runs.
std::filesystem::path Absolute(const std::wstring& path) {
  std::error_code ignored;
  return std::filesystem::absolute(HWxPath::OnDisk(path), ignored).lexically_normal();
}

bool IsThere(const std::filesystem::path& file) {
  std::error_code ignored;
  return std::filesystem::exists(file, ignored) || SVxUtil::GetDocManager()->FindDocument(file.wstring());
}
}  // namespace

HWxGUID UFRxFileSearch::IdOf(const std::filesystem::path& file) {
  const auto [known, isNew] = ids_.try_emplace(file);
  const HWxResultSuspendUserMessages quiet;  // there may be no database
  if (isNew) known->second = UloDatabase::GuidOfFile(file.wstring());
  return known->second;
}

std::vector<std::filesystem::path> UFRxFileSearch::FilesOf(const HWxGUID& id, const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> files;
  std::error_code error;
  for (std::filesystem::directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
    std::error_code gone;
    if (at->is_regular_file(gone) && !id.IsNull() && IdOf(at->path()) == id) files.push_back(at->path());
  }
  std::ranges::sort(files);
  return files;
}

void UFRxFileSearch::Warn(std::uint32_t code, const HWxResult::Texts& files) {
  if (told_.insert(files).second) (void)HWxWarning(code, files);
}

GZxSceneDoc* UFRxComponent::SceneDoc(int) const { return SVxDocUtil::DocumentOf(this); }

UFRxNotificationField UFRxComponent::Field(std::uint32_t number) const {
  auto found = fields_->find(number);
  return found == fields_->end() ? UFRxNotificationField() : found->second;
}

void UFRxComponent::SetCumulativeBool(std::uint32_t number, bool value) {
  UFRxNotificationField field = Field(number);
  if (UFRxNotificationPreventer::Current() || field.cumulative == value) return;
  field.cumulative = value;
  fields_.Put(number, field);
}

void UFRxComponent::RevLocalGuid(std::uint32_t number) {
  if (UFRxNotificationPreventer::Current()) return;
  UFRxNotificationField field = Field(number);
  field.revision = HWxGUID::New();
  fields_.Put(number, field);
}

bool UFRxDocument::IsSuitableUserName(const std::wstring& name) {
  return !name.empty() && name.find_first_of(L"\\/:*?\"<>|") == std::wstring::npos &&
         std::none_of(name.begin(), name.end(), [](wchar_t c) { return c < L' '; }) && name.back() != L' ' &&
         name.back() != L'.';
}

UFRxDocument* UFRxDocument::OpenExplicitlyOrFind(const HWxPathLocation& place, int) {
  GZxSceneDoc* document = SVxUtil::GetDocManager()->OpenDocument(place.DocPath());
  return document ? UFRx::DocumentOf(document->GetUloDb()) : nullptr;
}

HWxPath UFRxDocument::Path() const {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(this);
  return HWxPath(document ? document->GetPathName() : std::wstring());
}

UFRxRep* UFRxDocument::GetRep(UFRxRepKey key, bool) const {
  return key.id == UFRxRep::kId || key.id == kEarlierRep ? LastActiveRep() : nullptr;
}

UFRxRep* UFRxDocument::LastActiveRep() const { return UFRx::RepOf(this); }

void UFRxDocument::SetFactoryRows(std::vector<std::wstring> names) {
  if (rows_.Get() == names) return;
  rows_ = std::move(names);
  modified_ = true;
}

std::optional<UFRxFactoryRow> UFRxDocument::GetFactoryRow(const std::wstring& name) const {
  if (!rows_.Contains(name)) return std::nullopt;
  return UFRxFactoryRow{name};
}

void UFRxDocument::MakeFactoryMember(const UFRxFactoryRow& row) {
  role_ = kMember;
  factory_ = row.name;
}

void UFRxDocument::MakeFactoryMember_MigratingToUFRx(const UFRxDocument* factory) {
  MakeFactoryMember_MigratingToUFRx(HWxPathLocation(factory ? factory->Path() : HWxPath()));
}

void UFRxDocument::MakeFactoryMember_MigratingToUFRx(const HWxPathLocation& factory) {
  role_ = kMember;
  factory_ = factory.DocPath();
}

UFRxInstance::UFRxInstance(std::uint32_t id, const HWxPathLocation& place, std::uint32_t repId)
    : id_(id), path_(place.DocPath().empty() ? std::wstring() : Absolute(place.DocPath()).wstring()), repId_(repId) {
  const UFRxDocument* document = RefdDocument();
  database_ = UFRxFileSearch().IdOf(HWxPath::OnDisk(path_.Get()));
  if (database_->IsNull() && document) database_ = Ulo::DatabaseOf(document)->GetGuid();  // it will be saved there
}

bool UFRxInstance::Unresolved() const {
  if (SVxUtil::GetDocManager()->FindDocument(path_)) return false;
  std::error_code ignored;
  return !std::filesystem::exists(HWxPath::OnDisk(path_.Get()), ignored);
}

UFRxDocument* UFRxInstance::RefdDocument() const {
  GZxSceneDoc* document = SVxUtil::GetDocManager()->FindDocument(path_);
  return document ? UFRx::DocumentOf(document->GetUloDb()) : nullptr;
}

void UFRxInstance::Follow(const std::filesystem::path& file) {
  Vanished();
  path_ = file.wstring();
  Appeared();
}

std::vector<std::filesystem::path> UFRxInstance::Places() const {
  const std::filesystem::path known = HWxPath::OnDisk(path_.Get());
  const GZxSceneDoc* document = SVxDocUtil::DocumentOf(this);
  if (!document || document->GetPathName().empty()) return {known};
  const std::filesystem::path folder = Absolute(document->GetPathName()).parent_path();
  const std::filesystem::path seen = fromDocument_->empty() ? known : HWxPath::OnDisk(fromDocument_.Get());
  return {(folder / seen).lexically_normal(), folder / known.filename(), (folder / known).lexically_normal()};
}

int UFRxInstance::FindFile(UFRxFileSearch& search) {
  const std::vector<std::filesystem::path> places = Places();
  const std::filesystem::path &seen = places.front(), &known = places.back();
  if (HWxPath::OnDisk(path_.Get()).is_relative()) Follow(known);  // as earlier releases wrote it
  const bool isThere = IsThere(known);
  if (isThere && HWxPath::IsSameFile(seen.wstring(), known.wstring())) return UFRxRep::kInPlace;
  for (const std::filesystem::path& place : places) {
    const HWxGUID id = search.IdOf(place);
    const bool isSame = !id.IsNull() && (id == database_ || id == search.IdOf(known));
    if (place != known && isSame) return Follow(place), UFRxRep::kMoved;
  }
  std::vector<std::filesystem::path> files;
  if (!isThere && IsThere(seen)) files.push_back(seen);
  for (const std::filesystem::path& place : places) {
    if (files.empty() && !(isThere && place == known)) files = search.FilesOf(database_, place.parent_path());
  }
  if (files.size() == 1) {
    search.Warn(kReplaced, {known.wstring(), files.front().wstring()});
    return Follow(files.front()), UFRxRep::kRenamed;
  }
  if (isThere) return UFRxRep::kInPlace;
  std::wstring names;
  for (const auto& file : files) names += (names.empty() ? L"" : L", ") + file.filename().wstring();
  if (!files.empty()) search.Warn(kSeveral, {known.wstring(), names});
  return UFRxRep::kMissing;
}

void UFRxInstance::DocumentSaves(const std::wstring& path, UFRxFileSearch& search) {
  if (Unresolved()) return;
  const std::filesystem::path file = Absolute(path_);
  const std::wstring way = file.lexically_relative(Absolute(path).parent_path()).wstring();
  if (fromDocument_.Get() != way) fromDocument_ = way;
  const HWxGUID id = search.IdOf(file);
  if (database_ != id && !id.IsNull()) database_ = id;  // another file may have come there
}

void UFRxInstance::Appeared() { InstancesByPath().emplace(path_, this); }

void UFRxInstance::Vanished() {
  auto [first, last] = InstancesByPath().equal_range(path_);
  auto found = std::find_if(first, last, [this](const auto& entry) { return entry.second == this; });
  if (found != last) InstancesByPath().erase(found);
}

UFRxRep* UFRxRep::Find(const UloDatabase* database) {
  UloSegment* segment = database ? database->FindSegment(kSegment) : nullptr;
  UFRxRep* rep = segment ? UloRef<UFRxRep>(segment->GetRoot(0)).Get() : nullptr;
  return rep && rep->Document() && rep->Component() ? rep : nullptr;  // a damaged file may lack them
}

UFRxRep* UFRxRep::Create(UloDatabase* database) {
  UloSegment* segment = database ? database->CreateSegment(kSegment, nullptr) : nullptr;
  if (!segment) return nullptr;
  auto* rep = Ulo::New<UFRxRep>(segment);
  segment->SetRoot(0, UloRef<UFRxRep>(rep));
  rep->document_ = UloRef<UFRxDocument>(Ulo::New<UFRxDocument>(segment));
  rep->component_ = UloRef<UFRxComponent>(Ulo::New<UFRxComponent>(segment));
  return rep;
}

GZxSceneDoc* UFRxRep::SceneDoc(int) const { return SVxDocUtil::DocumentOf(this); }

UFRxInstance* UFRxRep::AddInstance(const HWxPathLocation& place, std::uint32_t repId) {
  const std::uint32_t id = instances_.empty() ? 1 : instances_->back()->Id() + 1;
  auto* instance = Ulo::New<UFRxInstance>(Segment(), id, place, repId);
  instances_.Append(instance);
  return instance;
}

UFRxInstance* UFRxRep::FindInstance(std::uint32_t id) const {
  for (const UloRef<UFRxInstance>& instance : instances_) {
    if (instance && instance->Id() == id) return instance.Get();
  }
  return nullptr;
}

void UFRxRep::GetRefdDocFileIDs(std::vector<std::uint32_t>& ids, bool, bool, bool) const {
  for (const UloRef<UFRxInstance>& instance : instances_) ids.push_back(instance->Id());
}

bool UFRxRep::ResolveFile(std::uint32_t id, int& resolution, bool) const {
  UFRxInstance* instance = FindInstance(id);
  if (!instance) return false;
  UFRxFileSearch search;
  resolution = instance->FindFile(search);
  return resolution != kMissing;
}

bool UFRxRep::ResolveFiles() const {
  UFRxFileSearch search;
  bool renamed = false;
  for (const UloRef<UFRxInstance>& instance : instances_) {
    const int found = instance ? instance->FindFile(search) : kMissing;
    renamed |= found == kMoved || found == kRenamed;
  }
  return renamed;
}

void UFRxRep::DocumentSaves(const std::wstring& path) const {
  UFRxFileSearch search;
  for (const UloRef<UFRxInstance>& instance : instances_) {
    if (instance) instance->DocumentSaves(path, search);
  }
}

bool UFRxRep::RefdFilesResolved(const UFRxRep* rep, int) {
  return !rep || std::none_of(rep->instances_.begin(), rep->instances_.end(),
                              [](const UloRef<UFRxInstance>& instance) { return instance->Unresolved(); });
}

std::vector<UFRxRep*> UFRxRep::GetInstancedReps() const {
  std::vector<UFRxRep*> reps;
  auto [first, last] = InstancesByPath().equal_range(Absolute(Document()->Path().Text()).wstring());
  for (; first != last; ++first) {
    UFRxRep* rep = UFRx::RepOf(first->second);
    if (std::find(reps.begin(), reps.end(), rep) == reps.end()) reps.push_back(rep);
  }
  return reps;
}

std::vector<UFRxInstance*> UFRxPassiveOccPath::ActiveOccPath(const UFRxRep* rep) const {
  std::vector<UFRxInstance*> path;
  for (std::uint32_t id : ids_) {
    UFRxInstance* instance = rep ? rep->FindInstance(id) : nullptr;
    if (!instance) return {};
    path.push_back(instance);
    UFRxDocument* next = instance->RefdDocument();
    rep = next ? next->GetRep(UFRxRepKey(instance->RepID()), true) : nullptr;
  }
  return path;
}

std::wstring UFRx::FileNameAndExt(std::wstring_view path) { return HWxPath::FileName(path); }

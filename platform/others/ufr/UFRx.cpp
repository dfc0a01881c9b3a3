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
constexpr std::uint32_t kEarlierRep = 2;  // how references of earlier releases name the one representation

// The instances of all open documents by the path of the file they refer to.
std::unordered_multimap<std::wstring, UFRxInstance*>& InstancesByPath() {
  static auto* instances = new std::unordered_multimap<std::wstring, UFRxInstance*>;
  return *instances;
}

std::filesystem::path FolderOf(const std::wstring& document) {
  std::error_code ignored;
  return std::filesystem::absolute(HWxPath::OnDisk(document), ignored).lexically_normal().parent_path();
}

// Null, and no error, when no database can be read there.
HWxGUID GuidOfFile(const std::wstring& path) {
  const HWxResultSuspendUserMessages quiet;
  return UloDatabase::GuidOfFile(path);
}
}  // namespace

std::wstring UFRxRenamedFiles::Find(const std::filesystem::path& folder, const HWxGUID& database) {
  if (!current_) {
    const UFRxRenamedFiles search;
    return Find(folder, database);
  }
  auto [known, isNew] = current_->folders_.try_emplace(folder);
  std::error_code error;
  for (std::filesystem::directory_iterator at(folder, error), end; isNew && !error && at != end; at.increment(error)) {
    std::error_code gone;
    if (!at->is_regular_file(gone)) continue;
    const std::wstring path = at->path().wstring();
    known->second.emplace(GuidOfFile(path), path);
  }
  auto found = known->second.find(database);
  return found == known->second.end() ? std::wstring() : found->second;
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
    : id_(id), path_(place.DocPath()), repId_(repId) {
  const UFRxDocument* document = RefdDocument();
  database_ = document ? Ulo::DatabaseOf(document)->GetGuid() : GuidOfFile(path_);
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

bool UFRxInstance::Follow(const std::wstring& path) {
  if (path.empty()) return false;
  Vanished();
  path_ = path;
  Appeared();
  return true;
}

bool UFRxInstance::FollowMovedFile() {
  const GZxSceneDoc* document = SVxDocUtil::DocumentOf(this);
  if (database_->IsNull() || !document || document->GetPathName().empty()) return false;
  const std::filesystem::path folder = FolderOf(document->GetPathName());
  const std::wstring there = (folder / HWxPath::OnDisk(fromDocument_.Get())).lexically_normal().wstring();
  return Follow(GuidOfFile(there) == database_ ? there : UFRxRenamedFiles::Find(folder, database_));
}

bool UFRxInstance::FollowRenamedFile() {
  return !database_->IsNull() && Follow(UFRxRenamedFiles::Find(HWxPath::OnDisk(path_.Get()).parent_path(), database_));
}

void UFRxInstance::DocumentSaves(const std::wstring& path) {
  std::error_code ignored;
  const auto file = std::filesystem::absolute(HWxPath::OnDisk(path_.Get()), ignored).lexically_normal();
  const std::wstring way = file.lexically_relative(FolderOf(path)).wstring();
  if (fromDocument_.Get() != way && !Unresolved()) fromDocument_ = way;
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
  if (!instance->Unresolved()) {
    resolution = kInPlace;
  } else if (instance->FollowRenamedFile()) {
    resolution = kRenamed;
  } else if (instance->FollowMovedFile()) {
    resolution = kMoved;
  } else {
    return false;
  }
  return true;
}

bool UFRxRep::ResolveFiles() const {
  const UFRxRenamedFiles search;
  bool renamed = false;
  for (const UloRef<UFRxInstance>& instance : instances_) {
    int found = kNotAsked;
    renamed |= instance && ResolveFile(instance->Id(), found, true) && (found == kMoved || found == kRenamed);
  }
  return renamed;
}

void UFRxRep::DocumentSaves(const std::wstring& path) const {
  for (const UloRef<UFRxInstance>& instance : instances_) {
    if (instance) instance->DocumentSaves(path);
  }
}

bool UFRxRep::RefdFilesResolved(const UFRxRep* rep, int) {
  return !rep || std::none_of(rep->instances_.begin(), rep->instances_.end(),
                              [](const UloRef<UFRxInstance>& instance) { return instance->Unresolved(); });
}

std::vector<UFRxRep*> UFRxRep::GetInstancedReps() const {
  std::vector<UFRxRep*> reps;
  auto [first, last] = InstancesByPath().equal_range(Document()->Path().Text());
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

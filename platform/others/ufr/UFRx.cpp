#include "others/ufr/UFRx.h"

#include <algorithm>
#include <filesystem>

#include "gz/GZxDocManager.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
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
}  // namespace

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
    : id_(id),
      path_(place.DocPath().empty() ? std::wstring() : HWxPath::FromDisk(UFRxReference::Absolute(place.DocPath()))),
      repId_(repId) {
  const UFRxDocument* document = RefdDocument();
  database_ = UFRxFileSearch::IdOf(HWxPath::OnDisk(path_.Get()));
  if (database_->IsNull() && document) database_ = Ulo::DatabaseOf(document)->GetGuid();  // it will be saved there
}

bool UFRxInstance::Unresolved() const {
  std::error_code ignored;
  return !std::filesystem::exists(HWxPath::OnDisk(path_.Get()), ignored) &&
         !SVxUtil::GetDocManager()->FindDocument(path_);
}

UFRxDocument* UFRxInstance::RefdDocument() const {
  GZxSceneDoc* document = SVxUtil::GetDocManager()->FindDocument(path_);
  return document ? UFRx::DocumentOf(document->GetUloDb()) : nullptr;
}

UFRxFileSearch::EResolution UFRxInstance::FindFile(UFRxFileSearch& search) {
  const GZxSceneDoc* document = SVxDocUtil::DocumentOf(this);
  const std::wstring from = document ? document->GetPathName() : std::wstring();
  const auto [file, resolution] = search.Find(Reference(), from);
  if (const std::wstring path = HWxPath::FromDisk(file); path != path_.Get()) {
    Vanished();
    path_ = path;
    Appeared();
  }
  ReferFrom(from);  // or it would be looked for again
  return resolution;
}

void UFRxInstance::ReferFrom(const std::wstring& document) {
  if (Unresolved()) return;
  UFRxReference reference = Reference();
  reference.ReferFrom(document);
  if (fromDocument_.Get() != reference.fromDocument) fromDocument_ = reference.fromDocument;
  if (database_ != reference.database) database_ = reference.database;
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
  return resolution != UFRxFileSearch::kMissing;
}

bool UFRxRep::ResolveFiles() const {
  UFRxFileSearch search;
  bool renamed = false;
  for (const UloRef<UFRxInstance>& instance : instances_) {
    const auto found = instance ? instance->FindFile(search) : UFRxFileSearch::kMissing;
    renamed |= found == UFRxFileSearch::kMoved || found == UFRxFileSearch::kRenamed;
  }
  return renamed;
}

void UFRxRep::ReferFrom(const std::wstring& document) const {
  for (const UloRef<UFRxInstance>& instance : instances_) {
    if (instance) instance->ReferFrom(document);
  }
}

bool UFRxRep::RefdFilesResolved(const UFRxRep* rep, int) {
  return !rep || std::none_of(rep->instances_.begin(), rep->instances_.end(),
                              [](const UloRef<UFRxInstance>& instance) { return instance->Unresolved(); });
}

std::vector<UFRxRep*> UFRxRep::GetInstancedReps() const {
  std::vector<UFRxRep*> reps;
  const std::wstring own = HWxPath::FromDisk(UFRxReference::Absolute(Document()->Path().Text()));
  auto [first, last] = InstancesByPath().equal_range(own);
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

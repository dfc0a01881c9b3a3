#include "ulo/UloDatabase.h"

#include <algorithm>
#include <optional>
#include <unordered_map>

#include "hwx/HWxPath.h"
#include "hwx/HWxText.h"
#include "hwx/HWxUtil.h"
#include "ulo/Ulo.h"
#include "ulo/UloException.h"
#include "ulo/UloFile.h"
#include "ulo/UloInitializer.h"
#include "ulo/UloInterface.h"
#include "ulo/UloLater.h"
#include "ulo/UloLoader.h"
#include "ulo/UloObservation.h"
#include "ulo/UloSegmentMigration.h"
#include "ulo/UloSegmentType.h"
#include "ulo/UloTransaction.h"
#include "ulo/UloUndoStep.h"

namespace {
constexpr HWxSource Fail{"ulo\\UloDatabase"};
constexpr uint32_t kNoFile = 0xE04BF010, kDamaged = 0xE04BF001;
const wchar_t* const kGuidValue = L"GUID";
const wchar_t* const kTitleValue = L"Title";
const wchar_t* const kFileValue = L"File";  // of a database that was saved under another name: it is another file since

std::unordered_map<HWxGUID, UloDatabase*>& OpenDatabases() {
  static auto* databases = new std::unordered_map<HWxGUID, UloDatabase*>;
  return *databases;
}

// Targets that were not found keep their address, so that saving loses nothing.
std::unordered_map<uint64_t, UloAddress>& LostTargets() {
  static auto* lost = new std::unordered_map<uint64_t, UloAddress>;
  return *lost;
}

std::vector<std::byte> BytesOf(const std::wstring& text) {
  auto* data = reinterpret_cast<const std::byte*>(text.data());
  return {data, data + text.size() * sizeof(wchar_t)};
}

std::wstring TextOf(const std::vector<std::byte>& bytes) {
  std::wstring text(bytes.size() / sizeof(wchar_t), L'\0');
  std::copy_n(bytes.begin(), text.size() * sizeof(wchar_t), reinterpret_cast<std::byte*>(text.data()));
  return text;
}

std::string PathOnDisk(const std::wstring& path) { return HWxPath::OnDisk(path).string(); }

std::optional<HWxGUID> StoredGuid(const UloFile::Properties& values, const wchar_t* name = kGuidValue) {
  auto stored = values.find(name);
  return stored == values.end() ? std::nullopt : HWxGUID::FromText(TextOf(stored->second));
}
}  // namespace

// A segment that was made can be unmade by an undo.
struct UloSegmentStep final : UloStep {
  explicit UloSegmentStep(bool* removed) : removed(removed) {}
  void Swap() override { *removed = !*removed; }
  bool* removed;
};

UloDatabase::UloDatabase()
    : guid_(HWxGUID::E_New),
      interfaces_(std::make_unique<UloDatabaseInterfaces>()),
      own_(std::make_shared<UloSegment>(this, L"", nullptr)) {
  SetGuid(guid_);
}

UloDatabase::~UloDatabase() {
  ulo::DatabaseCloses(*this);
  LeaveHistory();
  CloseSegments();
  own_->Close(UloTerminator::E_DatabaseCloses);
  auto open = OpenDatabases().find(guid_);
  if (open != OpenDatabases().end() && open->second == this) OpenDatabases().erase(open);
}

void UloDatabase::SetGuid(const HWxGUID& guid) {
  auto open = OpenDatabases().find(guid_);
  if (open != OpenDatabases().end() && open->second == this) OpenDatabases().erase(open);
  guid_ = guid;
  OpenDatabases().emplace(guid_, this);
}

UloDatabase* UloDatabase::Find(const HWxGUID& guid) {
  auto found = OpenDatabases().find(guid);
  return found == OpenDatabases().end() ? nullptr : found->second;
}

HWxGUID UloDatabase::GuidOfFile(const std::wstring& path) {
  UloFile::Properties values;
  if (!UloFile::ReadValues(PathOnDisk(path), values).IsOk()) return {};
  const std::optional<HWxGUID> ofFile = StoredGuid(values, kFileValue);
  return ofFile ? *ofFile : StoredGuid(values).value_or(HWxGUID());
}

void UloDatabase::Forget(std::shared_ptr<UloUndoStep> step) {
  for (UloDatabase* database : step->databases) {
    for (UndoSteps* steps : {&database->undo_, &database->redo_}) {
      auto found = std::find(steps->begin(), steps->end(), step);
      if (found == steps->end()) continue;
      UndoSteps behind(steps->begin(), found);
      steps->erase(steps->begin(), found + 1);
      for (const auto& other : behind) Forget(other);
    }
  }
}

void UloDatabase::ForgetOldest() {
  size_t bytes = 0;
  for (size_t i = undo_.size(); i-- > 0;) {
    bytes += undo_[i]->journal->Bytes();
    if (bytes > UloUndoStep::mostBytes && i + 1 < undo_.size()) return Forget(undo_[i]);
  }
}

void UloDatabase::LeaveHistory() {
  for (UndoSteps* steps : {&undo_, &redo_}) {
    for (const auto& step : std::exchange(*steps, {})) std::erase(step->databases, this);
  }
}

void UloDatabase::CloseSegments() {
  std::for_each(segments_.rbegin(), segments_.rend(),
                [](const auto& segment) { segment->Close(UloTerminator::E_DatabaseCloses); });
  segments_.clear();
}

UloSegment* UloDatabase::CreateSegment(std::wstring name, UloSegmentType* type) {
  if (FindSegment(name)) return nullptr;
  std::erase_if(segments_,
                [&](const auto& segment) { return segment->removed_ && segment->name_ == name && !transacting_; });
  UloSegment* segment = segments_.emplace_back(std::make_shared<UloSegment>(this, std::move(name), type)).get();
  segment->tracked_ = transacting_;
  if (type) segment->storedVersion_ = type->HighestVersion();
  if (UloJournal* journal = transacting_ ? UloJournal::Running() : nullptr) {
    journal->Push<UloSegmentStep>(segment, &segment->removed_);
  }
  return segment;
}

UloSegment* UloDatabase::FindSegment(const std::wstring& name) const {
  for (const auto& segment : segments_) {
    if (segment->name_ == name && !segment->removed_) return segment.get();
  }
  return nullptr;
}

UloSegment* UloDatabase::LoadSegment(const std::wstring& name) {
  UloSegment* segment = FindSegment(name);
  return segment && segment->Load().IsOk() ? segment : nullptr;
}

std::vector<UloSegment*> UloDatabase::Segments() const {
  std::vector<UloSegment*> segments;
  for (const auto& segment : segments_) {
    if (!segment->removed_) segments.push_back(segment.get());
  }
  return segments;
}

void UloDatabase::Clear(UloSegment* segment) {
  LeaveHistory();
  if (segment->weak_from_this().use_count() == 1) return segment->Clear();
  // Records of transactions lead to what is in it: another one takes its place.
  auto place = std::find_if(segments_.begin(), segments_.end(), [segment](auto& s) { return s.get() == segment; });
  auto fresh = std::make_shared<UloSegment>(this, segment->name_, segment->type_);
  fresh->typeName_ = segment->typeName_;
  fresh->storedVersion_ = segment->storedVersion_;
  fresh->tracked_ = segment->tracked_;
  segment->Close(UloTerminator::E_Cleared);
  *place = std::move(fresh);
}

HWxResult UloDatabase::ReadSegment(UloSegment& segment, HWxResult& partial) {
  if (!file_) return Fail(kNoFile, 101, path_);
  return file_->Read(segment.name_, [&](UloFile::Bytes bytes) { return UloLoader::Load(segment, bytes, partial); });
}

HWxResult UloDatabase::Take(const std::wstring& path) {
  std::unique_ptr<UloFile> file;
  HWX_TRY(UloFile::Open(PathOnDisk(path), file));
  LeaveHistory();
  CloseSegments();
  for (const UloFile::Segment& stored : file->Segments()) {
    UloSegment* segment = CreateSegment(stored.name, UloSegmentType::Find(stored.type));
    if (!segment) return Fail(kDamaged, 111);
    segment->storedVersion_ = stored.version;
    segment->typeName_ = stored.type;
    if (segment->type_) segment->migration_ = std::make_unique<UloSegmentMigration>(*segment);
    segment->loaded_ = false;
    segment->changed_ = false;
  }
  holdsMigrations_ = true;
  values_ = file->Values();
  file_ = std::move(file);
  return {};
}

HWxResult UloDatabase::Open(const std::wstring& path) {
  HWX_TRY(Take(path));
  if (auto guid = StoredGuid(values_)) SetGuid(*guid);
  title_ = TextOf(values_[kTitleValue]);
  path_ = path;
  return {};
}

HWxResult UloDatabase::OpenAsTemplate(const std::wstring& path) {
  HWX_TRY(Take(path));
  values_.erase(kFileValue);
  return {};
}

HWxResult UloDatabase::Save(const std::wstring& path, bool stay) {
  values_[kGuidValue] = BytesOf(guid_.Text());
  values_[kTitleValue] = BytesOf(title_);
  const bool isOwn = file_ && HWxPath::IsSameFile(path, path_);
  auto values = values_;
  if (!isOwn && !path_.empty()) values[kFileValue] = BytesOf(HWxGUID::New().Text());
  auto file = std::make_unique<UloFile>(values);
  try {
    for (UloSegment* segment : Segments()) {
      // Objects that wait for a migration here will be saved as new ones, which do not ask for it again.
      if (segment->migration_ && segment->migration_->IsAwaited()) (void)segment->Load();
      if (!segment->loaded_ || (!segment->changed_ && file_)) {
        file->Keep(*file_, segment->name_);
      } else {
        file->Add({{segment->name_, segment->typeName_, segment->storedVersion_}, UloLoader::Save(*segment)});
      }
    }
  } catch (const UloException& e) {  // what can't be stored whole is not stored at all
    return e.Result();
  }
  HWX_TRY(file->Write(PathOnDisk(path), isOwn ? file_.get() : nullptr));
  if (stay && !isOwn) return {};
  file_ = std::move(file);
  values_ = std::move(values);
  path_ = path;
  for (const auto& segment : segments_) segment->changed_ = false;
  return {};
}

void UloDatabase::RunMigrations(std::vector<UloSegmentType*> order, std::function<void(UloSegment*)> told) {
  migrationOrder_ = std::move(order);
  told_ = std::move(told);
  holdsMigrations_ = false;
  BringUpToDate();
}

// The next segment in the order of migration that waits to be told of, or to be migrated.
UloSegment* UloDatabase::NextToMigrate(bool tell) const {
  UloSegment* next = nullptr;
  size_t nextPlace = 0;
  for (const auto& segment : segments_) {
    if (!segment->migration_ || !segment->loaded_ || segment->removed_) continue;
    if (tell && segment->migration_->isTold) continue;
    auto place = static_cast<size_t>(std::find(migrationOrder_.begin(), migrationOrder_.end(), segment->type_) -
                                     migrationOrder_.begin());
    if (next && place >= nextPlace) continue;
    next = segment.get();
    nextPlace = place;
  }
  return next;
}

void UloDatabase::BringUpToDate() {
  if (std::exchange(holdsMigrations_, true)) return;  // what is read on the way takes its turn below
  UloJournal::Pause pause;
  UloLater later(UloLater::E_Load);
  for (;;) {
    if (UloSegment* news = NextToMigrate(true)) {
      news->migration_->isTold = true;
      try {
        if (told_) told_(news);
      } catch (const std::exception& e) {
        HWx::DiagnosticBox(HWxText::FromUtf8(e.what()));
      }
      continue;
    }
    UloSegment* segment = NextToMigrate(false);
    if (!segment) break;
    if (segment->IsOutdated()) segment->changed_ = true;
    segment->migration_->Run();
    segment->storedVersion_ = std::max(segment->storedVersion_, segment->type_->HighestVersion());
    segment->migration_.reset();
  }
  holdsMigrations_ = false;
}

void UloDatabase::StartTransacting() {
  transacting_ = true;
  own_->tracked_ = true;
  for (auto& segment : segments_) segment->tracked_ = true;
}

uint64_t UloDatabase::LastUndoStep() const { return undo_.empty() ? 0 : undo_.back()->number; }

std::vector<UloDatabase*> UloDatabase::DatabasesOfLastStep() const {
  return undo_.empty() ? std::vector<UloDatabase*>() : undo_.back()->databases;
}

uint64_t UloDatabase::NextUndoStep() { return UloUndoStep::count + 1; }

std::vector<std::wstring> UloDatabase::UndoNames() const {
  std::vector<std::wstring> names;
  for (const auto& step : undo_) names.push_back(step->name);
  return names;
}

std::vector<std::wstring> UloDatabase::RedoNames() const {
  std::vector<std::wstring> names;
  for (const auto& step : redo_) names.push_back(step->name);
  return names;
}

UloAddress UloDatabase::AddressOf(const UloRefBase& ref) {
  if (UloSegment* segment = ref.Segment()) {
    return {segment->Database() ? segment->Database()->GetGuid() : HWxGUID(), segment->GetName(), ref.Id()};
  }
  auto lost = LostTargets().find(ref.Key());
  return lost == LostTargets().end() ? UloAddress{} : lost->second;
}

UloRefBase UloDatabase::Resolve(const UloAddress& address, const UloMetaType* type) {
  UloDatabase* database = address.database.IsNull() || address.database == guid_ ? this : Find(address.database);
  UloSegment* segment = database ? database->FindSegment(address.segment) : nullptr;
  if (!segment || address.id >= UloSlotTable::kLimit) {
    static uint64_t lostCount = 0;
    UloSlot* slot = UloSlot::Take();
    slot->key = ~uint64_t{0} - lostCount++;
    slot->type = type;
    slot->state = UloSlot::State::Bogus;
    LostTargets()[slot->key] = address;
    return {slot, slot->key};
  }
  UloSlot* slot = segment->Place(address.id);
  if (!slot->type) slot->type = type;
  if (segment->loaded_ && !segment->loading_ && !slot->object) slot->state = UloSlot::State::Bogus;
  return {slot, slot->key};
}

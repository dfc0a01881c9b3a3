#include "gz/GZxTranscriptMgr.h"

#include <algorithm>

#include "gz/GZxCompositChangeRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxOpenDocumentRequest.h"
#include "gz/GZxRequestRun.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptText.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"
#include "zo/ZOxENTITY.h"

namespace {
constexpr HWxSource Fail{"gz\\GZxTranscriptMgr"};
constexpr std::uint32_t kBadLine = 0xE04BF032, kCantWrite = 0xE04BF033, kChosenFailure = 0xE04BF034;
constexpr std::wstring_view kApplication = L"application", kHeadEnd = L"] ";
}  // namespace

GZxTranscriptMgr::GZxTranscriptMgr() {
  RegisterRequest(GZxOpenDocumentRequest::GetThisClass(), GZxOpenDocumentRequest::kName);
}

bool GZxTranscriptMgr::RegisterRequest(CRuntimeClass* requestClass, const std::wstring& name) {
  return requests_.emplace(name, requestClass).second;
}

HWxResult GZxTranscriptMgr::CountCall() {
  if (failingCall_ == 0 || --failingCall_ > 0) return {};
  return Fail(kChosenFailure, 37);
}

HWxResult GZxTranscriptMgr::Begin(std::wstring& line, const std::wstring& document) {
  HWX_TRY(CountCall());
  line += L'[' + document;
  line += kHeadEnd;
  return {};
}

HWxResult GZxTranscriptMgr::BeginDocRequest(std::wstring& line, GZxSceneDoc* document) {
  if (!document) return Fail(kBadLine, 48);
  return Begin(line, documents_.KeyOf(document));
}

HWxResult GZxTranscriptMgr::BeginAppRequest(std::wstring& line) { return Begin(line, std::wstring(kApplication)); }

HWxResult GZxTranscriptMgr::PutName(std::wstring& line, const std::wstring& name) {
  HWX_TRY(CountCall());
  if (name.empty() || !line.ends_with(kHeadEnd)) return Fail(kBadLine, 56, name);
  line += GZxTranscriptText::Escaped(name);
  return {};
}

HWxResult GZxTranscriptMgr::PutDocRequestName(std::wstring& line, const std::wstring& name) {
  return PutName(line, name);
}

HWxResult GZxTranscriptMgr::PutAppRequestName(std::wstring& line, const std::wstring& name) {
  return PutName(line, name);
}

HWxResult GZxTranscriptMgr::End(std::wstring& line) {
  HWX_TRY(CountCall());
  line += GZxTranscriptText::kLineEnd;
  if (!GZxTranscriptText::ReadHead(line)) return Fail(kBadLine, 72);
  return {};
}

HWxResult GZxTranscriptMgr::EndDocRequest(std::wstring& line) { return End(line); }

HWxResult GZxTranscriptMgr::EndAppRequest(std::wstring& line) { return End(line); }

HWxResult GZxTranscriptMgr::WriteLine(const std::wstring& line) {
  HWX_TRY(CountCall());
  if (!line.ends_with(GZxTranscriptText::kLineEnd)) return Fail(kBadLine, 82);
  if (!recording_ || !writes_.allowed) return {};
  if (!std::exchange(runHasLine_, true)) return Record(line + L' ' + std::to_wstring(runStart_));
  const std::optional<GZxTranscriptText::Head> head = GZxTranscriptText::ReadHead(line);
  const bool isComposite = head && IsComposite(head->name) && GZxRequestRun::IsRunning();
  return Record(isComposite ? line + std::wstring(GZxTranscriptText::kTakesLineBefore) : line);
}

bool GZxTranscriptMgr::IsComposite(const std::wstring& name) const {
  auto request = requests_.find(name);
  return request != requests_.end() && request->second->IsDerivedFrom(GZxCompositChangeRequest::GetThisClass());
}

HWxResult GZxTranscriptMgr::Record(const std::wstring& line) {
  ++linesWritten_;
  if (!file_.is_open()) {
    lines_.push_back(line);
    return {};
  }
  // Each line is out at once: a transcript is wanted most after a crash.
  file_ << HWxText::ToUtf8(line) << '\n' << std::flush;
  if (!file_) return Fail(kCantWrite, 95);
  return {};
}

bool GZxTranscriptMgr::ArgumentExists(const std::wstring& line, const std::wstring& key) const {
  return FindValue(line, key).has_value();
}

std::optional<std::wstring_view> GZxTranscriptMgr::FindValue(const std::wstring& line, const std::wstring& key) const {
  if (&line != indexedLine_) return GZxTranscriptText::FindValue(line, key);
  auto found = index_.find(GZxTranscriptText::Escaped(key));
  if (found == index_.end()) return std::nullopt;
  return found->second;
}

HWxResult GZxTranscriptMgr::StartRecording(const std::wstring& path) {
  StartRecording();
  file_.open(HWxPath::OnDisk(path), std::ios::binary | std::ios::trunc);
  file_ << "Build " << kBuildNumber << '\n' << std::flush;
  if (file_) return {};
  StopRecording();
  return Fail(kCantWrite, 118, path);
}

void GZxTranscriptMgr::StartRecording() {
  StopRecording();
  lines_.clear();
  // What was made before is not known to who replays the lines.
  objects_.clear();
  pairs_.clear();
  recordedSteps_.clear();
  firstStep_ = UloDatabase::NextUndoStep();
  documents_.RecordingBegins();
  recording_ = true;
}

void GZxTranscriptMgr::StopRecording() {
  recording_ = false;
  file_ = {};
}

bool GZxTranscriptMgr::GetAllowTranscriptWrites() const {
  return recording_ && writes_.allowed && GZxRequestRun::WritesLine();
}

// References

void GZxTranscriptMgr::RegisterRef(int id, int index, const Ref& object) {
  const RefPair pair{id, index};
  if (object.IsNull() && !objects_.contains(pair)) return;
  Registration registration{pair, std::nullopt, object, std::nullopt};
  auto [known, isNew] = objects_.try_emplace(pair, object);
  if (!isNew) {
    registration.objectBefore = std::exchange(known->second, object);
    auto before = pairs_.find(*registration.objectBefore);
    if (before != pairs_.end() && before->second == pair) pairs_.erase(before);
  }
  if (!object.IsNull()) {
    auto [named, isFirst] = pairs_.try_emplace(object, pair);
    if (!isFirst) registration.pairBefore = std::exchange(named->second, pair);
    refsOf_[Ulo::DatabaseOf(object)].emplace_back(pair, object);
  }
  if (GZxRequestRun::IsRunning()) registrations_.push_back(std::move(registration));
}

void GZxTranscriptMgr::ForgetRefs(const UloDatabase* database) {
  const auto refs = refsOf_.extract(database);
  if (refs.empty()) return;
  for (const auto& [pair, object] : refs.mapped()) {
    if (auto known = objects_.find(pair); known != objects_.end() && known->second == object) objects_.erase(known);
    pairs_.erase(object);
  }
}

void GZxTranscriptMgr::BeginRun() {
  registrations_.clear();
  runStart_ = refRequestId_;
  runHasLine_ = false;
}

void GZxTranscriptMgr::TakeBackRun() {
  refRequestId_ = runStart_;
  for (; !registrations_.empty(); registrations_.pop_back()) {
    const Registration& last = registrations_.back();
    if (last.pairBefore) {
      pairs_[last.object] = *last.pairBefore;
    } else {
      pairs_.erase(last.object);
    }
    if (!last.objectBefore) {
      objects_.erase(last.pair);
      continue;
    }
    objects_[last.pair] = *last.objectBefore;
    if (!last.objectBefore->IsNull()) pairs_.try_emplace(*last.objectBefore, last.pair);
  }
}

std::optional<GZxTranscriptMgr::RefPair> GZxTranscriptMgr::PairOf(const Ref& object) const {
  auto found = pairs_.find(object);
  if (found == pairs_.end()) return std::nullopt;
  return found->second;
}

std::optional<GZxTranscriptMgr::Address> GZxTranscriptMgr::AddressOf(const Ref& object) const {
  const UloAddress address = object.IsNull() ? UloAddress{} : UloDatabase::AddressOf(object);
  if (address.segment.empty() || address.database.IsNull()) return std::nullopt;
  return Address{address.segment, address.id, documents_.KeyOf(address.database, SVxDocUtil::DocumentOf(object))};
}

GZxTranscriptMgr::Ref GZxTranscriptMgr::Resolve(const RefPair& pair) const {
  auto found = objects_.find(pair);
  return found == objects_.end() || !found->second.HasTarget() ? Ref() : found->second;
}

GZxTranscriptMgr::Ref GZxTranscriptMgr::Resolve(const Address& address) const {
  GZxSceneDoc* document = activeDoc_ ? activeDoc_ : DocumentOfKey(address.document);
  UloDatabase* database = document ? document->GetUloDb() : nullptr;
  UloSegment* segment = database ? database->FindSegment(address.segment) : nullptr;
  Ref object = segment ? Ref::Trusted(segment->Find(address.id)) : Ref();
  return object.HasTarget() ? object : Ref();
}

// Modeler entities

HWxResult GZxTranscriptMgr::GetKernelEntityId(const ZOxENTITY& entity, _GeomId& id) {
  HWX_TRY(CountCall());
  return zox::ToGeomId(entity, id);
}

HWxResult GZxTranscriptMgr::GetENTITY(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity) {
  HWX_TRY(CountCall());
  return zox::FromGeomId(id, bodies, entity);
}

HWxResult GZxTranscriptMgr::GetENTITY(const std::wstring& line, const std::wstring& key,
                                      const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity) {
  _GeomId id;
  HWX_TRY(GetENTITY(line, key, id));
  return zox::FromGeomId(id, bodies, entity);
}

HWxResult GZxTranscriptMgr::GetENTITYVect(const std::wstring& line, const std::wstring& key,
                                          const std::vector<ZOxBODY>& bodies, std::vector<ZOxENTITY>& entities) {
  std::vector<_GeomId> ids;
  HWX_TRY(GetENTITYVect(line, key, ids));
  std::vector<ZOxENTITY> found(ids.size());
  for (std::size_t i = 0; i < ids.size(); ++i) HWX_TRY(zox::FromGeomId(ids[i], bodies, found[i]));
  entities = std::move(found);
  return {};
}

// Documents

GZxSceneDoc* GZxTranscriptMgr::GetDocumentFromUZQ(const std::wstring& key) const {
  GZxSceneDoc* meant = replaying_ ? documents_.Meant(key) : nullptr;
  return meant ? meant : documents_.Find(key);
}

GZxSceneDoc* GZxTranscriptMgr::DocumentOfKey(std::wstring_view key) const {
  GZxSceneDoc* document = GetDocumentFromUZQ(std::wstring(key));
  return document ? document : SVxDocUtil::GetActiveDocument();
}

HWxGUID GZxTranscriptMgr::GetRecordedDatabaseGuid(const std::wstring& line) const {
  const std::optional<GZxTranscriptText::Head> head = GZxTranscriptText::ReadHead(line);
  if (!head) return {};
  return HWxGUID::FromText(head->document.substr(0, head->document.find(L'#'))).value_or(HWxGUID());
}

// Scopes

GZxSuspendTranscriptWrites::GZxSuspendTranscriptWrites(bool allow) : before_(SVxUtil::GetTranscriptMgr()->writes_) {
  SVxUtil::GetTranscriptMgr()->writes_ = {allow, GZxRequestRun::Depth()};
}

GZxSuspendTranscriptWrites::~GZxSuspendTranscriptWrites() { SVxUtil::GetTranscriptMgr()->writes_ = before_; }

TranscriptActiveDoc::TranscriptActiveDoc(GZxTranscriptMgr* manager, GZxSceneDoc* document, bool active)
    : manager_(manager), before_(manager->activeDoc_) {
  if (active) manager->activeDoc_ = document;
}

TranscriptActiveDoc::~TranscriptActiveDoc() { manager_->activeDoc_ = before_; }

/*
 * Builds transcript lines, checks them and passes them to the recorder, and finds modeler entities
 * for lines that are replayed. A line grows in the caller's string: Begin writes the document in
 * brackets, the name must follow at once, then come the arguments, End closes the line and
 * WriteLine records it. Recorder, counter, references and documents live in parts_, which replay_
 * works on too, so recording and replay share one state. The two scope classes at the end change
 * that state and put it back.
 */
#include "gz/GZxTranscriptMgr.h"

#include <algorithm>

#include "gz/GZxCompositChangeRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxRequestRun.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "gz/transcript/GZxTranscriptForm.h"
#include "gz/transcript/GZxTranscriptText.h"
#include "hwx/HWxPath.h"
#include "ulo/UloDatabase.h"
#include "zo/handles/ZOxENTITY.h"

namespace {
constexpr HWxSource Fail{"gz\\GZxTranscriptMgr"};
constexpr std::uint32_t kBadLine = 0xE04BF032, kChosenFailure = 0xE04BF034;
// Begin ends the head with this text, and PutName looks for it to know that a name is due.
constexpr std::wstring_view kApplication = L"application", kHeadEnd = L"] ";
}  // namespace

GZxTranscriptMgr::GZxTranscriptMgr() = default;

bool GZxTranscriptMgr::RegisterRequest(CRuntimeClass* requestClass, const std::wstring& name) {
  return parts_.requests.Register(requestClass, name);
}

CRuntimeClass* GZxTranscriptMgr::GetRequestClass(const std::wstring& name) const { return parts_.requests.Find(name); }

HWxResult GZxTranscriptMgr::CountCall() {
  // Zero means off. Set to 3, the counter goes to 2 and 1 while two calls succeed; the third
  // brings it to 0 and fails, and later calls succeed again.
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
  return Begin(line, parts_.documents.KeyOf(document));
}

HWxResult GZxTranscriptMgr::BeginAppRequest(std::wstring& line) { return Begin(line, std::wstring(kApplication)); }

HWxResult GZxTranscriptMgr::PutName(std::wstring& line, const std::wstring& name) {
  HWX_TRY(CountCall());
  // The name must come straight after Begin. A second name fails because the line no longer ends
  // with the head.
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
  // The head is read back, so a line that could not be parsed is refused here rather than found
  // out on replay. The line end has been appended by then.
  if (!GZxTranscriptText::ReadHead(line)) return Fail(kBadLine, 72);
  return {};
}

HWxResult GZxTranscriptMgr::EndDocRequest(std::wstring& line) { return End(line); }

HWxResult GZxTranscriptMgr::EndAppRequest(std::wstring& line) { return End(line); }

HWxResult GZxTranscriptMgr::WriteLine(const std::wstring& text) {
  HWX_TRY(CountCall());
  // Checked before asking whether anything is recorded, so an unfinished line fails even with
  // recording off.
  if (!text.ends_with(GZxTranscriptText::kLineEnd)) return Fail(kBadLine, 82);
  if (!parts_.recorder.IsWriting()) return {};
  const std::wstring line = GZxTranscriptForm::Told(text);
  if (const std::optional<int> start = parts_.counter.TakeRunStart()) {
    // The number goes behind the line end after a blank: a start of 12 adds " 12". Such a line
    // returns here and never gets the composite mark below.
    return parts_.recorder.Write(line + L' ' + std::to_wstring(*start));
  }
  const std::optional<GZxTranscriptText::Head> head = GZxTranscriptText::ReadHead(line);
  // The mark is added only if the head can be read, its name is registered as composite and a
  // request is running.
  const bool isComposite = head && parts_.requests.IsComposite(head->name) && GZxRequestRun::IsRunning();
  return parts_.recorder.Write(isComposite ? line + std::wstring(GZxTranscriptText::kTakesLineBefore) : line);
}

bool GZxTranscriptMgr::ArgumentExists(const std::wstring& line, const std::wstring& key) const {
  // While help is being gathered, the answer comes from the help and the line is not looked at.
  return parts_.help.IsOn() ? parts_.help.Has(key) : replay_.FindValue(line, key).has_value();
}

std::vector<GZxTranscriptHelp::Key> GZxTranscriptMgr::GetKeys(const std::wstring& request, GZxSceneDoc* document) {
  return parts_.help.KeysOf([&] { return parts_.requests.Make(request); }, document);
}

HWxResult GZxTranscriptMgr::StartRecording(const std::wstring& path) {
  // The start without a file goes first, since it clears the references and informs the documents.
  // If the file can't be started after that, the references are gone all the same.
  StartRecording();
  return parts_.recorder.Start(path, kBuildNumber);
}

void GZxTranscriptMgr::StartRecording() {
  parts_.recorder.Start();
  parts_.refs.Clear();  // what was made before is not known to who replays the lines
  parts_.documents.RecordingBegins();
}

void GZxTranscriptMgr::DatabaseSaved(const UloDatabase* database, const std::wstring& path) {
  if (parts_.recorder.IsOn()) parts_.refs.Saved(database, path);
}

void GZxTranscriptMgr::WriteUndo(GZxSceneDoc* document, std::uint64_t step, bool undone) {
  if (!parts_.recorder.IsWriting() || !parts_.recorder.KnowsStep(step)) return;
  std::wstring line;
  HWxResult written = BeginDocRequest(line, document);
  // Each step runs only if the one before succeeded. The method returns nothing, so the first
  // failure is posted at the end.
  if (written.IsOk()) written = PutDocRequestName(line, undone ? GZxTranscriptText::kUndo : GZxTranscriptText::kRedo);
  if (written.IsOk()) written = EndDocRequest(line);
  // Goes to the recorder directly and not through WriteLine, so the line gets neither a start
  // number nor the composite mark.
  if (written.IsOk()) written = parts_.recorder.Write(line);
  if (!written.IsOk()) written.PostResult();
}

bool GZxTranscriptMgr::GetAllowTranscriptWrites() const {
  return parts_.recorder.IsWriting() && GZxRequestRun::WritesLine();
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
  // The key yields an id first; only this second step looks for the entity in the bodies.
  return GetENTITY(id, bodies, entity);
}

HWxResult GZxTranscriptMgr::GetENTITYVect(const std::wstring& line, const std::wstring& key,
                                          const std::vector<ZOxBODY>& bodies, std::vector<ZOxENTITY>& entities) {
  std::vector<_GeomId> ids;
  HWX_TRY(GetENTITYVect(line, key, ids));
  // Results gather here in the order of the ids, so the caller's list is unchanged if one of them
  // fails.
  std::vector<ZOxENTITY> found(ids.size());
  for (std::size_t i = 0; i < ids.size(); ++i) HWX_TRY(GetENTITY(ids[i], bodies, found[i]));
  entities = std::move(found);
  return {};
}

HWxGUID GZxTranscriptMgr::GetRecordedDatabaseGuid(const std::wstring& line) const {
  const std::optional<GZxTranscriptText::Head> head = GZxTranscriptText::ReadHead(line);
  if (!head) return {};
  // The GUID is the part before '#'. Without a '#', find gives npos and substr takes the whole
  // text. Text that is no GUID gives an empty one.
  return HWxGUID::FromText(head->document.substr(0, head->document.find(L'#'))).value_or(HWxGUID());
}

// Scopes

GZxSuspendTranscriptWrites::GZxSuspendTranscriptWrites(bool allow)
    : before_(SVxUtil::GetTranscriptMgr()->parts_.recorder.Permit({allow, GZxRequestRun::Depth()})) {}

// Restores what was in force before, so scopes can nest but must end in reverse order.
GZxSuspendTranscriptWrites::~GZxSuspendTranscriptWrites() {
  SVxUtil::GetTranscriptMgr()->parts_.recorder.Permit(before_);
}

TranscriptActiveDoc::TranscriptActiveDoc(GZxTranscriptMgr* manager, GZxSceneDoc* document, bool active)
    : manager_(active ? manager : nullptr),
      before_(active ? manager->parts_.documents.LookOnlyIn(document) : nullptr) {}

TranscriptActiveDoc::~TranscriptActiveDoc() {
  // manager_ is null for an inactive scope, which must change nothing. before_ can't serve as that
  // sign, because null may also be the earlier state to return to.
  if (manager_) manager_->parts_.documents.LookOnlyIn(before_);
}

HWxResult GZxTranscriptMgr::ReplayLine(const std::wstring& line) { return replay_.GoOn({line}); }

/*
 * Carries a document from the arrival of its database to its release: filling it, running requests
 * on it, saving it, and stepping back and forth through undo. New and opened documents share one
 * frame, Fill, which closes a document that could not be completed. A save passes from Save to
 * RunSave to OnSaveDocument, which share the save type, the target path and the last result
 * through members. The document manager, the services and the transcript are told at fixed points,
 * so calls to them must keep their place. Much of the code accepts a document whose database is
 * missing or already gone.
 */
#include "gz/GZxSceneDoc.h"

#include <algorithm>

#include "afx/CArchive.h"
#include "afx/IUnknown.h"
#include "gz/GZxChangeRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxDocServices.h"
#include "gz/GZxDocumentStates.h"
#include "gz/GZxIFxDocProvider.h"
#include "gz/GZxIFxMigration.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/GZxPrompterMgr.h"
#include "gz/GZxRequestRun.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxApp.h"
#include "gz/SVxUtil.h"
#include "gz/transcript/GZxReplayedFiles.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxStringResource.h"
#include "hwx/HWxText.h"
#include "hwx/HWxUtil.h"
#include "hwx/HWxVersionInfo.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloException.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloTransaction.h"

namespace {
constexpr HWxSource Fail{"gz\\GZxSceneDoc"};
constexpr std::uint32_t kNoDatabase = 0xE04BF020, kNoPath = 0xE04BF024, kNotSaved = 0xE04BF025,
                        kIncomplete = 0xE04BF029, kOpenAlready = 0xE04BF02A;
const wchar_t* const kSubTypeValue = L"SubType";
const wchar_t* const kArchiveValue = L"Archive";
const wchar_t* const kItemsValue = L"Client Items";

// Copies the bytes, so the caller's buffer may go as soon as this returns.
template <class Byte>
std::vector<std::byte> Stored(const Byte* data, std::size_t size) {
  const auto* bytes = reinterpret_cast<const std::byte*>(data);
  return {bytes, bytes + size};
}

CArchive Reading(const std::vector<std::byte>& stored) {
  return CArchive({reinterpret_cast<const std::uint8_t*>(stored.data()), stored.size()});
}
}  // namespace

GZxSceneDoc::GZxSceneDoc(GZxIFxDocProvider* provider) : template_(provider ? provider->GetDocTemplate() : nullptr) {}

// ReleaseDatabase comes first, while the document can still be named to those who must forget it.
// After OnCloseDocument it finds no database and does nothing, so only the remaining three steps
// run.
GZxSceneDoc::~GZxSceneDoc() {
  ReleaseDatabase();
  GZxRequestRun::DocumentGoes(this);
  if (template_) std::erase(template_->documents_, this);
  SVxUtil::GetDocManager()->DocumentGoes(this);
}

// The member is set before the manager is told, so the manager already finds the database on the
// document.
void GZxSceneDoc::GiveDatabase(std::unique_ptr<UloDatabase> database) {
  database_ = std::move(database);
  SVxUtil::GetDocManager()->DocumentComes(this);
}

// The services, the manager and the transcript are told while the database still exists; the reset
// must stay last. The early return makes a second call harmless, as when the destructor follows a
// close.
void GZxSceneDoc::ReleaseDatabase() {
  if (!database_) return;
  if (GZxDocServices* services = GZxDocServices::Get()) services->DocumentGoes(this);
  SVxUtil::GetDocManager()->DatabaseGoes(database_.get());
  SVxUtil::GetTranscriptMgr()->ForgetRefs(database_.get());
  database_.reset();
}

IFxInterfaceSet* GZx::InterfaceSet(const GZxSceneDoc* document) { return document ? document->Interfaces() : nullptr; }

IFxInterfaceSet* GZxSceneDoc::Interfaces() const { return Ulo::InterfaceSetOf(database_.get()); }

// Answers for IID_IUnknown alone; other interfaces come back as null.
IUnknown* GZxSceneDoc::GetInterface(const HWxGUID& iid) {
  return iid == IID_IUnknown ? QueryControllingUnknown() : nullptr;
}

// The title follows the file name, so a title given earlier through SetTitle is replaced.
void GZxSceneDoc::SetPathName(const std::wstring& path) {
  path_ = path;
  title_ = HWxPath::FileName(path);
}

namespace {
// Undo step for a change of subtype. It refers to the document's own member, so the document has
// to outlive it.
struct SubTypeStep final : UloStep {
  SubTypeStep(std::unique_ptr<GZxDocSubType>& subType, std::unique_ptr<GZxDocSubType> old)
      : subType(subType), old(std::move(old)) {}
  // A swap is its own inverse, so one function serves both ways. After a change from A to B the
  // document has B and the step A; undoing gives A and B, redoing gives B and A again.
  void Swap() override { subType.swap(old); }
  std::unique_ptr<GZxDocSubType>& subType;
  std::unique_ptr<GZxDocSubType> old;
};
}  // namespace

// The new subtype takes effect at once, and the old one is kept only if a step can be journalled.
// That needs a running transaction and a design unit, whose segment the step is filed under;
// otherwise the old one is dropped here.
void GZxSceneDoc::SetDocSubType(const HWxGUID& clsid) {
  auto old = std::exchange(subType_, clsid.IsNull() ? nullptr : std::make_unique<GZxDocSubType>(clsid));
  // A document that is being opened may close before the transaction is undone.
  UloJournal* journal = IsTransacting() ? UloJournal::Running() : nullptr;
  if (journal && GetDesignUnit()) journal->Push<SubTypeStep>(Ulo::SegmentOf(GetDesignUnit()), subType_, std::move(old));
}

// The subtype is set first, so that an override of OnActivateSubType already sees the new one.
HWxResult GZxSceneDoc::ActivateSubType(const HWxGUID& clsid) {
  SetDocSubType(clsid);
  return OnActivateSubType();
}

void GZxSceneDoc::SetModifiedFlag(bool modified) {
  if (modified_ == modified) return;
  // Must come before the assignment: the run is given the old value, which it puts back if it
  // fails. The early return above keeps it from hearing of calls that change nothing.
  GZxRequestRun::ModifiedFlagChanges(this, modified_);
  modified_ = modified;
}

UFRxRep* GZxSceneDoc::GetUFRxRep() {
  GZxDocServices* services = GZxDocServices::Get();
  return services ? services->GetUFRxRep(this) : nullptr;
}

OWxPropertyManager* GZxSceneDoc::GetOWxPropertyManager(const std::wstring& name) {
  GZxDocServices* services = GZxDocServices::Get();
  return services ? services->GetPropertyManager(this, name) : nullptr;
}

UFRxCompSettings* GZxSceneDoc::GetCompSettings(int) {
  GZxDocServices* services = GZxDocServices::Get();
  return services ? services->GetCompSettings(this) : nullptr;
}

// Requests

HWxResult GZxSceneDoc::ProcessChangeRequest(SmartPtr<GZxChangeRequest> request, bool, bool) {
  // The SmartPtr parameter holds the request until the run returns; the run itself gets a bare
  // pointer.
  return GZxRequestRun::Process(this, request.Get(), GZxRequestRun::E_Change);
}

HWxResult GZxSceneDoc::ProcessNoTxnRequest(SmartPtr<GZxNoTxnRequest> request) {
  return GZxRequestRun::Process(this, request.Get(), GZxRequestRun::E_NoTxn);
}

HWxResult GZxSceneDoc::ProcessQueryRequest(SmartPtr<GZxNoTxnRequest> request) {
  return GZxRequestRun::Process(this, request.Get(), GZxRequestRun::E_Query);
}

void GZxSceneDoc::StartTransacting() {
  if (database_ && !database_->IsTransacting()) database_->StartTransacting();
}

bool GZxSceneDoc::IsTransacting() const { return database_ && database_->IsTransacting(); }

// Making and opening

template <class Steps>
int GZxSceneDoc::Fill(Steps steps) {
  // Marks the document as being opened for as long as Fill runs. As the first local it is
  // destroyed last, so the mark also covers the closing of a failed document, on either return.
  struct Opening {
    explicit Opening(GZxSceneDoc* document) : document(document) {
      SVxUtil::GetDocManager()->RegisterDocumentOpen(document);
    }
    ~Opening() { SVxUtil::GetDocManager()->UnregisterDocumentOpen(document); }
    GZxSceneDoc* document;
  } opening(this);
  // Gathers what the steps report, so that a general error is added below only if none of them
  // left one.
  HWxResultMessageParent messages;
  try {
    if (database_ && steps()) {
      // Filling a document may itself set the flag, so it is cleared once the steps are through.
      SetModifiedFlag(false);
      return 1;
    }
  } catch (const std::exception& e) {
    HWx::DiagnosticBox(HWxText::FromUtf8(e.what()));
  }
  // The step that failed knows best why, but not every one says so.
  if (!messages.HasPending(HWxResult::E_Error, true)) HWxResult told = Fail(kIncomplete, 158);
  // What there is of it goes; whoever made the document deletes it.
  if (database_) OnCloseDocument(database_.get());
  return 0;
}

int GZxSceneDoc::OnNewDocument() {
  // Only CreateInitialData can refuse; the later steps return nothing and can stop the filling
  // only by throwing. The services hear of the document before it has any data.
  return Fill([this] {
    if (GZxDocServices* services = GZxDocServices::Get()) services->DocumentComes(this, true);
    if (!CreateInitialData()) return false;
    AddInterfaces();
    PopulateStyles();
    OnFinalInitialize(true);
    OnPostFinalInitialize(true);
    return true;
  });
}

int GZxSceneDoc::OnOpenDocument(const wchar_t* path) {
  return Fill([this, path] {
    if (!ReadDatabase(path).IsOk()) return false;
    if (GZxDocServices* services = GZxDocServices::Get()) services->DocumentComes(this, false);
    // Whether the database is outdated is asked before RunMigrations gets to work on its segments.
    // The object made here runs only after InitializeOnOpen and is deleted after the final
    // initialization, so it is still there during those steps.
    GZxIFxMigration* migration = IsOutdated() ? Ulo::New<GZxIFxMigration>(database_->OwnSegment(), this) : nullptr;
    if (!Resolve()) return false;
    AddInterfaces();
    RunMigrations();
    if (!InitializeOnOpen(openOptions_.get())) return false;
    if (migration) migration->Run();
    OnFinalInitialize(false);
    OnPostFinalInitialize(false);
    if (migration) database_->OwnSegment()->DeletePlain(migration);
    return true;
  });
}

HWxResult GZxSceneDoc::ReadDatabase(const std::wstring& path) {
  if (SVxApp::Get()->IsOpeningTemplate()) {
    // A document opened from a template gets no path, so it is not taken for the template file
    // itself.
    HWX_TRY(database_->OpenAsTemplate(path));
  } else {
    HWX_TRY(database_->Open(path));
    SetPathName(path);
  }
  const auto& values = database_->Values();
  // Exactly 16 bytes are copied into the GUID, so a value of another size is passed over and the
  // document stays without a subtype.
  if (auto subType = values.find(kSubTypeValue); subType != values.end() && subType->second.size() == 16) {
    std::array<std::uint8_t, 16> bytes;
    std::copy_n(reinterpret_cast<const std::uint8_t*>(subType->second.data()), bytes.size(), bytes.begin());
    const HWxGUID clsid = HWxGUID::FromBytes(bytes);
    if (!clsid.IsNull()) SetDocSubType(clsid);  // earlier files name none for a plain document
  }
  if (auto stored = values.find(kArchiveValue); stored != values.end()) {
    CArchive archive = Reading(stored->second);
    Serialize(archive);
  }
  if (auto stored = values.find(kItemsValue); stored != values.end()) ReadClientItems(Reading(stored->second));
  return {};
}

void GZxSceneDoc::SetOpenFileOptions(std::unique_ptr<GZxOpenFileOptions> options) { openOptions_ = std::move(options); }

bool GZxSceneDoc::IsOutdated() const {
  const std::vector<UloSegment*> segments = database_->Segments();
  // One outdated segment is enough.
  return std::any_of(segments.begin(), segments.end(), [](UloSegment* segment) { return segment->IsOutdated(); });
}

// Whoever wants to hear of loaded segments does so first; segments that are read later take the same way.
void GZxSceneDoc::RunMigrations() {
  GZxDocumentStates* states = template_ ? template_->GetDocumentStates() : nullptr;
  if (!states) return database_->RunMigrations();
  // The types are strung together in the order of the states: one state with types A and B, then
  // one with C, give A, B, C. The callback keeps the bare pointer to the states, which must stay
  // valid as long as segments can still be loaded.
  std::vector<UloSegmentType*> order;
  for (const GZxDocumentState* state : states->States()) {
    order.insert(order.end(), state->SegmentTypes().begin(), state->SegmentTypes().end());
  }
  database_->RunMigrations(std::move(order), [states](UloSegment* segment) { states->Connector()->Tell(segment); });
}

// Saving

HWxResult GZxSceneDoc::DoFileSave(const std::wstring& path, int, int, int, const std::vector<UloDatabase*>*,
                                  std::uint32_t flags, int) {
  // Chooses between two types only; saving a copy has to go through Save directly.
  return Save(path, HWxPath::IsSameFile(path, path_) ? E_Save : E_SaveAs, flags);
}

HWxResult GZxSceneDoc::Save(const std::wstring& path, ESaveType type, std::uint32_t flags) {
  if (!database_) return Fail(kNoDatabase, 218);
  if (path.empty()) return Fail(kNoPath, 219);
  // Another open document at the target path blocks the save; finding this document there is the
  // normal case of saving in place.
  const GZxSceneDoc* there = SVxUtil::GetDocManager()->FindDocument(path);
  if (there && there != this) return Fail(kOpenAlready, 220, path);
  HWX_TRY(GZxReplayedFiles::Check(path));
  // Both members are valid only during RunSave. With path_ at a and a save to b, GetNewPathName
  // gives b until savingAs_ is cleared, then path_ again, which is b after success and still a
  // after a failure or a copy.
  saveType_ = type;
  savingAs_ = path;
  HWxResult result = RunSave(path, flags);
  savingAs_.clear();
  saveType_ = E_Save;
  return result;
}

HWxResult GZxSceneDoc::RunSave(const std::wstring& path, std::uint32_t flags) {
  // A refusal here or in OnPreSave returns before OnStartingSave, so OnCancelSaveDocument is not
  // called for it.
  HWX_TRY(Ulo::ResultOf([&] { return OnCanSave(flags); }));
  HWX_TRY(Ulo::ResultOf([&] { return OnPreSave(path); }));
  const HWxResult saved = Ulo::ResultOf([&] {
    OnStartingSave();
    // OnSaveDocument returns only an int and leaves the reason in saved_. Clearing it first keeps
    // an earlier failure from being reported again; an override that fails without setting it gets
    // kNotSaved.
    saved_ = {};
    if (OnSaveDocument(database_.get())) return HWxResult();
    return saved_.IsOk() ? Fail(kNotSaved, 235, path) : saved_;
  });
  const bool isCopy = saveType_ == E_SaveCopyAs;
  GZxDocServices* services = GZxDocServices::Get();
  // OnSaveDocument told the services the new path. After a copy or a failure the document stays
  // where it was, so they are told the old path again.
  if (services && (isCopy || !saved.IsOk())) services->WillBeAt(this, path_);
  if (!saved.IsOk()) {
    OnCancelSaveDocument(path);
    return saved;
  }
  SVxUtil::GetTranscriptMgr()->DatabaseSaved(database_.get(), path);
  GZxReplayedFiles::Written(path);
  // The old path is copied because SetPathName overwrites path_, and the manager needs it to find
  // what moves.
  if (const std::wstring before = path_; !isCopy && path != before) {
    SetPathName(path);
    SVxUtil::GetDocManager()->DocumentMoves(this, before);
  }
  // OnPostSave returns nothing, so the comma expression supplies a success. It runs before the
  // flag is cleared, so changes it makes do not leave the document modified.
  HWX_TRY(Ulo::ResultOf([&] { return OnPostSave(), HWxResult(); }));
  // After a copy the flag stays, since the document's own file still lacks the changes.
  if (!isCopy) SetModifiedFlag(false);
  return {};
}

// The values must all be set before database->Save at the end, which writes them out. Keys and
// layouts have to match what ReadDatabase expects.
int GZxSceneDoc::OnSaveDocument(UloDatabase* database) {
  if (GZxDocServices* services = GZxDocServices::Get()) services->WillBeAt(this, GetNewPathName());
  CArchive::Bytes bytes;
  CArchive archive(bytes);
  Serialize(archive);
  database->SetValue(kArchiveValue, Stored(bytes.data(), bytes.size()));
  CArchive::Bytes items;
  CArchive itemArchive(items);
  // Items are written one after another without a count; ReadClientItems goes on until no bytes
  // are left. With no items an empty value still replaces an earlier list.
  for (const auto& item : clientItems_) item->Write(itemArchive);
  database->SetValue(kItemsValue, Stored(items.data(), items.size()));
  // Written even when there is no subtype, so that one stored earlier does not survive its
  // removal.
  const std::array<std::uint8_t, 16> subType = subType_ ? subType_->GetCLSID().Bytes() : HWxGUID().Bytes();
  database->SetValue(kSubTypeValue, Stored(subType.data(), subType.size()));
  // The structure is stored as it lies in memory, so changing its members changes the file format.
  constexpr HWxVersionInfo version{GZxTranscriptMgr::kBuildNumber};
  database->SetValue(HWxVersionInfo::kStoredVersion,
                     Stored(reinterpret_cast<const std::uint8_t*>(&version), sizeof version));
  if (template_) {
    const std::array<std::uint8_t, 16> kind = template_->GetGuid().Bytes();
    database->SetValue(GZxDocTemplate::kStoredGuid, Stored(kind.data(), kind.size()));
  }
  saved_ = database->Save(GetNewPathName(), saveType_ == E_SaveCopyAs);
  return saved_.IsOk();
}

int GZxSceneDoc::SaveModified() {
  // Returning 1 lets the caller go on without a question; otherwise the prompter's answer is
  // passed through unchanged.
  if (!modified_ || quiet_) return 1;
  GZxPrompter* prompter = GZxPrompterMgr::Get()->GetPrompter(GZxPrompterMgr::E_SaveModified);
  return prompter->Prompt(HWxUtil::LoadHWxMessage(0xE04BF026, {title_}));
}

// Closing

int GZxSceneDoc::OnCloseDocument(UloDatabase*) {
  // The contents are cleared while the database still exists. Both calls do nothing without one,
  // so closing twice is harmless.
  DeleteContents();
  ReleaseDatabase();
  return 1;
}

void GZxSceneDoc::DeleteContents() {
  if (!database_) return;
  for (UloSegment* segment : database_->Segments()) {
    if (segment->IsLoaded()) database_->Clear(segment);
  }
}

// Undo

bool GZxSceneDoc::Undo() {
  if (!database_ || GZxRequestRun::IsRunning()) return false;
  // Step and databases are read before the undo, because afterwards the last step is an earlier
  // one. With steps 5, 6 and 7, this notes 7, and once undone the last is 6.
  const std::uint64_t step = database_->LastUndoStep();
  const std::vector<UloDatabase*> changed = database_->DatabasesOfLastStep();
  if (!UloTransaction::Undo(database_.get())) return false;
  StepChanged(step, changed, true);
  return true;
}

bool GZxSceneDoc::Redo() {
  if (!database_ || GZxRequestRun::IsRunning() || !UloTransaction::Redo(database_.get())) return false;
  // Here they are read afterwards, as the step just redone is the last one again.
  StepChanged(database_->LastUndoStep(), database_->DatabasesOfLastStep(), false);
  return true;
}

// A step may have changed several documents. Each is marked modified, in either direction, and
// refreshed, but the transcript gets a single line, for the document on which it was called.
void GZxSceneDoc::StepChanged(std::uint64_t step, const std::vector<UloDatabase*>& changed, bool undone) {
  for (UloDatabase* database : changed) {
    GZxSceneDoc* document = SVxUtil::GetDocManager()->DocumentOf(database);
    if (!document) continue;
    document->SetModifiedFlag(true);
    document->UpdateViews();
    const UloRef<LHxArrangement> browser = document->GetDefaultArrangement();
    const UloRef<LHxEntry> root = browser ? browser->RootEntry() : nullptr;
    if (!root) continue;
    root->SetModified();  // the rows hear nothing of what is taken back
    root->SetDescendentsModified();
  }
  SVxUtil::GetTranscriptMgr()->WriteUndo(this, step, undone);
}

// Embedded documents

void GZxSceneDoc::ReadClientItems(CArchive archive) {
  while (archive.UnreadBytes() > 0) {
    auto item = std::make_unique<GZxOleClientItem>(0, 0);
    // An item that cannot be read ends the reading, and those before it are kept.
    if (!item->Read(archive)) return;
    // Keeps the highest number seen: items 2, 5 and 3 leave 5, so the next one added is 6.
    lastClientItem_ = std::max(lastClientItem_, item->GetItemNumber());
    clientItems_.push_back(std::move(item));
  }
}

// Positions count from 1, and 0 ends the walk. With two items, 1 gives the first and becomes 2; 2
// gives the second and becomes 0. A position past the end gives null and is left as it is.
GZxOleClientItem* GZxSceneDoc::GetNextClientItem(Position& position) const {
  if (position == 0 || position > clientItems_.size()) return nullptr;
  GZxOleClientItem* item = clientItems_[position - 1].get();
  position = position < clientItems_.size() ? position + 1 : 0;
  return item;
}

GZxOleClientItem* GZxSceneDoc::GetCntrItem(int number) const {
  for (const auto& item : clientItems_) {
    if (item->GetItemNumber() == number) return item.get();
  }
  return nullptr;
}

GZxOleClientItem* GZxSceneDoc::AddClientItem(int type) {
  // The counter only rises, so the number of a deleted item is not given out again while the
  // document is open.
  GZxOleClientItem* item = clientItems_.emplace_back(std::make_unique<GZxOleClientItem>(++lastClientItem_, type)).get();
  SetModifiedFlag(true);
  UloNotifier::NotifyOf(GZxCntrItemEvent(&clientItemObservers_, GZxCntrItemEvent::E_Added, item), UloNotifier::kPost);
  return item;
}

GZxOleClientItem* GZxSceneDoc::AddHelpItem() {
  GZxOleClientItem* item = AddClientItem(GZxOleClientItem::E_Embedded);
  item->SetDisplayName(HWxUtil::LoadHWxMessage(0x604B3029), true);
  return item;
}

void GZxSceneDoc::ClientItemChanged(GZxOleClientItem* item) {
  SetModifiedFlag(true);
  UloNotifier::NotifyOf(GZxCntrItemEvent(&clientItemObservers_, GZxCntrItemEvent::E_Changed, item), UloNotifier::kPost);
}

void GZxSceneDoc::DeleteClientItem(GZxOleClientItem* item) {
  SetModifiedFlag(true);
  // Sent before the item is erased, because the event carries a pointer to it. The document owns
  // the item, so the caller's pointer is dead once this method returns.
  UloNotifier::NotifyOf(GZxCntrItemEvent(&clientItemObservers_, GZxCntrItemEvent::E_Deleted, item), UloNotifier::kPost);
  std::erase_if(clientItems_, [item](const auto& owned) { return owned.get() == item; });
}

// The place in the list is a member, so there can be only one walk at a time. At the end it gives
// null and stays there; a file added later is returned by the next call.
GZxRefdFile* GZxSceneDoc::NextRefdFile(bool first) {
  if (first) nextRefdFile_ = 0;
  return nextRefdFile_ < refdFiles_.size() ? refdFiles_[nextRefdFile_++].get() : nullptr;
}

void GZxSceneDoc::AddRefdFile(std::unique_ptr<GZxRefdFile> file) { refdFiles_.push_back(std::move(file)); }

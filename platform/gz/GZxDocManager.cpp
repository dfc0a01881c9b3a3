/*
 * Makes, opens, lends and closes documents. NewDocument and OpenDocument take an empty document
 * from a template, fill it, then let Present show it and Record note the request. Borrow stops
 * earlier: its document is read but gets neither frame nor record until OpenDocument finds it
 * again. A GZxLoan ties borrowers to a document and says whether the user has it open too; loans_
 * holds it weakly, so the borrowers decide how long it lasts. When a lent document is closed or
 * renamed, Lend reads its old file again for them.
 */
#include "gz/GZxDocManager.h"

#include "gz/GZxBorrowedDocument.h"
#include "gz/GZxIApplet.h"
#include "gz/GZxOpenDocumentRequest.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/GZxRequestRun.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/IFxTranscriptRegistrationUtil.h"
#include "gz/SVxApp.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxSwitched.h"
#include "hwx/HWxUtil.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloFile.h"
#include "ulo/UloInterfaceOf.h"

namespace {
constexpr HWxGUID kFeatureTemplate{L"{62FBB030-24C7-11D3-B78D-0060B0F159EF}"};

class GZxTranscriptRegistrationUtil final : public UloStaticInterfaceOf<IFxTranscriptRegistrationUtil> {
 public:
  GZxTranscriptRegistrationUtil() : UloStaticInterfaceOf(HWxGuidForIFxTranscriptRegistrationUtil()) {}
  void GiveGuid(const HWxGUID& guid) override { SVxUtil::GetDocManager()->SetNextGuid(guid); }
  // A null GUID ends the reservation: CreateNewDocument then leaves a new database the GUID it
  // has.
  void WithdrawGuid() override { SVxUtil::GetDocManager()->SetNextGuid({}); }
};
const GZxTranscriptRegistrationUtil registrationUtil;
}  // namespace

GZxDocManager::GZxDocManager() {
  // The part template has to stay first, because TemplateOfFile and AttachApplet take the front of
  // the list. The pointer stays valid while the vector grows, since the vector holds only the
  // owning pointers.
  GZxDocTemplate* part =
      templates_.emplace_back(std::make_unique<GZxDocTemplate>(kPartTemplate, L"Part", L".vqe")).get();
  templates_.push_back(std::make_unique<GZxDocTemplate>(kFeatureTemplate, L"Feature", L".vqe", part));
  templates_.push_back(std::make_unique<GZxDocTemplate>(kAssemblyTemplate, L"Assembly", L".vqa"));
}

GZxDocManager::~GZxDocManager() = default;

GZxDocTemplate* GZxDocManager::GetDocTemplate(const HWxGUID& guid) const {
  for (const auto& docTemplate : templates_) {
    if (docTemplate->GetGuid() == guid) return docTemplate.get();
  }
  return nullptr;
}

GZxDocTemplate* GZxDocManager::TemplateOfFile(const std::wstring& path) const {
  UloFile::Properties values;
  // A file whose values can't be read is no document, which is the only case that gives null.
  if (!UloFile::ReadValues(HWxPath::OnDisk(path).string(), values).IsOk()) return nullptr;
  auto stored = values.find(GZxDocTemplate::kStoredGuid);
  // Only a value of exactly 16 elements is taken for a GUID. A missing value, another size or a
  // GUID without a template all end at the part template below.
  if (stored != values.end() && stored->second.size() == 16) {
    std::array<std::uint8_t, 16> bytes;
    std::copy_n(reinterpret_cast<const std::uint8_t*>(stored->second.data()), bytes.size(), bytes.begin());
    if (GZxDocTemplate* docTemplate = GetDocTemplate(HWxGUID::FromBytes(bytes))) return docTemplate;
  }
  return templates_.front().get();
}

std::wstring GZxDocManager::GetDefaultTemplatePath(GZxDocTemplate* docTemplate, void*) const {
  // A path that was set wins even when it is empty; the bridge is asked only when none was set.
  auto chosen = defaultTemplates_.find(docTemplate);
  if (chosen != defaultTemplates_.end()) return chosen->second;
  GZxDocTemplateAppletBridge* bridge = docTemplate->GetBridge();
  return bridge ? bridge->GetDefaultTemplatePath() : std::wstring();
}

void GZxDocManager::SetDefaultTemplatePath(GZxDocTemplate* docTemplate, std::wstring path) {
  defaultTemplates_[docTemplate] = std::move(path);
}

GZxSceneDoc* GZxDocManager::NewDocument(GZxDocTemplate* docTemplate) {
  return docTemplate ? NewDocument(docTemplate, GetDefaultTemplatePath(docTemplate)) : nullptr;
}

GZxSceneDoc* GZxDocManager::NewDocument(GZxDocTemplate* docTemplate, const std::wstring& templatePath) {
  GZxSceneDoc* document = docTemplate->CreateNewDocument();
  if (!document || !FillNew(document, templatePath)) return nullptr;
  // The title uses the count before it is raised, and a document that failed to fill has already
  // returned, so it uses up no number.
  docTemplate->SetDefaultTitle(document);
  docTemplate->IncrementUntitledDocCount();
  document->ClearDocumentName();
  Present(document, !templatePath.empty());
  active_ = document;
  // A document that is made of nothing is recorded by its kind.
  if (!templatePath.empty()) Record(document, new GZxOpenDocumentRequest(templatePath, nullptr, true));
  return document;
}

void GZxDocManager::Record(GZxSceneDoc* document, GZxOpenDocumentRequest* opening) {
  // Holds the request before the early return. Inside a running request, nothing is recorded
  // separately.
  const SmartPtr<GZxNoTxnRequest> request = opening;
  if (GZxRequestRun::IsRunning()) return;
  HWxResult recorded = document->ProcessNoTxnRequest(request);
  // A failed recording is only reported; the document stays open.
  if (!recorded.IsOk()) recorded.PostResult();
}

bool GZxDocManager::FillNew(GZxSceneDoc* document, const std::wstring& templatePath) {
  SVxApp* app = SVxApp::Get();
  HWxSwitched opening([app] { return app->IsOpeningTemplate(); }, [app](bool on) { app->SetIsOpeningTemplate(on); },
                      !templatePath.empty());
  // Both calls answer 0 for failure. The document is then deleted here, so a caller must not touch
  // its pointer after false.
  if (templatePath.empty() ? document->OnNewDocument() : document->OnOpenDocument(templatePath.c_str())) return true;
  delete document;
  return false;
}

void GZxDocManager::Present(GZxSceneDoc* document, bool fromTemplate) {
  // The order matters: the template's follow-up comes before transacting starts, and the delayed
  // options come last, when the frame exists. A server gets no frame.
  if (fromTemplate) document->OnPostOpenTemplate();
  if (transactOpened_) document->StartTransacting();
  if (!HWxUtil::IsServer()) document->GetDocTemplate()->CreateNewFrame(document);
  document->HandleDelayedOpenOptions();
}

GZxSceneDoc* GZxDocManager::FindDocument(const std::wstring& path, bool) const {
  // Without this check an empty path would match an open document whose path name is empty.
  if (path.empty()) return nullptr;
  // The same name needs no look at the disk.
  for (const auto& [database, document] : documents_) {
    if (path == document->GetPathName()) return document;
  }
  // Only now are files compared, which finds a document whose path is spelled differently.
  for (const auto& [database, document] : documents_) {
    if (HWxPath::IsSameFile(path, document->GetPathName())) return document;
  }
  return nullptr;
}

GZxSceneDoc* GZxDocManager::Read(const std::wstring& path, std::unique_ptr<GZxOpenFileOptions> options) {
  GZxDocTemplate* docTemplate = TemplateOfFile(path);
  GZxSceneDoc* document = docTemplate ? docTemplate->CreateNewDocument() : nullptr;
  if (!document) return nullptr;
  // The options must be in place before the file is read.
  document->SetOpenFileOptions(std::move(options));
  if (document->OnOpenDocument(path.c_str()) != 0) return document;
  delete document;
  return nullptr;
}

GZxSceneDoc* GZxDocManager::OpenDocument(const std::wstring& path, std::unique_ptr<GZxOpenFileOptions> options) {
  const GZxOpenFileOptions* recordedOptions = options.get();
  GZxSceneDoc* document = FindDocument(path);
  const std::shared_ptr<GZxLoan> loan = LoanOf(document);
  // No loan means that only the user has it. A loan with isUsers false means that it was read for
  // borrowers, so it goes on to be presented and recorded like a newly opened one.
  if (document && (!loan || loan->isUsers)) return document;
  if (loan) loan->isUsers = true;
  if (!document) document = Read(path, std::move(options));
  if (!document) return nullptr;
  Present(document, false);
  // Unlike a new document, an opened one becomes active only when there is no active one.
  if (!active_) active_ = document;
  Record(document, new GZxOpenDocumentRequest(path, recordedOptions));
  return document;
}

std::shared_ptr<GZxLoan> GZxDocManager::Borrow(const std::wstring& path) {
  GZxSceneDoc* document = FindDocument(path);
  // Later borrowers share the first loan. An expired one counts as none, and its entry is replaced
  // below.
  if (std::shared_ptr<GZxLoan> loan = LoanOf(document)) return loan;
  const bool isUsers = document != nullptr;
  if (!document) document = ReadForOthers(path);
  if (!document) return nullptr;
  auto loan = std::make_shared<GZxLoan>(document, isUsers);
  loans_[document] = loan;
  return loan;
}

std::shared_ptr<GZxLoan> GZxDocManager::LoanOf(const GZxSceneDoc* document) const {
  const auto found = loans_.find(document);
  return found == loans_.end() ? nullptr : found->second.lock();
}

GZxSceneDoc* GZxDocManager::ReadForOthers(const std::wstring& path) {
  GZxSceneDoc* document = Read(path, nullptr);
  // Transacts like an opened document, but there is no frame and no record.
  if (document && transactOpened_) document->StartTransacting();
  return document;
}

bool GZxDocManager::CloseDocument(GZxSceneDoc* document) {
  if (document->SaveModified() == 0) return false;
  // Loan and path are taken while the document lives: its path goes with it, and DocumentGoes
  // erases the entry in loans_.
  const std::shared_ptr<GZxLoan> loan = LoanOf(document);
  const std::wstring path = document->GetPathName();
  document->OnCloseDocument(document->GetUloDb());
  delete document;
  if (loan) Lend(path, loan);
  return true;
}

// Whoever needs a document still has it as it is in its file when the user closes it or saves it under another name.
void GZxDocManager::Lend(const std::wstring& path, const std::shared_ptr<GZxLoan>& loan) {
  const HWxResultSuspendUserMessages quiet;
  // The fresh copy is not the user's, so a later OpenDocument will present it. If the file can't
  // be read, the loan is left with a null document and gets no entry.
  loan->isUsers = false;
  loan->document = ReadForOthers(path);
  if (loan->document) loans_[loan->document] = loan;
}

void GZxDocManager::DocumentMoves(const GZxSceneDoc* document, const std::wstring& from) {
  const std::shared_ptr<GZxLoan> loan = LoanOf(document);
  // The renamed document stays with the user and loses its loan, which moves to a new reading of
  // the old file.
  loans_.erase(document);
  if (loan) Lend(from, loan);
}

GZxSceneDoc* GZxDocManager::DocumentOf(const UloDatabase* database) const {
  auto found = documents_.find(database);
  return found == documents_.end() ? nullptr : found->second;
}

// The key is the database, so the document must have been given one before.
void GZxDocManager::DocumentComes(GZxSceneDoc* document) { documents_[document->GetUloDb()] = document; }

void GZxDocManager::DocumentGoes(GZxSceneDoc* document) {
  // Borrowers may outlive the document, so their loan must not keep its pointer. The entry in
  // documents_ goes separately, through DatabaseGoes.
  if (const std::shared_ptr<GZxLoan> loan = LoanOf(document)) loan->document = nullptr;
  loans_.erase(document);
  UnregisterDocumentOpen(document);
  if (active_ == document) active_ = nullptr;
}

bool GZxDocManager::AttachApplet(GZxIApplet* applet) {
  GZxDocTemplate* part = templates_.front().get();
  if (!applet->BindDocTemplate(part)) return false;
  // The bridge is looked up after binding, since the applet may install it there.
  if (GZxDocTemplateAppletBridge* bridge = part->GetBridge()) bridge->InitializeTemplate();
  return true;
}

void GZxDocManager::DetachApplet(GZxIApplet* applet) { applet->ReleaseDocTemplate(); }

// Keeps the earlier value, so nested objects work: the outer one saves true, the inner one false,
// and only the end of the outer one turns transacting on again. They must end in reverse order.
GZxDoNotTransactOpen::GZxDoNotTransactOpen()
    : before_(std::exchange(SVxUtil::GetDocManager()->transactOpened_, false)) {}

GZxDoNotTransactOpen::~GZxDoNotTransactOpen() { SVxUtil::GetDocManager()->transactOpened_ = before_; }

#include "Main/Document/KVxDocRequest.h"

#include "gz/GZxCompositChangeRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxIFxDocument.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/IFxTranscriptRegistrationUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloDatabase.h"

namespace {
constexpr HWxSource Fail{"Request/KVxDocRequest"};
const wchar_t* const kDbGuid = L"DbGuid";

// The next database that is made gets the GUID.
class WithDatabaseGuid {
 public:
  explicit WithDatabaseGuid(const std::optional<HWxGUID>& guid) {
    if (!guid) return;
    registration_ =
        Ulo::StaticInterfaceSet()->Find<IFxTranscriptRegistrationUtil>(HWxGuidForIFxTranscriptRegistrationUtil());
    if (registration_) registration_->GiveGuid(*guid);
  }
  ~WithDatabaseGuid() {
    if (registration_) registration_->WithdrawGuid();
  }
  WithDatabaseGuid(const WithDatabaseGuid&) = delete;
  WithDatabaseGuid& operator=(const WithDatabaseGuid&) = delete;

 private:
  IFxTranscriptRegistrationUtil* registration_ = nullptr;
};

SmartPtr<GZxCompositChangeRequest> Composite(uint32_t identity) {
  return new GZxGenericCompositeRequest(HWxStringResource(identity), UloDBCommandClassificationStates{1});
}
}  // namespace

KVxNewPartRequest::KVxNewPartRequest() : GZxNoTxnRequest(UloDBCommandClassificationStates{4}) {}

HWxStringResource KVxNewPartRequest::GetRequestIdentity() const { return HWxStringResource(0x604B5CF8); }

HWxResult KVxNewPartRequest::Script(GZxSceneDoc* document) {
  if (replayed_) return {};
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  std::wstring line = L"Set ActiveDocument = ";
  HWX_TRY(transcript.BeginAppRequest(line));
  HWX_TRY(transcript.PutAppRequestName(line, kName));
  HWX_TRY(transcript.PutGuid(line, kDbGuid, document->GetUloDb()->GetGuid()));
  HWX_TRY(transcript.EndAppRequest(line));
  return transcript.WriteLine(line);
}

HWxResult KVxNewPartRequest::InitFromTranscript(GZxSceneDoc*, const std::wstring& line) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  replayed_ = true;
  databaseGuid_.reset();
  if (!transcript.ArgumentExists(line, kDbGuid)) return {};
  HWxGUID guid;
  HWX_TRY(transcript.GetGuid(line, kDbGuid, guid));
  databaseGuid_ = guid;
  return {};
}

HWxResult KVxNewPartRequest::_Execute(GZxSceneDoc*) {
  if (!replayed_) return {};  // the document is there already
  WithDatabaseGuid same(databaseGuid_);
  GZxDocTemplate* parts = SVxUtil::GetDocTemplate(GZxDocManager::kPartTemplate, true);
  // Made of nothing, as it was: a document made of a template file has a line of its own.
  GZxSceneDoc* document = parts ? SVxUtil::GetDocManager()->NewDocument(parts, {}) : nullptr;
  if (!document) return Fail(0xE04B5DC0, 101);
  SVxUtil::GetTranscriptMgr()->DocumentReplayed(document);
  return {};
}

SmartPtr<GZxCompositChangeRequest> KVxCompositeRequests::CreateBodyPropCompositeRequest() {
  return Composite(0x604B5D72);
}
SmartPtr<GZxCompositChangeRequest> KVxCompositeRequests::CreateFeatPropCompositeRequest() {
  return Composite(0x604B5D28);
}
SmartPtr<GZxCompositChangeRequest> KVxCompositeRequests::CreateIsolateCompositeRequest() {
  return Composite(0x604B5D74);
}
SmartPtr<GZxCompositChangeRequest> KVxCompositeRequests::CreateStyleCompositeRequest() { return Composite(0x604B2915); }

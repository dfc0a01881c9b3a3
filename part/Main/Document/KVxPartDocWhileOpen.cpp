/*
 * Handles what reaches a part document while it is open: a coming replay, linked files that have
 * changed, and imported objects with sick bodies. Stale links are worked through one by one by
 * item number, and a member table among them is written to a spreadsheet and converted by a
 * request. Repair of an import starts only if the client context answers for it and the other edit
 * modes could be left.
 */
#include "Main/Document/KVxPartDoc.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "Main/EditModes/SurfaceRepairReq.h"
#include "gz/GZxEditContext.h"
#include "gz/SVxDocUtil.h"
#include "others/wv/WVxSVxClientContext.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxDeselTable.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxScenePath.h"
#include "ulo/UloNotifier.h"
#include "yl/RQxUVaryConvertToFactoryRequest.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/YLxUtil.h"

namespace {

// The members of a family follow the spreadsheet that they come from.
void ConvertMemberTable(KVxPartDoc* document) {
  const std::wstring path = YLxDeselTableUtil::GetTmpExcelFilePath(nullptr, nullptr);
  QNxDeselTable* table = YLxPartDeselUtil::FindDeselTable(document);
  if (!table || !table->WriteExcelFile(path)) return;
  // Set before the request, which may rely on it while it runs. Without a table, or when the file
  // could not be written, neither happens.
  table->SetNeedImportExcel(true);
  (void)document->ProcessChangeRequest(new RQxUVaryConvertToFactoryRequest(path, document->GetDesignUnit(), {}), false,
                                       false);
}

// Goes from the node to its feature, the result body and the attribute of that body. A step that
// is missing counts as not sick.
bool HasSickBody(const UloRef<QNxNode>& imported) {
  const UloRef<QNxBaseSolidCollector> holder(imported);
  const UloRef<QNxFeature> feature = holder ? holder->GetFeature() : UloRef<QNxFeature>(imported);
  const UloRef<QNxBody> body = feature ? feature->State<QNxBody>(QNxBase::kResult) : nullptr;
  const UloRef<QNxBodyInfoAttr> info = body ? body->FindAttribute<QNxBodyInfoAttr>() : nullptr;
  return info && info->IsSickBody();
}

// The path to what is edited, as the window shows it: in an assembly it has a longer way from the root.
TQxScenePath EditedPath(KVxPartDoc* document) {
  const GZxInPlaceEditServer* server = document->GetInPlaceEditServer();
  // Both tests are needed, as the server may be connected for another document. When this part is
  // edited in place the context of the active document gives the path; otherwise its own does, and
  // without a context the path stays empty.
  const bool isInPlace = server->IsConnectedTo() && server->GetInPlaceEditor()->GetServerDocument() == document;
  GZxSceneDoc* active = isInPlace ? SVxDocUtil::GetActiveDocument() : nullptr;
  TQxScenePath path;
  if (GZxEditContext* context = (active ? active : document)->GetEditContext()) context->FillTargetPath(path);
  return path;
}

}  // namespace

void KVxPartDoc::PrepareForReplay() {
  // Relies on a list with at least one entry, though that entry may be null.
  const UloRef<TQxGroupNode> above = NodesAbovePart().back();
  const UloRef<KVxPartNode> node = above ? above->FindChild<KVxPartNode>() : nullptr;
  if (node && !node->IsActive()) node->Activate();
}

void KVxPartDoc::OnHandleStaleLinks(std::vector<GZxLinkInfo*>* links) {
  for (const GZxLinkInfo* link : *links) {
    const int item = link->GetItemNumber();
    YLxLinkedParamUtil::Update(this, item, GetDesignUnit());
    YLxSketchUtil::MarkPictureAsEdited(this, item, GetDesignUnit());
    if (YLxDeselTableUtil::IsNeedUpdateTableAsLinkFile(this, item)) ConvertMemberTable(this);
    // Comes last and as kPost, so listeners find parameters, pictures and table already dealt with
    // for this item.
    UloNotifier::NotifyOf(QNxLinkFileUpdateEvent(GetPrimaryDesignUnit(), item, QNx::kLinkedFileChanged),
                          UloNotifier::kPost);
  }
}

// False means no collector or an edit mode that could not be left. True also covers an import with
// nothing to repair and a repair that was declined.
bool KVxPartDoc::AutoEnterIFO(const UloRef<QNxImportFileObjectCollector>& collector) {
  if (!collector) return false;
  if (std::ranges::none_of(collector->GetChildren(), HasSickBody)) return true;
  if (WVxSVxClientContext::Get()->Answer() != WVxSVxClientContext::E_EnterRepair) return true;
  // Modes are left only after the answer, so declining does not disturb the current edit.
  if (!PartDocExtra()->AskAndExitEditModes(this, false, false, false, 0).IsOk()) return false;
  EnableSketching(false);
  (void)ProcessChangeRequest(new KVxSurfaceRepairRequest(collector, EditedPath(this)), false, false);
  // Read after the request, which may not have turned the context on; the result is true even
  // then.
  KVxSurfaceRepairCtx* context = surfaceRepairCtx_.Get();
  if (IsOn(context)) context->SetNewIFOCreating(true);
  return true;
}

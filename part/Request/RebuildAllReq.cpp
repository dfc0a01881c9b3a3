#include "Request/RebuildAllReq.h"

#include <cstdlib>

#include "Main/Derived/KVxDerivedLink.h"
#include "Main/Document/KVxPartDoc.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxDerivedPartUtil.h"
#include "others/ufr/UFRx.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/HWxHospital.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxCommandCtx.h"
#include "yl/YLxRequestUtil.h"
#include "yl/YLxUtil.h"
#include "zo/handles/ZOxENTITY.h"

namespace {
// A sketch that was hidden before it was edited is hidden again.
void LeaveSketches(GZxSceneDoc* document) {
  if (auto* plane = dynamic_cast<NFxCommandCtx*>(document->GetCommandCtx(false))) {
    if (const UloRef<QNxPlanarSketch> sketch = plane->GetSketch(); sketch && plane->IsRolledBack()) {
      sketch->CleanReferenceGeometry();
      plane->Detach(!sketch->IsVisible());
    }
    if (plane->GetRigidSetInst()) plane->DetachRSInstance(true);
  }
  if (auto* space = dynamic_cast<H4xCommandCtx*>(document->GetCommandCtx3d(false))) {
    const UloRef<QNxSketch3d> sketch = space->GetSketch3d();
    if (sketch && space->IsRolledBack()) space->Detach(!sketch->IsVisible());
  }
}

// Has what could not be computed and was derived from another document take over the present state of that.
void OutdateSickDerived(GZxSceneDoc* document) {
  auto* derived = Ulo::StaticInterfaceSet()->Find<IFxDerivedPartUtil>(HWxGuidForIFxDerivedPartUtil());
  const UloRef<HWxHospital> hospital = document->GetHospital();
  if (!derived || !hospital) return;
  for (const UloRef<UloIDed>& patient : hospital->GetPatients()) {
    const UloRef<QNxNode> node(patient);
    const UloRef<QNxDerivedCollector> source = node ? derived->GetDerivedComponent(node) : nullptr;
    if (UloRef<QNxDerivedPart>(source) || UloRef<QNxDerivedAssembly>(source)) source->SetOutOfDate();
  }
}

bool DeletesBodies() {
  static const bool deletes = std::getenv("DeleteBodyOnUpdate") != nullptr;
  return deletes;
}
}  // namespace

void KVxRebuildAllRequest::GetOtherChangedDocuments(GZxSceneDoc* document, std::vector<GZxSceneDoc*>& documents) {
  const UFRxRep* own = document->GetUFRxRep();
  for (const UFRxRep* user : own ? own->GetInstancedReps() : std::vector<UFRxRep*>()) {
    const UFRxComponent* component = user->Component();
    if (!component || !component->Field(UFRxNotificationField::kShapeChangePending).CumulativeBool()) continue;
    if (GZxSceneDoc* other = component->SceneDoc()) documents.push_back(other);
  }
  YLxChildRequest::GetOtherChangedDocuments(document, documents);
}

HWxResult KVxRebuildAllRequest::_Execute(GZxSceneDoc* document) { return result_ = Rebuild(document); }

HWxResult KVxRebuildAllRequest::Rebuild(GZxSceneDoc* document) {
  const UloRef<QNxPart> part(component_);
  if (part) YLxFeatureDimUtil::DeleteFeatureDimNode(part);
  LeaveSketches(document);
  if (!component_) return HWxWarning(0xA04B5855);
  if (part) part->GetFragment()->ForceUpdateMapsAndSolvers();

  OutdateSickDerived(document);
  if (part) KVxDerivedLink::FollowAll(part);
  QNxNodeSet made;
  QNxComputeContext context(true);
  const UloRef<QNxRegisterTranscriptNodesCcAttribute> collect(
      Ulo::New<QNxRegisterTranscriptNodesCcAttribute>(Ulo::TransientSegment(), &made));
  context.AddAttribute(collect);
  const HWxResult result = component_->UpdateComponent(true, &context);
  if (part && DeletesBodies()) {
    for (const UloRef<QNxBody>& body : part->GetBodies()) body->SetModelerBody(ZOxBODY(), true);
  }
  if (!made.IsEmpty()) YLxRequestUtil::RegisterRefs({made.begin(), made.end()}, 0);
  Ulo::Delete(collect);
  return result;
}

HWxResult CERepaintBrowserRequest::_Execute(GZxSceneDoc* document) {
  if (auto* part = dynamic_cast<KVxPartDoc*>(document)) part->InitializeConstructionFolder();
  return {};
}

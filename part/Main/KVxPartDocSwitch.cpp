#include "Main/KVxBrowserSearch.h"
#include "Main/KVxFlatPatternMgrs.h"
#include "Main/KVxPartDoc.h"
#include "Main/KVxPartDocEx.h"
#include "Main/KVxPartRepresentationMgr.h"
#include "browser/KVxPartEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "hwx/HWxGuidForIFx.h"
#include "lh/KVxEntryManager.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "qn/QNxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "zo/UloKernelEntityContainer.h"
#include "zo/ZOxBrepComponent.h"

HWxResult KVxPartDoc::OnActivateSubType() {
  if (UloRef<KVxPartEntry> entry{KVx::RootEntry(this)}) {
    entry->Touch(GetEntryManager().Get(), KVxEntryBase::E_Own, nullptr);
  }
  return PartDocExtra()->OnActivateSubType(this);
}

bool KVxPartDoc::CreateUnInitializedFlatPatternBendOrderMgr() { return !bendOrders_.Make().IsNull(); }
bool KVxPartDoc::CreateUnInitializedFlatPatternOrientationMgr() { return !orientations_.Make().IsNull(); }
bool KVxPartDoc::CreateUnInitializedPartRepresentationMgr() { return !representations_.Make().IsNull(); }

bool KVxPartDoc::InitializePartRepresentationMgr() {
  UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  if (!manager || manager->NumRepresentations() > 0) return false;
  const HWxGUID guid(HWxGUID::E_New);
  UloRef<UloKernelEntityContainer> container(Ulo::New<UloKernelEntityContainer>(GetBREPSegment()));
  const UloRef<GZxDesignViewManager> designViews = designViewMgr_.Get();
  UloRef<KVxPartRepresentation> folded(Ulo::New<KVxPartPartRepresentation>(
      Ulo::SegmentOf(manager), guid, part_.Get(), brepComponent_.Get(), nullptr, container, GetEntryManager(),
      designViews, HWxGUID::FromName("KvBRepSegment"), HWxGUID::FromName("KvGraphicsSegment"), manager));
  manager->AddRepresentation(folded);
  manager->SetPrimaryRepresentationGUID(guid);
  manager->SetActiveRepresentationGUID(guid);
  if (!designViews) designViewMgr_.Set(GetDesignViewMgr());
  if (auto* util = Ulo::StaticInterfaceSet()->Find<IFxFlatPatternUtil>(HWxGuidForIFxFlatPatternUtil())) {
    util->DocumentChanged(this);
  }
  return true;
}

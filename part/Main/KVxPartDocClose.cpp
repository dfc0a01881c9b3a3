#include "Main/KVxComponentUpdateObserver.h"
#include "Main/KVxFlatPatternEditCtx.h"
#include "Main/KVxPartDoc.h"
#include "Main/KVxPartDocEx.h"
#include "Main/KVxSolidEditCtx.h"
#include "Main/KVxSurfaceRepairCtx.h"
#include "lh/LHxAbsPath.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "qn/QNxPart.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxComponentNode.h"
#include "yl/YLxCommandCtx.h"
#include "yl/YLxObservers.h"
#include "yl/YLxUtil.h"
#include "zo/TSWrapper.h"

// Ends what an undoable pointer holds.
template <class T>
static void Release(UloTransactedPtr<T>& pointer) {
  T* object = pointer.Take();
  if constexpr (std::is_base_of_v<UloIDed, T>) {
    Ulo::Delete(object);
  } else {
    Ulo::Destroy(object);
  }
}

void KVxPartDoc::RemoveAll() {
  PartDocExtra()->RemoveAll(this);
  Release(sketchCtx_);
  Release(sketch3dCtx_);
  Release(solidEditCtx_);
  Release(surfaceRepairCtx_);
  Release(tSplineCtx_);
  Release(flatPatternEditCtx_);
  Release(constructionEnvCtx_);
  Release(print3dCtx_);
}

int KVxPartDoc::OnCloseDocument(UloDatabase* database) {
  RemoveAll();
  Release(updateObserver_);
  Release(interfaceObserver_);
  SrvYLxBrowserFolderUtil::CleanupBrowserObservers(this);
  TSWrapper::CacheCurrentTSpline::DeleteTSplinesOnCloseDb(database);
  return YLxSceneDoc::OnCloseDocument(database) != 0;
}

void KVxPartDoc::DeleteContents() {
  for (GZxSegWrapper* segment : {&graphics_, &result_, &brep_, &rv_, &browser_, &app_, &designView_}) segment->Clear();
  for (GZxSegWrapper* segment : {&oyScene_, &oyData_}) {
    if (segment->DoesSegmentExist()) segment->Clear();
  }
  YLxSceneDoc::DeleteContents();
}

int KVxPartDoc::SaveModified() { return Is3DPrintDoc() ? 1 : YLxSceneDoc::SaveModified(); }

void KVxPartDoc::TranslateHierPath(const HWxHierPath& source, const std::type_info& sourceType, HWxHierPath& target,
                                   const std::type_info& targetType) {
  if (sourceType == typeid(TQxScenePath) && targetType == typeid(LHxAbsPath)) {
    auto* path = dynamic_cast<LHxAbsPath*>(&target);
    UloRef<LHxArrangement> arrangement = GetDefaultArrangement();
    if (path && arrangement) path->Push(arrangement->RootEntry());
  } else if (sourceType == typeid(LHxAbsPath) && targetType == typeid(TQxScenePath)) {
    auto* path = dynamic_cast<TQxScenePath*>(&target);
    if (!path) return;
    for (const UloRef<TQxGroupNode>& node : NodesAbovePart()) {
      if (node) path->Push(node);
    }
    auto node = TQxDataUtil::GetSceneTagMap()->GetScene<YLxComponentNode>(GetPart());
    if (node) path->Push(node);
  }
}

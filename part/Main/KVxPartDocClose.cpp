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

// The target when the paths are of these classes, and are said to be.
template <class Source, class Target>
static Target* Translates(const HWxHierPath& source, const std::type_info& sourceType, HWxHierPath& target,
                          const std::type_info& targetType) {
  const bool isSource = sourceType == typeid(Source) && dynamic_cast<const Source*>(&source);
  return isSource && targetType == typeid(Target) ? dynamic_cast<Target*>(&target) : nullptr;
}

void KVxPartDoc::TranslateHierPath(const HWxHierPath& source, const std::type_info& sourceType, HWxHierPath& target,
                                   const std::type_info& targetType) {
  if (auto* browser = Translates<TQxScenePath, LHxAbsPath>(source, sourceType, target, targetType)) {
    const UloRef<LHxArrangement> arrangement = GetDefaultArrangement();
    if (arrangement) browser->Push(arrangement->RootEntry());
  } else if (auto* scene = Translates<LHxAbsPath, TQxScenePath>(source, sourceType, target, targetType)) {
    for (const UloRef<TQxGroupNode>& node : NodesAbovePart()) {
      if (node) scene->Push(node);
    }
    const auto part = TQxDataUtil::GetSceneTagMap()->GetScene<YLxComponentNode>(GetPart());
    if (part) scene->Push(part);
  }
}

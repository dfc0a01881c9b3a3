#include "Main/KVxComponentUpdateObserver.h"
#include "Main/KVxPartDoc.h"
#include "Main/KVxPartDocEx.h"
#include "lh/LHxAbsPath.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "qn/QNxPart.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxComponentNode.h"
#include "yl/YLxObservers.h"
#include "yl/YLxUtil.h"
#include "zo/TSWrapper.h"

// The contexts themselves end with the document: an undo may bring them back, or the mode that one was in.
void KVxPartDoc::RemoveAll() {
  PartDocExtra()->RemoveAll(this);
  sketchCtx_.Clear();
  sketch3dCtx_.Clear();
  solidEditCtx_.Clear();
  surfaceRepairCtx_.Clear();
  tSplineCtx_.Clear();
  flatPatternEditCtx_.Clear();
  constructionEnvCtx_.Clear();
  print3dCtx_.Clear();
}

int KVxPartDoc::OnCloseDocument(UloDatabase* database) {
  RemoveAll();
  Ulo::Delete(updateObserver_.Take());
  Ulo::Destroy(interfaceObserver_.Take());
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

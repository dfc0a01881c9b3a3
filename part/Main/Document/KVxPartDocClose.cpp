/*
 * Takes a part document down: the edit contexts are let go first, then the observers are removed,
 * and the base class closes last. Emptying the segments is a separate step.
 */
#include "Main/Document/KVxComponentUpdateObserver.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Document/KVxPartDocEx.h"
#include "yl/YLxObservers.h"
#include "yl/YLxUtil.h"
#include "zo/handles/TSWrapper.h"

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
  // Take empties the slot, so EstablishObservers would make a new observer if it ran again.
  Ulo::Delete(updateObserver_.Take());
  Ulo::Destroy(interfaceObserver_.Take());
  SrvYLxBrowserFolderUtil::CleanupBrowserObservers(this);
  TSWrapper::CacheCurrentTSpline::DeleteTSplinesOnCloseDb(database);
  return YLxSceneDoc::OnCloseDocument(database) != 0;
}

void KVxPartDoc::DeleteContents() {
  for (GZxSegWrapper* segment : {&graphics_, &result_, &brep_, &rv_, &browser_, &app_, &designView_}) segment->Clear();
  // These two need not exist in a document, so they are asked before being cleared.
  for (GZxSegWrapper* segment : {&oyScene_, &oyData_}) {
    if (segment->DoesSegmentExist()) segment->Clear();
  }
  YLxSceneDoc::DeleteContents();
}

// A document with a 3D print context answers 1 without asking the base class.
int KVxPartDoc::SaveModified() { return Is3DPrintDoc() ? 1 : YLxSceneDoc::SaveModified(); }

#include "Main/KVxInit.h"
#include "Main/KVxPartDoc.h"
#include "Main/KVxQuickLookupTables.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "others/xt/XTxBodyManager.h"
#include "qn/QNxPart.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"

static constexpr uint32_t absentSegment = 0xE04BA280;

int KVxPartDoc::OnOpenDocument(const wchar_t* path) { return YLxSceneDoc::OnOpenDocument(path) != 0; }

bool KVxPartDoc::Resolve() {
  HWxResultMessageParent messages;
  if (SVxDocUtil::PreOpen(GetUloDb(), rv_.GetName()) == absentSegment) return false;
  if (HWxResult result = SVxDocUtil::PreOpen(GetUloDb(), result_.GetName()); result == absentSegment) {
    if (!result_.Create(0).IsOk()) return false;
    bodyManager_.Make();
    messages.AbortMessages();
  } else if (!result.IsOk()) {
    return false;
  }
  if (SVxDocUtil::PreOpen(GetUloDb(), designView_.GetName()) == absentSegment) {
    if (!designView_.Create(0).IsOk()) return false;
    messages.AbortMessages();
  }
  for (GZxSegWrapper* segment : {&graphics_, &result_, &brep_, &rv_, &browser_, &app_, &designView_}) {
    if (!segment->Open()) return false;
  }
  Ulo::New<QuickLookupTablesInitializer>(brep_.Segment())->Attach(brep_.Segment());
  return true;
}

bool KVxPartDoc::InitializeOnOpen(GZxOpenFileOptions* options) {
  HWxResultMessageParent messages;
  sketching_ = false;
  KVxInit::ObserveContainerItems(this);
  KVxInit::CompleteDocument(this, dynamic_cast<GZxPartAssemblyFileOptions*>(options));
  return true;
}

void KVxPartDoc::StoreDelayedOpenOptions(const std::wstring& designView) {
  SetFlag(E_DelayedOpenOptions);
  if (!designView.empty()) delayedDesignView_ = designView;
}

void KVxPartDoc::HandleDelayedOpenOptions() {
  if (!IsFlagOn(E_DelayedOpenOptions)) return;
  KVxInit::ApplyDelayedDesignView(this, delayedDesignView_);
  ClearDelayedOpenOptions();
}

void KVxPartDoc::ClearDelayedOpenOptions() {
  UnsetFlag(E_DelayedOpenOptions);
  delayedDesignView_.clear();
}

void KVxPartDoc::MigrateBrowserRoot() {
  UloRef<LHxArrangement> arrangement = GetDefaultArrangement();
  rootPartEntry_.Declare(arrangement ? arrangement->RootEntry() : UloRef<LHxEntry>());
}

void KVxPartDoc::MigrateRootPartNode() {
  rootPartNode_.Declare(TQxDataUtil::GetSceneTagMap()->GetScene<YLxComponentNode>(part_.Get()));
}

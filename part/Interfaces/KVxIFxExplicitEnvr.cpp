/*
 * Gives access to the explicit environment of a part document, mostly by passing calls straight
 * on. Three methods do work of their own: one makes a folder entry for construction geometry in
 * the browser, and two take a multi-body node off its collector and put it back. Those two belong
 * together, as the node that the first hands out is what the second needs.
 */
#include "Interfaces/KVxIFxExplicitEnvr.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "browser/model/KVxFolderEntry.h"
#include "browser/model/KVxPartEntry.h"
#include "lh/YLxEntries.h"
#include "others/ev/EVxNodes.h"
#include "tq/TQxSceneTagMap.h"

bool KVxIFxExplicitEnvr::IsExplicitEnvrInited() { return document_->IsExplicitEnvrInited(); }
bool KVxIFxExplicitEnvr::InitializeExplicitEnvr() { return document_->InitializeExplicitEnvr(); }
void KVxIFxExplicitEnvr::InitializeConstructionFolder() { return document_->InitializeConstructionFolder(); }
UloSegment* KVxIFxExplicitEnvr::GetExplicitEnvrDataSeg() { return document_->GetExplicitEnvrDataSeg(); }
UloSegment* KVxIFxExplicitEnvr::GetExplicitEnvrSceneSeg() { return document_->GetExplicitEnvrSceneSeg(); }
UloRef<OYxCollector> KVxIFxExplicitEnvr::GetExplicitEnvrDataSegRoot() {
  return document_->GetExplicitEnvrDataSegRoot();
}
UloRef<OYxDataAnalyst> KVxIFxExplicitEnvr::GetOYDataSegDataAnalystRoot() {
  return document_->GetOYDataSegDataAnalystRoot();
}
UloRef<TQxGroupNode> KVxIFxExplicitEnvr::GetExplicitEnvrSceneSegRoot() {
  return document_->GetExplicitEnvrSceneSegRoot();
}
UloRef<EVxInstanceNode> KVxIFxExplicitEnvr::GetExplicitEnvrInstanceNode() {
  return document_->GetExplicitEnvrInstanceNode();
}
// The result is true in every case and tells nothing about whether there was an environment to
// delete.
bool KVxIFxExplicitEnvr::DeleteExplicitEnvr() {
  document_->DeleteExplicitEnvr();
  return true;
}
YLxCommandCtx* KVxIFxExplicitEnvr::GetConstructionEnvCtx(bool create) {
  return document_->GetConstructionEnvCtx(create);
}

// Needs a parent and at least one entry that is a folder or a folded part; otherwise it returns
// false and leaves folder as it was.
bool KVxIFxExplicitEnvr::CreateConstructionFolderEntry(const UloRef<LHxEntry>& parent,
                                                       const std::vector<UloRef<LHxEntry>>& entries,
                                                       const std::wstring& label, const UloRef<TQxSceneNode>& subject,
                                                       UloRef<LHxEntry>& folder) {
  // The first match wins: of a sketch, folder A and folder B, the new entry is placed by A.
  const auto anchor = std::ranges::find_if(entries, [](const UloRef<LHxEntry>& entry) {
    const UloRef<KVxPartEntry> part(entry);
    return UloRef<KVxFolderEntry>(entry) || (part && part->IsFolded());
  });
  if (!parent || anchor == entries.end()) return false;
  // The entry is made in the segment of its parent, so that both are stored together.
  folder = Ulo::New<YLxConstructionFolderEntry>(Ulo::SegmentOf(parent), label, parent, nullptr, *anchor, subject);
  return true;
}

// On success node is a plain pointer that keeps nothing alive; the caller passes it to
// InitializeMultiBodyNode with the collector. On failure node is not touched, so set it to null
// before the call.
bool KVxIFxExplicitEnvr::TerminateMultiBodyNode(const UloRef<OYxCollector>& collector, EVxMultiBodyNode*& node) {
  const auto shown = TQxDataUtil::GetSceneTagMap()->GetScene<EVxMultiBodyNode>(collector);
  if (!shown) return false;
  shown->OnTerminate();
  node = shown.Get();
  return true;
}
bool KVxIFxExplicitEnvr::InitializeMultiBodyNode(const UloRef<OYxCollector>& collector, EVxMultiBodyNode* node) {
  // A pointer left null by a failed TerminateMultiBodyNode ends here with false.
  if (!collector || !node) return false;
  node->OnInitialize(collector);
  return true;
}

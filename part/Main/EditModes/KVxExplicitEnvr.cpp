/*
 * Builds and looks after the construction environment of a part document, which has a data side
 * (collector and analyst), a scene side (group and instance node) and a browser side (folder and
 * buckets). InitializeExplicitEnvr makes whatever is missing of the three, in that order, because
 * the scene nodes need the collector and the folder needs the instance node. Groups added later
 * share the one instance node and get a bucket each. The browser folder can be deleted and built
 * again while the segments stay.
 */
#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Segments/KVxSegmentTypes.h"
#include "gz/GZxEditContext.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxStringResource.h"
#include "others/ev/EVxEntries.h"
#include "others/ev/EVxNodes.h"
#include "others/ifx/IFxExplicitEnvr.h"
#include "others/oq/OQxAssmNode.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"

namespace {

// The scene node of the folded part, which has the construction environment and need not be shown.
UloRef<KVxPartNode> PartNode(KVxPartDoc* document) {
  return TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(document->GetPrimaryPart());
}

// Shows the environment whatever else the scene hides.
void ShowAt(const TQxScenePath& path, const UloRef<TQxGroupNode>& root, UloSegment* segment) {
  const UloRef<EVxVisibilityAttr> visible(Ulo::New<EVxVisibilityAttr>(segment, TQxAttributePriority(2), true));
  visible->SetDocSpecific(true);
  visible->SetPendingPath(path);
  root->MakeAttributeStack()->Push(visible);
}

// The same in the scene of the assembly in which the part is edited in place.
void ShowInAssembly(KVxPartDoc* document, const UloRef<EVxInstanceNode>& instance) {
  GZxSceneDoc* outer = SVxDocUtil::GetEditingDocument(document);
  // When the document is edited on its own, the editing document is the document itself, and there
  // is no outer scene to change.
  GZxEditContext* edited = outer != document ? outer->GetEditContext() : nullptr;
  TQxScenePath path;
  if (!edited || !edited->FillTargetPath(path)) return;
  const UloRef<OQxAssmNode> root(path.Root());
  const UloRef<TQxAttributeStack> stack = root ? root->GetAttributeStack() : nullptr;
  // A visibility attribute already on the stack ends the call, so repeated calls don't pile them
  // up.
  if (!stack || stack->Find<EVxVisibilityAttr>()) return;
  // The attribute sits on the root, so its path has to start below the root before the instance is
  // appended.
  path.MakeRelativeTo(root);
  path.Push(instance);
  ShowAt(path, root, Ulo::TransientSegment(1));
}

// Puts the bodies of the collector in a group that hangs below an instance node of the part node.
// The group is reached through the instance, and the caller keeps it as the root to which further
// body nodes are added.
UloRef<EVxInstanceNode> MakeSceneNodes(KVxPartDoc* document, const UloRef<TQxGroupNode>& root, UloSegment* segment,
                                       const UloRef<OYxCollector>& collector) {
  const UloRef<KVxPartNode> partNode = PartNode(document);
  const UloRef<TQxGroupNode> group(Ulo::New<TQxGroupNode>(segment));
  TQx::MakeChild<EVxMultiBodyNode>(group, partNode, collector);
  const auto instance = TQx::MakeChild<EVxInstanceNode>(partNode, partNode, group, collector);
  ShowAt(TQxScenePath({partNode, instance}), root, Ulo::SegmentOf(partNode));
  ShowInAssembly(document, instance);
  // The colour of the part is not that of the environment.
  const UloRef<KVxPartDrawAttr> colour = partNode->MakeAttributeStack()->Find<KVxPartDrawAttr>();
  // Excepting the path of the instance keeps the part's colour from reaching the construction
  // bodies.
  if (colour) colour->AddExceptionPath(TQxScenePath({instance}));
  return instance;
}

// The label is given to the bucket and to the collector alike; RenameBucket has to change both for
// the same reason.
void AddBucket(const UloRef<LHxEntry>& folder, const UloRef<OYxCollector>& collector, const std::wstring& label,
               const UloRef<EVxInstanceNode>& instance) {
  const UloRef<YLxBucketEntry> bucket(
      Ulo::New<YLxBucketEntry>(Ulo::SegmentOf(folder), label, folder, collector, nullptr, instance, false));
  collector->SetBrowserLabel(label);
  EVxSubGroupEntry::AddGroups(bucket);
}

UloRef<YLxConstructionFolderEntry> ConstructionFolder(KVxPartDoc* document) {
  return KVx::FirstOf<YLxConstructionFolderEntry>(KVx::Children(document, KVx::RootEntry(document)));
}

void RenameBucket(KVxPartDoc* document, const UloRef<OYxCollector>& collector, const std::wstring& name) {
  collector->SetBrowserLabel(name);
  for (const UloRef<LHxEntry>& entry : KVx::Children(document, ConstructionFolder(document))) {
    const UloRef<YLxBucketEntry> bucket(entry);
    if (bucket && bucket->GetCollector() == collector) bucket->Text(name);
  }
}

}  // namespace

// May be called again at any time: each step first looks at what exists. False means that there is
// no part node or that a segment could not be created. A segment made before such a failure is
// found and used by the next call.
bool KVxPartDoc::InitializeExplicitEnvr() {
  KVx::AddExplicitEnvrStates();
  // Tested before the segments are created, so a document without a part node gets none.
  if (!PartNode(this)) return false;
  // One that could only be made in part is completed.
  for (GZxSegWrapper* segment : {&oyScene_, &oyData_}) {
    if (!segment->DoesSegmentExist() && !segment->Create(0).IsOk()) return false;
  }
  const UloRef<EVxInstanceNode> shown = GetExplicitEnvrInstanceNode();
  // An instance node whose collector is gone counts as missing, and so does one without a stored
  // scene root. Either way the nodes are made anew.
  const bool hasNodes = oySceneRoot_.Get() && shown && shown->GetObject();
  // Taken before anything is made; afterwards the test would always hold and the new references
  // would not be registered.
  const bool isComplete = collector_.Get() && hasNodes;
  if (!collector_.Get()) {
    const UloRef<OYxCollector> collector = collector_.Make(true);
    analyst_.Make(collector->GetPartition())->CreateObserver(collector);
  }
  if (!hasNodes) {
    if (shown) Ulo::Delete(shown);  // its collector was deleted
    oySceneRoot_.Set(
        MakeSceneNodes(this, sceneRoot_.Get(), GetExplicitEnvrSceneSeg(), collector_.Get())->GetOYRootNode());
  }
  if (!isComplete) KVxInit::RegisterExplicitEnvrRefs(this);
  InitializeConstructionFolder();
  return true;
}

// Does nothing when the folder exists already, so InitializeExplicitEnvr can call it each time. It
// also brings the folder back after DeleteExplicitEnvr, around the collector of the instance node.
void KVxPartDoc::InitializeConstructionFolder() {
  const UloRef<EVxInstanceNode> instance = GetExplicitEnvrInstanceNode();
  const UloRef<LHxEntry> root = KVx::RootEntry(this);
  if (!instance || !root || IsCEDataAvailable()) return;
  auto* environment = FindInterface<IFxExplicitEnvr>(Interfaces(), HWxGuidForIFxExplicitEnvr());
  UloRef<LHxEntry> folder;
  if (!environment || !environment->CreateConstructionFolderEntry(
                          root, KVx::Children(this, root), HWxUtil::LoadHWxMessage(0x604B3082), instance, folder)) {
    return;
  }
  AddBucket(folder, instance->GetObject(), HWxUtil::LoadHWxMessage(0x604B3083), instance);
}

// Returns the collector for a new group, or null when the environment can't be set up. The first
// collector, made with the environment, is handed out again while it is empty instead of leaving
// an unused group in the browser.
UloRef<OYxCollector> KVxPartDoc::AddConstructionGroup(const std::wstring& name) {
  // Asked before the initialization, which creates the folder and would make the answer false
  // every time.
  const bool isNew = !IsCEDataAvailable();
  if (!InitializeExplicitEnvr()) return {};
  const UloRef<OYxCollector> first = collector_.Get();
  // With an empty first collector, the name "Ribs" renames it if the folder has just been made,
  // but adds a second group if the folder was there before. An empty name gets the first collector
  // in both cases.
  if (first->IsCollectorEmpty() && (isNew || name.empty())) {
    if (!name.empty()) RenameBucket(this, first, name);
    return first;
  }
  const UloRef<OYxCollector> group(Ulo::New<OYxCollector>(GetExplicitEnvrDataSeg(), true));
  // The node is in the scene before the collectors are counted for the label. If the count is 2,
  // an unnamed group gets the loaded text followed by " 2".
  TQx::MakeChild<EVxMultiBodyNode>(GetExplicitEnvrSceneSegRoot(), PartNode(this), group);
  std::vector<UloRef<OYxCollector>> all;
  const UloRef<EVxInstanceNode> instance = GetExplicitEnvrInstanceNode();
  instance->GetCollectors(all);
  const std::wstring label = HWxUtil::LoadHWxMessage(0x604B3083) + L" " + std::to_wstring(all.size());
  AddBucket(ConstructionFolder(this), group, name.empty() ? label : name, instance);
  return group;
}

// Takes the construction folder out of the browser; a missing folder counts as success. The
// segments are not dropped here, so IsExplicitEnvrInited keeps its answer while IsCEDataAvailable
// turns false.
bool KVxPartDoc::DeleteExplicitEnvr() {
  const UloRef<YLxConstructionFolderEntry> folder = ConstructionFolder(this);
  if (!folder) return true;
  // Collected before the folder is detached and deleted, since the children are looked up through
  // it.
  KVx::Entries buckets = KVx::Children(this, folder);
  // Entries of the folder that are no buckets are left out of the deletion below.
  std::erase_if(buckets, [](const UloRef<LHxEntry>& entry) { return !UloRef<YLxBucketEntry>(entry); });
  for (const UloRef<LHxEntry>& bucket : buckets) {
    // The entries inside a bucket go first, while the bucket can still list them.
    for (const UloRef<LHxEntry>& entry : KVx::Children(this, bucket)) Ulo::Delete(entry);
  }
  KVx::RootEntry(this)->RemoveChild(folder);
  for (const UloRef<LHxEntry>& bucket : buckets) Ulo::Delete(bucket);
  Ulo::Delete(folder);
  return true;
}

bool KVxPartDoc::IsExplicitEnvrInited() { return oyScene_.DoesSegmentExist(); }
bool KVxPartDoc::IsCEDataAvailable() { return !ConstructionFolder(this).IsNull(); }

void KVxPartDoc::NotifyExplicitEnvrOfTranslation() {
  if (UloRef<OYxCollector> collector = collector_.Get()) collector->NotifyBeginningOfTranslation();
}

UloRef<OYxCollector> KVxPartDoc::GetExplicitEnvrDataSegRoot() { return collector_.Get(); }
UloRef<OYxDataAnalyst> KVxPartDoc::GetOYDataSegDataAnalystRoot() { return analyst_.Get(); }
UloRef<TQxGroupNode> KVxPartDoc::GetExplicitEnvrSceneSegRoot() { return oySceneRoot_.Get(); }
UloRef<EVxInstanceNode> KVxPartDoc::GetExplicitEnvrInstanceNode() {
  const UloRef<KVxPartNode> partNode = PartNode(this);
  return partNode ? partNode->GetOYInstanceNode() : nullptr;
}

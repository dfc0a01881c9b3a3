/*
 * Switches a part document between its representations, such as the folded part and the flat
 * pattern, and sets up the managers for representations, bend orders and orientations. Each
 * manager is made empty first and filled by its Initialize method, which refuses one that has
 * content. A switch exchanges the part nodes under the scene root, then points the document, the
 * manager, the part interface and the observer to the new part. Until the representation manager
 * is filled, no switch succeeds.
 */
#include "Main/Document/KVxComponentUpdateObserver.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/Representations/KVxFlatPatternMgrs.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "gz/GZxDesignViewManager.h"
#include "lh/KVxEntryManager.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxIFxPart.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloDatabase.h"
#include "yl/YLxUtil.h"
#include "yl/feature/CreateBodyUtil.h"
#include "zo/handles/UloKernelEntityContainer.h"
#include "zo/handles/ZOxBrepComponent.h"

// The node of a part that is shown for the first time may not know it yet.
static void Prepare(const KVxPartRepresentation& representation) {
  const UloRef<KVxPartNode> node = representation.GetPartNode();
  const UloRef<QNxPart> part = representation.GetPart();
  if (!node->GetLogicalComponent()) {
    node->OnInitialize(part);
    node->Invalidate(false, 6);
  }
  // PointCentreTo needs this node, so Prepare has to run before it. The test keeps a later switch
  // from adding a second one.
  if (!node->GetCOGNode()) {
    const UloRef<YLxCOGNode> centre(Ulo::New<YLxCOGNode>(representation.GetGraphicsSegment(), part));
    if (centre) node->AddChild(centre);
  }
  // The returned nodes are not used here, and null bodies are passed over.
  for (const UloRef<QNxBody>& body : part->GetBodies()) {
    if (!body->IsNull()) CreateBodyUtil::GetBodyNode(part, body);
  }
}

// Has the mark of the centre of gravity point to a node: it holds for one.
static void PointCentreTo(const UloRef<TQxGroupNode>& sceneRoot, const UloRef<KVxPartNode>& node) {
  const UloRef<YLxCOGNode> centre = node->GetCOGNode();
  const UloRef<TQxAttributeStack> stack = sceneRoot->GetAttributeStack();
  const UloRef<YLxCOGAttribute> attribute = stack ? stack->Find<YLxCOGAttribute>() : nullptr;
  // The attribute sits on the scene root, which all representations share. Without a new path it
  // would still lead through the node that the switch has just removed.
  if (centre && attribute) attribute->SetPendingPath(TQxScenePath({node, centre}));
}

bool KVxPartDoc::SwitchActiveRepresentation(const HWxGUID& guid) {
  const UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  // The checks down to the node test come before the first change, so a false result leaves scene
  // and part as they were. A representation that is already active counts as success and nothing
  // is done.
  if (!manager || manager->NumRepresentations() == 0) return false;
  if (manager->GetActiveRepresentationGUID() == guid) return true;
  const UloRef<KVxPartRepresentation> before = manager->GetActiveRepresentation();
  const UloRef<KVxPartRepresentation> now = manager->GetRepresentation(guid);
  if (!before || !now || !now->GetPartNode()) return false;

  // Gives a representation without a node the root part node, so that there is something to remove
  // now and a node to find when switching back, which fails without one.
  if (!before->GetPartNode()) before->SetPartNode(GetRootPartNode());
  const UloRef<TQxGroupNode> sceneRoot = sceneRoot_.Get();
  sceneRoot->RemoveChild(before->GetPartNode());
  sceneRoot->AddChild(now->GetPartNode());
  Prepare(*now);
  PointCentreTo(sceneRoot, now->GetPartNode());

  // Part and GUID change before the two callbacks, so both find the document on the new
  // representation. The part interface still holds the old part during OnDeactivate and has the
  // new one by OnActivate.
  part_.Set(now->GetPart());
  manager->SetActiveRepresentationGUID(guid);
  before->OnDeactivate();
  auto* part = FindInterface<IFxPart>(GZx::InterfaceSet(this), HWxGuidForIFxPart());
  if (part) part->SetPart(now->GetPart());
  now->OnActivate();
  if (KVxComponentUpdateObserver* observer = updateObserver_.Get()) observer->Observe(now->GetPart());
  SrvYLxBrowserFolderUtil::ResetBrowserObservers(now->GetPart(), before->GetPart());
  return true;
}

// Also true when the primary representation is active already.
bool KVxPartDoc::SwitchToPrimaryRepresentation() {
  const UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  return manager && manager->NumRepresentations() > 0 &&
         SwitchActiveRepresentation(manager->GetPrimaryRepresentationGUID());
}

bool KVxPartDoc::CreateUnInitializedFlatPatternBendOrderMgr() { return !bendOrders_.Make().IsNull(); }
bool KVxPartDoc::CreateUnInitializedFlatPatternOrientationMgr() { return !orientations_.Make().IsNull(); }
bool KVxPartDoc::CreateUnInitializedPartRepresentationMgr() { return !representations_.Make().IsNull(); }

// The kernel flat pattern that the node is, else the first of the part.
static UloRef<DYxVQKFlatPattern> FlatPatternOf(const UloRef<QNxNode>& node, const UloRef<QNxPart>& part) {
  // The conversion yields null for a node of another kind, so the caller may pass such a node or
  // null and the nodes of the part are searched in order.
  if (UloRef<DYxVQKFlatPattern> flatPattern{node}) return flatPattern;
  for (const UloRef<QNxNode>& one : part ? part->GetFragment()->GetNodes() : QNxNodes()) {
    if (UloRef<DYxVQKFlatPattern> flatPattern{one}) return flatPattern;
  }
  return {};
}

// Gives an empty manager what an older part kept in its data model.
template <class Manager>
static bool Initialize(const UloRef<Manager>& manager, const UloRef<QNxNode>& node, const UloRef<QNxPart>& part) {
  // False means that there was no manager or that it was filled before. True does not promise
  // content: without a flat pattern the manager stays empty, and a later call tries again.
  if (!manager || manager->Count() > 0) return false;
  if (UloRef<DYxVQKFlatPattern> found = FlatPatternOf(node, part)) {
    manager->InitFromPartDataAndMigrateDataModel(found);
  }
  return true;
}
bool KVxPartDoc::InitializeFlatPatternBendOrderMgr(const UloRef<QNxNode>& node) {
  return Initialize(GetFlatPatternBendOrderManager(), node, GetPrimaryPart());
}
bool KVxPartDoc::InitializeFlatPatternOrientationMgr(const UloRef<QNxNode>& node) {
  return Initialize(GetFlatPatternOrientationManager(), node, GetPrimaryPart());
}

bool KVxPartDoc::InitializePartRepresentationMgr() {
  UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  if (!manager || manager->NumRepresentations() > 0) return false;
  const HWxGUID guid = GetUloDb()->GetGuid();  // a replay, which gives it to the document again, finds it by this
  UloRef<UloKernelEntityContainer> container(Ulo::New<UloKernelEntityContainer>(GetBREPSegment()));
  const UloRef<GZxDesignViewManager> designViews = designViewMgr_.Get();
  // Wraps the part and the BREP component that the document already has as its first
  // representation, which becomes both primary and active.
  UloRef<KVxPartRepresentation> folded(Ulo::New<KVxPartPartRepresentation>(
      Ulo::SegmentOf(manager), guid, part_.Get(), brepComponent_.Get(), nullptr, container, GetEntryManager(),
      designViews, HWxGUID::FromName("KvBRepSegment"), HWxGUID::FromName("KvGraphicsSegment"), manager));
  manager->AddRepresentation(folded);
  manager->SetPrimaryRepresentationGUID(guid);
  manager->SetActiveRepresentationGUID(guid);
  if (!designViews) designViewMgr_.Set(GetDesignViewMgr());
  // Told last, so that it finds the manager filled and its active representation set.
  if (auto* util = Ulo::StaticInterfaceSet()->Find<IFxFlatPatternUtil>(HWxGuidForIFxFlatPatternUtil())) {
    util->DocumentChanged(this);
  }
  return true;
}

/*
 * Builds up a part document's origin, first sketch, browser folders, component interfaces, body
 * container and design view. Later steps look up what earlier ones left in the document: the first
 * sketch needs the base planes of the origin, and the body folders are placed after the origin
 * folder's entry. CompleteDocument adds what a document still lacks and stores the name of a
 * design view for later, and ApplyDelayedDesignView turns a requested name into an active view. A
 * step that doesn't find the entry or manager it builds on mostly returns without a change.
 */
#include "Main/Document/KVxInit.h"

#include <array>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxCntrItemObserver.h"
#include "Main/Document/KVxPartDoc.h"
#include "browser/model/KVxBodyEntry.h"
#include "browser/model/KVxFolderEntry.h"
#include "browser/model/KVxPartEntry.h"
#include "browser/model/KVxViewRepEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxMaterialStyle.h"
#include "gz/GZxOleClientItem.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxStringResource.h"
#include "lh/KVxEntryManager.h"
#include "lh/YLxEntries.h"
#include "others/ev/EVxNodes.h"
#include "others/ifx/IFxBody.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "others/xj/XJxBOM.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/part/QNxIFxObjects.h"
#include "qn/part/QNxUsePrimaryPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "tq/YLxSceneNodeUtil.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloNotifier.h"
#include "yl/YLxRequestUtil.h"
#include "yl/YLxUtil.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "yl/feature/QNxUseEdgeReq.h"
#include "zo/handles/UloKernelEntityContainer.h"

namespace {

// Labels of the origin's features in the order of their making, and of its folder.
const std::array<std::wstring, 8>& OriginLabels() {
  // Loaded once, on the first call, and kept from then on. The order of the ids matters and not
  // their values: the first seven belong to the features by index, and the last one is the
  // folder's.
  static const std::array<std::wstring, 8> labels = [] {
    std::array<std::wstring, 8> texts;
    constexpr uint32_t ids[] = {0x604B2CEF, 0x604B2CF0, 0x604B2CEE, 0x604B2CF1,
                                0x604B2CF2, 0x604B2CF3, 0x604B2CF4, 0x604B601C};
    for (size_t i = 0; i < texts.size(); ++i) texts[i] = HWxUtil::LoadHWxMessage(ids[i]);
    return texts;
  }();
  return labels;
}

template <class SceneNode>
void Hide(const UloRef<QNxNode>& feature) {
  YLxSceneNodeUtil::MakeNodeUserInvisible(TQxDataUtil::GetSceneTagMap()->GetScene<SceneNode>(feature));
}

void FinishOriginFeature(const UloRef<QNxNode>& feature, const std::wstring& label) {
  feature->SetBrowserLabel(label);
  // The nodes arrive as plain QNxNode, so their kind is found by casting. Each plane, axis or
  // point is marked as a work feature and its scene node hidden; a node of another kind gets just
  // its label.
  if (auto plane = UloRef<QNxPlane>(feature)) {
    plane->MarkAsWorkPlane(true, nullptr);
    Hide<YLxWorkplaneNode>(feature);
  } else if (auto axis = UloRef<QNxLine3>(feature)) {
    axis->MarkAsWorkAxis(true, nullptr);
    Hide<YLxWorkaxisNode>(feature);
  } else if (auto point = UloRef<QNxPoint3>(feature)) {
    point->MarkAsWorkPoint(true, nullptr);
    Hide<YLxWorkpointNode>(feature);
  }
}

void ProjectOrigin(KVxPartDoc* document, const UloRef<QNxPlanarSketch>& sketch) {
  for (QNxFragmentIterator at(sketch->GetFragment()); UloRef<QNxNode> node = at.Next();) {
    const UloRef<QNxPoint3> point(node);
    // The base flag tells the origin point from other points in the fragment. The first such point
    // ends the search.
    if (!point || !point->IsGeomFlagOn(QNxGeometry::kBase)) continue;
    // The outcome is ignored, so a sketch into which the point can't be projected is kept without
    // it.
    SmartPtr<GZxChangeRequest> project = new QNxUseEdgeReq(sketch, document->GetPart(), point, 0);
    (void)project->Execute(document);
    return;
  }
}

// The entry at the level of the part, which stands one level lower in a document of a flat pattern.
UloRef<LHxEntry> PartLevelEntry(KVxPartDoc* document) {
  UloRef<LHxEntry> root = KVx::RootEntry(document);
  if (!document->IsFlatPatternDocument()) return root;
  UloRef<KVxPartEntry> part = KVx::FirstOf<KVxPartEntry>(KVx::Children(document, root));
  // When there is no part entry below the root, callers go on with the root itself.
  return part ? UloRef<LHxEntry>(part) : root;
}

}  // namespace

void KVxInit::RegisterDocumentRefs(KVxPartDoc* document) {
  // The part and the lighting collection have to be in place before this call, since both are used
  // right away.
  UloRef<QNxPart> part = document->GetPart();
  std::vector<UloRef<UloIDed>> objects{part, part->GetFragment()};
  for (const UloRef<QNxBody>& body : part->GetSolidBodies()) objects.push_back(body);
  YLxRequestUtil::RegisterRefs(objects);
  YLxRequestUtil::RegisterRefs({document->GetRenderingStyle()});

  auto lighting = document->GetLocalStylesManager()->GetStylesCollection(OWxStylesManager::c_LightingCollection);
  YLxRequestUtil::RegisterRefs(
      {document->GetMaterialStyle(), lighting->GetStyleByName(HWxUtil::LoadHWxMessage(0x604BA8D5))});
}

void KVxInit::RegisterExplicitEnvrRefs(KVxPartDoc* document) {
  // The instance node must exist by now, because two of the registered nodes are reached through
  // it.
  const UloRef<EVxInstanceNode> instance = document->GetExplicitEnvrInstanceNode();
  YLxRequestUtil::RegisterRefs({document->GetExplicitEnvrDataSegRoot(), instance, instance->GetOYRootNode(),
                                instance->GetMultiBodyNode(), document->GetOYDataSegDataAnalystRoot()});
}

void KVxInit::FinishOriginFolder(KVxPartDoc* document, const UloRef<QNxBrowserFolder>& folder, const QNxNodes& nodes) {
  YLxRequestUtil::RegisterRefs({nodes.begin(), nodes.end()});
  // The index of a node picks its label, so the nodes have to come in the order of OriginLabels.
  // There can be at most seven, as index 7 already holds the folder's label.
  for (size_t i = 0; i < nodes.size(); ++i) FinishOriginFeature(nodes[i], OriginLabels()[i]);
  UloRef<QNxPart> part = QNxFormInWork::Of(folder);
  part->MakeBrowserVisible(folder, nullptr, nullptr, QNxBrowserUtil::eAfter);
  folder->SetBrowserLabel(OriginLabels().back());
  for (const UloRef<QNxNode>& node : nodes) {
    // Each feature is taken from its present place first, so that it is listed under the folder
    // and not a second time beside it.
    QNxBrowserUtil::RemoveBrowserChild(nullptr, node);
    QNxBrowserUtil::AppendNestedBrowserChild(folder, node, true);
  }
}

UloRef<QNxPlane> KVxInit::FindInitialSketchPlane(const UloRef<QNxFragment>& fragment) {
  const GZxSketchPreferences& preferences = SVxUtil::GetPreferences()->GetSketchPreferences();
  // The flags are ranked Z, Y, X, and at most one of the three values becomes true. With the Y and
  // X flags both set, y is true and x is false, and the normal is the Y axis. With no flag set,
  // the last branch gives the Z axis.
  const bool z = preferences.IsFlagOn(GZxSketchPreferences::E_PlaneNormalZ);
  const bool y = !z && preferences.IsFlagOn(GZxSketchPreferences::E_PlaneNormalY);
  const bool x = !z && !y && preferences.IsFlagOn(GZxSketchPreferences::E_PlaneNormalX);
  const WrgVector3d& normal = x ? WrgVector3d::kXAxis : y ? WrgVector3d::kYAxis : WrgVector3d::kZAxis;
  for (QNxFragmentIterator at(fragment); UloRef<QNxNode> node = at.Next();) {
    UloRef<QNxPlane> plane(node);
    // Without the test of the base flag, a user's work plane with the same normal could be taken
    // for the origin plane.
    if (plane && plane->IsGeomFlagOn(QNxGeometry::kBase) && plane->GetPlane().normal().isEqualTo(normal)) return plane;
  }
  return {};
}

// A part whose first sketch can't be computed is still a part.
void KVxInit::CreateBaseSketch(KVxPartDoc* document, UloRef<QNxPlanarSketch>& sketch) {
  const UloRef<QNxPart> part = document->GetPart();
  const UloRef<QNxFragment> fragment = part->GetFragment();
  // This transform joins the sketch to its plane: the sketch is made with it, and the aligner
  // below gets it together with the plane that it is to follow.
  const UloRef<QNxTransform> transform = QNx::Make<QNxTransform>(fragment);
  sketch = QNx::Make<QNxPlanarSketch>(fragment, transform);
  if (SVxUtil::GetPreferences()->GetSketchPreferences().projectOrigin) ProjectOrigin(document, sketch);
  UloRef<QNxPlaneAligner> aligner = QNx::Make<QNxPlaneAligner>(fragment, FindInitialSketchPlane(fragment), transform);
  // The set holds just the aligner, which is computed ahead of the update of the whole part at the
  // end. Both results are ignored, so the sketch is listed and registered even when computing
  // fails.
  QNxComputeContext context(true);
  (void)fragment->ComputeSetNoSort(QNxNodeSet{aligner}, &context);
  part->MakeBrowserVisible(sketch, nullptr, nullptr, QNxBrowserUtil::eAfter);
  YLxRequestUtil::RegisterRefs({sketch, transform});
  (void)part->UpdateComponent(false, nullptr);
}

void KVxInit::ObserveContainerItems(KVxPartDoc* document) {
  // Made in the document's browser segment; no pointer to it is kept here.
  auto* observer = Ulo::New<KVxCntrItemObserver>(document->GetBrowserSegment());
  UloNotifier::NotifyOnEventTo(
      document->GetCntrItemObserverManager(),
      UloEventSet::Of({GZxCntrItemEvent::E_Added, GZxCntrItemEvent::E_Changed, GZxCntrItemEvent::E_Deleted},
                      UloEventSet::kPost),
      observer);
}

void KVxInit::ListAfter(const UloRef<QNxNode>& node, const UloRef<QNxNode>& previous) {
  // The node first gets browser information that names its predecessor, and then joins the
  // children in the part's own. If the part has no such attribute, the second step is skipped.
  QNxBrowserUtil::MakeBrowserInfoAttribute(node, previous, false, 0);
  const UloRef<QNxPart> part = QNxFormInWork::Of(node);
  if (auto info = part->FindAttribute<QNxBrowserInfoAttribute>()) info->AddChild(node, false);
}

void KVxInit::ListBodyFolder(const UloRef<QNxBodyFolder>& folder, const UloRef<QNxNode>& previous) {
  ListAfter(folder, previous);
  folder->SetBrowserLabel(HWxUtil::LoadHWxMessage(folder->GetType() == OWx::eSurface ? 0x600400E3 : 0x600400E2));
}

void KVxInit::InitializeBodyFolders(KVxPartDoc* document, bool createFolders) {
  UloRef<LHxEntry> parent = PartLevelEntry(document);
  UloRef<KVxFolderEntry> origin = KVx::FirstOf<KVxFolderEntry>(KVx::Children(document, parent));
  // The origin entry is the anchor for both folders, so without it neither nodes nor entries are
  // made.
  if (!origin) return;
  UloRef<QNxBodyFolder> surfaces, solids;
  if (createFolders) {
    const UloRef<QNxFragment> fragment = document->GetPart()->GetFragment();
    surfaces = QNx::Make<QNxBodyFolder>(fragment, OWx::eSurface);
    solids = QNx::Make<QNxBodyFolder>(fragment, OWx::eSolid);
    // The order is origin, surfaces, solids. The entries below repeat it by naming their
    // predecessors in the same way, and the two chains have to agree.
    ListBodyFolder(surfaces, UloRef<QNxNode>(origin->Subject()));
    ListBodyFolder(solids, surfaces);
  }
  UloSegment* segment = Ulo::SegmentOf(parent);
  // When no folders are to be created, surfaces and solids are still null here. The entries are
  // then made without a subject and are not mapped to one.
  UloRef<KVxBodyFolderEntry> surfaceEntry(Ulo::New<KVxBodyFolderEntry>(segment, parent, surfaces, origin, true));
  UloRef<KVxBodyFolderEntry> solidEntry(Ulo::New<KVxBodyFolderEntry>(segment, parent, solids, surfaceEntry, true));
  UloRef<KVxEntryManager> manager = document->GetEntryManager();
  if (createFolders) {
    manager->MapSubjectToEntry(solids, solidEntry);
    manager->MapSubjectToEntry(surfaces, surfaceEntry);
  }
  // Touched after the mapping, so that the manager can already find an entry by its folder.
  surfaceEntry->Touch(manager.Get(), KVxEntryBase::E_All, nullptr);
  solidEntry->Touch(manager.Get(), KVxEntryBase::E_All, nullptr);
}

void KVxInit::AddDesignViewFolders(KVxPartDoc* document) {
  if (!document->GetDocSubType()) return;
  UloRef<LHxEntry> root = KVx::RootEntry(document);
  // Here the root itself is expected to be the part's entry. If it is of another class the cast
  // gives null, and AddDesignViewFolder returns at once.
  if (!document->IsFlatPatternDocument()) return AddDesignViewFolder(document, UloRef<KVxPartEntry>(root));
  // With a flat pattern the part entries stand below the root, and each one gets its own folder.
  // Children of other classes become null in the cast and are passed over.
  for (const UloRef<LHxEntry>& child : KVx::Children(document, root)) {
    AddDesignViewFolder(document, UloRef<KVxPartEntry>(child));
  }
}

void KVxInit::AddDesignViewFolder(KVxPartDoc* document, const UloRef<KVxPartEntry>& partEntry) {
  // The test for an existing folder lets this be called again for the same entry without adding a
  // second one.
  if (!document || !partEntry || partEntry->FindViewRepFolderEntry()) return;
  UloSegment* segment = Ulo::SegmentOf(partEntry);
  const UloRef<QNxPart> part(partEntry->Subject());
  UloRef<KVxViewRepFolderEntry> folder;
  // The entry of the flat form gets its folder without a predecessor. The folded form, and a part
  // in any other document, has it placed after the origin, and gets none while the origin is
  // missing.
  if (document->IsFlatPatternDocument() && !partEntry->IsFolded()) {
    folder = Ulo::New<KVxViewRepFolderEntry>(segment, partEntry, part, nullptr, false);
  } else {
    UloRef<KVxFolderEntry> origin = KVx::FirstOf<KVxFolderEntry>(KVx::Children(document, partEntry));
    if (!origin) return;
    folder = Ulo::New<KVxViewRepFolderEntry>(segment, partEntry, part, origin, true);
  }
  KVxEntryManager* manager = document->GetEntryManager().Get();
  folder->Touch(manager, KVxEntryBase::E_All, nullptr);
  auto* master = Ulo::New<KVxViewRepEntry>(segment, folder, nullptr, nullptr, false);
  // The folder starts with one entry for the master view, locked from the outset.
  master->SetFlag(KVxViewRepEntry::E_Master | KVxViewRepEntry::E_Locked);
  master->Touch(manager, KVxEntryBase::E_All, nullptr);
}

void KVxInit::CompleteDocument(KVxPartDoc* document, GZxPartAssemblyFileOptions* options) {
  if (!document->bom_.Get()) document->bom_.Make();
  // Observers come before the component interfaces, because AnnounceComponentInterfaceFolder posts
  // an event that they may be waiting for.
  document->EstablishObservers();
  InitializeComponentInterfaces(document);
  AnnounceComponentInterfaceFolder(document);
  if (!document->rootPartEntry_.Get()) document->MigrateBrowserRoot();
  if (!document->rootPartNode_.Get()) document->MigrateRootPartNode();
  if (UloRef<UloIDed> obsolete = document->obsolete_.Get()) {
    // The field is cleared right after the deletion; otherwise the next completion would find the
    // deleted object in it.
    Ulo::Delete(obsolete);
    document->obsolete_.Set({});
  }
  if (!options) return document->StoreDelayedOpenOptions({});

  std::wstring designView = options->GetDesignView();
  // An empty name is replaced by a text from the resources, which sets it apart from the case
  // above, where no options were given.
  document->StoreDelayedOpenOptions(designView.empty() ? HWxUtil::LoadHWxMessage(0x604BA8E3) : designView);
  auto* util = Ulo::StaticInterfaceSet()->Find<IFxFlatPatternUtil>(HWxGuidForIFxFlatPatternUtil());
  const bool defer = options->GetDeferFPUpdate();
  // A flag is set only when the wish differs from the present state. If updates are deferred now
  // and the options say false, E_UpdateFlatPatterns is set; if both say true, nothing happens.
  if (document->IsFlatPatternDocument() && util && util->IsDeferred(document->GetUloDb()) != defer) {
    document->SetFlag(defer ? KVxPartDoc::E_DeferFlatPatternUpdates : KVxPartDoc::E_UpdateFlatPatterns);
  }
}

void KVxInit::InitializeComponentInterfaces(KVxPartDoc* document) {
  constexpr HWxGUID key{L"{BC3F2EB8-48E2-4FFF-916F-2EB6E325154B}"};
  IFxInterfaceSet* interfaces = GZx::InterfaceSet(document);
  auto* manage = interfaces->Find<QNxIFxManageCompInterface>(HWxGuidForIFxManageCompInterface());
  auto* query = interfaces->Find<QNxIFxQueryCompInterface>(HWxGuidForIFxQueryCompInterface());
  // Both interfaces are initialized with the same segment and key, or neither is.
  if (!manage || !query) return;
  manage->Initialize({}, document->GetAppSegment(), key);
  query->Initialize({}, document->GetAppSegment(), key);
}

void KVxInit::AnnounceComponentInterfaceFolder(KVxPartDoc* document) {
  KVx::Entries entries = KVx::Children(document, KVx::RootEntry(document));
  if (document->IsFlatPatternDocument()) {
    // In a flat pattern document the origin and the interface folder are looked for below the
    // folded part, one level deeper. If no folded part is found, the entries below the root are
    // searched instead.
    auto folded = KVx::FirstOf<KVxPartEntry>(entries, &KVxPartEntry::IsFolded);
    if (folded) entries = KVx::Children(document, folded);
  }
  UloRef<KVxFolderEntry> origin = KVx::FirstOf<KVxFolderEntry>(entries);
  // The event is sent only while there is no interface folder yet, so a document that has one gets
  // no second announcement. It carries the origin's entry, which therefore has to exist.
  if (KVx::FirstOf<YLxInterfaceFolderEntry>(entries) || !origin) return;
  UloNotifier::NotifyOf(QNxCompInterfaceInitialEvent(document->GetPart(), QNx::kCompInterfaceInitial, origin),
                        UloNotifier::kPost);
}

void KVxInit::RebuildBodyContainer(KVxPartDoc* document) {
  QNxUsePrimaryPart usePrimaryPart;
  UloSegment* segment = document->GetBREPSegment();
  const UloRef<UloIDed> root = segment->GetRoot(0);
  const UloRef<UloKernelEntityWrapper> single(root);
  // There are three cases. Without a root an empty container is made, and a single wrapper is
  // moved into a new container. A root of another class, such as a container from an earlier call,
  // is left as it is.
  if (root && !single) return;
  UloRef<UloKernelEntityContainer> container(Ulo::New<UloKernelEntityContainer>(segment));
  if (single) container->AddWrapper(single);
  // The wrapper is already in the container when this replaces it as root, so the body stays
  // reachable from the segment.
  segment->SetRoot(0, container);
  if (auto* bodies = GZx::InterfaceSet(document)->Find<IFxBody>(HWxGuidForIFxBody())) {
    // The body interface is given the new container as well, so that it works with the same one as
    // the segment.
    bodies->SetEntityContainer(container);
  }
}

void KVxInit::ApplyDelayedDesignView(KVxPartDoc* document, const std::wstring& requestedName) {
  const UloRef<GZxDesignViewManager> manager = document->GetDesignViewMgr();
  if (!manager) return;
  // Asked of the name as requested, before an empty one is replaced by the preference.
  const bool asksForDefault = YLxDesignViewUtil::IsDefaultDVName(requestedName);
  std::wstring name = requestedName;
  if (name.empty()) name = SVxUtil::GetPreferences()->GetFilePreferences().designView;
  // An empty request first falls back to the name in the file preferences, and if that is empty
  // too, to the manager's default. A request for the default goes straight to the manager's
  // default, whatever the preferences say.
  if (name.empty() || asksForDefault) name = manager->GetDefaultDesignViewName();

  UloRef<GZxDesignView> view;
  // The master's name is not looked up. Like a name that the manager doesn't know, it leaves the
  // view null, and a system visibility view is created instead.
  if (!name.empty() && name != GZxDesignView::MasterName()) view = manager->GetViewRep(name);
  if (!view) view = YLxDesignViewUtil::CreateSystemVisibilityDV(document, nullptr, true);
  manager->ActivateDesignView(view);
  // Activation comes first, because the browser observers are set up only if the manager then
  // reports an active view.
  if (manager->GetActiveDesignView(false)) SrvYLxBrowserFolderUtil::InitializeBrowserObservers(document);
}

/*
 * Brings browser entries, design views and drawn dimensions up to date from what a document
 * already holds, while one of its segments is migrated. Apart from the design views, the steps
 * walk the objects of one type that the context has collected and handle them one by one.
 * Annotations are also matched to the view of their component, and the construction step remembers
 * the last collector it met, for which it makes an analyst when the walk is over. A step that
 * needs the document does nothing without one.
 */
#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Migrators/KVxMigrators.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/geometry/KVxCGEntry.h"
#include "browser/geometry/KVxSketchEntry.h"
#include "browser/imported/KVx3daEntry.h"
#include "browser/imported/KVx3daFolderEntry.h"
#include "browser/model/KVxBodyView.h"
#include "gz/GZxDesignViewManager.h"
#include "hwx/HWxStringResource.h"
#include "others/ev/EVxEntries.h"
#include "others/ev/EVxNodes.h"
#include "others/yr/YRxDimStates.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloSegmentMigrator.h"
#include "yl/feature/RQxFeatureDimUtil.h"

namespace {

constexpr uint32_t angularDimension = 8;

// Lists the annotations of a component in the browser. A view that has none is given up.
void ShowAnnotations(UloSegmentMigrationContext* context, KVxPartDoc* document, const UloRef<QNxComponent>& component) {
  const YLx3daFrameworkUtility util;
  const UloRef<YRx3daView> view = util.Get3daView(component);
  if (!view) return;
  bool isEmpty = true;
  KVx::ForEachCollected<YRx3DAnnotation>(context, [&](const UloRef<YRx3DAnnotation>& annotation) {
    // The walk covers the whole context, so annotations of other views turn up here and have to be
    // passed over.
    if (util.Get3daView(annotation) != view) return;
    // Made at the first match, before an annotation is put below it; a view without annotations
    // therefore never gets a folder.
    if (isEmpty) KVx3daFolderEntry::CreateFolderEntry(document, IFx3daUtils::E_Annotations, component);
    isEmpty = false;
    QNxBrowserUtil::MakeBrowserVisible(annotation, view->GetBrowserRep(IFx3daUtils::E_Annotations), nullptr,
                                       QNxBrowserUtil::eAfter);
  });
  if (!isEmpty) return;
  // The node is looked up through the component while the attribute is still in place; the view
  // itself goes last.
  Ulo::Delete(util.Get3daViewNode(component));
  component->DeleteAttribute(component->FindAttribute<YRx3daViewAttr>());
  Ulo::Delete(view);
}

void AddGroups(const UloRef<YLxBucketEntry>& bucket) {
  const UloRef<OYxCollector> collector(bucket->GetCollector());
  if (!collector) return;
  const UloRef<EVxInstanceNode> node(bucket->GetSceneNode());
  const bool isShown = node && node->IsVisible();
  // A bucket is grouped in either case and counts as shown only if its scene node exists and is
  // visible.
  bucket->SetBucketState(isShown ? YLxBucketEntry::E_Grouped | YLxBucketEntry::E_Shown : YLxBucketEntry::E_Grouped);
  bucket->SetModified();
  for (const UloRef<EVxSubGroupEntry>& group : EVxSubGroupEntry::AddGroups(bucket)) {
    // The three flags are set independently. In a hidden bucket whose collector is empty, a group
    // with count 0 gets kNoGeometry and kCollectorEmpty but not kShown.
    if (group->GetCount() == 0) group->SetEntryFlags(EVxSubGroupEntry::kNoGeometry);
    if (collector->IsCollectorEmpty()) group->SetEntryFlags(EVxSubGroupEntry::kCollectorEmpty);
    if (isShown) group->SetEntryFlags(EVxSubGroupEntry::kShown);
    group->Refresh();
  }
  // Comes last, when the groups have their flags and have been refreshed.
  KVx::RebuildBrowser(KVxPartDoc::Of(bucket));
}

template <class Node>
UloRef<Node> SceneOf(const UloRef<OYxCollector>& collector) {
  return TQxDataUtil::GetSceneTagMap()->GetScene<Node>(collector);
}

void AddAnalyst(UloSegment* segment, const UloRef<OYxCollector>& collector) {
  const UloRef<OYxDataAnalyst> analyst(Ulo::New<OYxDataAnalyst>(segment, collector->GetPartition()));
  segment->SetRoot(1, analyst);
  const UloRef<EVxMultiBodyNode> bodies = SceneOf<EVxMultiBodyNode>(collector);
  // The bodies node is shut down while the observer is created and started again afterwards. A
  // return between the two calls would leave it terminated.
  if (bodies) bodies->OnTerminate();
  analyst->CreateObserver(collector);
  if (bodies) bodies->OnInitialize(collector);
}

void AddTaperDimension(const UloRef<QNxFeature>& extrusion) {
  const auto dimensions = extrusion->State<QNxFeatureDimInfoState>(15);
  // Only an extrusion with exactly one dimension goes on. One that already has two is left alone,
  // so a second run does not add the taper again.
  if (!dimensions || dimensions->GetDimInfos().size() != 1) return;
  // Fills the same state anew, and its size then gives the answer: 1 means that there is no taper,
  // 2 that the taper is at index 1.
  RQxFeatureDimUtil::CreateExtrudeDimStates(extrusion->State<QNxReal>(5), dimensions);
  if (dimensions->GetDimInfos().size() < 2) return;  // not tapered
  const QNxFeatureDimInfo taper = dimensions->GetDimInfos()[1];
  const UloRef<QNxFragment> fragment = extrusion->GetFragment();
  const auto box = QNx::Make<YRxDimBoxState>(fragment, taper.GetDimenValue());
  const auto arrowHead = QNx::Make<YRxArrowHeadState>(fragment);
  // Only a taper given as an angle gets an angular dimension state and the attribute that ties it
  // to the extrusion.
  if (taper.GetType() != RQxFeatureDimUtil::E_Angle) return;
  const auto drawn = QNx::Make<YRxAngDimState>(fragment, arrowHead, box);
  Ulo::New<YLxFeatureDimensionStateAttr>(Ulo::SegmentOf(extrusion), extrusion, drawn, angularDimension, 1, dimensions);
}

}  // namespace

void KVx::AddAnnotationEntries(UloSegmentMigrationContext* context) {
  KVxPartDoc* document = DocumentOf(context);
  if (!document) return;
  const UloRef<KVxPartRepresentationMgr> manager = document->GetRepresentationManager();
  // Representations are walked only in a flat pattern document that has at least two. With one, 1
  // < 2 holds and the document's own part is used instead.
  if (!document->IsFlatPatternDocument() || !manager || manager->NumRepresentations() < 2) {
    return ShowAnnotations(context, document, document->GetPart());
  }
  for (uint32_t i = 0; i < manager->NumRepresentations(); ++i) {
    ShowAnnotations(context, document, manager->GetRepresentation(i)->GetPart());
  }
}

void KVx::AddConstructionGroups(UloSegmentMigrationContext* context) {
  UloRef<OYxCollector> last;
  ForEachCollected<UloIDed>(context, [&last](const UloRef<UloIDed>& object) {
    // Buckets are tested first, and the return keeps them away from the collector branch.
    if (const UloRef<YLxBucketEntry> bucket(object); bucket) return AddGroups(bucket);
    const UloRef<OYxCollector> collector(object);
    if (!collector) return;
    collector->SetBrowserLabel(HWxUtil::LoadHWxMessage(0x604B3083));
    const UloRef<EVxInstanceNode> node = SceneOf<EVxInstanceNode>(collector);
    collector->SetFlag(OYxCollector::kShown, node && node->IsVisible());
    last = collector;
  });
  // Done after the walk, so that one analyst is made however many collectors there were; it goes
  // into the migrated segment, not that of the collector.
  if (last) AddAnalyst(context->Segment(), last);
}

void KVx::AddDesignViews(UloSegmentMigrationContext* context) {
  KVxPartDoc* document = DocumentOf(context);
  if (!document) return;
  // Placed before the test of the segment, so the folders are added even if there is no design
  // view segment.
  KVxInit::AddDesignViewFolders(document);
  UloSegment* segment = document->GetDesignViewSegment();
  const UloRef<KVxPartRepresentationMgr> manager = document->GetRepresentationManager();
  if (!segment) return;
  // Without representations the segment gets a new manager as root 0; otherwise it shares the one
  // of the primary representation. If the primary or its manager is missing, the root stays as it
  // was.
  if (!manager || manager->NumRepresentations() == 0) {
    segment->SetRoot(0, UloRef<GZxDesignViewManager>(Ulo::New<GZxDesignViewManager>(segment)));
  } else if (const auto primary = manager->GetPrimaryRepresentation(); primary && primary->GetDesignViewMgr()) {
    segment->SetRoot(0, primary->GetDesignViewMgr());
  }
}

void KVx::AddTaperDimensions(UloSegmentMigrationContext* context) {
  ForEachCollected<QNxFeature>(context, [](const UloRef<QNxFeature>& feature) {
    // Features that live in the template segment are passed over, as are those made from a
    // template other than the extrusion.
    const bool isShown = Ulo::SegmentOf(feature) != Ulo::TemplateSegment();
    if (isShown && feature->GetTemplateGUID() == QNxExtrusion::g_guid) AddTaperDimension(feature);
  });
}

void KVx::RefreshEntries(UloSegmentMigrationContext* context) {
  // No entry manager is passed here, unlike in the body folder steps, which touch entries through
  // the one of their document.
  ForEachCollected<KVxEntryBase>(context,
                                 [](const UloRef<KVxEntryBase>& entry) { entry->Touch(nullptr, KVxEntryBase::E_All); });
}

void KVx::FindOriginFeatures(UloSegmentMigrationContext* context) {
  ForEachCollected<KVxCGEntry>(context, [](const UloRef<KVxCGEntry>& entry) { entry->UpdateBaseState(); });
}

void KVx::FindAnnotationLabels(UloSegmentMigrationContext* context) {
  ForEachCollected<KVx3daEntry>(context, [](const UloRef<KVx3daEntry>& entry) {
    entry->UpdateLabelSuffix();
    entry->UpdateType();
  });
}

void KVx::FindSketchConstraints(UloSegmentMigrationContext* context) {
  ForEachCollected<KVxSketchEntry>(context, [](const UloRef<KVxSketchEntry>& entry) { entry->FindConstraints(); });
}

/*
 * Answers questions about the features of a part, and lists the sketches that the user can see.
 * The sketch lists share one template that goes through the nodes of the part and drops a sketch
 * at the first test it fails: contents, place before the stop node, design view, consumption.
 * Visibility is judged in the active document, which need not be the part's own. The other methods
 * are short lookups in which a missing object yields null, false or an agreed value.
 */
#include "Interfaces/KVxIFxFeatureUtils.h"

#include <set>

#include "Main/Document/KVxPartDoc.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/SVxDocUtil.h"
#include "others/ifx/IFxAssemblyUtil.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/browser/YLxDesignViewUtil.h"

namespace {

// The first flag spares a sketch the test against the design view; the second hides it once a
// feature has consumed it.
constexpr uint32_t kAlwaysShown = 0x1000000, kHiddenWhenConsumed = 0x2000000;

// The view of the active document, which may be an assembly that the part is edited in.
class Shown {
 public:
  explicit Shown(GZxSceneDoc* document) : active_(SVxDocUtil::GetActiveDocument()) {
    // With no active document, the part's own takes its place, and the occurrence path stays empty
    // as it does when the part itself is active.
    if (!active_) active_ = document;
    const UloRef<GZxDesignViewManager> views = active_->GetDesignViewMgr();
    if (views) view_ = views->GetActiveDesignView(false);
    auto* assemblies = FindInterface<IFxAssemblyUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxAssemblyUtil());
    // The path is needed only when the part is seen through another document, where the view has
    // to know which occurrence is meant.
    if (active_ != document && assemblies) assemblies->GetOccurrencePath(active_, occurrence_);
  }
  bool Contains(const UloRef<QNxNode>& node) const {
    return YLxDesignViewUtil::IsEntityVisible(active_, occurrence_, node, view_);
  }

 private:
  GZxSceneDoc* active_;
  UloRef<GZxDesignView> view_;
  QNxPassiveOccPath occurrence_;
};

// Block definitions do not count, even if they have geometry that could be seen.
bool HasContents(const QNxPlanarSketch& sketch) { return !sketch.IsBlockDefinition() && sketch.HasVisibleGeometry(); }
bool HasContents(const QNxSketch3d& sketch) { return !sketch.GetGeometries().empty(); }

template <class Sketch>
void AppendVisible(KVxPartDoc* document, std::vector<UloRef<Sketch>>& sketches) {
  const UloRef<QNxPart> part(document->GetDesignUnit());
  // A design unit that is not a part leaves the list as it was.
  if (!part) return;
  // Built once before the loop, since document, view and occurrence are the same for every node.
  const Shown shown(document);
  for (const UloRef<QNxNode>& node : part->GetFragment()->GetNodes()) {
    const UloRef<Sketch> sketch(node);
    if (!sketch || !HasContents(*sketch) || !QNxBrowserUtil::IsAnyNodeAboveStopNode({node})) continue;
    if (!sketch->IsFlagOn(kAlwaysShown) && !shown.Contains(node)) continue;
    // A consumed sketch is still listed unless it has the second flag; that flag alone does not
    // hide a sketch that is not consumed.
    if (!sketch->IsConsumed() || !sketch->IsFlagOn(kHiddenWhenConsumed)) sketches.push_back(sketch);
  }
}

}  // namespace

UloRef<QNxFeature> KVxIFxFeatureUtils::GetFeature(const UloRef<QNxNode>& node) { return UloRef<QNxFeature>(node); }
UloRef<QNxFeature> KVxIFxFeatureUtils::GetFeatureByTag(const UloRef<QNxFragment>& fragment, const XTxFeatureTag& tag) {
  return fragment ? UloRef<QNxFeature>(fragment->GetNode(tag)) : nullptr;
}

// A node that belongs to no part counts as not truncated.
bool KVxIFxFeatureUtils::IsTruncated(const UloRef<QNxNode>& node) {
  const UloRef<QNxPart> part = QNxFormInWork::Of(node);
  return part && part->IsTruncated(node);
}
// False also for a node that is no feature, so false does not mean that there is an active
// feature.
bool KVxIFxFeatureUtils::IsSuppressed(const UloRef<QNxNode>& node) {
  const UloRef<QNxFeature> feature(node);
  return feature && !feature->IsUnsuppressed();
}

void KVxIFxFeatureUtils::GetVisibleSketches(std::vector<UloRef<QNxPlanarSketch>>& sketches) {
  AppendVisible(document_, sketches);
}
void KVxIFxFeatureUtils::GetVisibleSketches3d(std::vector<UloRef<QNxSketch3d>>& sketches) {
  AppendVisible(document_, sketches);
}

void KVxIFxFeatureUtils::ReinitCache(const UloRef<QNxFeature>& feature) { QNxBaseFeatUtil::ReinitCache(feature); }

// The ids go through a set, so a feature that is reported twice counts once. kUnknown means that
// there is no body manager, which is different from a count of zero.
uint32_t KVxIFxFeatureUtils::GetFeatureCount() {
  const XTxBodyManager* bodies = XTxPartResultUtil::GetBodyManager(document_->GetUloDb(), true);
  if (!bodies) return kUnknown;
  std::set<uint32_t> features;
  bodies->GetFeatureIds(features);
  return static_cast<uint32_t>(features.size());
}

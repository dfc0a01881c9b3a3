/*
 * Grows a chosen set of nodes until nothing more has to go with them, deletes it and mends what is
 * left. The calls must come in the order constructor, TakeConsumedFeatures if wanted, Extend, Run.
 * Extend is more than a search: it already frees work features from collectors, grounds some and
 * makes client features forget the nodes. Run first gathers what only living nodes can tell, then
 * deletes, and the later steps work from the member sets filled until then.
 */
#include "Request/Delete/Deletion.h"

#include <algorithm>

#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "Request/Delete/OwnPlane.h"
#include "Request/Delete/TransposeSketchReq.h"
#include "Request/Promote/PromoteCopiedSketchReq.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/dy/DYxTransposeSketch.h"
#include "others/ifx/IFxClientFeature.h"
#include "others/wv/KVxSRERequestUtil.h"
#include "others/yr/YRx3daView.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxMesh.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/node/QNxEntityEvent.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloNotifier.h"
#include "yl/YLxCommandCtx.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "yl/feature/FeatureVerbs.h"

namespace {
constexpr uint32_t kSketchChanged = 0, kPlanarSketchDeleted = 28;

// Runs a repair. What it can't do stays undone; the user sees it in the browser.
void Run(GZxSceneDoc* document, const SmartPtr<GZxChangeRequest>& repair) { (void)repair->Execute(document); }

// Add tells whether the child is new, so a collector that is reached twice isn't entered again and
// a ring ends.
void AddBelow(const UloRef<QNxBrowserCollector>& collector, QNxNodeSet& nodes) {
  for (const UloRef<QNxNode>& child : collector->GetChildren()) {
    if (child && nodes.Add(child) && UloRef<QNxBrowserCollector>(child))
      AddBelow(UloRef<QNxBrowserCollector>(child), nodes);
  }
}

// A copy that the feature which made it has left behind
bool IsOrphan(const UloRef<QNxPlanarSketch>& sketch) {
  const auto copied = sketch->IsCopiedURSketch() ? DYxURCopySketchConstraint::Find(sketch) : nullptr;
  return sketch->IsCopiedURSketch() && !(copied && copied->GetHost());
}

// A reference to a deleted node tests as false, so sets that were filled before the deletion can
// still be used after it.
QNxNodes Living(const QNxNodeSet& nodes) {
  QNxNodes living = nodes.Nodes();
  std::erase_if(living, [](const UloRef<QNxNode>& node) { return !node; });
  return living;
}
}  // namespace

Deletion::Deletion(GZxSceneDoc* document, const DeleteData& data, const QNxNodeSet& nodes)
    : document_(document), data_(data), part_(QNxFormInWork::Of(nodes.First())), nodes_(nodes) {
  for (const UloRef<QNxNode>& node : nodes) blockUsers_.Add(QNxFeatureUtil::GetConsumingSketchesOfSBDef(node));
  TakeWholeDerivedParts();
  // Comes after the derived parts have widened the set, so that Run doesn't mark a sketch as
  // edited that is deleted itself.
  for (const UloRef<QNxNode>& node : nodes_) blockUsers_.Remove(node);
}

void Deletion::TakeWholeDerivedParts() {
  for (const UloRef<QNxNode>& node : QNxNodes(nodes_.Nodes())) {
    if (const UloRef<QNxDerivedOccFeature> occurrence(node); occurrence) nodes_.Add(occurrence->GetOccCollector());
    const UloRef<QNxDerivedCollector> derived(node);
    if (derived) derived->ClearOutOfDate();
    if (derived || UloRef<QNxDerivedOccDataCollector>(node)) AddBelow(UloRef<QNxBrowserCollector>(node), nodes_);
  }
}

void Deletion::TakeConsumedFeatures() {
  // With the flag on, consumed nodes join the deletion; with it off they land in consumed_, from
  // which ShowReleased picks those to show again.
  const bool deletes = data_.deleteConsumedSketches;
  for (const UloRef<QNxNode>& node : QNxNodes(nodes_.Nodes())) {
    QNxFeatureUtil::GetConsumedFeaturesRecursively(node, deletes ? nodes_ : consumed_, deletes);
  }
}

// A client feature without children counts as complete, since all_of holds for an empty list.
bool Deletion::HasAllElements(const UloRef<QNxClientFeature>& feature) const {
  return nodes_.Contains(feature) ||
         std::ranges::all_of(feature->GetChildren(), [&](const auto& element) { return nodes_.Contains(element); });
}

// Features that stay keep the sketches that they share with elements of a client feature.
bool Deletion::IsUsedOutside(const UloRef<QNxSketch>& sketch) const {
  QNxNodes users;
  if (sketch) sketch->GetFeatures(users);
  return std::ranges::any_of(users, [&](const auto& user) { return !nodes_.Contains(user); });
}

// Adds the dependents of all features, for each that joins may bring some of its own. An element that was chosen takes
// its client feature along, and that all others; one that only depends on something leaves the others there.
void Deletion::Extend(bool tryToDeleteDependents) {
  auto* clients = FindInterface<IFxClientFeature>(Ulo::InterfaceSet(nodes_.First()), HWxGuidForIFxClientFeature());
  const QNxNodeSet chosen = nodes_;
  // The nodes whose client features haven't been looked at begin at this index. Say 2 nodes are
  // chosen and the first pass brings 3 dependents but no elements: known is 2 and the count 5, so
  // the second pass looks at the last 3. If these bring nothing, known becomes 5 and the loop
  // ends.
  size_t known = 0;
  do {
    QNxNodeSet joined(QNxNodes(nodes_.begin() + static_cast<std::ptrdiff_t>(known), nodes_.end())), elements;
    for (const UloRef<QNxNode>& node : QNxNodes(joined.Nodes())) {
      if (!clients || UloRef<QNxMeshFeature>(node)) continue;
      const UloRef<QNxNode> top = clients->GetTopClientFeature(node);
      if (!top) continue;
      // In the first pass the top feature joins whatever its elements are. Later, a node whose
      // client feature isn't complete is taken off joined, though not off nodes_, so it is deleted
      // without bringing its siblings.
      known == 0 || HasAllElements(UloRef<QNxClientFeature>(top)) ? joined.Add(top) : joined.Remove(node);
    }
    nodes_.Add(joined);
    if (clients) clients->ExtendDeleteSet(joined, elements, data_.deleteConsumedSketches, false);
    nodes_.Add(elements);
    for (const UloRef<QNxNode>& element : elements) {
      if (!chosen.Contains(element) && IsUsedOutside(UloRef<QNxSketch>(element))) nodes_.Remove(element);
    }
    // Counted before the dependents are added, so that whatever joins below counts as new and
    // starts another pass.
    known = nodes_.Count();
    ClassifyDependents(data_, nodes_, dependents_);
    if (data_.deleteDependents) nodes_.Add(dependents_.clientFeatures);
    QNxFeatureUtil::ExtendDeleteNodes(nodes_, data_.deleteDependents, losing_, nullptr, data_.deleteConsumedSketches,
                                      tryToDeleteDependents);
    TakePatternedWorkFeatures();
  } while (nodes_.Count() > known);
  if (!data_.deleteDependents) LeaveClientFeatures();
}

void Deletion::TakePatternedWorkFeatures() {
  QNxNodes patterned = dependents_.patternedWorkFeatures.Nodes();
  // Compute order puts a key ahead of what is made from it. If C has the key B and B the key A,
  // and A is deleted, B joins first and C then finds B in the set; the other way round this pass
  // would miss C.
  if (part_) part_->GetFragment()->SortNodesComputeOrder(patterned);
  for (const UloRef<QNxNode>& node : patterned) {
    const UloRef<QNxNode> key = GetPatternKeyNode(node);
    if (!key || nodes_.Contains(key)) nodes_.Add(node);
  }
}

// Client features that stay forget the nodes.
void Deletion::LeaveClientFeatures() {
  // Done while the nodes still live, since each is looked up in the dependency set. MarkDependents
  // marks the same features after the deletion.
  for (const UloRef<QNxNode>& dependent : dependents_.clientFeatures) {
    const UloRef<QNxClientFeature> feature(dependent);
    for (const UloRef<QNxNode>& node : nodes_) {
      if (!feature->IsInDependencySet(node)) continue;
      feature->RemoveDependencyObject(node);
      feature->GetFragment()->DependencyChange(feature, false);
    }
  }
}

void Deletion::Run() {
  QNxSpoiltNodes spoilt(part_);
  Prepare();
  Delete();
  Announce();
  MarkDependents();
  ShowReleased();
  RepairSketches();
  // Prepare and RepairSketches both add to this list, so the links are broken in one request after
  // the two.
  if (!transposed_.empty()) {
    const HWxResultSuspendUserMessages quiet;
    ::Run(document_, new RQxTransposeBreakLinkRequest(transposed_));
  }
  for (const UloRef<QNxNode>& sketch : blockUsers_) {
    if (sketch) sketch->MarkEdited(true);
  }
  // Repairs may have updated the part before, but the sketches marked just above still wait for an
  // update. The warnings come after it, when its outcome is known.
  if (!part_) return;
  (void)part_->UpdateComponent(false, nullptr);
  spoilt.TellAsWarnings();
  FeatureVerbs::RedrawPart(part_);
}

// Asks the nodes for what can't be had once they are deleted: their transposed copies and what
// they hide. Direct features that are deleted themselves are dropped from those to be marked as
// edited.
void Deletion::Prepare() {
  for (const UloRef<QNxNode>& node : nodes_) {
    const UloRef<QNxPlanarSketch> planar(node);
    deletesPlanarSketch_ |= !!planar;
    if (const auto copy = DYxTransposeSketchUtil::GetCopiedSketch(planar)) transposed_.push_back(copy);
    dependents_.directFeatures.Remove(node);
    if (const UloRef<QNxFeature> feature(node); feature) hidden_.Add(QNxFeatureUtil::GetHidden(feature));
  }
  ForgetFaults();
}

// The repair of imported surfaces lists no faults of features that are gone.
void Deletion::ForgetFaults() const {
  auto* repair = dynamic_cast<KVxSurfaceRepairCtx*>(document_->GetSurfaceRepairCtx(false));
  auto* kinds = FindInterface<IFxFeatExtLibUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFeatExtLibUtil());
  if (!IsOn(repair) || !kinds) return;
  for (const UloRef<QNxNode>& node : nodes_) {
    const UloRef<QNxFeature> feature(node);
    if (!feature || !kinds->IsBaseFeature(feature)) continue;
    KVxSRERequestUtil::InvalidAnalystData(repair->GetIFOCollector()->GetDataAnalyst(), feature, {});
  }
}

void Deletion::Delete() {
  QNxNodeSet planar, spatial;
  // The sketches that come free are returned in two sets, but ShowReleased treats them alike, so
  // both end in released_.
  QNxFeatureUtil::DeleteNodes(nodes_, data_.deleteConsumedSketches, &planar, &spatial);
  released_.Add(planar);
  released_.Add(spatial);
  for (YLxCommandCtx* mode : {document_->GetCommandCtx(false), document_->GetCommandCtx3d(false)}) {
    const auto* editing = dynamic_cast<const YLxTargetCtx*>(mode);
    if (IsOn(editing) && !editing->GetTarget()) mode->Detach(false);  // the edited sketch is gone
  }
}

void Deletion::Announce() const {
  if (!data_.deleteDependents) {
    for (const UloRef<QNxNode>& sketch : Living(dependents_.sketches3d)) {
      UloNotifier::NotifyOf(UloEvent(sketch, kSketchChanged), UloNotifier::kPre);
    }
  }
  if (deletesPlanarSketch_ && part_) UloNotifier::NotifyOf(UloEvent(part_, kPlanarSketchDeleted), UloNotifier::kPost);
  for (const UloRef<QNxNode>& node : Living(dependents_.workFeaturesToGround)) {
    // ClassifyDependents grounded these before the deletion. One that still has inputs now is
    // ungrounded again and can go on following them; one that has lost all its inputs stays fixed.
    if (!node->Inputs().empty()) UloRef<QNxGeometry3>(node)->SetGrounded(false);
  }
  const UloRef<YRx3daView> annotations = YLx3daFrameworkUtility().Get3daView(UloRef<QNxObject>(part_));
  if (annotations) UloNotifier::NotifyOf(QNxEntityEvent(annotations, QNxEntityEvent::kEdited), UloNotifier::kPre);
}

void Deletion::MarkDependents() const {
  // With deleteDependents on, these features were part of the deletion, so the loop gets an empty
  // list.
  for (const UloRef<QNxNode>& node : data_.deleteDependents ? QNxNodes() : Living(dependents_.clientFeatures)) {
    const UloRef<QNxClientFeature> feature(node);
    feature->SetDependencyDeleted(true);
    feature->MarkEdited(true);
    if (feature->GetClientFeatureCopier()) feature->GetClientFeatureCopier()->MarkEdited(true);
  }
  for (const UloRef<QNxNode>& feature : Living(dependents_.directFeatures)) feature->MarkEdited(true);
}

// The design view that was active then keeps in mind that the feature has hidden it.
void Deletion::EndHiding(const UloRef<QNxNode>& node) const {
  const UloRef<GZxDesignViewManager> views = document_->GetDesignViewMgrOf(node);
  for (const UloRef<GZxDesignView>& view : views ? views->GetDesignViews() : std::vector<UloRef<GZxDesignView>>()) {
    const auto kept = YLxDVOccVisibilityModifier::Find(view, node);
    if (kept && !kept->IsVisible()) Ulo::Delete(kept);
  }
}

void Deletion::ShowReleased() {
  auto* bodies = FindInterface<IFxBodyManagerUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxBodyManagerUtil());
  for (const UloRef<QNxNode>& node : Living(released_)) {
    YLxDesignViewUtil::SetEntityVisible(node, true, YLxDesignViewUtil::E_AllViews);
    if (bodies) bodies->SketchAdded(UloRef<QNxSketch>(node));
  }
  QNxNodes shown = Living(hidden_);
  // More than one feature may hide a node. If the deleted one hid bodies 1 and 2, and a feature
  // that stays hides 2 and 3, just body 1 is shown again.
  const QNxNodeSet stay = shown.empty() ? QNxNodeSet() : QNxFeatureUtil::GetHidden(part_);
  std::erase_if(shown, [&](const UloRef<QNxNode>& node) { return stay.Contains(node); });
  for (const UloRef<QNxNode>& node : shown) EndHiding(node);
  for (const UloRef<QNxNode>& node : Living(consumed_)) {
    const UloRef<QNxGeometry3> geometry(node);
    QNxNodeSet parents;
    QNxBrowserUtil::GetBrowserParents(node, parents);
    const bool isFree = parents.IsEmpty() || parents.First() == part_ || UloRef<QNxVarekCollector>(parents.First()) ||
                        !node->CanAppearAtBrowserTopLevel();
    // Work geometry isn't shown again, nor is a node with two or more browser parents. A single
    // parent other than the part or a QNxVarekCollector holds a node back only if that node could
    // stand at the top level.
    if (!(geometry && geometry->IsWorkGeometry()) && parents.Count() < 2 && isFree) shown.push_back(node);
  }
  // The leading colons pick the helper at the top of the file, for the plain name would find the
  // member function Run.
  if (!shown.empty()) ::Run(document_, new RQxShowHideRequest(shown, true, YLxDesignViewUtil::E_AllViews));
}

void Deletion::RepairSketches() {
  const HWxResultSuspendUserMessages quiet;
  QNxNodeSet losing = losing_;
  losing.Add(dependents_.sketches3d);
  QNxNodes sketches = Living(losing);
  // Asked before the first one is mended, for that updates the part, and all count as healthy again.
  std::erase_if(sketches, [](const UloRef<QNxNode>& node) {
    const UloRef<QNxPlanarSketch> sketch(node);
    return !sketch || (sketch->IsHealthy() && !IsOrphan(sketch));
  });
  // In compute order a sketch is mended before those that rest on it, so these can build on its
  // new plane.
  if (part_) part_->GetFragment()->SortNodesComputeOrder(sketches);
  std::vector<UloRef<QNxPlanarSketch>> copies;
  for (const UloRef<QNxNode>& node : sketches) {
    const UloRef<QNxPlanarSketch> sketch(node);
    // Copied sketches get no plane of their own here: they are gathered and promoted together in
    // one request, once the others are mended.
    if (sketch->IsCopiedURSketch()) {
      copies.push_back(sketch);
      continue;
    }
    if (const auto copy = DYxTransposeSketchUtil::GetCopiedSketch(sketch)) transposed_.push_back(copy);
    UloRef<QNxPlane> plane;
    (void)PutOnOwnPlane(document_, part_, sketch, plane);
  }
  if (!copies.empty()) ::Run(document_, new RQxPromoteCopiedSketchRequest(std::move(copies)));
}

/*
 * Removes all that lies below the end of the part, except what a simulation is computed from. It
 * starts from the truncated rows of the browser and follows users and children to collect the
 * nodes to delete. When a factory of a part family is edited, nothing is deleted: the features are
 * only noted, and _PostExecute leaves them out through the family table. Otherwise _PostExecute
 * removes the table columns of the deleted features.
 */
#include "Request/Delete/DeleteBelowStopNodeRequest.h"

#include <algorithm>

#include "Request/Delete/FamilyTable.h"
#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/node/QNxNamedNodes.h"
#include "qn/part/QNxFormInWork.h"
#include "yl/feature/FeatureVerbs.h"

namespace {
// A body counts as made above if one of its inputs is a feature above the stop node that also has
// the body among its states.
bool IsMadeAbove(const UloRef<QNxBody>& body) {
  return std::ranges::any_of(body->Inputs(), [&](const UloRef<QNxNode>& input) {
    const UloRef<QNxFeature> maker(input);
    return maker && maker->HasState(body) && QNxBrowserUtil::IsAnyNodeAboveStopNode(maker);
  });
}

// Whether the node goes with what it depends on; else all stays that only it leads to.
bool GoesAlong(const UloRef<QNxPart>& part, const UloRef<QNxNode>& node) {
  // Bodies are decided here alone: the stored solid body of the part stays, and so does a body
  // made above.
  if (const UloRef<QNxBody> body(node); body) return body != part->GetStoredSolidBody() && !IsMadeAbove(body);
  if (UloRef<QNxCompInterfaceConstraint>(node)) return true;
  const UloRef<QNxDirectedConstraint> constraint(node);
  return !UloRef<QNxStopNode>(node) && !(constraint && constraint->IsSinker());
}

// Features that show bodies as a simulation needs them, with all that they are computed from.
QNxNodeSet NeededBySimulation(const UloRef<QNxPart>& part) {
  QNxNodeSet needed;
  for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) {
    if (const QNxFeatureKind* kind = feature->GetKind(); kind && kind->simulates) needed.Add(feature);
  }
  // The set grows while it is walked, so the count is read again each round and inputs of inputs
  // get their turn. A node is held once, which lets the loop end.
  for (size_t i = 0; i < needed.Count(); ++i) {
    const UloRef<QNxNode> node = needed.Nodes()[i];
    needed.Add(QNxNodeSet(node->Inputs()));
    if (const UloRef<QNxBrepId> name(node); name && !name->GetName()) needed.Add(name->GetBody());
  }
  return needed;
}

// The rows below the end of the part, and what depends on them.
QNxNodeSet NodesBelow(const UloRef<QNxPart>& part) {
  QNxNodes waiting;
  QNxBrowserUtil::GetTopLevelBrowserNodes(part->GetFragment(), waiting);
  std::erase_if(waiting, [&](const UloRef<QNxNode>& node) { return !part->IsTruncated(node); });
  QNxNodeSet below;
  while (!waiting.empty()) {
    const UloRef<QNxNode> node = waiting.back();
    waiting.pop_back();
    // A node that stays or was seen before isn't followed. If B uses A, and C uses only B, then C
    // stays when B does.
    if (!node || !GoesAlong(part, node) || !below.Add(node)) continue;
    waiting.insert(waiting.end(), node->Users().begin(), node->Users().end());
    QNxNodes children;
    QNxBrowserUtil::GetBrowserChildren(node, children);
    if (const UloRef<QNxBrowserCollector> collector(node); collector) {  // it may stand for one that is not listed
      std::ranges::copy(collector->GetChildren(), std::back_inserter(children));
    }
    for (const UloRef<QNxNode>& child : children) {
      if (!QNxBrowserUtil::IsAnyNodeAboveStopNode(child)) waiting.push_back(child);
    }
  }
  // Taken out only after the walk: a node reached through a needed one still goes, unless it is
  // needed itself.
  for (const UloRef<QNxNode>& node : NeededBySimulation(part)) below.Remove(node);
  return below;
}
}  // namespace

void RQxDeleteBelowStopNodeRequest::Inputs(YLxLine& line) {
  line(L"Stop Node", stopNode_);
  line.Later(L"SheetMetalPart", sheetMetalPart_);
}

HWxResult RQxDeleteBelowStopNodeRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = QNxFormInWork::Of(stopNode_);
  // The part is found through the stop node; without one the request succeeds and does nothing.
  if (!part) return {};
  const QNxNodeSet below = NodesBelow(part);
  QNxNodeSet features;
  for (const UloRef<QNxNode>& node : below) features.Add(UloRef<QNxFeature>(node));
  if (FamilyTable::IsFactoryEdit(document)) {
    leftOut_ = features;
    return {};
  }
  // The labels are taken while the features still exist, as _PostExecute needs them after the
  // deletion.
  for (const UloRef<QNxNode>& feature : features) deletedNames_.push_back(feature->GetBrowserLabel());
  // Set up before the deletion and asked only after the update, whose own result is dropped:
  // trouble shows as warnings, and the request succeeds.
  QNxSpoiltNodes spoilt(part);
  QNxFeatureUtil::DeleteNodes(below, false);
  (void)part->UpdateComponent(false, nullptr);
  spoilt.TellAsWarnings();
  return {};
}

HWxResult RQxDeleteBelowStopNodeRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(YLxChildRequest::_PostExecute(document));
  // One run of _Execute fills at most one of the two lists, so one of these calls gets an empty
  // list.
  FamilyTable::RemoveColumns(document, deletedNames_);
  return FamilyTable::LeaveOut(document, leftOut_);
}

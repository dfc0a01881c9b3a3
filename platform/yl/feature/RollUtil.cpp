/*
 * Rolls a part back to one of its nodes and brings it to its end for work that needs all of it.
 * The roll point of the part is the shared state: RollForEdit sets it, CleanAfterRollback clears
 * it, and AtEnd lifts it for one step and puts it back. RollbackReq changes what is shown but sets
 * no roll point.
 */
#include "yl/feature/RollUtil.h"

#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/QNxFeature.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"

namespace {
constexpr HWxSource Fail{"yl\\RollUtil"};
constexpr std::uint32_t kNoPart = 0xE04BF202;
}  // namespace

void RollbackReq::Inputs(YLxLine& line) {
  line(L"Component", component_);
  line(L"Node", node_);
}

HWxResult RollbackReq::_Execute(GZxSceneDoc*) {
  const UloRef<QNxPart> part(component_);
  // True leaves out the effect of the node itself; RollForEdit passes false to keep it.
  return part ? part->Rollback(node_, true) : Fail(kNoPart, 101);
}

void KVxUpdateRequest::Inputs(YLxLine& line) { line(L"Component", component_); }

HWxResult KVxUpdateRequest::_Execute(GZxSceneDoc*) {
  return component_ ? component_->UpdateComponent(false, nullptr) : Fail(kNoPart, 111);
}

void RollUtil::CleanAfterRollback(const UloRef<QNxPart>& part, bool, const UloRef<TQxSceneNode>&) {
  if (!part) return;
  part->EndRollback();
  part->SetRollPoint({});
}

HWxResult RollUtil::RepositionStopNode(const UloRef<QNxPart>& part, const UloRef<QNxNode>& node, bool, bool) {
  if (!part || !node) return Fail(kNoPart, 121);
  QNxSpoiltNodes spoilt(part);
  const UloRef<QNxNode> stop = part->GetStopNode();
  HWX_TRY(QNxBrowserUtil::DoReorderSurgery(part, stop, stop, node, QNxBrowserUtil::eAfter));
  (void)part->UpdateComponent(false, nullptr);
  // The move stands even if nodes fail in the update, so they are told as warnings and the result
  // is still good.
  spoilt.TellAsWarnings();
  return {};
}

HWxResult RollUtil::RollForEdit(const UloRef<QNxNode>& node, const UloRef<QNxPart>& part, UloRef<KVxPartNode>& partNode,
                                UloSegment*, const TQxScenePath&, bool, UloRef<QNxFeature>& feature, bool,
                                const SetOfBodyRefs&, bool) {
  if (!part || !node) return Fail(kNoPart, 131);
  // Comes before the new roll point, so a failure leaves the former one in place.
  HWX_TRY(part->Rollback(node, false));
  part->SetRollPoint(node);
  partNode = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part);
  feature = UloRef<QNxFeature>(node);
  if (const UloRef<QNxBrowserCollector> collector(node); collector) {
    for (const UloRef<QNxNode>& child : collector->GetChildren()) {
      // The assignment also clears the feature for a child that is none, so a collector without
      // features answers null.
      if ((feature = UloRef<QNxFeature>(child))) break;
    }
  }
  return {};
}

void RollUtil::ComputeWhatWaits(const UloRef<QNxPart>& part) {
  const HWxResultSuspendUserMessages quiet;
  (void)AtEnd(part);
}

HWxResult RollUtil::UpdateToEnd(const UloRef<QNxPart>& part) {
  // This goes as far as the roll point and AtEnd computes the rest; without a roll point, AtEnd
  // has nothing left to do.
  HWX_TRY(part->UpdateComponent(false, nullptr));
  return AtEnd(part);
}

HWxResult RollUtil::AtEnd(const UloRef<QNxPart>& part, const std::function<HWxResult()>& step) {
  const UloRef<QNxNode> rollPoint = part ? part->GetRollPoint() : nullptr;
  // No roll point means that the part is at its end already, so the step runs without an update.
  if (!rollPoint) return step ? step() : HWxResult();
  part->SetRollPoint(nullptr);
  HWxResult done = part->UpdateComponent(false, nullptr);
  if (done.IsOk() && step) done = step();
  // Done after a failed update or step too, or the edit would lose its place. If rolling back
  // fails, that result replaces the one of the step.
  part->SetRollPoint(rollPoint);
  HWX_TRY(part->Rollback(rollPoint, false));
  return done;
}

void RollUtil::GetKernelBodyFromRolledPart(const UloRef<QNxPart>& part, BodyDataMap& bodies) {
  if (!part) return;
  for (const UloRef<QNxBody>& body : part->GetBodies()) {
    // Bodies without a shape are left out, and an entry with the same id is overwritten.
    if (ZOxBODY shape = body->GetModelerBody(); shape) bodies[body->GetNodeId()] = shape;
  }
}

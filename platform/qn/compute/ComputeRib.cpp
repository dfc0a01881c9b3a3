/*
 * Grows a rib from an open sketch profile onto a body. ComputeRib copies the feature's states into
 * a QNxRibPreviewPacket, whose Compute turns them into a rule for GrowRib. The preview of the
 * dialog goes through the same Compute, so a change to the rule affects both. The packet must be
 * filled completely before Compute is called, which checks the profile and the sizes itself.
 */
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxRibPreviewPacket.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxCurvePlace.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/body/KernelCall.h"
#include "zo/body/NameLog.h"
#include "zo/details/Rib.h"

using namespace QNxRibState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeRib"};
constexpr uint32_t E_Incomplete = 0xE00D0210, E_StandsOff = 0xE00D0211, E_NoThickness = 0xE00D0212,
                   E_NoDistance = 0xE00D0213;

// Makes one wire for each loop of the profile, with a point on it and the direction there, both
// placed in space by the sketch's transform.
HWxResult GetWires(const QNxOpenProfile& profile, zox::FeatureName feature, std::vector<zox::RibWire>& wires) {
  const WrgMatrix3d plane = profile.GetPlanarSketch()->GetTransform()->GetTransform();
  for (const UloRef<QNxLoop>& loop : profile.GetLoops()) {
    zox::RibWire wire;
    HWX_TRY(loop->GetWire(feature, wire.wire));
    // The point lies halfway along the first curve of the loop, not halfway along the whole loop.
    const QNxCurvePlace middle = QNxCurvePlace::On(loop->GetTraversals().front(), 0.5);
    wire.middle = middle.PointIn(plane);
    wire.along = middle.AlongIn(plane);
    wires.push_back(std::move(wire));
  }
  return wires.empty() ? Fail(E_Incomplete, 33) : HWxResult();
}
}  // namespace

// Reads the rib from the feature and its profile, which share the work: one has how far the wall grows, the other how
// thick it is.
HWxResult QNxRibPreviewPacket::Compute(zox::FeatureName feature, const zox::TopologyPtr& body,
                                       zox::TopologyPtr& made) const {
  if (!body || !profile_ || !profile_->GetPlanarSketch()) return Fail(E_Incomplete, 41);
  std::vector<zox::RibWire> wires;
  HWX_TRY(GetWires(*profile_, feature, wires));
  const bool isProfileReversed = profile_->GetReverse()->GetValue();
  const int profileExtent = profile_->GetTermination()->GetValue();

  zox::RibRule rule;
  rule.normal = sketchNormal_;
  rule.inPlane = !normal_;
  rule.flipped = normal_ ? flip_ : isProfileReversed;
  // The two modes swap the roles of feature and profile. With depth_ 10 and profileDepth_ 2, a rib
  // normal to the sketch grows 10 and is 2 thick, while one in the plane of the sketch grows 2 and
  // is 10 thick.
  const int growth = normal_ ? extent_ : profileExtent, sides = normal_ ? profileExtent : extent_;
  // Up to the next face there is no distance. It stays unset, and the check for a positive
  // distance below doesn't apply.
  if (growth != QNxTerminationEnum::E_ToNext) rule.distance = normal_ ? depth_ : profileDepth_;
  const double thickness = normal_ ? profileDepth_ : depth_;
  if (!(thickness > 0)) return Fail(E_NoThickness, 57);
  if (rule.distance && !(*rule.distance > 0)) return Fail(E_NoDistance, 58);
  // The direction that didn't decide the growth decides the side on which the thickness lies.
  const bool isBehind = normal_ ? isProfileReversed : flip_;
  const double both = sides == QNxTerminationEnum::E_BothSides ? thickness / 2 : 0;
  // Both parts add up to the thickness. For 4, both sides give 2 and 2, whatever the direction.
  // One side gives 4 and 0, or 0 and 4 if the wall lies behind.
  rule.front = both > 0 ? both : isBehind ? 0 : thickness;
  rule.back = both > 0 ? both : isBehind ? thickness : 0;
  rule.extended = profile_->GetExtendProfile()->GetValue();
  rule.taper = taper_;
  rule.thickAtRoot = rootThickness_;
  for (const UloRef<QNxPoint2>& point : postCenters_) {
    // Empty entries are skipped. The name of a post comes from the node of its point and not from
    // its place in the list, so it doesn't depend on the order.
    if (point) rule.posts.push_back({zox::NameOfNode(point->GetNodeId()), point->GetPosition3d()});
  }
  rule.postDiameter = postDiameter_;
  rule.postOffset = postOffset_;
  rule.postTaper = postDraft_;
  rule.onlyWalls = skipBoolean_;
  return zox::GrowRib(feature, body, wires, rule, made);
}

// Shows a rib that is edited on the body as it finds that.
HWxResult QNxRibPreviewPacket::Compute(zox::TopologyPtr& made) const {
  if (!blankBody_ || !profile_) return Fail(E_Incomplete, 74);
  // An edited rib must be computed on the body before that rib, or it would grow on its own
  // result. A new rib has no feature yet, so it takes the name 0 and the body as it is now.
  const UloRef<QNxFeature> edited = profile_->GetOwningRibFeature();
  return Compute(edited ? edited->GetNodeId() : 0, edited ? blankBody_->Before(edited) : blankBody_->Present(), made);
}

HWxResult ComputeRib(QNxFeatureStep& step) {
  const auto named = step.State<QNxMatchedBody>(kBody);
  const auto normal = step.State<QNxVector3>(kSketchNormal);
  const auto extent = step.State<QNxTerminationEnum>(kExtent);
  if (!named || named->GetBodies().size() != 1 || !normal || !extent) return Fail(E_Incomplete, 90);

  QNxRibPreviewPacket rib;
  // A missing profile is not checked here, because Compute refuses it.
  rib.SetProfile(UloRef<QNxOpenProfile>(QNxWireDriver::Of(step.State<QNxWireSet>(kOpenWires))));
  rib.SetSketchNormal(normal->GetVector());
  rib.SetNormalToSketch(step.IsTrue(kNormalToSketch));
  rib.SetFlip(step.IsTrue(kFlip));
  rib.SetExtentCode(extent->GetValue());
  rib.SetDepth(step.Value(kDepth));
  rib.SetProfileDepthValue(step.Value(kProfileDepth));
  rib.SetTaper(step.Value(kTaper));
  rib.SetRootThickness(step.IsTrue(kRootThickness));
  rib.SetPostDiameter(step.Value(kPostDiameter));
  rib.SetPostOffset(step.Value(kPostOffset));
  rib.SetPostDraft(step.Value(kPostDraft));
  const auto posts = step.State<QNxPoint2dSet>(kPosts);
  for (const auto& point : posts ? posts->GetPoint2s() : std::vector<UloRef<QNxPoint2>>()) rib.AddPostCenter(point);

  const UloRef<QNxBody> body = named->GetBody();
  zox::TopologyPtr made;
  // Stands before the call so that messages raised during it can be dropped when the error is
  // replaced by another one.
  HWxResultMessageParent messages;
  const HWxResult grown = rib.Compute(step.Name(), step.Before(body), made);
  // Only a rib that has no effect gets this feature's own error. Other failures go on unchanged
  // through the next check.
  if (grown.Code() == zox::E_NoEffect) {
    messages.AbortMessages();
    return Fail(E_StandsOff, 116);
  }
  HWX_TRY(grown);
  step.Leave(body, made);
  return {};
}

/*
 * Keeps the inputs of a rib and answers questions about them: which loops, curves and sketch the
 * profile has, how far the wall can grow, and what goes into the preview packet and the usage
 * data. GetLoops is the root of the geometry; the curves, the centre point and the box are worked
 * out from what it returns. Texts turn into numbers in Evaluate, which uses the unit manager and
 * the units that TakeUnits stores, so TakeUnits has to run first. ComputeDirectionVectorsAndBBox
 * fills directions_, distances_ and box_, and the getters return those until it runs again.
 */
#include "Request/Rib/RibData.h"

#include <cmath>

#include "Main/KVxSVxClientContext.h"
#include "hwx/HWxFormat.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxRibPreviewPacket.h"
#include "qn/part/QNxAutoselectUtil.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxCurvePlace.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "yl/select/NFxSketchSelection.h"
#include "zo/entities/Geometry.h"
#include "zo/entities/ZOxRayTestBody.h"

namespace {
// In radians, 0.000001 below pi/2 (1.5707963...), so a taper of exactly 90 degrees is already out
// of range.
constexpr double kMaxTaper = 1.5707953267948966;

// Formatted once, on the first call, and then shared. The text carries no unit, so what length it
// means depends on the unit that it is evaluated with.
const std::wstring& DefaultLength() {
  static const std::wstring text = HWx::FormatString16(L"%.2f", 0.125);
  return text;
}
}  // namespace

// The four lengths start with the same text and both angles with 0. The unit members have no
// useful value until TakeUnits has run.
RibData::RibData(const UloRef<QNxPart>& part)
    : InputModel(part),
      extent_(DefaultLength()),
      thickness_(DefaultLength()),
      taperAngle_(L"0"),
      postDiameter_(DefaultLength()),
      postDraft_(L"0"),
      postOffset_(DefaultLength()) {}

void RibData::TakeUnits(const UloRef<QNxUnitManager>& manager) {
  const QNxUnitContext context(manager);
  unitManager_ = manager;
  // Metre and radian serve only to name a dimension here; the unit for it is looked up in the
  // system of the document. One length unit and one angle unit thus cover all six texts.
  extentUnit_ = thicknessUnit_ = postDiameterUnit_ = postOffsetUnit_ =
      QNxUnitComplex::Of(QNxUnitMeter().Dimension(), context.System());
  taperUnit_ = postDraftUnit_ = QNxUnitComplex::Of(QNxUnitRadian().Dimension(), context.System());
}

// The profile

void RibData::RenewProfile() {
  // Without a profile nothing happens, and a request that was set before stays.
  if (const UloRef<QNxOpenProfile> profile = GetOpenProfile()) MakeProfileOf(profile->GetLoops());
}

void RibData::MakeProfileOf(const Loops& loops) {
  const SmartPtr<RQxOpenProfileFromPathCreateReq> request = new RQxOpenProfileFromPathCreateReq;
  for (const UloRef<QNxLoop>& loop : loops) {
    // The request gets new transient loops built from the same traversals, so it does not hold the
    // loop objects of a profile that TakeProfile may delete later.
    request->AddLoop(UloRef<QNxLoop>(Ulo::New<QNxLoop>(Ulo::TransientSegment(), loop->GetTraversals())));
  }
  SetProfileReq(request);
}

// The loops of a request win over those of the profile that is set. The latter are stored in
// loops_ so that a reference can be returned; a later call may overwrite them, so don't keep the
// reference.
const RibData::Loops& RibData::GetLoops() const {
  if (GetProfileReq()) return GetProfileReq()->GetLoops();
  loops_ = GetOpenProfile() ? GetOpenProfile()->GetLoops() : Loops();
  return loops_;
}

std::vector<UloRef<QNxCurve2>> RibData::GetProfileCurves() const {
  std::vector<UloRef<QNxCurve2>> curves;
  for (const UloRef<QNxLoop>& loop : GetLoops()) {
    const std::vector<UloRef<QNxCurve2>> own = loop ? loop->GetCurves() : std::vector<UloRef<QNxCurve2>>();
    curves.insert(curves.end(), own.begin(), own.end());
  }
  return curves;
}

// Asks in the opposite order to GetLoops: the profile first, the request second.
UloRef<QNxPlanarSketch> RibData::GetSketch() const {
  if (const UloRef<QNxOpenProfile> profile = GetOpenProfile()) return profile->GetPlanarSketch();
  return GetProfileReq() ? GetProfileReq()->GetPlanarSketch() : UloRef<QNxPlanarSketch>();
}

WrgVector3d RibData::GetSketchNormal() const {
  const UloRef<QNxPlanarSketch> sketch = GetSketch();  // its state of the normal may still have to be made
  return sketch ? sketch->GetTransform()->GetTransform() * WrgVector3d::kZAxis : WrgVector3d();
}

// Takes the first traversal of the last valid loop, at 0.5. The direction is the normal crossed
// with the tangent: with a normal of (0,0,1) and a tangent of (1,0,0) it is (0,1,0). It is not
// normalized here; the caller does that.
bool RibData::GetProfileCenterPoint(WrgPoint3d& point, WrgVector3d& direction) const {
  UloRef<QNxLoop> last;
  for (const UloRef<QNxLoop>& loop : GetLoops()) {
    if (loop && loop->IsValid()) last = loop;
  }
  if (!last) return false;
  const WrgMatrix3d& place = last->GetSketch()->GetTransform()->GetTransform();
  const QNxCurvePlace middle = QNxCurvePlace::On(last->GetTraversals().front(), 0.5);
  point = middle.PointIn(place);
  direction = GetSketchNormal().cross(middle.AlongIn(place));
  return true;
}

WrgMatrix3d RibData::GetOccurrenceTransform() const {
  WrgMatrix3d matrix;
  KVxSVxClientContext* client = KVxSVxClientContext::Get();
  return client ? client->GetOccurrenceTransform(matrix) : matrix;
}

// The preview, the create request and TakeBody call this when no body was chosen, so that they
// agree on the body. Each of them treats null as a failure.
UloRef<QNxBody> RibData::FindTargetBody(const UloRef<QNxPlanarSketch>& sketch) {
  return QNxAutoselectUtil::Choose(QNxFormInWork::Of(sketch), sketch);
}

// Posts

const SmartPtr<GZxSelectionSet>& RibData::GetPostLocationSet() {
  // Made on first use. The const methods can't call this, so they test postLocations_ for null
  // themselves.
  if (!postLocations_) postLocations_ = new GZxSelectionSet;
  return postLocations_;
}

HWxResult RibData::AutoSelectPostPoints(const UloRef<QNxPlanarSketch>& sketch, TQxScenePath scenePath,
                                        bool& anySelected) {
  anySelected = false;
  const std::vector<UloRef<QNxCurve2>> curves = GetProfileCurves();
  // Having no sketch or no curves is not an error; the caller sees it from anySelected, which
  // stays false.
  if (!sketch || curves.empty()) return {};
  // The path was passed by value, so the sketch node is added to this copy only.
  if (const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<NFxSketchNode>(sketch)) scenePath.Push(node);
  for (const UloRef<QNxGeometry2>& geometry : sketch->GetGeometries()) {
    const UloRef<QNxPoint2> point(geometry);
    if (!QNxRibUtil::DoesPointQualifyForRibPost(point, curves)) continue;
    GetPostLocationSet()->Add(new NFxPointSelection(sketch, point, scenePath, {}));
  }
  // The set is not emptied first, so points picked before the call count as well.
  anySelected = !GetPostLocationSet()->IsEmpty();
  return {};
}

// The ways in which it can grow

ZOxBODY RibData::GetTargetShape() const {
  // With a part node, targetBody_ must be set before this is called;
  // ComputeDirectionVectorsAndBBox checks that.
  const UloRef<KVxBodyNode> node = GetPartNode() ? GetPartNode()->GetBodyNode(targetBody_->GetNodeId()) : nullptr;
  return node ? node->GetModelerBody() : ZOxBODY();
}

void RibData::ComputeDirectionVectorsAndBBox() {
  const UloRef<QNxPlanarSketch> sketch = GetSketch();
  const WrgVector3d normal = GetSketchNormal();
  WrgPoint3d centre;
  WrgVector3d left;
  // Results of an earlier run stay when something is missing. The negated comparison also turns
  // away a normal whose length is not a number.
  if (!sketch || !targetBody_ || !(normal.length() > 0) || !GetProfileCenterPoint(centre, left)) return;
  // Along the normal, against it, then right and left of the profile. For a normal along Z and a
  // curve along X these are Z, -Z, -Y and Y.
  directions_ = {normal.normal(), -normal.normal(), -left.normal(), left.normal()};
  const ZOxBODY body = GetTargetShape();
  // A part node without a shape for the body ends the work with only the directions renewed.
  // Without a part node it goes on: no ray hits, so the distances are 0 and the box encloses just
  // the ends of the loops.
  if (GetPartNode() && !body) return;

  const WrgMatrix3d place = sketch->GetTransform()->GetTransform(), toSketch = place.inverse();
  // The direction has to be a unit vector, since callers use the result as a length along it.
  const auto hit = [&](const WrgPoint3d& from, const WrgVector3d& direction) {
    return body ? ZOxRayTestBody::test(from, direction, *body.Topology()) : std::nullopt;
  };
  // No hit gives 0, which can't be told from a body that touches the centre.
  distances_ = {hit(centre, directions_[0]).value_or(0), hit(centre, directions_[1]).value_or(0)};
  bool isFirst = true;
  for (const UloRef<QNxLoop>& loop : GetLoops()) {
    if (!loop || !loop->IsValid()) continue;
    BBox ends;
    for (const bool last : {false, true}) {
      const auto& pieces = loop->GetTraversals();
      const QNxCurvePlace end = last ? QNxCurvePlace::On(pieces.back(), 1) : QNxCurvePlace::On(pieces.front(), 0);
      // The tangent at the start points into the loop and is turned round, so that both rays leave
      // the profile. A line from x = 0 to x = 4 between faces at x = -1 and x = 6 gives ends at -1
      // and 6.
      const WrgVector3d on = (end.AlongIn(place) * (last ? 1 : -1)).normal();
      const WrgPoint3d point = end.PointIn(place);
      const WrgPoint3d far = toSketch * (point + on * hit(point, on).value_or(0));
      ends.AddPoint({far.x, far.y, 0});
    }
    // The first valid loop starts the box anew and adds the hits to both sides of the centre;
    // later loops only widen it. A side without a hit adds nothing.
    if (isFirst) {
      box_ = ends;
      for (const WrgVector3d& side : {directions_[2], directions_[3]}) {
        if (const std::optional<double> at = hit(centre, side)) box_.AddPoint(toSketch * (centre + side * *at));
      }
    } else {
      box_.AddBox(ends);
    }
    isFirst = false;
  }
}

// Preview and usage

double RibData::Evaluate(const std::wstring& text, const QNxUnitComplex& unit) const {
  // The value is dropped when the text is not valid, whatever the call has left in it.
  double value = 0;
  const bool isValid = QNxUnitUtil::EqnIsDouble(text, value, QNxUnitContext(unitManager_), GetFragment(), unit);
  return isValid ? value : 0;
}

// Has to be called with E_ProfilePreview before RQxRibPrePreviewRequest runs, since that copies
// these values into the profile request. The call for the feature comes after it, because it reads
// the profile that the request has put into the packet.
void RibData::PopulatePreviewPacket(eTypeOfPreview type, QNxRibPreviewPacket* packet) const {
  packet->SetTwoWay(twoWay_);
  packet->SetExtendProfile(extendProfile_);
  if (type == E_ProfilePreview) {
    const Wall wall = OfProfile();
    packet->SetFlip(reverse_);
    packet->SetSelectedBody(targetBody_);
    packet->SetProfileDepth(wall.depth);
    packet->SetDirectionFlipped(wall.flip);
    // Across the sketch the code is 0 or 1 as reverse_ says; in its plane it is 2, and reverse_
    // flips the feature instead (see OfFeature).
    packet->SetSideCode(IsNormal() ? reverse_ : 2);
    packet->SetExtentCode(wall.extent);
    return;
  }
  const Wall wall = OfFeature();
  packet->SetSelectedBody(targetBody_);
  if (targetBody_) packet->SetBlankBody(targetBody_);  // else the one that the profile was made for
  packet->SetSkipBoolean(skipBoolean_);
  packet->SetProfileDepth(wall.depth);
  packet->SetFlip(wall.flip);
  packet->SetExtentCode(wall.extent);
  packet->SetNormalToSketch(IsNormal());
  packet->SetRootThickness(wall.thickAtRoot);
  packet->SetDepth(Evaluate(wall.depth, extentUnit_));
  const double taper = Evaluate(taperAngle_, taperUnit_);
  // A taper out of range is previewed as 0, for example 1.6, whereas TakeTaper refuses it.
  packet->SetTaper(std::abs(taper) > kMaxTaper ? 0 : taper);
  const UloRef<QNxOpenProfile>& profile = packet->GetProfile();
  packet->SetProfileDepthValue(profile && profile->GetDepth() ? profile->GetDepth()->GetValue() : 0);
  // Emptied first, so that a packet used again doesn't collect the points of earlier calls.
  packet->ClearPostCenters();
  for (const auto& pick : postLocations_ ? postLocations_->Selections() : std::vector<SmartPtr<GZxSelection>>()) {
    if (const auto* point = dynamic_cast<const NFxPointSelection*>(pick.Get())) {
      packet->AddPostCenter(point->GetSketchPoint());
    }
  }
  packet->SetPostDiameter(Evaluate(postDiameter_, postDiameterUnit_));
  packet->SetPostOffset(Evaluate(postOffset_, postOffsetUnit_));
  packet->SetPostDraft(Evaluate(postDraft_, postDraftUnit_));
}

bool RibData::AddUsageData(UsageData& data) const {
  // The lists must keep the order of the enums, as the value is the index: direction 2 gives
  // InPlane, while 4 or -1 gives Unknown.
  const auto name = [](int value, std::initializer_list<const wchar_t*> names) {
    return value >= 0 && value < static_cast<int>(names.size()) ? names.begin()[value] : L"Unknown";
  };
  const double thickness = Evaluate(thickness_, thicknessUnit_);
  // A thickness within the modeler's resolution is reported as 0.
  const bool isThick = std::abs(thickness) > zox::get_resabs();
  data.insert(data.end(),
              {{L"ARibUIData", std::to_wstring(usage_)},
               {L"ARibDirection", twoWay_    ? L"Symmetric"
                                  : reverse_ ? L"Dir2"
                                             : L"Dir1"},
               {L"ARibExtents", name(termination_, {L"Distance", L"ToNext"})},
               {L"ARibExtendProfile", extendProfile_ ? L"Yes" : L"No"},
               {L"ARibRibDirection", name(direction_, {L"Normal", L"Flipped", L"InPlane", L"InPlaneFlipped"})},
               {L"ARibThicknessEval", isThick ? HWx::FormatString16(L"%e", thickness) : L"0"},
               {L"ARibCreateType", normalCreation_ ? L"Normal" : L"Parallel"},
               {L"ARibHoldThickness", !normalCreation_ ? L"N/A"
                                      : thickAtRoot_   ? L"AtRoot"
                                                       : L"AtTop"},
               {L"ARibCreateBoss", postLocations_ && !postLocations_->IsEmpty() ? L"Yes" : L"No"}});
  return true;
}

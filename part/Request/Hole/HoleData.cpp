/*
 * Carries the inputs of holes to and from a command line and the feature's states. The extent and
 * the form decide which sizes count, and Keys and States apply the same conditions to them.
 * TakePoints checks the points and fills in a body if none was given, so it runs before the bodies
 * are stored.
 */
#include "Request/Hole/HoleData.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/part/QNxAutoselectUtil.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxUnitUtil.h"

using namespace QNxHoleState;

namespace {
constexpr HWxSource Fail{"Request\\HoleRequest"};
constexpr uint32_t kNoPoints = 0xE04BF2E0, kNoBody = 0xE04BF2E1;
}  // namespace

void HoleData::InitUnits(bool, double length) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(GetComponent());
  const UloRef<QNxUnitManager> units = document ? document->GetUnitMgr() : nullptr;
  // Without a document the length is shown in metres.
  const QNxUnitComplex shown = units ? units->CurrentSystem()->InstanceLength() : QNxUnitMeter();
  QNxUnitUtil::ConvertAndDisplayDouble(units, {}, shown, length, depth_);
  // Both sizes start from the same text, so depth_ must be converted first.
  diameter_ = depth_;
}

std::vector<std::size_t> HoleData::GetFamilyParameters() const {
  // The same six positions are listed for the dimensions in States; a new size belongs in both.
  return {kDiameter, kDepth, kMouthDiameter, kMouthDepth, kMouthAngle, kTipAngle};
}

void HoleData::Keys(YLxLine& line, bool) {
  line(L"Points", centers_);
  line.Later(L"Flip", flip_);
  line(L"Diameter", diameter_);
  // Has to come before the depth and the end face, since on reading its value decides whether they
  // are looked for. Extent 3, for instance, passes neither.
  line.Later(L"Extent", extent_, "1 distance, 3 through all, 7 to a face");
  if (extent_ == QNxTerminationEnum::E_Distance) {
    line(L"Depth", depth_);
    line.Later(L"Tip Angle", tipAngle_);
  }
  if (extent_ == QNxTerminationEnum::E_ToSurface) line(L"End Face", endFace_);
  // Likewise precedes the mouth sizes: a counterbore passes diameter and depth, a countersink
  // diameter and angle, a plain hole none.
  line.Later(L"Form", form_, QNxHoleFormEnum::Choices);
  if (form_ != QNxHoleFormEnum::E_Plain) line(L"Mouth Diameter", mouthDiameter_);
  if (form_ == QNxHoleFormEnum::E_Counterbore) line(L"Mouth Depth", mouthDepth_);
  if (form_ == QNxHoleFormEnum::E_Countersink) line(L"Mouth Angle", mouthAngle_);
  line.IfAny(L"Bodies", bodies_);
}

void HoleData::States(FeatureStates& states) {
  TakePoints(states);
  states.Value<QNxHoleFormEnum>(kForm, form_);
  states.Value<QNxTerminationEnum>(kExtent, extent_);
  states.Value<QNxBool>(kFlip, flip_);
  // A size that does not count is cleared, so an edit from counterbore to countersink leaves no
  // old mouth depth behind.
  const auto size = [&](size_t position, std::wstring& text, const QNxUnit& unit, bool counts) {
    counts ? states.Parameter(position, text, unit) : states.Clear(position);
  };
  const bool hasDepth = extent_ == QNxTerminationEnum::E_Distance, hasEnd = extent_ == QNxTerminationEnum::E_ToSurface;
  size(kDiameter, diameter_, QNxUnitMeter(), true);
  size(kDepth, depth_, QNxUnitMeter(), hasDepth);
  size(kTipAngle, tipAngle_, QNxUnitRadian(), hasDepth);
  size(kMouthDiameter, mouthDiameter_, QNxUnitMeter(), form_ != QNxHoleFormEnum::E_Plain);
  size(kMouthDepth, mouthDepth_, QNxUnitMeter(), form_ == QNxHoleFormEnum::E_Counterbore);
  size(kMouthAngle, mouthAngle_, QNxUnitRadian(), form_ == QNxHoleFormEnum::E_Countersink);
  hasEnd ? states.Face(kEndFace, endFace_) : states.Clear(kEndFace);
  states.Bodies(kBodies, bodies_);
  // Refers to the positions filled above and therefore comes after them.
  states.Dimensions(kDimensions, {kDiameter, kDepth, kMouthDiameter, kMouthDepth, kMouthAngle, kTipAngle});
}

void HoleData::TakePoints(FeatureStates& states) {
  states.Points(kPoints, centers_);
  // The checks below concern writing, and an earlier failure must not be replaced by a later one.
  if (states.IsReading() || !states.Result().IsOk()) return;
  const auto isNone = [](const UloRef<QNxPoint2>& point) { return !point; };
  // Rules out null points before the sketch is asked of them.
  if (centers_.empty() || std::ranges::any_of(centers_, isNone)) return states.Try(Fail(kNoPoints, 81));
  const UloRef<QNxPlanarSketch> sketch = centers_.front()->GetPlanarSketch();
  const auto isElsewhere = [&](const UloRef<QNxPoint2>& point) { return point->GetPlanarSketch() != sketch; };
  if (std::ranges::any_of(centers_, isElsewhere)) return states.Try(Fail(kNoPoints, 84));
  if (!bodies_.empty()) return;
  const UloRef<QNxBody> body = QNxAutoselectUtil::Choose(states.Part(), sketch);
  if (!body) return states.Try(Fail(kNoBody, 90));
  // The choice is kept in the field, where States picks it up for kBodies.
  bodies_ = {body};
}

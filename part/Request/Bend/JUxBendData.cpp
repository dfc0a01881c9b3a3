/*
 * Passes the inputs of a bend to and from a transcript line, in Keys, and the states of its
 * feature, in States. When States writes, the line has to be settled before the body, because a
 * body that was not given is chosen by the sketch of that line.
 */
#include "Request/Bend/JUxBendData.h"

#include "qn/feature/QNxStatePositions.h"
#include "qn/part/QNxAutoselectUtil.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxSketchCurve.h"
#include "qn/units/QNxUnit.h"

using namespace QNxBendState;

namespace {
constexpr HWxSource Fail{"Request\\BendRequest"};
constexpr uint32_t kNoLine = 0xE04BF2E7, kNoBody = 0xE04BF2E1;
}  // namespace

std::vector<std::size_t> JUxBendData::GetFamilyParameters() const { return {kRadius, kAngle, kArc}; }

void JUxBendData::Keys(YLxLine& line, bool) {
  line(L"Line", line_);
  line(L"Given", given_, QNxBendGivenEnum::Choices);
  // The size that follows from the other two is left out: for E_RadiusAndAngle there is no arc
  // length. Given is passed before them because its value decides which keys are read.
  if (given_ != QNxBendGivenEnum::E_ArcAndAngle) line(L"Radius", radius_);
  if (given_ != QNxBendGivenEnum::E_RadiusAndArc) line(L"Angle", angle_);
  if (given_ != QNxBendGivenEnum::E_RadiusAndAngle) line(L"Arc Length", arc_);
  line.Later(L"Flip", flip_);
  line.Later(L"Side", side_, QNxBendSideEnum::Choices);
  line.Later(L"Moved", moved_, QNxBendMovedEnum::Choices);
  line.IfAny(L"Body", body_);
}

void JUxBendData::States(FeatureStates& states) {
  const UloRef<QNxLine2> before = QNxSketchCurve::CurveOf(states.Feature()->State<QNxLine3>(kLine));
  if (states.IsReading()) {
    line_ = before;
  } else if (!line_) {
    return states.Try(Fail(kNoLine, 45));
  } else if (line_ != before) {
    const UloRef<QNxPlanarSketch> sketch = line_->GetPlanarSketch();
    // The feature keeps a line in space, not the sketch line itself, so the axis is computed from
    // the sketch line and then stored.
    const auto axis = QNx::Make<QNxLine3>(states.Fragment(), nullptr);
    states.Try(QNx::Make<QNxSketchCurve>(states.Fragment(), line_, axis)->Compute(nullptr));
    states.Set(kLine, axis);
    // Moving to another line of the same sketch must not release that sketch. A new feature has no
    // line before, so there is nothing to release.
    if (before && before->GetPlanarSketch() != sketch) {
      FeatureVerbs::ReleaseSketch(states.Feature(), before->GetPlanarSketch());
    }
    FeatureVerbs::ConsumeSketch(states.Feature(), sketch);
  }
  if (!states.IsReading() && !body_) {
    // The line is not null here, as writing without one has already returned.
    body_ = QNxAutoselectUtil::Choose(states.Part(), line_->GetPlanarSketch());
    if (!body_) return states.Try(Fail(kNoBody, 61));
  }
  states.Body(kBody, body_);
  states.Value<QNxBendGivenEnum>(kGiven, given_);
  states.Parameter(kRadius, radius_, QNxUnitMeter());
  states.Parameter(kAngle, angle_, QNxUnitRadian());
  states.Parameter(kArc, arc_, QNxUnitMeter());
  states.Value<QNxBool>(kFlip, flip_);
  states.Value<QNxBendSideEnum>(kSide, side_);
  states.Value<QNxBendMovedEnum>(kMoved, moved_);
  std::vector<std::size_t> sizes;  // the third keeps what was typed last, which is not its size
  if (given_ != QNxBendGivenEnum::E_ArcAndAngle) sizes.push_back(kRadius);
  if (given_ != QNxBendGivenEnum::E_RadiusAndArc) sizes.push_back(kAngle);
  if (given_ != QNxBendGivenEnum::E_RadiusAndAngle) sizes.push_back(kArc);
  states.Dimensions(kDimensions, sizes);
}

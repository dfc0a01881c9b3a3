/*
 * Carries the inputs of a chamfer to and from a command line and the states of its feature. The
 * type decides which of the other inputs count, so both Keys and States pass it before them. The
 * second distance and the angle share one state, kOther, whose unit follows the type.
 */
#include "Request/Edges/ChamferData.h"

#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxReal.h"

using namespace QNxChamferState;

namespace {
constexpr HWxSource Fail{"Request\\ChamferRequest"};
constexpr uint32_t kNoEdges = 0xE04BF2E3, kNoFace = 0xE04BF2E4;
}  // namespace

std::vector<std::size_t> ChamferData::GetFamilyParameters() const { return {kDistance, kOther}; }

void ChamferData::Keys(YLxLine& line, bool) {
  line(L"Edges", edges_);
  line.Later(L"Type", type_, QNxChamferTypeEnum::Choices);
  line(L"Distance", distance_);
  // The type has been passed by now, so a line that is being read is asked only for the keys of
  // its own type.
  if (type_ == QNxChamferTypeEnum::E_TwoDistances) line(L"Second Distance", second_);
  if (type_ == QNxChamferTypeEnum::E_DistanceAndAngle) line(L"Angle", angle_);
  if (type_ != QNxChamferTypeEnum::E_EqualDistance) line(L"Face", face_);
}

void ChamferData::States(FeatureStates& states) {
  states.Value<QNxChamferTypeEnum>(kType, type_);
  // Worked out after the type has passed, because reading may just have replaced it.
  const bool differs = type_ != QNxChamferTypeEnum::E_EqualDistance;
  const bool isAngle = type_ == QNxChamferTypeEnum::E_DistanceAndAngle;
  // Reading skips these checks, since the picks are filled from the feature further down.
  if (!states.IsReading()) {
    if (edges_.IsEmpty()) return states.Try(Fail(kNoEdges, 36));
    if (differs && face_.IsEmpty()) return states.Try(Fail(kNoFace, 37));
  }
  states.BodiesOf(kBodies, {&edges_});
  states.Edges(kEdges, edges_);
  states.Parameter(kDistance, distance_, QNxUnitMeter());
  if (!differs) {
    states.Clear(kOther);
    states.Clear(kFace);
  } else {
    // A length can't become an angle.
    const auto other = states.At<QNxReal>(kOther);
    const QNxUnit unit{isAngle ? QNxUnit::E_Radian : QNxUnit::E_Meter};
    // Going from two distances to distance and angle changes metres to radians, so the old
    // parameter is dropped before the new one is passed. With the same dimension it stays and
    // takes the new value.
    if (other && other->GetUnitType().Dimension() != unit.Dimension()) states.Clear(kOther);
    states.Parameter(kOther, isAngle ? angle_ : second_, unit);
    states.Face(kFace, face_);
  }
  states.Dimensions(kDimensions, {kDistance, kOther});
}

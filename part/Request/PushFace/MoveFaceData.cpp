#include "Request/PushFace/MoveFaceData.h"

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxReal.h"
#include "yl/feature/RQxFeatureDimUtil.h"

using namespace QNxMoveFaceState;

namespace {
constexpr HWxSource Fail{"Request\\PushFaceRequest"};
constexpr uint32_t kNoFaces = 0xE04BF2E6;
}  // namespace

MoveFaceData::MoveFaceData(const UloRef<QNxComponent>& component) : FeatureDataOf(UloRef<QNxPart>(component)) {
  if (GZxSceneDoc* document = component ? SVxDocUtil::DocumentOf(component) : nullptr) units_ = document->GetUnitMgr();
  const QNxUnitSystem* system = QNxUnitContext(units_).System();
  distanceUnit_ = QNxUnitComplex::Of(QNxUnitMeter().Dimension(), system);
  angleUnit_ = QNxUnitComplex::Of(QNxUnitRadian().Dimension(), system);
}

std::vector<std::size_t> MoveFaceData::GetFamilyParameters() const { return {kDistance}; }

void MoveFaceData::Keys(YLxLine& line, bool creates) {
  line(L"Faces", faces_);
  line(L"Move Type", type_, E_Direct, "0 by a distance, 1 as Way says, 2 by a direct edit");
  if (type_ == E_Outwards) line(L"Distance", distance_);
  if (type_ != E_Moved) return;
  int way = move_.GetType();
  line(L"Way", way, TransformMove::kRotate, "0 along the axes, 1 along a direction, 2 turns");
  if (line.IsReading()) SetMove(static_cast<TransformMove::ETransformType>(way));
  move_.Keys(line, GetContainingPart(), {}, creates);
}

void MoveFaceData::States(FeatureStates& states) {
  if (!states.IsReading() && faces_.IsEmpty()) return states.Try(Fail(kNoFaces, 47));
  states.BodiesOf(kBodies, {&faces_});
  states.Faces(kFaces, faces_);
  states.Value<QNxInt>(kType, type_);
  const auto before = states.Feature()->State<QNxTransform>(kTransform);
  if (states.IsReading()) {
    if (type_ == E_Outwards) states.Parameter(kDistance, distance_, QNxUnitMeter());
    if (type_ == E_Moved && before) move_.Read(states, before);
    return;
  }
  if (type_ == E_Outwards) {
    states.Parameter(kDistance, distance_, QNxUnitMeter());
    states.Clear(kTransform);
    return states.Dimensions(kDimensions, {kDistance});
  }
  states.Clear(kDistance);
  states.Try(TakeTransform(states));
}

HWxResult MoveFaceData::TakeTransform(FeatureStates& states) {
  if (type_ == E_Direct && move_.GetType() != TransformMove::kDirect) SetMove(TransformMove::kDirect);
  auto transform = states.Feature()->State<QNxTransform>(kTransform);
  std::vector<UloRef<QNxReal>> parameters;
  HWX_TRY(move_.Build(states, transform, parameters));
  states.Set(kTransform, transform);
  states.Dimensions(kDimensions, {});
  const auto dimensions = states.Feature()->State<QNxFeatureDimInfoState>(kDimensions);
  for (const UloRef<QNxReal>& parameter : parameters) RQxFeatureDimUtil::Add(parameter, dimensions);
  return states.Result();
}

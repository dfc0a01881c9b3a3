/*
 * Reads the distance of an equal-distance chamfer from one of its faces. The face gives the ids of
 * its owner features, the smallest id gives the feature in the active part, and a state of that
 * feature holds the value. Any other chamfer type returns false with distance 0.
 */
#include "Interfaces/KVxIFxChamferDetectorUtil.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "gz/SVxDocUtil.h"
#include "others/xt/XTxNameUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"

bool KVxIFxChamferDetectorUtil::DetectChamfer(const ZOxFACE& face, uint32_t& type, double& distance,
                                              bool& isVertexChamfer) {
  constexpr size_t distanceState = 2;
  const XTxNameUtil::FeatureIds makers = XTxNameUtil::GetOwnerFeature(face);
  // Preset for the early exits, so the type means nothing when the result is false.
  type = QNxChamferTypeEnum::E_EqualDistance;
  distance = 0;
  isVertexChamfer = XTxNameUtil::IsVertexChamferFace(face);

  auto* document = dynamic_cast<KVxPartDoc*>(SVxDocUtil::GetActiveServerDocument());
  const UloRef<QNxPart> part = document && !makers.empty() ? document->GetPart() : nullptr;
  // The minimum of an empty range is undefined; with no makers the part is null and this is not
  // reached.
  const UloRef<QNxFeature> feature(part ? part->GetFragment()->GetNode(std::ranges::min(makers)) : nullptr);
  const UloRef<QNxReal> value = feature ? feature->State<QNxReal>(distanceState) : nullptr;
  if (!value) return false;
  const bool isEqual = std::ranges::any_of(feature->Inputs(), [](const UloRef<QNxNode>& input) {
    const UloRef<QNxChamferTypeEnum> kind(input);
    return kind && kind->GetValue() == QNxChamferTypeEnum::E_EqualDistance;
  });
  if (isEqual) distance = value->GetValue();
  return isEqual;
}

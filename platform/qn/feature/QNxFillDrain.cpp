/*
 * Gives the limits of a fill or drain by index and makes its constraint depend on the plane and on
 * the direction value of the limit.
 */
#include "qn/feature/QNxFillDrain.h"

#include "qn/body/QNxBody.h"
#include "qn/sketch/QNxGeometry3.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxFillDrainLimitEntity)
ULO_REGISTER(QNxFillDrainEntityConstraint)
ULO_REGISTER(QNxFillDrainLimitEntitySet)

QNxFillDrainEntityConstraint::QNxFillDrainEntityConstraint(const UloRef<QNxFragment>& fragment,
                                                           const UloRef<QNxPlane>& plane, const UloRef<QNxBody>&,
                                                           const UloRef<QNxFillDrainLimitEntity>& limit)
    : QNxStateCollector(fragment, limit) {
  DependOn(plane);
  DependOn(limit->GetDirectionEnum());
}

UloRef<QNxFillDrainLimitEntity> QNxFillDrainLimitEntitySet::GetLimitEntity(size_t index) const {
  const auto limits = GetLimitEntities();
  // The members are gathered anew at each call. An index past the end reads null: with two limits,
  // index 2 gives null, and so does its direction.
  return index < limits.size() ? limits[index] : nullptr;
}

UloRef<QNxFillDrainTypeEnum> QNxFillDrainLimitEntitySet::GetDirectionEnum(size_t index) const {
  const UloRef<QNxFillDrainLimitEntity> limit = GetLimitEntity(index);
  return limit ? limit->GetDirectionEnum() : nullptr;
}

#pragma once

#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxEnum.h"

// A body or work plane that limits the volume of a fill or drain, and the side of it on which that lies.
class QNxFillDrainLimitEntity : public QNxSet {
  ULO_PERSISTENT(QNxFillDrainLimitEntity, QNxSet, 0)
 public:
  QNxFillDrainLimitEntity(const UloRef<QNxFragment>& fragment, const UloRef<QNxState>& entity,
                          const UloRef<QNxFillDrainTypeEnum>& direction)
      : QNxSet(fragment), entity_(entity), direction_(direction) {}

  const UloRef<QNxState>& GetEntity() const { return entity_; }
  const UloRef<QNxFillDrainTypeEnum>& GetDirectionEnum() const { return direction_; }
  bool IsNull() const override { return !GetEntity(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxSet>(this);
    a(entity_);
    a(direction_);
  }

 protected:
  QNxFillDrainLimitEntity() = default;

 private:
  UloField<UloRef<QNxState>> entity_;
  UloField<UloRef<QNxFillDrainTypeEnum>> direction_;
};

// Lets the limit follow its plane. A body is looked up by the feature when it is computed.
class QNxFillDrainEntityConstraint : public QNxStateCollector {
  ULO_PERSISTENT(QNxFillDrainEntityConstraint, QNxStateCollector, 0)
 public:
  QNxFillDrainEntityConstraint(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlane>& plane,
                               const UloRef<QNxBody>&, const UloRef<QNxFillDrainLimitEntity>& limit);

 protected:
  QNxFillDrainEntityConstraint() = default;
};

class QNxFillDrainLimitEntitySet : public QNxSet {
  ULO_PERSISTENT(QNxFillDrainLimitEntitySet, QNxSet, 0)
 public:
  using QNxSet::QNxSet;

  std::vector<UloRef<QNxFillDrainLimitEntity>> GetLimitEntities() const { return MembersOf<QNxFillDrainLimitEntity>(); }
  size_t GetSize() const { return GetLimitEntities().size(); }
  UloRef<QNxFillDrainLimitEntity> GetLimitEntity(size_t index) const;
  UloRef<QNxFillDrainTypeEnum> GetDirectionEnum(size_t index) const;

 protected:
  QNxFillDrainLimitEntitySet() = default;
};

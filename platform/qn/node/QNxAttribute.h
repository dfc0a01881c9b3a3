#pragma once

#include "qn/node/QNxObject.h"

// A note on an object of the data model. It is attached by making it, copied and deleted with its owner.
class QNxAttribute : public QNxObject {
  ULO_PERSISTENT(QNxAttribute, QNxObject, 0)
 public:
  UloRef<QNxAttribute> next() const { return next_; }
  UloRef<QNxObject> GetOwner() const { return owner_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxObject>(this);
    a.Back(owner_);
    a.Back(next_);
  }

 protected:
  QNxAttribute() = default;
  explicit QNxAttribute(const UloRef<QNxObject>& owner);  // null: attached to nothing
  void OnDelete() override;

 private:
  friend class QNxNodeCopier;

  UloField<UloRef<QNxObject>> owner_;
  UloField<UloRef<QNxAttribute>> next_;
};

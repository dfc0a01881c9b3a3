#pragma once

#include <vector>

#include "qn/QNxState.h"
#include "zo/BodyShape.h"

class QNxFeature;
class QNxModelingSettings;
class UloKernelEntityWrapper;
class ZOxBODY;

namespace OWx {
enum BodyType { eSolid = 0, eSurface = 1 };
}

// A body of the part. It remembers its shape after each feature, and answers the one at the present step: after the
// last feature, or where the part is rolled back to.
class QNxBody : public QNxState {
  ULO_PERSISTENT(QNxBody, QNxState, 6)
 public:
  // Results are the bodies that the part consists of; the others only feed a feature.
  QNxBody(const UloRef<QNxFragment>& fragment, const ZOxBODY& body, int type, bool, bool result, bool);

  int GetType() const { return type_; }  // OWx::BodyType
  void SetType(int type);
  int GetUse() const { return use_; }
  bool IsResult() const { return result_; }
  bool IsNull() const override { return !Present(); }

  ZOxBODY GetModelerBody() const;  // empty when it was not computed
  virtual std::vector<ZOxBODY> GetModelerBodies() const;
  void SetModelerBody(const ZOxBODY& body, bool = true);  // at the present step; empty: to be computed again
  virtual void SetModelerBodies(const std::vector<ZOxBODY>& bodies, bool = true);
  UloRef<UloKernelEntityWrapper> GetWrapper() const { return wrapper_; }

  // True when it gave the default label.
  bool MakeDefaultBrowserLabel(const UloRef<QNxModelingSettings>& settings);

  // For the computation of features: the shape as the feature finds it, and as it leaves it. An empty shape: the
  // body is used up. Who only reads is computed again when the body changes before it.
  zox::TopologyPtr Before(const UloRef<QNxFeature>& feature);
  void Leave(const UloRef<QNxFeature>& feature, zox::TopologyPtr shape);
  zox::TopologyPtr Present() const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(type_);
    a(use_);
    a(result_);
    a(own_);
    a(steps_);
    a(wrapper_);
  }

 protected:
  QNxBody() = default;
  void OnDelete() override;
  bool FollowsSuppression() const override { return false; }

 private:
  friend class QNxUpdate;

  struct Step {
    UloRef<QNxFeature> feature;
    zox::BodyShape shape;
    bool changed = false;  // false: the feature only read the body

    template <class V>
    void Members(V visit) {
      visit(feature);
      visit(shape);
      visit(changed);
    }
  };

  UloField<int> type_;
  UloField<int> use_;
  UloField<bool> result_;
  UloField<zox::BodyShape> own_;       // what it held before any feature
  UloField<std::vector<Step>> steps_;  // in the order of the features
  UloField<UloRef<UloKernelEntityWrapper>> wrapper_;
};

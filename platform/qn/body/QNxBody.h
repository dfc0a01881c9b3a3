#pragma once

#include <functional>
#include <vector>

#include "qn/feature/QNxState.h"
#include "zo/body/Topology.h"

class QNxBodySteps;
class QNxFeature;
class QNxModelingSettings;
class UloKernelEntityWrapper;
class ZOxBODY;

namespace zox {
class BodyShape;
}
namespace OWx {
enum BodyType { eSolid = 0, eSurface = 1 };
enum BodyUse { eResult = 0, eInput = 1 };
}  // namespace OWx

// A body of the part. It keeps its shape after each feature that changed it, and answers the one at the present
// step: after the last feature, or where the part is rolled back to or being computed.
class QNxBody : public QNxState {
  ULO_PERSISTENT(QNxBody, QNxState, 6)
 public:
  // Results are the bodies that the part consists of; the others feed a feature.
  QNxBody(const UloRef<QNxFragment>& fragment, const ZOxBODY& body, int type, bool, bool result, bool);

  int GetType() const { return type_; }  // OWx::BodyType
  void SetType(int type) { type_ = type; }
  int GetUse() const { return use_; }  // OWx::BodyUse
  bool IsResult() const { return use_ == OWx::eResult; }
  bool IsNull() const override;
  bool EndsWithUsers() const override { return !IsResult(); }

  // The body at the present step; empty when there is no shape
  ZOxBODY GetModelerBody() const;
  virtual std::vector<ZOxBODY> GetModelerBodies() const;
  void SetModelerBody(const ZOxBODY& body, bool = true);  // empty: to be computed again
  virtual void SetModelerBodies(const std::vector<ZOxBODY>& bodies, bool = true);
  UloRef<UloKernelEntityWrapper> GetWrapper() const { return wrapper_; }
  // Changes the marks of the shapes after all steps, unless `change` answers false for one. Nothing is computed for it.
  void ChangeMarks(const std::function<bool(zox::Marks&)>& change);

  // Gives the body a label unless it has one. False when there is none to show.
  bool MakeDefaultBrowserLabel(const UloRef<QNxModelingSettings>& settings);

  // The shape as the feature finds it, as it left it the last time, and at the present step; null when there is none
  zox::TopologyPtr Before(const UloRef<QNxFeature>& feature) const;
  zox::TopologyPtr After(const UloRef<QNxFeature>& feature) const;
  zox::TopologyPtr Present() const;
  // The features that change the body, and those that only look at it, in their order
  const std::vector<UloRef<QNxFeature>>& GetChangers() const { return changers_; }
  const std::vector<UloRef<QNxFeature>>& GetReaders() const { return readers_; }
  // The feature that made an entity of the present shape; null for one that the body came with.
  UloRef<QNxFeature> FindMaker(zox::EntityKind kind, zox::EntityName name) const;
  bool IsChangedBy(const UloRef<QNxFeature>& feature) const;
  bool IsConsumedBy(const UloRef<QNxFeature>& feature) const;  // whether it left nothing of the body
  // Whether the feature leaves the body like this again, so that what comes after it need not be computed.
  bool Stays(const UloRef<QNxFeature>& feature, const zox::TopologyPtr& shape) const;
  bool IsLeft() const;  // has a shape after the last feature
  bool IsConsumed() const { return !changers_.empty() && !IsLeft(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(type_);
    a(use_);
    a(changers_);
    a(readers_);
    a(wrapper_);
    a(shapes_);
    a(shown_);
  }

 protected:
  QNxBody() = default;
  void OnDelete() override;
  bool FollowsInputs() const override { return false; }

 private:
  friend class QNxFeature;
  friend class QNxFragment;
  friend class QNxPart;
  friend class QNxUpdate;

  using Steps = UloField<std::vector<UloRef<QNxFeature>>>;
  static constexpr uint32_t kNoFeature = 0;

  // The node id of the feature that left a shape is its key; kNoFeature: what the body was made with.
  uint32_t LastBefore(uint32_t chronoId) const;
  uint32_t PresentKey() const;
  const zox::BodyShape& ShapeOf(uint32_t key) const;
  void Show(uint32_t key);
  void Show() { Show(PresentKey()); }  // brings the modeler's body to the present step

  // Take over what a feature did to the body. The features after it are due when that has changed.
  void Left(const UloRef<QNxFeature>& feature, zox::TopologyPtr shape);
  void Looked(const UloRef<QNxFeature>& feature);
  void Forget(const UloRef<QNxFeature>& feature);
  void MarkStepsAfter(uint32_t chronoId);  // up to the next feature that changes the body

  UloField<int> type_;
  UloField<int> use_;
  Steps changers_;  // in the order of the features
  Steps readers_;
  UloField<UloRef<UloKernelEntityWrapper>> wrapper_;
  UloField<UloRef<QNxBodySteps>> shapes_;
  UloField<uint32_t> shown_;  // the step at which the modeler's body stands
};

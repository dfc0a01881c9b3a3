#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "hwx/HWxScopedValue.h"
#include "qn/feature/QNxInstance.h"
#include "zo/body/Entity.h"

class QNxBody;
class QNxFeatureStep;
class QNxSketch;
struct UloObserveKey;

int NamingVersion_LATEST();
// Has features that are made as long as it lives name what they make like those of an earlier release.
struct XTxNamingVersionCtrl : HWxScopedValue<XTxNamingVersionCtrl, int> {
  using HWxScopedValue::HWxScopedValue;
};

struct QNxFeatureVersionUtil {
  static int GetFeatureBehavioralVersion();
};

// A step in the making of a part: computes bodies from its states and from the bodies as it finds them.
class QNxFeature : public QNxInstance {
  ULO_PERSISTENT(QNxFeature, QNxInstance, 161)
 public:
  static const UloObserveKey bObserveBit;  // stands for all features, to observe them

  // Version -2 is the present behaviour.
  QNxFeature(const UloRef<QNxFragment>& fragment, const UloRef<QNxTemplate>& made, int version);

  uint32_t GetObjectType() const override;

  // The bodies that the feature made or changed, as of the last time that it could be computed
  const std::vector<UloRef<QNxBody>>& GetOutputBodies() const { return outputs_; }
  UloRef<QNxBody> GetOutputBody() const { return outputs_.empty() ? UloRef<QNxBody>() : outputs_->front(); }
  std::vector<UloRef<QNxBody>> GetConsumedBodies() const;                      // those that it used up
  const std::vector<UloRef<QNxBody>>& GetUsedBodies() const { return used_; }  // all that it dealt with

  bool IsSurfaceFeature() const;
  bool IsSurfaceFeature(UloRef<QNxBody>& result) const;
  UloRef<QNxFeature> GetPrevious() const;                            // the one before it in the part's order
  void GetSketches(std::vector<UloRef<QNxSketch>>& sketches) const;  // those it consumes

  bool IsAdaptive() const { return IsFlagOn(kAdaptive); }
  void EnableAdaptive(bool adaptive) { adaptive ? SetFlag(kAdaptive) : ClearFlag(kAdaptive); }
  bool IsSketchAdaptive() const { return adaptiveSketch_; }
  void SetAdaptiveSketch(bool adaptive) { adaptiveSketch_ = adaptive; }
  int GetNamingVersionNumber() const { return namingVersion_; }
  // Whether it is a feature of an earlier release, which names what it makes of its inputs by the place of these.
  bool CountsInputs() const { return namingVersion_ < 3; }
  // The number after which it names what it makes of one of its inputs, or puts into a body while another one has it,
  // too.
  zox::FeatureName NameFor(const UloRef<QNxNode>& input) const;

  HWxResult Compute(QNxComputeContext* context) override;
  void Undo();  // the bodies become as if the feature had never been computed

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxInstance>(this);
    a.Back(outputs_);
    a.Back(used_);
    a(adaptiveSketch_);
    a(namingVersion_);
    if (a.Revision() <= kLastWithRep) Rep(a);
  }

 protected:
  QNxFeature() = default;
  void OnDelete() override;
  HWxResult PostRestore(uint16_t) override;  // tells of a feature from an earlier release

 private:
  friend class QNxBody;
  friend class QNxBrowserOrder;
  friend class QNxUpdate;

  // The last revision in which a feature kept what shows it by itself.
  static constexpr uint16_t kLastWithRep = 4;
  void Rep(UloStream& stream);
  void Rep(UloBaseStream& stream);

  void Take(QNxFeatureStep& step, bool succeeded);
  void BodyDeleted(const UloRef<QNxBody>& body);

  UloField<std::vector<UloRef<QNxBody>>> outputs_;
  UloField<std::vector<UloRef<QNxBody>>> used_;
  UloField<bool> adaptiveSketch_;
  UloField<int> namingVersion_;
};

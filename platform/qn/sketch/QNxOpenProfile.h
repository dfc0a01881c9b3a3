#pragma once

#include "qn/sketch/QNxProfile.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"

class QNxFeature;

// Curves of a sketch that a rib grows from. Their open and their closed loops are two sets of wires; a loop changes
// from one to the other when its curves do. What the profile is told about the rib, the rib takes from it.
class QNxOpenProfile : public QNxProfileBase {
  ULO_PERSISTENT(QNxOpenProfile, QNxProfileBase, 0)
 public:
  struct Rib {
    UloRef<QNxReal> depth;
    bool extend = false;
    bool reverse = false;
    int termination = 0;  // QNxTerminationEnum
  };
  QNxOpenProfile(const UloRef<QNxFragment>& fragment, const std::vector<UloRef<QNxLoop>>& loops, const Rib& rib);

  UloRef<QNxPlanarSketch> GetPlanarSketch() const;
  std::vector<UloRef<QNxLoop>> GetLoops() const { return LoopsOf<QNxWire2d>(); }
  const UloRef<QNxWireSet>& GetClosedWireSet() const { return closed_; }
  const UloRef<QNxWireSet>& GetOpenWireSet() const { return open_; }
  const UloRef<QNxReal>& GetDepth() const { return depth_; }
  const UloRef<QNxBool>& GetExtendProfile() const { return extend_; }
  const UloRef<QNxBool>& GetReverse() const { return reverse_; }
  const UloRef<QNxTerminationEnum>& GetTermination() const { return termination_; }
  void SetOwningRibFeature(const UloRef<QNxFeature>& rib) { rib_ = rib; }
  const UloRef<QNxFeature>& GetOwningRibFeature() const { return rib_; }
  bool IsUsed() const override;
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxProfileBase>(this);
    a(closed_);
    a(open_);
    a(depth_);
    a(extend_);
    a(reverse_);
    a(termination_);
    a(rib_);
  }

 protected:
  QNxOpenProfile() = default;
  void OnDelete() override;

 private:
  void SortWires();

  UloField<UloRef<QNxWireSet>> closed_;
  UloField<UloRef<QNxWireSet>> open_;
  UloField<UloRef<QNxReal>> depth_;
  UloField<UloRef<QNxBool>> extend_;
  UloField<UloRef<QNxBool>> reverse_;
  UloField<UloRef<QNxTerminationEnum>> termination_;
  UloField<UloRef<QNxFeature>> rib_;
};

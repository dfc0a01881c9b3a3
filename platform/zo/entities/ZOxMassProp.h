#pragma once

#include "ulo/UloEvent.h"
#include "ulo/UloIDed.h"
#include "zo/entities/ZOxMassPropState.h"

// The stored mass properties of one body, or of a whole part.
class ZOxMassProp : public UloIDed {
  ULO_PERSISTENT(ZOxMassProp, UloIDed, 1)
 public:
  ZOxMassProp() = default;
  explicit ZOxMassProp(const ZOxMassPropState& state) : state_(state) {}

  const ZOxMassPropState& GetState() const { return state_; }
  void SetState(const ZOxMassPropState& state) { state_ = state; }

  void Invalidate() {
    Change([](ZOxMassPropState& state) { state.Invalidate(); });
  }
  void ClearOverrides(bool mass, bool volume) {
    Change([&](ZOxMassPropState& state) { state.ClearOverrides(mass, volume); });
  }
  void SetQTYProperties(double mass, double volume, double area) {
    Change([&](ZOxMassPropState& state) { state.SetQTYProperties(mass, volume, area); });
  }
  void SetCosmeticProperties(double a, double b, double c) {
    Change([&](ZOxMassPropState& state) { state.SetCosmeticProperties(a, b, c); });
  }
  void SetDensity(double density) {
    Change([&](ZOxMassPropState& state) { state.SetDensity(density); });
  }
  void TransformBy(const WrgMatrix3d& matrix) {
    Change([&](ZOxMassPropState& state) { state.TransformBy(matrix); });
  }
  bool RecalcRequired(const ZOxMassPropRequestor& requestor, double density) const {
    return GetState().RecalcRequired(requestor, density);
  }
  HWxResult Calculate(const ZOxBODY& body, double density, const ZOxMassPropRequestor& requestor);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(state_);
  }

 private:
  // Each change is a step to undo, also one that leaves the state as it was: values are calculated between
  // transactions, and those of a body must go when its change is undone.
  template <class Do>
  void Change(Do change) {
    change(state_.Edit());
  }

  UloField<ZOxMassPropState> state_;
};

class ZOxMassPropUpdatedEvent : public UloEvent {
 public:
  static constexpr std::uint32_t kCode = 123456;

  ZOxMassPropUpdatedEvent(const UloSource& source, const ZOxMassPropState& state)
      : UloEvent(source, kCode), state_(state) {}

  const ZOxMassPropState& State() const { return state_; }
  bool Equal(const UloEvent& other) const override;
  std::unique_ptr<UloEvent> Clone() const override;

 private:
  ZOxMassPropState state_;
};

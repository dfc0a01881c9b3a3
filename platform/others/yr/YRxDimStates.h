#pragma once

#include "qn/feature/QNxState.h"

class QNxReal;

// How the dimensions of a feature are drawn.
class YRxArrowHeadState : public QNxState {
  ULO_PERSISTENT(YRxArrowHeadState, QNxState, 1)
 public:
  explicit YRxArrowHeadState(const UloRef<QNxFragment>& fragment) : QNxState(fragment) {}

 protected:
  YRxArrowHeadState() = default;
};

// The box with the value
class YRxDimBoxState : public QNxState {
  ULO_PERSISTENT(YRxDimBoxState, QNxState, 0)
 public:
  YRxDimBoxState(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& value)
      : QNxState(fragment), value_(value) {}
  const UloRef<QNxReal>& GetValue() const { return value_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(value_);
  }

 protected:
  YRxDimBoxState() = default;

 private:
  UloField<UloRef<QNxReal>> value_;
};

class YRxAngDimState : public QNxState {
  ULO_PERSISTENT(YRxAngDimState, QNxState, 0)
 public:
  YRxAngDimState(const UloRef<QNxFragment>& fragment, const UloRef<YRxArrowHeadState>& arrowHead,
                 const UloRef<YRxDimBoxState>& box)
      : QNxState(fragment), arrowHead_(arrowHead), box_(box) {}
  const UloRef<YRxArrowHeadState>& GetArrowHead() const { return arrowHead_; }
  const UloRef<YRxDimBoxState>& GetBox() const { return box_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(arrowHead_);
    a(box_);
  }

 protected:
  YRxAngDimState() = default;

 private:
  UloField<UloRef<YRxArrowHeadState>> arrowHead_;
  UloField<UloRef<YRxDimBoxState>> box_;
};

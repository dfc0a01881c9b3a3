/*
 * Provides model nodes that hold a single value, such as a flag, a whole number or a GUID. One
 * template keeps the value and passes it to the archive after the base state; the small classes
 * derived from it add a persistent identity. A value changes either through a plain setter or
 * through an edit, which also marks the node as edited. The text node derives from the state
 * directly, because it stores a place beside its text.
 */
#pragma once

#include <cstdint>
#include <string>

#include "hwx/HWxGUID.h"
#include "qn/feature/QNxState.h"
#include "qn/node/QNxPlainClass.h"
#include "ulo/UloGeometry.h"

// A state that holds one value. Writing keeps the node, so that its users stay connected.
template <class T>
class QNxValueState : public QNxState {
 public:
  const T& GetValue() const { return value_; }
  // Does not mark the node as edited; a caller whose change must reach the users of the value
  // needs EditValue.
  void SetValue(T value) { value_ = std::move(value); }
  // Sets the value, and has everything computed again that uses it.
  void EditValue(T value, bool = true) {
    value_ = std::move(value);
    MarkEdited(true);
  }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(value_);
  }

 protected:
  QNxValueState() = default;
  QNxValueState(const UloRef<QNxFragment>& fragment, T value) : QNxState(fragment), value_(std::move(value)) {}

 private:
  UloField<T> value_;
};

class QNxBool : public QNxValueState<bool> {
  // Names QNxState as the base, because the template in between has no registration of its own.
  ULO_PERSISTENT(QNxBool, QNxState, 0)
 public:
  QNxBool(const UloRef<QNxFragment>& fragment, bool value) : QNxValueState(fragment, value) {}

 protected:
  QNxBool() = default;
};
QNX_PLAIN_CLASS(QNxRotateDirection, QNxBool, 0)

class QNxInt : public QNxValueState<int> {
  ULO_PERSISTENT(QNxInt, QNxState, 0)
 public:
  QNxInt(const UloRef<QNxFragment>& fragment, int value, bool = true) : QNxValueState(fragment, value) {}

 protected:
  QNxInt() = default;
};

class QNxGUID : public QNxValueState<HWxGUID> {
  ULO_PERSISTENT(QNxGUID, QNxState, 0)
 public:
  QNxGUID(const UloRef<QNxFragment>& fragment, const HWxGUID& value) : QNxValueState(fragment, value) {}

 protected:
  QNxGUID() = default;
};

// A text at a place
class QNxString : public QNxState {
  ULO_PERSISTENT(QNxString, QNxState, 16)
 public:
  QNxString(const UloRef<QNxFragment>& fragment, std::wstring text, const WrgPoint3d& place)
      : QNxState(fragment), text_(std::move(text)), place_(place) {}

  const std::wstring& GetOriginalValue() const { return text_; }
  void SetSimpleValue(std::wstring text) { text_ = std::move(text); }
  const WrgPoint3d& GetPlace() const { return place_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(text_);
    a(place_);
  }

 protected:
  QNxString() = default;

 private:
  UloField<std::wstring> text_;
  UloField<WrgPoint3d> place_;
};

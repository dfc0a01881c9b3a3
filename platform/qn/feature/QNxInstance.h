#pragma once

#include <vector>

#include "hwx/HWxGUID.h"
#include "qn/feature/QNxState.h"
#include "qn/sketch/QNxConstraint.h"

class QNxBody;
class QNxStateRow;
class QNxTemplate;
struct QNxFeatureKind;

// The states of an instance by position; one never set reads null.
class QNxStates {
 public:
  QNxStates() = default;
  explicit QNxStates(std::vector<UloRef<QNxState>> states) : states_(std::move(states)) {}

  UloRef<QNxState> operator[](size_t index) const {
    return index < states_.size() ? states_[index] : UloRef<QNxState>();
  }
  size_t size() const { return states_.size(); }
  bool empty() const { return states_.empty(); }
  auto begin() const { return states_.begin(); }
  auto end() const { return states_.end(); }

 private:
  std::vector<UloRef<QNxState>> states_;
};

// Something made from a template: its states stand at the positions that the template's kind gives them.
class QNxInstance : public QNxConstraint {
  ULO_PERSISTENT(QNxInstance, QNxConstraint, 0)
 public:
  QNxInstance(const UloRef<QNxFragment>& fragment, const UloRef<QNxTemplate>& made);

  UloRef<QNxTemplate> GetTemplate() const;  // null when it is not known here
  const HWxGUID& GetTemplateGUID() const { return template_; }
  const QNxFeatureKind* GetKind() const;  // the kind that computes it; null for one that computes nothing by itself
  void RerouteTemplate(const UloRef<QNxTemplate>& made, bool = true);  // the states stay

  // Puts a state at a position. The instance depends on its states, but for a result, which depends on it. The state
  // that was there stays in the fragment until QNxFeatureUtil::DisconnectNodes.
  void SetState(size_t index, const UloRef<QNxState>& state);
  void SetNullState(size_t index) { SetState(index, nullptr); }
  QNxStates GetStates() const;
  // The state at a position when it is of this class.
  template <class T>
  UloRef<T> State(size_t index) const {
    return index < states_.size() ? UloRef<T>(states_.Get()[index]) : UloRef<T>();
  }
  bool HasState(const UloRef<QNxNode>& node) const;

  // The values that the states stand for; 0 or nothing also when there is none.
  bool IsTrue(size_t index, bool otherwise = false) const;
  int Choice(size_t index) const;  // the value of any QNxEnum
  double Value(size_t index) const;
  UloRef<QNxBody> Body(size_t index) const;  // the one that a QNxMatchedBody names
  std::vector<UloRef<QNxBody>> Bodies(size_t index) const;
  std::vector<UloRef<QNxStateRow>> Rows(size_t index) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxConstraint>(this);
    a(template_);
    a(states_);
  }

 protected:
  QNxInstance() = default;
  void InputDeleted(const UloRef<QNxNode>& input) override;
  bool IsResult(size_t index) const;

 private:
  UloField<HWxGUID> template_;
  UloField<std::vector<UloRef<QNxState>>> states_;
};

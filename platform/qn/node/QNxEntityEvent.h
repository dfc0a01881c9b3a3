#pragma once

#include <string>

#include "qn/node/QNxNode.h"
#include "ulo/UloEvent.h"

// A change of an object: the name of what was changed, and its value
struct OWxObjectEditRecord {
  std::wstring name, value;
  bool operator==(const OWxObjectEditRecord&) const = default;
};

// Tells what happens to a node that has no event of its own.
class QNxEntityEvent : public UloEvent {
 public:
  static constexpr uint32_t kEdited = 7;

  QNxEntityEvent(const UloRef<QNxNode>& node, uint32_t code, OWxObjectEditRecord edit = {})
      : UloEvent(node, code), edit_(std::move(edit)) {}
  const OWxObjectEditRecord& GetEdit() const { return edit_; }

  bool Equal(const UloEvent& other) const override {
    const auto* event = dynamic_cast<const QNxEntityEvent*>(&other);
    return event && UloEvent::Equal(other) && edit_ == event->edit_;
  }
  std::unique_ptr<UloEvent> Clone() const override { return std::make_unique<QNxEntityEvent>(*this); }

 private:
  OWxObjectEditRecord edit_;
};

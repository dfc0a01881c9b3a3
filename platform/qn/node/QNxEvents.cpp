/*
 * Builds, compares, copies and raises the events about nodes and components. Equal first settles
 * the class by a cast, as the other event comes as a plain UloEvent, then lets the base compare,
 * then looks at carried values. Clone copies the whole event through the copy constructor.
 */
#include "qn/node/QNxEvents.h"

#include "qn/node/QNxFragment.h"
#include "qn/node/QNxNode.h"
#include "qn/part/QNxComponent.h"
#include "ulo/UloNotifier.h"

// The address of the type travels as the number argument, so Equal tells two types apart by
// address.
QNxNodeEvent::QNxNodeEvent(const UloSource& source, const UloRef<QNxNode>& node, const UloMetaType* type, uint32_t code)
    : QNxNodeEvent(source, node, reinterpret_cast<uintptr_t>(type), {}, code, true) {}

QNxNodeEvent::QNxNodeEvent(const UloSource& source, const UloRef<QNxNode>& node, uint64_t argument, QNxNodes nodes,
                           uint32_t code, bool flag)
    : UloEvent(source, code), node_(node), nodes_(std::move(nodes)), argument_(argument), flag_(flag) {}

bool QNxNodeEvent::Equal(const UloEvent& other) const {
  const auto* event = dynamic_cast<const QNxNodeEvent*>(&other);
  return event && UloEvent::Equal(other) && argument_ == event->argument_ && nodes_ == event->nodes_ &&
         flag_ == event->flag_;
}

std::unique_ptr<UloEvent> QNxNodeEvent::Clone() const { return std::make_unique<QNxNodeEvent>(*this); }

void QNxNodeEvent::Raise(const UloRef<QNxNode>& node, uint32_t code) {
  // Without a container there is no source to raise from, so a null node or a loose fragment
  // raises nothing.
  const UloRef<QNxFragment> fragment = node ? node->GetFragment() : nullptr;
  if (!fragment || !fragment->GetContainer()) return;
  UloNotifier::NotifyOf(QNxNodeEvent(fragment->GetContainer(), node, node.TypeOf(), code), UloNotifier::kPost);
}

// The context is kept by reference and a clone shares it, so neither may outlive it.
QNxComponentUpdateEvent::QNxComponentUpdateEvent(const UloRef<QNxComponent>& component, QNxComputeContext& context,
                                                 uint32_t code)
    : UloEvent(component, code), context_(context) {}

std::unique_ptr<UloEvent> QNxComponentUpdateEvent::Clone() const {
  return std::make_unique<QNxComponentUpdateEvent>(*this);
}

bool QNxObjectEvent::Equal(const UloEvent& other) const {
  const auto* event = dynamic_cast<const QNxObjectEvent*>(&other);
  return event && UloEvent::Equal(other) && object_ == event->object_;
}

#pragma once

#include "qn/node/QNxNodeSet.h"
#include "ulo/UloEvent.h"

class QNxComponent;
class QNxComputeContext;
class QNxNode;

namespace QNx {
enum EEvent : uint32_t {
  kPrinterMade = 0,  // a 3D-printer device
  kNodeChanged = 2,  // state, label, visibility, suppression or place
  kStopNodePassed = 3,
  kNodeComputed = 8,  // new from an update, needs its scene node
  kNodeMadeVisible = 9,
  kOccurrenceChanged = 10,  // what was derived from an occurrence has changed
  kComponentUpdate = 11,
  kCompInterfaceInitial = 16,
  kFileRenamed = 20,
  kLinkedFileChanged = 29,
  kRepresentationAdded = 30,  // with its browser entry
  kRepresentationRemoved = 31,
  kDesignViewMade = 59,
  kDesignViewDeleted = 60,
  kDesignViewActivated = 61,
  kDesignViewChanged = 63,
  kDesignViewLocked = 64,  // or unlocked
};
}

// Tells what happened to a node. The source is the component that holds the node.
class QNxNodeEvent : public UloEvent {
 public:
  QNxNodeEvent(const UloSource& source, const UloRef<QNxNode>& node, const UloMetaType* type, uint32_t code);
  QNxNodeEvent(const UloSource& source, const UloRef<QNxNode>& node, uint64_t argument, QNxNodes nodes, uint32_t code,
               bool flag);

  const UloRef<QNxNode>& GetNode() const { return node_; }
  const QNxNodes& GetNodes() const { return nodes_; }

  bool Equal(const UloEvent& other) const override;
  std::unique_ptr<UloEvent> Clone() const override;

  // Raises the event for the node with its component as the source, after the fact.
  static void Raise(const UloRef<QNxNode>& node, uint32_t code = QNx::kNodeChanged);

 private:
  UloRef<QNxNode> node_;
  QNxNodes nodes_;
  uint64_t argument_;
  bool flag_ = true;
};

// Frames the update of a component: raised before and after it, when the context knows what was computed.
class QNxComponentUpdateEvent : public UloEvent {
 public:
  QNxComponentUpdateEvent(const UloRef<QNxComponent>& component, QNxComputeContext& context, uint32_t code);
  QNxComputeContext& GetContext() const { return context_; }
  std::unique_ptr<UloEvent> Clone() const override;

 private:
  QNxComputeContext& context_;
};

// An event that carries one more object.
class QNxObjectEvent : public UloEvent {
 public:
  UloRef<UloIDed> GetObjectW() const { return UloRef<UloIDed>::Trusted(object_); }
  bool Equal(const UloEvent& other) const override;

 protected:
  QNxObjectEvent(const UloSource& source, uint32_t code, const UloRefBase& object)
      : UloEvent(source, code), object_(object) {}

 private:
  UloRefBase object_;
};

template <class Self>
class QNxObjectEventOf : public QNxObjectEvent {
 public:
  QNxObjectEventOf(const UloSource& source, uint32_t code, const UloRefBase& object = {})
      : QNxObjectEvent(source, code, object) {}
  std::unique_ptr<UloEvent> Clone() const override { return std::make_unique<Self>(static_cast<const Self&>(*this)); }
};

class QNxPartEvent : public QNxObjectEventOf<QNxPartEvent> {
  using QNxObjectEventOf::QNxObjectEventOf;
};
class QNxComponentEvent : public QNxObjectEventOf<QNxComponentEvent> {
  using QNxObjectEventOf::QNxObjectEventOf;
};
class QNxRepresentationEvent : public QNxObjectEventOf<QNxRepresentationEvent> {
  using QNxObjectEventOf::QNxObjectEventOf;
};
class QNxCompInterfaceInitialEvent : public QNxObjectEventOf<QNxCompInterfaceInitialEvent> {
  using QNxObjectEventOf::QNxObjectEventOf;
};

// Tells that a file to which the design unit is linked has changed.
class QNxLinkFileUpdateEvent : public UloEvent {
 public:
  QNxLinkFileUpdateEvent(const UloSource& designUnit, int item, uint32_t code)
      : UloEvent(designUnit, code), item_(item) {}
  int GetItem() const { return item_; }
  std::unique_ptr<UloEvent> Clone() const override { return std::make_unique<QNxLinkFileUpdateEvent>(*this); }

 private:
  int item_;
};

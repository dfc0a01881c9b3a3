#pragma once

#include <vector>

#include "qn/node/IFragmentObject.h"
#include "qn/node/QNxObject.h"

class QNxComputeContext;

// An object of a fragment that others are computed from, or that is itself computed from others. Making one with a
// fragment puts it in there, and it waits for the next update.
class QNxNode : public QNxObject, public IFragmentObject {
  ULO_PERSISTENT(QNxNode, QNxObject, 5)
 public:
  UloRef<QNxObject> Owner() override { return UloRef<QNxObject>(this); }
  UloRef<QNxFragment> GetFragment() const override { return fragment_; }
  uint32_t GetNodeId() const { return nodeId_; }      // unique in the fragment, never used again
  uint32_t GetChronoId() const { return chronoId_; }  // rises along the browser order; 0: has no place in it

  void SetBrowserLabel(std::wstring label);  // raises node event 2
  void SetVisible(bool visible = true);      // raises node event 2
  bool IsVisible() const { return !hidden_; }
  bool IsBrowserVisible() const override;

  // Has the next update compute the node and all that depends on it.
  void MarkEdited(bool edited);
  void MarkBehind() { MarkEdited(true); }
  bool IsEdited() const { return IsFlagOn(kBehind); }

  bool IsUnsuppressed() const { return suppression_ == kNotSuppressed; }
  bool IsDirectlySuppressed() const { return suppression_ == kDirectly; }
  bool IsIndirectlySuppressed() const { return suppression_ == kIndirectly; }  // what it depends on is suppressed
  // Suppress the node or not. Nothing is computed before the next update; what depends on the node follows at once.
  void SetUnsuppressed();
  void SetDirectlySuppressed();

  bool IsShared() const { return IsFlagOn(kShared); }
  void MarkShared() { SetFlag(kShared); }
  void MarkNotShared() { ClearFlag(kShared); }

  virtual bool CanAppearAtBrowserTopLevel() const { return true; }
  virtual uint32_t GetObjectType() const { return 0; }  // code of the kind of node
  // Whether the node is there for its users only. It is deleted with the last one that depends on it.
  virtual bool EndsWithUsers() const { return false; }

  // The nodes from which it is computed, and those that are computed from it, in the order of connecting
  const std::vector<UloRef<QNxNode>>& Inputs() const { return inputs_; }
  const std::vector<UloRef<QNxNode>>& Users() const { return users_; }
  void DependOn(const UloRef<QNxNode>& input);  // null and a known input change nothing
  void StopDependingOn(const UloRef<QNxNode>& input);

  // Brings the values that the node stands for, or drives, up to date. Its inputs are by then.
  virtual HWxResult Compute(QNxComputeContext* context);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxObject>(this);
    a.Back(fragment_);
    a(nodeId_);
    a(chronoId_);
    a(suppression_);
    a(hidden_);
    a(inputs_);
    a.Back(users_);
  }

 protected:
  QNxNode() = default;
  explicit QNxNode(const UloRef<QNxFragment>& fragment);  // null: a node of no fragment, such as a template
  void OnDelete() override;
  // Tells that a node on which this one depended is deleted; the connection is cut already.
  virtual void InputDeleted(const UloRef<QNxNode>& input) {}
  // Whether the node is suppressed, and due, with what it depends on.
  virtual bool FollowsInputs() const { return true; }
  // Whether something is suppressed that the node can't do without.
  virtual bool LacksInput() const;

 private:
  friend class QNxFragment;
  friend class QNxNodeCopier;
  friend class QNxBrowserOrder;
  friend class QNxUpdate;

  enum ESuppression : uint8_t { kNotSuppressed, kDirectly, kIndirectly };
  void Suppress(ESuppression suppression);
  bool HasSuppressedInput() const { return FollowsInputs() && LacksInput(); }

  UloField<UloRef<QNxFragment>> fragment_;
  UloField<uint32_t> nodeId_;
  UloField<uint32_t> chronoId_;
  UloField<uint8_t> suppression_;
  UloField<bool> hidden_;
  UloField<std::vector<UloRef<QNxNode>>> inputs_;
  UloField<std::vector<UloRef<QNxNode>>> users_;
};

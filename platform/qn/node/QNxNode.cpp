/*
 * Keeps the graph of nodes consistent: a connection is entered both in inputs_ of the user and in
 * users_ of the input, and is cut in both. Suppression runs along it from inputs to users, and a
 * node that changes is marked as edited and waits in pending_ of its fragment for the next update.
 * Deleting a node cuts its connections before it leaves the fragment.
 */
#include "qn/node/QNxNode.h"

#include <algorithm>

#include "qn/browser/QNxBrowserNodes.h"
#include "qn/compute/HWxHospital.h"
#include "qn/compute/QNxUpdate.h"
#include "qn/feature/QNxState.h"
#include "qn/node/QNxEvents.h"
#include "qn/node/QNxFragment.h"
#include "qn/sketch/QNxConstraint.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxNode)
ULO_REGISTER(QNxState)
ULO_REGISTER(QNxConstraint)
ULO_REGISTER(QNxDirectedConstraint)

namespace {
// Finds a node from the end: long lists grow there, and what was added last is looked for most often.
size_t FindFromEnd(const std::vector<UloRef<QNxNode>>& nodes, const UloRef<QNxNode>& node) {
  size_t at = nodes.size();
  while (at > 0 && nodes[at - 1] != node) --at;
  return at;  // one past its index, 0 when it is missing
}

void RemoveFromEnd(UloField<std::vector<UloRef<QNxNode>>>& nodes, const UloRef<QNxNode>& node) {
  if (size_t at = FindFromEnd(nodes, node)) nodes.Erase(at - 1);
}
}  // namespace

QNxNode::QNxNode(const UloRef<QNxFragment>& fragment) : fragment_(fragment) {
  if (fragment) fragment->Add(this);
}

void QNxNode::SetBrowserLabel(std::wstring label) {
  if (fragment_.Get()) {
    // The old label must be counted off before KeepBrowserLabel() replaces it.
    fragment_->CountLabel(KeptBrowserLabel(), -1);
    fragment_->CountLabel(label, 1);
  }
  KeepBrowserLabel(std::move(label));
  QNxNodeEvent::Raise(this);
}

void QNxNode::SetVisible(bool visible) {
  hidden_ = !visible;
  QNxNodeEvent::Raise(this);
}

bool QNxNode::IsBrowserVisible() const {
  const UloRef<QNxBrowserInfoAttribute> info = FindAttribute<QNxBrowserInfoAttribute>();
  return info && info->IsListed();
}

void QNxNode::MarkEdited(bool edited) {
  edited ? SetFlag(kBehind) : ClearFlag(kBehind);
  if (!fragment_.Get()) return;
  if (edited) {
    fragment_->pending_.Add(UloRef<QNxNode>(this));
    // An update that exists already is told directly, besides the entry in pending_.
    if (fragment_->update_) fragment_->update_->Due(this);
  } else {
    fragment_->pending_.Drop(UloRef<QNxNode>(this));
  }
}

void QNxNode::DependOn(const UloRef<QNxNode>& input) {
  const UloRef<QNxNode> self(this);
  if (!input || input == self) return;
  // Either list tells; that of a body with thousands of features is the longer one.
  const bool known =
      inputs_.size() < input->users_.size() ? FindFromEnd(inputs_, input) > 0 : FindFromEnd(input->users_, self) > 0;
  if (known) return;
  inputs_.Append(input);
  input->users_.Append(self);
  // Only the new input can have changed anything, so the full check is made just when that one is
  // suppressed.
  if (suppression_ == kNotSuppressed && !input->IsUnsuppressed() && HasSuppressedInput()) Suppress(kIndirectly);
}

void QNxNode::StopDependingOn(const UloRef<QNxNode>& input) {
  if (!input) return;
  RemoveFromEnd(inputs_, input);
  RemoveFromEnd(input->users_, UloRef<QNxNode>(this));
  // A node suppressed through its inputs alone comes back with the last of them; direct
  // suppression stays.
  if (suppression_ == kIndirectly && !HasSuppressedInput()) Suppress(kNotSuppressed);
}

HWxResult QNxNode::Compute(QNxComputeContext*) { return {}; }

// With a suppressed input the node can't come back fully and becomes kIndirectly.
void QNxNode::SetUnsuppressed() { Suppress(HasSuppressedInput() ? kIndirectly : kNotSuppressed); }

void QNxNode::SetDirectlySuppressed() { Suppress(kDirectly); }

bool QNxNode::LacksInput() const {
  return std::ranges::any_of(inputs_, [](const auto& input) { return input && !input->IsUnsuppressed(); });
}

// Works through a list instead of recursion. If B depends on A and C on B, suppressing A directly
// turns B and C to kIndirectly; releasing A frees B, then C, unless another input holds them back.
void QNxNode::Suppress(ESuppression suppression) {
  std::vector<QNxNode*> changed;
  const auto put = [&changed](QNxNode* node, ESuppression now) {
    // An unchanged node is not put on the list, so its users are left alone.
    if (node->suppression_ == now) return;
    node->suppression_ = now;
    node->MarkEdited(true);
    changed.push_back(node);
  };
  put(this, suppression);
  while (!changed.empty()) {
    const QNxNode* node = changed.back();
    changed.pop_back();
    for (const UloRef<QNxNode>& user : node->users_) {
      // Direct suppression outranks what the inputs say.
      if (!user || user->IsDirectlySuppressed() || !user->FollowsInputs()) continue;
      put(user.Get(), user->HasSuppressedInput() ? kIndirectly : kNotSuppressed);
    }
  }
}

void QNxNode::OnDelete() {
  const UloRef<QNxNode> self(this);
  while (!inputs_.empty()) {
    const UloRef<QNxNode> input = inputs_->back();
    inputs_.Erase(inputs_.size() - 1);
    if (input) RemoveFromEnd(input->users_, self);
  }
  while (!users_.empty()) {
    const UloRef<QNxNode> user = users_->back();
    // Off the list before the user is called, since its InputDeleted() may change connections; the
    // loop reads the list afresh each time.
    users_.Erase(users_.size() - 1);
    if (!user) continue;
    user->StopDependingOn(self);
    user->InputDeleted(self);
    // InputDeleted() may have ended the user, hence the second test.
    if (user) user->MarkEdited(true);
  }
  if (fragment_.Get()) fragment_->Remove(this);
  if (!IsHealthy()) HWxHospital::DischargePatient(self);
  QNxObject::OnDelete();
}

QNxConstraint::QNxConstraint(const UloRef<QNxFragment>& fragment) : QNxNode(fragment) {}

QNxDirectedConstraint::QNxDirectedConstraint(const UloRef<QNxFragment>& fragment,
                                             std::initializer_list<UloRef<QNxNode>> inputs,
                                             std::initializer_list<UloRef<QNxNode>> outputs)
    : QNxConstraint(fragment) {
  // The constraint stands between the two: inputs are computed first, then it, then the outputs.
  for (const UloRef<QNxNode>& input : inputs) DependOn(input);
  for (const UloRef<QNxNode>& output : outputs) {
    if (output) output->DependOn(this);
  }
}

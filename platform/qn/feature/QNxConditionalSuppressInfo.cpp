/*
 * Compares two parameters and switches the nodes that carry its mark off while the condition holds
 * and on when it doesn't. Attach sets the mark and makes the node depend on this state, so that
 * Compute finds it among the users. Switch then gathers what goes with the node, leaves the
 * elements of client features to QNxClientFeature, and sets each node by itself. The setters and
 * Recheck only mark the state as edited, and the switching happens in Compute.
 */
#include "qn/feature/QNxConditionalSuppressInfo.h"

#include <algorithm>
#include <cmath>

#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/part/QNxDerived.h"
#include "qn/units/QNxReal.h"

ULO_REGISTER(QNxConditionalSuppressInfo)
ULO_REGISTER(QNxConditionalSuppressAttribute)

namespace {
// An element of a client feature that is off comes back with it, not before.
bool WaitsForOwner(const UloRef<QNxNode>& node) {
  const UloRef<QNxClientFeature> owner = QNxClientFeature::OwnerOf(node);
  if (!owner || owner->IsUnsuppressed()) return false;
  // The mark lets UnsuppressElements bring the node back with its owner. The attribute can't be
  // null here, because OwnerOf found the owner through it.
  node->FindAttribute<QNxBrowserClientFeatureChildAttribute>()->SetSuppressedByClientFeature(true);
  return true;
}

// The node with the groups that it lies in, with each of which it is switched
QNxNodes WithGroups(UloRef<QNxNode> node) {
  QNxNodes all;
  while (node) {
    all.push_back(node);
    const auto child = node->FindAttribute<QNxBrowserCollectorChildAttribute>();
    node = child ? UloRef<QNxNode>(child->GetParent()) : nullptr;
  }
  return all;
}

// A row and its groups may each have a condition: all must let it go.
bool IsHeldBack(const UloRef<QNxNode>& node) {
  return std::ranges::any_of(WithGroups(node), [](const UloRef<QNxNode>& at) {
    const UloRef<QNxConditionalSuppressInfo> info = QNxConditionalSuppressInfo::Of(at);
    return info && info->Holds();
  });
}
}  // namespace

QNxConditionalSuppressInfo::QNxConditionalSuppressInfo(const UloRef<QNxFragment>& fragment,
                                                       const UloRef<QNxReal>& parameter,
                                                       const UloRef<QNxReal>& rightHandSide)
    : QNxState(fragment), parameter_(parameter), rightHandSide_(rightHandSide) {
  DependOn(parameter);
  DependOn(rightHandSide);
}

void QNxConditionalSuppressInfo::SetParameter(const UloRef<QNxReal>& parameter) {
  // If both sides are the same parameter, the other side still needs the dependency. SetRHS makes
  // the same check.
  if (parameter_.Get() != rightHandSide_.Get()) StopDependingOn(parameter_.Get());
  parameter_ = parameter;
  DependOn(parameter);
  MarkEdited(true);
}

void QNxConditionalSuppressInfo::SetRHS(const UloRef<QNxReal>& rightHandSide) {
  const UloRef<QNxReal> old = rightHandSide_;
  if (old == rightHandSide) return;
  rightHandSide_ = rightHandSide;
  DependOn(rightHandSide);
  MarkEdited(true);
  if (old && old != parameter_.Get()) QNxFeatureUtil::DisconnectNodes(old, {UloRef<QNxNode>(this)});
}

void QNxConditionalSuppressInfo::SetCondition(Condition condition) {
  condition_ = condition;
  MarkEdited(true);
}

bool QNxConditionalSuppressInfo::Holds() const {
  // With a side missing nothing is held back.
  if (!parameter_.Get() || !rightHandSide_.Get()) return false;
  const double left = parameter_->GetValue(), right = rightHandSide_->GetValue();
  // The tolerance is absolute for values up to 1 and relative above. For 1000 and 1000.0000005 it
  // is about 0.000001, so the two count as equal: E_LessOrEqual holds and E_Less doesn't.
  const bool equal = std::abs(left - right) <= 1e-9 * std::max({1.0, std::abs(left), std::abs(right)});
  switch (condition_) {
    case E_Less:
      return left < right && !equal;
    case E_LessOrEqual:
      return left < right || equal;
    case E_Equal:
      return equal;
    case E_NotEqual:
      return !equal;
    case E_GreaterOrEqual:
      return left > right || equal;
    case E_Greater:
      return left > right && !equal;
  }
  return false;
}

HWxResult QNxConditionalSuppressInfo::Compute(QNxComputeContext*) {
  const bool suppressed = Holds();
  const std::vector<UloRef<QNxNode>> users = Users();
  for (const UloRef<QNxNode>& user : users) {
    // Depending on this state is not enough: only nodes whose mark names it are switched.
    if (Of(user) == UloRef<QNxConditionalSuppressInfo>(this)) Switch(user, suppressed);
  }
  return {};
}

QNxNodeSet QNxConditionalSuppressInfo::GetSuppressedTogether(const UloRef<QNxNode>& node) {
  QNxNodeSet together;
  if (UloRef<QNxFeature>(node)) together.Add(node);
  // The elements are left out on purpose, since SuppressElements must also mark them.
  if (const UloRef<QNxClientFeature> client(node); client) return {client, client->GetClientFeatureCopier()};
  const UloRef<QNxDerivedOccFeature> derived(node);
  // A derived occurrence feature stands for its collector, whose children are switched with it.
  const UloRef<QNxBrowserCollector> group(derived ? UloRef<QNxNode>(derived->GetOccCollector()) : node);
  if (!group) return together;
  for (const UloRef<QNxNode>& child : group->GetChildren()) {
    const bool isGroup = !!UloRef<QNxBrowserCollector>(child);
    if (isGroup || UloRef<QNxFeature>(child)) together.Add(child);
    // The recursion also brings in the copier of a client feature that lies in the group.
    if (isGroup) together.Add(GetSuppressedTogether(child));
  }
  return together;
}

UloRef<QNxConditionalSuppressInfo> QNxConditionalSuppressInfo::Of(const UloRef<QNxNode>& node) {
  const auto mark = node ? node->FindAttribute<QNxConditionalSuppressAttribute>() : nullptr;
  return mark ? mark->GetInfo() : UloRef<QNxConditionalSuppressInfo>();
}

void QNxConditionalSuppressInfo::Attach(const UloRef<QNxNode>& node, const UloRef<QNxConditionalSuppressInfo>& info) {
  const UloRef<QNxConditionalSuppressInfo> old = Of(node);
  if (old == info) return;
  if (const auto mark = node->FindAttribute<QNxConditionalSuppressAttribute>()) node->DeleteAttribute(mark);
  if (old) QNxFeatureUtil::DisconnectNodes(old, {node});
  // A null info only detaches, and nothing here switches the node.
  if (!info) return;
  Ulo::New<QNxConditionalSuppressAttribute>(Ulo::SegmentOf(node), UloRef<QNxObject>(node), info);
  node->DependOn(info);
  // The state must be computed again even if its parameters haven't changed, or the new node would
  // not be switched.
  info->MarkEdited(true);
}

void QNxConditionalSuppressInfo::Switch(const UloRef<QNxNode>& node, bool suppressed) {
  if (!suppressed && WaitsForOwner(node)) return;
  QNxNodeSet nodes{node};
  nodes.Add(GetSuppressedTogether(node));
  // This must come before the loop: UnsuppressElements returns at once for a node that is already
  // on. A node that has the wanted state needs no new marks on its elements.
  if (node->IsDirectlySuppressed() != suppressed) {
    suppressed ? QNxClientFeature::SuppressElements(node, nodes) : QNxClientFeature::UnsuppressElements(node, nodes);
  }
  for (const UloRef<QNxNode>& one : nodes) {
    // One condition is enough to switch off, but all must agree to switch on. If a group with A
    // and B returns while B's own condition holds, A comes back and B stays off.
    if (!one || one->IsDirectlySuppressed() == suppressed || (!suppressed && IsHeldBack(one))) continue;
    suppressed ? one->SetDirectlySuppressed() : one->SetUnsuppressed();
  }
}

void QNxConditionalSuppressInfo::Recheck(const UloRef<QNxNode>& node) {
  // The groups are included because the condition of any of them may decide about the node.
  for (const UloRef<QNxNode>& at : WithGroups(node)) {
    if (const UloRef<QNxConditionalSuppressInfo> info = Of(at); info) info->MarkEdited(true);
  }
}

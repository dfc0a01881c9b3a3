/*
 * Keeps the nodes of a fragment by id, together with what is looked up beside them: tables,
 * labels, variables and the order by chrono id. Add gives a node its id and marks it edited;
 * computing takes the mark off, and Remove clears the node out of the lookups. Roll moves the step
 * at which bodies answer, and PresentChronoId tells that step to readers.
 */
#include "qn/node/QNxFragment.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/compute/QNxUpdate.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxTemplate.h"
#include "qn/node/QNxLostIds.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/units/QNxReal.h"
#include "ulo/UloStream.h"
#include "zo/handles/UloKernelEntityWrapper.h"
#include "zo/handles/XTxFeatureTag.h"

ULO_REGISTER(QNxFragment)

QNxFragment::QNxFragment(const UloRef<QNxComplexTemplate>& container) : container_(container) {}

UloRef<QNxFragment> QNxFragment::Of(const UloRef<QNxObject>& object) {
  auto* holder = dynamic_cast<IFragmentObject*>(object.Get());
  return holder ? holder->GetFragment() : nullptr;
}

// The counter only moves on, so an id is not given twice. It starts at 1, which leaves 0 to mean
// no node.
uint32_t QNxFragment::TakeNodeId() {
  const uint32_t id = nextNodeId_;
  nextNodeId_ = id + 1;
  QNxLostIds::Of(UloRef<QNxFragment>(this)).Given(id);
  return id;
}

// The id comes first, as it is the key under which the node is filed.
void QNxFragment::Add(QNxNode* node) {
  node->nodeId_ = TakeNodeId();
  const UloRef<QNxNode> self(node);
  nodes_.Put(node->nodeId_, self);
  if (const UloRef<QNxDeselTableNode> table(self); table) tables_.Append(table);
  node->MarkEdited(true);
}

void QNxFragment::Remove(QNxNode* node) {
  const UloRef<QNxNode> self(node);
  CountLabel(node->KeptBrowserLabel(), -1);
  nodes_.Drop(node->nodeId_);
  tables_.Remove(UloRef<QNxDeselTableNode>(self));
  pending_.Drop(self);
  // Another node may stand at this chrono id by now; its entry has to stay.
  const auto place = order_->find(node->chronoId_);
  if (place != order_.end() && place->second == self) order_.Drop(node->chronoId_);
}

void QNxFragment::OnDelete() {
  // Walks a copy from the latest node back to the first, so the walk does not hang on nodes_ while
  // nodes go.
  QNxNodes nodes = GetNodes();
  for (size_t i = nodes.size(); i-- > 0;) Ulo::Delete(nodes[i]);
  QNxObject::OnDelete();
}

QNxNodes QNxFragment::GetNodes() const { return GetNodesFrom(0); }

QNxNodes QNxFragment::GetNodesFrom(uint32_t id) const {
  QNxNodes nodes;
  // The id itself need not exist: with nodes 1, 2 and 5, asking from 3 gives just 5.
  for (auto at = nodes_->lower_bound(id); at != nodes_.end(); ++at) nodes.push_back(at->second);
  return nodes;
}

UloRef<QNxNode> QNxFragment::GetNode(uint32_t id, bool) const {
  auto found = nodes_->find(id);
  return found == nodes_.end() ? nullptr : found->second;
}

UloRef<QNxNode> QNxFragment::GetNode(const XTxFeatureTag& tag) const {
  return tag.IsEmpty() ? nullptr : GetNode(tag.levels.front().node);
}

// An id in use is refused, even when it is the node's own. The counter is lifted past the new id:
// with 8 as the next one, id 12 makes it 13, while id 5 leaves it at 8. A body's wrapper carries
// the id too and has to follow.
void QNxFragment::ResetNodeId(const UloRef<QNxNode>& node, uint32_t id) {
  if (!node || node->fragment_.Get() != UloRef<QNxFragment>(this) || id == 0 || GetNode(id)) return;
  nodes_.Drop(node->nodeId_);
  node->nodeId_ = id;
  nodes_.Put(id, node);
  nextNodeId_ = std::max(nextNodeId_.Get(), id + 1);
  if (const UloRef<QNxBody> body(node); body && body->GetWrapper()) body->GetWrapper()->SetBodyId(id);
}

void QNxFragment::SearchForNodes(const std::function<bool(const UloRef<QNxNode>&)>& accept, QNxNodeOutput found, bool) {
  for (const UloRef<QNxNode>& node : GetNodes()) {
    if (accept(node)) found.Add(node);
  }
}

std::wstring QNxFragment::GetDimensionName() {
  std::wstring name;
  do {
    name = L"d" + std::to_wstring(nextDimension_);
    // Names in use are skipped and their numbers spent: from 3 with "d3" taken, the answer is "d4"
    // and the counter stands at 5.
    nextDimension_ = nextDimension_ + 1;
  } while (variables_->contains(name));
  return name;
}

UloRef<QNxScalar> QNxFragment::FindVariable(const std::wstring& name) const {
  auto found = variables_->find(name);
  return found == variables_.end() ? nullptr : found->second;
}

bool QNxFragment::AddVariable(const std::wstring& name, const UloRef<QNxScalar>& variable) {
  if (name.empty() || variables_->contains(name)) return false;
  variables_.Put(name, variable);
  return true;
}

// Counts on from the last number given for the prefix, so lower numbers that became free are not
// used again. The label itself is not counted here; that is for CountLabel.
std::wstring QNxFragment::NewLabel(const std::wstring& prefix) {
  const auto last = labelNumbers_->find(prefix);
  uint32_t number = last == labelNumbers_.end() ? 0 : last->second;
  std::wstring label;
  do label = prefix + std::to_wstring(++number);
  while (HasLabel(label));
  labelNumbers_.Put(prefix, number);
  return label;
}

void QNxFragment::CountLabel(const std::wstring& label, int change) {
  if (label.empty()) return;
  const auto known = labels_->find(label);
  // Signed, so that taking one from an unknown label gives -1 and not a huge number.
  const int count = (known == labels_.end() ? 0 : static_cast<int>(known->second)) + change;
  if (count > 0) {
    labels_.Put(label, static_cast<uint32_t>(count));
  } else {
    // HasLabel only asks whether there is an entry, so none may stay with a count of zero.
    labels_.Drop(label);
  }
}

void QNxFragment::DependencyChange(const UloRef<QNxNode>& node, bool) {
  if (node) node->MarkEdited(true);
}

uint32_t QNxFragment::PresentChronoId() const {
  // A running update knows its own place and goes before the stored step. Otherwise a step with
  // chrono id 7 gives 7 when the bodies stand before it and 8 when behind.
  if (update_) return update_->PresentChronoId();
  return present_.Get() ? present_->GetChronoId() + (presentIsBefore_ ? 0 : 1) : QNxUpdate::kEnd;
}

void QNxFragment::Roll(const UloRef<QNxNode>& node, bool before) {
  present_ = node;
  presentIsBefore_ = before;
  if (node) {
    // Starts at the node itself, whichever side of it is asked for.
    for (auto at = order_->lower_bound(node->GetChronoId()); at != order_.end(); ++at) {
      const UloRef<QNxFeature> feature(at->second);
      if (!feature) continue;
      for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) shown_.Add(body);
    }
  }
  // Bodies gathered by earlier calls are shown again too, as a roll forward from step 5 to 9 also
  // concerns those used between. The set is emptied only on reaching the end.
  for (const UloRef<QNxBody>& body : shown_) {
    if (body) body->Show();
  }
  if (!node) shown_ = std::unordered_set<UloRef<QNxBody>>();
}

std::vector<UloRef<QNxBody>> QNxFragment::TakeChangedBodies() {
  std::vector<UloRef<QNxBody>> changed;
  for (const UloRef<QNxBody>& body : changedBodies_) {
    if (body) changed.push_back(body);
  }
  // The set has no order of its own; sorting by node id gives the order of making.
  std::sort(changed.begin(), changed.end(),
            [](const auto& a, const auto& b) { return a->GetNodeId() < b->GetNodeId(); });
  changedBodies_ = std::unordered_set<UloRef<QNxBody>>();
  return changed;
}

// Looks at the marks of the nodes that wait, for callers may take one off themselves.
int QNxFragment::GetFragmentState(bool) const {
  const auto waits = [](const UloRef<QNxNode>& node) { return node && node->IsEdited(); };
  return std::any_of(pending_.begin(), pending_.end(), waits) ? 3 : 1;
}

HWxResult QNxFragment::ComputeSetNoSort(const QNxNodeInput& nodes, QNxComputeContext* context) {
  for (const UloRef<QNxNode>& node : nodes) {
    if (!node) continue;
    HWX_TRY(node->Compute(context));
    // Taken off only after Compute. GetFragmentState then no longer counts the node as waiting,
    // even if it is still in pending_.
    node->MarkEdited(false);
    if (context) context->AddComputedNode(node);
  }
  return {};
}

HWxResult QNxFragment::ComputeSetWithSort(const QNxNodeInput& nodes, QNxComputeContext* context) {
  // Sorts a copy; the caller's list keeps its order.
  QNxNodes sorted(nodes.begin(), nodes.end());
  SortNodesComputeOrder(sorted);
  return ComputeSetNoSort(sorted, context);
}

void QNxFragment::RemoveVariable(const std::wstring& name) { variables_.Drop(name); }

bool QNxFragment::HasLabel(const std::wstring& label) const { return labels_->contains(label); }

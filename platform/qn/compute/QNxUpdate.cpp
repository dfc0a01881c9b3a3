#include "qn/compute/QNxUpdate.h"

#include <algorithm>

#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/compute/HWxHospital.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxFragment.h"
#include "ulo/UloException.h"
#include "ulo/UloJournal.h"

namespace {
constexpr HWxSource Fail{"qn\\QNxUpdate"};
constexpr uint32_t E_Circular = 0xE00D0001;
constexpr int kMostTimes = 8;  // that a node is computed in one update: more means that it goes round in a circle

// The place of a node in the queue. Nodes without one in the order come last: by then most of them were computed for
// another one.
uint32_t OrderOf(const UloRef<QNxNode>& node) { return node->GetChronoId() - 1; }

void SetHealth(const UloRef<QNxNode>& node, const HWxResult& result) {
  const UloRef<UloIDed> patient(node);
  if (result.Severity() < HWxResult::E_Warning) {
    if (node->IsHealthy()) return;
    node->SetHealthy();
    HWxHospital::DischargePatient(patient);
    return;
  }
  result.IsOk() ? node->SetSick() : node->SetComatose();
  HWxHospital::AdmitPatient(patient, result.Text());
}
}  // namespace

QNxUpdate::QNxUpdate(const UloRef<QNxFragment>& fragment, QNxComputeContext& context, const UloRef<QNxNode>& rollPoint)
    : fragment_(fragment),
      context_(context),
      rollPoint_(rollPoint ? rollPoint->GetChronoId() : kEnd),
      stopNode_(QNxBrowserUtil::GetStopNode(fragment) ? QNxBrowserUtil::GetStopNode(fragment)->GetChronoId() : kEnd) {
  fragment_->update_ = this;
}

bool QNxUpdate::IsRolledBack(const QNxFragment& fragment) { return !fragment.update_ && fragment.present_.Get(); }

QNxUpdate::~QNxUpdate() {
  fragment_->update_ = nullptr;
  ahead_.Clear();
  for (const zox::BodyShape& shape : replaced_) shape.Rest();
}

void QNxUpdate::Due(const UloRef<QNxNode>& first) {
  QNxNodes due{first};
  while (!due.empty()) {
    const UloRef<QNxNode> node = due.back();
    due.pop_back();
    if (!node) continue;
    Entry& entry = entries_[node];
    if (entry.due) continue;
    entry.due = true;
    entry.place = {OrderOf(node), node->GetNodeId()};
    queue_.emplace(entry.place, node);
    for (const UloRef<QNxNode>& user : node->Users()) {
      if (user && user->FollowsInputs()) due.push_back(user);
    }
  }
}

HWxResult QNxUpdate::Run() {
  for (const UloRef<QNxNode>& node : QNxNodes(fragment_->pending_.begin(), fragment_->pending_.end())) {
    if (node && node->IsEdited()) {
      Due(node);
    } else {
      fragment_->pending_.Drop(node);
    }
  }
  LookAhead();
  while (!queue_.empty()) {
    const UloRef<QNxNode> node = queue_.begin()->second;
    if (node) {
      ComputeWithInputs(node);
    } else {
      queue_.erase(queue_.begin());
    }
  }
  return first_;
}

// Computes features ahead, within a transaction only: without one nobody could tell whether something has changed
// since.
void QNxUpdate::LookAhead() {
  QNxNodeSet due;
  int features = 0;
  for (const auto& [place, node] : queue_) {
    if (due.Add(node) && UloRef<QNxFeature>(node)) ++features;
  }
  if (features > 1 && UloJournal::Running()) ahead_.Run(due, std::min(rollPoint_, stopNode_), context_);
}

// Computes a node after its inputs. It keeps a list instead of calling itself: a chain of parameters may be thousands
// long.
void QNxUpdate::ComputeWithInputs(const UloRef<QNxNode>& first) {
  struct Visit {
    UloRef<QNxNode> node;
    uint32_t present;
    size_t input = 0;
  };
  std::vector<Visit> visits;
  const auto enter = [&](const UloRef<QNxNode>& node, uint32_t present) {
    Entry& entry = entries_[node];
    entry.due = false;
    queue_.erase({entry.place, node});
    visits.push_back({node, node->GetChronoId() ? node->GetChronoId() : present});
  };
  enter(first, kEnd);
  while (!visits.empty()) {
    Visit& visit = visits.back();
    if (visit.node && visit.node->FollowsInputs() && visit.input < visit.node->Inputs().size()) {
      const UloRef<QNxNode> input = visit.node->Inputs()[visit.input++];
      const auto entry = entries_.find(input);
      if (input && entry != entries_.end() && entry->second.due) enter(input, visit.present);
      continue;
    }
    present_ = visit.present;
    const UloRef<QNxNode> node = visit.node;
    visits.pop_back();
    if (node && !IsBehindEnd(node)) Compute(node);
  }
  present_ = kEnd;
}

bool QNxUpdate::IsBehindEnd(const UloRef<QNxNode>& node) {
  const uint32_t place = node->GetChronoId();
  if (!node->FollowsInputs() || place <= std::min(rollPoint_, stopNode_)) return false;
  node->SetFlag(QNxObject::kBehind);
  if (place > stopNode_) {
    fragment_->pending_.Drop(node);
  } else {
    fragment_->pending_.Add(node);
  }
  return true;
}

void QNxUpdate::Compute(const UloRef<QNxNode>& node) {
  node->MarkEdited(false);
  if (!node->IsUnsuppressed()) {
    if (const UloRef<QNxFeature> feature(node); feature) feature->Undo();
    return context_.AddSuppressedNode(node);
  }
  Entry& entry = entries_[node];
  if (!entry.computed) entry.failedBefore = node->IsComatose();
  const bool circular = ++entry.computed > kMostTimes, failedBefore = entry.failedBefore;
  HWxResultMessageParent messages;
  const HWxResult result = circular ? Fail(E_Circular, 119) : ComputeNoting(node);
  if (!node) return;  // a feature may delete itself
  SetHealth(node, result);
  context_.AddComputedNode(node);
  if (result.IsOk()) return;
  if (failedBefore) return messages.AbortMessages();
  QNxSpoiltNodes::Note(node, result.Text());
  if (first_.IsOk()) first_ = result;
}

// Computes a node and notes whether its values have changed. A feature that was computed ahead with other values than
// it has now is computed again.
HWxResult QNxUpdate::ComputeNoting(const UloRef<QNxNode>& node) {
  const auto compute = [&] { return node->Compute(&context_); };
  if (ahead_.IsEmpty()) return Ulo::ResultOf(compute);
  const auto hasChanged = [this](const UloRef<QNxNode>& input) { return changed_.contains(input); };
  const bool follows = std::ranges::any_of(node->Inputs(), hasChanged);
  if (const UloRef<QNxFeature> feature(node); feature) {
    if (follows) ahead_.Drop(feature);
    return Ulo::ResultOf(compute);
  }
  const size_t recorded = UloJournal::Running()->Count();
  const HWxResult result = Ulo::ResultOf(compute);
  if (follows || UloJournal::Running()->Count() != recorded) changed_.insert(node);
  return result;
}

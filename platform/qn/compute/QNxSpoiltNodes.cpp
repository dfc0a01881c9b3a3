/*
 * Collects the nodes that fail to compute while a change runs, and tells the user about them.
 * Scopes form a chain on each thread, from the innermost outwards, and Note enters a failure in
 * those whose component shares the node's database. What was noted is only a candidate: FindSpoilt
 * sifts it at the time of telling, which therefore has to come after the update.
 */
#include "qn/compute/QNxSpoiltNodes.h"

#include <algorithm>
#include <set>
#include <utility>

#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxComponent.h"
#include "ulo/Ulo.h"

namespace {
constexpr std::uint32_t kSpoilt = 0xA04BF204, kRefused = 0xA04BF205;

// Scopes have to end on the thread that began them and in reverse order, since the destructor puts
// back what the constructor found here.
thread_local QNxSpoiltNodes* innermost = nullptr;

UloRef<QNxNode> RowOf(const UloRef<QNxNode>& node) {
  return node->IsBrowserVisible() ? node : QNxBrowserUtil::GetTopLevelBrowserParent(node);
}

// Nobody misses what stands below the end of the part, nor what only that needs.
bool IsMissed(const UloRef<QNxNode>& node) {
  if (const UloRef<QNxNode> row = RowOf(node)) {
    return !QNxBrowserUtil::GetStopNode(row->GetFragment()) || QNxBrowserUtil::IsAnyNodeAboveStopNode(row);
  }
  // Without a row, a node that nothing uses counts as missed; otherwise one missed user is enough.
  return node->Users().empty() || std::ranges::any_of(node->Users(), IsMissed);
}

// The label by which the user knows a node: one that is not listed belongs to the row above it, or to what needs it.
std::wstring LabelOf(const UloRef<QNxNode>& node) {
  const UloRef<QNxNode> row = RowOf(node);
  std::wstring label = (row ? row : node)->GetBrowserLabel();
  for (size_t i = 0; label.empty() && i < node->Users().size(); ++i) label = LabelOf(node->Users()[i]);
  return label;
}
}  // namespace

QNxSpoiltNodes::QNxSpoiltNodes(const UloRef<QNxComponent>& component)
    : component_(component), enclosing_(std::exchange(innermost, this)) {}

QNxSpoiltNodes::~QNxSpoiltNodes() { innermost = enclosing_; }

void QNxSpoiltNodes::Note(const UloRef<QNxNode>& node, const std::wstring& reason) {
  for (QNxSpoiltNodes* scope = innermost; scope; scope = scope->enclosing_) {
    if (Ulo::DatabaseOf(scope->component_) == Ulo::DatabaseOf(node)) scope->failed_[node] = reason;
  }
}

QNxSpoiltNodes::Reasons QNxSpoiltNodes::FindSpoilt() const {
  Reasons spoilt = failed_;
  std::erase_if(spoilt, [](const auto& failure) {
    // A node may be gone or computed again since it was noted. The null test comes first, as the
    // others look into the node.
    return !failure.first || !failure.first->IsComatose() || !IsMissed(failure.first);
  });
  return spoilt;
}

void QNxSpoiltNodes::TellAsWarnings() {
  const std::vector<HWxResult> told = messages_.Pending();
  messages_.AbortMessages();
  for (const HWxResult& message : told) {
    if (message.Severity() != HWxResult::E_Error) HWxResultMessageParent::Post(message);
  }
  std::set<std::wstring> known;
  for (const auto& [node, reason] : FindSpoilt()) {
    const std::wstring label = LabelOf(node);
    // Several nodes can share one label, so only the first of them gives its reason.
    if (known.insert(label).second) (void)HWxWarning(kSpoilt, {label, reason});
  }
}

void QNxSpoiltNodes::TellWhoRefuses() const {
  std::wstring names;
  std::set<std::wstring> known;
  for (const auto& [node, reason] : FindSpoilt()) {
    const std::wstring label = LabelOf(node);
    if (known.insert(label).second) names += (names.empty() ? L"" : L", ") + label;
  }
  if (!names.empty()) (void)HWxWarning(kRefused, {names});
}

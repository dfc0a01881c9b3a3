#include "qn/compute/QNxSpoiltNodes.h"

#include <algorithm>
#include <set>

#include "qn/browser/QNxBrowserUtil.h"
#include "qn/compute/HWxHospital.h"
#include "qn/part/QNxComponent.h"
#include "ulo/Ulo.h"

namespace {
constexpr std::uint32_t kSpoilt = 0xA04BF204, kRefused = 0xA04BF205;

// The label by which the user knows a node: one that is not listed belongs to the row above it, or to what needs it.
std::wstring LabelOf(const UloRef<QNxNode>& node) {
  const UloRef<QNxNode> row = node->IsBrowserVisible() ? node : QNxBrowserUtil::GetTopLevelBrowserParent(node);
  std::wstring label = (row ? row : node)->GetBrowserLabel();
  for (size_t i = 0; label.empty() && i < node->Users().size(); ++i) label = LabelOf(node->Users()[i]);
  return label;
}
}  // namespace

QNxSpoiltNodes::QNxSpoiltNodes(const UloRef<QNxComponent>& component)
    : component_(component), sickBefore_(FindSick()) {}

std::vector<UloRef<UloIDed>> QNxSpoiltNodes::FindSick() const {
  const UloRef<HWxHospital> hospital = component_ ? HWxHospital::Of(Ulo::DatabaseOf(component_)) : nullptr;
  return hospital ? hospital->GetPatients() : std::vector<UloRef<UloIDed>>();
}

std::vector<UloRef<QNxNode>> QNxSpoiltNodes::FindSpoilt() const {
  std::vector<UloRef<QNxNode>> spoilt;
  for (const UloRef<UloIDed>& patient : FindSick()) {
    const UloRef<QNxNode> node(patient);
    if (node && node->IsComatose() && !std::ranges::binary_search(sickBefore_, patient)) spoilt.push_back(node);
  }
  return spoilt;
}

void QNxSpoiltNodes::TellAsWarnings() {
  const std::vector<HWxResult> told = messages_.Pending();
  messages_.AbortMessages();
  for (const HWxResult& message : told) {
    if (message.Severity() != HWxResult::E_Error) HWxResultMessageParent::Post(message);
  }
  std::set<std::wstring> known;
  for (const UloRef<QNxNode>& node : FindSpoilt()) {
    const std::wstring label = LabelOf(node), reason = HWxHospital::Of(Ulo::DatabaseOf(node))->GetTooltip(node);
    if (known.insert(label).second) (void)HWxWarning(kSpoilt, {label, reason});
  }
}

void QNxSpoiltNodes::TellWhoRefuses() const {
  std::wstring names;
  std::set<std::wstring> known;
  for (const UloRef<QNxNode>& node : FindSpoilt()) {
    const std::wstring label = LabelOf(node);
    if (known.insert(label).second) names += (names.empty() ? L"" : L", ") + label;
  }
  if (!names.empty()) (void)HWxWarning(kRefused, {names});
}

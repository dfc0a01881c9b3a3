#include "qn/compute/QNxSpoiltNodes.h"

#include <algorithm>

#include "qn/browser/QNxBrowserUtil.h"
#include "qn/compute/HWxHospital.h"
#include "qn/part/QNxComponent.h"
#include "ulo/Ulo.h"

namespace {
constexpr std::uint32_t kSpoilt = 0xA04BF204;
}  // namespace

QNxSpoiltNodes::QNxSpoiltNodes(const UloRef<QNxComponent>& component)
    : component_(component), sickBefore_(FindSick()) {}

std::vector<UloRef<UloIDed>> QNxSpoiltNodes::FindSick() const {
  const UloRef<HWxHospital> hospital = component_ ? HWxHospital::Of(Ulo::DatabaseOf(component_)) : nullptr;
  return hospital ? hospital->GetPatients() : std::vector<UloRef<UloIDed>>();
}

void QNxSpoiltNodes::TellAsWarnings() {
  std::vector<HWxResult> told = messages_.Pending();
  messages_.AbortMessages();
  for (const HWxResult& message : told) {
    if (message.Severity() != HWxResult::E_Error) HWxResultMessageParent::Post(message);
  }
  for (const UloRef<UloIDed>& patient : FindSick()) {
    const UloRef<QNxNode> node(patient);
    if (!node || !node->IsComatose() || std::ranges::binary_search(sickBefore_, patient)) continue;
    const UloRef<QNxNode> row = node->IsBrowserVisible() ? node : QNxBrowserUtil::GetTopLevelBrowserParent(node);
    const std::wstring reason = HWxHospital::Of(Ulo::DatabaseOf(patient))->GetTooltip(patient);
    (void)HWxWarning(kSpoilt, {(row ? row : node)->GetBrowserLabel(), reason});
  }
}

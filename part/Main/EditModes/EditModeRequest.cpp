#include "Main/EditModes/EditModeRequest.h"

#include "hwx/HWxResultMessageParent.h"

HWxResult EditModeRequest::UpdateWhole(const UloRef<QNxPart>& part) {
  HWxResultMessageParent reasons;
  (void)part->UpdateComponent(false, nullptr);
  std::wstring sick;
  for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) {
    if (feature->IsHealthy() || !feature->IsUnsuppressed()) continue;
    sick += (sick.empty() ? L"" : L", ") + feature->GetBrowserLabel();
  }
  if (sick.empty()) return {};
  HWxResult warning = HWxWarning(0xA04BF203, {sick});
  warning.Adopt(reasons);
  return warning;
}

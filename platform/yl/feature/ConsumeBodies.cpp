#include "yl/feature/ConsumeBodies.h"

#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeatureUtil.h"

void ConsumeBodies(const UloRef<QNxFeature>& feature, const std::vector<UloRef<QNxBody>>& bodies) {
  QNxNodeSet makers, below, released;
  for (const UloRef<QNxBody>& body : bodies) {
    const UloRef<QNxFeature> maker = body && !body->GetChangers().empty() ? body->GetChangers().front() : nullptr;
    if (maker != feature) makers.Add(maker);
  }
  QNxBrowserUtil::GetBrowserChildren(feature, below);
  for (const UloRef<QNxNode>& node : below) {
    if (!makers.Remove(node) && UloRef<QNxFeature>(node)) released.Add(node);
  }
  QNxFeatureUtil::SetUnconsumed(feature, released);  // or they would be deleted with it
  if (!SVxUtil::GetPreferences()->GetPartPreferences().consumeInputsInBrowser) return;
  QNxFeatureUtil::ConsumeFeaturesInBrowser(feature, makers, QNxFeatureUtil::BrowserConsumptionFilter);
}

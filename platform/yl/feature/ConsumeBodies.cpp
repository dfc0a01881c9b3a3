#include "yl/feature/ConsumeBodies.h"

#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeatureUtil.h"

void ConsumeBodies(const UloRef<QNxFeature>& feature, const std::vector<UloRef<QNxBody>>& bodies) {
  if (!SVxUtil::GetPreferences()->GetPartPreferences().consumeInputsInBrowser) return;
  QNxNodeSet makers;
  for (const UloRef<QNxBody>& body : bodies) {
    const UloRef<QNxFeature> maker = body && !body->GetChangers().empty() ? body->GetChangers().front() : nullptr;
    if (maker && maker != feature && QNxBrowserUtil::GetBrowserParent(maker) != feature) makers.Add(maker);
  }
  QNxFeatureUtil::ConsumeFeaturesInBrowser(feature, makers, QNxFeatureUtil::BrowserConsumptionFilter);
}

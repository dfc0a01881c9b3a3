/*
 * Finds the features that began the bodies a feature uses, and rearranges the browser rows below
 * that feature to match its present inputs.
 */
#include "yl/feature/ConsumeBodies.h"

#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeatureUtil.h"

static QNxNodeSet MakersOf(const std::vector<UloRef<QNxBody>>& bodies, const UloRef<QNxFeature>& user) {
  QNxNodeSet makers;
  for (const UloRef<QNxBody>& body : bodies) {
    // The first changer counts as the maker. The feature itself is left out, so a body that it
    // began does not make it its own input.
    const UloRef<QNxFeature> maker = body && !body->GetChangers().empty() ? body->GetChangers().front() : nullptr;
    if (maker != user) makers.Add(maker);
  }
  return makers;
}

QNxNodeSet GetMakersOfInputs(const UloRef<QNxFeature>& feature) {
  std::vector<UloRef<QNxBody>> bodies = feature->GetConsumedBodies();
  for (const UloRef<QNxNode>& hidden : QNxFeatureUtil::GetHidden(feature)) bodies.emplace_back(hidden);
  return MakersOf(bodies, feature);
}

void ConsumeBodies(const UloRef<QNxFeature>& feature, const std::vector<UloRef<QNxBody>>& bodies) {
  QNxNodeSet makers = MakersOf(bodies, feature), below, released;
  QNxBrowserUtil::GetBrowserChildren(feature, below);
  for (const UloRef<QNxNode>& node : below) {
    // Remove also strikes out makers that are below already. With S1 and S2 below and makers S2
    // and S3, S1 is released, S2 stays and S3 is left to be consumed.
    if (!makers.Remove(node) && UloRef<QNxFeature>(node)) released.Add(node);
  }
  QNxFeatureUtil::SetUnconsumed(feature, released);  // or they would be deleted with it
  if (!SVxUtil::GetPreferences()->GetPartPreferences().consumeInputsInBrowser) return;
  QNxFeatureUtil::ConsumeFeaturesInBrowser(feature, makers, QNxFeatureUtil::BrowserConsumptionFilter);
}

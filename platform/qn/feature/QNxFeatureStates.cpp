/*
 * Registers the persistent classes of the header and holds their longer functions. A collector
 * makes its state depend on input features, which FindInputFeatures can gather, and a decal
 * feature takes its pictures, sketch and wrap option when it is made.
 */
#include "qn/feature/QNxFeatureStates.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"

ULO_REGISTER(QNxFeatureDimInfoState)
ULO_REGISTER(QNxVarekFreeformInputFeaturesState)
ULO_REGISTER(QNxVarekFreeformInputFeaturesCollector)
ULO_REGISTER(QNxDecalFeature)

QNxVarekFreeformInputFeaturesCollector::QNxVarekFreeformInputFeaturesCollector(
    const UloRef<QNxFragment>& fragment, const UloRef<QNxVarekFreeformInputFeaturesState>& state)
    : QNxDirectedConstraint(fragment, {}, {state}) {
  if (!state) return;
  // Reads the list once. Features that are set in the state later do not become dependencies
  // through this.
  for (const UloRef<QNxFeature>& feature : state->GetFeatures()) DependOn(feature);
}

void QNxVarekFreeformInputFeaturesCollector::FindInputFeatures(const UloRef<QNxFeature>& feature,
                                                               QNxVarekFreeformInputFeaturesState::Features& found) {
  const auto matched = feature ? feature->State<QNxMatchedBody>(QNxFreeformState::kSource) : nullptr;
  const UloRef<QNxBody> source = matched ? matched->GetBody() : nullptr;
  if (!source) return;
  for (const UloRef<QNxFeature>& changer : source->GetChangers()) {
    // Keeps what came before the feature: with changers 3, 5 and 9 and a feature numbered 7, the
    // first two are found. Results are appended to what found already holds.
    if (changer->GetChronoId() < feature->GetChronoId()) found.push_back(changer);
  }
}

QNxDecalFeature::QNxDecalFeature(const UloRef<QNxFragment>& fragment, const UloRef<QNxTemplate>& made,
                                 const UloRef<QNxPictureSet>& pictures, bool wrap, std::nullptr_t,
                                 const UloRef<QNxSketch>& sketch)
    : QNxFeature(fragment, made, -2), sketch_(sketch), options_(wrap ? kWrap : 0) {
  // The pictures become state 0, whereas sketch and options are fields. Mask and extension start
  // switched off.
  SetPicture(pictures);
}

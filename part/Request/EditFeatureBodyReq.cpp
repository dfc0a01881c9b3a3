/*
 * Gives an existing feature other bodies to work on. The feature and bodies come from the caller's
 * data or from a command line, and are checked before the change. Execution asks IFxFeatExtLibUtil
 * which state holds the bodies and whether it takes several, writes them there and updates the
 * part. Nodes that the update spoils are told as warnings.
 */
#include "Request/EditFeatureBodyReq.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/FeatureStates.h"

namespace {
constexpr HWxSource Fail{"EditFeatureBodyReq"};
constexpr uint32_t kCannotEdit = 0xE04B63F5, kNoFeature = 0xE04B63F6, kNoBodies = 0xE04B63F7;

bool IsFlat(const UloRef<QNxFragment>& fragment) {
  auto* flatPattern = FindInterface<IFxFlatPattern>(Ulo::InterfaceSet(fragment), HWxGuidForIFxFlatPattern());
  return flatPattern && flatPattern->IsFlatPatternPart(fragment);
}
}  // namespace

const RequestFacts RQxEditFeatureBodyRequest::facts{{Fail}, L"Edit Feature Body", 0x604B62B3};

RQxEditFeatureBodyRequest::RQxEditFeatureBodyRequest(const EditFeatureBodyData* data) : hasData_(data) {
  if (!data) return;
  feature_ = data->GetFeature();
  bodies_ = data->GetBodies();
}

void RQxEditFeatureBodyRequest::Inputs(YLxLine& line) {
  line(L"Feature", feature_);
  line(L"Bodies", bodies_);
  // A line that could not be read in full counts as no data, so ValidateInputs refuses it.
  if (line.IsReading()) hasData_ = line.Result().IsOk();
}

HWxResult RQxEditFeatureBodyRequest::ValidateInputs(GZxSceneDoc*) {
  if (!hasData_) return Fail(kCannotEdit, 311);
  if (!feature_) return Fail(kNoFeature, 314);
  return bodies_.empty() ? Fail(kNoBodies, 318) : HWxResult();
}

HWxResult RQxEditFeatureBodyRequest::_Execute(GZxSceneDoc* document) {
  const auto isGone = [](const UloRef<QNxBody>& body) { return !body; };
  // Checked again here because execution follows the references themselves. One body that is gone
  // refuses the whole edit.
  if (!feature_ || bodies_.empty() || std::ranges::any_of(bodies_, isGone)) return Fail(kCannotEdit, 87);
  const UloRef<QNxPart> part = QNxFormInWork::Of(feature_);
  auto* kinds = FindInterface<IFxFeatExtLibUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFeatExtLibUtil());
  if (!kinds) return Fail(kCannotEdit, 96);
  const uint32_t input = kinds->BodyInputState(feature_);
  if (input == IFxFeatExtLibUtil::kNoInput) return Fail(kCannotEdit, 103);
  const bool several = kinds->AcceptsSeveralBodies(feature_);
  if (!several && bodies_.size() > 1) return Fail(kCannotEdit, 107);
  // A feature for one body must already hold a body at this position, and two or more bodies for
  // it are refused above.
  if (!several && !feature_->State<QNxMatchedBody>(input)) return Fail(kCannotEdit, 133);

  // This and the record of the bodies below must be made before the states change, as they are
  // what the outcome is compared with.
  QNxSpoiltNodes spoilt(part);
  const FeatureVerbs::BodiesBeforeEdit before(feature_);
  FeatureStates states(FeatureStates::E_Edit, document, part, feature_);
  several ? states.Bodies(input, bodies_) : states.Body(input, bodies_.front());
  // A failed write ends here, before the body manager is told or the part updated.
  HWX_TRY(states.Result());
  if (!IsFlat(feature_->GetFragment())) before.TellBodyManager();
  // The result is dropped on purpose of the flow: an update that fails does not fail the edit, and
  // the warnings below report what it spoilt.
  if (part) (void)part->UpdateComponent(false, nullptr);
  spoilt.TellAsWarnings();  // the feature may miss the new bodies
  return {};
}

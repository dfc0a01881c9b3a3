/*
 * Makes a feature straight from the template of its kind. The request keeps the GUID of the kind,
 * by which _Execute finds its description again, so the GUID has to be of a known kind. The
 * description says at which positions the body and the result go. FeatureStates fills these in,
 * and then the feature enters the browser and the part is updated.
 */
#include "FeatureOfKind.h"

#include "hwx/HWxGuidForIFx.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureRequest.h"
#include "yl/feature/FeatureStates.h"

FeatureOfKindReq::FeatureOfKindReq(const QNxFeatureKind& kind, const UloRef<QNxBody>& body)
    : kind_(kind.guid), body_(body) {}

void FeatureOfKindReq::Inputs(YLxLine& line) {
  line(L"Kind", kind_);
  line(L"Body", body_);
}

HWxResult FeatureOfKindReq::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  const QNxFeatureKind& kind = *QNxFeatureKind::Find(kind_);
  feature_ = QNx::Make<QNxFeature>(part->GetFragment(), UloTemplateMgr::Get()->GetTemplate(kind_), -2);
  FeatureStates states(FeatureStates::E_Create, document, part, feature_);
  auto* kinds = Ulo::StaticInterfaceSet()->Find<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil());
  // A negative position means that the kind takes no body. Without a body in the request this
  // input stays unset.
  if (kind.bodyInput >= 0 && body_) {
    std::vector<UloRef<QNxBody>> bodies{body_};
    const auto position = static_cast<size_t>(kind.bodyInput);
    kinds->AcceptsSeveralBodies(feature_) ? states.Bodies(position, bodies) : states.Body(position, body_);
  }
  if (kind.result >= 0) states.NewBody(static_cast<size_t>(kind.result));
  // If an input could not be set, the request ends here, before the feature is shown in the
  // browser.
  HWX_TRY(states.Result());
  part->MakeBrowserVisible(feature_, nullptr, nullptr, QNxBrowserUtil::eAfter);
  YLxRequestUtil::RegisterRefs({feature_});
  (void)part->UpdateComponent(false, nullptr);  // nothing computes some of them
  return {};
}

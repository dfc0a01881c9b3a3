#pragma once

#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxValueState.h"
#include "yl/feature/CreateBodyUtil.h"
#include "zo/handles/ZOxENTITY.h"

// A base feature that has nothing to bring in yet, with the body that it makes; one that brings in several bodies joins
// solids and makes a composite of anything else. The caller puts it into the browser.
template <class Feature = QNxFeature>
UloRef<Feature> MakeBaseFeature(const UloRef<QNxPart>& part, bool isSolid, bool isNewBody, bool isChecked = false,
                                bool isSeveral = false) {
  const UloRef<QNxFragment> fragment = part->GetFragment();
  const int type = isSolid ? OWx::eSolid : OWx::eSurface;
  const auto make = [&](bool asSeveral, bool isResult) -> UloRef<QNxBody> {
    if (asSeveral) return QNx::Make<QNxMultiBody>(fragment, ZOxBODY(), type, true, isResult, false);
    return QNx::Make<QNxBody>(fragment, ZOxBODY(), type, true, isResult, false);
  };
  const UloRef<QNxBody> input = make(isSeveral, false);
  bool made;
  const UloRef<QNxBody> result =
      isSolid && !isNewBody ? CreateBodyUtil::GetNewSolidBody(part, made) : make(isSeveral && !isSolid, true);
  const auto feature = QNx::Make<Feature>(fragment, UloTemplateMgr::Get()->GetTemplate(QNxBase::g_guid), -2);
  if (!isSolid) Ulo::New<QNxSurfaceFeatureAttr>(Ulo::SegmentOf(feature), feature, 1u);
  feature->SetState(QNxBase::kInput, input);
  feature->SetState(QNxBase::kResult, result);
  feature->SetState(QNxBase::kChecked, QNx::Make<QNxBool>(fragment, isChecked));
  return feature;
}

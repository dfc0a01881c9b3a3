/*
 * Gives the feature that a part's primary instance attribute points at a template of its own, and
 * alters that copy. ChangeOwnTemplate copies the old template, lets the caller's function change
 * the copy, reroutes the feature to it and moves the part's primary GUID along. KeepInTemplate
 * builds on it to store a new text as the value of one template input.
 */
#include "yl/feature/OwnTemplate.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"

namespace {
constexpr HWxSource Fail{"yl\\OwnTemplate"};
constexpr uint32_t kCannotChange = 0xE04B5E12;

UloRef<QNxFeature> ShownIn(const UloRef<QNxPart>& part) {
  const auto shown = part ? part->FindAttribute<QNxPrimaryInstanceAttribute>() : nullptr;
  return UloRef<QNxFeature>(shown ? shown->GetFeatureRef() : nullptr);
}

// The parameter of the template of which this one is the copy; null when there is none.
UloRef<QNxNode> FormalOf(const UloRef<QNxFeature>& feature, const UloRef<QNxReal>& parameter) {
  const auto list = feature->GetTemplate()->FindAttribute<QNxTemplateContentAttribute>();
  const QNxFeatureContent content = list ? list->GetContent() : QNxFeatureContent();
  size_t position = content.bodies.size() + content.places.size();  // among the states, which begin with these
  // Formals and states run in step: with 1 body and 2 places the first formal belongs to state 3,
  // the second to state 4.
  for (const UloRef<QNxNode>& formal : content.Parameters()) {
    if (feature->State<QNxReal>(position++) == parameter) return formal;
  }
  return {};
}
}  // namespace

HWxResult ChangeOwnTemplate(const UloRef<QNxPart>& part, UloRef<QNxFeature>& feature,
                            const std::function<void(const UloRef<QNxComplexTemplate>& own)>& change) {
  const auto named = part ? part->FindAttribute<QNxPrimaryGUIDAttribute>() : nullptr;
  feature = named ? ShownIn(part) : nullptr;
  if (!feature) return Fail(kCannotChange, 41);

  const UloRef<QNxTemplate> old = feature->GetTemplate();
  UloSegment* segment = Ulo::SegmentOf(feature);
  UloRef<QNxComplexTemplate> own;
  // A copy that fails returns here, before the feature's template, the part's GUID or the old
  // template has been touched.
  HWX_TRY(QNxTemplateUtil::CopyTo(old, segment, HWxGUID::New(), own));
  change(own);
  feature->RerouteTemplate(own, true);
  named->SetHWxGUID(own->GetGUID());
  const auto hasOld = [&](const UloRef<QNxFeature>& one) { return one->GetTemplateGUID() == old->GetGUID(); };
  const bool isUsed = std::ranges::any_of(part->GetAllFeatures(), hasOld);
  // This has to come after the rerouting, as the feature itself would still count as a user before
  // it. A template in another segment stays in any case.
  if (Ulo::SegmentOf(old) == segment && !isUsed) Ulo::Delete(old);
  return {};
}

HWxResult KeepInTemplate(GZxSceneDoc* document, const UloRef<QNxReal>& parameter, const std::wstring& text) {
  const UloRef<QNxPart> part(parameter->GetFragment()->GetContainer());
  UloRef<QNxFeature> feature = ShownIn(part);
  const UloRef<QNxNode> formal = feature ? FormalOf(feature, parameter) : nullptr;
  // A null part ends here too, since ShownIn gives null for it; the result is a success without
  // any change.
  if (!formal) return {};
  return ChangeOwnTemplate(part, feature, [&](const UloRef<QNxComplexTemplate>& own) {
    QNxFeatureExtractionContext definition;
    definition.InitializeFromTemplate(own);
    QNxTemplateInputItemList& items = definition.GetTemplateInputs();
    // The input is matched by its label. Without a match the function leaves the copy as it is,
    // but the feature still gets that copy.
    const auto item = std::ranges::find(items, formal->GetName(), &QNxTemplateInputItem::GetLabel);
    if (item == items.end()) return;
    if (!item->info) item->info.emplace();
    item->info->SetValue(text);
    definition.WriteUnits(document->GetUnitMgr());
    definition.DescribeTemplate(own);
  });
}

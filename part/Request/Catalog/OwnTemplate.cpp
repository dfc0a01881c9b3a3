/*
 * Gives the feature of a catalog-feature document a changed copy of its template under a new GUID,
 * then makes the feature and the document's GUID attribute refer to that copy.
 */
#include "Request/Catalog/OwnTemplate.h"

#include <algorithm>

#include "Main/Document/KVxFeatureDoc.h"
#include "Main/Document/KVxIFxExtractedFeature.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/part/QNxPart.h"
#include "ulo/IFxInterfaceSet.h"

namespace {
constexpr HWxSource Fail{"Request\\Catalog"};
constexpr uint32_t kCannotChange = 0xE04B5E12;
}  // namespace

HWxResult ChangeOwnTemplate(KVxFeatureDoc* document, UloRef<QNxFeature>& feature,
                            const std::function<void(const UloRef<QNxComplexTemplate>& own)>& change) {
  UloRef<QNxPrimaryGUIDAttribute> named;
  if (document) document->GetCatalogTemplateGuid(named);
  auto* extracted =
      named ? document->Interfaces()->Find<IFxExtractedFeature>(HWxGuidForIFxExtractedFeature()) : nullptr;
  feature = UloRef<QNxFeature>(extracted ? extracted->GetExtractedFeature() : nullptr);
  if (!feature) return Fail(kCannotChange, 41);

  const UloRef<QNxTemplate> old = feature->GetTemplate();
  UloSegment* segment = Ulo::SegmentOf(feature);
  UloRef<QNxComplexTemplate> own;
  HWX_TRY(QNxTemplateUtil::CopyTo(old, segment, HWxGUID::New(), own));
  // The copy is changed before the feature is rerouted to it, so the feature meets it complete.
  change(own);
  feature->RerouteTemplate(own, true);
  named->SetHWxGUID(own->GetGUID());
  const auto hasOld = [&](const UloRef<QNxFeature>& one) { return one->GetTemplateGUID() == old->GetGUID(); };
  // Asked after the reroute, so the feature itself no longer counts as a user of the old template.
  const bool isUsed = std::ranges::any_of(document->GetPart()->GetAllFeatures(), hasOld);
  // A template in another segment stays, even when no feature of this part uses it.
  if (Ulo::SegmentOf(old) == segment && !isUsed) Ulo::Delete(old);
  return {};
}

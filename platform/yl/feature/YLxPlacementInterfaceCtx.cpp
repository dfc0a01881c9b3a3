#include "yl/feature/YLxPlacementInterfaceCtx.h"

#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"

namespace {
constexpr HWxSource Fail{"yl\\YLxPlacementInterfaceCtx"};
constexpr std::uint32_t kNoTemplate = 0xE04BF250;
}  // namespace

void YLxPlacementInterfaceCtx::PopulateCtx(GZxSceneDoc*, const UloRef<QNxTemplate>& made, YLxCatalogPlacementData& data,
                                           const YLxInterfaceElementMachinerySupplierCtx&, const std::wstring&) {
  data_ = &data;
  data_->SetTemplate(made);
}

void YLxPlacementInterfaceCtx::Initialize(GZxSceneDoc*, GZxSceneDoc*, int, const ZOxBODY&,
                                          const UloRef<QNxFeature>& feature, const WrgMatrix3d&) {
  data_->SetFeature(feature);
}

HWxResult YLxPlacementInterfaceCtx::Commit() {
  const UloRef<QNxPart> part = data_ ? data_->TruePart() : UloRef<QNxPart>();
  if (!part || !data_->GetTemplate()) return Fail(kNoTemplate, 101);
  const auto feature = QNx::Make<QNxFeature>(part->GetFragment(), data_->GetTemplate(), -2);
  part->MakeBrowserVisible(feature, {}, {}, QNxBrowserUtil::eAfter);
  data_->SetFeature(feature);
  return part->UpdateComponent(false, nullptr);
}

UloRef<QNxTemplate> YLxUKestrelUtil::CopyTemplate(const UloRef<QNxInstance>& instance, void*) {
  const UloRef<QNxTemplate> made = instance ? instance->GetTemplate() : UloRef<QNxTemplate>();
  if (!made) return {};
  return UloRef<QNxTemplate>(Ulo::New<QNxTemplate>(Ulo::SegmentOf(instance), HWxGUID::New(), made->GetName(), made));
}

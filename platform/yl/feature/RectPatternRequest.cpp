#include "yl/feature/RectPatternRequest.h"

#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/units/QNxReal.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/RQxFeatureDimUtil.h"
#include "yl/feature/YLxWorkFeature.h"

using namespace QNxRectangularState;

namespace {
constexpr HWxSource Fail{"yl\\RectPatternRequest"};
constexpr uint32_t kNothing = 0xE04BF275, kNoPart = 0xE04BF202;
}  // namespace

const RequestFacts RQxPartRectPatternCreateRequest::facts{
    L"Create Rectangular Pattern", 0x604BF228, Fail, kNothing, kNoPart, 0x5F01000};

KVX_REGISTER_REQUEST(RQxPartRectPatternCreateRequest)

void KVxRectPatternData::Keys(YLxLine& line, bool) {
  line(L"Features", features_);
  const std::wstring prefixes[] = {L"", L"Second "};
  for (size_t i = 0; i < rows_.size(); ++i) {
    Row& row = rows_[i];
    if (!line.IsReading() && !row.direction) continue;
    YLxWorkFeature::Pass(line, prefixes[i] + L"Direction", part_, row.direction);
    line.Later((prefixes[i] + L"Count").c_str(), row.count);
    line.Later((prefixes[i] + L"Spacing").c_str(), row.spacing);
  }
}

HWxResult RQxPartRectPatternCreateRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart>& part = data_->GetContainingPart();
  const UloRef<QNxFragment> fragment = part->GetFragment();
  const QNxNodes& features = data_->GetFeaturesToPattern();
  if (features.empty() || std::ranges::count(features, UloRef<QNxNode>()) || !data_->GetRows()[0].direction) {
    return Fail(kNothing, 44);
  }
  const UloRef<QNxTemplate> made = UloTemplateMgr::Get()->GetTemplate(QNxRectangularArray::g_guid);
  const auto pattern = QNx::Make<QNxRectangularPattern>(fragment, made, -2);
  feature_ = pattern;
  pattern->SetParticipants(features);
  part->MakeBrowserVisible(pattern, nullptr, nullptr, QNxBrowserUtil::eAfter);
  for (size_t i = 0; i < data_->GetRows().size(); ++i) {
    const KVxRectPatternData::Row& row = data_->GetRows()[i];
    if (!row.direction) continue;
    UloRef<QNxReal> count, spacing;
    HWX_TRY(FeatureVerbs::SetParameter(document, fragment, row.count, QNxUnitConstant(), count));
    HWX_TRY(FeatureVerbs::SetParameter(document, fragment, row.spacing, QNxUnitMeter(), spacing));
    pattern->SetState(i * kSecond + kDirection, row.direction);
    pattern->SetState(i * kSecond + kCount, count);
    pattern->SetState(i * kSecond + kSpacing, spacing);
  }
  RQxFeatureDimUtil::CreateRectangularArrayDimStates(pattern);
  FeatureVerbs::TellBodyManager(pattern);
  HWX_TRY(part->UpdateComponent(false, nullptr));
  FeatureVerbs::RedrawPart(part);
  YLxRequestUtil::RegisterRefs({pattern});
  return {};
}

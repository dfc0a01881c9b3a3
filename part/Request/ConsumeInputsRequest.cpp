#include "Request/ConsumeInputsRequest.h"

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/part/QNxIFxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/ConsumeBodies.h"
#include "yl/feature/FeatureEventUtil.h"

namespace {
constexpr HWxSource Fail{"Request/ConsumeInputsRequest"};
constexpr uint32_t kNothingToDo = 0xE04B63CB;
}  // namespace

HWxResult RQxConsumeInputsReq::_PreExecute(GZxSceneDoc* document) {
  HWX_TRY(YLxChildRequest::_PreExecute(document));
  return FeatureEventUtil::FireXLayerPreEntityEvent(parent_, FeatureEventUtil::E_Edit);
}

HWxResult RQxConsumeInputsReq::_Execute(GZxSceneDoc*) {
  // A body stands below the features that it depends on, and what has no row can't show any below it.
  if (!parent_ || !parent_->IsBrowserVisible() || UloRef<QNxBody>(parent_)) return Fail(kNothingToDo, 101);
  QNxNodeSet nodes;
  if (consume_) {
    QNxFeatureUtil::GetBrowserVisibleDependencies(parent_, nodes, QNxFeatureUtil::BrowserConsumptionFilter);
    const UloRef<QNxFeature> feature(parent_);
    for (const UloRef<QNxNode>& maker : feature ? GetMakersOfInputs(feature) : QNxNodeSet()) {
      if (QNxFeatureUtil::BrowserConsumptionFilter(maker, parent_)) nodes.Add(maker);
    }
    if (nodes.IsEmpty()) return Fail(kNothingToDo, 111);
    QNxFeatureUtil::ConsumeFeaturesInBrowser(parent_, nodes, nullptr);
  } else {
    QNxNodes children;
    QNxBrowserUtil::GetBrowserChildren(parent_, children);
    for (const UloRef<QNxNode>& child : children) {  // the bodies of the feature stay
      if (QNxFeatureUtil::BrowserConsumptionFilter(child, parent_)) nodes.Add(child);
    }
    if (nodes.IsEmpty()) return Fail(kNothingToDo, 121);
    QNxFeatureUtil::SetUnconsumed(parent_, nodes);
  }
  return {};
}

// Lines name no part, and may lack the flags.
HWxResult RQxDeltaPersistenceRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  part_ = UloRef<QNxPart>(document->GetDesignUnit());
  (void)YLxChildRequest::InitFromTranscript(document, line);
  return {};
}

HWxResult RQxDeltaPersistenceRequest::_Execute(GZxSceneDoc*) {
  auto* saved = part_ ? FindInterface<IFxPart>(Ulo::InterfaceSet(part_), HWxGuidForIFxPart()) : nullptr;
  if (!saved) return Fail(kNothingToDo, 131);
  saved->SetDeltaPersistence(!saved->GetDeltaPersistence());
  return {};
}

/*
 * Keeps the browser and the end of the part in step with features that are made of other features.
 * TakeIn and LetGo are opposites that move steps below a collector and out again, while MakeBehind
 * runs a callback with the part ended at the collector.
 */
#include "yl/feature/CompoundFeature.h"

#include <algorithm>

#include "hwx/HWxGuidForIFx.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/RollUtil.h"

namespace {
HWxResult EndPartAt(const UloRef<QNxPart>& part, const UloRef<QNxNode>& row) {
  HWX_TRY(RollUtil::RepositionStopNode(part, row));
  // The body manager is looked up at run time; without one, just the stop node moves.
  auto* bodies = FindInterface<IFxBodyManagerUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxBodyManagerUtil());
  if (bodies) bodies->PartChanged(part);
  return {};
}
}  // namespace

void CompoundFeature::TakeIn(const UloRef<QNxBrowserCollector>& whole, const QNxNodeSet& steps) {
  for (const UloRef<QNxNode>& step : steps) whole->AddChild(step);
  QNxBrowserUtil::MakeBrowserChildren(whole, steps, nullptr);
  for (const UloRef<QNxNode>& step : steps) {
    // Only features are hidden; a sketch among the steps keeps its row below the whole.
    if (UloRef<QNxFeature>(step)) QNxBrowserUtil::HideBrowserChild(whole, step);
  }
}

void CompoundFeature::LetGo(const UloRef<QNxBrowserCollector>& whole, const QNxNodeSet& steps) {
  for (const UloRef<QNxNode>& step : steps) whole->RemoveChild(step);
  for (const UloRef<QNxNode>& step : steps) {
    QNxBrowserUtil::MakeTopLevelBrowserNode(step, QNxFeatureUtil::DependencyFilter);
  }
}

HWxResult CompoundFeature::MakeBehind(const UloRef<QNxBrowserCollector>& whole,
                                      const std::function<HWxResult()>& make) {
  const UloRef<QNxPart> part = QNxFormInWork::Of(whole);
  QNxNodes rows;
  QNxBrowserUtil::GetTopLevelBrowserNodes(whole->GetFragment(), rows);
  const auto last = std::ranges::find_if(rows, QNxBrowserUtil::IsNodeJustAboveStopNode);
  // With rows A, whole, B and the stop node after B, the end moves to the whole, make runs, and
  // the end returns to B. If the whole is itself the last row, nothing has to move.
  if (last == rows.end() || *last == whole) return make();
  HWX_TRY(EndPartAt(part, whole));
  HWX_TRY(make());
  return EndPartAt(part, *last);
}

/*
 * Carries out three small child requests: reordering browser rows, handing the state of 3D
 * sketches to the body manager, and setting the document's material style. Each works from members
 * that were filled before it is executed and fails with a code of its own when its part, manager
 * or style is null.
 */
#include "Request/PartRequests.h"

#include "gz/GZxSceneDoc.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/part/QNxFormInWork.h"
#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"Request\\PartRequests"};
constexpr uint32_t kNoPart = 0xE04BF202, kNoMaterial = 0xE04BF279;
}  // namespace

void RQxDoBrowserReorderSurgery::SetRequestData(const UloRef<QNxComplexTemplate>& part, const UloRef<QNxNode>& first,
                                                const UloRef<QNxNode>& last, const UloRef<QNxNode>& anchor,
                                                ELocation location) {
  part_ = part;
  first_ = first;
  last_ = last;
  anchor_ = anchor;
  location_ = location;
}
void RQxDoBrowserReorderSurgery::Inputs(YLxLine& line) {
  line(L"Part", part_);
  line(L"First", first_);
  line(L"Last", last_);
  line(L"Anchor", anchor_);
  line(L"Location", location_, "0 before the anchor, 1 behind it");
}
HWxResult RQxDoBrowserReorderSurgery::_Execute(GZxSceneDoc*) {
  const UloRef<QNxPart> part = QNxFormInWork::Choose(UloRef<QNxPart>(part_));
  if (!part) return Fail(kNoPart, 45);
  QNxSpoiltNodes spoilt(part);
  HWX_TRY(QNxBrowserUtil::DoReorderSurgery(part, first_, last_, anchor_, location_));
  // Taken before the update, so that a first row that falls comatose through the new order can be
  // told from one that already was.
  const bool couldBeComputed = !first_->IsComatose();
  const HWxResult updated = part->UpdateComponent(false, nullptr);
  // Only in this case does the caller get the result of the update; otherwise that result is
  // dropped and the request succeeds, with warnings at most.
  if (couldBeComputed && first_->IsComatose()) return updated;
  spoilt.TellAsWarnings();  // in the new order, or above the end of the part again
  return {};
}

void RQxAddSketchDataToBodyManager::Inputs(YLxLine& line) {
  line(L"Part", part_);
  line(L"Sketches", sketches_);
}
HWxResult RQxAddSketchDataToBodyManager::_Execute(GZxSceneDoc*) {
  XTxBodyManager* manager = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(part_), true);
  if (!manager) return Fail(kNoPart, 56);
  for (const UloRef<QNxSketch3d>& sketch : sketches_) {
    // A null entry is passed over, and the sketches after it are still told.
    if (!sketch) continue;
    manager->SetSketchVisible(sketch->GetNodeId(), sketch->IsVisible());
    manager->SetSketchConsumed(sketch->GetNodeId(), sketch->IsConsumed());
  }
  return {};
}

HWxResult KVxUpdateActiveMatStyleReq::_Execute(GZxSceneDoc* document) {
  if (!style_) return Fail(kNoMaterial, 66);
  document->SetMaterialStyle(style_, false);
  return {};
}

/*
 * Turns copied sketches into independent ones. For each copy, `Promote` cuts the ties to its
 * source, moves its row out of the host or in front of its first user, and puts it on a plane of
 * its own. The first failure ends the run.
 */
#include "Request/Promote/PromoteCopiedSketchReq.h"

#include <algorithm>

#include "Request/Delete/OwnPlane.h"
#include "others/dy/DYxTransposeSketch.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxFormInWork.h"
#include "yl/browser/RQxShowHideRequest.h"

namespace {
constexpr HWxSource Fail{"Request/PromoteCopiedSketchReq"};
constexpr std::uint32_t kNotPromoted = 0xE04B63E3;
}  // namespace

const RequestFacts RQxPromoteCopiedSketchRequest::facts{{Fail}, L"Promote Copied Sketch", 0x604B62A7, kNotPromoted};

void RQxPromoteCopiedSketchRequest::Inputs(YLxLine& line) {
  line(L"Sketches to Promote", sketches_);
  // A sketch that is named in the line may be gone by the time it is read, and would come back as
  // null.
  if (line.IsReading()) DropMissing();
}

void RQxPromoteCopiedSketchRequest::DropMissing() {
  std::erase_if(sketches_, [](const auto& sketch) { return !sketch; });
}

// Promotes the sketches from below upwards.
HWxResult RQxPromoteCopiedSketchRequest::_Execute(GZxSceneDoc* document) {
  // Needed here too, because the sort and `Promote` rely on sketches that are not null.
  DropMissing();
  std::ranges::sort(sketches_,
                    [](const auto& a, const auto& b) { return QNxBrowserUtil::IsAnyNode1BelowAnyNode2(a, b); });
  for (const UloRef<QNxPlanarSketch>& sketch : sketches_) HWX_TRY(Promote(document, sketch));
  return {};
}

HWxResult RQxPromoteCopiedSketchRequest::Promote(GZxSceneDoc* document, const UloRef<QNxPlanarSketch>& sketch) const {
  // A sketch that is no copy is passed over and counts as done.
  if (!sketch->IsCopiedURSketch()) return {};
  const auto constraint = DYxURCopySketchConstraint::Find(sketch);  // it may have gone with its host
  const UloRef<QNxPart> part = QNxFormInWork::Of(sketch);
  // Read now, because the constraint that knows the host is deleted below.
  const UloRef<QNxNode> host = constraint ? constraint->GetHost() : nullptr;
  if (sketch->IsFPTransSourceSketch() && !DYxTransposeSketchUtil::GetCopiedSketch(sketch)) {
    sketch->DeleteAttribute(sketch->FindAttribute<QNxFPTransSourceSketchAttribute>());
    Ulo::Delete(DYxTransposeSketchUtil::FindConstraint(sketch));
  }
  sketch->ClearFlag(QNxSketch::kUnfoldCopy);
  if (constraint) {
    // The sketch lets go of the constraint before that is deleted.
    sketch->StopDependingOn(constraint);
    Ulo::Delete(constraint);
  }
  sketch->CleanReferenceGeometry();
  for (const UloRef<QNxGeometry2>& geometry : sketch->GetGeometries()) geometry->MarkEdited(true);
  if (!sketch->IsConsumed()) sketch->MarkNotShared();

  QNxNodes users;
  sketch->GetFeatures(users);
  bool isHidden = false;
  if (host) {
    if (const UloRef<QNxBrowserCollector> collector(host); collector) collector->RemoveChild(sketch);
    QNxBrowserUtil::RemoveBrowserChild(host, sketch);
    QNxBrowserUtil::MakeBrowserVisible(sketch, nullptr, QNxBrowserUtil::GetTopLevelBrowserParent(host),
                                       QNxBrowserUtil::eAfter);
  } else if (!users.empty()) {
    // If the first user lies below the end of the part, the sketch moves there too and is hidden
    // at the end.
    isHidden = !QNxBrowserUtil::IsAnyNodeAboveStopNode(users.front());
    (void)QNxBrowserUtil::DoReorderSurgery(part, sketch, sketch, users.front(), QNxBrowserUtil::eBefore);
  }
  UloRef<QNxPlane> plane;
  // Comes after the move, and gives the plane that is hidden together with the sketch.
  if (!PutOnOwnPlane(document, part, sketch, plane).IsOk()) return Fail(kNotPromoted, 63);
  if (!isHidden) return {};
  const SmartPtr<GZxChangeRequest> hides =
      new RQxShowHideRequest({sketch, plane}, false, YLxDesignViewUtil::E_AllViews);
  return hides->Execute(document).IsOk() ? HWxResult() : Fail(kNotPromoted, 66);
}

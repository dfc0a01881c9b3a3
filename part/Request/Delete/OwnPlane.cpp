/*
 * Makes a fixed plane from the origin and the X and Y axes of the sketch's own transform, moves it
 * before the sketch in the browser and attaches the sketch to it.
 */
#include "Request/Delete/OwnPlane.h"

#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/feature/SketchPlaceRequests.h"
#include "yl/feature/WorkFeatureRequests.h"

HWxResult PutOnOwnPlane(GZxSceneDoc* document, const UloRef<QNxPart>& part, const UloRef<QNxPlanarSketch>& sketch,
                        UloRef<QNxPlane>& plane) {
  WrgPoint3d origin;
  WrgVector3d x, y, z;
  sketch->GetTransform()->GetTransform().getCoordSystem(origin, x, y, z);
  const SmartPtr<FixedPlaneReq> fixed = new FixedPlaneReq(part, origin, x, y, true);
  HWX_TRY(fixed->Execute(document));
  // Set before the sketch is attached, so the caller has the new plane even when the attach
  // request fails.
  plane = fixed->GetPlane();
  // The top-level parent is the anchor, so a sketch nested below another node still yields a
  // position at the top level.
  const UloRef<QNxNode> anchor = QNxBrowserUtil::GetTopLevelBrowserParent(sketch);
  (void)QNxBrowserUtil::DoReorderSurgery(part, plane, plane, anchor, QNxBrowserUtil::eBefore);
  const SmartPtr<GZxChangeRequest> attaches =
      new RQxReattachPartSketchRequest(part, nullptr, sketch, plane, ZOxFACE(), false, nullptr, false, true, false);
  return attaches->Execute(document);
}

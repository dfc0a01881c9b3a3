/*
 * Chooses the icon of a part in one pass over its bodies, leaving out those without a shape.
 */
#include "yl/browser/YLxBrowserUtil.h"

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"

int YLxBrowserUtil::GetPartIconType(GZxSceneDoc* document) {
  UloRef<QNxPart> part(document ? document->GetPrimaryDesignUnit() : nullptr);  // whichever form of it is shown
  if (!part && document) part = UloRef<QNxPart>(document->GetDesignUnit());
  if (!part) return E_PlainPart;
  bool solid = false, surface = false;
  for (const UloRef<QNxBody>& body : part->GetFragment()->Bodies()) {
    if (body->IsNull()) continue;
    if (body->GetType() == OWx::eSurface) {
      surface = true;
    } else if (std::exchange(solid, true)) {
      // The first solid finds false and leaves true behind, so the second one ends the search. One
      // solid with surfaces stays a plain part.
      return E_SeveralSolids;
    }
  }
  return surface && !solid ? E_SurfacesOnly : E_PlainPart;
}

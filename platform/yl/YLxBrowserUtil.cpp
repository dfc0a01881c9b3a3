#include "yl/YLxBrowserUtil.h"

#include "gz/GZxSceneDoc.h"
#include "qn/QNxBody.h"
#include "qn/QNxPart.h"

int YLxBrowserUtil::GetPartIconType(GZxSceneDoc* document) {
  const UloRef<QNxPart> part(document ? document->GetDesignUnit() : nullptr);
  int solids = 0, surfaces = 0;
  if (part) {
    for (const UloRef<QNxBody>& body : part->GetBodies()) {
      if (!body->IsNull()) ++(body->GetType() == OWx::eSurface ? surfaces : solids);
    }
  }
  if (solids > 1) return E_SeveralSolids;
  return solids == 0 && surfaces > 0 ? E_SurfacesOnly : E_PlainPart;
}

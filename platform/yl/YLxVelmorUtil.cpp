/*
 * Looks a style up by its current name first and by its internal name second, so a current name
 * wins when it equals the internal name of another style. Gives null without a styles manager or
 * such a collection.
 */
#include "yl/YLxVelmorUtil.h"

#include "gz/GZxSceneDoc.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"

UloRef<GZxStyle> YLxVelmorUtil::GetStyleByAnyName(GZxSceneDoc* document, const std::wstring& collection,
                                                  const std::wstring& name) {
  const UloRef<OWxLocalStylesManager> manager = document->GetLocalStylesManager();
  const UloRef<GZxStylesCollection> styles = manager ? manager->GetStylesCollection(collection) : nullptr;
  if (!styles) return {};
  const UloRef<GZxStyle> found = styles->GetStyleByName(name);
  return found ? found : styles->GetStyleByInternalName(name);
}

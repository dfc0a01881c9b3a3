#pragma once

#include "ulo/UloRef.h"

class GZxOleClientItem;
class GZxSceneDoc;
class KVxFeatureDoc;
class QNxFeature;

// A catalog feature may have a help document. It comes along into the documents in which the feature is placed, into
// each once.
namespace PlacementHelp {
// The one that an earlier placement has brought; null without one.
GZxOleClientItem* Find(GZxSceneDoc* document, KVxFeatureDoc* catalog);
struct Item {
  GZxOleClientItem* item = nullptr;  // null for a feature without help
  bool isNew = false;
};
Item BringAlong(GZxSceneDoc* document, KVxFeatureDoc* catalog, const UloRef<QNxFeature>& placed);
}  // namespace PlacementHelp

/*
 * Keeps the outlines of a component node by feature; invalidating one removes its entry and
 * deletes the outline object as well.
 */
#include "tq/YLxComponentNode.h"

#include "qn/browser/QNxBrowserCollector.h"
#include "qn/feature/QNxFeature.h"
#include "tq/KVxSingleFeatureOutline.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(YLxComponentNode)

void YLxComponentNode::AddFeatureOutline(const UloRef<QNxFeature>& feature,
                                         const UloRef<KVxSingleFeatureOutline>& outline) {
  if (feature) outlines_.Put(feature, outline);
}

void YLxComponentNode::InvalidateFeatureOutline(const UloRef<QNxNode>& feature) {
  auto found = outlines_->find(feature);
  if (found == outlines_->end()) return;
  // Copied out first, because Drop ends the entry that found points to, and the map should no
  // longer hold the outline when it is deleted.
  UloRef<KVxSingleFeatureOutline> outline = found->second;
  outlines_.Drop(feature);
  Ulo::Delete(outline);
}

void YLxComponentNode::InvalidateCompositeFeatureOutline(const UloRef<QNxBrowserCollector>& collector) {
  // The collector is itself the key, so only the outline stored under it goes.
  InvalidateFeatureOutline(collector);
}

UloRef<KVxSingleFeatureOutline> YLxComponentNode::GetFeatureOutline(const UloRef<QNxFeature>& feature) const {
  auto found = outlines_->find(feature);
  return found == outlines_->end() ? nullptr : found->second;
}

/*
 * Sorts the sketches into browser order before the feature consumes them one by one, so that they
 * keep their sequence below it.
 */
#include "yl/feature/ConsumeSketches.h"

#include "qn/browser/QNxBrowserUtil.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/feature/FeatureVerbs.h"

void ConsumeSketches(const UloRef<QNxFeature>& feature, QNxNodeSet sketches) {
  QNxBrowserUtil::SortInBrowserOrder(sketches);
  for (const UloRef<QNxNode>& sketch : sketches) FeatureVerbs::ConsumeSketch(feature, UloRef<QNxSketch>(sketch));
}

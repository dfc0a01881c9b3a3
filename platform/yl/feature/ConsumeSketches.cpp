#include "yl/feature/ConsumeSketches.h"

#include "qn/browser/QNxBrowserUtil.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/feature/FeatureVerbs.h"

void ConsumeSketches(const UloRef<QNxFeature>& feature, QNxNodeSet sketches) {
  QNxBrowserUtil::SortInBrowserOrder(sketches);
  std::vector<UloRef<QNxSketch>> before;
  feature->GetSketches(before);
  for (const UloRef<QNxSketch>& sketch : before) {
    if (!sketches.Contains(sketch)) FeatureVerbs::ReleaseSketch(feature, sketch);
  }
  for (const UloRef<QNxNode>& sketch : sketches) FeatureVerbs::ConsumeSketch(feature, UloRef<QNxSketch>(sketch));
}

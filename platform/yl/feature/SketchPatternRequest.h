#pragma once

#include "yl/feature/PatternData.h"

class QNxPlanarSketch;
class QNxPoint2;

// The inputs of a pattern that has an occurrence on each point of a sketch, but for points of its curves:
//   [{…}#1] Create Sketch Driven Pattern | Features = UloRefVect 17.1 | Sketch = UloRef 20.1 |;
class SketchDrivenPatternData : public KVxPatternData {
 public:
  explicit SketchDrivenPatternData(const UloRef<QNxPart>& part) : KVxPatternData(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  UloRef<QNxFeature> MakeFeature(const UloRef<QNxTemplate>& made) const override;

  YLX_INPUT(UloRef<QNxPlanarSketch>, Sketch, sketch_);
  YLX_INPUT(UloRef<QNxPoint2>, BasePoint, base_);  // where the features stand; null: the first point of the sketch
};

KVX_FEATURE_REQUEST(RQxPartSketchDrivenPatternCreateRequest, FeatureCreateRequest<SketchDrivenPatternData>,
                    GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxPartSketchDrivenPatternEditRequest, FeatureEditRequest<SketchDrivenPatternData>,
                    GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxPartSketchDrivenPatternReadDataRequest, FeatureReadRequest<SketchDrivenPatternData>,
                    GZxNoTxnRequest);

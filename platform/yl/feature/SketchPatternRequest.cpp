/*
 * Connects a sketch driven pattern to its create, edit and read requests, which share one data
 * class. Keys passes the inputs by name, MakeFeature makes the feature, and States carries the
 * sketch and the base point from the feature into the data on a read, or the other way otherwise.
 */
#include "yl/feature/SketchPatternRequest.h"

#include "qn/feature/QNxPattern.h"
#include "qn/sketch/QNxSketch.h"

namespace {
constexpr HWxSource Fail{"yl\\SketchPatternRequest"};
constexpr uint32_t kNothing = 0xE04BF275, kNoPart = 0xE04BF202;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxSketchPattern::g_guid};
const RequestFacts RQxPartSketchDrivenPatternCreateRequest::facts{kFamily, L"Create Sketch Driven Pattern", 0x604BF332,
                                                                  kNothing, kNoPart};
const RequestFacts RQxPartSketchDrivenPatternEditRequest::facts{kFamily, L"Edit Sketch Driven Pattern", 0x604BF333,
                                                                kNothing, kNoPart};
const RequestFacts RQxPartSketchDrivenPatternReadDataRequest::facts{kFamily, L"Read Sketch Driven Pattern", 0x604BF334,
                                                                    kNothing, kNoPart};

void SketchDrivenPatternData::Keys(YLxLine& line, bool creates) {
  KVxPatternData::Keys(line, creates);
  line(L"Sketch", sketch_);
  line.IfAny(L"Base Point", base_);
}

UloRef<QNxFeature> SketchDrivenPatternData::MakeFeature(const UloRef<QNxTemplate>& made) const {
  return QNx::Make<QNxSketchDrivenPattern>(GetContainingPart()->GetFragment(), made, -2);
}

void SketchDrivenPatternData::States(FeatureStates& states) {
  const UloRef<QNxSketchDrivenPattern> pattern(states.Feature());
  const UloRef<QNxPlanarSketch> before = pattern->GetSketch();
  // A read may go on without a sketch, because it takes the one of the feature just below.
  if (!PassFeatures(states) || !(states.IsReading() || sketch_)) return states.Try(Fail(kNothing, 42));
  if (states.IsReading()) {
    sketch_ = before;
    base_ = pattern->GetBasePoint();
    return;
  }
  // The base goes with the sketch that it was in.
  if (base_ && before && before != sketch_ && base_->GetPlanarSketch() == before) base_ = nullptr;
  // A base in the former sketch was cleared above, so this catches a point of some third sketch.
  if (base_ && base_->GetPlanarSketch() != sketch_) return states.Try(Fail(kNothing, 50));
  pattern->SetSketch(sketch_, base_);
  // Setting the same sketch again leaves its consumption alone. Otherwise the old sketch, if there
  // was one, is released before the new one is taken.
  if (before == sketch_) return;
  if (before) FeatureVerbs::ReleaseSketch(pattern, before);
  FeatureVerbs::ConsumeSketch(pattern, sketch_);
}

#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/feature/XTxThreadInfo.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/Thread.h"

using namespace QNxThreadState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeThread"};
constexpr uint32_t E_NoThread = 0xE04B6347;

bool IsOn(const UloRef<QNxBool>& state) { return state && state->GetValue(); }

HWxResult FindStart(QNxFeatureStep& step, zox::ThreadStart& start) {
  QNxFeatureStep::Place edge;
  HWX_TRY(step.Find(step.State<QNxEdgeSet>(kEdges), edge));
  const UloRef<QNxReal> length = step.State<QNxReal>(kLength), offset = step.State<QNxReal>(kOffset);
  if (edge.entities.empty() || !length) return Fail(E_NoThread, 24);
  start = {{edge.shape, edge.entities.front()},
           offset ? offset->GetValue() : 0,
           length->GetValue(),
           IsOn(step.State<QNxBool>(kFlip))};
  return {};
}
}  // namespace

// The faces get marks by which the thread can be drawn.
HWxResult ComputeThread(QNxFeatureStep& step) {
  const auto thread = step.Feature()->FindAttribute<QNxThreadAttribute>();
  QNxFeatureStep::Place place;
  HWX_TRY(step.Find(step.State<QNxFaceSet>(kFaces), place));
  if (place.entities.empty() || !thread) return Fail(E_NoThread, 38);
  const bool isWhole = IsOn(step.State<QNxBool>(kFullLength));
  zox::ThreadStart start;
  if (!isWhole) HWX_TRY(FindStart(step, start));
  std::vector<zox::ThreadedFace> threaded;
  HWX_TRY(zox::LayThread(*place.shape, place.entities, isWhole ? nullptr : &start, threaded));

  zox::Marks marks = place.shape->GetMarks();
  const XTxThreadInfo& info = thread->GetThreadInfo();
  if (IsOn(step.State<QNxBool>(kDisplay))) {
    const double pitch = info.isRightHanded() ? info.calculateAxialPitch() : -info.calculateAxialPitch();
    for (const zox::ThreadedFace& one : threaded) {
      marks.Set({zox::EntityKind::Face,
                 one.face,
                 zox::Mark::Name,
                 XTxThreadInfo::kMark,
                 {info.designation, {one.from, one.to, pitch, info.calculateRadialDepth()}}});
    }
  }
  step.Leave(place.body, place.shape->WithMarks(std::move(marks)));
  return {};
}

/*
 * Records threads as marks on the faces of a body and leaves its geometry alone. The faces and
 * their threaded ranges are laid out first, over the whole length or from a start edge, and then
 * checked against the size of the thread. Only when all fit are marks added, each under a key that
 * is free on its face. With kDisplay off the checks still run, but no mark is added.
 */
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/feature/XTxThreadInfo.h"
#include "qn/units/QNxReal.h"
#include "zo/details/Thread.h"

using namespace QNxThreadState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeThread"};
constexpr uint32_t E_NoThread = 0xE04B6347, E_OtherSize = 0xE00D01A0, E_Threaded = 0xE00D01A1;

// The length must be given, whereas a missing offset counts as 0. Needed only when the thread
// doesn't run over the full length.
HWxResult FindStart(QNxFeatureStep& step, zox::ThreadStart& start) {
  QNxFeatureStep::Place edge;
  HWX_TRY(step.Find(step.State<QNxEdgeSet>(kEdges), edge));
  const UloRef<QNxReal> length = step.State<QNxReal>(kLength), offset = step.State<QNxReal>(kOffset);
  if (edge.entities.empty() || !length) return Fail(E_NoThread, 24);
  start = {
      {edge.shape, edge.entities.front()}, offset ? offset->GetValue() : 0, length->GetValue(), step.IsTrue(kFlip)};
  return {};
}

// Refuses a face of another size: it may have the diameter over the crests of the thread, or that of its core.
HWxResult CheckFits(const XTxThreadInfo& thread, const zox::ThreadedFace& face) {
  // Half a pitch of slack is allowed at both ends. With diameter 10, pitch 1.5 and radial depth
  // 0.92 the bounds are 10 - 1.84 - 0.75 = 7.41 and 10.75, so both a bore of 8.5 and a shaft of 10
  // lie within. NPT threads skip the test of size, but inside and outside must still agree.
  const double slack = thread.calculateAxialPitch() / 2;
  const double least = thread.diameter - 2 * thread.calculateRadialDepth() - slack, most = thread.diameter + slack;
  const bool hasSize = thread.isNPTThread() || (least < face.diameter && face.diameter < most);
  if (hasSize && face.isInternal == thread.isInternal()) return {};
  return Fail(E_OtherSize, 33, thread.designation);
}

// Finds the key under which a face can keep one more thread. Those of earlier features stay, as long as they lie
// elsewhere.
HWxResult FindFreeKey(const zox::Marks& marks, const zox::ThreadedFace& face, std::wstring& key) {
  // The keys tried are the plain mark, then the mark with 2, 3 and so on. The first one that the
  // face doesn't have ends the search.
  key = XTxThreadInfo::kMark;
  for (int number = 2;; ++number) {
    const zox::MarkValue* other = marks.Find(zox::EntityKind::Face, face.face, zox::Mark::Name, key);
    if (!other) return {};
    // The stored ends may be in either order, so they are sorted before the ranges are compared.
    // Ranges that merely touch are allowed: against a thread from 0 to 10, one from 10 to 20
    // passes and one from 8 to 20 is refused.
    const auto [from, to] = std::minmax(other->numbers[0], other->numbers[1]);
    if (face.from < to - 1e-6 && from < face.to - 1e-6) return Fail(E_Threaded, 44);
    key = XTxThreadInfo::kMark + std::to_wstring(number);
  }
}
}  // namespace

// Marks the faces, so that the thread can be drawn.
HWxResult ComputeThread(QNxFeatureStep& step) {
  const auto thread = step.Feature()->FindAttribute<QNxThreadAttribute>();
  QNxFeatureStep::Place place;
  HWX_TRY(step.Find(step.State<QNxFaceSet>(kFaces), place));
  if (place.entities.empty() || !thread) return Fail(E_NoThread, 38);
  const bool isWhole = step.IsTrue(kFullLength);
  zox::ThreadStart start;
  if (!isWhole) HWX_TRY(FindStart(step, start));
  std::vector<zox::ThreadedFace> threaded;
  HWX_TRY(zox::LayThread(*place.shape, place.entities, isWhole ? nullptr : &start, threaded));

  const XTxThreadInfo& info = thread->GetThreadInfo();
  for (const zox::ThreadedFace& one : threaded) HWX_TRY(CheckFits(info, one));
  // A copy, so the marks of the shape before this feature stay unchanged. Each mark set below is
  // seen by the next search for a key.
  zox::Marks marks = place.shape->GetMarks();
  if (step.IsTrue(kDisplay)) {
    // The sign of the pitch carries the hand of the thread: negative is left-handed.
    const double pitch = info.isRightHanded() ? info.calculateAxialPitch() : -info.calculateAxialPitch();
    for (const zox::ThreadedFace& one : threaded) {
      std::wstring key;
      HWX_TRY(FindFreeKey(marks, one, key));
      // FindFreeKey reads the first two numbers as the ends of the range, so their place in the
      // list must not change.
      marks.Set({zox::EntityKind::Face,
                 one.face,
                 zox::Mark::Name,
                 std::move(key),
                 {info.designation, {one.from, one.to, pitch, info.calculateRadialDepth()}}});
    }
  }
  step.Leave(place.body, place.shape->WithMarks(std::move(marks)));
  return {};
}

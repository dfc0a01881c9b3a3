/*
 * Makes a profile from loops of a sketch. The loops are built from all of the sketch's geometry
 * and chosen by curves that a transcript line names, or, if none were chosen, by taking the closed
 * ones. The request owns the loops it keeps and deletes them at its end.
 */
#include "yl/feature/NFxProfileCreateReq.h"

#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxProfile.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/YLxRequestUtil.h"

YLX_REGISTER_REQUEST(NFxProfileCreateReq)

static constexpr HWxSource Fail{"yl\\NFxProfileCreateReq"};
static constexpr std::uint32_t kNoLoop = 0xE04BF273;

NFxProfileCreateReq::NFxProfileCreateReq() : SketchRequest(0x604BF224) {}

NFxProfileCreateReq::~NFxProfileCreateReq() {
  for (const UloRef<QNxLoop>& loop : loops_) Ulo::Delete(loop);
}

bool NFxProfileCreateReq::IsOk() const {
  return sketch_ && std::ranges::any_of(loops_, [](const auto& loop) { return loop && loop->IsValid(); });
}

// A loop is taken if any of its curves is among those given, even if it is open; without given
// curves, each closed loop is taken. Loops not chosen are deleted here, as nothing else holds
// them.
void NFxProfileCreateReq::ChooseLoops(const std::vector<UloRef<QNxCurve2>>& curves) {
  std::vector<UloRef<QNxCurve2>> all;
  for (const UloRef<QNxGeometry2>& geometry : sketch_->GetGeometries()) all.emplace_back(geometry);
  for (const UloRef<QNxLoop>& loop : QNxRxUtil::CreateTransientLoopFromSelectedCurves(all)) {
    const bool isChosen = std::ranges::any_of(loop->GetTraversals(), [&](const QNxCurve2Traversal& one) {
      return std::ranges::find(curves, one.GetCurve()) != curves.end();
    });
    if (isChosen || (curves.empty() && loop->IsClosed())) {
      AddLoop(loop);
    } else {
      Ulo::Delete(loop);
    }
  }
}

void NFxProfileCreateReq::Inputs(YLxLine& line) {
  SketchRequest::Inputs(line);
  std::vector<UloRef<QNxCurve2>> curves;
  // One curve is enough to stand for a loop, because ChooseLoops finds the whole loop again from
  // it. Each loop must have at least one traversal.
  for (const UloRef<QNxLoop>& loop : loops_) curves.push_back(loop->GetTraversals().front().GetCurve());
  line.Later(L"Loops", curves);
  // A line that names no curves is no error here; ValidateInputs chooses the closed loops later.
  if (!line.IsReading() || !sketch_ || curves.empty()) return;
  ChooseLoops(curves);
  if (loops_.empty()) line.Try(Fail(kNoLoop, 49));
}

HWxResult NFxProfileCreateReq::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(SketchRequest::ValidateInputs(document));
  // Chooses only if there are no loops yet, so the repeated validation in _Execute does not add
  // them twice. ChooseLoops needs the sketch, so the base class checks first.
  if (loops_.empty()) ChooseLoops({});
  return IsOk() ? HWxResult() : Fail(kNoLoop, 55);
}

HWxResult NFxProfileCreateReq::_Execute(GZxSceneDoc* document) {
  HWX_TRY(ValidateInputs(document));
  profile_ = QNx::Make<QNxProfile>(sketch_->GetFragment(), sketch_, loops_);
  YLxRequestUtil::RegisterRefs({profile_});
  return UloRef<QNxPart>(sketch_->GetFragment()->GetContainer())->UpdateComponent(false, nullptr);
}

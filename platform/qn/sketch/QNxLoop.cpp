/*
 * Turns picked curves into loops and loops into wires. Unusable curves are dropped first, the rest
 * are chained end to end, and each chain becomes a loop in the transient segment. GetWire checks
 * the loop again when it is called, since its curves may have changed or gone since then, and then
 * hands their present shape to zox::MakeWire.
 */
#include "qn/sketch/QNxLoop.h"

#include "qn/sketch/QNxSketch.h"
#include "ulo/Ulo.h"
#include "zo/body/NameLog.h"
#include "zo/sweep/Profiles.h"

ULO_REGISTER(QNxLoop)
ULO_REGISTER(QNxLoop3)

namespace {
constexpr HWxSource Fail{"qn\\QNxLoop"};
constexpr uint32_t E_Torn = 0xE00D0124;

template <class Loop>
std::vector<UloRef<Loop>> LoopsOf(const std::vector<UloRef<typename Loop::Curve>>& curves) {
  typename Loop::Traversals pieces;
  for (const auto& curve : curves) {
    // Chaining compares end positions, and a curve that is gone or has lost a point has no real
    // ones.
    if (curve && curve->IsWhole()) pieces.emplace_back(curve);
  }
  std::vector<UloRef<Loop>> loops;
  for (const auto& chain : zox::Chains(std::move(pieces))) {
    loops.emplace_back(Ulo::New<Loop>(Ulo::TransientSegment(), chain));
  }
  return loops;
}
}  // namespace

UloRef<QNxPlanarSketch> QNxLoop::GetSketch() const {
  // A loop without traversals, or whose first curve is gone, has no sketch.
  const bool isEmpty = GetTraversals().empty() || !GetTraversals().front().GetCurve();
  return isEmpty ? UloRef<QNxPlanarSketch>() : GetTraversals().front().GetCurve()->GetPlanarSketch();
}

HWxResult QNxLoop::GetWire(zox::FeatureName feature, zox::TopologyPtr& wire) const {
  const UloRef<QNxPlanarSketch> sketch = GetSketch();
  // This must come first: IsValid makes sure that the curves exist and that arcs have a centre,
  // which the code below uses untested.
  if (!IsValid() || !sketch || !sketch->GetTransform()) return Fail(E_Torn, 36);
  std::vector<zox::PlaneCurve> curves;
  for (const UloRef<QNxCurve2>& curve : GetCurves()) {
    // Null for a curve that is not an arc.
    const UloRef<QNxArc2> arc(curve);
    curves.push_back({.source = zox::NameOfNode(curve->GetNodeId()),
                      .start = curve->GetStartPosition(),
                      .end = curve->GetEndPosition(),
                      .isArc = static_cast<bool>(arc),
                      .centre = arc ? arc->GetCenter()->GetPosition() : WrgPoint2d()});
  }
  return zox::MakeWire(feature, curves, sketch->GetTransform()->GetTransform(), wire);
}

UloRef<QNxSketch3d> QNxLoop3::GetSketch() const {
  const bool isEmpty = GetTraversals().empty() || !GetTraversals().front().GetCurve();
  return isEmpty ? UloRef<QNxSketch3d>() : GetTraversals().front().GetCurve()->GetSketch3d();
}

HWxResult QNxLoop3::GetWire(zox::FeatureName feature, zox::TopologyPtr& wire) const {
  // No transform is needed here, because the curves already lie in space.
  if (!IsValid()) return Fail(E_Torn, 57);
  std::vector<zox::SpaceCurve> curves;
  for (const UloRef<QNxCurve3>& curve : GetCurves()) curves.push_back(curve->GetShape());
  return zox::MakeWire(feature, curves, wire);
}

std::vector<UloRef<QNxLoop>> QNxRxUtil::CreateTransientLoopFromSelectedCurves(
    const std::vector<UloRef<QNxCurve2>>& curves) {
  return LoopsOf<QNxLoop>(curves);
}

std::vector<UloRef<QNxLoop3>> QNxRxUtil::CreateTransientLoopFromSelectedCurves(
    const std::vector<UloRef<QNxCurve3>>& curves) {
  return LoopsOf<QNxLoop3>(curves);
}

QNxLoop::QNxLoop(const Traversals& traversals) : QNxLoopOf(traversals) {}

QNxLoop3::QNxLoop3(const Traversals& traversals) : QNxLoopOf(traversals) {}

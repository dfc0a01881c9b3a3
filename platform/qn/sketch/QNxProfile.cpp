#include "qn/sketch/QNxProfile.h"

#include "qn/feature/QNxStateSets.h"
#include "qn/node/QNxFragment.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "zo/Profiles.h"

ULO_REGISTER(QNxLoop)
ULO_REGISTER(QNxWire)
ULO_REGISTER(QNxProfile)

namespace {
constexpr HWxSource Fail{"qn\\QNxProfile"};
constexpr uint32_t E_Open = 0xE00D0120;

// A circle starts and ends at its rightmost point.
WrgPoint2d EndOf(const QNxCurve2& curve, const UloRef<QNxPoint2>& point) {
  if (point) return point->GetPosition();
  const auto* circle = dynamic_cast<const QNxArc2*>(&curve);
  return circle ? circle->GetCenter()->GetPosition() + WrgVector2d{circle->GetRadius(), 0} : WrgPoint2d();
}

bool IsWhole(const UloRef<QNxCurve2>& curve) {
  if (!curve) return false;
  const UloRef<QNxArc2> arc(curve);
  return arc ? static_cast<bool>(arc->GetCenter()) : curve->GetStartPoint() && curve->GetEndPoint();
}
}  // namespace

WrgPoint2d QNxCurve2Traversal::GetStartPosition() const {
  return EndOf(*curve_, reversed_ ? curve_->GetEndPoint() : curve_->GetStartPoint());
}

WrgPoint2d QNxCurve2Traversal::GetEndPosition() const {
  return EndOf(*curve_, reversed_ ? curve_->GetStartPoint() : curve_->GetEndPoint());
}

UloRef<QNxPlanarSketch> QNxLoop::GetSketch() const {
  return traversals_.empty() || !traversals_->front().GetCurve() ? UloRef<QNxPlanarSketch>()
                                                                 : traversals_->front().GetCurve()->GetPlanarSketch();
}

bool QNxLoop::IsValid() const {
  for (size_t i = 0; i < traversals_.size(); ++i) {
    const QNxCurve2Traversal& one = traversals_.Get()[i];
    if (!IsWhole(one.GetCurve())) return false;
    if (i > 0 && !(traversals_.Get()[i - 1].GetEndPosition() == one.GetStartPosition())) return false;
  }
  return !traversals_.empty();
}

bool QNxLoop::IsClosed() const {
  return IsValid() && traversals_->front().GetStartPosition() == traversals_->back().GetEndPosition();
}

HWxResult QNxLoop::GetWire(zox::FeatureId feature, zox::TopologyPtr& wire) const {
  const UloRef<QNxPlanarSketch> sketch = GetSketch();
  if (!IsValid() || !sketch || !sketch->GetTransform()) return Fail(E_Open, 61);
  std::vector<zox::PlaneCurve> curves;
  for (const QNxCurve2Traversal& one : traversals_) {
    const UloRef<QNxCurve2>& curve = one.GetCurve();
    const UloRef<QNxArc2> arc(curve);
    curves.push_back({.source = curve->GetNodeId(),
                      .start = EndOf(*curve, curve->GetStartPoint()),
                      .end = EndOf(*curve, curve->GetEndPoint()),
                      .isArc = static_cast<bool>(arc),
                      .centre = arc ? arc->GetCenter()->GetPosition() : WrgPoint2d()});
  }
  return zox::MakeWire(feature, curves, sketch->GetTransform()->GetTransform(), wire);
}

QNxWire::QNxWire(const UloRef<QNxFragment>& fragment, const UloRef<QNxLoop>& loop)
    : QNxState(fragment), loop_(Ulo::New<QNxLoop>(Segment(), loop->GetTraversals())) {}

void QNxWire::OnDelete() {
  Ulo::Delete(loop_.Get());
  QNxState::OnDelete();
}

QNxProfile::QNxProfile(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlanarSketch>& sketch,
                       const std::vector<UloRef<QNxLoop>>& loops)
    : QNxDirectedConstraint(fragment, {sketch}), sketch_(sketch), wires_(QNx::Make<QNxWireSet>(fragment)) {
  wires_->DependOn(this);
  for (const UloRef<QNxLoop>& loop : loops) {
    wires_->Add(QNx::Make<QNxWire>(fragment, loop));
    for (const QNxCurve2Traversal& one : loop->GetTraversals()) DependOn(one.GetCurve());
  }
}

void QNxProfile::OnDelete() {
  for (const UloRef<QNxWire>& wire : wires_->GetWires()) Ulo::Delete(wire);
  Ulo::Delete(wires_.Get());
  QNxDirectedConstraint::OnDelete();
}

std::vector<UloRef<QNxLoop>> QNxProfile::GetLoops() const {
  std::vector<UloRef<QNxLoop>> loops;
  for (const UloRef<QNxWire>& wire : wires_->GetWires()) loops.push_back(wire->GetLoop());
  return loops;
}

HWxResult QNxProfile::Compute(QNxComputeContext*) {
  const std::vector<UloRef<QNxLoop>> loops = GetLoops();
  const bool closed = std::all_of(loops.begin(), loops.end(), [](const auto& loop) { return loop->IsClosed(); });
  return closed && !loops.empty() ? HWxResult() : Fail(E_Open, 104);
}

std::vector<UloRef<QNxLoop>> QNxRxUtil::CreateTransientLoopFromSelectedCurves(std::vector<UloRef<QNxCurve2>> curves) {
  std::vector<UloRef<QNxLoop>> loops;
  std::erase_if(curves, [](const auto& curve) { return !IsWhole(curve); });
  while (!curves.empty()) {
    const UloRef<QNxLoop> loop(Ulo::New<QNxLoop>(Ulo::TransientSegment()));
    loop->AddTraversal(QNxCurve2Traversal(curves.front()));
    curves.erase(curves.begin());
    while (!loop->IsClosed()) {
      const WrgPoint2d end = loop->GetTraversals().back().GetEndPosition();
      const auto next = std::find_if(curves.begin(), curves.end(), [&](const UloRef<QNxCurve2>& curve) {
        const QNxCurve2Traversal one(curve);
        return one.GetStartPosition() == end || one.GetEndPosition() == end;
      });
      if (next == curves.end()) break;
      loop->AddTraversal(QNxCurve2Traversal(*next, !(QNxCurve2Traversal(*next).GetStartPosition() == end)));
      curves.erase(next);
    }
    loops.push_back(loop);
  }
  return loops;
}

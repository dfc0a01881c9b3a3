/*
 * Sorts the wires of a rib's curves into a closed and an open set, beside the full set of the base
 * from which both are filled. The constructor sorts once, and Compute does so again, for a loop
 * may have opened or closed since.
 */
#include "qn/sketch/QNxOpenProfile.h"

#include "qn/feature/QNxFeature.h"

ULO_REGISTER(QNxOpenProfile)

QNxOpenProfile::QNxOpenProfile(const UloRef<QNxFragment>& fragment, const std::vector<UloRef<QNxLoop>>& loops,
                               const Rib& rib)
    : QNxProfileBase(fragment, true),
      closed_(QNx::Make<QNxWireSet>(fragment)),
      open_(QNx::Make<QNxWireSet>(fragment)),
      depth_(rib.depth),
      extend_(QNx::Make<QNxBool>(fragment, rib.extend)),
      reverse_(QNx::Make<QNxBool>(fragment, rib.reverse)),
      termination_(QNx::Make<QNxTerminationEnum>(fragment, rib.termination)) {
  closed_->DependOn(this);
  open_->DependOn(this);
  AddLoops<QNxWire2d>(loops);
  // Has to follow AddLoops, which fills the set that is sorted here.
  SortWires();
}

void QNxOpenProfile::OnDelete() {
  for (const UloRef<QNxWireSet>& set : {closed_.Get(), open_.Get()}) Ulo::Delete(set);
  QNxProfileBase::OnDelete();
  for (const UloRef<QNxNode>& own :
       {UloRef<QNxNode>(extend_), UloRef<QNxNode>(reverse_), UloRef<QNxNode>(termination_)}) {
    // A node that something else still uses stays. The depth is not in this list, since it was
    // handed in and not made here.
    if (own && own->Users().empty()) Ulo::Delete(own);
  }
}

UloRef<QNxPlanarSketch> QNxOpenProfile::GetPlanarSketch() const {
  const std::vector<UloRef<QNxLoop>> loops = GetLoops();
  return loops.empty() ? UloRef<QNxPlanarSketch>() : loops.front()->GetSketch();
}

bool QNxOpenProfile::IsUsed() const {
  return QNxProfileBase::IsUsed() || !closed_->Users().empty() || !open_->Users().empty();
}

void QNxOpenProfile::SortWires() {
  std::vector<UloRef<QNxNode>> closed, open;
  for (const UloRef<QNxWire2d>& wire : GetWireSet()->MembersOf<QNxWire2d>()) {
    (wire->GetLoop()->IsClosed() ? closed : open).push_back(wire);
  }
  closed_->Hold(std::move(closed));
  open_->Hold(std::move(open));
}

// Sorts before the check, so both sets are up to date even when the check fails.
HWxResult QNxOpenProfile::Compute(QNxComputeContext*) {
  SortWires();
  return Check(GetLoops());
}

/*
 * Passes sizes on to the arcs of a sketch: a diameter from a parameter, or a radius from another
 * arc. What drives a constraint is found among its inputs and what it drives among its users, so
 * the links between nodes are the only record of both.
 */
#include "qn/sketch/QNxConstraint2.h"

#include <algorithm>

#include "qn/sketch/QNxGeometry2.h"
#include "qn/units/QNxReal.h"

ULO_REGISTER(QNxDiameter2)
ULO_REGISTER(QNxEqualRadius2)

static constexpr HWxSource Fail{"qn\\QNxConstraint2"};

// A node that is no directed constraint gives false. So does one without users, which all_of alone
// would accept.
bool DrivesSketchOnly(const UloRef<QNxNode>& node) {
  const UloRef<QNxDirectedConstraint> driver(node);
  return driver && !driver->Users().empty() &&
         std::ranges::all_of(driver->Users(), [](const auto& driven) { return !!UloRef<QNxGeometry2>(driven); });
}

QNxDiameter2::QNxDiameter2(const UloRef<QNxFragment>& fragment, const UloRef<QNxArc2>& arc,
                           const UloRef<QNxReal>& diameter)
    : QNxDirectedConstraint(fragment, {diameter}, {arc}) {
  // The end points become users beside the arc, so GetArc has to look for a user of the right
  // type.
  for (const UloRef<QNxPoint2>& end : {arc->GetStartPoint(), arc->GetEndPoint()}) {
    if (end) end->DependOn(this);
  }
}

UloRef<QNxArc2> QNxDiameter2::GetArc() const {
  for (const UloRef<QNxNode>& user : Users()) {
    if (const UloRef<QNxArc2> arc(user); arc) return arc;
  }
  return {};
}

UloRef<QNxReal> QNxDiameter2::GetParameter() const {
  return Inputs().empty() ? nullptr : UloRef<QNxReal>(Inputs().front());
}

HWxResult QNxDiameter2::Compute(QNxComputeContext*) {
  const UloRef<QNxArc2> arc = GetArc();
  const UloRef<QNxReal> diameter = GetParameter();
  if (!arc || !diameter) return {};
  // Written as a negation so that NaN is refused along with zero and negative values. A diameter
  // of 10 sets a radius of 5.
  if (!(diameter->GetValue() > 0)) return Fail(0xE00D0121, 28, diameter->GetName());
  arc->SetRadius(diameter->GetValue() / 2);
  return {};
}

// The old arc is let go first, since GetArc returns the first arc among the users.
void QNxDiameter2::ReplaceGeometry(const UloRef<QNxArc2>& arc) {
  if (const UloRef<QNxArc2> before = GetArc(); before) before->StopDependingOn(this);
  arc->DependOn(this);
  MarkEdited(true);
}

QNxEqualRadius2::QNxEqualRadius2(const UloRef<QNxFragment>& fragment, const UloRef<QNxArc2>& leader,
                                 const UloRef<QNxArc2>& follower)
    : QNxDirectedConstraint(fragment, {leader}, {follower}) {}

HWxResult QNxEqualRadius2::Compute(QNxComputeContext*) {
  const UloRef<QNxArc2> leader(Inputs().empty() ? nullptr : Inputs().front());
  for (const UloRef<QNxNode>& user : Users()) {
    if (const UloRef<QNxArc2> follower(user); leader && follower) follower->SetRadius(leader->GetRadius());
  }
  return {};
}

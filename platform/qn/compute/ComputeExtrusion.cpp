#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxProfile.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/Profiles.h"

using namespace QNxExtrusionState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeExtrusion"};
constexpr uint32_t E_NoProfile = 0xE00D0122, E_NoDistance = 0xE00D0123, E_NoBody = 0xE00D0110, E_Misses = 0xE00C0004;

HWxResult MakeTool(QNxFeatureStep& step, zox::TopologyPtr& tool) {
  const UloRef<QNxWireSet> profile = step.State<QNxWireSet>(kProfile);
  const UloRef<QNxVector3> normal = step.State<QNxVector3>(kNormal);
  if (!profile || profile->IsNull() || !normal) return Fail(E_NoProfile, 27);
  const UloRef<QNxReal> distance = step.State<QNxReal>(kDistance), taper = step.State<QNxReal>(kTaper);
  if (!distance || !(distance->GetValue() > 0)) return Fail(E_NoDistance, 29);

  std::vector<zox::TopologyPtr> wires;
  for (const UloRef<QNxWire>& wire : profile->GetWires()) {
    HWX_TRY(wire->GetLoop()->GetWire(step.Id(), wires.emplace_back()));
  }
  const UloRef<QNxBool> reverse = step.State<QNxBool>(kReverse);
  const double along = reverse && reverse->GetValue() ? -distance->GetValue() : distance->GetValue();
  return zox::Extrude(step.Id(), wires, normal->GetVector() * along, taper ? taper->GetValue() : 0, tool);
}

// Whether an operation has left a shape as it was: edges are named after the faces around them.
bool IsSame(const zox::Topology& a, const zox::Topology& b) {
  const auto isIn = [&b](const zox::Edge& edge) { return b.Find(zox::EntityKind::Edge, edge.id) != zox::kNoIndex; };
  return a.Faces().size() == b.Faces().size() && a.Edges().size() == b.Edges().size() &&
         std::ranges::all_of(a.Edges(), isIn);
}
}  // namespace

HWxResult ComputeExtrusion(QNxFeatureStep& step) {
  zox::TopologyPtr made;
  HWX_TRY(MakeTool(step, made));
  const UloRef<QNxOperationEnum> state = step.State<QNxOperationEnum>(kOperation);
  const int operation = state ? state->GetValue() : 0;
  if (operation == QNxOperationEnum::E_Base) {
    const UloRef<QNxBody> body = step.State<QNxBody>(kNewBody);
    if (!body) return Fail(E_NoBody, 57);
    step.Leave(body, made);
    return {};
  }

  const UloRef<QNxBodyStateSet> set = step.State<QNxBodyStateSet>(kBodies);
  std::vector<UloRef<QNxBody>> bodies = set ? set->GetBodies() : std::vector<UloRef<QNxBody>>();
  if (bodies.empty()) return Fail(E_NoBody, 64);
  std::vector<zox::TopologyPtr> tools{made};
  if (operation == QNxOperationEnum::E_Join) {  // all become one
    for (size_t i = 1; i < bodies.size(); ++i) {
      tools.push_back(step.Before(bodies[i]));
      step.Leave(bodies[i], nullptr);
    }
    bodies.resize(1);
  }
  bool changes = false;
  for (const UloRef<QNxBody>& body : bodies) {
    const zox::TopologyPtr before = step.Before(body);
    if (!before) return Fail(E_NoBody, 76);
    zox::TopologyPtr after;
    HWX_TRY(ApplyTools(step.Id(), operation, *before, tools, after));
    changes = changes || !IsSame(*before, *after);
    step.Leave(body, after);
  }
  return changes ? HWxResult() : Fail(E_Misses, 82);
}

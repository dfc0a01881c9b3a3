#include "qn/body/QNxMultiBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxAttributes.h"
#include "qn/sketch/QNxGeometry3.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Pieces.h"
#include "zo/handles/ZOxENTITY.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeBase"};
constexpr uint32_t E_NoInput = 0xE00D0100;

// Makes one shape of all members. Solids are joined, surfaces and what is mixed stand side by side.
HWxResult OfAll(QNxFeatureStep& step, const UloRef<QNxMultiBody>& several, zox::TopologyPtr& all) {
  std::vector<zox::TopologyPtr> members;
  for (const ZOxBODY& member : several->GetModelerBodies()) {
    if (!member) return Fail(E_NoInput, 20);  // it waits for its source
    members.push_back(member.Topology());
  }
  if (members.empty()) return {};
  if (several->GetType() == OWx::eSurface) return zox::PutTogether(step.Name(), members, all);
  all = members.front();
  return members.size() == 1
             ? HWxResult()
             : zox::Combine(step.Name(), zox::EBoolean::Unite, *members.front(), std::span(members).subspan(1), all);
}
}  // namespace

// Takes the body that was brought in as the result, beside what that has already. While the result is being edited
// directly it stays as it is.
HWxResult ComputeBase(QNxFeatureStep& step) {
  const UloRef<QNxMultiBody> several = step.State<QNxMultiBody>(QNxBase::kInput);
  zox::TopologyPtr input = several ? nullptr : step.Before(step.State<QNxBody>(QNxBase::kInput));
  if (several) HWX_TRY(OfAll(step, several, input));
  const UloRef<QNxBody> result = step.State<QNxBody>(QNxBase::kResult);
  if (!input && !several) return Fail(E_NoInput, 38);
  if (const auto place = step.State<QNxTransform>(QNxBase::kPlace); place && input) {
    HWX_TRY(zox::Transform(*input, place->GetTransform(), input));
  }
  if (!result) return {};
  const UloRef<QNxRMMFeatureAttribute> mode = step.Feature()->FindAttribute<QNxRMMFeatureAttribute>();
  const zox::TopologyPtr edited = mode && !mode->GetMode() ? result->After(step.Feature()) : nullptr;
  zox::TopologyPtr made = edited ? edited : input;
  if (const zox::TopologyPtr before = step.Before(result); before && input && !edited) {
    HWX_TRY(zox::Combine(step.Name(), zox::EBoolean::Unite, *before, std::span(&input, 1), made));
  }
  step.Leave(result, made);
  return {};
}

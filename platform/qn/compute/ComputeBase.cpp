#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxAttributes.h"
#include "zo/Operations.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeBase"};
constexpr uint32_t E_NoInput = 0xE00D0100;
}  // namespace

// The result is the body that was brought in, beside what the result has already. While it is being edited directly
// it stays as it is.
HWxResult ComputeBase(QNxFeatureStep& step) {
  const zox::TopologyPtr input = step.Before(step.State<QNxBody>(QNxBase::kInput));
  const UloRef<QNxBody> result = step.State<QNxBody>(QNxBase::kResult);
  if (!input) return Fail(E_NoInput, 19);
  if (!result) return {};
  const UloRef<QNxRMMFeatureAttribute> mode = step.Feature()->FindAttribute<QNxRMMFeatureAttribute>();
  const zox::TopologyPtr edited = mode && !mode->GetMode() ? result->After(step.Feature()) : nullptr;
  zox::TopologyPtr made = edited ? edited : input;
  if (const zox::TopologyPtr before = step.Before(result); before && !edited) {
    HWX_TRY(zox::Combine(step.Id(), zox::EBoolean::Unite, *before, std::span(&input, 1), made));
  }
  step.Leave(result, made);
  return {};
}

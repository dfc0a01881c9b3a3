#include "qn/QNxBody.h"
#include "qn/QNxFeatureStep.h"
#include "qn/compute/Computations.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeBase"};
constexpr uint32_t E_NoInput = 0xE00D0100;
}  // namespace

// The result is the body that was brought in. States: 0 that body, 1 the result.
HWxResult ComputeBase(QNxFeatureStep& step) {
  const zox::TopologyPtr input = step.Before(step.State<QNxBody>(0));
  const UloRef<QNxBody> result = step.State<QNxBody>(1);
  if (!input) return Fail(E_NoInput, 15);
  if (result) step.Leave(result, input);
  return {};
}

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"

using namespace QNxFreeformState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeFreeform"};
constexpr uint32_t E_NoBlank = 0xE00D0110, E_NoInput = 0xE00D0100;
}  // namespace

// Gives the body the shape of its copy, which the user has shaped.
HWxResult ComputeFreeform(QNxFeatureStep& step) {
  const UloRef<QNxBody> source = step.Body(kSource);
  if (!step.Before(source)) return Fail(E_NoBlank, 19);
  const zox::TopologyPtr edited = step.Before(step.State<QNxBody>(kEdited));
  if (!edited) return Fail(E_NoInput, 21);
  step.Leave(source, edited);
  return {};
}

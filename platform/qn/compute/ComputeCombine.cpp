#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxEnum.h"
#include "zo/Operations.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeCombine"};
constexpr uint32_t E_NoBlank = 0xE00D0110, E_NoTool = 0xE00D0111, E_BadOperation = 0xE00D0112, E_Nothing = 0xE00D0113;
}  // namespace

HWxResult ApplyTools(zox::FeatureId feature, int operation, const zox::Topology& blank,
                     std::span<const zox::TopologyPtr> tools, zox::TopologyPtr& result) {
  zox::EBoolean boolean;
  switch (operation) {
    case QNxOperationEnum::E_Cut:
      boolean = zox::EBoolean::Subtract;
      break;
    case QNxOperationEnum::E_Join:
      boolean = zox::EBoolean::Unite;
      break;
    case QNxOperationEnum::E_Intersect:
      boolean = zox::EBoolean::Intersect;
      break;
    default:
      return Fail(E_BadOperation, 40);
  }
  HWX_TRY(zox::Combine(feature, boolean, blank, tools, result));
  return result->Faces().empty() ? Fail(E_Nothing, 44) : HWxResult();
}

// States: 0 the blank body, 1 the tool bodies, 2 the operation, 3 whether the tools stay.
HWxResult ComputeCombine(QNxFeatureStep& step) {
  const UloRef<QNxMatchedBody> matched = step.State<QNxMatchedBody>(0);
  const UloRef<QNxBody> blank = matched ? matched->GetBody() : nullptr;
  const zox::TopologyPtr before = step.Before(blank);
  if (!before) return Fail(E_NoBlank, 23);

  std::vector<UloRef<QNxBody>> tools;
  std::vector<zox::TopologyPtr> shapes;
  if (const auto set = step.State<QNxBodyStateSet>(1)) tools = set->GetBodies();
  for (const UloRef<QNxBody>& tool : tools) {
    shapes.push_back(step.Before(tool));
    if (!shapes.back() || tool == blank) return Fail(E_NoTool, 30);
  }
  if (tools.empty()) {
    step.Leave(blank, before);
    return {};
  }

  const UloRef<QNxOperationEnum> operation = step.State<QNxOperationEnum>(2);
  zox::TopologyPtr combined;
  HWX_TRY(ApplyTools(step.Id(), operation ? operation->GetValue() : 0, *before, shapes, combined));

  step.Leave(blank, combined);
  const UloRef<QNxBool> keep = step.State<QNxBool>(3);
  if (keep && keep->GetValue()) return {};
  for (const UloRef<QNxBody>& tool : tools) step.Leave(tool, nullptr);
  return {};
}

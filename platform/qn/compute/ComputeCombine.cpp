/*
 * Applies tool shapes to bodies, both for the combine feature and for features that make a solid
 * or sheet of their own. ApplyTools runs the boolean operation, while LeaveSolid and
 * LeaveSolidOrSheet choose the bodies that receive the result. ComputeCombine takes its tools from
 * existing bodies instead, and uses them up unless they are to stay. When the step has a tool
 * search, the tools are added to it and no body is changed.
 */
#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/compute/QNxTools.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"

using namespace QNxCombineState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeCombine"};
constexpr uint32_t E_NoBlank = 0xE00D0110, E_NoTool = 0xE00D0111, E_BadOperation = 0xE00D0112, E_Nothing = 0xE00D0113,
                   E_Unsound = 0xE00C0003, E_Misses = 0xE00C0004, E_Within = 0xE00D0116;

std::vector<zox::EntityName> EdgesOf(const zox::Topology& body) {
  std::vector<zox::EntityName> names;
  for (const zox::Edge& edge : body.Edges()) names.push_back(edge.name);
  std::ranges::sort(names);
  return names;
}
}  // namespace

// Tells whether an operation changed nothing, by the numbers of faces and edges and by the edge
// names. The names are sorted, so a different order of edges does not count as a change; positions
// are not compared.
bool IsSame(const zox::Topology& a, const zox::Topology& b) {
  return a.Faces().size() == b.Faces().size() && a.Edges().size() == b.Edges().size() && EdgesOf(a) == EdgesOf(b);
}

HWxResult CheckWhole(const zox::Topology& body) {
  std::vector<zox::EntityPlace> faults;
  HWX_TRY(zox::FindFaults(body, faults));
  return faults.empty() ? HWxResult() : Fail(E_Unsound, 33);
}

// A result without faces is a failure here, for example when a cut takes the whole blank away, so
// callers get a shape that has at least one face.
HWxResult ApplyTools(zox::FeatureName feature, int operation, const zox::Topology& blank,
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

// A base operation puts the shape into newBody and needs no earlier body. Every other operation
// works on the bodies in changed, and fails when there are none.
HWxResult LeaveSolid(QNxFeatureStep& step, int operation, const UloRef<QNxBody>& newBody,
                     const UloRef<QNxBodyStateSet>& changed, const zox::TopologyPtr& made, bool needsCheck) {
  if (operation == QNxOperationEnum::E_Base) {
    if (!newBody) return Fail(E_NoBlank, 57);
    step.Leave(newBody, made);
    return {};
  }
  std::vector<UloRef<QNxBody>> bodies = changed ? changed->GetBodies() : std::vector<UloRef<QNxBody>>();
  if (bodies.empty()) return Fail(E_NoBlank, 64);
  if (QNxToolSearch* search = step.Search()) {
    const bool joins = operation == QNxOperationEnum::E_Join;  // to the first; the others that are joined are no tools
    for (const UloRef<QNxBody>& body : joins ? std::vector{bodies.front()} : bodies) {
      search->Add({body, operation, {joins ? made : step.Renamed(made, body)}, needsCheck});
    }
    return {};
  }
  std::vector<zox::TopologyPtr> tools{made};
  // With bodies A, B and C the tools become the new shape, B and C; A receives the union, while B
  // and C are left empty. Their shapes must be fetched before they are emptied.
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
    if (!before) return Fail(E_NoBlank, 76);
    // A cut or intersection uses the same shape on several bodies, so each of them gets it renamed
    // for that body. A join has one target and takes it as it is.
    if (operation != QNxOperationEnum::E_Join) tools.front() = step.Renamed(made, body);
    zox::TopologyPtr after;
    HWX_TRY(ApplyTools(step.Name(), operation, *before, tools, after));
    if (needsCheck) HWX_TRY(CheckWhole(*after));
    changes = changes || !IsSame(*before, *after);
    step.Leave(body, after);
  }
  // One changed body is enough: a cut that meets one of three bodies succeeds. If none changed, a
  // cut has missed, and any other operation has added or removed nothing.
  if (changes) return {};
  return operation == QNxOperationEnum::E_Cut ? Fail(E_Misses, 82) : Fail(E_Within, 83);
}

// The positions of operation, sheet and solids are passed in because each feature has its own
// state layout. A surface goes straight to its sheet body, without a boolean operation or a check.
HWxResult LeaveSolidOrSheet(QNxFeatureStep& step, size_t operation, size_t sheet, size_t solids,
                            const zox::TopologyPtr& made, bool needsCheck) {
  if (step.Choice(operation) == QNxOperationEnum::E_Surface) {
    const auto body = step.State<QNxBody>(sheet);
    if (!body) return Fail(E_NoBlank, 90);
    step.Leave(body, made);
    return {};
  }
  const std::vector<UloRef<QNxBody>> bodies = step.Bodies(solids);
  return LeaveSolid(step, step.Choice(operation), bodies.empty() ? nullptr : bodies.front(),
                    step.State<QNxBodyStateSet>(solids), made, needsCheck);
}

// Joins tools to a body, cuts them from it or leaves what they have in common.
HWxResult ComputeCombine(QNxFeatureStep& step) {
  const UloRef<QNxBody> blank = step.Body(kBlank);
  const zox::TopologyPtr before = step.Before(blank);
  if (!before) return Fail(E_NoBlank, 23);

  const bool stay = step.IsTrue(kKeepsTools);
  const std::vector<UloRef<QNxBody>> tools = step.Bodies(kTools);
  std::vector<zox::TopologyPtr> shapes;
  for (const UloRef<QNxBody>& tool : tools) {
    const zox::TopologyPtr shape = step.Before(tool);
    // The blank cannot be its own tool: it would be emptied at the end together with the other
    // tools.
    if (!shape || tool == blank) return Fail(E_NoTool, 30);
    shapes.push_back(stay ? step.Renamed(shape, tool) : shape);
  }
  if (QNxToolSearch* search = step.Search()) {
    // Tools B and C are united first, so that what stays of A is its part within B or C.
    // Intersecting with one after the other would keep just what lies in both.
    if (step.Choice(kOperation) == QNxOperationEnum::E_Intersect && shapes.size() > 1) {  // with all of them together
      HWX_TRY(ApplyTools(step.Name(), QNxOperationEnum::E_Join, *shapes.front(), std::span(shapes).subspan(1),
                         shapes.front()));
      shapes.resize(1);
    }
    for (const zox::TopologyPtr& shape : shapes) search->Add({blank, step.Choice(kOperation), {shape}});
    return {};
  }
  // Without tools the blank passes through unchanged, which keeps ApplyTools from running on an
  // empty list.
  if (tools.empty()) {
    step.Leave(blank, before);
    return {};
  }

  zox::TopologyPtr combined;
  HWX_TRY(ApplyTools(step.Name(), step.Choice(kOperation), *before, shapes, combined));
  const bool cuts = step.Choice(kOperation) == QNxOperationEnum::E_Cut;
  if (cuts && IsSame(*before, *combined)) return Fail(E_Misses, 34);

  step.Leave(blank, combined);
  if (stay) return {};
  // The tools are emptied last, after every check has passed, so a failed operation does not use
  // them up.
  for (const UloRef<QNxBody>& tool : tools) step.Leave(tool, nullptr);
  return {};
}

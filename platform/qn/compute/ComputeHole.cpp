/*
 * Drills holes of one form at a set of sketch points into one or more bodies. ComputeHole first
 * gathers the form, the places and, if the holes end at a face, a sheet of that face; these are
 * then shared by all bodies. Normally each body is drilled and left on the step. When the step
 * carries a tool search, the hole tools are only made and added to it, and the bodies are not
 * changed here.
 */
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/compute/QNxTools.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/body/NameLog.h"
#include "zo/cut/Sheets.h"
#include "zo/details/Hole.h"

using namespace QNxHoleState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeHole"};
constexpr uint32_t E_NoPoints = 0xE00D0304, E_NoSize = 0xE00D0305, E_NoBody = 0xE00D0110, E_NoEnd = 0xE00D0306,
                   E_NoExtent = 0xE00D030C;

HWxResult GetForm(const QNxFeatureStep& step, zox::HoleForm& form) {
  const int kind = step.Choice(kForm);
  form.radius = step.Value(kDiameter) / 2;
  if (!(form.radius > 0)) return Fail(E_NoSize, 33);
  const int extent = step.Choice(kExtent);
  // Only a hole of a given distance has a depth and a tip angle to read. The other two extents
  // leave both at their initial values.
  if (extent == QNxTerminationEnum::E_Distance) {
    form.depth = step.Value(kDepth);
    form.tip = step.Value(kTipAngle);
    if (!(form.depth > 0)) return Fail(E_NoSize, 37);
  } else if (extent != QNxTerminationEnum::E_ThroughAll && extent != QNxTerminationEnum::E_ToSurface) {
    return Fail(E_NoExtent, 40);
  }
  if (kind == QNxHoleFormEnum::E_Plain) return {};
  form.mouth = step.Value(kMouthDiameter) / 2;
  if (kind == QNxHoleFormEnum::E_Counterbore) form.mouthDepth = step.Value(kMouthDepth);
  if (kind == QNxHoleFormEnum::E_Countersink) form.mouthAngle = step.Value(kMouthAngle);
  // Only the depth or the angle was read, depending on the form, so the sum tests whichever
  // applies. A counterbore with mouth diameter 10 and depth 3 passes with a mouth of 5 and a sum
  // of 3.
  return form.mouth > 0 && form.mouthDepth + form.mouthAngle > 0 ? HWxResult() : Fail(E_NoSize, 43);
}

HWxResult GetPlaces(const QNxFeatureStep& step, std::vector<zox::HolePlace>& places) {
  const auto points = step.State<QNxPoint2dSet>(kPoints);
  const std::vector<UloRef<QNxPoint2>> centres = points ? points->GetPoint2s() : std::vector<UloRef<QNxPoint2>>();
  if (centres.empty()) return Fail(E_NoPoints, 49);
  // The first point's sketch gives the direction for all holes, so the points are taken to share
  // one sketch.
  const WrgMatrix3d& sketch = centres.front()->GetPlanarSketch()->GetTransform()->GetTransform();
  // Holes run against the sketch's Z axis unless kFlip is set.
  const WrgVector3d into = sketch * WrgVector3d::kZAxis * (step.IsTrue(kFlip) ? 1 : -1);
  for (const UloRef<QNxPoint2>& point : centres) {
    // The name comes from the point's node, not from its position in the list, so it doesn't
    // depend on the order of the points.
    places.push_back({point->GetPosition3d(), into, zox::NameOfNode(point->GetNodeId())});
  }
  return {};
}

// The face at which the holes end
HWxResult GetEnd(QNxFeatureStep& step, zox::TopologyPtr& end) {
  // For other extents the sheet stays null, and that null is what the drilling calls receive as
  // their end.
  if (step.Choice(kExtent) != QNxTerminationEnum::E_ToSurface) return {};
  const auto face = step.State<QNxFace>(kEndFace);
  if (!face) return Fail(E_NoEnd, 62);
  QNxFeatureStep::Place place;
  HWX_TRY(step.Find(face, place));
  return zox::FaceSheet(step.Name(), *place.shape, place.entities.front(), end);
}
}  // namespace

HWxResult ComputeHole(QNxFeatureStep& step) {
  zox::HoleForm form;
  std::vector<zox::HolePlace> places;
  zox::TopologyPtr end;
  HWX_TRY(GetForm(step, form));
  HWX_TRY(GetPlaces(step, places));
  HWX_TRY(GetEnd(step, end));
  const std::vector<UloRef<QNxBody>> bodies = step.Bodies(kBodies);
  if (bodies.empty()) return Fail(E_NoBody, 78);
  for (const UloRef<QNxBody>& body : bodies) {
    const zox::TopologyPtr before = step.Before(body);
    if (!before) return Fail(E_NoBody, 81);
    const zox::FeatureName owner = step.Feature()->NameFor(body);
    // With a search, each tool is recorded together with its body and the end sheet, and the loop
    // goes on without calling Leave.
    if (QNxToolSearch* search = step.Search()) {
      std::vector<zox::HoleTool> tools;
      HWX_TRY(zox::MakeHoleTools(step.Name(), *before, form, places, end.get(), owner, search->Space(), tools));
      for (zox::HoleTool& tool : tools) search->Add({body, QNxOperationEnum::E_Cut, std::move(tool), false, end});
      continue;
    }
    zox::TopologyPtr drilled;
    HWX_TRY(zox::DrillHoles(step.Name(), *before, form, places, end.get(), drilled, owner));
    step.Leave(body, drilled);
  }
  return {};
}

/*
 * Splits a body, or only its faces, with a plane, another body or a wire. SplitBody reads the body
 * and the method, and GetTool builds a shape to cut with that suits both. Divided faces stay in
 * the same body, removing a side keeps one piece in it, and otherwise the two pieces go to new
 * bodies and the old one is emptied. A split without effect anywhere on this path is reported as a
 * tool that doesn't go through.
 */
#include "qn/body/QNxBody.h"
#include "qn/body/QNxSplitBodyOrientationAttrib.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxPath.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/cut/Sheets.h"
#include "zo/cut/Split.h"

using namespace QNxSplitState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeSplit"};
constexpr uint32_t E_NoBlank = 0xE00D0110, E_NoTool = 0xE00D0115, E_NotThrough = 0xE00D0114, E_NoFaces = 0xE00D0150,
                   E_NoPath = 0xE00D0124;

// Raises a wall from a flat wire along the normal of its sketch, which is the sketch's z axis
// turned into space. The box limits how far the wall must reach.
HWxResult WallAlong(QNxFeatureStep& step, const zox::Topology& wire, const BBox& around, zox::TopologyPtr& wall) {
  const UloRef<QNxPath> path(QNxWireDriver::Of(step.State<QNxWireSet>(kWires)));
  if (!path) return Fail(E_NoPath, 29);
  const WrgVector3d normal = path->GetPlanarSketch()->GetTransform()->GetTransform() * WrgVector3d::kZAxis;
  return zox::WallSheet(step.Name(), wire, normal, around, wall);
}

// The box is that of the body to split and sizes the planes and walls. Tools made from a body or a
// wire patch have their own extent and don't use it.
HWxResult GetTool(QNxFeatureStep& step, const BBox& around, bool splitsFaces, zox::TopologyPtr& tool) {
  const auto kind = step.State<QNxSplitToolEnum>(kTool);
  if (!kind) return Fail(E_NoTool, 36);
  if (kind->GetValue() == QNxSplitToolEnum::E_Plane) {
    const auto plane = step.State<QNxPlane>(kPlane);
    if (!plane) return Fail(E_NoTool, 39);
    return zox::PlaneSheet(step.Name(), plane->GetPlane().pointOnPlane(), plane->GetPlane().normal(), around, tool);
  }
  if (kind->GetValue() == QNxSplitToolEnum::E_Body) {
    // The cutting body is used as it was before this step.
    tool = step.Before(step.State<QNxBody>(kToolBody));
    return tool ? HWxResult() : Fail(E_NoTool, 44);
  }
  std::vector<zox::TopologyPtr> wires;
  HWX_TRY(step.GetWires(step.State<QNxWireSet>(kWires), wires));
  // The remaining kinds of tool need exactly one connected wire.
  if (wires.size() != 1) return Fail(E_NoPath, 48);
  if (kind->GetValue() == QNxSplitToolEnum::E_Wire2d) return WallAlong(step, *wires.front(), around, tool);
  // A body can be cut only by a sheet, so the wire is filled with a patch. Faces can be divided by
  // the wire itself.
  if (!splitsFaces) return zox::PatchSheet(step.Name(), *wires.front(), tool);
  tool = wires.front();
  return {};
}

HWxResult Divide(QNxFeatureStep& step, const UloRef<QNxBody>& blank, const zox::TopologyPtr& before,
                 const zox::Topology& tool) {
  // If all faces are meant, the lists stay empty and SplitFaces gets no names.
  QNxFeatureStep::Place chosen{blank, before, zox::EntityKind::Face, {}, {}};
  const auto all = step.State<QNxBool>(kAllFaces);
  if (!all || !all->GetValue()) {
    HWX_TRY(step.Find(step.State<QNxFaceSet>(kFaces), chosen));
    // An empty choice must fail here, because SplitFaces would get the same empty list as for all
    // faces.
    if (chosen.entities.empty()) return Fail(E_NoFaces, 61);
  }
  std::vector<zox::EntityName> faces;
  for (const uint32_t face : chosen.entities) faces.push_back(before->Faces()[face].name);
  zox::TopologyPtr divided;
  HWX_TRY(zox::SplitFaces(step.Name(), *before, faces, tool, divided));
  step.Leave(blank, divided);
  return {};
}

HWxResult SplitBody(QNxFeatureStep& step) {
  const auto matched = step.State<QNxMatchedBody>(kBlank);
  const UloRef<QNxBody> blank = matched ? matched->GetBody() : UloRef<QNxBody>();
  const zox::TopologyPtr before = step.Before(blank);
  const auto method = step.State<QNxSplitMethodEnum>(kMethod);
  if (!before || !method) return Fail(E_NoBlank, 78);
  const bool splitsFaces = method->GetValue() == QNxSplitMethodEnum::E_SplitFaces;
  zox::TopologyPtr tool;
  HWX_TRY(GetTool(step, zox::BoxOf(*before), splitsFaces, tool));
  if (splitsFaces) return Divide(step, blank, before, *tool);

  zox::TopologyPtr front, behind;
  if (method->GetValue() == QNxSplitMethodEnum::E_RemoveSide) {
    const auto removesFront = step.State<QNxRotateDirection>(kRemoved);
    // Without this state the front piece stays.
    const bool staysBehind = removesFront && removesFront->GetValue();
    // Only the piece that stays is asked for; null tells Split to leave out the other.
    HWX_TRY(zox::Split(step.Name(), *before, *tool, staysBehind ? nullptr : &front, staysBehind ? &behind : nullptr));
    step.Leave(blank, staysBehind ? behind : front);
    return {};
  }
  HWX_TRY(zox::Split(step.Name(), *before, *tool, &front, &behind));
  const auto halves = step.State<QNxBodyStateSet>(kNewBodies);
  // The bodies for the two pieces must already exist, as this step only fills them.
  if (!halves) return Fail(E_NoBlank, 94);
  for (const UloRef<QNxBody>& half : halves->GetBodies()) {
    const auto side = half->FindAttribute<QNxSplitBodyOrientationAttrib>();
    // The attribute tells which piece a body takes, and a body without it gets the one behind.
    // That piece is renamed for its body, since both pieces come from the same shape.
    step.Leave(half, side && side->IsFront() ? front : step.Renamed(behind, half));
  }
  // The pieces take the place of the old body, which is left without a shape.
  step.Leave(blank, nullptr);
  return {};
}
}  // namespace

HWxResult ComputeSplit(QNxFeatureStep& step) {
  const HWxResult split = SplitBody(step);
  // Other errors and success pass through unchanged.
  return split.Code() == zox::E_NoEffect ? Fail(E_NotThrough, 107) : split;
}

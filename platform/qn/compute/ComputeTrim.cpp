/*
 * Trims a sheet with a tool, and finds points that identify the regions chosen for removal.
 * GetInputs serves both tasks: it reads the blank and brings each kind of tool down to one sheet,
 * by way of GetTool and TrimTool::MakeSheet. ComputeTrim then cuts and leaves the blank in its new
 * shape, while FindTrimmedRegions only divides it and rewrites the list of regions.
 */
#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/compute/TrimTool.h"
#include "qn/feature/QNxFaceRegionSelectionData.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxPath.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/Measure.h"
#include "zo/cut/Sheets.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Geometry.h"

using namespace QNxTrimState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeTrim"};
constexpr uint32_t E_NoBlank = 0xE00D0110, E_NoTool = 0xE00D0115, E_NoPath = 0xE00D0124;

// Fills only the members that belong to the chosen kind of tool. MakeSheet tells the kinds apart
// by which members are set.
HWxResult GetTool(QNxFeatureStep& step, TrimTool& tool) {
  switch (step.Choice(kTool)) {
    case QNxTrimToolEnum::E_Surface: {
      const std::vector<UloRef<QNxBody>> bodies = step.Bodies(kToolBodies);
      // Any number of bodies other than one leaves tool.body null, and the next line then fails
      // just as for a body without a shape.
      if (bodies.size() == 1) tool.body = step.Before(bodies.front());
      return tool.body ? HWxResult() : Fail(E_NoTool, 34);
    }
    case QNxTrimToolEnum::E_Wires: {
      const auto set = step.State<QNxWireSet>(kWires);
      const UloRef<QNxPath> path(QNxWireDriver::Of(set));
      std::vector<zox::TopologyPtr> wires;
      HWX_TRY(step.GetWires(set, wires));
      // A path is required, not just a wire, because its sketch gives the direction in which the
      // wall is raised.
      if (!path || wires.size() != 1) return Fail(E_NoPath, 41);
      tool.wire = wires.front();
      tool.sketch = path->GetPlanarSketch();
      return {};
    }
    case QNxTrimToolEnum::E_WorkPlane:
      tool.plane = step.State<QNxPlane>(kPlane);
      return tool.plane ? HWxResult() : Fail(E_NoTool, 48);
    case QNxTrimToolEnum::E_PartFace: {
      QNxFeatureStep::Place place;
      HWX_TRY(step.Find(step.State<QNxFace>(kFace), place));
      tool.body = place.shape;
      // With an index set, MakeSheet takes this one face and not the whole body.
      tool.face = place.entities.front();
      return {};
    }
    default:
      return Fail(E_NoTool, 57);
  }
}

// The blank comes first, since the box round it tells MakeSheet how far the tool must reach.
HWxResult GetInputs(QNxFeatureStep& step, zox::TopologyPtr& blank, zox::TopologyPtr& sheet) {
  blank = step.Before(step.State<QNxBody>(kBlank));
  if (!blank) return Fail(E_NoBlank, 63);
  TrimTool tool;
  HWX_TRY(GetTool(step, tool));
  return tool.MakeSheet(step.Name(), zox::BoxOf(*blank), sheet);
}
}  // namespace

// The members are tested in the order plane, wire, body. A plane and a wire have no extent of
// their own across the blank, so they are built to suit the box; a body is used as it is.
HWxResult TrimTool::MakeSheet(zox::FeatureName feature, const BBox& around, zox::TopologyPtr& sheet) const {
  if (plane)
    return zox::PlaneSheet(feature, plane->GetPlane().pointOnPlane(), plane->GetPlane().normal(), around, sheet);
  if (wire && sketch) {
    const WrgVector3d normal = sketch->GetTransform()->GetTransform() * WrgVector3d::kZAxis;
    return zox::WallSheet(feature, *wire, normal, around, sheet);
  }
  if (!body) return Fail(E_NoTool, 76);
  if (face != zox::kNoIndex) return zox::FaceSheet(feature, *body, face, sheet);
  // The whole body is passed on by its pointer, without building a new sheet.
  sheet = body;
  return {};
}

// The list goes in as the present choice and comes out with one fresh point and side for each
// chosen part that has a face.
HWxResult FindTrimmedRegions(const UloRef<QNxFeature>& trim, std::vector<zox::SheetRegion>& regions) {
  QNxFeatureStep step(trim, nullptr);
  zox::TopologyPtr blank, tool;
  HWX_TRY(GetInputs(step, blank, tool));
  zox::DividedSheet divided;
  HWX_TRY(zox::DivideSheet(step.Name(), *blank, *tool, regions, divided));
  const ZOxBODY body = zox::make_body(divided.body);
  // Cleared only now, because DivideSheet still had to read the old regions.
  regions.clear();
  for (std::size_t i = 0; i < divided.faces.size(); ++i) {
    // The index i is used both for divided.faces and for the faces of the divided body, so the two
    // must run in step.
    const auto chosen = std::ranges::find(divided.chosen, divided.faces[i].part);
    if (chosen == divided.chosen.end()) continue;
    regions.push_back({zox::average_point(ZOxFACE(body, static_cast<std::uint32_t>(i))), divided.faces[i].side});
    // A part may consist of several faces but shall give one region. With parts 0, 1, 1 and part 1
    // chosen, the second face adds a region and the third is passed over.
    std::erase(divided.chosen, divided.faces[i].part);
  }
  return {};
}

HWxResult ComputeTrim(QNxFeatureStep& step) {
  zox::TopologyPtr blank, tool, trimmed;
  HWX_TRY(GetInputs(step, blank, tool));
  const auto regions = step.State<QNxFaceRegionSelectionData>(kRegions);
  if (!regions) return Fail(E_NoBlank, 104);
  HWX_TRY(zox::Trim(step.Name(), *blank, *tool, regions->GetRegions(), trimmed));
  step.Leave(step.State<QNxBody>(kBlank), trimmed);
  return {};
}

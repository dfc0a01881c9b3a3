/*
 * Builds a ruled surface that sets out from edges of bodies or from a path. GetForm reads
 * direction, distance and angle for both ways. For edges, AddPair gathers strips by body, and
 * RuleEdges makes one sheet for each body and stitches them together. For a path, RuleFromPath
 * uses its single wire. The result goes to a new body, and an invalid result from either way is
 * reported as a surface that crosses itself.
 */
#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxRuledSurfaceUtil.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxWire.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Reach.h"
#include "zo/surface/Crossing.h"
#include "zo/surface/RuledSurface.h"
#include "zo/surface/Stitch.h"

using namespace QNxRuledSurfaceState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeRuledSurface"};
constexpr uint32_t E_NoEdges = 0xE00D01D0, E_NoDistance = 0xE00D01D1, E_NoDirection = 0xE00D01D2,
                   E_Crosses = 0xE00D01D3;

HWxResult GetForm(const QNxFeatureStep& step, zox::RuledForm& form) {
  const auto vector = step.State<QNxVector3>(kVector);
  // Checked before the sign for reversal is applied below, since a reversed distance is rightly
  // negative.
  if (!(step.Value(kDistance) > 0)) return Fail(E_NoDistance, 35);
  using EWay = zox::RuledForm::EWay;
  switch (step.Choice(kType)) {
    case QNxRuledSurfaceTypeEnum::E_Normal:
      form.way = EWay::Normal;
      break;
    case QNxRuledSurfaceTypeEnum::E_Tangent:
      form.way = EWay::Tangent;
      break;
    // Any other type is taken as the way along a vector, the only one that needs a direction.
    default:
      form.way = EWay::Vector;
      if (!vector || vector->IsNull()) return Fail(E_NoDirection, 46);
      form.vector = vector->GetVector();
  }
  // The sign carries the side: 5 reversed becomes -5.
  form.distance = step.Value(kDistance) * (step.IsTrue(kReverse) ? -1 : 1);
  form.angle = step.Value(kAngle);
  form.trimsCorners = step.IsTrue(kTrim, true);  // a path has no such options
  form.fillsCorners = step.IsTrue(kFillCorner, true);
  return {};
}

// A body with its edges from which the surface sets out
struct Blank {
  // The places of the first pair that was found on this body. The edge and face indices in the
  // strips refer to edges.shape.
  QNxFeatureStep::Place edges, faces;
  std::vector<zox::StripEdge> strips;
};

// A face is beside an edge if one of the edge's coedges belongs to it.
bool IsBeside(const zox::Topology& body, uint32_t edge, uint32_t face) {
  return std::ranges::any_of(body.Coedges(), [&](const zox::Coedge& coedge) {
    return coedge.edge == edge && body.Links()->FaceOf(coedge) == face;
  });
}

// Adds an edge with its face. Either may have been split since: each piece of the edge goes with the piece of the face
// beside it.
HWxResult AddPair(QNxFeatureStep& step, const UloRef<QNxEdgeFaceSet>& pair, std::vector<Blank>& blanks) {
  QNxFeatureStep::Place edges, faces;
  for (const UloRef<QNxEdge>& edge : pair->GetEdges()) HWX_TRY(step.Find(edge, edges));
  for (const UloRef<QNxFace>& face : pair->GetFaces()) HWX_TRY(step.Find(face, faces));
  // Edges and faces must lie on one body, because the search below compares their indices within a
  // single shape.
  if (!edges.shape || edges.body != faces.body) return Fail(E_NoEdges, 74);
  // Pairs on the same body share one entry, so that their strips are ruled in one call and can
  // meet at corners.
  auto blank = std::ranges::find(blanks, edges.body, [](const Blank& one) { return one.edges.body; });
  if (blank == blanks.end()) blank = blanks.insert(blank, Blank{edges, faces, {}});
  for (const zox::EntityName name : edges.names) {
    const uint32_t edge = edges.shape->Find(zox::EntityKind::Edge, name);
    const auto beside = [&](uint32_t face) { return IsBeside(*edges.shape, edge, face); };
    // If an edge was split into E1 and E2, and its face into F1 beside E1 and F2 beside E2, the
    // strips are E1 with F1 and E2 with F2. Taking every combination would pair edges with faces
    // that they don't touch.
    const auto face = std::ranges::find_if(faces.entities, beside);
    // One piece of edge without a face of the pair beside it fails the whole pair.
    if (face == faces.entities.end()) return Fail(E_NoEdges, 80);
    blank->strips.push_back({edge, *face, name});
  }
  return {};
}

HWxResult RuleEdges(QNxFeatureStep& step, const zox::RuledForm& form, zox::TopologyPtr& made) {
  const auto pairs = step.State<QNxEdgeFaceSetSet>(kEdgeFaces);
  std::vector<Blank> blanks;
  for (const auto& pair : pairs ? pairs->GetEdgeFaceSets() : std::vector<UloRef<QNxEdgeFaceSet>>()) {
    HWX_TRY(AddPair(step, pair, blanks));
  }
  // Covers a missing set as well as an empty one.
  if (blanks.empty()) return Fail(E_NoEdges, 92);
  std::vector<zox::TopologyPtr> sheets(blanks.size());
  for (size_t i = 0; i < blanks.size(); ++i) {
    HWX_TRY(zox::RuleFromEdges(step.Name(), *blanks[i].edges.shape, blanks[i].strips, form, sheets[i]));
  }
  made = sheets.front();
  // A single sheet is finished here and needs neither stitching nor the check that follows it.
  if (sheets.size() == 1) return {};
  HWX_TRY(zox::Stitch(step.Name(), sheets, zox::kNearest, true, made));
  // The sheets were made body by body, so only the stitched whole can show whether they cross each
  // other.
  return zox::RefuseCrossing(*made);
}

HWxResult RuleFromPath(QNxFeatureStep& step, const zox::RuledForm& form, zox::TopologyPtr& made) {
  const UloRef<QNxWire> path = step.State<QNxWire>(kPath);
  std::vector<zox::TopologyPtr> wires;
  if (path) HWX_TRY(path->GetShapes(step, wires));
  // Refuses a missing path, an empty one and one that falls into several wires.
  if (wires.size() != 1) return Fail(E_NoEdges, 116);
  return zox::RuleFromWire(step.Name(), *wires.front(), form, made);
}
}  // namespace

HWxResult ComputeRuledSurface(QNxFeatureStep& step) {
  zox::RuledForm form;
  HWX_TRY(GetForm(step, form));
  zox::TopologyPtr made;
  const auto sweepType = step.State<QNxInt>(kSweepType);
  // The path counts only for the vector way. Normal and tangent directions come from a face, which
  // a path doesn't have, so these types use the edges whatever the sweep type says.
  const bool isFromPath =
      form.way == zox::RuledForm::EWay::Vector && sweepType && sweepType->GetValue() == QNxRuledSurfaceUtil::E_FromPath;
  const HWxResult ruled = isFromPath ? RuleFromPath(step, form, made) : RuleEdges(step, form, made);
  if (ruled.Code() == zox::E_InvalidResult) return Fail(E_Crosses, 122);
  HWX_TRY(ruled);
  step.Leave(step.State<QNxBody>(kNewBody), made);
  return {};
}

/*
 * Builds a new surface body that fills boundaries made of wires and body edges. Two entry points
 * share the work: one patches a single profile, the other also reads loops, rails, tension and the
 * wish to close gaps. Both gather zox::PatchBoundary lists through AddWires, the second also
 * through GetBoundary and AddEdges, and both end in LeavePatch, which makes the sheet and hands it
 * to the new body.
 */
#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxPatchAttributes.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "zo/entities/EdgePoints.h"
#include "zo/patch/Patch.h"
#include "zo/wires/Wires.h"

using namespace QNxBoundaryPatchState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeBoundaryPatch"};
constexpr uint32_t E_NoBody = 0xE00D0110, E_NoEdge = 0xE00D0150;

using Row = UloRef<QNxStateRow>;

// Adds one entry for each edge of each wire. The entries carry no condition or weight, since a
// free wire has no face beside it to continue.
HWxResult AddWires(QNxFeatureStep& step, const UloRef<QNxWireSet>& set, zox::PatchBoundary& boundary) {
  std::vector<zox::TopologyPtr> wires;
  HWX_TRY(step.GetWires(set, wires));
  for (const zox::TopologyPtr& wire : wires) {
    for (uint32_t edge = 0; edge < wire->Edges().size(); ++edge) boundary.push_back({wire, edge});
  }
  return {};
}

// The place of the face beside the edge: the one that was named, or one of the pieces it was split into
uint32_t FaceBeside(const QNxFeatureStep::Place& edges, uint32_t edge, const QNxFeatureStep::Place& faces) {
  // Walks the coedges, as these tie an edge to the faces that use it. Bare indexes are compared,
  // so both places must belong to the same shape.
  const zox::TopologyLinks& links = *edges.shape->Links();
  for (const zox::Coedge& coedge : links.coedges) {
    const uint32_t face = links.FaceOf(coedge);
    if (coedge.edge == edge && std::ranges::find(faces.entities, face) != faces.entities.end()) return face;
  }
  return zox::kNoIndex;
}

HWxResult AddEdges(QNxFeatureStep& step, const Row& piece, const zox::PatchEdge& like, zox::PatchBoundary& boundary) {
  using enum QNxPatchPieceState::EPosition;
  QNxFeatureStep::Place edges, faces;
  HWX_TRY(step.Find(piece->State<QNxMatchedEntity>(kOn), edges));
  // Mere contact needs no neighbouring face, so kFace is looked up just for the other conditions.
  // For those, an edge without a named face beside it fails the step.
  const bool goesOn = like.way != zox::PatchEdge::EWay::Contact;
  if (goesOn) HWX_TRY(step.Find(piece->State<QNxMatchedEntity>(kFace), faces));
  for (const uint32_t edge : edges.entities) {
    zox::PatchEdge& one = boundary.emplace_back(like);
    one.body = edges.shape;
    one.edge = edge;
    if (!goesOn) continue;
    one.face = FaceBeside(edges, edge, faces);
    if (one.face == zox::kNoIndex) return Fail(E_NoEdge, 57);
  }
  return {};
}

HWxResult GetBoundary(QNxFeatureStep& step, const Row& loop, zox::PatchBoundary& boundary) {
  for (const Row& set : loop->Rows(QNxPatchLoopState::kSets)) {
    zox::PatchEdge like;
    // The stored choice is cast as it is, so the numbers of EWay must stay equal to those of the
    // stored condition.
    like.way = static_cast<zox::PatchEdge::EWay>(set->Choice(QNxPatchSetState::kCondition));
    like.weight = set->Value(QNxPatchSetState::kWeight);
    for (const Row& piece : set->Rows(QNxPatchSetState::kPieces)) {
      const auto wires = piece->State<QNxWireSet>(QNxPatchPieceState::kOn);
      HWX_TRY(wires ? AddWires(step, wires, boundary) : AddEdges(step, piece, like, boundary));
    }
  }
  return {};
}

// Sorts what the rails refer to: points and vertices become points to pass through, wires become
// rails at once, and body edges wait until the rows have been read.
HWxResult GetRails(QNxFeatureStep& step, zox::PatchForm& form) {
  std::vector<zox::EdgeOf> edges;
  for (const Row& rail : step.Rows(kRails)) {
    const auto on = rail->State<QNxState>(QNxPatchPieceState::kOn);
    if (const UloRef<QNxPoint3> point(on); point) {
      form.points.push_back(point->GetPoint());
    } else if (const UloRef<QNxWireSet> wires(on); wires) {
      HWX_TRY(step.GetWires(wires, form.rails));
    } else {
      QNxFeatureStep::Place place;
      HWX_TRY(step.Find(UloRef<QNxMatchedEntity>(on), place));
      for (const uint32_t entity : place.entities) {
        if (place.kind == zox::EntityKind::Edge) edges.push_back({place.shape, entity});
        else form.points.push_back(zox::PointAtVertex(*place.shape, entity));
      }
    }
  }
  std::vector<zox::TopologyPtr> wires;
  // The edges of all rows are joined in one call, so a rail may run over edges that were picked in
  // separate rows.
  if (!edges.empty()) HWX_TRY(zox::JoinEdges(step.Name(), edges, wires));
  form.rails.insert(form.rails.end(), wires.begin(), wires.end());
  return {};
}

// The position of the new body is a parameter because the two features keep it at different places
// in their state.
HWxResult LeavePatch(QNxFeatureStep& step, std::span<const zox::PatchBoundary> boundaries, const zox::PatchForm& form,
                     size_t newBody) {
  const auto body = step.State<QNxBody>(newBody);
  if (!body) return Fail(E_NoBody, 102);
  zox::TopologyPtr made;
  HWX_TRY(zox::Patch(step.Name(), boundaries, form, made));
  step.Leave(body, made);
  return {};
}
}  // namespace

HWxResult ComputeBoundaryPatch(QNxFeatureStep& step) {
  zox::PatchBoundary boundary;
  HWX_TRY(AddWires(step, step.State<QNxWireSet>(kWires), boundary));
  return LeavePatch(step, {&boundary, 1}, {}, kNewBodyOfProfile);
}

HWxResult ComputeBoundaryPatch3d(QNxFeatureStep& step) {
  std::vector<zox::PatchBoundary> boundaries(1);
  HWX_TRY(AddWires(step, step.State<QNxWireSet>(kWires), boundaries.front()));
  // The first boundary is kept for the wires, and each loop appends one of its own. GetBoundary
  // fills it through the reference from emplace_back, which holds only until the list grows again.
  for (const Row& loop : step.Rows(kLoops)) HWX_TRY(GetBoundary(step, loop, boundaries.emplace_back()));
  zox::PatchForm form;
  form.tension = step.Value(kTension);
  const auto open = step.Feature()->FindAttribute<QNxOpenLoopPatchAttribute>();
  // Without the attribute the gaps are not closed.
  form.closesGaps = open && open->IsOpen();
  HWX_TRY(GetRails(step, form));
  return LeavePatch(step, boundaries, form, kNewBody);
}

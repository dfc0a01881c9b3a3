/*
 * Converts one border or guide piece between a pick in the scene, a row of states on the feature
 * and the plain struct passed around in between. The Of overloads read the other forms into the
 * struct. There, drawn being set marks sketch geometry or a work point, and drawn being null marks
 * body topology held in entity; States, IsThatOf, Ends and Pick all branch on that. MeetingEnds
 * takes what Ends returns and tallies the positions, which shows whether a border is closed and
 * where it can still go on.
 */
#include "Request/BoundaryPatch/BP3dPiece.h"

#include <algorithm>

#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxPath.h"
#include "qn/sketch/QNxPointDrivers.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/Ulo.h"
#include "yl/feature/PickList.h"
#include "yl/feature/StatePicks.h"
#include "yl/select/H4xCurveSelection.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/PathTo.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Geometry.h"

using namespace QNxPatchPieceState;

namespace {
// Wraps the curve in a loop of one traversal that exists only in the transient segment. The path
// is made from that loop, so the loop can be deleted only afterwards.
template <class Path, class Loop, class Curve>
UloRef<QNxWireDriver> PathAlong(const UloRef<QNxFragment>& fragment, const UloRef<Curve>& curve) {
  const UloRef<Loop> loop(Ulo::New<Loop>(Ulo::TransientSegment(), typename Loop::Traversals{QNxTraversal(curve)}));
  const UloRef<QNxWireDriver> path(QNx::Make<Path>(fragment, loop));
  Ulo::Delete(loop);
  return path;
}

// Undoes PathAlong: finds the path that drives the wires and takes its first curve, which is
// enough because PathAlong puts a single curve in each loop. Any other driver gives null.
UloRef<QNxState> CurveOf(const UloRef<QNxWireSet>& wires) {
  const UloRef<QNxWireDriver> driver = QNxWireDriver::Of(wires);
  if (const UloRef<QNxPath> flat(driver); flat) return flat->GetLoop()->GetCurves().front();
  if (const UloRef<QNxPath3> path(driver); path) return path->GetLoop()->GetCurves().front();
  return {};
}

// Kind and name must both agree. A missing state or id counts as not named.
bool IsNamed(const UloRef<QNxMatchedEntity>& state, const ZOxENTITY& entity) {
  const UloRef<QNxBrepId> id = state ? state->GetId() : nullptr;
  return id && id->GetKind() == entity.Kind() && id->GetName() == entity.Name();
}

// Leaves a state alone that already names this entity, so an edit that changes nothing here makes
// no new one. A null entity clears the position.
void Name(FeatureStates& own, std::size_t position, const ZOxENTITY& entity) {
  if (!entity) return own.Clear(position);
  if (!IsNamed(own.At<QNxMatchedEntity>(position), entity)) {
    own.Set(position, FeatureVerbs::NameEntity(own.Feature(), entity));
  }
}

// A point of the feature that stays where one of a planar sketch is
UloRef<QNxPoint3> Following(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint2>& drawn) {
  const auto point = QNx::Make<QNxPoint3>(fragment, drawn->GetPosition3d());
  QNx::Make<QNxSketchPoint>(fragment, drawn, point);
  return point;
}
}  // namespace

// A state that is no matched entity is taken as something drawn. A matched one gives the first
// entity it resolves to; if there is none, entity and drawn both stay null.
BP3dPiece BP3dPiece::Of(const UloRef<QNxState>& state) {
  const UloRef<QNxMatchedEntity> matched(state);
  if (!matched) return {{}, {}, state};
  std::vector<ZOxENTITY> picks;
  Picks::Append(matched, picks);
  return {picks.empty() ? ZOxENTITY() : picks.front()};
}

// Wires lead back to their curve, and a point that follows a planar sketch leads back to the point
// drawn there. This unwrapping lets IsThatOf compare drawn objects by identity.
BP3dPiece BP3dPiece::Of(const QNxStateRow& row) {
  const auto on = row.State<QNxState>(kOn);
  if (const UloRef<QNxWireSet> wires(on); wires) return Of(CurveOf(wires));
  if (const UloRef<QNxPoint3> point(on); point) {
    const UloRef<QNxState> drawn(QNxPointSource::Of(point).drawn);
    return Of(drawn ? drawn : on);
  }
  BP3dPiece piece = Of(on);
  piece.face = Of(row.State<QNxState>(kFace)).entity;
  return piece;
}

// For an edge or vertex of a body, drawn stays null whatever object the pick carries, since a set
// drawn would make it count as sketch geometry.
BP3dPiece BP3dPiece::Of(const SmartPtr<GZxSelection>& pick) {
  const auto* any = dynamic_cast<const TQxSelection*>(pick.Get());
  if (!any) return {};
  const TQxSelection::Pick picked = any->GetPick();
  const bool isOfBody = dynamic_cast<const KVxBodyNodeSelection*>(any);
  return {picked.entity, {}, isOfBody ? UloRef<QNxState>() : UloRef<QNxState>(picked.object)};
}

void BP3dPiece::States(FeatureStates& own) const {
  if (!drawn) {
    Name(own, kOn, entity);
    return Name(own, kFace, face);
  }
  if (own.At<QNxState>(kOn)) return;  // the row is that of a piece which stays
  const UloRef<QNxCurve2> curve(drawn);
  const UloRef<QNxCurve3> curve3(drawn);
  if (curve || curve3) {
    UloRef<QNxWireDriver> path = curve ? PathAlong<QNxPath, QNxLoop>(own.Fragment(), curve)
                                       : PathAlong<QNxPath3, QNxLoop3>(own.Fragment(), curve3);
    return own.Wires(kOn, path);
  }
  // Curves have returned by now, so drawn must be a planar or spatial point here.
  const UloRef<QNxPoint2> flat(drawn);
  const UloRef<QNxPoint3> point = flat ? Following(own.Fragment(), flat) : UloRef<QNxPoint3>(drawn);
  own.Set(kOn, point);
  const UloRef<QNxSketch> sketch(flat ? UloRef<QNxNode>(flat->GetPlanarSketch())
                                      : UloRef<QNxNode>(point->GetSketch3d()));
  if (sketch) FeatureVerbs::ConsumeSketch(own.Feature(), sketch);
}

// The face is not compared, so an edge whose face has changed still finds its row, and States then
// names the new face in it.
bool BP3dPiece::IsThatOf(const QNxStateRow& row) const {
  return drawn ? Of(row).drawn == drawn : IsNamed(row.State<QNxMatchedEntity>(kOn), entity);
}

CurveEnds BP3dPiece::Ends() const {
  if (const ZOxEDGE edge(entity); edge) {
    if (zox::is_ClosedCurveEdge(edge)) return {};
    return {{zox::edge_start_position(edge), zox::edge_end_position(edge)}};
  }
  if (const UloRef<QNxCurve2> curve(drawn); curve) {
    const UloRef<QNxPoint2> start = curve->GetStartPoint(), end = curve->GetEndPoint();
    // Sharing one point object at both ends makes a planar curve closed; spatial curves are
    // compared by position instead.
    if (!start || !end || start == end) return {};
    return {{start->GetPosition3d(), end->GetPosition3d()}};
  }
  const UloRef<QNxCurve3> curve(drawn);
  if (!curve || !curve->IsWhole() || curve->GetStartPosition() == curve->GetEndPosition()) return {};
  return {{curve->GetStartPosition(), curve->GetEndPosition()}};
}

SmartPtr<GZxSelection> BP3dPiece::Pick(const UloRef<QNxPart>& part, const TQxScenePath& path) const {
  if (!drawn) return Picks::Of(part, entity);
  if (const UloRef<QNxGeometry2> flat(drawn); flat) {
    const UloRef<QNxPlanarSketch> sketch = flat->GetPlanarSketch();
    const TQxScenePath whole = PathTo<NFxSketchNode>(path, sketch);
    if (const UloRef<QNxPoint2> point(drawn); point) return new NFxPointSelection(sketch, point, whole, {});
    return new NFxCurveSelection(sketch, flat, whole, {});
  }
  // Work points are handled before a sketch is asked for, as they are picked through their own
  // node.
  const UloRef<QNxPoint3> point(drawn);
  if (point && point->IsWorkPoint())
    return new YLxWorkpointSelection({part, point}, PathTo<YLxWorkpointNode>({}, point));
  const UloRef<QNxSketch3d> sketch = UloRef<QNxGeometry3>(drawn)->GetSketch3d();
  const TQxScenePath whole = PathTo<H4xSketch3dNode>(path, sketch);
  if (point) return new H4xPointSelection(sketch, point, whole, {});
  return new H4xCurveSelection(sketch, UloRef<QNxCurve3>(drawn), whole, {});
}

// A point within tolerance of a known end raises its count, otherwise it starts a new end at 1.
// Four edges of a square give four ends with count 2; without one edge, two of these have count 1.
void MeetingEnds::Add(const CurveEnds& ends) {
  if (!ends) return;
  for (const WrgPoint3d& point : *ends) {
    const auto isThere = [&](const PointCountPair& end) { return end.point.distanceTo(point) <= zox::get_resabs(); };
    const auto known = std::ranges::find_if(ends_, isThere);
    if (known == ends_.end()) ends_.push_back({point, 1});
    else ++known->count;
  }
}

// Also true without any ends, so a lone circle is closed. Three curves meeting in one point give a
// count of 3 and make it false.
bool MeetingEnds::AreClosed() const {
  return std::ranges::all_of(ends_, [](const PointCountPair& end) { return end.count == 2; });
}

bool MeetingEnds::IsFree(const WrgPoint3d& point) const {
  return std::ranges::any_of(ends_, [&](const PointCountPair& end) {
    return end.count == 1 && end.point.distanceTo(point) <= zox::get_resabs();
  });
}

/*
 * Keeps the points that belong together across the sections in two forms. One is a list of map
 * curves holding picks that can be changed, the other is the flat mapPoints_ for the feature,
 * which runs curve by curve with one entry for each section. PlaceMapPoints turns the first into
 * the second, PickMapPoints goes the other way and remembers the old places, and AutoMap makes
 * picks from the corners of the preview. No pick notes its section: FindOn asks which pick lies on
 * it, so the helpers below decide what belongs where.
 */
#include <algorithm>

#include "Request/Loft/LoftData.h"
#include "hwx/HWxFormat.h"
#include "qn/sketch/QNxPointDrivers.h"
#include "tq/KVxBodyNode.h"
#include "tq/YLxObjectNodes.h"
#include "yl/select/H4xCurveSelection.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/PathTo.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/EdgePoints.h"
#include "zo/entities/Geometry.h"
#include "zo/loft/LoftPreview.h"

namespace {
using Pick = SmartPtr<GZxSelection>;
using Curves = std::vector<LoftCurve>;
using Points = std::vector<WrgPoint3d>;

// The cast is unchecked, so the pick must not be null and must be a TQxSelection.
const TQxSelection& Seen(const Pick& pick) { return static_cast<const TQxSelection&>(*pick); }

// The curve or edge of a section on which a point was picked
const LoftCurve* FindCurve(const Curves& curves, const GZxSelection* pick) {
  // Stays null for a pick on a body edge. Drawn curves are then compared by identity, and curves
  // without a drawn source by their edge.
  UloRef<QNxState> drawn;
  if (const auto* flat = dynamic_cast<const NFxCurvePointSelection*>(pick)) drawn = flat->GetCurve();
  if (const auto* inSpace = dynamic_cast<const H4xCurvePointSelection*>(pick)) drawn = inSpace->GetCurve();
  const auto* onEdge = dynamic_cast<const KVxEdgePointSelection*>(pick);
  const auto isIt = [&](const LoftCurve& curve) {
    return curve.drawn ? curve.drawn == drawn : onEdge && LoftData::ContainsEdge({curve.edge}, onEdge);
  };
  const auto found = std::ranges::find_if(curves, isIt);
  return found == curves.end() ? nullptr : &*found;
}

// A section that is a point takes only a pick equal to its own selection. A null pick lies on
// nothing.
bool LiesOn(const LoftSet& section, const Pick& pick) {
  const auto* point = dynamic_cast<const LoftPointSet*>(&section);
  if (point) return point->GetSelection() && pick && pick->IsEqual(*point->GetSelection());
  return FindCurve(section.GetCurves(), pick.Get()) != nullptr;
}

// The first pick that lies on the section counts; a second one on the same section would go
// unseen.
Pick FindOn(const LoftSet* section, const LoftMapCurve* curve) {
  if (!section || !curve) return {};
  const auto& picks = curve->GetMapPointSelectionSet()->Selections();
  const auto found = std::ranges::find_if(picks, [section](const Pick& pick) { return LiesOn(*section, pick); });
  return found == picks.end() ? Pick() : *found;
}

// Another pick of the same point; null for one that is none of these
template <class... Kinds>
Pick CopyOf(const Pick& pick) {
  Pick copy;
  const auto take = [&](const auto* own) {
    if (own) copy = new std::remove_cvref_t<decltype(*own)>(*own);
  };
  (take(dynamic_cast<const Kinds*>(pick.Get())), ...);
  return copy;
}

// A failed measurement counts as very far, so that such a curve loses to one that could be
// measured.
double DistanceTo(const LoftCurve& curve, const WrgPoint3d& point) {
  WrgPoint3d closest;
  double distance;
  return zox::entity_point_distance(curve.edge, point, closest, distance).IsOk() ? distance : 1e30;
}

// Null only if there are no curves at all.
const LoftCurve* Nearest(const Curves& curves, const WrgPoint3d& point) {
  const auto found = std::ranges::min_element(curves, {}, [&](const auto& curve) { return DistanceTo(curve, point); });
  return found == curves.end() ? nullptr : &*found;
}

// The curve at a corner. Where edges of bodies meet, the corner belongs to the one that goes on from there, the first
// corner to that which comes back to it.
const LoftCurve* CurveAt(const Curves& curves, const Points& corners, std::size_t corner) {
  // With four corners, corner 1 looks for the edge to corner 2 and corner 3 wraps round to corner
  // 0, as (3 + 1) % 4 is 0. Corner 0 looks back to corner 3.
  const WrgPoint3d& other = corner ? corners[(corner + 1) % corners.size()] : corners.back();
  const auto isBetween = [&](const LoftCurve& curve) {
    const auto ends = [&](const WrgPoint3d& point) {
      // Either end may match, so the direction of the edge does not matter.
      return (zox::edge_start_position(curve.edge) - point).length() < zox::get_resabs() ||
             (zox::edge_end_position(curve.edge) - point).length() < zox::get_resabs();
    };
    // Drawn curves are left out here and found by distance instead.
    return !curve.drawn && ends(corners[corner]) && ends(other);
  };
  const auto found = std::ranges::find_if(curves, isBetween);
  return found == curves.end() ? Nearest(curves, corners[corner]) : &*found;
}
}  // namespace

// The curves

const LoftMapPoint* LoftMapCurve::FindStored(const LoftSet* section, const Pick& pick, const WrgPoint3d& at) const {
  // A stored place holds only while its pick is the same one and has not moved by 1e-9 or more. If
  // both picks are null there is no place to compare, and the section alone decides.
  const auto isIt = [&](const Stored& stored) {
    return stored.section == section && stored.pick == pick && (!pick || (stored.at - at).length() < 1e-9);
  };
  const auto found = std::ranges::find_if(stored_, isIt);
  return found == stored_.end() ? nullptr : &found->place;
}

void LoftData::AddMapCurve(std::unique_ptr<LoftMapCurve> curve) { mapCurves_.push_back(std::move(curve)); }

// An index out of range is ignored, because GetMapCurve gives null for it.
void LoftData::RemoveMapCurve(int index) {
  if (GetMapCurve(index)) mapCurves_.erase(mapCurves_.begin() + index);
}

LoftMapCurve* LoftData::GetMapCurve(int index) const {
  return index >= 0 && static_cast<std::size_t>(index) < mapCurves_.size()
             ? mapCurves_[static_cast<std::size_t>(index)].get()
             : nullptr;
}

// Drops later map curves whose points match those of an earlier one in section order, each within
// 1e-6. With curves A, B and a copy of A, B stays and the copy goes. Curves without picks are not
// used as the one to compare with.
void LoftData::CleanUpMapCurves() {
  const auto isSame = [](const WrgPoint3d& one, const WrgPoint3d& other) { return (one - other).length() < 1e-6; };
  for (int i = 0; GetMapCurve(i); ++i) {
    if (GetMapCurve(i)->GetMapPointSelectionSet()->IsEmpty()) continue;
    Points points;
    GetSortedMapPoints(i, nullptr, points);
    for (int j = i + 1; GetMapCurve(j);) {
      Points others;
      GetSortedMapPoints(j, nullptr, others);
      if (points.empty() || std::ranges::equal(points, others, isSame)) {
        // The next curve moves up to j, so j must not advance here.
        RemoveMapCurve(j);
      } else {
        ++j;
      }
    }
  }
}

// Their points

void LoftData::GetSortedMapPoints(int curve, const Pick& candidate, Points& points) const {
  // Points are appended in section order to what the caller passes. Sections without a pick are
  // skipped, so an index into the result need not be a section index.
  if (!GetMapCurve(curve)) return;
  for (const auto& section : Sections()) {
    // The candidate stands in for the stored pick on the section it lies on, which shows the
    // result of a pick before it is added.
    const Pick pick = candidate && LiesOn(*section, candidate) ? candidate : FindOn(section.get(), GetMapCurve(curve));
    if (pick) points.push_back(Seen(pick).ClosestPoint());
  }
}

// Gives -1 if the pick lies on no section.
int LoftData::GetMapPointIndexFromSelection(const Pick& pick) const {
  const auto found = std::ranges::find_if(Sections(), [&](const auto& section) { return LiesOn(*section, pick); });
  return found == Sections().end() ? -1 : static_cast<int>(found - Sections().begin());
}

Pick LoftData::GetMapPointSelectionFromIndex(int curve, int section) const {
  return FindOn(GetLoftSet(section), GetMapCurve(curve));
}

// Asks for a curve or edge under the pick. Equality with the selection of a point section, which
// LiesOn accepts, is not tested here.
bool LoftData::IsValidMapPointSelection(const Pick& pick) const {
  return std::ranges::any_of(
      Sections(), [&](const auto& section) { return FindCurve(section->GetCurves(), pick.Get()) != nullptr; });
}

void LoftData::RemoveMapPointSelection(const LoftSet* section) {
  // With fewer than three sets the whole mapping goes. From three on, the map curves stay and lose
  // just their pick on this section.
  if (GetLoftSetsSize() < 3) return ClearMapCurves();
  if (dynamic_cast<const LoftPointSet*>(section)) return;
  for (const auto& curve : mapCurves_) {
    if (const Pick pick = FindOn(section, curve.get())) curve->GetMapPointSelectionSet()->Remove(pick);
  }
}

void LoftData::SetMapPointParam(int section, double share) {
  const Pick pick = GetMapPointSelectionFromIndex(activeMapCurve_, section);
  // The curves are kept in a local because FindCurve returns a pointer into them. The same holds
  // in GetParamValue.
  const Curves curves = pick ? GetLoftSet(section)->GetCurves() : Curves();
  if (const LoftCurve* curve = FindCurve(curves, pick.Get())) {
    // Moves the pick itself, so 0.25 puts it a quarter of the way along. FindStored then no longer
    // matches, and PlaceMapPoints works out a new place from the pick.
    static_cast<TQxSelection&>(*pick).SetClosestPoint(zox::edge_rel_param_position(curve->edge, share));
  }
}

std::wstring LoftData::GetParamValue(int section) const {
  const Pick pick = GetMapPointSelectionFromIndex(activeMapCurve_, section);
  const Curves curves = pick ? GetLoftSet(section)->GetCurves() : Curves();
  const LoftCurve* curve = FindCurve(curves, pick.Get());
  // Without a pick on a curve the text is that of 0.0.
  return HWx::FormatString16(L"%f", curve ? zox::edge_rel_param(curve->edge, Seen(pick).ClosestPoint()) : 0.0);
}

// Tries the sources of the point in turn: flat sketch, 3D sketch, work point, then body. Gives
// null if there is none of them.
Pick LoftData::MakeProfilePointSelection(const UloRef<QNxPoint3>& point) const {
  const QNxPointSource source = QNxPointSource::Of(point);
  const TQxScenePath& path = GetComponentPath();
  if (source.drawn) {
    const UloRef<QNxPlanarSketch> sketch = source.drawn->GetPlanarSketch();
    return new NFxPointSelection(sketch, source.drawn, PathTo<NFxSketchNode>(path, sketch), point->GetPoint());
  }
  // Must come before the plain test of source.point, which would take a point of a 3D sketch for a
  // work point.
  if (source.point && source.point->GetSketch3d()) {
    const UloRef<QNxSketch3d> sketch = source.point->GetSketch3d();
    return new H4xPointSelection(sketch, source.point, PathTo<H4xSketch3dNode>(path, sketch), point->GetPoint());
  }
  if (source.point) {
    const YLxWorkpointProxy seen(GetContainingPart(), source.point);
    return new YLxWorkpointSelection(seen, PathTo<YLxWorkpointNode>(path, source.point), point->GetPoint());
  }
  const ZOxENTITY entity = source.entity ? source.entity->GetEntity() : ZOxENTITY();
  if (!entity) return {};
  const UloRef<QNxBody> body = source.entity->GetBody();
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
  const TQxScenePath toBody = PathTo<KVxBodyNode>(path, body);
  if (const ZOxVERTEX vertex(entity); vertex) return new KVxVertexSelection(node, vertex, toBody);
  // An entity that is no vertex is taken for an edge, and the point for its middle.
  return new KVxEdgeMidpointSelection(node, ZOxEDGE(entity), toBody, point->GetPoint(), {});
}

Pick LoftData::MakeMapPointSelection(const LoftCurve& curve, const WrgPoint3d& point) const {
  const TQxScenePath& path = GetComponentPath();
  // The typed reference is null if the drawn curve is of another kind or missing, so each test
  // falls through to the next and an edge of a body comes last.
  if (const UloRef<QNxCurve2> flat(curve.drawn); flat) {
    const UloRef<QNxPlanarSketch> sketch = flat->GetPlanarSketch();
    return new NFxCurvePointSelection(sketch, flat, PathTo<NFxSketchNode>(path, sketch), point);
  }
  if (const UloRef<QNxCurve3> inSpace(curve.drawn); inSpace) {
    const UloRef<QNxSketch3d> sketch = inSpace->GetSketch3d();
    return new H4xCurvePointSelection(sketch, inSpace, PathTo<H4xSketch3dNode>(path, sketch), point);
  }
  const UloRef<QNxBody> body = GetContainingPart()->GetBody(curve.edge);
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
  return new KVxEdgePointSelection(node, curve.edge, PathTo<KVxBodyNode>(path, body), point, 1, {});
}

// For the feature

bool LoftData::PlaceOn(const LoftCurve& curve, const WrgPoint3d& point, LoftMapPoint& place) {
  // The share is measured on the edge geometry for drawn curves too. Only a curve without a drawn
  // source needs the id of its edge, and placing fails if it gets none.
  place = {curve.drawn, {}, zox::edge_rel_param(curve.edge, point)};
  return curve.drawn || SVxUtil::GetTranscriptMgr()->GetKernelEntityId(curve.edge, place.edge).IsOk();
}

bool LoftData::FindMapPoint(const LoftMapCurve& mapped, int section, LoftMapPoint& place) const {
  const LoftSet& set = *GetLoftSet(section);
  // The place stays as it came in, which from PlaceMapPoints is a new, empty entry: the section
  // has one point anyway.
  if (dynamic_cast<const LoftPointSet*>(&set)) return true;
  const Curves curves = set.GetCurves();
  const Pick pick = FindOn(&set, &mapped);
  // Comes before the pick, so that an untouched one gives back exactly what the feature had. A
  // place stored without a pick is found here as well.
  if (const LoftMapPoint* stored = mapped.FindStored(&set, pick, pick ? Seen(pick).ClosestPoint() : WrgPoint3d())) {
    place = *stored;
    return true;
  }
  if (pick) {
    // FindCurve finds a curve here, as FindOn chose the pick by the same test and point sections
    // have already returned.
    return PlaceOn(*FindCurve(curves, pick.Get()), Seen(pick).ClosestPoint(), place);
  }
  // The last resort is a point noted for this section, put on the nearest curve. The first that
  // can be placed wins.
  for (const auto& [point, of] : mapped.GetPoints()) {
    const LoftCurve* curve = of == section ? Nearest(curves, point) : nullptr;
    if (curve && PlaceOn(*curve, point, place)) return true;
  }
  return false;
}

// All or nothing: if one section of one map curve has no place, the whole list is emptied, since a
// gap would shift the entries after it.
void LoftData::PlaceMapPoints() {
  CleanUpMapCurves();
  mapPoints_.clear();
  for (const auto& curve : mapCurves_) {
    for (int i = 0; GetLoftSet(i); ++i) {
      if (!FindMapPoint(*curve, i, mapPoints_.emplace_back())) return mapPoints_.clear();
    }
  }
}

void LoftData::PickMapPoints() {
  const std::size_t count = GetLoftSetsSize();
  // With three sections and six points, entry 3 starts the second map curve and entry 4 belongs to
  // its section 1. A count of zero must stop the loop before the remainder is taken.
  for (std::size_t i = 0; i < mapPoints_.size() && count > 0; ++i) {
    const LoftMapPoint& point = mapPoints_[i];
    if (i % count == 0) AddMapCurve(std::make_unique<LoftMapCurve>());
    Pick pick;
    if (const UloRef<QNxPoint3> known(point.on); known) pick = MakeProfilePointSelection(known);
    for (const LoftCurve& curve : Sections()[i % count]->GetCurves()) {
      const bool isIt = curve.drawn ? curve.drawn == point.on : curve.edge.Name() == point.edge.Name();
      // A pick already made from a known point is kept, and of several matching curves the first
      // wins.
      if (isIt && !pick) pick = MakeMapPointSelection(curve, zox::edge_rel_param_position(curve.edge, point.share));
    }
    if (pick) mapCurves_.back()->GetMapPointSelectionSet()->Add(pick);
    // Stored even without a pick, so that PlaceMapPoints can hand the place back although nothing
    // could be picked.
    mapCurves_.back()->Store(
        {Sections()[i % count].get(), point, pick, pick ? Seen(pick).ClosestPoint() : WrgPoint3d()});
  }
}

// Makes picks, which the user may change, of the points that the preview found out by itself.
void LoftData::AutoMap() {
  // Cleared first, so a failure further down leaves no map curves rather than old ones.
  ClearMapCurves();
  std::vector<Points> corners;
  if (!loft_ || !zox::FindLoftCorners(*loft_, corners).IsOk() || corners.size() != Sections().size()) return;
  std::size_t count = 0;
  // The largest number of corners decides how many map curves there are. Every section that is not
  // a point must have just as many: 4, 4 and a point give four map curves, while 4 and 3 give
  // none.
  for (const Points& ofSection : corners) count = std::max(count, ofSection.size());
  for (std::size_t corner = 0; corner < count; ++corner) {
    auto mapped = std::make_unique<LoftMapCurve>();
    for (std::size_t i = 0; i < corners.size(); ++i) {
      if (const auto* point = dynamic_cast<const LoftPointSet*>(Sections()[i].get())) {
        // Each map curve gets its own copy, so that it does not share the selection object of the
        // section.
        const Pick copy = CopyOf<YLxWorkpointSelection, H4xPointSelection, NFxPointSelection, KVxVertexSelection,
                                 KVxEdgeMidpointSelection>(point->GetSelection());
        if (copy) mapped->GetMapPointSelectionSet()->Add(copy);
        continue;
      }
      const Curves curves = Sections()[i]->GetCurves();
      const LoftCurve* curve = corners[i].size() == count ? CurveAt(curves, corners[i], corner) : nullptr;
      if (!curve) return ClearMapCurves();
      mapped->GetMapPointSelectionSet()->Add(MakeMapPointSelection(*curve, corners[i][corner]));
    }
    AddMapCurve(std::move(mapped));
  }
}

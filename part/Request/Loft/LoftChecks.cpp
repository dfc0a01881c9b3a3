/*
 * Judges picks and sections for the loft; apart from the trimming of the body picks, nothing here
 * changes the inputs. A pick is first sorted into a kind, then compared with the sketches, edges
 * and loops that other sets already hold, so that the same one isn't taken twice. The final gate
 * asks whether sections, guides and map points are complete enough for a request. The tests of
 * closed and open sections also decide which rails can run along section ends, on which the choice
 * of the end guides relies.
 */
#include <algorithm>

#include "Request/Loft/LoftData.h"
#include "yl/select/H4xCurveSelection.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

namespace {
// A pick of a derived class matches as well, so where two kinds are related the first test in
// ValidateSelection decides.
template <class... Kinds>
bool IsOneOf(const SmartPtr<GZxSelection>& pick) {
  return (dynamic_cast<const Kinds*>(pick.Get()) || ...);
}

bool HasPicks(const LoftSet& set) { return set.GetSelectionSet() && !set.GetSelectionSet()->IsEmpty(); }

// Takes lists of owning pointers and of plain ones, since `&*set` gives a plain address for both.
// An empty sketch reference matches nothing.
template <class Sets>
bool IsDrawnIn(const Sets& sets, const UloRef<QNxSketch>& sketch) {
  return std::ranges::any_of(sets, [&](const auto& set) {
    const auto* drawn = dynamic_cast<const LoftWireSet*>(&*set);
    return drawn && sketch && drawn->GetSketch() == sketch;
  });
}
}  // namespace

LoftData::ESelectionType LoftData::ValidateSelection(const SmartPtr<GZxSelection>& pick) {
  if (IsOneOf<KVxLoopSelection>(pick)) return E_FaceLoop;
  if (IsOneOf<KVxEdgeSelection>(pick)) return E_Edge;
  if (IsOneOf<YLxWorkpointSelection, H4xPointSelection, NFxPointSelection, KVxVertexSelection,
              KVxEdgeMidpointSelection>(pick)) {
    return E_Point;
  }
  if (IsOneOf<NFxSketchObjectSelection, NFxCurveSelection>(pick)) return E_Sketch;
  if (IsOneOf<H4xSketch3dObjectSelection, H4xCurveSelection>(pick)) return E_Sketch3d;
  if (IsOneOf<NFxProfileBodySelection>(pick)) return E_ProfileRegion;
  const bool isOnCurve = IsOneOf<NFxCurvePointSelection, H4xCurvePointSelection, KVxEdgePointSelection>(pick);
  return isOnCurve ? E_PointOnCurve : E_NotUsable;
}

int LoftData::IsSelectionOk(bool needsBody) const {
  const bool changesBody = operation_ != QNxOperationEnum::E_Base && operation_ != QNxOperationEnum::E_Surface;
  const auto isPicked = [](const auto& set) { return HasPicks(*set); };
  // Base and surface lofts change no other body, so only the remaining operations wait for one,
  // and only if the caller asks for that.
  if (Sections().size() < 2 || (needsBody && changesBody && !hasBody_)) return 0;
  if (!std::ranges::all_of(Sections(), isPicked)) return 0;
  // An area loft needs the centre line just as a centre line loft does. Rails are optional: with
  // none, `all_of` holds and two picked sections are enough, but an added rail without a pick
  // blocks the loft.
  if (type_ == E_Rails ? !std::ranges::all_of(rails_, isPicked) : !centreLine_ || !centreLine_->GetGuideSelection()) {
    return 0;
  }
  // One map curve that lacks a point on one section is enough to refuse; without map curves
  // nothing is asked.
  for (int curve = 0; GetMapCurve(curve); ++curve) {
    for (int section = 0; GetLoftSet(section); ++section) {
      if (!MapPointSelected(curve, section)) return 0;
    }
  }
  return 1;
}

int LoftData::IsSketchSelectedAsSection(const UloRef<QNxSketch>& sketch) const { return IsDrawnIn(Sections(), sketch); }

int LoftData::IsSketchSelectedAsRailOrCL(const UloRef<QNxSketch>& sketch) const {
  return (centreLine_ && IsDrawnIn(std::vector<const LoftSet*>{centreLine_.get()}, sketch)) ||
         IsDrawnIn(rails_, sketch);
}

// Rails don't count while the centre line is being picked, so a sketch of a rail can serve for it.
int LoftData::IsSketchSelected(const UloRef<QNxSketch>& sketch) const {
  return IsSketchSelectedAsSection(sketch) || (picking_ != E_PickCentreLine && IsDrawnIn(rails_, sketch));
}

bool LoftData::IsEdgeSelected(const ZOxEDGE& edge, int index) const {
  const auto isIn = [&](const Sets& sets, ECurrentSelection picksThem) {
    for (std::size_t i = 0; i < sets.size(); ++i) {
      const auto* open = dynamic_cast<const LoftOpenSet*>(sets[i].get());
      const auto request = open ? open->GetFaceEdgesRequest() : SmartPtr<RQxFaceEdgesProfileRequest>();
      // Only the set being picked for is passed over, so that its own edges can be picked again.
      // With rails being picked and index 1, the second rail is skipped but the second path still
      // counts.
      const bool isAsking = picking_ == picksThem && index >= 0 && static_cast<std::size_t>(index) == i;
      if (request && !isAsking && std::ranges::count(request->GetEdges(), edge)) return true;
    }
    return false;
  };
  return isIn(surface_, E_PickSections) || (picking_ != E_PickCentreLine && isIn(rails_, E_PickRails));
}

bool LoftData::IsLoopSelected(const ZOxLOOP& loop, int index) const {
  for (int i = 0; const LoftSet* section = GetLoftSet(i); ++i) {
    const auto* border = dynamic_cast<const LoftLoopSet*>(section);
    const auto request = border ? border->GetFaceLoopRequest() : SmartPtr<RQxFaceLoopProfileRequest>();
    if (request && i != index && request->GetLoop().IsSame(loop)) return true;
  }
  return false;
}

int LoftData::TheseAreSelected(const SmartPtr<GZxSelectionSet>& selections) const {
  const auto has = [&](const auto& set) { return HasPicks(*set) && set->GetSelectionSet()->Contains(*selections); };
  return selections && (std::ranges::any_of(Sections(), has) || std::ranges::any_of(GetGuides(), has));
}

// An edge that merely touches the picked point with one of its ends counts too, within 1e-6.
bool LoftData::ContainsEdge(const std::vector<ZOxEDGE>& edges, const KVxEdgePointSelection* point) {
  if (!point) return false;
  const auto isAt = [&](const ZOxVERTEX& end) {
    return (zox::get_position(end) - point->ClosestPoint()).length() < 1e-6;
  };
  return std::ranges::any_of(edges, [&](const ZOxEDGE& edge) {
    return edge.IsSame(point->Edge()) || std::ranges::any_of(zox::get_all_vertices(edge), isAt);
  });
}

void LoftData::ProcessBodySelForJoin() {
  if (!bodyPicks_ || bodyPicks_->Count() < 2) return;
  // Fetched before the set is emptied, and held by the smart pointer until it is added again.
  const SmartPtr<GZxSelection> last = bodyPicks_->Last();
  bodyPicks_->RemoveAll();
  bodyPicks_->Add(last);
}

// Only wire sets that have a sketch are tested; other sections pass.
bool LoftData::HasOnlyClosedLoops() const {
  return std::ranges::all_of(Sections(), [](const auto& section) {
    const auto* drawn = dynamic_cast<const LoftWireSet*>(section.get());
    return !drawn || !drawn->GetSketch() || zox::is_closed_wire(drawn->GetWire());
  });
}

bool LoftData::AreSectionsClosed(int index) const {
  const LoftSet* section = GetLoftSet(index);
  return section && section->IsClosed();
}

bool LoftData::AreSectionsAllClosedOrOpen() const {
  std::vector<bool> closed;
  for (const auto& section : Sections()) {
    if (!dynamic_cast<const LoftPointSet*>(section.get())) closed.push_back(section->IsClosed());
  }
  // Looks for two neighbours that differ; none means that all agree. Closed, point, closed gives
  // two equal entries and true; open, closed gives false. No entries at all give true, too.
  return std::ranges::adjacent_find(closed, std::not_equal_to()) == closed.end();
}

namespace {
// Whether one of the edges passes the point
bool Meets(const std::vector<ZOxEDGE>& edges, const WrgPoint3d& point) {
  // An edge whose distance can't be computed counts as a miss.
  return std::ranges::any_of(edges, [&](const ZOxEDGE& edge) {
    WrgPoint3d closest;
    double distance = 1000;
    return zox::entity_point_distance(edge, point, closest, distance).IsOk() && distance <= zox::get_resabs();
  });
}
}  // namespace

// The result and `atEnds` are the same value. Without edges, without sections or with a closed
// first section it is false.
bool LoftData::IsGuideAtSectionEnds(const LoftSet* set, bool& atEnds) const {
  atEnds = false;
  const auto* rail = dynamic_cast<const LoftGuideSet*>(set);
  const std::vector<ZOxEDGE> edges = rail ? rail->GetEdges() : std::vector<ZOxEDGE>();
  if (edges.empty() || Sections().empty() || AreSectionsClosed(0)) return false;
  // A rail already chosen as end guide is accepted without measuring it against the sections.
  if (std::ranges::count(endGuides_, set)) return atEnds = true;
  // One end of each section is enough, and it needn't be the same one: a rail through the start of
  // the first section and the end of the second passes.
  return atEnds = std::ranges::all_of(Sections(), [&](const auto& section) {
           WrgPoint3d start, end;
           return zox::find_wire_start_end(section->GetWire(), start, end).IsOk() &&
                  (Meets(edges, start) || Meets(edges, end));
         });
}

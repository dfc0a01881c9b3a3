/*
 * Holds the picks of a patch border in sets that share a condition, either edges with their faces
 * or sketch curves, and groups these sets into boundaries. Picks arrive through a selection set;
 * FindPieces turns them into pieces for the feature, PassPieces carries them over a transcript
 * line, and Take restores what a feature already has. Each boundary keeps a tally of its sets'
 * ends, on which IsClosed and CanAdd rely, so InitPointCountPairs has to run after the sets
 * change.
 */
#include "Request/BoundaryPatch/BP3dSet.h"

#include <algorithm>

#include "Request/BoundaryPatch/BP3dData.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxUtil.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/entities/Entities.h"
#include "zo/entities/SmoothEdges.h"

namespace {
constexpr HWxSource Fail{"Request/BP3dRequest"};
constexpr std::uint32_t kCannotCreate = 0xE04B63BB;
constexpr std::size_t kHighlightColor = 6, kSecondColor = 7;

bool IsCurve(const UloRef<QNxState>& drawn) { return UloRef<QNxCurve2>(drawn) || UloRef<QNxCurve3>(drawn); }
}  // namespace

// Edges or curves

BP3dBoundarySelectionSet::BP3dBoundarySelectionSet(const UloRef<QNxPart>& part, GZxSelectionSetMgr* manager)
    : part_(part) {
  static int made = 0;
  SetSelMgr(manager);
  SetSelectionSet(new GZxSelectionSet);
  GetSelectionSet()->SetBasePriority(1);
  // Without a manager the set still has its selection set, so the other methods work; it is just
  // not registered.
  if (!manager) return;
  // The counter is shared by all sets and never goes back, so the name of a removed set is not
  // used again.
  registered_ = L"BP3dBoundarySegmentSelectionSet_" + std::to_wstring(made++);
  manager->Add(GetSelectionSet(), registered_);
}

BP3dBoundarySelectionSet::~BP3dBoundarySelectionSet() {
  for (const auto& [database, document] : SVxUtil::GetDocManager()->Documents()) {  // its own may be closed
    // The stored manager is called only once an open document is found to have the same one; after
    // its document has closed, the pointer must not be followed.
    if (document->GetSelectionSetMgr() == GetSelMgr()) GetSelMgr()->Remove(registered_);
  }
}

// Edges

BP3dEdgeBoundarySet::BP3dEdgeBoundarySet(const UloRef<QNxPart>& part, GZxSelectionSetMgr* manager)
    : BP3dBoundarySelectionSet(part, manager) {
  // The list of edges works on the set's own selection set, so what is picked there can be read as
  // edges.
  edges_.SetSelectionSet(GetSelectionSet());
}

bool BP3dEdgeBoundarySet::TranslateSelectionsIntoEntities() {
  // False when some pick gives no edge: three picks with two edges found compare 2 with 3.
  return edges_.Entities().size() == GetSelectionSet()->Count();
}

ZOxEDGE BP3dEdgeBoundarySet::GetEdgeItem(int index) const {
  const std::vector<ZOxENTITY> edges = edges_.Entities();
  return index >= 0 && static_cast<std::size_t>(index) < edges.size() ? ZOxEDGE(edges[index]) : ZOxEDGE();
}

// Only anew when something else is picked: later steps may leave nothing of a face.
void BP3dEdgeBoundarySet::InitEntityIds() {
  const std::vector<ZOxENTITY> edges = edges_.Entities();
  // An empty result also returns early, which keeps pairs already named when the edges cannot be
  // found at this step.
  if (edges.empty() || (edges == pairedEdges_ && switched_ == pairedSwitch_)) return;
  std::vector<ZOxENTITY> withFace, faces;
  for (const ZOxCOEDGE& beside : zox::coedges_on_one_side({edges.begin(), edges.end()}, switched_)) {
    // An edge without a face on the chosen side is left out of both lists, so that entry i of one
    // still belongs to entry i of the other.
    if (!zox::get_face(beside)) continue;
    withFace.push_back(zox::get_edge(beside));
    faces.push_back(zox::get_face(beside));
  }
  pairEdges_.SetEntities(Part(), withFace);
  faces_.SetEntities(Part(), faces);
  pairedEdges_ = edges;
  pairedSwitch_ = switched_;
}

// Writes the paired edges, not the raw picks. On reading, the names of the pairs also become the
// picked edges, and lists of different length are refused because they could not be joined by
// index.
void BP3dEdgeBoundarySet::PassPieces(YLxLine& line) {
  InitEntityIds();
  auto count = static_cast<int>(pairEdges_.Names().size());
  line(L"Segment Count", count, YLxLine::kThings);
  line(L"EdgeVector", pairEdges_);
  line(L"FaceVector", faces_);
  if (!line.IsReading()) return;
  edges_.SetNames(pairEdges_.Names());
  if (faces_.Names().size() != edges_.Names().size()) line.Try(Fail(kCannotCreate, 88));
}

// Looks up the named edges and faces in the part and joins them by index. Nothing is added to
// pieces until both lookups have succeeded with equal counts.
HWxResult BP3dEdgeBoundarySet::FindPieces(Pieces& pieces) {
  InitEntityIds();
  std::vector<ZOxENTITY> edges, faces;
  HWX_TRY(pairEdges_.FindEach(Part(), {}, edges));
  HWX_TRY(faces_.FindEach(Part(), {}, faces));
  if (faces.size() != edges.size()) return Fail(kCannotCreate, 91);  // the face beside an edge is gone
  for (std::size_t i = 0; i < edges.size(); ++i) pieces.push_back({edges[i], faces[i]});
  return {};
}

void BP3dEdgeBoundarySet::Take(const BP3dPiece& piece, const TQxScenePath& path) {
  ZOxFACE first, second;
  zox::get_manifold_adjacent_faces(ZOxEDGE(piece.entity), first, second);
  // Must come before the edge is added below, as only the first one decides the side.
  if (edges_.IsEmpty()) switched_ = second && second == piece.face;  // the others are on the same side
  // A piece without a face gets the first one beside its edge.
  const ZOxENTITY face = piece.face.Kind() == zox::EntityKind::Face ? piece.face : first;
  for (PickList* picks : {&edges_, &pairEdges_}) picks->GetSelectionSet()->Add(piece.Pick(Part(), path));
  faces_.GetSelectionSet()->Add(Picks::Of(Part(), face));
  // Marks the pairs as current, so that InitEntityIds keeps the faces taken here and does not look
  // for them again.
  pairedEdges_ = edges_.Entities();
  pairedSwitch_ = switched_;
}

void BP3dEdgeBoundarySet::AddEnds(MeetingEnds& ends) {
  for (const ZOxENTITY& edge : edges_.Entities()) ends.Add(BP3dPiece{edge}.Ends());
}

// An edge of a wire body has no face to be tangent to, so one such edge rules the condition out
// for the whole set.
bool BP3dEdgeBoundarySet::AllowTangentCondition() const {
  return std::ranges::none_of(edges_.Entities(),
                              [](const ZOxENTITY& edge) { return zox::is_WireBody(zox::get_body(edge)); });
}

bool BP3dEdgeBoundarySet::AllowSwitch() const {
  return std::ranges::all_of(edges_.Entities(), [](const ZOxENTITY& edge) {
    ZOxFACE first, second;
    zox::get_manifold_adjacent_faces(ZOxEDGE(edge), first, second);
    return first && second;
  });
}

// Curves of sketches

int BP3dSketchBoundarySet::ItemCount() const {
  // Curves told by a line or added directly have no picks, so they are counted from the list
  // itself.
  return GetSelectionSet()->IsEmpty() ? GetCurveCount() : BP3dSet::ItemCount();
}

bool BP3dSketchBoundarySet::TranslateSelectionsIntoEntities() {
  if (GetSelectionSet()->IsEmpty() && !wasPicked_) return true;  // a line told the curves
  // Stays true from the first pick on. The list is then rebuilt from the picks at each call, so
  // removing the last pick empties it instead of leaving old curves behind.
  wasPicked_ = true;
  ClearCurveVec();
  bool fits = true;
  for (const SmartPtr<GZxSelection>& pick : GetSelectionSet()->Selections()) {
    const UloRef<QNxState> drawn = BP3dPiece::Of(pick).drawn;
    if (IsCurve(drawn)) {
      Add(drawn);
    } else {
      // The loop goes on, so the curves among the picks are still collected.
      fits = false;
    }
  }
  return fits;
}

bool BP3dSketchBoundarySet::Add(const UloRef<QNxState>& curve) {
  if (curve.IsNull() || std::ranges::find(curves_, curve) != curves_.end()) return false;
  curves_.push_back(curve);
  return true;
}

UloRef<QNxState> BP3dSketchBoundarySet::At(int index) const {
  return index >= 0 && index < GetCurveCount() ? curves_[index] : UloRef<QNxState>();
}

void BP3dSketchBoundarySet::PassPieces(YLxLine& line) {
  TranslateSelectionsIntoEntities();
  Pieces pieces;
  for (const UloRef<QNxState>& curve : curves_) pieces.push_back({{}, {}, curve});
  // On reading, the key found on the line tells whether the curve is planar; on writing, the curve
  // itself does.
  const auto pass = [](BP3dPiece& piece, YLxLine& own) {
    if (own.IsReading()) own.HasOneOf({L"Segment Curve2", L"Segment Curve3"});
    const bool isFlat = own.IsReading() ? own.Has(L"Segment Curve2") : !!UloRef<QNxCurve2>(piece.drawn);
    own(isFlat ? L"Segment Curve2" : L"Segment Curve3", piece.drawn);
  };
  line.List(L"Segment Count", pieces, pass, L"_");
  if (!line.IsReading()) return;
  // Add drops nulls and repeats, so fewer curves may remain than the line counted.
  for (const BP3dPiece& piece : pieces) Add(piece.drawn);
}

HWxResult BP3dSketchBoundarySet::FindPieces(Pieces& pieces) {
  if (!TranslateSelectionsIntoEntities()) return Fail(kCannotCreate, 160);
  for (const UloRef<QNxState>& curve : curves_) pieces.push_back({{}, {}, curve});
  return {};
}

void BP3dSketchBoundarySet::Take(const BP3dPiece& piece, const TQxScenePath& path) {
  // Only the pick is added; the list of curves catches up at the next translation.
  GetSelectionSet()->Add(piece.Pick(Part(), path));
}

void BP3dSketchBoundarySet::AddEnds(MeetingEnds& ends) {
  TranslateSelectionsIntoEntities();
  for (const UloRef<QNxState>& curve : curves_) ends.Add(BP3dPiece{{}, {}, curve}.Ends());
}

// Boundaries

bool BP3dBoundary::Contains(const SmartPtr<GZxSelection>& pick) const {
  return std::ranges::any_of(sets_, [&](const auto& set) { return set->Contains(pick); });
}

bool BP3dBoundary::TranslateSelectionsIntoEntities() {
  // Counts the failures instead of using all_of, which would stop at the first and leave later
  // sets untranslated.
  return std::ranges::count_if(sets_, [](const auto& set) { return !set->TranslateSelectionsIntoEntities(); }) == 0;
}

std::vector<BP3dBoundarySelectionSet*> BP3dBoundary::GetBoundarySegments() const {
  std::vector<BP3dBoundarySelectionSet*> all;
  for (const auto& set : sets_) all.push_back(set.get());
  return all;
}

int BP3dBoundary::SelectionCount() const {
  int count = 0;
  for (const auto& set : sets_) count += set->ItemCount();
  return count;
}

void BP3dBoundary::InitPointCountPairs() {
  // Starts over each time, because MeetingEnds can add ends but not take them out.
  ends_ = {};
  for (const auto& set : sets_) set->AddEnds(ends_);
}

// A closed curve, having no ends, fits only into a boundary without sets. For others it is enough
// that one of the two ends meets a free one.
bool BP3dBoundary::CanAdd(const SmartPtr<GZxSelection>& pick) const {
  const CurveEnds ends = BP3dPiece::Of(pick).Ends();
  if (!ends) return sets_.empty();
  return std::ranges::any_of(*ends, [this](const WrgPoint3d& end) { return ends_.IsFree(end); });
}

void BP3dBoundary::Add(const SmartPtr<GZxSelection>& pick) {
  auto* current = dynamic_cast<BP3dBoundarySelectionSet*>(data_->GetCurBP3dSet());
  // With no current set, or a boundary as the current one, the pick is dropped.
  if (!current) return;
  current->GetSelectionSet()->Add(pick);
  InitPointCountPairs();
}

void BP3dBoundary::Remove(const SmartPtr<GZxSelection>& pick) {
  const auto set = std::ranges::find_if(sets_, [&](const auto& one) { return one->Contains(pick); });
  if (set != sets_.end()) (*set)->GetSelectionSet()->Remove(pick);
  InitPointCountPairs();
}

void BP3dBoundary::RemoveSegment(std::size_t index) {
  if (index >= sets_.size()) return;
  // Has to precede the erase, which destroys the set, so that the data does not go on pointing to
  // it.
  data_->Forget(sets_[index].get());
  sets_.erase(sets_.begin() + static_cast<std::ptrdiff_t>(index));
  InitPointCountPairs();
}

bool BP3dBoundary::RemoveEmptySegments() {
  const BP3dSet* current = data_->GetCurBP3dSet();
  // Goes from the back, so a removal does not shift the indices still to come: three sets are
  // visited as 2, 1, 0.
  for (std::size_t i = sets_.size(); i-- > 0;) {
    if (sets_[i]->ItemCount() == 0) RemoveSegment(i);
  }
  // By now current may point to a destroyed set, so it is only tested for null and not followed.
  return current && !data_->GetCurBP3dSet();
}

void BP3dBoundary::UpdateColors(const BP3dSet* highlighted) {
  const auto& scheme = SVxUtil::GetPreferences()->GetColorSchemePreferences().GetCurrentScheme();
  const HQxColor highlight = scheme.at(kHighlightColor);
  const bool hasHighlighted = std::ranges::any_of(sets_, [&](const auto& set) { return set.get() == highlighted; });
  // Black remains for a closed boundary. An open one is red, unless it is the current one; that
  // takes the highlight color, or the second color when one of its own sets is highlighted and has
  // to stand out.
  HQxColor base{0, 0, 0, 1};
  if (highlighted == this) {
    base = highlight;
  } else if (!IsClosed()) {
    const HQxColor current = hasHighlighted ? scheme.at(kSecondColor) : highlight;
    base = data_->GetCurrentBoundary() == this ? current : HQxColor{1, 0, 0, 1};
  }
  for (const auto& set : sets_) {
    set->GetSelectionSet()->SetColor(set.get() == highlighted ? highlight : base);
    set->GetSelectionSet()->SetColorOverrideEnabled(false);
  }
}

/*
 * Moves the data of a patch to and from a transcript line and the states of a feature. Keys
 * handles both directions of the line and goes down through boundaries, sets and their pieces.
 * States finds the pieces of all sets first and then matches them with the rows the feature has,
 * so that an edit can keep rows whose pieces stay; Read goes the other way and turns rows back
 * into picks. While reading, new sets land in the current boundary, so that has to be set before
 * any set is added.
 */
#include <algorithm>

#include "Request/BoundaryPatch/BP3dData.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/feature/QNxPatchAttributes.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/feature/VersionOfLine.h"

using namespace QNxBoundaryPatchState;

namespace {
constexpr HWxSource Fail{"Request/BP3dRequest"};
constexpr std::uint32_t kCannotCreate = 0xE04B63BB, kCannotEdit = 0xE04B63BC;
constexpr std::uint32_t kComputedAsNow = 140111000, kFirstWithWeights = 180039000;  // releases
constexpr int kVersionBefore = 42;

// Conditions other than 1 and 2 become 0, whether they come from a line or from a feature.
int Known(int condition) { return condition == 1 || condition == 2 ? condition : 0; }
}  // namespace

// On a transcript line

void BP3dData::Keys(YLxLine& line, bool) {
  bool usesProfile = UsesProfile();
  line(L"Uses Profile", usesProfile);
  if (line.IsReading()) SetSelectionMode(false);
  // A profile excludes everything below: loops, tension and guide rails are then neither written
  // nor read. Reading still adds a boundary, so that there is a current one.
  if (usesProfile) {
    line(L"BPProfile", profile_);
    if (line.IsReading()) SetCurrentBoundary(AddBP3dBoundary());
    return;
  }
  int count = GetBoundarySetSize();
  line(L"Loop Count", count, YLxLine::kThings);
  for (int i = 0; i < count && line.Result().IsOk(); ++i) {
    // Added before the pass, so that there is a boundary at index i for it to fill.
    if (line.IsReading()) SetCurrentBoundary(AddBP3dBoundary());
    line.Numbered(L"_" + std::to_wstring(i), [&] { PassBoundary(line, *boundaries_[i]); });
  }
  line(L"Tension", tension_);
  PassRails(line);
}

void BP3dData::PassBoundary(YLxLine& line, const BP3dBoundary& boundary) {
  const std::vector<BP3dBoundarySelectionSet*> sets = boundary.GetBoundarySegments();
  auto count = static_cast<int>(sets.size());
  line(L"SelSet Count", count, YLxLine::kThings);
  for (int i = 0; i < count && line.Result().IsOk(); ++i) {
    // On reading, the list of sets was taken while the new boundary had none, so it must not be
    // indexed; null tells PassSet to make a set.
    line.Numbered(L"_" + std::to_wstring(i), [&] { PassSet(line, line.IsReading() ? nullptr : sets[i]); });
  }
}

// Without a set one is added to the current boundary.
void BP3dData::PassSet(YLxLine& line, BP3dBoundarySelectionSet* set) {
  int condition = set ? set->GetBoundaryCondition() : 0, isDrawn = set && set->IsDrawn();
  std::wstring weight = set ? set->GetWeightValue() : std::wstring();
  line(L"Segment Condition", condition);
  line(L"Segment Weight", weight);
  line(L"Segment Type", isDrawn, 1);
  // The type has to be known by now, since it decides which class of set is made. The pieces come
  // last because the set reads them itself.
  if (!set) {
    // Older transcripts get this weight whatever their line gave: build 170000000 ends up with
    // 0.5, while build 180039000 keeps its own value.
    if (SVxUtil::GetTranscriptMgr()->GetReplayTranscriptBuildNumber() < kFirstWithWeights) weight = L"0.5";
    set = static_cast<BP3dBoundarySelectionSet*>(isDrawn ? AddBP3dSketchBoundarySet() : AddBP3dEdgeBoundarySet());
    set->SetBoundaryCondition(Known(condition));
    set->SetWeightValue(weight);
    SetCurBP3dSet(set);
  }
  set->PassPieces(line);
}

void BP3dData::PassRails(YLxLine& line) {
  BP3dGuideRailSet rails = GetGuideRailSet();
  // Adds up six lists, so two edges and one planar curve give 3. At zero no list follows.
  auto count = static_cast<int>(rails.curves2.size() + rails.points2.size() + rails.curves3.size() +
                                rails.points3.size() + railEdges_.Names().size() + railVertices_.Names().size());
  line.Later(L"GuideRail Count", count, YLxLine::kThings);
  if (count <= 0) return;
  // An empty list is left out when writing, so on reading each one is asked for through Later or
  // IfAny.
  if (line.IsReading() || !railEdges_.IsEmpty()) line.Later(L"GuideRail EdgeVector", railEdges_);
  if (line.IsReading() || !railVertices_.IsEmpty()) line.Later(L"GuideRail VertexVector", railVertices_);
  line.IfAny(L"GuideRail Curve2Vector", rails.curves2);
  line.IfAny(L"GuideRail Point2Vector", rails.points2);
  line.IfAny(L"GuideRail Curve3Vector", rails.curves3);
  line.IfAny(L"GuideRail Point3Vector", rails.points3);
  if (!line.IsReading()) return;
  // Edges and vertices were read straight into their pick lists. Only what is drawn still has to
  // become picks, and a null among it fails the line.
  for (const UloRef<QNxState>& drawn : rails.Drawn()) {
    if (!drawn) return line.Try(Fail(kCannotCreate, 104));
    GetGuideRailSelectionSet()->Add(BP3dPiece::Of(drawn).Pick(GetContainingPart(), GetComponentPath()));
  }
}

// Of the feature

UloRef<QNxFeature> BP3dData::MakeFeature(const UloRef<QNxTemplate>& made) const {
  return QNx::Make<QNxFeature>(GetContainingPart()->GetFragment(), made, VersionOfLine(kComputedAsNow, kVersionBefore));
}

namespace {
// Features of the kind that has a profile only become those of this one.
void Convert(FeatureStates& states) {
  const UloRef<QNxFeature>& feature = states.Feature();
  // Features already of the new kind are left alone, so each edit can call this.
  if (feature->GetTemplateGUID() != QNxBoundaryPatch::g_guid) return;
  // The body and the sketches are fetched while the feature still has its old template; after
  // rerouting, the body moves to its position in the new one.
  const UloRef<QNxState> body = feature->State<QNxState>(kNewBodyOfProfile);
  std::vector<UloRef<QNxSketch>> sketches;
  feature->GetSketches(sketches);
  feature->RerouteTemplate(UloTemplateMgr::Get()->GetTemplate(QNxBoundaryPatch3d::g_guid));
  feature->SetState(kNewBodyOfProfile, nullptr);
  feature->SetState(kNewBody, body);
  UloSegment* segment = Ulo::SegmentOf(feature);
  // The mark holds the position of the body, so the one for the old position is replaced.
  if (const auto mark = feature->FindAttribute<QNxSurfaceFeatureAttr>()) Ulo::Delete(mark);
  Ulo::New<QNxSurfaceFeatureAttr>(segment, feature, static_cast<std::uint32_t>(kNewBody));
  if (sketches.empty()) return;
  Ulo::New<QNxBoundaryPatchPreR11SketchIdAttribute>(segment, feature, sketches.front()->GetNodeId());
}

// Notes whether the border was open from the start: then it is closed with straight lines.
void MarkOpen(const UloRef<QNxFeature>& feature, bool isOpen) {
  // An existing mark is set either way, as an edit may close or open the border. A new one is made
  // only for an open border, so a feature without a mark counts as closed.
  if (const auto mark = feature->FindAttribute<QNxOpenLoopPatchAttribute>()) return mark->SetOpen(isOpen);
  if (isOpen) Ulo::New<QNxOpenLoopPatchAttribute>(Ulo::SegmentOf(feature), feature, true);
}

// A set of edges or curves with what it consists of at the present step
struct FoundSet {
  // Not owned: the set belongs to its boundary, which has to outlive this.
  BP3dBoundarySelectionSet* inputs;
  std::vector<BP3dPiece> pieces;

  bool IsThatOf(const QNxStateRow& row) const {  // they have something in common
    return std::ranges::any_of(row.Rows(QNxPatchSetState::kPieces), [this](const UloRef<QNxStateRow>& known) {
      return std::ranges::any_of(pieces, [&](const BP3dPiece& piece) { return piece.IsThatOf(*known); });
    });
  }
  void States(FeatureStates& own, const QNxUnitContext& units);
};
using FoundLoop = std::vector<FoundSet>;

// The first function tells whether a row is already that of a piece, the second writes the piece
// into its row. Sets and guide rails both store their pieces this way.
void TakePieces(FeatureStates& own, std::size_t position, std::vector<BP3dPiece>& pieces) {
  own.Rows(
      position, pieces, [](const BP3dPiece& piece, const QNxStateRow& row) { return piece.IsThatOf(row); },
      [](const BP3dPiece& piece, FeatureStates& its) { piece.States(its); });
}

// A weight that is no number leaves the set without one: it only counts with a condition, and is checked then.
void FoundSet::States(FeatureStates& own, const QNxUnitContext& units) {
  using namespace QNxPatchSetState;
  int condition = inputs->GetBoundaryCondition();
  std::wstring weight = inputs->GetWeightValue();
  double value;
  own.Value<QNxBoundaryConditionEnum>(kCondition, condition);
  // Sets of sketch curves get no weight, even if one was entered. The number found here serves
  // only as a test; the parameter is made from the text, so an expression is passed on as such.
  const bool isWeighed =
      !inputs->IsDrawn() && QNxUnitUtil::EqnIsDouble(weight, value, units, own.Fragment(), QNxUnitConstant());
  isWeighed ? own.Parameter(kWeight, weight, QNxUnitConstant()) : own.Clear(kWeight);
  // Set both ways, because an edit can change the condition: at 0 the parameter is internal, at 1
  // or 2 it is not.
  if (const auto parameter = own.At<QNxReal>(kWeight)) parameter->SetInternalParameter(condition == 0);
  TakePieces(own, kPieces, pieces);
}
}  // namespace

void BP3dData::States(FeatureStates& states) {
  if (states.IsReading()) return Read(states);
  // Has to come before any state is written, since the positions used below are those of the new
  // kind.
  if (states.IsEditing()) Convert(states);
  const bool usesProfile = UsesProfile();
  UloRef<QNxProfile> profile = usesProfile ? GetProfile() : UloRef<QNxProfile>();
  if (usesProfile && !profile) return states.Try(Fail(states.IsCreating() ? kCannotCreate : kCannotEdit, 171));
  states.Wires(kWires, profile);
  if (usesProfile) {
    // An edit may have switched from boundaries to a profile, so what the other mode left is
    // cleared.
    for (const std::size_t position : {kLoops, kTension, kRails}) states.Clear(position);
  } else {
    TakeBoundaries(states);
    states.Parameter(kTension, tension_, QNxUnitConstant());
    if (const auto tension = states.At<QNxReal>(kTension)) tension->SetInternalParameter(true);
    TakeRails(states);
  }
  states.NewBody(kNewBody, OWx::eSurface);
}

void BP3dData::TakeBoundaries(FeatureStates& states) {
  std::vector<FoundLoop> loops;
  bool isOpen = false;
  for (const auto& boundary : boundaries_) {
    FoundLoop& loop = loops.emplace_back();
    // Tallied from the pieces found at this step, not taken from the boundary's own tally, which
    // comes from its picks.
    MeetingEnds ends;
    for (BP3dBoundarySelectionSet* set : boundary->GetBoundarySegments()) {
      states.Try(set->FindPieces(loop.emplace_back(set).pieces));
      for (const BP3dPiece& piece : loop.back().pieces) ends.Add(piece.Ends());
    }
    // A single open boundary is enough to mark the whole feature as open.
    isOpen = isOpen || !ends.AreClosed();
  }
  // All sets have been looked up by now, and a failure in one of them leaves the rows as they
  // were.
  if (!states.Result().IsOk()) return;
  // One shared piece is enough for a loop to be recognized. When one of four edges is replaced,
  // the other three still lead to the same row, and likewise to the row of their set.
  const auto isOf = [](const FoundLoop& loop, const QNxStateRow& row) {
    return std::ranges::any_of(row.Rows(QNxPatchLoopState::kSets), [&](const UloRef<QNxStateRow>& known) {
      return std::ranges::any_of(loop, [&](const FoundSet& set) { return set.IsThatOf(*known); });
    });
  };
  states.Rows(kLoops, loops, isOf, [this](FoundLoop& loop, FeatureStates& own) {
    own.Rows(
        QNxPatchLoopState::kSets, loop, [](const FoundSet& set, const QNxStateRow& row) { return set.IsThatOf(row); },
        [this](FoundSet& set, FeatureStates& its) { set.States(its, units_); });
  });
  MarkOpen(states.Feature(), isOpen);
}

// Edges, vertices and drawn things go into one list and share the rows of kRails. The body pieces
// are looked up anew in the part; the drawn ones come from the guide rail set as they are.
void BP3dData::TakeRails(FeatureStates& states) {
  std::vector<BP3dPiece> rails;
  for (const PickList* picks : {&railEdges_, &railVertices_}) {
    std::vector<ZOxENTITY> found;
    states.Try(picks->FindEach(states.Part(), {}, found));
    for (const ZOxENTITY& entity : found) rails.push_back({entity});
  }
  for (const UloRef<QNxState>& drawn : GetGuideRailSet().Drawn()) rails.push_back({{}, {}, drawn});
  rails.empty() ? states.Clear(kRails) : TakePieces(states, kRails, rails);
}

void BP3dData::Read(FeatureStates& states) {
  const UloRef<QNxFeature>& feature = states.Feature();
  const UloRef<QNxWireDriver> profile = QNxWireDriver::Of(feature->State<QNxWireSet>(kWires));
  SetProfile(UloRef<QNxProfile>(profile));
  if (const UloRef<QNxProfile3d> inSpace(profile); inSpace) ReadProfile(inSpace);
  // Loops, tension and rails are read only from the newer kind; the other has just its profile.
  if (feature->GetTemplateGUID() == QNxBoundaryPatch3d::g_guid) {
    for (const UloRef<QNxStateRow>& loop : feature->Rows(kLoops)) ReadBoundary(*loop);
    states.Parameter(kTension, tension_, QNxUnitConstant());
    for (const UloRef<QNxStateRow>& rail : feature->Rows(kRails)) {
      GetGuideRailSelectionSet()->Add(BP3dPiece::Of(*rail).Pick(GetContainingPart(), GetComponentPath()));
    }
  }
  int removed = 0;
  // ReadBoundary adds a boundary even if no set of its row has pieces. Such boundaries go here,
  // and if none is left a new one is added, so that there is a current boundary to pick into.
  RemoveEmptyBoundaries(true, removed);
  if (boundaries_.empty()) SetCurrentBoundary(AddBP3dBoundary());
  // Take does not update the tallies of ends, so they are made once everything has been read.
  InitPointCountPairs();
}

void BP3dData::ReadBoundary(const QNxStateRow& row) {
  SetCurrentBoundary(AddBP3dBoundary());
  for (const UloRef<QNxStateRow>& known : row.Rows(QNxPatchLoopState::kSets)) {
    const std::vector<UloRef<QNxStateRow>> pieces = known->Rows(QNxPatchSetState::kPieces);
    if (pieces.empty()) continue;
    // The first piece decides for the whole set, which relies on a set holding either edges or
    // drawn curves, not both.
    const bool isDrawn = !!BP3dPiece::Of(*pieces.front()).drawn;
    auto* set = static_cast<BP3dBoundarySelectionSet*>(isDrawn ? AddBP3dSketchBoundarySet() : AddBP3dEdgeBoundarySet());
    for (const UloRef<QNxStateRow>& piece : pieces) set->Take(BP3dPiece::Of(*piece), GetComponentPath());
    set->SetBoundaryCondition(Known(known->Choice(QNxPatchSetState::kCondition)));
    std::wstring weight;
    const auto parameter = known->State<QNxReal>(QNxPatchSetState::kWeight);
    // Without a parameter, as in sets of sketch curves, the set keeps the weight it was made with.
    if (parameter && parameter->GetDisplayValue(units_, weight)) set->SetWeightValue(weight);
    SetCurBP3dSet(set);
  }
}

// Edges or curves that an earlier release took without conditions
void BP3dData::ReadProfile(const UloRef<QNxProfile3d>& profile) {
  SetCurrentBoundary(AddBP3dBoundary());
  const std::vector<UloRef<QNxMatchedEdge>> edges = profile->GetMatchedEdges();
  // All goes into one set, and whether the profile has matched edges decides its kind.
  auto* set =
      static_cast<BP3dBoundarySelectionSet*>(edges.empty() ? AddBP3dSketchBoundarySet() : AddBP3dEdgeBoundarySet());
  // A piece made from an edge alone has no face, so Take uses the first face beside it and leaves
  // the switch off.
  for (const UloRef<QNxMatchedEdge>& edge : edges) set->Take(BP3dPiece::Of(edge), GetComponentPath());
  for (const UloRef<QNxLoop3>& loop : profile->GetLoops()) {
    for (const UloRef<QNxCurve3>& curve : loop->GetCurves()) set->Take(BP3dPiece::Of(curve), GetComponentPath());
  }
  SetCurBP3dSet(set);
}

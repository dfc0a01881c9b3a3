/*
 * Moves the inputs of a loft between the dialog's data and the states of its feature, with the
 * same code for both directions. LoftData::States runs the steps in a fixed order: the operation,
 * flags and type come first because the later steps branch on them, then sections, guides, map
 * points, areas, bodies and sketches. While states.IsReading() holds, rows are turned into
 * sections and guides through AddSection and AddGuide; otherwise the inputs of the existing sets
 * go to the rows. The browser is brought up to date last, and only when writing has succeeded.
 */
#include <algorithm>
#include <cmath>

#include "Request/Loft/LoftData.h"
#include "gz/GZxTranscriptMgr.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/compute/FacesBeside.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxPointDrivers.h"
#include "qn/units/QNxNumber.h"
#include "yl/feature/ConsumeSketches.h"
#include "yl/feature/StatePicks.h"
#include "yl/feature/VersionOfLine.h"

using namespace QNxLoftState;

namespace {
constexpr HWxSource Fail{"Request\\RQLoftRequest"};
constexpr std::uint32_t kCannotCreate = 0xE04B6358, kCannotEdit = 0xE04B635A;
constexpr std::uint32_t kGoesRoundAsNow = 120204000;  // release
constexpr int kVersionBefore = 32;
constexpr double kSame = 1e-9;  // places on a curve that differ by less

// A feature that has none of these has no state for them.
template <class Items, class IsOf, class Pass>
void TakeRows(FeatureStates& states, std::size_t position, Items& items, IsOf isOf, Pass pass) {
  // Without items and without a row set at this position nothing is touched. The second test has
  // to follow Rows, because reading fills items: a list that is empty before the call may have
  // entries after it.
  if (items.empty() && !states.At<QNxStateRowSet>(position)) return;
  states.Rows(position, items, isOf, pass);
  if (items.empty()) states.Clear(position);
}

void TakeSets(FeatureStates& states, std::size_t position, std::vector<LoftSetInputs>& sets) {
  TakeRows(
      states, position, sets, [](const LoftSetInputs& set, const QNxStateRow& row) { return set.IsThatOf(row); },
      [](LoftSetInputs& set, FeatureStates& own) { set.States(own); });
}

// The border or edge of a body that a profile follows; it is shown below the feature.
UloRef<QNxNode> FollowedBy(const UloRef<QNxProfile3d>& profile) {
  // A loop goes before edges, and of several matched edges only the first stands for the profile.
  // The result is null when there is no profile or it follows nothing, so callers test it.
  if (!profile) return {};
  if (const UloRef<QNxMatchedLoop> border = profile->GetMatchedLoop()) return border;
  const auto edges = profile->GetMatchedEdges();
  return edges.empty() ? UloRef<QNxNode>() : UloRef<QNxNode>(edges.front());
}

void ShowFollowed(const UloRef<QNxNode>& feature, const QNxNodes& followed) {
  QNxNodes shown;
  QNxBrowserUtil::GetBrowserChildren(feature, shown);
  // Only loops and edges are removed, so children of other kinds, such as sketches, stay. The list
  // taken before the removals still serves the second loop, since a removed row is by definition
  // not in followed.
  for (const UloRef<QNxNode>& row : shown) {
    const bool isOfBody = UloRef<QNxMatchedLoop>(row) || UloRef<QNxMatchedEdge>(row);
    if (isOfBody && !std::ranges::count(followed, row)) QNxBrowserUtil::RemoveBrowserChild(feature, row);
  }
  for (const UloRef<QNxNode>& row : followed) {
    if (std::ranges::count(shown, row)) continue;
    QNxBrowserUtil::MakeBrowserVisible(row, feature, feature, QNxBrowserUtil::eLastChild);
  }
}

// The dialog calls a section after its sketch, or what it goes along.
void SetName(LoftSet& set) {
  UloRef<QNxNode> source;
  std::wstring before;
  if (const auto* drawn = dynamic_cast<const LoftWireSet*>(&set)) {
    source = drawn->GetSketch();
    if (!source) source = FollowedBy(drawn->GetProfile3d());
  } else {
    const QNxPointSource followed = QNxPointSource::Of(set.GetPoint());
    source = followed.GetSketch();
    // Only a point from a sketch keeps the set's present name in front: name "A" and label "B"
    // give "A B". In the other cases the label replaces the name, and an empty label changes
    // nothing.
    if (source) before = set.GetName() + L' ';
    if (!source) source = followed.point;
  }
  const std::wstring name = source ? source->GetBrowserLabel() : std::wstring();
  if (!name.empty()) set.SetName(before + name);
}
}  // namespace

UloRef<QNxFeature> LoftData::MakeFeature(const UloRef<QNxTemplate>& made) const {
  // Only a closed loft is made here, so that it gets the version from VersionOfLine; the others
  // are left to the base class.
  if (!closed_) return InputModel::MakeFeature(made);
  const int version = VersionOfLine(kGoesRoundAsNow, kVersionBefore);
  return QNx::Make<QNxFeature>(GetContainingPart()->GetFragment(), made, version);
}

void LoftData::States(FeatureStates& states) {
  // isSurface_ and operation_ hold the same fact and have to agree. A set flag decides the
  // operation before it is written; after reading, the operation decides the flag. That has to
  // happen before TakeSections, because AddSection chooses the kind of set by the flag.
  if (isSurface_) operation_ = QNxOperationEnum::E_Surface;
  states.Value<QNxOperationEnum>(kOperation, operation_);
  if (states.IsReading()) isSurface_ = operation_ == QNxOperationEnum::E_Surface;
  states.Value<QNxBool>(kClosed, closed_);
  states.Value<QNxBool>(kMergesFaces, merges_);
  states.Value<QNxLoftTypeEnum>(kType, type_);
  TakeSections(states);
  TakeGuides(states);
  TakeMapPoints(states);
  if (operation_ == QNxOperationEnum::E_Surface) states.NewBody(kSheet, OWx::eSurface);
  TakeAreas(states);
  TakeBodies(states);
  TakeSketches(states);
}

std::vector<LoftSetInputs> LoftData::GetSectionInputs() const {
  std::vector<LoftSetInputs> inputs;
  for (const auto& section : Sections()) inputs.push_back(section->GetInputs());
  return inputs;
}

std::vector<LoftSetInputs> LoftData::GetGuideInputs() const {
  std::vector<LoftSetInputs> inputs;
  for (const LoftSet* guide : GetGuides()) inputs.push_back(guide->GetInputs());
  return inputs;
}

void LoftData::AddSection(const LoftSetInputs& inputs) {
  // The order of the tests matters: a point decides first, then a matched loop, even in a surface
  // loft. Only what is left is divided by isSurface_ into paths and profiles.
  const UloRef<QNxProfile3d> inSpace(inputs.GetWires());
  LoftSet* set = inputs.GetPoint()                      ? AddLoftPointSet()
                 : inSpace && inSpace->GetMatchedLoop() ? AddLoftLoopSet()
                 : isSurface_                           ? AddLoftPathSet()
                                                        : AddLoftProfileSet();
  set->SetInputs(inputs);
}

void LoftData::AddGuide(const LoftSetInputs& inputs) {
  (type_ == E_Rails ? AddLoftGuideSet() : GetCenterLineGuide())->SetInputs(inputs);
}

// A section between others always goes on with faces, as far as the feature knows. At an end there have to be some.
void LoftData::LetNewEndsGo(const UloRef<QNxFeature>& loft) {
  const std::vector<UloRef<QNxStateRow>> rows = loft->Rows(kSections);
  for (const std::size_t index : {std::size_t{0}, Sections().size() - 1}) {
    LoftSet* end = GetLoftSet(static_cast<int>(index));
    if (!end || end->GetTangentType() != QNxLoftTangentTypeEnum::E_Tangent) continue;
    const auto row = std::ranges::find_if(rows, [&](const auto& one) { return end->GetInputs().IsThatOf(*one); });
    // Only a section that was inside before goes on from here. If the rows are A, B, C and C has
    // been taken out, B is now the last section but has row 1, neither the first nor the last, so
    // its faces are looked at. A section without a row is new, and A was an end already, so both
    // keep their condition.
    if (row == rows.end() || row == rows.begin() || row + 1 == rows.end()) continue;  // it was none of those
    const auto wires = (*row)->State<QNxWireSet>(QNxLoftSectionState::kProfile);
    if (!HasFacesBeside(wires)) end->SetTangentType(QNxLoftTangentTypeEnum::E_Free);
  }
}

// Takes the sections, of which only the ends have a condition of their own.
void LoftData::TakeSections(FeatureStates& states) {
  std::vector<LoftSetInputs> sections = GetSectionInputs();
  // Only the copies are changed; the sets keep their own condition. With five sections this
  // reaches 1 to 3, with two or fewer none. Writing i + 1 < size instead of subtracting from the
  // size keeps an empty list from wrapping round.
  for (std::size_t i = 1; i + 1 < sections.size(); ++i) sections[i].SetTangentType(QNxLoftTangentTypeEnum::E_Tangent);
  TakeSets(states, kSections, sections);
  if (!states.IsReading()) return;
  for (const LoftSetInputs& section : sections) AddSection(section);
  for (const auto& section : Sections()) {
    // The cast relies on each take-off condition standing one above its tangent type, so the two
    // enumerations have to change together. A free section is told apart by its weight: above zero
    // it has a direction, while zero, a negative value or text that is no number leaves it free.
    const int type = section->GetTangentType();
    double weight = 0;
    const bool leads = GetUnitlessDoubleFromString(section->GetWeightValue(), weight) && weight > 0;
    section->SetTakeOffCondition(type != QNxLoftTangentTypeEnum::E_Free ? LoftSet::ETakeOffCondition(type + 1)
                                 : leads                                ? LoftSet::E_Direction
                                                                        : LoftSet::E_Free);
    SetName(*section);
  }
}

void LoftData::TakeGuides(FeatureStates& states) {
  std::vector<LoftSetInputs> guides = GetGuideInputs();
  TakeSets(states, kRails, guides);
  if (!states.IsReading()) return;
  for (const LoftSetInputs& guide : guides) AddGuide(guide);
  for (LoftSet* guide : GetGuides()) {
    const int type = guide->GetTangentType();
    // A free guide keeps the condition that its set already has.
    if (type != QNxLoftTangentTypeEnum::E_Free) guide->SetTakeOffCondition(LoftSet::ETakeOffCondition(type + 1));
    SetName(*guide);
  }
}

// A point that is nowhere else is that of its section.
void LoftData::TakeMapPoints(FeatureStates& states) {
  using enum QNxLoftMapPointState::EPosition;
  const std::vector<LoftSetInputs> sections = GetSectionInputs();
  // Map points lie in runs of one for each section, so the remainder finds the section: with three
  // sections, point 4 takes the point of section 1. The test for empty sections also keeps the
  // remainder from dividing by zero.
  for (std::size_t i = 0; i < mapPoints_.size() && !sections.empty(); ++i) {
    if (!mapPoints_[i].on && mapPoints_[i].edge.IsEmpty()) mapPoints_[i].on = sections[i % sections.size()].GetPoint();
  }
  const auto isOf = [](const LoftMapPoint& point, const QNxStateRow& row) {
    const auto share = row.State<QNxNumber>(kShare);
    const auto edge = row.State<QNxMatchedEdge>(kOn);
    // A row is that of a point if both lie on the edge of the same name, or without an edge on the
    // same node, and their shares differ by less than kSame.
    const bool isThere = edge ? edge->GetId()->GetName() == point.edge.Name() : row.State<QNxState>(kOn) == point.on;
    return isThere && share && std::abs(share->GetValue() - point.share) < kSame;
  };
  TakeRows(states, kMapPoints, mapPoints_, isOf, [](LoftMapPoint& point, FeatureStates& own) {
    const auto edge = own.At<QNxMatchedEdge>(kOn);
    if (own.IsReading() && edge) {
      std::vector<ZOxENTITY> picks;
      Picks::Append(edge, picks);
      if (!picks.empty()) point.edge = zox::NameOf(picks.front());
    } else if (point.edge.IsEmpty()) {
      own.Reference(kOn, point.on);
    } else {
      ZOxENTITY found;
      own.Try(Picks::Find(own.Part(), point.edge, {}, found));
      // An edge is named anew only if the row has none or one of another name, so a point that
      // stays on its edge keeps the node it has.
      const bool isNew = !edge || edge->GetId()->GetName() != point.edge.Name();
      if (own.Result().IsOk() && isNew) own.Set(kOn, FeatureVerbs::NameEdge(own.Feature(), ZOxEDGE(found)));
    }
    const auto share = own.At<QNxNumber>(kShare);
    // Takes over the row's own number when the two are nearly equal, so that Value gets exactly
    // what is there: a row with 0.5 keeps it when the data says 0.5000000001.
    if (!own.IsReading() && share && std::abs(share->GetValue() - point.share) < kSame) point.share = share->GetValue();
    own.Value<QNxNumber>(kShare, point.share);
  });
  if (states.IsReading()) PickMapPoints();
}

// Their parameters keep their names as long as there are as many points.
void LoftData::TakeAreas(FeatureStates& states) {
  LoftAreaGraphCLGuide::Points none;
  LoftAreaGraphCLGuide::Points& points = IsAreaGraphLoft() ? GetLoftAreaGraphGuide()->GetPoints() : none;
  // Any row fits, so points and rows are paired by their place alone. A loft without an area graph
  // passes the empty list, and its dimensions are cleared below.
  const auto isNext = [](const LoftAreaGraphCLPoint&, const QNxStateRow&) { return true; };
  TakeRows(states, kAreas, points, isNext, [](LoftAreaGraphCLPoint& point, FeatureStates& own) { point.States(own); });
  if (states.IsReading()) TieAreas();
  IsAreaGraphLoft() ? states.Dimensions(kDimensions, {kAreas}) : states.Clear(kDimensions);
}

void LoftData::TakeBodies(FeatureStates& states) {
  if (operation_ == QNxOperationEnum::E_Surface) return states.Clear(kBodies);
  // The sketch stays null if there are no sections, if the first is no wire set, or if its sketch
  // is not planar.
  const auto* first = Sections().empty() ? nullptr : dynamic_cast<const LoftWireSet*>(Sections().front().get());
  const UloRef<QNxPlanarSketch> sketch(first ? first->GetSketch() : UloRef<QNxSketch>());
  if (!states.Targets(kBodies, operation_, blanks_, sketch)) {
    return states.Try(Fail(states.IsCreating() ? kCannotCreate : kCannotEdit, 301));
  }
  if (states.IsCreating() && operation_ == QNxOperationEnum::E_Base) states.Register(states.Begun(kBodies));
}

// Points are drawn in sketches, too.
void LoftData::TakeSketches(const FeatureStates& states) const {
  // This step changes the browser and consumes sketches, so it must come after all steps that can
  // fail and does nothing when reading.
  if (states.IsReading() || !states.Result().IsOk()) return;
  QNxNodeSet taken;
  const auto add = [&](const LoftSetInputs& inputs) {
    if (inputs.GetWires()) inputs.GetWires()->GetSketches(taken);
    if (const UloRef<QNxSketch> sketch = QNxPointSource::Of(inputs.GetPoint()).GetSketch()) taken.Add(sketch);
  };
  QNxNodes followed;
  for (const LoftSetInputs& section : GetSectionInputs()) {
    add(section);
    if (const UloRef<QNxNode> row = FollowedBy(UloRef<QNxProfile3d>(section.GetWires()))) followed.push_back(row);
  }
  for (const LoftSetInputs& guide : GetGuideInputs()) add(guide);
  ConsumeSketches(states.Feature(), taken);
  ShowFollowed(states.Feature(), followed);
}

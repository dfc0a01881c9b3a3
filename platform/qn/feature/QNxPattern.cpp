/*
 * Keeps what a pattern repeats, where its occurrences lie, which of them are suppressed and which
 * nodes each one has. SetOccurrences replaces the transforms and the node collection together, so
 * the nodes have to be entered again afterwards. Callers use numbers from 1, while the list of
 * suppressed ones holds places made from these. For a sketch, FindPoints gives the points and
 * SetPoints makes transforms from them, keeping their ids to recognise them the next time.
 */
#include "qn/feature/QNxPattern.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/node/QNxFragment.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/Ulo.h"
#include "zo/body/NameLog.h"

ULO_REGISTER(QNxOccurrenceCollection)
ULO_REGISTER(QNxPattern)
ULO_REGISTER(QNxRectangularPattern)
ULO_REGISTER(QNxPolarPattern)
ULO_REGISTER(QNxMirrorPattern)
ULO_REGISTER(QNxSketchDrivenPattern)

QNxOccurrenceCollection::QNxOccurrenceCollection(const UloRef<QNxPattern>& owner, uint32_t count1, uint32_t count2)
    : owner_(owner), count1_(count1), count2_(count2), nodes_(std::vector<QNxNodes>(size_t{count1} * count2)) {}

QNxNodes QNxOccurrenceCollection::GetOccurrenceNodes(uint32_t number) const {
  return number > 0 && number <= nodes_.size() ? nodes_.Get()[number - 1] : QNxNodes();
}

void QNxOccurrenceCollection::SetOccurrenceNodes(uint32_t number, const QNxNodes& nodes) {
  // The collection doesn't grow here: 0 and numbers above count1 * count2 are passed over.
  if (number > 0 && number <= nodes_.size()) nodes_.Replace(number - 1, nodes);
}

UloRef<QNxNode> QNxOccurrenceCollection::FindKeyNodeForOccurrence(const UloRef<QNxNode>& node) const {
  for (const QNxNodes& occurrence : nodes_) {
    // The index links the lists, so occurrences must hold their nodes in the same order: index 2
    // of one leads to index 2 of the first, or to null if that list is shorter.
    const size_t at = static_cast<size_t>(std::find(occurrence.begin(), occurrence.end(), node) - occurrence.begin());
    if (at < occurrence.size()) return at < nodes_->front().size() ? nodes_->front()[at] : UloRef<QNxNode>();
  }
  return {};
}

void QNxPattern::SetParticipants(const QNxNodes& participants) {
  const QNxNodes before = participants_;
  participants_ = participants;
  // Dropping the old ones before adding the new ones leaves a node that is in both lists as an
  // input.
  for (const UloRef<QNxNode>& old : before) StopDependingOn(old);
  for (const UloRef<QNxNode>& node : participants) DependOn(node);
  MarkEdited(true);
}

bool QNxPattern::LacksInput() const {
  const auto isOff = [](const UloRef<QNxNode>& node) { return node && !node->IsUnsuppressed(); };
  const auto isOn = [](const UloRef<QNxNode>& node) { return node && node->IsUnsuppressed(); };
  const bool hasFeature = std::ranges::any_of(participants_.Get(), isOn);
  // A suppressed participant is excused while another one is on; other suppressed inputs count
  // regardless. With A off and B on nothing is lacking, with both off something is.
  return std::ranges::any_of(Inputs(), [&](const UloRef<QNxNode>& input) {
    return isOff(input) && !(hasFeature && participants_.Contains(input));
  });
}

void QNxPattern::SetPatternOfPart(const std::vector<UloRef<QNxBody>>& bodies) {
  ofPart_ = true;
  bodies_ = bodies;
}

void QNxPattern::SetOccurrences(std::vector<WrgMatrix3d> places, uint32_t count1, uint32_t count2) {
  // The nodes entered for the old occurrences go with their collection; suppressed_ stays as it
  // is.
  if (occurrences_.Get()) Ulo::Delete(occurrences_.Get());
  occurrences_ = Ulo::New<QNxOccurrenceCollection>(Segment(), UloRef<QNxPattern>(this), count1, count2);
  places_ = std::move(places);
}

const WrgMatrix3d& QNxPattern::GetOccurrenceTransform(uint32_t number, bool) const {
  static const WrgMatrix3d identity;
  return number > 0 && number <= places_.size() ? places_.Get()[number - 1] : identity;
}

uint32_t QNxPattern::PlaceOf(uint32_t number) const {
  const uint32_t length = hasPlaces_ && occurrences_.Get() ? occurrences_->GetCount1() : 0;
  if (length == 0 || number == 0) return number;
  // The row, from 0, goes above the lower 16 bits, which hold the place in it, from 1. Number 6 in
  // rows of 4 gives 65536 + 2, and so does number 7 in rows of 5: a mark stays put when rows grow.
  return ((number - 1) / length << 16) + (number - 1) % length + 1;
}

void QNxPattern::SetSuppressed(uint32_t number, bool suppressed) {
  // Leaving early keeps a place from being listed twice.
  if (IsSuppressed(number) == suppressed) return;
  if (suppressed) {
    suppressed_.Append(PlaceOf(number));
  } else {
    suppressed_.Remove(PlaceOf(number));
  }
  MarkEdited(true);
}

// The nodes of all occurrences. The first one has what the pattern repeats.
void QNxPattern::GetAllOccurrenceNodes(QNxNodeOutput nodes) const {
  // Starting with the participants gives them even while there is no collection.
  QNxNodeSet found(participants_);
  const uint32_t count = occurrences_.Get() ? occurrences_->GetCount1() * occurrences_->GetCount2() : 0;
  for (uint32_t number = 1; number <= count; ++number) found.Add(occurrences_->GetOccurrenceNodes(number));
  for (const UloRef<QNxNode>& node : found) {
    if (node) nodes.Add(node);
  }
}

void QNxPattern::ShowWorkFeatures(bool visible) const {
  QNxNodes nodes;
  GetAllOccurrenceNodes(nodes);
  for (const UloRef<QNxNode>& node : nodes) {
    if (UloRef<QNxGeometry3> geometry(node); geometry && geometry->IsWorkGeometry()) geometry->SetVisible(visible);
  }
}

void QNxSketchDrivenPattern::SetSketch(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPoint2>& base) {
  if (sketch_ == sketch && base_ == base) return;
  if (sketch_.Get()) StopDependingOn(sketch_.Get());
  if (sketch) DependOn(sketch);
  // The ids belong to the old sketch, so this must compare before sketch_ is set. A new base alone
  // keeps them.
  if (sketch_ != sketch) points_ = std::vector<uint32_t>();
  sketch_ = sketch;
  base_ = base;
  MarkEdited(true);
}

std::vector<UloRef<QNxPoint2>> QNxSketchDrivenPattern::FindPoints() const {
  std::vector<UloRef<QNxPoint2>> points;
  if (base_.Get()) points.push_back(base_);
  const auto isOfCurve = [](const UloRef<QNxNode>& user) { return !!UloRef<QNxCurve2>(user); };
  for (const auto& geometry : sketch_.Get() ? sketch_->GetGeometries() : std::vector<UloRef<QNxGeometry2>>()) {
    const UloRef<QNxPoint2> point(geometry);
    // Points that a curve uses are left out; a chosen base was taken above without this test.
    if (point && point != base_ && std::ranges::none_of(point->Users(), isOfCurve)) points.push_back(point);
  }
  return points;
}

bool QNxSketchDrivenPattern::HasLostBase() {
  constexpr uint32_t kLost = 0;
  if (base_.Get() || points_->empty()) return false;
  const auto isKnown = [this](const UloRef<QNxPoint2>& point) {
    return std::find(points_->begin() + 1, points_->end(), point->GetNodeId()) != points_->end();
  };
  // The first point is gone when all that are left are known from later occurrences. Ids 5, 7, 9
  // with only 7 and 9 found become 0, 7, 9. While 5 is there, it fails the test, as do the new ids
  // of a copy.
  if (points_->front() != kLost && std::ranges::all_of(FindPoints(), isKnown)) {
    std::vector<uint32_t> points = points_;
    points.front() = kLost;  // also when further points are drawn
    points_ = std::move(points);
  }
  return points_->front() == kLost;
}

void QNxSketchDrivenPattern::SetPoints(const std::vector<UloRef<QNxPoint2>>& points) {
  std::vector<uint32_t> ids, suppressed;
  std::vector<WrgMatrix3d> places;
  for (const UloRef<QNxPoint2>& point : points) {
    const auto old = std::ranges::find(points_.Get(), point->GetNodeId());
    ids.push_back(point->GetNodeId());
    places.push_back(WrgMatrix3d::translation(point->GetPosition3d() - points.front()->GetPosition3d()));
    // Asks by the old number, so this must come before SetOccurrences. If 5, 7, 9 become 5, 9 and
    // the third was suppressed, the second is now. In a single row the number is also the place.
    if (old == points_->end() || !IsSuppressed(static_cast<uint32_t>(old - points_->begin()) + 1)) continue;
    suppressed.push_back(static_cast<uint32_t>(ids.size()));
  }
  bool isSame = ids == points_.Get();
  for (uint32_t i = 0; isSame && i < places.size(); ++i) isSame = places[i] == GetOccurrenceTransform(i + 1);
  // Without a change the collection stays, and with it the nodes entered there.
  if (isSame) return;
  SetOccurrences(std::move(places), static_cast<uint32_t>(ids.size()));
  points_ = std::move(ids);
  ReplaceSuppressed(std::move(suppressed));
}

uint64_t QNxSketchDrivenPattern::GetOccurrenceName(uint32_t number) const {
  return number > 0 && number <= points_->size() ? zox::NameOfNode(points_.Get()[number - 1]) : number;
}

void QNxPattern::OnDelete() {
  // The collection and the dimension state belong to the pattern and go with it; participants and
  // bodies are only referred to.
  if (occurrences_.Get()) Ulo::Delete(occurrences_.Get());
  if (dimensions_.Get()) Ulo::Delete(dimensions_.Get());
  QNxFeature::OnDelete();
}

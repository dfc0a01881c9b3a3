#include "Request/ReplaceFace/ReplaceFaceData.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxValueState.h"

using namespace QNxReplaceFaceState;

namespace {
constexpr HWxSource Fail{"Request\\ReplaceFaceRequest"};
constexpr uint32_t kNoPart = 0xE04B638C, kCannotReplace = 0xE04B639E, kCannotEdit = 0xE04B63A0;

std::wstring Numbered(const wchar_t* key, int index) { return key + (L'_' + std::to_wstring(index + 1)); }

void Take(const UloRef<QNxPart>& part, const std::vector<ZOxFACE>& faces, PickList& picks) {
  std::vector<ZOxENTITY> picked;
  for (const ZOxFACE& face : faces) picked.push_back(picks.AsPicked(face));
  if (picks.Entities() != picked) picks.SetEntities(part, picked);
}

std::vector<UloRef<QNxBody>> OwnersOf(const PickList& picks) {
  std::vector<UloRef<QNxBody>> owners;
  for (const _GeomId& name : picks.Names()) owners.push_back(QNxFaceOrigin::BodyOf(name.body));
  return owners;
}

// No faces: no state.
void PassFaces(FeatureStates& states, size_t position, PickList& picks, std::vector<ZOxFACE>& faces) {
  if (!states.IsReading() && picks.IsEmpty()) return states.Clear(position);
  states.Faces(position, picks);
  if (!states.IsReading()) return;
  faces.clear();
  for (const ZOxENTITY& entity : picks.Entities()) faces.emplace_back(entity);
}

void PassPlanes(FeatureStates& states, size_t position, std::vector<UloRef<QNxPlane>>& planes) {
  const auto state = states.Feature()->State<QNxPlaneSet>(position);
  const std::vector<UloRef<QNxPlane>> stored = state ? state->GetPlanes() : std::vector<UloRef<QNxPlane>>();
  if (states.IsReading()) {
    planes = stored;
  } else if (planes.empty()) {
    states.Clear(position);
  } else if (stored != planes) {
    const auto set = QNx::Make<QNxPlaneSet>(states.Fragment());
    const auto collector = QNx::Make<QNxStateCollector>(states.Fragment(), set);
    for (const UloRef<QNxPlane>& plane : planes) collector->Add(plane);
    states.Set(position, set);
  }
}
}  // namespace

void ReplaceFaceData::Initialize() {
  const UloRef<QNxFeature> feature = GetFeature();
  *this = ReplaceFaceData();
  SetFeature(feature);
}

void ReplaceFaceData::TakePicks() {
  Take(GetPart(), newFaces_, newPicks_);
  Take(GetPart(), existingFaces_, existingPicks_);
  if (!newFaces_.empty()) owners_ = OwnersOf(newPicks_);
}

void ReplaceFaceData::Keys(YLxLine& line, bool creates) {
  if (!line.IsReading()) TakePicks();
  PassNewFaces(line, creates);
  PassNewPlanes(line);
  line(L"Replace Face Body", blank_);
  if (line.IsReading() && blank_.IsNull()) line.Try(Fail(kNoPart, creates ? 570 : 1432));
  line(L"Replace Face Existing Faces", existingPicks_);
  existingPicks_.LookIn(std::vector(existingPicks_.Names().size(), blank_));
  bool blends = autoBlend_ != 0;
  line.Later(L"Replace Face Auto Blend", blends);
  if (!line.IsReading()) return;
  autoBlend_ = blends;
  // A body that is not there is refused before the run, and nothing stands in for it.
  const bool areThere = blank_ && std::ranges::all_of(owners_, [](const auto& owner) { return !!owner; });
  if (creates && areThere) FindFaces(line);
}

void ReplaceFaceData::PassNewFaces(YLxLine& line, bool creates) {
  std::vector<_GeomId> names = newPicks_.Names();
  auto count = static_cast<int>(names.size());
  line(L"Replace Face New Face Count", count, YLxLine::kThings);
  for (int i = 0; i < count && line.Result().IsOk(); ++i) {
    if (line.IsReading()) {
      owners_.emplace_back();
      names.emplace_back();
    }
    line(Numbered(L"Replace Face New Face Owning Body", i).c_str(), owners_[i]);
    // An edit finds the part as it was before the feature, with bodies that are used up since.
    const bool isEmpty = owners_[i].IsNull() || (creates && owners_[i] && owners_[i]->IsNull());
    if (isEmpty) line.Try(creates ? Fail(kCannotReplace, 540) : Fail(kCannotEdit, 1374));
    line(Numbered(L"Replace Face New Face", i).c_str(), names[i]);
  }
  if (!line.IsReading()) return;
  newPicks_.SetNames(std::move(names));
  newPicks_.LookIn(owners_);
}

void ReplaceFaceData::PassNewPlanes(YLxLine& line) {
  auto count = static_cast<int>(newPlanes_.size());
  line.Later(L"Replace Face New Plane Count", count, YLxLine::kThings);
  for (int i = 0; i < count && line.Result().IsOk(); ++i) {
    if (line.IsReading()) newPlanes_.emplace_back();
    line(Numbered(L"Replace Face New Plane", i).c_str(), newPlanes_[i]);
  }
}

void ReplaceFaceData::FindFaces(YLxLine& line) {
  const auto find = [&](const PickList& picks, std::vector<ZOxFACE>& faces) {
    std::vector<ZOxENTITY> found;
    if (line.Result().IsOk()) line.Try(picks.Find(GetPart(), found));
    for (const ZOxENTITY& face : found) faces.emplace_back(face);
  };
  find(newPicks_, newFaces_);
  find(existingPicks_, existingFaces_);
  if (line.Result().IsOk()) TakePicks();
}

void ReplaceFaceData::States(FeatureStates& states) {
  if (!states.IsReading()) {
    TakePicks();
    if (!blank_) return states.Try(states.IsCreating() ? Fail(kCannotReplace, 283) : Fail(kCannotEdit, 1115));
  }
  PassFaces(states, kNewFaces, newPicks_, newFaces_);
  PassPlanes(states, kNewPlanes, newPlanes_);
  const auto matched = states.Feature()->State<QNxMatchedBody>(kBlank);
  if (!states.IsReading() || (matched && matched->GetBodies().size() == 1)) {
    PassFaces(states, kExistingFaces, existingPicks_, existingFaces_);
    // Its body may have gone into another one since.
    if (states.IsEditing() && !existingPicks_.IsEmpty()) blank_ = OwnersOf(existingPicks_).front();
    states.Body(kBlank, blank_);
  }
  bool blends = !states.IsReading() && autoBlend_ != 0;
  // Features of earlier releases have no such state.
  if (!states.IsEditing() || states.Feature()->State<QNxBool>(kAutoBlend)) states.Value<QNxBool>(kAutoBlend, blends);
  autoBlend_ = blends;
}

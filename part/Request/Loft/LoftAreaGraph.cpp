/*
 * Keeps the points at which a loft along a centre line is given an area, and keeps their values in
 * agreement with the loft. A point holds its place as distance and share, and its size as area and
 * scale; setting one of a pair derives the other and lets LoftData update the loft. The guide's
 * Follow measures the loft, passes on the driving areas and writes the results back into the
 * points. In the guide's list the section points come first, in section order, and the freely
 * placed ones behind them.
 */
#include "Request/Loft/LoftAreaGraph.h"

#include <algorithm>
#include <cmath>

#include "Request/Loft/LoftData.h"
#include "hwx/HWxFormat.h"
#include "hwx/HWxStringResource.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/select/TQxSelection.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"Request\\RQLoftRequest"};
constexpr std::uint32_t kBadValue = 0xE04B5828;
constexpr std::uint32_t kStartName = 0x604B659F, kEndName = 0x604B65A0, kPointName = 0x604B65A1;

// Values within the modeler's tolerance count as equal, which keeps rounding in the texts from
// setting off an update.
bool Differ(double one, double other) { return std::abs(one - other) > zox::get_resabs(); }
std::wstring Number(double value) { return HWx::FormatString16(L"%f", value); }
// A whole of zero, or a negative one, gives 0 instead of a division: 5 of 20 is 0.25, 5 of 0 is 0.
double Ratio(double part, double whole) { return whole > zox::get_resabs() ? part / whole : 0; }

double LengthOf(const LoftData& data, const std::wstring& text) {
  double value;
  data.GetLengthDoubleFromString(text, value);
  return value;
}
double AreaOf(const LoftData& data, const std::wstring& text) {
  double value;
  data.GetAreaDoubleFromString(text, value);
  return value;
}
double NumberOf(const LoftData& data, const std::wstring& text) {
  double value;
  data.GetUnitlessDoubleFromString(text, value);
  return value;
}
}  // namespace

// On lines and in features

void LoftAreaGraphCLPoint::Keys(YLxLine& line) {
  const auto flag = [&line](const wchar_t* key, bool& value) {
    // Reading starts from 0, so an old value cannot survive; whatever number other than 0 is read
    // counts as true.
    int number = line.IsReading() ? 0 : value;
    line.Later(key, number);
    value = number != 0;
  };
  const auto text = [&line](const wchar_t* key, std::wstring& value) {
    // Cleared for the same reason as the flags.
    if (line.IsReading()) value.clear();
    line.Later(key, value);
  };
  text(L"AreaLoftPointName", name_);
  flag(L"AreaLoftLocationByParam", byShare_);
  text(L"AreaLoftParam", share_);
  text(L"AreaLoftDistance", distance_);
  flag(L"AreaLoftSizeByScale", byScale_);
  text(L"AreaLoftScale", scale_);
  text(L"AreaLoftOriginalArea", original_);
  text(L"AreaLoftCurrentArea", current_);
  flag(L"AreaLoftDrivingPoint", drives_);
  line.Later(L"AreaLoftPointSectionIndex", section_);
  line.Later(L"AreaLoftWrgPoint", point_);
}

void LoftAreaGraphCLPoint::States(FeatureStates& own) {
  using enum QNxLoftAreaState::EPosition;
  // The state holds the reverse of byScale_, so it is turned around for the exchange and back
  // again afterwards, which brings a value that was read into the field.
  bool byArea = !byScale_;
  own.Value<QNxInt>(kSection, section_);
  own.Value<QNxBool>(kDriving, drives_);
  own.Value<QNxBool>(kByShare, byShare_);
  own.Value<QNxBool>(kByArea, byArea);
  byScale_ = !byArea;
  // Must be asked before the next line, which creates the distance if it is not there.
  const bool isNew = !own.At<QNxReal>(kDistance);
  own.Parameter(kDistance, distance_, QNxUnitMeter(), &distanceName_);
  own.Parameter(kShare, share_, QNxUnitConstant(), &shareName_);
  TakeArea(own);
  own.Parameter(kScale, scale_, QNxUnitConstant(), &scaleName_);
  if (own.IsReading() || !own.Result().IsOk()) return;
  // Marks which of the four parameters the user controls, in the order of the positions below. A
  // placed point that drives, with byShare_ and byScale_ set, uses share and scale, while its
  // distance and area become internal. A section point uses neither distance nor share, as its
  // section fixes its place.
  const bool isUsed[] = {!IsSectionPoint() && !byShare_, !IsSectionPoint() && byShare_, drives_ && !byScale_,
                         drives_ && byScale_};
  const std::size_t positions[] = {kDistance, kShare, kArea, kScale};
  for (std::size_t i = 0; i < std::size(positions); ++i) {
    const auto parameter = own.At<QNxReal>(positions[i]);
    parameter->SetInternalParameter(!isUsed[i]);
    // An edit meets parameters that are registered already.
    if (isNew) own.Register(parameter);
  }
}

// Its unit is the square of a simple one.
void LoftAreaGraphCLPoint::TakeArea(FeatureStates& own) {
  using enum QNxLoftAreaState::EPosition;
  UloRef<QNxReal> area = own.At<QNxReal>(kArea);
  const QNxUnitContext context(own.Document()->GetUnitMgr());
  if (own.IsReading()) {
    // A feature without the area keeps the text that the point has.
    if (!area) return;
    area->GetDisplayValue(context.Manager(), current_);
    areaName_ = area->GetName();
    return;
  }
  const QNxUnitComplex unit = QNxUnitComplex({QNxUnitMeter(), QNxUnitMeter()}).InstanceAllDefaults(context.System());
  UloRef<QNxEquation> equation;
  // An existing parameter is edited in place and so keeps its identity; a new one gets the next
  // dimension name of the fragment.
  const bool isSet = area ? QNxUnitUtil::EditRealAndEqn(current_, context, own.Fragment(), unit, area, equation)
                          : QNxUnitUtil::CreateRealAndEqn(current_, context, own.Fragment(), unit,
                                                          own.Fragment()->GetDimensionName(), area, equation);
  // Returns before the state is set, so a text that cannot be evaluated does not reach kArea.
  if (!isSet) return own.Try(Fail(kBadValue, 107));
  own.Set(kArea, area);
}

// Values

void LoftAreaGraphCLPoint::SetDistValue(const std::wstring& text, bool update) {
  const double distance = LengthOf(*owner_, text), length = owner_->GetLoftAreaGraphGuide()->GetParametrizedLength();
  // Switched off even if the value turns out to be unchanged.
  owner_->SetRecomputeAreaLoftBody(false);
  if (!Differ(distance, LengthOf(*owner_, distance_))) return;
  owner_->ConvertLengthDoubleToCoreUnitsString(distance, distance_);
  // Without update, or with a negative length, the share stays as it is, and the caller has to
  // keep the two in agreement.
  if (!update || length < 0) return;
  // A distance of 5 on a length of 20 gives a share of 0.25.
  share_ = Number(Ratio(distance, length));
  owner_->UpdateAreaLoftOnPointLocationChange(this);
}

void LoftAreaGraphCLPoint::SetParamValue(const std::wstring& text, bool update) {
  const double share = NumberOf(*owner_, text), length = owner_->GetLoftAreaGraphGuide()->GetParametrizedLength();
  owner_->SetRecomputeAreaLoftBody(false);
  if (!Differ(share, NumberOf(*owner_, share_))) return;
  // The share keeps the text as typed, whereas a distance is rewritten in core units.
  share_ = text;
  if (!update || length < 0) return;
  // The reverse of SetDistValue: share 0.25 of length 20 gives distance 5.
  owner_->ConvertLengthDoubleToCoreUnitsString(length * share, distance_);
  owner_->UpdateAreaLoftOnPointLocationChange(this);
}

void LoftAreaGraphCLPoint::SetCurrentAreaValue(const std::wstring& text, bool update) {
  const double area = AreaOf(*owner_, text);
  owner_->SetRecomputeAreaLoftBody(false);
  if (!Differ(area, AreaOf(*owner_, current_))) return;
  owner_->ConvertAreaDoubleToCoreUnitsString(area, current_);
  // Area 30 over an original 20 gives scale 1.5. Unlike the place, the scale is derived even
  // without update.
  scale_ = Number(Ratio(area, AreaOf(*owner_, original_)));
  if (update) owner_->UpdateAreaLoftOnPointSizeChange(this);
}

void LoftAreaGraphCLPoint::SetScaleValue(const std::wstring& text, bool update) {
  owner_->SetRecomputeAreaLoftBody(false);
  if (!Differ(NumberOf(*owner_, text), NumberOf(*owner_, scale_))) return;
  scale_ = text;
  // Reads scale_, so it has to follow the assignment.
  ScaleArea();
  if (update) owner_->UpdateAreaLoftOnPointSizeChange(this);
}

void LoftAreaGraphCLPoint::ScaleArea() {
  owner_->ConvertAreaDoubleToCoreUnitsString(AreaOf(*owner_, original_) * NumberOf(*owner_, scale_), current_);
}

// Tells whether the value changed and leaves area and scale alone; bringing them into line is up
// to the caller.
bool LoftAreaGraphCLPoint::SetOriginalAreaValue(const std::wstring& text) {
  if (!Differ(AreaOf(*owner_, text), AreaOf(*owner_, original_))) return false;
  original_ = text;
  return true;
}

std::wstring LoftAreaGraphCLPoint::GetDistValue(bool inCurrentUnits) const {
  std::wstring text = distance_;
  // The field is held in core units; the current units are only for display.
  if (inCurrentUnits) owner_->ConvertLengthDoubleToCurrentUnitsString(LengthOf(*owner_, distance_), text);
  return text;
}

std::wstring LoftAreaGraphCLPoint::GetCurrentAreaValue(bool inCurrentUnits) const {
  std::wstring text = current_;
  if (inCurrentUnits) owner_->ConvertAreaDoubleToCurrentUnitsString(AreaOf(*owner_, current_), text);
  return text;
}

// Zero is not invalid here: Follow takes it as an area that has not been set.
bool LoftAreaGraphCLPoint::IsCurrentAreaInvalid() const { return AreaOf(*owner_, current_) < 0; }

bool LoftAreaGraphCLPoint::SetDriving(bool driving, bool update) {
  if (drives_ == driving) return true;
  drives_ = driving;
  // Setting the same value again succeeds without an update; otherwise the result is that of the
  // update, or true if none is wanted.
  return !update || owner_->UpdateAreaLoftOnPointEffectChange(this);
}

bool LoftAreaGraphCLPoint::CanBeDriving() const {
  if (!IsSectionPoint() || !set_) return true;
  const auto* wires = dynamic_cast<const LoftWireSet*>(set_);
  // A section can drive only while its take-off is free, and a wire section only if it has no
  // edges. Placed points are not bound by this.
  return set_->GetTakeOffCondition() == LoftSet::E_Free && (!wires || wires->GetEdges().empty());
}

// Works out the area for a scale that is still being entered, without changing the point. An
// unchanged scale returns the stored area rather than a recomputed one, and with an original area
// near zero the caller's text is left untouched.
void LoftAreaGraphCLPoint::GetAreaOnScaleChange(const std::wstring& scale, std::wstring& area) const {
  const double now = NumberOf(*owner_, scale), original = AreaOf(*owner_, original_);
  if (!Differ(now, NumberOf(*owner_, scale_))) {
    area = GetCurrentAreaValue(true);
  } else if (original >= zox::get_resabs()) {
    owner_->ConvertAreaDoubleToCurrentUnitsString(original * now, area);
  }
}

void LoftAreaGraphCLPoint::GetScaleOnAreaChange(const std::wstring& area, double& scale) const {
  const double now = AreaOf(*owner_, area);
  // An original area of zero yields scale 0 through Ratio.
  scale = Differ(now, AreaOf(*owner_, current_)) ? Ratio(now, AreaOf(*owner_, original_)) : NumberOf(*owner_, scale_);
}

void LoftAreaGraphCLPoint::GetDistanceOnParamChange(const std::wstring& share, std::wstring& distance) const {
  const double now = NumberOf(*owner_, share), length = owner_->GetLoftAreaGraphGuide()->GetParametrizedLength();
  if (!Differ(now, NumberOf(*owner_, share_))) {
    distance = GetDistValue(true);
  } else if (length >= 0) {
    owner_->ConvertLengthDoubleToCurrentUnitsString(now * length, distance);
  }
}

void LoftAreaGraphCLPoint::GetParamOnDistanceChange(const std::wstring& distance, double& share) const {
  const double now = LengthOf(*owner_, distance), length = owner_->GetLoftAreaGraphGuide()->GetParametrizedLength();
  // A negative length ends as share 0 here, unlike in GetDistanceOnParamChange.
  share = Differ(now, LengthOf(*owner_, distance_)) ? Ratio(now, length) : NumberOf(*owner_, share_);
}

// The loft

zox::LoftPlace LoftAreaGraphCLPoint::GetPlace() const {
  // The section alone determines the place; distance and share are not consulted.
  if (IsSectionPoint()) return {.section = section_};
  return {.distance = byShare_ ? NumberOf(*owner_, share_) : LengthOf(*owner_, distance_), .isShare = byShare_};
}

bool LoftAreaGraphCLPoint::GetArea(zox::LoftArea& area) const {
  // The first number is a scale or an area, and the flag behind it says which. It is filled in
  // even when the result is false, so callers must heed the result.
  area = {GetPlace(), byScale_ ? NumberOf(*owner_, scale_) : AreaOf(*owner_, current_), byScale_};
  return drives_ && area.area > 0;
}

// Takes over what the loft measured at this point. Place and original area are always replaced;
// which of area and scale gives way depends on the point. If the natural area goes from 20 to 25,
// a point held at area 30 changes its scale from 1.5 to 1.2, and one held at scale 1.5 changes its
// area from 30 to 37.5.
void LoftAreaGraphCLPoint::Follow(const zox::LoftStation& station) {
  point_ = station.point;
  outline_ = station.outline;
  share_ = Number(station.share);
  owner_->ConvertLengthDoubleToCoreUnitsString(station.distance, distance_);
  owner_->ConvertAreaDoubleToCoreUnitsString(station.naturalArea, original_);
  const double area = AreaOf(*owner_, current_);
  // A point that does not drive, or has no area yet, shows the area of the loft itself.
  if (!drives_ || area == 0) {
    owner_->ConvertAreaDoubleToCoreUnitsString(station.area, current_);
    scale_ = Number(Ratio(station.area, station.naturalArea));
  } else if (byScale_) {
    // Uses original_, which was renewed above.
    ScaleArea();
  } else {
    scale_ = Number(Ratio(area, station.naturalArea));
  }
}

// All points

std::size_t LoftAreaGraphCLGuide::GetSelectedSectionPointsSize() const {
  const auto isPlaced = [](const auto& point) { return !point->IsSectionPoint(); };
  // Counts up to the first placed point, which is right only as long as no section point stands
  // behind a placed one.
  return static_cast<std::size_t>(std::ranges::find_if(points_, isPlaced) - points_.begin());
}

LoftAreaGraphCLPoint* LoftAreaGraphCLGuide::GetPoint(int index, bool isPlaced) const {
  // With three section points, placed index 0 is the fourth in the list. Without isPlaced the
  // index counts from the start of the whole list.
  const std::size_t place = static_cast<std::size_t>(index) + (isPlaced ? GetSelectedSectionPointsSize() : 0);
  return index >= 0 && place < points_.size() ? points_[place].get() : nullptr;
}

LoftAreaGraphCLPoint* LoftAreaGraphCLGuide::FindPoint(const LoftSet* section) const {
  const auto found =
      std::ranges::find_if(points_, [section](const auto& point) { return point->GetLoftSet() == section; });
  // A null section must not match, since points without a section would answer to it.
  return section && found != points_.end() ? found->get() : nullptr;
}

LoftAreaGraphCLPoint* LoftAreaGraphCLGuide::AddPoint(std::unique_ptr<LoftAreaGraphCLPoint> point, int section) {
  // Taken before the move; the point itself does not change its address when the list takes it
  // over.
  LoftAreaGraphCLPoint* added = point.get();
  const int last = static_cast<int>(owner_->GetLoftSetsSize()) - 1;
  // The two ends get their names from NameEnds instead. A placed point, with section -1, is
  // numbered as well.
  if (section != 0 && section != last) {
    added->SetName(HWx::LoadHWxMessage(kPointName) + L' ' + std::to_wstring(nextNumber_++));
  }
  added->SetSectionIndex(section);
  if (section < 0) {
    points_.push_back(std::move(point));
    return added;
  }
  // Without update, because the point is not in the list yet.
  added->SetDriving(false, false);
  const auto behind = std::min(static_cast<std::size_t>(section), GetSelectedSectionPointsSize());
  // Makes room in the numbering: inserting at 1 into sections 0, 1, 2 turns the old 1 and 2 into 2
  // and 3. Placed points are not touched.
  for (std::size_t i = behind; i < GetSelectedSectionPointsSize(); ++i) {
    points_[i]->SetSectionIndex(points_[i]->GetSectionIndex() + 1);
  }
  points_.insert(points_.begin() + static_cast<std::ptrdiff_t>(behind), std::move(point));
  NameEnds(owner_->GetLoftSetsSize());
  return added;
}

// The number of sections is passed in because, during a deletion, the model still counts the one
// that is going.
void LoftAreaGraphCLGuide::NameEnds(std::size_t sections) {
  const auto first = std::ranges::find(points_, 0, [](const auto& point) { return point->GetSectionIndex(); });
  if (first != points_.end()) (*first)->SetName(HWx::LoadHWxMessage(kStartName));
  NameLast(sections);
}

void LoftAreaGraphCLGuide::NameLast(std::size_t sections) {
  const int last = static_cast<int>(sections) - 1;
  for (const auto& point : points_) {
    if (point->GetSectionIndex() == last) {
      // A closed loft has no end, so its last section carries the ordinary point name.
      point->SetName(HWx::LoadHWxMessage(owner_->GetClosedFlag() ? kPointName : kEndName));
    } else if (point->GetName() == HWx::LoadHWxMessage(kEndName)) {
      point->SetName(HWx::LoadHWxMessage(kPointName));
    }
  }
}

bool LoftAreaGraphCLGuide::RemovePlacedSectionPoint(int index) {
  const LoftAreaGraphCLPoint* point = GetPoint(index, true);
  // The hover index may refer to the point that is about to go, so it is reset first.
  if (point) owner_->SetCurAreaGraphHoverPointIndex(-1);
  // A null point matches nothing, which makes an index out of range return false.
  return std::erase_if(points_, [point](const auto& one) { return point && one.get() == point; }) > 0;
}

bool LoftAreaGraphCLGuide::RemoveSelectedSectionPoint(int index) {
  const std::size_t count = GetSelectedSectionPointsSize();
  if (index < 0 || static_cast<std::size_t>(index) >= count) return false;
  // Read before the point is erased, as the numbers behind it are compared with it.
  const int section = points_[static_cast<std::size_t>(index)]->GetSectionIndex();
  owner_->SetCurAreaGraphHoverPointIndex(-1);
  points_.erase(points_.begin() + index);
  // count is from before the removal, hence i + 1. Removing section 1 of 0, 1, 2, 3 leaves 0, 2,
  // 3, which become 0, 1, 2.
  for (std::size_t i = 0; i + 1 < count; ++i) {
    if (points_[i]->GetSectionIndex() > section) points_[i]->SetSectionIndex(points_[i]->GetSectionIndex() - 1);
  }
  return true;
}

void LoftAreaGraphCLGuide::SortSectionPoints() {
  // Sorting just the front stretch keeps the placed points behind the sections.
  const auto sections = std::span(points_).first(GetSelectedSectionPointsSize());
  std::ranges::stable_sort(sections, {}, [](const auto& point) { return point->GetSectionIndex(); });
}

// Its points are where their values say, and those that drive make the loft larger or smaller there.
bool LoftAreaGraphCLGuide::Follow(zox::LoftForm& loft) {
  std::vector<zox::LoftStation> stations;
  // The old areas go first, so that the length is measured on the loft without them.
  loft.areas.clear();
  const zox::LoftPlace end{.distance = 1, .isShare = true};
  if (!zox::FindLoftStations(loft, {&end, 1}, stations).IsOk()) return false;
  // The place at share 1 is the end, so its distance is the whole length.
  length_ = stations.front().distance;

  std::vector<zox::LoftPlace> places;
  std::vector<LoftAreaGraphCLPoint*> placed;
  for (const auto& point : points_) {
    const zox::LoftPlace place = point->GetPlace();
    // On a length of 20, share 0.25 lies at 5, while share 1.2 lies at 24 and makes the point
    // invalid.
    const double distance = place.isShare ? place.distance * length_ : place.distance;
    point->SetPointInvalid(distance < -zox::get_resabs() || distance > length_ + zox::get_resabs());
    // An invalid point keeps its values but gives the loft no area and receives no station.
    if (point->IsPointInvalid()) continue;
    places.push_back(place);
    // Grows in step with places, so that stations[i] below belongs to placed[i].
    placed.push_back(point.get());
    zox::LoftArea area;
    if (point->GetArea(area)) loft.areas.push_back(area);
  }
  // The stations are found with the new areas in force; on failure no point has been changed
  // except for its invalid mark.
  if (!zox::FindLoftStations(loft, places, stations).IsOk()) return false;
  for (std::size_t i = 0; i < placed.size(); ++i) placed[i]->Follow(stations[i]);
  return true;
}

bool LoftAreaGraphCLGuide::IsValidPoint(const WrgPoint3d& point, double& share, double& distance) const {
  const zox::LoftForm* loft = owner_->GetLoftObj();
  const zox::LoftPlace place{.point = point};
  std::vector<zox::LoftStation> stations;
  // On failure share and distance keep what the caller put in.
  if (!loft || !zox::FindLoftStations(*loft, {&place, 1}, stations).IsOk()) return false;
  share = stations.front().share;
  distance = stations.front().distance;
  return true;
}

// The model

LoftAreaGraphCLGuide* LoftData::GetLoftAreaGraphGuide() {
  // Created on first use; members that use graph_ directly must test it or call this before.
  if (!graph_) graph_ = std::make_unique<LoftAreaGraphCLGuide>(this);
  return graph_.get();
}

bool LoftData::FollowAreas(const LoftAreaGraphCLPoint* point) {
  if (!point || !loft_ || !graph_) return false;
  // Cleared before the loft is followed, whatever the outcome.
  recomputes_ = false;
  return graph_->Follow(*loft_);
}

LoftAreaGraphCLPoint* LoftData::AddAreaGraphInternalPoint() {
  const SmartPtr<GZxSelection> picked = GetLoftAreaGraphGuide()->GetInternalPointSelectionSet()->Last();
  const auto* pick = dynamic_cast<const TQxSelection*>(picked.Get());
  if (!pick) return nullptr;
  auto point = std::make_unique<LoftAreaGraphCLPoint>(this);
  double share = 0, distance = 0;
  if (graph_->IsValidPoint(pick->ClosestPoint(), share, distance)) {
    std::wstring text;
    ConvertLengthDoubleToCoreUnitsString(distance, text);
    // Both values come from the same station, so neither setter needs to derive the other, and no
    // update runs for a point that is not in the graph yet.
    point->SetParamValue(Number(share), false);
    point->SetDistValue(text, false);
  }
  point->SetPoint(pick->ClosestPoint());
  // Section -1 puts it behind the sections; only then is the loft updated for it.
  LoftAreaGraphCLPoint* added = graph_->AddPoint(std::move(point), -1);
  UpdateAreaLoftOnNewPoint(added);
  return added;
}

bool LoftData::UpdateAreaGraphPoints() {
  if (!IsAreaGraphLoft() || !centreLine_) return false;
  recomputes_ = isLoftOld_ = true;
  // Existing points keep their values, and at most the section being picked is added. An empty
  // graph gets one point for each section.
  if (GetLoftAreaGraphGuide()->GetPointsSize() > 0) {
    if (picking_ == E_PickSections) UpdateAreaLoftOnSectionAdd(current_);
    return true;
  }
  // Ends at the first index for which there is no section.
  for (int i = 0; const LoftSet* section = GetLoftSet(i); ++i) {
    graph_->AddPoint(std::make_unique<LoftAreaGraphCLPoint>(this, section), i);
  }
  return true;
}

bool LoftData::UpdateAreaLoftOnSectionAdd(const LoftSet* set) {
  if (!set || !IsAreaGraphLoft() || !graph_ || !IsSelectionOk(true)) return false;
  for (int i = 0; GetLoftSet(i); ++i) {
    // The section is already in the model, so its index there is where the point belongs.
    if (GetLoftSet(i) == set) graph_->AddPoint(std::make_unique<LoftAreaGraphCLPoint>(this, set), i);
  }
  return recomputes_ = isLoftOld_ = true;
}

bool LoftData::UpdateAreaLoftOnSectionDelete(const LoftSet* set) {
  const LoftAreaGraphCLPoint* point = IsAreaGraphLoft() && graph_ ? graph_->FindPoint(set) : nullptr;
  if (!point) return false;
  // Passes the section's index as a position in the list, which holds while the section points are
  // sorted and numbered without gaps.
  graph_->RemoveSelectedSectionPoint(point->GetSectionIndex());
  // The section still counts in the model at this moment, hence one less.
  graph_->NameEnds(GetLoftSetsSize() - 1);
  recomputes_ = isLoftOld_ = true;
  return false;
}

bool LoftData::UpdateAreaLoftOnSectionReorder() {
  if (!IsAreaGraphLoft() || !graph_) return false;
  for (int i = 0; const LoftSet* section = GetLoftSet(i); ++i) {
    // Points are found by their section, not by their old number, so they move along with it and
    // keep their areas.
    if (LoftAreaGraphCLPoint* point = graph_->FindPoint(section)) point->SetSectionIndex(i);
  }
  // Has to follow the renumbering above, by which it sorts.
  graph_->SortSectionPoints();
  graph_->NameLast(GetLoftSetsSize());
  return recomputes_ = isLoftOld_ = true;
}

bool LoftData::UpdateAreaLoftOnClosedFlagChange() {
  if (!IsAreaGraphLoft()) return false;
  // The name of the last point depends on the closed flag.
  GetLoftAreaGraphGuide()->NameLast(GetLoftSetsSize());
  return recomputes_ = isLoftOld_ = true;
}

bool LoftData::IsSectionDriving(const LoftSet* set) const {
  const LoftAreaGraphCLPoint* point = graph_ ? graph_->FindPoint(set) : nullptr;
  return point && point->IsDriving();
}

void LoftData::PassAreas(YLxLine& line) {
  if (!IsAreaGraphLoft()) return;
  LoftAreaGraphCLGuide& graph = *GetLoftAreaGraphGuide();
  // The same call serves both directions: the name goes in as it is, may be replaced by the line,
  // and is set again.
  const auto pass = [&line](const wchar_t* key, std::wstring name, auto set) {
    line.IfAny(key, name);
    set(name);
  };
  pass(L"AreaLoftStartProfile", graph.GetStartProfileName(),
       [&](const auto& name) { graph.SetStartProfileName(name); });
  pass(L"AreaLoftEndProfile", graph.GetEndProfileName(), [&](const auto& name) { graph.SetEndProfileName(name); });
  pass(L"AreaLoftGuide", graph.GetCLGuideName(), [&](const auto& name) { graph.SetCLGuideName(name); });
  // A line without points leaves the list as it is.
  if (line.IsReading() && !line.Has(L"AreaLoftPoints")) return;
  line.List(L"AreaLoftPoints", graph.GetPoints(), [](LoftAreaGraphCLPoint& point, YLxLine& own) { point.Keys(own); });
}

// Ties the areas that were read to this model and its sections.
void LoftData::TieAreas() {
  if (!graph_) return;
  for (const auto& point : graph_->GetPoints()) {
    // Comes first, because SetOriginalAreaValue converts its texts through the owner.
    point->SetOwner(this);
    point->SetLoftSet(GetLoftSet(point->GetSectionIndex()));
    const double area = AreaOf(*this, point->GetCurrentAreaValue(false)),
                 scale = NumberOf(*this, point->GetScaleValue());
    std::wstring natural;
    // Recovers the original area from the other two: area 30 at scale 1.5 gives 20. A scale of
    // zero or less cannot be divided by, so the original area that was read stays.
    if (scale > 0) ConvertAreaDoubleToCoreUnitsString(area / scale, natural);
    if (scale > 0) point->SetOriginalAreaValue(natural);
  }
}

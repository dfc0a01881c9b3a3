/*
 * Carries the rib's inputs to and from transcript lines and the states of the feature. Keys
 * handles a line in both directions; States writes the inputs to the feature, or hands over to
 * Read. The feature and its profile each hold half of the wall, and OfFeature and OfProfile decide
 * which half goes where; Read and ReadProfile undo that split. While writing, failures gather in
 * the FeatureStates, and later steps look at its result before they go on.
 */
#include <cmath>

#include "Request/Rib/RibData.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxFormat.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxImprintAttribute.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "yl/select/NFxSketchSelection.h"

using namespace QNxRibState;

namespace {
constexpr HWxSource Fail{"Request\\RibReq"};
constexpr uint32_t kCannotCreate = 0xE04B5E02, kCannotEdit = 0xE04B5E04, kBadTaper = 0xE04B5E16;
// Must stay equal to the limit in RibData.cpp, or the preview and the feature would treat the same
// taper differently.
constexpr double kMaxTaper = 1.5707953267948966;

// The releases since which ribs have a taper, and since which the parameters of posts have common names.
constexpr uint32_t kFirstWithTaper = 110161001, kCommonNames = 160024000;

// Callers make sure first that a transcript is involved, as only then does the number say anything
// about the rib.
uint32_t WrittenBy() { return SVxUtil::GetTranscriptMgr()->GetReplayTranscriptBuildNumber(); }

// Counts up from the fragment's next dimension number until the name is free. If that is 7 and
// RibPostTaper7 exists, the result is RibPostTaper8. The format needs exactly one %d.
std::wstring FreeName(const UloRef<QNxFragment>& fragment, const wchar_t* format) {
  uint32_t number = fragment->GetNextDimensionNumber();
  while (fragment->FindVariable(HWx::FormatString16(format, number))) ++number;
  return HWx::FormatString16(format, number);
}

// Changes the parameter, or makes it. Either failure has a place of its own.
HWxResult TakeParameter(FeatureStates& states, size_t position, const std::wstring& text, const QNxUnit& kind,
                        uint32_t code, int changed, int made) {
  UloRef<QNxReal> parameter = states.Feature()->State<QNxReal>(position);
  // Chosen before the call below, which may fill in a parameter that was null.
  const int place = parameter ? changed : made;
  if (!states.SetParameter(text, kind, parameter).IsOk()) {
    return Fail(code, place);
  }
  states.Set(position, parameter);
  return {};
}
}  // namespace

// What the feature and its profile have of the wall

int RibData::GrowthExtent() const {
  // A value outside the enum, which a transcript line could hold, becomes E_Other here.
  if (termination_ == E_Distance) return QNxTerminationEnum::E_Distance;
  return termination_ == E_ToNext ? QNxTerminationEnum::E_ToNext : QNxTerminationEnum::E_Other;
}

// One-sided walls count as a distance; the side then comes from reverse_.
int RibData::SidesExtent() const { return twoWay_ ? QNxTerminationEnum::E_BothSides : QNxTerminationEnum::E_Distance; }

// With extent 20 and thickness 2, a rib across the sketch gives its feature the depth 20 and one
// in the plane gives it 2. The Wall refers to the texts of this object and must not outlive it.
RibData::Wall RibData::OfFeature() const {
  if (IsNormal()) return {extent_, direction_ == E_Flipped, thickAtRoot_, GrowthExtent()};
  return {thickness_, reverse_, false, SidesExtent()};
}

// The other half of OfFeature: the same rib gives its profile the depth 2 across the sketch and 20
// in the plane. Change the two together, along with Read and ReadProfile.
RibData::Wall RibData::OfProfile() const {
  if (IsNormal()) return {thickness_, reverse_, false, SidesExtent()};
  return {extent_, direction_ == E_InPlaneFlipped, false, GrowthExtent()};
}

void RibData::SetUp(RQxOpenProfileFromPathCreateReq& request) const {
  const Wall wall = OfProfile();
  request.SetProfileDepth(wall.depth);
  request.SetExtent(wall.extent);
  request.SetExtendProfile(extendProfile_);
  request.SetReverse(wall.flip);
  // When a feature is edited, the new profile takes over the depth parameter of the old one
  // instead of getting another.
  if (GetFeature() && GetOpenProfile()) request.SetProfileDepthReal(GetOpenProfile()->GetDepth());
}

YLxLine::Requests RibData::GetRequestsBefore() {
  // Set up here, at the last moment, so that the request has the inputs as they are now and not as
  // they were when it was made.
  if (GetProfileReq()) SetUp(*GetProfileReq());
  return InputModel::GetRequestsBefore();
}

std::vector<std::size_t> RibData::GetFamilyParameters() const { return {kDepth, kTaper}; }

// On a transcript line

void RibData::Keys(YLxLine& line, bool creates) {
  // The part stands in front of the feature that is edited.
  const std::wstring feature = line.IsReading() ? std::wstring() : std::exchange(line.Text(), std::wstring());
  // The part is also needed further down, where its stored solid body is the default target.
  UloRef<QNxPart> part = GetContainingPart();
  line.Later(L"Part", part);
  SetContainingPart(part);
  if (!line.IsReading()) line.Text() += feature;

  PassProfile(line);
  line(L"Thickness", thickness_);
  constexpr const char* kTerminations = "0 distance, 1 to the body";
  if (line.IsByHand()) line.Later(L"Termination Type", termination_, kTerminations);  // whether it needs an extent
  line.Replaces({L"Termination Type"}, {L"Extent"});  // a rib that went to the body has none that anybody chose
  // In a line that is not by hand the termination type follows further down, so on reading this
  // tests the value from before the line, which is E_ToNext unless it was set.
  termination_ == E_Distance ? line(L"Extent", extent_) : line.Usual(L"Extent", extent_);
  line.Usual(L"Flip", reverse_);
  line.Usual(L"TwoWay", twoWay_);
  if (!line.IsByHand()) line(L"Termination Type", termination_, kTerminations);
  line.Usual(L"Direction Type", direction_,
             "0 across the sketch, 1 across it the other way, 2 along it, 3 along it the other way");
  if (line.IsReading()) {
    // From here on TakePosts keeps the post centres of the line instead of replacing them with
    // picked points, and may use the old parameter names.
    isReplayed_ = true;
    targetBody_ = part ? part->GetStoredSolidBody() : nullptr;  // what lines without a body mean
  }
  // Has to follow the default above, which would otherwise overwrite the body that the line names.
  line.Later(L"Solid body", targetBody_);
  line.Later(L"Taper Angle", taperAngle_);
  line.Later(L"RootThickness", thickAtRoot_);
  line.Later(L"RibPostCenters", postCenters_);
  line.Replaces({L"RibPostCenters"}, {L"RibPostDiam"});  // nor has one without posts a diameter
  const bool hasPosts = line.IsByHand() && !postCenters_.empty();
  hasPosts ? line(L"RibPostDiam", postDiameter_) : line.Later(L"RibPostDiam", postDiameter_);
  line.Later(L"RibPostOffset", postOffset_);
  line.Later(L"RibPostTaper", postDraft_);
  // The conditions agree with how the states are written: OfFeature, for instance, drops the
  // thickness at the root for a rib in the plane.
  line.CountsIf(termination_ == E_Distance, {L"Extent"}, L"Termination Type 0");
  line.CountsIf(!twoWay_, {L"Flip"}, L"TwoWay false");
  line.CountsIf(IsNormal(), {L"RootThickness", L"RibPostCenters"}, L"Direction Type 0 or 1");
  line.CountsIf(!postCenters_.empty(), {L"RibPostDiam", L"RibPostOffset", L"RibPostTaper"}, L"RibPostCenters");
}

// A path will do as well: a profile is made of it.
void RibData::PassProfile(YLxLine& line) {
  line(L"Profile", profile_);
  // When reading finds no profile, the same key is tried as a path. The loop of that path becomes
  // a profile request, which GetRequestsBefore sets up like any other.
  if (!line.IsReading() || GetOpenProfile()) return;
  UloRef<QNxPath> path;
  line.OrOther(L"Profile", path);
  if (path) MakeProfileOf({path->GetLoop()});
}

// States of the feature

void RibData::States(FeatureStates& states) {
  if (states.IsReading()) return Read(states);
  const UloRef<QNxOpenProfile> profile = GetOpenProfile();
  // The steps below read the profile and its sketch without checking them again.
  if (!profile || !profile->GetPlanarSketch()) {
    return states.Try(Fail(kCannotCreate, states.IsCreating() ? 303 : 1476));
  }
  // The order matters: the wires and the profile's values go in first, and TakeWall then corrects
  // a profile that was not made by a request.
  TakeProfile(states, profile);
  TakeWall(states, profile);
  const Wall wall = OfFeature();
  // Copies, because Value takes a variable that it can also read into, as Read does with the same
  // positions.
  bool normal = IsNormal(), flip = wall.flip, thickAtRoot = wall.thickAtRoot;
  states.Value<QNxBool>(kFlip, flip);
  TakeDepth(states);
  states.Value<QNxBool>(kNormalToSketch, normal);
  TakeBody(states);
  states.Value<QNxBool>(kRootThickness, thickAtRoot);
  states.Try(TakeTaper(states));
  TakePosts(states);
  // Nothing below runs after a failure, so the dimensions and the imprint belong to a rib whose
  // states are complete.
  if (!states.Result().IsOk()) return;
  if (states.IsCreating()) states.Set(kTransform, QNx::Make<QNxTransform>(states.Fragment()));
  states.Dimensions(kDimensions, {kDepth, kProfileDepth, kTaper});
  TakeImprint(states);
  // Lets later transcript lines name the depth. Done once, when the rib is made, and not again for
  // an edit.
  if (states.IsCreating()) states.Register(states.Feature()->State<QNxReal>(kDepth));
}

// The rib takes the sketch; the profile that it had ends.
void RibData::TakeProfile(FeatureStates& states, const UloRef<QNxOpenProfile>& profile) {
  const UloRef<QNxFeature>& rib = states.Feature();
  // Read before the wires are replaced below; afterwards this would find the new profile.
  const UloRef<QNxOpenProfile> old(QNxWireDriver::Of(rib->State<QNxWireSet>(kOpenWires)));
  const UloRef<QNxPlanarSketch> sketch = profile->GetPlanarSketch();
  rib->SetState(kOpenWires, profile->GetOpenWireSet());
  rib->SetState(kClosedWires, profile->GetClosedWireSet());
  states.Set(kProfileDepth, profile->GetDepth());
  states.Set(kExtendProfile, profile->GetExtendProfile());
  states.Set(kSketchNormal, sketch->GetNormal());
  profile->SetOwningRibFeature(rib);
  // With the same profile there is nothing to delete, and the sketch was consumed when the rib
  // first took it.
  if (old == profile) return;
  // A profile that something else still uses is kept. By now the rib's own wires are those of the
  // new profile.
  if (old && !old->IsUsed()) Ulo::Delete(old);
  FeatureVerbs::ConsumeSketch(rib, sketch);
}

// A profile that was there before has its half of the wall from elsewhere. What the rib says counts.
void RibData::TakeWall(FeatureStates& states, const UloRef<QNxOpenProfile>& profile) const {
  if (GetProfileReq()) return;  // which has made it so
  const Wall wall = OfProfile();
  UloRef<QNxReal> depth = profile->GetDepth();
  const uint32_t code = states.IsCreating() ? kCannotCreate : kCannotEdit;
  // The depth here is the thickness for a rib across the sketch and the extent for one in the
  // plane.
  if (!states.SetParameter(wall.depth, QNxUnitMeter(), depth).IsOk()) {
    return states.Try(Fail(code, 344));
  }
  profile->GetReverse()->SetValue(wall.flip);
  profile->GetTermination()->SetValue(wall.extent);
}

void RibData::TakeBody(FeatureStates& states) const {
  if (!states.Result().IsOk()) return;
  // A search is made only when creating without a chosen body. When editing, a missing body is a
  // failure.
  const UloRef<QNxBody> body = targetBody_ || states.IsEditing() ? targetBody_ : FindTargetBody(GetSketch());
  if (!body) return states.Try(states.IsCreating() ? Fail(kCannotCreate, 238) : Fail(kCannotEdit, 1403));
  const auto old = states.Feature()->State<QNxMatchedBody>(kBody);
  // The same single body keeps its match object, so an edit of other inputs leaves this state
  // alone.
  if (old && old->GetBodies() == std::vector{body}) return;
  const auto matched = QNx::Make<QNxMatchedBody>(states.Fragment());
  QNx::Make<QNxPMBodyId>(states.Fragment(), body, matched, states.Feature());
  matched->SetBody(body);
  states.Set(kBody, matched);
}

// Takes the depth. To the next face it follows from the body, so it is not shown to the user.
void RibData::TakeDepth(FeatureStates& states) const {
  if (!states.Result().IsOk()) return;
  const Wall wall = OfFeature();
  const uint32_t code = states.IsCreating() ? kCannotCreate : kCannotEdit;
  states.Try(TakeParameter(states, kDepth, wall.depth, QNxUnitMeter(), code, 1635, 343));
  if (!states.Result().IsOk()) return;
  // Not so for a rib in the plane: its depth is the thickness, and its extent tells the sides.
  const bool follows = wall.extent == QNxTerminationEnum::E_ToNext;
  states.Feature()->State<QNxReal>(kDepth)->SetInternalParameter(follows);
  int extent = wall.extent;
  states.Value<QNxTerminationEnum>(kExtent, extent);
}

HWxResult RibData::TakeTaper(FeatureStates& states) const {
  const bool isNew = !states.Feature()->State<QNxReal>(kTaper), creates = states.IsCreating();
  const bool isOld = SVxUtil::GetTranscriptMgr()->IsReplaying() && WrittenBy() < kFirstWithTaper;
  // A new rib from a line older than tapers gets no taper state at all, and its text is not even
  // evaluated.
  if (isNew && isOld && creates) return {};
  const QNxUnitContext context(states.Document()->GetUnitMgr());
  const QNxUnitComplex unit = QNxUnitComplex::Of(QNxUnitRadian().Dimension(), context.System());
  double taper = 0;
  if (!QNxUnitUtil::EqnIsDouble(taperAngle_, taper, context, states.Fragment(), unit)) {
    return creates ? Fail(kCannotCreate, 391) : Fail(kBadTaper, 1653);
  }
  // Negative tapers are allowed: -0.5 passes and 1.6 fails. Written as a negation so that a value
  // that is not a number fails too.
  if (!(std::abs(taper) <= kMaxTaper)) return Fail(kBadTaper, creates ? 389 : 1651);
  // An edit replayed from such an old transcript checks the text but adds no taper to a rib that
  // has none.
  if (isNew && isOld) return {};
  const uint32_t code = creates ? kCannotCreate : kCannotEdit;
  return TakeParameter(states, kTaper, taperAngle_, QNxUnitRadian(), code, 1660, creates ? 391 : 1671);
}

void RibData::TakePosts(FeatureStates& states) {
  if (!states.Result().IsOk()) return;
  const bool creates = states.IsCreating(), hasOldNames = isReplayed_ && WrittenBy() < kCommonNames;
  // The three numbers are the places reported on failure: when the rib is created, when an edit
  // changes a parameter, and when an edit adds one that was missing. For the diameter these are
  // 449, 1729 and 1754.
  const struct {
    size_t position;
    const std::wstring& text;
    QNxUnit kind;
    int created, changed, added;
    const wchar_t* oldName;
  } parameters[] = {
      {kPostDraft, postDraft_, QNxUnitRadian(), 425, 1692, 1718, L"RibPostTaper%d"},
      {kPostDiameter, postDiameter_, QNxUnitMeter(), 449, 1729, 1754,
       creates ? L"RibPostDiameter%d" : L"RibPostDiam%d"},
      {kPostOffset, postOffset_, QNxUnitMeter(), 475, 1766, 1791, L"RibPostOffset%d"},
  };
  // These parameters are made even when the rib has no posts.
  for (const auto& one : parameters) {
    const bool isNamed = hasOldNames && !states.Feature()->State<QNxReal>(one.position);
    // Only a parameter that does not exist yet is given a name, in the form "RibPostTaper7 = 0";
    // one that exists keeps its own.
    const std::wstring name = isNamed ? FreeName(states.Fragment(), one.oldName) + L" = " : std::wstring();
    const uint32_t code = creates ? kCannotCreate : kCannotEdit;
    states.Try(TakeParameter(states, one.position, name + one.text, one.kind, code, one.changed,
                             creates ? one.created : one.added));
    if (!states.Result().IsOk()) return;
  }

  // Picked points replace the centres only when these came neither from a transcript line nor from
  // the API.
  if (!isReplayed_ && !fromApi_) {
    postCenters_.clear();
    for (const SmartPtr<GZxSelection>& pick : GetPostLocationSet()->Selections()) {
      const auto* selection = dynamic_cast<const NFxPointSelection*>(pick.Get());
      const UloRef<QNxPoint2> point = selection ? selection->GetSketchPoint() : nullptr;
      // A point picked twice counts once, and the order of the picks is kept.
      if (point && std::ranges::find(postCenters_, point) == postCenters_.end()) postCenters_.push_back(point);
    }
  }
  // Points of sketch blocks are seen in several places; none of them is meant.
  Points own;
  for (const UloRef<QNxPoint2>& point : postCenters_) {
    if (point && !point->GetPlanarSketch()->IsBlockDefinition()) own.push_back(point);
  }
  const auto old = states.Feature()->State<QNxPoint2dSet>(kPosts);
  // The comparison includes the order, so the same points in another order make a new set.
  if (own == (old ? old->GetPoint2s() : Points())) return;
  if (own.empty()) return states.Clear(kPosts);
  const auto set = QNx::Make<QNxPoint2dSet>(states.Fragment());
  const auto collector = QNx::Make<QNxStateCollector>(states.Fragment(), set);
  for (const UloRef<QNxPoint2>& point : own) collector->Add(point);
  states.Set(kPosts, set);
}

void RibData::TakeImprint(const FeatureStates& states) const {
  // Both sides apply only across the sketch; in its plane twoWay_ has no effect on the imprint.
  const bool both = IsNormal() && twoWay_;
  const int direction = !IsNormal() ? zox::E_ImprintInPlane : reverse_ ? zox::E_ImprintBack : zox::E_ImprintFront;
  const UloRef<QNxFeature>& rib = states.Feature();
  if (const auto imprint = rib->FindAttribute<QNxImprintAttribute>()) {
    imprint->SetBothSides(both);
    imprint->SetDirection(direction);
  } else if (states.IsCreating()) {
    // Only a new rib gets the attribute. An edited rib without one stays without.
    Ulo::New<QNxImprintAttribute>(Ulo::SegmentOf(rib), rib, both, direction);
  }
}

// Back into the model

void RibData::Read(FeatureStates& states) {
  // Comes first, because ReadProfile writes the depth with the stored unit manager.
  TakeUnits(states.Document()->GetUnitMgr());
  bool normal = false, flip = false, thickAtRoot = false;
  int extent = 0;
  std::wstring depth;
  states.Value<QNxBool>(kNormalToSketch, normal);
  states.Value<QNxBool>(kFlip, flip);
  states.Value<QNxTerminationEnum>(kExtent, extent);
  states.Value<QNxBool>(kRootThickness, thickAtRoot);
  states.Parameter(kDepth, depth, QNxUnitMeter());
  // The reverse of OfFeature. The depth is the extent across the sketch and the thickness in its
  // plane, so it is read into a local text first.
  if (normal) {
    direction_ = flip ? E_Flipped : E_Normal;
    // Anything but a distance reads as E_ToNext, so E_Other does not survive being read and
    // written again.
    termination_ = extent == QNxTerminationEnum::E_Distance ? E_Distance : E_ToNext;
    extent_ = depth;
  } else {
    // Provisional: whether it is flipped, and how far it grows, is held by the profile and set in
    // ReadProfile.
    direction_ = E_InPlane;
    reverse_ = flip;
    twoWay_ = extent == QNxTerminationEnum::E_BothSides;
    thickness_ = depth;
  }
  thickAtRoot_ = normal && thickAtRoot;
  states.Parameter(kTaper, taperAngle_, QNxUnitRadian());
  if (taperAngle_.empty()) taperAngle_ = L"0";
  const auto bodies = states.Feature()->State<QNxMatchedBody>(kBody);
  // With several matched bodies none is chosen, and an edit then needs one to be picked.
  targetBody_ = bodies && bodies->GetBodies().size() == 1 ? bodies->GetBody() : UloRef<QNxBody>();
  // Needs direction_ from above to know which half the profile holds. It must also run before
  // ReadPosts, whose default diameter uses thickness_, and for a rib across the sketch that comes
  // from the profile.
  ReadProfile(states);
  ReadPosts(states);
  if (states.Feature()->GetOutputBodies().size() == 1) ComputeDirectionVectorsAndBBox();
}

void RibData::ReadProfile(const FeatureStates& states) {
  SetOpenProfile(UloRef<QNxOpenProfile>(QNxWireDriver::Of(states.Feature()->State<QNxWireSet>(kOpenWires))));
  const UloRef<QNxOpenProfile> profile = GetOpenProfile();
  // Without a profile the inputs that it would have given keep their earlier values.
  if (!profile) return;
  extendProfile_ = profile->GetExtendProfile()->GetValue();
  const bool reversed = profile->GetReverse()->GetValue();
  const int extent = profile->GetTermination()->GetValue();
  std::wstring depth;
  if (profile->GetDepth()) profile->GetDepth()->GetDisplayValue(unitManager_, depth);
  // The reverse of OfProfile.
  if (IsNormal()) {
    thickness_ = depth;
    reverse_ = reversed;
    twoWay_ = extent == QNxTerminationEnum::E_BothSides;
  } else {
    extent_ = depth;
    direction_ = reversed ? E_InPlaneFlipped : E_InPlane;
    termination_ = extent == QNxTerminationEnum::E_Distance ? E_Distance : E_ToNext;
  }
}

void RibData::ReadPosts(FeatureStates& states) {
  states.Parameter(kPostDraft, postDraft_, QNxUnitRadian());
  states.Parameter(kPostDiameter, postDiameter_, QNxUnitMeter());
  states.Parameter(kPostOffset, postOffset_, QNxUnitMeter());
  if (postDraft_.empty()) postDraft_ = L"0";
  // Stays an expression: a thickness of "3 mm" gives "2 * 3 mm", not a computed number.
  if (postDiameter_.empty()) postDiameter_ = HWx::FormatString16(L"2 * %s", thickness_);
  if (postOffset_.empty()) postOffset_ = L"0";
  // Emptied so that picks from before don't mix with the posts of this feature.
  GetPostLocationSet()->RemoveAll();
  const auto posts = states.Feature()->State<QNxPoint2dSet>(kPosts);
  for (const UloRef<QNxPoint2>& point : posts ? posts->GetPoint2s() : Points()) {
    const UloRef<QNxPlanarSketch> sketch = point->GetPlanarSketch();
    // Made anew for each point, since the node of that point's sketch is pushed onto it.
    TQxScenePath path = GetComponentPath();
    if (const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<NFxSketchNode>(sketch)) path.Push(node);
    GetPostLocationSet()->Add(new NFxPointSelection(sketch, point, path, {}));
  }
}

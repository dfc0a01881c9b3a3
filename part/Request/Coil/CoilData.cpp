/*
 * Holds the inputs of a coil and carries them between the dialog's picks and texts, a transcript
 * line and the states of the feature. Keys passes them to or from a line; States writes them into
 * the feature or, when reading, leaves that to Read. The coil's type and its two end conditions
 * decide through IsInternal which values count, and validation, lines and parameters all follow
 * it. Picks are the fresher source for the axis, so Keys and States both have TakeAxisPick turn
 * them into axisCurve_ or axis_ before using these.
 */
#include "Request/Coil/CoilData.h"

#include <cmath>
#include <numbers>

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxFormat.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/part/QNxAutoselectUtil.h"
#include "qn/sketch/QNxSketchCurve.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/KVxBodyNode.h"
#include "tq/YLxObjectNodes.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/CreateBodyUtil.h"
#include "yl/feature/Operations.h"
#include "yl/feature/YLxWorkFeature.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/PathTo.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/body/Measure.h"

using namespace QNxCoilState;

namespace {
constexpr HWxSource Fail{"Request\\RQCoilRequest"};
// States chooses between the first two by whether the feature is being made or changed; reading
// has its own code.
constexpr std::uint32_t kCannotCreate = 0xE04B6360, kCannotRead = 0xE04B6361, kCannotEdit = 0xE04B6362,
                        kNoNumber = 0xE04BF03C;

// The positions of the values, in their order
constexpr std::size_t kValueStates[] = {kPitch,           kHeight,    kRevolutions,   kTaper,
                                        kStartTransition, kStartFlat, kEndTransition, kEndFlat};
// The keys of the values on lines
constexpr const wchar_t* kValueKeys[] = {L"Pitch",
                                         L"Height",
                                         L"Revolutions",
                                         L"Taper Angle",
                                         L"Start Transition Angle",
                                         L"Start Flat Angle",
                                         L"End Transition Angle",
                                         L"End Flat Angle"};
// With which they count
constexpr const wchar_t* kCountWith[] = {L"Type 0, 2 or 3",
                                         L"Type 1 or 2",
                                         L"Type 0, 1 or 3",
                                         L"Type 0, 1 or 2",
                                         L"Start Condition true, and no spiral",
                                         L"Start Condition true, and no spiral",
                                         L"End Condition true, and no spiral",
                                         L"End Condition true, and no spiral"};

// The dialog keeps what is true or false as a number.
void PassFlag(YLxLine& line, const wchar_t* key, int& value) {
  // A line written by hand may leave a flag out, and the value stays as it was.
  if (line.IsByHand() && !line.Has(key)) return;
  bool flag = value != 0;
  line(key, flag);
  // Leaves exactly 0 or 1, whatever number stood there.
  value = flag;
}
// Does for a state of the feature what PassFlag does for a key, but changes the number only when
// reading. Writing a feature leaves the dialog's value alone.
template <class State>
void TakeFlag(FeatureStates& states, std::size_t position, int& value) {
  bool flag = value != 0;
  states.Value<State>(position, flag);
  if (states.IsReading()) value = flag;
}
}  // namespace

CoilData::CoilData(const UloRef<QNxPart>& part) : InputModel(part) {
  constexpr std::uint32_t kFirstName = 0x604B6595;
  for (std::size_t i = 0; i < values_.size(); ++i) {
    // Pitch, height and revolutions must be above zero to be valid, so they start at 1.00; the
    // angles start at 0.00.
    values_[i].text = HWx::FormatString16(L"%.2f", i <= E_Revolutions ? 1.0 : 0.0);
    // The names lie one after the other in the messages, in the order of the values: the taper, at
    // index 3, has 0x604B6598.
    values_[i].name = HWx::LoadHWxMessage(kFirstName + static_cast<std::uint32_t>(i));
  }
  if (GZxSceneDoc* document = part ? SVxDocUtil::DocumentOf(part) : nullptr) unitManager_ = document->GetUnitMgr();
  const QNxUnitSystem* system = QNxUnitContext(unitManager_).System();
  distanceUnit_ = QNxUnitComplex::Of(QNxUnitMeter().Dimension(), system);
  angleUnit_ = QNxUnitComplex::Of(QNxUnitRadian().Dimension(), system);
}

SmartPtr<GZxSelectionSet> CoilData::Made(SmartPtr<GZxSelectionSet>& picks) {
  // Makes the set when somebody first asks for it. A null set thus means that nobody has, on which
  // TakeAxisPick relies.
  if (!picks) picks = new GZxSelectionSet;
  return picks;
}

void CoilData::SetNumber(EValue value, double number) {
  // Only a taper may be negative: -2.5 becomes 2.5 as a height but stays -2.5 as a taper.
  values_[value].text = HWx::FormatString16(L"%.12g", value == E_Taper ? number : std::abs(number));
}

// The profile

void CoilData::SetRequest(Profile& profile, const SmartPtr<GZxChangeRequest>& request) {
  // The closed and the open profile exclude each other, so both are emptied before the given one
  // gets its request.
  closed_.Set(nullptr);
  open_.Set(nullptr);
  profile.SetRequest(SmartPtr<LoopRequest<QNxLoop, QNxPlanarSketch>>(request));
}

std::vector<UloRef<QNxLoop>> CoilData::GetLoops() const {
  // A profile that is already there goes before the loops of a running request. With neither, the
  // list is empty.
  if (GetProfile()) return GetProfile()->GetLoops();
  return Taken().GetRequest() ? Taken().GetRequest()->GetLoops() : std::vector<UloRef<QNxLoop>>();
}

UloRef<QNxPlanarSketch> CoilData::GetSketch() const {
  // Here the request goes first, so its sketch is known even before it has loops. Otherwise the
  // sketch of the first loop has to do.
  if (Taken().GetRequest()) return Taken().GetRequest()->GetSketch();
  const std::vector<UloRef<QNxLoop>> loops = GetLoops();
  return loops.empty() ? UloRef<QNxPlanarSketch>() : loops.front()->GetSketch();
}

WrgPoint3d CoilData::GetProfileCentroid() const {
  const std::vector<UloRef<QNxLoop>> loops = GetLoops();
  zox::TopologyPtr wire;
  if (loops.empty() || !loops.front()->GetWire(0, wire).IsOk()) return {};
  const BBox box = zox::BoxOf(*wire);
  // This is the middle of the box around the first loop, not its centre of mass: a box from (0, 0,
  // 0) to (4, 2, 0) gives (2, 1, 0). Without a loop or wire the result is a default point.
  return box.Min() + (box.Max() - box.Min()) * 0.5;
}

// Values

const QNxUnitComplex& CoilData::UnitOf(EValue value) const {
  // Relies on the order of EValue: lengths before E_Revolutions, angles after it. A new value must
  // be put on the right side.
  return value < E_Revolutions ? distanceUnit_ : value == E_Revolutions ? absoluteUnit_ : angleUnit_;
}

bool CoilData::HasValidValues() const {
  for (const EValue value : {E_Pitch, E_Height, E_Revolutions, E_Taper}) {
    // The type makes this value irrelevant, so a bad text in it must not stop the user.
    if (IsInternal(value)) continue;
    const std::wstring& text = values_[value].text;
    double number = 0;
    const bool isNumber = QNxUnitUtil::EqnIsDouble(text, number, unitManager_, GetFragment(), UnitOf(value));
    // A taper may lean either way but must stay short of a right angle: 1.5 passes and 1.6 does
    // not, as the limit is about 1.571. The others must be greater than zero.
    const bool isInRange = value == E_Taper ? std::abs(number) < std::numbers::pi / 2 : number > 0;
    if (isNumber && isInRange) continue;
    (void)Fail(kNoNumber, 118, kValueKeys[value] + (L" = " + text));
    return false;
  }
  return true;
}

bool CoilData::IsInternal(EValue value) const {
  // A value is internal when the type or an end condition makes it superfluous. With pitch and
  // revolutions given, the height follows: a pitch of 2 and 3 turns rise by 6. A spiral is flat,
  // so it has neither height nor taper, and its ends need no angles.
  switch (value) {
    case E_Pitch:
      return type_ == E_RevolutionsAndHeight;
    case E_Height:
      return type_ == E_PitchAndRevolutions || type_ == E_Spiral;
    case E_Revolutions:
      return type_ == E_PitchAndHeight;
    case E_StartTransition:
    case E_StartFlat:
      return type_ == E_Spiral || !startCondition_;
    case E_EndTransition:
    case E_EndFlat:
      return type_ == E_Spiral || !endCondition_;
    default:
      return type_ == E_Spiral;
  }
}

// On a transcript line

void CoilData::Keys(YLxLine& line, bool) {
  Profile profile = Taken();
  line(L"Profile", profile);
  if (line.IsReading()) SetProfile(profile.Get());  // what it is for comes later

  // Has to come before the axis is written, or a new pick would be missing from the line.
  TakeAxisPick();
  // A sketch line and a work axis share one key. Writing uses whichever is there; reading tries
  // the sketch line first and turns to the work axis if that gives none.
  if (!line.IsWriting() || axisCurve_) line.OrOther(L"Axis", axisCurve_);
  if (!axisCurve_) YLxWorkFeature::Pass(line, L"Axis", GetContainingPart(), axis_);

  line(L"Operation", operation_, Operations::kAll);
  // Must be passed before the values, since PassValue asks IsInternal, which needs the type.
  line(L"Type", type_, "0 pitch and turns, 1 turns and height, 2 pitch and height, 3 spiral");
  PassFlag(line, L"Reverse", reverse_);
  PassFlag(line, L"Rotation", rotation_);
  for (const EValue value : {E_Pitch, E_Height, E_Revolutions, E_Taper}) PassValue(line, value);
  // Stands before its two angles for the same reason: without the condition they are internal and
  // may be left out by hand.
  PassFlag(line, L"Start Condition", startCondition_);
  for (const EValue value : {E_StartTransition, E_StartFlat}) PassValue(line, value);
  PassFlag(line, L"End Condition", endCondition_);
  for (const EValue value : {E_EndTransition, E_EndFlat}) PassValue(line, value);
  // Set before the key is passed, so the part's stored solid is the default for a line that names
  // no body.
  if (line.IsReading()) body_ = GetContainingPart()->GetStoredSolidBody();
  line.Later(L"Affected Solid", body_);
  for (std::size_t i = 0; i < values_.size(); ++i) {
    // Uses one index for values_, kValueKeys, kCountWith and EValue. A new value has to be added
    // to all of them, and to kValueStates, at the same place.
    line.CountsIf(!IsInternal(static_cast<EValue>(i)), {kValueKeys[i]}, kCountWith[i]);
  }
  line.CountsIf(!line.Has(L"Origin Axis"), {L"Axis"}, L"no Origin Axis");
  line.CountsIf(Operations::AreOnBodies(operation_), {L"Affected Solid"}, Operations::kOnBodies);
}

// People leave out what the type of the coil doesn't need, and a taper.
void CoilData::PassValue(YLxLine& line, EValue value) {
  std::wstring& text = values_[value].text;
  // Lines not written by hand carry every value, internal ones too, as do the needed values on
  // lines by hand.
  if (!line.IsByHand() || !(IsInternal(value) || value == E_Taper)) return line(kValueKeys[value], text);
  // Gives an optional value that has no text a number to fall back on.
  if (text.empty()) text = L"0";
  line.Later(kValueKeys[value], text);
}

// Takes the axis from the picks. Until somebody has asked for these, what a line said counts.
void CoilData::TakeAxisPick() {
  if (!axisPicks_) return;
  axisCurve_ = nullptr;
  axis_ = nullptr;
  // The axis must be a single pick. None or several leave both fields null, and States then fails
  // for lack of an axis.
  if (axisPicks_->Count() != 1) return;
  const SmartPtr<GZxSelection> pick = axisPicks_->First();
  if (const auto* curve = dynamic_cast<const NFxCurveSelection*>(pick.Get())) {
    // The cast leaves null for a curve that is not a straight line, such as an arc.
    axisCurve_ = UloRef<QNxLine2>(curve->GetCurve());
  } else if (const auto* axis = dynamic_cast<const YLxWorkaxisSelection*>(pick.Get())) {
    axis_ = axis->GetWorkaxis();
  }
}

// In the feature

std::vector<std::size_t> CoilData::GetFamilyParameters() const {
  return {kPitch, kHeight, kRevolutions, kTaper, kStartTransition, kStartFlat};
}

void CoilData::States(FeatureStates& states) {
  if (states.IsReading()) return Read(states);
  // Gives nothing back, so that the checks can report an error and leave this void method in one
  // statement.
  const auto fail = [&](int place) { states.Try(Fail(states.IsCreating() ? kCannotCreate : kCannotEdit, place)); };
  UloRef<QNxProfile> profile = GetProfile();
  if (!profile || !profile->GetPlanarSketch()) return fail(211);
  const UloRef<QNxLine3> axis = TakeAxis(states);
  if (!axis) return fail(213);
  const UloRef<QNxPlanarSketch> sketch = profile->GetPlanarSketch();
  // Consumes the sketch of the axis, if the axis is a sketch line. It is a lambda because the
  // moment depends on the browser order below.
  const auto takeAxisSketch = [&] {
    if (axisCurve_) FeatureVerbs::ConsumeSketch(states.Feature(), axisCurve_->GetPlanarSketch());
  };
  // They stand below the coil as they stood before.
  if (axisCurve_ && QNxBrowserUtil::IsAnyNode1AboveAnyNode2(axisCurve_->GetPlanarSketch(), sketch)) takeAxisSketch();
  states.Wires(kProfile, profile);
  // Comes after the profile for an axis sketch that stood below it. The call is made in either
  // case.
  takeAxisSketch();

  states.Value<QNxOperationEnum>(kOperation, operation_);
  TakeFlag<QNxBool>(states, kReverse, reverse_);
  TakeFlag<QNxRotateDirection>(states, kRotation, rotation_);
  states.Value<QNxCoilTypeEnum>(kType, type_);
  TakeFlag<QNxBool>(states, kStartCondition, startCondition_);
  TakeFlag<QNxBool>(states, kEndCondition, endCondition_);
  if (!TakeValues(states)) return fail(224);
  if (!TakeBody(states, sketch)) return fail(225);
}

UloRef<QNxLine3> CoilData::TakeAxis(FeatureStates& states) {
  // The dialog's picks may have changed since the last call, so they are taken over first.
  TakeAxisPick();
  const UloRef<QNxFragment>& fragment = states.Fragment();
  UloRef<QNxLine3> axis = axis_;
  if (axisCurve_) {
    // A line in a sketch is two-dimensional. QNxSketchCurve ties a new line in space to it, and
    // Compute gives that line its geometry at once. A work axis is used as it is.
    axis = QNx::Make<QNxLine3>(fragment, nullptr);
    states.Try(QNx::Make<QNxSketchCurve>(fragment, axisCurve_, axis)->Compute(nullptr));
  }
  // A null axis is not stored; States sees it in the result and fails.
  if (axis) states.Set(kAxis, axis);
  return axis;
}

bool CoilData::TakeValues(FeatureStates& states) {
  std::vector<std::size_t> shown;
  for (std::size_t i = 0; i < values_.size(); ++i) {
    const auto value = static_cast<EValue>(i);
    const QNxUnit unit{value < E_Revolutions    ? QNxUnit::E_Meter
                       : value == E_Revolutions ? QNxUnit::E_Constant
                                                : QNxUnit::E_Radian};
    // Starts from the parameter that the feature has, so an edit passes it on to SetParameter
    // instead of starting from nothing.
    UloRef<QNxReal> parameter = states.Feature()->State<QNxReal>(kValueStates[i]);
    if (!states.SetParameter(values_[i].text, unit, parameter).IsOk()) {
      return false;
    }
    // Superfluous values keep a parameter too, marked as internal, so each position is filled
    // whatever the type.
    parameter->SetInternalParameter(IsInternal(value));
    states.Set(kValueStates[i], parameter);
    // Revolutions are a plain count, which no dimension can show. For pitch and revolutions
    // without end conditions, the pitch and the taper are shown.
    if (!IsInternal(value) && value != E_Revolutions) shown.push_back(kValueStates[i]);
  }
  states.Dimensions(kDimensions, shown);
  return true;
}

// Takes the body to work on. A coil that was made as a surface stays one.
bool CoilData::TakeBody(FeatureStates& states, const UloRef<QNxPlanarSketch>& sketch) {
  std::vector<UloRef<QNxBody>> bodies{body_};
  // A surface doesn't work on bodies, so the state is emptied and no targets are looked for.
  if (IsSurface()) {
    states.Clear(kBodies);
  } else if (!states.Targets(kBodies, operation_, bodies, sketch)) {
    return false;
  }
  // Only a new coil registers its parts. This has to follow the choice of bodies, because
  // RegisterAll reads their set from the feature.
  if (states.IsCreating()) RegisterAll(states);
  return true;
}

// Registers the parts of a new coil, which lines name by their numbers.
void CoilData::RegisterAll(FeatureStates& states) const {
  const auto axis = states.Feature()->State<QNxLine3>(kAxis);
  // The order of these calls makes the numbers. A null holds the place of something absent, so
  // what follows keeps its number.
  states.Register(nullptr);
  states.Register(axis);
  // A work axis has no sketch curve behind it and leaves this place empty.
  states.Register(axisCurve_ ? axis->Inputs().front() : UloRef<QNxNode>());
  states.Register(nullptr);
  states.Register({kOperation});
  IsSurface() ? states.NewBody(kSheet, OWx::eSurface) : states.Register(nullptr);
  for (const std::size_t position : kValueStates) states.Register({position});
  const auto set = states.Feature()->State<QNxBodyStateSet>(kBodies);
  // A surface has had its bodies cleared and is done here.
  if (!set) return;
  states.Register(set);
  states.Register(set->GetCollector());
  // Each matched body takes two places, itself and its first input, so numbers after this loop
  // depend on how many there are.
  for (const UloRef<QNxNode>& matched : set->GetCollector()->Inputs()) {
    states.Register(matched);
    states.Register(matched->Inputs().front());
  }
  if (operation_ == QNxOperationEnum::E_Base) states.Register(set->GetBodies().front());
}

void CoilData::Read(FeatureStates& states) {
  UloRef<QNxProfile> profile;
  states.Wires(kProfile, profile);
  SetProfile(profile);
  ReadAxis(states);
  // Read before the body, as ReadBody passes the operation on to Targets.
  states.Value<QNxOperationEnum>(kOperation, operation_);
  states.Value<QNxCoilTypeEnum>(kType, type_);
  TakeFlag<QNxBool>(states, kReverse, reverse_);
  TakeFlag<QNxRotateDirection>(states, kRotation, rotation_);
  TakeFlag<QNxBool>(states, kStartCondition, startCondition_);
  TakeFlag<QNxBool>(states, kEndCondition, endCondition_);
  for (std::size_t i = 0; i < values_.size(); ++i) states.Parameter(kValueStates[i], values_[i].text, {});
  ReadBody(states);
}

void CoilData::ReadAxis(FeatureStates& states) {
  // The axis is restored as a pick, not in axis_ or axisCurve_. TakeAxisPick turns it back into
  // one of these, just as it does with a pick by the user.
  const SmartPtr<GZxSelectionSet> picks = GetAxisSelSet();
  picks->RemoveAll();
  const auto axis = states.Feature()->State<QNxLine3>(kAxis);
  if (axis && axis->IsGeomFlagOn(QNxGeometry::kWorkAxis)) {
    // The selection needs a path to the scene node of the work axis, so reading fails without one.
    if (!TQxDataUtil::GetSceneTagMap()->GetScene<YLxWorkaxisNode>(axis)) return states.Try(Fail(kCannotRead, 301));
    const YLxWorkaxisProxy seen(states.Part(), axis);
    picks->Add(
        SmartPtr<GZxSelection>(new YLxWorkaxisSelection(seen, PathTo<YLxWorkaxisNode>(GetComponentPath(), axis))));
  } else if (const UloRef<QNxLine2> curve = QNxSketchCurve::CurveOf(axis); curve) {
    const UloRef<QNxPlanarSketch> sketch = curve->GetPlanarSketch();
    const TQxScenePath path = PathTo<NFxSketchNode>(GetComponentPath(), sketch);
    picks->Add(SmartPtr<GZxSelection>(new NFxCurveSelection(sketch, curve, path, {})));
  }
}

void CoilData::ReadBody(FeatureStates& states) {
  // Forgets the earlier body first, so the returns below leave none behind.
  body_ = nullptr;
  const SmartPtr<GZxSelectionSet> picks = GetBodySelSet();
  picks->RemoveAll();
  std::vector<UloRef<QNxBody>> bodies;
  states.Targets(kBodies, operation_, bodies);
  // A pick can only stand for one body. For a surface, or with no or several bodies, the set stays
  // empty and body_ null.
  if (IsSurface() || bodies.size() != 1 || states.Begun(kBodies)) return;
  body_ = bodies.front();
  picks->Add(SmartPtr<GZxSelection>(new KVxBodySelection(body_, PathTo<KVxBodyNode>(GetComponentPath(), body_), {})));
}

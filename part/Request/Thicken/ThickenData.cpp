/*
 * Moves the inputs of a thicken feature between the model's fields, the keyed lines that Keys
 * passes in both directions, and the stored states that States writes and Read restores. A whole
 * surface and sets of faces are alternatives, told apart by isSurface_; sets without faces are
 * ignored when writing. States first finds the body concerned and checks that the inputs fit, then
 * settles target bodies, face rows and offsets, and registers a new feature's objects near the
 * end. Read goes the other way and has to undo what TakeBodies may have substituted.
 */
#include "Request/Thicken/ThickenData.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "gz/SVxUtil.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxAutoselectUtil.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/KVxPartNode.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/CreateBodyUtil.h"
#include "yl/feature/Operations.h"
#include "yl/feature/RQxFeatureDimUtil.h"
#include "zo/entities/Entities.h"

using namespace QNxThickenState;

namespace {
constexpr HWxSource Fail{"Request/ThickenRequest"};
constexpr uint32_t kCannotCreate = 0xE04B638D, kCannotEdit = 0xE04B638F;

std::wstring firstOffset;

// Whether a body was a solid and has lost faces since it was made.
bool WasSolid(const UloRef<QNxBody>& body) {
  const XTxBodyManager* manager = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(body), true);
  return manager && manager->IsSurface(body->GetNodeId()) && manager->WasOriginallySolid(body->GetNodeId());
}

bool IsSolid(const UloRef<QNxBody>& body) { return body->GetType() == OWx::eSolid || WasSolid(body); }

// Looks at the feature directly and so gives the stored value even while States is writing, which
// FitsTogether needs to compare old with new. A state that is absent yields the given default.
template <class State, class T>
T Stored(const FeatureStates& states, size_t position, T missing) {
  const UloRef<State> state = states.Feature()->State<State>(position);
  return state ? static_cast<T>(state->GetValue()) : missing;
}
}  // namespace

std::vector<ZOxFACE> ThickenFacesOffset::GetFaces() const {
  const std::vector<ZOxENTITY> entities = faces.Entities();
  return {entities.begin(), entities.end()};
}

ThickenData::ThickenData(const UloRef<QNxPart>& part) : InputModel(part) {}

bool ThickenData::SetComponentPath(const TQxScenePath& path) {
  if (GetComponentPath().IsValid()) return false;
  InputModel::SetComponentPath(path);
  return true;
}

std::vector<ThickenFacesOffset*> ThickenData::GetThickenFacesOffsetSets() const {
  // The pointers are borrowed: they dangle once ClearFacesSet or Reset has emptied sets_.
  std::vector<ThickenFacesOffset*> all;
  for (const auto& set : sets_) all.push_back(set.get());
  return all;
}

void ThickenData::GetAllFaces(std::vector<ZOxFACE>& faces) const {
  for (const auto& set : sets_) std::ranges::copy(set->GetFaces(), std::back_inserter(faces));
}

// Drops the surface as well, so a caller that wants one must set it afterwards, as Read does.
void ThickenData::ClearFacesSet() {
  sets_.clear();
  ClearSurfBody();
}

void ThickenData::SetSurfBody(const UloRef<QNxBody>& body) {
  surface_ = body;
  isSurface_ = true;
}

void ThickenData::ClearSurfBody() {
  surface_ = nullptr;
  isSurface_ = false;
}

void ThickenData::SetDefaultOffset(const std::wstring& text) {
  // An empty text leaves the slot open. After calls with an empty text, "2 mm" and "5 mm",
  // firstOffset is "2 mm" and this model's offset_ is "5 mm".
  if (firstOffset.empty()) firstOffset = text;
  offset_ = text;
}

bool ThickenData::IsPartBodyASurface() const {
  const std::vector<ZOxBODY> bodies = GetPartNode() ? GetPartNode()->GetModelerBodies() : std::vector<ZOxBODY>();
  // The test for emptiness is needed because none_of holds for an empty list, and a part without
  // bodies is no surface.
  return !bodies.empty() && std::ranges::none_of(bodies, &zox::is_solid_body_comprehensive_test);
}

void ThickenData::SetReferenceSel(const SmartPtr<GZxSelection>& selection) {
  reference_ = selection;
  usesReference_ = selection != nullptr;
}

void ThickenData::Reset() {
  SetFeatureName({});
  side_ = E_Forwards;
  editing_ = reverse_ = twoWay_ = chain_ = upright_ = false;
  SetFeature(nullptr);
  SetDefaultOffset(firstOffset);
  offsetName_.clear();
  operation_ = QNxOperationEnum::E_Join;
  ClearFacesSet();
  // Goes to the base class, since the model's own SetComponentPath refuses to replace a valid
  // path.
  InputModel::SetComponentPath({});
  static_cast<ApproxOffset&>(*this) = {};
  bodies_.clear();
}

// Keeps the order of sets_, which ComposeOffsets relies on to match sets with stored rows by
// index. With a whole surface the list is empty, even if sets exist.
std::vector<FaceThickness*> ThickenData::CountedSets() const {
  std::vector<FaceThickness*> counted;
  for (const auto& set : sets_) {
    if (!isSurface_ && !set->faces.IsEmpty()) counted.push_back(set.get());
  }
  return counted;
}

std::vector<std::size_t> ThickenData::GetFamilyParameters() const { return {kOffset, kFaces}; }

void ThickenData::Keys(YLxLine& line, bool creates) {
  FaceThicknesses::Sets sets = CountedSets();
  const auto add = [&]() -> FaceThickness* {
    return sets_.emplace_back(new ThickenFacesOffset(GetContainingPart())).get();
  };
  const auto refuse = [creates] { return Fail(creates ? kCannotCreate : kCannotEdit, 141); };
  FaceThicknesses::PassFaces(line, L"Thicken Face Count", L"Thicken Faces", sets, add, refuse);
  int number = 0, type = 0;
  for (FaceThickness* counted : sets) {
    // This downcast from a private base, like the upcast in add, compiles only because ThickenData
    // is a friend of ThickenFacesOffset.
    auto* set = static_cast<ThickenFacesOffset*>(counted);
    line.Numbered(L"_" + std::to_wstring(++number), [&] {
      line(L"Thicken Offset", set->text);
      // Starts from the type of the set before, which then stands if the line gives none; the
      // first set starts from 0.
      if (line.IsReading()) set->type_ = type;
      line.Later(L"Thicken Offset Type", set->type_);
      if (!creates) line.Later(L"Thicken Offset Name", set->name);
      type = set->type_;
      // The last set that is read determines the common offset.
      if (line.IsReading()) offset_ = set->text;
    });
  }
  line(L"Thicken Operation", operation_, Operations::kAll);
  if (!IsOffset() && operation_ != QNxOperationEnum::E_Base) {
    if (line.IsReading()) bodies_ = {GetContainingPart()->GetStoredSolidBody()};
    line.Later(L"Modify ExistingBodies", bodies_);
  }
  line(L"Thicken Reverse", reverse_);
  line(L"Thicken Side", side_, "0 outwards, 1 inwards, 2 both ways");
  line(L"Thicken Auto Face Chain", chain_);
  line(L"Thicken Is Surf Body", isSurface_);
  if (isSurface_) line(L"Thicken Surf Body", surface_);
  line.Later(L"Thicken Surf Body Offset", offset_);
  line.CountsIf(isSurface_, {L"Thicken Surf Body Offset"}, L"Thicken Is Surf Body true");
  // Going through the setter lets the first offset that comes from a line also become the one
  // Reset returns to.
  SetDefaultOffset(offset_);
  if (line.IsReading()) blends_ = false;  // of lines from before there was a choice
  line.Later(L"Thicken Vertical Faces", upright_);
  if (!PassApproximation(line, L"Thicken ")) return line.Try(Fail(kCannotCreate, 177));
  line.Later(L"Automatic Blending", blends_);
  line.Later(L"Thicken Reblend", blendsAgain_);
}

UloRef<QNxBody> ThickenData::FirstBody(FeatureStates& states) const {
  if (isSurface_) return surface_;
  for (const FaceThickness* set : CountedSets()) {
    std::vector<ZOxENTITY> faces;
    states.Try(set->faces.Find(states.Part(), faces));
    if (!faces.empty()) return states.Part()->GetBody(faces.front());
  }
  // An empty result makes FitsTogether refuse the inputs, so nothing picked or nothing found ends
  // as a failure in States.
  return {};
}

bool ThickenData::FitsTogether(const FeatureStates& states, const UloRef<QNxBody>& first) const {
  if (std::ranges::count(bodies_, UloRef<QNxBody>()) > 0) return false;
  // side_ is a plain int that a line can fill, hence the range check: 0 to 2 pass, 3 does not. An
  // offset surface goes to one side, so both ways is refused for it.
  if (!first || side_ < E_Forwards || side_ > E_BothWays || (IsOffset() && side_ == E_BothWays)) return false;
  // Upright side faces need an offset surface made from sets of faces on a body that is not a
  // solid.
  if (upright_ && (!IsOffset() || isSurface_ || first->GetType() == OWx::eSolid)) return false;
  // What the feature makes stays a solid or a sheet.
  return states.IsCreating() ||
         ((Stored<QNxOperationEnum>(states, kOperation, 0) == QNxOperationEnum::E_Surface) == IsOffset() &&
          Stored<QNxBool>(states, kUpright, false) == upright_);
}

// Sets of faces have offsets of their own; the feature then keeps the common one for itself.
bool ThickenData::TakeOffset(FeatureStates& states) const {
  GZxSceneDoc* document = states.Document();
  UloRef<QNxReal> offset = states.Feature()->State<QNxReal>(kOffset);
  double value = 0;
  // A surface needs its offset, so a failure there is reported. With sets, a new feature stores
  // the common offset only if it evaluates to a number and otherwise goes on without it, while an
  // edit leaves the stored parameter's value alone.
  if (isSurface_ || (states.IsCreating() && QNxUnitUtil::EqnIsDouble(offset_, value, document->GetUnitMgr(),
                                                                     states.Fragment(), QNxUnitMeter()))) {
    const std::wstring text = isSurface_ ? offset_ : SVxUtil::ConvertStringToDisplayOnlyValue(offset_);
    if (!states.SetParameter(text, QNxUnitMeter(), offset).IsOk()) return false;
  }
  if (offset) offset->SetInternalParameter(!isSurface_);
  states.Set(kOffset, offset);
  return true;
}

HWxResult ThickenData::ComposeOffsets(FeatureStates& states) const {
  // Reads back the rows that FaceThicknesses::Set has written, so it must run after that call.
  const auto rows = composer_ && !isSurface_ ? states.At<QNxThicknessOverrideSet>(kFaces) : nullptr;
  if (!rows) return {};
  const std::vector<UloRef<QNxThicknessOverride>> offsets = rows->MembersOf<QNxThicknessOverride>();
  const std::vector<FaceThickness*> sets = CountedSets();
  for (std::size_t i = 0; i < std::min(offsets.size(), sets.size()); ++i) {
    std::vector<ZOxENTITY> faces;
    HWX_TRY(sets[i]->faces.Find(states.Part(), faces));
    HWX_TRY(composer_(states, ZOxFACE(faces.empty() ? ZOxENTITY() : faces.front()), offsets[i]->GetThickness()));
  }
  return {};
}

// A solid is thickened itself, also when it has lost faces.
bool ThickenData::TakeBodies(FeatureStates& states, const UloRef<QNxBody>& first) const {
  const UloRef<QNxBody> own = states.Begun(kBodies);
  std::vector<UloRef<QNxBody>> bodies = bodies_;
  std::erase(bodies, own);
  int operation = operation_;
  // A body that was a solid but has lost faces is joined to instead of getting a new body beside
  // it. Only the local operation changes: States still stores operation_ as E_Base, and Read
  // recognises the case by that. A feature that has begun its own body is left as it is.
  if (operation == QNxOperationEnum::E_Base && !own && WasSolid(first)) {
    operation = QNxOperationEnum::E_Join;
    bodies = {first};
  }
  if (bodies.empty() && IsSolid(first)) bodies = {first};
  return states.Targets(kBodies, operation, bodies);
}

// Makes the sheet of a new feature, and numbers what the feature has for later lines.
void ThickenData::RegisterNew(FeatureStates& states) const {
  // The order fixes the numbers by which later lines find these objects. An absent one is
  // registered as null so that those after it keep their places.
  states.Register({kFaces, kOperation, kBackwards, kBothWays, kChain});
  states.Register(nullptr);  // the surface: lines know it by the feature that made it
  states.Register({kOffset, kIsSurface, kUpright});
  if (IsOffset() && !upright_) {
    states.NewBody(kNewSheet, OWx::eSurface);
  } else {
    states.Register(nullptr);
  }
  if (upright_) Ulo::New<QNxSurfaceFeatureAttr>(Ulo::SegmentOf(states.Feature()), states.Feature(), uint32_t{kSheet});
  states.Register({kTolerance, kApproximation, kApproximationBy});
  states.Register(operation_ == QNxOperationEnum::E_Base ? states.Begun(kBodies) : nullptr);
}

void ThickenData::States(FeatureStates& states) {
  if (states.IsReading()) return Read(states);
  const uint32_t failure = states.IsCreating() ? kCannotCreate : kCannotEdit;
  const UloRef<QNxBody> first = FirstBody(states);
  // Has to come before operation_ and upright_ are written, because an edit is compared with the
  // values still stored.
  if (!FitsTogether(states, first)) return states.Try(Fail(failure, 244));
  if (!IsOffset() && !TakeBodies(states, first)) return states.Try(Fail(failure, 247));
  if (isSurface_) {
    states.Clear(kFaces);
  } else if (std::vector<UloRef<UloIDed>> made; !FaceThicknesses::Set(states, kFaces, CountedSets(), made)) {
    return states.Try(Fail(failure, 251));
  }
  states.Try(ComposeOffsets(states));
  if (!TakeOffset(states)) return states.Try(Fail(failure, 253));

  // The side is stored as two flags: forwards is false and false, backwards true and false, both
  // ways false and true. Read tests both ways first and rebuilds side_ from them.
  bool backwards = side_ == E_Backwards, bothWays = side_ == E_BothWays;
  states.Value<QNxOperationEnum>(kOperation, operation_);
  states.Value<QNxBool>(kBackwards, backwards);
  states.Value<QNxBool>(kBothWays, bothWays);
  states.Value<QNxBool>(kChain, chain_);
  // Faces of a surface that a solid was chosen for
  const bool wasChosen = states.IsCreating() && !IsOffset() && operation_ != QNxOperationEnum::E_Base &&
                         bodies_.empty() && !IsSolid(first);
  states.Set(kSurface, isSurface_ || wasChosen ? first : UloRef<QNxBody>());
  states.Value<QNxBool>(kIsSurface, isSurface_);
  states.Set(kSheet, upright_ ? first : UloRef<QNxBody>());
  states.Value<QNxBool>(kUpright, upright_);
  TakeApproximation(states, kTolerance);
  if (IsOffset()) states.Clear(kBodies);
  states.Value<QNxBool>(kBlend, blends_);
  states.Value<QNxBool>(kBlendAgain, blendsAgain_);
  int type = sets_.empty() ? 0 : sets_.front()->GetOffsetType();
  if (composer_) states.Value<QNxInt>(kValueType, type);
  if (states.IsCreating()) RegisterNew(states);
  states.Dimensions(kDimensions, {isSurface_ ? kOffset : kFaces});
}

void ThickenData::Read(FeatureStates& states) {
  ClearFacesSet();
  UloRef<QNxBody> first;
  std::wstring offset;
  if (Stored<QNxBool>(states, kIsSurface, false)) {
    SetSurfBody(states.Feature()->State<QNxBody>(kSurface));
    states.Parameter(kOffset, offset, QNxUnitMeter());
    first = surface_;
  }
  for (FaceThickness& own : FaceThicknesses::Read(states, kFaces)) {
    AddFacesSet(new ThickenFacesOffset(states.Part()));
    // Moves only the base part, so the part reference and the offset type of the new set stay as
    // constructed.
    static_cast<FaceThickness&>(*sets_.back()) = std::move(own);
    offset = sets_.back()->text;
    const std::vector<ZOxFACE> faces = sets_.back()->GetFaces();
    if (!faces.empty()) first = states.Part()->GetBody(faces.back());
  }
  SetDefaultOffset(offset);
  if (!sets_.empty()) sets_.front()->SetOffsetType(Stored<QNxInt>(states, kValueType, 0));
  states.Value<QNxOperationEnum>(kOperation, operation_);
  int shown = operation_;
  states.Targets(kBodies, shown, bodies_);
  // Undoes the substitution in TakeBodies. For a former solid thickened with E_Base, the stored
  // operation is E_Base and the target is first, so E_Base stays and the list is emptied, as it
  // was before writing. Without targets, or with another body in front, the operation that Targets
  // reports is taken.
  if (bodies_.empty() || bodies_.front() != first) {
    operation_ = shown;
  } else if (operation_ == QNxOperationEnum::E_Base) {
    bodies_.clear();
  }

  side_ = Stored<QNxBool>(states, kBothWays, false)    ? E_BothWays
          : Stored<QNxBool>(states, kBackwards, false) ? E_Backwards
                                                       : E_Forwards;
  reverse_ = side_ == E_Backwards;
  states.Value<QNxBool>(kChain, chain_);
  states.Value<QNxBool>(kUpright, upright_);
  TakeApproximation(states, kTolerance);
  states.Value<QNxBool>(kBlend, blends_);
  states.Value<QNxBool>(kBlendAgain, blendsAgain_);
}

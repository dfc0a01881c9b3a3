#include "Request/Emboss/EmbossData.h"

#include "gz/GZxIFxDocument.h"
#include "gz/GZxMaterialStyle.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"
#include "hwx/HWxGuidForIFx.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/part/QNxAutoselectUtil.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitUtil.h"
#include "qn/units/QNxValueState.h"
#include "ulo/IFxInterfaceSet.h"

using namespace QNxEmbossState;

namespace {
constexpr HWxSource Fail{"Request\\EmbossReq"};
constexpr std::uint32_t kCannotCreate = 0xE04B63A2, kCannotEdit = 0xE04B63A8;
}  // namespace

void EmbossData::SetWrapFace(const ZOxFACE& face) {
  setFaces_.GetSelectionSet()->Add(Picks::Of(GetContainingPart(), face));
}

UloRef<QNxPlanarSketch> EmbossData::GetSketch() const {
  return GetProfileReq() ? GetProfileReq()->GetSketch() : UloRef<QNxPlanarSketch>();
}

WrgPlane EmbossData::GetPlane() const {
  const UloRef<QNxPlanarSketch> sketch = GetSketch();
  if (!sketch) return {};
  WrgPoint3d origin;
  WrgVector3d x, y, z;
  sketch->GetTransform()->GetTransform().getCoordSystem(origin, x, y, z);
  return {origin, x, y};
}

WrgVector3d EmbossData::GetDirection() const { return reversed_ ? -GetPlane().normal() : GetPlane().normal(); }

void EmbossData::TakeUnits(const UloRef<QNxUnitManager>& manager) {
  unitManager_ = manager;
  const QNxUnitSystem* system = QNxUnitContext(manager).System();
  distanceUnit_ = QNxUnitComplex::Of(QNxUnitMeter().Dimension(), system);
  angleUnit_ = QNxUnitComplex::Of(QNxUnitRadian().Dimension(), system);
}

int EmbossData::Convert2Value(const std::wstring& expression, const QNxUnitComplex& unit, double& value) const {
  return QNxUnitUtil::EqnIsDouble(expression, value, QNxUnitContext(unitManager_), GetFragment(), unit);
}

HQxColor EmbossData::GetColor() {
  color_ = {};
  auto* styles = FindInterface<IFxStyles>(GZx::InterfaceSet(document_), HWxGuidForIFxStyles());
  const UloRef<GZxStylesCollection> looks =
      styles ? styles->GetLocalStylesCollection(OWxStylesManager::c_RenderingCollection, true) : nullptr;
  if (!looks) return color_;
  if (const UloRef<GZxRenderingStyle> chosen(looks->GetStyleByName(colorName_, 2)); chosen) {
    color_ = chosen->GetRenderAttributes().color;
    return color_;
  }
  const UloRef<GZxMaterialStyle> material = document_->GetMaterialStyle();
  const UloRef<GZxRenderingStyle> own = material ? material->GetRenderingStyle() : nullptr;
  if (own && looks->GetStyleByName(own->GetStyleName(), 2)) colorName_ = own->GetStyleName();
  return color_;
}

std::vector<std::size_t> EmbossData::GetFamilyParameters() const { return {kDepth, kTaper}; }

void EmbossData::Keys(YLxLine& line, bool) {
  line(L"Profile", profile_);
  line.Usual(L"WrapFaces", setFaces_.IsEmpty() ? facePicks_ : setFaces_);
  line(L"Depht", depth_);
  if (line.IsByHand() && taper_.empty()) taper_ = L"0";
  line.Usual(L"Taper", taper_);
  bool raises = operation_ != QNxOperationEnum::E_Cut;
  line(L"OperationType", raises, "true raises, false engraves");
  if (line.IsReading()) operation_ = raises ? QNxOperationEnum::E_Join : QNxOperationEnum::E_Cut;
  line(L"ReverseDir", reversed_);
  line.Usual(L"BothWays", bothWays_);
  line(L"FromPlane", fromPlane_);
  line(L"WrapToSurf", wraps_);
  if (line.IsReading()) blank_ = GetContainingPart()->GetStoredSolidBody();
  line.Later(L"BlankBody", blank_);
  line.Later(L"IsFaceDefaultColor", defaultColor_);
  line.Later(L"FaceColor", colorName_);
  line.CountsIf(fromPlane_, {L"Taper", L"BothWays"}, L"FromPlane true");
  line.CountsIf(wraps_, {L"WrapFaces"}, L"WrapToSurf true");
  line.CountsIf(!defaultColor_, {L"FaceColor"}, L"IsFaceDefaultColor false");
}

// Finds the body of the emboss, which only a new one chooses, and refuses what lacks something.
HWxResult EmbossData::Choose(const FeatureStates& states, UloRef<QNxBody>& body) const {
  const bool creates = states.IsCreating();
  const auto fail = [&](int create, int edit) {
    return creates ? Fail(kCannotCreate, create) : Fail(kCannotEdit, edit);
  };
  if (!creates && !blank_) return fail(0, 1201);
  const UloRef<QNxProfile> profile = GetProfile();
  const UloRef<QNxPlanarSketch> own = GetSketch(), sketch = own || !profile ? own : profile->GetPlanarSketch();
  if (!sketch) return fail(233, 1208);
  body = blank_ ? blank_ : QNxAutoselectUtil::Choose(states.Part(), sketch);
  if (!body) return fail(252, 1201);
  if (!profile) return fail(269, 1223);
  return wraps_ && !HasWrapFaces() ? fail(273, 1270) : HWxResult();
}

void EmbossData::States(FeatureStates& states) {
  UloRef<QNxBody> body = blank_;
  if (!states.IsReading()) states.Try(Choose(states, body));
  states.Value<QNxOperationEnum>(kOperation, operation_);
  TakeProfile(states);
  TakeLengths(states);
  states.Value<QNxBool>(kReverse, reversed_);
  states.Value<QNxBool>(kBothWays, bothWays_);
  states.Value<QNxBool>(kFromPlane, fromPlane_);
  states.Value<QNxBool>(kWraps, wraps_);
  if (states.IsReading()) {
    setFaces_ = PickList(zox::EntityKind::Face);
    states.Faces(kWrapFaces, facePicks_);
  } else if (HasWrapFaces()) {
    states.Faces(kWrapFaces, setFaces_.IsEmpty() ? facePicks_ : setFaces_);
  } else {
    states.Clear(kWrapFaces);
  }
  states.Body(kBody, body);
  if (states.IsReading() && body) blank_ = body;
  TakeColor(states);
  if (!states.IsCreating() || !states.Result().IsOk()) return;
  states.Register({kDepth, kTaper, kNormal, kReverse, kBothWays, kOperation, kFromPlane, kWraps});
}

void EmbossData::TakeProfile(FeatureStates& states) {
  states.Wires(kProfile, profile_);
  if (states.IsReading() || !states.Result().IsOk()) return;
  states.Set(kNormal, GetProfile()->GetPlanarSketch()->GetNormal());
}

// Takes depth and taper, of which only one is offered to the user: an emboss from its plane goes as far as the body
// does.
void EmbossData::TakeLengths(FeatureStates& states) {
  states.Parameter(kDepth, depth_, QNxUnitMeter());
  states.Parameter(kTaper, taper_, QNxUnitRadian());
  if (states.IsReading() || !states.Result().IsOk()) return;
  states.Feature()->State<QNxReal>(kDepth)->SetInternalParameter(fromPlane_);
  states.Feature()->State<QNxReal>(kTaper)->SetInternalParameter(!fromPlane_);
  states.Dimensions(kDimensions, {fromPlane_ ? kTaper : kDepth});
}

void EmbossData::TakeColor(FeatureStates& states) {
  if (!states.Result().IsOk()) return;
  auto name = states.Feature()->State<QNxString>(kColor);
  if (states.IsReading()) {
    colorName_ = name ? name->GetOriginalValue() : std::wstring();
    defaultColor_ = colorName_.empty();
    return;
  }
  states.Value<QNxBool>(kDefaultColor, defaultColor_);
  if (!name) {
    states.Set(kColor, QNx::Make<QNxString>(states.Fragment(), colorName_, WrgPoint3d()));
  } else if (name->GetOriginalValue() != colorName_) {
    name->SetSimpleValue(colorName_);
  }
}

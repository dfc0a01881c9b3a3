/*
 * Moves the inputs of the feature between FillDrainData and the stored states, in both directions.
 * Writing stores the limits and the two flags first, then settles which body is the target, and
 * registers what is new. Reading takes the flags, works out from the target whether the feature
 * made its own body, and finally rebuilds the limits with their selections. The positions kLimits,
 * kFills, kMakesBody and kTarget are shared by both directions and must keep the same meaning in
 * each.
 */
#include <algorithm>

#include "Request/FillDrain/FillDrainData.h"
#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxUtil.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxFillDrain.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/part/QNxAutoselectUtil.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxValueState.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "yl/feature/CreateBodyUtil.h"
#include "yl/select/YLxWorkGeometrySelection.h"

using namespace QNxFillDrainState;

namespace {
constexpr HWxSource Fail{"Request\\FillDrainReq"};
constexpr uint32_t kCannotFill = 0xE04B63BF, kCannotEdit = 0xE04B63C1;

// The first of the limits that is a solid, when it is the only one.
UloRef<QNxBody> OnlySolidOf(const std::vector<UloRef<QNxBody>>& bodies, const XTxBodyManager& manager) {
  const auto wasSolid = [&](const UloRef<QNxBody>& body) { return manager.WasOriginallySolid(body->GetNodeId()); };
  // Two solids are as ambiguous as none, so both cases give a null body and the caller has to
  // choose in another way.
  return std::ranges::count_if(bodies, wasSolid) == 1 ? *std::ranges::find_if(bodies, wasSolid) : UloRef<QNxBody>();
}
}  // namespace

void FillDrainData::States(FeatureStates& states) {
  if (states.IsReading()) return Read(states);
  const bool creates = states.IsCreating();
  SetLimits(states);
  states.Value<QNxBool>(kFills, fills_);
  states.Value<QNxBool>(kMakesBody, makesBody_);

  const XTxBodyManager* manager = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(states.Part()), true);
  if (!manager) return states.Try(creates ? Fail(kCannotFill, 260) : Fail(kCannotEdit, 1064));
  bool made = false;
  // The order of choice matters: a blank given by the user wins unless a new body is wanted, then
  // the one solid among the limits, even when makesBody_ is set. Only if both yield nothing is a
  // body made or guessed.
  UloRef<QNxBody> target = !makesBody_ && blank_ ? blank_ : OnlySolidOf(GetLimitingBodies(), *manager);
  if (!target) target = makesBody_ ? ChooseNewBody(states, made) : ChooseTarget(states);
  if (!target && creates) return states.Try(Fail(kCannotFill, 323));
  // The second number tells edits through the API (1200) from those by the user (1204).
  if (!target) return states.Try(Fail(kCannotEdit, HWxUtil::GetInAPICall() ? 1200 : 1204));
  states.Body(kTarget, target);
  CreateBodyUtil::GetBodyNode(states.Part(), target);

  // An edit finds these three registered already, but it may still have made a body, which is why
  // made is tested separately.
  if (creates) states.Register({kLimits, kFills, kMakesBody});
  if (made) states.Register(target);
}

// Builds a fresh set on every write instead of changing the stored one. Each limit becomes a state
// of its entity and direction, tied to that entity by a constraint, and the filled set is stored
// last.
void FillDrainData::SetLimits(FeatureStates& states) const {
  const UloRef<QNxFragment>& fragment = states.Fragment();
  const auto set = QNx::Make<QNxFillDrainLimitEntitySet>(fragment);
  const auto collector = QNx::Make<QNxStateCollector>(fragment, set);
  for (const auto& limit : limits_) {
    const UloRef<QNxState>& entity = limit->GetLimitEntity();
    const EDirection side = limit->GetDirection();
    // Whatever is neither of the two sides is stored as no side; ReadLimits reverses this mapping,
    // so extend both together.
    const int stored = side == E_NormalSide     ? QNxFillDrainTypeEnum::E_NormalSide
                       : side == E_OppositeSide ? QNxFillDrainTypeEnum::E_OppositeSide
                                                : QNxFillDrainTypeEnum::E_None;
    const auto direction = QNx::Make<QNxFillDrainTypeEnum>(fragment, stored);
    const auto state = QNx::Make<QNxFillDrainLimitEntity>(fragment, entity, direction);
    // The entity is offered as a plane and as a body, and the reference of the wrong kind is null,
    // which ReadLimits relies on too.
    QNx::Make<QNxFillDrainEntityConstraint>(fragment, UloRef<QNxPlane>(entity), UloRef<QNxBody>(entity), state);
    collector->Add(state);
  }
  states.Set(kLimits, set);
}

// An edit by the user must not change another body than he sees.
UloRef<QNxBody> FillDrainData::ChooseTarget(const FeatureStates& states) const {
  // Creating and API calls may pick a body by the wider rule; an edit by the user is held to the
  // basic one.
  const bool mayGuess = states.IsCreating() || HWxUtil::GetInAPICall();
  return mayGuess ? QNxAutoselectUtil::Choose(states.Part()) : QNxAutoselectUtil::BasicSelectionRule(states.Part());
}

// The one that the feature has made stays its own, unless others work on it before.
UloRef<QNxBody> FillDrainData::ChooseNewBody(const FeatureStates& states, bool& made) const {
  if (states.IsCreating()) return CreateBodyUtil::GetNewSolidBody(states.Part(), made);
  // Reusing the body leaves made false, so States does not register it a second time.
  if (const UloRef<QNxBody> own = states.Begun(kTarget)) return own;
  made = true;
  return QNx::Make<QNxBody>(states.Fragment(), ZOxBODY(), OWx::eSolid, true, true, false);
}

void FillDrainData::Read(FeatureStates& states) {
  const UloRef<QNxFeature>& feature = states.Feature();
  states.Value<QNxBool>(kFills, fills_);
  states.Value<QNxBool>(kMakesBody, makesBody_);
  // The flags above must be read first, because the target is interpreted with their help.
  const auto matched = feature->State<QNxMatchedBody>(kTarget);
  const std::vector<UloRef<QNxBody>> targets = matched ? matched->GetBodies() : std::vector<UloRef<QNxBody>>();
  if (targets.empty()) {
    // A target state that matches no body still counts as a body of its own when the feature
    // fills.
    makesBody_ = makesBody_ || (matched && fills_);
  } else if (targets.front()->GetType() != OWx::eSurface) {
    // The stored flag alone is not enough: the feature must also have begun the target. If it did
    // and fills_ is set, makesBody_ becomes true even if it was stored as false.
    makesBody_ = states.Begun(kTarget) && (makesBody_ || fills_);
    // Several targets leave blank_ unset, since no single one of them can stand for it.
    if (!makesBody_ && targets.size() == 1) blank_ = targets.front();
  }
  ReadLimits(states);
}

void FillDrainData::ReadLimits(const FeatureStates& states) {
  const UloRef<QNxFeature>& feature = states.Feature();
  const auto set = feature->State<QNxFillDrainLimitEntitySet>(kLimits);
  if (!set) return;
  for (const UloRef<QNxFillDrainLimitEntity>& stored : set->GetLimitEntities()) {
    const UloRef<QNxBody> body(stored->GetEntity());
    const UloRef<QNxPlane> plane(stored->GetEntity());
    SmartPtr<GZxSelection> pick;
    if (plane) {
      TQxScenePath path = GetComponentPath();
      path.Push(TQxDataUtil::GetSceneTagMap()->GetScene<YLxWorkplaneNode>(plane));
      pick = new YLxWorkplaneSelection(plane, path);
    } else if (body && body->Before(feature) && MakerOf(body)) {
      pick = new KVxFeatureSelection(MakerOf(body), GetComponentPath(), WrgPoint3d());
    } else {
      // Leaves before a limit is added, so an entity that cannot be selected does not produce a
      // half-filled one.
      continue;
    }
    LimitEntityObject* limit = AddLimitEntityObject();
    limit->SetLimitEntity(stored->GetEntity());
    limit->SetName(LabelOf(stored->GetEntity()));
    const int side = stored->GetDirectionEnum() ? stored->GetDirectionEnum()->GetValue() : 0;
    limit->SetDirection(side == QNxFillDrainTypeEnum::E_NormalSide     ? E_NormalSide
                        : side == QNxFillDrainTypeEnum::E_OppositeSide ? E_OppositeSide
                                                                       : E_NoSide);
    // The limit needs its own set before the pick can be added; the pick then also joins the
    // common set, together with the whole body if there is one.
    limit->SetSelectionSet(new GZxSelectionSet);
    limit->GetSelectionSet()->Add(pick);
    Picks()->Add(pick);
    if (const SmartPtr<GZxSelection> whole = body ? PickBody(body) : nullptr) Picks()->Add(whole);
  }
}

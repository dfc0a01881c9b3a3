/*
 * Holds the steps from which features are made and edited: a typed expression becomes a parameter,
 * picked bodies and entities become states that name them, sketches and wires are handed to a
 * feature, and visibility, scene and body manager are told of the result. The functions keep
 * nothing between calls and work on the fragment and objects given. Two steps need data from
 * before the change: HideUsed takes the formerly hidden nodes, and BodiesBeforeEdit must be
 * constructed before the feature is altered. SetWires consumes the sketches of the new wires
 * through ConsumeSketch; ReleaseSketch is the separate way back.
 */
#include "yl/feature/FeatureVerbs.h"

#include "gz/GZxPreferences.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxText.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxOutlineNumbers.h"
#include "qn/sketch/QNxWireDriver.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitEquationParser.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxLine.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "zo/entities/Entities.h"

namespace {
constexpr HWxSource Fail{"yl\\FeatureVerbs"};
constexpr uint32_t kNoExpression = 0xE04BF276, kNoName = 0xE04BF27A, kNameTaken = 0xE04BF27B;

// Null when the process has no such interface registered; the callers test the pointer and then
// skip their step.
template <class Interface>
Interface* OfProcess(const HWxGUID& guid) {
  return Ulo::StaticInterfaceSet()->Find<Interface>(guid);
}

// Walks depth first through sets and rows, so parameters come out in the order of members and
// states. A node that is neither parameter, set nor row adds nothing, and a parameter reached
// twice is listed twice.
void CollectParameters(const UloRef<QNxNode>& node, std::vector<UloRef<QNxReal>>& found) {
  if (const UloRef<QNxReal> parameter(node); parameter) found.push_back(parameter);
  if (const UloRef<QNxSet> set(node); set) {
    for (const UloRef<QNxNode>& member : set->Members()) CollectParameters(member, found);
  }
  if (const UloRef<QNxStateRow> row(node); row) {
    for (const UloRef<QNxState>& state : row->GetStates()) CollectParameters(state, found);
  }
}

// A profile has a set of its own, the wire of a path is collected for each feature.
UloRef<QNxWireSet> WireSetOf(const UloRef<QNxWireDriver>& driver) {
  if (const UloRef<QNxWireSet> own = driver->GetWireSet()) return own;
  const auto set = QNx::Make<QNxWireSet>(driver->GetFragment());
  const auto collector = QNx::Make<QNxStateCollector>(driver->GetFragment(), set);
  for (const UloRef<QNxWire>& wire : driver->GetWires()) collector->Add(wire);
  return set;
}

// A null set counts as no wires, so SetWires can compare positions that were or become empty.
std::vector<UloRef<QNxWire>> WiresOf(const UloRef<QNxWireSet>& set) {
  return set ? set->GetWires() : std::vector<UloRef<QNxWire>>();
}

UloRef<QNxBody> BodyOf(const UloRef<QNxFragment>& fragment, const ZOxENTITY& entity) {
  return UloRef<QNxBody>(fragment->GetNode(zox::find_node_id(entity)));
}

// The text may be right, but for a value of another kind.
HWxResult RefuseKind(const UloRef<QNxFragment>& fragment, const QNxUnitContext& context, const std::wstring& text,
                     const QNxUnit& needed) {
  // The order matters: the given kind is the first in this table as which the text can be read.
  const std::pair<QNxUnit, const wchar_t*> kinds[] = {
      {QNxUnitMeter(), L"a length"}, {QNxUnitRadian(), L"an angle"}, {QNxUnitConstant(), L"a number"}};
  const auto isNeeded = [&](const auto& kind) { return kind.first.Dimension() == needed.Dimension(); };
  // Only the success of the parsing counts here; the value is thrown away.
  const auto isGiven = [&](const auto& kind) {
    double value;
    return QNxUnitUtil::EqnIsDouble(text, value, context, fragment,
                                    QNxUnitComplex::Of(kind.first.Dimension(), context.System()));
  };
  const auto right = std::ranges::find_if(kinds, isNeeded), given = std::ranges::find_if(kinds, isGiven);
  // Both searches must have hit before their results are read below. If a length is needed and the
  // text reads only as an angle, right is the first entry and given the second, so message 45
  // names both. Text that reads as no kind, or a needed dimension outside the table, gets the
  // general message 41.
  const bool isKnown = right != std::end(kinds) && given != std::end(kinds) && right != given;
  return isKnown
             ? Fail(kNoExpression, 45, text, std::wstring(given->second) + L", where " + right->second + L" is needed")
             : Fail(kNoExpression, 41, text);
}

// The refusal names what stands in front of "=": that is often what is wrong.
HWxResult RefuseExpression(const UloRef<QNxFragment>& fragment, const std::wstring& text,
                           const UloRef<QNxReal>& parameter, const QNxUnitContext& context, const QNxUnit& kind) {
  // Without "=" the whole text is the expression. Otherwise the first "=" divides it: " Width = 3
  // cm" gives the name "Width" and the expression "3 cm". The name is checked before the
  // expression, so a bad name is reported even if both are wrong.
  const size_t equals = text.find(L'=');
  if (equals == text.npos) return RefuseKind(fragment, context, text, kind);
  const std::wstring name(HWxText::Trim(std::wstring_view(text).substr(0, equals)));
  if (!QNxUnitParserUtil::IsValidNameStr(name)) return Fail(kNoName, 42, name);
  const UloRef<QNxScalar> known = fragment->FindVariable(name);
  // A parameter may be typed with its own name in front, so only a variable other than itself
  // makes the name taken.
  if (known && known != parameter) return Fail(kNameTaken, 43, name);
  return RefuseKind(fragment, context, std::wstring(HWxText::Trim(std::wstring_view(text).substr(equals + 1))), kind);
}

// The row of a body is that of the feature which has made it.
bool IsListedBelowOther(const UloRef<QNxNode>& node, const UloRef<QNxFeature>& feature) {
  const UloRef<QNxBody> body(node);
  // A body without changers has no maker to stand for it, and is looked up itself, as is a node
  // that is no body.
  const UloRef<QNxNode> row = body && !body->GetChangers().empty() ? body->GetChangers().front() : node;
  return QNxFeatureUtil::IsConsumedByNonSiblingFeat(QNxFeatureUtil::GetConsumerSet(row), {}, feature);
}
}  // namespace

namespace FeatureVerbs {
HWxResult SetParameter(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment, const std::wstring& text,
                       const QNxUnit& kind, UloRef<QNxReal>& parameter) {
  // Must come before the parsing, which would otherwise get an expression that refers to the
  // parameter it defines.
  if (parameter && !text.empty() && text == parameter->GetName()) return {};  // itself: it stays as it is
  const QNxUnitContext context(document->GetUnitMgr());
  const QNxUnitComplex unit = QNxUnitComplex::Of(kind.Dimension(), context.System());
  UloRef<QNxEquation> equation;
  // An existing parameter is edited in place; a null one is filled in by the creation, which is
  // why it is passed by reference.
  const bool isSet = parameter ? QNxUnitUtil::EditRealAndEqn(text, context, fragment, unit, parameter, equation)
                               : QNxUnitUtil::CreateRealAndEqn(text, context, fragment, unit,
                                                               fragment->GetDimensionName(), parameter, equation);
  // The value is read only after success, since a failed creation may leave no parameter. An
  // expression that parses but yields an unusable value is refused as well.
  return isSet && YLxLine::IsUsable(parameter->GetValue()) ? HWxResult()
                                                           : RefuseExpression(fragment, text, parameter, context, kind);
}

std::vector<UloRef<QNxReal>> ParametersAt(const UloRef<QNxFeature>& feature, size_t position) {
  std::vector<UloRef<QNxReal>> found;
  CollectParameters(feature->State<QNxState>(position), found);
  return found;
}

// The id ties the body to the state on behalf of the feature; it gets the state as an argument, so
// no variable needs to keep it.
UloRef<QNxMatchedBody> NameBody(const UloRef<QNxFeature>& feature, const UloRef<QNxBody>& body) {
  UloRef<QNxFragment> fragment = feature->GetFragment();
  auto matched = QNx::Make<QNxMatchedBody>(fragment);
  QNx::Make<QNxKVBodyId>(fragment, body, matched, feature);
  matched->SetBody(body);
  return matched;
}

// The set is given the bodies themselves and, through its collector, one naming state for each,
// both in the order of the list.
UloRef<QNxBodyStateSet> NameBodies(const UloRef<QNxFeature>& feature, const std::vector<UloRef<QNxBody>>& bodies) {
  UloRef<QNxFragment> fragment = feature->GetFragment();
  auto set = QNx::Make<QNxBodyStateSet>(fragment);
  set->SetBodies(bodies);
  auto collector = QNx::Make<QNxStateCollector>(fragment, set);
  for (const UloRef<QNxBody>& body : bodies) collector->Add(NameBody(feature, body));
  return set;
}

// The body is found from the node id on the face, so the face must belong to a body of the
// feature's own fragment. NameEdge and NameEntity rely on the same.
UloRef<QNxFace> NameFace(const UloRef<QNxFeature>& feature, const ZOxFACE& face) {
  const UloRef<QNxFragment> fragment = feature->GetFragment();
  const auto state = QNx::Make<QNxMatchedFace>(fragment);
  QNx::Make<QNxBoundedFaceId>(fragment, BodyOf(fragment, face), face, state, 0u, nullptr, NamingVersion_LATEST());
  return state;
}

UloRef<QNxEdge> NameEdge(const UloRef<QNxFeature>& feature, const ZOxEDGE& edge) {
  const UloRef<QNxFragment> fragment = feature->GetFragment();
  const auto state = QNx::Make<QNxMatchedEdge>(fragment);
  QNx::Make<QNxEdgeId>(fragment, BodyOf(fragment, edge), edge, state, 0u, nullptr, NamingVersion_LATEST());
  return state;
}

// Faces and edges go to their own functions and loops are handled here. Whatever remains is named
// as a vertex, so no other kind of entity may be passed.
UloRef<QNxMatchedEntity> NameEntity(const UloRef<QNxFeature>& feature, const ZOxENTITY& entity) {
  if (entity.Kind() == zox::EntityKind::Face) return NameFace(feature, ZOxFACE(entity));
  if (entity.Kind() == zox::EntityKind::Edge) return NameEdge(feature, ZOxEDGE(entity));
  const UloRef<QNxFragment> fragment = feature->GetFragment();
  const UloRef<QNxBody> body = BodyOf(fragment, entity);
  if (entity.Kind() == zox::EntityKind::Loop) {
    const auto state = QNx::Make<QNxMatchedLoop>(fragment);
    QNx::Make<QNxLoopId>(fragment, body, entity, state, 0u, nullptr, NamingVersion_LATEST());
    return state;
  }
  const auto state = QNx::Make<QNxMatchedVertex>(fragment);
  QNx::Make<QNxVertexId>(fragment, body, entity, state, 0u, nullptr, NamingVersion_LATEST());
  return state;
}

void ConsumeSketch(const UloRef<QNxFeature>& feature, const UloRef<QNxSketch>& sketch) {
  sketch->SetConsumed(feature, sketch->IsShared());
  // Asked after SetConsumed, so that the answer is for a sketch that this feature already
  // consumes.
  if (QNxSketchUtil::ShouldMakeSketchInvisible(sketch))
    YLxDesignViewUtil::SetEntityVisible(sketch, false, YLxDesignViewUtil::E_AllViews);
}

void ReleaseSketch(const UloRef<QNxFeature>& feature, const UloRef<QNxSketch>& sketch) {
  sketch->SetUnconsumed(feature);
  // The feature must have let go first, or it would itself count as a consumer. A sketch that
  // another feature still consumes keeps its visibility.
  if (!sketch->IsConsumed()) YLxDesignViewUtil::SetEntityVisible(sketch, true, YLxDesignViewUtil::E_AllViews);
}

void SetWires(const UloRef<QNxFeature>& feature, const UloRef<QNxInstance>& states, size_t position,
              const UloRef<QNxWireDriver>& driver) {
  const UloRef<QNxWireSet> before = states->State<QNxWireSet>(position);
  // The same driver again changes nothing, so the set, its numbers and the consumed sketches stay
  // as they are.
  if (before && QNxWireDriver::Of(before) == driver) return;
  const UloRef<QNxWireSet> wires = driver ? WireSetOf(driver) : UloRef<QNxWireSet>();
  // Needs the wires of both sets, so it runs before the former set can be deleted below.
  QNxOutlineNumbers::Follow(states, position, WiresOf(before), WiresOf(wires));
  states->SetState(position, wires);
  // Only after SetState has put the new set in place can the former one be without users. A set
  // that has no collector, or that something still uses, is left alone.
  if (before && before->GetCollector() && before->Users().empty()) {
    Ulo::Delete(before->GetCollector());
    Ulo::Delete(before);
  }
  // Gathered as a set, so that a sketch that gives several wires is consumed once. A null driver
  // takes none.
  QNxNodeSet taken;
  if (driver) driver->GetSketches(taken);
  for (const UloRef<QNxNode>& sketch : taken) ConsumeSketch(feature, UloRef<QNxSketch>(sketch));
}

void HideUsed(const UloRef<QNxFeature>& feature, const QNxNodeSet& hiddenBefore) {
  const QNxNodeSet hidden = QNxFeatureUtil::GetHidden(feature);
  if (hidden.empty() && hiddenBefore.empty()) return;
  // Only kinds that hide as preferred depend on the user's preference; the others go on regardless
  // of it.
  if (feature->GetKind()->hides == QNxFeatureKind::kAsPreferred &&
      !SVxUtil::GetPreferences()->GetPartPreferences().consumeInputsInBrowser) {
    return;
  }
  // Only nodes that are newly hidden are touched. If A and B were hidden before and B and C are
  // now, C is hidden here, B keeps what the user has set, and A is shown below unless the part
  // still hides it.
  for (const UloRef<QNxNode>& node : hidden) {
    if (!hiddenBefore.Contains(node) && !IsListedBelowOther(node, feature)) {
      YLxDesignViewUtil::SetEntityVisible(node, false, YLxDesignViewUtil::E_AllViews);
    }
  }
  // Taken over the whole part, because another feature may still hide a node that this one has
  // given up.
  const QNxNodeSet stay = QNxFeatureUtil::GetHidden(QNxFormInWork::Of(feature));
  for (const UloRef<QNxNode>& node : hiddenBefore) {
    if (!stay.Contains(node)) YLxDesignViewUtil::SetEntityVisible(node, true, YLxDesignViewUtil::E_AllViews);
  }
}

void RedrawPart(const UloRef<QNxPart>& part) {
  constexpr uint32_t kBodiesChanged = 6;
  // A part without a node in the scene has nothing to redraw.
  if (auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part)) node->Invalidate(false, kBodiesChanged);
}

void TellBodyManager(const UloRef<QNxFeature>& feature) {
  if (auto* manager = OfProcess<IFxBodyManagerUtil>(HWxGuidForIFxBodyManagerUtil())) manager->FeatureCreated(feature);
}

// Both lists are read here, while the feature still has its old states. Without the interface they
// stay empty.
BodiesBeforeEdit::BodiesBeforeEdit(const UloRef<QNxFeature>& feature) : feature_(feature) {
  if (auto* kinds = OfProcess<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil())) {
    kinds->InputBodies(feature, inputs_);
    kinds->OutputBodies(feature, outputs_);
  }
}

// To be called once the edit is done: it passes the changed feature together with the bodies from
// before.
void BodiesBeforeEdit::TellBodyManager() const {
  if (auto* manager = OfProcess<IFxBodyManagerUtil>(HWxGuidForIFxBodyManagerUtil())) {
    manager->FeatureEdited(feature_, inputs_, outputs_);
  }
}
}  // namespace FeatureVerbs

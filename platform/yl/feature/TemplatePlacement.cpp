/*
 * Puts the features of a template into a part, either below one placed feature (Place) or as plain
 * copies (Paste). Both go through Copy: bodies, entities and places of the part stand in for the
 * formal ones of the template in a node copier, and the content is then copied onto them.
 * Parameters are set after that, since the copier has to know their copies. What was selected is
 * looked up by label through Given. PutOn takes the connecting step as a function, so that the
 * order of the steps around it stays in one place.
 */
#include "yl/feature/TemplatePlacement.h"

#include <algorithm>
#include <unordered_map>

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserOrder.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/YLxLine.h"
#include "yl/feature/CopyMotion.h"
#include "yl/feature/CreateBodyUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/PickList.h"
#include "yl/feature/YLxWorkFeature.h"
#include "zo/entities/Bodies.h"

namespace {
constexpr HWxSource Fail{"yl\\TemplatePlacement"};
constexpr uint32_t kNoTemplate = 0xE04BF218, kNoBody = 0xE04BF219, kNoValue = 0xE04BF21A, kNoEntity = 0xE04BF21B,
                   kNotSelected = 0xE04BF21C, kNotAllowed = 0xE04BF21D;

template <class... Kinds>
bool IsSameKind(const UloRef<QNxNode>& node, const UloRef<QNxNode>& other) {
  // Both nodes must cast to the same one of the kinds: a plane selected for a formal axis gives
  // false.
  return (... || (UloRef<Kinds>(node) && UloRef<Kinds>(other)));
}

// Gives a body to each input that has none: those of its kind that were changed last, in this order. One body stands
// for several inputs only when there are no others.
void ChooseBodies(const UloRef<QNxPart>& part, const QNxNodes& inputs, QNxNodes& bodies) {
  const QNxNodeSet selected(bodies);
  // Bodies that are selected for some input sort first, the others after them by their last
  // change. As the inputs are served from the end of the list, a selected body is used again only
  // when the others run out.
  const auto rank = [&](const UloRef<QNxBody>& body) {
    return std::pair(!selected.Contains(body),
                     body->GetChangers().empty() ? 0 : body->GetChangers().back()->GetChronoId());
  };
  for (const int type : {OWx::eSolid, OWx::eSurface}) {
    std::vector<size_t> open;
    for (size_t i = 0; i < inputs.size(); ++i) {
      if (!bodies[i] && UloRef<QNxBody>(inputs[i])->GetType() == type) open.push_back(i);
    }
    std::vector<UloRef<QNxBody>> known = part->GetBodies();
    // Bodies without a shape are no candidates, nor are those of the other type.
    std::erase_if(known, [type](const auto& body) { return body->GetType() != type || body->IsNull(); });
    std::ranges::stable_sort(known, {}, rank);
    // With five bodies and two open inputs this starts at 3, and they get the last two in their
    // order. With one body and three inputs it starts at 0, and the limit below gives that body to
    // all three. Without bodies the inputs stay null, and StandInBodies reports it.
    size_t next = known.size() - std::min(known.size(), open.size());
    for (const size_t i : open) {
      if (!known.empty()) bodies[i] = known[std::min(next++, known.size() - 1)];
    }
  }
}

WrgMatrix3d MatrixOf(std::vector<double> offset) {
  // Missing numbers become zero: an empty offset moves nothing, and 2 3 shifts without a turn. The
  // third number is the angle about Z. Points are multiplied from the right, so they are turned
  // first and shifted afterwards.
  offset.resize(3);
  return WrgMatrix3d::translation({offset[0], offset[1], 0}) * WrgMatrix3d::rotation(offset[2], {0, 0, 1});
}

TemplatePlacement::OwnParameter OwnIn(const QNxNodeCopier& copier) {
  // The function refers to the copier and must not outlive it.
  return [&copier](const UloRef<QNxNode>& formal) { return UloRef<QNxReal>(copier.CopyOf(formal)); };
}

// Changes the geometry of the node itself, so the caller must hand in one that nothing else relies
// on. A node of another kind stays as it is.
void Shift(const UloRef<QNxNode>& place, const WrgMatrix3d& by) {
  if (const UloRef<QNxPlane> plane(place); plane) {
    plane->SetPlane(WrgPlane(plane->GetPlane()).transformBy(by));
  } else if (const UloRef<QNxLine3> axis(place); axis) {
    axis->SetLine3({by * axis->GetLine3().startPoint(), by * axis->GetLine3().endPoint()});
  } else if (const UloRef<QNxPoint3> point(place); point) {
    point->SetPoint(by * point->GetPoint());
  }
}
}  // namespace

QNxTemplateInputItemList TemplatePlacement::GetInputs() const {
  QNxTemplateInputItemList inputs;
  // The content decides which inputs there are. What the template says about inputs just adds
  // settings to those with the same label, so a setting for an unknown label has no effect here.
  const auto list = template_ ? template_->FindAttribute<QNxTemplateContentAttribute>() : nullptr;
  if (!list) return inputs;
  const auto said = template_->FindAttribute<QNxTemplateInputsAttribute>();
  const auto add = [&](const std::wstring& label, const UloRef<QNxNode>& node) {
    QNxTemplateInputItem& item = inputs.emplace_back(label, node);
    if (const QNxTemplateInputItem* known = said ? said->Find(label) : nullptr; known) item.TakeSettings(*known);
  };
  const QNxFeatureContent content = list->GetContent();
  for (const QNxNodes* nodes : {&content.bodies, &content.places}) {
    for (const UloRef<QNxNode>& node : *nodes) add(node->GetName(), node);
  }
  // An entity has no node, and PassInputs tells it from bodies, places and parameters by that.
  for (const QNxEntityInput& input : content.names.inputs) add(input.label, nullptr);
  for (const UloRef<QNxNode>& parameter : list->GetParameters()) add(parameter->GetName(), parameter);
  inputs.SortByIndex(false);
  return inputs;
}

// The text has its units: the part may have others than the catalog.
std::wstring TemplatePlacement::InitialText(const QNxTemplateInputItem& item) const {
  // A value from the settings comes first, then the equation of the parameter, then its displayed
  // value. An input that is no parameter has the text of its settings or none.
  std::wstring text = item.info ? item.info->GetValue() : std::wstring();
  const UloRef<QNxReal> parameter(item.Node());
  if (!text.empty() || !parameter) return text;
  if (parameter->GetEquation()) return parameter->GetEquation()->GetCompleteText();
  parameter->GetDisplayValue(document_->GetUnitMgr(), text);
  return text;
}

TemplateInputs TemplatePlacement::GetInitial() const {
  TemplateInputs initial;
  for (const QNxTemplateInputItem& item : GetInputs()) {
    // Inputs without a text get no entry, so their absence means that there is nothing to show.
    if (const std::wstring text = InitialText(item); !text.empty()) initial[item.GetLabel()].text = text;
  }
  return initial;
}

void TemplatePlacement::PassInputs(YLxLine& line, std::set<std::wstring> taken, TemplateInputs& inputs) const {
  for (const QNxTemplateInputItem& item : GetInputs()) {
    // A key that is taken gets underscores until it is free: Sketch, then Sketch_, then Sketch__.
    // The set is a copy, so reading and writing agree on the keys as long as the caller passes the
    // same taken ones.
    std::wstring key = item.GetLabel();
    while (!taken.insert(key).second) key += L'_';
    const bool isGiven = inputs.contains(item.GetLabel());
    // An input that is absent is skipped here, because the access below would add an empty entry
    // for it.
    if (line.IsReading() ? !line.Has(key) : !isGiven) continue;
    TemplateInput& input = inputs[item.GetLabel()];
    if (!item.Node()) {
      line(key.c_str(), input.entity);
    } else if (UloRef<QNxReal>(item.Node())) {
      line(key.c_str(), input.text);
    } else {
      line(key.c_str(), input.node);
    }
  }
}

HWxResult TemplatePlacement::ValidateInputs() const {
  // Given uses the template without a check. That holds here, as the list is empty when there is
  // no template.
  for (const QNxTemplateInputItem& item : GetInputs()) {
    const TemplateInput* given = Given(item.GetLabel());
    // A node, an entity or a text counts as a selection, whichever kind the input is.
    const bool isSelected = given && (given->node || !given->entity.IsEmpty() || !given->text.empty());
    if (item.isRequired && !isSelected) return Fail(kNotSelected, 58, item.GetLabel());
  }
  return {};
}

const TemplateInput* TemplatePlacement::Given(const std::wstring& label) const {
  // Looks under the label first, then under the name that the settings have for this input, and
  // last among the kept inputs. The result points into one of the two maps and is null when
  // neither has the input.
  auto given = inputs_.find(label);
  const auto said = template_->FindAttribute<QNxTemplateInputsAttribute>();
  const QNxTemplateInputItem* item = said && given == inputs_.end() ? said->Find(label) : nullptr;
  if (item && item->info) given = inputs_.find(item->info->GetName());
  if (given != inputs_.end()) return &given->second;
  const auto kept = kept_.find(label);
  return kept == kept_.end() ? nullptr : &kept->second;
}

bool TemplatePlacement::IsSelected(const UloRef<QNxNode>& formal) const {
  const TemplateInput* given = Given(formal->GetName());
  return given && given->node;
}

UloRef<QNxNode> TemplatePlacement::InputOf(const UloRef<QNxNode>& formal) const {
  const TemplateInput* given = Given(formal->GetName());
  if (given && given->node) return given->node;
  // Without a selection, the origin geometry of the part with the same name serves, provided that
  // it is of the same kind. A formal plane thus doesn't end up on an axis that happens to share
  // its name.
  const UloRef<QNxNode> same = YLxWorkFeature::FindInOrigin(part_, formal->GetName());
  return same && same->GetMeta() == formal->GetMeta() ? same : nullptr;
}

// The entity is null when nothing is selected for the input.
HWxResult TemplatePlacement::FindGiven(const QNxEntityInput& input, ZOxENTITY& entity) {
  const TemplateInput* given = Given(input.label);
  if (!given || given->entity.IsEmpty()) return {};
  // A copy, because the given input is const and its kind is about to be set.
  _GeomId id = given->entity;
  id.kind = static_cast<std::uint32_t>(input.kind);  // a point alone doesn't tell
  HWX_TRY(Picks::Find(part_, id, {}, entity));
  // Given may have answered from the kept inputs, so the entry is found again by its address. A
  // kept one isn't changed.
  for (auto& [_, set] : inputs_) {
    if (&set == given) set.entity = id;  // a line says where it was found
  }
  return {};
}

void TemplatePlacement::BeginBodies(const QNxFeatureContent& content, QNxNodeCopier& copier) {
  const UloRef<QNxFragment> fragment = part_->GetFragment();
  bool isFirst = true, isNew;
  for (const UloRef<QNxNode>& formal : content.made) {
    const int type = UloRef<QNxBody>(formal)->GetType();
    // The first solid takes the body that GetNewSolidBody gives, further solids and surfaces get
    // empty bodies of their own. The exchange runs for solids alone, so a surface that comes
    // earlier doesn't use up the turn.
    const bool takesStored = type == OWx::eSolid && std::exchange(isFirst, false);
    const UloRef<QNxBody> body = takesStored ? CreateBodyUtil::GetNewSolidBody(part_, isNew)
                                             : QNx::Make<QNxBody>(fragment, ZOxBODY(), type, true, true, false);
    CreateBodyUtil::GetBodyNode(part_, body);
    copier.StandIn(formal, body);
  }
  for (const UloRef<QNxNode>& formal : content.brought) {
    copier.StandIn(formal, QNxTemplateUtil::BringShape(fragment, UloRef<QNxBody>(formal)));
  }
}

HWxResult TemplatePlacement::StandInBodies(const QNxFeatureContent& content, const std::vector<ZOxENTITY>& given,
                                           QNxNodeCopier& copier) {
  QNxNodes bodies;
  for (const UloRef<QNxNode>& formal : content.bodies) {
    const TemplateInput* selected = Given(formal->GetName());
    UloRef<QNxNode>& body = bodies.emplace_back(selected ? selected->node : nullptr);
    // The entities run parallel to the inputs of the content. One that lies on this formal body
    // overrules the selected body, and of several the last counts.
    for (size_t i = 0; i < given.size(); ++i) {  // a selected face or edge tells its body, too
      if (given[i] && content.names.inputs[i].body == formal) body = part_->GetBody(given[i]);
    }
  }
  ChooseBodies(part_, content.bodies, bodies);
  for (size_t i = 0; i < bodies.size(); ++i) {
    // Catches an input for which no body was found as well as a selection that is no body or
    // belongs to another fragment.
    if (!UloRef<QNxBody>(bodies[i]) || bodies[i]->GetFragment() != part_->GetFragment()) return Fail(kNoBody, 81);
    copier.StandIn(content.bodies[i], bodies[i]);
  }
  return {};
}

HWxResult TemplatePlacement::StandInPlaces(const QNxFeatureContent& content, CopyMotion& motion,
                                           QNxNodeCopier& copier) {
  const UloRef<QNxFragment> fragment = part_->GetFragment();
  for (const UloRef<QNxNode>& formal : content.places) {
    // Selected places come first, because they are added to the motion, and the second loop asks
    // the motion where the remaining places go.
    if (!IsSelected(formal)) continue;
    const UloRef<QNxNode> place = InputOf(formal);
    if (place->GetFragment() != fragment || !IsSameKind<QNxPlane, QNxLine3, QNxPoint3>(place, formal)) {
      return Fail(kNoEntity, 86, formal->GetName());
    }
    copier.StandIn(formal, place);
    motion.AddPlane(formal, place);
  }
  for (const UloRef<QNxNode>& formal : content.places) {
    if (IsSelected(formal)) continue;
    std::optional<WrgMatrix3d> moves;
    HWX_TRY(motion.OfPlace(formal, moves));
    // A place that doesn't move may use the part's own origin geometry. One that moves gets a new
    // node instead: Shift changes what it is given and would otherwise move the origin of the
    // part.
    const bool stays = !moves || moves->isEqualTo({});
    UloRef<QNxNode> place = stays ? InputOf(formal) : nullptr;
    if (!place) place = QNxTemplateUtil::MakeLike(fragment, formal);
    if (!stays) Shift(place, *moves);
    copier.StandIn(formal, place);
  }
  return {};
}

HWxResult TemplatePlacement::Copy(const QNxFeatureContent& content, QNxNodeCopier& copier,
                                  std::vector<ZOxENTITY>& entities) {
  BeginBodies(content, copier);
  return PutOn(content, copier, entities, [&] { return content.Copy(copier); });
}

HWxResult TemplatePlacement::PutOn(const QNxFeatureContent& content, QNxNodeCopier& copier,
                                   std::vector<ZOxENTITY>& entities, const std::function<HWxResult()>& connect) {
  const std::vector<QNxEntityInput>& inputs = content.names.inputs;
  // The list must come in empty: it gets one slot for each input, and the steps below use the same
  // index for both. A slot stays null when nothing is selected.
  for (const QNxEntityInput& input : inputs) HWX_TRY(FindGiven(input, entities.emplace_back()));
  HWX_TRY(StandInBodies(content, entities, copier));
  for (size_t i = 0; i < inputs.size(); ++i) {
    // This search needs the bodies from the step before. It looks for a similar entity on the body
    // that stands in for the input's own, and the placement fails when there is none.
    const UloRef<QNxBody> body(copier.CopyOf(inputs[i].body));
    if (!entities[i]) entities[i] = inputs[i].FindLike(body ? body->GetModelerBody() : ZOxBODY());
    if (!entities[i]) return Fail(kNoEntity, 98, inputs[i].label);
  }
  CopyMotion motion(content, entities, MatrixOf(offset_));
  HWX_TRY(StandInPlaces(content, motion, copier));
  HWX_TRY(connect());
  std::vector<zox::EntityName> ids;
  for (const ZOxENTITY& entity : entities) ids.push_back(entity.Name());
  content.names.NameCopies(copier, ids);
  motion.PlaceSketches(copier);
  KeepCopies(content, copier);
  return {};
}

// The inputs in their order
void TemplatePlacement::SetStates(const QNxFeatureContent& content, const QNxNodeCopier& copier,
                                  const std::vector<ZOxENTITY>& entities, const UloRef<QNxFeature>& placed) {
  // The position is what identifies a state. With two bodies and one place, the place is state 2
  // and the parameters start at 3, followed by the entities.
  QNxNodes states;
  for (const UloRef<QNxNode>& formal : content.bodies) {
    states.push_back(FeatureVerbs::NameBody(placed, UloRef<QNxBody>(copier.CopyOf(formal))));
  }
  for (const UloRef<QNxNode>& formal : content.places) states.push_back(copier.CopyOf(formal));
  for (const UloRef<QNxNode>& formal : content.Parameters()) states.push_back(copier.CopyOf(formal));
  for (const ZOxENTITY& entity : entities) states.push_back(FeatureVerbs::NameEntity(placed, entity));
  // There may be thousands: the list grows only once.
  if (!states.empty() && !placed->State<QNxNode>(states.size() - 1)) placed->SetNullState(states.size() - 1);
  for (size_t i = 0; i < states.size(); ++i) {
    const auto before = placed->State<QNxNode>(i);
    placed->SetState(i, UloRef<QNxState>(states[i]));
    // The old node is cut off from the feature after the new one is in. When both are the same, it
    // has to stay connected.
    if (before && before != states[i]) QNxFeatureUtil::DisconnectNodes(before, QNxNodeSet{placed});
  }
}

// The author knows the parameters by their names in the template; in a part they may be called otherwise.
std::wstring TemplatePlacement::InOwnNames(const std::wstring& text, const QNxNodes& formal, const OwnParameter& own) {
  std::wstring renamed;
  size_t at = 0;
  // Goes by tokens, so that d1 isn't found inside d10. If d1 is called d7 in the part and d10 is
  // no formal parameter, d1*2 + d10 becomes d7*2 + d10. What lies between the replaced names is
  // copied as it stands, and the rest follows at the end.
  for (const auto& token : QNxUnitEquationParser::Tokenizer(text)) {
    const std::wstring name = text.substr(token.begin, token.end - token.begin);
    const auto parameter = std::ranges::find(formal, name, [](const auto& node) { return node->GetName(); });
    const UloRef<QNxReal> real = parameter == formal.end() ? nullptr : own(*parameter);
    if (!real) continue;
    renamed.append(text, at, token.begin - at).append(real->GetName());
    at = token.end;
  }
  return renamed.append(text, at);
}

// own(parameter) is that of the placed features.
HWxResult TemplatePlacement::SetParameters(const QNxNodes& formal, const OwnParameter& own, bool onlySet) {
  const QNxUnitContext context(document_->GetUnitMgr());
  const auto said = template_->FindAttribute<QNxTemplateInputsAttribute>();
  for (const UloRef<QNxNode>& parameter : formal) {
    const std::wstring& label = parameter->GetName();
    const QNxTemplateInputItem* item = said ? said->Find(label) : nullptr;
    const TemplateInput* given = Given(label);
    // With onlySet, a parameter that nothing was given for keeps its value and isn't checked
    // against its limits either.
    if (onlySet && !given) continue;
    const UloRef<QNxReal> real = own(parameter);
    if (!real) continue;
    QNxTemplateInputItem shown(label, parameter);
    if (item) shown.TakeSettings(*item);
    // A dialog may hand back what it has shown, in which the names are those of the template.
    const bool isGiven = given && (onlySet || given->text != InitialText(shown));
    std::optional<QNxInputNodeAttrInfo>& info = shown.info;
    // Comes after the comparison above, which needs the names of the template, and before the
    // value and the limits are used below, which need those of the part.
    if (info) info->Rename([&](const std::wstring& text) { return InOwnNames(text, formal, own); });
    // A changed text wins, then the value of the settings. With neither, the text is empty and the
    // parameter keeps the value that it has.
    const std::wstring text = isGiven ? given->text : info ? info->GetValue() : std::wstring();
    if (!text.empty()) {
      const QNxUnitComplex unit = real->GetUnitType().InstanceAllDefaults(context.System());
      UloRef<QNxEquation> equation;
      if (!QNxUnitUtil::EditRealAndEqn(text, context, part_->GetFragment(), unit, real, equation)) {
        return Fail(kNoValue, 103, label, text);
      }
    }
    // Asked even when no text was set, so a value that came along with the copy has to be allowed,
    // too.
    if (info && !info->Allows(real, context)) return Fail(kNotAllowed, 106, label, text);
  }
  return {};
}

void TemplatePlacement::AddRows(const QNxFeatureContent& content, const QNxNodeCopier& copier,
                                const UloRef<QNxFeature>& placed) {
  const auto where = placed ? QNxBrowserUtil::eLastChild : QNxBrowserUtil::eAfter;
  const auto show = [&](const UloRef<QNxNode>& node) {
    if (placed) QNxBrowserOrder::PlaceBefore(node, nullptr);
    part_->MakeBrowserVisible(node, placed, nullptr, where);
  };
  std::unordered_map<UloRef<QNxFeature>, std::vector<UloRef<QNxSketch>>> sketchesOf;  // they forget it on the way
  for (const UloRef<QNxNode>& source : content.features) {
    const UloRef<QNxFeature> feature(copier.CopyOf(source));
    // Gathered for all the features before the next loop starts, because that loop takes sketches
    // away from every user, including features whose turn is yet to come.
    if (feature) feature->GetSketches(sketchesOf[feature]);
  }
  std::unordered_map<UloRef<QNxSketch>, UloRef<QNxFeature>> firstUsers;
  for (const UloRef<QNxNode>& source : content.features) {
    const UloRef<QNxNode> copy = copier.CopyOf(source);
    const UloRef<QNxFeature> feature(copy);
    if (!feature) {  // work geometry
      show(copy);
      copy->DependOn(placed);
      continue;
    }
    const std::vector<UloRef<QNxSketch>>& sketches = sketchesOf[feature];
    for (const UloRef<QNxSketch>& sketch : sketches) {
      // A sketch is freed and shown once, with the first feature that uses it. The features then
      // consume it one by one below, so its users are built up again in the order of the new rows.
      if (!firstUsers.emplace(sketch, feature).second) continue;
      QNxNodes users;
      sketch->GetFeatures(users);
      for (const UloRef<QNxNode>& user : users) sketch->SetUnconsumed(user);
      sketch->MarkNotShared();
      show(sketch);
    }
    show(feature);
    for (const UloRef<QNxSketch>& sketch : sketches) FeatureVerbs::ConsumeSketch(feature, sketch);
    feature->DependOn(placed);
    FeatureVerbs::TellBodyManager(feature);
  }
  // One that several features share may lie on a face of the catalog feature, so it stays below that.
  for (const auto& [sketch, feature] : firstUsers) {
    // Sharing can be judged only now, when the features have taken their sketches again. Pasted
    // features have no row above them, so there is nothing to move.
    if (!placed || !sketch->IsShared()) continue;
    QNxBrowserOrder::PlaceBefore(sketch, feature);
    part_->MakeBrowserVisible(sketch, placed, feature, QNxBrowserUtil::eBefore);
  }
}

HWxResult TemplatePlacement::Place(UloRef<QNxFeature>& placed) {
  UloRef<QNxComplexTemplate> there;
  // The template is brought into the segment of the part first. The content, the parameters and
  // the copier below must come from this one, or the copier would be asked for nodes of another
  // fragment.
  HWX_TRY(QNxTemplateUtil::BringInto(template_, Ulo::SegmentOf(part_), there));
  const auto list = there->FindAttribute<QNxTemplateContentAttribute>();
  if (!list) return Fail(kNoTemplate, 137);
  const QNxFeatureContent content = list->GetContent();
  const UloRef<QNxFragment> fragment = part_->GetFragment();

  const auto made = QNx::Make<QNxFeature>(fragment, there, -2);
  placed = made;  // also when its features find no place
  const std::wstring label = fragment->NewLabel(template_->GetName());
  QNxBrowserUtil::MakeBrowserVisible(made, nullptr, label, nullptr, QNxBrowserUtil::eAfter);
  // Taken after the placed feature has been made, so that it doesn't count itself. Nodes made from
  // here on are recorded as belonging to it at the end.
  const uint32_t firstNew = fragment->GetNextNodeId();
  QNxNodeCopier copier(there->GetFragment(), fragment);
  std::vector<ZOxENTITY> entities;
  HWX_TRY(Copy(content, copier, entities));
  HWX_TRY(SetParameters(list->GetParameters(), OwnIn(copier)));
  SetStates(content, copier, entities, made);
  // Needs the parameters of the copies, so it follows Copy and SetParameters.
  HWX_TRY(SetDepth(content, OwnIn(copier), made));
  Note(content, made);
  AddRows(content, copier, made);
  // Comes after the steps that make nodes for the placement, since it records those that exist at
  // this moment.
  Ulo::New<QNxPlacedNodesAttribute>(Ulo::SegmentOf(made), made, fragment->GetNodesFrom(firstNew));
  return part_->UpdateComponent(false, nullptr);
}

HWxResult TemplatePlacement::Paste(QNxNodes& pasted) {
  const auto list = template_ ? template_->FindAttribute<QNxTemplateContentAttribute>() : nullptr;
  if (!list) return Fail(kNoTemplate, 183);
  const QNxFeatureContent content = list->GetContent();
  // Copies straight from the fragment of the template, as no placed feature will refer to it. For
  // the same reason there are no states to set, and the rows get no parent.
  QNxNodeCopier copier(template_->GetFragment(), part_->GetFragment());
  std::vector<ZOxENTITY> entities;
  HWX_TRY(Copy(content, copier, entities));
  HWX_TRY(SetParameters(list->GetParameters(), OwnIn(copier)));
  AddRows(content, copier, nullptr);
  HWX_TRY(part_->UpdateComponent(false, nullptr));
  // The caller gets the copies in the order of the content, and only when the update has
  // succeeded. After a failure the list is as it came in.
  for (const UloRef<QNxNode>& feature : content.features) pasted.push_back(copier.CopyOf(feature));
  return {};
}

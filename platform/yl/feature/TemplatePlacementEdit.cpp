/*
 * Edits a template feature that is already placed, without making its copies anew. Edit writes the
 * parameter values, drops the inputs that change nothing, lets Move reconnect the existing copies
 * when a body, work geometry, face, edge or offset differs, and then updates the part. All of this
 * rests on two orders: the states of the placed feature are read by position, and the copies that
 * Note stores are paired with the template's objects by index. Move rolls the part back before
 * KeepInputs looks up faces, so inputs that weren't given are taken as they are at that step.
 */
#include <algorithm>
#include <list>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/compute/HWxHospital.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxMatched.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/FootEdges.h"
#include "yl/feature/TemplatePlacement.h"

namespace {
constexpr HWxSource Fail{"yl\\TemplatePlacementEdit"};
constexpr uint32_t kNoTemplate = 0xE04BF218, kCannotMove = 0xE04BF2B1, kNeedsFeature = 0xE04BF2B2,
                   kNotThereYet = 0xE04BF2B3;

// Objects of the template that have a copy in the part. The copies have the same order.
std::vector<UloRef<UloIDed>> SourcesOf(const QNxFeatureContent& content) {
  // The order is objects, then made bodies, then brought ones. KeepCopies stores the copies in
  // this order and Move pairs them by index, so a change here would mismatch the features that are
  // already placed.
  std::vector<UloRef<UloIDed>> sources = content.objects;
  for (const QNxNodes* bodies : {&content.made, &content.brought}) {
    sources.insert(sources.end(), bodies->begin(), bodies->end());
  }
  return sources;
}

// The states of a placed feature: bodies, work geometry, parameters, and what stands for faces and edges
struct Places {
  // With 1 body, 2 places and 3 parameters, the parameters start at state 3 and the entities at 6;
  // with 2 face inputs the depth of a punch follows at 8. The second start is computed from the
  // first, so the fields must stay declared in this order.
  explicit Places(const QNxFeatureContent& content)
      : parameters(content.bodies.size() + content.places.size()), entities(parameters + content.Parameters().size()) {}
  size_t parameters, entities;
};

// Translates a parameter of the template to that of the placed feature by its position in the
// content's list. The lambda holds its own copies of the list and the start, so it may outlive the
// content. Only parameters of the same content may be asked for.
TemplatePlacement::OwnParameter OwnOf(const UloRef<QNxFeature>& placed, const QNxFeatureContent& content) {
  return [placed, formal = content.Parameters(), first = Places(content).parameters](const UloRef<QNxNode>& parameter) {
    const auto at = std::ranges::find(formal, parameter) - formal.begin();
    return placed->State<QNxReal>(first + static_cast<size_t>(at));
  };
}

// Null when the feature has no matched entity in that state, so callers must check. The index
// counts within names.inputs, not within all states.
UloRef<QNxBrepId> RecordOf(const UloRef<QNxFeature>& placed, const QNxFeatureContent& content, size_t entity) {
  const auto state = placed->State<QNxMatchedEntity>(Places(content).entities + entity);
  return state ? state->GetId() : nullptr;
}

// Nodes that fail from now on count as newly sick.
void ExpectHealth(const UloRef<QNxNode>& node) {
  // Null is allowed because Move passes all copies, also those that aren't nodes. Healthy nodes
  // are left alone and so aren't marked as edited here.
  if (!node || node->IsHealthy()) return;
  HWxHospital::DischargePatient(node);
  node->SetHealthy();
  node->MarkEdited(true);
}
}  // namespace

void TemplatePlacement::KeepCopies(const QNxFeatureContent& content, const QNxNodeCopier& copier) {
  copies_.clear();
  for (const UloRef<UloIDed>& source : SourcesOf(content)) copies_.push_back(copier.CopyOf(source));
}

// Takes copies_ as it stands, so it must already hold the copies of this content: when the stored
// count differs from that of the sources, a later Move refuses.
void TemplatePlacement::Note(const QNxFeatureContent& content, const UloRef<QNxFeature>& placed) const {
  std::vector<std::wstring> selected;
  for (const UloRef<QNxNode>& formal : content.places) {
    if (IsSelected(formal)) selected.push_back(formal->GetName());
  }
  // The earlier record is deleted first, so that FindAttribute can't come upon outdated copies,
  // selections or offsets.
  if (const auto before = placed->FindAttribute<QNxPlacementAttribute>(); before) Ulo::Delete(before);
  Ulo::New<QNxPlacementAttribute>(Ulo::SegmentOf(placed), placed, copies_, selected, offset_);
}

HWxResult TemplatePlacement::TakeValues(const UloRef<QNxFeature>& placed) {
  const auto list = template_ ? template_->FindAttribute<QNxTemplateContentAttribute>() : nullptr;
  if (!list) return Fail(kNoTemplate, 176);
  const QNxFeatureContent content = list->GetContent();
  // The parameters come before the depth, whose text may refer to them by their own names.
  HWX_TRY(SetParameters(content.Parameters(), OwnOf(placed, content)));
  return SetDepth(content, OwnOf(placed, content), placed);
}

// A punch has its depth behind its other states.
HWxResult TemplatePlacement::SetDepth(const QNxFeatureContent& content, const OwnParameter& own,
                                      const UloRef<QNxFeature>& placed) {
  // One past the last entity state. With entities from 6 and 2 inputs this is 8.
  const size_t position = Places(content).entities + content.names.inputs.size();
  auto depth = placed->State<QNxReal>(position);
  if (content.punch.isPunch && !content.punch.depth.empty()) {
    const std::wstring text = InOwnNames(content.punch.depth, content.Parameters(), own);
    HWX_TRY(FeatureVerbs::SetParameter(document_, part_->GetFragment(), text, QNxUnitMeter(), depth));
    placed->SetState(position, depth);
  } else if (depth) {
    // The template has no depth for a punch but the feature still does: the state is emptied
    // before the node is disconnected from the feature.
    placed->SetNullState(position);
    QNxFeatureUtil::DisconnectNodes(depth, QNxNodeSet{placed});
  }
  return {};
}

TemplateInputs TemplatePlacement::InputsOf(const UloRef<QNxFeature>& placed) const {
  TemplateInputs inputs;
  const auto list = template_ ? template_->FindAttribute<QNxTemplateContentAttribute>() : nullptr;
  if (!list) return inputs;
  const QNxFeatureContent content = list->GetContent();
  const auto how = placed->FindAttribute<QNxPlacementAttribute>();
  // Without a placement record no work geometry counts as selected, and the result leaves out all
  // of it.
  const std::vector<std::wstring> selected = how ? how->GetSelected() : std::vector<std::wstring>();
  for (size_t i = 0; i < content.bodies.size(); ++i) inputs[content.bodies[i]->GetName()].node = placed->Body(i);
  for (size_t i = 0; i < content.places.size(); ++i) {
    const std::wstring& label = content.places[i]->GetName();
    if (std::ranges::find(selected, label) == selected.end()) continue;  // it moves with the features
    inputs[label].node = placed->State<QNxNode>(content.bodies.size() + i);
  }
  const OwnParameter own = OwnOf(placed, content);
  for (const UloRef<QNxNode>& formal : content.Parameters()) {
    const UloRef<QNxReal> parameter = own(formal);
    // A parameter that the feature lacks gets no entry, since the map is indexed only after this
    // check.
    if (parameter) parameter->GetDisplayValue(document_->GetUnitMgr(), inputs[formal->GetName()].text);
  }
  for (size_t i = 0; i < content.names.inputs.size(); ++i) {
    const UloRef<QNxBrepId> record = RecordOf(placed, content, i);
    if (record) inputs[content.names.inputs[i].label].entity = zox::NameOf(record->GetNamed().front());
  }
  return inputs;
}

HWxResult TemplatePlacement::Edit(const UloRef<QNxFeature>& placed) {
  const auto list = template_ ? template_->FindAttribute<QNxTemplateContentAttribute>() : nullptr;
  if (!list) return Fail(kNoTemplate, 181);
  const QNxFeatureContent content = list->GetContent();
  // The last argument limits this to parameters that were set; TakeValues leaves it out to write
  // the initial values.
  HWX_TRY(SetParameters(content.Parameters(), OwnOf(placed, content), true));
  const TemplateInputs now = InputsOf(placed);
  // Inputs that name what the feature already stands on are removed from inputs_ itself, so
  // choosing the same face again causes no move. An input with text stays, but text alone doesn't
  // count as a move below.
  std::erase_if(inputs_, [&now](const auto& input) {
    const auto known = now.find(input.first);
    return input.second.text.empty() && known != now.end() && known->second.node == input.second.node &&
           known->second.entity == input.second.entity;
  });
  const auto how = placed->FindAttribute<QNxPlacementAttribute>();
  const bool moves = std::ranges::any_of(
      inputs_, [](const auto& input) { return input.second.node || !input.second.entity.IsEmpty(); });
  // An empty offset means that none was set, not zero. An offset equal to the stored one needs no
  // move, whereas any offset counts as new when there is no placement record.
  if (moves || (!offset_.empty() && (!how || how->GetOffset() != offset_))) HWX_TRY(Move(placed, content));
  QNxSpoiltNodes spoilt(part_);
  // Runs even without a move, because changed parameter values take effect only with an update.
  const HWxResult updated = part_->UpdateComponent(false, nullptr);
  if (!updated.IsOk()) spoilt.TellWhoRefuses();
  return updated;
}

// What a placed feature stands on at the present step, but for the faces and edges of a body that another one replaces.
HWxResult TemplatePlacement::KeepInputs(const UloRef<QNxFeature>& placed, const QNxFeatureContent& content) {
  // Collects the template bodies that get another body, either selected directly or implied by a
  // given face or edge that lies elsewhere.
  QNxNodeSet replaced;
  for (const UloRef<QNxNode>& formal : content.bodies) {
    if (IsSelected(formal)) replaced.Add(formal);
  }
  for (size_t i = 0; i < content.names.inputs.size(); ++i) {
    const QNxEntityInput& input = content.names.inputs[i];
    const UloRef<QNxBrepId> record = RecordOf(placed, content, i);
    ZOxENTITY given;
    HWxResultMessageParent search;
    if (!FindGiven(input, given).IsOk()) {
      // The messages of the failed search are dropped in favour of one that names the input.
      search.AbortMessages();
      return Fail(kNotThereYet, 231, input.label);
    }
    // An input that wasn't given leaves the entity null and replaces nothing. A face on the same
    // body as before doesn't either, so the other faces of that body are kept.
    if (given && (!record || part_->GetBody(given) != record->GetBody())) replaced.Add(input.body);
  }
  TemplateInputs now = InputsOf(placed);
  for (size_t i = 0; i < content.names.inputs.size(); ++i) {
    const QNxEntityInput& input = content.names.inputs[i];
    const UloRef<QNxBrepId> record = RecordOf(placed, content, i);
    // When two face inputs share a body and only the first is given, on another body, both labels
    // go: the second must not stay on the old body. Records whose entity doesn't exist at this
    // step go as well.
    if (replaced.Contains(input.body) || !record || !record->GetEntity()) now.erase(input.label);
  }
  kept_ = std::move(now);
  return {};
}

// Nodes that need the feature can't serve it.
HWxResult TemplatePlacement::CheckPlaces(const UloRef<QNxFeature>& placed, const QNxFeatureContent& content) const {
  for (const UloRef<QNxNode>& formal : content.places) {
    const TemplateInput* given = Given(formal->GetName());
    QNxNodeSet needed;
    if (given && given->node) HWX_TRY(placed->GetFragment()->GetAllDependencies({given->node}, needed));
    // The set stays empty unless a node was given, so the node can be read here.
    if (needed.Contains(placed)) return Fail(kNeedsFeature, 199, given->node->GetBrowserLabel());
  }
  return {};
}

// The copies stay what they are, so that later features find their faces. They follow other bodies and work geometry,
// get names that begin with other faces, and their sketches other places.
HWxResult TemplatePlacement::Move(const UloRef<QNxFeature>& placed, const QNxFeatureContent& content) {
  const UloRef<QNxFragment> fragment = part_->GetFragment();
  const auto how = placed->FindAttribute<QNxPlacementAttribute>();
  const std::vector<UloRef<UloIDed>> sources = SourcesOf(content),
                                     copies = how ? how->GetCopies() : std::vector<UloRef<UloIDed>>();
  // Pairing by index needs equal counts. This and CheckPlaces come before the rollback, so a
  // refusal here leaves the part as it was.
  if (copies.size() != sources.size()) return Fail(kCannotMove, 194, placed->GetBrowserLabel());
  HWX_TRY(CheckPlaces(placed, content));

  QNxNodeCopier copier(template_->GetFragment(), fragment);
  std::list<FeatureVerbs::BodiesBeforeEdit> before;
  for (size_t i = 0; i < sources.size(); ++i) {
    // Tells the copier about the existing copies, so that it resolves template objects to them.
    copier.Know(sources[i], copies[i]);
    if (const UloRef<QNxFeature> feature(copies[i]); feature) before.emplace_back(feature);
  }
  const FootEdges feet(copies);
  HWX_TRY(part_->Rollback(placed, true));
  // An offset that wasn't set stays that of the last placement, and Note stores it again.
  if (offset_.empty()) offset_ = how->GetOffset();
  HWX_TRY(KeepInputs(placed, content));

  // Read before PutOn makes nodes: if the next id is 240, nodes from 240 on are those that this
  // move added, and the feature takes them as its own at the end.
  const uint32_t firstNew = fragment->GetNextNodeId();
  std::vector<std::pair<UloRef<QNxNode>, UloRef<QNxNode>>> changes;
  // Notes a pair only where the feature had a node and now gets a different one.
  const auto follow = [&](const UloRef<QNxNode>& formal, const UloRef<QNxNode>& old) {
    const UloRef<QNxNode> now = copier.CopyOf(formal);
    if (old && old != now) changes.emplace_back(old, now);
  };
  std::vector<ZOxENTITY> entities;
  HWX_TRY(PutOn(content, copier, entities, [&] {
    for (size_t i = 0; i < content.bodies.size(); ++i) follow(content.bodies[i], placed->Body(i));
    for (size_t i = 0; i < content.places.size(); ++i) {
      follow(content.places[i], placed->State<QNxNode>(content.bodies.size() + i));
    }
    QNxNodeCopier::Redirect(copies, changes);
    return HWxResult();
  }));
  FootEdges::Faces faces;
  for (size_t i = 0; i < entities.size(); ++i) {
    const UloRef<QNxBrepId> record = RecordOf(placed, content, i);
    // Maps the old name to the new one only when both lie on the same body.
    if (record && record->GetBody() == part_->GetBody(entities[i])) faces[record->GetName()] = entities[i].Name();
  }
  feet.Follow(faces);
  SetStates(content, copier, entities, placed);
  Note(content, placed);
  const auto own = placed->FindAttribute<QNxPlacedNodesAttribute>();
  for (const auto& [old, now] : changes) {
    const bool isOwn = std::ranges::find(own->GetNodes(), old) != own->GetNodes().end();
    // Only nodes that the feature owns and nobody uses any more are deleted; bodies and work
    // geometry of the part itself stay. This has to wait until the copies and the states have
    // their new nodes.
    if (isOwn && old->Users().empty()) Ulo::Delete(old);
  }
  own->Add(fragment->GetNodesFrom(firstNew));
  for (const UloRef<UloIDed>& copy : copies) ExpectHealth(UloRef<QNxNode>(copy));
  for (const FeatureVerbs::BodiesBeforeEdit& bodies : before) bodies.TellBodyManager();
  return {};
}

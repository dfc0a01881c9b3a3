#include "qn/feature/QNxExtraction.h"

#include <algorithm>
#include <unordered_map>

#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxWireDriver.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitUtil.h"
#include "ulo/UloStream.h"
#include "zo/entities/Bodies.h"

ULO_REGISTER(QNxTemplateContentAttribute)
ULO_REGISTER(QNxPlacedNodesAttribute)
ULO_REGISTER(QNxPlacementAttribute)

namespace {
constexpr HWxSource Fail{"qn\\QNxExtraction"};
// kNothing reports that no feature was chosen, kNeedsFeature that a chosen one depends on a
// feature left out, and kNoTemplate that the source is null or has no content attribute.
constexpr uint32_t kNothing = 0xE04BF215, kNeedsFeature = 0xE04BF216, kNoTemplate = 0xE04BF218;

bool Contains(const QNxNodes& nodes, const UloRef<QNxNode>& node) {
  return std::ranges::find(nodes, node) != nodes.end();
}

// Whether a node is work geometry, and not a part of a sketch.
bool IsPlace(const UloRef<QNxNode>& node) {
  const UloRef<QNxGeometry3> geometry(node);
  // Base and UCS geometry counts too, so a feature built on an origin plane gets that plane as a
  // place.
  return geometry && (geometry->IsWorkGeometry() || geometry->IsBaseOrUCSGeometry()) && !geometry->GetSketch3d();
}

// The features of which a placed catalog feature or a client feature consists
QNxNodes PartsOf(const UloRef<QNxNode>& node) {
  // A collector is asked first, then the attribute of a placed feature. A null or ordinary node
  // gives an empty list, which callers take to mean that it is a single feature.
  if (const UloRef<QNxBrowserCollector> collector(node); collector) return collector->GetChildren();
  const auto placed = node ? node->FindAttribute<QNxPlacedNodesAttribute>() : nullptr;
  return placed ? placed->GetNodes() : QNxNodes();
}

// Collects all that the features refer to, as far as bodies and work geometry.
HWxResult Follow(QNxFeatureContent& content, QNxNodes& bodies) {
  // The list serves as queue and result at once: it starts with the features and grows while it is
  // walked. The set keeps an object that is reached twice, or in a circle, from being queued
  // again.
  QNxNodeCopier::Objects reached(content.features.begin(), content.features.end());
  std::unordered_set<UloRef<UloIDed>> seen(reached.begin(), reached.end());
  for (size_t at = 0; at < reached.size(); ++at) {
    // Held by value, since push_back below may move the elements of the list.
    const UloRef<UloIDed> object = reached[at];
    const UloRef<QNxNode> node(object);
    if (UloRef<QNxFeature>(node) && !Contains(content.features, node)) {
      if (!PartsOf(node).empty()) continue;  // what it consists of depends on it
      return Fail(kNeedsFeature, 51, node->GetBrowserLabel());
    }
    if (UloRef<QNxBody>(node)) {
      bodies.push_back(node);
    } else if (IsPlace(node) && !Contains(content.features, node)) {
      content.places.push_back(node);
    } else {
      content.objects.push_back(object);
      const bool isRecord = static_cast<bool>(UloRef<QNxBrepId>(node));
      for (const UloRef<UloIDed>& ref : QNxNodeCopier::ReferencesOf(object)) {
        // An entity made by another feature is an input.
        if (isRecord && UloRef<QNxFeature>(ref) && !Contains(content.features, UloRef<QNxNode>(ref))) continue;
        if (seen.insert(ref).second) reached.push_back(ref);
      }
    }
  }
  return {};
}

std::wstring LabelOf(const UloRef<QNxNode>& node) {
  return node->GetName().empty() ? node->GetBrowserLabel() : node->GetName();
}

HWxResult MakeTemplate(const QNxFeatureContent& source, const std::wstring& name, const HWxGUID& guid,
                       UloSegment* segment, UloRef<QNxComplexTemplate>& made) {
  // Checked before anything is made, and needed because the copier takes its source fragment from
  // the first feature.
  if (source.features.empty()) return Fail(kNothing, 91);
  made = UloRef<QNxComplexTemplate>(Ulo::New<QNxComplexTemplate>(segment, guid, name));
  made->SetTemplateFlag(QNxTemplate::kCatalogFeature);
  const UloRef<QNxFragment> fragment = made->GetFragment();
  QNxNodeCopier copier(source.features.front()->GetFragment(), fragment);
  // Makes a replacement for each node and registers it, so that copied objects refer to it instead
  // of the original. A node for which none can be made is left out of the list.
  const auto standIn = [&](const QNxNodes& nodes, auto make) {
    QNxNodes copies;
    for (const UloRef<QNxNode>& node : nodes) {
      const UloRef<QNxNode> copy = make(node);
      if (!copy) continue;
      copy->SetName(LabelOf(node));
      copier.StandIn(node, copy);
      copies.push_back(copy);
    }
    return copies;
  };
  // Made bodies get their shape from the copied features, and input bodies from where the template
  // is used, so both begin without one.
  const auto empty = [&](const UloRef<QNxNode>& node) -> UloRef<QNxNode> {
    return QNx::Make<QNxBody>(fragment, ZOxBODY(), UloRef<QNxBody>(node)->GetType(), true, false, false);
  };
  // A brought body has no feature among the chosen ones that would build it, so its shape is
  // copied along.
  const auto filled = [&](const UloRef<QNxNode>& node) -> UloRef<QNxNode> {
    return QNxTemplateUtil::BringShape(fragment, UloRef<QNxBody>(node));
  };
  const QNxNodes begun = standIn(source.made, empty), brought = standIn(source.brought, filled),
                 bodies = standIn(source.bodies, empty), places = standIn(source.places, [&](const auto&place) {
                                                           return QNxTemplateUtil::MakeLike(fragment, place);
                                                         });
  HWX_TRY(source.Copy(copier));
  QNxNodes features, parameters;
  for (const UloRef<QNxNode>& feature : source.features) features.push_back(copier.CopyOf(feature));
  for (const UloRef<QNxNode>& parameter : source.Parameters()) parameters.push_back(copier.CopyOf(parameter));
  // GetContent reads these lists by position, 0 for the features up to 4 for the places, so the
  // order has to match there.
  Ulo::New<QNxTemplateContentAttribute>(segment, made, features, begun, brought, bodies, places, parameters);
  Ulo::New<QNxTemplateNamesAttribute>(segment, made, source.names.CopyWith(copier));
  if (const QNxPunchSettings& punch = source.punch; punch.isPunch) {
    Ulo::New<QNxTemplatePunchAttribute>(segment, made, punch.id, punch.depth, copier.CopyOf(punch.sketch));
  }
  return {};
}

// The size of a cube on which all the features have room
double SizeOfBase(const QNxFeatureContent& content) {
  BBox box;
  for (const UloRef<QNxNode>& node : content.features) {
    const UloRef<QNxFeature> feature(node);
    for (const UloRef<QNxBody>& body : feature ? feature->GetOutputBodies() : std::vector<UloRef<QNxBody>>()) {
      if (body) box.AddBox(zox::get_entity_box(body->GetModelerBody()));
    }
  }
  // Without any output body there is nothing to measure, and the size is 0.
  if (box.IsEmpty()) return 0;
  double farthest = 0;
  // The two opposite corners hold the extreme value of each axis. For corners (-1, 0, 0) and (2,
  // 3, 1) the farthest is 3 and the size 12, so a cube centred on the origin would reach to 6,
  // twice as far as needed.
  for (const WrgPoint3d& corner : {box.Min(), box.Max()}) {
    farthest = std::max({farthest, std::abs(corner.x), std::abs(corner.y), std::abs(corner.z)});
  }
  return 4 * farthest;
}

// The order in which nodes are deleted: drivers go before the wires that they drive, sketches before their curves.
int DeletionOrder(const UloRef<QNxNode>& node) {
  if (UloRef<QNxFeature>(node)) return 0;
  if (UloRef<QNxWireDriver>(node)) return 1;
  return UloRef<QNxSketch>(node) ? 2 : 3;
}
}  // namespace

QNxNodes QNxFeatureContent::Parameters() const {
  // A parameter without inputs passes as well, since the test over an empty list is true.
  QNxNodes parameters;
  const auto isEquation = [](const UloRef<QNxNode>& input) { return !!UloRef<QNxEquation>(input); };
  for (const UloRef<UloIDed>& object : objects) {
    const UloRef<QNxReal> parameter(object);
    // A parameter that is measured on the bodies is left out: it has no value to choose.
    if (parameter && !parameter->GetName().empty() && std::ranges::all_of(parameter->Inputs(), isEquation)) {
      parameters.push_back(parameter);
    }
  }
  // Sorting by node id makes the order independent of the path by which the objects were reached.
  std::ranges::sort(parameters, {}, [](const UloRef<QNxNode>& node) { return node->GetNodeId(); });
  return parameters;
}

HWxResult QNxFeatureContent::Copy(QNxNodeCopier& copier) const {
  // The objects come first, because the steps below look up copies that this call makes.
  HWX_TRY(copier.Copy(objects));
  // Made bodies are not among the objects, so their attributes need a copy of their own.
  for (const UloRef<QNxNode>& body : made) copier.CopyAttributes(body);
  for (const UloRef<QNxNode>& source : features) {  // connects each with its results
    const UloRef<QNxFeature> feature(source), copy = copier.CopyOf(feature);
    if (!feature) continue;
    // Each body goes into the same state index in the copy, since the index tells which result it
    // is.
    for (size_t i = 0; i < feature->GetStates().size(); ++i) {
      if (const UloRef<QNxBody> body = feature->State<QNxBody>(i); body) copy->SetState(i, copier.CopyOf(body));
    }
  }
  return {};
}

bool QNxFeatureExtractionContext::ValidExtractionFeature(const UloRef<QNxNode>& node, bool) {
  if (!node || !node->IsHealthy() || !node->IsUnsuppressed()) return false;
  // Base and UCS geometry cannot be chosen itself, though Follow may still take it in as a place.
  return UloRef<QNxFeature>(node) || (IsPlace(node) && !UloRef<QNxGeometry3>(node)->IsBaseOrUCSGeometry());
}

bool QNxFeatureExtractionContext::AddFeature(const UloRef<QNxNode>& node, bool) {
  // A group is replaced by its parts and does not enter the list itself. Parts may be groups
  // again, so this call and AddParts call each other.
  if (const QNxNodes parts = PartsOf(node); !parts.empty()) return AddParts(parts);
  // All features must come from one fragment, because a single copier serves them all.
  const bool isOfOther = !features_.empty() && node && node->GetFragment() != features_.front()->GetFragment();
  if (isOfOther || !ValidExtractionFeature(node)) return false;
  if (Contains(features_, node)) return true;
  features_.push_back(node);
  // Keeps the features in the order of the part, whatever the order in which they were chosen.
  std::ranges::sort(features_, {}, [](const UloRef<QNxNode>& one) { return one->GetChronoId(); });
  return true;
}

// Adds the parts of a node, all or none: one that is suppressed would be missing without a word.
bool QNxFeatureExtractionContext::AddParts(const QNxNodes& parts) {
  QNxNodes before = features_;
  bool hasAny = false, hasAll = true;
  for (const UloRef<QNxNode>& part : parts) {
    const bool isAdded = AddFeature(part);
    hasAny |= isAdded;
    // A part that is neither a feature nor a group, such as a sketch, may be refused without harm:
    // Follow finds it if a feature refers to it. A refused feature or group fails the whole set.
    hasAll &= isAdded || (!UloRef<QNxFeature>(part) && PartsOf(part).empty());
  }
  // Nested calls may have added parts already, so the list as it was on entry is put back.
  if (!hasAny || !hasAll) features_ = std::move(before);
  return hasAny && hasAll;
}

HWxResult QNxFeatureExtractionContext::IdentifyNodesToExtract() {
  // Begins anew, so a repeated call does not pile up nodes from the call before.
  content_ = {};
  if (features_.empty()) return Fail(kNothing, 157);
  content_.features = features_;
  QNxNodes bodies;
  HWX_TRY(Follow(content_, bodies));
  for (const UloRef<QNxNode>& node : bodies) {
    const UloRef<QNxBody> body(node);
    const auto& changers = body->GetChangers();
    // The first changer is the feature that began the body. If it was chosen, the body is made by
    // the template; otherwise a result becomes an input and any other body is brought along with
    // its shape.
    const bool isMade = !changers.empty() && Contains(features_, changers.front());
    (isMade ? content_.made : body->IsResult() ? content_.bodies : content_.brought).push_back(node);
  }
  HWX_TRY(content_.names.Read(content_));
  ListInputs();
  return {};
}

UloRef<QNxPlanarSketch> QNxFeatureExtractionContext::Get2dAltRepSketch() const {
  return UloRef<QNxPlanarSketch>(punch_.sketch);
}
void QNxFeatureExtractionContext::Set2dAltRepSketch(const UloRef<QNxPlanarSketch>& sketch, bool, bool) {
  punch_.sketch = sketch;
}

// Lists the inputs anew. They keep what the author has said already.
void QNxFeatureExtractionContext::ListInputs() {
  // The old list has to stay alive in this function, as the map points into it.
  const QNxTemplateInputItemList before = std::exchange(inputs_, {});
  std::unordered_map<std::wstring, const QNxTemplateInputItem*> known;
  // With equal labels the first item is kept, and its settings go to every new input with that
  // label. An input whose label has changed starts without settings.
  for (const QNxTemplateInputItem& item : before) known.try_emplace(item.GetLabel(), &item);
  const auto add = [&](const std::wstring& label, const UloRef<QNxNode>& node) {
    const auto same = known.find(label);
    inputs_.emplace_back(label, node);
    if (same != known.end()) inputs_.back().TakeSettings(*same->second);
  };
  // Brought bodies are not listed, because they come with the template and nobody has to choose
  // them.
  for (const QNxNodes* nodes : {&content_.bodies, &content_.places}) {
    for (const UloRef<QNxNode>& node : *nodes) add(LabelOf(node), node);
  }
  // Entity inputs have a label but no node of their own, so they are matched by label alone.
  for (const QNxEntityInput& input : content_.names.inputs) add(input.label, nullptr);
  for (const UloRef<QNxNode>& parameter : content_.Parameters()) add(parameter->GetName(), parameter);
}

void QNxFeatureExtractionContext::InitializeFromTemplate(const UloRef<QNxTemplate>& made) {
  const auto list = made ? made->FindAttribute<QNxTemplateContentAttribute>() : nullptr;
  if (!list) return;
  content_ = list->GetContent();
  punch_ = content_.punch;
  inputs_ = {};
  // The stored items are put in first only so that ListInputs can carry their settings over by
  // label to the nodes of the template.
  if (const auto said = made->FindAttribute<QNxTemplateInputsAttribute>(); said) {
    for (const QNxTemplateInputItem& item : said->GetItems()) inputs_.push_back(item);
  }
  ListInputs();
}

void QNxFeatureExtractionContext::WriteUnits(const UloRef<QNxUnitManager>& units) {
  const QNxUnitContext context(units);
  UloRef<QNxFragment> fragment;
  for (QNxTemplateInputItem& item : inputs_) {
    const UloRef<QNxReal> parameter(item.Node());
    if (!parameter) continue;
    fragment = parameter->GetFragment();
    if (!item.info) continue;
    item.info->Rename([&](const std::wstring& text) {
      // An empty text stays empty; any other is completed with units of the dimension of its own
      // parameter.
      return text.empty() ? text
                          : QNxUnitUtil::WithUnits(text, context, fragment, parameter->GetUnitType().Dimension());
    });
  }
  if (punch_.depth.empty()) return;
  punch_.depth = QNxUnitUtil::WithUnits(punch_.depth, context, fragment, QNxUnitMeter().Dimension());
}

void QNxFeatureExtractionContext::DescribeTemplate(const UloRef<QNxTemplate>& made) const {
  UloSegment* segment = Ulo::SegmentOf(made);
  // The old attributes are deleted first, so settings that were cleared do not remain and none is
  // there twice.
  if (const auto said = made->FindAttribute<QNxTemplateInputsAttribute>(); said) Ulo::Delete(said);
  if (const auto punch = made->FindAttribute<QNxTemplatePunchAttribute>(); punch) Ulo::Delete(punch);
  if (std::ranges::any_of(inputs_, &QNxTemplateInputItem::HasSettings)) {
    Ulo::New<QNxTemplateInputsAttribute>(segment, made, inputs_);
  }
  if (punch_.isPunch) Ulo::New<QNxTemplatePunchAttribute>(segment, made, punch_.id, punch_.depth, punch_.sketch);
}

HWxResult QNxFeatureExtractionContext::ExtractFeaturesToTemplate(const std::wstring& name, UloSegment* segment,
                                                                 UloRef<QNxComplexTemplate>& made) {
  HWX_TRY(IdentifyNodesToExtract());
  // Identifying resets the content, punch included, so the settings are put in afterwards and
  // before the template is made.
  content_.punch = punch_;
  HWX_TRY(MakeTemplate(content_, name, HWxGUID::New(), segment, made));
  // The template counts as needing a base body when at least one body is an input.
  Ulo::New<QNxTemplateInfoAttribute>(segment, made, !content_.bodies.empty(), false, SizeOfBase(content_));
  if (std::ranges::any_of(inputs_, &QNxTemplateInputItem::HasSettings)) {
    Ulo::New<QNxTemplateInputsAttribute>(segment, made, inputs_);
  }
  return {};
}

QNxFeatureContent QNxTemplateContentAttribute::GetContent() const {
  // The objects are not stored. Follow finds them again from the features, and the bodies it lists
  // are dropped because the stored lists already sort them.
  QNxFeatureContent content{Get<0>(), {}, Get<1>(), Get<2>(), Get<3>(), {}, {}, {}};
  QNxNodes bodies;
  (void)Follow(content, bodies);  // it holds all that its features need
  // Replaces the places that Follow met by the stored list, which keeps their order and also those
  // that no feature refers to.
  content.places = Get<4>();
  if (const auto names = GetOwner()->FindAttribute<QNxTemplateNamesAttribute>(); names) {
    content.names = names->GetTable();
  }
  if (const auto punch = GetOwner()->FindAttribute<QNxTemplatePunchAttribute>(); punch) {
    content.punch = punch->GetSettings();
  }
  return content;
}

void QNxPlacedNodesAttribute::Add(const QNxNodes& nodes) {
  QNxNodes all = Get();
  all.insert(all.end(), nodes.begin(), nodes.end());
  Set(std::move(all));
}

void QNxPlacedNodesAttribute::OnDelete() {
  // Works on a sorted copy. The sort is stable, so nodes of equal rank go in their stored order,
  // and null entries are passed over.
  QNxNodes nodes = Get();
  std::ranges::stable_sort(nodes, {}, DeletionOrder);
  for (const UloRef<QNxNode>& node : nodes) {
    if (node) Ulo::Delete(node);
  }
  QNxAttribute::OnDelete();
}

namespace QNxTemplateUtil {
UloRef<QNxBody> BringShape(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& source) {
  // Asked first, as a body of several members needs each one brought in singly; empty members are
  // skipped.
  if (const UloRef<QNxMultiBody> several(source); several) {
    const auto all = QNx::Make<QNxMultiBody>(fragment, ZOxBODY(), source->GetType(), true, false, false);
    for (const ZOxBODY& member : several->GetModelerBodies()) {
      if (member) QNxBaseFeatUtil::BringIn(all, *member.Topology());
    }
    return all;
  }
  const auto body = QNx::Make<QNxBody>(fragment, ZOxBODY(), source->GetType(), true, false, false);
  QNxBaseFeatUtil::BringIn(body, source->GetModelerBody());
  return body;
}

UloRef<QNxNode> MakeLike(const UloRef<QNxFragment>& fragment, const UloRef<QNxNode>& place) {
  if (const UloRef<QNxPlane> plane(place); plane) {
    const auto copy = QNx::Make<QNxPlane>(fragment, plane->GetPlane());
    // IsPlace looks for work or base geometry, so the copy is marked in order to be taken as a
    // place when the template is read.
    copy->MarkAsWorkPlane(true, nullptr);
    return copy;
  }
  if (const UloRef<QNxLine3> axis(place); axis) {
    const auto copy = QNx::Make<QNxLine3>(fragment, axis->GetLine3());
    copy->MarkAsWorkAxis(true, nullptr);
    return copy;
  }
  const UloRef<QNxPoint3> point(place);
  if (!point) return {};
  const auto copy = QNx::Make<QNxPoint3>(fragment, point->GetPoint());
  copy->MarkAsWorkPoint(true, nullptr);
  return copy;
}

HWxResult CopyTo(const UloRef<QNxTemplate>& source, UloSegment* segment, const HWxGUID& guid,
                 UloRef<QNxComplexTemplate>& copy) {
  const auto content = source ? source->FindAttribute<QNxTemplateContentAttribute>() : nullptr;
  if (!content) return Fail(kNoTemplate, 193);
  HWX_TRY(MakeTemplate(content->GetContent(), source->GetName(), guid, segment, copy));
  if (const auto info = source->FindAttribute<QNxTemplateInfoAttribute>(); info) {
    Ulo::New<QNxTemplateInfoAttribute>(segment, copy, info->HasBaseBody(), info->HasSteppedBase(), info->GetSize());
  }
  if (const auto inputs = source->FindAttribute<QNxTemplateInputsAttribute>(); inputs) {
    Ulo::New<QNxTemplateInputsAttribute>(segment, copy, inputs->GetItems());
  }
  if (const auto icon = source->FindAttribute<QNxTemplateIconAttribute>(); icon) {
    Ulo::New<QNxTemplateIconAttribute>(segment, copy, icon->GetBuffer());
  }
  return {};
}

// Expects the result reference to come in null, as a value it already holds is taken for a match
// and nothing is copied.
HWxResult BringInto(const UloRef<QNxTemplate>& source, UloSegment* segment, UloRef<QNxComplexTemplate>& there) {
  if (!source) return Fail(kNoTemplate, 206);
  segment->ForEach([&](UloIDed& object) {
    const UloRef<QNxComplexTemplate> known{UloRefBase(&object)};
    if (known && known->GetGUID() == source->GetGUID()) there = known;
  });
  // The copy keeps the GUID of the source, so the next call finds it in the segment and reuses it.
  return there ? HWxResult() : CopyTo(source, segment, source->GetGUID(), there);
}
}  // namespace QNxTemplateUtil

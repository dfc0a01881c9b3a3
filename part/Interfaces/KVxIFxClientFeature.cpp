/*
 * Answers queries about client features, which hold other nodes as elements, and changes what they
 * hold. The methods combine three sources: the children and consumed nodes of the feature, the
 * attribute on an element with its parent and flags, and the browser tree with its order. Methods
 * that insert, remove or release an element also mind its place in the browser, since a node must
 * not stand above what it depends on. Consume and Release tie a sketch to a consumer and free it
 * again, along with its shared state and visibility.
 */
#include "Interfaces/KVxIFxClientFeature.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "Main/KVxUtil.h"
#include "browser/features/KVxClientFeatureEntry.h"
#include "browser/geometry/KVxSketchEntry.h"
#include "others/dy/DYxBaseFlange.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxMesh.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "tq/TQxCustomGraphicsNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "yl/browser/YLxDesignViewUtil.h"

namespace {

using Node = IFxClientFeature::Node;
using Feature = UloRef<QNxClientFeature>;
using Element = QNxBrowserClientFeatureChildAttribute;

UloRef<Element> ElementOf(const Node& node) { return node ? node->FindAttribute<Element>() : nullptr; }

bool IsBeside(const Node& one, const Node& other) { return one && other && one->GetFragment() == other->GetFragment(); }

template <class Container>
bool IsIn(const Node& node) {
  const Feature feature(node);
  return feature && UloRef<Container>(feature->GetFragment()->GetContainer());
}

// Reads one flag from the element attribute of the node. The owner is always overwritten: false
// with an owner means that the flag is off, false with a null owner that no owning client feature
// was found.
bool Ask(const Node& node, Node& owner, bool (Element::*flag)() const) {
  const UloRef<Element> element = ElementOf(node);
  owner = element ? Node(element->GetParent()) : Node();
  return element && (element.Get()->*flag)();
}

const ClientFeatureElementDef* DefinitionIn(const UloRef<LHxEntry>& feature, const UloRef<LHxEntry>& child) {
  const UloRef<KVxClientFeatureEntry> entry(feature);
  return entry && child ? entry->FindElementDef(Node(child->Subject())) : nullptr;
}

// The sketch stands directly above a client feature that uses it alone, or with one of its elements.
bool IsOnlyFor(const UloRef<QNxSketch>& sketch, const Node& consumer, IFxClientFeature& features) {
  Node first, last;
  QNxNodes users;
  sketch->GetFeatures(users);
  // The order matters, too: the pair must be adjacent and the sketch must come first.
  return QNxBrowserUtil::IsContiguous({sketch, consumer}, first, last) && first == sketch &&
         features.IsClientFeatureGroup(users);
}

// A body is no input of the features that change it.
bool WorksOnBodiesOf(const UloRef<QNxFeature>& feature, const UloRef<QNxFeature>& earlier) {
  const std::vector<UloRef<QNxBody>> bodies = feature ? feature->GetUsedBodies() : std::vector<UloRef<QNxBody>>();
  return std::ranges::any_of(bodies, [&](const UloRef<QNxBody>& body) {
    return body && std::ranges::count(body->GetChangers(), earlier) > 0;
  });
}

// Frees the parameters that a client feature hid or counted as its own.
void RestoreParameters(const Feature& feature) {
  for (const Node& hidden : feature->GetHiddenParameters()) ClientFeatureUtil::ToggleParameterVisible(hidden, true);
  for (const Node& node : feature->GetParameters()) {
    const UloRef<QNxScalar> parameter(node);
    // Internal and user parameters keep their use count.
    if (!parameter || parameter->IsInternalParameter() || parameter->IsUserParameter()) continue;
    const auto made = parameter->FindAttribute<APICreatedParamAttr>();
    // The count stops at zero: 2 becomes 1, but 0 stays 0.
    if (made && made->GetUseCount() > 0) made->SetUseCount(made->GetUseCount() - 1);
  }
}

}  // namespace

bool KVxIFxClientFeature::IsClientFeature(const UloRef<UloIDed>& object) { return !!Feature(object); }
bool KVxIFxClientFeature::IsPartClientFeature(const Node& node) { return IsIn<QNxPart>(node); }
bool KVxIFxClientFeature::IsAssemblyClientFeature(const Node& node) { return IsIn<QNxAssembly>(node); }
bool KVxIFxClientFeature::IsClientFeatureEntry(const UloRef<UloIDed>& object) {
  return !!UloRef<KVxClientFeatureEntry>(object);
}
bool KVxIFxClientFeature::IsClientFeatureCopier(const UloRef<UloIDed>& object) {
  return !!UloRef<QNxClientFeatureCopier>(object);
}
Node KVxIFxClientFeature::GetClientFeatureCopier(const Node& node) {
  const Feature feature(node);
  return feature ? Node(feature->GetClientFeatureCopier()) : Node();
}
UloRef<UloIDed> KVxIFxClientFeature::GetReferencedObject(const UloRef<UloIDed>& object) {
  const UloRef<QNxClientFeatureCopier> copier(object);
  return copier ? UloRef<UloIDed>(copier->GetClientFeature()) : UloRef<UloIDed>();
}

Node KVxIFxClientFeature::GetParentClientFeature(const Node& node) { return QNxClientFeature::OwnerOf(node); }

// Climbs from owner to owner. For an element of a feature nested in another, the outer one is
// returned; a client feature without an owner returns itself, and a plain node without an owner
// gives null.
Node KVxIFxClientFeature::GetTopClientFeature(const Node& node) {
  Feature top(node);
  for (Feature owner = QNxClientFeature::OwnerOf(node); owner; owner = QNxClientFeature::OwnerOf(owner)) top = owner;
  return top;
}

// Climbs only as long as the flag is set at each level. If an element has the flag but its client
// feature does not have it within the next one, the inner feature is returned. If the element
// itself lacks it, the result is null. The flag must be exactly one of the three; a combination of
// them gives null.
Node KVxIFxClientFeature::GetTopClientFeatureWithFlag(const Node& node, uint32_t flag) {
  if (flag != E_Visible && flag != E_Editable && flag != E_Highlight) return {};
  Node top;
  for (UloRef<Element> element = ElementOf(node); element && (element->GetFlags() & flag); element = ElementOf(top)) {
    top = element->GetParent();
  }
  return top;
}

// Follows the browser tree, not ownership, so it also finds the client feature for a node listed
// deeper, below one of its elements.
Node KVxIFxClientFeature::GetBrowserClientFeature(const Node& node) {
  Node parent = QNxBrowserUtil::GetBrowserParent(node);
  while (parent && !Feature(parent)) parent = QNxBrowserUtil::GetBrowserParent(parent);
  return parent;
}

// Appends to the list without clearing it, and leaves it alone if the node is no client feature.
void KVxIFxClientFeature::GetElements(const Node& node, QNxNodes& elements) {
  const Feature feature(node);
  if (feature) elements.insert(elements.end(), feature->GetChildren().begin(), feature->GetChildren().end());
}

void KVxIFxClientFeature::GetNestedClientFeatures(const Node& node, QNxNodeSet& nested) {
  const Feature feature(node);
  if (!feature) return;
  for (const Node& child : feature->GetChildren()) {
    // Going deeper depends on Add, so a feature that is already in the set is not walked again.
    // The starting node is not added.
    if (Feature(child) && nested.Add(child)) GetNestedClientFeatures(child, nested);
  }
}

// The top level lists just the outermost client features; the nested ones are found through their
// children.
void KVxIFxClientFeature::GetAllClientFeatures(const UloRef<QNxFragment>& fragment, QNxNodeSet& features) {
  QNxNodes nodes;
  QNxBrowserUtil::GetTopLevelBrowserNodes(fragment, nodes);
  for (const Node& node : nodes) {
    if (!Feature(node)) continue;
    features.Add(node);
    GetNestedClientFeatures(node, features);
  }
}

// Works in two modes. Without featuresOnly it adds each element and the contents of nested client
// features. With it, only real features are added, a base flange is replaced by its plate, and
// other elements are merely searched. The node itself is not added, and a node that is no client
// feature ends the recursion.
void KVxIFxClientFeature::CollectDependents(const Node& node, QNxNodeSet& nodes, bool withConsumed, bool featuresOnly) {
  const Feature feature(node);
  if (!feature) return;
  if (withConsumed && !featuresOnly) {
    for (const Node& consumed : feature->GetConsumedNodes()) {
      const UloRef<QNxSketch> sketch(consumed);
      // A consumed sketch joins only if it may be purged; consumed nodes of other kinds always
      // join.
      if (!sketch || QNxSketchUtil::IsConsumedSketchPurgeable(sketch)) nodes.Add(consumed);
    }
  }
  for (const Node& element : feature->GetChildren()) {
    if (!featuresOnly) {
      nodes.Add(element);
      // Consumed nodes are taken from the outermost feature only, hence the false.
      CollectDependents(element, nodes, false, false);
    } else if (UloRef<QNxFeature>(element)) {
      nodes.Add(element);
    } else if (const UloRef<DYxBaseFlangeFeature> flange(element); flange) {
      if (flange->GetPlate()) nodes.Add(flange->GetPlate());
    } else {
      CollectDependents(element, nodes, withConsumed, true);
    }
  }
}

bool KVxIFxClientFeature::GetClientGraphics(const Node& node,
                                            std::vector<UloRef<TQxCustomGraphicsGroupDLNode>>& graphics) {
  if (!Feature(node)) return false;
  QNxNodeSet features{node};
  GetNestedClientFeatures(node, features);
  for (const Node& feature : features) {
    const auto shown = TQxDataUtil::GetSceneTagMap()->GetScene<YLxClientFeatureNode>(feature);
    // Each feature, nested ones included, needs a scene node. The first one without ends the
    // search, and groups found before it stay in the list.
    if (!shown) return false;
    for (const UloRef<TQxSceneNode>& child : shown->GetChildren()) {
      // The groups lie two levels below the scene node, under its custom graphics nodes.
      const UloRef<TQxCustomGraphicsNode> drawn(child);
      if (!drawn) continue;
      for (const UloRef<TQxSceneNode>& one : drawn->GetChildren()) {
        if (const UloRef<TQxCustomGraphicsGroupDLNode> group(one); group) graphics.push_back(group);
      }
    }
  }
  return !graphics.empty();
}

bool KVxIFxClientFeature::IsElementVisible(const Node& node, Node& owner) {
  return Ask(node, owner, &Element::IsVisible);
}
bool KVxIFxClientFeature::IsElementEditable(const Node& node, Node& owner) {
  return Ask(node, owner, &Element::IsEditable);
}
bool KVxIFxClientFeature::IsElementHighlightedWithFeature(const Node& node, Node& owner) {
  return Ask(node, owner, &Element::IsHighlightedWithFeature);
}
bool KVxIFxClientFeature::IsSuppressedByClientFeature(const Node& node, Node& owner) {
  return Ask(node, owner, &Element::IsSuppressedByClientFeature);
}

Node KVxIFxClientFeature::GetElementVisibility(const Entry& feature, const Entry& child, bool& visible) {
  const ClientFeatureElementDef* element = DefinitionIn(feature, child);
  // A child without a definition counts as not visible, yet the feature's node is still returned.
  visible = element && element->IsVisible();
  return IsClientFeatureEntry(feature) && child ? Node(feature->Subject()) : Node();
}

Node KVxIFxClientFeature::GetElementHighlighting(const Entry& feature, const Entry& child, bool& highlighted) {
  const ClientFeatureElementDef* element = DefinitionIn(feature, child);
  // Here a missing definition means highlighted, the opposite of the default for visibility and
  // editability.
  highlighted = !element || element->IsHighlightedWithFeature();
  return IsClientFeatureEntry(feature) && child ? Node(feature->Subject()) : Node();
}

// An element can only be edited when its client feature can.
Node KVxIFxClientFeature::GetElementEditability(const Entry& feature, const Entry& child, bool& editable) {
  const ClientFeatureElementDef* element = DefinitionIn(feature, child);
  // If the child's own definition forbids editing, the loop below does not run and the given
  // feature is returned as the one that decides.
  editable = element && element->IsEditable();
  if (!IsClientFeatureEntry(feature) || !child) return {};
  Entry decides = feature;
  while (editable) {
    const auto& parents = decides->Parents();
    const auto above =
        std::ranges::find_if(parents, [this](const Entry& entry) { return IsClientFeatureEntry(entry); });
    if (above == parents.end()) break;
    // Asks whether this client feature may itself be edited within the one above. If not, the loop
    // ends and the upper one is returned, as it is the one that forbids it. If no definition is
    // found, the answer so far stands and the climb goes on.
    if (const ClientFeatureElementDef* own = DefinitionIn(*above, decides)) editable = own->IsEditable();
    decides = Entry(*above);
  }
  return Node(decides->Subject());
}

bool KVxIFxClientFeature::IsSketchEntryInClientFeatureEntry(const Entry& feature, const Entry& sketch) {
  if (!IsClientFeatureEntry(feature) || !UloRef<KVxSketchEntry>(sketch)) return false;
  return std::ranges::find(sketch->Parents(), feature) != sketch->Parents().end();
}

// Elements are neighbours at the top level, in its order.
bool KVxIFxClientFeature::CanCreateClientFeature(const UloRef<QNxFragment>& fragment,
                                                 const std::vector<ClientFeatureElementDef>& elements) {
  if (elements.empty()) return true;
  QNxNodes nodes;
  QNxBrowserUtil::GetTopLevelBrowserNodes(fragment, nodes);
  // Both lists are walked in step from the first element. With A, B, C, D at the top level, B and
  // C pass, but B and D fail because D is compared with C. The end check covers a first element
  // that is not at the top level and a list that runs past the last node.
  auto node = std::ranges::find(nodes, elements.front().GetNode());
  return std::ranges::all_of(elements, [&](const ClientFeatureElementDef& element) {
    return node != nodes.end() && element.GetNode() == *node && QNxClientFeature::CanHold(*node++);
  });
}

bool KVxIFxClientFeature::IsContiguous(QNxNodeSet nodes, Node& first, Node& last) {
  return QNxBrowserUtil::IsContiguous(nodes, first, last);
}

bool KVxIFxClientFeature::InsertElement(const Node& node, const Node& element, const Node& before, bool visible,
                                        bool editable, bool highlight) {
  const Feature feature(node);
  return feature && feature->InsertElement(element, before, visible, editable, highlight);
}

bool KVxIFxClientFeature::RemoveElement(const Node& node, const Node& element) {
  const Feature feature(node);
  if (!feature || !element) return false;
  // Both answers must be taken before the removal, which changes the child list they are read from
  // or compared with.
  const bool isListedHere = QNxBrowserUtil::GetBrowserParent(element) == feature;
  const bool isLast = !feature->GetChildren().empty() && feature->GetChildren().back() == element;
  if (!feature->RemoveElement(element) || !isListedHere) return true;
  // Reached only by an element that was listed directly under this feature; one listed elsewhere
  // keeps its place.
  const Node top = QNxBrowserUtil::MakeTopLevelBrowserNode(element, nullptr);
  if (isLast) QNxBrowserUtil::MakeBrowserVisible(element, nullptr, top, QNxBrowserUtil::eAfter);  // it may need others
  return true;
}

// Takes a node out of a client feature. A consumed sketch that still needs earlier elements cannot
// move out, so it loses its association and becomes a shared, ordinary element instead. Any other
// node is removed and gets a place at the top level.
bool KVxIFxClientFeature::ReleaseElement(const Node& feature, const Node& node, Filter filter) {
  if (!IsClientFeature(feature) || !IsBeside(feature, node)) return false;
  // Must be asked first, since CanRelease reads the child list and browser order that the steps
  // below change.
  const bool canLeave = CanRelease(node);
  if (const UloRef<QNxSketch> sketch(node); sketch && IsConsumed(feature, node) && !canLeave) {
    sketch->MarkShared();
    QNxClientFeature::RemoveAssociation(Feature(feature), node);
    QNxNodes elements;
    GetElements(feature, elements);
    // The sketch goes before the first element that stands below it, so those that may use it
    // still follow it. If there is none, no position is given.
    const auto below = std::ranges::find_if(
        elements, [&](const Node& element) { return QNxBrowserUtil::IsAnyNode1BelowAnyNode2(element, node); });
    return InsertElement(feature, node, below == elements.end() ? Node() : *below, true, true, true);
  }
  Feature(feature)->RemoveElement(node);
  const Node top = QNxBrowserUtil::MakeTopLevelBrowserNode(node, filter);
  // What needs other elements can't stand above them.
  if (top && !canLeave) QNxBrowserUtil::MakeBrowserVisible(node, nullptr, top, QNxBrowserUtil::eAfter);
  return true;
}

// A node can leave if it needs nothing that precedes it in its client feature. With elements A, B
// and C, B can leave unless it depends on A or something listed under A, or works on a body that A
// changed. A node outside any client feature can always leave.
bool KVxIFxClientFeature::CanRelease(const Node& node) {
  const Feature feature(GetBrowserClientFeature(node));
  if (!feature) return true;
  const Node parent = QNxBrowserUtil::GetTopLevelBrowserParent(node, feature);
  // The node may lie deeper in the tree, so the comparison uses the ancestor that stands directly
  // under the feature.
  const Node top = parent ? parent : node;
  QNxNodeSet before;
  for (const Node& element : feature->GetChildren()) {
    // The second test ends the walk for a node that is not among the children, such as a consumed
    // sketch.
    if (element == top || QNxBrowserUtil::IsAnyNode1AboveAnyNode2(top, element)) break;
    before.Add(element);
    QNxBrowserUtil::GetBrowserChildrenRecursively(element, before, false);
  }
  QNxNodeSet needed;
  // If the dependencies can't be determined, the node has to stay.
  if (!node->GetFragment()->GetAllDependencies(node, needed).IsOk()) return false;
  return std::ranges::none_of(before, [&](const Node& one) {
    return needed.Contains(one) || WorksOnBodiesOf(UloRef<QNxFeature>(node), UloRef<QNxFeature>(one));
  });
}

// Two rules apply. A feature or client feature may depend on a client feature, directly or through
// its copier, only as its direct element or if the dependency set accepts it. Besides, a client
// feature may not depend on a copier or an ordinary feature at all.
bool KVxIFxClientFeature::IsDependencyAllowed(const Node& node, const Node& target) {
  const UloRef<QNxClientFeatureCopier> copier(target);
  const Feature feature = copier ? copier->GetClientFeature() : Feature(target);
  const bool isClient = IsClientFeature(node);
  if (feature && (isClient || UloRef<QNxFeature>(node)) && GetParentClientFeature(node) != feature &&
      !feature->IsInDependencySet(node)) {
    return false;
  }
  return !isClient || !(copier || UloRef<QNxFeature>(target));
}

bool KVxIFxClientFeature::IsConsumed(const Node& node, const Node& consumed) {
  const Feature feature(node);
  return feature && consumed &&
         std::ranges::find(feature->GetConsumedNodes(), consumed) != feature->GetConsumedNodes().end();
}

bool KVxIFxClientFeature::Consume(const Node& consumer, const Node& node) {
  const UloRef<QNxSketch> sketch(node);
  // This also rejects a null consumer, which is dereferenced below.
  if (!sketch || !IsBeside(consumer, node)) return false;
  // Must be read before SetConsumed, which can turn the sketch into a shared one. Only sharing
  // that arose in this call is undone below; a sketch that was shared before remains so and keeps
  // its place in the browser.
  const bool wasShared = sketch->IsShared();
  sketch->SetConsumed(consumer, false);
  if (!wasShared && sketch->IsShared() && IsOnlyFor(sketch, consumer, *this)) {
    sketch->MarkNotShared();
    QNxBrowserUtil::RemoveBrowserChild(Node(sketch->GetFragment()->GetContainer()), node);
  }
  if (QNxSketchUtil::ShouldMakeSketchInvisible(sketch))
    YLxDesignViewUtil::SetEntityVisible(sketch, false, YLxDesignViewUtil::E_AllViews);
  consumer->MarkEdited(true);
  consumer->GetFragment()->DependencyChange(consumer);
  return true;
}

bool KVxIFxClientFeature::Release(const Node& node, const Node& consumed) {
  const Feature feature(node);
  const UloRef<QNxSketch> sketch(consumed);
  if (!feature || !sketch || !IsConsumed(feature, sketch)) return false;
  // An unshared sketch has no top-level place of its own, so it gets one before its tie to the
  // feature is cut.
  if (!sketch->IsShared()) QNxBrowserUtil::MakeTopLevelBrowserNode(sketch, nullptr);
  QNxClientFeature::RemoveAssociation(feature, sketch);
  // The sketch may be an element as well as consumed, and then both links must go.
  if (GetParentClientFeature(sketch) == feature) feature->RemoveChild(sketch);
  // Sharing and hiding are undone only when the last consumer is gone. With another one left, the
  // sketch keeps its state.
  if (!sketch->IsConsumed()) {
    sketch->MarkNotShared();
    YLxDesignViewUtil::SetEntityVisible(sketch, true, YLxDesignViewUtil::E_AllViews);
    sketch->SetVisible();
    sketch->ClearFlag(QNxSketch::kHiddenByConsumption);
  }
  QNxNodeEvent::Raise(sketch);
  return true;
}

bool KVxIFxClientFeature::IsClientFeatureGroup(const QNxNodes& nodes) {
  if (nodes.size() == 1) return IsClientFeature(nodes[0]);
  if (nodes.size() != 2) return false;
  // Picks the position of the client feature. With a plain element first this is 1, and the owner
  // of nodes[0] is then compared with nodes[1].
  const size_t feature = IsClientFeature(nodes[0]) ? 0 : 1;
  return IsClientFeature(nodes[feature]) && GetParentClientFeature(nodes[1 - feature]) == nodes[feature];
}

// Adds what has to go along with the given nodes. The search starts from the topmost client
// feature of each node, so one element brings in the other contents of that whole group, though
// not the topmost feature itself.
bool KVxIFxClientFeature::ExtendDeleteSet(const QNxNodeSet& nodes, QNxNodeSet& more, bool withConsumed,
                                          bool keepParameters) {
  QNxNodeSet owners;
  for (const Node& node : nodes) {
    // Mesh features and nodes outside client features yield null here, for which CollectDependents
    // does nothing.
    const Feature top(UloRef<QNxMeshFeature>(node) ? nullptr : GetTopClientFeature(node));
    // Adding to the owners comes first, so that several nodes of one group lower its use counts
    // only once.
    if (owners.Add(top) && nodes.Contains(top) && !keepParameters) RestoreParameters(top);
  }
  for (const Node& owner : owners) {
    QNxNodeSet dependents;
    CollectDependents(owner, dependents, withConsumed, false);
    for (const Node& node : dependents) {
      if (!nodes.Contains(node)) more.Add(node);
      // Nested features are handled here, whether or not they were in the given set, since the
      // loop above restores only topmost ones.
      if (const Feature nested(node); nested && !keepParameters) RestoreParameters(nested);
      KVxUtil::ExtendDeleteNodeForBrowserCollector(UloRef<QNxBrowserCollector>(node), more);
    }
  }
  return true;
}

bool KVxIFxClientFeature::PropagateSuppression(const QNxNodeSet& nodes, QNxNodeSet& more, bool suppress) {
  for (const Node& node : nodes) {
    suppress ? QNxClientFeature::SuppressElements(node, more) : QNxClientFeature::UnsuppressElements(node, more);
  }
  return true;
}

// Does for one node what PropagateSuppression does for a set with suppress off.
void KVxIFxClientFeature::PropagateUnsuppression(const Node& node, QNxNodeSet& more) {
  QNxClientFeature::UnsuppressElements(node, more);
}

void KVxIFxClientFeature::ToggleParameterVisible(const Node& parameter, bool visible) {
  ClientFeatureUtil::ToggleParameterVisible(parameter, visible);
}

void KVxIFxClientFeature::StopObservingEntry(const Node& node, const QNxNodeSet& nodes) {
  KVxPartDoc* document = KVxPartDoc::Of(node);
  // Entries of nodes outside the set go on observing, and a node without a part document is
  // ignored.
  const Entry entry = document && nodes.Contains(node) ? document->GetEntryOf(node) : nullptr;
  if (entry) entry->StopObservingEntry();
}

/*
 * Groups nodes of a part as elements of a client feature and keeps their suppression in step with
 * it. The attribute on each element leads to its owner and remembers whether the owner switched it
 * off. SuppressElements and UnsuppressElements set and clear that mark but only collect the nodes,
 * which the caller then switches. The copier, made together with the feature, carries its
 * dependencies in the order of computation, so it is collected whenever its feature is.
 */
#include "qn/feature/QNxClientFeature.h"

#include "qn/browser/QNxBrowserOrder.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxConditionalSuppressInfo.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxEvents.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxDerived.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxBrowserClientFeatureChildAttribute)
ULO_REGISTER(QNxClientFeatureCopier)
ULO_REGISTER(QNxClientFeature)
ULO_REGISTER(QNxClientObject)
ULO_REGISTER(APICreatedParamAttr)

namespace {
using Element = QNxBrowserClientFeatureChildAttribute;

constexpr uint32_t kSuppressesAll = 0x100000;  // also elements that were suppressed before

void CollectElements(const UloRef<QNxClientFeature>& feature, QNxNodeSet& elements) {
  // Nested client features are entered, while a plain collector is added without its children. A
  // node is entered only if Add accepts it, which keeps one that turns up again from being walked
  // twice.
  for (const UloRef<QNxNode>& element : feature ? feature->GetChildren() : QNxNodes()) {
    if (element && elements.Add(element)) CollectElements(UloRef<QNxClientFeature>(element), elements);
  }
}
}  // namespace

QNxClientFeatureCopier::QNxClientFeatureCopier(const UloRef<QNxClientFeature>& feature)
    : QNxDirectedConstraint(feature->GetFragment(), {}, {feature}), feature_(feature) {
  SetFlag(kBeingCreated);
}

QNxClientFeature::QNxClientFeature(const UloRef<QNxFragment>& fragment, std::wstring clientId, std::wstring featureType,
                                   bool customSolved)
    : QNxBrowserCollector(fragment),
      clientId_(std::move(clientId)),
      featureType_(std::move(featureType)),
      customSolved_(customSolved) {
  SetFlag(kBeingCreated);
  copier_ = Ulo::New<QNxClientFeatureCopier>(Segment(), UloRef<QNxClientFeature>(this));
}

void QNxClientFeature::Attach(const UloRef<QNxNode>& child) {
  // InsertElement looks for this attribute after AddChild and fails without it.
  Ulo::New<QNxBrowserClientFeatureChildAttribute>(Ulo::SegmentOf(child), child, UloRef<QNxBrowserCollector>(this));
}

bool QNxClientFeature::CanHold(const UloRef<QNxNode>& node) {
  // Geometry is decided in this branch alone and never reaches the kinds below.
  if (const UloRef<QNxGeometry3> geometry(node); geometry) {
    return geometry->IsWorkGeometry() && !geometry->IsBaseOrUCSGeometry() && !geometry->IsZekGeometry();
  }
  return UloRef<QNxFeature>(node) || UloRef<QNxSketch>(node) || UloRef<QNxBrowserCollector>(node) ||
         UloRef<QNxUCS>(node);
}

bool QNxClientFeature::AddElement(const UloRef<QNxNode>& node, bool atFront, bool visible, bool editable,
                                  bool highlight) {
  const UloRef<QNxNode> first = GetChildren().empty() ? UloRef<QNxNode>() : GetChildren().front();
  return InsertElement(node, atFront ? first : UloRef<QNxNode>(), visible, editable, highlight);
}

bool QNxClientFeature::InsertElement(const UloRef<QNxNode>& node, const UloRef<QNxNode>& before, bool visible,
                                     bool editable, bool highlight) {
  if (!node || node->GetFragment() != GetFragment()) return false;
  // Walks up from this feature through its owners. If A holds B, adding A to B is refused, because
  // A is met as the owner of B.
  for (UloRef<QNxClientFeature> owner(this); owner; owner = OwnerOf(owner)) {
    if (owner == node) return false;  // it would hold itself
  }
  // This must come before AddChild, as OwnerOf reads the owner from the attribute on the node.
  // RemoveElement also lifts a suppression that came from the old owner.
  if (const UloRef<QNxClientFeature> owner = OwnerOf(node); owner) owner->RemoveElement(node);
  AddChild(node, before);
  const auto attribute = node->FindAttribute<QNxBrowserClientFeatureChildAttribute>();
  if (!attribute) return false;
  attribute->SetVisible(visible);
  attribute->SetEditable(editable);
  attribute->SetHighlightWithFeature(highlight);
  QNxConditionalSuppressInfo::Recheck(node);  // it may have to wait for this feature
  // An element put into a feature that is off must go off too. Collecting again finds it while it
  // is still on and marks it, so that it returns with the feature.
  QNxNodeSet off;
  if (IsDirectlySuppressed()) SuppressElements(UloRef<QNxNode>(this), off);
  for (const UloRef<QNxNode>& one : off) {
    if (one) one->SetDirectlySuppressed();
  }
  // The event comes first, so that the feature leaves the bodies that the element uses up: it stood below the element
  // there.
  QNxNodeEvent::Raise(UloRef<QNxNode>(this));
  QNxBrowserUtil::MakeBrowserVisible(node, UloRef<QNxNode>(this), before, QNxBrowserUtil::eBefore);
  QNxBrowserOrder::AnnounceMove(node);
  return true;
}

bool QNxClientFeature::RemoveElement(const UloRef<QNxNode>& node) {
  const auto& children = GetChildren();
  if (std::find(children.begin(), children.end(), node) == children.end()) return false;
  // The mark is read before RemoveChild, after which the attribute may be gone.
  const UloRef<Element> element = node->FindAttribute<Element>();
  const bool wasOffWithThis = element && element->IsSuppressedByClientFeature();
  RemoveChild(node);
  // It no longer waits for this feature.
  if (QNxConditionalSuppressInfo::Of(node)) {
    QNxConditionalSuppressInfo::Recheck(node);
  } else if (wasOffWithThis) {
    // Without a condition of its own nothing would bring the node back later, so it is switched on
    // here. Switch still leaves it off while the condition of a group around it holds.
    QNxConditionalSuppressInfo::Switch(node, false);
  }
  QNxNodeEvent::Raise(UloRef<QNxNode>(this));
  return true;
}

void QNxClientFeature::SuppressElements(const UloRef<QNxNode>& node, QNxNodeSet& more) {
  const UloRef<QNxClientFeature> feature(node);
  if (!feature) return;
  more.Add(feature->GetClientFeatureCopier());
  QNxNodeSet elements;
  CollectElements(feature, elements);
  for (const UloRef<QNxNode>& one : elements) {
    const UloRef<Element> element = one->FindAttribute<Element>();
    // Elements that are off already get no mark and so stay off later. With A on and B off, only A
    // is marked and collected, and only A returns with the feature. For nested elements too, the
    // flag of the outer feature decides.
    if (!element || !(one->IsUnsuppressed() || feature->IsFlagOn(kSuppressesAll))) continue;
    element->SetSuppressedByClientFeature(true);
    more.Add(one);
    const UloRef<QNxClientFeature> nested(one);
    if (nested) more.Add(nested->GetClientFeatureCopier());
    // CollectElements did not enter plain collectors, so the features directly in them are added
    // here, without a mark.
    const UloRef<QNxBrowserCollector> collector(nested ? nullptr : one);
    for (const UloRef<QNxNode>& child : collector ? collector->GetChildren() : QNxNodes()) {
      if (UloRef<QNxFeature>(child)) more.Add(child);
      if (const UloRef<QNxDerivedOccFeature> derived(child); derived) more.Add(derived->GetOccCollector());
    }
  }
}

// Owners that are suppressed come back with the node, and with them the elements that they had suppressed and that no
// condition of their own holds back.
void QNxClientFeature::UnsuppressElements(const UloRef<QNxNode>& node, QNxNodeSet& more) {
  if (!node || node->IsUnsuppressed()) return;
  UloRef<QNxClientFeature> top(node);
  QNxNodeSet chain;
  // The chain is the node and its suppressed owners, and `top` becomes the outermost of these.
  // Switch passes a set that already has the node: then no owner is climbed, and `top` is the node
  // itself if it is a client feature.
  if (!more.Contains(node)) {
    chain.Add(node);
    for (auto owner = OwnerOf(node); owner && !owner->IsUnsuppressed(); owner = OwnerOf(owner)) chain.Add(top = owner);
  }
  // A node that is no client feature and has no suppressed owner adds nothing.
  if (!top) return;
  more.Add(top);
  more.Add(top->GetClientFeatureCopier());
  QNxNodes waiting = top->GetChildren();
  while (!waiting.empty()) {
    const UloRef<QNxNode> one = waiting.back();
    waiting.pop_back();
    const UloRef<Element> element = one ? one->FindAttribute<Element>() : nullptr;
    // Without a mark the element was off before its owner, so it stays off, unless it lies on the
    // way down to the node that was asked for.
    if (!element || !(element->IsSuppressedByClientFeature() || chain.Contains(one))) continue;
    // The mark goes even if the element is held back below: from then on only its own condition
    // keeps it off. The elements of a nested feature that is held back are not visited and keep
    // their marks for its return.
    element->SetSuppressedByClientFeature(false);
    // Nodes on the chain come back whatever their condition says, since the wanted node could not
    // return without them.
    const auto condition = chain.Contains(one) ? nullptr : QNxConditionalSuppressInfo::Of(one);
    if (one->IsIndirectlySuppressed() || (condition && condition->Holds())) continue;
    more.Add(one);
    const UloRef<QNxClientFeature> nested(one);
    if (!nested) continue;
    more.Add(nested->GetClientFeatureCopier());
    waiting.insert(waiting.end(), nested->GetChildren().begin(), nested->GetChildren().end());
  }
}

void QNxClientFeature::RemoveAssociation(const UloRef<QNxClientFeature>& feature, const UloRef<QNxNode>& node) {
  if (UloRef<QNxSketch> sketch(node); sketch) sketch->SetUnconsumed(feature);
}

UloRef<QNxClientFeature> QNxClientFeature::OwnerOf(const UloRef<QNxNode>& node) {
  const auto element = node ? node->FindAttribute<QNxBrowserClientFeatureChildAttribute>() : nullptr;
  // The parent may be a plain collector, and the conversion then gives null.
  return UloRef<QNxClientFeature>(element ? element->GetParent() : nullptr);
}

void QNxClientFeature::SetDependencyObjects(const QNxNodeSet& objects) {
  // The loop needs a copy, because RemoveDependencyObject changes the list. Objects in both sets
  // keep their dependency untouched, as AddDependencyObject returns at once for those it knows.
  for (const UloRef<QNxNode>& old : QNxNodes(dependencies_)) {
    if (!objects.Contains(old)) RemoveDependencyObject(old);
  }
  for (const UloRef<QNxNode>& object : objects) AddDependencyObject(object);
}

void QNxClientFeature::AddDependencyObject(const UloRef<QNxNode>& object) {
  if (!object || IsInDependencySet(object)) return;
  dependencies_.Append(object);
  // The list and the dependencies of the copier must change together, or the order of computation
  // would not follow the list.
  if (copier_.Get()) copier_->DependOn(object);
}

void QNxClientFeature::RemoveDependencyObject(const UloRef<QNxNode>& object) {
  if (dependencies_.Remove(object) && copier_.Get()) copier_->StopDependingOn(object);
}

void QNxClientFeature::OnDelete() {
  // A copy is walked, since a sketch has access to the list and may take itself out.
  for (const UloRef<QNxNode>& node : QNxNodes(consumed_)) RemoveAssociation(UloRef<QNxClientFeature>(this), node);
  if (copier_.Get()) Ulo::Delete(copier_.Get());
  // The elements are copied before the base class cleans up, so that they can still be told
  // afterwards.
  const QNxNodes elements = GetChildren();
  QNxBrowserCollector::OnDelete();
  for (const UloRef<QNxNode>& element : elements) {  // they stand by themselves again
    if (element) QNxNodeEvent::Raise(element);
  }
}

void ClientFeatureUtil::ToggleParameterVisible(const UloRef<QNxNode>& parameter, bool visible) {
  if (parameter) parameter->SetVisible(visible);
}

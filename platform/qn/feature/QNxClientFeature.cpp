#include "qn/feature/QNxClientFeature.h"

#include "qn/browser/QNxBrowserOrder.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/node/QNxEvents.h"
#include "qn/node/QNxFragment.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxBrowserClientFeatureChildAttribute)
ULO_REGISTER(QNxClientFeatureCopier)
ULO_REGISTER(QNxClientFeature)
ULO_REGISTER(QNxClientObject)
ULO_REGISTER(APICreatedParamAttr)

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
  Ulo::New<QNxBrowserClientFeatureChildAttribute>(Ulo::SegmentOf(child), child, UloRef<QNxBrowserCollector>(this));
}

bool QNxClientFeature::AddElement(const UloRef<QNxNode>& node, bool atFront, bool visible, bool editable,
                                  bool highlight) {
  const UloRef<QNxNode> first = GetChildren().empty() ? UloRef<QNxNode>() : GetChildren().front();
  return InsertElement(node, atFront ? first : UloRef<QNxNode>(), visible, editable, highlight);
}

bool QNxClientFeature::InsertElement(const UloRef<QNxNode>& node, const UloRef<QNxNode>& before, bool visible,
                                     bool editable, bool highlight) {
  if (!node || node->GetFragment() != GetFragment()) return false;
  for (UloRef<QNxClientFeature> owner(this); owner; owner = OwnerOf(owner)) {
    if (owner == node) return false;  // it would hold itself
  }
  if (const UloRef<QNxClientFeature> owner = OwnerOf(node); owner) owner->RemoveElement(node);
  AddChild(node, before);
  const auto attribute = node->FindAttribute<QNxBrowserClientFeatureChildAttribute>();
  if (!attribute) return false;
  attribute->SetVisible(visible);
  attribute->SetEditable(editable);
  attribute->SetHighlightWithFeature(highlight);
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
  RemoveChild(node);
  QNxNodeEvent::Raise(UloRef<QNxNode>(this));
  return true;
}

void QNxClientFeature::RemoveAssociation(const UloRef<QNxClientFeature>& feature, const UloRef<QNxNode>& node) {
  if (UloRef<QNxSketch> sketch(node); sketch) sketch->SetUnconsumed(feature);
}

UloRef<QNxClientFeature> QNxClientFeature::OwnerOf(const UloRef<QNxNode>& node) {
  const auto element = node ? node->FindAttribute<QNxBrowserClientFeatureChildAttribute>() : nullptr;
  return UloRef<QNxClientFeature>(element ? element->GetParent() : nullptr);
}

void QNxClientFeature::SetDependencyObjects(const QNxNodeSet& objects) {
  for (const UloRef<QNxNode>& old : QNxNodes(dependencies_)) {
    if (!objects.Contains(old)) RemoveDependencyObject(old);
  }
  for (const UloRef<QNxNode>& object : objects) AddDependencyObject(object);
}

void QNxClientFeature::AddDependencyObject(const UloRef<QNxNode>& object) {
  if (!object || IsInDependencySet(object)) return;
  dependencies_.Append(object);
  if (copier_.Get()) copier_->DependOn(object);
}

void QNxClientFeature::RemoveDependencyObject(const UloRef<QNxNode>& object) {
  if (dependencies_.Remove(object) && copier_.Get()) copier_->StopDependingOn(object);
}

void QNxClientFeature::OnDelete() {
  for (const UloRef<QNxNode>& node : QNxNodes(consumed_)) RemoveAssociation(UloRef<QNxClientFeature>(this), node);
  if (copier_.Get()) Ulo::Delete(copier_.Get());
  QNxBrowserCollector::OnDelete();
}

void ClientFeatureUtil::ToggleParameterVisible(const UloRef<QNxNode>& parameter, bool visible) {
  if (parameter) parameter->SetVisible(visible);
}

/*
 * Keeps base features grouped below the file that they came from. A child of a file is either a
 * feature itself or a collector that holds one, and FeatureOf sees through both, so sorting and
 * listing treat them alike. MakeFor swaps a feature for such a collector and hands it to
 * InsertChildren, which keeps the children in the order of Group.
 */
#include "qn/feature/QNxImportFileObject.h"

#include "qn/body/QNxBody.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxBaseSolidCollector)
ULO_REGISTER(QNxImportFileObjectCollector)

namespace {
UloRef<QNxFeature> FeatureOf(const UloRef<QNxNode>& child) {
  const UloRef<QNxBaseSolidCollector> solid(child);
  return solid ? solid->GetFeature() : UloRef<QNxFeature>(child);
}

// The group in which a child is listed: surfaces of several bodies come first, then other surfaces, then the rest.
int Group(const UloRef<QNxNode>& child) {
  const UloRef<QNxFeature> feature = FeatureOf(child);
  if (!feature || !feature->IsSurfaceFeature()) return 2;
  return feature->State<QNxMultiBody>(0) ? 0 : 1;
}

UloRef<QNxImportFileObjectCollector> FileOf(const UloRef<QNxNode>& child) {
  // Null also when the parent is another kind of collector, such as a QNxBaseSolidCollector.
  const auto own = child ? child->FindAttribute<QNxBrowserCollectorChildAttribute>() : nullptr;
  return UloRef<QNxImportFileObjectCollector>(own ? own->GetParent() : nullptr);
}
}  // namespace

UloRef<QNxFeature> QNxBaseSolidCollector::GetFeature() const {
  for (const UloRef<QNxNode>& child : GetChildren()) {
    if (UloRef<QNxFeature> feature(child); feature) return feature;
  }
  return {};
}

UloRef<QNxBaseSolidCollector> QNxBaseSolidCollector::Of(const UloRef<QNxFeature>& feature) {
  const auto child = feature ? feature->FindAttribute<QNxBrowserCollectorChildAttribute>() : nullptr;
  return child ? UloRef<QNxBaseSolidCollector>(child->GetParent()) : nullptr;
}

UloRef<QNxBaseSolidCollector> QNxBaseSolidCollector::MakeFor(const UloRef<QNxFeature>& feature) {
  UloRef<QNxNode> parent = QNxBrowserUtil::GetBrowserParent(feature);
  if (UloRef<QNxFeature>(parent)) {  // a later one has taken it below itself
    // Brought to the top level first, or the new collector would be placed below that later
    // feature, too.
    QNxBrowserUtil::MakeTopLevelBrowserNode(feature, nullptr);
    parent = nullptr;
  }
  // Has to be read before the feature joins the new collector, since FileOf goes by the parent
  // that the feature has now.
  const UloRef<QNxImportFileObjectCollector> file = FileOf(feature);
  if (file) file->RemoveChild(feature);
  const auto collector = QNx::Make<QNxBaseSolidCollector>(feature->GetFragment(), feature->GetBrowserLabel());
  const UloRef<QNxPart> part = QNxFormInWork::Of(feature);
  // The feature's own row marks the place, so this comes before the row is hidden.
  part->MakeBrowserVisible(collector, parent, feature, QNxBrowserUtil::eAfter);
  collector->AddChild(feature);
  QNxBrowserUtil::HideBrowserChild(collector, feature);
  QNxNodeEvent::Raise(collector);
  if (file) {  // it stands there for the feature
    QNxNodes lists[3];
    // Group needs the feature inside the collector, so AddChild must have run. A solid gives 2 and
    // lands in the last list.
    lists[Group(collector)].push_back(collector);
    file->InsertChildren(part, lists[0], lists[1], lists[2]);
  }
  return collector;
}

void QNxImportFileObjectCollector::InsertChildren(const UloRef<QNxPart>&, const QNxNodes& multiBodySurfaces,
                                                  const QNxNodes& otherSurfaces, const QNxNodes& others) {
  const QNxNodes* const lists[] = {&multiBodySurfaces, &otherSurfaces, &others};
  for (int group = 0; group < 3; ++group) {
    // Finds the first child of a later group. With children of groups 0, 0, 2 a new one of group 1
    // goes before the third; for group 2 nothing is found and there is no node to go before. This
    // relies on the children being in group order already and on the caller filling the lists by
    // Group.
    const auto after = std::find_if(GetChildren().begin(), GetChildren().end(),
                                    [group](const UloRef<QNxNode>& child) { return Group(child) > group; });
    // Held as a reference to the node, since the loop changes the list into which the iterator
    // points.
    const UloRef<QNxNode> before = after == GetChildren().end() ? UloRef<QNxNode>() : *after;
    for (const UloRef<QNxNode>& node : *lists[group]) {
      if (const auto file = FileOf(node); file) file->RemoveChild(node);
      AddChild(node, before);
      QNxBrowserUtil::MakeBrowserVisible(node, UloRef<QNxNode>(this), before, QNxBrowserUtil::eBefore);
    }
  }
}

std::vector<UloRef<QNxFeature>> QNxImportFileObjectCollector::GetBaseFeatures() const {
  std::vector<UloRef<QNxFeature>> features;
  for (const UloRef<QNxNode>& child : GetChildren()) {
    if (UloRef<QNxFeature> feature = FeatureOf(child); feature) features.push_back(feature);
  }
  return features;
}

std::vector<UloRef<QNxBody>> QNxImportFileObjectCollector::GetInputBodies() const {
  std::vector<UloRef<QNxBody>> bodies;
  for (const UloRef<QNxFeature>& feature : GetBaseFeatures()) {
    // Features without a body as result are skipped, so positions here need not match those of
    // GetBaseFeatures.
    if (UloRef<QNxBody> body = feature->State<QNxBody>(QNxBase::kResult); body) bodies.push_back(body);
  }
  return bodies;
}

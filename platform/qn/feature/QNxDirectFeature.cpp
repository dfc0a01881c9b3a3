/*
 * Links children to two browser collectors, one for a run of direct edits and one for a body
 * partition. Attach puts a child attribute on the node, and a direct edit also writes a kind
 * number into it. The partition stores no reference to its steps: its getters search the child
 * list anew on every call, by class for the plane and the sketch, by template GUID and operation
 * for the features.
 */
#include "qn/feature/QNxDirectFeature.h"

#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "ulo/Ulo.h"

ULO_REGISTER(QNxDirectFeatureChildAttr)
ULO_REGISTER(QNxDirectFeature)
ULO_REGISTER(QNxPartitionFeatureChildAttr)
ULO_REGISTER(QNxPartitionFeature)

void QNxDirectFeature::Attach(const UloRef<QNxNode>& child) {
  // The attribute is made in the segment of the child, which need not be asked of the collector.
  Ulo::New<QNxDirectFeatureChildAttr>(Ulo::SegmentOf(child), child, UloRef<QNxBrowserCollector>(this));
}

void QNxDirectFeature::AddChild(const UloRef<QNxNode>& feature, uint16_t kind) {
  // The base call goes first, because the kind is written into an attribute that the child must
  // already carry. With a null feature no kind is set.
  QNxBrowserCollector::AddChild(feature);
  const auto attribute = feature ? feature->FindAttribute<QNxDirectFeatureChildAttr>() : nullptr;
  if (attribute) attribute->SetKind(kind);
}

// The result of Find is used unchecked, so g_guid must have an entry among the feature kinds.
uint32_t QNxDirectFeature::GetObjectType() const { return QNxFeatureKind::Find(g_guid)->objectType; }

QNxPartitionFeature::QNxPartitionFeature(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& offset,
                                         const UloRef<QNxBool>& flip, const UloRef<QNxReal>& postDiameter,
                                         const UloRef<QNxReal>& depth, const UloRef<QNxReal>& taper,
                                         const UloRef<QNxReal>& tolerance, const Circles& posts, const Circles& holes)
    : QNxBrowserCollector(fragment),
      offset_(offset),
      flip_(flip),
      postDiameter_(postDiameter),
      depth_(depth),
      taper_(taper),
      tolerance_(tolerance),
      posts_(posts),
      holes_(holes) {}

void QNxPartitionFeature::Attach(const UloRef<QNxNode>& child) {
  Ulo::New<QNxPartitionFeatureChildAttr>(Ulo::SegmentOf(child), child, UloRef<QNxBrowserCollector>(this));
}

// Only the flip is deleted here, before the base cleans up; the offset and the other reals are
// left alone.
void QNxPartitionFeature::OnDelete() {
  Ulo::Delete(flip_.Get());  // nobody else has used it
  QNxBrowserCollector::OnDelete();
}

uint32_t QNxPartitionFeature::GetObjectType() const { return QNxFeatureKind::Find(g_guid)->objectType; }

namespace {
template <class T>
UloRef<T> ChildOfClass(const QNxPartitionFeature& partition) {
  // The first match in child order wins, so a second plane or sketch would never be returned.
  for (const UloRef<QNxNode>& child : partition.GetChildren()) {
    if (UloRef<T> found(child); found) return found;
  }
  return {};
}

// Whether a feature joins or cuts: holes are extrusions that cut, posts such that join.
bool DoesOperation(const UloRef<QNxFeature>& feature, int operation) {
  // The first operation state decides, even if a later one would match.
  for (const UloRef<QNxState>& state : feature->GetStates()) {
    if (UloRef<QNxOperationEnum> own(state); own) return own->GetValue() == operation;
  }
  return false;
}

// An operation of 0 accepts any feature with the template GUID. Hole and post share the extrusion
// GUID, so they need the operation to be told apart.
UloRef<QNxFeature> ChildOfKind(const QNxPartitionFeature& partition, const HWxGUID& kind, int operation = 0) {
  for (const UloRef<QNxNode>& child : partition.GetChildren()) {
    const UloRef<QNxFeature> feature(child);
    if (!feature || feature->GetTemplateGUID() != kind) continue;
    if (!operation || DoesOperation(feature, operation)) return feature;
  }
  return {};
}
}  // namespace

UloRef<QNxPlane> QNxPartitionFeature::GetPlane() const { return ChildOfClass<QNxPlane>(*this); }
UloRef<QNxPlanarSketch> QNxPartitionFeature::GetSketch() const { return ChildOfClass<QNxPlanarSketch>(*this); }
UloRef<QNxFeature> QNxPartitionFeature::GetSplit() const { return ChildOfKind(*this, QNxSplit::g_guid); }
UloRef<QNxFeature> QNxPartitionFeature::GetHole() const {
  return ChildOfKind(*this, QNxExtrusion::g_guid, QNxOperationEnum::E_Cut);
}
UloRef<QNxFeature> QNxPartitionFeature::GetPost() const {
  return ChildOfKind(*this, QNxExtrusion::g_guid, QNxOperationEnum::E_Join);
}

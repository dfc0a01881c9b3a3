/*
 * Records which features take a sketch, places the sketch in the browser to match, and manages the
 * geometry that planar and 3D sketches hold. SetConsumed and SetUnconsumed are a pair: both change
 * consumers_, and for a client feature also its list of consumed nodes and its dependency on the
 * sketch. GetFeatures, IsConsumed and the queries of QNxSketchUtil read that list and pass over
 * entries that have become null. Points and normals that follow something else get a driver
 * constraint, which is computed once by hand when it is made.
 */
#include "qn/sketch/QNxSketch.h"

#include "qn/browser/QNxBrowserOrder.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxEvents.h"
#include "qn/sketch/QNxConstraint2.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"

ULO_REGISTER(QNxSketch)
ULO_REGISTER(QNxPlanarSketch)
ULO_REGISTER(QNxSketch3d)
ULO_REGISTER(QNxSketchRigidSetDef)
ULO_REGISTER(QNxPicture)

namespace {
// Keeps a vector along the Z axis of a transform.
class QNxTransformNormal : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxTransformNormal, QNxDirectedConstraint, 0)
 public:
  QNxTransformNormal(const UloRef<QNxFragment>& fragment, const UloRef<QNxTransform>& transform,
                     const UloRef<QNxVector3>& normal)
      : QNxDirectedConstraint(fragment, {transform}, {normal}) {}
  bool EndsWithUsers() const override { return false; }

  // Gives the vector length 1 even if the transform scales: a Z axis that comes out as (0, 0, 2)
  // is stored as (0, 0, 1). Without a transform the vectors keep their value, and the result is
  // still success.
  HWxResult Compute(QNxComputeContext*) override {
    const UloRef<QNxTransform> transform(Inputs().empty() ? nullptr : Inputs().front());
    for (const UloRef<QNxNode>& user : Users()) {
      const UloRef<QNxVector3> normal(user);
      if (normal && transform) normal->SetVector((transform->GetTransform() * WrgVector3d::kZAxis).normal());
    }
    return {};
  }

 private:
  QNxTransformNormal() = default;
};
ULO_REGISTER(QNxTransformNormal)
}  // namespace

void QNxSketch::SetConsumed(const UloRef<QNxNode>& feature, bool shared, QNxNodeSet*, std::nullptr_t) {
  // A feature counts once. A second call with the same one changes nothing, not even when it
  // passes shared as true.
  if (!feature || consumers_.Contains(feature)) return;
  consumers_.Append(feature);
  const UloRef<QNxClientFeature> client(feature);
  if (client) {
    client->consumed_.Append(UloRef<QNxNode>(this));
    client->DependOn(UloRef<QNxNode>(this));
  }
  // Counted after the append, so the new feature is included: the first one gives 1 and leaves the
  // sketch unshared, the second gives 2 and marks it shared. This must come before ShowBelow,
  // which chooses its way by IsShared.
  QNxNodes consumers;
  GetFeatures(consumers);
  // A client feature leaves it where it was, too.
  if (shared || consumers.size() > 1 || (client && IsBrowserVisible())) MarkShared();
  if (IsBrowserVisible()) ShowBelow(feature);
}

// A sketch goes below the feature that takes it. One that others share stands at the top level again, too.
void QNxSketch::ShowBelow(const UloRef<QNxNode>& feature) {
  const UloRef<QNxNode> self(this);
  if (!IsShared()) return QNxBrowserUtil::NestBrowserNode(feature, self, nullptr);
  QNxNodeSet above;
  // The parents are read before the move to the top level, because the loop at the end adds the
  // sketch below each of them again, together with the new feature.
  QNxBrowserUtil::GetBrowserParents(self, above);
  QNxBrowserUtil::MakeTopLevelBrowserNode(self, nullptr);
  if (QNxBrowserUtil::IsAnyNode1BelowAnyNode2(self, feature)) {  // it must be there when the feature is computed
    const UloRef<QNxNode> top = QNxBrowserUtil::GetTopLevelBrowserParent(feature);
    QNxBrowserUtil::MakeBrowserVisible(self, nullptr, top, QNxBrowserUtil::eBefore);
  }
  above.Add(feature);
  for (const UloRef<QNxNode>& parent : above) QNxBrowserOrder::MakeInfo(parent)->AddChild(self);
  QNxNodeEvent::Raise(self);
}

void QNxSketch::SetUnconsumed(const UloRef<QNxNode>& feature, bool) {
  // A feature that was not recorded has nothing to undo, so the browser is left alone too.
  if (!consumers_.Remove(feature)) return;
  if (UloRef<QNxClientFeature> client(feature); client) {
    client->consumed_.Remove(UloRef<QNxNode>(this));
    // A client feature that owns the sketch goes on depending on it, even when it no longer
    // consumes it.
    if (QNxClientFeature::OwnerOf(UloRef<QNxNode>(this)) != client) client->StopDependingOn(UloRef<QNxNode>(this));
  }
  if (!IsBrowserVisible()) return;
  // Nothing here takes the shared mark back. When A and B share a sketch and A lets go, it stays
  // where it is and only its entry below A goes. When B lets go as well, no consumer is left and
  // it moves to the top level.
  if (!IsConsumed() || !IsShared()) QNxBrowserUtil::MakeTopLevelBrowserNode(UloRef<QNxNode>(this), nullptr);
  QNxBrowserUtil::RemoveBrowserChild(feature, UloRef<QNxNode>(this));
}

void QNxSketch::GetFeatures(QNxNodeOutput features) const {
  for (const UloRef<QNxNode>& consumer : consumers_) {
    if (consumer) features.Add(consumer);
  }
}

bool QNxSketch::IsConsumed() const {
  return std::any_of(consumers_.begin(), consumers_.end(), [](const auto& consumer) { return !!consumer; });
}

QNxPlanarSketch::QNxPlanarSketch(const UloRef<QNxFragment>& fragment, const UloRef<QNxTransform>& transform)
    : QNxSketch(fragment), transform_(transform) {
  DependOn(transform);
}

UloRef<QNxVector3> QNxPlanarSketch::GetNormal() {
  // Later calls return the same vector. The driver is computed here at once, so the caller gets a
  // vector that is already set; without a transform the result is null.
  if (!normal_.Get() && transform_.Get()) {
    normal_ = QNx::Make<QNxVector3>(GetFragment());
    (void)QNx::Make<QNxTransformNormal>(GetFragment(), transform_, normal_)->Compute(nullptr);
  }
  return normal_;
}

bool QNxPlanarSketch::IsFPTransSourceSketch() const {
  return static_cast<bool>(FindAttribute<QNxFPTransSourceSketchAttribute>());
}

// Adds up the freedom of single pieces: 2 for a point, 3 for a block instance, and 1 for the
// radius of a circle without a diameter constraint. A loose centre with such a circle gives 2 + 1
// = 3, and a diameter brings that down to 2. Other curves add nothing of their own.
int QNxPlanarSketch::GetDOF() const {
  int free = 0;
  for (const UloRef<QNxGeometry2>& geometry : geometries_) {
    if (!geometry || geometry->IsGeomFlagOn(QNxGeometry::kReference | QNxGeometry::kGrounded)) continue;
    if (geometry->GetGeomType() == QNxGeometry::E_Point) free += 2;
    if (geometry->GetGeomType() == QNxGeometry::E_BlockInstance) free += 3;
    const auto isDiameter = [](const UloRef<QNxNode>& input) { return !!UloRef<QNxDiameter2>(input); };
    const UloRef<QNxArc2> arc(geometry);
    if (arc && !arc->GetStartPoint() && std::ranges::none_of(arc->Inputs(), isDiameter)) ++free;  // a circle's radius
  }
  return free;
}

void QNxPlanarSketch::CleanReferenceGeometry() {
  for (const UloRef<QNxGeometry2>& geometry : geometries_) {
    if (!geometry || !geometry->IsGeomFlagOn(QNxGeometry::kReference)) continue;
    // Only the first input is looked at. The geometry stays reference geometry only if that is a
    // QNxReferenceWorkPointId that still has its source.
    const UloRef<QNxReferenceWorkPointId> driver(geometry->Inputs().empty() ? nullptr : geometry->Inputs().front());
    if (driver && driver->GetSource()) continue;
    Ulo::Delete(driver);
    geometry->SetGeomFlag(QNxGeometry::kReference, false);
  }
}

void QNxPlanarSketch::OnDelete() {
  if (const UloRef<QNxVector3> normal = normal_.Get()) {
    // The drivers are noted before the normal is deleted, since they are reached through its
    // inputs.
    const QNxNodes drivers = normal->Inputs();
    Ulo::Delete(normal);
    for (const UloRef<QNxNode>& driver : drivers) Ulo::Delete(driver);
  }
  // Each piece leaves the list before it is deleted, so the list does not hold it during the
  // deletion. The size is read again in each round, which also allows for a deletion that shortens
  // the list.
  while (!geometries_.empty()) {
    const UloRef<QNxGeometry2> last = geometries_->back();
    geometries_.Erase(geometries_.size() - 1);
    Ulo::Delete(last);
  }
  QNxSketch::OnDelete();
}

// Null and geometry that is already in the list are ignored. The list and the link back to the
// sketch are set together and must agree.
void QNxSketch3d::AddGeometry(const UloRef<QNxGeometry3>& geometry) {
  if (!geometry || geometries_.Contains(geometry)) return;
  geometries_.Append(geometry);
  geometry->sketch_ = UloRef<QNxSketch3d>(this);
}

std::vector<UloRef<QNxGeometry3>> QNxSketch3d::GetNestedWorkFeatures() const {
  // Filters a copy; the list of the sketch itself stays as it is.
  std::vector<UloRef<QNxGeometry3>> nested = geometries_;
  std::erase_if(nested, [](const auto& geometry) { return !geometry || !geometry->IsWorkGeometry(); });
  return nested;
}

void QNxSketch3d::OnDelete() {
  while (!geometries_.empty()) {
    const UloRef<QNxGeometry3> last = geometries_->back();
    geometries_.Erase(geometries_.size() - 1);
    Ulo::Delete(last);
  }
  QNxSketch::OnDelete();
}

// A block definition makes a transform of its own, where other planar sketches are given one.
QNxSketchRigidSetDef::QNxSketchRigidSetDef(const UloRef<QNxFragment>& fragment)
    : QNxPlanarSketch(fragment, QNx::Make<QNxTransform>(fragment)) {}

QNxPicture::QNxPicture(const UloRef<QNxPlanarSketch>& sketch)
    : QNxNode(sketch ? sketch->GetFragment() : nullptr), sketch_(sketch) {
  DependOn(sketch);
}

UloRef<QNxPoint2> QNxSketchUtil::ProjectPoint(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPoint3>& point) {
  if (!sketch || !point) return {};
  // The point starts at a default position, and computing its driver below moves it to the foot.
  // The result of that is not passed on, so the point is returned even if the computation fails.
  // The reference flag is what CleanReferenceGeometry looks for later.
  const UloRef<QNxPoint2> projected = Ulo::New<QNxPoint2>(Ulo::SegmentOf(sketch), sketch, WrgPoint2d());
  projected->SetGeomFlag(QNxGeometry::kReference);
  (void)QNx::Make<QNxReferenceWorkPointId>(sketch->GetFragment(), point, projected)->Compute(nullptr);
  return projected;
}

bool QNxSketchUtil::ShouldMakeSketchInvisible(const UloRef<QNxSketch>& sketch) {
  return sketch && sketch->IsConsumed() && !sketch->IsShared();
}

bool QNxSketchUtil::IsConsumedSketchPurgeable(const UloRef<QNxSketch>& sketch) {
  QNxNodes consumers;
  if (sketch) sketch->GetFeatures(consumers);
  // A null sketch leaves the list empty, so the size test fails before the sketch is used. A
  // sketch that nothing consumes gives false as well.
  return consumers.size() == 1 && !sketch->IsShared();
}

void QNxPicture::SetBytes(std::vector<uint8_t> bytes) { bytes_ = std::move(bytes); }

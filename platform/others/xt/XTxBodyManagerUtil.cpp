/*
 * Keeps the body managers of parts in step with the model. A single object, made at static
 * initialisation, serves the IFxBodyManagerUtil interface and listens for deleted features and
 * bodies. Its callbacks lead to RecordFeature, RecordBody and RecordSketch, which read the present
 * state of a node and write it to the manager that ManagerOf finds; without a manager nothing is
 * recorded. The queries IsConsumed, IsDisplayed and ListBodies ask the part or body itself, not
 * the manager.
 */
#include <algorithm>

#include "hwx/HWxGuidForIFx.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxEnum.h"
#include "ulo/Ulo.h"
#include "ulo/UloInterfaceOf.h"
#include "ulo/UloObjectObserver.h"

namespace {
// It knows the folded part only.
XTxBodyManager* ManagerOf(const UloRefBase& object) {
  const UloRef<QNxPart> flat = QNxFormInWork::FlatIn(Ulo::DatabaseOf(object));
  // The flat part shares the database with the folded one, so the part of the object has to be
  // compared before the manager of the database is used.
  if (flat && QNxFormInWork::Of(object) == flat) return nullptr;
  return XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(object), true);
}

void RecordBody(XTxBodyManager& manager, const UloRef<QNxBody>& body) {
  if (!body->IsResult()) return;
  const std::uint32_t id = body->GetNodeId();
  // Starts from the known facts, so that shrinkwrap, which is not set here, survives.
  XTxBodyManager::Body facts = manager.GetBody(id);
  facts.surface = body->GetType() == OWx::eSurface;
  // Settled at the first record only: a solid that later turns into a surface still reads as
  // originally solid.
  if (!manager.HasBody(id)) facts.originallySolid = !facts.surface;
  facts.current = body->IsLeft();
  facts.consumed = body->IsConsumed();
  manager.SetBody(id, facts);
}

bool AddsVolume(const UloRef<QNxFeature>& feature) {
  for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
    // The first changer of a body is the feature that made it, and making a body counts as adding
    // volume. A feature that only changes bodies of others needs a join among its states to count.
    if (body && !body->GetChangers().empty() && body->GetChangers().front() == feature) return true;
  }
  const QNxStates states = feature->GetStates();
  return std::any_of(states.begin(), states.end(), [](const UloRef<QNxState>& state) {
    const UloRef<QNxOperationEnum> operation(state);
    return operation && operation->GetValue() == QNxOperationEnum::E_Join;
  });
}

void RecordFeature(const UloRef<QNxFeature>& feature) {
  XTxBodyManager* manager = ManagerOf(feature);
  if (!manager) return;
  XTxBodyManager::Ids bodies;
  for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
    // The same test as in RecordBody, so no feature is linked to a body that would get no entry.
    if (body && body->IsResult()) bodies.push_back(body->GetNodeId());
  }
  manager->SetFeature(feature->GetNodeId(), AddsVolume(feature), bodies);
  // Has to follow SetFeature(), because SetComatose() ignores a feature that has no entry yet.
  manager->SetComatose(feature->GetNodeId(), feature->IsComatose());
  // Refreshes the facts of the bodies that the feature uses. Its output bodies get only their
  // links above; their facts come with the changed bodies in PartUpdated().
  for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) {
    if (body) RecordBody(*manager, body);
  }
}

void RecordSketch(const UloRef<QNxSketch>& sketch) {
  XTxBodyManager* manager = ManagerOf(sketch);
  if (!manager) return;
  manager->SetSketchVisible(sketch->GetNodeId(), sketch->IsVisible());
  manager->SetSketchConsumed(sketch->GetNodeId(), sketch->IsConsumed());
}

// Follows the updates of all parts, so that the managers cost by what changes.
class BodyManagerUtil final : public UloStaticInterfaceOf<IFxBodyManagerUtil>, public UloObjectObserver {
 public:
  BodyManagerUtil() : UloStaticInterfaceOf(HWxGuidForIFxBodyManagerUtil()) {
    for (const UloObserveKey& key : {UloObserveKey{&QNxFeature::Meta}, UloObserveKey{&QNxBody::Meta}}) {
      // Asks to be told before the deletion, as Forget() still reads the type, the node id and the
      // database of the object.
      UloNotifier::NotifyOnEventTo(key, UloEventSet::Of({UloEvent::kDeleted}, UloEventSet::kPre), this);
    }
  }

  void FeatureCreated(const UloRef<QNxFeature>& feature) override { RecordFeature(feature); }
  // The two lists of bodies are not needed: RecordFeature() reads the present outputs, and
  // SetFeature() drops the links that are gone.
  void FeatureEdited(const UloRef<QNxFeature>& feature, const Bodies&, const Bodies&) override {
    RecordFeature(feature);
  }
  void PartChanged(const UloRef<QNxPart>& part) override {
    // Goes over all features of the part, whereas PartUpdated() visits only what the update
    // reports.
    for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) RecordFeature(feature);
  }
  void PartUpdated(const UloRef<QNxPart>&, const QNxComputeContext& update) override {
    for (const UloRef<QNxNode>& node : update.SuppressedNodes()) {
      if (const UloRef<QNxFeature> feature(node); feature) RecordFeature(feature);
    }
    for (const UloRef<QNxNode>& node : update.ComputedNodes()) {
      if (const UloRef<QNxFeature> feature(node); feature) RecordFeature(feature);
      if (const UloRef<QNxSketch> sketch(node); sketch) RecordSketch(sketch);
    }
    for (const UloRef<QNxBody>& body : update.ChangedBodies()) {
      if (XTxBodyManager* manager = ManagerOf(body)) RecordBody(*manager, body);
    }
  }
  void SketchAdded(const UloRef<QNxSketch>& sketch) override { RecordSketch(sketch); }

  bool IsConsumed(const UloRef<QNxPart>& part, std::uint32_t id) override {
    // A null part, or an id for which the part has no body, reads as not consumed.
    const UloRef<QNxBody> body = part ? part->GetBody(id) : UloRef<QNxBody>();
    return body && body->IsConsumed();
  }
  bool IsDisplayed(const UloRef<QNxBody>& body) override { return body && body->IsLeft(); }
  void ListBodies(const UloRef<QNxPart>& part, Bodies& bodies) override {
    // Appends to what the caller has in the list. Unlike in IsConsumed(), the part must not be
    // null.
    const Bodies all = part->GetBodies();
    bodies.insert(bodies.end(), all.begin(), all.end());
  }

  bool OnEvent(const UloEvent* event) override {
    if (event->Event() == UloEvent::kDeleted) Forget(event->SubjectRef());
    return false;
  }

 private:
  static void Forget(const UloRef<UloIDed>& object) {
    XTxBodyManager* manager = ManagerOf(object);
    if (!manager) return;
    // RemoveFeature() and RemoveBody() both clear the links in the two directions, so a feature
    // and its bodies can be deleted in either order.
    if (const UloRef<QNxFeature> feature(object); feature) manager->RemoveFeature(feature->GetNodeId());
    if (const UloRef<QNxBody> body(object); body) manager->RemoveBody(body->GetNodeId());
  }
};

// Made for what its constructor registers. It is not deleted here, so the pointer given to the
// notifier stays valid.
[[maybe_unused]] BodyManagerUtil* const util = new BodyManagerUtil;
}  // namespace

/*
 * Runs a feature's computation and keeps the links between it and its bodies in step with the
 * result. Compute checks the drivers, takes a result made ahead or runs a QNxFeatureStep, and
 * hands it to Take, which updates the bodies as well as used_ and outputs_. Undo and OnDelete take
 * these links back, and BodyDeleted drops a body from both lists. The rest finds sketches and
 * neighbours, makes names and versions, and handles features stored in earlier revisions.
 */
#include "qn/feature/QNxFeature.h"

#include <optional>

#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserOrder.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/compute/HWxHospital.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/compute/QNxUpdate.h"
#include "qn/feature/QNxFeatureMigration.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/feature/QNxTemplate.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxFragment.h"
#include "qn/node/QNxNodeSet.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/UloGeometry.h"
#include "ulo/UloLater.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloSegmentMigrator.h"
#include "zo/body/NameLog.h"
#include "zo/entities/Bodies.h"

ULO_REGISTER(QNxFeature)

namespace {
constexpr HWxSource Fail{"qn\\QNxFeature"};
constexpr uint32_t W_NoComputation = 0xA00D0010;  // nothing here computes features of this kind
constexpr uint32_t E_DriverFails = 0xE00D0002;
constexpr int kBehaviour = 2002, kNaming = 6;

// Finds the first driver that could not be computed, and why: it has left the values that it drives as they were.
std::optional<std::wstring> FindFailedDriver(const UloRef<QNxFeature>& feature) {
  const UloRef<HWxHospital> hospital = HWxHospital::Of(Ulo::DatabaseOf(feature));
  if (!hospital || hospital->GetPatients().empty()) return std::nullopt;
  // The set grows while it is walked, which is why the loop goes by index and asks for the count
  // again each time. Being a set, it visits a shared input once.
  QNxNodeSet needed(feature->Inputs());
  for (size_t i = 0; i < needed.Count(); ++i) {
    const UloRef<QNxNode> node = needed.Nodes()[i];
    if (!node || UloRef<QNxFeature>(node) || UloRef<QNxBody>(node)) continue;  // their steps stand for themselves
    if (node->IsComatose() && node->IsUnsuppressed()) return hospital->GetTooltip(node);
    needed.Add(node->Inputs());
  }
  return std::nullopt;
}

// A feature may need one point of a sketch only.
UloRef<QNxSketch> SketchOf(const UloRef<QNxNode>& input) {
  if (const UloRef<QNxGeometry2> drawn(input); drawn) return drawn->GetPlanarSketch();
  if (const UloRef<QNxGeometry3> drawn(input); drawn) return drawn->GetSketch3d();
  // Null for an input that is neither a sketch nor drawn in one.
  return UloRef<QNxSketch>(input);
}
}  // namespace

const UloObserveKey QNxFeature::bObserveBit{&QNxFeature::Meta};

int NamingVersion_LATEST() { return kNaming; }
int QNxFeatureVersionUtil::GetFeatureBehavioralVersion() { return kBehaviour; }

// A naming version set by XTxNamingVersionCtrl wins unless it is 0. The behaviour version is taken
// as given when positive, so -2 and 0 both become 2002.
QNxFeature::QNxFeature(const UloRef<QNxFragment>& fragment, const UloRef<QNxTemplate>& made, int version)
    : QNxInstance(fragment, made),
      namingVersion_(XTxNamingVersionCtrl::Current() ? XTxNamingVersionCtrl::Current() : kNaming) {
  SetBirthday(version > 0 ? version : kBehaviour);
  QNxBrowserOrder::PlaceBefore(this, nullptr);
}

uint32_t QNxFeature::GetObjectType() const { return GetTemplate() ? GetTemplate()->GetObjectType() : 0; }

std::vector<UloRef<QNxBody>> QNxFeature::GetConsumedBodies() const {
  std::vector<UloRef<QNxBody>> consumed;
  for (const UloRef<QNxBody>& body : used_) {
    if (body && body->IsConsumedBy(this)) consumed.push_back(body);
  }
  return consumed;
}

// Made from the two node ids alone, so the order of the inputs has no influence on it.
// QNxFaceOrigin::SourceOf calls this again to trace names back, so a change here would cut faces
// off from their sources.
zox::FeatureName QNxFeature::NameFor(const UloRef<QNxNode>& input) const {
  return zox::Mix(zox::NameOfNode(input->GetNodeId()), zox::NameOfNode(GetNodeId()));
}

bool QNxFeature::IsSurfaceFeature() const { return static_cast<bool>(FindAttribute<QNxSurfaceFeatureAttr>()); }

bool QNxFeature::IsSurfaceFeature(UloRef<QNxBody>& result) const {
  const UloRef<QNxSurfaceFeatureAttr> surface = FindAttribute<QNxSurfaceFeatureAttr>();
  // For other features, result stays as the caller left it.
  if (surface) result = State<QNxBody>(surface->GetIndex());
  return static_cast<bool>(surface);
}

UloRef<QNxFeature> QNxFeature::GetPrevious() const {
  const UloRef<QNxFeature> self(this);
  for (UloRef<QNxNode> node = self; node;) {
    // Nodes in the browser order that are no features are passed over.
    node = QNxBrowserOrder::Previous(node);
    if (const UloRef<QNxFeature> feature(node); feature) return feature;
  }
  return {};
}

void QNxFeature::GetSketches(std::vector<UloRef<QNxSketch>>& sketches) const {
  const UloRef<QNxNode> self(this);
  QNxNodeSet seen{self};
  for (size_t i = 0; i < seen.Count(); ++i) {
    const UloRef<QNxNode> node = seen.Nodes()[i];
    for (const UloRef<QNxNode>& input : node->Inputs()) {
      // Add tells whether the sketch is new, so each is listed at most once. It also joins the
      // walk, so that sketches on which it depends are met, too.
      if (const UloRef<QNxSketch> sketch = SketchOf(input); seen.Add(sketch)) {
        QNxNodeSet consumers;
        sketch->GetFeatures(consumers);
        // A sketch further up may belong to another feature; it counts here only if it names this
        // one among its consumers.
        if (consumers.Contains(self)) sketches.push_back(sketch);
      }
      // The walk stops at other features, whose inputs are their own matter.
      if (!UloRef<QNxFeature>(input)) seen.Add(input);
    }
  }
}

HWxResult QNxFeature::Compute(QNxComputeContext* context) {
  const UloRef<QNxFeature> self(this);
  const UloRef<QNxTemplate> made = GetTemplate();
  const QNxFeatureKind* kind = GetKind();
  // The features of a placed catalog feature stand below it.
  if (made && !kind && made->IsTemplateFlagOn(QNxTemplate::kCatalogFeature)) return {};
  if (!kind || !kind->compute) return Fail(W_NoComputation, 71, made ? made->GetName() : std::wstring());
  const auto reason = FindFailedDriver(self);
  QNxUpdate* update = GetFragment()->update_;
  // A result computed ahead is used only while no driver has failed, since it would otherwise hide
  // the failure.
  if (const auto made = update && !reason ? update->Ahead().Take(self) : nullptr) {
    Take(*made, true);
    return {};
  }
  QNxFeatureStep step(self, context);
  // With a failed driver the step isn't run, yet Take still gets it, empty. The bodies used before
  // are then kept as looked at, and the outputs stay.
  const HWxResult result = reason ? Fail(E_DriverFails, 93, *reason) : step.Run();
  // The reference is checked because the feature may be gone after the run.
  if (self) Take(step, result.IsOk());
  return result;
}

// Takes over what a computation did. Of a failed one only remains which bodies it has looked at: when they change, it
// may succeed.
void QNxFeature::Take(QNxFeatureStep& step, bool succeeded) {
  const UloRef<QNxFeature> self(this);
  // Copies, because both fields are replaced below while the old lists are still needed.
  const std::vector<UloRef<QNxBody>> before = used_, made = outputs_;
  std::vector<UloRef<QNxBody>> used, outputs;
  for (QNxFeatureStep::Use& use : step.uses_) {
    if (!use.body) continue;
    used.push_back(use.body);
    if (succeeded && use.changed) {
      // A changed body without a shape was used up: it is told so by Left but is no output. The
      // test must come before the shape is moved away in the next line.
      if (use.shape) outputs.push_back(use.body);
      use.body->Left(self, std::move(use.shape));
    } else {
      use.body->Looked(self);
    }
  }
  // Bodies that this computation no longer dealt with. If A and B were used before and now A and C
  // are, success makes B forget the feature and leaves A and C; failure keeps all three as looked
  // at.
  for (const UloRef<QNxBody>& body : before) {
    if (!body || step.places_.contains(body)) continue;
    if (succeeded) {
      body->Forget(self);
    } else {
      body->Looked(self);
      used.push_back(body);
    }
  }
  used_ = std::move(used);
  if (!succeeded) return;
  for (const UloRef<QNxBody>& body : outputs) body->DependOn(self);
  outputs_ = std::move(outputs);
  for (const UloRef<QNxBody>& body : made) {
    // A body that is also a state of the feature keeps its dependency though it is no longer an
    // output.
    if (body && !outputs_.Contains(body) && !HasState(body)) body->StopDependingOn(self);
  }
}

// Leaves outputs_ alone, which OnDelete still reads afterwards.
void QNxFeature::Undo() {
  const UloRef<QNxFeature> self(this);
  for (const UloRef<QNxBody>& body : used_) {
    if (body) body->Forget(self);
  }
  used_ = std::vector<UloRef<QNxBody>>();
}

void QNxFeature::BodyDeleted(const UloRef<QNxBody>& body) {
  used_.Remove(body);
  outputs_.Remove(body);
  MarkEdited(true);
}

void QNxFeature::OnDelete() {
  // Has to come first: only when the bodies have forgotten this feature does an empty list of
  // changers show that no other feature made them.
  Undo();
  for (const UloRef<QNxBody>& body : outputs_) {  // what a suppressed one alone has made ends, too
    if (body && body->GetChangers().empty()) body->MarkStepsAfter(GetChronoId());
  }
  // Looked up while the feature still has its states, and deleted after the base class has
  // finished. If several states are results, the last one counts.
  UloRef<QNxSet> results;  // only the feature has used it
  for (size_t i = 0, count = GetStates().size(); i < count; ++i) {
    if (IsResult(i)) results = State<QNxSet>(i);
  }
  QNxInstance::OnDelete();
  Ulo::Delete(results);
}

void QNxFeature::Rep(UloStream& stream) { QNxFeatureRepMigration::Keep(this, stream.Get<QNxFeatureRep>()); }

// For storing in an old revision: one box around all output bodies stands for what such a revision
// kept.
void QNxFeature::Rep(UloBaseStream& stream) {
  QNxFeatureRep rep;
  for (const UloRef<QNxBody>& body : outputs_) rep.box.AddBox(zox::get_entity_box(body->GetModelerBodies()));
  stream.Put(rep);
}

HWxResult QNxFeature::PostRestore(uint16_t) {
  const uint16_t stored = StoredRevision(Meta());
  if (stored == Meta()->GetRevID()) return {};
  if (auto* context = Ulo::SegmentMigrationContextUloRef(Segment(), Meta(), stored)) context->Add(UloRefBase(this));
  // The notice is put off, and the feature may be deleted before it is sent. The captured
  // reference shows that, where a bare pointer would not.
  UloLater::Do([feature = UloRef<QNxFeature>(this), stored] {
    if (feature) UloNotifier::NotifyOf(QNxFeatureMigrateEvent(feature, stored), UloNotifier::kPost);
  });
  return {};
}

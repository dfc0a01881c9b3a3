/*
 * Keeps the shape of a body after each feature that changed it, and marks later features as due
 * when such a shape changes. Shapes are keyed by the feature's node id, while the lists of
 * changers and readers are sorted by chrono id, which the binary searches rely on. The shape of
 * the step in shown_ stands in the wrapper, the others in QNxBodySteps, so reads go through
 * ShapeOf and Show moves the wrapper to another step. Left, Looked and Forget take in what a
 * feature did; MarkStepsAfter passes a change on.
 */
#include "qn/body/QNxBody.h"

#include <algorithm>

#include "hwx/HWxStringResource.h"
#include "qn/body/QNxBodySteps.h"
#include "qn/compute/QNxUpdate.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"
#include "zo/entities/Entities.h"
#include "zo/handles/UloKernelEntityContainer.h"
#include "zo/stored/AreEqual.h"

ULO_REGISTER(QNxBody)
ULO_REGISTER(QNxBodySteps)

namespace {
using Features = std::vector<UloRef<QNxFeature>>;

// Finds the first step whose feature stands at this place in the order, or later.
size_t FindFrom(const Features& steps, uint32_t chronoId) {
  // With chrono ids 2, 5 and 9 in the list, 5 gives index 1, 6 gives index 2 and 10 gives 3, the
  // size.
  const auto isBefore = [chronoId](const UloRef<QNxFeature>& feature) { return feature->GetChronoId() < chronoId; };
  return static_cast<size_t>(std::partition_point(steps.begin(), steps.end(), isBefore) - steps.begin());
}

bool Contains(const Features& steps, const UloRef<QNxFeature>& feature) {
  // Looks at one entry only, so no two features in a list may share a chrono id.
  const size_t at = FindFrom(steps, feature->GetChronoId());
  return at < steps.size() && steps[at] == feature;
}

bool Drop(UloField<Features>& steps, const UloRef<QNxFeature>& feature) {
  if (!Contains(steps, feature)) return false;
  steps.Erase(FindFrom(steps, feature->GetChronoId()));
  return true;
}

bool Put(UloField<Features>& steps, const UloRef<QNxFeature>& feature) {
  if (Contains(steps, feature)) return false;
  steps.Insert(FindFrom(steps, feature->GetChronoId()), feature);
  return true;
}

// Whether the steps after this one may need no computing, if it leaves the same shape. It is worth looking when the
// next one isn't due anyway. A freeform follows the colours of its copy without being due.
bool MayStopAt(const Features& steps, size_t next) {
  const auto isFreeform = [](const auto& step) { return step->GetTemplateGUID() == QNxVarekFreeform::g_guid; };
  return next < steps.size() && !steps[next]->IsEdited() &&
         std::none_of(steps.begin() + static_cast<std::ptrdiff_t>(next), steps.end(), isFreeform);
}
// One less than kEnd because MarkStepsAfter searches from chronoId + 1.
constexpr uint32_t kNothingAfter = QNxUpdate::kEnd - 1;  // the body is only shown anew

UloRef<UloKernelEntityContainer> ContainerOf(const UloRef<UloKernelEntityWrapper>& wrapper) {
  return UloRef<UloKernelEntityContainer>(Ulo::SegmentOf(wrapper)->GetRoot(0));
}
}  // namespace

QNxBody::QNxBody(const UloRef<QNxFragment>& fragment, const ZOxBODY& body, int type, bool, bool result, bool)
    : QNxState(fragment), type_(type), use_(result ? OWx::eResult : OWx::eInput) {
  const UloRef<QNxPart> part(fragment ? fragment->GetContainer() : nullptr);
  // The wrapper and the steps go into the same segment: that of the part's bodies, or the body's
  // own when its container is no part.
  UloSegment* segment = part ? part->GetBrepSegment() : Ulo::SegmentOf(this);
  wrapper_ = UloRef<UloKernelEntityWrapper>(Ulo::New<UloKernelEntityWrapper>(segment, GetNodeId(), body));
  shapes_ = UloRef<QNxBodySteps>(Ulo::New<QNxBodySteps>(segment));
  shapes_->Put(kNoFeature, wrapper_->KeptShape());
  // A body that only feeds a feature is listed neither in the fragment nor in the container.
  if (!fragment || !result) return;
  fragment->bodies_.Append(UloRef<QNxBody>(this));
  if (auto container = ContainerOf(wrapper_)) container->AddWrapper(wrapper_);
}

void QNxBody::OnDelete() {
  for (const Steps* steps : {&changers_, &readers_}) {
    for (const UloRef<QNxFeature>& feature : *steps) {
      if (feature) feature->BodyDeleted(this);
    }
  }
  for (const UloRef<QNxNode>& input : QNxNodes(Inputs())) {  // a suppressed one has made it, too
    if (const UloRef<QNxFeature> maker(input); maker) maker->BodyDeleted(this);
  }
  if (UloRef<QNxFragment> fragment = GetFragment()) {
    fragment->bodies_.Remove(UloRef<QNxBody>(this));
    fragment->shown_.Drop(UloRef<QNxBody>(this));
  }
  // The constructor makes the wrapper and the steps together, so one test serves both. The
  // container lets go of the wrapper before it is deleted.
  if (wrapper_.Get()) {
    if (auto container = ContainerOf(wrapper_)) container->RemoveWrapper(wrapper_);
    Ulo::Delete(wrapper_.Get());
    Ulo::Delete(shapes_.Get());
  }
  QNxState::OnDelete();
}

// Strictly before: with changers at 2, 5 and 9, asking for 5 gives the node id of the one at 2,
// asking for 6 that of the one at 5, and asking for 2 gives kNoFeature.
uint32_t QNxBody::LastBefore(uint32_t chronoId) const {
  const size_t steps = FindFrom(changers_, chronoId);
  return steps ? changers_.Get()[steps - 1]->GetNodeId() : kNoFeature;
}

uint32_t QNxBody::PresentKey() const {
  const UloRef<QNxFragment> fragment = GetFragment();
  return LastBefore(fragment ? fragment->PresentChronoId() : QNxUpdate::kEnd);
}

// The shape after a step. That which is shown stands in the modeler's body, for the modeler's operations work on it.
const zox::BodyShape& QNxBody::ShapeOf(uint32_t key) const {
  // The entry in shapes_ for shown_ may be out of date, since Show writes it back only on leaving
  // that step.
  return key == shown_ ? wrapper_->KeptShape() : shapes_->Get(key);
}

zox::TopologyPtr QNxBody::Present() const { return ShapeOf(PresentKey()).Get(); }

// These two read no shape.
bool QNxBody::IsNull() const { return ShapeOf(PresentKey()).IsNull(); }
bool QNxBody::IsLeft() const { return !ShapeOf(LastBefore(QNxUpdate::kEnd)).IsNull(); }

void QNxBody::Show(uint32_t key) {
  if (key == shown_) return;
  // The wrapper's shape is saved under the old key before shown_ moves on; otherwise changes made
  // to it at that step would be lost.
  shapes_->Put(shown_, wrapper_->KeptShape());
  shown_ = key;
  wrapper_->SetShape(shapes_->Get(key));
}

ZOxBODY QNxBody::GetModelerBody() const {
  const uint32_t key = PresentKey();
  if (key != shown_) {
    // Only the place where shapes are held changes here; ShapeOf still answers the same for each
    // key.
    const_cast<QNxBody*>(this)->Show(key);
    GetFragment()->shown_.Add(UloRef<QNxBody>(this));
  }
  return ZOxBODY(wrapper_->GetEntity());
}

std::vector<ZOxBODY> QNxBody::GetModelerBodies() const {
  const ZOxBODY body = GetModelerBody();
  return body ? std::vector<ZOxBODY>{body} : std::vector<ZOxBODY>();
}

void QNxBody::SetModelerBody(const ZOxBODY& body, bool) {
  const uint32_t key = PresentKey();
  // Brings the wrapper to the present step first, so that the new shape replaces that step's shape
  // and not the one shown before.
  Show(key);
  wrapper_->SetShape(body.Topology());
  MarkEdited(true);
  const UloRef<QNxFeature> maker(GetFragment() ? GetFragment()->GetNode(key) : nullptr);
  // An empty body makes the feature that left this step due as well, not just those after it. With
  // no such feature, marking starts from 0.
  if (maker && !body) maker->MarkEdited(true);
  MarkStepsAfter(maker ? maker->GetChronoId() : 0);
}

void QNxBody::SetModelerBodies(const std::vector<ZOxBODY>& bodies, bool keep) {
  SetModelerBody(bodies.empty() ? ZOxBODY() : bodies.front(), keep);
}

void QNxBody::ChangeMarks(const std::function<bool(zox::Marks&)>& change) {
  std::vector<uint32_t> keys{kNoFeature};
  for (const UloRef<QNxFeature>& feature : changers_) keys.push_back(feature->GetNodeId());
  for (const uint32_t key : keys) {
    const zox::TopologyPtr shape = ShapeOf(key).Get();
    zox::Marks marks = shape ? shape->GetMarks() : zox::Marks();
    if (!shape || !change(marks)) continue;
    const zox::TopologyPtr changed = shape->WithMarks(std::move(marks));
    // Writes to wherever ShapeOf read from. MarkStepsAfter is not called, so no feature becomes
    // due.
    key == shown_ ? wrapper_->SetShape(changed) : shapes_->Put(key, changed);
  }
}

zox::TopologyPtr QNxBody::Before(const UloRef<QNxFeature>& feature) const {
  return ShapeOf(LastBefore(feature->GetChronoId())).Get();
}

zox::TopologyPtr QNxBody::After(const UloRef<QNxFeature>& feature) const {
  // Adding 1 lets the feature's own step count. For a feature that didn't change the body this is
  // the shape it found, the same as Before.
  return ShapeOf(LastBefore(feature->GetChronoId() + 1)).Get();
}

void QNxBody::Left(const UloRef<QNxFeature>& feature, zox::TopologyPtr shape) {
  const uint32_t key = feature->GetNodeId();
  Drop(readers_, feature);
  // Must come before Put, which would fill changers_ and hide that this is the first change.
  if (changers_.empty() && IsResult() && GetFragment()->update_) GetFragment()->update_->Appeared(this);
  // A new step is stored without comparing. For a known one, the same shape ends the matter; an
  // equal one keeps the old shape and only has the body shown anew.
  if (!Put(changers_, feature)) {
    if (ShapeOf(key).Get() == shape) return;
    if (Stays(feature, shape)) return MarkStepsAfter(kNothingAfter);
  }
  // An undo shows at once what was shown before. Of the steps behind it only the body is kept.
  if (key != shown_ && GetFragment()->update_) GetFragment()->update_->Replaced(shapes_->Get(key));
  key == shown_ ? wrapper_->SetShape(shape) : shapes_->Put(key, shape);
  MarkStepsAfter(feature->GetChronoId());
}

void QNxBody::Looked(const UloRef<QNxFeature>& feature) {
  // A feature that used to change the body loses its step, and later features become due. Forget
  // also drops it from the readers, so Put has to follow.
  if (Contains(changers_, feature)) Forget(feature);
  Put(readers_, feature);
}

void QNxBody::Forget(const UloRef<QNxFeature>& feature) {
  Drop(readers_, feature);
  if (!Drop(changers_, feature)) return;
  const uint32_t key = feature->GetNodeId();
  // The wrapper leaves the step before its shape is dropped, because Show stores the shape under
  // the old key and would bring the entry back.
  if (key == shown_) Show(LastBefore(feature->GetChronoId()));
  shapes_->Drop(key);
  MarkStepsAfter(feature->GetChronoId());
}

void QNxBody::MarkStepsAfter(uint32_t chronoId) {
  if (const UloRef<QNxFragment> fragment = GetFragment()) {
    fragment->shown_.Add(UloRef<QNxBody>(this));
    fragment->changedBodies_.Add(UloRef<QNxBody>(this));
  }
  // Marks up to and including the next changer. With changers at 2, 5 and 9 and readers at 3 and
  // 7, a change after 2 marks 3 and 5. The reader at 7 sees what 5 leaves, so it is marked only if
  // that changes in turn. With no later changer, all later readers are marked.
  const size_t next = FindFrom(changers_, chronoId + 1);
  const uint32_t last = next < changers_.size() ? changers_.Get()[next]->GetChronoId() : 0xFFFFFFFF;
  if (next < changers_.size()) changers_.Get()[next]->MarkEdited(true);
  for (size_t at = FindFrom(readers_, chronoId + 1); at < readers_.size(); ++at) {
    if (readers_.Get()[at]->GetChronoId() > last) break;
    readers_.Get()[at]->MarkEdited(true);
  }
  QNxBodyFollowerAttribute::BodyChanged(*this, chronoId, last);
}

bool QNxBody::IsChangedBy(const UloRef<QNxFeature>& feature) const { return Contains(changers_, feature); }

bool QNxBody::IsConsumedBy(const UloRef<QNxFeature>& feature) const {
  // A feature without a step also has an empty shape under its key, hence the first test.
  return IsChangedBy(feature) && ShapeOf(feature->GetNodeId()).IsNull();
}

bool QNxBody::Stays(const UloRef<QNxFeature>& feature, const zox::TopologyPtr& shape) const {
  // The shapes are compared only once: what has changed already hardly ever comes out as it was.
  const bool hasChanged = GetFragment()->changedBodies_->contains(UloRef<QNxBody>(this));
  // The costly comparison comes last. The last changer never passes, as there is no later one to
  // spare.
  return !hasChanged && IsChangedBy(feature) && MayStopAt(changers_, FindFrom(changers_, feature->GetChronoId() + 1)) &&
         zox::AreEqual(ShapeOf(feature->GetNodeId()).Get(), shape);
}

// Finds the maker by halving: an entity stays from the step that makes it on.
UloRef<QNxFeature> QNxBody::FindMaker(zox::EntityKind kind, zox::EntityName name) const {
  if (!name) return {};
  const auto has = [&](const zox::TopologyPtr& shape) {
    return shape && !zox::find_pieces(*shape, kind, name).empty();
  };
  const auto lacks = [&](const UloRef<QNxFeature>& step) { return !has(ShapeOf(step->GetNodeId()).Get()); };
  if (has(ShapeOf(kNoFeature).Get())) return {};
  const auto present =
      changers_.begin() +
      static_cast<std::ptrdiff_t>(FindFrom(changers_, GetFragment() ? GetFragment()->PresentChronoId() : kNoFeature));
  // Searches only the changers before the present step. If the first two of four lack the entity
  // and the others have it, the third is the maker; if all lack it, the answer is null.
  const auto maker = std::partition_point(changers_.begin(), present, lacks);
  return maker == present ? UloRef<QNxFeature>() : *maker;
}

bool QNxBody::MakeDefaultBrowserLabel(const UloRef<QNxModelingSettings>&) {
  if (!KeptBrowserLabel().empty()) return true;
  if (!GetFragment()) return false;
  SetBrowserLabel(GetFragment()->NewLabel(HWxUtil::LoadHWxMessage(type_ == OWx::eSolid ? 0x600400E0 : 0x600400E1)));
  return true;
}

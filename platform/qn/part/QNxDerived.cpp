/*
 * Connects a part with the components it is derived from. A copier holds the definition of the
 * source and the transform, and a collector depends on its copier and reaches the definition
 * through it. The collector also tells whether the source has changed, by a pending flag or by
 * comparing shapes, and marks the copier as edited to have it taken over again. For occurrences,
 * the feature and its data collector refer to each other.
 */
#include "qn/part/QNxDerived.h"

#include "qn/body/QNxBody.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/part/QNxPart.h"

ULO_REGISTER(QNxDerivedScaler)
ULO_REGISTER(QNxDerivedCopier)
ULO_REGISTER(QNxDerivedPartCopier)
ULO_REGISTER(QNxDerivedParameterCopier)
ULO_REGISTER(QNxDerivedVarekCopier)
ULO_REGISTER(QNxDerivedAssemblyCopier)
ULO_REGISTER(QNxDerivedCollector)
ULO_REGISTER(QNxDerivedPart)
ULO_REGISTER(QNxDerivedSourceAttribute)
ULO_REGISTER(QNxDerivedFromAttribute)
ULO_REGISTER(QNxDerivedAssembly)
ULO_REGISTER(QNxVarekCollector)
ULO_REGISTER(QNxAssociativeImportedCollector)
ULO_REGISTER(QNxDerivedBodyCollector)
ULO_REGISTER(QNxDerivedOccFeature)
ULO_REGISTER(QNxDerivedOccDataCollector)

namespace {
constexpr HWxSource Fail{"qn\\QNxDerived"};
constexpr uint32_t E_NoFactor = 0xE00D0173;
}  // namespace

bool QNxDerivedScaler::Drives(const UloRef<QNxTransform>& transform) {
  // The conversion gives null for inputs of another class, so one scaler among the inputs is
  // enough.
  return std::ranges::any_of(transform->Inputs(),
                             [](const UloRef<QNxNode>& input) { return !!UloRef<QNxDerivedScaler>(input); });
}

HWxResult QNxDerivedScaler::Compute(QNxComputeContext*) {
  // A missing parameter counts as 0 and so fails in the same way as a factor that is not positive.
  const double scale = scale_.Get() ? scale_->GetValue() : 0;
  // The scaling acts first, then the place: factor 2 takes (1, 0, 0) to (2, 0, 0) before it is
  // moved, so the shift in the place is not scaled.
  return scale > 0 ? Drive(place_.Get() * WrgMatrix3d::scaling(scale)) : Fail(E_NoFactor, 1);
}

QNxDerivedCopier::QNxDerivedCopier(const UloRef<QNxFragment>& fragment, const UloRef<QNxComponentDef>& definition,
                                   const UloRef<QNxTransform>& transform)
    : QNxDirectedConstraint(fragment, {transform}), definition_(definition), transform_(transform) {}

QNxDerivedCollector::QNxDerivedCollector(const UloRef<QNxFragment>& fragment, const UloRef<QNxDerivedCopier>& copier)
    : QNxBrowserCollector(fragment), copier_(copier) {
  DependOn(copier);
}

void QNxDerivedPartCopier::Row(UloStream& stream) {
  // An empty row creates no packet, so the writing side finds none and puts a null reference
  // again.
  const auto row = stream.Get<UloRef<QNxDeselRowDescriptor>>();
  if (row) QNxDPRearchPacket::get(this, true)->row = row;
}

void QNxDerivedPartCopier::Row(UloBaseStream& stream) {
  // Asks without creating, so that writing leaves the copier unchanged. The null reference is
  // still put, because the reading side expects a row in any case.
  const QNxDPRearchPacket* packet = QNxDPRearchPacket::get(this, false);
  stream.Put(packet ? packet->row : UloRef<QNxDeselRowDescriptor>());
}

// Reuses the packet that the copier has, so a second call with create gives the same one. Packets
// of other kinds are passed over by the cast.
QNxDPRearchPacket* QNxDPRearchPacket::get(const UloRef<QNxDerivedPartCopier>& copier, bool create) {
  for (UloMigrationPacket* packet : PacketsOf(copier)) {
    if (auto* found = dynamic_cast<QNxDPRearchPacket*>(packet)) return found;
  }
  return create ? Ulo::New<QNxDPRearchPacket>(Ulo::TransientSegment(), copier) : nullptr;
}

UloRef<QNxComponentDef> QNxDerivedCollector::GetCompDef() const {
  return copier_.Get() ? copier_->GetCompDef() : UloRef<QNxComponentDef>();
}

bool QNxDerivedCollector::IsOutOfDate() const {
  if (IsDerivedFlagOn(kUpdatePending)) return true;
  const UloRef<QNxDerivedSourceAttribute> taken = FindAttribute<QNxDerivedSourceAttribute>();
  // 0 stands for unknown: no source was recorded, no function is installed, or it has no answer.
  // The collector then counts as current. With 15 recorded, 16 is out of date, but 0 is not.
  const uint64_t shape = taken && s_pSourceShapeFn ? s_pSourceShapeFn(*this) : 0;
  return shape != 0 && shape != taken->GetShape();
}

void QNxDerivedCollector::SetOutOfDate() {
  // The flag makes IsOutOfDate answer true at once, whatever the shapes say; the mark on the
  // copier is what brings it into the next update.
  SetDerivedFlag(kUpdatePending, true);
  if (copier_.Get()) copier_->MarkEdited(true);
}

QNxDerivedOccDataCollector::QNxDerivedOccDataCollector(const UloRef<QNxDerivedAssembly>& assembly,
                                                       const UloRef<QNxDerivedOccFeature>& feature)
    : QNxBrowserCollector(assembly ? assembly->GetFragment() : nullptr), assembly_(assembly), feature_(feature) {
  DependOn(feature);
  // Sets the way back that GetDA takes. A later collector for the same feature would replace this
  // one.
  if (feature) feature->collector_ = this;
}

UloRef<QNxBody> QNxDerivedBodyCollector::GetOutputBody() const {
  // The first child feature with an output body decides; other children are passed over.
  for (const UloRef<QNxNode>& child : GetChildren()) {
    const UloRef<QNxFeature> feature(child);
    if (feature && feature->GetOutputBody()) return feature->GetOutputBody();
  }
  return {};
}

UloRef<QNxDerivedAssembly> QNxDerivedOccFeature::GetDA() const {
  return collector_.Get() ? collector_->GetDA() : UloRef<QNxDerivedAssembly>();
}

void QNxDerivedOccFeature::OnDelete() {
  // The occurrence belongs to this feature and goes with it, before the base class cleans up.
  if (occurrence_.Get()) Ulo::Delete(occurrence_.Get());
  QNxFeature::OnDelete();
}

void QNxDerivedPartUtil::GetDerivedComponentsIgnoreLink(const UloRef<QNxPart>& part, QNxDerivedPartVec& parts,
                                                        UloRef<QNxDerivedAssembly>& assembly, int) {
  const UloRef<QNxFragment> fragment = part ? part->GetFragment() : nullptr;
  if (!fragment) return;
  // Parts are appended to what the caller passed in, while the assembly is set only if it is still
  // null, so the first one met is kept. A null part leaves both as they were.
  for (const auto& [id, node] : fragment->NodesById()) {
    if (UloRef<QNxDerivedPart> derived(node); derived) parts.push_back(derived);
    if (UloRef<QNxDerivedAssembly> derived(node); derived && !assembly) assembly = derived;
  }
}

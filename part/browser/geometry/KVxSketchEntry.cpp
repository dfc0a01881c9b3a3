/*
 * Keeps the browser entries of planar and 3D sketches in step with their sketches. OnTouch copies
 * what the sketch reports into state bits, and the icon and tooltip methods read those bits
 * instead of the sketch, so they are as fresh as the last touch. A planar entry stored without its
 * constraint state is marked unknown in PostRestore and left to a migrator, and FindConstraints
 * takes the mark away.
 */
#include "browser/geometry/KVxSketchEntry.h"

#include "Main/Document/KVxPartDoc.h"
#include "browser/model/KVxBodyView.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxStringResource.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/browser/EntryPrefixMapper.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloSegmentMigrator.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxSketchEntry)
ULO_REGISTER(KVxSketch3dEntry)

bool KVxSketchEntryBase::HasDesignViewOverride(const LHxContext& context, bool& shown) const {
  // In the LW resolved state the answer is fixed: returning true says that shown holds a valid
  // override, and it is false. Otherwise, or without a document, the base class decides.
  const GZxSceneDoc* document = KVx::DocumentAtTop(context);
  if (!document || !document->IsLWResolvedState()) return KVxEntryBase::HasDesignViewOverride(context, shown);
  shown = false;
  return true;
}

uint32_t KVxSketchEntryBase::StateIconWithAdaptivity(const LHxContext& context) const {
  const uint32_t icon = KVxEntryBase::StateIcon(context);
  return StateFlagIsSet(E_Adaptive) ? YLxBrowserUtil::StretchyForm(icon) : icon;
}

void KVxSketchEntryBase::UpdateSketchState(const UloRef<QNxSketch>& sketch) {
  SetStateFlag(E_Shared, sketch->IsShared());
  SetStateFlag(E_Adaptive, sketch->IsFlagOn(QNxSketch::kAdaptiveSketch));
}

bool KVxSketchEntry::IsHiddenByDocument(const LHxContext& context) const {
  return KVx::IsKindHidden<YLxSketchNodeVisAttribute>(context);
}

uint32_t KVxSketchEntry::StateIcon(const LHxContext& context) const {
  using namespace YLxBrowserUtil;
  // The three bools index the table as 0 or 1. A visible, shared sketch that is not fully
  // constrained gives copied[0][1][0], which is SharedSketchIcon().
  constexpr uint32_t copied[2][2][2] = {
      // hidden, shared, fully constrained
      {{CopiedToFlatPatternSketchIcon(), FullyConstrainedCopiedToFlatPatternSketchIcon()},
       {SharedSketchIcon(), FullyConstrainedSharedSketchIcon()}},
      {{DisabledCopiedToFlatPatternSketchIcon(), FullyConstrainedDisabledCopiedToFlatPatternSketchIcon()},
       {DisabledSharedSketchIcon(), FullyConstrainedDisabledSharedSketchIcon()}}};
  if (StateFlagIsSet(E_CopiedToFlatPattern)) {
    return copied[IsHidden(context)][StateFlagIsSet(E_Shared)][StateFlagIsSet(E_FullyConstrained)];
  }
  // The flat pattern bit has been dealt with above, so it wins if both copy bits are set.
  if (!StateFlagIsSet(E_CopiedFromFoldedModel)) return LHx::kNoIcon;
  return IsHidden(context) ? DisabledCopiedFromFoldedModelSketchIcon() : CopiedFromFoldedModelSketchIcon();
}

std::wstring KVxSketchEntry::IconTooltip(const LHxContext& context) const {
  const bool shared = StateFlagIsSet(E_Shared), constrained = StateFlagIsSet(E_FullyConstrained);
  uint32_t message = 0;
  // Unknown is tested first, so the constrained bit has no say while it is set; only sharing still
  // picks between two messages.
  if (StateFlagIsSet(E_ConstraintsUnknown)) {
    message = shared ? 0x604B2F35 : 0x604B2F36;
  } else if (shared) {
    message = constrained ? 0x604B2F37 : 0x604B2F38;
  } else if (constrained) {
    message = 0x604B2F39;
  }
  // A message of 0 means neither shared nor constrained, and then the base tooltip stays as it is.
  const std::wstring tooltip = KVxEntryFrame::IconTooltip(context);
  return message ? tooltip + HWxUtil::LoadHWxMessage(message) : tooltip;
}

const HWxGUID& KVxSketchEntry::GetIconGuid() const {
  const bool constrained = StateFlagIsSet(E_FullyConstrained);
  // The order is a ranking: a flat pattern copy hides both sharing and constraints, while a shared
  // sketch still tells whether it is constrained.
  if (StateFlagIsSet(E_CopiedToFlatPattern)) return guidCopiedToFlatPattern;
  if (StateFlagIsSet(E_Shared)) return constrained ? guidFullyConstrainedSharedSketch : guidSharedSketch;
  return constrained ? guidFullyConstrainedSketch : QNxPlanarSketch::Meta()->GetID();
}

// The icon changes with the geometry, the name doesn't.
std::wstring KVxSketchEntry::DefaultPrefix() const {
  return EntryPrefixMapper::GetPrefix(QNxPlanarSketch::Meta()->GetID());
}

void KVxSketchEntry::OnTouch(KVxEntryManager*, ETouchHint hint) {
  const UloRef<QNxPlanarSketch> sketch = Sketch();
  if (!sketch) return;
  // No degrees of freedom left means fully constrained. Other hints leave the bit as it was.
  if (hint & (E_All | E_State)) SetStateFlag(E_FullyConstrained, sketch->GetDOF() == 0);
  SetStateFlag(E_CopiedToFlatPattern, sketch->IsFPTransSourceSketch());
  SetStateFlag(E_CopiedFromFoldedModel, sketch->IsFPTransCopiedSketch());
  UpdateSketchState(sketch);
  // Sketch blocks below look up their path to the sketch's state when they are drawn, so they
  // count as changed too.
  SetDescendentsModified();
}

// The sketch can be asked only when all of the document is there.
HWxResult KVxSketchEntry::PostRestore(uint16_t stored) {
  HWX_TRY(PostRestoreBase<KVxEntryBase>());
  // Only an entry stored as version 0 needs the migrator; later ones bring their constraint state
  // along.
  if (stored > 0) return {};
  SetStateFlag(E_ConstraintsUnknown);
  Ulo::LeaveToMigrator(L"KVxFullyConstrainedSketchMigrator", Ulo::SegmentOf(Subject()), UloRefBase(this), true);
  return {};
}

void KVxSketchEntry::FindConstraints() {
  const UloRef<QNxPlanarSketch> sketch = Sketch();
  // Without a sketch the unknown mark stays, so that a later call can still settle it.
  if (!sketch) return;
  SetStateFlag(E_ConstraintsUnknown, false);
  SetStateFlag(E_FullyConstrained, sketch->GetDOF() == 0);
  RefreshIcon();
  SetModified();
}

bool KVxSketch3dEntry::IsHiddenByDocument(const LHxContext& context) const {
  return KVx::IsKindHidden<YLxSketch3dNodeVisAttribute>(context);
}

const HWxGUID& KVxSketch3dEntry::GetIconGuid() const {
  // Being non-parametric outranks being shared, so an entry with both bits gets the non-parametric
  // icon.
  if (StateFlagIsSet(E_NonParametric)) return guidNonParameticSketch3d;
  return StateFlagIsSet(E_Shared) ? guidSharedSketch3d : QNxSketch3d::Meta()->GetID();
}

void KVxSketch3dEntry::OnTouch(KVxEntryManager* manager, ETouchHint) {
  const UloRef<QNxSketch3d> sketch = Sketch();
  if (!sketch) return;
  auto* kinds = Ulo::StaticInterfaceSet()->Find<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil());
  // If the interface is not registered, kinds is null and the bit is cleared.
  SetStateFlag(E_NonParametric, kinds && kinds->IsNonParametric(sketch));
  if (KVxPartDoc::Of(this)) KVx::TouchImportedFile(manager, sketch);
  UpdateSketchState(sketch);
}

/*
 * Answers questions about part documents, browser entries and selections, and gathers the nodes
 * that go when a browser collector is deleted. Two of the walks recurse: one climbs from an entry
 * through its parents until something decides, the other goes down through nested collectors. A
 * null document or collector gives false, null or no change.
 */
#include "Main/KVxUtil.h"

#include <optional>

#include "Main/Document/KVxPartDoc.h"
#include "afx/System.h"
#include "browser/imported/KVxDerivedAssemblyEntry.h"
#include "others/ufr/UFRx.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "yl/YLxCommandCtx.h"
#include "yl/select/KVxPartSelection.h"

namespace {

// The first component or derived assembly above an entry decides.
std::optional<bool> SubstituteAbove(const LHxEntry& entry) {
  for (const UloRef<LHxEntry>& parent : entry.Parents()) {
    if (!parent) continue;
    const UloRef<UloIDed>& subject = parent->Subject();
    // A component ends the climb with false, even where a derived assembly stands further up. The
    // cast is tried only once the subject is loaded.
    if (subject.IsLoaded() && UloRef<QNxComponent>(subject)) return false;
    if (UloRef<KVxDerivedAssemblyEntry>(parent)) {
      const UFRxRep* rep = UFRx::RepOf(subject);
      return rep && rep->IsSubstitute();
    }
    // Depth first: an undecided branch gives an empty optional and the next parent is tried, while
    // a decided false stops the search just as true does.
    if (const std::optional<bool> decided = SubstituteAbove(*parent)) return decided;
  }
  return {};
}

}  // namespace

uint32_t KVxClipboardUtil::GetReorderClipboardFormatId() { return RegisterClipboardFormatW(L"qdlvCF_Reorder"); }

bool KVxUtil::IsSubstitute(GZxSceneDoc* document) {
  const UFRxRep* rep = document ? document->GetUFRxRep() : nullptr;
  return rep && rep->IsSubstitute();
}

void KVxUtil::ExtendDeleteNodeForBrowserCollector(const UloRef<QNxBrowserCollector>& collector, QNxNodeSet& nodes) {
  if (!collector) return;
  for (const UloRef<QNxNode>& child : collector->GetChildren()) {
    const UloRef<QNxPlanarSketch> sketch(child);
    if (!child || (sketch && sketch->IsCopiedURSketch())) continue;
    nodes.Add(child);
    // For a child that is no solid collector the cast gives null and the call returns at once,
    // which ends the recursion.
    ExtendDeleteNodeForBrowserCollector(UloRef<QNxBaseSolidCollector>(child), nodes);
  }
  const UloRef<QNxVarekCollector> freeform(collector);
  const UloRef<QNxDerivedVarekCopier> copier(freeform ? freeform->GetDerivedCopier() : nullptr);
  if (!copier) return;
  QNxNodes dependents;
  (void)copier->GetFragment()->GetImmediateDependents(copier, dependents, &QNxFeatureUtil::DependencyFilter, true);
  for (const UloRef<QNxNode>& dependent : dependents) nodes.Add(UloRef<QNxReal>(dependent));
}

UloRef<QNxFeature> KVxUtil::GetFeatureFromTQxSelection(const GZxSelection* selection) {
  if (const auto* feature = dynamic_cast<const KVxFeatureSelection*>(selection)) return feature->Feature();
  const auto* picked = dynamic_cast<const KVxBrowserCollectorSelection*>(selection);
  const UloRef<QNxBrowserCollector> collector = picked ? picked->GetCollector() : nullptr;
  if (!collector) return {};
  for (const UloRef<QNxNode>& child : collector->GetChildren()) {
    const UloRef<QNxFeature> feature(child);
    if (!feature) continue;
    const HWxGUID& kind = feature->GetTemplateGUID();
    // Only these three kinds of feature can stand for a collector; the first such child wins, and
    // other features are passed over.
    if (kind == QNxBase::g_guid || kind == DYxPlate::g_guid || kind == DYxLoftedFlange::g_guid) return feature;
  }
  return {};
}

bool KVxUtil::IsEntryUnderSubstitute(const LHxEntry& entry) { return SubstituteAbove(entry).value_or(false); }

bool KVxUtil::PartRolledBackForEdit(const UloRef<QNxComponent>& component) {
  KVxPartDoc* document = KVxPartDoc::Of(component);
  if (!document) return false;
  for (YLxCommandCtx* context : {document->GetCommandCtx(false), document->GetCommandCtx3d(false)}) {
    const auto* sketch = dynamic_cast<const YLxTargetCtx*>(context);
    // A sketch context must be both on and rolled back, whereas for the contexts below being on is
    // enough.
    if (IsOn(sketch) && sketch->IsRolledBack()) return true;
  }
  for (YLxCommandCtx* context : {document->GetSolidEditCtx(false), document->GetSurfaceRepairCtx(false),
                                 document->GetConstructionEnvCtx(false)}) {
    if (IsOn(context)) return true;
  }
  return false;
}

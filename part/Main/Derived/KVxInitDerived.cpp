/*
 * Finds out which sources of a derived part have unresolved files and flags the derived components
 * concerned. A derived part is judged by the file of its own source alone, a derived assembly by
 * everything below its source, which is walked recursively. Links that are broken or suppressed
 * are not checked. The flag is only ever set here, not cleared.
 */
#include <unordered_set>

#include "Main/Document/KVxInit.h"
#include "others/ufr/UFRx.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"

namespace {

using Definitions = std::unordered_set<UloRef<QNxComponentDef>>;

// A definition without a file instance has nothing to be resolved and counts as resolved.
bool IsResolved(const UloRef<QNxComponentDef>& definition) {
  const UloRef<UFRxInstance> file = definition->GetUFRxInstance();
  return !file || !file->Unresolved();
}

// Whether a component is there with all that it consists of; one that leads back to itself is looked at once.
bool IsComponentDefFullyResolved(const UloRef<QNxComponentDef>& definition, Definitions& seen) {
  // True for a definition seen before doesn't hide a failure: the first false ends the whole walk.
  // If an assembly holds the same component twice, the second instance costs just this lookup.
  if (!definition || !seen.insert(definition).second) return true;
  if (!IsResolved(definition)) return false;
  const UloRef<QNxAssembly> assembly(definition->GetComponent());
  if (!assembly) return true;
  for (QNxComponentInstanceIterator at(assembly); const UloRef<QNxComponentInstance> instance = at.Next();) {
    if (!IsComponentDefFullyResolved(instance->GetComponentDef(), seen)) return false;
  }
  // Parameters derived into the assembly refer to components that needn't be among its instances,
  // so their definitions are followed as well.
  for (QNxFragmentIterator at(assembly->GetFragment()); const UloRef<QNxNode> node = at.Next();) {
    const UloRef<QNxDerivedParameterCopier> copier(node);
    if (copier && !IsComponentDefFullyResolved(copier->GetCompDef(), seen)) return false;
  }
  return true;
}

bool IsOff(const QNxDerivedCollector& derived) { return derived.IsLinkBroken() || derived.IsLinkSuppressed(); }

}  // namespace

void KVxInit::GetDerivedComponents(const UloRef<QNxPart>& part, QNxDerivedPartVec& parts,
                                   UloRef<QNxDerivedAssembly>& assembly) {
  QNxDerivedPartUtil::GetDerivedComponentsIgnoreLink(part, parts, assembly, 2);
}

void KVxInit::MarkUnresolvedDerivedComponents(const UloRef<QNxPart>& part) {
  QNxDerivedPartVec parts;
  UloRef<QNxDerivedAssembly> assembly;
  GetDerivedComponents(part, parts, assembly);
  for (const UloRef<QNxDerivedPart>& derived : parts) {
    if (IsOff(*derived)) continue;
    const UloRef<QNxComponentDef> definition = derived->GetCompDef();
    if (definition && !IsResolved(definition)) derived->SetDerivedFlag(true);
  }
  if (!assembly) return;
  // An assembly whose link is off gets a node event instead of the check, and its flag stays as it
  // was.
  if (IsOff(*assembly)) return QNxNodeEvent::Raise(assembly);
  // The set lives for one walk, as it must start empty: a leftover entry would pass for resolved.
  Definitions seen;
  if (!IsComponentDefFullyResolved(assembly->GetCompDef(), seen)) assembly->SetDerivedFlag(true);
}

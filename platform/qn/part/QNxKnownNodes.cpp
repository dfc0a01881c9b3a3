/*
 * Tells whether ids that were kept for nodes of a component still mean the same nodes. Note gives
 * one number for a whole assembly, the highest of its fragments, and AreLost later tests the ids
 * of a way against it.
 */
#include "qn/part/QNxKnownNodes.h"

#include <algorithm>

#include "qn/node/QNxLostIds.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxPart.h"

uint64_t QNxKnownNodes::Note(const UloRef<QNxComponent>& component) {
  const UloRef<QNxAssembly> assembly(component);
  if (!assembly) return component ? QNxLostIds::Of(component->GetFragment()).Note() : 0;
  uint64_t last = 0;
  for (const UloRef<QNxAssembly>& each : assembly->GetAssemblies()) {
    last = std::max(last, QNxLostIds::Of(each->GetFragment()).Note());
  }
  for (const QNxPlacedPart& placed : assembly->GetParts()) last = std::max(last, Note(UloRef<QNxComponent>(placed.part)));
  return last;
}

bool QNxKnownNodes::AreLost(const UloRef<QNxComponent>& component, std::span<const uint32_t> way, uint64_t noted) {
  UloRef<QNxComponent> at = component;
  for (const uint32_t id : way) {
    const UloRef<QNxFragment> fragment = at ? at->GetFragment() : nullptr;
    if (!fragment) return false;
    // Tested before the id is resolved, since a reused id would lead into another component. For
    // the way {5, 9}, 5 is tested in the top fragment and 9 in that of the component which
    // instance 5 places.
    if (QNxLostIds::Of(fragment).Has(id, noted)) return true;
    const UloRef<QNxComponentInstance> instance(fragment->GetNode(id));
    at = instance ? instance->GetComponent() : nullptr;
  }
  return false;
}

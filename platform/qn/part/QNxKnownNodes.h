#pragma once

#include <cstdint>
#include <span>

#include "ulo/UloRef.h"

class QNxComponent;

// What a document knows of the nodes of another component, or of those that this consists of: the instances that lead
// there, then the id of the node.
namespace QNxKnownNodes {
uint64_t Note(const UloRef<QNxComponent>& component);  // to be kept beside them
// One of the ids means another node since then.
bool AreLost(const UloRef<QNxComponent>& component, std::span<const uint32_t> way, uint64_t noted);
}  // namespace QNxKnownNodes

#pragma once

#include <cstdint>
#include <span>

#include "ulo/UloRef.h"

class QNxComponent;

// What a document knows of the nodes of another component, or of those that this consists of: the instances that lead
// there, then the id of the node.
namespace QNxKnownNodes {
// The state of the component now, to be kept beside ids of its nodes.
uint64_t Note(const UloRef<QNxComponent>& component);
// Whether one of the ids has come to mean another node since that was noted.
bool AreLost(const UloRef<QNxComponent>& component, std::span<const uint32_t> way, uint64_t noted);
}  // namespace QNxKnownNodes

#pragma once

#include "ulo/UloRef.h"

class QNxComponent;
class QNxFeature;
class QNxNode;
class ZOxBrepFeature;

namespace KVx {
// Collects what the modeler knows of a feature now: its type, and the places of a pattern or a derived component. Not
// stored.
UloRef<ZOxBrepFeature> MakeBrepFeature(const UloRef<QNxFeature>& feature);
// The component that a node is derived from; null for any other, and for one whose link is broken or suppressed.
UloRef<QNxComponent> SourceOf(const UloRef<QNxNode>& node);
}  // namespace KVx

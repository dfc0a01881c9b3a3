#pragma once

#include "qn/node/QNxNodeSet.h"
#include "yl/feature/DeleteData.h"

// The objects that depend on nodes that will be deleted.
struct Dependents {
  QNxNodeSet sketches3d;
  QNxNodeSet workFeaturesToGround;  // these stay where they are
  QNxNodeSet patternOccurrences;
  QNxNodeSet clientFeatures;
  QNxNodeSet directFeatures;
  QNxNodeSet patternedWorkFeatures;  // deleted when that from which they were repeated is
};

// Sorts them, and adds those to the nodes that are deleted with them.
void ClassifyDependents(const DeleteData& data, QNxNodeSet& nodes, Dependents& dependents);

// The node from which a pattern has repeated this one; null when none has.
UloRef<QNxNode> GetPatternKeyNode(const UloRef<QNxNode>& node);
bool IsPatternOccurrenceOf(const UloRef<QNxNode>& node, const UloRef<QNxNode>& source);

#pragma once

#include "tq/TQxSceneNode.h"

// Graphics that an add-in draws for its feature, below the feature's node. They consist of groups that can be shown by
// themselves.
class TQxCustomGraphicsNode final : public TQxGroupNode {
  ULO_PERSISTENT(TQxCustomGraphicsNode, TQxGroupNode, 0)
};
class TQxCustomGraphicsGroupDLNode final : public TQxGroupNode {
  ULO_PERSISTENT(TQxCustomGraphicsGroupDLNode, TQxGroupNode, 0)
};

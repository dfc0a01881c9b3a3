#pragma once

#include "tq/TQxSceneNode.h"

// Scene root of an assembly.
class OQxAssmNode final : public TQxGroupNode {
  ULO_PERSISTENT(OQxAssmNode, TQxGroupNode, 0)
 public:
  OQxAssmNode() = default;
};

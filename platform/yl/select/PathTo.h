#pragma once

#include "tq/TQxScenePath.h"
#include "tq/TQxSceneTagMap.h"

// The path with the scene node of an object at its end, when it has one
template <class Node>
TQxScenePath PathTo(TQxScenePath path, const UloRefBase& object) {
  if (const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<Node>(object)) path.Push(node);
  return path;
}

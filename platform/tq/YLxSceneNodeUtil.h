#pragma once

#include "ulo/UloRef.h"

class TQxScenePath;
class TQxSceneNode;

// Whether the user sees a node; null counts as unseen.
namespace YLxSceneNodeUtil {
bool IsNodeUserVisible(const UloRef<TQxSceneNode>& node);
void MakeNodeUserVisible(const UloRef<TQxSceneNode>& node);
void MakeNodeUserInvisible(const UloRef<TQxSceneNode>& node);
// Shows a node at one place only, whatever else hides it.
void MakeNodeOccurenceVisible(const UloRef<TQxSceneNode>& node, const TQxScenePath& path);
void RemoveOccurenceVisibilityAttribute(const UloRef<TQxSceneNode>& node);
}  // namespace YLxSceneNodeUtil

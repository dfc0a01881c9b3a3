/*
 * Gives the scene path to the part of a document: scene root, component node of the part, then the
 * surrogate node if there is one. A path of another type is left alone and reported with false.
 */
#include "Main/EditModes/KVxEditContext.h"

#include "Main/Document/KVxPartDoc.h"
#include "lh/LHxAbsPath.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/part/QNxPart.h"
#include "tq/TQxScenePath.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxComponentNode.h"

QNxOccurrencePtr KVxEditContext::GetOccurrence(const TQxScenePath&, int) { return {}; }

bool KVxEditContext::FillTargetPath(HWxHierPath& path) {
  auto* scene = dynamic_cast<TQxScenePath*>(&path);
  if (!scene) return false;
  scene->Push(document_->GetSceneRoot());
  // With no component node the path ends at the root, and the call still succeeds.
  if (auto node = TQxDataUtil::GetSceneTagMap()->GetScene<YLxComponentNode>(document_->GetPart())) {
    scene->Push(node);
    if (node->HasSurrogateNode()) scene->Push(node->GetSurrogateNode());
  }
  return true;
}

bool KVxEditContext::AcceptsPath(const HWxHierPath& path) {
  return dynamic_cast<const TQxScenePath*>(&path) || dynamic_cast<const LHxAbsPath*>(&path);
}

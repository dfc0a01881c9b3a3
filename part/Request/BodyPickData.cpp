/*
 * Keeps what features on whole bodies share: one component path, the set of picks and the rules by
 * which a body can be taken. Stored bodies are turned back into picks through their nodes in the
 * scene.
 */
#include "Request/BodyPickData.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxSceneNodeUtil.h"
#include "yl/select/KVxPartSelection.h"

bool BodyPickData::SetComponentPath(const TQxScenePath& path) {
  if (GetComponentPath().IsValid()) return false;
  InputModel::SetComponentPath(path);
  return true;
}

void BodyPickData::Reset() {
  SetFeatureName({});
  SetFeature(nullptr);
  editing_ = false;
  // Copies share this set, so their picks go too.
  picks_->RemoveAll();
  // The base method is called because the one of this class refuses a path while a valid one is
  // set.
  InputModel::SetComponentPath({});
}

UloRef<QNxFeature> BodyPickData::MakerOf(const UloRef<QNxBody>& body) {
  return body && !body->GetChangers().empty() ? body->GetChangers().front() : UloRef<QNxFeature>();
}

SmartPtr<GZxSelection> BodyPickData::PickBody(const UloRef<QNxBody>& body) const {
  const UloRef<KVxBodyNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
  if (!node) return nullptr;
  TQxScenePath path = GetComponentPath();
  path.Push(node);
  return new KVxBodySelection(body, path, WrgPoint3d());
}

bool BodyPickData::IsTakenWithAll(const UloRef<QNxBody>& body, const UloRef<QNxFeature>& maker,
                                  const UloRef<QNxPart>& part) {
  // The part is used without a test, so callers must pass one.
  if (!body || !maker || part->IsTruncated(maker)) return false;
  const UloRef<KVxBodyNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
  if (!node) return false;
  if (!YLxSceneNodeUtil::IsNodeUserVisible(node) && !node->IsNodeFlagOn(KVxBodyNode::kSelectableWhenHidden))
    return false;
  // A solid has to be a result, while a surface is taken either way.
  return body->IsResult() || body->GetType() == OWx::eSurface;
}

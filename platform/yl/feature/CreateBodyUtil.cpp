/*
 * Chooses the body that takes the result of a new solid feature, and finds or makes the scene node
 * of a body. The stored body of the part is preferred, and a new one is made only when that is
 * taken.
 */
#include "yl/feature/CreateBodyUtil.h"

#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxObjectNode.h"
#include "tq/TQxSceneTagMap.h"
#include "zo/handles/ZOxENTITY.h"

bool CreateBodyUtil::IsBody2AvaliableToReuse(const UloRef<QNxPart>& part) {
  const UloRef<QNxBody> stored = part ? part->GetStoredSolidBody() : UloRef<QNxBody>();
  // Free means without shape, changers, inputs and users, all at once; a part that is null or has
  // no stored body counts as not free.
  return stored && stored->IsNull() && stored->GetChangers().empty() && stored->Inputs().empty() &&
         stored->Users().empty();
}

UloRef<QNxBody> CreateBodyUtil::GetNewSolidBody(const UloRef<QNxPart>& part, bool& made, bool, bool) {
  // The caller learns from made whether the body is new. The part must not be null here, although
  // the test accepts that.
  made = !IsBody2AvaliableToReuse(part);
  const UloRef<QNxBody> stored = part->GetStoredSolidBody();
  if (!made && stored->GetType() != OWx::eSolid) stored->SetType(OWx::eSolid);  // what it was for has gone
  if (!made) return stored;
  return QNx::Make<QNxBody>(part->GetFragment(), ZOxBODY(), OWx::eSolid, true, true, false);
}

UloRef<KVxBodyNode> CreateBodyUtil::GetBodyNode(const UloRef<QNxPart>& part, const UloRef<QNxBody>& body) {
  const TQxSceneTagMap* scene = TQxDataUtil::GetSceneTagMap();
  if (UloRef<KVxBodyNode> node = scene->GetScene<KVxBodyNode>(body)) return node;
  const UloRef<KVxPartNode> partNode = scene->GetScene<KVxPartNode>(part);
  return TQx::MakeChild<KVxBodyNode>(partNode, partNode, body);
}

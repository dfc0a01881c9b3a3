/*
 * Clears the error flag of a node's where-used attribute, then updates the part through a request
 * of its own and refreshes the views if that succeeds.
 */
#include "Request/Catalog/ClearDeselErrReq.h"

#include "Main/Document/KVxPartDoc.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/RollUtil.h"

static constexpr HWxSource Fail{"Request\\ClearDeselErrReq"};

HWxResult KVxClearDeselErrorRequest::_Execute(GZxSceneDoc* document) {
  if (!node_) return Fail(0xE04B634F, 12);
  node_->SetHealthy();
  node_->SetSick();
  if (const auto use = node_->FindAttribute<QNxDeselWhereUsedAttribute>(); use) use->SetError(false);
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  if (!part) return Fail(0xE04B5DC6, 17);
  // Has to come before the update, for which it marks the node.
  node_->MarkBehind();
  const HWxResult updated = part->ProcessChangeRequest(new KVxUpdateRequest(part->GetPart(), false), false, true);
  if (updated.IsOk()) part->UpdateViews();
  return updated;
}

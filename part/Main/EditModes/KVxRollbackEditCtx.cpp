/*
 * Keeps the node that is being edited and makes the part whole when the mode ends. Attaching only
 * records the node and tells the client; the request that enters the mode does the rolling.
 */
#include "Main/EditModes/KVxRollbackEditCtx.h"

#include "gz/GZxSceneDoc.h"
#include "gz/GZxSelectionSet.h"
#include "qn/part/QNxFormInWork.h"
#include "yl/feature/RollUtil.h"

bool KVxRollbackEditCtx::AttachNode(const UloRef<QNxNode>& node) {
  // The client is not told twice about the same node.
  if (node == GetNode()) return true;
  node_ = node;
  TellClient(&KVxSVxClientContext::EnvironmentChanged, GetDocument(), environment_, true);
  return true;
}

bool KVxRollbackEditCtx::Detach(bool) {
  if (!IsEnabled()) return true;
  if (GetNode()) {  // an undo may have taken it away
    const UloRef<QNxPart> part = GetPart();
    node_->MarkEdited(true);
    RollUtil::CleanAfterRollback(part, false);
    OnDetach(part);
  }
  // Cleared only now, because GetPart and OnDetach still work from the node.
  node_ = nullptr;
  GetDocument()->GetDrawSelectionSet()->RemoveAll();
  TellClient(&KVxSVxClientContext::EnvironmentChanged, GetDocument(), environment_, false);
  return true;
}

UloRef<QNxPart> KVxRollbackEditCtx::GetPart() const { return GetNode() ? QNxFormInWork::Of(node_) : nullptr; }

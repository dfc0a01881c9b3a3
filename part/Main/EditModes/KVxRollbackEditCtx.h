#pragma once

#include "Main/KVxSVxClientContext.h"
#include "ulo/UloField.h"
#include "yl/YLxCommandCtx.h"

// A mode in which one node of a part is edited while the part shows itself as it was there. The client is told when it
// begins and ends.
class KVxRollbackEditCtx : public YLxCommandCtx {
 public:
  bool IsEnabled() const override { return !GetNode().IsNull(); }
  bool Detach(bool) override;  // the part is whole again; true also when nothing was attached
  UloRef<QNxPart> GetPart() const override;

 protected:
  KVxRollbackEditCtx(GZxSceneDoc* document, KVxSVxClientContext::EEnvironment environment)
      : YLxCommandCtx(document), environment_(environment) {}

  bool AttachNode(const UloRef<QNxNode>& node);  // always true
  void SetNode(const UloRef<QNxNode>& node) { node_ = node; }
  const UloRef<QNxNode>& GetNode() const { return node_; }
  // Called at the end of the mode, with the node still attached, for what else must be set right.
  virtual void OnDetach(const UloRef<QNxPart>& part) {}

 private:
  KVxSVxClientContext::EEnvironment environment_;
  UloField<UloRef<QNxNode>> node_;  // undone with the roll-back of the part
};

#pragma once

#include <map>
#include <string>

#include "hwx/HWxResultMessageParent.h"
#include "ulo/UloRef.h"

class QNxComponent;
class QNxNode;

// Stands around a change and finds the nodes that can no longer be computed after it. Scopes nest.
class QNxSpoiltNodes {
 public:
  explicit QNxSpoiltNodes(const UloRef<QNxComponent>& component);
  QNxSpoiltNodes(const QNxSpoiltNodes&) = delete;
  QNxSpoiltNodes& operator=(const QNxSpoiltNodes&) = delete;
  ~QNxSpoiltNodes();
  // Puts warnings that name the nodes in the place of their errors, for a change that succeeds whatever it spoils.
  void TellAsWarnings();
  // Tells the user, beside the errors, which nodes refuse the change.
  void TellWhoRefuses() const;

  // Called by the update for a node that could be computed before it
  static void Note(const UloRef<QNxNode>& node, const std::wstring& reason);

 private:
  using Reasons = std::map<UloRef<QNxNode>, std::wstring>;
  Reasons FindSpoilt() const;

  UloRef<QNxComponent> component_;
  QNxSpoiltNodes* enclosing_;
  Reasons failed_;  // some of them may have come back since
  HWxResultMessageParent messages_;
};

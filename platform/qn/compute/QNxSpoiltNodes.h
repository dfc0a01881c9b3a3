#pragma once

#include <vector>

#include "hwx/HWxResultMessageParent.h"
#include "ulo/UloRef.h"

class QNxComponent;
class QNxNode;
class UloIDed;

// Stands around a change and finds the nodes that can no longer be computed after it.
class QNxSpoiltNodes {
 public:
  explicit QNxSpoiltNodes(const UloRef<QNxComponent>& component);
  // Puts warnings that name the nodes in the place of their errors, for a change that succeeds whatever it spoils.
  void TellAsWarnings();
  // Tells the user, beside the errors, which nodes refuse the change.
  void TellWhoRefuses() const;

 private:
  std::vector<UloRef<UloIDed>> FindSick() const;
  std::vector<UloRef<QNxNode>> FindSpoilt() const;

  UloRef<QNxComponent> component_;
  std::vector<UloRef<UloIDed>> sickBefore_;
  HWxResultMessageParent messages_;
};

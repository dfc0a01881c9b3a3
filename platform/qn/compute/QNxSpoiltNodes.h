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
  // For a change that succeeds whatever it spoils: warnings that name the nodes take the place of their errors.
  void TellAsWarnings();
  // For a change that is refused: beside the errors the user is told which nodes refuse it.
  void TellWhoRefuses() const;

 private:
  std::vector<UloRef<UloIDed>> FindSick() const;
  std::vector<UloRef<QNxNode>> FindSpoilt() const;

  UloRef<QNxComponent> component_;
  std::vector<UloRef<UloIDed>> sickBefore_;
  HWxResultMessageParent messages_;
};

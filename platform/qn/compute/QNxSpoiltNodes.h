#pragma once

#include <vector>

#include "hwx/HWxResultMessageParent.h"
#include "ulo/UloRef.h"

class QNxComponent;
class UloIDed;

// Stands around a change that succeeds whatever it spoils: the errors of nodes that can no longer be computed become
// warnings that name them.
class QNxSpoiltNodes {
 public:
  explicit QNxSpoiltNodes(const UloRef<QNxComponent>& component);
  void TellAsWarnings();  // when all is computed; else the errors stay

 private:
  std::vector<UloRef<UloIDed>> FindSick() const;

  UloRef<QNxComponent> component_;
  std::vector<UloRef<UloIDed>> sickBefore_;
  HWxResultMessageParent messages_;
};

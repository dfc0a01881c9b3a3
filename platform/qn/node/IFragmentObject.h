#pragma once

#include "ulo/UloRef.h"

class QNxFragment;
class QNxObject;

// Something that has a fragment: a node the one it lives in, a component its own.
class IFragmentObject {
 public:
  virtual UloRef<QNxObject> Owner() = 0;
  virtual UloRef<QNxFragment> GetFragment() const = 0;

 protected:
  ~IFragmentObject() = default;
};

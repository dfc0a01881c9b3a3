#pragma once

#include "ulo/UloIDed.h"

// The bill of materials of a document. A part on its own has no entries in it.
class XJxBOM : public UloIDed {
  ULO_PERSISTENT(XJxBOM, UloIDed, 0)

 public:
  void InitializeEvents() {}
};

#pragma once

#include "ulo/UloIDed.h"

// The bill of materials of a document. A part on its own has no entries in it.
class XJxBOM : public UloIDed {
  ULO_PERSISTENT(XJxBOM, UloIDed, 0)

 public:
  void InitializeEvents() {}  // begins to follow the components of an assembly; a part has none
};

// Settings of the bill of materials that older documents kept elsewhere. The present ones are the defaults, so what
// was handed over is only used up.
struct XJxCompSettings {
  static void MigrateSettings(const UloRef<UloIDed>& root);
};

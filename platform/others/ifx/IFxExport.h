#pragma once

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class GZxStyle;

// Tells the module that exports parts of changes to what it has exported. There is none without that module.
class IFxExport : public IFxStaticInterface {
 public:
  virtual void StyleEdited(const UloRef<GZxStyle>& style) = 0;  // a rule or an unfold style of sheet metal
};

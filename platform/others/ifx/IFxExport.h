#pragma once

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class GZxStyle;

// What other programs show of a document. There is none without the module that exports.
class IFxExport : public IFxStaticInterface {
 public:
  virtual void StyleEdited(const UloRef<GZxStyle>& style) = 0;  // a rule or an unfold style of sheet metal
};

#pragma once

#include "hwx/IFxInterface.h"

class UloSegment;

// The modeler's bodies of a part document.
class IFxBody : public IFxInterface {
 public:
  // Where the flat pattern has its bodies, and where they are shown; null without one.
  virtual UloSegment* GetFlatPatternBrepSegment() = 0;
  virtual UloSegment* GetFlatPatternGraphicsSegment() = 0;
};

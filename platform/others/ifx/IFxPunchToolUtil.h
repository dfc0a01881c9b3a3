#pragma once

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class QNxBody;
class QNxNode;

class IFxPunchToolUtil : public IFxStaticInterface {
 public:
  virtual UloRef<QNxBody> GetToolBody(const UloRef<QNxNode>& feature) = 0;  // null for a feature that is no punch
};

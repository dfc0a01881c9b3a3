#pragma once

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class OWxObjectNameKey;
class QNxObject;

// Names the objects of a document for those who refer to them from outside.
class IFxObjectNameKey : public IFxInterface {
 public:
  virtual bool BuildObjectNameKey(const UloRef<UloIDed>& object, OWxObjectNameKey& key) = 0;
  virtual UloRef<QNxObject> GetObjectByObjectNameKey(const OWxObjectNameKey& key) = 0;  // null when it is not found
  virtual bool SupportsObjectNameKey(const UloRef<UloIDed>& object) = 0;
};

#pragma once

#include "hwx/HWxGUID.h"
#include "hwx/IFxInterface.h"

// Found in the static interface set. The database that is made between the two calls gets the GUID, unless an open
// document has it already.
class IFxTranscriptRegistrationUtil : public IFxStaticInterface {
 public:
  virtual void GiveGuid(const HWxGUID& guid) = 0;
  virtual void WithdrawGuid() = 0;
};

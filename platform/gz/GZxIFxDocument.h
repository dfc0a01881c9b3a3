#pragma once

#include "gz/GZxSceneDoc.h"
#include "hwx/IFxInterface.h"

// Leads from a database to its document.
class IFxDocument : public IFxInterface {
 public:
  virtual GZxSceneDoc* Document() = 0;
  virtual int DocumentKind() = 0;  // 1 for a part
};

// Gives the database of the next new document a GUID chosen beforehand.
class IFxTranscriptRegistrationUtil : public IFxStaticInterface {
 public:
  virtual void GiveGuid(const HWxGUID& guid) = 0;
  virtual void WithdrawGuid() = 0;
};

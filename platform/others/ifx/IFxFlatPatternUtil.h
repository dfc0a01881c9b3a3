#pragma once

#include <string>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class GZxChangeRequest;
class GZxSceneDoc;
class QNxComponent;
class QNxNode;
class QNxPart;
class UloDatabase;

// Keeps the flat patterns of parts up to date. There is none without the sheet-metal module.
class IFxFlatPatternUtil : public IFxStaticInterface {
 public:
  // The request that switches the deferral of updates on or off; the caller runs and releases it.
  virtual GZxChangeRequest* MakeDeferRequest(bool defer) = 0;
  virtual bool IsDeferred(UloDatabase* database) = 0;
  virtual void DocumentChanged(GZxSceneDoc* document) = 0;
  virtual void PartChanged(const UloRef<QNxPart>& part) = 0;
  virtual bool HasOneBody(GZxSceneDoc* document) { return false; }  // and may have no other
  // Gives one part the settings of another, or its own again when its styles have changed.
  virtual void CarryOver(const UloRef<QNxPart>& from, const UloRef<QNxPart>& to, const std::wstring& name, int option) {
  }
  virtual UloRef<QNxNode> GetFlatPatternNode(UloDatabase* database) = 0;
  virtual void Update(const UloRef<QNxComponent>& component) = 0;
};

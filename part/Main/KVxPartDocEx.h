#pragma once

#include <cstdint>

#include "Main/KVxHeadChain.h"
#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"

class KVxPartDoc;
class QNxPart;

// Hooks into the life of every part document.
class KVxPartDocEx : public KVxHeadChain<KVxPartDocEx> {
 public:
  virtual ~KVxPartDocEx() = default;
  // Leaves the edit mode that the document is in.
  virtual HWxResult AskAndExitEditModes(KVxPartDoc* document, bool ask, bool modified, bool quiet, uint32_t flags);
  virtual void OnFinalInitialize(KVxPartDoc* document, bool isNew) {}
  virtual void TerminateDynamicContexts(KVxPartDoc* document) {}
  virtual HWxResult OnActivateSubType(KVxPartDoc* document) { return {}; }
  virtual void AddDocCommands(KVxPartDoc* document) {}
  virtual void UpdateViewsWithIdentifiedBrowserEntry(KVxPartDoc* document, const UloRef<QNxPart>& part);
  virtual void ExpandPartRepEntry(KVxPartDoc* document, const UloRef<QNxPart>& part) {}
  virtual void RemoveAll(KVxPartDoc* document) {}
  virtual void AddInterfaces(KVxPartDoc* document) {}
};

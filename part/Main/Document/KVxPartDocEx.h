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
  // Leaves the edit mode that the document is in, and the flat pattern below it. A flat pattern alone stays when it is
  // to be kept, unless it is to be left all the same.
  virtual HWxResult AskAndExitEditModes(KVxPartDoc* document, bool keepFlatPattern, bool, bool leaveFlatPattern,
                                        uint32_t);
  virtual void OnFinalInitialize(KVxPartDoc* document, bool isNew) {}
  virtual void TerminateDynamicContexts(KVxPartDoc* document) {}
  virtual HWxResult OnActivateSubType(KVxPartDoc* document) { return {}; }
  virtual void AddDocCommands(KVxPartDoc* document) {}
  virtual void UpdateViewsWithIdentifiedBrowserEntry(KVxPartDoc* document, const UloRef<QNxPart>& part);
  virtual void ExpandPartRepEntry(KVxPartDoc* document, const UloRef<QNxPart>& part) {}
  virtual void RemoveAll(KVxPartDoc* document) {}
  virtual void AddInterfaces(KVxPartDoc* document) {}
};

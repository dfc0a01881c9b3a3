#pragma once

#include <memory>

#include "Main/KVxHeadChain.h"
#include "gz/GZxIApplet.h"
#include "hwx/HWxGUID.h"

class KVxDocTemplateBridge;

// Owner of everything that this module registers.
inline constexpr HWxGUID KVxGetAppletGuid() { return HWxGUID(L"{9E26D4DE-1BE4-4A52-86D5-6BFED4D8739F}"); }

// The module's one object for the host program: puts part documents into its part template.
class KVxIApplet final : public GZxIApplet {
 public:
  KVxIApplet();
  ~KVxIApplet() override;

  bool BindDocTemplate(GZxDocTemplate* partTemplate) override;
  bool RelayToExtensions(void* a, void* b) override;
  void ReleaseDocTemplate() override;

 private:
  std::unique_ptr<KVxDocTemplateBridge> bridge_;
};

// Hooks into the life of the applet.
class KVxIAppletEx : public KVxHeadChain<KVxIAppletEx> {
 public:
  virtual ~KVxIAppletEx() = default;
  virtual void OnAppletCreated(KVxIApplet* applet) {}
  virtual void OnAppletDestroyed(KVxIApplet* applet) {}
  virtual bool OnBindTemplate(KVxIApplet* applet) { return true; }
  virtual bool OnRelay(KVxIApplet* applet, void* a, void* b) { return false; }
  virtual void OnReleaseTemplate(KVxIApplet* applet) {}
  virtual void OnTemplateBound(KVxIApplet* applet) {}
  virtual void OnBridgeCreated(KVxIApplet* applet) {}
};

// Called by the host program when it has loaded the module.
extern "C" __attribute__((visibility("default"))) GZxIApplet* KVxAppletInterface();

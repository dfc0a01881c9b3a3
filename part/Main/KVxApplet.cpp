#include "Main/KVxApplet.h"

#include <new>

#include "Main/Document/KVxPartDoc.h"
#include "Main/KVxDocTemplateBridge.h"
#include "hwx/HWxRegistry.h"

namespace {

constexpr int documentServer = 4;

GZxSceneDoc* KVxDocFactory(GZxIFxDocProvider* provider) { return new (std::nothrow) KVxPartDoc(provider); }

// Keeps the entries of the part server in the system's registry.
void UpdateRegistry(GZxOleTemplateServer& server) {
  if (HWxRegister::Reregistered()) {
    server.UpdateRegistry(documentServer, {L"CLSID\\%1\\NotInsertable", L"%2\\NotInsertable"}, {}, 1);
  } else if (HWxRegister::Unregistered()) {
    server.UpdateRegistry(documentServer, {}, {}, 0);
    server.Unregister();
  }
}

}  // namespace

KVxIApplet::KVxIApplet() { KVxIAppletEx::Head()->OnAppletCreated(this); }
KVxIApplet::~KVxIApplet() { KVxIAppletEx::Head()->OnAppletDestroyed(this); }

bool KVxIApplet::BindDocTemplate(GZxDocTemplate* partTemplate) {
  partTemplate->SetDocFactory(&KVxDocFactory);
  bridge_ = std::make_unique<KVxDocTemplateBridge>(partTemplate);
  KVxIAppletEx* extension = KVxIAppletEx::Head();
  extension->OnBindTemplate(this);
  extension->OnBridgeCreated(this);
  extension->OnTemplateBound(this);
  UpdateRegistry(*GZxApplet::PartOleTemplateServer());
  return true;
}

bool KVxIApplet::RelayToExtensions(void* a, void* b) { return KVxIAppletEx::Head()->OnRelay(this, a, b); }

void KVxIApplet::ReleaseDocTemplate() {
  KVxIAppletEx::Head()->OnReleaseTemplate(this);
  bridge_.reset();
}

#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "wrg/WrgMatrix3d.h"

class GZxSceneDoc;
class HQxWorldCamera;

// Link to the program that shows the documents of this module: it is told of changes, and asked. Such a program makes
// one; the answers here are those of a server, which shows nothing.
class KVxSVxClientContext {
 public:
  enum EEnvironment { E_SolidEdit = 4, E_FlatPatternEdit = 5, E_FoldedPart = 7, E_SurfaceRepair = 8 };

  KVxSVxClientContext(const KVxSVxClientContext&) = delete;
  KVxSVxClientContext& operator=(const KVxSVxClientContext&) = delete;
  virtual ~KVxSVxClientContext() {
    if (c_pSingleton == this) c_pSingleton = nullptr;
  }

  static KVxSVxClientContext* Get() { return c_pSingleton; }  // null outside a server unless the program has made one

  virtual bool ConfirmOperationFunction1() { return true; }
  virtual bool ConfirmOperationFunction2() { return true; }
  virtual void* ProvideSaveData() { return nullptr; }
  virtual void EnvironmentChanged(GZxSceneDoc* document, int environment, bool entering) {}
  virtual void FlatPatternActivated(bool activated) {}
  virtual void ShowFlatPatternDefaultView(bool kernel) {}
  virtual void ShowPartDefaultView() {}
  virtual void RepresentationActivated(const HQxWorldCamera& camera) {}
  virtual bool LoadCustomIcon(const void* target, uint32_t& icon) { return false; }
  virtual void* GetLevelsOfDetail() { return nullptr; }
  virtual WrgMatrix3d& GetOccurrenceTransform(WrgMatrix3d& matrix) { return matrix = WrgMatrix3d(); }
  virtual void* RequiredDataFunction5() { return nullptr; }
  // Functions for the program's own modules; nothing calls them here.
  virtual void ClientNotify5() {}
  virtual void ClientNotify7() {}
  virtual bool ClientQuery13() { return false; }
  virtual void ClientNotify14() {}

 protected:
  KVxSVxClientContext() { c_pSingleton = this; }

 private:
  static inline KVxSVxClientContext* c_pSingleton = nullptr;
};

// Tells the program that shows documents; without one there is nobody to tell.
template <class... Parameters, class... Arguments>
void TellClient(void (KVxSVxClientContext::*what)(Parameters...), Arguments&&... arguments) {
  if (KVxSVxClientContext* client = KVxSVxClientContext::Get()) {
    (client->*what)(std::forward<Arguments>(arguments)...);
  }
}

// Made when the module is loaded by a server.
class KVxDefaultServerClientContext final : public KVxSVxClientContext {};

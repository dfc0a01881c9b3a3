/*
 * Declares how a module's applet is bound to the part template and released, and keeps registry
 * updates in memory.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class GZxDocTemplate;

// The module's side of the host program: one object for each loaded module.
class GZxIApplet {
 public:
  // On false, AttachApplet fails and the bridge's InitializeTemplate is not called.
  virtual bool BindDocTemplate(GZxDocTemplate* partTemplate) = 0;
  virtual bool RelayToExtensions(void* a, void* b) { return false; }
  virtual void ReleaseDocTemplate() = 0;
  virtual ~GZxIApplet() = default;
};

// Keeps what a document server writes to the system's registry.
class GZxOleTemplateServer {
 public:
  struct Update {
    int applicationType;
    std::vector<std::wstring> keys;
    std::vector<std::wstring> overrides;
    std::uint32_t registering;
  };

  void UpdateRegistry(int applicationType, std::vector<std::wstring> keys, std::vector<std::wstring> overrides,
                      std::uint32_t registering) {
    // Each call adds an entry, even for an application type that is already there.
    updates_.push_back({applicationType, std::move(keys), std::move(overrides), registering});
  }
  // Only counts; the collected updates stay.
  void Unregister() { ++unregistered_; }

  const std::vector<Update>& Updates() const { return updates_; }
  int TimesUnregistered() const { return unregistered_; }

 private:
  std::vector<Update> updates_;
  int unregistered_ = 0;
};

class GZxApplet {
 public:
  static GZxOleTemplateServer* PartOleTemplateServer() {
    // Made at the first call and shared by all callers, who must not delete it.
    static GZxOleTemplateServer server;
    return &server;
  }
};

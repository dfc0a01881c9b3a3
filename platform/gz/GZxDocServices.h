#pragma once

#include <string>

class GZxChangeRequest;
class GZxSceneDoc;
class OWxPropertyManager;
class UFRxCompSettings;
class UFRxRep;

// Services of later libraries that every document has; one of them installs its object when the program starts.
class GZxDocServices {
 public:
  virtual ~GZxDocServices() = default;

  static GZxDocServices* Get() { return installed_; }
  static void Install(GZxDocServices* services) { installed_ = services; }

  // The document has its database, empty or from a file; and it is about to lose it.
  virtual void DocumentComes(GZxSceneDoc* document, bool isNew) {}
  virtual void DocumentGoes(GZxSceneDoc* document) {}
  // The document will be opened from that path: before its database is saved there, and when it stays at its own.
  virtual void WillBeAt(GZxSceneDoc* document, const std::wstring& path) {}

  virtual UFRxRep* GetUFRxRep(GZxSceneDoc* document) { return nullptr; }
  virtual UFRxCompSettings* GetCompSettings(GZxSceneDoc* document) { return nullptr; }
  // The default manager has the empty name; null for a name that nobody knows.
  virtual OWxPropertyManager* GetPropertyManager(GZxSceneDoc* document, const std::wstring& name) { return nullptr; }

  // A request has run; what it tells of itself may go into the usage data.
  virtual void RecordUsage(GZxSceneDoc* document, GZxChangeRequest* request) {}

 private:
  static inline GZxDocServices* installed_ = nullptr;
};

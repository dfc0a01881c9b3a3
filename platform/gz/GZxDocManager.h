#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "gz/GZxDocTemplate.h"
#include "gz/GZxOpenFileOptions.h"

class GZxIApplet;
class GZxOpenDocumentRequest;
class UloDatabase;
struct GZxLoan;

// All open documents and the active one.
class GZxDocManager {
 public:
  static constexpr HWxGUID kPartTemplate{L"{4D29B490-49B2-11D0-93C3-7E0706000000}"};
  static constexpr HWxGUID kAssemblyTemplate{L"{9A7E3C51-0D84-4B6F-A2C9-5E81F3D7604B}"};

  GZxDocManager();
  ~GZxDocManager();
  GZxDocManager(const GZxDocManager&) = delete;
  GZxDocManager& operator=(const GZxDocManager&) = delete;

  GZxDocTemplate* GetDocTemplate(const HWxGUID& guid) const;
  GZxDocTemplate* TemplateOfFile(const std::wstring& path) const;  // null when it is no document
  const std::vector<std::unique_ptr<GZxDocTemplate>>& Templates() const { return templates_; }

  // A new document, filled and active; null when that fails.
  GZxSceneDoc* NewDocument(GZxDocTemplate* docTemplate);
  GZxSceneDoc* NewDocument(GZxDocTemplate* docTemplate, const std::wstring& templatePath);
  // Makes the contents of a document, or takes them from the file of a template. A document that can't be filled is
  // deleted.
  static bool FillNew(GZxSceneDoc* document, const std::wstring& templatePath);
  std::wstring GetDefaultTemplatePath(GZxDocTemplate* docTemplate, void* = nullptr) const;
  void SetDefaultTemplatePath(GZxDocTemplate* docTemplate, std::wstring path);

  GZxSceneDoc* FindDocument(const std::wstring& path, bool = false) const;
  // The open document of that path, or the file opened; null when that fails.
  GZxSceneDoc* OpenDocument(const std::wstring& path, std::unique_ptr<GZxOpenFileOptions> options = nullptr);
  // The same for somebody who needs the document for a while; see GZxBorrowedDocument.
  std::shared_ptr<GZxLoan> Borrow(const std::wstring& path);
  std::shared_ptr<GZxLoan> LoanOf(const GZxSceneDoc* document) const;  // null when nobody but the user needs it
  // Closes a document; false when the user keeps it open.
  bool CloseDocument(GZxSceneDoc* document);

  GZxSceneDoc* GetActiveDocument() const { return active_; }
  void SetActiveDocument(GZxSceneDoc* document) { active_ = document; }
  const std::unordered_map<const UloDatabase*, GZxSceneDoc*>& Documents() const { return documents_; }
  GZxSceneDoc* DocumentOf(const UloDatabase* database) const;
  // The document that is being filled from a file or anew.
  GZxSceneDoc* OpeningDocument() const { return opening_.empty() ? nullptr : opening_.back(); }
  void RegisterDocumentOpen(GZxSceneDoc* document) { opening_.push_back(document); }
  void UnregisterDocumentOpen(GZxSceneDoc* document) { std::erase(opening_, document); }

  // The GUID that the next new database gets, unless an open document has it.
  void SetNextGuid(const HWxGUID& guid) { nextGuid_ = guid; }

  // A module's applet gets the part template when it comes, and is told when it goes.
  bool AttachApplet(GZxIApplet* applet);
  void DetachApplet(GZxIApplet* applet);

 private:
  friend class GZxDoNotTransactOpen;
  friend class GZxDocTemplate;
  friend class GZxSceneDoc;

  GZxSceneDoc* Read(const std::wstring& path, std::unique_ptr<GZxOpenFileOptions> options);
  GZxSceneDoc* ReadForOthers(const std::wstring& path);
  void Present(GZxSceneDoc* document, bool fromTemplate);
  static void Record(GZxSceneDoc* document, GZxOpenDocumentRequest* opening);
  void DocumentComes(GZxSceneDoc* document);
  void DatabaseGoes(const UloDatabase* database) { documents_.erase(database); }
  void DocumentGoes(GZxSceneDoc* document);
  void DocumentMoves(const GZxSceneDoc* document, const std::wstring& from);
  void Lend(const std::wstring& path, const std::shared_ptr<GZxLoan>& loan);

  std::vector<std::unique_ptr<GZxDocTemplate>> templates_;
  std::unordered_map<const GZxDocTemplate*, std::wstring> defaultTemplates_;
  std::unordered_map<const UloDatabase*, GZxSceneDoc*> documents_;
  std::unordered_map<const GZxSceneDoc*, std::weak_ptr<GZxLoan>> loans_;
  std::vector<GZxSceneDoc*> opening_;
  GZxSceneDoc* active_ = nullptr;
  HWxGUID nextGuid_;
  bool transactOpened_ = true;
};

// Documents that are opened while it lives do not start transacting.
class GZxDoNotTransactOpen {
 public:
  GZxDoNotTransactOpen();
  GZxDoNotTransactOpen(const GZxDoNotTransactOpen&) = delete;
  GZxDoNotTransactOpen& operator=(const GZxDoNotTransactOpen&) = delete;
  ~GZxDoNotTransactOpen();

 private:
  bool before_;
};

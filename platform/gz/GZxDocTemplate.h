#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <vector>

#include "hwx/HWxGUID.h"
#include "hwx/HWxResult.h"

class GZxDocTemplateAppletBridge;
class GZxDocumentStates;
class GZxIFxDocProvider;
class GZxOpenFileOptions;
class GZxSceneDoc;
class GZxTranscriptMgr;
class UloSegmentType;
struct CRuntimeClass;

// A kind of document. It makes and owns the documents of its kind.
class GZxDocTemplate {
 public:
  using Factory = GZxSceneDoc* (*)(GZxIFxDocProvider*);

  // The value of a database that names the template of its document.
  static constexpr const wchar_t* kStoredGuid = L"Template";

  // `title` begins the names of new documents.
  GZxDocTemplate(const HWxGUID& guid, std::wstring title, std::wstring extension, GZxDocTemplate* base = nullptr);
  GZxDocTemplate(const GZxDocTemplate&) = delete;
  GZxDocTemplate& operator=(const GZxDocTemplate&) = delete;
  ~GZxDocTemplate();

  const HWxGUID& GetGuid() const { return guid_; }
  const std::wstring& GetExtension() const { return extension_; }

  // The factory makes the documents; without one the class does.
  void SetDocFactory(Factory factory) { factory_ = factory; }
  void SetDocClass(CRuntimeClass* documentClass) { class_ = documentClass; }
  // The states are those of the template that this one is based on, unless it has its own.
  void SetDocumentStates(GZxDocumentStates* states) { states_ = states; }
  GZxDocumentStates* GetDocumentStates() const { return states_ || !base_ ? states_ : base_->GetDocumentStates(); }
  std::vector<UloSegmentType*>& GetSegmentTypes() { return base_ ? base_->GetSegmentTypes() : segmentTypes_; }

  // A document with an empty database, not filled yet; null when none can be made.
  GZxSceneDoc* CreateNewDocument();
  void SetDefaultTitle(GZxSceneDoc* document) const;
  void IncrementUntitledDocCount() { ++untitled_; }
  void CreateNewFrame(GZxSceneDoc* document, void* = nullptr, void* = nullptr);

  const std::vector<GZxSceneDoc*>& Documents() const { return documents_; }

  // The part of a loaded module in this template.
  void SetBridge(GZxDocTemplateAppletBridge* bridge) { bridge_ = bridge; }
  GZxDocTemplateAppletBridge* GetBridge() const { return bridge_; }

 private:
  friend class GZxSceneDoc;

  HWxGUID guid_;
  std::wstring title_;
  std::wstring extension_;
  GZxDocTemplate* base_;
  Factory factory_ = nullptr;
  CRuntimeClass* class_ = nullptr;
  GZxDocumentStates* states_ = nullptr;
  std::vector<UloSegmentType*> segmentTypes_;
  std::size_t untitled_ = 0;
  std::vector<GZxSceneDoc*> documents_;
  GZxDocTemplateAppletBridge* bridge_ = nullptr;
};

// Hooks by which a loaded module takes part in the life of a template's documents; it registers itself with the
// template.
class GZxDocTemplateAppletBridge {
 public:
  GZxDocTemplateAppletBridge(GZxDocTemplate* docTemplate, bool);
  GZxDocTemplateAppletBridge(const GZxDocTemplateAppletBridge&) = delete;
  GZxDocTemplateAppletBridge& operator=(const GZxDocTemplateAppletBridge&) = delete;
  virtual ~GZxDocTemplateAppletBridge();

  // The options that the transcript line of an open holds; the caller owns them, null means none.
  virtual HWxResult CreateOpenFileOptions(GZxTranscriptMgr* transcript, const std::wstring& line,
                                          GZxOpenFileOptions** options);
  virtual std::wstring GetExtBasedOnZuzTemplate() { return {}; }
  virtual std::wstring GetDefaultTemplatePath() { return {}; }
  virtual std::wstring GetDocInitializerTemplate() { return {}; }
  virtual std::vector<std::wstring> GetServerTemplates() { return {}; }
  virtual void InitializeTemplate() {}
  virtual GZxSceneDoc* CreateNewDocument() { return nullptr; }

 protected:
  GZxDocTemplate* Template() const { return template_; }

 private:
  GZxDocTemplate* template_;
};

// Every template, one after the other: for (GZxDocTemplateIterator at; auto* t = at.Next();)
class GZxDocTemplateIterator {
 public:
  GZxDocTemplate* Next();

 private:
  std::size_t next_ = 0;
};

class GZxDocIterator {
 public:
  explicit GZxDocIterator(const GZxDocTemplate* docTemplate) : template_(docTemplate) {}
  GZxSceneDoc* Next() { return next_ < template_->Documents().size() ? template_->Documents()[next_++] : nullptr; }

 private:
  const GZxDocTemplate* template_;
  std::size_t next_ = 0;
};

#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "afx/CountedCObj.h"
#include "hwx/HWxResult.h"
#include "hwx/HWxStringResource.h"
#include "ulo/UloDBCommandClassificationStates.h"

class GZxSceneDoc;
class UloDatabase;
class UloTransaction;

// First line of a request class, in place of AFX_RUNTIME_CLASS: a transcript line with this name runs it.
#define GZX_REQUEST(Class, RecordBase, Name)    \
  AFX_RUNTIME_CLASS(Class, RecordBase)          \
 public:                                        \
  static constexpr const wchar_t* kName = Name; \
                                                \
 private:                                       \
  static inline const bool kRegistered = Register(GetThisClass(), kName);

// A change of documents that runs as a whole or not at all, can be undone and can be replayed from a transcript line.
// Nothing is cleaned up after a failure: the transaction takes it all back.
class GZxChangeRequest : public CountedCObj {
  AFX_RUNTIME_CLASS(GZxChangeRequest, CountedCObj)

 public:
  using UsageData = std::vector<std::pair<std::wstring, std::wstring>>;

  ~GZxChangeRequest() override;

  // Names the undo step.
  virtual HWxStringResource GetRequestIdentity() const { return {}; }
  virtual std::wstring GetRequestIdentityString() const;

  virtual HWxResult Script(GZxSceneDoc* document) { return {}; }
  virtual HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) { return {}; }
  // Checks before every run, also within another request, that the inputs are there, of this document and numbers.
  virtual HWxResult CheckInputs(GZxSceneDoc* document) { return {}; }
  virtual HWxResult ValidateInputs(GZxSceneDoc* document) { return {}; }

  // The store's transaction, driven by the run.
  virtual HWxResult IdentifyTxn(UloDatabase* database, const std::wstring& name, unsigned long* id);
  virtual HWxResult CheckPointTxn(unsigned long* id) { return {}; }
  virtual HWxResult CommitTxn();
  virtual HWxResult AbortTxn();

  virtual void GetOtherChangedDocuments(GZxSceneDoc* document, std::vector<GZxSceneDoc*>& documents) {}
  virtual bool UseWaitCursor() { return false; }
  virtual bool AllowIgnore() { return false; }
  virtual UloDBCommandClassificationStates GetClassificationForOtherChangedDocument(GZxSceneDoc* document,
                                                                                    GZxSceneDoc* other) {
    return classification_;
  }
  virtual UloDBCommandClassificationStates ChooseClassification() { return classification_; }
  // Keeps inputs for the line as they are before anything changes.
  virtual HWxResult CacheInputStrings() { return {}; }
  virtual bool UseAlternateDatabaseForDirtying() { return false; }
  virtual UloDatabase* GetAlternateDatabaseForDirtying(GZxSceneDoc* document) { return nullptr; }
  virtual bool ModifiesSelectedObjects() { return false; }
  virtual bool AddKRVCustomData(UsageData& data) { return false; }

  virtual HWxResult _PreExecute(GZxSceneDoc* document) { return {}; }
  virtual HWxResult _Execute(GZxSceneDoc* document) { return {}; }
  virtual HWxResult _PostExecute(GZxSceneDoc* document) { return {}; }

  // Runs as a part of the request that is running: its inputs are checked but not validated, and it has no line of its
  // own. Its changes stay until that request ends. With none running it has its own transaction.
  HWxResult Execute(GZxSceneDoc* document);

  // Text in the form of a transcript value that Script appends to its line.
  void AddToCachedInputString(const std::wstring& text) { cachedInput_ += text; }
  void ClearCachedInputString() { cachedInput_.clear(); }
  const std::wstring& GetCachedInputString() const { return cachedInput_; }

  // A run for a preview writes no line.
  bool ExecutingForPreview() const { return preview_; }
  void SetExecutingForPreview(bool preview) { preview_ = preview; }

 protected:
  GZxChangeRequest();
  explicit GZxChangeRequest(UloDBCommandClassificationStates classification);

  static bool Register(CRuntimeClass* requestClass, const wchar_t* name);

 private:
  friend class GZxRequestRun;

  // Initialises requests within this one that it has not initialised itself.
  virtual HWxResult InitRequestsFromTranscript(GZxSceneDoc* document) { return {}; }

  UloDBCommandClassificationStates classification_;
  std::wstring cachedInput_;
  bool preview_ = false;
  std::unique_ptr<UloTransaction> transaction_;
  bool joinsLastStep_ = false;
  std::vector<UloDatabase*> alsoChanged_;  // get the undo step though nothing of them may have changed
};

// Runs without a transaction: it reads, or its changes are final.
class GZxNoTxnRequest : public GZxChangeRequest {
  AFX_RUNTIME_CLASS(GZxNoTxnRequest, GZxChangeRequest)

 protected:
  using GZxChangeRequest::GZxChangeRequest;
};

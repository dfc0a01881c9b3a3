/*
 * Declares a small kind of document for tests, whose notes form a tree in one segment while a
 * second segment stays unread until it is opened. NoteDoc overrides the stages of a document's
 * life and sends them through Step, which writes their names to a static list and can make one
 * fail or throw. AddNoteRequest changes the tree by way of the document, and GZxTest gives each
 * test a clean list and removes the documents afterwards. The list and the two names are shared by
 * all documents, so a test has to clear them between actions.
 */
#pragma once

#include <gtest/gtest.h>

#include "gz/GZxChangeRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxDocumentStates.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxSegWrapper.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "support/TestFolder.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloSegmentType.h"

// A small kind of document: notes that refer to each other, and a second segment that is read when it is needed.
class Note : public UloIDed {
  ULO_PERSISTENT(Note, UloIDed, 0)
 public:
  Note() = default;
  explicit Note(std::wstring text) : text(std::move(text)) {}

  // One function lists the fields for any archive, and their order, base first, then text, then
  // notes, is part of the stored form.
  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(text);
    a(notes);
  }

  UloField<std::wstring> text;
  UloField<std::vector<UloRef<Note>>> notes;
};

class NoteDoc : public GZxSceneDoc {
  AFX_RUNTIME_CLASS(NoteDoc, GZxSceneDoc)
 public:
  explicit NoteDoc(GZxIFxDocProvider* provider = nullptr) : GZxSceneDoc(provider) {}

  // Opens the Notes segment if needed. CreateInitialData puts the root note at index 0.
  UloRef<Note> Root() { return UloRef<Note>(notes.Open()->GetRoot(0)); }
  // Everything that would be saved.
  std::vector<std::vector<std::byte>> StoredForm();

  static GZxDocTemplate* Template();
  static NoteDoc* New() { return static_cast<NoteDoc*>(SVxUtil::GetDocManager()->NewDocument(Template())); }
  // Returns the document already open for this path if there is one, and null if opening fails.
  static NoteDoc* Open(const std::wstring& path) {
    return static_cast<NoteDoc*>(SVxUtil::GetDocManager()->OpenDocument(path));
  }

  // The steps of the document's life as they come; the one named in `failing` fails, that in `throwing` misses
  // something.
  static inline std::vector<std::string> steps;
  // A name stays in force for each later document until it is cleared; an empty one matches no
  // step.
  static inline std::string failing, throwing;

  bool CreateInitialData() override;
  void AddInterfaces() override { Step("AddInterfaces"); }
  void PopulateStyles() override { Step("PopulateStyles"); }
  // Opens Notes only if the step itself succeeds, and leaves Spare alone so that it can be read
  // later.
  bool Resolve() override { return Step("Resolve") && notes.Open(); }
  bool InitializeOnOpen(GZxOpenFileOptions*) override { return Step("InitializeOnOpen"); }
  void OnFinalInitialize(bool isNew) override { Step(isNew ? "OnFinalInitialize new" : "OnFinalInitialize"); }
  void OnPostFinalInitialize(bool) override { Step("OnPostFinalInitialize"); }
  void OnPostOpenTemplate() override { Step("OnPostOpenTemplate"); }
  void OnPreDisplay(bool) override { Step("OnPreDisplay"); }
  void HandleDelayedOpenOptions() override { Step("HandleDelayedOpenOptions"); }
  HWxResult OnCanSave(std::uint32_t) override { return Answer("OnCanSave"); }
  HWxResult OnPreSave(const std::wstring&) override { return Answer("OnPreSave"); }
  void OnStartingSave() override { Step("OnStartingSave"); }
  // The base class writes the file only if the step passes; 0 reports a failure to the save.
  int OnSaveDocument(UloDatabase* database) override {
    return Step("OnSaveDocument") ? GZxSceneDoc::OnSaveDocument(database) : 0;
  }
  void OnPostSave() override;
  int OnCancelSaveDocument(const std::wstring&) override { return Step("OnCancelSaveDocument"); }
  // Stands in for the question to the user: 1 lets the closing go on, 0 stops it.
  int SaveModified() override { return Step("SaveModified"); }
  int OnCloseDocument(UloDatabase* database) override;
  void DeleteContents() override;
  void Serialize(CArchive& archive) override;
  void PrepareForReplay() override { Step("PrepareForReplay"); }

  std::wstring motto;
  // Both wrappers point to this one type, which is static and so outlives each document.
  static inline UloSegmentType type{L"Notes", 0};
  GZxSegWrapper notes{this, L"Notes", &type, 1};
  GZxSegWrapper spare{this, L"Spare", &type, 1};

 private:
  static bool Step(const std::string& name) {
    // The name is noted before the step can throw or fail, so a failing step is in the list too,
    // as its last entry unless cleaning up follows.
    steps.push_back(name);
    // Dereferencing an empty reference raises the exception that the save has to catch.
    if (name == throwing) (void)*UloRef<Note>();
    return name != failing;
  }
  static HWxResult Answer(const char* name);
};

// Adds a note below another one, to which it refers in its transcript line.
class AddNoteRequest : public GZxChangeRequest {
  GZX_REQUEST(AddNoteRequest, GZxChangeRequest, L"Add Note")
 public:
  AddNoteRequest(UloRef<Note> parent, std::wstring text) : parent(parent), text(std::move(text)) {}

  HWxStringResource GetRequestIdentity() const override { return 0x604B62A8; }
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

  UloRef<Note> parent;
  std::wstring text;
  std::function<HWxResult(GZxSceneDoc*)> then;  // goes on after the note was made
  // Empty until _Execute has run.
  UloRef<Note> made;

 private:
  // Leaves the parent empty, so InitFromTranscript has to fill it before the request can be
  // executed.
  AddNoteRequest() = default;
};

// Starts each test without documents, recordings and transcripts.
class GZxTest : public testing::Test {
 protected:
  GZxTest();
  ~GZxTest() override;

  UloRef<Note> Add(GZxSceneDoc* document, UloRef<Note> parent, const std::wstring& text);

  // This is the manager shared by the whole program, so the destructor stops any recording a test
  // has started.
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  TestFolder files;
};

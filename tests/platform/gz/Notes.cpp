/*
 * Holds the longer parts of the note document, its request and the fixture that the document tests
 * share. NoteDoc notes a step and then does the work or passes it to GZxSceneDoc. AddNoteRequest
 * makes a note and can write itself to a transcript line and be read back from it.
 */
#include <gtest/gtest.h>

#include "Notes.h"
#include "afx/CArchive.h"
#include "gz/GZxPrompterMgr.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloLoader.h"
#include "ulo/UloStream.h"

ULO_REGISTER(Note)

static constexpr HWxSource Fail{"Notes"};

// Takes the first template of the manager and makes it produce NoteDocs. New goes through here, so
// its cast to NoteDoc holds.
GZxDocTemplate* NoteDoc::Template() {
  GZxDocTemplate* docTemplate = SVxUtil::GetDocManager()->Templates().front().get();
  docTemplate->SetDocFactory([](GZxIFxDocProvider* provider) -> GZxSceneDoc* { return new NoteDoc(provider); });
  return docTemplate;
}

std::vector<std::vector<std::byte>> NoteDoc::StoredForm() {
  std::vector<std::vector<std::byte>> form;
  for (UloSegment* segment : GetUloDb()->Segments()) {
    // Segments that were not read yet are loaded first, so afterwards Spare is loaded as well.
    EXPECT_TRUE(segment->Load().IsOk());
    form.push_back(UloLoader::Save(*segment));
  }
  return form;
}

bool NoteDoc::CreateInitialData() {
  // The step is noted before the segments are created, so a failure asked for by name leaves none
  // behind.
  if (!Step("CreateInitialData") || !notes.Create(0).IsOk() || !spare.Create(0).IsOk()) return false;
  notes.Segment()->SetRoot(0, UloRef<Note>(Ulo::New<Note>(notes.Segment(), L"root")));
  spare.Segment()->SetRoot(0, UloRef<Note>(Ulo::New<Note>(spare.Segment(), L"spare")));
  return true;
}

HWxResult NoteDoc::Answer(const char* name) { return Step(name) ? HWxResult() : Fail(0x204BA0F4, 35); }

void NoteDoc::OnPostSave() {
  Step("OnPostSave");
  // Raises the flag on purpose, to let a test see whether the save clears it afterwards.
  SetModifiedFlag(true);
}

int NoteDoc::OnCloseDocument(UloDatabase* database) {
  Step("OnCloseDocument");
  return GZxSceneDoc::OnCloseDocument(database);
}

void NoteDoc::DeleteContents() {
  Step("DeleteContents");
  GZxSceneDoc::DeleteContents();
}

void NoteDoc::Serialize(CArchive& archive) {
  if (archive.IsStoring()) {
    archive.WriteText(motto);
  } else {
    EXPECT_TRUE(archive.ReadText(motto));
  }
}

HWxResult AddNoteRequest::Script(GZxSceneDoc* document) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  std::wstring line;
  HWX_TRY(transcript->BeginDocRequest(line, document));
  HWX_TRY(transcript->PutDocRequestName(line, L"Add Note"));
  HWX_TRY(transcript->PutUloRef(line, L"Parent", parent));
  HWX_TRY(transcript->PutString(line, L"Text", text));
  HWX_TRY(transcript->EndDocRequest(line));
  return transcript->WriteLine(line);
}

// The names "Parent" and "Text" must be the same as in Script, or a recorded line can not be
// replayed.
HWxResult AddNoteRequest::InitFromTranscript(GZxSceneDoc*, const std::wstring& line) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  UloRef<UloIDed> found;
  HWX_TRY(transcript->GetUloRef(line, L"Parent", found));
  // Empty if the reference found is not to a Note; _Execute then refuses the request.
  parent = UloRef<Note>(found);
  return transcript->GetString(line, L"Text", text);
}

HWxResult AddNoteRequest::_Execute(GZxSceneDoc* document) {
  if (!parent) return Fail(0xE04B63EB, 79);
  made = Ulo::New<Note>(parent.Segment(), text);
  parent->notes.Append(made);
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // Registers the new note under the request's number, so that later transcript lines can refer to
  // it.
  transcript->RegisterRef(transcript->GetNextRefRequestId(), 0, made);
  // The note is already in place when `then` runs, and the result of `then` becomes that of the
  // request.
  return then ? then(document) : HWxResult();
}

GZxTest::GZxTest() {
  NoteDoc::steps.clear();
  NoteDoc::failing.clear();
}

// Deletes the documents directly, without closing steps. The loop ends because a document leaves
// its template's list when it is destroyed.
GZxTest::~GZxTest() {
  transcript.StopRecording();
  NoteDoc::failing.clear();
  while (!NoteDoc::Template()->Documents().empty()) delete NoteDoc::Template()->Documents().back();
}

UloRef<Note> GZxTest::Add(GZxSceneDoc* document, UloRef<Note> parent, const std::wstring& text) {
  // The smart pointer keeps the request alive after it was processed, since `made` is read from
  // it.
  SmartPtr<AddNoteRequest> request = new AddNoteRequest(parent, text);
  EXPECT_TRUE(document->ProcessChangeRequest(request).IsOk());
  return request->made;
}

/*
 * Follows a document through creating, saving, closing and opening, and checks which steps it
 * takes, in which order, and what is left when one of them fails. NoteDoc notes each step in a
 * static list; Since empties that list, runs an action and returns what was noted. The tests make
 * a step fail or throw by putting its name in NoteDoc::failing or NoteDoc::throwing. Other tests
 * cover template files, the question before closing, and the GUID and sub-type of a document.
 */
#include "Notes.h"
#include "gz/GZxIFxMigration.h"
#include "gz/GZxPrompterMgr.h"
#include "gz/IFxTranscriptRegistrationUtil.h"
#include "gz/SVxApp.h"
#include "gz/SVxDocUtil.h"
#include "ulo/UloDatabase.h"

using Steps = std::vector<std::string>;

namespace {
struct Document : GZxTest {
  Steps Since(const std::function<void()>& action) {
    NoteDoc::steps.clear();
    action();
    return NoteDoc::steps;
  }
  GZxDocManager& documents = *SVxUtil::GetDocManager();
};

// Writes into the same list as the document, so the reading of a segment shows up in its place
// among the steps.
struct Listener : GZxSegmentNotifier {
  using GZxSegmentNotifier::GZxSegmentNotifier;
  void OnSegmentLoaded(UloSegment* segment) override { NoteDoc::steps.push_back("read " + Name(segment)); }
  // Copies character by character, which is enough for the plain ASCII names used here.
  static std::string Name(UloSegment* segment) { return {segment->GetName().begin(), segment->GetName().end()}; }
};
}  // namespace

TEST_F(Document, GoesThroughItsLifeInOrder) {
  GZxDocumentStates states;
  Listener listener(states.Connector());
  // The template outlives this test but `states` does not, which is why the pointer is taken back
  // at the end.
  NoteDoc::Template()->SetDocumentStates(&states);

  NoteDoc* document = nullptr;
  EXPECT_EQ(Since([&] { document = NoteDoc::New(); }),
            (Steps{"CreateInitialData", "AddInterfaces", "PopulateStyles", "OnFinalInitialize new",
                   "OnPostFinalInitialize", "OnPreDisplay", "HandleDelayedOpenOptions"}));
  ASSERT_TRUE(document);
  EXPECT_EQ(SVxDocUtil::GetActiveDocument(), document);
  EXPECT_EQ(SVxDocUtil::DocumentOf(document->Root()), document);
  EXPECT_FALSE(document->IsModified());

  document->Root()->text = L"changed";
  document->SetModifiedFlag();
  document->motto = L"so far";
  // NoteDoc::OnPostSave sets the modified flag, so finding it cleared below proves that the save
  // resets it after the last step.
  EXPECT_EQ(Since([&] { EXPECT_TRUE(document->DoFileSave(files.File("a.vqe")).IsOk()); }),
            (Steps{"OnCanSave", "OnPreSave", "OnStartingSave", "OnSaveDocument", "OnPostSave"}));
  EXPECT_FALSE(document->IsModified()) << "though it is set after the save";
  EXPECT_EQ(document->GetPathName(), files.File("a.vqe"));
  EXPECT_EQ(document->GetTitle(), L"a.vqe");
  // Kept for comparison with the document that is opened from the file later.
  const auto stored = document->StoredForm();
  const HWxGUID guid = document->GetUloDb()->GetGuid();

  EXPECT_EQ(Since([&] { EXPECT_TRUE(documents.CloseDocument(document)); }),
            (Steps{"SaveModified", "OnCloseDocument", "DeleteContents"}));
  EXPECT_EQ(SVxDocUtil::GetActiveDocument(), nullptr);

  // Resolve opens the Notes segment, yet the listener hears of it only after AddInterfaces. Spare
  // is missing from the list because nothing has opened it so far.
  EXPECT_EQ(Since([&] { document = NoteDoc::Open(files.File("a.vqe")); }),
            (Steps{"Resolve", "AddInterfaces", "read Notes", "InitializeOnOpen", "OnFinalInitialize",
                   "OnPostFinalInitialize", "OnPreDisplay", "HandleDelayedOpenOptions"}));
  ASSERT_TRUE(document);
  EXPECT_EQ(NoteDoc::Open(files.File("a.vqe")), document) << "is open already";
  EXPECT_EQ(document->motto, L"so far");
  EXPECT_EQ(document->GetUloDb()->GetGuid(), guid);
  EXPECT_FALSE(document->spare.IsLoaded());
  EXPECT_EQ(Since([&] { document->spare.Open(); }), (Steps{"read Spare"})) << "at once, when it is read later";
  EXPECT_EQ(document->StoredForm(), stored);
  NoteDoc::Template()->SetDocumentStates(nullptr);
}

TEST_F(Document, ATemplateFileGivesItsContentsOnly) {
  NoteDoc* original = NoteDoc::New();
  original->Root()->text = L"from the template";
  ASSERT_TRUE(original->DoFileSave(files.File("template")).IsOk());
  documents.SetDefaultTemplatePath(NoteDoc::Template(), files.File("template"));
  NoteDoc* document = nullptr;
  const Steps steps = Since([&] { document = NoteDoc::New(); });
  // Reset before the first assertion that could leave the test, so that later new documents are
  // not made from this file.
  documents.SetDefaultTemplatePath(NoteDoc::Template(), {});
  ASSERT_TRUE(document);
  EXPECT_EQ(std::count(steps.begin(), steps.end(), "OnPostOpenTemplate"), 1);
  EXPECT_EQ(document->Root()->text.Get(), L"from the template");
  // The new document takes over the text, but it must not pass for the template file: it has its
  // own GUID and title and no path.
  EXPECT_NE(document->GetUloDb()->GetGuid(), original->GetUloDb()->GetGuid());
  EXPECT_TRUE(document->GetPathName().empty());
  EXPECT_NE(document->GetTitle(), original->GetTitle());
}

TEST_F(Document, ThatCanNotBeFilledIsEmptiedAndGoes) {
  NoteDoc* good = NoteDoc::New();
  ASSERT_TRUE(good->DoFileSave(files.File("a")).IsOk());
  ASSERT_TRUE(documents.CloseDocument(good));
  // The first step belongs to new documents, the other two to those opened from a file, hence the
  // choice between New and Open below.
  for (const char* step : {"CreateInitialData", "Resolve", "InitializeOnOpen"}) {
    NoteDoc::failing = step;
    const bool isNew = step == std::string("CreateInitialData");
    EXPECT_EQ(isNew ? NoteDoc::New() : NoteDoc::Open(files.File("a")), nullptr) << step;
    EXPECT_EQ(NoteDoc::steps.back(), "DeleteContents") << step;
    EXPECT_TRUE(NoteDoc::Template()->Documents().empty()) << step;
    EXPECT_EQ(SVxDocUtil::OpeningDocument(), nullptr);
  }
  NoteDoc::failing.clear();
  EXPECT_EQ(NoteDoc::Open(files.File("missing")), nullptr);
  // The file has not suffered from the failed attempts and still opens.
  EXPECT_TRUE(NoteDoc::Open(files.File("a")));
}

TEST_F(Document, AnAbandonedSaveChangesNothing) {
  NoteDoc* document = NoteDoc::New();
  ASSERT_TRUE(document->DoFileSave(files.File("a")).IsOk());
  document->Root()->text = L"newer";
  document->SetModifiedFlag();
  // OnCancelSaveDocument comes only if OnStartingSave was reached, so the first two cases end
  // without it. Their code is the one NoteDoc::Answer returns, handed through unchanged; the code
  // of the third comes from the save itself, since OnSaveDocument merely returns 0.
  struct {
    const char* failing;
    std::uint32_t code;
    Steps steps;
  } const cases[] = {
      {"OnCanSave", 0x204BA0F4, {"OnCanSave"}},
      {"OnPreSave", 0x204BA0F4, {"OnCanSave", "OnPreSave"}},
      {"OnSaveDocument",
       0xE04BF025,
       {"OnCanSave", "OnPreSave", "OnStartingSave", "OnSaveDocument", "OnCancelSaveDocument"}},
  };
  for (const auto& c : cases) {
    NoteDoc::failing = c.failing;
    EXPECT_EQ(Since([&] { EXPECT_EQ(document->DoFileSave(files.File("b")).Code(), c.code); }), c.steps);
    EXPECT_TRUE(document->IsModified());
    EXPECT_EQ(document->GetPathName(), files.File("a"));
    // The new path must be given up again, or the document would seem to be on its way to the file
    // "b".
    EXPECT_EQ(document->GetNewPathName(), files.File("a"));
  }
  NoteDoc::failing.clear();
  // An exception in a step has to end as a result code, with the same cancelling step as an
  // ordinary failure.
  NoteDoc::throwing = "OnStartingSave";
  EXPECT_EQ(document->DoFileSave(files.File("b")).Code(), 0xE04BF003u);
  NoteDoc::throwing.clear();
  EXPECT_EQ(NoteDoc::steps.back(), "OnCancelSaveDocument");
  EXPECT_EQ(document->GetNewPathName(), files.File("a"));
  NoteDoc* other = NoteDoc::New();
  // The target is relative to the folder of the link, so it leads to the file "a" beside it.
  std::filesystem::create_symlink("a", files.path / "link");
  // Three spellings of one file: none may be overwritten by another document, and each opens the
  // document that is there.
  for (const char* way : {"a", "./a", "link"}) {
    EXPECT_EQ(other->DoFileSave(files.File(way)).Code(), 0xE04BF02Au) << "in place of an open document, by " << way;
    EXPECT_EQ(NoteDoc::Open(files.File(way)), document);
  }
  EXPECT_FALSE(document->DoFileSave(files.File("no/such/folder")).IsOk());
  EXPECT_EQ(NoteDoc::steps.back(), "OnCancelSaveDocument");

  // A copy holds the newer text but leaves the document's path and modified flag as they were.
  EXPECT_TRUE(document->Save(files.File("copy"), GZxSceneDoc::E_SaveCopyAs).IsOk());
  EXPECT_EQ(document->GetPathName(), files.File("a"));
  EXPECT_TRUE(document->IsModified()) << "its own file is as old as before";
  document->SetModifiedFlag(false);
  ASSERT_TRUE(documents.CloseDocument(document));
  // None of the failed saves reached this file, so it has the text from CreateInitialData.
  EXPECT_EQ(NoteDoc::Open(files.File("a"))->Root()->text.Get(), L"root");
  EXPECT_EQ(NoteDoc::Open(files.File("copy"))->Root()->text.Get(), L"newer");
}

TEST_F(Document, IsKeptOpenWhenTheUserSaysSo) {
  NoteDoc* document = NoteDoc::New();
  GZxPrompter* prompter = GZxPrompterMgr::Get()->GetPrompter(GZxPrompterMgr::E_SaveModified);
  // The answer 0 means that the document is to stay open.
  prompter->SetAnswer([](const std::wstring&) { return 0; });
  // The qualified call goes past the override in NoteDoc, which only notes the step and never
  // asks.
  EXPECT_EQ(document->GZxSceneDoc::SaveModified(), 1) << "nothing to ask";
  document->SetModifiedFlag();
  EXPECT_EQ(document->GZxSceneDoc::SaveModified(), 0);
  document->SetQuiet(true);
  // A quiet document does not ask, so the answer 0 is not used and closing may go on.
  EXPECT_EQ(document->GZxSceneDoc::SaveModified(), 1);
  // The prompter belongs to the manager and not to this document, so the answer is taken away
  // again.
  prompter->SetAnswer(nullptr);
  NoteDoc::failing = "SaveModified";
  EXPECT_FALSE(documents.CloseDocument(document));
  EXPECT_EQ(NoteDoc::Template()->Documents().size(), 1u);
}

TEST_F(Document, TakesTheGuidThatWasGivenForIt) {
  auto* registration =
      Ulo::StaticInterfaceSet()->Find<IFxTranscriptRegistrationUtil>(HWxGuidForIFxTranscriptRegistrationUtil());
  ASSERT_TRUE(registration);
  const HWxGUID guid = HWxGUID::New();
  registration->GiveGuid(guid);
  NoteDoc* first = NoteDoc::New();
  // The GUID is still on offer at this point, but two open documents may not share it.
  NoteDoc* second = NoteDoc::New();
  registration->WithdrawGuid();
  EXPECT_EQ(first->GetUloDb()->GetGuid(), guid);
  EXPECT_NE(second->GetUloDb()->GetGuid(), guid) << "an open document has it";
  EXPECT_EQ(UloDatabase::Find(guid), first->GetUloDb());
}

TEST_F(Document, KeepsItsSubTypeInTheFile) {
  constexpr HWxGUID flatPattern{L"{9C464203-9BAE-11D3-8BAD-0060B0CE6BB4}"};
  const HWxGUID plain = NoteDoc::Template()->GetGuid();
  NoteDoc* document = NoteDoc::New();
  ASSERT_TRUE(document->GetDocSubType());
  EXPECT_EQ(document->GetDocSubType()->GetCLSID(), plain);
  EXPECT_TRUE(document->ActivateSubType(flatPattern).IsOk());
  ASSERT_TRUE(document->DoFileSave(files.File("a")).IsOk());
  // Without a sub-type of its own, the document saved as "b" comes back with the GUID of its
  // template.
  document->SetDocSubType({});
  ASSERT_TRUE(document->DoFileSave(files.File("b")).IsOk());
  ASSERT_TRUE(documents.CloseDocument(document));
  EXPECT_EQ(NoteDoc::Open(files.File("a"))->GetDocSubType()->GetCLSID(), flatPattern);
  EXPECT_EQ(NoteDoc::Open(files.File("b"))->GetDocSubType()->GetCLSID(), plain);
}

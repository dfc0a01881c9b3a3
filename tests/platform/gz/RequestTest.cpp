/*
 * Puts change requests through a document and checks what is left of them: the result code, the
 * steps that ran, the stored form, the modified flag, the undo list and the pending messages. A
 * scripted request plays the steps with answers set beforehand, and its pre, execute and post
 * steps really change the document, so that a rollback has something to take back. Further tests
 * nest runs, change a document without a transaction, close one in the middle of a run and bundle
 * requests into a composite. Comparing StoredForm before and after tells whether a change stayed
 * or went.
 */
#include "Notes.h"
#include "gz/GZxCompositChangeRequest.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "ulo/UloTransaction.h"

namespace {
constexpr HWxSource Fail{"RequestTest"};

// Answers what it is told to, step by step, and logs what is asked of it. Every step adds a note.
class StepRequest : public GZxChangeRequest {
 public:
  // Validate, cache and script hand null to Step and so leave a trace in the log alone; pre,
  // execute and post hand over the document and add a note.
  HWxResult ValidateInputs(GZxSceneDoc*) override { return Step("validate", nullptr); }
  HWxResult CacheInputStrings() override { return Step("cache", nullptr); }
  HWxResult _PreExecute(GZxSceneDoc* d) override { return Step("pre", d); }
  HWxResult _Execute(GZxSceneDoc* d) override { return Step("execute", d); }
  HWxResult _PostExecute(GZxSceneDoc* d) override { return Step("post", d); }
  HWxResult Script(GZxSceneDoc*) override { return Step("script", nullptr); }

  // The note is added before the step throws or answers, so even a failing step has changed the
  // document by the time its failure is known.
  HWxResult Step(const std::string& name, GZxSceneDoc* document) {
    log += name + " ";
    if (document) {
      UloRef<Note> root = static_cast<NoteDoc*>(document)->Root();
      root->notes.Append(Ulo::New<Note>(root.Segment(), L"step"));
      document->SetModifiedFlag(true);
    }
    if (throwsIn == name) throw std::runtime_error("thrown");
    auto answer = answers.find(name);
    // A step without an entry, or with code 0, succeeds; another code becomes the step's result,
    // whether it is a failure or a mere warning.
    return answer == answers.end() || answer->second == 0 ? HWxResult() : Fail(answer->second, 31);
  }

  std::map<std::string, std::uint32_t> answers;
  std::string throwsIn;
  std::string log;
};

struct Request : GZxTest {
  NoteDoc* document = NoteDoc::New();
};
}  // namespace

TEST_F(Request, ResultsOfStepsDecideWhatBecomesOfTheChanges) {
  constexpr std::uint32_t warning = 0xA04B63AF, later = 0xA04B5855, information = 0x204BA0F5, failure = 0xE04B63EB;
  // In the third row pre warns and execute fails: the failure outranks the warning as result, post
  // and script don't run, the changes go, and both messages are pending. In the last row script
  // fails, yet the run succeeds and its changes stay.
  struct {
    std::map<std::string, std::uint32_t> answers;
    std::uint32_t result;
    const char* log;
    bool stays;
    std::size_t pending;
  } const cases[] = {
      {{}, 0, "validate cache pre execute post script ", true, 0},
      {{{"pre", warning}, {"post", later}}, warning, "validate cache pre execute post script ", true, 2},
      {{{"pre", warning}, {"execute", failure}}, failure, "validate cache pre execute ", false, 2},
      {{{"validate", failure}}, failure, "validate ", false, 1},
      {{{"cache", failure}}, failure, "validate cache ", false, 1},
      {{{"post", failure}}, failure, "validate cache pre execute post ", false, 1},
      {{{"execute", information}}, information, "validate cache pre execute ", false, 0},
      {{{"script", failure}}, 0, "validate cache pre execute post script ", true, 0},
  };
  // The logs expected above hold cache and script; the composite test below starts no recording,
  // and its logs lack both.
  transcript.StartRecording();
  for (const auto& c : cases) {
    // The rows share one document and some leave their notes behind, so flag, stored form and undo
    // count are taken anew for each row.
    document->SetModifiedFlag(false);
    const auto before = document->StoredForm();
    const std::size_t steps = document->GetUloDb()->UndoNames().size();
    HWxResultMessageParent messages;
    SmartPtr<StepRequest> request = new StepRequest;
    request->answers = c.answers;
    EXPECT_EQ(document->ProcessChangeRequest(request).Code(), c.result) << c.log;
    EXPECT_EQ(request->log, c.log);
    EXPECT_EQ(document->IsModified(), c.stays) << c.log;
    EXPECT_EQ(document->StoredForm() != before, c.stays) << c.log;
    // The bool counts as 0 or 1: a run whose changes stay adds one undo step, any other adds none.
    EXPECT_EQ(document->GetUloDb()->UndoNames().size(), steps + c.stays);
    EXPECT_EQ(messages.Count(), c.pending) << c.log;
    messages.AbortMessages();
  }
}

TEST_F(Request, WhatAStepThrowsIsItsFailure) {
  // Taken once for all four steps, as each failed run has to bring the document back to this very
  // state.
  const auto before = document->StoredForm();
  for (const char* step : {"validate", "pre", "execute", "post"}) {
    SmartPtr<StepRequest> request = new StepRequest;
    request->throwsIn = step;
    EXPECT_EQ(document->ProcessChangeRequest(request).Code(), 0xE04BF022u) << step;
    EXPECT_EQ(document->StoredForm(), before) << step;
  }
  // A throwing step must not leave its transaction running, or later requests would become part of
  // it.
  EXPECT_EQ(UloTransaction::Running(), nullptr);
  EXPECT_FALSE(document->ProcessChangeRequest(nullptr).IsOk());
}

TEST_F(Request, UndoAndRedoGoBackAndForth) {
  Add(document, document->Root(), L"first");
  const auto one = document->StoredForm();
  Add(document, document->Root(), L"second");
  const auto two = document->StoredForm();
  EXPECT_TRUE(document->Undo());
  EXPECT_EQ(document->StoredForm(), one);
  EXPECT_TRUE(document->Redo());
  EXPECT_EQ(document->StoredForm(), two);
  // The two steps are taken back by one && chain; the third call finds nothing left and says so by
  // returning false.
  EXPECT_TRUE(document->Undo() && document->Undo());
  EXPECT_FALSE(document->Undo());
  EXPECT_EQ(document->GetUloDb()->RedoNames(), std::vector<std::wstring>(2, HWxUtil::LoadHWxMessage(0x604B62A8)));
}

TEST_F(Request, NestedRunsArePartOfTheOutermost) {
  NoteDoc* other = NoteDoc::New();
  other->SetModifiedFlag(false);
  const auto before = document->StoredForm(), otherBefore = other->StoredForm();
  SmartPtr<StepRequest> child = new StepRequest, processed = new StepRequest;
  // The child fails in its last step, when pre, execute and post have each added a note.
  child->answers = {{"post", 0xE04B63ED}};
  bool fails = false;
  auto run = [&] {
    SmartPtr<AddNoteRequest> parent = new AddNoteRequest(document->Root(), L"parent");
    parent->then = [&](GZxSceneDoc* d) {
      EXPECT_EQ(child->Execute(d).Code(), 0xE04B63EDu);
      // The parent's own note and one for each of the child's three steps make 4.
      EXPECT_EQ(static_cast<NoteDoc*>(d)->Root()->notes.size(), 4u) << "a failed child is not taken back by itself";
      EXPECT_TRUE(other->ProcessChangeRequest(processed, true, false).IsOk());
      // The flag is captured by reference, so the same lambda serves the successful run and the
      // failing one below.
      return fails ? Fail(0xE04B63EB, 105) : HWxResult();
    };
    return document->ProcessChangeRequest(parent);
  };
  transcript.StartRecording();
  // The parent looks at the child's failure but doesn't return it, so the outermost run succeeds
  // and keeps even the failed child's notes.
  EXPECT_TRUE(run().IsOk());
  EXPECT_EQ(child->log, "pre execute post ");
  EXPECT_EQ(processed->log, "validate pre execute post ");
  EXPECT_EQ(transcript.RecordedLines().size(), 1u);
  EXPECT_TRUE(other->IsModified());
  // The step is undone through the other document, and the first one goes back with it, since both
  // were changed in the same run.
  EXPECT_TRUE(other->Undo()) << "undone as one";
  EXPECT_EQ(document->StoredForm(), before);
  EXPECT_EQ(other->StoredForm(), otherBefore);

  fails = true;
  // Cleared first, so that the check at the end shows whether the failed run left the flag set.
  other->SetModifiedFlag(false);
  EXPECT_FALSE(run().IsOk());
  EXPECT_EQ(document->StoredForm(), before);
  EXPECT_EQ(other->StoredForm(), otherBefore);
  EXPECT_FALSE(other->IsModified());
}

TEST_F(Request, WithoutARunAChildIsAChangeOfItsOwn) {
  SmartPtr<StepRequest> child = new StepRequest;
  EXPECT_TRUE(child->Execute(document).IsOk());
  const auto after = document->StoredForm();
  child->answers = {{"post", 0xE04B63ED}};
  // Here no outer run holds the child, so its failure is taken back at once, unlike that of the
  // nested child above.
  EXPECT_FALSE(child->Execute(document).IsOk());
  EXPECT_EQ(document->StoredForm(), after);
  // One undo for the successful call; the failed one left no step, so the second undo has nothing
  // to do.
  EXPECT_TRUE(document->Undo());
  EXPECT_FALSE(document->Undo());
}

namespace {
class PlainRequest : public GZxNoTxnRequest {
 public:
  explicit PlainRequest(std::function<HWxResult()> change) : change(std::move(change)) {}
  HWxResult _Execute(GZxSceneDoc*) override { return change(); }
  std::function<HWxResult()> change;
};
}  // namespace

TEST_F(Request, PlainChangesStayAndDoNotDisturbUndo) {
  const auto empty = document->StoredForm();
  Add(document, document->Root(), L"first");
  Add(document, document->Root(), L"second");
  const std::size_t steps = document->GetUloDb()->UndoNames().size();
  // Changes first and fails afterwards: without a transaction the erased note stays erased despite
  // the failure.
  auto dropFirst = [this] {
    document->Root()->notes.Erase(0);
    return Fail(0xE04B63EB, 153);
  };
  EXPECT_FALSE(document->ProcessNoTxnRequest(new PlainRequest(dropFirst)).IsOk());
  EXPECT_EQ(document->Root()->notes.size(), 1u);
  EXPECT_EQ(document->GetUloDb()->UndoNames().size(), steps);
  EXPECT_TRUE(document->Undo() && document->Undo());
  EXPECT_EQ(document->StoredForm(), empty);
  EXPECT_TRUE(document->Redo() && document->Redo());
  // Redo doesn't bring back the note that was erased outside the undo steps, so the second one now
  // stands in front.
  EXPECT_EQ(document->Root()->notes->front()->text.Get(), L"second");
}

TEST_F(Request, ADocumentMayCloseInsideTheRunThatChangedIt) {
  for (bool fails : {false, true}) {
    const auto before = document->StoredForm();
    NoteDoc* other = NoteDoc::New();
    Add(other, other->Root(), L"earlier");
    // The unused parameter lets this serve as a request's continuation and, called with null, as
    // the body of a plain request.
    auto closing = [&](GZxSceneDoc*) {
      SmartPtr<AddNoteRequest> change = new AddNoteRequest(other->Root(), L"inside");
      EXPECT_TRUE(change->Execute(other).IsOk());
      EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(other));
      return fails ? Fail(0xE04B63EB, 181) : HWxResult();
    };
    SmartPtr<AddNoteRequest> request = new AddNoteRequest(document->Root(), L"outer");
    request->then = closing;
    EXPECT_EQ(document->ProcessChangeRequest(request).IsOk(), !fails);
    // A successful run left one step to undo, a failed one none; either way the document ends up
    // as it was before.
    EXPECT_EQ(document->Undo(), !fails);
    EXPECT_EQ(document->StoredForm(), before);
    // The lambda refers to this variable, not to the closed document, so it needs a new document
    // for the second call.
    other = NoteDoc::New();
    EXPECT_EQ(document->ProcessNoTxnRequest(new PlainRequest([&] { return closing(nullptr); })).IsOk(), !fails);
  }
}

TEST_F(Request, CompositesRunTheirRequestsInOrder) {
  SmartPtr<GZxCompositChangeRequest> composite =
      new GZxGenericCompositeRequest(0x604B5D72, UloDBCommandClassificationStates{1});
  // Making the composite must leave no reference behind besides that of the smart pointer.
  EXPECT_EQ(composite->RefCount(), 1);
  SmartPtr<StepRequest> requests[] = {new StepRequest, new StepRequest, new StepRequest};
  for (const auto& request : requests) composite->AddRequest(request);
  EXPECT_TRUE(composite->RemoveRequest(requests[2]));
  EXPECT_FALSE(composite->RemoveRequest(requests[2]));
  requests[0]->answers = {{"execute", 0xA04B63AF}};
  // A warning from the first request doesn't keep the second from running, and it becomes the
  // result of the whole composite.
  EXPECT_EQ(document->ProcessChangeRequest(composite).Code(), 0xA04B63AFu);
  EXPECT_EQ(requests[1]->log, "validate pre execute post ");
  EXPECT_EQ(document->GetUloDb()->UndoNames().back(), HWxUtil::LoadHWxMessage(0x604B5D72));

  const auto before = document->StoredForm();
  requests[0]->answers = {{"execute", 0xE04B63AF}};
  requests[1]->log.clear();
  EXPECT_EQ(document->ProcessChangeRequest(composite).Code(), 0xE04B63AFu);
  // The second request was validated although the first failed in execute, so validation goes
  // through all requests before any of them executes.
  EXPECT_EQ(requests[1]->log, "validate ");
  EXPECT_EQ(document->StoredForm(), before);
}

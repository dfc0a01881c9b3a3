/*
 * Checks the transcript, which records requests as lines of text and replays them to make the same
 * document again. The first tests write and read single values and lines. The others record real
 * requests, close or reopen documents, replay the lines and compare StoredForm with that of the
 * recorded document. Lines name objects by the request that made them and a number, so much here
 * guards that numbering against failed, undone and nested runs. The last tests check that a line
 * finds its document among several that are opened, copied or made from a template.
 */
#include <sys/resource.h>

#include <cfloat>
#include <csignal>
#include <fstream>
#include <limits>

#include "Notes.h"
#include "gz/GZxCompositChangeRequest.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/SVxApp.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxText.h"
#include "zo/entities/GeomId.h"

namespace {
constexpr HWxSource Fail{"TranscriptTest"};
using Ref = UloRef<UloIDed>;

struct Transcript : GZxTest {
  // Puts a value into a line with others around it and expects it back.
  template <class T>
  void RoundTrip(const T& value, const std::wstring& key = L"key") {
    std::wstring line;
    ASSERT_TRUE(transcript.BeginDocRequest(line, document).IsOk());
    ASSERT_TRUE(transcript.PutDocRequestName(line, L"Test").IsOk());
    // The text holds bars, an equals sign, a line's ending and a quote, which would mislead a
    // reader that merely searches for them.
    ASSERT_TRUE(transcript.PutString(line, L"before", L"x | y = z |; \"").IsOk());
    ASSERT_TRUE(transcript.Put(line, key, value).IsOk());
    // This key begins with the whole key under test, so a reader that compares just the beginning
    // could take one for the other.
    ASSERT_TRUE(transcript.PutInt(line, key + L"0", 1).IsOk());
    ASSERT_TRUE(transcript.EndDocRequest(line).IsOk());
    line = HWxText::FromUtf8(HWxText::ToUtf8(line));  // as through a file
    // A transcript is read line by line, so a value must never break its line.
    EXPECT_EQ(line.find_first_of(L"\r\n"), line.npos);
    T read{};
    EXPECT_TRUE(transcript.Get(line, key, read).IsOk()) << HWxText::ToUtf8(line);
    EXPECT_TRUE(read == value) << HWxText::ToUtf8(line);
  }
  // Tries each value alone, then all of them as one vector, then the empty vector.
  template <class T>
  void Values(std::initializer_list<T> values) {
    for (const T& value : values) RoundTrip(value);
    RoundTrip(std::vector<T>(values));
    RoundTrip(std::vector<T>());
  }

  NoteDoc* document = NoteDoc::New();
};
}  // namespace

TEST_F(Transcript, EveryTypeOfValueReadsBackEqual) {
  using Double = std::numeric_limits<double>;
  Values<bool>({true, false});
  Values<std::int32_t>({0, -1, INT32_MIN, INT32_MAX});
  Values<std::uint32_t>({0, UINT32_MAX});
  // The comparison takes -0.0 and 0.0 for equal, so the sign of zero isn't checked here.
  Values<double>({0.1, -0.0, 1.0 / 3, 1e300, Double::denorm_min(), Double::max(), Double::infinity()});
  RoundTrip(std::vector<float>{0.1f, -1e-30f, FLT_MAX});
  // Some texts look like further arguments, line endings or escapes. The one with control
  // characters needs its length of 6 spelled out, since it begins with a null character.
  Values<std::wstring>({L"", L" ", L"plain", L"a|b", L" | key = Int 5", L"|;", L"\\", L"\\p", L"\"quoted\"", L"a,b;c d",
                        L"line\nbreak\r\n\ttab", std::wstring(L"\0\x1\x7f\x85\x2028\xFEFF", 6), L"\U0001F4C4 päper",
                        L"= \\= ="});
  RoundTrip(HWxGUID::New());
  Values<WrgPoint3d>({{}, {0.1, -2.5e-7, 1e9}});
  Values<_GeomId>(
      {{}, {0x7FFFFFFF, 0xFFFFFFFF, {1, 2, 3}, 4, {}}, {5, 6, _GeomId::kNoPoint, 4, {}}, {5, 6, {}, 4, {}}});
  Values<Ref>({Ref(), document->Root()});
  // The cast makes the template work with the base class pointer, for which both an open document
  // and null have to read back.
  RoundTrip(static_cast<GZxSceneDoc*>(document));
  RoundTrip(static_cast<GZxSceneDoc*>(nullptr));
  for (const wchar_t* key : {L"", L" ", L"a = b", L"a | b", L"Face \"A\": 1", L"x\\", L"[k]", L"new\nline"}) {
    RoundTrip<std::int32_t>(7, key);
  }
  // NaN is unequal even to itself, so it can't go through RoundTrip and is tested on its own.
  double nan = 0;
  std::wstring line;
  ASSERT_TRUE(transcript.PutDouble(line, L"nan", std::nan("")).IsOk() &&
              transcript.GetDouble(line, L"nan", nan).IsOk());
  EXPECT_TRUE(std::isnan(nan));
}

TEST_F(Transcript, ReadersTellWhatALineLacks) {
  // Holds a key that continues another, a key given twice, a number that is none, a number with
  // something behind it, and a text without its closing quote.
  std::wstring line =
      L" | Profile10 = Int 10 | a = Int 1 | a = Int 2 | bad = Int x | more = Int 1 2 | text = String \"x";
  int value = 42;
  EXPECT_TRUE(transcript.ArgumentExists(line, L"a"));
  // Keys match as a whole and by case: Profile1 is not Profile10, and A is not a.
  for (const wchar_t* key : {L"Profile1", L"A", L"", L"bad", L"more"}) {
    EXPECT_FALSE(transcript.GetInt(line, key, value).IsOk()) << HWxText::ToUtf8(key);
  }
  std::uint32_t other = 42;
  std::wstring text = L"kept";
  EXPECT_FALSE(transcript.GetUint32(line, L"a", other).IsOk()) << "of another type";
  EXPECT_FALSE(transcript.GetString(line, L"text", text).IsOk());
  // Failed reads leave the caller's variable alone.
  EXPECT_EQ(value, 42);
  EXPECT_EQ(text, L"kept");
  EXPECT_TRUE(transcript.GetInt(line, L"a", value).IsOk());
  EXPECT_EQ(value, 1) << "the first of equal keys";
  EXPECT_TRUE(transcript.GetInt(L"[{}] Test| a = Int 5|b = Int 6|;", L"a", value).IsOk());
  EXPECT_EQ(value, 5) << "without blanks beside the bars";
  EXPECT_TRUE(transcript.GetInt(L"[{}] Test| a = Int 5|b = Int 6|;", L"b", value).IsOk());
  EXPECT_EQ(value, 6);
}

TEST_F(Transcript, LinesAreCompleteOrNotWritten) {
  transcript.StartRecording();
  std::wstring line;
  // A name can be put only into a line that has been begun.
  EXPECT_FALSE(transcript.PutDocRequestName(line, L"Early").IsOk());
  EXPECT_FALSE(transcript.WriteLine(line).IsOk());
  // Text that is already in the line stays in front of the request, as the last check shows.
  line = L"Set ActiveDocument = ";
  EXPECT_TRUE(transcript.BeginAppRequest(line).IsOk());
  // The failing call gets a copy, so that the line itself can go on to be named and ended.
  std::wstring unnamed = line;
  EXPECT_FALSE(transcript.EndAppRequest(unnamed).IsOk());
  EXPECT_TRUE(transcript.PutAppRequestName(line, L"NewPart").IsOk());
  EXPECT_FALSE(transcript.WriteLine(line).IsOk()) << "not ended";
  EXPECT_TRUE(transcript.EndAppRequest(line).IsOk());
  {
    GZxSuspendTranscriptWrites suspended(false);
    // While writes are suspended, WriteLine reports success but records nothing.
    EXPECT_TRUE(transcript.WriteLine(line).IsOk());
    EXPECT_TRUE(transcript.RecordedLines().empty());
    // An inner scope can allow writes again inside a suspended one, so of the two calls here just
    // the second leaves a line.
    GZxSuspendTranscriptWrites allowed(true);
    EXPECT_TRUE(transcript.WriteLine(line).IsOk());
  }
  ASSERT_EQ(transcript.RecordedLines().size(), 1u);
  EXPECT_TRUE(transcript.RecordedLines()[0].starts_with(L"Set ActiveDocument = "));
}

TEST_F(Transcript, AWriterStopsAtTheCallThatFails) {
  const UloRef<Note> root = document->Root();
  transcript.StartRecording();
  for (std::size_t n = 1; n <= 6; ++n) {
    SmartPtr<AddNoteRequest> request = new AddNoteRequest(root, L"note");
    request->then = [this, n](GZxSceneDoc*) {
      // Set while the request executes, so that the failure hits the calls that write its line
      // afterwards.
      transcript.SetFailingCall(n);
      return HWxResult();
    };
    EXPECT_TRUE(document->ProcessChangeRequest(request).IsOk()) << "the change is made";
    EXPECT_TRUE(transcript.RecordedLines().empty()) << n;
    // The notes of all rounds so far are there, as a line that can't be written doesn't take back
    // the change.
    EXPECT_EQ(root->notes.size(), n);
  }
  // Zero turns the failures off again, and the next request is recorded as usual.
  transcript.SetFailingCall(0);
  Add(document, root, L"last");
  EXPECT_EQ(transcript.RecordedLines().size(), 1u);
}

TEST_F(Transcript, ObjectsAreNamedByTheRequestThatMadeThem) {
  const UloRef<Note> root = document->Root();
  auto written = [this](Ref object) {
    std::wstring line;
    EXPECT_TRUE(transcript.PutUloRef(line, L"", object).IsOk());
    // The 7 is the length of the searched text with its blank, so what is returned is the bare
    // name of the object.
    return line.substr(line.rfind(L"UloRef ") + 7);
  };
  // As long as no request has registered the object, it is written by its address, which is kept
  // to compare with later.
  const std::wstring address = written(root);
  transcript.RegisterRef(901, 0, root);
  EXPECT_EQ(written(root), L"901.0");
  transcript.RegisterRef(901, 7, root);
  EXPECT_EQ(written(root), L"901.7") << "the latest";

  // A run that fails forgets what it registered and gives its ids back.
  const int id = transcript.GetCurrentRefRequestId();
  // The run takes the next id, and the note it makes is registered under that id with number 0.
  Ref other = Add(document, root, L"other");
  EXPECT_EQ(transcript.GetCurrentRefRequestId(), id + 1);
  SmartPtr<AddNoteRequest> failing = new AddNoteRequest(root, L"x");
  failing->then = [&](GZxSceneDoc*) {
    // Gives a pair that belongs to the root to another object, so the rollback has to restore an
    // old entry as well as drop new ones.
    transcript.RegisterRef(901, 7, other);
    transcript.RegisterRef(902, 1, root);
    EXPECT_EQ(written(other), std::to_wstring(id + 1) + L".0") << "a replay of this run doesn't know the new one yet";
    return Fail(0xE04B63EB, 150);
  };
  EXPECT_FALSE(document->ProcessChangeRequest(failing).IsOk());
  EXPECT_EQ(written(root), L"901.7");
  EXPECT_EQ(written(other), std::to_wstring(id + 1) + L".0");
  EXPECT_EQ(transcript.GetCurrentRefRequestId(), id + 1);

  transcript.RegisterRef(901, 7, other);
  // The root lost 901.7 for good this time, and its older name 901.0 doesn't come back, so it is
  // written by address again.
  EXPECT_EQ(written(root), address) << "its pair belongs to another one now";
  ASSERT_TRUE(document->Undo());
  std::wstring line;
  // Starts as a valid reference, so that a read which left it alone would be noticed.
  Ref gone = root;
  ASSERT_TRUE(transcript.PutUloRef(line, L"gone", other).IsOk());
  // Undo removed the object, but its line can still be read: the reference is not null, it just
  // leads nowhere.
  EXPECT_TRUE(transcript.GetUloRef(line, L"gone", gone).IsOk());
  EXPECT_TRUE(!gone && !gone.IsNull()) << "what resolves to nothing tests like null";
}

namespace {
// Makes a child below what an earlier line made, in a line of its own before its parent's.
class FamilyRequest : public AddNoteRequest {
  GZX_REQUEST(FamilyRequest, AddNoteRequest, L"Family")
 public:
  explicit FamilyRequest(UloRef<Note> parent) : AddNoteRequest(parent, L"family") {}

  HWxResult Script(GZxSceneDoc* document) override {
    // The child's line comes first, so that a replay has made the child before the line below
    // refers to it.
    HWX_TRY(child_->Script(document));
    GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
    std::wstring line;
    HWX_TRY(transcript->BeginDocRequest(line, document));
    // The same name as given to GZX_REQUEST above; the two have to be changed together.
    HWX_TRY(transcript->PutDocRequestName(line, L"Family"));
    HWX_TRY(transcript->PutUloRef(line, L"Child", child_->made));
    HWX_TRY(transcript->EndDocRequest(line));
    return transcript->WriteLine(line);
  }
  HWxResult InitFromTranscript(GZxSceneDoc*, const std::wstring& line) override {
    Ref found;
    // The child was made by the line before, so here it is looked up and kept for the execution.
    HWX_TRY(SVxUtil::GetTranscriptMgr()->GetUloRef(line, L"Child", found));
    replayedChild_ = UloRef<Note>(found);
    return {};
  }
  HWxResult _Execute(GZxSceneDoc* document) override {
    // When recorded, the request makes its child itself, inside its own run. In a replay the child
    // is there already, and making it again would give a second one.
    if (!replayedChild_) {
      child_ = new AddNoteRequest(parent, L"child");
      HWX_TRY(child_->Execute(document));
      replayedChild_ = child_->made;
    }
    // Common to both ways: the text is extended once, whether the child was just made or found.
    replayedChild_->text = replayedChild_->text.Get() + L" of a family";
    return {};
  }

 private:
  FamilyRequest() : AddNoteRequest(nullptr, L"") {}
  SmartPtr<AddNoteRequest> child_;
  UloRef<Note> replayedChild_;
};

// A request with a line of its own behind that of the request that it holds
class WrapperRequest : public GZxCompositChangeRequest {
  GZX_REQUEST(WrapperRequest, GZxCompositChangeRequest, L"Wrapper")
 public:
  explicit WrapperRequest(const SmartPtr<GZxChangeRequest>& request) { AddRequest(request); }

  HWxResult Script(GZxSceneDoc* document) override {
    // The base class writes the line of the held request, so the wrapper's own line follows it.
    HWX_TRY(GZxCompositChangeRequest::Script(document));
    GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
    std::wstring line;
    HWX_TRY(transcript->BeginDocRequest(line, document));
    HWX_TRY(transcript->PutDocRequestName(line, L"Wrapper"));
    HWX_TRY(transcript->EndDocRequest(line));
    return transcript->WriteLine(line);
  }

 private:
  // Holds no request at first; in a replay it takes over the one from the line before its own.
  WrapperRequest() = default;
};

struct QuietRequest : GZxNoTxnRequest {
  HWxResult _Execute(GZxSceneDoc*) override {
    // Noted during execution, so that a test can see whether writing was allowed at that moment.
    allowed = SVxUtil::GetTranscriptMgr()->GetAllowTranscriptWrites();
    return {};
  }
  HWxResult Script(GZxSceneDoc*) override { return SVxUtil::GetTranscriptMgr()->WriteLine(L"[application] Quiet |;"); }
  bool allowed = false;
};
}  // namespace

TEST_F(Transcript, ReplayMakesTheSameDocument) {
  const UloRef<Note> root = document->Root();
  // Saved before the recording starts, so it belongs to the start of the replay and not to the
  // transcript.
  Add(document, root, L"there before");
  ASSERT_TRUE(document->DoFileSave(files.File("start")).IsOk());

  ASSERT_TRUE(transcript.StartRecording(files.File("transcript.txt")).IsOk());
  UloRef<Note> first = Add(document, root, L"first \"note\"\n");
  // None of these may disturb the numbering of what is made later.
  SmartPtr<AddNoteRequest> failing = new AddNoteRequest(first, L"fails"), preview = new AddNoteRequest(first, L"shown");
  failing->then = [](GZxSceneDoc*) { return Fail(0xE04B63EB, 213); };
  EXPECT_FALSE(document->ProcessChangeRequest(failing).IsOk());
  preview->SetExecutingForPreview(true);
  EXPECT_TRUE(document->ProcessChangeRequest(preview).IsOk());
  EXPECT_TRUE(document->Undo());
  // Recorded as two lines, though it is one run and one undo step.
  EXPECT_TRUE(document->ProcessChangeRequest(new FamilyRequest(first)).IsOk());
  UloRef<Note> taken = Add(document, root->notes->front(), L"taken back");
  // Takes back the note made last and then the family; the single redo brings back the family
  // alone.
  EXPECT_TRUE(document->Undo() && document->Undo());
  EXPECT_TRUE(document->Redo());
  Add(document, first, L"last");
  EXPECT_TRUE(taken.IsNull() || !taken.HasTarget());
  transcript.StopRecording();
  const auto made = document->StoredForm();
  // Four steps: the note there before, the first note, the family and the last note.
  const std::size_t steps = document->GetUloDb()->UndoNames().size();
  ASSERT_TRUE(SVxUtil::GetDocManager()->CloseDocument(document));

  // The transcript is replayed onto the stored start, and onto a copy of it that is another document.
  for (bool asCopy : {false, true}) {
    NoteDoc* again = NoteDoc::Open(files.File("start"));
    // With another id the copy is not the document that the lines name, so the replay is told to
    // use it.
    if (asCopy) again->GetUloDb()->SetGuid(HWxGUID::New());
    ASSERT_TRUE(transcript.ReplayFile(files.File("transcript.txt"), asCopy ? again : nullptr).IsOk())
        << transcript.FailedLine();
    EXPECT_EQ(again->StoredForm(), made);
    // The step of the note there before isn't stored with the file, so three of the four steps
    // remain.
    EXPECT_EQ(again->GetUloDb()->UndoNames().size() + 1, steps) << "one for each recorded run";
    EXPECT_EQ(std::count(NoteDoc::steps.begin(), NoteDoc::steps.end(), "PrepareForReplay"), 1);
    EXPECT_EQ(transcript.GetLatestReplayedTranscriptFileName(), files.File("transcript.txt"));
    EXPECT_FALSE(transcript.IsReplaying());
    again->SetModifiedFlag(false);
    ASSERT_TRUE(SVxUtil::GetDocManager()->CloseDocument(again));
    // The list is static and would otherwise carry the call counted above into the next round.
    NoteDoc::steps.clear();
  }
}

TEST_F(Transcript, OnAFullDiskNothingStaysOfARecording) {
  // Writing beyond the file size limit raises this signal, which by default ends the process; when
  // it is ignored, the write fails with an error instead.
  std::signal(SIGXFSZ, SIG_IGN);
  ASSERT_TRUE(transcript.StartRecording(files.File("cut.txt")).IsOk());
  rlimit free{};
  getrlimit(RLIMIT_FSIZE, &free);
  // Only the soft limit is lowered to 64 bytes. The hard one stays, since an ordinary process
  // could not raise it again.
  const rlimit full{64, free.rlim_max};
  setrlimit(RLIMIT_FSIZE, &full);
  // The line is longer than 100 characters and can't fit into 64 bytes.
  EXPECT_FALSE(transcript.WriteLine(std::wstring(100, L'x') + L" |;").IsOk());
  EXPECT_FALSE(transcript.StopRecording());
  // The limit holds for the whole process, so it is lifted before anything else writes a file.
  setrlimit(RLIMIT_FSIZE, &free);
  // The file that was begun is removed, not left behind half written.
  EXPECT_TRUE(std::filesystem::is_empty(files.path));
}

TEST_F(Transcript, ACompositeTakesTheLineBeforeItsOwn) {
  ASSERT_TRUE(document->DoFileSave(files.File("start")).IsOk());
  transcript.StartRecording();
  SmartPtr<AddNoteRequest> wrapped = new AddNoteRequest(document->Root(), L"wrapped");
  EXPECT_TRUE(document->ProcessChangeRequest(new WrapperRequest(wrapped)).IsOk());
  // The parent was made inside the composite, so the replay has to give it the same name there.
  Add(document, wrapped->made, L"below it");
  const std::vector<std::wstring> lines = transcript.RecordedLines();
  // The wrapped note, the wrapper itself and the note below.
  EXPECT_EQ(lines.size(), 3u);
  const auto made = document->StoredForm();
  ASSERT_TRUE(SVxUtil::GetDocManager()->CloseDocument(document));
  document = NoteDoc::Open(files.File("start"));
  ASSERT_TRUE(transcript.ReplayLines(lines).IsOk()) << transcript.FailedLine();
  EXPECT_EQ(document->StoredForm(), made);
  // The first two lines of the replay become one undo step, as in the recording, and the last note
  // is the other.
  EXPECT_EQ(document->GetUloDb()->UndoNames().size(), 2u);
}

TEST_F(Transcript, InsideARunOnlyWhoIsAllowedThereWritesALine) {
  transcript.StartRecording();
  for (bool allow : {false, true}) {
    SmartPtr<QuietRequest> inner = new QuietRequest;
    SmartPtr<AddNoteRequest> outer = new AddNoteRequest(document->Root(), L"outer");
    outer->then = [&](GZxSceneDoc* d) {
      EXPECT_TRUE(transcript.GetAllowTranscriptWrites());
      std::optional<GZxSuspendTranscriptWrites> scope;
      // The scope lasts until this lambda returns, and so covers just the inner request.
      if (allow) scope.emplace(true);
      return d->ProcessNoTxnRequest(inner);
    };
    const std::size_t before = transcript.RecordedLines().size();
    EXPECT_TRUE(document->ProcessChangeRequest(outer).IsOk());
    EXPECT_EQ(inner->allowed, allow);
    // One line for the outer request, and a second for the inner one if it was allowed.
    EXPECT_EQ(transcript.RecordedLines().size(), before + 1 + allow);
    // Run as a query, the same request writes nothing, whether or not it was allowed to before.
    EXPECT_TRUE(document->ProcessQueryRequest(inner).IsOk());
    EXPECT_FALSE(inner->allowed);
    EXPECT_EQ(transcript.RecordedLines().size(), before + 1 + allow);
  }
}

TEST_F(Transcript, ReplayingIsRecordedAgain) {
  ASSERT_TRUE(document->DoFileSave(files.File("start")).IsOk());
  transcript.StartRecording();
  // The second note goes below the first, so its line refers to an object that the replay itself
  // has to make.
  Add(document, Add(document, document->Root(), L"one"), L"two");
  const std::vector<std::wstring> lines = transcript.RecordedLines();
  const auto made = document->StoredForm();
  ASSERT_TRUE(SVxUtil::GetDocManager()->CloseDocument(document));
  document = NoteDoc::Open(files.File("start"));
  // Starting again drops the lines recorded so far, so what is compared below comes from the
  // replay alone.
  transcript.StartRecording();
  ASSERT_TRUE(transcript.ReplayLines(lines).IsOk());
  // Equal to the letter, so the replay also has to hand out the same ids as the recording.
  EXPECT_EQ(transcript.RecordedLines(), lines);
  EXPECT_EQ(document->StoredForm(), made);
}

TEST_F(Transcript, ReplayStopsAtTheFirstFailure) {
  transcript.StartRecording();
  Add(document, document->Root(), L"one");
  const std::wstring good = transcript.RecordedLines()[0];
  transcript.StopRecording();
  std::wstring unknown = good, orphan = good, cut = good.substr(0, good.size() / 2);
  // Replaces the counter behind the last semicolon by the largest int, after which no further id
  // can follow.
  const std::wstring endless = good.substr(0, good.rfind(L';') + 1) + L" 2147483647";
  // Changes just the case of one letter, which is enough to make the request unknown.
  unknown.replace(unknown.find(L"Add Note"), 8, L"add Note");
  // Points the parent at an object that no request has registered.
  orphan.replace(orphan.find(L"UloRef "), orphan.find(L" | Text") - orphan.find(L"UloRef "), L"UloRef 77.1");
  const struct {
    std::wstring line;
    std::uint32_t code;
  } cases[] = {
      {unknown, 0xE04BF036}, {orphan, 0xE04B63EB}, {cut, 0xE04BF032}, {endless, 0xE04BF032}, {L"nonsense", 0xE04BF032}};
  for (const auto& c : cases) {
    const std::size_t before = document->Root()->notes.size();
    EXPECT_EQ(transcript.ReplayLines({good, L"", c.line, good}).Code(), c.code) << HWxText::ToUtf8(c.line);
    EXPECT_EQ(transcript.FailedLine(), 3u);
    EXPECT_EQ(document->Root()->notes.size(), before + 1);
  }
  EXPECT_EQ(transcript.GetReplayTranscriptBuildNumber(), GZxTranscriptMgr::kBuildNumber);
}

TEST_F(Transcript, FilesOfAnyEditorAreRead) {
  EXPECT_EQ(transcript.ReplayFile(files.File("missing")).Code(), 0xE04BF028u);
  EXPECT_EQ(transcript.ReplayFile(files.path.wstring()).Code(), 0xE04BF035u) << "a folder";
  transcript.StartRecording();
  Add(document, document->Root(), L"one");
  const std::string good = HWxText::ToUtf8(transcript.RecordedLines()[0]);
  transcript.StopRecording();
  for (const std::string mark : {"", "\xEF\xBB\xBF"}) {
    for (const std::string end : {"\n", "\r\n", "\r"}) {
      const std::size_t before = document->Root()->notes.size();
      // The stream is a temporary and closes at the end of this statement, so the file is complete
      // before it is read.
      std::ofstream(files.path / "edited") << mark << "Build 2235" << end << good << end << end << "nonsense" << end;
      EXPECT_EQ(transcript.ReplayFile(files.File("edited")).Code(), 0xE04BF032u);
      EXPECT_EQ(transcript.FailedLine(), 4u);
      EXPECT_EQ(document->Root()->notes.size(), before + 1);
    }
  }
  EXPECT_EQ(transcript.GetReplayTranscriptBuildNumber(), GZxTranscriptMgr::kBuildNumber);
}

TEST_F(Transcript, EachCallOfAReplayIsAnUndoStep) {
  transcript.StartRecording();
  Add(document, document->Root(), L"one");
  std::wstring line = transcript.RecordedLines()[0];
  transcript.StopRecording();
  line.erase(line.rfind(L';') + 1);  // no counter, as people write it
  // The recorded request is step 1, and the two separate calls add steps 2 and 3.
  for (std::size_t steps : {2u, 3u}) {
    ASSERT_TRUE(transcript.ReplayLine(line).IsOk());
    EXPECT_EQ(document->GetUloDb()->UndoNames().size(), steps);
  }
  ASSERT_TRUE(transcript.ReplayLines({line, line}).IsOk());
  EXPECT_EQ(document->GetUloDb()->UndoNames().size(), 4u) << "lines of one run";
}

TEST_F(Transcript, AnOpenedFileIsOpenedAgain) {
  ASSERT_TRUE(document->DoFileSave(files.File("a")).IsOk());
  ASSERT_TRUE(SVxUtil::GetDocManager()->CloseDocument(document));
  // Recording starts before the file is opened, so that the opening gets a line of its own.
  transcript.StartRecording();
  document = NoteDoc::Open(files.File("a"));
  Add(document, document->Root(), L"one");
  const auto made = document->StoredForm();
  const std::vector<std::wstring> lines = transcript.RecordedLines();
  transcript.StopRecording();
  EXPECT_EQ(lines.size(), 2u);
  ASSERT_TRUE(SVxUtil::GetDocManager()->CloseDocument(document));
  // No document is given: the first line opens the file, and the second finds its document there.
  ASSERT_TRUE(transcript.ReplayLines(lines).IsOk());
  EXPECT_EQ(static_cast<NoteDoc*>(SVxDocUtil::GetActiveDocument())->StoredForm(), made);
}

// A save has no line, though it can change a document.
TEST_F(Transcript, ObjectsOfAFileOpenedAgainAreFoundWhereItStayedOpen) {
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  transcript.StartRecording();
  Add(document, document->Root(), L"one");
  // Opened twice more, so the note is referred to from another opening of the file than the one in
  // which it was made.
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(document->DoFileSave(files.File("a")).IsOk() && documents.CloseDocument(document));
    document = NoteDoc::Open(files.File("a"));
  }
  Add(document, document->Root()->notes->front(), L"below one");
  std::vector<std::wstring> lines = transcript.RecordedLines();
  transcript.StopRecording();
  ASSERT_TRUE(documents.CloseDocument(document));
  // Without these lines the replay can't follow the reopening, and has to find the note in the
  // document that stayed open.
  std::erase_if(lines, [](const std::wstring& line) { return line.find(L"Open Document") != line.npos; });
  ASSERT_EQ(lines.size(), 2u);

  document = NoteDoc::New();
  // This note takes the id that the first one had in the recording, so a replay that trusted the
  // recorded number would pick the wrong parent.
  Add(document, document->Root(), L"takes the id");
  ASSERT_TRUE(transcript.ReplayLines(lines, document).IsOk()) << transcript.FailedLine();
  // The note made beforehand got no child; the replayed one, behind it, got it.
  EXPECT_EQ(document->Root()->notes->front()->notes->size(), 0u);
  EXPECT_EQ(document->Root()->notes->back()->notes->size(), 1u);
}

TEST_F(Transcript, ADocumentMadeFromATemplateIsMadeAgain) {
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  document->Root()->text = L"from the template";
  ASSERT_TRUE(document->DoFileSave(files.File("template")).IsOk());
  documents.SetDefaultTemplatePath(NoteDoc::Template(), files.File("template"));
  transcript.StartRecording();
  document = NoteDoc::New();
  // Reset before the replay, so the template has to come from the recorded line and not from the
  // current default.
  documents.SetDefaultTemplatePath(NoteDoc::Template(), {});
  Add(document, document->Root(), L"one");
  const auto made = document->StoredForm();
  const std::vector<std::wstring> lines = transcript.RecordedLines();
  transcript.StopRecording();
  ASSERT_TRUE(documents.CloseDocument(document));
  ASSERT_TRUE(transcript.ReplayLines(lines).IsOk()) << transcript.FailedLine();
  document = static_cast<NoteDoc*>(SVxDocUtil::GetActiveDocument());
  EXPECT_EQ(document->StoredForm(), made);
  // The new document has the template's content but not its path, so a save can't go to the
  // template by way of it.
  EXPECT_TRUE(document->GetPathName().empty());
}

TEST_F(Transcript, LinesFollowTheDocumentThatTheyOpened) {
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  ASSERT_TRUE(document->DoFileSave(files.File("a")).IsOk());
  // The file is opened as a document, or as the template of a new one; the recorded one is closed before the replay, or
  // still open.
  for (const auto& [asTemplate, isOpen] : {std::pair(false, false), {true, false}, {true, true}}) {
    // A file to be opened as a document is closed first; as a template it may stay open.
    ASSERT_TRUE(asTemplate || documents.CloseDocument(document));
    transcript.StartRecording();
    GZxSceneDoc* recorded = asTemplate ? documents.NewDocument(NoteDoc::Template(), files.File("a"))
                                       : documents.OpenDocument(files.File("a"));
    document = static_cast<NoteDoc*>(recorded);
    Add(document, document->Root(), L"one");
    const auto made = document->StoredForm();
    std::vector<std::wstring> lines = transcript.RecordedLines();
    transcript.StopRecording();
    ASSERT_EQ(lines.size(), 2u);
    document->SetModifiedFlag(false);
    ASSERT_TRUE(isOpen || documents.CloseDocument(document));

    // What is recorded while they are replayed means the new document, too.
    for (int again = 0; again < 2; ++again) {
      // Offered to the replay as target, but the first line opens or makes a document of its own,
      // so this one has to stay unchanged.
      NoteDoc* atHand = NoteDoc::New();
      const auto before = atHand->StoredForm();
      transcript.StartRecording();
      ASSERT_TRUE(transcript.ReplayLines(lines, atHand).IsOk()) << transcript.FailedLine();
      // The second round replays what the first one recorded, which shows that those lines lead to
      // the new document as well.
      lines = transcript.RecordedLines();
      transcript.StopRecording();
      auto* replayed = static_cast<NoteDoc*>(SVxDocUtil::GetActiveDocument());
      ASSERT_NE(replayed, atHand);
      EXPECT_EQ(replayed->StoredForm(), made);
      EXPECT_EQ(atHand->StoredForm(), before);
      // If the recorded document is still open, the replay must not add its note there.
      EXPECT_TRUE(!isOpen || document->StoredForm() == made);
      replayed->SetModifiedFlag(false);
      ASSERT_TRUE(documents.CloseDocument(replayed) && documents.CloseDocument(atHand));
    }
    // The recorded document was closed, so the next round gets a fresh one from the file.
    if (!isOpen) document = NoteDoc::Open(files.File("a"));
  }
}

TEST_F(Transcript, AnUndoIsRecordedWhereverTheRequestRan) {
  NoteDoc* other = NoteDoc::New();
  ASSERT_TRUE(document->DoFileSave(files.File("a")).IsOk() && other->DoFileSave(files.File("b")).IsOk());
  transcript.StartRecording();
  // The requests run through one document but add their notes to the other, and the undo is then
  // called on the other.
  for (const wchar_t* text : {L"one", L"two"}) Add(document, other->Root(), text);
  EXPECT_TRUE(other->Undo());
  const auto made = other->StoredForm();
  const std::vector<std::wstring> lines = transcript.RecordedLines();
  transcript.StopRecording();
  for (NoteDoc* closed : {document, other}) ASSERT_TRUE(SVxUtil::GetDocManager()->CloseDocument(closed));
  document = NoteDoc::Open(files.File("a"));
  other = NoteDoc::Open(files.File("b"));
  ASSERT_TRUE(transcript.ReplayLines(lines).IsOk()) << transcript.FailedLine();
  // One note remains, so the undo was replayed too, and in the right document.
  EXPECT_EQ(other->StoredForm(), made);
}

TEST_F(Transcript, ACopyIsToldFromItsOriginal) {
  ASSERT_TRUE(document->DoFileSave(files.File("a")).IsOk());
  ASSERT_TRUE(document->Save(files.File("b"), GZxSceneDoc::E_SaveCopyAs).IsOk());
  NoteDoc* copy = NoteDoc::Open(files.File("b"));
  transcript.StartRecording();
  // Original and copy are both open and have the same content up to here, so the line itself has
  // to tell which one is meant.
  Add(copy, copy->Root(), L"one");
  const auto original = document->StoredForm(), made = copy->StoredForm();
  const std::vector<std::wstring> lines = transcript.RecordedLines();
  transcript.StopRecording();
  // Takes the note back, so that the replay has to add it to the copy once more to reach the
  // recorded state.
  ASSERT_TRUE(copy->Undo());
  ASSERT_TRUE(transcript.ReplayLines(lines).IsOk()) << transcript.FailedLine();
  EXPECT_EQ(document->StoredForm(), original);
  EXPECT_EQ(copy->StoredForm(), made);
}

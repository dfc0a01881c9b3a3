/*
 * Checks requests by comparing what documents would store at two moments: around an undo, a
 * replay, a reopening or a refusal. A StoredForm keeps its own bytes, so one taken before a part
 * is closed can still be compared after it is opened again. The transcript and the document
 * manager are shared through SVxUtil, while the parts come from the caller or are made for each
 * case.
 */
#include "RequestChecks.h"

#include "Lines.h"
#include "Ok.h"
#include "ShownTree.h"
#include "StoredForm.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxFormat.h"
#include "hwx/HWxText.h"

void ExpectUndone(KVxPartDoc* document, const RunRequest& run) {
  ShownTree(document);  // entries note some of what they draw
  std::vector<std::pair<GZxSceneDoc*, StoredForm>> before;
  for (const auto& docTemplate : SVxUtil::GetDocManager()->Templates()) {
    for (GZxSceneDoc* open : docTemplate->Documents()) before.emplace_back(open, *open->GetUloDb());
  }
  // Takes a new form of the same document at each call, so it serves both before and after the
  // undo.
  auto isAsBefore = [](const auto& was) { return SameForm(was.second, StoredForm(*was.first->GetUloDb())); };
  if (run(document).IsOk()) {
    EXPECT_FALSE(std::all_of(before.begin(), before.end(), isAsBefore)) << "the request changed nothing";
    ShownTree(document);
    EXPECT_TRUE(document->Undo());
  }
  // Reached on both paths: a failed run gets here without an undo.
  for (const auto& was : before) EXPECT_TRUE(isAsBefore(was));
}

void ExpectReplays(Part& part, const RunRequest& run) {
  // Saved before recording, so that reopening below brings back the start without what the run
  // did.
  part.Save();
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  transcript->StartRecording();
  EXPECT_OK(run(part));
  transcript->StopRecording();
  const std::vector<std::wstring> lines = transcript->RecordedLines();
  EXPECT_FALSE(lines.empty());
  const StoredForm recorded(*part->GetUloDb());

  part.Close();
  part.Open();
  EXPECT_OK(transcript->ReplayLines(lines, part)) << "line " << transcript->FailedLine();
  EXPECT_TRUE(SameForm(recorded, StoredForm(*part->GetUloDb())));
}

void ExpectStored(Part& part) {
  part.Save();
  const StoredForm saved(*part->GetUloDb());
  part.Close();
  part.Open();
  // Stops here if the part did not open, since the next line needs its database.
  ASSERT_TRUE(part.Get());
  EXPECT_TRUE(SameForm(saved, StoredForm(*part->GetUloDb())));
}

void ExpectRefused(const std::vector<std::wstring>& start, const std::vector<RefusedLines>& cases, const char* source) {
  for (const RefusedLines& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.lines.back()));
    Part part;
    std::vector<std::wstring> lines = start;
    // All but the last line prepare the part; a case of one line adds nothing to the start.
    lines.insert(lines.end(), test.lines.begin(), test.lines.end() - 1);
    ASSERT_OK(Replay(part, lines));
    const StoredForm before(*part->GetUloDb());
    HWxResult result;
    // The lambda also keeps the result, whose code and source are checked below.
    const std::string causes = CausesOf([&] { return result = ReplayNext(test.lines.back()); });
    EXPECT_TRUE(result == test.code) << HWxText::ToUtf8(HWx::FormatString16(L"expected 0x%08X, not\n", test.code))
                                     << (causes.empty() ? "a success" : causes);
    if (source) {
      EXPECT_STREQ(result.Source(), source);
    }
    EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
  }
}

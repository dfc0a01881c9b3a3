/*
 * Records the making of a new feature document as one transcript line, closes the document, then
 * replays the line and expects a document of the same title again.
 */
#include "Main/Document/KVxFeatureDoc.h"
#include "Request/Catalog/NewFeatureDocReq.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "tq/KVxInstanceNodes.h"

// A line knows no template: the document that it makes has an empty part.
TEST(NewFeatureDoc, IsReplayedWithoutItsTemplate) {
  Part source;
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  // False when no "Clip" is open. The first call has to clear the original away, or the second
  // would not prove that the replay made one.
  const auto close = [&] {
    for (const auto& [database, document] : documents.Documents()) {
      auto* made = dynamic_cast<KVxFeatureDoc*>(document);
      if (!made || made->GetTitle() != L"Clip") continue;
      EXPECT_TRUE(made->FeatureNode());
      made->SetQuiet(true);
      return documents.CloseDocument(made);
    }
    return false;
  };
  QNxFeatureExtractionContext context;
  transcript.StartRecording();
  EXPECT_OK(source->ProcessNoTxnRequest(new KVxNewFeatureDocRequest(L"Clip", &context, HWxGUID())));
  transcript.StopRecording();
  EXPECT_TRUE(close());
  const std::vector<std::wstring> lines = transcript.RecordedLines();
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_OK(transcript.ReplayLines(lines, source));
  EXPECT_TRUE(close());
}

/*
 * Replays the transcript of the example into the part, anew for each test.
 */
#include "Cover.h"

#include "Examples.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

Cover::Cover() {
  const std::filesystem::path transcript = ExamplesFolder() / "cover.txt";
  EXPECT_OK(SVxUtil::GetTranscriptMgr()->ReplayFile(transcript.wstring(), part));
}

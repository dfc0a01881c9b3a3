#include "Cover.h"

#include <filesystem>

#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

Cover::Cover() {
  const std::filesystem::path transcript = std::filesystem::path(KELVO_EXAMPLES) / "cover.txt";
  EXPECT_OK(SVxUtil::GetTranscriptMgr()->ReplayFile(transcript.wstring(), part));
}

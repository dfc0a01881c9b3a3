/*
 * Records the lines that a run writes into the transcript, and takes the keys out of such a line.
 */
#include "RecordedLine.h"

#include "Ok.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

std::vector<std::wstring> RecordedLines(KVxPartDoc* document, const RunRequest& run) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  transcript->StartRecording();
  EXPECT_OK(run(document));
  transcript->StopRecording();
  return transcript->RecordedLines();
}

// Text after the last bar is dropped: behind the bracket, "Move | A = 1 |" gives Move and A.
std::vector<std::wstring> KeysOf(const std::wstring& line) {
  std::vector<std::wstring> keys;
  std::size_t from = line.find(L"] ") + 2;
  for (std::size_t to; (to = line.find(L" |", from)) != line.npos; from = to + 3) {
    const std::wstring input = line.substr(from, to - from);
    keys.push_back(input.substr(0, input.find(L" = ")));
  }
  return keys;
}

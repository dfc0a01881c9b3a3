/*
 * Puts the head in front of transcript lines and runs them through the transcript manager; Replay
 * also leaves the text of a failing line in FailedLine().
 */
#include "Lines.h"

#include "Main/Document/KVxPartDoc.h"
#include "Ok.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"

static const std::wstring kHead = L"[{}#1] ";

HWxResult Replay(KVxPartDoc* document, std::vector<std::wstring> lines) {
  for (std::wstring& line : lines) line = kHead + line;
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  HWxResult result = transcript->ReplayLines(lines, document);
  const std::size_t failed = transcript->FailedLine();
  // The transcript counts lines from 1 and gives 0 when none failed.
  if (failed > 0) FailedLine() = std::to_string(failed) + ": " + HWxText::ToUtf8(lines[failed - 1]) + '\n';
  return result;
}

HWxResult ReplayNext(const std::wstring& line) { return SVxUtil::GetTranscriptMgr()->ReplayLine(kHead + line); }

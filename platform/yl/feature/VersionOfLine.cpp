/*
 * Gives `versionBefore` only while replaying a transcript from a build below `build`; an equal
 * build gets -2.
 */
#include "yl/feature/VersionOfLine.h"

#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

int VersionOfLine(std::uint32_t build, int versionBefore) {
  constexpr int kPresent = -2;
  const GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  return transcript.IsReplaying() && transcript.GetReplayTranscriptBuildNumber() < build ? versionBefore : kPresent;
}

/*
 * Remembers which paths a replay has written, and lets Check refuse a save over a file that exists
 * but is not among them. Outside a replay Check passes everything and Written notes nothing.
 */
#include "gz/transcript/GZxReplayedFiles.h"

#include <algorithm>
#include <filesystem>
#include <vector>

#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"

namespace {
constexpr HWxSource Fail{"gz\\GZxReplayedFiles"};
constexpr std::uint32_t kWasThere = 0xE04BF03F;

std::vector<std::wstring> made;
}  // namespace

// Without this the paths of an earlier replay would still count as own.
void GZxReplayedFiles::Begin() { made.clear(); }

HWxResult GZxReplayedFiles::Check(const std::wstring& path) {
  std::error_code ignored;
  if (!SVxUtil::GetTranscriptMgr()->IsReplaying()) return {};
  if (!std::filesystem::exists(HWxPath::OnDisk(path), ignored)) return {};
  const bool isOwn = std::ranges::any_of(made, [&](const auto& own) { return HWxPath::IsSameFile(own, path); });
  return isOwn ? HWxResult() : Fail(kWasThere, 82, path);
}

void GZxReplayedFiles::Written(const std::wstring& path) {
  if (SVxUtil::GetTranscriptMgr()->IsReplaying()) made.push_back(path);
}

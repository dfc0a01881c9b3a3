#include "gz/transcript/GZxTranscriptRecorder.h"

#include <cstdio>

#include "gz/transcript/GZxTranscriptText.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"

namespace {
constexpr HWxSource Fail{"gz\\GZxTranscriptRecorder"};
constexpr std::uint32_t kOtherKind = 0xE04BF017, kCantWrite = 0xE04BF033;

// A transcript, or nothing yet
bool MayBeReplaced(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  const std::string beginning = GZxTranscriptText::ReadBeginning(file);
  return beginning.empty() || GZxTranscriptText::IsTranscript(beginning);
}
}  // namespace

HWxResult GZxTranscriptRecorder::Start(const std::wstring& path, std::uint32_t buildNumber) {
  Start();
  std::error_code none;
  path_ = std::filesystem::weakly_canonical(HWxPath::OnDisk(path), none);
  const bool isDevice = std::filesystem::exists(path_, none) && !std::filesystem::is_regular_file(path_, none);
  beside_ = path_;
  if (!isDevice) beside_ += ".recording";
  const bool mayReplace = isDevice || MayBeReplaced(path_);
  if (mayReplace) file_.open(beside_, std::ios::binary | std::ios::trunc);
  file_ << GZxTranscriptText::kBuild << buildNumber << '\n' << std::flush;
  if (mayReplace && file_) return {};
  isOn_ = false;
  file_ = {};
  if (mayReplace && !isDevice) std::filesystem::remove(beside_, none);
  return Fail(mayReplace ? kCantWrite : kOtherKind, 20, path);
}

void GZxTranscriptRecorder::Start() {
  (void)Stop();
  lines_.clear();
  path_.clear();
  beside_.clear();
  steps_.clear();
  firstStep_ = UloDatabase::NextUndoStep();
  isOn_ = true;
}

HWxResult GZxTranscriptRecorder::Stop() {
  isOn_ = false;
  if (!file_.is_open()) return {};
  file_.close();
  bool isWhole = !!file_;
  file_ = {};
  std::error_code none;
  if (beside_ != path_ && isWhole) {
    isWhole = std::rename(beside_.c_str(), path_.c_str()) == 0;
  } else if (beside_ != path_) {
    std::filesystem::remove(beside_, none);  // it would only help to fill the disk
  }
  return isWhole ? HWxResult() : Fail(kCantWrite, 52, HWxText::FromUtf8(path_.string()));
}

HWxResult GZxTranscriptRecorder::Write(const std::wstring& line) {
  ++written_;
  if (!file_.is_open()) {
    lines_.push_back(line);
    return {};
  }
  // Each line is out at once: a transcript is wanted most after a crash.
  file_ << HWxText::ToUtf8(line) << '\n' << std::flush;
  if (!file_) return Fail(kCantWrite, 45);
  return {};
}

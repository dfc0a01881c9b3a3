#include "gz/transcript/GZxTranscriptRecorder.h"

#include "hwx/HWxPath.h"
#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"

namespace {
constexpr HWxSource Fail{"gz\\GZxTranscriptRecorder"};
constexpr std::uint32_t kCantWrite = 0xE04BF033;
}  // namespace

HWxResult GZxTranscriptRecorder::Start(const std::wstring& path, std::uint32_t buildNumber) {
  Start();
  file_.open(HWxPath::OnDisk(path), std::ios::binary | std::ios::trunc);
  file_ << "Build " << buildNumber << '\n' << std::flush;
  if (file_) return {};
  Stop();
  return Fail(kCantWrite, 20, path);
}

void GZxTranscriptRecorder::Start() {
  Stop();
  lines_.clear();
  steps_.clear();
  firstStep_ = UloDatabase::NextUndoStep();
  isOn_ = true;
}

void GZxTranscriptRecorder::Stop() {
  isOn_ = false;
  file_ = {};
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

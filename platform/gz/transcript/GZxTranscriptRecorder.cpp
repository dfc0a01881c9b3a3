#include "gz/transcript/GZxTranscriptRecorder.h"

#include <fcntl.h>

#include <cstdio>

#include "gz/transcript/GZxTranscriptText.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloFileAccess.h"

namespace {
constexpr HWxSource Fail{"gz\\GZxTranscriptRecorder"};
constexpr std::uint32_t kOtherKind = 0xE04BF017, kCantWrite = 0xE04BF033, kInUse = 0xE04BF019;

// A transcript, or nothing yet
bool MayBeReplaced(const std::filesystem::path& path) {
  HWxStream<std::ifstream> file(path, std::ios::binary);
  const std::string beginning = GZxTranscriptText::ReadBeginning(file);
  return beginning.empty() || GZxTranscriptText::IsTranscript(beginning);
}

// The file that is recorded to. Nobody else records to its path meanwhile.
UloFileAccess claimed;

// A program that ended before its recording did has left it there: it stays, and the next name is taken.
HWxResult Claim(const std::filesystem::path& path, std::filesystem::path& beside) {
  for (int number = 1;;) {
    beside = path;
    beside += number == 1 ? ".recording" : ".recording-" + std::to_string(number);
    UloFileAccess file(beside, O_RDWR | O_CREAT | O_NONBLOCK);
    if (!file.IsOpen()) return Fail(kCantWrite, 22, HWxPath::FromDisk(path));
    if (!file.Lock(UloFileAccess::E_Write)) return Fail(kInUse, 23, HWxPath::FromDisk(path));
    if (!file.IsAt(beside)) continue;  // that recording has just ended
    std::error_code none;
    if (std::filesystem::file_size(beside, none) == 0) return claimed.swap(file), HWxResult();
    ++number;
  }
}
}  // namespace

HWxResult GZxTranscriptRecorder::Start(const std::wstring& path, std::uint32_t buildNumber) {
  Start();
  std::error_code none;
  path_ = std::filesystem::weakly_canonical(HWxPath::OnDisk(path), none);
  const bool isDevice = std::filesystem::exists(path_, none) && !std::filesystem::is_regular_file(path_, none);
  beside_ = path_;
  HWxResult ready = isDevice || MayBeReplaced(path_) ? HWxResult() : Fail(kOtherKind, 20, path);
  if (ready.IsOk() && !isDevice) ready = Claim(path_, beside_);
  if (ready.IsOk()) {
    file_.open(beside_, std::ios::binary);
    file_ << GZxTranscriptText::kBuild << buildNumber << '\n' << std::flush;
    if (file_) return {};
    ready = Fail(kCantWrite, 21, path);
  }
  isOn_ = false;
  file_ = {};
  if (claimed.IsOpen()) std::filesystem::remove(beside_, none);
  UloFileAccess().swap(claimed);
  return ready;
}

void GZxTranscriptRecorder::Start() {
  (void)Stop();
  lines_.clear();
  written_ = 0;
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
  UloFileAccess claim;
  claim.swap(claimed);
  std::error_code none;
  if (beside_ != path_ && written_ == 0 && std::filesystem::exists(path_, none)) {
    std::filesystem::remove(beside_, none);  // nothing was done that could take the place of what is there
  } else if (beside_ != path_ && isWhole) {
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

void GZxTranscriptRecorder::StepWritten(std::uint64_t step) { steps_.insert(step); }

bool GZxTranscriptRecorder::KnowsStep(std::uint64_t step) const { return step < firstStep_ || steps_.contains(step); }

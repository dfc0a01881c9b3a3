#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

#include "hwx/HWxResult.h"
#include "hwx/HWxStream.h"

// The lines that are recorded, in a file or in memory.
class GZxTranscriptRecorder {
 public:
  // Records to a file that stands beside the one of the path, and takes its place in the end: what is recorded may be
  // replayed from there. It replaces transcripts only, and by lines only.
  HWxResult Start(const std::wstring& path, std::uint32_t buildNumber);
  void Start();
  HWxResult Stop();
  bool IsOn() const { return isOn_; }
  // The file that will hold the recording; empty for one in memory or to a device.
  std::filesystem::path File() const { return isOn_ && beside_ != path_ ? path_ : std::filesystem::path(); }

  HWxResult Write(const std::wstring& line);
  const std::vector<std::wstring>& Lines() const { return lines_; }  // without those in a file
  std::size_t CountWritten() const { return written_; }

  // Lines can be suspended, and allowed again by a request inside the run of another one.
  struct Permission {
    bool allowed = true;
    int runDepth = 0;  // of the run inside which that was said
  };
  Permission Permit(Permission permission) { return std::exchange(permission_, permission); }
  bool IsWriting() const { return isOn_ && permission_.allowed; }
  bool IsPermittedInRun() const { return permission_.runDepth > 0; }

  // An undo is recorded when a replay finds its step: one that has a line, or that is older than the recording.
  void StepWritten(std::uint64_t step);
  bool KnowsStep(std::uint64_t step) const;

 private:
  bool isOn_ = false;
  Permission permission_;
  std::vector<std::wstring> lines_;
  HWxStream<std::ofstream> file_;
  std::filesystem::path path_, beside_;  // of the file; equal for a device
  std::size_t written_ = 0;
  std::uint64_t firstStep_ = 0;
  std::unordered_set<std::uint64_t> steps_;
};

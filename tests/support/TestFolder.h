#pragma once

#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <string>

// A folder for the files of one test; goes with them.
struct TestFolder {
  TestFolder() {
    std::filesystem::remove_all(path);  // of a process that was killed and had the same number
    std::filesystem::create_directories(path);
  }
  TestFolder(const TestFolder&) = delete;
  TestFolder& operator=(const TestFolder&) = delete;
  ~TestFolder() { std::filesystem::remove_all(path); }
  std::wstring File(const char* name) const { return (path / name).wstring(); }

  static inline std::atomic<int> count{0};
  std::filesystem::path path =
      std::filesystem::temp_directory_path() / ("kelvo-" + std::to_string(getpid()) + "-" + std::to_string(++count));
};

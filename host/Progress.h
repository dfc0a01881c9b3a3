#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>

// Tells people what is being computed when it takes long. Others than a terminal don't want to know.
class Progress {
 public:
  Progress();
  Progress(const Progress&) = delete;
  Progress& operator=(const Progress&) = delete;
  ~Progress() { Begins(""); }

  void Begins(const std::string& work);  // empty: nothing

 private:
  void Watch(const std::stop_token& end);

  std::mutex mutex_;
  std::condition_variable_any changed_;
  std::string work_;
  std::size_t number_ = 0;
  std::jthread watcher_;
};

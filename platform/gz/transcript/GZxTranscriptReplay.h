#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "hwx/HWxResult.h"

class GZxChangeRequest;
class GZxSceneDoc;
struct GZxTranscriptParts;

// Runs the requests of recorded lines again. It stops at the first failure.
class GZxTranscriptReplay {
 public:
  GZxTranscriptReplay(GZxTranscriptParts& parts, std::uint32_t buildNumber)
      : parts_(parts), buildNumber_(buildNumber) {}
  GZxTranscriptReplay(const GZxTranscriptReplay&) = delete;
  GZxTranscriptReplay& operator=(const GZxTranscriptReplay&) = delete;

  HWxResult File(const std::wstring& path, const GZxSceneDoc* standIn);
  HWxResult Lines(const std::vector<std::wstring>& lines, const GZxSceneDoc* standIn, std::size_t first = 1);
  HWxResult GoOn(const std::vector<std::wstring>& lines, std::size_t first = 1);  // from those replayed before
  void DocumentReplayed(GZxSceneDoc* document) { document_ = document; }

  bool IsRunning() const { return isRunning_; }
  std::size_t FailedLine() const { return failedLine_; }  // from 1; 0: none
  // Told before each line: its number, and the name of its request.
  using Observer = std::function<void(std::size_t line, const std::wstring& request)>;
  void SetObserver(Observer observer) { observer_ = std::move(observer); }
  const std::wstring& LatestFile() const { return file_; }
  std::uint32_t BuildNumber() const { return buildNumber_; }
  void SetBuildNumber(std::uint32_t number) { buildNumber_ = number; }

  // The values of the line that is replayed now are found at once, however long it is.
  std::optional<std::wstring_view> FindValue(const std::wstring& line, const std::wstring& key) const;

 private:
  HWxResult One(const std::wstring& line, const std::wstring* childLine);
  HWxResult Run(GZxSceneDoc* document, GZxChangeRequest* request, const std::wstring& name, const std::wstring& line);
  void AskForBody(GZxSceneDoc* document, const std::wstring& name, const std::wstring& line);
  std::wstring TakeDocument(const std::wstring& line);
  void IndexLine(const std::wstring* line);
  HWxResult CheckAllRead(GZxSceneDoc* document, const std::wstring& request);

  GZxTranscriptParts& parts_;
  std::uint32_t buildNumber_;
  const std::uint32_t ownBuild_ = buildNumber_;
  bool isRunning_ = false;
  std::size_t failedLine_ = 0;
  Observer observer_;
  std::wstring file_;
  std::unordered_set<std::size_t> preparedDocuments_;
  std::uint64_t firstStepOfRun_ = 0;  // first undo step of the recorded run whose lines are replayed
  GZxSceneDoc* document_ = nullptr;   // made or opened by the line that is replayed now
  const std::wstring* indexedLine_ = nullptr;
  struct Field {
    std::wstring_view value;
    mutable bool isRead = false;
  };
  std::unordered_map<std::wstring_view, Field> index_;
};

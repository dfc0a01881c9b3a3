#pragma once

#include <cstdint>
#include <string>
#include <type_traits>
#include <vector>

#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

class PickList;

// The inputs of a request on their way into a transcript line or out of it. Stops at the first failure.
class YLxLine {
 public:
  // Into an empty line, or out of a complete one.
  YLxLine() : manager_(*SVxUtil::GetTranscriptMgr()) {}
  explicit YLxLine(std::wstring text) : YLxLine() {
    text_ = std::move(text);
    reading_ = true;
  }

  // For a line that is written when the request has run: entities are named now, as long as they are where they were
  // picked.
  static YLxLine BeforeRun() {
    YLxLine line;
    line.beforeRun_ = true;
    return line;
  }

  bool IsReading() const { return reading_; }
  std::wstring& Text() { return text_; }
  const HWxResult& Result() const { return result_; }

  template <class T>
  void operator()(const wchar_t* key, T& value) {
    if constexpr (std::is_enum_v<T>) {
      auto number = static_cast<std::int32_t>(value);
      Pass(key, number);
      value = static_cast<T>(number);
    } else {
      Pass(key, value);
    }
  }
  // A key that lines of earlier releases lack: the value then stays.
  template <class T>
  void Later(const wchar_t* key, T& value) {
    if (!reading_ || manager_.ArgumentExists(text_, key)) (*this)(key, value);
  }
  // A key that lines lack when there is nothing to say.
  template <class T>
  void IfAny(const wchar_t* key, T& value) {
    const auto isAny = [&value] {
      if constexpr (requires { value.empty(); }) return !value.empty();
      else return static_cast<bool>(value);
    };
    if (reading_ || isAny()) Later(key, value);
  }
  template <class T>
  void operator()(const wchar_t* key, UloRef<T>& ref) {
    UloRef<UloIDed> any(ref);
    Pass(key, any);
    if (reading_) ref = UloRef<T>(any);
  }
  template <class T>
  void operator()(const wchar_t* key, std::vector<UloRef<T>>& refs) {
    std::vector<UloRef<UloIDed>> any(refs.begin(), refs.end());
    Pass(key, any);
    if (!reading_) return;
    refs.clear();
    for (const UloRef<UloIDed>& ref : any) refs.push_back(UloRef<T>(ref));
  }
  void operator()(const wchar_t* key, PickList& picks);
  void Try(HWxResult step) {
    if (result_.IsOk()) result_ = std::move(step);
  }

 private:
  template <class T>
  void Pass(const wchar_t* key, T& value) {
    if (!result_.IsOk()) return;
    result_ = reading_ ? manager_.Get<T>(text_, key, value) : manager_.Put<T>(text_, key, value);
  }

  GZxTranscriptMgr& manager_;
  std::wstring text_;
  bool reading_ = false;
  bool beforeRun_ = false;
  HWxResult result_;
};

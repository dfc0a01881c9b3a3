#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "gz/GZxChangeRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

// The inputs of a request on their way into a transcript line or out of it. Stops at the first failure.
class YLxLine {
 public:
  // Into an empty line, or out of a complete one.
  YLxLine() : manager_(*SVxUtil::GetTranscriptMgr()) {}
  explicit YLxLine(std::wstring text) : YLxLine() {
    text_ = std::move(text);
    reading_ = true;
  }

  bool IsReading() const { return reading_; }
  std::wstring& Text() { return text_; }
  const HWxResult& Result() const { return result_; }

  template <class T>
  void operator()(const wchar_t* key, T& value) {
    Pass<T>(key, value);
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
  HWxResult result_;
};

// Base of the requests that others run as parts of themselves. Each can also be replayed by a line of its own, which
// has the name of its class: its inputs are listed once, for writing and reading.
class YLxChildRequest : public GZxChangeRequest {
  AFX_RUNTIME_CLASS(YLxChildRequest, GZxChangeRequest)

 public:
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;

 protected:
  YLxChildRequest() = default;
  virtual void Inputs(YLxLine& line) {}
};

// Once in the source file of a request: makes its name known to the transcript.
#define YLX_REGISTER_REQUEST(Class)                         \
  [[maybe_unused]] static const bool ylxRegistered##Class = \
      SVxUtil::GetTranscriptMgr()->RegisterRequest(Class::GetThisClass(), L## #Class);

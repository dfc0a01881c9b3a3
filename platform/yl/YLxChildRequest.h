#pragma once

#include <string>

#include "gz/GZxChangeRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "yl/YLxLine.h"

// Base of the requests without an input model: those that others run as parts of themselves, and simple ones. Each can
// be replayed by a line of its own: its inputs are listed once, for writing, reading and the check before a run.
class YLxChildRequest : public GZxChangeRequest {
  AFX_RUNTIME_CLASS(YLxChildRequest, GZxChangeRequest)

 public:
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(identity_); }
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult CheckInputs(GZxSceneDoc* document) override;

 protected:
  YLxChildRequest() = default;
  // A request with a name on its line, and the message that names its undo step.
  YLxChildRequest(const wchar_t* name, uint32_t identity, uint32_t classification = 1)
      : GZxChangeRequest(UloDBCommandClassificationStates{classification}), name_(name), identity_(identity) {}

  virtual void Inputs(YLxLine& line) {}
  // Keeps the line as the inputs are before the run; called in CacheInputStrings by a request that takes its inputs
  // away.
  HWxResult KeepInputs();
  virtual std::wstring LineName() const;  // without a name that of the class

 private:
  const wchar_t* name_ = nullptr;
  uint32_t identity_ = 0;
};

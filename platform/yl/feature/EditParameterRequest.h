#pragma once

#include <string>

#include "yl/YLxChildRequest.h"

// Gives a parameter of the part another expression, as the user types it into a list of parameters. Features that can't
// be computed with the new value are no reason to refuse it: warnings name them, and another value brings them back.
class RQxEditParameterRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxEditParameterRequest, YLxChildRequest, L"Edit Parameter")

 public:
  explicit RQxEditParameterRequest(std::wstring parameter = {}, std::wstring text = {})
      : YLxChildRequest(kName, 0x604BF3D0), parameter_(std::move(parameter)), text_(std::move(text)) {}

  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override {
    line(L"Name", parameter_);
    line(L"Text", text_);
  }

 private:
  std::wstring parameter_, text_;
};

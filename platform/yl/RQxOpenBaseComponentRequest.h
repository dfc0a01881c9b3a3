#pragma once

#include <string>

#include "yl/YLxChildRequest.h"

class QNxComponent;

// Opens the document that something was derived from, and makes it the active one.
class RQxOpenBaseComponentRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxOpenBaseComponentRequest, YLxChildRequest, L"RQxOpenBaseComponentRequest")

 public:
  RQxOpenBaseComponentRequest() = default;
  explicit RQxOpenBaseComponentRequest(const UloRef<QNxComponent>& component);
  explicit RQxOpenBaseComponentRequest(std::wstring path) : path_(std::move(path)) {}

  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line(L"Path", path_); }

 private:
  std::wstring path_;
};

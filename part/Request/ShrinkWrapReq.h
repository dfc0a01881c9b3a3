#pragma once

#include "Main/ShrinkWrap/ShrinkWrapOptions.h"
#include "yl/YLxChildRequest.h"

// Takes the bodies of an assembly over into the part, without what the options leave out:
//   [{…}#1] ShrinkWrapReq | Assembly = String "stand.vqa" | Holes = Bool true |; 10
class KVxShrinkWrapRequest final : public YLxChildRequest {
  AFX_RUNTIME_CLASS(KVxShrinkWrapRequest, GZxChangeRequest)

 public:
  static constexpr const wchar_t* kName = L"ShrinkWrapReq";

  explicit KVxShrinkWrapRequest(std::wstring assembly = {}, ShrinkWrapOptions options = {})
      : YLxChildRequest(kName, 0x604BF310), assembly_(std::move(assembly)), options_(std::move(options)) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::wstring assembly_;  // its file
  ShrinkWrapOptions options_;
};

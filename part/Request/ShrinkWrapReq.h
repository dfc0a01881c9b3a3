#pragma once

#include "Main/ShrinkWrap/ShrinkWrapOptions.h"
#include "qn/part/QNxDerived.h"
#include "yl/YLxChildRequest.h"

// Takes the bodies of an assembly over into the part, without what the options leave out:
//   [{…}#1] ShrinkWrapReq | Assembly = String "stand.vqa" | Holes = Bool true |; 10
class KVxShrinkWrapRequest final : public YLxChildRequest {
  GZX_REQUEST(KVxShrinkWrapRequest, GZxChangeRequest, L"ShrinkWrapReq")

 public:
  explicit KVxShrinkWrapRequest(std::wstring assembly = {}, ShrinkWrapOptions options = {})
      : YLxChildRequest(kName, 0x604BF310), assembly_(std::move(assembly)), options_(std::move(options)) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::wstring assembly_;  // its file
  ShrinkWrapOptions options_;
};

// Gives a shrink-wrap other options. What a line leaves out is as usual; people leave out what stays as it is.
//   [{…}#1] Edit ShrinkWrapReq | Shrink-Wrap = UloRef 10.1 | Holes = Bool true | Rounds = Bool true |; 11
class KVxEditShrinkWrapRequest final : public YLxChildRequest {
  GZX_REQUEST(KVxEditShrinkWrapRequest, GZxChangeRequest, L"Edit ShrinkWrapReq")

 public:
  explicit KVxEditShrinkWrapRequest(const UloRef<QNxDerivedAssembly>& link = {}, ShrinkWrapOptions options = {})
      : YLxChildRequest(kName, 0x604BF311), link_(link), options_(std::move(options)) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxDerivedAssembly> link_;
  ShrinkWrapOptions options_;
};

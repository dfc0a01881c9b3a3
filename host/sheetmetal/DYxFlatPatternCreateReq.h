#pragma once

#include "yl/YLxChildRequest.h"

// Gives the part a flat pattern, which then follows it: its sheet, lying on its largest side. Bends are not unfolded,
// so only a plane sheet has one.
class DYxFlatPatternCreateReq final : public YLxChildRequest {
  GZX_REQUEST(DYxFlatPatternCreateReq, YLxChildRequest, L"DYxFlatPatternCreateReq")

 public:
  HWxStringResource GetRequestIdentity() const override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line.Later(L"Guid", guid_); }

 private:
  HWxGUID guid_{HWxGUID::E_New};  // of the new form of the part
};

#pragma once

#include "gz/GZxChangeRequest.h"
#include "others/oy/OYxCollector.h"

// Takes the construction environment of a part down: its folder goes, all its collectors are emptied, and the given one
// ends.
class OYDeleteCFReq final : public GZxChangeRequest {
  AFX_RUNTIME_CLASS(OYDeleteCFReq, GZxChangeRequest)
 public:
  static constexpr const wchar_t* kName = L"DeleteCFReq";

  explicit OYDeleteCFReq(const UloRef<OYxCollector>& collector = {})
      : GZxChangeRequest(UloDBCommandClassificationStates{1}), collector_(collector) {}

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B6224); }
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  UloRef<OYxCollector> collector_;
  std::wstring collectorText_;  // taken while it is there
};

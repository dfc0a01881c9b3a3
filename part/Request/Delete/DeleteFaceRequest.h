#pragma once

#include <vector>

#include "gz/GZxChangeRequest.h"
#include "zo/GeomId.h"
#include "zo/ZOxENTITY.h"

// Deletes faces of the feature that is edited as a solid; their neighbours close the gap.
class KVxDeleteFaceRequest final : public GZxChangeRequest {
  AFX_RUNTIME_CLASS(KVxDeleteFaceRequest, GZxChangeRequest)
 public:
  static constexpr const wchar_t* kName = L"Delete Face";

  KVxDeleteFaceRequest() = default;
  explicit KVxDeleteFaceRequest(const std::vector<ZOxENTITY>& faces) : faces_(faces) {}

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B5D4B); }
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _PreExecute(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  std::vector<ZOxENTITY> faces_;
  std::vector<_GeomId> faceIds_;  // taken while the faces are there
};

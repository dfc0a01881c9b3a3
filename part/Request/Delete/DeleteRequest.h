#pragma once

#include <memory>
#include <string>
#include <vector>

#include "gz/GZxChangeRequest.h"
#include "yl/feature/DeleteData.h"

// Deletes nodes of a part with all that goes with them, and repairs what stays: sketches that lose their plane get a
// fixed one, work features may stay where they are, and what the nodes had hidden is shown again.
class RQxDeleteRequest final : public GZxChangeRequest {
  AFX_RUNTIME_CLASS(RQxDeleteRequest, GZxChangeRequest)
 public:
  static constexpr const wchar_t* kName = L"Delete Feature";

  RQxDeleteRequest() = default;
  explicit RQxDeleteRequest(const QNxNodeSet& nodes) : data_(std::make_unique<DeleteData>(nodes)) {}
  explicit RQxDeleteRequest(const DeleteData* data) : data_(data ? std::make_unique<DeleteData>(*data) : nullptr) {}

  // Off: features that need the nodes stay, whatever else is asked for.
  void SetTryToDeleteDependents(bool deletes) { tryToDeleteDependents_ = deletes; }

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B620D); }
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;

 private:
  bool DeletesConsumedFeatures() const;

  std::unique_ptr<DeleteData> data_;
  bool fromTranscript_ = false;
  bool tryToDeleteDependents_ = true;
  std::wstring nodeSetText_;  // taken while the nodes are there
  std::vector<std::wstring> deletedNames_;
  QNxNodeSet leftOut_;  // in the edit of a part family, where only sketches are deleted
};

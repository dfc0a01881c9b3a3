#pragma once

#include <memory>
#include <string>
#include <vector>

#include "yl/YLxChildRequest.h"
#include "yl/feature/DeleteData.h"

// Deletes nodes of a part with all that goes with them, and repairs what stays: sketches that lose their plane get a
// fixed one, work features may stay where they are, and what the nodes had hidden is shown again.
class RQxDeleteRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxDeleteRequest, GZxChangeRequest, L"Delete Feature")
 public:
  explicit RQxDeleteRequest(const DeleteData* data = nullptr)
      : YLxChildRequest(kName, 0x604B620D), data_(data ? std::make_unique<DeleteData>(*data) : nullptr) {}
  explicit RQxDeleteRequest(const QNxNodeSet& nodes) : RQxDeleteRequest() {
    data_ = std::make_unique<DeleteData>(nodes);
  }

  // Off: features that need the nodes stay, whatever else is asked for.
  void SetTryToDeleteDependents(bool deletes) { tryToDeleteDependents_ = deletes; }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult CacheInputStrings() override { return KeepInputs(); }
  HWxResult _Execute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  bool DeletesConsumedFeatures() const;

  std::unique_ptr<DeleteData> data_;
  bool fromTranscript_ = false;
  bool tryToDeleteDependents_ = true;
  std::vector<std::wstring> deletedNames_;
  QNxNodeSet leftOut_;  // in the edit of a part family, where only sketches are deleted
};

#pragma once

#include "Request/BoundaryPatch/PatchedEdges.h"
#include "yl/YLxChildRequest.h"

// Closes a gap in an imported object while that is repaired: the patch becomes one of its surfaces.
class WVxBP3dRequest final : public YLxChildRequest {
  GZX_REQUEST(WVxBP3dRequest, GZxChangeRequest, L"kWVEBP3d")
 public:
  explicit WVxBP3dRequest(BP3dData* data = nullptr) : YLxChildRequest(kName, 0x604B7F98), data_(data) {}

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  void ExtractData();

  BP3dData* data_;  // null for a line
  bool isReplayed_ = false;
  PatchedEdges edges_;
  std::vector<UloRef<QNxCurve3>> wires_;
  std::vector<double> wireWeights_;
  std::vector<ZOxBODY> bodies_;  // in which a line names edges
};

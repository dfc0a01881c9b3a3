#pragma once

#include "Request/BoundaryPatch/PatchedEdges.h"
#include "others/oy/OYxCollector.h"
#include "yl/YLxChildRequest.h"

// The border of a patch in the construction environment: edges of bodies that a collector keeps there.
class BP3dCEData {
 public:
  explicit BP3dCEData(const UloRef<QNxPart>& part) : part_(part) {}

  void GetBP3dCEData(const BP3dData* source);  // adds what is picked there

  YLX_INPUT(UloRef<QNxPart>, ContainingPart, part_);
  YLX_INPUT(UloRef<OYxCollector>, Collector, collector_);

 public:
  PatchedEdges edges;
  std::vector<ZOxEDGE> wires;  // edges without a face
};

// Makes the patch as a body of the collector: there are no features.
class OYxBoundaryPatchRequest final : public YLxChildRequest {
  GZX_REQUEST(OYxBoundaryPatchRequest, GZxChangeRequest, L"kBoundaryPatch")
 public:
  explicit OYxBoundaryPatchRequest(BP3dCEData* data = nullptr) : YLxChildRequest(kName, 0x604B4ECB), data_(data) {}

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  BP3dCEData* data_;
  std::unique_ptr<BP3dCEData> own_;  // of a line
  std::vector<ZOxBODY> bodies_;      // in which a line names edges
};

#pragma once

#include <utility>
#include <vector>

#include "yl/feature/NamedRequest.h"
#include "yl/feature/InputModel.h"

// The faces that a solid edit moves, with their distances, as a preview shows them
class QNxThickenPreviewPacket {
 public:
  using FaceOffsets = std::vector<std::pair<std::vector<ZOxFACE>, double>>;

  YLX_INPUT(FaceOffsets, FaceOffsetPairList, offsets_);
  YLX_INPUT(bool, IsReverse, reverse_) = false;
  YLX_INPUT(bool, IsAutomaticBlending, blends_) = false;  // takes fillets beside the faces along
};

// Moves faces of the solid that is edited in place. Only the first faces of the packet count.
class KVxSolidEditOffsetReq final : public NamedRequest {
  KVX_REQUEST(KVxSolidEditOffsetReq, GZxChangeRequest)
 public:
  explicit KVxSolidEditOffsetReq(const QNxThickenPreviewPacket* packet = nullptr);
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  bool hasInputs_ = false;
  std::vector<_GeomId> faces_;
  double offset_ = 0;
  bool reverse_ = false;
  bool blends_ = false;
};

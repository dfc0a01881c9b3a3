#pragma once

#include <vector>

#include "qn/sketch/QNxSketch.h"
#include "yl/YLxChildRequest.h"

// Works on planar sketches of sheet-metal parts, all on one line.
class TransposeRequest : public YLxChildRequest {
 public:
  using Sketches = std::vector<UloRef<QNxPlanarSketch>>;

 protected:
  TransposeRequest(const wchar_t* name, uint32_t identity, Sketches sketches)
      : YLxChildRequest(name, identity), sketches_(std::move(sketches)) {}
  void Inputs(YLxLine& line) override {
    line(L"Sketch Nodes", sketches_);
    if (line.IsReading()) std::erase_if(sketches_, [](const auto& sketch) { return sketch.IsNull(); });
  }

  Sketches sketches_;
};

// Sketches of the folded part that follow the flat pattern become sketches of their own, where they are.
class RQxTransposeBreakLinkRequest final : public TransposeRequest {
  GZX_REQUEST(RQxTransposeBreakLinkRequest, GZxChangeRequest, L"Break Link with Sketches in Folded Model")
 public:
  explicit RQxTransposeBreakLinkRequest(Sketches sketches = {})
      : TransposeRequest(kName, 0x604B62B4, std::move(sketches)) {}
  HWxResult _Execute(GZxSceneDoc* document) override;
};

// Brings sketches of the flat pattern to the folded part, where a copy follows each. Those that have a copy lose it;
// one that features have taken becomes a sketch of its own.
class RQxTransposeSketchRequest final : public TransposeRequest {
  GZX_REQUEST(RQxTransposeSketchRequest, GZxChangeRequest, L"Transpose/Un-Transpose")
 public:
  explicit RQxTransposeSketchRequest(Sketches sketches = {})
      : TransposeRequest(kName, 0x604BAF5E, std::move(sketches)) {}
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
};

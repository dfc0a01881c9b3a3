#pragma once

#include <vector>

#include "gz/GZxChangeRequest.h"
#include "qn/sketch/QNxSketch.h"

// Works on planar sketches of sheet-metal parts, all on one line.
class TransposeRequest : public GZxChangeRequest {
 public:
  using Sketches = std::vector<UloRef<QNxPlanarSketch>>;

  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;

 protected:
  TransposeRequest(const wchar_t* name, Sketches sketches) : sketches_(std::move(sketches)), name_(name) {}
  Sketches sketches_;

 private:
  const wchar_t* name_;
};

// Sketches of the folded part that follow the flat pattern become sketches of their own, where they are.
class RQxTransposeBreakLinkRequest final : public TransposeRequest {
  AFX_RUNTIME_CLASS(RQxTransposeBreakLinkRequest, GZxChangeRequest)
 public:
  static constexpr const wchar_t* kName = L"Break Link with Sketches in Folded Model";

  explicit RQxTransposeBreakLinkRequest(Sketches sketches = {}) : TransposeRequest(kName, std::move(sketches)) {}
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B62B4); }
  HWxResult _Execute(GZxSceneDoc* document) override;
};

// Brings sketches of the flat pattern to the folded part, where a copy follows each. Those that have a copy lose it;
// one that features have taken becomes a sketch of its own.
class RQxTransposeSketchRequest final : public TransposeRequest {
  AFX_RUNTIME_CLASS(RQxTransposeSketchRequest, GZxChangeRequest)
 public:
  static constexpr const wchar_t* kName = L"Transpose/Un-Transpose";

  explicit RQxTransposeSketchRequest(Sketches sketches = {}) : TransposeRequest(kName, std::move(sketches)) {}
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604BAF5E); }
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
};

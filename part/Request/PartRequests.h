#pragma once

#include <vector>

#include "gz/GZxMaterialStyle.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/YLxChildRequest.h"

// Small steps that other modules have a part make.

// Moves a run of rows of the browser, and with them the order in which the part is made.
class RQxDoBrowserReorderSurgery final : public YLxChildRequest {
  GZX_REQUEST(RQxDoBrowserReorderSurgery, YLxChildRequest, L"RQxDoBrowserReorderSurgery")

 public:
  using ELocation = QNxBrowserUtil::EInsertionLocationType;

  RQxDoBrowserReorderSurgery() = default;
  void SetRequestData(const UloRef<QNxComplexTemplate>& part, const UloRef<QNxNode>& first, const UloRef<QNxNode>& last,
                      const UloRef<QNxNode>& anchor, ELocation location);
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxComplexTemplate> part_;
  UloRef<QNxNode> first_, last_, anchor_;
  ELocation location_ = QNxBrowserUtil::eAfter;
};

// Tells the body manager of 3D sketches, which knows them before the part is loaded.
class RQxAddSketchDataToBodyManager final : public YLxChildRequest {
  GZX_REQUEST(RQxAddSketchDataToBodyManager, YLxChildRequest, L"RQxAddSketchDataToBodyManager")

 public:
  RQxAddSketchDataToBodyManager() = default;
  void SetPart(const UloRef<QNxPart>& part) { part_ = part; }
  std::vector<UloRef<QNxSketch3d>>& Get3dSketches() { return sketches_; }
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxPart> part_;
  std::vector<UloRef<QNxSketch3d>> sketches_;
};

class KVxUpdateActiveMatStyleReq final : public YLxChildRequest {
  GZX_REQUEST(KVxUpdateActiveMatStyleReq, YLxChildRequest, L"KVxUpdateActiveMatStyleReq")

 public:
  explicit KVxUpdateActiveMatStyleReq(const UloRef<GZxMaterialStyle>& style = {}, bool = false) : style_(style) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line.OfAny(L"Material", style_); }

 private:
  UloRef<GZxMaterialStyle> style_;
};

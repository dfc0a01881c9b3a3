#pragma once

#include <vector>

#include "gz/GZxRenderingStyle.h"
#include "qn/body/QNxBody.h"
#include "tq/TQxPrimAttributes.h"
#include "yl/YLxChildRequest.h"

// Gives bodies a colour, or takes it away: they then have that of their part.
class RQxBodyColorRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxBodyColorRequest, GZxChangeRequest, L"PartBodyColor")

 public:
  RQxBodyColorRequest() : YLxChildRequest(kName, 0x604B62A2) {}
  RQxBodyColorRequest(const std::vector<UloRef<QNxBody>>& bodies, const UloRef<GZxRenderingStyle>& style)
      : RQxBodyColorRequest() {
    bodies_ = bodies;
    style_ = style;
  }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::vector<UloRef<QNxBody>> bodies_;
  UloRef<GZxRenderingStyle> style_;
  std::wstring reference_;  // of the style, on the line
};

// Takes the colours off the single faces of a body.
class RQxStripBodyColorRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxStripBodyColorRequest, GZxChangeRequest, L"PartStripBodyColor")

 public:
  explicit RQxStripBodyColorRequest(const UloRef<QNxBody>& body = {})
      : YLxChildRequest(kName, 0x604B62C4), body_(body) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line(L"Body", body_); }

 private:
  UloRef<QNxBody> body_;
};

// Sets how textures lie on bodies; type 0 leaves them as their appearance has them.
class RQxBodyTextureRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxBodyTextureRequest, GZxChangeRequest, L"PartBodyTexture")

 public:
  using TextureParameters = TQxTextureTypePrimAttr::TextureParameters;

  RQxBodyTextureRequest() : YLxChildRequest(kName, 0x604B62C0) {}
  RQxBodyTextureRequest(const std::vector<UloRef<QNxBody>>& bodies, const TextureParameters& parameters)
      : RQxBodyTextureRequest() {
    bodies_ = bodies;
    parameters_ = parameters;
  }
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::vector<UloRef<QNxBody>> bodies_;
  TextureParameters parameters_;
};

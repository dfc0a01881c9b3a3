/*
 * Declares the request that changes or resets the colour of a feature or of picked faces. The data
 * in input_ drives the work, while feature_, type_, name_, faceIds_ and alignTexture_ are what a
 * transcript line holds, filled from the data for writing and copied into it after reading.
 */
#pragma once

#include <memory>
#include <vector>

#include "gz/GZxStyle.h"
#include "others/xt/FFColorData.h"
#include "qn/feature/QNxFFColor.h"
#include "qn/part/QNxPart.h"
#include "yl/YLxChildRequest.h"
#include "zo/handles/ZOxENTITY.h"

class GZxStylesCollection;

// Gives a feature a colour, or the faces that were picked, or takes it away.
class KVxFFColorChangeReq final : public YLxChildRequest {
  GZX_REQUEST(KVxFFColorChangeReq, GZxChangeRequest, L"Feature/Face Color Change")

 public:
  explicit KVxFFColorChangeReq(FFColorData* input = nullptr)  // belongs to the request from here on
      : YLxChildRequest(kName, 0x604B5D59, 64), input_(input) {}

  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult CheckInputs(GZxSceneDoc* document) override;
  HWxResult _PreExecute(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  using Faces = std::vector<ZOxFACE>;

  // Follows input_ and its colour info without a test, so it may be called only after _Execute has
  // checked both.
  bool ColorsFaces() const { return input_->GetFFColorInfo()->GetType() == E_FaceColor; }
  HWxResult ResolveStyle(GZxSceneDoc* document);
  UloRef<QNxFFColor> ChangeNodes(const QNxNodeSet& nodes, const Faces& ofFeature) const;
  HWxResult ColorPickedFaces() const;
  HWxResult AlignTexture(GZxSceneDoc* document, const UloRef<QNxFFColor>& node, const Faces& faces) const;

  std::unique_ptr<FFColorData> input_;
  bool fromTranscript_ = false;
  // From the selection in a live request, from the line in a replay.
  std::vector<ZOxENTITY> faces_;
  std::vector<_GeomId> faceIds_;
  UloRef<GZxStyle> style_;
  // Set by _Execute, like style_; Script reads both to choose what name to write.
  bool isReset_ = false;
  // Feature and face as the line has them
  UloRef<QNxFeature> feature_;
  int32_t type_ = E_FeatureColor;
  std::wstring name_;
  bool alignTexture_ = false;
};

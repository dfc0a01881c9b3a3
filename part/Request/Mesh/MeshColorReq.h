/*
 * Declares the request that colours mesh features, with its meshes and colour name given by the
 * caller or by a transcript line.
 */
#pragma once

#include <string>
#include <vector>

#include "qn/body/QNxMesh.h"
#include "yl/YLxChildRequest.h"

// Gives meshes a colour, that of their part, or those of their own facets.
class KVxMeshColorChangeReq final : public YLxChildRequest {
  GZX_REQUEST(KVxMeshColorChangeReq, GZxChangeRequest, L"Mesh Feature Color Change")

 public:
  // These share color_ with the names of styles and are compared as text. They also go into the
  // line, so changing one would change how existing lines are understood.
  static constexpr const wchar_t *kAsFeature = L"As Feature", *kAsPart = L"As Part";

  explicit KVxMeshColorChangeReq(std::vector<UloRef<QNxMeshFeature>> meshes = {}, const std::wstring& color = {})
      : YLxChildRequest(kName, 0x604B5D59, 64), meshes_(std::move(meshes)), color_(color) {}

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override {
    line(L"MeshFeature", meshes_);
    line(L"Mesh Color Name", color_);
  }

 private:
  std::vector<UloRef<QNxMeshFeature>> meshes_;
  std::wstring color_;
};

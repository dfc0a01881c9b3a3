#pragma once

#include <memory>
#include <string>
#include <vector>

#include "gz/GZxSelectionSet.h"
#include "qn/body/QNxMesh.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxUnitManager.h"
#include "tq/TQxScenePath.h"
#include "yl/YLxChildRequest.h"
#include "yl/feature/InputModel.h"
#include "zo/mesh/ZOxMeshUtil.h"

// Facets of a mesh that are to become a plane, cylinder or other plain face, and how far it may be from them.
class FitMeshFaceData {
 public:
  using Facets = std::vector<std::uint32_t>;
  using FitType = ZOxSurfaceFromMesh::ESurfaceFitType;

  explicit FitMeshFaceData(const UloRef<QNxPart>& part);
  virtual ~FitMeshFaceData() = default;

  UloRef<QNxFragment> GetFragment() const { return part_ ? part_->GetFragment() : UloRef<QNxFragment>(); }
  SmartPtr<GZxSelectionSet> GetFacetSelSet();  // made on first use

  YLX_INPUT(GZxSceneDoc*, Document, document_) = nullptr;
  YLX_INPUT(UloRef<QNxPart>, ContainingPart, part_);
  YLX_INPUT(TQxScenePath, ComponentPath, componentPath_);
  YLX_INPUT(UloRef<QNxUnitManager>, DistanceUnitManager, unitManager_);
  YLX_INPUT(QNxUnitComplex, DistanceExpectedUnit, distanceUnit_);
  YLX_INPUT(FitType, FitMeshFaceType, type_) = ZOxSurfaceFromMesh::E_AnySurface;
  YLX_INPUT(Facets, SelectedIndexVec, facets_);  // their numbers in the mesh body
  YLX_INPUT(std::wstring, FittingTol, tolerance_) = L"0.0001mm";
  YLX_INPUT(UloRef<QNxMeshBody>, MeshBody, meshBody_);
  YLX_INPUT(std::uint8_t, BrushSize, brushSize_) = 6;  // with which facets are picked

 private:
  void SetDefaultValues();

  SmartPtr<GZxSelectionSet> picks_;
};

// Makes a base feature with the face.
class KVxFitMeshFaceReq final : public YLxChildRequest {
  GZX_REQUEST(KVxFitMeshFaceReq, GZxChangeRequest, L"Fit Mesh Face")

 public:
  explicit KVxFitMeshFaceReq(FitMeshFaceData* data = nullptr) : YLxChildRequest(kName, 0x604B5D75), data_(data) {}

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  FitMeshFaceData* data_;
  std::unique_ptr<FitMeshFaceData> own_;  // that of a line
};

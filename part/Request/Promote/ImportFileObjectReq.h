#pragma once

#include "qn/feature/QNxImportFileObject.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/feature/NamedRequest.h"

// Groups base features under an object that stands for the file they came from.
class SRExMakeIFORequest final : public NamedRequest {
  KVX_REQUEST(SRExMakeIFORequest, GZxChangeRequest)
 public:
  SRExMakeIFORequest() = default;
  SRExMakeIFORequest(std::vector<UloRef<QNxFeature>> features, std::wstring sourceFileName,
                     const UloRef<QNxSketch3d>& sketch, bool enter)
      : features_(std::move(features)), fileName_(std::move(sourceFileName)), sketch_(sketch), enter_(enter) {}

  const UloRef<QNxImportFileObjectCollector>& GetIFOCollector() const { return object_; }  // that was made

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::vector<UloRef<QNxFeature>> features_;
  std::wstring fileName_;
  UloRef<QNxSketch3d> sketch_;
  bool enter_ = false;  // its surfaces are to be repaired next
  UloRef<QNxImportFileObjectCollector> object_;
};

// Puts further base features below such an object.
class SRExInsertToIFORequest final : public NamedRequest {
  KVX_REQUEST(SRExInsertToIFORequest, GZxChangeRequest)
 public:
  SRExInsertToIFORequest() = default;
  SRExInsertToIFORequest(std::vector<UloRef<QNxFeature>> features, const UloRef<QNxImportFileObjectCollector>& target)
      : features_(std::move(features)), target_(target) {}

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::vector<UloRef<QNxFeature>> features_;
  UloRef<QNxImportFileObjectCollector> target_;
};

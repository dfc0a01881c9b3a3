#pragma once

#include <optional>

#include "qn/sketch/QNxGeometry3.h"
#include "wrg/WrgPlane.h"
#include "yl/feature/NamedRequest.h"
#include "zo/handles/ZOxENTITY.h"

// Makes the solid of a base feature longer or shorter at a plane: a work plane, a flat face or any other.
class KVxUniformSectionReq final : public NamedRequest {
  KVX_REQUEST(KVxUniformSectionReq, GZxChangeRequest)
 public:
  KVxUniformSectionReq() = default;
  KVxUniformSectionReq(const ZOxENTITY& body, const WrgPlane& plane, double distance);
  KVxUniformSectionReq(const ZOxENTITY& body, const ZOxFACE& face, double distance);
  KVxUniformSectionReq(const ZOxENTITY& body, const UloRef<QNxPlane>& plane, double distance);

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  ZOxENTITY body_;
  std::optional<WrgPlane> plane_;
  double distance_ = 0;
};

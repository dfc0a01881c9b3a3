#pragma once

#include <vector>

#include "yl/YLxChildRequest.h"
#include "zo/ZOxENTITY.h"

class OYxCollector;
class QNxBody;
class QNxFeature;
class QNxPart;
class QNxTranslatorCreateIFOHelper;

// Makes a base feature of a part from a body of the modeler: the beginning of every part that does not start with a
// sketch. Its line holds the body, or the dimensions of a simple one.
class RQxBaseCreateRequest : public YLxChildRequest {
  AFX_RUNTIME_CLASS(RQxBaseCreateRequest, YLxChildRequest)

 public:
  RQxBaseCreateRequest() = default;
  // A solid becomes the part's stored body when that is free, unless a new body is asked for; a surface is always a
  // new one. The caller updates the part when the request does not.
  RQxBaseCreateRequest(const ZOxBODY& body, const UloRef<QNxPart>& part, bool solid, bool = false, bool update = true,
                       const UloRef<OYxCollector>& collector = {}, bool associative = false, bool newResultBody = false,
                       bool = false, bool = false, QNxTranslatorCreateIFOHelper* importHelper = nullptr, bool = false,
                       bool = false);

  static SmartPtr<RQxBaseCreateRequest> Block(const UloRef<QNxPart>& part, double x, double y, double z);
  static SmartPtr<RQxBaseCreateRequest> Cylinder(const UloRef<QNxPart>& part, double radius, double height);

  const UloRef<QNxFeature>& GetFeature() const { return feature_; }

  HWxStringResource GetRequestIdentity() const override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  HWxResult MakeBody();
  void MakeSceneNode(GZxSceneDoc* document, const UloRef<QNxBody>& result) const;

  UloRef<QNxPart> part_;
  ZOxBODY body_;
  std::wstring shape_;  // what the dimensions are those of; empty for any body
  std::vector<double> size_;
  bool solid_ = true;
  bool newResultBody_ = false;
  bool update_ = true;
  QNxTranslatorCreateIFOHelper* importHelper_ = nullptr;
  UloRef<QNxFeature> feature_;
};

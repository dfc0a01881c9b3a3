#pragma once

#include <vector>

#include "wrg/WrgPoint3d.h"
#include "yl/YLxChildRequest.h"
#include "zo/handles/ZOxENTITY.h"

class OYxCollector;
class QNxBody;
class QNxFeature;
class QNxPart;
class QNxTranslatorCreateIFOHelper;

// Makes a base feature of a part from a body of the modeler: the beginning of every part that does not start with a
// sketch. Its line holds the body, or the dimensions of a simple one; what a line leaves out is as usual:
//   [{…}#1] RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 2 1 | Position = Point3 0,0,5 |;
//   [{…}#1] RQxBaseCreateRequest | Shape = String "Polygon" | Size = DoubleVect 0 0 0 4 0 0 0 0 2 |;
// It registers the input body, the feature and the result body, in this order.
class RQxBaseCreateRequest : public YLxChildRequest {
  GZX_REQUEST(RQxBaseCreateRequest, YLxChildRequest, L"RQxBaseCreateRequest")

 public:
  RQxBaseCreateRequest() = default;
  // A solid becomes the part's stored body when that is free, unless a new body is asked for; a surface is always a
  // new one. The caller updates the part when the request does not.
  RQxBaseCreateRequest(const ZOxBODY& body, const UloRef<QNxPart>& part, bool solid, bool = false, bool update = true,
                       const UloRef<OYxCollector>& collector = {}, bool associative = false, bool newResultBody = false,
                       bool = false, bool = false, QNxTranslatorCreateIFOHelper* importHelper = nullptr, bool = false,
                       bool = false);

  // A feature of several bodies, which stay exchangeable: solids are joined to one, anything else becomes a composite.
  // The caller updates the part.
  static SmartPtr<RQxBaseCreateRequest> Several(const UloRef<QNxPart>& part, std::vector<ZOxBODY> members,
                                                bool joinsSolids);

  // A block has its centre at the position, a cylinder stands there on its round face, along z.
  static SmartPtr<RQxBaseCreateRequest> Block(const UloRef<QNxPart>& part, double x, double y, double z,
                                              const WrgPoint3d& position = {});
  static SmartPtr<RQxBaseCreateRequest> Cylinder(const UloRef<QNxPart>& part, double radius, double height,
                                                 const WrgPoint3d& position = {});
  // A flat surface between the corners
  static SmartPtr<RQxBaseCreateRequest> Polygon(const UloRef<QNxPart>& part, const std::vector<WrgPoint3d>& corners);

  const UloRef<QNxFeature>& GetFeature() const { return feature_; }

  HWxStringResource GetRequestIdentity() const override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  RQxBaseCreateRequest(const UloRef<QNxPart>& part, const wchar_t* shape, std::vector<double> size,
                       const WrgPoint3d& position);

  HWxResult MakeBody();
  void Bodies(YLxLine& line);

  UloRef<QNxPart> part_;
  ZOxBODY body_;
  std::vector<ZOxBODY> members_;  // in its place
  std::wstring shape_;  // what the dimensions are those of; empty for any body
  std::vector<double> size_;
  WrgPoint3d position_;
  bool solid_ = true;
  bool newResultBody_ = false;
  bool update_ = true;
  QNxTranslatorCreateIFOHelper* importHelper_ = nullptr;
  UloRef<QNxFeature> feature_;
};

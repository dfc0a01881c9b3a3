#pragma once

#include <string>
#include <vector>

#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "yl/YLxChildRequest.h"
#include "zo/entities/GeomId.h"
#include "zo/handles/ZOxENTITY.h"

class QNxReal;

// Requests that make work planes, axes and points. Points are those of the part or of 3D sketches; the part's origin
// goes by its labels. Lengths without a unit in numbers are centimetres:
//   [{…}#1] FixedPointReq | Position = Point3 1,0,2 |;
//   [{…}#1] FixedPlaneReq | Origin = Point3 0,0,2 | X Axis = Point3 1,0,0 | Y Axis = Point3 0,1,0 |;
//   [{…}#1] PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "20 mm" |;
//   [{…}#1] AnglePlaneReq | Origin Axis = String "X Axis" | Origin Plane = String "XY Plane" | Angle = String "30 deg"
//   |;
//   [{…}#1] PlanarFacePlaneReq | Face = ENTITY … | Offset = String "0 mm" |;
//   [{…}#1] PointsPlaneReq | Points = UloRefVect 11.1 12.1 13.1 |;
//   [{…}#1] PointsAxisReq | Points = UloRefVect 11.1 12.1 |;
class WorkFeatureRequest : public YLxChildRequest {
 public:
  HWxStringResource GetRequestIdentity() const override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  explicit WorkFeatureRequest(const UloRef<QNxPart>& part = {}) : part_(part) {}

  virtual HWxResult Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) = 0;
  // Makes the geometry of the request, and keeps it for Made().
  template <class Geometry, class... Args>
  UloRef<Geometry> Add(const Args&... args) {
    const auto made = QNx::Make<Geometry>(part_->GetFragment(), args...);
    made_ = made;
    return made;
  }
  HWxResult SetParameter(GZxSceneDoc* document, const std::wstring& text, bool isAngle, UloRef<QNxReal>& parameter);
  const UloRef<QNxGeometry3>& Made() const { return made_; }

  UloRef<QNxPart> part_;

 private:
  UloRef<QNxGeometry3> made_;
  UloRef<QNxReal> parameter_;
};

class YLxCGPlaneRequest : public WorkFeatureRequest {
 public:
  UloRef<QNxPlane> GetPlane() const { return UloRef<QNxPlane>(Made()); }

 protected:
  using WorkFeatureRequest::WorkFeatureRequest;
};

// Makes a plane that stays where it is made.
class FixedPlaneReq : public YLxCGPlaneRequest {
  GZX_REQUEST(FixedPlaneReq, YLxChildRequest, L"FixedPlaneReq")

 public:
  FixedPlaneReq() = default;
  FixedPlaneReq(const UloRef<QNxPart>& part, const WrgPoint3d& origin, const WrgVector3d& x, const WrgVector3d& y,
                bool = true)
      : YLxCGPlaneRequest(part), origin_(origin), x_(x), y_(y) {}

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) override;

 private:
  WrgPoint3d origin_;
  WrgVector3d x_ = WrgVector3d::kXAxis;
  WrgVector3d y_ = WrgVector3d::kYAxis;
};

class PlaneOffsetPlaneReq : public YLxCGPlaneRequest {
  GZX_REQUEST(PlaneOffsetPlaneReq, YLxChildRequest, L"PlaneOffsetPlaneReq")

 public:
  PlaneOffsetPlaneReq() = default;
  PlaneOffsetPlaneReq(const UloRef<QNxPart>& part, const UloRef<QNxPlane>& plane, const std::wstring& offset)
      : YLxCGPlaneRequest(part), plane_(plane), offset_(offset) {}

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) override;

 private:
  UloRef<QNxPlane> plane_;
  std::wstring offset_;
};

class AnglePlaneReq : public YLxCGPlaneRequest {
  GZX_REQUEST(AnglePlaneReq, YLxChildRequest, L"AnglePlaneReq")

 public:
  AnglePlaneReq() = default;
  AnglePlaneReq(const UloRef<QNxPart>& part, const UloRef<QNxLine3>& axis, const UloRef<QNxPlane>& plane,
                const std::wstring& angle)
      : YLxCGPlaneRequest(part), axis_(axis), plane_(plane), angle_(angle) {}

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) override;

 private:
  UloRef<QNxLine3> axis_;
  UloRef<QNxPlane> plane_;
  std::wstring angle_;
};

// Makes a plane that follows a flat face.
class PlanarFacePlaneReq : public YLxCGPlaneRequest {
  GZX_REQUEST(PlanarFacePlaneReq, YLxChildRequest, L"PlanarFacePlaneReq")

 public:
  PlanarFacePlaneReq() = default;
  PlanarFacePlaneReq(const UloRef<QNxPart>& part, const UloRef<QNxBody>&, const ZOxFACE& face,
                     const std::wstring& offset);

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) override;

 private:
  _GeomId face_;
  std::wstring offset_;
};

// Base of the requests for planes and axes that go through points, and move with them.
template <class Base>
class PointsRequest : public Base {
 public:
  PointsRequest(const UloRef<QNxPart>& part, const std::vector<UloRef<QNxPoint3>>& points)
      : Base(part), points_(points) {}

 protected:
  PointsRequest() = default;
  void Inputs(YLxLine& line) override { line(L"Points", points_); }

  std::vector<UloRef<QNxPoint3>> points_;
};

class PointsPlaneReq : public PointsRequest<YLxCGPlaneRequest> {
  GZX_REQUEST(PointsPlaneReq, YLxChildRequest, L"PointsPlaneReq")

 public:
  PointsPlaneReq() = default;
  using PointsRequest::PointsRequest;

 protected:
  HWxResult Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) override;
};

class PointsAxisReq : public PointsRequest<WorkFeatureRequest> {
  GZX_REQUEST(PointsAxisReq, YLxChildRequest, L"PointsAxisReq")

 public:
  PointsAxisReq() = default;
  using PointsRequest::PointsRequest;
  UloRef<QNxLine3> GetAxis() const { return UloRef<QNxLine3>(Made()); }

 protected:
  HWxResult Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) override;
};

class FixedPointReq : public WorkFeatureRequest {
  GZX_REQUEST(FixedPointReq, YLxChildRequest, L"FixedPointReq")

 public:
  FixedPointReq() = default;
  FixedPointReq(const UloRef<QNxPart>& part, const WrgPoint3d& position)
      : WorkFeatureRequest(part), position_(position) {}
  UloRef<QNxPoint3> GetPoint() const { return UloRef<QNxPoint3>(Made()); }

 protected:
  void Inputs(YLxLine& line) override { line(L"Position", position_); }
  HWxResult Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) override;

 private:
  WrgPoint3d position_;
};

#pragma once

#include "yl/feature/NamedRequest.h"
#include "qn/part/QNxComponent.h"
#include "qn/sketch/QNxGeometry3.h"

// Puts a work feature elsewhere. One that was computed from other geometry is fixed from then on.
class EditFixedWorkFeatureRequest : public NamedRequest {
 public:
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  EditFixedWorkFeatureRequest() = default;
  EditFixedWorkFeatureRequest(const WrgPoint3d& origin, const UloRef<QNxComponent>& component, bool update)
      : origin_(origin), component_(component), update_(update) {}

  void Inputs(YLxLine& line) override;
  virtual void Placement(YLxLine& line) = 0;
  virtual UloRef<QNxGeometry3> GetGeometry() const = 0;
  virtual bool Place() = 0;  // false: the vectors give no place

  WrgPoint3d origin_;

 private:
  UloRef<QNxComponent> component_;
  bool update_ = false;
};

class RQxEditFixedWorkAxisRequest final : public EditFixedWorkFeatureRequest {
  KVX_REQUEST(RQxEditFixedWorkAxisRequest, GZxChangeRequest)
 public:
  RQxEditFixedWorkAxisRequest() = default;
  RQxEditFixedWorkAxisRequest(const UloRef<QNxLine3>& axis, const WrgPoint3d& origin, const WrgVector3d& direction,
                              const UloRef<QNxComponent>& component, bool update)
      : EditFixedWorkFeatureRequest(origin, component, update), axis_(axis), direction_(direction) {}

 private:
  void Placement(YLxLine& line) override;
  UloRef<QNxGeometry3> GetGeometry() const override { return axis_; }
  bool Place() override;

  UloRef<QNxLine3> axis_;
  WrgVector3d direction_;
};

class RQxEditFixedWorkPlaneRequest final : public EditFixedWorkFeatureRequest {
  KVX_REQUEST(RQxEditFixedWorkPlaneRequest, GZxChangeRequest)
 public:
  RQxEditFixedWorkPlaneRequest() = default;
  RQxEditFixedWorkPlaneRequest(const UloRef<QNxPlane>& plane, const WrgPoint3d& origin, const WrgVector3d& x,
                               const WrgVector3d& y, const UloRef<QNxComponent>& component, bool update)
      : EditFixedWorkFeatureRequest(origin, component, update), plane_(plane), x_(x), y_(y) {}

 private:
  void Placement(YLxLine& line) override;
  UloRef<QNxGeometry3> GetGeometry() const override { return plane_; }
  bool Place() override;

  UloRef<QNxPlane> plane_;
  WrgVector3d x_, y_;
};

class RQxEditFixedWorkPointRequest final : public EditFixedWorkFeatureRequest {
  KVX_REQUEST(RQxEditFixedWorkPointRequest, GZxChangeRequest)
 public:
  RQxEditFixedWorkPointRequest() = default;
  RQxEditFixedWorkPointRequest(const UloRef<QNxPoint3>& point, const WrgPoint3d& origin,
                               const UloRef<QNxComponent>& component, bool update)
      : EditFixedWorkFeatureRequest(origin, component, update), point_(point) {}

 private:
  void Placement(YLxLine& line) override;
  UloRef<QNxGeometry3> GetGeometry() const override { return point_; }
  bool Place() override;

  UloRef<QNxPoint3> point_;
};

#pragma once

#include <string>
#include <vector>

#include "qn/sketch/QNxCurves3.h"
#include "yl/YLxChildRequest.h"

class QNxPart;

// Requests that make 3D sketches and draw in them. A line that names no sketch means the last 3D sketch that no feature
// has taken yet. Curves meet where their ends are at one place:
//   [{…}#1] RQxNewSketch3dReq |;
//   [{…}#1] RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 0,0,0 4,0,0 4,0,3 |;
//   [{…}#1] RQxCurve3dReq | Shape = String "Arc" | Points = Point3Vect 4,0,3 5,0,4 4,0,5 |;        also "Circle"
//   [{…}#1] RQxCurve3dReq | Shape = String "Spline" | Points = Point3Vect 4,0,5 4,2,6 4,4,5 |;     also "Points"
//   [{…}#1] RQxCurve3dReq | Shape = String "Helix" | Points = Point3Vect 2,0,0 0,0,0 0,0,1 | Pitch = Double 1 |
//           Turns = Double 3 |;                                      from the first point, about the axis of the others

class RQxNewSketch3dReq : public YLxChildRequest {
  GZX_REQUEST(RQxNewSketch3dReq, YLxChildRequest, L"RQxNewSketch3dReq")

 public:
  RQxNewSketch3dReq() = default;
  explicit RQxNewSketch3dReq(const UloRef<QNxPart>& part) : part_(part) {}
  const UloRef<QNxSketch3d>& GetSketch() const { return sketch_; }

  HWxStringResource GetRequestIdentity() const override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  UloRef<QNxPart> part_;
  UloRef<QNxSketch3d> sketch_;
};

// Registers what it draws: a curve, or each line or point.
class RQxCurve3dReq : public YLxChildRequest {
  GZX_REQUEST(RQxCurve3dReq, YLxChildRequest, L"RQxCurve3dReq")

 public:
  using Points = std::vector<WrgPoint3d>;

  RQxCurve3dReq() = default;
  RQxCurve3dReq(const UloRef<QNxSketch3d>& sketch, const std::wstring& shape, const Points& points, double pitch = 0,
                double turns = 0)
      : sketch_(sketch), shape_(shape), points_(points), pitch_(pitch), turns_(turns) {}
  const std::vector<UloRef<QNxGeometry3>>& GetDrawn() const { return drawn_; }

  HWxStringResource GetRequestIdentity() const override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxPoint3> PointAt(const WrgPoint3d& position);  // that of the sketch, or a new one
  template <class Geometry, class... Args>
  void Draw(const Args&... args);

  UloRef<QNxSketch3d> sketch_;
  std::wstring shape_;
  Points points_;
  double pitch_ = 0;
  double turns_ = 0;
  std::vector<UloRef<QNxGeometry3>> drawn_;
};

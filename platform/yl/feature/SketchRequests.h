#pragma once

#include <string>
#include <vector>

#include "wrg/WrgPoint2d.h"
#include "yl/YLxChildRequest.h"

class QNxArc2;
class QNxDiameter2;
class QNxEqualRadius2;
class QNxPart;
class QNxPlanarSketch;
class QNxPlane;
class QNxPoint2;

// Requests that make planar sketches and draw in them. Coordinates are those of the sketch, in centimetres:
//   [{…}#1] RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |;
//   [{…}#1] RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 3 0 3 0 0 |;
//   [{…}#1] RQxCircByCtrReq | Center = DoubleVect 1 1 | Radius = Double 0.5 |;
//   [{…}#1] RQxArcByCtrReq | Center = DoubleVect 0 0 | Start = DoubleVect 2 0 | End = DoubleVect 0 2 |;
//   [{…}#1] RQxPointReq | Position = DoubleVect 1 1 |;
//   [{…}#1] RQxDiameterDimensionReq | Arc = UloRef 12.1 | Diameter = String "bore = 10 mm" |;
//   [{…}#1] RQxEqualRadiusConstraintReq | Arcs = UloRefVect 12.1 13.1 |;

class RQxSketchOnWorkplaneReq : public YLxChildRequest {
  GZX_REQUEST(RQxSketchOnWorkplaneReq, YLxChildRequest, L"RQxSketchOnWorkplaneReq")

 public:
  RQxSketchOnWorkplaneReq() = default;
  RQxSketchOnWorkplaneReq(const UloRef<QNxPart>& part, const UloRef<QNxPlane>& plane) : part_(part), plane_(plane) {}

  const UloRef<QNxPlanarSketch>& GetSketch() const { return sketch_; }

  HWxStringResource GetRequestIdentity() const override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxPart> part_;
  UloRef<QNxPlane> plane_;
  UloRef<QNxPlanarSketch> sketch_;
};

// The last sketch above the end of the part, planar or 3D, that no feature has taken yet; null when there is none.
template <class Sketch>
UloRef<Sketch> LastFreeSketch(GZxSceneDoc* document);

// Works on a sketch. A line that names none means the last sketch of the part that no feature has taken yet.
class SketchRequest : public YLxChildRequest {
 public:
  HWxStringResource GetRequestIdentity() const override { return identity_; }
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;

 protected:
  explicit SketchRequest(std::uint32_t identity, const UloRef<QNxPlanarSketch>& sketch = {})
      : sketch_(sketch), identity_(identity) {}
  void Inputs(YLxLine& line) override;

  UloRef<QNxPlanarSketch> sketch_;

 private:
  std::uint32_t identity_;
};

class DrawRequest : public SketchRequest {
 public:
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  using SketchRequest::SketchRequest;
  // Answers what was made, for later lines to name.
  virtual HWxResult Draw(GZxSceneDoc* document, std::vector<UloRef<UloIDed>>& made) = 0;
};

// Lines from point to point; one that comes back to an earlier point meets it there.
class RQxPolylineReq : public DrawRequest {
  GZX_REQUEST(RQxPolylineReq, YLxChildRequest, L"RQxPolylineReq")

 public:
  RQxPolylineReq();
  RQxPolylineReq(const UloRef<QNxPlanarSketch>& sketch, const std::vector<WrgPoint2d>& points);

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Draw(GZxSceneDoc* document, std::vector<UloRef<UloIDed>>& made) override;

 private:
  std::vector<double> coordinates_;
};

class RQxCircByCtrReq : public DrawRequest {
  GZX_REQUEST(RQxCircByCtrReq, YLxChildRequest, L"RQxCircByCtrReq")

 public:
  RQxCircByCtrReq();
  RQxCircByCtrReq(const UloRef<QNxPlanarSketch>& sketch, std::nullptr_t, const WrgPoint2d& centre,
                  const WrgPoint2d& rim, bool = true, bool = false);
  // About a point that is there already.
  RQxCircByCtrReq(const UloRef<QNxPlanarSketch>& sketch, std::nullptr_t, const UloRef<QNxPoint2>& centre,
                  const WrgPoint2d& rim, bool = true, bool = false);

  const UloRef<QNxArc2>& GetArc() const { return arc_; }

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Draw(GZxSceneDoc* document, std::vector<UloRef<UloIDed>>& made) override;

 private:
  std::vector<double> centre_;
  UloRef<QNxPoint2> centrePoint_;
  double radius_ = 0;
  UloRef<QNxArc2> arc_;
};

// Turns counter-clockwise from start to end. Later lines can name the arc and both ends.
class RQxArcByCtrReq : public DrawRequest {
  GZX_REQUEST(RQxArcByCtrReq, YLxChildRequest, L"RQxArcByCtrReq")

 public:
  RQxArcByCtrReq();
  RQxArcByCtrReq(const UloRef<QNxPlanarSketch>& sketch, const WrgPoint2d& centre, const WrgPoint2d& start,
                 const WrgPoint2d& end);

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Draw(GZxSceneDoc* document, std::vector<UloRef<UloIDed>>& made) override;

 private:
  std::vector<double> centre_, start_, end_;
};

class RQxPointReq : public DrawRequest {
  GZX_REQUEST(RQxPointReq, YLxChildRequest, L"RQxPointReq")

 public:
  RQxPointReq();
  RQxPointReq(const UloRef<QNxPlanarSketch>& sketch, const WrgPoint2d& position);

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Draw(GZxSceneDoc* document, std::vector<UloRef<UloIDed>>& made) override;

 private:
  std::vector<double> position_;
};

// Drives the diameter of a circle by a parameter that is made from the text.
class RQxDiameterDimensionReq : public DrawRequest {
  GZX_REQUEST(RQxDiameterDimensionReq, YLxChildRequest, L"RQxDiameterDimensionReq")

 public:
  RQxDiameterDimensionReq();
  RQxDiameterDimensionReq(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxArc2>& arc, const WrgPoint2d&, bool,
                          std::wstring text);

  const UloRef<QNxDiameter2>& GetConstraint() const { return constraint_; }

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Draw(GZxSceneDoc* document, std::vector<UloRef<UloIDed>>& made) override;

 private:
  UloRef<QNxArc2> arc_;
  std::wstring text_;
  UloRef<QNxDiameter2> constraint_;
};

// The circles and arcs follow the radius of the first.
class RQxEqualRadiusConstraintReq : public DrawRequest {
  GZX_REQUEST(RQxEqualRadiusConstraintReq, YLxChildRequest, L"RQxEqualRadiusConstraintReq")

 public:
  RQxEqualRadiusConstraintReq();
  RQxEqualRadiusConstraintReq(const UloRef<QNxPlanarSketch>& sketch, const std::vector<UloRef<QNxArc2>>& arcs);

  const std::vector<UloRef<QNxEqualRadius2>>& GetConstraints() const { return constraints_; }

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Draw(GZxSceneDoc* document, std::vector<UloRef<UloIDed>>& made) override;

 private:
  std::vector<UloRef<QNxArc2>> arcs_;
  std::vector<UloRef<QNxEqualRadius2>> constraints_;
};

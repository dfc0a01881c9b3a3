#pragma once

#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "yl/YLxChildRequest.h"
#include "zo/entities/GeomId.h"
#include "zo/handles/ZOxENTITY.h"

class QNxPoint2;

// Makes the point at which a loft begins or ends. It follows what was picked for it, and so does a plane that the sides
// touch there:
//   [{…}#1] Loft Point Profile | InputPointType = Int 1 | InputPoint3d = UloRef 12.1 | InputPlaneType = Int 0 |;
class RQxLoftPointProfileReq : public YLxChildRequest {
  GZX_REQUEST(RQxLoftPointProfileReq, GZxChangeRequest, L"Loft Point Profile")

 public:
  // An edge means its middle.
  enum PointMethodType : int { E_None, E_Point, E_Vertex, E_Edge, E_SketchPoint };

  RQxLoftPointProfileReq() : YLxChildRequest(kName, 0x604B627F) {}
  RQxLoftPointProfileReq(const UloRef<QNxPoint3>& point, const UloRef<QNxPart>& part);
  RQxLoftPointProfileReq(const UloRef<QNxPoint2>& point, const UloRef<QNxPart>& part);
  RQxLoftPointProfileReq(const ZOxVERTEX& vertex, const UloRef<QNxPart>& part);
  RQxLoftPointProfileReq(const ZOxEDGE& edge, const UloRef<QNxPart>& part);

  PointMethodType GetInputPointType() const { return pointType_; }
  // Each takes the place of the other; none changes nothing.
  void SetInputTangentFace(const ZOxFACE& face);
  void SetInputTangentWorkplane(const UloRef<QNxPlane>& plane);
  void SetNoInputTangentPlane();

  // The point that was made; null before the run.
  const UloRef<QNxPoint3>& GetProfilePoint() const { return point_; }
  const UloRef<QNxPlane>& GetUserDefinedTangentPlane() const { return plane_; }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  enum EPlaneType : int { E_NoPlane, E_WorkPlane, E_Face };
  // An entity of a body, as it was when it was picked
  struct Picked {
    UloRef<QNxBody> body;
    _GeomId id{};
  };

  Picked Pick(const ZOxENTITY& entity) const;
  HWxResult MakePoint();
  HWxResult MakePlane();

  UloRef<QNxPart> part_;
  PointMethodType pointType_ = E_None;
  UloRef<QNxPoint3> inputPoint_;
  UloRef<QNxPoint2> inputDrawn_;
  Picked inputEntity_;
  EPlaneType planeType_ = E_NoPlane;
  UloRef<QNxPlane> inputPlane_;
  Picked inputFace_;
  UloRef<QNxPoint3> point_;
  UloRef<QNxPlane> plane_;
};

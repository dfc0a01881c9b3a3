#pragma once

#include "qn/sketch/QNxGeometry3.h"
#include "yl/YLxChildRequest.h"
#include "yl/feature/PickList.h"

class QNxFeature;
class QNxPart;

// Makes a direction that follows what was picked for it: along an axis, a straight edge or the axis of a round face, or
// at right angles to a plane or flat face. The feature's request runs it first:
//   [{…}#1] YLxGetVectorReq | Origin Axis = String "Z Axis" | Reversed = Bool true |;
//   [{…}#1] YLxGetVectorReq | Face = ENTITYVect @4,2,2 |;
class YLxGetVectorReq : public YLxChildRequest {
  GZX_REQUEST(YLxGetVectorReq, YLxChildRequest, L"YLxGetVectorReq")

 public:
  YLxGetVectorReq() = default;
  explicit YLxGetVectorReq(const UloRef<QNxPart>& part) : part_(part) {}
  // A request for the direction of what was picked; null for a pick that has none.
  static SmartPtr<YLxGetVectorReq> GetRequestFromSelection(const SmartPtr<GZxSelection>& selection,
                                                           const UloRef<QNxPart>& part, const UloRef<QNxFeature>& = {},
                                                           bool = true);

  void SetAxis(const UloRef<QNxLine3>& axis) { axis_ = axis; }
  void SetPlane(const UloRef<QNxPlane>& plane) { plane_ = plane; }
  void SetReversed(bool reversed) { reversed_ = reversed; }
  // The direction that was made; null before the run, and when that was taken back.
  UloRef<QNxVector3> GetVector() const { return vector_ ? vector_ : UloRef<QNxVector3>(); }
  UloRef<QNxVector3> GetMade() const { return GetVector(); }

  HWxStringResource GetRequestIdentity() const override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  HWxResult Drive(const UloRef<QNxFragment>& fragment) const;

  UloRef<QNxPart> part_;
  UloRef<QNxLine3> axis_;
  UloRef<QNxPlane> plane_;
  PickList face_{zox::EntityKind::Face};
  PickList edge_{zox::EntityKind::Edge};
  bool reversed_ = false;
  UloRef<QNxVector3> vector_;
};

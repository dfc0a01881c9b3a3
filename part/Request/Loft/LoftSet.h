#pragma once

#include <array>
#include <set>
#include <string>
#include <vector>

#include "Request/Loft/LoftPointProfileCreateRequest.h"
#include "gz/GZxSelectionSet.h"
#include "yl/feature/InputModel.h"
#include "yl/feature/WireRequests.h"

class GZxSelectionSetMgr;
class LoftData;
class QNxStateRow;

// Inputs of a loft for one section or rail, as it and its lines keep them: curves, edges or a point, and how the sides
// run there. Weight and angle are expressions.
class LoftSetInputs {
 public:
  void Keys(YLxLine& line);
  void GuideKeys(YLxLine& line);
  void States(FeatureStates& own);
  // Whether the row stands for the same section, so that its parameters stay.
  bool IsThatOf(const QNxStateRow& row) const;

  int TakeOffDirectionFlipped() const { return isFlipped_; }
  void SetFlipTakeOffDirection(int flip) { isFlipped_ = flip != 0; }

  // Curves or edges, or a point and the plane that the sides touch there
  YLX_INPUT(UloRef<QNxWireDriver>, Wires, wires_);
  YLX_INPUT(UloRef<QNxPoint3>, Point, point_);
  YLX_INPUT(UloRef<QNxPlane>, TangentPlane, tangentPlane_);
  YLX_INPUT(int, TangentType, tangentType_) = 0;  // QNxLoftTangentTypeEnum
  YLX_INPUT(std::wstring, WeightName, weightName_);
  YLX_INPUT(std::wstring, WeightValue, weight_);
  YLX_INPUT(std::wstring, AngleName, angleName_);
  YLX_INPUT(std::wstring, AngleValue, angle_);

  void PassTangentType(YLxLine& line, const wchar_t* key, const wchar_t* olderKey);
  void TakeUsualValues();  // unless it has some

  bool isFlipped_ = false;
};

// A curve or edge of a section
struct LoftCurve {
  UloRef<QNxState> drawn;  // null for an edge of a body
  ZOxEDGE edge;            // or the shape of what is drawn
};

// A section or rail as it is picked. A request may be there that makes what the loft takes, before the loft.
class LoftSet : public LoftSetInputs {
 public:
  enum ETakeOffCondition : int { E_Free, E_Direction, E_Tangent, E_Smooth };

  LoftSet(const LoftSet&) = delete;
  LoftSet& operator=(const LoftSet&) = delete;
  virtual ~LoftSet();  // its picks are shown no more

  void SetInputs(const LoftSetInputs& inputs) { static_cast<LoftSetInputs&>(*this) = inputs; }
  virtual LoftSetInputs GetInputs() const = 0;  // with what the request has made
  // The request that has to run before the loft; null when what it would make is there.
  virtual SmartPtr<GZxChangeRequest> GetRequest() const = 0;
  virtual bool HasProfileRequest() const = 0;
  // Nothing is picked for it any more. What is changed may have lost its picks.
  virtual bool IsEmpty(bool creates) const = 0;

  const std::wstring& GetName() const { return name_; }
  void SetName(const std::wstring& name) { name_ = name; }

  // A wire when it is drawn, else edges of bodies
  virtual void GetSectionBody(ZOxBODY& body, std::vector<ZOxEDGE>& edges) const = 0;
  void GetCoedges(std::vector<ZOxCOEDGE>& coedges) const;
  virtual ZOxBODY GetWire() const { return {}; }  // of all that it has; null when that doesn't hang together
  virtual std::vector<LoftCurve> GetCurves() const { return {}; }
  virtual bool IsClosed() const { return false; }
  virtual WrgPoint3d GetRepresentativePoint() const;  // the middle of its box

  // Kept for the command.
  virtual SmartPtr<GZxSelectionSet> GetOwnSelectionSet() const { return ownPicks_; }
  virtual void SetOwnSelectionSet(const SmartPtr<GZxSelectionSet>& picks) { ownPicks_ = picks; }
  virtual std::set<void*> GetItemSet() const { return items_; }
  virtual void SetItemSet(const std::set<void*>& items) { items_ = items; }

  YLX_INPUT(ETakeOffCondition, TakeOffCondition, takeOff_) = E_Free;
  YLX_INPUT(SmartPtr<GZxSelectionSet>, SelectionSet, picks_);
  YLX_INPUT(GZxSelectionSetMgr*, SelSetMgr, shownBy_) = nullptr;

 protected:
  explicit LoftSet(std::uint32_t name);
  bool HasPicks() const { return picks_ && !picks_->IsEmpty(); }

 private:
  std::wstring name_;
  SmartPtr<GZxSelectionSet> ownPicks_{new GZxSelectionSet};
  std::set<void*> items_;
};

// A section or rail of curves or edges
class LoftWireSet : public LoftSet {
 public:
  // The profile of the feature, or the one that a request has made; either takes the place of the other.
  UloRef<QNxProfile> GetProfile2d() const { return UloRef<QNxProfile>(GetInputs().GetWires()); }
  UloRef<QNxProfile3d> GetProfile3d() const { return UloRef<QNxProfile3d>(GetInputs().GetWires()); }
  void SetProfile2d(const UloRef<QNxProfile>& profile) { SetWires(profile); }
  void SetProfile3d(const UloRef<QNxProfile3d>& profile) { SetWires(profile); }
  bool GetIsFrom2dSketch() const;

  LoftSetInputs GetInputs() const override;
  SmartPtr<GZxChangeRequest> GetRequest() const override;
  bool HasProfileRequest() const override { return !!FirstRequest(); }
  bool IsEmpty(bool creates) const override;

  void GetSectionBody(ZOxBODY& body, std::vector<ZOxEDGE>& edges) const override;
  ZOxBODY GetWire() const override;
  std::vector<LoftCurve> GetCurves() const override;
  bool IsClosed() const override;
  UloRef<QNxSketch> GetSketch() const;    // in which it is drawn
  std::vector<ZOxEDGE> GetEdges() const;  // of bodies

 protected:
  // The first one that is there counts.
  enum ESource : std::size_t { E_Flat, E_InSpace, E_OfBody, E_SourceCount };
  using LoftSet::LoftSet;

  template <class Request>
  SmartPtr<Request> RequestAt(ESource source) const {
    return SmartPtr<Request>(requests_[source]);
  }
  void SetRequest(ESource source, const SmartPtr<WireRequest>& request) { requests_[source] = request; }

 private:
  SmartPtr<WireRequest> FirstRequest() const;
  template <class Loop, class Sketch, class Profile>
  std::vector<UloRef<Loop>> Loops() const;

  std::array<SmartPtr<WireRequest>, E_SourceCount> requests_;
};

// Drawn, and closed
class LoftProfileSet final : public LoftWireSet {
 public:
  LoftProfileSet();
  void SetProfileRequest(const SmartPtr<NFxProfileCreateReq>& request) { SetRequest(E_Flat, request); }
  void SetProfile3dRequest(const SmartPtr<RQxProfile3dCreateReq>& request) { SetRequest(E_InSpace, request); }
  bool IsClosed() const override { return true; }
  int IsFaceLoop() const;  // the picked sketch has the border of a face

  YLX_INPUT(SmartPtr<GZxSelection>, SketchSelection, sketch_);
};

// A section that is the border of a face
class LoftLoopSet final : public LoftWireSet {
 public:
  LoftLoopSet();
  void SetFaceLoopRequest(const SmartPtr<RQxFaceLoopProfileRequest>& request) { SetRequest(E_OfBody, request); }
  SmartPtr<RQxFaceLoopProfileRequest> GetFaceLoopRequest() const {
    return RequestAt<RQxFaceLoopProfileRequest>(E_OfBody);
  }
  bool IsClosed() const override { return true; }

  YLX_INPUT(SmartPtr<GZxSelection>, Selection, pick_);
  YLX_INPUT(bool, IsLoftLoopSetOpen, isOpen_) = false;  // kept for the command
};

// Curves or edges that may be open, for surfaces and rails
class LoftOpenSet : public LoftWireSet {
 public:
  void SetProfileFrom2dPathReq(const SmartPtr<RQxProfileFromPathCreateReq>& request) { SetRequest(E_Flat, request); }
  void SetProfileFrom3dPathReq(const SmartPtr<RQxProfileFrom3dPathCreateReq>& request) {
    SetRequest(E_InSpace, request);
  }
  SmartPtr<RQxFaceEdgesProfileRequest> GetFaceEdgesRequest() const {
    return RequestAt<RQxFaceEdgesProfileRequest>(E_OfBody);
  }
  void SetFaceEdgesRequest(const SmartPtr<RQxFaceEdgesProfileRequest>& request) { SetRequest(E_OfBody, request); }

 protected:
  LoftOpenSet();
};

class LoftPathSet final : public LoftOpenSet {
  YLX_INPUT(SmartPtr<GZxSelection>, SketchSelection, pick_);
  YLX_INPUT(bool, IsLoftPathSetOpen, isOpen_) = false;  // kept for the command
};

// A rail, or the line along which the sections stand
class LoftGuideSet final : public LoftOpenSet {
 public:
  SmartPtr<GZxSelectionSet> GetOwnSelectionSet() const override { return new GZxSelectionSet; }
  void SetOwnSelectionSet(const SmartPtr<GZxSelectionSet>&) override {}
  std::set<void*> GetItemSet() const override { return {}; }
  void SetItemSet(const std::set<void*>&) override {}
  WrgPoint3d GetRepresentativePoint() const override { return {}; }

  YLX_INPUT(SmartPtr<GZxSelection>, GuideSelection, pick_);
  YLX_INPUT(bool, IsLoftGuideSetOpen, isOpen_) = false;  // kept for the command
};

// A point, at which the sides may touch a plane
class LoftPointSet final : public LoftSet {
 public:
  LoftPointSet();

  const SmartPtr<RQxLoftPointProfileReq>& GetPointProfileRequest() const { return request_; }
  void SetPointProfileRequest(const SmartPtr<RQxLoftPointProfileReq>& request) { request_ = request; }
  // A new pick gets a request; what another one has made is let go.
  const SmartPtr<GZxSelection>& GetSelection() const { return pick_; }
  void SetSelection(const SmartPtr<GZxSelection>& pick);
  const SmartPtr<GZxSelection>& GetTangentPlaneSelection() const { return planePick_; }
  void SetTangentPlaneSelection(const SmartPtr<GZxSelection>& pick);
  // Picks again what the point and the plane of the feature follow; null when that is gone.
  SmartPtr<GZxSelection> InitializeSelection(const LoftData* data);

  UloRef<QNxPoint3> GetProfilePoint() const { return GetInputs().GetPoint(); }
  void SetProfilePoint(const UloRef<QNxPoint3>& point) { SetPoint(point); }

  LoftSetInputs GetInputs() const override;
  SmartPtr<GZxChangeRequest> GetRequest() const override;
  bool HasProfileRequest() const override { return !!request_; }
  bool IsEmpty(bool) const override { return !request_ && !GetPoint(); }

  void GetSectionBody(ZOxBODY&, std::vector<ZOxEDGE>&) const override {}  // a point has none
  WrgPoint3d GetRepresentativePoint() const override;

 private:
  void SetRequest(const SmartPtr<GZxSelection>& pick);

  SmartPtr<RQxLoftPointProfileReq> request_;
  SmartPtr<GZxSelection> pick_, planePick_;
};

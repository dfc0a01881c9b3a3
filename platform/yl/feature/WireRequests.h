#pragma once

#include <vector>

#include "qn/sketch/QNxOpenProfile.h"
#include "qn/sketch/QNxPath.h"
#include "qn/sketch/QNxProfile.h"
#include "yl/YLxChildRequest.h"
#include "zo/entities/GeomId.h"

// Requests that make a path or a profile for a feature. They run first, and write their lines before its own (see
// Source). They answer their loops before they ran. Loops go by their curves, or by one curve
// of each; a line without any takes what the last sketch has that no feature has taken yet:
//   [{…}#1] RQx2dPathCreateReq | Curves = UloRefVect 12.1 12.2 |;
//   [{…}#1] RQx3dPathCreateReq |;
//   [{…}#1] NFxProfileCreateReq | Sketch = UloRef 12.1 | Loops = UloRefVect 13.1 14.1 |;
//   [{…}#1] RQxFaceEdgesProfileRequest | Edges = ENTITYVect … |;
class WireRequest : public YLxChildRequest {
 public:
  virtual bool IsOk() const = 0;  // there is something to make it of
  // The path or profile that was made; null before the run, after a failure, and when that was taken back.
  UloRef<QNxWireDriver> GetMade() const { return driver_ ? driver_ : UloRef<QNxWireDriver>(); }

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(identity_); }
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  // The message that names the undo step, and the error when there is nothing to make it of.
  WireRequest(std::uint32_t identity, std::uint32_t nothing) : identity_(identity), nothing_(nothing) {}
  virtual HWxResult Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) = 0;

 private:
  std::uint32_t identity_;
  std::uint32_t nothing_;
  UloRef<QNxWireDriver> driver_;
};
using RQxPathCreateReq = WireRequest;

// Takes loops of a sketch.
template <class Loop, class Sketch>
class LoopRequest : public WireRequest {
 public:
  using Loops = std::vector<UloRef<Loop>>;

  ~LoopRequest() override;

  // The loop is the request's from now on.
  void AddLoop(const UloRef<Loop>& loop, int index = 0) { loops_.push_back(loop); }
  const Loops& GetLoops() const { return loops_; }
  // The sketch in which loops are looked for when none are given.
  void SetSketch(const UloRef<Sketch>& sketch) { sketch_ = sketch; }
  UloRef<Sketch> GetSketch() const { return sketch_ || loops_.empty() ? sketch_ : loops_.front()->GetSketch(); }
  bool IsOk() const override;

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;

 protected:
  using Curves = std::vector<UloRef<typename Loop::Curve>>;
  enum ELoops { E_All, E_Closed, E_One };

  explicit LoopRequest(ELoops taken);
  void Inputs(YLxLine& line) override;
  UloRef<QNxFragment> GetFragment() const { return loops_.front()->GetTraversals().front().GetCurve()->GetFragment(); }

 private:
  void ChooseLoops(const Curves& curves);

  Loops loops_;
  UloRef<Sketch> sketch_;
  ELoops taken_;
};

// Makes a path of one row of curves of a planar sketch.
class RQx2dPathCreateReq : public LoopRequest<QNxLoop, QNxPlanarSketch> {
  GZX_REQUEST(RQx2dPathCreateReq, YLxChildRequest, L"RQx2dPathCreateReq")

 public:
  explicit RQx2dPathCreateReq(ELoops taken = E_One) : LoopRequest(taken) {}
  UloRef<QNxPlanarSketch> GetPlanarSketch() const { return GetSketch(); }
  UloRef<QNxPath> GetPath() const { return UloRef<QNxPath>(GetMade()); }

 protected:
  HWxResult Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) override;
};

class RQx3dPathCreateReq : public LoopRequest<QNxLoop3, QNxSketch3d> {
  GZX_REQUEST(RQx3dPathCreateReq, YLxChildRequest, L"RQx3dPathCreateReq")

 public:
  explicit RQx3dPathCreateReq(ELoops taken = E_One) : LoopRequest(taken) {}
  UloRef<QNxPath3> GetPath() const { return UloRef<QNxPath3>(GetMade()); }

 protected:
  HWxResult Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) override;
};

// Makes a profile for surfaces, of curves that may be open.
class RQxProfileFromPathCreateReq : public RQx2dPathCreateReq {
  GZX_REQUEST(RQxProfileFromPathCreateReq, YLxChildRequest, L"RQxProfileFromPathCreateReq")

 public:
  RQxProfileFromPathCreateReq() : RQx2dPathCreateReq(E_All) {}
  UloRef<QNxProfile> GetProfile() const { return UloRef<QNxProfile>(GetMade()); }

 protected:
  HWxResult Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) override;
};

class RQxProfileFrom3dPathCreateReq : public RQx3dPathCreateReq {
  GZX_REQUEST(RQxProfileFrom3dPathCreateReq, YLxChildRequest, L"RQxProfileFrom3dPathCreateReq")

 public:
  RQxProfileFrom3dPathCreateReq() : RQx3dPathCreateReq(E_All) {}
  UloRef<QNxProfile3d> GetProfile() const { return UloRef<QNxProfile3d>(GetMade()); }

 protected:
  HWxResult Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) override;
};

// Makes the open profile that a rib grows from. All is set before the request runs.
class RQxOpenProfileFromPathCreateReq : public RQx2dPathCreateReq {
  GZX_REQUEST(RQxOpenProfileFromPathCreateReq, YLxChildRequest, L"RQxOpenProfileFromPathCreateReq")

 public:
  RQxOpenProfileFromPathCreateReq() : RQx2dPathCreateReq(E_All) {}
  UloRef<QNxOpenProfile> GetProfile() const { return UloRef<QNxOpenProfile>(GetMade()); }
  void SetProfileDepth(const std::wstring& text) { depth_ = text; }
  void SetProfileDepthReal(const UloRef<QNxReal>& depth) { rib_.depth = depth; }  // changed instead of making one
  void SetExtent(int termination) { rib_.termination = termination; }             // QNxTerminationEnum
  void SetExtendProfile(bool extend) { rib_.extend = extend; }
  void SetReverse(bool reverse) { rib_.reverse = reverse; }

 protected:
  void Inputs(YLxLine& line) override;
  HWxResult Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) override;

 private:
  std::wstring depth_;
  QNxOpenProfile::Rib rib_;
};

// Makes a profile of closed loops.
class NFxProfileCreateReq : public LoopRequest<QNxLoop, QNxPlanarSketch> {
  GZX_REQUEST(NFxProfileCreateReq, YLxChildRequest, L"NFxProfileCreateReq")

 public:
  NFxProfileCreateReq();
  UloRef<QNxProfile> GetProfile() const { return UloRef<QNxProfile>(GetMade()); }

 protected:
  HWxResult Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) override;
};

class RQxProfile3dCreateReq : public LoopRequest<QNxLoop3, QNxSketch3d> {
  GZX_REQUEST(RQxProfile3dCreateReq, YLxChildRequest, L"RQxProfile3dCreateReq")

 public:
  RQxProfile3dCreateReq();
  void SetSketch3d(const UloRef<QNxSketch3d>& sketch) { SetSketch(sketch); }
  UloRef<QNxSketch3d> GetSketch3d() const { return GetSketch(); }
  void AddLoop3(const UloRef<QNxLoop3>& loop) { AddLoop(loop); }
  UloRef<QNxProfile3d> GetProfile3d() const { return UloRef<QNxProfile3d>(GetMade()); }

 protected:
  HWxResult Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) override;
};

// Profiles of what bodies have. The line names it as it was when the request was made.
class EntityProfileRequest : public WireRequest {
 public:
  bool IsOk() const override { return !ids_.empty(); }
  UloRef<QNxProfile3d> GetProfile3d() const { return UloRef<QNxProfile3d>(GetMade()); }

 protected:
  EntityProfileRequest(const wchar_t* key, zox::EntityKind kind);
  void SetEntities(const std::vector<ZOxENTITY>& entities);
  const std::vector<ZOxENTITY>& GetEntities() const { return entities_; }
  void Inputs(YLxLine& line) override { line(key_, ids_); }
  HWxResult Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) override;

 private:
  const wchar_t* key_;
  zox::EntityKind kind_;
  std::vector<ZOxENTITY> entities_;
  std::vector<_GeomId> ids_;
};

class RQxFaceLoopProfileRequest : public EntityProfileRequest {
  GZX_REQUEST(RQxFaceLoopProfileRequest, YLxChildRequest, L"RQxFaceLoopProfileRequest")

 public:
  RQxFaceLoopProfileRequest();
  explicit RQxFaceLoopProfileRequest(const ZOxLOOP& loop);
  ZOxLOOP GetLoop() const { return GetEntities().empty() ? ZOxLOOP() : ZOxLOOP(GetEntities().front()); }
};

class RQxFaceEdgesProfileRequest : public EntityProfileRequest {
  GZX_REQUEST(RQxFaceEdgesProfileRequest, YLxChildRequest, L"RQxFaceEdgesProfileRequest")

 public:
  RQxFaceEdgesProfileRequest();
  RQxFaceEdgesProfileRequest(const std::vector<UloRef<QNxBody>>& bodies, const std::vector<ZOxEDGE>& edges, int = 0,
                             int = 0);
  std::vector<ZOxEDGE> GetEdges() const;
};

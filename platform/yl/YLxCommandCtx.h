#pragma once

#include "ulo/UloRef.h"
#include "yl/YLxChildRequest.h"
#include "zo/handles/ZOxENTITY.h"

class GZxSceneDoc;
class QNxBaseSolidCollector;
class QNxFeature;
class QNxImportFileObjectCollector;
class QNxNode;
class QNxOccurrencePath;
class QNxPart;
class QNxPlanarSketch;
class QNxRigidSetInstance2;
class QNxSketch3d;
class TQxScenePath;

// State of one edit mode of a document. It is made once and stays as long as the document: entering the mode attaches
// it, leaving detaches it.
class YLxCommandCtx {
 public:
  explicit YLxCommandCtx(GZxSceneDoc* document) : document_(document) {}
  YLxCommandCtx(const YLxCommandCtx&) = default;
  YLxCommandCtx& operator=(const YLxCommandCtx&) = default;
  virtual ~YLxCommandCtx() = default;

  virtual bool IsEnabled() const { return false; }
  // Ends the mode; with `hide` what was edited is hidden.
  virtual bool Detach(bool hide) { return false; }
  virtual UloRef<QNxPart> GetPart() const { return {}; }
  virtual UloRef<QNxFeature> GetFeature() const { return {}; }
  virtual UloRef<QNxBaseSolidCollector> GetBaseSolidCollector() const { return {}; }
  virtual UloRef<QNxImportFileObjectCollector> GetIFOCollector() const { return {}; }
  virtual ZOxBODY GetDCBody() const { return {}; }

  virtual UloRef<QNxPlanarSketch> GetSketch() const { return {}; }
  virtual UloRef<QNxSketch3d> GetSketch3d() const { return {}; }
  UloRef<QNxPlanarSketch> GetEditTargetSketch() const { return GetSketch(); }
  UloRef<QNxRigidSetInstance2> GetRigidSetInst() const { return {}; }  // no sketch block is edited here

  GZxSceneDoc* GetDocument() const { return document_; }

 private:
  GZxSceneDoc* document_;
};

// A mode that was never entered has no context.
inline bool IsOn(const YLxCommandCtx* mode) { return mode && mode->IsEnabled(); }

// The context of a mode that edits one object of a part.
class YLxTargetCtx : public YLxCommandCtx {
 public:
  using YLxCommandCtx::YLxCommandCtx;

  bool Attach(const UloRef<QNxPart>& part, const UloRef<QNxNode>& target);
  const UloRef<QNxNode>& GetTarget() const { return target_; }

  bool IsEnabled() const override { return attached_; }
  // Ends the mode; true also when nothing was attached.
  bool Detach(bool hide) override;
  UloRef<QNxPart> GetPart() const override;
  UloRef<QNxFeature> GetFeature() const override;

  // The part shows an earlier state meanwhile.
  bool IsRolledBack() const { return rolledBack_; }
  void SetRolledBack(bool rolledBack) { rolledBack_ = attached_ && rolledBack; }
  // Makes the mode refuse to end.
  void SetCanLeave(bool canLeave) { canLeave_ = canLeave; }

 private:
  UloRef<QNxPart> part_;
  UloRef<QNxNode> target_;
  bool attached_ = false;
  bool rolledBack_ = false;
  bool canLeave_ = true;
};

// Editing a 2D sketch
class NFxCommandCtx : public YLxTargetCtx {
 public:
  using YLxTargetCtx::YLxTargetCtx;

  bool Attach(const UloRef<QNxPart>& part, const QNxOccurrencePath& occurrence, const UloRef<QNxPlanarSketch>& sketch,
              const TQxScenePath* path, bool);
  UloRef<QNxPlanarSketch> GetSketch() const override;
  bool DetachRSInstance(bool) { return true; }  // ends the editing of a sketch block, which only a host begins

  bool flags[4] = {};  // of the client's sketch commands
};

// Editing a 3D sketch
class H4xCommandCtx : public YLxTargetCtx {
 public:
  using YLxTargetCtx::YLxTargetCtx;

  bool Attach(const UloRef<QNxPart>& part, const QNxOccurrencePath& occurrence, const UloRef<QNxSketch3d>& sketch,
              const TQxScenePath* path, bool);
  UloRef<QNxSketch3d> GetSketch3d() const override;
};

class EVxConstructionEnvCtx : public YLxTargetCtx {
 public:
  using YLxTargetCtx::YLxTargetCtx;
};

class NZxTSplineCtx : public YLxTargetCtx {
 public:
  NZxTSplineCtx(GZxSceneDoc* document, GZxSceneDoc* active) : YLxTargetCtx(document), active_(active) {}
  UloRef<QNxFeature> GetBaseFeature() const { return GetFeature(); }
  GZxSceneDoc* GetActiveDocument() const { return active_; }

 private:
  GZxSceneDoc* active_;
};

class JUx3DPrintCtx : public YLxTargetCtx {
 public:
  using YLxTargetCtx::YLxTargetCtx;
};

// The requests that leave an edit mode of the document they run on. They succeed also when it is not on.
class YLxLeaveModeReq : public YLxChildRequest {
  AFX_RUNTIME_CLASS(YLxLeaveModeReq, YLxChildRequest)

 public:
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  YLxLeaveModeReq() = default;
  virtual YLxCommandCtx* Context(GZxSceneDoc* document) const { return nullptr; }
};

#define YLX_LEAVE_MODE_REQUESTS(Row)                                                                     \
  Row(NFxSketchDetachReq, GetCommandCtx) Row(H4xDetachSketch3dReq, GetCommandCtx3d)                      \
      Row(EVxEndConstructionEnvRequest, GetConstructionEnvCtx) Row(NZxExitTSplineRequest, GetTSplineCtx) \
          Row(JUx3DPrintEnvExitReq, Get3DPrintCtx)

#define YLX_DECLARE(Class, Getter)                                \
  class Class : public YLxLeaveModeReq {                          \
    GZX_REQUEST(Class, YLxLeaveModeReq, L## #Class)               \
                                                                  \
   public:                                                        \
    Class() = default;                                            \
    explicit Class(const UloRef<QNxPart>& part) {}                \
                                                                  \
   protected:                                                     \
    YLxCommandCtx* Context(GZxSceneDoc* document) const override; \
  };
YLX_LEAVE_MODE_REQUESTS(YLX_DECLARE)
#undef YLX_DECLARE

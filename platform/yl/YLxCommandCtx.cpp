#include "yl/YLxCommandCtx.h"

#include "gz/GZxSceneDoc.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/browser/YLxDesignViewUtil.h"

namespace {
constexpr HWxSource Fail{"yl\\YLxCommandCtx"};
}

bool YLxTargetCtx::Attach(const UloRef<QNxPart>& part, const UloRef<QNxNode>& target) {
  part_ = part;
  target_ = target;
  attached_ = true;
  rolledBack_ = false;
  return true;
}

bool YLxTargetCtx::Detach(bool hide) {
  if (attached_ && !canLeave_) return false;
  if (hide) YLxDesignViewUtil::SetEntityVisible(target_, false, YLxDesignViewUtil::E_AllViews);
  part_ = {};
  target_ = {};
  attached_ = rolledBack_ = false;
  return true;
}

UloRef<QNxPart> YLxTargetCtx::GetPart() const { return part_; }
UloRef<QNxFeature> YLxTargetCtx::GetFeature() const { return UloRef<QNxFeature>(target_); }

bool NFxCommandCtx::Attach(const UloRef<QNxPart>& part, const QNxOccurrencePath&, const UloRef<QNxPlanarSketch>& sketch,
                           const TQxScenePath*, bool) {
  return YLxTargetCtx::Attach(part, sketch);
}
UloRef<QNxPlanarSketch> NFxCommandCtx::GetSketch() const { return UloRef<QNxPlanarSketch>(GetTarget()); }

bool H4xCommandCtx::Attach(const UloRef<QNxPart>& part, const QNxOccurrencePath&, const UloRef<QNxSketch3d>& sketch,
                           const TQxScenePath*, bool) {
  return YLxTargetCtx::Attach(part, sketch);
}
UloRef<QNxSketch3d> H4xCommandCtx::GetSketch3d() const { return UloRef<QNxSketch3d>(GetTarget()); }

HWxResult YLxLeaveModeReq::_Execute(GZxSceneDoc* document) {
  YLxCommandCtx* context = Context(document);
  if (IsOn(context) && !context->Detach(false)) return Fail(0xE04BF201, 101);
  return {};
}

#define YLX_DEFINE(Class, Getter) \
  YLxCommandCtx* Class::Context(GZxSceneDoc* document) const { return document->Getter(false); }
YLX_LEAVE_MODE_REQUESTS(YLX_DEFINE)
#undef YLX_DEFINE

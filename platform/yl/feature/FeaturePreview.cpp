/*
 * Finds the bodies that a request would make or change, without keeping its effect. PreviewBodies
 * wraps the request in another one, which notes the shape of each body, runs the request, collects
 * the shapes that differ and then fails, so that the document undoes everything.
 */
#include "yl/feature/FeaturePreview.h"

#include <map>

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxFormInWork.h"
#include "zo/body/KernelCall.h"
#include "zo/entities/Bodies.h"

namespace {
constexpr HWxSource Fail{"yl\\FeaturePreview"};

// It always fails, for then its transaction is undone.
class PreviewRequest final : public GZxChangeRequest {
 public:
  PreviewRequest(const UloRef<QNxPart>& part, const SmartPtr<GZxChangeRequest>& request)
      : part_(part), request_(request) {
    SetExecutingForPreview(true);
  }

  HWxResult CheckInputs(GZxSceneDoc* document) override { return request_->CheckInputs(document); }
  HWxResult ValidateInputs(GZxSceneDoc* document) override { return request_->ValidateInputs(document); }
  HWxResult _Execute(GZxSceneDoc* document) override {
    part_ = QNxFormInWork::Choose(part_);
    std::map<UloRef<QNxBody>, zox::TopologyPtr> before;
    for (const UloRef<QNxBody>& body : part_->GetBodies()) before[body] = body->Present();
    // Only this step of the request runs, so what it does in _PreExecute and _PostExecute stays
    // out of the preview.
    HWX_TRY(request_->_Execute(document));
    for (const UloRef<QNxBody>& body : part_->GetBodies()) {
      const zox::TopologyPtr shape = body->Present();
      // A body that the request made is not in the map, so before[body] is null and its shape
      // counts as changed.
      if (shape && shape != before[body]) bodies.push_back(zox::make_body(shape));
    }
    isDone = true;
    return Fail(zox::E_NoEffect, 36);
  }

  std::vector<ZOxBODY> bodies;
  bool isDone = false;

 private:
  UloRef<QNxPart> part_;
  SmartPtr<GZxChangeRequest> request_;
};
}  // namespace

HWxResult PreviewBodies(const UloRef<QNxPart>& part, const SmartPtr<GZxChangeRequest>& request,
                        std::vector<ZOxBODY>& bodies) {
  bodies.clear();
  GZxSceneDoc* document = part ? SVxDocUtil::DocumentOf(Ulo::DatabaseOf(part)) : nullptr;
  if (!document || !request) return Fail(zox::E_BadInput, 52);
  const HWxResultSuspendUserMessages quiet;
  const SmartPtr<PreviewRequest> preview = new PreviewRequest(part, request);
  HWxResult result = document->ProcessChangeRequest(preview);
  // The result is a failure either way; isDone tells the intended one, which is dropped, from a
  // real one.
  if (!preview->isDone) return result;
  bodies = std::move(preview->bodies);
  return {};
}

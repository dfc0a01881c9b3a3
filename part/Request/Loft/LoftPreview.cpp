/*
 * Computes the body that shows how a loft would look. ComputePreviewBody checks that the inputs
 * suffice, has FindLoft run the create or edit request for a preview and take the computed form
 * out of it, and then makes the topology from that form. The form stays in loft_, so that an area
 * graph loft can follow its guide again without another run.
 */
#include "Request/Loft/LoftRequest.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/compute/LoftForm.h"
#include "yl/feature/FeaturePreview.h"
#include "zo/entities/Bodies.h"

namespace {
// Makes or changes the loft, and keeps what that is computed from. All else is taken back.
template <class Request>
class LoftFormRequest final : public Request {
 public:
  using Request::Request;
  HWxResult _Execute(GZxSceneDoc* document) override {
    HWX_TRY(Request::_Execute(document));
    return GetLoftForm(this->GetFeature(), form);
  }
  zox::LoftForm form;
};
}  // namespace

// Finds the loft alone; what the bodies of the part have to do with it doesn't matter yet.
bool LoftData::FindLoft() {
  const auto run = [this](const auto& request) {
    std::vector<ZOxBODY> bodies;
    if (!PreviewBodies(GetContainingPart(), request, bodies).IsOk()) return false;
    loft_ = std::make_unique<zox::LoftForm>(std::move(request->form));
    isLoftOld_ = false;
    return true;
  };
  if (GetFeature()) return run(SmartPtr(new LoftFormRequest<RQxLoftEditRequest>(this, GetFeature())));
  // The picked operation would bring other bodies into it, so a base or surface one stands in
  // during the run. It is put back whether or not the run worked.
  const int operation = std::exchange(operation_, isSurface_ ? QNxOperationEnum::E_Surface : QNxOperationEnum::E_Base);
  const bool isMade = run(SmartPtr(new LoftFormRequest<RQxLoftCreateRequest>(this)));
  operation_ = operation;
  return isMade;
}

bool LoftData::ComputePreviewBody(UloSegment* segment, ZOxBODY& body) {
  const HWxResultSuspendUserMessages quiet;
  const auto canBeMade = [](const auto& section) { return section->HasProfileRequest(); };
  if (Sections().size() < 2 || !std::ranges::all_of(Sections(), canBeMade)) return false;
  if (type_ != E_Rails && !centreLine_) return false;
  // Lofts of other kinds are found anew each time.
  const bool isKnown = IsAreaGraphLoft() && loft_ && !recomputes_ && !isLoftOld_;
  if (!isKnown && !FindLoft()) return false;
  if (IsAreaGraphLoft() && !GetLoftAreaGraphGuide()->Follow(*loft_)) return false;
  zox::TopologyPtr made;
  if (!zox::Loft(0, *loft_, made).IsOk()) return false;
  body = zox::make_body(made, zox::PartitionOfUloSegmented(segment));
  return true;
}

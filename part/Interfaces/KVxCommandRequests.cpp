/*
 * Turns a command GUID, a purpose and an input model into the change request to run. A constant
 * table gives each command up to three makers, and the lookup walks it from the top. The class of
 * the input model takes part in the choice: a maker casts it to the data class it expects and
 * gives null on a mismatch, so the search moves on to the next row. That is how several pattern
 * rows can share one command GUID.
 */
#include "Interfaces/KVxCommandRequests.h"

#include "Request/Bend/BendRequest.h"
#include "Request/Edges/EdgeRequests.h"
#include "Request/FeatureData.h"
#include "Request/Hole/HoleRequest.h"
#include "Request/PushFace/PushFaceRequest.h"
#include "Request/Sweep/SweepRequest.h"
#include "hwx/HWxGuidForIFx.h"
#include "yl/feature/CircularPatternRequest.h"
#include "yl/feature/ExtrudeRequest.h"
#include "yl/feature/MirrorPatternRequest.h"
#include "yl/feature/RectPatternRequest.h"
#include "yl/feature/RevolveRequest.h"
#include "yl/feature/SketchPatternRequest.h"

namespace {

// Gives null for null data as well as for data of another class, which the lookup takes as "try
// the next row".
template <class Request, class Data>
SmartPtr<GZxChangeRequest> New(FeatureData* data) {
  auto* own = dynamic_cast<Data*>(data);
  return own ? new Request(own) : nullptr;
}

// For requests that also need the feature of the data. The call through `data` comes after the
// cast has succeeded, so `data` is not null there.
template <class Request, class Data>
SmartPtr<GZxChangeRequest> NewOnFeature(FeatureData* data) {
  auto* own = dynamic_cast<Data*>(data);
  return own ? new Request(own, data->GetFeature()) : nullptr;
}

// A family of features adds its row. Of several for one command the first counts that knows the input model.
constexpr KVxCommandRequests rows[] = {
    {&HWxGuidForIFxExtrudeCmd, &New<RQxExtrudeCreateRequest, ExtrudeData>, nullptr, nullptr},
    {&HWxGuidForIFxRevolveCmd, &New<RQxRevolveCreateRequest, RevolveData>, nullptr, nullptr},
    {&HWxGuidForIFxHoleCmd, &New<KVxHoleCreateRequest, HoleData>, nullptr, nullptr},
    {&HWxGuidForIFxSweepCmd, &New<RQxSweepCreateReq, SweepData>, nullptr, nullptr},
    {&HWxGuidForIFxChamferCmd, &New<RQxChamferCreateRequest, ChamferData>,
     &NewOnFeature<RQxChamferEditRequest, ChamferData>, nullptr},
    {&HWxGuidForIFxFilletCmd, &New<RQxFilletCreateRequest, FilletData>, &NewOnFeature<RQxFilletEditRequest, FilletData>,
     nullptr},
    {&HWxGuidForIFxPushFaceCmd, &New<KVxPushFaceCreateReq, MoveFaceData>,
     &NewOnFeature<KVxPushFaceEditReq, MoveFaceData>, nullptr},
    {&HWxGuidForIFxBendCmd, &New<RQxBendCreateRequest, JUxBendData>, &New<RQxBendEditRequest, JUxBendData>, nullptr},
    {&HWxGuidForIFxPatternCmd, &New<RQxPartCircularPatternCreateRequest, KVxCircularPatternData>,
     &NewOnFeature<RQxPartCircularPatternEditRequest, KVxCircularPatternData>,
     &NewOnFeature<RQxPartCircularPatternReadDataRequest, KVxCircularPatternData>},
    {&HWxGuidForIFxPatternCmd, &New<RQxPartRectPatternCreateRequest, KVxRectPatternData>,
     &NewOnFeature<RQxPartRectPatternEditRequest, KVxRectPatternData>,
     &NewOnFeature<RQxPartRectPatternReadDataRequest, KVxRectPatternData>},
    {&HWxGuidForIFxPatternCmd, &New<RQxPartMirrorPatternCreateRequest, MirrorPatternData>,
     &NewOnFeature<RQxPartMirrorPatternEditRequest, MirrorPatternData>,
     &NewOnFeature<RQxPartMirrorPatternReadDataRequest, MirrorPatternData>},
    {&HWxGuidForIFxPatternCmd, &New<RQxPartSketchDrivenPatternCreateRequest, SketchDrivenPatternData>,
     &NewOnFeature<RQxPartSketchDrivenPatternEditRequest, SketchDrivenPatternData>,
     &NewOnFeature<RQxPartSketchDrivenPatternReadDataRequest, SketchDrivenPatternData>},
};

}  // namespace

// `purpose` is a pointer to one of the members `create`, `edit` or `read`, so one loop serves all
// three. With `edit` for the hole command the row matches but holds null there, and the result is
// empty.
KVxCommandRequests::Request KVxCommandRequests::Make(const HWxGUID& command, Maker KVxCommandRequests::*purpose,
                                                     FeatureData* data) {
  for (const KVxCommandRequests& row : rows) {
    const Maker maker = row.command() == command ? row.*purpose : nullptr;
    // A null maker or a null request doesn't end the search. A model that casts only to
    // MirrorPatternData fails in the first two pattern rows and is taken by the third.
    if (Request request = maker ? maker(data) : nullptr) return request;
  }
  return {};
}

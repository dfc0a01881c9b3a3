/*
 * Makes the profile of a rib before its preview and leaves it in the preview packet. _Execute
 * checks that it has the right kinds of packet and request; MakeProfile then passes the wall from
 * the packet to the request, runs it, computes the profile and stores the result.
 */
#include "Request/Rib/RibPreviewRequest.h"

#include "Request/Rib/RibData.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/feature/QNxRibPreviewPacket.h"

namespace {
constexpr HWxSource Fail{"Request\\RibPreviewRequest"};
constexpr uint32_t kCannotCreate = 0xE04B5E02, kNoProfile = 0x200402F1;
}  // namespace

HWxResult RQxRibPrePreviewRequest::_Execute(GZxSceneDoc* document) {
  (void)YLxFeaturePrePreviewRequest::_Execute(document);
  auto* packet = dynamic_cast<QNxRibPreviewPacket*>(GetPacket());
  const SmartPtr<RQxOpenProfileFromPathCreateReq> request =
      dynamic_cast<RQxOpenProfileFromPathCreateReq*>(profileRequest_);
  if (!packet || !request) return Fail(kNoProfile, 96);
  // A request that is not ok gives no failure, but the packet gets no profile either.
  return request->IsOk() ? MakeProfile(document, *packet, *request) : HWxResult();
}

HWxResult RQxRibPrePreviewRequest::MakeProfile(GZxSceneDoc* document, QNxRibPreviewPacket& packet,
                                               RQxOpenProfileFromPathCreateReq& request) const {
  UloRef<QNxBody> target = packet.GetSelectedBody();
  if (!target) target = RibData::FindTargetBody(request.GetPlanarSketch());
  if (!target) return Fail(kCannotCreate, 121);
  request.SetProfileDepth(packet.GetProfileDepth());
  request.SetExtent(packet.GetExtentCode());
  request.SetExtendProfile(packet.GetExtendProfile());
  request.SetReverse(packet.GetDirectionFlipped());
  // The values above have to be set by now, because this builds the profile from them.
  HWX_TRY(request.Execute(document));

  const UloRef<QNxOpenProfile> profile = request.GetProfile();
  QNxComputeContext context;
  HWX_TRY(profile->Compute(&context));
  const UloRef<QNxPlanarSketch> sketch = profile->GetPlanarSketch();
  packet.SetProfile(profile);
  packet.SetSketchNormal(sketch->GetNormal()->GetVector());
  packet.SetPlanarSketch(sketch);
  // This may be the body found above rather than a chosen one. RibData leaves it in place when it
  // has no body of its own.
  packet.SetBlankBody(target);
  profile->SetOwningRibFeature(GetFeature());
  return {};
}

#pragma once

#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxTemplate.h"
#include "yl/feature/YLxFeaturePrePreviewRequest.h"

class RQxOpenProfileFromPathCreateReq;
class QNxRibPreviewPacket;

// Makes the profile of a rib for its preview, from which the packet then computes the body. Run it in a transaction
// that is taken back when the preview ends.
class RQxRibPrePreviewRequest final : public YLxFeaturePrePreviewRequest {
  GZX_REQUEST(RQxRibPrePreviewRequest, YLxFeaturePrePreviewRequest, L"Build data to preview Rib Feature")

 public:
  RQxRibPrePreviewRequest() = default;
  RQxRibPrePreviewRequest(const UloRef<QNxFeature>& feature, const UloRef<KVxPartNode>& partNode,
                          QNxFeaturePreviewPacketBase* packet, GZxChangeRequest* profileRequest)
      : YLxFeaturePrePreviewRequest(feature, partNode, packet), profileRequest_(profileRequest) {}
  RQxRibPrePreviewRequest(const UloRef<QNxTemplate>& featureTemplate, const UloRef<QNxFragment>& fragment,
                          QNxFeaturePreviewPacketBase* packet, GZxChangeRequest* profileRequest)
      : YLxFeaturePrePreviewRequest(featureTemplate, fragment, packet), profileRequest_(profileRequest) {}

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B5D4F); }
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  HWxResult MakeProfile(GZxSceneDoc* document, QNxRibPreviewPacket& packet,
                        RQxOpenProfileFromPathCreateReq& request) const;

  GZxChangeRequest* profileRequest_ = nullptr;
};

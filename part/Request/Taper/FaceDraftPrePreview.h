/*
 * Extends the general feature pre-preview, which starts from a feature or from a template, by a
 * step for parting lines. The draft data comes through SetDraftData and not through a constructor,
 * so that call has to be made before the request runs.
 */
#pragma once

#include "Request/Taper/FaceDraftData.h"
#include "yl/feature/YLxFeaturePrePreviewRequest.h"

// Puts the wires of a parting line into the packet of a preview. Other drafts need nothing of the kind.
class RQxFaceDraftPrePreviewRequest final : public YLxFeaturePrePreviewRequest {
  GZX_REQUEST(RQxFaceDraftPrePreviewRequest, YLxFeaturePrePreviewRequest, L"Build data to preview Face Draft Feature")

 public:
  RQxFaceDraftPrePreviewRequest() = default;
  RQxFaceDraftPrePreviewRequest(const UloRef<QNxFeature>& feature, const UloRef<KVxPartNode>& partNode,
                                QNxFeaturePreviewPacketBase* packet)
      : YLxFeaturePrePreviewRequest(feature, partNode, packet) {}
  RQxFaceDraftPrePreviewRequest(const UloRef<QNxTemplate>& made, const UloRef<QNxFragment>& fragment,
                                QNxFeaturePreviewPacketBase* packet)
      : YLxFeaturePrePreviewRequest(made, fragment, packet) {}

  void SetDraftData(FaceDraftData* data) { data_ = data; }
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B626A); }
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  HWxResult TakePartingLine(GZxSceneDoc* document, UloRef<QNxWireDriver>& line);

  // Not owned, so it must outlive the request's execution. While it is null, _Execute does no more
  // than the base.
  FaceDraftData* data_ = nullptr;
};

#pragma once

#include "gz/GZxChangeRequest.h"
#include "ulo/UloRef.h"

class KVxPartNode;
class QNxFeature;
class QNxFeaturePreviewPacketBase;
class QNxFragment;
class QNxTemplate;

// Fills a preview packet while the dialog of a feature is open: of a feature that is edited, or of a template for one
// that will be made.
class YLxFeaturePrePreviewRequest : public GZxChangeRequest {
  AFX_RUNTIME_CLASS(YLxFeaturePrePreviewRequest, GZxChangeRequest)

 public:
  const UloRef<QNxFeature>& GetFeature() const { return feature_; }
  const UloRef<KVxPartNode>& GetPartNode() const { return partNode_; }
  const UloRef<QNxTemplate>& GetTemplate() const { return template_; }
  const UloRef<QNxFragment>& GetFragment() const { return fragment_; }
  QNxFeaturePreviewPacketBase* GetPacket() const { return packet_; }

 protected:
  YLxFeaturePrePreviewRequest() = default;
  YLxFeaturePrePreviewRequest(const UloRef<QNxFeature>& feature, const UloRef<KVxPartNode>& partNode,
                              QNxFeaturePreviewPacketBase* packet)
      : feature_(feature), partNode_(partNode), packet_(packet) {}
  YLxFeaturePrePreviewRequest(const UloRef<QNxTemplate>& made, const UloRef<QNxFragment>& fragment,
                              QNxFeaturePreviewPacketBase* packet)
      : template_(made), fragment_(fragment), packet_(packet) {}

 private:
  UloRef<QNxFeature> feature_;
  UloRef<KVxPartNode> partNode_;
  UloRef<QNxTemplate> template_;
  UloRef<QNxFragment> fragment_;
  QNxFeaturePreviewPacketBase* packet_ = nullptr;
};

#include "Main/KVxPartRepresentation.h"

#include "Main/KVxPartDoc.h"
#include "Main/KVxPartRepresentationMgr.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/SVxDocUtil.h"
#include "qn/QNxPart.h"
#include "tq/KVxPartNode.h"
#include "zo/ZOxBrepComponent.h"

ULO_REGISTER(KVxPartRepresentation)
ULO_REGISTER(KVxPartPartRepresentation)

KVxPartRepresentation::KVxPartRepresentation(
    const HWxGUID& guid, const UloRef<QNxPart>& part, const UloRef<ZOxBrepComponent>& brepComponent,
    const UloRef<KVxPartNode>& partNode, const UloRef<UloKernelEntityContainer>& entityContainer,
    const UloRef<KVxEntryManager>& entryManager, const UloRef<GZxDesignViewManager>& designViewMgr,
    const HWxGUID& brepSegment, const HWxGUID& graphicsSegment, const UloRef<KVxPartRepresentationMgr>& owner)
    : guid_(guid),
      part_(part),
      brepComponent_(brepComponent),
      entityContainer_(entityContainer),
      entryManager_(entryManager),
      brepSegment_(brepSegment),
      graphicsSegment_(graphicsSegment),
      owner_(owner),
      designViewMgr_(designViewMgr) {
  if (partNode) SetPartNode(partNode);
  if (designViewMgr_.Get().IsNull()) {
    KVxPartDoc* document = GetDocument();
    UloSegment* segment = document ? document->GetDesignViewSegment() : nullptr;
    designViewMgr_ = UloRef<GZxDesignViewManager>(Ulo::New<GZxDesignViewManager>(segment));
  }
}

void KVxPartRepresentation::SetPartNode(const UloRef<KVxPartNode>& node) {
  partNode_ = node;
  if (*sceneRoot_ || !node) return;
  sceneRoot_ = UloRef<TQxGroupNode>(Ulo::New<TQxGroupNode>(Ulo::SegmentOf(node)));
  sceneRoot_->AddChild(node);
}

KVxPartDoc* KVxPartRepresentation::GetDocument() const {
  return dynamic_cast<KVxPartDoc*>(SVxDocUtil::DocumentOf(owner_.Get()));
}

UloSegment* KVxPartPartRepresentation::GetBrepSegment() const {
  KVxPartDoc* document = GetDocument();
  return document ? document->GetPrimaryBREPSegment() : nullptr;
}
UloSegment* KVxPartPartRepresentation::GetGraphicsSegment() const {
  KVxPartDoc* document = GetDocument();
  return document ? document->GetPrimaryGraphicsSegment() : nullptr;
}

/*
 * Helpers that the client feature requests share: finding the interface and the component,
 * comparing documents, and judging what a feature may depend on. Missing objects mostly come back
 * as null, so it is the requests that turn them into errors.
 */
#include "Request/ClientFeature/ClientFeatureRequest.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/dy/DYxBaseFlange.h"
#include "others/ifx/IFxClientFeature.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxComponent.h"
#include "qn/units/QNxReal.h"
#include "ulo/IFxInterfaceSet.h"

IFxClientFeature* ClientFeatureRequest::Api() const {
  // Both a missing feature and a missing interface set end in null, so callers have to check the
  // result.
  IFxInterfaceSet* interfaces = feature_ ? Ulo::InterfaceSet(feature_) : nullptr;
  return interfaces ? interfaces->Find<IFxClientFeature>(HWxGuidForIFxClientFeature()) : nullptr;
}

UloRef<QNxComponent> ClientFeatureRequest::ComponentOf(GZxSceneDoc* document) {
  return UloRef<QNxComponent>(document ? document->GetDesignUnit() : nullptr);
}

bool ClientFeatureRequest::IsOfSameDocument(const UloRef<QNxNode>& node) const {
  return node && node->GetFragment() && SVxDocUtil::DocumentOf(node) == SVxDocUtil::DocumentOf(feature_);
}

bool ClientFeatureRequest::CanDependOn(GZxSceneDoc* document, const QNxNodeSet& objects) {
  constexpr uint32_t kKinds[] = {0x500AD00, 0x5000600, 0x5001400, 0x5001D00, 0x5009700,
                                 0x500A700, 0x500C400, 0x5019100, 0x5023E00, 0x502D700};
  const int type = document ? document->GetDocumentType() : 0;
  // An empty set passes in any document, even a null one, because all_of has nothing to reject.
  return std::ranges::all_of(objects, [&](const UloRef<QNxNode>& object) {
    // Document type 2 takes only QNxReal parameters; type 1 takes these and goes on to the
    // features and kinds below. In a document of another type every object is rejected.
    if (type != 1 || UloRef<QNxReal>(object)) return (type == 1 || type == 2) && UloRef<QNxReal>(object);
    return UloRef<QNxFeature>(object) || UloRef<DYxBaseFlangeFeature>(object) ||
           std::ranges::find(kKinds, object->GetObjectType()) != std::end(kKinds);
  });
}

void ClientFeatureRequest::Announce(const UloRef<QNxClientFeature>& feature) { QNxNodeEvent::Raise(feature); }

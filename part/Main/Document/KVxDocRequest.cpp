/*
 * Supplies the fixed facts of the new-part request and builds the composite requests, which start
 * out empty and are filled by their callers.
 */
#include "Main/Document/KVxDocRequest.h"

#include "gz/GZxCompositChangeRequest.h"
#include "gz/GZxDocManager.h"

const GZxNewDocumentRequest::Facts KVxNewPartRequest::facts{
    kName, GZxDocManager::kPartTemplate, 0x604B5CF8, 0xE04B5DC0, {"Request/KVxDocRequest"}, 101};

namespace {
// The one place where the classification state is set, so that the four factories differ in
// nothing but the string resource they pass.
SmartPtr<GZxCompositChangeRequest> Composite(uint32_t identity) {
  return new GZxGenericCompositeRequest(HWxStringResource(identity), UloDBCommandClassificationStates{1});
}
}  // namespace

SmartPtr<GZxCompositChangeRequest> KVxCompositeRequests::CreateBodyPropCompositeRequest() {
  return Composite(0x604B5D72);
}
SmartPtr<GZxCompositChangeRequest> KVxCompositeRequests::CreateFeatPropCompositeRequest() {
  return Composite(0x604B5D28);
}
SmartPtr<GZxCompositChangeRequest> KVxCompositeRequests::CreateIsolateCompositeRequest() {
  return Composite(0x604B5D74);
}
SmartPtr<GZxCompositChangeRequest> KVxCompositeRequests::CreateStyleCompositeRequest() { return Composite(0x604B2915); }

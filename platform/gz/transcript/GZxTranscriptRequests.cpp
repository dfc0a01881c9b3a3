#include "gz/transcript/GZxTranscriptRequests.h"

#include "gz/GZxCompositChangeRequest.h"

SmartPtr<GZxChangeRequest> GZxTranscriptRequests::Make(const std::wstring& name) const {
  auto known = classes_.find(name);
  return known == classes_.end() ? nullptr : dynamic_cast<GZxChangeRequest*>(known->second->CreateObject());
}

bool GZxTranscriptRequests::IsComposite(const std::wstring& name) const {
  auto known = classes_.find(name);
  return known != classes_.end() && known->second->IsDerivedFrom(GZxCompositChangeRequest::GetThisClass());
}

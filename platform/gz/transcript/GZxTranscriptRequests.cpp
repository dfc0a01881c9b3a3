#include "gz/transcript/GZxTranscriptRequests.h"

#include "gz/GZxCompositChangeRequest.h"

SmartPtr<GZxChangeRequest> GZxTranscriptRequests::Make(const std::wstring& name) const {
  CRuntimeClass* const known = Find(name);
  return known ? dynamic_cast<GZxChangeRequest*>(known->CreateObject()) : nullptr;
}

bool GZxTranscriptRequests::IsComposite(const std::wstring& name) const {
  const CRuntimeClass* const known = Find(name);
  return known && known->IsDerivedFrom(GZxCompositChangeRequest::GetThisClass());
}

/*
 * Maps the name that a line uses to a runtime class, so that a replay can make the request it asks
 * for. Register and Find both pass the name through WithSingleBlanks; if one of them didn't, a
 * name with two blanks would be missed.
 */
#include "gz/transcript/GZxTranscriptRequests.h"

#include <algorithm>

#include "gz/GZxCompositChangeRequest.h"

// One name has two blanks in the middle, which nobody sees and a line written by hand doesn't keep.
static std::wstring WithSingleBlanks(std::wstring name) {
  // Merges neighbouring blanks only: three in a row become one.
  const auto extra = std::ranges::unique(name, [](wchar_t a, wchar_t b) { return a == L' ' && b == L' '; });
  name.erase(extra.begin(), extra.end());
  return name;
}

SmartPtr<GZxChangeRequest> GZxTranscriptRequests::Make(const std::wstring& name) const {
  CRuntimeClass* const known = Find(name);
  // Null also when the object made isn't a GZxChangeRequest.
  return known ? dynamic_cast<GZxChangeRequest*>(known->CreateObject()) : nullptr;
}

std::vector<std::wstring> GZxTranscriptRequests::Names() const {
  std::vector<std::wstring> names;
  for (const auto& [name, requestClass] : classes_) names.push_back(name);
  std::ranges::sort(names);
  return names;
}

bool GZxTranscriptRequests::IsComposite(const std::wstring& name) const {
  const CRuntimeClass* const known = Find(name);
  return known && known->IsDerivedFrom(GZxCompositChangeRequest::GetThisClass());
}

bool GZxTranscriptRequests::Register(CRuntimeClass* requestClass, const std::wstring& name) {
  // A taken name keeps its first class.
  return classes_.emplace(WithSingleBlanks(name), requestClass).second;
}

CRuntimeClass* GZxTranscriptRequests::Find(const std::wstring& name) const {
  const auto known = classes_.find(WithSingleBlanks(name));
  return known == classes_.end() ? nullptr : known->second;
}

#pragma once

#include <string>
#include <unordered_map>

#include "afx/SmartPtr.h"

class GZxChangeRequest;
struct CRuntimeClass;

// The classes of requests by their names in lines.
class GZxTranscriptRequests {
 public:
  // False when the name is taken.
  bool Register(CRuntimeClass* requestClass, const std::wstring& name) {
    return classes_.emplace(name, requestClass).second;
  }
  SmartPtr<GZxChangeRequest> Make(const std::wstring& name) const;  // null for an unknown name
  bool IsComposite(const std::wstring& name) const;

 private:
  std::unordered_map<std::wstring, CRuntimeClass*> classes_;
};

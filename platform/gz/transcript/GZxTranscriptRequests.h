#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "afx/SmartPtr.h"

class GZxChangeRequest;
struct CRuntimeClass;

// The classes of requests by their names in lines.
class GZxTranscriptRequests {
 public:
  // False when the name is taken.
  bool Register(CRuntimeClass* requestClass, const std::wstring& name);
  CRuntimeClass* Find(const std::wstring& name) const;  // null for an unknown name, as is what is made of it
  SmartPtr<GZxChangeRequest> Make(const std::wstring& name) const;
  std::vector<std::wstring> Names() const;  // sorted
  bool IsComposite(const std::wstring& name) const;

 private:
  std::unordered_map<std::wstring, CRuntimeClass*> classes_;
};

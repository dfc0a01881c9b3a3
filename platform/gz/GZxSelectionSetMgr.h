#pragma once

#include <string>
#include <unordered_map>

#include "gz/GZxSelectionSet.h"

// The named selection sets of one document, and the set of what is picked before a command asks for it.
class GZxSelectionSetMgr {
 public:
  GZxSelectionSet* GetPreSelectionSet() const { return preSelection_.Get(); }

  SmartPtr<GZxSelectionSet> Get(const std::wstring& name, bool create, int = 0);
  void Add(const SmartPtr<GZxSelectionSet>& set, const std::wstring& name) { sets_[name] = set; }
  SmartPtr<GZxSelectionSet> Add(const std::wstring& name) { return sets_[name] = new GZxSelectionSet; }
  void Remove(const std::wstring& name, const SmartPtr<GZxSelectionSet>& = {}) { sets_.erase(name); }

 private:
  SmartPtr<GZxSelectionSet> preSelection_{new GZxSelectionSet};
  std::unordered_map<std::wstring, SmartPtr<GZxSelectionSet>> sets_;
};

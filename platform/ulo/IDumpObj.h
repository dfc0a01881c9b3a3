#pragma once

#include <string>
#include <utility>
#include <vector>

// Interface of objects that show something of themselves in a diagnostic listing.
class IDumpObj {
 public:
  virtual ~IDumpObj() = default;
  virtual std::wstring Dump_Name() const { return {}; }
  virtual void Dump_Children(int type, std::vector<const IDumpObj*>& children) const {}
  virtual void Dump_Attributes(std::vector<std::pair<std::wstring, std::wstring>>& attributes) const {}
  virtual bool Dump_IsTemporary() const { return false; }
};

#pragma once

#include "afx/CString.h"
#include "ulo/UloRef.h"

class LHxContext;
class LHxEntry;

// Walks the browser with LHxContext::Traverse, or reads what entries tell of themselves for debugging.
class LHxVisitor {
 public:
  virtual ~LHxVisitor() = default;

  virtual void Visit(LHxEntry* entry, CStringArray& lines, const LHxContext& context) {}
  virtual void VisitEntry(const LHxContext& context, UloRef<LHxEntry> entry) {}
  virtual bool ShouldVisitChildren(const LHxContext& context, UloRef<LHxEntry> entry) { return true; }
  virtual void OnPreVisitFirstChild(const LHxContext& context) {}
  virtual void OnPostVisitLastChild(const LHxContext& context) {}
  virtual void OnPostVisit(const LHxContext& context, UloRef<LHxEntry> entry) {}
};

#pragma once

#include <vector>

#include "ulo/UloRef.h"

class HWxHierPath;
class QNxOccurrencePtr;
class TQxScenePath;
class UloIDed;

// What is being edited in a document, asked by code that only knows the document.
class GZxEditContext {
 public:
  virtual void* GetOwner(bool) { return nullptr; }
  virtual bool CanEdit(int, bool) { return false; }
  virtual bool AcceptObjects(std::vector<UloRef<UloIDed>>) { return false; }
  virtual UloRef<UloIDed> GetEditTarget() { return {}; }
  virtual bool IsEditing() { return false; }
  virtual QNxOccurrencePtr GetOccurrence(const TQxScenePath& path, int) = 0;
  virtual bool IsInTarget(int, int) { return false; }
  // Pushes the path of what is edited; false for a path of another kind.
  virtual bool FillTargetPath(HWxHierPath& path) = 0;
  virtual bool AcceptsPath(const HWxHierPath& path) = 0;
  virtual bool CanLeave() { return false; }
  virtual bool CanReturn() { return false; }
  virtual void Refresh() {}
  virtual ~GZxEditContext() = default;
};

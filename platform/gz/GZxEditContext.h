#pragma once

#include <vector>

#include "ulo/UloRef.h"

class HWxHierPath;
class QNxOccurrencePtr;
class TQxScenePath;
class UloIDed;

// The object that is being edited in a document, for code that only knows the document.
class GZxEditContext {
 public:
  virtual void* GetOwner(bool) { return nullptr; }
  virtual bool IsEditing() { return false; }
  virtual QNxOccurrencePtr GetOccurrence(const TQxScenePath& path, int) = 0;
  // Pushes the path of what is edited; false for a path of another kind.
  virtual bool FillTargetPath(HWxHierPath& path) = 0;
  virtual bool AcceptsPath(const HWxHierPath& path) = 0;
  virtual void Refresh() {}
  virtual ~GZxEditContext() = default;
};

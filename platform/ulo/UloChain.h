#pragma once

#include <vector>

#include "ulo/UloRef.h"

class UloMetaType;

// Objects of a class lead from one to the next, as a node does to its children, and whoever follows them counts on an
// end. A file in which they lead back is damaged: the object that does so can't be read.
class UloChain {
 public:
  using Refs = std::vector<UloRefBase>;
  using Next = void (*)(const UloIDed& object, Refs& next);
  UloChain(const UloMetaType* (*type)(), Next next);

  // Those among the objects of a segment that lead back
  static std::vector<UloIDed*> FindRings(const std::vector<UloIDed*>& objects);
};

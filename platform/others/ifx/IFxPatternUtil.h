#pragma once

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class QNxFeature;
class QNxNode;

// Stands in for the occurrences of patterns.
class IFxPatternUtil : public IFxStaticInterface {
 public:
  // The node whose id the faces of a pattern carry.
  virtual UloRef<QNxNode> NodeFor(const UloRef<QNxFeature>& feature) = 0;
};

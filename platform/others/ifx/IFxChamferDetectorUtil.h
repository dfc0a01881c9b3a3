#pragma once

#include <cstdint>

#include "hwx/IFxInterface.h"

class ZOxFACE;

class IFxChamferDetectorUtil : public IFxStaticInterface {
 public:
  // Whether a face of the active part belongs to a chamfer with one distance for both sides. In any case it is told
  // whether several chamfers meet there.
  virtual bool DetectChamfer(const ZOxFACE& face, uint32_t& type, double& distance, bool& isVertexChamfer) = 0;
};

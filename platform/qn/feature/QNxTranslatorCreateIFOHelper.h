#pragma once

#include "ulo/UloRef.h"

class QNxFeature;
class QNxPart;

// Collects the base features that an import makes, for the object that will stand for the file.
class QNxTranslatorCreateIFOHelper {
 public:
  virtual ~QNxTranslatorCreateIFOHelper() = default;
  virtual void AddBaseFeature(const UloRef<QNxPart>& part, const UloRef<QNxFeature>& feature) = 0;
};

#pragma once

#include "ulo/UloRef.h"

class QNxFeature;

class TransUtil {
 public:
  // The feature follows the file that it was imported from.
  static bool IsAssociativeImported(const UloRef<QNxFeature>& feature);
};

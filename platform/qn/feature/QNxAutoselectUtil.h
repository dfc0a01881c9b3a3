#pragma once

#include "ulo/UloRef.h"

class QNxBody;
class QNxPart;

// The body that a feature changes when the user has chosen none. Each rule leaves the body null when it can't tell.
class QNxAutoselectUtil {
 public:
  static void BasicSelectionRule(const UloRef<QNxPart>& part, UloRef<QNxBody>& body);   // the only solid body
  static void LastChanceSelection(const UloRef<QNxPart>& part, UloRef<QNxBody>& body);  // that was changed last
};

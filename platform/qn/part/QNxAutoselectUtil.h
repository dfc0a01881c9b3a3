#pragma once

#include "ulo/UloRef.h"

class QNxBody;
class QNxPart;
class QNxPlanarSketch;

// Chooses the body that a feature changes when the user chose none. The rules are tried in this order; null: undecided.
struct QNxAutoselectUtil {
  static UloRef<QNxBody> Choose(const UloRef<QNxPart>& part, const UloRef<QNxPlanarSketch>& sketch = {});
  static UloRef<QNxBody> BasicSelectionRule(const UloRef<QNxPart>& part);  // the only solid one
  // the only one with a flat face on which the sketch lies
  static UloRef<QNxBody> PlanarSketchBasedSelection(const UloRef<QNxPart>& part, const UloRef<QNxPlanarSketch>& sketch);
  static UloRef<QNxBody> LastChanceSelection(const UloRef<QNxPart>& part);  // the solid one that was changed last
};

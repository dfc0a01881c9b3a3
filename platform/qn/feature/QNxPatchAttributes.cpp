/*
 * Registers the two value attributes of patches with the object system.
 */
#include "qn/feature/QNxPatchAttributes.h"

#include "ulo/UloStream.h"

ULO_REGISTER(QNxOpenLoopPatchAttribute)
ULO_REGISTER(QNxBoundaryPatchPreR11SketchIdAttribute)

#pragma once

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"

class GZxSceneDoc;
class QNxPart;
class QNxPlanarSketch;
class QNxPlane;

// A sketch that has lost what it lay on stays where it is, on a new plane in front of it.
HWxResult PutOnOwnPlane(GZxSceneDoc* document, const UloRef<QNxPart>& part, const UloRef<QNxPlanarSketch>& sketch,
                        UloRef<QNxPlane>& plane);

#pragma once

#include "ulo/UloRef.h"

class QNxNode;
class WrgPoint3d;

// How large a work plane or axis is shown that was derived from another part: as large as the one it comes from. The
// corners are in the coordinates of its scene node. False for one that is not derived, or whose source is not shown.
bool GetDerivedWorkFeatureExtents(const UloRef<QNxNode>& node, WrgPoint3d& lowerLeft, WrgPoint3d& upperRight);

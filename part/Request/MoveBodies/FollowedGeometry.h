#pragma once

#include "gz/GZxSelection.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "zo/ZOxENTITY.h"

// Geometry that follows what was picked on a body, as the feature finds the body that keeps it.
namespace FollowedGeometry {
// The plane of a flat face, the axis of a round one or of a straight edge, a vertex, or the middle of another edge;
// null for other faces.
UloRef<QNxGeometry3> Of(const UloRef<QNxPart>& part, const ZOxENTITY& entity);
UloRef<QNxGeometry3> MiddleOf(const UloRef<QNxPart>& part, const ZOxEDGE& edge);

// What was picked for it, which may be the geometry itself. Null when a later step has changed that.
SmartPtr<GZxSelection> PickFor(const UloRef<QNxPart>& part, const UloRef<QNxGeometry3>& geometry);
}  // namespace FollowedGeometry

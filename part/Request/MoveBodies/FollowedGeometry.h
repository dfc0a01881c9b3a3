#pragma once

#include "gz/GZxSelection.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "zo/handles/ZOxENTITY.h"

// Geometry that follows what was picked on a body, as the feature finds the body that keeps it.
namespace FollowedGeometry {
// The plane of a flat face, the axis of a round one or of a straight edge, a vertex, or the middle of another edge;
// null for other faces.
UloRef<QNxGeometry3> Of(const UloRef<QNxPart>& part, const ZOxENTITY& entity);
UloRef<QNxGeometry3> MiddleOf(const UloRef<QNxPart>& part, const ZOxEDGE& edge);
// The axis of a straight or round edge or a round face; null for others.
UloRef<QNxGeometry3> AxisOf(const UloRef<QNxPart>& part, const ZOxENTITY& entity);
// The point where a face or an edge was picked. Of an edge it is the nearest of its ends, its middle and its centre.
UloRef<QNxGeometry3> PointOn(const UloRef<QNxPart>& part, const ZOxENTITY& entity, const WrgPoint3d& picked);

// The pick that such geometry was made for, which may be the geometry itself. Null when a later step has changed that.
SmartPtr<GZxSelection> PickFor(const UloRef<QNxPart>& part, const UloRef<QNxGeometry3>& geometry);
}  // namespace FollowedGeometry

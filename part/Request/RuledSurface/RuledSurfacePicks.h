#pragma once

#include "gz/GZxSelectionSet.h"
#include "qn/feature/QNxRuledSurfaceUtil.h"
#include "qn/sketch/QNxWire.h"
#include "yl/feature/WireRequests.h"

class RuledSurfaceData;

// Conversions that the requests of ruled surfaces share with their command: from picks to a path, and from a feature to
// its picks.
namespace RuledSurfaceRequestUtil {
// A path along the sketched curves of a set, which begins with one; else null. It is made when the request runs.
SmartPtr<RQxPathCreateReq> AddToPath(const SmartPtr<GZxSelectionSet>& picks);
SmartPtr<RQx2dPathCreateReq> AddToPath2d(const SmartPtr<GZxSelectionSet>& picks);
SmartPtr<RQx3dPathCreateReq> AddToPath3d(const SmartPtr<GZxSelectionSet>& picks);
// The wire of the model's path, which is made first where only a request for it is there. Null when that fails. Unless
// it is for a look only, the model has that path from then on.
UloRef<QNxWire> CreateWirePath(RuledSurfaceData* data, bool onlyLooks);

// Add to the pairs and picks of a model.
void InitEdgeFaceSets(RuledSurfaceData* data, const QNxEdgeFaces& edgeFaces);
void InitEdgeSelSet(RuledSurfaceData* data, const std::vector<ZOxEDGE>& edges);
void InitSketchSelSet(RuledSurfaceData* data, const UloRef<QNxLoop3>& loop);
void InitSketchSelSet(RuledSurfaceData* data, const UloRef<QNxWire>& wire);
}  // namespace RuledSurfaceRequestUtil

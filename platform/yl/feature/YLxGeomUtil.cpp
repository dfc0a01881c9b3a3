#include "yl/feature/YLxGeomUtil.h"

#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxVectorDrivers.h"
#include "tq/YLxObjectNodes.h"
#include "yl/select/PathTo.h"
#include "yl/select/YLxWorkGeometrySelection.h"

namespace {
template <class Selection, class Node, class Geometry>
SmartPtr<GZxSelection> PickOf(const UloRef<QNxPart>& part, const TQxScenePath& path, const UloRef<Geometry>& geometry) {
  return new Selection({part, geometry}, PathTo<Node>(path, geometry));
}
}  // namespace

bool YLxGeomUtil::MakeSelectionFromVector3(const UloRef<QNxPart>& part, const TQxScenePath& path,
                                           const UloRef<QNxVector3>& vector, const SmartPtr<GZxSelectionSet>& picks) {
  const QNxVectorSource source = QNxVectorSource::Of(vector);
  SmartPtr<GZxSelection> pick;
  if (const UloRef<QNxPlane> plane(source.geometry); plane) {
    pick = PickOf<YLxWorkplaneSelection, YLxWorkplaneNode>(part, path, plane);
  } else if (const UloRef<QNxLine3> axis(source.geometry); axis) {
    pick = PickOf<YLxWorkaxisSelection, YLxWorkaxisNode>(part, path, axis);
  } else if (source.entity && source.entity->GetEntity()) {
    pick = Picks::Of(part, source.entity->GetEntity());
  }
  if (pick) picks->Add(pick);
  return !!pick;
}

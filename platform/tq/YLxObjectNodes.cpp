/*
 * Registers the node classes that show data-model objects, and finds the node of a part through
 * the tag map.
 */
#include "tq/YLxObjectNodes.h"

#include "tq/TQxCustomGraphicsNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxComponentNode.h"
#include "ulo/UloGeometry.h"

// Drops the object column of the list, as registration needs the class alone.
#define TQX_REGISTER(Class, Object) ULO_REGISTER(Class)
TQX_OBJECT_NODES(TQX_REGISTER)
#undef TQX_REGISTER
ULO_REGISTER(YLxWorkplaneNode)
ULO_REGISTER(YLxWorkaxisNode)
ULO_REGISTER(YLxCOGNode)
ULO_REGISTER(YLxPointCloudBaseNode)
ULO_REGISTER(TQxCustomGraphicsNode)
ULO_REGISTER(TQxCustomGraphicsGroupDLNode)

UloRef<TQxGroupNode> TQx::NodeOfPart(const UloRefBase& part) {
  return TQxDataUtil::GetSceneTagMap()->GetScene<YLxComponentNode>(part);
}

void YLxWorkplaneNode::UpdateBox(const WrgPoint3d& lowerLeft, const WrgPoint3d& upperRight) {
  lowerLeft_ = lowerLeft;
  upperRight_ = upperRight;
}

bool YLxWorkaxisNode::GetDisplayBoundary(WrgPoint3d& from, WrgPoint3d& to) const {
  if (!*boundary_) return false;
  // The first star reads the field and the second the optional, which must hold a value by now.
  std::tie(from, to) = **boundary_;
  return true;
}

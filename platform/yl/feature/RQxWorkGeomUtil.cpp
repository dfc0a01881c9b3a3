/*
 * Tells whether work geometry is fixed, and cuts it loose from the nodes that drive it. Cutting
 * also deletes helper nodes left without users and then goes on to their inputs, so a chain of
 * helpers disappears from its lower end upwards.
 */
#include "yl/feature/RQxWorkGeomUtil.h"

#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxInstance.h"
#include "qn/part/QNxComponent.h"

namespace {
// Drivers, and the planes between them that nobody sees.
bool IsForOthersOnly(const UloRef<QNxNode>& node) {
  const UloRef<QNxPlane> plane(node);
  if (plane) return !plane->IsWorkGeometry() && !plane->IsBaseOrUCSGeometry() && !plane->IsBrowserVisible();
  return UloRef<QNxDirectedConstraint>(node) && !UloRef<QNxInstance>(node);
}
}  // namespace

bool RQxWorkGeomUtil::IsFixedWorkFeature(const UloRef<QNxGeometry3>& geometry, bool) {
  return geometry && geometry->IsGrounded() && geometry->Inputs().empty();
}

bool RQxWorkGeomUtil::DisconnectDirectConstraints(const UloRef<QNxGeometry3>& geometry,
                                                  const UloRef<QNxComponent>& component) {
  if (!geometry || !component || geometry->GetFragment() != component->GetFragment()) return false;
  // A copy, because the loop below changes the inputs of the geometry.
  QNxNodes loose = geometry->Inputs();
  for (const UloRef<QNxNode>& driver : loose) geometry->StopDependingOn(driver);
  while (!loose.empty()) {
    const UloRef<QNxNode> node = loose.back();
    loose.pop_back();
    // A node that still has users is passed over; it comes up again if a user of it is deleted
    // here.
    if (!node || !node->Users().empty() || !IsForOthersOnly(node)) continue;
    // The inputs have to be read before the node is gone.
    loose.insert(loose.end(), node->Inputs().begin(), node->Inputs().end());
    QNxFeatureUtil::DeleteNodes({node}, false);
  }
  return true;
}

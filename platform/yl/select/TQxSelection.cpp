/*
 * Places a pick in space by its path and compares picks.
 */
#include "yl/select/TQxSelection.h"

#include "tq/TQxSceneNode.h"

WrgMatrix3d TQxSelection::NetXform() const {
  WrgMatrix3d net;
  for (const UloRef<TQxSceneNode>& node : path_.GetNodes()) {
    // The order matters: matrices are multiplied from the first node of the path to the last, and
    // null nodes are skipped.
    if (node) net = net * node->Matrix();
  }
  return net;
}

bool TQxSelection::IsEqual(const GZxSelection& other) const {
  if (typeid(*this) != typeid(other)) return false;
  const auto& same = static_cast<const TQxSelection&>(other);
  // A path missing on either side decides nothing; the picks then do.
  if (path_.IsValid() && same.path_.IsValid() && !(path_ == same.path_)) return false;
  const Pick one = GetPick(), two = same.GetPick();
  return one.object == two.object && one.part == two.part && one.entity.IsSame(two.entity);
}

const HWxHierPath* TQxSelection::GetHierPath(const std::type_info& type) const {
  return type == typeid(TQxScenePath) && path_.IsValid() ? &path_ : nullptr;
}

/*
 * Keeps one list of listeners for the whole program and passes entity events to them in the order
 * in which they registered. The first one that fails ends the round, and its result goes back to
 * the request. Listeners join when constructed and leave when destroyed.
 */
#include "yl/feature/FeatureEventUtil.h"

#include <vector>

#include "qn/node/QNxFragment.h"
#include "qn/node/QNxNode.h"

namespace FeatureEventUtil {
namespace {
std::vector<Listener*>& Listeners() {
  // Never freed, so static listeners can still leave the list while the program ends.
  static auto* listeners = new std::vector<Listener*>;
  return *listeners;
}

HWxResult Fire(const Event& event) {
  const std::vector<Listener*> present = Listeners();
  for (Listener* listener : present) HWX_TRY(listener->OnEntityEvent(event));
  return {};
}
}  // namespace

Listener::Listener() { Listeners().push_back(this); }
Listener::~Listener() { std::erase(Listeners(), this); }

HWxResult FireXLayerPreEntityEvent(const UloRef<QNxFragment>& fragment, int kind, std::uint32_t objectType) {
  return Fire({E_Before, kind, {}, fragment, objectType});
}
HWxResult FireXLayerPreEntityEvent(const UloRef<QNxNode>& node, int kind) {
  return Fire({E_Before, kind, node, {}, 0});
}
HWxResult FireXLayerPostEntityEvent(const UloRef<QNxNode>& node, int kind) {
  return Fire({E_After, kind, node, {}, 0});
}
HWxResult FireXLayerPreSuppressEntityEvent(const UloRef<QNxNode>& node, int kind, bool) {
  return Fire({E_BeforeSuppress, kind, node, {}, 0});
}
}  // namespace FeatureEventUtil

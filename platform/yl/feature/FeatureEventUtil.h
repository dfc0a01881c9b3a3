#pragma once

#include <cstdint>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"

class QNxFragment;
class QNxNode;

// Tells other layers of the program that requests are about to make or change an entity, or did so. A layer that
// refuses ends the request, whose result is then the refusal.
namespace FeatureEventUtil {
enum EKind : int { E_Create = 1, E_Edit = 3 };
enum EPhase { E_Before, E_BeforeSuppress, E_After };

struct Event {
  EPhase phase;
  int kind;
  UloRef<QNxNode> node;          // null before it is made
  UloRef<QNxFragment> fragment;  // where a node will be made, when that is known
  std::uint32_t objectType;      // of the node that will be made
};

class Listener {
 public:
  Listener();
  Listener(const Listener&) = delete;
  Listener& operator=(const Listener&) = delete;
  virtual ~Listener();
  virtual HWxResult OnEntityEvent(const Event& event) = 0;
};

HWxResult FireXLayerPreEntityEvent(const UloRef<QNxFragment>& fragment, int kind, std::uint32_t objectType);
HWxResult FireXLayerPreEntityEvent(const UloRef<QNxNode>& node, int kind);
HWxResult FireXLayerPostEntityEvent(const UloRef<QNxNode>& node, int kind);
HWxResult FireXLayerPreSuppressEntityEvent(const UloRef<QNxNode>& node, int kind, bool);
}  // namespace FeatureEventUtil

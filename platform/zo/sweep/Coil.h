#pragma once

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/wires/Outlines.h"

namespace zox {

// Codes of faults that the kernel would make without a word
enum ECoilError : std::uint32_t { E_CoilOnAxis = 0xE00C0010, E_CoilMeetsItself = 0xE00C0011 };

// An end of a coil that lies flat for an angle, and the angle over which it gets the pitch of the rest.
struct CoilEnd {
  double flat = 0;
  double transition = 0;

  double Angle() const { return flat + transition; }
  double Lost() const { return flat + transition / 2; }  // the part of the angle that adds nothing to the height
};

// The way of a coil about its axis
struct CoilPath {
  WrgPoint3d point{};  // of the axis
  WrgVector3d axis;    // the way in which the coil goes
  bool leftHanded = false;
  double pitch = 0;       // of one turn
  double turns = 0;       // with both ends
  bool isSpiral = false;  // grows outwards by the pitch, in one plane
  double taper = 0;       // above zero it widens
  CoilEnd start{}, end{};
};

enum class ECoil { Solid, Sheet };

// Winds the areas within outlines about an axis, or the outlines themselves: they give a sheet. Refuses profiles on the
// axis and turns that meet. The kernel may spoil a body that it cuts with a coil, and not tell: that needs FindFaults.
HWxResult Coil(FeatureName feature, const Outlines& outlines, const CoilPath& path, ECoil kind, TopologyPtr& made);

}  // namespace zox

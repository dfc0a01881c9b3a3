#pragma once

#include "hwx/HWxResult.h"
#include "zo/wires/Outlines.h"

namespace zox {

// Codes of faults that the kernel would make without a word
enum ESweepError : std::uint32_t {
  E_SweepFolds = 0xE00C0044,        // the path bends more tightly than the profile allows, or runs along it
  E_SweepMeetsItself = 0xE00C0045,  // the path crosses itself, or comes too near
  E_SweepHasCorner = 0xE00C0046,    // where it twists, tapers or follows a rail
  E_SweepVanishes = 0xE00C004B,     // the profile tapers to nothing
  E_SweepIsLed = 0xE00C004D,        // by a rail, which leaves no choice of twist and taper
  E_SweepTwists = 0xE00C0062        // too often
};

// The way in which a profile moves along its path
struct SweepForm {
  bool isParallel = false;  // the profile keeps its direction, rather than its angle to the path
  double twist = 0;         // about the path, or the way in which that sets out, up to the end
  double taper = 0;         // above zero the profile grows: its outermost point moves out by this angle
  TopologyPtr rail{};       // a wire to which a side of the profile points, and up to which it reaches
};

enum class ESweep { Solid, Sheet };

// Moves the areas within outlines along a path, or the outlines themselves: they give a sheet. What is made reaches
// from one end of the path to the other, and sets out from the end next to the profile. Where the path comes through
// the plane of the profile, the profile is its section. One whose plane the path doesn't reach is first moved up to the
// path.
HWxResult Sweep(FeatureName feature, const Outlines& outlines, const Topology& path, const SweepForm& form, ESweep kind,
                TopologyPtr& made);

}  // namespace zox

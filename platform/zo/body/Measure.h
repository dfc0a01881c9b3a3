#pragma once

#include <array>
#include <unordered_map>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/BBox.h"
#include "zo/body/Topology.h"

namespace zox {

struct Measures {
  double volume = 0;
  double area = 0;
  WrgPoint3d centre;                               // of the volume; without one, of the area
  std::array<std::array<double, 3>, 3> inertia{};  // at density 1, about the centre
};

// Measures the faces: a body without any has zeros.
HWxResult Measure(const Topology& body, Measures& measures);

// The area of each face, also for those of which it is a piece
std::unordered_map<EntityName, double> AreasOf(const Topology& body);

// The exact box of one entity of the body.
BBox BoxOf(const Topology& body, EntityKind kind = EntityKind::Body, std::uint32_t index = 0);

struct EntityPlace {
  EntityKind kind;
  std::uint32_t index;
};

// The entities in which the kernel finds a fault; none: the body is sound.
HWxResult FindFaults(const Topology& body, std::vector<EntityPlace>& bad);

}  // namespace zox

#pragma once

#include <cstdint>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "zo/body/Topology.h"

class QNxFeatureStep;
class QNxWireSet;

struct FaceBeside {
  zox::TopologyPtr body;
  std::uint32_t face;
};

// Finds the faces with which something that sets out from wires can go on smoothly. Edges have those on both sides, the
// border of a face has the faces round it; so has a sketch that lies on a face.
HWxResult GetFacesBeside(QNxFeatureStep& step, const UloRef<QNxWireSet>& wires, std::vector<FaceBeside>& faces);
bool HasFacesBeside(const UloRef<QNxWireSet>& wires);

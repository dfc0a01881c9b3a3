#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/Topology.h"

// Cuts with a sheet (see Sheets.h), with a face of another body, or with the skin of a solid. All fail with E_NoEffect
// when the tool does not reach through.
namespace zox {

// The two parts of a solid body: in front of the tool and behind it. Each may have several lumps. Both keep the ids of
// the faces that they share.
HWxResult Split(FeatureId feature, const Topology& body, const Topology& tool, TopologyPtr& front, TopologyPtr& back);

// Divides faces of a solid or a sheet where the tool meets them; all when none are given. They stay divided. A wire
// that lies on the faces can be the tool, too.
HWxResult SplitFaces(FeatureId feature, const Topology& body, std::span<const EntityId> faces, const Topology& tool,
                     TopologyPtr& divided);

// Takes those parts of a sheet away on which one of the points lies.
HWxResult Trim(FeatureId feature, const Topology& sheet, const Topology& tool, std::span<const WrgPoint3d> removed,
               TopologyPtr& trimmed);

}  // namespace zox

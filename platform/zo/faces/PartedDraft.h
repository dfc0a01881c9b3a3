#pragma once

#include <optional>
#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

// Tilts faces of a solid about something that stays.
namespace zox {

// The rule by which faces are tilted, whatever they turn about
struct DraftRule {
  WrgVector3d pull;
  double angle = 0;              // a positive one takes material off on the side to which the pull points
  std::optional<double> below;   // the angle for the other side and the opposite pull
  bool isAbsolute = false;       // the angles count from the pull, and not from how the face stands
  bool blendsAgain = false;      // fillets in the way step aside, and are made anew between the tilted faces
  bool chains = true;            // faces that go on smoothly turn, too
  std::vector<EntityName> held;  // where faces are cut: edges about which their parts turn in place of the cut
};

// Turns each face about those of the edges that it has; one at two levels is refused. Faces without such an edge must
// go on smoothly from others, in a draft that chains. Without an angle for below all faces turn by the one.
HWxResult DraftAboutEdges(FeatureName feature, const Topology& body, const DraftRule& rule,
                          std::span<const EntityName> faces, std::span<const EntityName> edges, TopologyPtr& drafted);

// Turns the faces as a whole about the lines or circles in which they meet the plane.
HWxResult DraftAboutPlane(FeatureName feature, const Topology& body, const DraftRule& rule,
                          std::span<const EntityName> faces, const WrgPoint3d& point, const WrgVector3d& normal,
                          TopologyPtr& drafted);

// Turns the faces about the line where the sheet cuts them, and breaks them there. Without an angle for below the parts
// there stay as they are.
HWxResult DraftAboutCut(FeatureName feature, const Topology& body, const DraftRule& rule,
                        std::span<const EntityName> faces, const Topology& sheet, TopologyPtr& drafted);

// The edges of the faces that lie on one of the wires
std::vector<EntityName> EdgesOnWires(const Topology& body, std::span<const EntityName> faces,
                                     std::span<const TopologyPtr> wires);

}  // namespace zox

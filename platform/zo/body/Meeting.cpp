/*
 * Tells how two faces meet at an edge by comparing their normals at a few places along it, and
 * lists the edges of a face with the faces behind them. Both reach the neighbour through a
 * coedge's partner.
 */
#include "zo/body/Meeting.h"

#include <array>
#include <span>

#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"

namespace zox {

Meeting MeetingAt(const Topology& body, std::uint32_t edge) {
  const Coedge& use = body.Coedges()[body.Edges()[edge].coedge];
  if (use.partner == kNoIndex) return {};
  const std::uint32_t faces[] = {body.Links()->FaceOf(use), body.Links()->FaceOf(body.Coedges()[use.partner])};
  Meeting meeting;
  // Round the joint of two pipes the angle may be greatest at the quarters.
  const std::array shares{0.02, 0.5, 0.98, 0.26, 0.74};
  const CurveKind kind = body.Edges()[edge].kind;
  const bool isEven = kind == CurveKind::Line || kind == CurveKind::Circle;
  for (const double share : std::span(shares).first(isEven ? 3 : 5)) {
    const EdgeFrame one(EdgeInFace(body, edge, faces[0]), body.Kernel().faces[faces[0]], share);
    // The second face is asked at 1 - share, so 0.02 on one side pairs with 0.98 on the other.
    const EdgeFrame other(EdgeInFace(body, edge, faces[1]), body.Kernel().faces[faces[1]], 1 - share);
    const double angle = one.normal.Angle(other.normal);
    // Kind and angle come from the place with the widest angle; if none reaches kSmoothFaces, the
    // meeting stays Smooth with angle 0.
    if (angle < kSmoothFaces || angle <= meeting.angle) continue;
    // The other face lies on the side to which it doesn't go on.
    meeting = {one.normal.Dot(other.out) > 0 ? EMeeting::Convex : EMeeting::Concave, angle};
  }
  return meeting;
}

std::vector<Border> BordersOf(const Topology& body, std::uint32_t face) {
  std::vector<Border> borders;
  const IndexRange loops = body.Faces()[face].loops;
  for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
    const IndexRange coedges = body.Loops()[l].coedges;
    for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
      const Coedge& coedge = body.Coedges()[c];
      // A neighbour that is met along two edges is listed twice, once for each.
      if (coedge.partner == kNoIndex) continue;
      borders.push_back({coedge.edge, body.Links()->FaceOf(body.Coedges()[coedge.partner])});
    }
  }
  return borders;
}

}  // namespace zox

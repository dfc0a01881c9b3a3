/*
 * Tells how two faces meet at an edge, and from that gathers the faces of a pocket or boss.
 * PocketOrBossAt spreads from one face over its neighbours and asks MeetingAt at the edges it
 * comes to, stopping at those of the rim's kind.
 */
#include "zo/Pockets.h"

#include <algorithm>

#include "zo/EdgeFrame.h"
#include "zo/Kernel.h"
#include "zo/Strips.h"

namespace zox {

Meeting MeetingAt(const Topology& body, std::uint32_t edge) {
  constexpr double kSmooth = 1e-3;
  const Coedge& use = body.Coedges()[body.Edges()[edge].coedge];
  if (use.partner == kNoIndex) return {};
  const std::uint32_t faces[] = {body.Links()->FaceOf(use), body.Links()->FaceOf(body.Coedges()[use.partner])};
  Meeting meeting;
  for (const double share : {0.02, 0.5, 0.98}) {
    // Partners run along the edge in opposite directions, so 0.02 on one is the same place as 0.98
    // on the other.
    const EdgeFrame one(EdgeInFace(body, {edge, faces[0]}), body.Kernel().faces[faces[0]], share);
    const EdgeFrame other(EdgeInFace(body, {edge, faces[1]}), body.Kernel().faces[faces[1]], 1 - share);
    const double angle = one.normal.Angle(other.normal);
    if (angle < kSmooth || angle <= meeting.angle) continue;
    // The other face lies on the side to which it doesn't go on.
    meeting = {one.normal.Dot(other.out) > 0 ? EMeeting::Convex : EMeeting::Concave, angle};
  }
  return meeting;
}

std::vector<std::uint32_t> PocketOrBossAt(const Topology& body, std::uint32_t face, const std::vector<bool>& stays) {
  std::vector<std::uint32_t> least;
  for (const EMeeting rim : {EMeeting::Convex, EMeeting::Concave}) {
    std::vector<std::uint32_t> part{face};
    bool isFree = !stays[face];
    // The list is also the queue: faces added below are visited in turn. It is indexed since
    // push_back may move its contents.
    for (std::size_t i = 0; isFree && i < part.size(); ++i) {
      const IndexRange loops = body.Faces()[part[i]].loops;
      for (std::uint32_t l = loops.first; isFree && l < loops.End(); ++l) {
        const IndexRange coedges = body.Loops()[l].coedges;
        for (std::uint32_t c = coedges.first; isFree && c < coedges.End(); ++c) {
          const Coedge& coedge = body.Coedges()[c];
          if (coedge.partner == kNoIndex) continue;
          const std::uint32_t next = body.Links()->FaceOf(body.Coedges()[coedge.partner]);
          if (std::ranges::find(part, next) != part.end() || MeetingAt(body, coedge.edge).kind == rim) continue;
          part.push_back(next);
          isFree = !stays[next];
        }
      }
    }
    // From the wall of a blind round hole in a block, a convex rim gives wall and floor, 2 faces;
    // a concave rim gives the wall and the block's 6 outer faces. The smaller part wins, and at
    // equal size the convex rim.
    if (isFree && (least.empty() || part.size() < least.size())) least = std::move(part);
  }
  return least;
}

}  // namespace zox

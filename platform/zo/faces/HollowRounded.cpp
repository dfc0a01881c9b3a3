/*
 * Hollows a solid by offsetting it without its fillets and then rounding its edges again with
 * other radii. HollowRounded hands OffsetRounded to HollowOut as the way to offset, at first
 * strictly; if that fails it hollows without it, and at last tries it with some slack.
 * OffsetRounded takes the fillets off, has InTurn put them in order, and rounds the sharp body
 * again to see that this order gives the old volume. Then it changes the radii, moves the sharp
 * body and rounds that in the same order.
 */
#include "zo/faces/HollowRounded.h"

#include <algorithm>
#include <cmath>

#include "hwx/HWxResultMessageParent.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Moments.h"
#include "zo/body/Reach.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Reblend.h"
#include "zo/faces/Blends.h"
#include "zo/names/Names.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\HollowRounded"};

bool Contain(const std::vector<EntityName>& faces, EntityName face) {
  return std::ranges::find(faces, face) != faces.end();
}

// The fillets of a body and the free-form faces between them; none when it has others of these, or none at all.
std::vector<EntityName> RoundFaces(const Topology& body) {
  std::vector<EntityName> all, corners;
  for (const Face& face : body.Faces()) all.push_back(face.name);
  const std::vector<EntityName> plain = WithoutFillets(body, all);
  std::erase_if(all, [&](EntityName face) { return Contain(plain, face); });
  for (const Face& face : body.Faces()) {
    if (face.kind != SurfaceKind::Spline) continue;
    const auto isFillet = [&](EntityName next) { return Contain(all, next); };
    // Corners are gathered apart until the loop is done, so that one corner doesn't pass as a
    // fillet beside the next.
    if (!std::ranges::all_of(Neighbours(*body.Links(), face), isFillet)) return {};
    corners.push_back(face.name);
  }
  // The empty list makes OffsetRounded fail, which leaves a body without free-form corners to the
  // plain HollowOut.
  if (corners.empty()) return {};
  all.insert(all.end(), corners.begin(), corners.end());
  return all;
}

// The fillets of one radius, which are made at once
using Rounds = std::vector<std::vector<Blend>>;

// In the order in which they were made. Where three meet, the two that are alike run round the third, which was there
// before them; else small ones come first.
Rounds InTurn(std::vector<Blend> blends) {
  // Balls in corners get no round of their own. What stays of them is which fillets meet there,
  // and that decides the order below.
  std::vector<std::vector<EntityName>> corners;
  for (const Blend& blend : blends) {
    if (!blend.around.empty()) corners.push_back(blend.around);
  }
  std::erase_if(blends, [](const Blend& blend) { return !blend.around.empty(); });
  std::ranges::stable_sort(blends, {}, &Blend::radius);
  Rounds left, rounds;
  for (const Blend& blend : blends) {
    // Radii are compared with the first of the group, so small differences can't add up along the
    // sorted list. Radii of 2, 2 and 3 give the groups {2, 2} and {3}.
    if (left.empty() || blend.radius > left.back().front().radius + kNearest) left.emplace_back();
    left.back().push_back(blend);
  }
  const auto count = [](const std::vector<Blend>& round, const std::vector<EntityName>& corner) {
    return std::ranges::count_if(round, [&](const Blend& blend) { return Contain(corner, blend.face); });
  };
  const auto runsRoundOther = [&](const std::vector<Blend>& round) {
    return std::ranges::any_of(corners, [&](const std::vector<EntityName>& corner) {
      // The groups are told apart by their addresses, so round has to be an element of left. When
      // fillets of 2, 2 and 3 meet in a corner, the group of 2 has two there and the group of 3
      // has one, so 3 is made first although it is wider.
      return count(round, corner) > 1 && std::ranges::any_of(left, [&](const std::vector<Blend>& other) {
               return &other != &round && count(other, corner) == 1;
             });
    });
  };
  while (!left.empty()) {
    const auto next = std::ranges::find_if_not(left, runsRoundOther);
    // When all groups left wait for one another, the one with the smallest radius goes first. Each
    // turn takes one group out, so the loop ends.
    const auto first = next == left.end() ? left.begin() : next;
    rounds.push_back(*first);
    left.erase(first);
  }
  return rounds;
}

HWxResult RoundInTurn(FeatureName feature, const Topology& sharp, const Rounds& rounds, TopologyPtr& rounded) {
  rounded = std::make_shared<const Topology>(sharp, sharp.SharedKernel(), sharp.SharedMarks());
  // Each round is made on the result of the one before, so the order of the rounds shapes the
  // body.
  for (const std::vector<Blend>& blends : rounds) HWX_TRY(BlendAgain(feature, *rounded, blends, rounded));
  return {};
}

bool HaveOneVolume(const Topology& one, const Topology& other, double slack) {
  Measures a, b;
  // The bound grows with the body: a volume of 1000 may be off by 0.001, plus the slack. A body
  // that can't be measured counts as different.
  return Measure(one, a).IsOk() && Measure(other, b).IsOk() && std::abs(a.volume - b.volume) < 1e-6 * a.volume + slack;
}

// The kernel leaves a free-form corner where an upright edge that isn't quite square to the rim was rounded before that
// by the same radius. It is a little off the ball that it stands for.
double SlackOfCorners(const Topology& body) {
  constexpr double kOff = 2e-3;
  double area = 0;
  for (std::size_t face = 0; face < body.Faces().size(); ++face) {
    // Area times depth makes a volume, so corners with an area of 50 allow a difference of 0.1.
    if (body.Faces()[face].kind == SurfaceKind::Spline) area += AreaOf(body.Kernel().faces[face]);
  }
  return area * kOff;
}

// Does as OffsetBody, but moves the solid without its fillets.
template <bool mayBeOff>
HWxResult OffsetRounded(FeatureName feature, const Topology& body, double distance, std::span<const FaceDistance> own,
                        EOffset ids, TopologyPtr& offset) {
  const std::vector<EntityName> round = RoundFaces(body);
  if (round.empty()) return Fail(E_BadInput, 70);
  TopologyPtr sharp, again, moved;
  std::vector<Blend> blends;
  HWX_TRY(TakeBlendsAway(feature, body, round, sharp, blends, true));
  Rounds rounds = InTurn(std::move(blends));
  HWX_TRY(RoundInTurn(feature, *sharp, rounds, again));
  // This tests the order from InTurn with the old radii, before anything moves.
  if (!HaveOneVolume(body, *again, mayBeOff ? SlackOfCorners(body) : 0))
    return Fail(E_InvalidResult, 76);  // it was rounded in another way

  const auto distanceOf = [&](EntityName face) {
    const auto single = std::ranges::find(own, face, &FaceDistance::face);
    return single == own.end() ? distance : single->distance;
  };
  // The fillets are looked up in the body as it came, for the sharp one has lost them.
  const ZOxBODY solid = make_body(std::make_shared<const Topology>(body, body.SharedKernel(), body.SharedMarks()));
  for (std::vector<Blend>& round : rounds) {
    for (Blend& blend : round) {
      const double way = distanceOf(blend.first);
      double radius = 0;
      EReblend_Convexity convexity{};
      const ZOxFACE face(ZOxENTITY::Named(solid, EntityKind::Face, blend.face));
      // One change of radius serves both sides, so they have to go equally far.
      if (way != distanceOf(blend.second) || !IsReblendFaceForRadius(face, radius, convexity))
        return Fail(E_BadInput, 88);
      // With a way of -2 a convex fillet of radius 5 comes to 3, and a concave one to 7.
      blend.radius += convexity == E_ReblendConvex ? way : -way;
    }
    // A convex radius of 1 with a way of -2 would come to -1. Such a fillet is left out, and its
    // edge stays sharp.
    std::erase_if(round, [](const Blend& blend) { return blend.radius < kNearest; });
  }
  // The names have to last through the move, because the blends know the faces beside them by
  // name. New names are given after the rounding.
  HWX_TRY(OffsetBody(feature, *sharp, distance, own, EOffset::Moved, moved));
  HWX_TRY(RoundInTurn(feature, *moved, rounds, moved));
  NewNames names;
  for (const Face& face : moved->Faces()) {
    const bool keeps = ids == EOffset::Moved || distanceOf(face.name) == 0;
    if (!keeps) names.emplace(face.name, Mix(feature, face.name, static_cast<std::uint64_t>(EntityKind::Face)));
  }
  offset = WithNames(*moved, names);
  return {};
}

}  // namespace

HWxResult HollowRounded(FeatureName feature, const Topology& body, std::span<const EntityName> removed,
                        double thickness, std::span<const FaceDistance> own, EWallSide side, TopologyPtr& walls) {
  const auto withoutFillets = [&](auto offset) {
    return Attempt([&] { return HollowOut(feature, body, removed, thickness, own, side, walls, offset); });
  };
  if (withoutFillets(OffsetRounded<false>)) return {};
  HWxResultMessageParent messages;
  const HWxResult done = HollowOut(feature, body, removed, thickness, own, side, walls);
  // If the try with slack fails as well, the caller gets the result of the plain one.
  if (done.IsOk() || !withoutFillets(OffsetRounded<true>)) return done;
  messages.AbortMessages();
  return {};
}

}  // namespace zox

/*
 * Tries to break all edges in one go and, where a solid refuses that, splits the work into steps
 * that run one after the other. Steps are the groups that share no vertex or, if there is just one
 * group, its convex and its concave edges. Each step works on the body that the last one made, so
 * its edges are first found again there by points on their original curves. The result is handed
 * out only once it has passed the check against the starting body.
 */
#include "zo/edges/BreakInTurn.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

#include "hwx/HWxResultMessageParent.h"
#include "zo/body/Kernel.h"
#include "zo/body/Meeting.h"
#include "zo/body/Reach.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\BreakInTurn"};

using Step = std::vector<EdgePlaces>;  // edges that are broken at once, by the sets to which they belong

// Has edges that hang together by their vertices broken in one step.
std::vector<Step> GroupsOf(const Topology& body, const std::vector<EdgePlaces>& sets) {
  // A vertex that stands for its group points to itself. Edges 0-1 and 1-2 set next[1] = 0 and
  // then next[2] = 0, so vertex 0 stands for both.
  std::vector<std::uint32_t> next(body.Vertices().size());  // on the way to the vertex that stands for a group
  std::iota(next.begin(), next.end(), 0);
  const auto groupOf = [&](std::uint32_t vertex) {
    while (next[vertex] != vertex) vertex = next[vertex];
    return vertex;
  };
  for (const EdgePlaces& set : sets) {
    for (const std::uint32_t edge : set) next[groupOf(body.Edges()[edge].end)] = groupOf(body.Edges()[edge].start);
  }
  std::map<std::uint32_t, Step> groups;
  for (std::size_t set = 0; set < sets.size(); ++set) {
    for (const std::uint32_t edge : sets[set]) {
      // A step has a list for each set, also an empty one, as only its place tells to which set a
      // list belongs.
      Step& group = groups.try_emplace(groupOf(body.Edges()[edge].start), sets.size()).first->second;
      group[set].push_back(edge);
    }
  }
  std::vector<Step> steps;
  for (auto& [vertex, group] : groups) steps.push_back(std::move(group));
  return steps;
}

// Has convex edges broken apart from concave ones.
HWxResult FindKinds(const Topology& body, const std::vector<EdgePlaces>& sets, std::vector<Step>& steps) {
  return KernelCall([&]() -> HWxResult {
    Step convex(sets.size()), concave(sets.size());
    bool hasConvex = false, hasConcave = false;
    for (std::size_t set = 0; set < sets.size(); ++set) {
      for (const std::uint32_t edge : sets[set]) {
        const bool isConvex = MeetingAt(body, edge).kind == EMeeting::Convex;
        (isConvex ? convex : concave)[set].push_back(edge);
        (isConvex ? hasConvex : hasConcave) = true;
      }
    }
    // With one kind only, the split would give the same step again, and the recursion through Take
    // would not end.
    if (!hasConvex || !hasConcave) return Fail(E_EdgeTooWide, 1);
    steps = {convex, concave};
    return {};
  });
}

// What is left of an edge in a body where others have been broken
std::uint32_t FindLeft(const Topology& before, std::uint32_t edge, const Topology& now) {
  const BRepAdaptor_Curve curve(before.Kernel().edges[edge]);
  // The middle comes first, as the ends are the likeliest to be gone. With parameters from 0 to
  // 10, the points are at 5, 4, 6, 2.5, 7.5, 1 and 9.
  for (const double share : {0.5, 0.4, 0.6, 0.25, 0.75, 0.1, 0.9}) {
    const gp_Pnt point = curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), share));
    const std::uint32_t found = EdgeAt(now, point);
    const auto isAt = [&](std::uint32_t vertex) {
      return BRep_Tool::Pnt(now.Kernel().vertices[vertex]).Distance(point) < kNearest;
    };
    // Several edges meet at a vertex, and EdgeAt gives just the first of them, so a point there
    // doesn't tell which edge it is.
    if (found != kNoIndex && !isAt(now.Edges()[found].start) && !isAt(now.Edges()[found].end)) return found;
  }
  return kNoIndex;
}

HWxResult Take(const Topology& body, const std::vector<Step>& steps, const EdgeWork& work, TopologyPtr& broken) {
  TopologyPtr made = std::make_shared<const Topology>(body, body.SharedKernel(), body.SharedMarks());
  for (const Step& step : steps) {
    // Keeps the last body alive while `made` is replaced.
    const TopologyPtr before = made;
    Step left(step.size());
    HWX_TRY(KernelCall([&]() -> HWxResult {
      for (std::size_t set = 0; set < step.size(); ++set) {
        // The steps hold places in the original body, which mean nothing in a later one.
        for (const std::uint32_t edge : step[set]) left[set].push_back(FindLeft(body, edge, *before));
        if (std::ranges::find(left[set], kNoIndex) != left[set].end()) return Fail(E_EdgeTooWide, 2);
      }
      return {};
    }));
    // A step may be split again in here. That ends, since each split gives at least two steps with
    // fewer edges.
    HWX_TRY(BreakInTurn(*before, left, work, made));
  }
  broken = std::move(made);
  return {};
}

}  // namespace

HWxResult BreakInTurn(const Topology& body, const std::vector<EdgePlaces>& edges, const EdgeWork& work,
                      TopologyPtr& broken) {
  HWxResultMessageParent messages;
  const HWxResult done = work.atOnce(body, edges, broken);
  if (done.IsOk() || !body.IsSolid()) return done;
  constexpr std::size_t kMostSteps = 16;  // it takes long to find out that the last one of many has no room
  std::vector<Step> steps = GroupsOf(body, edges);
  const bool areApart = steps.size() > 1;
  if (steps.size() > kMostSteps || (!areApart && !Attempt([&] { return FindKinds(body, edges, steps); }))) return done;
  const auto take = [&]() -> HWxResult {
    TopologyPtr made;
    HWX_TRY(Take(body, steps, work, made));
    HWX_TRY(work.check(body, edges, *made));
    broken = std::move(made);
    return {};
  };
  bool isDone = Attempt(take);
  if (!isDone && !areApart) {
    // Now the concave edges go first. Groups that lie apart get no second try.
    std::ranges::reverse(steps);
    isDone = Attempt(take);
  }
  if (!isDone) return done;
  messages.AbortMessages();
  return {};
}

}  // namespace zox

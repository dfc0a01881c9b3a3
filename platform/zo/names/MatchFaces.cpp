/*
 * Pairs the faces of two versions of one or more bodies, and turns the pairs into new names or
 * into a pairing of whole bodies. Matching does its work in the constructor: Version puts the
 * faces of several bodies into one run of indices, solids are paired first, and for each pair of
 * solids a common move is sought before their faces are paired. Faces that lie where they lay come
 * first, then those reached through neighbours, then the rest by their cost, and each later step
 * pairs only faces without a partner. MatchFaces writes the pairs as a map of names, which
 * WithMatched applies to a body; MatchBodies counts them for each pair of bodies.
 */
#include "zo/names/MatchFaces.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <ElSLib.hxx>
#include <IntTools_Context.hxx>
#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <optional>
#include <span>
#include <tuple>
#include <unordered_set>

#include "zo/body/ExactBox.h"
#include "zo/body/Kernel.h"
#include "zo/body/Parts.h"
#include "zo/names/FaceLook.h"

namespace zox {
namespace {

constexpr double kSame = 1e-5;            // of places on one surface
constexpr std::uint64_t kNewFace = 7001;  // in the names of faces that stand for none

using Faces = std::vector<std::uint32_t>;
using Looks = std::vector<FaceLook>;

// Lows are at 0 to 2 and highs at 3 to 5. The box starts inside out, so that the first face sets
// all six sides; without faces it is returned like that, from 1e100 to -1e100.
Sides BoxAround(const Looks& looks, const Faces& faces) {
  Sides all{1e100, 1e100, 1e100, -1e100, -1e100, -1e100};
  for (const std::uint32_t face : faces) {
    for (int i = 0; i < 3; ++i) {
      all[i] = std::min(all[i], looks[face].box[i]), all[i + 3] = std::max(all[i + 3], looks[face].box[i + 3]);
    }
  }
  return all;
}

// A plane face that is asked for its points
class PlaneFace {
 public:
  // The point is kept after the first call and the argument is not looked at again, so one
  // PlaneFace must be asked with the same face each time. Has keeps its classifier in the same
  // way.
  gp_XYZ PointOf(const TopoDS_Face& face) {
    if (!point_) {
      gp_Pnt found;
      gp_Pnt2d parameters;
      BOPTools_AlgoTools3D::PointInFace(face, found, parameters, new IntTools_Context);
      point_ = found.XYZ();
    }
    return *point_;
  }
  bool Has(const TopoDS_Face& face, const gp_XYZ& point) {
    if (!places_) places_ = std::make_unique<BRepTopAdaptor_FClass2d>(face, kSame);
    double u, v;
    // This projects the point onto the plane and does not test how far away it is. Callers must
    // have compared the surfaces before, and the face has to be a plane for Plane().
    ElSLib::Parameters(BRepAdaptor_Surface(face, false).Plane(), point, u, v);
    // A point on the outline counts as inside, since only TopAbs_OUT is refused.
    return places_->Perform({u, v}) != TopAbs_OUT;
  }

 private:
  std::optional<gp_XYZ> point_;
  std::unique_ptr<BRepTopAdaptor_FClass2d> places_;
};

// The faces of one version, of all of its bodies
struct Version {
  Looks looks;
  std::vector<TopoDS_Face> shapes;
  std::vector<PlaneFace> planes;
  std::vector<Faces> lumps;
  Faces bodies;  // of each face

  // Shifts the indices of each body by what came before it. After a body of 6 faces, face 2 of the
  // next one is 8, and its neighbours are shifted by 6 as well. `looks`, `shapes`, `planes` and
  // `bodies` are parallel, which needs one look for each kernel face, in the same order.
  explicit Version(std::span<const Topology* const> of) {
    for (std::uint32_t body = 0; body < of.size(); ++body) {
      // A null body adds no faces but still uses up its number, so `bodies` holds places in the
      // caller's list.
      if (!of[body]) continue;
      const auto first = static_cast<std::uint32_t>(looks.size()), firstLump = static_cast<std::uint32_t>(lumps.size());
      lumps.resize(firstLump + of[body]->Lumps().size());
      for (FaceLook& look : LooksOf(*of[body])) {
        look.lump += firstLump;
        for (std::uint32_t& face : look.next) face += first;
        lumps[look.lump].push_back(static_cast<std::uint32_t>(looks.size()));
        looks.push_back(std::move(look));
      }
      shapes.insert(shapes.end(), of[body]->Kernel().faces.begin(), of[body]->Kernel().faces.end());
      // Fills in only the faces just added; those of earlier bodies keep their number.
      bodies.resize(looks.size(), body);
    }
    planes.resize(looks.size());
  }
};

// The new faces sorted by a sum of their places that hardly two of them share
class Places {
 public:
  Places(const Looks& looks, const Faces& faces) : looks_(looks) {
    for (const std::uint32_t face : faces) sums_.emplace_back(Sum(looks[face].box), face);
    std::ranges::sort(sums_);
  }
  // Compares in full only the faces whose sum is close. The weights add up to 3.317, so six sides
  // that are each off by kSame move the sum by no more than 3.317 * kSame, well inside the window
  // of 10 * kSame. Different boxes with nearly equal sums only cost one more comparison.
  bool Have(const FaceLook& look) const {
    const double sum = Sum(look.box), near = 10 * kSame;
    for (auto at = std::ranges::lower_bound(sums_, std::pair(sum - near, 0u));
         at != sums_.end() && at->first < sum + near; ++at) {
      const FaceLook& there = looks_[at->second];
      if (AreEqual(look.box, there.box) && look.HasSurfaceOf(there)) return true;
    }
    return false;
  }

 private:
  static double Sum(const Sides& box) {
    return box[0] + 0.618 * box[1] + 0.414 * box[2] + 0.732 * box[3] + 0.236 * box[4] + 0.317 * box[5];
  }
  // Only referred to, so the looks must outlive this object and keep their order.
  const Looks& looks_;
  std::vector<std::pair<double, std::uint32_t>> sums_;
};

// How the body has changed in one direction, where everything may have kept its distance from either end or the middle,
// its share of the whole, or its place.
struct Stretch {
  double low, size, lowNow, sizeNow;

  Stretch(const Sides& body, const Sides& bodyNow, int axis)
      : low(body[axis]), size(SizeOf(body, axis)), lowNow(bodyNow[axis]), sizeNow(SizeOf(bodyNow, axis)) {}

  // A body that is flat along the axis has no shares; 0 avoids dividing by its size.
  double Share(double length) const { return size > kSame ? length / size * sizeNow : 0; }
  // How far something is from where it should be
  double ShiftOf(double place, double placeNow) const {
    // The least of five deviations counts. In a body from 0 to 100 that now goes from 0 to 200, a
    // side at 90 costs nothing at 90 (low end), 190 (high end), 180 (share) or 140 (40 beyond the
    // middle). At 150 it costs 10, by the middle.
    const double at = place - low, now = placeNow - lowNow;
    return std::min({std::abs(at - now), std::abs(size - at - sizeNow + now), std::abs(Share(at) - now),
                     std::abs(at - size / 2 - now + sizeNow / 2), std::abs(place - placeNow)});
  }
  double ChangeOf(double length, double lengthNow) const {
    // A length may stay, leave the rest as it was, or keep its share: when the body grows from 100
    // to 200, a length of 20 may become 20, 120 or 40 at no cost.
    return std::min({std::abs(length - lengthNow), std::abs(size - length - sizeNow + lengthNow),
                     std::abs(Share(length) - lengthNow)});
  }
};

struct Difference {
  double shift = 0, size = 0;

  // Both results are sums of lengths over the three axes: `shift` has a term for each of the six
  // sides, `size` one for each extent.
  Difference(const Sides& face, const Sides& faceNow, const Sides& body, const Sides& bodyNow) {
    for (int axis = 0; axis < 3; ++axis) {
      const Stretch stretch(body, bodyNow, axis);
      // A bore keeps its radius where all else is scaled: then its middle is in its place.
      const double middle = (face[axis] + face[axis + 3]) / 2, middleNow = (faceNow[axis] + faceNow[axis + 3]) / 2;
      // Let a body grow from 100 to 200 while a bore from 15 to 25 goes to 35 to 45. By ShiftOf
      // each side is 5 off, but the middle went from 20 to 40, which is its share, so both sides
      // count 0.
      const double ofMiddle = std::abs(stretch.Share(middle - body[axis]) - middleNow + bodyNow[axis]);
      for (const int side : {axis, axis + 3}) shift += std::min(ofMiddle, stretch.ShiftOf(face[side], faceNow[side]));
      size += stretch.ChangeOf(SizeOf(face, axis), SizeOf(faceNow, axis));
    }
  }
};

class Matching {
 public:
  Matching(std::span<const Topology* const> before, std::span<const Topology* const> after)
      : old_(before), now_(after), ofOld_(old_.looks.size(), kNoIndex), ofNow_(now_.looks.size(), kNoIndex) {
    PairLumps();
  }

  // kNoIndex when the new face has no partner. Several new faces may give the same old one, as
  // pieces of a parted face do.
  std::uint32_t Old(std::uint32_t after) const { return ofNow_[after]; }
  const Version& Before() const { return old_; }
  const Version& After() const { return now_; }

 private:
  // A new face that lies where an old one lay, or a piece of it
  struct Stay {
    std::uint32_t before, after;
    double common;
  };
  struct Choice {
    std::uint32_t before, after;
    // `apart` comes from the places and stays; `cost` is worked out again in each round, when more
    // neighbours have partners.
    double apart, cost;
  };

  std::vector<Stay> FindStays(const Faces& before, const Faces& after, const BlockMove& move);
  BlockMove FindMove(const Faces& before, const Faces& after);
  void PairLumps();
  void PairFaces(const Faces& before, const Faces& after);
  void PairStaying(std::vector<Stay> stays);
  void PairByPlace(const Faces& before, const Faces& after);
  std::vector<Choice> ChoicesOf(const Faces& before, const Faces& after) const;
  bool PairClearOnes(std::vector<Choice>& choices);
  void PairByNeighbours(const Faces& before);

  void Pair(std::uint32_t before, std::uint32_t after) { ofOld_[before] = after, ofNow_[after] = before; }
  bool IsFree(const Choice& choice) const {
    return ofOld_[choice.before] == kNoIndex && ofNow_[choice.after] == kNoIndex;
  }
  // The two lists do not mirror each other where faces were parted or joined, so it is enough that
  // one of them has the pair.
  bool AreOne(std::uint32_t before, std::uint32_t after) const {
    return ofOld_[before] == after || ofNow_[after] == before;
  }
  double StrangenessOf(std::uint32_t before, std::uint32_t after) const;
  std::uint32_t OnlyOneLike(const FaceLook& look, const Faces& faces, const Looks& looks, const Faces& partners) const;
  bool HasItsNeighbours(std::uint32_t before) const;

  // These must be declared before the partner lists, which the constructor sizes from them.
  Version old_, now_;
  Looks moved_;          // the old ones where a move of the whole brings them
  Faces ofOld_, ofNow_;  // partners: of a parted face its largest piece, of one that was joined to another the whole
};

// One face can be in several stays, on either side, because it may have been parted or joined. Not
// const, since `planes` keeps the points and classifiers that are computed on the way.
std::vector<Matching::Stay> Matching::FindStays(const Faces& before, const Faces& after, const BlockMove& move) {
  std::vector<Stay> stays;
  Faces sorted = after;
  std::ranges::sort(sorted, {}, [&](std::uint32_t face) { return now_.looks[face].box[0]; });
  for (const std::uint32_t i : before) {
    const FaceLook look = old_.looks[i].Moved(move);
    for (const std::uint32_t k : sorted) {
      const FaceLook& other = now_.looks[k];
      // The new faces are sorted by their low x, so all later ones begin even further away and the
      // search for this old face is over.
      if (other.box[0] > look.box[3] + kSame) break;
      if (other.box[3] < look.box[0] - kSame || !look.HasSurfaceOf(other)) continue;
      const double common = Common(look.box, other.box);
      if (common == 0) continue;
      // On one plane the boxes of two faces can overlap where the faces do not, as with an L and a
      // face in its corner. So equal boxes are asked for, or an inner point of one face that lies
      // in the other. The old point is moved forward and the new one back, as each classifier
      // knows only its own unmoved shape.
      const bool isThere = look.kind != SurfaceKind::Plane || AreEqual(look.box, other.box) ||
                           now_.planes[k].Has(now_.shapes[k], move(old_.planes[i].PointOf(old_.shapes[i]))) ||
                           old_.planes[i].Has(old_.shapes[i], move.Back(now_.planes[k].PointOf(now_.shapes[k])));
      if (isThere) stays.push_back({i, k, common});
    }
  }
  return stays;
}

// How the whole was moved, turned, mirrored or scaled: only when most faces lie where that brings them, and few where
// they were.
BlockMove Matching::FindMove(const Faces& before, const Faces& after) {
  const Places places(now_.looks, after);
  const auto count = [&](const BlockMove& move) {
    const auto isThere = [&](std::uint32_t face) { return places.Have(old_.looks[face].Moved(move)); };
    return static_cast<std::size_t>(std::ranges::count_if(before, isThere));
  };
  const auto [fewer, most] = std::minmax({before.size(), after.size()});
  const std::size_t stayed = count({});
  // If half of the larger number of faces or more are where they were, no move is tried.
  if (2 * stayed >= most) return {};
  BlockMove best;
  std::size_t found = stayed;
  for (const BlockMove& move : MovesBetween(BoxAround(old_.looks, before), BoxAround(now_.looks, after))) {
    const std::size_t there = count(move);
    // Of moves with equal counts one that does not mirror wins, so a symmetrical body is not taken
    // for its mirror image.
    if (there > found || (there == found && best.IsMirroring() && !move.IsMirroring())) best = move, found = there;
  }
  // With 20 faces on both sides of which 3 stayed, a move must bring more than 10 of them onto new
  // ones. From 18 on it is taken at once. Below that it is taken only if fewer than 10 old faces
  // have stayed in the wider sense of FindStays, where the outline may have changed.
  if (2 * found <= fewer || found <= 2 * stayed) return {};
  if (10 * found >= 9 * most) return best;
  std::unordered_set<std::uint32_t> staying;  // also with other outlines
  for (const Stay& stay : FindStays(before, after, {})) staying.insert(stay.before);
  return 2 * staying.size() < fewer ? best : BlockMove();
}

// Solids stand for those with which they share the most faces that have stayed, or else space.
void Matching::PairLumps() {
  Faces before(old_.looks.size()), after(now_.looks.size());
  std::iota(before.begin(), before.end(), 0), std::iota(after.begin(), after.end(), 0);
  // With one solid on each side there is nothing to choose, even if they have no place in common.
  if (old_.lumps.size() == 1 && now_.lumps.size() == 1) return PairFaces(before, after);
  const BlockMove move = FindMove(before, after);
  std::map<std::pair<std::uint32_t, std::uint32_t>, int> shared;
  for (const Stay& stay : FindStays(before, after, move)) {
    ++shared[{old_.looks[stay.before].lump, now_.looks[stay.after].lump}];
  }
  // Counts and spaces are negated so that the ascending sort puts the most shared faces first and
  // then the larger common space. The indices settle ties in the same way each time.
  std::vector<std::tuple<int, double, std::uint32_t, std::uint32_t>> pairs;
  for (std::uint32_t i = 0; i < old_.lumps.size(); ++i) {
    const Sides box = move(BoxAround(old_.looks, old_.lumps[i]));
    for (std::uint32_t k = 0; k < now_.lumps.size(); ++k) {
      const double space = Common(box, BoxAround(now_.looks, now_.lumps[k]));
      const auto faces = shared.find({i, k});
      const int count = faces == shared.end() ? 0 : faces->second;
      if (space > 0 || count > 0) pairs.emplace_back(-count, -space, i, k);
    }
  }
  std::ranges::sort(pairs);
  std::vector<bool> isPaired(old_.lumps.size()), isTaken(now_.lumps.size());
  // Each solid is used once, by the best pair that finds both still free. The faces of a solid
  // that is left over stay without partners.
  for (const auto& [_, space, i, k] : pairs) {
    if (isPaired[i] || isTaken[k]) continue;
    isPaired[i] = isTaken[k] = true;
    PairFaces(old_.lumps[i], now_.lumps[k]);
  }
}

void Matching::PairFaces(const Faces& before, const Faces& after) {
  // Sought again for these faces alone, so two solids of a body may have moved differently.
  const BlockMove move = FindMove(before, after);
  // Sized for all old faces, because neighbours are given by their index in the whole; only the
  // entries of `before` are filled here.
  moved_.resize(old_.looks.size());
  for (const std::uint32_t face : before) moved_[face] = old_.looks[face].Moved(move);
  // The order matters: the search by neighbours spreads from faces that have stayed, and the
  // search by place weighs its choices by the partners found until then.
  PairStaying(FindStays(before, after, move));
  PairByNeighbours(before);
  PairByPlace(before, after);
}

void Matching::PairStaying(std::vector<Stay> stays) {
  std::ranges::sort(stays, [](const Stay& a, const Stay& b) {
    return std::tuple(-a.common, a.before, a.after) < std::tuple(-b.common, b.before, b.after);
  });
  // The largest common box comes first. If old A is now in pieces 1 (6 in common) and 2 (4 in
  // common), both get A, while A gets 1 and keeps it.
  for (const auto& [before, after, _] : stays) {
    if (ofNow_[after] == kNoIndex) ofNow_[after] = before;
    if (ofNow_[after] == before && ofOld_[before] == kNoIndex) ofOld_[before] = after;
  }
  // This is for old faces whose new ones all went to others. If A (6 in common) and B (4) were
  // joined into 1, then 1 has A, and B gets 1 only here.
  for (const auto& [before, after, _] : stays) {
    if (ofOld_[before] == kNoIndex) ofOld_[before] = after;
  }
}

// The share of the neighbours with partners that have theirs elsewhere
double Matching::StrangenessOf(std::uint32_t before, std::uint32_t after) const {
  // Old neighbours agree or differ; new ones add only what differs, as those that agree were
  // counted from the old side. Two that agree and one on each side that differs give 2 / 4 = 0.5.
  // Neighbours without partners say nothing, and if none has one the result is 0.5, between both
  // ends.
  const Faces &next = moved_[before].next, &nextNow = now_.looks[after].next;
  int agree = 0, differ = 0;
  for (const std::uint32_t face : next) {
    if (ofOld_[face] == kNoIndex) continue;
    const bool isBeside = std::ranges::any_of(nextNow, [&](std::uint32_t other) { return AreOne(face, other); });
    ++(isBeside ? agree : differ);
  }
  for (const std::uint32_t face : nextNow) {
    if (ofNow_[face] == kNoIndex) continue;
    differ += std::ranges::none_of(next, [&](std::uint32_t other) { return AreOne(other, face); });
  }
  return agree + differ ? static_cast<double>(differ) / (agree + differ) : 0.5;
}

std::vector<Matching::Choice> Matching::ChoicesOf(const Faces& before, const Faces& after) const {
  const Sides from = BoxAround(moved_, before), to = BoxAround(now_.looks, after);
  const double size = std::min(Diagonal(from), Diagonal(to));
  std::vector<Choice> choices;
  for (const std::uint32_t i : before) {
    if (ofOld_[i] != kNoIndex) continue;
    for (const std::uint32_t k : after) {
      if (ofNow_[k] != kNoIndex || !moved_[i].CanBe(now_.looks[k])) continue;
      const Difference difference(moved_[i].box, now_.looks[k].box, from, to);
      const double shift = difference.shift / size, change = difference.size / size;
      // For a diagonal of 200 the sides may be off by less than 100 in sum, and once that reaches
      // 10 the extents must agree to less than 1. So only a face that keeps its size can go far.
      if (shift < 0.5 && (shift < 0.05 || change < 0.005)) choices.push_back({i, k, shift + change, 0});
    }
  }
  return choices;
}

// The faces that have not stayed go by their places in the whole and by their neighbours, the clearest first. With each
// that is found, more is known of the neighbours of others.
void Matching::PairByPlace(const Faces& before, const Faces& after) {
  // The loop ends, because a round that returns true has paired at least its cheapest clear
  // choice, which is then erased.
  std::vector<Choice> choices = ChoicesOf(before, after);
  while (PairClearOnes(choices)) std::erase_if(choices, [&](const Choice& choice) { return !IsFree(choice); });
}

bool Matching::PairClearOnes(std::vector<Choice>& choices) {
  constexpr double kMost = 0.3;
  struct Costs {
    double least = 1e9, next = 1e9;
  };
  std::vector<Costs> old(old_.looks.size()), now(now_.looks.size());
  for (Choice& choice : choices) {
    choice.cost = choice.apart + 0.2 * StrangenessOf(choice.before, choice.after);
    for (Costs* costs : {&old[choice.before], &now[choice.after]}) {
      // `next` has to be set before `least`, for it takes over the cost that is pushed out. Costs
      // of 0.3, 0.1 and 0.2 in turn leave 0.1 as the least and 0.2 as the next.
      costs->next = std::min(costs->next, std::max(costs->least, choice.cost));
      costs->least = std::min(costs->least, choice.cost);
    }
  }
  std::vector<Choice> clear;
  for (const Choice& choice : choices) {
    const Costs &one = old[choice.before], &other = now[choice.after];
    const bool isBest = choice.cost == one.least && choice.cost == other.least && choice.cost <= kMost;
    // The second best choice of either face must be well behind: for a cost of 0.1 it has to be
    // above 0.155. Two equal choices of one face rule each other out, so no face is in two clear
    // ones.
    if (isBest && std::min(one.next, other.next) > 1.5 * choice.cost + 0.005) clear.push_back(choice);
  }
  if (clear.empty()) return false;
  // If the cheapest costs 0.02, those up to 0.04 are paired now. The others wait, since the new
  // pairs change what their neighbours say.
  const double limit = 1.5 * std::ranges::min(clear, {}, &Choice::cost).cost + 0.01;
  for (const Choice& choice : clear) {
    if (choice.cost <= limit) Pair(choice.before, choice.after);
  }
  return true;
}

// The only face without a partner that can be this one; kNoIndex when there is none or another one.
std::uint32_t Matching::OnlyOneLike(const FaceLook& look, const Faces& faces, const Looks& looks,
                                    const Faces& partners) const {
  std::uint32_t found = kNoIndex;
  for (const std::uint32_t face : faces) {
    if (partners[face] != kNoIndex || !look.CanBe(looks[face])) continue;
    if (found != kNoIndex) return kNoIndex;
    found = face;
  }
  return found;
}

bool Matching::HasItsNeighbours(std::uint32_t before) const {
  // The face must have a partner, and `next` must be ascending for the binary search. An old
  // neighbour without a partner looks for kNoIndex, which is no neighbour, so the answer is no.
  const Faces &next = moved_[before].next, &nextNow = now_.looks[ofOld_[before]].next;
  return next.size() == nextNow.size() && std::ranges::all_of(next, [&](std::uint32_t face) {
           return std::ranges::binary_search(nextNow, ofOld_[face]);
         });
}

// Where only sizes have changed, the faces hang together as before: beside one that has its partner, the only one of
// its look stands for the only one there. It must fit with all of its neighbours then. Where the one beside it is as it
// was, a face elsewhere is another one.
void Matching::PairByNeighbours(const Faces& before) {
  Faces reached, found;
  std::ranges::copy_if(before, std::back_inserter(reached), [&](std::uint32_t i) { return ofOld_[i] != kNoIndex; });
  // `reached` grows while it is walked, so that pairs spread from pair to pair. An index stays
  // valid when push_back moves the elements, an iterator would not.
  for (std::size_t at = 0; at < reached.size(); ++at) {
    const FaceLook &beside = moved_[reached[at]], &besideNow = now_.looks[ofOld_[reached[at]]];
    if (AreEqual(beside.box, besideNow.box)) continue;
    for (const std::uint32_t i : beside.next) {
      if (ofOld_[i] != kNoIndex) continue;
      const std::uint32_t k = OnlyOneLike(moved_[i], besideNow.next, now_.looks, ofNow_);
      // The choice must be the only one from both sides: k may be the only one for i while another
      // old face fits k as well.
      if (k == kNoIndex || OnlyOneLike(now_.looks[k], beside.next, moved_, ofOld_) != i) continue;
      Pair(i, k);
      reached.push_back(i), found.push_back(i);
    }
  }
  while (true) {
    // Taking back one pair can leave another without its neighbour, so this repeats until all that
    // remain fit. Only pairs found here are taken back, not those that have stayed.
    const auto strange = std::ranges::partition(found, [&](std::uint32_t i) { return HasItsNeighbours(i); });
    if (strange.empty()) return;
    // The entry of the new face goes first, as it is reached through that of the old one.
    for (const std::uint32_t i : strange) ofNow_[ofOld_[i]] = kNoIndex, ofOld_[i] = kNoIndex;
    found.erase(strange.begin(), strange.end());
  }
}

// Of faces that took others in, the parts stand for each other by their places: another one may have come first.
void NameParts(const Topology& before, std::uint32_t old, const Topology& after, std::uint32_t now, NewNames& names) {
  const Faces oldParts = PartsOf(before, old), parts = PartsOf(after, now);
  if (oldParts.empty() || parts.empty()) return;
  const auto boxOf = [](const TopoDS_Shape& shape) {
    const BBox box = BoxOf(shape);
    return Sides{box.Min().x, box.Min().y, box.Min().z, box.Max().x, box.Max().y, box.Max().z};
  };
  const Sides from = boxOf(before.Kernel().shape), to = boxOf(after.Kernel().shape);
  std::vector<std::tuple<double, EntityName, EntityName>> pairs;  // distance, part, old part
  for (const std::uint32_t part : parts) {
    const EntityName name = after.Links()->joined[part].first;
    // Holds unless an old part is found below, as for the surplus when there are more parts than
    // before.
    names[name] = Mix(name, kNewFace);
    for (const std::uint32_t one : oldParts) {
      const Difference difference(boxOf(before.Kernel().parts[one]), boxOf(after.Kernel().parts[part]), from, to);
      pairs.emplace_back(difference.shift + difference.size, name, before.Links()->joined[one].first);
    }
  }
  std::ranges::sort(pairs);
  std::unordered_set<EntityName> named, taken;
  for (const auto& [_, name, oldName] : pairs) {
    // The nearest pairs come first, and each new part and each old name is used once.
    if (named.contains(name) || taken.contains(oldName)) continue;
    names[name] = oldName;
    named.insert(name), taken.insert(oldName);
  }
}

}  // namespace

HWxResult MatchFaces(const Topology& before, const Topology& after, NewNames& names) {
  return KernelCall([&]() -> HWxResult {
    const Topology *const old = &before, *const now = &after;
    const Matching matching({&old, 1}, {&now, 1});
    std::uint64_t history = kNewFace;  // a name that was lost in an earlier version must not come back elsewhere
    // A sum does not depend on the order of the old faces.
    for (const Face& face : before.Faces()) history += face.name;
    for (std::uint32_t i = 0; i < after.Faces().size(); ++i) {
      const EntityName name = after.Faces()[i].name;
      const std::uint32_t partner = matching.Old(i);
      names[name] = partner == kNoIndex ? Mix(name, history) : before.Faces()[partner].name;
      // This comes after the face has its entry: its first part has the same name, and may replace
      // the entry by the old part that lies nearest.
      if (partner != kNoIndex) NameParts(before, partner, after, i, names);
    }
    return {};
  });
}

TopologyPtr WithMatched(const Topology& body, const NewNames& names) {
  std::unordered_map<EntityName, int> uses;
  // If P and Q both stand for T, they can't both be called T in one body. They become Mix(T, P)
  // and Mix(T, Q) with T as their origin; a name that is used once is taken as it is.
  for (const auto& [name, old] : names) ++uses[old];
  NewNames own = names;
  Origins origins;
  for (auto& [name, now] : own) {
    if (uses[now] < 2) continue;
    origins.emplace_back(Mix(now, name), now);
    now = origins.back().first;
  }
  // The faces need their new names first, because WithOrigins drops origins to which no name in
  // the body leads.
  const TopologyPtr named = WithNames(body, own);
  return origins.empty() ? named : WithOrigins(*named, origins);
}

HWxResult MatchBodies(const std::vector<TopologyPtr>& before, const std::vector<TopologyPtr>& after,
                      std::vector<std::uint32_t>& places) {
  return KernelCall([&]() -> HWxResult {
    std::vector<const Topology*> old, now;
    for (const TopologyPtr& body : before) old.push_back(body.get());
    for (const TopologyPtr& body : after) now.push_back(body.get());
    const Matching matching(old, now);
    std::map<std::pair<std::uint32_t, std::uint32_t>, int> shared;
    for (std::uint32_t i = 0; i < matching.After().looks.size(); ++i) {
      const std::uint32_t partner = matching.Old(i);
      if (partner != kNoIndex) ++shared[{matching.Before().bodies[partner], matching.After().bodies[i]}];
    }
    std::vector<std::tuple<int, std::uint32_t, std::uint32_t>> pairs;
    for (const auto& [pair, count] : shared) pairs.emplace_back(-count, pair.first, pair.second);
    std::ranges::sort(pairs);
    places.assign(after.size(), kNoIndex);
    // The most common faces go first; ties go to the lower old place, then to the lower new one.
    // An old place is given only once, so of a body that fell in two only one half gets it.
    for (const auto& [_, place, body] : pairs) {
      if (places[body] == kNoIndex && std::ranges::find(places, place) == places.end()) places[body] = place;
    }
    return {};
  });
}

}  // namespace zox

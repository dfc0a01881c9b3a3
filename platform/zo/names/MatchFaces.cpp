#include "zo/names/MatchFaces.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <Bnd_Box.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <queue>
#include <tuple>
#include <unordered_set>

#include "zo/body/Kernel.h"
#include "zo/body/Parts.h"

namespace zox {
namespace {

constexpr double kSame = 1e-5;            // of places on one surface
constexpr double kLooksAlike = 0.97;      // cosine of 14 degrees
constexpr std::uint64_t kNewFace = 7001;  // in the names of faces that stand for none

// The box around a body
class Frame {
 public:
  explicit Frame(const Topology& body) {
    Bnd_Box box;
    BRepBndLib::Add(body.Kernel().shape, box);
    corner_ = box.CornerMin().XYZ(), size_ = box.CornerMax().XYZ() - corner_;
  }
  // The middle of a face in it, 0 to 1
  gp_XYZ PlaceOf(const TopoDS_Face& face) const {
    Bnd_Box box;
    BRepBndLib::Add(face, box);
    const gp_XYZ half = (box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2 - corner_;
    return {half.X() / size_.X(), half.Y() / size_.Y(), half.Z() / size_.Z()};
  }

 private:
  gp_XYZ corner_, size_;
};

// A face by what tells it from others
struct Look {
  SurfaceKind kind;
  gp_Dir direction;  // its normal, or the axis of a round one
  gp_Pnt at;         // a point of the plane or axis
  std::array<double, 2> radii{};
  bool isHollow = false;            // a round one that looks to its axis
  gp_XYZ place;
  std::vector<std::uint32_t> next;  // faces that it has an edge with

  Look(const TopoDS_Face& face, const Frame& frame);

  bool IsRound() const {
    return kind != SurfaceKind::Plane && kind != SurfaceKind::Spline && kind != SurfaceKind::Revolution;
  }
  bool CanBe(const Look& other) const {
    const double turn = direction.Dot(other.direction);
    return kind == other.kind && isHollow == other.isHollow && (IsRound() ? std::abs(turn) : turn) > kLooksAlike;
  }
  bool HasSurfaceOf(const Look& other) const;
};

Look::Look(const TopoDS_Face& face, const Frame& frame) : place(frame.PlaceOf(face)) {
  const BRepAdaptor_Surface surface(face);
  const PointAndNormal middle = MiddleOf(face);
  const auto round = [&](SurfaceKind itsKind, const gp_Ax1& axis, double first, double second) {
    kind = itsKind, at = axis.Location(), direction = axis.Direction(), radii = {first, second};
    const gp_Vec out(at, middle.point);
    const gp_Vec along = kind == SurfaceKind::Sphere ? gp_Vec() : gp_Vec(direction) * out.Dot(direction);
    isHollow = kind == SurfaceKind::Torus ? ((out - along).Normalized() * first - out).Dot(middle.normal) > 0
                                          : (out - along).Dot(middle.normal) < 0;
  };
  switch (surface.GetType()) {
    case GeomAbs_Cylinder:
      round(SurfaceKind::Cylinder, surface.Cylinder().Axis(), surface.Cylinder().Radius(), 0);
      break;
    case GeomAbs_Cone:
      round(SurfaceKind::Cone, {surface.Cone().Apex(), surface.Cone().Axis().Direction()}, surface.Cone().SemiAngle(),
            0);
      break;
    case GeomAbs_Sphere:
      round(SurfaceKind::Sphere, {surface.Sphere().Location(), gp::DZ()}, surface.Sphere().Radius(), 0);
      break;
    case GeomAbs_Torus:
      round(SurfaceKind::Torus, surface.Torus().Axis(), surface.Torus().MajorRadius(), surface.Torus().MinorRadius());
      break;
    default:
      kind = surface.GetType() == GeomAbs_Plane ? SurfaceKind::Plane : SurfaceKind::Spline;
      at = middle.point, direction = middle.normal;
  }
}

bool Look::HasSurfaceOf(const Look& other) const {
  const gp_Vec between(at, other.at);
  const bool alongAxis = kind == SurfaceKind::Cylinder;
  const double apart = kind == SurfaceKind::Plane ? std::abs(between.Dot(direction))
                       : alongAxis                ? between.Crossed(direction).Magnitude()
                                                  : between.Magnitude();
  return apart < kSame && std::abs(direction.Dot(other.direction)) > 1 - 1e-9 &&
         std::abs(radii[0] - other.radii[0]) < kSame && std::abs(radii[1] - other.radii[1]) < kSame;
}

std::vector<Look> LooksOf(const Topology& body) {
  const Frame frame(body);
  std::vector<Look> looks;
  looks.reserve(body.Faces().size());
  for (const TopoDS_Face& face : body.Kernel().faces) looks.emplace_back(face, frame);
  for (const Coedge& coedge : body.Coedges()) {
    if (coedge.partner == kNoIndex || coedge.loop == kNoIndex) continue;
    const std::uint32_t face = body.Links()->FaceOf(coedge),
                        other = body.Links()->FaceOf(body.Coedges()[coedge.partner]);
    if (face != other) looks[face].next.push_back(other), looks[other].next.push_back(face);
  }
  for (Look& look : looks) {
    std::ranges::sort(look.next);
    look.next.erase(std::unique(look.next.begin(), look.next.end()), look.next.end());
  }
  return looks;
}

// Two faces of which one can stand for the other.
struct Candidate {
  std::uint32_t before, after;
  bool sameSurface;
  double distance;  // between their places in the boxes
};

struct Candidates {
  std::vector<Candidate> all;
  std::vector<std::vector<std::uint32_t>> ofBefore, ofAfter;  // by face

  Candidates(const std::vector<Look>& before, const std::vector<Look>& after)
      : ofBefore(before.size()), ofAfter(after.size()) {
    for (std::uint32_t i = 0; i < before.size(); ++i) {
      for (std::uint32_t j = 0; j < after.size(); ++j) {
        if (!before[i].CanBe(after[j])) continue;
        ofBefore[i].push_back(static_cast<std::uint32_t>(all.size()));
        ofAfter[j].push_back(static_cast<std::uint32_t>(all.size()));
        all.push_back({i, j, before[i].HasSurfaceOf(after[j]), (before[i].place - after[j].place).Modulus()});
      }
    }
  }
};

// Finds partners for all faces from some that are given.
class Matching {
 public:
  Matching(const std::vector<Look>& before, const std::vector<Look>& after, const Candidates& candidates)
      : before_(before),
        after_(after),
        candidates_(candidates),
        fits_(candidates.all.size()),
        old_(after.size(), kNoIndex),
        new_(before.size(), kNoIndex) {}

  void Pair(std::uint32_t before, std::uint32_t after) {
    if (new_[before] == kNoIndex && old_[after] == kNoIndex) new_[before] = after, old_[after] = before;
  }
  void PairAll();

  // The neighbours that are paired with each other, less those that have partners elsewhere
  int Fit(std::uint32_t before, std::uint32_t after) const;
  bool KeptNeighbours(std::uint32_t before) const {
    const std::uint32_t after = new_[before];
    return after != kNoIndex && before_[before].next.size() == after_[after].next.size() &&
           Fit(before, after) == static_cast<int>(before_[before].next.size());
  }
  int Sum() const {
    int sum = 0;
    for (std::uint32_t i = 0; i < new_.size(); ++i) {
      if (new_[i] != kNoIndex) sum += Fit(i, new_[i]) + (before_[i].HasSurfaceOf(after_[new_[i]]) ? 3 : 0);
    }
    return sum;
  }
  std::uint32_t Old(std::uint32_t after) const { return old_[after]; }

 private:
  using Entry = std::tuple<int, bool, double, std::uint32_t>;  // fit, same surface, nearness, candidate: best last

  Entry EntryOf(std::uint32_t candidate) const {
    const Candidate& at = candidates_.all[candidate];
    return {fits_[candidate], at.sameSurface, -at.distance, candidate};
  }
  bool IsFree(std::uint32_t candidate) const {
    const Candidate& at = candidates_.all[candidate];
    return new_[at.before] == kNoIndex && old_[at.after] == kNoIndex;
  }
  bool IsClear(std::uint32_t candidate) const;
  void Judge(std::uint32_t candidate) {
    if (!IsFree(candidate)) return;
    const int fit = Fit(candidates_.all[candidate].before, candidates_.all[candidate].after);
    if (fit == fits_[candidate]) return;
    fits_[candidate] = fit;
    queue_.push(EntryOf(candidate));
  }

  const std::vector<Look>&before_, &after_;
  const Candidates& candidates_;
  std::vector<int> fits_;
  std::priority_queue<Entry> queue_;
  std::vector<std::uint32_t> old_, new_;  // partners of each face of `after`, and of `before`
};

int Matching::Fit(std::uint32_t before, std::uint32_t after) const {
  int fit = 0;
  for (const std::uint32_t face : before_[before].next) {
    if (new_[face] != kNoIndex) fit += std::ranges::binary_search(after_[after].next, new_[face]) ? 1 : -1;
  }
  for (const std::uint32_t face : after_[after].next) {
    if (old_[face] != kNoIndex && !std::ranges::binary_search(before_[before].next, old_[face])) --fit;
  }
  return fit;
}

// Whether nothing fits either of the two as well; among equals, one that is twice as near as the next.
bool Matching::IsClear(std::uint32_t candidate) const {
  const auto [fit, sameSurface, nearness, _] = EntryOf(candidate);
  const auto rivals = [&, fit = fit, sameSurface = sameSurface, distance = -nearness](const auto& others) {
    return std::ranges::any_of(others, [&](std::uint32_t other) {
      return other != candidate && IsFree(other) && fits_[other] == fit &&
             candidates_.all[other].sameSurface == sameSurface && candidates_.all[other].distance < 2 * distance + 1e-6;
    });
  };
  const Candidate& at = candidates_.all[candidate];
  return !rivals(candidates_.ofBefore[at.before]) && !rivals(candidates_.ofAfter[at.after]);
}

void Matching::PairAll() {
  for (std::uint32_t i = 0; i < fits_.size(); ++i) {
    fits_[i] = Fit(candidates_.all[i].before, candidates_.all[i].after);
    queue_.push(EntryOf(i));
  }
  std::vector<std::uint32_t> unclear;
  bool paired = false;
  while (!queue_.empty()) {
    const Entry entry = queue_.top();
    queue_.pop();
    const std::uint32_t candidate = std::get<3>(entry);
    if (IsFree(candidate) && std::get<0>(entry) == fits_[candidate]) {
      if (IsClear(candidate)) {
        const auto [before, after, sameSurface, distance] = candidates_.all[candidate];
        Pair(before, after);
        paired = true;
        for (const std::uint32_t next : before_[before].next) {
          if (new_[next] == kNoIndex)
            std::ranges::for_each(candidates_.ofBefore[next], [&](std::uint32_t at) { Judge(at); });
        }
        for (const std::uint32_t next : after_[after].next) {
          if (old_[next] == kNoIndex)
            std::ranges::for_each(candidates_.ofAfter[next], [&](std::uint32_t at) { Judge(at); });
        }
      } else {
        unclear.push_back(candidate);
      }
    }
    if (queue_.empty() && paired) {  // others went, so what was unclear may be clear now
      for (const std::uint32_t again : unclear) queue_.push(EntryOf(again));
      unclear.clear();
      paired = false;
    }
  }
}

// Of faces that took others in, the parts stand for each other by their places: another one may have come first.
void NameParts(const Topology& before, std::uint32_t old, const Topology& after, std::uint32_t now, NewNames& names) {
  const std::vector<std::uint32_t> oldParts = PartsOf(before, old), parts = PartsOf(after, now);
  if (oldParts.empty() || parts.empty()) return;
  const Frame from(before), to(after);
  std::vector<std::tuple<double, EntityName, EntityName>> pairs;  // distance, part, old part
  for (const std::uint32_t part : parts) {
    const gp_XYZ place = to.PlaceOf(after.Kernel().parts[part]);
    const EntityName name = after.Links()->joined[part].first;
    names[name] = Mix(name, kNewFace);
    for (const std::uint32_t one : oldParts) {
      const double distance = (from.PlaceOf(before.Kernel().parts[one]) - place).Modulus();
      pairs.emplace_back(distance, name, before.Links()->joined[one].first);
    }
  }
  std::ranges::sort(pairs);
  std::unordered_set<EntityName> named, taken;
  for (const auto& [_, name, oldName] : pairs) {
    if (named.contains(name) || taken.contains(oldName)) continue;
    names[name] = oldName;
    named.insert(name), taken.insert(oldName);
  }
}

NewNames NamesFor(const Topology& before, const Topology& after, const std::vector<Look>& old,
                  const std::vector<Look>& now, const Matching& matching) {
  NewNames names;
  for (std::uint32_t i = 0; i < now.size(); ++i) {
    const std::uint32_t partner = matching.Old(i);
    const EntityName name = after.Faces()[i].name;
    if (partner != kNoIndex &&
        (matching.KeptNeighbours(partner) || matching.Fit(partner, i) > 0 || old[partner].HasSurfaceOf(now[i]))) {
      names[name] = before.Faces()[partner].name;
      NameParts(before, partner, after, i, names);
    } else if (before.Find(EntityKind::Face, name) != kNoIndex) {
      names[name] = Mix(name, kNewFace);
    }
  }
  return names;
}

}  // namespace

HWxResult MatchFaces(const Topology& before, const Topology& after, NewNames& names) {
  return KernelCall([&]() -> HWxResult {
    const std::vector<Look> old = LooksOf(before), now = LooksOf(after);
    const Candidates candidates(old, now);
    Matching byName(old, now, candidates), bySurface(old, now, candidates), byPlace(old, now, candidates);
    std::vector<std::uint32_t> named;
    for (std::uint32_t i = 0; i < old.size(); ++i) {
      const std::uint32_t same = after.Find(EntityKind::Face, before.Faces()[i].name);
      if (same != kNoIndex) byName.Pair(i, same), named.push_back(i);
    }
    const auto isAlone = [&](const std::vector<std::uint32_t>& others) {
      return std::ranges::count_if(others, [&](std::uint32_t at) { return candidates.all[at].sameSurface; }) == 1;
    };
    for (const Candidate& at : candidates.all) {
      if (at.sameSurface && isAlone(candidates.ofBefore[at.before]) && isAlone(candidates.ofAfter[at.after])) {
        bySurface.Pair(at.before, at.after);
      }
    }
    for (Matching* matching : {&byName, &bySurface, &byPlace}) matching->PairAll();
    const Matching* best = &byName;
    if (named.empty() || !std::ranges::all_of(named, [&](std::uint32_t face) { return byName.KeptNeighbours(face); })) {
      for (const Matching* matching : {&bySurface, &byPlace}) {
        if (matching->Sum() > best->Sum()) best = matching;
      }
    }
    names = NamesFor(before, after, old, now, *best);
    return {};
  });
}

}  // namespace zox

#include "zo/edges/BreakEdges.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <mutex>
#include <numbers>
#include <ranges>

#include "hwx/HWxResultMessageParent.h"
#include "zo/body/EdgeFrame.h"
#include "zo/body/Moments.h"
#include "zo/body/NameLog.h"
#include "zo/body/Parts.h"
#include "zo/body/Reach.h"
#include "zo/body/Settle.h"
#include "zo/body/Touch.h"
#include "zo/cut/Operations.h"
#include "zo/edges/BreakInTurn.h"
#include "zo/edges/EdgeTools.h"
#include "zo/edges/OnlyEdges.h"
#include "zo/edges/RoundBand.h"
#include "zo/names/Names.h"
#include "zo/names/Naming.h"
#include "zo/offset/OffsetFaces.h"
#include "zo/simplify/Pockets.h"
#include "zo/simplify/RemoveFaces.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\BreakEdges"};

// Factors that make what the new faces reach a little longer
constexpr double kMargin = 1.001, kLidMargin = 1.01;

gp_Pnt MiddleOf(const TopoDS_Edge& edge) {
  const BRepAdaptor_Curve curve(edge);
  return curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
}

bool IsOn(const TopoDS_Edge& edge, const gp_Pnt& point) {
  return Touch(BRepBuilderAPI_MakeVertex(point).Vertex(), edge, kNearest);
}

double DistanceBetween(const TopoDS_Edge& edge, const TopoDS_Face& face) {
  double distance = 1e100;
  const auto measure = [&]() -> HWxResult {
    const BRepExtrema_DistShapeShape between(edge, face);
    if (!between.IsDone()) return Fail(E_KernelFailed, 41);
    distance = between.Value();
    return {};
  };
  if (Attempt(measure)) return distance;
  // Points on the circle stand in for it: the kernel gives up on some beside cylinders.
  constexpr int kPoints = 32;
  const BRepAdaptor_Curve curve(edge);
  const double first = curve.FirstParameter(), step = (curve.LastParameter() - first) / kPoints;
  for (int i = 0; i <= kPoints; ++i) {
    const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(curve.Value(first + i * step));
    distance = std::min(distance, BRepExtrema_DistShapeShape(point, face).Value());
  }
  return distance;
}

struct FacePair {
  EntityName first = 0, second = 0;
  bool operator==(const FacePair&) const = default;
};
// The whole faces beside an edge, the lesser name first
FacePair PairAt(const Topology& body, std::uint32_t edge) {
  const Coedge& use = body.Coedges()[body.Edges()[edge].coedge];
  if (use.partner == kNoIndex) return {};
  const auto faceOf = [&](const Coedge& coedge) {
    return WholeOf(body, body.Faces()[body.Links()->FaceOf(coedge)].name);
  };
  const EntityName a = faceOf(use), b = faceOf(body.Coedges()[use.partner]);
  return {std::min(a, b), std::max(a, b)};
}

// Finds edges into which a notch has divided one: the vertices on both sides of the gap are no ends of it.
class Gaps {
 public:
  Gaps(const Topology& body, std::span<const EdgePlaces> sets) : body_(body) {
    for (const EdgePlaces& edges : sets) {
      for (std::size_t i = 0; i < edges.size(); ++i) {
        const auto isBefore = [&](std::uint32_t edge) { return PairAt(body, edge) == PairAt(body, edges[i]); };
        if (std::any_of(edges.begin(), edges.begin() + static_cast<std::ptrdiff_t>(i), isBefore)) continue;
        FindAlong(edges[i], edges);
      }
    }
  }

  bool IsEmpty() const { return vertices_.empty(); }
  bool Contains(std::uint32_t vertex) const { return std::ranges::find(vertices_, vertex) != vertices_.end(); }

 private:
  struct Stretch {
    double from, to;
    std::uint32_t edge;
  };

  // Finds all pieces of the line or circle between the same two faces, also those that are not chosen.
  void FindAlong(std::uint32_t first, const EdgePlaces& chosen) {
    const BRepAdaptor_Curve whole(body_.Kernel().edges[first]);
    if (whole.GetType() != GeomAbs_Line && whole.GetType() != GeomAbs_Circle) return;
    const FacePair pair = PairAt(body_, first);
    std::vector<Stretch> stretches;
    for (std::uint32_t edge = 0; edge < body_.Edges().size(); ++edge) {
      if (!(PairAt(body_, edge) == pair)) continue;
      const BRepAdaptor_Curve curve(body_.Kernel().edges[edge]);
      const gp_Pnt middle = MiddleOf(body_.Kernel().edges[edge]);
      const double at = ParameterOn(whole, middle), half = (curve.LastParameter() - curve.FirstParameter()) / 2;
      if (curve.GetType() == whole.GetType() && whole.Value(at).Distance(middle) < kNearest) {
        stretches.push_back({at - half, at + half, edge});
      }
    }
    std::ranges::sort(stretches, {}, &Stretch::from);
    const auto isChosen = [&](const Stretch& stretch) {
      return std::ranges::find(chosen, stretch.edge) != chosen.end();
    };
    for (std::size_t i = 0; i < stretches.size(); ++i) {
      const bool isLast = i + 1 == stretches.size();
      if (isLast && whole.GetType() == GeomAbs_Line) break;
      const Stretch &before = stretches[i], &after = stretches[isLast ? 0 : i + 1];
      constexpr double kTurn = 2 * std::numbers::pi;
      const double gap = after.from - before.to + (isLast ? kTurn : 0);
      // Of a circle the greater part may be missing from the start.
      const bool isNotch = gap > kNearest && (whole.GetType() == GeomAbs_Line || gap < kTurn / 2);
      if (!isNotch || !isChosen(before) || !isChosen(after)) continue;
      vertices_.push_back(VertexAt(before.edge, whole.Value(before.to)));
      vertices_.push_back(VertexAt(after.edge, whole.Value(after.from)));
    }
  }

  static double ParameterOn(const BRepAdaptor_Curve& curve, const gp_Pnt& point) {
    return curve.GetType() == GeomAbs_Line ? ElCLib::Parameter(curve.Line(), point)
                                           : ElCLib::Parameter(curve.Circle(), point);
  }

  std::uint32_t VertexAt(std::uint32_t edge, const gp_Pnt& point) const {
    const Edge& ends = body_.Edges()[edge];
    const auto distance = [&](std::uint32_t vertex) {
      return BRep_Tool::Pnt(body_.Kernel().vertices[vertex]).Distance(point);
    };
    return distance(ends.start) < distance(ends.end) ? ends.start : ends.end;
  }

  const Topology& body_;
  std::vector<std::uint32_t> vertices_;
};

// The edge in which another one goes on without a bend past the end of one of its uses, with the faces on both sides
std::uint32_t FindNext(const Topology& body, std::uint32_t edge, const Coedge& use) {
  const TopologyLinks& links = *body.Links();
  const auto frameOf = [&](std::uint32_t at, const Coedge& coedge, double share) {
    const std::uint32_t face = links.FaceOf(coedge);
    return EdgeFrame(EdgeInFace(body, at, face), body.Kernel().faces[face], share);
  };
  for (const Coedge& next : body.Coedges()) {
    if (next.edge == edge || next.partner == kNoIndex || links.StartOf(next) != links.EndOf(use)) continue;
    const EdgeFrame before = frameOf(edge, use, 1), after = frameOf(next.edge, next, 0);
    if (before.along.Angle(after.along) > kSmoothCurves || before.normal.Angle(after.normal) > kSmoothFaces) continue;
    const gp_Vec otherBefore = frameOf(edge, body.Coedges()[use.partner], 0).normal,
                 otherAfter = frameOf(next.edge, body.Coedges()[next.partner], 1).normal;
    if (otherBefore.Angle(otherAfter) < kSmoothFaces) return next.edge;
  }
  return kNoIndex;
}

// The edges of each set, and after them those in which they go on smoothly
std::vector<EdgePlaces> RunsOf(const Topology& body, const std::vector<EdgePlaces>& sets, const EdgeBreaker& breaker) {
  std::vector<bool> isKnown(body.Edges().size());
  for (const EdgePlaces& set : sets) {
    for (const std::uint32_t edge : set) isKnown[edge] = true;
  }
  std::vector<EdgePlaces> runs = sets;
  for (std::size_t set = 0; set < sets.size(); ++set) {
    EdgePlaces& run = runs[set];
    for (std::size_t i = 0; i < run.size(); ++i) {
      const Coedge& use = body.Coedges()[body.Edges()[run[i]].coedge];
      if (use.partner == kNoIndex) continue;
      for (const Coedge* way : {&use, &body.Coedges()[use.partner]}) {
        const std::uint32_t next = FindNext(body, run[i], *way);
        if (next == kNoIndex || isKnown[next] || !breaker.MayTake(set, body, next)) continue;
        isKnown[next] = true;
        run.push_back(next);
      }
    }
  }
  return runs;
}

BrokenEdge AsBroken(const Topology& body, std::uint32_t edge, std::size_t set, const EdgeBreaker& breaker) {
  const Meeting meeting = MeetingAt(body, edge);
  return {edge, meeting.kind, breaker.Reach(set, meeting.angle), breaker.SectionAt(set, body, edge, meeting.angle)};
}

// Runs the kernel's operation on one body: it shows what that takes along, what it makes, and what lies in its way.
class Trial {
 public:
  Trial(FeatureName feature, TopologyPtr body, std::vector<EdgePlaces> sets, const EdgeBreaker& breaker)
      : feature_(feature), body_(std::move(body)), sets_(std::move(sets)), breaker_(breaker) {}

  HWxResult Make() {
    HWX_TRY(WritableCopy(*body_, copy_, true));  // the kernel makes splines longer where it needs more of them
    HWX_TRY(KernelCall([&] { return FindChains(); }));
    (void)Attempt([&] { return Build(); });
    return {};
  }

  const TopologyPtr& Result() const { return result_; }
  HWxResult Finish() {
    const TopologyPtr made = result_;
    for (const Chain& chain : chains_) {
      std::vector<EntityName> faces;
      for (std::size_t face = 0; face < made->Faces().size(); ++face) {
        const auto isIt = [&](const TopoDS_Face& one) { return one.IsSame(made->Kernel().faces[face]); };
        if (std::ranges::any_of(chain.made, isIt, &NewFace::face)) faces.push_back(made->Faces()[face].name);
      }
      HWX_TRY(breaker_.Finish(feature_, chain.set, faces, result_));
    }
    return {};
  }
  // Whether new faces end before they reach another one, so that the kernel had to close them.
  bool HasStumps() const {
    const Topology& body = *result_;
    std::vector<std::uint32_t> madeOf(body.Faces().size(), kNoIndex);
    for (const Chain& chain : chains_) {
      for (const NewFace& made : chain.made) {
        const auto isIt = [&](const TopoDS_Face& face) { return face.IsSame(made.face); };
        const auto found = std::ranges::find_if(body.Kernel().faces, isIt);
        if (found != body.Kernel().faces.end()) madeOf[found - body.Kernel().faces.begin()] = made.edge;
      }
    }
    for (std::uint32_t face = 0; face < madeOf.size(); ++face) {
      const EntityName name = body.Faces()[face].name;
      const auto comesFrom = [&](const Face& old) { return body.ComesFrom(name, old.name); };
      const bool isOld =
          copy_->Find(EntityKind::Face, name) != kNoIndex || std::ranges::any_of(copy_->Faces(), comesFrom);
      if (madeOf[face] == kNoIndex && isOld) continue;
      // It lies between the faces beside its edge, or in a corner between several edges.
      const FacePair sides = madeOf[face] == kNoIndex ? FacePair() : PairAt(*copy_, madeOf[face]);
      bool isAtFirst = false, isAtSecond = false, isCorner = false;
      std::uint32_t edge = madeOf[face];
      for (const Border& border : BordersOf(body, face)) {
        const EntityName beside = body.Faces()[border.face].name;
        isAtFirst |= body.ComesFrom(beside, sides.first);
        isAtSecond |= body.ComesFrom(beside, sides.second);
        const std::uint32_t other = madeOf[border.face];
        isCorner |= edge != kNoIndex && other != kNoIndex && other != edge;
        if (edge == kNoIndex) edge = other;
      }
      if (!isCorner && !(isAtFirst && isAtSecond)) return true;
    }
    return false;
  }
  bool Takes(std::uint32_t edge) const {
    return std::ranges::any_of(chains_, [&](const Chain& chain) { return chain.Has(edge); });
  }
  const std::vector<bool>& Beside() const { return beside_; }

  // Finds faces that would be reached and are not beside the edge, nor at its ends.
  HWxResult FindObstacles(std::vector<std::uint32_t>& inTheWay) const {
    return KernelCall([&]() -> HWxResult {
      const Gaps gaps(*copy_, sets_);
      for (const Chain& chain : chains_) {
        const std::vector<bool> own = FacesOf(chain, gaps);
        for (std::uint32_t face = 0; face < own.size(); ++face) {
          if (own[face] || !IsReached(face, chain) || IsUntouched(face, chain)) continue;
          if (beside_[face]) return Fail(E_EdgeTooWide, 205);  // another edge of it is broken, too
          if (std::ranges::find(inTheWay, face) == inTheWay.end()) inTheWay.push_back(face);
        }
      }
      return {};
    });
  }

  std::vector<BrokenEdge> Broken() const {
    std::vector<BrokenEdge> broken;
    for (const Chain& chain : chains_) {
      for (const ChainEdge& edge : chain.edges) broken.push_back(AsBroken(*copy_, edge.edge, chain.set, breaker_));
    }
    return broken;
  }

  // The faces beside broken edges, with how far the new ones reach on them
  std::vector<FaceDistance> Sides(EMeeting kind) const {
    std::vector<FaceDistance> sides;
    for (const Chain& chain : chains_) {
      for (const ChainEdge& edge : chain.edges) {
        if (edge.kind != kind) continue;
        for (const EntityName face : {edge.faces.first, edge.faces.second}) {
          const auto known = std::ranges::find(sides, face, &FaceDistance::face);
          if (known == sides.end()) {
            sides.push_back({face, edge.reach});
          } else {
            known->distance = std::max(known->distance, edge.reach);
          }
        }
      }
    }
    return sides;
  }

 private:
  struct ChainEdge {
    std::uint32_t edge;
    EMeeting kind;
    double reach;
    FacePair faces;
  };
  struct NewFace {
    TopoDS_Face face;
    std::uint32_t edge;  // along which it was made
  };
  struct Chain {
    std::size_t set = 0;
    std::vector<ChainEdge> edges{};
    std::vector<NewFace> made{};
    bool Has(std::uint32_t edge) const { return std::ranges::find(edges, edge, &ChainEdge::edge) != edges.end(); }
  };

  HWxResult FindChains() {
    const KernelBody& kernel = copy_->Kernel();
    operation_ = breaker_.On(*copy_, sets_);
    if (GoOn()) operation_ = breaker_.On(*copy_, sets_);
    beside_.assign(copy_->Faces().size(), false);
    chains_.resize(static_cast<std::size_t>(operation_->NbContours()));
    for (std::size_t set = 0; set < sets_.size(); ++set) {
      for (const std::uint32_t edge : sets_[set]) {
        const int chain = operation_->Contour(kernel.edges[edge]);
        if (chain == 0) return Fail(E_EdgeTooWide, 245);  // smooth, or of a single face
        chains_[static_cast<std::size_t>(chain - 1)].set = set;
      }
    }
    for (std::size_t i = 0; i < chains_.size(); ++i) {
      const int chain = static_cast<int>(i + 1);
      for (int e = 1; e <= operation_->NbEdges(chain); ++e) {
        const auto isSame = [&](const TopoDS_Edge& edge) { return edge.IsSame(operation_->Edge(chain, e)); };
        const auto found = std::ranges::find_if(kernel.edges, isSame);
        const auto edge = static_cast<std::uint32_t>(found - kernel.edges.begin());
        const Meeting meeting = MeetingAt(*copy_, edge);
        const double reach = breaker_.Reach(chains_[i].set, meeting.angle);
        chains_[i].edges.push_back({edge, meeting.kind, reach, PairAt(*copy_, edge)});
        const Coedge& use = copy_->Coedges()[copy_->Edges()[edge].coedge];
        beside_[copy_->Links()->FaceOf(use)] = true;
        beside_[copy_->Links()->FaceOf(copy_->Coedges()[use.partner])] = true;
      }
    }
    return {};
  }

  // Takes along what the kernel leaves out: it stops where the faces on one side meet in an edge that becomes smooth
  // only at its end, as round the circle of a loft from a square.
  bool GoOn() {
    std::vector<EdgePlaces> longer = sets_;
    const auto follow = [&]() -> HWxResult {
      const std::vector<EdgePlaces> runs = RunsOf(*copy_, sets_, breaker_);
      for (std::size_t set = 0; set < sets_.size(); ++set) {
        for (const std::uint32_t next : std::span(runs[set]).subspan(sets_[set].size())) {
          if (operation_->Contour(copy_->Kernel().edges[next]) == 0) longer[set].push_back(next);
        }
      }
      return {};
    };
    if (!Attempt(follow) || longer == sets_) return false;
    sets_ = std::move(longer);
    return true;
  }

  HWxResult Build() {
    HWX_TRY(BuildAlone(*operation_));
    if (!operation_->IsDone()) return Fail(E_KernelFailed, 268);
    Naming naming(feature_);
    TopTools_IndexedDataMapOfShapeListOfShape faces;
    TopExp::MapShapesAndAncestors(operation_->Shape(), TopAbs_EDGE, TopAbs_FACE, faces);
    for (Chain& chain : chains_) {
      for (const ChainEdge& edge : chain.edges) {
        const auto section = breaker_.SectionAt(chain.set, *copy_, edge.edge, MeetingAt(*copy_, edge.edge).angle);
        for (const TopoDS_Shape& face : operation_->Generated(copy_->Kernel().edges[edge.edge])) {
          if (section) MakeBandRound(TopoDS::Face(face), faces, section->radius);
          naming.Keep(face, NameOfBroken(feature_, *copy_, edge.edge));
          chain.made.push_back({TopoDS::Face(face), edge.edge});
        }
      }
    }
    naming.Follow(*copy_, *operation_);
    const Tolerances loose(operation_->Shape());
    Tighten(operation_->Shape());
    TopologyPtr result;
    if (!Attempt([&] { return naming.Publish(operation_->Shape(), result); })) {
      loose.BringBack(operation_->Shape());
      if (Vagueness(operation_->Shape()) > kVague) return Fail(E_InvalidResult, 396);
      HWX_TRY(naming.Publish(operation_->Shape(), result));
    }
    if (result->IsSolid() != copy_->IsSolid()) return Fail(E_InvalidResult, 283);
    result_ = std::move(result);
    return {};
  }

  // Marks the faces beside the edges of a chain, with all their pieces, and round its ends.
  std::vector<bool> FacesOf(const Chain& chain, const Gaps& gaps) const {
    std::vector<EntityName> beside;
    std::vector<bool> ends(copy_->Vertices().size()), own(copy_->Faces().size());
    for (const ChainEdge& edge : chain.edges) {
      beside.insert(beside.end(), {edge.faces.first, edge.faces.second});
      const Edge& broken = copy_->Edges()[edge.edge];
      for (const std::uint32_t end : {broken.start, broken.end}) ends[end] = !gaps.Contains(end);
    }
    for (std::size_t face = 0; face < own.size(); ++face) {
      own[face] = std::ranges::find(beside, WholeOf(*copy_, copy_->Faces()[face].name)) != beside.end();
    }
    for (const Coedge& coedge : copy_->Coedges()) {
      const std::uint32_t face = copy_->Links()->FaceOf(coedge);
      if (face != kNoIndex && ends[copy_->Links()->StartOf(coedge)]) own[face] = true;
    }
    return own;
  }

  bool IsReached(std::uint32_t face, const Chain& chain) const {
    return std::ranges::any_of(chain.edges, [&](const ChainEdge& edge) {
      const TopoDS_Edge& shape = copy_->Kernel().edges[edge.edge];
      const TopoDS_Face& other = copy_->Kernel().faces[face];
      const double reach = kMargin * edge.reach;
      return BoxesTouch(shape, other, reach) && DistanceBetween(shape, other) < reach;
    });
  }

  // Whether the new faces keep clear of a face.
  bool IsUntouched(std::uint32_t face, const Chain& chain) const {
    const std::uint32_t now = result_ ? result_->Find(EntityKind::Face, copy_->Faces()[face].name) : kNoIndex;
    if (now == kNoIndex) return false;
    const TopoDS_Face& left = result_->Kernel().faces[now];
    const double before = AreaOf(copy_->Kernel().faces[face]);
    if (!beside_[face] && std::abs(AreaOf(left) - before) > 1e-9 * std::max(1.0, before)) return false;
    bool isClear = false;
    (void)Attempt([&]() -> HWxResult {
      isClear = std::ranges::none_of(chain.made, [&](const NewFace& made) { return Touch(made.face, left, kNearest); });
      return {};
    });
    return isClear;
  }

  FeatureName feature_;
  TopologyPtr body_, copy_, result_;
  std::vector<EdgePlaces> sets_;
  const EdgeBreaker& breaker_;
  std::unique_ptr<BRepFilletAPI_LocalOperation> operation_;
  std::vector<Chain> chains_;
  std::vector<bool> beside_;  // faces, of any chain
};

// Has obstacles step aside from the edges of a body, one after the other.
class Clearing {
 public:
  Clearing(FeatureName feature, const Topology& body, std::vector<EdgePlaces> edges, const EdgeBreaker& breaker)
      : feature_(feature),
        body_(std::make_shared<const Topology>(body, body.SharedKernel(), body.SharedMarks())),
        healed_(body_),
        edges_(std::move(edges)),
        breaker_(breaker) {
    for (const EdgePlaces& set : edges_) {
      std::vector<gp_Pnt>& middles = middles_.emplace_back();
      for (const std::uint32_t edge : set) middles.push_back(MiddleOf(body.Kernel().edges[edge]));
    }
  }

  HWxResult Break(TopologyPtr& broken) {
    constexpr int kMostTurns = 5;  // a hole that crosses a removed one grows into its place
    for (int turn = 0; turn < kMostTurns; ++turn) {
      Trial trial(feature_, healed_, edges_, breaker_);
      HWX_TRY(trial.Make());
      if (Attempt([&] { return Accept(trial, broken); })) return {};
      if (turn > 0 && Attempt([&] { return AcceptTools(trial, broken); })) return {};
      std::vector<std::uint32_t> obstacles;
      HWX_TRY(trial.FindObstacles(obstacles));
      if (obstacles.empty()) return Fail(E_EdgeTooWide, 370);
      if (turn == 0) NoteOthers(trial);
      HWxResult removed;
      if (!body_->IsSolid() || !Attempt([&] { return removed = Remove(obstacles, trial.Beside()); })) {
        return removed == E_EdgeTooWide ? Fail(E_EdgeTooWide, 368) : Fail(E_EdgeBlocked, 367);
      }
    }
    return Fail(E_EdgeBlocked, 369);
  }

 private:
  // Takes what the kernel has made.
  HWxResult Accept(Trial& trial, TopologyPtr& broken) const {
    if (!trial.Result() || trial.HasStumps()) return Fail(E_EdgeTooWide, 358);
    std::vector<std::uint32_t> obstacles;  // of a sheet nobody can tell whether material has come or gone
    if (!body_->IsSolid()) HWX_TRY(trial.FindObstacles(obstacles));
    if (!obstacles.empty()) return Fail(E_EdgeBlocked, 371);
    HWX_TRY(trial.Finish());
    return PutTogether(trial, trial.Result(), broken);
  }

  // Without what stood in the way tools can do it where the new face takes a whole one.
  HWxResult AcceptTools(const Trial& trial, TopologyPtr& broken) const {
    TopologyPtr made;
    HWX_TRY(BreakByTools(feature_, *healed_, RunsOf(*healed_, edges_, breaker_), breaker_, made));
    return PutTogether(trial, std::move(made), broken);
  }

  // Puts the obstacles back, and accepts the whole if only the edges have changed. That must hold before, too: from
  // uniting parts with a torn body the kernel may never come back.
  HWxResult PutTogether(const Trial& trial, TopologyPtr made, TopologyPtr& broken) const {
    const auto isRight = [&](const Topology& before) {
      return !body_->IsSolid() || HasOnlyBroken(before, *healed_, trial.Broken(), *made);
    };
    if (!isRight(*healed_)) return Fail(E_EdgeTooWide, 482);
    if (healed_ != body_) {
      HWX_TRY(Complete(trial, made));
      if (!isRight(*body_)) return Fail(E_EdgeTooWide, 480);
    }
    broken = std::move(made);
    return {};
  }

  // Removes obstacles one by one: for two notches in a round rim at once the kernel does not come back. What can't be
  // removed may do no harm, as a wall behind the edge does none, or one at which a face beside that ends.
  HWxResult Remove(const std::vector<std::uint32_t>& obstacles, const std::vector<bool>& beside) {
    const TopologyPtr before = healed_;
    std::vector<bool> stays = beside;
    HWxResult blocked;
    for (const std::uint32_t obstacle : obstacles) {
      if (stays[obstacle]) continue;  // gone with another one
      const HWxResult removed = RemovePart(*before, obstacle, stays);
      if (!removed.IsOk() && blocked.IsOk())
        blocked = EndsAny(*before, obstacle, beside) ? Fail(E_EdgeTooWide, 388) : removed;
    }
    return healed_ == before ? blocked : FindEdges();
  }

  // Removes the pocket or the boss that a face belongs to. Its faces stay away from then on.
  HWxResult RemovePart(const Topology& before, std::uint32_t obstacle, std::vector<bool>& stays) {
    std::vector<std::uint32_t> part = PartWithin(before, obstacle, EMeeting::Convex, stays),
                               boss = PartWithin(before, obstacle, EMeeting::Concave, stays);
    if (boss.size() == 1 && before.Faces()[obstacle].kind == SurfaceKind::Plane) boss.clear();  // the floor of a pocket
    if (part.empty() || (!boss.empty() && boss.size() < part.size())) part = boss;
    if (part.empty()) return Fail(E_EdgeTooWide, 380);  // it goes over into a face beside the edge
    std::vector<EntityName> faces;
    for (const std::uint32_t face : part) faces.push_back(before.Faces()[face].name);
    if (TouchFreeform(before, part, faces)) return Fail(E_EdgeBlocked, 387);
    HWX_TRY(RemoveFaces(feature_, *healed_, faces, healed_));
    for (const std::uint32_t face : part) stays[face] = true;
    return {};
  }

  // Whether one of some faces ends at another one, which then is no hole or pocket in it.
  static bool EndsAny(const Topology& body, std::uint32_t other, const std::vector<bool>& faces) {
    return std::ranges::any_of(body.Coedges(), [&](const Coedge& use) {
      return use.partner != kNoIndex && body.Loops()[use.loop].external && faces[body.Links()->FaceOf(use)] &&
             body.Links()->FaceOf(body.Coedges()[use.partner]) == other;
    });
  }

  // Whether a part lies beside a free-form face that stays: from there the kernel may never come back.
  static bool TouchFreeform(const Topology& body, const std::vector<std::uint32_t>& part,
                            const std::vector<EntityName>& faces) {
    const TopologyLinks& links = *body.Links();
    const auto isFreeform = [&](EntityName name) {
      const std::uint32_t face = body.Find(EntityKind::Face, name);
      return face != kNoIndex && body.Faces()[face].kind == SurfaceKind::Spline &&
             std::ranges::find(faces, name) == faces.end();
    };
    return std::ranges::any_of(part, [&](std::uint32_t face) {
      return std::ranges::any_of(Neighbours(links, body.Faces()[face]), isFreeform);
    });
  }

  // Finds the edges on which the middles of the old ones lie.
  HWxResult FindEdges() {
    for (std::size_t set = 0; set < edges_.size(); ++set) {
      edges_[set].clear();
      for (const gp_Pnt& middle : middles_[set]) {
        const std::uint32_t edge = EdgeAt(*healed_, middle);
        if (edge == kNoIndex) return Fail(E_NoEffect, 403);
        if (std::ranges::find(edges_[set], edge) == edges_[set].end()) edges_[set].push_back(edge);
        // The edge is refused when a notch was between it and one that is to stay sharp.
        for (const gp_Pnt& other : others_) {
          if (IsOn(healed_->Kernel().edges[edge], other)) return Fail(E_NoEffect, 408);
        }
      }
    }
    return {};
  }

  void NoteOthers(const Trial& trial) {
    for (std::uint32_t edge = 0; edge < body_->Edges().size(); ++edge) {
      if (!trial.Takes(edge)) others_.push_back(MiddleOf(body_->Kernel().edges[edge]));
    }
  }

  // Puts the obstacles back. A boss stands on the new faces, too, and a hole at the foot of a wall stays open.
  HWxResult Complete(const Trial& trial, TopologyPtr& made) const {
    SetAside parts;
    HWX_TRY(TakeAside(feature_, *body_, *healed_, parts));
    HWX_TRY(PushLids(trial.Sides(EMeeting::Convex), EBoolean::Intersect, parts.skin, parts.bosses));
    HWX_TRY(PushLids(trial.Sides(EMeeting::Concave), EBoolean::Subtract, parts.skin, parts.pockets));
    return PutBack(feature_, *made, parts, made);
  }

  // What is longer than it was lies within the body where that loses material, and outside where it gains some.
  HWxResult PushLids(const std::vector<FaceDistance>& sides, EBoolean trim, FeatureName skin, TopologyPtr& part) const {
    std::vector<FaceDistance> lids;
    for (const Face& face : part->Faces()) {
      const auto isOf = [&](const FaceDistance& side) { return part->ComesFrom(face.name, Mix(skin, side.face)); };
      const auto side = std::ranges::find_if(sides, isOf);
      if (side != sides.end()) lids.push_back({face.name, kLidMargin * side->distance});
    }
    if (lids.empty()) return {};
    HWX_TRY(OffsetFaces(feature_, *part, lids, part));
    return Combine(feature_, trim, *part, {&body_, 1}, part);
  }

  FeatureName feature_;
  TopologyPtr body_, healed_;
  std::vector<EdgePlaces> edges_;
  std::vector<std::vector<gp_Pnt>> middles_;  // of the edges as they were
  std::vector<gp_Pnt> others_;                // of those that stay sharp
  const EdgeBreaker& breaker_;
};

}  // namespace

HWxResult BuildAlone(BRepFilletAPI_LocalOperation& operation) {
  static std::mutex turn;
  {
    const std::scoped_lock lock(turn);
    HWX_TRY(KernelCall([&]() -> HWxResult {  // of its own, or a fault would jump over the end of the lock
      operation.Build();
      return {};
    }));
  }
  return {};
}

void SetPrecision(BRepFilletAPI_MakeFillet& fillet, double leastRadius) {
  const double off = std::min(1e-4, leastRadius / 1000);
  fillet.SetParams(1e-2, 1e-4, 1e-5, off, 1e-5, 1e-3);  // the others are the kernel's own
}

std::uint32_t EdgeAt(const Topology& body, const gp_Pnt& point) {
  const std::vector<TopoDS_Edge>& edges = body.Kernel().edges;
  const auto found = std::ranges::find_if(edges, [&](const TopoDS_Edge& edge) { return IsOn(edge, point); });
  return found == edges.end() ? kNoIndex : static_cast<std::uint32_t>(found - edges.begin());
}

EntityName NameOfBroken(FeatureName feature, const Topology& body, std::uint32_t edge) {
  const FacePair beside = PairAt(body, edge);
  return Mix(feature, SumOfNames({beside.first, beside.second}));
}

// Whether a solid has changed where edges are broken, with those in which they go on smoothly, and nowhere else.
static HWxResult CheckOnlyBroken(const Topology& body, const std::vector<EdgePlaces>& edges, const EdgeBreaker& breaker,
                                 const Topology& made) {
  return KernelCall([&]() -> HWxResult {
    const std::vector<EdgePlaces> runs = RunsOf(body, edges, breaker);
    std::vector<BrokenEdge> all;
    for (std::size_t set = 0; set < runs.size(); ++set) {
      for (const std::uint32_t edge : runs[set]) all.push_back(AsBroken(body, edge, set, breaker));
    }
    return HasOnlyBroken(body, body, all, made) ? HWxResult() : Fail(E_EdgeTooWide, 481);
  });
}

// Breaks edges at once: by the kernel's own operation, or without that, for it needs faces that go on past the new
// ones.
static HWxResult BreakAtOnce(FeatureName feature, const Topology& body, const std::vector<EdgePlaces>& edges,
                             const EdgeBreaker& breaker, TopologyPtr& broken) {
  HWxResultMessageParent messages;
  const HWxResult done = Clearing(feature, body, edges, breaker).Break(broken);
  const auto byTools = [&]() -> HWxResult {
    TopologyPtr made;
    HWX_TRY(BreakByTools(feature, body, RunsOf(body, edges, breaker), breaker, made));
    HWX_TRY(CheckOnlyBroken(body, edges, breaker, *made));
    broken = std::move(made);
    return {};
  };
  if (!done.IsOk() && !Attempt(byTools)) return done;
  if (!done.IsOk()) messages.AbortMessages();
  return {};
}

// Faces that lie flush give the new face the name of the first, whichever was picked. It comes from that one, too.
static Origins OriginsOfBroken(FeatureName feature, const Topology& body, std::span<const EntityName> picked) {
  Origins origins;
  for (const EntityName name : picked) {
    const EntityName made = NameOfBroken(feature, body, body.Find(EntityKind::Edge, name));
    const EntityName origin = Mix(feature, SumOfNames(KnownFaces(body, EntityKind::Edge, name)));
    const bool isKnown = std::ranges::find(origins, made, &Origins::value_type::first) != origins.end();
    if (origin != made && !isKnown) origins.emplace_back(made, origin);
  }
  return origins;
}

HWxResult BreakEdges(FeatureName feature, const Topology& body, std::vector<EdgePlaces> edges,
                     std::span<const EntityName> picked, const EdgeBreaker& breaker, TopologyPtr& broken) {
  const auto isWrong = [&](std::uint32_t edge) {
    return edge >= body.Edges().size() || body.Kernel().edges[edge].IsNull();
  };
  const auto hasWrong = [&](const EdgePlaces& set) { return std::ranges::any_of(set, isWrong); };
  const auto isEmpty = [](const EdgePlaces& set) { return set.empty(); };
  if (body.Faces().empty() || std::ranges::all_of(edges, isEmpty) || std::ranges::any_of(edges, hasWrong)) {
    return Fail(E_BadInput, 479);
  }
  const EdgeWork work{
      [&](const auto& whole, const auto& sets, auto& made) { return BreakAtOnce(feature, whole, sets, breaker, made); },
      [&](const auto& whole, const auto& sets, const auto& made) {
        return CheckOnlyBroken(whole, sets, breaker, made);
      }};
  HWxResultMessageParent messages;
  const HWxResult done = BreakInTurn(body, edges, work, broken);
  if (done.Code() == E_KernelFailed) {  // which tells nothing to people: faces of others are in the way
    messages.AbortMessages();
    return Fail(E_EdgeTooWide, 483);
  }
  HWX_TRY(done);
  const Origins origins = OriginsOfBroken(feature, body, picked);
  if (!origins.empty()) broken = WithOrigins(*broken, origins);
  return {};
}

}  // namespace zox

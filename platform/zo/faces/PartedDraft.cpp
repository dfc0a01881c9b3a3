/*
 * Gives each face to be tilted a level about which it turns and an angle, and passes these drafts
 * on to be carried out. The level comes from edges of the face, from a given plane, or from a
 * sheet that first splits the body; in the last case Part drafts the halves one by one before they
 * are united again. The three ways lead to Turn, which decides whether fillets stay in place or
 * are taken away first and made anew. EdgesOnWires stands apart and finds edges by their geometry,
 * not by their names.
 */
#include "zo/faces/PartedDraft.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <algorithm>
#include <array>
#include <cmath>

#include "zo/body/Kernel.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Split.h"
#include "zo/entities/Entities.h"
#include "zo/faces/Blends.h"
#include "zo/faces/Draft.h"
#include "zo/faces/LoneDraft.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\PartedDraft"};
// The edges given for one face don't share a plane, so there is no single level about which it
// could turn.
constexpr std::uint32_t E_TwoLevels = 0xE00D0182;

struct Middle {
  WrgPoint3d point;
  WrgVector3d normal;
};
Middle MiddleOf(const Topology& body, std::uint32_t face) {
  const PointAndNormal middle = zox::MiddleOf(body.Kernel().faces[face]);
  return {{middle.point.X(), middle.point.Y(), middle.point.Z()},
          {middle.normal.X(), middle.normal.Y(), middle.normal.Z()}};
}

// The angle as the kernel counts it: from the pull, on its side
double AngleOf(const DraftRule& rule, const WrgVector3d& normal, bool isAbove) {
  // A relative angle starts from the present lean: a normal whose dot product with the pull is 0.5
  // stands at 30 degrees, and a rule of 5 makes 35. The clamp catches rounding just past 1, for
  // which asin would return NaN.
  const double stands = rule.isAbsolute ? 0 : std::asin(std::clamp(normal.dot(rule.pull.normal()), -1.0, 1.0));
  // The lower side leans the other way, hence the minus: an upright wall with 5 and 3 degrees gets
  // 5 above and -3 below. Without a value for below, both sides take the one angle.
  return stands + (isAbove || !rule.below ? rule.angle : -*rule.below);
}

// Some points of an edge.
std::array<gp_Pnt, 4> PointsOf(const TopoDS_Edge& edge) {
  // Both ends and two points between them, so that an arc isn't taken for the straight line that
  // joins its ends.
  const BRepAdaptor_Curve curve(edge);
  const double first = curve.FirstParameter(), length = curve.LastParameter() - first;
  return {curve.Value(first), curve.Value(first + length * 0.3), curve.Value(first + length * 0.5),
          curve.Value(first + length)};
}
// Tests the edge against the line and not the reverse: a short edge lies on a longer line, but the
// longer one doesn't lie on the short.
bool LiesOn(const TopoDS_Edge& edge, const TopoDS_Shape& line) {
  return std::ranges::all_of(PointsOf(edge), [&](const gp_Pnt& point) {
    return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(point).Vertex(), line).Value() < 1e-6;
  });
}
// Whether an edge lies in the plane that stays when the face turns.
bool LiesIn(const TopoDS_Edge& edge, const FaceDraft& draft) {
  return std::ranges::all_of(PointsOf(edge), [&](const gp_Pnt& point) {
    return std::abs((WrgPoint3d(point.X(), point.Y(), point.Z()) - draft.point).dot(draft.normal)) < 1e-6;
  });
}

// Hands over the coedges of all loops, so edges round holes come up, too. The callback can't end
// the walk early.
template <class Use>
void ForEdgesOf(const Topology& body, std::uint32_t face, Use use) {
  const IndexRange loops = body.Faces()[face].loops;
  for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
    const IndexRange coedges = body.Loops()[l].coedges;
    for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) use(body.Coedges()[c]);
  }
}

// DraftAlone is chosen only if the rule doesn't chain and the drafted faces have smooth
// neighbours; every other case goes to DraftFaces.
HWxResult TurnAsTheyAre(FeatureName feature, const Topology& body, const DraftRule& rule,
                        std::span<const FaceDraft> drafts, TopologyPtr& drafted) {
  const bool isAlone = !rule.chains && HaveSmoothNeighbours(body, drafts);
  return (isAlone ? DraftAlone : DraftFaces)(feature, body, rule.pull, drafts, drafted);
}

// Walls reached from a picked face get its level and angle. One that has a draft already keeps it,
// so a face's own pick, or the first chain to reach it, wins.
void TakeChainsAlong(const Topology& body, const DraftRule& rule, std::vector<FaceDraft>& drafts) {
  // Counts by index up to the first size, since push_back makes the vector grow and may move it.
  // With A and B picked and B and C in the chain of A, B is skipped, C is added with A's values,
  // and the loop ends after B.
  for (std::size_t i = 0, picked = drafts.size(); i < picked; ++i) {
    for (const EntityName wall : WallsInChain(body, drafts[i].face, rule.pull)) {
      if (std::ranges::find(drafts, wall, &FaceDraft::face) != drafts.end()) continue;
      drafts.push_back(drafts[i]);
      drafts.back().face = wall;
    }
  }
}

// Drafts as if the fillets were made afterwards.
HWxResult TurnSharp(FeatureName feature, const Topology& body, const DraftRule& rule, std::vector<FaceDraft> drafts,
                    TopologyPtr& drafted) {
  // Has to happen while the fillets are still there: the chain is looked up in the body as given,
  // and its walls count among the faces whose fillets are taken away.
  if (rule.chains) TakeChainsAlong(body, rule, drafts);
  std::vector<EntityName> faces;
  for (const FaceDraft& draft : drafts) faces.push_back(draft.face);
  TopologyPtr sharp;
  std::vector<Blend> blends;
  HWX_TRY(TakeBlendsAway(feature, body, faces, sharp, blends));
  // A drafted face may have gone along with the fillets, and its draft would then name nothing in
  // the sharp body.
  std::erase_if(drafts, [&](const FaceDraft& draft) { return sharp->Find(EntityKind::Face, draft.face) == kNoIndex; });
  HWX_TRY(TurnAsTheyAre(feature, *sharp, rule, drafts, drafted));
  return blends.empty() ? HWxResult() : BlendAgain(feature, *drafted, blends, drafted);
}

// Picks the order of the attempts. The drafts must name faces of this very body, because their
// kinds are looked up in it.
HWxResult Turn(FeatureName feature, const Topology& body, const DraftRule& rule, const std::vector<FaceDraft>& drafts,
               TopologyPtr& drafted) {
  const auto asTheyAre = [&] { return TurnAsTheyAre(feature, body, rule, drafts, drafted); };
  const auto sharp = [&] { return TurnSharp(feature, body, rule, drafts, drafted); };
  if (!rule.blendsAgain) return asTheyAre();
  // A face that turns alone would cut the fillets beside it, and a round one can't.
  if (!rule.chains && HaveSmoothNeighbours(body, drafts)) {
    const auto isFlat = [&](const FaceDraft& draft) {
      return body.Faces()[body.Find(EntityKind::Face, draft.face)].kind == SurfaceKind::Plane;
    };
    // With a round face among them there is no second way, so the error of the sharp attempt is
    // the one returned.
    if (!std::ranges::all_of(drafts, isFlat)) return sharp();
    return Attempt(sharp) ? HWxResult() : asTheyAre();
  }
  // Fillets are taken away only when the plain draft fails; if both fail, the caller gets the
  // second error.
  return Attempt(asTheyAre) ? HWxResult() : sharp();
}

// Refuses faces that were asked for but did not turn: those that have nothing that stays turn with a neighbour, or not
// at all.
HWxResult CheckTurned(const Topology& body, std::span<const std::uint32_t> faces, const Topology& drafted) {
  for (const std::uint32_t face : faces) {
    const std::uint32_t after = drafted.Find(EntityKind::Face, body.Faces()[face].name);
    if (after == kNoIndex) return Fail(E_InvalidResult, 53);
    const Middle old = MiddleOf(body, face), now = MiddleOf(drafted, after);
    // Both tests are needed: a turn about the middle changes only the normal, a parallel shift
    // only the distance. A middle that merely slides within the old plane, because neighbours
    // moved, doesn't count as a change.
    const bool isSame =
        (now.normal - old.normal).length() < 1e-9 && std::abs((now.point - old.point).dot(old.normal)) < 1e-9;
    if (isSame) return Fail(E_NoEffect, 56);
  }
  return {};
}

// Part of a body that a sheet divides into two
class Part {
 public:
  // Keeps references only, so the bodies, the pointer and the rule must outlive the object.
  Part(const Topology& whole, const Topology& sheet, const TopologyPtr& part, const DraftRule& rule, bool isAbove)
      : whole_(whole), sheet_(sheet), part_(part), rule_(rule), isAbove_(isAbove) {}

  HWxResult Draft(FeatureName feature, std::span<const EntityName> faces, TopologyPtr& drafted) const {
    std::vector<FaceDraft> drafts;
    for (const EntityName face : faces) {
      // The cut can leave several pieces of a face in this part, or none. Each piece gets its own
      // level and its own angle.
      for (const std::uint32_t piece : find_pieces(*part_, EntityKind::Face, face)) {
        FaceDraft draft;
        draft.face = part_->Faces()[piece].name;
        HWX_TRY(Hold(piece, draft));
        draft.angle = AngleOf(rule_, MiddleOf(*part_, piece).normal, isAbove_);
        drafts.push_back(draft);
      }
    }
    // A part that has none of the faces is passed on unchanged.
    drafted = part_;
    return drafts.empty() ? HWxResult() : Turn(feature, *part_, rule_, drafts, drafted);
  }

 private:
  // Counts a face as made by the cut if the whole body has no face of that name.
  bool IsCut(std::uint32_t face) const { return whole_.Find(EntityKind::Face, part_->Faces()[face].name) == kNoIndex; }

  // Sets what a face turns about: an edge that stays, a flat sheet, or the edges at which another one has cut the face.
  // These must lie in one plane.
  HWxResult Hold(std::uint32_t piece, FaceDraft& draft) const {
    // Edges that are to stay go before the cut, even if the sheet is flat.
    const EntityName staying = StayingEdgeOf(piece);
    if (staying) return HoldEdge(*part_, staying, draft);
    if (sheet_.Faces().size() == 1 && sheet_.Faces().front().kind == SurfaceKind::Plane) {
      const Middle plane = MiddleOf(sheet_, 0);
      draft.point = plane.point;
      draft.normal = plane.normal;
      return {};
    }
    bool isHeld = false;
    HWxResult result;
    ForEdgesOf(*part_, piece, [&](const Coedge& coedge) {
      // The walk goes on after a failure, so the remaining edges are passed over to keep the first
      // error. An edge without a partner has no face on its other side.
      if (!result.IsOk() || coedge.partner == kNoIndex) return;
      if (!IsCut(part_->Links()->FaceOf(part_->Coedges()[coedge.partner]))) return;
      FaceDraft held = draft;
      result = HoldEdge(*part_, part_->Edges()[coedge.edge].name, held);
      // Planes are the same if their normals are parallel, in either direction, and the offset is
      // nil: level 5 facing up agrees with level 5 facing down, but not with level 7.
      const bool isOther = isHeld && (held.normal.cross(draft.normal).length() > 1e-6 ||
                                      std::abs((held.point - draft.point).dot(draft.normal)) > 1e-6);
      if (result.IsOk() && isOther) result = Fail(E_BadInput, 102);
      isHeld = true;
      draft = held;
    });
    // A piece that doesn't touch the cut has nothing to turn about, and that is an error.
    return result.IsOk() && !isHeld ? Fail(E_BadInput, 106) : result;
  }

  // The edge of a piece that is to stay; the cut leaves it as it was, or a part of it.
  EntityName StayingEdgeOf(std::uint32_t piece) const {
    // Zero stands for no such edge. If several edges match, the last one visited is taken.
    EntityName staying = 0;
    ForEdgesOf(*part_, piece, [&](const Coedge& coedge) {
      const bool stays = std::ranges::any_of(rule_.held, [&](EntityName held) {
        const std::uint32_t edge = whole_.Find(EntityKind::Edge, held);
        // Compares geometry, as the cut may have shortened the edge: of a held edge from 0 to 10
        // cut at 4, the piece is sampled at 0, 1.2, 2 and 4, all of them on the old edge.
        return edge != kNoIndex && LiesOn(part_->Kernel().edges[coedge.edge], whole_.Kernel().edges[edge]);
      });
      if (stays) staying = part_->Edges()[coedge.edge].name;
    });
    return staying;
  }

  const Topology& whole_;
  const Topology& sheet_;
  const TopologyPtr& part_;
  const DraftRule& rule_;
  bool isAbove_;
};

}  // namespace

HWxResult DraftAboutEdges(FeatureName feature, const Topology& body, const DraftRule& rule,
                          std::span<const EntityName> faces, std::span<const EntityName> edges, TopologyPtr& drafted) {
  std::vector<FaceDraft> drafts;
  std::vector<std::uint32_t> others;
  for (const EntityName name : faces) {
    const std::uint32_t face = body.Find(EntityKind::Face, name);
    if (face == kNoIndex) return Fail(E_BadInput, 126);
    std::vector<std::uint32_t> held;
    ForEdgesOf(body, face, [&](const Coedge& coedge) {
      if (std::ranges::find(edges, body.Edges()[coedge.edge].name) != edges.end()) held.push_back(coedge.edge);
    });
    // Such a face gets no draft of its own. It can only turn with a neighbour, which CheckTurned
    // verifies afterwards.
    if (held.empty()) {
      others.push_back(face);
      continue;
    }
    FaceDraft draft;
    draft.face = name;
    // The first edge sets the level, and the others have to lie in its plane.
    HWX_TRY(HoldEdge(body, body.Edges()[held.front()].name, draft));
    for (const std::uint32_t edge : held) {
      if (!LiesIn(body.Kernel().edges[edge], draft)) return Fail(E_TwoLevels, 138);
    }
    const Middle middle = MiddleOf(body, face);
    // The middle decides for the whole face: 5 over the level along the pull takes the upper
    // angle, and one exactly at the level counts as below.
    draft.angle = AngleOf(rule, middle.normal, (middle.point - draft.point).dot(rule.pull) > 0);
    drafts.push_back(draft);
  }
  TopologyPtr made;
  HWX_TRY(Turn(feature, body, rule, drafts, made));
  HWX_TRY(CheckTurned(body, others, *made));
  // The result is handed over only after the check, so a failed draft leaves the caller's pointer
  // as it was.
  drafted = std::move(made);
  return {};
}

HWxResult DraftAboutPlane(FeatureName feature, const Topology& body, const DraftRule& rule,
                          std::span<const EntityName> faces, const WrgPoint3d& point, const WrgVector3d& normal,
                          TopologyPtr& drafted) {
  std::vector<FaceDraft> drafts;
  for (const EntityName name : faces) {
    const std::uint32_t face = body.Find(EntityKind::Face, name);
    if (face == kNoIndex) return Fail(E_BadInput, 156);
    const Middle middle = MiddleOf(body, face);
    // A face that crosses the plane isn't divided here; it takes the angle of the side on which
    // its middle lies.
    const bool isAbove = (middle.point - point).dot(rule.pull) > 0;
    drafts.push_back({name, AngleOf(rule, middle.normal, isAbove), point, normal});
  }
  return Turn(feature, body, rule, drafts, drafted);
}

HWxResult DraftAboutCut(FeatureName feature, const Topology& body, const DraftRule& rule,
                        std::span<const EntityName> faces, const Topology& sheet, TopologyPtr& drafted) {
  WrgVector3d up;
  // The sheet's faces vote on which side is up. If their sum is square to the pull, neither half
  // is the upper one, and the cut is refused.
  for (std::uint32_t i = 0; i < sheet.Faces().size(); ++i) up = up + MiddleOf(sheet, i).normal;
  if (std::abs(up.dot(rule.pull)) < 1e-9) return Fail(E_BadInput, 168);
  TopologyPtr above, below;
  HWX_TRY(Split(feature, body, sheet, &above, &below));
  // Split goes by the sheet's own direction, while the angles go by the pull, so the halves are
  // exchanged when the two disagree.
  if (up.dot(rule.pull) < 0) std::swap(above, below);
  // Stays the plain lower half if the rule has no angle for below.
  TopologyPtr upper, lower = below;
  HWX_TRY(Part(body, sheet, above, rule, true).Draft(feature, faces, upper));
  if (rule.below) HWX_TRY(Part(body, sheet, below, rule, false).Draft(feature, faces, lower));
  // Both halves of a face stand for it.
  lower = WithPieces(*lower, DistinctNames(feature, *upper, {&lower, 1}).front());
  return Combine(feature, EBoolean::Unite, *upper, {&lower, 1}, drafted);
}

// Faces that the body lacks are skipped, and a failure ends the search but keeps what was found
// before it. An edge between two of the faces is listed once for each.
std::vector<EntityName> EdgesOnWires(const Topology& body, std::span<const EntityName> faces,
                                     std::span<const TopologyPtr> wires) {
  std::vector<EntityName> found;
  const auto isOnWire = [&](const TopoDS_Edge& edge) {
    return std::ranges::any_of(wires, [&](const TopologyPtr& wire) { return LiesOn(edge, wire->Kernel().shape); });
  };
  (void)Attempt([&]() -> HWxResult {
    for (const EntityName name : faces) {
      const std::uint32_t face = body.Find(EntityKind::Face, name);
      if (face == kNoIndex) continue;
      ForEdgesOf(body, face, [&](const Coedge& coedge) {
        const TopoDS_Edge& edge = body.Kernel().edges[coedge.edge];
        if (!edge.IsNull() && isOnWire(edge)) found.push_back(body.Edges()[coedge.edge].name);
      });
    }
    return {};
  });
  return found;
}

}  // namespace zox

/*
 * Copies the edges of a boundary out of their bodies and chains them by the distance of their ends
 * into closed rings. FindRings copies all edges first; Follow then takes them out of that list,
 * chain by chain, and Join connects the chains that stay open with straight lines. The direction
 * of the ring is kept in isReversed alone, while the edge stays as it is, so whatever runs along a
 * piece has to go through At, Along or Beside.
 */
#include "zo/patch/PatchBorder.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\PatchBorder"};

// Copies an edge with its face, as the face runs along it, for that tells where the face is.
void CopyWithFace(const TopoDS_Edge& edge, const TopoDS_Face& face, PatchPiece& piece) {
  const TopoDS_Shape copy = BRepBuilderAPI_Copy(face).Shape();
  // The copy has the same structure as the face, so both explorers reach matching edges in step.
  // If the edge isn't on the face, piece.edge stays null, which Copy refuses at its end.
  for (TopExp_Explorer own(face, TopAbs_EDGE), its(copy, TopAbs_EDGE); own.More(); own.Next(), its.Next()) {
    if (!own.Current().IsSame(edge)) continue;
    piece.edge = TopoDS::Edge(its.Current());
    piece.face = TopoDS::Face(copy);
    return;
  }
}

// The result is zero for an edge of a wire and for one with a partner; IsCovered relies on that.
gp_Vec OutOfLoneFace(const Topology& body, std::uint32_t edge) {
  const Coedge& coedge = body.Coedges()[body.Edges()[edge].coedge];
  if (coedge.loop == kNoIndex || coedge.partner != kNoIndex) return {};
  const TopoDS_Face& face = body.Kernel().faces[body.Links()->FaceOf(coedge)];
  for (TopExp_Explorer own(face, TopAbs_EDGE); own.More(); own.Next()) {
    if (own.Current().IsSame(body.Kernel().edges[edge])) return EdgeFrame(TopoDS::Edge(own.Current()), face, 0.5).out;
  }
  return {};
}

HWxResult Copy(const PatchEdge& border, PatchPiece& piece) {
  if (!border.body || border.edge >= border.body->Edges().size()) return Fail(E_BadInput, 31);
  const TopoDS_Edge& edge = border.body->Kernel().edges[border.edge];
  if (edge.IsNull()) return Fail(E_BadInput, 33);
  if (border.way == PatchEdge::EWay::Contact) {
    piece.edge = TopoDS::Edge(BRepBuilderAPI_Copy(edge).Shape());
  } else if (border.face < border.body->Faces().size()) {
    CopyWithFace(edge, border.body->Kernel().faces[border.face], piece);
  }
  piece.way = border.way;
  piece.weight = border.weight;
  piece.name = border.body->Edges()[border.edge].name;
  piece.out = OutOfLoneFace(*border.body, border.edge);
  return piece.edge.IsNull() ? Fail(E_BadInput, 42) : HWxResult();
}

bool IsClosed(const PatchRing& ring) { return ring.front().Start().Distance(ring.back().End()) < kPatchGap; }

// Takes out the piece that has an end next to the point, and turns it so that it begins there.
bool TakeNext(PatchRing& from, const gp_Pnt& point, double farthest, PatchPiece& next) {
  auto nearest = from.end();
  bool isTurned = false;
  for (auto piece = from.begin(); piece != from.end(); ++piece) {
    for (const bool turned : {false, true}) {
      const double distance = (turned ? piece->End() : piece->Start()).Distance(point);
      // `farthest` shrinks to the best distance so far, so the nearest end wins and not the first
      // within reach.
      if (distance < farthest) nearest = piece, isTurned = turned, farthest = distance;
    }
  }
  if (nearest == from.end()) return false;
  next = *nearest;
  if (isTurned) next.isReversed = !next.isReversed;
  from.erase(nearest);
  return true;
}

// Join passes points at least kPatchGap apart, since Follow would have linked nearer ones;
// MakeEdge fails on points that coincide.
PatchPiece Line(const gp_Pnt& from, const gp_Pnt& to) {
  PatchPiece line;
  line.edge = BRepBuilderAPI_MakeEdge(from, to);
  return line;
}

// Makes a ring from one piece on, as long as others follow.
PatchRing Follow(PatchRing& left) {
  PatchRing ring{left.front()};
  left.erase(left.begin());
  PatchPiece next;
  while (!IsClosed(ring) && TakeNext(left, ring.back().End(), kPatchGap, next)) ring.push_back(next);
  if (IsClosed(ring)) return ring;
  while (TakeNext(left, ring.front().Start(), kPatchGap, next)) {  // it began somewhere on the way
    // TakeNext makes the piece begin at the point, but here it has to end there.
    next.isReversed = !next.isReversed;
    ring.insert(ring.begin(), next);
  }
  return ring;
}

void Turn(PatchRing& ring) {
  std::ranges::reverse(ring);
  for (PatchPiece& piece : ring) piece.isReversed = !piece.isReversed;
}

// Makes one ring of all: each goes on where the next one begins or ends.
PatchRing Join(std::vector<PatchRing> rings) {
  PatchRing all = rings.front();
  rings.erase(rings.begin());
  while (!rings.empty()) {
    const gp_Pnt end = all.back().End();
    const auto distance = [&](const PatchRing& ring) {
      return std::min(ring.front().Start().Distance(end), ring.back().End().Distance(end));
    };
    // After an edge from (0,0) to (4,0), one from (0,3) to (4,3) is nearer with its end, 3 against
    // 5. It is turned, a line leads to (4,3), and the last line goes from (0,3) back to (0,0).
    const auto next = std::ranges::min_element(rings, {}, distance);
    if (next->back().End().Distance(end) < next->front().Start().Distance(end)) Turn(*next);
    all.push_back(Line(end, next->front().Start()));
    all.insert(all.end(), next->begin(), next->end());
    rings.erase(next);
  }
  all.push_back(Line(all.back().End(), all.front().Start()));
  return all;
}

}  // namespace

double PatchPiece::Length() const { return GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(edge)); }

gp_Pnt PatchPiece::At(double share) const {
  const BRepAdaptor_Curve curve(edge);
  if (isReversed) share = 1 - share;
  return curve.Value(curve.FirstParameter() + (curve.LastParameter() - curve.FirstParameter()) * share);
}

gp_Vec PatchPiece::Along(double share) const {
  const BRepAdaptor_Curve curve(edge);
  if (isReversed) share = 1 - share;
  gp_Pnt point;
  gp_Vec along;
  curve.D1(curve.FirstParameter() + (curve.LastParameter() - curve.FirstParameter()) * share, point, along);
  return along.Normalized() * (isReversed ? -1 : 1);
}

EdgeFrame PatchPiece::Beside(double share) const {
  // The frame counts along the edge with its orientation, the ring along isReversed. If just one
  // of them is reversed, the share is mirrored, so that this is the same point as At(share).
  const bool runsAlike = isReversed == (edge.Orientation() == TopAbs_REVERSED);
  return {edge, face, runsAlike ? share : 1 - share};
}

PatchPiece PatchPiece::Moved(const gp_Trsf& by) const {
  PatchPiece moved = *this;
  // The face is moved as a whole, so that the edge remains one of its own. `out` is carried over
  // unchanged, so `by` must not rotate.
  BRepBuilderAPI_Transform whole(GoesOn() ? TopoDS_Shape(face) : TopoDS_Shape(edge), by, true);
  moved.edge = TopoDS::Edge(whole.ModifiedShape(edge).Oriented(edge.Orientation()));
  if (GoesOn()) moved.face = TopoDS::Face(whole.Shape());
  return moved;
}

TopoDS_Wire WireOf(const PatchRing& ring) {
  TopTools_ListOfShape edges;
  for (const PatchPiece& piece : ring) edges.Append(piece.edge);
  BRepBuilderAPI_MakeWire wire;
  // The pieces are separate copies without common vertices; given as a list, they are connected
  // where their ends coincide. If that fails, the conversion to a wire throws.
  wire.Add(edges);
  return wire;
}

bool GoesOnIn(const gp_Pln& plane, const PatchRing& ring) {
  return std::ranges::all_of(ring, [&](const PatchPiece& piece) {
    if (!piece.GoesOn()) return true;
    const GeomLib_IsPlanarSurface face(BRep_Tool::Surface(piece.face));
    // Parallel axes alone would also admit a plane that is shifted, hence the distance.
    return face.IsPlanar() && face.Plan().Axis().IsParallel(plane.Axis(), 1e-6) &&
           plane.Distance(face.Plan().Location()) < 1e-6;
  });
}

HWxResult FindRings(const PatchBoundary& boundary, bool closesGaps, std::vector<PatchRing>& rings) {
  PatchRing left;
  for (const PatchEdge& edge : boundary) HWX_TRY(Copy(edge, left.emplace_back()));
  std::vector<PatchRing> open;
  // Follow takes out at least one piece each time, so this ends.
  while (!left.empty()) {
    PatchRing ring = Follow(left);
    (IsClosed(ring) ? rings : open).push_back(std::move(ring));
  }
  if (open.empty()) return {};
  if (!closesGaps) return Fail(E_PatchOpen, 138);
  rings.push_back(Join(std::move(open)));
  return {};
}

}  // namespace zox

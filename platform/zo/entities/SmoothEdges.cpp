/*
 * Follows edges and faces from neighbour to neighbour and measures directions on their curves.
 * Smoothness over an edge comes from MeetingAt, smoothness from edge to edge from comparing the
 * directions that EndsOf finds. The searches keep a list that grows while they walk through it, so
 * that whatever is found gets searched in turn. WithCurve and Attempt keep kernel failures inside,
 * and a result then keeps the value it had before the question.
 */
#include "zo/entities/SmoothEdges.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>
#include <gp_Pln.hxx>

#include "zo/body/Kernel.h"
#include "zo/body/Meeting.h"
#include "zo/body/Reach.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

namespace zox {
namespace {

gp_Pnt ToPnt(const WrgPoint3d& p) { return {p.x, p.y, p.z}; }
WrgVector3d ToVector(const gp_Vec& v) { return {v.X(), v.Y(), v.Z()}; }

// Asks the kernel about the curve of an edge. What it can't answer leaves things as they are.
template <class Ask>
void WithCurve(const ZOxEDGE& edge, Ask ask) {
  // The question may never be asked, so callers must give their result a value beforehand.
  const std::uint32_t index = edge.Index();
  if (index == kNoIndex || edge.Topology()->Kernel().edges[index].IsNull()) return;
  const TopologyPtr body = edge.Topology();
  (void)Attempt([&]() -> HWxResult {
    ask(body->Kernel().edges[index]);
    return {};
  });
}

// An end of an edge, with the direction in which it would go on
struct End {
  WrgPoint3d point;
  WrgVector3d onwards;
};
std::array<End, 2> EndsOf(const ZOxEDGE& edge) {
  std::array<End, 2> ends;
  WithCurve(edge, [&](const TopoDS_Edge& shape) {
    const BRepAdaptor_Curve curve(shape);
    for (int i = 0; i < 2; ++i) {
      gp_Pnt point;
      gp_Vec along;
      curve.D1(i ? curve.LastParameter() : curve.FirstParameter(), point, along);
      // The tangent follows the parameter, so it leads out of the edge at its end but into it at
      // its start, where it is turned round. A line from 0 to 10 along x has -x at 0 and +x at 10.
      ends[i] = {{point.X(), point.Y(), point.Z()}, ToVector(along).normal() * (i ? 1 : -1)};
    }
  });
  return ends;
}

bool GoesOn(const std::array<End, 2>& from, const std::array<End, 2>& to) {
  for (const End& a : from) {
    for (const End& b : to) {
      // Where two edges go on into each other, their outward directions are opposite and add up to
      // nearly nothing: +x of the one that arrives, -x of the one that leaves. A corner leaves a
      // longer sum.
      if (a.point == b.point && (a.onwards + b.onwards).length() < kSmoothCurves) return true;
    }
  }
  return false;
}

}  // namespace

bool is_blend_smooth(const ZOxEDGE& edge) {
  ZOxFACE first, second;
  get_manifold_adjacent_faces(edge, first, second);
  // An edge at the border of a sheet has no second face and can't be smooth.
  if (!first || !second) return false;
  bool isSmooth = false;
  (void)Attempt([&]() -> HWxResult {
    isSmooth = MeetingAt(*edge.Topology(), edge.Index()).kind == EMeeting::Smooth;
    return {};
  });
  return isSmooth;
}

bool is_no_merge_entity(const ZOxENTITY& entity) { return get_mark(entity, Mark::NoMerge) != nullptr; }

int find_tangent_faces(const ZOxFACE& face, std::vector<ZOxFACE>& faces, bool) {
  if (!face) return 0;
  std::vector<ZOxFACE> reached{face};
  // The list grows inside the loop, so it is walked by index; iterators wouldn't survive
  // push_back.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    for (const ZOxEDGE& edge : get_all_edges(reached[i])) {
      if (!is_blend_smooth(edge)) continue;
      for (const ZOxFACE& next : get_all_faces(edge)) {
        if (std::ranges::find(reached, next) == reached.end()) reached.push_back(next);
      }
    }
  }
  for (const ZOxFACE& one : reached) {
    if (std::ranges::find(faces, one) == faces.end()) faces.push_back(one);
  }
  // Counts also those that the caller's list already held: with A in it and B reached from A, only
  // B is appended but the answer is 2.
  return static_cast<int>(reached.size());
}

std::vector<ZOxEDGE> find_face_taper_smooth_edge_seq(const ZOxEDGE& edge) {
  if (!edge || is_blend_smooth(edge)) return {};
  std::vector<ZOxEDGE> chain{edge};
  for (std::size_t i = 0; i < chain.size(); ++i) {
    const auto ends = EndsOf(chain[i]);
    // Candidates are the edges of all faces around both vertices, so the chain can also go on
    // where the next edge has no face in common with this one. Edges are added in the order found,
    // not in that of the run.
    for (const ZOxVERTEX& vertex : get_all_vertices(chain[i])) {
      for (const ZOxFACE& face : get_all_faces(vertex)) {
        for (const ZOxEDGE& next : get_all_edges(face)) {
          const bool isNew = std::ranges::find(chain, next) == chain.end();
          if (isNew && GoesOn(ends, EndsOf(next)) && !is_blend_smooth(next)) chain.push_back(next);
        }
      }
    }
  }
  return chain;
}

std::vector<ZOxCOEDGE> coedges_on_one_side(const std::vector<ZOxEDGE>& edges, bool second) {
  std::vector<ZOxCOEDGE> side(edges.size());
  const auto goesOn = [](const ZOxCOEDGE& one, const ZOxCOEDGE& next) {
    // Coedges on the same side run head to tail: the next one starts where this one ends, or ends
    // where this one starts.
    return next && (get_end_vertex(one) == get_start_vertex(next) || get_start_vertex(one) == get_end_vertex(next));
  };
  for (std::size_t i = 0; i < edges.size(); ++i) {
    if (side[i]) continue;
    // What no earlier chain has reached begins a new one, and its own first coedge or the partner
    // of that sets the side.
    side[i] = second ? get_partner_coedge(get_coedge(edges[i])) : get_coedge(edges[i]);
    std::vector<ZOxCOEDGE> open{side[i]};
    while (!open.empty()) {
      const ZOxCOEDGE from = open.back();
      open.pop_back();
      // Nothing can follow a null coedge, so a chain that begins with one stays at that edge.
      for (std::size_t k = 0; from && k < edges.size(); ++k) {
        if (side[k]) continue;
        const ZOxCOEDGE one = get_coedge(edges[k]), other = get_partner_coedge(one);
        if (!goesOn(from, one) && !goesOn(from, other)) continue;
        // The two coedges of an edge run in opposite directions, so mostly one of them fits. After
        // A to B, an edge with coedges C to B and B to C gets the latter.
        side[k] = goesOn(from, one) ? one : other;
        open.push_back(side[k]);
      }
    }
  }
  return side;
}

// At the start the outward direction points back, away from the edge, hence the turn.
WrgVector3d edge_start_direction(const ZOxEDGE& edge) { return EndsOf(edge)[0].onwards * -1; }

WrgPoint3d coedge_mid_position(const ZOxCOEDGE& coedge) { return edge_mid_position(get_edge(coedge)); }

WrgVector3d coedge_mid_direction(const ZOxCOEDGE& coedge) {
  WrgVector3d direction;
  WithCurve(get_edge(coedge), [&](const TopoDS_Edge& shape) {
    const BRepAdaptor_Curve curve(shape);
    gp_Pnt point;
    gp_Vec along;
    curve.D1((curve.FirstParameter() + curve.LastParameter()) / 2, point, along);
    // The curve gives the direction of the edge; a reversed coedge runs against it.
    direction = ToVector(along).normal() * (is_ReverseCoedge(coedge) ? -1 : 1);
  });
  return direction;
}

WrgVector3d coedge_mid_normal(const ZOxCOEDGE& coedge) {
  return face_normal(get_face(coedge), coedge_mid_position(coedge));
}

double curve_point_distance(const ZOxEDGE& edge, const WrgPoint3d& point) {
  double distance = 0;
  WithCurve(edge, [&](const TopoDS_Edge& shape) {
    double first, last;
    // The curve is taken without the ends of the edge. For a line along x from 0 to 10, the point
    // (15, 2, 0) is at distance 2, though its foot lies beyond the end. The 0 set above remains
    // when the kernel finds no answer.
    distance = GeomAPI_ProjectPointOnCurve(ToPnt(point), BRep_Tool::Curve(shape, first, last)).LowerDistance();
  });
  return distance;
}

bool find_plane_section(const ZOxFACE& face, const WrgPlane& plane, WrgPoint3d& middle) {
  const std::uint32_t index = face.Index();
  if (index == kNoIndex) return false;
  const TopologyPtr body = face.Topology();
  bool meets = false;
  (void)Attempt([&]() -> HWxResult {
    const WrgVector3d up = plane.normal();
    // The last argument puts off the computation, so that the option below can still be set before
    // Build.
    BRepAlgoAPI_Section section(body->Kernel().faces[index],
                                gp_Pln(ToPnt(plane.pointOnPlane()), gp_Dir(up.x, up.y, up.z)), false);
    // Keeps the operation from changing the face, which belongs to the body.
    section.SetNonDestructive(true);
    section.Build();
    TopExp_Explorer edge(section.Shape(), TopAbs_EDGE);
    // Touching in a mere point yields no edge and counts as not meeting; the middle then stays as
    // it was.
    if (!edge.More()) return {};
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge.Current()));
    const gp_Pnt at = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
    middle = {at.X(), at.Y(), at.Z()};
    meets = true;
    return {};
  });
  return meets;
}

}  // namespace zox

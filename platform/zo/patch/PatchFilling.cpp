#include "zo/patch/PatchFilling.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffsetAPI_MakeFilling.hxx>
#include <BRep_Tool.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <ShapeFix_Shape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>

#include "zo/body/Moments.h"
#include "zo/loft/Neighbour.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\PatchFilling"};
using EWay = PatchEdge::EWay;

gp_Pnt ToPnt(const WrgPoint3d& p) { return {p.x, p.y, p.z}; }

gp_Pnt Nearest(const TopoDS_Face& face, const gp_Pnt& point) {
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  const gp_Pnt2d at = ShapeAnalysis_Surface(surface).ValueOfUV(point, 1e-7);
  return surface->Value(at.X(), at.Y());
}

// The kernel finds a surface for a border and for points that it passes; all that the user asks for beyond that
// becomes such points.
class Filling {
 public:
  Filling(const PatchRing& ring, const PatchForm& form);
  HWxResult Make(TopoDS_Face& face);

 private:
  using Points = std::vector<gp_Pnt>;
  struct Way {
    int degree;
    bool touchesOnly = false;
    TopoDS_Face start{};
  };

  bool IsGuided() const { return !form_.rails.empty() || !form_.points.empty(); }
  bool Has(EWay way) const { return std::ranges::count(ring_, way, &PatchPiece::way) > 0; }
  double WeightOf(const PatchPiece& piece) const { return std::max(0.0, piece.weight * (1 + form_.tension)); }
  gp_Pnt Ahead(const PatchPiece& piece, double share, double weight) const;

  HWxResult CheckCorners() const;
  HWxResult CheckRails() const;
  HWxResult CheckBends(const TopoDS_Face& face) const;
  HWxResult Run(const Way& way, const Points& points, TopoDS_Face& face) const;
  HWxResult Check(BRepOffsetAPI_MakeFilling& filling, const TopoDS_Face& face) const;
  HWxResult GoOn(TopoDS_Face& face) const;
  HWxResult FindStart(const gp_Vec& up, TopoDS_Face& face) const;
  Points BesideSmooth() const;

  const PatchRing& ring_;
  const PatchForm& form_;
  std::vector<TopoDS_Edge> rails_;
  gp_Pnt centre_;
  double length_ = 0;  // of the border
  double reach_ = 0;   // from its centre
  double gap_ = 0;     // between its pieces
};

Filling::Filling(const PatchRing& ring, const PatchForm& form) : ring_(ring), form_(form) {
  constexpr int kSteps = 16;
  gp_Vec sum;
  Points rim;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const double length = ring[i].Length();
    for (int step = 0; step < kSteps; ++step) {
      rim.push_back(ring[i].At((step + 0.5) / kSteps));
      sum += gp_Vec(gp_Pnt(), rim.back()) * (length / kSteps);
    }
    length_ += length;
    gap_ = std::max(gap_, ring[i].End().Distance(ring[(i + 1) % ring.size()].Start()));
  }
  centre_ = gp_Pnt().Translated(sum / length_);
  for (const gp_Pnt& point : rim) reach_ += point.Distance(centre_) / static_cast<double>(rim.size());
  for (const TopologyPtr& rail : form.rails) {
    for (const TopoDS_Edge& edge : rail->Kernel().edges) {
      if (!edge.IsNull()) rails_.push_back(TopoDS::Edge(BRepBuilderAPI_Copy(edge).Shape()));
    }
  }
}

// The point to which the face beside the edge would lead
gp_Pnt Filling::Ahead(const PatchPiece& piece, double share, double weight) const {
  const EdgeFrame beside = piece.Beside(share);
  return beside.point.Translated(beside.out * (0.4 * weight * beside.point.Distance(centre_)));
}

// Refuses corners that can't be smooth: the surface can touch two planes in one point only if both edges lie in both.
HWxResult Filling::CheckCorners() const {
  const auto leaves = [](const PatchPiece& piece, double share, const gp_Vec& along) {
    return piece.GoesOn() && std::abs(piece.Beside(share).normal.Dot(along)) > 2e-3;
  };
  for (std::size_t i = 0; i < ring_.size() && ring_.size() > 1; ++i) {
    const PatchPiece &piece = ring_[i], &next = ring_[(i + 1) % ring_.size()];
    if (leaves(piece, 1, next.Along(0)) || leaves(next, 0, piece.Along(1))) return Fail(E_PatchCorner, 128);
  }
  return {};
}

// Refuses a rail that doesn't begin and end on the border, or doesn't leave that in the plane of the face there.
HWxResult Filling::CheckRails() const {
  for (const TopologyPtr& rail : form_.rails) {
    for (std::size_t i = 0; i < rail->Vertices().size(); ++i) {
      const auto has = [&](const Edge& edge) { return edge.start == i || edge.end == i; };
      if (std::ranges::count_if(rail->Edges(), has) != 1) continue;
      const auto at = std::ranges::find_if(rail->Edges(), has);
      if (at->start == at->end) continue;
      const TopoDS_Vertex& end = rail->Kernel().vertices[i];
      const BRepAdaptor_Curve curve(rail->Kernel().edges[static_cast<std::size_t>(at - rail->Edges().begin())]);
      gp_Pnt point;
      gp_Vec along;
      const bool isFirst = curve.Value(curve.FirstParameter()).Distance(BRep_Tool::Pnt(end)) < kPatchGap;
      curve.D1(isFirst ? curve.FirstParameter() : curve.LastParameter(), point, along);
      bool isThere = false;
      for (const PatchPiece& piece : ring_) {
        const BRepExtrema_DistShapeShape nearest(end, piece.edge);
        if (nearest.Value() > kPatchGap) continue;
        isThere = true;
        if (!piece.GoesOn()) continue;
        const gp_Vec normal = Neighbour(piece.face).NormalAt(point);
        if (std::abs(normal.Dot(along.Normalized())) > 5e-3) return Fail(E_PatchRail, 154);
      }
      if (!isThere) return Fail(E_PatchRail, 156);
    }
  }
  return {};
}

HWxResult Filling::Check(BRepOffsetAPI_MakeFilling& filling, const TopoDS_Face& face) const {
  if (filling.G0Error() > 2e-3) return Fail(IsGuided() ? E_PatchRail : E_PatchShape, 162);
  return AreaOf(face) > length_ * length_ / 2 ? Fail(E_PatchShape, 163) : HWxResult();
}

HWxResult Filling::Run(const Way& way, const Points& points, TopoDS_Face& face) const {
  const bool isGuided = IsGuided() && !way.touchesOnly;
  // The time grows with the third power of all points.
  int most = isGuided || way.degree == 2 ? 30 : 15;
  // A dome over a single circle would miss that with so few.
  if (way.touchesOnly || !way.start.IsNull()) most = std::max(most, 60 / int(ring_.size()));
  const int pointsOnEdge = std::clamp(200 / int(ring_.size()), 3, most);
  BRepOffsetAPI_MakeFilling filling(way.degree, pointsOnEdge, 2, false, 1e-5, 1e-4, 1e-2, 0.1, isGuided ? 14 : 8, 9);
  for (const PatchPiece& piece : ring_) {
    if (piece.GoesOn() && !way.touchesOnly) filling.Add(piece.edge, piece.face, GeomAbs_G1);
    else filling.Add(piece.edge, GeomAbs_C0);
  }
  if (isGuided) {
    for (const TopoDS_Edge& rail : rails_) filling.Add(rail, GeomAbs_C0, false);
    for (const WrgPoint3d& point : form_.points) filling.Add(ToPnt(point));
  }
  for (const gp_Pnt& point : points) filling.Add(point);
  if (!way.start.IsNull()) filling.LoadInitSurface(way.start);
  filling.Build();
  if (!filling.IsDone()) return Fail(E_PatchShape, 183);
  face = TopoDS::Face(filling.Shape());
  if (way.touchesOnly) return {};
  if (!way.start.IsNull() || Has(EWay::Tangent) || Has(EWay::Smooth)) {
    if (filling.G1Error() > 0.03) return Fail(E_PatchShape, 187);
  }
  return Check(filling, face);
}

// Makes a dome for the kernel to start from when walls lead into the patch: it takes tangency into account only near
// its start.
HWxResult Filling::FindStart(const gp_Vec& up, TopoDS_Face& face) const {
  double weight = 0, count = 0;
  for (const PatchPiece& piece : ring_) {
    if (piece.GoesOn()) weight += WeightOf(piece), ++count;
  }
  const double height = reach_ * (0.5 + weight / count);
  Points dome{centre_.Translated(up * height)};
  for (const PatchPiece& piece : ring_) {
    for (const double share : {0.25, 0.75}) {
      for (const double k : {0.35, 0.65, 0.85, 0.95}) {
        const gp_Vec out(centre_, piece.At(share));
        dome.push_back(centre_.Translated(out * k + up * (height * std::sqrt(1 - k * k))));
      }
    }
  }
  return Run({3, true}, dome, face);
}

// Points through which the patch bends beside a face as that does; the kernel's own way to ask for that is off by half.
Filling::Points Filling::BesideSmooth() const {
  Points points;
  for (const PatchPiece& piece : ring_) {
    if (piece.way != EWay::Smooth) continue;
    for (int i = 0; i < 6; ++i) {
      points.push_back(Nearest(piece.face, Ahead(piece, (i + 0.5) / 6, std::max(0.25, WeightOf(piece)))));
    }
  }
  return points;
}

HWxResult Filling::CheckBends(const TopoDS_Face& face) const {
  const Neighbour patch(face);
  for (const PatchPiece& piece : ring_) {
    if (piece.way != EWay::Smooth) continue;
    const Neighbour beside(piece.face);
    for (int i = 0; i < 10; ++i) {
      const EdgeFrame at = piece.Beside((i + 0.5) / 10);
      const double sense = patch.NormalAt(at.point).Dot(beside.NormalAt(at.point)) < 0 ? -1 : 1;
      const double wanted = beside.BendAlong(at.point, at.out), is = sense * patch.BendAlong(at.point, at.out);
      if (std::abs(is - wanted) > 0.1 * std::max(std::abs(wanted), 1 / reach_)) return Fail(E_PatchRail, 244);
    }
  }
  return {};
}

HWxResult Filling::GoOn(TopoDS_Face& face) const {
  HWX_TRY(CheckCorners());
  gp_Vec up;
  double length = 0;
  for (const PatchPiece& piece : ring_) {
    if (!piece.GoesOn()) continue;
    const double own = piece.Length();
    for (int i = 0; i < 8; ++i) up += piece.Beside((i + 0.5) / 8).out * (own / 8);
    length += own;
  }
  up /= length;
  Way way{4};
  const bool rises = up.Magnitude() > 0.3;
  if (rises) HWX_TRY(FindStart(up, way.start));
  if (IsGuided()) {
    way.degree = 3;
    HWX_TRY(Run(way, {}, face));
    return CheckBends(face);
  }
  Points points = BesideSmooth();
  HWX_TRY(Run(way, points, face));
  if (rises || !points.empty()) return {};
  for (const PatchPiece& piece : ring_) {
    const double weight = piece.GoesOn() ? WeightOf(piece) : 0;
    if (!(weight > 0)) continue;
    const gp_Pnt ahead = Ahead(piece, 0.5, 1), near = Nearest(face, ahead);
    points.push_back(near.Translated(gp_Vec(near, ahead) * weight));
  }
  return points.empty() ? HWxResult() : Run(way, points, face);
}

HWxResult Filling::Make(TopoDS_Face& face) {
  HWX_TRY(CheckRails());
  const bool goesOn = std::ranges::any_of(ring_, &PatchPiece::GoesOn);
  // With a higher degree, the shape would depend on how the border is divided.
  HWX_TRY(goesOn ? GoOn(face) : Run({2}, {}, face));
  if (gap_ < 1e-7) return {};
  ShapeFix_Shape repair(face);  // or the face is open where its edges miss each other
  repair.SetPrecision(2 * gap_);
  repair.Perform();
  if (repair.Shape().ShapeType() != TopAbs_FACE) return Fail(E_PatchShape, 283);
  face = TopoDS::Face(repair.Shape());
  return {};
}

}  // namespace

HWxResult FillRing(const PatchRing& ring, const PatchForm& form, TopoDS_Face& face) {
  if (form.rails.empty() && form.points.empty()) {
    const BRepBuilderAPI_MakeFace flat(WireOf(ring), true);
    if (flat.IsDone() && GoesOnIn(GeomLib_IsPlanarSurface(BRep_Tool::Surface(flat.Face())).Plan(), ring)) {
      face = flat.Face();
      return AreaOf(face) > kPatchGap * kPatchGap ? HWxResult() : Fail(E_PatchOpen, 294);  // there and back
    }
  }
  return Filling(ring, form).Make(face);
}

}  // namespace zox

#include "zo/patch/PatchFilling.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffsetAPI_MakeFilling.hxx>
#include <BRep_Tool.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <ShapeFix_Shape.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <gp.hxx>

#include "zo/body/Moments.h"
#include "zo/loft/Neighbour.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\PatchFilling"};
constexpr double kReach = 5;    // of the border from its centre, while it is filled
constexpr double kMiss = 5e-4;  // a surface that is farther off its border then does not count as right
using EWay = PatchEdge::EWay;

gp_Pnt ToPnt(const WrgPoint3d& p) { return {p.x, p.y, p.z}; }

gp_Pnt Nearest(const TopoDS_Face& face, const gp_Pnt& point) {
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  const gp_Pnt2d at = ShapeAnalysis_Surface(surface).ValueOfUV(point, 1e-7);
  return surface->Value(at.X(), at.Y());
}

// The farthest that pieces which follow each other are apart
double GapIn(const PatchRing& ring) {
  double gap = 0;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    gap = std::max(gap, ring[i].End().Distance(ring[(i + 1) % ring.size()].Start()));
  }
  return gap;
}

// Refuses a rail that doesn't begin and end on the border, or doesn't leave that in the plane of the face there.
HWxResult CheckRails(const PatchRing& ring, const std::vector<TopologyPtr>& rails) {
  for (const TopologyPtr& rail : rails) {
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
      for (const PatchPiece& piece : ring) {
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

// The kernel finds a surface for a border and for points that it passes; all that the user asks for beyond that
// becomes such points. Its tolerances are lengths, so each border is filled at the same size.
class Filling {
 public:
  Filling(const PatchRing& ring, const PatchForm& form);
  HWxResult Make(TopoDS_Face& face);

 private:
  using Points = std::vector<gp_Pnt>;
  struct Way {
    int degree;
    TopoDS_Face start{};
    bool isDraft = false;  // only to start from, or to find points on
    bool isFree = false;   // of rails, and of the faces around
    double miss = kMiss;
  };
  struct Precision {
    int degree, pieces;
  };

  bool IsGuided() const { return !rails_.empty() || !points_.empty(); }
  double WeightOf(const PatchPiece& piece) const { return std::max(0.0, piece.weight * (1 + tension_)); }
  gp_Pnt Ahead(const PatchPiece& piece, double share, double weight) const;

  HWxResult CheckCorners() const;
  HWxResult CheckBends(const TopoDS_Face& face) const;
  double MissOf(const TopoDS_Face& face) const;
  HWxResult Run(const Way& way, const Points& points, TopoDS_Face& face) const;
  HWxResult Run(const Way& way, const Precision& precision, const Points& points, TopoDS_Face& face) const;
  HWxResult Touch(TopoDS_Face& face) const;
  HWxResult GoOn(TopoDS_Face& face) const;
  bool IsSteep(const TopoDS_Face& face) const;
  HWxResult MakeDome(const gp_Vec& up, TopoDS_Face& face) const;
  Points BesideSmooth() const;

  PatchRing ring_;
  std::vector<TopoDS_Edge> rails_;
  Points points_, guides_;  // those to pass, and also some on the rails
  double tension_;
  gp_Trsf size_;       // from the border as it is to the one that is filled, which has its centre in the origin
  gp_Vec across_;      // the direction in which the border encloses most
  double length_ = 0;  // of the border
};

Filling::Filling(const PatchRing& ring, const PatchForm& form) : tension_(form.tension) {
  constexpr int kSteps = 16;
  Points rim;
  gp_Vec sum;
  for (const PatchPiece& piece : ring) {
    const double step = piece.Length() / kSteps;
    for (int i = 0; i < kSteps; ++i) {
      rim.push_back(piece.At((i + 0.5) / kSteps));
      sum += gp_Vec(gp_Pnt(), rim.back()) * step;
    }
    length_ += step * kSteps;
  }
  const gp_Pnt centre = gp_Pnt().Translated(sum / length_);
  gp_Vec before(centre, rim.back());
  double reach = 0;
  for (const gp_Pnt& point : rim) {
    const gp_Vec out(centre, point);
    reach += out.Magnitude() / static_cast<double>(rim.size());
    across_ += before.Crossed(out);
    before = out;
  }
  size_.SetScaleFactor(kReach / reach);
  size_.SetTranslationPart(gp_Vec(centre, gp_Pnt()) * (kReach / reach));
  length_ *= kReach / reach;
  for (const PatchPiece& piece : ring) ring_.push_back(piece.Moved(size_));
  for (const WrgPoint3d& point : form.points) points_.push_back(ToPnt(point).Transformed(size_));
  guides_ = points_;
  for (const TopologyPtr& rail : form.rails) {
    for (const TopoDS_Edge& edge : rail->Kernel().edges) {
      if (edge.IsNull()) continue;
      rails_.push_back(TopoDS::Edge(BRepBuilderAPI_Transform(edge, size_, true).Shape()));
      const BRepAdaptor_Curve curve(rails_.back());
      const double first = curve.FirstParameter(), range = curve.LastParameter() - first;
      for (int i = 0; i <= kSteps; ++i) guides_.push_back(curve.Value(first + range * i / kSteps));
    }
  }
}

// The point to which the face beside the edge would lead, within a circle that touches the edge there and lies in the
// border
gp_Pnt Filling::Ahead(const PatchPiece& piece, double share, double weight) const {
  const EdgeFrame beside = piece.Beside(share);
  gp_Vec in = across_.Crossed(beside.along).Normalized();
  if (in.Dot(gp_Vec(beside.point, gp::Origin())) < 0) in.Reverse();
  double radius = beside.point.Distance(gp::Origin());
  for (const PatchPiece& other : ring_) {
    for (int i = 0; i <= 8; ++i) {
      const gp_Vec way(beside.point, other.At(i / 8.));
      if (way.Dot(in) > 1e-3) radius = std::min(radius, way.SquareMagnitude() / (2 * way.Dot(in)));
    }
  }
  return beside.point.Translated(beside.out * (0.4 * weight * radius));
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

// The farthest that the surface is off its border, as the kernel notes there, or off what guides it
double Filling::MissOf(const TopoDS_Face& face) const {
  double miss = 0;
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
    miss = std::max(miss, BRep_Tool::Tolerance(TopoDS::Edge(edge.Current())));
  }
  for (const gp_Pnt& guide : guides_) miss = std::max(miss, Nearest(face, guide).Distance(guide));
  return miss;
}

HWxResult Filling::Run(const Way& way, const Points& points, TopoDS_Face& face) const {
  for (const Precision& precision : {Precision{8, 9}, Precision{14, 20}}) {
    HWX_TRY(Run(way, precision, points, face));
    if (way.isDraft || MissOf(face) < way.miss + GapIn(ring_)) return {};
  }
  return Fail(IsGuided() ? E_PatchRail : E_PatchShape, 162);
}

HWxResult Filling::Run(const Way& way, const Precision& precision, const Points& points, TopoDS_Face& face) const {
  const bool isGuided = IsGuided() && !way.isFree;
  // The time grows with the third power of all points.
  int most = isGuided || way.degree == 2 ? 30 : 15;
  // A dome over a single circle would miss that with so few.
  if (way.isFree || !way.start.IsNull()) most = std::max(most, 60 / int(ring_.size()));
  const int pointsOnEdge = std::clamp(200 / int(ring_.size()), 3, most);
  const int degree = isGuided ? 14 : precision.degree;
  // What goes on with faces gets worse when the kernel tries too hard.
  const double tolerance = way.degree == 3 && !way.isDraft ? 2e-5 : 3e-4;
  BRepOffsetAPI_MakeFilling filling(way.degree, pointsOnEdge, 2, false, 1e-5, tolerance, 1e-2, 0.1, degree,
                                    precision.pieces);
  for (const PatchPiece& piece : ring_) {
    if (piece.GoesOn() && !way.isFree) filling.Add(piece.edge, piece.face, GeomAbs_G1);
    else filling.Add(piece.edge, GeomAbs_C0);
  }
  if (isGuided) {
    for (const TopoDS_Edge& rail : rails_) filling.Add(rail, GeomAbs_C0, false);
    for (const gp_Pnt& point : points_) filling.Add(point);
  }
  for (const gp_Pnt& point : points) filling.Add(point);
  if (!way.start.IsNull()) filling.LoadInitSurface(way.start);
  filling.Build();
  if (!filling.IsDone()) return Fail(E_PatchShape, 183);
  face = TopoDS::Face(filling.Shape());
  if (way.isDraft) return {};
  if (filling.G1Error() > 0.03) return Fail(E_PatchShape, 187);
  return AreaOf(face) > length_ * length_ / 2 ? Fail(E_PatchShape, 163) : HWxResult();
}

// Whether a surface within the border meets a face with which the patch goes on at more than 45 degrees.
bool Filling::IsSteep(const TopoDS_Face& face) const {
  const Neighbour surface(face);
  return std::ranges::any_of(ring_, [&](const PatchPiece& piece) {
    for (int i = 0; i < 8 && piece.GoesOn(); ++i) {
      const EdgeFrame beside = piece.Beside((i + 0.5) / 8);
      if (std::abs(surface.NormalAt(beside.point).Dot(beside.normal)) < std::sqrt(0.5)) return true;
    }
    return false;
  });
}

// Makes a dome over the border, into which walls lead.
HWxResult Filling::MakeDome(const gp_Vec& up, TopoDS_Face& face) const {
  double weight = 0, count = 0;
  for (const PatchPiece& piece : ring_) {
    if (piece.GoesOn()) weight += WeightOf(piece), ++count;
  }
  const double height = kReach * (0.5 + weight / count);
  Points dome{gp::Origin().Translated(up * height)};
  for (const PatchPiece& piece : ring_) {
    for (const double share : {0.25, 0.75}) {
      for (const double k : {0.35, 0.65, 0.85, 0.95}) {
        const gp_Vec out(gp::Origin(), piece.At(share));
        dome.push_back(gp::Origin().Translated(out * k + up * (height * std::sqrt(1 - k * k))));
      }
    }
  }
  return Run({.degree = 3, .isDraft = true, .isFree = true}, dome, face);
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
      if (std::abs(is - wanted) > 0.1 * std::max(std::abs(wanted), 1 / kReach)) return Fail(E_PatchRail, 244);
    }
  }
  return {};
}

// A border alone determines a surface of degree 2 only, which the kernel draws badly along the border. Some points
// within that tell the one of degree 3 how to run. Both begin with a plane, or their shape would depend on how the
// border is divided.
HWxResult Filling::Touch(TopoDS_Face& face) const {
  constexpr int kInside = 8;
  if (across_.Magnitude() < 1e-9) return Fail(E_PatchShape, 251);
  const TopoDS_Face plane =
      BRepBuilderAPI_MakeFace(gp_Pln(gp::Origin(), across_), -length_, length_, -length_, length_);
  HWX_TRY(Run({.degree = 2, .start = plane, .isDraft = true}, {}, face));
  Points inside;
  const auto add = [&](const gp_Pnt& near) {
    const gp_Pnt point = Nearest(face, near);
    const auto isFar = [&](const gp_Pnt& guide) { return guide.Distance(point) > kReach / 5; };
    if (std::ranges::all_of(guides_, isFar)) inside.push_back(point);
  };
  add(gp::Origin());
  for (std::size_t i = 0; i < kInside; ++i) {
    const std::size_t at = i * ring_.size();
    const double share = static_cast<double>(at % kInside) / kInside;
    add(ring_[at / kInside].At(share).Scaled(gp::Origin(), 0.5));
  }
  return Run({.degree = 3, .start = plane}, inside, face);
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
  bool isDome = false;
  if (up.Magnitude() > 0.3) {
    // The kernel takes tangency into account only near its start: what just touches the border, when that will do.
    HWX_TRY(Run({.degree = 3, .isDraft = true, .isFree = true}, {}, way.start));
    isDome = IsSteep(way.start);
    if (isDome) HWX_TRY(MakeDome(up, way.start));
    way.miss = 10 * kMiss;  // the kernel does no better beside walls
  }
  if (IsGuided()) {
    way.degree = 3;
    HWX_TRY(Run(way, {}, face));
    return CheckBends(face);
  }
  Points points = BesideSmooth();
  HWX_TRY(Run(way, points, face));
  if (isDome || !points.empty()) return {};
  for (const PatchPiece& piece : ring_) {
    const double weight = piece.GoesOn() ? WeightOf(piece) : 0;
    if (!(weight > 0)) continue;
    const gp_Pnt ahead = Ahead(piece, 0.5, 1), near = Nearest(face, ahead);
    points.push_back(near.Translated(gp_Vec(near, ahead) * weight));
  }
  return points.empty() ? HWxResult() : Run(way, points, face);
}

HWxResult Filling::Make(TopoDS_Face& face) {
  const bool goesOn = std::ranges::any_of(ring_, &PatchPiece::GoesOn);
  HWX_TRY(goesOn ? GoOn(face) : Touch(face));
  face = TopoDS::Face(BRepBuilderAPI_Transform(face, size_.Inverted(), true).Shape());
  return {};
}

// A face is open where its edges miss each other.
HWxResult Close(const PatchRing& ring, TopoDS_Face& face) {
  const double gap = GapIn(ring);
  if (gap < 1e-7) return {};
  ShapeFix_Shape repair(face);
  repair.SetPrecision(2 * gap);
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
  HWX_TRY(CheckRails(ring, form.rails));
  HWX_TRY(Filling(ring, form).Make(face));
  return Close(ring, face);
}

}  // namespace zox

/*
 * Replaces the spline of a face that closes round an axis with a torus, cone or cylinder, and
 * gives its edges curves that fit. FindSurface and FindEdges only measure and collect, and Write
 * alone changes the shape, so a band that fails a test stays untouched. The order is fixed: the
 * neighbours give the axis, axis and neighbours give the surface and the two places where it meets
 * them, and the edges are laid on these.
 */
#include "zo/edges/RoundBand.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

#include "zo/body/AxisOf.h"
#include "zo/body/Reach.h"
#include "zo/offset/PlainSurface.h"

namespace zox {
namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr double kNear = 1e-4;  // how far the kernel's spline may be off

// Shifts an angle by whole turns until it lies within half a turn of `to`: -3.1 near 3.1 becomes
// 3.18.
double Nearest(double angle, double to) { return angle + kTurn * std::round((to - angle) / kTurn); }

class Band {
 public:
  explicit Band(const TopoDS_Face& face) : face_(TopoDS::Face(face.Oriented(TopAbs_FORWARD))), spline_(face_) {}

  // The order of the tests matters, since each step reads what the one before stored. Planes,
  // cylinders, cones, spheres and tori come before GeomAbs_BezierSurface in the enum and are left
  // alone. A face with a location is refused because Write sets surface and curves without one.
  bool FindSurface(const TopTools_IndexedDataMapOfShapeListOfShape& faces, double radius) {
    return spline_.GetType() >= GeomAbs_BezierSurface && face_.Location().IsIdentity() && FindNeighbours(faces) &&
           FindAxes() && (radius > 0 ? MakeRing(radius) : MakeCone());
  }

  bool FindEdges() {
    for (TopExp_Explorer edge(face_, TopAbs_EDGE); edge.More(); edge.Next()) {
      const TopoDS_Edge forward = TopoDS::Edge(edge.Current().Oriented(TopAbs_FORWARD));
      // The explorer meets a seam twice, once in each direction; IsSame ignores direction, so it
      // is added once.
      const auto isIt = [&](const NewEdge& known) { return known.edge.IsSame(forward); };
      if (std::ranges::any_of(edges_, isIt)) continue;
      if (!(BRep_Tool::IsClosed(forward, face_) ? AddSeam(forward) : AddBorder(forward))) return false;
    }
    return true;
  }

  void Write() const {
    const BRep_Builder builder;
    builder.UpdateFace(face_, surface_, {}, kTolerance);
    for (const NewEdge& made : edges_) {
      const auto shape = Handle(BRep_TEdge)::DownCast(made.edge.TShape());
      // The old curves follow the spline, so they go, also those on the neighbours. The tolerance
      // is set directly because UpdateEdge can only raise it.
      shape->ChangeCurves().Clear();
      shape->Tolerance(kTolerance);
      builder.UpdateEdge(made.edge, made.curve, {}, kTolerance);
      if (made.other.IsNull()) {
        builder.UpdateEdge(made.edge, made.onBand, surface_, {}, kTolerance);
      } else {
        builder.UpdateEdge(made.edge, made.onBand, made.other, surface_, {}, kTolerance);
      }
      if (!made.onNeighbour.IsNull()) builder.UpdateEdge(made.edge, made.onNeighbour, made.neighbour, kTolerance);
      // Range sets limits on the curves that the edge already has, so it comes after the updates.
      // One range serves them, as they share a parameter: an angle on circles, a length on a
      // cone's seam.
      builder.Range(made.edge, 0, made.length);
      for (const bool isEnd : {false, true}) {
        const TopoDS_Vertex vertex = isEnd ? TopExp::LastVertex(made.edge) : TopExp::FirstVertex(made.edge);
        const gp_Pnt end = made.curve->Value(isEnd ? made.length : 0);
        // The vertex keeps its place, as other edges may end in it; its tolerance grows to reach
        // the new curve's end.
        builder.UpdateVertex(vertex, end.Distance(BRep_Tool::Pnt(vertex)) + kTolerance);
      }
    }
  }

 private:
  static constexpr double kTolerance = 1e-7;

  struct NewEdge {
    TopoDS_Edge edge;
    Handle(Geom_Curve) curve;
    double length;                         // of its parameters, which begin at 0
    Handle(Geom2d_Curve) onBand, other{};  // the other one of a seam
    TopoDS_Face neighbour{};
    Handle(Geom2d_Curve) onNeighbour{};
  };
  // Where the band meets a neighbour: the place in the half plane that the axis borders, and on the new surface
  struct Side {
    TopoDS_Face face;
    std::optional<PlainSurface> plain;
    double out = 0, up = 0, v = 0;
  };

  bool FindNeighbours(const TopTools_IndexedDataMapOfShapeListOfShape& faces) {
    std::vector<TopoDS_Face> others;
    for (TopExp_Explorer edge(face_, TopAbs_EDGE); edge.More(); edge.Next()) {
      // FindFromKey throws for an unknown edge, so the map must hold the band's edges. A border in
      // several pieces still counts its face once.
      for (const TopoDS_Shape& face : faces.FindFromKey(edge.Current())) {
        const auto isIt = [&](const TopoDS_Face& known) { return known.IsSame(face); };
        if (!face.IsSame(face_) && std::ranges::none_of(others, isIt)) others.push_back(TopoDS::Face(face));
      }
    }
    if (others.size() != 2) return false;
    for (const std::size_t i : {0, 1}) sides_[i] = {others[i], PlainSurface::Of(others[i])};
    return sides_[0].plain && sides_[1].plain;
  }

  // The face must go all round the axis of a neighbour with the same section everywhere.
  bool FindAxes() {
    std::optional<gp_Ax1> axis = AxisOf(sides_[0].face);
    if (!axis) axis = AxisOf(sides_[1].face);
    if (!axis) return false;
    axes_ = gp_Ax3(axis->Location(), axis->Direction());
    // At reads isRoundByU_, which is true at first: the first call tries U, and the second tries V
    // once the flag is false.
    const auto isClosed = [&] { return At(0, 0.5).Distance(At(1, 0.5)) < kNear; };
    isRoundByU_ = isClosed();
    if (!isRoundByU_ && !isClosed()) return false;
    const gp_Pnt start = At(0, 0.5);
    const gp_Vec off(axes_.Location(), start);
    // The offset without its part along the axis. It becomes the X direction, so turn 0 lies where
    // the spline starts; a start on the axis would give none.
    const gp_Vec radial = off - gp_Vec(axes_.Direction()) * off.Dot(axes_.Direction());
    if (radial.Magnitude() < kNear) return false;
    const gp_Vec ahead(start, At(0.1, 0.5));
    const gp_Vec up = radial.Crossed(ahead);  // so that the turn grows with the old parameter
    axes_ = gp_Ax3(axes_.Location(), up.Dot(axes_.Direction()) > 0 ? axes_.Direction() : axes_.Direction().Reversed(),
                   radial);
    // Three lines across the band are each compared with their start at four more places round the
    // axis.
    for (const double across : {0.0, 0.5, 1.0}) {
      const gp_Pnt2d section = SectionAt(At(0, across));
      for (const double around : {0.2, 0.4, 0.6, 0.8}) {
        if (SectionAt(At(around, across)).Distance(section) > kNear) return false;
      }
    }
    return true;
  }

  gp_Pnt At(double around, double across) const {
    const double u = isRoundByU_ ? around : across, v = isRoundByU_ ? across : around;
    return spline_.Value(spline_.FirstUParameter() + u * (spline_.LastUParameter() - spline_.FirstUParameter()),
                         spline_.FirstVParameter() + v * (spline_.LastVParameter() - spline_.FirstVParameter()));
  }
  // Distance from the axis and height along it: for the z axis through the origin, (3, 4, 7) gives
  // (5, 7).
  gp_Pnt2d SectionAt(const gp_Pnt& point) const {
    const gp_Vec off(axes_.Location(), point);
    const double up = off.Dot(axes_.Direction());
    return {(off - gp_Vec(axes_.Direction()) * up).Magnitude(), up};
  }
  double TurnAt(const gp_Pnt& point) const {
    const gp_Vec off(axes_.Location(), point);
    return std::atan2(off.Dot(axes_.YDirection()), off.Dot(axes_.XDirection()));
  }
  gp_Pnt PointAt(double out, double up, double turn) const {
    return axes_.Location().Translated(gp_Vec(axes_.XDirection()) * (out * std::cos(turn)) +
                                       gp_Vec(axes_.YDirection()) * (out * std::sin(turn)) +
                                       gp_Vec(axes_.Direction()) * up);
  }

  // Whether the spline looks the same way as this vector in the middle of its section
  bool LooksLike(const gp_Vec& way) const {
    gp_Pnt point;
    gp_Vec u, v;
    const double midU = (spline_.FirstUParameter() + spline_.LastUParameter()) / 2,
                 midV = (spline_.FirstVParameter() + spline_.LastVParameter()) / 2;
    // Sampled at turn 0, where the callers build their vectors too. The face keeps its
    // orientation, so a surface looking the other way would swap inside and outside.
    spline_.D1(isRoundByU_ ? spline_.FirstUParameter() : midU, isRoundByU_ ? midV : spline_.FirstVParameter(), point, u,
               v);
    return u.Crossed(v).Dot(way) > 0;
  }

  // The axes of the new surface: a turned one looks the other way, with the same turn.
  gp_Ax3 AxesAt(double up, bool isTurned) const {
    gp_Ax3 axes = axes_;
    axes.Translate(gp_Vec(axes_.Direction()) * up);
    // X and Y stay, so u runs as before, while v and the normal flip.
    if (isTurned) axes.ZReverse();
    return axes;
  }

  // Its centre lies as far from both neighbours as its radius, on the side where the spline bends to.
  bool MakeRing(double radius) {
    const gp_Pnt middle = At(0, 0.5);
    // From the middle of the section to the middle of its chord, which is towards the centre. A
    // straight section has no such side and is refused.
    const gp_Vec bend(middle, At(0, 0).Translated(gp_Vec(At(0, 0), At(0, 1)) / 2));
    if (bend.Magnitude() < kTolerance) return false;
    gp_Pnt centre = middle.Translated(bend.Normalized() * radius);
    const double height = sides_[0].plain->HeightOf(centre) > 0 ? radius : -radius;
    for (int step = 0; step < 30; ++step) {
      // Finds the shift along both normals that makes up what each height lacks. With cosine 0.5,
      // offA 1 and offB 0.5, `sine`, which is a squared sine, is 0.75 and the shift is 1 * a + 0 *
      // b. Nearly parallel normals would divide by almost nothing.
      const gp_Vec a = sides_[0].plain->UpAt(centre), b = sides_[1].plain->UpAt(centre);
      const double offA = height - sides_[0].plain->HeightOf(centre), offB = height - sides_[1].plain->HeightOf(centre),
                   cosine = a.Dot(b), sine = 1 - cosine * cosine;
      if (sine < 1e-8) return false;
      centre.Translate(a * ((offA - offB * cosine) / sine) + b * ((offB - offA * cosine) / sine));
    }
    const gp_Pnt2d at = SectionAt(centre);
    // A tube as wide as its ring would reach the axis. The second test shows that the spline
    // really has this radius about the centre found.
    if (at.X() < radius + kNear || std::abs(centre.Distance(middle) - radius) > kNear) return false;
    const bool isTurned = !LooksLike(gp_Vec(centre, middle));
    surface_ = new Geom_ToroidalSurface(AxesAt(at.Y(), isTurned), at.X(), radius);
    for (Side& side : sides_) {
      const gp_Pnt2d foot = SectionAt(centre.Translated(side.plain->UpAt(centre) * -height));
      side.out = foot.X(), side.up = foot.Y();
      // The angle about the tube's centre. On axes that aren't turned, a centre at (10, 2) with
      // feet at (10, 0) and (8, 2) gives -pi/2 and pi. Nearest makes the second -pi, the short
      // way, and adding a turn to both makes them 3pi/2 and pi.
      side.v = std::atan2((side.up - at.Y()) * (isTurned ? -1 : 1), side.out - at.X());
    }
    sides_[1].v = Nearest(sides_[1].v, sides_[0].v);
    if (std::min(sides_[0].v, sides_[1].v) < -kTolerance) {
      for (Side& side : sides_) side.v += kTurn;
    }
    ringAt_ = at, radius_ = radius;
    return true;
  }

  bool MakeCone() {
    for (Side& side : sides_) {
      const gp_Pnt ends[] = {At(0, 0), At(0, 1)};
      const auto off = [&](const gp_Pnt& end) { return std::abs(side.plain->HeightOf(end)); };
      // The end of the section nearer to the neighbour is dropped onto it, so the border follows
      // that surface and not the spline.
      const gp_Pnt& end = *std::ranges::min_element(ends, {}, off);
      const gp_Pnt2d foot = SectionAt(end.Translated(side.plain->UpAt(end) * -side.plain->HeightOf(end)));
      side.out = foot.X(), side.up = foot.Y();
    }
    const double out = sides_[1].out - sides_[0].out, up = sides_[1].up - sides_[0].up;
    if (std::abs(up) < kNear || std::min(sides_[0].out, sides_[1].out) < kNear) return false;
    // At right angles to the section and away from the axis: 4 out and 3 up give (3, -4), 4 out
    // and 3 down give (3, 4).
    const gp_Vec away =
        gp_Vec(axes_.XDirection()) * std::abs(up) - gp_Vec(axes_.Direction()) * (out * up / std::abs(up));
    const bool isTurned = !LooksLike(away);
    // Geom_ConicalSurface refuses an angle of 0, so a wall along the axis becomes a cylinder.
    const double slope = std::abs(out) < kTolerance ? 0 : std::atan(out / up) * (isTurned ? -1 : 1);
    const gp_Ax3 axes = AxesAt(sides_[0].up, isTurned);
    if (slope == 0) {
      surface_ = new Geom_CylindricalSurface(axes, sides_[0].out);
    } else {
      surface_ = new Geom_ConicalSurface(axes, slope, sides_[0].out);
    }
    // A cone's v runs along its slope: 4 out and 3 up have a cosine of 0.6, so v is 5. The first
    // side keeps v 0, as the axes start at its height.
    sides_[1].v = up / std::cos(slope) * (isTurned ? -1 : 1);
    return true;
  }

  // The one edge across the band
  bool AddSeam(const TopoDS_Edge& edge) {
    const BRepAdaptor_Curve old(edge);
    const gp_Pnt2d first = SectionAt(old.Value(old.FirstParameter()));
    const auto off = [&](const Side& side) { return first.Distance({side.out, side.up}); };
    const bool isFirst = off(sides_[0]) < off(sides_[1]);
    const Side &from = sides_[isFirst ? 0 : 1], &to = sides_[isFirst ? 1 : 0];
    if (off(from) > kNear) return false;
    const gp_Pnt start = PointAt(from.out, from.up, 0), end = PointAt(to.out, to.up, 0);
    // The new surface has its seam at turn 0, so the old one must start there.
    if (start.Distance(old.Value(old.FirstParameter())) > kNear) return false;
    NewEdge made{edge, {}, std::abs(to.v - from.v), {}};
    if (radius_ > 0) {
      const gp_Pnt centre = PointAt(ringAt_.X(), ringAt_.Y(), 0);
      const gp_Vec out(centre, start);
      made.curve = new Geom_Circle(gp_Ax2(centre, out.Crossed(gp_Vec(centre, end)), out), radius_);
    } else {
      made.curve = new Geom_Line(start, gp_Vec(start, end));
    }
    double least, most;
    // A seam has two curves on the face, one for each direction of the edge, and the new pair must
    // keep their order. If the old first curve lay at the far end of the turn, the new first one
    // goes to kTurn.
    const Handle(Geom2d_Curve) way = BRep_Tool::CurveOnSurface(edge, face_, least, most);
    const gp_Pnt2d at = way->Value(least);
    const double share =
        isRoundByU_ ? (at.X() - spline_.FirstUParameter()) / (spline_.LastUParameter() - spline_.FirstUParameter())
                    : (at.Y() - spline_.FirstVParameter()) / (spline_.LastVParameter() - spline_.FirstVParameter());
    const gp_Dir2d up(0, to.v > from.v ? 1 : -1);
    made.onBand = new Geom2d_Line({share > 0.5 ? kTurn : 0, from.v}, up);
    made.other = new Geom2d_Line({share > 0.5 ? 0 : kTurn, from.v}, up);
    edges_.push_back(made);
    return true;
  }

  // An edge between the band and a neighbour, or a piece of it
  bool AddBorder(const TopoDS_Edge& edge) {
    const BRepAdaptor_Curve old(edge);
    const auto oldAt = [&](double share) {
      return old.Value(old.FirstParameter() + share * (old.LastParameter() - old.FirstParameter()));
    };
    const auto off = [&](const Side& side) { return SectionAt(oldAt(0.5)).Distance({side.out, side.up}); };
    const Side& side = *std::ranges::min_element(sides_, {}, off);
    if (off(side) > kNear) return false;
    const double turn = TurnAt(oldAt(0.5));
    double before = turn, span = 0;
    // Half a turn is too far for Nearest to tell the direction, so the way back from the middle
    // takes two steps. A full circle run forwards goes pi, pi/2, 0: span is pi and length a whole
    // turn.
    for (const double share : {0.25, 0.0}) {
      const double next = Nearest(TurnAt(oldAt(share)), before);
      span += before - next, before = next;
    }
    const double way = span > 0 ? 1 : -1, length = 2 * std::abs(span);
    double start = Nearest(turn - span, 0);
    // Keeps the line on the band between 0 and kTurn: a full circle run backwards from turn 0
    // starts at kTurn and comes down to 0.
    if (start < -kNear || (start < kNear && way < 0)) start += kTurn;
    if (way > 0 && start > kTurn - kNear) start -= kTurn;
    const gp_Pnt from = PointAt(side.out, side.up, start);
    if (from.Distance(oldAt(0)) > kNear) return false;
    const gp_Pnt centre = PointAt(0, side.up, 0);
    const gp_Dir axis = way > 0 ? axes_.Direction() : axes_.Direction().Reversed();
    NewEdge made{edge, new Geom_Circle(gp_Ax2(centre, axis, gp_Vec(centre, from)), side.out), length,
                 new Geom2d_Line({start, side.v}, {way, 0})};
    // Write clears the edge's curve on this neighbour, so a new one is made. It stays in the
    // period of the old one, to join the neighbour's other edges.
    if (side.plain->IsRoundByU()) {
      double first, last;
      const Handle(Geom2d_Curve) line = BRep_Tool::CurveOnSurface(edge, side.face, first, last);
      if (line.IsNull()) return false;
      const gp_Pnt2d begins = line->Value(first), ends = line->Value(last), there = side.plain->ParametersOf(from);
      const double v = side.plain->IsRoundByV() ? Nearest(there.Y(), begins.Y()) : there.Y();
      made.neighbour = side.face;
      made.onNeighbour = new Geom2d_Line({Nearest(there.X(), begins.X()), v}, {ends.X() > begins.X() ? 1.0 : -1.0, 0});
    }
    edges_.push_back(made);
    return true;
  }

  TopoDS_Face face_;
  BRepAdaptor_Surface spline_;
  bool isRoundByU_ = true;  // in the spline's parameters
  std::array<Side, 2> sides_;
  gp_Ax3 axes_;
  Handle(Geom_Surface) surface_;
  // The tube's centre as distance and height. Only MakeRing sets this and radius_; a radius_ of 0
  // tells AddSeam that the section is straight.
  gp_Pnt2d ringAt_;
  double radius_ = 0;
  std::vector<NewEdge> edges_;
};

}  // namespace

void MakeBandRound(const TopoDS_Face& band, const TopTools_IndexedDataMapOfShapeListOfShape& faces, double radius) {
  Band made(band);
  if (made.FindSurface(faces, radius) && made.FindEdges()) made.Write();
}

}  // namespace zox

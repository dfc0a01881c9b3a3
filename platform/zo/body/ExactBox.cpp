/*
 * Finds the tight box of a shape by adding points that lie on it. Corners go in first, then the
 * bulges of edges, then those of faces; each stage leaves out what the box already covers, so the
 * order matters. Circles, ellipses, balls and rings are solved directly. Other curves and surfaces
 * are sampled on a grid, and a search climbs from the promising samples, unless their poles
 * already lie in the box.
 */
#include "zo/body/ExactBox.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_BezierSurface.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <optional>

#include "zo/body/ParameterSurface.h"

namespace zox {
namespace {

// Gains below a tenth of this are ignored, which spares work on points that the box as good as
// holds.
constexpr double kNear = 1e-7;

WrgPoint3d ToPoint(const gp_Pnt& point) { return {point.X(), point.Y(), point.Z()}; }

// The reach to one of six sides, of which those to the front of an axis come first.
double Reach(const gp_Pnt& point, int side) { return (side < 3 ? 1 : -1) * point.Coord(side % 3 + 1); }
// Sides 3 to 5 are negated so that farther out is greater on all six: a box that starts at x = -4
// reaches 4 on side 3, and a point at x = -5 reaches 5. An empty box loses to any real point.
double Reach(const BBox& box, int side) {
  if (box.IsEmpty()) return -1e100;
  const WrgPoint3d& corner = side < 3 ? box.Max() : box.Min();
  return Reach(gp_Pnt(corner.x, corner.y, corner.z), side);
}

// Places between two ends at which to look, the same number between any two knots
struct Steps {
  std::vector<double> at;
  // How many entries of at belong to one span between knots; AddPeaks walks the grid in blocks of
  // this size.
  std::size_t inSpan = 1;

  Steps(const Knots& knots, double from, double to) {
    std::vector<double> ends = knots.Between(from, to);
    ends.insert(ends.begin(), from);
    ends.push_back(to);
    constexpr std::size_t kFewest = 12;
    // One span is cut into 12 steps, four spans into 3 each. From six spans on it is 2 each, so
    // that a span is also looked at in its middle.
    inSpan = std::max<std::size_t>(2, kFewest / (ends.size() - 1));
    for (std::size_t i = 1; i < ends.size(); ++i) {
      for (std::size_t k = 0; k < inSpan; ++k) at.push_back(ends[i - 1] + (ends[i] - ends[i - 1]) * k / inSpan);
    }
    at.push_back(to);
  }
  // The single place makes Before and After return 0, so the step across is 0 and the search moves
  // along the curve alone.
  Steps() : at{0} {}  // of a curve, across

  std::size_t Before(std::size_t i) const { return i > 0 ? i - 1 : 0; }
  std::size_t After(std::size_t i) const { return std::min(i + 1, at.size() - 1); }
};

// Goes to the farthest points of a curve or surface, from the places that none beside them exceeds.
template <class PointAt, class IsThere>
void AddPeaks(const Steps& u, const Steps& v, PointAt pointAt, IsThere isThere, BBox& box) {
  std::vector<gp_Pnt> points(u.at.size() * v.at.size());
  const auto point = [&](std::size_t i, std::size_t k) -> gp_Pnt& { return points[i * v.at.size() + k]; };
  for (std::size_t i0 = 0; i0 < u.at.size(); i0 += u.inSpan) {  // a surface prepares one field between knots at a time
    for (std::size_t k0 = 0; k0 < v.at.size(); k0 += v.inSpan) {
      for (std::size_t i = i0; i < std::min(i0 + u.inSpan, u.at.size()); ++i) {
        for (std::size_t k = k0; k < std::min(k0 + v.inSpan, v.at.size()); ++k) point(i, k) = pointAt(u.at[i], v.at[k]);
      }
    }
  }
  // Climbs from a sample towards one side: looks at the eight places around, moves to the best
  // that is higher, and halves the steps when none is. Twenty halvings bring the step to about a
  // millionth of its first size; the cap on steps ends long climbs.
  const auto climb = [&](std::size_t i, std::size_t k, int side) {
    double atU = u.at[i], atV = v.at[k], reach = Reach(point(i, k), side);
    double stepU = (u.at[u.After(i)] - u.at[u.Before(i)]) / 2, stepV = (v.at[v.After(k)] - v.at[v.Before(k)]) / 2;
    gp_Pnt top = point(i, k);
    constexpr int kMostSteps = 200;
    for (int step = 0, halvings = 0; step < kMostSteps && halvings < 20; ++step) {
      const double fromU = atU, fromV = atV;
      for (const double overU : {-1, 0, 1}) {
        for (const double overV : {-1, 0, 1}) {
          const double nextU = std::clamp(fromU + overU * stepU, u.at.front(), u.at.back());
          const double nextV = std::clamp(fromV + overV * stepV, v.at.front(), v.at.back());
          // Clamping at the ends, or a step of 0, can lead back to the middle, which needs no
          // second evaluation.
          if (nextU == fromU && nextV == fromV) continue;
          const gp_Pnt next = pointAt(nextU, nextV);
          if (Reach(next, side) <= reach) continue;
          top = next, reach = Reach(next, side), atU = nextU, atV = nextV;
        }
      }
      if (atU == fromU && atV == fromV) stepU /= 2, stepV /= 2, ++halvings;
    }
    // The climb keeps to the parameter range but not to the borders of the face, so its end is
    // checked before it may widen the box. The cheaper test goes first.
    if (reach > Reach(box, side) + kNear / 10 && isThere(atU, atV)) box.AddPoint(ToPoint(top));
  };
  for (int side = 0; side < 6; ++side) {
    for (std::size_t i = 0; i < u.at.size(); ++i) {
      for (std::size_t k = 0; k < v.at.size(); ++k) {
        const double reach = Reach(point(i, k), side);
        double least = reach, most = reach;
        for (const std::size_t besideU : {u.Before(i), i, u.After(i)}) {
          for (const std::size_t besideV : {v.Before(k), k, v.After(k)}) {
            least = std::min(least, Reach(point(besideU, besideV), side));
            most = std::max(most, Reach(point(besideU, besideV), side));
          }
        }
        // Starts from samples that no neighbour exceeds. The true peak is assumed to rise above
        // the sample by no more than the sample rises above its lowest neighbour: with 10 and 9.7
        // it is taken to be 10.3 at most, so a box that reaches 10.5 needs no climb. Points added
        // by earlier climbs thus save later ones.
        if (reach >= most && 2 * reach - least > Reach(box, side) + kNear / 10) climb(i, k, side);
      }
    }
  }
}

// A curve stays in the convex hull of its poles, and a box that holds the poles holds that hull,
// too.
bool AreWithin(const TColgp_Array1OfPnt& poles, const BBox& box) {
  const BBox within = box.GrownBy(kNear / 10);
  return std::ranges::all_of(poles, [&](const gp_Pnt& pole) { return within.Contains(ToPoint(pole)); });
}

// Tests a cube around the whole circle, whatever its tilt or the length of the arc. A false answer
// therefore doesn't mean that the arc sticks out, just that AddConic has to look.
bool IsWithin(const gp_Circ& circle, const BBox& box) {
  const gp_XYZ centre = circle.Location().XYZ(), out(circle.Radius(), circle.Radius(), circle.Radius());
  return box.Contains(ToPoint(centre - out)) && box.Contains(ToPoint(centre + out));
}

void AddConic(const BRepAdaptor_Curve& curve, const gp_Ax2& axes, double major, double minor, BBox& box) {
  constexpr double kHalfTurn = M_PI;
  for (int axis = 1; axis <= 3; ++axis) {
    // Along one axis the curve runs as major * X * cos(t) + minor * Y * sin(t) around its centre.
    // That is greatest at this angle and least half a turn on. For a circle with X along x this
    // gives 0 for x, and the other end at pi.
    const double peak = std::atan2(minor * axes.YDirection().Coord(axis), major * axes.XDirection().Coord(axis));
    const double first = curve.FirstParameter();
    // Starts at the first extreme not before the arc. For a peak at 0 and an arc from 4 to 7,
    // ceil(4 / pi) = 2 gives 6.28, which is added; the next, 9.42, is past the end.
    for (double at = peak + std::ceil((first - peak) / kHalfTurn) * kHalfTurn; at <= curve.LastParameter();
         at += kHalfTurn)
      box.AddPoint(ToPoint(curve.Value(at)));
  }
}

void AddEdge(const TopoDS_Edge& edge, BBox& box) {
  // Such an edge has no curve in space, and its corner is in the box already.
  if (BRep_Tool::Degenerated(edge)) return;
  const BRepAdaptor_Curve curve(edge);
  switch (curve.GetType()) {
    case GeomAbs_Line:
      // The ends of a line are corners, which BoxOf has added before.
      return;
    case GeomAbs_Circle:
      if (IsWithin(curve.Circle(), box)) return;
      return AddConic(curve, curve.Circle().Position(), curve.Circle().Radius(), curve.Circle().Radius(), box);
    case GeomAbs_Ellipse:
      return AddConic(curve, curve.Ellipse().Position(), curve.Ellipse().MajorRadius(), curve.Ellipse().MinorRadius(),
                      box);
    case GeomAbs_BSplineCurve:
      if (AreWithin(curve.BSpline()->Poles(), box)) return;
      break;
    case GeomAbs_BezierCurve:
      if (AreWithin(curve.Bezier()->Poles(), box)) return;
      break;
    default:
      break;
  }
  AddPeaks(
      Steps(Knots(curve), curve.FirstParameter(), curve.LastParameter()), Steps(),
      [&](double t, double) { return curve.Value(t); }, [](double, double) { return true; }, box);
}

// The reach of a face beyond its edges
class FaceReach {
 public:
  // False keeps the adaptor from working out the bounds of the face; IsOnFace does the trimming
  // where it matters.
  explicit FaceReach(const TopoDS_Face& face) : face_(face), surface_(face, false) {}

  void AddTo(BBox& box);

 private:
  bool IsOnFace(double u, double v) {
    // The classifier is built at the first question, as many faces never get to one.
    if (!places_) places_.emplace(face_, kNear);
    return places_->Perform(gp_Pnt2d(u, v)) != TopAbs_OUT;
  }
  void AddBall(BBox& box);
  void AddRing(BBox& box);
  void AddFreeForm(BBox& box);
  bool LiesWithin(const BBox& box) const;

  // Just a reference: the face must outlive this object.
  const TopoDS_Face& face_;
  const BRepAdaptor_Surface surface_;
  std::optional<BRepTopAdaptor_FClass2d> places_;
};

void FaceReach::AddTo(BBox& box) {
  switch (surface_.GetType()) {
    case GeomAbs_Plane:
    case GeomAbs_Cylinder:
    case GeomAbs_Cone:
    case GeomAbs_SurfaceOfExtrusion:
      // Through each point of these surfaces runs a straight line within the surface. Followed
      // outwards it reaches an edge at least as far out, and the edges are in the box by now.
      return;
    case GeomAbs_Sphere:
      return AddBall(box);
    case GeomAbs_Torus:
      return AddRing(box);
    default:
      return AddFreeForm(box);
  }
}

gp_XYZ WayTo(int side) {
  gp_XYZ way;
  way.SetCoord(side % 3 + 1, side < 3 ? 1 : -1);
  return way;
}

void FaceReach::AddBall(BBox& box) {
  const gp_Sphere ball = surface_.Sphere();
  for (int side = 0; side < 6; ++side) {
    // The one point of the whole ball that is farthest to this side. If the face doesn't include
    // it, the face is farthest out on an edge.
    const gp_Pnt top = ball.Location().XYZ() + ball.Radius() * WayTo(side);
    if (Reach(top, side) <= Reach(box, side) + kNear / 10) continue;
    double u, v;
    ElSLib::Parameters(ball, top, u, v);
    if (IsOnFace(u, v)) box.AddPoint(ToPoint(top));
  }
}

// Along its axis a ring ends in a circle; where that leaves the face it crosses an edge.
void FaceReach::AddRing(BBox& box) {
  const gp_Torus ring = surface_.Torus();
  const gp_XYZ axis = ring.Axis().Direction().XYZ();
  for (int side = 0; side < 6; ++side) {
    const gp_XYZ way = WayTo(side);
    // The direction to the side, laid into the plane of the ring. For axis z, radii 10 and 2 and
    // the side +x, the top is at x = 12. For the side +z nothing is left of it, so the ring's own
    // X axis picks one point of the end circle, at height 2.
    gp_XYZ out = way - axis * axis.Dot(way);
    out = out.Modulus() > 1e-9 ? out.Normalized() : ring.XAxis().Direction().XYZ();
    const gp_Pnt top = ring.Location().XYZ() + ring.MajorRadius() * out + ring.MinorRadius() * way;
    if (Reach(top, side) <= Reach(box, side) + kNear / 10) continue;
    double u, v;
    ElSLib::Parameters(ring, top, u, v);
    if (IsOnFace(u, v)) box.AddPoint(ToPoint(top));
  }
}

// No surface leaves the space between its poles.
bool FaceReach::LiesWithin(const BBox& box) const {
  const bool isOffset = surface_.GetType() == GeomAbs_OffsetSurface;
  const Handle(Adaptor3d_Surface) below = isOffset ? surface_.BasisSurface() : surface_.Surface().ShallowCopy();
  // An offset surface may leave the hull of the poles below it by the offset, so the box shrinks
  // by as much: with an offset of 2 the poles must lie about 2 inside.
  const BBox within = box.GrownBy(kNear / 10 - (isOffset ? std::abs(surface_.OffsetValue()) : 0));
  const auto areWithin = [&](const TColgp_Array2OfPnt& poles) {
    for (int i = poles.LowerRow(); i <= poles.UpperRow(); ++i) {
      for (int k = poles.LowerCol(); k <= poles.UpperCol(); ++k) {
        // The poles come without the face's location, while the box is in the space of the shape.
        if (!within.Contains(ToPoint(poles(i, k).Transformed(surface_.Trsf())))) return false;
      }
    }
    return true;
  };
  if (below->GetType() == GeomAbs_BSplineSurface) return areWithin(below->BSpline()->Poles());
  return below->GetType() == GeomAbs_BezierSurface && areWithin(below->Bezier()->Poles());
}

void FaceReach::AddFreeForm(BBox& box) {
  if (LiesWithin(box)) return;
  double u0, u1, v0, v1;
  // The grid spans the bounds of the face in its parameters, so samples may fall into holes or
  // beside the border.
  BRepTools::UVBounds(face_, u0, u1, v0, v1);
  const ParameterSurface knots(face_);
  AddPeaks(
      Steps(knots.KnotsInU(), u0, u1), Steps(knots.KnotsInV(), v0, v1),
      [&](double u, double v) { return surface_.Value(u, v); }, [&](double u, double v) { return IsOnFace(u, v); },
      box);
}

}  // namespace

BBox BoxOf(const TopoDS_Shape& shape) {
  BBox box;
  const auto forEach = [&](TopAbs_ShapeEnum kind, auto add) {
    TopTools_IndexedMapOfShape parts;
    // The map lists a part once even if several faces share it; its indices start at 1.
    TopExp::MapShapes(shape, kind, parts);
    for (int i = 1; i <= parts.Extent(); ++i) add(parts(i));
  };
  forEach(TopAbs_VERTEX,
          [&](const TopoDS_Shape& corner) { box.AddPoint(ToPoint(BRep_Tool::Pnt(TopoDS::Vertex(corner)))); });
  forEach(TopAbs_EDGE, [&](const TopoDS_Shape& edge) { AddEdge(TopoDS::Edge(edge), box); });
  forEach(TopAbs_FACE, [&](const TopoDS_Shape& face) { FaceReach(TopoDS::Face(face)).AddTo(box); });
  return box;
}

}  // namespace zox

/*
 * Finds the plane, cylinder, sphere, cone or torus on which facets lie, and answers for its
 * distances, normals and parameters. FitSurface tries the allowed kinds in turn through Fit::Try,
 * which estimates a surface from linear equations, improves it in Refine unless it is a plane, and
 * lets Fits decide. An axis of revolution is estimated from the facets' normals, the sizes from
 * their points. Refine and Fits both measure with FittedSurface::Distance, so a change there moves
 * the estimate as well as the verdict.
 */
#include "zo/mesh/FitSurface.h"

#include <ElSLib.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <algorithm>
#include <cmath>
#include <math_Gauss.hxx>
#include <math_Jacobi.hxx>
#include <math_Matrix.hxx>
#include <math_Vector.hxx>

#include "zo/mesh/ZOxMeshUtil.h"

namespace zox {
namespace {

// Linear equations that can only be met nearly
template <int N>
class Equations {
 public:
  using Row = std::array<double, N>;

  // Keeps just the sums of products, the normal equations of least squares, so the matrix does not
  // grow with the number of rows.
  void Add(const Row& row, double value = 0) {
    for (int i = 0; i < N; ++i) {
      for (int j = 0; j < N; ++j) sum_(i + 1, j + 1) += row[i] * row[j];
      right_(i + 1) += row[i] * value;
    }
  }
  // Finds the solution that meets them best. Damping keeps it small, also where the equations leave it open.
  bool Solve(Row& solution, double damping = 0) const {
    math_Matrix sum = sum_;
    double largest = 0;
    for (int i = 1; i <= N; ++i) largest = std::max(largest, sum(i, i));
    // An unknown without effect, such as the second size of a cylinder, has a zero on the
    // diagonal; without the share of the largest entry the matrix would stay singular. A failed
    // solution leaves the caller's row as it was.
    for (int i = 1; i <= N; ++i) sum(i, i) += damping * (sum(i, i) + 1e-6 * largest);
    math_Gauss solver(sum);
    if (!solver.IsDone()) return false;
    math_Vector found(1, N);
    solver.Solve(right_, found);
    for (int i = 0; i < N; ++i) solution[i] = found(i + 1);
    return true;
  }
  // The direction in which the rows are shortest
  Row Least() const {
    // The eigenvector of the smallest eigenvalue is the unit vector whose products with the rows
    // have the least sum of squares. Its sign is arbitrary.
    math_Jacobi axes(sum_);
    int least = 1;
    for (int i = 2; i <= N; ++i) {
      if (axes.Value(i) < axes.Value(least)) least = i;
    }
    Row direction;
    for (int i = 0; i < N; ++i) direction[i] = axes.Vectors()(i + 1, least);
    return direction;
  }

 private:
  math_Matrix sum_{1, N, 1, N, 0.0};
  math_Vector right_{1, N, 0.0};
};

gp_Vec ToVec(const std::array<double, 3>& row) { return {row[0], row[1], row[2]}; }
std::array<double, 3> ToRow(const gp_Vec& v) { return {v.X(), v.Y(), v.Z()}; }

class Fit {
 public:
  // Measuring from the mean of the points keeps numbers small far from the origin, and size_ later
  // makes lengths comparable with directions. There must be at least one point.
  Fit(const Facets& facets, double tolerance) : facets_(facets), tolerance_(tolerance) {
    gp_XYZ sum;
    for (const gp_Pnt& point : facets.points) sum += point.XYZ();
    centre_ = gp_Pnt(sum / static_cast<double>(facets.points.size()));
    for (const gp_Pnt& point : facets.points) size_ = std::max(size_, centre_.Distance(point));
  }

  // The surface is overwritten even when the kind does not fit.
  bool Try(SurfaceKind kind, FittedSurface& surface) const {
    surface = {};
    surface.kind = kind;
    const bool begins = kind == SurfaceKind::Plane      ? Plane(surface)
                        : kind == SurfaceKind::Cylinder ? Cylinder(surface)
                        : kind == SurfaceKind::Sphere   ? Sphere(surface)
                        : kind == SurfaceKind::Cone     ? Cone(surface)
                                                        : Torus(surface);
    if (!begins) return false;
    // The plane through the mean, across the least spread, already has the least squared
    // distances. The other estimates solve related equations, not the distances themselves.
    if (kind != SurfaceKind::Plane) Refine(surface);
    return Fits(surface);
  }

 private:
  bool Plane(FittedSurface& plane) const {
    Equations<3> points;
    for (const gp_Pnt& point : facets_.points) points.Add(ToRow(gp_Vec(centre_, point)));
    plane.axes = gp_Ax3(centre_, ToVec(points.Least()));
    return true;
  }

  bool Cylinder(FittedSurface& cylinder) const {
    Equations<3> normals;
    // The normals of a cylinder are at right angles to its axis, so the axis is the direction they
    // share least.
    ForEachNormal([&](const gp_Pnt&, const gp_Vec& normal) { normals.Add(ToRow(normal)); });
    cylinder.axes = gp_Ax3(centre_, ToVec(normals.Least()));
    const gp_Vec x = cylinder.axes.XDirection(), y = cylinder.axes.YDirection();
    Equations<3> circle;
    for (const gp_Pnt& point : facets_.points) {
      const gp_Vec at(centre_, point);
      const double a = at.Dot(x), b = at.Dot(y);
      // Squaring the circle's equation makes it linear in the centre and in r*r less the centre's
      // squared distance. Centre (3, 0) with radius 2 gives 3, 0 and -5, and the root of -5 + 9 is
      // 2 again.
      circle.Add({2 * a, 2 * b, 1}, a * a + b * b);
    }
    std::array<double, 3> found;
    if (!circle.Solve(found)) return false;
    cylinder.axes.SetLocation(centre_.Translated(x * found[0] + y * found[1]));
    cylinder.radius = std::sqrt(std::max(0.0, found[2] + found[0] * found[0] + found[1] * found[1]));
    return true;
  }

  bool Sphere(FittedSurface& sphere) const {
    Equations<4> equations;
    for (const gp_Pnt& point : facets_.points) {
      const gp_Vec at(centre_, point);
      // The circle's equation with one more coordinate: centre (1, 2, 2) and radius 5 give 16 as
      // the last unknown, and 16 + 9 is 25.
      equations.Add({2 * at.X(), 2 * at.Y(), 2 * at.Z(), 1}, at.SquareMagnitude());
    }
    std::array<double, 4> found;
    if (!equations.Solve(found)) return false;
    const gp_Vec middle(found[0], found[1], found[2]);
    sphere.axes.SetLocation(centre_.Translated(middle));
    sphere.radius = std::sqrt(std::max(0.0, found[3] + middle.SquareMagnitude()));
    return true;
  }

  // Finds a cone: all planes of its facets meet in the apex.
  bool Cone(FittedSurface& cone) const {
    gp_Vec mean;
    double count = 0;
    ForEachNormal([&](const gp_Pnt&, const gp_Vec& normal) { mean += normal, ++count; });
    mean /= count;
    Equations<3> normals, planes;
    ForEachNormal([&](const gp_Pnt& point, const gp_Vec& normal) {
      // The normals of a cone all have the same component along its axis; taking away their mean
      // leaves what is at right angles to it.
      normals.Add(ToRow(normal - mean));
      planes.Add(ToRow(normal), normal.Dot(gp_Vec(centre_, point)));
    });
    std::array<double, 3> apex;
    if (!planes.Solve(apex)) return false;
    gp_Vec axis = ToVec(normals.Least());
    // The axis must lead from the apex to the facets. An apex at (0, 0, 5) from the mean turns the
    // axis (0, 0, 1) into (0, 0, -1).
    if (axis.Dot(ToVec(apex)) > 0) axis.Reverse();
    cone.axes = gp_Ax3(centre_.Translated(ToVec(apex)), axis);
    double along = 0, out = 0;
    for (const gp_Pnt& point : facets_.points) {
      const gp_Vec at(cone.axes.Location(), point);
      along += at.Dot(axis);
      out += at.Crossed(axis).Magnitude();
    }
    // Sums let points far from the apex weigh more than those near it. Equal sums give 45 degrees;
    // 90 or more means that the points do not lie ahead of the apex.
    cone.second = std::atan2(out, along);
    return cone.second < M_PI / 2;
  }

  // Finds a torus: all normals of a body of revolution meet its axis.
  bool Torus(FittedSurface& torus) const {
    Equations<6> lines;
    ForEachNormal([&](const gp_Pnt& point, const gp_Vec& normal) {
      // Two lines meet when the direction of each times the moment of the other adds up to zero.
      // The unknowns are therefore the moment of the axis, then its direction. Dividing by size_
      // brings moments to the scale of directions.
      const gp_Vec moment = gp_Vec(centre_, point).Crossed(normal) / size_;
      lines.Add({normal.X(), normal.Y(), normal.Z(), moment.X(), moment.Y(), moment.Z()});
    });
    const std::array<double, 6> line = lines.Least();
    const gp_Vec moment(line[0], line[1], line[2]), axis(line[3], line[4], line[5]);
    if (axis.Magnitude() < 1e-6) return false;
    // The point of the axis nearest to centre_, with the scaling by size_ undone.
    const gp_Pnt onAxis = centre_.Translated(axis.Crossed(moment) * (size_ / axis.SquareMagnitude()));
    torus.axes = gp_Ax3(onAxis, axis);
    Equations<3> circle;
    for (const gp_Pnt& point : facets_.points) {
      const gp_Vec at(onAxis, point);
      const double height = at.Dot(torus.axes.Direction()), out = at.Crossed(torus.axes.Direction()).Magnitude();
      // In the half plane beside the axis the tube is a circle. A ring of radius 10 with a tube of
      // 3 at height 0 gives 10, 0 and -91, and the root of -91 + 100 is 3.
      circle.Add({2 * out, 2 * height, 1}, out * out + height * height);
    }
    std::array<double, 3> found;
    if (!circle.Solve(found)) return false;
    torus.axes.SetLocation(onAxis.Translated(gp_Vec(torus.axes.Direction()) * found[1]));
    torus.radius = found[0];
    torus.second = std::sqrt(std::max(0.0, found[2] + found[0] * found[0] + found[1] * found[1]));
    return true;
  }

  template <class Visit>
  void ForEachNormal(Visit visit) const {
    for (std::size_t facet = 0; facet < facets_.corners.size(); ++facet) {
      const gp_Vec normal = facets_.AreaAndNormal(facet);
      // A facet without area has no direction. The others count alike, whatever their size.
      if (normal.Magnitude() > 0) visit(facets_.MiddleOf(facet), normal.Normalized());
    }
  }

  // A step along all that a surface can change: its place, its axis and its sizes
  using Step = std::array<double, 7>;
  // Three shifts, two tilts of the axis and two sizes; a turn about the axis is left out, as it
  // changes no distance. Lengths count in size_, but the second size of a cone is an angle and
  // stays unscaled.
  FittedSurface Moved(FittedSurface surface, const Step& by) const {
    const gp_Ax3& axes = surface.axes;
    const gp_Pnt place = axes.Location().Translated(gp_Vec(by[0], by[1], by[2]) * size_);
    const gp_Vec axis =
        gp_Vec(axes.Direction()) + gp_Vec(axes.XDirection()) * by[3] + gp_Vec(axes.YDirection()) * by[4];
    surface.axes = gp_Ax3(place, axis, axes.XDirection());
    surface.radius += by[5] * size_;
    surface.second += surface.kind == SurfaceKind::Cone ? by[6] : by[6] * size_;
    return surface;
  }

  double Error(const FittedSurface& surface) const {
    double sum = 0;
    for (const gp_Pnt& point : facets_.points) sum += std::pow(surface.Distance(point), 2);
    return sum;
  }

  // Makes the error least by steps that are the shorter the less they help.
  void Refine(FittedSurface& surface) const {
    constexpr double kSmall = 1e-6;
    double error = Error(surface), damping = 1e-4;
    for (int round = 0; round < 50 && damping < 1e6; ++round) {
      std::array<FittedSurface, 7> beside;
      for (std::size_t i = 0; i < beside.size(); ++i) {
        Step small{};
        small[i] = kSmall;
        beside[i] = Moved(surface, small);
      }
      Equations<7> equations;
      for (const gp_Pnt& point : facets_.points) {
        const double distance = surface.Distance(point);
        Step slopes;
        for (std::size_t i = 0; i < slopes.size(); ++i) slopes[i] = (beside[i].Distance(point) - distance) / kSmall;
        // Asks for the step that would bring each distance to zero if the slopes held all the way.
        equations.Add(slopes, -distance);
      }
      Step step;
      const bool solved = equations.Solve(step, damping);
      const FittedSurface next = solved ? Moved(surface, step) : surface;
      const double now = Error(next);
      // A step is taken only when it lessens the error, so the surface cannot get worse; an error
      // that is not a number is refused, too. Each refusal raises the damping, which shortens the
      // next step, until the loop gives up.
      if (now < error) {
        const bool settled = now > error * (1 - 1e-6);
        surface = next;
        error = now;
        damping /= 10;
        if (settled) return;
      } else {
        damping *= 10;
      }
    }
  }

  // Whether the facets lie on the surface as its own would. Points of several faces can lie on one, too: the rim of a
  // rod lies on the rod. Facets that turn much further than the surface does tell.
  bool Fits(const FittedSurface& surface) const {
    // A six-sided rod is 30 degrees off at its corners, cosine 0.87, and passes as a cylinder. A
    // square one is 45 degrees off, 0.71, which is enough for kLeast but not for the mean. The end
    // of a rod is 90 degrees off and fails at once.
    constexpr double kLeast = 0.5, kMean = 0.8;  // cosines
    const auto isOn = [&](const gp_Pnt& point) { return std::abs(surface.Distance(point)) <= tolerance_; };
    if (!std::ranges::all_of(facets_.points, isOn)) return false;
    double all = 0, along = 0;
    for (std::size_t facet = 0; facet < facets_.corners.size(); ++facet) {
      const gp_Vec normal = facets_.AreaAndNormal(facet);
      for (const std::uint32_t corner : facets_.corners[facet]) {
        const gp_Pnt& point = facets_.points[corner];
        const bool isApex =
            surface.kind == SurfaceKind::Cone && surface.axes.Location().Distance(point) <= 10 * tolerance_;
        if (isApex) continue;  // there is no normal there
        // The sign is dropped because facets may look to either side, as in a hole.
        const double turn = std::abs(normal.Dot(surface.Normal(point)));
        if (turn < kLeast * normal.Magnitude()) return false;
        all += normal.Magnitude();
        along += turn;
      }
    }
    return along > kMean * all;
  }

  const Facets& facets_;
  double tolerance_;
  gp_Pnt centre_;
  double size_ = 0;
};

}  // namespace

double FittedSurface::Distance(const gp_Pnt& point) const {
  const gp_Vec at(axes.Location(), point);
  const double height = at.Dot(axes.Direction());
  const double out = kind == SurfaceKind::Sphere ? at.Magnitude() : at.Crossed(axes.Direction()).Magnitude();
  switch (kind) {
    case SurfaceKind::Plane:
      return height;
    case SurfaceKind::Cone:
      // Zero where out is height times the tangent of the half angle, and positive outside: at 45
      // degrees, height 1 and out 2 give 0.71.
      return out * std::cos(second) - height * std::sin(second);
    case SurfaceKind::Torus:
      // Measured from the circle in the middle of the tube: with radius 10 and second 3, a point
      // 14 out at height 0 is 1 outside.
      return std::hypot(out - radius, height) - second;
    default:
      return out - radius;
  }
}

gp_Vec FittedSurface::Normal(const gp_Pnt& point) const {
  const gp_Vec at(axes.Location(), point), axis = axes.Direction();
  gp_Vec out = at - axis * at.Dot(axis);
  // On the axis there is no outward direction, and out stays zero.
  if (out.Magnitude() > 0) out.Normalize();
  switch (kind) {
    case SurfaceKind::Plane:
      return axis;
    case SurfaceKind::Cylinder:
      return out;
    case SurfaceKind::Cone:
      return out * std::cos(second) - axis * std::sin(second);
    case SurfaceKind::Torus:
      return (at - out * radius).Normalized();
    default:
      return at.Normalized();
  }
}

gp_Pnt2d FittedSurface::Parameters(const gp_Pnt& point) const {
  double u = 0, v = 0;
  switch (kind) {
    case SurfaceKind::Plane:
      ElSLib::Parameters(gp_Pln(axes), point, u, v);
      break;
    case SurfaceKind::Cylinder:
      ElSLib::Parameters(gp_Cylinder(axes, radius), point, u, v);
      break;
    case SurfaceKind::Cone:
      // A radius of 0 at the location makes v count from the apex. Geometry has to use the same
      // values, or curves drawn in these parameters would lie elsewhere.
      ElSLib::Parameters(gp_Cone(axes, second, 0), point, u, v);
      break;
    case SurfaceKind::Torus:
      ElSLib::Parameters(gp_Torus(axes, radius, second), point, u, v);
      break;
    default:
      ElSLib::Parameters(gp_Sphere(axes, radius), point, u, v);
  }
  return {u, v};
}

Handle(Geom_Surface) FittedSurface::Geometry() const {
  switch (kind) {
    case SurfaceKind::Plane:
      return new Geom_Plane(axes);
    case SurfaceKind::Cylinder:
      return new Geom_CylindricalSurface(axes, radius);
    case SurfaceKind::Cone:
      return new Geom_ConicalSurface(axes, second, 0);
    case SurfaceKind::Torus:
      return new Geom_ToroidalSurface(axes, radius, second);
    default:
      return new Geom_SphericalSurface(axes, radius);
  }
}

bool FitSurface(const Facets& facets, std::uint32_t kinds, double tolerance, FittedSurface& surface) {
  constexpr std::pair<std::uint32_t, SurfaceKind> kKinds[] = {
      {ZOxSurfaceFromMesh::E_Plane, SurfaceKind::Plane},   {ZOxSurfaceFromMesh::E_Cylinder, SurfaceKind::Cylinder},
      {ZOxSurfaceFromMesh::E_Sphere, SurfaceKind::Sphere}, {ZOxSurfaceFromMesh::E_Cone, SurfaceKind::Cone},
      {ZOxSurfaceFromMesh::E_Torus, SurfaceKind::Torus},
  };
  const Fit fit(facets, tolerance);
  // The search ends at the first kind that fits, so the order of the list decides: a flat patch
  // becomes a plane, if planes are allowed, though a huge cylinder might hold it as well. When
  // nothing fits, surface is left with the last attempt.
  return std::ranges::any_of(kKinds,
                             [&](const auto& kind) { return (kinds & kind.first) && fit.Try(kind.second, surface); });
}

}  // namespace zox

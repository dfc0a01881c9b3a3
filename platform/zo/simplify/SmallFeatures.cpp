/*
 * Searches a solid for details that could be taken away, using the links between its faces, loops
 * and edges, and the surfaces of the kernel. Finder first works out how sharply the faces bend at
 * each shared edge. It then floods from inner loops to the faces behind them, tells cuts from
 * bosses by heights over the surrounding surfaces, and names the kind by a common axis. Afterwards
 * it tries the faces singly as rounds and chamfers. Lengths, areas and sample points are computed
 * on first demand and kept as long as the Finder lives.
 */
#include "zo/simplify/SmallFeatures.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "zo/body/Kernel.h"
#include "zo/body/Moments.h"
#include "zo/body/Reach.h"

namespace zox {
namespace {

constexpr double kMostTurn = 2.6;  // of a round: beyond, its sides meet far off or behind it

// Answers what the search asks about faces and edges, and finds out each thing once.
class Finder {
 public:
  // Keeps references into the body, which must outlive the Finder.
  explicit Finder(const Topology& body);

  std::vector<SmallFeature> Find();

 private:
  // `faces[i]` and `loops[i]` belong to the same side. An edge without a partner coedge keeps
  // kNoIndex in both and isn't listed in `edgesOf_`, so the searches over a face's edges don't
  // meet it.
  struct Edge {
    std::uint32_t faces[2] = {kNoIndex, kNoIndex};
    std::uint32_t loops[2] = {kNoIndex, kNoIndex};
    double bend = 0;  // between the outward normals at its middle; positive where the material stands out
  };
  struct Behind {
    std::vector<std::uint32_t> faces, rims;
  };

  gp_Vec NormalBeside(const Coedge& coedge, gp_Vec& out) const;
  bool IsSmooth(std::uint32_t edge) const { return std::abs(edges_[edge].bend) < kSmoothFaces; }
  std::uint32_t Across(std::uint32_t edge, std::uint32_t face) const {
    // The comparison gives 1 when `face` comes first and 0 otherwise, which is the index of the
    // opposite side. At a seam both sides are the same face, and the answer is `face` itself.
    return edges_[edge].faces[edges_[edge].faces[0] == face];
  }
  double LengthOf(std::uint32_t edge);
  double AreaOf(std::uint32_t face);
  const std::vector<gp_Pnt>& PointsOf(std::uint32_t face);

  std::optional<Behind> BehindRim(std::uint32_t rim) const;
  bool IsCut(const Behind& behind);
  void Classify(const Behind& behind, SmallFeature& feature) const;
  std::optional<SmallFeature> AsRound(std::uint32_t face) const;
  std::optional<SmallFeature> AsChamfer(std::uint32_t face);

  const TopologyLinks& links_;
  const KernelBody& kernel_;
  std::vector<Edge> edges_;
  std::vector<double> lengths_, areas_;
  std::vector<std::vector<gp_Pnt>> points_;
  std::vector<std::vector<std::uint32_t>> edgesOf_;  // by face
};

Finder::Finder(const Topology& body)
    : links_(*body.Links()),
      kernel_(body.Kernel()),
      edges_(body.Edges().size()),
      lengths_(body.Edges().size(), -1),
      areas_(body.Faces().size(), -1),
      points_(body.Faces().size()),
      edgesOf_(body.Faces().size()) {
  for (std::uint32_t i = 0; i < edges_.size(); ++i) {
    const Coedge& use = links_.coedges[links_.edges[i].coedge];
    if (use.partner == kNoIndex) continue;
    const Coedge& other = links_.coedges[use.partner];
    Edge& edge = edges_[i];
    edge = {{links_.FaceOf(use), links_.FaceOf(other)}, {use.loop, other.loop}, 0};
    // A seam is entered twice for its face. AsRound counts on meeting seams: a full cylinder finds
    // itself on the other side and is refused.
    for (const std::uint32_t face : edge.faces) edgesOf_[face].push_back(i);
    gp_Vec out, otherOut;
    const gp_Vec normal = NormalBeside(use, out), otherNormal = NormalBeside(other, otherOut);
    // gp_Vec::Angle throws for a null vector. Where a normal can't be had, the bend stays 0, and
    // the edge passes for smooth.
    const double angle = normal.Magnitude() > 0 && otherNormal.Magnitude() > 0 ? normal.Angle(otherNormal) : 0;
    // The sign comes from whether the other face ends in the direction of this normal. On the rim
    // of a box's top, the normal is +z and the side wall ends towards +z, so the bend is +1.57.
    // Where a wall rises from a floor it ends towards -z, which gives -1.57.
    edge.bend = normal.Dot(otherOut) > 0 ? angle : -angle;
  }
}

// The normal out of the body at an edge, and the direction in which the face ends there. BRepGProp_Face would read the
// whole face for each question.
gp_Vec Finder::NormalBeside(const Coedge& coedge, gp_Vec& out) const {
  const TopoDS_Face& face = kernel_.faces[links_.FaceOf(coedge)];
  const TopoDS_Edge& edge = kernel_.edges[coedge.edge];
  double first, last;
  const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, first, last);
  if (curve.IsNull()) return {};
  const gp_Pnt2d at = curve->Value((first + last) / 2);
  TopLoc_Location location;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(face, location);
  gp_Pnt point;
  gp_Vec u, v, along;
  surface->D1(at.X(), at.Y(), point, u, v);
  gp_Vec normal = u.Crossed(v).Transformed(location.Transformation());
  // Under a mirroring location the transformed cross product points opposite to that of the
  // transformed derivatives, so it is turned round. The orientation of the face is a second,
  // independent reversal.
  if (location.Transformation().IsNegative()) normal.Reverse();
  if (face.Orientation() == TopAbs_REVERSED) normal.Reverse();
  BRepAdaptor_Curve(edge).D1((first + last) / 2, point, along);
  // Seen from outside, a loop keeps its face on the left, so direction times normal points away
  // from the face. With the normal +z and the coedge running along +y, it gives +x. The adaptor
  // ignores which way the coedge uses the edge, hence the sign.
  out = (coedge.reversed ? -along : along).Crossed(normal);
  return normal;
}

double LengthOfEdge(const KernelBody& kernel, std::uint32_t edge) {
  return GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(kernel.edges[edge]));
}

double Finder::LengthOf(std::uint32_t edge) {
  // -1 marks a length not yet computed; areas work likewise. AsChamfer asks for the same edges
  // repeatedly while sorting.
  if (lengths_[edge] < 0) lengths_[edge] = LengthOfEdge(kernel_, edge);
  return lengths_[edge];
}

double Finder::AreaOf(std::uint32_t face) {
  if (areas_[face] < 0) areas_[face] = zox::AreaOf(kernel_.faces[face]);
  return areas_[face];
}

// Points of a face: four on each edge, and the middle unless another detail has cut that away.
const std::vector<gp_Pnt>& Finder::PointsOf(std::uint32_t face) {
  std::vector<gp_Pnt>& points = points_[face];
  if (!points.empty()) return points;
  const gp_Pnt middle = MiddleOf(kernel_.faces[face]).point;
  const IndexRange loops = links_.faces[face].loops;
  // A middle can fall into a hole just where the face has an inner loop, so the costly classifier
  // is spared for other faces. A middle on the boundary is kept.
  const bool isPierced = std::ranges::any_of(std::span(links_.loops).subspan(loops.first, loops.count),
                                             [](const Loop& loop) { return !loop.external; });
  if (!isPierced || BRepClass_FaceClassifier(kernel_.faces[face], middle, kNearest).State() != TopAbs_OUT)
    points.push_back(middle);
  for (const std::uint32_t edge : edgesOf_[face]) {
    const BRepAdaptor_Curve curve(kernel_.edges[edge]);
    const double first = curve.FirstParameter(), step = (curve.LastParameter() - first) / 4;
    // Samples lie at 0, 1/4, 1/2 and 3/4 of the parameter range. The end is left out, as on a
    // closed circle it would repeat the start.
    for (int i = 0; i < 4; ++i) points.push_back(curve.Value(first + step * i));
  }
  return points;
}

// The faces that an inner loop leads to, up to other inner loops. None when they lead back to the face around it.
std::optional<Finder::Behind> Finder::BehindRim(std::uint32_t rim) const {
  const std::uint32_t start = links_.loops[rim].face;
  Behind behind;
  std::vector<bool> known(links_.faces.size());
  // Takes one step over an edge and returns false when the whole search has to be given up. The
  // test for an inner loop comes before that for `start`: coming back through an inner loop, such
  // as the first rim itself, ends this way in good order, while coming back through the outer loop
  // means that the faces don't close off a detail.
  const auto cross = [&](std::uint32_t edge, std::uint32_t face) {
    const std::uint32_t next = Across(edge, face);
    const std::uint32_t loop = edges_[edge].loops[edges_[edge].faces[0] == face];
    if (next == kNoIndex) return false;
    if (!links_.loops[loop].external) {
      behind.rims.push_back(loop);
    } else if (next == start) {
      return false;
    } else if (!known[next]) {
      known[next] = true;
      behind.faces.push_back(next);
    }
    return true;
  };
  const IndexRange coedges = links_.loops[rim].coedges;
  for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
    if (!cross(links_.coedges[c].edge, start)) return std::nullopt;
  }
  // `behind.faces` is the queue as well as the result: `cross` appends to it during the loop, so
  // it is walked by index and its size is read anew.
  for (std::size_t i = 0; i < behind.faces.size(); ++i) {
    for (const std::uint32_t edge : edgesOf_[behind.faces[i]]) {
      if (edges_[edge].faces[0] != edges_[edge].faces[1] && !cross(edge, behind.faces[i])) return std::nullopt;
    }
  }
  // Find compares face lists with std::ranges::includes, which needs them sorted.
  std::ranges::sort(behind.faces);
  // An inner loop of a face that goes itself is no rim.
  std::erase_if(behind.rims, [&](std::uint32_t loop) { return known[links_.loops[loop].face]; });
  std::ranges::sort(behind.rims);
  // A rim is recorded once per edge crossed, four times for a square one, so duplicates must go
  // before Classify counts rims.
  behind.rims.erase(std::unique(behind.rims.begin(), behind.rims.end()), behind.rims.end());
  return behind;
}

// How far a point lies above the surface of a face; nothing for one that can't be told at once.
std::optional<double> HeightOver(const TopoDS_Face& face, const gp_Pnt& point) {
  // Without restriction to the bounds of the face the surface goes on beyond its edges, so points
  // beside the face can be measured, too.
  const BRepAdaptor_Surface surface(face, false);
  double u, v;
  switch (surface.GetType()) {
    case GeomAbs_Plane:
      ElSLib::Parameters(surface.Plane(), point, u, v);
      break;
    case GeomAbs_Cylinder:
      ElSLib::Parameters(surface.Cylinder(), point, u, v);
      break;
    case GeomAbs_Cone:
      ElSLib::Parameters(surface.Cone(), point, u, v);
      break;
    case GeomAbs_Sphere:
      ElSLib::Parameters(surface.Sphere(), point, u, v);
      break;
    case GeomAbs_Torus:
      ElSLib::Parameters(surface.Torus(), point, u, v);
      break;
    default:
      return std::nullopt;
  }
  gp_Pnt foot;
  gp_Vec alongU, alongV;
  surface.D1(u, v, foot, alongU, alongV);
  gp_Vec normal = alongU.Crossed(alongV);
  // The derivatives give no normal at places such as the apex of a cone or the pole of a sphere.
  if (normal.Magnitude() < 1e-12) return std::nullopt;
  if (face.Orientation() == TopAbs_REVERSED) normal.Reverse();
  // Positive on the outer side of the face: a point 2 below an upward plane gives -2.
  return gp_Vec(foot, point).Dot(normal.Normalized());
}

// Whether a detail is a cut: it lies below all faces that it has a rim in, and stands out of none of them. The bend of
// the rim doesn't tell: it is none where a round begins.
bool Finder::IsCut(const Behind& behind) {
  std::vector<std::uint32_t> around;
  for (const std::uint32_t rim : behind.rims) {
    const std::uint32_t face = links_.loops[rim].face;
    if (std::ranges::find(around, face) == around.end()) around.push_back(face);
  }
  for (const std::uint32_t face : around) {
    double lowest = 0;
    for (const std::uint32_t inside : behind.faces) {
      for (const gp_Pnt& point : PointsOf(inside)) {
        const std::optional<double> height = HeightOver(kernel_.faces[face], point);
        // A height that can't be told counts against a cut, just as a point above the surface
        // does.
        if (!height || *height > kNearest) return false;
        lowest = std::min(lowest, *height);
      }
    }
    // Something must lie truly deeper than the face. For a pocket 5 deep, the rim points give 0
    // and the floor -5, which passes; a detail flush with the face doesn't.
    if (lowest > -kNearest) return false;
  }
  return true;
}

// Tells the kind of a detail by the axis that all its faces share, if they do.
void Finder::Classify(const Behind& behind, SmallFeature& feature) const {
  // This kind stands, with size 0, whenever one of the returns below finds that the faces aren't
  // round about a common axis.
  feature.kind = behind.rims.size() > 1 ? SmallFeature::Tunnel : SmallFeature::Pocket;
  std::optional<gp_Ax1> axis;
  // The first axis asked about becomes the reference. Later ones must be parallel to it, and the
  // cross product with its unit direction gives their distance from it.
  const auto isOnAxis = [&](const gp_Ax1& other) {
    if (!axis) axis = other;
    return axis->IsParallel(other, 1e-6) &&
           gp_Vec(axis->Location(), other.Location()).Crossed(axis->Direction()).Magnitude() < kNearest;
  };
  std::vector<gp_Pln> planes;
  std::vector<gp_Pnt> centres;
  bool hasTorus = false;
  double radius = 0;
  for (const std::uint32_t face : behind.faces) {
    const BRepAdaptor_Surface surface(kernel_.faces[face], false);
    switch (surface.GetType()) {
      case GeomAbs_Plane:
        planes.push_back(surface.Plane());
        break;
      case GeomAbs_Cylinder:
        if (!isOnAxis(surface.Cylinder().Axis())) return;
        radius = std::max(radius, surface.Cylinder().Radius());
        break;
      case GeomAbs_Cone:
        if (!isOnAxis(surface.Cone().Axis())) return;
        break;
      case GeomAbs_Torus:
        if (!isOnAxis(surface.Torus().Axis())) return;
        hasTorus = true;
        break;
      case GeomAbs_Sphere:
        centres.push_back(surface.Sphere().Location());
        break;
      default:
        return;
    }
  }
  if (!axis && centres.empty()) return;
  // Spheres alone have no axis of their own, so one is laid through the first centre along the
  // normal of a plane, or along z without planes. Further centres and planes are still held
  // against it.
  if (!axis) axis = gp_Ax1(centres.front(), planes.empty() ? gp::DZ() : planes.front().Axis().Direction());
  for (const gp_Pln& plane : planes) {
    // The normal has to follow the axis, so floors and shoulders pass, while a flat side wall
    // leaves the detail a Pocket or Tunnel.
    if (!plane.Axis().IsParallel(*axis, 1e-6)) return;
  }
  for (const gp_Pnt& centre : centres) {
    if (gp_Vec(axis->Location(), centre).Crossed(axis->Direction()).Magnitude() > kNearest) return;
  }
  // A Hole needs a cylinder and may have cones, but a torus or sphere makes it Revolved. The
  // largest radius counts: a hole of radius 3 with a counterbore of radius 5 has size 5. Bosses
  // get these kinds as well; `isCut` tells them apart.
  feature.kind = radius > 0 && !hasTorus && centres.empty() ? SmallFeature::Hole : SmallFeature::Revolved;
  feature.size = radius;
}

// A face as a round: it is smooth to two faces along the way of a rolling ball.
std::optional<SmallFeature> Finder::AsRound(std::uint32_t face) const {
  const SurfaceKind kind = links_.faces[face].kind;
  if (kind != SurfaceKind::Cylinder && kind != SurfaceKind::Torus) return std::nullopt;
  const BRepAdaptor_Surface surface(kernel_.faces[face]);
  SmallFeature round;
  round.kind = SmallFeature::Round;
  round.faces = {face};
  round.size = kind == SurfaceKind::Cylinder ? surface.Cylinder().Radius() : surface.Torus().MinorRadius();
  // The angle of the rolling ball's arc runs along u on a cylinder and along v on a torus. The
  // adaptor is restricted to the face here, so these are the bounds of the face itself.
  const double turn = kind == SurfaceKind::Cylinder ? surface.LastUParameter() - surface.FirstUParameter()
                                                    : surface.LastVParameter() - surface.FirstVParameter();
  std::size_t count = 0;
  for (const std::uint32_t edge : edgesOf_[face]) {
    if (!IsSmooth(edge)) continue;
    // The sides of a cylindrical round are straight; a smooth curved edge is where the round runs
    // on at its end.
    if (kind == SurfaceKind::Cylinder && links_.edges[edge].kind != CurveKind::Line) continue;
    if (kind == SurfaceKind::Torus) {
      const BRepAdaptor_Curve curve(kernel_.edges[edge]);
      if (curve.GetType() != GeomAbs_Circle) continue;
      if (!curve.Circle().Axis().IsParallel(surface.Torus().Axis(), 1e-6)) continue;  // an end of the round
    }
    // A third smooth side edge, as when one side is split, leaves no single pair of faces to join.
    if (count == 2) return std::nullopt;
    round.sides[count++] = Across(edge, face);
  }
  if (count < 2 || turn > kMostTurn || round.sides[0] == face || round.sides[1] == face) return std::nullopt;
  const std::optional<double> height = HeightOver(kernel_.faces[round.sides[0]], MiddleOf(kernel_.faces[face]).point);
  // A rounded outer edge lies below the surface of its side, as material was taken there; a filled
  // inner corner lies above it. An unknown height leaves it false.
  round.isCut = height && *height < 0;
  return round;
}

// A face as a chamfer: a narrow strip that bends the same way to both sides
std::optional<SmallFeature> Finder::AsChamfer(std::uint32_t face) {
  // In radians, about 74 and 57 degrees. With both bends at most 1.3, their sum of 1 to 2.6 stays
  // below pi, so the sine that divides the distances below is positive.
  constexpr double kMostBend = 1.3, kLeastTogether = 1;
  const SurfaceKind kind = links_.faces[face].kind;
  if (kind != SurfaceKind::Plane && kind != SurfaceKind::Cone) return std::nullopt;
  std::vector<std::uint32_t> edges = edgesOf_[face];
  if (edges.size() < 2) return std::nullopt;
  // Longest first: the two leading edges are taken for the sides, the others for the ends. A strip
  // of 20 by 1 has edges of 20, 20, 1 and 1, and its third is well under half of the second.
  std::ranges::sort(edges, std::greater(), [&](std::uint32_t edge) { return LengthOf(edge); });
  const double bends[] = {edges_[edges[0]].bend, edges_[edges[1]].bend};
  const double sum = std::abs(bends[0] + bends[1]);
  if (bends[0] * bends[1] <= 0 || std::abs(bends[0]) > kMostBend || std::abs(bends[1]) > kMostBend) return std::nullopt;
  if (sum < kLeastTogether || (edges.size() > 2 && LengthOf(edges[2]) > LengthOf(edges[1]) / 2)) return std::nullopt;
  // The strip is treated as a trapezoid, whose area is its width times the mean of the two long
  // edges.
  const double width = 2 * AreaOf(face) / (LengthOf(edges[0]) + LengthOf(edges[1]));
  SmallFeature chamfer;
  chamfer.kind = SmallFeature::Chamfer;
  chamfer.isCut = bends[0] > 0;
  chamfer.faces = {face};
  for (int i = 0; i < 2; ++i) {
    const std::uint32_t side = chamfer.sides[i] = Across(edges[i], face);
    // Area over edge length serves as the width of the side, which must exceed twice that of the
    // strip. For a disc of radius r this gives r / 2, and the factor 2 for circles makes it r.
    const double round = links_.edges[edges[i]].kind == CurveKind::Circle ? 2 : 1;
    if (side == face || width * 2 >= round * AreaOf(side) / LengthOf(edges[i])) return std::nullopt;
  }
  // The law of sines in the triangle between the strip and the corner where its sides would meet.
  // The distance along one side is opposite the bend at the other. A width of 1.414 with two bends
  // of 0.785 gives 1 and 1.
  chamfer.size = width * std::sin(std::abs(bends[1])) / std::sin(sum);
  chamfer.other = width * std::sin(std::abs(bends[0])) / std::sin(sum);
  return chamfer;
}

std::vector<SmallFeature> Finder::Find() {
  std::vector<SmallFeature> features;
  std::vector<bool> known(links_.loops.size());
  for (std::uint32_t loop = 0; loop < links_.loops.size(); ++loop) {
    if (links_.loops[loop].external || known[loop]) continue;
    std::optional<Behind> behind = BehindRim(loop);
    if (!behind || behind->faces.empty()) continue;
    // The other rims of a detail aren't started from again, so a through hole is listed once and
    // not from both ends.
    for (const std::uint32_t rim : behind->rims) known[rim] = true;
    SmallFeature feature;
    feature.isCut = IsCut(*behind);
    Classify(*behind, feature);
    // The lists are moved away here, so IsCut and Classify must have run before.
    feature.faces = std::move(behind->faces), feature.rims = std::move(behind->rims);
    features.push_back(std::move(feature));
  }
  // What lies within a round cut is a step of it.
  const std::vector<SmallFeature> all = features;
  // Works against a copy, since std::erase_if moves elements while the test still needs them.
  // Asking for more faces keeps a feature from swallowing itself. The narrow part of a
  // counterbored hole goes in this way, while a hole in the floor of a square pocket stays.
  std::erase_if(features, [&](const SmallFeature& feature) {
    return std::ranges::any_of(all, [&](const SmallFeature& other) {
      const bool isRound = other.isCut && (other.kind == SmallFeature::Hole || other.kind == SmallFeature::Revolved);
      return isRound && other.faces.size() > feature.faces.size() && std::ranges::includes(other.faces, feature.faces);
    });
  });
  for (std::uint32_t face = 0; face < links_.faces.size(); ++face) {
    std::optional<SmallFeature> blend = AsRound(face);
    if (!blend) blend = AsChamfer(face);
    if (blend) features.push_back(std::move(*blend));
  }
  return features;
}

}  // namespace

std::vector<SmallFeature> FindSmallFeatures(const Topology& body) {
  std::vector<SmallFeature> features;
  if (!body.IsSolid()) return features;
  const bool found = Attempt([&]() -> HWxResult {
    features = Finder(body).Find();
    return {};
  });
  // A search that broke off gives an empty list rather than a part of the details.
  return found ? features : std::vector<SmallFeature>();
}

double GetLoopPerimeter(const Topology& body, std::uint32_t loop) {
  double length = 0;
  const IndexRange coedges = body.Loops()[loop].coedges;
  (void)Attempt([&]() -> HWxResult {
    for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
      // An edge that the loop uses twice, as a seam, counts twice.
      length += LengthOfEdge(body.Kernel(), body.Coedges()[c].edge);
    }
    return {};
  });
  return length;
}

}  // namespace zox

/*
 * Draws all bodies from 26 sides and finds, for each face, the largest share of its pixels that
 * shows it. FindSeenFaces triangulates equal bodies once, puts copies of the triangles in their
 * places and numbers the faces across all bodies. Each direction has a View of its own, in which
 * Draw must have taken all triangles before Count compares a face's pixels with their owners.
 */
#include "zo/simplify/SeenFaces.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <unordered_map>

#include <tbb/parallel_for.h>

#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/entities/Triangles.h"

namespace zox {
namespace {

using Mesh = std::vector<Triangle>;

Mesh MeshOf(const Topology& body) {
  Mesh mesh;
  // The box is that of the body before it is placed, so that one mesh serves all its copies.
  const BBox box = BoxOf(body);
  Attempt([&] { return Triangulate(body, (box.Max() - box.Min()).length() / 200, 0.5, mesh); });
  return mesh;
}

// The picture that one has of the bodies from one side, from far away
class View {
 public:
  // The box fits the picture whichever way one looks: with a diagonal of 100 and 512 pixels the
  // scale is 512 / 101, so a corner 50 from the centre lands within 254 pixels of the middle at
  // 256. The 1e-9 avoids a division by zero for a box without size.
  View(const WrgVector3d& direction, const BBox& all, int pixels)
      : centre_(all.Min() + (all.Max() - all.Min()) * 0.5),
        away_(direction.normal()),
        right_(away_.perpendicular().normal()),
        up_(away_.cross(right_)),
        pixels_(pixels),
        scale_(pixels / ((all.Max() - all.Min()).length() * 1.01 + 1e-9)),
        depths_(static_cast<std::size_t>(pixels) * pixels, std::numeric_limits<float>::infinity()),
        owners_(depths_.size(), kNoIndex) {}

  void Draw(const Triangle& triangle, std::uint32_t face) {
    const std::array corners{Seen(triangle.corners[0]), Seen(triangle.corners[1]), Seen(triangle.corners[2])};
    ForPixels(corners, [&](std::size_t pixel, float depth) {
      // At equal depth the face drawn first keeps the pixel. Triangles that look away are drawn
      // too, and hide what lies behind them.
      if (depth >= depths_[pixel]) return;
      depths_[pixel] = depth;
      owners_[pixel] = face;
    });
  }

  // Counts the pixels of a triangle that looks this way, and those of them that show its face. One without a pixel of
  // its own is seen when its middle is.
  void Count(const Triangle& triangle, std::uint32_t face, double& covered, double& seen) const {
    const std::array corners{Seen(triangle.corners[0]), Seen(triangle.corners[1]), Seen(triangle.corners[2])};
    // Corners that run counter-clockwise in the picture give a positive area; those of a triangle
    // that looks away or is seen edge-on don't.
    if (AreaOf(corners[0], corners[1], corners[2]) <= 0) return;
    const double before = covered;
    ForPixels(corners, [&](std::size_t pixel, float) {
      ++covered;
      seen += owners_[pixel] == face;
    });
    if (covered > before) return;
    // Weighs little beside whole pixels: a hidden face of 10 pixels with one seen sliver gets
    // 0.001 / 10.001, while a face of three slivers, two of them seen, still gets 2 / 3.
    constexpr double kLittle = 1e-3;
    const WrgVector3d middle = (corners[0] + corners[1] + corners[2]) * (1 / 3.);
    const std::size_t pixel = static_cast<std::size_t>(middle.y) * pixels_ + static_cast<std::size_t>(middle.x);
    covered += kLittle;
    // Depths are in pixels too. The one stored belongs to the pixel's centre, not to this middle,
    // hence the allowance of 1.
    if (middle.z <= depths_[pixel] + 1) seen += kLittle;
  }

 private:
  // The place of a point in the picture, in pixels, the depth as well
  WrgVector3d Seen(const WrgPoint3d& point) const {
    const WrgVector3d from = point - centre_;
    return WrgVector3d(from.dot(right_) * scale_ + pixels_ / 2., from.dot(up_) * scale_ + pixels_ / 2.,
                       -from.dot(away_) * scale_);
  }
  static double AreaOf(const WrgVector3d& a, const WrgVector3d& b, const WrgVector3d& c) {
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
  }

  template <class Use>
  void ForPixels(const std::array<WrgVector3d, 3>& corners, Use use) const {
    constexpr double kOnEdge = -1e-9;  // belongs to both triangles, or one could look through between them
    const auto& [a, b, c] = corners;
    const double area = AreaOf(a, b, c);
    if (std::abs(area) < 1e-12) return;
    const auto clamp = [&](double at) { return std::clamp(static_cast<int>(at), 0, pixels_ - 1); };
    const int left = clamp(std::min({a.x, b.x, c.x})), right = clamp(std::max({a.x, b.x, c.x}));
    const int low = clamp(std::min({a.y, b.y, c.y})), high = clamp(std::max({a.y, b.y, c.y}));
    for (int y = low; y <= high; ++y) {
      for (int x = left; x <= right; ++x) {
        // Pixels are tested at their centres, so a triangle with corners between 0.6 and 0.9 takes
        // none, which Count makes up for. Division by the signed area makes the weights positive
        // inside, whichever way the triangle turns.
        const WrgVector3d at(x + 0.5, y + 0.5, 0);
        const double ofA = AreaOf(b, c, at) / area, ofB = AreaOf(c, a, at) / area, ofC = 1 - ofA - ofB;
        if (ofA < kOnEdge || ofB < kOnEdge || ofC < kOnEdge) continue;
        use(static_cast<std::size_t>(y) * pixels_ + x, static_cast<float>(ofA * a.z + ofB * b.z + ofC * c.z));
      }
    }
  }

  // The constructor makes right_ and up_ from away_, and sizes owners_ by depths_, so these must
  // stay declared in this order.
  WrgPoint3d centre_;
  WrgVector3d away_, right_, up_;  // away: towards the one who looks
  int pixels_;
  double scale_;
  std::vector<float> depths_;
  std::vector<std::uint32_t> owners_;
};

}  // namespace

std::vector<std::vector<double>> FindSeenFaces(std::span<const PlacedBody> bodies, int pixels) {
  // Equal bodies share their triangles.
  std::unordered_map<const Topology*, std::size_t> places;
  std::vector<const Topology*> distinct;
  for (const PlacedBody& body : bodies) {
    if (places.emplace(body.body.get(), distinct.size()).second) distinct.push_back(body.body.get());
  }
  std::vector<Mesh> meshes(distinct.size());
  tbb::parallel_for(std::size_t{0}, distinct.size(), [&](std::size_t i) { meshes[i] = MeshOf(*distinct[i]); });

  BBox all;
  std::vector<std::uint32_t> firstFace;
  Mesh triangles;  // of all bodies, in their places
  std::uint32_t faces = 0;
  for (const PlacedBody& body : bodies) {
    WrgPoint3d origin;
    WrgVector3d x, y, z;
    body.place.getCoordSystem(origin, x, y, z);
    // A mirroring place reverses the order of the corners. Swapping two of them restores it, or
    // Count would take the front of a face for its back.
    const bool isMirrored = x.cross(y).dot(z) < 0;
    firstFace.push_back(faces);
    for (Triangle triangle : meshes[places.at(body.body.get())]) {
      for (WrgPoint3d& corner : triangle.corners) all.AddPoint(corner = body.place * corner);
      if (isMirrored) std::swap(triangle.corners[1], triangle.corners[2]);
      // With 10 faces in the bodies before, face 3 of this one becomes 13.
      triangle.face += faces;
      triangles.push_back(triangle);
    }
    faces += static_cast<std::uint32_t>(body.body->Faces().size());
  }

  std::vector<WrgVector3d> directions;  // the corners, edges and sides of a cube
  for (int i = 0; i < 27; ++i) {
    // Number 13 is the middle of the cube, (0, 0, 0), and no direction.
    if (i != 13) directions.emplace_back(i % 3 - 1, i / 3 % 3 - 1, i / 9 - 1);
  }
  std::vector<std::vector<double>> shares(directions.size(), std::vector<double>(faces));
  // Without triangles the box is empty and no picture is made; all shares stay 0. Each task writes
  // only its own row of shares, so no lock is needed.
  tbb::parallel_for(std::size_t{0}, triangles.empty() ? 0 : directions.size(), [&](std::size_t d) {
    View view(directions[d], all, pixels);
    for (const Triangle& triangle : triangles) view.Draw(triangle, triangle.face);
    std::vector<double> covered(faces), seen(faces);
    for (const Triangle& triangle : triangles)
      view.Count(triangle, triangle.face, covered[triangle.face], seen[triangle.face]);
    for (std::uint32_t face = 0; face < faces; ++face)
      shares[d][face] = covered[face] > 0 ? seen[face] / covered[face] : 0;
  });

  std::vector<std::vector<double>> visible;
  for (std::size_t i = 0; i < bodies.size(); ++i) {
    std::vector<double>& own = visible.emplace_back(bodies[i].body->Faces().size());
    for (const std::vector<double>& share : shares) {
      for (std::size_t face = 0; face < own.size(); ++face) own[face] = std::max(own[face], share[firstFace[i] + face]);
    }
  }
  return visible;
}

}  // namespace zox

/*
 * Splits a triangle mesh into connected pieces and makes a face from chosen facets. Separate first
 * joins the corners of each facet into groups, then walks the indices again to give each group a
 * piece and each vertex a place in it. CreateZOxBODY gathers the points of the facets, with equal
 * ones merged, and hands them to FitFace; when that fails it returns a default ZOxBODY.
 */
#include "zo/mesh/ZOxMeshUtil.h"

#include <algorithm>
#include <array>
#include <bit>
#include <map>
#include <numeric>

#include "zo/body/KernelCall.h"
#include "zo/entities/Bodies.h"
#include "zo/mesh/FitFace.h"
#include "zo/mesh/FitSurface.h"

namespace {

constexpr HWxSource Fail{"zo\\ZOxMeshUtil"};
constexpr std::uint32_t kNone = 0xFFFFFFFF;

// Groups of vertices that hang together, each known by one of its vertices.
class Groups {
 public:
  explicit Groups(std::size_t count) : parent_(count) { std::iota(parent_.begin(), parent_.end(), 0u); }

  // Halves the path while it climbs, so later calls for the same vertices have less to walk.
  std::uint32_t Of(std::uint32_t vertex) {
    while (parent_[vertex] != vertex) vertex = parent_[vertex] = parent_[parent_[vertex]];
    return vertex;
  }
  void Join(std::uint32_t a, std::uint32_t b) {
    a = Of(a), b = Of(b);
    // The smaller root wins, so no parent is above its vertex and the chains cannot form a ring.
    parent_[std::max(a, b)] = std::min(a, b);
  }

 private:
  std::vector<std::uint32_t> parent_;
};

}  // namespace

HWxResult ZOxMeshUtil::Separate(std::size_t vertexCount, const Indices& indices, std::vector<Indices>& pieces,
                                std::vector<Indices>& vertexMaps, std::vector<Indices>& facets) {
  pieces.clear();
  vertexMaps.clear();
  facets.clear();
  const auto isUnknown = [&](std::uint32_t vertex) { return vertex >= vertexCount; };
  if (indices.size() % 3 || std::ranges::any_of(indices, isUnknown)) return Fail(zox::E_BadInput, 43);

  Groups groups(vertexCount);
  for (std::size_t i = 0; i < indices.size(); i += 3) {
    groups.Join(indices[i], indices[i + 1]);
    groups.Join(indices[i], indices[i + 2]);
  }
  std::vector<std::uint32_t> pieceOf(vertexCount, kNone), local(vertexCount, kNone);
  // Pieces are numbered as their first corner turns up. With the indices 4 5 6 0 1 2, piece 0 gets
  // the map {4, 5, 6} and piece 1 {0, 1, 2}; both have the corners 0 1 2, and their facets are {0}
  // and {1}.
  for (std::size_t i = 0; i < indices.size(); ++i) {
    std::uint32_t& piece = pieceOf[groups.Of(indices[i])];
    if (piece == kNone) {
      piece = static_cast<std::uint32_t>(pieces.size());
      pieces.emplace_back();
      vertexMaps.emplace_back();
      facets.emplace_back();
    }
    std::uint32_t& vertex = local[indices[i]];
    if (vertex == kNone) {
      vertex = static_cast<std::uint32_t>(vertexMaps[piece].size());
      vertexMaps[piece].push_back(indices[i]);
    }
    pieces[piece].push_back(vertex);
    if (i % 3 == 0) facets[piece].push_back(static_cast<std::uint32_t>(i / 3));
  }
  return {};
}

ZOxBODY ZOxMeshUtil::CreateZOxBODY(const Indices& facets, const Mesh& mesh, ZOxSurfaceFromMesh::ESurfaceFitType kinds,
                                   double tolerance) {
  zox::Facets chosen;
  // Only exactly equal coordinates merge; the tolerance plays no part here.
  std::map<std::array<double, 3>, std::uint32_t> places;
  for (const std::uint32_t facet : facets) {
    if (facet >= mesh.indices.size() / 3) return {};
    std::array<std::uint32_t, 3>& corners = chosen.corners.emplace_back();
    for (std::size_t i = 0; i < 3; ++i) {
      const WrgPoint3d& point = mesh.points.at(mesh.indices[3 * facet + i]);
      const auto [place, isNew] =
          places.try_emplace({point.x, point.y, point.z}, static_cast<std::uint32_t>(chosen.points.size()));
      if (isNew) chosen.points.emplace_back(point.x, point.y, point.z);
      corners[i] = place->second;
    }
  }
  zox::FeatureName name = 1;  // faces of one part need different ones
  for (const gp_Pnt& point : chosen.points) {
    // Thus the same points in the same order give the same name again.
    for (int i = 1; i <= 3; ++i) name = zox::Mix(name, std::bit_cast<std::uint64_t>(point.Coord(i)));
  }
  zox::TopologyPtr face;
  return zox::Attempt([&] { return zox::FitFace(name, chosen, kinds, tolerance, face); }) ? zox::make_body(face)
                                                                                          : ZOxBODY();
}

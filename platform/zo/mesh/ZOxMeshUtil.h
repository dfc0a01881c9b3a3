#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/handles/ZOxENTITY.h"

struct ZOxSurfaceFromMesh {
  // The surfaces that may be fitted to a mesh, added up
  enum ESurfaceFitType : std::uint32_t {
    E_Plane = 1,
    E_Cylinder = 2,
    E_Cone = 4,
    E_Sphere = 8,
    E_Torus = 16,
    E_AnySurface = 31
  };
};

// Triangle meshes as lists of vertex indices, three a facet.
class ZOxMeshUtil {
 public:
  using Indices = std::vector<std::uint32_t>;

  // Splits a mesh into its connected pieces, in the order of their first facets. Each gives its positions, its facets
  // by these, the vertex of the mesh behind each position, and the numbers that its facets had. Fails, with nothing in
  // the lists, for an index without a vertex.
  template <class Point>
  static HWxResult SeparateMesh(const void* mixerContext, const std::vector<Point>& vertices, const Indices& indices,
                                std::vector<std::vector<Point>>& positions, std::vector<Indices>& pieces,
                                std::vector<Indices>& vertexMaps, std::vector<Indices>& facets) {
    positions.clear();
    HWX_TRY(Separate(vertices.size(), indices, pieces, vertexMaps, facets));
    for (const Indices& map : vertexMaps) {
      std::vector<Point>& of = positions.emplace_back();
      of.reserve(map.size());
      for (const std::uint32_t vertex : map) of.push_back(vertices[vertex]);
    }
    return {};
  }

  // Makes a face on the surface on which the chosen facets lie; null when they lie on none of the wanted ones.
  struct Mesh {
    std::vector<WrgPoint3d> points;
    Indices indices;
  };
  static ZOxBODY CreateZOxBODY(const Indices& facets, const Mesh& mesh, ZOxSurfaceFromMesh::ESurfaceFitType kinds,
                               double tolerance);

 private:
  static HWxResult Separate(std::size_t vertexCount, const Indices& indices, std::vector<Indices>& pieces,
                            std::vector<Indices>& vertexMaps, std::vector<Indices>& facets);
};

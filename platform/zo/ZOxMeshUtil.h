#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "hwx/HWxResult.h"

// Triangle meshes as lists of vertex indices, three a facet.
class ZOxMeshUtil {
 public:
  using Indices = std::vector<std::uint32_t>;

  // Splits a mesh into its connected pieces, in the order of their first facets. Of each: the positions, the facets
  // by them, the given vertex behind each position, and the numbers that the facets had. Fails, with nothing in the
  // lists, for an index without a vertex.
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

 private:
  static HWxResult Separate(std::size_t vertexCount, const Indices& indices, std::vector<Indices>& pieces,
                            std::vector<Indices>& vertexMaps, std::vector<Indices>& facets);
};

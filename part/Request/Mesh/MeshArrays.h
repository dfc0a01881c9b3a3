#pragma once

#include <vector>

#include "tq/TQxMeshNodes.h"

// A triangle mesh as an import brings it.
struct MeshArrays {
  static constexpr uint32_t kNone = 0xFFFFFFFF;
  using Indices = std::vector<uint32_t>;

  std::vector<HQxPoint3f> vertices;
  Indices indices;  // three a facet, into the vertices
  std::vector<HQxVector3f> normals;
  Indices normalIndices;         // three a facet; without them the normals belong to the vertices or to the facets
  std::vector<HQxColor> colors;  // of the vertices or of the facets
  std::vector<std::vector<HQxTexCoord2>> textureSets;
  Indices facetTextureSets;  // the set of each facet; kNone: no texture
  Indices textureIndices;    // three a facet, into its set
  std::vector<int32_t> facetGroups;
  HQxDrawTarget::ENormalBinding normalBinding = HQxDrawTarget::E_NormalPerVertex;
  HQxDrawTarget::EColorBinding colorBinding = HQxDrawTarget::E_NoColor;

  size_t CountFacets() const { return indices.size() / 3; }
  bool IsSound() const;  // whether everything that is pointed to is there

  // A drawn part of a piece of the mesh. There is one for each texture and facet group, in their order.
  struct Part {
    int32_t facetGroup = -1;
    TQxDisplayListIndexedMesh::Mesh mesh;
  };
};

// Takes single facets out of a mesh, with what they use of its arrays. Made once for all pieces of a mesh.
class MeshPicker {
 public:
  explicit MeshPicker(const MeshArrays& from);
  std::vector<MeshArrays::Part> Take(const MeshArrays::Indices& facets);

 private:
  using Indices = MeshArrays::Indices;

  // Numbers the elements that are used in the order in which they are met.
  class Used {
   public:
    explicit Used(size_t count) : places_(count, MeshArrays::kNone) {}
    uint32_t PlaceOf(uint32_t element);
    template <class T>
    std::vector<T> Of(const std::vector<T>& all) const {
      std::vector<T> used;
      used.reserve(elements_.size());
      for (const uint32_t element : elements_) used.push_back(all[element]);
      return used;
    }
    void Clear();

   private:
    Indices places_, elements_;
  };

  uint32_t TextureSetOf(uint32_t facet) const;
  TQxDisplayListIndexedMesh::Mesh Pick(const Indices& facets);
  template <class T>
  std::vector<T> OfVerticesOrFacets(const std::vector<T>& all, const Indices& facets) const;

  const MeshArrays& from_;
  Used vertices_, normals_;
  std::vector<Used> coordinates_;  // of each texture set
};

/*
 * Checks the index arrays of a triangle mesh and cuts chosen facets out of it as parts with small
 * arrays of their own. MeshPicker::Take groups the facets by texture set and facet group, and Pick
 * renumbers what each group uses. The tables for this are as large as the whole mesh but are made
 * once and shared, so each Pick has to leave them cleared. The picker refers to the mesh without
 * copying it and doesn't check indices, so the mesh must outlive it and IsSound should hold first.
 */
#include "Request/Mesh/MeshArrays.h"

#include <algorithm>
#include <map>

namespace {
using Indices = MeshArrays::Indices;

bool AreBelow(const Indices& indices, size_t count) {
  return std::ranges::all_of(indices, [count](uint32_t index) { return index < count; });
}
}  // namespace

bool MeshArrays::IsSound() const {
  if (indices.size() % 3 || !AreBelow(indices, vertices.size())) return false;
  if (!normalIndices.empty() && (normalIndices.size() != indices.size() || !AreBelow(normalIndices, normals.size()))) {
    return false;
  }
  for (size_t facet = 0; facet < std::min(facetTextureSets.size(), CountFacets()); ++facet) {
    const uint32_t set = facetTextureSets[facet];
    if (set >= textureSets.size()) continue;  // no texture
    // Facets without a set need no texture indices, but a textured one needs all up to its own:
    // facet 2 needs at least nine.
    if (textureIndices.size() < 3 * facet + 3) return false;
    for (size_t corner = 3 * facet; corner < 3 * facet + 3; ++corner) {
      if (textureIndices[corner] >= textureSets[set].size()) return false;
    }
  }
  return true;
}

uint32_t MeshPicker::Used::PlaceOf(uint32_t element) {
  uint32_t& place = places_[element];
  if (place == MeshArrays::kNone) {
    place = static_cast<uint32_t>(elements_.size());
    elements_.push_back(element);
  }
  return place;
}

void MeshPicker::Used::Clear() {
  // Resets only the places that were used, so clearing costs as much as the part, not the whole
  // mesh.
  for (const uint32_t element : elements_) places_[element] = MeshArrays::kNone;
  elements_.clear();
}

MeshPicker::MeshPicker(const MeshArrays& from)
    : from_(from), vertices_(from.vertices.size()), normals_(from.normals.size()) {
  for (const auto& set : from.textureSets) coordinates_.emplace_back(set.size());
}

uint32_t MeshPicker::TextureSetOf(uint32_t facet) const {
  return facet < from_.facetTextureSets.size() ? from_.facetTextureSets[facet] : MeshArrays::kNone;
}

std::vector<MeshArrays::Part> MeshPicker::Take(const Indices& facets) {
  std::map<std::pair<uint32_t, int32_t>, Indices> groups;
  for (const uint32_t facet : facets) {
    const int32_t group = facet < from_.facetGroups.size() ? from_.facetGroups[facet] : -1;
    groups[{TextureSetOf(facet), group}].push_back(facet);
  }
  std::vector<MeshArrays::Part> parts;
  // The map sorts by texture set, then by group. kNone is the largest number, so facets without an
  // entry in facetTextureSets come last.
  for (const auto& [key, group] : groups) parts.push_back({key.second, Pick(group)});
  return parts;
}

template <class T>
std::vector<T> MeshPicker::OfVerticesOrFacets(const std::vector<T>& all, const Indices& facets) const {
  // The length of the array tells what it belongs to, with vertices tested first. An array of any
  // other length, such as an empty one, is passed on whole.
  if (all.size() == from_.vertices.size()) return vertices_.Of(all);
  if (all.size() != from_.CountFacets()) return all;
  std::vector<T> own;
  for (const uint32_t facet : facets) own.push_back(all[facet]);
  return own;
}

TQxDisplayListIndexedMesh::Mesh MeshPicker::Pick(const Indices& facets) {
  TQxDisplayListIndexedMesh::Mesh mesh;
  mesh.normalBinding = from_.normalBinding;
  mesh.colorBinding = from_.colorBinding;
  const auto forEachCorner = [&facets](auto visit) {
    for (const uint32_t facet : facets) {
      for (uint32_t corner = 3 * facet; corner < 3 * facet + 3; ++corner) visit(corner);
    }
  };
  mesh.indices.reserve(3 * facets.size());
  forEachCorner([&](uint32_t corner) { mesh.indices.push_back(vertices_.PlaceOf(from_.indices[corner])); });
  // Has to follow the loop over the corners, which fills vertices_ in the order that the new
  // indices refer to.
  mesh.positions = vertices_.Of(from_.vertices);
  mesh.colors = OfVerticesOrFacets(from_.colors, facets);
  if (from_.normalIndices.empty()) {
    mesh.normals = OfVerticesOrFacets(from_.normals, facets);
  } else {
    forEachCorner(
        [&](uint32_t corner) { mesh.normalIndices.push_back(normals_.PlaceOf(from_.normalIndices[corner])); });
    mesh.normals = normals_.Of(from_.normals);
  }
  // All facets of a group share one set, so the first speaks for them; Take never passes an empty
  // group.
  if (const uint32_t set = TextureSetOf(facets.front()); set < from_.textureSets.size()) {
    Used& coordinates = coordinates_[set];
    forEachCorner(
        [&](uint32_t corner) { mesh.textureIndices.push_back(coordinates.PlaceOf(from_.textureIndices[corner])); });
    mesh.textureCoordinates = coordinates.Of(from_.textureSets[set]);
    coordinates.Clear();
  }
  vertices_.Clear();
  normals_.Clear();
  return mesh;
}

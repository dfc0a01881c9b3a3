/*
 * Holds the triangles of meshes and the scene nodes that carry them. Data runs from a group node
 * for a folder to feature nodes and then body nodes, whose pieces refer to indexed meshes. Each
 * node class is tied to one data-model class through TQxObjectNode, and those with fields of their
 * own save them after the fields of that base. The colour of a whole mesh is kept on the feature
 * node, while colours of facets are in the meshes below it.
 */
#pragma once

#include <vector>

#include "tq/HQxValues.h"
#include "tq/TQxDisplayList.h"
#include "tq/TQxObjectNode.h"

class GZxRenderingStyle;
class QNxMeshBody;
class QNxMeshFeature;
class QNxMeshFolder;
class TQxMeshFeatureNode;

// Triangles as they are drawn.
class TQxDisplayListIndexedMesh final : public TQxDisplayListItem {
  ULO_PERSISTENT(TQxDisplayListIndexedMesh, TQxDisplayListItem, 0)

 public:
  struct Mesh {
    std::vector<HQxPoint3f> positions;
    std::vector<uint32_t> indices;  // three a facet, into the positions
    std::vector<HQxVector3f> normals;
    // Separate from the position indices, so a corner can share its position but not its normal
    // with other facets.
    std::vector<uint32_t> normalIndices;
    std::vector<HQxColor> colors;
    std::vector<HQxTexCoord2> textureCoordinates;
    std::vector<uint32_t> textureIndices;
    HQxDrawTarget::ENormalBinding normalBinding = HQxDrawTarget::E_NormalPerVertex;
    HQxDrawTarget::EColorBinding colorBinding = HQxDrawTarget::E_NoColor;
    bool operator==(const Mesh&) const = default;

    // Passes on all nine members in a fixed order; a member added to the struct has to be added
    // here too, or the visitor misses it.
    template <class Visit>
    void Members(Visit visit) {
      visit(positions);
      visit(indices);
      visit(normals);
      visit(normalIndices);
      visit(colors);
      visit(textureCoordinates);
      visit(textureIndices);
      visit(normalBinding);
      visit(colorBinding);
    }
  };

  TQxDisplayListIndexedMesh() = default;

  const Mesh& GetMesh() const { return mesh_; }
  // Replaces the mesh as a whole; a caller that no longer needs its copy can move it in.
  void SetMesh(Mesh mesh) { mesh_ = std::move(mesh); }
  BBox BoundingBox(TQxDLContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxDisplayListItem>(this);
    a(mesh_);
  }

 private:
  UloField<Mesh> mesh_;
};

// Scene node of one connected piece of a mesh feature.
class TQxMeshBodyNode final : public TQxObjectNode<TQxMeshBodyNode, QNxMeshBody> {
  // TQxGroupNode is named as the base because TQxObjectNode, the direct one, is a template without
  // a ULO_PERSISTENT of its own.
  ULO_PERSISTENT(TQxMeshBodyNode, TQxGroupNode, 0)

 public:
  explicit TQxMeshBodyNode(const UloRef<QNxMeshBody>& body = {}) : TQxObjectNode(body) {}
  // Takes the parent node itself, unlike the function of this name in TQxObjectNode, which finds
  // the node by part.
  static UloRef<TQxMeshBodyNode> BuildSceneNode(const UloRef<TQxMeshFeatureNode>& parent,
                                                const UloRef<QNxMeshBody>& body);

  const UloRef<QNxMeshBody>& GetMeshBody() const { return GetObject(); }
  struct Piece {
    UloRef<TQxDisplayListIndexedMesh> mesh;
    // Is -1 until a group is set.
    int32_t facetGroup = -1;

    template <class Visit>
    void Members(Visit visit) {
      visit(mesh);
      visit(facetGroup);
    }
  };
  const std::vector<Piece>& GetPieces() const { return pieces_; }
  // The mesh now belongs to this node, whose OnDelete deletes it.
  void Add(const UloRef<TQxDisplayListIndexedMesh>& mesh, int32_t facetGroup) { pieces_.Append({mesh, facetGroup}); }
  void DuplicateVerticesRemoved(bool removed) { duplicatesRemoved_ = removed; }
  BBox GetBoundingBox() const override;

  template <class Archive>
  void Fields(Archive& a) {
    TQxObjectNode::Fields(a);
    a(pieces_);
    a(duplicatesRemoved_);
  }

 protected:
  void OnDelete() override;

 private:
  UloField<std::vector<Piece>> pieces_;
  UloField<bool> duplicatesRemoved_;
};

class TQxMeshGroupNode final : public TQxObjectNode<TQxMeshGroupNode, QNxMeshFolder> {
  ULO_PERSISTENT(TQxMeshGroupNode, TQxGroupNode, 0)
 public:
  explicit TQxMeshGroupNode(const UloRef<QNxMeshFolder>& folder);

 private:
  // Leaves the object null and makes no attribute stack, unlike the public constructor.
  TQxMeshGroupNode() : TQxObjectNode({}) {}
};

class TQxMeshFeatureNode final : public TQxObjectNode<TQxMeshFeatureNode, QNxMeshFeature> {
  ULO_PERSISTENT(TQxMeshFeatureNode, TQxGroupNode, 0)

 public:
  explicit TQxMeshFeatureNode(const UloRef<QNxMeshFeature>& feature);
  static UloRef<TQxMeshFeatureNode> BuildSceneNode(const UloRef<TQxMeshGroupNode>& parent,
                                                   const UloRef<QNxMeshFeature>& feature);

  UloRef<TQxMeshGroupNode> GetParentMeshGroupNode() const;
  // The colour of the mesh; null means the appearance of the part. With asFeature the colours of the facets show.
  const UloRef<GZxRenderingStyle>& GetColor() const { return color_; }
  bool IsColoredAsFeature() const { return asFeature_; }
  void SetColor(const UloRef<GZxRenderingStyle>& style, bool asFeature);
  bool HasDifferentFacetColor() const;  // the facets have colours of their own
  void SetAppearanceIndex(int32_t index) { appearanceIndex_ = index; }

  template <class Archive>
  void Fields(Archive& a) {
    TQxObjectNode::Fields(a);
    a(color_);
    a(asFeature_);
    a(appearanceIndex_);
  }

 private:
  TQxMeshFeatureNode() : TQxObjectNode({}) {}

  UloField<UloRef<GZxRenderingStyle>> color_;
  UloField<bool> asFeature_;
  // Is -1 until SetAppearanceIndex sets another.
  UloField<int32_t> appearanceIndex_ = -1;
};

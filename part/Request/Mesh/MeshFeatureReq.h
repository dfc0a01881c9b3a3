/*
 * Two change requests that are run one after the other to bring in a mesh. The folder and group
 * node that the first one offers after it has run go into a constructor of the second. Each can
 * also start empty and be filled from a transcript line. What the getters return is set by
 * _Execute, so it is null or empty before that.
 */
#pragma once

#include <string>
#include <vector>

#include "Request/Mesh/MeshArrays.h"
#include "gz/GZxRenderingStyle.h"
#include "qn/body/QNxMesh.h"
#include "qn/part/QNxComponent.h"
#include "yl/YLxChildRequest.h"

// Makes an empty folder for the meshes of one import.
class RQxMeshGroupCreateRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxMeshGroupCreateRequest, GZxChangeRequest, L"PartMeshGroupCreate")

 public:
  // Used alone it leaves name and component empty; InitFromTranscript then finds the component.
  RQxMeshGroupCreateRequest() : YLxChildRequest(kName, 0x604B62B6) {}
  // Leaves the folder and its node null, as only _Execute makes them.
  RQxMeshGroupCreateRequest(const UloRef<QNxComponent>& component, const std::wstring& name)
      : RQxMeshGroupCreateRequest() {
    component_ = component;
    name_ = name;
  }

  // A reference to the member, so it is valid only as long as the request lives.
  const UloRef<QNxMeshFolder>& GetMeshGroup() const { return folder_; }
  const UloRef<TQxMeshGroupNode>& GetMeshGroupNode() const { return node_; }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  // The component is not among the keys, which is why InitFromTranscript looks it up in the
  // document.
  void Inputs(YLxLine& line) override { line.IfAny(L"MeshGroupName", name_); }

 private:
  UloRef<QNxMeshFolder> folder_;
  UloRef<TQxMeshGroupNode> node_;
  std::wstring name_;
  // Must be set before _Execute, which fails without it. The folder is made in its fragment.
  UloRef<QNxComponent> component_;
};

// Makes a feature of a triangle mesh, with a body for each piece that hangs together.
class RQxMeshFeatureCreateRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxMeshFeatureCreateRequest, GZxChangeRequest, L"PartMeshFeatureCreate")

 public:
  using Indices = MeshArrays::Indices;
  using TextureSets = std::vector<std::vector<HQxTexCoord2>>;

  // The other two constructors end up here, so name and id of the request are given in one place.
  RQxMeshFeatureCreateRequest() : YLxChildRequest(kName, 0x604B62B5) {}
  // Makes a mesh in one appearance.
  RQxMeshFeatureCreateRequest(const UloRef<QNxComponent>& component, const std::wstring& name,
                              const UloRef<QNxMeshFolder>& folder, const UloRef<TQxMeshGroupNode>& groupNode,
                              const std::vector<HQxPoint3f>& vertices, const Indices& indices,
                              const std::vector<HQxVector3f>& normals, const Indices& normalIndices,
                              const TextureSets& textureSets, const Indices& facetTextureSets,
                              const Indices& textureIndices, int32_t appearanceIndex, const Indices& wire,
                              const UloRef<GZxRenderingStyle>& style, bool duplicateVerticesRemoved, uint32_t facets,
                              HQxDrawTarget::ENormalBinding normalBinding);
  // Makes a mesh whose facets have colours of their own.
  RQxMeshFeatureCreateRequest(const UloRef<QNxComponent>& component, const std::wstring& name,
                              const UloRef<QNxMeshFolder>& folder, const UloRef<TQxMeshGroupNode>& groupNode,
                              const std::vector<HQxPoint3f>& vertices, const Indices& indices,
                              const std::vector<HQxVector3f>& normals, const Indices& normalIndices,
                              const std::vector<HQxColor>& colors, const TextureSets& textureSets,
                              const Indices& facetTextureSets, const Indices& textureIndices,
                              const std::vector<int32_t>& facetGroups, const Indices& wire,
                              bool duplicateVerticesRemoved, uint32_t facets,
                              HQxDrawTarget::ENormalBinding normalBinding, HQxDrawTarget::EColorBinding colorBinding);

  const UloRef<QNxMeshFeature>& GetMeshFeature() const { return feature_; }
  // One node for each connected piece, in the order in which the pieces were separated.
  const std::vector<UloRef<TQxMeshBodyNode>>& GetMeshNodes() const { return nodes_; }
  // One mesh for each part of a piece. A piece may have several parts, so this list can be longer
  // than that of the nodes and the two cannot be matched by index.
  const std::vector<UloRef<TQxDisplayListIndexedMesh>>& GetIndexedMesh() const { return meshes_; }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  // Reads and writes the same keys, so a change here affects both directions.
  void Inputs(YLxLine& line) override;

 private:
  // Sets up attributes and colour of the feature node; called before the first body is made.
  void Color(const UloRef<TQxMeshFeatureNode>& node) const;
  // Needs feature_ to be set, and adds to nodes_ and meshes_ as it goes.
  HWxResult MakeBody(const UloRef<TQxMeshFeatureNode>& featureNode, std::vector<MeshArrays::Part> parts);

  std::wstring name_;
  UloRef<QNxMeshFolder> folder_;
  UloRef<QNxMeshFeature> feature_;
  UloRef<TQxMeshGroupNode> groupNode_;
  // The request has its own copy of the arrays, so the caller may drop his once the constructor is
  // done.
  MeshArrays mesh_;
  // -1 means that there is none. It counts only together with a style.
  int32_t appearanceIndex_ = -1;
  // Given by the caller and not counted from the arrays. It goes into the feature and into its
  // attribute.
  uint32_t facets_ = 0;
  // Null when the colours come from the mesh. _Execute replaces it with a copy in the styles of
  // the document.
  UloRef<GZxRenderingStyle> style_;
  std::vector<UloRef<TQxMeshBodyNode>> nodes_;
  std::vector<UloRef<TQxDisplayListIndexedMesh>> meshes_;
  Indices wire_;
  UloRef<QNxComponent> component_;
  // Passed on unchanged to the node of each body.
  bool duplicateVerticesRemoved_ = false;
};

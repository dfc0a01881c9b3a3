/*
 * Builds and measures the scene nodes of meshes: a group node for the folder, feature nodes below
 * it, and body nodes with the drawn triangles below those. The build functions add each new node
 * to the parent they are given, and return null without one. Boxes come from the vertex positions
 * of the pieces, and facet colours are looked for from the feature down through its bodies.
 */
#include "tq/TQxMeshNodes.h"

#include "tq/HQxStream.h"
#include "tq/TQxAttributes.h"

ULO_REGISTER(TQxDisplayListIndexedMesh)
ULO_REGISTER(TQxMeshBodyNode)
ULO_REGISTER(TQxMeshGroupNode)
ULO_REGISTER(TQxMeshFeatureNode)

BBox TQxDisplayListIndexedMesh::BoundingBox(TQxDLContext*) {
  BBox box;
  // Counts every position, even one that no facet uses.
  for (const HQxPoint3f& point : mesh_->positions) box.AddPoint(WrgPoint3d(point.x, point.y, point.z));
  return box;
}

UloRef<TQxMeshBodyNode> TQxMeshBodyNode::BuildSceneNode(const UloRef<TQxMeshFeatureNode>& parent,
                                                        const UloRef<QNxMeshBody>& body) {
  return TQx::MakeChild<TQxMeshBodyNode>(parent, body);
}

BBox TQxMeshBodyNode::GetBoundingBox() const {
  BBox box;
  TQxDLContext context;
  for (const Piece& piece : pieces_) {
    if (TQxDisplayListIndexedMesh* mesh = piece.mesh.Get()) box.AddBox(mesh->BoundingBox(&context));
  }
  return box;
}

void TQxMeshBodyNode::OnDelete() {
  // The node owns the meshes of its pieces and deletes them before the base class does its own
  // part.
  for (const Piece& piece : pieces_) Ulo::Delete(piece.mesh);
  TQxObjectNode::OnDelete();
}

TQxMeshGroupNode::TQxMeshGroupNode(const UloRef<QNxMeshFolder>& folder) : TQxObjectNode(folder) {
  SetAttributeStack(Ulo::New<TQxAttributeStack>(Segment()));
}

TQxMeshFeatureNode::TQxMeshFeatureNode(const UloRef<QNxMeshFeature>& feature) : TQxObjectNode(feature) {
  SetAttributeStack(Ulo::New<TQxAttributeStack>(Segment()));
}

UloRef<TQxMeshFeatureNode> TQxMeshFeatureNode::BuildSceneNode(const UloRef<TQxMeshGroupNode>& parent,
                                                              const UloRef<QNxMeshFeature>& feature) {
  return TQx::MakeChild<TQxMeshFeatureNode>(parent, feature);
}

UloRef<TQxMeshGroupNode> TQxMeshFeatureNode::GetParentMeshGroupNode() const {
  for (const UloRef<TQxGroupNode>& parent : GetParents()) {
    // The typed reference is null when the parent is of another class; the first match is
    // returned.
    if (UloRef<TQxMeshGroupNode> group(parent); group) return group;
  }
  return {};
}

void TQxMeshFeatureNode::SetColor(const UloRef<GZxRenderingStyle>& style, bool asFeature) {
  color_ = style;
  asFeature_ = asFeature;
}

bool TQxMeshFeatureNode::HasDifferentFacetColor() const {
  for (const UloRef<TQxSceneNode>& child : GetChildren()) {
    UloRef<TQxMeshBodyNode> body(child);
    if (!body) continue;
    for (const TQxMeshBodyNode::Piece& piece : body->GetPieces()) {
      // One coloured piece is enough; the colour binding is not looked at.
      if (piece.mesh && !piece.mesh->GetMesh().colors.empty()) return true;
    }
  }
  return false;
}

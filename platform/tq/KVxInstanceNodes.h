#pragma once

#include <vector>

#include "tq/TQxDisplayList.h"
#include "zo/handles/ZOxENTITY.h"

// Node that gives its place to what stands below it.
class KVxCatalogIntermediateNode final : public TQxGroupNode {
  ULO_PERSISTENT(KVxCatalogIntermediateNode, TQxGroupNode, 0)

 public:
  KVxCatalogIntermediateNode() = default;

  WrgMatrix3d Matrix() const override { return matrix_; }
  void SetMatrix(const WrgMatrix3d& matrix) { matrix_ = matrix; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxGroupNode>(this);
    a(matrix_);
  }

 private:
  UloField<WrgMatrix3d> matrix_;
};

// Shows a catalog feature by the outlines of its features.
class KVxCatalogFeatureNode final : public TQxDisplayListNode {
  ULO_PERSISTENT(KVxCatalogFeatureNode, TQxDisplayListNode, 0)

 public:
  KVxCatalogFeatureNode() = default;

  WrgMatrix3d Matrix() const override { return matrix_; }
  void SetMatrix(const WrgMatrix3d& matrix) { matrix_ = matrix; }
  bool HasPlacementFailed() const { return placementFailed_; }
  void SetPlacementFailed(bool failed) { placementFailed_ = failed; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxDisplayListNode>(this);
    a(matrix_);
    a(placementFailed_);
  }

 private:
  UloField<WrgMatrix3d> matrix_;
  UloField<bool> placementFailed_;
};

// Shows a body of a preview, which is no object of the data model.
class TQxBodyDLNode final : public TQxSceneNode {
  ULO_PERSISTENT(TQxBodyDLNode, TQxSceneNode, 0)

 public:
  explicit TQxBodyDLNode(const ZOxBODY& body) : body_(body) {}

  const ZOxBODY& GetModelerBody() const { return body_; }
  BBox GetBoundingBox() const override;

 private:
  TQxBodyDLNode() = default;

  ZOxBODY body_;  // a preview is not stored
};

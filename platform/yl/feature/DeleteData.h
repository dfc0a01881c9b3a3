#pragma once

#include "qn/node/QNxNodeSet.h"
#include "qn/sketch/QNxSketch.h"

// The objects that the user wants to delete, and the choice of what shall go with them.
class DeleteData {
 public:
  explicit DeleteData(QNxNodeSet nodes, const UloRef<QNxSketch3d>& sketch3dBeingEdited = {})
      : nodes_(std::move(nodes)), sketch3d_(sketch3dBeingEdited) {}
  virtual ~DeleteData() = default;

  const QNxNodeSet& GetNodes() const { return nodes_; }
  const UloRef<QNxSketch3d>& GetSketch3dBeingEdited() const { return sketch3d_; }
  void SetSketch3dBeingEdited(const UloRef<QNxSketch3d>& sketch) { sketch3d_ = sketch; }

  bool deleteDependents = true;        // features and sketches that need the nodes
  bool deleteConsumedSketches = true;  // sketches and features that only the nodes have used
  bool deleteWorkFeatures = true;      // else those that need the nodes stay where they are

 private:
  QNxNodeSet nodes_;
  UloRef<QNxSketch3d> sketch3d_;
};

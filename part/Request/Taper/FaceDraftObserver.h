#pragma once

#include "gz/GZxSelectionSet.h"

class FaceDraftData;

// Keeps the picks for faces and edges, what belongs to what of them, and the preview in step with what the user picks.
class FDFaceObserver final : public GZxSelectionSetObserver {
 public:
  explicit FDFaceObserver(FaceDraftData* data) : data_(data) {}

  void OnAdded(const SmartPtr<GZxSelectionSet>& added) override;
  void OnRemoved(const SmartPtr<GZxSelectionSet>& removed) override;

 private:
  using Selection = SmartPtr<GZxSelection>;

  void FindFixingEdges(const Selection& pick);
  void TakeFace(const Selection& pick);
  void DropFace(const Selection& pick);
  void DropEdge(const Selection& pick);

  FaceDraftData* data_;
};

#pragma once

#include "Request/Delete/Dependents.h"
#include "qn/part/QNxPart.h"

class GZxSceneDoc;
class QNxClientFeature;
class QNxPlanarSketch;

// A deletion, from the nodes that the user has chosen to a part that is whole again.
class Deletion {
 public:
  Deletion(GZxSceneDoc* document, const DeleteData& data, const QNxNodeSet& nodes);

  // Adds the features and work features that the nodes have consumed, which are else shown again.
  void TakeConsumedFeatures();
  void Extend(bool tryToDeleteDependents);
  void Run();

 private:
  void TakeWholeDerivedParts();
  bool HasAllElements(const UloRef<QNxClientFeature>& feature) const;
  bool IsUsedOutside(const UloRef<QNxSketch>& sketch) const;
  void TakePatternedWorkFeatures();
  void LeaveClientFeatures();
  void Prepare();
  void ForgetFaults() const;
  void Delete();
  void Announce() const;
  void MarkDependents() const;
  void EndHiding(const UloRef<QNxNode>& node) const;
  void ShowReleased();
  void RepairSketches();

  GZxSceneDoc* document_;
  const DeleteData& data_;
  UloRef<QNxPart> part_;
  QNxNodeSet nodes_;
  Dependents dependents_;
  QNxNodeSet losing_;  // features and sketches that stay, but lose something that they need
  QNxNodeSet consumed_, hidden_, released_, blockUsers_;
  std::vector<UloRef<QNxPlanarSketch>> transposed_;  // copies of what is deleted, which stay
  bool deletesPlanarSketch_ = false;
};

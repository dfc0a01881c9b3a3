/*
 * Keeps one body and some of its faces together with the occurrence paths they are selected under
 * and the selections made for them. Body and faces are fixed at construction; paths, selections
 * and the preserve flag change later. Nothing here ties the selections to the paths, so whoever
 * changes the paths must also renew or clear the selections.
 */
#pragma once

#include <vector>

#include "gz/GZxSelectionSet.h"
#include "qn/part/QNxOccurrence.h"
#include "zo/handles/ZOxENTITY.h"

class QNxBody;

// The faces of a small feature, which are selected together wherever its part stands: to go, or to be preserved.
class KVxFRFeatureFaceInfo {
 public:
  using Selections = std::vector<SmartPtr<GZxSelection>>;

  KVxFRFeatureFaceInfo(const UloRef<QNxBody>& body, std::vector<ZOxFACE> faces)
      : body_(body), faces_(std::move(faces)) {}

  const UloRef<QNxBody>& GetBody() const { return body_; }
  const std::vector<ZOxFACE>& GetFaces() const { return faces_; }
  const std::vector<QNxOccurrencePath>& GetOccPaths() const { return paths_; }
  void AddOccPath(const QNxOccurrencePath& path) { paths_.push_back(path); }
  // Drops each path for which `test` returns true; the others keep their order.
  template <class Test>
  void RemoveOccPaths(Test test) {
    std::erase_if(paths_, test);
  }

  bool IsPreserveSelection() const { return isPreserve_; }
  void SetIsPreserveSelection(bool preserve) { isPreserve_ = preserve; }
  const Selections& GetSelections() const { return selections_; }
  void SetSelections(Selections selections) { selections_ = std::move(selections); }
  void ClearSelections() { selections_.clear(); }

 private:
  UloRef<QNxBody> body_;
  std::vector<ZOxFACE> faces_;
  std::vector<QNxOccurrencePath> paths_;
  Selections selections_;
  bool isPreserve_ = false;
};

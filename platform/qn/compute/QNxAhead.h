#pragma once

#include <memory>
#include <unordered_map>

#include "qn/node/QNxNodeSet.h"

class QNxComputeContext;
class QNxFeature;
class QNxFeatureStep;

// Features that were computed side by side before their turn, each from the bodies as it will find them. That writes
// nothing: at its turn a feature takes what was made when it finds the same, or it is computed as ever. So names,
// order, messages and undo don't depend on the number of threads.
class QNxAhead {
 public:
  QNxAhead();
  QNxAhead(const QNxAhead&) = delete;
  QNxAhead& operator=(const QNxAhead&) = delete;
  ~QNxAhead();

  // Computes ahead up to a place in the order. Nothing is done when no two features could begin at once.
  void Run(const QNxNodeSet& due, uint32_t end, QNxComputeContext& context);
  bool IsEmpty() const { return made_.empty(); }
  void Clear();
  std::unique_ptr<QNxFeatureStep> Take(const UloRef<QNxFeature>& feature);  // null: it has to be computed
  void Drop(const UloRef<QNxFeature>& feature);  // for when something else than a body has changed

 private:
  std::unordered_map<UloRef<QNxFeature>, std::unique_ptr<QNxFeatureStep>> made_;
};

#pragma once

#include <set>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/compute/QNxAhead.h"
#include "qn/node/QNxNodeSet.h"
#include "zo/stored/BodyShape.h"

class QNxBody;
class QNxComputeContext;
class QNxFragment;

// An update of a fragment. It starts with what waits for it and computes that, what depends on it, and the later
// features on each body that changes: nodes with a place in the browser in their order, the others just before the
// first of them that needs them.
class QNxUpdate {
 public:
  static constexpr uint32_t kEnd = 0xFFFFFFFF;

  // `rollPoint`: what stands behind it waits for a later update. What stands below the stop node waits until it comes
  // above.
  QNxUpdate(const UloRef<QNxFragment>& fragment, QNxComputeContext& context, const UloRef<QNxNode>& rollPoint);
  QNxUpdate(const QNxUpdate&) = delete;
  QNxUpdate& operator=(const QNxUpdate&) = delete;
  ~QNxUpdate();

  static bool IsRolledBack(const QNxFragment& fragment);  // not while it is updated

  // Answers the first failure. What could not be computed before either is no fault of this change.
  HWxResult Run();
  // The place in the order that is being computed: bodies answer as they are before it.
  uint32_t PresentChronoId() const { return present_; }
  QNxAhead& Ahead() { return ahead_; }

  // Called during the update: a node was edited, a body got its first shape, or another one after a step.
  void Due(const UloRef<QNxNode>& node);
  void Appeared(const UloRef<QNxBody>& body) { bodies_.push_back(body); }
  void Replaced(zox::BodyShape shape) { replaced_.push_back(std::move(shape)); }
  const std::vector<UloRef<QNxBody>>& NewBodies() const { return bodies_; }

 private:
  using Place = std::pair<uint32_t, uint32_t>;  // chrono id, node id
  struct Entry {
    Place place;
    int computed = 0;
    bool due = false, failedBefore = false;
  };

  void LookAhead();
  void ComputeWithInputs(const UloRef<QNxNode>& node);
  bool IsBehindEnd(const UloRef<QNxNode>& node);
  void Compute(const UloRef<QNxNode>& node);
  HWxResult ComputeNoting(const UloRef<QNxNode>& node);

  UloRef<QNxFragment> fragment_;
  QNxComputeContext& context_;
  uint32_t rollPoint_, stopNode_, present_ = kEnd;
  std::set<std::pair<Place, UloRef<QNxNode>>> queue_;
  std::unordered_map<UloRef<QNxNode>, Entry> entries_;
  std::vector<UloRef<QNxBody>> bodies_;
  std::vector<zox::BodyShape> replaced_;
  QNxAhead ahead_;
  std::unordered_set<UloRef<QNxNode>> changed_;  // their values are others than features were computed with ahead
  HWxResult first_;
};

#pragma once

#include <algorithm>
#include <vector>

#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "zo/body/Entity.h"
#include "zo/body/Topology.h"
#include "zo/wires/Chains.h"

// A curve as a part of a loop
template <class Curve>
class QNxTraversal {
 public:
  QNxTraversal() = default;
  explicit QNxTraversal(UloRef<Curve> curve, bool reversed = false) : curve_(std::move(curve)), reversed_(reversed) {}

  const UloRef<Curve>& GetCurve() const { return curve_; }
  bool IsReversed() const { return reversed_; }  // the loop runs from its end to its start
  auto GetStartPosition() const { return reversed_ ? curve_->GetEndPosition() : curve_->GetStartPosition(); }
  auto GetEndPosition() const { return reversed_ ? curve_->GetStartPosition() : curve_->GetEndPosition(); }
  QNxTraversal Turned() const { return QNxTraversal(curve_, !reversed_); }

  bool operator==(const QNxTraversal&) const = default;
  template <class Visit>
  void Members(Visit visit) {
    visit(curve_);
    visit(reversed_);
  }

 private:
  UloRef<Curve> curve_;
  bool reversed_ = false;
};
using QNxCurve2Traversal = QNxTraversal<QNxCurve2>;
using QNxCurve3Traversal = QNxTraversal<QNxCurve3>;

// Curves each of which begins where the one before it ends. Commands make loops in the transient segment; what keeps
// one copies it.
template <class OneCurve>
class QNxLoopOf : public UloIDed {
 public:
  using Curve = OneCurve;
  using Traversals = std::vector<QNxTraversal<Curve>>;

  void AddTraversal(const QNxTraversal<Curve>& traversal) { traversals_.Append(traversal); }
  const Traversals& GetTraversals() const { return traversals_; }
  std::vector<UloRef<Curve>> GetCurves() const;
  bool IsValid() const;  // all curves are there and follow each other
  bool IsClosed() const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(traversals_);
  }

 protected:
  QNxLoopOf() = default;
  explicit QNxLoopOf(const Traversals& traversals) : traversals_(traversals) {}

 private:
  UloField<Traversals> traversals_;
};

// A loop in a planar sketch
class QNxLoop : public QNxLoopOf<QNxCurve2> {
  ULO_PERSISTENT(QNxLoop, UloIDed, 0)
 public:
  QNxLoop() = default;
  explicit QNxLoop(const Traversals& traversals);

  UloRef<QNxPlanarSketch> GetSketch() const;
  // Makes the wire in space, as the curves are now. The feature names its edges.
  HWxResult GetWire(zox::FeatureName feature, zox::TopologyPtr& wire) const;
};

// A loop in 3D sketches
class QNxLoop3 : public QNxLoopOf<QNxCurve3> {
  ULO_PERSISTENT(QNxLoop3, UloIDed, 0)
 public:
  QNxLoop3() = default;
  explicit QNxLoop3(const Traversals& traversals);

  UloRef<QNxSketch3d> GetSketch() const;  // of its first curve
  HWxResult GetWire(zox::FeatureName feature, zox::TopologyPtr& wire) const;
};

struct QNxRxUtil {
  // Makes the loops that the curves form, in the transient segment: open ones, too. Each begins with its first curve of
  // the list unless it goes on at both ends of that.
  static std::vector<UloRef<QNxLoop>> CreateTransientLoopFromSelectedCurves(
      const std::vector<UloRef<QNxCurve2>>& curves);
  static std::vector<UloRef<QNxLoop3>> CreateTransientLoopFromSelectedCurves(
      const std::vector<UloRef<QNxCurve3>>& curves);
};

template <class Curve>
std::vector<UloRef<Curve>> QNxLoopOf<Curve>::GetCurves() const {
  std::vector<UloRef<Curve>> curves;
  for (const QNxTraversal<Curve>& one : traversals_) curves.push_back(one.GetCurve());
  return curves;
}

template <class Curve>
bool QNxLoopOf<Curve>::IsValid() const {
  const Traversals& all = traversals_;
  for (size_t i = 0; i < all.size(); ++i) {
    if (!all[i].GetCurve() || !all[i].GetCurve()->IsWhole()) return false;
    if (i > 0 && !(all[i - 1].GetEndPosition() == all[i].GetStartPosition())) return false;
  }
  return !all.empty();
}

template <class Curve>
bool QNxLoopOf<Curve>::IsClosed() const {
  return IsValid() && traversals_->front().GetStartPosition() == traversals_->back().GetEndPosition();
}

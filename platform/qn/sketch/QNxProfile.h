#pragma once

#include <vector>

#include "qn/feature/QNxState.h"
#include "qn/sketch/QNxConstraint.h"
#include "qn/sketch/QNxGeometry2.h"
#include "zo/Entity.h"
#include "zo/Topology.h"

class QNxPlanarSketch;
class QNxWireSet;

// A curve as a part of a loop.
class QNxCurve2Traversal {
 public:
  QNxCurve2Traversal() = default;
  explicit QNxCurve2Traversal(UloRef<QNxCurve2> curve, bool reversed = false)
      : curve_(std::move(curve)), reversed_(reversed) {}

  const UloRef<QNxCurve2>& GetCurve() const { return curve_; }
  bool IsReversed() const { return reversed_; }  // the loop runs from its end to its start
  WrgPoint2d GetStartPosition() const;
  WrgPoint2d GetEndPosition() const;

  bool operator==(const QNxCurve2Traversal&) const = default;
  template <class Visit>
  void Members(Visit visit) {
    visit(curve_);
    visit(reversed_);
  }

 private:
  UloRef<QNxCurve2> curve_;
  bool reversed_ = false;
};

// Curves of a planar sketch, each of which begins where the one before it ends. Commands make loops in the transient
// segment; what keeps one copies it.
class QNxLoop : public UloIDed {
  ULO_PERSISTENT(QNxLoop, UloIDed, 0)
 public:
  using Traversals = std::vector<QNxCurve2Traversal>;

  QNxLoop() = default;
  explicit QNxLoop(const Traversals& traversals) : traversals_(traversals) {}

  void AddTraversal(const QNxCurve2Traversal& traversal) { traversals_.Append(traversal); }
  const Traversals& GetTraversals() const { return traversals_; }
  UloRef<QNxPlanarSketch> GetSketch() const;
  bool IsValid() const;  // all curves are there and follow each other
  bool IsClosed() const;
  // In space, as the curves are now. The feature names its edges.
  HWxResult GetWire(zox::FeatureId feature, zox::TopologyPtr& wire) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(traversals_);
  }

 private:
  UloField<Traversals> traversals_;
};

// The wire of a loop, for features that are made from wires.
class QNxWire : public QNxState {
  ULO_PERSISTENT(QNxWire, QNxState, 0)
 public:
  QNxWire(const UloRef<QNxFragment>& fragment, const UloRef<QNxLoop>& loop);

  const UloRef<QNxLoop>& GetLoop() const { return loop_; }
  bool IsNull() const override { return !loop_->IsValid(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(loop_);
  }

 protected:
  QNxWire() = default;
  void OnDelete() override;

 private:
  UloField<UloRef<QNxLoop>> loop_;
};

// Closed loops of a planar sketch: the area within them. Features depend on its set of wires, which is the same as long
// as the profile lives.
class QNxProfile : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxProfile, QNxDirectedConstraint, 0)
 public:
  QNxProfile(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlanarSketch>& sketch,
             const std::vector<UloRef<QNxLoop>>& loops);

  UloRef<QNxPlanarSketch> GetPlanarSketch() const { return sketch_; }
  UloRef<QNxWireSet> GetWireSet() const { return wires_; }
  std::vector<UloRef<QNxLoop>> GetLoops() const;
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(sketch_);
    a(wires_);
  }

 protected:
  QNxProfile() = default;
  void OnDelete() override;

 private:
  UloField<UloRef<QNxPlanarSketch>> sketch_;
  UloField<UloRef<QNxWireSet>> wires_;
};

struct QNxRxUtil {
  // The loops that the curves form, in the transient segment: open ones, too.
  static std::vector<UloRef<QNxLoop>> CreateTransientLoopFromSelectedCurves(std::vector<UloRef<QNxCurve2>> curves);
};

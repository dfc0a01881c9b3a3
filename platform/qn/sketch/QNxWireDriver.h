#pragma once

#include <vector>

#include "qn/feature/QNxStateSets.h"
#include "qn/node/QNxFragment.h"
#include "qn/node/QNxNodeSet.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxWire.h"

// Curves or edges that were chosen for features: a path or a profile. Features take the wires that it drives, which are
// the same as long as it lives.
class QNxWireDriver : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxWireDriver, QNxDirectedConstraint, 0)
 public:
  // The driver of a wire, or of the wires that a feature has at one of its positions; null when nothing drives them.
  static UloRef<QNxWireDriver> Of(const UloRef<QNxState>& wires);

  virtual std::vector<UloRef<QNxWire>> GetWires() const = 0;
  virtual UloRef<QNxWireSet> GetWireSet() const { return {}; }  // a path has none: its users collect its wire
  void GetSketches(QNxNodeOutput sketches) const;               // those whose curves it takes
  virtual bool IsUsed() const;
  bool EndsWithUsers() const override { return false; }

  // Marks what follows a sketch as a whole, such as its copy on the flat pattern: drivers of wires follow their curves.
  static void MarkUsersOf(const UloRef<QNxPlanarSketch>& sketch);

 protected:
  QNxWireDriver() = default;
  explicit QNxWireDriver(const UloRef<QNxFragment>& fragment) : QNxDirectedConstraint(fragment) {}
  // Connects curves first, so that they are found first, and then their sketches, which place them.
  template <class Loop>
  void DependOnCurves(const Loop& loop) {
    for (const auto& curve : loop.GetCurves()) DependOn(curve);
    DependOn(loop.GetSketch());
  }
};

/*
 * Holds the loops of a profile as wires in one set and checks that they suit the features made
 * from them. The base class owns the set and the rule on open loops; its templates add loops of
 * either kind, read them back and check them. QNxProfile uses them for planar sketches, and
 * QNxProfile3d also takes loops and edges of bodies, which it keeps in an edge wire. Loops are not
 * stored apart from their wires, so the set is the one place to change them.
 */
#pragma once

#include "qn/sketch/QNxWireDriver.h"

// Loops that features are made from. They enclose an area, unless the profile is for surfaces: then they may be open.
class QNxProfileBase : public QNxWireDriver {
  ULO_PERSISTENT(QNxProfileBase, QNxWireDriver, 0)
 public:
  UloRef<QNxWireSet> GetWireSet() const override { return wires_; }
  std::vector<UloRef<QNxWire>> GetWires() const override { return wires_->GetWires(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxWireDriver>(this);
    a(wires_);
    a(mayBeOpen_);
  }

 protected:
  QNxProfileBase() = default;
  QNxProfileBase(const UloRef<QNxFragment>& fragment, bool mayBeOpen);
  void OnDelete() override;

  // Makes a wire for each loop and lets the profile depend on the loop's curves, so that it hears
  // of their changes.
  template <class Wire, class Loop>
  void AddLoops(const std::vector<UloRef<Loop>>& loops) {
    for (const UloRef<Loop>& loop : loops) {
      AddWire(QNx::Make<Wire>(GetFragment(), loop));
      DependOnCurves(*loop);
    }
  }
  void AddWire(const UloRef<QNxWire>& wire) { wires_->Add(wire); }
  template <class Wire>
  auto LoopsOf() const {
    // Takes const and reference off the type that GetLoop() returns, since a vector cannot hold
    // references.
    std::vector<std::remove_cvref_t<decltype(std::declval<Wire>().GetLoop())>> loops;
    // Only wires of the type asked for count, so a profile made from edges gives no loops.
    for (const UloRef<Wire>& wire : wires_->MembersOf<Wire>()) loops.push_back(wire->GetLoop());
    return loops;
  }
  template <class Loops>
  HWxResult Check(const Loops& loops) const {
    // With one closed and one open but valid loop, the check passes if the profile may be open and
    // fails if not.
    const auto isGood = [this](const auto& loop) { return mayBeOpen_ ? loop->IsValid() : loop->IsClosed(); };
    // The test for empty is needed because all_of is true of an empty range.
    return !loops.empty() && std::ranges::all_of(loops, isGood) ? HWxResult() : Open();
  }

 private:
  static HWxResult Open();

  UloField<UloRef<QNxWireSet>> wires_;
  UloField<bool> mayBeOpen_;
};

// A profile of a planar sketch
class QNxProfile : public QNxProfileBase {
  ULO_PERSISTENT(QNxProfile, QNxProfileBase, 1)
 public:
  QNxProfile(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlanarSketch>& sketch,
             const std::vector<UloRef<QNxLoop>>& loops, bool mayBeOpen = false);

  // Comes from a field and not from the loops, so it does not need a loop to be there.
  UloRef<QNxPlanarSketch> GetPlanarSketch() const { return sketch_; }
  std::vector<UloRef<QNxLoop>> GetLoops() const { return LoopsOf<QNxWire2d>(); }
  HWxResult Compute(QNxComputeContext*) override { return Check(GetLoops()); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxProfileBase>(this);
    a(sketch_);
  }

 protected:
  QNxProfile() = default;

 private:
  UloField<UloRef<QNxPlanarSketch>> sketch_;
};

// A profile of 3D sketches, of a loop round a face, or of edges of bodies
class QNxProfile3d : public QNxProfileBase {
  ULO_PERSISTENT(QNxProfile3d, QNxProfileBase, 0)
 public:
  enum EFlag : uint32_t { kFromFaceEdges = 0x200000 };

  // Only here does the caller choose whether open loops will do; the loop round a face sets false
  // and the edges set true.
  QNxProfile3d(const UloRef<QNxFragment>& fragment, const std::vector<UloRef<QNxLoop3>>& loops, bool mayBeOpen = false);
  QNxProfile3d(const UloRef<QNxFragment>& fragment, const UloRef<QNxMatchedLoop>& loop);
  QNxProfile3d(const UloRef<QNxFragment>& fragment, const std::vector<UloRef<QNxMatchedEdge>>& edges);

  std::vector<UloRef<QNxLoop3>> GetLoops() const { return LoopsOf<QNxWire3d>(); }
  UloRef<QNxSketch3d> Get3dSketch() const;        // null for the others
  UloRef<QNxMatchedLoop> GetMatchedLoop() const;  // null for the others
  // Empty for a profile of sketches or of a loop round a face.
  std::vector<UloRef<QNxMatchedEdge>> GetMatchedEdges() const;
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxProfile3d() = default;

 private:
  // What the edge wire was made from. Empty means sketch loops, and Compute relies on that.
  std::vector<UloRef<QNxMatchedEntity>> GetEntities() const;
};

// Tells the profile of a loop round a face when that changes.
class QNxLoopElementCollector : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxLoopElementCollector, QNxDirectedConstraint, 0)
 public:
  // The loop is the input and the profile is what is driven; the link is all there is, with no
  // fields and no Compute of its own.
  QNxLoopElementCollector(const UloRef<QNxFragment>& fragment, const UloRef<QNxMatchedLoop>& loop,
                          const UloRef<QNxNode>& profile)
      : QNxDirectedConstraint(fragment, {loop}, {profile}) {}

 protected:
  QNxLoopElementCollector() = default;
};

/*
 * Defines the wires that features use as paths and profiles, with one interface for curves of
 * sketches and edges of bodies. A feature passes its step to GetShapes, which appends shapes to
 * the list it is given. Wires from loops keep a loop and ask it for the shape, while edge wires
 * keep matched entities and look them up in the step. HasCurveOf works across all kinds, because
 * it sees only the keys from GetCurveKeys.
 */
#pragma once

#include <vector>

#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxState.h"
#include "qn/sketch/QNxLoop.h"
#include "ulo/Ulo.h"

class QNxFeatureStep;

// Curves of sketches or edges of bodies, of or along which features are made. Paths and profiles drive wires.
class QNxWire : public QNxState {
  ULO_PERSISTENT(QNxWire, QNxState, 0)
 public:
  // Finds the shapes as the feature finds them; edges that do not hang together give several.
  virtual HWxResult GetShapes(QNxFeatureStep& step, std::vector<zox::TopologyPtr>& wires) const = 0;
  bool HasCurveOf(const QNxWire& other) const;
  bool EndsWithUsers() const override { return false; }

 protected:
  QNxWire() = default;
  explicit QNxWire(const UloRef<QNxFragment>& fragment) : QNxState(fragment) {}
  // Defined in the source file, since the step is only declared here and the template below could
  // not call into it.
  static zox::FeatureName NameOf(const QNxFeatureStep& step);
  virtual std::vector<uint64_t> GetCurveKeys() const = 0;  // tell the curves or edges from all others
};

// Holds what wires on flat and 3D loops have in common; the two classes below only choose the type
// of loop.
template <class Loop>
class QNxLoopWire : public QNxWire {
 public:
  const UloRef<Loop>& GetLoop() const { return loop_; }
  bool IsNull() const override { return !loop_->IsValid(); }
  HWxResult GetShapes(QNxFeatureStep& step, std::vector<zox::TopologyPtr>& wires) const override {
    // Filled first and appended only on success, so a loop that fails adds nothing to the list. A
    // loop gives exactly one shape.
    zox::TopologyPtr wire;
    HWX_TRY(loop_->GetWire(NameOf(step), wire));
    wires.push_back(std::move(wire));
    return {};
  }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxWire>(this);
    a(loop_);
  }

 protected:
  QNxLoopWire() = default;
  // Makes a new loop from the traversals of the given one, in the segment of the wire. The wire
  // owns this copy, and the caller's loop stays with the caller, which is why OnDelete may delete
  // loop_.
  QNxLoopWire(const UloRef<QNxFragment>& fragment, const UloRef<Loop>& loop)
      : QNxWire(fragment), loop_(UloRef<Loop>(Ulo::New<Loop>(Segment(), loop->GetTraversals()))) {}
  void OnDelete() override {
    // Goes before the base class is taken down, as nothing else in this class releases the copy.
    Ulo::Delete(loop_.Get());
    QNxWire::OnDelete();
  }
  std::vector<uint64_t> GetCurveKeys() const override {
    std::vector<uint64_t> keys;
    for (const auto& curve : loop_->GetCurves()) keys.push_back(curve.Key());
    return keys;
  }

 private:
  UloField<UloRef<Loop>> loop_;
};

class QNxWire2d : public QNxLoopWire<QNxLoop> {
  // Names QNxWire as the base, passing over the template, which has no persistent declaration of
  // its own. The template still supplies Fields.
  ULO_PERSISTENT(QNxWire2d, QNxWire, 0)
 public:
  QNxWire2d(const UloRef<QNxFragment>& fragment, const UloRef<QNxLoop>& loop) : QNxLoopWire(fragment, loop) {}

 protected:
  QNxWire2d() = default;
};

class QNxWire3d : public QNxLoopWire<QNxLoop3> {
  ULO_PERSISTENT(QNxWire3d, QNxWire, 0)
 public:
  QNxWire3d(const UloRef<QNxFragment>& fragment, const UloRef<QNxLoop3>& loop) : QNxLoopWire(fragment, loop) {}

 protected:
  QNxWire3d() = default;
};

// A wire along edges or loops of bodies, which it finds again after each change
class QNxEdgeWire : public QNxWire {
  ULO_PERSISTENT(QNxEdgeWire, QNxWire, 0)
 public:
  QNxEdgeWire(const UloRef<QNxFragment>& fragment, const std::vector<UloRef<QNxMatchedEntity>>& entities);

  const std::vector<UloRef<QNxMatchedEntity>>& GetEntities() const { return entities_; }
  // Tells only whether entities were picked. Whether they can still be found shows in GetShapes.
  bool IsNull() const override { return entities_->empty(); }
  HWxResult GetShapes(QNxFeatureStep& step, std::vector<zox::TopologyPtr>& wires) const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxWire>(this);
    a(entities_);
  }

 protected:
  QNxEdgeWire() = default;
  std::vector<uint64_t> GetCurveKeys() const override;

 private:
  UloField<std::vector<UloRef<QNxMatchedEntity>>> entities_;
};

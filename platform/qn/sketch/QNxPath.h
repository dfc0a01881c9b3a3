/*
 * Wraps one loop in a wire that the path makes and deletes itself. The template does this for
 * planar and 3D loops alike, and the two classes below only fix the types and name the getters.
 * The wire depends on the path and the path on the loop's curves.
 */
#pragma once

#include "qn/sketch/QNxWireDriver.h"

// Curves of sketches that follow each other, open or closed, for what is made along them.
template <class Wire, class Loop>
class QNxPathOf : public QNxWireDriver {
 public:
  const UloRef<Loop>& GetLoop() const { return wire_->GetLoop(); }
  std::vector<UloRef<QNxWire>> GetWires() const override { return {UloRef<QNxWire>(wire_.Get())}; }
  // Only a null wire fails. Whether the loop is closed is not asked, as a path may be open.
  HWxResult Compute(QNxComputeContext*) override { return wire_->IsNull() ? Torn() : HWxResult(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxWireDriver>(this);
    a(wire_);
  }

 protected:
  QNxPathOf() = default;
  QNxPathOf(const UloRef<QNxFragment>& fragment, const UloRef<Loop>& loop)
      : QNxWireDriver(fragment), wire_(QNx::Make<Wire>(fragment, loop)) {
    wire_->DependOn(this);
    DependOnCurves(*loop);
  }
  void OnDelete() override {
    // The path made this wire, so it goes with the path, before the base cleans up.
    Ulo::Delete(wire_.Get());
    QNxWireDriver::OnDelete();
  }
  const UloRef<Wire>& TheWire() const { return wire_; }

 private:
  static HWxResult Torn();

  UloField<UloRef<Wire>> wire_;
};

// A path in one planar sketch
class QNxPath : public QNxPathOf<QNxWire2d, QNxLoop> {
  // Names QNxWireDriver as its base because the template between them has no ULO_PERSISTENT of its
  // own.
  ULO_PERSISTENT(QNxPath, QNxWireDriver, 0)
 public:
  QNxPath(const UloRef<QNxFragment>& fragment, const UloRef<QNxLoop>& loop) : QNxPathOf(fragment, loop) {}

  const UloRef<QNxWire2d>& GetWire() const { return TheWire(); }
  UloRef<QNxPlanarSketch> GetPlanarSketch() const { return GetLoop()->GetSketch(); }

 protected:
  QNxPath() = default;
};

// A path in space
class QNxPath3 : public QNxPathOf<QNxWire3d, QNxLoop3> {
  ULO_PERSISTENT(QNxPath3, QNxWireDriver, 0)
 public:
  QNxPath3(const UloRef<QNxFragment>& fragment, const UloRef<QNxLoop3>& loop) : QNxPathOf(fragment, loop) {}

  const UloRef<QNxWire3d>& GetWire3() const { return TheWire(); }

 protected:
  QNxPath3() = default;
};

#pragma once

#include "qn/feature/QNxState.h"

// The base of sketch geometry and work geometry: a word of flags of their own and a type code
class QNxGeometry : public QNxState {
  ULO_PERSISTENT(QNxGeometry, QNxState, 0)
 public:
  enum GeomEnum { E_None = 0, E_Point = 7, E_Line = 8, E_Arc = 9, E_EllipticArc = 10, E_BlockInstance = 30 };
  enum EGeomFlag : uint32_t {
    kSystemX = 0x1,  // the axes of a coordinate system that it stands for, or lies in
    kSystemY = 0x2,
    kSystemZ = 0x4,
    kReference = 0x10,  // follows the geometry that it was projected from
    kFaceLoop = 0x100,
    kCopied = 0x800,  // a block that came along with a copied sketch
    kWorkPoint = 0x2000,
    kWorkAxis = 0x4000,
    kWorkPlane = 0x8000,
    kWorkGeometry = 0x1E000,
    kBase = 0x20000,  // belongs to the origin
    kGrounded = 0x100000,
    kUnderlay = 0x400000,
    kCoordinateSystem = 0x800000,
    kPatterned = 0x2000000,
  };

  bool IsGeomFlagOn(uint32_t bits) const { return (geomFlags_ & bits) != 0; }
  void SetGeomFlag(uint32_t bits, bool on = true) { geomFlags_ = on ? geomFlags_ | bits : geomFlags_ & ~bits; }
  virtual GeomEnum GetGeomType() const { return E_None; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(geomFlags_);
  }

 protected:
  QNxGeometry() = default;
  explicit QNxGeometry(const UloRef<QNxFragment>& fragment) : QNxState(fragment) {}

 private:
  UloField<uint32_t> geomFlags_;
};

#pragma once

#include <utility>
#include <vector>

#include "qn/body/DYxFlatPattern.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/UloGeometry.h"
#include "zo/handles/ZOxENTITY.h"

class QNxPart;

// Keeps a sketch of the folded part like one on the flat pattern, at the same place of the sheet. It belongs to the
// flat pattern; the folded part takes the change over with its next update.
class DYxFPTransposeSketchConstraint : public QNxDirectedConstraint {
  ULO_PERSISTENT(DYxFPTransposeSketchConstraint, QNxDirectedConstraint, 0)
 public:
  DYxFPTransposeSketchConstraint(const UloRef<QNxFragment>& flatFragment, const UloRef<DYxVQKFlatPattern>& flatPattern)
      : QNxDirectedConstraint(flatFragment), flatPattern_(flatPattern) {}

  // Copies a sketch to the flat pattern. False when that doesn't tell how the sheet lies. The new sketch joins the
  // created nodes.
  bool CreateCopiedSketch(const UloRef<QNxPlanarSketch>& source, QNxNodeSet& created);
  void RemoveCopiedSketch();  // it is free from now on
  const UloRef<QNxPlanarSketch>& GetSourceSketch() const { return source_; }
  const UloRef<QNxPlanarSketch>& GetCopiedSketch() const { return copy_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(flatPattern_);
    a(source_);
    a(copy_);
    a(geometries_);
  }

 protected:
  DYxFPTransposeSketchConstraint() = default;

 private:
  using Geometry = UloRef<QNxGeometry2>;

  bool FindPlace(WrgMatrix3d& place) const;
  template <class T>
  UloRef<T> CopyOf(const UloRef<T>& geometry) const;
  Geometry MakeCopy(const Geometry& geometry) const;

  UloField<UloRef<DYxVQKFlatPattern>> flatPattern_;
  UloField<UloRef<QNxPlanarSketch>> source_;
  UloField<UloRef<QNxPlanarSketch>> copy_;
  UloField<std::vector<std::pair<Geometry, Geometry>>> geometries_;  // of the source, and its copy
};

// Keeps a sketch that a feature has copied for itself.
class DYxURCopySketchConstraint : public QNxDirectedConstraint {
  ULO_PERSISTENT(DYxURCopySketchConstraint, QNxDirectedConstraint, 0)
 public:
  DYxURCopySketchConstraint(const UloRef<QNxNode>& host, const UloRef<QNxPlanarSketch>& copy)
      : QNxDirectedConstraint(copy->GetFragment(), {host}, {copy}), host_(host) {
    copy->SetFlag(QNxSketch::kUnfoldCopy);
  }
  static UloRef<DYxURCopySketchConstraint> Find(const UloRef<QNxPlanarSketch>& copy);
  const UloRef<QNxNode>& GetHost() const { return host_; }  // null when it is gone

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(host_);
  }

 private:
  DYxURCopySketchConstraint() = default;

  UloField<UloRef<QNxNode>> host_;
};

struct DYxTransposeSketchUtil {
  // The link between a copy and its original, found from either; null for any other sketch.
  static UloRef<DYxFPTransposeSketchConstraint> FindConstraint(const UloRef<QNxPlanarSketch>& sketch);
  // The copy of a sketch on the flat pattern; null when it has none.
  static UloRef<QNxPlanarSketch> GetCopiedSketch(const UloRef<QNxPlanarSketch>& source);
  static ZOxFACE GetSketchAlignerFace(const UloRef<QNxPlanarSketch>& sketch);  // null for one on a plane
  static bool IsSketchFaceDeformed(const UloRef<QNxPlanarSketch>& sketch);     // it has no plane any more
  // The sides of the sheet: those that are marked so, else the plane faces that are as large as any.
  static std::vector<ZOxFACE> GetSides(const ZOxBODY& sheet);
};

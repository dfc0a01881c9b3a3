#pragma once

#include "qn/feature/QNxStateSets.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxPlainClass.h"
#include "qn/sketch/QNxConstraint.h"
#include "ulo/UloGeometry.h"

class QNxBool;
class QNxChosenState;
class QNxEdgeId;
class QNxFeature;
class QNxMatchedFace;
class QNxMatchedVertex;
class QNxPart;

// Records of a sheet-metal part's flat pattern. Nothing here unfolds anything: the sheet-metal module does.

// Tells how the flat pattern stands, in its health, to whoever shows it.
class DYxFlatPatternBrowserRep : public QNxNode {
  ULO_PERSISTENT(DYxFlatPatternBrowserRep, QNxNode, 0)
 public:
  static constexpr int kUZQKey = 16;

  explicit DYxFlatPatternBrowserRep(const UloRef<QNxFragment>& fragment) : QNxNode(fragment) {}

 private:
  DYxFlatPatternBrowserRep() = default;
};

// A flat pattern: it depends on the feature that it unfolds and on the face that stays where it is.
class DYxFlatPatternConstraint : public QNxDirectedConstraint {
  ULO_PERSISTENT(DYxFlatPatternConstraint, QNxDirectedConstraint, 0)
 public:
  DYxFlatPatternConstraint(const UloRef<QNxFragment>& fragment, const UloRef<QNxFeature>& feature);
  bool IsSinker() const override { return true; }

  UloRef<QNxFeature> GetFeature() const { return feature_; }
  UloRef<QNxMatchedFace> GetStartFace() const { return startFace_; }
  void SetStartFace(const UloRef<QNxMatchedFace>& face);
  UloRef<DYxFlatPatternBrowserRep> GetBrowserRep() const { return rep_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(feature_);
    a(startFace_);
    a(rep_);
  }

 protected:
  DYxFlatPatternConstraint() = default;

 private:
  UloField<UloRef<QNxFeature>> feature_;
  UloField<UloRef<QNxMatchedFace>> startFace_;
  UloField<UloRef<DYxFlatPatternBrowserRep>> rep_;
};

class DYxVQKFlatPattern : public DYxFlatPatternConstraint {
  ULO_PERSISTENT(DYxVQKFlatPattern, DYxFlatPatternConstraint, 1)
 public:
  using DYxFlatPatternConstraint::DYxFlatPatternConstraint;

 protected:
  DYxVQKFlatPattern() = default;
  HWxResult PostRestore(uint16_t stored) override;  // one without orientations waits for the migration
};
QNX_PLAIN_CLASS(DYxFullFlatPatternProj, DYxFlatPatternConstraint, 5)

// Marks the part that is the flat pattern of another one.
class DYxFlatPatternPartAttribute
    : public QNxValueAttribute<UloRef<DYxVQKFlatPattern>, UloRef<DYxFullFlatPatternProj>> {
  ULO_PERSISTENT(DYxFlatPatternPartAttribute, QNxAttribute, 3)
  DYxFlatPatternPartAttribute() = default;

 public:
  using QNxValueAttribute::QNxValueAttribute;
  const UloRef<DYxVQKFlatPattern>& GetVQKFlatPatternConstraint() const { return Get<0>(); }
  const UloRef<DYxFullFlatPatternProj>& GetdataMFlatPatternConstraint() const { return Get<1>(); }
};

// Chooses the face or the one on the other side of the sheet.
class DYxOppositeFace : public QNxDirectedConstraint {
  ULO_PERSISTENT(DYxOppositeFace, QNxDirectedConstraint, 0)
 public:
  DYxOppositeFace(const UloRef<QNxFragment>& fragment, const UloRef<QNxMatchedFace>& face,
                  const UloRef<QNxMatchedFace>& chosen, const UloRef<QNxBool>& opposite);

 private:
  DYxOppositeFace() = default;
};

// Places the flat pattern: an edge, or two vertices, are to be horizontal or not, and it may be turned over.
class DYxVQKFlatPatternAligner : public QNxDirectedConstraint {
  ULO_PERSISTENT(DYxVQKFlatPatternAligner, QNxDirectedConstraint, 3)
 public:
  DYxVQKFlatPatternAligner(const UloRef<QNxFragment>& fragment, const UloRef<QNxBool>& horizontal,
                           const UloRef<QNxBool>& flip, const UloRef<QNxEdgeId>& edge,
                           const UloRef<QNxMatchedVertex>& start, const UloRef<QNxMatchedVertex>& end);

  UloRef<QNxBool> GetHorizontal() const { return horizontal_; }
  UloRef<QNxBool> GetFlip() const { return flip_; }
  UloRef<QNxEdgeId> GetEdgeId() const { return edge_; }
  UloRef<QNxMatchedVertex> GetStartVertex() const { return start_; }
  UloRef<QNxMatchedVertex> GetEndVertex() const { return end_; }
  const WrgMatrix3d& GetMatrix() const { return matrix_; }
  void SetMatrix(const WrgMatrix3d& matrix) { matrix_ = matrix; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(horizontal_);
    a(flip_);
    a(edge_);
    a(start_);
    a(end_);
    a(matrix_);
  }

 private:
  DYxVQKFlatPatternAligner() = default;

  UloField<UloRef<QNxBool>> horizontal_;
  UloField<UloRef<QNxBool>> flip_;
  UloField<UloRef<QNxEdgeId>> edge_;
  UloField<UloRef<QNxMatchedVertex>> start_;
  UloField<UloRef<QNxMatchedVertex>> end_;
  UloField<WrgMatrix3d> matrix_;
};

// Named orientations: a chooser selects the states of one of them.
QNX_PLAIN_CLASS(DYxVQKFlatPatternAlignerData, QNxSet, 1)
QNX_PLAIN_CLASS(DYxVQKFlatPatternAlignerDataCollector, QNxStateCollector, 0)

class DYxVQKFlatPatternNamedAligner : public QNxDirectedConstraint {
  ULO_PERSISTENT(DYxVQKFlatPatternNamedAligner, QNxDirectedConstraint, 0)
 public:
  DYxVQKFlatPatternNamedAligner(const UloRef<QNxFragment>& fragment, const UloRef<QNxFeature>& feature,
                                const UloRef<QNxChosenState>& orientation, int = -1);
  const WrgMatrix3d& GetMatrix() const { return matrix_; }
  void SetMatrix(const WrgMatrix3d& matrix) { matrix_ = matrix; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(matrix_);
  }

 private:
  DYxVQKFlatPatternNamedAligner() = default;

  UloField<WrgMatrix3d> matrix_;
};

// Marks a flat part whose extents are kept as parameters.
class DYxExtentsObserver : public QNxConstraint {
  ULO_PERSISTENT(DYxExtentsObserver, QNxConstraint, 0)
 public:
  DYxExtentsObserver(const UloRef<QNxFragment>& fragment, const UloRef<QNxPart>& part)
      : QNxConstraint(fragment), part_(part) {}
  UloRef<QNxPart> GetPart() const { return part_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxConstraint>(this);
    a(part_);
  }

 private:
  DYxExtentsObserver() = default;

  UloField<UloRef<QNxPart>> part_;
};

#pragma once

#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "zo/handles/ZOxENTITY.h"

class QNxSketch;

// Constraints that compute the points and planes which a feature keeps for itself. Each drives the one that it is made
// with.

// Keeps a point where another one is, of the part or of a 3D sketch.
class QNxPointCopyPoint : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxPointCopyPoint, QNxDirectedConstraint, 0)
 public:
  QNxPointCopyPoint(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint3>& source,
                    const UloRef<QNxPoint3>& point)
      : QNxDirectedConstraint(fragment, {source}, {point}), source_(source) {}

  const UloRef<QNxPoint3>& GetRefPoint() const { return source_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(source_);
  }

 protected:
  QNxPointCopyPoint() = default;

 private:
  UloField<UloRef<QNxPoint3>> source_;
};

// Keeps a point where one of a planar sketch is.
class QNxSketchPoint : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxSketchPoint, QNxDirectedConstraint, 0)
 public:
  QNxSketchPoint(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint2>& source, const UloRef<QNxPoint3>& point);

  const UloRef<QNxPoint2>& GetRefPoint2() const { return source_; }
  UloRef<QNxPlanarSketch> GetRefSketch() const;
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(source_);
  }

 protected:
  QNxSketchPoint() = default;

 private:
  UloField<UloRef<QNxPoint2>> source_;
};

// Keeps a point in the middle of a line of a planar sketch.
class QNxSketchMidpoint : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxSketchMidpoint, QNxDirectedConstraint, 0)
 public:
  QNxSketchMidpoint(const UloRef<QNxFragment>& fragment, const UloRef<QNxLine2>& line, const UloRef<QNxPoint3>& point);

  const UloRef<QNxLine2>& GetRefCurve2() const { return line_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(line_);
  }

 protected:
  QNxSketchMidpoint() = default;

 private:
  UloField<UloRef<QNxLine2>> line_;
};

// Keeps a point at a vertex, or in the middle of an edge, as the body is when the point is needed.
class QNxEntityPointId : public QNxBrepId {
  ULO_PERSISTENT(QNxEntityPointId, QNxBrepId, 0)
 public:
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxEntityPointId() = default;
  QNxEntityPointId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& entity,
                   const UloRef<QNxPoint3>& point, int namingVersion);
  void OnDelete() override;
};

class QNxVertexPointId : public QNxEntityPointId {
  ULO_PERSISTENT(QNxVertexPointId, QNxEntityPointId, 0)
 public:
  QNxVertexPointId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxVERTEX& vertex,
                   const UloRef<QNxPoint3>& point, int namingVersion)
      : QNxEntityPointId(fragment, body, vertex, point, namingVersion) {}

 protected:
  QNxVertexPointId() = default;
};

class QNxEdgePointId : public QNxEntityPointId {
  ULO_PERSISTENT(QNxEdgePointId, QNxEntityPointId, 0)
 public:
  QNxEdgePointId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxEDGE& edge,
                 const UloRef<QNxPoint3>& point, int namingVersion)
      : QNxEntityPointId(fragment, body, edge, point, namingVersion) {}

 protected:
  QNxEdgePointId() = default;
};

// Keeps a point where a face was picked, as near as the face still is; of a round one, at the place beside that on its
// axis.
class QNxFacePointId : public QNxEntityPointId {
  ULO_PERSISTENT(QNxFacePointId, QNxEntityPointId, 0)
 public:
  QNxFacePointId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxFACE& face,
                 const WrgPoint3d& picked, const UloRef<QNxPoint3>& point, int namingVersion)
      : QNxEntityPointId(fragment, body, face, point, namingVersion), picked_(picked) {}
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxEntityPointId>(this);
    a(picked_);
  }

 protected:
  QNxFacePointId() = default;

 private:
  UloField<WrgPoint3d> picked_;
};

// The source that a point follows; all are null when it stands where it was put.
struct QNxPointSource {
  UloRef<QNxPoint3> point;
  UloRef<QNxPoint2> drawn;
  UloRef<QNxEntityPointId> entity;

  UloRef<QNxSketch> GetSketch() const;  // the sketch that has it
  bool IsSameAs(const QNxPointSource& other) const;
  static QNxPointSource Of(const UloRef<QNxPoint3>& point);
};

// Keeps a plane in another one.
class QNxPlaneCopyPlane : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxPlaneCopyPlane, QNxDirectedConstraint, 0)
 public:
  QNxPlaneCopyPlane(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlane>& source, const UloRef<QNxPlane>& plane)
      : QNxDirectedConstraint(fragment, {source}, {plane}), source_(source) {}

  const UloRef<QNxPlane>& GetRefPlane() const { return source_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(source_);
  }

 protected:
  QNxPlaneCopyPlane() = default;

 private:
  UloField<UloRef<QNxPlane>> source_;
};

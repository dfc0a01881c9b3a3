#pragma once

#include "qn/sketch/QNxWorkGeometry.h"

// Constraints that compute directions. Each drives the vector that it is made with, which has length 1.

// Keeps a vector along a work axis or a line.
class QNxLineVectorId : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxLineVectorId, QNxDirectedConstraint, 0)
 public:
  QNxLineVectorId(const UloRef<QNxFragment>& fragment, const UloRef<QNxLine3>& line, const UloRef<QNxVector3>& vector,
                  bool reversed)
      : QNxDirectedConstraint(fragment, {line}, {vector}), line_(line), reversed_(reversed) {}

  const UloRef<QNxLine3>& GetRefLine() const { return line_; }
  bool GetReversed() const { return reversed_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(line_);
    a(reversed_);
  }

 protected:
  QNxLineVectorId() = default;

 private:
  UloField<UloRef<QNxLine3>> line_;
  UloField<bool> reversed_;
};

// Keeps a vector at right angles to a plane.
class QNxPlaneToVectorAdapter : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxPlaneToVectorAdapter, QNxDirectedConstraint, 0)
 public:
  QNxPlaneToVectorAdapter(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlane>& plane, bool reversed,
                          const UloRef<QNxVector3>& vector)
      : QNxDirectedConstraint(fragment, {plane}, {vector}), plane_(plane), reversed_(reversed) {}

  const UloRef<QNxPlane>& GetPlane() const { return plane_; }
  bool IsReversed() const { return reversed_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(plane_);
    a(reversed_);
  }

 protected:
  QNxPlaneToVectorAdapter() = default;

 private:
  UloField<UloRef<QNxPlane>> plane_;
  UloField<bool> reversed_;
};

// Keeps a vector in the direction of a face or an edge, as the body is when the vector is needed.
class QNxEntityVectorId : public QNxBrepId {
  ULO_PERSISTENT(QNxEntityVectorId, QNxBrepId, 0)
 public:
  bool GetBool() const { return reversed_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxBrepId>(this);
    a(reversed_);
  }

 protected:
  QNxEntityVectorId() = default;
  QNxEntityVectorId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& entity,
                    bool reversed, const UloRef<QNxVector3>& vector, int namingVersion);
  void OnDelete() override;

 private:
  UloField<bool> reversed_;
};

// Takes the outward normal of a flat face, or the axis of a round one.
class QNxFaceVectorId : public QNxEntityVectorId {
  ULO_PERSISTENT(QNxFaceVectorId, QNxEntityVectorId, 0)
 public:
  QNxFaceVectorId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& face,
                  bool reversed, const UloRef<QNxVector3>& vector, int namingVersion)
      : QNxEntityVectorId(fragment, body, face, reversed, vector, namingVersion) {}

 protected:
  QNxFaceVectorId() = default;
};

// Takes the direction of a straight edge.
class QNxEdgeVectorId : public QNxEntityVectorId {
  ULO_PERSISTENT(QNxEdgeVectorId, QNxEntityVectorId, 0)
 public:
  QNxEdgeVectorId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& edge,
                  bool reversed, const UloRef<QNxVector3>& vector, int namingVersion)
      : QNxEntityVectorId(fragment, body, edge, reversed, vector, namingVersion) {}

 protected:
  QNxEdgeVectorId() = default;
};

// The source from which a vector is computed, and whether that turned it round
struct QNxVectorSource {
  UloRef<QNxGeometry3> geometry;  // a work axis or plane
  UloRef<QNxEntityVectorId> entity;
  bool isReversed = false;

  static QNxVectorSource Of(const UloRef<QNxVector3>& vector);
};

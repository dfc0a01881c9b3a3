#pragma once

#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/node/QNxAttributes.h"
#include "qn/sketch/QNxGeometry3.h"
#include "ulo/Ulo.h"

class QNxMatchedEdge;
class QNxReal;

// Constraints that compute work features. Each drives the one that it is made with.

// Keeps a plane beside another one, along its normal.
class QNxPlaneOffsetPlane : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxPlaneOffsetPlane, QNxDirectedConstraint, 1)
 public:
  QNxPlaneOffsetPlane(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlane>& reference,
                      const UloRef<QNxReal>& offset, const UloRef<QNxPlane>& plane);
  UloRef<QNxPlane> GetRefPlane() const;
  UloRef<QNxReal> GetOffset() const;
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxPlaneOffsetPlane() = default;
};

// Keeps a plane through an axis, at an angle to another plane that the axis lies in or is parallel to.
class QNxPlaneAnglePlane : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxPlaneAnglePlane, QNxDirectedConstraint, 1)
 public:
  QNxPlaneAnglePlane(const UloRef<QNxFragment>& fragment, const UloRef<QNxLine3>& axis,
                     const UloRef<QNxPlane>& reference, const UloRef<QNxReal>& angle, const UloRef<QNxPlane>& plane);
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a.Since(1, beginsOnAxis_, true);
  }

 protected:
  QNxPlaneAnglePlane() = default;

 private:
  UloField<bool> beginsOnAxis_ = false;  // made by an earlier release: its origin is the start of the axis
};

// Keeps a plane through three points, with its origin in the first and its X axis to the second, or an axis through
// two.
class QNxPointsGeometry : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxPointsGeometry, QNxDirectedConstraint, 0)
 public:
  QNxPointsGeometry(const UloRef<QNxFragment>& fragment, const std::vector<UloRef<QNxPoint3>>& points,
                    const UloRef<QNxGeometry3>& geometry);
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxPointsGeometry() = default;
};

// Tells, on a body, that something follows its geometry that is no feature. It is due when a step before it changes the
// body.
class QNxBodyFollowerAttribute : public QNxValueAttribute<UloRef<QNxNode>> {
  QNX_VALUES(QNxBodyFollowerAttribute)
  const UloRef<QNxNode>& GetFollower() const { return Get(); }
  // Makes the followers due after a step at the place `from` that changed the body, up to `to`, where the next one
  // does.
  static void BodyChanged(const QNxObject& body, uint32_t from, uint32_t to);
  static void StopFollowing(const UloRef<QNxBody>& body, const UloRef<QNxNode>& follower);
};

// The plane of a face. Its origin is next to that of the part, so that it only moves with the plane.
WrgPlane PlaneOfFace(const WrgPoint3d& point, const WrgVector3d& normal);
// The place of a sketch on a plane. X runs along an edge, if there is one that isn't upright.
WrgMatrix3d FrameOn(const WrgPlane& plane, const WrgVector3d& along = {});

// Keeps a plane on a face, with its normal outwards.
class QNxFacePlaneId : public QNxBrepId {
  ULO_PERSISTENT(QNxFacePlaneId, QNxBrepId, 1)
 public:
  QNxFacePlaneId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& face, bool,
                 const UloRef<QNxPlane>& plane, int namingVersion)
      : QNxBrepId(fragment, body, face, plane, 0, namingVersion, 0) {
    FollowBody();
  }
  void Rename(zox::EntityName name, const UloRef<QNxBody>& body) override;
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxFacePlaneId() = default;
  void OnDelete() override;

 private:
  void FollowBody();
};

// Keeps the transform of a sketch on a plane that follows a face. The X axis may follow an edge, and the sketch may lie
// in another place on the face.
class QNxFaceAligner : public QNxPlaneAligner {
  ULO_PERSISTENT(QNxFaceAligner, QNxPlaneAligner, 2)
 public:
  QNxFaceAligner(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlane>& onFace,
                 const UloRef<QNxTransform>& transform)
      : QNxPlaneAligner(fragment, onFace, transform) {}

  void SetAxis(const UloRef<QNxMatchedEdge>& edge, bool reversed);
  // Moves the sketch to a place, as near as the face allows. The next update that has the face keeps how far that is
  // from the origin and axes on it.
  void SetPlace(const WrgMatrix3d& place);
  WrgMatrix3d GetTransform() const;
  const UloRef<QNxMatchedEdge>& GetEdge() const { return edge_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxPlaneAligner>(this);
    a(edge_);
    a(reversed_);
    a.Since(1, offset_, WrgMatrix3d());
    a.Since(2, isPlace_, false);
  }

 protected:
  QNxFaceAligner() = default;

 private:
  WrgMatrix3d FrameOnFace() const;

  UloField<UloRef<QNxMatchedEdge>> edge_;
  UloField<bool> reversed_;
  UloField<WrgMatrix3d> offset_;
  UloField<bool> isPlace_;  // the offset is still a place in the part
};

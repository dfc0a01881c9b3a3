/*
 * Declares node classes that add little to their bases: constraints in a 3D sketch, nodes that
 * show foreign data, and the box of a printer. The persistent ones written out here hand their
 * data to an archive in Fields(), base first, so a new member has to be added there as well.
 * Simpler classes come from a macro and a list.
 */
#pragma once

#include "qn/body/QNxBrepId.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/node/QNxPlainClass.h"

class QNxFeature;
class QNxPlane;
class QNxSketch3d;

// Makes geometry of a 3D sketch.
class QNxConstraint3 : public QNxConstraint {
  ULO_PERSISTENT(QNxConstraint3, QNxConstraint, 0)
 public:
  // The sketch becomes an input too, so an edit of it makes the constraint due.
  QNxConstraint3(const UloRef<QNxFragment>& fragment, const UloRef<QNxSketch3d>& sketch);
  UloRef<QNxSketch3d> GetSketch3d() const { return sketch_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxConstraint>(this);
    a(sketch_);
  }

 protected:
  QNxConstraint3() = default;

 private:
  UloField<UloRef<QNxSketch3d>> sketch_;
};

// Stands below a freeform feature in the browser.
class QNxFreeformFolder : public QNxNode {
  ULO_PERSISTENT(QNxFreeformFolder, QNxNode, 0)
 public:
  // Only keeps the feature; it is not connected as an input.
  QNxFreeformFolder(const UloRef<QNxFragment>& fragment, const UloRef<QNxFeature>& feature);
  UloRef<QNxFeature> GetFeature() const { return feature_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(feature_);
  }

 protected:
  QNxFreeformFolder() = default;

 private:
  UloField<UloRef<QNxFeature>> feature_;
};

// Classes of the list stand after the two above and can derive from them, but not from those
// below. The registration in the .cpp reads the same list, so one entry serves both.
#define NODE(Class, BaseClass, revision) QNX_PLAIN_CLASS(Class, BaseClass, revision)
#include "qn/node/QNxNamedNodes.def"
#undef NODE

class QNxCurveOnSurface : public QNxConstraint3 {
  ULO_PERSISTENT(QNxCurveOnSurface, QNxConstraint3, 0)
 public:
  // The GUIDs are computed from the texts: changing a text changes the GUID, while renaming the
  // constant doesn't.
  static constexpr HWxGUID guidSplineOnSurface = HWxGUID::FromName("QNxCurveOnSurface::guidSplineOnSurface");
  static constexpr HWxGUID guidTwoPointGeodesic = HWxGUID::FromName("QNxCurveOnSurface::guidTwoPointGeodesic");
  static constexpr HWxGUID guidPointVectorGeodesic = HWxGUID::FromName("QNxCurveOnSurface::guidPointVectorGeodesic");
  // The archive gets the kind as a plain int, so new kinds belong at the end to keep the old
  // numbers.
  enum EKind { kSpline, kTwoPointGeodesic, kPointVectorGeodesic };

  QNxCurveOnSurface(const UloRef<QNxFragment>& fragment, const UloRef<QNxSketch3d>& sketch, int kind)
      : QNxConstraint3(fragment, sketch), kind_(kind) {}
  int GetKind() const { return kind_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxConstraint3>(this);
    a(kind_);
  }

 private:
  QNxCurveOnSurface() = default;

  UloField<int> kind_;
};

class IToSurfaceProjection {
 public:
  // Each value is a bit of its own, so an int can hold several: kVector | kWrap is 5.
  enum EProjection { kVector = 1, kNormal = 2, kWrap = 4 };
  virtual int GetProjectionType() const = 0;

 protected:
  // Neither public nor virtual: outside code can't delete a node through this interface.
  ~IToSurfaceProjection() = default;
};

class QNxSurfaceProjection : public QNxConstraint3, public IToSurfaceProjection {
  ULO_PERSISTENT(QNxSurfaceProjection, QNxConstraint3, 0)
 public:
  QNxSurfaceProjection(const UloRef<QNxFragment>& fragment, const UloRef<QNxSketch3d>& sketch, int type)
      : QNxConstraint3(fragment, sketch), type_(type) {}
  int GetProjectionType() const override { return type_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxConstraint3>(this);
    a(type_);
  }

 protected:
  QNxSurfaceProjection() = default;

 private:
  UloField<int> type_;
};
QNX_PLAIN_CLASS(QNxCurveToSurfaceProjection, QNxSurfaceProjection, 0)
QNX_PLAIN_CLASS(QNxSketchToSurfaceProjection, QNxSurfaceProjection, 0)

// Shows something of another file, which may be missing.
class QNxForeignNode : public QNxNode {
  ULO_PERSISTENT(QNxForeignNode, QNxNode, 0)
 public:
  explicit QNxForeignNode(const UloRef<QNxFragment>& fragment) : QNxNode(fragment) {}
  bool IsAdaptive() const { return IsFlagOn(kAdaptive); }
  bool IsUnresolved() const { return unresolved_; }
  // Just stores the state; unlike SetVisible() it raises no event.
  void SetUnresolved(bool unresolved) { unresolved_ = unresolved; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(unresolved_);
  }

 protected:
  QNxForeignNode() = default;

 private:
  UloField<bool> unresolved_;
};
QNX_PLAIN_CLASS(QNxSketchFragment, QNxForeignNode, 0)
QNX_PLAIN_CLASS(QNxPointCloudHolder, QNxForeignNode, 0)

// The space that a printer has: its planes stand at the sides of a box.
class QNx3DPrinterDevice : public QNxNode {
  ULO_PERSISTENT(QNx3DPrinterDevice, QNxNode, 0)
 public:
  // Indexes into planes_, which the constructor fills in this order; the two must change together.
  enum ESide { kBottom, kFront, kBack, kLeft, kRight, kTop };

  // Makes the planes with it, at the sides of a box of this size.
  QNx3DPrinterDevice(const UloRef<QNxFragment>& fragment, double width, double depth, double height);
  static UloRef<QNx3DPrinterDevice> FindPrinterDevice(const UloRef<QNxFragment>& fragment);

  // Needs the six planes, so it must not be called on a device that the default constructor has
  // just made.
  UloRef<QNxPlane> GetPlane(ESide side) const { return planes_.Get()[side]; }
  UloRef<QNxPlane> GetBottomPlane() const { return GetPlane(kBottom); }
  UloRef<QNxPlane> GetTopPlane() const { return GetPlane(kTop); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(planes_);
  }

 protected:
  QNx3DPrinterDevice() = default;

 private:
  UloField<std::vector<UloRef<QNxPlane>>> planes_;
};

#pragma once

#include <optional>
#include <utility>

#include "tq/TQxObjectNode.h"

class QNx3DPrinterDevice;
class QNxClientFeature;
class QNxLine3;
class QNxNode;
class QNxPart;
class QNxPicture;
class QNxPlane;
class QNxPoint3;
class QNxPointCloudHolder;
class QNxRigidSetInstance2;
class QNxSketch3d;
class QNxUCS;
class YRx3DAnnotation;
class YRx3daView;

// Shows a rectangle of the plane, given by two corners in the plane's own coordinates.
class YLxWorkplaneNode final : public TQxObjectNode<YLxWorkplaneNode, QNxPlane> {
  ULO_PERSISTENT(YLxWorkplaneNode, TQxGroupNode, 0)

 public:
  explicit YLxWorkplaneNode(const UloRef<QNxPlane>& plane = {}) : TQxObjectNode(plane) {}

  // The sides of a 3D printer that a node can show: its bed and its walls.
  enum EPrinterSide : uint8_t { E_NoPrinter, E_PrinterBed, E_PrinterWall };

  const UloRef<QNxPlane>& GetPlane() const { return GetObject(); }
  const WrgPoint3d& GetLowerLeft() const { return lowerLeft_; }
  const WrgPoint3d& GetUpperRight() const { return upperRight_; }
  void SetLowerLeft(const WrgPoint3d& corner) { lowerLeft_ = corner; }
  void SetUpperRight(const WrgPoint3d& corner) { upperRight_ = corner; }
  void UpdateBox(const WrgPoint3d& lowerLeft, const WrgPoint3d& upperRight);
  BBox GetBoundingBox() const override { return BBox(lowerLeft_, upperRight_); }
  EPrinterSide GetPrinterSide() const { return printerSide_; }
  void SetPrinterSide(EPrinterSide side) { printerSide_ = side; }

  template <class Archive>
  void Fields(Archive& a) {
    TQxObjectNode::Fields(a);
    a(lowerLeft_);
    a(upperRight_);
    a(printerSide_);
  }

 private:
  UloField<WrgPoint3d> lowerLeft_ = WrgPoint3d(-5, -5, 0);
  UloField<WrgPoint3d> upperRight_ = WrgPoint3d(5, 5, 0);
  UloField<EPrinterSide> printerSide_ = E_NoPrinter;
};

class YLxWorkaxisNode final : public TQxObjectNode<YLxWorkaxisNode, QNxLine3> {
  ULO_PERSISTENT(YLxWorkaxisNode, TQxGroupNode, 0)

 public:
  explicit YLxWorkaxisNode(const UloRef<QNxLine3>& axis = {}) : TQxObjectNode(axis) {}

  void SetDisplayBoundary(const WrgPoint3d& from, const WrgPoint3d& to) { boundary_ = std::pair(from, to); }
  // The corners of the shown cut-out; false as long as none is set.
  bool GetDisplayBoundary(WrgPoint3d& from, WrgPoint3d& to) const;
  BBox GetBoundingBox() const override { return *boundary_ ? BBox((*boundary_)->first, (*boundary_)->second) : BBox(); }

  template <class Archive>
  void Fields(Archive& a) {
    TQxObjectNode::Fields(a);
    a(boundary_);
  }

 private:
  UloField<std::optional<std::pair<WrgPoint3d, WrgPoint3d>>> boundary_;
};

// Scene node of a point cloud that was cut, or whose file has a problem.
class YLxPointCloudBaseNode final : public TQxObjectNode<YLxPointCloudBaseNode, QNxPointCloudHolder> {
  ULO_PERSISTENT(YLxPointCloudBaseNode, TQxGroupNode, 0)

 public:
  explicit YLxPointCloudBaseNode(const UloRef<QNxPointCloudHolder>& cloud = {}) : TQxObjectNode(cloud) {}

  bool IsCropped() const { return cropped_; }
  void SetCropped(bool cropped) { cropped_ = cropped; }
  bool HasWarning() const { return warning_; }
  void SetWarning(bool warning) { warning_ = warning; }

  template <class Archive>
  void Fields(Archive& a) {
    TQxObjectNode::Fields(a);
    a(cropped_);
    a(warning_);
  }

 private:
  UloField<bool> cropped_;
  UloField<bool> warning_;
};

// The centre of gravity of a part
class YLxCOGNode final : public TQxObjectNode<YLxCOGNode, QNxPart> {
  ULO_PERSISTENT(YLxCOGNode, TQxGroupNode, 0)

 public:
  explicit YLxCOGNode(const UloRef<QNxPart>& part = {}) : TQxObjectNode(part) {}

 protected:
  bool HidesWithObject() const override { return false; }
};

// Nodes with nothing of their own: the class and what it shows. The pictures of a sketch stand below its node.
#define TQX_OBJECT_NODES(Row)                                                                                        \
  Row(YLxWorkpointNode, QNxPoint3) Row(YLxUCSNode, QNxUCS) Row(NFxSketchNode, QNxNode) Row(NFxImageNode, QNxPicture) \
      Row(NFxRigidSetInstanceNode, QNxRigidSetInstance2) Row(H4xSketch3dNode, QNxSketch3d)                           \
          Row(YLx3DAnnotationNode, YRx3DAnnotation) Row(YLx3daViewNode, YRx3daView) Row(YLxPeloEntityNode, UloIDed)  \
              Row(YLxClientFeatureNode, QNxClientFeature) Row(YLHost3DPrinterDeviceNode, QNx3DPrinterDevice)

#define TQX_DECLARE(Class, Object)                                               \
  class Class final : public TQxObjectNode<Class, Object> {                      \
    ULO_PERSISTENT(Class, TQxGroupNode, 0)                                       \
   public:                                                                       \
    explicit Class(const UloRef<Object>& object = {}) : TQxObjectNode(object) {} \
  };
TQX_OBJECT_NODES(TQX_DECLARE)
#undef TQX_DECLARE

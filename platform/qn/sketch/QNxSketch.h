#pragma once

#include <vector>

#include "qn/node/QNxNodeSet.h"
#include "qn/node/QNxPlainClass.h"
#include "qn/sketch/QNxConstraint.h"
#include "wrg/WrgPoint2d.h"

class QNxGeometry2;
class QNxGeometry3;
class QNxPicture;
class QNxPoint2;
class QNxPoint3;
class QNxTransform;
class QNxVector3;

// A sketch, from which features take their profiles and paths. It knows what consumes it.
class QNxSketch : public QNxNode {
  ULO_PERSISTENT(QNxSketch, QNxNode, 0)
 public:
  enum EFlag : uint32_t {
    kHiddenByConsumption = 0x400000,
    kAdaptiveSketch = 0x2000000,
    kUnfoldCopy = 0x4000000,       // follows a sketch on the folded part
    kFlatPatternCopy = 0x8000000,  // follows a sketch of the other of folded part and flat pattern
  };

  // Puts the sketch below a feature or client feature that took it, in that order. The second one makes it shared.
  void SetConsumed(const UloRef<QNxNode>& feature, bool shared, QNxNodeSet* = nullptr, std::nullptr_t = nullptr);
  void SetUnconsumed(const UloRef<QNxNode>& feature, bool = false);
  void GetFeatures(QNxNodeOutput features) const;
  bool IsConsumed() const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a.Back(consumers_);
  }

 protected:
  QNxSketch() = default;
  explicit QNxSketch(const UloRef<QNxFragment>& fragment) : QNxNode(fragment) {}

 private:
  friend class QNxNodeCopier;
  void ShowBelow(const UloRef<QNxNode>& feature);

  UloField<std::vector<UloRef<QNxNode>>> consumers_;
};

// A sketch on the XY plane of its transform
class QNxPlanarSketch : public QNxSketch {
  ULO_PERSISTENT(QNxPlanarSketch, QNxSketch, 4)
 public:
  QNxPlanarSketch(const UloRef<QNxFragment>& fragment, const UloRef<QNxTransform>& transform);

  UloRef<QNxTransform> GetTransform() const { return transform_; }
  UloRef<QNxVector3> GetNormal();  // a state that follows the transform, made when it is first asked for
  const std::vector<UloRef<QNxGeometry2>>& GetGeometries() const { return geometries_; }
  bool HasVisibleGeometry() const { return !geometries_->empty(); }
  int GetDOF() const;  // 0: nothing of it can move

  virtual bool IsBlockDefinition() const { return false; }
  bool IsCopiedURSketch() const { return IsFlagOn(kUnfoldCopy); }
  bool IsFPTransCopiedSketch() const { return IsFlagOn(kFlatPatternCopy); }
  bool IsFPTransSourceSketch() const;  // a copy on the flat pattern follows it

  // Makes reference geometry whose source is gone geometry of its own.
  void CleanReferenceGeometry();

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxSketch>(this);
    a(transform_);
    a(normal_);
    a(geometries_);
  }

 protected:
  QNxPlanarSketch() = default;
  void OnDelete() override;

 private:
  friend class QNxGeometry2;

  UloField<UloRef<QNxTransform>> transform_;
  UloField<UloRef<QNxVector3>> normal_;
  UloField<std::vector<UloRef<QNxGeometry2>>> geometries_;
};

class QNxSketch3d : public QNxSketch {
  ULO_PERSISTENT(QNxSketch3d, QNxSketch, 1)
 public:
  explicit QNxSketch3d(const UloRef<QNxFragment>& fragment) : QNxSketch(fragment) {}

  const std::vector<UloRef<QNxGeometry3>>& GetGeometries() const { return geometries_; }
  void AddGeometry(const UloRef<QNxGeometry3>& geometry);
  std::vector<UloRef<QNxGeometry3>> GetNestedWorkFeatures() const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxSketch>(this);
    a(geometries_);
  }

 protected:
  QNxSketch3d() = default;
  void OnDelete() override;

 private:
  UloField<std::vector<UloRef<QNxGeometry3>>> geometries_;
};

// The geometry of a sketch block, which its instances show.
class QNxSketchRigidSetDef : public QNxPlanarSketch {
  ULO_PERSISTENT(QNxSketchRigidSetDef, QNxPlanarSketch, 0)
 public:
  explicit QNxSketchRigidSetDef(const UloRef<QNxFragment>& fragment);
  bool IsBlockDefinition() const override { return true; }

 protected:
  QNxSketchRigidSetDef() = default;
};

// An image in a sketch. It keeps the bytes of its file.
class QNxPicture : public QNxNode {
  ULO_PERSISTENT(QNxPicture, QNxNode, 1)
 public:
  explicit QNxPicture(const UloRef<QNxPlanarSketch>& sketch);
  UloRef<QNxPlanarSketch> GetSketch() const { return sketch_; }

  const std::vector<uint8_t>& GetBytes() const { return bytes_; }
  void SetBytes(std::vector<uint8_t> bytes);
  const WrgPoint2d& GetSize() const { return size_; }
  void SetFrame(const WrgPoint2d& corner, const WrgPoint2d& size) { corner_ = corner, size_ = size; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(sketch_);
    a.Since(1, bytes_, std::vector<uint8_t>());
    a.Since(1, corner_, WrgPoint2d());
    a.Since(1, size_, WrgPoint2d());
  }

 protected:
  QNxPicture() = default;

 private:
  UloField<UloRef<QNxPlanarSketch>> sketch_;
  UloField<std::vector<uint8_t>> bytes_;
  UloField<WrgPoint2d> corner_, size_;
};

struct QNxSketchUtil {
  // Makes a point of the sketch at the foot of a work point, which it follows.
  static UloRef<QNxPoint2> ProjectPoint(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPoint3>& point);
  static bool ShouldMakeSketchInvisible(const UloRef<QNxSketch>& sketch);  // consumed, and by one user only
  static bool IsConsumedSketchPurgeable(const UloRef<QNxSketch>& sketch);  // nothing would miss it
};

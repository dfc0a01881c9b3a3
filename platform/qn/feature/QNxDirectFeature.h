/*
 * Declares two browser collectors that group the steps of a larger edit, each with the attribute
 * that ties a child to it. A direct edit marks every step with a stored kind, whereas a partition
 * recognises its steps by what they are. The partition also holds the parameters and circles it
 * was made with, as references that setters can exchange. Steps are not passed to a constructor;
 * they come in later through AddChild. What the Fields templates list is what is stored.
 */
#pragma once

#include <vector>

#include "hwx/HWxGUID.h"
#include "qn/browser/QNxBrowserCollector.h"

class QNxArc2;
class QNxBool;
class QNxFeature;
class QNxPlanarSketch;
class QNxPlane;
class QNxReal;

// Tells which step of a direct edit a feature is.
class QNxDirectFeatureChildAttr : public QNxBrowserCollectorChildAttribute {
  ULO_PERSISTENT(QNxDirectFeatureChildAttr, QNxBrowserCollectorChildAttribute, 0)
 public:
  // The number itself is stored through Fields, so new kinds belong at the end. An entry put
  // before kDeleteFaces, now 5, would turn stored deletions into another kind.
  enum EKind : uint16_t {
    kMoveFaces,
    kRotateFaces,
    kThicken,
    kMoveBody,
    kRotateBody,
    kDeleteFaces,
    kSnapToBed,
    kScaleBody,
  };

  QNxDirectFeatureChildAttr(const UloRef<QNxNode>& child, const UloRef<QNxBrowserCollector>& feature)
      : QNxBrowserCollectorChildAttribute(child, feature) {}
  uint16_t GetKind() const { return kind_; }
  void SetKind(uint16_t kind) { kind_ = kind; }

  template <class Archive>
  void Fields(Archive& a) {
    // The base comes first and the order of the calls is the order of the data, so reading and
    // writing stay in step by sharing this one function.
    a.template Base<QNxBrowserCollectorChildAttribute>(this);
    a(kind_);
  }

 private:
  QNxDirectFeatureChildAttr() = default;

  UloField<uint16_t> kind_;
};

// A run of edits of faces and bodies, each a feature of its own.
class QNxDirectFeature : public QNxBrowserCollector {
  ULO_PERSISTENT(QNxDirectFeature, QNxBrowserCollector, 0)
 public:
  // The GUID is derived from the text, so changing the text changes the key under which
  // GetObjectType looks up the kind.
  static constexpr HWxGUID g_guid = HWxGUID::FromName("QNxDirectFeature");

  explicit QNxDirectFeature(const UloRef<QNxFragment>& fragment) : QNxBrowserCollector(fragment) {}
  // Hides the AddChild of the base, so that a call on this type has to name a kind.
  void AddChild(const UloRef<QNxNode>& feature, uint16_t kind);
  uint32_t GetObjectType() const override;

 protected:
  QNxDirectFeature() = default;
  void Attach(const UloRef<QNxNode>& child) override;
};

// Adds no field to the base, because a partition finds its children by class, template and
// operation.
class QNxPartitionFeatureChildAttr : public QNxBrowserCollectorChildAttribute {
  ULO_PERSISTENT(QNxPartitionFeatureChildAttr, QNxBrowserCollectorChildAttribute, 0)
 public:
  QNxPartitionFeatureChildAttr(const UloRef<QNxNode>& child, const UloRef<QNxBrowserCollector>& feature)
      : QNxBrowserCollectorChildAttribute(child, feature) {}

 private:
  QNxPartitionFeatureChildAttr() = default;
};

// Cuts a body in two that fit together again by posts and holes.
class QNxPartitionFeature : public QNxBrowserCollector {
  ULO_PERSISTENT(QNxPartitionFeature, QNxBrowserCollector, 0)
 public:
  static constexpr HWxGUID g_guid = HWxGUID::FromName("QNxPartitionFeature");
  using Circles = std::vector<UloRef<QNxArc2>>;

  QNxPartitionFeature(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& offset, const UloRef<QNxBool>& flip,
                      const UloRef<QNxReal>& postDiameter, const UloRef<QNxReal>& depth, const UloRef<QNxReal>& taper,
                      const UloRef<QNxReal>& tolerance, const Circles& posts, const Circles& holes);

  // The second argument is ignored. It lets a partition be called in the same form as a direct
  // feature, with a kind.
  void AddChild(const UloRef<QNxNode>& node, int = 0) { QNxBrowserCollector::AddChild(node); }
  uint32_t GetObjectType() const override;

  // The child of each kind; null when there is none.
  UloRef<QNxPlane> GetPlane() const;
  UloRef<QNxPlanarSketch> GetSketch() const;
  UloRef<QNxFeature> GetSplit() const;
  UloRef<QNxFeature> GetHole() const;
  UloRef<QNxFeature> GetPost() const;

  UloRef<QNxReal> GetOffset() const { return offset_; }
  UloRef<QNxBool> GetFlip() const { return flip_; }
  UloRef<QNxReal> GetPostDiameter() const { return postDiameter_; }
  UloRef<QNxReal> GetDepth() const { return depth_; }
  UloRef<QNxReal> GetTaper() const { return taper_; }
  UloRef<QNxReal> GetTolerance() const { return tolerance_; }
  const Circles& GetPostCircles() const { return posts_; }
  const Circles& GetHoleCircles() const { return holes_; }
  // OnDelete deletes the flip held at that time, so the one given here must not be shared with
  // another owner. The one replaced is not deleted.
  void SetFlip(const UloRef<QNxBool>& flip) { flip_ = flip; }
  void SetPostDiameter(const UloRef<QNxReal>& diameter) { postDiameter_ = diameter; }
  // Writes the same field that GetTolerance reads.
  void SetHoleScaleFactor(const UloRef<QNxReal>& tolerance) { tolerance_ = tolerance; }
  void SetDepth(const UloRef<QNxReal>& depth) { depth_ = depth; }
  void SetTaper(const UloRef<QNxReal>& taper) { taper_ = taper; }
  // Replaces the whole list; nothing is merged with the circles held before.
  void SetPostCircles(const Circles& circles) { posts_ = circles; }
  void SetHoleCircles(const Circles& circles) { holes_ = circles; }

  template <class Archive>
  void Fields(Archive& a) {
    // A new field has to be added here as well, or it is lost when the partition is stored.
    a.template Base<QNxBrowserCollector>(this);
    a(offset_);
    a(flip_);
    a(postDiameter_);
    a(depth_);
    a(taper_);
    a(tolerance_);
    a(posts_);
    a(holes_);
  }

 protected:
  QNxPartitionFeature() = default;
  void Attach(const UloRef<QNxNode>& child) override;
  void OnDelete() override;

 private:
  // Has no setter, so the reference stays the one given at construction or read from storage.
  UloField<UloRef<QNxReal>> offset_;
  UloField<UloRef<QNxBool>> flip_;
  UloField<UloRef<QNxReal>> postDiameter_;
  UloField<UloRef<QNxReal>> depth_;
  UloField<UloRef<QNxReal>> taper_;
  UloField<UloRef<QNxReal>> tolerance_;
  UloField<Circles> posts_;
  UloField<Circles> holes_;
};

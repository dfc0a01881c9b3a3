#pragma once

#include <string>
#include <vector>

#include "qn/browser/QNxBrowserCollector.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxPlainClass.h"
#include "qn/sketch/QNxConstraint.h"
#include "qn/sketch/QNxMoves.h"
#include "ulo/UloMigrationPacket.h"
#include "wrg/WrgMatrix3d.h"

class QNxComponent;
class QNxComponentDef;
class QNxDerivedAssembly;
class QNxDerivedCollector;
class QNxDeselRowDescriptor;
class QNxOccurrence;
class QNxPart;
class UloDatabase;

// Drives the transform that places what is derived, by a scale that is a parameter.
class QNxDerivedScaler : public QNxMoveDriver {
  ULO_PERSISTENT(QNxDerivedScaler, QNxMoveDriver, 0)
 public:
  QNxDerivedScaler(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& scale, const WrgMatrix3d& place,
                   const UloRef<QNxTransform>& transform)
      : QNxMoveDriver(fragment, {scale}, transform), scale_(scale), place_(place) {}
  static bool Drives(const UloRef<QNxTransform>& transform);
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxMoveDriver>(this);
    a(scale_);
    a(place_);
  }

 private:
  QNxDerivedScaler() = default;

  UloField<UloRef<QNxReal>> scale_;
  UloField<WrgMatrix3d> place_;  // of what was scaled
};

// Brings objects of another document into this one, placed by a transform on which it depends.
class QNxDerivedCopier : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxDerivedCopier, QNxDirectedConstraint, 0)
 public:
  static constexpr uint8_t kIncludeBodies = 1;

  QNxDerivedCopier(const UloRef<QNxFragment>& fragment, const UloRef<QNxComponentDef>& definition,
                   const UloRef<QNxTransform>& transform);

  UloRef<QNxComponentDef> GetCompDef() const { return definition_; }
  UloRef<QNxTransform> GetTransform() const { return transform_; }
  uint8_t GetOptions() const { return options_; }
  void SetOptions(uint8_t options) { options_ = options; }
  bool IncludesBodies() const { return options_ & kIncludeBodies; }  // each as it is, not joined

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(definition_);
    a(transform_);
    a(options_);
  }

 protected:
  QNxDerivedCopier() = default;

 private:
  UloField<UloRef<QNxComponentDef>> definition_;
  UloField<UloRef<QNxTransform>> transform_;
  UloField<uint8_t> options_ = kIncludeBodies;
};

class QNxDerivedPartCopier : public QNxDerivedCopier {
  ULO_PERSISTENT(QNxDerivedPartCopier, QNxDerivedCopier, 22)
 public:
  using QNxDerivedCopier::QNxDerivedCopier;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDerivedCopier>(this);
    if (a.Revision() <= kLastWithRow) Row(a);
  }

 private:
  // The last revision that knew from which row of its family a member was made
  static constexpr uint16_t kLastWithRow = 5;

  QNxDerivedPartCopier() = default;
  void Row(UloStream& stream);
  void Row(UloBaseStream& stream);
};

// Keeps that row from the loading of a member until it is linked to its family.
class QNxDPRearchPacket final : public UloMigrationPacket {
 public:
  using UloMigrationPacket::UloMigrationPacket;
  static QNxDPRearchPacket* get(const UloRef<QNxDerivedPartCopier>& copier, bool create);  // null for none

  UloRef<QNxDeselRowDescriptor> row;
};

QNX_PLAIN_CLASS(QNxDerivedParameterCopier, QNxDerivedCopier, 0)
QNX_PLAIN_CLASS(QNxDerivedVarekCopier, QNxDerivedCopier, 0)

class QNxDerivedAssemblyCopier : public QNxDerivedCopier {
  ULO_PERSISTENT(QNxDerivedAssemblyCopier, QNxDerivedCopier, 4)
 public:
  using QNxDerivedCopier::QNxDerivedCopier;

 private:
  QNxDerivedAssemblyCopier() = default;
};

// Groups what was derived from one component, and has the state of the link to it.
class QNxDerivedCollector : public QNxBrowserCollector {
  ULO_PERSISTENT(QNxDerivedCollector, QNxBrowserCollector, 0)
 public:
  enum EDerivedFlag : uint32_t {
    kUnresolved = 0x1,
    kSuppressed = 0x2,
    kUpdatePending = 0x4,
    kBroken = 0x8,
    kCyclic = 0x10,
    kMergedFaces = 0x20,
    kShrinkwrap = 0x40,
    kIncompatible = 0x80,
    kOneBody = 0x100,  // for an assembly, unless the copier includes its bodies
    kComposite = 0x200,
    kUnlinking = 0x400,  // computed while its link is suppressed or broken
    kDisabled = 0x800,   // suppressed until the user enables it again
    kFuture = 0x1000,    // its source is yet to come
  };

  // Tells how the source looks at present, 0 when that is not known; installed by the library that knows the files.
  static inline uint64_t (*s_pSourceShapeFn)(const QNxDerivedCollector& link) = nullptr;

  QNxDerivedCollector(const UloRef<QNxFragment>& fragment, const UloRef<QNxDerivedCopier>& copier);

  UloRef<QNxDerivedCopier> GetDerivedCopier() const { return copier_; }
  UloRef<QNxComponentDef> GetCompDef() const;

  bool IsDerivedFlagOn(uint32_t bits) const { return (derivedFlags_ & bits) != 0; }
  void SetDerivedFlag(uint32_t bits, bool on) { derivedFlags_ = on ? derivedFlags_ | bits : derivedFlags_ & ~bits; }
  void SetDerivedFlag(bool unresolved) { SetDerivedFlag(kUnresolved, unresolved); }
  bool IsLinkBroken() const { return IsDerivedFlagOn(kBroken); }
  bool IsLinkSuppressed() const { return IsDerivedFlagOn(kSuppressed); }
  bool IsLinkDisabled() const { return IsDerivedFlagOn(kDisabled); }
  bool IsFuture() const { return IsDerivedFlagOn(kFuture); }
  bool IsIncompatible() const { return IsDerivedFlagOn(kIncompatible); }
  bool IsShrinkwrap() const { return IsDerivedFlagOn(kShrinkwrap); }
  bool IsComputingDuringSuppressOrBreakLink() const { return IsDerivedFlagOn(kUnlinking); }
  // Whether it waits for an update, or its source looks otherwise than when it was taken over.
  bool IsOutOfDate() const;
  void SetOutOfDate();  // the next update takes the component's present state over
  void ClearOutOfDate() { SetDerivedFlag(kUpdatePending, false); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxBrowserCollector>(this);
    a(copier_);
    a(derivedFlags_);
  }

 protected:
  QNxDerivedCollector() = default;

 private:
  UloField<UloRef<QNxDerivedCopier>> copier_;
  UloField<uint32_t> derivedFlags_;
};

class QNxDerivedPart : public QNxDerivedCollector {
  ULO_PERSISTENT(QNxDerivedPart, QNxDerivedCollector, 0)
 public:
  using QNxDerivedCollector::QNxDerivedCollector;
  UloRef<QNxDerivedPartCopier> GetDerivedPartCopier() const { return UloRef<QNxDerivedPartCopier>(GetDerivedCopier()); }

 private:
  QNxDerivedPart() = default;
};

// What a derived part has taken over from its source.
class QNxDerivedSourceAttribute : public QNxAttribute {
  ULO_PERSISTENT(QNxDerivedSourceAttribute, QNxAttribute, 1)
 public:
  enum EKind : uint32_t { kSolids = 1, kSurfaces = 2 };
  using Ids = std::vector<uint32_t>;  // of bodies of the source

  explicit QNxDerivedSourceAttribute(const UloRef<QNxObject>& link, Ids taken = {}, Ids omitted = {},
                                     uint32_t kinds = 0)
      : QNxAttribute(link), taken_(std::move(taken)), omitted_(std::move(omitted)), kinds_(kinds) {}

  const Ids& GetTaken() const { return taken_; }
  const Ids& GetOmitted() const { return omitted_; }  // which the user left out
  void SetOmitted(Ids omitted) { omitted_ = std::move(omitted); }
  uint32_t GetKinds() const { return kinds_; }  // of which new bodies are taken, too
  // The shape of the source at that time
  uint64_t GetShape() const { return shape_; }
  uint64_t GetNoted() const { return noted_; }  // by QNxKnownNodes
  void SetTaken(Ids taken, uint64_t shape, uint64_t noted) {
    taken_ = std::move(taken);
    shape_ = shape;
    noted_ = noted;
  }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxAttribute>(this);
    a(taken_);
    a(omitted_);
    a(kinds_);
    a(shape_);
    a.Since(1, noted_, uint64_t{0});
  }

 private:
  QNxDerivedSourceAttribute() = default;

  UloField<Ids> taken_, omitted_;
  UloField<uint32_t> kinds_;
  UloField<uint64_t> shape_, noted_;
};

// Tells, on the feature that brings a body of the source in, which one that is and how it came.
class QNxDerivedFromAttribute : public QNxAttribute {
  ULO_PERSISTENT(QNxDerivedFromAttribute, QNxAttribute, 2)
 public:
  QNxDerivedFromAttribute(const UloRef<QNxObject>& feature, uint32_t source) : QNxAttribute(feature), source_(source) {}

  uint32_t GetSourceId() const { return source_; }  // the node id of the body; 0 for a box, and for all solids in one
  void SetSourceLost() { source_ = kLost; }
  bool IsSourceLost() const { return source_ == kLost; }  // for good
  // The fingerprint of what came in last; 0 for nothing, or when it is not known.
  uint64_t GetFingerprint() const { return fingerprint_; }
  void SetFingerprint(uint64_t fingerprint) { fingerprint_ = fingerprint; }
  // The style of the whole body, as it came in last; empty for that of its part
  const std::wstring& GetColor() const { return color_; }
  void SetColor(const std::wstring& style) { color_ = style; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxAttribute>(this);
    a(source_);
    a.Since(1, fingerprint_, uint64_t{0});
    a.Since(2, color_, std::wstring());
  }

 private:
  static constexpr uint32_t kLost = UINT32_MAX;

  QNxDerivedFromAttribute() = default;

  UloField<uint32_t> source_;
  UloField<uint64_t> fingerprint_;
  UloField<std::wstring> color_;
};

class QNxDerivedAssembly : public QNxDerivedCollector {
  ULO_PERSISTENT(QNxDerivedAssembly, QNxDerivedCollector, 9)
 public:
  using QNxDerivedCollector::QNxDerivedCollector;
  UloRef<QNxDerivedAssemblyCopier> GetDerivedAssemblyCopier() const {
    return UloRef<QNxDerivedAssemblyCopier>(GetDerivedCopier());
  }

 private:
  QNxDerivedAssembly() = default;
};

QNX_PLAIN_CLASS(QNxVarekCollector, QNxDerivedCollector, 1)
QNX_PLAIN_CLASS(QNxAssociativeImportedCollector, QNxDerivedCollector, 0)

// Tells by which occurrence of an assembly a derived node came, and where that stands.
class QNxBodyOccKeyBuilder {
 public:
  explicit QNxBodyOccKeyBuilder(const WrgMatrix3d& matrix) : matrix_(matrix) {}
  const WrgMatrix3d& GetMatrix() const { return matrix_; }

 private:
  WrgMatrix3d matrix_;
};

// Groups what makes one body of a derived part.
class QNxDerivedBodyCollector : public QNxBrowserCollector {
  ULO_PERSISTENT(QNxDerivedBodyCollector, QNxBrowserCollector, 0)
 public:
  enum EStyle : uint32_t {
    kNamedBySource = 0x1000,
    kAsFeature = 0x2000,  // stands for its first feature, not for a body
  };

  QNxDerivedBodyCollector(const UloRef<QNxFragment>& fragment, uint32_t style)
      : QNxBrowserCollector(fragment), style_(style) {}
  uint32_t GetStyleType() const { return style_; }
  UloRef<QNxBody> GetOutputBody() const;  // null as long as its features have made none

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxBrowserCollector>(this);
    a(style_);
  }

 private:
  QNxDerivedBodyCollector() = default;

  UloField<uint32_t> style_;
};

class QNxDerivedOccDataCollector;

// Joins, cuts or intersects the part with one occurrence of a derived assembly.
class QNxDerivedOccFeature : public QNxFeature {
  ULO_PERSISTENT(QNxDerivedOccFeature, QNxFeature, 0)
 public:
  enum EState : uint16_t { kNone = 0, kJoin = 10, kCut = 11, kBoundingBox = 12, kIntersect = 13 };

  using QNxFeature::QNxFeature;
  uint16_t GetState() const { return state_; }
  void SetOccState(uint16_t state) { state_ = state; }
  UloRef<QNxOccurrence> GetOcc() const { return occurrence_; }
  void SetOcc(const UloRef<QNxOccurrence>& occurrence) { occurrence_ = occurrence; }  // it ends with the feature
  UloRef<QNxDerivedOccDataCollector> GetOccCollector() const { return collector_; }
  UloRef<QNxDerivedAssembly> GetDA() const;  // null for none
  bool IsFailedBooleanOperation() const { return IsComatose(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxFeature>(this);
    a(state_);
    a.Back(occurrence_);
    a.Back(collector_);
  }

 protected:
  void OnDelete() override;

 private:
  friend class QNxDerivedOccDataCollector;

  QNxDerivedOccFeature() = default;

  UloField<uint16_t> state_;
  UloField<UloRef<QNxOccurrence>> occurrence_;
  UloField<UloRef<QNxDerivedOccDataCollector>> collector_;
};

// Groups what was derived from one occurrence, below its assembly.
class QNxDerivedOccDataCollector : public QNxBrowserCollector {
  ULO_PERSISTENT(QNxDerivedOccDataCollector, QNxBrowserCollector, 1)
 public:
  QNxDerivedOccDataCollector(const UloRef<QNxDerivedAssembly>& assembly, const UloRef<QNxDerivedOccFeature>& feature);
  UloRef<QNxDerivedAssembly> GetDA() const { return assembly_; }
  UloRef<QNxDerivedOccFeature> GetDerivedOccFeature() const { return feature_; }
  // Whether one body stands for all of the occurrence, to save memory.
  bool IsReducedMemoryBodyNode() const { return reducedMemory_; }
  void SetReducedMemoryBodyNode(bool reduced) { reducedMemory_ = reduced; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxBrowserCollector>(this);
    a(assembly_);
    a(feature_);
    a(reducedMemory_);
  }

 private:
  QNxDerivedOccDataCollector() = default;

  UloField<UloRef<QNxDerivedAssembly>> assembly_;
  UloField<UloRef<QNxDerivedOccFeature>> feature_;
  UloField<bool> reducedMemory_;
};

using QNxDerivedPartVec = std::vector<UloRef<QNxDerivedPart>>;

struct QNxDerivedPartUtil {
  // Finds what a part was derived from, also over broken and suppressed links.
  static void GetDerivedComponentsIgnoreLink(const UloRef<QNxPart>& part, QNxDerivedPartVec& parts,
                                             UloRef<QNxDerivedAssembly>& assembly, int = 2);
};

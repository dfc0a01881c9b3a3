/*
 * Declares browser entries for curves on surfaces and for curves or sketches projected onto them.
 * Each stores a kind beside the base fields, so that an icon can be chosen while the subject is
 * not loaded. The two projection entries share one template that looks up the kind, but each
 * stores it in its own format.
 */
#pragma once

#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "qn/node/QNxNamedNodes.h"

// Curves of 3D sketches that lie on surfaces. Their icons tell how they were made.

class H4xCurveOnSurfaceEntry final : public KVxEntryFrame<H4xCurveOnSurfaceEntry, QNxCurveOnSurface> {
  ULO_PERSISTENT(H4xCurveOnSurfaceEntry, KVxEntryBase, 1, L"{923B6FE8-BFBA-4331-81FB-D09A3E86C0C9}")

 public:
  static constexpr KVxEntryFacts kFacts{.filters = {LHx::kHideCurvesOnFaces}};

  // Both constructors read the kind from the curve, so it must not be null.
  H4xCurveOnSurfaceEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxCurveOnSurface>& curve);
  H4xCurveOnSurfaceEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxCurveOnSurface>& curve,
                         const UloRef<LHxEntry>& anchor = {}, bool before = true);

  UloRef<QNxCurveOnSurface> CurveOnSurface() const { return Node(); }
  const HWxGUID& GetIconGuid() const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    // An entry stored as version 0 has no kind and reads as 0.
    a.Since(1, kind_, 0u);
  }

 private:
  H4xCurveOnSurfaceEntry() = default;

  UloField<uint32_t> kind_;  // as the curve was when the entry was made
};

// Keeps the kind of the projection for the time until somebody has read it from the file.
template <class Self, class Projection>
class KVxProjectionEntry : public KVxEntryFrame<Self, Projection> {
 public:
  using KVxEntryFrame<Self, Projection>::KVxEntryFrame;
  const HWxGUID& GetIconGuid() const override;

 protected:
  // The numbers are in files, so they must keep their meaning: vector is 0, normal 1 and wrap 2.
  // Add new kinds at the end.
  enum EKind : int32_t { E_Unknown = -1, E_Vector, E_Normal, E_Wrap };  // stored

  KVxProjectionEntry() = default;

  // Mutable because GetIconGuid is const and still writes down what it finds.
  mutable UloField<int32_t> kind_ = E_Unknown;  // found when the icon is asked for
};

class KVxProjectCurveEntry final : public KVxProjectionEntry<KVxProjectCurveEntry, QNxCurveToSurfaceProjection>,
                                   public KVxIconKeys<KVxProjectCurveEntry> {
  ULO_PERSISTENT(KVxProjectCurveEntry, KVxEntryBase, 1, L"{3E54E601-BCCA-43D1-8649-06C4B8301158}")

 public:
  static constexpr KVxEntryFacts kFacts{.filters = {LHx::kHideCurvesOnFaces}};
  using KVxProjectionEntry::KVxProjectionEntry;
  UloRef<QNxCurveToSurfaceProjection> ProjectCurveConstraint() const { return Node(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    // Entries from version 0 read as E_Vector instead of E_Unknown. The icon is the same for both,
    // and the real kind replaces it once the subject is loaded.
    a.Since(1, kind_, int32_t{E_Vector});
  }

 private:
  KVxProjectCurveEntry() = default;
};

class KVxProjectSketchEntry final : public KVxProjectionEntry<KVxProjectSketchEntry, QNxSketchToSurfaceProjection> {
  ULO_PERSISTENT(KVxProjectSketchEntry, KVxEntryBase, 0, L"{6BB336EF-79B6-403E-85FE-B12DE3090BCF}")

 public:
  static constexpr KVxEntryFacts kFacts{.rename = KVxEntryFacts::E_Never};
  using KVxProjectionEntry::KVxProjectionEntry;
  UloRef<QNxSketchToSurfaceProjection> ProjectSketchConstraint() const { return Node(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    // The kind has been stored since version 0 here, so it is read without a condition, unlike in
    // KVxProjectCurveEntry.
    a(kind_);
  }

 private:
  KVxProjectSketchEntry() = default;
};

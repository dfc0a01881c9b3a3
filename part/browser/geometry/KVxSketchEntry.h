/*
 * Declares the entries that stand for planar and 3D sketches in the browser. Both take the shared
 * and adaptive bits from a common base, and each adds bits and icons of its own. The bits are
 * filled in when an entry is touched, and the drawing methods only read them.
 */
#pragma once

#include "browser/KVxBrowserContext.h"
#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "qn/sketch/QNxSketch.h"

class KVxSketchEntryBase : public KVxKindEntryBase {
 public:
  // The derived entries add their own bits to these in the same state, so a new one must not reuse
  // a value: 0x800 is taken by 3D sketches, 0x1000 to 0x8000 by planar ones.
  enum EState : uint32_t { E_Adaptive = 0x200, E_Shared = 0x400 };

  bool HasDesignViewOverride(const LHxContext& context, bool& shown) const override;

 protected:
  using KVxKindEntryBase::KVxKindEntryBase;
  KVxSketchEntryBase() = default;
  uint32_t StateIconWithAdaptivity(const LHxContext& context) const;
  // The sketch must not be null; both OnTouch methods return before this call if it is.
  void UpdateSketchState(const UloRef<QNxSketch>& sketch);
};

// A planar sketch, below the part or the features that consume it.
class KVxSketchEntry final : public KVxEntryFrame<KVxSketchEntry, QNxPlanarSketch, KVxSketchEntryBase>,
                             public KVxIconKeys<KVxSketchEntry> {
  // Version 1 is the first that PostRestore accepts without finding the constraints anew.
  ULO_PERSISTENT(KVxSketchEntry, KVxEntryBase, 1, L"{F7676AB0-3618-11D2-8012-00A0C9C794D6}")

 public:
  enum EState : uint32_t {
    E_CopiedToFlatPattern = 0x1000,
    E_CopiedFromFoldedModel = 0x2000,
    E_FullyConstrained = 0x4000,
    E_ConstraintsUnknown = 0x8000,  // until the document that it was read from is complete
  };

  static constexpr KVxEntryFacts kFacts{.help = L"KV_Sketch", .hiddenUnderSubstitute = true};

  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxPlanarSketch> Sketch() const { return Node(); }
  // Finds the constraints of an entry that was stored without them.
  void FindConstraints();

  uint32_t StateIcon(const LHxContext& context) const override;
  // The first state icon is used up by the flat pattern and folded model copies, so adaptivity
  // goes into the second.
  uint32_t SecondStateIcon(const LHxContext& context) const override { return StateIconWithAdaptivity(context); }
  std::wstring IconTooltip(const LHxContext& context) const override;
  const HWxGUID& GetIconGuid() const override;
  std::wstring DefaultPrefix() const override;

 protected:
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
  HWxResult PostRestore(uint16_t stored) override;
  bool IsHiddenByDocument(const LHxContext& context) const override;

 private:
  KVxSketchEntry() = default;
};

class KVxSketch3dEntry final : public KVxEntryFrame<KVxSketch3dEntry, QNxSketch3d, KVxSketchEntryBase>,
                               public KVxIconKeys<KVxSketch3dEntry> {
  ULO_PERSISTENT(KVxSketch3dEntry, KVxEntryBase, 0, L"{4A156CBC-4C8C-11D4-96B8-00C04F68147A}")

 public:
  enum EState : uint32_t { E_NonParametric = 0x800 };

  static constexpr KVxEntryFacts kFacts{
      .help = L"KV_3D_Sketch", .filters = {LHx::kHideSketches3d}, .hiddenUnderSubstitute = true};

  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxSketch3d> Sketch() const { return Node(); }

  // A 3D sketch has no copy states to show, so adaptivity can use the first state icon.
  uint32_t StateIcon(const LHxContext& context) const override { return StateIconWithAdaptivity(context); }
  const HWxGUID& GetIconGuid() const override;

 protected:
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
  bool IsHiddenByDocument(const LHxContext& context) const override;

 private:
  KVxSketch3dEntry() = default;
};

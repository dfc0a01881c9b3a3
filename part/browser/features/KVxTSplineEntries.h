/*
 * Declares the rows for a freeform feature's match edges and minimum distance constraints. The two
 * folder rows share a base class that greys their icons, and each decides for itself whether it is
 * displayed: one by having children, the other by the feature being edited. The constraint's row
 * copies its off state from the constraint on each touch, and that state dims it.
 */
#pragma once

#include "lh/KVxEntryFrame.h"
#include "qn/node/QNxNamedNodes.h"

// Base of the rows below a freeform feature
class KVxTSplineFolderEntryBase : public KVxEntryBase {
 public:
  uint32_t Icon(const LHxContext&) const override;
  uint32_t OpenIcon(const LHxContext&) const override;

 protected:
  using KVxEntryBase::KVxEntryBase;
  KVxTSplineFolderEntryBase() = default;
};

class KVxTSplineMatchFolderEntry final
    : public KVxEntryFrame<KVxTSplineMatchFolderEntry, QNxTSplineMatchEdgeFolder, KVxTSplineFolderEntryBase> {
  ULO_PERSISTENT(KVxTSplineMatchFolderEntry, KVxEntryBase, 0, L"{8D0F39C2-38C5-49F6-878D-493ED3DA33E2}")

 public:
  static constexpr KVxEntryFacts kFacts{.text = 0x604B2DB6, .rename = KVxEntryFacts::E_Never, .labelled = false};
  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxTSplineMatchEdgeFolder> Folder() const { return Node(); }
  // An empty folder stays hidden, so the row comes and goes with its children without being made
  // anew.
  bool ShouldDisplay(const LHxContext& context) const override { return !Children(context).empty(); }

 private:
  KVxTSplineMatchFolderEntry() = default;
};

class KVxTSplineMiniDistanceEntry final
    : public KVxEntryFrame<KVxTSplineMiniDistanceEntry, QNxTSplineMiniDistanceConstraint> {
  ULO_PERSISTENT(KVxTSplineMiniDistanceEntry, KVxEntryBase, 0, L"{A010946A-203D-49B6-A807-3A490E99B0E9}")

 public:
  // A state flag of the row. It has the same number as the constraint's own flag in OnTouch but
  // the opposite sense: it is set when that one is clear.
  enum EState : uint32_t { E_Off = 0x200 };

  // Either bit is enough to dim the row, so one that is off looks dimmed even without kDimmed.
  static constexpr KVxEntryFacts kFacts{.dimmedBy = uint32_t{kDimmed} | E_Off};
  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxTSplineMiniDistanceConstraint> MiniDistanceConstraint() const { return Node(); }

 private:
  KVxTSplineMiniDistanceEntry() = default;
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
};

// Shown while its feature is edited.
class KVxTSplineMiniDistanceFolderEntry final
    : public KVxEntryFrame<KVxTSplineMiniDistanceFolderEntry, QNxTSplineMiniDistanceFolder, KVxTSplineFolderEntryBase> {
  ULO_PERSISTENT(KVxTSplineMiniDistanceFolderEntry, KVxEntryBase, 0, L"{443F0E23-6D0C-464A-A055-8E4B12ADD4D8}")

 public:
  static constexpr KVxEntryFacts kFacts{.text = 0x604B2DB8, .rename = KVxEntryFacts::E_Never, .labelled = false};
  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxTSplineMiniDistanceFolder> Folder() const { return Node(); }
  bool ShouldDisplay(const LHxContext& context) const override;

 private:
  KVxTSplineMiniDistanceFolderEntry() = default;
};

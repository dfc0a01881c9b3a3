#pragma once

#include "browser/model/KVxFolderItemEntry.h"
#include "lh/KVxEntryFrame.h"
#include "qn/node/QNxNamedNodes.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"

// The folder of the sketch blocks that a part defines
class KVxSketchRigidSetDefsFolderEntry final
    : public KVxEntryFrame<KVxSketchRigidSetDefsFolderEntry, QNxSketchRigidSetDefsFolder> {
  ULO_PERSISTENT(KVxSketchRigidSetDefsFolderEntry, KVxEntryBase, 0, L"{330C8EC7-B63C-4D68-8C07-65D2AFF73235}")

 public:
  static constexpr KVxEntryFacts kFacts{.text = 0x604B2E2F, .rename = KVxEntryFacts::E_Never, .labelled = false};

  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxSketchRigidSetDefsFolder> Folder() const { return Node(); }

  bool ShouldDisplay(const LHxContext& context) const override { return CanExpand(context); }
  uint32_t OpenIcon(const LHxContext&) const override {
    return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), KVxEntryIconMapper::E_Alternate);
  }

 private:
  KVxSketchRigidSetDefsFolderEntry() = default;
};

class KVxSketchRigidSetDefEntry final
    : public KVxEntryFrame<KVxSketchRigidSetDefEntry, QNxSketchRigidSetDef, KVxFolderItemEntry> {
  ULO_PERSISTENT(KVxSketchRigidSetDefEntry, KVxEntryBase, 0, L"{8E50B102-1AFA-4B10-83D6-4285BA07FD34}")

 public:
  static constexpr KVxEntryFacts kFacts{};

  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxSketchRigidSetDef> SketchRigidSetDef() const { return Node(); }

 private:
  KVxSketchRigidSetDefEntry() = default;
};

// A block as it is placed in a sketch, or in another block. Its numbered label has a tail that stays: "Instance1:2".
class KVxSketchRigidSetInstEntry final : public KVxEntryFrame<KVxSketchRigidSetInstEntry, QNxRigidSetInstance2> {
  ULO_PERSISTENT(KVxSketchRigidSetInstEntry, KVxEntryBase, 0, L"{E14BDF12-0E33-4EFD-843A-2793832BF595}")

 public:
  enum EState : uint32_t { E_Adaptive = 0x200 };

  static constexpr KVxEntryFacts kFacts{};

  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxRigidSetInstance2> SketchRigidSetInst() const { return Node(); }

  COLORREF ForegroundColor(const LHxContext& context) const override;
  uint32_t StateIcon(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext& context) const override;
  std::wstring IconTooltip(const LHxContext& context) const override;
  bool MatchesPrefix(const std::wstring& text, const std::wstring& prefix, short* number,
                     std::wstring* rest) const override;
  void RefreshLabel() override;

 private:
  KVxSketchRigidSetInstEntry() = default;
  // The blocks that it is seen through have a bit as well as the entry itself, or their sketch has.
  bool IsSetInPath(const LHxContext& context, uint32_t bits) const;
  bool IsGreyInPath(const LHxContext& context, uint32_t bits) const;
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
};

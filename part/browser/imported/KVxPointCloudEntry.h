/*
 * Declares two browser rows, one for a point cloud and one for a point cloud folder. The first
 * turns the trouble found on touch into state flags and draws its state icon and tooltip from
 * them. The second keeps no state of its own: its icons are fixed, and it is displayed only if it
 * can be expanded.
 */
#pragma once

#include "browser/KVxIconKeys.h"
#include "browser/model/KVxFolderItemEntry.h"
#include "lh/KVxEntryFrame.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/node/QNxNamedNodes.h"

class KVxPointCloudEntry final : public KVxEntryFrame<KVxPointCloudEntry, QNxPointCloudHolder, KVxFolderItemEntry>,
                                 public KVxIconKeys<KVxPointCloudEntry> {
  ULO_PERSISTENT(KVxPointCloudEntry, KVxEntryBase, 0, L"{D85ED9B6-DAB3-4709-9130-DC91C01E9391}")

 public:
  // Own bits beside the flags of the base. Several can be set at once; the state icon and tooltip
  // then show just one of them.
  enum EState : uint32_t {
    E_Unresolved = 0x200,  // or not healthy
    // This and E_HasWarning come from the scene node, E_Unresolved from the cloud itself, so they
    // can be renewed at different times.
    E_Cropped = 0x400,
    E_HasWarning = 0x800,
  };

  static constexpr KVxEntryFacts kFacts{.help = L"KV_Point_Cloud", .rename = KVxEntryFacts::E_Always};

  using KVxEntryFrame::KVxEntryFrame;

  uint32_t StateIcon(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext& context) const override;
  std::wstring StateIconTooltip(const LHxContext& context) const override;
  HWxResult Activate(const LHxContext& context) override;
  void RefreshIcon() override;

 private:
  KVxPointCloudEntry() = default;
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
};

class KVxPointCloudFolderEntry final : public KVxEntryFrame<KVxPointCloudFolderEntry, QNxPointCloudFolder> {
  ULO_PERSISTENT(KVxPointCloudFolderEntry, KVxEntryBase, 0, L"{93C65F8A-85C9-45D0-A7C0-3EAF0479DD6D}")

 public:
  static constexpr KVxEntryFacts kFacts{
      .text = 0x60380322, .rename = KVxEntryFacts::E_Never, .observes = KVxEntryFacts::E_Neither, .labelled = false};

  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxPointCloudFolder> Folder() const { return Node(); }

  // Takes no account of context or flags, unlike the icon of a cloud, which can be dimmed.
  uint32_t Icon(const LHxContext&) const override { return YLxBrowserUtil::PointCloudFolderClosedIcon(); }
  uint32_t OpenIcon(const LHxContext&) const override { return YLxBrowserUtil::PointCloudFolderOpenIcon(); }
  bool ShouldDisplay(const LHxContext& context) const override {
    // A folder with nothing to expand stays hidden, whatever the base class would answer.
    return CanExpand(context) && KVxEntryFrame::ShouldDisplay(context);
  }

 private:
  KVxPointCloudFolderEntry() = default;
};

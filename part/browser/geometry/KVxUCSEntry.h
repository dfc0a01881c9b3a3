/*
 * Declares the browser entry for a coordinate system. The icon and its context both follow
 * IsHidden, so the picture and its dimming agree, and IsHiddenByDocument adds the document's
 * setting for the whole kind.
 */
#pragma once

#include "browser/KVxBrowserContext.h"
#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "qn/sketch/QNxGeometry3.h"

// A coordinate system that the user made.
class KVxUCSEntry final : public KVxEntryFrame<KVxUCSEntry, QNxUCS, KVxKindEntryBase>, public KVxIconKeys<KVxUCSEntry> {
  ULO_PERSISTENT(KVxUCSEntry, KVxEntryBase, 2, L"{7FC32FE5-F8A5-44CE-BD9A-842FF466D116}")

 public:
  static constexpr KVxEntryFacts kFacts{.help = L"KV_UCS", .filters = {LHx::kHideCoordinateSystems}, .labelled = false};
  using KVxEntryFrame::KVxEntryFrame;

  uint32_t Icon(const LHxContext& context) const override;
  LHx::_LHxIconContext GetIconContext(const LHxContext& context) const override;

 private:
  KVxUCSEntry() = default;
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
  bool IsHiddenByDocument(const LHxContext& context) const override;
};

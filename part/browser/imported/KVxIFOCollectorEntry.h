/*
 * Declares the browser row for the collector of one imported file, which works out its own text,
 * colour and icons and remembers in a single flag whether its content was hidden.
 */
#pragma once

#include "lh/KVxEntryFrame.h"
#include "qn/feature/QNxImportFileObject.h"

// Row for all that was brought in from one file
class KVxIFOCollectorEntry final : public KVxEntryFrame<KVxIFOCollectorEntry, QNxImportFileObjectCollector> {
  ULO_PERSISTENT(KVxIFOCollectorEntry, KVxEntryBase, 0, L"{74AD7D3C-71AA-4035-BDEF-7A67016A889A}")

 public:
  // Lives among the state flags of the base. OnTouch sets it, and IsGrey goes by it only while no
  // child gives an answer.
  enum EState : uint32_t { E_ContentHidden = 0x200 };

  static constexpr KVxEntryFacts kFacts{.filters = {LHx::kHideFeatures}, .rename = KVxEntryFacts::E_Always};
  using KVxEntryFrame::KVxEntryFrame;

  using KVxEntryFrame::Text;
  COLORREF ForegroundColor(const LHxContext& context) const override;
  uint32_t StateIcon(const LHxContext& context) const override;
  std::wstring Text(const LHxContext& context) const override;
  void RefreshIcon() override;

 private:
  KVxIFOCollectorEntry() = default;
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
  bool IsGrey() const;
};

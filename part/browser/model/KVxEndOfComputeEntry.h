#pragma once

#include "lh/KVxEntryFrame.h"
#include "qn/browser/QNxBrowserNodes.h"

// Marks the end of the part in the list of its features.
class KVxEndOfComputeEntry final : public KVxEntryFrame<KVxEndOfComputeEntry, QNxStopNode> {
  ULO_PERSISTENT(KVxEndOfComputeEntry, KVxEntryBase, 0, L"{11D83D80-6459-11D2-8020-00A0C9C794D6}")

 public:
  static constexpr KVxEntryFacts kFacts{.help = L"KV_End_Of_Part",
                                        .filters = {LHx::kHideFeatures},
                                        .hiddenUnderSubstitute = true,
                                        .rename = KVxEntryFacts::E_Always,
                                        .labelled = false};
  using KVxEntryFrame::KVxEntryFrame;
  using KVxEntryFrame::Text;

  UloRef<QNxStopNode> StopNode() const { return Node(); }
  // Below a representation of the part, what that calls its end.
  std::wstring Text(const LHxContext& context) const override;

 private:
  KVxEndOfComputeEntry() = default;
};

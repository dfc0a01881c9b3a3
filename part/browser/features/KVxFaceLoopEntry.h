#pragma once

#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "qn/feature/QNxMatched.h"

// An edge or a loop that a feature takes from the model and that is found again after each update.
class KVxFaceLoopEntry final : public KVxEntryFrame<KVxFaceLoopEntry, QNxMatchedEntity>,
                               public KVxIconKeys<KVxFaceLoopEntry> {
  ULO_PERSISTENT(KVxFaceLoopEntry, KVxEntryBase, 1, L"{8C5986A1-A38A-4622-BA1D-14C1D7A1BA7C}")

 public:
  enum EState : uint32_t { E_Adaptive = 0x200 };

  static constexpr KVxEntryFacts kFacts{
      .filters = {LHx::kHideFaceLoops}, .hiddenUnderSubstitute = true, .rename = KVxEntryFacts::E_Never};

  KVxFaceLoopEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxMatchedEntity>& subject);
  KVxFaceLoopEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxMatchedEntity>& subject,
                   const UloRef<LHxEntry>& anchor = {}, bool before = true);

  // The outline or the single edge that the row stands for: one of the two is null.
  const UloRef<QNxMatchedLoop>& Loop() const { return loop_; }
  const UloRef<QNxMatchedEdge>& Edge() const { return edge_; }

  uint32_t StateIcon(const LHxContext& context) const override;
  const HWxGUID& GetIconGuid() const override { return QNxMatchedLoop::Meta()->GetID(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a.Since(1, loop_, nullptr);
    a.Since(1, edge_, nullptr);
  }

 private:
  KVxFaceLoopEntry() = default;

  UloField<UloRef<QNxMatchedLoop>> loop_;
  UloField<UloRef<QNxMatchedEdge>> edge_;
};

#pragma once

#include "lh/KVxEntryBase.h"
#include "qn/part/QNxCrossReference.h"

// An entry of a node that comes from another document. Keeps where from, so that it can tell while that is not there.
class YLxReferenceEntryBase : public KVxEntryBase {
  ULO_PERSISTENT(YLxReferenceEntryBase, KVxEntryBase, 0)

 public:
  bool HasValidCrossRefCache() const { return !cache_->IsEmpty(); }

  static std::wstring BuildReferenceText(const QNxCrossReference::Cache& cache);
  static std::wstring BuildReferenceTooltip(const QNxCrossReference::Cache& cache);  // a line each
  // Takes over what the subject's attribute says; a subject without one clears the cache.
  static void UpdateCacheFromAttribute(const UloRef<UloIDed>& subject, QNxCrossReference::Cache& cache);

  using KVxEntryBase::Touch;
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;
  std::wstring IconTooltip(const LHxContext&) const override { return BuildReferenceTooltip(cache_); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a(cache_);
  }

 protected:
  using KVxEntryBase::KVxEntryBase;
  YLxReferenceEntryBase() = default;

 private:
  UloField<QNxCrossReference::Cache> cache_;
};

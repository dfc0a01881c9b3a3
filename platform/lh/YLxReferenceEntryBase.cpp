/*
 * Words where a referenced node comes from and keeps the entry's cache of that in step with the
 * subject's attribute. The builders are static and work on a cache passed in, so entries that hold
 * none can use them too.
 */
#include "lh/YLxReferenceEntryBase.h"

#include "ulo/UloStream.h"

ULO_REGISTER(YLxReferenceEntryBase)

std::wstring YLxReferenceEntryBase::BuildReferenceText(const QNxCrossReference::Cache& cache) {
  // A text of its own wins; otherwise the last name of the first item is shown, so names A, B give
  // B.
  if (!cache.text.empty() || cache.items.empty() || cache.items.front().names.empty()) return cache.text;
  return cache.items.front().names.back();
}

std::wstring YLxReferenceEntryBase::BuildReferenceTooltip(const QNxCrossReference::Cache& cache) {
  std::wstring lines;
  for (const QNxCrossReference::Item& item : cache.items) {
    if (!lines.empty()) lines += L'\n';
    // Names A, B give the line A:B.
    for (size_t i = 0; i < item.names.size(); ++i) lines += (i ? L":" : L"") + item.names[i];
  }
  return lines;
}

void YLxReferenceEntryBase::UpdateCacheFromAttribute(const UloRef<UloIDed>& subject, QNxCrossReference::Cache& cache) {
  const UloRef<QNxCrossReferenceAttr> attribute = QNxCrossReferenceAttr::GetAttribute(UloRef<QNxObject>(subject));
  cache = attribute ? attribute->GetCache() : QNxCrossReference::Cache();
}

bool YLxReferenceEntryBase::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  QNxCrossReference::Cache cache;
  UpdateCacheFromAttribute(Subject(), cache);
  // Refreshed before the base handles the touch, so that a tooltip asked for meanwhile is current.
  cache_ = std::move(cache);
  return KVxEntryBase::Touch(manager, hint, data);
}

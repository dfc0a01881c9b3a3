/*
 * Looks up the cross reference of a node and announces its changes.
 */
#include "qn/part/QNxCrossReference.h"

#include "ulo/UloNotifier.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxCrossReferenceAttr)

UloRef<QNxCrossReferenceAttr> QNxCrossReferenceAttr::GetAttribute(const UloRef<QNxObject>& node, bool) {
  return node ? node->FindAttribute<QNxCrossReferenceAttr>() : UloRef<QNxCrossReferenceAttr>();
}

void QNxCrossReferenceAttr::SetCache(QNxCrossReference::Cache cache) {
  Set(std::move(cache));
  // Sent after the value is stored, so that listeners read the new cache.
  UloNotifier::NotifyOf(UloEvent(GetOwner(), kChanged), UloNotifier::kPost);
}

/*
 * Finds the QNxCrossReferenceAttr on a node; a null node gives a null reference.
 */
#include "qn/QNxCrossReference.h"

#include "ulo/UloStream.h"

ULO_REGISTER(QNxCrossReferenceAttr)

UloRef<QNxCrossReferenceAttr> QNxCrossReferenceAttr::GetAttribute(const UloRef<QNxObject>& node, bool) {
  return node ? node->FindAttribute<QNxCrossReferenceAttr>() : UloRef<QNxCrossReferenceAttr>();
}

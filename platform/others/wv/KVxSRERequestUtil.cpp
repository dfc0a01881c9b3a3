#include "others/wv/KVxSRERequestUtil.h"

#include "qn/QNxBrowserCollector.h"
#include "qn/QNxImportFileObject.h"

UloRef<QNxImportFileObjectCollector> KVxSRERequestUtil::GetParentIFO(const UloRef<QNxNode>& node) {
  const auto child = node ? node->FindAttribute<QNxBrowserCollectorChildAttribute>() : nullptr;
  return child ? UloRef<QNxImportFileObjectCollector>(child->GetParent()) : UloRef<QNxImportFileObjectCollector>();
}

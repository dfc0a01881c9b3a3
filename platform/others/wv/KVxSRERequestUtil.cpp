#include "others/wv/KVxSRERequestUtil.h"

#include "qn/QNxBrowserCollector.h"
#include "qn/QNxImportFileObject.h"

UloRef<QNxImportFileObjectCollector> KVxSRERequestUtil::GetParentIFO(const UloRef<QNxNode>& node) {
  for (UloRef<QNxNode> at = node; at;) {
    const auto child = at->FindAttribute<QNxBrowserCollectorChildAttribute>();
    at = child ? UloRef<QNxNode>(child->GetParent()) : nullptr;
    if (const UloRef<QNxImportFileObjectCollector> file(at); file) return file;
  }
  return {};
}

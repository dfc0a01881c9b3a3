#include "qn/node/OWxObjectNameKey.h"

#include "hwx/HWxText.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/part/QNxPart.h"

// The key of a node is its node id. That of the part is 0, as it is in no fragment.
bool OWxObjectNameKey::Build(const UloRef<QNxObject>& object) {
  const UloRef<QNxNode> node(object);
  if (!node || (node->GetNodeId() == 0 && !UloRef<QNxPart>(node))) return false;
  const bool isFlatPattern = !!UloRef<DYxFlatPatternBrowserRep>(node);
  *this = isFlatPattern ? OWxObjectNameKey(DYxFlatPatternBrowserRep::kUZQKey, {})
                        : OWxObjectNameKey(E_InPart, std::to_wstring(node->GetNodeId()));
  return true;
}

UloRef<QNxObject> OWxObjectNameKey::FindIn(const UloRef<QNxPart>& part) const {
  if (!part || text_.starts_with(L'0')) return part;
  return part->GetFragment()->GetNode(static_cast<uint32_t>(HWxText::ToInt(text_)));
}

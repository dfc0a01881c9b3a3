/*
 * Keeps an ordered list of child nodes and mirrors it by an attribute on the child, so that the
 * tie can be undone from both ends. RemoveChild drops the child and then its attribute; when the
 * attribute goes first, its OnDelete makes the collector forget the child.
 */
#include "qn/browser/QNxBrowserCollector.h"

#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxBrowserCollector)
ULO_REGISTER(QNxBrowserCollectorChildAttribute)

void QNxBrowserCollector::AddChild(const UloRef<QNxNode>& node, const UloRef<QNxNode>& before) {
  if (!node || children_.Contains(node)) return;
  // A null or unknown neighbour is not found, which gives the end of the list, so the node becomes
  // the last.
  const auto place = std::find(children_.begin(), children_.end(), before);
  children_.Insert(static_cast<size_t>(place - children_.begin()), node);
  DependOn(node);
  Attach(node);
}

void QNxBrowserCollector::Attach(const UloRef<QNxNode>& child) {
  Ulo::New<QNxBrowserCollectorChildAttribute>(Ulo::SegmentOf(child), child, UloRef<QNxBrowserCollector>(this));
}

void QNxBrowserCollector::RemoveChild(const UloRef<QNxNode>& node) {
  Forget(node);
  for (UloRef<QNxAttribute> at = node ? node->GetAttributeChain() : nullptr; at;) {
    const UloRef<QNxBrowserCollectorChildAttribute> own(at);
    // Keeps hold of this attribute while the loop moves on, for the chain cannot be followed from
    // one that is deleted.
    at = at->next();
    if (own && own->GetParent() == UloRef<QNxBrowserCollector>(this)) node->DeleteAttribute(own);
  }
}

void QNxBrowserCollector::Forget(const UloRef<QNxNode>& child) {
  if (children_.Remove(child)) StopDependingOn(child);
}

void QNxBrowserCollector::OnDelete() {
  while (!children_.empty()) QNxBrowserCollector::RemoveChild(UloRef<QNxNode>(children_->back()));
  QNxNode::OnDelete();
}

void QNxBrowserCollectorChildAttribute::OnDelete() {
  if (parent_.Get()) parent_->Forget(UloRef<QNxNode>(GetOwner()));
  QNxAttribute::OnDelete();
}

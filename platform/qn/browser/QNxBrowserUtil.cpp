/*
 * Edits and queries the tree of rows that the browser shows for a part. An edit mostly takes the
 * node out of its old parents, then counts a position in the new parent's list and inserts there;
 * QNxBrowserOrder holds the lists and the chrono ids, and events tell of the change afterwards.
 * Queries climb by the first parent of each node until they reach the part. Whether one row is
 * above another is decided by the place in time of their top-level rows, and within the same place
 * by their positions in the lists.
 */
#include "qn/browser/QNxBrowserUtil.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/browser/EntryPrefixMapper.h"
#include "qn/browser/QNxBrowserOrder.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"

using Nodes = QNxNodes;

namespace {
UloRef<QNxNode> PartOf(const UloRef<QNxNode>& node) {
  const UloRef<QNxFragment> fragment = node ? node->GetFragment() : nullptr;
  return fragment ? UloRef<QNxNode>(fragment->GetContainer()) : nullptr;
}

HWxGUID IconKey(const UloRef<QNxNode>& node) {
  if (const UloRef<QNxFeature> feature(node); feature && feature->GetTemplate()) {
    return feature->GetTemplate()->GetBrowserRep(feature).guid;
  }
  return node.TypeOf()->GetID();
}

// The place that the node has in the order of the top level: its own or that of what it stands below. A body has that
// of its first feature.
uint32_t TopPlace(const UloRef<QNxNode>& node) {
  // A body with an id is placed by that id, wherever its row stands. An id of 0 counts as none,
  // and the row is looked up like that of other nodes.
  if (UloRef<QNxBody>(node) && node->GetChronoId()) return node->GetChronoId();
  const UloRef<QNxNode> top = QNxBrowserUtil::GetTopLevelBrowserParent(node);
  return top ? top->GetChronoId() : node->GetChronoId();
}

// The way from the top level down to the node, as positions in the lists.
std::vector<size_t> PathTo(UloRef<QNxNode> node) {
  // Positions are gathered from the node upwards and then turned round: the second child of the
  // row at position 4 gives {4, 1}. Vectors compare item by item and a shorter one comes before
  // its extension, so {4} < {4, 1} puts a parent above its children.
  std::vector<size_t> path;
  for (UloRef<QNxNode> parent; node; node = parent) {
    parent = QNxBrowserUtil::GetBrowserParent(node);
    if (parent) path.push_back(QNxBrowserOrder::Find(parent, node));
  }
  std::reverse(path.begin(), path.end());
  return path;
}

bool IsAbove(const UloRef<QNxNode>& a, const UloRef<QNxNode>& b) {
  // A node is not above itself, which the standard sort and the search for the smallest need from
  // their comparison.
  if (!a || !b || a == b) return false;
  const uint32_t place1 = TopPlace(a), place2 = TopPlace(b);
  return place1 != place2 ? place1 < place2 : PathTo(a) < PathTo(b);
}

// Whether a later feature has taken this one below itself: it still does its step at its own time.
bool IsTaken(const UloRef<QNxNode>& node) {
  return UloRef<QNxFeature>(node) && UloRef<QNxFeature>(QNxBrowserUtil::GetBrowserParent(node));
}

void Release(const UloRef<QNxNode>& node) {
  // The parents are read again on each turn, so the loop ends because Remove shortens that list.
  const UloRef<QNxBrowserInfoAttribute> info = QNxBrowserOrder::InfoOf(node);
  while (info && !info->GetParents().empty()) QNxBrowserOrder::Remove(info->GetParents().back(), node);
}
}  // namespace

std::wstring EntryPrefixMapper::NewLabel(const UloRef<QNxNode>& node) {
  // The prefix is sought by icon first, then by class, and last the template's name serves. The
  // node must have a fragment, since that one makes the label; MakeBrowserVisible checks this
  // before it calls.
  std::wstring prefix = GetPrefix(IconKey(node));
  if (prefix.empty()) prefix = GetPrefix(node.TypeOf()->GetID());
  const UloRef<QNxFeature> feature(node);
  if (prefix.empty() && feature && feature->GetTemplate()) prefix = feature->GetTemplate()->GetName();
  return node->GetFragment()->NewLabel(prefix);
}

QNxBrowserUtil::Info QNxBrowserUtil::MakeBrowserVisible(const UloRef<QNxNode>& node, const UloRef<QNxNode>& parent,
                                                        const UloRef<QNxNode>& anchor,
                                                        EInsertionLocationType location) {
  if (!node || !node->GetFragment()) return {};
  const UloRef<QNxNode> part = PartOf(node);
  // With eLastChild the anchor itself becomes the parent and the given parent is passed over.
  const UloRef<QNxNode> above = location == eLastChild && anchor ? anchor : parent ? parent : part;
  // The node must leave before positions are counted, as its removal shifts the rows behind it. To
  // put A after C in A, B, C, D: without A, C is at 1, and inserting at 2 gives B, C, A, D; a
  // position of 3 counted earlier would put A after D.
  Release(node);
  const Nodes& children = QNxBrowserOrder::Children(above);
  // An anchor that is not in the list gives the count, just as no anchor does, and so leads to the
  // default place at the end.
  size_t at = anchor && location != eLastChild ? QNxBrowserOrder::Find(above, anchor) : children.size();
  if (at < children.size()) {
    at += location == eAfter;
  } else if (above == part && GetStopNode(node->GetFragment())) {
    at = QNxBrowserOrder::Find(part, GetStopNode(node->GetFragment()));
  }
  QNxBrowserOrder::Insert(above, node, at);
  if (node->GetBrowserLabel().empty()) node->SetBrowserLabel(EntryPrefixMapper::NewLabel(node));
  QNxNodeEvent::Raise(node, QNx::kNodeMadeVisible);
  QNxNodeEvent::Raise(node);
  return QNxBrowserOrder::InfoOf(node);
}

QNxBrowserUtil::Info QNxBrowserUtil::MakeBrowserVisible(const UloRef<QNxNode>& node, const UloRef<QNxNode>& parent,
                                                        const std::wstring& name, const UloRef<QNxNode>& anchor,
                                                        EInsertionLocationType location) {
  // The label is set first, so that the other overload finds one and makes none. An empty name
  // still gets a generated label.
  if (node) node->SetBrowserLabel(name);
  return MakeBrowserVisible(node, parent, anchor, location);
}

QNxBrowserUtil::Info QNxBrowserUtil::MakeBrowserInfoAttribute(const UloRef<QNxNode>& node, const UloRef<QNxNode>& other,
                                                              bool nested, int) {
  if (!node) return {};
  const UloRef<QNxNode> parent = nested ? other : GetBrowserParent(other);
  const Info info = QNxBrowserOrder::MakeInfo(node);
  const Nodes& children = QNxBrowserOrder::Children(parent);
  // A node that already stands below this parent keeps its row. Other parents are not released
  // here, so a node can come to stand below several.
  if (!parent || QNxBrowserOrder::Find(parent, node) < children.size()) return info;
  QNxBrowserOrder::Insert(parent, node, nested ? children.size() : QNxBrowserOrder::Find(parent, other) + 1);
  return info;
}

// Puts the node back to where it was before it went below the other one, for rows in between may need it. With a filter
// it keeps the order in which the caller moves several: each goes just in front of what they stood below.
UloRef<QNxNode> QNxBrowserUtil::MakeTopLevelBrowserNode(const UloRef<QNxNode>& node, Filter keepsOrder) {
  // The top-level row has to be found before Release, which cuts the way up to it.
  const UloRef<QNxNode> top = GetTopLevelBrowserParent(node), part = PartOf(node);
  if (!node || !part || top == node) return {};
  Release(node);
  size_t at = QNxBrowserOrder::Find(part, top ? top : UloRef<QNxNode>(GetStopNode(node->GetFragment())));
  // The node's own time can only move it further up than the row it stood below. With rows at
  // 1024, 2048 and 4096, a node of time 1500 from below the third has position 2 from that row and
  // 1 from its time, so it lands between the first two.
  if (!keepsOrder && node->GetChronoId()) at = std::min(at, QNxBrowserOrder::FindTime(part, node->GetChronoId()));
  QNxBrowserOrder::Insert(part, node, at);
  QNxBrowserOrder::AnnounceMove(node);
  return top;
}

void QNxBrowserUtil::MakeBrowserChildren(const UloRef<QNxNode>& parent, const QNxNodeSet& nodes, Filter filter) {
  for (const UloRef<QNxNode>& node : nodes) {
    if (node && (!filter || filter(node, parent))) AppendNestedBrowserChild(parent, node);
  }
}

void QNxBrowserUtil::AppendNestedBrowserChild(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& node, bool) {
  if (!parent || !node || parent == node) return;
  // If the node is already a child of this parent, releasing it first makes the count below the
  // right last position.
  Release(node);
  QNxBrowserOrder::Insert(parent, node, QNxBrowserOrder::Children(parent).size());
  QNxBrowserOrder::AnnounceMove(node);
}

bool QNxBrowserUtil::RemoveBrowserChild(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& node) {
  if (!node) return false;
  const Info info = QNxBrowserOrder::InfoOf(node);
  if (!info || info->GetParents().empty()) return false;
  // With a parent given, only the link to that one is cut and other parents keep the node. The
  // event is raised only when something was removed.
  if (parent) {
    if (!QNxBrowserOrder::Remove(parent, node)) return false;
  } else {
    Release(node);
  }
  QNxNodeEvent::Raise(node);
  return true;
}

void QNxBrowserUtil::HideBrowserChild(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child) {
  if (!parent || !child) return;
  // The end stays valid after Release, because the child was not in this list and so its removal
  // elsewhere does not shorten it.
  if (const size_t end = QNxBrowserOrder::Children(parent).size(); QNxBrowserOrder::Find(parent, child) == end) {
    Release(child);
    QNxBrowserOrder::Insert(parent, child, end);
  }
  QNxBrowserOrder::Hide(parent, child);
  QNxNodeEvent::Raise(child);
}

UloRef<QNxNode> QNxBrowserUtil::GetBrowserParent(const UloRef<QNxNode>& node) {
  const Info info = QNxBrowserOrder::InfoOf(node);
  return info && !info->GetParents().empty() ? info->GetParents().front() : UloRef<QNxNode>();
}

void QNxBrowserUtil::GetBrowserParents(const UloRef<QNxNode>& node, QNxNodeSet& parents, bool) {
  if (const Info info = QNxBrowserOrder::InfoOf(node)) parents.Add(info->GetParents());
}

void QNxBrowserUtil::GetBrowserChildren(const UloRef<QNxNode>& parent, QNxNodeOutput children) {
  for (const UloRef<QNxNode>& child : QNxBrowserOrder::Children(parent)) {
    // Hidden children are left out here, and with them their subtrees in the recursive walk, yet
    // they still take up positions in the list.
    if (!QNxBrowserOrder::IsHidden(parent, child)) children.Add(child);
  }
}

void QNxBrowserUtil::GetBrowserChildrenRecursively(const UloRef<QNxNode>& parent, QNxNodeSet& children, bool) {
  Nodes direct;
  GetBrowserChildren(parent, direct);
  for (const UloRef<QNxNode>& child : direct) {
    // Add tells whether the child is new. A node below several parents is thus listed once, where
    // it is met first, and its children are not walked again.
    if (children.Add(child)) GetBrowserChildrenRecursively(child, children);
  }
}

UloRef<QNxNode> QNxBrowserUtil::GetTopLevelBrowserParent(const UloRef<QNxNode>& node, const UloRef<QNxNode>& under) {
  const UloRef<QNxNode> end = under ? under : PartOf(node);
  for (UloRef<QNxNode> at = node, parent; at; at = parent) {
    parent = GetBrowserParent(at);
    // The answer is the row directly below the end, not the end itself; this can be the node it
    // started from. A climb that never meets the end gives null.
    if (parent && parent == end) return at;
  }
  return {};
}

void QNxBrowserUtil::GetTopLevelBrowserNodes(const UloRef<QNxFragment>& fragment, QNxNodeOutput nodes) {
  if (fragment) GetBrowserChildren(UloRef<QNxNode>(fragment->GetContainer()), nodes);
}

void QNxBrowserUtil::GetAllBrowserNodesInOrderNoDups(const UloRef<QNxFragment>& fragment, QNxNodes& nodes) {
  QNxNodeSet all;
  if (fragment) GetBrowserChildrenRecursively(UloRef<QNxNode>(fragment->GetContainer()), all);
  // The nodes are appended: what the caller's list held before stays and is not checked for
  // repeats.
  nodes.insert(nodes.end(), all.begin(), all.end());
}

UloRef<QNxStopNode> QNxBrowserUtil::GetStopNode(const UloRef<QNxFragment>& fragment) {
  return UloRef<QNxStopNode>(fragment ? fragment->GetNode(QNxPart::kStopNodeId) : nullptr);
}

bool QNxBrowserUtil::IsAnyNode1AboveAnyNode2(const QNxNodeInput& nodes1, const QNxNodeInput& nodes2) {
  // The first of the one and the last of the other decide.
  if (nodes1.size() == 0 || nodes2.size() == 0) return false;
  // Rows at 3 and 7 against rows at 1 and 5: 3 is above 5, so the answer is true although 7 is
  // above neither. Both ranges must hold something, or the iterators could not be read.
  return IsAbove(*std::min_element(nodes1.begin(), nodes1.end(), IsAbove),
                 *std::max_element(nodes2.begin(), nodes2.end(), IsAbove));
}

bool QNxBrowserUtil::IsAnyNode1BelowAnyNode2(const QNxNodeInput& nodes1, const QNxNodeInput& nodes2) {
  return IsAnyNode1AboveAnyNode2(nodes2, nodes1);
}

bool QNxBrowserUtil::IsBodyNode1EqualToAnyNode2(const UloRef<QNxNode>& body, const QNxNodeInput& nodes) {
  return std::find(nodes.begin(), nodes.end(), body) != nodes.end();
}

bool QNxBrowserUtil::IsAnyNodeAboveStopNode(const QNxNodeInput& nodes) {
  return std::any_of(nodes.begin(), nodes.end(), [](const UloRef<QNxNode>& node) {
    const UloRef<QNxNode> stop = node ? GetStopNode(node->GetFragment()) : nullptr;
    // A taken feature is judged by its own time, not its row. With the stop node at 4096, a
    // feature of time 2048 below one of time 5120 counts as above it, though its row stands
    // further down.
    return stop && (IsTaken(node) ? node->GetChronoId() < stop->GetChronoId() : IsAbove(node, stop));
  });
}

bool QNxBrowserUtil::IsNodeJustAboveStopNode(const UloRef<QNxNode>& node) {
  const UloRef<QNxNode> part = PartOf(node);
  const size_t stop = part ? QNxBrowserOrder::Find(part, GetStopNode(node->GetFragment())) : 0;
  // The check for more than 0 keeps the index from wrapping when the stop node is the first row or
  // there is no part.
  return stop > 0 && QNxBrowserOrder::Children(part)[stop - 1] == node;
}

void QNxBrowserUtil::SortInBrowserOrder(QNxNodeSet& nodes) {
  Nodes sorted = nodes.Nodes();
  // Nodes of which neither is above the other keep the order they had in the set.
  std::stable_sort(sorted.begin(), sorted.end(), IsAbove);
  nodes = QNxNodeSet(sorted);
}

bool QNxBrowserUtil::IsContiguous(const QNxNodeSet& nodes, UloRef<QNxNode>& first, UloRef<QNxNode>& last) {
  QNxNodeSet sorted = nodes;
  SortInBrowserOrder(sorted);
  if (sorted.IsEmpty()) return false;
  // Both ends are set even when the answer turns out false because of a gap; only an empty set
  // leaves them untouched.
  first = sorted.First();
  last = sorted.Nodes().back();
  const UloRef<QNxNode> parent = GetBrowserParent(first);
  const Nodes& siblings = QNxBrowserOrder::Children(parent);
  const size_t start = QNxBrowserOrder::Find(parent, first);
  // The length is tested first, so that the comparison does not read past the siblings: two nodes
  // from position 3 in a list of 4 would need 5. Hidden siblings count as a gap, since this list
  // includes them.
  return start + sorted.Count() <= siblings.size() &&
         std::equal(sorted.begin(), sorted.end(), siblings.begin() + static_cast<std::ptrdiff_t>(start));
}

bool QNxBrowserUtil::DoesBrowserLabelExist(const UloRef<QNxFragment>& fragment, const std::wstring& label) {
  return fragment && fragment->HasLabel(label);
}

void QNxBrowserUtil::SyncBodyChronoId(const UloRef<QNxNode>& feature, const UloRef<QNxBody>& body) {
  // With the feature's id the body sorts at that feature's time, for TopPlace prefers a body's own
  // id.
  if (feature && body) QNxBrowserOrder::SetBodyPlace(body, feature->GetChronoId());
}

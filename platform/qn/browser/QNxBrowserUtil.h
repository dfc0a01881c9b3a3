#pragma once

#include <string>

#include "qn/browser/QNxBrowserNodes.h"
#include "qn/node/QNxFragment.h"

class QNxBody;
class QNxStopNode;

// The order of the nodes as the browser lists them: one list for a part, with the stop node in it, and ordered
// children below any node. A child may stand below several parents. Whatever moves, nests, hides or releases a node
// raises node event 2.
class QNxBrowserUtil {
 public:
  enum EInsertionLocationType { eBefore = 0, eAfter = 1, eLastChild = 2 };  // seen from the anchor
  using Filter = QNxFragment::Filter;
  using Info = UloRef<QNxBrowserInfoAttribute>;

  // Shows a node in the browser, at the top level when the parent is null or the part, and last, before the stop node,
  // when there is no anchor. A node without a label gets one. Raises event 9 for the scene and 2 for the browser.
  static Info MakeBrowserVisible(const UloRef<QNxNode>& node, const UloRef<QNxNode>& parent,
                                 const UloRef<QNxNode>& anchor, EInsertionLocationType location);
  static Info MakeBrowserVisible(const UloRef<QNxNode>& node, const UloRef<QNxNode>& parent, const std::wstring& name,
                                 const UloRef<QNxNode>& anchor, EInsertionLocationType location);
  // Gives a node its place without an event: nested, below the other one; else next after it.
  static Info MakeBrowserInfoAttribute(const UloRef<QNxNode>& node, const UloRef<QNxNode>& other, bool nested, int = 0);

  static UloRef<QNxNode> MakeTopLevelBrowserNode(const UloRef<QNxNode>& node, Filter filter);
  static void MakeBrowserChildren(const UloRef<QNxNode>& parent, const QNxNodeSet& nodes, Filter filter);
  // Makes the node the last child; it leaves its old place.
  static void AppendNestedBrowserChild(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& node, bool = true);
  static void NestBrowserNode(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& node, std::nullptr_t) {
    AppendNestedBrowserChild(parent, node);
  }
  static bool RemoveBrowserChild(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& node);  // null: every parent
  // Keeps the child below the parent, or brings it there from where it was, but does not list it.
  static void HideBrowserChild(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child);

  // Moves the run of top-level nodes next to the anchor. Refuses to put a node above what it depends on.
  static HWxResult DoReorderSurgery(const UloRef<QNxComplexTemplate>& container, const UloRef<QNxNode>& first,
                                    const UloRef<QNxNode>& last, const UloRef<QNxNode>& anchor,
                                    EInsertionLocationType location, bool = true, Filter = nullptr, int = 0);

  static UloRef<QNxNode> GetBrowserParent(const UloRef<QNxNode>& node);  // the first; null at the top level
  static void GetBrowserParents(const UloRef<QNxNode>& node, QNxNodeSet& parents, bool = true);
  static void GetBrowserChildren(const UloRef<QNxNode>& parent, QNxNodeOutput children);
  static void GetBrowserChildrenRecursively(const UloRef<QNxNode>& parent, QNxNodeSet& children, bool = false);
  static UloRef<QNxNode> GetTopLevelBrowserParent(const UloRef<QNxNode>& node, const UloRef<QNxNode>& under = nullptr);
  static void GetTopLevelBrowserNodes(const UloRef<QNxFragment>& fragment, QNxNodeOutput nodes);
  static void GetAllBrowserNodesInOrderNoDups(const UloRef<QNxFragment>& fragment, QNxNodes& nodes);
  static UloRef<QNxStopNode> GetStopNode(const UloRef<QNxFragment>& fragment);

  // Whether one node is strictly above or below another one
  static bool IsAnyNode1AboveAnyNode2(const QNxNodeInput& nodes1, const QNxNodeInput& nodes2);
  static bool IsAnyNode1BelowAnyNode2(const QNxNodeInput& nodes1, const QNxNodeInput& nodes2);
  static bool IsBodyNode1EqualToAnyNode2(const UloRef<QNxNode>& body, const QNxNodeInput& nodes);
  static bool IsAnyNodeAboveStopNode(const QNxNodeInput& nodes);
  static bool IsNodeJustAboveStopNode(const UloRef<QNxNode>& node);
  static void SortInBrowserOrder(QNxNodeSet& nodes);
  // Whether the nodes are one run of neighbours without a gap, from first to last.
  static bool IsContiguous(const QNxNodeSet& nodes, UloRef<QNxNode>& first, UloRef<QNxNode>& last);
  static bool DoesBrowserLabelExist(const UloRef<QNxFragment>& fragment, const std::wstring& label);

  static void SyncBodyChronoId(const UloRef<QNxNode>& feature, const UloRef<QNxBody>& body);
};

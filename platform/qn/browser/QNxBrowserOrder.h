#pragma once

#include <vector>

#include "qn/browser/QNxBrowserNodes.h"

class QNxBody;
class QNxFragment;

// Keeps the lists of the browser and the chrono ids in step. The ids of a part's top level rise; what stands below a
// node keeps the place in time that it had, or comes next after the node. Between two ids there is room for others,
// so that few nodes are ever numbered again.
class QNxBrowserOrder {
 public:
  static constexpr uint32_t kEnd = 0xFFFFFFFF;  // the place of a stop node with nothing below it

  static UloRef<QNxBrowserInfoAttribute> InfoOf(const UloRef<QNxNode>& node);
  static UloRef<QNxBrowserInfoAttribute> MakeInfo(const UloRef<QNxNode>& node);
  static const std::vector<UloRef<QNxNode>>& Children(const UloRef<QNxNode>& parent);
  static size_t Find(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child);  // the count when it is missing
  static size_t FindTime(const UloRef<QNxNode>& part, uint32_t chronoId);  // the first row at this place or later
  // The node before it when the tree is read from the top; null for the first.
  static UloRef<QNxNode> Previous(const UloRef<QNxNode>& node);
  static bool IsHidden(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child);

  static void Insert(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child, size_t at);
  static bool Remove(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child);
  static void Hide(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child);
  // Tells that the node has another place, and all that stands below it with it.
  static void AnnounceMove(const UloRef<QNxNode>& node);

  // Gives the node a place in time: just before the other one, or, with null, after all nodes.
  static void PlaceBefore(const UloRef<QNxNode>& node, const UloRef<QNxNode>& next);
  static void SetBodyPlace(const UloRef<QNxBody>& body, uint32_t chronoId);  // shared with its feature

 private:
  static constexpr uint32_t kGap = 1024;

  static void PlaceTopLevel(const UloRef<QNxNode>& part, size_t at);
  static UloRef<QNxNode> FirstMadeFor(const UloRef<QNxNode>& row, uint32_t after, bool all);
  static void PlaceNested(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child, bool moves);
  static void PlaceChildren(const UloRef<QNxNode>& parent);
  static void SetPlace(const UloRef<QNxNode>& node, uint32_t chronoId);
  static void MakeRoomBefore(QNxFragment& fragment, uint32_t chronoId);
};

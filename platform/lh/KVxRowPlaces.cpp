/*
 * Turns the browser parents of a part node into links between entries, and keeps those links in
 * the order the part gives its nodes. PlacesOf finds the entries that may have a node's entry
 * below them; Above and Follow build on it, and Sibling turns the node's position in the part into
 * a neighbour among the rows. The static methods need no manager: they place an entry below a body
 * by time, in one of several like groups, or among the bodies of a folder.
 */
#include "lh/KVxRowPlaces.h"

#include <algorithm>

#include "lh/KVxEntryManager.h"
#include "lh/LHxContext.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserOrder.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloLinks.h"

UloRef<KVxEntryBase> KVxRowPlaces::Above(const UloRef<QNxNode>& node) {
  const std::vector<Place> places = PlacesOf(node);
  // Of several places the first wins; links to the others come from Follow.
  return places.empty() ? nullptr : places.front().above;
}

UloRef<LHxEntry> KVxRowPlaces::Next(const UloRef<LHxEntry>& above, const UloRef<QNxNode>& node) const {
  return Sibling({UloRef<KVxEntryBase>(above), UloRef<QNxNode>(above->Subject())}, node, true);
}

// The entries of the browser parents; in place of a parent without one, that of the next above.
std::vector<KVxRowPlaces::Place> KVxRowPlaces::PlacesOf(const UloRef<QNxNode>& node) {
  std::vector<Place> places;
  const UloRef<QNxBrowserInfoAttribute> info = QNxBrowserOrder::InfoOf(node);
  if (!info) return places;
  const std::vector<UloRef<QNxNode>> parents = info->GetParents();
  for (UloRef<QNxNode> parent : parents) {
    if (!parent || manager_.PlacesItself(parent) || QNxBrowserOrder::IsHidden(parent, node)) continue;
    UloRef<KVxEntryBase> above(manager_.EntryOf(parent));
    // The climb takes the first parent at each step. The place then names the ancestor that has
    // the entry, not the direct parent, so Sibling looks among that ancestor's children. A climb
    // that reaches the observing part without finding an entry adds no place.
    while (!above && parent && parent != manager_.GetObservingPart()) {
      const UloRef<QNxBrowserInfoAttribute> further = QNxBrowserOrder::InfoOf(parent);
      parent = UloRef<QNxNode>(further && !further->GetParents().empty() ? further->GetParents().front() : nullptr);
      above = UloRef<KVxEntryBase>(parent ? manager_.EntryOf(parent) : nullptr);
    }
    if (above) places.push_back({above, parent});
  }
  return places;
}

void KVxRowPlaces::Follow(const UloRef<KVxEntryBase>& entry, const UloRef<QNxNode>& node) {
  if (entry && entry->KeepsPlace()) return;
  const std::vector<Place> places = PlacesOf(node);
  const LHxEntry::Entries parents = entry ? entry->Parents() : LHxEntry::Entries();
  for (const UloRef<LHxEntry>& parent : parents) {  // who hears of a change may delete any of them
    const UloRef<QNxNode> subject(parent ? parent->Subject() : nullptr);
    if (!subject || manager_.PlacesItself(subject)) continue;
    if (std::none_of(places.begin(), places.end(), [&](const Place& place) { return place.parent == subject; })) {
      parent->RemoveChild(entry);
    }
  }
  for (const Place& place : places) {
    // The removals above send events, and their receivers may have deleted the entry or the one
    // above it.
    if (!entry || !place.above) continue;
    const UloRef<LHxEntry> next = Sibling(place, node, true);
    if (place.above->AlreadyChild(entry)) {
      place.above->MoveChild(entry, Sibling(place, node, false), next);
      continue;
    }
    // A group may list the entry already: its subject is then the entry of this place or the node
    // of this place. A direct link beside it would show the row twice.
    const UloRef<UloIDed> above = place.above, subject = place.parent;
    const bool grouped = std::any_of(entry->Parents().begin(), entry->Parents().end(), [&](const auto& other) {
      return other->Subject() == above || other->Subject() == subject;
    });
    if (!grouped) place.above->AddChild(entry, next);
  }
}

UloRef<LHxEntry> KVxRowPlaces::Sibling(const Place& place, const UloRef<QNxNode>& node, bool next) const {
  const std::vector<UloRef<QNxNode>>& siblings = QNxBrowserOrder::Children(place.parent);
  const size_t own = QNxBrowserOrder::Find(place.parent, node);
  // Without a neighbour the callers fall back on the end of the list, as AddChild does for an
  // empty anchor.
  if (own == siblings.size() || !place.above) return {};
  // Going back from position 0 wraps round to the largest size_t, which fails the test against
  // size(), so one condition ends both directions.
  for (size_t at = next ? own + 1 : own - 1; at < siblings.size(); next ? ++at : --at) {
    const UloRef<KVxEntryBase> sibling(manager_.FindBrowserEntry(siblings[at]));
    if (sibling && !sibling->KeepsPlace() && place.above->AlreadyChild(sibling)) return sibling;
  }
  return {};
}

void KVxRowPlaces::PutBelowBody(const UloRef<LHxEntry>& body, const UloRef<LHxEntry>& entry, uint32_t chronoId) {
  // The children are in order, and most that comes is late.
  UloRef<LHxEntry> anchor;
  const LHxEntry::Entries& children = body->Children({});
  // Children at 10, 20 and 40 and a new entry at 30: 40 becomes the anchor, 20 ends the search,
  // and the entry goes in front of 40. An equal time ends it too, so the newcomer stands behind
  // its equals. Children whose subject is no node are passed over.
  for (auto child = children.rbegin(); child != children.rend(); ++child) {
    const UloRef<QNxNode> node((*child)->Subject());
    if (node && node->GetChronoId() <= chronoId) break;
    if (node) anchor = *child;
  }
  body->AddChild(entry, anchor);
}

void KVxRowPlaces::PutInGroup(const UloRef<LHxEntry>& group, const UloRef<LHxEntry>& entry) {
  // A copy, since RemoveChild shortens the list of parents during the loop.
  const LHxEntry::Entries parents = entry->Parents();
  for (const UloRef<LHxEntry>& parent : parents) {
    const bool isOther = parent && parent != group && parent->Subject() == group->Subject();
    if (isOther) parent->RemoveChild(entry);
  }
  if (!group->AlreadyChild(entry)) group->AddChild(entry);
}

static bool IsBodyAbove(const UloRef<LHxEntry>& a, const UloRef<LHxEntry>& b) {
  const UloRef<QNxBody> body(a->Subject()), other(b->Subject());
  return a != b && body && other && QNxBrowserUtil::IsAnyNode1AboveAnyNode2(body, other);
}

void KVxRowPlaces::SortBodies(const UloRef<LHxEntry>& folder) {
  const LHxEntry::Entries children = folder->Children({});
  const auto isBody = [](const UloRef<LHxEntry>& child) { return !!UloRef<QNxBody>(child->Subject()); };
  if (!std::all_of(children.begin(), children.end(), isBody)) return;
  // By hand: the order of bodies need not be consistent, which the standard algorithms do not survive.
  LHxEntry::Entries sorted;
  for (const UloRef<LHxEntry>& child : children) {
    auto at = sorted.end();
    while (at != sorted.begin() && IsBodyAbove(child, *std::prev(at))) --at;
    sorted.insert(at, child);
  }
  // MoveChild leaves a body that already stands somewhere behind its predecessor. For A B C to
  // become B A C, A goes behind B, and C stays.
  for (size_t i = 1; i < sorted.size(); ++i) folder->MoveChild(sorted[i], sorted[i - 1], nullptr);
}

void KVxRowPlaces::KeepInOrder(const UloRef<LHxEntry>& folder, const UloRef<LHxEntry>& moved) {
  const LHxEntry::Entries& children = folder->Children({});
  const size_t at = UloLastPlaceOf(children, moved);
  if (at == children.size()) return;
  // Upwards is tried first, and downwards only if the entry did not go up. With A at 0 in A B C D,
  // and B and C above A, high ends at 3, and A goes behind children[2], giving B C A D.
  size_t low = at, high = at + 1;
  while (low > 0 && IsBodyAbove(moved, children[low - 1])) --low;
  while (low == at && high < children.size() && IsBodyAbove(children[high], moved)) ++high;
  if (low < at) folder->MoveChild(moved, low > 0 ? children[low - 1] : UloRef<LHxEntry>(), children[low]);
  if (high > at + 1) folder->MoveChild(moved, children[high - 1], nullptr);
}

#include "qn/browser/QNxBrowserOrder.h"

#include <algorithm>
#include <unordered_map>

#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxEvents.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxBrowserInfoAttribute)
ULO_REGISTER(QNxBrowserFolder)
ULO_REGISTER(QNxBodyFolder)
ULO_REGISTER(QNxStopNode)

using Nodes = std::vector<UloRef<QNxNode>>;

// Whether a node is computed from another one, also by way of nodes without a place: a sketch reaches its feature
// through a profile. Features that work on the same bodies are not connected.
static bool IsComputedFrom(const UloRef<QNxNode>& node, const UloRef<QNxNode>& input) {
  const UloRef<QNxFeature> feature(node), maker(input);
  if (feature && maker) {
    const Nodes used(feature->GetUsedBodies().begin(), feature->GetUsedBodies().end());
    for (const UloRef<QNxBody>& body : maker->GetOutputBodies()) {
      if (body && std::ranges::find(used, UloRef<QNxNode>(body)) != used.end()) return true;
    }
  }
  QNxNodeSet reached{input};
  for (size_t i = 0; i < reached.Count(); ++i) {
    const UloRef<QNxNode> at = reached.Nodes()[i];
    for (const UloRef<QNxNode>& user : at->Users()) {
      if (user == node) return true;
      if (user && !user->GetChronoId()) reached.Add(user);
    }
  }
  return false;
}

void QNxBrowserInfoAttribute::AddChild(const UloRef<QNxNode>& child, bool) {
  const UloRef<QNxNode> owner(GetOwner());
  const UloRef<QNxBrowserInfoAttribute> info = QNxBrowserOrder::InfoOf(child);
  if (child && !(info && info->parents_.Contains(owner))) QNxBrowserOrder::Insert(owner, child, children_.size());
}

bool QNxBrowserInfoAttribute::RemoveChild(const UloRef<QNxNode>& child) {
  return QNxBrowserOrder::Remove(UloRef<QNxNode>(GetOwner()), child);
}

void QNxBrowserInfoAttribute::OnDelete() {
  const UloRef<QNxNode> owner(GetOwner());
  while (!parents_.empty()) {
    if (!QNxBrowserOrder::Remove(parents_->back(), owner)) parents_.Erase(parents_.size() - 1);
  }
  while (!children_.empty()) {
    if (!QNxBrowserOrder::Remove(owner, children_->back())) children_.Erase(children_.size() - 1);
  }
  QNxAttribute::OnDelete();
}

UloRef<QNxBrowserInfoAttribute> QNxBrowserOrder::InfoOf(const UloRef<QNxNode>& node) {
  return node ? node->FindAttribute<QNxBrowserInfoAttribute>() : UloRef<QNxBrowserInfoAttribute>();
}

UloRef<QNxBrowserInfoAttribute> QNxBrowserOrder::MakeInfo(const UloRef<QNxNode>& node) {
  UloRef<QNxBrowserInfoAttribute> info = InfoOf(node);
  if (info || !node) return info;
  return UloRef<QNxBrowserInfoAttribute>(
      Ulo::New<QNxBrowserInfoAttribute>(Ulo::SegmentOf(node), UloRef<QNxObject>(node)));
}

const Nodes& QNxBrowserOrder::Children(const UloRef<QNxNode>& parent) {
  static const Nodes none;
  const UloRef<QNxBrowserInfoAttribute> info = InfoOf(parent);
  return info ? info->GetChildren() : none;
}

// Looks a child up by its chrono id at the top level, which is sorted by it; elsewhere there are few.
size_t QNxBrowserOrder::Find(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child) {
  const Nodes& children = Children(parent);
  if (!child) return children.size();
  if (UloRef<QNxPart>(parent)) {
    const size_t at = FindTime(parent, child->GetChronoId());
    if (at < children.size() && children[at] == child) return at;
  }
  return static_cast<size_t>(std::ranges::find(children, child) - children.begin());
}

size_t QNxBrowserOrder::FindTime(const UloRef<QNxNode>& part, uint32_t chronoId) {
  const Nodes& rows = Children(part);
  // A row may be null, for a damaged file may lack some.
  const auto isBefore = [chronoId](const UloRef<QNxNode>& row) { return row && row->GetChronoId() < chronoId; };
  return static_cast<size_t>(std::ranges::partition_point(rows, isBefore) - rows.begin());
}

UloRef<QNxNode> QNxBrowserOrder::Previous(const UloRef<QNxNode>& node) {
  const UloRef<QNxNode> parent = QNxBrowserUtil::GetBrowserParent(node);
  if (!parent) return {};
  const auto ownsLast = [](const UloRef<QNxNode>& above, size_t count) {
    const Nodes& children = Children(above);
    while (count > 0 && QNxBrowserUtil::GetBrowserParent(children[count - 1]) != above) --count;
    return count ? children[count - 1] : UloRef<QNxNode>();
  };
  UloRef<QNxNode> previous = ownsLast(parent, Find(parent, node));
  if (!previous) return UloRef<QNxPart>(parent) ? UloRef<QNxNode>() : parent;
  while (const UloRef<QNxNode> last = ownsLast(previous, Children(previous).size())) previous = last;
  return previous;
}

bool QNxBrowserOrder::IsHidden(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child) {
  const UloRef<QNxBrowserInfoAttribute> info = InfoOf(child);
  return info && info->hidden_.Contains(parent);
}

void QNxBrowserOrder::Insert(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child, size_t at) {
  const UloRef<QNxBrowserInfoAttribute> above = MakeInfo(parent), info = MakeInfo(child);
  if (!above || !info) return;
  at = std::min(at, above->children_.size());
  above->children_.Insert(at, child);
  info->parents_.Append(parent);
  UloRef<QNxPart>(parent) ? PlaceTopLevel(parent, at) : PlaceNested(parent, child, false);
}

bool QNxBrowserOrder::Remove(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child) {
  const UloRef<QNxBrowserInfoAttribute> above = InfoOf(parent), info = InfoOf(child);
  if (!above || !info || !info->parents_.Remove(parent)) return false;
  info->hidden_.Remove(parent);
  above->children_.Erase(Find(parent, child));
  return true;
}

void QNxBrowserOrder::Hide(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child) {
  const UloRef<QNxBrowserInfoAttribute> info = InfoOf(child);
  if (info && info->parents_.Contains(parent) && !info->hidden_.Contains(parent)) info->hidden_.Append(parent);
}

void QNxBrowserOrder::AnnounceMove(const UloRef<QNxNode>& node) {
  QNxNodeSet moved;
  moved.Add(node);
  QNxBrowserUtil::GetBrowserChildrenRecursively(node, moved);
  for (const UloRef<QNxNode>& one : moved) QNxNodeEvent::Raise(one);
}

// Gives a node that moves, and what was computed with it, new chrono ids.
void QNxBrowserOrder::PlaceTopLevel(const UloRef<QNxNode>& part, size_t at) {
  const Nodes& list = Children(part);
  const UloRef<QNxNode> node = list[at], next = at + 1 < list.size() ? list[at + 1] : UloRef<QNxNode>();
  if (!next && UloRef<QNxStopNode>(node)) return SetPlace(node, kEnd);
  const uint32_t end = next ? next->GetChronoId() : kEnd;
  const uint32_t start = at ? list[at - 1]->GetChronoId() : 0;
  if (start < node->GetChronoId() && node->GetChronoId() < end) return;
  const bool goesBeforeAll = UloRef<QNxStopNode>(node) || UloRef<QNxClientFeature>(next);
  PlaceBefore(node, next ? FirstMadeFor(next, start, goesBeforeAll) : next);
  if (start == kEnd) PlaceBefore(list[at - 1], node);  // the stop node had nothing below it so far
  PlaceChildren(node);
}

void QNxBrowserOrder::PlaceChildren(const UloRef<QNxNode>& parent) {
  for (const UloRef<QNxNode>& child : Children(parent)) {
    if (child && !UloRef<QNxBody>(child) && InfoOf(child)->GetParents().front() == parent)
      PlaceNested(parent, child, true);
  }
}

// Finds the first node that belongs to a row: whatever comes in front of the row also comes in front of what it stands
// for. The end of the part stands above all that only serves the row below it, and nothing parts the elements of a
// client feature.
UloRef<QNxNode> QNxBrowserOrder::FirstMadeFor(const UloRef<QNxNode>& row, uint32_t after, bool all) {
  const auto& order = row->GetFragment()->order_;
  auto at = order->find(row->GetChronoId()), first = at;
  while (at != order.begin() && std::prev(at)->first > after) {
    const UloRef<QNxNode> node = (--at)->second, top = QNxBrowserUtil::GetTopLevelBrowserParent(node);
    if (!top || top->GetChronoId() < row->GetChronoId()) break;
    if (all || IsHidden(row, node)) first = at;
  }
  return first == order.end() ? row : first->second;
}

// Places a child: one from which the parent is computed comes before it, anything else between it and the next node of
// the top level.
void QNxBrowserOrder::PlaceNested(const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child, bool moves) {
  if (UloRef<QNxBody>(child) || !parent->GetChronoId()) return;
  const UloRef<QNxNode> top = QNxBrowserUtil::GetTopLevelBrowserParent(parent),
                        part(parent->GetFragment()->GetContainer());
  const Nodes& list = Children(part);
  const size_t next = Find(part, top ? top : parent) + 1;
  if (IsComputedFrom(parent, child)) {
    // A child that is not listed has its parent's row for its own, and goes where that goes. So do the elements of a
    // client feature that moves.
    const bool goesAlong = IsHidden(parent, child) || (moves && UloRef<QNxClientFeature>(parent));
    const uint32_t start = goesAlong && next > 1 && next <= list.size() ? list[next - 2]->GetChronoId() : 0;
    if (start < child->GetChronoId() && child->GetChronoId() < parent->GetChronoId()) return;
    PlaceBefore(child, parent);
  } else {
    const uint32_t end = next < list.size() ? list[next]->GetChronoId() : kEnd;
    if (parent->GetChronoId() < child->GetChronoId() && child->GetChronoId() < end) return;
    PlaceBefore(child, next < list.size() ? list[next] : UloRef<QNxNode>());
  }
  PlaceChildren(child);
}

void QNxBrowserOrder::SetPlace(const UloRef<QNxNode>& node, uint32_t chronoId) {
  auto& order = node->GetFragment()->order_;
  const auto old = order->find(node->GetChronoId());
  if (old != order.end() && old->second == node) order.Drop(node->GetChronoId());
  // The feature is undone, for its steps are found by its place. One that stood past the end of the part may be due
  // now.
  if (const UloRef<QNxFeature> feature(node); feature && (feature->IsEdited() || !feature->GetUsedBodies().empty())) {
    feature->Undo();
    feature->MarkEdited(true);
  }
  node->chronoId_ = chronoId;
  order.Put(chronoId, node);
}

void QNxBrowserOrder::SetBodyPlace(const UloRef<QNxBody>& body, uint32_t chronoId) {
  UloRef<QNxNode>(body)->chronoId_ = chronoId;
}

void QNxBrowserOrder::PlaceBefore(const UloRef<QNxNode>& node, const UloRef<QNxNode>& next) {
  const UloRef<QNxFragment> fragment = node->GetFragment();
  if (!fragment) return;
  for (;;) {
    const uint32_t end = next ? next->GetChronoId() : kEnd;
    auto last = fragment->order_->lower_bound(end);
    const uint32_t start = last == fragment->order_.begin() ? 0 : std::prev(last)->first;
    if (end - start > 1) return SetPlace(node, start + std::min(kGap, (end - start) / 2));
    MakeRoomBefore(*fragment, end);
  }
}

// Spreads out as many neighbours as it takes. Their order stays, so that only bodies have to know, which share the
// place of the row that comes first below them: a feature, or what has taken features below itself.
void QNxBrowserOrder::MakeRoomBefore(QNxFragment& fragment, uint32_t chronoId) {
  auto& order = fragment.order_;
  auto first = order->lower_bound(chronoId), last = first;
  for (uint32_t count = 0, step = 0; step < kGap / 64;) {
    for (uint32_t i = 0; i <= count && first != order.begin(); ++i) --first;
    for (uint32_t i = 0; i <= count && last != order.end() && last->first != kEnd; ++i) ++last;
    count = static_cast<uint32_t>(std::distance(first, last));
    const uint32_t low = first == order.begin() ? 0 : std::prev(first)->first;
    const uint32_t high = last == order.end() ? kEnd : last->first;
    step = std::min(kGap, (high - low) / (count + 1));
    if (step < kGap / 64) continue;
    const Nodes run = [&] {
      Nodes nodes;
      for (auto at = first; at != last; ++at) nodes.push_back(at->second);
      return nodes;
    }();
    for (const UloRef<QNxNode>& node : run) order.Drop(node->GetChronoId());
    std::unordered_map<uint32_t, uint32_t> moved;
    for (uint32_t i = 0; i < count; ++i) {
      const uint32_t now = low + (i + 1) * step;
      moved.emplace(run[i]->GetChronoId(), now);
      run[i]->chronoId_ = now;
      order.Put(now, run[i]);
    }
    for (const UloRef<QNxBody>& body : fragment.bodies_) {
      const auto place = body ? moved.find(body->GetChronoId()) : moved.end();
      if (place != moved.end()) SetBodyPlace(body, place->second);
    }
    return;
  }
}

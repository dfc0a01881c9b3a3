#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserOrder.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloNotifier.h"

using Nodes = QNxNodes;

namespace {
constexpr HWxSource Fail{"qn\\QNxReorder"};
constexpr uint32_t E_NotTopLevel = 0xE00D0020, E_AboveInputs = 0xE00D0021;

// The nodes from which a node is computed, with the features that made the bodies it works on
Nodes InputsOf(const UloRef<QNxNode>& node) {
  Nodes inputs = node->Inputs();
  if (const UloRef<QNxFeature> feature(node); feature) {
    for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) {
      if (body && !body->GetChangers().empty()) inputs.push_back(body->GetChangers().front());
    }
  }
  return inputs;
}

// Adds all nodes below one, also those that are not listed: a collector may stand for one.
void AddAllBelow(const UloRef<QNxNode>& node, QNxNodeSet& below) {
  for (const UloRef<QNxNode>& child : QNxBrowserOrder::Children(node)) {
    if (child && below.Add(child)) AddAllBelow(child, below);
  }
}

// Whether one of the nodes, or what stands below it, is computed from one of the others. Nothing that stands before
// these can be, which ends the search.
bool AnyDependsOn(const Nodes& nodes, const QNxNodeSet& others, uint32_t earliest) {
  QNxNodeSet seen(nodes);
  for (const UloRef<QNxNode>& node : nodes) AddAllBelow(node, seen);
  const QNxNodeSet moved = seen;
  for (size_t i = 0; i < seen.Count(); ++i) {
    const UloRef<QNxNode> node = seen.Nodes()[i];
    if (!node || UloRef<QNxBody>(node)) continue;
    for (const UloRef<QNxNode>& input : InputsOf(node)) {
      if (!input || moved.Contains(input)) continue;
      const UloRef<QNxNode> top = QNxBrowserUtil::GetTopLevelBrowserParent(input);
      if (others.Contains(top)) return true;
      if (!input->GetChronoId() || input->GetChronoId() >= earliest) seen.Add(input);
    }
  }
  return false;
}

// Updates what has passed the end of the part. A feature that a later one has taken below itself does its step at its
// own time, which need not be past the end.
void PassStopNode(const UloRef<QNxNode>& part, const Nodes& passed, bool below) {
  const uint32_t end = QNxBrowserUtil::GetStopNode(part->GetFragment())->GetChronoId();
  QNxNodeSet nodes(passed);
  for (const UloRef<QNxNode>& node : passed) AddAllBelow(node, nodes);
  for (size_t i = nodes.Count(); i-- > 0;) {
    const UloRef<QNxNode> node = nodes.Nodes()[i];
    if (UloRef<QNxBody>(node) || (below && node->GetChronoId() < end)) continue;
    node->MarkEdited(!below);
    if (!below) continue;
    node->SetFlag(QNxObject::kBehind);
    if (const UloRef<QNxFeature> feature(node); feature) feature->Undo();
  }
  UloNotifier::NotifyOf(QNxNodeEvent(part, nullptr, 0, nodes.Nodes(), QNx::kStopNodePassed, true), UloNotifier::kPost);
}
}  // namespace

HWxResult QNxBrowserUtil::DoReorderSurgery(const UloRef<QNxComplexTemplate>& container, const UloRef<QNxNode>& first,
                                           const UloRef<QNxNode>& last, const UloRef<QNxNode>& anchor,
                                           EInsertionLocationType location, bool, Filter, int) {
  const UloRef<QNxNode> part(container);
  const Nodes& list = QNxBrowserOrder::Children(part);
  const UloRef<QNxNode> beside = GetTopLevelBrowserParent(anchor);
  const size_t from = QNxBrowserOrder::Find(part, first), to = QNxBrowserOrder::Find(part, last) + 1;
  size_t at = QNxBrowserOrder::Find(part, beside);
  if (from >= to || to > list.size() || at == list.size()) return Fail(E_NotTopLevel, 78);
  at += location != eBefore;
  if (from <= at && at <= to) return {};

  const auto cut = [&list](size_t begin, size_t end) {
    return Nodes(list.begin() + static_cast<std::ptrdiff_t>(begin), list.begin() + static_cast<std::ptrdiff_t>(end));
  };
  const bool up = at < from;
  const Nodes run = cut(from, to), passed = up ? cut(at, from) : cut(to, at);
  const uint32_t earliest = (up ? passed : run).front()->GetChronoId();
  if (AnyDependsOn(up ? run : passed, QNxNodeSet(up ? passed : run), earliest)) return Fail(E_AboveInputs, 88);

  // Of the two neighbouring runs one goes over to the other side: the shorter way for a single stop node, too.
  const UloRef<QNxNode> next = at < list.size() ? list[at] : UloRef<QNxNode>();
  const UloRef<QNxStopNode> stop = GetStopNode(part->GetFragment());
  const bool stopMoves = std::find(run.begin(), run.end(), UloRef<QNxNode>(stop)) != run.end();
  const bool stopPassed = std::find(passed.begin(), passed.end(), UloRef<QNxNode>(stop)) != passed.end();
  for (const UloRef<QNxNode>& node : run) QNxBrowserOrder::Remove(part, node);
  for (const UloRef<QNxNode>& node : run) {
    QNxBrowserOrder::Insert(part, node, next ? QNxBrowserOrder::Find(part, next) : list.size());
    QNxBrowserOrder::AnnounceMove(node);  // rows find their places by their neighbours, which must stand in theirs
  }
  if (stopMoves) PassStopNode(part, passed, up);
  if (stopPassed) PassStopNode(part, run, !up);
  return {};
}

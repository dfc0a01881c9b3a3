/*
 * Sets up a part in its fragment and answers what it consists of. Features and sketches come from
 * a walk through the browser tree below the part, bodies from the fragment's list or by node id.
 * The modeler's bodies are asked of those bodies on each call, so a Rollback shows in the answers
 * while it lasts.
 */
#include "qn/part/QNxPart.h"

#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserOrder.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"
#include "zo/entities/Entities.h"
#include "zo/handles/BodyRecord.h"
#include "zo/handles/UloKernelEntityContainer.h"

ULO_REGISTER(QNxPart)

QNxPart::QNxPart(std::wstring name, UloSegment* brepSegment, const ZOxBODY& body, bool, bool)
    : QNxComponent(std::move(name)), bodies_(brepSegment ? brepSegment->GetRoot(0) : nullptr) {
  const UloRef<QNxNode> self(this);
  QNxBrowserOrder::MakeInfo(self);
  // The stop node must be made first and the body next: their ids have to be kStopNodeId, 1, and
  // kStoredSolidId, 2.
  const UloRef<QNxStopNode> stop = QNx::Make<QNxStopNode>(GetFragment());
  QNxBrowserOrder::Insert(self, stop, 0);
  QNx::Make<QNxBody>(GetFragment(), body, OWx::eSolid, true, true, false);
  // The flat pattern has the faces of the folded part, and what is made on it is named after its nodes: they must not
  // be numbered like those that made these faces.
  constexpr uint32_t kFirstOnFlat = 1u << 28;
  // Comes after those two nodes, so that a flat part has them at 1 and 2 as well and only later
  // ones count from 268435456. The segment already has a root 0 when the folded part is in it.
  if (Segment()->GetRoot(0)) GetFragment()->nextNodeId_ = kFirstOnFlat;
}

UloSegment* QNxPart::GetBrepSegment() const {
  // A part made without a segment for its bodies, or with one that has no root 0, falls back to
  // its own segment.
  return bodies_.Get().IsNull() ? Ulo::SegmentOf(this) : Ulo::SegmentOf(bodies_.Get());
}

namespace {
// Collects nodes of a class in browser order. Below a node comes what stands there, each once: under the first of its
// parents.
template <class T>
void Collect(const UloRef<QNxNode>& parent, std::vector<UloRef<T>>& found) {
  for (const UloRef<QNxNode>& node : QNxBrowserOrder::Children(parent)) {
    if (!node || QNxBrowserUtil::GetBrowserParent(node) != parent) continue;
    if (const UloRef<T> one(node); one) found.push_back(one);
    // Goes on below each node whether or not it is a T itself, so a sketch under a feature is
    // found; a parent comes before its children.
    Collect(node, found);
  }
}
}  // namespace

std::vector<UloRef<QNxFeature>> QNxPart::GetAllFeatures() const {
  std::vector<UloRef<QNxFeature>> features;
  Collect(UloRef<QNxNode>(this), features);
  return features;
}

void QNxPart::GetAllSketches(std::vector<UloRef<QNxSketch>>& sketches, bool, bool, bool) const {
  Collect(UloRef<QNxNode>(this), sketches);
}

std::vector<UloRef<QNxBody>> QNxPart::GetBodies() const { return GetFragment()->Bodies(); }

std::vector<UloRef<QNxBody>> QNxPart::GetSolidBodies() const {
  std::vector<UloRef<QNxBody>> solid = GetBodies();
  std::erase_if(solid, [](const UloRef<QNxBody>& body) { return body->GetType() != OWx::eSolid; });
  return solid;
}

UloRef<QNxBody> QNxPart::GetStoredSolidBody() const { return GetBody(kStoredSolidId); }

void QNxPart::GetModelerBodies(std::vector<ZOxBODY>& bodies) const {
  for (const UloRef<QNxBody>& body : GetBodies()) {
    // One body can give several modeler bodies here, whereas GetSolidModelerBodies takes at most
    // one from each.
    for (const ZOxBODY& one : body->GetModelerBodies()) {
      if (one) bodies.push_back(one);
    }
  }
}

void QNxPart::GetSolidModelerBodies(std::vector<ZOxBODY>& bodies) const {
  for (const UloRef<QNxBody>& body : GetSolidBodies()) {
    if (const ZOxBODY one = body->GetModelerBody()) bodies.push_back(one);
  }
}

ZOxBODY QNxPart::GetModelerBody() const {
  for (const UloRef<QNxBody>& body : GetBodies()) {
    if (const ZOxBODY one = body->GetModelerBody()) return one;
  }
  return {};
}

// The node id found on the entity leads to its body; an id that belongs to a node of another class
// gives null.
UloRef<QNxBody> QNxPart::GetBody(const ZOxENTITY& entity) const { return GetBody(zox::find_node_id(entity)); }

UloRef<QNxBody> QNxPart::GetBody(uint32_t id) const { return UloRef<QNxBody>(GetFragment()->GetNode(id)); }

UloRef<QNxBrowserInfoAttribute> QNxPart::MakeBrowserVisible(const UloRef<QNxNode>& node, const UloRef<QNxNode>& parent,
                                                            const UloRef<QNxNode>& anchor,
                                                            QNxBrowserUtil::EInsertionLocationType location) {
  return QNxBrowserUtil::MakeBrowserVisible(node, parent, anchor, location);
}

UloRef<QNxStopNode> QNxPart::GetStopNode() const { return QNxBrowserUtil::GetStopNode(GetFragment()); }

UloRef<QNxDeselTable> QNxPart::GetFamilyTable() const {
  for (const UloRef<QNxDeselTableNode>& node : GetFragment()->FamilyTables()) {
    // Nodes with another row index are passed over, and the first one with kTable decides.
    if (node && node->GetRowIndex() == QNxDeselTableNode::kTable) return node->Table();
  }
  return {};
}

bool QNxPart::IsTruncated(const UloRef<QNxNode>& node) const {
  const UloRef<QNxNode> stop = GetStopNode();
  // Null and the stop node itself never count as truncated.
  return node && node != stop && !QNxBrowserUtil::IsAnyNodeAboveStopNode(node);
}

HWxResult QNxPart::Rollback(const UloRef<QNxNode>& node, bool before) {
  // Only sets the place in the fragment, which EndRollback clears by rolling to null; the result
  // is a default one whatever the node.
  GetFragment()->Roll(node, before);
  return {};
}

/*
 * Looks up the bodies of a part in three places: the container of kernel entities, a second
 * container for the flat pattern in the same database, and the scene nodes that show the part.
 * Container lookups go through one filter that skips empty bodies, and differ only in the test
 * they pass. Whether a body counts as solid is decided first by its topology and then by the ids
 * from the body manager or the scene. List results are appended, so a caller's earlier entries
 * stay.
 */
#include "Interfaces/KVxIFxBody.h"

#include <algorithm>
#include <set>

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxNameUtil.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/part/QNxIFxPart.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloDatabase.h"
#include "yl/feature/RollUtil.h"
#include "zo/entities/Bodies.h"
#include "zo/handles/UloKernelEntityContainer.h"

namespace {

// The segment is looked up by name in the database that holds `bodies`; null if there is no such
// database.
UloSegment* SegmentBeside(const UloRefBase& bodies, const wchar_t* name) {
  UloDatabase* database = Ulo::DatabaseOf(bodies);
  return database ? database->LoadSegment(name) : nullptr;
}

// The bodies that pass a test, without the empty ones.
template <class Test>
IFxBody::Bodies BodiesIn(const UloRef<UloKernelEntityContainer>& bodies, Test test) {
  IFxBody::Bodies found;
  for (const auto& wrapper : bodies ? bodies->GetWrappers() : UloKernelEntityContainer::Wrappers()) {
    const ZOxBODY body(wrapper ? wrapper->GetEntity() : ZOxENTITY());
    if (body && test(*wrapper, body)) found.push_back(body);
  }
  return found;
}
// The id belongs to the wrapper, not to the kernel body, which is why tests get both. The lambda
// copies `id` and so may outlive this call.
auto HasId(uint32_t id) {
  return [id](const UloKernelEntityWrapper& wrapper, const ZOxBODY&) { return wrapper.BodyId() == id; };
}
ZOxBODY FirstOf(const IFxBody::Bodies& bodies) { return bodies.empty() ? ZOxBODY() : bodies.front(); }
void Append(const IFxBody::Bodies& found, IFxBody::Bodies& bodies) {
  bodies.insert(bodies.end(), found.begin(), found.end());
}

// A body of the flat pattern that was never hidden has no mark.
bool IsVisible(const ZOxBODY& body) {
  const zox::MarkValue* visibility = zox::get_mark(body, zox::Mark::FlatPatternVisibility);
  return !visibility || visibility->numbers[0] != 0;
}

// `Body` chooses which nodes count. A multi-body that is also a `Body` adds all its wrappers,
// another one adds its single wrapper if it has one. A node that converts to no part adds nothing.
template <class Body>
void AppendWrappers(const UloRef<QNxNode>& node, IFxBody::Wrappers& wrappers) {
  const UloRef<QNxPart> part(node);
  for (const UloRef<QNxNode>& one : part ? part->GetFragment()->GetNodes() : QNxNodes()) {
    const UloRef<QNxMultiBody> composite(one);
    const UloRef<Body> body(one);
    if (!body) continue;
    if (composite) {
      wrappers.insert(wrappers.end(), composite->GetWrappers().begin(), composite->GetWrappers().end());
    } else if (body->GetWrapper()) {
      wrappers.push_back(body->GetWrapper());
    }
  }
}

}  // namespace

UloRef<UloKernelEntityWrapper> KVxIFxBody::GetEntityWrapper(uint32_t body) {
  return bodies_ ? bodies_->FindWrapper(body) : nullptr;
}
ZOxBODY KVxIFxBody::GetCurrentBody(uint32_t body) { return FirstOf(BodiesIn(bodies_, HasId(body))); }
ZOxBODY KVxIFxBody::GetCurrentSolidBody() {
  const ZOxBODY body = GetCurrentBody(QNxPart::kStoredSolidId);
  // Null must be tested before the topology is asked. A body that isn't closed still passes if its
  // id is among the solid ids, as after a face was deleted; otherwise the result is empty.
  if (!body || body.Topology()->IsSolid()) return body;
  Ids solids;
  GetSolidBodyIds(solids);
  return std::ranges::find(solids, uint32_t{QNxPart::kStoredSolidId}) == solids.end() ? ZOxBODY() : body;
}
void KVxIFxBody::GetCurrentBodies(Bodies& bodies) {
  Append(BodiesIn(bodies_, [](const auto&, const ZOxBODY&) { return true; }), bodies);
}
// A part whose solids all lost a face still has them.
void KVxIFxBody::GetSolidBodies(Bodies& bodies) {
  const Bodies solids = BodiesIn(bodies_, [](const auto&, const ZOxBODY& body) { return body.Topology()->IsSolid(); });
  Append(solids, bodies);
  // The ids are a fallback for the whole part, not for single bodies: with one closed and one open
  // solid, only the closed one is returned.
  if (!solids.empty()) return;
  Ids ids;
  GetSolidBodyIds(ids);
  for (const uint32_t id : ids) Append(BodiesIn(bodies_, HasId(id)), bodies);
}
void KVxIFxBody::GetRolledPartBodies(const UloRef<QNxPart>& rolledPart, BodiesById& bodies) {
  if (rolledPart && IsLoaded()) RollUtil::GetKernelBodyFromRolledPart(rolledPart, bodies);
}
UloSegment* KVxIFxBody::GetBodySegment() {
  // Without a segment of the container, the document is found through the database this interface
  // object itself lives in, not through `bodies_`.
  if (UloSegment* segment = Ulo::SegmentOf(bodies_)) return segment;
  KVxPartDoc* document = KVxPartDoc::Of(Ulo::DatabaseOf(static_cast<const void*>(this)));
  return document ? document->GetBREPSegment() : nullptr;
}

UloSegment* KVxIFxBody::GetFlatPatternBrepSegment() { return SegmentBeside(bodies_, L"DyBrepSegment"); }
UloSegment* KVxIFxBody::GetFlatPatternGraphicsSegment() { return SegmentBeside(bodies_, L"DyGraphicsSegment"); }

UloRef<UloKernelEntityContainer> KVxIFxBody::GetFlatPatternContainer() {
  UloSegment* segment = GetFlatPatternBrepSegment();
  // The container is the root object at index 0 of the segment. Null is a valid result, since the
  // body filter treats a null container as one without bodies.
  return segment ? UloRef<UloKernelEntityContainer>(segment->GetRoot(0)) : nullptr;
}
ZOxBODY KVxIFxBody::GetFlatPatternBody(uint32_t body, bool onlyVisible) {
  const Bodies found = BodiesIn(GetFlatPatternContainer(), HasId(body));
  // Several wrappers may carry the same id. With `onlyVisible` a hidden first match is passed over
  // for a later visible one; without it the first match wins.
  const auto first = std::ranges::find_if(found, [&](const ZOxBODY& one) { return !onlyVisible || IsVisible(one); });
  return first == found.end() ? ZOxBODY() : *first;
}
ZOxBODY KVxIFxBody::GetFlatPatternSolidBody() {
  return FirstOf(
      BodiesIn(GetFlatPatternContainer(), [](const auto&, const ZOxBODY& body) { return body.Topology()->IsSolid(); }));
}
void KVxIFxBody::GetFlatPatternBodies(Bodies& bodies) {
  Append(BodiesIn(GetFlatPatternContainer(), [](const auto&, const ZOxBODY& body) { return IsVisible(body); }), bodies);
}

// Goes from the interface set to the part, folded or flat, and from there through the scene tag
// map to its node. Callers must expect null, as when the set has no IFxPart.
UloRef<KVxPartNode> KVxIFxBody::PartNode(bool flatPattern) {
  auto* parts = InterfaceSet()->Find<IFxPart>(HWxGuidForIFxPart());
  if (!parts) return {};
  return TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(flatPattern ? parts->GetFlatPatternPart()
                                                                          : parts->GetPart());
}

// The solids that the body manager knows; else those that are shown.
void KVxIFxBody::GetSolidBodyIds(Ids& bodies) {
  const XTxBodyManager* manager = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(bodies_), true);
  if (manager && !manager->IsEmptyBodyManager()) {
    manager->GetCurrentSolidBodies(bodies);
    // A manager that is not empty but reports no solids still yields the stored solid's id, so the
    // list is never empty after this branch.
    if (bodies.empty()) bodies.push_back(QNxPart::kStoredSolidId);
    return;
  }
  const UloRef<KVxPartNode> node = PartNode(false);
  if (!node) return;
  std::vector<UloRef<KVxBodyNode>> shown;
  node->GetSolidBodyNodes(shown);
  // The set drops duplicates and sorts: nodes with the ids 7, 2 and 7 add 2 and 7. The order of
  // the nodes is lost.
  std::set<uint32_t> ids;
  for (const UloRef<KVxBodyNode>& body : shown) {
    ids.insert(body->GetNodeId());
    // The first node of this type ends the collection, after its own id has been taken.
    if (UloRef<DYxBodyNode>(body)) break;
  }
  bodies.insert(bodies.end(), ids.begin(), ids.end());
}

void KVxIFxBody::GetBodyNodeIds(Ids& bodies) {
  const UloRef<KVxPartNode> node = PartNode(false);
  if (!node) return;
  for (const UloRef<KVxBodyNode>& body : node->GetBodyNodes()) {
    // One node here can stand for several ids, so all of them are taken; the flat pattern version
    // takes one id per node.
    const Ids ids = body->GetNodeIds();
    bodies.insert(bodies.end(), ids.begin(), ids.end());
  }
}
void KVxIFxBody::GetFlatPatternBodyNodeIds(Ids& bodies) {
  const UloRef<KVxPartNode> node = PartNode(true);
  if (!node) return;
  for (const UloRef<KVxBodyNode>& body : node->GetBodyNodes()) bodies.push_back(body->GetNodeId());
}
uint32_t KVxIFxBody::GetFlatPatternFirstBodyNodeId() {
  std::vector<UloRef<KVxBodyNode>> solids;
  if (const UloRef<KVxPartNode> node = PartNode(true)) node->GetSolidBodyNodes(solids);
  // 0 means that there is no solid node, as it means no node in FindBodyNodeId.
  return solids.empty() ? 0 : solids.front()->GetNodeId();
}
uint32_t KVxIFxBody::FindBodyNodeId(uint32_t body, bool flatPattern) {
  const UloRef<KVxPartNode> node = PartNode(flatPattern);
  const UloRef<KVxBodyNode> shown = node ? node->GetBodyNode(body) : nullptr;
  return shown ? shown->GetNodeId() : 0;
}
void KVxIFxBody::SyncBodyNode(const UloRef<QNxBody>& body) {
  // The scene is searched only once the container is loaded and `body` is set. A body without a
  // node is left alone, as no node is made here.
  const auto shown = IsLoaded() && body ? TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body) : nullptr;
  if (!shown) return;
  shown->SetUse(body->GetUse());
  shown->SetType(body->GetType());
}

// `representation` is read and written: a null GUID is replaced by that of the active
// representation, while a null pointer only selects the active one. `body` may be null, which asks
// for the solid of the flat pattern but gives an empty body for the part itself. An id of 0 gives
// an empty body in both cases.
ZOxBODY KVxIFxBody::GetBodyForRepresentation(HWxGUID* representation, const uint32_t* body) {
  KVxPartDoc* document = KVxPartDoc::Of(bodies_);
  const UloRef<KVxPartRepresentationMgr> manager = document ? document->GetRepresentationManager() : nullptr;
  UloRef<KVxPartRepresentation> shown;
  if (manager && representation && !representation->IsNull()) {
    shown = manager->GetRepresentation(*representation);
  } else if (manager) {
    shown = manager->GetActiveRepresentation();
    if (representation) *representation = manager->GetActiveRepresentationGUID();
  }
  // If no representation was found, for instance without a document, the lookup falls through to
  // the current bodies.
  if (shown && shown->GetRepresentationType() != KVxPartRepresentation::E_Part) {
    if (!body) return GetFlatPatternSolidBody();
    return *body ? GetFlatPatternBody(*body, false) : ZOxBODY();
  }
  return body && *body ? GetCurrentBody(*body) : ZOxBODY();
}

bool KVxIFxBody::IsBodyEmpty(const ZOxBODY& body, bool acceptOpenSolid) {
  // The order of the tests matters: each one makes sure that the next may look further, down to
  // the front lump. Only that first lump is checked for shells.
  const zox::TopologyPtr& shape = body.Topology();
  return !shape || shape->Lumps().empty() || shape->Lumps().front().shells.count == 0 ||
         (acceptOpenSolid && XTxNameUtil::IsDeleteFaceOpenSolid(body));
}

void KVxIFxBody::GetPartBodyWrappers(const UloRef<QNxNode>& part, Wrappers& wrappers) {
  AppendWrappers<QNxBody>(part, wrappers);
}
void KVxIFxBody::GetTSplineInputBodyWrappers(const UloRef<QNxNode>& part, Wrappers& wrappers) {
  AppendWrappers<QNxTSplineInputBody>(part, wrappers);
}

#include "Interfaces/KVxIFxBody.h"

#include <set>

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/part/QNxIFxPart.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloDatabase.h"
#include "zo/UloKernelEntityContainer.h"

namespace {

UloSegment* SegmentBeside(const UloRefBase& bodies, const wchar_t* name) {
  UloDatabase* database = Ulo::DatabaseOf(bodies);
  return database ? database->LoadSegment(name) : nullptr;
}

ZOxBODY BodyIn(const UloRef<UloKernelEntityContainer>& bodies, uint32_t id) {
  const UloRef<UloKernelEntityWrapper> wrapper = bodies ? bodies->FindWrapper(id) : nullptr;
  return wrapper ? ZOxBODY(wrapper->GetEntity()) : ZOxBODY();
}

}  // namespace

ZOxBODY KVxIFxBody::GetCurrentBody(uint32_t body) { return BodyIn(bodies_, body); }

UloSegment* KVxIFxBody::GetFlatPatternBrepSegment() { return SegmentBeside(bodies_, L"DyBrepSegment"); }
UloSegment* KVxIFxBody::GetFlatPatternGraphicsSegment() { return SegmentBeside(bodies_, L"DyGraphicsSegment"); }

UloRef<UloKernelEntityContainer> KVxIFxBody::GetFlatPatternContainer() {
  UloSegment* segment = GetFlatPatternBrepSegment();
  return segment ? UloRef<UloKernelEntityContainer>(segment->GetRoot(0)) : nullptr;
}
ZOxBODY KVxIFxBody::GetFlatPatternBody(uint32_t body) { return BodyIn(GetFlatPatternContainer(), body); }
ZOxBODY KVxIFxBody::GetFlatPatternSolidBody() {
  const UloRef<UloKernelEntityContainer> bodies = GetFlatPatternContainer();
  if (!bodies) return {};
  const UloKernelEntityContainer::Wrappers solid = bodies->GetSolidWrappers();
  return solid.empty() ? ZOxBODY() : ZOxBODY(solid.front()->GetEntity());
}

// As far as the body manager knows them; else those that are shown.
void KVxIFxBody::GetSolidBodyIds(std::vector<uint32_t>& bodies) {
  const XTxBodyManager* manager = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(bodies_), true);
  if (manager && !manager->IsEmptyBodyManager()) {
    manager->GetCurrentSolidBodies(bodies);
    if (bodies.empty()) bodies.push_back(QNxPart::kStoredSolidId);
    return;
  }
  auto* part = InterfaceSet()->Find<IFxPart>(HWxGuidForIFxPart());
  const UloRef<KVxPartNode> node =
      part ? TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part->GetPart()) : nullptr;
  if (!node) return;
  std::vector<UloRef<KVxBodyNode>> shown;
  node->GetSolidBodyNodes(shown);
  std::set<uint32_t> ids;
  for (const UloRef<KVxBodyNode>& body : shown) {
    ids.insert(body->GetNodeId());
    if (UloRef<DYxBodyNode>(body)) break;
  }
  bodies.insert(bodies.end(), ids.begin(), ids.end());
}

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
  if (shown && shown->GetRepresentationType() != KVxPartRepresentation::E_Part) {
    if (!body) return GetFlatPatternSolidBody();
    return *body ? GetFlatPatternBody(*body) : ZOxBODY();
  }
  return body && *body ? GetCurrentBody(*body) : ZOxBODY();
}

bool KVxIFxBody::IsBodyEmpty(const ZOxBODY& body, bool acceptOpenSolid) {
  const zox::TopologyPtr& shape = body.Topology();
  return !shape || shape->Lumps().empty() || shape->Lumps().front().shells.count == 0 ||
         (acceptOpenSolid && !shape->IsSolid());
}

#include "Request/Promote/PromoteSources.h"

#include <algorithm>

#include "Request/Delete/DeleteRequest.h"
#include "Request/Promote/BaseBodies.h"
#include "Request/Promote/CollectorColors.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/xt/XTxFFColorUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxEntityCopy.h"
#include "qn/part/QNxFormInWork.h"
#include "zo/cut/Pieces.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"

namespace {
constexpr HWxSource Fail{"Request/PromoteRequest"};
constexpr std::uint32_t kFaceGone = 0xE00D0150, kFailed = 0xE04B633C;

using Sources = std::vector<PromoteSource>;

Sources AllOf(const PromoteData& data) {
  Sources all;
  for (const OYxRef& reference : data.GetAllOYRefs()) {
    if (const ZOxBODY body = reference.GetTarget(); body) all.push_back({.body = body, .reference = reference});
  }
  for (const PromoteData::PlacedBody& placed : data.GetQNxBodies()) {
    for (const ZOxBODY& body : placed.body->GetModelerBodies()) {
      const auto isSame = [&](const PromoteSource& one) { return one.body == body && one.place == placed.place; };
      if (body && std::ranges::none_of(all, isSame)) {
        all.push_back({.body = body, .owner = placed.body, .place = placed.place});
      }
    }
  }
  for (const ZOxBODY& body : data.GetFreeBodies()) all.push_back({.body = body});
  return all;
}

ZOxENTITY FindFace(const _GeomId& name, const ZOxBODY& body) {
  HWxResultMessageParent messages;
  ZOxENTITY face;
  if (!zox::FromGeomId(name, {body}, face).IsOk()) face = {};
  if (!face) messages.AbortMessages();
  return face;
}

// A body that stands at several places is named once for each of its faces, in their order.
PromoteSource& AtPlaceOf(std::size_t face, const PromoteData& data, Sources& sources, PromoteSource& first) {
  for (const PromoteData::PlacedBody& placed : data.GetQNxBodies()) {
    if (placed.body != first.owner || face-- > 0) continue;
    for (PromoteSource& source : sources) {
      if (source.body == first.body && source.place == placed.place) return source;
    }
  }
  return first;
}

// Chooses faces: of the bodies on which they lie only these are taken, of all others nothing.
HWxResult ChooseFaces(const PromoteData& data, Sources& sources) {
  std::vector<ZOxBODY> bodies;  // of the faces so far
  for (const _GeomId& name : data.GetFaces()) {
    ZOxENTITY face;
    const auto first = std::ranges::find_if(
        sources, [&](const PromoteSource& source) { return !!(face = FindFace(name, source.body)); });
    if (first == sources.end()) return Fail(kFaceGone, 62);
    const auto before = static_cast<std::size_t>(std::ranges::count(bodies, first->body));
    std::vector<zox::EntityName>& chosen = AtPlaceOf(before, data, sources, *first).faces;
    if (std::ranges::find(chosen, face.Name()) == chosen.end()) chosen.push_back(face.Name());
    bodies.push_back(first->body);
  }
  if (!bodies.empty()) std::erase_if(sources, [](const PromoteSource& source) { return source.faces.empty(); });
  return {};
}

HWxResult Take(const PromoteSource& source, Sources& taken) {
  zox::TopologyPtr shape;
  HWX_TRY(QNxBodyCopy::Take(source.body, source.faces, source.place, shape));
  if (!source.owner) shape = WithCollectorColors(shape, source.body, source.reference);
  const bool isPart = shape->Faces().size() < source.body.Topology()->Faces().size();
  std::vector<zox::TopologyPtr> pieces{shape};
  if (shape->Lumps().size() > 1 && (isPart || UloRef<QNxMultiBody>(source.owner))) {
    pieces.clear();
    HWX_TRY(zox::Divide(*shape, pieces));
  }
  for (const zox::TopologyPtr& piece : pieces) {
    PromoteSource& one = taken.emplace_back(source);
    one.shape = piece;
    one.faces.clear();
    if (!isPart && pieces.size() == 1) continue;
    one.isPiece = !isPart;
    for (const zox::Face& face : piece->Faces()) one.faces.push_back(face.name);
  }
  return {};
}

std::vector<zox::EntityName> TakenOf(const Sources& sources, const ZOxBODY& body) {
  std::vector<zox::EntityName> taken;
  for (const zox::Face& face : body.Topology()->Faces()) {
    const auto isFrom = [&](const PromoteSource& source) {
      return source.body == body &&
             (source.faces.empty() || std::ranges::find(source.faces, face.name) != source.faces.end());
    };
    if (std::ranges::any_of(sources, isFrom)) taken.push_back(face.name);
  }
  return taken;
}

HWxResult ConsumeSurface(GZxSceneDoc* document, const UloRef<QNxPart>& part, const UloRef<QNxBody>& body,
                         const std::vector<zox::EntityName>& taken) {
  const UloRef<QNxFeature> maker = sFindSurfaceFeatureOfBody(part, body);
  const bool isUsed = body->GetChangers().size() > 1 || !body->GetReaders().empty();
  if (taken.size() < body->Present()->Faces().size()) {
    const bool isFixed = isUsed || !BaseBodies::InputOf(maker) || maker->FindAttribute<QNxAssociativeFeatureAttr>();
    if (isFixed) return {};
    std::vector<BaseBodies::Member> members = BaseBodies::Get(maker);
    HWX_TRY(BaseBodies::RemoveFaces(taken, members));
    return BaseBodies::Put(document, maker, members);
  }
  if (!maker || isUsed) {
    body->SetVisible(false);
    return {};
  }
  const SmartPtr<RQxDeleteRequest> deletes = new RQxDeleteRequest(QNxNodeSet{maker});
  return deletes->ValidateInputs(document).IsOk() && deletes->Execute(document).IsOk() ? HWxResult()
                                                                                       : Fail(kFailed, 139);
}
}  // namespace

UloRef<QNxFeature> sFindSurfaceFeatureOfBody(const UloRef<QNxPart>& part, const UloRef<QNxBody>& body) {
  for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) {
    if (UloRef<QNxBody> made; feature->IsSurfaceFeature(made) && made == body) return feature;
  }
  return {};
}

HWxResult GatherSources(const PromoteData& data, std::vector<PromoteSource>& sources) {
  const auto isGone = [](const OYxRef& reference) { return !reference.GetTarget(); };
  if (std::ranges::any_of(data.GetAllOYRefs(), isGone)) return Fail(kFailed, 143);
  Sources all = AllOf(data);
  HWX_TRY(ChooseFaces(data, all));
  for (const PromoteSource& source : all) HWX_TRY(Take(source, sources));
  for (const PromoteSource& source : sources) {
    XTxFFColorUtil::CopyStyles(*source.shape, source.owner, data.GetContainingPart());
  }
  return {};
}

HWxResult ConsumeSources(GZxSceneDoc* document, const UloRef<QNxPart>& part, const Sources& sources) {
  std::vector<ZOxBODY> done;
  for (const PromoteSource& source : sources) {
    if (!source.body || std::ranges::find(done, source.body) != done.end()) continue;  // gone with what it was built on
    done.push_back(source.body);
    const std::vector<zox::EntityName> taken = TakenOf(sources, source.body);
    if (const UloRef<OYxCollector> collector = source.reference.GetCollectorObject(); collector) {
      std::vector<BaseBodies::Member> rest{{0, source.body.Topology()}};
      HWX_TRY(BaseBodies::RemoveFaces(taken, rest));
      OYxRef added;
      collector->RemoveGeometry(source.reference);
      if (!rest.empty()) HWX_TRY(collector->AddGeometry(zox::make_body(rest.front().shape), added));
    } else if (source.owner && source.owner->GetType() == OWx::eSurface && QNxFormInWork::Of(source.owner) == part) {
      HWX_TRY(ConsumeSurface(document, part, source.owner, taken));
    }
  }
  return {};
}

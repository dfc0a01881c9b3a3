#include "Request/Promote/RemoveEntitiesReq.h"

#include <algorithm>

#include "Request/Promote/BaseBodies.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxEntityCopy.h"
#include "yl/feature/PickList.h"
#include "yl/feature/RollUtil.h"
#include "zo/Entities.h"
#include "zo/Pieces.h"

namespace {
constexpr HWxSource Fail{"Request/PromoteRequest"};
constexpr std::uint32_t kCannotRemove = 0xE04B63D7, kNoPart = 0xE04B638C;

// Leaves what stays of a shape; null when all of its faces are to go.
HWxResult Remove(const std::vector<zox::EntityId>& faces, zox::TopologyPtr& shape) {
  const auto stays = [&, before = shape](std::uint32_t face) {
    return std::ranges::find(faces, before->Faces()[face].id) == faces.end();
  };
  std::size_t count = 0;
  for (std::uint32_t face = 0; face < shape->Faces().size(); ++face) count += stays(face);
  if (count == shape->Faces().size()) return {};
  if (count) return zox::KeepFaces(*shape, stays, shape);
  shape = nullptr;
  return {};
}

// Whether all goes that a joined body shows of one that it was made from. What lies within the others can't be picked.
bool TakesAllOf(const zox::Topology& part, const zox::Topology& joined, const std::vector<zox::EntityId>& faces) {
  std::size_t shown = 0, taken = 0;
  for (const zox::Face& face : part.Faces()) {
    for (const std::uint32_t piece : zox::find_pieces(joined, zox::EntityKind::Face, face.id)) {
      ++shown;
      taken += std::ranges::find(faces, joined.Faces()[piece].id) != faces.end();
    }
  }
  return shown > 0 && taken == shown;
}
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxBase::g_guid};
const RequestFacts RQxRemoveEntitiesCmdRequest::facts{kFamily, L"Promote Remove Entities", 0x604B6297, kCannotRemove,
                                                      kNoPart};
const RequestFacts RQxRemoveSickReferencesRequest::facts{{Fail}, L"Remove Sick References", 0x604B629B, kCannotRemove,
                                                         kNoPart};

HWxResult RQxRemoveEntitiesCmdRequest::ValidateInputs(GZxSceneDoc*) {
  if (!data_ || data_->GetFaces().empty() || data_->IsAssociativePromote()) return Fail(kCannotRemove, 45);
  const UloRef<QNxFeature>& feature = data_->GetFeature();
  const bool isLinked = feature && feature->FindAttribute<QNxAssociativeFeatureAttr>();  // they would come back
  return isLinked ? Fail(kCannotRemove, 48) : HWxResult();
}

HWxResult RQxRemoveEntitiesCmdRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  if (!part) return Fail(kNoPart, 50);
  const UloRef<QNxFeature>& feature = data_->GetFeature();
  const UloRef<QNxBody> input = BaseBodies::InputOf(feature), result = feature ? BaseBodies::ResultOf(feature) : nullptr;
  if (!input || !result) return Fail(kCannotRemove, 53);
  std::vector<zox::EntityId> faces;
  for (_GeomId name : data_->GetFaces()) {
    ZOxENTITY face;
    HWX_TRY(Picks::Find(part, name, {result}, face));
    faces.push_back(face.Id());
  }
  std::vector<BaseBodies::Member> members = BaseBodies::Get(feature);
  const bool isJoined = members.size() > 1 && input->GetType() == OWx::eSolid;
  if (isJoined) {
    const zox::TopologyPtr joined = result->After(feature);
    if (!joined) return Fail(kCannotRemove, 74);
    const auto goes = [&](const BaseBodies::Member& member) {
      return member.shape && TakesAllOf(*member.shape, *joined, faces);
    };
    if (std::erase_if(members, goes) == 0) members = {{members.front().id, joined}};  // with the faces between them
  }
  for (BaseBodies::Member& member : members) {
    if (member.shape) HWX_TRY(Remove(faces, member.shape));
  }
  std::erase_if(members, [](const BaseBodies::Member& member) { return !member.shape; });
  if (members.empty() && !BaseBodies::HoldsSeveral(feature)) return Fail(kCannotRemove, 76);
  feature_ = feature;
  HWX_TRY(BaseBodies::Put(document, feature, members));
  return RollUtil::UpdateToEnd(part).IsOk() ? HWxResult() : Fail(kCannotRemove, 79);
}

HWxResult RQxRemoveSickReferencesRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  if (!part || !feature_) return Fail(kCannotRemove, 84);
  if (feature_->GetTemplateGUID() != QNxBase::g_guid) return {};
  std::vector<BaseBodies::Member> members = BaseBodies::Get(feature_);
  const bool holdsSeveral = BaseBodies::HoldsSeveral(feature_);
  if (holdsSeveral && std::erase_if(members, [](const BaseBodies::Member& member) { return !member.shape; })) {
    HWX_TRY(BaseBodies::Put(document, feature_, members));
  }
  const bool isGone = !holdsSeveral && (members.empty() || !members.front().shape);
  isGone ? feature_->SetComatose() : feature_->SetHealthy();
  if (isGone || members.empty()) BaseBodies::RemoveReferenceRows(feature_);
  (void)part->UpdateComponent(true, nullptr);  // tells by itself
  return {};
}

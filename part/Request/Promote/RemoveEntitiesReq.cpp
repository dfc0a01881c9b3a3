#include "Request/Promote/RemoveEntitiesReq.h"

#include <algorithm>

#include "Request/Promote/BaseBodies.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxEntityCopy.h"
#include "qn/part/QNxFormInWork.h"
#include "yl/feature/PickList.h"
#include "zo/entities/Entities.h"

namespace {
constexpr HWxSource Fail{"Request/PromoteRequest"};
constexpr std::uint32_t kCannotRemove = 0xE04B63D7, kNoPart = 0xE04B638C;

// The faces of a part that a joined body shows. What lies within the others can't be picked.
std::vector<zox::EntityName> ShownOf(const zox::Topology& part, const zox::Topology& joined) {
  std::vector<zox::EntityName> shown;
  for (const zox::Face& face : part.Faces()) {
    for (const std::uint32_t piece : zox::find_pieces(joined, zox::EntityKind::Face, face.name)) {
      shown.push_back(joined.Faces()[piece].name);
    }
  }
  return shown;
}

// Members go whole when all that is seen of them is to go, and of no other; with them goes what nobody saw. Else the
// faces go from all of them together.
HWxResult RemoveFromJoined(const zox::TopologyPtr& joined, std::vector<zox::EntityName> faces,
                           std::vector<BaseBodies::Member>& members) {
  const auto isIn = [](const auto& ids) {
    return [&ids](zox::EntityName id) { return std::ranges::find(ids, id) != ids.end(); };
  };
  std::vector<std::vector<zox::EntityName>> shown;
  for (const BaseBodies::Member& member : members) {
    shown.push_back(member.shape ? ShownOf(*member.shape, *joined) : std::vector<zox::EntityName>());
  }
  const std::vector<zox::EntityName> all = faces;
  std::vector<BaseBodies::Member> left;
  for (std::size_t i = 0; i < members.size(); ++i) {
    const auto isShared = [&](zox::EntityName face) {
      return std::ranges::count_if(shown, [&](const auto& of) { return isIn(of)(face); }) > 1;
    };
    const bool goes = std::ranges::all_of(shown[i], isIn(all)) && std::ranges::none_of(shown[i], isShared);
    if (goes) std::erase_if(faces, isIn(shown[i]));
    else left.push_back(members[i]);
  }
  const bool isAnyGone = faces.size() < all.size();
  members = isAnyGone ? std::move(left) : std::vector<BaseBodies::Member>{{members.front().id, joined}};
  return faces.empty() ? HWxResult() : BaseBodies::RemoveFaces(faces, members);
}
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxBase::g_guid};
const RequestFacts RQxRemoveEntitiesCmdRequest::facts{kFamily, L"Promote Remove Entities", 0x604B6297, kCannotRemove,
                                                      kNoPart};
const RequestFacts RQxRemoveSickReferencesRequest::facts{
    {Fail}, L"Remove Sick References", 0x604B629B, kCannotRemove, kNoPart};

HWxResult RQxRemoveEntitiesCmdRequest::ValidateInputs(GZxSceneDoc*) {
  if (!data_ || data_->GetFaces().empty() || data_->IsAssociativePromote()) return Fail(kCannotRemove, 45);
  const UloRef<QNxFeature>& feature = data_->GetFeature();
  const bool isLinked = feature && feature->FindAttribute<QNxAssociativeFeatureAttr>();  // they would come back
  return isLinked ? Fail(kCannotRemove, 48) : HWxResult();
}

HWxResult RQxRemoveEntitiesCmdRequest::_Execute(GZxSceneDoc* document) {
  if (!FeatureFrame::PartOf(document)) return Fail(kNoPart, 50);
  const UloRef<QNxFeature>& feature = data_->GetFeature();
  const UloRef<QNxBody> input = BaseBodies::InputOf(feature),
                        result = feature ? BaseBodies::ResultOf(feature) : nullptr;
  if (!input || !result) return Fail(kCannotRemove, 53);
  const UloRef<QNxPart> part = QNxFormInWork::Of(feature);
  std::vector<_GeomId> names = data_->GetFaces();
  ZOxENTITY face;
  for (_GeomId& name : names) HWX_TRY(Picks::Find(part, name, {result}, face));
  HWX_TRY(part->Rollback(feature, false));  // later features may have divided them
  std::vector<zox::EntityName> faces;
  for (_GeomId& name : names) {
    HWX_TRY(Picks::Find(part, name, {result}, face));
    faces.push_back(face.Topology()->Faces()[face.Index()].name);  // of the whole, where faces lie flush
  }
  std::vector<BaseBodies::Member> members = BaseBodies::Get(feature);
  const bool isJoined = members.size() > 1 && input->GetType() == OWx::eSolid;
  const zox::TopologyPtr joined = isJoined ? result->After(feature) : nullptr;
  if (isJoined && !joined) return Fail(kCannotRemove, 74);
  HWX_TRY(isJoined ? RemoveFromJoined(joined, std::move(faces), members) : BaseBodies::RemoveFaces(faces, members));
  if (members.empty() && !BaseBodies::HoldsSeveral(feature)) return Fail(kCannotRemove, 76);
  feature_ = feature;
  HWX_TRY(BaseBodies::Put(document, feature, members));
  return BaseBodies::Update(part).IsOk() ? HWxResult() : Fail(kCannotRemove, 79);
}

HWxResult RQxRemoveSickReferencesRequest::_Execute(GZxSceneDoc* document) {
  if (!feature_) return Fail(kCannotRemove, 84);
  if (feature_->GetTemplateGUID() != QNxBase::g_guid) return {};
  std::vector<BaseBodies::Member> members = BaseBodies::Get(feature_);
  const bool holdsSeveral = BaseBodies::HoldsSeveral(feature_);
  if (holdsSeveral && std::erase_if(members, [](const BaseBodies::Member& member) { return !member.shape; })) {
    HWX_TRY(BaseBodies::Put(document, feature_, members));
  }
  const bool isGone = !holdsSeveral && (members.empty() || !members.front().shape);
  isGone ? feature_->SetComatose() : feature_->SetHealthy();
  if (isGone || members.empty()) BaseBodies::EndLink(feature_);
  (void)QNxFormInWork::Of(feature_)->UpdateComponent(true, nullptr);  // tells by itself
  return {};
}

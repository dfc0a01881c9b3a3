/*
 * Exchanges the bodies that a base feature was made from and lets the feature count as a solid or
 * a surface to suit them. The members come from `Get`; `TakeOver` and `RemoveFaces` work out a new
 * list, and `Put` writes its shapes into the input body. `Put` then notes their quality, settles
 * the type and marks the feature as edited, but leaves the roll to the end of the part to
 * `Update`. Ids tie members to the input, so a list belongs to the feature it was made for.
 */
#include "Request/Promote/BaseBodies.h"

#include <algorithm>

#include "browser/features/KVxFeatureEntry.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxPartUtil.h"
#include "others/wv/KVxSRERequestUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxCrossReference.h"
#include "qn/part/QNxEntityCopy.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxGeometry3.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/RollUtil.h"
#include "zo/body/Measure.h"
#include "zo/cut/Pieces.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/names/MatchFaces.h"

namespace {
constexpr HWxSource Fail{"Request/PromoteRequest"};
constexpr uint32_t kSeveral = 0xE04B63DB, kFailed = 0xE04B633C, kHoldsOthers = 0xE04B633B, kNoFace = 0xE04B63D7;

// Notes on the body that the feature makes whether those that it is made from are sound.
void NoteQuality(const UloRef<QNxBody>& result, const std::vector<ZOxBODY>& bodies) {
  // One unsound body is enough to mark the result. A null body counts as sound, because `sound`
  // starts as true.
  bool isSick = false;
  for (const ZOxBODY& body : bodies) {
    std::vector<ZOxENTITY> bad;
    bool checked = false, sound = true;
    if (body) (void)zox::check_entity_quality(body, bad, checked, sound);
    // The quality attributes come off again, so that the check leaves none of them on the body.
    if (body) zox::strip_attribs(body, 3, zox::entity_quality_attrib_type());
    isSick |= !sound;
  }
  UloRef<QNxBodyInfoAttr> info = result->FindAttribute<QNxBodyInfoAttr>();
  if (!info) {
    info = UloRef<QNxBodyInfoAttr>(Ulo::New<QNxBodyInfoAttr>(Ulo::SegmentOf(result), result));
    info->SetSourceUnknown();
  }
  if (info->IsSickBody() != isSick) info->SetSickBody(isSick);
}

void UpdateAnalyst(GZxSceneDoc* document, const UloRef<QNxFeature>& feature, const std::vector<ZOxBODY>& bodies) {
  const auto file = KVxSRERequestUtil::GetParentIFO(feature);
  if (file) KVxSRERequestUtil::UpdateAnalystData(file->GetDataAnalyst(), feature, bodies, document, true);
}

// Takes the feature out of its collector, gives it a row of its own below the file or at the top
// level, and adds the surface mark. Without a collector only the mark is added.
HWxResult BecomeSurface(const UloRef<QNxFeature>& feature) {
  const auto file = KVxSRERequestUtil::GetParentIFO(feature);
  if (const UloRef<QNxBaseSolidCollector> collector = QNxBaseSolidCollector::Of(feature)) {
    // Tested before anything moves, so a refusal leaves the tree as it was. The collector is
    // deleted below, which fits only while this feature is its one child.
    if (collector->GetChildren().size() > 1) return Fail(kHoldsOthers, 71);
    collector->RemoveChild(feature);
    if (file) {
      file->RemoveChild(collector);  // or it would go with it
      const bool isComposite = BaseBodies::HoldsSeveral(feature);
      file->InsertChildren(QNxFormInWork::Of(feature), isComposite ? QNxNodes{feature} : QNxNodes(),
                           isComposite ? QNxNodes() : QNxNodes{feature}, {});
    } else {
      QNxBrowserUtil::MakeTopLevelBrowserNode(feature, nullptr);
    }
    QNxFeatureUtil::DeleteNodes(QNxNodeSet{collector}, false);  // a request would update the part halfway
  }
  Ulo::New<QNxSurfaceFeatureAttr>(Ulo::SegmentOf(feature), feature, 1u);
  return {};
}

void BecomeSolid(const UloRef<QNxFeature>& feature) {
  if (const auto surface = feature->FindAttribute<QNxSurfaceFeatureAttr>()) feature->DeleteAttribute(surface);
  if (const auto surface = feature->FindAttribute<QNxMetaSurfaceAttr>()) feature->DeleteAttribute(surface);
  // Below a file a solid is listed by its collector, so one is made when the feature has none.
  if (KVxSRERequestUtil::GetParentIFO(feature) && !QNxBaseSolidCollector::Of(feature)) {
    YLxRequestUtil::RegisterRefs({QNxBaseSolidCollector::MakeFor(feature)});
  }
}

// The members whose places the shapes take, in whatever order they were picked: those that they stand for, else the
// next that is left. Beyond the last: none.
HWxResult FindPlaces(const std::vector<zox::TopologyPtr>& shapes, const std::vector<BaseBodies::Member>& members,
                     std::vector<std::uint32_t>& places) {
  std::vector<zox::TopologyPtr> old;
  // Null shapes go in too, so that an index into `old` is also an index into `members`.
  for (const BaseBodies::Member& member : members) old.push_back(member.shape);
  HWX_TRY(zox::MatchBodies(old, shapes, places));
  // Shapes that match no member take the lowest free places. With three members and places {2,
  // none, none, none} the result is {2, 0, 1, 3}, where 3 lies past the last member and stands for
  // a new one.
  std::uint32_t next = 0;
  for (std::uint32_t& place : places) {
    if (place != zox::kNoIndex) continue;
    while (std::ranges::find(places, next) != places.end()) ++next;
    place = next;
  }
  return {};
}

// Joins the members into one shape so that faces can be matched across them. Null shapes are left
// out: with none left `all` is null, with one it is that shape itself, and joining starts at two.
HWxResult Together(const UloRef<QNxFeature>& feature, const std::vector<BaseBodies::Member>& members,
                   zox::TopologyPtr& all) {
  std::vector<zox::TopologyPtr> shapes;
  for (const BaseBodies::Member& member : members) {
    if (member.shape) shapes.push_back(member.shape);
  }
  all = shapes.empty() ? nullptr : shapes.front();
  return shapes.size() < 2 ? HWxResult() : zox::PutTogether(feature->GetNodeId(), shapes, all);
}
}  // namespace

namespace BaseBodies {

// A null feature, or one of any other kind than these two, gives null.
UloRef<QNxBody> InputOf(const UloRef<QNxFeature>& feature) {
  if (!feature) return {};
  if (feature->GetTemplateGUID() == QNxBase::g_guid) return feature->State<QNxBody>(QNxBase::kInput);
  const bool isFreeform = feature->GetTemplateGUID() == QNxVarekFreeform::g_guid;
  return isFreeform ? feature->State<QNxBody>(QNxFreeformState::kEdited) : nullptr;
}

// Needs a feature that is not null, unlike `InputOf`. Whatever is no base feature is read as a
// freeform one, whose result is the body behind its matched source.
UloRef<QNxBody> ResultOf(const UloRef<QNxFeature>& feature) {
  if (feature->GetTemplateGUID() == QNxBase::g_guid) return feature->State<QNxBody>(QNxBase::kResult);
  const auto source = feature->State<QNxMatchedBody>(QNxFreeformState::kSource);
  return source ? source->GetBody() : nullptr;
}

// The kind of the input decides, not the count: a multi-body with a single member also gives true.
bool HoldsSeveral(const UloRef<QNxFeature>& feature) { return !!UloRef<QNxMultiBody>(InputOf(feature)); }

// A single body is listed under the input's own node id, the parts of a multi-body under their
// wrapper ids. A wrapper without a body stays in the list with a null shape, since `Put` removes
// the wrappers that its list lacks.
std::vector<Member> Get(const UloRef<QNxFeature>& feature) {
  const UloRef<QNxBody> input = InputOf(feature);
  const UloRef<QNxMultiBody> several(input);
  if (!several) return input ? std::vector<Member>{{input->GetNodeId(), input->Present()}} : std::vector<Member>();
  std::vector<Member> members;
  for (const uint32_t id : several->GetWrapperNodeIds()) {
    const ZOxBODY body = several->GetModelerBody(id);
    members.push_back({id, body ? body.Topology() : nullptr});
  }
  return members;
}

// Gives each shape an id and fresh names first, then hands the old names to the faces that match
// old ones. `members` must come in empty, as its growing size is the index into `places`, and no
// shape may be null.
HWxResult TakeOver(const UloRef<QNxFeature>& feature, const std::vector<zox::TopologyPtr>& shapes,
                   std::vector<Member>& members, zox::NewNames* exchanged) {
  const std::vector<Member> old = Get(feature);
  const UloRef<QNxBody> input = InputOf(feature);
  const UloRef<QNxMultiBody> several(input);
  std::vector<std::uint32_t> places;
  HWX_TRY(FindPlaces(shapes, old, places));
  for (const zox::TopologyPtr& shape : shapes) {
    const std::uint32_t place = places[members.size()];
    // In a multi-body, a place past the old members gets an empty wrapper at once, because the
    // names need its id. `Put` later replaces the empty body under that id.
    const std::uint32_t id = place < old.size() ? old[place].id : several->Add(ZOxBODY());
    // The wrapper's id is mixed in to keep the names of one member apart from those of the next.
    const zox::FeatureName name = several ? zox::Mix(input->GetNodeId(), id) : input->GetNodeId();
    members.push_back({id, zox::Renamed(*shape, name)});
  }
  zox::TopologyPtr before, after;
  HWX_TRY(Together(feature, old, before));
  // With no old shape there is nothing to match: the fresh names stay, and `exchanged` is not
  // written.
  if (!before) return {};
  HWX_TRY(Together(feature, members, after));
  zox::NewNames names;
  // Matching the joined shapes lets a face be recognised even if it now belongs to another member.
  HWX_TRY(zox::MatchFaces(*before, *after, names));
  for (Member& member : members) {
    member.shape = zox::WithOrigins(*zox::WithMatched(*member.shape, names), before->Links()->origins);
  }
  if (exchanged) *exchanged = std::move(names);
  return {};
}

// The order matters: the old analysis is dropped first, then the bodies change, and quality, type
// and new analysis follow from what the input holds afterwards.
HWxResult Put(GZxSceneDoc* document, const UloRef<QNxFeature>& feature, const std::vector<Member>& members,
              bool fromTandel) {
  const UloRef<QNxBody> input = InputOf(feature), result = ResultOf(feature);
  const UloRef<QNxMultiBody> several(input);
  // An input that is no multi-body has room for exactly one member.
  if (!input || !result || (!several && members.size() != 1)) return Fail(kSeveral, 126);
  const auto file = KVxSRERequestUtil::GetParentIFO(feature);
  if (file) KVxSRERequestUtil::InvalidAnalystData(file->GetDataAnalyst(), feature, {});
  if (several) {
    // With wrappers 5 and 8 and members 5 and 0, wrapper 8 is removed, 5 gets its new shape, and
    // the member with id 0 is brought in as a new one.
    for (const uint32_t id : several->GetWrapperNodeIds()) {
      if (std::ranges::find(members, id, &Member::id) == members.end()) several->Remove(id, true);
    }
    for (const Member& member : members) {
      if (member.id) several->Replace(member.id, zox::make_body(member.shape));
      else QNxBaseFeatUtil::BringIn(several, *member.shape);
    }
  } else {
    const ZOxBODY body = zox::make_body(members.front().shape);
    if (members.front().id) input->SetModelerBody(body);
    else QNxBaseFeatUtil::BringIn(input, body);
  }
  const auto mode = feature->FindAttribute<QNxRMMFeatureAttribute>();
  if (mode && !mode->GetMode()) result->SetModelerBody({});  // it is edited directly, and would stay as it is
  if (const auto names = feature->FindAttribute<QNxBaseFeatureNamingAttribute>()) names->SetModifiedFlag();
  const std::vector<ZOxBODY> bodies = input->GetModelerBodies();
  NoteQuality(result, bodies);
  // Decides by the bodies in the input, so it has to follow the exchange.
  HWX_TRY(HandleRedefineBodyTypeChange(document, feature, fromTandel));
  UpdateAnalyst(document, feature, bodies);
  feature->MarkEdited(true);
  return {};
}

// Of a member with six faces, two named ones leave a shape of four; if all six are named, the
// member is dropped. Members with a null shape stay. If a cut fails, `members` is unchanged.
HWxResult RemoveFaces(const std::vector<zox::EntityName>& faces, std::vector<Member>& members) {
  const auto isTaken = [&](const zox::Face& face) { return std::ranges::find(faces, face.name) != faces.end(); };
  std::vector<Member> left;
  bool isAny = false;
  // Copied on purpose: `KeepFaces` writes into the copy while `before` still holds the old shape.
  for (Member member : members) {
    const zox::TopologyPtr before = member.shape;
    const std::size_t taken = before ? std::ranges::count_if(before->Faces(), isTaken) : 0;
    isAny |= taken > 0;
    if (taken > 0 && taken == before->Faces().size()) continue;
    const auto stays = [&](std::uint32_t face) { return !isTaken(before->Faces()[face]); };
    if (taken > 0) HWX_TRY(zox::KeepFaces(*before, stays, member.shape));
    left.push_back(member);
  }
  members = std::move(left);
  return isAny ? HWxResult() : Fail(kNoFace, 187);
}

HWxResult Update(const UloRef<QNxPart>& part) {
  HWX_TRY(RollUtil::UpdateToEnd(part));
  // A body with nothing to present is passed over; only one that is there and open counts.
  const auto isOpen = [](const UloRef<QNxBody>& body) { return body->Present() && !body->Present()->IsSolid(); };
  return std::ranges::any_of(part->GetSolidBodies(), isOpen) ? Fail(kFailed, 201) : HWxResult();
}

void EndLink(const UloRef<QNxFeature>& feature) {
  // The placement is cleared even for a feature without a link; what follows is for linked ones
  // only.
  if (feature->State<QNxTransform>(QNxBase::kPlace)) feature->SetState(QNxBase::kPlace, nullptr);
  const auto link = feature->FindAttribute<QNxAssociativeFeatureAttr>();
  if (!link) return;
  feature->DeleteAttribute(link);
  if (const auto sources = QNxCrossReferenceAttr::GetAttribute(feature)) feature->DeleteAttribute(sources);
  feature->EnableAdaptive(false);
  auto* parts = FindInterface<IFxPartUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxPartUtil());
  if (parts) parts->RemoveReferenceFeatureChildren(feature);
}

// Compares the type of the input with what its bodies are now, and moves the feature over if they
// differ. Features of other kinds, and those without input or result, are left alone without an
// error.
HWxResult HandleRedefineBodyTypeChange(GZxSceneDoc* document, const UloRef<QNxFeature>& feature, bool fromTandel) {
  if (feature->GetTemplateGUID() != QNxBase::g_guid) return {};
  const UloRef<QNxBody> input = InputOf(feature), result = ResultOf(feature);
  if (!input || !result) return {};
  const bool wasSurface = input->GetType() == OWx::eSurface;
  // A solid may become a surface by any exchange. The way back is closed to multi-bodies, to sheet
  // metal, and to exchanges that do not come from the other program.
  if (wasSurface && (UloRef<QNxMultiBody>(input) || !fromTandel || YLxRequestUtil::IsSheetMetalDocument(document))) {
    return {};
  }
  const std::vector<ZOxBODY> bodies = input->GetModelerBodies();
  // While a body is still to come the type cannot be told, so it stays.
  if (bodies.empty() || std::ranges::any_of(bodies, [](const ZOxBODY& body) { return !body; })) return {};
  // One body that is not solid is enough: a closed block and an open sheet together make a
  // surface.
  const bool isSurface = !std::ranges::all_of(bodies, zox::is_solid_body_comprehensive_test);
  if (isSurface == wasSurface) return {};
  if (!QNxFormInWork::Of(feature)) return Fail(kFailed, 163);

  // Comes before the types are set, because it can refuse, and the feature then keeps its old
  // type.
  if (isSurface) HWX_TRY(BecomeSurface(feature));
  else BecomeSolid(feature);
  for (const UloRef<QNxBody>& body : {result, input}) body->SetType(isSurface ? OWx::eSurface : OWx::eSolid);
  if (const auto entry = KVxFeatureEntry::GetFeatureEntry(document, feature)) entry->SetIconGuid({});
  QNxNodeEvent::Raise(result);
  QNxNodeEvent::Raise(feature);
  return {};
}
}  // namespace BaseBodies

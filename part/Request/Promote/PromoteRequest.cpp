#include "Request/Promote/PromoteRequest.h"

#include "Main/Document/KVxPartDoc.h"
#include "Request/Promote/BaseBodies.h"
#include "Request/Promote/ImportFileObjectReq.h"
#include "browser/features/KVxFeatureEntry.h"
#include "gz/SVxDocUtil.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxEntityCopy.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/RollUtil.h"
#include "zo/Bodies.h"
#include "zo/Stitch.h"

namespace {
constexpr HWxSource Fail{"Request/PromoteRequest"};
constexpr std::uint32_t kFailed = 0xE04B633C, kSeveral = 0xE04B63DB, kNoPart = 0xE04B638C, kCircle = 0xE04B63DC;

std::vector<ZOxBODY> BodiesOf(const std::vector<PromoteSource>& sources) {
  std::vector<ZOxBODY> bodies;
  for (const PromoteSource& source : sources) bodies.push_back(zox::make_body(source.shape));
  return bodies;
}

// Where the source is from. A part may be there several times: then its place tells which one is meant.
const PromoteData::Leaf* LeafOf(const PromoteData& data, const PromoteSource& source) {
  const PromoteData::Occurrence& target = data.GetTargetOccurrence();
  const WrgMatrix3d fromTarget = target.owner->GetPlace(target.path).inverse();
  const PromoteData::Leaf* found = nullptr;
  for (const PromoteData::Leaf& leaf : data.GetLeaves()) {
    if (leaf.body != source.owner || leaf.occurrence.owner != target.owner) continue;
    if (fromTarget * target.owner->GetPlace(leaf.occurrence.path) == source.place) return &leaf;
    if (!found) found = &leaf;
  }
  return found;
}
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxBase::g_guid};
const RequestFacts RQxPromoteOrStitchCmdRequest::facts{kFamily, L"Create Promote", 0x604B6213, kFailed, kNoPart};

RQxPromoteOrStitchCmdRequest::RQxPromoteOrStitchCmdRequest(PromoteData* data, const UloRef<OYxCollector>& collector,
                                                           bool doHealing, bool alwaysComposite)
    : BodiesRequest(data) {
  if (!data) return;
  data->SetCollector(collector);
  data->Set(PromoteData::E_Healing, doHealing);
  data->Set(PromoteData::E_AlwaysComposite, alwaysComposite);
}

HWxResult RQxPromoteOrStitchCmdRequest::ValidateInputs(GZxSceneDoc*) {
  if (!data_) return Fail(kFailed, 41);
  if (!data_->GetContainingPart()) return Fail(kNoPart, 42);
  std::vector<ZOxBODY> all;
  data_->GetAllBodies(all);
  const auto isSheet = [](const ZOxBODY& body) { return !body.Topology()->IsSolid() && !body.Topology()->IsWire(); };
  const bool hasSheets = std::ranges::any_of(all, isSheet);
  return all.empty() || (data_->Is(PromoteData::E_Stitch) && !hasSheets) ? Fail(kFailed, 47) : HWxResult();
}

void RQxPromoteOrStitchCmdRequest::GetOtherChangedDocuments(GZxSceneDoc* document,
                                                            std::vector<GZxSceneDoc*>& documents) {
  BodiesRequest::GetOtherChangedDocuments(document, documents);
  const UloRef<QNxAssembly> assembly = data_->GetTargetOccurrence().owner;
  GZxSceneDoc* holder = data_->IsAssociativePromote() && assembly ? SVxDocUtil::DocumentOf(assembly) : nullptr;
  if (holder && holder != document) documents.push_back(holder);
}

// Also at another place: the part would follow itself.
bool RQxPromoteOrStitchCmdRequest::HasOccurrenceOfTargetPart() const {
  return data_->IsAssociativePromote() && std::ranges::any_of(data_->GetLeaves(), [&](const PromoteData::Leaf& leaf) {
    const UloRef<QNxFragment> fragment = leaf.body ? leaf.body->GetFragment() : nullptr;
    return fragment && fragment->GetContainer() == data_->GetContainingPart();
  });
}

HWxResult RQxPromoteOrStitchCmdRequest::_Execute(GZxSceneDoc* document) {
  using enum PromoteData::EOption;
  // What an imported file has given goes into it as it came.
  if (data_->Is(E_ToIFO)) data_->Set(E_AsComposite | E_AsMultiSolids | E_AsSurface | E_ToCE | E_Associative, false);
  if (HasOccurrenceOfTargetPart()) return Fail(kCircle, 83);
  if (data_->Is(E_Stitch)) return Stitch();
  if (!data_->Is(E_Promote)) return {};

  Sources sources;
  HWX_TRY(GatherSources(*data_, sources));
  if (sources.empty()) return Fail(kFailed, 59);
  const bool goesToCollector =
      !data_->Is(E_ToIFO) && (data_->Is(E_ToCE) || UloRef<OYxCollector>(data_->GetDestination()));
  if (goesToCollector) HWX_TRY(AddToCollector(document, sources));
  else if (data_->EditingFeature() && data_->GetFeature()) HWX_TRY(AddToFeature(document, sources));
  else HWX_TRY(MakeFeatures(document, sources));

  if (feature_) {  // it can't be used up by itself
    std::erase_if(sources, [&](const auto& one) { return one.owner && one.owner == BaseBodies::ResultOf(feature_); });
  }
  if (!data_->NeedToKeepOriginal()) HWX_TRY(ConsumeSources(document, data_->GetContainingPart(), sources));
  if (!RollUtil::UpdateToEnd(data_->GetContainingPart()).IsOk()) return Fail(kFailed, 68);
  return data_->Is(E_ToIFO) ? Group(document) : HWxResult();
}

HWxResult RQxPromoteOrStitchCmdRequest::Stitch() {
  std::vector<OYxRef> surfaces;
  std::vector<zox::TopologyPtr> sheets;
  for (const OYxRef& reference : data_->GetAllOYRefs()) {
    const ZOxBODY body = reference.GetTarget();
    if (!body || body.Topology()->IsSolid() || body.Topology()->IsWire()) continue;
    surfaces.push_back(reference);
    sheets.push_back(body.Topology());
  }
  const UloRef<OYxCollector>& collector = data_->GetCollector();
  if (!collector || sheets.empty()) return Fail(kFailed, 82);
  constexpr double kTolerance = 1e-3;
  zox::TopologyPtr stitched;
  std::vector<zox::OpenPair> open;
  HWX_TRY(zox::Stitch(surfaces.front().GetId(), sheets, kTolerance, false, stitched));
  HWX_TRY(zox::FindOpenPairs(*stitched, open));
  OYxRef added;
  HWX_TRY(collector->AddGeometry(zox::make_body(stitched), added));
  for (const OYxRef& surface : surfaces) surface.GetCollectorObject()->RemoveGeometry(surface);
  for (const zox::OpenPair& pair : open) {
    for (const zox::EntityId edge : {pair.first, pair.second}) {
      openEdges_.emplace_back(ZOxENTITY::Named(added.GetTarget(), zox::EntityKind::Edge, edge));
    }
  }
  return {};
}

HWxResult RQxPromoteOrStitchCmdRequest::AddToCollector(GZxSceneDoc* document, const Sources& sources) {
  UloRef<OYxCollector> collector(data_->GetDestination());
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  if (!collector && part) collector = part->AddConstructionGroup({});
  if (!collector) return Fail(kFailed, 106);
  for (const ZOxBODY& body : BodiesOf(sources)) {
    OYxRef added;
    HWX_TRY(collector->AddGeometry(body, added));
  }
  return {};
}

HWxResult RQxPromoteOrStitchCmdRequest::AddToFeature(GZxSceneDoc* document, const Sources& sources) {
  feature_ = data_->GetFeature();
  const bool isSeveral = BaseBodies::HoldsSeveral(feature_);
  const bool wasLinked = !!feature_->FindAttribute<QNxAssociativeFeatureAttr>();
  if (wasLinked && !data_->IsAssociativePromote()) return Fail(kFailed, 138);
  if (!isSeveral && sources.size() != 1) return Fail(kSeveral, 120);
  std::vector<BaseBodies::Member> members;
  if (isSeveral && !data_->Is(PromoteData::E_Healing)) {
    members = BaseBodies::Get(feature_);
    for (const PromoteSource& source : sources) members.push_back({0, source.shape});
  } else {
    HWX_TRY(BaseBodies::TakeOver(feature_, ShapesOf(sources), members));
  }
  HWX_TRY(BaseBodies::Put(document, feature_, members));
  return data_->IsAssociativePromote() ? Link(document, sources) : HWxResult();
}

// The feature follows its newest bodies from now on; the link brings them in at once.
HWxResult RQxPromoteOrStitchCmdRequest::Link(GZxSceneDoc* document, const Sources& sources) {
  const PromoteData::Occurrence& target = data_->GetTargetOccurrence();
  if (!target.owner || target.owner->FindPart(target.path) != data_->GetContainingPart()) return Fail(kFailed, 151);
  auto link = QNxEntityCopyFeature::Find(target.owner, target.path, feature_);
  if (!link) link = QNx::Make<QNxEntityCopyFeature>(target.owner->GetFragment(), target.path, feature_->GetNodeId());
  if (!feature_->FindAttribute<QNxAssociativeFeatureAttr>()) {
    link->SetSources({});  // of a feature that had this id, and was closed without saving
    Ulo::New<QNxAssociativeFeatureAttr>(Ulo::SegmentOf(feature_), feature_);
    KVxFeatureEntry::CreateReferenceFeatureEntry(KVxFeatureEntry::GetFeatureEntry(document, feature_));
  }
  const std::vector<BaseBodies::Member> members = BaseBodies::Get(feature_);
  const bool isSeveral = BaseBodies::HoldsSeveral(feature_);
  std::vector<QNxEntityCopyFeature::Source> followed = link->GetSources();
  std::erase_if(followed, [&](const auto& one) {
    return !isSeveral || std::ranges::find(members, one.member, &BaseBodies::Member::id) == members.end();
  });
  for (std::size_t i = 0; i < sources.size(); ++i) {
    const PromoteData::Leaf* leaf = LeafOf(*data_, sources[i]);
    if (!leaf) return Fail(kFailed, 169);
    const std::uint32_t member = isSeveral ? members[members.size() - sources.size() + i].id : 0;
    followed.push_back({member, leaf->occurrence.path, sources[i].owner->GetNodeId(), sources[i].faces});
  }
  link->SetSources(std::move(followed));
  feature_->EnableAdaptive(true);
  return link->Follow();
}

// Solids become one, unless each is to stay by itself; a surface is a feature of its own, or part of the composite.
HWxResult RQxPromoteOrStitchCmdRequest::MakeFeatures(GZxSceneDoc* document, const Sources& sources) {
  using enum PromoteData::EOption;
  if (data_->IsPromoteAsComposite()) return MakeFeature(document, sources, false);
  Sources solids;
  for (const PromoteSource& source : sources) {
    const bool isSolid = source.IsSolid() && !data_->IsPromoteAsSurface();
    if (isSolid && !data_->Is(E_AsMultiSolids | E_ToIFO)) solids.push_back(source);
    else HWX_TRY(MakeFeature(document, {source}, isSolid));
  }
  return solids.empty() ? HWxResult() : MakeFeature(document, solids, true);
}

HWxResult RQxPromoteOrStitchCmdRequest::MakeFeature(GZxSceneDoc* document, const Sources& sources, bool isSolid) {
  const UloRef<QNxPart>& part = data_->GetContainingPart();
  std::vector<ZOxBODY> bodies = BodiesOf(sources);
  const bool isSeveral = bodies.size() > 1 || data_->IsPromoteAsComposite();
  const SmartPtr<RQxBaseCreateRequest> request =
      isSeveral ? RQxBaseCreateRequest::Several(part, std::move(bodies), isSolid)
                : SmartPtr<RQxBaseCreateRequest>(new RQxBaseCreateRequest(bodies.front(), part, isSolid, true, false));
  if (!request->ValidateInputs(document).IsOk() || !request->Execute(document).IsOk()) return Fail(kFailed, 148);
  feature_ = request->GetFeature();
  made_.push_back(feature_);
  return data_->IsAssociativePromote() ? Link(document, sources) : HWxResult();
}

HWxResult RQxPromoteOrStitchCmdRequest::Group(GZxSceneDoc* document) {
  const UloRef<QNxImportFileObjectCollector> file(data_->GetDestination());
  const SmartPtr<GZxChangeRequest> request =
      file ? SmartPtr<GZxChangeRequest>(new SRExInsertToIFORequest(made_, file))
           : SmartPtr<GZxChangeRequest>(new SRExMakeIFORequest(made_, {}, nullptr, false));
  return request->ValidateInputs(document).IsOk() && request->Execute(document).IsOk() ? HWxResult()
                                                                                      : Fail(kFailed, 160);
}

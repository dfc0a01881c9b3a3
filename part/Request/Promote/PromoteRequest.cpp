/*
 * Carries out a promotion: it gathers the chosen bodies as sources and puts them into a collector,
 * into an existing feature or into new ones. The part is then updated, the originals are used up
 * unless they are to be kept, and what came from an imported file is grouped. Stitching is a
 * separate way that joins sheets within collectors. feature_ and made_ hand the results of one
 * step to the next, and ValidateInputs has to come first, as the later steps use the data without
 * testing it.
 */
#include "Request/Promote/PromoteRequest.h"

#include "Main/Document/KVxPartDoc.h"
#include "Request/Promote/BaseBodies.h"
#include "Request/Promote/ImportFileObjectReq.h"
#include "Request/Promote/PromoteLink.h"
#include "gz/SVxDocUtil.h"
#include "others/wv/KVxSRERequestUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/QNxFFColor.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxEntityCopy.h"
#include "qn/part/QNxFormInWork.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/RollUtil.h"
#include "zo/entities/Bodies.h"
#include "zo/surface/Stitch.h"

namespace {
constexpr HWxSource Fail{"Request/PromoteRequest"};
constexpr std::uint32_t kFailed = 0xE04B633C, kSeveral = 0xE04B63DB, kNoPart = 0xE04B638C, kCircle = 0xE04B63DC;

// One body for each source, in the same order, which LinkToSources relies on to match members with
// sources.
std::vector<ZOxBODY> BodiesOf(const std::vector<PromoteSource>& sources) {
  std::vector<ZOxBODY> bodies;
  for (const PromoteSource& source : sources) bodies.push_back(zox::make_body(source.shape));
  return bodies;
}
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxBase::g_guid};
const RequestFacts RQxPromoteOrStitchCmdRequest::facts{kFamily, L"Create Promote", 0x604B6213, kFailed, kNoPart};

RQxPromoteOrStitchCmdRequest::RQxPromoteOrStitchCmdRequest(PromoteData* data, const UloRef<OYxCollector>& collector,
                                                           bool doHealing, bool alwaysComposite)
    : BodiesRequest(data) {
  // A request may be made without data, to be filled from a line; ValidateInputs refuses it if it
  // is still empty.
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
  // A sheet is neither solid nor wire. Stitching two solids is refused here, while a solid and a
  // sheet pass, and Stitch then leaves the solid out.
  const auto isSheet = [](const ZOxBODY& body) { return !body.Topology()->IsSolid() && !body.Topology()->IsWire(); };
  const bool hasSheets = std::ranges::any_of(all, isSheet);
  return all.empty() || (data_->Is(PromoteData::E_Stitch) && !hasSheets) ? Fail(kFailed, 47) : HWxResult();
}

// An associative promotion keeps its links in the assemblies, so their documents change along with
// the one that is worked in. Each is listed once, and a leaf without an assembly adds none.
void RQxPromoteOrStitchCmdRequest::GetOtherChangedDocuments(GZxSceneDoc* document,
                                                            std::vector<GZxSceneDoc*>& documents) {
  BodiesRequest::GetOtherChangedDocuments(document, documents);
  if (!data_ || !data_->IsAssociativePromote()) return;
  for (const PromoteData::Leaf& leaf : data_->GetLeaves()) {
    const UloRef<QNxAssembly>& owner = leaf.occurrence.owner;
    GZxSceneDoc* holder = owner ? SVxDocUtil::DocumentOf(owner) : nullptr;
    if (holder && std::ranges::find(documents, holder) == documents.end()) documents.push_back(holder);
  }
}

// Whether the target part itself is among the sources, also at another place: it would follow itself.
bool RQxPromoteOrStitchCmdRequest::HasOccurrenceOfTargetPart() const {
  // Compares the part that holds the body, not its place, so a second instance of the target
  // counts as well. Without a link there is nothing to follow and no circle.
  return data_->IsAssociativePromote() && std::ranges::any_of(data_->GetLeaves(), [&](const PromoteData::Leaf& leaf) {
           const UloRef<QNxFragment> fragment = leaf.body ? leaf.body->GetFragment() : nullptr;
           return fragment && fragment->GetContainer() == data_->GetContainingPart();
         });
}

HWxResult RQxPromoteOrStitchCmdRequest::_Execute(GZxSceneDoc* document) {
  using enum PromoteData::EOption;
  // What an imported file has given goes into it as it came.
  if (data_->Is(E_ToIFO)) data_->Set(E_AsComposite | E_AsMultiSolids | E_AsSurface | E_ToCE | E_Associative, false);
  // Stands after the options are cleared, so it doesn't apply to imported files, and before any
  // change to the document.
  if (data_->Is(E_Promote) && HasOccurrenceOfTargetPart()) return Fail(kCircle, 83);
  if (data_->Is(E_Stitch)) return Stitch();
  if (!data_->Is(E_Promote)) return {};

  Sources sources;
  HWX_TRY(GatherSources(*data_, sources));
  if (sources.empty()) return Fail(kFailed, 59);
  // The option alone isn't enough: without a feature to edit, new ones are made.
  const bool edits = data_->EditingFeature() && data_->GetFeature();
  const UloRef<QNxPart> part = edits ? QNxFormInWork::Of(data_->GetFeature()) : data_->GetContainingPart();
  QNxSpoiltNodes spoilt(part);
  // An imported file never goes to a collector. Otherwise either the option or a destination that
  // is a collector decides, and that comes before editing a feature.
  const bool goesToCollector =
      !data_->Is(E_ToIFO) && (data_->Is(E_ToCE) || UloRef<OYxCollector>(data_->GetDestination()));
  if (goesToCollector) HWX_TRY(AddToCollector(document, sources));
  else if (edits) HWX_TRY(AddToFeature(document, sources));
  else HWX_TRY(MakeFeatures(document, sources));

  if (feature_) {  // it can't be used up by itself
    std::erase_if(sources, [&](const auto& one) { return one.owner && one.owner == BaseBodies::ResultOf(feature_); });
  }
  // Before the originals go: whatever their deletion spoils, it succeeds.
  if (!RollUtil::UpdateToEnd(part).IsOk()) {
    spoilt.TellWhoRefuses();
    return Fail(kFailed, 68);
  }
  // The originals go only after the part has been updated with the new geometry, and the part is
  // updated once more without them.
  if (!data_->NeedToKeepOriginal()) {
    HWX_TRY(ConsumeSources(document, part, sources));
    if (!RollUtil::UpdateToEnd(part).IsOk()) return Fail(kFailed, 69);
  }
  return data_->Is(E_ToIFO) ? Group(document) : HWxResult();
}

// Replaces the sheets by one stitched body in the collector of the command and notes which edges
// stayed open. Solids and wires among the sources are left as they are.
HWxResult RQxPromoteOrStitchCmdRequest::Stitch() {
  Sources surfaces;
  HWX_TRY(GatherSources(*data_, surfaces));
  std::erase_if(surfaces, [](const PromoteSource& one) { return one.shape->IsSolid() || one.shape->IsWire(); });
  const std::vector<zox::TopologyPtr> sheets = ShapesOf(surfaces);
  const UloRef<OYxCollector>& collector = data_->GetCollector();
  if (!collector || sheets.empty()) return Fail(kFailed, 82);
  constexpr double kTolerance = 1e-3;
  zox::TopologyPtr stitched;
  std::vector<zox::OpenPair> open;
  HWX_TRY(zox::Stitch(surfaces.front().reference.GetId(), sheets, kTolerance, false, stitched));
  HWX_TRY(zox::FindOpenPairs(*stitched, open));
  OYxRef added;
  // Added before the old sheets are removed, so that they are all still there if it fails.
  HWX_TRY(collector->AddGeometry(zox::make_body(stitched), added));
  for (const PromoteSource& surface : surfaces) {
    // A sheet that isn't in a collector has nothing to be removed from and stays.
    if (const auto owner = surface.reference.GetCollectorObject()) owner->RemoveGeometry(surface.reference);
  }
  // Both edges of a pair are kept, so three pairs give six entries. They are named on the body in
  // the collector, not on the sheets it was made from.
  for (const zox::OpenPair& pair : open) {
    for (const zox::EntityName edge : {pair.first, pair.second}) {
      openEdges_.emplace_back(ZOxENTITY::Named(added.GetTarget(), zox::EntityKind::Edge, edge));
    }
  }
  return {};
}

// A new group is named and coloured after the surface that goes there.
UloRef<OYxCollector> RQxPromoteOrStitchCmdRequest::MakeGroup(KVxPartDoc* document, const Sources& sources) const {
  UloRef<QNxFeature> maker;
  for (const PromoteSource& source : sources) {
    // The first source that leads to a surface feature decides; the others are no longer looked
    // up.
    if (!maker) maker = sFindSurfaceFeatureOfBody(data_->GetContainingPart(), source.owner);
  }
  // The originals keep their name when they stay, so the group gets none of its own here.
  if (!maker || data_->NeedToKeepOriginal()) return document->AddConstructionGroup({});
  const UloRef<OYxCollector> group = document->AddConstructionGroup(maker->GetBrowserLabel());
  for (const UloRef<QNxNode>& user : maker->Users()) {
    // The colour is itself a node that uses the feature. A user may be some other kind of node, or
    // colour another feature, so both are tested.
    const UloRef<QNxFFColor> color(user);
    if (group && color && color->GetColoredFeature() == maker) {
      group->SetColor(OYxCollector::kGroupColor, color->GetColorName());
    }
  }
  return group;
}

// A given destination comes first. Only without one is a group made, and that needs a part
// document.
HWxResult RQxPromoteOrStitchCmdRequest::AddToCollector(GZxSceneDoc* document, const Sources& sources) {
  UloRef<OYxCollector> collector(data_->GetDestination());
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  if (!collector && part) collector = MakeGroup(part, sources);
  if (!collector) return Fail(kFailed, 106);
  for (const ZOxBODY& body : BodiesOf(sources)) {
    OYxRef added;
    HWX_TRY(collector->AddGeometry(body, added));
  }
  return {};
}

HWxResult RQxPromoteOrStitchCmdRequest::AddToFeature(GZxSceneDoc* document, const Sources& sources) {
  feature_ = data_->GetFeature();
  if (feature_->GetTemplateGUID() != QNxBase::g_guid) return Fail(kFailed, 137);
  const bool isSeveral = BaseBodies::HoldsSeveral(feature_);
  const auto link = feature_->FindAttribute<QNxAssociativeFeatureAttr>();
  // A feature that is already linked takes associative sources only, since a body without a leaf
  // would have nothing to follow.
  if (link && !data_->IsAssociativePromote()) return Fail(kFailed, 138);
  // A feature that holds one body can only have it exchanged, so it takes exactly one source.
  if (!isSeveral && sources.size() != 1) return Fail(kSeveral, 120);
  std::vector<BaseBodies::Member> members;
  zox::NewNames exchanged = link ? link->GetExchanged() : zox::NewNames();
  // With three members and two sources, adding gives five. The new ones go last, where
  // LinkToSources looks for them. With healing, or in a feature of one body, TakeOver works out
  // the members instead and notes which names were exchanged.
  if (isSeveral && !data_->Is(PromoteData::E_Healing)) {
    members = BaseBodies::Get(feature_);
    for (const PromoteSource& source : sources) members.push_back({0, source.shape});
  } else {
    HWX_TRY(BaseBodies::TakeOver(feature_, ShapesOf(sources), members, &exchanged));
  }
  HWX_TRY(BaseBodies::Put(document, feature_, members));
  if (!KVxSRERequestUtil::GetParentIFO(feature_)) made_.push_back(feature_);  // else it stays with its file
  return data_->IsAssociativePromote() ? LinkToSources(document, *data_, feature_, sources, exchanged) : HWxResult();
}

// Solids become one, unless each is to stay by itself; a surface is a feature of its own, or part of the composite.
HWxResult RQxPromoteOrStitchCmdRequest::MakeFeatures(GZxSceneDoc* document, const Sources& sources) {
  using enum PromoteData::EOption;
  if (data_->IsPromoteAsComposite()) {
    // Matters when there is just one source: E_Composite makes a composite even of that, E_Surface
    // a plain surface. Several sources are put together either way.
    return MakeFeature(document, sources, data_->Is(E_AlwaysComposite) ? E_Composite : E_Surface);
  }
  Sources solids, surfaces;
  for (const PromoteSource& source : sources) {
    (source.IsSolid() && !data_->IsPromoteAsSurface() ? solids : surfaces).push_back(source);
  }
  if (data_->Is(E_ToIFO)) return MakeFeaturesOfFile(document, solids, surfaces);
  if (!solids.empty() && !data_->IsPromoteAsMultiSolids()) {
    // Emptied by the exchange, so the loop below finds no solids. Three solids and two sheets thus
    // give three features, or five if the solids are to stay by themselves.
    HWX_TRY(MakeFeature(document, std::exchange(solids, {}), E_Solid));
  }
  for (const PromoteSource& solid : solids) HWX_TRY(MakeFeature(document, {solid}, E_Solid));
  for (const PromoteSource& surface : surfaces) HWX_TRY(MakeFeature(document, {surface}, E_Surface));
  return {};
}

// Makes features of the bodies as they came: what was one body there, or was picked by faces, stays together. A
// sheet-metal part has room for just one solid.
HWxResult RQxPromoteOrStitchCmdRequest::MakeFeaturesOfFile(GZxSceneDoc* document, const Sources& solids,
                                                           const Sources& surfaces) {
  const UloRef<QNxPart>& part = data_->GetContainingPart();
  // In a sheet-metal part the solid must be the only one and find no solid body there before it;
  // otherwise each solid becomes a composite.
  const bool hasRoom = !YLxRequestUtil::IsSheetMetalDocument(document) ||
                       (solids.size() == 1 && YLxRequestUtil::GetAvailableSolidBodies(part, part->GetBodies()).empty());
  for (const PromoteSource& solid : solids) HWX_TRY(MakeFeature(document, {solid}, hasRoom ? E_Solid : E_Composite));

  const bool areFaces = !data_->GetFaces().empty();
  // Takes runs of neighbours with the same body and place: sources from A, A, B, A give three
  // features, so what belongs together must come in a row. Picked faces make a single run of all
  // surfaces.
  for (auto first = surfaces.begin(), end = first; first != surfaces.end(); first = end) {
    const auto cameWithFirst = [&](const PromoteSource& other) {
      return areFaces || (other.body == first->body && other.place == first->place);
    };
    end = std::find_if_not(first, surfaces.end(), cameWithFirst);
    // A run of several sheets is put together in any case; this also makes a composite of a single
    // sheet if it was picked by faces or came from a node of several bodies.
    const bool isComposite = areFaces || UloRef<QNxMultiBody>(first->owner);
    HWX_TRY(MakeFeature(document, Sources(first, end), isComposite ? E_Composite : E_Surface));
  }
  return {};
}

HWxResult RQxPromoteOrStitchCmdRequest::MakeFeature(GZxSceneDoc* document, const Sources& sources, EMade made) {
  const UloRef<QNxPart>& part = data_->GetContainingPart();
  const bool isSolid = made == E_Solid;
  std::vector<ZOxBODY> bodies = BodiesOf(sources);
  // Settled before the bodies are moved into the request; only the other branch still reads
  // bodies.front().
  const bool isSeveral = bodies.size() > 1 || made == E_Composite;
  const SmartPtr<RQxBaseCreateRequest> request =
      isSeveral ? RQxBaseCreateRequest::Several(part, std::move(bodies), isSolid)
                : SmartPtr<RQxBaseCreateRequest>(new RQxBaseCreateRequest(bodies.front(), part, isSolid, true, false));
  if (!request->ValidateInputs(document).IsOk() || !request->Execute(document).IsOk()) return Fail(kFailed, 148);
  // Holds the feature made last when there are several, while made_ keeps them all for Group.
  feature_ = request->GetFeature();
  made_.push_back(feature_);
  // Linked one by one, each feature with just the sources that went into it.
  return data_->IsAssociativePromote() ? LinkToSources(document, *data_, feature_, sources) : HWxResult();
}

// Puts the new features into the imported file that is the destination, or makes a new one for
// them. An edited feature that already belongs to a file isn't in made_, so it stays where it is,
// and with nothing to group this succeeds at once.
HWxResult RQxPromoteOrStitchCmdRequest::Group(GZxSceneDoc* document) {
  if (made_.empty()) return {};
  const UloRef<QNxImportFileObjectCollector> file(data_->GetDestination());
  const SmartPtr<GZxChangeRequest> request =
      file ? SmartPtr<GZxChangeRequest>(new SRExInsertToIFORequest(made_, file))
           : SmartPtr<GZxChangeRequest>(new SRExMakeIFORequest(made_, {}, nullptr, false));
  return request->ValidateInputs(document).IsOk() && request->Execute(document).IsOk() ? HWxResult()
                                                                                       : Fail(kFailed, 160);
}

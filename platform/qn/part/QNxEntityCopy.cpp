/*
 * Keeps copies of bodies or faces, taken from parts of an assembly into a feature of another
 * occurrence, in step with their sources. QNxFollowLinks calls Follow on the links in rounds;
 * Follow lets TakeOver compare a state number for each source with the one stored on the target
 * feature, and Copy makes a new shape where they differ. The target's part is then updated, which
 * may change the source of another link, so the rounds go on until nothing moves. Links that never
 * settle are undone and their features marked sick.
 */
#include "qn/part/QNxEntityCopy.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "hwx/HWxStringResource.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/compute/HWxHospital.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxAtEnd.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxKnownNodes.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloGeometry.h"
#include "ulo/UloStream.h"
#include "ulo/UloTransaction.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Pieces.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/names/MatchFaces.h"
#include "zo/stored/Fingerprint.h"

ULO_REGISTER(QNxAssociativeFeatureAttr)
ULO_REGISTER(QNxEntityCopyFeature)

namespace {
constexpr HWxSource Fail{"qn\\QNxEntityCopy"};
constexpr uint32_t E_FaceGone = 0xE00D0150, E_Circle = 0xE04B63DC;

void BecomeSick(const UloRef<QNxFeature>& feature, uint32_t reason) {
  feature->SetSick();
  HWxHospital::AdmitPatient(feature, HWxUtil::LoadHWxMessage(reason));
}

// Widens a choice of faces to whole lumps: it marks the lumps in which pieces of the named faces
// lie, then collects the names of the faces in those lumps. The result is empty when none of the
// names is found.
std::vector<zox::EntityName> AllOfPieces(const zox::Topology& body, const std::vector<zox::EntityName>& faces) {
  const auto lumpOf = [&body](const zox::Face& face) { return body.Shells()[face.shell].lump; };
  std::vector<char> isMeant(body.Lumps().size(), false);
  for (const zox::EntityName name : faces) {
    for (const uint32_t face : zox::find_pieces(body, zox::EntityKind::Face, name))
      isMeant[lumpOf(body.Faces()[face])] = true;
  }
  std::vector<zox::EntityName> all;
  for (const zox::Face& face : body.Faces()) {
    if (isMeant[lumpOf(face)]) all.push_back(face.name);
  }
  return all;
}

// Gives the faces that stand for others the names of these, and what was split from them since names of pieces. What
// they come from is known of the copy before.
zox::TopologyPtr WithExchanged(const zox::TopologyPtr& copy, const zox::NewNames& exchanged,
                               const zox::TopologyPtr& before) {
  if (exchanged.empty()) return copy;
  zox::NewNames names = exchanged;
  // A face of the copy that itself bears the old name must give it up, or two faces would share
  // it. An old name that is also a key keeps its own exchange, since try_emplace does not
  // overwrite.
  for (const auto& [own, old] : exchanged) names.try_emplace(old, zox::Mix(old, own));  // of one that came later
  for (const zox::Face& face : copy->Faces()) {
    std::vector<zox::EntityName> pieces;
    // Walks back through the origins to an exchanged name, gathering the names passed. With 7
    // exchanged for 3 and face 9 split from 7, pieces is {9} and the walk stops at 7, so 9 becomes
    // Mix(3, 9). Reaching 0 means that the face has nothing to do with the exchange.
    zox::EntityName name = face.name;
    for (; name && !exchanged.contains(name); name = copy->Origin(name)) pieces.push_back(name);
    if (!name) continue;
    for (const zox::EntityName piece : pieces) names[piece] = zox::Mix(exchanged.at(name), piece);
  }
  const zox::TopologyPtr named = zox::WithMatched(*copy, names);
  return before ? zox::WithOrigins(*named, before->Links()->origins) : named;
}
}  // namespace

// Works on a copy in the scratch partition, so the source body stays as it is. No faces means the
// whole body. Names that are not found are passed over as long as one face is left; with none left
// the call fails.
HWxResult QNxBodyCopy::Take(const ZOxBODY& body, const std::vector<zox::EntityName>& faces, const WrgMatrix3d& place,
                            zox::TopologyPtr& taken) {
  ZOxBODY copy;
  HWX_TRY(zox::copy_body(body, copy, ZOxScratchPartition::GetScratchPartition()));
  if (s_pCopyColorsFn) s_pCopyColorsFn(body, copy);
  taken = copy.Topology();
  std::vector<char> isChosen(taken->Faces().size(), faces.empty());
  for (const zox::EntityName face : faces) {
    for (const uint32_t piece : zox::find_pieces(*taken, zox::EntityKind::Face, face)) isChosen[piece] = true;
  }
  const auto count = std::ranges::count(isChosen, char{true});
  if (count == 0) return Fail(E_FaceGone, 46);
  if (static_cast<size_t>(count) < isChosen.size()) {
    HWX_TRY(zox::KeepFaces(
        *copy.Topology(), [&](uint32_t face) { return isChosen[face] != 0; }, taken));
  }
  return zox::Transform(*taken, place, taken);
}

// 0 stands for a member never taken over. It differs from the state of a source that is gone, so
// such a source is still handled once.
uint64_t QNxAssociativeFeatureAttr::GetState(uint32_t member) const {
  const auto state = states_->find(member);
  return state == states_->end() ? 0 : state->second;
}

void QNxAssociativeFeatureAttr::SetState(uint32_t member, uint64_t state) {
  std::map<uint32_t, uint64_t> states = states_;
  states[member] = state;
  states_ = std::move(states);
}

// Reads the sources in their earlier form and widens each to a Source. The overload below does the
// reverse and writes only the FirstSource part of each.
void QNxEntityCopyFeature::FirstSources(UloStream& stream) {
  std::vector<Source> sources;
  for (FirstSource& source : stream.Get<std::vector<FirstSource>>()) sources.push_back({std::move(source)});
  sources_.Raw() = std::move(sources);
}

void QNxEntityCopyFeature::FirstSources(UloBaseStream& stream) {
  stream.Put(std::vector<FirstSource>(sources_->begin(), sources_->end()));
}

UloRef<QNxAssembly> QNxEntityCopyFeature::GetAssembly() const {
  return UloRef<QNxAssembly>(GetFragment()->GetContainer());
}

std::vector<UloRef<QNxEntityCopyFeature>> QNxEntityCopyFeature::AllOf(const UloRef<QNxAssembly>& assembly) {
  std::vector<UloRef<QNxEntityCopyFeature>> links;
  for (const UloRef<QNxNode>& node : assembly->GetFragment()->GetNodes()) {
    if (const UloRef<QNxEntityCopyFeature> link(node); link) links.push_back(link);
  }
  return links;
}

// Needs both path and node id to match, because one part can occur several times in the assembly
// with the same feature in it.
UloRef<QNxEntityCopyFeature> QNxEntityCopyFeature::Find(const UloRef<QNxAssembly>& assembly,
                                                        const QNxPassiveOccPath& target,
                                                        const UloRef<QNxFeature>& feature) {
  for (const UloRef<QNxEntityCopyFeature>& link : AllOf(assembly)) {
    if (link->target_ == target && link->feature_ == feature->GetNodeId()) return link;
  }
  return {};
}

void QNxEntityCopyFeature::SetSources(std::vector<Source> sources) {
  sources_ = std::move(sources);
  // Noted together with the sources, since AreLost judges their nodes, and the target's, against
  // this value.
  noted_ = QNxKnownNodes::Note(GetAssembly());
}

bool QNxEntityCopyFeature::AreLost(const QNxPassiveOccPath& path, uint32_t node) const {
  // The node id is put behind the instances: path 4, 9 and node 17 are looked up as 4, 9, 17.
  std::vector<uint32_t> way = path.Instances();
  way.push_back(node);
  return QNxKnownNodes::AreLost(GetAssembly(), way, noted_);
}

UloRef<QNxBody> QNxEntityCopyFeature::BodyOf(const Source& source) const {
  const UloRef<QNxPart> part = GetAssembly()->FindPart(source.path);
  return UloRef<QNxBody>(part && !AreLost(source.path, source.body) ? part->GetFragment()->GetNode(source.body)
                                                                    : nullptr);
}

UloRef<QNxFeature> QNxEntityCopyFeature::GetTarget() const {
  const UloRef<QNxPart> part = AreLost(target_, feature_) ? nullptr : GetAssembly()->FindPart(target_);
  return UloRef<QNxFeature>(part ? part->GetFragment()->GetNode(feature_) : nullptr);
}

// Sums up how the source looks and where it stands in one number. No value means that the part
// cannot be found but is not known to be gone either; TakeOver then leaves the copy alone.
std::optional<uint64_t> QNxEntityCopyFeature::StateOf(const Source& source) const {
  constexpr uint64_t kGone = 1;
  const UloRef<QNxAssembly> assembly = GetAssembly();
  const UloRef<QNxPart> part = assembly->FindPart(source.path);
  if (!part && !assembly->IsGone(source.path)) return {};
  const UloRef<QNxBody> body = BodyOf(source);
  const QNxAtEnd whole(part ? part->GetFragment() : nullptr);
  if (!body || !body->Present()) return kGone;
  // Taken relative to the target, so moving both occurrences together does not count as a change.
  const WrgMatrix3d place = assembly->GetPlace(target_).inverse() * assembly->GetPlace(source.path);
  const uint64_t look = QNxBodyCopy::s_pLookFn ? QNxBodyCopy::s_pLookFn(body) : zox::Fingerprint(*body->Present());
  uint64_t state = zox::Mix(kGone, look);
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 4; ++column) {
      const double steps = std::round(place(row, column) * 1e9);  // what rounding leaves is no move
      // Adding 0.0 turns -0.0 into +0.0; their bits differ, and an entry that rounds to zero from
      // below would otherwise look like a move.
      state = zox::Mix(state, std::bit_cast<uint64_t>(steps + 0.0));
    }
  }
  return state;
}

// Copies a source; null when it is gone, which leaves its place empty: then the feature is sick until it is back, or
// forgotten. So does a solid that has become open, for later features take the copy for one.
ZOxBODY QNxEntityCopyFeature::Copy(const Source& source, const UloRef<QNxBody>& input,
                                   const zox::NewNames& exchanged) const {
  const UloRef<QNxAssembly> assembly = GetAssembly();
  const UloRef<QNxBody> body = BodyOf(source);
  zox::TopologyPtr shape;
  if (body) {
    const QNxAtEnd whole(body->GetFragment());
    const ZOxBODY present = body->GetModelerBody();
    if (!present) return {};
    const auto faces = source.isPiece ? AllOfPieces(*present.Topology(), source.faces) : source.faces;
    // Faces were chosen, but none of their pieces is left. An empty list must not reach Take,
    // which would copy the whole body.
    if (faces.empty() != source.faces.empty()) return {};
    const WrgMatrix3d place = assembly->GetPlace(target_).inverse() * assembly->GetPlace(source.path);
    if (!QNxBodyCopy::Take(present, faces, place, shape).IsOk()) return {};
  }
  if (!shape) return {};
  if (input->GetType() == OWx::eSolid && !shape->IsSolid()) return {};
  if (QNxBodyCopy::s_pCopyStylesFn) QNxBodyCopy::s_pCopyStylesFn(*shape, body, GetTarget());
  const UloRef<QNxMultiBody> several(input);
  // The copy's names are built on the feature's node id, not on the source. With several bodies
  // the member is mixed in, so that copies within one feature get different names.
  const zox::FeatureName name = several ? zox::Mix(input->GetNodeId(), source.member) : input->GetNodeId();
  const ZOxBODY before = several ? several->GetModelerBody(source.member) : input->GetModelerBody();
  return zox::make_body(WithExchanged(zox::Renamed(*shape, name), exchanged, before.Topology()));
}

// Whether one of several faces of the source is gone: the copy goes on with the others.
bool QNxEntityCopyFeature::LacksFace(const Source& source) const {
  const UloRef<QNxBody> body = BodyOf(source);
  const QNxAtEnd whole(body ? body->GetFragment() : nullptr);
  const zox::TopologyPtr shape = body ? body->Present() : nullptr;
  const auto isGone = [&](zox::EntityName face) {
    return zox::find_pieces(*shape, zox::EntityKind::Face, face).empty();
  };
  return shape && !source.isPiece && std::ranges::any_of(source.faces, isGone);
}

// Whether the feature still has what came from the source.
static bool IsMember(const QNxEntityCopyFeature::Source& source, const UloRef<QNxBody>& input) {
  const UloRef<QNxMultiBody> several(input);
  return !several || std::ranges::count(several->GetWrapperNodeIds(), source.member) > 0;
}

// Replaces the copies whose source has another state than the one stored, and tells whether there
// were any. It only marks the feature as edited; Follow does the update.
bool QNxEntityCopyFeature::TakeOver() {
  const UloRef<QNxFeature> feature = GetTarget();
  const auto taken = feature ? feature->FindAttribute<QNxAssociativeFeatureAttr>() : nullptr;
  const UloRef<QNxBody> input = taken ? feature->State<QNxBody>(QNxBase::kInput) : nullptr;
  if (!input) return false;
  const UloRef<QNxMultiBody> several(input);
  bool isDue = false;
  for (const Source& source : *sources_) {
    if (!IsMember(source, input)) continue;
    const std::optional<uint64_t> state = StateOf(source);
    // Skipped before Copy is called, so a source without change costs no new shape.
    if (!state || state == taken->GetState(source.member)) continue;
    const ZOxBODY copy = Copy(source, input, taken->GetExchanged());
    if (several) several->Replace(source.member, copy);
    else input->SetModelerBody(copy);
    // Stored even when the copy came out null. Otherwise the same source would be due again in
    // each round and its link would look circular.
    taken->SetState(source.member, *state);
    isDue = true;
  }
  if (isDue) feature->MarkEdited(true);
  return isDue;
}

// Tells whether the link moved. The part is updated before the feature's health is asked for, so
// that an illness from this very update is seen and its reason is not replaced by the missing
// face.
bool QNxEntityCopyFeature::Follow() {
  if (!TakeOver()) return false;
  const UloRef<QNxFeature> feature = GetTarget();
  (void)UloRef<QNxPart>(feature->GetFragment()->GetContainer())->UpdateComponent(false, nullptr);  // tells by itself
  const auto lacksFace = [&, input = feature->State<QNxBody>(QNxBase::kInput)](const Source& source) {
    return IsMember(source, input) && LacksFace(source);
  };
  if (std::ranges::any_of(*sources_, lacksFace) && feature->IsHealthy()) BecomeSick(feature, E_FaceGone);
  return true;
}

// Brings the links of the assembly and the assemblies it gives to rest. Links that feed each other
// in a circle show up only in the result by never resting, so each attempt runs in a child
// transaction that can be undone.
HWxResult QNxFollowLinks(const UloRef<QNxAssembly>& assembly) {
  std::vector<UloRef<QNxEntityCopyFeature>> links;
  for (const UloRef<QNxAssembly>& each : assembly->GetAssemblies()) {
    std::ranges::copy(QNxEntityCopyFeature::AllOf(each), std::back_inserter(links));
  }
  std::vector<UloRef<QNxFeature>> circular;
  for (bool isDone = links.empty(); !isDone;) {
    UloTransaction::Child rounds;
    std::vector<UloRef<QNxEntityCopyFeature>> moving;
    // One round more than there are links: in the worst order a chain of 3 settles one link per
    // round, and the fourth round finds nothing moving. Whatever still moves in the last round is
    // taken for circular.
    for (size_t round = 0; round <= links.size(); ++round) {
      moving.clear();
      for (const UloRef<QNxEntityCopyFeature>& link : links) {
        if (link->Follow()) moving.push_back(link);
      }
      if (moving.empty()) break;
    }
    isDone = moving.empty();
    if (isDone) {
      rounds.Commit();
      continue;
    }
    rounds.Abort();
    // The moving links are dropped and the others start again from the state before the attempt.
    // Each retry has at least one link fewer, so the loop ends.
    for (const UloRef<QNxEntityCopyFeature>& link : moving) {
      std::erase(links, link);
      circular.push_back(link->GetTarget());
    }
  }
  // Done after the loop, outside the child transactions, so that no Abort takes the marks back.
  for (const UloRef<QNxFeature>& feature : circular) BecomeSick(feature, E_Circle);
  return {};
}

#include "qn/part/QNxEntityCopy.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "hwx/HWxStringResource.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/compute/HWxHospital.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloGeometry.h"
#include "ulo/UloStream.h"
#include "ulo/UloTransaction.h"
#include "zo/Bodies.h"
#include "zo/Entities.h"
#include "zo/Fingerprint.h"
#include "zo/Operations.h"
#include "zo/Pieces.h"

ULO_REGISTER(QNxAssociativeFeatureAttr)
ULO_REGISTER(QNxEntityCopyFeature)

namespace {
constexpr HWxSource Fail{"qn\\QNxEntityCopy"};
constexpr uint32_t E_FaceGone = 0xE00D0150, E_Circle = 0xE04B63DC;

UloRef<QNxBody> BodyOf(const UloRef<QNxPart>& part, uint32_t id) {
  return UloRef<QNxBody>(part ? part->GetFragment()->GetNode(id) : nullptr);
}
}  // namespace

HWxResult QNxBodyCopy::Take(const ZOxBODY& body, const std::vector<zox::EntityId>& faces, const WrgMatrix3d& place,
                            zox::TopologyPtr& taken) {
  ZOxBODY copy;
  HWX_TRY(zox::copy_body(body, copy, ZOxScratchPartition::GetScratchPartition()));
  if (s_pCopyColorsFn) s_pCopyColorsFn(body, copy);
  taken = copy.Topology();
  std::vector<char> isChosen(taken->Faces().size(), faces.empty());
  for (const zox::EntityId face : faces) {
    for (const uint32_t piece : zox::find_pieces(*taken, zox::EntityKind::Face, face)) isChosen[piece] = true;
  }
  const auto count = std::ranges::count(isChosen, char{true});
  if (count == 0) return Fail(E_FaceGone, 46);
  if (static_cast<size_t>(count) < isChosen.size()) {
    HWX_TRY(zox::KeepFaces(*copy.Topology(), [&](uint32_t face) { return isChosen[face] != 0; }, taken));
  }
  return zox::Transform(*taken, place, taken);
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

UloRef<QNxEntityCopyFeature> QNxEntityCopyFeature::Find(const UloRef<QNxAssembly>& assembly,
                                                        const QNxPassiveOccPath& target,
                                                        const UloRef<QNxFeature>& feature) {
  for (const UloRef<QNxEntityCopyFeature>& link : AllOf(assembly)) {
    if (link->target_ == target && link->feature_ == feature->GetNodeId()) return link;
  }
  return {};
}

UloRef<QNxFeature> QNxEntityCopyFeature::GetTarget() const {
  const UloRef<QNxPart> part = GetAssembly()->FindPart(target_);
  return UloRef<QNxFeature>(part ? part->GetFragment()->GetNode(feature_) : nullptr);
}

uint64_t QNxEntityCopyFeature::GetState() const {
  const UloRef<QNxAssembly> assembly = GetAssembly();
  const WrgMatrix3d fromTarget = assembly->GetPlace(target_).inverse();
  uint64_t state = 1;
  for (const Source& source : *sources_) {
    const UloRef<QNxPart> part = assembly->FindPart(source.path);
    if (!part) return 0;
    const UloRef<QNxBody> body = BodyOf(part, source.body);
    const zox::TopologyPtr shape = body ? body->Present() : nullptr;
    const WrgMatrix3d place = fromTarget * assembly->GetPlace(source.path);
    state = zox::Mix(state, shape ? zox::Fingerprint(*shape) : 0);
    for (int row = 0; row < 3; ++row) {
      for (int column = 0; column < 4; ++column) {
        const double steps = std::round(place(row, column) * 1e9);  // what rounding leaves is no move
        state = zox::Mix(state, std::bit_cast<uint64_t>(steps + 0.0));
      }
    }
  }
  return state;
}

bool QNxEntityCopyFeature::IsDue() const {
  const UloRef<QNxFeature> feature = GetTarget();
  const auto followed = feature ? feature->FindAttribute<QNxAssociativeFeatureAttr>() : nullptr;
  const uint64_t state = followed ? GetState() : 0;
  return state != 0 && followed->GetState() != state;
}

// A source that is gone leaves its place empty: then the feature is sick until it is back, or forgotten.
HWxResult QNxEntityCopyFeature::Follow() {
  const UloRef<QNxAssembly> assembly = GetAssembly();
  const UloRef<QNxFeature> feature = GetTarget();
  const UloRef<QNxBody> input = feature ? feature->State<QNxBody>(QNxBase::kInput) : nullptr;
  if (!input) return {};
  const UloRef<QNxMultiBody> several(input);
  const WrgMatrix3d fromTarget = assembly->GetPlace(target_).inverse();
  for (const Source& source : *sources_) {
    const UloRef<QNxBody> body = BodyOf(assembly->FindPart(source.path), source.body);
    const ZOxBODY present = body ? body->GetModelerBody() : ZOxBODY();
    zox::TopologyPtr shape;
    const bool isThere =
        present &&
        QNxBodyCopy::Take(present, source.faces, fromTarget * assembly->GetPlace(source.path), shape).IsOk();
    const zox::FeatureId name = several ? zox::Mix(input->GetNodeId(), source.member) : input->GetNodeId();
    if (isThere && QNxBodyCopy::s_pCopyStylesFn) QNxBodyCopy::s_pCopyStylesFn(*shape, body, feature);
    const ZOxBODY taken = isThere ? zox::make_body(zox::Renamed(*shape, name)) : ZOxBODY();
    if (several) several->Replace(source.member, taken);
    else input->SetModelerBody(taken);
  }
  feature->FindAttribute<QNxAssociativeFeatureAttr>()->SetState(GetState());
  feature->MarkEdited(true);
  (void)UloRef<QNxPart>(feature->GetFragment()->GetContainer())->UpdateComponent(false, nullptr);  // tells by itself
  return {};
}

HWxResult QNxFollowLinks(const UloRef<QNxAssembly>& assembly) {
  std::vector<UloRef<QNxEntityCopyFeature>> links = QNxEntityCopyFeature::AllOf(assembly);
  std::vector<UloRef<QNxFeature>> circular;
  for (bool isDone = links.empty(); !isDone;) {
    UloTransaction::Child rounds;
    std::vector<UloRef<QNxEntityCopyFeature>> moving;
    for (size_t round = 0; round <= links.size(); ++round) {
      moving.clear();
      for (const UloRef<QNxEntityCopyFeature>& link : links) {
        if (!link->IsDue()) continue;
        HWX_TRY(link->Follow());
        moving.push_back(link);
      }
      if (moving.empty()) break;
    }
    isDone = moving.empty();
    if (isDone) {
      rounds.Commit();
      continue;
    }
    rounds.Abort();
    for (const UloRef<QNxEntityCopyFeature>& link : moving) {
      std::erase(links, link);
      circular.push_back(link->GetTarget());
    }
  }
  for (const UloRef<QNxFeature>& feature : circular) {
    feature->SetSick();
    HWxHospital::AdmitPatient(feature, HWxUtil::LoadHWxMessage(E_Circle));
  }
  return {};
}

#include "qn/compute/QNxFittedCopy.h"

#include <algorithm>
#include <map>
#include <unordered_set>

#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Parts.h"
#include "zo/cut/Operations.h"
#include "zo/edges/BreakEdges.h"
#include "zo/entities/SameMeeting.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\QNxFittedCopy"};
constexpr uint32_t E_EdgeGone = 0xE00D0137;

// All names that faces of the body have, or had before they were split or joined
std::unordered_set<zox::EntityName> NamesIn(const zox::Topology& body) {
  std::unordered_set<zox::EntityName> names;
  for (const zox::Face& face : body.Faces()) names.insert(face.name);
  for (const zox::Origins* all : {&body.Links()->origins, &body.Links()->joined}) {
    for (const auto& [face, whole] : *all) names.insert({face, whole});
  }
  return names;
}

// New names for what a feature has made in the place of a copy, and the old ones for all else. `first` has the names of
// what it made in its own place.
zox::TopologyPtr Named(const zox::Topology& made, const zox::Topology& before, const QNxFittedCopy::At& at,
                       const zox::NewNames& first, zox::NewNames names) {
  const std::unordered_set<zox::EntityName> old = NamesIn(before);
  for (const zox::EntityName face : NamesIn(made)) {
    zox::EntityName whole = face;
    while (whole && !old.contains(whole)) whole = made.Origin(whole);
    const auto known = first.find(face);
    if (!whole) names.insert_or_assign(face, NameInCopy(at.names, known == first.end() ? face : known->second));
  }
  return zox::Renamed(made, names);
}
}  // namespace

HWxResult QNxFittedCopy::FindTools(const At& at, const QNxFeatureStep::Look& look, std::vector<QNxTool>& tools) {
  QNxFeatureStep step(feature_, nullptr);
  step.LookIn(SeenFrom(at.place, at, look));
  HWX_TRY(step.Run());
  QNxToolSearch search(pattern_, BBox());
  for (const QNxFeatureStep::Use& use : step.Uses()) {
    if (use.changed) HWX_TRY(search.AddChange(use.body, use.before.value_or(nullptr), use.shape));
  }
  tools = search.Found();
  return {};
}

HWxResult QNxFittedCopy::ChangeBodies(const At& at, const QNxFeatureStep::Look& look,
                                      std::vector<QNxFeatureStep::Use>& changed) {
  // Broken edges are alike everywhere; faces turn about something that stands at the first place.
  const bool stays = feature_->GetKind()->follows == QNxFeatureKind::kEdges;
  bool isAnyThere = false, isLost = false;
  first_.clear();
  QNxFeatureStep step(feature_, nullptr);
  step.LookIn(SeenFrom(stays ? WrgMatrix3d() : at.place, at, look));
  step.SeekBy([&](const QNxBrepId& given, const zox::Topology& shape) {
    const Names found = Find(given, stays ? at.place : WrgMatrix3d(), shape, isLost);
    isAnyThere = isAnyThere || ((!stays || given.GetFoundKind() == zox::EntityKind::Edge) && !found.empty());
    return found;
  });
  HWxResultMessageParent messages;
  const HWxResult made = step.Run();
  if (isLost || !isAnyThere) messages.AbortMessages();
  if (isLost) return Fail(E_EdgeGone, 94);
  if (!isAnyThere) return {};
  HWX_TRY(made);
  for (const QNxFeatureStep::Use& use : step.Uses()) {
    if (!use.changed) continue;
    zox::TopologyPtr shape = Named(*use.shape, **use.before, at, first_, Exchanged(at, use.body));
    if (!stays) HWX_TRY(zox::Transform(*shape, at.place, shape));
    changed.push_back(use);
    changed.back().shape = shape;
  }
  return {};
}

QNxFeatureStep::Look QNxFittedCopy::SeenFrom(const WrgMatrix3d& place, const At& at, const QNxFeatureStep::Look& look) {
  return [this, place, &at, &look](const UloRef<QNxBody>& body) {
    zox::TopologyPtr shape = look(body);
    const auto move = [&] { return zox::Transform(*shape, place.inverse(), shape); };
    return shape && zox::Attempt(move) ? zox::Renamed(*shape, Exchanged(at, body)) : nullptr;
  };
}

zox::NewNames QNxFittedCopy::Exchanged(const At& at, const UloRef<QNxBody>& body) {
  zox::NewNames names;
  for (const zox::EntityName face : OwnFaces(body)) {
    const zox::EntityName copy = NameInCopy(at.names, face);
    names.emplace(face, copy);
    names.emplace(copy, face);
  }
  return names;
}

const QNxFittedCopy::Names& QNxFittedCopy::OwnFaces(const UloRef<QNxBody>& body) {
  const auto known = std::ranges::find(own_, body, &decltype(own_)::value_type::first);
  if (known != own_.end()) return known->second;
  std::map<zox::EntityName, std::set<zox::EntityName>> faces;  // by what people see in them
  for (const zox::TopologyPtr& shape : {body->Before(feature_), body->After(feature_)}) {
    if (!shape) continue;
    const auto add = [&](zox::EntityName face) { faces[zox::WholeOf(*shape, face)].insert(face); };
    for (const zox::Face& face : shape->Faces()) add(face.name);
    for (const auto& [part, _] : shape->Links()->joined) add(part);
  }
  Names& own = own_.emplace_back(body, Names()).second;
  for (auto& [whole, pieces] : faces) {
    if (!repeated_.contains(QNxFaceOrigin::StepOf(*body, whole, feature_->GetChronoId() + 1))) continue;
    pieces.insert(whole);
    own.insert(own.end(), pieces.begin(), pieces.end());
  }
  return own;
}

QNxFittedCopy::Names QNxFittedCopy::Find(const QNxBrepId& given, const WrgMatrix3d& place, const zox::Topology& shape,
                                         bool& isLost) {
  Names found;
  zox::TopologyPtr before = given.GetBody()->Before(feature_);
  if (!before || !zox::Attempt([&] { return zox::Transform(*before, place, before); })) return found;
  const Names& own = OwnFaces(given.GetBody());
  const auto isOwn = [&](const zox::Topology& of, std::uint32_t face) {
    return std::ranges::any_of(own, [&](zox::EntityName one) { return zox::IsFrom(of, face, one); });
  };
  const zox::EntityKind kind = given.GetFoundKind();
  const auto add = [&](std::uint32_t edge, std::uint32_t there) {
    found.push_back(shape.Edges()[there].name);
    const zox::FeatureName feature = zox::NameOfNode(feature_->GetNodeId());
    const zox::EntityName first = zox::NameOfBroken(feature, *before, edge);
    const bool isTaken = std::ranges::any_of(first_, [&](const auto& name) { return name.second == first; });
    if (!isTaken) first_.emplace(zox::NameOfBroken(feature, shape, there), first);
  };
  for (const zox::EntityName name : given.FindIn(*before)) {
    const std::uint32_t index = before->Find(kind, name);
    const std::vector<std::uint32_t> faces = zox::FacesAround(*before, kind, index);
    const auto owned = std::ranges::count_if(faces, [&](std::uint32_t face) { return isOwn(*before, face); });
    if (owned == std::ssize(faces)) return given.FindIn(shape);
    if (kind == zox::EntityKind::Face) {  // beside the edges
      for (const zox::Border& border : zox::BordersOf(*before, index)) {
        if (!isOwn(*before, border.face)) continue;
        for (const zox::Border& same : zox::FindSameMeeting(*before, border.edge, shape, isOwn)) {
          found.push_back(shape.Faces()[same.face].name);
        }
      }
    } else if (owned > 0) {
      for (const zox::Border& same : zox::FindSameMeeting(*before, index, shape, isOwn)) add(index, same.edge);
    } else {
      const std::vector<std::uint32_t> there = zox::FindAlong(*before, index, shape);
      for (const std::uint32_t edge : there) add(index, edge);
      isLost = isLost || there.empty();
    }
  }
  return found;
}

/*
 * Runs one feature again for one place of a pattern by giving a QNxFeatureStep other eyes: LookIn
 * shows it bodies that are moved and have names swapped, and SeekBy hands it the entities found
 * there in place of those it was given. Change does the run for ChangeBodies and SeeChange, which
 * then put names and positions right; FindTools and ChangeWhole set up steps of their own. Find
 * fills first_ while the step runs, and Named reads it afterwards, so both belong to the same
 * place. own_ is kept for the life of the object, since the faces of the repeated features do not
 * depend on the place.
 */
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
constexpr uint32_t E_NotThere = 0xE00D0137, E_CannotFollow = 0xE00D0138;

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
    // Goes up from a face to what it was split from until a name turns up that the body had
    // before. If there is none, the feature has made the face here, and it gets a name of the
    // copy; a face with a known ancestor gets only what the caller put in names.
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
  QNxToolSearch search(pattern_, BBox());
  // The bodies are moved by the inverse of the place, so the feature is computed where it was made
  // and its tools come out there, to be placed later like those of any other original.
  step.LookIn(SeenFrom(at.place, at, look));
  if (feature_->GetKind()->hasTools) {
    step.SearchTools(search);
    step.SeekBy([&](const QNxBrepId& given, const zox::Topology& shape) {
      const Names found = FindOver(given, shape);
      return found.empty() ? given.FindIn(shape) : found;  // the same one, as far as it extends
    });
  }
  HWX_TRY(step.Run());
  for (const QNxFeatureStep::Use& use : step.Uses()) {
    if (use.changed) HWX_TRY(search.AddChange(use.body, use.before.value_or(nullptr), use.shape));
  }
  tools = search.Found();
  return {};
}

bool QNxFittedCopy::StaysThere() const { return feature_->GetKind()->follows == QNxFeatureKind::kEdges; }

HWxResult QNxFittedCopy::Change(const At& at, const QNxFeatureStep::Look& look,
                                std::vector<QNxFeatureStep::Use>& changed) {
  // There are two ways to run. If the feature stays, the bodies are left where they are, and Find
  // moves the old body to the place to compare. Otherwise the bodies come to the feature, and Find
  // compares with no move at all.
  const bool stays = StaysThere();
  bool isAsked = false, isAnyThere = false, isLost = false;
  first_.clear();
  QNxFeatureStep step(feature_, nullptr);
  const QNxFeatureStep::Look seen = SeenFrom(stays ? WrgMatrix3d() : at.place, at, look);
  // A body that the feature only refers to is shown as it was before the feature, neither moved
  // nor renamed.
  step.LookIn([&](const UloRef<QNxBody>& body) { return IsChanged(body) ? seen(body) : body->Before(feature_); });
  step.SeekBy([&](const QNxBrepId& given, const zox::Topology& shape) {
    if (!IsChanged(given.GetBody())) return given.FindIn(shape);
    const Names found = Find(given, stays ? at.place : WrgMatrix3d(), shape, isLost);
    isAsked = true;
    // When the bodies stay, a face that is found does not count by itself: without an edge there
    // is nothing to break at this place.
    isAnyThere = isAnyThere || ((!stays || given.GetFoundKind() == zox::EntityKind::Edge) && !found.empty());
    return found;
  });
  HWxResultMessageParent messages;
  const HWxResult made = step.Run();
  const bool isHidden = isAsked && !isAnyThere;
  // A lost entity fails the place even if others were found, so it is tested first. If entities
  // were asked for and none was there, the place is passed over as a success with nothing in
  // changed. In both cases the result of the run is ignored and its messages are dropped, as it
  // had too little to work on.
  if (isLost || isHidden) messages.AbortMessages();
  if (isLost) return Fail(E_NotThere, 94);
  if (isHidden) return {};
  HWX_TRY(made);
  for (const QNxFeatureStep::Use& use : step.Uses()) {
    if (!use.changed) continue;
    if (!use.before.value_or(nullptr) || !use.shape) return Fail(E_CannotFollow, 95);  // it makes or uses up bodies
    changed.push_back(use);
  }
  return {};
}

HWxResult QNxFittedCopy::ChangeBodies(const At& at, const QNxFeatureStep::Look& look,
                                      std::vector<QNxFeatureStep::Use>& changed) {
  HWX_TRY(Change(at, look, changed));
  for (QNxFeatureStep::Use& use : changed) {
    // The step saw originals and copies with their names swapped. Swapping them once more gives
    // each its own name back, and new faces are named after the occurrences. This comes before the
    // move, while shape and before still go by the same names.
    use.shape = Named(*use.shape, **use.before, at, first_, Exchanged(at, use.body));
    if (!StaysThere()) HWX_TRY(zox::Transform(*use.shape, at.place, use.shape));
  }
  return {};
}

HWxResult QNxFittedCopy::SeeChange(const At& at, const QNxFeatureStep::Look& look,
                                   std::vector<QNxFeatureStep::Use>& changed) {
  HWX_TRY(Change(at, look, changed));
  for (QNxFeatureStep::Use& use : changed) {
    // With no names of occurrences and nothing to swap back, the result keeps the names that the
    // feature sees, and new faces go by those in first_.
    use.shape = Named(*use.shape, **use.before, {at.place, {}}, first_, {});
    if (!StaysThere()) continue;
    // A feature that stays was computed at the copy, so both shapes have to be brought back. For
    // all others they are in the feature's own place already.
    for (zox::TopologyPtr* shape : {&*use.before, &use.shape}) {
      HWX_TRY(zox::Transform(**shape, at.place.inverse(), *shape));
    }
  }
  return {};
}

HWxResult QNxFittedCopy::ChangeWhole(std::span<const At> all, const QNxFeatureStep::Look& look,
                                     std::vector<QNxFeatureStep::Use>& changed) {
  QNxFeatureStep step(feature_, nullptr);
  step.LookIn(look);
  step.SeekBy([&](const QNxBrepId& given, const zox::Topology& shape) {
    Names found = given.FindIn(shape);
    const zox::EntityKind kind = given.GetFoundKind();
    for (const At& at : all) {
      bool isLost = false;  // the first one is enough
      const zox::TopologyPtr there = zox::Renamed(shape, Exchanged(at, given.GetBody()));
      for (const zox::EntityName name : Find(given, at.place, *there, isLost)) {
        // The name found belongs to the renamed shape, while the step knows only the names in
        // shape. The index leads from one to the other, which relies on renaming to leave the
        // order of the entities as it is.
        found.push_back(shape.Name(kind, there->Find(kind, name)));
      }
    }
    return found;
  });
  HWX_TRY(step.Run());
  std::ranges::copy_if(step.Uses(), std::back_inserter(changed), &QNxFeatureStep::Use::changed);
  return {};
}

bool QNxFittedCopy::IsChanged(const UloRef<QNxBody>& body) const { return body && body->IsChangedBy(feature_); }

QNxFeatureStep::Look QNxFittedCopy::SeenFrom(const WrgMatrix3d& place, const At& at, const QNxFeatureStep::Look& look) {
  // The place is copied into the function, but at and look are held by reference and must outlive
  // the step that calls it. A body that is not there or cannot be moved is shown as null.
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
    // Both directions are entered, so the same map applied twice gives the first names again.
    // ChangeBodies needs this to undo what SeenFrom did.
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
  // An empty list is kept as well, so a body is examined once. The reference returned holds only
  // until a further body is added, as own_ may then move its elements.
  Names& own = own_.emplace_back(body, Names()).second;
  for (auto& [whole, pieces] : faces) {
    // The origin is asked for the whole face, and its pieces follow it. The limit is one past the
    // feature's own number, so that faces it made itself count too.
    if (!repeated_.contains(QNxFaceOrigin::StepOf(*body, whole, feature_->GetChronoId() + 1))) continue;
    pieces.insert(whole);
    own.insert(own.end(), pieces.begin(), pieces.end());
  }
  return own;
}

QNxFittedCopy::Names QNxFittedCopy::FindOver(const QNxBrepId& given, const zox::Topology& shape) const {
  Names found;
  const zox::TopologyPtr before = given.GetBody()->Before(feature_);
  for (const zox::EntityName name : before ? given.FindIn(*before) : Names()) {
    for (const std::uint32_t face : zox::FindOver(*before, before->Find(zox::EntityKind::Face, name), shape)) {
      found.push_back(shape.Faces()[face].name);
    }
  }
  return found;
}

QNxFittedCopy::Names QNxFittedCopy::Find(const QNxBrepId& given, const WrgMatrix3d& place, const zox::Topology& shape,
                                         bool& isLost) {
  Names found;
  zox::TopologyPtr before = given.GetBody()->Before(feature_);
  // With no earlier shape to compare with, nothing is found, but nothing is called lost either.
  if (!before || !zox::Attempt([&] { return zox::Transform(*before, place, before); })) return found;
  const Names& own = OwnFaces(given.GetBody());
  const auto hasOwn = [&](std::uint32_t face) {
    return std::ranges::any_of(own, [&](zox::EntityName one) { return zox::IsFrom(*before, face, one); });
  };
  // A face of the body stays one when it takes in some of theirs, as where a cut has gone down to it.
  const auto isOwn = [&](const zox::Topology& of, std::uint32_t face) {
    const auto isIt = [&](zox::EntityName name) {
      return std::ranges::any_of(own, [&](zox::EntityName one) { return of.ComesFrom(name, one); });
    };
    // Stricter than hasOwn: the face and all parts joined into it must come from the repeated
    // features. A floor of the body that has taken in the bottom of a pocket passes hasOwn but not
    // isOwn.
    return isIt(of.Faces()[face].name) && std::ranges::all_of(zox::PartsOf(of, face), [&](std::uint32_t part) {
             return isIt(of.Links()->joined[part].first);
           });
  };
  const zox::EntityKind kind = given.GetFoundKind();
  const auto add = [&](std::uint32_t edge, std::uint32_t there) {
    found.push_back(shape.Edges()[there].name);
    const zox::FeatureName feature = zox::NameOfNode(feature_->GetNodeId());
    const zox::EntityName first = zox::NameOfBroken(feature, *before, edge);
    // Each name of the original goes to one new face at most. If one edge is found as two pieces,
    // the first takes the name of the original's face, and the second keeps the one made from its
    // own edge, so the two do not clash.
    const bool isTaken = std::ranges::any_of(first_, [&](const auto& name) { return name.second == first; });
    if (!isTaken) first_.emplace(zox::NameOfBroken(feature, shape, there), first);
  };
  for (const zox::EntityName name : given.FindIn(*before)) {
    const std::uint32_t index = before->Find(kind, name);
    const std::vector<std::uint32_t> faces = zox::FacesAround(*before, kind, index);
    const auto owned = std::ranges::count_if(faces, [&](std::uint32_t face) { return isOwn(*before, face); });
    // Where repeated faces are all around, the swapped names lead straight to the counterpart. For
    // an edge between two faces that are wholly theirs, owned is 2 of 2 and the answer stands even
    // when empty. If one of them is a body face that took in a part, owned is 1, and an empty
    // answer leads on to the search by position.
    if (std::ranges::all_of(faces, hasOwn)) {
      const Names same = given.FindIn(shape);
      if (!same.empty() || owned == std::ssize(faces)) return same;
    }
    if (kind == zox::EntityKind::Face) {
      bool isBeside = false;  // what is repeated stands on it
      for (const zox::Border& border : zox::BordersOf(*before, index)) {
        if (!isOwn(*before, border.face)) continue;
        isBeside = true;
        // The face is sought through the edge it shares with a repeated face: whatever lies across
        // the same meeting in shape takes its place. If there is no such meeting it counts as
        // hidden, not lost.
        for (const zox::Border& same : zox::FindSameMeeting(*before, border.edge, shape, isOwn)) {
          found.push_back(shape.Faces()[same.face].name);
        }
      }
      if (isBeside) continue;
      const std::vector<std::uint32_t> there = zox::FindOver(*before, index, shape);
      for (const std::uint32_t face : there) found.push_back(shape.Faces()[face].name);
      isLost = isLost || there.empty();
    } else if (owned > 0) {
      for (const zox::Border& same : zox::FindSameMeeting(*before, index, shape, isOwn)) add(index, same.edge);
    } else {
      // An edge with no repeated face beside it belongs to the body alone, so only its position
      // can identify it. If nothing runs along there, the whole place fails in Change.
      const std::vector<std::uint32_t> there = zox::FindAlong(*before, index, shape);
      for (const std::uint32_t edge : there) add(index, edge);
      isLost = isLost || there.empty();
    }
  }
  return found;
}

/*
 * Finds, for each brep record it is given, the stack steps from which its name can be calculated
 * again with other node ids. Read chooses the name and the place in the feature list to look from.
 * ReadEntity takes edges, vertices and loops apart into faces, and ReadFace looks for the feature
 * that a face came with. ReadName follows the log of that feature's repeated run down to nodes,
 * numbers and earlier entities, which go back to ReadEntity with a smaller place, so the descent
 * ends. What no feature made becomes an input. Inputs and logs are shared by the records that one
 * reader reads.
 */
#include "qn/feature/QNxNameReader.h"

#include <algorithm>

#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "ulo/UloTransaction.h"
#include "zo/body/Parts.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/names/Names.h"

using zox::EntityName, zox::EntityKind, zox::Mix;

namespace {
constexpr uint64_t kMostNumbers = 64;  // of edges with one name

bool Has(const zox::TopologyPtr& shape, EntityName face) {
  return QNxFaceOrigin::IsIn(shape, face) || (shape && shape->Origin(face));
}

void Add(QNxNameReader::Steps& steps, QNxNameStep::EKind kind, uint64_t number = 0, const UloRef<QNxNode>& node = {}) {
  steps.push_back({kind, number, node});
}

// The number has to be pushed before eMix, which takes the two topmost values in the order they
// were pushed: what was on top already is the first operand, the number the second.
void MixWith(QNxNameReader::Steps& steps, uint64_t number) {
  Add(steps, QNxNameStep::eNumber, number);
  Add(steps, QNxNameStep::eMix);
}

}  // namespace

QNxNameReader::QNxNameReader(const QNxFeatureContent& content) : content_(content) {}

// Walks from the record up through its users and returns the lowest place of a feature it meets,
// or features.size() if it meets none. It doesn't walk on past a feature of the content. If the
// features at places 4 and 2 use the record, the result is 2.
size_t QNxNameReader::PlaceOfUser(const UloRef<QNxBrepId>& record) const {
  QNxNodeSet reached{UloRef<QNxNode>(record)};
  size_t place = content_.features.size();
  // Goes by index and holds its own reference to the node, because Add lengthens the set while the
  // loop runs.
  for (size_t i = 0; i < reached.Count(); ++i) {
    const UloRef<QNxNode> node = reached.Nodes()[i];
    const auto feature = std::ranges::find(content_.features, node);
    if (feature != content_.features.end()) {
      place = std::min(place, static_cast<size_t>(feature - content_.features.begin()));
      continue;
    }
    for (const UloRef<QNxNode>& user : node->Users()) reached.Add(user);
  }
  return place;
}

bool QNxNameReader::IsBrought(const UloRef<QNxNode>& body) const {
  return std::ranges::find(content_.brought, body) != content_.brought.end();
}

// Gives the body as the first feature at or after that place finds it. With no feature left, as
// for a record that nobody uses, that is the present shape.
zox::TopologyPtr QNxNameReader::ShapeBefore(const UloRef<QNxBody>& body, size_t place) const {
  for (; place < content_.features.size(); ++place) {  // work geometry changes no body
    const UloRef<QNxFeature> feature(content_.features[place]);
    if (feature) return body->Before(feature);
  }
  return body->Present();
}

// The maker is the first feature using the body that has the face after it but not before it. If
// features 0 and 3 use the body and the face shows up only after 3, the result is 3. If it is
// there before 0 already, the search ends at once with none. A face that never shows up gives none
// as well.
std::optional<size_t> QNxNameReader::FindMaker(const UloRef<QNxBody>& body, EntityName face, size_t before) const {
  for (size_t i = 0; i < before; ++i) {
    const UloRef<QNxFeature> feature(content_.features[i]);
    if (!feature || std::ranges::find(feature->GetUsedBodies(), body) == feature->GetUsedBodies().end()) continue;
    if (Has(body->Before(feature), face)) return {};
    if (Has(body->After(feature), face)) return i;
  }
  return {};
}

// When this returns false, steps may already hold part of a way, so the caller must not use them.
bool QNxNameReader::Read(const UloRef<QNxBrepId>& record, Steps& steps) {
  const UloRef<QNxBody> body = record->GetBody();
  if (!body) return false;
  const size_t place = PlaceOfUser(record);
  const EntityKind kind = record->GetKind();
  EntityName name = record->GetName();
  const zox::TopologyPtr shape = ShapeBefore(body, place);
  const bool isEdge = kind == EntityKind::Edge;
  // An edge must be there under exactly this name, while for other kinds it is enough that pieces
  // of it are found.
  const auto isThere = [&] {
    return isEdge ? shape->Find(kind, name) != zox::kNoIndex : !zox::find_pieces(*shape, kind, name).empty();
  };
  bool isInPieces = false;
  // The name found instead is traced only if the record found the same kind. Of several edges the
  // first stands for all; several entities of another kind leave the name as it was.
  if (shape && !isThere()) {  // the feature finds it otherwise
    const std::vector<EntityName> found = record->FindIn(*shape);
    isInPieces = isEdge && found.size() > 1;
    if ((found.size() == 1 || isInPieces) && record->GetFoundKind() == kind) name = found.front();
  }
  if (shape && isEdge) {
    // The copy may end at other faces. Those on both sides tell it, too, if no other edge lies between them.
    const std::vector<EntityName> faces = zox::KnownFaces(*shape, kind, name);
    // If none of the faces is made by a feature or brought in, the edge goes to ReadEntity below,
    // where it can become an input.
    const auto isMade = [&](EntityName face) { return IsBrought(body) || FindMaker(body, face, place); };
    // For an edge in pieces this count isn't asked for, as more than one edge is expected between
    // its faces.
    const auto areEnough = [&] { return zox::EdgesBetween(*shape, zox::NameBetween(faces)).size() == 1; };
    if (std::ranges::any_of(faces, isMade) && (isInPieces || areEnough())) {
      // Spells out a name between faces. For two faces the steps are the ways to both, eSum 2, the
      // number kBetween and eMix.
      if (!ReadFaces(body, faces, place, steps)) return false;
      Add(steps, QNxNameStep::eSum, faces.size());
      MixWith(steps, zox::kBetween);
      return true;
    }
  }
  return ReadEntity(body, kind, name, place, steps);
}

// Reads the name of an entity; an edge, vertex or loop is named after the faces around it.
bool QNxNameReader::ReadEntity(const UloRef<QNxBody>& body, EntityKind kind, EntityName name, size_t before,
                               Steps& steps) {
  const zox::TopologyPtr shape = ShapeBefore(body, before);
  const uint32_t index = shape ? shape->Find(kind, name) : zox::kNoIndex;
  std::vector<EntityName> beside, ends;
  const auto addEdge = [&](uint32_t at) {
    const zox::Edge& edge = shape->Edges()[at];
    for (const EntityName face : zox::FacesBeside(*shape, at)) beside.push_back(face);
    for (const uint32_t end : {edge.start, edge.end}) {
      // An edge can lack a start or end vertex. It then adds no faces for that end.
      if (end == zox::kNoIndex) continue;
      for (const EntityName face : zox::FacesRound(*shape, end)) ends.push_back(face);
    }
  };
  // A face can be traced by its name alone, even if the shape has no face with that index. The
  // other kinds need their neighbours and fail here.
  if (index == zox::kNoIndex) return kind == EntityKind::Face && ReadFace(body, name, before, steps);
  if (kind == EntityKind::Face) {
    beside = {shape->Faces()[index].name};
  } else if (kind == EntityKind::Edge) {
    addEdge(index);
  } else if (kind == EntityKind::Vertex) {
    beside = zox::FacesRound(*shape, index);
  } else if (kind == EntityKind::Loop) {
    for (const zox::Coedge& coedge : shape->Coedges()) {
      if (coedge.loop == index) addEdge(coedge.edge);
    }
  } else {
    return false;
  }
  // True if the body isn't brought in and no feature before this place made one of the faces. An
  // empty list therefore counts as given.
  const auto areGiven = [&](const std::vector<EntityName>& faces) {
    return !IsBrought(body) &&
           std::ranges::none_of(faces, [&](EntityName face) { return FindMaker(body, face, before).has_value(); });
  };
  // The faces at the ends count too because they go into the name of an edge: one between two old
  // faces that ends at a new face has a new name.
  const bool isGiven = areGiven(beside) && areGiven(ends);
  const EntityName own = shape->Name(kind, index);
  if (own != name &&
      !(kind == EntityKind::Face && QNxFaceOrigin::IsIn(shape, name))) {  // a place on it, see zo/body/Parts.h
    const std::vector<EntityName> known = zox::KnownFaces(*shape, kind, name);
    if (isGiven && areGiven(known)) return AddInput(body, kind, name, before, steps);
    // The entity's own name comes first and the sum of the known faces second, the order in which
    // eMix takes them.
    if (!ReadEntity(body, kind, own, before, steps) || !ReadFaces(body, known, before, steps)) return false;
    Add(steps, QNxNameStep::eSum, known.size());
    Add(steps, QNxNameStep::eMix);
    return true;
  }
  if (kind == EntityKind::Face) return ReadFace(body, name, before, steps);
  if (isGiven) return AddInput(body, kind, name, before, steps);
  if (kind == EntityKind::Loop) return ReadLoop(body, *shape, index, before, steps);
  const bool isEdge = kind == EntityKind::Edge;
  const uint64_t sum = zox::SumOfNames(beside);
  const EntityName first = isEdge ? Mix(sum, zox::SumOfNames(ends)) : zox::NameOfVertex(sum);
  uint64_t same = 0;
  // Entities with the same faces are told apart by a number: the first has the plain name, the
  // next Mix(first, 1), then Mix(first, 2). The loop tries up to 64 of them. A name that fits none
  // wasn't made from these faces, and reading fails.
  while (name != (same ? Mix(first, same) : first)) {
    if (++same > kMostNumbers) return false;
  }
  // The steps must repeat the calculation of `first` exactly. For an edge with two faces beside it
  // and four at its ends: two ways, eSum 2, four ways, eSum 4, eMix.
  if (!ReadFaces(body, beside, before, steps)) return false;
  Add(steps, QNxNameStep::eSum, beside.size());
  if (isEdge) {
    if (!ReadFaces(body, ends, before, steps)) return false;
    Add(steps, QNxNameStep::eSum, ends.size());
    Add(steps, QNxNameStep::eMix);
  } else {
    Add(steps, QNxNameStep::eVertex);
  }
  if (same) MixWith(steps, same);
  return true;
}

// Each way leaves one value on the stack, so callers follow with eSum over names.size(). Stops at
// the first name that fails.
bool QNxNameReader::ReadFaces(const UloRef<QNxBody>& body, const std::vector<EntityName>& names, size_t before,
                              Steps& steps) {
  return std::ranges::all_of(names, [&](EntityName name) { return ReadFace(body, name, before, steps); });
}

// The face goes on the stack before the sum of the edges, as eLoop expects. Edges are counted by
// coedges, so one that the loop runs along twice is read and added twice.
bool QNxNameReader::ReadLoop(const UloRef<QNxBody>& body, const zox::Topology& shape, uint32_t loop, size_t before,
                             Steps& steps) {
  if (!ReadFace(body, shape.Faces()[shape.Loops()[loop].face].name, before, steps)) return false;
  uint64_t edges = 0;
  for (const zox::Coedge& coedge : shape.Coedges()) {
    if (coedge.loop != loop) continue;
    if (!ReadEntity(body, EntityKind::Edge, shape.Edges()[coedge.edge].name, before, steps)) return false;
    ++edges;
  }
  Add(steps, QNxNameStep::eSum, edges);
  Add(steps, QNxNameStep::eLoop);
  return true;
}

// For a body that is brought in, no maker is sought: the name becomes the number of an eShape
// step, to be mixed later with the node id of the body's copy.
bool QNxNameReader::ReadFace(const UloRef<QNxBody>& body, EntityName name, size_t before, Steps& steps) {
  if (IsBrought(body)) {
    Add(steps, QNxNameStep::eShape, name, body);
    return true;
  }
  const std::optional<size_t> maker = FindMaker(body, name, before);
  return maker ? ReadName(name, *maker, steps) : AddInput(body, EntityKind::Face, name, before, steps);
}

// Computes each maker once and keeps the result. ReadName holds references into a Making while it
// reads on and other makings are added; that works because an unordered_map doesn't move its
// elements when it grows.
const QNxNameReader::Making& QNxNameReader::MakingOf(size_t maker) {
  const auto [known, isNew] = makings_.try_emplace(maker);
  Making& making = known->second;
  if (!isNew) return making;
  const UloRef<QNxFeature> feature(content_.features[maker]);
  for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) {
    const zox::TopologyPtr shape = body->Before(feature);
    if (!shape) continue;
    // The first entry for a name stays, so a name found in two used bodies belongs to the one
    // listed first.
    const auto add = [&](EntityKind kind, EntityName name) { making.found.try_emplace(name, body, kind); };
    for (const zox::Face& face : shape->Faces()) add(EntityKind::Face, face.name);
    for (const auto& [piece, whole] : shape->Links()->origins) add(EntityKind::Face, whole);
    for (const zox::Edge& edge : shape->Edges()) add(EntityKind::Edge, edge.name);
    for (const zox::Vertex& vertex : shape->Vertices()) add(EntityKind::Vertex, vertex.name);
  }
  Listen(feature, making.log);
  return making;
}

// The log stays empty for a feature without a compute function. The result of Run is ignored, as
// only the names heard matter. The locals are destroyed in reverse order: the step and its context
// go before the child transaction, which is never committed here, and messages stay suspended
// until last.
void QNxNameReader::Listen(const UloRef<QNxFeature>& feature, zox::NameLog& log) {
  const QNxFeatureKind* kind = feature->GetKind();
  if (!kind || !kind->compute) return;
  const HWxResultSuspendUserMessages unheard;
  UloTransaction::Child untaken;
  const zox::ListenToNames listening(log);
  QNxComputeContext context;
  QNxFeatureStep step(feature, &context);
  (void)step.Run();
}

// Reads a name down to nodes, numbers and entities that the feature has found.
bool QNxNameReader::ReadName(uint64_t name, size_t maker, Steps& steps) {
  const auto readAll = [&](const zox::NameLog::Names& names) {
    return std::ranges::all_of(names, [&](uint64_t one) { return ReadName(one, maker, steps); });
  };
  // Asked before MakingOf, so that a name that is just a node doesn't cost a run of the feature.
  if (const std::optional<uint32_t> id = zox::NameLog::NodeOf(name)) {
    const UloRef<QNxNode> node = content_.features[maker]->GetFragment()->GetNode(*id);
    Add(steps, QNxNameStep::eNode, 0, node);
    return static_cast<bool>(node);
  }
  const Making& making = MakingOf(maker);
  if (const auto found = making.found.find(name); found != making.found.end()) {
    // Passing the maker as the new limit lets only earlier features be found from here on.
    return ReadEntity(found->second.first, found->second.second, name, maker, steps);
  }
  const zox::NameLog::Names *ring = making.log.FindRing(name), *sum = making.log.FindSum(name);
  if (const auto* names = ring ? ring : sum) {
    if (!readAll(*names)) return false;
    Add(steps, ring ? QNxNameStep::eRing : QNxNameStep::eSum, names->size());
    return true;
  }
  if (const auto* mixed = making.log.FindMixed(name)) {
    if (!readAll({mixed->first, mixed->second})) return false;
    Add(steps, QNxNameStep::eMix);
    return true;
  }
  constexpr uint64_t kMost = 0xFFFFFFFF;  // anything else is the name of something that nobody knows
  Add(steps, QNxNameStep::eNumber, name);
  return name <= kMost;
}

bool QNxNameReader::AddInput(const UloRef<QNxBody>& body, EntityKind kind, EntityName name, size_t before,
                             Steps& steps) {
  // inputs_ and inputIds_ run in parallel. A name that is already listed for this body is used
  // again, so several records can share one input.
  size_t place = 0;
  while (place < inputs_.size() && !(inputIds_[place] == name && inputs_[place].body == body)) ++place;
  if (place == inputs_.size()) {
    const zox::TopologyPtr shape = ShapeBefore(body, before);
    const std::vector<uint32_t> found = shape ? zox::find_pieces(*shape, kind, name) : std::vector<uint32_t>();
    if (found.empty()) return false;
    const ZOxBODY whole = zox::make_body(shape, ZOxScratchPartition::GetScratchPartition());
    const auto isSame = [kind](const QNxEntityInput& input) { return input.kind == kind; };
    // Numbers are counted for each kind: after two faces and one edge, the next face gets 3 and
    // the next edge 2.
    const auto number = std::ranges::count_if(inputs_, isSame) + 1;
    inputs_.emplace_back(ZOxENTITY(whole, kind, found.front()), body, static_cast<size_t>(number));
    inputIds_.push_back(name);
  }
  Add(steps, QNxNameStep::eInput, place);
  return true;
}

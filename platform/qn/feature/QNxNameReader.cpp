#include "qn/feature/QNxNameReader.h"

#include <algorithm>
#include <ranges>

#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxPattern.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "zo/Bodies.h"
#include "zo/Entities.h"
#include "zo/Names.h"

using zox::EntityId, zox::EntityKind, zox::Mix;

namespace {
constexpr uint64_t kMostNumbers = 64;      // that a feature gives to what it makes from nothing
constexpr uint64_t kRoles = 24;            // of faces in the walls of a rib
constexpr uint64_t kMostStretches = 8000;  // of a coil
constexpr uint64_t kNone = static_cast<uint64_t>(EntityKind::None), kEdge = static_cast<uint64_t>(EntityKind::Edge);
constexpr uint64_t kFewOccurrences = 4;  // also of features that are no patterns

bool Has(const zox::TopologyPtr& shape, EntityId face) {
  if (!shape) return false;
  const auto isIt = [face](const auto& pair) { return pair.first == face || pair.second == face; };
  return shape->Find(EntityKind::Face, face) != zox::kNoIndex || std::ranges::any_of(shape->Links()->origins, isIt);
}

void Add(QNxNameReader::Steps& steps, QNxNameStep::EKind kind, uint64_t number = 0, const UloRef<QNxNode>& node = {}) {
  steps.push_back({kind, number, node});
}

// The feature, or one of its occurrences, which may go by a point
void AddMaker(QNxNameReader::Steps& steps, const UloRef<QNxNode>& feature, uint64_t occurrence = 0) {
  Add(steps, QNxNameStep::eNode, 0, feature);
  if (!occurrence) return;
  const UloRef<QNxSketchDrivenPattern> onPoints(feature);
  const auto number = static_cast<uint32_t>(occurrence);
  const UloRef<QNxNode> point = onPoints ? onPoints->GetPointOf(number) : UloRef<QNxNode>();
  Add(steps, point ? QNxNameStep::eNode : QNxNameStep::eNumber, point ? 0 : occurrence, point);
  Add(steps, QNxNameStep::eMix);
}

void MixWith(QNxNameReader::Steps& steps, uint64_t number) {
  Add(steps, QNxNameStep::eNumber, number);
  Add(steps, QNxNameStep::eMix);
}

uint64_t SumOf(const std::vector<EntityId>& ids) {
  uint64_t sum = 0;
  for (const EntityId id : ids) sum += id;
  return sum;
}

// As they were before they were split
std::vector<EntityId> WholeFacesBeside(const zox::Topology& body, uint32_t edge) {
  std::vector<EntityId> faces = zox::FacesBeside(body, edge);
  for (EntityId& face : faces) {
    while (const EntityId whole = body.Origin(face)) face = whole;
  }
  return faces;
}

// Those that no body had before it
std::unordered_set<EntityId> FacesMadeBy(const UloRef<QNxFeature>& feature) {
  std::unordered_set<EntityId> ids;
  const auto each = [](const zox::TopologyPtr& shape, auto use) {
    if (!shape) return;
    for (const zox::Face& face : shape->Faces()) use(face.id);
    for (const auto& [piece, whole] : shape->Links()->origins) use(whole);
  };
  for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) {
    each(body->After(feature), [&](EntityId id) { ids.insert(id); });
  }
  for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) {
    each(body->Before(feature), [&](EntityId id) { ids.erase(id); });
  }
  return ids;
}

// After which the feature names what a body gets while another one has it, too
void AddOwner(QNxNameReader::Steps& steps, const UloRef<QNxNode>& owner, const UloRef<QNxNode>& feature) {
  Add(steps, QNxNameStep::eNode, 0, owner);
  Add(steps, QNxNameStep::eNode, 0, feature);
  Add(steps, QNxNameStep::eMix);
}
}  // namespace

QNxNameReader::QNxNameReader(const QNxFeatureContent& content) : content_(content) {}

size_t QNxNameReader::PlaceOfUser(const UloRef<QNxBrepId>& record) const {
  QNxNodeSet reached{UloRef<QNxNode>(record)};
  size_t place = content_.features.size();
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

zox::TopologyPtr QNxNameReader::ShapeBefore(const UloRef<QNxBody>& body, size_t place) const {
  for (; place < content_.features.size(); ++place) {  // work geometry changes no body
    const UloRef<QNxFeature> feature(content_.features[place]);
    if (feature) return body->Before(feature);
  }
  return body->Present();
}

std::optional<size_t> QNxNameReader::FindMaker(const UloRef<QNxBody>& body, EntityId face, size_t before) const {
  for (size_t i = 0; i < before; ++i) {
    const UloRef<QNxFeature> feature(content_.features[i]);
    if (!feature || std::ranges::find(feature->GetUsedBodies(), body) == feature->GetUsedBodies().end()) continue;
    if (Has(body->Before(feature), face)) return {};
    if (Has(body->After(feature), face)) return i;
  }
  return {};
}

bool QNxNameReader::Read(const UloRef<QNxBrepId>& record, Steps& steps) {
  return record->GetBody() &&
         ReadEntity(record->GetBody(), record->GetKind(), record->GetName(), PlaceOfUser(record), steps);
}

// An edge, vertex or loop is named after the faces around it.
bool QNxNameReader::ReadEntity(const UloRef<QNxBody>& body, EntityKind kind, EntityId id, size_t before, Steps& steps) {
  if (kind == EntityKind::Face) return ReadFace(body, id, before, steps);
  const zox::TopologyPtr shape = ShapeBefore(body, before);
  const uint32_t index = shape ? shape->Find(kind, id) : zox::kNoIndex;
  if (index == zox::kNoIndex) return false;
  std::vector<EntityId> beside, ends;
  const auto addEdge = [&](uint32_t at) {
    const zox::Edge& edge = shape->Edges()[at];
    for (const EntityId face : zox::FacesBeside(*shape, at)) beside.push_back(face);
    for (const uint32_t end : {edge.start, edge.end}) {
      if (end == zox::kNoIndex) continue;
      for (const EntityId face : zox::FacesRound(*shape, end)) ends.push_back(face);
    }
  };
  if (kind == EntityKind::Edge) {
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
  const auto isGiven = [&](EntityId face) { return !IsBrought(body) && !FindMaker(body, face, before); };
  if (std::ranges::all_of(beside, isGiven) && std::ranges::all_of(ends, isGiven)) {
    return AddInput(body, kind, id, before, steps);
  }
  if (kind == EntityKind::Loop) return ReadLoop(body, *shape, index, before, steps);
  const bool isEdge = kind == EntityKind::Edge;
  const EntityId first = isEdge ? Mix(SumOf(beside), SumOf(ends)) : zox::NameOfVertex(SumOf(beside));
  uint64_t same = 0;
  while (id != (same ? Mix(first, same) : first)) {
    if (++same > kMostNumbers) return false;
  }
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

bool QNxNameReader::ReadFaces(const UloRef<QNxBody>& body, const std::vector<EntityId>& ids, size_t before,
                              Steps& steps) {
  return std::ranges::all_of(ids, [&](EntityId id) { return ReadFace(body, id, before, steps); });
}

bool QNxNameReader::ReadLoop(const UloRef<QNxBody>& body, const zox::Topology& shape, uint32_t loop, size_t before,
                             Steps& steps) {
  if (!ReadFace(body, shape.Faces()[shape.Loops()[loop].face].id, before, steps)) return false;
  uint64_t edges = 0;
  for (const zox::Coedge& coedge : shape.Coedges()) {
    if (coedge.loop != loop) continue;
    if (!ReadEntity(body, EntityKind::Edge, shape.Edges()[coedge.edge].id, before, steps)) return false;
    ++edges;
  }
  Add(steps, QNxNameStep::eSum, edges);
  Add(steps, QNxNameStep::eLoop);
  return true;
}

bool QNxNameReader::ReadFace(const UloRef<QNxBody>& body, EntityId id, size_t before, Steps& steps) {
  if (IsBrought(body)) {
    Add(steps, QNxNameStep::eShape, id, body);
    return true;
  }
  const std::optional<size_t> maker = FindMaker(body, id, before);
  if (!maker) return AddInput(body, EntityKind::Face, id, before, steps);
  const UloRef<QNxFeature> feature(content_.features[*maker]);
  const auto [source, earlier] = QNxFaceOrigin::SourceOf(feature, body, id);
  if (source && earlier == id) return ReadFace(source, id, *maker, steps);
  if (source && !feature->CountsInputs()) {
    const bool isOfTarget = Mix(feature->NameFor(body), earlier) == id;
    AddOwner(steps, isOfTarget ? body : source, feature);
    if (!ReadFace(source, earlier, *maker, steps)) return false;
    Add(steps, QNxNameStep::eMix);
    return true;
  }
  const zox::TopologyPtr after = body->After(feature);
  if (after->Origin(id)) return ReadPiece(body, *after, id, *maker, steps);
  const Forms& forms = FormsOf(*maker);
  const auto form = forms.find(id);
  return form != forms.end() && ReadForm(form->second, *maker, steps);
}

bool QNxNameReader::ReadPiece(const UloRef<QNxBody>& body, const zox::Topology& shape, EntityId id, size_t maker,
                              Steps& steps) {
  const uint32_t index = shape.Find(EntityKind::Face, id);
  if (index == zox::kNoIndex) return false;
  const zox::TopologyPtr before = body->Before(UloRef<QNxFeature>(content_.features[maker]));
  std::vector<EntityId> neighbours = zox::Neighbours(*shape.Links(), shape.Faces()[index]);
  for (EntityId& face : neighbours) {  // each was whole when the pieces got their names
    if (shape.Origin(face) && !Has(before, face)) face = shape.Origin(face);
  }
  std::ranges::sort(neighbours);
  neighbours.erase(std::ranges::unique(neighbours).begin(), neighbours.end());
  const EntityId whole = shape.Origin(id);
  if (Mix(whole, zox::NameOfRing(neighbours)) != id) return false;
  if (!ReadFace(body, whole, maker + 1, steps) || !ReadFaces(body, neighbours, maker + 1, steps)) return false;
  Add(steps, QNxNameStep::eRing, neighbours.size());
  Add(steps, QNxNameStep::eMix);
  return true;
}

bool QNxNameReader::ReadForm(const Form& form, size_t maker, Steps& steps) {
  if (form.owner) AddOwner(steps, form.owner, content_.features[maker]);
  AddMaker(steps, content_.features[maker], form.occurrence);
  if (form.end) {
    MixWith(steps, *form.end);
    MixWith(steps, kNone);
  }
  if (!ReadAtom(form.atom, maker, steps)) return false;
  if (form.part) MixWith(steps, *form.part);
  if (form.way) {
    if (!ReadAtom(*form.way, maker, steps)) return false;
    Add(steps, QNxNameStep::eMix);
  }
  Add(steps, QNxNameStep::eMix);
  if (form.role) MixWith(steps, *form.role);
  if (form.owner) Add(steps, QNxNameStep::eMix);
  return true;
}

bool QNxNameReader::ReadAtom(const Atom& atom, size_t maker, Steps& steps) {
  const auto readEntity = [&] {
    return ReadEntity(UloRef<QNxBody>(atom.node), atom.entity, atom.number, maker, steps);
  };
  if (atom.kind == Atom::eNumber) {
    Add(steps, QNxNameStep::eNumber, atom.number);
    return true;
  }
  if (atom.kind == Atom::ePoint) {
    Add(steps, QNxNameStep::eNode, 0, atom.node);
    return true;
  }
  if (atom.kind == Atom::eEntity) return readEntity();
  if (atom.kind == Atom::ePlane) {
    AddOwner(steps, atom.node, content_.features[maker]);
    MixWith(steps, 0);
    MixWith(steps, kNone);
    return true;
  }
  if (atom.kind == Atom::eBetween) {
    const UloRef<QNxBody> body(atom.node);
    const std::vector<EntityId> faces = WholeFacesBeside(*ShapeBefore(body, maker), static_cast<uint32_t>(atom.number));
    if (!ReadFaces(body, faces, maker, steps)) return false;
    Add(steps, QNxNameStep::eSum, faces.size());
    return true;
  }
  AddMaker(steps, content_.features[maker]);
  if (atom.kind == Atom::eAlongEdge) {
    if (!readEntity()) return false;
  } else if (atom.kind == Atom::eDrawn) {
    Add(steps, QNxNameStep::eNode, 0, atom.node);
  } else {
    Add(steps, QNxNameStep::eNumber, atom.number);
  }
  Add(steps, QNxNameStep::eMix);
  if (atom.kind == Atom::eLimit) MixWith(steps, 0);
  MixWith(steps, atom.kind == Atom::eCap || atom.kind == Atom::eLimit ? kNone : kEdge);
  return true;
}

std::vector<QNxNameReader::Atom> QNxNameReader::AtomsOf(const UloRef<QNxFeature>& feature) const {
  const uint64_t own = feature->GetNodeId();
  std::vector<Atom> atoms;
  const auto addPlane = [&](const UloRef<QNxNode>& node) {
    if (UloRef<QNxPlane>(node)) atoms.push_back({Atom::ePlane, Mix(feature->NameFor(node), 0, kNone), 0, node});
  };
  for (const UloRef<QNxNode>& place : content_.places) addPlane(place);
  for (const UloRef<UloIDed>& object : content_.objects) {
    const UloRef<QNxNode> node(object);
    addPlane(node);
    if (UloRef<QNxPoint2>(node)) atoms.push_back({Atom::ePoint, node->GetNodeId(), node->GetNodeId(), node});
    if (!UloRef<QNxCurve2>(node) && !UloRef<QNxCurve3>(node)) continue;
    atoms.push_back({Atom::eDrawn, Mix(own, node->GetNodeId(), kEdge), node->GetNodeId(), node});
  }
  const uint64_t numbers = kMostNumbers + 2 * atoms.size();  // an area has two ends
  for (uint64_t i = 0; i < numbers; ++i) {
    atoms.push_back({Atom::eNumber, i, i});
    atoms.push_back({Atom::eCap, Mix(own, i, kNone), i});
    atoms.push_back({Atom::eLimit, Mix(Mix(own, i), 0, kNone), i});
  }
  const auto add = [&](const UloRef<QNxBody>& body, const zox::TopologyPtr& shape) {
    if (!shape) return;
    for (const zox::Face& face : shape->Faces()) {
      atoms.push_back({Atom::eEntity, face.id, face.id, body, EntityKind::Face});
    }
    for (const auto& [piece, whole] : shape->Links()->origins) {
      atoms.push_back({Atom::eEntity, whole, whole, body, EntityKind::Face});
    }
    for (const zox::Edge& one : shape->Edges()) {
      atoms.push_back({Atom::eEntity, one.id, one.id, body, EntityKind::Edge});
      atoms.push_back({Atom::eAlongEdge, Mix(own, one.id, kEdge), one.id, body, EntityKind::Edge});
    }
    for (uint32_t edge = 0; edge < shape->Edges().size(); ++edge) {
      atoms.push_back({Atom::eBetween, SumOf(WholeFacesBeside(*shape, edge)), edge, body, EntityKind::Edge});
    }
    for (const zox::Vertex& vertex : shape->Vertices()) {
      atoms.push_back({Atom::eEntity, vertex.id, vertex.id, body, EntityKind::Vertex});
    }
  };
  for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) add(body, body->Before(feature));
  return atoms;
}

const QNxNameReader::Forms& QNxNameReader::FormsOf(size_t maker) {
  const auto [known, isNew] = forms_.try_emplace(maker);
  if (isNew) FindForms(UloRef<QNxFeature>(content_.features[maker]), known->second);
  return known->second;
}

void QNxNameReader::FindForms(const UloRef<QNxFeature>& feature, Forms& forms) const {
  std::unordered_set<EntityId> wanted = FacesMadeBy(feature);
  const std::vector<Atom> atoms = AtomsOf(feature);
  FindForms(feature, atoms, nullptr, wanted, forms);
  if (feature->CountsInputs()) return;
  for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) {
    if (!wanted.empty() && body->After(feature)) FindForms(feature, atoms, body, wanted, forms);
  }
}

void QNxNameReader::FindForms(const UloRef<QNxFeature>& feature, const std::vector<Atom>& atoms,
                              const UloRef<QNxNode>& owner, std::unordered_set<EntityId>& wanted, Forms& forms) const {
  const EntityId name = owner ? feature->NameFor(owner) : 0;
  const auto keep = [&](EntityId made, const Form& form) {
    const EntityId id = owner ? Mix(name, made) : made;
    if (wanted.erase(id)) forms.try_emplace(id, form).first->second.owner = owner;
  };
  const auto test = [&](EntityId by, Form form) {
    const Atom& atom = form.atom;
    const EntityId made = Mix(by, form.part ? Mix(atom.id, *form.part) : atom.id);
    if (atom.kind != Atom::ePoint) keep(made, form);
    if (form.occurrence > kFewOccurrences) return;
    // Only posts are named after points, and none of their faces after a kind: a point may have the id of a number.
    const uint64_t first = atom.kind == Atom::ePoint ? zox::kEntityKinds : 0;
    const uint64_t last = atom.kind == Atom::eNumber ? zox::kEntityKinds : kRoles;
    for (uint64_t role = first; role < last; ++role) {
      form.role = role;
      keep(Mix(made, role), form);
    }
  };
  const UloRef<QNxPattern> pattern(feature);
  const uint64_t own = feature->GetNodeId();
  const uint64_t occurrences = std::max<uint64_t>(pattern ? pattern->GetOccurrenceCount() : 0, kFewOccurrences);
  const bool isCoil = feature->GetTemplateGUID() == QNxCoil::g_guid;
  const bool isEmboss = feature->GetTemplateGUID() == QNxEmboss::g_guid;
  if (feature->GetTemplateGUID() == QNxSweep::g_guid) {
    const auto isCurve = [](const Atom& atom) { return atom.kind == Atom::eDrawn || atom.kind == Atom::eAlongEdge; };
    for (const Atom& edge : atoms | std::views::filter(isCurve)) {
      for (const Atom& way : atoms | std::views::filter(isCurve)) {
        keep(Mix(own, Mix(edge.id, way.id), kEdge), {.atom = edge, .role = kEdge, .way = way});
      }
    }
  }
  for (const Atom& atom : atoms) {
    for (uint64_t occurrence = 0; occurrence <= occurrences; ++occurrence) {
      const auto number = static_cast<uint32_t>(occurrence);
      const EntityId by = occurrence ? Mix(own, pattern ? pattern->GetOccurrenceName(number) : occurrence) : own;
      test(by, {atom, occurrence});
      for (const uint64_t part : {1, 2}) test(by, {atom, occurrence, part});
    }
    const bool isDrawn = atom.kind == Atom::eDrawn || atom.kind == Atom::eAlongEdge;
    for (uint64_t part = 0; isCoil && isDrawn && part < kMostStretches; ++part) {
      keep(Mix(own, Mix(atom.id, part), kEdge), {atom, 0, part, kEdge});
    }
    const bool isFace = atom.kind == Atom::eEntity && atom.entity == EntityKind::Face;
    for (uint64_t end = 0; isEmboss && isFace && end < kMostNumbers; ++end) {
      test(Mix(own, end, kNone), {atom, 0, {}, {}, end});
    }
  }
}

bool QNxNameReader::AddInput(const UloRef<QNxBody>& body, EntityKind kind, EntityId id, size_t before, Steps& steps) {
  size_t place = 0;
  while (place < inputs_.size() && !(inputIds_[place] == id && inputs_[place].body == body)) ++place;
  if (place == inputs_.size()) {
    const zox::TopologyPtr shape = ShapeBefore(body, before);
    const std::vector<uint32_t> found = shape ? zox::find_pieces(*shape, kind, id) : std::vector<uint32_t>();
    if (found.empty()) return false;
    const ZOxBODY whole = zox::make_body(shape, ZOxScratchPartition::GetScratchPartition());
    const auto isSame = [kind](const QNxEntityInput& input) { return input.kind == kind; };
    const auto number = std::ranges::count_if(inputs_, isSame) + 1;
    inputs_.emplace_back(ZOxENTITY(whole, kind, found.front()), body, static_cast<size_t>(number));
    inputIds_.push_back(id);
  }
  Add(steps, QNxNameStep::eInput, place);
  return true;
}

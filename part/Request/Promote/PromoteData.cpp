/*
 * Keeps the choice of what to promote and passes it through a request line, with the same methods
 * writing the keys and reading them back. Keys, RedefineKeys and RemoveKeys each pick the keys of
 * one kind of line; the first two begin with Head, which settles the collector that References
 * falls back on. Bodies can be named by reference, by placed node or by themselves, and only those
 * that neither of the first two names are written out whole. Lists that belong together are
 * matched by index, so reading checks or trims their lengths before it pairs them.
 */
#include "Request/Promote/PromoteData.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/part/QNxAssembly.h"
#include "zo/handles/BodyText.h"

namespace {
constexpr HWxSource Fail{"Request/PromoteRequest"};
constexpr std::uint32_t kFailed = 0xE04B633C;

// Refuses a line that doesn't list as many things as it says.
void Refuse(YLxLine& line, bool isWrong, int place) {
  // Nothing is refused while writing. The caller runs on after a refusal, so the code behind each
  // call must still cope with counts that don't fit.
  if (isWrong && line.IsReading()) line.Try(Fail(kFailed, place));
}

bool Contains(const std::vector<ZOxBODY>& bodies, const ZOxBODY& body) {
  return std::ranges::find(bodies, body) != bodies.end();
}

void OccurrenceKeys(YLxLine& line, const wchar_t* ownerKey, const wchar_t* pathKey,
                    PromoteData::Occurrence& occurrence) {
  // The path goes through the line as a plain list of instance numbers and is built anew from it;
  // on writing this gives back the same path.
  std::vector<std::uint32_t> path = occurrence.path.Instances();
  line.OfAny(ownerKey, occurrence.owner);
  line(pathKey, path);
  occurrence.path = QNxPassiveOccPath(std::move(path));
}

// Lines written by hand may have just a point of each.
void MeanFaces(std::vector<_GeomId>& names) {
  for (_GeomId& name : names) {
    if (name.IsPoint()) name.kind = static_cast<std::uint32_t>(zox::EntityKind::Face);
  }
}

struct PlacedKeys {
  OWx::BodyType type;
  const wchar_t *count, *bodies, *place;
};
// Solids come before surfaces, so after reading the placed nodes are in that order too.
constexpr PlacedKeys kPlacedKeys[] = {
    {OWx::eSolid, L"SolidTransformSize", L"SolidQNxBodies", L"SolidTransform"},
    {OWx::eSurface, L"SurfaceTransformSize", L"SurfaceQNxBodies", L"SurfaceTransform"},
};
}  // namespace

void PromoteData::AddBody(const ZOxBODY& body) {
  if (body && !Contains(bodies_, body)) bodies_.push_back(body);
}

// Keeps solids in front of all other references and drops duplicates. With S1, F1 in the list, a
// solid S2 goes in before F1 and gives S1, S2, F1; another surface F2 goes to the end.
void PromoteData::AddOYRef(const OYxRef& reference) {
  if (std::ranges::find(references_, reference) != references_.end()) return;
  const auto isOther = [](const OYxRef& one) { return one.GetType() != OYxRef::E_Solid; };
  references_.insert(isOther(reference) ? references_.end() : std::ranges::find_if(references_, isOther), reference);
}

void PromoteData::AddQNxBodyTransf(const UloRef<QNxBody>& body, const WrgMatrix3d& place) {
  // The null test here and the one in PlacedBodies let the other methods use placed.body without
  // testing it.
  if (body) placed_.push_back({body, place});
}

void PromoteData::AddFace(const ZOxFACE& face) {
  if (face) faces_.push_back(zox::NameOf(face));
}

// Leaves out each body that is the target of a reference or belongs to a placed node, since the
// line names those already.
std::vector<ZOxBODY> PromoteData::GetFreeBodies() const {
  std::vector<ZOxBODY> named;
  for (const OYxRef& reference : references_) named.push_back(reference.GetTarget());
  for (const PlacedBody& placed : placed_)
    std::ranges::copy(placed.body->GetModelerBodies(), std::back_inserter(named));
  std::vector<ZOxBODY> free;
  std::ranges::copy_if(bodies_, std::back_inserter(free), [&](const auto& body) { return !Contains(named, body); });
  return free;
}

// Adds to what the caller has in the list, without clearing it: first the references, then the
// placed nodes, then the bodies by themselves. Null bodies and those already listed are passed
// over.
void PromoteData::GetAllBodies(std::vector<ZOxBODY>& all) const {
  const auto add = [&all](const ZOxBODY& body) {
    if (body && !Contains(all, body)) all.push_back(body);
  };
  for (const OYxRef& reference : references_) add(reference.GetTarget());
  for (const PlacedBody& placed : placed_) std::ranges::for_each(placed.body->GetModelerBodies(), add);
  std::ranges::for_each(bodies_, add);
}

// Moves a body from bodies_ to placed_ if its node in the part still lists it among its modeler
// bodies. Any other body stays free and is written whole; without a part that is all of them.
void PromoteData::NameBodiesOfPart() {
  std::erase_if(bodies_, [this](const ZOxBODY& body) {
    const UloRef<QNxBody> owner = part_ ? part_->GetBody(body) : nullptr;
    const bool isOfPart = owner && Contains(owner->GetModelerBodies(), body);
    if (isOfPart) AddQNxBodyTransf(owner, {});
    return isOfPart;
  });
}

void PromoteData::Option(YLxLine& line, const wchar_t* key, EOption option, bool later) {
  // The bit is passed by way of a local that starts with its present value, so a key that leaves
  // the local alone leaves the option alone.
  bool on = Is(option);
  later ? line.Later(key, on) : line(key, on);
  Set(option, on);
}

// Lines written by hand may leave it to the document.
void PromoteData::PartKey(YLxLine& line) {
  // Read into a local, so that a line without a part doesn't wipe out the one already set.
  UloRef<QNxPart> part = part_;
  line.Later(L"Part", part);
  if (line.IsReading() && part) part_ = part;
}

void PromoteData::Head(YLxLine& line) {
  Option(line, L"IsConfirmed", E_Confirmed, false);
  Option(line, L"EditingFeat", E_Editing, false);
  Option(line, L"KeepOriginal", E_KeepOriginal, false);
  Option(line, L"DoStitch", E_Stitch, false);
  Option(line, L"DoPromote", E_Promote, false);
  PartKey(line);
  line(L"Feature", feature_);
  line(L"Collector", collector_);
}

// A geometry type and an id for each, solids first. A type that is unknown is that of the reference before it. Lines
// that redefine have these keys also when there is none.
void PromoteData::References(YLxLine& line, bool redefines) {
  // When a line has no such keys, reading leaves the references as they are.
  if (line.IsReading() ? !line.Has(L"NumSolids") : references_.empty() && !redefines) return;
  // Two numbers for each reference, type then id: two references give type, id, type, id. The
  // collectors run parallel, one for each pair.
  std::vector<std::int32_t> numbers;
  std::vector<UloRef<OYxCollector>> collectors;
  for (const OYxRef& reference : references_) {
    numbers.insert(numbers.end(),
                   {static_cast<std::int32_t>(reference.GetType()), static_cast<std::int32_t>(reference.GetId())});
    collectors.push_back(reference.GetCollectorObject());
  }
  auto solids = static_cast<std::int32_t>(
      std::ranges::count(references_, OYxRef::E_Solid, [](const OYxRef& one) { return one.GetType(); }));
  std::int32_t others = static_cast<std::int32_t>(references_.size()) - solids;
  line(L"NumSolids", solids);
  line(L"NumSurfs", others);
  line(L"ERefsAsIntVect", numbers);
  const auto isOther = [this](const UloRef<OYxCollector>& one) { return one != collector_; };
  // A line that redefines leaves the collectors out when all are collector_, because reading takes
  // that one for a reference that has none listed.
  if (line.IsReading() || !redefines || std::ranges::any_of(collectors, isOther)) {
    line.IfAny(L"Collector_list", collectors);
  }
  if (!line.IsReading()) return;
  references_.clear();
  const std::size_t count = numbers.size() / 2;
  // Six numbers make three references: then NumSolids may be 0 to 3, and there must be no
  // collectors or exactly three. Lines that redefine aren't held to this, so the loop below checks
  // the index of each collector itself.
  const bool fits = numbers.size() % 2 == 0 && solids >= 0 && static_cast<std::size_t>(solids) <= count &&
                    (collectors.empty() || collectors.size() == count);
  Refuse(line, !redefines && !fits, 101);
  std::int32_t type = OYxRef::E_Solid;
  for (std::size_t i = 0; i < count; ++i) {
    const std::int32_t given = numbers[2 * i];
    // Only a known type replaces the one carried along: a surface followed by a type of -1 gives
    // two surfaces. Before the first known type, solid holds.
    if (given >= 0 && given <= static_cast<std::int32_t>(OYxRef::E_Group)) type = given;
    AddOYRef(OYxRef(static_cast<OYxRef::EGeomType>(type), static_cast<std::uint32_t>(numbers[2 * i + 1]),
                    i < collectors.size() ? collectors[i] : collector_));
  }
}

void PromoteData::PlacedBodies(YLxLine& line) {
  // Gathered apart and put in place at the end, since the loop still looks through placed_ for its
  // second type.
  std::vector<PlacedBody> all;
  for (const PlacedKeys& keys : kPlacedKeys) {
    std::vector<UloRef<QNxBody>> bodies;
    std::vector<WrgMatrix3d> places;
    for (const PlacedBody& placed : placed_) {
      if (placed.body->GetType() != keys.type) continue;
      bodies.push_back(placed.body);
      places.push_back(placed.place);
    }
    if (line.IsReading() ? !line.Has(keys.count) : bodies.empty()) continue;
    auto count = static_cast<std::int32_t>(places.size());
    line(keys.count, count);
    line.OfAny(keys.bodies, bodies);
    // A count of 3 with two nodes is refused; a count of 2 with three nodes passes, and the third
    // node is left out.
    Refuse(line, count < 0 || static_cast<std::size_t>(count) > bodies.size(), 104);
    Refuse(line, !std::ranges::all_of(bodies, [](const auto& body) { return !!body; }), 105);  // its part may be closed
    // The places must exist before the loop, which reads each one into its element. On writing the
    // size is right already.
    if (line.Result().IsOk()) places.resize(std::min(static_cast<std::size_t>(count), bodies.size()));
    for (std::size_t i = 0; i < places.size(); ++i) {
      // The index tells the place keys apart; it starts from 0 again for surfaces, whose key has
      // another name.
      line.Numbered(std::to_wstring(i), [&] { line(keys.place, places[i]); });
      if (bodies[i]) all.push_back({bodies[i], places[i]});
    }
  }
  if (line.IsReading()) placed_ = std::move(all);
}

// Passes free bodies whole: nothing else could find them when the line is replayed.
void PromoteData::FreeBodies(YLxLine& line) {
  std::vector<std::wstring> texts;
  if (line.IsWriting()) std::ranges::transform(GetFreeBodies(), std::back_inserter(texts), zox::ToText);
  line.IfAny(L"Bodies", texts);
  // AddBody drops a text that gives no body, and a body that is already there.
  if (line.IsReading()) std::ranges::for_each(texts, [this](const auto& text) { AddBody(zox::BodyFromText(text)); });
}

void PromoteData::Faces(YLxLine& line) {
  bool isAny = !faces_.empty();
  line.Later(L"PromoteFaces", isAny);
  if (!isAny) return;
  line.IsReading() ? line(L"FaceIds", faces_) : line.OfAny(L"FaceIds", faces_);
  MeanFaces(faces_);
}

void PromoteData::Occurrences(YLxLine& line) {
  // Writing goes by the associative option, reading by the keys alone: both lists must be there,
  // as a leaf is put together from the two.
  if (line.IsReading() ? !line.Has(L"LeafBodies") || !line.Has(L"SourceOccurrenceCount") : !IsAssociativePromote()) {
    return;
  }
  std::vector<UloRef<QNxBody>> bodies;
  for (const Leaf& leaf : leaves_) bodies.push_back(leaf.body);
  line.OfAny(L"LeafBodies", bodies);
  line.List(L"SourceOccurrenceCount", leaves_, [](Leaf& leaf, YLxLine& own) {
    OccurrenceKeys(own, L"SourceOccurrenceOwner", L"SourceOccurrencePath", leaf.occurrence);
  });
  // Three occurrences with two bodies leave two leaves, so each leaf has a body entry at its
  // index.
  leaves_.resize(std::min(leaves_.size(), bodies.size()));
  for (std::size_t i = 0; i < leaves_.size(); ++i) leaves_[i].body = bodies[i];
  if (!line.IsReading() || line.Has(L"TargetOccurrenceOwner")) {
    OccurrenceKeys(line, L"TargetOccurrenceOwner", L"TargetOccurrencePath", target_);
  }
}

void PromoteData::Keys(YLxLine& line) {
  Head(line);
  References(line, false);
  Option(line, L"DoHealing", E_Healing);
  Option(line, L"CrossPartPromote", E_CrossPart);
  PlacedBodies(line);
  Option(line, L"PromoteAsSurface", E_AsSurface);
  Option(line, L"PromoteAsComposite", E_AsComposite);
  line.Later(L"PromoteDestination", destination_);
  Option(line, L"Associative", E_Associative);
  Option(line, L"PromoteToCE", E_ToCE);
  Option(line, L"PromoteToIFO", E_ToIFO);
  Faces(line);
  Occurrences(line);
  Option(line, L"AlwaysComposite", E_AlwaysComposite);
  Option(line, L"PromoteAsMultiSolids", E_AsMultiSolids);
  FreeBodies(line);
}

// Has no keys for healing, the destination or the associative link; those keep the values that the
// object has.
void PromoteData::RedefineKeys(YLxLine& line) {
  Head(line);
  References(line, true);
  Option(line, L"CrossPartPromote", E_CrossPart);
  PlacedBodies(line);
  Option(line, L"RedefineFromTandel", E_FromTandel);
  FreeBodies(line);
}

void PromoteData::RemoveKeys(YLxLine& line) {
  PartKey(line);
  line(L"Feature", feature_);
  line(L"FaceIds", faces_);
  MeanFaces(faces_);
}

#include "zo/names/Bearings.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <IntTools_Context.hxx>
#include <algorithm>
#include <cmath>
#include <numeric>

#include "wrg/BBox.h"
#include "zo/body/Kernel.h"
#include "zo/body/Parts.h"
#include "zo/body/Reach.h"
#include "zo/names/Names.h"

namespace zox {
namespace {

using Names = std::vector<EntityName>;
using Places = std::vector<std::uint32_t>;                     // in the body's lists
using Signs = std::vector<std::pair<EntityName, EntityName>>;  // {name, the whole face that has it}; sorted

template <class List>
void SortOut(List& list) {
  std::ranges::sort(list);
  list.erase(std::ranges::unique(list).begin(), list.end());
}

// Finds what lies around the entities of one kind.
class Surroundings {
 public:
  Surroundings(const Topology& body, EntityKind kind) : body_(body), kind_(kind) {}

  EntityKind Kind() const { return kind_; }
  std::uint32_t Count() const {
    const std::size_t count = kind_ == EntityKind::Face     ? body_.Faces().size()
                              : kind_ == EntityKind::Edge   ? body_.Edges().size()
                              : kind_ == EntityKind::Vertex ? body_.Vertices().size()
                              : kind_ == EntityKind::Loop   ? body_.Loops().size()
                                                            : 0;
    return static_cast<std::uint32_t>(count);
  }

  // Whether a loop is the border of a face, and known by that. What became part of the face is no loop any more.
  bool IsWholeBorder(std::uint32_t index) const {
    return kind_ == EntityKind::Loop && BorderOf(body_, body_.Loops()[index].face) == index;
  }

  // Those of an edge or vertex as often as they are there. Until the next call
  const Places& Faces(std::uint32_t index) const {
    if (kind_ == EntityKind::Vertex) return Round(index);
    faces_.clear();
    if (kind_ == EntityKind::Face) faces_.push_back(index);
    if (kind_ == EntityKind::Loop) faces_.push_back(body_.Loops()[index].face);
    if (kind_ == EntityKind::Edge) AddBeside(index);
    return faces_;
  }

  Places Further(std::uint32_t index) const {
    Places further;
    const auto addAcross = [&](IndexRange coedges) {
      for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
        const std::uint32_t partner = body_.Coedges()[c].partner;
        if (partner != kNoIndex) further.push_back(body_.Links()->FaceOf(body_.Coedges()[partner]));
      }
    };
    if (kind_ == EntityKind::Face) {
      const IndexRange loops = body_.Faces()[index].loops;
      for (std::uint32_t loop = loops.first; loop < loops.End(); ++loop) addAcross(body_.Loops()[loop].coedges);
    }
    if (kind_ == EntityKind::Loop) addAcross(body_.Loops()[index].coedges);
    if (kind_ != EntityKind::Edge) return further;
    for (const std::uint32_t end : {body_.Edges()[index].start, body_.Edges()[index].end}) {
      if (end != kNoIndex) std::ranges::copy(Round(end), std::back_inserter(further));
    }
    return further;
  }

  // Marks for the faces that a free edge met in the body from which its sheet was copied
  Names Met(std::uint32_t edge) const {
    Names met;
    for (const auto& [at, face] : body_.Kernel().beyond) {
      if (at == edge) met.push_back(Mix(face, kBetween));
    }
    return met;
  }
  bool IsCopyOf(std::uint32_t index, const Names& signs) const {
    const auto isOne = [&](EntityName met) { return std::ranges::binary_search(signs, met); };
    return kind_ == EntityKind::Edge && std::ranges::any_of(Met(index), isOne);
  }

  // Their names. A free edge that was copied also has those that it was among there. The ones that it met itself count
  // twice, for round a triangle each edge is beside both others.
  Signs SignsOf(std::uint32_t index) const {
    Signs signs;
    for (const std::uint32_t face : Further(index)) {
      const EntityName whole = WholeOf(body_, body_.Faces()[face].name);
      for (const EntityName name : WholesOf(body_, {face})) signs.emplace_back(name, whole);
    }
    SortOut(signs);
    const Names met = kind_ == EntityKind::Edge ? Met(index) : Names();
    if (met.empty()) return signs;
    for (const EntityName mark : met) signs.emplace_back(mark, mark);
    const Edge& edge = body_.Edges()[index];
    for (const auto& [at, face] : body_.Kernel().beyond) {
      const Edge& other = body_.Edges()[at];
      const auto isEnd = [&](std::uint32_t end) { return end != kNoIndex && (end == edge.start || end == edge.end); };
      if (at == index || isEnd(other.start) || isEnd(other.end)) signs.emplace_back(face, face);
    }
    SortOut(signs);
    return signs;
  }
  Names NamesOfSigns(std::uint32_t index) const {
    Names names;
    for (const auto& [name, whole] : SignsOf(index)) names.push_back(name);
    SortOut(names);
    return names;
  }

 private:
  void AddBeside(std::uint32_t edge) const {
    const std::uint32_t first = body_.Edges()[edge].coedge;
    for (std::uint32_t at = first; at != kNoIndex;) {
      const std::uint32_t face = body_.Links()->FaceOf(body_.Coedges()[at]);
      if (face != kNoIndex) faces_.push_back(face);
      at = body_.Coedges()[at].partner;
      if (at == first) break;
    }
  }

  const Places& Round(std::uint32_t vertex) const {
    if (round_.empty()) {
      round_.resize(body_.Vertices().size());
      for (const Coedge& coedge : body_.Coedges()) {
        const std::uint32_t start = body_.Links()->StartOf(coedge);
        if (coedge.loop != kNoIndex && start != kNoIndex) round_[start].push_back(body_.Links()->FaceOf(coedge));
      }
    }
    return round_[vertex];
  }

  const Topology& body_;
  EntityKind kind_;
  mutable Places faces_;
  mutable std::vector<Places> round_;  // by vertex, once one is asked for
};

// Compares faces of a body with those that are known from another time.
class Recognised {
 public:
  Recognised(const Topology& body, const Bearings& bearings) : body_(body), bearings_(bearings) {}

  // Each comes from one.
  bool AreAll(const Places& faces) const {
    if (faces.size() != bearings_.faces.size()) return false;
    const auto isFrom = [&](EntityName one) { return IsFrom(body_, faces.front(), one); };
    if (std::ranges::none_of(bearings_.faces, isFrom)) return false;
    Names known = bearings_.faces;
    return std::ranges::all_of(faces, [&](std::uint32_t face) {
      const auto from = std::ranges::find_if(known, [&](EntityName one) { return IsFrom(body_, face, one); });
      if (from == known.end()) return false;
      known.erase(from);
      return true;
    });
  }
  // By its further faces: it lies among more of its old ones than of those that any other had, or has become whole
  // again. Then it has all that are still there, but no more all of the other. A face that took others in counts once.
  bool IsIt(const Signs& now) const {
    if (bearings_.signs.empty()) return true;
    const auto common = [&](const Names& before) {
      return std::ranges::count_if(before, [&](EntityName face) { return HasName(now, face); });
    };
    const auto faces = [&](const Names& before) {
      Names wholes;
      for (const auto& [name, whole] : now) {
        if (std::ranges::binary_search(before, name)) wholes.push_back(whole);
      }
      SortOut(wholes);
      return wholes.size();
    };
    const auto own = common(bearings_.signs);
    if (bearings_.others.empty()) return own > 0;  // an earlier release kept only those that no other had
    return own == std::ssize(bearings_.signs) || std::ranges::all_of(bearings_.others, [&](const Names& other) {
             return faces(other) <= faces(bearings_.signs) ||
                    (common(other) < std::ssize(other) && own == CountLeft(bearings_.signs));
           });
  }

 private:
  static bool HasName(const Signs& signs, EntityName name) {
    const auto found = std::ranges::lower_bound(signs, name, {}, &Signs::value_type::first);
    return found != signs.end() && found->first == name;
  }
  // How many of the faces the body still has
  std::ptrdiff_t CountLeft(const Names& faces) const {
    if (all_.empty()) {
      Places places(body_.Faces().size());
      std::iota(places.begin(), places.end(), 0u);
      all_ = WholesOf(body_, places);
    }
    return std::ranges::count_if(faces, [&](EntityName face) { return std::ranges::binary_search(all_, face); });
  }

  const Topology& body_;
  const Bearings& bearings_;
  mutable Names all_;
};

// A point on an edge or face, or that of a vertex. It is rounded, for a replay must give the same.
WrgPoint3d PlaceOf(const Topology& body, EntityKind kind, std::uint32_t index) {
  gp_Pnt point;
  if (kind == EntityKind::Vertex) {
    point = BRep_Tool::Pnt(body.Kernel().vertices[index]);
  } else if (kind == EntityKind::Face) {
    gp_Pnt2d parameters;
    BOPTools_AlgoTools3D::PointInFace(body.Kernel().faces[index], point, parameters, new IntTools_Context);
  } else {
    const BRepAdaptor_Curve curve(body.Kernel().edges[index]);
    point = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
  }
  constexpr double kStep = 1e-5;
  const auto rounded = [](double value) { return std::round(value / kStep) * kStep + 0.; };
  return {rounded(point.X()), rounded(point.Y()), rounded(point.Z())};
}

double DistanceTo(const Topology& body, EntityKind kind, std::uint32_t index, const WrgPoint3d& place) {
  const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(gp_Pnt(place.x, place.y, place.z));
  return BRepExtrema_DistShapeShape(point, ShapeOf(body, kind, index)).Value();
}

bool IsFree(const Topology& body, std::uint32_t edge) { return FacesAround(body, EntityKind::Edge, edge).size() == 1; }

// The edges that have the same faces around them, with the edge itself
std::vector<std::uint32_t> TwinsOf(const Topology& body, const Surroundings& around, std::uint32_t edge) {
  const auto sorted = [](Places places) {
    std::ranges::sort(places);
    return places;
  };
  std::vector<std::uint32_t> twins;
  const Places faces = sorted(around.Faces(edge)), further = sorted(around.Further(edge));
  for (std::uint32_t i = 0; i < body.Edges().size(); ++i) {
    const bool isTwin = i == edge || (body.Edges()[i].hasTwins && sorted(around.Faces(i)) == faces &&
                                      sorted(around.Further(i)) == further);
    if (isTwin) twins.push_back(i);
  }
  return twins;
}

// The edges that hang together with one, which comes first
std::vector<std::uint32_t> ChainOf(const Topology& body, std::vector<std::uint32_t> edges, std::uint32_t first) {
  std::vector<std::uint32_t> chain{first};
  std::erase(edges, first);
  const auto meet = [&](const Edge& a, const Edge& b) {
    const auto has = [&](std::uint32_t end) { return end != kNoIndex && (end == b.start || end == b.end); };
    return has(a.start) || has(a.end);
  };
  for (std::size_t i = 0; i < chain.size(); ++i) {
    std::erase_if(edges, [&](std::uint32_t edge) {
      if (!meet(body.Edges()[edge], body.Edges()[chain[i]])) return false;
      chain.push_back(edge);
      return true;
    });
  }
  return chain;
}

// Whether two edges may be pieces of one: then they lie in one loop of a face that both have. A bore that goes on has
// further mouths in the faces that it meets.
bool AreInOneLoop(const Topology& body, std::uint32_t a, std::uint32_t b) {
  const auto faceOf = [&](const Coedge& coedge) { return body.Links()->FaceOf(coedge); };
  return std::ranges::none_of(body.Coedges(), [&](const Coedge& one) {
    return one.edge == a && one.loop != kNoIndex && std::ranges::any_of(body.Coedges(), [&](const Coedge& other) {
             return other.edge == b && other.loop != one.loop && faceOf(other) == faceOf(one);
           });
  });
}

// Chooses from what is alike all but what lies where the others were; when there were none, the nearest edge
// with its pieces.
std::vector<std::uint32_t> NotElsewhere(const Topology& body, EntityKind kind, const Bearings& bearings,
                                        std::vector<std::uint32_t> alike) {
  if (alike.empty()) return alike;
  const WrgPoint3d& own = bearings.places.front();
  const auto fromOwn = [&](std::uint32_t one) { return DistanceTo(body, kind, one, own); };
  if (bearings.places.size() == 1) {
    const std::uint32_t nearest = *std::ranges::min_element(alike, {}, fromOwn);
    std::erase_if(alike, [&](std::uint32_t one) { return !AreInOneLoop(body, nearest, one); });
    return alike;
  }
  std::erase_if(alike, [&](std::uint32_t one) {
    const double distance = fromOwn(one);
    return std::any_of(bearings.places.begin() + 1, bearings.places.end(), [&](const WrgPoint3d& other) {
      return distance > DistanceTo(body, kind, one, other) + own.distanceTo(other) / 2;
    });
  });
  return alike;
}

// Chooses from the free edges or the corners of a sheet. They move when it grows, but keep their places among each
// other: those count that are nearest to this one when the old border is laid over the new one.
std::vector<std::uint32_t> InBorder(const Topology& body, EntityKind kind, const Bearings& bearings,
                                    const std::vector<std::uint32_t>& alike) {
  using Points = std::vector<WrgPoint3d>;
  const auto toShares = [](const Points& places) {
    BBox box;
    for (const WrgPoint3d& place : places) box.AddPoint(place);
    const auto share = [&](double WrgPoint3d::*along, const WrgPoint3d& place) {
      const double size = box.Max().*along - box.Min().*along;
      return size > kNearest ? (place.*along - box.Min().*along) / size : 0;
    };
    Points shares;
    for (const WrgPoint3d& place : places) {
      shares.emplace_back(share(&WrgPoint3d::x, place), share(&WrgPoint3d::y, place), share(&WrgPoint3d::z, place));
    }
    return shares;
  };
  Points now;
  for (const std::uint32_t one : alike) now.push_back(PlaceOf(body, kind, one));
  now = toShares(now);
  const Points before = toShares(bearings.places);
  std::vector<std::uint32_t> found;
  for (std::size_t i = 0; i < alike.size(); ++i) {
    const auto distance = [&](const WrgPoint3d& place) { return place.distanceTo(now[i]); };
    if (std::ranges::min_element(before, {}, distance) == before.begin()) found.push_back(alike[i]);
  }
  return found;
}

std::vector<std::uint32_t> InPlace(const Topology& body, EntityKind kind, const Bearings& bearings,
                                   const std::vector<std::uint32_t>& alike) {
  const bool areFree = kind == EntityKind::Edge && !alike.empty() && IsFree(body, alike.front());
  std::vector<std::uint32_t> found;
  (void)Attempt([&]() -> HWxResult {
    found = areFree ? InBorder(body, kind, bearings, alike) : NotElsewhere(body, kind, bearings, alike);
    return {};
  });
  return found;
}

// Notes the places that tell an entity from others that are alike.
void TakePlaces(const Topology& body, const Surroundings& around, std::uint32_t index,
                const std::vector<std::uint32_t>& alike, Bearings& bearings) {
  if (around.Kind() != EntityKind::Edge && around.Kind() != EntityKind::Face) return;
  const bool isEdge = around.Kind() == EntityKind::Edge && !IsFree(body, index);
  const bool isTold = !around.IsCopyOf(index, bearings.signs) && (alike.empty() || !bearings.signs.empty());
  if (!isEdge && isTold) return;
  bearings.places = {PlaceOf(body, around.Kind(), index)};
  if (isTold) return;
  const std::vector<std::uint32_t> chain = isEdge ? ChainOf(body, alike, index) : std::vector<std::uint32_t>();
  for (const std::uint32_t one : alike) {
    if (std::ranges::find(chain, one) == chain.end()) bearings.places.push_back(PlaceOf(body, around.Kind(), one));
  }
  if (isEdge) bearings.twins = static_cast<std::uint32_t>(TwinsOf(body, around, index).size() - 1);
}

std::vector<std::uint32_t> FindBy(const Bearings& bearings, const Topology& body, EntityKind kind) {
  std::vector<std::uint32_t> found;
  if (bearings.faces.empty()) return found;
  const Surroundings around(body, kind);
  const Recognised recognised(body, bearings);
  for (std::uint32_t i = 0; i < around.Count(); ++i) {
    if (!around.IsWholeBorder(i) && recognised.AreAll(around.Faces(i))) found.push_back(i);
  }
  // Also when there is only one: what is left of a parted face may be the other piece.
  if (kind != EntityKind::Vertex) {
    std::erase_if(found, [&](std::uint32_t i) { return !recognised.IsIt(around.SignsOf(i)); });
  }
  return found;
}

// A free edge that was copied with its sheet is told by what it was there. Its number says nothing, for a new copy may
// have its edges in another order. When it is gone, one that none of the others was may be in its place.
std::vector<std::uint32_t> FindCopied(const Topology& body, const Surroundings& around, const Bearings& bearings) {
  Bearings ofFace = bearings;
  ofFace.signs.clear();
  const std::vector<std::uint32_t> alike = FindBy(ofFace, body, EntityKind::Edge);
  std::vector<std::uint32_t> found = alike;
  std::erase_if(found, [&](std::uint32_t edge) { return !around.IsCopyOf(edge, bearings.signs); });
  if (found.size() > 1) {
    const Recognised recognised(body, bearings);
    std::erase_if(found, [&](std::uint32_t edge) { return !recognised.IsIt(around.SignsOf(edge)); });
  }
  if (!found.empty()) return found;
  found = InPlace(body, EntityKind::Edge, bearings, alike);
  std::erase_if(found, [&](std::uint32_t edge) {
    return std::ranges::any_of(bearings.others, [&](const Names& other) { return around.IsCopyOf(edge, other); });
  });
  return found;
}

// Calls visit(vertex, edge) for the ends of all edges.
template <class Visit>
void ForEachEnd(const Topology& body, Visit visit) {
  for (std::uint32_t edge = 0; edge < body.Edges().size(); ++edge) {
    for (const std::uint32_t end : {body.Edges()[edge].start, body.Edges()[edge].end}) {
      if (end != kNoIndex) visit(end, edge);
    }
  }
}

// The corners that have the same faces around them, with the corner itself, which comes first
std::vector<std::uint32_t> CornersLike(const Surroundings& around, std::uint32_t corner) {
  std::vector<std::uint32_t> alike{corner};
  for (std::uint32_t i = 0; i < around.Count(); ++i) {
    if (i != corner && std::ranges::is_permutation(around.Faces(i), around.Faces(corner))) alike.push_back(i);
  }
  return alike;
}

Bearings TakeCorner(const Topology& body, std::uint32_t corner, Names faces) {
  Bearings bearings;
  bearings.faces = std::move(faces);
  const Surroundings around(body, EntityKind::Vertex);
  ForEachEnd(body, [&](std::uint32_t vertex, std::uint32_t edge) {
    if (vertex != corner) return;
    const Names met = around.Met(edge);
    std::ranges::copy(met.empty() ? Names{body.Edges()[edge].name} : met, std::back_inserter(bearings.signs));
  });
  std::ranges::sort(bearings.signs);
  for (const std::uint32_t one : CornersLike(around, corner)) {
    bearings.places.push_back(PlaceOf(body, EntityKind::Vertex, one));
  }
  return bearings;
}

// Corners with the same faces around them share a name and are told apart by their order, which any step may change. So
// such a one is where its edges meet. When their number has changed, those of the edges may have, too: then it also has
// to be in its place, unless these are told by what they were copied from. `named` has the name now.
std::vector<std::uint32_t> FindCorner(const Topology& body, const Surroundings& around, const Bearings& bearings,
                                      const std::vector<std::uint32_t>& named) {
  if (bearings.places.size() == 1) {
    const std::vector<std::uint32_t> found = named.empty() ? FindBy(bearings, body, EntityKind::Vertex) : named;
    if (found.empty() || (found.size() == 1 && CornersLike(around, found.front()).size() == 1)) return found;
  }
  std::vector<std::size_t> common(around.Count());
  const auto isKnown = [&](EntityName name) { return std::ranges::binary_search(bearings.signs, name); };
  bool areCopied = false;
  ForEachEnd(body, [&](std::uint32_t vertex, std::uint32_t edge) {
    const auto met = static_cast<std::size_t>(std::ranges::count_if(around.Met(edge), isKnown));
    common[vertex] += met + isKnown(body.Edges()[edge].name);
    areCopied |= met > 0;
  });
  const std::size_t most = common.empty() ? 0 : std::ranges::max(common);
  if (!most) return {};
  std::vector<std::uint32_t> found;
  for (std::uint32_t i = 0; i < common.size(); ++i) {
    if (common[i] == most) found.push_back(i);
  }
  const std::vector<std::uint32_t> alike = CornersLike(around, found.front());
  if (areCopied && found.size() == 1) return found;
  if (!areCopied && found.size() > 1 && most < bearings.signs.size()) {  // both ends of an edge that is left
    std::erase_if(found, [&](std::uint32_t one) {
      return PlaceOf(body, EntityKind::Vertex, one).distanceTo(bearings.places.front()) > 1e-4;
    });
  } else if (areCopied || alike.size() != bearings.places.size()) {
    const std::vector<std::uint32_t> inPlace = InBorder(body, EntityKind::Vertex, bearings, alike);
    std::erase_if(found, [&](std::uint32_t one) { return std::ranges::find(inPlace, one) == inPlace.end(); });
  }
  if (found.size() == 1) return found;
  // Two edges may meet at both ends.
  const bool mayBeNamed = !areCopied || most == bearings.signs.size();
  const bool isNamed = mayBeNamed && !named.empty() && std::ranges::find(found, named.front()) != found.end();
  return isNamed ? named : std::vector<std::uint32_t>();
}

}  // namespace

Bearings TakeBearings(const Topology& body, EntityKind kind, EntityName name) {
  Bearings bearings;
  const std::uint32_t index = body.Find(kind, name);
  if (index == kNoIndex) {
    const std::vector<std::uint32_t> all = find_pieces(body, kind, name);
    if (kind == EntityKind::Edge && !all.empty()) bearings.faces = KnownFaces(body, kind, body.Name(kind, all.front()));
    return bearings;
  }
  bearings.faces = KnownFaces(body, kind, name);
  if (bearings.faces.empty()) return {};  // the edge of a wire
  if (kind == EntityKind::Vertex) return TakeCorner(body, index, std::move(bearings.faces));
  const Surroundings around(body, kind);
  const Recognised recognised(body, bearings);
  std::vector<std::uint32_t> alike;
  bearings.signs = around.NamesOfSigns(index);
  for (std::uint32_t i = 0; i < around.Count(); ++i) {
    if (i == index || !recognised.AreAll(around.Faces(i))) continue;
    alike.push_back(i);
    bearings.others.push_back(around.NamesOfSigns(i));
  }
  const auto hasAll = [&](const Names& other) { return std::ranges::includes(other, bearings.signs); };
  const bool isAlone = alike.empty() && !around.IsCopyOf(index, bearings.signs);
  if (isAlone || std::ranges::any_of(bearings.others, hasAll)) {
    bearings.signs.clear();
    bearings.others.clear();
  }
  const auto takePlaces = [&] { return TakePlaces(body, around, index, alike, bearings), HWxResult(); };
  if (!Attempt(takePlaces)) bearings.places.clear();
  if (!alike.empty() && bearings.signs.empty() && bearings.places.empty()) return {};
  return bearings;
}

std::vector<EntityName> Find(const Topology& body, EntityKind kind, EntityName name, const Bearings& bearings,
                             FoundBy* by) {
  FoundBy unheard;
  FoundBy& rule = by ? *by : unheard;
  const Surroundings around(body, kind);
  std::vector<std::uint32_t> places = find_pieces(body, kind, name);
  rule = places.size() > 1 ? FoundBy::Pieces : FoundBy::Name;
  bool isByFaces = false;  // which may have other parts, too
  // Another one may have the name since the faces around it have parted.
  const bool mayBeOther =
      !places.empty() && !bearings.faces.empty() && (kind == EntityKind::Face || kind == EntityKind::Edge);
  if (kind == EntityKind::Vertex && !bearings.places.empty()) {
    places = FindCorner(body, around, bearings, places);
    rule = FoundBy::Edges;
  } else if (kind == EntityKind::Edge && bearings.faces.size() == 1 && !bearings.signs.empty() &&
             !bearings.places.empty()) {
    places = FindCopied(body, around, bearings);
    rule = FoundBy::Source;
  } else if (places.empty() || (mayBeOther && !Recognised(body, bearings).AreAll(around.Faces(places.front())))) {
    places = FindBy(bearings, body, kind);
    if (!bearings.places.empty()) places = InPlace(body, kind, bearings, places);
    rule = bearings.places.empty() ? FoundBy::Faces : FoundBy::Place;
    isByFaces = true;
  } else if (kind == EntityKind::Edge && !bearings.places.empty() && IsFree(body, places.front())) {
    const std::vector<std::uint32_t> alike = FindBy(bearings, body, kind);
    if (alike.size() == bearings.places.size()) return {name};
    places = InPlace(body, kind, bearings, alike);
    rule = FoundBy::Place;
  } else if (kind == EntityKind::Edge && !bearings.places.empty() &&
             (bearings.twins || body.Edges()[places.front()].hasTwins)) {
    const std::vector<std::uint32_t> twins = TwinsOf(body, around, places.front());
    if (twins.size() != bearings.twins + 1) {
      places = InPlace(body, kind, bearings, twins);
      rule = FoundBy::Place;
    }
  } else if (places.size() == 1 && bearings.faces.empty() && body.Find(kind, name) != kNoIndex) {
    return {name};
  }
  const bool hasParts = kind == EntityKind::Face || kind == EntityKind::Edge;
  if (hasParts && !bearings.faces.empty() && (isByFaces || places.size() > 1)) {
    const auto reaches = [&](std::uint32_t place) { return Reaches(body, kind, place, bearings.faces); };
    const auto isOfOthers = [&](std::uint32_t place) { return IsOfOthers(body, kind, place, bearings.faces); };
    // A face that was pushed has left the outlines of its parts behind.
    if (std::ranges::any_of(places, reaches)) {
      std::erase_if(places, [&](std::uint32_t place) { return !reaches(place); });
    } else if (isByFaces) {
      std::erase_if(places, isOfOthers);
    }
  }
  if (places.empty()) rule = FoundBy::Nothing;
  std::vector<EntityName> names;
  for (const std::uint32_t place : places) {
    // A sheet that grew over a free edge still has an edge with the name of that, now at its new part.
    const bool isOwn = kind == EntityKind::Edge && IsFree(body, place);
    names.push_back(isOwn ? body.Name(kind, place) : NameBy(body, kind, place, bearings.faces));
  }
  return names;
}

}  // namespace zox

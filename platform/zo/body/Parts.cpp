/*
 * Translates between the names of entities and places on faces that took in others. An entry of
 * the links' joined holds the name of a part, then that of the face that took it in; its index
 * also finds the outline in the kernel's parts. A Spot gathers the faces around an entity and
 * describes a place by one known name for each, sorted. Mixed with the entity's own name, such a
 * list names the place. The functions after it go from names to lists, from points to names and
 * back, and keep a result set beforehand when an Attempt fails.
 */
#include "zo/body/Parts.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <IntTools_Context.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <limits>

#include "zo/body/Kernel.h"
#include "zo/body/NameLog.h"
#include "zo/body/Reach.h"
#include "zo/body/Touch.h"

namespace zox {

// Repeats are kept: an edge with the same face on both sides gives that face twice, and the lists
// of known names built from this have as many entries.
std::vector<std::uint32_t> FacesAround(const Topology& body, EntityKind kind, std::uint32_t index) {
  if (kind == EntityKind::Face) return {index};
  if (kind == EntityKind::Loop) return {body.Loops()[index].face};
  std::vector<std::uint32_t> faces;
  const auto add = [&](const Coedge& coedge) {
    if (coedge.loop != kNoIndex) faces.push_back(body.Links()->FaceOf(coedge));
  };
  if (kind == EntityKind::Edge) {
    const std::uint32_t first = body.Edges()[index].coedge;
    // The partners form a ring or a chain with an open end, so the walk stops at its start or at
    // kNoIndex.
    std::uint32_t at = first;
    do {
      add(body.Coedges()[at]);
      at = body.Coedges()[at].partner;
    } while (at != first && at != kNoIndex);
  }
  // Edges have been dealt with above and get an empty range here. A vertex has no list of its own
  // coedges to follow, so all of the body's are searched for those that start at it.
  for (const Coedge& coedge : kind == EntityKind::Vertex ? body.Coedges() : std::vector<Coedge>()) {
    if (body.Links()->StartOf(coedge) == index) add(coedge);
  }
  return faces;
}

namespace {

using Names = std::vector<EntityName>;

gp_Pnt ToPnt(const WrgPoint3d& point) { return {point.x, point.y, point.z}; }

// A point that stands for the whole shape: the middle of an edge by its parameter, not by its
// length, and for a face one inside its borders, where the centre could fall into a hole.
gp_Pnt PointOn(const TopoDS_Shape& shape) {
  if (shape.ShapeType() == TopAbs_VERTEX) return BRep_Tool::Pnt(TopoDS::Vertex(shape));
  if (shape.ShapeType() != TopAbs_FACE) {  // of a loop the first edge
    const BRepAdaptor_Curve curve(TopoDS::Edge(TopExp_Explorer(shape, TopAbs_EDGE).Current()));
    return curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
  }
  gp_Pnt point;
  gp_Pnt2d parameters;
  BOPTools_AlgoTools3D::PointInFace(TopoDS::Face(shape), point, parameters, new IntTools_Context);
  return point;
}

// An entity with the faces around it, each of which may have parts.
class Spot {
 public:
  // The body is kept by reference and must outlive the Spot.
  Spot(const Topology& body, EntityKind kind, std::uint32_t index)
      : body_(body), kind_(kind), index_(index), own_(body.Name(kind, index)), faces_(FacesAround(body, kind, index)) {}

  EntityName Own() const { return own_; }
  bool HasParts() const {
    return std::ranges::any_of(faces_, [&](std::uint32_t face) { return !PartsOf(body_, face).empty(); });
  }
  // A corner, and a hole by its first edge, are in one place only.
  bool HasSeveralNames() const {
    return (kind_ == EntityKind::Face || kind_ == EntityKind::Edge || IsBorder()) && HasParts();
  }

  Names KnownAt(const gp_Pnt& point) const {
    Names known;
    for (const std::uint32_t face : faces_) known.push_back(KnownAt(face, point));
    // Lists are compared as a whole, so the order in which the faces were found must not matter.
    // Equal names stay, one for each face.
    std::ranges::sort(known);
    return known;
  }
  // As its own name is meant: a part with this name, or what is in the middle
  Names Known() const {
    // A border is known by its face, so it means the same part as the face's own name does.
    if (IsBorder()) return Spot(body_, EntityKind::Face, faces_.front()).Known();
    const bool isPart = std::ranges::any_of(Parts(), [&](std::uint32_t part) { return NameOfPart(part) == own_; });
    if (isPart) return {WholeOf(body_, own_)};
    // Without parts the point is never looked at, which spares the kernel work of finding one.
    return KnownAt(HasParts() ? PointOn(ShapeOf(body_, kind_, index_)) : gp_Pnt());
  }

  // Calls visit(known faces) for all that may lie at a place of it.
  template <class Visit>
  void ForEachChoice(Visit visit) const {
    // Starts with one empty list and extends each list by each choice of the next face. An edge
    // between a face with parts A and B and a face C gives {A, C} and {B, C}. The number of lists
    // is the product of the choices, so it grows fast at an entity with many faces.
    std::vector<Names> all{{}};
    for (const std::uint32_t face : faces_) {
      std::vector<Names> more;
      for (const EntityName choice : Choices(face)) {
        for (const Names& chosen : all) more.emplace_back(chosen).push_back(choice);
      }
      all = std::move(more);
    }
    for (Names& known : all) {
      // Same order as in KnownAt, or equal lists would differ and give other names.
      std::ranges::sort(known);
      visit(known);
    }
  }
  EntityName Told(const Names& known) const { return Mix(own_, SumOfNames(known)); }

  std::vector<TopoDS_Face> OutlinesOf(const Names& known) const {
    std::vector<TopoDS_Face> outlines;
    for (const std::uint32_t face : faces_) {
      for (const std::uint32_t part : PartsOf(body_, face)) {
        // The binary search relies on known being sorted.
        const bool isOne = std::ranges::binary_search(known, KnownPart(part));
        if (isOne) outlines.push_back(body_.Kernel().parts[part]);
      }
    }
    return outlines;
  }
  // The name that a part had, and has again when it is a face of its own
  EntityName NameOf(const Names& known) const {
    for (const std::uint32_t part : Parts()) {
      // A face is known by a single name, so the first is all there is. Parts that were joined to
      // an origin of this face, not to the face itself, are passed over.
      const bool isIt = KnownPart(part) == known.front() && body_.Links()->joined[part].second == own_;
      if (isIt && IsFree(part)) return NameOfPart(part);
    }
    // Known tells what the own name means, so that place must keep the own name; KnownFaces then
    // leads back from either name to the same list.
    return known == Known() ? own_ : Told(known);
  }

 private:
  bool IsBorder() const { return kind_ == EntityKind::Loop && BorderOf(body_, faces_.front()) == index_; }
  // Of a face
  std::vector<std::uint32_t> Parts() const {
    return kind_ == EntityKind::Face ? PartsOf(body_, index_) : std::vector<std::uint32_t>();
  }
  EntityName NameOfPart(std::uint32_t part) const { return body_.Links()->joined[part].first; }
  EntityName KnownPart(std::uint32_t part) const { return WholeOf(body_, NameOfPart(part)); }
  // The nearest: a face may have been pushed away from its outlines. Most are ruled out by their boxes.
  EntityName KnownAt(std::uint32_t face, const gp_Pnt& point) const {
    std::vector<std::pair<double, std::uint32_t>> parts;
    for (const std::uint32_t part : PartsOf(body_, face)) {
      Bnd_Box box;
      BRepBndLib::Add(body_.Kernel().parts[part], box);
      // The distance to the box is never more than that to the outline in it, which lets the loop
      // below stop early. With an outline found at distance 2, a box at 5 and all after it cannot
      // be nearer.
      parts.emplace_back(box.Distance(Bnd_Box(point, point)), part);
    }
    if (parts.empty()) return WholeOf(body_, body_.Faces()[face].name);
    std::ranges::sort(parts);
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
    std::vector<std::uint32_t> nearest;
    double distance = std::numeric_limits<double>::max();
    for (const auto& [least, part] : parts) {
      if (least > distance + kNearest) break;
      const double own = BRepExtrema_DistShapeShape(vertex, body_.Kernel().parts[part]).Value();
      if (own > distance + kNearest) continue;
      // Clearly nearer than those so far, which are dropped; what differs by no more than kNearest
      // is kept beside them. Distances of 3, 1 and 1 leave the last two.
      if (own < distance - kNearest) {
        nearest.clear();
        distance = own;
      }
      nearest.push_back(part);
    }
    // Back from the order of distance to that of joined, so that rounding does not decide which of
    // several equally near parts comes first.
    std::ranges::sort(nearest);
    // On a border, one that was cut off there may be as near.
    const auto isOther = [&](std::uint32_t part) { return KnownPart(part) != KnownPart(nearest.front()); };
    const auto isThere = [&](std::uint32_t part) {
      // An outline keeps its old extent, so only what it still has in common with the face of
      // today counts, and that must come up to the point.
      TopExp_Explorer left = Common(body_.Kernel().parts[part], body_.Kernel().faces[face]);
      while (left.More() && BRepExtrema_DistShapeShape(vertex, left.Current()).Value() > kNearest) left.Next();
      return left.More();
    };
    // The costly test is made only if the candidates are known by different names. When none of
    // them passes, the first one stands.
    const auto first = std::ranges::any_of(nearest, isOther) ? std::ranges::find_if(nearest, isThere) : nearest.begin();
    return KnownPart(first == nearest.end() ? nearest.front() : *first);
  }
  Names Choices(std::uint32_t face) const {
    Names choices;
    for (const std::uint32_t part : PartsOf(body_, face)) choices.push_back(KnownPart(part));
    // A face without parts still has to give one choice, or the product in ForEachChoice would be
    // empty.
    if (choices.empty()) choices.push_back(WholeOf(body_, body_.Faces()[face].name));
    std::ranges::sort(choices);
    choices.erase(std::ranges::unique(choices).begin(), choices.end());
    return choices;
  }
  // Another piece of the part may still be a face.
  bool IsFree(std::uint32_t part) const {
    const EntityName name = NameOfPart(part);
    const auto isOrigin = [name](const auto& origin) { return origin.second == name; };
    // The name is in use while a face bears it or anything has it as its origin. The face's own
    // name may be given back even so.
    return name == own_ || (FindOwn(body_, EntityKind::Face, name) == kNoIndex &&
                            std::ranges::none_of(body_.Links()->origins, isOrigin));
  }

  const Topology& body_;
  EntityKind kind_;
  std::uint32_t index_;
  EntityName own_;
  std::vector<std::uint32_t> faces_;
};

// Points at which the outlines of parts lie on a shape, if they do
std::vector<gp_Pnt> PointsOfParts(const std::vector<TopoDS_Face>& outlines, const TopoDS_Shape& shape) {
  std::vector<gp_Pnt> points;
  for (const TopoDS_Face& outline : outlines) {
    if (shape.ShapeType() == TopAbs_FACE) {
      // This point need not lie on the shape, for the outline may reach beyond it or have been
      // left behind. It gives NearestOn something to start from when nothing is in common.
      points.push_back(PointOn(outline));
      for (TopExp_Explorer face = Common(outline, shape); face.More(); face.Next()) {  // there may be a hole
        points.push_back(PointOn(face.Current()));
      }
    } else {
      for (TopExp_Explorer edge(outline, TopAbs_EDGE); edge.More(); edge.Next()) {
        points.push_back(PointOn(edge.Current()));
      }
    }
  }
  return points;
}

// The point of the shape at which one of these comes nearest to it
gp_Pnt NearestOn(const TopoDS_Shape& shape, const std::vector<gp_Pnt>& points) {
  // Stays at the origin when there are no points, so callers check for that first.
  gp_Pnt place;
  double least = std::numeric_limits<double>::max();
  for (const gp_Pnt& point : points) {
    const BRepExtrema_DistShapeShape nearest(BRepBuilderAPI_MakeVertex(point).Vertex(), shape);
    // A later point must be nearer by more than kNearest, so among equals the first one wins
    // whatever the rounding.
    if (nearest.Value() < least - kNearest) place = nearest.PointOnShape2(1), least = nearest.Value();
  }
  return place;
}

}  // namespace

std::uint32_t FindOwn(const Topology& body, EntityKind kind, EntityName name) {
  const std::uint32_t index = body.Find(kind, name);
  return index != kNoIndex && body.Name(kind, index) == name ? index : kNoIndex;
}

std::uint32_t BorderOf(const Topology& body, std::uint32_t face) {
  std::uint32_t border = kNoIndex;
  const IndexRange loops = body.Faces()[face].loops;
  for (std::uint32_t loop = loops.first; loop < loops.End(); ++loop) {
    if (!body.Loops()[loop].external) continue;
    if (border != kNoIndex) return kNoIndex;
    border = loop;
  }
  return border;
}

std::vector<std::uint32_t> PartsOf(const Topology& body, std::uint32_t face) {
  std::vector<std::uint32_t> parts;
  const auto& joined = body.Links()->joined;
  // A face that was cut off another keeps the parts of that one: with 7 joined to face 2, a face 3
  // whose origin is 2 has part 7 as well. The parts of the nearest name come first, so the result
  // is not sorted by index. A name of 0 ends the chain, and starts it when nothing was ever
  // joined.
  for (EntityName name = joined.empty() ? 0 : body.Faces()[face].name; name; name = body.Origin(name)) {
    for (std::uint32_t i = 0; i < joined.size(); ++i) {
      if (joined[i].second == name) parts.push_back(i);
    }
  }
  return parts;
}

// Follows the cuts back to the first face: 3 from 2 from 1 gives 1, and a face that was never cut
// gives itself.
EntityName WholeOf(const Topology& body, EntityName face) {
  while (const EntityName whole = body.Origin(face)) face = whole;
  return face;
}

Names WholesOf(const Topology& body, const std::vector<std::uint32_t>& faces) {
  Names wholes;
  for (const std::uint32_t face : faces) {
    // Counted even when the face has parts, unlike in Choices, where it only stands in for missing
    // ones.
    wholes.push_back(WholeOf(body, body.Faces()[face].name));
    for (const std::uint32_t part : PartsOf(body, face)) {
      wholes.push_back(WholeOf(body, body.Links()->joined[part].first));
    }
  }
  std::ranges::sort(wholes);
  wholes.erase(std::ranges::unique(wholes).begin(), wholes.end());
  return wholes;
}

bool IsFrom(const Topology& body, std::uint32_t face, EntityName ancestor) {
  if (body.ComesFrom(body.Faces()[face].name, ancestor)) return true;
  return std::ranges::any_of(PartsOf(body, face), [&](std::uint32_t part) {
    return body.ComesFrom(body.Links()->joined[part].first, ancestor);
  });
}

bool Reaches(const Topology& body, EntityKind kind, std::uint32_t piece, const Names& known) {
  std::vector<std::uint32_t> parts;
  for (const std::uint32_t face : FacesAround(body, kind, piece))
    std::ranges::copy(PartsOf(body, face), std::back_inserter(parts));
  if (parts.empty()) return true;
  // Parts of other faces cannot answer the question, so they are dropped before any geometry is
  // done.
  std::erase_if(parts, [&](std::uint32_t part) {
    const EntityName name = body.Links()->joined[part].first;
    return std::ranges::none_of(known, [&](EntityName face) { return body.ComesFrom(name, face); });
  });
  const Spot spot(body, kind, piece);
  const TopoDS_Shape shape = ShapeOf(body, kind, piece);
  // Also the answer when the kernel fails before anything was found.
  bool isThere = false;
  (void)Attempt([&]() -> HWxResult {
    for (const std::uint32_t part : parts) {
      for (TopExp_Explorer common = Common(body.Kernel().parts[part], shape); common.More() && !isThere;
           common.Next()) {
        // On a face any common piece will do. Along an edge the faces on both sides matter, so a
        // point on the common piece must be known by exactly this list.
        isThere = kind == EntityKind::Face || spot.KnownAt(PointOn(common.Current())) == known;
      }
    }
    return {};
  });
  return isThere;
}

bool IsOfOthers(const Topology& body, EntityKind kind, std::uint32_t piece, const Names& known) {
  const TopoDS_Shape shape = ShapeOf(body, kind, piece);
  const auto isKnown = [&](std::uint32_t part) {
    return std::ranges::any_of(known,
                               [&](EntityName face) { return body.ComesFrom(body.Links()->joined[part].first, face); });
  };
  // Stays false on failure: others are reported only when they were found.
  bool areOthers = false;
  (void)Attempt([&]() -> HWxResult {
    const TopoDS_Vertex middle = BRepBuilderAPI_MakeVertex(PointOn(shape));
    const auto isThere = [&](std::uint32_t part) {
      const TopoDS_Face& outline = body.Kernel().parts[part];
      // The two are measured differently: a known part counts if it touches the piece anywhere,
      // another one only if it lies at the middle. A piece that both share therefore still belongs
      // to the known one.
      return isKnown(part) ? Common(outline, shape).More()
                           : BRepExtrema_DistShapeShape(middle, outline).Value() < kNearest;
    };
    bool isOne = false;
    for (const std::uint32_t face : FacesAround(body, kind, piece)) {
      std::vector<std::uint32_t> parts = PartsOf(body, face);
      std::erase_if(parts, [&](std::uint32_t part) { return !isThere(part); });
      // One face without a part there, or with a known one, settles it. An edge with a stranger on
      // one side and no outline on the other is not of others.
      isOne = isOne || parts.empty() || std::ranges::any_of(parts, isKnown);
    }
    areOthers = !isOne;
    return {};
  });
  return areOthers;
}

Names KnownFaces(const Topology& body, EntityKind kind, EntityName name) {
  const std::uint32_t index = body.Find(kind, name);
  if (index == kNoIndex) return {};
  const Spot spot(body, kind, index);
  Names found;
  if (name == spot.Own()) {
    const bool isTold = Attempt([&] { return found = spot.Known(), HWxResult(); });
    // If the geometry fails, a face can still be told by its origins. For other kinds the list
    // stays empty.
    return isTold || kind != EntityKind::Face ? found : Names{WholeOf(body, name)};
  }
  for (const std::uint32_t part : kind == EntityKind::Face ? PartsOf(body, index) : std::vector<std::uint32_t>()) {
    if (body.Links()->joined[part].first == name) return {WholeOf(body, name)};
  }
  // The list cannot be read from a told name, so each possible one is told again and compared.
  spot.ForEachChoice([&](const Names& known) {
    if (spot.Told(known) == name) found = known;
  });
  return found;
}

EntityName NameBy(const Topology& body, EntityKind kind, std::uint32_t index, const Names& known) {
  const Spot spot(body, kind, index);
  EntityName name = spot.Own();
  bool mayBe = false;
  // A list that cannot occur here, such as one with a face that is not around this entity, leaves
  // the own name.
  if (spot.HasSeveralNames()) spot.ForEachChoice([&](const Names& choice) { mayBe = mayBe || choice == known; });
  if (mayBe) (void)Attempt([&] { return name = spot.NameOf(known), HWxResult(); });
  return name;
}

EntityName NameAt(const Topology& body, EntityKind kind, std::uint32_t index, const WrgPoint3d& point) {
  const Spot spot(body, kind, index);
  EntityName name = spot.Own();
  // Entities with a single name are done without the kernel.
  if (spot.HasSeveralNames())
    (void)Attempt([&] { return name = spot.NameOf(spot.KnownAt(ToPnt(point))), HWxResult(); });
  return name;
}

EntityName NameInLoop(const Topology& body, std::uint32_t edge, EntityName loop) {
  const Spot spot(body, EntityKind::Edge, edge);
  EntityName name = spot.Own();
  if (!spot.HasSeveralNames()) return name;
  (void)Attempt([&]() -> HWxResult {
    const TopoDS_Shape shape = ShapeOf(body, EntityKind::Edge, edge);
    // The loop's name leads to the part it is known by, and from the outlines of that part come
    // the middles of their edges. The one nearest to this edge shows which stretch of it runs
    // beside the part.
    const std::vector<gp_Pnt> points = PointsOfParts(spot.OutlinesOf(KnownFaces(body, EntityKind::Loop, loop)), shape);
    if (!points.empty()) name = spot.NameOf(spot.KnownAt(NearestOn(shape, points)));
    return {};
  });
  return name;
}

std::optional<WrgPoint3d> PlaceOfPart(const Topology& body, EntityKind kind, EntityName name) {
  const std::uint32_t index = body.Find(kind, name);
  if (index == kNoIndex || !Spot(body, kind, index).HasSeveralNames()) return {};
  if (kind == EntityKind::Loop) {
    const std::uint32_t face = body.Loops()[index].face;
    // A loop has no place of its own: its known faces give the name of the part on its face, and
    // the place of that is returned. The second call is for a face, so it goes no deeper.
    return PlaceOfPart(body, EntityKind::Face, NameBy(body, EntityKind::Face, face, KnownFaces(body, kind, name)));
  }
  gp_Pnt place;
  const bool isFound = Attempt([&]() -> HWxResult {
    const Spot spot(body, kind, index);
    const Names known = KnownFaces(body, kind, name);
    const TopoDS_Shape shape = ShapeOf(body, kind, index);
    // The middle is tried first and remains the answer if no better point is found below.
    place = PointOn(shape);
    if (spot.KnownAt(place) == known) return {};
    std::vector<gp_Pnt> points = PointsOfParts(spot.OutlinesOf(known), shape);
    // Outlines may overlap or lie off the shape, so only points that are themselves known by this
    // list may lead to a place.
    std::erase_if(points, [&](const gp_Pnt& point) { return spot.KnownAt(point) != known; });
    if (!points.empty()) place = NearestOn(shape, points);
    return {};
  });
  return isFound ? std::optional(WrgPoint3d{place.X(), place.Y(), place.Z()}) : std::nullopt;
}

// Leaves out the edge's own name, which Told mixes in, so all edges between the same faces share
// the result.
EntityName NameBetween(const Names& known) { return Mix(SumOfNames(known), kBetween); }

std::vector<std::uint32_t> EdgesBetween(const Topology& body, EntityName name) {
  std::vector<std::uint32_t> edges;
  for (std::uint32_t i = 0; i < body.Edges().size(); ++i) {
    bool isOne = false;
    // Goes by the parts that the faces have, not by where they lie: an edge counts as soon as one
    // combination fits, even if no place on it has these parts.
    Spot(body, EntityKind::Edge, i).ForEachChoice([&](const Names& known) {
      isOne = isOne || NameBetween(known) == name;
    });
    if (isOne) edges.push_back(i);
  }
  return edges;
}

std::vector<std::pair<EntityName, std::uint32_t>> NamesOfParts(const Topology& body, EntityKind kind) {
  std::vector<std::pair<EntityName, std::uint32_t>> names;
  const std::size_t count = kind == EntityKind::Face   ? body.Faces().size()
                            : kind == EntityKind::Loop ? body.Loops().size()
                                                       : body.Edges().size();
  for (std::uint32_t i = 0; i < count; ++i) {
    const Spot spot(body, kind, i);
    if (!spot.HasSeveralNames()) continue;
    // Each combination is listed, whether or not it occurs at a place. The own names are not among
    // them.
    spot.ForEachChoice([&](const Names& known) { names.emplace_back(spot.Told(known), i); });
    if (kind != EntityKind::Face) continue;
    // A part of a face can also be meant by the name it had before it was joined.
    for (const std::uint32_t part : PartsOf(body, i)) names.emplace_back(body.Links()->joined[part].first, i);
  }
  // By name first, so that all places of one name stand together and can be found by a binary
  // search.
  std::ranges::sort(names);
  return names;
}

}  // namespace zox

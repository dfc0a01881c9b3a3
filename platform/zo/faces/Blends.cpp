/*
 * Takes fillets off a body and rounds the sharp edges again, so that faces can be moved or radii
 * changed in between. SmoothFaces finds the fillets from the way faces border on each other.
 * TakeBlendsAway records each as a Blend and removes it, and BlendAgain looks up the edges between
 * the recorded sides and rounds them through RoundEdges. Faces are carried from one body to the
 * next by name, because indices hold for a single topology only.
 */
#include "zo/faces/Blends.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <map>
#include <unordered_map>

#include "zo/body/Kernel.h"
#include "zo/body/Meeting.h"
#include "zo/body/Reach.h"
#include "zo/edges/BreakEdges.h"
#include "zo/edges/RoundBand.h"
#include "zo/names/Naming.h"
#include "zo/offset/OffsetFaces.h"
#include "zo/simplify/RemoveFaces.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Blends"};

// 0 for a free-form face, whose radius is given.
double RadiusOf(const TopoDS_Face& fillet) {
  // The bounds of the face are left out (false), since the radius depends on the surface alone.
  const BRepAdaptor_Surface surface(fillet, false);
  if (surface.GetType() == GeomAbs_Torus) return surface.Torus().MinorRadius();
  // A sphere gives 0 as well, not its own radius.
  return surface.GetType() == GeomAbs_Cylinder ? surface.Cylinder().Radius() : 0;
}

// The faces of a body by how they hang together smoothly, told by their places
class SmoothFaces {
 public:
  // Visits each edge once and enters it with both of its faces, in beside_ if they meet smoothly
  // and in mitred_ otherwise. Two faces that share several edges are listed once for each edge, so
  // the counts in IsFillet are of edges, not of neighbours.
  explicit SmoothFaces(const Topology& body) : body_(body), beside_(body.Faces().size()), mitred_(body.Faces().size()) {
    const KernelBody& kernel = body.Kernel();
    for (std::size_t i = 0; i < body.Edges().size(); ++i) {
      const Coedge& use = body.Coedges()[body.Edges()[i].coedge];
      if (use.partner == kNoIndex) continue;
      const std::uint32_t a = body.Links()->FaceOf(use), b = body.Links()->FaceOf(body.Coedges()[use.partner]);
      // A seam, as on a full cylinder, joins a face to itself and says nothing about neighbours.
      if (a == b) continue;
      if (MeetingAt(body, static_cast<std::uint32_t>(i)).kind != EMeeting::Smooth) {
        mitred_[a].push_back(b);
        mitred_[b].push_back(a);
        continue;
      }
      const BRepAdaptor_Curve curve(kernel.edges[i]);
      gp_Pnt middle;
      gp_Vec along;
      // The tangent halfway along the edge stands for its direction; ChainFrom compares it with
      // the pull.
      curve.D1((curve.FirstParameter() + curve.LastParameter()) / 2, middle, along);
      beside_[a].push_back({b, body.Edges()[i].kind, along});
      beside_[b].push_back({a, body.Edges()[i].kind, along});
    }
  }

  // Whether a face is a pipe along an edge, or the ball in a corner.
  bool IsFillet(std::uint32_t face) const {
    // Only smooth edges count. The wall of a plain round hole, with sharp rims and a seam, has no
    // smooth straight edge and so is no fillet, while a pipe along a straight edge has one on
    // either side.
    const auto count = [&](CurveKind kind) { return std::ranges::count(beside_[face], kind, &Beside::over); };
    switch (body_.Faces()[face].kind) {
      case SurfaceKind::Cylinder:
        return count(CurveKind::Line) == 2;
      case SurfaceKind::Torus:
        return count(CurveKind::Circle) >= 2;
      case SurfaceKind::Sphere:
        return beside_[face].size() >= 3;
      default:
        return false;
    }
  }

  // Whether a face closes a corner round which a wide pipe goes over a narrower one. It does so with slight bends.
  bool IsCorner(std::uint32_t face) const {
    // Takes in the mitred neighbours too, because the slight bends may keep an edge from counting
    // as smooth.
    const std::vector<std::uint32_t> around = Around(face);
    return body_.Faces()[face].kind == SurfaceKind::Spline && around.size() >= 3 &&
           std::ranges::all_of(around, [&](std::uint32_t next) { return IsFillet(next); });
  }

  // Finds the fillets next to the faces, and all into which these go on. Beside a fillet that is left, a sharp edge
  // would run smoothly round the corner, and the next one be rounded with it. Faces that are fillets come first.
  std::vector<std::uint32_t> FilletsFrom(std::vector<std::uint32_t> faces, bool areFillets = false) const {
    // The list is both queue and result: it grows while the loop below walks it, and the starting
    // faces at its front are cut off at the end unless they are fillets to be returned. From face
    // 3 with fillet 9 beside it, which goes on into 12, it becomes 3, 9, 12 and returns 9, 12. A
    // starting face is never added again, even if it is itself a fillet.
    const std::size_t given = areFillets ? 0 : faces.size();
    const auto add = [&](std::uint32_t next) {
      const bool isOne = IsFillet(next) || IsCorner(next);
      if (isOne && std::ranges::find(faces, next) == faces.end()) faces.push_back(next);
    };
    for (std::size_t i = 0; i < faces.size(); ++i) {
      for (const Beside& next : beside_[faces[i]]) add(next.face);
      // From a starting face the search goes over smooth edges only; fillets also go on over
      // mitred ones.
      if (i < given) continue;
      for (const std::uint32_t next : mitred_[faces[i]]) {
        // Fillets that meet at an angle belong together when both run smoothly into one same face,
        // as two along the rim of a top face do. Corners need no such face.
        if (HaveCommonSide(faces[i], next) || IsCorner(faces[i]) || IsCorner(next)) add(next);
      }
    }
    return {faces.begin() + static_cast<std::ptrdiff_t>(given), faces.end()};
  }

  // The fillet and all pieces of its kind into which it goes on, such as those of a rim with round corners
  std::vector<std::uint32_t> WholeFillet(std::uint32_t first) const {
    std::vector<std::uint32_t> pieces{first};
    const double radius = RadiusOf(body_.Kernel().faces[first]);
    for (std::size_t i = 0; i < pieces.size(); ++i) {
      for (const Beside& next : beside_[pieces[i]]) {
        // Compares with the first piece, not the previous one, so that small differences can't add
        // up along the way. A ball reads as radius 0 and therefore doesn't continue a pipe.
        const bool isPiece =
            IsFillet(next.face) && std::abs(RadiusOf(body_.Kernel().faces[next.face]) - radius) < kNearest;
        if (isPiece && std::ranges::find(pieces, next.face) == pieces.end()) pieces.push_back(next.face);
      }
    }
    return pieces;
  }

  // The face and all into which it goes on over edges that stand rather than lie
  std::vector<std::uint32_t> ChainFrom(std::uint32_t first, const gp_Vec& up) const {
    std::vector<std::uint32_t> chain{first};
    for (std::size_t i = 0; i < chain.size(); ++i) {
      for (const Beside& next : beside_[chain[i]]) {
        // An edge stands if it is within about 45 degrees of up, in either sense. With up = (0, 0,
        // 1), an edge along (0, 3, 4) stands, as 4 > 3.5, and one along (0, 4, 3) doesn't. A zero
        // vector for up lets nothing stand, so the chain is the first face alone.
        const bool stands = std::abs(next.along.Dot(up)) > 0.7 * next.along.Magnitude() * up.Magnitude();
        if (stands && std::ranges::find(chain, next.face) == chain.end()) chain.push_back(next.face);
      }
    }
    return chain;
  }

  // The faces beside a fillet: two that are none themselves, unless it only fills a corner between fillets
  std::vector<EntityName> BesideOf(std::uint32_t fillet, const std::vector<std::uint32_t>& fillets,
                                   bool areFillets) const {
    std::vector<EntityName> sides;
    for (const std::uint32_t next : IsCorner(fillet) ? Around(fillet) : SmoothlyAround(fillet)) {
      const EntityName name = body_.Faces()[next].name;
      // Goes by the list, not by IsFillet: a face from which the search started counts as a side
      // even if it looks like a fillet.
      const bool isFillet = std::ranges::find(fillets, next) != fillets.end();
      // A side that touches the fillet along several edges is named once, so that TakeBlendsAway
      // can rely on the count of two.
      if (isFillet == areFillets && std::ranges::find(sides, name) == sides.end()) sides.push_back(name);
    }
    return sides;
  }

 private:
  struct Beside {
    std::uint32_t face;
    CurveKind over;
    gp_Vec along;  // that edge, in its middle
  };

  std::vector<std::uint32_t> SmoothlyAround(std::uint32_t face) const {
    std::vector<std::uint32_t> around;
    for (const Beside& next : beside_[face]) around.push_back(next.face);
    return around;
  }
  std::vector<std::uint32_t> Around(std::uint32_t face) const {
    std::vector<std::uint32_t> around = SmoothlyAround(face);
    around.insert(around.end(), mitred_[face].begin(), mitred_[face].end());
    return around;
  }

  bool HaveCommonSide(std::uint32_t a, std::uint32_t b) const {
    return std::ranges::any_of(beside_[a], [&](const Beside& side) {
      return std::ranges::find(beside_[b], side.face, &Beside::face) != beside_[b].end();
    });
  }

  const Topology& body_;
  std::vector<std::vector<Beside>> beside_;
  std::vector<std::vector<std::uint32_t>> mitred_;  // that meet at an angle
};

// Finds, of the edges between the two faces, the one next to the old fillet.
TopoDS_Edge EdgeFor(const Topology& body, const Blend& blend) {
  const TopoDS_Vertex middle = BRepBuilderAPI_MakeVertex(gp_Pnt(blend.middle.x, blend.middle.y, blend.middle.z));
  // Stays null when the two sides no longer share an edge, which RoundEdges turns into a failure.
  TopoDS_Edge nearest;
  double least = 1e100;
  for (std::size_t i = 0; i < body.Edges().size(); ++i) {
    const Coedge& use = body.Coedges()[body.Edges()[i].coedge];
    if (use.partner == kNoIndex) continue;
    const EntityName a = body.Faces()[body.Links()->FaceOf(use)].name,
                     b = body.Faces()[body.Links()->FaceOf(body.Coedges()[use.partner])].name;
    // Either order will do, since which of the two faces holds the first coedge is of no
    // importance.
    if (!(a == blend.first && b == blend.second) && !(a == blend.second && b == blend.first)) continue;
    const double distance = BRepExtrema_DistShapeShape(middle, body.Kernel().edges[i]).Value();
    if (distance < least) nearest = body.Kernel().edges[i], least = distance;
  }
  return nearest;
}

// The vertex at which the edges meet that were rounded round the ball
TopoDS_Vertex CornerOf(const Blend& ball, const std::unordered_map<EntityName, TopoDS_Edge>& edges) {
  TopoDS_Vertex corner;
  // The edges are keyed by the name of the old fillet. The corner stays null if either fillet
  // wasn't rounded in this run, or if their edges don't touch.
  const auto first = edges.find(ball.around.front()), last = edges.find(ball.around.back());
  if (first != edges.end() && last != edges.end()) TopExp::CommonVertex(first->second, last->second, corner);
  return corner;
}

// Rounds all given blends in one run of the kernel. Pipes are added by their edges; balls come
// about where these meet and are only named afterwards. New faces take the names of the old
// fillets, so that references to them still hold.
HWxResult RoundEdges(FeatureName feature, const Topology& body, std::span<const Blend> blends, TopologyPtr& blended) {
  TopologyPtr copy;
  HWX_TRY(WritableCopy(body, copy, true));
  if (blends.empty()) {
    blended = copy;
    return {};
  }
  return KernelCall([&]() -> HWxResult {
    BRepFilletAPI_MakeFillet fillet(copy->Kernel().shape);
    double least = kFarthest;
    for (const Blend& blend : blends) least = blend.radius > 0 ? std::min(least, blend.radius) : least;  // balls have 0
    SetPrecision(fillet, least);
    std::unordered_map<EntityName, TopoDS_Edge> edges;
    for (const Blend& blend : blends) {
      if (!blend.around.empty()) continue;
      const TopoDS_Edge& edge = edges[blend.face] = EdgeFor(*copy, blend);
      if (edge.IsNull()) return Fail(E_KernelFailed, 162);
      // Adding an edge also takes in those that continue it smoothly, so a later blend may find
      // its edge already in a contour. It is then not added twice, but must agree on the radius: 2
      // and 3 along one contour fail.
      const int known = fillet.Contour(edge);  // it goes on from an edge that has been added
      if (known == 0) fillet.Add(blend.radius, edge);
      else if (std::abs(fillet.Radius(known) - blend.radius) > kNearest) return Fail(E_KernelFailed, 163);
    }
    HWX_TRY(BuildAlone(fillet));
    if (!fillet.IsDone()) return Fail(E_EdgeTooWide, 166);
    Naming naming(feature);
    TopTools_IndexedDataMapOfShapeListOfShape faces;
    TopExp::MapShapesAndAncestors(fillet.Shape(), TopAbs_EDGE, TopAbs_FACE, faces);
    for (const Blend& blend : blends) {
      const TopoDS_Shape source = blend.around.empty() ? TopoDS_Shape(edges[blend.face]) : CornerOf(blend, edges);
      // Only a ball can lack its source here, as a missing edge has failed above. Its face then
      // goes without the old name.
      if (source.IsNull()) continue;
      for (const TopoDS_Shape& made : fillet.Generated(source)) {
        if (blend.around.empty()) MakeBandRound(TopoDS::Face(made), faces, blend.radius);
        naming.Keep(made, blend.face);
      }
    }
    naming.Follow(*copy, fillet);
    TopologyPtr made;
    HWX_TRY(naming.Publish(fillet.Shape(), made));
    if (!made->IsSolid()) return Fail(E_InvalidResult, 190);
    // Must come last: callers pass one pointer as both body and result, so the body may be gone
    // after this line.
    blended = std::move(made);
    return {};
  });
}

bool FindPlaces(const Topology& body, std::span<const EntityName> faces, std::vector<std::uint32_t>& places) {
  // Unknown names are entered as kNoIndex, so places are fit for use only if the answer is true.
  for (const EntityName face : faces) places.push_back(body.Find(EntityKind::Face, face));
  return std::ranges::find(places, kNoIndex) == places.end();
}

}  // namespace

bool HasBlendsBeside(const Topology& body, std::span<const EntityName> faces) {
  std::vector<std::uint32_t> places;
  if (!FindPlaces(body, faces, places)) return false;
  // The error merely stands for "none found"; it goes no further than this yes or no.
  return Attempt([&] { return SmoothFaces(body).FilletsFrom(places).empty() ? Fail(E_NoEffect, 127) : HWxResult(); });
}

std::vector<EntityName> WithoutFillets(const Topology& body, std::span<const EntityName> faces) {
  std::vector<EntityName> plain(faces.begin(), faces.end());
  (void)Attempt([&]() -> HWxResult {
    const SmoothFaces smooth(body);
    std::erase_if(plain, [&](EntityName face) { return smooth.IsFillet(body.Find(EntityKind::Face, face)); });
    return {};
  });
  return plain;
}

std::vector<EntityName> WallsInChain(const Topology& body, EntityName face, const WrgVector3d& pull) {
  std::vector<EntityName> walls;
  const std::uint32_t first = body.Find(EntityKind::Face, face);
  if (first == kNoIndex) return walls;
  (void)Attempt([&]() -> HWxResult {
    const SmoothFaces smooth(body);
    for (const std::uint32_t next : smooth.ChainFrom(first, gp_Vec(pull.x, pull.y, pull.z))) {
      // The chain runs through fillets but leaves them out, except for the first face. In a box
      // with rounded upright edges, any wall gives the four walls without the four cylinders
      // between them.
      if (next == first || !smooth.IsFillet(next)) walls.push_back(body.Faces()[next].name);
    }
    return {};
  });
  return walls;
}

HWxResult TakeBlendsAway(FeatureName feature, const Topology& body, std::span<const EntityName> faces,
                         TopologyPtr& sharp, std::vector<Blend>& blends, bool areFillets) {
  std::vector<std::uint32_t> places, fillets;
  if (!FindPlaces(body, faces, places)) return Fail(E_BadInput, 124);
  std::vector<Blend> found;
  std::vector<EntityName> removed;
  HWX_TRY(KernelCall([&]() -> HWxResult {
    const SmoothFaces smooth(body);
    // These are indices into this body, so all that is needed later is read from it here, before
    // the faces are removed.
    fillets = smooth.FilletsFrom(places, areFillets);
    for (const std::uint32_t fillet : fillets) {
      removed.push_back(body.Faces()[fillet].name);
      const std::vector<EntityName> sides = smooth.BesideOf(fillet, fillets, false);
      // A pipe lies between two sides. Any other piece is recorded by the fillets around it, with
      // radius 0, and CornerOf later finds its place from them.
      if (sides.size() != 2) {
        const std::vector<EntityName> around = smooth.BesideOf(fillet, fillets, true);
        if (!around.empty()) found.push_back({removed.back(), 0, 0, 0, {}, around, smooth.IsCorner(fillet)});
        continue;
      }
      const TopoDS_Face& face = body.Kernel().faces[fillet];
      // The two sides may share several edges; this point tells EdgeFor which one the fillet was
      // on.
      const gp_Pnt middle = MiddleOf(face).point;
      found.push_back({removed.back(), RadiusOf(face), sides[0], sides[1], {middle.X(), middle.Y(), middle.Z()}});
    }
    return {};
  }));
  if (removed.empty()) {
    // With nothing to remove, the result shares the kernel shape of the body.
    sharp = std::make_shared<const Topology>(body, body.SharedKernel(), body.SharedMarks());
  } else {
    HWX_TRY(RemoveFaces(feature, body, removed, sharp));
  }
  blends = std::move(found);
  return {};
}

HWxResult BlendAgain(FeatureName feature, const Topology& body, std::span<const Blend> blends, TopologyPtr& blended) {
  // Without a passed corner, one run does all, so that the edges meeting in a corner are rounded
  // together.
  if (std::ranges::none_of(blends, &Blend::isPassed)) return RoundEdges(feature, body, blends, blended);
  std::map<double, std::vector<Blend>> widths;
  for (const Blend& blend : blends) {
    // The rounded key puts radii that differ by mere noise in one run, and the map sorts the runs,
    // narrowest first, so that a wider pipe can go over those already there. Radii 3, 1 and 1 make
    // two runs: both of 1, then 3. Pieces with radius 0 get none.
    if (blend.radius > 0) widths[std::round(blend.radius / kNearest)].push_back(blend);
  }
  TopologyPtr made = std::make_shared<const Topology>(body, body.SharedKernel(), body.SharedMarks());
  for (const auto& [_, own] : widths) HWX_TRY(RoundEdges(feature, *made, own, made));
  blended = std::move(made);
  return {};
}

HWxResult ResizeBlends(FeatureName feature, const Topology& body, std::span<const BlendRadius> fillets,
                       TopologyPtr& resized) {
  std::unordered_map<EntityName, double> radii;
  std::vector<EntityName> faces;
  HWX_TRY(KernelCall([&]() -> HWxResult {
    const SmoothFaces smooth(body);
    for (const auto& [fillet, radius] : fillets) {
      const std::uint32_t place = body.Find(EntityKind::Face, fillet);
      if (place == kNoIndex || !IsLength(radius)) return Fail(E_BadInput, 251);
      for (const std::uint32_t piece : smooth.WholeFillet(place)) {
        const EntityName name = body.Faces()[piece].name;
        // The first radius given for a piece wins. If two pieces of one fillet are listed with 2
        // and 5, all of it gets 2.
        if (radii.try_emplace(name, radius).second) faces.push_back(name);
      }
    }
    return {};
  }));
  TopologyPtr sharp;
  std::vector<Blend> blends;
  // The faces are fillets themselves (true), so they are taken away along with those into which
  // they go on.
  HWX_TRY(TakeBlendsAway(feature, body, faces, sharp, blends, true));
  for (Blend& blend : blends) {
    // Fillets that were removed only because they adjoin keep their old radius.
    if (const auto own = radii.find(blend.face); own != radii.end()) blend.radius = own->second;
  }
  return BlendAgain(feature, *sharp, blends, resized);
}

HWxResult OffsetBlendedFaces(FeatureName feature, const Topology& body, std::span<const FaceDistance> faces,
                             TopologyPtr& moved, bool numbersFaces) {
  std::vector<EntityName> names;
  for (const FaceDistance& face : faces) names.push_back(face.face);
  TopologyPtr sharp, offset;
  std::vector<Blend> blends;
  HWX_TRY(TakeBlendsAway(feature, body, names, sharp, blends));
  HWX_TRY(OffsetFaces(feature, *sharp, faces, offset, numbersFaces));
  // Stands before the fillets come back, so that two sharp bodies are compared.
  if (LeaveOthersAlone(*sharp, faces, *offset)) return Fail(E_InvalidResult, 250);
  if (!blends.empty()) HWX_TRY(BlendAgain(feature, *offset, blends, offset));
  // Set only when every step has succeeded; a failure leaves the caller's pointer alone.
  moved = std::move(offset);
  return {};
}

}  // namespace zox

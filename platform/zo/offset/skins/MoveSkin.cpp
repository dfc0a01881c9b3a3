/*
 * Rebuilds a connected group of faces as a shell after they moved along their normals, with the
 * same layout of edges and corners. Moving first turns the faces' edges into rims, which pair the
 * two sides of an edge, and gathers at the corners the faces and rims that end there. It then
 * solves corners before edges, as an edge is fitted between its solved ends, and faces last, as
 * they take over the parameter curves the edges were given. A null vertex or a null moved edge
 * stands for one that stayed, and then the old one is used.
 */
#include "zo/offset/skins/MoveSkin.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <NCollection_DataMap.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "hwx/HWxResultMessageParent.h"
#include "zo/body/Reach.h"
#include "zo/offset/skins/Foot.h"
#include "zo/offset/skins/Rim.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\MoveSkin"};
// Serves two tests: how clearly three normals span space, and how steeply an edge runs into the
// face across its end. Below it a crossing is too flat to be solved directly, and the corner is
// placed by other means.
constexpr double kSharp = 0.01;

class Moving {
 public:
  Moving(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances,
         const LostRounds& lost)
      : body_(body), faces_(lost.Without(faces)), distances_(distances), lost_(lost), corners_(body.Vertices().size()) {
    // Made for the whole group before any edge is added, since rims and feet hold pointers to
    // these surfaces and are matched by them. A map keeps its elements in place, so the pointers
    // stay good.
    for (const std::uint32_t i : faces_) surfaces_.try_emplace(i, body.Kernel().faces[i], distances[i]);
  }

  HWxResult Make(MovedSkin& moved) {
    for (const std::uint32_t face : faces_) {
      for (TopExp_Explorer edge(body_.Kernel().faces[face].Oriented(TopAbs_FORWARD), TopAbs_EDGE); edge.More();
           edge.Next()) {
        HWX_TRY(Add(face, TopoDS::Edge(edge.Current())));
      }
    }
    // Only now do the rims have both their sides. A tear has to be measured before the corners are
    // gathered, because they take it into their precision.
    for (std::uint32_t rim = 0; rim < rims_.size(); ++rim) {
      rims_[rim].FindTear();
      AddCorners(rim);
    }
    // A corner without a moved face is left out and keeps its null vertex; so is one that no rim
    // ends in, as its list of faces is empty.
    for (Corner& corner : corners_) {
      if (std::ranges::any_of(corner.faces, [&](const auto& face) { return IsMoved(face.first); })) {
        HWX_TRY(MoveCorner(corner));
      }
    }
    for (Rim& rim : rims_) HWX_TRY(MoveEdge(rim));
    return MakeShell(moved);
  }

 private:
  // Holds a face once, with the parameters at which the first rim found there reaches it. A closed
  // rim is listed twice, once for its start and once for its end.
  struct Corner {
    std::vector<std::pair<std::uint32_t, gp_Pnt2d>> faces;
    std::vector<std::pair<std::uint32_t, bool>> rims;  // whether it is their end
    TopoDS_Vertex vertex;                              // null while it stays
    // The old place until MoveCorner sets a new one, so MoveEdge can read it for corners that stay
    // as well.
    gp_Pnt point;
    double gap = 0;  // between its edges in the body
    double precision = 0;
  };

  const MovedSurface& SurfaceOf(std::uint32_t face) const { return surfaces_.at(face); }
  bool IsMoved(std::uint32_t face) const { return distances_[face] != 0; }

  // Sorts one edge of a face into the rims. The first visit makes a rim and the second completes
  // it; a rim that never gets a second side is free, a border of the group. A seam comes twice
  // from the same face and so fills both sides itself.
  HWxResult Add(std::uint32_t face, const TopoDS_Edge& edge) {
    double from, to;
    const TopoDS_Face forward = TopoDS::Face(body_.Kernel().faces[face].Oriented(TopAbs_FORWARD));  // as for the edge
    const Rim::Side side{face, &SurfaceOf(face), BRep_Tool::CurveOnSurface(edge, forward, from, to)};
    if (BRep_Tool::Degenerated(edge)) {
      // The corner has to be known as well, because MovedPole later uses its number as an index
      // without asking again.
      const bool stays = CornerAt(TopExp::FirstVertex(edge)) < corners_.size() && IsSmoothPole(side, from, to);
      return stays ? HWxResult() : Fail(E_BadInput, 61);
    }
    if (lost_.IsPoint(edge)) return {};
    // Whichever edge beside a lost round comes first finds its partner unbound, falls through and
    // makes the rim. The second one then joins that rim here instead of making its own.
    if (const TopoDS_Edge across = lost_.Across(edge); !across.IsNull() && numbers_.IsBound(across)) {
      const int known = numbers_.Find(across);
      Rim& rim = rims_[static_cast<std::size_t>(known)];
      const bool isTurned = rim.RunsAgainst(edge);
      // The partner's parameter curve is brought to the range and sense of the rim, so that one
      // parameter serves both sides.
      rim.sides[1] = {face, side.surface, rim.InStep(*side.way, from, to, isTurned)};
      // Bound to the same rim, so that MakeFace finds it from either of the two edges.
      numbers_.Bind(edge, known);
      if (isTurned) turned_.Add(edge);
      return {};
    }
    if (const int* known = numbers_.Seek(edge)) {
      Rim& rim = rims_[static_cast<std::size_t>(*known)];
      // A third face at one edge can't be held in a rim with two sides.
      if (!rim.sides[1].way.IsNull()) return Fail(E_BadInput, 66);
      rim.sides[1] = side;
      return {};
    }
    numbers_.Bind(edge, static_cast<int>(rims_.size()));
    // The rim keeps its edge forward, so that the first and last vertex belong to its from and to
    // whichever face came first. How it lay in that face is kept in isTurned, which a seam needs
    // later to tell its two curves apart.
    Rim rim{0, 0, TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), {}, 0, 0, {side}};
    rim.isTurned = edge.Orientation() == TopAbs_REVERSED;
    rim.curve = BRep_Tool::Curve(edge, rim.from, rim.to);
    rim.start = CornerAt(TopExp::FirstVertex(rim.edge)), rim.end = CornerAt(TopExp::LastVertex(rim.edge));
    if (std::max(rim.start, rim.end) >= corners_.size()) return Fail(E_BadInput, 80);
    rims_.push_back(std::move(rim));
    return {};
  }

  // Compares with IsSame, so orientation doesn't matter. A vertex that isn't found gives the count
  // of vertices, which callers must test before they use it as an index. Two vertices joined by a
  // lost round give one corner.
  std::uint32_t CornerAt(const TopoDS_Vertex& vertex) const {
    const auto isIt = [&](const TopoDS_Vertex& other) { return other.IsSame(vertex); };
    const std::vector<TopoDS_Vertex>& all = body_.Kernel().vertices;
    const auto place = static_cast<std::uint32_t>(std::ranges::find_if(all, isIt) - all.begin());
    return place < all.size() ? lost_.CornerOf(place) : place;
  }

  // Whether all of an edge that is one point has the same normal: it stays one point.
  static bool IsSmoothPole(const Rim::Side& side, double from, double to) {
    const auto normalAt = [&](double share) {
      return Foot(*side.surface, side.way->Value(from + share * (to - from))).Normal();
    };
    const gp_Vec first = normalAt(0);
    // Four places are compared with the start. The pole of a sphere passes, since its normal is
    // the same from wherever one comes; at the tip of a usual cone the normal turns with the
    // angle, and the moved tip would open into a circle.
    return std::ranges::all_of(std::array{0.25, 0.5, 0.75, 1.0},
                               [&](double share) { return normalAt(share).Angle(first) < kSmoothFaces; });
  }

  void AddCorners(std::uint32_t index) {
    const Rim& rim = rims_[index];
    for (const bool isEnd : {false, true}) {
      Corner& corner = corners_[isEnd ? rim.end : rim.start];
      const double at = isEnd ? rim.to : rim.from;
      for (const Rim::Side& side : rim.sides) {
        if (!side.surface) continue;
        const auto isSame = [&](const auto& known) { return known.first == side.face; };
        // A second rim on the same face adds nothing: one foot for a face is enough, and a
        // repeated face would count as another one when MoveCorner chooses its way by their
        // number.
        if (std::ranges::none_of(corner.faces, isSame)) corner.faces.push_back({side.face, side.way->Value(at)});
      }
      corner.rims.push_back({index, isEnd});
      corner.point = rim.curve->Value(at);
      corner.gap = BRep_Tool::Tolerance(isEnd ? TopExp::LastVertex(rim.edge) : TopExp::FirstVertex(rim.edge));
      // The largest over the rims that end here, so that a corner isn't judged more strictly than
      // its roughest edge.
      corner.precision = std::max({corner.precision, SkinPrecision(corner.gap), rim.tear});
    }
  }

  // Places the corner by how many faces meet there and how clearly they cross, checks that it lies
  // on all of them, and then fits the ends of its rims to it. Only after that does it get a
  // vertex, which tells MoveEdge that it moved.
  HWxResult MoveCorner(Corner& corner) {
    std::vector<Foot> feet;
    for (const auto& [face, at] : corner.faces) feet.emplace_back(SurfaceOf(face), at);
    const auto isFree = [&](const auto& rim) { return rims_[rim.first].IsFree(); };
    // On a border with at most two faces the corner goes where the end of an inner edge goes. With
    // free edges alone it simply follows its face along the normal.
    if (feet.size() < 3 && std::ranges::any_of(corner.rims, isFree)) {
      const auto inside = std::ranges::find_if_not(corner.rims, isFree);
      corner.point = inside == corner.rims.end() ? feet.front().place.point : PlaceOf(*inside);
    } else if (feet.size() < 2) {
      return Fail(E_BadInput, 108);
    } else if (feet.size() > 2 && PutSteepestFirst(feet) > kSharp) {
      if (!Meet(std::span(feet).first(3), nullptr, corner.point)) return Fail(E_KernelFailed, 110);
    } else {
      HWX_TRY(MoveAlongSmoothEdge(corner, feet));
    }
    // Where four faces or more meet, an edge comes to be between them, too short to count.
    constexpr double kShort = 1e-4;
    const double precision = feet.size() > 3 ? std::max(corner.precision, kShort) : corner.precision;
    const auto holds = [&](Foot& foot) { return foot.IsBelow(corner.point, precision); };
    if (!std::ranges::all_of(feet, holds)) {  // it would part, which the kernel seldom manages beside a moved spline
      const auto isMovedSpline = [&](const auto& face) {
        return IsMoved(face.first) && body_.Faces()[face.first].kind == SurfaceKind::Spline;
      };
      return Fail(std::ranges::any_of(corner.faces, isMovedSpline) ? E_InvalidResult : E_BadInput, 119);
    }
    // Through the reference the new end is written into the rim itself, where MoveEdge takes it as
    // the start of its own search.
    for (const auto& [index, isEnd] : corner.rims) {
      Rim& rim = rims_[index];
      double& at = isEnd ? rim.to : rim.from;
      if (rim.IsFree()) {
        // PutSteepestFirst may have changed the order of the feet, so the face is found by its
        // surface and not by its place in the list.
        const auto isIts = [&](const Foot& foot) { return foot.surface == rim.sides[0].surface; };
        // A free edge keeps its range; instead its end is shifted in the parameters of its face.
        // Rim::At spreads the two shifts evenly along the edge.
        rim.slips[isEnd] = std::ranges::find_if(feet, isIts)->at.XY() - rim.sides[0].way->Value(at).XY();
        continue;
      }
      double moved = at;
      gp_Vec along;
      // Looks for the place on the old curve, or on its straight continuation, that lies square
      // below the new corner. With a derivative of length 2 and a corner 3 further along a line,
      // the parameter grows by 3 * 2 / 4 = 1.5, and later steps change nothing.
      for (int step = 0; step < 20; ++step) {
        const gp_Pnt old = rim.Old(moved, along);
        moved += gp_Vec(old, corner.point).Dot(along) / along.SquareMagnitude();
      }
      // The parameter step times the speed is a length. Edges already miss their vertex by up to
      // the gap, so with a gap of 0.001 an end that is off by 0.0015 stays, and one that is off by
      // 0.003 moves.
      if (std::abs(moved - at) * along.Magnitude() > 2 * corner.gap) at = moved;
    }
    BRep_Builder().MakeVertex(corner.vertex, corner.point, 1e-7);
    return {};
  }

  // Asks for the rim's end at the range it has now, thus before MoveEdge fits it. Rim::At throws
  // when the two faces no longer meet there.
  gp_Pnt PlaceOf(const std::pair<std::uint32_t, bool>& end) const {
    const Rim& rim = rims_[end.first];
    return rim.At(end.second ? rim.to : rim.from).point;
  }

  // Puts the three faces first whose crossing is the clearest, and answers how clear it is.
  static double PutSteepestFirst(std::vector<Foot>& feet) {
    std::array<std::size_t, 3> best{0, 1, 2};
    double most = -1;
    for (std::size_t i = 0; i < feet.size(); ++i) {
      for (std::size_t j = i + 1; j < feet.size(); ++j) {
        for (std::size_t k = j + 1; k < feet.size(); ++k) {
          // The triple product: 1 for unit normals along the three axes, near 0 when two of the
          // faces go over smoothly into each other.
          const double volume = std::abs(feet[i].Normal().Crossed(feet[j].Normal()).Dot(feet[k].Normal()));
          if (volume > most) most = volume, best = {i, j, k};
        }
      }
    }
    // The chosen numbers rise, so a swap never touches one still to come: {1, 3, 4} swaps 0 with
    // 1, 1 with 3 and 2 with 4. Needs three feet at least, which the caller has made sure of.
    for (std::size_t i = 0; i < 3; ++i) std::swap(feet[i], feet[best[i]]);
    return most;
  }

  // Moves a corner where two faces go over into each other: their edge ends where the face across it now is.
  HWxResult MoveAlongSmoothEdge(Corner& corner, std::vector<Foot>& feet) const {
    double most = -1;
    const Rim* way = nullptr;
    double at = 0;
    Foot* goal = nullptr;
    for (const auto& [index, isEnd] : corner.rims) {
      const Rim& rim = rims_[index];
      gp_Vec along;
      rim.Old(isEnd ? rim.to : rim.from, along);
      for (Foot& foot : feet) {
        // A face beside the edge runs along with it and can't tell where it ends.
        if (foot.surface == rim.sides[0].surface || foot.surface == rim.sides[1].surface) continue;
        // Of a round little may be left, on which it is hard to find the way.
        const double left = std::min(1.0, foot.place.Normal().Magnitude() / foot.place.before.Magnitude());
        // A cylinder of radius 5 that moved inwards by 4 has a fifth of its width left, so its
        // steepness counts a fifth. A face that grew counts no more than fully.
        const double steep = std::abs(foot.Normal().Dot(along.Normalized())) * left;
        if (steep > most) most = steep, way = &rim, at = isEnd ? rim.to : rim.from, goal = &foot;
      }
    }
    if (!way) {  // all its edges lie between the same two
      corner.point = PlaceOf(corner.rims.front());
      return {};
    }
    if (most < kSharp) {  // all go over into each other, or nearly: the sharpest edge tells
      corner.point = PlaceOf(SharpestOf(corner.rims));
      return {};
    }
    gp_Vec along;
    way->Old(at, along);
    // The first step uses the slope of the old edge against the face, later ones the slope between
    // the last two places. A height of 0.6 at slope 2 moves on by 0.3; if 0.06 is left there, the
    // slope becomes 0.54 / 0.3 = 1.8. Equal heights keep the old slope, which avoids a division by
    // zero.
    double slope = along.Dot(goal->Normal()), before = 0, height = 0;
    for (int step = 0; step < 20; ++step) {
      corner.point = way->At(at).point;
      if (goal->IsBelow(corner.point, 1e-8)) return {};
      const double now = gp_Vec(corner.point, goal->place.point).Dot(goal->Normal());
      if (step > 0 && now != height) slope = (height - now) / (at - before);
      before = at, height = now;
      at += now / slope;
    }
    // Reached only when twenty steps didn't come within 1e-8; what the corner's own precision
    // allows is still taken.
    return goal->IsBelow(corner.point, corner.precision) ? HWxResult() : Fail(E_KernelFailed, 188);
  }

  std::pair<std::uint32_t, bool> SharpestOf(const std::vector<std::pair<std::uint32_t, bool>>& rims) const {
    // A free rim counts as 0, having only one normal, so it is chosen only when no other rim is
    // sharper. The list must not be empty.
    return std::ranges::max(rims, {}, [&](const std::pair<std::uint32_t, bool>& end) {
      const Rim& rim = rims_[end.first];
      const auto normalOn = [&](const Rim::Side& side) {
        return Foot(*side.surface, side.way->Value(end.second ? rim.to : rim.from)).Normal();
      };
      return rim.IsFree() ? 0 : normalOn(rim.sides[0]).Crossed(normalOn(rim.sides[1])).Magnitude();
    });
  }

  HWxResult MoveEdge(Rim& rim) {
    const Corner &start = corners_[rim.start], &end = corners_[rim.end];
    const bool stays = start.vertex.IsNull() && end.vertex.IsNull();
    // With both corners and the faces beside it unmoved, the rim keeps a null moved edge, and the
    // old edge is shared with faces outside the group.
    if (stays && !IsMoved(rim.sides[0].face) && (rim.IsFree() || !IsMoved(rim.sides[1].face))) return {};
    const auto isFlat = [&](const Rim::Side& side) {
      return side.surface && body_.Faces()[side.face].kind == SurfaceKind::Plane;
    };
    // A free rim has a side without a surface and therefore never counts as straight, even on a
    // plane. Only between two planes do the corners alone settle the edge.
    const bool isStraight = std::ranges::all_of(rim.sides, isFlat);
    HWX_TRY(isStraight ? rim.Straighten(start.point, end.point) : rim.Follow(start.point, end.point));
    if (!rim.Joins(start.point, end.point)) return Fail(E_InvalidResult, 236);
    BRep_Builder builder;
    // Start forward and end reversed is how the kernel tells the ends of an edge apart. A corner
    // that stayed gives its old vertex, so the edge remains joined to what is around it.
    const auto add = [&](const Corner& corner, bool isEnd) {
      const TopoDS_Vertex old = isEnd ? TopExp::LastVertex(rim.edge) : TopExp::FirstVertex(rim.edge);
      builder.Add(rim.moved,
                  (corner.vertex.IsNull() ? old : corner.vertex).Oriented(isEnd ? TopAbs_REVERSED : TopAbs_FORWARD));
    };
    add(start, false), add(end, true);
    return {};
  }

  HWxResult MakeShell(MovedSkin& moved) {
    BRep_Builder builder;
    builder.MakeShell(moved.shell);
    NCollection_IndexedDataMap<TopoDS_Shape, TopTools_ListOfShape, TopTools_ShapeMapHasher> images;
    for (const std::uint32_t face : faces_) {
      TopoDS_Face made = body_.Kernel().faces[face];
      const auto touches = [&](const Rim& rim) { return !rim.moved.IsNull() && rim.IsBeside(face); };
      // A face that didn't move is still made anew when one of its edges did; otherwise the shell
      // takes the body's own face.
      if (IsMoved(face) || std::ranges::any_of(rims_, touches)) HWX_TRY(MakeFace(face, made));
      builder.Add(moved.shell, made);
      TopTools_ListOfShape image;
      image.Append(made);
      images.Add(body_.Kernel().faces[face], image);
    }
    for (const Rim& rim : rims_) {
      if (rim.IsFree()) moved.borders.emplace_back(rim.edge, rim.moved.IsNull() ? rim.edge : rim.moved);
    }
    moved.shell.Closed(moved.borders.empty());
    // The map is copied into the function, so it outlives this object. A face that isn't in the
    // group gives an empty list.
    moved.images = [images](const TopoDS_Shape& face) {
      return images.Contains(face) ? images.FindFromKey(face) : TopTools_ListOfShape();
    };
    return {};
  }

  // Builds the face on its moved surface and repeats the old wires edge by edge. It works on the
  // forward face, so that orientations are those inside the face, and puts the face's own
  // orientation on at the end.
  HWxResult MakeFace(std::uint32_t face, TopoDS_Face& made) {
    const TopoDS_Face old = made;
    Bnd_Box2d box;
    for (const Rim& rim : rims_) {
      for (const Rim::Side& side : rim.sides) {
        if (!side.surface || side.face != face) continue;
        constexpr int kSteps = 32;
        // The box is taken from the curves as the edges left them, since the surface has to reach
        // as far as the new border, which may lie beyond the old one.
        for (int i = 0; i <= kSteps; ++i) box.Add(side.way->Value(rim.from + i * (rim.to - rim.from) / kSteps));
      }
    }
    if (box.IsVoid()) return Fail(E_BadInput, 242);
    const Handle(Geom_Surface) surface = SurfaceOf(face).Within(box);
    if (surface.IsNull()) return Fail(E_KernelFailed, 244);
    BRep_Builder builder;
    builder.MakeFace(made, surface, 1e-7);
    for (TopoDS_Iterator wire(old.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next()) {
      TopoDS_Wire loop;
      builder.MakeWire(loop);
      for (TopoDS_Iterator edge(wire.Value().Oriented(TopAbs_FORWARD)); edge.More(); edge.Next()) {
        // An edge that shrank to a point is left out of the loop: its neighbours already share one
        // corner.
        if (lost_.IsPoint(TopoDS::Edge(edge.Value()))) continue;
        if (BRep_Tool::Degenerated(TopoDS::Edge(edge.Value()))) {
          builder.Add(loop, MovedPole(TopoDS::Edge(edge.Value()), old, surface));
          continue;
        }
        const Rim& rim = rims_[static_cast<std::size_t>(numbers_.Find(edge.Value()))];
        const TopoDS_Edge now = rim.moved.IsNull() ? rim.edge : rim.moved;
        const Rim::Side& side = rim.sides[rim.sides[0].face != face];
        if (rim.IsSeam()) {
          // The kernel wants the curve of the forward edge first. If the first visit found the
          // seam reversed, sides[0] belongs to the reversed one, and the two change places.
          builder.UpdateEdge(now, rim.sides[rim.isTurned].way, rim.sides[!rim.isTurned].way, surface, {}, 1e-7);
        } else if (body_.Faces()[face].kind != SurfaceKind::Plane) {
          // Planes get no parameter curve, as the kernel can work it out itself. A straightened
          // edge relies on this, because its range no longer fits the curves of its sides.
          builder.UpdateEdge(now, side.way, surface, {}, 1e-7);
        }
        const TopAbs_Orientation way = edge.Value().Orientation();
        // An edge that runs against its shared rim is put in the other way round, which keeps the
        // loop's direction.
        builder.Add(loop, now.Oriented(turned_.Contains(edge.Value()) ? TopAbs::Reverse(way) : way));
      }
      loop.Closed(true);
      builder.Add(made, loop.Oriented(wire.Value().Orientation()));
    }
    made.Orientation(old.Orientation());
    return {};
  }

  // The surface keeps its parameters, so the pole's old curve and range still fit it. Only the
  // vertex may be new, and it serves as both start and end, without a curve in space.
  TopoDS_Edge MovedPole(const TopoDS_Edge& pole, const TopoDS_Face& old, const Handle(Geom_Surface) & surface) const {
    double from, to;
    const Handle(Geom2d_Curve) way =
        BRep_Tool::CurveOnSurface(pole, TopoDS::Face(old.Oriented(TopAbs_FORWARD)), from, to);
    const TopoDS_Vertex& moved = corners_[CornerAt(TopExp::FirstVertex(pole))].vertex;
    const TopoDS_Vertex vertex = moved.IsNull() ? TopExp::FirstVertex(pole) : moved;
    const BRep_Builder builder;
    TopoDS_Edge made;
    builder.MakeEdge(made);
    builder.UpdateEdge(made, way, surface, {}, 1e-7);
    builder.Degenerated(made, true);
    builder.Add(made, vertex.Oriented(TopAbs_FORWARD));
    builder.Add(made, vertex.Oriented(TopAbs_REVERSED));
    builder.Range(made, from, to);
    return TopoDS::Edge(made.Oriented(pole.Orientation()));
  }

  const Topology& body_;
  const std::vector<std::uint32_t> faces_;
  std::span<const double> distances_;
  const LostRounds& lost_;
  std::map<std::uint32_t, MovedSurface> surfaces_;
  std::vector<Rim> rims_;
  NCollection_DataMap<TopoDS_Shape, int, TopTools_ShapeMapHasher> numbers_;  // of the rims
  TopTools_MapOfShape turned_;                                               // edges that run against their rim
  std::vector<Corner> corners_;
};

}  // namespace

HWxResult MoveSkin(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances,
                   MovedSkin& moved, const LostRounds& lost) {
  HWxResultMessageParent scope;  // for others may find a way
  const HWxResult done = KernelCall([&]() -> HWxResult {
    HWX_TRY(Moving(body, faces, distances, lost).Make(moved));
    // Even a shell that was built without trouble is checked against the distances. When this
    // fails, the shell is already in the result, so callers must go by what is returned.
    return AreInPlace(body, faces, distances, moved.images) ? HWxResult() : Fail(E_InvalidResult, 301);
  });
  scope.AbortMessages();
  return done;
}

}  // namespace zox

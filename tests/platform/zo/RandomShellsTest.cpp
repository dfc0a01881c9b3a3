/*
 * Hollows random solids and checks the walls point by point against the distance to the original
 * skin. For each seed a Dice picks the solid, the thickness, sometimes an open face and then the
 * sample points. HollowOut runs once for each side the walls can lie on, and ExpectWalls judges
 * what it made. Tame solids must all succeed, while wild ones may be refused up to a limit.
 */
#include <BRepClass3d_SolidClassifier.hxx>
#include <cstdlib>
#include <random>
#include <sstream>

#include "Made.h"
#include "zo/edges/Fillet.h"
#include "zo/offset/HollowOut.h"

using namespace zox;

// Blocks with pins, holes and rounds, hollowed on all sides. A point belongs to the wall when it is nearer to the skin
// than the wall is thick; beyond that, only sharp corners do.
namespace {

// Does its own arithmetic on the engine's output, which the standard fixes for a given seed. The
// standard distributions may give other numbers with another library, and a seed would then name
// another solid.
class Dice {
 public:
  explicit Dice(unsigned seed) : engine_(seed) {}
  // The divisor is 2 to the power of 32, one above the engine's largest number, so the fraction
  // stays below 1. An output of 2147483648 makes Between(3, 8) give 5.5.
  double Between(double least, double most) { return least + (most - least) * engine_() / 4294967296.0; }
  // The count must not be zero, as it divides.
  std::size_t Below(std::size_t count) { return engine_() % count; }

 private:
  std::mt19937 engine_;
};

TopologyPtr RandomSolid(Dice& dice) {
  const std::array sides{dice.Between(3, 8), dice.Between(3, 8), dice.Between(2, 6)};
  const double size = std::ranges::min(sides);
  TopologyPtr body = Published(1, Rounded(Block(sides[0], sides[1], sides[2]), size * dice.Between(0.05, 0.1)));
  for (std::size_t i = 0, count = 1 + dice.Below(2); i < count; ++i) {
    const std::size_t axis = dice.Below(3);
    const bool isPin = dice.Below(2) == 0;
    gp_XYZ at;
    // Keeps the rods clear of the rounded edges: the axis stays at least 0.35 of a side from the
    // border and the radius is at most 0.2 of the shortest side, which leaves 0.15, while the
    // rounds take at most 0.1. Along its own axis the rod starts inside and sticks out at the far
    // end, so a hole is blind.
    for (int k = 0; k < 3; ++k) at.SetCoord(k + 1, sides[static_cast<std::size_t>(k)] * dice.Between(0.35, 0.65));
    const std::array ways{gp::DX(), gp::DY(), gp::DZ()};
    const gp_Ax2 stand(at, ways[axis]);
    const TopoDS_Shape rod = BRepPrimAPI_MakeCylinder(stand, size * dice.Between(0.1, 0.2), sides[axis]).Solid();
    body = Cut(isPin ? EBoolean::Unite : EBoolean::Subtract, body, Published(10 + i, rod));
  }
  return body;
}

// Pins, holes and blocks lie anywhere, also over edges, of which some are rounded afterwards.
TopologyPtr WildSolid(Dice& dice) {
  const std::array sides{dice.Between(3, 8), dice.Between(3, 8), dice.Between(2, 6)};
  const double size = std::ranges::min(sides);
  TopologyPtr body = Published(1, Block(sides[0], sides[1], sides[2]));
  // A step counts only when it leaves one solid in one lump; otherwise the body stays as it was
  // and the next step goes on from there.
  const auto take = [&](const HWxResult& made, const TopologyPtr& next) {
    if (made.IsOk() && next->IsSolid() && next->Lumps().size() == 1) body = next;
  };
  for (std::size_t i = 0, count = 1 + dice.Below(3); i < count; ++i) {
    const std::size_t axis = dice.Below(3);
    gp_XYZ at;
    for (int k = 0; k < 3; ++k) at.SetCoord(k + 1, sides[static_cast<std::size_t>(k)] * dice.Between(-0.1, 1.1));
    // Along its axis the tool may start before the block or within it, so it can end inside or go
    // right through.
    at.SetCoord(static_cast<int>(axis) + 1, sides[axis] * dice.Between(-0.4, 0.7));
    const std::array ways{gp::DX(), gp::DY(), gp::DZ()};
    const double radius = size * dice.Between(0.12, 0.35), height = sides[axis] * dice.Between(0.5, 1.2);
    const TopologyPtr tool = Published(
        10 + i, dice.Below(4) == 0 ? Block(radius * 2, radius * 1.5, radius * 2.2, at)
                                   : TopoDS_Shape(BRepPrimAPI_MakeCylinder({at, ways[axis]}, radius, height).Solid()));
    TopologyPtr next;
    take(Combine(9, dice.Below(2) ? EBoolean::Unite : EBoolean::Subtract, *body, {&tool, 1}, next), next);
  }
  for (std::size_t i = 0, count = dice.Below(4); i < count; ++i) {
    // The edge is drawn from the body as it is now, since an earlier round may have changed the
    // number of edges.
    const FilletEdges round{{static_cast<std::uint32_t>(dice.Below(body->Edges().size()))},
                            size * dice.Between(0.04, 0.15)};
    TopologyPtr next;
    take(Fillet(30 + i, *body, {&round, 1}, next), next);
  }
  return body;
}

struct Near {
  double distance = 1e100;
  bool isInside = false;  // the nearest point lies within the face, not on its border
};
Near NearestOn(const Topology& body, const gp_Pnt& point) {
  const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
  Near near;
  for (const TopoDS_Face& face : body.Kernel().faces) {
    const BRepExtrema_DistShapeShape distance(vertex, face);
    // A later face replaces the nearest one only when it is clearly nearer, so rounding doesn't
    // decide between faces that meet in the nearest point.
    if (distance.Value() > near.distance - 1e-9) continue;
    near = {distance.Value(), distance.SupportTypeShape2(1) == BRepExtrema_IsInFace};
  }
  return near;
}

// A point on the skin itself, within the tolerance, counts as not inside.
bool IsIn(const Topology& body, const gp_Pnt& point) {
  return BRepClass3d_SolidClassifier(body.Kernel().shape, point, 1e-7).State() == TopAbs_IN;
}

// Compares the walls with the distances of random points to the skin. Beside an open face these tell nothing, and sharp
// corners go on up to so many times the thickness.
void ExpectWalls(const Topology& body, const Topology& walls, std::span<const EntityName> open, double thickness,
                 EWallSide side, double sharpest, Dice& dice) {
  // The share of the thickness that goes into the body; the rest goes outwards. With both sides
  // and a thickness of 0.1, each side is due 0.05. With Inside, nothing is due to a point outside,
  // so any wall there is too much.
  const double inside = side == EWallSide::Inside ? 1 : side == EWallSide::Outside ? 0 : 0.5;
  for (int i = 0; i < 60; ++i) {
    const PointAndNormal middle = MiddleOf(body.Kernel().faces[dice.Below(body.Faces().size())]);
    // Samples stay within a few thicknesses of a face, where the walls end; points deep inside or
    // far away would tell little.
    gp_Vec off = middle.normal * dice.Between(-2.5, 2.5);
    for (const gp_Dir& way : {gp::DX(), gp::DY(), gp::DZ()}) off += gp_Vec(way) * dice.Between(-1, 1);
    const gp_Pnt point = middle.point.Translated(off * thickness);
    const Near near = NearestOn(body, point);
    const double due = thickness * (IsIn(body, point) ? inside : 1 - inside);
    const bool isBesideOpen = std::ranges::any_of(open, [&](EntityName name) {
      const TopoDS_Face& face = body.Kernel().faces[body.Find(EntityKind::Face, name)];
      const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
      return BRepExtrema_DistShapeShape(vertex, face).Value() < near.distance + thickness;
    });
    // Points almost on a border of the wall are left out, as there tolerances would decide.
    if (isBesideOpen || std::abs(near.distance - due) < 1e-3 * thickness || near.distance < 1e-3 * thickness) continue;
    const bool isWall = IsIn(walls, point);
    EXPECT_FALSE(isWall && near.distance > sharpest * due) << "too much";
    // With open faces a missing wall counts only where the nearest point lies within a face, since
    // near an edge the opening may have cut the wall away.
    EXPECT_FALSE(!isWall && near.distance < due && (near.isInside || open.empty())) << "too little";
  }
}

}  // namespace

// Tame solids can all be hollowed, of the wild ones most. KELVO_SEEDS="1 300" names other ones, for a long run.
TEST(RandomShells, AreRight) {
  unsigned first = 0, last = 7, lastWild = 3;
  if (const char* seeds = std::getenv("KELVO_SEEDS")) {
    // The range given holds for tame and wild solids alike, whereas by default the wild ones stop
    // earlier.
    std::istringstream(seeds) >> first >> last;
    lastWild = last;
  }
  int asked = 0, refused = 0;
  for (const bool isWild : {false, true}) {
    for (unsigned seed = first; seed <= (isWild ? lastWild : last); ++seed) {
      // Fresh dice for each seed, so that one seed can be run alone and gives the same solid.
      Dice dice(seed);
      const TopologyPtr body = isWild ? WildSolid(dice) : RandomSolid(dice);
      const double thickness = dice.Between(0.05, 0.15);
      std::vector<EntityName> open;
      if (isWild && dice.Below(2)) open.push_back(body->Faces()[dice.Below(body->Faces().size())].name);
      for (const EWallSide side : {EWallSide::Inside, EWallSide::Outside, EWallSide::Both}) {
        SCOPED_TRACE(::testing::Message()
                     << (isWild ? "wild " : "") << "seed " << seed << ", side " << static_cast<int>(side));
        TopologyPtr walls;
        const HWxResult made = HollowOut(7, *body, open, thickness, {}, side, walls);
        EXPECT_TRUE(isWild || made.IsOk()) << made.Source() << ' ' << made.Line();
        if (made.IsOk()) ExpectWalls(*body, *walls, open, thickness, side, isWild ? 4 : 2, dice);
        asked += isWild, refused += isWild && !made.IsOk();
      }
    }
  }
  // By default 4 wild seeds with 3 sides make 12 attempts, of which 3 may be refused.
  EXPECT_LE(refused, asked / 4);
}

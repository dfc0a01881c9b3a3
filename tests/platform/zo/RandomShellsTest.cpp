#include <BRepClass3d_SolidClassifier.hxx>
#include <random>

#include "Made.h"
#include "zo/offset/HollowOut.h"

using namespace zox;

// Blocks with pins, holes and rounds, hollowed on all sides. A point belongs to the wall when it is nearer to the skin
// than the wall is thick; beyond that, only sharp corners do.
namespace {

class Dice {
 public:
  explicit Dice(unsigned seed) : engine_(seed) {}
  double Between(double least, double most) { return least + (most - least) * engine_() / 4294967296.0; }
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
    for (int k = 0; k < 3; ++k) at.SetCoord(k + 1, sides[static_cast<std::size_t>(k)] * dice.Between(0.35, 0.65));
    const std::array ways{gp::DX(), gp::DY(), gp::DZ()};
    const gp_Ax2 stand(at, ways[axis]);
    const TopoDS_Shape rod = BRepPrimAPI_MakeCylinder(stand, size * dice.Between(0.1, 0.2), sides[axis]).Solid();
    body = Cut(isPin ? EBoolean::Unite : EBoolean::Subtract, body, Published(10 + i, rod));
  }
  return body;
}

double DistanceTo(const Topology& body, const gp_Pnt& point) {
  const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
  double least = 1e100;
  for (const TopoDS_Face& face : body.Kernel().faces) {
    least = std::min(least, BRepExtrema_DistShapeShape(vertex, face).Value());
  }
  return least;
}

bool IsIn(const Topology& body, const gp_Pnt& point) {
  return BRepClass3d_SolidClassifier(body.Kernel().shape, point, 1e-7).State() == TopAbs_IN;
}

}  // namespace

TEST(RandomShells, AreRight) {
  for (unsigned seed = 0; seed < 8; ++seed) {
    Dice dice(seed);
    const TopologyPtr body = RandomSolid(dice);
    const double thickness = dice.Between(0.05, 0.15);
    for (const EWallSide side : {EWallSide::Inside, EWallSide::Outside}) {
      SCOPED_TRACE(::testing::Message() << "seed " << seed << ", side " << static_cast<int>(side));
      TopologyPtr walls;
      const HWxResult made = HollowOut(7, *body, {}, thickness, {}, side, walls);
      ASSERT_TRUE(made.IsOk()) << made.Source() << ' ' << made.Line();
      for (int i = 0; i < 60; ++i) {
        const PointAndNormal middle = MiddleOf(body->Kernel().faces[dice.Below(body->Faces().size())]);
        gp_Vec off = middle.normal * dice.Between(-2.5, 2.5);
        for (const gp_Dir& way : {gp::DX(), gp::DY(), gp::DZ()}) off += gp_Vec(way) * dice.Between(-1, 1);
        const gp_Pnt point = middle.point.Translated(off * thickness);
        const bool isOnItsSide = IsIn(*body, point) == (side == EWallSide::Inside);
        const double distance = DistanceTo(*body, point) / thickness;
        if (std::abs(distance - 1) < 1e-3 || distance < 1e-3) continue;
        const bool isWall = IsIn(*walls, point);
        EXPECT_FALSE(isWall && (!isOnItsSide || distance > 2)) << "too much";
        EXPECT_FALSE(!isWall && isOnItsSide && distance < 1) << "too little";
      }
    }
  }
}

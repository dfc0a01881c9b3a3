#include "zo/OffsetFaces.h"

#include <BRepBuilderAPI_MakeFace.hxx>

#include <cmath>

#include "Made.h"
#include "zo/ReplaceFace.h"
#include "zo/Sheets.h"

using namespace zox;

TEST(OffsetFaces, GoPastWhatTheyMeet) {
  TopoDS_Shape drilled = Without(Without(Block(10, 6, 4), Rod(0.8, 9, {2, 2, -1})), Rod(0.8, 9, {5, 3, -1}));
  const TopologyPtr holed = Published(1, Without(drilled, Rod(0.5, 9, {8, 4, 2.5})));
  const TopologyPtr bossed = Cut(EBoolean::Unite, Published(1, Block(10, 6, 4)), Published(2, Rod(1, 6, {5, 3, 0})));
  const double volume = Measured(holed).volume;
  ASSERT_NEAR(volume, 222.736948, 1e-6);
  const struct {
    const char* name;
    TopologyPtr body;
    WrgPoint3d at;
    double distance, volume;  // 0: refused
  } cases[] = {
      {"up", holed, {1, 5, 4}, 1, volume + 60 - kPi * (0.64 * 2 + 0.25)},
      {"down", holed, {1, 5, 4}, -1, volume - 60 + kPi * (0.64 * 2 + 0.25)},
      {"a wider hole", holed, {2.8, 2, 2}, -0.2, volume - kPi * 0.36 * 4},
      {"a narrower hole", holed, {2.8, 2, 2}, 0.2, volume + kPi * 0.28 * 4},
      {"a hole closed", holed, {2.8, 2, 2}, 0.8, 0},
      {"a blind hole goes through", holed, {8, 4, 2.5}, -3, volume - kPi * 0.25 * 2.5},
      {"over a boss", bossed, {1, 5, 4}, 3, 420},
      {"a hole into the next one and out at the sides", holed, {2.8, 2, 2}, -1.8, 157.400157},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const FaceDistance face{FaceAt(*test.body, test.at.x, test.at.y, test.at.z), test.distance};
    TopologyPtr moved;
    const HWxResult done = OffsetFaces(7, *test.body, {&face, 1}, moved);
    EXPECT_EQ(done.IsOk(), test.volume > 0) << done.Source() << ' ' << done.Line();
    if (!moved) continue;
    EXPECT_NEAR(Measured(moved).volume, test.volume, 1e-5);
    ExpectLinked(*moved);
  }
}

TEST(ReplaceFace, NeighboursReachTheNewFace) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  const EntityId top = FaceAt(*block, 5, 3, 4);
  const double slope = std::tan(kPi / 18);
  const gp_Pln rising(gp_Pnt(0, 0, 4), gp_Dir(-slope, 0, 1)), high(gp_Pnt(0, 0, 7), gp::DZ());
  const struct {
    const char* name;
    TopoDS_Shape surface;
    double volume;  // 0: refused
  } cases[] = {
      {"a slanted plane", BRepBuilderAPI_MakeFace(rising, 0, 1, 0, 1), 240 + 6 * 50 * slope},
      {"the other way round", BRepBuilderAPI_MakeFace(rising, 0, 1, 0, 1).Shape().Reversed(), 240 + 6 * 50 * slope},
      {"higher", BRepBuilderAPI_MakeFace(high, 0, 1, 0, 1), 420},
      {"a sphere", BRepPrimAPI_MakeSphere(gp_Pnt(5, 3, -20), 25).Face(), 286.306705},
      {"one that stands upright", BRepBuilderAPI_MakeFace(gp_Pln(gp_Pnt(5, 0, 0), gp::DX()), 0, 1, 0, 1), 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr replaced;
    const HWxResult done = ReplaceFace(7, *block, top, *Published(3, test.surface), replaced);
    EXPECT_EQ(done.IsOk(), test.volume > 0) << done.Source() << ' ' << done.Line();
    if (!replaced) continue;
    EXPECT_NEAR(Measured(replaced).volume, test.volume, 1e-5);
    EXPECT_EQ(replaced->Faces().size(), 6u);
    EXPECT_EQ(CountLost(*block, *replaced), 0u);
  }
}

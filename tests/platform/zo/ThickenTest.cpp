#include "zo/Thicken.h"

#include <BRepBuilderAPI_MakeFace.hxx>

#include "Made.h"

using namespace zox;

TEST(Thicken, FacesBecomeSolidsAndSheets) {
  const TopologyPtr flat = Published(1, BRepBuilderAPI_MakeFace(gp_Pln(), 0, 6, 0, 4).Shape());
  const TopologyPtr half = Published(1, Without(Rod(3, 8), Block(8, 8, 10, {-4, 0, -1})));
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  const EntityId only = flat->Faces()[0].id, wall = FaceAt(*half, 0, -3, 4);
  const EntityId top = FaceAt(*block, 5, 3, 4), end = FaceAt(*block, 10, 3, 2);
  const struct {
    const char* name;
    TopologyPtr body;
    std::vector<FaceDistance> faces;
    EThick way;
    double size;  // volume, or area of a sheet; 0: refused
  } cases[] = {
      {"a sheet", flat, {{only, 0.5}}, EThick::Solid, 12},
      {"to the other side", flat, {{only, -0.5}}, EThick::Solid, 12},
      {"to both sides", flat, {{only, 0.5}}, EThick::Centred, 12},
      {"pipe wall outwards", half, {{wall, 0.5}}, EThick::Solid, kPi / 2 * (3.5 * 3.5 - 9) * 8},
      {"inwards", half, {{wall, -0.5}}, EThick::Solid, kPi / 2 * (9 - 2.5 * 2.5) * 8},
      {"about the wall", half, {{wall, 0.5}}, EThick::Centred, kPi / 2 * (3.25 * 3.25 - 2.75 * 2.75) * 8},
      {"beyond its axis", half, {{wall, -4}}, EThick::Solid, 0},
      {"two faces of a block", block, {{top, 1}, {end, 2}}, EThick::Solid, 12 * 6 * 5 - 240},
      {"two apart", block, {{top, 1}, {FaceAt(*block, 5, 3, 0), 1}}, EThick::Solid, 120},
      {"a sheet beside the block", block, {{top, 1}}, EThick::Sheet, 60},
      {"in its place", block, {{top, 0}}, EThick::Sheet, 60},
      {"no thickness", block, {{top, 0}}, EThick::Solid, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr made, thicker;
    const HWxResult done = Thicken(7, *test.body, test.faces, test.way, made);
    EXPECT_EQ(done.IsOk(), test.size > 0) << done.Source() << ' ' << done.Line();
    if (!made) continue;
    const bool isSheet = test.way == EThick::Sheet;
    EXPECT_EQ(made->IsSolid(), !isSheet);
    EXPECT_NEAR(isSheet ? Measured(made).area : Measured(made).volume, test.size, 1e-6);
    ExpectLinked(*made);
    std::vector<FaceDistance> faces = test.faces;
    for (FaceDistance& face : faces) face.distance *= 1.2;
    ASSERT_TRUE(Thicken(7, *test.body, faces, test.way, thicker).IsOk());
    EXPECT_EQ(CountLost(*made, *thicker), 0u);
  }
}

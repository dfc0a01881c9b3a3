/*
 * Tilts faces, stitches sheets and fills enclosed spaces, and checks the results mostly by volume.
 * The expected volumes come from formulas for wedges and cones or, where a plane or cone meets a
 * round wall, from a sum over thin slices. Faces are picked by a point on them and passed on by
 * name, and these names have to stay valid through several operations in a row. A volume of 0 in a
 * table stands for a case that must be refused.
 */
#include <BRepBuilderAPI_MakeFace.hxx>

#include <cmath>

#include "Made.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/cut/FillVolume.h"
#include "zo/cut/Sheets.h"
#include "zo/faces/Blends.h"
#include "zo/faces/Draft.h"
#include "zo/faces/LoneDraft.h"
#include "zo/faces/PartedDraft.h"
#include "zo/surface/Stitch.h"

using namespace zox;

TEST(Draft, TiltsFaces) {
  const TopologyPtr block = Published(1, Block(10, 8, 5)), rod = Published(1, Rod(4, 5));
  const TopologyPtr pocket = Published(1, Without(Block(10, 8, 5), Block(8.9, 6, 9, {1, 1, 1})));
  // The end face is 8 wide and 5 high. Held at the bottom it moves in by 5 * t at the top and cuts
  // off a wedge of 8 * 5 * 5 * t / 2 = 100 * t; held halfway up, it gains below what it loses
  // above. The rod becomes a cone with the radius r at the top. The wall beside the pocket is 0.1
  // thick, less than the 0.26 by which the face moves at the top.
  const double lean = 3 * kPi / 180, t = std::tan(lean), r = 4 - 5 * t;
  const EntityName end = FaceAt(*block, 10, 4, 2.5);
  const struct {
    const char* name;
    TopologyPtr body;
    EntityName face;
    double angle, height, volume;  // of the neutral plane; 0: refused
  } cases[] = {
      {"held at the bottom", block, end, lean, 0, 400 - 100 * t},
      {"held in the middle", block, end, lean, 2.5, 400},
      {"outwards", block, end, -lean, 0, 400 + 100 * t},
      {"a rod", rod, FaceAt(*rod, 4, 0, 2), lean, 0, 5 * kPi * (16 + 4 * r + r * r) / 3},
      {"into a pocket", pocket, FaceAt(*pocket, 10, 4, 2), lean, 0, 0},
      {"a flat angle", block, end, 2, 0, 0},
      {"no face", block, 5, lean, 0, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const FaceDraft draft{test.face, test.angle, {0, 0, test.height}, {0, 0, 1}};
    TopologyPtr drafted;
    // The direction of pull has the length 2 here, and the volumes must come out as for a unit
    // vector.
    const HWxResult done = DraftFaces(7, *test.body, {0, 0, 2}, {&draft, 1}, drafted);
    EXPECT_EQ(done.IsOk(), test.volume > 0) << done.Source() << ' ' << done.Line();
    if (!drafted) continue;
    EXPECT_NEAR(Measured(drafted).volume, test.volume, 1e-6);
    EXPECT_EQ(CountLost(*test.body, *drafted), 0u);
  }
  for (std::uint32_t i = 0; i < block->Edges().size(); ++i) {  // the upper one holds its place
    // The lowest corner of an edge's box is at (10, 0, 5) for the upper edge of the end face and
    // for no other edge of the block. With that edge held, the foot moves outwards by 5 * t, so
    // the wedge is added and not removed.
    if (BoxOf(*block, EntityKind::Edge, i).Min().distanceTo({10, 0, 5}) > 1e-6) continue;
    FaceDraft draft{end, lean, {}, {}};
    ASSERT_TRUE(HoldEdge(*block, block->Edges()[i].name, draft).IsOk());
    TopologyPtr drafted;
    ASSERT_TRUE(DraftFaces(7, *block, {0, 0, 1}, {&draft, 1}, drafted).IsOk());
    // HoldEdge has to supply the neutral plane, as the draft was made without one.
    EXPECT_NEAR(Measured(drafted).volume, 400 + 100 * t, 1e-6);
  }
}

// The wall y = 0 goes on smoothly into a round end.
TEST(Draft, TiltsAFaceWithoutThoseItGoesOnInto) {
  const TopologyPtr plate =
      Cut(EBoolean::Unite, Published(1, Block(6, 4, 5)), Published(2, Rod(2, 5, gp_Pnt(6, 2, 0))));
  const auto with = [&](EBoolean operation, const TopoDS_Shape& tool) {
    return Cut(operation, plate, Published(3, tool));
  };
  const double lean = 3 * kPi / 180, t = std::tan(lean);
  // At the height z the tilted plane has moved in by z * t, so it passes the centre of the round
  // end at the distance 2 - z * t. What is added per slice is half of the circle's segment beyond
  // the plane, since the other half would lie over the straight part. The height is taken at the
  // middle of each slice.
  double round = 0;  // what the plane cuts off the end
  for (double z = 0.0005; z < 5; z += 0.001) {
    const double left = 2 - z * t;
    round += 0.001 * (2 * std::acos(left / 2) - left * std::sqrt(4 - left * left) / 2);
  }
  // The straight wall loses 12.5 * t per unit of length, over a length of 6. The notch from x = 1
  // to 3 leaves two faces, and the one picked at x = 5 is 3 long; the other stays upright. At an
  // angle of 1.4 the plane would cross the whole width of 4 below z = 0.7, which leaves no top.
  const struct {
    const char* name;
    TopologyPtr body;
    double angle, removed;  // 0: refused
  } cases[] = {
      {"plain", plate, lean, 6 * 12.5 * t + round},
      {"with a notch that divides it", with(EBoolean::Subtract, Block(2, 1, 9, {1, -0.5, -1})), lean,
       3 * 12.5 * t + round},
      {"with a knob", with(EBoolean::Unite, Block(1, 2, 1, {3, -1, 2})), lean, 0},
      {"outwards", plate, -lean, 0},
      {"until the top is gone", plate, 1.4, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const FaceDraft draft{FaceAt(*test.body, 5, 0, 2.5), test.angle, {}, {0, 0, 1}};
    EXPECT_TRUE(HaveSmoothNeighbours(*test.body, {&draft, 1}));
    TopologyPtr drafted;
    EXPECT_EQ(DraftAlone(7, *test.body, {0, 0, 1}, {&draft, 1}, drafted).IsOk(), test.removed > 0);
    if (!drafted) continue;
    EXPECT_NEAR(Measured(test.body).volume - Measured(drafted).volume, test.removed, 1e-4);
    EXPECT_EQ(CountLost(*test.body, *drafted), 0u);
  }
}

// The seams of the two cones never leave each other.
TEST(Draft, TiltsARodWithARoundHollowInItsSide) {
  const TopologyPtr rod = Cut(EBoolean::Subtract, Published(1, Rod(2, 1)), Published(2, Rod(1, 3, {2, 0, -1})));
  const double lean = 5 * kPi / 180, across = 2;
  double volume = 0;
  for (double z = 0.0005; z < 1; z += 0.001) {
    // The rod widens upwards while the hollow narrows. Its circles have the radii a and b and
    // centres 2 apart; x and y are the distances of the centres from the line through the two
    // points where they meet. At z = 0, a = 2 and b = 1 give way = 1.5, x = 1.75 and y = 0.25. The
    // area common to both circles is taken off the larger one.
    const double a = 2 + z * std::tan(lean), b = 1 - z * std::tan(lean), way = (a * a - b * b) / across;
    const double x = (across + way) / 2, y = across - x, half = std::sqrt(a * a - x * x);  // where the circles meet
    const double common = a * a * std::acos(x / a) + b * b * std::acos(y / b) - across * half;
    volume += 0.001 * (kPi * a * a - common);
  }
  const FaceDraft faces[] = {{FaceAt(*rod, -2, 0, 0.5), -lean, {}, {0, 0, 1}},
                             {FaceAt(*rod, 1, 0, 0.5), -lean, {}, {0, 0, 1}}};
  TopologyPtr drafted;
  ASSERT_TRUE(DraftFaces(7, *rod, {0, 0, 1}, faces, drafted).IsOk());
  EXPECT_NEAR(Measured(drafted).volume, volume, 1e-5);
}

TEST(Draft, RoundsEdgesAgainThatMeetInBalls) {
  const TopologyPtr block = Published(1, Block(10, 2.5, 0.8));
  const EntityName end = FaceAt(*block, 10, 1, 0.4), top = FaceAt(*block, 5, 1, 0.8), front = FaceAt(*block, 5, 0, 0.4),
                   back = FaceAt(*block, 5, 2.5, 0.4);
  // The numbers 101 and 102 serve below as names of the rounded faces, so that these are tilted
  // together with the walls beside them. The rim is not among the sides to tilt; the rule asks for
  // blends to be made again.
  const Blend uprights[] = {{101, 0.2, end, front, {10, 0, 0.4}}, {102, 0.2, end, back, {10, 2.5, 0.4}}};
  const Blend rim{103, 0.2, end, top, {10, 1, 0.8}};
  TopologyPtr rounded, drafted;
  ASSERT_TRUE(BlendAgain(2, *block, uprights, rounded).IsOk());
  ASSERT_TRUE(BlendAgain(3, *rounded, {&rim, 1}, rounded).IsOk());
  DraftRule rule;
  rule.pull = {0, 0, 1};
  rule.angle = 0.0175;
  rule.blendsAgain = true;
  rule.chains = false;
  const EntityName sides[] = {end, front, back, FaceAt(*rounded, 0, 1, 0.4), 101, 102};
  ASSERT_TRUE(DraftAboutPlane(9, *rounded, rule, sides, {0, 0, 0}, {0, 0, 1}, drafted).IsOk());
  // A wall 0.8 high loses 0.8 * 0.8 / 2 * tan(angle) = 0.32 * tan(angle) per unit of length, and
  // the outline of the block is 25 long. The roundings make this an estimate, hence the wide
  // tolerance.
  EXPECT_NEAR(Measured(rounded).volume - Measured(drafted).volume, 0.32 * 25 * std::tan(0.0175), 1e-2);
}

TEST(Draft, SetsALeaningFaceUpright) {
  const TopologyPtr block = Published(1, Block(10, 8, 5)), rod = Published(1, Rod(4, 5));
  for (const auto& [body, x] : {std::pair(block, 10.0), std::pair(rod, 4.0)}) {
    const EntityName side = FaceAt(*body, x, 4, 2.5);
    FaceDraft draft{side, 0.1, {}, {0, 0, 1}};
    TopologyPtr leaning, upright;
    ASSERT_TRUE(DraftFaces(7, *body, {0, 0, 1}, {&draft, 1}, leaning).IsOk());
    // The neutral plane stays the same, so an angle of 0 has to bring the end face back to x = 10
    // and the volume back to 400.
    draft.angle = 0;
    const HWxResult done = DraftFaces(8, *leaning, {0, 0, 1}, {&draft, 1}, upright);
    EXPECT_EQ(done.IsOk(), body == block) << "cones don't";
    if (upright) {
      EXPECT_NEAR(Measured(upright).volume, 400, 1e-6);
    }
  }
}

TEST(Stitch, JoinsFacesToASolid) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  const auto faces = [&](double lift) {
    std::vector<TopologyPtr> sheets;
    for (std::size_t i = 0; i < 6; ++i) {
      // Every face becomes a sheet with a feature name of its own, 2 to 7, so that names of
      // different sheets don't clash. Lifting the top opens a gap of the same width along its four
      // edges.
      const TopologyPtr single = Published(i + 2, block->Kernel().faces[i]);
      const bool isTop = MiddleOf(block->Kernel().faces[i]).normal.Z() > 0.5;
      sheets.emplace_back();
      EXPECT_TRUE(Transform(*single, WrgMatrix3d::translation({0, 0, isTop ? lift : 0}), sheets.back()).IsOk());
    }
    return sheets;
  };
  const struct {
    const char* name;
    double lift, tolerance;
    bool staysSheet, isSolid;
  } cases[] = {
      {"flush", 0, 1e-4, false, true},
      {"with a gap", 0.02, 0.0254, false, true},
      {"too wide a gap", 0.1, 0.0254, false, false},
      {"to stay a sheet", 0, 1e-4, true, true},  // it is closed all the same
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const std::vector<TopologyPtr> sheets = faces(test.lift);
    TopologyPtr stitched;
    const HWxResult done = Stitch(9, sheets, test.tolerance, test.staysSheet, stitched);
    ASSERT_TRUE(done.IsOk()) << done.Source() << ' ' << done.Line();
    EXPECT_EQ(stitched->IsSolid(), test.isSolid);
    // A gap that is too wide is no failure: the stitching succeeds, but the result remains an open
    // sheet. IsSolid tells whether the skin is closed, while the kernel's type also depends on
    // whether a sheet was asked for.
    EXPECT_EQ(stitched->Kernel().shape.ShapeType() == TopAbs_SOLID, test.isSolid && !test.staysSheet);
    for (const TopologyPtr& sheet : sheets) EXPECT_EQ(CountLost(*sheet, *stitched), 0u);
    EXPECT_EQ(CloseToSolid(sheets, test.tolerance), test.isSolid);
    std::vector<OpenPair> pairs;
    ASSERT_TRUE(FindOpenPairs(*stitched, pairs).IsOk());
    // The four edges of the lifted top each face an edge of the walls, at a distance equal to the
    // lift.
    EXPECT_EQ(pairs.size(), test.isSolid ? 0u : 4u);
    for (const OpenPair& pair : pairs) EXPECT_NEAR(pair.gap, test.lift, 1e-6);
    if (test.isSolid && !test.staysSheet) {
      // The top measures 60, and where the closed gap ends up within the lift is left open, so the
      // volume may be off by 60 * 0.02 = 1.2.
      EXPECT_NEAR(Measured(stitched).volume, 240, test.lift * 60 + 1e-6);
      // Taking away the half up to x = 5 shows that the stitched solid can be cut like any other.
      EXPECT_NEAR(Measured(Cut(EBoolean::Subtract, stitched, Published(3, Block(5, 6, 9, {0, 0, -1})))).volume, 120,
                  test.lift * 60 + 1e-6);
    }
  }
  TopologyPtr none;
  EXPECT_EQ(Stitch(9, {&block, 1}, 0.01, false, none).Code(), E_BadInput);
  EXPECT_EQ(Stitch(9, faces(0), 1e9, false, none).Code(), E_InvalidResult) << "nothing would be left";
}

TEST(Stitch, LeavesVoidsAndRefusesToCross) {
  const auto skinOf = [](FeatureName feature, const TopoDS_Shape& body) {
    std::vector<TopologyPtr> faces;
    for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next()) {
      // The feature name is mixed with the position of the face, so the faces of one skin get
      // different names.
      faces.push_back(Published(Mix(feature, faces.size()), face.Current()));
    }
    return faces;
  };
  std::vector<TopologyPtr> sheets = skinOf(1, Block(6, 6, 6));
  for (const TopologyPtr& face : skinOf(2, Block(2, 2, 2, {2, 2, 2}))) sheets.push_back(face);
  TopologyPtr stitched;
  ASSERT_TRUE(Stitch(7, sheets, 1e-3, false, stitched).IsOk());
  // The inner skin bounds a void and not a second solid, although its faces were made looking out
  // of their block: 8 is taken off and one lump remains.
  EXPECT_NEAR(Measured(stitched).volume, 216 - 8, 1e-6);
  EXPECT_EQ(stitched->Lumps().size(), 1u);
  // This block reaches from 5 to 8 and so runs through the corner of the outer one at 6, where the
  // skins cross.
  for (const TopologyPtr& face : skinOf(3, Block(3, 3, 3, {5, 5, 5}))) sheets.push_back(face);
  EXPECT_EQ(Stitch(7, sheets, 1e-3, false, stitched).Code(), 0xE00D01C6u);
}

TEST(FillVolume, FillsWhatIsEnclosed) {
  const TopologyPtr pocket = Published(1, Without(Block(10, 6, 4), Block(4, 2, 9, {3, 2, 1})));
  const TopologyPtr hollow = Published(1, Without(Block(10, 6, 4), Block(2, 2, 2, {3, 2, 1})));
  const auto plane = [](double height) {
    TopologyPtr sheet;
    EXPECT_TRUE(PlaneSheet(20, {0, 0, height}, {0, 0, 1}, BBox({0, 0, 0}, {10, 6, 4}), sheet).IsOk());
    return sheet;
  };
  // The pocket is 4 by 2 and runs from z = 1 to the top at 4: 24 up to the top, and 16 up to a
  // plane at 3. The back of a solid is its material and the front of the plane is above it, so the
  // fourth case is the slab from 3 to 4, 60 less the 8 of the pocket. With nothing to close it,
  // the pocket alone encloses no volume.
  const struct {
    const char* name;
    std::vector<VolumeLimit> limits;
    double volume;  // 0: open
  } cases[] = {
      {"a pocket under a plane", {{pocket}, {plane(4)}}, 24},
      {"below a plane in it", {{pocket}, {plane(3), ELimitSide::Back}}, 16},
      {"a void", {{hollow}}, 8},
      {"drained from above", {{pocket, ELimitSide::Back}, {plane(3), ELimitSide::Front}}, 60 - 8},
      {"open", {{pocket}}, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr volume;
    const HWxResult done = FillVolume(7, test.limits, volume);
    EXPECT_EQ(done.IsOk(), test.volume > 0) << done.Source() << ' ' << done.Line();
    if (!volume) continue;
    EXPECT_NEAR(Measured(volume).volume, test.volume, 1e-6);
    EXPECT_TRUE(volume->IsSolid());
  }
}

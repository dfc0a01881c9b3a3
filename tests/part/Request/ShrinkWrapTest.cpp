/*
 * Checks shrink-wraps: the bodies of an assembly taken over into a part, simplified by options.
 * The first tests call Simplify directly on shapes, and later ones go through the requests, the
 * update interface and the utility that the command drives. The fixture's tests mostly fill a
 * source part, insert it into an assembly, save that, wrap it into a second part and compare
 * volumes. The assembly must be saved before it is wrapped, as the request names it by its file.
 * Since each feature of the test plate has a known volume, the sum that comes back tells which
 * features went. The end supplies steps for random series.
 */
#include "Request/ShrinkWrapReq.h"

#include <tbb/global_control.h>

#include <cmath>
#include <filesystem>

#include "Main/Derived/DerivedPartReq.h"
#include "Main/ShrinkWrap/KVxRootDANode.h"
#include "Main/ShrinkWrap/Simplify.h"
#include "Request/Appearance/BodyColorReq.h"
#include "Request/Delete/DeleteRequest.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxSelectionSetMgr.h"
#include "gz/GZxTranscriptMgr.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/ifx/IFxShrinkWrapUtil.h"
#include "others/ifx/IFxUpdate.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "support/AssemblyFixture.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "support/StoredForm.h"
#include "tq/TQxSceneNode.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Sheets.h"
#include "zo/edges/Chamfer.h"
#include "zo/edges/Fillet.h"
#include "zo/simplify/SmallFeatures.h"
#include "zo/stored/BodyShape.h"
#include "zo/surface/CloseLoops.h"

namespace {
constexpr double kPi = 3.14159265358979323846;
// What each feature takes from the plate, which is 1 thick: the holes pi * 0.5² and pi * 0.2², the
// pocket 1 * 1 * 0.5, the round (1 - pi / 4) * 0.3² and the bevel 0.2² / 2. The five values and
// their sums differ, so a volume shows which features are left.
constexpr double kLarge = kPi / 4, kSmall = kPi * 0.04, kPocket = 0.5, kRound = (1 - kPi / 4) * 0.09, kBevel = 0.02;
// Adding a feature's constant to this gives the volume expected once that feature is gone; with
// all five added it is the full 16.
constexpr double kPlate = 16 - kLarge - kSmall - kPocket - kRound - kBevel;

// A plate of 4 x 4 x 1 with holes of diameter 1 and 0.4, a pocket, an edge rounded and one bevelled.
ZOxBODY Plate() {
  zox::TopologyPtr plate, large, small, pocket;
  // Centred at {2, 2, 0.5}, so the plate fills 0 to 4 in x and y and 0 to 1 in z. Points elsewhere
  // in the tests, such as {2, 2, 1} on the top face, rely on this.
  EXPECT_OK(zox::MakeCuboid(1, 4, 4, 1, plate, {2, 2, 0.5}));
  // Both cylinders run from z = -0.5 to 1.5 and so stick out on either side, which makes them
  // clean through holes.
  EXPECT_OK(zox::MakeCylinder(2, 0.5, 2, large, {1, 1, -0.5}));
  EXPECT_OK(zox::MakeCylinder(3, 0.2, 2, small, {3, 3, -0.5}));
  // Reaches from z = 0.5 to 1.5, so only its lower half cuts: a pocket 0.5 deep with an opening of
  // 1 x 1, whose rim is 4 long.
  EXPECT_OK(zox::MakeCuboid(4, 1, 1, 1, pocket, {3, 1, 1}));
  const zox::TopologyPtr tools[] = {large, small, pocket};
  EXPECT_OK(zox::Combine(5, zox::EBoolean::Subtract, *plate, tools, plate));
  // Looks the edge up in the plate as it is at the time of the call, because the lambda holds
  // plate by reference. The bevel's edge is therefore found in the plate that the fillet has
  // already changed.
  const auto edge = [&](const WrgPoint3d& at) {
    return plate->Find(zox::EntityKind::Edge, EdgeAt(zox::make_body(plate), at).Name());
  };
  const zox::FilletEdges round{{edge({0, 4, 0.5})}, 0.3};
  EXPECT_OK(zox::Fillet(6, *plate, {&round, 1}, plate));
  const zox::ChamferEdges bevel{{edge({4, 4, 0.5})}, 0.2};
  EXPECT_OK(zox::Chamfer(7, *plate, {&bevel, 1}, plate));
  return zox::make_body(plate);
}

using Options = ShrinkWrapOptions;
// Switched on without a range, which takes features of whatever size.
constexpr Options::Limit kAny{.isOn = true};
// The second member, false here, is what makes the range count. Where it is true the sizes are
// kept but ignored, as the case "sizes wait" shows. Both ends belong to the range: a hole of
// diameter 1 goes with Between(0.5, 1).
constexpr Options::Limit Between(double least, double most) { return {true, false, least, most}; }
// Leaves patches, hidden and the lists of parts at their defaults, so it removes the plate's
// features but no bodies.
Options Everything() { return {.holes = kAny, .rounds = kAny, .chamfers = kAny, .cutLoops = kAny}; }

IFxUpdate& UpdateOf(KVxPartDoc* document) { return *document->Interfaces()->Find<IFxUpdate>(HWxGuidForIFxUpdate()); }

// Gives an empty reference if the document has no derived assembly, so callers that can't be sure
// of one have to test it. The derived parts that are found along the way are dropped.
UloRef<QNxDerivedAssembly> LinkOf(KVxPartDoc* document) {
  QNxDerivedPartVec parts;
  UloRef<QNxDerivedAssembly> assembly;
  QNxDerivedPartUtil::GetDerivedComponentsIgnoreLink(document->GetPart(), parts, assembly);
  return assembly;
}

// Holds the three documents of most tests: source is placed in assembly, and wrap receives the
// result. Each test starts with all three empty.
struct ShrinkWrap : testing::Test {
  // Adds a body to what the source already has, so that a second call gives a part with two
  // bodies. It saves at once, since Insert places the part by its file.
  void Fill(const ZOxBODY& body) {
    EXPECT_OK(source->ProcessChangeRequest(new RQxBaseCreateRequest(body, source->GetPart(), true)));
    source.Save();
  }
  // At this place of a row
  UloRef<QNxComponentInstance> Insert(int place) {
    // Steps of 5 leave a gap of 1 between plates that are 4 wide. The plate at place 1 thus lies
    // from x = 5 to 9, and its centre is at 5 * place + 2.
    return assembly.Insert(source.File(), WrgMatrix3d::translation({5.0 * place, 0, 0}));
  }
  // The last saved file only says which assembly is meant. While the assembly is open, updates
  // also see changes that aren't saved yet, as FollowsItsAssembly relies on.
  HWxResult Wrap(KVxPartDoc* document, const Options& options = {}) {
    return document->ProcessChangeRequest(new KVxShrinkWrapRequest(assembly.File(), options));
  }
  // What the user reads, changed
  static HWxResult Edit(KVxPartDoc* document, const std::function<void(Options&)>& change) {
    // The options are read back from the existing link first, so a change touches only the members
    // it sets and the rest stay as stored.
    KVxRootDANode node;
    EXPECT_TRUE(node.Initialize(LinkOf(document)));
    change(node.Options());
    return document->ProcessChangeRequest(new KVxEditShrinkWrapRequest(node.GetDA(), node.Options()));
  }
  // Indexes the part's list of solid bodies, which also keeps places for bodies that have gone. It
  // therefore isn't always the index within the volumes of ExpectVolumes.
  double PlaceOf(size_t body) { return MeasuresOf(wrap->GetPart()->GetSolidBodies().at(body)).centre.x; }

  Part source, wrap;
  Assembly assembly;
};
}  // namespace

// Bodies that all differ, so that each is simplified by whichever thread is free.
TEST(Simplify, GivesTheSameBytesWithAnyNumberOfThreads) {
  // The scales run from 1 to 1.23, so no two plates are alike and a result that landed at the
  // wrong index would change the bytes.
  std::vector<SourceBody> plates;
  for (int i = 0; i < 24; ++i) {
    zox::TopologyPtr plate;
    ASSERT_OK(zox::Transform(*Plate().Topology(), WrgMatrix3d::scaling(1 + 0.01 * i, {}), plate));
    plates.push_back({{}, {static_cast<uint32_t>(i + 1)}, OWx::eSolid, {}, plate, {}});
  }
  // One buffer for each run: threads > 1 is 0 for the single thread and 1 for eight.
  std::vector<std::byte> bytes[2];
  for (const int threads : {1, 8}) {
    // The limit holds only as long as this object lives, so it has to be made anew within each
    // turn of the loop.
    const tbb::global_control most(tbb::global_control::max_allowed_parallelism, static_cast<size_t>(threads));
    // Simplify replaces the shapes in the vector it is given, so each run works on a copy and
    // starts from the same plates.
    std::vector<SourceBody> bodies = plates;
    ASSERT_OK(Simplify(bodies, Everything()));
    std::vector<zox::BodyShape> shapes;
    for (const SourceBody& body : bodies) shapes.emplace_back(body.shape);
    ASSERT_OK(zox::WriteBodies(shapes, bytes[threads > 1]));
  }
  // Two empty buffers would be equal too, so this has to hold for the comparison to mean anything.
  EXPECT_FALSE(bytes[0].empty());
  EXPECT_TRUE(bytes[0] == bytes[1]);
}

// Whether the seam of one lies within the other or beside it.
TEST(Simplify, RemovesBoresThatMeet) {
  for (const double turn : {0., kPi / 2, kPi, -kPi / 2}) {
    SCOPED_TRACE(turn);
    zox::TopologyPtr block, bores[2];
    // Centred at the origin, from -2 to 2 each way. The bores are 9 long and start at -4, so they
    // pass right through.
    ASSERT_OK(zox::MakeCuboid(1, 4, 4, 4, block));
    ASSERT_OK(zox::MakeCylinder(2, 1, 9, bores[0], {0, 0, -4}));
    ASSERT_OK(zox::MakeCylinder(3, 0.7, 9, bores[1], {0, 0, -4}));
    // Lays the second bore along x at y = 0.9. It reaches from y = 0.2 to 1.6 and the first one
    // from -1 to 1, so they cut into each other without their axes meeting.
    const WrgMatrix3d across = WrgMatrix3d::translation({0, 0.9, 0}) * WrgMatrix3d::rotation(kPi / 2, {0, 1, 0});
    // A turn about its own axis leaves the bore's shape as it is and moves only its seam, so each
    // turn must give the same volumes.
    ASSERT_OK(zox::Transform(*bores[0], WrgMatrix3d::rotation(turn, {0, 0, 1}), bores[0]));
    ASSERT_OK(zox::Transform(*bores[1], across * WrgMatrix3d::rotation(turn, {0, 0, 1}), bores[1]));
    ASSERT_OK(zox::Combine(5, zox::EBoolean::Subtract, *block, bores, block));
    // The bores have diameters 2 and 1.4. Up to 1.5 only the second goes, and a full cylinder of 4
    // * pi is missing afterwards; from 1.5 only the first goes, and 4 * pi * 0.7² is missing. The
    // bore that stays must be whole again where the other one had cut into it.
    const std::pair<Options, double> cases[] = {{Everything(), 64},
                                                {{.holes = Between(0, 1.5)}, 64 - 4 * kPi},
                                                {{.holes = Between(1.5, 3)}, 64 - 4 * kPi * 0.49}};
    for (const auto& [options, volume] : cases) {
      std::vector<SourceBody> bodies = {{{}, {1}, OWx::eSolid, {}, block, {}}};
      ASSERT_OK(Simplify(bodies, options));
      zox::Measures measures;
      ASSERT_OK(zox::Measure(*bodies.front().shape, measures));
      EXPECT_NEAR(measures.volume, volume, 1e-6);
    }
  }
}

// A pocket that another solid hangs in can't go.
TEST(Simplify, CountsWhatStaysOnce) {
  zox::TopologyPtr block, pocket, pin;
  ASSERT_OK(zox::MakeCuboid(1, 6, 6, 6, block));
  // Open at the top: it spans z = 0.5 to 3.5 while the block ends at 3.
  ASSERT_OK(zox::MakeCuboid(2, 3, 3, 3, pocket, {0, 0, 2}));
  // Spans z = 1.5 to 2.5 in the middle of the pocket and touches neither its walls nor its floor,
  // so uniting it adds a separate lump to the same body.
  ASSERT_OK(zox::MakeCuboid(3, 1, 1, 1, pin, {0, 0, 2}));
  ASSERT_OK(zox::Combine(4, zox::EBoolean::Subtract, *block, {&pocket, 1}, block));
  ASSERT_OK(zox::Combine(5, zox::EBoolean::Unite, *block, {&pin, 1}, block));
  // With patches the pocket is tried in a second way. What can't be removed must still be reported
  // as one, not once for each try.
  for (const bool patches : {false, true}) {
    HWxResultMessageParent messages;
    Options options = Everything();
    options.patches = patches;
    std::vector<SourceBody> bodies = {{{}, {1}, OWx::eSolid, {}, block, {}}};
    ASSERT_OK(Simplify(bodies, options));
    // One message, whose text begins with the count 1. The simplification itself succeeds although
    // something stays.
    ASSERT_EQ(messages.Pending().size(), 1u);
    EXPECT_EQ(messages.Pending().front().Text().substr(0, 2), L"1 ");
    // Takes the pending message away before its parent goes out of scope, so that the next turn
    // starts with none.
    messages.AbortMessages();
  }
}

TEST(Simplify, ClosesTheHolesOfSurfaces) {
  const ZOxBODY plate = Plate();
  zox::TopologyPtr sheet;
  // Only the top face, without thickness. Its openings are the two circles and the square of the
  // pocket.
  ASSERT_OK(zox::FaceSheet(1, *plate.Topology(), FaceAt(plate, {2, 2, 1}).Index(), sheet));
  const auto area = [&](const Options& options) {
    std::vector<SourceBody> bodies = {{{}, {1}, OWx::eSurface, {}, sheet, {}}};
    EXPECT_OK(Simplify(bodies, options));
    zox::Measures measures;
    EXPECT_OK(zox::Measure(*bodies.front().shape, measures));
    return measures.area;
  };
  // The area with nothing closed: a sheet of one flat face has no rounds to lose.
  const double open = area({.rounds = kAny});
  // A sheet has no hole walls to measure, so the rim's length counts. The small hole has 0.4 * pi
  // = 1.26 and goes; the large one has 3.14 and stays, though its diameter of 1 would have fitted.
  // At a thickness of 1, the constants for volumes serve as areas as well.
  EXPECT_NEAR(area({.holes = Between(1, 2)}) - open, kSmall, 1e-6) << "by its rim";
  // The last 1 is the opening of the pocket, 1 x 1. kPocket would be wrong here, since that is a
  // volume of half the size.
  EXPECT_NEAR(area({.holes = kAny}) - open, kSmall + kLarge + 1, 1e-6);
  // A kept face is named by the body's id, the {1} given above, and the face's own name. Keeping
  // the sheet's single face keeps all the holes in it.
  const Options kept{.holes = kAny, .kept = {{{1}, sheet->Faces().front().name}}};
  EXPECT_NEAR(area(kept), open, 1e-6);
}

TEST_F(ShrinkWrap, LeavesOutWhatTheOptionsSay) {
  Fill(Plate());
  ASSERT_TRUE(Insert(0));
  assembly.Save();
  // The limits sit just beside the true sizes: the holes measure 1 and 0.4 across, the pocket's
  // rim is 4 long, the round has radius 0.3 and the bevel is 0.2 wide. Without removesFeatures,
  // holes are measured by their rims, so 1.2 to 1.3 meets the small one at 1.26, and any size
  // takes the pocket too, which as a feature is a cut and no hole.
  const struct {
    const char* what;
    Options options;
    double volume;
  } cases[] = {
      {"nothing", {}, kPlate},
      {"everything", Everything(), 16},
      {"any hole", {.holes = kAny}, kPlate + kLarge + kSmall},
      {"small holes", {.holes = Between(0, 0.9)}, kPlate + kSmall},
      {"large holes, up to theirs", {.holes = Between(0.5, 1)}, kPlate + kLarge},
      {"cuts too short for the pocket", {.cutLoops = Between(0, 3.9)}, kPlate},
      {"cuts", {.cutLoops = Between(0, 4)}, kPlate + kPocket},
      {"rounds of another radius", {.rounds = Between(0, 0.29), .chamfers = Between(0, 0.19)}, kPlate},
      {"rounds", {.rounds = Between(0, 0.3)}, kPlate + kRound},
      {"chamfers", {.chamfers = Between(0, 0.2)}, kPlate + kBevel},
      {"large holes, and what is left of others",
       {.holes = Between(0.5, 1), .patches = true},
       kPlate + kLarge + kSmall},
      {"holes by their rims", {.holes = Between(1.2, 1.3), .removesFeatures = false}, kPlate + kSmall},
      {"all rims", {.holes = kAny, .removesFeatures = false}, kPlate + kLarge + kSmall + kPocket},
  };
  for (const auto& [what, options, volume] : cases) {
    SCOPED_TRACE(what);
    ASSERT_OK(Wrap(wrap, options));
    ExpectVolumes(wrap, {volume});
    // Takes the whole shrink-wrap back, so that each case starts from an empty part.
    EXPECT_TRUE(wrap->Undo());
  }
}

TEST_F(ShrinkWrap, MakesBoxesOfSomeParts) {
  Fill(Plate());
  // Spans z = 2 to 3 above the plate, so the part as a whole needs a box of 4 x 4 x 3 although its
  // bodies fill far less.
  ASSERT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 1, 1, 1, {2, 2, 2.5})));
  ASSERT_TRUE(Insert(0) && Insert(1));
  assembly.Save();
  const std::vector<QNxPlacedPart> parts = assembly->GetAssembly()->GetParts();
  KVxRootDANode node;
  for (const QNxPlacedPart& part : parts) node.ShowAsBox(part.path, true);
  // Switching a box off again must leave that part as its real bodies.
  node.ShowAsBox(parts.back().path, false);
  ExpectReplays(wrap, [&](KVxPartDoc* document) { return Wrap(document, node.Options()); });
  // The first part is a single box of 48, the second still has its plate and its block.
  ExpectVolumes(wrap, {4 * 4 * 3, kPlate, 1});
  for (const UloRef<QNxNode>& row : LinkOf(wrap)->GetChildren()) {
    EXPECT_NE(SVxUtil::GetTranscriptMgr()->GetNumber(row), L"") << "later lines can't name it";
  }

  // It stays the same box when the first body in it goes.
  ASSERT_OK(
      Replay(wrap, {LR"(Create Chamfer | Edges = ENTITYVect @4,0,1 | Type = Int 0 | Distance = String "2 mm" |; 30)"}));
  ASSERT_OK(source->ProcessChangeRequest(new RQxShowHideRequest({source->GetPart()->GetSolidBodies().front()}, false)));
  ASSERT_OK(UpdateOf(wrap).Update());
  // Only the block is left to enclose, so the box shrinks to 1 x 1 x 1. The chamfer finds its edge
  // again, now 1 long, and takes 0.2² / 2 * 1 = 0.02 from it.
  ExpectVolumes(wrap, {1 - 0.02, 1});
}

TEST_F(ShrinkWrap, IsOneStepThatIsReplayedAndStored) {
  Fill(Plate());
  for (int i = 0; i < 100; ++i) ASSERT_TRUE(Insert(i));
  assembly.Save();
  const RunRequest run = [&](KVxPartDoc* document) { return Wrap(document, Everything()); };
  // The request runs several times on the same part: undone it must leave no trace, and replayed
  // or read from a file it must give the same result.
  ExpectUndone(wrap, run);
  ExpectReplays(wrap, run);
  ExpectStored(wrap);
  ExpectVolumes(wrap, std::vector<double>(100, 16));
  // Bodies come in the order of the insertions, so the last belongs to place 99, and its label
  // counts from 1.
  EXPECT_NEAR(PlaceOf(99), 5 * 99 + 2, 1e-6);
  EXPECT_EQ(wrap->GetPart()->GetSolidBodies().at(99)->GetBrowserLabel(), L"part:100");
  EXPECT_EQ(LinkOf(wrap)->GetChildren().size(), 100u);
}

TEST_F(ShrinkWrap, FollowsItsAssembly) {
  // Built from a sketch rather than as a plain block, so that the extrusion has a parameter named
  // height that can be changed later.
  ASSERT_OK(Replay(
      source,
      {L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
       L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"height = 1 cm\" | Operation = Int 1 |; 12"}));
  source.Save();
  for (const int place : {0, 1, 2}) ASSERT_TRUE(Insert(place));
  assembly.Save();
  ASSERT_OK(Wrap(wrap, Everything()));
  EXPECT_FALSE(UpdateOf(wrap).NeedsUpdate());
  // Expects a change to be pending before the update and none after it, so it may only be called
  // once something has really changed.
  const auto update = [&](const std::vector<double>& volumes) {
    EXPECT_TRUE(UpdateOf(wrap).NeedsUpdate());
    EXPECT_OK(UpdateOf(wrap).Update());
    ExpectVolumes(wrap, volumes);
    EXPECT_FALSE(UpdateOf(wrap).NeedsUpdate());
  };

  // The leading colons reach the helper for parameters, which the fixture's own Edit would
  // otherwise hide.
  ASSERT_OK(::Edit(source, L"height", L"2 cm"));
  update({32, 32, 32});
  EXPECT_TRUE(assembly->Undo());
  update({32, 32});
  ASSERT_TRUE(Insert(7));
  update({32, 32, 32});
  // The body of the undone occurrence keeps index 2 in the list, so the new one is at 3. It stands
  // at 5 * 7 + 2 = 37 and hasn't taken the place of the one that went.
  EXPECT_NEAR(PlaceOf(3), 37, 1e-6) << "it is another one";

  // An occurrence that the user deletes stays away, and its row with it.
  ASSERT_OK(wrap->ProcessChangeRequest(new RQxDeleteRequest({LinkOf(wrap)->GetChildren().front()})));
  // Occurrences 1, 7 and 3 give bodies now. The deleted one still exists in the assembly, and the
  // update must not bring it back.
  ASSERT_TRUE(Insert(3));
  update({32, 32, 32});
  EXPECT_EQ(LinkOf(wrap)->GetChildren().size(), 4u) << "with that of what was undone";
  ExpectStored(wrap);

  // Deleting the link itself takes all that it made with it.
  ASSERT_OK(wrap->ProcessChangeRequest(new RQxDeleteRequest({LinkOf(wrap)})));
  ExpectVolumes(wrap, {});
}

TEST_F(ShrinkWrap, TakesNothingForWhatWasUndone) {
  Fill(Block(1, 1, 1));
  Part other;
  ASSERT_OK(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 2, 2, 2)));
  other.Save();
  ASSERT_TRUE(Insert(0) && Insert(1));
  assembly.Save();
  ASSERT_OK(Wrap(wrap));
  // Counts the rows that must be there. Each turn undoes one insertion and makes another, so there
  // are two bodies after either turn while the rows grow to 3 and then 4: a new occurrence gets a
  // row of its own.
  size_t rows = 2;
  for (const bool isReopened : {false, true}) {
    SCOPED_TRACE(isReopened);
    EXPECT_TRUE(assembly->Undo());
    // Closing the assembly makes sure that the same holds when it has to be read from its file
    // again before the next insertion.
    if (isReopened) {
      assembly.Save();
      assembly.Close();
      assembly.Open();
    }
    ASSERT_TRUE(assembly.Insert(other.File()));
    ASSERT_OK(UpdateOf(wrap).Update());
    ExpectVolumes(wrap, {1, 8});
    EXPECT_EQ(LinkOf(wrap)->GetChildren().size(), ++rows);
  }
}

// In a part, while neither that nor the assembly is open
TEST_F(ShrinkWrap, NoticesWhatChangesInFiles) {
  Fill(Block(1, 1, 1));
  Assembly inner;
  // The part is two levels down: twice in inner, which stands once in the assembly.
  ASSERT_TRUE(inner.Insert(source.File()) && inner.Insert(source.File(), WrgMatrix3d::translation({3, 0, 0})));
  inner.Save();
  ASSERT_TRUE(assembly.Insert(inner.File()));
  assembly.Save();
  ASSERT_OK(Wrap(wrap));
  const auto update = [&](const std::vector<double>& volumes) {
    EXPECT_TRUE(UpdateOf(wrap).NeedsUpdate());
    EXPECT_OK(UpdateOf(wrap).Update());
    ExpectVolumes(wrap, volumes);
    EXPECT_FALSE(UpdateOf(wrap).NeedsUpdate());
  };
  assembly.Close();
  inner.Close();
  wrap.Save();
  wrap.Close();
  wrap.Open();
  // Closing and reopening alone must not count as a change.
  EXPECT_FALSE(UpdateOf(wrap).NeedsUpdate());

  ASSERT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 2, 1, 1, {0, 0, 4})));
  // The source is open and not yet saved, and its new body is seen all the same. The bodies it
  // adds come after those already there.
  update({1, 1, 2, 2});
  EXPECT_EQ(LinkOf(wrap)->GetChildren().back()->GetBrowserLabel(), L"part:2 Solid2");
  source.Save();
  source.Close();
  // The file now holds just what was taken from the open document, so saving it is no news.
  EXPECT_FALSE(UpdateOf(wrap).NeedsUpdate());

  source.Open();
  ASSERT_OK(source->ProcessChangeRequest(new RQxShowHideRequest({source->GetPart()->GetSolidBodies().front()}, false)));
  source.Save();
  source.Close();
  // The first body was hidden in a file that is closed again, so this has to be noticed from the
  // file alone.
  update({2, 2});

  inner.Open();
  ASSERT_TRUE(inner.Insert(source.File(), WrgMatrix3d::translation({6, 0, 0})));
  inner.Save();
  inner.Close();
  // The file that changed is the one in between. Its new occurrence brings only the body that is
  // shown.
  update({2, 2, 2});
}

TEST_F(ShrinkWrap, IsGivenOtherOptions) {
  Fill(Plate());
  ASSERT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 1, 1, 1, {2, 2, 2.5})));
  source.Save();
  ASSERT_TRUE(Insert(0) && Insert(1));
  assembly.Save();
  const std::vector<QNxPlacedPart> places = assembly->GetAssembly()->GetParts();
  // Removes the small hole, as 0.4 lies within 0 to 0.9, and the pocket. The large hole, the round
  // and the bevel stay.
  const Options first = {.holes = Between(0, 0.9), .cutLoops = kAny};
  constexpr double kFirst = kPlate + kSmall + kPocket;
  ASSERT_OK(Wrap(wrap, first));
  ExpectVolumes(wrap, {kFirst, 1, kFirst, 1});
  StoredForm before(*wrap->GetUloDb());
  // An edit that changes nothing must leave the stored data as it was, apart from the segment left
  // out below.
  ASSERT_OK(Edit(wrap, [](Options&) {}));
  StoredForm after(*wrap->GetUloDb());
  for (StoredForm* form : {&before, &after}) form->LeaveOut(L"KvRVSegment");  // which counts updates
  EXPECT_TRUE(SameForm(before, after));
  ExpectUndone(wrap, [&](KVxPartDoc* document) {
    const HWxResult result = Edit(document, [&](Options& options) {
      // With both occurrences excluded the request fails, and what was there before must be intact
      // afterwards.
      options.excluded = {places[0].path, places[1].path};
    });
    EXPECT_EQ(result.Code(), 0xE04BF291) << "nothing would be left";
    return result;
  });
  // A request that was given neither a link nor options has a code of its own.
  EXPECT_EQ(wrap->ProcessChangeRequest(new KVxEditShrinkWrapRequest).Code(), 0xE04BF293);
  // Two steps are taken back, the shrink-wrap and the edit without a change. The failed requests
  // have left none.
  EXPECT_TRUE(wrap->Undo() && wrap->Undo());

  const struct {
    const char* what;
    std::function<void(Options&)> change;
    std::vector<double> volumes;
  } cases[] = {
      {"everything goes", [](Options& options) { options = Everything(); }, {16, 1, 16, 1}},
      {"sizes wait",
       [](Options& options) {
         // Sizes are stored even where they have no effect. Holes and chamfers are off, and rounds
         // are on for any size, so the round of radius 0.3 goes despite the limits 0.1 to 0.2.
         options = {
             .holes = {false, false, 0.1, 0.9}, .rounds = {true, true, 0.1, 0.2}, .chamfers = {false, true, 0, 1}};
       },
       {kPlate + kRound, 1, kPlate + kRound, 1}},
      {"one is a box", [&](Options& options) { options.boxes = {places[1].path}; }, {kFirst, 1, 4 * 4 * 3}},
      {"one stays away", [&](Options& options) { options.excluded = {places[0].path}; }, {kFirst, 1}},
  };
  for (const auto& [what, change, volumes] : cases) {
    SCOPED_TRACE(what);
    ExpectReplays(wrap, [&](KVxPartDoc* document) {
      EXPECT_OK(Wrap(document, first));
      return Edit(document, change);
    });
    ExpectVolumes(wrap, volumes);
    // Default options, from whatever the case had set, must bring back both occurrences with all
    // their features.
    ExpectUndone(wrap, [&](KVxPartDoc* document) { return Edit(document, [](Options& options) { options = {}; }); });
    ASSERT_OK(Edit(wrap, [](Options& options) { options = {}; }));
    // One row for each of the two bodies in both occurrences. Neither a box nor an occurrence that
    // was left out for a while may leave an extra one.
    EXPECT_EQ(LinkOf(wrap)->GetChildren().size(), 4u);
    ExpectStored(wrap);
    // Clears the part, since the next case makes its own shrink-wrap first.
    ASSERT_OK(wrap->ProcessChangeRequest(new RQxDeleteRequest({LinkOf(wrap)})));
  }
}

TEST_F(ShrinkWrap, KeepsTheOptionsThatPeopleLeaveOut) {
  Fill(Plate());
  ASSERT_TRUE(Insert(0) && Insert(1));
  assembly.Save();
  const QNxPassiveOccPath first = assembly->GetAssembly()->GetParts()[0].path;
  ASSERT_OK(Wrap(wrap, {.holes = kAny, .cutLoops = kAny, .excluded = {first}}));
  ExpectVolumes(wrap, {kPlate + kLarge + kSmall + kPocket});
  // The start of a transcript line that each case completes with a single option. The link's place
  // is taken once, so it has to stay the same through all the edits.
  const std::wstring edit =
      L"[{}] Edit ShrinkWrapReq | Shrink-Wrap = UloRef " + GZxTranscriptMgr::GetPlace(LinkOf(wrap)) + L" | ";
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // ReplayLine is given no document, so the part has to be the active one.
  SVxUtil::GetDocManager()->SetActiveDocument(wrap);
  // Each line builds on the one before. An upper limit of 0.9 ends "any size" and lets the large
  // hole return; it still holds when the cuts are switched off, until the third line allows any
  // size again. A count of 0 empties the list of excluded parts, so the second plate appears.
  const struct {
    const wchar_t* change;
    std::vector<double> volumes;
  } cases[] = {{L"Holes To = Double 0.9", {kPlate + kSmall + kPocket}},
               {L"Cut Loops = Bool false", {kPlate + kSmall}},
               {L"Holes of Any Size = Bool true", {kPlate + kLarge + kSmall}},
               {L"Excluded = Int 0", {kPlate + kLarge + kSmall, kPlate + kLarge + kSmall}}};
  for (const auto& [change, volumes] : cases) {
    ASSERT_OK(transcript->ReplayLine(edit + change + L" |;"));
    ExpectVolumes(wrap, volumes);
  }
  const HWxResultSuspendUserMessages quiet;
  // A lower limit alone is refused. The messages are suspended, as this failure is the expected
  // result.
  EXPECT_FALSE(transcript->ReplayLine(edit + L"Rounds = Bool true | Rounds From = Double 0.1 |;").IsOk());
}

TEST_F(ShrinkWrap, HasOneBoxForAnAssembly) {
  Fill(Block(1, 1, 1));
  ASSERT_TRUE(Insert(0) && Insert(1));
  assembly.Save();
  Assembly whole;
  const auto row = whole.Insert(assembly.File(), WrgMatrix3d::rotation(1, {0, 0, 1}));
  ASSERT_TRUE(row && whole.Insert(source.File(), WrgMatrix3d::translation({0, 0, 9})));
  whole.Save();
  // The path has a single step, the occurrence of the inner assembly, so the box stands for
  // everything in that.
  const Options box{.boxes = {QNxPassiveOccPath({row->GetNodeId()})}};
  const auto make = [&](KVxPartDoc* document) {
    return document->ProcessChangeRequest(new KVxShrinkWrapRequest(whole.File(), box));
  };
  ExpectReplays(wrap, make);
  // Two unit blocks 5 apart fit into 6 x 1 x 1. The volume stays 6 although the inner assembly is
  // turned by one radian, so the box follows that assembly's axes and not those of the whole.
  ExpectVolumes(wrap, {6, 1});
  EXPECT_NE(ShownTree(wrap).find("    assembly:1\n"), std::string::npos) << ShownTree(wrap);
  ASSERT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 1, 1, 2, {0, 0, 1.5})));
  ASSERT_OK(UpdateOf(wrap).Update());
  // The new block reaches up to z = 2.5 while the first begins at -0.5, so the box is now 6 x 1 x
  // 3. The part that stands by itself shows its two bodies.
  ExpectVolumes(wrap, {18, 1, 2});
  ASSERT_OK(Edit(wrap, [](Options& options) { options = {}; }));
  ExpectVolumes(wrap, {1, 2, 1, 2, 1, 2});
}

TEST_F(ShrinkWrap, BringsBackWhatSomethingStandsOn) {
  Fill(Plate());
  ASSERT_TRUE(Insert(0) && Insert(1));
  assembly.Save();
  ASSERT_OK(Wrap(wrap, Everything()));
  ASSERT_OK(
      Replay(wrap, {LR"(Create Chamfer | Edges = ENTITYVect @7,0,1 | Type = Int 0 | Distance = String "2 mm" |; 30)"}));
  // The edge at {7, 0, 1} belongs to the second plate, is 4 long and loses 0.2² / 2 for each unit
  // of length.
  constexpr double kChamfered = 16 - 4 * 0.02;
  ExpectVolumes(wrap, {16, kChamfered});
  const std::vector<QNxPlacedPart> places = assembly->GetAssembly()->GetParts();
  HWxResultMessageParent messages;
  ASSERT_OK(Edit(wrap, [&](Options& options) { options.excluded = {places[1].path}; }));
  // The chamfer has lost its body. The edit succeeds nevertheless and leaves a warning.
  EXPECT_TRUE(messages.HasPending(HWxResult::E_Warning, true)) << "of the chamfer";
  messages.AbortMessages();
  ExpectVolumes(wrap, {16});
  ASSERT_OK(Edit(wrap, [&](Options& options) { options.excluded = {}; }));
  // The occurrence gets its former body back, so the chamfer finds its edge again without being
  // made anew.
  ExpectVolumes(wrap, {16, kChamfered});
}

TEST_F(ShrinkWrap, LeavesOutOnlyWhatTheAssemblyHas) {
  Fill(Block(2, 2, 2));
  const UloRef<QNxComponentInstance> first = Insert(0), second = Insert(1);
  ASSERT_TRUE(first && second);
  assembly.Save();
  // The assembly has no occurrence with the id 77.
  const QNxPassiveOccPath unknown({77}), known({second->GetNodeId()});
  EXPECT_FALSE(Wrap(wrap, {.excluded = {unknown}}).IsOk());
  ASSERT_OK(Wrap(wrap, {.excluded = {known}}));
  EXPECT_FALSE(Edit(wrap, [&](Options& options) { options.boxes = {unknown}; }).IsOk());
  // Takes back the second insertion, so the path that the shrink-wrap has stored as excluded leads
  // nowhere. Unlike a path that is newly given, it must not make the edit fail.
  ASSERT_TRUE(assembly->Undo());
  EXPECT_OK(Edit(wrap, [](Options&) {})) << "what was left out may have gone since";
}

TEST_F(ShrinkWrap, BecomesASurfaceWhereHiddenFacesGo) {
  Fill(Block(2, 2, 2));
  ASSERT_TRUE(Insert(0));
  Part lid;
  // Lies from z = 1 to 2 right on top of the block, which ends at 1. The two faces that touch
  // can't be seen from outside.
  ASSERT_OK(lid->ProcessChangeRequest(RQxBaseCreateRequest::Block(lid->GetPart(), 2, 2, 1, {0, 0, 1.5})));
  lid.Save();
  ASSERT_TRUE(assembly.Insert(lid.File()));
  assembly.Save();
  // One letter for each body that is present: f if it is a surface both by its type and by its
  // shape, s otherwise. A body where the two disagree doesn't pass for a surface.
  const auto kinds = [&] {
    std::string all;
    for (const UloRef<QNxBody>& body : wrap->GetPart()->GetBodies()) {
      if (body->Present()) all += body->GetType() == OWx::eSurface && !body->Present()->IsSolid() ? 'f' : 's';
    }
    return all;
  };
  ExpectReplays(wrap, [&](KVxPartDoc* document) {
    EXPECT_OK(Wrap(document));
    return Edit(document, [](Options& options) { options.hidden = Options::kFacesGo; });
  });
  EXPECT_EQ(kinds(), "ff");
  ExpectStored(wrap);
  ASSERT_OK(Edit(wrap, [](Options& options) { options.hidden = Options::kStays; }));
  EXPECT_EQ(kinds(), "ss");
  ASSERT_OK(Edit(wrap, [](Options& options) { options.hidden = Options::kFacesGo; }));

  // What the part makes after them is a solid again.
  ASSERT_OK(wrap->ProcessChangeRequest(new RQxDeleteRequest({LinkOf(wrap)})));
  // The derived bodies had switched to surfaces, which must not rub off on what is made later in
  // the same part.
  ASSERT_OK(wrap->ProcessChangeRequest(RQxBaseCreateRequest::Block(wrap->GetPart(), 1, 1, 1)));
  EXPECT_EQ(wrap->GetPart()->GetSolidBodies().size(), 1u);
  ExpectVolumes(wrap, {1});
}

TEST_F(ShrinkWrap, KeepsItsBodiesWhenFilesAreMissing) {
  Fill(Plate());
  ASSERT_TRUE(Insert(0) && Insert(1));
  assembly.Save();
  ASSERT_OK(Wrap(wrap));
  // Closes all the documents before the file is removed, so that nothing can be taken from one
  // that is still open, and then updates the part by itself.
  const auto reopen = [&](const std::wstring& without) {
    wrap.Save();
    wrap.Close();
    assembly.Close();
    source.Close();
    std::filesystem::remove(HWxPath::OnDisk(without));
    wrap.Open();
    HWxResultMessageParent messages;
    EXPECT_OK(wrap->ProcessChangeRequest(new KVxUpdateDerivedRequest(wrap->GetPart())));
    ExpectVolumes(wrap, {kPlate, kPlate});
    // One message in all, although both occurrences need the missing file.
    EXPECT_EQ(messages.Count(), 1u) << "of what is missing";
    messages.AbortMessages();
  };
  reopen(source.File());
  reopen(assembly.File());
  EXPECT_TRUE(LinkOf(wrap)->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved));

  // Nor is it found where a part has taken its place.
  Part part;
  part.Save();
  // Now there is a file at the assembly's path again, but it holds a part. The link has to stay
  // unresolved rather than accept it.
  std::filesystem::copy(HWxPath::OnDisk(part.File()), HWxPath::OnDisk(assembly.File()));
  HWxResultMessageParent messages;
  EXPECT_OK(wrap->ProcessChangeRequest(new KVxUpdateDerivedRequest(wrap->GetPart())));
  EXPECT_TRUE(messages.HasPending(HWxResult::E_Warning, true));
  messages.AbortMessages();
  EXPECT_TRUE(LinkOf(wrap)->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved));
  ExpectVolumes(wrap, {kPlate, kPlate});
}

TEST_F(ShrinkWrap, KeepsColorsButNoDecals) {
  AddStyles(source);
  // Puts a decal on the face with index 0, and the check further down makes sure that the source
  // really has it before the wrap is expected to lack it.
  const zox::Marks decal({{zox::EntityKind::Face, 0, zox::Mark::Decal, L"7", {L"picture", {9}}}});
  Fill(zox::make_body(Plate().Topology()->WithMarks(decal)));
  EXPECT_TRUE(source->GetPart()->GetSolidBodies().front()->Present()->GetMarks().Has(zox::Mark::Decal));
  const UloRef<QNxFeature> plate = source->GetPart()->GetAllFeatures().front();
  ASSERT_OK(ColorFeature(source, plate, L"Green"));
  ASSERT_OK(ColorFeature(source, plate, L"Blue", {FaceAt(plate->GetOutputBody(), {2, 2, 1})}));
  ASSERT_TRUE(Insert(0));
  assembly.Save();
  ASSERT_OK(Wrap(wrap, Everything()));
  // The simplified plate is a cuboid with 6 faces. The colour given to the top face comes before
  // that of the feature, which shows on the other 5.
  EXPECT_EQ(ShownColors(wrap, wrap->GetPart()->GetSolidBodies().front()), "Blue 1, Green 5");
  EXPECT_FALSE(wrap->GetPart()->GetSolidBodies().front()->Present()->GetMarks().Has(zox::Mark::Decal));

  // It follows them, also when it finds them in the file.
  source.Save();
  // The first turn changes the colour in the open document, the second in a file that is closed
  // again. The feature changes from Green to Red and back, so either turn has a real difference to
  // find.
  for (const bool isClosed : {false, true}) {
    SCOPED_TRACE(isClosed);
    EXPECT_FALSE(UpdateOf(wrap).NeedsUpdate());
    const UloRef<QNxFeature> colored = source->GetPart()->GetAllFeatures().front();
    ASSERT_OK(ColorFeature(source, colored, isClosed ? L"Green" : L"Red"));
    if (isClosed) {
      source.Save();
      source.Close();
    }
    EXPECT_TRUE(UpdateOf(wrap).NeedsUpdate());
    ASSERT_OK(UpdateOf(wrap).Update());
    EXPECT_EQ(ShownColors(wrap, wrap->GetPart()->GetSolidBodies().front()),
              isClosed ? "Blue 1, Green 5" : "Blue 1, Red 5");
    EXPECT_FALSE(UpdateOf(wrap).NeedsUpdate());
  }
}

TEST_F(ShrinkWrap, LeavesOutWhatNobodySees) {
  Fill(Block(2, 2, 2));
  Part shell;
  // Fills -2 to 2 and so encloses the block at the origin, while the one at x = 5 begins at 4.
  ASSERT_OK(shell->ProcessChangeRequest(RQxBaseCreateRequest::Block(shell->GetPart(), 4, 4, 4)));
  shell.Save();
  ASSERT_TRUE(Insert(0) && Insert(1) && assembly.Insert(shell.File()));  // the first one is inside, the others apart
  assembly.Save();
  ASSERT_OK(Wrap(wrap));
  ExpectVolumes(wrap, {8, 8, 64});
  EXPECT_TRUE(wrap->Undo());
  // A body that is hidden as a whole goes in both modes. The others have no hidden faces and keep
  // their volumes.
  for (const Options::EHidden hidden : {Options::kPartsGo, Options::kFacesGo}) {
    ASSERT_OK(Wrap(wrap, {.hidden = hidden}));
    ExpectVolumes(wrap, {8, 64});
    EXPECT_TRUE(wrap->Undo());
  }
  Options without;
  // The last instance is the shell. Without it the block inside is no longer covered, and both
  // blocks are taken.
  without.excluded = {QNxPassiveOccPath({assembly->GetAssembly()->GetInstances().back()->GetNodeId()})};
  ExpectReplays(wrap, [&](KVxPartDoc* document) { return Wrap(document, without); });
  ExpectVolumes(wrap, {8, 8});
}

TEST_F(ShrinkWrap, LeavesOutWhatIsSeenThroughAHoleThatGoes) {
  zox::TopologyPtr housing, room, hole;
  ASSERT_OK(zox::MakeCuboid(1, 6, 6, 6, housing));
  ASSERT_OK(zox::MakeCuboid(2, 4, 4, 4, room));
  // Runs from z = 1.5 to 4.5 and so opens the wall between z = 2 and 3, which takes pi / 4 from
  // the housing.
  ASSERT_OK(zox::MakeCylinder(3, 0.5, 3, hole, {0, 0, 1.5}));
  const zox::TopologyPtr tools[] = {room, hole};
  ASSERT_OK(zox::Combine(4, zox::EBoolean::Subtract, *housing, tools, housing));
  Fill(zox::make_body(housing));
  Part inside;
  ASSERT_OK(inside->ProcessChangeRequest(RQxBaseCreateRequest::Block(inside->GetPart(), 1, 1, 1)));
  inside.Save();
  ASSERT_TRUE(Insert(0) && assembly.Insert(inside.File()));
  assembly.Save();
  ASSERT_OK(Wrap(wrap, {.hidden = Options::kPartsGo}));
  // The block inside can be seen through the hole and has to stay.
  ExpectVolumes(wrap, {216 - 64 - kPi / 4, 1});
  EXPECT_TRUE(wrap->Undo());
  ASSERT_OK(Wrap(wrap, {.holes = kAny, .hidden = Options::kPartsGo}));
  // What is hidden is judged by the housing as it is after the hole has gone. The room remains in
  // it, as no opening leads there any more.
  ExpectVolumes(wrap, {216 - 64});
}

// Not as it is by itself, or in another view
TEST_F(ShrinkWrap, TakesBodiesAsTheDesignViewShowsThem) {
  AddStyles(source);
  Fill(Block(1, 1, 1));
  Fill(Block(2, 1, 1));
  const std::vector<UloRef<QNxBody>> bodies = source->GetPart()->GetSolidBodies();
  const UloRef<GZxDesignViewManager> views = source->GetDesignViewMgr();
  const struct {
    const wchar_t *view, *color;
    bool isSecondShown;
  } looks[] = {{L"a", L"Red", false}, {L"b", L"Blue", true}};
  // Each look is set while its own view is active, so that the two views differ in the colour and
  // in whether the second body is shown.
  for (const auto& look : looks) {
    views->ActivateDesignView(views->CreateDesignView(look.view));
    ASSERT_OK(source->ProcessChangeRequest(new RQxBodyColorRequest({bodies[0]}, Style(source, look.color))));
    ASSERT_OK(source->ProcessChangeRequest(new RQxShowHideRequest({bodies[1]}, look.isSecondShown)));
  }
  ASSERT_TRUE(Insert(0));
  assembly.Save();
  // Only the source's active view changes between the turns; it isn't saved, and the assembly
  // stays the same.
  for (const auto& look : looks) {
    views->ActivateDesignView(views->GetViewRep(look.view));
    ASSERT_OK(Wrap(wrap));
    const std::vector<UloRef<QNxBody>> taken = wrap->GetPart()->GetSolidBodies();
    EXPECT_EQ(taken.size(), look.isSecondShown ? 2u : 1u);
    EXPECT_EQ(ShownColors(wrap, taken.front()), HWxText::ToUtf8(look.color) + " 6");
    EXPECT_TRUE(wrap->Undo());
  }
}

TEST_F(ShrinkWrap, RefusesWhatItCannotTakeOver) {
  Fill(Block(1, 1, 1));
  assembly.Save();
  EXPECT_EQ(Wrap(wrap).Code(), 0xE04BF291) << "there is nothing in it";
  ASSERT_TRUE(Insert(0));
  assembly.Save();
  // The assembly contains the source, so wrapping it into that part would make the part depend on
  // itself. The refusal must leave the source unchanged.
  ExpectUndone(source, [&](KVxPartDoc* document) {
    const HWxResult result = Wrap(document);
    EXPECT_EQ(result.Code(), 0xE04BF292) << "it has the part";
    return result;
  });
  ASSERT_OK(Wrap(wrap));
  wrap.Save();
  // Makes the circle afterwards: the assembly that the part was wrapped from now contains that
  // part.
  ASSERT_TRUE(assembly.Insert(wrap.File()));
  {
    HWxResultMessageParent messages;
    // An update doesn't fail on the circle. It keeps the body it has, sends one message and flags
    // the link, whereas an edit is refused below.
    EXPECT_OK(UpdateOf(wrap).Update());
    EXPECT_EQ(messages.Count(), 1u) << "it would grow with each update";
    EXPECT_TRUE(LinkOf(wrap)->IsDerivedFlagOn(QNxDerivedCollector::kCyclic));
    messages.AbortMessages();
  }
  EXPECT_EQ(Edit(wrap, [](Options& options) { options = Everything(); }).Code(), 0xE04BF292);
  ExpectVolumes(wrap, {1});
  // A part instead of an assembly, a file that doesn't exist and no name at all are refused with
  // the same code.
  for (const std::wstring& file : {source.File(), std::wstring(L"missing.vqa"), std::wstring()}) {
    EXPECT_EQ(wrap->ProcessChangeRequest(new KVxShrinkWrapRequest(file)).Code(), 0xE04BF290);
  }
  // Only the values 0 to 2 stand for a way to treat what is hidden.
  EXPECT_FALSE(Wrap(wrap, {.hidden = static_cast<Options::EHidden>(3)}).IsOk());
}

namespace {
// As the command of the host program drives it, for two plates
struct ShrinkWrapCommand : ShrinkWrap {
  // Leaves the node ready for a new shrink-wrap that removes everything, but not yet bound, so
  // each test decides when that happens. EXPECT is used because ASSERT can't return from a
  // constructor.
  ShrinkWrapCommand() {
    Fill(Plate());
    EXPECT_TRUE(Insert(0) && Insert(1));
    assembly.Save();
    EXPECT_TRUE(node.Initialize(assembly.File(), wrap->GetPart()));
    node.Options() = Everything();
    body = source->GetPart()->GetSolidBodies().front();
  }
  // The utility is shared by the whole program and outlives the test. It has to let go of the node
  // here, before the members are destroyed.
  ~ShrinkWrapCommand() override { util.Reset(false); }

  size_t Picked(const wchar_t* kind) const {
    const auto set =
        assembly->GetSelectionSetMgr()->Get(L"OQxShrinkwrap" + std::wstring(kind) + L"FeatureSelectionSet", false);
    // A set that hasn't been made yet counts as empty.
    return set ? set->Count() : 0;
  }
  std::vector<QNxOccurrencePath> Places() const {
    std::vector<QNxOccurrencePath> paths;
    for (const QNxPlacedPart& placed : assembly->GetAssembly()->GetParts()) paths.push_back(placed.path);
    return paths;
  }

  IFxShrinkWrapUtil& util = *Ulo::StaticInterfaceSet()->Find<IFxShrinkWrapUtil>(HWxGuidForIFxShrinkWrapUtil());
  KVxRootDANode node;
  UloRef<QNxBody> body;
};
}  // namespace

TEST_F(ShrinkWrapCommand, FindsCountsAndMeasuresFeatures) {
  // Both calls are made, as the first gives false, and both must refuse a missing node.
  EXPECT_FALSE(util.Rebind(nullptr) || util.Bind(nullptr, true));
  ASSERT_TRUE(util.Rebind(&node));
  // The kinds are bits, and their counts needn't add up: 64 alone finds 2 and 1 alone finds 1, yet
  // 65 finds 2. The counts are those of one plate, while the faces picked below are those of both.
  const std::pair<uint32_t, uint32_t> counts[] = {{64, 2}, {65, 2}, {1, 1}, {2, 1}, {512, 1}, {4, 0}};
  for (const auto& [kinds, count] : counts) EXPECT_EQ(util.GetFeatureCount(kinds), count) << kinds;
  // The walls of the two holes, the round, the bevel, and the pocket's floor with its four sides.
  constexpr size_t kFaces = 2 + 1 + 1 + 5;
  EXPECT_EQ(Picked(L"Detect"), 2 * kFaces) << "of both plates";

  const struct {
    WrgPoint3d face;
    uint32_t kinds;
    bool includesHoles;
    double size;  // 0: none of the kind
  } cases[] = {
      {{1.5, 1, 0.5}, IFxShrinkWrapUtil::kOneHole, false, 1},
      {{1.5, 1, 0.5}, IFxShrinkWrapUtil::kOneCutLoop, false, 0},
      {{1.5, 1, 0.5}, IFxShrinkWrapUtil::kOneCutLoop, true, -1},
      {{3, 1, 0.5}, IFxShrinkWrapUtil::kOneCutLoop, false, kPocket},
      {{3.9, 3.9, 0.5}, IFxShrinkWrapUtil::kOneChamfer, false, 0.2},
      {{3.9, 3.9, 0.5}, IFxShrinkWrapUtil::kOneRound, false, 0},
  };
  const ZOxBODY shape = body->GetModelerBody();
  for (const auto& test : cases) {
    // The distance from the start of the array is the index of the case, which is possible because
    // test is a reference into it.
    SCOPED_TRACE(&test - cases);
    double size = 0;
    EXPECT_TRUE(util.RecognizeFromSeedFace(shape, FaceAt(shape, test.face), test.kinds, test.includesHoles, size));
    EXPECT_NEAR(size, test.size, 1e-6);
  }
  std::vector<ZOxFACE> faces;
  EXPECT_TRUE(util.IsRecognizedFeatureFace(&node, shape, faces, FaceAt(shape, {3, 1, 0.5})));
  // The floor was asked for, and the whole pocket comes back with it.
  EXPECT_EQ(faces.size(), 5u);
  EXPECT_FALSE(util.IsRecognizedFeatureFace(&node, shape, faces, FaceAt(shape, {2, 2, 1})));
  // Recognition follows the node's options at once, whereas the sets that are drawn keep their
  // faces until they are cleared or bound again.
  node.Options().cutLoops = {};
  EXPECT_FALSE(util.IsRecognizedFeatureFace(&node, shape, faces, FaceAt(shape, {3, 1, 0.5})));
  EXPECT_EQ(assembly->GetDrawSelectionSet()->Count(), 2 * kFaces);
  util.ClearSelectionSets(&node, true, false);
  EXPECT_EQ(Picked(L"Detect") + assembly->GetDrawSelectionSet()->Count(), 0u);
}

// The command may have ended before the next one resets.
TEST_F(ShrinkWrapCommand, TouchesNoNodeThatItIsNotBoundTo) {
  // The preview body shows whether the utility has touched the node.
  node.SetPreviewBodies({body->GetModelerBody()});
  // Setting the node doesn't bind it, so the reset that follows must leave it alone. Only after
  // Rebind does a reset clear its preview.
  util.SetNode(&node);
  util.ClearSelectionSets(&node, true, true);
  util.Reset(false);
  EXPECT_EQ(node.GetPreviewBodies().size(), 1u);
  EXPECT_TRUE(util.Rebind(&node));
  util.Reset(false);
  EXPECT_TRUE(node.GetPreviewBodies().empty());
}

TEST_F(ShrinkWrapCommand, KeepsWhatTheUserWantsToKeep) {
  const ZOxFACE hole = FaceAt(body, {1.5, 1, 0.5});
  // Keeps the large hole at both places, which gives one preserved face for each plate.
  util.CollectFeatureFaces(&node, {hole}, body, Places(), true);
  EXPECT_EQ(Picked(L"Preserve"), 2u);
  // With true only a preview is made: the bodies appear in the assembly's scene, and the part
  // stays empty, as is checked below.
  ASSERT_TRUE(util.Bind(&node, true));
  ASSERT_EQ(node.GetPreviewBodies().size(), 2u);
  // The second plate ends at 5 + 4 = 9.
  EXPECT_NEAR(assembly->GetSceneRoot()->GetBoundingBox().Max().x, 9, 1e-6) << "they are shown there";
  util.Reset(true);
  EXPECT_EQ(Picked(L"Preserve"), 0u);
  // The reset emptied the selection set, but the node's options still hold the kept faces, and
  // binding fills the set from them again.
  ASSERT_TRUE(util.Rebind(&node));
  EXPECT_EQ(Picked(L"Preserve"), 2u) << "the user still wants them";
  ASSERT_TRUE(util.Bind(&node, true));
  assembly.Save();
  for (const ZOxBODY& preview : node.GetPreviewBodies()) {
    zox::Measures measures;
    EXPECT_OK(zox::Measure(*preview.Topology(), measures));
    EXPECT_NEAR(measures.volume, 16 - kLarge, 1e-6);
  }
  ExpectVolumes(wrap, {});

  node.Exclude(Places().front(), true);
  util.SyncPreserveSelections(&node);
  EXPECT_EQ(Picked(L"Preserve"), 1u);
  // With false the shrink-wrap is really made, and preview and selections are cleared away. One
  // plate is excluded, so a single body comes out, with the large hole kept.
  EXPECT_TRUE(util.Bind(&node, false));
  ExpectVolumes(wrap, {16 - kLarge});
  EXPECT_EQ(Picked(L"Preserve") + node.GetPreviewBodies().size(), 0u);
  EXPECT_TRUE(assembly->GetSceneRoot()->GetChildren().empty());

  // It is shown as preserved when the shrink-wrap is edited.
  KVxRootDANode edited;
  ASSERT_TRUE(edited.Initialize(LinkOf(wrap)));
  ASSERT_TRUE(util.Rebind(&edited));
  EXPECT_EQ(Picked(L"Preserve"), 1u);
  // With holes switched off none is removed, so there is nothing left to preserve, and the small
  // hole comes back as well.
  edited.Options().holes = {};
  ASSERT_TRUE(util.Rebind(&edited)) << "it would stay anyway";
  EXPECT_EQ(Picked(L"Preserve"), 0u);
  EXPECT_TRUE(util.Bind(&edited, false));
  ExpectVolumes(wrap, {16 - kLarge - kSmall});

  util.CollectFeatureFaces(&node, {hole}, body, Places(), false);
  EXPECT_TRUE(node.Options().kept.empty());
  // This node was set up for a new shrink-wrap and not for an edit, so binding it once more adds a
  // second one beside the first. It still leaves out the first plate, and now no hole is kept.
  EXPECT_TRUE(util.Bind(&node, false));
  ExpectVolumes(wrap, {16 - kLarge - kSmall, 16});
}

TEST(CloseLoops, FillsTheHolesOfASheet) {
  const ZOxBODY plate = Plate();
  zox::TopologyPtr sheet, closed;
  const uint32_t top = FaceAt(plate, {2, 2, 1}).Index();
  ASSERT_OK(zox::FaceSheet(1, *plate.Topology(), top, sheet));
  const auto area = [](const zox::TopologyPtr& body) {
    zox::Measures measures;
    EXPECT_OK(zox::Measure(*body, measures));
    return measures.area;
  };
  ASSERT_OK(zox::CloseLoops(
      2, *sheet, [&](uint32_t loop) { return zox::GetLoopPerimeter(*sheet, loop) < 3.9; }, closed));
  EXPECT_NEAR(area(closed) - area(sheet), kLarge + kSmall, 1e-6);
  // The face is the same one after its loops are closed, so whatever refers to it by name still
  // finds it.
  EXPECT_EQ(closed->Faces().front().name, sheet->Faces().front().name);
}

namespace {
// A plate at two places of an assembly, in files that all series share. Their making is no part of a series.
struct SharedFiles {
  SharedFiles() {
    // Lasts until the constructor ends, so that the requests made here aren't recorded among the
    // steps of the series that happens to come first.
    const GZxSuspendTranscriptWrites unrecorded(false);
    Part plate;
    EXPECT_OK(plate->ProcessChangeRequest(new RQxBaseCreateRequest(Plate(), plate->GetPart(), true)));
    const std::wstring file = folder.File("plate.vqe");
    EXPECT_OK(plate->Save(file, GZxSceneDoc::E_Save));
    Assembly both;
    // The second plate is moved by {3, 3, 0.5} and so overlaps a corner of the first.
    EXPECT_TRUE(both.Insert(file) && both.Insert(file, WrgMatrix3d::translation({3, 3, 0.5})));
    EXPECT_OK(both->Save(assembly, GZxSceneDoc::E_Save));
  }
  // Has to stand before assembly, whose initial value already needs the folder.
  TestFolder folder;
  std::wstring assembly = folder.File("both.vqa");
};

struct RandomShrinkWrap : RandomSteps {
  using RandomSteps::RandomSteps;

  // Draws only whether each limit is on and leaves the sizes at their defaults. Below(3) gives 0
  // to 2, the values that the request accepts for hidden.
  Options Any() {
    Options options;
    for (Options::Limit* limit : {&options.holes, &options.rounds, &options.chamfers, &options.cutLoops}) {
      limit->isOn = Below(2);
    }
    options.hidden = static_cast<Options::EHidden>(Below(3));
    return options;
  }
  void Wrap() {
    // Made when the first series gets here and then kept, so later series use the same files.
    static const SharedFiles files;
    // Comes after the files are made, so that none of the documents opened for them is left as the
    // active one.
    SVxUtil::GetDocManager()->SetActiveDocument(part_);
    Do(new KVxShrinkWrapRequest(files.assembly, Any()));
  }
  void Edit() {
    // A series may come here before it has made a shrink-wrap or after it has deleted it, and then
    // the step does nothing.
    if (const UloRef<QNxDerivedAssembly> link = LinkOf(part_); link) Do(new KVxEditShrinkWrapRequest(link, Any()));
  }
};
const RandomStep kRandom[] = {{"shrink-wrap", 1, &RandomShrinkWrap::Wrap},
                              {"edit shrink-wrap", 1, &RandomShrinkWrap::Edit}};
}  // namespace

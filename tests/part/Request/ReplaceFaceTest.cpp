/*
 * Replaces faces of solid bodies with planes or faces of other bodies and checks the outcome
 * mainly by volume, as the shapes are simple enough to work out by hand. A test fills a
 * ReplaceFaceData with the body, its existing faces and the new surfaces, and hands its address to
 * a create, query or edit request that the part processes. Some tests build bodies through the
 * fixture and its helpers, while others replay text lines whose numbered references depend on
 * their order. Picks are points on a face, so they hold only while the body still has the expected
 * shape. The last tests apply one plane to separate bosses and push the faces of a slot.
 */
#include "Request/ReplaceFace/ReplaceFaceRequest.h"

#include <numbers>

#include "qn/feature/QNxStatePositions.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "zo/entities/Entities.h"
#include "zo/faces/Blends.h"

namespace {
// A block of 10 x 6 x 4 on the XY plane, a lower one beside it, a slanted surface over it and planes.
HWxResult MakeBodies(KVxPartDoc* document) {
  // The order of creation matters: the tests reach the block, the lower block and the slanted
  // surface as bodies 0, 1 and 2.
  const UloRef<QNxPart> part = document->GetPart();
  // The position is the centre of the block, so a height of 4 centred at z = 2 spans z = 0 to 4
  // and puts the top at z = 4.
  HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 10, 6, 4, {0, 0, 2})));
  HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 2, 2, 3, {20, 0, 1.5})));
  // The three points lie on z = 5 + 0.1x. The triangle is much smaller than the block's top, so a
  // replacement by it has to use the surface beyond the triangle's own edges.
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(part, {{0, 0, 5}, {1, 0, 5.1}, {0, 1, 5}}));
}

// The plane passes through z = height + slope * x and is level along y. With height 3 and slope
// 0.2 it is at z = 2 over x = -5 and at z = 4 over x = 5.
UloRef<QNxPlane> PlaneAt(KVxPartDoc* document, double height, double slope = 0) {
  // The request is held here because its plane is read from it after processing.
  const SmartPtr<FixedPlaneReq> request =
      new FixedPlaneReq(document->GetPart(), {0, 0, height}, WrgVector3d(1, 0, slope).normal(), {0, 1, 0});
  EXPECT_OK(document->ProcessChangeRequest(request));
  return request->GetPlane();
}

// Fills in the body and the face to replace, and leaves the new surfaces to the caller. It needs
// the block to be body 0 with its top still at z = 4, so call it before a replacement or after
// undoing one.
ReplaceFaceData TopOfBlock(KVxPartDoc* document) {
  ReplaceFaceData data(document->GetPart());
  data.SetBlankBody(document->GetPart()->GetBodies()[0]);
  data.GetExistingFaces() = {FaceAt(data.GetBlankBody(), {0, 0, 4})};
  return data;
}

// The bodies are made in the constructor, so a test starts with them in place and any plane it
// adds comes later in the undo order.
struct ReplaceFace : testing::Test {
  ReplaceFace() { EXPECT_OK(MakeBodies(part)); }

  UloRef<QNxBody> Body(size_t index) const { return part->GetPart()->GetBodies()[index]; }
  // The data is taken by value and the request gets the address of this copy, so the caller's data
  // can be compared or used again afterwards. The feature is fetched even when the request is
  // refused.
  HWxResult Create(ReplaceFaceData data) {
    const SmartPtr<RQxReplaceFaceCreateRequest> request = new RQxReplaceFaceCreateRequest(&data);
    HWxResult result = part->ProcessChangeRequest(request);
    feature = request->GetFeature();
    return result;
  }

  Part part;
  UloRef<QNxFeature> feature;
};
}  // namespace

TEST_F(ReplaceFace, PutsPlanesAndFacesInThePlaceOfOthers) {
  const UloRef<QNxPlane> higher = PlaneAt(part, 5), slanted = PlaneAt(part, 3, 0.2);
  // The second pick is on the slanted surface: at x = 0.2 its height is 5 + 0.1 * 0.2 = 5.02.
  const ZOxFACE lower = FaceAt(Body(1), {20, 0, 3}), sheet = FaceAt(Body(2), {0.2, 0.2, 5.02});
  // The block's base is 10 x 6 and centred on x = 0, so a slope adds on one side what it takes on
  // the other and the volume is 60 times the height at the middle. The slanted plane gives 60 * 3
  // = 180 and the slanted surface 60 * 5 = 300.
  const struct {
    const char* name;
    std::vector<UloRef<QNxPlane>> planes;
    std::vector<ZOxFACE> faces;
    double volume;  // 0: refused
  } cases[] = {
      {"a plane", {higher}, {}, 300},
      {"a slanted plane", {slanted}, {}, 180},
      {"a face of another solid", {}, {lower}, 180},
      {"a slanted surface", {}, {sheet}, 300},
      {"nothing", {}, {}, 0},
      {"two surfaces", {higher}, {lower}, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // The data is built anew for each case, because the top face is looked up on the block as the
    // last Undo left it.
    ReplaceFaceData data = TopOfBlock(part);
    data.GetNewPlanes() = test.planes;
    data.GetNewFaces() = test.faces;
    const HWxResult done = Create(data);
    EXPECT_EQ(done.IsOk(), test.volume > 0);
    if (!done.IsOk()) {
      EXPECT_EQ(done.Code(), 0xE04B639E);
      // A refused case goes on without the Undo below, which is meant to take back a replacement
      // that was made.
      continue;
    }
    EXPECT_NEAR(MeasuresOf(Body(0)).volume, test.volume, 1e-6);
    // The body that lends its face must keep its own volume of 2 * 2 * 3 = 12.
    EXPECT_NEAR(MeasuresOf(Body(1)).volume, 12, 1e-6);
    // Stops the test on failure, since the later cases count on a block of height 4.
    ASSERT_TRUE(part->Undo());
    EXPECT_NEAR(MeasuresOf(Body(0)).volume, 240, 1e-6);
  }
}

TEST_F(ReplaceFace, IsEditedAndRead) {
  const UloRef<QNxPlane> higher = PlaneAt(part, 5);
  ReplaceFaceData data = TopOfBlock(part);
  data.GetNewPlanes() = {higher};
  // A value other than 0 and 1 shows that the setting is not stored as given: 2 goes in and 1 is
  // read back below.
  data.SetAutoBlend(2);
  ASSERT_OK(Create(data));

  // Only the part and the feature are set, so what is compared below must have come from the
  // query.
  ReplaceFaceData read(part->GetPart());
  read.SetFeature(feature);
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxReplaceFaceQueryRequest(&read)));
  EXPECT_EQ(read.GetNewPlanes(), std::vector{higher});
  EXPECT_EQ(read.GetBlankBody(), Body(0));
  // The feature still reports the face it was given, although the top of the body has moved from z
  // = 4 to z = 5.
  EXPECT_EQ(read.GetExistingFaces(), data.GetExistingFaces());
  EXPECT_TRUE(read.GetNewFaces().empty());
  EXPECT_EQ(read.GetAutoBlend(), 1);
  // Starts with one empty entry to show that the transfer replaces the contents of the vector and
  // does not append to them. A null face set likewise has to leave it empty.
  std::vector<ZOxFACE> faces(1);
  const RQxReplaceFaceQueryRequest query(&read);
  query.transfer_faces_from_face_set_to_zox_faces(feature->State<QNxFaceSet>(QNxReplaceFaceState::kExistingFaces),
                                                  faces);
  EXPECT_EQ(faces, data.GetExistingFaces());
  query.transfer_faces_from_face_set_to_zox_faces(nullptr, faces);
  EXPECT_TRUE(faces.empty());

  // The edit takes over the data that was read, so the old plane has to be removed before a face
  // takes its place.
  read.GetNewPlanes().clear();
  read.GetNewFaces() = {FaceAt(Body(1), {20, 0, 3})};
  // A new request is made on each call, because the edit is run by ExpectUndone and then once more
  // to be kept. The volume after it is 60 * 3 = 180.
  const RunRequest edit = [&](KVxPartDoc*) { return part->ProcessChangeRequest(new RQxReplaceFaceEditRequest(&read)); };
  ExpectUndone(part, edit);
  ASSERT_OK(edit(part));
  EXPECT_NEAR(MeasuresOf(Body(0)).volume, 180, 1e-6);
  EXPECT_FALSE(feature->GetStates()[3]);
  ExpectStored(part);
}

TEST_F(ReplaceFace, PutsSeveralPlanesInThePlaceOfFaces) {
  // Unlike PlaneAt, this takes any point and x direction. With y fixed at (0, 1, 0), an x
  // direction of (0, 0, 1) gives an upright plane of constant x.
  const auto plane = [&](const WrgPoint3d& point, const WrgVector3d& x) {
    const SmartPtr<FixedPlaneReq> request = new FixedPlaneReq(part->GetPart(), point, x.normal(), {0, 1, 0});
    EXPECT_OK(part->ProcessChangeRequest(request));
    return request->GetPlane();
  };
  // A roof over the top.
  ReplaceFaceData data = TopOfBlock(part);
  // The planes start at z = 4 over the two ends and meet at z = 5 over x = 0. The added roof has a
  // triangular section of 10 * 1 / 2 = 5 and a depth of 6, so it adds 30.
  data.GetNewPlanes() = {plane({-5, 0, 4}, {1, 0, 0.2}), plane({5, 0, 4}, {1, 0, -0.2})};
  ASSERT_OK(Create(data));
  EXPECT_NEAR(MeasuresOf(Body(0)).volume, 240 + 6 * 5, 1e-6);
  // Brings back the plain block, whose ends are picked next.
  ASSERT_TRUE(part->Undo());
  // Each end gets the plane next to it.
  data.GetExistingFaces() = {FaceAt(Body(0), {5, 0, 2}), FaceAt(Body(0), {-5, 0, 2})};
  // The planes are listed in the opposite order to the faces, so pairing them by position in the
  // lists would send the end at x = 5 to x = -6. Paired by distance, the block runs from x = -6 to
  // x = 7, a length of 13.
  data.GetNewPlanes() = {plane({-6, 0, 0}, {0, 0, 1}), plane({7, 0, 0}, {0, 0, 1})};
  ASSERT_OK(Create(data));
  EXPECT_NEAR(MeasuresOf(Body(0)).volume, 13 * 6 * 4, 1e-6);
  ExpectStored(part);
}

// They are in each other's way one by one.
TEST(ReplaceFaceTogether, PutsOnePlaneInThePlaceOfNeighbours) {
  // Both outlines are 10 wide with eaves at y = 4, and the roof has its ridge at (5, 6). They are
  // extruded by 60 mm, which is 6 in the units of the points.
  const std::wstring roof = L"0 0 10 0 10 4 5 6 0 4 0 0", block = L"0 0 10 0 10 4 0 4 0 0";
  // Splits the flat top at x = 5 with the plane offset by 50 mm, so that the block too has two
  // neighbouring faces to replace.
  const std::wstring split =
      L"Create Split Feature | Split Method = Int 1 | Split Faces = ENTITYVect @5,4,3 | All Faces Index = Bool false | "
      L"Split Tool = Int 1 | Work Plane = UloRef 21.1 |; 22";
  // The volume is 10 * 6 times the height of the plane, as in 60 * 7 = 420. For the roof, the
  // heights lie above the ridge, between eaves and ridge, and below the eaves.
  const struct {
    const std::wstring& profile;
    const wchar_t* height;
    double volume;
  } cases[] = {{roof, L"70 mm", 420}, {roof, L"45 mm", 270}, {roof, L"30 mm", 180}, {block, L"50 mm", 300}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.volume);
    // A reference uses a number one higher than the one that ends the line it points to: the plane
    // ending in 15 is 16.1 in the replacement. Renumbering a line means changing its references
    // too.
    std::vector<std::wstring> lines = {
        L"RQxPolylineReq | Points = DoubleVect " + test.profile + L" |; 10", L"NFxProfileCreateReq |; 11",
        L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"60 mm\" | Operation = Int 1 |; 12",
        L"PlaneOffsetPlaneReq | Origin Plane = String \"XZ Plane\" | Offset = String \"top = " +
            std::wstring(test.height) + L"\" |; 15",
        L"PlaneOffsetPlaneReq | Origin Plane = String \"YZ Plane\" | Offset = String \"50 mm\" |; 20"};
    // The profile is a reference member, so comparing addresses tells which of the two strings the
    // case uses. Copying the string into the case would break this test and the one below.
    if (&test.profile == &block) lines.push_back(split);
    lines.push_back(
        L"Create Replace Face | Replace Face New Face Count = Int 0 | Replace Face New Plane Count = Int 1 | "
        L"Replace Face New Plane_1 = UloRef 16.1 | Replace Face Body = UloRef 13.2 | "
        L"Replace Face Existing Faces = ENTITYVect @7.5,5,3 @2.5,5,3 |; 40");
    // The split top is flat at y = 4, whereas the roof slopes are picked at y = 5. The 17
    // characters replaced are the two picks with the space between them.
    if (&test.profile == &block) lines.back().replace(lines.back().find(L"@7"), 17, L"@7.5,4,3 @2.5,4,3");
    Part part;
    ASSERT_OK(Replay(part, lines));
    ExpectVolumes(part, {test.volume});
    const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
    // Both shapes have seven faces before the replacement, so six means that the two replaced ones
    // have become a single face.
    EXPECT_EQ(body->Present()->Faces().size(), 6u);
    // Dividing by the base area of 60 gives the height of the new top, for example 420 / 60 = 7.
    // The name is taken before the edit to check that the face keeps it when the plane moves to 35
    // mm.
    const zox::EntityName top = FaceAt(body, {5, test.volume / 60, 3}).Name();
    ASSERT_OK(Edit(part, L"top", L"35 mm"));
    ExpectVolumes(part, {210});
    EXPECT_EQ(FaceAt(body, {5, 3.5, 3}).Name(), top);
    ExpectStored(part);
  }
}

TEST_F(ReplaceFace, RoundsTheEdgesAgain) {
  const ZOxBODY block = Block(10, 6, 4);
  // Rounds the top edge at y = -3 with radius 0.5. This block is centred on the origin, so its top
  // is at z = 2.
  const zox::Blend rim{77, 0.5, FaceAt(block, {0, 0, 2}).Name(), FaceAt(block, {0, -3, 0}).Name(), {0, -3, 2}};
  zox::TopologyPtr rounded;
  ASSERT_OK(zox::BlendAgain(1, *block.Topology(), {&rim, 1}, rounded));
  ASSERT_OK(part->ProcessChangeRequest(new RQxBaseCreateRequest(zox::make_body(rounded), part->GetPart(), false)));
  // A rounded edge loses a square of side 0.5 less a quarter circle, along a length of 10: 2.5 *
  // (1 - pi / 4), or about 0.54.
  const double cut = 10 * 0.25 * (1 - std::numbers::pi / 4);
  ReplaceFaceData data(part->GetPart());
  // The fixture's bodies come first, so the one just added is the last.
  data.SetBlankBody(part->GetPart()->GetBodies().back());
  EXPECT_NEAR(MeasuresOf(data.GetBlankBody()).volume, 240 - cut, 1e-6);
  data.GetExistingFaces() = {FaceAt(data.GetBlankBody(), {0, 0, 2})};
  data.GetNewPlanes() = {PlaneAt(part, 3)};
  EXPECT_EQ(Create(data).Code(), 0xE04B639E) << "the edge is in the way";
  // This is the only change to the refused data. The top then rises from z = 2 to z = 3, and the
  // same amount is missing from 300 as before from 240, so the rounding has moved up with the
  // edge.
  data.SetAutoBlend(1);
  ASSERT_OK(Create(data));
  EXPECT_NEAR(MeasuresOf(data.GetBlankBody()).volume, 300 - cut, 1e-6);
}

TEST(ReplaceFaceTranscript, GivesTheSamePart) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) {
    HWX_TRY(MakeBodies(document));
    ReplaceFaceData data = TopOfBlock(document);
    // The steps cover a create, a query and an edit in turn. The edit swaps this face for a plane
    // at z = 7, hence the final volume of 60 * 7 = 420.
    data.GetNewFaces() = {FaceAt(document->GetPart()->GetBodies()[1], {20, 0, 3})};
    const SmartPtr<RQxReplaceFaceCreateRequest> create = new RQxReplaceFaceCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    ReplaceFaceData read(document->GetPart());
    read.SetFeature(create->GetFeature());
    HWX_TRY(document->ProcessNoTxnRequest(new RQxReplaceFaceQueryRequest(&read)));
    read.GetNewPlanes() = {PlaneAt(document, 7)};
    read.GetNewFaces().clear();
    return document->ProcessChangeRequest(new RQxReplaceFaceEditRequest(&read));
  });
  EXPECT_NEAR(Volumes(part)[0], 420, 1e-6);
}

TEST_F(ReplaceFace, RefusesWhatIsMissing) {
  ReplaceFaceData data = TopOfBlock(part);
  // The existing face stays set, so the missing body is what the request meets.
  data.SetBlankBody(nullptr);
  EXPECT_EQ(Create(data).Line(), 283);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxReplaceFaceCreateRequest).Code(), 0xE04B639E);
  // The data has no feature, and an edit reports this with a code of its own, different from the
  // one for a refused create.
  EXPECT_EQ(part->ProcessChangeRequest(new RQxReplaceFaceEditRequest(&data)).Code(), 0xE04B63A0);
  EXPECT_OK(part->ProcessNoTxnRequest(new RQxReplaceFaceQueryRequest));  // as a replayed line makes it
}

TEST(ReplaceFaceLeaning, LowersTheRimOfADraftedShell) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10", L"NFxProfileCreateReq |; 11",
       L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"40 mm\" | Operation = Int 1 |; 12",
       L"YLxGetVectorReq | Origin Axis = String \"Z Axis\" |; 14",
       L"Create Taper Edge | Face Set = ENTITYVect @10,3,2 @5,6,2 @0,3,2 @5,0,2 | Draft Angle = String \"2 deg\" | "
       L"Draft Vector = UloRef 15.1 | Origin FixedPlaneId = String \"XY Plane\" | Draft Reblend = Bool true |; 15",
       L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 20",
       L"RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 0.5 |; 21", L"NFxProfileCreateReq |; 22",
       L"Create Extrusion | Profile = UloRef 23.1 | Distance = String \"45 mm\" | Operation = Int 2 | Bodies = "
       L"UloRefVect 13.2 |; 23",
       L"Create Shell | Thickness = String \"2 mm\" | Type = Int 0 | Blank bodies = UloRefVect 13.2 | RemovedFaces = "
       L"ENTITYVect @5,5,4 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 35"}));
  // Measured before the rim is lowered, because the test compares the volume removed and not the
  // whole of the drafted shell.
  const double before = Volumes(part).front();
  const SmartPtr<FixedPlaneReq> plane = new FixedPlaneReq(part->GetPart(), {0, 0, 3.5}, {1, 0, 0}, {0, 1, 0});
  ASSERT_OK(part->ProcessChangeRequest(plane));
  ReplaceFaceData data(part->GetPart());
  data.SetBlankBody(part->GetPart()->GetBodies().front());
  // At z = 4 the outer side leans in to y = 4 * tan(2 deg), about 0.14, and the rim is about 0.2
  // wide, so y = 0.2 falls on it.
  data.GetExistingFaces() = {FaceAt(data.GetBlankBody(), {5, 0.2, 4})};
  data.GetNewPlanes() = {plane->GetPlane()};
  ASSERT_OK(part->ProcessChangeRequest(new RQxReplaceFaceCreateRequest(&data)));

  // The wall between the heights; the tube round the bore stays.
  const double lean = std::tan(std::numbers::pi / 90), wall = 0.2 / std::cos(std::numbers::pi / 90);
  // The section of the wall changes linearly with height, so its area at z = 3.75, halfway between
  // 3.5 and 4, times the height of 0.5 gives the exact volume.
  const double middle = 3.75 * lean;
  // This is the outer outline at that height. Multiplying it by the wall width counts the corners
  // twice, so four squares are taken off below.
  const double length = 2 * (10 - 2 * middle) + 2 * (6 - 2 * middle);
  EXPECT_NEAR(before - Volumes(part).front(), 0.5 * (length * wall - 4 * wall * wall), 1e-5);
}

TEST_F(ReplaceFace, TakesFacesOfSeveralBodies) {
  ExpectReplays(part, [](KVxPartDoc* document) {
    const UloRef<QNxPart> model = document->GetPart();
    ReplaceFaceData data = TopOfBlock(document);
    // The two sheets meet at z = 5 over x = 0 and fall to z = 4 at x = -6 and x = 6. They reach
    // past the block on all sides, and at its ends, x = -5 and x = 5, they are at z = 4 + 1/6.
    const std::vector<std::vector<WrgPoint3d>> sheets = {{{-6, -4, 4}, {0, -4, 5}, {0, 4, 5}, {-6, 4, 4}},
                                                         {{0, -4, 5}, {6, -4, 4}, {6, 4, 4}, {0, 4, 5}}};
    for (const std::vector<WrgPoint3d>& sheet : sheets) {
      HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(model, sheet)));
      // The face has to be taken before the next sheet is made, as the new sheet is found by being
      // the last body.
      data.GetNewFaces().push_back(zox::get_all_faces(model->GetBodies().back()->GetModelerBody()).front());
    }
    return document->ProcessChangeRequest(new RQxReplaceFaceCreateRequest(&data));
  });
  // Between 1 in the middle and 1/6 at both ends
  EXPECT_NEAR(MeasuresOf(Body(0)).volume, 240 + 60 * (1 + 1. / 6) / 2, 1e-6);
  ExpectStored(part);
}

// Of earlier releases, with as many inputs as they had.
TEST_F(ReplaceFace, KnowsOldLinesAndFeatures) {
  // These lines carry no count of new planes and no blend setting, and must still replay to the
  // same result.
  const std::wstring body =
                         L" | Replace Face Body = UloRef 11.3 | Replace Face Existing Faces = ENTITYVect @0,0,4 |; 20",
                     face =
                         L"Create Replace Face | Replace Face New Face Count = Int 1 | "
                         L"Replace Face New Face Owning Body_1 = UloRef ";
  const std::vector<std::wstring> blocks = {
      LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 10 6 4 | Position = Point3 0,0,2 |; 10)",
      LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 2 2 3 | Position = Point3 20,0,1.5 |; 11)"};
  Part old;
  std::vector<std::wstring> lines = blocks;
  lines.push_back(face + L"12.3 | Replace Face New Face_1 = ENTITY @20,0,3" + body);
  ASSERT_OK(Replay(old, lines));
  ExpectVolumes(old, {180, 12});
  // The XZ plane cuts the second block through its middle at y = 0, right through the point (20,
  // 0, 3) where the new face is picked.
  const std::wstring split =
      L"Create Split Feature | Split Method = Int 3 | Split Tool = Int 1 | Origin Work Plane = String \"XZ Plane\" | "
      L"Split Blank Body = UloRef 12.3 |; 12";
  // The first list names a body that none of its lines makes. The second splits the body before
  // its face is asked for.
  ExpectRefused(blocks, {{face + L"99.1 | Replace Face New Face_1 = ENTITY @20,0,3" + body, 0xE04B639E},
                         {{split, face + L"12.3 | Replace Face New Face_1 = ENTITY @20,0,3" + body}, 0xE04B639E}});

  ReplaceFaceData data(old->GetPart());
  data.SetFeature(old->GetPart()->GetAllFeatures().back());
  {
    UloTransaction transaction(L"Age");
    // Clears the input to imitate a feature that was stored without it. Reading then gives 0, and
    // an edit that asks for 1 succeeds but leaves the input empty.
    data.GetFeature()->SetState(QNxReplaceFaceState::kAutoBlend, nullptr);
    transaction.Commit();
  }
  ASSERT_OK(old->ProcessNoTxnRequest(new RQxReplaceFaceQueryRequest(&data)));
  EXPECT_EQ(data.GetAutoBlend(), 0);
  data.SetAutoBlend(1);
  ASSERT_OK(old->ProcessChangeRequest(new RQxReplaceFaceEditRequest(&data)));
  EXPECT_FALSE(data.GetFeature()->GetStates()[QNxReplaceFaceState::kAutoBlend]);
  // Resets the part, the body and the faces but keeps the feature.
  data.Initialize();
  EXPECT_FALSE(data.GetPart() || data.GetBlankBody());
  EXPECT_TRUE(data.GetFeature() && data.GetExistingFaces().empty());
}

namespace {
// Random steps that create and edit replacements on whatever the part holds at the time. Both end
// in Choose, which settles the new surface, and pass the request to Do.
struct RandomReplaceFace : RandomSteps {
  using RandomSteps::RandomSteps;

  void ReplaceFace() {
    ReplaceFaceData data(part_->GetPart());
    data.SetBlankBody(AnyBody());
    // When no face is found the list stays empty and the request is still made, so incomplete
    // input is tried as well.
    if (const ZOxFACE face = AnyFace(data.GetBlankBody())) data.GetExistingFaces() = {face};
    Choose(data);
    Do(new RQxReplaceFaceCreateRequest(&data));
  }

  void EditReplacedFace() {
    ReplaceFaceData data(part_->GetPart());
    data.SetFeature(AnyFeature(QNxReplaceFace::g_guid));
    // Without a feature there is nothing to read, yet the edit below still runs. The result of the
    // query is dropped on purpose, and Choose then overwrites only the new surfaces, so the body
    // and the existing faces remain as read.
    if (data.GetFeature()) (void)part_->ProcessQueryRequest(new RQxReplaceFaceQueryRequest(&data));
    Choose(data);
    Do(new RQxReplaceFaceEditRequest(&data));
  }

 private:
  void Choose(ReplaceFaceData& data) {
    data.GetNewFaces().clear();
    data.GetNewPlanes().clear();
    // A plane is used when the draw gives 0 and also when no face can be found, so the data ends
    // up with exactly one new surface.
    if (const ZOxFACE face = Below(2) ? AnyFace(AnyBody()) : ZOxFACE()) {
      data.GetNewFaces() = {face};
    } else {
      data.GetNewPlanes() = {NewPlane()};
    }
  }
};
const RandomStep kRandom[] = {{"replace face", 2, &RandomReplaceFace::ReplaceFace},
                              {"edit replaced face", 1, &RandomReplaceFace::EditReplacedFace}};
}  // namespace

// Bosses of two heights become equal.
TEST(ReplaceFaces, ThatStandApart) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 10 4 2 | Position = Point3 0,0,0 |; 10",
       L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 2 2 3 | Position = Point3 -3,0,1 |; 20",
       L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 2 2 4 | Position = Point3 3,0,1 |; 30",
       L"Create Combine | Blank Body = UloRef 11.3 | Tool Bodies = UloRefVect 21.3 31.3 | Operation = Int 3 | "
       L"Keep Tool Bodies = Bool false |; 40",
       L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"20 mm\" |; 50",
       L"Create Replace Face | Replace Face New Face Count = Int 0 | Replace Face New Plane Count = Int 1 | "
       L"Replace Face New Plane_1 = UloRef 51.1 | Replace Face Body = UloRef 11.3 | "
       L"Replace Face Existing Faces = ENTITYVect @-3,0,2.5 @3,0,3 |; 60"}));
  // The base of 10 x 4 x 2 has its top at z = 1 and a volume of 80. The bosses, which reached z =
  // 2.5 and z = 3, both end at z = 2 and add 2 * 2 * 1 each, which makes 88.
  ExpectVolumes(part, {88});
}

// The round ends of a slot have no sharp form, so they move as they are.
TEST(PushedFaces, TakeASlotElsewhere) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10", L"NFxProfileCreateReq |; 20",
       L"Create Extrusion | Profile = UloRef 21.1 | Distance = String \"20 mm\" | Operation = Int 1 |; 30",
       L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 40",
       L"RQxPolylineReq | Points = DoubleVect 3 2 5 2 |; 50", L"RQxPolylineReq | Points = DoubleVect 5 4 3 4 |; 60",
       L"RQxArcByCtrReq | Center = DoubleVect 5 3 | Start = DoubleVect 5 2 | End = DoubleVect 5 4 |; 70",
       L"RQxArcByCtrReq | Center = DoubleVect 3 3 | Start = DoubleVect 3 4 | End = DoubleVect 3 2 |; 80",
       L"NFxProfileCreateReq |; 90",
       L"Create Extrusion | Profile = UloRef 91.1 | Distance = String \"10 mm\" | Operation = Int 2 | Bodies = "
       L"UloRefVect 31.2 |; 100",
       L"Create Push Face | Faces = ENTITYVect @4,2,0.5 @4,4,0.5 @6,3,0.5 @2,3,0.5 | Move Type = Int 1 | Way = Int "
       L"0 | FreeDragOffset = StringVect \"10 mm\" \"5 mm\" \"0 mm\" |; 110"}));
  // The slot is 1 deep, with a 2 x 2 middle and two half circles of radius 1, so it removes 4 +
  // pi. Moving it within the slab must not change that.
  ExpectVolumes(part, {120 - 4 - std::numbers::pi});
  // The offset of 10 mm and 5 mm takes the round end from (6, 3) to (7, 3.5). The volume alone
  // would not show that the slot has moved.
  EXPECT_TRUE(FaceAt(part->GetPart()->GetBodies().front(), {7, 3.5, 0.5}));
}

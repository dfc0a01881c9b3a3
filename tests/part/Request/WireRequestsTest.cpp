/*
 * Turns sketch curves, space curves and body edges into paths and profiles, places work planes,
 * and measures what the part then holds. Expected lengths and volumes are worked out by hand in
 * centimetres, so a text of 20 mm counts as 2. Many tests start from the same block, and some
 * change its height or its profile afterwards to see that whatever depends on it follows. Input
 * that makes no path or profile is checked by its result code.
 */
#include "yl/feature/WireRequests.h"

#include <numbers>

#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "yl/feature/ExtrudeRequest.h"
#include "yl/feature/RollUtil.h"
#include "yl/feature/Sketch3dRequests.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "zo/entities/Entities.h"

namespace {
constexpr double kPi = std::numbers::pi;
using Lines = std::vector<std::wstring>;

// A block of 4 × 4 × 2 with a corner in the origin.
const Lines kBlock = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 20 mm" | Operation = Int 1 |; 12)",
};
HWxResult ReplayAfterBlock(KVxPartDoc* document, const Lines& more) {
  Lines lines = kBlock;
  lines.insert(lines.end(), more.begin(), more.end());
  return Replay(document, lines);
}
UloRef<QNxFeature> LastFeature(KVxPartDoc* document) { return document->GetPart()->GetAllFeatures().back(); }

// Of the wires as the last feature of the part finds them, their number and whole length.
void ExpectWires(KVxPartDoc* document, const UloRef<QNxWireDriver>& driver, size_t count, double expected) {
  QNxFeatureStep step(LastFeature(document), nullptr);
  std::vector<zox::TopologyPtr> wires;
  // GetShapes adds to one list, so count is compared with the number of shapes found and not with
  // the number of QNxWire objects.
  for (const UloRef<QNxWire>& wire : driver->GetWires()) EXPECT_OK(wire->GetShapes(step, wires));
  double length = 0;
  for (const zox::TopologyPtr& wire : wires) {
    for (const ZOxEDGE& edge : zox::get_all_edges(zox::make_body(wire))) length += zox::edge_length(edge);
  }
  EXPECT_EQ(wires.size(), count);
  // The tolerance leaves room for sketch points given with five digits: a line from the origin to
  // 0.70711, 0.70711 is 1.0000045 long instead of 1.
  EXPECT_NEAR(length, expected, 1e-5);
}

// Goes through the nodes in the order of the fragment and keeps the last one that converts to a
// driver. The result is null if there is none.
UloRef<QNxWireDriver> LastDriver(KVxPartDoc* document) {
  UloRef<QNxWireDriver> last;
  for (const UloRef<QNxNode>& node : document->GetPart()->GetFragment()->GetNodes()) {
    if (const UloRef<QNxWireDriver> driver(node); driver) last = driver;
  }
  return last;
}
}  // namespace

TEST(WireRequests, MakePathsAndProfilesOfSketches) {
  const std::wstring sketch = LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
                     sketch3d = L"RQxNewSketch3dReq |; 20",
                     lines = LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 0,0,0 3,0,0 3,0,4 |; 21)",
                     arc = LR"(RQxCurve3dReq | Shape = String "Arc" | Points = Point3Vect 3,0,4 5,0,6 7,0,4 |; 23)";
  // The first case draws the middle segment first, yet 4 + 3 + 4 must join to one path of 11. The
  // second names 22.3 before 22.2, two segments that meet, and gets 4 + 3 = 7.
  const struct {
    const char* name;
    // The arc about 4,2 is a quarter circle of radius 2, so it is π long, and the point beside it
    // adds nothing: 4 + π. The arc of 45° with radius 1 is π / 4 long, and the two lines to its
    // ends add 2.
    Lines lines;
    // Curves that don't meet make wires of their own: two parallel lines give 2, and so do the
    // line and the circle for the rib. The spline in the closed profile in space touches nothing
    // and is left out, so 1 remains.
    size_t wires;
    // In space the lines are 3 and 4 long and the arc is half a circle of radius 2, which gives 7
    // + 2π. A line of 5 closes the triangle to 12. A turn of the helix unrolls to the long side of
    // a right triangle with sides 4π, from radius 2, and 1, the pitch; there are two turns.
    double length;
  } cases[] = {
      {"drawn from the middle",
       {sketch, L"RQxPolylineReq | Points = DoubleVect 4 0 4 3 |; 21",
        L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 |; 22", L"RQxPolylineReq | Points = DoubleVect 0 3 4 3 |; 23",
        L"RQx2dPathCreateReq |; 30"},
       1,
       11},
      {"some of the curves",
       {sketch, L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 3 0 3 |; 21",
        L"RQx2dPathCreateReq | Curves = UloRefVect 22.3 22.2 |; 30"},
       1,
       7},
      {"circle",
       {sketch, L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 1 |; 21", L"RQx2dPathCreateReq |; 30"},
       1,
       2 * kPi},
      {"line, arc and a point beside them",
       {sketch, L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 |; 21", L"RQxPointReq | Position = DoubleVect 1 1 |; 22",
        L"RQxArcByCtrReq | Center = DoubleVect 4 2 | Start = DoubleVect 4 0 | End = DoubleVect 6 2 |; 23",
        L"RQx2dPathCreateReq |; 30"},
       1,
       4 + kPi},
      {"lines to the ends of an arc, given with a few digits",
       {sketch,
        L"RQxArcByCtrReq | Center = DoubleVect 0 0 | Start = DoubleVect 1 0 | End = DoubleVect 0.70711 0.70711 |; 21",
        L"RQxPolylineReq | Points = DoubleVect 0.70711 0.70711 0 0 1 0 |; 22", L"NFxProfileCreateReq |; 30"},
       1,
       2 + kPi / 4},
      {"open profile",
       {sketch, L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 |; 21",
        L"RQxPolylineReq | Points = DoubleVect 0 1 4 1 |; 22", L"RQxProfileFromPathCreateReq |; 30"},
       2,
       8},
      {"for a rib",
       {sketch, L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 |; 21",
        L"RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 1 |; 22",
        LR"(RQxOpenProfileFromPathCreateReq | Depth = String "2 mm" |; 30)"},
       2,
       4 + 2 * kPi},
      {"in space", {sketch3d, lines, arc, L"RQx3dPathCreateReq |; 30"}, 1, 7 + 2 * kPi},
      {"open profile in space", {sketch3d, lines, L"RQxProfileFrom3dPathCreateReq |; 30"}, 1, 7},
      {"closed profile in space",
       {sketch3d, lines, LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 3,0,4 0,0,0 |; 23)",
        LR"(RQxCurve3dReq | Shape = String "Spline" | Points = Point3Vect 0,0,9 1,1,8 |; 24)",
        L"RQxProfile3dCreateReq |; 30"},
       1,
       12},
      {"helix",
       {sketch3d,
        LR"(RQxCurve3dReq | Shape = String "Helix" | Points = Point3Vect 2,0,0 0,0,0 0,0,1 | Pitch = Double 1 | )"
        LR"(Turns = Double 2 |; 21)",
        L"RQx3dPathCreateReq |; 30"},
       1,
       2 * std::hypot(4 * kPi, 1)},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // A new part for each case keeps ids such as 22.3 valid and LastDriver free of what earlier
    // cases made.
    Part part;
    ASSERT_OK(ReplayAfterBlock(part, test.lines));
    ExpectWires(part, LastDriver(part), test.wires, test.length);
    ExpectStored(part);
  }
}

TEST(WireRequests, RefuseWhatIsNoPathOrProfile) {
  const std::wstring sketch = LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
                     one = L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 |; 21",
                     other = L"RQxPolylineReq | Points = DoubleVect 0 1 4 1 |; 22",
                     sketch3d = L"RQxNewSketch3dReq |; 20";
  const struct {
    // The first six are a path from an empty sketch, a path from two lines that don't meet, a path
    // that names a curve 99.1 nobody made, a profile of an open line, and a path and a curve
    // without a 3D sketch.
    Lines lines;
    // The other five are an arc that starts 4 from its centre but ends about 6.3 from it, a line
    // with a single point, an arc through three points in a row, a helix of pitch 0 and an unknown
    // shape.
    uint32_t code;
  } cases[] = {
      {{sketch, L"RQx2dPathCreateReq |; 30"}, 0xE04BF281},
      {{sketch, one, other, L"RQx2dPathCreateReq |; 30"}, 0xE00D0124},
      {{sketch, one, L"RQx2dPathCreateReq | Curves = UloRefVect 22.1 99.1 |; 30"}, 0xE04BF281},
      {{sketch, one, L"NFxProfileCreateReq |; 30"}, 0xE04BF273},
      {{L"RQx3dPathCreateReq |; 30"}, 0xE04BF271},
      {{LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 0,0,0 1,0,0 |; 30)"}, 0xE04BF271},
      {{sketch, L"RQxArcByCtrReq | Center = DoubleVect 0 0 | Start = DoubleVect 4 0 | End = DoubleVect 6 2 |; 30"},
       0xE04BF27C},
      {{sketch3d, LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 0,0,0 |; 30)"}, 0xE04BF272},
      {{sketch3d, LR"(RQxCurve3dReq | Shape = String "Arc" | Points = Point3Vect 0,0,0 1,0,0 2,0,0 |; 30)"},
       0xE04BF272},
      {{sketch3d,
        LR"(RQxCurve3dReq | Shape = String "Helix" | Points = Point3Vect 2,0,0 0,0,0 0,0,1 | Pitch = Double 0 | Turns = Double 2 |; 30)"},
       0xE04BF272},
      {{sketch3d, LR"(RQxCurve3dReq | Shape = String "Cloud" | Points = Point3Vect 0,0,0 1,0,0 |; 30)"}, 0xE04BF040},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.lines.back()));
    Part part;
    const HWxResult result = ReplayAfterBlock(part, test.lines);
    EXPECT_EQ(result.Code(), test.code) << std::hex << result.Code();
  }
}

TEST(WireRequests, FollowTheEdgesOfBodies) {
  Part part;
  // The second block stands apart and comes last, so ExpectWires looks for the wires from a later
  // feature than the one that made the edges.
  ASSERT_OK(ReplayAfterBlock(part, {L"RQxBaseCreateRequest | New Result Body = Bool true | Shape = String \"Block\" | "
                                    L"Size = DoubleVect 1 1 1 | Position = Point3 9,9,9 |; 20"}));
  const UloRef<QNxBody> body = part->GetPart()->GetBodies()[0];
  // The edges form a chain from 0,0,2 over 4,0,2 and 4,4,2 down to 4,4,0, but are handed over out
  // of sequence, with the upright one second.
  const auto edges = [&](KVxPartDoc* document) {
    return document->ProcessChangeRequest(new RQxFaceEdgesProfileRequest(
        {}, {EdgeAt(body, {2, 0, 2}), EdgeAt(body, {4, 4, 1}), EdgeAt(body, {4, 2, 2})}));
  };
  const auto loop = [&](KVxPartDoc* document) {
    return document->ProcessChangeRequest(
        new RQxFaceLoopProfileRequest(zox::get_all_loops(FaceAt(body, {2, 4, 1})).front()));
  };
  ExpectUndone(part, edges);
  EXPECT_OK(edges(part));
  const UloRef<QNxProfile3d> ofEdges(LastDriver(part));
  // Two top edges and an upright one give 4 + 4 + 2 = 10. The loop around the face at y = 4 gives
  // 2 × (4 + 2) = 12.
  ExpectWires(part, ofEdges, 1, 10);
  EXPECT_EQ(ofEdges->GetMatchedEdges().size(), 3u);
  EXPECT_OK(loop(part));
  const UloRef<QNxProfile3d> ofLoop(LastDriver(part));
  ExpectWires(part, ofLoop, 1, 12);
  EXPECT_TRUE(ofLoop->GetMatchedLoop());

  ExtrudeData data(part->GetPart());
  // Fills data with what the extrusion has now, so that the edit below changes the distance and
  // nothing else.
  EXPECT_OK(part->ProcessNoTxnRequest(new KVxExtrudeReadDataRequest(part->GetPart()->GetAllFeatures()[0], &data)));
  data.SetDistance(L"50 mm");
  EXPECT_OK(part->ProcessChangeRequest(new KVxExtrudeEditRequest(&data)));
  // With a height of 5 the edges give 4 + 4 + 5 = 13 and the loop 2 × (4 + 5) = 18.
  ExpectWires(part, ofEdges, 1, 13);
  ExpectWires(part, ofLoop, 1, 18);
}

TEST(WorkFeatureRequests, AreWhereTheirInputsPutThem) {
  const struct {
    Lines lines;
    // Given as origin, X axis and Y axis. The XZ plane moved by 3 cm has its X axis reversed, so
    // that its normal, -X × Z, points along +Y, the way it was moved. With three points the first
    // is the origin, the second gives the X axis, and the third tells to which side the Y axis
    // goes: 3,5,1 lies towards +X.
    WrgPlane plane;
  } cases[] = {
      {{L"FixedPlaneReq | Origin = Point3 1,2,3 | X Axis = Point3 0,1,0 | Y Axis = Point3 0,0,1 |; 30"},
       {{1, 2, 3}, WrgVector3d::kYAxis, WrgVector3d::kZAxis}},
      {{LR"(PlaneOffsetPlaneReq | Origin Plane = String "XZ Plane" | Offset = String "far = 3 cm" |; 30)"},
       {{0, 3, 0}, -WrgVector3d::kXAxis, WrgVector3d::kZAxis}},
      {{LR"(AnglePlaneReq | Origin Axis = String "X Axis" | Origin Plane = String "XY Plane" | Angle = String "90 deg" |; 30)"},
       {{0, 0, 0}, WrgVector3d::kXAxis, WrgVector3d::kZAxis}},
      {{L"FixedPointReq | Position = Point3 0,0,1 |; 20", L"FixedPointReq | Position = Point3 0,2,1 |; 21",
        L"FixedPointReq | Position = Point3 3,5,1 |; 22", L"PointsPlaneReq | Points = UloRefVect 21.1 22.1 23.1 |; 30"},
       {{0, 0, 1}, WrgVector3d::kYAxis, WrgVector3d::kXAxis}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.lines.back()));
    Part part;
    ASSERT_OK(Replay(part, test.lines));
    UloRef<QNxPlane> made;
    for (const UloRef<QNxNode>& node : part->GetPart()->GetFragment()->GetNodes()) {
      // Other nodes convert to null, and planes flagged kBase are passed over, which leaves the
      // plane that the lines made.
      if (const UloRef<QNxPlane> plane(node); plane && !plane->IsGeomFlagOn(QNxGeometry::kBase)) made = plane;
    }
    WrgPoint3d origin, expected;
    WrgVector3d x, y, expectedX, expectedY;
    // Origin and axes are compared one by one, since a plane in the right place could still be
    // turned in itself or face the other way.
    made->GetPlane().getCoordSystem(origin, x, y);
    test.plane.getCoordSystem(expected, expectedX, expectedY);
    EXPECT_EQ(origin, expected);
    EXPECT_EQ(x, expectedX);
    EXPECT_EQ(y, expectedY);
    ExpectStored(part);
  }
}

// The boss stands on the face, wherever that goes, after a single update.
TEST(WorkFeatureRequests, CarryASketchOnAFaceThatMoves) {
  Part part;
  ASSERT_OK(Replay(part, kBlock));
  const auto build = [&](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> model = document->GetPart();
    const UloRef<QNxBody> body = model->GetBodies()[0];
    // With an offset of 0 the plane lies in the top face at z = 2. The request is held in a
    // SmartPtr because its plane is asked for after it has run; the same goes for the sketch
    // request.
    SmartPtr<PlanarFacePlaneReq> plane = new PlanarFacePlaneReq(model, body, FaceAt(body, {2, 2, 2}), L"0 mm");
    HWX_TRY(document->ProcessChangeRequest(plane));
    SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(model, plane->GetPlane());
    HWX_TRY(document->ProcessChangeRequest(sketch));
    // The centre 2,2 and the point 2,3 make a radius of 1, so a boss of 1 cm adds π to the volume.
    HWX_TRY(document->ProcessChangeRequest(
        new RQxCircByCtrReq(sketch->GetSketch(), nullptr, WrgPoint2d{2, 2}, WrgPoint2d{2, 3})));
    ExtrudeData boss(model);
    boss.SetProfileReq(new NFxProfileCreateReq);
    boss.GetProfileReq()->SetSketch(sketch->GetSketch());
    boss.SetDistance(L"1 cm");
    boss.SetOperation(QNxOperationEnum::E_Join);
    boss.SetBlankBodies({body});
    return document->ProcessChangeRequest(new RQxExtrudeCreateRequest(&boss));
  };
  ExpectReplays(part, build);
  ExpectVolumes(part, {32 + kPi});
  const UloRef<QNxFeature> boss = part->GetPart()->GetAllFeatures().back();
  std::vector<UloRef<QNxSketch>> sketches;
  boss->GetSketches(sketches);
  ASSERT_EQ(sketches.size(), 1u);
  EXPECT_LT(sketches.front()->GetChronoId(), boss->GetChronoId()) << "it is computed first";

  ExtrudeData block(part->GetPart());
  EXPECT_OK(part->ProcessNoTxnRequest(new KVxExtrudeReadDataRequest(part->GetPart()->GetAllFeatures()[0], &block)));
  block.SetDistance(L"3 cm");
  EXPECT_OK(part->ProcessChangeRequest(new KVxExtrudeEditRequest(&block)));
  // The block is now 4 × 4 × 3 = 48. A boss left behind at z = 2 would lie inside it and add
  // nothing, so the π shows that it moved up with the face.
  ExpectVolumes(part, {48 + kPi});
}

// Also when nothing computes the face anew.
TEST(WorkFeatureRequests, FollowABodyThatIsEditedDirectly) {
  Part part;
  ASSERT_OK(Replay(part, {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 2 2 2 |; 10)"}));
  const UloRef<QNxBody> body = part->GetPart()->GetBodies()[0];
  // The block is centred on the origin, so its top face is at z = 1 and 5 mm more gives 1.5.
  SmartPtr<PlanarFacePlaneReq> plane = new PlanarFacePlaneReq(part->GetPart(), body, FaceAt(body, {0, 0, 1}), L"5 mm");
  ASSERT_OK(part->ProcessChangeRequest(plane));
  EXPECT_EQ(plane->GetPlane()->GetPlane().pointOnPlane(), WrgPoint3d(0, 0, 1.5));
  ZOxBODY moved;
  // Swaps the body for a copy moved up by 3, without a change request. The face is then at z = 4,
  // and the plane has to be at 4.5 after the update.
  ASSERT_OK(zox::copy_body(body->GetModelerBody(), moved, ZOxScratchPartition::GetScratchPartition()));
  ASSERT_OK(zox::translate_body(moved, {0, 0, 3}));
  body->SetModelerBody(moved);
  EXPECT_OK(part->GetPart()->UpdateComponent(false, nullptr));
  EXPECT_EQ(plane->GetPlane()->GetPlane().pointOnPlane(), WrgPoint3d(0, 0, 4.5));
}

TEST(WireRequests, EndWithTheirLastFeature) {
  Part part;
  ASSERT_OK(Replay(part, kBlock));
  const UloRef<QNxFeature> extrusion = LastFeature(part);
  const UloRef<QNxProfile> profile(LastDriver(part));
  const UloRef<QNxPlanarSketch> sketch = profile->GetPlanarSketch();
  // Deleting the extrusion takes its profile along, and the reference to the profile turns false.
  // The sketch remains and is no longer consumed.
  QNxFeatureUtil::DeleteNodes(QNxNodeSet{extrusion}, false, nullptr, nullptr, nullptr);
  EXPECT_FALSE(profile);
  EXPECT_TRUE(sketch && !sketch->IsConsumed());
}

// A sketch that two features share goes before the first of them, though it was drawn after that.
TEST(WireRequests, ASharedSketchServesAnEarlierFeature) {
  Part part;
  ASSERT_OK(ReplayAfterBlock(
      part, {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
             L"RQxCircByCtrReq | Center = DoubleVect 9 9 | Radius = Double 1 |; 21", L"NFxProfileCreateReq |; 22",
             LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "3 cm" | Operation = Int 1 |; 23)"}));
  const UloRef<QNxProfile> profile(LastDriver(part));
  const UloRef<QNxPlanarSketch> sketch = profile->GetPlanarSketch();
  ExtrudeData data(part->GetPart());
  EXPECT_OK(part->ProcessNoTxnRequest(new KVxExtrudeReadDataRequest(part->GetPart()->GetAllFeatures()[0], &data)));
  // The first extrusion gets the circle's sketch in place of its own and keeps its height of 2.
  // With a base of π the volumes are 2π and 3π, still as two bodies although they stand in the
  // same place.
  data.SetProfileReq(new NFxProfileCreateReq);
  data.GetProfileReq()->SetSketch(sketch);
  EXPECT_OK(part->ProcessChangeRequest(new KVxExtrudeEditRequest(&data)));
  ExpectVolumes(part, {2 * kPi, 3 * kPi});
  const std::string tree = ShownTree(part);
  EXPECT_NE(tree.find("Sketch2\n  Extrusion1"), std::string::npos) << tree;

  const UloRef<QNxArc2> circle(profile->GetLoops()[0]->GetCurves()[0]);
  // A diameter of 4 cm makes the base 4π, so this one dimension changes both bodies, to 2 × 4π and
  // 3 × 4π.
  EXPECT_OK(part->ProcessChangeRequest(new RQxDiameterDimensionReq(sketch, circle, {}, false, L"4 cm")));
  ExpectVolumes(part, {8 * kPi, 12 * kPi});
  ExpectStored(part);
}

// A sketch below the end of the part waits for a feature of its own.
TEST(WireRequests, AreDrawnAboveTheEndOfThePart) {
  Part part;
  ASSERT_OK(ReplayAfterBlock(part, {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
                                    L"RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 1 |; 21"}));
  // Moves the end of the part up to the extrusion, so that the circle drawn after it lies below
  // the end.
  ASSERT_OK(RollUtil::RepositionStopNode(part->GetPart(), LastFeature(part)));
  ASSERT_OK(Replay(
      part, {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
             L"RQxPolylineReq | Points = DoubleVect 1 1 3 1 3 3 1 3 1 1 |; 31", L"NFxProfileCreateReq |; 32",
             LR"(Create Extrusion | Profile = UloRef 33.1 | Distance = String "5 cm" | Operation = Int 1 |; 33)"}));
  // The square of 2 by 2 extruded by 5 gives 20. The circle would have given 5π, so the profile
  // line, which names no sketch, took the new one.
  ExpectVolumes(part, {32, 20});
}

TEST(IncludedWires, AreDrawnByALine) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) {
    HWX_TRY(ReplayAfterBlock(document, {L"RQxNewSketch3dReq |; 20"}));
    return Replay(document, {L"RQxIncludeWireBodiesReq | Sketch = UloRef 21.1 | Edges = ENTITYVect @2,0,0 @4,2,0 | "
                             L"Fixed = Bool true |; 21"});
  });
}

/*
 * Builds ribs in an open tray and checks their volumes, previews, edits, refusals and what they
 * leave behind. The plain tests replay the lines of kTray and add a profile and a rib as text; the
 * RibDialog tests fill a RibData as a dialog would and hand it to the create, read, edit and
 * preview requests. Nearly every number follows from the tray: it is 9 by 7 inside, its floor is
 * at 0.5 and the line at 4, so a rib that reaches the floor is 3.5 high. RandomRib puts the same
 * requests into random sequences.
 */
#include <cmath>
#include <numbers>

#include "Request/Delete/DeleteRequest.h"
#include "Request/Rib/RibPreviewRequest.h"
#include "Request/Rib/RibRequest.h"
#include "Request/Shell/ShellRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/feature/QNxImprintAttribute.h"
#include "qn/feature/QNxRibPreviewPacket.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/UloTemplateMgr.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/SketchRequests.h"
#include "yl/select/NFxSketchSelection.h"

using namespace QNxRibState;

namespace {
using Lines = std::vector<std::wstring>;

// A tray of 10 by 8 by 5 with walls of 0.5, and a line 2 long in its middle, 4 high.
const Lines kTray = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 8 0 8 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 50 mm" | Operation = Int 1 |; 12)",
    LR"(Create Shell | Thickness = String "wall = 5 mm" | Type = Int 0 | Blank bodies = UloRefVect 13.2 | RemovedFaces = ENTITYVect @5,4,5 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 13)",
    LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "height - 10 mm" |; 20)",
    LR"(RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21)",
    LR"(RQxPolylineReq | Points = DoubleVect 4 4 6 4 |; 22)",
};
// The outer block of 10 * 8 * 5 = 400 less the hollow, which is 4.5 deep because the top is open
// and the floor stays: 116.5.
constexpr double kTrayVolume = 400 - 9 * 7 * 4.5;

// Ends in 30, so the profile it makes is 31.1, the name that Rib uses. This depth can differ from
// the thickness on the rib's own line.
std::wstring Profile(const std::wstring& depth, int extent, bool extend = true, bool reverse = false) {
  return L"RQxOpenProfileFromPathCreateReq | Depth = String \"" + depth + L"\" | Extent = Int " +
         std::to_wstring(extent) + L" | Extend = Bool " + (extend ? L"true" : L"false") + L" | Reverse = Bool " +
         (reverse ? L"true" : L"false") + L" |; 30";
}
// 13.2 is the body from the extrusion line of the tray, which ends in 12. Both names hold only
// after the lines of kTray and Profile.
std::wstring Rib(const std::wstring& inputs) {
  return L"Create Rib | Profile = UloRef 31.1 | Solid body = UloRef 13.2 | " + inputs + L" |; 40";
}
// Lets the rib grow until it meets the tray, so the 1 mm of extent has no effect. Direction Type
// must stay the last input and have one digit, because a test cuts off the last character of this
// text to put in another direction.
std::wstring ToFloor(const std::wstring& thickness, bool twoWay = true) {
  return L"Thickness = String \"" + thickness + L"\" | Extent = String \"1 mm\" | Flip = Bool false | TwoWay = Bool " +
         (twoWay ? L"true" : L"false") + L" | Termination Type = Int 1 | Direction Type = Int 1";
}
const std::wstring kToFloor = ToFloor(L"2 mm");

// The order counts: the profile needs the sketch of the tray, and the rib needs the profile.
HWxResult MakeRib(KVxPartDoc* document, const std::wstring& profile, const std::wstring& inputs) {
  Lines lines = kTray;
  lines.push_back(profile);
  lines.push_back(Rib(inputs));
  return Replay(document, lines);
}

// A dialog for a rib in the tray.
struct RibDialog : testing::Test {
  // The comma runs Tray before data is made from the part. This works because part is declared
  // before data and so exists already. sketch and body come after data, so Tray must not touch
  // them.
  RibDialog() : data((Tray(), part->GetPart())) {
    data.TakeUnits(part->GetUnitMgr());
    // The tray has two sketches. The one with three geometries is that of the single line; the
    // outline with its four sides has more.
    for (const auto& node : part->GetPart()->GetFragment()->NodesById()) {
      if (UloRef<QNxPlanarSketch> one(node.second); one && one->GetGeometries().size() == 3) sketch = one;
    }
    body = part->GetPart()->GetBodies().front();
    data.SetPartNode(TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part->GetPart()));
    SetLine();
  }
  void Tray() { EXPECT_OK(Replay(part, kTray)); }
  // Gives data a new profile request with the line as its loop. It is called again before a second
  // rib is made from the same data.
  void SetLine() {
    data.SetProfileReq(new RQxOpenProfileFromPathCreateReq);
    data.GetProfileReq()->SetSketch(sketch);
    std::vector<UloRef<QNxCurve2>> curves;
    for (const auto& geometry : sketch->GetGeometries()) curves.emplace_back(geometry);
    for (const auto& loop : QNxRxUtil::CreateTransientLoopFromSelectedCurves(curves))
      data.GetProfileReq()->AddLoop(loop);
    data.SetThickness(L"2 mm");
  }
  // The request is held until its feature has been read. A failure is noted, but the caller still
  // gets whatever the request holds.
  UloRef<QNxFeature> Create() {
    const SmartPtr<KVxRibCreateRequest> create = new KVxRibCreateRequest(&data);
    EXPECT_OK(part->ProcessChangeRequest(create));
    return create->GetFeature();
  }

  Part part;
  RibData data;
  UloRef<QNxPlanarSketch> sketch;
  UloRef<QNxBody> body;
};
}  // namespace

TEST(Rib, GrowsAsItsInputsSay) {
  // With a taper both sides lean outwards over a height of 3.5. Each adds a triangle of 3.5 * 3.5
  // * lean / 2, so the cross-section grows from 0.2 * 3.5 = 0.7 by 3.5 * 3.5 * lean, about 0.43.
  const double lean = std::tan(2 * std::numbers::pi / 180);
  // Left open at the end: each case appends the digit of its direction. The extent of wall * 2 is
  // 1, so a rib 0.2 thick adds 9 * 0.2 * 1 = 1.8.
  const std::wstring distance =
      LR"(Thickness = String "2 mm" | Extent = String "wall * 2" | Flip = Bool false | TwoWay = Bool true | Termination Type = Int 0 | Direction Type = Int )";
  const struct {
    std::wstring profile, inputs;
    // The length is 9 where the line is extended to the walls and 2 where it is not. Sideways from
    // y = 4 the walls at 0.5 and 7.5 are both 3.5 away. A thickness far beyond the tray fills it
    // up to the line: 9 * 7 * 3.5.
    double added;  // below zero: refused
  } cases[] = {
      {Profile(L"2 mm", 2), kToFloor, 9 * 0.2 * 3.5},
      {Profile(L"2 mm", 2, false), kToFloor, 2 * 0.2 * 3.5},
      {Profile(L"wall", 1), ToFloor(L"wall", false), 9 * 0.5 * 3.5},
      {Profile(L"2 mm", 2), ToFloor(L"wall", false), 9 * 0.5 * 3.5},  // what the rib says counts
      {Profile(L"2 mm", 2), kToFloor + LR"( | Taper Angle = String "2 deg")", 9 * (0.7 + 3.5 * 3.5 * lean)},
      {Profile(L"2 mm", 2), distance + L"1", 9 * 0.2},
      {Profile(L"2 mm", 2), distance + L"0", 9 * 0.2},
      {Profile(L"10 mm", 1), distance + L"2", 9 * 0.2},                                       // a shelf
      {Profile(L"10 mm", 1), kToFloor.substr(0, kToFloor.size() - 1) + L"2", 9 * 3.5 * 0.2},  // to the wall
      {Profile(L"10 mm", 1), kToFloor.substr(0, kToFloor.size() - 1) + L"3", 9 * 3.5 * 0.2},
      {Profile(L"2 mm", 2), ToFloor(L"0 mm"), -1},
      {Profile(L"2 mm", 2), ToFloor(L"-2 mm"), -1},
      {Profile(L"2 mm", 2), ToFloor(L"1e12 mm"), 9 * 7 * 3.5},
      {Profile(L"2 mm", 2), kToFloor + LR"( | Taper Angle = String "-89 deg")", -1},
      {Profile(L"2 mm", 2, false), distance + L"1", -1},  // it would hang in the air
      {Profile(L"2 mm", 2), kToFloor.substr(0, kToFloor.size() - 1) + L"0", -1},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.profile + L"\n" + test.inputs));
    Part part;
    if (test.added < 0) {
      // A refused rib must leave the tray as it was, so its volume is checked as well.
      EXPECT_EQ(MakeRib(part, test.profile, test.inputs).Code(), 0xE04B5E02u);
      ExpectVolumes(part, {kTrayVolume});
      continue;
    }
    ASSERT_OK(MakeRib(part, test.profile, test.inputs));
    ExpectVolumes(part, {kTrayVolume + test.added});
    ExpectStored(part);
  }
}

TEST(Rib, SaysWhatIsWrong) {
  const std::wstring bad = LR"( | Taper Angle = String "1.5708 rad")";
  const struct {
    std::wstring inputs;
    uint32_t error;
    // Several faults share one code, so the line that the result reports is what tells them apart.
    int line;
  } cases[] = {
      {kToFloor + bad, 0xE04B5E16, 389},
      {kToFloor + LR"( | Taper Angle = String "rubbish")", 0xE04B5E02, 391},
      {kToFloor + LR"( | RibPostTaper = String "1 cm")", 0xE04B5E02, 425},
      {kToFloor + LR"( | RibPostDiam = String "rubbish")", 0xE04B5E02, 449},
      {kToFloor + LR"( | RibPostOffset = String "rubbish")", 0xE04B5E02, 475},
      {LR"(Thickness = String "2 mm" | Extent = String "rubbish" | Flip = Bool false | TwoWay = Bool true | Termination Type = Int 0 | Direction Type = Int 1)",
       0xE04B5E02, 343},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.inputs));
    Part part;
    // The base text has no taper or post inputs, so the one that a case appends is the one that is
    // refused.
    const HWxResult result = MakeRib(part, Profile(L"2 mm", 2), test.inputs);
    EXPECT_EQ(result.Code(), test.error);
    EXPECT_EQ(result.Line(), test.line);
    EXPECT_STREQ(result.Source(), "Request\\RibReq");
  }
  Part part;
  // Goes through three incomplete states: no profile request, one without a sketch, and a reading
  // without a feature. They give the same code at different lines. data is filled on the way, so
  // the steps can't change places.
  RibData data(part->GetPart());
  const auto run = [&](const SmartPtr<GZxChangeRequest>& request) {
    const HWxResult result = part->ProcessChangeRequest(request);
    return std::pair(result.Code(), result.Line());
  };
  EXPECT_EQ(run(new KVxRibCreateRequest(&data)), std::pair(0xE04B5E02u, 180));
  data.SetProfileReq(new RQxOpenProfileFromPathCreateReq);
  EXPECT_EQ(run(new KVxRibCreateRequest(&data)), std::pair(0xE04B5E02u, 237));
  const HWxResult read = part->ProcessNoTxnRequest(new KVxRibReadDataRequest(&data, nullptr));
  EXPECT_EQ(std::pair(read.Code(), read.Line()), std::pair(0xE04B5E02u, 1060));
}

TEST(Rib, NeedsAPartOnItsLine) {
  // The extrusion of the tray makes 13.2, its body, which is used as a target elsewhere. Nothing
  // in these lines is numbered 99.
  for (const wchar_t* part : {L"null", L"13.1", L"99.1"}) {
    // Written out instead of using Rib, because the part has to be named on the line itself.
    const std::wstring inputs = std::wstring(L"Part = UloRef ") + part + L" | Profile = UloRef 31.1 | " + kToFloor;
    Lines start = kTray;
    start.push_back(Profile(L"2 mm", 2));
    ExpectRefused(start, {{L"Create Rib | " + inputs + L" |; 40", 0xE04B5E02}});
  }
}

TEST(Rib, AsksForTheExtentThatNobodyChose) {
  Part part;
  ASSERT_OK(MakeRib(part, Profile(L"2 mm", 2), kToFloor));
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  // The feature is named by the place it has now, as this line doesn't follow from the numbers of
  // the lines before.
  const std::wstring edit = L"[{}] Edit Rib Data | Feature = UloRef " +
                            GZxTranscriptMgr::GetPlace(part->GetPart()->GetAllFeatures().back()) +
                            L" | Termination Type = Int 0 ";
  // The rib was made with an extent on its line, but it grew to the floor, so that value was never
  // a choice. Changing to a distance has to ask for one.
  EXPECT_EQ(transcript.ReplayLine(edit + L"|; 50").Code(), 0xE04BF030);
  // A depth of 5 mm below the line gives 9 * 0.2 * 0.5 = 0.9.
  EXPECT_OK(transcript.ReplayLine(edit + LR"(| Extent = String "5 mm" |; 60)"));
  ExpectVolumes(part, {kTrayVolume + 9 * 0.2 * 0.5});
}

TEST(Rib, FollowsTheBody) {
  Part part;
  ASSERT_OK(MakeRib(part, Profile(L"thick = 2 mm", 2), kToFloor));
  const auto edit = [&](const wchar_t* name, const wchar_t* text) { return Edit(part, name, text); };
  // The outer block becomes 10 * 8 * 7 = 560 and the hollow 6.5 deep. The plane of the line is at
  // height - 10 mm, so it rises to 6 and the rib is 5.5 high.
  ASSERT_OK(edit(L"height", L"70 mm"));
  ExpectVolumes(part, {560 - 9 * 7 * 6.5 + 9 * 0.2 * 5.5});
  // Thicker walls leave 8 by 6 inside and raise the floor to 1. The rib shrinks with them to a
  // length of 8 and a height of 5.
  ASSERT_OK(edit(L"wall", L"10 mm"));
  ExpectVolumes(part, {560 - 8 * 6 * 6 + 8 * 0.2 * 5});
  // Ties the rib to the tray: with a wall of 1 it becomes 0.5 thick.
  ASSERT_OK(edit(L"thick", L"wall / 2"));
  ExpectVolumes(part, {560 - 8 * 6 * 6 + 8 * 0.5 * 5});
  EXPECT_FALSE(edit(L"wall", L"65 mm").IsOk());  // the tray itself can't be made
}

TEST_F(RibDialog, StartsWithWhatSuitsMostRibs) {
  // Made without a part, so these are the values of the class itself and not of a document.
  const RibData fresh;
  EXPECT_EQ(fresh.GetExtent(), L"0.12");
  EXPECT_EQ(fresh.GetPostDiameter(), fresh.GetThickness());
  EXPECT_EQ(fresh.GetTaperAngle(), L"0");
  EXPECT_TRUE(fresh.GetTwoWay() && fresh.GetExtendProfile());
  EXPECT_EQ(fresh.GetDirectionType(), RibData::E_Flipped);
  EXPECT_EQ(fresh.GetTerminationType(), RibData::E_ToNext);
  EXPECT_TRUE(fresh.GetLoops().empty());
  GZxChangeRequest::UsageData usage;
  // Asked of the fixture's data, whose 2 mm appear as 2.000000e-01 because they are given in
  // centimetres.
  EXPECT_TRUE(data.AddUsageData(usage));
  EXPECT_EQ(usage, (GZxChangeRequest::UsageData{{L"ARibUIData", L"0"},
                                                {L"ARibDirection", L"Symmetric"},
                                                {L"ARibExtents", L"ToNext"},
                                                {L"ARibExtendProfile", L"Yes"},
                                                {L"ARibRibDirection", L"Flipped"},
                                                {L"ARibThicknessEval", L"2.000000e-01"},
                                                {L"ARibCreateType", L"Normal"},
                                                {L"ARibHoldThickness", L"AtTop"},
                                                {L"ARibCreateBoss", L"No"}}));
}

TEST_F(RibDialog, ShowsWhereTheRibCanGrow) {
  data.SetTargetBody(body);
  data.ComputeDirectionVectorsAndBBox();
  ASSERT_EQ(data.GetDirectionVectors().size(), 4u);
  EXPECT_EQ(data.GetDirectionVectors()[0], WrgVector3d(0, 0, 1));
  EXPECT_EQ(data.GetDirectionVectors()[3], WrgVector3d(0, 1, 0));
  // The line has nothing above it, as the tray is open, and the floor 3.5 below it.
  ASSERT_EQ(data.GetDistances().size(), 2u);
  EXPECT_EQ(data.GetDistances()[0], 0);
  EXPECT_NEAR(data.GetDistances()[1], 3.5, 1e-9);
  // The inside of the tray as seen in the sketch. z is 0 although the sketch lies at 4, so the box
  // is in the sketch's own coordinates.
  EXPECT_TRUE(data.GetBoundingBox().Min() == WrgPoint3d(0.5, 0.5, 0));
  EXPECT_TRUE(data.GetBoundingBox().Max() == WrgPoint3d(9.5, 7.5, 0));
}

TEST_F(RibDialog, FillsThePreviewWithWhatIsValid) {
  const struct {
    const wchar_t* taper;
    // The limit is a right angle, about 1.570796: 1.5707 is just below it and passes, 1.5708 is
    // just above it. A text without a value gives 0 too, instead of an error.
    double value;
  } cases[] = {{L"1.5707 rad", 1.5707}, {L"1.5708 rad", 0}, {L"rubbish", 0}};
  for (const auto& test : cases) {
    QNxRibPreviewPacket packet;
    data.SetTaperAngle(test.taper);
    data.PopulatePreviewPacket(RibData::E_FeaturePreview, &packet);
    EXPECT_NEAR(packet.GetTaper(), test.value, 1e-12);
  }
  WrgPoint3d centre;
  WrgVector3d left;
  EXPECT_TRUE(data.GetProfileCenterPoint(centre, left));
  // The middle between 4 and 6 on the line. Unlike the box above, it is in the space of the part,
  // so z is 4.
  EXPECT_EQ(centre, WrgPoint3d(5, 4, 4));
  EXPECT_FALSE(RibData().GetProfileCenterPoint(centre, left));

  // The line is complete here, so what the preview lacks is a body to grow to.
  Part empty;  // without a body
  const UloRef<QNxPlanarSketch> free = empty->GetBaseSketch();
  ASSERT_OK(empty->ProcessChangeRequest(new RQxPolylineReq(free, {{0, 0}, {1, 0}})));
  const SmartPtr<RQxOpenProfileFromPathCreateReq> profile = new RQxOpenProfileFromPathCreateReq;
  QNxCurve2Traversal line(UloRef<QNxCurve2>(free->GetGeometries().back()));
  // The loop is built in the transient segment, as the selected line has not been made into a
  // profile of the part.
  profile->AddLoop(UloRef<QNxLoop>(Ulo::New<QNxLoop>(Ulo::TransientSegment(), QNxLoop::Traversals{line})));
  QNxRibPreviewPacket packet;
  const HWxResult result =
      empty->ProcessChangeRequest(new RQxRibPrePreviewRequest(UloRef<QNxFeature>(), nullptr, &packet, profile.Get()));
  EXPECT_EQ(std::pair(result.Code(), result.Line()), std::pair(0xE04B5E02u, 121));
}

TEST_F(RibDialog, PreviewShowsTheRibAndLeavesNothing) {
  // What a host sees while the dialog is open: the preview lives in a transaction that is taken back.
  const auto preview = [&](RibData& inputs) {
    // Taken before the transaction and compared after it, so anything the preview leaves in the
    // database shows up.
    const StoredForm before(*part->GetUloDb());
    zox::Measures seen;
    {
      // It is never committed, so leaving the scope takes the preview back. The volume has to be
      // measured inside, while the shape is there.
      UloTransaction transaction(L"");
      QNxRibPreviewPacket packet;
      inputs.PopulatePreviewPacket(RibData::E_ProfilePreview, &packet);
      GZxChangeRequest* profile = inputs.GetProfileReq().Get();
      // An existing rib is previewed through its feature, a new one through the template for ribs.
      const SmartPtr<RQxRibPrePreviewRequest> request =
          inputs.GetFeature() ? new RQxRibPrePreviewRequest(inputs.GetFeature(), inputs.GetPartNode(), &packet, profile)
                              : new RQxRibPrePreviewRequest(UloTemplateMgr::Get()->GetTemplate(QNxRib::g_guid),
                                                            inputs.GetFragment(), &packet, profile);
      request->SetExecutingForPreview(true);
      EXPECT_OK(part->ProcessChangeRequest(request));
      // Filled a second time, now for the feature, after the request has dealt with the profile.
      // The shape is then computed from the packet.
      inputs.PopulatePreviewPacket(RibData::E_FeaturePreview, &packet);
      zox::TopologyPtr made;
      EXPECT_OK(packet.Compute(made));
      if (made) {
        EXPECT_OK(zox::Measure(*made, seen));
      }
    }
    EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
    return seen.volume;
  };
  const struct {
    RibData::EDirectionType direction;
    const wchar_t* taper;
  } cases[] = {{RibData::E_Flipped, L"0"}, {RibData::E_InPlane, L"0"}, {RibData::E_Flipped, L"1 deg"}};
  for (const auto& test : cases) {
    data.SetDirectionType(test.direction);
    data.SetTaperAngle(test.taper);
    const double seen = preview(data);
    // The plain rib adds 9 * 0.2 * 3.5 = 6.3. The bound is a little lower and shows that there is
    // a rib at all; the exact check is that the real one has the volume of the preview.
    EXPECT_GT(seen, kTrayVolume + 6.2);
    const UloRef<QNxFeature> rib = Create();
    ExpectVolumes(part, {seen}, 1e-9);

    RibData read(part->GetPart());
    ASSERT_OK(part->ProcessNoTxnRequest(new KVxRibReadDataRequest(&read, rib)));
    // The data was read from a finished rib, so its profile is renewed before it is used for the
    // preview and the edit.
    read.RenewProfile();
    read.SetThickness(L"4 mm");
    const double edited = preview(read);
    // Going from 2 mm to 4 mm adds at least another 6.3.
    EXPECT_GT(edited, seen + 6.2);
    ASSERT_OK(part->ProcessChangeRequest(new KVxRibEditDataRequest(&read, rib)));
    ExpectVolumes(part, {edited}, 1e-9);
    // Takes back the edit and then the creation, so that the next case starts from the tray again.
    ASSERT_TRUE(part->Undo() && part->Undo());
  }
  RQxRibPrePreviewRequest incomplete;
  EXPECT_EQ(incomplete._Execute(part).Code(), 0x200402F1u);
}

TEST_F(RibDialog, LeavesNothingWhenItIsEditedOrDeleted) {
  // Counts the nodes of the whole part, so a helper node that is left over is noticed even if no
  // feature shows it.
  const auto count = [&] { return part->GetPart()->GetFragment()->NodesById().size(); };
  (void)sketch->GetNormal();  // made with the first feature, stays with the sketch
  const std::size_t before = count();
  const UloRef<QNxFeature> rib = Create();
  const std::size_t with = count();
  // Goes to the other direction and back. Each edit may replace nodes but must end with as many as
  // before.
  for (const auto direction : {RibData::E_InPlane, RibData::E_Flipped}) {
    RibData read(part->GetPart());
    ASSERT_OK(part->ProcessNoTxnRequest(new KVxRibReadDataRequest(&read, rib)));
    read.SetDirectionType(direction);
    ASSERT_OK(part->ProcessChangeRequest(new KVxRibEditDataRequest(&read, rib)));
    EXPECT_EQ(count(), with);
  }
  DeleteData chosen(QNxNodeSet{rib});
  // The sketch was there before the rib. If it were deleted too, the count would fall below
  // before.
  chosen.deleteConsumedSketches = false;
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(&chosen)));
  EXPECT_EQ(count(), before);
  EXPECT_FALSE(sketch->IsConsumed());
}

TEST_F(RibDialog, StandsOnPosts) {
  // Both points are in the sketch, but just the one at {5, 4} is on the line from {4, 4} to {6,
  // 4}. The other must not get a post.
  ASSERT_OK(part->ProcessChangeRequest(new RQxPointReq(sketch, {5, 4})));
  ASSERT_OK(part->ProcessChangeRequest(new RQxPointReq(sketch, {5, 5})));
  bool any = false;
  ASSERT_OK(data.AutoSelectPostPoints(sketch, {}, any));
  EXPECT_TRUE(any);
  ASSERT_EQ(data.GetPostLocationSet()->Count(), 1u) << "of two points one lies on the line";
  data.SetPostDiameter(L"10 mm");
  // The post rises 0.5 above the line, from the floor at 0.5 to 4.5, so it is 4 high and stands
  // out of the rib.
  data.SetPostOffsetAboveSketch(L"5 mm");
  const UloRef<QNxFeature> rib = Create();
  // The area that the post and the rib share, seen from above: a strip 0.2 wide through the middle
  // of a circle of radius 0.5. It is 2 * (0.1 * sqrt(0.25 - 0.01) + 0.25 * asin(0.1 / 0.5)), about
  // 0.199.
  const double common = 0.1 * std::sqrt(0.24) * 2 + 0.5 * std::asin(0.2);
  // Rib and post are added and the shared part is taken off once. It is 3.5 high and not 4,
  // because the rib ends at the line.
  ExpectVolumes(part, {kTrayVolume + 6.3 + std::numbers::pi * 0.25 * 4 - common * 3.5});
  RibData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new KVxRibReadDataRequest(&read, rib)));
  EXPECT_EQ(read.GetPostLocationSet()->Count(), 1u);
  EXPECT_EQ(read.GetPostDiameter(), L"10 mm");

  // The dialog goes on to a rib without posts.
  ASSERT_TRUE(part->Undo());
  // The undo restores the part but not the dialog's data, so the points are removed by hand and
  // the profile is set anew.
  data.GetPostLocationSet()->RemoveAll();
  SetLine();
  ASSERT_OK(part->ProcessNoTxnRequest(new KVxRibReadDataRequest(&read, Create())));
  // read still held the post of the first rib, so an empty set shows that reading clears what was
  // there.
  EXPECT_TRUE(read.GetPostLocationSet()->IsEmpty());
}

TEST_F(RibDialog, TakesTheSketchOfItsProfileOnly) {
  // A second sketch on the ground, whose point is straight below the middle of the line. It serves
  // the post but isn't the profile.
  const SmartPtr<RQxSketchOnWorkplaneReq> other =
      new RQxSketchOnWorkplaneReq(part->GetPart(), part.Origin<QNxPlane>(L"XY Plane"));
  ASSERT_OK(part->ProcessChangeRequest(other));
  ASSERT_OK(part->ProcessChangeRequest(new RQxPointReq(other->GetSketch(), {5, 4})));
  const UloRef<QNxPoint2> point(other->GetSketch()->GetGeometries().back());
  data.SetFromAPI(true);
  data.SetPostCenterPoints({point});
  data.SetPostDiameter(L"10 mm");
  (void)Create();
  // Taking a point from a sketch must not consume that sketch; only the one that gives the profile
  // is used up.
  EXPECT_TRUE(sketch->IsConsumed());
  EXPECT_FALSE(other->GetSketch()->IsConsumed());
}

TEST_F(RibDialog, IsReadEditedAndReplayed) {
  ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
    const SmartPtr<KVxRibCreateRequest> create = new KVxRibCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    const UloRef<QNxFeature> rib = create->GetFeature();
    // The rib grows to the floor, so nobody has chosen a depth and its parameter is kept internal.
    // After the edit to a distance it no longer is.
    EXPECT_TRUE(rib->State<QNxReal>(kDepth)->IsInternalParameter());
    EXPECT_TRUE(rib->FindAttribute<QNxImprintAttribute>()->IsBothSides());
    RibData read(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new KVxRibReadDataRequest(&read, rib)));
    EXPECT_EQ(read.GetThickness(), L"2 mm");
    EXPECT_EQ(read.GetTerminationType(), RibData::E_ToNext);
    EXPECT_EQ(read.GetTargetBody(), body);
    EXPECT_EQ(read.GetDirectionVectors().size(), 4u);
    read.SetTerminationType(RibData::E_Distance);
    read.SetExtent(L"20 mm");
    read.SetThickness(L"4 mm");
    HWX_TRY(document->ProcessChangeRequest(new KVxRibEditDataRequest(&read, rib)));
    EXPECT_FALSE(rib->State<QNxReal>(kDepth)->IsInternalParameter());
    // The new inputs are 4 mm thick and 20 mm deep: 9 * 0.4 * 2 = 7.2.
    ExpectVolumes(document, {kTrayVolume + 9 * 0.4 * 2});
    // From the plane of the sketch to the wall, and back
    read.SetDirectionType(RibData::E_InPlaneFlipped);
    read.SetTerminationType(RibData::E_ToNext);
    HWX_TRY(document->ProcessChangeRequest(new KVxRibEditDataRequest(&read, rib)));
    // The depth now comes from the wall, 3.5 away from the line, and the extent of 20 mm no longer
    // counts.
    ExpectVolumes(document, {kTrayVolume + 9 * 0.4 * 3.5});
    RibData again(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new KVxRibReadDataRequest(&again, rib)));
    EXPECT_EQ(again.GetDirectionType(), RibData::E_InPlaneFlipped);
    EXPECT_EQ(again.GetThickness(), L"4 mm");
    EXPECT_TRUE(again.GetTwoWay());
    return {};
  });
}

TEST_F(RibDialog, TakesNothingOfAnotherPart) {
  Part other;
  ASSERT_OK(Replay(other, kTray));
  const UloRef<QNxPlanarSketch> foreign = other->GetBaseSketch();
  ASSERT_OK(other->ProcessChangeRequest(new RQxPointReq(foreign, {5, 4})));
  // Has to fail with this code. The result is returned so that ExpectUndone can check what the
  // failure left in the part.
  const auto create = [&](KVxPartDoc* document) {
    const HWxResult result = document->ProcessChangeRequest(new KVxRibCreateRequest(&data));
    EXPECT_EQ(result.Code(), 0xE04B5E02);
    return result;
  };
  data.SetTargetBody(other->GetPart()->GetBodies().front());
  ExpectUndone(part, create);
  // Put back before the next attempt, so that the foreign point alone is to blame for the second
  // refusal. The rib made at the end shows that the rest of data was good.
  data.SetTargetBody({});
  data.SetFromAPI(true);
  data.SetPostCenterPoints({UloRef<QNxPoint2>(foreign->GetGeometries().back())});
  ExpectUndone(part, create);
  data.SetPostCenterPoints({});
  (void)Create();
}

TEST_F(RibDialog, EditsThatFailChangeNothing) {
  const UloRef<QNxFeature> rib = Create();
  // Reads the rib anew, applies one change and tries the edit. A fresh reading each time keeps the
  // mistakes from adding up. The code and line are passed out through failure, as the lambda's
  // result goes to ExpectUndone.
  const auto edit = [&](auto change) {
    std::pair<uint32_t, int> failure;
    ExpectUndone(part, [&](KVxPartDoc* document) {
      RibData read(document->GetPart());
      EXPECT_OK(document->ProcessNoTxnRequest(new KVxRibReadDataRequest(&read, rib)));
      change(read);
      const HWxResult result = document->ProcessChangeRequest(new KVxRibEditDataRequest(&read, rib));
      failure = {result.Code(), result.Line()};
      return result;
    });
    return failure;
  };
  EXPECT_EQ(edit([](RibData& read) { read.SetTargetBody({}); }), std::pair(0xE04B5E04u, 1402));
  EXPECT_EQ(edit([](RibData& read) { read.SetTaperAngle(L"rubbish"); }), std::pair(0xE04B5E16u, 1653));
  // A value that can be read but is over 90 degrees gives the same code as one that can't, at
  // another line.
  EXPECT_EQ(edit([](RibData& read) { read.SetTaperAngle(L"95 deg"); }), std::pair(0xE04B5E16u, 1651));
  EXPECT_EQ(edit([](RibData& read) { read.SetPostDiameter(L"rubbish"); }), std::pair(0xE04B5E04u, 1729));
  EXPECT_EQ(edit([](RibData& read) { read.SetDirectionType(RibData::E_Normal); }), std::pair(0xE04B5E04u, 1869));
  EXPECT_EQ(edit([](RibData& read) { read.SetOpenProfile({}); }), std::pair(0xE04B5E02u, 1476));
  // An ordinary change goes through the same steps and succeeds, so the refusals above come from
  // their own inputs and not from the way they are tried.
  EXPECT_EQ(edit([](RibData& read) { read.SetThickness(L"3 mm"); }).first, 0u);
}

TEST(Rib, LinesOfOldProgramsGiveOldNames) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // The last two are neighbours and mark exactly where the names change. The one in the middle has
  // the taper already but still the old names.
  for (const std::uint32_t build : {110161000u, 160023999u, 160024000u}) {
    Part part;
    transcript->SetReplayTranscriptBuildNumber(build);
    EXPECT_OK(MakeRib(part, Profile(L"2 mm", 2), kToFloor));
    // The manager is shared, so the number is put back at once, or it would apply to later replays
    // as well.
    transcript->SetReplayTranscriptBuildNumber(GZxTranscriptMgr::kBuildNumber);
    const UloRef<QNxFeature> rib = part->GetPart()->GetAllFeatures().back();
    // With the oldest of the three numbers the rib has no state for a taper at all.
    EXPECT_EQ(!!rib->State<QNxReal>(kTaper), build > 110161000);
    for (const auto& [position, old] :
         {std::pair(kPostDraft, L"RibPostTaper"), std::pair(kPostDiameter, L"RibPostDiameter"),
          std::pair(kPostOffset, L"RibPostOffset")}) {
      // Just the start is compared, so the name may go on after it.
      const std::wstring name = rib->State<QNxReal>(position)->GetName();
      EXPECT_EQ(name.starts_with(old), build < 160024000) << HWxText::ToUtf8(name);
    }
  }
}

namespace {
struct RandomRib : RandomSteps {
  using RandomSteps::RandomSteps;

  // In a tray, so that there is something to grow to.
  void Rib() {
    // Prepared in each run, but the shell is made in about half of them, so ribs are also tried in
    // bodies that are no trays.
    ShellUIData tray(part_->GetPart());
    const UloRef<QNxBody> body = AnyBody();
    tray.SetBlankBodies({body});
    tray.SetDefaultThickness(L"2 mm");
    // Without a body the list is empty, and no face is chosen for removal. What stays in it
    // otherwise are flat faces that look straight up, so the tray opens at the top.
    std::vector<ZOxFACE> tops = zox::get_all_faces(body ? body->GetModelerBody() : ZOxBODY());
    std::erase_if(tops, [](const ZOxFACE& face) {
      return !zox::is_PlanarFace(face) || !(zox::plane_normal(face) == WrgVector3d::kZAxis);
    });
    if (!tops.empty()) tray.GetRemovedFacesSelectionSet()->Add(Picks::Of(part_->GetPart(), tops.front()));
    if (Below(2)) Do(new RQxCreateShellRequest(&tray));

    // Goes through the middle of the body, so that the short line usually starts inside it.
    const SmartPtr<FixedPlaneReq> plane =
        new FixedPlaneReq(part_->GetPart(), MiddleOf(body), WrgVector3d::kXAxis, WrgVector3d::kYAxis);
    Do(plane);
    RibData data(part_->GetPart());
    data.SetProfileReq(new RQxOpenProfileFromPathCreateReq);
    // The first end is at 0, 0.1 or 0.2 and the second at 0.1, so the line is level or leans to
    // either side.
    data.GetProfileReq()->SetSketch(NewSketch(plane->GetPlane(), {{-0.2, 0.1 * Below(3)}, {0.2, 0.1}}));
    data.SetTargetBody(body);
    Choose(data);
    Do(new KVxRibCreateRequest(&data));
  }

  void EditRib() {
    RibData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature(QNxRib::g_guid);
    // If there is no rib yet, data keeps its defaults and the edit is tried without a feature,
    // which has to be refused in good order.
    if (feature) (void)part_->ProcessQueryRequest(new KVxRibReadDataRequest(&data, feature));
    Choose(data);
    Do(new KVxRibEditDataRequest(&data, feature));
  }

 private:
  // Sets these inputs anew, for a new rib or over what was just read. The thickness is 1 to 3 mm,
  // the extent 1 to 9 mm and the taper 0 to 2 degrees. About two of three ribs grow to the next
  // face; for them the extent is set but doesn't count.
  void Choose(RibData& data) {
    data.SetDirectionType(static_cast<RibData::EDirectionType>(Below(4)));
    data.SetTerminationType(Below(3) ? RibData::E_ToNext : RibData::E_Distance);
    data.SetThickness(std::to_wstring(1 + Below(3)) + L" mm");
    data.SetExtent(std::to_wstring(1 + Below(9)) + L" mm");
    data.SetTaperAngle(std::to_wstring(Below(3)) + L" deg");
    data.SetTwoWay(Below(2));
    data.SetReverse(Below(2));
  }
};
const RandomStep kRandom[] = {{"rib", 2, &RandomRib::Rib}, {"edit rib", 1, &RandomRib::EditRib}};
}  // namespace

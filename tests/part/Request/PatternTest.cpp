/*
 * Checks the patterns that repeat features round an axis, behind a plane, in rows or on the points
 * of a sketch. Many tests replay text lines that build a small solid and a pattern, then compare
 * the volume with one worked out by hand; others fill data objects and send requests. A line that
 * ends in number n makes objects that later lines call n + 1, such as 13.1 for the feature and
 * 13.2 for the body of the line numbered 12. Lengths without a unit are centimetres, so 2 cm is 2.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <numbers>
#include <thread>

#include "Request/FeatureData.h"
#include "Request/SuppressReq.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxProgress.h"
#include "hwx/HWxText.h"
#include "others/ifx/IFxFeatureCmds.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxPattern.h"
#include "qn/sketch/QNxGeometry3.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/CircularPatternRequest.h"
#include "yl/feature/MirrorPatternRequest.h"
#include "yl/feature/RectPatternRequest.h"

namespace {
// A block of 4 × 4 × 2 with a corner in the origin.
const std::vector<std::wstring> kStart{
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "2 cm" | Operation = Int 1 |; 12)",
};

// Runs the lines of the block and then this one, so the line can refer to 13.1. The block alone
// has a volume of 4 · 4 · 2 = 32.
HWxResult Create(KVxPartDoc* document, const std::wstring& line) {
  std::vector<std::wstring> lines = kStart;
  lines.push_back(line);
  return Replay(document, lines);
}

// The command is looked up through the document by its interface id. It makes the requests for
// creating, reading and editing, whichever kind of pattern the data describes.
IFxPatternCmd& Command(KVxPartDoc* document) {
  return *GZx::InterfaceSet(document)->Find<IFxPatternCmd>(HWxGuidForIFxPatternCmd());
}
UloRef<QNxFeature> LastOf(KVxPartDoc* document) { return document->GetPart()->GetAllFeatures().back(); }
}  // namespace

TEST(Patterns, GoRoundAnAxisAndBehindAPlane) {
  const std::wstring circle =
      LR"(Create Circular Pattern | Features = UloRefVect 13.1 | Origin Axis = String "Z Axis" | )";
  const std::wstring mirror = L"Create Mirror | Features = UloRefVect 13.1 | ";
  // A full turn is divided by the count, as its end meets its start: 360 / 4 gives 90 degrees. A
  // smaller angle is divided by the count less one: -180 / (3 - 1) gives -90. Each block fills one
  // quadrant, so such copies only touch and their volumes add up, as in 3 · 32 = 96.
  const struct {
    std::wstring line;
    double volume;
    WrgPoint3d corner;  // that only an occurrence has
  } cases[] = {{circle + LR"(Count = String "4" | Angle = String "360 deg" |; 30)", 128, {4, -4, 2}},
               {circle + LR"(Count = String "2" | Angle = String "180 deg" |; 30)", 64, {-4, -4, 2}},
               {circle + LR"(Count = String "3" | Angle = String "-180 deg" |; 30)", 96, {4, -4, 2}},
               {circle + LR"(Count = String "1" | Angle = String "0 deg" |; 30)", 32, {4, 4, 2}},
               {mirror + LR"(Origin Plane = String "YZ Plane" |; 30)", 64, {-4, 4, 2}},
               {mirror + LR"(Origin Plane = String "XY Plane" |; 30)", 64, {4, 4, -2}}};
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    Part part;
    ASSERT_OK(Create(part, test.line));
    ExpectVolumes(part, {test.volume});
    const BBox box = zox::get_entity_box(part->GetPart()->GetModelerBody());
    const WrgPoint3d& at = test.corner;
    // The sign of a coordinate picks the side of the box: for (-4, -4, 2) the lower x and y and
    // the upper z are compared.
    EXPECT_NEAR(at.x < 0 ? box.Min().x : box.Max().x, at.x, 1e-6);
    EXPECT_NEAR(at.y < 0 ? box.Min().y : box.Max().y, at.y, 1e-6);
    EXPECT_NEAR(at.z < 0 ? box.Min().z : box.Max().z, at.z, 1e-6);
    ExpectStored(part);
    EXPECT_OK(part->GetPart()->UpdateComponent(true, nullptr));
    ExpectVolumes(part, {test.volume});
  }
  const std::wstring noPlace = LR"(Create Circular Pattern | Features = UloRefVect 13.1 | )";
  // Each line differs from a working one in one respect: the count, an angle of zero with more
  // than one copy, an angle beyond a full turn, a length in place of an angle, or a missing axis,
  // plane or feature. An angle of zero passes above, where the count is 1.
  ExpectRefused(kStart, {{circle + LR"(Count = String "0" | Angle = String "90 deg" |; 30)", 0xE00D0130},
                         {circle + LR"(Count = String "1E9" | Angle = String "90 deg" |; 30)", 0xE00D0130},
                         {circle + LR"(Count = String "3" | Angle = String "0 deg" |; 30)", 0xE00D0131},
                         {circle + LR"(Count = String "3" | Angle = String "400 deg" |; 30)", 0xE00D0139},
                         {circle + LR"(Count = String "3" | Angle = String "1 cm" |; 30)", 0xE04BF276},
                         {noPlace + LR"(Count = String "3" | Angle = String "90 deg" |; 30)", 0xE04BF275},
                         {L"Create Mirror | Features = UloRefVect 13.1 |; 30", 0xE04BF275},
                         {LR"(Create Mirror | Features = UloRefVect 99.1 | Origin Plane = String "YZ Plane" |; 30)",
                          0xE04BF275}});
}

TEST(Patterns, OverlapAsOftenAsTheyLike) {
  Part part;
  ASSERT_OK(Create(part,
                   LR"(Create Circular Pattern | Features = UloRefVect 13.1 | Origin Axis = String "Z Axis" | )"
                   LR"(Count = String "36" | Angle = String "360 deg" |; 30)"));
  // Between neighbours, the far corners of a square turned by ten degrees leave a notch open.
  const double radius = 4 * std::numbers::sqrt2, half = std::numbers::pi / 36, side = std::numbers::pi / 4;
  // Sine rule in the triangle of the axis, a far corner and the notch beside it. Its angles are 5
  // degrees at the axis, 45 at the corner and 130 at the notch, so the notch is 4 / sin 130°,
  // about 5.22, from the axis, while the corner is at 5.66.
  const double notch = radius * std::sin(side) / std::sin(std::numbers::pi - side - half);
  // The outline consists of 2 · 36 such triangles, each with an area of radius · notch · sin(half)
  // / 2. The height of 2 cancels that half, which gives about 185.36.
  ExpectVolumes(part, {2 * 36 * radius * notch * std::sin(half)});
  ExpectStored(part);
}

// Also one whose copies are fitted to a step, and one of several features
TEST(Patterns, TellHowFarTheyAre) {
  // A cut lowers the top by 0.5 from x = 2 on. The emboss (45.1) and the round cut (55.1) begin to
  // the left of it. With 8 columns at a spacing of 0.4, those from the sixth on start at x = 2.1
  // or beyond, over the lower part.
  const std::vector<std::wstring> step{
      LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "2 cm" |; 20)",
      LR"(RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 30)",
      LR"(RQxPolylineReq | Points = DoubleVect 2 0 4 0 4 4 2 4 2 0 |; 31)",
      LR"(NFxProfileCreateReq |; 32)",
      LR"(Create Extrusion | Profile = UloRef 33.1 | Distance = String "5 mm" | Operation = Int 2 | )"
      LR"(Reverse = Bool true | Bodies = UloRefVect 13.2 |; 34)",
      LR"(RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 40)",
      LR"(RQxPolylineReq | Points = DoubleVect 0.1 0.1 0.3 0.1 0.3 0.3 0.1 0.3 0.1 0.1 |; 41)",
      LR"(NFxProfileCreateReq |; 42)",
      LR"(Create Emboss | Profile = UloRef 43.1 | WrapFaces = ENTITYVect  | Depht = String "1 mm" | )"
      LR"(Taper = String "0 deg" | OperationType = Bool true | ReverseDir = Bool false | BothWays = Bool false | )"
      LR"(FromPlane = Bool false | WrapToSurf = Bool false |; 44)",
      LR"(RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 50)",
      LR"(RQxCircByCtrReq | Center = DoubleVect 0.2 0.7 | Radius = Double 0.1 |; 51)",
      LR"(NFxProfileCreateReq |; 52)",
      LR"(Create Extrusion | Profile = UloRef 53.1 | Distance = String "8 mm" | Operation = Int 2 | )"
      LR"(Reverse = Bool true | Bodies = UloRefVect 13.2 |; 54)"};
  const std::wstring rows =
      LR"( | Origin Direction = String "X Axis" | Count = String "8" | Spacing = String "4 mm" | )"
      LR"(Origin Second Direction = String "Y Axis" | Second Count = String "4" | Second Spacing = String "9 mm" |; 90)";
  const struct {
    std::vector<std::wstring> before;
    std::wstring pattern;
  } cases[] = {
      {{}, L"13.1 | Origin Direction = String \"X Axis\" | Count = String \"60\" | Spacing = String \"30 mm\" |; 30"},
      {step, L"45.1" + rows},
      {step, L"45.1 55.1" + rows}};
  for (const auto& [before, pattern] : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(pattern));
    Part part;
    ASSERT_OK(Replay(part, kStart));
    for (const std::wstring& line : before) ASSERT_OK(ReplayNext(line));
    using Clock = std::chrono::steady_clock;
    // These are declared before the thread that writes them and thus outlive it, even when the
    // assertion below leaves the test early: std::jthread asks its thread to stop and joins it
    // when it is destroyed.
    std::vector<double> shares;
    Clock::time_point first, nearEnd, last;  // when something was told, nearly all was done, and it ended
    std::jthread watcher([&](const std::stop_token& end) {
      while (!end.stop_requested()) {
        const double share = HWxProgress::Now();
        // The share is negative while no work is going on. Such readings are skipped, so the times
        // cover the work only.
        if (share < 0) continue;
        last = Clock::now();
        if (shares.empty()) first = last;
        if (share < 0.95) nearEnd = last;
        if (shares.empty() || shares.back() != share) shares.push_back(share);
      }
    });
    ASSERT_OK(ReplayNext(L"Create Rectangular Pattern | Features = UloRefVect " + pattern));
    // The loop ends only on this request, so it has to come before the join. The shares and times
    // are read after the join, when the thread no longer writes them.
    watcher.request_stop();
    watcher.join();
    EXPECT_GT(shares.size(), 5u);
    EXPECT_TRUE(std::ranges::is_sorted(shares));
    EXPECT_GT(shares.back(), 0.4);  // what comes then may be too quick for the watcher
    EXPECT_LE(shares.back(), 1);
    // The time up to the last reading below 95 % must be more than a third of the whole. A share
    // that soon jumped to 0.96 and waited there would fail.
    EXPECT_GT(nearEnd - first, (last - first) / 3) << "the end was told too early";
    EXPECT_LT(HWxProgress::Now(), 0);
  }
}

TEST(Patterns, AreMadeReadAndEditedByTheirCommand) {
  Part part;
  ASSERT_OK(Replay(part, kStart));
  const UloRef<QNxFeature> block = LastOf(part);
  FeatureDataOf<KVxCircularPatternData> circle(part->GetPart());
  circle.SetFeaturesToPattern({block});
  circle.SetAxis(part.Origin<QNxLine3>(L"Z Axis"));
  // No angle is set. The volume of 128 below needs four blocks side by side, so the default must
  // spread them over the whole turn.
  circle.SetCount(L"4");
  ExpectUndone(part, [&](KVxPartDoc* document) {
    return document->ProcessChangeRequest(Command(document).GetRequestObject(&circle));
  });
  ASSERT_OK(part->ProcessChangeRequest(Command(part).GetRequestObject(&circle)));
  ExpectVolumes(part, {128});

  FeatureDataOf<KVxCircularPatternData> read(part->GetPart());
  // The feature has to be set before the read request runs. That request fills the data from it,
  // so the edit below changes the count and the angle and keeps the rest.
  read.SetFeature(LastOf(part));
  ASSERT_OK(Command(part).GetReadRequestObject(&read)->Execute(part));
  EXPECT_EQ(read.GetFeaturesToPattern(), QNxNodes{block});
  EXPECT_EQ(read.GetAxis(), circle.GetAxis());
  read.SetCount(L"2");
  read.SetAngle(L"90 deg");
  ASSERT_OK(part->ProcessChangeRequest(Command(part).GetEditRequestObject(&read)));
  ExpectVolumes(part, {64});

  FeatureDataOf<MirrorPatternData> mirror(part->GetPart());
  mirror.SetFeaturesToPattern({block});
  mirror.SetPlane(part.Origin<QNxPlane>(L"XZ Plane"));
  ASSERT_OK(part->ProcessChangeRequest(Command(part).GetRequestObject(&mirror)));
  ExpectVolumes(part, {96});
  FeatureDataOf<MirrorPatternData> mirrorRead(part->GetPart());
  mirrorRead.SetFeature(LastOf(part));
  ASSERT_OK(Command(part).GetReadRequestObject(&mirrorRead)->Execute(part));
  EXPECT_EQ(mirrorRead.GetPlane(), mirror.GetPlane());
  mirrorRead.SetPlane(part.Origin<QNxPlane>(L"XY Plane"));
  ASSERT_OK(part->ProcessChangeRequest(Command(part).GetEditRequestObject(&mirrorRead)));
  // The copy moves from beside the block to below it and still overlaps nothing, so the volume
  // remains 64 + 32 = 96.
  ExpectVolumes(part, {96});
  mirrorRead.SetFeature(read.GetFeature());
  EXPECT_FALSE(Command(part).GetReadRequestObject(&mirrorRead)->Execute(part).IsOk()) << "a pattern of another kind";
  ExpectStored(part);
}

TEST(Patterns, RepeatCutsAlsoWhenTheBodyChanges) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {LR"(RQxPolylineReq | Points = DoubleVect -5 -5 5 -5 5 5 -5 5 -5 -5 |; 10)", LR"(NFxProfileCreateReq |; 11)",
       LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "2 cm" | Operation = Int 1 |; 12)",
       LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
       LR"(RQxCircByCtrReq | Center = DoubleVect 3 1 | Radius = Double 0.5 |; 21)", LR"(NFxProfileCreateReq |; 22)",
       LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "1 cm" | Operation = Int 2 | )"
       LR"(Bodies = UloRefVect 13.2 |; 23)",
       LR"(Create Circular Pattern | Features = UloRefVect 24.1 | Origin Axis = String "Z Axis" | Count = String "3" | )"
       LR"(Angle = String "180 deg" |; 30)",
       LR"(Create Mirror | Features = UloRefVect 24.1 | Origin Plane = String "XZ Plane" |; 40)"}));
  // Four holes of radius 0.5 and depth 1 take π / 4 each. The circular pattern puts copies of (3,
  // 1) at (-1, 3) and (-3, -1). The mirror repeats the first cut alone and adds (3, -1), so no two
  // coincide.
  ExpectVolumes(part, {200 - 4 * std::numbers::pi / 4});
  const UloRef<QNxFeature> cut = part->GetPart()->GetAllFeatures().at(1);
  // Suppressing the first cut takes its copies along in both patterns, so the whole block of 10 ·
  // 10 · 2 = 200 is back.
  SuppressData data({cut});
  ASSERT_OK(part->ProcessChangeRequest(new RQxSuppressRequest(&data)));
  ExpectVolumes(part, {200});
  EXPECT_TRUE(part->Undo());
  ExpectVolumes(part, {200 - 4 * std::numbers::pi / 4});
}

TEST(Patterns, GoOnWithTheFeaturesThatAreOn) {
  // Builds a pin of height 3 in the block of height 2, so it adds only the 1 on top, π / 4 in
  // volume. Its feature is number + 4, hence 24.1 and 34.1 below.
  const auto boss = [](const wchar_t* centre, int number) {
    const auto at = [&](int step) { return std::to_wstring(number + step); };
    return std::vector<std::wstring>{
        LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; )" + at(0),
        L"RQxCircByCtrReq | Radius = Double 0.5 | Center = DoubleVect " + (centre + (L" |; " + at(1))),
        L"NFxProfileCreateReq |; " + at(2),
        L"Create Extrusion | Profile = UloRef " + at(3) +
            LR"(.1 | Distance = String "3 cm" | Operation = Int 3 | Bodies = UloRefVect 13.2 |; )" + at(3)};
  };
  std::vector<std::wstring> lines = kStart;
  for (const auto& more : {boss(L"1 1", 20), boss(L"3 1", 30)}) lines.insert(lines.end(), more.begin(), more.end());
  // The plane at y = 2 halves the block, so the copies of (1, 1) and (3, 1) stand at (1, 3) and
  // (3, 3).
  lines.push_back(LR"(PlaneOffsetPlaneReq | Origin Plane = String "XZ Plane" | Offset = String "2 cm" |; 40)");
  lines.push_back(L"Create Mirror | Features = UloRefVect 24.1 34.1 | Plane = UloRef 41.1 |; 41");
  Part part;
  ASSERT_OK(Replay(part, lines));
  const double one = std::numbers::pi / 4;
  // The steps build on each other, and a boss that is off takes only its own copy with it. With
  // 24.1 off, one boss and one copy remain. The last step takes 34.1 out of the mirror, which
  // leaves two bosses and one copy.
  const struct {
    const wchar_t* line;
    int bosses;
  } steps[] = {{L"Suppress Feature | Feature Set = UloRefVect 24.1 |; 50", 2},
               {L"Suppress Feature | Feature Set = UloRefVect 34.1 |; 51", 0},
               {L"Unsuppress Feature | Feature Set = UloRefVect 24.1 |; 52", 2},
               {L"Unsuppress Feature | Feature Set = UloRefVect 34.1 |; 53", 4},
               {L"Edit Mirror | Feature = UloRef 42.1 | Features = UloRefVect 24.1 | Plane = UloRef 41.1 |; 54", 3}};
  ExpectVolumes(part, {32 + 4 * one});
  for (const auto& step : steps) {
    SCOPED_TRACE(&step - steps);
    ASSERT_OK(ReplayNext(step.line));
    ExpectVolumes(part, {32 + step.bosses * one});
  }
}

// Where a boss grows out of a wall, the copies of an earlier release had a face after that wall.
TEST(Patterns, OfEarlierReleasesKeepTheNamesOfTheirFaces) {
  Part part;
  std::vector<std::wstring> lines = kStart;
  for (const wchar_t* line :
       {LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "1 cm" |; 20)",
        L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21",
        L"RQxPolylineReq | Points = DoubleVect 3 1 5 1 5 2 3 2 3 1 |; 22", L"NFxProfileCreateReq |; 23",
        LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "5 mm" | Operation = Int 3 | )"
        L"Bodies = UloRefVect 13.2 |; 24",
        LR"(Create Rectangular Pattern | Features = UloRefVect 25.1 | Origin Direction = String "X Axis" | )"
        LR"(Count = String "2" | Spacing = String "5 cm" |; 30)"}) {
    lines.push_back(line);
  }
  // This has to exist before the lines are replayed, since the faces get their names while the
  // features are made.
  const XTxNamingVersionCtrl version(3);
  ASSERT_OK(Replay(part, lines));
  const UloRef<QNxPattern> pattern(LastOf(part));
  const UloRef<QNxBody> body = part->GetPart()->GetBodies().front();
  // The boss runs from x = 3 to 5 and its copy from 8 to 10. The end at x = 3 is buried in the
  // block, yet the matching one at x = 8 is free. That face must carry the name mixed from the
  // second occurrence and the block's wall at x = 4.
  const zox::EntityName wall = FaceAt(body, {4, 0.5, 0.5}).Name(),
                        before = zox::Mix(QNxFeatureFaces::NameOfOccurrence(*pattern, 2), wall);
  const std::vector<std::uint32_t> found = zox::find_pieces(*body->Present(), zox::EntityKind::Face, before);
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(body->Present()->Faces()[found.front()].name, FaceAt(body, {8, 1.5, 1.25}).Name());
}

TEST(Patterns, RepeatNothingThatNeedsThem) {
  std::vector<std::wstring> start = kStart;
  const std::wstring circle = LR"(Origin Axis = String "Z Axis" | Count = String "4" | Angle = String "360 deg" | )";
  start.push_back(L"Create Circular Pattern | " + circle + L"Features = UloRefVect 13.1 |; 30");
  for (const wchar_t* line :
       {LR"(Create Mirror | Features = UloRefVect 31.1 | Origin Plane = String "XY Plane" |; 40)",
        LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 50)",
        L"RQxCircByCtrReq | Center = DoubleVect 1 1 | Radius = Double 0.5 |; 51", L"NFxProfileCreateReq |; 52",
        LR"(Create Extrusion | Profile = UloRef 53.1 | Distance = String "3 cm" | Operation = Int 3 | )"
        L"Bodies = UloRefVect 13.2 |; 53"}) {
    start.push_back(line);
  }
  const std::wstring edit = L"Edit Circular Pattern | Feature = UloRef 31.1 | " + circle + L"Features = UloRefVect ";
  // The pattern 31.1 may not repeat itself, nor the mirror 41.1 that repeats it, nor the boss 54.1
  // that was joined to the body after it. The last two lines also name 13.1, so one feature that
  // does not fit is enough for a refusal.
  ExpectRefused(start, {{edit + L"31.1 |; 60", 0xE04BF275},
                        {edit + L"13.1 41.1 |; 60", 0xE04BF275},
                        {edit + L"13.1 54.1 |; 60", 0xE00D0136}});
}

TEST(Patterns, TakeNothingOfAnotherPart) {
  Part part, other;
  for (Part* each : {&part, &other}) ASSERT_OK(Replay(*each, kStart));
  const UloRef<QNxFeature> own = LastOf(part), foreign = LastOf(other);
  KVxCircularPatternData circle(part->GetPart());
  circle.SetCount(L"2");
  MirrorPatternData mirror(part->GetPart());
  KVxRectPatternData rows(part->GetPart());
  // First the feature is foreign and the axes and plane are the part's own, then the other way
  // round, so each of the two has to be refused by itself.
  for (const bool isFeature : {true, false}) {
    SCOPED_TRACE(isFeature);
    const Part& places = isFeature ? part : other;
    const QNxNodes features{isFeature ? foreign : own};
    circle.SetFeaturesToPattern(features);
    circle.SetAxis(places.Origin<QNxLine3>(L"Z Axis"));
    mirror.SetFeaturesToPattern(features);
    mirror.SetPlane(places.Origin<QNxPlane>(L"YZ Plane"));
    rows.SetFeaturesToPattern(features);
    rows.SetRow(0, {places.Origin<QNxLine3>(L"X Axis"), L"2", L"5 cm"});
    EXPECT_FALSE(part->ProcessChangeRequest(new RQxPartCircularPatternCreateRequest(&circle)).IsOk());
    EXPECT_FALSE(part->ProcessChangeRequest(new RQxPartMirrorPatternCreateRequest(&mirror)).IsOk());
    EXPECT_FALSE(part->ProcessChangeRequest(new RQxPartRectPatternCreateRequest(&rows)).IsOk());
  }
  ExpectVolumes(part, {32});
  ExpectVolumes(other, {32});
}

TEST(Patterns, AreReplayed) {
  Part part;
  ASSERT_OK(Replay(part, kStart));
  part.Save();
  part.Close();
  part.Open();  // the modeler rounds what it joins to a body otherwise when that was read
  ExpectReplays(part, [](KVxPartDoc* document) {
    // Feature, plane and axis are looked up in the document that is passed in and not captured
    // from outside, so the steps are not tied to the objects of one opened part.
    MirrorPatternData mirror(document->GetPart());
    mirror.SetFeaturesToPattern({document->GetPart()->GetAllFeatures().front()});
    mirror.SetPlane(UloRef<QNxPlane>(YLxWorkFeature::FindInOrigin(document->GetPart(), L"YZ Plane")));
    HWX_TRY(document->ProcessChangeRequest(new RQxPartMirrorPatternCreateRequest(&mirror)));
    KVxCircularPatternData circle(document->GetPart());
    circle.SetFeaturesToPattern(mirror.GetFeaturesToPattern());
    circle.SetAxis(UloRef<QNxLine3>(YLxWorkFeature::FindInOrigin(document->GetPart(), L"Z Axis")));
    circle.SetCount(L"3");
    return document->ProcessChangeRequest(new RQxPartCircularPatternCreateRequest(&circle));
  });
}

namespace {
struct RandomPattern : RandomSteps {
  using RandomSteps::RandomSteps;

  void Repeat() {
    const int kind = Below(4);
    const UloRef<QNxFeature> feature = AnyFeature();
    if (feature && feature->FindAttribute<QNxPartitionFeatureChildAttr>()) return;  // nobody sees it
    if (kind == 0) return Mirror(feature);
    if (kind == 1) return RepeatInCircle(feature);
    KVxRectPatternData data(part_->GetPart());
    data.SetFeaturesToPattern({feature});
    data.SetRow(0, {InOrigin<QNxLine3>(L"X Axis"), std::to_wstring(1 + Below(3)), std::to_wstring(Below(4)) + L" cm"});
    Do(new RQxPartRectPatternCreateRequest(&data));
  }

 private:
  void RepeatInCircle(const UloRef<QNxFeature>& feature) {
    KVxCircularPatternData data(part_->GetPart());
    data.SetFeaturesToPattern({feature});
    data.SetAxis(InOrigin<QNxLine3>(L"Z Axis"));
    data.SetCount(std::to_wstring(1 + Below(4)));
    // A factor of 0 gives no turn at all and one of 5 gives 450 degrees, more than the 400 that is
    // refused above, so random steps may also try what a pattern does not take.
    data.SetAngle(std::to_wstring(90 * Below(6)) + L" deg");
    Do(new RQxPartCircularPatternCreateRequest(&data));
  }

  void Mirror(const UloRef<QNxFeature>& feature) {
    MirrorPatternData data(part_->GetPart());
    data.SetFeaturesToPattern({feature});
    data.SetPlane(InOrigin<QNxPlane>(L"YZ Plane"));
    Do(new RQxPartMirrorPatternCreateRequest(&data));
  }
};
const RandomStep kRandom[] = {{"pattern", 2, &RandomPattern::Repeat}};
}  // namespace

namespace {
constexpr double kPi = std::numbers::pi;

// Holes on the points (1, 1), (4, 4) and (7, 1) of a sketch; the first one is the feature that is repeated.
void MakePattern(KVxPartDoc* part) {  // the points are 32.1, 33.1 and 34.1
  ASSERT_OK(Replay(
      part, {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10", L"NFxProfileCreateReq |; 11",
             L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"4 cm\" | Operation = Int 1 |; 12",
             L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"4 cm\" |; 20",
             L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21", L"RQxPointReq | Position = DoubleVect 1 1 |; 22",
             L"Create Hole | Points = UloRefVect 23.1 | Diameter = String \"d = 10 mm\" | Extent = Int 3 |; 23",
             L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 30",
             L"RQxPointReq | Position = DoubleVect 1 1 |; 31", L"RQxPointReq | Position = DoubleVect 4 4 |; 32",
             L"RQxPointReq | Position = DoubleVect 7 1 |; 33",
             L"Create Sketch Driven Pattern | Features = UloRefVect 24.1 | Sketch = UloRef 31.1 | Base Point = UloRef "
             L"32.1 |; 40"}));
  // Each hole has a diameter of 1 and goes through a height of 4, which takes π · 0.5² · 4 = π.
  // The base (1, 1) lies at the first hole, so the copies are shifted by (3, 3) and (6, 0) to the
  // other two points.
  ExpectVolumes(part, {240 - 3 * kPi});
}
// Both flags are false, so neither dependent features nor consumed sketches are asked to go with
// the point. As with other fatal assertions of GoogleTest, the function has to return void, and a
// failure in here ends this helper only, not the test that called it.
void Delete(const std::wstring& point) {
  ASSERT_OK(ReplayNext(L"Delete Feature | Node Set = UloRefVect " + point +
                       L" | Delete Dependent Features = Bool false | Delete Consumed Sketches = Bool false |; 50"));
}
}  // namespace

TEST(SketchPattern, FollowsWhenAPointGoes) {
  Part part;
  MakePattern(part);
  Delete(L"33.1");
  ExpectVolumes(part, {240 - 2 * kPi});
}

// All places count from the base: with another one in its place they would all move.
TEST(SketchPattern, DoesNotMoveWhenItsBaseGoes) {
  Part part;
  MakePattern(part);
  Delete(L"32.1");
  // The diameter belongs to the hole that is repeated, so this change reaches the pattern too. The
  // edit itself succeeds, and the pattern tells through its health that its base is gone.
  ASSERT_OK(ReplayNext(L"Edit Parameter | Name = String \"d\" | Text = String \"12 mm\" |; 60"));
  EXPECT_FALSE(part->GetPart()->GetAllFeatures().back()->IsHealthy());
}

/*
 * Winds profiles about an axis into coils and compares the results with volumes, boxes and areas
 * worked out from the sizes. Coils come about in two ways: from transcript lines, which Line and
 * Coil put together and Replay runs in order, or from a CoilData that create, query and edit
 * requests carry. A line names earlier objects by number, so the sketch and its profile must come
 * before the coil, with counters that fit. Plain coordinates are in centimetres, so "10 mm" in a
 * line is 1 in an expected value. Many tests share one square, 5 from the Y axis, so their volumes
 * are multiples or fractions of kWound. RandomCoil at the end offers the same requests as random
 * steps.
 */
#include <map>
#include <numbers>

#include "Request/Coil/CoilRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "support/StoredForm.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/FeatureEventUtil.h"
#include "yl/feature/FeaturePreview.h"
#include "yl/feature/SketchRequests.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"

namespace {
constexpr double kPi = std::numbers::pi;
using Lines = std::vector<std::wstring>;
using Changes = std::map<std::wstring, std::wstring>;

// Inputs on a line, some of them other than usual.
std::wstring Line(const std::wstring& name, const Changes& changes, int counter) {
  // The array fixes the order in which the inputs appear on the line. An input that is not listed
  // here, such as Affected Solid or Feature, can still be given through the changes and then comes
  // last.
  static constexpr const wchar_t* usual[][2] = {
      {L"Profile", L"UloRef 12.1"},
      {L"Origin Axis", LR"(String "Y Axis")"},
      {L"Operation", L"Int 1"},
      {L"Type", L"Int 0"},
      {L"Reverse", L"Bool false"},
      {L"Rotation", L"Bool true"},
      {L"Pitch", LR"(String "10 mm")"},
      {L"Height", LR"(String "30 mm")"},
      {L"Revolutions", LR"(String "3")"},
      {L"Taper Angle", LR"(String "0 deg")"},
      {L"Start Condition", L"Bool false"},
      {L"Start Transition Angle", LR"(String "90 deg")"},
      {L"Start Flat Angle", LR"(String "90 deg")"},
      {L"End Condition", L"Bool false"},
      {L"End Transition Angle", LR"(String "90 deg")"},
      {L"End Flat Angle", LR"(String "90 deg")"},
  };
  std::wstring line = name + L" |";
  // A copy, because each change that is used up is erased from it. What is left after the loop are
  // the inputs that the usual list does not know.
  Changes own = changes;
  for (const auto& [key, value] : usual) {
    const auto change = own.find(key);
    line += L' ' + std::wstring(key) + L" = " + (change == own.end() ? value : change->second) + L" |";
    if (change != own.end()) own.erase(change);
  }
  // The leftovers come out in the order of their keys, since the map is sorted.
  for (const auto& [key, value] : own) line += L' ' + key + L" = " + value + L" |";
  return line + L"; " + std::to_wstring(counter);
}
std::wstring Coil(const Changes& changes, int counter = 12) { return Line(L"Create Coil Feature", changes, counter); }

// A square of 0.4, 5 from the Y axis
const Lines kSquare = {L"RQxPolylineReq | Points = DoubleVect 4.8 0 5.2 0 5.2 0.4 4.8 0.4 4.8 0 |; 10",
                       L"NFxProfileCreateReq |; 11"};
// Area of the square times the way of its centre: 0.16 times a circle of radius 5 times 3 turns,
// about 15.08. The pitch has no part in it, so coils that differ only in pitch or height share
// this volume.
constexpr double kWound = 0.16 * 2 * kPi * 5 * 3;

// Takes the first list by value, so that shared lines such as kSquare stay as they are.
Lines After(Lines lines, const Lines& more) {
  lines.insert(lines.end(), more.begin(), more.end());
  return lines;
}

BBox BoxOf(const UloRef<QNxBody>& body) { return zox::BoxOf(*body->Present()); }
// Needs a document that already has a body, so call it only after the coil has been made.
UloRef<QNxBody> LastBody(KVxPartDoc* document) { return document->GetPart()->GetBodies().back(); }
}  // namespace

TEST(Coil, WindsByTwoOfItsSizes) {
  // A flat angle of 90 degrees winds without rising, and a transition of 90 degrees rises at half
  // the pitch on average. Of 3 turns, 0.25 at each end stays level, 0.25 at each end rises 0.125
  // and the 2 between rise 2, which makes 2.25. With pitch 1 and height 3 given instead, the ends
  // need 0.75 turns more than a plain coil, so it winds 3.75.
  const Changes flat = {{L"Start Condition", L"Bool true"}, {L"End Condition", L"Bool true"}};
  // An insert keeps a key that is already there, so on a clash the first map would win over the
  // second. The comma hands back the changed copy.
  const auto with = [](Changes changes, const Changes& more) {
    return changes.insert(more.begin(), more.end()), changes;
  };
  // Types 0 to 2 take two of pitch, revolutions and height, and the third follows: 25 mm at a
  // pitch of 10 mm are 2.5 turns. Type 3 does not rise; its pitch widens the radius from 5 to 8
  // over 3 turns, a mean of 6.5 and so 1.3 times the volume. A taper of 45 degrees gives the same
  // factor, as the radius grows by 3 over a height of 3. The spiral's 95 degrees show that it
  // ignores the taper.
  const struct {
    const char* name;
    Changes changes;
    double from, to;  // where the first and the last profile begin
    double volume = kWound;
  } cases[] = {
      {"pitch and revolutions", {}, 0, 3},
      {"revolutions and height", {{L"Type", L"Int 1"}, {L"Height", LR"(String "24 mm")"}}, 0, 2.4},
      {"pitch and height", {{L"Type", L"Int 2"}, {L"Height", LR"(String "25 mm")"}}, 0, 2.5, kWound * 2.5 / 3},
      {"spiral", {{L"Type", L"Int 3"}, {L"Taper Angle", LR"(String "95 deg")"}}, 0, 0, kWound * 1.3},
      {"downwards", {{L"Reverse", L"Bool true"}}, -3, 0},
      {"left-handed", {{L"Rotation", L"Bool false"}}, 0, 3},
      {"widening", {{L"Taper Angle", LR"(String "45 deg")"}}, 0, 3, kWound * 1.3},
      {"flat ends", flat, 0, 2.25},
      {"flat ends, height", with(flat, {{L"Type", L"Int 1"}}), 0, 3},
      {"flat ends, no revolutions", with(flat, {{L"Type", L"Int 2"}}), 0, 3, kWound * 3.75 / 3},
  };
  for (const auto& test : cases) {
    // Puts the name of the case into a failure message, as the checks below are the same for each
    // case.
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(Replay(part, After(kSquare, {Coil(test.changes)})));
    ExpectVolumes(part, {test.volume}, 1e-4);
    const BBox box = BoxOf(LastBody(part));
    // The square starts at y = 0 and is 0.4 high, so the box reaches from the lower end of the
    // coil to 0.4 above the upper one. Downwards, that is from -3 to 0.4.
    EXPECT_NEAR(box.Min().y, test.from, 1e-6);
    EXPECT_NEAR(box.Max().y, test.to + 0.4, 1e-6);
    ExpectStored(part);
  }
}

// A volume or a height cannot tell a left-handed coil from a right-handed one, so this test looks
// at where a quarter turn ends.
TEST(Coil, TurnsLikeAScrew) {
  for (const bool isLeft : {false, true}) {
    for (const bool goesDown : {false, true}) {
      Part part;
      ASSERT_OK(Replay(part, After(kSquare, {Coil({{L"Revolutions", LR"(String "0.25")"},
                                                   {L"Rotation", isLeft ? L"Bool false" : L"Bool true"},
                                                   {L"Reverse", goesDown ? L"Bool true" : L"Bool false"}})})));
      // Right-handed it goes from the X axis away from the Z axis when it rises along the Y axis.
      const BBox box = BoxOf(LastBody(part));
      // The outer edge of the square, at x = 5.2, lands on the Z axis after 90 degrees. Changing
      // both the hand and the direction cancels out: right-handed upwards and left-handed
      // downwards end at z = -5.2, the other two at 5.2.
      EXPECT_NEAR(isLeft == goesDown ? box.Min().z : box.Max().z, isLeft == goesDown ? -5.2 : 5.2, 1e-6);
    }
  }
}

TEST(Coil, ChangesBodies) {
  // A shaft of radius 5 and height 5 on the Y axis
  const Lines shaft = {
      L"RQxPolylineReq | Points = DoubleVect 0 0 5 0 5 5 0 5 0 0 |; 10", L"NFxProfileCreateReq |; 11",
      LR"(Create Revolution | Profile = UloRef 12.1 | Origin Axis = String "Y Axis" | Operation = Int 1 |; 12)",
      LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)"};
  // The groove is a triangle that lies inside the shaft with one side on its surface. The bead is
  // a rectangle with one half inside and the other outside. Over 3 turns of pitch 1 both stay
  // between y = 0.7 and y = 4.3, clear of the ends of the shaft at 0 and 5.
  const std::wstring groove = L"RQxPolylineReq | Points = DoubleVect 5 0.7 5 1.3 4.6 1 5 0.7 |; 21",
                     bead = L"RQxPolylineReq | Points = DoubleVect 4.5 0.7 5.5 0.7 5.5 1.3 4.5 1.3 4.5 0.7 |; 21",
                     profile = L"NFxProfileCreateReq |; 22";
  const auto coil = [](int operation, Changes changes = {}) {
    changes[L"Operation"] = L"Int " + std::to_wstring(operation);
    changes[L"Profile"] = L"UloRef 23.1";
    return Coil(changes, 23);
  };
  // Each is area times the circle of its centroid times 3 turns. The triangle has an area of 0.6 *
  // 0.4 / 2 = 0.12, and its centroid lies a third of its depth below the surface, at 5 - 0.4 / 3.
  // Each half of the bead is 0.5 by 0.6, so 0.3, with centres at 4.75 and 5.25.
  const double all = 125 * kPi, cut = 0.12 * 2 * kPi * (5 - 0.4 / 3) * 3, inside = 0.3 * 2 * kPi * 4.75 * 3,
               outside = 0.3 * 2 * kPi * 5.25 * 3;
  // A join adds just the outer half of the bead, since the inner half is already shaft, and an
  // intersection keeps just the inner half. Operation 1 leaves the shaft alone and adds a body
  // with both halves, which overlaps it.
  const struct {
    const char* name;
    std::wstring sketch, coil;
    std::vector<double> volumes;
  } cases[] = {
      {"cut", groove, coil(2), {all - cut}},
      {"join", bead, coil(3), {all + outside}},
      {"intersect", bead, coil(4), {inside}},
      {"beside", bead, coil(1), {all, inside + outside}},
      {"join to a chosen body", bead, coil(3, {{L"Affected Solid", L"UloRef 13.2"}}), {all + outside}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(Replay(part, After(shaft, {test.sketch, profile, test.coil})));
    ExpectVolumes(part, test.volumes, 1e-3);
    ExpectStored(part);
  }
  // A spring on its rod touches it along a line: there is no sound body of both.
  const std::wstring wire = L"RQxCircByCtrReq | Center = DoubleVect 5.3 1 | Radius = Double 0.3 |; 21";
  // The circle has its centre at 5.3 and a radius of 0.3, so it meets the shaft at x = 5 and
  // nowhere deeper.
  ExpectRefused(After(shaft, {wire, profile}), {{coil(3), 0xE04B6360}});
}

// The pitch is an expression of the shaft's length, and the shaft's diameter has a name too.
// Editing either has to rebuild the shaft first and then cut the coil anew from the new body.
TEST(Coil, FollowsTheFeatureBeforeIt) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XZ Plane" |; 10)",
       L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 5 |; 11",
       LR"(RQxDiameterDimensionReq | Arc = UloRef 12.1 | Diameter = String "shaft = 100 mm" |; 12)",
       L"NFxProfileCreateReq |; 13",
       LR"(Create Extrusion | Profile = UloRef 14.1 | Distance = String "length = 50 mm" | Operation = Int 1 |; 14)",
       LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
       L"RQxPolylineReq | Points = DoubleVect 4.8 0.5 7 0.5 7 0.9 4.8 0.9 4.8 0.5 |; 21", L"NFxProfileCreateReq |; 22",
       Coil({{L"Profile", L"UloRef 23.1"}, {L"Operation", L"Int 2"}, {L"Pitch", LR"(String "length / 5")"}}, 23)}));
  const auto expectGroove = [&](double radius, double length) {
    // The profile reaches out to 7, beyond the shaft, so the cut takes a ring from 4.8 to the
    // surface, 0.4 high, for each of 3 turns. Radius 5 gives 0.4 * 0.2 * 9.8 * 3 * pi, about 7.39.
    // A longer shaft raises the pitch from 1 to 1.2 but leaves this volume alone.
    const double groove = 0.4 * (radius - 4.8) * kPi * (radius + 4.8) * 3;
    ExpectVolumes(part, {kPi * radius * radius * length - groove}, 1e-3);
  };
  expectGroove(5, 5);
  // The value is a diameter, so 110 mm makes the radius 5.5.
  ASSERT_OK(Edit(part, L"shaft", L"110 mm"));
  expectGroove(5.5, 5);
  ASSERT_OK(Edit(part, L"length", L"60 mm"));
  expectGroove(5.5, 6);
}

// Operation 5 takes a path that need not close. Its result is the output body of the feature, not
// an entry in the state that holds the bodies of a solid coil.
TEST(Coil, OfAnOpenProfileIsASurface) {
  Part part;
  const Lines lines = {L"RQxPolylineReq | Points = DoubleVect 4 0 5 0 5 0.5 |; 10",
                       L"RQxProfileFromPathCreateReq |; 11",
                       Coil({{L"Operation", L"Int 5"}, {L"Revolutions", LR"(String "2")"}})};
  ASSERT_OK(Replay(part, lines));
  const UloRef<QNxFeature> coil = part->GetPart()->GetAllFeatures().front();
  EXPECT_TRUE(coil->IsSurfaceFeature());
  EXPECT_FALSE(coil->GetStates()[QNxCoilState::kBodies]);
  const UloRef<QNxBody> sheet = coil->GetOutputBody();
  // Has to stop the test here, since the lines below reach through both the body and its present
  // shape.
  ASSERT_TRUE(sheet && sheet->Present());
  EXPECT_EQ(sheet->GetType(), OWx::eSurface);
  EXPECT_EQ(sheet->Present()->Faces().size(), 8u);
  // The path has a piece of length 1 with its middle at radius 4.5 and one of 0.5 at radius 5,
  // each wound twice, about 87.96 in all. The first piece also climbs while it turns, which adds
  // some 0.04 to the true area, hence the wide tolerance.
  EXPECT_NEAR(MeasuresOf(sheet).area, (4.5 + 0.5 * 5) * 2 * kPi * 2, 0.1);
  ExpectStored(part);
}

TEST(Coil, RefusesWhatItCannotDo) {
  const std::wstring straight = LR"(String "90 deg")", minus = LR"(String "-90 deg")";
  // Some limits follow from the sizes. A pitch of 4 mm equals the height of the square, so
  // neighbouring turns meet. A taper of -70 degrees narrows by about 8.2 over a height of 3, more
  // than the 4.8 there is to the axis. A flat start needs 0.25 turns for the flat and 0.25 for the
  // transition, so 0.4 turns are too few. The circle reaches from x = -0.2 to 0.4, across the
  // axis. A taper of 90 degrees has no finite slope.
  ExpectRefused(kSquare,
                {
                    {Coil({{L"Profile", L"UloRef 99.1"}}), 0xE04B6360},
                    {Coil({{L"Origin Axis", LR"(String "None")"}}), 0xE04BF040},
                    {Coil({{L"Type", L"Int 4"}}), 0xE04B6360},
                    {Coil({{L"Type", L"Int -1"}}), 0xE04B6360},
                    {Coil({{L"Pitch", LR"(String "0")"}}), 0xE04B5828},
                    {Coil({{L"Pitch", LR"(String "3 deg")"}}), 0xE04B5828},
                    {Coil({{L"Revolutions", LR"(String "-1")"}}), 0xE04B5828},
                    {Coil({{L"Type", L"Int 1"}, {L"Height", LR"(String "0")"}}), 0xE04B5828},
                    {Coil({{L"Revolutions", LR"(String "nan")"}}), 0xE04B5828},
                    {Coil({{L"Revolutions", LR"(String "1e9")"}}), 0xE04B6360},
                    {Coil({{L"Pitch", LR"(String "1e30 mm")"}}), 0xE04B6360},
                    {Coil({{L"Pitch", LR"(String "1e-9 mm")"}}), 0xE04B6360},
                    {Coil({{L"Taper Angle", straight}}), 0xE04B5828},
                    {Coil({{L"Taper Angle", minus}}), 0xE04B5828},
                    {Coil({{L"End Flat Angle", LR"(String "wide")"}}), 0xE04B6360},  // not used, but made
                    {Coil({{L"Operation", L"Int 2"}}), 0xE04B6360},                  // there is no body
                    {Coil({{L"Pitch", LR"(String "4 mm")"}}), 0xE04B6360},           // runs into itself
                    {Coil({{L"Taper Angle", LR"(String "-70 deg")"}}), 0xE04B6360},  // and over the axis
                    {Coil({{L"Start Condition", L"Bool true"}, {L"Revolutions", LR"(String "0.4")"}}), 0xE04B6360},
                    {{LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
                      L"RQxCircByCtrReq | Center = DoubleVect 0.1 1 | Radius = Double 0.3 |; 21",
                      L"NFxProfileCreateReq |; 22", Coil({{L"Profile", L"UloRef 23.1"}}, 23)},
                     0xE04B6360},  // round the axis
                });
  Part part;
  // Tells a request without any data from one whose data was never filled in: creating answers
  // each with its own code, and so do editing and querying.
  CoilData empty(part->GetPart());
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCoilCreateRequest).Code(), 0xE04B6360);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCoilCreateRequest(&empty)).Code(), 0xE04B5839);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCoilEditRequest(&empty)).Code(), 0xE04B6362);
  EXPECT_EQ(part->ProcessNoTxnRequest(new RQxCoilQueryRequest).Code(), 0xE04B6361);
}

TEST(Coil, ThatRunsIntoItselfLaterIsSick) {
  Part part;
  // The pitch gets a name, so that it can be edited later without touching the coil's own request.
  ASSERT_OK(Replay(part, After(kSquare, {Coil({{L"Pitch", LR"(String "pitch = 10 mm")"}})})));
  const UloRef<QNxFeature> coil = part->GetPart()->GetAllFeatures().front();
  // At 3 mm the turns, 4 mm high, overlap. The edit does not remove the coil but leaves it
  // comatose, and the reason is the last argument of the result.
  EXPECT_EQ(Edit(part, L"pitch", L"3 mm").Arguments().back(), HWxResult::GetStringFromId(0xE00C0011));
  EXPECT_TRUE(coil->IsComatose());
  // A pitch that fits brings the same feature back. The volume is again kWound although the pitch
  // is now 15 mm, as the 3 turns have not changed.
  ASSERT_OK(Edit(part, L"pitch", L"15 mm"));
  EXPECT_FALSE(coil->IsComatose());
  ExpectVolumes(part, {kWound}, 1e-4);
}

namespace {
SmartPtr<GZxSelection> Pick(const UloRef<QNxLine3>& axis) { return new YLxWorkaxisSelection({axis}, {}); }
// The index counts lines only, in the order of the sketch, because other geometry is dropped
// first. An index past the last line throws.
SmartPtr<GZxSelection> Pick(const UloRef<QNxPlanarSketch>& sketch, std::size_t curve) {
  std::vector<UloRef<QNxGeometry2>> lines = sketch->GetGeometries();
  std::erase_if(lines, [](const auto& geometry) { return !UloRef<QNxLine2>(geometry); });
  return new NFxCurveSelection(sketch, lines.at(curve), {}, {});
}
UloRef<QNxProfile> MakeProfile(KVxPartDoc* document, const UloRef<QNxPlanarSketch>& sketch) {
  // The request is held in a pointer of its own, since the profile can be read from it only after
  // it has run. A failure is reported but does not stop the caller.
  const SmartPtr<NFxProfileCreateReq> request = new NFxProfileCreateReq;
  request->SetSketch(sketch);
  EXPECT_OK(document->ProcessChangeRequest(request));
  return request->GetProfile();
}
// The same square as kSquare, for tests that work with requests instead of lines.
HWxResult DrawSquare(KVxPartDoc* document, const UloRef<QNxPlanarSketch>& sketch) {
  return document->ProcessChangeRequest(
      new RQxPolylineReq(sketch, {{4.8, 0}, {5.2, 0}, {5.2, 0.4}, {4.8, 0.4}, {4.8, 0}}));
}
}  // namespace

TEST(Coil, IsReadEditedAndReplayed) {
  Part part;
  ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(DrawSquare(document, document->GetBaseSketch()));
    CoilData data(document->GetPart());
    data.SetProfile(MakeProfile(document, document->GetBaseSketch()));
    data.GetAxisSelSet()->Add(Pick(part.Origin<QNxLine3>(L"Y Axis")));
    // The sign is dropped: the query below reads back "10". A plain number counts as millimetres
    // here, since 25 mm of height later make 2.5 turns.
    data.SetPitchValue(-10.0);
    const SmartPtr<RQxCoilCreateRequest> create = new RQxCoilCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    const UloRef<QNxFeature> coil = create->GetFeature();
    // Revolutions were not set, so the default of one turn applies, a third of kWound.
    ExpectVolumes(document, {kWound / 3}, 1e-4);
    EXPECT_TRUE(document->GetBaseSketch()->IsConsumed());

    CoilData read(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new RQxCoilQueryRequest(coil, &read)));
    EXPECT_EQ(read.GetProfile(), data.GetProfile());
    EXPECT_EQ(read.GetBoolOp(), QNxOperationEnum::E_Base);
    EXPECT_FALSE(read.GetSelectedBody());
    EXPECT_EQ(read.GetPitchValue(), L"10");
    EXPECT_EQ(read.GetRevolutionsValue(), L"1.00");
    EXPECT_EQ(read.GetAxisSelSet()->Count(), 1u);
    // The centroid is that of the square, which spans 4.8 to 5.2 and 0 to 0.4.
    EXPECT_EQ(read.GetProfileCentroid(), WrgPoint3d(5, 0.2, 0));

    // Its own body stays with another size and type.
    const UloRef<QNxBody> body = LastBody(document);
    read.SetCoilType(CoilData::E_PitchAndHeight);
    read.SetHeightValue(L"25 mm");
    HWX_TRY(document->ProcessChangeRequest(new RQxCoilEditRequest(&read)));
    ExpectVolumes(document, {kWound * 2.5 / 3}, 1e-4);
    EXPECT_EQ(LastBody(document), body);
    // A size that the type does not use becomes an internal parameter. With pitch and height
    // given, revolutions turn internal and height is an input.
    EXPECT_TRUE(coil->State<QNxReal>(QNxCoilState::kRevolutions)->IsInternalParameter());
    EXPECT_FALSE(coil->State<QNxReal>(QNxCoilState::kHeight)->IsInternalParameter());
    return {};
  });
  ExpectStored(part);
}

TEST(Coil, WindsAboutALineOfASketch) {
  Part part;
  ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPlanarSketch> axis = document->GetBaseSketch();
    // The first line runs along x = 1 and serves as the axis, which puts the centre of the square
    // at a radius of 4 instead of 5. That is the factor 4 / 5 in the volumes below; with two turns
    // it becomes 8 / 5.
    HWX_TRY(document->ProcessChangeRequest(new RQxPolylineReq(axis, {{1, 0}, {1, 3}, {2, 3}})));
    const SmartPtr<RQxSketchOnWorkplaneReq> sketch =
        new RQxSketchOnWorkplaneReq(document->GetPart(), part.Origin<QNxPlane>(L"XY Plane"));
    HWX_TRY(document->ProcessChangeRequest(sketch));
    HWX_TRY(DrawSquare(document, sketch->GetSketch()));
    CoilData data(document->GetPart());
    data.SetProfile(MakeProfile(document, sketch->GetSketch()));
    data.GetAxisSelSet()->Add(Pick(axis, 0));
    data.SetPitchValue(10);
    const SmartPtr<RQxCoilCreateRequest> create = new RQxCoilCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    ExpectVolumes(document, {kWound / 3 * 4 / 5}, 1e-4);
    // Both sketches stand under the coil, the one with the profile and the one that only lends its
    // line as axis.
    EXPECT_NE(ShownTree(document).find("\n  Coil1\n    Sketch1\n    Sketch2\n"), std::string::npos);

    CoilData read(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new RQxCoilQueryRequest(create->GetFeature(), &read)));
    read.SetRevolutionsValue(2);
    HWX_TRY(document->ProcessChangeRequest(new RQxCoilEditRequest(&read)));
    ExpectVolumes(document, {kWound / 3 * 8 / 5}, 1e-4);
    EXPECT_TRUE(axis->IsConsumed());

    // An edit without an axis is refused. The same data can be used again once it has a selection,
    // and as the coil then winds about the Y axis, the sketch that held the old axis is free
    // again.
    read.GetAxisSelSet()->RemoveAll();
    EXPECT_EQ(document->ProcessChangeRequest(new RQxCoilEditRequest(&read)).Code(), 0xE04B6362);
    read.GetAxisSelSet()->Add(Pick(part.Origin<QNxLine3>(L"Y Axis")));
    HWX_TRY(document->ProcessChangeRequest(new RQxCoilEditRequest(&read)));
    ExpectVolumes(document, {kWound / 3 * 2}, 1e-4);
    EXPECT_FALSE(axis->IsConsumed());
    return {};
  });
  ExpectStored(part);
}

TEST(Coil, RunsARequestForItsProfile) {
  Part part;
  ASSERT_OK(DrawSquare(part, part->GetBaseSketch()));
  CoilData data(part->GetPart());
  // The data carries a request for a profile instead of a profile. Handing the coil's request to
  // the document is refused in that state, while running Execute directly makes the profile and
  // then the coil.
  data.SetProfileReq(new NFxProfileCreateReq);
  data.GetProfileReq()->SetSketch(part->GetBaseSketch());
  data.GetAxisSelSet()->Add(Pick(part.Origin<QNxLine3>(L"Y Axis")));
  data.SetPitchValue(L"1 cm");
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCoilCreateRequest(&data)).Code(), 0xE04B5839);
  const SmartPtr<GZxChangeRequest> create = new RQxCoilCreateRequest(&data);
  ASSERT_OK(create->Execute(part));
  ExpectVolumes(part, {kWound / 3}, 1e-4);
}

TEST(Coil, OfAPartEndsTheEditingOfItsSketch) {
  Part part;
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // The square is only 0.05 high because no sizes are set below. The default pitch of 1.00 is 0.1
  // in these coordinates, so the usual square of 0.4 would run into itself.
  ASSERT_OK(part->ProcessChangeRequest(
      new RQxPolylineReq(part->GetBaseSketch(), {{5, 0}, {5.05, 0}, {5.05, 0.05}, {5, 0.05}, {5, 0}})));
  CoilData data(part->GetPart());
  data.SetProfile(MakeProfile(part, part->GetBaseSketch()));
  data.GetAxisSelSet()->Add(Pick(part.Origin<QNxLine3>(L"Y Axis")));
  ASSERT_TRUE(part->GetCommandCtx(true)->IsEnabled());
  // Recording starts after the sketch and profile are made, and the line looked at is the last one
  // recorded.
  transcript->StartRecording();
  ASSERT_OK(part->ProcessChangeRequest(new KVxCoilCreateRequest(&data)));
  transcript->StopRecording();
  EXPECT_FALSE(part->GetCommandCtx(true)->IsEnabled());
  const std::string line = HWxText::ToUtf8(transcript->RecordedLines().back());
  EXPECT_NE(line.find("] Create Coil Feature | Profile = "), std::string::npos) << line;
  // Sizes nobody set are still written, with their defaults, and so is the missing body as a null
  // reference. The order matches the usual list in Line, with Affected Solid at the end.
  EXPECT_NE(line.find(R"( | Operation = Int 1 | Type = Int 0 | Reverse = Bool false | Rotation = Bool true)"
                      R"( | Pitch = String "1.00" | Height = String "1.00" | Revolutions = String "1.00")"
                      R"( | Taper Angle = String "0.00" | Start Condition = Bool false)"
                      R"( | Start Transition Angle = String "0.00" | Start Flat Angle = String "0.00")"
                      R"( | End Condition = Bool false | End Transition Angle = String "0.00")"
                      R"( | End Flat Angle = String "0.00" | Affected Solid = UloRef null |)"),
            std::string::npos)
      << line;
}

namespace {
// Keeps the events in the order they arrive, so a test can check both their number and their
// sequence.
struct Events : FeatureEventUtil::Listener {
  HWxResult OnEntityEvent(const FeatureEventUtil::Event& event) override {
    heard.push_back(event);
    return {};
  }
  std::vector<FeatureEventUtil::Event> heard;
};
}  // namespace

TEST(Coil, TellsWhatItConsistsOf) {
  using namespace QNxCoilState;
  Part part;
  ASSERT_OK(Replay(part, kSquare));
  // Made after the square has been replayed, so that the two events counted below belong to the
  // coil.
  Events events;
  ASSERT_OK(ReplayNext(Coil({{L"Type", L"Int 1"}, {L"Start Condition", L"Bool true"}})));
  const UloRef<QNxFeature> coil = part->GetPart()->GetAllFeatures().front();
  ASSERT_EQ(events.heard.size(), 2u);
  EXPECT_EQ(events.heard[0].objectType, 0x5005E00u);
  EXPECT_EQ(events.heard[1].node, UloRef<QNxNode>(coil));

  const auto bodies = coil->State<QNxBodyStateSet>(kBodies);
  const UloRef<QNxNode> matched = bodies->GetCollector()->Inputs().front();
  // The position in this list is the number after the dot: the first entry is 13.1, the coil
  // itself. A nullptr marks a number under which no object is to be found. Transcripts refer to
  // objects by these numbers, so changing the order would make their references point elsewhere.
  const std::vector<UloRef<UloIDed>> expected = {coil,
                                                 nullptr,
                                                 coil->State<QNxLine3>(kAxis),
                                                 nullptr,
                                                 nullptr,
                                                 coil->State<QNxOperationEnum>(kOperation),
                                                 nullptr,
                                                 coil->State<QNxReal>(kPitch),
                                                 coil->State<QNxReal>(kHeight),
                                                 coil->State<QNxReal>(kRevolutions),
                                                 coil->State<QNxReal>(kTaper),
                                                 coil->State<QNxReal>(kStartTransition),
                                                 coil->State<QNxReal>(kStartFlat),
                                                 coil->State<QNxReal>(kEndTransition),
                                                 coil->State<QNxReal>(kEndFlat),
                                                 bodies,
                                                 bodies->GetCollector(),
                                                 matched,
                                                 matched->Inputs().front()};
  for (std::size_t i = 0; i < expected.size(); ++i) {
    UloRef<UloIDed> named;
    const std::wstring line = L"| Object = UloRef 13." + std::to_wstring(i + 1) + L" |";
    const HWxResult found = SVxUtil::GetTranscriptMgr()->GetUloRef(line, L"Object", named);
    // A failed lookup and an empty result both count as null, to compare with the nullptr entries.
    EXPECT_EQ(found.IsOk() && named ? named : UloRef<UloIDed>(), expected[i]) << i + 1;
  }
  std::vector<std::size_t> internal;
  // Relies on the sizes lying between these two positions. A state that is not a real number comes
  // back empty and is passed over.
  for (std::size_t at = kPitch; at <= kEndFlat; ++at) {
    const auto value = coil->State<QNxReal>(at);
    if (value && value->IsInternalParameter()) internal.push_back(at);
  }
  // Type 1 takes revolutions and height, so the pitch is internal. The start is flat and uses its
  // two angles, while the end is not and its angles are internal.
  EXPECT_EQ(internal, (std::vector<std::size_t>{kPitch, kEndTransition, kEndFlat}));
}

// The preview of a host: what the request would make, which is then taken back.
TEST(Coil, IsSeenBeforeItIsMade) {
  Part part;
  ASSERT_OK(DrawSquare(part, part->GetBaseSketch()));
  CoilData data(part->GetPart());
  data.SetProfile(MakeProfile(part, part->GetBaseSketch()));
  data.GetAxisSelSet()->Add(Pick(part.Origin<QNxLine3>(L"Y Axis")));
  data.SetPitchValue(10);
  data.SetTaperAngleValue(L"20 deg");
  // Taken after the profile exists, so that any difference later could only come from the preview.
  const StoredForm before(*part->GetUloDb());
  std::vector<ZOxBODY> seen;
  ASSERT_OK(PreviewBodies(part->GetPart(), new RQxCoilCreateRequest(&data), seen));
  EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
  ASSERT_EQ(seen.size(), 1u);
  zox::Measures measures;
  ASSERT_OK(zox::Measure(*seen.front().Topology(), measures));
  // A second request with the same data makes the coil for good. Its volume must equal that of the
  // previewed body almost exactly, which shows that both went through the same construction.
  ASSERT_OK(part->ProcessChangeRequest(new RQxCoilCreateRequest(&data)));
  ExpectVolumes(part, {measures.volume}, 1e-9);
}

// An edit leaves the body of a surface as it is: there is none when the coil was made as a solid.
TEST(Coil, ThatWasMadeAsASolidBecomesNoSurface) {
  Part part;
  ASSERT_OK(Replay(part, After(kSquare, {Coil({})})));
  const auto edit = [](int operation) {
    return Line(L"Edit Coil", {{L"Feature", L"UloRef 13.1"}, {L"Operation", L"Int " + std::to_wstring(operation)}}, 20);
  };
  // The refused edit must leave the solid whole, which the volume confirms.
  EXPECT_EQ(ReplayNext(edit(5)).Code(), 0xE04B6362);
  ExpectVolumes(part, {kWound}, 1e-4);

  Part other;
  ASSERT_OK(Replay(other, After(kSquare, {Coil({{L"Operation", L"Int 5"}})})));
  // The other direction works: a coil made as a surface may become a solid. ReplayNext is given no
  // part and carries on with the one replayed last, so the replay into the other part has to come
  // first.
  ASSERT_OK(ReplayNext(edit(1)));
  ExpectVolumes(other, {kWound}, 1e-4);
  ExpectStored(other);
}

TEST(Coil, ThatJoinsABodyIsReadAsSuch) {
  Part part;
  ASSERT_OK(Replay(part, After(kSquare, {Coil({})})));
  const UloRef<QNxFeature> coil = part->GetPart()->GetAllFeatures().front();
  CoilData data(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxCoilQueryRequest(coil, &data)));
  data.SetBoolOp(QNxOperationEnum::E_Join);
  // The only body in the part is the coil's own, which it cannot join. The data survives the
  // refusal and is corrected below.
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCoilEditRequest(&data)).Code(), 0xE04B6362) << "there is none to join";
  data.SetBoolOp(QNxOperationEnum::E_Base);
  data.SetCoilType(CoilData::E_Spiral);
  ASSERT_OK(part->ProcessChangeRequest(new RQxCoilEditRequest(&data)));
  // A spiral has no height and ignores the taper, and without a flat end its angle is unused too,
  // so all three are internal.
  for (const std::size_t position : {QNxCoilState::kHeight, QNxCoilState::kTaper, QNxCoilState::kEndFlat}) {
    EXPECT_TRUE(coil->State<QNxReal>(position)->IsInternalParameter()) << position;
  }
}

TEST(CoilData, KeepsWhatItIsGiven) {
  CoilData data;
  EXPECT_FALSE(data.GetFragment());
  EXPECT_FALSE(data.GetSketch());
  EXPECT_EQ(data.GetProfileCentroid(), WrgPoint3d());
  EXPECT_EQ(data.GetPitchName(), L"Pitch");
  EXPECT_EQ(data.GetEndFlatAngName(), L"End Flat Angle");
  // A pitch loses its sign, but a taper keeps it, since a negative taper narrows the coil.
  data.SetPitchValue(-2.5);
  data.SetTaperAngleValue(-2.5);
  data.SetRevolutionsValue(0.1);
  EXPECT_EQ(data.GetPitchValue() + L' ' + data.GetTaperAngleValue() + L' ' + data.GetRevolutionsValue(),
            L"2.5 -2.5 0.1");
  // Asking twice gives the same set, so a selection added through one call is seen by the next.
  EXPECT_EQ(data.GetAxisSelSet(), data.GetAxisSelSet());

  // The requests for a profile and the profile itself take each other's place.
  Part part;
  ASSERT_OK(DrawSquare(part, part->GetBaseSketch()));
  const UloRef<QNxProfile> profile = MakeProfile(part, part->GetBaseSketch());
  data.SetProfile(profile);
  EXPECT_EQ(data.GetLoops().size(), 1u);
  EXPECT_EQ(data.GetSketch(), part->GetBaseSketch());
  // Setting either one clears the other, so the data never holds both a finished profile and a
  // request for one.
  data.SetProfileReq(new NFxProfileCreateReq);
  EXPECT_FALSE(data.GetProfile());
  data.SetProfile(profile);
  EXPECT_FALSE(data.GetProfileReq());
}

namespace {
struct RandomCoil : RandomSteps {
  using RandomSteps::RandomSteps;

  void Coil() {
    const double x = Below(4), y = Below(3), size = 0.3 + 0.1 * Below(3);
    SmartPtr<NFxProfileCreateReq> profile = new NFxProfileCreateReq;
    // Three corners and the first one again close a right triangle. For x = 2, y = 1 and size 0.4
    // they are (2, 1), (2.4, 1) and (2.4, 1.4).
    profile->SetSketch(NewSketch(AnyPlane(), {{x, y}, {x + size, y}, {x + size, y + size}, {x, y}}));
    Do(profile);
    CoilData data(part_->GetPart());
    data.SetProfile(profile->GetProfile());
    Choose(data);
    Do(new RQxCoilCreateRequest(&data));
  }

  void EditCoil() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxCoil::g_guid);
    CoilData data(part_->GetPart());
    // Without a coil in the part the data stays empty, and the edit below is still sent. The
    // query's result is dropped on purpose, since either way there is a request to try.
    if (feature) (void)part_->ProcessQueryRequest(new RQxCoilQueryRequest(feature, &data));
    Choose(data);
    Do(new RQxCoilEditRequest(&data));
  }

 private:
  void Choose(CoilData& data) {
    const SmartPtr<GZxSelectionSet> axis = data.GetAxisSelSet();
    // A coil that was read keeps its axis unless a new one is drawn, while new data has none and
    // must get one. The set is emptied first so that it holds a single axis.
    if (axis->IsEmpty() || Below(3) == 0) {
      axis->RemoveAll();
      const UloRef<QNxLine3> chosen = InOrigin<QNxLine3>(Below(3) ? L"Y Axis" : L"X Axis");
      axis->Add(SmartPtr<GZxSelection>(new YLxWorkaxisSelection({chosen}, {})));
    }
    // The operations in use run from 1 to 5 and have no 0, hence the 1 added here. Coil types
    // start at 0 and need no shift.
    data.SetBoolOp(1 + Below(5));
    data.SetSelectedBody(Below(2) ? AnyBody() : UloRef<QNxBody>());
    data.SetCoilType(Below(4));
    data.SetPitchValue(5 + 5 * Below(3));
    data.SetHeightValue(10 + 5 * Below(3));
    data.SetRevolutionsValue(0.5 * (1 + Below(4)));
    data.SetTaperAngleValue(10 * Below(2));
    data.SetStartCondition(Below(2));
    data.SetStartFlatAngValue(30);
    data.SetReverse(Below(2));
    data.SetRotation(Below(2));
  }
};
const RandomStep kRandom[] = {{"coil", 3, &RandomCoil::Coil}, {"edit coil", 2, &RandomCoil::EditCoil}};
}  // namespace

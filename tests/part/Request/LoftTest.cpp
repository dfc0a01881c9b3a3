/*
 * Makes lofts from lines of text or from requests, and checks their volumes, areas and state, also
 * after edits, undo and replay. Lines refer to earlier results by counter: what a line ending in
 * 13 makes is found at 14.1, so the helpers that write lines have to agree on their counters.
 * Drawn and DrawnInSpace give outlines and guides, Loft names these in one line with the counter
 * 90, and Join puts the groups in the order of replay. Other tests read a loft into a LoftData,
 * change its sections and send it back, which the random steps at the end do too.
 */
#include <numbers>

#include "Request/Loft/LoftRequest.h"
#include "Request/SuppressReq.h"
#include "hwx/HWxText.h"
#include "qn/compute/LoftForm.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/InLine.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "zo/entities/Entities.h"

namespace {
constexpr double kPi = std::numbers::pi;
using Lines = std::vector<std::wstring>;

// Leaves the end of the line to Drawn, which adds the counter. A half of 2 gives -2 -2, 2 -2, 2 2,
// -2 2 and again -2 -2, which closes the outline.
std::wstring Square(double half) {
  const std::wstring a = InLine(half), b = L'-' + a;
  std::wstring line = L"RQxPolylineReq | Points = DoubleVect";
  for (const auto& corner : {b + L' ' + b, a + L' ' + b, a + L' ' + a, b + L' ' + a, b + L' ' + b})
    line += L' ' + corner;
  return line;
}
std::wstring Circle(double radius) {
  return L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double " + InLine(radius);
}
// Draws on a plane at a height; with the counter 10 the profile is 14.1.
Lines Drawn(int counter, const std::wstring& height, const std::wstring& shape,
            const std::wstring& profile = L"NFxProfileCreateReq") {
  // Uses four counters, so groups must start at least four apart. The sketch finds its plane at
  // one more than the counter of the plane's line: 11.1 for 10. The height is put between quotes
  // as it is, so it can also be an expression or name a parameter, as in "height = 30 mm".
  const auto at = [&](int step) { return L" |; " + std::to_wstring(counter + step); };
  return {LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String ")" + height + L'"' + at(0),
          L"RQxSketchOnWorkplaneReq | Plane = UloRef " + std::to_wstring(counter + 1) + L".1" + at(1), shape + at(2),
          profile + at(3)};
}
// A line in space; with the counter 40 it is 43.1.
Lines DrawnInSpace(int counter, const std::wstring& curve) {
  // Takes three counters. The curve has to bring its own keys, as only the name of the request is
  // written here.
  const auto at = [&](int step) { return L" |; " + std::to_wstring(counter + step); };
  return {L"RQxNewSketch3dReq" + at(0), L"RQxCurve3dReq | " + curve + at(1), L"RQxProfileFrom3dPathCreateReq" + at(2)};
}

// A section on the line, with weight and angle
struct Section {
  // By default the sides run straight from section to section. A weight of 1 with 90 deg makes
  // them start upright instead.
  std::wstring profile, weight = L"0", angle = L"90 deg";
  int type = 0;
};
// Operation 1 makes a body of its own, 2 cuts, 3 joins, 4 keeps what is common and 5 makes a
// sheet. The text in more is appended as it stands, so it has to begin with its own separator.
// What the loft makes is found under 91.
std::wstring Loft(const std::vector<Section>& sections, const std::wstring& more = {}, int operation = 1) {
  std::wstring line = L"Create Loft Feature | Operation = Int " + std::to_wstring(operation) +
                      L" | Closed = Int 0 | NumSections = Int " + std::to_wstring(sections.size());
  for (std::size_t i = 0; i < sections.size(); ++i) {
    const std::wstring n = std::to_wstring(i);
    line += L" | Profile" + n + L" = UloRef " + sections[i].profile + L" | TangentType" + n + L" = Int " +
            std::to_wstring(sections[i].type) + L" | Weight" + n + L" = String \"" + sections[i].weight +
            L"\" | Angle" + n + L" = String \"" + sections[i].angle + L'"';
  }
  return line + more + L" |; 90";
}
// Type 0 takes the guides as rails, type 1 as a centre line. The count is written for an empty
// list too, which lets a test ask for a centre line without giving one.
std::wstring Guides(const Lines& guides, int type) {
  std::wstring keys =
      L" | LoftType = Int " + std::to_wstring(type) + L" | NumGuides = Int " + std::to_wstring(guides.size());
  for (std::size_t i = 0; i < guides.size(); ++i) keys += L" | Guide" + std::to_wstring(i) + L" = UloRef " + guides[i];
  return keys;
}

Lines Join(const std::vector<Lines>& parts) {
  Lines all;
  for (const Lines& part : parts) all.insert(all.end(), part.begin(), part.end());
  return all;
}

// 4 wide at the bottom and 2 wide at height 3, which makes 28 when the sides are straight. The
// second plane names the parameter height, so that a test can move it later.
const Lines kSquares = Join({Drawn(10, L"0 mm", Square(2)), Drawn(20, L"height = 30 mm", Square(1))});
// Goes with any drawing that uses the counters 10 and 20, not just with kSquares.
const std::vector<Section> kFree = {{L"14.1"}, {L"24.1"}};
}  // namespace

TEST(Loft, GoesThroughItsSections) {
  // An arc beside one corner of the pillar: from (2, 2) at the bottom out to (2.5, 2.5) at height
  // 3 and back to (2, 2) at height 6. The arguments are signs set before the numbers, so "-" and
  // "" give the corner at (-2, 2).
  const auto rail = [](int counter, const wchar_t* x, const wchar_t* y) {
    const std::wstring ends = std::wstring(x) + L"2," + y + L"2,", middle = std::wstring(x) + L"2.5," + y + L"2.5,3 ";
    return DrawnInSpace(counter,
                        LR"(Shape = String "Arc" | Points = Point3Vect )" + ends + L"0 " + middle + ends + L"6");
  };
  const Lines pillar = Join({Drawn(10, L"0 mm", Square(2)), Drawn(20, L"60 mm", Square(2)), rail(40, L"", L""),
                             rail(50, L"-", L""), rail(60, L"-", L"-"), rail(70, L"", L"-")});
  // The centre line is a quarter of a circle with a radius of 5 around (5, 0, 0). Its middle point
  // is 5 - 5 * cos 45 = 1.464 and 5 * sin 45 = 3.536. The length is 2.5 * pi, and an outline of 2
  // by 2 along it gives 10 * pi. The second outline is drawn around 5 in its sketch, since the
  // line ends at height 5.
  const Lines bend =
      Join({Drawn(10, L"0 mm", Square(1)),
            {LR"(PlaneOffsetPlaneReq | Origin Plane = String "YZ Plane" | Offset = String "50 mm" |; 20)",
             L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21",
             L"RQxPolylineReq | Points = DoubleVect -1 4 1 4 1 6 -1 6 -1 4 |; 22", L"NFxProfileCreateReq |; 23"},
            DrawnInSpace(40,
                         LR"(Shape = String "Arc" | )"
                         L"Points = Point3Vect 0,0,0 1.4644660940672627,0,3.5355339059327378 5,0,5")});
  const Lines tip = {
      L"FixedPointReq | Position = Point3 0,0,3 |; 30",
      L"Loft Point Profile | InputPointType = Int 1 | InputPoint3d = UloRef 31.1 | InputPlaneType = Int 0 |; 31"};
  Lines ring;  // directions may have any length
  const wchar_t* const places[] = {L"5,0,0 | X Axis = Point3 3,0,0", L"0,5,0 | X Axis = Point3 0,1,0",
                                   L"-5,0,0 | X Axis = Point3 -1,0,0", L"0,-5,0 | X Axis = Point3 0,-1,0"};
  // Four upright circles, 5 away from the z axis. Their X axes point outwards and their Y axes up,
  // so they correspond on the way round. An exact ring would have 2 * pi^2 * 5, about 98.7; a loft
  // through four sections comes close with 30.5 * pi, about 95.8.
  for (int i = 0; i < 4; ++i) {
    const auto at = [&](int step) { return L" |; " + std::to_wstring(10 * (i + 1) + step); };
    ring.push_back(L"FixedPlaneReq | Origin = Point3 " + std::wstring(places[i]) + L" | Y Axis = Point3 0,0,1" + at(0));
    ring.push_back(L"RQxSketchOnWorkplaneReq | Plane = UloRef " + std::to_wstring(10 * (i + 1) + 1) + L".1" + at(1));
    ring.push_back(Circle(1) + at(2));
    ring.push_back(L"NFxProfileCreateReq" + at(3));
  }
  const auto closed = [](std::wstring loft) {
    // Depends on Loft writing the key in exactly this form: 14 is the length of the text, and if
    // it weren't found, replace would throw.
    return loft.replace(loft.find(L"Closed = Int 0"), 14, L"Closed = Int 1");
  };
  // When the sides start and end upright, the width goes from 4 to 2 as 4 - 2 * (3t^2 - 2t^3). The
  // integral of its square over a height of 3 is 3 * (16 - 8 + 52 / 35) = 12 * 83 / 35, about
  // 28.46. The loft to a point is a pyramid of 16 * 3 / 3 = 16. The pillar would have 96 without
  // its rails, which widen it to 5 at the middle.
  const struct {
    const char* name;
    Lines drawn;
    std::wstring loft;
    double volume;
  } cases[] = {
      {"round a hole", ring, closed(Loft({{L"14.1"}, {L"24.1"}, {L"34.1"}, {L"44.1"}})), 30.5 * kPi},
      {"open, as only three sections can go round", kSquares, closed(Loft(kFree)), 28},
      {"freely", kSquares, Loft(kFree), 28},
      {"upright", kSquares, Loft({{L"14.1", L"1"}, {L"24.1", L"1"}}), 12 * 83. / 35},
      {"at an angle", Join({Drawn(10, L"0 mm", Circle(2)), Drawn(20, L"30 mm", Circle(2))}),
       Loft({{L"14.1", L"1", L"60 deg"}, {L"24.1", L"1", L"60 deg"}}), 48.1103418},
      {"to a point", Join({kSquares, tip}), Loft({{L"14.1"}, {L"32.1"}}), 16},
      {"along rails", pillar, Loft(kFree, Guides({L"43.1", L"53.1", L"63.1", L"73.1"}, 0)), 131.603},
      {"along a line", bend, Loft(kFree, Guides({L"43.1"}, 1)), 10 * kPi},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(Replay(part, Join({test.drawn, {test.loft}})));
    ExpectVolumes(part, {test.volume}, 1e-3);
    ExpectStored(part);
    // Read and edited without a change, it keeps all that it has.
    const UloRef<QNxFeature> loft = part->GetPart()->GetAllFeatures().front();
    // Tells whether nodes were added. The id is taken before the query, so neither reading nor an
    // edit that changes nothing may make a node.
    const auto next = [&] { return part->GetPart()->GetFragment()->GetNextNodeId(); };
    const std::uint32_t before = next();
    LoftData read(part->GetPart());
    ASSERT_OK(part->ProcessNoTxnRequest(new RQxLoftQueryRequest(&read, loft)));
    ASSERT_OK(part->ProcessChangeRequest(new RQxLoftEditRequest(&read, loft)));
    EXPECT_EQ(next(), before);
  }
}

TEST(Loft, ChangesBodiesOrIsASurface) {
  // Reaches from height 0 to 2 and has a volume of 72. The lower part of the loft lies inside it,
  // and the rest stands out at the top.
  const Lines block = {
      LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 6 6 2 | )"
      LR"(Position = Point3 0,0,1 |; 1)"};
  // The loft is 4 - 2z / 3 wide, which is 8 / 3 at the top of the block. The integral of the
  // square from 0 to 2 is (4^3 - (8 / 3)^3) / 2, about 22.52. The joined body has 72 + 28 less
  // this, as the common part counts once.
  const double common = (64 - 512. / 27) / 2;
  const struct {
    int operation;
    std::vector<double> volumes;
  } cases[] = {{1, {72, 28}}, {2, {72 - common}}, {3, {100 - common}}, {4, {common}}};
  for (const auto& test : cases) {
    Part part;
    ASSERT_OK(Replay(part, Join({block, kSquares, {Loft(kFree, L"", test.operation)}})));
    ExpectVolumes(part, test.volumes, 1e-6);
  }
  const std::wstring open = L"RQxPolylineReq | Points = DoubleVect -2 0 2 0", path = L"RQxProfileFromPathCreateReq";
  Part part;
  // Open lines go in as paths and not as profiles. They are 4 long and 3 apart, so the sheet has
  // an area of 12.
  ASSERT_OK(
      Replay(part, Join({Drawn(10, L"0 mm", open, path), Drawn(20, L"30 mm", open, path), {Loft(kFree, L"", 5)}})));
  const UloRef<QNxFeature> loft = part->GetPart()->GetAllFeatures().front();
  EXPECT_TRUE(loft->IsSurfaceFeature());
  EXPECT_NEAR(MeasuresOf(loft->GetOutputBody()).area, 12, 1e-6);
  ExpectStored(part);
}

// Lines of earlier releases say less, or say it in other words.
TEST(Loft, ReadsOlderLines) {
  // Some keys here contradict each other, and the checks at the end show which of them count:
  // Tangent0 = 0 goes before TangentType0 = 2, and CenterLineLoft before LoftType = 0. The guide
  // has no weight in the line and gets 0.
  const std::wstring line =
      L"Create Loft | Operation = Int 1 | Closed = Int 0 | NumSections = Int 2 | Profile0 = UloRef 14.1 | Tangent0 = "
      L"Int 0 | "
      LR"(TangentType0 = Int 2 | Weight0 = String "0" | Angle0 = String "90 deg" | Profile1 = UloRef 24.1 | Tangent1 = Int 0 | )"
      LR"(Weight1 = String "0" | Angle1 = String "90 deg" | NumGuides = Int 1 | Guide0 = UloRef 43.1 | CenterLineLoft = Int 5 | LoftType = Int 0 |; 90)";
  Part part;
  ASSERT_OK(Replay(
      part,
      Join({kSquares, DrawnInSpace(40, LR"(Shape = String "Lines" | Points = Point3Vect 0,0,0 0,0,3)"), {line}})));
  // The line goes straight up through the middles of both squares, so it doesn't change the volume
  // of 28.
  ExpectVolumes(part, {28}, 1e-4);
  LoftData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxLoftQueryRequest(&read, part->GetPart()->GetAllFeatures().front())));
  EXPECT_EQ(read.GetLoftType(), LoftData::E_CentreLine);
  EXPECT_EQ(read.GetCenterLineGuide()->GetWeightValue(), L"0");
  EXPECT_EQ(read.GetLoftSet(0)->GetTangentType(), 0);
}

// Those of earlier releases have no weight.
TEST(Loft, HoldsToFacesBesideItsRails) {
  Part part;
  // The sections are two opposite edges at the top of the block, and the rail is a third edge
  // between them.
  ASSERT_OK(Replay(
      part,
      {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 4 2 | Position = Point3 0,0,-1 |; 10",
       L"RQxFaceEdgesProfileRequest | Edges = ENTITYVect @0,-2,0 |; 20",
       L"RQxFaceEdgesProfileRequest | Edges = ENTITYVect @0,2,0 |; 30",
       L"RQxFaceEdgesProfileRequest | Edges = ENTITYVect @2,0,0 |; 40",
       Loft({{L"21.1"}, {L"31.1"}}, Guides({L"41.1"}, 0) + L" | Guide_Tangent0 = Int 1", 5)}));
  // Looks at the form that describes the loft and not at its volume: the rail must have the
  // tangent condition and also the faces that it is to hold to.
  zox::LoftForm form;
  ASSERT_OK(GetLoftForm(part->GetPart()->GetAllFeatures().back(), form));
  EXPECT_EQ(form.rails.front().condition.way, zox::LoftCondition::EWay::Tangent);
  EXPECT_FALSE(form.rails.front().condition.faces.empty());
}

TEST(Loft, RefusesWhatItCannotDo) {
  const std::wstring open = L"RQxPolylineReq | Points = DoubleVect -2 0 2 0", path = L"RQxProfileFromPathCreateReq";
  // Each line is tried on top of the two squares. A negative weight, one that isn't a number, and
  // the angles 0 and 180 deg themselves share one code. Sections, guides, faces or bodies that are
  // missing, and a profile used twice, share another. A negative count has a code of its own.
  ExpectRefused(kSquares, {
                              {Loft({{L"14.1"}}), 0xE04B6358},
                              {Loft({{L"14.1"}, {L"99.1"}}), 0xE04B6358},
                              {Loft({{L"14.1"}, {L"14.1"}}), 0xE04B6358},
                              {Loft({{L"14.1", L"-1"}, {L"24.1"}}), 0xE04B5828},
                              {Loft({{L"14.1", L"wide"}, {L"24.1"}}), 0xE04B5828},
                              {Loft({{L"14.1", L"1", L"180 deg"}, {L"24.1"}}), 0xE04B5828},
                              {Loft({{L"14.1", L"1", L"0 deg"}, {L"24.1"}}), 0xE04B5828},
                              {Loft({{L"14.1", L"1", L"90 deg", 1}, {L"24.1"}}), 0xE04B6358},  // no face to go on with
                              {Loft(kFree, L"", 2), 0xE04B6358},                               // no body to cut
                              {Loft(kFree, Guides({L"99.1"}, 0)), 0xE04B6358},
                              {Loft(kFree, Guides({}, 1)), 0xE04B6358},
                              {Loft(kFree, L" | NumGuides = Int -1"), 0xE04BF031},
                          });
  Part part;
  LoftData empty(part->GetPart());
  // The same without lines: a request without data, data without sections, and an edit or a query
  // without a feature give back a code.
  EXPECT_EQ(part->ProcessChangeRequest(new RQxLoftCreateRequest).Code(), 0xE04B6358);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxLoftCreateRequest(&empty)).Code(), 0xE04B6358);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxLoftEditRequest(&empty, nullptr)).Code(), 0xE04B635A);
  EXPECT_EQ(part->ProcessNoTxnRequest(new RQxLoftQueryRequest).Code(), 0xE04B6359);
}

namespace {
// Hands a failure on to its caller, so it can be used among steps that return a result themselves.
// The sketch is set before its outline is drawn, so after a failure there it is already filled in.
HWxResult DrawSquare(KVxPartDoc* document, double height, double half, UloRef<QNxPlanarSketch>& sketch) {
  const SmartPtr<FixedPlaneReq> plane =
      new FixedPlaneReq(document->GetPart(), {0, 0, height}, WrgVector3d::kXAxis, WrgVector3d::kYAxis);
  HWX_TRY(document->ProcessChangeRequest(plane));
  const SmartPtr<RQxSketchOnWorkplaneReq> made = new RQxSketchOnWorkplaneReq(document->GetPart(), plane->GetPlane());
  HWX_TRY(document->ProcessChangeRequest(made));
  sketch = made->GetSketch();
  return document->ProcessChangeRequest(
      new RQxPolylineReq(sketch, {{-half, -half}, {half, -half}, {half, half}, {-half, half}, {-half, -half}}));
}

// Adds the section at the end; one that belongs between others has to be moved with ReorderSets.
// It is returned so that the caller can give it another weight.
LoftSet* Pick(LoftData& data, const UloRef<QNxPlanarSketch>& sketch) {
  auto* section = static_cast<LoftProfileSet*>(data.AddLoftProfileSet());
  const SmartPtr<NFxProfileCreateReq> request = new NFxProfileCreateReq;
  request->SetSketch(sketch);
  section->SetProfileRequest(request);
  section->SetSelectionSet(new GZxSelectionSet);
  section->GetSelectionSet()->Add(new NFxSketchObjectSelection(sketch, {}));
  section->SetWeightValue(L"0");
  return section;
}
}  // namespace

// A section in the middle: the loft goes through it, and what stands on its sides stays there.
TEST(Loft, IsReadEditedAndReplayed) {
  Part part;
  ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
    UloRef<QNxPlanarSketch> low, high, middle;
    HWX_TRY(DrawSquare(document, 0, 2, low));
    HWX_TRY(DrawSquare(document, 6, 2, high));
    LoftData data(document->GetPart());
    data.SetBoolOp(QNxOperationEnum::E_Base);
    Pick(data, low);
    Pick(data, high);
    data.AddLoftProfileSet();  // nothing was picked for it
    const SmartPtr<RQxLoftCreateRequest> create = new KVxLoftCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    const UloRef<QNxFeature> loft = create->GetFeature();
    // Two squares of 16 at a distance of 6. The section without a pick is left out here, and
    // reading the loft gives two sections.
    ExpectVolumes(document, {96});
    EXPECT_NE(ShownTree(document).find("\n  Loft1\n    Sketch2\n    Sketch3\n"), std::string::npos)
        << ShownTree(document);
    const UloRef<QNxBody> body = document->GetPart()->GetBodies().back();
    // Held from before the edits, to see that the face on this side is still there after them.
    // Things that refer to it would be lost if the edit made new faces.
    const ZOxFACE side = FaceAt(body, {2, 0, 3});

    HWX_TRY(DrawSquare(document, 3, 3, middle));
    LoftData read(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new RQxLoftQueryRequest(&read, loft)));
    EXPECT_EQ(read.GetBoolOp(), QNxOperationEnum::E_Base);
    EXPECT_EQ(read.GetLoftSetsSize(), 2u);
    EXPECT_EQ(read.GetLoftSet(0)->GetName(), L"Sketch2");
    EXPECT_EQ(read.GetLoftSet(1)->GetWeightValue(), L"0");
    // The name of the weight belongs to the section and not to its index. Once the middle section
    // has come in, the same name has to turn up at index 2.
    const std::wstring weight = read.GetLoftSet(1)->GetWeightName();
    Pick(read, middle);
    // Pick has put the new section at index 2. It moves to index 1, as the loft goes through the
    // sections in the order of the list.
    EXPECT_TRUE(read.ReorderSets(1, 2, false));
    HWX_TRY(document->ProcessChangeRequest(new RQxLoftEditRequest(&read, loft)));
    // With straight sides the middle of 6 by 6 would give 2 * (16 + 24 + 36) = 152, far more than
    // the 96 from before.
    EXPECT_GT(MeasuresOf(body).volume, 150);
    EXPECT_TRUE(side);
    EXPECT_EQ(document->GetPart()->GetBodies().back(), body);

    LoftData again(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new RQxLoftQueryRequest(&again, loft)));
    EXPECT_EQ(again.GetLoftSetsSize(), 3u);
    EXPECT_EQ(again.GetLoftSet(2)->GetWeightName(), weight);
    // Taking the middle out brings back the 96, and its sketch must no longer count as used by the
    // loft.
    again.RemoveLoftSet(1);
    HWX_TRY(document->ProcessChangeRequest(new RQxLoftEditRequest(&again, loft)));
    ExpectVolumes(document, {96});
    EXPECT_FALSE(middle->IsConsumed());
    return {};
  });
  ExpectStored(part);
}

// While it was between others, its own condition didn't matter.
TEST(Loft, EndsAgainAtASectionThatOthersFollowed) {
  Part part;
  UloRef<QNxPlanarSketch> low, middle, high;
  ASSERT_OK(DrawSquare(part, 0, 2, low));
  ASSERT_OK(DrawSquare(part, 3, 1, middle));
  ASSERT_OK(DrawSquare(part, 6, 2, high));
  LoftData data(part->GetPart());
  data.SetBoolOp(QNxOperationEnum::E_Base);
  // With a weight of 1 the condition at the ends shows in the volume. With 0 the test couldn't
  // tell if the weight of the middle section had been lost.
  for (const auto& sketch : {low, middle}) Pick(data, sketch)->SetWeightValue(L"1");
  const SmartPtr<RQxLoftCreateRequest> create = new RQxLoftCreateRequest(&data);
  ASSERT_OK(part->ProcessChangeRequest(create));
  const std::vector<double> before = Volumes(part);
  // The first round puts the third section behind the middle one, the second takes it away again.
  // Both read the loft anew, so the weight has to be kept in the feature while the middle section
  // is not an end.
  for (const bool adds : {true, false}) {
    LoftData read(part->GetPart());
    ASSERT_OK(part->ProcessNoTxnRequest(new RQxLoftQueryRequest(&read, create->GetFeature())));
    adds ? void(Pick(read, high)) : read.RemoveLoftSet(2);
    ASSERT_OK(part->ProcessChangeRequest(new RQxLoftEditRequest(&read, create->GetFeature())));
  }
  ExpectVolumes(part, before);
}

// Changed to other sizes and sections it is the part that is made with them at once, with a sheet beside the loft and a
// pin on its end.
TEST(Loft, TakesAlongWhatStandsOnIt) {
  // Height and width are in centimetres. The circle at the top has one line more than Drawn would
  // write, for its diameter, so its profile is 25.1. The sketch for the waist is drawn even when
  // the loft doesn't use it, so that a later edit can take it in.
  const auto make = [](Part& part, int height, int width, bool hasWaist) {
    const std::vector<Section> sections =
        hasWaist ? std::vector<Section>{{L"14.1"}, {L"34.1"}, {L"25.1"}} : std::vector<Section>{{L"14.1"}, {L"25.1"}};
    // Where the side of the loft is at half its height, so that the sheet finds its face. Without
    // a waist it is the mean of 2 and half the width, 1.5 for a width of 2; with one it is the
    // radius of the waist.
    const double across = hasWaist ? 1 : (2 + width / 2.) / 2;
    const std::wstring top = InLine(height), side = L"@0," + InLine(-across) + L',' + InLine(height / 2.);
    // The pin has to name the body of the loft, whose number depends on the sections: 91.6 with
    // two of them and 91.8 with three. Its sketch starts on the XY plane and is then attached to
    // the top of the loft, so it should move when the height changes.
    ASSERT_OK(Replay(
        part,
        Join(
            {Drawn(10, L"0 mm", Square(2)),
             {LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "height = )" + top +
                  L" cm\" |; 20",
              L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21", Circle(1) + L" |; 22",
              L"RQxDiameterDimensionReq | Arc = UloRef 23.1 | Diameter = String \"width = " + InLine(width) +
                  L" cm\" |; 23",
              L"NFxProfileCreateReq |; 24"},
             Drawn(30, L"height / 2", Circle(1)),
             {Loft(sections),
              L"Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect " + side +
                  LR"( | Thicken Offset_1 = String "2 mm" | Thicken Operation = Int 5 | Thicken Reverse = Bool false | )"
                  LR"(Thicken Side = Int 0 | Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; 95)",
              LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 100)",
              L"RQxReattachPartSketchRequest | Sketch = UloRef 101.1 | Face = ENTITY @0,0," + top + L" |; 101",
              L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 0.25 |; 102", L"NFxProfileCreateReq |; 103",
              LR"(Create Extrusion | Profile = UloRef 104.1 | Distance = String "1 cm" | Operation = Int 3 | )"
              L"Bodies = UloRefVect 91." +
                  std::to_wstring(2 * sections.size() + 2) + L" |; 104"}})));
  };
  Part part;
  make(part, 3, 2, false);
  // Makes a second part with the final values from the start and compares the two body by body.
  // The numbers of bodies must agree first, because one index is used for both lists.
  const auto expectSameAs = [&](int height, int width, bool hasWaist) {
    Part anew;
    make(anew, height, width, hasWaist);
    const std::vector<UloRef<QNxBody>> bodies = part->GetPart()->GetBodies(), same = anew->GetPart()->GetBodies();
    ASSERT_EQ(bodies.size(), same.size());
    for (std::size_t i = 0; i < same.size(); ++i) {
      EXPECT_NEAR(MeasuresOf(bodies[i]).area, MeasuresOf(same[i]).area, 1e-6);
      EXPECT_NEAR(MeasuresOf(bodies[i]).volume, MeasuresOf(same[i]).volume, 1e-6);
    }
    for (const UloRef<QNxFeature>& feature : part->GetPart()->GetAllFeatures()) EXPECT_TRUE(feature->IsHealthy());
    ExpectStored(part);
  };
  // The same edit is made again after the check for undo, this time to stay.
  ExpectUndone(part, [&](KVxPartDoc*) { return Edit(part, L"height", L"6 cm"); });
  ASSERT_OK(Edit(part, L"height", L"6 cm"));
  ASSERT_OK(Edit(part, L"width", L"3 cm"));
  expectSameAs(6, 3, false);

  const auto addWaist = [](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> made = document->GetPart();
    LoftData data(made);
    const UloRef<QNxFeature> loft = made->GetAllFeatures().front();
    HWX_TRY(document->ProcessNoTxnRequest(new RQxLoftQueryRequest(&data, loft)));
    UloRef<QNxPlanarSketch> waist;
    // Looks for the sketch that has geometry but isn't used by a feature. Those of the loft and
    // the pin are consumed, which leaves the one for the waist. For a node of another kind the
    // reference is empty, so that is tested before anything else.
    for (const UloRef<QNxNode>& node : made->GetFragment()->GetNodes()) {
      const UloRef<QNxPlanarSketch> sketch(node);
      if (sketch && !sketch->IsConsumed() && !sketch->GetGeometries().empty()) waist = sketch;
    }
    Pick(data, waist);
    data.ReorderSets(1, 2, false);
    return document->ProcessChangeRequest(new RQxLoftEditRequest(&data, loft));
  };
  ExpectUndone(part, addWaist);
  ASSERT_OK(addWaist(part));
  expectSameAs(6, 3, true);
}

TEST(Loft, ThatCrossesItselfLaterIsSick) {
  Part part;
  ASSERT_OK(
      Replay(part, Join({kSquares, Drawn(30, L"top = 60 mm", Square(2)), {Loft({{L"14.1"}, {L"24.1"}, {L"34.1"}})}})));
  const UloRef<QNxFeature> loft = part->GetPart()->GetAllFeatures().front();
  const double volume = MeasuresOf(part->GetPart()->GetBodies().back()).volume;
  // At 9 the middle section lies above the last one, which stays at 6, so the loft would have to
  // turn back through itself. The edit reports this and the feature is marked; back at 3 it must
  // recover with the volume it had.
  EXPECT_FALSE(Edit(part, L"height", L"90 mm").IsOk());
  EXPECT_TRUE(loft->IsComatose());
  EXPECT_OK(Edit(part, L"height", L"30 mm"));
  EXPECT_FALSE(loft->IsComatose());
  ExpectVolumes(part, {volume}, 1e-6);
}

TEST(Loft, StaysOnAFaceWhoseBorderChanges) {
  Part part;
  ASSERT_OK(Replay(
      part,
      Join({{L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 4 2 | Position = Point3 0,0,1 "
             L"|; 10",
             L"Create Chamfer | Edges = ENTITYVect @2,0,2 | Type = Int 0 | Distance = String \"10 mm\" |; 12",
             L"RQxFaceLoopProfileRequest | Loop = ENTITYVect @0,0,2 |; 15"},
            Drawn(20, L"50 mm", Square(1)),
            {Loft({{L"16.1"}, {L"24.1"}})}})));
  // The chamfer leaves 3 by 4 of the top, and the loft starts there. When it is suppressed, the
  // loft has to take the whole border of 4 by 4, which gives 32 for the block and 28 for the loft.
  const std::vector<double> bevelled = Volumes(part);
  SuppressData chamfer({part->GetPart()->GetAllFeatures()[1]});
  ASSERT_OK(part->ProcessChangeRequest(new RQxSuppressRequest(&chamfer)));
  ExpectVolumes(part, {32, 28}, 1e-6);
  ASSERT_OK(part->ProcessChangeRequest(new RQxUnsuppressRequest(&chamfer)));
  ExpectVolumes(part, bevelled, 1e-6);
  ExpectStored(part);
}

// A slot has parted the face, and goes.
TEST(Loft, StaysOnAPieceOfAFaceThatBecomesWhole) {
  Part part;
  ASSERT_OK(Replay(
      part,
      Join({{L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 4 2 | Position = Point3 0,0,1 |; "
             L"10",
             L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"15 mm\" |; 12",
             L"RQxSketchOnWorkplaneReq | Plane = UloRef 13.1 |; 13",
             L"RQxPolylineReq | Points = DoubleVect -1 -3 0 -3 0 3 -1 3 -1 -3 |; 14", L"NFxProfileCreateReq |; 15",
             L"Create Extrusion | Profile = UloRef 16.1 | Distance = String \"1 cm\" | Operation = Int 2 | Bodies = "
             L"UloRefVect 11.3 |; 16",
             L"RQxFaceLoopProfileRequest | Loop = ENTITYVect @1,0,2 |; 17"},
            Drawn(20, L"50 mm", Square(1)),
            {Loft({{L"18.1"}, {L"24.1"}})}})));
  // The slot is cut from height 1.5 upwards, between x = -1 and x = 0, and so parts the top at
  // height 2. The loft stands on the piece from x = 0 to 2, where (1, 0, 2) was picked. Without
  // the slot that piece is part of the full square, and the volumes are 32 and 28.
  const std::vector<double> parted = Volumes(part);
  SuppressData slot({part->GetPart()->GetAllFeatures()[1]});
  ASSERT_OK(part->ProcessChangeRequest(new RQxSuppressRequest(&slot)));
  ExpectVolumes(part, {32, 28}, 1e-6);
  ASSERT_OK(part->ProcessChangeRequest(new RQxUnsuppressRequest(&slot)));
  ExpectVolumes(part, parted, 1e-6);
}

namespace {
// Steps that put loft requests together from drawn values. Not all combinations make a valid loft,
// so a request may be refused.
struct RandomLoft : RandomSteps {
  using RandomSteps::RandomSteps;

  // Through outlines above each other, or from a face
  void Loft() {
    LoftData data(part_->GetPart());
    const ZOxFACE face = Below(3) ? ZOxFACE() : AnyFace(AnyBody());
    if (face) {
      auto* border = static_cast<LoftLoopSet*>(data.AddLoftLoopSet());
      border->SetFaceLoopRequest(new RQxFaceLoopProfileRequest(zox::get_all_loops(face).front()));
      border->SetTangentType(Below(3));
    }
    // Two or three sections in all. A face counts as the first of them, so the outlines then start
    // at height 2 and not at 0.
    for (int count = 2 + Below(2), i = face ? 1 : 0; i < count; ++i) AddSection(data, 2 * i);
    Choose(data);
    Do(new RQxLoftCreateRequest(&data));
  }

  void EditLoft() {
    // There may be no loft yet. The data then has no sections but those added here, and the edit
    // goes out without a feature.
    const UloRef<QNxFeature> feature = AnyFeature(QNxLoft::g_guid);
    LoftData data(part_->GetPart());
    if (feature) (void)part_->ProcessQueryRequest(new RQxLoftQueryRequest(&data, feature));
    // The index is drawn without regard to how many sections there are. The same goes for the
    // place to which the last section is moved below.
    if (Below(3) == 0) data.RemoveLoftSet(Below(3));
    if (Below(2)) AddSection(data, 1 + Below(6));
    if (Below(2)) data.ReorderSets(Below(3), static_cast<int>(data.GetLoftSetsSize()) - 1, false);
    Choose(data);
    Do(new RQxLoftEditRequest(&data, feature));
  }

 private:
  void AddSection(LoftData& data, double height) {
    // The X axis may rise a little, which tilts the plane, so that the outlines aren't all
    // parallel.
    const SmartPtr<FixedPlaneReq> plane =
        new FixedPlaneReq(part_->GetPart(), {0, 0, height}, {1, 0, 0.1 * Below(3)}, {0, 1, 0});
    Do(plane);
    const SmartPtr<RQxSketchOnWorkplaneReq> outline = new RQxSketchOnWorkplaneReq(part_->GetPart(), plane->GetPlane());
    Do(outline);
    const UloRef<QNxPlanarSketch> sketch = outline->GetSketch();
    // Shifts the outline sideways and sets its size: a circle around (x, 0), or a triangle that
    // starts there.
    const double x = Below(3), size = 1 + Below(2);
    if (Below(2)) {
      Do(new RQxCircByCtrReq(sketch, nullptr, {x, 0}, {x + size, 0}));
    } else {
      Do(new RQxPolylineReq(sketch, {{x, 0}, {x + size, 0}, {x + size, size}, {x, 0}}));
    }
    // The weight is left to Choose, which sets it for all sections, also for a face and for those
    // read from a loft. Choose therefore has to run after the last section is in.
    auto* section = static_cast<LoftProfileSet*>(data.AddLoftProfileSet());
    const SmartPtr<NFxProfileCreateReq> request = new NFxProfileCreateReq;
    request->SetSketch(sketch);
    section->SetProfileRequest(request);
    section->SetSelectionSet(new GZxSelectionSet);
    section->GetSelectionSet()->Add(new NFxSketchObjectSelection(sketch, {}));
  }

  void Choose(LoftData& data) {
    // Stops at the first index for which there is no section, so it needs no count.
    for (int i = 0; LoftSet* section = data.GetLoftSet(i); ++i) section->SetWeightValue(Below(2) ? L"0" : L"0.5");
    data.SetBoolOp(1 + Below(4));
    data.SetClosedFlag(Below(9) == 0);
    data.SetMergeSurfacesFlag(Below(2));
    // An edited loft brings along the bodies that it was read with. They are cleared first, since
    // a loft that makes its own body gets none.
    data.SetBlankBodies({});
    if (data.GetBoolOp() != QNxOperationEnum::E_Base) data.SetBlankBodies({AnyBody()});
  }
};
const RandomStep kRandom[] = {{"loft", 3, &RandomLoft::Loft}, {"edit loft", 2, &RandomLoft::EditLoft}};
}  // namespace

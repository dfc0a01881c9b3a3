/*
 * Replays transcript lines that put holes, fillets, chamfers, bends, sweeps, patterns and shells
 * on simple solids and compares the volumes with values mostly worked out by hand. ExpectMade
 * checks what a line makes, and ExpectEdited reads a feature back, edits it, undoes that and
 * replays the recording. Both start from the same block of 240, so what a feature takes off can be
 * read from the expected value. Plain numbers are in cm while the lines carry units, and a
 * reference names the number of the line that made an object plus one. Other tests cover refusals
 * and sizes that do not fit, and a set of random steps creates and edits the same features.
 */
#include <cmath>
#include <numbers>

#include "Request/Bend/BendRequest.h"
#include "Request/Edges/EdgeRequests.h"
#include "Request/Hole/HoleRequest.h"
#include "Request/PushFace/PushFaceRequest.h"
#include "Request/Sweep/SweepRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxText.h"
#include "others/ifx/IFxChamferDetectorUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/SketchPatternRequest.h"

namespace {
constexpr double kPi = std::numbers::pi;
// This holds for a radius of 1 and a length of 1. It grows with the square of the radius and with
// the length, so a radius of 2 along 10 takes off kCorner * 4 * 10.
constexpr double kCorner = 1 - kPi / 4;  // what a fillet takes off a right angle
using Lines = std::vector<std::wstring>;

// A block of 10 × 6 × 4 with a corner in the origin: its body is 13.2. On its top a sketch, 21.1.
const Lines kBlock = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10)", L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 40 mm" | Operation = Int 1 |; 12)",
    LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
    L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @5,3,4 |; 21"};

// The lines are added to those of the block, and the volume is that of the one body expected in
// the end.
struct Made {
  const char* name;
  Lines lines;
  double volume;
};
// Each case gets a part of its own, so the line numbers can start again after those of the block.
void ExpectMade(const std::vector<Made>& cases) {
  for (const Made& test : cases) {
    SCOPED_TRACE(test.name);
    Lines lines = kBlock;
    lines.insert(lines.end(), test.lines.begin(), test.lines.end());
    Part part;
    ASSERT_OK(Replay(part, lines));
    ExpectVolumes(part, {test.volume});
    ExpectStored(part);
  }
}
// Some edit requests take the feature as a second argument and others find it in the data. The
// constructor decides at compile time, so one helper serves both.
template <class Request, class Data>
SmartPtr<GZxChangeRequest> NewEdit(Data& data) {
  if constexpr (std::is_constructible_v<Request, Data*, UloRef<QNxFeature>>) {
    return new Request(&data, data.GetFeature());
  } else {
    return new Request(&data);
  }
}

// Names are compared rather than values, because an edit that made new parameters in place of the
// old ones would cut off whoever refers to them.
std::vector<std::wstring> ParameterNames(const Part& part) {
  std::vector<std::wstring> names;
  for (const UloRef<QNxScalar>& one : QNxParamUtil::GetNamedParameters(part->GetPart()->GetFragment())) {
    names.push_back(one->GetName());
  }
  return names;
}

// The last feature of a block, read into its model, changed by that and edited. The line makes the same again. Without
// a change the parameters stay, too: others may use them.
template <class Read, class Edit, class Data>
void ExpectEdited(const Lines& more, const std::function<void(Data& data)>& change, double volume) {
  SCOPED_TRACE(HWxText::ToUtf8(more.back()));
  Lines lines = kBlock;
  lines.insert(lines.end(), more.begin(), more.end());
  Part part;
  ASSERT_OK(Replay(part, lines));
  const std::vector<double> before = Volumes(part);
  const std::vector<std::wstring> names = ParameterNames(part);
  // The pass without a change comes first and ends with the same volumes, so the second can start
  // from the part it leaves.
  for (const bool isChanged : {false, true}) {
    Data data(part->GetPart());
    data.SetFeature(part->GetPart()->GetAllFeatures().back());
    // Fills the data from the feature, so the edit sends back all that the change does not touch.
    ASSERT_OK(part->ProcessNoTxnRequest(new Read(&data, data.GetFeature())));
    if (isChanged) change(data);
    GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
    transcript->StartRecording();
    ASSERT_OK(part->ProcessChangeRequest(NewEdit<Edit>(data)));
    transcript->StopRecording();
    if (!isChanged) {
      // Checked only without a change, as a changed feature may rightly drop a parameter.
      EXPECT_EQ(ParameterNames(part), names);
    }
    ExpectVolumes(part, isChanged ? std::vector{volume} : before);
    EXPECT_TRUE(part->Undo());
    ExpectVolumes(part, before);
    // The undo has put the old feature back, so the recorded line works on the same state as the
    // edit did.
    ASSERT_OK(transcript->ReplayLines(transcript->RecordedLines(), part));
    ExpectVolumes(part, isChanged ? std::vector{volume} : before);
  }
}

// The length is in cm, the unit of the stored value, whatever unit the line used.
void SetLength(KVxPartDoc* document, const wchar_t* name, double length) {
  const UloRef<QNxReal> parameter(document->GetPart()->GetFragment()->FindVariable(name));
  // A failed ASSERT leaves this helper but not the test that calls it.
  ASSERT_TRUE(parameter);
  parameter->SetValue(length);
  // The parameter is marked so that the update takes in the features that depend on it. The result
  // of the update is dropped, since callers also set sizes that do not fit and look at the feature
  // itself.
  parameter->MarkEdited(true);
  (void)document->GetPart()->UpdateComponent(false, nullptr);
}
}  // namespace

TEST(Hole, IsDrilledAtPointsOfASketch) {
  const Lines points = {L"RQxPointReq | Position = DoubleVect 2 2 |; 22",
                        L"RQxPointReq | Position = DoubleVect 6 3 |; 23"};
  // Adds the two points and a hole at both, so the volumes below count everything twice.
  const auto hole = [&](const wchar_t* inputs) {
    Lines lines = points;
    lines.push_back(L"Create Hole | Points = UloRefVect 23.1 24.1 | " + std::wstring(inputs) + L" |; 30");
    return lines;
  };
  // The radius is 0.5, so a hole takes off pi / 4 for each cm of depth: pi / 2 at a depth of 2 and
  // pi right through. The counterbore has a radius of 1 and a depth of 1 with 3 of the plain hole
  // below. The countersink narrows from 1 to 0.5 within 0.5, a frustum of pi * 0.5 * (1 + 0.5 +
  // 0.25) / 3, with 3.5 below it.
  ExpectMade({
      {"blind", hole(LR"(Diameter = String "10 mm" | Depth = String "20 mm")"), 240 - 2 * kPi / 2},
      {"through", hole(LR"(Diameter = String "10 mm" | Extent = Int 3)"), 240 - 2 * kPi},
      {"counterbored",
       hole(LR"(Diameter = String "10 mm" | Extent = Int 3 | Form = Int 1 | Mouth Diameter = String "20 mm" | )"
            LR"(Mouth Depth = String "height / 4")"),
       240 - 2 * kPi * (1 + 0.75)},
      {"countersunk",
       hole(LR"(Diameter = String "10 mm" | Extent = Int 3 | Form = Int 2 | Mouth Diameter = String "20 mm" | )"
            LR"(Mouth Angle = String "90 deg")"),
       240 - 2 * kPi * (0.25 * 3.5 + 0.5 * 1.75 / 3)},
  });
}

TEST(Hole, EndsWhereItSays) {
  Lines start = kBlock;
  start.push_back(L"RQxPointReq | Position = DoubleVect 2 2 |; 22");
  std::vector<RefusedLines> cases;
  // None of these lines gives a depth or anything else to end at, and each is refused with the
  // same code. Extent 3 goes through the block in the other tests and needs nothing more.
  for (const wchar_t* extent : {L"0", L"2", L"4"}) {
    const std::wstring line = L"Create Hole | Points = UloRefVect 23.1 | Diameter = String \"10 mm\" | Extent = Int ";
    cases.emplace_back(line + extent + L" |; 30", 0xE00D030C);
  }
  ExpectRefused(start, cases);
}

TEST(Fillet, RoundsPickedEdges) {
  // Edges are picked by a point on them, @5,0,4 being the middle of an upper edge of length 10. In
  // the second case two edges of radius 1 and one of 0.5 give 10 + 10 + 2.5 = 22.5. In the third
  // the doubly picked edge counts with radius 1, so 10 + 2.5 = 12.5. The changing radius takes off
  // about 2.41, more than the 2.32 that an even growth from 0.5 to 1.5 would give by the same
  // rule.
  ExpectMade({
      {"one radius",
       {LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @5,0,4 | Radius0 = String "height / 4" |; 30)"},
       240 - kCorner * 10},
      {"two radii",
       {LR"(Create Fillet | Radii = Int 2 | Edges0 = ENTITYVect @5,0,4 @5,6,0 | Radius0 = String "10 mm" | )"
        LR"(Edges1 = ENTITYVect @5,6,4 | Radius1 = String "5 mm" |; 30)"},
       240 - kCorner * 22.5},
      {"an edge in two sets has the radius of the first",
       {LR"(Create Fillet | Radii = Int 2 | Edges0 = ENTITYVect @5,0,4 | Radius0 = String "10 mm" | )"
        LR"(Edges1 = ENTITYVect @5,0,4 @5,6,4 | Radius1 = String "5 mm" |; 30)"},
       240 - kCorner * 12.5},
      {"a radius that changes",
       {LR"(Create Fillet | Radii = Int 0 | Changing = Int 1 | Edge0 = ENTITYVect @5,0,4 | Start0 = String "5 mm" | )"
        LR"(End0 = String "15 mm" |; 30)"},
       237.593462376},
      {"one that becomes that of the next edge",
       {LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @10,3,4 | Radius0 = String "5 mm" | )"
        LR"(Changing = Int 1 | Edge0 = ENTITYVect @5,0,4 | Start0 = String "3 mm" | End0 = String "5 mm" |; 30)"},
       239.336288306},
  });
}

TEST(Chamfer, BevelsPickedEdges) {
  // A bevel takes off a triangle along the edge of 10. Two legs of 1 give 5, a leg of 1 at 30
  // degrees gives 5 * tan(30), and legs of 1 and 0.5 give 2.5.
  ExpectMade({
      {"equal",
       {LR"(Create Chamfer | Edges = ENTITYVect @5,0,4 | Type = Int 0 | Distance = String "10 mm" |; 30)"},
       235},
      {"an angle",
       {LR"(Create Chamfer | Edges = ENTITYVect @5,0,4 | Type = Int 1 | Distance = String "10 mm" | )"
        LR"(Angle = String "30 deg" | Face = ENTITYVect @5,3,4 |; 30)"},
       240 - 5 * std::tan(kPi / 6)},
      {"two distances",
       {LR"(Create Chamfer | Edges = ENTITYVect @5,0,4 | Type = Int 2 | Distance = String "10 mm" | )"
        LR"(Second Distance = String "5 mm" | Face = ENTITYVect @5,3,4 |; 30)"},
       237.5},
  });
}

TEST(CommonFeatures, AreRecognised) {
  Lines lines = kBlock;
  lines.insert(lines.end(),
               {LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @5,0,4 | Radius0 = String "10 mm" | )"
                LR"(Smooth0 = Bool true |; 30)",
                LR"(Create Chamfer | Edges = ENTITYVect @5,6,4 | Type = Int 0 | Distance = String "10 mm" |; 31)"});
  Part part;
  ASSERT_OK(Replay(part, lines));
  // The smooth fillet has another section than a circle: it takes off about 0.207 for each cm
  // where kCorner would be about 0.215. The chamfer on the opposite edge adds 0.5.
  constexpr double kEven = 12017 / 5250. - 184 * std::numbers::sqrt2 / 125;  // off a right angle
  ExpectVolumes(part, {240 - (kEven + 0.5) * 10});
  // Index 0 is the extrusion of the block, so 1 is the fillet.
  EXPECT_TRUE(QNxFilletUtil::IsFilletAllG2(part->GetPart()->GetAllFeatures()[1]));

  auto& chamfers = *Ulo::StaticInterfaceSet()->Find<IFxChamferDetectorUtil>(HWxGuidForIFxChamferDetectorUtil());
  uint32_t type;
  double distance;
  bool isVertex;
  const UloRef<QNxBody> body = part->GetPart()->GetBodies().front();
  // The bevel runs from y = 5 at the top to z = 3 on the side, so this point is its middle. The
  // top is asked afterwards to see that not every plane passes for a chamfer.
  EXPECT_TRUE(chamfers.DetectChamfer(FaceAt(body, {5, 5.5, 3.5}), type, distance, isVertex));
  EXPECT_EQ(distance, 1);
  EXPECT_FALSE(chamfers.DetectChamfer(FaceAt(body, {5, 3, 4}), type, distance, isVertex));
}

TEST(PushFace, MovesPickedFaces) {
  // In the first case top and end each move out by 1, giving 11 × 6 × 5. In the second the top
  // also shifts by 0.5 within its own plane, which changes nothing as the sides are not picked, so
  // 10 × 6 × 5 = 300 remains.
  ExpectMade({
      {"outwards",
       {LR"(Create Push Face | Faces = ENTITYVect @5,3,4 @10,3,2 | Move Type = Int 0 | Distance = String "10 mm" |; 30)"},
       11 * 6 * 5},
      {"by three distances",
       {LR"(Create Push Face | Faces = ENTITYVect @5,3,4 | Move Type = Int 1 | Way = Int 0 | )"
        LR"(FreeDragOffset = StringVect "5 mm" "0 mm" "10 mm" |; 30)"},
       300},
  });
}

TEST(PushFace, LeavesSomethingOfTheBody) {
  const std::wstring push = L"Create Push Face | Faces = ENTITYVect @5,3,4 | Move Type = Int ";
  // The block is 4 high. Moving its top down by 4 leaves a body without thickness and by 6 turns
  // it inside out, and both are refused, whichever way the move is given.
  ExpectRefused(
      kBlock, {{push + LR"(0 | Distance = String "-40 mm" |; 30)", 0xE00C0003},
               {push + LR"(0 | Distance = String "-60 mm" |; 30)", 0xE00C0003},
               {push + LR"(1 | Way = Int 0 | FreeDragOffset = StringVect "0 mm" "0 mm" "-60 mm" |; 30)", 0xE00C0003}});
}

TEST(Bend, BendsAlongALineOfASketch) {
  const Lines line = {L"RQxPolylineReq | Points = DoubleVect 3 0 3 6 |; 22"};
  const auto bend = [&](const wchar_t* inputs) {
    return Lines{line[0], L"Create Bend | Line = UloRef 23.1 | " + std::wstring(inputs) + L" |; 30"};
  };
  // The sketched top keeps its length and ends up outside, at a radius of 5 + 4 = 9. For each unit
  // of angle and width the bent part holds (81 - 25) / 2 = 28, where the flat one held 9 * 4 = 36.
  // So 8 are lost, times the width of 6 and the angle of pi / 6.
  ExpectMade({
      {"away from the sketch",
       bend(LR"(Given = Int 0 | Radius = String "50 mm" | Angle = String "30 deg" | Flip = Bool true)"),
       240 - kPi / 6 * 6 * 8},
  });
}

TEST(Bend, MayRaiseBothSidesOfTheLine) {
  Lines lines = kBlock;
  lines.insert(lines.end(), {L"RQxPolylineReq | Points = DoubleVect 5 0 5 6 |; 22",
                             LR"(Create Bend | Line = UloRef 23.1 | Given = Int 0 | Radius = String "50 mm" | )"
                             LR"(Angle = String "30 deg" | Flip = Bool true | Side = Int 1 | Moved = Int 2 |; 30)"});
  Part part;
  ASSERT_OK(Replay(part, lines));
  // The line is in the middle of the block, so with both sides raised alike the centre must stay
  // at x = 5.
  EXPECT_NEAR(MeasuresOf(part->GetPart()->GetBodies().front()).centre.x, 5, 1e-6);
  const UloRef<QNxFeature> bend = part->GetPart()->GetAllFeatures().back();
  const auto dimensions = bend->State<QNxFeatureDimInfoState>(QNxBendState::kDimensions);
  EXPECT_EQ(dimensions->GetDimInfos().size(), 2u) << "the length of the arc is not what it was given";
}

TEST(Sweep, GoesAlongAPath) {
  const Lines profile = {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "YZ Plane" |; 30)",
                         L"RQxPolylineReq | Points = DoubleVect -0.5 -0.5 0.5 -0.5 0.5 0.5 -0.5 0.5 -0.5 -0.5 |; 31",
                         L"NFxProfileCreateReq |; 32",
                         LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 40)",
                         L"RQxPolylineReq | Points = DoubleVect 0 0 5 0 5 4 |; 41",
                         L"RQx2dPathCreateReq |; 42"};
  Lines lines = profile;
  lines.push_back(L"Create Sweep | Profile = UloRef 33.1 | Path = UloRef 43.1 | Operation = Int 1 |; 50");
  Part part;
  ASSERT_OK(Replay(part, lines));
  // The section is 1 × 1 and centred on the path, which is 5 + 4 long. At the bend one leg gains
  // on the outside what it loses on the inside, so the volume is exactly 9.
  ExpectVolumes(part, {9});
  ExpectStored(part);

  // The lines that follow know the body.
  Part halved;
  lines.push_back(
      LR"(Create Split Feature | Split Method = Int 2 | Split Tool = Int 1 | Remove Direction Index = Bool true | )"
      LR"(Origin Work Plane = String "XY Plane" | Split Blank Body = UloRef 51.2 |; 60)");
  ASSERT_OK(Replay(halved, lines));
  ExpectVolumes(halved, {4.5});

  const UloRef<QNxFeature> sweep = part->GetPart()->GetAllFeatures().back();
  SweepData data(part->GetPart());
  data.SetFeature(sweep);
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxSweepReadDataReq(&data, sweep)));
  // The same data serves both edits, first to a surface and then back to a solid, so the feature
  // has to change its kind in both directions.
  for (const int operation : {QNxOperationEnum::E_Surface, QNxOperationEnum::E_Base}) {
    data.SetOperation(operation);
    ASSERT_OK(part->ProcessChangeRequest(new RQxSweepEditReq(&data, sweep)));
    EXPECT_EQ(sweep->IsSurfaceFeature(), operation == QNxOperationEnum::E_Surface);
  }
}

TEST(SketchPattern, StandsOnThePointsOfASketch) {
  // The first point of the sketch lies where the hole already is, so three points give three holes
  // and not four. Each goes through 4 cm and takes off pi.
  ExpectMade({{"holes",
               {L"RQxPointReq | Position = DoubleVect 2 2 |; 22",
                LR"(Create Hole | Points = UloRefVect 23.1 | Diameter = String "10 mm" | Extent = Int 3 |; 23)",
                LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
                L"RQxPointReq | Position = DoubleVect 2 2 |; 31", L"RQxPointReq | Position = DoubleVect 5 4 |; 32",
                L"RQxPointReq | Position = DoubleVect 8 2 |; 33",
                L"Create Sketch Driven Pattern | Features = UloRefVect 24.1 | Sketch = UloRef 31.1 |; 40"},
               240 - 3 * kPi}});
}

TEST(SketchPattern, HasItsBaseInItsSketch) {
  Lines lines = kBlock;
  lines.insert(lines.end(),
               {L"RQxPointReq | Position = DoubleVect 2 2 |; 22",
                LR"(Create Hole | Points = UloRefVect 23.1 | Diameter = String "10 mm" | Extent = Int 3 |; 23)",
                LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
                L"RQxPointReq | Position = DoubleVect 2 2 |; 31", L"RQxPointReq | Position = DoubleVect 5 4 |; 32",
                LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 33)",
                L"RQxPointReq | Position = DoubleVect 3 3 |; 34", L"RQxPointReq | Position = DoubleVect 6 3 |; 35"});
  const std::wstring inputs = L" | Features = UloRefVect 24.1 | Sketch = UloRef ";
  const std::wstring create = L"Create Sketch Driven Pattern" + inputs;
  // Point 35.1 belongs to the second sketch while the pattern uses the first, so it cannot be the
  // base.
  ExpectRefused(lines, {{create + L"31.1 | Base Point = UloRef 35.1 |; 40", 0xE04BF275}});
  lines.push_back(create + L"31.1 | Base Point = UloRef 32.1 |; 40");
  // The dialog still has the point of the sketch that was there before.
  lines.push_back(L"Edit Sketch Driven Pattern | Feature = UloRef 41.1" + inputs +
                  L"34.1 | Base Point = UloRef 32.1 |; 41");
  Part part;
  ASSERT_OK(Replay(part, lines));
  // The edit puts the pattern on the second sketch although it still names a point of the first.
  // With (3, 3) as base the point (6, 3) stands 3 further along x, so there is the hole at (2, 2)
  // and one at (5, 2), each taking off pi.
  ExpectVolumes(part, {240 - 2 * kPi / 4 * 4});
}

TEST(CommonFeatures, AreEdited) {
  const std::wstring point = L"RQxPointReq | Position = DoubleVect 2 2 |; 22";
  const std::wstring hole =
      LR"(Create Hole | Points = UloRefVect 23.1 | Diameter = String "10 mm" | Extent = Int 3 |; 23)";
  // A diameter of 2 cm makes the radius 1, so the hole takes off pi for each of the 4 cm.
  ExpectEdited<KVxHoleReadDataRequest, KVxHoleEditRequest, HoleData>(
      {point, hole}, [](HoleData& data) { data.SetHoleDiameter(L"20 mm"); }, 240 - 4 * kPi);
  ExpectEdited<RQxFilletReadDataRequest, RQxFilletEditRequest, FilletData>(
      {LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @5,0,4 | Radius0 = String "10 mm" |; 30)"},
      [](FilletData& data) {
        std::vector<FilletSet> radii = data.GetRadii();
        radii.front().radius = L"20 mm";
        data.SetRadii(radii);
      },
      240 - kCorner * 4 * 10);
  // The point in between and its two named parameters exist to be read and kept by the edit
  // without a change. With the point removed, the radius runs from 0.5 to 1.5 as in the fillet
  // test, and the volume is the same.
  ExpectEdited<RQxFilletReadDataRequest, RQxFilletEditRequest, FilletData>(
      {LR"(Create Fillet | Radii = Int 0 | Changing = Int 1 | Edge0 = ENTITYVect @5,0,4 | Start0 = String "5 mm" | )"
       LR"(End0 = String "15 mm" | Between0 = Int 1 | Place0_0 = String "middle = 0.5" | )"
       LR"(There0_0 = String "wide = 15 mm" |; 30)"},
      [](FilletData& data) {
        std::vector<ChangingFillet> changing = data.GetChangingRadii();
        changing.front().between.clear();
        data.SetChangingRadii(changing);
      },
      237.593462376);
  ExpectEdited<RQxChamferReadDataRequest, RQxChamferEditRequest, ChamferData>(
      {LR"(Create Chamfer | Edges = ENTITYVect @5,0,4 | Type = Int 2 | Distance = String "10 mm" | )"
       LR"(Second Distance = String "5 mm" | Face = ENTITYVect @5,3,4 |; 30)"},
      [](ChamferData& data) { data.SetChamferType(QNxChamferTypeEnum::E_EqualDistance); }, 235);
  // The block has been pushed up to a height of 5. The edit replaces that by a move of the
  // original top from 4 down to 2, so 10 × 6 × 2 = 120 remain.
  ExpectEdited<KVxPushFaceReadDataReq, KVxPushFaceEditReq, MoveFaceData>(
      {LR"(Create Push Face | Faces = ENTITYVect @5,3,4 | Move Type = Int 0 | Distance = String "10 mm" |; 30)"},
      [](MoveFaceData& data) {
        data.SetMoveType(MoveFaceData::E_Moved);
        data.GetMove().SetDeltaX(L"0 mm");
        data.GetMove().SetDeltaY(L"0 mm");
        data.GetMove().SetDeltaZ(L"-20 mm");
      },
      120);
  // The line gives offsets but no distance. After the change of type the volume is 10 × 6 × 4.1,
  // so the feature moves by 1 mm here.
  ExpectEdited<KVxPushFaceReadDataReq, KVxPushFaceEditReq, MoveFaceData>(
      {LR"(Create Push Face | Faces = ENTITYVect @5,3,4 | Move Type = Int 1 | Way = Int 0 | )"
       LR"(FreeDragOffset = StringVect "0 mm" "0 mm" "5 mm" |; 30)"},
      [](MoveFaceData& data) { data.SetMoveType(MoveFaceData::E_Outwards); }, 246);
  ExpectEdited<RQxBendReadDataRequest, RQxBendEditRequest, JUxBendData>(
      {L"RQxPolylineReq | Points = DoubleVect 3 0 3 6 |; 22",
       LR"(Create Bend | Line = UloRef 23.1 | Given = Int 0 | Radius = String "50 mm" | Angle = String "30 deg" | )"
       LR"(Flip = Bool true |; 30)"},
      [](JUxBendData& data) { data.SetAngle(L"15 deg"); }, 240 - kPi / 12 * 6 * 8);
  ExpectEdited<RQxPartSketchDrivenPatternReadDataRequest, RQxPartSketchDrivenPatternEditRequest,
               SketchDrivenPatternData>(
      {point, hole, LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
       L"RQxPointReq | Position = DoubleVect 2 2 |; 31", L"RQxPointReq | Position = DoubleVect 5 4 |; 32",
       L"Create Sketch Driven Pattern | Features = UloRefVect 24.1 | Sketch = UloRef 31.1 |; 40"},
      [](SketchDrivenPatternData& data) {
        // With (5, 4) as base the other point lies 3 back in x and 2 back in y. The copy of the
        // hole at (2, 2) falls on (-1, 0), outside the block, and only the original is left.
        data.SetBasePoint(UloRef<QNxPoint2>(data.GetSketch()->GetGeometries().back()));  // the other way round
      },
      240 - kPi);
}

// A size that gets too large makes its feature sick, and the part is as before when the value returns.
TEST(CommonFeatures, AreSickWhileTheirSizesDoNotFit) {
  // The sizes are in cm and the first is what the line gives. A fillet or chamfer of 5 is more
  // than the height of 4, and a bore of 4 about (2, 2) reaches the sides at x = 0 and y = 0.
  const struct {
    const char* name;
    const wchar_t* parameter;
    double size, tooLarge;
    std::wstring line;
  } cases[] = {
      {"fillet", L"rim", 1, 5,
       LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @5,0,4 | Radius0 = String "rim = 10 mm" |; 30)"},
      {"chamfer", L"rim", 1, 5,
       LR"(Create Chamfer | Edges = ENTITYVect @5,0,4 | Type = Int 0 | Distance = String "rim = 10 mm" |; 30)"},
      {"hole", L"bore", 2, 4,
       LR"(Create Hole | Points = UloRefVect 23.1 | Diameter = String "bore = 20 mm" | Extent = Int 3 |; 30)"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Lines lines = kBlock;
    // The point is drawn in each case, so that the last line can have the same number whether it
    // needs the point or not.
    lines.insert(lines.end(), {L"RQxPointReq | Position = DoubleVect 2 2 |; 22", test.line});
    Part part;
    ASSERT_OK(Replay(part, lines));
    const UloRef<QNxFeature> feature = part->GetPart()->GetAllFeatures().back();
    // Measured before the size changes, so the last check shows that the feature recovers
    // completely and is not merely healthy again.
    const double volume = MeasuresOf(part->GetPart()->GetBodies().front()).volume;
    SetLength(part, test.parameter, test.tooLarge);
    EXPECT_FALSE(feature->IsHealthy());
    SetLength(part, test.parameter, test.size);
    EXPECT_TRUE(feature->IsHealthy());
    ExpectVolumes(part, {volume});
  }
}

namespace {
// Each kind of feature has a step that creates it and most have one that edits it. The steps draw
// bodies, faces and sizes without looking whether they fit, so refused requests are part of the
// run. Choose sets the random values, with one overload for each kind of data, and serves both
// sorts of step.
struct RandomCommonFeatures : RandomSteps {
  using RandomSteps::RandomSteps;

  void Drill() {
    HoleData data(part_->GetPart());
    const UloRef<QNxBody> body = AnyBody();
    const WrgPoint3d middle = MiddleOf(body);
    // The centre is the middle of the body seen along z, drawn on the XY plane, so the hole has a
    // fair chance of meeting the body.
    data.SetHoleCenters(NewPoints(InOrigin<QNxPlane>(L"XY Plane"), {{middle.x, middle.y}}));
    data.SetBodies({body});
    Choose(data);
    Do(new KVxHoleCreateRequest(&data));
  }
  void EditHole() { Edit<HoleData, KVxHoleReadDataRequest, KVxHoleEditRequest>(QNxHole::g_guid); }

  void Round() {
    FilletData data(part_->GetPart());
    FilletSet set;
    // A body may have no edge to give. The set then stays empty and the request is sent all the
    // same.
    if (const ZOxEDGE edge = AnyEdge(AnyBody())) set.edges.SetEntities(part_->GetPart(), {edge});
    data.SetRadii({set});
    Choose(data);
    Do(new RQxFilletCreateRequest(&data));
  }
  void EditFillet() { Edit<FilletData, RQxFilletReadDataRequest, RQxFilletEditRequest>(QNxFillet::g_guid); }

  void Bevel() {
    ChamferData data(part_->GetPart());
    const ZOxEDGE edge = AnyEdge(AnyBody());
    if (edge) data.GetEdgeSet()->Add(Picks::Of(part_->GetPart(), edge));
    Choose(data);
    Do(new RQxChamferCreateRequest(&data));
  }
  void EditChamfer() { Edit<ChamferData, RQxChamferReadDataRequest, RQxChamferEditRequest>(QNxChamfer::g_guid); }

  void Push() {
    MoveFaceData data(part_->GetPart());
    const ZOxFACE face = AnyFace(AnyBody());
    if (face) data.GetFaceSet()->Add(Picks::Of(part_->GetPart(), face));
    Choose(data);
    Do(new KVxPushFaceCreateReq(&data));
  }
  void EditPushedFace() { Edit<MoveFaceData, KVxPushFaceReadDataReq, KVxPushFaceEditReq>(QNxMoveFace::g_guid); }

  void Bend() {
    JUxBendData data(part_->GetPart());
    data.SetBody(AnyBody());
    const double x = MiddleOf(data.GetBody()).x;
    // The line runs along y through the middle of the body, from -1 to 9, so that it crosses
    // bodies of a usual width completely.
    const UloRef<QNxPlanarSketch> sketch = NewSketch(InOrigin<QNxPlane>(L"XY Plane"), {{x, -1}, {x, 9}});
    if (sketch) data.SetBendLine(UloRef<QNxLine2>(sketch->GetGeometries().back()));
    Choose(data);
    Do(new RQxBendCreateRequest(&data));
  }
  void EditBend() { Edit<JUxBendData, RQxBendReadDataRequest, RQxBendEditRequest>(QNxBend::g_guid); }

  void Sweep() {
    SweepData data(part_->GetPart());
    // Gives x from 6 to 8 and an edge of 1 or 2 for the triangle.
    const double x = 6 + Below(3), size = 1 + Below(2);
    const SmartPtr<NFxProfileCreateReq> profile = new NFxProfileCreateReq;
    profile->SetSketch(NewSketch(InOrigin<QNxPlane>(L"XY Plane"), {{x, 0}, {x + size, 0}, {x, size}, {x, 0}}));
    data.GetProfile().SetRequest(profile);
    // The path begins at the corner (x, 0) of the profile, climbs to 4 and then goes on to 8 with
    // a sideways shift of 0 to 4. A shift of 0 makes it straight.
    data.GetPath().SetRequest(NewPath(InOrigin<QNxPlane>(L"XZ Plane"), {{x, 0}, {x, 4}, {x + Below(5), 8}}));
    Choose(data);
    Do(new RQxSweepCreateReq(&data));
  }
  void EditSweep() { Edit<SweepData, RQxSweepReadDataReq, RQxSweepEditReq>(QNxSweep::g_guid); }

  void RepeatOnPoints() {
    SketchDrivenPatternData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature();
    if (feature && feature->FindAttribute<QNxPartitionFeatureChildAttr>()) return;  // nobody sees it
    data.SetFeaturesToPattern({feature});
    std::vector<WrgPoint2d> points(1 + Below(4));
    // Coordinates run from 0.5 to 5.5. Within braces the two draws happen from left to right, so
    // the same random numbers give the same points with any compiler; the arguments of a function
    // call would not promise that.
    for (WrgPoint2d& point : points) point = {0.5 + Below(6), 0.5 + Below(6)};
    const std::vector<UloRef<QNxPoint2>> centers = NewPoints(AnyPlane(), points);
    // Without points there is no sketch to name, and the request is sent without one.
    if (!centers.empty()) data.SetSketch(centers.front()->GetPlanarSketch());
    Do(new RQxPartSketchDrivenPatternCreateRequest(&data));
  }

 private:
  // The read comes before Choose, so what is not drawn anew stays as the feature had it. If there
  // is no feature of the kind, the edit goes out with a null one to try its refusal.
  template <class Data, class Read, class Request>
  void Edit(const HWxGUID& kind) {
    const UloRef<QNxFeature> feature = AnyFeature(kind);
    Data data(part_->GetPart());
    data.SetFeature(feature);
    if (feature) (void)part_->ProcessQueryRequest(new Read(&data, feature));
    Choose(data);
    Do(NewEdit<Request>(data));
  }

  // Goes from 0 up to and including most, so a size of 0 turns up as well.
  std::wstring Size(int most) { return std::to_wstring(Below(most + 1)) + L" mm"; }
  void Choose(HoleData& data) {
    data.SetFlip(Below(4));
    data.SetHoleDiameter(Size(9));
    data.SetTermination(Below(2) ? QNxTerminationEnum::E_Distance : QNxTerminationEnum::E_ThroughAll);
    data.SetHoleDepth(Size(30));
    data.SetHoleForm(Below(3));
    // The sizes of the mouth are set for every form, also for one without a mouth.
    data.SetMouthDiameter(Size(20));
    data.SetMouthDepth(Size(5));
    data.SetMouthAngle(L"90 deg");
  }
  void Choose(FilletData& data) {
    std::vector<FilletSet> sets = data.GetRadii();
    // Only the radii change, the edges of the sets stay. New data must therefore have its set
    // before this is called, as Round does.
    for (FilletSet& set : sets) set.radius = Size(12);
    data.SetRadii(sets);
  }
  void Choose(ChamferData& data) { data.SetDistance(Size(12)); }
  void Choose(MoveFaceData& data) {
    data.SetMoveType(Below(2) ? MoveFaceData::E_Outwards : MoveFaceData::E_Moved);
    // Distance and offsets are both set whichever type was drawn, so an edit can switch between
    // the types and find values for either.
    data.SetDistance(Size(8));
    data.GetMove().SetDeltaX(Size(5));
    data.GetMove().SetDeltaY(L"0 mm");
    data.GetMove().SetDeltaZ(Size(5));
  }
  void Choose(JUxBendData& data) {
    // The radius goes from 1 to 9 cm, and the angle from 0 to 90 degrees in steps of 15.
    data.SetRadius(std::to_wstring(1 + Below(9)) + L" cm");
    data.SetAngle(std::to_wstring(15 * Below(7)) + L" deg");
    data.SetFlip(Below(2));
    data.SetSide(Below(3));
    data.SetMoved(Below(3));
  }
  void Choose(SweepData& data) {
    data.SetOperation(1 + Below(5));
    // Bodies read from an edited sweep are cleared first. Only the operations between E_Base and
    // E_Surface get one again, as the others do not work on an existing body.
    data.SetBlankBodies({});
    if (data.GetOperation() > QNxOperationEnum::E_Base && data.GetOperation() < QNxOperationEnum::E_Surface) {
      data.SetBlankBodies({AnyBody()});
    }
    data.SetTwistAngle(std::to_wstring(45 * Below(3)) + L" deg");
  }
};
using Random = RandomCommonFeatures;
const RandomStep kRandom[] = {{"hole", 2, &Random::Drill},
                              {"edit hole", 1, &Random::EditHole},
                              {"fillet", 2, &Random::Round},
                              {"edit fillet", 1, &Random::EditFillet},
                              {"chamfer", 2, &Random::Bevel},
                              {"edit chamfer", 1, &Random::EditChamfer},
                              {"push face", 2, &Random::Push},
                              {"edit pushed face", 1, &Random::EditPushedFace},
                              {"bend", 1, &Random::Bend},
                              {"edit bend", 1, &Random::EditBend},
                              {"sweep", 1, &Random::Sweep},
                              {"edit sweep", 1, &Random::EditSweep},
                              {"pattern on points", 1, &Random::RepeatOnPoints}};
}  // namespace

// A fork 8 x 3 x 3 with a slot of 5 x 1; both tines are to end round, by half their height. The edges of one
// tine lie between the same faces as those of the other.
TEST(Fillet, RoundsTheEndsOfAForkAtOnce) {
  Part part;
  ASSERT_OK(
      Replay(part, {L"RQxPolylineReq | Points = DoubleVect 0 0 8 0 8 3 0 3 0 0 |; 10", L"NFxProfileCreateReq |; 11",
                    L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"3 cm\" | Operation = Int 1 |; 12",
                    L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 20",
                    L"RQxPolylineReq | Points = DoubleVect 3 1 9 1 9 2 3 2 3 1 |; 21", L"NFxProfileCreateReq |; 22",
                    L"Create Extrusion | Profile = UloRef 23.1 | Distance = String \"3 cm\" | Operation = Int 2 | "
                    L"Bodies = UloRefVect 13.2 |; 23"}));
  // All four edges lie at x = 8 and are 1 long. The radius of 1.5 is half the height, so the upper
  // and the lower round of a tine meet in the middle and nothing is left of the flat end.
  EXPECT_OK(
      ReplayNext(L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @8,0.5,0 @8,0.5,3 @8,2.5,0 @8,2.5,3 | "
                 L"Radius0 = String \"15 mm\" |; 30"));
  // The fork holds 8 × 3 × 3 - 5 × 1 × 3 = 57, and each of the four edges loses kCorner * 1.5²
  // along a length of 1.
  ExpectVolumes(part, {57 - 4 * (1 - std::numbers::pi / 4) * 2.25});
}

// A link with a boss on each round end, flush with that. One has its seam there.
TEST(Fillet, RoundsTheFeetOfBossesAsWideAsTheirLink) {
  Part part;
  ASSERT_OK(Replay(
      part, {L"RQxPolylineReq | Points = DoubleVect 0 -1.2 8 -1.2 |; 10",
             L"RQxArcByCtrReq | Center = DoubleVect 8 0 | Start = DoubleVect 8 -1.2 | End = DoubleVect 8 1.2 |; 11",
             L"RQxPolylineReq | Points = DoubleVect 8 1.2 0 1.2 |; 12",
             L"RQxArcByCtrReq | Center = DoubleVect 0 0 | Start = DoubleVect 0 1.2 | End = DoubleVect 0 -1.2 |; 13",
             L"NFxProfileCreateReq |; 14",
             L"Create Extrusion | Profile = UloRef 15.1 | Distance = String \"12 mm\" | Operation = Int 1 |; 15",
             L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 20",
             L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 1.2 |; 21",
             L"RQxCircByCtrReq | Center = DoubleVect 8 0 | Radius = Double 1.2 |; 22", L"NFxProfileCreateReq |; 23",
             L"Create Extrusion | Profile = UloRef 24.1 | Distance = String \"20 mm\" | Operation = Int 3 | "
             L"Bodies = UloRefVect 16.2 |; 24"}));
  const auto isFlat = [](const zox::Face& face) { return face.kind == zox::SurfaceKind::Plane; };
  // Bottom, top of the link, its two long sides and the tops of the two bosses. A seventh plane
  // would mean that a flush wall has been broken up.
  EXPECT_EQ(std::ranges::count_if(part->GetPart()->GetBodies()[0]->Present()->Faces(), isFlat), 6);
  // Both points lie on the foot of a boss: 0.72² + 0.96² is 1.2², and 7.28 is 8 - 0.72.
  ASSERT_OK(
      ReplayNext(L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @0.72,0.96,1.2 @7.28,0.96,1.2 | "
                 L"Radius0 = String \"2 mm\" |; 30"));
  // Link and bosses alone hold about 35.707, so the two fillets add less than 0.06. A coarser
  // check would miss them.
  ExpectVolumes(part, {35.76359});
}

// It would take off a dent on its way out.
TEST(Hole, IsRefusedWhenItGoesAwayFromARoundFace) {
  // The plane is 3 from the axis and so touches the cylinder of radius 3 along a single line. The
  // wide mouth thus starts from a round face that falls away on both sides.
  ExpectRefused(
      {L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 3 |; 10", L"NFxProfileCreateReq |; 11",
       L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"10 cm\" | Operation = Int 1 |; 12",
       L"PlaneOffsetPlaneReq | Origin Plane = String \"XZ Plane\" | Offset = String \"3 cm\" |; 20",
       L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21", L"RQxPointReq | Position = DoubleVect 0 5 |; 22"},
      {{L"Create Hole | Points = UloRefVect 23.1 | Flip = Bool true | Diameter = String \"10 mm\" | "
        L"Depth = String \"15 mm\" | Form = Int 1 | Mouth Diameter = String \"30 mm\" | "
        L"Mouth Depth = String \"3 mm\" |; 30",
        0xE00C0004}});
}

TEST(Hole, IsRefusedWhereItTouchesASide) {
  std::vector<RefusedLines> cases;
  // Each point is 0.5 from one side of the block, which is just the radius of the hole, so its
  // wall would touch that side without cutting through it.
  for (const wchar_t* at : {L"9.5 3", L"5 0.5", L"5 5.5", L"0.5 3"}) {
    cases.push_back({{L"RQxPointReq | Position = DoubleVect " + std::wstring(at) + L" |; 22",
                      L"Create Hole | Points = UloRefVect 23.1 | Diameter = String \"10 mm\" | Extent = Int 3 |; 30"},
                     0xE00C0043});
  }
  ExpectRefused({L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10", L"NFxProfileCreateReq |; 11",
                 L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"4 cm\" | Operation = Int 1 |; 12",
                 L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"4 cm\" |; 20",
                 L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21"},
                cases);
}

// A new face about an axis is as plain as its neighbours, and inside it may give way to them.
TEST(Shell, IsThickerThanTheEdgeOfAShoulder) {
  // The rounding or bevel of 1 mm is smaller than the wall of 1.5 mm. Moved inwards by the wall it
  // would have a negative size, so inside the faces beside it have to meet directly.
  const std::pair<const wchar_t*, double> cases[] = {
      {LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @0,3,8 | Radius0 = String "1 mm" |; 50)", 30.960600289},
      {LR"(Create Chamfer | Edges = ENTITYVect @0,3,8 | Type = Int 0 | Distance = String "1 mm" |; 50)", 30.927386831}};
  for (const auto& [edge, volume] : cases) {
    Part part;
    // The profile turns into a cylinder of radius 3 up to z = 8 with a cone above it that narrows
    // to 1 at z = 10. The shoulder between them is the edge picked at (0, 3, 8).
    ASSERT_OK(Replay(
        part, {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XZ Plane" |; 10)",
               L"RQxPolylineReq | Points = DoubleVect 0 0 -3 0 -3 8 -1 10 0 10 0 0 |; 20", L"NFxProfileCreateReq |; 30",
               LR"(Create Revolution | Profile = UloRef 31.1 | Origin Axis = String "Z Axis" | )"
               LR"(Angle = String "360 deg" | Operation = Int 1 |; 40)",
               edge}));
    EXPECT_OK(
        ReplayNext(LR"(Create Shell | Thickness = String "1.5 mm" | Type = Int 0 | )"
                   L"Blank bodies = UloRefVect 41.2 | RemovedFaces = ENTITYVect @0,0,10 |; 60"));
    ExpectVolumes(part, {volume});
  }
}

// The ring of its edge passes its own axis beyond the face.
TEST(Shell, HollowsWhatIsNearlyADome) {
  Part part;
  // A fillet of 1.8 on a cylinder of radius 2 leaves a flat disc of radius 0.2 on top. The circle
  // on which the centres of the rounding lie has a radius of 0.2 as well, so the full ring would
  // reach across the axis.
  ASSERT_OK(Replay(
      part, {L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 2 |; 10", L"NFxProfileCreateReq |; 20",
             LR"(Create Extrusion | Profile = UloRef 21.1 | Distance = String "20 mm" | Operation = Int 1 |; 30)",
             LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @0,2,2 | Radius0 = String "18 mm" |; 40)",
             LR"(Create Shell | Thickness = String "2 mm" | Type = Int 0 | Blank bodies = UloRefVect 31.2 | )"
             L"RemovedFaces = ENTITYVect @0,0,0 |; 50"}));
  ExpectVolumes(part, {4.809657822});
}

// The kernel leaves free-form corners where edges are rounded one after the other, also where these stand for balls.
TEST(Shell, HollowsAWedgeWithRoundCorners) {
  // The second radius is that of the end edge; the two long edges have 3 mm. What stays round
  // inside is the radius less the wall, 2 mm in the first case and 1 mm in the second.
  const struct {
    const wchar_t *second, *thickness;
    double volume;
  } cases[] = {{L"3 mm", L"1 mm", 8.702536},
               {L"3 mm", L"2 mm", 16.853659},
               {L"2 mm", L"3 mm", 24.594673}};  // nothing is round inside
  for (const auto& [second, thickness, volume] : cases) {
    Part part;
    // The sketch has its x against that of the part, so the corner at -10 lies at x = 10. The roof
    // drops from 3 at x = 0 to 0.8 there and is at 1.9 at x = 5, where its long edges are picked.
    ASSERT_OK(Replay(
        part,
        {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XZ Plane" |; 10)",
         L"RQxPolylineReq | Points = DoubleVect 0 0 -10 0 -10 0.8 0 3 0 0 |; 20", L"NFxProfileCreateReq |; 30",
         LR"(Create Extrusion | Profile = UloRef 31.1 | Distance = String "40 mm" | Operation = Int 1 |; 40)",
         LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @5,0,1.9 @5,4,1.9 | Radius0 = String "3 mm" |; 50)",
         std::wstring(L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @0,2,3 | Radius0 = String \"") + second +
             L"\" |; 60",
         std::wstring(LR"(Create Shell | Thickness = String ")") + thickness +
             LR"(" | Type = Int 0 | Blank bodies = UloRefVect 41.2 | RemovedFaces = ENTITYVect @5,2,0 |; 70)"}));
    ExpectVolumes(part, {volume}, 1e-4);
  }
}

// Where the edge is rounded further than the corners of the lid, free-form faces fill what lies between the fillets.
TEST(Shell, HollowsALidWithFreeFormCorners) {
  // The volume of the lid with its rounded corners and edge before it is hollowed. Two of the
  // cases take from it a cavity that can be worked out.
  const double whole = 89.34351823;
  // A wall of 2 mm uses up the corners of 2 mm and leaves 1 mm of the edge of 3 mm. The cavity is
  // 9.6 × 5.6 × 1.3 less kCorner * 0.1² along its outline of 30.4, where the term with 0.004 gives
  // back what the roundings count twice in the four corners. A wall of 3 mm leaves a plain box of
  // 9.4 × 5.4 × 1.2.
  const struct {
    const wchar_t* thickness;
    int side;
    double volume;
  } cases[] = {
      {L"1 mm", 0, 10.043922},
      {L"2 mm", 0,
       whole - (9.6 * 5.6 * 1.3 - 0.304 * kCorner + 0.004 * (5.0 / 3 - kPi / 2))},  // only the edge is round
      {L"3 mm", 0, whole - 9.4 * 5.4 * 1.2},                                        // nothing is round
      {L"2 mm", 2, 20.667715},
  };
  for (const auto& [thickness, side, volume] : cases) {
    SCOPED_TRACE(volume);
    Part part;
    // The corners are rounded before the bottom edge, which then runs smoothly around the lid. One
    // picked point on it is therefore enough for the whole outline.
    ASSERT_OK(Replay(
        part,
        {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10", L"NFxProfileCreateReq |; 20",
         LR"(Create Extrusion | Profile = UloRef 21.1 | Distance = String "15 mm" | Operation = Int 1 |; 30)",
         L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @0,0,0.7 @10,0,0.7 @0,6,0.7 @10,6,0.7 | "
         LR"(Radius0 = String "2 mm" |; 40)",
         LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @5,0,0 | Radius0 = String "3 mm" |; 50)",
         std::wstring(LR"(Create Shell | Thickness = String ")") + thickness + LR"(" | Type = Int )" +
             std::to_wstring(side) + L" | Blank bodies = UloRefVect 31.2 | RemovedFaces = ENTITYVect @5,3,1.5 |; 60"}));
    ExpectVolumes(part, {volume}, 1e-4);
    ExpectStored(part);
  }
}

/*
 * Tests the splitting of bodies, sheets and faces, first by text requests replayed into a part,
 * then by request objects. The text tests build a block, split it and compare volumes, areas or
 * face counts. The fixture tests fill a data object and create the feature, which is then noted in
 * that data, so that it can be edited or read back. Creating or reading therefore comes before
 * editing. Lengths in the text are in mm while results count in units of 10 mm, so a height of 20
 * mm gives 2. A class of random steps at the end sends splits with arbitrary choices.
 */
#include <cmath>
#include <numbers>

#include "Request/Split/SplitRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxStatePositions.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"

namespace {
constexpr double kPi = std::numbers::pi;
using Lines = std::vector<std::wstring>;
using Data = PartingLineData;

// A block of 4 × 4 × 2 with a corner in the origin; its body is 13.2.
const Lines kBlock = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 20 mm" | Operation = Int 1 |; 12)",
};
// The number after the last semicolon fixes how results are referred to: they carry the next
// number, so request 20 makes plane 21.1 and request 12 makes body 13.2. The plane lies at x = 1,
// as 10 mm is one unit.
const std::wstring kPlane =
                       LR"(PlaneOffsetPlaneReq | Origin Plane = String "YZ Plane" | Offset = String "x = 10 mm" |; 20)",
                   kSketch = LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)";

// The inputs come without their closing bar, which is added here together with the number 50. The
// pieces are then found under 51.
std::wstring Split(const std::wstring& inputs) { return L"Create Split Feature | " + inputs + L" |; 50"; }

// The block goes first in the same replay, so that the added lines can refer to its body.
HWxResult ReplayAfterBlock(KVxPartDoc* document, const Lines& more) {
  Lines lines = kBlock;
  lines.insert(lines.end(), more.begin(), more.end());
  return Replay(document, lines);
}
std::size_t FaceCount(const UloRef<QNxBody>& body) { return body->Present()->Faces().size(); }
UloRef<QNxBody> FirstBody(KVxPartDoc* document) { return document->GetPart()->GetStoredSolidBody(); }
}  // namespace

TEST(Split, CutsBodies) {
  // Split Tool 1 is a work plane, 2 a path in a flat sketch, 3 a body and 4 a path in space, and
  // each reads a key of its own. Split Method 1 divides faces, 2 removes a side and 3 keeps both
  // parts.
  const std::wstring byPlane = L"Split Tool = Int 1 | Work Plane = UloRef 21.1", path = L"RQx2dPathCreateReq |; 40",
                     byPath = L"Split Tool = Int 2 | Wire Set = UloRef 41.1";
  const struct {
    const char* name;
    Lines lines;
    // The plane at x = 1 leaves 3 × 4 × 2 = 24 and 1 × 4 × 2 = 8. Splitting the smaller piece,
    // 51.12, again at y = 1 gives 6 and 2.
    std::vector<double> volumes;
  } cases[] = {
      {"in two by a plane", {kPlane, Split(L"Split Method = Int 3 | " + byPlane)}, {24, 8}},
      {"and one half again",
       {kPlane, Split(L"Split Method = Int 3 | " + byPlane),
        LR"(PlaneOffsetPlaneReq | Origin Plane = String "XZ Plane" | Offset = String "10 mm" |; 60)",
        L"Create Split Feature | Split Method = Int 3 | Split Tool = Int 1 | Work Plane = UloRef 61.1 | "
        L"Split Blank Body = UloRef 51.12 |; 61"},
       {24, 6, 2}},
      {"without what is in front",
       {kPlane, Split(L"Split Method = Int 2 | Remove Direction Index = Bool true | " + byPlane)},
       {8}},
      {"without what is behind",
       {kPlane, Split(L"Split Method = Int 2 | Remove Direction Index = Bool false | " + byPlane)},
       {24}},
      {"along lines of a sketch",
       {kSketch, L"RQxPolylineReq | Points = DoubleVect -1 3 1 3 1 5 |; 31", path,
        Split(L"Split Method = Int 3 | " + byPath)},
       {1 * 1 * 2, 30}},
      {"round a circle",
       {kSketch, L"RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 1 |; 31", path,
        Split(L"Split Method = Int 3 | " + byPath)},
       {2 * kPi, 32 - 2 * kPi}},
      {"along a path in space",
       {L"RQxNewSketch3dReq |; 30",
        LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 0,0,1 4,0,1 4,4,1 0,4,1 0,0,1 |; 31)",
        L"RQx3dPathCreateReq |; 40", Split(L"Split Method = Int 3 | Split Tool = Int 4 | 3D Curve = UloRef 41.1")},
       {16, 16}},
      {"along a path that lies in no plane",
       {L"RQxNewSketch3dReq |; 30",
        LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 0,0,0.5 4,0,1 4,4,0.5 0,4,1 0,0,0.5 |; 31)",
        L"RQx3dPathCreateReq |; 40",
        Split(L"Split Method = Int 2 | Remove Direction Index = Bool true | Split Tool = Int 4 | 3D Curve = UloRef "
              L"41.1")},
       {12}},
      {"by the skin of a body",
       {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 2 2 8 | Position = Point3 0,0,0 |; 40)",
        Split(L"Split Method = Int 3 | Split Tool = Int 3 | Split Tool Body = UloRef 41.3 | "
              L"Split Blank Body = UloRef 13.2")},
       {32, 30, 2}},
  };
  // A closed path at height 1 halves the block. Where the corners of the path lie at 0.5, 1, 0.5
  // and 1, the mean height is 0.75, so the part kept below it is 16 × 0.75 = 12.
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(ReplayAfterBlock(part, test.lines));
    // A tool body stays whole beside the pieces. It has 2 × 2 × 8 = 32 and is centred on the
    // origin, where the block has its corner, so they share 1 × 1 × 2 = 2 and 30 are left.
    ExpectVolumes(part, test.volumes, 0.02);
    ExpectStored(part);
  }
}

TEST(Split, CutsSheets) {
  const Lines sheet = {
      LR"(RQxBaseCreateRequest | Shape = String "Polygon" | Size = DoubleVect 0 0 1 4 0 1 4 4 1 0 4 1 |; 10)", kPlane};
  // The sheet measures 4 × 4, so the plane at x = 1 gives areas of 12 and 4, and removing the
  // front leaves the 4.
  for (const bool inTwo : {false, true}) {
    SCOPED_TRACE(inTwo);
    Part part;
    Lines lines = sheet;
    lines.push_back(Split(
        std::wstring(inTwo ? L"Split Method = Int 3" : L"Split Method = Int 2 | Remove Direction Index = Bool true") +
        L" | Split Tool = Int 1 | Work Plane = UloRef 21.1 | Split Blank Body = UloRef 11.3"));
    ASSERT_OK(Replay(part, lines));
    std::vector<double> areas;
    for (const UloRef<QNxBody>& body : part->GetPart()->GetBodies()) {
      if (body->IsNull()) continue;
      // Rounding to six decimals lets the lists be compared exactly, which also checks the order
      // of the bodies.
      areas.push_back(std::round(MeasuresOf(body).area * 1e6) / 1e6);
      EXPECT_EQ(body->GetType(), OWx::eSurface);
    }
    EXPECT_EQ(areas, inTwo ? std::vector<double>({12, 4}) : std::vector<double>({4}));
    ExpectStored(part);
  }
}

TEST(Split, DividesFaces) {
  // A face is chosen by a point on it: 2,2,2 is the middle of the top.
  const std::wstring byPlane = L"Split Method = Int 1 | Split Tool = Int 1 | Work Plane = UloRef 21.1 | ",
                     top = L"All Faces Index = Bool false | Split Faces = ENTITYVect @2,2,2";
  const struct {
    const char* name;
    Lines lines;
    // The block starts with 6 faces. The plane x = 1 crosses four of them, which makes 10, while
    // dividing a single one makes 7.
    std::size_t faces;
  } cases[] = {
      {"all", {kPlane, Split(byPlane + L"All Faces Index = Bool true")}, 10},
      {"one", {kPlane, Split(byPlane + top)}, 7},
      {"along a path on it",
       {L"RQxNewSketch3dReq |; 30",
        LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 0,1,2 2,2,2 4,1,2 |; 31)",
        L"RQx3dPathCreateReq |; 40",
        Split(L"Split Method = Int 1 | Split Tool = Int 4 | 3D Curve = UloRef 41.1 | " + top)},
       7},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(ReplayAfterBlock(part, test.lines));
    EXPECT_EQ(FaceCount(FirstBody(part)), test.faces);
    // Dividing faces removes no material, so the volume stays 4 × 4 × 2 = 32.
    ExpectVolumes(part, {32});
    ExpectStored(part);
  }
}

TEST(Split, RefusesWhatItCannotDo) {
  const std::wstring byPlane = L"Split Method = Int 3 | Split Tool = Int 1 | Work Plane = UloRef ";
  // Nothing here is numbered 99, so those references lead nowhere, and 13.1 belongs to the
  // extrusion, which is no split. A refused creation and a refused edit answer with different
  // codes.
  const std::vector<RefusedLines> cases = {
      {Split(L"Split Method = Int 3 | Split Tool = Int 0"), 0xE04B63AA},
      {Split(L"Split Method = Int 0 | Split Tool = Int 1 | Work Plane = UloRef 21.1"), 0xE04B63AA},
      {Split(byPlane + L"99.1"), 0xE04B63AA},
      {Split(byPlane + L"21.1 | Split Blank Body = UloRef 99.1"), 0xE04B63AA},
      {Split(L"Split Method = Int 3 | Split Tool = Int 2 | Wire Set = UloRef 99.1"), 0xE04B63AA},
      {Split(L"Split Method = Int 3 | Split Tool = Int 3 | Split Tool Body = UloRef 99.1"), 0xE04B63AA},
      {Split(L"Split Method = Int 3 | Split Tool = Int 1 | Origin Work Plane = String \"YZ Plane\""), 0xE04B63AA},
      {L"Edit Split | Feature = UloRef 13.1 | Split Method = Int 3 | Split Tool = Int 1 | Work Plane = UloRef 21.1 |;",
       0xE04B63AC},
      {L"Edit Split | Feature = UloRef 99.1 | Split Method = Int 3 | Split Tool = Int 1 | Work Plane = UloRef 21.1 |;",
       0xE04B63AC},
  };
  Lines start = kBlock;
  // The plane is really there, so a line that names 21.1 is refused for its other inputs.
  start.push_back(kPlane);
  ExpectRefused(start, cases, "Request\\RQPartingLineReq");
}

namespace {
// A block of 4 × 4 × 2 about the origin, and the requests on it.
struct SplitBlock : testing::Test {
  // The block reaches from -2 to 2 in x and y and from -1 to 1 in z, so each origin plane cuts it
  // into 16 and 16. Fatal assertions do not compile in a constructor, hence the EXPECT.
  SplitBlock() { EXPECT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 4, 4, 2))); }

  // Fills in enough for a split into two bodies. The side to remove is set whatever the method is,
  // so that a test can switch to E_RemoveSide without further input. The blank is the first solid
  // body, which matters once a test adds a second block.
  static Data ByPlane(KVxPartDoc* document, Data::EMSplitMethod method, const wchar_t* plane = L"YZ Plane") {
    Data data(document->GetPart());
    data.SetPartNode(TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(document->GetPart()));
    data.SetSplitMethod(method);
    data.SetSplitTool(Data::E_WorkPlane);
    data.SetWorkplane(UloRef<QNxPlane>(YLxWorkFeature::FindInOrigin(document->GetPart(), plane)));
    data.SetBlankBody(document->GetPart()->GetSolidBodies().front());
    data.SetRemoveDirection(Data::E_RemoveFront);
    return data;
  }
  static HWxResult Create(KVxPartDoc* document, Data& data) {
    // The pointer keeps the request alive after it was processed, because the new feature is read
    // from it. If processing fails, the data keeps the feature it had.
    SmartPtr<KVxPartingLineCreateRequest> request = new KVxPartingLineCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(request));
    data.SetFeature(request->GetFeature());
    return {};
  }
  // The feature to change is taken from the data, so the data must have been through Create or a
  // read request before.
  static HWxResult Edit(KVxPartDoc* document, Data& data) {
    return document->ProcessChangeRequest(new KVxPartingLineEditRequest(&data));
  }
  // Gives an empty list where the feature lacks this state, so callers need no check for null.
  std::vector<UloRef<QNxBody>> Halves(const Data& data) const {
    const auto set = data.GetFeature()->State<QNxBodyStateSet>(QNxSplitState::kNewBodies);
    return set ? set->GetBodies() : std::vector<UloRef<QNxBody>>();
  }

  Part part;
};
}  // namespace

TEST_F(SplitBlock, IsEditedFromOneMethodToAnother) {
  Data data = ByPlane(part, Data::E_TwoBodies);
  ASSERT_OK(Create(part, data));
  ExpectVolumes(part, {16, 16});
  const auto halves = Halves(data);
  ASSERT_EQ(halves.size(), 2u);
  EXPECT_EQ(data.GetFeature()->GetOutputBodies(), halves);
  EXPECT_GT(MeasuresOf(halves[0]).centre.x, 0);

  // Moving the plane keeps the same two bodies and reshapes them: the first half lay at x > 0 and
  // is now centred on x = 0.
  data.SetWorkplane(part.Origin<QNxPlane>(L"XZ Plane"));
  ASSERT_OK(Edit(part, data));
  EXPECT_EQ(Halves(data), halves);
  EXPECT_NEAR(MeasuresOf(halves[0]).centre.x, 0, 1e-9);

  data.SetSplitMethod(Data::E_RemoveSide);
  ASSERT_OK(Edit(part, data));
  ExpectVolumes(part, {16});
  EXPECT_TRUE(Halves(data).empty());
  // The front is the side to which the normal points, so the remainder lies behind the plane. It
  // is the blank body itself that carries it, as no new bodies are left.
  const WrgVector3d normal = data.GetWorkPlane()->GetPlane().normal();
  EXPECT_LT(MeasuresOf(data.GetBlankBody()).centre.asVector().dot(normal), 0);

  data.SetSplitMethod(Data::E_SplitFaces);  // none is chosen
  // The data already holds the new method when the edit is refused, but the part keeps its 16 from
  // the edit before.
  EXPECT_EQ(Edit(part, data).Code(), 0xE04B63AC);
  ExpectVolumes(part, {16});
}

TEST_F(SplitBlock, FindsItsFacesAgain) {
  Data data = ByPlane(part, Data::E_SplitFaces);
  const UloRef<QNxBody> body = data.GetBlankBody();
  data.AddSplitFaces({FaceAt(body, {1, 1, 1})});
  ASSERT_OK(Create(part, data));
  EXPECT_EQ(FaceCount(body), 7u);

  Data read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new KVxPartingLineReadDataRequest(data.GetFeature(), &read)));
  std::vector<ZOxENTITY> faces;
  read.GetSplitFaces(faces);
  EXPECT_EQ(faces.size(), 2u);  // the pieces
  EXPECT_EQ(read.GetFaceSelectionOp(), Data::E_ChosenFaces);
  EXPECT_EQ(read.GetBlankBody(), body);
  EXPECT_EQ(read.GetFeatureName(), L"Split1");
  // The two pieces that were read stand for the one face they came from. It is whole again before
  // the XZ plane cuts it, so the count is 6 + 1 = 7; cutting both pieces would give 9.
  read.SetWorkplane(part.Origin<QNxPlane>(L"XZ Plane"));
  ASSERT_OK(Edit(part, read));
  EXPECT_EQ(FaceCount(body), 7u);
  // The plane crosses four of the six faces, which makes 6 + 4 = 10.
  read.SetFaceSelectionOp(Data::E_AllFaces);
  ASSERT_OK(Edit(part, read));
  EXPECT_EQ(FaceCount(body), 10u);
}

TEST_F(SplitBlock, IsUndoneReplayedAndStored) {
  ExpectUndone(part, [](KVxPartDoc* document) {
    Data data = ByPlane(document, Data::E_TwoBodies);
    return Create(document, data);
  });
  // These steps take everything from the document they are handed and nothing from the fixture, so
  // that they can be run on another one.
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    Data data = ByPlane(document, Data::E_SplitFaces);
    data.AddSplitFaces({FaceAt(data.GetBlankBody(), {1, 1, 1}), FaceAt(data.GetBlankBody(), {1, 1, -1})});
    SmartPtr<PlaneOffsetPlaneReq> plane = new PlaneOffsetPlaneReq(document->GetPart(), data.GetWorkPlane(), L"5 mm");
    HWX_TRY(document->ProcessChangeRequest(plane));
    // The plane is fetched from its request after processing, and then moves the cut from x = 0 to
    // x = 0.5.
    data.SetWorkplane(plane->GetPlane());
    HWX_TRY(Create(document, data));
    data.SetWorkplane(UloRef<QNxPlane>(YLxWorkFeature::FindInOrigin(document->GetPart(), L"XZ Plane")));
    HWX_TRY(Edit(document, data));

    SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(
        document->GetPart(), UloRef<QNxPlane>(YLxWorkFeature::FindInOrigin(document->GetPart(), L"XY Plane")));
    HWX_TRY(document->ProcessChangeRequest(sketch));
    // The line runs past the block on both sides at y = 1 and parts it into 4 × 1 × 2 = 8 and 4 ×
    // 3 × 2 = 24.
    HWX_TRY(document->ProcessChangeRequest(new RQxPolylineReq(sketch->GetSketch(), {{-3, 1}, {3, 1}})));
    Data second = ByPlane(document, Data::E_TwoBodies);
    second.SetSplitTool(Data::E_Path2d);
    // The path does not exist yet: its request travels in the data and is carried out as part of
    // the split.
    second.SetPathRequest(new RQx2dPathCreateReq);
    second.GetPathRequest()->SetSketch(sketch->GetSketch());
    return Create(document, second);
  });
  ExpectVolumes(part, {8, 24});
  ExpectStored(part);
}

TEST_F(SplitBlock, TakesWhatIsPickedInItsDialog) {
  Data data(part->GetPart());
  EXPECT_FALSE(data.IsValidData());
  EXPECT_FALSE(data.HasSplitTool());
  data = ByPlane(part, Data::E_SplitFaces);
  EXPECT_TRUE(data.IsValidData());
  EXPECT_FALSE(data.ReadyForOk());
  const UloRef<QNxBody> body = data.GetBlankBody();
  const auto pick = [&](const WrgPoint3d& at) { return Picks::Of(part->GetPart(), FaceAt(body, at)); };
  const SmartPtr<GZxSelectionSet> faces = data.GetFaceSelSet();
  // The order of the picks matters: a face, a body, another face. Taking them over ends at the
  // body, so the bottom face is left out and the block ends with 7 faces instead of 8.
  faces->Add(pick({1, 1, 1}));
  faces->Add(new KVxBodySelection(body, TQxScenePath(), {}));
  faces->Add(pick({1, 1, -1}));
  data.GetSplitToolSelSet()->Add(
      new YLxWorkplaneSelection({part->GetPart(), part.Origin<QNxPlane>(L"XZ Plane")}, {}, {}));
  // Carries the picks over into the data, where the picked XZ plane replaces the YZ plane that
  // ByPlane had set.
  ASSERT_TRUE(data.UpdateDataForReq());
  EXPECT_TRUE(data.HasSplitTool());
  EXPECT_EQ(data.GetWorkPlane(), part.Origin<QNxPlane>(L"XZ Plane"));
  ASSERT_OK(Create(part, data));
  EXPECT_EQ(FaceCount(body), 7u);  // up to the pick of the body

  // A copy shares its selection sets with its source, so emptying the set through the copy empties
  // it for both. The faces taken over earlier are held apart from the set and can fill it again.
  const Data copy = data;
  copy.GetFaceSelSet()->RemoveAll();
  EXPECT_FALSE(data.HasFaces());
  EXPECT_TRUE(data.UpdateDataFromReq());
  EXPECT_TRUE(data.HasFaces());

  // With a body as the tool, no plane is taken from the selection set.
  data.SetSplitTool(Data::E_ToolBody);
  EXPECT_FALSE(data.GetWorkPlaneFromSelSet());
  // Resetting drops the blank body and the faces but leaves the method as it was.
  data.ResetData();
  EXPECT_FALSE(data.HasFaces());
  EXPECT_FALSE(data.GetBlankBody());
  EXPECT_EQ(data.GetSplitMethod(), Data::E_SplitFaces);

  // A body as the tool is the one whose face was picked.
  data = ByPlane(part, Data::E_TwoBodies);
  data.SetSplitTool(Data::E_ToolBody);
  // No face of a tool has been picked yet. The code is shared with other refusals, so the line in
  // the result is what pins down this one.
  ExpectUndone(part, [&](KVxPartDoc* document) {
    const HWxResult missing = Create(document, data);
    EXPECT_EQ(missing.Code(), 0xE04B63AA);
    EXPECT_EQ(missing.Line(), 497);
    return missing;
  });
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 2, 8)));
  const UloRef<QNxBody> tool = part->GetPart()->GetBodies().back();
  // The added block is centred too, so its top lies at z = 4. One picked face stands for its whole
  // body, and reading the feature later gives back six faces.
  data.GetSplitToolFaceSelSet()->Add(Picks::Of(part->GetPart(), FaceAt(tool, {0, 0, 4})));
  ASSERT_OK(Create(part, data));
  EXPECT_EQ(data.GetToolBody(), tool);
  // The tool shares 2 × 2 × 2 = 8 with the block and leaves 24 of it, while it keeps its own 32.
  ExpectVolumes(part, {32, 24, 8});

  Data read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new KVxPartingLineReadDataRequest(data.GetFeature(), &read)));
  EXPECT_EQ(read.GetToolBody(), tool);
  EXPECT_EQ(read.GetSplitToolFaceSelSet()->Count(), 6u);
}

TEST_F(SplitBlock, ShowsTheMiddleOfItsPath) {
  // Draws the points in a new sketch, makes a path of them and asks for its middle. The direction
  // is handed back through the reference, so it has to be checked after the call and before the
  // next one.
  const auto middleOf = [&](const std::vector<WrgPoint2d>& points, WrgVector3d& direction) {
    SmartPtr<RQxSketchOnWorkplaneReq> sketch =
        new RQxSketchOnWorkplaneReq(part->GetPart(), part.Origin<QNxPlane>(L"XY Plane"));
    EXPECT_OK(part->ProcessChangeRequest(sketch));
    EXPECT_OK(part->ProcessChangeRequest(new RQxPolylineReq(sketch->GetSketch(), points)));
    SmartPtr<RQx2dPathCreateReq> path = new RQx2dPathCreateReq;
    path->SetSketch(sketch->GetSketch());
    EXPECT_OK(part->ProcessChangeRequest(path));
    Data data(part->GetPart());
    data.SetPath(path->GetPath());
    return data.GetWireMidPoint(direction);
  };
  WrgVector3d direction;
  // Without a path the answer is the default point.
  EXPECT_EQ(Data(part->GetPart()).GetWireMidPoint(direction), WrgPoint3d());
  // The middle goes by the number of points and not by length. Four points have a middle segment,
  // here from (1, 0) to (1, 2) with its centre at (1, 1), whereas half of the length of 5 would be
  // reached at (1, 1.5).
  EXPECT_EQ(middleOf({{0, 0}, {1, 0}, {1, 2}, {3, 2}}, direction), WrgPoint3d(1, 1, 0));
  EXPECT_EQ(direction, WrgVector3d(0, 1, 0));
  // Of five points the third is the middle, and the direction is that of the segment which leaves
  // it.
  EXPECT_EQ(middleOf({{0, 0}, {1, 0}, {1, 2}, {3, 2}, {3, 5}}, direction), WrgPoint3d(1, 2, 0));
  EXPECT_EQ(direction, WrgVector3d(1, 0, 0));
}

TEST_F(SplitBlock, EndsTheEditingOfItsSketchOnly) {
  YLxTargetCtx* edit = dynamic_cast<YLxTargetCtx*>(part->GetCommandCtx(true));
  ASSERT_TRUE(edit);
  // The base sketch is being edited while the splits are made. A split by a plane does not use the
  // sketch and leaves the editing on; a split along a path in it ends the editing.
  edit->Attach(part->GetPart(), part->GetBaseSketch());
  Data data = ByPlane(part, Data::E_TwoBodies);
  ASSERT_OK(Create(part, data));
  EXPECT_TRUE(edit->IsEnabled());
  // Undoing makes the block whole again, so that the same data can be used for a second split with
  // another tool.
  ASSERT_TRUE(part->Undo());
  ASSERT_OK(part->ProcessChangeRequest(new RQxPolylineReq(part->GetBaseSketch(), {{0, -3}, {0, 3}})));
  data.SetSplitTool(Data::E_Path2d);
  data.SetPathRequest(new RQx2dPathCreateReq);
  data.GetPathRequest()->SetSketch(part->GetBaseSketch());
  ASSERT_OK(Create(part, data));
  EXPECT_FALSE(edit->IsEnabled());
}

TEST_F(SplitBlock, MakesNewHalvesOfAnotherBody) {
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 4, 4, 4)));
  const UloRef<QNxBody> other = part->GetPart()->GetBodies().back();
  Data data = ByPlane(part, Data::E_TwoBodies);
  ASSERT_OK(Create(part, data));
  const auto halves = Halves(data);
  Data read(part->GetPart());
  const auto readFrom = [&](const UloRef<QNxFeature>& feature) {
    return part->ProcessNoTxnRequest(new KVxPartingLineReadDataRequest(feature, &read));
  };
  // The first feature that changed the other block is the one that made it, not a split, so its
  // data cannot be read as such.
  EXPECT_EQ(readFrom(other->GetChangers().front()).Line(), 988);
  ASSERT_OK(readFrom(data.GetFeature()));
  read.SetBlankBody(other);
  ASSERT_OK(Edit(part, read));
  // The first block is whole again with its 32, and the second, with 4 × 4 × 4 = 64, is cut into
  // 32 and 32.
  ExpectVolumes(part, {32, 32, 32});
  ASSERT_EQ(Halves(data).size(), 2u);
  // With another blank body the halves are new ones, unlike an edit that just moves the plane.
  for (const UloRef<QNxBody>& half : Halves(data)) EXPECT_EQ(std::ranges::count(halves, half), 0);
  ExpectStored(part);
}

TEST_F(SplitBlock, TellsWhyItsPathCannotBeMade) {
  const SmartPtr<RQx2dPathCreateReq> path = new RQx2dPathCreateReq;
  path->SetSketch(part->GetBaseSketch());  // is empty
  // The path request runs alone first, to learn the code with which it fails. The split that
  // contains it must pass on that same code.
  const HWxResult alone = part->ProcessChangeRequest(path);
  ASSERT_FALSE(alone.IsOk());
  Data data = ByPlane(part, Data::E_TwoBodies);
  data.SetSplitTool(Data::E_Path2d);
  data.SetPathRequest(path);
  ExpectUndone(part, [&](KVxPartDoc* document) {
    const HWxResult split = Create(document, data);
    EXPECT_EQ(split.Code(), alone.Code());
    return split;
  });
}

namespace {
struct RandomSplit : RandomSteps {
  using RandomSteps::RandomSteps;

  void Split() {
    PartingLineData data(part_->GetPart());
    data.SetBlankBody(AnyBody());
    Choose(data);
    Do(new RQxPartingLineCreateRequest(&data));
  }

  void EditSplit() {
    PartingLineData data(part_->GetPart(), true);
    const UloRef<QNxFeature> feature = AnyFeature(QNxSplit::g_guid);
    // If the part has no split yet, the reading is skipped and the edit is sent all the same.
    if (feature) (void)part_->ProcessQueryRequest(new RQxPartingLineReadDataRequest(feature, &data));
    // The choices come after the reading, because they overwrite what was read. The blank body is
    // not among them and stays.
    Choose(data);
    Do(new RQxPartingLineEditRequest(&data));
  }

 private:
  void Choose(PartingLineData& data) {
    // One is added to get past 0, which is refused as a method.
    data.SetSplitMethod(PartingLineData::EMSplitMethod{1 + Below(3)});
    // The method may turn out to be the dividing of faces, which is refused when no face is
    // chosen, so it is set to take all of them.
    data.SetFaceSelectionOp(PartingLineData::E_AllFaces);
    data.SetRemoveDirection(PartingLineData::EMRemoveDirection{1 + Below(2)});
    data.SetSplitTool(PartingLineData::E_WorkPlane);
    data.SetWorkplane(NewPlane());
  }
};
const RandomStep kRandom[] = {{"split", 2, &RandomSplit::Split}, {"edit split", 1, &RandomSplit::EditSplit}};
}  // namespace

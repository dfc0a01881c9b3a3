/*
 * Checks the shell feature by hollowing a block of 10 x 6 x 4 and comparing the volume that is
 * left. Most tests replay a written request line, while the others fill a ShellUIData, as a dialog
 * would, and hand it to a create, read or edit request. Lengths in the code are in centimetres, so
 * "2 mm" on a line is 0.2 in a formula. An expected volume is the block less its cavity, or the
 * outer box less the block where the walls lie outside. Random steps at the end create and edit
 * shells on whatever bodies a part happens to have.
 */
#include "Request/Shell/ShellRequest.h"

#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Family.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RecordedLine.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
using Lines = std::vector<std::wstring>;

// A block of 10 × 6 × 4 with a corner in the origin: the feature is 13.1, its body 13.2.
const Lines kBlock = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 40 mm" | Operation = Int 1 |; 12)",
};
// Points in the middle of a face, by which FaceAt finds it: the top at z = 4, the floor at z = 0
// and the end at x = 10. They hold only while the block has its first size.
constexpr WrgPoint3d kTop{5, 3, 4}, kFloor{5, 3, 0}, kEnd{10, 3, 2};

// Side 0 puts the walls inside the block, 1 outside, and 2 half to either side. An empty "more"
// writes both override keys with empty lists; any other text takes their place, so it has to bring
// those keys itself. The body is fixed as 13.2, which makes the line valid only after kBlock.
std::wstring Shell(const std::wstring& thickness, int side, const std::wstring& removed,
                   const std::wstring& more = {}) {
  return L"Create Shell | Thickness = String \"" + thickness + L"\" | Type = Int " + std::to_wstring(side) +
         L" | Blank bodies = UloRefVect 13.2 | RemovedFaces = ENTITYVect " + removed +
         (more.empty() ? L" | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect " : L" | " + more) + L" |; 13";
}
// Copies the block's lines so that kBlock stays as it is for the next caller, and replays all of
// it as one list.
HWxResult ReplayAfterBlock(KVxPartDoc* document, const std::wstring& line) {
  Lines lines = kBlock;
  lines.push_back(line);
  return Replay(document, lines);
}
// The counts split the one list of faces among the overrides: a single count of 1 gives the first
// face to override 1, whose thickness has the key that ends in _1.
const std::wstring kThickFloor =
    LR"(OverrideFaceCounts = IntVect 1 | OverrideFaces = ENTITYVect @5,3,0 | OverrideThicknesses_1 = String "1 cm")";

// Starts each test with the plain block already replayed, so a shell line or request can follow at
// once.
struct ShellParts : testing::Test {
  // Not an ASSERT, because that returns from the function it stands in, which a constructor does
  // not allow.
  ShellParts() { EXPECT_OK(Replay(part, kBlock)); }
  // Asks the part on each call, so a test that has edited the part does not go on with a body it
  // fetched before.
  UloRef<QNxBody> Body() const { return part->GetPart()->GetStoredSolidBody(); }
  // As its dialog does: reads the shell, adds a thickness of its own for the floor, and edits it.
  HWxResult ThickenFloor(const UloRef<QNxFeature>& shell) {
    // The data has to be read from the feature first: the edit takes all inputs from it, and the
    // removed face and common thickness must come along with the new override.
    ShellUIData read(part->GetPart());
    HWX_TRY(part->ProcessNoTxnRequest(new RQxShellReadDataRequest(&read, shell)));
    ShellThicknessOverride* floor = read.NewOverride();
    floor->SetThickness(L"1 cm");
    floor->SetPartNode(TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part->GetPart()));
    floor->AddFace(FaceAt(Body(), kFloor));
    return part->ProcessChangeRequest(new RQxShellEditDataRequest(&read, shell));
  }

  Part part;
};
}  // namespace

TEST(Shell, LeavesWalls) {
  const struct {
    std::wstring line;
    double volume;
  } cases[] = {
      {Shell(L"2 mm", 0, L"@5,3,4"), 240 - 9.6 * 5.6 * 3.8},
      {Shell(L"2 mm", 1, L"@5,3,4"), 10.4 * 6.4 * 4.2 - 240},
      {Shell(L"2 mm", 2, L"@5,3,4"), 10.2 * 6.2 * 4.1 - 9.8 * 5.8 * 3.9},
      {Shell(L"2 mm", 0, L"@5,3,4", kThickFloor), 240 - 9.6 * 5.6 * 3},
      {Shell(L"2 mm", 0, L"@5,3,4 @10,3,2"), 240 - 9.8 * 5.6 * 3.8},
      {Shell(L"height / 20", 0, L""), 240 - 9.6 * 5.6 * 3.6},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.line));
    // Every case brings its own block along, so it needs a part that is still empty.
    Part part;
    ASSERT_OK(ReplayAfterBlock(part, test.line));
    ExpectVolumes(part, {test.volume});
    ExpectStored(part);
  }
}

// Without the top there are five new faces, four walls and a floor. The point at y = "inside" lies
// on the inner side of the front wall: 0.2 deep for walls inside, on the old face at 0 for walls
// outside, and 0.1 deep when they are halved.
TEST_F(ShellParts, HaveMadeAllNewFaces) {
  const struct {
    int type;
    double inside;  // the faces outside keep their names, and the rim that of the removed face
  } cases[] = {{0, 0.2}, {1, 0}, {2, 0.1}};
  for (const auto& test : cases) {
    ASSERT_OK(ReplayNext(Shell(L"2 mm", test.type, L"@5,3,4")));
    std::vector<ZOxFACE> faces;
    QNxFeatureFaces::GetFeatureFaces(part->GetPart()->GetAllFeatures().back(), Body()->GetModelerBody(), faces);
    EXPECT_EQ(faces.size(), 5u) << test.type;
    EXPECT_EQ(std::ranges::count(faces, FaceAt(Body(), {5, test.inside, 2})), 1) << test.type;
    // Takes the shell away again, since the next case needs the solid block and its face at the
    // top.
    ASSERT_TRUE(part->Undo());
  }
}

TEST_F(ShellParts, FollowTheBodyAndTheirParameters) {
  // Lies on the rim at the top of the front wall, halfway into its 0.2. It is still on the rim
  // when the wall grows to 0.3.
  const WrgPoint3d rim{5, 0.1, 4};
  ASSERT_OK(ReplayNext(Shell(L"wall = 2 mm", 0, L"@5,3,4", kThickFloor)));
  const zox::EntityName name = FaceAt(Body(), rim).Name();
  const auto edit = [&](const wchar_t* parameter, const wchar_t* text) { return Edit(part, parameter, text); };
  // At a height of 6 the block has a volume of 360, and the floor of 1 leaves a cavity 5 high.
  EXPECT_OK(edit(L"height", L"60 mm"));
  ExpectVolumes(part, {360 - 9.6 * 5.6 * 5});
  // Only the common thickness changes: the cavity shrinks to 9.4 x 5.4, while the floor with its
  // own thickness keeps the height at 5.
  EXPECT_OK(edit(L"wall", L"3 mm"));
  ExpectVolumes(part, {360 - 9.4 * 5.4 * 5});
  EXPECT_EQ(FaceAt(Body(), {5, 0.1, 6}).Name(), name);

  // A wall thicker than the body: the feature is sick, and the body stays as the feature finds it.
  EXPECT_FALSE(edit(L"wall", L"40 mm").IsOk());
  EXPECT_FALSE(part->GetPart()->GetAllFeatures().back()->IsHealthy());
  EXPECT_OK(edit(L"wall", L"2 mm"));
  ExpectVolumes(part, {360 - 9.6 * 5.6 * 5});
}

TEST(Shell, IsReadEditedAndReplayed) {
  Part part;
  // Takes everything from the document it is given and captures nothing, so it can run on any
  // document.
  const auto run = [](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> model = document->GetPart();
    // The block is placed by its centre, so {5, 3, 2} puts its corner in the origin and the points
    // for the faces fit here too.
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4, {5, 3, 2})));
    const UloRef<KVxPartNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(model);
    const UloRef<QNxBody> body = model->GetStoredSolidBody();
    ShellUIData data;
    data.SetComponentNode(node);
    data.SetDefaultThickness(L"2 mm");
    data.AddFace(FaceAt(body, kTop));
    const auto add = [&](ShellUIData& inputs, const wchar_t* thickness, const WrgPoint3d& at) {
      ShellThicknessOverride* own = inputs.NewOverride();
      own->SetThickness(thickness);
      own->SetPartNode(node);
      own->AddFace(FaceAt(body, at));
      return own;
    };
    add(data, L"1 cm", kFloor);
    // Removed before the request is made, so 9 cm must not show in the volume: the cavity keeps
    // the full 9.6 x 5.6 and only the floor takes 1 from its height.
    data.RemoveOverride(add(data, L"9 cm", kEnd));
    data.NewOverride();  // has no faces
    // Held in a variable because the request is asked for its feature after it has been processed.
    const SmartPtr<RQxCreateShellRequest> create = new RQxCreateShellRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    ExpectVolumes(document, {240 - 9.6 * 5.6 * 3});
    EXPECT_EQ(data.GetBlankBodies(), std::vector{body});

    ShellUIData read(model);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxShellReadDataRequest(&read, create->GetFeature())));
    EXPECT_EQ(read.GetDefaultThickness(), L"2 mm");
    EXPECT_EQ(read.GetBlankBodies(), std::vector{body});
    EXPECT_EQ(read.GetRemovedFacesSelectionSet()->Count(), 1u);
    EXPECT_EQ(read.GetThicknessOverrides().size(), 1u);
    EXPECT_EQ(read.GetNextOverride(nullptr)->GetThickness(), L"1 cm");
    EXPECT_FALSE(read.GetNextOverride(nullptr)->GetName().empty());

    // The parameter of the floor is changed, that of the end is new.
    read.GetNextOverride(nullptr)->SetThickness(L"2 cm");
    ShellThicknessOverride* end = add(read, L"5 mm", kEnd);
    // Counted before the edit, to tell a changed parameter from a new one: the floor reuses its
    // own, and only the end adds one.
    const std::size_t parameters = QNxParamUtil::GetNamedParameters(model->GetFragment()).size();
    HWX_TRY(document->ProcessChangeRequest(new RQxShellEditDataRequest(&read, create->GetFeature())));
    // The end wall of 0.5 and the opposite one of 0.2 leave a length of 9.3, and the floor of 2
    // leaves a height of 2.
    ExpectVolumes(document, {240 - 9.3 * 5.6 * 2});
    EXPECT_EQ(QNxParamUtil::GetNamedParameters(model->GetFragment()).size(), parameters + 1);

    read.RemoveOverride(end);
    read.SetShellDirection(7);  // is none: the walls stay inside
    return document->ProcessChangeRequest(new RQxShellEditDataRequest(&read, create->GetFeature()));
  };
  ExpectReplays(part, run);
  // Without the override the end falls back to the common 2 mm, so the length is 9.6 again, while
  // the floor stays at 2.
  ExpectVolumes(part, {240 - 9.6 * 5.6 * 2});
  ExpectStored(part);
}

// Overrides that were removed, or have no faces, are not on the line and make no parameters.
TEST_F(ShellParts, HaveALineThatNamesWhatCounts) {
  const UloRef<KVxPartNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part->GetPart());
  ShellUIData data;
  data.SetComponentNode(node);
  data.SetDefaultThickness(L"2 mm");
  data.AddFace(FaceAt(Body(), kTop));
  const auto add = [&](const wchar_t* thickness, const std::vector<WrgPoint3d>& faces) {
    ShellThicknessOverride* own = data.NewOverride();
    own->SetThickness(thickness);
    own->SetPartNode(node);
    for (const WrgPoint3d& at : faces) own->AddFace(FaceAt(Body(), at));
    return own;
  };
  add(L"3 mm", {kFloor, kEnd});
  // Takes the second override out of the middle, so the ones after it have to move up: 4 mm is
  // written as number 2, not 4.
  data.RemoveOverride(add(L"9 cm", {{0, 3, 2}}));
  add(L"9 cm", {});
  add(L"4 mm", {{5, 0, 2}});
  // The sign is dropped: the tolerance state is expected to hold 20.
  data.SetApproxTolPercent(-20);
  const SmartPtr<RQxCreateShellRequest> create = new RQxCreateShellRequest(&data);
  const std::wstring line =
      RecordedLines(part, [&](KVxPartDoc* document) { return document->ProcessChangeRequest(create); }).back();
  EXPECT_EQ(KeysOf(line),
            (Lines{L"Create Shell", L"Thickness", L"Type", L"Blank bodies", L"RemovedFaces", L"OverrideFaceCounts",
                   L"OverrideFaces", L"OverrideThicknesses_1", L"OverrideThicknesses_2", L"Approx Off Tol Val",
                   L"Approx Off Type", L"Approx Off Comp Type"}));
  // The floor and the end belong to the first override and the front face to the second, hence
  // counts of 2 and 1.
  for (const wchar_t* value : {L"OverrideFaceCounts = IntVect 2 1 ", L"OverrideThicknesses_1 = String \"3 mm\"",
                               L"Approx Off Type = Int 3 ", L"Approx Off Comp Type = Int 0 "}) {
    EXPECT_NE(line.find(value), line.npos) << HWxText::ToUtf8(value + (L" in " + line));
  }

  const UloRef<QNxFeature>& shell = create->GetFeature();
  const auto& states = shell->GetStates();
  EXPECT_FALSE(states[4]);
  EXPECT_EQ(UloRef<QNxReal>(states[QNxShellState::kTolerance])->GetValue(), 20);
  const auto own = shell->State<QNxThicknessOverrideSet>(QNxShellState::kOwn)->GetOverrides();
  ASSERT_EQ(own.size(), 2u);
  // Listed in the order of their numbers: the feature is 1, the thicknesses of the overrides 2 and
  // 3, the common one 4, and so on. Lines refer to objects by these numbers, so a request that
  // registers them in another order changes what such a line means.
  const std::vector<UloRef<UloIDed>> registered{shell,
                                                own[0]->GetThickness(),
                                                own[1]->GetThickness(),
                                                states[QNxShellState::kThickness],
                                                states[QNxShellState::kTolerance],
                                                states[QNxShellState::kApproximation],
                                                states[QNxShellState::kApproximationBy]};
  for (std::size_t i = 0; i < registered.size(); ++i) {
    std::wstring text;
    ASSERT_OK(SVxUtil::GetTranscriptMgr()->PutUloRef(text, L"Ref", registered[i]));
    // The space added at the end lets a number match when it closes the text, and keeps ".1 " from
    // matching a longer number such as 10.
    EXPECT_NE((text + L' ').find(L"." + std::to_wstring(i + 1) + L" "), text.npos) << HWxText::ToUtf8(text);
  }
}

// The common thickness got its name when the shell was created and must keep it through an edit.
// The thickness made by the edit is the first object of that request, so its number is 1.
TEST_F(ShellParts, GiveNumbersOnlyToTheThicknessesThatAnEditMakes) {
  ASSERT_OK(ReplayNext(Shell(L"2 mm", 0, L"@5,3,4")));
  const UloRef<QNxFeature> shell = part->GetPart()->GetAllFeatures().back();
  const auto nameOf = [](const UloRef<UloIDed>& object) {
    std::wstring text;
    EXPECT_OK(SVxUtil::GetTranscriptMgr()->PutUloRef(text, L"Ref", object));
    return text;
  };
  const std::wstring common = nameOf(shell->State<QNxReal>(QNxShellState::kThickness));
  ASSERT_OK(ThickenFloor(shell));
  const auto own = shell->State<QNxThicknessOverrideSet>(QNxShellState::kOwn)->GetOverrides();
  EXPECT_NE((nameOf(own.at(0)->GetThickness()) + L' ').find(L".1 "), common.npos);
  EXPECT_EQ(nameOf(shell->State<QNxReal>(QNxShellState::kThickness)), common);
}

TEST_F(ShellParts, WriteAThicknessThatAnEditAddsIntoTheTableOfAPartFamily) {
  ASSERT_OK(ReplayNext(Shell(L"2 mm", 0, L"@5,3,4")));
  const UloRef<QNxFeature> shell = part->GetPart()->GetAllFeatures().back();
  const UloRef<QNxDeselTable> table = MakeFamily(part, {L"Short", L"Long"});
  // The scope is set without reference to a part, so it would outlast this test. The edit is
  // checked with EXPECT, which lets the line that sets it back run even after a failure.
  YLxPartDeselUtil::SetEditScope(1, false);
  EXPECT_OK(ThickenFloor(shell));
  YLxPartDeselUtil::SetEditScope(0, false);
  ExpectVolumes(part, {240 - 9.6 * 5.6 * 3});
  ASSERT_EQ(table->GetColumnCount(), 2u);
  // The edited row gets 1 cm. The other row gets the common 2 mm, which is how thick its floor was
  // before the override gave it a parameter of its own.
  EXPECT_EQ(table->GetField(1, 1), L"1 cm");
  EXPECT_EQ(table->GetField(2, 1), L"2 mm");
}

// The dialog offers what the feature still finds, so that the user can mend it.
TEST_F(ShellParts, AreMendedWithoutABodyThatIsLost) {
  ASSERT_OK(ReplayNext(
      LR"(Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect @5,3,4 | )"
      LR"(Thicken Offset_1 = String "lift = 1 cm" | Thicken Operation = Int 1 | Thicken Reverse = Bool false | )"
      LR"(Thicken Side = Int 0 | Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; 20)"));
  const UloRef<QNxPart> model = part->GetPart();
  // The thickened top face is a body of its own, from z = 4 to z = 5, and was made last.
  const UloRef<QNxBody> lifted = model->GetBodies().back();
  const UloRef<KVxPartNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(model);
  ShellUIData data;
  data.SetComponentNode(node);
  data.SetDefaultThickness(L"2 mm");
  data.SetBlankBodies({Body(), lifted});
  data.AddFace(FaceAt(Body(), kFloor));
  data.AddFace(FaceAt(lifted, {5, 3, 5}));
  // Gets no thickness here, so it starts with the default one. That was set above, before the
  // override was made.
  ShellThicknessOverride* end = data.NewOverride();
  end->SetPartNode(node);
  end->AddFace(FaceAt(lifted, {10, 3, 4.5}));
  const SmartPtr<RQxCreateShellRequest> create = new RQxCreateShellRequest(&data);
  ASSERT_OK(part->ProcessChangeRequest(create));
  // A lift of 0 leaves nothing to thicken, so the second body disappears and the shell loses one
  // of its inputs.
  EXPECT_FALSE(Edit(part, L"lift", L"0 mm").IsOk());
  EXPECT_FALSE(create->GetFeature()->IsHealthy());

  ShellUIData read(model);
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxShellReadDataRequest(&read, create->GetFeature())));
  // Only the block and its open floor are read back. Editing with just these makes the feature
  // healthy again, with the walls and top of the block 0.2 thick.
  EXPECT_EQ(read.GetBlankBodies(), std::vector{Body()});
  EXPECT_EQ(read.GetRemovedFacesSelectionSet()->Count(), 1u);
  EXPECT_OK(part->ProcessChangeRequest(new RQxShellEditDataRequest(&read, create->GetFeature())));
  EXPECT_TRUE(create->GetFeature()->IsHealthy());
  ExpectVolumes(part, {240 - 9.6 * 5.6 * 3.8});
}

TEST(Shell, RefusesWhatItCannotDo) {
  // Covers a thickness that is too great, zero, enormous or unknown, a face count that does not
  // fit the faces listed, and a tolerance over 100 or not a number. Type 3 has a code of its own
  // on a line, whereas SetShellDirection ignores a value it does not know.
  const std::vector<RefusedLines> cases = {
      {Shell(L"4 cm", 0, L"@5,3,4"), 0xE04B63B7},
      {Shell(L"0 mm", 0, L"@5,3,4"), 0xE04B63B7},
      {Shell(L"2 mm", 0, L"@5,3,4 @10,3,2 @0,3,2 @5,0,2 @5,6,2 @5,3,0"), 0xE04B63B7},  // nothing would be left
      {Shell(L"1e12 mm", 1, L"@5,3,4"), 0xE04B63B7},
      {Shell(L"unknown", 0, L"@5,3,4"), 0xE04B63B7},
      {Shell(L"2 mm", 3, L"@5,3,4"), 0xE04B63B9},
      {Shell(L"2 mm", 0, L"@5,3,4", LR"(OverrideFaceCounts = IntVect 2 | OverrideFaces = ENTITYVect @5,3,0)"),
       0xE04B63B7},
      {Shell(L"2 mm", 0, L"@5,3,4", LR"(OverrideFaceCounts = IntVect -1 | OverrideFaces = ENTITYVect @5,3,0)"),
       0xE04B63B7},
      {Shell(L"2 mm", 0, L"@5,3,4", kThickFloor + LR"( | Approx Off Tol Val = String "100.5")"), 0xE04B63B7},
      {Shell(L"2 mm", 0, L"@5,3,4", kThickFloor + LR"( | Approx Off Tol Val = String "nan")"), 0xE04B63B7},
  };
  ExpectRefused(kBlock, cases);
  Part part;
  // Requests without any data fail with a code instead of a crash, and creating and editing have
  // different ones.
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCreateShellRequest).Code(), 0xE04B63B7);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxShellEditDataRequest).Code(), 0xE04B63B8);
  // The first has no part at all, the second has a part in which nothing was made. The codes tell
  // these apart.
  ShellUIData nowhere, empty(part->GetPart());
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCreateShellRequest(&nowhere)).Code(), 0xE04B63B6);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCreateShellRequest(&empty)).Code(), 0xE04B63B7);  // has no body
}

TEST_F(ShellParts, KeepWhatLinesLeaveOutAsItWasThen) {
  ShellUIData data(part->GetPart());
  // Names neither the body nor any key of the approximation.
  const std::wstring text =
      LR"( | Thickness = String "2 mm" | Type = Int 0 | RemovedFaces = ENTITYVect  | )"
      LR"(OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |)";
  YLxLine line(text);
  data.Keys(line, true);
  EXPECT_OK(line.Result());
  // The missing body becomes the solid body of the part, and the missing approximation becomes
  // type 0 with 10 percent. Type 0 is not what new data writes: where a test sets only the
  // tolerance, the line has type 3.
  EXPECT_EQ(data.GetBlankBodies(), std::vector{Body()});
  EXPECT_EQ(data.GetApproxOffsetType(), 0);
  EXPECT_EQ(data.GetApproxTolPercent(), 10);
}

TEST_F(ShellParts, TellWhatTheUserChose) {
  ShellUIData data(part->GetPart());
  data.SetUnitManager(part->GetUnitMgr());
  // Collects the pairs anew on each call, so it tells the state after the latest setter. Rows are
  // found by position, so a pair inserted in front would shift them.
  const auto told = [&](std::size_t row) {
    ShellUIData::UsageData pairs;
    EXPECT_TRUE(data.GetKRVCustomData(pairs));
    return pairs.at(row).second;
  };
  EXPECT_EQ(told(5), L"0");
  data.SetDefaultThickness(L"wall = 25 mm");
  // 25 mm is told in centimetres, without the name that was typed with it.
  EXPECT_EQ(told(5), L"2.500000e+00");
  EXPECT_EQ(data.NewOverride()->GetThickness(), L"25 mm") << "there can't be two walls of one name";
  EXPECT_EQ(told(4), L"Opt");
  data.SetApproxOffsetType(0);
  EXPECT_EQ(told(4), L"N/A");
  data.SetShellDirection(ShellUIData::E_Midplane);
  EXPECT_EQ(told(1), L"Midplane");

  // The first component that is set stays until the model is reset.
  const UloRef<KVxPartNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part->GetPart());
  EXPECT_TRUE(data.SetComponentPath(TQxScenePath::To(node)));
  // The refused path must not replace the first one, which the next line checks.
  EXPECT_FALSE(data.SetComponentPath(TQxScenePath()));
  EXPECT_EQ(data.GetComponentPath(), TQxScenePath::To(node));
  data.Reset();
  EXPECT_FALSE(data.GetComponentPath().IsValid());
}

namespace {
// The shell steps choose their inputs at random and may well pick some that are refused, such as a
// thickness of 0 mm.
struct RandomShell : RandomSteps {
  using RandomSteps::RandomSteps;

  void Shell() {
    ShellUIData data(part_->GetPart());
    Choose(data);
    Do(new RQxCreateShellRequest(&data));
  }

  void EditShell() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxShell::g_guid);
    ShellUIData data(part_->GetPart());
    // Without a shell in the part there is nothing to read, but the edit is still sent, with no
    // feature. The result of the reading is dropped on purpose, as Choose sets the main inputs
    // anyway.
    if (feature) (void)part_->ProcessQueryRequest(new RQxShellReadDataRequest(&data, feature));
    Choose(data);
    Do(new RQxShellEditDataRequest(&data, feature));
  }

 private:
  // Some faces of a body with another thickness than the rest.
  void Choose(ShellUIData& data) {
    const UloRef<QNxBody> body = AnyBody();
    // Set even when there is no body, so the request also meets an input that is null.
    data.SetBlankBodies({body});
    data.SetDefaultThickness(std::to_wstring(Below(4)) + L" mm");
    data.SetShellDirection(Below(3));
    // Data read from a shell brings its removed faces along; they go first, so at most one is
    // left. Overrides that were read stay.
    data.GetRemovedFacesSelectionSet()->RemoveAll();
    if (!body) return;
    if (Below(4)) data.GetRemovedFacesSelectionSet()->Add(Picks::Of(part_->GetPart(), AnyFace(body)));
    if (Below(2)) data.NewOverride()->GetSelectionSet()->Add(Picks::Of(part_->GetPart(), AnyFace(body)));
  }
};
const RandomStep kRandom[] = {{"shell", 2, &RandomShell::Shell}, {"edit shell", 1, &RandomShell::EditShell}};
}  // namespace

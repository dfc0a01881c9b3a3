/*
 * Runs the thicken requests and the direct edits of a solid on small blocks whose sizes can be
 * worked out by hand. Features are made either from transcript lines or from ThickenData filled in
 * code; edits first read the data of a feature, change it and send it back. A solid edit is mostly
 * opened on the base feature, changed by offset and section requests, and closed by an end
 * request, after which later features show up in the volume again. Refusals are compared by their
 * codes, and random steps for thickening stand at the end.
 */
#include "Request/Thicken/ThickenRequest.h"

#include <numbers>

#include "Main/EditModes/SolidEditReq.h"
#include "Request/CombineRequest.h"
#include "Request/SolidEditOffsetReq.h"
#include "Request/UniformSectionReq.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/cut/Sheets.h"
#include "zo/faces/Blends.h"

namespace {
constexpr double kPi = std::numbers::pi;
using Lines = std::vector<std::wstring>;

// A block of 10 × 6 × 4 with a corner in the origin: the feature is 13.1, its body 13.2.
const Lines kBlock = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 40 mm" | Operation = Int 1 |; 12)",
};

// The counts divide the list of faces into sets, each with an offset of its own: "1 1" with two
// faces makes two sets, "2" makes one set of both. A face is given by a point on it, so on kBlock
// @5,3,4 is the top and @10,3,2 the side at x = 10.
std::wstring Faces(const std::wstring& counts, const std::wstring& faces, const std::wstring& offsets) {
  return L" | Thicken Face Count = IntVect " + counts + L" | Thicken Faces = ENTITYVect " + faces + L" | " + offsets;
}
// The top measures 10 × 6, so this offset of 1 cm stands for a volume of 60 in the cases below.
const std::wstring kTop = Faces(L"1", L"@5,3,4", LR"(Thicken Offset_1 = String "1 cm")");

// By the sizes expected below, operation 1 makes a body, 2 cuts, 3 joins, 4 intersects and 5 makes
// a sheet. Side 0 goes outwards, 1 inwards and 2 half to each side. Whatever is passed in more
// must begin with its own " | ".
std::wstring Thicken(const std::wstring& faces, int operation, int side = 0, const std::wstring& more = {}) {
  return L"Create Thicken Data" + faces + L" | Thicken Operation = Int " + std::to_wstring(operation) +
         L" | Thicken Reverse = Bool false | Thicken Side = Int " + std::to_wstring(side) +
         L" | Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false" + more + L" |; 20";
}

// The sizes of the bodies: volumes of solids, areas of sheets.
void ExpectSizes(KVxPartDoc* document, const std::vector<double>& expected) {
  std::vector<double> sizes;
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    if (body->IsNull()) continue;
    sizes.push_back(body->Present()->IsSolid() ? MeasuresOf(body).volume : MeasuresOf(body).area);
  }
  // The count has to stop the function if it differs, since the loop below uses one index for both
  // lists. The order of the bodies matters.
  ASSERT_EQ(sizes.size(), expected.size()) << testing::PrintToString(sizes);
  for (std::size_t i = 0; i < sizes.size(); ++i) EXPECT_NEAR(sizes[i], expected[i], 1e-6);
}
}  // namespace

TEST(Thicken, AddsToBodiesOrMakesThem) {
  // The first offset is a formula on the parameter of the block: 40 mm / 4 = 1 cm. With 2 cm at
  // the side the result is 12 × 6 × 5 = 360. Adding 60 for the top and 48 for the side to 240
  // would give only 348; the missing 12 is the corner between the two, which must be filled.
  const std::wstring two =
      Faces(L"1 1", L"@5,3,4 @10,3,2", LR"(Thicken Offset_1 = String "height / 4" | Thicken Offset_2 = String "2 cm")");
  // The block has a volume of 240 and the slab on its top 60. Joined they give 300; cut inwards,
  // 180 remain; both ways only the outer half of 30 is added. Intersecting inwards keeps just the
  // 60 below the top. For operation 5, the 60 is an area.
  const struct {
    std::wstring line;
    std::vector<double> sizes;
  } cases[] = {
      {Thicken(kTop, 3), {300}},       {Thicken(kTop, 2, 1), {180}},  {Thicken(kTop, 3, 2), {270}},
      {Thicken(kTop, 4, 1), {60}},     {Thicken(kTop, 1), {240, 60}}, {Thicken(kTop, 5), {240, 60}},
      {Thicken(two, 3), {12 * 6 * 5}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.line));
    Part part;
    Lines lines = kBlock;
    lines.push_back(test.line);
    ASSERT_OK(Replay(part, lines));
    ExpectSizes(part, test.sizes);
    ExpectStored(part);
  }
}

TEST(Thicken, WorksOnSurfaces) {
  Part part;
  const auto run = [&](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> model = document->GetPart();
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4, {5, 3, 2})));
    ThickenData top(model);
    auto* set = new ThickenFacesOffset(model);
    set->SetFaces({FaceAt(model->GetStoredSolidBody(), {5, 3, 4})});
    // No offset at all is fine for a sheet, which then lies on the face itself, whereas joining
    // with 0 mm is refused further down.
    set->SetOffset(L"0 mm");
    top.AddFacesSet(set);
    top.SetBoolOp(QNxOperationEnum::E_Surface);
    HWX_TRY(document->ProcessChangeRequest(new RQxCreateThickenRequest(&top)));
    ExpectSizes(document, {240, 60});

    ThickenData data(model);
    // Body 1 is the sheet made above. It is thickened as a whole by the default offset, without a
    // set of faces: 60 × 0.5 = 30.
    data.SetSurfBody(model->GetBodies()[1]);
    data.SetDefaultOffset(L"5 mm");
    data.SetBoolOp(QNxOperationEnum::E_Base);
    const SmartPtr<RQxCreateThickenRequest> create = new RQxCreateThickenRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    ExpectSizes(document, {240, 60, 30});

    // Starts from empty data, so the values checked below can only come from the feature.
    ThickenData read(model);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxThickenReadDataRequest(&read, create->GetFeature())));
    EXPECT_TRUE(read.IsSurfBody());
    EXPECT_EQ(read.GetSurfBody(), data.GetSurfBody());
    EXPECT_EQ(read.GetDefaultOffset(), L"5 mm");
    EXPECT_EQ(read.GetBoolOp(), QNxOperationEnum::E_Base);
    read.SetDefaultOffset(L"1 cm");
    // Both ways shares the 1 cm between the two sides, so the volume is 60 and not 120.
    read.SetThickenDirection(ThickenData::E_BothWays);
    HWX_TRY(document->ProcessChangeRequest(new RQxThickenEditDataRequest(&read, create->GetFeature())));
    ExpectSizes(document, {240, 60, 60});
    // Half of the slab now lies inside the block, so joining adds 30 to 240. The body that the
    // feature made for itself goes away, and the sheet stays.
    read.SetBoolOp(QNxOperationEnum::E_Join);
    return document->ProcessChangeRequest(new RQxThickenEditDataRequest(&read, create->GetFeature()));
  };
  ExpectReplays(part, run);
  ExpectSizes(part, {270, 60});
}

TEST(Thicken, LiftsFacesOfASurface) {
  Part part;
  Lines lines = kBlock;
  // One set takes both faces, the top with 60 and the side with 6 × 4 = 24, into a single sheet.
  lines.push_back(Thicken(Faces(L"2", L"@5,3,4 @10,3,2", LR"(Thicken Offset_1 = String "0 mm")"), 5));
  ASSERT_OK(Replay(part, lines));
  ExpectSizes(part, {240, 60 + 24});
  ThickenData data(part->GetPart());
  auto* top = new ThickenFacesOffset(part->GetPart());
  // The face is taken from the sheet, which is the last body, although the block has a face at the
  // same point.
  top->SetFaces({FaceAt(part->GetPart()->GetBodies().back(), {5, 3, 4})});
  top->SetOffset(L"1 cm");
  data.AddFacesSet(top);
  data.SetBoolOp(QNxOperationEnum::E_Surface);
  data.SetVerticalFaces(true);
  const SmartPtr<RQxCreateThickenRequest> create = new RQxCreateThickenRequest(&data);
  ASSERT_OK(part->ProcessChangeRequest(create));
  // The lifted top keeps its 60 and the side its 24. The wall between them runs along their common
  // edge of 6 and is 1 high, which adds 6. The sheet itself is changed; no third body appears.
  ExpectSizes(part, {240, 60 + 24 + 6});
  data.SetVerticalFaces(false);
  // Without the wall the lifted top would no longer meet the side, and the edit is refused.
  EXPECT_EQ(part->ProcessChangeRequest(new RQxThickenEditDataRequest(&data, create->GetFeature())).Code(), 0xE04B638F);
  ExpectStored(part);
}

TEST(Thicken, IsReadEditedAndReplayed) {
  Part part;
  const auto run = [](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> model = document->GetPart();
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4, {5, 3, 2})));
    const UloRef<QNxBody> body = model->GetStoredSolidBody();
    const auto add = [&](ThickenData& data, const WrgPoint3d& at, const wchar_t* offset) {
      auto* set = new ThickenFacesOffset(model);
      set->SetFaces({FaceAt(body, at)});
      set->SetOffset(offset);
      data.AddFacesSet(set);
    };
    ThickenData data(model);
    add(data, {5, 3, 4}, L"1 cm");
    data.AddFacesSet(new ThickenFacesOffset(model));  // has no faces
    const SmartPtr<RQxCreateThickenRequest> create = new RQxCreateThickenRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    ExpectVolumes(document, {300});

    ThickenData read(model);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxThickenReadDataRequest(&read, create->GetFeature())));
    // The set without faces was dropped when the feature was made, so one set comes back.
    EXPECT_EQ(read.GetThickenFacesOffsetSets().size(), 1u);
    EXPECT_EQ(read.GetThickenFacesOffsetSets().front()->GetOffset(), L"1 cm");
    EXPECT_EQ(read.GetBoolOp(), QNxOperationEnum::E_Join);
    read.GetThickenFacesOffsetSets().front()->SetOffset(L"2 cm");
    add(read, {10, 3, 2}, L"1 cm");
    // Counted before the edit: the first set keeps its parameter under the new offset, and only
    // the added set brings one more.
    const std::size_t parameters = QNxParamUtil::GetNamedParameters(model->GetFragment()).size();
    HWX_TRY(document->ProcessChangeRequest(new RQxThickenEditDataRequest(&read, create->GetFeature())));
    // The top is now 2 higher and the side 1 further out, so the block measures 11 × 6 × 6, with
    // the corner filled.
    ExpectVolumes(document, {11 * 6 * 6});
    EXPECT_EQ(QNxParamUtil::GetNamedParameters(model->GetFragment()).size(), parameters + 1);

    // What it makes stays a solid.
    read.SetBoolOp(QNxOperationEnum::E_Surface);
    EXPECT_EQ(document->ProcessChangeRequest(new RQxThickenEditDataRequest(&read, create->GetFeature())).Code(),
              0xE04B638F);
    // The refused edit was expected, so its result must not become that of the whole run.
    return {};
  };
  ExpectReplays(part, run);
  ExpectStored(part);
}

namespace {
// A block of 10 × 6 × 4 about the origin, with a fillet of 1 between its top and its front.
ZOxBODY RoundedBlock() {
  const ZOxBODY block = Block(10, 6, 4);
  // The two faces are named by points on the top, z = 2, and on the front, y = -3. The last point
  // lies on the edge where they meet.
  const zox::Blend front{77, 1, FaceAt(block, {0, 0, 2}).Name(), FaceAt(block, {0, -3, 0}).Name(), {0, -3, 2}};
  zox::TopologyPtr rounded;
  EXPECT_OK(zox::BlendAgain(1, *block.Topology(), {&front, 1}, rounded));
  return zox::make_body(rounded);
}
// What a fillet of radius 1 takes from a sharp edge, per unit of length: a square of 1 less a
// quarter of a circle, about 0.215. Along the edge of 10 that is about 2.15.
constexpr double kCorner = 1 - kPi / 4;
}  // namespace

TEST(Thicken, TakesFilletsAlongWhenItIsAskedTo) {
  const double volume = 240 - 10 * kCorner;
  // The fillet takes 1 of the depth of 6, so the flat top is 10 × 5 and moves a volume of 50 by
  // itself. If the fillet goes along, the whole 10 × 6 moves, which makes 60, or 30 when shared
  // between both sides. The third case reaches the same volume through the other flag alone.
  const struct {
    const char* name;
    int operation, side;
    bool blends, again;
    double volume;
  } cases[] = {
      {"beside the fillet", QNxOperationEnum::E_Join, 0, false, false, volume + 50},
      {"with it", QNxOperationEnum::E_Join, 0, true, false, volume + 60},
      {"with it, too", QNxOperationEnum::E_Join, 0, false, true, volume + 60},
      {"half of it", QNxOperationEnum::E_Join, 2, true, false, volume + 30},
      {"down beside it", QNxOperationEnum::E_Cut, 1, false, false, volume - 50},
      {"down with it", QNxOperationEnum::E_Cut, 1, true, false, volume - 60},
      {"half down", QNxOperationEnum::E_Cut, 2, true, false, volume - 30},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    const auto run = [&](KVxPartDoc* document) -> HWxResult {
      const UloRef<QNxPart> model = document->GetPart();
      HWX_TRY(document->ProcessChangeRequest(new RQxBaseCreateRequest(RoundedBlock(), model, true)));
      ThickenData data(model);
      auto* top = new ThickenFacesOffset(model);
      // The point has to be on the flat part of the top, which spans y from -2 to 3.
      top->SetFaces({FaceAt(model->GetStoredSolidBody(), {0, 1, 2})});
      top->SetOffset(L"1 cm");
      data.AddFacesSet(top);
      data.SetBoolOp(test.operation);
      data.SetThickenDirection(test.side);
      data.SetAutomaticBlending(test.blends);
      data.SetReBlend(test.again);
      return document->ProcessChangeRequest(new RQxCreateThickenRequest(&data));
    };
    ExpectReplays(part, run);
    ExpectVolumes(part, {test.volume});
  }
}

// The faces of a surface are joined to the solid that the user must mean. A solid that lost its faces is one again.
TEST(Thicken, FindsTheBodyForFacesOfASurface) {
  // Sets made even when the request is refused, so the caller must look at the result first.
  const auto thicken = [](KVxPartDoc* document, const UloRef<QNxBody>& sheet, int operation, UloRef<QNxFeature>& made) {
    ThickenData data(document->GetPart());
    auto* face = new ThickenFacesOffset(document->GetPart());
    face->SetFaces({FaceAt(sheet, {0, 0, 2})});
    face->SetOffset(L"1 cm");
    data.AddFacesSet(face);
    data.SetThickenDirection(ThickenData::E_BothWays);
    data.SetBoolOp(operation);
    const SmartPtr<RQxCreateThickenRequest> create = new RQxCreateThickenRequest(&data);
    const HWxResult result = document->ProcessChangeRequest(create);
    made = create->GetFeature();
    return result;
  };
  Part part;
  UloRef<QNxFeature> made;
  // This sheet covers just the top of the block that is added later, so half of the 1 cm lies
  // inside the block and joining adds 30.
  const std::vector<WrgPoint3d> top{{-5, -3, 2}, {5, -3, 2}, {5, 3, 2}, {-5, 3, 2}};
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(part->GetPart(), top)));
  const UloRef<QNxBody> sheet = part->GetPart()->GetBodies().back();
  // Only the sheet exists at this point, so there is nothing to join to.
  EXPECT_EQ(thicken(part, sheet, QNxOperationEnum::E_Join, made).Code(), 0xE04B638Du) << "there is no solid";
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 6, 4)));
  EXPECT_OK(thicken(part, sheet, QNxOperationEnum::E_Join, made));
  // The sheet is still there after the join and counts with a volume of 0.
  ExpectVolumes(part, {270, 0});
  EXPECT_EQ(made->State<QNxBody>(QNxThickenState::kSurface), sheet);

  Part opened;
  ASSERT_OK(opened->ProcessChangeRequest(RQxBaseCreateRequest::Block(opened->GetPart(), 10, 6, 4)));
  const UloRef<QNxBody> body = opened->GetPart()->GetStoredSolidBody();
  {
    // These changes are made directly on the objects and not by a request, so they stand in a
    // transaction of their own, which is committed before the next request.
    UloTransaction transaction(L"Take faces away");
    zox::TopologyPtr face;
    const ZOxFACE kept = FaceAt(body, {0, 0, 2});
    ASSERT_OK(zox::FaceSheet(1, *kept.Topology(), kept.Index(), face));
    // The sheet replaces the input of the base feature, not just the body, because the update
    // computes the part from its features.
    opened->GetPart()->GetAllFeatures().front()->State<QNxBody>(QNxBase::kInput)->SetModelerBody(zox::make_body(face));
    body->SetType(OWx::eSurface);
    ASSERT_OK(opened->GetPart()->UpdateComponent(false, nullptr));
    transaction.Commit();
  }
  EXPECT_OK(thicken(opened, body, QNxOperationEnum::E_Base, made));
  // Making a body from the faces of this one fills the same object again. The single volume of 60
  // is the top times 1 cm.
  EXPECT_EQ(opened->GetPart()->GetStoredSolidBody(), body);
  ExpectVolumes(opened, {60});
}

TEST(Thicken, AnEditNumbersOnlyTheBodyThatItMakes) {
  Part part;
  Lines lines = kBlock;
  lines.push_back(Thicken(kTop, 3));
  ASSERT_OK(Replay(part, lines));
  const UloRef<QNxFeature> thicken = part->GetPart()->GetAllFeatures().back();
  const auto nameOf = [](const UloRef<UloIDed>& object) {
    std::wstring text;
    EXPECT_OK(SVxUtil::GetTranscriptMgr()->PutUloRef(text, L"Ref", object));
    return text;
  };
  // Kept as text before the edit, to compare with the name that the same object has afterwards.
  const std::wstring operation = nameOf(thicken->GetStates()[QNxThickenState::kOperation]);
  ThickenData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxThickenReadDataRequest(&read, thicken)));
  read.SetBoolOp(QNxOperationEnum::E_Base);
  ASSERT_OK(part->ProcessChangeRequest(new RQxThickenEditDataRequest(&read, thicken)));
  // The added blank lets ".1" match at the end of the name too, but keeps ".10" and ".12" out.
  EXPECT_NE((nameOf(part->GetPart()->GetBodies().back()) + L' ').find(L".1 "), operation.npos);
  EXPECT_EQ(nameOf(thicken->GetStates()[QNxThickenState::kOperation]), operation);
}

TEST(Thicken, AnEditMakesTheOffsetThatASurfaceNeeds) {
  Part part;
  Lines lines = kBlock;
  lines.push_back(Thicken(kTop, 5));
  // With "?" as the offset, the feature gets no offset parameter, as the check below confirms.
  lines.push_back(Thicken(kTop, 1, 0, LR"( | Thicken Surf Body Offset = String "?")"));
  ASSERT_OK(Replay(part, lines));
  const UloRef<QNxFeature> thicken = part->GetPart()->GetAllFeatures().back();
  EXPECT_FALSE(thicken->State<QNxReal>(QNxThickenState::kOffset));
  ThickenData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxThickenReadDataRequest(&read, thicken)));
  // Now a sheet is to be thickened, which takes an offset that this feature doesn't have yet; the
  // edit must make it.
  read.SetSurfBody(part->GetPart()->GetBodies()[1]);
  read.SetDefaultOffset(L"2 cm");
  ASSERT_OK(part->ProcessChangeRequest(new RQxThickenEditDataRequest(&read, thicken)));
  EXPECT_TRUE(thicken->State<QNxReal>(QNxThickenState::kOffset));
  // The last size is the area of 60 times the 2 cm of the sheet. Nothing is added for the set of
  // faces.
  ExpectSizes(part, {240, 60, 120});
  ExpectStored(part);
}

TEST(Thicken, RefusesWhatItCannotDo) {
  const std::wstring upright = L" | Thicken Vertical Faces = Bool true";
  // Among these are a side beyond 0 to 2, a tolerance below zero, a count of two for a single
  // face, an offset that is no length, and a join by nothing. Upright faces are refused for a
  // join, and also for a sheet taken from a solid.
  const std::vector<RefusedLines> cases = {
      {Thicken(kTop, 3, 0, upright), 0xE04B638D},
      {Thicken(kTop, 5, 0, upright), 0xE04B638D},  // of a solid
      {Thicken(kTop, 5, 2), 0xE04B638D},
      {Thicken(kTop, 3, 3), 0xE04B638D},
      {Thicken(kTop, 2), 0xE04B638D},  // beside the body
      {Thicken(kTop, 3, 0, LR"( | Thicken Approx Off Tol Val = String "-1")"), 0xE04B638D},
      {Thicken(Faces(L"2", L"@5,3,4", LR"(Thicken Offset_1 = String "1 cm")"), 3), 0xE04B638D},
      {Thicken(Faces(L"1", L"@5,3,4", LR"(Thicken Offset_1 = String "wide")"), 3), 0xE04B638D},
      {Thicken(Faces(L"1", L"@5,3,4", LR"(Thicken Offset_1 = String "0 mm")"), 3), 0xE04B638D},
  };
  ExpectRefused(kBlock, cases);
  Part part;
  // Requests without any data are refused too, with a different code each for making, editing and
  // reading.
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCreateThickenRequest).Code(), 0xE04B638D);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxThickenEditDataRequest).Code(), 0xE04B638F);
  EXPECT_EQ(part->ProcessNoTxnRequest(new RQxThickenReadDataRequest).Code(), 0xE04B638E);
}

namespace {
// An imported block of 10 × 6 × 4 about the origin, with a rod cut from it later.
HWxResult MakeBored(KVxPartDoc* document) {
  const UloRef<QNxPart> part = document->GetPart();
  HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 10, 6, 4)));
  // The rod stands on z = -4 and is 9 long, so it passes right through the block, which spans z
  // from -2 to 2.
  HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Cylinder(part, 1, 9, {4, 0, -4})));
  CombineData data(part);
  data.SetBlankBody(part->GetBodies()[0]);
  data.SetToolBodies({part->GetBodies()[1]});
  data.SetOperation(CombineData::E_Cut);
  return document->ProcessChangeRequest(new RQxCombineCreateRequest(&data));
}
}  // namespace

TEST(SolidEdit, FacesMoveAndTheBodyGrows) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(MakeBored(document));
    const UloRef<QNxFeature> base = document->GetPart()->GetAllFeatures().front();
    // The output of the base feature doesn't have the bore, so the volumes checked during the edit
    // are those of a plain block.
    const UloRef<QNxBody> body = base->GetOutputBody();
    HWX_TRY(document->ProcessChangeRequest(new KVxSolidEditRequest(base, {})));
    QNxThickenPreviewPacket packet;
    HWX_TRY(document->ProcessChangeRequest(new KVxSolidEditOffsetReq(&packet)));  // nothing to do
    packet.SetFaceOffsetPairList({{{FaceAt(body, {0, 0, 2})}, 1}, {{FaceAt(body, {5, 0, 0})}, 9}});
    HWX_TRY(document->ProcessChangeRequest(new KVxSolidEditOffsetReq(&packet)));
    // This is 10 × 6 × 5: the top moved by 1, and the 9 of the second pair has no effect on the
    // volume.
    EXPECT_NEAR(MeasuresOf(body).volume, 300, 1e-6);
    // The same packet is sent again in reverse, with the faces found before the first move. The 60
    // is taken off again.
    packet.SetIsReverse(true);
    HWX_TRY(document->ProcessChangeRequest(new KVxSolidEditOffsetReq(&packet)));
    EXPECT_NEAR(MeasuresOf(body).volume, 240, 1e-6);
    // The section at x = -1 is 6 × 4 = 24, so the steps add 48, add 24 and take 48 away: 240, 288,
    // 312, 264.
    for (const double distance : {2, 1, -2}) {
      const WrgPlane plane({-1, 0, 0}, WrgVector3d::kXAxis);
      // The modeler body is fetched anew each time, as each step changes the body.
      HWX_TRY(document->ProcessChangeRequest(new KVxUniformSectionReq(body->GetModelerBody(), plane, distance)));
    }
    EXPECT_NEAR(MeasuresOf(body).volume, 264, 1e-6);
    return document->ProcessChangeRequest(new KVxEndSolidEditRequest);
  });
  // Once the edit is closed the bore is back: a radius of 1 through a height of 4 removes 4π.
  ExpectVolumes(part, {264 - kPi * 4});
  ExpectStored(part);
}

TEST(SolidEdit, FacesOfAnotherPartAreRefused) {
  Part part, other;  // their faces have the same names
  for (KVxPartDoc* document : {part.Get(), other.Get()}) {
    ASSERT_OK(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 10, 6, 4)));
  }
  ASSERT_OK(part->ProcessChangeRequest(new KVxSolidEditRequest(part->GetPart()->GetAllFeatures().front(), {})));
  QNxThickenPreviewPacket packet;
  // The names would fit a face of the edited part, so the refusal can't rest on them; the face
  // itself must be seen to belong elsewhere.
  packet.SetFaceOffsetPairList({{{FaceAt(other->GetPart()->GetStoredSolidBody(), {0, 0, 2})}, 1}});
  EXPECT_EQ(part->ProcessChangeRequest(new KVxSolidEditOffsetReq(&packet)).Code(), 0xE04B6400);
  ExpectVolumes(part, {240});
}

TEST(SolidEdit, FilletsFollowTheirFacesWhenAskedTo) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(document->ProcessChangeRequest(new RQxBaseCreateRequest(RoundedBlock(), document->GetPart(), true)));
    const UloRef<QNxFeature> base = document->GetPart()->GetAllFeatures().front();
    HWX_TRY(document->ProcessChangeRequest(new KVxSolidEditRequest(base, {})));
    QNxThickenPreviewPacket packet;
    packet.SetFaceOffsetPairList({{{FaceAt(base->GetOutputBody(), {0, 1, 2})}, 1}});
    // The refusal must leave the edit open and the body as it was, since the same packet is sent
    // again with blending.
    EXPECT_FALSE(document->ProcessChangeRequest(new KVxSolidEditOffsetReq(&packet)).IsOk()) << "tears off the fillet";
    packet.SetIsAutomaticBlending(true);
    HWX_TRY(document->ProcessChangeRequest(new KVxSolidEditOffsetReq(&packet)));
    return document->ProcessChangeRequest(new KVxEndSolidEditRequest);
  });
  // The block is now 10 × 6 × 5 and its fillet has kept its size, so the same amount is missing at
  // the edge.
  ExpectVolumes(part, {300 - 10 * kCorner});
}

TEST(SolidEdit, IsCutAtAFaceOrAWorkPlane) {
  Part part;
  const UloRef<QNxPart> model = part->GetPart();
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4)));
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Cylinder(model, 1, 3)));
  const UloRef<QNxBody> block = model->GetBodies()[0], rod = model->GetBodies()[1];
  // Takes a work plane as well as a face. The rod only lends its faces and must keep its 3π
  // throughout.
  const auto cut = [&](const auto& at) {
    return part->ProcessChangeRequest(new KVxUniformSectionReq(block->GetModelerBody(), at, 1)).Code();
  };
  // At x = 0 the section is 24, so a distance of 1 gives 264.
  EXPECT_EQ(cut(part.Origin<QNxPlane>(L"YZ Plane")), 0u);
  ExpectVolumes(part, {264, 3 * kPi});
  // The rod stands on z = 0 with a flat end. The block is 11 long by now, so the section there is
  // 66 and the volume grows to 330.
  EXPECT_EQ(cut(FaceAt(rod, {0, 0, 0})), 0u);
  ExpectVolumes(part, {330, 3 * kPi});
  EXPECT_EQ(cut(FaceAt(rod, {1, 0, 1})), 0xE04B5E01) << "a round face";
}

TEST(SolidEdit, WhatCannotBeCutIsRefused) {
  Part part;
  ASSERT_OK(MakeBored(part));
  const ZOxBODY body = part->GetPart()->GetStoredSolidBody()->GetModelerBody();
  const WrgPlane beside({50, 0, 0}, WrgVector3d::kXAxis), middle({0, 0, 0}, WrgVector3d::kXAxis);
  // Takes both a request that is refused and the check that the bored block is unchanged by it.
  const auto refuses = [&](const SmartPtr<GZxChangeRequest>& request) {
    ExpectUndone(part, [&](KVxPartDoc* document) {
      const HWxResult result = document->ProcessChangeRequest(request);
      EXPECT_EQ(result.Code(), 0xE04B5E01);
      return result;
    });
  };
  // The first plane misses the block altogether. The second halves it, and -9 is more than the 5
  // on either side. The third is no plane.
  refuses(new KVxUniformSectionReq(body, beside, 1));
  refuses(new KVxUniformSectionReq(body, middle, -9));
  refuses(new KVxUniformSectionReq(body, UloRef<QNxPlane>(), 1));
  EXPECT_EQ(part->ProcessChangeRequest(new KVxSolidEditOffsetReq).Code(), 0xE04B6400);
  // A normal of zero length has no direction, so the line can be read but gives no plane to cut
  // at.
  const HWxResult noPlane = Replay(
      part, {L"Uniform Cross Section | Plane Normal = DoubleVect 0 0 0 | Plane Point = DoubleVect 0 0 0 | Distance = "
             L"Double 1 |; 50"});
  EXPECT_EQ(noPlane.Code(), 0xE04B5E01);
}

TEST(Thicken, TakesFacesOfSeveralBodies) {
  Part part;
  const UloRef<QNxPart> model = part->GetPart();
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4)));
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 2, 2, 2, {20, 0, 0})));
  const std::vector<UloRef<QNxBody>> bodies = model->GetBodies();
  ThickenData data(model);
  auto* tops = new ThickenFacesOffset(model);
  // One set holds faces of two bodies that are far apart. Their slabs of 60 and 4 end up in one
  // new body of 64, and both blocks stay as they are.
  tops->SetFaces({FaceAt(bodies[0], {0, 0, 2}), FaceAt(bodies[1], {20, 0, 1})});
  tops->SetOffset(L"1 cm");
  data.AddFacesSet(tops);
  data.SetBoolOp(QNxOperationEnum::E_Base);
  ASSERT_OK(part->ProcessChangeRequest(new RQxCreateThickenRequest(&data)));
  ExpectVolumes(part, {240, 8, 64});
}

namespace {
// Random steps that make and edit thickenings. Both go through Choose, so an edit draws from the
// same values as a new feature, only on top of the data that it has read.
struct RandomThicken : RandomSteps {
  using RandomSteps::RandomSteps;

  void Thicken() {
    ThickenData data(part_->GetPart());
    Choose(data);
    Do(new RQxCreateThickenRequest(&data));
  }

  void EditThicken() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxThicken::g_guid);
    ThickenData data(part_->GetPart());
    // There may be no thicken feature yet. Reading is skipped then, but the edit is still sent
    // with the empty reference.
    if (feature) (void)part_->ProcessQueryRequest(new RQxThickenReadDataRequest(&data, feature));
    Choose(data);
    Do(new RQxThickenEditDataRequest(&data, feature));
  }

 private:
  void Choose(ThickenData& data) {
    const UloRef<QNxBody> body = AnyBody();
    // Without a body the data stays as it is, and the request is sent all the same.
    if (!body) return;
    // New data has no sets and gets one each time. Data that was read gets another only now and
    // then, so edits also change a set that is there. Either way at least one set exists for the
    // call to back() below.
    if (data.GetThickenFacesOffsetSets().empty() || Below(2)) {
      auto* set = new ThickenFacesOffset(part_->GetPart());
      set->SetFaces({AnyFace(body)});
      data.AddFacesSet(set);
    }
    data.GetThickenFacesOffsetSets().back()->SetOffset(std::to_wstring(Below(5)) + L" mm");
    // Operations start at 1, hence the 1 that is added, while sides start at 0.
    data.SetBoolOp(1 + Below(5));
    data.SetThickenDirection(Below(3));
    // An edit may have read the bodies that the feature worked on; they are cleared so that they
    // don't tie it to the old choice.
    data.SetBlankBodies({});
  }
};
// The table takes the addresses of both methods from outside the struct, so they have to stay
// public.
const RandomStep kRandom[] = {{"thicken", 2, &RandomThicken::Thicken},
                              {"edit thicken", 1, &RandomThicken::EditThicken}};
}  // namespace

#include "Request/Taper/FaceDraftRequest.h"

#include <cmath>
#include <numbers>

#include "hwx/HWxText.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/sketch/QNxVectorDrivers.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/YLxWorkFeature.h"

namespace {
const double kTan = std::tan(std::numbers::pi / 60);  // of 3 degrees

// A block of 10 by 8 by 5 about the origin, and the direction 11.1 upwards.
HWxResult Draft(KVxPartDoc* document, const std::wstring& inputs, std::vector<std::wstring> before = {}) {
  HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 10, 8, 5)));
  std::vector<std::wstring> lines = {LR"(YLxGetVectorReq | Origin Axis = String "Z Axis" |; 10)"};
  lines.insert(lines.end(), before.begin(), before.end());
  lines.push_back(L"Create Taper Edge | Face Set = ENTITYVect @5,0,0 | Draft Vector = UloRef 11.1 | " + inputs +
                  L" |; 30");
  return Replay(document, lines);
}
}  // namespace

TEST(FaceDraft, TiltsAFaceAboutWhatStays) {
  const struct {
    std::wstring inputs;
    double volume;
  } cases[] = {
      {LR"(Edge Set = ENTITYVect @5,0,-2.5 | Draft Angle = String "3")", 400 - 100 * kTan},
      {LR"(Edge Set = ENTITYVect @5,0,2.5 | Draft Angle = String "3 deg")", 400 + 100 * kTan},
      {LR"(Edge Set = ENTITYVect @5,0,2.5 | Draft Angle = String "3" | Reversed Draft Vector Flag = Bool true)",
       400 - 100 * kTan},
      {LR"(Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3")", 400},
      {LR"(Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3" | Draft Direction = Int 1)",
       400 - 50 * kTan},
      {LR"(Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3" | Draft Direction = Int 2)"
       LR"( | Draft Angle2 = String "-3")",
       400},
      {LR"(FixedFaceId = ENTITY @0,0,-2.5 | Draft Angle = String "3")", 400 - 100 * kTan},
      {LR"(Draft Type = Int 5 | Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3")", 400 - 25 * kTan},
      {LR"(Draft Type = Int 5 | Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3")"
       LR"( | Add Material = Bool true)",
       400 + 25 * kTan},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.inputs));
    Part part;
    EXPECT_OK(Draft(part, test.inputs));
    ExpectVolumes(part, {test.volume});
  }
}

namespace {
// As a dialog fills it: the side of a block, held at its lower edge.
struct Dialog {
  explicit Dialog(KVxPartDoc* document) : data(document, document->GetPart()) {
    const UloRef<QNxBody> body = document->GetPart()->GetBodies().front();
    data.AddFace(FaceAt(body, {5, 0, 0}));
    data.AddEdge(EdgeAt(body, {5, 0, -2.5}));
    data.SetDraftSubType(FaceDraftData::E_FacesPicked);
    const UloRef<QNxLine3> up(YLxWorkFeature::FindInOrigin(document->GetPart(), L"Z Axis"));
    SmartPtr<YLxGetVectorReq> vector = new YLxGetVectorReq(document->GetPart());
    vector->SetAxis(up);
    data.SetVectorReq(vector);
    data.SetDraftAngle1(L"3 deg");
  }
  HWxResult Create(KVxPartDoc* document) {
    SmartPtr<RQxCreateTaperEdgeRequest> request = new RQxCreateTaperEdgeRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(request));
    feature = request->GetFeature();
    return {};
  }

  FaceDraftData data;
  UloRef<QNxFeature> feature;
};

HWxResult MakeBlock(KVxPartDoc* document) {
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 10, 8, 5));
}
}  // namespace

TEST(FaceDraft, PartsAFaceAlongALine) {
  const std::vector<std::wstring> line = {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "YZ Plane" |; 11)",
                                          LR"(RQxPolylineReq | Points = DoubleVect -9 0 9 0 |; 12)",
                                          LR"(RQx2dPathCreateReq |; 13)"};
  const std::wstring angle = LR"(Draft Type = Int 5 | FixedPathId = UloRef 14.1 | Draft Angle = String "3")";
  for (const auto& [inputs, volume] :
       {std::pair(angle, 400 - 25 * kTan), std::pair(angle + L" | Draft Direction = Int 1", 400 - 50 * kTan)}) {
    SCOPED_TRACE(HWxText::ToUtf8(inputs));
    Part part;
    EXPECT_OK(Draft(part, inputs, line));
    ExpectVolumes(part, {volume});
    ExpectStored(part);
  }
}

TEST(FaceDraft, IsReadEditedUndoneReplayedAndStored) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(MakeBlock(document));
    Dialog dialog(document);
    HWX_TRY(dialog.Create(document));
    ExpectVolumes(document, {400 - 100 * kTan});

    FaceDraftData read(document, document->GetPart());
    read.SetFeature(dialog.feature);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest(&read)));
    EXPECT_EQ(read.GetAngle1(), L"3 deg");
    EXPECT_EQ(read.GetDraftSubType(), FaceDraftData::E_FacesPicked);
    EXPECT_EQ(read.GetFaceSelectionSet()->Count(), 1u);
    EXPECT_EQ(read.GetEdgeSelectionSet()->Count(), 1u);
    EXPECT_EQ(read.GetVectorSelectionSet()->Count(), 1u);
    EXPECT_EQ(read.GetDraftVector(), WrgVector3d::kZAxis);

    // Another angle for each side, about a plane in the middle.
    read.SetDraftType(FaceDraftData::E_FixedPlane);
    read.AddFixedObject(UloRef<QNxPlane>(YLxWorkFeature::FindInOrigin(document->GetPart(), L"XY Plane")));
    read.SetDraftDirection(FaceDraftData::E_Asymmetric);
    read.SetDraftAngle2(L"0 deg");
    return document->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest(&read));
  });
  ExpectVolumes(part, {400 - 25 * kTan});
  ExpectStored(part);
}

TEST(FaceDraft, RefusesWhatItCannotDo) {
  Part part;
  ASSERT_OK(MakeBlock(part));
  const struct {
    const char* name;
    void (*change)(FaceDraftData& data);
    uint32_t code;
  } cases[] = {
      {"right angle", [](FaceDraftData& data) { data.SetDraftAngle1(L"90 deg"); }, 0xE04B5828},
      {"no number", [](FaceDraftData& data) { data.SetDraftAngle2(L"steep"); }, 0xE04B5828},
      {"no units", [](FaceDraftData& data) { data.SetUnitManager(nullptr); }, 0xE04B5828},
      {"no pull", [](FaceDraftData& data) { data.SetVectorReq(nullptr); }, 0xE04B63B4},
      {"no face", [](FaceDraftData& data) { data.GetFaceSelectionSet()->RemoveAll(); }, 0xE04B63B4},
      {"nothing stays", [](FaceDraftData& data) { data.GetEdgeSelectionSet()->RemoveAll(); }, 0xE04B63B4},
      {"no plane", [](FaceDraftData& data) { data.SetDraftType(FaceDraftData::E_FixedPlane); }, 0xE04B63B4},
      {"no parting line", [](FaceDraftData& data) { data.SetDraftType(FaceDraftData::E_PartingLine); }, 0xE04B63B4},
      {"face vanishes", [](FaceDraftData& data) { data.SetDraftAngle1(L"89 deg"); }, 0xE04B63B4},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    ExpectUndone(part, [&](KVxPartDoc* document) {
      Dialog dialog(document);
      test.change(dialog.data);
      const HWxResult result = dialog.Create(document);
      EXPECT_EQ(result.Code(), test.code);
      return result;
    });
  }
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCreateTaperEdgeRequest).Code(), 0xE04B63B4);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest).Code(), 0xE04B63B4);
  EXPECT_EQ(part->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest).Code(), 0xE04B63B5);
}

// A draft of an earlier release tells neither a type nor what stays.
TEST(FaceDraft, AnEditTurnsAShadowDraftIntoAFaceDraft) {
  Part part;
  ASSERT_OK(MakeBlock(part));
  Dialog dialog(part);
  ASSERT_OK(dialog.Create(part));
  for (const std::size_t newer : {6, 7, 9, 14, 15, 16, 17, 18, 20}) dialog.feature->SetNullState(newer);
  dialog.feature->SetNullState(QNxTaperState::kEdges);
  dialog.feature->RerouteTemplate(UloTemplateMgr::Get()->GetTemplate(QNxTaperShadow::g_guid));
  dialog.feature->SetState(QNxTaperState::kBody, part->GetPart()->GetBodies().front());

  FaceDraftData read(part, part->GetPart());
  read.SetFeature(dialog.feature);
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxTaperShadowReadDataRequest(&read)));
  EXPECT_EQ(read.GetDraftType(), FaceDraftData::E_FixedEdge);
  EXPECT_EQ(read.GetDraftSubType(), FaceDraftData::E_Shadow);
  EXPECT_EQ(read.GetFaceSelectionSet()->Count(), 1u);
  read.AddEdge(EdgeAt(part->GetPart()->GetBodies().front(), {5, 0, -2.5}));
  ASSERT_OK(part->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest(&read)));
  EXPECT_EQ(dialog.feature->GetTemplateGUID(), QNxTaperEdge::g_guid);
  EXPECT_FALSE(dialog.feature->GetStates()[QNxTaperState::kAbsoluteAngle]);
  ExpectVolumes(part, {400 - 100 * kTan});
}

TEST(FaceDraft, FollowsThePickThatGivesItsPull) {
  Part part;
  ASSERT_OK(MakeBlock(part));
  const UloRef<QNxPart> model = part->GetPart();
  const auto pullBy = [&](const SmartPtr<GZxSelection>& pick) {
    return YLxGetVectorReq::GetRequestFromSelection(pick, model);
  };
  const auto followers = [&] {
    int count = 0;
    for (QNxFragmentIterator at(model->GetFragment()); const UloRef<QNxNode> node = at.Next();) {
      count += !UloRef<QNxEntityVectorId>(node).IsNull();
    }
    return count;
  };
  Dialog dialog(part);
  dialog.data.SetVectorReq(pullBy(Picks::Of(model, FaceAt(model->GetBodies().front(), {0, 0, 2.5}))));
  ASSERT_OK(dialog.Create(part));
  ExpectVolumes(part, {400 - 100 * kTan});
  EXPECT_EQ(followers(), 1);

  FaceDraftData read(part, model);
  read.SetFeature(dialog.feature);
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest(&read)));
  EXPECT_EQ(read.GetPullFace(), FaceAt(model->GetBodies().front(), {0, 0, 2.5}));
  EXPECT_EQ(read.GetObjTypeForDir(), QNxDirection::E_Face);

  // Downwards along an edge; nothing of the old direction stays.
  const SmartPtr<YLxGetVectorReq> down = pullBy(Picks::Of(model, EdgeAt(model->GetBodies().front(), {-5, 4, 0})));
  read.SetVectorReq(down);
  ASSERT_OK(part->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest(&read)));
  const double sense = down->GetVector()->GetVector().z;
  EXPECT_NEAR(std::abs(sense), 1, 1e-9);
  ExpectVolumes(part, {400 - sense * 100 * kTan});
  EXPECT_EQ(followers(), 1);
  ExpectStored(part);
}

/*
 * Moves the block of a small part about and checks where its centre ends up. The moves come either
 * as a transcript line or as a TransformData that a create, read or edit request gets by pointer,
 * so the data has to outlive the call. Plain numbers are centimetres: "30 mm" shifts the centre by
 * 3. Moves count from where the body was before the feature, so an edit replaces the former move
 * and does not add to it. RandomMoves builds such requests from random choices.
 */
#include "Request/MoveBodies/TransformRequest.h"

#include "Request/Delete/DeleteRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RecordedLine.h"
#include "support/RequestChecks.h"
#include "yl/select/YLxWorkGeometrySelection.h"

namespace {
using Move = TransformMove;

// A block from the origin to (2, 4, 6) and a cylinder of radius 1 that stands at (10, 0, 0).
struct MoveBodies : testing::Test {
  // The position of a block is its centre: at (1, 2, 3), with half sizes 1, 2 and 3, one corner
  // falls on the origin.
  MoveBodies() {
    EXPECT_OK(Replay(part, {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 2 4 6 | "
                            L"Position = Point3 1,2,3 |; 10",
                            L"RQxBaseCreateRequest | Shape = String \"Cylinder\" | Size = DoubleVect 1 3 | "
                            L"Position = Point3 10,0,0 |; 11"}));
  }

  // The name 11.3 has to mean the block, which holds for the part that the constructor builds;
  // other lines there may call for another number.
  HWxResult Run(const std::wstring& moves) {
    return ReplayNext(L"Create Move Bodies | Moved bodies = UloRefVect 11.3 | " + moves + L" |; 20");
  }
  UloRef<QNxBody> Block() const { return part->GetPart()->GetBodies().front(); }
  void ExpectCentre(const WrgPoint3d& expected) {
    const WrgPoint3d centre = MeasuresOf(Block()).centre;
    EXPECT_TRUE(centre.isEqualTo(expected, {1e-6, 1e-6})) << "at " << centre.x << ", " << centre.y << ", " << centre.z;
  }
  // Gives the last feature, which is the move only until something else is created.
  UloRef<QNxFeature> Feature() const { return part->GetPart()->GetAllFeatures().back(); }

  HWxResult Create(TransformData& data) {
    data.SetBodies({Block()});
    return part->ProcessChangeRequest(new RQxCreateTransformRequest(&data));
  }
  size_t CountNodes() const { return part->GetPart()->GetFragment()->NodesById().size(); }

  Part part;
};

constexpr wchar_t kTurn[] = L"Move Type0 = Uint32 2 | RotateAngle0 = String \"90 deg\" | ";
constexpr wchar_t kPush[] = L"Move Type0 = Uint32 1 | TranslateDistance0 = String \"30 mm\" | ";
}  // namespace

TEST_F(MoveBodies, GoesWhereTheMovesSay) {
  const std::wstring one = L"Move Count = Uint32 1 | ", two = L"Move Count = Uint32 2 | ", push = kPush, turn = kTurn;
  // The centres follow from (1, 2, 3). The side of the cylinder at (11, 0, 1.5) gives its axis
  // through x = 10: seen from there the centre is at (-9, 2), the flipped quarter turn makes that
  // (2, 9), so the block ends at (12, 9). With two moves the drag leads to (2, 2) and the half
  // turn about the old edge at (2, 4) to (2, 6); about the shifted edge it would be (4, 6).
  const struct {
    std::wstring moves;
    WrgPoint3d centre;
  } cases[] = {
      {one + L"Move Type0 = Uint32 0 | FreeDragOffset0 = StringVect \"10 mm\" \"0 mm\" \"-20 mm\"", {2, 2, 1}},
      {one + push + L"IsEntity0 = Bool true | TranslateDirection0 = ENTITY @2,2,3 | IsFlip0 = Bool false", {4, 2, 3}},
      {one + push + L"IsEntity0 = Bool true | TranslateDirection0 = ENTITY @2,2,3 | IsFlip0 = Bool true", {-2, 2, 3}},
      {one + push + L"IsEntity0 = Bool false | Origin TranslateDirection0 = String \"Y Axis\" | IsFlip0 = Bool false",
       {1, 5, 3}},
      {one + push + L"IsEntity0 = Bool false | Origin TranslateDirection0 = String \"XY Plane\" | IsFlip0 = Bool false",
       {1, 2, 6}},
      {one + turn + L"IsEntity0 = Bool false | Origin RotateAxis0 = String \"Z Axis\" | IsFlip0 = Bool false",
       {-2, 1, 3}},
      {one + turn + L"IsEntity0 = Bool true | RotateAxis0 = ENTITY @11,0,1.5 | IsFlip0 = Bool true", {12, 9, 3}},
      // After the first move the edge of the block would be elsewhere: its place before the feature counts.
      {two + L"Move Type0 = Uint32 0 | FreeDragOffset0 = StringVect \"10 mm\" \"0 mm\" \"0 mm\" | " +
           L"Move Type1 = Uint32 2 | RotateAngle1 = String \"180 deg\" | IsEntity1 = Bool true | " +
           L"RotateAxis1 = ENTITY @2,4,3 | IsFlip1 = Bool false",
       {2, 6, 3}},
      // What a later release adds is left out.
      {two + L"Move Type0 = Uint32 7 | Move Type1 = Uint32 0 | FreeDragOffset1 = StringVect \"1 cm\" \"0 mm\" \"0 mm\"",
       {2, 2, 3}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(testing::PrintToString(test.moves));
    ASSERT_OK(Run(test.moves));
    ExpectCentre(test.centre);
    EXPECT_NEAR(MeasuresOf(Block()).volume, 48, 1e-6);
    ASSERT_TRUE(part->Undo());
    ExpectCentre({1, 2, 3});
  }
}

// An edit line names what changes and the rest stays: the first edit turns the push of 30 mm to
// the Y axis, so y goes from 2 to 5, and the second keeps that axis but takes 1 cm, which gives 3
// and not 6.
TEST_F(MoveBodies, ALineByHandNeedsNoMoreThanTheDirection) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  const std::wstring one = L"Move Count = Uint32 1 | ";
  ASSERT_OK(transcript.ReplayLine(L"[{}] Create Move Bodies | Moved bodies = UloRefVect " +
                                  GZxTranscriptMgr::GetPlace(Block()) + L" | " + one + kPush +
                                  L"TranslateDirection0 = ENTITY @2,2,3 |; 20"));
  ExpectCentre({4, 2, 3});
  const std::wstring edit =
      L"[{}] Edit Move Bodies Data | Feature = UloRef " + GZxTranscriptMgr::GetPlace(Feature()) + L" | ";
  ASSERT_OK(transcript.ReplayLine(edit + LR"(Origin TranslateDirection0 = String "Y Axis" |; 30)"));
  ExpectCentre({1, 5, 3});
  ASSERT_OK(transcript.ReplayLine(edit + LR"(TranslateDistance0 = String "1 cm" |; 40)"));
  ExpectCentre({1, 3, 3});
}

TEST_F(MoveBodies, RefusesWhatGivesNoMove) {
  const std::wstring one = L"Move Count = Uint32 1 | ", push = kPush, turn = kTurn;
  // Type 3 is refused because it leaves no move at all; beside a known move an unknown type is
  // skipped. The side of the cylinder at (9, 0, 1.5) is curved and gives no direction for a push,
  // though it serves as the axis of a turn. The flat face at (2, 2, 3) is the reverse: it can lead
  // a push but not a turn.
  const std::wstring cases[] = {
      L"Move Count = Uint32 0",
      one + L"Move Type0 = Uint32 0 | FreeDragOffset0 = StringVect \"10 mm\" \"0 mm\"",
      one + L"Move Type0 = Uint32 0 | FreeDragOffset0 = StringVect \"10 deg\" \"0 mm\" \"0 mm\"",
      one + L"Move Type0 = Uint32 0 | FreeDragOffset0 = StringVect \"1e300 mm\" \"0 mm\" \"0 mm\"",
      one + L"Move Type0 = Uint32 3",
      one + push + L"IsEntity0 = Bool true | TranslateDirection0 = ENTITY @9,0,1.5 | IsFlip0 = Bool false",
      one + turn + L"IsEntity0 = Bool true | RotateAxis0 = ENTITY @2,2,3 | IsFlip0 = Bool false",
      one + turn + L"IsEntity0 = Bool false | RotateAxis0 = UloRef null | IsFlip0 = Bool false",
  };
  for (const std::wstring& moves : cases) {
    SCOPED_TRACE(testing::PrintToString(moves));
    ExpectUndone(part, [&](KVxPartDoc*) {
      HWxResult result = Run(moves);
      EXPECT_EQ(result.Code(), 0xE04B63EF);
      return result;
    });
  }
}

TEST_F(MoveBodies, IsReadEditedAndReadAgain) {
  ASSERT_OK(Run(std::wstring(L"Move Count = Uint32 2 | ") + kTurn +
                L"IsEntity0 = Bool true | RotateAxis0 = ENTITY @2,4,3 | IsFlip0 = Bool false | " +
                L"Move Type1 = Uint32 0 | FreeDragOffset1 = StringVect \"1 cm\" \"0 cm\" \"0 cm\""));
  const size_t nodes = CountNodes();
  TransformData data(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxTransformReadDataRequest(&data, Feature())));
  ASSERT_EQ(data.GetMoves().size(), 2);
  EXPECT_EQ(data.GetBodies(), std::vector{Block()});
  Move& turn = *data.GetMove(0);
  EXPECT_EQ(turn.GetType(), Move::kRotate);
  EXPECT_EQ(turn.GetDir().GetType(), QNxDirection::E_Edge);
  EXPECT_TRUE(data.IsOk());
  EXPECT_EQ(data.GetActiveMove(), data.GetMove(1));

  // Looked up before the edit and again after it: the edit has to change the value of this very
  // scalar, so that whatever refers to it keeps its target.
  const UloRef<QNxScalar> angle = part->GetPart()->GetFragment()->FindVariable(turn.GetAngleName());
  ASSERT_TRUE(angle);
  const WrgPoint3d before = MeasuresOf(Block()).centre;
  turn.SetAngle(L"180 deg");
  // The same edit runs twice, here to be taken back and then for good, so the data must come
  // through the first run fit for a second.
  ExpectUndone(part, [&](KVxPartDoc* document) {
    return document->ProcessChangeRequest(new RQxTransformEditDataRequest(&data, Feature()));
  });
  EXPECT_EQ(MeasuresOf(Block()).centre, before);
  ASSERT_OK(part->ProcessChangeRequest(new RQxTransformEditDataRequest(&data, Feature())));
  // The half turn about the edge at (2, 4) takes (1, 2) to (3, 6), and the drag adds 1 to x.
  ExpectCentre({4, 6, 3});
  EXPECT_EQ(part->GetPart()->GetFragment()->FindVariable(turn.GetAngleName()), angle);
  EXPECT_EQ(CountNodes(), nodes) << "the moves before are still there";
  ExpectStored(part);
}

TEST_F(MoveBodies, IsReplayed) {
  ExpectReplays(part, [&](KVxPartDoc* document) {
    TransformData data(document->GetPart());
    Move* push = data.InsertMove(0, Move::kTranslate);
    push->SetDistance(L"3 cm");
    push->GetDir().SetFace(FaceAt(Block(), {1, 2, 6}));
    Move* drag = data.InsertMove(1, Move::kFreeDrag);
    drag->SetDeltaX(L"1 cm");
    // A drag may name a parameter. Here d0 comes to 3, as long as the push, and it keeps its sign
    // when the push is flipped later.
    drag->SetDeltaY(L"d0");
    drag->SetDeltaZ(L"0 cm");
    HWX_TRY(Create(data));
    TransformData again(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new RQxTransformReadDataRequest(&again, Feature())));
    again.GetMove(0)->SetFlip(true);
    again.InsertMove(2, Move::kFreeDrag)->SetDeltaX(L"1 cm");
    again.GetMove(2)->SetDeltaY(L"0 cm");
    again.GetMove(2)->SetDeltaZ(L"0 cm");
    return document->ProcessChangeRequest(new RQxTransformEditDataRequest(&again, Feature()));
  });
  // The flipped push takes z from 3 to 0, two drags of 1 take x from 1 to 3, and d0 takes y from 2
  // to 5.
  ExpectCentre({3, 5, 0});
}

TEST_F(MoveBodies, ALineHasAllOfADragAndATurn) {
  const auto matrices = [&] {
    TransformData data(part->GetPart());
    EXPECT_OK(part->ProcessNoTxnRequest(new RQxTransformReadDataRequest(&data, Feature())));
    std::vector<WrgMatrix3d> found;
    for (const auto& move : data.GetMoves()) found.push_back(move->GetTransformMaxtrix());
    return found;
  };
  std::vector<WrgMatrix3d> recorded;
  ExpectReplays(part, [&](KVxPartDoc* document) {
    TransformData data(document->GetPart());
    Move* drag = data.InsertMove(0, Move::kFreeDrag);
    drag->SetDeltaX(L"10 mm");
    drag->SetDeltaY(L"0 mm");
    drag->SetDeltaZ(L"0 mm");
    Move* turn = data.InsertMove(1, Move::kRotate);
    turn->SetAngle(L"90 deg");
    turn->GetDir().SetEdge(EdgeAt(Block(), {2, 4, 3}));
    const HWxResult created = Create(data);
    recorded = matrices();
    return created;
  });
  const std::wstring line = SVxUtil::GetTranscriptMgr()->RecordedLines().front();
  // A drag is written as one key with three lengths, a turn as an angle, the kind of its axis, the
  // axis and a flip.
  EXPECT_EQ(KeysOf(line), (std::vector<std::wstring>{L"Create Move Bodies", L"Moved bodies", L"Move Count",
                                                     L"Move Type0", L"FreeDragOffset0", L"Move Type1", L"RotateAngle1",
                                                     L"IsEntity1", L"RotateAxis1", L"IsFlip1"}));
  EXPECT_NE(line.find(L"FreeDragOffset0 = StringVect \"10 mm\" \"0 mm\" \"0 mm\""), line.npos);
  EXPECT_EQ(recorded, matrices());
  ASSERT_EQ(recorded.size(), 2u);
  EXPECT_EQ(recorded[0], WrgMatrix3d::translation({1, 0, 0}));
  // The axis is the edge at x = 2, y = 4. The point (3, 4, 0) lies 1 away from it and lands at y =
  // 5 or y = 3, depending on which way the edge runs, hence the abs.
  EXPECT_NEAR(std::abs((recorded[1] * WrgPoint3d(3, 4, 0)).y - 4), 1, 1e-9);
  EXPECT_TRUE((recorded[1] * WrgPoint3d(2, 4, 1)).isEqualTo({2, 4, 1}));
}

TEST_F(MoveBodies, TheModelKnowsWhatIsComplete) {
  const UloRef<QNxLine3> axis = part.Origin<QNxLine3>(L"Z Axis");
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  QNx::Make<QNxReal>(fragment, L"taken", 1.0, false, true);
  TransformData data(part->GetPart());
  // Rejected are an empty text, a wrong unit, a distance that is too great and moves that lead
  // nowhere, such as 0 mm or a full 360 deg. "taken = 5 mm" would define a name that the fragment
  // already has.
  const struct {
    Move::ETransformType type;
    const wchar_t* value;
    bool ok;
  } cases[] = {
      {Move::kFreeDrag, L"10 mm", true},          {Move::kFreeDrag, L"0 mm", false},
      {Move::kFreeDrag, L"10000 m", false},       {Move::kTranslate, L"5 deg", false},
      {Move::kTranslate, L"5 mm", true},          {Move::kTranslate, L"", false},
      {Move::kTranslate, L"taken = 5 mm", false}, {Move::kRotate, L"359 deg", true},
      {Move::kRotate, L"360 deg", false},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(testing::PrintToString(std::wstring(test.value)));
    Move& move = *data.InsertMove(0, test.type);
    // The three fields get the same text. "10 mm" is no angle, yet the free drag passes, so IsOk
    // looks at the fields of its own type.
    for (auto set : {&Move::SetDeltaX, &Move::SetDistance, &Move::SetAngle}) (move.*set)(test.value);
    move.SetDeltaY(L"0 mm");
    move.SetDeltaZ(L"0 mm");
    move.GetDirectionSelSet()->Add(new YLxWorkaxisSelection(axis, TQxScenePath()));
    EXPECT_EQ(move.IsOk(fragment, part->GetUnitMgr()), test.ok);
  }
  EXPECT_FALSE(data.IsOk());
}

TEST_F(MoveBodies, TheListOfMovesKeepsItsOrder) {
  TransformData data(part->GetPart());
  // The first default given stays in force: the move inserted below has 10 mm, not 20 mm.
  data.SetDefaultOffset(L"10 mm");
  data.SetDefaultOffset(L"20 mm");
  data.Reset();
  EXPECT_FALSE(data.RemoveMove(0));
  Move* last = data.InsertMove(5, Move::kTranslate);
  EXPECT_EQ(last->GetDistance(), L"10 mm");
  EXPECT_EQ(data.SetActiveMove(2), nullptr);
  last->SetWarning(true);
  // While the last move has a warning, the first may not go, and there is no move 2.
  EXPECT_FALSE(data.RemoveMove(0) || data.RemoveMove(2));
  last->SetWarning(false);
  EXPECT_EQ(data.ReplaceFirstMove(Move::kRotate)->GetType(), Move::kRotate);
  ASSERT_EQ(data.GetMoves().size(), 2);
  EXPECT_EQ(data.GetActiveMove(), nullptr) << "it was the first";

  last->GetDir().SetAxis(part.Origin<QNxLine3>(L"X Axis"));
  last->UpdateTransformMatrix(data.GetFragment(), data.GetUnitManager());
  data.GetMove(0)->SetTransformMaxtrix(WrgMatrix3d::rotation(std::acos(-1.0) / 2, WrgVector3d::kZAxis));
  data.UpdateCurrentMatrix();
  // Without an active move the whole list counts, first move first: (1, 0, 0) turns to (0, 1, 0)
  // and is then pushed to (1, 1, 0). The other order would give (0, 2, 0).
  EXPECT_TRUE((data.GetCurrentMatrix() * WrgPoint3d(1, 0, 0)).isEqualTo({1, 1, 0}));
  data.SetActiveMove(0);
  data.UpdateCurrentMatrix();
  EXPECT_TRUE((data.GetCurrentMatrix() * WrgPoint3d(1, 0, 0)).isEqualTo({0, 1, 0}));
}

TEST_F(MoveBodies, LeavesOtherPartsAlone) {
  Part other;
  ASSERT_OK(Replay(other, {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 2 4 6 |; 30"}));
  const UloRef<QNxBody> theirs = other->GetPart()->GetBodies().front();
  // The second list has the block too: one body of another part is enough to refuse the whole
  // request.
  for (const std::vector<UloRef<QNxBody>>& bodies : {std::vector{theirs}, std::vector{Block(), theirs}}) {
    ExpectUndone(part, [&](KVxPartDoc* document) {
      TransformData data(document->GetPart());
      data.SetDefaultOffset(L"1 cm");
      data.SetDefaultZero(L"0 cm");
      data.Reset();
      data.SetBodies(bodies);
      const HWxResult result = document->ProcessChangeRequest(new RQxCreateTransformRequest(&data));
      EXPECT_EQ(result.Code(), 0xE04B63EF);
      return result;
    });
  }
}

TEST_F(MoveBodies, IsSickWithoutTheEdgeThatItFollows) {
  ASSERT_OK(ReplayNext(L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 1 1 1 | "
                       L"Position = Point3 20,0,0 |; 12"));
  // The small block is centred on (20, 0, 0), so this point is the middle of an upright edge.
  ASSERT_OK(Run(std::wstring(L"Move Count = Uint32 1 | ") + kPush +
                L"IsEntity0 = Bool true | TranslateDirection0 = ENTITY @20.5,0.5,0 | IsFlip0 = Bool false"));
  const UloRef<QNxFeature> move = Feature();
  DeleteData deletion({part->GetPart()->GetAllFeatures()[2]});
  // Otherwise the move would be deleted along with the block that it follows.
  deletion.deleteDependents = false;
  // Declared ahead of the delete so that the message raised by it waits here.
  HWxResultMessageParent messages;
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(&deletion)));
  ASSERT_EQ(messages.Pending().size(), 1u);
  EXPECT_EQ(messages.Pending().front().Arguments().front(), move->GetBrowserLabel());
  messages.AbortMessages();
  EXPECT_TRUE(move->IsComatose());
  TransformData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxTransformReadDataRequest(&read, move)));
  EXPECT_TRUE(read.GetMove(0)->HasWarning());
}

namespace {
struct RandomMoves : RandomSteps {
  using RandomSteps::RandomSteps;

  void MoveBodies() {
    TransformData data(part_->GetPart());
    Choose(data);
    Do(new RQxCreateTransformRequest(&data));
  }

  void EditMoves() {
    TransformData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature(QNxTransformation::g_guid);
    // Without a feature there is nothing to read, and the edit is sent all the same, with a null
    // feature.
    if (feature) (void)part_->ProcessQueryRequest(new RQxTransformReadDataRequest(&data, feature));
    Choose(data);
    Do(new RQxTransformEditDataRequest(&data, feature));
  }

 private:
  void Choose(TransformData& data) {
    data.SetBodies({AnyBody()});
    // The types are 0 to 2, as in the Move Type key. The fields for each of them are filled below.
    TransformMove* move = data.InsertMove(Below(2), static_cast<TransformMove::ETransformType>(Below(3)));
    for (auto set : {&TransformMove::SetDeltaX, &TransformMove::SetDeltaY, &TransformMove::SetDeltaZ,
                     &TransformMove::SetDistance}) {
      (move->*set)(std::to_wstring(Below(3)) + L" cm");
    }
    move->SetAngle(std::to_wstring(30 * Below(5)) + L" deg");
    const ZOxBODY body = AnyBody() ? AnyBody()->GetModelerBody() : ZOxBODY();
    // A face needs a modeler body to belong to. The Y axis serves otherwise, as it can lead both a
    // push and a turn.
    if (Below(2) && body) {
      move->GetDir().SetFace(ZOxFACE(body, static_cast<uint32_t>(Below(6))));
    } else {
      move->GetDir().SetAxis(InOrigin<QNxLine3>(L"Y Axis"));
    }
  }
};
const RandomStep kRandom[] = {{"move", 2, &RandomMoves::MoveBodies}, {"edit moves", 1, &RandomMoves::EditMoves}};
}  // namespace

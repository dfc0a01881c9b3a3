/*
 * Checks how edits to part features are accepted, refused, undone and reported. The tests build
 * small parts, mostly by replaying request lines, and then either replay one more line or pass a
 * filled Data object to FeatureFrame or to a request. Refusal tests look at the result and, in
 * several cases, also at whether the part kept its stored state. The remaining tests follow an
 * accepted edit into a family table, through long runs of dependent parameters, and out to an
 * event listener. Parts are local to each test, but the edit scope is set through static calls and
 * has to be put back by hand.
 */
#include "Request/CombineRequest.h"
#include "Request/FillDrain/FillDrainReq.h"
#include "Request/MoveBodies/TransformRequest.h"
#include "Request/ReplaceFace/ReplaceFaceRequest.h"
#include "Request/Shell/ShellRequest.h"
#include "Request/Stitch/KnitRequest.h"
#include "Request/Taper/FaceDraftRequest.h"
#include "Request/Thicken/ThickenRequest.h"
#include "Request/Thread/ThreadRequest.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/units/QNxUnitUtil.h"
#include "support/Bodies.h"
#include "support/Family.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "ulo/UloTransaction.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/feature/FeatureEventUtil.h"
#include "yl/feature/RectPatternRequest.h"
#include "yl/feature/RevolveRequest.h"

namespace {
using Lines = std::vector<std::wstring>;

// A ring of 2 × 2, a quarter of it, and the square that it is made of.
const Lines kRing = {
    L"RQxPolylineReq | Points = DoubleVect 1 0 3 0 3 2 1 2 1 0 |; 10",
    L"NFxProfileCreateReq |; 11",
    LR"(Create Revolution | Profile = UloRef 12.1 | Origin Axis = String "Y Axis" | Angle = String "90 deg" | )"
    LR"(Operation = Int 1 |; 12)",
};
// Shares the sketch and profile lines with kRing and differs in the last step, so both leave their
// feature at the same reference. References run one ahead of the number that ends a line: the
// profile line ends in 11 and is named as 12.1, and the extrusion line ends in 12, so later edits
// name it as 13.1 and its body as 13.2.
const Lines kBlock = {
    kRing[0],
    kRing[1],
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "1 cm" | Operation = Int 1 |; 12)",
};

// Carries the facts of one kind's edit request and, where there is one, its read request. Data is
// used by no member; it is there so that the check lambda can deduce which data type to construct.
template <class Data>
struct Family {
  const RequestFacts& edit;
  // Stays null for a kind that is given no read request, and the read check is then skipped.
  const RequestFacts* read = nullptr;
};

// Listener that keeps a copy of what it hears and can be switched to refuse. An event is recorded
// before the answer is chosen, so a refused one still appears in heard.
struct Events : FeatureEventUtil::Listener {
  HWxResult OnEntityEvent(const FeatureEventUtil::Event& event) override {
    heard.push_back(event);
    return refuses ? HWxError(kRefusal, "", 0) : HWxResult();
  }
  static constexpr std::uint32_t kRefusal = 0xE04BF274;
  std::vector<FeatureEventUtil::Event> heard;
  bool refuses = false;
};
}  // namespace

// A feature that is suppressed is not computed, so nothing else would tell.
TEST(FeatureFrame, LeavesFeaturesOfOtherKindsAlone) {
  Part part;
  ASSERT_OK(Replay(part, {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 2 2 2 |; 10)"}));
  const UloRef<QNxFeature> other = part->GetPart()->GetAllFeatures().front();
  // Taken once, before the first kind is tried, so a change left behind by one kind would also
  // show up in the checks of those after it.
  const StoredForm before(*part->GetUloDb());
  // Uses EXPECT rather than ASSERT throughout, so a failure in one kind does not keep the others
  // from being tried; the trace tells which kind failed.
  const auto check = [&]<class Data>(const Family<Data>& family) {
    SCOPED_TRACE(HWxText::ToUtf8(family.edit.name));
    Data data(part->GetPart());
    UloTransaction transaction(L"Edit");
    EXPECT_FALSE(FeatureFrame::Edit(part, family.edit, data, other).IsOk());
    // Compared while the transaction is still open, so a change cannot be hidden by whatever
    // happens when the transaction goes out of scope.
    EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
    if (family.read) {
      EXPECT_FALSE(FeatureFrame::Read(part, *family.read, data, other).IsOk());
    }
  };
  check(Family<CombineData>{RQxCombineEditRequest::facts, &RQxCombineReadDataRequest::facts});
  check(Family<ExtrudeData>{KVxExtrudeEditRequest::facts, &KVxExtrudeReadDataRequest::facts});
  check(Family<FaceDraftData>{RQxTaperEdgeEditDataRequest::facts});
  check(Family<FillDrainData>{RQxFillDrainEditRequest::facts, &RQxFillDrainReadDataRequest::facts});
  check(Family<KnitData>{RQxKnitEditDataRequest::facts, &RQxKnitReadDataRequest::facts});
  check(Family<ReplaceFaceData>{RQxReplaceFaceEditRequest::facts, &RQxReplaceFaceQueryRequest::facts});
  check(Family<RevolveData>{KVxRevolveEditRequest::facts, &KVxRevolveReadDataRequest::facts});
  check(Family<ShellUIData>{RQxShellEditDataRequest::facts, &RQxShellReadDataRequest::facts});
  check(Family<ThickenData>{RQxThickenEditDataRequest::facts, &RQxThickenReadDataRequest::facts});
  check(Family<ThreadData>{RQxThreadEditRequest::facts, &RQxThreadQueryRequest::facts});
  check(Family<TransformData>{RQxTransformEditDataRequest::facts, &RQxTransformReadDataRequest::facts});
}

TEST(FeatureFrame, RefusesLinesThatEditNothing) {
  // Each line names feature 99.1, a number that the lines of kBlock, ending at 12, do not reach.
  // The expected code differs by kind of request, except that the two Partition lines share one.
  ExpectRefused(
      kBlock,
      {
          {L"Edit Emboss | Feature = UloRef 99.1 | Profile = UloRef 12.1 | WrapFaces = ENTITYVect  | "
           LR"(Depht = String "1 mm" | Taper = String "0 deg" | OperationType = Bool true | ReverseDir = Bool false | )"
           L"BothWays = Bool false | FromPlane = Bool false | WrapToSurf = Bool false |;",
           0xE04B63A8},
          {L"Edit Extend | Feature = UloRef 99.1 | Edges = ENTITYVect @2,0,0 | ExtendType = Int 0 | "
           LR"(TerminationType = Int 1 | Distance = String "1 mm" |;)",
           0xE04B63C9},
          {L"Edit FillDrain Request | FillDrain Feature = UloRef 99.1 | Limit Entities = UloRefVect 13.2 | "
           L"Limit Entity Direction = IntVect 2 | Operation Type = Bool true | New SolidBody = Bool true |;",
           0xE04B63C1},
          {L"Edit Knit Data | Knit Feature = UloRef 99.1 | Knit Knits = UloRefVect 13.2 | "
           L"Knit Stitch To Result Body = Bool false |;",
           0xE04B63B3},
          {LR"(Edit RuledSurface | Feature = UloRef 99.1 | RuledSurfaceType = Int 0 | RuledSurfaceDistance = String "1 )"
           LR"(mm" | RuledSurfaceReverse = Bool false | RuledSurfaceChain = Bool true | RuledSurfaceEdges = ENTITYVect )"
           L"@2,0,0 | RuledSurfaceFaces = ENTITYVect @2,1,0 |;",
           0xE04B640A},
          {L"Edit Replace Face | Replace Face Feature = UloRef 99.1 | Replace Face New Face Count = Int 0 | "
           L"Replace Face Body = UloRef 13.2 | Replace Face Existing Faces = ENTITYVect @2,1,0 |;",
           0xE04B63A0},
          {LR"(Edit Partition | PartitionFeature = UloRef 99.1 | Body = UloRef 13.2 | Offset = String "1 mm" | )"
           LR"(Diameter = String "1 mm" | Depth = String "1 mm" | Taper = String "0 deg" | Tolerance = String "1" | )"
           L"Flip = Bool false |;",
           0xE04B640B},
          {L"Explode Partition | PartitionFeature = UloRefVect 99.1 |;", 0xE04B640B},
      });
}

TEST(FeatureFrame, EditsNoFeatureOfAnotherPart) {
  Part part, other;
  ASSERT_OK(Replay(other, kBlock));
  const UloRef<QNxFeature> block = other->GetPart()->GetAllFeatures().front();
  ExtrudeData data(part->GetPart());
  // Reading fills data from the block of the other part, although data was constructed for this
  // one. The edit request below is given nothing but data, so the foreign feature reaches it that
  // way.
  ASSERT_OK(other->ProcessNoTxnRequest(new KVxExtrudeReadDataRequest(block, &data)));
  // Gives the edit a real change to make, from 1 cm to 2 cm, so that a wrongly accepted edit would
  // have an effect.
  data.SetDistance(L"2 cm");
  ExpectUndone(part, [&](KVxPartDoc* document) {
    const HWxResult refused = document->ProcessChangeRequest(new KVxExtrudeEditRequest(&data));
    EXPECT_FALSE(refused.IsOk());
    return refused;
  });
}

TEST(FeatureFrame, TellsWhichFeatureRefusesAnEdit) {
  Part part;
  Lines lines = kBlock;
  lines.push_back(LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "5 mm" |; 20)");
  lines.push_back(
      LR"(Create Split Feature | Split Method = Int 2 | Split Tool = Int 1 | Work Plane = UloRef 21.1 | )"
      LR"(Remove Direction Index = Bool true | Split Blank Body = UloRef 13.2 |; 21)");
  ASSERT_OK(Replay(part, lines));
  // The plane lies 5 mm up and splits a block 10 mm high. At 3 mm the block ends below the plane,
  // so the extrusion can be built but Split1 has nothing to cut, and a warning has to name it. At
  // 0 mm the edited extrusion itself is what fails, so no other feature is named.
  for (const auto& [distance, refuses] : {std::pair(L"3 mm", L"Split1"), std::pair(L"0 mm", L"")}) {
    HWxResultMessageParent messages;
    EXPECT_FALSE(ReplayNext(LR"(Edit Extrusion | Feature = UloRef 13.1 | Profile = UloRef 12.1 | Distance = String ")" +
                            std::wstring(distance) + LR"(" | Operation = Int 1 |; 30)")
                     .IsOk());
    // Joins the first argument of every pending warning, so a second, unexpected warning would
    // make the comparison fail too.
    std::wstring told;
    for (const HWxResult& message : messages.Pending()) {
      if (message.Severity() == HWxResult::E_Warning) told += message.Arguments().front();
    }
    EXPECT_EQ(told, refuses);
    messages.AbortMessages();
  }
}

TEST(FeatureFrame, WritesWhatAnEditChangesIntoTheTableOfAPartFamily) {
  // Ends just inside the opening quote of Count. Each user appends the number and the closing
  // quote, which keeps the create and edit lines alike apart from the count.
  const std::wstring pattern =
      LR"( | Features = UloRefVect 13.1 | Origin Direction = String "Y Axis" | Count = String ")";
  const struct {
    Lines start;
    // Written without the closing bar and number, which are added when the line is replayed.
    std::wstring edit;
    const wchar_t *before, *after;
  } cases[] = {
      {kBlock,
       LR"(Edit Extrusion | Feature = UloRef 13.1 | Profile = UloRef 12.1 | Distance = String "2 cm" | Operation = Int 1)",
       L"1 cm", L"2 cm"},
      {kBlock, LR"(Edit Parameter | Name = String "d0" | Text = String "3 cm")", L"1 cm", L"3 cm"},
      {kRing,
       LR"(Edit Revolution | Feature = UloRef 13.1 | Profile = UloRef 12.1 | Origin Axis = String "Y Axis" | )"
       LR"(Angle = String "45 deg" | Operation = Int 1)",
       L"90 deg", L"45 deg"},
      {{kBlock[0], kBlock[1], kBlock[2],
        L"Create Rectangular Pattern" + pattern + LR"(2" | Spacing = String "5 cm" |; 20)"},
       L"Edit Rectangular Pattern | Feature = UloRef 21.1" + pattern + LR"(3" | Spacing = String "5 cm")",
       L"2",
       L"3"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.edit));
    Part part;
    ASSERT_OK(Replay(part, test.start));
    const UloRef<QNxDeselTable> table = MakeFamily(part, {L"Short", L"Long"});
    // With the scope at 1, the edit should reach row 1 of the table and leave row 2 alone. For the
    // first case, row 1 then reads 2 cm and row 2 still 1 cm.
    YLxPartDeselUtil::SetEditScope(1, false);
    EXPECT_OK(ReplayNext(test.edit + L" |; 30"));
    // The scope is not tied to a part, so it would carry over into the next case. The edit above
    // is checked with EXPECT so that this line is reached even when it fails.
    YLxPartDeselUtil::SetEditScope(0, false);
    ASSERT_EQ(table->GetColumnCount(), 2u);
    EXPECT_EQ(table->GetField(1, 1), test.after);
    EXPECT_EQ(table->GetField(2, 1), test.before);
  }
}

// Neither takes longer than there are parameters, nor does a long chain of them use up the stack.
TEST(FeatureFrame, TakesExpressionsThatNameManyOthers) {
  const auto text = [](int number) { return L"p" + std::to_wstring(number); };
  const struct {
    const char* name;
    int count;
    // Called from parameter 2 onwards, since the second form looks two parameters back. Evaluating
    // that form by plain recursion would visit shared parameters again and again, growing
    // exponentially with the count, while the chain tests depth instead.
    std::function<std::wstring(int number)> expression;
  } cases[] = {{"a chain", 100000, [&](int i) { return text(i - 1); }},
               {"each names two", 200, [&](int i) { return text(i - 1) + L" / 2 + " + text(i - 2) + L" / 2"; }}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(Replay(part, kBlock));
    const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
    for (int i = 0; i < test.count; ++i) {
      UloRef<QNxReal> made;
      UloRef<QNxEquation> equation;
      // p0 and p1 are both plain 3 cm, and the later ones keep that value: either a copy of the
      // one before, or 3 / 2 + 3 / 2 = 3.
      ASSERT_TRUE(QNxUnitUtil::CreateRealAndEqn(i < 2 ? L"3 cm" : test.expression(i), part->GetUnitMgr(), fragment,
                                                QNxUnitMeter(), text(i), made, equation));
    }
    ASSERT_OK(ReplayNext(LR"(Edit Extrusion | Feature = UloRef 13.1 | Profile = UloRef 12.1 | Distance = String ")" +
                         text(test.count - 1) + LR"(" | Operation = Int 1 |; 40)"));
    // The last parameter comes to 3 cm, so the 2 × 2 square gives a volume of 12.
    ExpectVolumes(part, {12});
    // Changes a value near the start, on which the whole run depends. In the second form p2
    // becomes 1 / 2 + 3 / 2 = 2 cm, as p0 stays at 3 cm.
    ASSERT_OK(Edit(part, L"p1", L"1 cm"));
    // The last parameter leads back to p1, so this would close a loop through the whole run and
    // has to be refused with this code.
    EXPECT_EQ(part->ProcessChangeRequest(new RQxEditParameterRequest(L"p1", text(test.count - 1))).Code(), 0xE04BF2D2);
  }
}

TEST(FeatureFrame, TellsOtherLayersWhichMayRefuse) {
  Part part;
  const std::wstring block = LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 2 2 2 | )";
  // The blocks are 2 wide and 1 apart, so they overlap and can be combined.
  ASSERT_OK(Replay(part, {block + L"Position = Point3 0,0,0 |; 10", block + L"Position = Point3 1,0,0 |; 11"}));
  const UloRef<QNxPart> model = part->GetPart();
  CombineData data(model);
  data.SetBlankBody(model->GetBodies()[0]);
  data.SetToolBodies({model->GetBodies()[1]});
  // Constructed after the blocks are made, so that the events counted below come from the combine
  // alone.
  Events events;
  // Held in a SmartPtr because the feature it made is asked for after the request has been
  // processed.
  SmartPtr<RQxCombineCreateRequest> create = new RQxCombineCreateRequest(&data);
  ASSERT_OK(part->ProcessChangeRequest(create));
  ASSERT_EQ(events.heard.size(), 2u);
  EXPECT_EQ(events.heard[0].phase, FeatureEventUtil::E_Before);
  EXPECT_EQ(events.heard[0].kind, FeatureEventUtil::E_Create);
  EXPECT_EQ(events.heard[0].fragment, model->GetFragment());
  EXPECT_EQ(events.heard[0].objectType, 0x501C300u);
  EXPECT_EQ(events.heard[1].phase, FeatureEventUtil::E_After);
  EXPECT_EQ(events.heard[1].node, create->GetFeature());

  // Cleared so that the count below covers the edit alone.
  events.heard.clear();
  events.refuses = true;
  data.SetOperation(CombineData::E_Cut);
  ExpectUndone(part, [&](KVxPartDoc* document) {
    const HWxResult refused = document->ProcessChangeRequest(new RQxCombineEditRequest(&data, create->GetFeature()));
    EXPECT_EQ(refused.Code(), Events::kRefusal);
    return refused;
  });
  // A single event means that the refusal ended the edit: an accepted request, like the creation
  // above, is heard twice.
  ASSERT_EQ(events.heard.size(), 1u);
  EXPECT_EQ(events.heard[0].kind, FeatureEventUtil::E_Edit);
  EXPECT_EQ(events.heard[0].node, create->GetFeature());
}

/*
 * Joins, cuts and intersects blocks that cross at the origin and checks the volumes, which follow
 * from the overlaps. The fixture makes the blocks; Inputs describes a combination, Create runs it
 * and remembers the feature, and Edit changes that feature, so it needs a Create before it. Volume
 * and IsShown then tell what became of blank and tools. Further tests cover undo, replay, storage
 * and refusals, and at the end stand random steps that combine whatever bodies a part happens to
 * have.
 */
#include "Request/CombineRequest.h"

#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/body/Measure.h"

namespace {
using Bodies = std::vector<UloRef<QNxBody>>;
// Plain numbers, so that a test can also pass one that is no operation.
constexpr int kCut = CombineData::E_Cut, kJoin = CombineData::E_Join, kIntersect = CombineData::E_Intersect;

// Three blocks about the origin: a cube with an edge of 2, a bar through it along x and one along y.
struct Combine : testing::Test {
  Combine() {
    blank = Block(2, 2, 2);
    barX = Block(4, 1, 1);
    barY = Block(1, 4, 1);
  }

  UloRef<QNxBody> Block(double x, double y, double z) {
    EXPECT_TRUE(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), x, y, z)).IsOk());
    return part->GetPart()->GetBodies().back();
  }
  // The blank is always the cube, and tools are used up unless keep is set.
  CombineData Inputs(Bodies tools, int operation, bool keep = false) const {
    CombineData data(part->GetPart());
    data.SetBlankBody(blank);
    data.SetToolBodies(tools);
    data.SetOperation(operation);
    data.SetKeepToolBodies(keep);
    return data;
  }
  HWxResult Create(CombineData data) {
    // The request is held here because its feature can be read only after it has run.
    SmartPtr<RQxCombineCreateRequest> request = new RQxCombineCreateRequest(&data);
    HWxResult result = part->ProcessChangeRequest(request);
    feature = request->GetFeature();
    return result;
  }
  // The data comes by value, so setting the feature leaves the caller's copy alone.
  HWxResult Edit(CombineData data) {
    data.SetFeature(feature);
    return part->ProcessChangeRequest(new RQxCombineEditRequest(&data, feature));
  }
  // A body without a shape counts as 0, which is how a used-up tool is recognised. A failed
  // measurement gives 0 as well.
  static double Volume(const UloRef<QNxBody>& body) {
    zox::Measures measures;
    const zox::TopologyPtr shape = body->GetModelerBody().Topology();
    return shape && zox::Measure(*shape, measures).IsOk() ? measures.volume : 0;
  }
  static bool IsShown(const UloRef<QNxBody>& body) {
    return TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body)->IsVisible();
  }

  Part part;
  UloRef<QNxBody> blank, barX, barY;
  UloRef<QNxFeature> feature;
};
}  // namespace

TEST_F(Combine, MakesOneBodyOfSeveral) {
  // The cube holds 8 and each bar 4, of which 2 lie inside the cube. With one bar a cut leaves 8 -
  // 2 = 6 and a join gives 8 + 4 - 2 = 10. Both bars share a middle of 1, so they take 2 + 2 - 1 =
  // 3 off the cube and leave 5, while a join adds 2 for each and gives 12.
  const struct {
    Bodies tools;
    int operation;
    bool keep;
    double volume;
  } cases[] = {
      {{barX}, kCut, false, 6},       {{barX}, kJoin, false, 10},      {{barX}, kIntersect, false, 2},
      {{barX, barY}, kCut, false, 5}, {{barX, barY}, kJoin, true, 12}, {{}, kJoin, false, 8},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.volume);
    ASSERT_TRUE(Create(Inputs(test.tools, test.operation, test.keep)).IsOk());
    EXPECT_NEAR(Volume(blank), test.volume, 1e-9);
    for (const UloRef<QNxBody>& tool : test.tools) {
      EXPECT_NEAR(Volume(tool), test.keep ? 4 : 0, 1e-9);
      EXPECT_EQ(IsShown(tool), !test.keep);  // what is kept is hidden
    }
    // Each case starts from the same three blocks, so the undo has to give back the tools as well
    // as the blank.
    ASSERT_TRUE(part->Undo());
    EXPECT_NEAR(Volume(blank), 8, 1e-9);
    EXPECT_NEAR(Volume(barX), 4, 1e-9);
  }
}

TEST_F(Combine, IsUndoneReplayedAndStored) {
  auto create = [&](KVxPartDoc*) { return Create(Inputs({barX, barY}, kCut, true)); };
  ExpectUndone(part, create);
  // The edit below needs a feature that is really there, so the combination is made once more
  // after the check.
  ASSERT_TRUE(create(part).IsOk());
  ExpectUndone(part, [&](KVxPartDoc*) { return Edit(Inputs({barX}, kJoin)); });
  ExpectStored(part);
}

TEST(CombineTranscript, GivesTheSamePart) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) {
    const UloRef<QNxPart> model = document->GetPart();
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 2, 2, 2)));
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 4, 1, 1)));
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 1, 4, 1)));
    CombineData data(model);
    // The bodies stand in the order in which they were made: the cube, the bar along x, the bar
    // along y.
    data.SetBlankBody(model->GetBodies()[0]);
    data.SetToolBodies({model->GetBodies()[1]});
    data.SetOperation(kCut);
    data.SetKeepToolBodies(true);
    SmartPtr<RQxCombineCreateRequest> create = new RQxCombineCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    data.SetToolBodies({model->GetBodies()[2]});  // is hidden now, in place of the other
    data.SetOperation(kJoin);
    return document->ProcessChangeRequest(new RQxCombineEditRequest(&data, create->GetFeature()));
  });
}

TEST_F(Combine, AnEditShowsAndHidesTheToolsThatComeAndGo) {
  const UloRef<QNxBody> other = Block(1, 1, 4);
  ASSERT_TRUE(Create(Inputs({barX, barY}, kCut, true)).IsOk());
  // One tool goes, one stays and one comes. The bar along x is free again and must be shown, while
  // the new one is hidden like the one that stays.
  ASSERT_TRUE(Edit(Inputs({barY, other}, kCut, true)).IsOk());
  EXPECT_TRUE(IsShown(barX));
  EXPECT_FALSE(IsShown(barY));
  EXPECT_FALSE(IsShown(other));
  EXPECT_NEAR(Volume(blank), 5, 1e-9);
  EXPECT_NEAR(Volume(barX), 4, 1e-9);

  CombineData read(part->GetPart());
  ASSERT_TRUE(part->ProcessNoTxnRequest(new RQxCombineReadDataRequest(&read, feature)).IsOk());
  EXPECT_EQ(read.GetFeature(), feature);
  EXPECT_EQ(read.GetFeatureName(), L"Combine1");
  EXPECT_EQ(read.GetBlankBody(), blank);
  EXPECT_EQ(read.GetToolBodies(), (Bodies{barY, other}));
  EXPECT_EQ(read.GetOperation(), kCut);
  EXPECT_TRUE(read.KeepToolBodies());
}

TEST_F(Combine, RefusesWhatItCannotDo) {
  EXPECT_TRUE(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 1, 1, {9, 0, 0})).IsOk());
  const UloRef<QNxBody> apart = part->GetPart()->GetBodies().back();
  // Taken after the last block is made, so any difference found later comes from a refused
  // request.
  const StoredForm before(*part->GetUloDb());
  auto fails = [&](HWxResult result, uint32_t code) {
    EXPECT_EQ(result.Code(), code);
    EXPECT_STREQ(result.Source(), "Request/CombineRequest");
    EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
  };
  fails(part->ProcessChangeRequest(new RQxCombineCreateRequest), 0xE04B63EB);
  fails(Create(CombineData(UloRef<QNxPart>())), 0xE04B63EE);
  fails(Create(Inputs({Bodies{blank}}, kCut)), 0xE04B63EB);  // nothing would be left
  fails(Create(Inputs({apart}, kCut)), 0xE04B63EB);          // nothing would change
  // Only the code is compared here, not the source or the stored form.
  EXPECT_EQ(Create(Inputs({barX}, 0x10000 + kCut)).Code(), 0xE04B5828) << "is no operation";
  fails(part->ProcessNoTxnRequest(new RQxCombineReadDataRequest(nullptr, nullptr)), 0xE04B63EC);
  CombineData data(part->GetPart());
  fails(part->ProcessNoTxnRequest(new RQxCombineReadDataRequest(&data, nullptr)), 0xE04B63EC);
}

namespace {
struct RandomCombine : RandomSteps {
  using RandomSteps::RandomSteps;

  void Combine() {
    CombineData data(part_->GetPart());
    Choose(data);
    data.SetKeepToolBodies(Below(2));
    Do(new RQxCombineCreateRequest(&data));
  }

  void EditCombine() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxCombine::g_guid);
    CombineData data(part_->GetPart());
    // Reading first keeps what Choose does not set, such as whether the tools are kept. Without a
    // feature the edit is still sent, so its refusal is tried, too.
    if (feature) (void)part_->ProcessQueryRequest(new RQxCombineReadDataRequest(&data, feature));
    data.SetFeature(feature);
    Choose(data);
    Do(new RQxCombineEditRequest(&data, feature));
  }

 private:
  // Blank and tool are drawn separately and may be the same body, which the request has to cope
  // with.
  void Choose(CombineData& data) {
    data.SetBlankBody(AnyBody());
    data.SetToolBodies({AnyBody()});
    data.SetOperation(CombineData::E_Cut + Below(3));
  }
};
const RandomStep kRandom[] = {{"combine", 3, &RandomCombine::Combine},
                              {"edit combine", 2, &RandomCombine::EditCombine}};
}  // namespace

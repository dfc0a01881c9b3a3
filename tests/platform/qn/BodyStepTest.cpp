/*
 * Runs combine features on cuboids and compares volumes, health and links after an update. The
 * fixture builds the states a feature needs, Update() computes the features in their order, and a
 * feature writes its result back into the blank, so later features on that body see it. The tests
 * edit, suppress, move, roll back or delete a step and check that the volumes of the bodies after
 * it change accordingly. The last test runs such edits through undo and redo.
 */
#include "Parts.h"
#include "qn/body/QNxBrepId.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/node/QNxEvents.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/Measure.h"

namespace {
using Bodies = std::vector<UloRef<QNxBody>>;
enum { kCut = 2, kJoin = 3, kIntersect = 4 };

struct BodySteps : testing::Test, TestPart {
  // A feature does not take a body directly but through a matched body, which the id ties to the
  // body and to the feature that uses it.
  UloRef<QNxMatchedBody> Match(const UloRef<QNxBody>& body, const UloRef<QNxFeature>& feature) {
    const auto matched = QNx::Make<QNxMatchedBody>(fragment);
    QNx::Make<QNxKVBodyId>(fragment, body, matched, feature);
    matched->SetBody(body);
    return matched;
  }
  // The set holds the bodies themselves, while the collector adds one matched body for each of
  // them. An empty list gives a set without matches, which the last test uses to provoke a
  // failure.
  UloRef<QNxBodyStateSet> Match(const Bodies& bodies, const UloRef<QNxFeature>& feature) {
    const auto set = QNx::Make<QNxBodyStateSet>(fragment);
    set->SetBodies(bodies);
    const auto collector = QNx::Make<QNxStateCollector>(fragment, set);
    for (const UloRef<QNxBody>& body : bodies) collector->Add(Match(body, feature));
    return set;
  }
  // The slots are fixed: 0 blank, 1 tools, 2 operation, 3 whether the tools are kept. Tests fetch
  // and replace states by these indices, so they must change together.
  UloRef<QNxFeature> Combine(const UloRef<QNxBody>& blank, const Bodies& tools, int operation, bool keepTools = false) {
    const auto feature = NewFeature(QNxCombine::g_guid);
    feature->SetState(0, Match(blank, feature));
    feature->SetState(1, Match(tools, feature));
    feature->SetState(2, QNx::Make<QNxOperationEnum>(fragment, operation));
    feature->SetState(3, QNx::Make<QNxBool>(fragment, keepTools));
    return feature;
  }
  // Cuboids of length 1 have volume 1 and overlap by 1 minus the distance of their x values: those
  // at 0 and 0.75 share 0.25.
  UloRef<QNxBody> CuboidBody(double x, double length = 1) {
    const auto body = NewBody();
    Cuboid(body, x, length);
    return body;
  }
  // Rounds to three decimals so that tests can compare with plain numbers: 0.49996 becomes 0.5. A
  // body without a shape, such as a tool that was used up, is expected to give 0.
  static double Volume(const UloRef<QNxBody>& body) {
    zox::Measures measures;
    const zox::TopologyPtr shape = body->GetModelerBody().Topology();
    if (shape) {
      EXPECT_TRUE(zox::Measure(*shape, measures).IsOk());
    }
    return std::round(measures.volume * 1000) / 1000;
  }
};
}  // namespace

TEST_F(BodySteps, CombineMakesOneBodyOfSeveral) {
  const struct {
    int operation;
    bool keep;
    double volume;
  } cases[] = {{kCut, false, 0.5}, {kCut, true, 0.5}, {kJoin, false, 2}, {kIntersect, true, 0.25}};
  for (const auto& test : cases) {
    const auto blank = CuboidBody(0), tool = CuboidBody(0.75), other = CuboidBody(-0.75);
    // The two tools lie at opposite ends of the blank and do not overlap each other, so an
    // intersection gets only one of them.
    const Bodies tools = test.operation == kIntersect ? Bodies{tool} : Bodies{tool, other};
    const auto feature = Combine(blank, tools, test.operation, test.keep);
    ASSERT_TRUE(Update().IsOk()) << test.operation;
    // Each tool overlaps the blank by 0.25. Cutting with both leaves 1 - 0.25 - 0.25 = 0.5,
    // joining both gives 1 + 0.75 + 0.75 = 2.5, and intersecting with one leaves 0.25.
    EXPECT_EQ(Volume(blank), test.operation == kJoin ? 2.5 : test.volume) << test.operation;
    EXPECT_EQ(Volume(tool), test.keep ? 1 : 0);
    EXPECT_EQ(feature->GetOutputBodies(), Bodies{blank});
    EXPECT_EQ(feature->GetConsumedBodies(), test.keep ? Bodies{} : tools);
    // The feature becomes the last input of the blank, which is how the graph knows that the body
    // now depends on it.
    EXPECT_EQ(blank->Inputs().back(), UloRef<QNxNode>(feature));
    EXPECT_TRUE(feature->IsHealthy());
  }
}

TEST_F(BodySteps, AFailureLeavesTheBodiesAndLaterFeaturesGoOn) {
  const auto blank = CuboidBody(0), apart = CuboidBody(5), tool = CuboidBody(0.5);
  const auto good = Combine(blank, {tool}, kCut, true), bad = Combine(blank, {apart}, kIntersect);
  // This one cuts a body with itself, a second way to fail beside the intersection of two bodies
  // that lie apart.
  const auto last = Combine(blank, {tool}, kJoin, true), nothing = Combine(tool, {tool}, kCut);
  EXPECT_FALSE(Update().IsOk());
  EXPECT_TRUE(bad->IsComatose());
  EXPECT_TRUE(nothing->IsComatose());
  EXPECT_TRUE(good->IsHealthy());
  EXPECT_TRUE(last->IsHealthy());
  // The failed intersection is passed over: the cut leaves 0.5, and the join then adds the whole
  // tool, 0.5 + 1 = 1.5.
  EXPECT_EQ(Volume(blank), 1.5);
  EXPECT_EQ(Volume(apart), 1) << "not used up";
  EXPECT_EQ(hospital->GetPatients().size(), 2u);
  EXPECT_FALSE(hospital->GetTooltip(bad).empty());

  // It recovers when the body that it works on changes before it.
  const auto bridge = NewFeature(QNxBase::g_guid);
  // The bridge was created last, so it has to be moved above the failed feature to have an effect
  // on its input.
  ASSERT_TRUE(QNxBrowserUtil::DoReorderSurgery(part, bridge, bridge, bad, QNxBrowserUtil::eBefore).IsOk());
  ZOxBODY shape;
  ASSERT_TRUE(zox::make_cuboid(20, 1, 1, shape).IsOk());
  bridge->SetState(0, QNx::Make<QNxBody>(fragment, shape, OWx::eSolid, true, false, false));
  bridge->SetState(1, blank);
  // The cut of the tool with itself is still a patient, but none of its inputs changed, so this
  // update does not report it again.
  EXPECT_TRUE(Update().IsOk()) << "the other one was not computed again";
  EXPECT_TRUE(bad->IsHealthy());
  EXPECT_EQ(hospital->GetPatients().size(), 1u);
  EXPECT_EQ(Volume(apart), 0);
  // The blank now reaches the body at 5, so the intersection leaves that body's volume of 1 and
  // uses it up. The join then adds the tool that lies apart from it: 1 + 1 = 2.
  EXPECT_EQ(Volume(blank), 2);
}

TEST_F(BodySteps, ChangesReachTheLaterFeaturesOnTheBody) {
  const auto blank = CuboidBody(0), tool = CuboidBody(0.5), apart = CuboidBody(9);
  const auto cut = Combine(blank, {tool}, kCut, true);
  // Uses the blank of the cut as its tool, so a change of the cut must travel through that body to
  // reach this feature.
  const auto joined = Combine(apart, {blank}, kJoin, true);
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Volume(apart), 1.5);

  const auto operation = cut->State<QNxOperationEnum>(2);
  operation->EditValue(kIntersect);
  QNxComputeContext context;
  ASSERT_TRUE(part->UpdateComponent(false, &context).IsOk());
  const QNxNodes& computed = context.ComputedNodes();
  // Only the edited state and the two features behind it are computed, in that order. The tools
  // and the other states stay as they were.
  EXPECT_EQ(computed, (QNxNodes{operation, cut, joined}));

  cut->SetDirectlySuppressed();
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Volume(blank), 1);
  // Without the cut the blank is whole again, so the join gives 1 + 1 = 2 instead of 1 + 0.5.
  // Deleting the cut below must have the same effect.
  EXPECT_EQ(Volume(apart), 2);
  cut->SetUnsuppressed();
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Volume(apart), 1.5);
  QNxFeatureUtil::DeleteNodes({cut}, true);
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Volume(apart), 2);
}

TEST_F(BodySteps, RollBackShowsTheBodiesAtAStep) {
  const auto blank = CuboidBody(0), tool = CuboidBody(0.5);
  const auto cut = Combine(blank, {tool}, kCut), last = Combine(blank, {CuboidBody(3)}, kJoin);
  ASSERT_TRUE(Update().IsOk());
  const ZOxBODY body = blank->GetModelerBody();
  EXPECT_EQ(Volume(blank), 1.5);

  // With true the part stands just before the cut, with both bodies whole. With false it stands
  // just after it, with the blank at 0.5 and the tool used up.
  ASSERT_TRUE(part->Rollback(cut, true).IsOk());
  EXPECT_EQ(Volume(blank), 1);
  EXPECT_EQ(Volume(tool), 1);
  EXPECT_EQ(blank->GetModelerBody(), body) << "handles stay the same";
  EXPECT_EQ(body.Topology()->Faces().size(), 6u);
  ASSERT_TRUE(part->Rollback(cut, false).IsOk());
  EXPECT_EQ(Volume(blank), 0.5);
  EXPECT_EQ(Volume(tool), 0);
  // A plain rollback does not last: the next update runs to the end again. A roll point, set
  // further down, holds until it is cleared.
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Volume(blank), 1.5);

  part->SetRollPoint(cut);
  cut->State<QNxOperationEnum>(2)->EditValue(kIntersect);
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Volume(blank), 0.5) << "updates stop after the cut";
  // The later join has not been computed with the new input, so it must stay marked for the update
  // that follows once the roll point is gone.
  EXPECT_TRUE(last->IsEdited());
  part->SetRollPoint(nullptr);
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Volume(blank), 1.5);
}

TEST_F(BodySteps, ReplacedStatesGoWithTheNextUpdate) {
  const auto blank = CuboidBody(0), tool = CuboidBody(0.5), other = CuboidBody(0.75);
  const auto cut = Combine(blank, {tool}, kCut, true);
  ASSERT_TRUE(Update().IsOk());
  // Taken before the replacement. The new states consist of as many nodes as the old ones, so the
  // count only matches at the end if the ids and collectors of the old states are deleted too.
  const size_t count = fragment->NodesById().size();
  const UloRef<QNxNode> oldBlank = cut->State<QNxMatchedBody>(0), oldTools = cut->State<QNxBodyStateSet>(1);
  const UloRef<QNxNode> operation = cut->State<QNxOperationEnum>(2);

  // The operation is disconnected as well but never replaced. It must survive, because it is still
  // state 2 of the cut when the update clears up.
  EXPECT_TRUE(QNxFeatureUtil::DisconnectNodes(QNxNodes{oldBlank, operation}, {cut}));
  cut->SetState(0, Match(blank, cut));
  cut->SetState(1, Match(Bodies{other}, cut));
  EXPECT_TRUE(QNxFeatureUtil::DisconnectNodes(QNxNodes{oldBlank, oldTools}, {cut}));
  // Disconnecting does not delete yet; that waits for the update.
  EXPECT_TRUE(oldTools);
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Volume(blank), 0.75);
  EXPECT_FALSE(oldBlank);
  EXPECT_FALSE(oldTools);
  EXPECT_TRUE(operation) << "it still stands at its place";
  EXPECT_EQ(fragment->NodesById().size(), count) << "with all that belonged to them";
  EXPECT_TRUE(tool) << "bodies have a life of their own";
}

TEST_F(BodySteps, EntityIdsFindTheirEntity) {
  const auto blank = CuboidBody(0), tool = CuboidBody(0.5);
  const auto base = blank->GetChangers().empty() ? nullptr : blank->GetChangers().front();
  const auto cut = Combine(blank, {tool}, kCut, true);
  ASSERT_TRUE(Update().IsOk());
  const ZOxBODY body = blank->GetModelerBody();
  const auto faces = zox::TopologyPtr(body.Topology())->Faces();
  size_t fromTool = 0;
  for (uint32_t i = 0; i < faces.size(); ++i) {
    const auto matched = QNx::Make<QNxMatchedFace>(fragment);
    const auto id = QNx::Make<QNxFaceId>(fragment, blank, ZOxFACE(body, i), matched, 0u, nullptr, 1);
    EXPECT_EQ(id->GetEntity(), ZOxFACE(body, i));
    // Each face must lead back to exactly one feature. The cut blank has six faces, of which only
    // the one where the tool cut in comes from the cut.
    ASSERT_EQ(id->Inputs().size(), 1u);
    fromTool += id->Inputs().front() == UloRef<QNxNode>(cut);
  }
  EXPECT_EQ(fromTool, 1u) << "one face of the tool is left in the blank";
  static_cast<void>(base);
}

// A request that is undone leaves the stored form as it was, whatever it did.
TEST_F(BodySteps, EverythingIsUndoneAndStored) {
  const auto blank = CuboidBody(0), tool = CuboidBody(0.5), apart = CuboidBody(4);
  const auto cut = Combine(blank, {tool}, kCut, true), join = Combine(blank, {apart}, kJoin);
  ASSERT_TRUE(Update().IsOk());
  const UloRef<QNxNode> stop = part->GetStopNode();
  // Each edit runs in a transaction of its own and must leave things so that undo gives back the
  // state before it. The first strings only name the failing case.
  const std::vector<std::pair<const char*, std::function<void()>>> edits{
      {"new", [&] { Combine(apart, {CuboidBody(4.5)}, kJoin); }},
      {"edit", [&] { cut->State<QNxOperationEnum>(2)->EditValue(kJoin); }},
      {"suppress", [&] { cut->SetDirectlySuppressed(); }},
      {"delete",
       [&] {
         QNxFeatureUtil::DeleteNodes({cut, tool}, true);
       }},
      {"stop node",
       [&] { EXPECT_TRUE(QNxBrowserUtil::DoReorderSurgery(part, stop, stop, cut, QNxBrowserUtil::eBefore).IsOk()); }},
      {"order",
       [&] { EXPECT_TRUE(QNxBrowserUtil::DoReorderSurgery(part, join, join, cut, QNxBrowserUtil::eBefore).IsOk()); }},
      {"roll back", [&] { EXPECT_TRUE(part->Rollback(cut, true).IsOk()); }},
      {"failure", [&] { Combine(blank, {}, kCut); }}};
  const auto before = Stored();
  for (const auto& [name, edit] : edits) {
    UloTransaction transaction(std::wstring(name, name + strlen(name)));
    edit();
    // An edit that changed nothing would make the comparison after the undo meaningless.
    EXPECT_NE(Stored(), before) << name;
    // The result is dropped because the case without tools is meant to fail, and that has to be
    // undone like the others.
    static_cast<void>(Update());
    const auto after = Stored();
    transaction.Commit();
    ASSERT_TRUE(UloTransaction::Undo(&database)) << name;
    EXPECT_EQ(Stored(), before) << name;
    if (strcmp(name, "roll back") == 0) continue;
    ASSERT_TRUE(UloTransaction::Redo(&database)) << name;
    EXPECT_EQ(Stored(), after) << name;
    // Takes the redone edit back, so that the next one starts from the same state.
    UloTransaction::Undo(&database);
  }
}

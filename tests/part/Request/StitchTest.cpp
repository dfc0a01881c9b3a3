/*
 * Joins sheet bodies into one body and checks its kind, volume and gaps through creation, edit,
 * undo, replay and deletion. MakePyramid supplies six polygon sheets, and Stitch hands a KnitData
 * to the create request. The KnitData afterwards gives the feature that was made, and following an
 * edit the pairs of open edges with their gaps. To change a stitch, a KnitData that is reused or
 * filled by a read request goes into an edit request together with that feature. RandomStitch
 * sends the same requests with inputs drawn at random.
 */
#include "Request/Stitch/KnitRequest.h"

#include "Request/Delete/DeleteRequest.h"
#include "Request/MoveBodies/TransformRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/entities/Entities.h"

namespace {
using Bodies = std::vector<UloRef<QNxBody>>;

// The faces of a truncated pyramid of 6 x 6, 4 x 4 and height 3, whose volume is 76. Its top is lifted.
HWxResult MakePyramid(KVxPartDoc* document, double lift, Bodies& faces) {
  // The bottom comes first, then the top, then the four sides; tests below rely on faces[0] being
  // the bottom and faces[1] the top. The sides end at z = 3 whatever the lift is, so a lift of 0.1
  // leaves a gap of 0.1 along the four top edges.
  const std::vector<std::vector<WrgPoint3d>> corners = {
      {{0, 0, 0}, {6, 0, 0}, {6, 6, 0}, {0, 6, 0}},
      {{1, 1, 3 + lift}, {5, 1, 3 + lift}, {5, 5, 3 + lift}, {1, 5, 3 + lift}},
      {{0, 0, 0}, {6, 0, 0}, {5, 1, 3}, {1, 1, 3}},
      {{6, 0, 0}, {6, 6, 0}, {5, 5, 3}, {5, 1, 3}},
      {{6, 6, 0}, {0, 6, 0}, {1, 5, 3}, {5, 5, 3}},
      {{0, 6, 0}, {0, 0, 0}, {1, 1, 3}, {1, 5, 3}}};
  for (const std::vector<WrgPoint3d>& face : corners) {
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(document->GetPart(), face)));
    faces.push_back(document->GetPart()->GetBodies().back());
  }
  return {};
}

HWxResult Stitch(KVxPartDoc* document, KnitData& data) {
  return document->ProcessChangeRequest(new RQxCreateKnitRequest(&data));
}
}  // namespace

TEST(Stitch, MakesASolidOrTellsWhereItIsOpen) {
  const struct {
    const char* name;
    double lift, tolerance;
    bool staysSurface;
    double volume;
    size_t gaps;
  } cases[] = {
      {"flush", 0, 0.0254, false, 76, 0},           {"with a gap", 0.02, 0.0254, false, 76, 0},
      {"too wide a gap", 0.1, 0.0254, false, 0, 4}, {"with a wide tolerance", 0.1, 0.2, false, 76, 0},
      {"to stay a surface", 0, 0.0254, true, 0, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    Bodies faces;
    ASSERT_OK(MakePyramid(part, test.lift, faces));
    KnitData data(part->GetPart());
    data.SetInputBodies(faces);
    data.SetTolerance(test.tolerance);
    data.SetMaintainAsSurf(test.staysSurface);
    ASSERT_OK(Stitch(part, data));

    const UloRef<QNxBody> result = data.GetFeature()->GetOutputBody();
    EXPECT_EQ(result->GetType(), test.volume > 0 ? OWx::eSolid : OWx::eSurface);
    EXPECT_EQ(result == part->GetPart()->GetStoredSolidBody(), test.volume > 0);
    if (test.volume > 0) {
      // How a gap is closed isn't fixed here, so the margin grows with the lift: 0.72 for 0.02,
      // 3.6 for 0.1.
      EXPECT_NEAR(MeasuresOf(result).volume, test.volume, 36 * test.lift + 1e-6);
    }
    for (const UloRef<QNxBody>& face : faces) EXPECT_TRUE(face->IsConsumed());
    // An edit with unchanged data has to succeed too, and the gaps below are read after it.
    ASSERT_OK(part->ProcessChangeRequest(new RQxKnitEditDataRequest(&data, data.GetFeature()))) << "a second time";
    ASSERT_EQ(data.GetCountOfUnstitchedEdges(), test.gaps);
    for (int i = 0; i < static_cast<int>(test.gaps); ++i) {
      EXPECT_NEAR(data.GetGap(i), test.lift, 1e-6);
      ZOxEDGE first, second;
      data.GetEdgePair(i, first, second);
      EXPECT_TRUE(first && second);
      EXPECT_EQ(data.GetGapFromOpenEdge(second), data.GetGap(i));
    }
    ExpectStored(part);
  }
}

// The block spans z from -2 to 0, so its top coincides with the bottom of the pyramid and both
// join into 148. The block's body takes the result although it is the last input.
TEST(Stitch, ASingleSolidTakesTheSurfacesIn) {
  Part part;
  Bodies bodies;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 6, 6, 2, {3, 3, -1})));
  const UloRef<QNxBody> block = part->GetPart()->GetBodies().back();
  ASSERT_OK(MakePyramid(part, 0, bodies));
  bodies.push_back(block);
  KnitData data(part->GetPart());
  data.SetInputBodies(bodies);
  ASSERT_OK(Stitch(part, data));
  EXPECT_EQ(data.GetFeature()->GetOutputBody(), block);
  EXPECT_NEAR(MeasuresOf(block).volume, 76 + 72, 1e-6);

  // A second KnitData shows what the feature itself keeps, including the order of the inputs.
  KnitData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxKnitReadDataRequest(&read, data.GetFeature())));
  EXPECT_EQ(read.GetInputBodies(), bodies);

  ASSERT_TRUE(part->Undo());
  bodies.erase(bodies.begin());  // open at its bottom
  data.SetInputBodies(bodies);
  EXPECT_EQ(Stitch(part, data).Code(), 0xE04B63B1);
}

// The stored solid is another one.
TEST(Stitch, MakesASolidOfItsOwn) {
  Part part;
  Bodies faces;
  // This block spans z from -10 to -8, clear of the pyramid, and is there before the stitch.
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 6, 6, 2, {3, 3, -9})));
  ASSERT_OK(MakePyramid(part, 0, faces));
  TransformData lift(part->GetPart());
  // The top is moved before it is stitched, so that the parameter gap can pull it off the sides
  // later.
  lift.SetBodies({faces[1]});
  TransformMove* move = lift.InsertMove(0, TransformMove::kFreeDrag);
  for (const auto set : {&TransformMove::SetDeltaX, &TransformMove::SetDeltaY}) (move->*set)(L"0 mm");
  move->SetDeltaZ(L"gap = 0 mm");
  ASSERT_OK(part->ProcessChangeRequest(new RQxCreateTransformRequest(&lift)));
  KnitData data(part->GetPart());
  data.SetInputBodies(faces);
  ASSERT_OK(Stitch(part, data));
  const UloRef<QNxBody> result = data.GetFeature()->GetOutputBody();
  EXPECT_EQ(result->GetType(), OWx::eSolid);
  EXPECT_NE(result, part->GetPart()->GetStoredSolidBody());
  ExpectVolumes(part, {72, 76});

  // It can't become a surface by itself.
  EXPECT_FALSE(Edit(part, L"gap", L"5 mm").IsOk());
  // The 5 mm were 0.5 in the centimetres of the part, far above the default tolerance of 0.0254.
  // Closing the gap again has to heal the stitch.
  EXPECT_OK(Edit(part, L"gap", L"0 mm"));
  ExpectVolumes(part, {72, 76});
}

TEST(Stitch, IsEditedUndoneAndReplayed) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) {
    Bodies faces;
    HWX_TRY(MakePyramid(document, 0, faces));
    KnitData data(document->GetPart());
    // Without the last side the pyramid is open and can only be a surface. The edit below adds
    // that side and closes it.
    data.SetInputBodies({faces.begin(), faces.end() - 1});
    HWX_TRY(Stitch(document, data));
    EXPECT_EQ(data.GetFeature()->GetOutputBody()->GetType(), OWx::eSurface);
    KnitData read(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new RQxKnitReadDataRequest(&read, data.GetFeature())));
    read.SetInputBodies(faces);
    EXPECT_TRUE(data.GetFeature()->IsSurfaceFeature());
    HWX_TRY(document->ProcessChangeRequest(new RQxKnitEditDataRequest(&read, data.GetFeature())));
    EXPECT_FALSE(data.GetFeature()->IsSurfaceFeature()) << "it makes the solid of the part now";
    // A bare {} would give the lambda no return type to deduce.
    return HWxResult();
  });
  ExpectVolumes(part, {76});
}

// A stitch takes the surfaces along when it is deleted.
TEST(Stitch, GivesBackWhatAnEditLeavesOut) {
  Part part;
  Bodies faces;
  ASSERT_OK(MakePyramid(part, 0, faces));
  KnitData data(part->GetPart());
  data.SetInputBodies(faces);
  ASSERT_OK(Stitch(part, data));
  const UloRef<QNxFeature> stitch = data.GetFeature(), bottom = faces.front()->GetChangers().front();
  EXPECT_EQ(QNxBrowserUtil::GetBrowserParent(bottom), stitch);
  data.SetInputBodies({faces.begin() + 1, faces.end()});
  ASSERT_OK(part->ProcessChangeRequest(new RQxKnitEditDataRequest(&data, stitch)));
  EXPECT_NE(QNxBrowserUtil::GetBrowserParent(bottom), stitch);
  EXPECT_EQ(QNxBrowserUtil::GetBrowserParent(faces.back()->GetChangers().front()), stitch);
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({stitch})));
  // The bottom is no longer a child of the stitch and outlives it with its 6 x 6 of area.
  EXPECT_NEAR(MeasuresOf(faces.front()).area, 36, 1e-6);
  ExpectStored(part);
}

// A solid goes into the stored one, a surface into a body of its own.
TEST(Stitch, LeavesNoEmptyBodyWhenItsKindChanges) {
  Part part;
  Bodies faces;
  ASSERT_OK(MakePyramid(part, 0, faces));
  KnitData data(part->GetPart());
  data.SetInputBodies(faces);
  ASSERT_OK(Stitch(part, data));
  const size_t before = part->GetPart()->GetBodies().size();
  // The solid becomes a surface and then a solid again. Each round reads the data anew, so the
  // second starts from what the first one stored.
  for (const bool staysSurface : {true, false}) {
    KnitData read(part->GetPart());
    ASSERT_OK(part->ProcessNoTxnRequest(new RQxKnitReadDataRequest(&read, data.GetFeature())));
    read.SetMaintainAsSurf(staysSurface);
    ExpectUndone(part, [&](KVxPartDoc*) {
      return part->ProcessChangeRequest(new RQxKnitEditDataRequest(&read, data.GetFeature()));
    });
    // The edit is undone at this point, and the next round needs it in place.
    ASSERT_TRUE(part->Redo());
  }
  // A body that was emptied but left behind would raise this count.
  EXPECT_EQ(part->GetPart()->GetBodies().size(), before);
  ExpectStored(part);
}

// The gaps are given unsorted, with two edges for each: edges 0 and 1 belong to 0.3, 2 and 3 to
// 0.1, 4 and 5 to 0.2. Sorted by gap, pair 0 is edges 2 and 3, pair 1 is edges 4 and 5, and pair 2
// is edges 0 and 1.
TEST(KnitData, KeepsPairsInTheOrderOfTheirGaps) {
  const ZOxBODY block = Block(4, 2, 1);
  const std::vector<ZOxEDGE> all = zox::get_all_edges(block), edges{all.begin(), all.begin() + 6};
  KnitData data({});
  EXPECT_EQ(data.GetTolerance(), 0.0254);
  EXPECT_EQ(data.GetEdgeIndex(edges[0]), 0);
  data.SetGaps({0.3, 0.1, 0.2});
  data.StoreUnstitchedEdges(block, edges);
  EXPECT_EQ(data.GetCountOfUnstitchedEdges(), 3u);
  // Pairs 3 and -1 are out of range and give a gap of 0 and two null edges, for which the edge
  // number -1 stands.
  for (const auto& [pair, gap, edge] : {std::tuple(0, 0.1, 2), {1, 0.2, 4}, {2, 0.3, 0}, {3, 0.0, -1}, {-1, 0.0, -1}}) {
    ZOxEDGE first, second;
    data.GetEdgePair(pair, first, second);
    EXPECT_EQ(data.GetGap(pair), gap);
    EXPECT_EQ(first, edge < 0 ? ZOxEDGE() : edges[edge]);
    EXPECT_EQ(second, edge < 0 ? ZOxEDGE() : edges[edge + 1]);
  }
  EXPECT_EQ(data.GetGapFromOpenEdge(edges[5]), 0.2);
  EXPECT_EQ(data.GetGapFromOpenEdge(all.back()), 0.0);
  data.ClearGapData();
  EXPECT_EQ(data.GetCountOfUnstitchedEdges(), 0u);
}

// Their keys came one after the other.
TEST(Stitch, KnowsOldLines) {
  const std::wstring polygon = LR"(RQxBaseCreateRequest | Shape = String "Polygon" | Size = DoubleVect )",
                     stitch = L"Create Knit Data | Knit Knits = UloRefVect 11.3 12.3";
  const std::vector<std::wstring> sheets = {polygon + L"0 0 0 2 0 0 2 2 0 0 2 0 |; 10",
                                            polygon + L"2 0 0 4 0 0 4 2 0 2 2 0 |; 11"};
  Part part;
  ASSERT_OK(Replay(part, {sheets[0], sheets[1], stitch + L" | Knit Stitch To Result Body = Bool false |; 20"}));
  const auto stitchOf = [](KVxPartDoc* document) {
    const std::vector<UloRef<QNxFeature>> features = document->GetPart()->GetAllFeatures();
    return *std::ranges::find(features, QNxKnit::g_guid, &QNxFeature::GetTemplateGUID);
  };
  const UloRef<QNxFeature> feature = stitchOf(part);
  EXPECT_NEAR(MeasuresOf(feature->GetOutputBody()).area, 8, 1e-6);
  KnitData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxKnitReadDataRequest(&read, feature)));
  // The line names no tolerance, so the default is filled in, and its Bool false comes back as a
  // knit that stays a surface.
  EXPECT_EQ(read.GetTolerance(), 0.0254);
  EXPECT_TRUE(read.IsMaintainAsSurf());

  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  // The lines now replay as those of another build, which gives the feature the birthday 43. An
  // edit that changes nothing must keep it, while a new tolerance raises it.
  transcript.SetReplayTranscriptBuildNumber(140111999);
  Part old;
  // This must not be an ASSERT: the build number has to be set back below even when the replay
  // fails.
  EXPECT_OK(Replay(old, {sheets[0], sheets[1], stitch + L" | Knit Stitch To Result Body = Bool false |; 20"}));
  transcript.SetReplayTranscriptBuildNumber(GZxTranscriptMgr::kBuildNumber);
  const UloRef<QNxFeature> first = stitchOf(old);
  EXPECT_EQ(first->GetBirthday(), 43);
  KnitData again(old->GetPart());
  ASSERT_OK(old->ProcessNoTxnRequest(new RQxKnitReadDataRequest(&again, first)));
  ASSERT_OK(old->ProcessChangeRequest(new RQxKnitEditDataRequest(&again, first)));
  EXPECT_EQ(first->GetBirthday(), 43);
  again.SetTolerance(0.1);
  ASSERT_OK(old->ProcessChangeRequest(new RQxKnitEditDataRequest(&again, first)));
  EXPECT_GT(first->GetBirthday(), 43);
}

// The blocks are centred at x = 0 and x = 1 and overlap in 1 x 2 x 2, so the union is 8 + 8 - 4 =
// 12. The repeated body adds nothing.
TEST(Stitch, OfSolidsIsASolid) {
  Part part;
  Bodies blocks;
  for (const double x : {0., 1.}) {
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 2, 2, {x, 0, 0})));
    blocks.push_back(part->GetPart()->GetBodies().back());
  }
  blocks.push_back(blocks.front());  // picked twice
  KnitData data(part->GetPart());
  data.SetInputBodies(blocks);
  ASSERT_OK(Stitch(part, data));
  EXPECT_EQ(data.GetFeature()->GetOutputBody()->GetType(), OWx::eSolid);
  EXPECT_NEAR(MeasuresOf(data.GetFeature()->GetOutputBody()).volume, 12, 1e-6);
}

TEST(Stitch, GivesBackASolidThatAnEditLeavesOut) {
  Part part;
  Bodies faces;
  ASSERT_OK(MakePyramid(part, 0, faces));
  // The block spans z from -1.5 to 0.5, so 2 of its 8 lie inside the pyramid and the stitch gains
  // only 6.
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 2, 2, {3, 3, -0.5})));
  const UloRef<QNxBody> block = part->GetPart()->GetStoredSolidBody();
  Bodies all = faces;
  all.push_back(block);
  KnitData data(part->GetPart());
  data.SetInputBodies(all);
  ASSERT_OK(Stitch(part, data));
  EXPECT_NEAR(MeasuresOf(block).volume, 76 + 6, 1e-6);
  data.SetInputBodies(faces);
  ASSERT_OK(part->ProcessChangeRequest(new RQxKnitEditDataRequest(&data, data.GetFeature())));
  EXPECT_NEAR(MeasuresOf(block).volume, 8, 1e-6);
}

namespace {
struct RandomStitch : RandomSteps {
  using RandomSteps::RandomSteps;

  void Stitch() {
    KnitData data(part_->GetPart());
    Choose(data);
    Do(new RQxCreateKnitRequest(&data));
  }

  void EditStitch() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxKnit::g_guid);
    KnitData data(part_->GetPart());
    // Without a stitch in the part the data stays empty, and the request still goes out with a
    // null feature.
    if (feature) (void)part_->ProcessQueryRequest(new RQxKnitReadDataRequest(&data, feature));
    std::vector<UloRef<QNxBody>> bodies = data.GetInputBodies();
    if (!bodies.empty() && Below(2)) bodies.erase(bodies.begin() + Below(static_cast<int>(bodies.size())));
    data.SetInputBodies(bodies);
    data.SetMaintainAsSurf(Below(3) == 0);
    Do(new RQxKnitEditDataRequest(&data, feature));
  }

 private:
  void Choose(KnitData& data) {
    std::vector<UloRef<QNxBody>> bodies = part_->GetPart()->GetBodies();
    // This leaves the sheets. One time in four another body joins them, which can be a solid or a
    // sheet that is already listed.
    std::erase_if(bodies, [&](const auto& body) { return body->IsNull() || body->GetType() == OWx::eSolid; });
    if (Below(4) == 0) bodies.push_back(AnyBody());
    data.SetInputBodies(bodies);
    data.SetMaintainAsSurf(Below(3) == 0);
  }
};
const RandomStep kRandom[] = {{"stitch", 2, &RandomStitch::Stitch}, {"edit stitch", 1, &RandomStitch::EditStitch}};
}  // namespace

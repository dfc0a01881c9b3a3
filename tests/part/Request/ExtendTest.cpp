/*
 * Checks the requests that extend a sheet over some of its edges, by a distance or up to a face or
 * plane, and that read and edit such an extension. The tests build a sheet and a block, pick edges
 * and faces by points, put the picks into an ExtendData and hand that to a request; the area of
 * the sheet then tells how far it has grown. Coordinates count in centimetres, so 20 mm moves an
 * edge by 2. Bodies must exist before data is built from them, because picks are looked up on the
 * current bodies.
 */
#include "Request/Extend/ExtendRequest.h"

#include <algorithm>

#include "Request/Delete/DeleteRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/NoEvents.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "yl/select/YLxWorkGeometrySelection.h"

namespace {
constexpr auto kExtend = QNxEdgeExtensionEnum::E_Extend, kStretch = QNxEdgeExtensionEnum::E_Stretch;

// A sheet of 10 × 6, and a block that stands on the plane x = 13 and reaches below the sheet.
HWxResult MakeBodies(KVxPartDoc* document) {
  // The block is placed by its centre: 14 ± 1 gives x from 13 to 15, 3 ± 10 gives y from -7 to 13,
  // and 0 ± 2 gives z from -2 to 2. Keep the order and the numbers of the two lines, since later
  // lines name what they made by the number plus one: 11.3 for the body of the sheet, 12.1 and
  // 12.3 for the block.
  return Replay(
      document,
      {L"RQxBaseCreateRequest | Shape = String \"Polygon\" | Size = DoubleVect 0 0 0 10 0 0 10 6 0 0 6 0 |; 10",
       L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 2 20 4 | Position = Point3 14,3,0 |; 11"});
}

UloRef<QNxBody> BlockOf(KVxPartDoc* document) { return document->GetPart()->GetStoredSolidBody(); }
// Takes the first surface body of the part. There has to be one, because the result of the search
// is dereferenced at once.
UloRef<QNxBody> SheetOf(KVxPartDoc* document) {
  const std::vector<UloRef<QNxBody>> bodies = document->GetPart()->GetBodies();
  return *std::ranges::find(bodies, OWx::eSurface, &QNxBody::GetType);
}

// Keeps the picks in the order of the entities, which a test relies on when it removes the last
// edge.
SmartPtr<GZxSelectionSet> Picked(KVxPartDoc* document, const std::vector<ZOxENTITY>& entities) {
  const SmartPtr<GZxSelectionSet> picks = new GZxSelectionSet;
  for (const ZOxENTITY& entity : entities) picks->Add(Picks::Of(document->GetPart(), entity));
  return picks;
}

// Each point is looked up on the sheet as it is now, so a call after the sheet has grown needs
// points on the new edges. An empty list gives an empty set of picks, not a null one.
ExtendData By(KVxPartDoc* document, const CString& distance, const std::vector<WrgPoint3d>& edges) {
  std::vector<ZOxENTITY> picked;
  for (const WrgPoint3d& at : edges) picked.push_back(EdgeAt(SheetOf(document), at));
  return {document->GetPart(), Picked(document, picked), kExtend, distance, document->GetUnitMgr(), QNxUnitMeter()};
}

// The edge is fixed to the one at x = 10, which faces the block 3 cm away. With extends set, the
// surface of the goal counts beyond the bounds of the face.
ExtendData UpTo(KVxPartDoc* document, const SmartPtr<GZxSelection>& goal, bool extends) {
  const SmartPtr<GZxSelectionSet> toSurface = new GZxSelectionSet;
  toSurface->Add(goal);
  const ZOxEDGE edge = EdgeAt(SheetOf(document), {10, 3, 0});
  return {document->GetPart(), Picked(document, {edge}), kExtend, toSurface, extends};
}

// The request gets the address of the data, so the caller's object has to live until the request
// is processed. The feature is handed out only after success; a refusal leaves made as it was.
HWxResult Create(KVxPartDoc* document, ExtendData& data, UloRef<QNxFeature>* made = nullptr) {
  const SmartPtr<RQxExtendCreateRequest> request = new RQxExtendCreateRequest(&data);
  HWX_TRY(document->ProcessChangeRequest(request));
  if (made) *made = request->GetFeature();
  return {};
}

// Reads through a request without a transaction, so reading adds no step that a test would have to
// undo. The scene path to the part's node is passed by address and must outlive the request.
std::unique_ptr<ExtendData> Read(KVxPartDoc* document, const UloRef<QNxFeature>& feature) {
  const UloRef<QNxPart> part = document->GetPart();
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part);
  const TQxScenePath path = TQxScenePath::To(node);
  const SmartPtr<RQxExtendReadRequest> request = new RQxExtendReadRequest(feature, part, node, &path);
  EXPECT_OK(document->ProcessNoTxnRequest(request));
  std::unique_ptr<ExtendData> read = request->TakeExtendData();
  // The first call has handed over ownership, so a second one must come back empty.
  EXPECT_FALSE(request->TakeExtendData());
  return read;
}

double AreaOf(KVxPartDoc* document) { return MeasuresOf(SheetOf(document)).area; }
}  // namespace

// Runs one creation per case from the same untouched sheet of 10 × 6, and compares either the area
// or the code of the refusal.
TEST(Extend, GrowsByADistanceOrUpToSomething) {
  Part part;
  ASSERT_OK(MakeBodies(part));
  const SmartPtr<GZxSelection> side = Picks::Of(part->GetPart(), FaceAt(BlockOf(part), {13, 3, 0}));
  // This is the underside of the block at z = -2. It is parallel to the plane of the sheet, so a
  // sheet growing in its own plane does not meet it.
  const SmartPtr<GZxSelection> below = Picks::Of(part->GetPart(), FaceAt(BlockOf(part), {14, 3, -2}));
  // The plane lies at x = 0, behind the edge at x = 10 that is extended, so growing outwards leads
  // away from it.
  const SmartPtr<GZxSelection> plane = new YLxWorkplaneSelection(part.Origin<QNxPlane>(L"YZ Plane"), TQxScenePath());
  ExtendData shared = By(part, L"20 mm", {{0, 3, 0}});
  // Copies of ExtendData share their selection sets. Clearing them through this temporary copy
  // therefore empties shared too, and the last case expects it to be refused like data without
  // edges.
  ExtendData(shared).ClearSelectionSets();
  // With 2 cm over the edges at x = 0 and y = 0, the sheet becomes (10 + 2) × (6 + 2) = 96. Up to
  // the block it becomes 13 × 6 = 78, whether or not the surface of the face is extended, as the
  // face is already wider than the edge.
  const struct {
    const char* name;
    ExtendData data;
    double area;  // 0: refused
  } cases[] = {
      {"two edges", By(part, L"20 mm", {{0, 3, 0}, {5, 0, 0}}), 12 * 8},
      {"up to a face", UpTo(part, side, false), 13 * 6},
      {"up to its surface", UpTo(part, side, true), 13 * 6},
      {"beside a face", UpTo(part, below, false), 0},
      {"away from a plane", UpTo(part, plane, false), 0},
      {"by nothing", By(part, L"0 mm", {{0, 3, 0}}), 0},
      {"without end", By(part, L"1e300 cm", {{0, 3, 0}}), 0},
      {"by no length", By(part, L"3 deg", {{0, 3, 0}}), 0},
      {"over no edge", By(part, L"20 mm", {}), 0},
      {"as its copy has left it", shared, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    ExtendData data = test.data;
    const RunRequest run = [&](KVxPartDoc*) { return Create(part, data); };
    ExpectUndone(part, run);
    if (test.area == 0) {
      EXPECT_EQ(run(part).Code(), 0xE04B63C7);
      continue;
    }
    ASSERT_OK(run(part));
    EXPECT_NEAR(AreaOf(part), test.area, 1e-6);
    // The picks of all cases were made before the loop, on the sheet of 10 × 6. Undoing brings
    // that sheet back, so the next case finds its edges and the expected areas hold.
    ASSERT_TRUE(part->Undo());
  }
}

TEST(Extend, IsReadEditedReplayedAndStored) {
  Part part;
  ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(MakeBodies(document));
    const NoEvents silence;
    ExtendData data = By(document, L"20 mm", {{10, 3, 0}, {5, 0, 0}});
    UloRef<QNxFeature> feature;
    HWX_TRY(Create(document, data, &feature));
    EXPECT_EQ(feature->State<QNxBody>(QNxExtendState::kBody), SheetOf(document));
    // Kept to compare identity later: the edits are expected to go on using this same parameter
    // instead of making a new one.
    const auto distance = feature->State<QNxReal>(QNxExtendState::kDistance);

    std::unique_ptr<ExtendData> read = Read(document, feature);
    EXPECT_EQ(read->GetEdgeSelectionSet()->Count(), 2u);
    EXPECT_EQ(read->GetStrDistance(), L"20 mm");
    // The longer and upTo data below share this one set, and holding it here keeps it alive when
    // read is replaced.
    const SmartPtr<GZxSelectionSet> edges = read->GetEdgeSelectionSet();
    ExtendData longer(read->GetPart(), edges, kStretch, L"30 mm", read->GetDistanceUnitManager(),
                      read->GetDistanceExpectedUnit());
    HWX_TRY(document->ProcessChangeRequest(new RQxExtendEditRequest(&longer, feature)));
    // The edit replaces the first distance and does not add to it: 3 cm over the edges at x = 10
    // and y = 0 gives 13 × 9, counted from the original 10 × 6.
    EXPECT_NEAR(AreaOf(document), 13 * 9, 1e-6);
    EXPECT_EQ(Read(document, feature)->GetEdgeExtensionType(), kStretch);

    // Only one of the edges faces the block.
    const auto side = Picked(document, {FaceAt(BlockOf(document), {13, 3, 0})});
    ExtendData upTo(read->GetPart(), edges, kExtend, side, true);
    EXPECT_EQ(document->ProcessChangeRequest(new RQxExtendEditRequest(&upTo, feature)).Code(), 0xE04B63C9);
    EXPECT_EQ(document->ProcessChangeRequest(new RQxExtendEditRequest(&upTo, nullptr)).Code(), 0xE04B63C9);
    // Both refusals, for the edge that misses the block and for the missing feature, must leave
    // the sheet as the last good edit made it.
    EXPECT_NEAR(AreaOf(document), 13 * 9, 1e-6);
    // The last edge is the one at y = 0, picked second, which runs along the way to the block.
    // Since upTo holds the same set, it needs no rebuilding before the next request.
    edges->Remove(edges->Last());
    HWX_TRY(document->ProcessChangeRequest(new RQxExtendEditRequest(&upTo, feature)));
    // An extension up to a surface still keeps its distance parameter.
    EXPECT_EQ(feature->State<QNxReal>(QNxExtendState::kDistance), distance);
    read = Read(document, feature);
    EXPECT_EQ(read->GetTerminationType(), QNxTerminationEnum::E_ToSurface);
    EXPECT_TRUE(read->GetExtendTerminationSurface());
    EXPECT_EQ(read->GetToSurfaceSelectionSet()->Count(), 1u);
    return {};
  });
  EXPECT_NEAR(AreaOf(part), 13 * 6, 1e-6);
  ExpectStored(part);
}

// The user has deleted the plane, and the dialog lets him pick another one.
TEST(Extend, GetsAnotherGoal) {
  Part part;
  ASSERT_OK(MakeBodies(part));
  // The two directions span a plane at x = 12, short of the block at x = 13. Going up to it gives
  // 12 × 6 = 72, and the new goal later gives 13 × 6 = 78, so the areas tell which goal was used.
  const SmartPtr<FixedPlaneReq> plane = new FixedPlaneReq(part->GetPart(), {12, 0, 0}, {0, 1, 0}, {0, 0, 1});
  ASSERT_OK(part->ProcessChangeRequest(plane));
  const SmartPtr<GZxSelection> goal =
      new YLxWorkplaneSelection(YLxWorkplaneProxy(part->GetPart(), plane->GetPlane()), TQxScenePath(), {});
  ExtendData data = UpTo(part, goal, true);
  UloRef<QNxFeature> feature;
  ASSERT_OK(Create(part, data, &feature));
  EXPECT_NEAR(AreaOf(part), 72, 1e-6);
  DeleteData deleted({plane->GetPlane()});
  // Without this the extension could go together with its plane, and there would be no feature
  // left to repair.
  deleted.deleteDependents = false;
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(&deleted)));
  EXPECT_FALSE(feature->IsHealthy());

  const std::unique_ptr<ExtendData> read = Read(part, feature);
  ASSERT_TRUE(read);
  // Reading has to work for the unhealthy feature as well: the lost goal comes back as an empty
  // set, while the edges are still there to be sent back with the edit.
  EXPECT_TRUE(read->GetToSurfaceSelectionSet()->IsEmpty());
  read->SetToSurfaceSelectionSet(Picked(part, {FaceAt(BlockOf(part), {13, 3, 0})}));
  ASSERT_OK(part->ProcessChangeRequest(new RQxExtendEditRequest(read.get(), feature)));
  EXPECT_TRUE(feature->IsHealthy());
  EXPECT_NEAR(AreaOf(part), 78, 1e-6);
}

// The sheet is the side of a block, whose height changes.
TEST(Extend, FindsItsEdgesAfterADimensionHasChanged) {
  Part part;
  // The block is 10 × 6 and 4 high. The sheet comes from its side at x = 10, offset by 1 to x =
  // 11, and measures 6 along y and 4 along z. Its top edge and the edge at y = 6 are extended by
  // height / 4.
  ASSERT_OK(Replay(
      part,
      {LR"(RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10)", LR"(NFxProfileCreateReq |; 11)",
       LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 40 mm" | Operation = Int 1 |; 12)",
       LR"(Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect @10,3,2)"
       LR"( | Thicken Offset_1 = String "10 mm" | Thicken Operation = Int 5 | Thicken Reverse = Bool false)"
       LR"( | Thicken Side = Int 0 | Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; 13)",
       LR"(Create Extend | Edges = ENTITYVect @11,3,4 @11,6,2 | ExtendType = Int 0 | TerminationType = Int 1)"
       LR"( | Distance = String "height / 4" |; 14)"}));
  const UloRef<QNxBody> sheet = SheetOf(part);
  // With a height of 4 the extension is 1, which gives (4 + 1) × (6 + 1) = 35. With 8 it is 2,
  // which gives (8 + 2) × (6 + 2) = 80.
  EXPECT_NEAR(MeasuresOf(sheet).area, 5 * 7, 1e-6);
  const zox::EntityName face = sheet->Present()->Faces().front().name;
  ASSERT_OK(Edit(part, L"height", L"80 mm"));
  EXPECT_NEAR(MeasuresOf(sheet).area, 10 * 8, 1e-6);
  const BBox box = zox::BoxOf(*sheet->Present());
  // The area alone could not tell which edges grew. The maximum of y at 6 + 2 and the minimum of z
  // still at 0 show that the same two edges were found again.
  EXPECT_NEAR(box.Max().y, 8, 1e-6);
  EXPECT_NEAR(box.Min().z, 0, 1e-6);
  EXPECT_EQ(sheet->Present()->Faces().front().name, face);
}

// Some lines of earlier releases name a plane as well as a face, or something else in its place.
TEST(Extend, ReadsTheGoalOfALine) {
  const std::wstring up =
      L"Create Extend | Edges = ENTITYVect @10,3,0 | ExtendType = Int 0 | TerminationType = Int 7 | ";
  // The offset plane is at x = 12 and is named 21.1, so a plane wins over a face in the same line
  // and gives 72. The name 12.1 belongs to what the block's line made, so the face at x = 13
  // counts and gives 78.
  const struct {
    std::wstring goal;
    double area;
  } cases[] = {
      {L"ToPlane = UloRef 21.1 | ToFace = ENTITY @13,3,0", 12 * 6},
      {L"ToPlane = UloRef 12.1 | ToFace = ENTITY @13,3,0", 13 * 6},
      {L"ToFace = ENTITY @13,3,0", 13 * 6},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.goal));
    Part part;
    ASSERT_OK(MakeBodies(part));
    ASSERT_OK(
        ReplayNext(LR"(PlaneOffsetPlaneReq | Origin Plane = String "YZ Plane" | Offset = String "120 mm" |; 20)"));
    ASSERT_OK(ReplayNext(up + test.goal + L" | ExtendTerminationSurface = Bool true |; 21"));
    EXPECT_NEAR(AreaOf(part), test.area, 1e-6);
  }
}

// The sheet has grown when it is split, and the dialog then has the pieces.
TEST(Extend, IsEditedAfterItsEdgesWereSplit) {
  Part part;
  ASSERT_OK(MakeBodies(part));
  ExtendData data = UpTo(part, Picks::Of(part->GetPart(), FaceAt(BlockOf(part), {13, 3, 0})), true);
  UloRef<QNxFeature> feature;
  ASSERT_OK(Create(part, data, &feature));
  // The first turn cuts the sheet, 11.3, at y = 1, which divides the extended edge. The second
  // cuts the block, 12.3, at z = 1, which divides the face that is the goal.
  for (const wchar_t* plane : {L"XZ Plane", L"XY Plane"}) {
    ASSERT_OK(ReplayNext(L"PlaneOffsetPlaneReq | Origin Plane = String \"" + std::wstring(plane) +
                         L"\" | Offset = String \"10 mm\" |; 50"));
    ASSERT_OK(
        ReplayNext(L"Create Split Feature | Split Method = Int 1 | Split Tool = Int 1 | All Faces Index = Bool "
                   L"true | Work Plane = UloRef 51.1 | Split Blank Body = UloRef " +
                   std::wstring(plane[1] == L'Z' ? L"11.3" : L"12.3") + L" |; 60"));
  }
  const std::unique_ptr<ExtendData> read = Read(part, feature);
  ASSERT_TRUE(read);
  // The data goes back just as it was read, so pieces of edges and faces must be accepted as
  // input. Neither split changes the area, which stays 13 × 6.
  ASSERT_OK(part->ProcessChangeRequest(new RQxExtendEditRequest(read.get(), feature)));
  EXPECT_NEAR(AreaOf(part), 78, 1e-6);
}

TEST(Extend, LinesTellTheBodiesOfTheirEdges) {
  Part part;
  ASSERT_OK(MakeBodies(part));
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  ASSERT_OK(ReplayNext(LR"(PlaneOffsetPlaneReq | Origin Plane = String "XZ Plane" | Offset = String "20 mm" |; 20)"));
  ASSERT_OK(
      ReplayNext(L"Create Split Feature | Split Method = Int 1 | Split Tool = Int 1 | All Faces Index = Bool true "
                 L"| Work Plane = UloRef 21.1 | Split Blank Body = UloRef 11.3 |; 21"));
  // The split at y = 2 has cut the edge at x = 10 into two. UpTo finds the piece through y = 3,
  // and the next line adds the one through y = 1, so the whole side goes up to the block.
  ExtendData data = UpTo(part, Picks::Of(part->GetPart(), FaceAt(BlockOf(part), {13, 3, 0})), true);
  data.GetEdgeSelectionSet()->Add(Picks::Of(part->GetPart(), EdgeAt(SheetOf(part), {10, 1, 0})));
  transcript.StartRecording();
  ASSERT_OK(Create(part, data));
  transcript.StopRecording();
  std::wstring line = transcript.RecordedLines().back();
  EXPECT_NE(line.find(L" | Edge2Body = IntVect 0 0 1 | ExtendType = Int 0 | TerminationType = Int 7 | ToPlane = "),
            line.npos)
      << HWxText::ToUtf8(line);
  ASSERT_TRUE(part->Undo());
  const std::wstring owners = L"IntVect 0 0 1";
  // A body number that does not fit must fail the replay and leave the sheet at 60. The same
  // altered line is used again below, under an earlier build number, where it has to work.
  line.replace(line.find(owners), owners.size(), L"IntVect 0 0 7");
  EXPECT_FALSE(transcript.ReplayLines({line}, part).IsOk());
  EXPECT_NEAR(AreaOf(part), 60, 1e-6);
  // Earlier releases did not tell them.
  transcript.SetReplayTranscriptBuildNumber(130195999);
  transcript.StartRecording();
  EXPECT_OK(transcript.ReplayLines({line}, part));
  transcript.StopRecording();
  // The transcript manager is shared, so the present build number has to be set again before
  // anything else is replayed, including the newly recorded line below.
  transcript.SetReplayTranscriptBuildNumber(GZxTranscriptMgr::kBuildNumber);
  EXPECT_NEAR(AreaOf(part), 78, 1e-6);
  // But what is recorded of that does.
  const std::vector<std::wstring> again = transcript.RecordedLines();
  ASSERT_EQ(again.size(), 1u);
  EXPECT_NE(again.front().find(owners), line.npos) << HWxText::ToUtf8(again.front());
  ASSERT_TRUE(part->Undo());
  EXPECT_OK(transcript.ReplayLines(again, part));
  EXPECT_NEAR(AreaOf(part), 78, 1e-6);
}

namespace {
struct RandomExtend : RandomSteps {
  using RandomSteps::RandomSteps;

  // Over an edge of a surface, by a distance or up to a face.
  void Extend() {
    const UloRef<QNxPart> part = part_->GetPart();
    const SmartPtr<GZxSelectionSet> edges = new GZxSelectionSet;
    // If there is no edge to take, the set stays empty and the request goes out all the same, so
    // refusals are exercised too.
    if (const ZOxEDGE edge = AnyEdge(AnySheet())) edges->Add(Picks::Of(part, edge));
    ExtendData data = Extension(edges);
    Do(new RQxExtendCreateRequest(&data));
  }

  void EditExtension() {
    const UloRef<QNxFeature> feature = AnyFeature(ExtendUtil::GetExtendGuid());
    const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part_->GetPart());
    const TQxScenePath path = TQxScenePath::To(node);
    const SmartPtr<RQxExtendReadRequest> read = new RQxExtendReadRequest(feature, part_->GetPart(), node, &path);
    // The result is dropped on purpose, since a failed read leaves before null and the edit is
    // then sent without edges. Without a feature the read is skipped, but the edit still goes out
    // with a null one.
    if (feature) (void)part_->ProcessQueryRequest(read);
    const std::unique_ptr<ExtendData> before = read->TakeExtendData();
    ExtendData data = Extension(before ? before->GetEdgeSelectionSet() : SmartPtr<GZxSelectionSet>());
    Do(new RQxExtendEditRequest(&data, feature));
  }

 private:
  ExtendData Extension(const SmartPtr<GZxSelectionSet>& edges) {
    const auto kind = static_cast<ExtendData::EExtension>(Below(2));
    const UloRef<QNxPart> part = part_->GetPart();
    const ZOxFACE face = Below(3) == 0 ? AnyFace(AnyBody()) : ZOxFACE();
    // Without a face the extension goes by a distance. A draw of 0 gives 0 mm, which the first
    // test expects to be refused.
    if (!face) return {part, edges, kind, std::to_wstring(Below(4)) + L" mm", part_->GetUnitMgr(), QNxUnitMeter()};
    const SmartPtr<GZxSelectionSet> goal = new GZxSelectionSet;
    goal->Add(Picks::Of(part, face));
    return {part, edges, kind, goal, Below(2) == 0};
  }
};
// The steps are given as member pointers, so Extend and EditExtension have to stay public, while
// the helper they share can be private.
const RandomStep kRandom[] = {{"extend", 2, &RandomExtend::Extend},
                              {"edit extension", 1, &RandomExtend::EditExtension}};
}  // namespace

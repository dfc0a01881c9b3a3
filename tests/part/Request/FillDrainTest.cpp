/*
 * Checks requests that fill or drain the space between limits, which may be planes, solids or
 * surfaces. A FillDrainData holds the limits with their sides, the operation and the body to
 * change; a create request turns it into a feature, a read request fills it from one, and an edit
 * request writes it back. Most results are checked as volumes in cubic centimetres, worked out
 * from blocks of 10 x 6 x 4. Helpers that make planes or bodies run requests of their own, so each
 * of them is a separate step before the one under test.
 */
#include "Request/FillDrain/FillDrainReq.h"

#include "Request/Delete/DeleteRequest.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Entities.h"

namespace {
constexpr auto kFront = FillDrainData::E_NormalSide, kBack = FillDrainData::E_OppositeSide,
               kAny = FillDrainData::E_NoSide;

// Since y is the normal crossed with x, x crossed with y points along the normal again. The side
// that a limit calls normal therefore follows from the argument. A failure is only reported,
// because a function that returns a value can't use the ASSERT macros.
UloRef<QNxPlane> PlaneAt(KVxPartDoc* document, const WrgPoint3d& at, const WrgVector3d& normal) {
  // The sum is without the negative zeros that a line doesn't keep.
  const WrgVector3d x = normal.perpendicular() + WrgVector3d(), y = normal.cross(x) + WrgVector3d();
  // Held here because the plane is asked from the request after it has run.
  const SmartPtr<FixedPlaneReq> request = new FixedPlaneReq(document->GetPart(), at, x, y);
  EXPECT_OK(document->ProcessChangeRequest(request));
  return request->GetPlane();
}

void Limit(FillDrainData& data, const UloRef<QNxState>& entity, FillDrainData::EDirection side = kAny) {
  LimitEntityObject* limit = data.AddLimitEntityObject();
  limit->SetLimitEntity(entity);
  limit->SetDirection(side);
}

// The six planes round a block of 10 x 6 x 4
void LimitByPlanes(KVxPartDoc* document, FillDrainData& data) {
  for (const auto& [at, normal] : {std::pair(WrgPoint3d(0, 0, 0), WrgVector3d(1, 0, 0)),
                                   {{10, 0, 0}, {1, 0, 0}},
                                   {{0, 0, 0}, {0, 1, 0}},
                                   {{0, 6, 0}, {0, 1, 0}},
                                   {{0, 0, 0}, {0, 0, 1}},
                                   {{0, 0, 4}, {0, 0, 1}}}) {
    Limit(data, PlaneAt(document, at, normal));
  }
}

// Leaves the feature untouched when the request fails. Callers that need only the result pass no
// pointer.
HWxResult Create(KVxPartDoc* document, FillDrainData& data, UloRef<QNxFeature>* feature = nullptr) {
  const SmartPtr<RQxFillDrainCreateRequest> request = new RQxFillDrainCreateRequest(&data);
  HWX_TRY(document->ProcessChangeRequest(request));
  if (feature) *feature = request->GetFeature();
  return {};
}

// A block of 10 x 6 x 4 with a pocket of 4 x 2 x 3 in its top.
UloRef<QNxBody> MakePocket(KVxPartDoc* document) {
  EXPECT_OK(
      Replay(document, {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 10 6 4 | Position = "
                        L"Point3 5,3,2 |; 10",
                        L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 2 6 | Position = "
                        L"Point3 5,3,4 |; 11",
                        L"Create Combine | Blank Body = UloRef 11.3 | Tool Bodies = UloRefVect 12.3 | Operation = "
                        L"Int 2 | Keep Tool Bodies = Bool false |; 12"}));
  return document->GetPart()->GetBodies().front();
}
}  // namespace

TEST(FillDrain, MakesABodyBetweenPlanes) {
  Part part;
  FillDrainData data(part->GetPart());
  LimitByPlanes(part, data);
  data.SetCreateNewBodyOption(true);
  UloRef<QNxFeature> feature;
  ASSERT_OK(Create(part, data, &feature));
  ExpectVolumes(part, {240});

  FillDrainData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxFillDrainReadDataRequest(&read, feature)));
  ASSERT_EQ(read.GetNumberOfLimitingEntities(), 6u);
  EXPECT_TRUE(read.GetCreateNewBodyOption());
  // The limits come back in the order in which they were added; the last is the plane at z = 4.
  EXPECT_EQ(read.GetLimitEntityObject(5)->GetLimitEntity(), data.GetLimitEntityObject(5)->GetLimitEntity());
  EXPECT_EQ(read.GetLimitEntityObject(5)->GetName(), data.GetLimitEntityObject(5)->GetLimitEntity()->GetBrowserLabel());

  // The new plane is stored by its own request before the edit, so undoing the edit doesn't remove
  // it. The height becomes 5: 10 * 6 * 5 = 300.
  read.GetLimitEntityObject(5)->SetLimitEntity(PlaneAt(part, {0, 0, 5}, {0, 0, 1}));
  const RunRequest edit = [&](KVxPartDoc*) {
    return part->ProcessChangeRequest(new RQxFillDrainEditRequest(&read, feature));
  };
  ExpectUndone(part, edit);
  ASSERT_OK(edit(part));
  ExpectVolumes(part, {300});

  // Without the plane at x = 0 the space has no end on that side. The refused edit must leave the
  // body of 300 as it is.
  read.RemoveLimitEntityObject(0);  // now it is open
  EXPECT_EQ(edit(part).Code(), 0xE04B63C1);
  ExpectVolumes(part, {300});
  ExpectStored(part);
}

TEST(FillDrain, ChangesABody) {
  Part part;
  const UloRef<QNxBody> block = MakePocket(part);
  const UloRef<QNxPlane> top = PlaneAt(part, {0, 0, 4}, {0, 0, 1}), within = PlaneAt(part, {0, 0, 3}, {0, 0, 1});
  // The plane within lies at z = 3, and the pocket reaches from 1 to 4. Filling below it adds 4 *
  // 2 * 2 = 16. The layer above it holds 10 * 6 - 4 * 2 = 52, which a drain takes away or leaves
  // alone. Above the plane the pocket has no lid, so that fill is refused; volume 0 stands for a
  // refusal.
  const struct {
    const char* name;
    bool fills;
    UloRef<QNxPlane> plane;
    FillDrainData::EDirection side;
    double volume;
  } cases[] = {
      {"the pocket", true, top, kAny, 240},
      {"a part of it", true, within, kBack, 216 + 16},
      {"its upper side goes", false, within, kFront, 216 - 52},
      {"its lower side goes", false, within, kBack, 52},
      {"an open side", true, within, kFront, 0},
  };
  ExpectVolumes(part, {216});
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    FillDrainData data(part->GetPart());
    Limit(data, test.plane, test.side);
    data.SetFillOperation(test.fills);
    const HWxResult done = Create(part, data);
    EXPECT_EQ(done.IsOk(), test.volume > 0);
    // A refused request leaves no step, so an undo here would take back something older.
    if (!done.IsOk()) continue;
    EXPECT_NEAR(MeasuresOf(block).volume, test.volume, 1e-6);
    ASSERT_TRUE(part->Undo());
  }
}

TEST(FillDrain, IsReplayed) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) {
    FillDrainData data(document->GetPart());
    LimitByPlanes(document, data);
    data.SetCreateNewBodyOption(true);
    HWX_TRY(Create(document, data));
    data.Reset();
    Limit(data, PlaneAt(document, {0, 0, 1}, {0, 0, 1}), kFront);
    data.SetFillOperation(false);
    UloRef<QNxFeature> drain;
    HWX_TRY(Create(document, data, &drain));
    // The drain first removes all above z = 1; turned round, it removes the layer below and leaves
    // 10 * 6 * 3 = 180.
    data.GetLimitEntityObject(0)->SetDirection(kBack);
    return document->ProcessChangeRequest(new RQxFillDrainEditRequest(&data, drain));
  });
  ExpectVolumes(part, {180});
}

TEST(FillDrainData, ProposesTheSideOfTheOthers) {
  Part part;
  FillDrainData data(part->GetPart());
  for (const double height : {0.0, 4.0}) {
    const UloRef<QNxPlane> plane = PlaneAt(part, {2, 1, height}, {0, 0, 1});
    Limit(data, plane);
    // The comparison serves as the index: 0 for the plane at height 0, 1 for the one at 4.
    LimitEntityObject* limit = data.GetLimitEntityObject(height > 0);
    limit->SetSelectionSet(new GZxSelectionSet);
    limit->GetSelectionSet()->Add(new YLxWorkplaneSelection(plane, {}));
    data.ComputeCentroidAndNormal(limit);
    EXPECT_EQ(limit->GetNormal(), WrgVector3d(0, 0, 1));
    EXPECT_EQ(limit->GetCentroid().z, height);
  }
  // Proposes a side for both limits anew, so each call shows what the current operation leads to.
  const auto sides = [&] {
    for (int i : {0, 1}) data.ComputeDefaultDirection(data.GetLimitEntityObject(i));
    return std::pair(data.GetLimitEntityObject(0)->GetDirection(), data.GetLimitEntityObject(1)->GetDirection());
  };
  EXPECT_EQ(sides(), std::pair(kAny, kAny));
  data.SetFillOperation(false);
  // For a drain each plane is given the side on which the other lies: from z = 0 that is along the
  // normal, from z = 4 against it.
  EXPECT_EQ(sides(), std::pair(kFront, kBack));
  // A side marked as the user's stays through the next proposal, while the other limit goes back
  // to no side when filling.
  data.GetLimitEntityObject(0)->SetUserSetDirection(true);
  data.SetFillOperation(true);
  EXPECT_EQ(sides(), std::pair(kFront, kAny));

  FillDrainData copy(data);
  // The copy has its own list of limits, so the original still has two. Index 2 is then just past
  // its end, which is answered with false.
  copy.RemoveLimitEntityObject(0);
  EXPECT_EQ(data.GetNumberOfLimitingEntities(), 2u);
  EXPECT_FALSE(data.RemoveLimitEntityObject(2));

  // The middle face of a block: a point on it, and its normal out of the block
  const UloRef<QNxBody> block = MakePocket(part);
  LimitEntityObject* limit = data.GetLimitEntityObject(0);
  limit->SetSelectionSet(new GZxSelectionSet);
  limit->GetSelectionSet()->Add(new KVxFeatureSelection(block->GetChangers().back(), TQxScenePath(), {}));
  data.ComputeCentroidAndNormal(limit);
  const std::vector<ZOxFACE> faces = zox::get_all_faces(block->GetModelerBody());
  // For a whole feature the proposal rests on the face halfway through the list of faces, so the
  // point has to lie on that one.
  EXPECT_EQ(FaceAt(block, limit->GetCentroid()), faces[faces.size() / 2]);
  EXPECT_NEAR(limit->GetNormal().length(), 1, 1e-9);
}

TEST(FillDrain, KnowsOldLines) {
  const std::vector<std::wstring> start = {
      LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 10 6 4 | Position = Point3 5,3,2 |; 10)",
      LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "30 mm" |; 20)",
      LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)"};
  // The last argument is where later fields go, so that lines can be made with and without them.
  // The sides are numbers, and 0 drains what lies above the plane at 3 cm.
  const auto drain = [](const std::wstring& limits, const std::wstring& directions, const std::wstring& more = L"") {
    return L"Create FillDrain Request | Limit Entities = UloRefVect " + limits +
           L" | Limit Entity Direction = IntVect " + directions + L" | Operation Type = Bool false" + more + L" |; 40";
  };
  // Of the stored solid
  for (const wchar_t* more : {L"", L" | New SolidBody = Bool false",
                              L" | New SolidBody = Bool false | Modify ExistingBodies = UloRef 21.1"}) {
    Part part;
    // The last variant names the plane 21.1 as the body to modify, and even so the block is
    // drained: 240 - 60 = 180.
    ASSERT_OK(Replay(part, {start[0], start[1], drain(L"21.1", L"0", more)}));
    ExpectVolumes(part, {180});
  }
  // Refused with one code are two limits with only one side, a limit that is a sketch, and a plane
  // 1e28 cm away. The third case makes its plane in a line of its own before the drain.
  ExpectRefused(start,
                {
                    {drain(L"21.1 11.3", L"0"), 0xE04B63BF},
                    {drain(L"31.1", L"0"), 0xE04B63BF},  // is a sketch
                    {{LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "1e28 cm" |; 35)",
                      drain(L"36.1", L"0")},
                     0xE04B63BF},
                },
                "Request\\FillDrainReq");
}

// Which of several solids an edit means, the user has to say.
TEST(FillDrain, ChoosesOnlyTheSolidThatCanBeMeant) {
  Part part;
  const UloRef<QNxPart> model = part->GetPart();
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4, {5, 3, 2})));
  const UloRef<QNxBody> block = model->GetBodies().back();
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 2, 2, 2, {50, 0, 0})));
  FillDrainData data(model);
  data.SetFillOperation(false);
  Limit(data, PlaneAt(part, {0, 0, 3}, {0, 0, 1}), kFront);
  // The block is itself a limit and no body to change is set. It is changed and not used up: 240 -
  // 10 * 6 * 1 = 180.
  Limit(data, block);
  UloRef<QNxFeature> feature;
  ASSERT_OK(Create(part, data, &feature));
  EXPECT_NEAR(MeasuresOf(block).volume, 180, 1e-6);
  EXPECT_FALSE(block->IsConsumed());

  // With the block no longer a limit and no body set, two solids are left to choose from.
  data.RemoveLimitEntityObject(1);
  data.SetBlankBody(nullptr);
  const HWxResult refused = part->ProcessChangeRequest(new RQxFillDrainEditRequest(&data, feature));
  // An open space gives the same code, so the line number is compared too, to tell the two
  // refusals apart.
  EXPECT_EQ(std::pair(refused.Code(), refused.Line()), std::pair(0xE04B63C1u, 1204));
  data.SetBlankBody(block);
  ASSERT_OK(part->ProcessChangeRequest(new RQxFillDrainEditRequest(&data, feature)));
  ExpectVolumes(part, {180, 8});
}

TEST(FillDrainData, TakesOnlyWhatCanLimit) {
  Part part;
  FillDrainData data(part->GetPart());
  LimitEntityObject* limit = data.AddLimitEntityObject();
  const UloRef<QNxPlane> plane = part.Origin<QNxPlane>(L"XY Plane");
  limit->SetLimitEntity(plane);
  // An axis or a null can't limit anything. Both are passed over without an error, and the plane
  // set before stays.
  for (const UloRef<QNxState>& other : {UloRef<QNxState>(part.Origin<QNxLine3>(L"X Axis")), UloRef<QNxState>()}) {
    limit->SetLimitEntity(other);
    EXPECT_EQ(limit->GetLimitEntity(), UloRef<QNxState>(plane));
  }
  const auto pathTo = [](const UloRef<UloIDed>& object) {
    return TQxScenePath::To(TQxDataUtil::GetSceneTagMap()->GetScene<YLxWorkplaneNode>(object));
  };
  // A path is accepted when it leads to the plane that is a limit, and refused for another plane.
  EXPECT_TRUE(data.SetComponentPath(pathTo(plane)));
  EXPECT_FALSE(data.SetComponentPath(pathTo(part.Origin<QNxPlane>(L"XZ Plane"))));
  // Whoever holds this set keeps a valid one: a reset empties it but doesn't replace it, and the
  // part stays set as well.
  const SmartPtr<GZxSelectionSet> picks = data.GetLimitingEntitySelectionSet();
  picks->Add(new YLxWorkplaneSelection(plane, {}));
  data.Reset();
  EXPECT_TRUE(picks->IsEmpty());
  EXPECT_EQ(data.GetLimitingEntitySelectionSet(), picks);
  EXPECT_EQ(data.GetNumberOfLimitingEntities(), 0u);
  EXPECT_EQ(data.GetContainingPart(), part->GetPart());
}

// A surface that two features use stands below both, and goes with the last one.
TEST(FillDrain, SharesASurface) {
  Part part;
  const UloRef<QNxPart> model = part->GetPart();
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4, {5, 3, 2})));
  // At z = 3 and 1 beyond the block all round, so the sheet cuts it right through.
  const std::vector<WrgPoint3d> corners = {{-1, -1, 3}, {11, -1, 3}, {11, 7, 3}, {-1, 7, 3}};
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(model, corners)));
  const UloRef<QNxBody> sheet = model->GetBodies().back();
  const UloRef<QNxFeature> maker = sheet->GetChangers().front();
  FillDrainData data(model);
  data.SetFillOperation(false);
  Limit(data, sheet, kBack);
  Limit(data, PlaneAt(part, {2, 0, 0}, {1, 0, 0}), kBack);
  UloRef<QNxFeature> first, second;
  ASSERT_OK(Create(part, data, &first));
  EXPECT_FALSE(sheet->IsVisible());
  // Creating the first feature hid the sheet. Shown again by hand, it must stay visible when a
  // second feature uses it.
  YLxDesignViewUtil::SetEntityVisible(sheet, true);
  data.RemoveLimitEntityObject(1);
  ASSERT_OK(Create(part, data, &second));
  EXPECT_TRUE(sheet->IsVisible()) << "the user wants to see it";
  // The first drain takes the corner with x < 2 above z = 3, which is 2 * 6 * 1 = 12; the second
  // takes the rest of that layer. The sheet counts as a body of volume 0.
  ExpectVolumes(part, {180, 0});

  const auto parents = [&] {
    QNxNodeSet above;
    QNxBrowserUtil::GetBrowserParents(maker, above);
    return above.Nodes();
  };
  EXPECT_EQ(parents(), (QNxNodes{first, second}));
  // Once the second feature is limited by a plane instead, the sheet stands below the first alone.
  // The undo that follows takes back this edit but not the plane, which came from a request of its
  // own.
  data.GetLimitEntityObject(0)->SetLimitEntity(PlaneAt(part, {0, 0, 3}, {0, 0, 1}));
  ASSERT_OK(part->ProcessChangeRequest(new RQxFillDrainEditRequest(&data, second)));
  EXPECT_EQ(parents(), QNxNodes{first});
  ASSERT_TRUE(part->Undo());
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({second})));
  EXPECT_EQ(parents(), QNxNodes{first});
  ExpectVolumes(part, {240 - 12, 0});
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({first})));
  // The reference turns null because the feature that made the sheet was deleted with its last
  // user. The sheet goes too, so one volume is left.
  EXPECT_FALSE(maker);
  ExpectVolumes(part, {240});
  // One undo for each of the two deletions. The references to both features are valid again
  // afterwards.
  ASSERT_TRUE(part->Undo() && part->Undo());
  EXPECT_EQ(parents(), (QNxNodes{first, second}));
  ExpectStored(part);
}

TEST(FillDrain, GoesWithASurfaceThatLimitsIt) {
  for (const bool dependents : {true, false}) {
    Part part;
    const UloRef<QNxPart> model = part->GetPart();
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4, {5, 3, 2})));
    ASSERT_OK(part->ProcessChangeRequest(
        RQxBaseCreateRequest::Polygon(model, {{-1, -1, 3}, {11, -1, 3}, {11, 7, 3}, {-1, 7, 3}})));
    const UloRef<QNxBody> sheet = model->GetBodies().back();
    FillDrainData data(model);
    data.SetFillOperation(false);
    Limit(data, sheet, kBack);
    UloRef<QNxFeature> feature;
    ASSERT_OK(Create(part, data, &feature));
    DeleteData deleted({sheet->GetChangers().front()});
    deleted.deleteDependents = dependents;
    ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(&deleted)));
    // When dependents go too, the reference to the drain is null after the deletion; otherwise the
    // feature outlives its surface, and the part must still be storable.
    EXPECT_EQ(!feature, dependents);
    ExpectStored(part);
  }
}

TEST(FillDrain, HidesWhatItUsesWhileItIsThere) {
  Part part;
  const UloRef<QNxPart> model = part->GetPart();
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4, {5, 3, 2})));
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 20, 16, 14, {5, 3, 2})));
  // Both have the same centre, so the smaller block lies wholly inside the larger one of 20 * 16 *
  // 14 = 4480.
  const UloRef<QNxBody> block = model->GetBodies().front(), other = model->GetBodies().back();
  FillDrainData data(model);
  data.SetFillOperation(false);
  Limit(data, block, kBack);
  const UloRef<QNxPlane> plane = PlaneAt(part, {0, 0, 3}, {0, 0, 1});
  Limit(data, plane, kFront);
  UloRef<QNxFeature> feature;
  ASSERT_OK(Create(part, data, &feature));
  ExpectVolumes(part, {180, 4480});
  // The block is a limit but also the body that is changed, so it stays visible; the plane only
  // limits and is hidden.
  EXPECT_TRUE(block->IsVisible());
  EXPECT_FALSE(plane->IsVisible());
  data.SetBlankBody(other);
  ASSERT_OK(part->ProcessChangeRequest(new RQxFillDrainEditRequest(&data, feature)));
  // The part of the block above z = 3, 10 * 6 * 1 = 60, is now taken from the larger one. The
  // block has its 240 back and, being only a limit now, is hidden.
  ExpectVolumes(part, {240, 4420});
  EXPECT_FALSE(block->IsVisible());
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({feature})));
  EXPECT_TRUE(block->IsVisible() && plane->IsVisible());
}

namespace {
struct RandomFillDrain : RandomSteps {
  using RandomSteps::RandomSteps;

  void FillOrDrain() {
    FillDrainData data(part_->GetPart());
    Choose(data);
    Do(new RQxFillDrainCreateRequest(&data));
  }

  // Starts from what the feature has stored, so that its first limit can live on in the edit. With
  // no such feature in the part the request is made all the same, with fresh data.
  void EditFilledVolume() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxFillDrain::g_guid);
    FillDrainData data(part_->GetPart());
    if (feature) (void)part_->ProcessQueryRequest(new RQxFillDrainReadDataRequest(&data, feature));
    Choose(data);
    Do(new RQxFillDrainEditRequest(&data, feature));
  }

 private:
  // Leaves exactly one limit. Those from index 1 up are removed until the call returns false for
  // an index past the end; the first is used again, or added if there is none.
  void Choose(FillDrainData& data) {
    data.SetFillOperation(Below(3) == 0);
    data.SetCreateNewBodyOption(Below(4) == 0);
    data.SetBlankBody(AnyBody());
    while (data.RemoveLimitEntityObject(1)) continue;
    LimitEntityObject* limit =
        data.GetNumberOfLimitingEntities() ? data.GetLimitEntityObject(0) : data.AddLimitEntityObject();
    limit->SetLimitEntity(Below(2) ? UloRef<QNxState>(NewPlane()) : UloRef<QNxState>(AnyBody()));
    limit->SetDirection(static_cast<FillDrainData::EDirection>(Below(3)));
  }
};
const RandomStep kRandom[] = {{"fill or drain", 2, &RandomFillDrain::FillOrDrain},
                              {"edit filled volume", 1, &RandomFillDrain::EditFilledVolume}};
}  // namespace

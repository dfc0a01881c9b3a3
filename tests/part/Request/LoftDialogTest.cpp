/*
 * Fills a LoftData as a command would while its user picks, and checks what comes of it. The
 * helpers of the fixture draw sketches in its one part and add them as sections to its one
 * LoftData, so the order of the calls is the order of the sections. Preview measures the body
 * before there is a feature; Create turns the same data into one, which the tests read into a
 * second LoftData, change and send back as an edit. Expected volumes and areas are worked out by
 * hand, with lengths in centimetres.
 */
#include <numbers>

#include "Request/Delete/DeleteRequest.h"
#include "Request/Loft/LoftRequest.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "support/StoredForm.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/Sketch3dRequests.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "yl/select/H4xCurveSelection.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Entities.h"

namespace {
constexpr double kPi = std::numbers::pi;

// What the command does when its user picks.
struct LoftDialog : testing::Test {
  // The sketch is still empty. Plane and sketch are taken from requests that have been processed,
  // so the order of these steps can't be changed.
  UloRef<QNxPlanarSketch> Draw(double height) {
    const SmartPtr<FixedPlaneReq> plane =
        new FixedPlaneReq(part->GetPart(), {0, 0, height}, WrgVector3d::kXAxis, WrgVector3d::kYAxis);
    EXPECT_OK(part->ProcessChangeRequest(plane));
    const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part->GetPart(), plane->GetPlane());
    EXPECT_OK(part->ProcessChangeRequest(sketch));
    return sketch->GetSketch();
  }
  // The section goes to the end of the list in data. Profile request and selection set both name
  // the same sketch. With a weight of 0 the sides run straight, which keeps the volumes easy to
  // work out.
  LoftProfileSet* PickSection(const UloRef<QNxPlanarSketch>& sketch) {
    auto* section = static_cast<LoftProfileSet*>(data.AddLoftProfileSet());
    const SmartPtr<NFxProfileCreateReq> request = new NFxProfileCreateReq;
    request->SetSketch(sketch);
    section->SetProfileRequest(request);
    section->SetSelectionSet(new GZxSelectionSet);
    section->GetSelectionSet()->Add(new NFxSketchObjectSelection(sketch, {}));
    section->SetWeightValue(L"0");
    return section;
  }
  // The fifth point repeats the first and so closes the outline. With a half of 2 the square is 4
  // wide and has an area of 16.
  LoftProfileSet* PickSquare(double height, double half) {
    const UloRef<QNxPlanarSketch> sketch = Draw(height);
    EXPECT_OK(part->ProcessChangeRequest(
        new RQxPolylineReq(sketch, {{-half, -half}, {half, -half}, {half, half}, {-half, half}, {-half, -half}})));
    return PickSection(sketch);
  }
  LoftProfileSet* PickCircle(double height, double radius) {
    const UloRef<QNxPlanarSketch> sketch = Draw(height);
    EXPECT_OK(part->ProcessChangeRequest(new RQxCircByCtrReq(sketch, nullptr, {0, 0}, {radius, 0})));
    return PickSection(sketch);
  }
  // With a radius of 1 and a length of 6
  UloRef<QNxSketch3d> PickRodAlongALine() {
    data.SetBoolOp(QNxOperationEnum::E_Base);
    for (const double height : {0., 6.}) PickCircle(height, 1);
    const SmartPtr<RQxNewSketch3dReq> line = new RQxNewSketch3dReq(part->GetPart());
    EXPECT_OK(part->ProcessChangeRequest(line));
    // The line runs through the centres of both circles. Places on the area graph are shares of
    // its length, so height 3 is at 0.5.
    EXPECT_OK(part->ProcessChangeRequest(new RQxCurve3dReq(line->GetSketch(), L"Lines", {{0, 0, 0}, {0, 0, 6}})));
    const SmartPtr<RQxProfileFrom3dPathCreateReq> request = new RQxProfileFrom3dPathCreateReq;
    request->SetSketch(line->GetSketch());
    data.SetLoftType(LoftData::E_Area);
    data.GetCenterLineGuide()->SetProfileFrom3dPathReq(request);
    data.GetCenterLineGuide()->SetGuideSelection(new H4xSketch3dObjectSelection(line->GetSketch(), {}));
    return line->GetSketch();
  }
  double Preview() {
    // A preview must leave the part as it was, so the stored form is compared before and after. If
    // there is no body to show, nothing is measured and the volume is 0.
    const StoredForm before(*part->GetUloDb());
    ZOxBODY body;
    const bool isShown = data.ComputePreviewBody(Ulo::TransientSegment(), body);
    EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
    zox::Measures measures;
    if (isShown) {
      EXPECT_OK(zox::Measure(*body.Topology(), measures));
    }
    return measures.volume;
  }
  UloRef<QNxFeature> Create() {
    const SmartPtr<RQxLoftCreateRequest> create = new RQxLoftCreateRequest(&data);
    EXPECT_OK(part->ProcessChangeRequest(create));
    return create->GetFeature();
  }
  bool Shows(const char* row) { return ShownTree(part).find(row) != std::string::npos; }
  // Takes the last body, so the part needs at least one. After a join this is the loft together
  // with the body that it was joined to.
  double Made() { return MeasuresOf(part->GetPart()->GetBodies().back()).volume; }

  Part part;
  // Has to stand after part: it is built from it and must be destroyed before it.
  LoftData data{part->GetPart()};
};
}  // namespace

TEST_F(LoftDialog, PreviewsWhatItMakesAndMapsItsCorners) {
  data.SetBoolOp(QNxOperationEnum::E_Base);
  PickSquare(0, 2);
  EXPECT_EQ(Preview(), 0);
  // Areas of 16 and 4 at a distance of 3 give 3 / 3 * (16 + 4 + sqrt(16 * 4)) = 28.
  PickSquare(3, 1);
  EXPECT_NEAR(Preview(), 28, 1e-6);
  data.SetBoolOp(QNxOperationEnum::E_Join);  // with what matters later
  EXPECT_NEAR(Preview(), 28, 1e-6);
  data.SetBoolOp(QNxOperationEnum::E_Base);

  // Squares have four corners, hence four curves, with one point on each of the two sections. The
  // lower point is a corner, 2 and 2 away from the middle; the upper square is half as wide, so
  // its x is half as large.
  data.AutoMap();
  ASSERT_EQ(data.GetMapCurveSetSize(), 4u);
  std::vector<WrgPoint3d> points;
  data.GetSortedMapPoints(1, nullptr, points);
  ASSERT_EQ(points.size(), 2u);
  EXPECT_NEAR((points[0] - WrgPoint3d()).length(), std::hypot(2, 2), 1e-9);
  EXPECT_NEAR(points[0].x, 2 * points[1].x, 1e-9);
  EXPECT_EQ(data.IsSelectionOk(true), 1);
  EXPECT_NEAR(Preview(), 28, 1e-6);

  const UloRef<QNxFeature> loft = Create();
  EXPECT_NEAR(Made(), 28, 1e-6);
  LoftData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxLoftQueryRequest(&read, loft)));
  ASSERT_EQ(read.GetMapCurveSetSize(), 4u);
  // A single pair, a quarter further on the upper square: the sides twist.
  while (read.GetMapCurveSetSize() > 1) read.RemoveMapCurve(1);
  read.SetActiveMapCurveIndex(0);
  // The new share surely differs from the stored one: below 0.5 it becomes 0.5, otherwise 0.25.
  // With the old share the sides would stay straight and the volume 28.
  const double share = std::stod(read.GetParamValue(1));
  read.SetMapPointParam(1, share < 0.5 ? 0.5 : 0.25);
  EXPECT_TRUE(read.MapPointSelected(0, 1));
  ASSERT_OK(part->ProcessChangeRequest(new RQxLoftEditRequest(&read, loft)));
  // Twisted sides bend inwards, so some volume is lost. The lower limit tells a twist from a body
  // that has collapsed.
  EXPECT_LT(Made(), 27.9);
  EXPECT_GT(Made(), 20);
}

TEST_F(LoftDialog, ChangesAreasAlongALine) {
  const UloRef<QNxSketch3d> line = PickRodAlongALine();
  ASSERT_TRUE(data.UpdateAreaGraphPoints());
  EXPECT_NEAR(Preview(), 6 * kPi, 1e-5);

  LoftAreaGraphCLGuide* graph = data.GetLoftAreaGraphGuide();
  EXPECT_NEAR(graph->GetParametrizedLength(), 6, 1e-9);
  // The pick must be in the selection set of the graph first; AddAreaGraphInternalPoint makes its
  // point from what it finds there.
  graph->GetInternalPointSelectionSet()->Add(new H4xCurvePointSelection(line, nullptr, {}, {0, 0, 3}));
  LoftAreaGraphCLPoint* middle = data.AddAreaGraphInternalPoint();
  ASSERT_TRUE(middle);
  EXPECT_EQ(middle->GetName(), L"Point 1");
  EXPECT_EQ(middle->GetParamValue(), L"0.500000");
  // By scale, the area is a multiple of the one that the rod has: 4 * pi instead of pi, which is a
  // radius of 2.
  middle->SetAreaByScale(true);
  middle->SetScaleValue(L"4", true);
  double area = 0;
  EXPECT_TRUE(data.GetAreaDoubleFromString(middle->GetCurrentAreaValue(true), area));
  EXPECT_NEAR(area, 4 * kPi, 1e-3);
  // With t from -1 to 1 along the line the radius is 2 - t^2. The volume is 3 * pi times the
  // integral of 4 - 4t^2 + t^4, so 3 * pi * 86 / 15, about 54.
  const double bulged = 6 * kPi * 43 / 15;  // the radius goes from 1 to 2 and back along a parabola
  EXPECT_NEAR(Preview(), bulged, 1e-4);

  const UloRef<QNxFeature> loft = Create();
  EXPECT_NEAR(Made(), bulged, 1e-4);
  LoftData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxLoftQueryRequest(&read, loft)));
  ASSERT_EQ(read.GetLoftAreaGraphGuide()->GetPointsSize(), 3u);
  LoftAreaGraphCLPoint* again = read.GetLoftAreaGraphGuide()->GetPoint(0, true);
  ASSERT_TRUE(again);
  EXPECT_TRUE(again->IsDriving() && again->IsAreaByScale());
  EXPECT_FALSE(read.IsSectionDriving(read.GetLoftSet(0)));
  again->SetScaleValue(L"1", false);
  ASSERT_OK(part->ProcessChangeRequest(new RQxLoftEditRequest(&read, loft)));
  EXPECT_NEAR(Made(), 6 * kPi, 1e-4);
}

// The last change doesn't hide the one before it.
TEST_F(LoftDialog, PreviewsAreasAndNewSections) {
  const UloRef<QNxSketch3d> line = PickRodAlongALine();
  ASSERT_TRUE(data.UpdateAreaGraphPoints());
  EXPECT_GT(Preview(), 0);
  data.SetCurLoftSet(PickCircle(2, 0.5));
  // The new section was added last although it lies at height 2. This moves it from index 2 to
  // index 1, between the ends at 0 and 6, before the graph is told about it.
  data.ReorderSets(1, 2, false);
  ASSERT_TRUE(data.UpdateAreaLoftOnSectionAdd(data.GetLoftSet(1)));
  data.GetLoftAreaGraphGuide()->GetInternalPointSelectionSet()->Add(
      new H4xCurvePointSelection(line, nullptr, {}, {0, 0, 4}));
  ASSERT_TRUE(data.AddAreaGraphInternalPoint());
  const double shown = Preview();
  Create();
  EXPECT_NEAR(Made(), shown, 1e-6);
  // The plain rod has 6 * pi, about 18.85. Only with the narrow section of radius 0.5 does the
  // volume get below 15, so a preview that had lost it would fail here.
  EXPECT_LT(shown, 15);
}

TEST_F(LoftDialog, NamesThePointsOfItsSections) {
  PickRodAlongALine();
  // These lie beyond the end of the line, which does no harm, as no body is made here.
  for (const double height : {8., 10.}) PickCircle(height, 1);
  ASSERT_TRUE(data.UpdateAreaGraphPoints());
  const auto names = [&] {
    std::vector<std::wstring> all;
    for (const auto& point : data.GetLoftAreaGraphGuide()->GetPoints()) all.push_back(point->GetName());
    return all;
  };
  EXPECT_EQ(names(), (std::vector<std::wstring>{L"Start", L"Point 1", L"Point 2", L"End"}));
  // The graph is told while the section is still in the list. The one at height 6 then becomes the
  // start, and the one at 8 stays Point 2: names aren't counted anew.
  data.UpdateAreaLoftOnSectionDelete(data.GetLoftSet(0));
  data.RemoveLoftSet(0);
  EXPECT_EQ(names(), (std::vector<std::wstring>{L"Start", L"Point 2", L"End"}));
  // The sections at 8 and 10 change places. The former end now lies between others and is called
  // Point without a number, while Point 2 becomes the end.
  data.SwapLoftSet(1, 2);
  data.UpdateAreaLoftOnSectionReorder();
  EXPECT_EQ(names(), (std::vector<std::wstring>{L"Start", L"Point", L"End"}));
}

// The loft goes on from a face, and follows the body of it.
TEST_F(LoftDialog, GoesOnFromAFace) {
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 4, 4, 2, {0, 0, 1})));
  const UloRef<QNxBody> block = part->GetPart()->GetSolidBodies().front();
  const ZOxLOOP border = zox::get_all_loops(FaceAt(block, {0, 0, 2})).front();
  auto* face = static_cast<LoftLoopSet*>(data.AddLoftLoopSet());
  face->SetFaceLoopRequest(new RQxFaceLoopProfileRequest(border));
  face->SetTangentType(QNxLoftTangentTypeEnum::E_Tangent);
  face->SetWeightValue(L"1");
  PickSquare(5, 2);
  data.SetBoolOp(QNxOperationEnum::E_Join);
  // The preview has the loft alone, 4 * 4 * 3 = 48 between heights 2 and 5. The feature is joined
  // to the block of 32, which makes 80.
  EXPECT_NEAR(Preview(), 48, 1e-6);
  const UloRef<QNxFeature> loft = Create();
  EXPECT_NEAR(Made(), 80, 1e-6);
  LoftData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxLoftQueryRequest(&read, loft)));
  EXPECT_EQ(read.GetLoftSet(0)->GetTakeOffCondition(), LoftSet::E_Tangent);
  EXPECT_TRUE(Shows("Edges1"));
  // The bottom of the block replaces its top. The new section goes to the end of the list, behind
  // the square, and the row of the old border has to leave the tree.
  read.RemoveLoftSet(0);
  auto* again = static_cast<LoftLoopSet*>(read.AddLoftLoopSet());
  again->SetFaceLoopRequest(new RQxFaceLoopProfileRequest(zox::get_all_loops(FaceAt(block, {0, 0, 0})).front()));
  again->SetWeightValue(L"0");
  ASSERT_OK(part->ProcessChangeRequest(new RQxLoftEditRequest(&read, loft)));
  EXPECT_FALSE(Shows("Edges1"));
  EXPECT_TRUE(Shows("Edges2"));
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({loft})));
  EXPECT_FALSE(Shows("Edges2"));
}

// The command shows the part as it was before the loft, where faces may be picked that the loft has covered.
TEST_F(LoftDialog, TakesFacesThatItHasCovered) {
  // A body like a C, 3 high. Its slot goes from x = 2 to 6 and from y = 2 to 5, and the two long
  // walls of the slot become the sections.
  ASSERT_OK(Replay(
      part,
      {L"RQxPolylineReq | Points = DoubleVect 0 0 6 0 6 2 2 2 2 5 6 5 6 7 0 7 0 0 |; 10", L"NFxProfileCreateReq |; 11",
       LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "3 cm" | Operation = Int 1 |; 12)"}));
  ExpectStored(part);
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> made = document->GetPart();
    const UloRef<QNxBody> body = made->GetSolidBodies().front();
    // Finds the walls by their middles, (4, 2, 1.5) and (4, 5, 1.5). This needs the slot to be
    // open, since a filled one has no faces there.
    const auto pickFaces = [&](LoftData& loft) {
      for (const double y : {2., 5.}) {
        auto* border = static_cast<LoftLoopSet*>(loft.AddLoftLoopSet());
        const ZOxLOOP loop = zox::get_all_loops(FaceAt(body, {4, y, 1.5})).front();
        border->SetFaceLoopRequest(new RQxFaceLoopProfileRequest(loop));
        border->SetWeightValue(L"0");
      }
    };
    LoftData data(made);
    pickFaces(data);
    const SmartPtr<RQxLoftCreateRequest> create = new RQxLoftCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    // The C has 30 * 3 = 90 and the loft fills in 4 * 3 * 3 = 36, which gives the whole box.
    EXPECT_NEAR(MeasuresOf(body).volume, 6 * 7 * 3, 1e-6);

    LoftData read(made);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxLoftQueryRequest(&read, create->GetFeature())));
    while (read.GetLoftSetsSize() > 0) read.RemoveLoftSet(0);
    // Goes back to before the loft, where the walls exist again and pickFaces can find them.
    HWX_TRY(made->Rollback(create->GetFeature(), true));
    pickFaces(read);
    HWX_TRY(document->ProcessChangeRequest(new RQxLoftEditRequest(&read, create->GetFeature())));
    EXPECT_NEAR(MeasuresOf(body).volume, 6 * 7 * 3, 1e-6);
    return {};
  });
}

TEST_F(LoftDialog, SpansEdges) {
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 4, 4, 2, {0, 0, 1})));
  const UloRef<QNxBody> block = part->GetPart()->GetSolidBodies().front();
  // Comes before the sections, because solids and surfaces have separate lists and a later switch
  // would hide what was added.
  data.SetIsSurface(true);
  for (const double height : {0., 2.}) {
    auto* section = static_cast<LoftPathSet*>(data.AddLoftPathSet());
    // Two edges that meet at a corner form one path of 4 + 4 = 8. Over a height of 2 the sheet has
    // an area of 16.
    const std::vector<ZOxEDGE> edges = {EdgeAt(block, {0, -2, height}), EdgeAt(block, {2, 0, height})};
    section->SetFaceEdgesRequest(new RQxFaceEdgesProfileRequest({block}, edges));
    section->SetWeightValue(L"0");
  }
  EXPECT_NEAR(MeasuresOf(Create()->GetOutputBody()).area, 16, 1e-9);
}

// A point that follows what it was picked on
TEST_F(LoftDialog, GoesToPoints) {
  data.SetBoolOp(QNxOperationEnum::E_Base);
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 2, 2, {9, 0, 5})));
  const UloRef<QNxBody> block = part->GetPart()->GetSolidBodies().front();
  const SmartPtr<FixedPointReq> work = new FixedPointReq(part->GetPart(), {0, 0, 6});
  ASSERT_OK(part->ProcessChangeRequest(work));
  const TQxScenePath path = TQxScenePath::To(TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part->GetPart()));
  const ZOxEDGE edge = EdgeAt(block, {9, 1, 6});
  // The three picks are at different places but all at height 6. Moving the tip of a pyramid
  // sideways keeps its volume, so 16 * 6 / 3 = 32 holds for each.
  const SmartPtr<GZxSelection> picks[] = {
      new YLxWorkpointSelection({part->GetPart(), work->GetPoint()}, path),
      new KVxVertexSelection(nullptr, zox::get_start_vertex(edge), path),
      new KVxEdgeMidpointSelection(nullptr, edge, path, {9, 1, 6}, {}),
  };
  PickSquare(0, 2);
  auto* tip = static_cast<LoftPointSet*>(data.AddLoftPointSet());
  tip->SetWeightValue(L"0");
  for (const SmartPtr<GZxSelection>& pick : picks) {
    tip->SetSelection(pick);
    EXPECT_NEAR(Preview(), 32, 1e-6);
  }
  // The midpoint was picked last, so the feature has to give a midpoint back when it is read.
  const UloRef<QNxFeature> loft = Create();
  EXPECT_NEAR(Made(), 32, 1e-6);
  LoftData read(part->GetPart());
  read.SetComponentPath(path);
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxLoftQueryRequest(&read, loft)));
  auto* stored = dynamic_cast<LoftPointSet*>(read.GetLoftSet(1));
  ASSERT_TRUE(stored);
  EXPECT_TRUE(dynamic_cast<KVxEdgeMidpointSelection*>(stored->InitializeSelection(&read).Get()));
  stored->SetSelection(picks[0]);
  ASSERT_OK(part->ProcessChangeRequest(new RQxLoftEditRequest(&read, loft)));
  EXPECT_NEAR(Made(), 32, 1e-6);
}

TEST_F(LoftDialog, KnowsWhatIsPicked) {
  LoftSet* a = PickSquare(0, 2);
  LoftSet* b = PickSquare(3, 1);
  const UloRef<QNxSketch> first = static_cast<LoftProfileSet*>(a)->GetSketch();
  EXPECT_EQ(data.IsSketchSelected(first), 1);
  EXPECT_EQ(data.IsSketchSelectedAsRailOrCL(first), 0);
  EXPECT_EQ(data.IsSelectionOk(true), 0);  // a join without a body
  EXPECT_EQ(data.IsSelectionOk(false), 1);
  // Nothing is picked for these two yet, which is enough to make the whole selection not ok.
  LoftSet* c = data.AddLoftPointSet();
  LoftSet* d = data.AddLoftLoopSet();
  EXPECT_EQ(data.IsSelectionOk(false), 0);
  const auto order = [&] {
    return std::vector{data.GetLoftSet(0), data.GetLoftSet(1), data.GetLoftSet(2), data.GetLoftSet(3)};
  };
  // The second index says which set moves, the first where to; with true it goes behind the set
  // there. So a moves to index 2, and then d goes behind b.
  EXPECT_TRUE(data.ReorderSets(2, 0, false));
  EXPECT_EQ(order(), (std::vector{b, c, a, d}));
  EXPECT_TRUE(data.ReorderSets(0, 3, true));
  EXPECT_EQ(order(), (std::vector{b, d, c, a}));
  EXPECT_FALSE(data.ReorderSets(0, 4, true));
  data.SwapLoftSet(0, 3);
  EXPECT_EQ(order(), (std::vector{a, d, c, b}));
  data.SetCurLoftSet(c);
  data.RemoveLoftSet(c);
  EXPECT_EQ(data.GetCurLoftSet(), nullptr);
  // The switch shows the list for surfaces, which is empty. The three sets of the solid are kept
  // and come back with it.
  data.SetIsSurface(true);
  EXPECT_EQ(data.GetLoftSetsSize(), 0u);
  data.AddLoftPathSet();
  EXPECT_EQ(data.GetLoftSetsSize(), 1u);
  data.SetIsSurface(false);
  EXPECT_EQ(data.GetLoftSetsSize(), 3u);

  using Type = LoftData::ESelectionType;
  const std::pair<SmartPtr<GZxSelection>, Type> kinds[] = {
      {new KVxFaceSelection(nullptr, {}, 0, {}, {}, {}, {}, {}), LoftData::E_NotUsable},
      {new KVxEdgeSelection(nullptr, {}, 0, {}, {}, {}), LoftData::E_Edge},
      {new YLxWorkpointSelection({UloRef<QNxPoint3>()}, {}), LoftData::E_Point},
      {new NFxCurvePointSelection(nullptr, nullptr, {}, {}), LoftData::E_PointOnCurve},
      {new H4xCurveSelection(nullptr, nullptr, {}, {}), LoftData::E_Sketch3d},
  };
  // The kind of the pick decides, so picks without any entities will do.
  for (const auto& [pick, type] : kinds) EXPECT_EQ(LoftData::ValidateSelection(pick), type);

  GZxChangeRequest::UsageData usage;
  EXPECT_TRUE(data.GetKRVCustomData(usage));
  std::wstring told;
  for (const auto& [key, value] : usage) told += value + L' ';
  EXPECT_EQ(told, L"0 Solid Join 3 No Rails AllFree Yes ");
}

// They take the area that the loft has there.
TEST_F(LoftDialog, TakesAreaPointsThatHaveNoAreaYet) {
  const UloRef<QNxSketch3d> line = PickRodAlongALine();
  ASSERT_TRUE(data.UpdateAreaGraphPoints());
  data.GetLoftAreaGraphGuide()->GetInternalPointSelectionSet()->Add(
      new H4xCurvePointSelection(line, nullptr, {}, {0, 0, 3}));
  ASSERT_TRUE(data.AddAreaGraphInternalPoint());  // before anything was previewed
  // The added point got neither a scale nor an area. It must not change the rod, whose volume
  // stays 6 * pi.
  EXPECT_NEAR(Preview(), 6 * kPi, 1e-3);
}

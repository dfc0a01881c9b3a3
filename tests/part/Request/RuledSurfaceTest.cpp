/*
 * Tests the ruled surface feature from its recorded lines and its request classes down to the area
 * of the surface body it makes. Most tests use a block of 10 × 6 × 4 with a corner in the origin,
 * so the expected areas can be worked out by hand. Picks go into a RuledSurfaceData, a create or
 * edit request takes that data, and a read request fills it from an existing feature before a
 * further edit. The random steps at the end mix creating and editing.
 */
#include "Request/RuledSurface/RuledSurfaceReq.h"

#include "Request/RuledSurface/RuledSurfacePicks.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/NoEvents.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/FeaturePreview.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/SketchRequests.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"

namespace {
using Lines = std::vector<std::wstring>;
using Type = QNxRuledSurfaceTypeEnum;

// A block of 10 × 6 × 4 with a corner in the origin: its body is 13.2.
const Lines kBlock = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 40 mm" | Operation = Int 1 |; 12)",
};
// Edges and faces pair up by position, so the one top face is named four times, once for each edge
// of the rim. kRim and kCorners end in a separator so that another piece can follow, while kTop
// and kFront close a line.
const std::wstring kRim = L"RuledSurfaceEdges = ENTITYVect @5,0,4 @10,3,4 @5,6,4 @0,3,4 | ",
                   kTop = L"RuledSurfaceFaces = ENTITYVect @5,3,4 @5,3,4 @5,3,4 @5,3,4",
                   kFront =
                       L"RuledSurfaceEdges = ENTITYVect @5,0,0 @10,0,2 @5,0,4 @0,0,2 | "
                       L"RuledSurfaceFaces = ENTITYVect @5,0,2 @5,0,2 @5,0,2 @5,0,2",
                   kCorners = L"RuledSurfaceTrim = Bool true | RuledSurfaceFill = Bool true | ";

// The sweep piece goes straight in front of the distance, so it must bring its own closing
// separator.
std::wstring Line(int type, const std::wstring& distance, bool reverse, const std::wstring& more,
                  const std::wstring& sweep = {}) {
  return L"Create RuledSurface | RuledSurfaceType = Int " + std::to_wstring(type) + L" | " + sweep +
         L"RuledSurfaceDistance = String \"" + distance + L"\" | RuledSurfaceReverse = Bool " +
         (reverse ? L"true" : L"false") + L" | RuledSurfaceChain = Bool true | " + more + L" |; 30";
}

// Gives the first surface body, or an empty reference if there is none. Each test makes a single
// ruled surface, so the first is the one it means.
UloRef<QNxBody> SurfaceOf(KVxPartDoc* document) {
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    if (body->GetType() == OWx::eSurface) return body;
  }
  return {};
}
double AreaOf(KVxPartDoc* document) { return MeasuresOf(SurfaceOf(document)).area; }

// The edges round the top of the block at the end of the part.
void PickTop(RuledSurfaceData& data) {
  const UloRef<QNxBody> body = data.GetContainingPart()->GetSolidBodies().front();
  const ZOxFACE top = FaceAt(body, {5, 3, 4});
  RuledSurfaceRequestUtil::InitEdgeFaceSets(&data, {{EdgeAt(body, {5, 0, 4}), top},
                                                    {EdgeAt(body, {10, 3, 4}), top},
                                                    {EdgeAt(body, {5, 6, 4}), top},
                                                    {EdgeAt(body, {0, 3, 4}), top}});
}
}  // namespace

TEST(RuledSurface, SetsOutFromEdgesOrAPath) {
  const Lines axis = {LR"(YLxGetVectorReq | Origin Axis = String "Z Axis" |; 20)"};
  // What a line makes is referred to by one more than the number at its end: the sketch of 13 is
  // 14.1, the path of 17 is 18.1 and the axis of 20 is 21.1.
  const Lines path = {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 13)",
                      LR"(RQxPolylineReq | Sketch = UloRef 14.1 | Points = DoubleVect 20 0 23 0 23 4 |; 15)",
                      LR"(RQx2dPathCreateReq |; 17)", axis.front()};
  const Lines inSpace = {L"RQxNewSketch3dReq |; 30",
                         LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 20,0,1 23,0,1 23,4,1 |; 31)",
                         L"RQx3dPathCreateReq |; 40", axis.front()};
  const std::wstring vector = L"RuledSurfaceVector = UloRef 21.1 | ", along = L"RuledSurfaceSweepType = Int 1 | ";
  // The rim is 2 × (10 + 6) = 32 long, so upright walls of 1 cm have an area of 32. Tangent strips
  // lie in the plane of the top: outwards they gain four filled corners of 1 × 1, 32 + 4 = 36, or
  // stay at 32 without kCorners. Turned inwards by height / 4 = 1, they are trimmed where they
  // would overlap, 32 - 4 = 28.
  const struct {
    Lines before;
    std::wstring line;
    double area;
  } cases[] = {
      {{}, Line(Type::E_Normal, L"1 cm", false, kCorners + kRim + kTop), 32},
      {{}, Line(Type::E_Tangent, L"1 cm", false, kCorners + kRim + kTop), 36},
      {{}, Line(Type::E_Tangent, L"1 cm", false, kRim + kTop), 32},
      {{}, Line(Type::E_Tangent, L"height / 4", true, kCorners + kRim + kTop), 28},
      {{}, Line(Type::E_Normal, L"1 cm", false, kCorners + kRim + kTop, L"RuledSurfaceSweepType = Int 1 | "), 32},
      {axis, Line(Type::E_Sweep, L"2 cm", false, kCorners + kRim + kTop, vector), 64},
      {path, Line(Type::E_Sweep, L"2 cm", true, L"RuledSurfaceSweepPath2 = UloRef 18.1", along + vector), 14},
      {inSpace, Line(Type::E_Sweep, L"3 cm", false, L"RuledSurfaceSweepPath3 = UloRef 41.1", along + vector), 21},
  };
  // Sweeping the rim by 2 gives 64. Both paths are 3 + 4 = 7 long, so 2 cm gives 14 and 3 cm gives
  // 21. The sweep type in the fifth case changes nothing, since a normal surface is no sweep.
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.line));
    Part part;
    Lines lines = kBlock;
    lines.insert(lines.end(), test.before.begin(), test.before.end());
    lines.push_back(test.line);
    ASSERT_OK(Replay(part, lines));
    EXPECT_NEAR(AreaOf(part), test.area, 1e-6);
    // The block keeps its 10 × 6 × 4 = 240, and the surface is a second body without volume.
    ExpectVolumes(part, {240, 0});
    ExpectStored(part);
  }
}

TEST(RuledSurface, FollowsItsBodyAndItsParameters) {
  Part part;
  Lines lines = kBlock;
  lines.push_back(Line(Type::E_Tangent, L"reach = 1 cm", false, kCorners + kFront));
  ASSERT_OK(Replay(part, lines));
  // The strips lie round the front face of 10 × 4: 2 × 14 × 1 and four corners of 1 × 1 give 32.
  EXPECT_NEAR(AreaOf(part), 2 * (10 + 4) + 4, 1e-6);
  // The strip beside the right edge must keep its name through both edits. The point stays on it,
  // since x = 10.5 is within a reach of 1 and of 2.
  const zox::EntityName name = FaceAt(SurfaceOf(part), {10.5, 0, 2}).Name();
  const auto edit = [&](const wchar_t* name, const wchar_t* text) { return Edit(part, name, text); };
  EXPECT_OK(edit(L"height", L"60 mm"));
  EXPECT_NEAR(AreaOf(part), 2 * (10 + 6) + 4, 1e-6);
  EXPECT_OK(edit(L"reach", L"2 cm"));
  // With the face now 10 × 6 and a reach of 2, the strips have 2 × 16 × 2 = 64 and the corners 4 ×
  // 2 × 2 = 16, together 80.
  EXPECT_NEAR(AreaOf(part), 4 * (10 + 6) + 16, 1e-6);
  EXPECT_EQ(FaceAt(SurfaceOf(part), {10.5, 0, 4}).Name(), name);
  // The edit fails, yet the feature stays in the part and is marked as not healthy.
  EXPECT_FALSE(edit(L"reach", L"0 cm").IsOk());
  EXPECT_FALSE(part->GetPart()->GetAllFeatures().back()->IsHealthy());
}

TEST(RuledSurface, IsReadEditedAndReplayed) {
  Part part;
  const auto run = [](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> model = document->GetPart();
    // The last argument is the centre of the block, so (5, 3, 2) puts a corner in the origin,
    // where PickTop expects it.
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4, {5, 3, 2})));
    const NoEvents silence;
    RuledSurfaceData data(model);
    EXPECT_EQ(data.GetDistance(), L"10 mm");
    EXPECT_EQ(data.GetAngle(), L"0 deg");
    data.SetRuledSurfaceType(Type::E_Tangent);
    PickTop(data);
    const SmartPtr<RQxRuledSurfaceCreateRequest> create = new RQxRuledSurfaceCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    EXPECT_EQ(data.GetFeature(), create->GetFeature());
    EXPECT_NEAR(AreaOf(document), 36, 1e-6);

    RuledSurfaceData read(model);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxRuledSurfaceReadRequest(&read, create->GetFeature())));
    EXPECT_EQ(read.GetRuledSurfaceType(), Type::E_Tangent);
    EXPECT_EQ(read.GetEdgeSelSet()->Count(), 4u);
    // Four pairs, but one highlighted face, because they share the top.
    EXPECT_EQ(read.GetHighlightSelSet()->Count(), 1u);
    EXPECT_EQ(read.GetEdgeFacePair(1)->GetEdge(), data.GetEdgeFacePair(1)->GetEdge());
    EXPECT_EQ(read.GetEdgeFacePair(1)->GetFace(), data.GetEdgeFacePair(1)->GetFace());
    // Pair 0 is the front edge, which leaves 6 + 10 + 6 = 22. At 90 degrees the strips stand
    // upright and have no corners to fill or trim, so 2 cm gives 44.
    read.RemoveEdgeFacePair(0);
    read.SetDistance(L"2 cm");
    read.SetAngle(L"90 deg");
    read.SetIsReverse(true);
    return document->ProcessChangeRequest(new RQxRuledSurfaceEditRequest(&read, create->GetFeature()));
  };
  ExpectReplays(part, run);
  EXPECT_NEAR(AreaOf(part), 2 * (6 + 10 + 6), 1e-6);
  ExpectVolumes(part, {240, 0});
  ExpectStored(part);
}

// Its angle came later.
TEST(RuledSurface, GetsAnAngleByAnEdit) {
  Part part;
  Lines lines = kBlock;
  lines.push_back(Line(Type::E_Tangent, L"1 cm", false, kCorners + kRim + kTop));
  ASSERT_OK(Replay(part, lines));
  const UloRef<QNxFeature> ruled = part->GetPart()->GetAllFeatures().back();
  {
    // Empties the angle state, so that the feature looks like one stored without it. The change is
    // committed before the requests below use the feature.
    UloTransaction transaction(L"Age");
    ruled->SetState(QNxRuledSurfaceState::kAngle, nullptr);
    transaction.Commit();
  }
  RuledSurfaceData data(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxRuledSurfaceReadRequest(&data, ruled)));
  data.SetAngle(L"90 deg");
  ASSERT_OK(part->ProcessChangeRequest(new RQxRuledSurfaceEditRequest(&data, ruled)));
  // The edit has to create the state that was missing. Upright walls leave no corners to fill, so
  // the area falls from 36 to 32.
  EXPECT_TRUE(ruled->GetStates()[QNxRuledSurfaceState::kAngle]);
  EXPECT_NEAR(AreaOf(part), 32, 1e-6) << "upright";
}

// An edit makes an other kind of it: what it took is free again.
TEST(RuledSurface, TakesTheSketchOfItsPath) {
  Part part;
  UloRef<QNxPlanarSketch> sketch;
  UloRef<QNxFeature> feature;
  const auto run = [&](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> model = document->GetPart();
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 10, 6, 4, {5, 3, 2})));
    sketch = document->GetBaseSketch();
    HWX_TRY(document->ProcessChangeRequest(new RQxPolylineReq(sketch, {{20, 0}, {23, 0}, {23, 4}})));
    RuledSurfaceData data(model);
    data.SetRuledSurfaceType(Type::E_Sweep);
    data.SetRuledSurfaceSweepType(QNxRuledSurfaceUtil::E_FromPath);
    // A geometry of another type gives an empty curve and is passed over. The picks must be in the
    // set before AddToPath builds the path request from it.
    for (const UloRef<QNxGeometry2>& geometry : sketch->GetGeometries()) {
      if (const UloRef<QNxCurve2> curve(geometry); curve) {
        data.GetSketchSelSet()->Add(new NFxCurveSelection(sketch, curve, {}, {}));
      }
    }
    data.SetSketchPathReq(RuledSurfaceRequestUtil::AddToPath(data.GetSketchSelSet()));
    data.SetVectorReq(new YLxGetVectorReq(model));
    data.GetVectorReq()->SetAxis(UloRef<QNxLine3>(YLxWorkFeature::FindInOrigin(model, L"Z Axis")));
    // Reversed, the Z axis points down: a path of 3 + 4 = 7, swept by the default 10 mm, has an
    // area of 7 and its centre at -0.5.
    data.GetVectorReq()->SetReversed(true);
    const SmartPtr<RQxRuledSurfaceCreateRequest> create = new RQxRuledSurfaceCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    feature = create->GetFeature();
    EXPECT_NEAR(AreaOf(document), 7, 1e-6);
    EXPECT_NEAR(MeasuresOf(SurfaceOf(document)).centre.z, -0.5, 1e-6);
    EXPECT_TRUE(sketch->IsConsumed());
    // A sweep along a path leaves these states empty, and its recorded line likewise holds only
    // what this kind uses.
    for (const std::size_t state : {0, 1, 5, 6, 8}) EXPECT_FALSE(feature->GetStates()[state]) << state;
    const std::wstring line = SVxUtil::GetTranscriptMgr()->RecordedLines().back();
    EXPECT_NE(line.find(L"RuledSurfaceSweepPath2"), line.npos);
    for (const wchar_t* key : {L"Trim", L"Fill", L"Edges", L"Faces"}) EXPECT_EQ(line.find(key), line.npos) << key;

    RuledSurfaceData read(model);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxRuledSurfaceReadRequest(&read, feature)));
    EXPECT_TRUE(read.IsSweepWire());
    EXPECT_EQ(read.GetSketchSelSet()->Count(), 2u);
    EXPECT_EQ(read.GetVectorSelSet()->Count(), 1u);
    read.SetDistance(L"2 cm");
    return document->ProcessChangeRequest(new RQxRuledSurfaceEditRequest(&read, feature));
  };
  ExpectReplays(part, run);
  EXPECT_NEAR(AreaOf(part), 14, 1e-6);
  EXPECT_NEAR(MeasuresOf(SurfaceOf(part)).centre.z, -1, 1e-6);
  ExpectStored(part);

  const UloRef<QNxPart> model = part->GetPart();
  // Fresh data, not read from the feature, so nothing of the path is carried into the edit. The
  // rim of 32 by the default 1 cm gives 32.
  RuledSurfaceData edges(model);
  PickTop(edges);
  const UloRef<QNxFeature> ruled = model->GetAllFeatures().back();
  ASSERT_OK(part->ProcessChangeRequest(new RQxRuledSurfaceEditRequest(&edges, ruled)));
  EXPECT_NEAR(AreaOf(part), 32, 1e-6);
  std::vector<UloRef<QNxSketch>> taken;
  ruled->GetSketches(taken);
  EXPECT_TRUE(taken.empty());
  EXPECT_FALSE(ruled->GetStates()[QNxRuledSurfaceState::kPath]);
}

TEST(RuledSurface, RefusesWhatItCannotDo) {
  // Four edges with one face, no picks at all and a point away from the block share one code. A
  // distance must evaluate, must not be zero and must stay within range. A sweep needs a vector,
  // and its references must fit: 99.1 does not exist and 13.2 is the body of the block, not a
  // path. Inward strips of 4 cross on a top that is only 6 wide, and untrimmed strips of 1 overlap
  // at the corners.
  const std::vector<RefusedLines> cases = {
      {Line(Type::E_Normal, L"1 cm", false, kCorners + kRim + L"RuledSurfaceFaces = ENTITYVect @5,3,4"), 0xE04B640A},
      {Line(Type::E_Normal, L"1 cm", false, kCorners), 0xE04B640A},
      {Line(Type::E_Normal, L"1 cm", false,
            L"RuledSurfaceEdges = ENTITYVect @50,0,4 | RuledSurfaceFaces = ENTITYVect @5,3,4"),
       0xE04B640A},
      {Line(Type::E_Normal, L"nothing", false, kCorners + kRim + kTop), 0xE00D01D1},
      {Line(Type::E_Normal, L"0 cm", false, kCorners + kRim + kTop), 0xE00D01D1},
      {Line(Type::E_Normal, L"1e300 cm", false, kCorners + kRim + kTop), 0xE04BF276},
      {Line(Type::E_Sweep, L"1 cm", false, kCorners + kRim + kTop), 0xE00D01D2},
      {Line(Type::E_Sweep, L"1 cm", false, kCorners + kRim + kTop, L"RuledSurfaceVector = UloRef 99.1 | "), 0xE04B63C7},
      {Line(Type::E_Sweep, L"1 cm", false, L"RuledSurfaceSweepPath2 = UloRef 13.2",
            L"RuledSurfaceSweepType = Int 1 | "),
       0xE04B63C7},
      {Line(Type::E_Tangent, L"4 cm", true, kCorners + kRim + kTop), 0xE00D01D3},
      {Line(Type::E_Tangent, L"1 cm", true, kRim + kTop), 0xE00D01D3},  // not trimmed
  };
  ExpectRefused(kBlock, cases);
  Part part;
  ASSERT_OK(Replay(part, kBlock));
  const auto place = [&](const SmartPtr<GZxChangeRequest>& request) {
    const HWxResult result = part->ProcessChangeRequest(request);
    return std::pair(result.Code(), result.Line());
  };
  RuledSurfaceData data(part->GetPart());
  using Place = std::pair<std::uint32_t, int>;
  // Without data a create is refused, while a read succeeds. An edit is refused in the same way
  // for no feature and for one that is not a ruled surface, here the extrusion of the block.
  EXPECT_EQ(place(new RQxRuledSurfaceCreateRequest), Place(0xE04B63C7, 779));
  EXPECT_EQ(place(new RQxRuledSurfaceEditRequest(&data, nullptr)), Place(0xE04B6408, 1262));
  EXPECT_EQ(place(new RQxRuledSurfaceEditRequest(&data, part->GetPart()->GetAllFeatures().front())),
            Place(0xE04B6408, 1262));
  EXPECT_OK(part->ProcessNoTxnRequest(new RQxRuledSurfaceReadRequest));
  EXPECT_EQ(ReplayNext(cases.front().lines.front()).Line(), 736);
}

TEST(RuledSurfacePairs, ChooseAndShowTheirFaces) {
  Part part;
  ASSERT_OK(Replay(part, kBlock));
  const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
  RuledSurfaceData data(part->GetPart());
  const SmartPtr<GZxSelectionSet> shown = data.GetHighlightSelSet();
  RuledSurfaceEdgeFacePair* first = data.AddEdgeFacePair();
  // The edge lies between the top and the front. Setting it picks one of the two faces, and
  // alternating twice comes back to that one. The highlight follows, so it ends with one face and
  // not both.
  first->SetEdge(EdgeAt(body, {5, 0, 4}));
  const ZOxFACE chosen = first->GetFace();
  ASSERT_TRUE(chosen);
  first->AlternateFace();
  const ZOxFACE other = first->GetFace();
  EXPECT_NE(other, chosen);
  first->AlternateFace();
  EXPECT_EQ(first->GetFace(), chosen);
  EXPECT_EQ(shown->Count(), 1u);

  // The next one goes on with the face of its neighbour.
  first->SetFace(FaceAt(body, {5, 3, 4}));
  RuledSurfaceEdgeFacePair* second = data.AddEdgeFacePair();
  second->SetEdge(EdgeAt(body, {10, 3, 4}));
  EXPECT_EQ(second->GetFace(), first->GetFace());
  EXPECT_FALSE(data.IsNewEdgeSelection(second->GetEdge()));
  EXPECT_TRUE(data.IsNewEdgeSelection(EdgeAt(body, {5, 6, 4})));

  // Numbers are not reused: after pairs 1, 2 and 3, removing the second still makes the next one
  // 4. Clearing all pairs starts again at 1, as the copy below shows.
  EXPECT_EQ(data.AddEdgeFacePair()->GetNameIndex(), 3u);
  data.RemoveEdgeFacePair(1);
  EXPECT_FALSE(shown->IsEmpty());  // the first one still has it
  EXPECT_EQ(data.AddEdgeFacePair()->GetNameIndex(), 4u);
  // An index out of range removes nothing, and asking for it gives null.
  data.RemoveEdgeFacePair(7);
  EXPECT_EQ(data.GetEdgeFacePair(7), nullptr);

  GZxSelectionSetMgr& sets = *part->GetSelectionSetMgr();
  {
    // The copy has pairs and a highlight set of its own, so clearing it leaves the three pairs of
    // data alone. When its scope ends, its set is gone from the manager too.
    RuledSurfaceData copy(data);
    copy.TurnOnHighlight();
    EXPECT_EQ(sets.Get(L"HighlightFaceSelectionSet", false), copy.GetHighlightSelSet());
    copy.RemoveEdgeFacePairs();
    EXPECT_EQ(copy.AddEdgeFacePair()->GetNameIndex(), 1u);
  }
  EXPECT_FALSE(sets.Get(L"HighlightFaceSelectionSet", false));
  EXPECT_FALSE(shown->IsEmpty());
  EXPECT_EQ(data.GetEdgeFacePairs().size(), 3u);
  data.RemoveEdgeFacePairs();
  EXPECT_TRUE(shown->IsEmpty());
}

// Another document may be the active one.
TEST(RuledSurfacePairs, AreShownWhereTheUserIs) {
  Part part, other;
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  const auto isShownIn = [](Part& in) { return !!in->GetSelectionSetMgr()->Get(L"HighlightFaceSelectionSet", false); };
  RuledSurfaceData data(part->GetPart()), next(part->GetPart());
  // A highlight goes to the document that is active when it is turned on, not to the one that
  // holds the part. Turning it off must still reach that document after another has become active.
  documents.SetActiveDocument(other);
  data.TurnOnHighlight();
  next.TurnOnHighlight();
  EXPECT_TRUE(isShownIn(other) && !isShownIn(part));
  documents.SetActiveDocument(part);
  next.TurnOffHighlight();
  EXPECT_TRUE(isShownIn(other)) << "of the first one";
  data.TurnOffHighlight();
  EXPECT_FALSE(isShownIn(other));
  next.TurnOnHighlight();
  EXPECT_TRUE(isShownIn(part));
}

TEST(RuledSurfacePicks, BecomeAPathOnlyFromTheFirstCurve) {
  using namespace RuledSurfaceRequestUtil;
  Part part;
  ASSERT_OK(Replay(part, kBlock));
  const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
  const UloRef<QNxPlanarSketch> sketch = part->GetBaseSketch();
  const UloRef<QNxGeometry2> line = *std::ranges::find_if(
      sketch->GetGeometries(), [](const UloRef<QNxGeometry2>& geometry) { return !!UloRef<QNxCurve2>(geometry); });
  const SmartPtr<GZxSelectionSet> picks = new GZxSelectionSet;
  EXPECT_FALSE(AddToPath(picks) || AddToPath2d(picks) || AddToPath3d(picks));
  // With the face in front, the curve behind it does not count. Once the face is removed, the
  // curve comes first and the same set makes a path.
  picks->Add(Picks::Of(part->GetPart(), FaceAt(body, {5, 3, 4})));
  picks->Add(new NFxCurveSelection(sketch, UloRef<QNxCurve2>(line), {}, {}));
  EXPECT_FALSE(AddToPath(picks));
  picks->Remove(picks->First());
  ASSERT_TRUE(AddToPath(picks));
  EXPECT_TRUE(AddToPath(picks)->IsOk());

  RuledSurfaceData data(part->GetPart());
  const ZOxEDGE edge = EdgeAt(body, {5, 0, 4});
  // The set keeps duplicates: one edge given twice counts as two.
  InitEdgeSelSet(&data, {edge, edge});
  EXPECT_EQ(data.GetEdgeSelSet()->Count(), 2u);
}

// A dialog shows a preview at each change.
TEST(RuledSurface, IsMadeAndChangedAfterPreviews) {
  Part part;
  ASSERT_OK(Replay(part, kBlock));
  RuledSurfaceData data(part->GetPart());
  data.SetRuledSurfaceType(Type::E_Sweep);
  const UloRef<QNxBody> body = part->GetPart()->GetBodies().front();
  RuledSurfaceEdgeFacePair* pair = data.AddEdgeFacePair();
  pair->SetEdge(EdgeAt(body, {5, 0, 4}));
  pair->SetFace(FaceAt(body, {5, 0, 2}));
  data.SetVectorReq(new YLxGetVectorReq(part->GetPart()));
  data.GetVectorReq()->SetAxis(part.Origin<QNxLine3>(L"Z Axis"));
  UloRef<QNxFeature> feature;
  for (const wchar_t* distance : {L"1 cm", L"2 cm"}) {
    data.SetDistance(distance);
    // The first round creates, as feature is still empty, and the second edits what the first
    // made. Each call builds a new request from the same data, so the previews must leave that
    // data usable for the real request.
    const auto request = [&]() -> SmartPtr<GZxChangeRequest> {
      if (feature) return new RQxRuledSurfaceEditRequest(&data, feature);
      return new RQxRuledSurfaceCreateRequest(&data);
    };
    for (int i = 0; i < 2; ++i) {
      std::vector<ZOxBODY> seen;
      EXPECT_OK(PreviewBodies(part->GetPart(), request(), seen));
      EXPECT_EQ(seen.size(), 1u);
    }
    ASSERT_OK(part->ProcessChangeRequest(request()));
    // The edge is 10 long and the first character of the distance is its number, so 1 cm gives 10
    // and 2 cm gives 20.
    EXPECT_NEAR(AreaOf(part), 10 * (distance[0] - L'0'), 1e-9);
    feature = part->GetPart()->GetAllFeatures().back();
    // Refills the data from the stored feature, so that the edit in the next round starts from
    // what the part holds.
    ASSERT_OK(part->ProcessQueryRequest(new RQxRuledSurfaceReadRequest(&data, feature)));
  }
}

namespace {
// Both steps end in Choose and differ in where their data comes from: a new surface starts empty,
// an edit starts with what was read from the feature.
struct RandomRuledSurface : RandomSteps {
  using RandomSteps::RandomSteps;

  void MakeRuledSurface() {
    RuledSurfaceData data(part_->GetPart());
    Choose(data);
    Do(new RQxRuledSurfaceCreateRequest(&data));
  }

  void EditRuledSurface() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxRuledSurface::g_guid);
    // With no ruled surface in the part yet, the step makes one, so that it still does something.
    if (!feature) return MakeRuledSurface();
    RuledSurfaceData data(part_->GetPart());
    (void)part_->ProcessQueryRequest(new RQxRuledSurfaceReadRequest(&data, feature));
    Choose(data);
    Do(new RQxRuledSurfaceEditRequest(&data, feature));
  }

 private:
  // From one or two edges, or from a line or an arc of a sketch.
  void Choose(RuledSurfaceData& data) {
    data.SetRuledSurfaceType(static_cast<QNxRuledSurfaceTypeEnum::RuledSurfaceTypeValue>(Below(3)));
    data.SetRuledSurfaceSweepType(static_cast<QNxRuledSurfaceUtil::SweepType>(Below(2)));
    // This can come out as 0 cm, which a ruled surface refuses, so failing requests are part of
    // the mix.
    data.SetDistance(std::to_wstring(Below(5)) + L" cm");
    data.SetAngle(std::to_wstring(30 * Below(4)) + L" deg");
    data.SetIsReverse(Below(2));
    data.SetIsTrim(Below(4));
    data.SetIsFillCorner(Below(2));
    if (data.IsSweep()) {
      data.SetVectorReq(new YLxGetVectorReq(part_->GetPart()));
      data.GetVectorReq()->SetAxis(InOrigin<QNxLine3>(Below(2) ? L"Z Axis" : L"X Axis"));
    }
    if (data.IsSweepWire()) {
      // A path takes the place of the edges, hence the return. Its first segment is at least 1
      // long, because the middle point starts at x = 1.
      return data.SetSketchPathReq(NewPath(AnyPlane(), {{0, 0}, {1.0 + Below(3), 0}, {3, 2}}));
    }
    // In an edit the pairs that were read are still there: either they go, or the new edge joins
    // them. An edge that already has a pair is not added a second time.
    if (Below(2)) data.RemoveEdgeFacePairs();
    const ZOxEDGE edge = AnyEdge(AnyBody());
    if (edge && data.IsNewEdgeSelection(edge)) data.AddEdgeFacePair()->SetEdge(edge);
  }
};
const RandomStep kRandom[] = {{"ruled surface", 2, &RandomRuledSurface::MakeRuledSurface},
                              {"edit ruled surface", 1, &RandomRuledSurface::EditRuledSurface}};
}  // namespace

/*
 * Checks what a draft dialog offers and shows before a draft is made: the edge picked along with a
 * face, the faces that may lean, the glyphs, the parting line in a preview packet and the usage
 * data. A fixture puts a block into a part and ties a FaceDraftData to it; the tests set type and
 * pull, change the selection sets and look at what the data made of that. Where picks are to bring
 * edges and glyphs along, the observers are attached before the first face is added. The arrow
 * head is tested without the fixture, against a draw target that records its points.
 */
#include "Request/Taper/FaceDraftPreview.h"

#include <numbers>

#include "Request/Taper/FaceDraftPrePreview.h"
#include "gz/SVxUtil.h"
#include "qn/feature/QNxFeaturePreviewPacket.h"
#include "support/Bodies.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxDisplayCurves.h"
#include "tq/TQxDrawTarget.h"
#include "tq/TQxSVxClientContext.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/YLxWorkFeature.h"
#include "yl/select/KVxBodyNodeSelection.h"

namespace {
using Type = FaceDraftData::EDraftType;

// A dialog on a block of 10 by 8 by 5 about the origin, which is drafted upwards.
struct FaceDraftDialog : testing::Test {
  // The comma runs Block() before part.Get() is handed on, so the block is there when data is
  // constructed. This relies on part being declared, and so constructed, ahead of data. The
  // reference body is still empty then and is filled below, once there is a body to find.
  FaceDraftDialog() : data((Block(), part.Get()), part->GetPart()) {
    data.SetPartNode(TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part->GetPart()));
    data.SetDraftVector({0, 0, 1});
    body = part->GetPart()->GetBodies().front();
  }
  void Block() { EXPECT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 8, 5))); }

  // The point goes into the pick as well, as the place where the user clicked: {5, 0, -2} is 0.5
  // above the lower edge of the side and 4.5 below the upper one.
  SmartPtr<GZxSelection> Face(const WrgPoint3d& at) {
    SmartPtr<GZxSelection> pick = Picks::Of(part->GetPart(), FaceAt(body, at));
    dynamic_cast<TQxSelection*>(pick.Get())->SetClosestPoint(at);
    return pick;
  }
  SmartPtr<GZxSelection> Edge(const WrgPoint3d& at) { return Picks::Of(part->GetPart(), EdgeAt(body, at)); }
  std::size_t Picked() { return data.GetSelectionSet()->Count(); }

  Part part;
  UloRef<QNxBody> body;
  FaceDraftData data;
};

// An item of another type gives an empty reference and is left out. The others keep their order in
// the list, on which the tests rely that take the first or second line by index.
template <class Item>
std::vector<UloRef<Item>> ItemsOf(const UloRef<TQxDisplayList>& list) {
  std::vector<UloRef<Item>> found;
  for (const auto& item : list->GetItems()) {
    if (UloRef<Item> one(item); one) found.push_back(one);
  }
  return found;
}
}  // namespace

TEST_F(FaceDraftDialog, FindsWhatKeepsAPickedFace) {
  // Attached ahead of the first pick, because edge and glyph come as an answer to the change of
  // the selection set.
  data.AddFaceObservers();
  const SmartPtr<GZxSelection> side = Face({5, 0, -2}), next = Face({0, 4, -2});
  data.GetSelectionSet()->Add(side);
  ASSERT_EQ(Picked(), 2u);  // with its lower edge
  EXPECT_TRUE(data.GetEdgeSelectionSet()->Contains(Edge({5, 0, -2.5})));
  EXPECT_EQ(data.GetAngPreviewNode()->GetGlyphs().size(), 1u);
  data.GetSelectionSet()->Add(next);
  EXPECT_EQ(Picked(), 4u);

  // The set falls from 4 to 2: the face takes its own edge with it, while the other face and its
  // edge stay.
  data.GetSelectionSet()->Remove(side);
  EXPECT_EQ(Picked(), 2u);
  data.GetSelectionSet()->Remove(Edge({0, 4, -2.5}));  // with the face that it kept
  EXPECT_EQ(Picked(), 0u);
  EXPECT_TRUE(data.GetFaceSelectionSet()->IsEmpty());
  EXPECT_TRUE(data.GetAngPreviewNode()->GetGlyphs().empty());
}

TEST_F(FaceDraftDialog, LeavesNothingWhenItIsDropped) {
  // Children of the part node show whether a preview node is attached, and objects in the
  // transient segment whether a glyph was left over. Both are compared with counts from the same
  // test, so what the fixture holds doesn't matter.
  const auto count = [&] {
    return std::pair(data.GetPartNode()->GetChildren().size(), Ulo::TransientSegment()->CountObjects());
  };
  const auto before = count();
  {
    // A second data object on the same part and node, in a scope of its own, so that its
    // destructor runs before the last count.
    FaceDraftData dropped(part, part->GetPart());
    dropped.SetPartNode(data.GetPartNode());
    dropped.SetDraftVector({0, 0, 1});
    dropped.AddFaceObservers();
    dropped.GetSelectionSet()->Add(Face({5, 0, -2}));
    const auto shown = count();
    EXPECT_EQ(shown.first, before.first + 1);
    // Each turn builds the graphics anew. If the former glyphs stayed, the transient count would
    // grow with each turn and differ from the one taken before the loop.
    for (const auto type : {Type::E_FixedPlane, Type::E_FixedEdge}) {
      dropped.SetDraftType(type);
      dropped.RebuildGraphics();
    }
    EXPECT_EQ(count(), shown) << "the glyphs before are gone";
    dropped.DisconnectAngPreviewNode();
    EXPECT_EQ(count().first, before.first);
    // Attached again, so that the destructor meets a connected node and has to take it out of the
    // part node itself.
    dropped.ReconnectAngPreviewNode();
  }
  EXPECT_EQ(count(), before);
}

TEST_F(FaceDraftDialog, AskForNoEdgeWhereNoneIsNeeded) {
  data.SetDraftType(Type::E_PartingLine);
  data.AddFaceObservers();
  data.GetSelectionSet()->Add(Face({5, 0, -2}));
  EXPECT_EQ(data.GetFaceSelectionSet()->Count(), 1u);
  EXPECT_TRUE(data.GetEdgeSelectionSet()->IsEmpty());
  EXPECT_TRUE(data.GetPreviewMap().empty());
}

TEST_F(FaceDraftDialog, KnowsWhichFacesCanLean) {
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Cylinder(part->GetPart(), 1, 3, {20, 0, 0})));
  const UloRef<QNxBody> round = part->GetPart()->GetBodies().back();
  // The side looks along x and the top along z, so a pull along z suits the side and a pull along
  // x the top. The wall is the round face of the cylinder, which stands upright at x = 20 with a
  // radius of 1.
  const ZOxFACE side = FaceAt(body, {5, 0, 0}), top = FaceAt(body, {0, 0, 2.5}), wall = FaceAt(round, {21, 0, 1});
  const struct {
    Type type, subtype;
    WrgVector3d pull;
    bool side, top, wall;
  } cases[] = {
      {Type::E_FixedEdge, Type::E_NoFacesYet, {0, 0, 1}, true, false, true},
      {Type::E_FixedEdge, Type::E_FacesPicked, {1, 0, 0}, false, true, false},
      {Type::E_FixedEdge, Type::E_Shadow, {0, 0, 1}, false, false, false},  // the block has no round edges
      {Type::E_FixedEdge, Type::E_Shadow, {1, 0, 0}, false, false, true},
      {Type::E_FixedPlane, Type::E_NoFacesYet, {0, 0, 1}, true, false, true},
      {Type::E_PartingLine, Type::E_FacesPicked, {1, 0, 0}, false, true, true},
      {Type::E_NoFacesYet, Type::E_NoFacesYet, {0, 0, 1}, false, false, false},
  };
  // The set passed in is new and empty, so a face is judged by type, subtype and pull alone and
  // not by faces picked earlier.
  const auto isValid = [&](const ZOxFACE& face) {
    const SmartPtr<GZxSelection> pick = Picks::Of(part->GetPart(), face);
    return data.ValidFace(dynamic_cast<KVxFaceSelection*>(pick.Get()), nullptr, new GZxSelectionSet);
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    // The data is shared by the cases, so type, subtype and pull are set anew for each of them.
    data.SetDraftType(test.type);
    data.SetDraftSubType(test.subtype);
    data.SetDraftVector(test.pull);
    EXPECT_EQ(isValid(side), test.side);
    EXPECT_EQ(isValid(top), test.top);
    EXPECT_EQ(isValid(wall), test.wall);
  }
  // The first valid one decides about the body.
  data.SetDraftType(Type::E_FixedPlane);
  data.SetDraftVector({0, 0, 1});
  const SmartPtr<GZxSelectionSet> candidates = new GZxSelectionSet, invalid = new GZxSelectionSet;
  // The order matters. The top is at right angles to the pull and fails, the side is the first
  // valid face and settles on the block, and the wall then fails as part of the cylinder, though
  // it could lean by itself. That makes 2 invalid ones.
  for (const ZOxFACE& face : {top, side, wall}) candidates->Add(Picks::Of(part->GetPart(), face));
  data.PopulateInValidFaces(candidates, invalid);
  EXPECT_EQ(invalid->Count(), 2u);
}

TEST_F(FaceDraftDialog, ShowsHowAFaceWillTurn) {
  const UloRef<TQxDisplayList> parent = data.GetTQxDisplayObj();
  const ZOxFACE side = FaceAt(body, {5, 0, 0});
  const auto pick = SmartPtr<TQxSelection>(dynamic_cast<TQxSelection*>(Edge({5, 0, -2.5}).Get()));
  const auto glyph = FaceDraftGlyphs::MakeFixedEdgeGlyph(side, pick, {0, 0, 1}, parent);
  ASSERT_TRUE(glyph);
  const auto lines = ItemsOf<TQxDisplayLine>(glyph);
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0]->GetEnd() - lines[0]->GetStart(), WrgVector3d(0, 0, 1));
  // The first line follows the pull, the second leans by 45 degrees towards the inside of the
  // block. The arc between them measures 45 - 20 = 25 degrees, which is pi * (1/4 - 1/9).
  EXPECT_EQ(lines[1]->GetEnd() - lines[1]->GetStart(), WrgVector3d(-1, 0, 1));
  const auto arc = ItemsOf<TQxDisplayOpenArc>(glyph).at(0)->GetArc();
  EXPECT_NEAR(arc.angle, std::numbers::pi * (0.25 - 1 / 9.0), 1e-9);
  EXPECT_EQ(ItemsOf<FaceDraftArrowHead>(glyph).size(), 1u);
  const auto back = FaceDraftGlyphs::MakeFixedEdgeGlyph(side, pick, {0, 0, -1}, parent);
  // The end is measured from where the slanted line of the first glyph starts. With the pull
  // turned round, the line goes to +1 in x instead of -1, so out of the block.
  EXPECT_EQ(ItemsOf<TQxDisplayLine>(back)[1]->GetEnd() - lines[1]->GetStart(), WrgVector3d(1, 0, 1));

  // A plane through the face turns both sides, one beside it none.
  const auto heads = [&](double height) {
    return ItemsOf<FaceDraftArrowHead>(FaceDraftGlyphs::MakeFixedPlaneGlyph(side, {0, 0, height}, {0, 0, 1}, parent))
        .size();
  };
  // The face reaches from -2.5 to 2.5. A plane at 0 leaves a part of it on both sides and gives
  // two heads; at the lower edge or below it the face lies on one side and gives one.
  EXPECT_EQ(heads(0), 2u);
  EXPECT_EQ(heads(-2.5), 1u);
  EXPECT_EQ(heads(-4), 1u);
}

namespace {
struct DrawnFan : TQxDrawTarget {
  void SetState(std::uint32_t state) override { states.push_back(state); }
  double GetScale(double length, int) const override { return length * scale; }
  const WrgMatrix3d& GetModelMatrix() const override { return matrix; }
  void SetModelMatrix(const WrgMatrix3d& to) override { matrix = to; }
  void SetSurfaceStrategy(bool, double) override {}
  void DrawFan(const std::vector<WrgPoint3d>& points, const std::vector<HQxVector3f>& normals) override {
    EXPECT_EQ(points.size(), normals.size());
    // Points are kept as the matrix of this moment places them, since the head sets a model matrix
    // for drawing and puts the former one back afterwards.
    for (const WrgPoint3d& point : points) drawn.push_back(matrix * point);
  }

  double scale = 1;
  WrgMatrix3d matrix;
  std::vector<std::uint32_t> states;
  std::vector<WrgPoint3d> drawn;
};
}  // namespace

TEST(FaceDraftArrowHead, KeepsItsSizeOnTheScreen) {
  // The scale turns a length in the model into one on the screen. A scale of 0 has no inverse, and
  // the head is then expected in the size it has at scale 1.
  for (const double scale : {1.0, 4.0, 0.0}) {
    DrawnFan target;
    target.scale = scale;
    TQxGraphicsContext context;
    context.SetDrawTarget(&target);
    const UloRef<FaceDraftArrowHead> head(
        Ulo::New<FaceDraftArrowHead>(Ulo::TransientSegment(), WrgPoint3d(1, 0, 0), WrgVector3d(1, 0, 0)));
    head->OnDraw(&context, nullptr);
    ASSERT_EQ(target.drawn.size(), 10u);
    EXPECT_EQ(target.drawn[0], WrgPoint3d(1, 0, 0));
    // With the tip at x = 1, the base lies at 1 - 12 = -11 for scale 1, at 1 - 3 = -2 for scale 4
    // and at -11 again for scale 0.
    const double length = 12 / (scale > 0 ? scale : 1);
    EXPECT_NEAR(target.drawn[1].x, 1 - length, 1e-9);
    EXPECT_EQ(target.matrix, WrgMatrix3d());
    EXPECT_EQ(target.states, (std::vector<std::uint32_t>{58, 0}));

    const auto meets = [&](const WrgPoint3d& from, const WrgPoint3d& to) {
      TQxDLSelectionContext pick({from, to}, 0.1);
      WrgPoint3d hit;
      return head->OnQualify(&pick, hit);
    };
    // At x = 0, behind the tip, the first line passes the axis by 0.05, within the 0.1 given to
    // the context. The second passes by 5 and misses. The third runs along the axis itself and
    // isn't taken either.
    EXPECT_TRUE(meets({0, 0.05, 9}, {0, 0.05, -9}));
    EXPECT_FALSE(meets({0, 5, 9}, {0, 5, -9}));
    EXPECT_FALSE(meets({9, 0, 0}, {-9, 0, 0}));
    Ulo::Delete(head);
  }
}

TEST_F(FaceDraftDialog, PutsItsPartingLineIntoThePreview) {
  const UloRef<QNxPlanarSketch> sketch = part->GetBaseSketch();
  ASSERT_OK(part->ProcessChangeRequest(new RQxPolylineReq(sketch, {{-9, 0}, {9, 0}})));
  const SmartPtr<RQx2dPathCreateReq> path = new RQx2dPathCreateReq;
  path->SetSketch(sketch);
  data.SetPathRequest(path);
  data.SetSplitTool(FaceDraftData::E_Path2d);
  // The packet is handed over by pointer and filled while the request runs, so it has to outlive
  // the request. ASSERT_OK returns from the lambda, not from the test.
  const auto run = [&](QNxTaperEdgePreviewPacket& packet) {
    const SmartPtr<RQxFaceDraftPrePreviewRequest> request =
        new RQxFaceDraftPrePreviewRequest(UloRef<QNxFeature>(), data.GetPartNode(), &packet);
    request->SetDraftData(&data);
    ASSERT_OK(part->ProcessChangeRequest(request));
  };
  QNxTaperEdgePreviewPacket none, packet;
  run(none);  // a draft about edges
  EXPECT_EQ(none.GetFixedObjectType(), 0);
  data.SetDraftType(Type::E_PartingLine);
  run(packet);
  EXPECT_EQ(packet.GetFixedObjectType(), 4);
  ASSERT_TRUE(packet.GetPartingLineWireSet());
  EXPECT_EQ(packet.GetPartingLineWireSet()->GetWires().size(), 1u);
  EXPECT_TRUE(data.GetPath());
}

TEST_F(FaceDraftDialog, TellsHowItWasUsed) {
  data.SetDraftType(Type::E_PartingLine);
  data.SetDraftDirection(FaceDraftData::E_Symmetric);
  for (const WrgPoint3d& at : {WrgPoint3d(5, 0, 0), {-5, 0, 0}, {0, 4, 0}}) data.AddFace(FaceAt(body, at));
  GZxChangeRequest::UsageData usage;
  EXPECT_TRUE(data.GetKRVCustomData(usage));
  EXPECT_EQ(usage, (GZxChangeRequest::UsageData{{L"AFaceDraftUIData", L"0"},
                                                {L"AFaceDraftType", L"PartingLine"},
                                                {L"AFaceDraftFaceCount", L"3"},
                                                {L"AFaceDraftDirection", L"Symmetric"},
                                                {L"AFaceDraftAutoFaceChain", L"Yes"},
                                                {L"AFaceDraftAutoBlending", L"Yes"}}));
  // A text that is no number gives the same "0" as an angle of zero. Other values come out in
  // radians.
  EXPECT_EQ(data.EvaluateValue(L"none", data.GetDraftUnit()), L"0");
  EXPECT_EQ(data.EvaluateValue(L"0 deg", data.GetDraftUnit()), L"0");
  EXPECT_EQ(data.EvaluateValue(L"1 rad", data.GetDraftUnit()), L"1.000000e+00");
}

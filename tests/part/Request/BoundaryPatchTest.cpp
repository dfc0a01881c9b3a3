/*
 * Makes boundary patches, either by replaying recorded request lines or by filling the data
 * objects behind the dialog, and measures the surfaces that result. Patch lines are put together
 * by small string helpers and appended to a common start of sketches, profiles and a cylinder. The
 * tests that fill data by hand keep one order: a boundary is added and made current, then a set,
 * then the picks, and at last a preview or a request takes the data. Expected areas follow from
 * the start shapes, and a refusal is known by the code 0xE04B63BB. Steps for random series stand
 * at the end.
 */
#include <numbers>

#include "Request/BoundaryPatch/BP3dRequest.h"
#include "Request/BoundaryPatch/BoundaryPatchRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxPatchAttributes.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/select/H4xCurveSelection.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "zo/cut/Sheets.h"

namespace {
using Lines = std::vector<std::wstring>;
constexpr double kPi = std::numbers::pi;

// The outline of a sheet of 10 × 6 in a sketch and in space, and a cylinder of radius 2 and height 4 beside it
const Lines kStart = {
    L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10",
    L"NFxProfileCreateReq |; 20",
    L"RQxNewSketch3dReq |; 30",
    LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 0,0,5 10,0,5 10,6,5 0,6,5 0,0,5 |; 40)",
    L"RQxProfile3dCreateReq |; 50",
    LR"(RQxBaseCreateRequest | Shape = String "Cylinder" | Size = DoubleVect 2 4 | Position = Point3 20,0,0 |; 60)",
    L"RQxFaceEdgesProfileRequest | Edges = ENTITYVect @22,0,4 |; 70"};

std::wstring Patch(const std::wstring& profile, bool flat) {
  return L"Create BoundaryPatch | Profile Type = Bool " + std::wstring(flat ? L"true" : L"false") +
         L" | BoundaryPatch Profile = UloRef " + profile + L" |; 80";
}

// A set of edges or curves of the only boundary
std::wstring Set(int number, int condition, const std::wstring& weight, int type, const std::wstring& pieces) {
  // The suffix holds the boundary, here 0, and then the set, so the first set gets "_0_0".
  const std::wstring at = L"_0_" + std::to_wstring(number);
  std::wstring keys = pieces;
  // The caller writes a tilde where the suffix belongs: "Segment Curve2~_3" of set 0 becomes
  // "Segment Curve2_0_0_3". The search goes on from the place just replaced, and as the suffix has
  // no tilde itself, the loop comes to an end.
  for (std::size_t i = 0; (i = keys.find(L'~', i)) != std::wstring::npos;) keys.replace(i, 1, at);
  return L" | Segment Condition" + at + L" = Int " + std::to_wstring(condition) + L" | Segment Weight" + at +
         L" = String \"" + weight + L"\" | Segment Type" + at + L" = Int " + std::to_wstring(type) + L" | " + keys;
}
// The keys must begin with their own separator, as the text from Set does, because they are joined
// on directly. A caller that passes its own last argument replaces the whole guide rail part and
// so has to give the count as well.
std::wstring Patch3d(int sets, const std::wstring& keys, const std::wstring& more = L" | GuideRail Count = Int 0") {
  return L"Create BoundaryPatch3D Request | Uses Profile = Bool false | Loop Count = Int 1 | SelSet Count_0 = Int " +
         std::to_wstring(sets) + keys + LR"( | Tension = String "0")" + more + L" |; 80";
}
// Edges and faces are named by a point on them. With the axis at x = 20 and a radius of 2, (22, 0,
// 4) lies on the top rim, and (22, 0, 2) on the wall halfway up, the face that meets the patch
// there.
const std::wstring kRim =
    L"Segment Count~ = Int 1 | EdgeVector~ = ENTITYVect @22,0,4 | FaceVector~ = ENTITYVect @22,0,2";
// Sets of edges go with segment type 0, while the sets of sketch curves in the tests below pass 1.
std::wstring Rim(int condition, const std::wstring& weight) { return Patch3d(1, Set(0, condition, weight, 0, kRim)); }

// Gives the first surface in the part, or an empty reference if there is none. It can't tell two
// patches in one part apart, so a test that makes several has to pick its body another way.
UloRef<QNxBody> SurfaceOf(KVxPartDoc* document) {
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    if (body->GetType() == OWx::eSurface) return body;
  }
  return {};
}
double AreaOf(KVxPartDoc* document) { return MeasuresOf(SurfaceOf(document)).area; }

Lines With(const std::wstring& line) {
  Lines lines = kStart;
  lines.push_back(line);
  return lines;
}
}  // namespace

// An area of 0 in the table marks a line that must be refused, and the other numbers are the areas
// to expect. The outline gives 10 · 6 = 60, and the flat disc in the rim gives π · 2² = 12.566.
TEST(BoundaryPatch, FillsProfilesAndBoundaries) {
  const std::wstring curves =
      L"Segment Count~ = Int 4 | Segment Curve2~_0 = UloRef 11.1 | Segment Curve2~_1 = UloRef 11.2 | "
      L"Segment Curve2~_2 = UloRef 11.3 | Segment Curve2~_3 = UloRef 11.4";
  const std::wstring three =
      L"Segment Count~ = Int 3 | Segment Curve2~_0 = UloRef 11.1 | Segment Curve2~_1 = UloRef 11.2 | "
      L"Segment Curve2~_2 = UloRef 11.3";
  const struct {
    std::wstring line;
    double area;
  } cases[] = {
      {Patch(L"21.1", true), 60},
      {Patch(L"51.1", false), 60},
      {Patch(L"71.1", false), 4 * kPi},
      {Patch3d(1, Set(0, 0, L"1", 1, curves)), 60},
      {Patch3d(1, Set(0, 0, L"1", 1, three)), 60},  // open, and closed with a line
      {L"Create BoundaryPatch3D Request | Uses Profile = Bool true | BPProfile = UloRef 21.1 |; 80", 60},
      {Rim(0, L"not used"), 4 * kPi},
      {Rim(1, L"0"), 23.616},  // a dome
      {Rim(1, L"0.5"), 31.758},
      {Patch3d(1, Set(0, 0, L"1", 0, kRim), L" | GuideRail Count = Int 1 | GuideRail Point3Vector = UloRefVect 41.1"),
       0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.line));
    // A fresh part for each case keeps the numbers in the lines valid and leaves one surface for
    // AreaOf to find.
    Part part;
    ASSERT_EQ(Replay(part, With(test.line)).Code(), test.area > 0 ? 0u : 0xE04B63BB);
    if (test.area == 0) continue;
    // Areas of 60 are held to 1e-6. The domes are compared with figures rounded to three places,
    // which a tolerance that tight would not accept.
    EXPECT_NEAR(AreaOf(part), test.area, test.area == 60 ? 1e-6 : 1e-2);
    ExpectStored(part);
  }
}

TEST(BoundaryPatch, IsReadAndEdited) {
  Part part;
  // "reach = 0.5" sets the weight and also names its parameter, so that the test can change it
  // later from outside the feature.
  ASSERT_OK(Replay(part, With(Rim(1, L"reach = 0.5"))));
  const double area = AreaOf(part);
  // Reads the newest feature into fresh data, applies the change and sends the data back to the
  // same feature. What one edit changed reaches the next by way of the part, not through a data
  // object that is kept.
  const auto edit = [&](auto change) {
    const UloRef<QNxFeature> feature = part->GetPart()->GetAllFeatures().back();
    BP3dData data(part->GetPart());
    EXPECT_OK(part->ProcessNoTxnRequest(new RQxBP3dReadDataRequest(&data, feature)));
    change(data);
    return part->ProcessChangeRequest(new RQxBP3dEditRequest(&data, feature));
  };
  // The data shows the plain value "0.5", without the name. This first edit changes nothing, so
  // the area must come out the same to 1e-9.
  ASSERT_OK(edit([](BP3dData& data) {
    EXPECT_TRUE(data.GetCurrentBoundary()->IsClosed());
    EXPECT_EQ(data.GetCurBP3dSet()->GetBoundaryCondition(), 1);
    EXPECT_EQ(data.GetCurBP3dSet()->GetWeightValue(), L"0.5");
  }));
  EXPECT_NEAR(AreaOf(part), area, 1e-9);
  // This also proves that the edit before it kept the tie to the parameter: had the weight become
  // a bare 0.5, a new value of reach would leave the area as it was.
  ASSERT_OK(Edit(part, L"reach", L"0"));
  EXPECT_NEAR(AreaOf(part), 23.616, 1e-2);
  ExpectReplays(
      part, [&](KVxPartDoc*) { return edit([](BP3dData& data) { data.GetCurBP3dSet()->SetBoundaryCondition(0); }); });
  // Condition 0 takes the dome back to the flat disc, whatever the weight says.
  EXPECT_NEAR(AreaOf(part), 4 * kPi, 1e-6);
  ExpectUndone(part, [&](KVxPartDoc*) {
    return edit([](BP3dData& data) {
      data.GetCurBP3dSet()->SetBoundaryCondition(2);
      data.GetCurBP3dSet()->SetWeightValue(L"2");
    });
  });
}

// The patch is made by the line for a profile, but read and edited through the BP3d requests. The
// same feature then carries the other template, and its area of 23.616 is that of the dome made
// directly from the rim.
TEST(BoundaryPatch, WithAProfileBecomesTheLaterKind) {
  Part part;
  ASSERT_OK(Replay(part, With(Patch(L"71.1", false))));
  const UloRef<QNxFeature> feature = part->GetPart()->GetAllFeatures().back();
  BP3dData data(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxBP3dReadDataRequest(&data, feature)));
  // The one profile arrives as a single boundary selection, which gives the lines below a current
  // set to work on.
  ASSERT_EQ(data.TotalBoundarySelections(), 1);
  data.GetCurBP3dSet()->SetBoundaryCondition(1);
  data.GetCurBP3dSet()->SetWeightValue(L"0");
  ASSERT_OK(part->ProcessChangeRequest(new RQxBP3dEditRequest(&data, feature)));
  EXPECT_EQ(feature->GetTemplateGUID(), QNxBoundaryPatch3d::g_guid);
  UloRef<QNxBody> body;
  ASSERT_TRUE(feature->IsSurfaceFeature(body));
  EXPECT_NEAR(MeasuresOf(body).area, 23.616, 1e-2);
  ExpectStored(part);
}

TEST(BoundaryPatch, IsShownAsItWillBe) {
  Part part;
  ASSERT_OK(Replay(part, kStart));
  const UloRef<QNxBody> rod = part->GetPart()->GetSolidBodies().front();
  BP3dData data(part->GetPart());
  // A boundary has to be current before it can be asked about a pick. CanAdd is asked once before
  // there is a set, and once after the rim is in, when the same edge must be turned down.
  data.SetCurrentBoundary(data.AddBP3dBoundary());
  const SmartPtr<GZxSelection> rim = Picks::Of(part->GetPart(), EdgeAt(rod, {22, 0, 4}));
  EXPECT_TRUE(data.GetCurrentBoundary()->CanAdd(rim));
  data.SetCurBP3dSet(data.AddBP3dEdgeBoundarySet());
  data.GetCurrentBoundary()->Add(rim);
  EXPECT_FALSE(data.GetCurrentBoundary()->CanAdd(rim));
  data.GetCurBP3dSet()->SetBoundaryCondition(1);
  ASSERT_TRUE(data.EnoughForPreview());
  std::vector<ZOxBODY*> shown;
  // Computing a preview must leave the document with nothing to undo. The callback therefore
  // returns an error of its own although the preview succeeded.
  ExpectUndone(part, [&](KVxPartDoc*) {
    EXPECT_TRUE(data.ComputePreviewBodies(shown));
    return HWxSource{"preview"}(0xE04B63BB, 1);  // there is no step to take back
  });
  ASSERT_EQ(shown.size(), 1u);
  ASSERT_OK(part->ProcessChangeRequest(new RQxBP3dCreateRequest(&data)));
  // The shown body is measured after the real patch was made, and both areas must agree to 1e-9.
  zox::Measures preview;
  ASSERT_OK(zox::Measure(*shown.front()->Topology(), preview));
  EXPECT_NEAR(AreaOf(part), preview.area, 1e-9);
}

// Also before the command has a request for it
TEST(BoundaryPatch, ShowsThePickedRegionOfASketch) {
  Part part;
  ASSERT_OK(Replay(part, {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10",
                          L"RQxPolylineReq | Points = DoubleVect 20 0 23 0 23 2 20 2 20 0 |; 11"}));
  BP3dData data(part->GetPart());
  data.SetProfileSelectionSet(new GZxSelectionSet);
  // The point (21, 1, 0) lies in the second rectangle, which is 3 wide and 2 high. An area of 6
  // proves that this region was taken and not the first one, of 60.
  data.GetProfileSelectionSet()->Add(new NFxProfileBodySelection(part->GetBaseSketch(), {}, {21, 1, 0}));
  std::vector<ZOxBODY*> shown;
  // The stored form is taken before and after, since a preview may not leave a trace in the
  // database of the part.
  const StoredForm before(*part->GetUloDb());
  ASSERT_TRUE(data.ComputePreviewBodies(shown));
  EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
  zox::Measures region;
  ASSERT_OK(zox::Measure(*shown.front()->Topology(), region));
  EXPECT_NEAR(region.area, 6, 1e-9);
}

TEST(BoundaryPatch, RefusesWhatEnclosesNothing) {
  // A set that names a face but has no edge at all, unlike kRim, where both are given.
  const std::wstring none = L"Segment Count~ = Int 1 | EdgeVector~ = ENTITYVect  | FaceVector~ = ENTITYVect @22,0,2";
  // 11.1 is a side of the outline and not a profile. The weights fail for two reasons: 1.1 is a
  // number beyond what is taken, and "much" names no parameter.
  ExpectRefused(kStart, {{Patch(L"11.1", true), 0xE04B63BB},
                         {Rim(1, L"1.1"), 0xE04B63BB},
                         {Rim(1, L"much"), 0xE04B63BB},
                         {Patch3d(1, Set(0, 0, L"1", 1, L"Segment Count~ = Int 1 | Segment Curve2~_0 = UloRef 11.1")),
                          0xE04B63BB},  // a single line
                         {Patch3d(1, Set(0, 0, L"1", 0, none)), 0xE04B63BB},
                         {Patch3d(0, L""), 0xE04B63BB},
                         {L"Create BoundaryPatch3D Request | Uses Profile = Bool true | BPProfile = UloRef 1.1 |; 80",
                          0xE04B63BB}});
}

TEST(BoundaryPatch, OfAnOldLineBehavesAsThen) {
  Part part;
  // The build number is shared state of the transcript manager. It is put back before the result
  // is asserted, because a failing ASSERT leaves the test at once and later tests would replay
  // under the wrong number.
  SVxUtil::GetTranscriptMgr()->SetReplayTranscriptBuildNumber(140110999);
  const HWxResult made = Replay(part, With(Rim(1, L"0")));
  SVxUtil::GetTranscriptMgr()->SetReplayTranscriptBuildNumber(GZxTranscriptMgr::kBuildNumber);
  ASSERT_OK(made);
  EXPECT_EQ(part->GetPart()->GetAllFeatures().back()->GetBirthday(), 42);
}

// The dialog takes no further edge once the picked ones enclose something, and two of four don't.
TEST(BoundaryPatch, TellsWhenItsEdgesAreClosed) {
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 6, 4, {0, 0, 0})));
  const UloRef<QNxBody> block = part->GetPart()->GetSolidBodies().front();
  BoundaryPatchData data(part->GetPart());
  // The block is centred on the origin, so its top edges have their middles at z = 2 with x = ±5
  // or y = ±3. They are picked in order round the face, and the loop counts as open before each
  // pick, even with three edges in.
  for (const WrgPoint3d& at : std::vector<WrgPoint3d>{{0, -3, 2}, {5, 0, 2}, {0, 3, 2}, {-5, 0, 2}}) {
    EXPECT_FALSE(data.IsEdgeLoopClosed());
    EXPECT_TRUE(data.IsValidEdge(EdgeAt(block, at)));
    data.GetBoundaryPatchsSelectionSet()->Add(Picks::Of(part->GetPart(), EdgeAt(block, at)));
  }
  EXPECT_TRUE(data.IsEdgeLoopClosed());
}

// Round the top of a rounded block the first face is the wall for one edge, and the top for the others.
TEST(BoundaryPatch, GoesOnWithOneSideOfItsPicks) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 10 6 4 | Position = Point3 5,3,2 |; 1)",
       LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @0,0,2 @10,0,2 @10,6,2 @0,6,2 | )"
       LR"(Radius0 = String "20 mm" |; 2)"}));
  // The fillets have a radius of 20 mm, which is 2 in the unit of the coordinates. They take (4 −
  // π) · 2² = 3.434 off the rectangle of 60 and leave a top of 56.566.
  const ZOxFACE top = FaceAt(part->GetPart()->GetSolidBodies().front(), {5, 3, 4});
  double areas = 0;
  // Which face comes first for the first edge isn't fixed here, so the test doesn't say which
  // switch gives which shape. It adds up both areas, and the sum is the same either way.
  for (const bool isSwitched : {false, true}) {
    BP3dData data(part->GetPart());
    data.SetCurrentBoundary(data.AddBP3dBoundary());
    data.SetCurBP3dSet(data.AddBP3dEdgeBoundarySet());
    for (const ZOxEDGE& edge : zox::get_all_edges(top)) {
      data.GetCurrentBoundary()->Add(Picks::Of(part->GetPart(), edge));
    }
    data.GetCurBP3dSet()->SetBoundaryCondition(1);
    data.GetCurBP3dSet()->SetWeightValue(L"0");
    static_cast<BP3dEdgeBoundarySet*>(data.GetCurBP3dSet())->SetSwitch(isSwitched);
    ASSERT_OK(part->ProcessChangeRequest(new RQxBP3dCreateRequest(&data)));
    // The second patch goes into the same part as the first, hence the newest body and not AreaOf.
    areas += MeasuresOf(part->GetPart()->GetBodies().back()).area;
  }
  EXPECT_NEAR(areas, 56.566 + 99.25, 0.5);  // the flat top, and the dome
}

TEST(BoundaryPatch, ReleasesTheSketchOfARailPoint) {
  Part part;
  // The plane lies at 4.5, half a unit above the rim at 4, and the rail point at (20, 0) is on the
  // axis of the cylinder.
  Lines lines = With(LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "45 mm" |; 80)");
  lines.push_back(L"RQxSketchOnWorkplaneReq | Plane = UloRef 81.1 |; 90");
  lines.push_back(L"RQxPointReq | Position = DoubleVect 20 0 |; 100");
  lines.push_back(
      Patch3d(1, Set(0, 0, L"1", 0, kRim), L" | GuideRail Count = Int 1 | GuideRail Point2Vector = UloRefVect 101.1"));
  ASSERT_OK(Replay(part, lines));
  const UloRef<QNxFeature> patch = part->GetPart()->GetAllFeatures().back();
  // The sketch is kept from before the edit, so that it can still be asked once the patch has let
  // go of it.
  std::vector<UloRef<QNxSketch>> taken;
  patch->GetSketches(taken);
  ASSERT_EQ(taken.size(), 1u);
  BP3dData data(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxBP3dReadDataRequest(&data, patch)));
  data.GetGuideRailSelectionSet()->RemoveAll();
  ASSERT_OK(part->ProcessChangeRequest(new RQxBP3dEditRequest(&data, patch)));
  EXPECT_FALSE(taken.front()->IsConsumed());
}

TEST(BoundaryPatch, ForgetsCurvesThatArePickedNoMore) {
  Part part;
  ASSERT_OK(Replay(part, {L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 1 |; 10"}));
  const UloRef<QNxPlanarSketch> sketch = part->GetBaseSketch();
  UloRef<QNxCurve2> circle;
  for (const UloRef<QNxGeometry2>& drawn : sketch->GetGeometries()) {
    // The cast gives an empty reference for geometry that is not a curve, which leaves the circle.
    if (const UloRef<QNxCurve2> curve(drawn); curve) circle = curve;
  }
  BP3dData data(part->GetPart());
  data.SetCurrentBoundary(data.AddBP3dBoundary());
  data.SetCurBP3dSet(data.AddBP3dSketchBoundarySet());
  data.GetCurrentBoundary()->Add(new NFxCurveSelection(sketch, circle, {}, {}));
  std::vector<ZOxBODY*> shown;
  // The preview comes before the removal on purpose: what the data has worked out from the circle
  // by then must not find its way into the request.
  EXPECT_TRUE(data.ComputePreviewBodies(shown));
  data.Remove(data.GetCurBP3dSet()->GetSelectionSet());
  EXPECT_EQ(part->ProcessChangeRequest(new RQxBP3dCreateRequest(&data)).Code(), 0xE04B63BB);
}

// Random series

namespace {
struct RandomPatch : RandomSteps {
  using RandomSteps::RandomSteps;

  // Conditions 0 to 2 are those used in the tests above. A weight or tension may come out as one
  // the part refuses, which a random series has to bear.
  void Choose(BP3dData& data) {
    for (const BP3dBoundary* boundary : data.GetBoundaries()) {
      for (BP3dBoundarySelectionSet* set : boundary->GetBoundarySegments()) {
        set->SetBoundaryCondition(Below(3));
        set->SetWeightValue(Below(4) ? L"0.3" : L"1");
      }
    }
    data.SetTensionValue(Below(3) ? L"0" : L"0.5");
  }

  void Patch() {
    BP3dData data(part_->GetPart());
    data.SetCurrentBoundary(data.AddBP3dBoundary());
    data.SetCurBP3dSet(data.AddBP3dEdgeBoundarySet());
    const ZOxFACE face = AnyFace(Below(2) ? AnySheet() : AnyBody());
    for (const ZOxEDGE& edge : zox::get_all_edges(face)) {
      // An edge is left out when Below(12) gives 0, so now and then the outline stays open.
      if (Below(12)) data.GetCurrentBoundary()->Add(Picks::Of(part_->GetPart(), edge));
    }
    Choose(data);
    Do(new RQxBP3dCreateRequest(&data));
  }
  void EditPatch() {
    const UloRef<QNxFeature> feature = AnyFeature(Below(2) ? QNxBoundaryPatch3d::g_guid : QNxBoundaryPatch::g_guid);
    // Without a patch of the chosen kind there is nothing to edit, so one is made instead.
    if (!feature) return Patch();
    BP3dData data(part_->GetPart());
    (void)part_->ProcessNoTxnRequest(new RQxBP3dReadDataRequest(&data, feature));
    Choose(data);
    Do(new RQxBP3dEditRequest(&data, feature));
  }
  void PatchProfile() {
    BoundaryPatchData data(part_->GetPart());
    const ZOxFACE face = AnyFace(AnyBody());
    for (const ZOxEDGE& edge : zox::get_all_edges(face)) {
      data.GetBoundaryPatchsSelectionSet()->Add(Picks::Of(part_->GetPart(), edge));
    }
    // Called after the edges are in the selection set and before the request is made from the
    // data.
    data.SetFaceEdgesReq();
    Do(new RQxBoundaryPatchCreateRequest(&data));
  }
};
const RandomStep kRandom[] = {{"patch", 3, &RandomPatch::Patch},
                              {"edit patch", 2, &RandomPatch::EditPatch},
                              {"patch profile", 1, &RandomPatch::PatchProfile}};
}  // namespace

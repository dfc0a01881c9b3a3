/*
 * Pastes features straight from a template, without the requests that users of the paste buffer or
 * a catalog go through, and checks where the copies come to stand. A test replays request lines
 * into a source part, extracts a template from it once, and pastes that into a fresh part for each
 * face, plane or height. TemplatePlacement does the work inside a transaction, after its inputs
 * and offset are set. Volumes show that nothing was lost or added, and heights above the chosen
 * plane show that the copies stand on it.
 */
#include <cmath>

#include "Request/Catalog/CatalogPlaceReq.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RequestChecks.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/TemplatePlacement.h"
#include "yl/feature/YLxWorkFeature.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

namespace {
using Lines = std::vector<std::wstring>;

// A block of 8 × 6 × 4 with a corner in the origin, and a boss of 3 × 2 on it, a body of its own.
const Lines kBoss = {
    L"RQxPolylineReq | Points = DoubleVect 0 0 8 0 8 6 0 6 0 0 |; 10",
    L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "4 cm" | Operation = Int 1 |; 12)",
    LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
    L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @4,3,4 |; 21",
    L"RQxPolylineReq | Points = DoubleVect 1 1 4 1 4 3 1 3 1 1 |; 22",
    L"NFxProfileCreateReq |; 23",
};
// Finishes kBoss, which ends at the profile 24.1. Operation 1 makes a body of its own and names no
// other; with another operation the line names the block, 13.2. The result is feature 25.1, with
// body 25.2 if it stands alone.
std::wstring Boss(int operation) {
  return LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "tall = 2 cm" | Operation = Int )" +
         std::to_wstring(operation) + (operation == 1 ? L" |; 24" : L" | Bodies = UloRefVect 13.2 |; 24");
}
// A square of 1 × 1 in the middle of a face, extruded by 1
Lines SquareOn(const std::wstring& face, const std::wstring& corners, const std::wstring& how) {
  // Uses the numbers 30 to 34, so it can follow kBoss and Boss but can't be used twice in one
  // source. The corners must lie on the face that is named, and how says whether the square adds
  // or cuts, and on which body.
  return {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
          L"RQxReattachPartSketchRequest | Sketch = UloRef 31.1 | Face = ENTITY " + face + L" |; 31",
          L"RQxPolylineReq | Points = DoubleVect " + corners + L" |; 32", L"NFxProfileCreateReq |; 33",
          L"Create Extrusion | Profile = UloRef 34.1 | Distance = String \"1 cm\" | " + how + L" |; 34"};
}

Lines operator+(Lines lines, const Lines& more) {
  lines.insert(lines.end(), more.begin(), more.end());
  return lines;
}

// Features of one part that are pasted into others.
struct Copied {
  // Takes the features from the index first to the last one; 1 leaves out the block. Failures are
  // only expected here, not asserted, because a constructor can't use the ASSERT macros.
  Copied(KVxPartDoc* source, size_t first) {
    QNxFeatureExtractionContext context;
    const auto features = source->GetPart()->GetAllFeatures();
    for (size_t i = first; i < features.size(); ++i) EXPECT_TRUE(context.AddFeature(features[i]));
    EXPECT_OK(context.ExtractFeaturesToTemplate(L"Copied", Ulo::TemplateSegment(), made));
  }
  // The object owns the template, which must outlive each Paste that uses it.
  ~Copied() { Ulo::Delete(made); }

  // Can be called many times with one template. If the placement fails, it returns before Commit,
  // and the caller gets the result.
  HWxResult Paste(KVxPartDoc* document, const TemplateInputs& inputs, const std::vector<double>& offset = {}) const {
    UloTransaction transaction(L"paste");
    TemplatePlacement placement(document, document->GetPart(), made);
    placement.SetInputs(inputs);
    placement.SetOffset(offset);
    QNxNodes pasted;
    HWX_TRY(placement.Paste(pasted));
    transaction.Commit();
    return {};
  }

  UloRef<QNxComplexTemplate> made;
};

// Selects the face by its name, where a point would do in other tests. The face must belong to the
// part that is pasted into.
TemplateInputs On(const ZOxFACE& face) { return {{L"Face1", {L"", {}, zox::NameOf(face)}}}; }

// How far a body lies above a plane, at least and at most.
std::pair<double, double> HeightsOf(const ZOxBODY& body, const WrgPlane& plane) {
  double least = 1e9, most = -1e9;
  for (const ZOxVERTEX& vertex : zox::get_all_vertices(body)) {
    const double height = (zox::get_position(vertex) - plane.pointOnPlane()).dot(plane.normal());
    least = std::min(least, height), most = std::max(most, height);
  }
  return {least, most};
}
}  // namespace

// A bore in the side of the copied boss goes along, wherever the boss comes to stand.
TEST(CopyMotion, TakesAlongWhatStandsOnTheCopies) {
  Part source;
  ASSERT_OK(Replay(source, kBoss + Lines{Boss(1)} +
                               SquareOn(L"@4,2,5", L"1.5 4.5 2.5 4.5 2.5 5.5 1.5 5.5 1.5 4.5",
                                        L"Reverse = Bool true | Operation = Int 2 | Bodies = UloRefVect 25.2")));
  // The boss of 3 × 2 × 2 less the bore of 1 gives 11. This is checked first, so that a wrong
  // source isn't taken for a wrong copy.
  const double bored = Volumes(source).back();
  ASSERT_NEAR(bored, 11, 1e-6);
  const Copied boss(source, 1);
  // No offset, a shift, and a shift with a turn, on each of the six faces. The offsets move the
  // boss within the face, so the heights of 0 and 2 hold for all of them.
  for (const std::vector<double>& offset : {std::vector<double>(), {1, 2}, {1, 2, 0.5}}) {
    for (int side = 0; side < 6; ++side) {
      SCOPED_TRACE(side);
      Part part;
      ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 12, 14, {5, 6, 7})));
      const ZOxFACE face = zox::get_all_faces(part->GetPart()->GetBodies().front()->GetModelerBody())[side];
      // Read before the paste, as the plane that the copies must stand on.
      const WrgPlane plane(zox::plane_point(face), zox::plane_normal(face));
      ASSERT_OK(boss.Paste(part, On(face), offset));
      ExpectVolumes(part, {1680, bored});
      const auto [least, most] = HeightsOf(part->GetPart()->GetBodies().back()->GetModelerBody(), plane);
      EXPECT_NEAR(least, 0, 1e-6);
      EXPECT_NEAR(most, 2, 1e-6);
    }
  }
}

// The height is that of the copied face, not the one it had.
TEST(CopyMotion, KeepsAPegOnItsBossWhenThatGrows) {
  Part source;
  ASSERT_OK(Replay(source, kBoss + Lines{Boss(1)} +
                               SquareOn(L"@2,2,6", L"2 1.5 3 1.5 3 2.5 2 2.5 2 1.5",
                                        L"Operation = Int 3 | Bodies = UloRefVect 25.2")));
  const Copied boss(source, 1);
  // The volume is 6 × tall + 1 for the peg: 0.5 gives 4, 1 gives 7 and 3 gives 19.
  for (const auto& [tall, volume] : {std::pair(L"5 mm", 4.), {L"1 cm", 7.}, {L"3 cm", 19.}}) {
    Part part;
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 12, 14)));
    const ZOxFACE face = FaceAt(part->GetPart()->GetBodies().front(), {5, 0, 0});
    TemplateInputs inputs = On(face);
    inputs[L"tall"].text = tall;
    ASSERT_OK(boss.Paste(part, inputs, {1, 2}));
    ExpectVolumes(part, {1680, volume});
    const auto heights = HeightsOf(part->GetPart()->GetBodies().back()->GetModelerBody(), {{5, 0, 0}, {1, 0, 0}});
    // Gets the height back from the volume: (19 - 1) / 6 = 3 for the boss, and 1 more for the peg.
    // A peg left at its old height would end elsewhere.
    EXPECT_NEAR(heights.second, (volume - 1) / 6 + 1, 1e-6);
    ExpectStored(part);
  }
}

// Along an axis of the origin that moves with the copies.
TEST(CopyMotion, KeepsAPatternOnItsFace) {
  Part source;
  ASSERT_OK(Replay(
      source,
      kBoss +
          Lines{Boss(3),
                LR"(Create Rectangular Pattern | Features = UloRefVect 25.1 | Origin Direction = String "X Axis" | )"
                LR"(Count = String "2" | Spacing = String "35 mm" |; 40)"}));
  // The block of 192 and two bosses of 12, which don't overlap because the spacing of 3.5 is more
  // than their width of 3.
  ExpectVolumes(source, {192 + 24});
  const Copied bosses(source, 1);
  for (int side = 0; side < 6; ++side) {
    SCOPED_TRACE(side);
    Part part;
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 20, 20, 20)));
    // The bosses join this body, so it is held across the paste and its geometry is read again
    // afterwards.
    const UloRef<QNxBody> cube = part->GetPart()->GetBodies().front();
    ASSERT_OK(bosses.Paste(part, On(zox::get_all_faces(cube->GetModelerBody())[side])));
    ExpectVolumes(part, {8024});
    const BBox box = zox::get_entity_box(cube->GetModelerBody());
    const WrgVector3d size = box.Max() - box.Min();
    // Whichever side is chosen, one size grows from 20 to 22, so the sum is 62. A pattern that ran
    // away from the face would change it.
    EXPECT_NEAR(size.x + size.y + size.z, 62, 1e-6);
  }
}

// A plane that is selected counts as a face does.
TEST(CopyMotion, FollowsASelectedPlane) {
  Part source;
  ASSERT_OK(Replay(
      source,
      Lines{LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
            L"RQxPolylineReq | Points = DoubleVect 1 1 4 1 4 3 1 3 1 1 |; 22", L"NFxProfileCreateReq |; 23",
            LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "2 cm" | Operation = Int 1 |; 24)"} +
          SquareOn(L"@2,2,2", L"2 1.5 3 1.5 3 2.5 2 2.5 2 1.5", L"Operation = Int 3 | Bodies = UloRefVect 25.2")));
  ExpectVolumes(source, {13});
  const Copied boss(source, 0);
  for (const wchar_t* name : {L"XY Plane", L"XZ Plane", L"YZ Plane"}) {
    Part part;
    const UloRef<QNxNode> plane(YLxWorkFeature::FindInOrigin(part->GetPart(), name));
    // The label is the plane that the source was drawn on, and the node is the plane of the new
    // part that replaces it. The boss of 12 and its peg of 1 must hold together on each.
    ASSERT_OK(boss.Paste(part, {{L"XY Plane", {L"", plane}}}, {10, 0}));
    ExpectVolumes(part, {13});
  }
}

// A boss and a cut of one sketch, which has one row in front of both.
TEST(CopyMotion, ASketchOfTwoFeaturesIsCopiedOnce) {
  Part source;
  ASSERT_OK(
      Replay(source, kBoss + Lines{Boss(1),
                                   LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "1 cm" | )"
                                   LR"(Reverse = Bool true | Operation = Int 2 | Bodies = UloRefVect 13.2 |; 40)"}));
  // The cut takes 3 × 2 × 1 from the block's 192, and the boss keeps its 12.
  ExpectVolumes(source, {186, 12});
  const Copied all(source, 0);
  Part part;
  ASSERT_OK(all.Paste(part, {}));
  ExpectVolumes(part, {186, 12});
  const auto features = part->GetPart()->GetAllFeatures();
  ASSERT_EQ(features.size(), 3u);
  std::vector<UloRef<QNxSketch>> ofBoss, ofCut;
  features[1]->GetSketches(ofBoss);
  features[2]->GetSketches(ofCut);
  // Both features must give the very same sketch, not two equal ones. The sketch must also be
  // marked as shared and come before the boss, the earlier of the two.
  ASSERT_EQ(ofBoss, ofCut);
  EXPECT_TRUE(ofBoss.front()->IsShared());
  EXPECT_LT(ofBoss.front()->GetChronoId(), features[1]->GetChronoId());
  ExpectStored(part);
}

// A plane above a face, and a boss that begins on it.
TEST(CopyMotion, TakesSelectedWorkGeometryAlong) {
  Part source;
  ASSERT_OK(Replay(
      source,
      Lines(kBoss.begin(), kBoss.begin() + 3) +
          Lines{LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "above = 5 cm" |; 20)",
                L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 30",
                L"RQxPolylineReq | Points = DoubleVect 1 1 2 1 2 2 1 2 1 1 |; 31", L"NFxProfileCreateReq |; 32",
                LR"(Create Extrusion | Profile = UloRef 33.1 | Distance = String "1 cm" | Operation = Int 1 |; 33)"}));
  ExpectVolumes(source, {192, 1});
  // Copied takes features only, so the context is filled by hand here: the plane first, then the
  // boss that begins on it. The block stays behind.
  QNxFeatureExtractionContext context;
  for (const UloRef<QNxNode>& node : source->GetPart()->GetFragment()->GetNodes()) {
    const UloRef<QNxPlane> plane(node);
    if (plane && plane->IsWorkGeometry() && !plane->IsBaseOrUCSGeometry()) {
      EXPECT_TRUE(context.AddFeature(plane));
    }
  }
  // Makes sure that the loop found just the one offset plane, and none of the origin's.
  ASSERT_EQ(context.GetFeatures().size(), 1u);
  EXPECT_TRUE(context.AddFeature(source->GetPart()->GetAllFeatures().back()));
  UloRef<QNxComplexTemplate> made;
  ASSERT_OK(context.ExtractFeaturesToTemplate(L"Copied", Ulo::TemplateSegment(), made));
  Part part;
  {
    UloTransaction transaction(L"paste");
    TemplatePlacement placement(part, part->GetPart(), made);
    QNxNodes pasted;
    ASSERT_OK(placement.Paste(pasted));
    transaction.Commit();
    ASSERT_EQ(pasted.size(), 2u);
    EXPECT_TRUE(pasted.front()->IsBrowserVisible());
  }
  const WrgPlane ground({0, 0, 0}, {0, 0, 1});
  // The block was not copied, so the boss is the one body here, and its lowest point shows the
  // height of the plane.
  EXPECT_NEAR(HeightsOf(part->GetPart()->GetStoredSolidBody()->GetModelerBody(), ground).first, 5, 1e-9);
  ASSERT_OK(Edit(part, L"above", L"3 cm"));
  // The part is updated after the edit, so that the boss has followed its plane before it is
  // measured at 3.
  ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
  EXPECT_NEAR(HeightsOf(part->GetPart()->GetStoredSolidBody()->GetModelerBody(), ground).first, 3, 1e-9);
  Ulo::Delete(made);
}

/*
 * Checks extrusions and rectangular patterns, mostly by replaying recorded lines and comparing the
 * volumes of the bodies with values worked out by hand. The line tests start from the same block
 * and circle, append their own lines and replay everything in one go, because lines refer to the
 * results of earlier ones by number. Others fill an ExtrudeData and send the create, read and edit
 * requests directly. Undo, saving and replay are checked on the way. Lengths in sketches count in
 * centimetres. At the end, random steps draw their own sketches and inputs.
 */
#include "yl/feature/ExtrudeRequest.h"

#include <numbers>

#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/sketch/QNxProfile.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "support/StoredForm.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "tq/YLxSceneNodeUtil.h"
#include "yl/feature/SketchRequests.h"

namespace {
constexpr double kPi = std::numbers::pi;
using Lines = std::vector<std::wstring>;

// A block of 4 × 4 × 2 with a corner in the origin, and the profile of a circle below its middle.
const Lines kStart = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 20 mm" | Operation = Int 1 |; 12)",
    LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
    LR"(RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 1 |; 21)",
    LR"(NFxProfileCreateReq |; 22)",
};

// The start and what follows, in one go: lines name objects of earlier ones.
HWxResult ReplayAfterStart(KVxPartDoc* document, const Lines& more) {
  Lines lines = kStart;
  lines.insert(lines.end(), more.begin(), more.end());
  return Replay(document, lines);
}

// Extrudes the circle of the start, whose area is pi. As the line has number 23, its feature is
// 24.1 for the lines that follow.
std::wstring Extrusion(const std::wstring& inputs) {
  return L"Create Extrusion | Profile = UloRef 23.1 | " + inputs + L" |; 23";
}
}  // namespace

TEST(Extrusion, MakesAndChangesBodies) {
  // The block has 4 × 4 × 2 = 32. A cut of height / 4 is 0.5 deep and takes pi / 2. Joining 3 cm
  // adds only pi, since 2 cm lie inside the block, and the common part of both is 2 pi. Tapered by
  // 45 deg over 1 cm, the radius grows from 1 to 2, which gives the frustum pi × (1 + 2 + 4) / 3.
  // Two volumes mean two separate bodies.
  const struct {
    std::wstring inputs;
    std::vector<double> volumes;
  } cases[] = {
      {LR"(Distance = String "height" | Operation = Int 2 | Bodies = UloRefVect 13.2)", {32 - 2 * kPi}},
      {LR"(Distance = String "height / 4" | Operation = Int 2 | Bodies = UloRefVect 13.2)", {32 - kPi / 2}},
      {LR"(Distance = String "3 cm" | Operation = Int 3 | Bodies = UloRefVect 13.2)", {32 + kPi}},
      {LR"(Distance = String "1 cm" | Reverse = Bool true | Operation = Int 3 | Bodies = UloRefVect 13.2)", {32 + kPi}},
      {LR"(Distance = String "3 cm" | Operation = Int 4 | Bodies = UloRefVect 13.2)", {2 * kPi}},
      {LR"(Distance = String "3 cm" | Operation = Int 1)", {32, 3 * kPi}},
      {LR"(Distance = String "1 cm" | Taper = String "45 deg" | Operation = Int 1)", {32, kPi * (1 + 2 + 4) / 3}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.inputs));
    Part part;
    ASSERT_OK(ReplayAfterStart(part, {Extrusion(test.inputs)}));
    ExpectVolumes(part, test.volumes);
    // The volumes must also hold for the part read back from its file, not just for the one in
    // memory.
    part.Save();
    part.Close();
    part.Open();
    ExpectVolumes(part, test.volumes);
  }
}

TEST(Extrusion, IsCalledAfterItsDimensionsWhenTheUserWantsThat) {
  Part part;
  ASSERT_TRUE(
      ReplayAfterStart(part, {Extrusion(LR"(Distance = String "3 cm" | Taper = String "5 deg" | Operation = Int 1)")})
          .IsOk());
  // A reference into preferences that outlive the part, so the flag is set just around the one
  // call that needs it and put back before the checks.
  bool& extended = SVxUtil::GetPreferences()->GetPartPreferences().extendedNames;
  const std::string plain = ShownTree(part);
  extended = true;
  const std::string shown = ShownTree(part);
  extended = false;
  // The separator of the two dimensions must not appear while the preference is off.
  EXPECT_EQ(plain.find(" x "), plain.npos);
  // The block of the start is named after its single dimension, the height of 20 mm; the new
  // extrusion shows its distance and its taper.
  EXPECT_NE(shown.find("(20.000 mm)"), shown.npos) << shown;
  EXPECT_NE(shown.find("(30.000 mm x 5.00 deg)"), shown.npos) << shown;
}

TEST(RectangularPattern, RepeatsWhatFeaturesAddAndRemove) {
  const std::wstring boss = Extrusion(LR"(Distance = String "3 cm" | Operation = Int 3 | Bodies = UloRefVect 13.2)"),
                     pocket = Extrusion(LR"(Distance = String "5 mm" | Operation = Int 2 | Bodies = UloRefVect 13.2)");
  // Each pattern has number 30, so a pattern made from it is named 31.1 by a later line.
  const auto pattern = [](const wchar_t* features, const wchar_t* rows) {
    return std::wstring(L"Create Rectangular Pattern | Features = UloRefVect ") + features + L" | " + rows + L" |; 30";
  };
  const wchar_t* const along = LR"(Origin Direction = String "X Axis" | Count = String "2" | Spacing = String "5 cm")";
  // A count includes the original. Three bosses at steps of 1 cm reach up to 3 + 2 = 5, of which 3
  // are above the block: 32 + 3 pi. Four pockets 0.5 deep at steps of 0.5 make a bore through all
  // 2 cm: 32 - 2 pi. Two by three blocks make 6 × 32, and the negative spacing just turns the
  // direction round.
  const struct {
    const char* name;
    Lines lines;
    double volume;
  } cases[] = {
      {"a boss, one on the other",
       {boss,
        pattern(L"24.1", LR"(Origin Direction = String "Z Axis" | Count = String "3" | Spacing = String "1 cm")")},
       32 + 3 * kPi},
      {"a pocket becomes a bore",
       {pocket,
        pattern(L"24.1", LR"(Origin Direction = String "Z Axis" | Count = String "4" | Spacing = String "5 mm")")},
       32 - 2 * kPi},
      {"the block, in two rows",
       {pattern(L"13.1",
                LR"(Origin Direction = String "X Axis" | Count = String "2" | Spacing = String "4 cm" | )"
                LR"(Origin Second Direction = String "Y Axis" | Second Count = String "3" | )"
                LR"(Second Spacing = String "-5 cm")")},
       6 * 32},
      {"the block with its bore",
       {Extrusion(LR"(Distance = String "height" | Operation = Int 2 | Bodies = UloRefVect 13.2)"),
        pattern(L"13.1 24.1", along)},
       2 * (32 - 2 * kPi)},
      {"a pattern, with what it repeats",
       {pattern(L"13.1", along),
        pattern(L"31.1", LR"(Origin Direction = String "Y Axis" | Count = String "2" | Spacing = String "5 cm")")},
       4 * 32},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(ReplayAfterStart(part, test.lines));
    // One volume is expected even where the copies stand apart, as with a spacing of 5 cm for a
    // block 4 wide: they stay one body.
    ExpectVolumes(part, {test.volume});
    ExpectStored(part);
  }
}

TEST(RectangularPattern, IsEditedByALine) {
  const std::wstring rows =
      LR"(Features = UloRefVect 13.1 | Origin Direction = String "X Axis" | Count = String "2" | )"
      LR"(Spacing = String "5 cm")";
  const std::wstring second =
      LR"( | Origin Second Direction = String "Y Axis" | Second Count = String "3" | Second Spacing = String "5 cm")";
  // The edit names the pattern as 31.1, after number 30 of the line that makes it.
  const std::wstring made = L"Create Rectangular Pattern | " + rows + L" |; 30",
                     edit = L"Edit Rectangular Pattern | Feature = UloRef 31.1 | " + rows;
  // The last edit leaves out the second direction. That has to remove the second row instead of
  // keeping the earlier value, so the volume goes from 2 × 3 blocks back to 2.
  const Lines wider = {made, edit + second + L" |; 40"}, narrower = {wider[0], wider[1], edit + L" |; 41"};
  for (const auto& [lines, volume] : {std::pair(wider, 6 * 32.0), std::pair(narrower, 2 * 32.0)}) {
    Part part;
    ExpectReplays(part, [&lines = lines](KVxPartDoc* document) { return ReplayAfterStart(document, lines); });
    ExpectVolumes(part, {volume});
    ExpectStored(part);
  }
}

TEST(Extrusion, RefusesWhatItCannotDo) {
  const std::wstring open = L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 |; 30";
  // The path goes from (0, 1) to (4, 5), down to (4, 1) and back up to (0, 5), so it closes but
  // crosses itself at (2, 3).
  const std::wstring crossing = L"RQxPolylineReq | Points = DoubleVect 0 1 4 5 4 1 0 5 0 1 |; 30";
  const std::wstring pattern = L"Create Rectangular Pattern | Features = UloRefVect 13.1 | ";
  // The cases with other curves start a new sketch, so that their profiles do not come upon the
  // circle of the start.
  const std::wstring sketch = LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 25)";
  // Some refusals depend on the geometry: a reversed cut of 1 cm runs below the block and removes
  // nothing, a reversed intersection has nothing in common with it, and joining 1 cm upwards stays
  // inside the block and adds nothing. An unknown name and an angle share one code as a distance,
  // while zero and negative lengths share another.
  const std::vector<RefusedLines> cases = {
      {Extrusion(LR"(Distance = String "0 mm" | Operation = Int 1)"), 0xE00D0123},
      {Extrusion(LR"(Distance = String "-1 cm" | Operation = Int 1)"), 0xE00D0123},
      {Extrusion(LR"(Distance = String "width" | Operation = Int 1)"), 0xE04BF276},
      {Extrusion(LR"(Distance = String "30 deg" | Operation = Int 1)"), 0xE04BF276},
      {Extrusion(LR"(Distance = String "1 cm" | Operation = Int 2)"), 0xE00D0110},
      {Extrusion(LR"(Distance = String "1 cm" | Operation = Int 2 | Bodies = UloRefVect 99.2)"), 0xE04BF274},
      {Extrusion(LR"(Distance = String "1 cm" | Reverse = Bool true | Operation = Int 2 | Bodies = UloRefVect 13.2)"),
       0xE00C0004},
      {Extrusion(LR"(Distance = String "1 cm" | Reverse = Bool true | Operation = Int 4 | Bodies = UloRefVect 13.2)"),
       0xE00D0113},
      {Extrusion(LR"(Distance = String "1 cm" | Operation = Int 3 | Bodies = UloRefVect 13.2)"), 0xE00D0116},
      {LR"(Create Extrusion | Profile = UloRef 99.1 | Distance = String "1 cm" | Operation = Int 1 |; 23)", 0xE04BF274},
      {{sketch, open, L"NFxProfileCreateReq |; 31"}, 0xE04BF273},
      {L"NFxProfileCreateReq | Loops = UloRefVect 99.1 |; 31", 0xE04BF273},
      {{sketch, open, L"NFxProfileCreateReq | Loops = UloRefVect 31.1 |; 31"}, 0xE00D0120},
      {{sketch, crossing, L"NFxProfileCreateReq |; 31",
        LR"(Create Extrusion | Profile = UloRef 32.1 | Distance = String "1 cm" | Operation = Int 1 |; 32)"},
       0xE00C0055},
      {{sketch, crossing, L"NFxProfileCreateReq |; 31",
        LR"(Create Revolution | Profile = UloRef 32.1 | Origin Axis = String "X Axis" | Operation = Int 1 |; 32)"},
       0xE00C0055},
      {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "Plane" |; 25)", 0xE04BF040},
      {L"RQxPolylineReq | Points = DoubleVect 1 2 |; 30", 0xE04BF272},
      {L"RQxPolylineReq | Points = DoubleVect 1 2 3 4 5 |; 30", 0xE04BF272},
      {L"RQxCircByCtrReq | Center = DoubleVect 1 2 | Radius = Double 0 |; 30", 0xE04BF272},
      {LR"(RQxDiameterDimensionReq | Arc = UloRef 22.1 | Diameter = String "0 mm" |; 30)", 0xE00D0121},
      {pattern + LR"(Count = String "3" | Spacing = String "5 cm" |; 30)", 0xE04BF275},
      {pattern + LR"(Origin Direction = String "X Axis" | Count = String "0" | Spacing = String "5 cm" |; 30)",
       0xE00D0130},
      {pattern + LR"(Origin Direction = String "X Axis" | Count = String "1E9" | Spacing = String "5 cm" |; 30)",
       0xE00D0130},
      {pattern + LR"(Origin Direction = String "X Axis" | Count = String "3" | Spacing = String "0 cm" |; 30)",
       0xE00D0131},
  };
  ExpectRefused(kStart, cases);
}

namespace {
// Sketches a square of this size with its corner in the origin, in the part's first sketch, and extrudes it.
HWxResult MakeBlock(KVxPartDoc* document, double size, ExtrudeData& data) {
  // Draws in the sketch the part already has, so the caller can find it again through
  // GetBaseSketch. The last point repeats the first to close the square.
  const UloRef<QNxPlanarSketch> sketch = document->GetBaseSketch();
  HWX_TRY(
      document->ProcessChangeRequest(new RQxPolylineReq(sketch, {{0, 0}, {size, 0}, {size, size}, {0, size}, {0, 0}})));
  data.SetProfileReq(new NFxProfileCreateReq);
  data.GetProfileReq()->SetSketch(sketch);
  data.SetDistance(L"1 cm");
  SmartPtr<RQxExtrudeCreateRequest> create = new RQxExtrudeCreateRequest(&data);
  HWX_TRY(document->ProcessChangeRequest(create));
  // The feature exists only once the request has succeeded. The caller needs it in the data to
  // read the extrusion again.
  data.SetFeature(create->GetFeature());
  return {};
}
}  // namespace

TEST(Extrusion, IsReadEditedAndReplayed) {
  Part part;
  // Makes a block of 4 × 4 × 1 and then edits it to use another sketch and another distance. The
  // edit comes last, so that it is the first step to be undone afterwards.
  const auto run = [&](KVxPartDoc* document) -> HWxResult {
    ExtrudeData data(document->GetPart());
    HWX_TRY(MakeBlock(document, 4, data));

    SmartPtr<RQxSketchOnWorkplaneReq> onPlane =
        new RQxSketchOnWorkplaneReq(document->GetPart(), part.Origin<QNxPlane>(L"XY Plane"));
    HWX_TRY(document->ProcessChangeRequest(onPlane));
    SmartPtr<RQxCircByCtrReq> circle =
        new RQxCircByCtrReq(onPlane->GetSketch(), nullptr, WrgPoint2d{1, 1}, WrgPoint2d{1, 1.5});
    HWX_TRY(document->ProcessChangeRequest(circle));
    // The circle was drawn with a radius of 0.5. The dimension sets its diameter to 2 cm, so the
    // radius becomes 1, and it defines the name bore that the new distance uses.
    HWX_TRY(document->ProcessChangeRequest(
        new RQxDiameterDimensionReq(onPlane->GetSketch(), circle->GetArc(), WrgPoint2d(), false, L"bore = 2 cm")));

    ExtrudeData read(document->GetPart());
    // Fills read from the feature. The edit request below gets nothing else, so the data also has
    // to carry the feature it belongs to.
    HWX_TRY(document->ProcessNoTxnRequest(new KVxExtrudeReadDataRequest(data.GetFeature(), &read)));
    EXPECT_EQ(read.GetProfile(), data.GetProfile());
    EXPECT_EQ(read.GetDistance(), L"1 cm");
    EXPECT_EQ(read.GetOperation(), QNxOperationEnum::E_Base);
    read.SetProfileReq(new NFxProfileCreateReq);
    read.GetProfileReq()->SetSketch(onPlane->GetSketch());
    read.SetDistance(L"2 * bore");
    return document->ProcessChangeRequest(new KVxExtrudeEditRequest(&read));
  };
  ExpectReplays(part, run);
  const auto isShown = [&] {
    return YLxSceneNodeUtil::IsNodeUserVisible(
        TQxDataUtil::GetSceneTagMap()->GetScene<NFxSketchNode>(part->GetBaseSketch()));
  };
  // The distance 2 * bore is 4 cm and the circle has the area pi, which gives 4 pi. The square
  // sketch is no longer used by the extrusion and so is shown again.
  ExpectVolumes(part, {4 * kPi});
  EXPECT_TRUE(isShown());
  const std::vector<WrgPoint2d> line{{5, 5}, {6, 6}};
  // A line in the former sketch must not touch the extrusion, as its profile now comes from the
  // other sketch.
  EXPECT_OK(part->ProcessChangeRequest(new RQxPolylineReq(part->GetBaseSketch(), line)));
  ExpectVolumes(part, {4 * kPi});
  ASSERT_TRUE(part->Undo());
  // The first undo took back the added line, this one the edit. The square is the profile again,
  // with 4 × 4 × 1 = 16, and its sketch is hidden.
  ASSERT_TRUE(part->Undo());
  ExpectVolumes(part, {16});
  EXPECT_FALSE(isShown());
}

TEST(Extrusion, SketchesCanBeShared) {
  Part part;
  ASSERT_OK(ReplayAfterStart(
      part,
      {LR"(RQxCircByCtrReq | Center = DoubleVect 6 2 | Radius = Double 1 |; 30)",
       LR"(NFxProfileCreateReq | Loops = UloRefVect 22.1 |; 31)",
       LR"(Create Extrusion | Profile = UloRef 32.1 | Distance = String "3 cm" | Operation = Int 3 | Bodies = UloRefVect 13.2 |;)",
       LR"(NFxProfileCreateReq | Sketch = UloRef 21.1 | Loops = UloRefVect 31.1 |; 40)",
       LR"(Create Extrusion | Profile = UloRef 41.1 | Distance = String "3 cm" | Operation = Int 1 |;)"}));
  // The circle at (2, 2) is joined to the block and adds the 1 cm above it, so pi. The circle at
  // (6, 2) lies outside and becomes a body of its own with 3 pi.
  ExpectVolumes(part, {32 + kPi, 3 * kPi});
  const auto features = [&] {
    const std::string tree = ShownTree(part);
    return tree.substr(tree.find("Center Point"));
  };
  // A sketch used by two extrusions is listed under each of them and also on its own, before the
  // first. With a single user, as after the undo below, it is listed only under that one.
  EXPECT_EQ(features(), R"(Center Point
  Extrusion1
    Sketch1
  Sketch2
  Extrusion2
    Sketch2
  Extrusion3
    Sketch2
  End of Part)");
  EXPECT_TRUE(part->Undo());
  EXPECT_EQ(features(), R"(Center Point
  Extrusion1
    Sketch1
  Extrusion2
    Sketch2
  End of Part)");
}

namespace {
struct RandomExtrusion : RandomSteps {
  using RandomSteps::RandomSteps;

  void Extrude() {
    SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part_->GetPart(), AnyPlane());
    Do(sketch);
    // The size is a double, so half of it is not rounded when it serves as the radius of the
    // circle.
    const double x = Below(5), y = Below(5), size = 1 + Below(3);
    if (Below(2)) {
      Do(new RQxCircByCtrReq(sketch->GetSketch(), nullptr, {x, y}, {x + size / 2, y}));
    } else {
      Do(new RQxPolylineReq(sketch->GetSketch(), {{x, y}, {x + size, y}, {x + size, y + 1}, {x, y + 1}, {x, y}}));
    }
    ExtrudeData data(part_->GetPart());
    data.SetProfileReq(new NFxProfileCreateReq);
    data.GetProfileReq()->SetSketch(sketch->GetSketch());
    Choose(data);
    Do(new RQxExtrudeCreateRequest(&data));
  }

  void EditExtrusion() {
    ExtrudeData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature(QNxExtrusion::g_guid);
    // Without an extrusion the data stays as constructed and the edit is still sent, so that case
    // is tried as well. A failed read is ignored for the same reason.
    if (feature) (void)part_->ProcessQueryRequest(new KVxExtrudeReadDataRequest(feature, &data));
    Choose(data);
    Do(new KVxExtrudeEditRequest(&data));
  }

 private:
  void Choose(ExtrudeData& data) {
    data.SetDistance(std::to_wstring(Below(5)) + L" cm");
    data.SetReverse(Below(4) == 0);
    data.SetOperation(1 + Below(4));
    // Data that was read for an edit can still hold the bodies of the former operation. They are
    // cleared first, since a base extrusion is to go without any.
    data.SetBlankBodies({});
    if (data.GetOperation() != QNxOperationEnum::E_Base) data.SetBlankBodies({AnyBody()});
  }
};
const RandomStep kRandom[] = {{"extrude", 4, &RandomExtrusion::Extrude},
                              {"edit extrusion", 2, &RandomExtrusion::EditExtrusion}};
}  // namespace

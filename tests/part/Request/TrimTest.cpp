/*
 * Tests cutting a surface with a plane, a face, a sketched path or a body, and removing some of
 * the pieces. TrimData carries the inputs: a test sets the tool and the surface, has the preview
 * divide that surface into face groups, names the groups to remove, then hands the data to a
 * create or edit request. The preview has to come before the choice of groups, since the groups
 * are those of the preview body. Results are judged by the area that is left, with lengths in
 * centimetres.
 */
#include "Request/Trim/TrimRequest.h"

#include <algorithm>
#include <numbers>

#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RecordedLine.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/SketchRequests.h"
#include "zo/cut/Sheets.h"
#include "zo/entities/Bodies.h"

namespace {
constexpr double kPi = std::numbers::pi;

// A sheet of 10 × 6 about the middle of the plane z = 2, and a solid whose side cuts it at x = 2.
HWxResult MakeBodies(KVxPartDoc* document) {
  // The block is centred on the origin, so its top lies at z = 2, and just that face is kept as
  // the sheet. The solid reaches from x = 2 to 6 and covers the sheet from 2 to its border at 5.
  // That is 3 × 6 = 18 of its 60, which leaves 42.
  const ZOxBODY block = Block(10, 6, 4);
  zox::TopologyPtr top;
  HWX_TRY(zox::FaceSheet(1, *block.Topology(), FaceAt(block, {0, 0, 2}).Index(), top));
  const UloRef<QNxPart> part = document->GetPart();
  HWX_TRY(document->ProcessChangeRequest(new RQxBaseCreateRequest(zox::make_body(top), part, false)));
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 4, 8, 4, {4, 0, 2}));
}

// Gives the first surface body of the part, or null if it has none. The tests have one sheet in a
// part when they use it.
UloRef<QNxBody> SheetOf(KVxPartDoc* document) {
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    if (body->GetType() == OWx::eSurface) return body;
  }
  return {};
}

// Cuts with a circle of radius 1 about (-2, 0).
void CutWithCircle(KVxPartDoc* document, TrimData& data,
                   const SmartPtr<RQx2dPathCreateReq>& path = new RQx2dPathCreateReq) {
  // The circle has to be in the sketch before the path is validated, as that is when the path
  // picks its loop. The default argument is evaluated at each call, so two calls never share a
  // path.
  const UloRef<QNxPlanarSketch> sketch = document->GetBaseSketch();
  ASSERT_OK(document->ProcessChangeRequest(new RQxCircByCtrReq(sketch, nullptr, {-2, 0}, {-1, 0})));
  path->SetSketch(sketch);
  ASSERT_OK(path->ValidateInputs(document));  // takes the only loop
  data.SetCuttingToolType(TrimData::E_WireSet);
  data.SetPathRequest(path);
}

// Without the part on which the point lies.
HWxResult Create(KVxPartDoc* document, TrimData& data, const WrgPoint3d& gone, UloRef<QNxFeature>* made = nullptr) {
  // The point is looked up on the preview body, where the sheet is already divided, and the group
  // of the face found there is removed. If the preview fails, the request is made without a new
  // choice of groups, which lets a test see the refusal itself.
  data.SetBlankBody(SheetOf(document));
  if (data.GenerateTrimBodyForPreview()) {
    data.SetFaceGroupsToRemove({data.GetFaceGroupForFace(FaceAt(data.GetSelectedPreviewBlankBody(), gone))});
  }
  SmartPtr<RQxTrimCreateRequest> create = new RQxTrimCreateRequest(&data);
  HWX_TRY(document->ProcessChangeRequest(create));
  if (made) *made = create->GetFeature();
  return {};
}
}  // namespace

// The area is what remains after the piece at the given point is gone. The YZ plane halves the
// sheet to 30, the side of the solid divides it into 42 and 18, and the circle takes out pi.
TEST(Trim, CutsASurfaceWithEveryTool) {
  const struct {
    TrimData::EMCuttingToolType tool;
    WrgPoint3d gone;
    double area;
  } cases[] = {{TrimData::E_WorkPlane, {4, 1, 2}, 30}, {TrimData::E_PartFace, {4, 1, 2}, 42},
               {TrimData::E_PartFace, {1, 1, 2}, 18},  {TrimData::E_WireSet, {-2, 0, 2}, 60 - kPi},
               {TrimData::E_WireSet, {4, 1, 2}, kPi},  {TrimData::E_Surface, {4, 1, 2}, 42}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.area);
    Part part;
    ASSERT_OK(MakeBodies(part));
    TrimData data(part->GetPart());
    data.SetCuttingToolType(test.tool);
    const UloRef<QNxBody> solid = part->GetPart()->GetSolidBodies().front();
    // The plane, the face and the body are set for each case; the type of the tool decides which
    // of them cuts.
    data.SetWorkPlane(part.Origin<QNxPlane>(L"YZ Plane"));
    data.SetPartFace(FaceAt(solid, {2, 0, 2}));
    data.SetToolBody(solid);
    if (test.tool == TrimData::E_WireSet) CutWithCircle(part, data);
    EXPECT_EQ(data.FindSrfBlankBodiesThatXnWithToolBody(), std::vector{SheetOf(part)});
    ASSERT_OK(Create(part, data, test.gone));
    EXPECT_NEAR(MeasuresOf(SheetOf(part)).area, test.area, 1e-6);
    ASSERT_TRUE(part->Undo());
    EXPECT_NEAR(MeasuresOf(SheetOf(part)).area, 60, 1e-6);
    ASSERT_TRUE(part->Redo());
    EXPECT_NEAR(MeasuresOf(SheetOf(part)).area, test.area, 1e-6);
    ExpectStored(part);
  }
}

namespace {
// The face kept is the one at x = 0.5 of a block about the origin, hence the shift by x - 0.5. The
// block reaches from -1 to 1 in height, so z + 1 puts the foot of the wall at z.
ZOxBODY Upright(double x, double fromY, double toY, double z) {  // a wall of height 2
  zox::TopologyPtr wall;
  const ZOxBODY block = Block(1, toY - fromY, 2);
  EXPECT_OK(zox::FaceSheet(1, *block.Topology(), FaceAt(block, {0.5, 0, 0}).Index(), wall));
  const ZOxBODY made = zox::make_body(wall);
  EXPECT_OK(zox::translate_body(made, {x - 0.5, (fromY + toY) / 2, z + 1}));
  return made;
}
ZOxBODY Pipe(double radius, double x, double z) {  // open at both ends, of length 4
  ZOxBODY rod;
  zox::TopologyPtr pipe;
  EXPECT_OK(zox::make_cylinder(radius, 4, rod, {x, 0, z}));
  // Taking the face at half the height picks the round side, and the two flat ends are left
  // behind.
  EXPECT_OK(zox::FaceSheet(1, *rod.Topology(), FaceAt(rod, {x + radius, 0, z + 2}).Index(), pipe));
  return zox::make_body(pipe);
}
ZOxBODY Flat() {  // 10 × 6 about the origin
  zox::TopologyPtr top;
  const ZOxBODY block = Block(10, 6, 4);
  EXPECT_OK(zox::FaceSheet(1, *block.Topology(), FaceAt(block, {0, 0, 2}).Index(), top));
  const ZOxBODY made = zox::make_body(top);
  EXPECT_OK(zox::translate_body(made, {0, 0, -2}));
  return made;
}
}  // namespace

// The tool must part the surface completely. A wall at x = 1 leaves 6 × 6 = 36 and 4 × 6 = 24,
// even if it just stands on the sheet, but one that ends inside divides nothing. For the
// lengthwise cut the axes are 1 apart with radii of 1, so a third of the pipe, 8 pi / 3 of 8 pi,
// lies inside the other.
TEST(Trim, DividesWhatTheToolGoesThrough) {
  const struct {
    const char* name;
    ZOxBODY blank, tool;
    std::vector<double> parts;  // none: refused
  } cases[] = {
      {"a wall through", Flat(), Upright(1, -9, 9, -1), {24, 36}},
      {"a wall that stands on it", Flat(), Upright(1, -3, 3, 0), {24, 36}},
      {"a wall that ends inside", Flat(), Upright(1, -9, 0, -1), {}},
      {"a wall at its border", Flat(), Upright(5, -9, 9, -1), {}},
      {"a wall above it", Flat(), Upright(1, -9, 9, 0.1), {}},
      {"itself", Flat(), Flat(), {}},
      {"a pipe", Flat(), Pipe(1, 0, -2), {kPi, 60 - kPi}},
      {"a pipe that touches its border", Flat(), Pipe(1, 4, -2), {kPi, 60 - kPi}},
      {"a pipe round it", Flat(), Pipe(9, 0, -2), {}},
      {"a pipe cut across", Pipe(1, 0, -2), Flat(), {4 * kPi, 4 * kPi}},
      {"a pipe cut lengthwise", Pipe(1, 0, 0), Pipe(1, 1, 0), {8 * kPi / 3, 16 * kPi / 3}},
      {"a pipe that is touched", Pipe(1, 0, -1), Upright(1, -9, 9, -1), {}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    for (const ZOxBODY& body : {test.blank, test.tool}) {
      ASSERT_OK(part->ProcessChangeRequest(new RQxBaseCreateRequest(body, part->GetPart(), false)));
    }
    const std::vector<UloRef<QNxBody>> bodies = part->GetPart()->GetBodies();
    // The blank was made just before the tool, so it is the last but one.
    const UloRef<QNxBody> blank = bodies[bodies.size() - 2];
    TrimData data(part->GetPart());
    data.SetCuttingToolType(TrimData::E_Surface);
    data.SetToolBody(bodies.back());
    data.SetBlankBody(blank);
    EXPECT_EQ(data.GenerateTrimBodyForPreview(), !test.parts.empty());
    EXPECT_EQ(data.GetNumOfFaceGroups(), static_cast<int>(test.parts.size()));
    std::vector<double> left;
    // Each group is removed in turn and the cut undone, so that the next one starts from the whole
    // surface. With two groups, removing one leaves the area of the other. The order of the groups
    // is open, so the areas are sorted, and the expected ones must be listed in ascending order.
    for (int group = 0; group < data.GetNumOfFaceGroups(); ++group) {
      data.SetFaceGroupsToRemove({group});
      ASSERT_OK(part->ProcessChangeRequest(new RQxTrimCreateRequest(&data)));
      left.push_back(MeasuresOf(blank).area);
      ASSERT_TRUE(part->Undo());
    }
    std::ranges::sort(left);
    for (std::size_t i = 0; i < left.size(); ++i) EXPECT_NEAR(left[i], test.parts.at(i), 1e-5);
  }
}

TEST(Trim, IsReadEditedAndReplayed) {
  Part part;
  ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(MakeBodies(document));
    TrimData data(document->GetPart());
    data.SetCuttingToolType(TrimData::E_WorkPlane);
    data.SetWorkPlane(part.Origin<QNxPlane>(L"YZ Plane"));
    UloRef<QNxFeature> trim;
    HWX_TRY(Create(document, data, {4, 1, 2}, &trim));

    TrimData read(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new RQxTrimReadRequest(&read, trim)));
    EXPECT_EQ(read.GetCuttingToolType(), TrimData::E_WorkPlane);
    EXPECT_EQ(read.GetBlankBody(), data.GetBlankBody());
    EXPECT_TRUE(read.GenerateTrimBodyForPreview());
    EXPECT_EQ(read.GetNumOfFaceGroups(), 2);
    // The mean x must lie between 0.1 and 4.9, which puts the removed face on the right of the
    // plane at x = 0.
    EXPECT_NEAR(zox::average_point(read.GetRemovableFaces().at(0)).x, 2.5, 2.4);
    read.SetCuttingToolType(TrimData::E_PartFace);
    read.SetPartFace(FaceAt(document->GetPart()->GetSolidBodies().front(), {2, 0, 2}));
    // A new tool divides the surface differently, so the preview is made again before groups are
    // chosen. The choice falls on the piece beyond x = 2, and inverting it removes the other one,
    // so 18 stays.
    EXPECT_TRUE(read.GenerateTrimBodyForPreview());
    read.SetFaceGroupsToRemove({read.GetFaceGroupForFace(FaceAt(read.GetSelectedPreviewBlankBody(), {4, 1, 2}))});
    read.InvertRemoveAreas();
    return document->ProcessChangeRequest(new RQxTrimEditRequest(&read, trim));
  });
  EXPECT_NEAR(MeasuresOf(SheetOf(part)).area, 18, 1e-6);
}

TEST(Trim, FollowsItsPlaneAsLongAsThatCuts) {
  Part part;
  ASSERT_OK(MakeBodies(part));
  ASSERT_OK(Replay(
      part, {LR"(PlaneOffsetPlaneReq | Origin Plane = String "YZ Plane" | Offset = String "cut = 1 cm" |; 50)"}));
  UloRef<QNxPlane> plane;
  // The loop runs to the end, so the last plane among the nodes is kept, which is the one just
  // made. The conversion gives null for nodes of another type.
  for (const UloRef<QNxNode>& node : part->GetPart()->GetFragment()->GetNodes()) {
    if (const UloRef<QNxPlane> last(node); last) plane = last;
  }
  TrimData data(part->GetPart());
  data.SetCuttingToolType(TrimData::E_WorkPlane);
  data.SetWorkPlane(plane);
  UloRef<QNxFeature> trim;
  ASSERT_OK(Create(part, data, {4, 1, 2}, &trim));
  // The part of the sheet from x = -5 to the plane stays, so a plane at -4.5 leaves 0.5 × 6 = 3.
  // At 6 it misses the sheet: the edit fails, the trim is sick and the whole 60 is there. At 4.99
  // the trim recovers.
  for (const auto& [cut, area] : {std::pair(L"1 cm", 36.0), {L"-45 mm", 3.0}, {L"60 mm", 60.0}, {L"49.9 mm", 59.94}}) {
    SCOPED_TRACE(area);
    EXPECT_EQ(Edit(part, L"cut", cut).IsOk(), area < 60);
    EXPECT_EQ(trim->IsHealthy(), area < 60);
    EXPECT_NEAR(MeasuresOf(SheetOf(part)).area, area, 1e-6);
  }
}

TEST(Trim, RefusesWhatCutsNothing) {
  Part part;
  ASSERT_OK(MakeBodies(part));
  const auto create = [&](TrimData* data) { return part->ProcessChangeRequest(new RQxTrimCreateRequest(data)).Code(); };
  EXPECT_EQ(create(nullptr), 0xE04B63C2u);
  TrimData data(part->GetPart());
  EXPECT_EQ(create(&data), 0xE04B63C2u);
  data.SetCuttingToolType(TrimData::E_WorkPlane);
  // The XY plane is parallel to the sheet and 2 below it, so they never meet.
  data.SetWorkPlane(part.Origin<QNxPlane>(L"XY Plane"));
  EXPECT_TRUE(data.FindSrfBlankBodiesThatXnWithToolBody().empty());
  EXPECT_EQ(Create(part, data, {4, 1, 2}).Code(), 0xE04B63C2u);
  EXPECT_EQ(part->ProcessNoTxnRequest(new RQxTrimReadRequest(&data, nullptr)).Code(), 0xE04B63C4u);
}

TEST(Trim, KeepsItsSketchWhenAPlaneCutsInstead) {
  Part part;
  ASSERT_OK(MakeBodies(part));
  TrimData data(part->GetPart());
  CutWithCircle(part, data);
  UloRef<QNxFeature> trim;
  ASSERT_OK(Create(part, data, {-2, 0, 2}, &trim));
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxTrimReadRequest(&data, trim)));
  data.SetCuttingToolType(TrimData::E_WorkPlane);
  data.SetWorkPlane(part.Origin<QNxPlane>(L"YZ Plane"));
  ASSERT_TRUE(data.GenerateTrimBodyForPreview());
  // Both halves have an area of 30, so it doesn't matter which of them is group 0.
  data.SetFaceGroupsToRemove({0});
  ASSERT_OK(part->ProcessChangeRequest(new RQxTrimEditRequest(&data, trim)));
  EXPECT_NEAR(MeasuresOf(SheetOf(part)).area, 30, 1e-6);
  // The path no longer cuts, yet its sketch still counts as used by the feature.
  EXPECT_TRUE(part->GetBaseSketch()->IsConsumed());
  ExpectStored(part);
}

TEST(Trim, RefusesBodiesOfAnotherPart) {
  Part part, other;
  ASSERT_OK(MakeBodies(part));
  ASSERT_OK(MakeBodies(other));
  // One round takes the tool from the other part, the next one the surface. The preview succeeds
  // in both, as the shapes do meet, so it is left to the request to refuse them.
  for (const bool isBlank : {false, true}) {
    TrimData data(part->GetPart());
    data.SetCuttingToolType(TrimData::E_Surface);
    data.SetToolBody((isBlank ? part : other)->GetPart()->GetSolidBodies().front());
    data.SetBlankBody(SheetOf(isBlank ? other : part));
    EXPECT_TRUE(data.GenerateTrimBodyForPreview());
    data.SetFaceGroupsToRemove({0});
    EXPECT_EQ(part->ProcessChangeRequest(new RQxTrimCreateRequest(&data)).Code(), 0xE04B63C2u);
  }
  ExpectStored(other);  // it would depend on a feature that it doesn't have
}

TEST(Trim, TheLineOfItsPathComesFirst) {
  Part part;
  ASSERT_OK(MakeBodies(part));
  TrimData data(part->GetPart());
  CutWithCircle(part, data);
  const std::vector<std::wstring> lines = RecordedLines(part, [&](KVxPartDoc* document) {
    return Create(document, data, {-2, 0, 2});
  });
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(KeysOf(lines[0]).front(), L"RQx2dPathCreateReq");
  EXPECT_EQ(KeysOf(lines[1]),
            (std::vector<std::wstring>{L"Create Trim", L"Part", L"Cutting Tool Type", L"Cutting Tool Wire Set",
                                       L"Trim Tool Node Ids", L"Trim Blank Body", L"Trim Blank Node Ids",
                                       L"Trim Removable Faces"}));
}

// A tool that is none, or of another sort than the line says, and parts that are on no line.
TEST(Trim, RefusesLinesThatSayNothingSound) {
  Part part;
  ASSERT_OK(MakeBodies(part));
  TrimData data(part->GetPart());
  data.SetCuttingToolType(TrimData::E_Surface);
  data.SetToolBody(part->GetPart()->GetSolidBodies().front());
  const std::wstring sound = RecordedLines(part, [&](KVxPartDoc* document) {
                               return Create(document, data, {4, 1, 2});
                             }).back();
  ASSERT_TRUE(part->Undo());
  // Replaces the value of a key in the recorded line, from the end of the key to the next
  // separator. The key must be in the line.
  const auto with = [&](const wchar_t* key, const std::wstring& value) {
    std::wstring line = sound;
    const std::size_t at = line.find(key) + std::wcslen(key), end = line.find(L" |", at);
    return line.replace(at, end - at, L" = " + value);
  };
  // Starts at the reference to the surface that is cut. Its first piece is used below as the value
  // of the tool, so that the surface would have to cut itself.
  const std::wstring blank = sound.substr(sound.find(L"UloRef", sound.find(L"Trim Blank Body")));
  const std::pair<std::wstring, std::uint32_t> cases[] = {
      {with(L"Cutting Tool Type", L"Int 5"), 0xE04B63C2},
      {with(L"Cutting Tool Type", L"Int 3"), 0xE04B63C2},
      {with(L"Cutting Tool Type", L"Int 2"), 0xE04BF030},  // the line has no path
      {with(L"Cutting Tool Surface", blank.substr(0, blank.find(L" |"))), 0xE04B63C2},
      {with(L"Trim Removable Faces", L"ENTITYVect "), 0xE04B63C2},
  };
  for (const auto& [line, code] : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(line));
    ExpectUndone(part, [&](KVxPartDoc*) {
      const HWxResult result = SVxUtil::GetTranscriptMgr()->ReplayLine(line);
      EXPECT_EQ(result.Code(), code);
      return result;
    });
  }
}

// The path validates but can't be made. Whatever code it fails with, here 0xE04B0001, the trim
// reports its own, and the part must be as it was before.
TEST(Trim, RefusesAPathThatCannotBeMade) {
  struct NoPath final : RQx2dPathCreateReq {
    HWxResult Make(GZxSceneDoc*, UloRef<QNxWireDriver>&) override { return HWxSource("test")(0xE04B0001, 1); }
  };
  Part part;
  ASSERT_OK(MakeBodies(part));
  TrimData data(part->GetPart());
  CutWithCircle(part, data, new NoPath);
  ExpectUndone(part, [&](KVxPartDoc* document) {
    const HWxResult result = Create(document, data, {-2, 0, 2});
    EXPECT_EQ(result.Code(), 0xE04B63C2u);
    return result;
  });
}

namespace {
struct RandomTrim : RandomSteps {
  using RandomSteps::RandomSteps;

  void Trim() {
    if (!AnySheet()) MakeSheet();
    TrimData data(part_->GetPart());
    data.SetBlankBody(AnySheet());
    Choose(data);
    Do(new RQxTrimCreateRequest(&data));
  }

  void EditTrim() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxTrim::g_guid);
    // With no trim to edit the step makes one instead.
    if (!feature) return Trim();
    TrimData data(part_->GetPart());
    (void)part_->ProcessQueryRequest(new RQxTrimReadRequest(&data, feature));
    Choose(data);
    Do(new RQxTrimEditRequest(&data, feature));
  }

 private:
  // Through the middle of the surface, or with whatever there is.
  void Choose(TrimData& data) {
    // A tool through the middle of the surface is likely to divide it. When a trim is edited, the
    // surface is the one that the query has read.
    const WrgPoint3d middle = MiddleOf(data.GetBlankBody());
    data.SetCuttingToolType(static_cast<TrimData::EMCuttingToolType>(TrimData::E_Surface + Below(4)));
    switch (data.GetCuttingToolType()) {
      case TrimData::E_WorkPlane: {
        const SmartPtr<FixedPlaneReq> plane =
            new FixedPlaneReq(part_->GetPart(), middle, {1, 0.1 * Below(3), 0}, WrgVector3d::kZAxis);
        // The plane must be made first, since the request can't hand it out earlier. Its direction
        // varies a little, with a y of 0, 0.1 or 0.2 against an x of 1.
        Do(plane);
        data.SetWorkPlane(plane->GetPlane());
        break;
      }
      case TrimData::E_WireSet:
        data.SetPathRequest(
            NewPath(InOrigin<QNxPlane>(L"XY Plane"), {{middle.x, -1}, {middle.x, middle.y}, {middle.x - 9, 9}}));
        (void)data.GetPathRequest()->ValidateInputs(part_);  // takes the only loop
        break;
      case TrimData::E_PartFace:
        if (const ZOxFACE face = AnyFace(Below(2) ? AnyBody() : AnySheet())) data.SetPartFace(face);
        break;
      default:
        data.SetToolBody(Below(2) ? AnyBody() : AnySheet());
    }
    // A group can be picked only after a preview that worked, as there may be none otherwise.
    // Without one the request goes ahead with the groups the data already had.
    if (data.GenerateTrimBodyForPreview()) data.SetFaceGroupsToRemove({Below(data.GetNumOfFaceGroups())});
  }
};
const RandomStep kRandom[] = {{"trim", 2, &RandomTrim::Trim}, {"edit trim", 1, &RandomTrim::EditTrim}};
}  // namespace

/*
 * Checks face drafts as features of a part, mostly by the volume that is left. A draft is made
 * either from replayed text lines or through Dialog, which fills a FaceDraftData and hands it to
 * the create request; a read request fills such data from a feature, and an edit request writes it
 * back. The vector and any path have to be made first, as the draft refers to them. Expected
 * volumes come from formulas for a block of 10 by 8 by 5 or, where there is none, from summed
 * sections or from the geometry functions called directly. The end adds random steps that make and
 * edit drafts.
 */
#include "Request/Taper/FaceDraftRequest.h"

#include <cmath>
#include <numbers>

#include "Request/Delete/DeleteRequest.h"
#include "Request/SuppressReq.h"
#include "hwx/HWxText.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxVectorDrivers.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Family.h"
#include "support/InLine.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/YLxWorkFeature.h"
#include "zo/faces/Blends.h"
#include "zo/faces/PartedDraft.h"

namespace {
const double kTan = std::tan(std::numbers::pi / 60);  // of 3 degrees
const double kSin = std::sin(std::numbers::pi / 60);

// A block of 10 by 8 by 5 about the origin, and the direction 11.1 upwards.
HWxResult Draft(KVxPartDoc* document, const std::wstring& inputs, std::vector<std::wstring> before = {}) {
  HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 10, 8, 5)));
  std::vector<std::wstring> lines = {LR"(YLxGetVectorReq | Origin Axis = String "Z Axis" |; 10)"};
  lines.insert(lines.end(), before.begin(), before.end());
  lines.push_back(L"Create Taper Edge | Face Set = ENTITYVect @5,0,0 | Draft Vector = UloRef 11.1 | " + inputs +
                  L" |; 30");
  return Replay(document, lines);
}
}  // namespace

TEST(FaceDraft, TiltsAFaceAboutWhatStays) {
  // A lean about the lower or upper edge moves a wedge of 8 * 5 * 5 / 2 = 100 times the tangent.
  // About the XY plane, each half is a wedge of 8 * 2.5 * 2.5 / 2 = 25: one half loses what the
  // other gains (400), both lose in direction 1 (-50), and a parting draft (type 5) touches the
  // upper half alone (-25).
  const struct {
    std::wstring inputs;
    double volume;
  } cases[] = {
      {LR"(Edge Set = ENTITYVect @5,0,-2.5 | Draft Angle = String "3")", 400 - 100 * kTan},
      {LR"(Edge Set = ENTITYVect @5,0,2.5 | Draft Angle = String "3 deg")", 400 + 100 * kTan},
      {LR"(Edge Set = ENTITYVect @5,0,2.5 | Draft Angle = String "3" | Reversed Draft Vector Flag = Bool true)",
       400 - 100 * kTan},
      {LR"(Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3")", 400},
      {LR"(Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3" | Draft Direction = Int 1)",
       400 - 50 * kTan},
      {LR"(Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3" | Draft Direction = Int 2)"
       LR"( | Draft Angle2 = String "-3")",
       400},
      {LR"(FixedFaceId = ENTITY @0,0,-2.5 | Draft Angle = String "3")", 400 - 100 * kTan},
      {LR"(Draft Type = Int 5 | Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3")", 400 - 25 * kTan},
      {LR"(Draft Type = Int 5 | Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3")"
       LR"( | Add Material = Bool true)",
       400 + 25 * kTan},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.inputs));
    Part part;
    EXPECT_OK(Draft(part, test.inputs));
    ExpectVolumes(part, {test.volume});
  }
}

namespace {
// As a dialog fills it: the side of a block, held at its lower edge or by nothing yet.
struct Dialog {
  // Needs a block in the document already, since the first body is taken. With isHeld false
  // nothing says what stays, and the caller has to add a plane, a face or a parting line before
  // Create.
  explicit Dialog(KVxPartDoc* document, bool isHeld = true) : data(document, document->GetPart()) {
    const UloRef<QNxBody> body = document->GetPart()->GetBodies().front();
    data.AddFace(FaceAt(body, {5, 0, 0}));
    if (isHeld) data.AddEdge(EdgeAt(body, {5, 0, -2.5}));
    data.SetDraftSubType(FaceDraftData::E_FacesPicked);
    const UloRef<QNxLine3> up(YLxWorkFeature::FindInOrigin(document->GetPart(), L"Z Axis"));
    // The request is just filled here. It is not run on its own but goes along with the data, so
    // the vector is made as part of the draft.
    SmartPtr<YLxGetVectorReq> vector = new YLxGetVectorReq(document->GetPart());
    vector->SetAxis(up);
    data.SetVectorReq(vector);
    data.SetDraftAngle1(L"3 deg");
  }
  HWxResult Create(KVxPartDoc* document) {
    SmartPtr<RQxCreateTaperEdgeRequest> request = new RQxCreateTaperEdgeRequest(&data);
    // On a failure this returns early, and feature keeps what it held before.
    HWX_TRY(document->ProcessChangeRequest(request));
    feature = request->GetFeature();
    return {};
  }

  FaceDraftData data;
  UloRef<QNxFeature> feature;
};

HWxResult MakeBlock(KVxPartDoc* document) {
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 10, 8, 5));
}
}  // namespace

TEST(FaceDraft, PartsAFaceAlongALine) {
  // The drawn line lies in the YZ plane, 5 away from the face at x = 5, so it has to be carried
  // over to the face. The one in space lies on the face. Both run from -9 to 9 and so beyond the
  // face, which ends at -4 and 4, and both part it at z = 0.
  const std::vector<std::wstring> drawn = {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "YZ Plane" |; 11)",
                                           LR"(RQxPolylineReq | Points = DoubleVect -9 0 9 0 |; 12)",
                                           LR"(RQx2dPathCreateReq |; 13)"};
  const std::vector<std::wstring> inSpace = {
      L"RQxNewSketch3dReq |; 11", LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 5,-9,0 5,9,0 |; 12)",
      L"RQx3dPathCreateReq |; 13"};
  const std::wstring angle = LR"(Draft Type = Int 5 | FixedPathId = UloRef 14.1 | Draft Angle = String "3")";
  for (const std::vector<std::wstring>& line : {drawn, inSpace}) {
    for (const auto& [inputs, volume] :
         {std::pair(angle, 400 - 25 * kTan), std::pair(angle + L" | Draft Direction = Int 1", 400 - 50 * kTan)}) {
      // A line is told by its first text, as the inputs are the same for both kinds.
      SCOPED_TRACE(HWxText::ToUtf8(line[0] + inputs));
      Part part;
      EXPECT_OK(Draft(part, inputs, line));
      ExpectVolumes(part, {volume});
      ExpectStored(part);
    }
  }
}

// Above the line all sides lean inwards.
TEST(FaceDraft, PartsABodyAlongALineRoundIt) {
  // The corners are given in space and end where they began, which closes the line round the body.
  const auto inSpace = [](const wchar_t* points) -> std::vector<std::wstring> {
    return {L"RQxNewSketch3dReq |; 11",
            LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect )" + std::wstring(points) + L" |; 12",
            L"RQx3dPathCreateReq |; 13"};
  };
  // Sums the sections (10 - 2xt) * (8 - 2xt) from the line up to the height, with t for the
  // tangent. Here lean is what length and width have lost at the top. For 2.5 it is 0.262, and the
  // volume is 2.5 * (80 - 2.358 + 0.023) = 194.16, to which the straight part below adds 80 * 2.5
  // = 200.
  const auto sides = [](double height) {  // above it, while they lean
    const double lean = 2 * height * kTan;
    return height * (80 - 18 * lean / 2 + lean * lean / 3);
  };
  // The line at z = 1 leaves 3.5 * 80 = 280 below it and runs the opposite way round, which must
  // not turn the lean outwards. The saddle swings by 0.5 about z = 0, so its volume is close to
  // that of the flat line, and a wider tolerance covers the rest. A line with a bend within one
  // side would need two walls there and is refused.
  const struct {
    const char* name;
    std::vector<std::wstring> line;
    double volume, tolerance = 1e-6;  // 0: refused
  } cases[] = {
      {"on the sides", inSpace(L"5,-4,0 5,4,0 -5,4,0 -5,-4,0 5,-4,0"), 200 + sides(2.5)},
      {"other way round", inSpace(L"5,-4,1 -5,-4,1 -5,4,1 5,4,1 5,-4,1"), 280 + sides(1.5)},
      {"saddle", inSpace(L"5,-4,-0.5 5,4,0.5 -5,4,-0.5 -5,-4,0.5 5,-4,-0.5"), 200 + sides(2.5), 0.1},
      {"with a bend in a side", inSpace(L"5,-4,0 5,0,1 5,4,0 -5,4,0 -5,-4,0 5,-4,0"), 0},
      {"in a distance", inSpace(L"7,-7,0 7,7,0 -7,7,0 -7,-7,0 7,-7,0"), 200 + sides(2.5)},
      {"drawn",
       {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 11)",
        L"RQxPolylineReq | Points = DoubleVect 5 -4 5 4 -5 4 -5 -4 5 -4 |; 12", L"RQx2dPathCreateReq |; 13"},
       200 + sides(2.5)},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(MakeBlock(part));
    std::vector<std::wstring> lines = {LR"(YLxGetVectorReq | Origin Axis = String "Z Axis" |; 10)"};
    lines.insert(lines.end(), test.line.begin(), test.line.end());
    lines.push_back(
        LR"(Create Taper Edge | Face Set = ENTITYVect @5,0,0 @-5,0,0 @0,4,0 @0,-4,0 | Draft Vector = UloRef 11.1 | )"
        LR"(Draft Type = Int 5 | FixedPathId = UloRef 14.1 | Draft Angle = String "3" |; 30)");
    // The error leaves no volume to compare, so the case ends here.
    if (test.volume == 0) {
      EXPECT_EQ(Replay(part, lines).Code(), 0xE04B63B4);
      continue;
    }
    EXPECT_OK(Replay(part, lines));
    ExpectVolumes(part, {test.volume}, test.tolerance);
    ExpectStored(part);
  }
}

TEST(FaceDraft, PartsAFaceAtASurface) {
  // For a slope of 0.25 the height above the line is 2.5 - y / 4, and its square summed over y
  // from -4 to 4 is 50 + 8 / 3. The wall holds the line and its normal rises by the sine s of the
  // angle, so it goes inwards by s / sqrt(1 - 17 * s * s / 16) for each unit of height. Half the
  // product is what is cut off.
  const struct {
    double slope;  // of the surface along the face
    FaceDraftData::EDraftDirection direction;
    double volume;
  } cases[] = {
      {0, FaceDraftData::E_OneWay, 400 - 25 * kTan},
      {0, FaceDraftData::E_Symmetric, 400 - 50 * kTan},
      // The wall leans by the angle all the same, and so by more across the line.
      {0.25, FaceDraftData::E_OneWay, 400 - (50 + 8.0 / 3) / 2 * kSin / std::sqrt(1 - 17 * kSin * kSin / 16)},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    Part part;
    ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
      // The sheet reaches to 9 on both sides, so its corners lie at 9 * 0.25 = 2.25 below and
      // above the middle. It is larger than the section of the block, so it crosses the face from
      // side to side.
      const double rise = 9 * test.slope;
      HWX_TRY(MakeBlock(document));
      HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(
          document->GetPart(), {{-9, -9, -rise}, {9, -9, -rise}, {9, 9, rise}, {-9, 9, rise}})));
      Dialog dialog(document, false);
      dialog.data.SetDraftType(FaceDraftData::E_PartingLine);
      dialog.data.SetSplitTool(FaceDraftData::E_Face);
      // The sheet was made after the block, so it is the last body, while Dialog took the first
      // one for the face.
      dialog.data.SetSplitSurface(document->GetPart()->GetBodies().back());
      dialog.data.SetDraftDirection(test.direction);
      return dialog.Create(document);
    });
    EXPECT_NEAR(Volumes(part)[0], test.volume, 1e-6);

    // Read into new data, so that nothing of what the dialog held can stand in for what the
    // feature keeps.
    FaceDraftData read(part, part->GetPart());
    read.SetFeature(part->GetPart()->GetAllFeatures().back());
    ASSERT_OK(part->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest(&read)));
    EXPECT_EQ(read.GetSplitSurface(), part->GetPart()->GetBodies().back());
    EXPECT_EQ(read.GetSplitTool(), FaceDraftData::E_Face);
    ExpectStored(part);
    // The features are the block, the sheet and the draft in this order. The draft depends on the
    // sheet and has to go with it, which gives the block its 400 back.
    DeleteData surface(QNxNodeSet{part->GetPart()->GetAllFeatures()[1]});
    surface.deleteDependents = true;
    ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(&surface)));
    EXPECT_EQ(part->GetPart()->GetAllFeatures().size(), 1u) << "the draft goes along";
    EXPECT_NEAR(Volumes(part)[0], 400, 1e-6);
  }
}

TEST(FaceDraft, PartsAFaceAlongEdges) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(MakeBlock(document));
    const UloRef<QNxBody> body = document->GetPart()->GetBodies().front();
    Dialog dialog(document, false);
    dialog.data.SetDraftType(FaceDraftData::E_PartingLine);
    dialog.data.SetSplitTool(FaceDraftData::E_FaceEdges);
    // The upper edge of the face is the parting line, so the whole face lies below it and turns
    // about it. The wedge of 100 times the tangent is added as in a draft held at that edge.
    dialog.data.SetFaceEdgesRequest(new RQxFaceEdgesProfileRequest({body}, {EdgeAt(body, {5, 0, 2.5})}));
    HWX_TRY(dialog.Create(document));
    FaceDraftData read(document, document->GetPart());
    read.SetFeature(dialog.feature);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest(&read)));
    EXPECT_EQ(read.GetSplitTool(), FaceDraftData::E_FaceEdges);
    EXPECT_TRUE(read.GetProfile3());
    HWX_TRY(document->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest(&read)));
    // The same 4 is stored for a path in space, see AnEditKeepsWhatItDoesNotChange. The read
    // therefore can't tell the two tools apart by this number alone.
    EXPECT_EQ(dialog.feature->State<QNxSplitToolEnum>(QNxTaperState::kSplitTool)->GetValue(), 4);
    return {};
  });
  ExpectVolumes(part, {400 + 100 * kTan});
  ExpectStored(part);
}

// As if the edges were rounded after the draft.
TEST(FaceDraft, RoundsRimsAgain) {
  const ZOxBODY block = Block(10, 8, 5);
  // The last entry is a point on the edge between two faces, got by adding their middles: {5, 0,
  // 0} and {0, 0, 2.5} give {5, 0, 2.5}. This works because the block lies about the origin and a
  // middle has just one coordinate that isn't 0.
  const auto rim = [&](zox::EntityName name, const WrgPoint3d& first, const WrgPoint3d& second) {
    return zox::Blend{name,
                      0.5,
                      FaceAt(block, first).Name(),
                      FaceAt(block, second).Name(),
                      {first.x + second.x, first.y + second.y, first.z + second.z}};
  };
  const WrgPoint3d side{5, 0, 0}, back{-5, 0, 0}, left{0, 4, 0}, right{0, -4, 0}, top{0, 0, 2.5}, floor{0, 0, -2.5};
  // The field leaning lists the faces that are expected to move, not those picked, as Dialog picks
  // just the side. Rims at the top or the floor don't carry the lean on, while upright ones do. In
  // the last case the chain is switched off, so the side leans alone in spite of its upright rims.
  const struct {
    std::vector<zox::Blend> rims;
    std::vector<WrgPoint3d> leaning;
    int degrees = 3;
    bool chains = true;
  } cases[] = {
      {{rim(71, side, top)}, {side}},
      {{rim(71, side, top), rim(72, side, floor)}, {side}},
      // Over the upright rims the side goes on into all others.
      {{rim(71, side, top), rim(72, left, top), rim(73, back, top), rim(74, right, top), rim(75, side, left),
        rim(76, left, back), rim(77, back, right), rim(78, right, side)},
       {side, back, left, right}},
      {{rim(75, side, left), rim(76, left, back), rim(77, back, right), rim(78, right, side)},
       {side, back, left, right},
       6},
      {{rim(75, side, left), rim(78, right, side)}, {side}, 3, false},
  };
  for (const auto& [rims, leaning, degrees, chains] : cases) {
    SCOPED_TRACE(rims.size());
    std::vector<zox::EntityName> faces;
    for (const WrgPoint3d& at : leaning) faces.push_back(FaceAt(block, at).Name());
    zox::DraftRule rule;
    rule.pull = {0, 0, 1};
    rule.angle = degrees * std::numbers::pi / 180;
    zox::TopologyPtr expected, rounded;
    // The expected shape is made from the sharp block, leaned first and rounded afterwards. The
    // part instead starts from the rounded block, and its draft has to arrive at the same volume.
    ASSERT_OK(zox::DraftAboutPlane(1, *block.Topology(), rule, faces, floor, {0, 0, 1}, expected));
    ASSERT_OK(zox::BlendAgain(1, *expected, rims, expected));
    ASSERT_OK(zox::BlendAgain(1, *block.Topology(), rims, rounded));

    Part part;
    const UloRef<QNxPart> model = part->GetPart();
    ASSERT_OK(part->ProcessChangeRequest(new RQxBaseCreateRequest(zox::make_body(rounded), model, true)));
    // Asked for anew at each call, because a draft gives the body another shape.
    const auto shape = [&] { return model->GetBodies().front()->Present(); };
    std::vector<zox::EntityName> fillets;
    for (const zox::Blend& one : rims) {
      // The body in the part may use other names than the topology it was made from. The index of
      // the rounding in the one leads to its name in the other.
      fillets.push_back(shape()->Faces()[rounded->Find(zox::EntityKind::Face, one.face)].name);
    }
    Dialog dialog(part, false);
    dialog.data.SetDraftType(FaceDraftData::E_FixedPlane);
    dialog.data.AddFixedObject(FaceAt(model->GetBodies().front(), floor));
    dialog.data.SetDraftAngle1(InLine(degrees) + L" deg");
    dialog.data.SetAutomaticFaceChain(chains);
    dialog.data.SetReblend(false);
    // A lean that runs over the upright rims, or with a rounding left at its end, is refused as
    // long as the rims may not be made again. The same dialog then succeeds once that is allowed,
    // so the refusal must have left data and part as they were.
    if (chains) {
      EXPECT_EQ(dialog.Create(part).Code(), 0xE04B63B4);
    }
    dialog.data.SetReblend(true);
    ASSERT_OK(dialog.Create(part));
    zox::Measures measures;
    ASSERT_OK(zox::Measure(*expected, measures));
    ExpectVolumes(part, {measures.volume}, 1e-5);
    // The roundings are made again but have to keep their names, so that later features still find
    // them.
    for (const zox::EntityName face : fillets) EXPECT_NE(shape()->Find(zox::EntityKind::Face, face), zox::kNoIndex);
    ExpectStored(part);
  }
}

namespace {
// From 0 to the height, by an area that has no formula for its volume.
template <class Area>
double VolumeOf(double height, Area area) {
  constexpr int kSteps = 2000;
  double volume = 0;
  // Takes the area in the middle of each of 2000 slices. For a height of 5 a slice is 0.0025
  // thick, which is fine enough for the tolerance of 1e-4 used below.
  for (int i = 0; i < kSteps; ++i) volume += area((i + 0.5) * height / kSteps) * height / kSteps;
  return volume;
}
}  // namespace

// A plate with round ends, put together from three parts.
TEST(FaceDraft, TakesAlongWhatGoesOnSmoothly) {
  constexpr double pi = std::numbers::pi;
  // Gives four lines numbered from at onwards: sketch, outline, profile and extrusion. The
  // extrusion names its profile by its own number, as results carry the number after their line.
  // The first one makes the body, which is 14.2 from then on, and the later two are joined to it.
  const auto add = [](const wchar_t* profile, int at) {
    const std::wstring first = std::to_wstring(at), second = std::to_wstring(at + 1), third = std::to_wstring(at + 2);
    const bool isFirst = at == 10;
    return std::vector<std::wstring>{
        LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; )" + first, profile + (L" |; " + second),
        L"NFxProfileCreateReq |; " + third,
        L"Create Extrusion | Profile = UloRef " + std::to_wstring(at + 3) + LR"(.1 | Distance = String "5 cm" | )" +
            (isFirst ? L"Operation = Int 1 |; " : L"Operation = Int 3 | Bodies = UloRefVect 14.2 |; ") +
            std::to_wstring(at + 3)};
  };
  // All walls lean, so a section is the same plate with a smaller end radius r: a middle of 6 by
  // 2r and two half circles, together 12r + pi * r * r.
  const auto chained = [&](double z) {
    const double radius = 2 - z * kTan;
    return 12 * radius + pi * radius * radius;
  };
  // Just the flat side leans. The section of 24 + 4 pi loses a strip of 6 * z * t in the middle,
  // and at the ends the leaning plane cuts into the round walls. The two cuts make up one segment
  // of a circle of radius 2, at a distance of left from its centre. At z = 0 left is 2 and nothing
  // is lost.
  const auto alone = [&](double z) {
    const double left = 2 - z * kTan;
    return 24 + 4 * pi - 6 * z * kTan - (4 * std::acos(left / 2) - left * std::sqrt(4 - left * left));
  };
  const struct {
    std::wstring inputs;
    // The refused case leans the flat side outwards without its neighbours. It would move away
    // from the round ends and no longer meet them.
    double volume;  // 0: refused
  } cases[] = {
      {LR"(Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3")", VolumeOf(5, chained)},
      {LR"(Edge Set = ENTITYVect @0,-2,0 | Draft Angle = String "3")", VolumeOf(5, chained)},
      {LR"(Edge Set = ENTITYVect @0,-2,0 | Draft Angle = String "-3")",
       VolumeOf(5, [&](double z) { return chained(-z); })},
      {LR"(Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3" | Automatic Face Chain = Bool false)",
       VolumeOf(5, alone)},
      {LR"(Edge Set = ENTITYVect @0,-2,0 | Draft Angle = String "3" | Automatic Face Chain = Bool false)",
       VolumeOf(5, alone)},
      {LR"(Edge Set = ENTITYVect @0,-2,0 | Draft Angle = String "-3" | Automatic Face Chain = Bool false)", 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.inputs));
    Part part;
    std::vector<std::wstring> lines = add(L"RQxPolylineReq | Points = DoubleVect -3 -2 3 -2 3 2 -3 2 -3 -2", 10);
    // The circles of radius 2 about x = 3 and x = -3 touch the long sides where the rectangle
    // ends, so the walls go on without a kink.
    for (const auto& [end, at] : {std::pair(L"3", 20), std::pair(L"-3", 30)}) {
      const std::wstring circle =
          std::wstring(L"RQxCircByCtrReq | Center = DoubleVect ") + end + L" 0 | Radius = Double 2";
      const std::vector<std::wstring> more = add(circle.c_str(), at);
      lines.insert(lines.end(), more.begin(), more.end());
    }
    lines.push_back(LR"(YLxGetVectorReq | Origin Axis = String "Z Axis" |; 40)");
    ASSERT_OK(Replay(part, lines));
    const UloRef<QNxBody> body = part->GetPart()->GetBodies().front();
    // Taken before the draft, to see below that the leaning face still goes by the same name.
    const zox::EntityName side = FaceAt(body, {0, -2, 2.5}).Name();
    const HWxResult drafted =
        ReplayNext(L"Create Taper Edge | Face Set = ENTITYVect @0,-2,2.5 | Draft Vector = UloRef 41.1 | " +
                   test.inputs + L" |; 41");
    if (test.volume == 0) {
      EXPECT_EQ(drafted.Code(), 0xE04B63B4);
      continue;
    }
    EXPECT_OK(drafted);
    ExpectVolumes(part, {test.volume}, 1e-4);
    EXPECT_NE(body->Present()->Find(zox::EntityKind::Face, side), zox::kNoIndex);
    ExpectStored(part);
  }
}

TEST(FaceDraft, ShowsItsBodyBeforeItIsMade) {
  Part part;
  ASSERT_OK(MakeBlock(part));
  Dialog dialog(part);
  // Compares the stored form of the whole document before and after, so a preview that left even
  // one object behind would show up here.
  const auto preview = [&](FaceDraftData& data, double volume) {
    const StoredForm before(*part->GetUloDb());
    ZOxBODY body;
    EXPECT_OK(data.ComputePreview(body));
    zox::Measures measures;
    ASSERT_TRUE(body);
    EXPECT_OK(zox::Measure(*body.Topology(), measures));
    EXPECT_NEAR(measures.volume, volume, 1e-6);
    EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
  };
  // At 89 degrees the face would move by 5 * 57.3 = 286 over its height, far beyond the 10 of the
  // block, so nothing could be left of it.
  dialog.data.SetDraftAngle1(L"89 deg");
  ZOxBODY none;
  EXPECT_EQ(dialog.data.ComputePreview(none).Code(), 0xE04B63B4);
  dialog.data.SetDraftAngle1(L"3 deg");
  preview(dialog.data, 400 - 100 * kTan);
  dialog.data.SetIsReversed(true);
  preview(dialog.data, 400 + 100 * kTan);
  ExpectVolumes(part, {400});
  ASSERT_OK(dialog.Create(part));
  ExpectVolumes(part, {400 + 100 * kTan});
  // The undo gives the preview the plain block again, and it has to show the same as before. If it
  // added a step of its own, the redo below would have nothing left to bring back.
  ASSERT_TRUE(part->Undo());
  preview(dialog.data, 400 + 100 * kTan);
  ASSERT_TRUE(part->Redo()) << "a preview takes no step away";

  FaceDraftData read(part, part->GetPart());
  read.SetFeature(dialog.feature);
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest(&read)));
  read.SetIsReversed(false);
  // The part holds the reversed draft with 400 + 100 * kTan. The preview of the changed data
  // starts from the body as it was before that draft and doesn't lean the leaning face once more.
  preview(read, 400 - 100 * kTan);
  ExpectVolumes(part, {400 + 100 * kTan});
}

TEST(FaceDraft, IsReadEditedUndoneReplayedAndStored) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(MakeBlock(document));
    Dialog dialog(document);
    HWX_TRY(dialog.Create(document));
    ExpectVolumes(document, {400 - 100 * kTan});

    FaceDraftData read(document, document->GetPart());
    read.SetFeature(dialog.feature);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest(&read)));
    // The text comes back as it was typed, with its unit, and not as a number worked out from it.
    EXPECT_EQ(read.GetAngle1(), L"3 deg");
    EXPECT_EQ(read.GetDraftSubType(), FaceDraftData::E_FacesPicked);
    EXPECT_EQ(read.GetFaceSelectionSet()->Count(), 1u);
    EXPECT_EQ(read.GetEdgeSelectionSet()->Count(), 1u);
    EXPECT_EQ(read.GetVectorSelectionSet()->Count(), 1u);
    EXPECT_EQ(read.GetDraftVector(), WrgVector3d::kZAxis);

    // Another angle for each side, about a plane in the middle.
    read.SetDraftType(FaceDraftData::E_FixedPlane);
    read.AddFixedObject(UloRef<QNxPlane>(YLxWorkFeature::FindInOrigin(document->GetPart(), L"XY Plane")));
    read.SetDraftDirection(FaceDraftData::E_Asymmetric);
    read.SetDraftAngle2(L"0 deg");
    return document->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest(&read));
  });
  ExpectVolumes(part, {400 - 25 * kTan});
  ExpectStored(part);
}

TEST(FaceDraft, RefusesWhatItCannotDo) {
  Part part;
  ASSERT_OK(MakeBlock(part));
  // One code stands for an angle that can't be used, be it too steep, unreadable or without units
  // to read it by. The other stands for a draft that lacks an input or can't be built. The second
  // angle is read even though no direction was set that asks for it.
  const struct {
    const char* name;
    void (*change)(FaceDraftData& data);
    uint32_t code;
  } cases[] = {
      {"right angle", [](FaceDraftData& data) { data.SetDraftAngle1(L"90 deg"); }, 0xE04B5828},
      {"no number", [](FaceDraftData& data) { data.SetDraftAngle2(L"steep"); }, 0xE04B5828},
      {"no units", [](FaceDraftData& data) { data.SetUnitManager(nullptr); }, 0xE04B5828},
      {"no pull", [](FaceDraftData& data) { data.SetVectorReq(nullptr); }, 0xE04B63B4},
      {"no face", [](FaceDraftData& data) { data.GetFaceSelectionSet()->RemoveAll(); }, 0xE04B63B4},
      {"nothing stays", [](FaceDraftData& data) { data.GetEdgeSelectionSet()->RemoveAll(); }, 0xE04B63B4},
      {"no plane", [](FaceDraftData& data) { data.SetDraftType(FaceDraftData::E_FixedPlane); }, 0xE04B63B4},
      {"no parting line", [](FaceDraftData& data) { data.SetDraftType(FaceDraftData::E_PartingLine); }, 0xE04B63B4},
      {"face vanishes", [](FaceDraftData& data) { data.SetDraftAngle1(L"89 deg"); }, 0xE04B63B4},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // A new dialog is made for each case, so a change spoils just its own data. The result is
    // handed on as well, since ExpectUndone needs to know how the step went.
    ExpectUndone(part, [&](KVxPartDoc* document) {
      Dialog dialog(document);
      test.change(dialog.data);
      const HWxResult result = dialog.Create(document);
      EXPECT_EQ(result.Code(), test.code);
      return result;
    });
  }
  // Requests without data have to answer with an error rather than reach for it. Reading has a
  // code of its own.
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCreateTaperEdgeRequest).Code(), 0xE04B63B4);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest).Code(), 0xE04B63B4);
  EXPECT_EQ(part->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest).Code(), 0xE04B63B5);
}

TEST(FaceDraft, AnEditWritesASecondAngleIntoTheTableOfAPartFamily) {
  Part part;
  ASSERT_OK(MakeBlock(part));
  Dialog dialog(part);
  ASSERT_OK(dialog.Create(part));
  const UloRef<QNxDeselTable> table = MakeFamily(part, {L"Short", L"Long"});
  FaceDraftData read(part, part->GetPart());
  read.SetFeature(dialog.feature);
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest(&read)));
  read.SetDraftDirection(FaceDraftData::E_Asymmetric);
  read.SetDraftAngle2(L"4 deg");
  // The scope holds beyond this document, so it is set back right after the edit. The edit is
  // checked with EXPECT_OK, because an ASSERT_OK would leave the test before that.
  YLxPartDeselUtil::SetEditScope(1, false);
  EXPECT_OK(part->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest(&read)));
  YLxPartDeselUtil::SetEditScope(0, false);
  // Row 0 holds the headings and column 0 was there before. The second angle gets a column of its
  // own, filled for the first member alone; the other member has an empty field.
  ASSERT_EQ(table->GetColumnCount(), 2u);
  EXPECT_EQ(table->GetField(0, 1), dialog.feature->State<QNxReal>(QNxTaperState::kSecondAngle)->GetName());
  EXPECT_EQ(table->GetField(1, 1), L"4 deg");
  EXPECT_EQ(table->GetField(2, 1), L"");
}

// A draft of an earlier release tells neither a type nor what stays.
TEST(FaceDraft, AnEditTurnsAShadowDraftIntoAFaceDraft) {
  Part part;
  ASSERT_OK(MakeBlock(part));
  Dialog dialog(part);
  ASSERT_OK(dialog.Create(part));
  // Empties the states that such a draft doesn't have, then its edges, and gives the feature the
  // template of a shadow draft. This makes an old feature out of a new one without a stored
  // document.
  for (const std::size_t newer : {6, 7, 9, 14, 15, 16, 17, 18, 20}) dialog.feature->SetNullState(newer);
  dialog.feature->SetNullState(QNxTaperState::kEdges);
  dialog.feature->RerouteTemplate(UloTemplateMgr::Get()->GetTemplate(QNxTaperShadow::g_guid));
  dialog.feature->SetState(QNxTaperState::kBody, part->GetPart()->GetBodies().front());

  FaceDraftData read(part, part->GetPart());
  read.SetFeature(dialog.feature);
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxTaperShadowReadDataRequest(&read)));
  EXPECT_EQ(read.GetDraftType(), FaceDraftData::E_FixedEdge);
  EXPECT_EQ(read.GetDraftSubType(), FaceDraftData::E_Shadow);
  EXPECT_EQ(read.GetFaceSelectionSet()->Count(), 1u);
  // The read found no edge, as the state was emptied. Without one the edit would have nothing
  // about which to turn the face.
  read.AddEdge(EdgeAt(part->GetPart()->GetBodies().front(), {5, 0, -2.5}));
  ASSERT_OK(part->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest(&read)));
  EXPECT_EQ(dialog.feature->GetTemplateGUID(), QNxTaperEdge::g_guid);
  // The edit changes the template but doesn't fill in this state, so later code has to expect it
  // to be empty in such a feature.
  EXPECT_FALSE(dialog.feature->GetStates()[QNxTaperState::kAbsoluteAngle]);
  ExpectVolumes(part, {400 - 100 * kTan});
}

TEST(FaceDraft, FollowsThePickThatGivesItsPull) {
  Part part;
  ASSERT_OK(MakeBlock(part));
  const UloRef<QNxPart> model = part->GetPart();
  const auto pullBy = [&](const SmartPtr<GZxSelection>& pick) {
    return YLxGetVectorReq::GetRequestFromSelection(pick, model);
  };
  // Counts the nodes that follow a picked face or edge for a direction. The loop ends at the first
  // empty node that the iterator gives.
  const auto followers = [&] {
    int count = 0;
    for (QNxFragmentIterator at(model->GetFragment()); const UloRef<QNxNode> node = at.Next();) {
      count += !UloRef<QNxEntityVectorId>(node).IsNull();
    }
    return count;
  };
  Dialog dialog(part);
  dialog.data.SetVectorReq(pullBy(Picks::Of(model, FaceAt(model->GetBodies().front(), {0, 0, 2.5}))));
  ASSERT_OK(dialog.Create(part));
  ExpectVolumes(part, {400 - 100 * kTan});
  EXPECT_EQ(followers(), 1);

  FaceDraftData read(part, model);
  read.SetFeature(dialog.feature);
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest(&read)));
  // The data read back knows the face itself and not just the direction that it gave, so the draft
  // can follow when the face moves.
  EXPECT_EQ(read.GetPullFace(), FaceAt(model->GetBodies().front(), {0, 0, 2.5}));
  EXPECT_EQ(read.GetObjTypeForDir(), QNxDirection::E_Face);

  // Downwards along an edge; nothing of the old direction stays.
  const SmartPtr<YLxGetVectorReq> down = pullBy(Picks::Of(model, EdgeAt(model->GetBodies().front(), {-5, 4, 0})));
  read.SetVectorReq(down);
  ASSERT_OK(part->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest(&read)));
  // An edge may run up or down, depending on how it was made, so its sense is read instead of
  // assumed. For +1 the face leans inwards and the volume is 400 - 100 * kTan, for -1 it is 400 +
  // 100 * kTan.
  const double sense = down->GetVector()->GetVector().z;
  EXPECT_NEAR(std::abs(sense), 1, 1e-9);
  ExpectVolumes(part, {400 - sense * 100 * kTan});
  // Still one: the node for the edge came in and the one for the top face had to go.
  EXPECT_EQ(followers(), 1);
  ExpectStored(part);
}

// What an edit finds and leaves as it is.
TEST(FaceDraft, AnEditKeepsWhatItDoesNotChange) {
  const std::vector<std::wstring> drawn = {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "YZ Plane" |; 11)",
                                           L"RQxPolylineReq | Points = DoubleVect -9 0 9 0 |; 12",
                                           L"RQx2dPathCreateReq |; 13"},
                                  inSpace = {L"RQxNewSketch3dReq |; 11",
                                             LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 5,-9,0 )"
                                             L"5,9,0 |; 12",
                                             L"RQx3dPathCreateReq |; 13"};
  const std::wstring parted = LR"(Draft Type = Int 5 | Draft Angle = String "3" | )";
  // The field stored is the number kept in the feature for the tool: 0 for none, 1 for a drawn
  // path, 2 for a plane and 4 for a path in space. Between them the cases switch on all the flags
  // compared below, so that an edit which falls back to defaults would be noticed.
  const struct {
    std::vector<std::wstring> before;
    std::wstring inputs;
    FaceDraftData::ESplitTool tool;
    int stored;
  } cases[] = {
      {{}, parted + LR"(Origin FixedPlaneId = String "XY Plane")", FaceDraftData::E_WorkPlane, 2},
      {drawn, parted + L"FixedPathId = UloRef 14.1", FaceDraftData::E_Path2d, 1},
      {inSpace, parted + L"FixedPathId = UloRef 14.1", FaceDraftData::E_Path3d, 4},
      {{},
       LR"(Origin FixedPlaneId = String "XY Plane" | Draft Angle = String "3" | Split = Bool true | )"
       LR"(Draft Angle2 = String "5" | Draft Reblend = Bool true | Automatic Face Chain = Bool false)",
       FaceDraftData::E_WorkPlane,
       2},
      {{},
       LR"(Edge Set = ENTITYVect @5,0,2.5 | Draft Angle = String "3" | Reversed Draft Vector Flag = Bool true | )"
       LR"(Absolute Angle = Bool true | Draft Direction = Int 1)",
       FaceDraftData::E_NoTool,
       0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.inputs));
    Part part;
    ASSERT_OK(Draft(part, test.inputs, test.before));
    // Measured instead of worked out, as the point here is that the edit leaves them alone.
    const std::vector<double> volumes = Volumes(part);
    const UloRef<QNxFeature> draft = part->GetPart()->GetAllFeatures().back();
    EXPECT_EQ(draft->State<QNxSplitToolEnum>(QNxTaperState::kSplitTool)->GetValue(), test.stored);
    const auto values = [&] {
      std::vector<int> found;
      for (const auto at : {QNxTaperState::kSplit, QNxTaperState::kBlendAgain, QNxTaperState::kReversed,
                            QNxTaperState::kFaceChain, QNxTaperState::kAbsoluteAngle}) {
        found.push_back(draft->State<QNxBool>(at)->GetValue());
      }
      return found;
    };
    const std::vector<int> before = values();
    FaceDraftData read(part, part->GetPart());
    read.SetFeature(draft);
    ASSERT_OK(part->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest(&read)));
    EXPECT_EQ(read.GetSplitTool(), test.tool);
    // Nothing is changed between read and edit. What the read misses, the edit would write back
    // wrongly, so this checks both together.
    ASSERT_OK(part->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest(&read)));
    EXPECT_EQ(values(), before);
    EXPECT_EQ(draft->State<QNxSplitToolEnum>(QNxTaperState::kSplitTool)->GetValue(), test.stored);
    ExpectVolumes(part, volumes);
  }
}

TEST(FaceDraft, LinesOfShadowDraftsMakeFaceDrafts) {
  Part part;
  ASSERT_OK(MakeBlock(part));
  const std::wstring inputs = LR"( | Draft Vector = UloRef 11.1 | Draft Angle = String ")";
  ASSERT_OK(Replay(part, {LR"(YLxGetVectorReq | Origin Axis = String "Z Axis" |; 10)",
                          L"Create Taper Shadow | Face Set = ENTITYVect @5,0,0 | Edge Set = ENTITYVect @5,0,-2.5" +
                              inputs + LR"(3" |; 20)"}));
  ExpectVolumes(part, {400 - 100 * kTan});
  ASSERT_OK(ReplayNext(L"Edit Taper Shadow Data | Feature = UloRef 21.8 | Draft Faces = ENTITYVect @5,0,0 | " +
                       (L"Draft Edges = ENTITYVect @5,0,-2.5" + inputs) + LR"(-3" |; 30)"));
  ExpectVolumes(part, {400 + 100 * kTan});
  const std::wstring bad = inputs + LR"(90" |; 30)";
  EXPECT_EQ(ReplayNext(L"Create Taper Shadow | Face Set = ENTITYVect @-5,0,0" + bad).Code(), 0xE04B5828);
}

TEST(FaceDraft, OfAnUnknownDirectionGoesOneWay) {
  Part part;
  ASSERT_OK(Draft(part, LR"(Edge Set = ENTITYVect @5,0,-2.5 | Draft Angle = String "3" | Draft Direction = Int 9)"));
  const UloRef<QNxFeature> draft = part->GetPart()->GetAllFeatures().back();
  // The number 9 stands for no direction. The draft is made all the same and stores 0, one way.
  EXPECT_EQ(draft->State<QNxTaperDirectionEnum>(QNxTaperState::kDirection)->GetValue(), 0);
}

// A path that can't be made leaves the one that there was.
TEST(FaceDraft, NeedsAPartingLine) {
  Part part;
  ASSERT_OK(MakeBlock(part));
  const UloRef<QNxPlanarSketch> sketch = [&] {
    const SmartPtr<RQxSketchOnWorkplaneReq> made =
        new RQxSketchOnWorkplaneReq(part->GetPart(), part.Origin<QNxPlane>(L"YZ Plane"));
    EXPECT_OK(part->ProcessChangeRequest(made));
    return made->GetSketch();
  }();
  // Three ways to ask for a path: good finds a single line, none has no sketch, and pieces meets
  // two lines that don't touch.
  const SmartPtr<RQx2dPathCreateReq> good = new RQx2dPathCreateReq, none = new RQx2dPathCreateReq,
                                     pieces = new RQx2dPathCreateReq;
  for (const SmartPtr<RQx2dPathCreateReq>& one : {good, pieces}) one->SetSketch(sketch);
  ASSERT_OK(part->ProcessChangeRequest(new RQxPolylineReq(sketch, {{-9, 0}, {9, 0}})));
  // Has to run before the second line is drawn. Its path is then there for the cases with hasPath,
  // while pieces, run later, finds both lines and fails.
  ASSERT_OK(part->ProcessChangeRequest(good));
  ASSERT_OK(part->ProcessChangeRequest(new RQxPolylineReq(sketch, {{-9, 1}, {9, 1}})));
  for (const bool hasPath : {false, true}) {
    for (const SmartPtr<RQx2dPathCreateReq>& request : {SmartPtr<RQx2dPathCreateReq>(), none, pieces}) {
      ExpectUndone(part, [&](KVxPartDoc* document) {
        Dialog dialog(document, false);
        dialog.data.SetDraftType(FaceDraftData::E_PartingLine);
        dialog.data.SetSplitTool(FaceDraftData::E_Path2d);
        dialog.data.SetPathRequest(request);
        if (hasPath) dialog.data.SetPath(good->GetPath());
        const HWxResult made = dialog.Create(document);
        // With a path at hand the failed request is passed over and the draft is made with the old
        // one. Without it there is no parting line, and the draft is refused.
        EXPECT_EQ(made.Code(), hasPath ? 0u : 0xE04B63B4);
        return made;
      });
    }
  }
  FaceDraftData data(part, part->GetPart());
  data.SetDraftType(FaceDraftData::E_PartingLine);
  for (const auto tool :
       {FaceDraftData::E_WorkPlane, FaceDraftData::E_Path2d, FaceDraftData::E_Path3d, FaceDraftData::E_FaceEdges}) {
    data.SetSplitTool(tool);
    // The data names a tool but holds neither plane, path nor edges for it, so the result is empty
    // rather than an error.
    EXPECT_FALSE(data.BuildWireBodyForPartingLine());
  }
  data.SetSplitTool(FaceDraftData::E_Path2d);
  data.SetPathRequest(good);
  EXPECT_TRUE(data.BuildWireBodyForPartingLine());
}

// Of all the angles that a user may try: the formula or a refusal.
TEST(FaceDraft, LeansByAnyAngle) {
  // Sums the sections (10 - 2xt) * (8 - 2xt) over the full height of 5. A negative angle widens
  // the block and makes the middle term positive.
  const auto volume = [](double degrees) {  // all sides lean from the floor on
    const double t = std::tan(degrees * std::numbers::pi / 180);
    return 5 * (80 - 18 * 5 * t + 4 * 25 * t * t / 3);
  };
  // The width of 8 shrinks by 2 * 5 * t and is used up at t = 0.8, which is 38.66 degrees. So 38
  // still fits and 39 doesn't. Outwards there is no such limit.
  const struct {
    double degrees;
    bool fits;
  } cases[] = {{0, true},   {0.01, true}, {-0.01, true}, {30, true},  {38, true},   {39, false},
               {60, false}, {-45, true},  {-80, true},   {-89, true}, {89.9, false}};
  for (const auto& [degrees, fits] : cases) {
    SCOPED_TRACE(degrees);
    Part part;
    ASSERT_OK(MakeBlock(part));
    ASSERT_OK(Replay(part, {LR"(YLxGetVectorReq | Origin Axis = String "Z Axis" |; 10)"}));
    const HWxResult made = ReplayNext(
        LR"(Create Taper Edge | Face Set = ENTITYVect @5,0,0 @-5,0,0 @0,4,0 @0,-4,0 | Draft Vector = UloRef 11.1 | )"
        LR"(FixedFaceId = ENTITY @0,0,-2.5 | Draft Angle = String ")" +
        InLine(degrees) + LR"( deg" |; 20)");
    EXPECT_EQ(made.Code(), fits ? 0u : 0xE04B63B4);
    // The tolerance grows with the volume, which at -89 degrees is about 573000 and can't be met
    // to 1e-6. A refused draft has to leave the 400 of the block.
    ExpectVolumes(part, {fits ? volume(degrees) : 400}, 1e-9 * volume(degrees) + 1e-6);
  }
}

TEST(FaceDraft, AddsToHowAFaceStandsUnlessItsAngleIsAbsolute) {
  // The face already leans by 3 degrees. A plain angle is added to that, so 4 gives 7 and -3 gives
  // 0, while an absolute one replaces it, so 4 stays 4.
  const struct {
    std::wstring inputs;
    double degrees;  // in the end
  } cases[] = {
      {LR"(Draft Angle = String "4 deg")", 7},  {LR"(Draft Angle = String "4 deg" | Absolute Angle = Bool true)", 4},
      {LR"(Draft Angle = String "-3 deg")", 0}, {LR"(Draft Angle = String "0 deg" | Absolute Angle = Bool true)", 0},
      {LR"(Draft Angle = String "0 deg")", 3},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.inputs));
    Part part;
    ASSERT_OK(Draft(part, LR"(Edge Set = ENTITYVect @5,0,-2.5 | Draft Angle = String "3 deg")"));
    // The first draft moved the face. At z = 0, halfway up, it now lies at 5 - 2.5 * 0.0524 =
    // 4.869, and the second pick needs a point on it.
    const std::wstring side = InLine(5 - 2.5 * kTan);
    ASSERT_OK(ReplayNext(L"Create Taper Edge | Face Set = ENTITYVect @" + side +
                         L",0,0 | Edge Set = ENTITYVect @5,0,-2.5 | Draft Vector = UloRef 11.1 | " + test.inputs +
                         L" |; 50"));
    ExpectVolumes(part, {400 - 100 * std::tan(test.degrees * std::numbers::pi / 180)});
    // The second one follows the first.
    const UloRef<QNxFeature> first = part->GetPart()->GetAllFeatures()[1];
    SuppressData suppressed({first});
    ASSERT_OK(part->ProcessChangeRequest(new RQxSuppressRequest(&suppressed)));
    // Without the first draft the face stands upright again. An absolute angle stays as it is, and
    // a plain one loses the 3 degrees that it was added to: 7 becomes 4, 0 becomes -3 and 3
    // becomes 0.
    const double alone =
        test.degrees == 4 || test.inputs.find(L"Absolute") != std::wstring::npos ? test.degrees : test.degrees - 3;
    ExpectVolumes(part, {400 - 100 * std::tan(alone * std::numbers::pi / 180)});
  }
}

// A draft that goes one way changes nothing on the other side of its parting plane, wherever that is.
TEST(FaceDraft, LeavesWhatLiesBelowItsPartingPlane) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 8 0 8 0 0 |; 6", L"NFxProfileCreateReq |; 7",
       LR"(Create Extrusion | Profile = UloRef 8.1 | Distance = String "height = 50 mm" | Operation = Int 1 |; 8)",
       LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "25 mm" |; 9)",
       LR"(YLxGetVectorReq | Origin Axis = String "Z Axis" |; 10)",
       LR"(Create Taper Edge | Draft Vector = UloRef 11.1 | Draft Angle = String "3" | Draft Type = Int 5)"
       L" | Face Set = ENTITYVect @10,4,2.5 | FixedPlaneId = UloRef 10.1 |; 30"}));
  // The plane lies 2.5 above the floor. At 5 the wedge is 4 * 2.5 * 2.5 = 25 times the tangent, at
  // 2.6 just 0.04. At 2.5 the face ends at the plane and at 2 below it, and the draft then has to
  // succeed without changing anything.
  for (const double height : {5., 2.6, 2.5, 2.}) {
    (void)Edit(part, L"height", (InLine(height) + L" cm").c_str());
    // The edit of the height alone doesn't rebuild the features, so the part is updated before it
    // is measured.
    ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
    const double above = std::max(height - 2.5, 0.);
    ExpectVolumes(part, {80 * height - 4 * above * above * kTan});
  }
}

TEST(FaceDraft, TurnsAPartedFaceAboutAnEdgeThatIsToStay) {
  Part part;
  ASSERT_OK(Draft(part,
                  LR"(Draft Angle = String "3" | Draft Type = Int 5 | Origin FixedPlaneId = String "XY Plane")"
                  L" | Edge Set = ENTITYVect @5,0,2.5"));
  // The upper edge is still where it was. The upper half turns about it instead of about the
  // plane, so it comes out by 2.5 times the tangent at z = 0 and adds a wedge of 25 where it would
  // otherwise lose one.
  EXPECT_TRUE(EdgeAt(part->GetPart()->GetBodies().front(), {5, 0, 2.5}));
  ExpectVolumes(part, {400 + 25 * kTan});

  Part other;  // a face can't turn and keep both its lower and its upper edge
  EXPECT_EQ(Draft(other, LR"(Draft Angle = String "3" | Edge Set = ENTITYVect @5,0,-2.5 @5,0,2.5)").Code(),
            0xE04B63B4u);
}

// Both mean the face that was drafted.
TEST(FaceDraft, AnEditTakesEitherHalfOfAPartedFace) {
  // Both halves lean inwards from z = 0, so halfway up and halfway down the face lies at the same
  // x, 5 - 1.25 * kTan. One point with either height finds the one half or the other.
  for (const double height : {1.25, -1.25}) {
    Part part;
    ASSERT_OK(Draft(part,
                    LR"(Draft Angle = String "3" | Draft Type = Int 5 | Origin FixedPlaneId = String "XY Plane")"
                    L" | Draft Direction = Int 1"));
    FaceDraftData read(part, part->GetPart());
    read.SetFeature(part->GetPart()->GetAllFeatures().back());
    ASSERT_OK(part->ProcessNoTxnRequest(new RQxTaperEdgeReadDataRequest(&read)));
    // The face from the read is dropped first, so the picked half is the only one that tells which
    // face is meant.
    read.GetFaceSelectionSet()->RemoveAll();
    read.AddFace(FaceAt(part->GetPart()->GetBodies().front(), {5 - 1.25 * kTan, 0, height}));
    EXPECT_OK(part->ProcessChangeRequest(new RQxTaperEdgeEditDataRequest(&read)));
    ExpectVolumes(part, {400 - 50 * kTan});
    ExpectStored(part);
  }
}

namespace {
struct RandomDraft : RandomSteps {
  using RandomSteps::RandomSteps;

  void Draft() {
    FaceDraftData data(part_, part_->GetPart());
    const SmartPtr<YLxGetVectorReq> pull = new YLxGetVectorReq(part_->GetPart());
    pull->SetAxis(InOrigin<QNxLine3>(L"Z Axis"));
    data.SetVectorReq(pull);
    // There may be no body or face to pick. The request is made even so, since a refusal is one of
    // the outcomes that random steps should meet.
    if (const ZOxFACE face = AnyFace(AnyBody())) data.AddFace(face);
    Choose(data);
    Do(new RQxCreateTaperEdgeRequest(&data));
  }

  void EditDraft() {
    FaceDraftData data(part_, part_->GetPart());
    data.SetFeature(AnyFeature(QNxTaperEdge::g_guid));
    // Read first, so that Choose changes data that the feature really has. With no draft in the
    // part there is nothing to read, and the edit goes ahead without a feature.
    if (data.GetFeature()) (void)part_->ProcessQueryRequest(new RQxTaperEdgeReadDataRequest(&data));
    Choose(data);
    Do(new RQxTaperEdgeEditDataRequest(&data));
  }

 private:
  // Sets what both steps have in common, after the faces are in place. The angle lies between 1
  // and 9 degrees. The second angle isn't set here, so an edit keeps the one it has read.
  void Choose(FaceDraftData& data) {
    data.SetDraftType(FaceDraftData::E_FixedPlane);
    data.AddFixedObject(InOrigin<QNxPlane>(L"XY Plane"));
    data.SetDraftDirection(static_cast<FaceDraftData::EDraftDirection>(Below(3)));
    data.SetDraftAngle1(std::to_wstring(1 + Below(9)) + L" deg");
    // As a Bool, 0 switches the chain off and both 1 and 2 switch it on.
    data.SetAutomaticFaceChain(Below(3));
  }
};
const RandomStep kRandom[] = {{"draft", 2, &RandomDraft::Draft}, {"edit draft", 1, &RandomDraft::EditDraft}};
}  // namespace

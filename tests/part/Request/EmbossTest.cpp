/*
 * Checks the emboss feature from its request lines and from its data model. The line tests build a
 * body, a plane, a sketch and a profile, emboss it and compare volumes that can be worked out by
 * hand. The tests on the EmbossOnBlock fixture fill an EmbossData instead, send it with a create
 * request, and read it back or change it through query and edit requests. Undo, replay, storing,
 * mass, colours, the recorded line and refusals are covered, and random steps do the same with
 * arbitrary inputs.
 */
#include <cmath>
#include <numbers>
#include <regex>

#include "Request/Emboss/EmbossRequest.h"
#include "gz/GZxMaterialStyle.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/JUxIFxMassProp.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/WorkFeatureRequests.h"

using namespace QNxEmbossState;

namespace {
using Lines = std::vector<std::wstring>;

// A block of 4 × 4 × 2 with a corner in the origin; its body is 13.2. A sketch on it has a rectangle of 2 × 1.
const Lines kBlock = {
    L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10",
    L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 20 mm" | Operation = Int 1 |; 12)",
};
// The size is radius and height: the volume expected below is π * 4² * 10 = 160π.
const Lines kRod = {
    LR"(RQxBaseCreateRequest | Shape = String "Cylinder" | Size = DoubleVect 4 10 | Position = Point3 0,0,0 |; 10)"};

// Numbered 20, so the plane it makes is the 21.1 that kSketch refers to. The height is a text and
// may name a parameter, which makes the plane follow the block.
std::wstring PlaneAt(const std::wstring& height, const wchar_t* origin = L"XY Plane") {
  return L"PlaneOffsetPlaneReq | Origin Plane = String \"" + std::wstring(origin) + L"\" | Offset = String \"" +
         height + L"\" |; 20";
}
// These lines depend on each other through their numbers: the sketch on plane 21.1, the rectangle
// drawn in it, and the profile, which becomes 41.1, the default of Emboss().
const std::wstring kSketch = L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 30",
                   kRectangle = L"RQxPolylineReq | Points = DoubleVect 1 1 3 1 3 2 1 2 1 1 |; 31",
                   kProfile = L"NFxProfileCreateReq |; 40";

// The defaults raise the profile by 5 mm without taper. The cases name only what differs, and the
// names must come in the order of the members, as C++ demands of designated initializers.
struct Inputs {
  const wchar_t* depth = L"5 mm";
  const wchar_t* taper = L"0 deg";
  bool raises = true, reverse = false, bothWays = false, fromPlane = false, wraps = false;
  const wchar_t* faces = L"";
};
// The name is put in front as it is, so it can also carry the feature of an edit, as in "Edit
// Emboss | Feature = UloRef 13.1". The keys have to be spelled as in the recorded line that
// WritesItsLine expects, "Depht" included.
std::wstring Emboss(const Inputs& inputs, const std::wstring& name = L"Create Emboss",
                    const wchar_t* profile = L"41.1") {
  const auto flag = [](const wchar_t* key, bool value) {
    return std::wstring(L" | ") + key + L" = Bool " + (value ? L"true" : L"false");
  };
  return name + L" | Profile = UloRef " + profile + L" | WrapFaces = ENTITYVect " + inputs.faces +
         L" | Depht = String \"" + inputs.depth + L"\" | Taper = String \"" + inputs.taper + L"\"" +
         flag(L"OperationType", inputs.raises) + flag(L"ReverseDir", inputs.reverse) +
         flag(L"BothWays", inputs.bothWays) + flag(L"FromPlane", inputs.fromPlane) + flag(L"WrapToSurf", inputs.wraps) +
         L" |; 50";
}

// The order is fixed, as each of these lines uses what an earlier one has made.
Lines On(const Lines& body, const std::wstring& plane, const std::wstring& drawn, const std::wstring& emboss) {
  Lines lines = body;
  lines.insert(lines.end(), {plane, kSketch, drawn, kProfile, emboss});
  return lines;
}

}  // namespace

TEST(Emboss, ChangesBodies) {
  constexpr double kPi = std::numbers::pi, kRodVolume = 160 * kPi;
  // Volume of a 2 × 4 rectangle wrapped around a rod of radius 4. It covers an angle of 2 / 4 =
  // 0.5, so its cross-section is 0.5 / 2 * (R² - 16), and over a length of 4 the factor becomes 1.
  // A height of 0.3 gives 4.3² - 16 = 2.49, a little more than the 2.4 of a flat one.
  const auto ring = [](double height) { return 8 * (std::pow(4 + height, 2) - 16) / 8; };
  // The plane is 4 away from the axis of the rod and so just touches its surface.
  const std::wstring across = L"RQxPolylineReq | Points = DoubleVect -1 3 1 3 1 7 -1 7 -1 3 |; 31",
                     beside = PlaneAt(L"40 mm", L"XZ Plane");
  // The block has 32 and the rectangle an area of 2, so a depth of 5 mm adds or removes 1. "From
  // above" starts 5 mm over the block and still removes 1: the depth counts from the face, since
  // from the plane it would end at the top. With fromPlane the distance between plane and face
  // counts instead, here 1, which gives 34 or 30. Going both ways from a plane inside the block
  // takes away the 2 above it and finds nothing to fill below.
  const struct {
    const char* name;
    Lines lines;
    double volume;
  } cases[] = {
      {"raised", On(kBlock, PlaneAt(L"height"), kRectangle, Emboss({})), 33},
      {"engraved", On(kBlock, PlaneAt(L"height"), kRectangle, Emboss({.raises = false})), 31},
      {"from above", On(kBlock, PlaneAt(L"height + 5 mm"), kRectangle, Emboss({.raises = false})), 31},
      {"from below", On(kBlock, PlaneAt(L"0 mm"), kRectangle, Emboss({.raises = false, .reverse = true})), 31},
      {"filled up to its plane", On(kBlock, PlaneAt(L"height + 10 mm"), kRectangle, Emboss({.fromPlane = true})), 34},
      {"cut down to its plane",
       On(kBlock, PlaneAt(L"height - 10 mm"), kRectangle, Emboss({.raises = false, .fromPlane = true})), 30},
      {"both ways", On(kBlock, PlaneAt(L"height - 10 mm"), kRectangle, Emboss({.bothWays = true, .fromPlane = true})),
       30},
      {"wrapped",
       On(kRod, beside, across, Emboss({.depth = L"3 mm", .reverse = true, .wraps = true, .faces = L"@0,4,1"})),
       kRodVolume + ring(0.3)},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(Replay(part, test.lines));
    ExpectVolumes(part, {test.volume}, 1e-4);
    const UloRef<QNxFeature> emboss = part->GetPart()->GetAllFeatures().back();
    const bool fromPlane = emboss->State<QNxBool>(kFromPlane)->GetValue();
    // Just one of the two is offered as a parameter: the depth where the face is the reference,
    // the taper where the plane is.
    EXPECT_EQ(emboss->State<QNxReal>(kDepth)->IsInternalParameter(), fromPlane);
    EXPECT_EQ(emboss->State<QNxReal>(kTaper)->IsInternalParameter(), !fromPlane);
    ExpectStored(part);
  }
}

// The faces are named as the emboss found them.
TEST(Emboss, IsEditedAndReplayedWhereItIsWrapped) {
  const std::wstring around = L"RQxPolylineReq | Points = DoubleVect -1 3 1 3 1 7 -1 7 -1 3 |; 31";
  Part part;
  ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(Replay(document, On(kRod, PlaneAt(L"40 mm", L"XZ Plane"), around,
                                Emboss({.depth = L"3 mm", .reverse = true, .wraps = true, .faces = L"@0,4,1"}))));
    const UloRef<QNxFeature> emboss = document->GetPart()->GetAllFeatures().back();
    EmbossData data(document->GetPart());
    // The query fills the data from the feature, including the wrapped face, so the edit below
    // changes the depth and keeps everything else.
    HWX_TRY(document->ProcessNoTxnRequest(new RQxEmbossQueryRequest(emboss, &data)));
    EXPECT_EQ(data.GetFaceSelSet()->Count(), 1u);
    data.TakeUnits(document->GetUnitMgr());
    data.SetDepthValue(L"5 mm");
    return document->ProcessChangeRequest(new RQxEmbossEditRequest(&data, emboss));
  });
  // The same ring as in ChangesBodies, with a height of 0.5: 4.5² - 16 = 4.25.
  ExpectVolumes(part, {160 * std::numbers::pi + 4.5 * 4.5 - 16}, 1e-4);

  const UloRef<QNxFeature> emboss = part->GetPart()->GetAllFeatures().back();
  EmbossData flat(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxEmbossQueryRequest(emboss, &flat)));
  flat.TakeUnits(part->GetUnitMgr());
  // Wrapping is turned off and its faces are removed together. The feature must then let go of its
  // reference to them, which the null state at the end shows.
  flat.SetWrapToSurfs(false);
  flat.SetBoolOp(QNxOperationEnum::E_Cut);
  flat.SetReverseDirection(false);
  flat.GetFaceSelSet()->RemoveAll();
  ASSERT_OK(part->ProcessChangeRequest(new RQxEmbossEditRequest(&flat, emboss)));
  EXPECT_FALSE(emboss->GetStates()[kWrapFaces]);
}

TEST(Emboss, FollowsTheFirstFeature) {
  Part part;
  ASSERT_OK(Replay(part, On(kBlock, PlaneAt(L"height"), kRectangle, Emboss({.depth = L"depth = 5 mm"}))));
  const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
  // The point is the middle of the raised rectangle, at the block's height of 2 plus 0.5. The name
  // is kept to show that rebuilding does not rename the face, since later features find it by that
  // name.
  const zox::EntityName top = FaceAt(body, {2, 1.5, 2.5}).Name();
  ASSERT_OK(Edit(part, L"height", L"30 mm"));
  // The block grows to 4 * 4 * 3 = 48, and the emboss moves up with its plane and still adds 1.
  ExpectVolumes(part, {49});
  // The depth now hangs on the height: 3 / 3 = 1, so the emboss adds 2 and its top is at 3 + 1 =
  // 4.
  ASSERT_OK(Edit(part, L"depth", L"height / 3"));
  ExpectVolumes(part, {50});
  EXPECT_EQ(FaceAt(body, {2, 1.5, 4}).Name(), top);

  // Where it can't stand any more it is sick, and the body stays as it was before it.
  EXPECT_FALSE(Edit(part, L"depth", L"0 mm").IsOk());
  ExpectVolumes(part, {48});
  // The second feature is the emboss; the extrusion before it is not affected.
  EXPECT_FALSE(part->GetPart()->GetAllFeatures()[1]->IsHealthy());
  ASSERT_OK(Edit(part, L"depth", L"5 mm"));
  ExpectVolumes(part, {49});
}

TEST(Emboss, RefusesWhatItCannotDo) {
  // On() is given an empty emboss line, which is dropped again. What is left ends with the
  // profile, and each case adds its own emboss to it.
  Lines start = On(kBlock, PlaneAt(L"height"), kRectangle, {});
  start.pop_back();
  // Lies at x 11 to 13, while the block ends at 4, so the profile meets no body.
  const std::wstring far = L"RQxPolylineReq | Points = DoubleVect 11 1 13 1 13 2 11 2 11 1 |; 41";
  // Texts that give no usable depth or taper have a code of their own, and so does wrapping
  // without faces. The other creations fail when the shape is computed or an input is missing:
  // raising into the block, or filling up to a plane that already lies on its face, changes
  // nothing. The edits are refused because 13.1 belongs to the extrusion and 99.1 does not exist.
  ExpectRefused(start,
                {
                    {Emboss({.depth = L"0 mm"}), 0xE04B5828},
                    {Emboss({.depth = L"0.000001 cm"}), 0xE04B5828},
                    {Emboss({.depth = L"five"}), 0xE04B5828},
                    {Emboss({.taper = L"181 deg"}), 0xE04B5828},
                    {Emboss({.taper = L"5 mm"}), 0xE04B5828},
                    {Emboss({.taper = L"120 deg", .raises = false, .reverse = true, .fromPlane = true}), 0xE04B63A2},
                    {Emboss({.wraps = true}), 0xE04B5840},
                    {Emboss({.wraps = true, .faces = L"@2,2,2"}), 0xE04B63A2},
                    {Emboss({.reverse = true}), 0xE04B63A2},
                    {Emboss({.fromPlane = true}), 0xE04B63A2},
                    {Emboss({}, L"Create Emboss", L"99.1"), 0xE04B63A2},
                    {{L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 40", far, L"NFxProfileCreateReq |; 44",
                      Emboss({}, L"Create Emboss", L"45.1")},
                     0xE04B63A2},
                    {Emboss({}, L"Edit Emboss | Feature = UloRef 13.1"), 0xE04B63A8},
                    {Emboss({}, L"Edit Emboss | Feature = UloRef 99.1"), 0xE04B63A8},
                },
                "Request\\EmbossReq");
}

namespace {
// A block of 4 × 4 × 2 about the origin, with a sketch on it that has a rectangle of 2 × 1.
struct EmbossOnBlock : testing::Test {
  // Uses EXPECT_OK because the fatal assertions of GoogleTest can't be used in a constructor. The
  // block is centred, so its top is at z 1, where New() puts the sketch.
  EmbossOnBlock() {
    EXPECT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 4, 4, 2)));
    AddStyles(part);
  }

  // Draws a 2 × 1 rectangle on the top of the block and returns data that raise it by 5 mm. Plane
  // and sketch are asked for only after their requests have run, as those make them. The document
  // is a parameter so that the replay and the test with two documents can use it elsewhere. No
  // blank body is set: creating finds one by itself, but an edit needs it.
  static EmbossData New(KVxPartDoc* document) {
    EmbossData data(document->GetPart());
    const SmartPtr<FixedPlaneReq> top = new FixedPlaneReq(document->GetPart(), {0, 0, 1}, {1, 0, 0}, {0, 1, 0});
    EXPECT_OK(document->ProcessChangeRequest(top));
    const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(document->GetPart(), top->GetPlane());
    EXPECT_OK(document->ProcessChangeRequest(sketch));
    const std::vector<WrgPoint2d> corners = {{-1, 0}, {1, 0}, {1, 1}, {-1, 1}, {-1, 0}};
    EXPECT_OK(document->ProcessChangeRequest(new RQxPolylineReq(sketch->GetSketch(), corners)));
    // The profile request is handed over without being run; it runs as part of creating the
    // emboss.
    data.SetProfileReq(new NFxProfileCreateReq);
    data.GetProfileReq()->SetSketch(sketch->GetSketch());
    data.SetDocument(document);
    // The units come before the values, which are texts such as "5 mm" that need them to be read.
    data.TakeUnits(document->GetUnitMgr());
    data.SetDepthValue(L"5 mm");
    data.SetTaperValue(L"0 deg");
    return data;
  }
  static HWxResult Create(KVxPartDoc* document, EmbossData& data) {
    SmartPtr<RQxEmbossCreateRequest> request = new RQxEmbossCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(request));
    // The data get their feature only once the request has succeeded. Change() relies on it, so it
    // must follow a successful Create().
    data.SetFeature(request->GetFeature());
    return {};
  }
  static HWxResult Change(KVxPartDoc* document, EmbossData& data) {
    return document->ProcessChangeRequest(new RQxEmbossEditRequest(&data, data.GetFeature()));
  }
  HWxResult Read(const UloRef<QNxFeature>& feature, EmbossData& data) {
    return part->ProcessNoTxnRequest(new RQxEmbossQueryRequest(feature, &data));
  }

  Part part;
};
}  // namespace

TEST_F(EmbossOnBlock, IsReadAndEdited) {
  EmbossData data = New(part);
  data.SetFaceColor(L"Red");
  data.SetDefaultColorStyle(false);
  ASSERT_OK(Create(part, data));
  ExpectVolumes(part, {33});
  const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
  EXPECT_FALSE(data.GetBlankBody()) << "the emboss has chosen one by itself";
  // Six faces come from the block and five from the emboss, its four sides and its top. Only the
  // new ones take the colour.
  EXPECT_EQ(ShownColors(part, body), "- 6, Red 5");

  EmbossData read(part->GetPart());
  ASSERT_OK(Read(data.GetFeature(), read));
  EXPECT_EQ(read.GetDepthValue(), L"5 mm");
  EXPECT_EQ(read.GetBoolOp(), data.GetBoolOp());
  EXPECT_EQ(read.GetProfile(), data.GetProfile());
  // The query returns the body that the emboss has chosen, so these data can be used for an edit
  // as they are.
  EXPECT_EQ(read.GetBlankBody(), body);
  EXPECT_EQ(read.GetFaceColor(), L"Red");
  EXPECT_FALSE(read.IsDefaultColorStyle());

  const auto isOffered = [&](size_t position) {
    return !data.GetFeature()->State<QNxReal>(position)->IsInternalParameter();
  };
  EXPECT_TRUE(isOffered(kDepth) && !isOffered(kTaper));
  read.TakeUnits(part->GetUnitMgr());
  read.SetBoolOp(QNxOperationEnum::E_Cut);
  read.SetDepthValue(L"10 mm");
  read.SetFaceColor({});
  read.SetDefaultColorStyle(true);
  ASSERT_OK(Change(part, read));
  // The pocket is 10 mm deep: 32 - 2 * 1 = 30. It has five faces as well, so 11 are counted again,
  // now without a colour of their own.
  ExpectVolumes(part, {30});
  EXPECT_EQ(ShownColors(part, body), "- 11");
  // The sketch plane lies on the top of the block, so between plane and face there is nothing to
  // cut. The refused edit must leave the parameters as they were, with the depth still offered.
  read.SetCapWithPlanes(true);
  EXPECT_EQ(Change(part, read).Code(), 0xE04B63A8) << "nothing stands out of the plane";
  EXPECT_TRUE(isOffered(kDepth) && !isOffered(kTaper));
  // Creating accepts a missing body, but editing does not. The volume shows that the pocket is
  // still there.
  read.SetBlankBody(nullptr);
  EXPECT_EQ(Change(part, read).Line(), 1201);
  ExpectVolumes(part, {30});
}

TEST_F(EmbossOnBlock, ChangesTheMass) {
  // Asks once with 0 in place of a body and once for the body itself. The part has a single solid,
  // so both must agree, and the expected mass equals the volume.
  const auto expectMass = [&](double mass) {
    ZOxMassPropState state;
    auto* properties = GZx::InterfaceSet(part)->Find<IFxMassProp>(HWxGuidForIFxMassProp());
    for (const std::uint32_t body : {0u, part->GetPart()->GetStoredSolidBody()->GetNodeId()}) {
      EXPECT_TRUE(properties->GetMassProperties({}, state, HWxGUID(), body));
      EXPECT_NEAR(state.mass, mass, 1e-6);
    }
  };
  EmbossData data = New(part);
  ASSERT_OK(Create(part, data));
  expectMass(33);
  // The created data still have no body, and the edit needs one.
  data.SetBlankBody(part->GetPart()->GetStoredSolidBody());
  data.SetDepthValue(L"10 mm");
  ASSERT_OK(Change(part, data));
  expectMass(34);
  ASSERT_TRUE(part->Undo());
  // Undo has to bring back the old mass too, not just the old shape; a value kept from the edit
  // would still be 34.
  expectMass(33);
}

// Else the other document would change, and the part could not be saved any more.
TEST_F(EmbossOnBlock, RefusesInputsOfOtherDocuments) {
  Part other;
  ASSERT_OK(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 4, 4, 2)));
  // The first data have a profile of this part and a body of the other one. The second are the
  // reverse: they are drawn in the other document and then assigned to this part.
  EmbossData itsBody = New(part), itsProfile = New(other);
  itsBody.SetBlankBody(other->GetPart()->GetStoredSolidBody());
  itsProfile.SetContainingPart(part->GetPart());
  for (const auto& [data, code] : {std::pair(&itsBody, 0xE04B63A2), {&itsProfile, 0xE04BF03B}}) {
    ExpectUndone(part, [&, data, code](KVxPartDoc* document) {
      const HWxResult created = Create(document, *data);
      EXPECT_EQ(created.Code(), code);
      return created;
    });
  }
  // Still 4 * 4 * 2, so the refused requests have not touched the other document's block.
  ExpectVolumes(other, {32});
}

TEST_F(EmbossOnBlock, IsUndoneReplayedAndStored) {
  EmbossData first = New(part);
  // The sketch is drawn beforehand, so that just the creation of the emboss has to be undone.
  ExpectUndone(part, [&](KVxPartDoc* document) { return Create(document, first); });
  // Takes everything from the document it is given and captures nothing, so no reference into the
  // first part gets into the replay. The edit follows the creation, so both requests are replayed.
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    EmbossData data = New(document);
    HWX_TRY(Create(document, data));
    data.SetBoolOp(QNxOperationEnum::E_Cut);
    data.SetBlankBody(document->GetPart()->GetStoredSolidBody());
    return Change(document, data);
  });
  ExpectStored(part);
}

TEST_F(EmbossOnBlock, WritesItsLine) {
  EmbossData data = New(part);
  data.SetBoolOp(QNxOperationEnum::E_Join);
  data.SetBlankBody(part->GetPart()->GetStoredSolidBody());
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // Started after New(), which keeps the lines of the plane and the sketch out of the record.
  transcript->StartRecording();
  ASSERT_OK(Create(part, data));
  transcript->StopRecording();
  const std::vector<std::wstring> lines = transcript->RecordedLines();
  ASSERT_EQ(lines.size(), 2u) << "that of the profile comes first";
  // Drops the first word of the line, replaces the node ids with n and cuts off what follows "|;".
  // What remains depends on the inputs alone and not on how many nodes the part has.
  std::wstring keys = lines.back().substr(lines.back().find(L' ') + 1);
  keys = std::regex_replace(keys, std::wregex(L"UloRef [^ ]+"), L"UloRef n");
  EXPECT_EQ(keys.substr(0, keys.find(L"|;") + 2),
            LR"(Create Emboss | Profile = UloRef n | WrapFaces = ENTITYVect  | Depht = String "5 mm" )"
            LR"(| Taper = String "0 deg" | OperationType = Bool true | ReverseDir = Bool false )"
            LR"(| BothWays = Bool false | FromPlane = Bool false | WrapToSurf = Bool false | BlankBody = UloRef n )"
            LR"(| IsFaceDefaultColor = Bool true | FaceColor = String "" |;)");
}

TEST_F(EmbossOnBlock, ModelKeepsOneProfileAndFindsColors) {
  EmbossData data(part->GetPart());
  EXPECT_EQ(data.GetBoolOp(), 1);
  EXPECT_EQ(data.GetDirection(), WrgPlane().normal());
  EXPECT_EQ(data.GetColor(), HQxColor());
  EXPECT_EQ(data.GetFeatureName(), L"");

  const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
  const ZOxFACE top = FaceAt(body, {0, 0, 1}), side = FaceAt(body, {2, 0, 0});
  data.GetFaceSelSet()->Add(Picks::Of(part->GetPart(), top));
  // A face picked in the selection is used for wrapping until one is set directly. That one then
  // replaces the selection and is not added to it.
  EXPECT_EQ(data.GetWrapFaces(), std::vector<ZOxENTITY>{top});
  data.SetWrapFace(side);
  EXPECT_EQ(data.GetWrapFaces(), std::vector<ZOxENTITY>{side}) << "faces that are set count more";

  const EmbossData drawn = New(part);
  // The sketch and the direction are taken from the profile request. The sketch plane points along
  // Z, so the reversed direction is -Z.
  data.SetProfileReq(drawn.GetProfileReq());
  data.SetReverseDirection(true);
  EXPECT_EQ(data.GetSketch(), drawn.GetSketch());
  EXPECT_EQ(data.GetDirection(), WrgVector3d(0, 0, -1));
  // Setting a profile, even a null one, discards the request, and the sketch known through it goes
  // too.
  data.SetProfile(nullptr);
  EXPECT_FALSE(data.GetProfileReq() || data.GetSketch());

  Style(part, L"Green")->SetRenderAttributes({{0, 1, 0, 1}});
  data.SetDocument(part);
  data.SetFaceColor(L"Green");
  EXPECT_EQ(data.GetColor(), (HQxColor{0, 1, 0, 1}));
  part->GetMaterialStyle()->SetRenderingStyle(Style(part, L"Green"), true);
  data.SetFaceColor(L"Mauve");
  // The checks must stay in this order, as asking for the colour has a side effect. No style is
  // called Mauve, so the first call returns the default colour and replaces the name with the
  // part's own style, Green. Only the second call finds the colour of that one.
  EXPECT_EQ(data.GetColor(), HQxColor()) << "the name changes for the next time";
  EXPECT_EQ(data.GetFaceColor(), L"Green");
  EXPECT_EQ(data.GetColor(), (HQxColor{0, 1, 0, 1}));
}

namespace {
struct RandomEmboss : RandomSteps {
  using RandomSteps::RandomSteps;

  // On a body or a little off it.
  void Emboss() {
    const UloRef<QNxBody> body = AnyBody();
    // Without a body the box is empty and the plane goes through the origin. Otherwise it goes
    // through the corner of the box with the smallest x and y, at the greatest z.
    const BBox box = zox::get_entity_box(body ? body->GetModelerBody() : ZOxBODY());
    const WrgPoint3d corner = box.IsEmpty() ? WrgPoint3d() : WrgPoint3d(box.Min().x, box.Min().y, box.Max().z);
    const SmartPtr<FixedPlaneReq> plane = new FixedPlaneReq(part_->GetPart(), corner, {1, 0, 0}, {0, 1, 0});
    Do(plane);
    // Moves the triangle, whose legs are 1 and 0.5, away from the corner in steps of 0.3, so on a
    // small body it may hang over the edge.
    const double x = 0.3 * Below(5), y = 0.3 * Below(5);
    EmbossData data(part_->GetPart());
    data.SetProfileReq(new NFxProfileCreateReq);
    data.GetProfileReq()->SetSketch(NewSketch(plane->GetPlane(), {{x, y}, {x + 1, y}, {x, y + 0.5}, {x, y}}));
    data.SetBlankBody(body);
    Choose(data);
    Do(new RQxEmbossCreateRequest(&data));
  }

  void EditEmboss() {
    EmbossData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature(QNxEmboss::g_guid);
    // The result is ignored on purpose. If there is no emboss, the request below is sent with a
    // null feature and untouched data, which tries the refusal as well.
    if (feature) (void)part_->ProcessQueryRequest(new RQxEmbossQueryRequest(feature, &data));
    Choose(data);
    Do(new RQxEmbossEditRequest(&data, feature));
  }

 private:
  void Choose(EmbossData& data) {
    data.TakeUnits(part_->GetUnitMgr());
    data.SetDepthValue(std::to_wstring(1 + Below(5)) + L" mm");
    data.SetTaperValue(std::to_wstring(Below(3)) + L" deg");
    data.SetBoolOp(Below(2) ? QNxOperationEnum::E_Cut : QNxOperationEnum::E_Join);
    data.SetReverseDirection(Below(5) == 0);
    data.SetCapWithPlanes(Below(4) == 0);
    data.SetFaceColor(Below(2) ? L"Blue" : L"");
    // Has to follow the choice of the colour, which it reads: an empty name goes with the default
    // style, as in the recorded line.
    data.SetDefaultColorStyle(data.GetFaceColor().empty());
  }
};
const RandomStep kRandom[] = {{"emboss", 2, &RandomEmboss::Emboss}, {"edit emboss", 1, &RandomEmboss::EditEmboss}};
}  // namespace

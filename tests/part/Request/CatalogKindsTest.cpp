#include <algorithm>
#include <filesystem>

#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/Trim/TrimRequest.h"
#include "Request/VarekFreeformRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxNameReader.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/Entities.h"

namespace {
using Lines = std::vector<std::wstring>;

// A block of 10 × 6 × 4 with a corner in the origin: the feature is 13.1, its body 13.2.
const Lines kBlock = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10)", L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 40 mm" | Operation = Int 1 |; 12)"};
// A pin of radius 0.5 and height 3 that stands in the origin.
const Lines kPin = {
    LR"(RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 0.5 |; 10)", L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "tall = 3 cm" | Operation = Int 1 |; 12)"};

std::wstring Thicken(const std::wstring& face, const std::wstring& offset) {
  return L"Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect " + face +
         L" | Thicken Offset_1 = String \"" + offset +
         L"\" | Thicken Operation = Int 3 | Thicken Reverse = Bool false | Thicken Side = Int 0 | "
         L"Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; 20";
}

std::wstring Emboss(const std::wstring& inputs) {
  return L"Create Emboss | Profile = UloRef 44.1 | Taper = String \"0 deg\" | BothWays = Bool false | " + inputs +
         L" |; 50";
}
const std::wstring kFlat =
    L"WrapFaces = ENTITYVect  | WrapToSurf = Bool false | FromPlane = Bool false | ReverseDir = Bool false | ";

struct Case {
  const char* name;
  Lines start;
  Lines lines;
};

// Volumes of solids and areas of sheets, in ascending order
std::vector<double> Sizes(KVxPartDoc* document) {
  std::vector<double> sizes;
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    if (!body->IsNull()) sizes.push_back(MeasuresOf(body).volume + MeasuresOf(body).area);
  }
  std::ranges::sort(sizes);
  return sizes;
}

void ExpectSameSizes(const std::vector<double>& now, const std::vector<double>& expected) {
  ASSERT_EQ(now.size(), expected.size()) << testing::PrintToString(now) << testing::PrintToString(expected);
  for (size_t i = 0; i < now.size(); ++i) EXPECT_NEAR(now[i], expected[i], 1e-6 * (1 + expected[i]));
}

// Every length a little longer
void Stretch(KVxPartDoc* document) {
  for (const UloRef<QNxScalar>& parameter : QNxParamUtil::GetNamedParameters(document->GetPart()->GetFragment())) {
    const UloRef<QNxReal> real(parameter);
    if (real && !real->GetEquation() && real->GetUnitType().Dimension().power == std::array{1, 0, 0, 0, 0})
      real->SetValue(real->GetValue() * 1.03);
  }
  EXPECT_OK(document->GetPart()->UpdateComponent(false, nullptr));
}

// All features of the part, in a document of their own
HWxResult Author(KVxPartDoc* document, const std::wstring& file) {
  QNxFeatureExtractionContext context;
  for (const UloRef<QNxFeature>& feature : document->GetPart()->GetAllFeatures()) context.AddFeature(feature);
  HWX_TRY(context.IdentifyNodesToExtract());
  return document->ProcessNoTxnRequest(
      new KVxConsolidatedFeatureDocRequest(document->GetPart(), &context, file, L"Made", false));
}

HWxResult Place(KVxPartDoc* document, const std::wstring& file) {
  return document->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest({.templateGuid = {}, .file = file}));
}

// Later features may name whatever these have made.
void ExpectNamesExplained(KVxPartDoc* document) {
  const UloRef<QNxPart> part = document->GetPart();
  QNxFeatureExtractionContext context;
  for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) context.AddFeature(feature);
  ASSERT_OK(context.IdentifyNodesToExtract());
  QNxNameReader reader(context.GetContent());
  UloTransaction transaction(L"names");
  const UloRef<QNxFragment> fragment = part->GetFragment();
  const auto look = [&](const UloRef<QNxBody>& body, const auto& entities) {
    for (const ZOxENTITY& entity : entities) {
      const auto matched = QNx::Make<QNxMatchedFace>(fragment);
      const auto record = QNx::Make<QNxFaceId>(fragment, body, entity, matched, 0u, nullptr, NamingVersion_LATEST());
      QNxNameReader::Steps steps;
      const WrgPoint3d at = zox::average_point(entity);
      EXPECT_TRUE(reader.Read(record, steps))
          << static_cast<int>(entity.Kind()) << " at " << at.x << ' ' << at.y << ' ' << at.z;
    }
  };
  for (const UloRef<QNxBody>& body : part->GetBodies()) {
    const ZOxBODY shape = body->GetModelerBody();
    if (!shape) continue;
    look(body, zox::get_all_faces(shape));
    look(body, zox::get_all_loops(shape));
    look(body, zox::get_all_edges(shape));
    look(body, zox::get_all_vertices(shape));
  }
  EXPECT_TRUE(reader.GetInputs().empty());
}

// Also after each length has changed
void ExpectTheSameWhenPlaced(const std::function<HWxResult(KVxPartDoc* document)>& make) {
  const TestFolder folder;
  const std::wstring file = folder.File("made.vqe");
  std::vector<double> sizes, stretched;
  {
    Part source;
    ASSERT_OK(make(source));
    sizes = Sizes(source);
    ExpectNamesExplained(source);
    ASSERT_OK(Author(source, file));
    ExpectSameSizes(Sizes(source), sizes);
    Stretch(source);
    stretched = Sizes(source);
  }
  Part part;
  ASSERT_OK(Place(part, file));
  ExpectSameSizes(Sizes(part), sizes);
  ExpectStored(part);
  Stretch(part);
  ExpectSameSizes(Sizes(part), stretched);
}

class CatalogKind : public testing::TestWithParam<Case> {};
}  // namespace

TEST_P(CatalogKind, GiveTheSameShapeWhenTheyArePlaced) {
  ExpectTheSameWhenPlaced([](KVxPartDoc* document) {
    Lines lines = GetParam().start;
    lines.insert(lines.end(), GetParam().lines.begin(), GetParam().lines.end());
    return Replay(document, lines);
  });
}

INSTANTIATE_TEST_SUITE_P(
    All, CatalogKind,
    testing::Values(
        Case{"Extrusion", kBlock, {}},
        Case{"Base", {}, {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 2 2 2 |; 10)"}},
        Case{"Revolution",
             {},
             {L"RQxPolylineReq | Points = DoubleVect 1 0 3 0 3 2 1 2 1 0 |; 10", L"NFxProfileCreateReq |; 11",
              LR"(Create Revolution | Profile = UloRef 12.1 | Origin Axis = String "Y Axis" | )"
              LR"(Angle = String "part = 90 deg" | Operation = Int 1 |; 12)"}},
        Case{
            "Thicken",
            kBlock,
            {LR"(Create Thicken Data | Thicken Face Count = IntVect 1 1 | Thicken Faces = ENTITYVect @5,3,4 @10,3,2 | )"
             LR"(Thicken Offset_1 = String "height / 4" | Thicken Offset_2 = String "2 cm" | )"
             LR"(Thicken Operation = Int 3 | Thicken Reverse = Bool false | Thicken Side = Int 0 | )"
             LR"(Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; 20)"}},
        Case{
            "Thread",
            kPin,
            {LR"(Create Thread | Faces = ENTITYVect @0.5,0,1.4 | Display in Model = Bool true | )"
             LR"(Flip = Bool false | Full Length = Bool false | Reference Edges = ENTITYVect @0.5,0,3 | Length = String "1 cm" | )"
             LR"(Offset = String "0 cm" | ThreadInfo Type = Bool true | Thread Designation = String "M10x1.25" | )"
             LR"(Thread Class = String "6g" |; 13)"}},
        Case{"Combine",
             {},
             {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 4 2 |; 10)",
              LR"(RQxBaseCreateRequest | Shape = String "Cylinder" | Size = DoubleVect 1 3 |; 11)",
              LR"(Create Combine | Blank Body = UloRef 11.3 | Tool Bodies = UloRefVect 12.3 | Operation = Int 2 | )"
              LR"(Keep Tool Bodies = Bool false |; 12)"}},
        Case{"PegBesideASlot",
             kBlock,
             {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
              L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @5,3,4 |; 21",
              L"RQxPolylineReq | Points = DoubleVect 4 0 6 0 6 6 4 6 4 0 |; 22", L"NFxProfileCreateReq |; 23",
              LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "1 cm" | Reverse = Bool true | )"
              LR"(Operation = Int 2 | Bodies = UloRefVect 13.2 |; 24)",
              LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
              L"RQxReattachPartSketchRequest | Sketch = UloRef 31.1 | Face = ENTITY @2,3,4 |; 31",
              L"RQxCircByCtrReq | Center = DoubleVect 2 3 | Radius = Double 1 |; 32", L"NFxProfileCreateReq |; 33",
              LR"(Create Extrusion | Profile = UloRef 34.1 | Distance = String "peg = 2 cm" | Operation = Int 3 | )"
              LR"(Bodies = UloRefVect 13.2 |; 34)"}},
        Case{
            "HoleInAnOccurrence",
            kBlock,
            {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
             L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @5,3,4 |; 21",
             L"RQxCircByCtrReq | Center = DoubleVect 1.5 1.5 | Radius = Double 0.5 |; 22", L"NFxProfileCreateReq |; 23",
             LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "boss = 1 cm" | Operation = Int 3 | )"
             LR"(Bodies = UloRefVect 13.2 |; 24)",
             LR"(Create Rectangular Pattern | Features = UloRefVect 25.1 | Origin Direction = String "X Axis" | )"
             LR"(Count = String "3" | Spacing = String "30 mm" |; 28)",
             LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
             L"RQxReattachPartSketchRequest | Sketch = UloRef 31.1 | Face = ENTITY @4.5,1.5,5 |; 31",
             L"RQxCircByCtrReq | Center = DoubleVect 4.5 1.5 | Radius = Double 0.2 |; 32", L"NFxProfileCreateReq |; 33",
             LR"(Create Extrusion | Profile = UloRef 34.1 | Distance = String "boss / 2" | Reverse = Bool true | )"
             LR"(Operation = Int 2 | Bodies = UloRefVect 13.2 |; 34)"}},
        Case{"ThickenedTwice", kBlock, {Thicken(L"@5,3,4", L"1 cm"), Thicken(L"@5,3,5", L"height / 4")}},
        Case{"CoilOnAPin",
             kPin,
             {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XZ Plane" |; 20)",
              L"RQxPolylineReq | Points = DoubleVect 0.4 1 0.6 1 0.6 1.2 0.4 1.2 0.4 1 |; 21",
              L"NFxProfileCreateReq |; 22",
              LR"(Create Coil Feature | Profile = UloRef 23.1 | Origin Axis = String "Z Axis" | Operation = Int 3 | )"
              LR"(Type = Int 0 | Reverse = Bool false | Rotation = Bool true | Pitch = String "tall / 6" | )"
              LR"(Height = String "1 cm" | Revolutions = String "2" | Taper Angle = String "0 deg" | )"
              LR"(Start Condition = Bool true | Start Transition Angle = String "90 deg" | )"
              LR"(Start Flat Angle = String "90 deg" | End Condition = Bool false | )"
              LR"(End Transition Angle = String "90 deg" | End Flat Angle = String "90 deg" |; 23)"}},
        Case{
            "RibInATray",
            kBlock,
            {LR"(Create Shell | Thickness = String "wall = 5 mm" | Type = Int 0 | Blank bodies = UloRefVect 13.2 | )"
             LR"(RemovedFaces = ENTITYVect @5,3,4 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 13)",
             LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "height - 10 mm" |; 20)",
             L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21",
             L"RQxPolylineReq | Points = DoubleVect 4 3 6 3 |; 22",
             LR"(RQxOpenProfileFromPathCreateReq | Depth = String "rib = 4 mm" | Extent = Int 2 | Extend = Bool true |; 30)",
             LR"(Create Rib | Profile = UloRef 31.1 | Solid body = UloRef 13.2 | Thickness = String "rib" | )"
             LR"(Extent = String "0 mm" | Flip = Bool false | TwoWay = Bool true | Termination Type = Int 1 | )"
             LR"(Direction Type = Int 1 |; 40)",
             Thicken(L"@5,3,3", L"height / 8")}},
        Case{"EmbossOnAStep",
             kBlock,
             {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
              L"RQxPolylineReq | Points = DoubleVect 5 0 10 0 10 6 5 6 5 0 |; 21", L"NFxProfileCreateReq |; 22",
              LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "height + 5 mm" | Operation = Int 3 | )"
              LR"(Bodies = UloRefVect 13.2 |; 23)",
              LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "height + 10 mm" |; 30)",
              L"RQxSketchOnWorkplaneReq | Plane = UloRef 31.1 |; 40",
              L"RQxPolylineReq | Points = DoubleVect 3 2 7 2 7 4 3 4 3 2 |; 41", L"NFxProfileCreateReq |; 43",
              Emboss(kFlat + LR"(Depht = String "depth = 3 mm" | OperationType = Bool true)"),
              Thicken(L"@4,3,4.3", L"depth")}},
        Case{
            "EmbossRoundARod",
            {LR"(RQxBaseCreateRequest | Shape = String "Cylinder" | Size = DoubleVect 4 10 | Position = Point3 0,0,0 |; 10)"},
            {LR"(PlaneOffsetPlaneReq | Origin Plane = String "XZ Plane" | Offset = String "40 mm" |; 20)",
             L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 40",
             L"RQxPolylineReq | Points = DoubleVect -1 3 1 3 1 7 -1 7 -1 3 |; 41", L"NFxProfileCreateReq |; 43",
             Emboss(LR"(Depht = String "depth = 3 mm" | OperationType = Bool true | ReverseDir = Bool true | )"
                    LR"(FromPlane = Bool false | WrapToSurf = Bool true | WrapFaces = ENTITYVect @0,4,1)")}},
        Case{
            "Extension",
            kBlock,
            {LR"(Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect @10,3,2)"
             LR"( | Thicken Offset_1 = String "10 mm" | Thicken Operation = Int 5 | Thicken Reverse = Bool false)"
             LR"( | Thicken Side = Int 0 | Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; 13)",
             LR"(Create Extend | Edges = ENTITYVect @11,3,4 @11,6,2 | ExtendType = Int 0 | TerminationType = Int 1)"
             LR"( | Distance = String "height / 4" |; 14)"}},
        Case{"RuledSurface",
             kBlock,
             {LR"(Create RuledSurface | RuledSurfaceType = Int 1 | RuledSurfaceDistance = String "reach = 1 cm" | )"
              LR"(RuledSurfaceReverse = Bool false | RuledSurfaceChain = Bool true | RuledSurfaceTrim = Bool true | )"
              LR"(RuledSurfaceFill = Bool true | RuledSurfaceEdges = ENTITYVect @5,0,4 @10,3,4 @5,6,4 @0,3,4 | )"
              LR"(RuledSurfaceFaces = ENTITYVect @5,3,4 @5,3,4 @5,3,4 @5,3,4 |; 30)"}},
        Case{
            "RuledSurfaceFromAPath",
            {},
            {L"RQxPolylineReq | Points = DoubleVect 20 0 23 0 23 4 |; 15", L"RQx2dPathCreateReq |; 17",
             LR"(YLxGetVectorReq | Origin Axis = String "Z Axis" |; 20)",
             LR"(Create RuledSurface | RuledSurfaceType = Int 2 | RuledSurfaceSweepType = Int 1 | )"
             LR"(RuledSurfaceVector = UloRef 21.1 | RuledSurfaceDistance = String "reach = 2 cm" | )"
             LR"(RuledSurfaceReverse = Bool false | RuledSurfaceChain = Bool true | RuledSurfaceSweepPath2 = UloRef 18.1 |; 30)"}},
        Case{"Move",
             kBlock,
             {LR"(Create Move Bodies | Moved bodies = UloRefVect 13.2 | Move Count = Uint32 1 | )"
              LR"(Move Type0 = Uint32 0 | FreeDragOffset0 = StringVect "40 mm" "0 mm" "0 mm" |; 20)"}}),
    [](const auto& test) { return test.param.name; });

TEST(CatalogKinds, AFreeformBodyKeepsItsShape) {
  ExpectTheSameWhenPlaced([](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> part = document->GetPart();
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 2, 2, 2)));
    SmartPtr<RQxVarekFreeformRequest> shape = new RQxVarekFreeformRequest(part, part->GetBodies().front(), false);
    HWX_TRY(document->ProcessChangeRequest(shape));
    shape->GetFeature()->State<QNxBody>(QNxFreeformState::kEdited)->SetModelerBody(Block(1, 1, 1));
    return part->UpdateComponent(false, nullptr);
  });
}

TEST(CatalogKinds, ATrimmedSheetIsTrimmedAgain) {
  ExpectTheSameWhenPlaced([](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> part = document->GetPart();
    HWX_TRY(document->ProcessChangeRequest(
        RQxBaseCreateRequest::Polygon(part, {{-5, -3, 2}, {5, -3, 2}, {5, 3, 2}, {-5, 3, 2}})));
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 4, 8, 4, {4, 0, 2})));
    TrimData data(part);
    data.SetCuttingToolType(TrimData::E_PartFace);
    data.SetPartFace(FaceAt(part->GetSolidBodies().front(), {2, 0, 3}));
    data.SetBlankBody(part->GetBodies().front()->GetType() == OWx::eSurface ? part->GetBodies().front()
                                                                            : part->GetBodies().back());
    if (data.GenerateTrimBodyForPreview()) {
      data.SetFaceGroupsToRemove({data.GetFaceGroupForFace(FaceAt(data.GetSelectedPreviewBlankBody(), {4, 1, 2}))});
    }
    return document->ProcessChangeRequest(new RQxTrimCreateRequest(&data));
  });
}

TEST(CatalogKinds, TheFeaturesOfEachExampleMakeItAgain) {
  for (const auto& transcript : std::filesystem::directory_iterator(KELVO_EXAMPLES)) {
    SCOPED_TRACE(transcript.path().filename());
    ExpectTheSameWhenPlaced([&](KVxPartDoc* document) {
      return SVxUtil::GetTranscriptMgr()->ReplayFile(transcript.path().wstring(), document);
    });
  }
}

/*
 * Checks that features saved to a catalog file and placed in an empty part give the same bodies as
 * in the part they came from. A maker function fills a source part, which is measured, authored to
 * a file, stretched and measured again; the file is then placed in a fresh part that must match at
 * both stages. Makers come from a table of feature kinds, from transcripts on disk and from code.
 * Bodies are compared by sorted size alone, so their order and position do not count here. One
 * test edits named parameters instead, so that edges under fillets split or shorten.
 */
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
#include "support/Examples.h"
#include "support/Lines.h"
#include "support/MadeKinds.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RequestChecks.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/entities/Entities.h"

namespace {
using Lines = std::vector<std::wstring>;

// Volumes of solids and areas of sheets, in ascending order
std::vector<double> Sizes(KVxPartDoc* document) {
  // Sorting lets two parts be compared even if their bodies come in a different order. Null bodies
  // are skipped, so a body that vanished shows as a different count.
  std::vector<double> sizes;
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    if (!body->IsNull()) sizes.push_back(MeasuresOf(body).volume + MeasuresOf(body).area);
  }
  std::ranges::sort(sizes);
  return sizes;
}

void ExpectSameSizes(const std::vector<double>& now, const std::vector<double>& expected) {
  // A failed ASSERT_EQ leaves only this helper, which keeps the loop from reading past the shorter
  // list; the calling test goes on. The tolerance grows with the size: for 240 it is 1e-6 × 241,
  // and near 0 it stays about 1e-6.
  ASSERT_EQ(now.size(), expected.size()) << testing::PrintToString(now) << testing::PrintToString(expected);
  for (size_t i = 0; i < now.size(); ++i) EXPECT_NEAR(now[i], expected[i], 1e-6 * (1 + expected[i]));
}

// Every length that follows no other a little longer
uint32_t Stretch(KVxPartDoc* document) {
  for (const UloRef<QNxScalar>& parameter : QNxParamUtil::GetNamedParameters(document->GetPart()->GetFragment())) {
    const UloRef<QNxReal> real(parameter);
    // Angles, counts and other values that are not plain lengths stay as they are.
    if (!real || real->GetUnitType().Dimension().power != std::array{1, 0, 0, 0, 0}) continue;
    // An equation with inputs takes its value from other parameters, so only lengths without such
    // inputs are scaled: 10 becomes 10.3.
    if (!real->GetEquation() || real->GetEquation()->Inputs().empty()) real->SetValue(real->GetValue() * 1.03);
  }
  // The code is returned instead of asserted, because a stretched part may fail to update. The
  // caller only wants the source and the placed copy to end with the same code.
  return document->GetPart()->UpdateComponent(false, nullptr).Code();
}

// All features and work planes of the part, in a document of their own
HWxResult Author(KVxPartDoc* document, const std::wstring& file) {
  QNxFeatureExtractionContext context;
  for (const UloRef<QNxFeature>& feature : document->GetPart()->GetAllFeatures()) context.AddFeature(feature);
  // Work planes are picked out of all nodes of the fragment; the conversion gives null for a node
  // that is no plane. Base and UCS planes stay out, since the part that the file is placed in has
  // its own.
  for (const UloRef<QNxNode>& node : document->GetPart()->GetFragment()->GetNodes()) {
    const UloRef<QNxPlane> plane(node);
    if (plane && plane->IsWorkGeometry() && !plane->IsBaseOrUCSGeometry()) context.AddFeature(plane);
  }
  // The selection has to be complete before this call, and the request is given the context only
  // after it succeeded.
  HWX_TRY(context.IdentifyNodesToExtract());
  return document->ProcessNoTxnRequest(
      new KVxConsolidatedFeatureDocRequest(document->GetPart(), &context, file, L"Made", false));
}

HWxResult Place(KVxPartDoc* document, const std::wstring& file) {
  // No inputs are passed, so the request has to settle by itself what the features refer to in the
  // new part.
  return document->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest({.templateGuid = {}, .file = file}));
}

// Later features may name whatever these have made.
void ExpectNamesExplained(KVxPartDoc* document) {
  const UloRef<QNxPart> part = document->GetPart();
  QNxFeatureExtractionContext context;
  for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) context.AddFeature(feature);
  ASSERT_OK(context.IdentifyNodesToExtract());
  // One reader serves all entities, so the check of its inputs at the end covers every name read
  // before. With all features in the context, no name should need anything from outside it.
  QNxNameReader reader(context.GetContent());
  // The records are made in the fragment of the part itself, hence the transaction around them.
  UloTransaction transaction(L"names");
  const UloRef<QNxFragment> fragment = part->GetFragment();
  const auto look = [&](const UloRef<QNxBody>& body, const auto& entities) {
    for (const ZOxENTITY& entity : entities) {
      // Each entity gets a record and steps of its own, so nothing is carried over from the one
      // before. On failure the kind of the entity and a point on it tell which name could not be
      // read.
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
void ExpectTheSameWhenPlaced(const std::function<HWxResult(KVxPartDoc* document)>& make,
                             int naming = NamingVersion_LATEST()) {
  const TestFolder folder;
  const std::wstring file = folder.File("made.vqe");
  std::vector<double> sizes, stretched;
  uint32_t code = 0;
  {
    Part source;
    {
      // The naming version holds only while the features are made. Authoring, placing and updating
      // run after this scope, as they would for an old part that is opened today.
      const XTxNamingVersionCtrl version(naming);
      ASSERT_OK(make(source));
    }
    sizes = Sizes(source);
    ExpectNamesExplained(source);
    ASSERT_OK(Author(source, file));
    // Authoring must leave the source as it was. Stretching comes after it, so the file holds the
    // original lengths and the copy has to be stretched on its own.
    ExpectSameSizes(Sizes(source), sizes);
    code = Stretch(source);
    stretched = Sizes(source);
  }
  // The source part is gone by now, so the shape can come from the file alone.
  Part part;
  ASSERT_OK(Place(part, file));
  ExpectSameSizes(Sizes(part), sizes);
  ExpectStored(part);
  // A failed update is accepted if the source failed with the same code; the sizes must agree
  // either way.
  EXPECT_EQ(Stretch(part), code);
  ExpectSameSizes(Sizes(part), stretched);
}

class CatalogKind : public testing::TestWithParam<MadeKind> {};
}  // namespace

// Also as an earlier release made them
TEST_P(CatalogKind, GiveTheSameShapeWhenTheyArePlaced) {
  Lines lines = GetParam().All();
  // Each version starts from new parts, and the trace names the one that failed.
  for (const int naming : {2, NamingVersion_LATEST()}) {
    SCOPED_TRACE(naming);
    ExpectTheSameWhenPlaced([&](KVxPartDoc* document) { return Replay(document, lines); }, naming);
  }
}

INSTANTIATE_TEST_SUITE_P(All, CatalogKind, testing::ValuesIn(MadeKinds()),
                         [](const auto& test) { return test.param.name; });

// A slot becomes longer, and parts the front edge. A cut becomes deeper, and ends the upright edge before the top.
TEST(CatalogKinds, StandOnEdgesThatChange) {
  // The block is 10 × 6 × 4. Both cuts start at the plane 60 mm out and are 30 mm long, so they
  // end halfway through its depth of 60 mm. At 70 mm they pass the front: "long" then splits the
  // top edge that the first fillet rounds, and "deep" takes the upper end off the upright edge of
  // the second.
  const Lines lines = {
      L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10",
      L"NFxProfileCreateReq |; 11",
      LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 40 mm" | Operation = Int 1 |; 12)",
      LR"(PlaneOffsetPlaneReq | Origin Plane = String "XZ Plane" | Offset = String "60 mm" |; 20)",
      L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21",
      L"RQxPolylineReq | Points = DoubleVect -4 3 -5 3 -5 9 -4 9 -4 3 |; 22",
      L"NFxProfileCreateReq |; 23",
      LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "long = 30 mm" | Reverse = Bool true | )"
      LR"(Operation = Int 2 | Bodies = UloRefVect 13.2 |; 24)",
      L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 31",
      L"RQxPolylineReq | Points = DoubleVect 1 3 -2 3 -2 9 1 9 1 3 |; 32",
      L"NFxProfileCreateReq |; 33",
      LR"(Create Extrusion | Profile = UloRef 34.1 | Distance = String "deep = 30 mm" | Reverse = Bool true | )"
      LR"(Operation = Int 2 | Bodies = UloRefVect 13.2 |; 34)",
      LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @8,0,4 | Radius0 = String "2 mm" |; 40)",
      LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @0,0,2 | Radius0 = String "2 mm" |; 41)"};
  const TestFolder folder;
  const std::wstring before = folder.File("before.vqe"), after = folder.File("after.vqe");
  std::vector<double> sizes;
  {
    // The first file is written with both cuts short, the second once "deep" has cut through. Each
    // therefore stores the fillets on different edges.
    Part source;
    ASSERT_OK(Replay(source, lines));
    ASSERT_OK(Author(source, before));
    ASSERT_OK(Edit(source, L"deep", L"70 mm"));
    ASSERT_OK(Author(source, after));
    ASSERT_OK(Edit(source, L"long", L"70 mm"));
    sizes = Sizes(source);
  }
  // Both files have to arrive at the shape of the source, although the edges change after placing:
  // two cuts grow in the first copy, one in the second.
  for (const std::wstring& file : {before, after}) {
    Part part;
    ASSERT_OK(Place(part, file));
    ASSERT_OK(Edit(part, L"deep", L"70 mm"));
    ASSERT_OK(Edit(part, L"long", L"70 mm"));
    ExpectSameSizes(Sizes(part), sizes);
  }
}

TEST(CatalogKinds, AFreeformBodyKeepsItsShape) {
  ExpectTheSameWhenPlaced([](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> part = document->GetPart();
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 2, 2, 2)));
    SmartPtr<RQxVarekFreeformRequest> shape = new RQxVarekFreeformRequest(part, part->GetBodies().front(), false);
    HWX_TRY(document->ProcessChangeRequest(shape));
    // The edited shape is written straight into the state of the feature, without a request, so
    // the part has to be updated afterwards.
    shape->GetFeature()->State<QNxBody>(QNxFreeformState::kEdited)->SetModelerBody(Block(1, 1, 1));
    return part->UpdateComponent(false, nullptr);
  });
}

TEST(CatalogKinds, ATrimmedSheetIsTrimmedAgain) {
  ExpectTheSameWhenPlaced([](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> part = document->GetPart();
    HWX_TRY(document->ProcessChangeRequest(
        RQxBaseCreateRequest::Polygon(part, {{-5, -3, 2}, {5, -3, 2}, {5, 3, 2}, {-5, 3, 2}})));
    // The block is centred on its position and spans x from 2 to 6. Its side at x = 2 cuts the
    // sheet, which runs from -5 to 5, and covers its full width of 6.
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 4, 8, 4, {4, 0, 2})));
    TrimData data(part);
    data.SetCuttingToolType(TrimData::E_PartFace);
    data.SetPartFace(FaceAt(part->GetSolidBodies().front(), {2, 0, 3}));
    // The sheet is found by its type, so the order of the two bodies does not matter.
    data.SetBlankBody(part->GetBodies().front()->GetType() == OWx::eSurface ? part->GetBodies().front()
                                                                            : part->GetBodies().back());
    // Face groups exist only once the preview has been made. The one at x = 4 is removed, which
    // leaves 7 × 6 = 42 of the sheet's 60.
    if (data.GenerateTrimBodyForPreview()) {
      data.SetFaceGroupsToRemove({data.GetFaceGroupForFace(FaceAt(data.GetSelectedPreviewBlankBody(), {4, 1, 2}))});
    }
    return document->ProcessChangeRequest(new RQxTrimCreateRequest(&data));
  });
}

TEST(CatalogKinds, TheFeaturesOfEachExampleMakeItAgain) {
  for (const std::filesystem::path& transcript : PartExamples()) {
    SCOPED_TRACE(transcript.filename());
    ExpectTheSameWhenPlaced(
        [&](KVxPartDoc* document) { return SVxUtil::GetTranscriptMgr()->ReplayFile(transcript.wstring(), document); });
  }
}

/*
 * Checks what can be taken into a catalog file and what is refused: client features, placed
 * features, features on slanted faces or loops, suppressed ones and inputs of another part. Most
 * tests replay a small block, author some of its features to the fixture's file and place that in
 * a second part, where volumes show whether the features arrived. Some open the file as a document
 * of its own, to give it an icon or look at its display nodes. The file member is the link between
 * authoring, placing and opening, and tests that need a second target change it in between.
 */
#include "Main/Document/KVxFeatureDoc.h"
#include "Request/Catalog/CatalogExtractReq.h"
#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/ChangeIconReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/Catalog/NewFeatureDocReq.h"
#include "Request/Taper/FaceDraftRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/ifx/IFxPunchToolUtil.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/InLine.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RequestChecks.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxInstanceNodes.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxPrimAttributes.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloInterfaceOf.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/WireRequests.h"
#include "zo/entities/Entities.h"

namespace {
using Lines = std::vector<std::wstring>;

// A block of 4 × 4 × 2 with a corner in the origin, and a peg of 1 × 1 × 1 on it. The features are 13.1 and 25.1.
const Lines kBlock = {
    L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 2 cm" | Operation = Int 1 |; 12)"};
// The text of the face goes into the line unchanged, so it has to be a point such as @2,2,2 on the
// top of the block. The peg adds 1 to the volume, and its length can be edited as "peg".
Lines PegOn(const std::wstring& face) {
  return {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
          L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY " + face + L" |; 21",
          L"RQxPolylineReq | Points = DoubleVect 1 1 2 1 2 2 1 2 1 1 |; 22", L"NFxProfileCreateReq |; 23",
          LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "peg = 1 cm" | Operation = Int 3 | )"
          LR"(Bodies = UloRefVect 13.2 |; 24)"};
}
// Lines is only an alias for a standard vector, so this operator is found by its place in this
// file and not through the type of its arguments.
Lines operator+(Lines lines, const Lines& more) {
  lines.insert(lines.end(), more.begin(), more.end());
  return lines;
}

struct CatalogSources : testing::Test {
  HWxResult Author(KVxPartDoc* document, const QNxNodes& nodes) {
    QNxFeatureExtractionContext context;
    // A node that is refused is reported here without ending the call, since ASSERT cannot be used
    // in a function that returns a result.
    for (const UloRef<QNxNode>& node : nodes) EXPECT_TRUE(context.AddFeature(node));
    HWX_TRY(context.IdentifyNodesToExtract());
    return document->ProcessNoTxnRequest(
        new KVxConsolidatedFeatureDocRequest(document->GetPart(), &context, file, L"Made", false));
  }
  HWxResult Place(KVxPartDoc* document) {
    return document->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest({.templateGuid = {}, .file = file}));
  }
  // The result is null if what opens is not a feature document, so callers check it before use.
  // They also have to close it again.
  KVxFeatureDoc* Open() { return dynamic_cast<KVxFeatureDoc*>(SVxUtil::GetDocManager()->OpenDocument(file)); }
  static void Close(GZxSceneDoc* document) {
    document->SetQuiet(true);
    EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(document));
  }
  static UloRef<QNxFeature> Last(KVxPartDoc* document) { return document->GetPart()->GetAllFeatures().back(); }

  TestFolder folder;
  // Author, Place and Open read this when they are called. A test that assigns another path
  // redirects all three.
  std::wstring file = folder.File("made.vqe");
};
}  // namespace

// What is extracted changes nothing in the part: a replay goes on behind its line.
TEST_F(CatalogSources, AreExtractedInAReplay) {
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 2, 2)));
  ExpectReplays(part, [](KVxPartDoc* document) {
    QNxFeatureExtractionContext context;
    EXPECT_TRUE(context.AddFeature(Last(document)));
    HWX_TRY(document->ProcessNoTxnRequest(new KVxCatalogExtractReq(&context, L"Block")));
    return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 2, 2, 2, {5, 0, 0}));
  });
}

TEST_F(CatalogSources, AClientFeatureBringsItsFeatures) {
  Part source, part;
  ASSERT_OK(Replay(source, kBlock + PegOn(L"@2,2,2")));
  const auto client = QNx::Make<QNxClientFeature>(source->GetPart()->GetFragment(), L"AddIn", L"Kind", false);
  QNxBrowserUtil::MakeBrowserVisible(client, nullptr, L"Group", nullptr, QNxBrowserUtil::eAfter);
  for (const UloRef<QNxFeature>& feature : source->GetPart()->GetAllFeatures()) {
    // The features become elements of the client feature, so naming the client alone is enough
    // when it is authored below.
    ASSERT_TRUE(client->AddElement(feature, false, true, true, true));
  }
  ASSERT_OK(Author(source, {client}));
  ASSERT_OK(Place(part));
  ExpectVolumes(part, {33});
  ExpectStored(part);
  // The block of 32 and the peg of 1 make 33. The parameter has to arrive under its own name and
  // still drive the peg: 3 cm make it 35.
  ASSERT_OK(Edit(part, L"peg", L"3 cm"));
  ExpectVolumes(part, {35});
}

// The base of a catalog document has no such face.
TEST_F(CatalogSources, APegStandsOnASlantedFace) {
  Part source, part;
  // The profile falls from a height of 4 to 2 over a length of 4, so one face of the wedge is
  // slanted.
  const Lines wedge = {
      LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XZ Plane" |; 8)",
      L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 2 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
      LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "4 cm" | Operation = Int 1 |; 12)"};
  ASSERT_OK(Replay(source, wedge));
  ASSERT_OK(Replay(part, wedge));
  Part again;
  std::wstring slanted;
  for (const ZOxFACE& face : zox::get_all_faces(source->GetPart()->GetBodies().front()->GetModelerBody())) {
    const WrgPoint3d at = zox::average_point(face);
    const WrgVector3d normal = zox::face_normal(face, at);
    // On a face along the axes only one part of the normal differs from 0, so all three products
    // are 0. The slanted one has parts of 1/√5 and 2/√5, whose product is 0.4.
    if (std::abs(normal.x * normal.z) > 0.1 || std::abs(normal.x * normal.y) > 0.1 ||
        std::abs(normal.y * normal.z) > 0.1)
      slanted = L"@" + InLine(at.x) + L"," + InLine(at.y) + L"," + InLine(at.z);
  }
  ASSERT_OK(Replay(again, wedge + PegOn(slanted)));
  const double volume = Volumes(again).front();
  // Only the peg is authored. The wedge in the other part has the same slanted face, and the peg
  // has to find it there without being given an input.
  ASSERT_OK(Author(again, {Last(again)}));
  ASSERT_OK(Place(part));
  ExpectVolumes(part, {volume});
  ExpectStored(part);
  KVxFeatureDoc* document = Open();
  ASSERT_TRUE(document);
  // The peg cannot stand in the document itself, but that must not keep the document from updating
  // or from taking an icon.
  EXPECT_TRUE(document->FeatureNode()->HasPlacementFailed());
  EXPECT_OK(document->GetPart()->UpdateComponent(false, nullptr));
  // Two rows of 8 bytes hold two pixels of 32 bits each, which makes the 16 bytes.
  const HBITMAP bitmap = new AfxBitmap({2, 2, 8, 1, 32}, std::vector<uint8_t>(16, 7));
  EXPECT_OK(document->ProcessChangeRequest(new KVxChangeIconRequest(bitmap)));
  Close(document);
}

TEST_F(CatalogSources, TwoFeaturesShareATemplateUntilOneGetsAnIcon) {
  Part source;
  ASSERT_OK(Replay(source, kBlock));
  ASSERT_OK(Author(source, {Last(source)}));
  KVxFeatureDoc* document = Open();
  ASSERT_TRUE(document);
  // The file is placed in the very document that was opened from it, so the block is there twice.
  ASSERT_OK(Place(document));
  ExpectVolumes(document, {32, 32});
  const HBITMAP bitmap = new AfxBitmap({2, 2, 8, 1, 32}, std::vector<uint8_t>(16, 7));
  EXPECT_OK(document->ProcessChangeRequest(new KVxChangeIconRequest(bitmap)));
  // A new icon must leave neither feature without a template, and their shapes stay as they are.
  for (const UloRef<QNxFeature>& feature : document->GetPart()->GetAllFeatures()) EXPECT_TRUE(feature->GetTemplate());
  ExpectVolumes(document, {32, 32});
  EXPECT_OK(document->Save(file, GZxSceneDoc::E_Save));
  Close(document);
  // Opening the saved file again shows that both features were stored with what they need.
  document = Open();
  ASSERT_TRUE(document);
  ExpectVolumes(document, {32, 32});
  Close(document);
}

TEST_F(CatalogSources, APunchIsDrawnWithItsTool) {
  // Answers for the tool with the first body of the part that holds the feature. It is made before
  // the document opens and lives until the test ends, so it is there whenever the display asks.
  struct Punches final : UloStaticInterfaceOf<IFxPunchToolUtil> {
    Punches() : UloStaticInterfaceOf(HWxGuidForIFxPunchToolUtil()) {}
    UloRef<QNxBody> GetToolBody(const UloRef<QNxNode>& feature) override {
      return UloRef<QNxPart>(feature->GetFragment()->GetContainer())->GetBodies().front();
    }
  } punches;
  Part source;
  ASSERT_OK(Replay(source, kBlock));
  ASSERT_OK(Author(source, {Last(source)}));
  KVxFeatureDoc* document = Open();
  ASSERT_TRUE(document);
  const UloRef<DYxBodyNode> tool = document->GetRootPartNode()->FindChild<DYxBodyNode>();
  ASSERT_TRUE(tool);
  // The tool that is drawn must be the very body that Punches gives out, not a copy.
  EXPECT_EQ(tool->GetBody(), document->GetPart()->GetBodies().front());
  EXPECT_EQ(tool->GetDisplayList()->GetAttributes(2, false)->GetAttributes().size(), 2u);
  Close(document);
}

TEST_F(CatalogSources, LinesTellWhatIsLeftOut) {
  Part source;
  // The line is left open at its end, so each call below can add further references before the
  // closing mark.
  const std::wstring line =
      L"ConsolidatedFeatureDocRequest | FileName = String \"" + file +
      L"\" | TemplateName = String \"Made\" | UzqStyleArg = Bool true | SelectedFeatures = UloRefVect 13.1";
  ASSERT_OK(Replay(source, kBlock));
  // This collects the messages of the replays that follow. It is emptied after each failure, so
  // the first one pending belongs to the latest replay.
  HWxResultMessageParent messages;
  EXPECT_OK(ReplayNext(line + L" |; 30"));
  EXPECT_FALSE(messages.HasPendingMessages());
  // Feature 13.1 is still valid, but a second reference that leads nowhere must stop the request
  // instead of being dropped.
  EXPECT_EQ(ReplayNext(line + L" 99.1 |; 30").Code(), 0xE04BF03A) << "no feature at all";
  messages.AbortMessages();
  ASSERT_OK(ReplayNext(L"Suppress Feature | Feature Set = UloRefVect 13.1 |; 30"));
  EXPECT_FALSE(ReplayNext(line + L" |; 30").IsOk()) << "nothing is left";
  EXPECT_EQ(messages.Pending().front().Code(), 0xA04BF206);
  messages.AbortMessages();
}

TEST_F(CatalogSources, DoNotOverwriteOpenParts) {
  Part source;
  ASSERT_OK(Replay(source, kBlock));
  source.Save();
  // Saving gives the part a path, and the file is then pointed at that path. Authoring would
  // replace a part that is open, so it has to fail and leave the block alone.
  file = source->GetPathName();
  EXPECT_FALSE(Author(source, {Last(source)}).IsOk());
  ExpectVolumes(source, {32});
}

namespace {
// The side of a block leans about a loop around its top.
HWxResult Lean(KVxPartDoc* document) {
  const UloRef<QNxPart> part = document->GetPart();
  const UloRef<QNxBody> body = part->GetBodies().front();
  const SmartPtr<RQxFaceLoopProfileRequest> loop =
      new RQxFaceLoopProfileRequest(zox::get_all_loops(FaceAt(body, {2, 2, 2})).front());
  // The loop has to be made first, because the draft takes its profile from it.
  HWX_TRY(document->ProcessChangeRequest(loop));
  FaceDraftData data(document, part);
  // The side at x = 4 leans by 3 degrees about the loop at its top. Over a height of 2 and a width
  // of 4, the wedge is 2 × 2 × tan 3° / 2 × 4, about 0.42.
  data.AddFace(FaceAt(body, {4, 2, 1}));
  data.SetDraftType(FaceDraftData::E_PartingLine);
  data.SetSplitTool(FaceDraftData::E_FaceEdges);
  data.SetProfile3(loop->GetProfile3d());
  const SmartPtr<YLxGetVectorReq> vector = new YLxGetVectorReq(part);
  vector->SetAxis(UloRef<QNxLine3>(YLxWorkFeature::FindInOrigin(part, L"Z Axis")));
  data.SetVectorReq(vector);
  data.SetDraftAngle1(L"3 deg");
  return document->ProcessChangeRequest(new RQxCreateTaperEdgeRequest(&data));
}
}  // namespace

TEST_F(CatalogSources, ALoopAroundAFaceIsAnInput) {
  Part source, alone, together;
  ASSERT_OK(Replay(source, kBlock));
  ASSERT_OK(Lean(source));
  // The sign is left open here, as the side may lean in or out; the sums below hold for both.
  const double wedge = Volumes(source).front() - 32;
  EXPECT_GT(std::abs(wedge), 0.1);
  const auto features = source->GetPart()->GetAllFeatures();
  ASSERT_OK(Author(source, {features[0], features[1]}));
  ASSERT_OK(Place(together));
  ExpectVolumes(together, {32 + wedge});
  ASSERT_OK(Edit(together, L"height", L"4 cm"));
  // The wedge grows with the square of the height and with the width. Twice the height makes it 4
  // times as large, while the block doubles to 64.
  ExpectVolumes(together, {64 + 4 * wedge});

  file = folder.File("lean.vqe");
  // Without its block, the draft has to take the face and the loop around it from the part it is
  // placed in.
  ASSERT_OK(Author(source, {features[1]}));
  ASSERT_OK(alone->ProcessChangeRequest(RQxBaseCreateRequest::Block(alone->GetPart(), 8, 8, 4)));
  ExpectReplays(alone, [&](KVxPartDoc* document) { return Place(document); });
  // The target is twice as high and twice as wide, so the wedge is 4 × 2 = 8 times as large, on a
  // block of 8 × 8 × 4 = 256.
  ExpectVolumes(alone, {256 + 8 * wedge});
  ExpectStored(alone);
}

TEST_F(CatalogSources, PlacedFeaturesBecomeSourcesAgain) {
  Part source, second, third;
  ASSERT_OK(Replay(source, kBlock + PegOn(L"@2,2,2")));
  ASSERT_OK(Author(source, {source->GetPart()->GetAllFeatures().front(), Last(source)}));
  ASSERT_OK(Place(second));
  UloRef<QNxNode> placed;
  for (const UloRef<QNxFeature>& feature : second->GetPart()->GetAllFeatures()) {
    // The placed feature stands for the block and the peg, so authoring it alone has to bring both
    // into the third part.
    if (feature->FindAttribute<QNxPlacedNodesAttribute>()) placed = feature;
  }
  ASSERT_TRUE(placed);
  // A new path keeps the first file as it is, since the second part was made from it.
  file = folder.File("again.vqe");
  ASSERT_OK(Author(second, {placed}));
  ASSERT_OK(Place(third));
  ExpectVolumes(third, {33});
  ASSERT_TRUE(third->Undo() && third->Redo());
  ExpectVolumes(third, {33});
  ExpectStored(third);
}

TEST_F(CatalogSources, InputsBelongToThePart) {
  Part source, part, other;
  ASSERT_OK(Replay(source, kBlock + PegOn(L"@2,2,2")));
  ASSERT_OK(Author(source, {Last(source)}));
  for (KVxPartDoc* document : {part.Get(), other.Get()}) {
    // Both blocks have 6 × 6 × 2 = 72. The peg alone was authored, so placing it adds 1.
    ASSERT_OK(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 6, 6, 2)));
  }
  const UloRef<QNxBody> foreign = other->GetPart()->GetBodies().front();
  // Inputs are found by label: the name of the body for the solid, Face1 for the face and the name
  // of the parameter for the length.
  const std::wstring solid = source->GetPart()->GetBodies().front()->GetBrowserLabel();
  _GeomId nowhere;
  nowhere.SetName(4711);
  // The block reaches only to 3, 3 and 1, so neither the point nor the name leads to a face.
  nowhere.point = {50, 50, 50};
  // In turn: a body of another part, a plane in place of a solid, a face that does not exist, and
  // lengths that are zero, hugely negative, undefined or an angle.
  const TemplateInputs cases[] = {
      {{solid, {{}, foreign}}},        {{solid, {{}, part.Origin<QNxPlane>(L"XY Plane")}}},
      {{L"Face1", {{}, {}, nowhere}}}, {{L"peg", {L"0 cm", {}}}},
      {{L"peg", {L"-1e300 cm", {}}}},  {{L"peg", {L"0 / 0", {}}}},
      {{L"peg", {L"1 deg", {}}}},
  };
  for (size_t i = 0; i < std::size(cases); ++i) {
    SCOPED_TRACE(i);
    const HWxResult placed = part->ProcessChangeRequest(
        new KVxCompositeCatalogPlaceRequest({.templateGuid = {}, .file = file, .inputs = cases[i]}));
    EXPECT_FALSE(placed.IsOk());
    // Each refusal must leave the 72 untouched, so the cases do not depend on one another.
    ExpectVolumes(part, {72});
  }
  // The same file goes in without inputs, which shows that the failures above came from the
  // inputs.
  ASSERT_OK(Place(part));
  ExpectVolumes(part, {73});

  QNxFeatureExtractionContext context;
  EXPECT_TRUE(context.AddFeature(Last(source)));
  // The context already holds a feature of the source, and it takes features from one part only.
  EXPECT_FALSE(context.AddFeature(Last(other))) << "of another part";
}

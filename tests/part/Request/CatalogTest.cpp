/*
 * Extracts a plate and a boss from a source part into a feature document on disk, then places,
 * edits, undoes and replays it in other parts. MakeDocument deletes the template from the session
 * and leaves the file and the guid, so a test has to open the file or name it in a request before
 * the template can be used. Place works on the loaded template by its guid, while the catalog
 * requests start from the file. Results are read from volumes: 16 per cm of height for the plate,
 * and pi for the boss.
 */
#include "Main/Document/KVxFeatureDoc.h"
#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/ChangeIconReq.h"
#include "Request/Catalog/ClearDeselErrReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/Catalog/NewFeatureDocReq.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxOleClientItem.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "tq/KVxInstanceNodes.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/TemplatePlacement.h"

namespace {
constexpr double kPi = 3.14159265358979;

// A plate of 4 x 4 cm, "height" thick, and a boss on it that is 1 cm higher.
struct Catalog : testing::Test {
  // The number that ends a step names it, and what the step makes is referred to under the next
  // number: the profile of step 11 is 12.1, the plate of step 12 is 13.2. Renumbering a step means
  // changing the references to it as well. The plate defines height and the boss uses height + 1
  // cm, so one input drives both: of the 3 cm of the boss 2 lie inside the plate, which leaves pi
  // * 1 * 1 above it.
  Catalog() {
    EXPECT_OK(Replay(
        source,
        {LR"(RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)", LR"(NFxProfileCreateReq |; 11)",
         LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 2 cm" | Operation = Int 1 |; 12)",
         LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
         LR"(RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 1 |; 21)", LR"(NFxProfileCreateReq |; 22)",
         LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "height + 1 cm" | Operation = Int 3 | Bodies = UloRefVect 13.2 |; 23)"}));
    features = source->GetPart()->GetAllFeatures();
  }
  // A document with the features, saved and closed. Nothing else knows the template any more.
  std::wstring MakeDocument() {
    // Extracts what the member holds at the time of the call, so a test can drop features first
    // and get a document of the rest.
    QNxFeatureExtractionContext context;
    for (const UloRef<QNxFeature>& feature : features) EXPECT_TRUE(context.AddFeature(feature));
    UloRef<QNxComplexTemplate> made;
    EXPECT_OK(context.ExtractFeaturesToTemplate(L"Plate", Ulo::TemplateSegment(), made));
    if (!made) return {};
    guid = made->GetGUID();
    SmartPtr<KVxNewFeatureDocRequest> request = new KVxNewFeatureDocRequest(L"Plate", &context, guid);
    EXPECT_OK(source->ProcessNoTxnRequest(request));
    KVxFeatureDoc* document = request->ResultingFeatureDocument();
    EXPECT_TRUE(document && document->FeatureNode() && !document->FeatureNode()->HasPlacementFailed());
    if (features.size() == 2) ExpectVolumes(document, {32 + kPi});
    const std::wstring file = folder.File("plate.vqe");
    EXPECT_OK(document->Save(file, GZxSceneDoc::E_Save));
    Close(document);
    // The template is deleted apart from the document, and the check after it shows that nothing
    // answers to the guid any longer. Otherwise a later placement could succeed without the file
    // being read.
    Ulo::Delete(made);
    EXPECT_FALSE(UloTemplateMgr::Get()->GetTemplate(guid));
    return file;
  }
  static void Close(GZxSceneDoc* document) {
    document->SetQuiet(true);
    EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(document));
  }
  // Needs the guid from MakeDocument and a session that has the template loaded. A parameter
  // without an input keeps the value of the template, here 2 cm.
  HWxResult Place(KVxPartDoc* document, const TemplateInputs& inputs = {}) const {
    UloTransaction transaction(L"place");
    TemplatePlacement placement(document, document->GetPart(), UloTemplateMgr::Get()->GetTemplate(guid));
    placement.SetInputs(inputs);
    UloRef<QNxFeature> placed;
    // A failure has to leave before Commit, so that the part keeps the bodies it had; the input "3
    // cm +" further down counts on this.
    HWX_TRY(placement.Place(placed));
    transaction.Commit();
    return {};
  }

  Part source;
  TestFolder folder;
  // Declared after source, so these references are released before the part they point into.
  std::vector<UloRef<QNxFeature>> features;
  HWxGUID guid;
};
}  // namespace

TEST_F(Catalog, FeaturesAreSavedOpenedAndPlacedAgain) {
  const std::wstring file = MakeDocument();
  auto* document = dynamic_cast<KVxFeatureDoc*>(SVxUtil::GetDocManager()->OpenDocument(file));
  ASSERT_TRUE(document);
  UloRef<QNxPrimaryGUIDAttribute> attribute;
  EXPECT_EQ(document->GetCatalogTemplateGuid(attribute), guid);

  Part part;
  ASSERT_OK(Place(part));
  ExpectVolumes(part, {32 + kPi});
  ASSERT_OK(Place(part, {{L"height", {L"3 cm", {}}}}));
  ExpectVolumes(part, {32 + kPi, 48 + kPi});
  Close(document);
  // The text is evaluated in the receiving part, where height is the 2 cm of the first placement,
  // so this plate is 1 cm thick.
  ASSERT_OK(Place(part, {{L"height", {L"height / 2", {}}}})) << "from the part's own template";
  ExpectVolumes(part, {32 + kPi, 48 + kPi, 16 + kPi});
  EXPECT_EQ(Place(part, {{L"height", {L"3 cm +", {}}}}).Code(), 0xE04BF21A);
  ExpectVolumes(part, {32 + kPi, 48 + kPi, 16 + kPi});

  // This is the variable of the first placement. At 0.01 m, or 1 cm, the first plate shrinks to 16
  // and the third follows through height / 2 to 8, while the second was given a fixed 3 cm and
  // stays at 48.
  const UloRef<QNxReal> height(part->GetPart()->GetFragment()->FindVariable(L"height"));
  ASSERT_TRUE(height);
  height->SetExpression({QNxUnitMeter(0.01), 1});
  EXPECT_OK(part->GetPart()->UpdateComponent(false, nullptr));
  ExpectVolumes(part, {16 + kPi, 48 + kPi, 8 + kPi});
  ExpectStored(part);
}

TEST_F(Catalog, APlacedFeatureGetsOtherValues) {
  const std::wstring file = MakeDocument();
  Part part;
  const SmartPtr<KVxCompositeCatalogPlaceRequest> places = new KVxCompositeCatalogPlaceRequest({.file = file});
  ASSERT_OK(part->ProcessChangeRequest(places));
  ExpectVolumes(part, {32 + kPi});
  // Works on the document it is handed, so it finds the placed feature by its template guid
  // instead of keeping a reference. It expects 2 cm at the start, so it can run again on one part
  // only after the earlier run was undone. The last run leaves 3 cm, or 48 + pi.
  const auto edit = [this](KVxPartDoc* document) {
    const std::vector<UloRef<QNxFeature>> all = document->GetPart()->GetAllFeatures();
    YLxCatalogPlacementData data;
    const auto placed = std::ranges::find(all, guid, [](const auto& one) { return one->GetTemplateGUID(); });
    EXPECT_TRUE(placed != all.end() && KVxPlaceCatalogSrvUtil::InitUKestrelEdit(*placed, data, false));
    EXPECT_EQ(data.inputs[L"height"].text, L"2 cm");
    data.inputs[L"height"].text = L"3 cm";
    return document->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest(data));
  };
  ExpectUndone(part, edit);
  ExpectReplays(part, edit);
  ExpectVolumes(part, {48 + kPi});
}

TEST_F(Catalog, ItsHelpComesAlongOnce) {
  const std::wstring file = MakeDocument();
  auto* document = dynamic_cast<KVxFeatureDoc*>(SVxUtil::GetDocManager()->OpenDocument(file));
  ASSERT_TRUE(document);
  GZxOleClientItem* help = document->AddHelpItem();
  help->SetDisplayName(L"How to use it", true);
  ASSERT_EQ(document->SetPlacementHelpClientItem(help), 1);
  Part part;
  // The part has no help yet. The first placement brings it in as item 1 and the second finds that
  // one again, so item 2 stays empty.
  EXPECT_FALSE(KVxPlaceCatalogSrvUtil::FindHelpCntrItem(part, document));
  for (int i = 0; i < 2; ++i) {
    ASSERT_OK(part->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest({.file = file})));
    EXPECT_EQ(part->GetCntrItem(1), KVxPlaceCatalogSrvUtil::FindHelpCntrItem(part, document));
    EXPECT_TRUE(part->GetCntrItem(1));
    EXPECT_FALSE(part->GetCntrItem(2));
  }
  EXPECT_NE(ShownTree(part).find("How to use it"), std::string::npos);

  // Undo takes the help out of the shown tree but not out of reach: the next placement uses the
  // same item, so three rounds need no second one.
  Part again;
  for (int i = 0; i < 3; ++i) {
    ASSERT_OK(again->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest({.file = file})));
    EXPECT_NE(ShownTree(again).find("How to use it"), std::string::npos);
    EXPECT_FALSE(again->GetCntrItem(2)) << "the one of an undone placement is used again";
    EXPECT_TRUE(again->Undo());
    EXPECT_EQ(ShownTree(again).find("How to use it"), std::string::npos);
  }

  // The help was added after MakeDocument had saved, so it has to be saved again before the file
  // can supply it with the document closed.
  ASSERT_OK(document->Save(file, GZxSceneDoc::E_Save));
  Close(document);
  Part later;  // the first part still knows the template
  const auto place = [&](KVxPartDoc* placing) {
    YLxCatalogPlacementData data;
    EXPECT_TRUE(KVxPlaceCatalogSrvUtil::InitUKestrelCreate(file, data, false));
    return placing->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest(data));
  };
  ExpectUndone(later, place);
  ExpectReplays(later, place);
  EXPECT_NE(ShownTree(later).find("How to use it"), std::string::npos);
  ExpectStored(later);
}

TEST_F(Catalog, ABossStandsOnTheBodyOfItsNewPart) {
  features.erase(features.begin());
  GZxSceneDoc* document = SVxUtil::GetDocManager()->OpenDocument(MakeDocument());
  Part part;
  EXPECT_EQ(Place(part).Code(), 0xE04BF219) << "there is no body";
  // The block is 1 thick with its centre at z = -0.5, so its top lies on the XY plane. The boss
  // then stands on it with its full height of 2 + 1 = 3 cm, which gives 8 * 8 * 1 + 3 * pi.
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 8, 8, 1, {0, 0, -0.5})));
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  ASSERT_OK(Place(part));
  ExpectVolumes(part, {64 + 3 * kPi});
  EXPECT_TRUE(part->Undo());
  ExpectVolumes(part, {64});
  // Counted between the undo and the second placement, so the comparison at the end shows that
  // deleting the feature leaves none of its nodes behind.
  const size_t before = fragment->GetNodes().size();
  ASSERT_OK(Place(part));

  UloRef<QNxFeature> placed;
  for (const UloRef<QNxFeature>& feature : part->GetPart()->GetAllFeatures()) {
    if (feature->GetTemplateGUID() == guid) placed = feature;
  }
  ASSERT_TRUE(placed);
  EXPECT_OK(QNxFeatureUtil::SuppressFeatures(QNxNodeSet{placed}));
  ExpectVolumes(part, {64});
  EXPECT_OK(QNxFeatureUtil::UnsuppressFeatures(QNxNodeSet{placed}));
  ExpectVolumes(part, {64 + 3 * kPi});
  QNxFeatureUtil::DeleteNodes(QNxNodeSet{placed}, true);
  EXPECT_OK(part->GetPart()->UpdateComponent(false, nullptr));
  ExpectVolumes(part, {64});
  EXPECT_EQ(fragment->GetNodes().size(), before);
  Close(document);
}

TEST_F(Catalog, ItsFeatureGetsAnIcon) {
  const HBITMAP bitmap = new AfxBitmap({2, 2, 8, 1, 32}, std::vector<uint8_t>(16, 7));
  EXPECT_EQ(source->ProcessChangeRequest(new KVxChangeIconRequest(bitmap)).Code(), 0xE04B5E12);
  auto* document = dynamic_cast<KVxFeatureDoc*>(SVxUtil::GetDocManager()->OpenDocument(MakeDocument()));
  ASSERT_TRUE(document);
  EXPECT_EQ(document->ProcessChangeRequest(new KVxChangeIconRequest).Code(), 0xE04B5E12) << "as it is replayed";
  HWxGUID before = guid;
  // Each icon moves the template to a new guid, so the document is asked again in each round. Two
  // rounds therefore need two undos before the first guid is found again.
  for (int time = 0; time < 2; ++time) {
    EXPECT_OK(document->ProcessChangeRequest(new KVxChangeIconRequest(bitmap)));
    UloRef<QNxPrimaryGUIDAttribute> attribute;
    const HWxGUID now = document->GetCatalogTemplateGuid(attribute);
    EXPECT_NE(now, before);
    const auto icon = UloTemplateMgr::Get()->GetTemplate(now)->FindAttribute<QNxTemplateIconAttribute>();
    ASSERT_TRUE(icon);
    EXPECT_EQ(icon->GetBuffer().size(), 48u);
    before = now;
  }
  ExpectVolumes(document, {32 + kPi});
  EXPECT_TRUE(document->Undo() && document->Undo());
  EXPECT_TRUE(UloTemplateMgr::Get()->GetTemplate(guid));
  Close(document);
}

TEST_F(Catalog, ATableErrorIsCleared) {
  // Two things have to be put right: the error mark on the attribute and the comatose state of the
  // node. A request that names no node is refused.
  const UloRef<QNxNode> node = features.front();
  const auto use = Ulo::New<QNxDeselWhereUsedAttribute>(source->GetRVSegment(), node);
  use->SetError(true);
  node->SetComatose();
  EXPECT_EQ(source->ProcessChangeRequest(new KVxClearDeselErrorRequest).Code(), 0xE04B634F);
  EXPECT_OK(source->ProcessChangeRequest(new KVxClearDeselErrorRequest(node)));
  EXPECT_FALSE(use->HasError());
  EXPECT_TRUE(node->IsHealthy());
}

TEST_F(Catalog, ADocumentNeverReplacesAPart) {
  const std::wstring file = folder.File("work.vqe");
  {
    Part work;
    ASSERT_OK(work->Save(file, GZxSceneDoc::E_Save));
  }
  QNxFeatureExtractionContext context;
  for (const UloRef<QNxFeature>& feature : features) EXPECT_TRUE(context.AddFeature(feature));
  // The nodes are only identified here, not extracted to a template, and the request is refused
  // because the path already holds a saved part.
  ASSERT_OK(context.IdentifyNodesToExtract());
  EXPECT_EQ(source->ProcessNoTxnRequest(
                new KVxConsolidatedFeatureDocRequest(source->GetPart(), &context, file, L"Plate", false)).Code(),
            0xE04BF017);
}

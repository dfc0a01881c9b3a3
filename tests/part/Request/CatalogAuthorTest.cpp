/*
 * Takes a boss with a hole out of a source part, writes it to a catalog file and places it in
 * other parts. The fixture builds the source and collects its features in a context; a test may
 * change what the context says about the inputs, then authors the file, and after that places it
 * or opens it as a document. Source, context and file are shared by the steps of a test, so
 * changes to the inputs count only if they come before authoring. Results are checked mainly by
 * volume, and wrong inputs by their error codes.
 */
#include <numbers>

#include "Main/Document/KVxFeatureDoc.h"
#include "Request/Catalog/CatalogEditReq.h"
#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/Catalog/TemplateInputLine.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitManager.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RecordedLine.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// Of a boss with a hole in it
double B(double width, double height) { return 7 * std::numbers::pi * width * width * height / 32; }

// A boss with a hole in it stands on top of a block of 4 × 4 × 2.
struct CatalogAuthor : testing::Test {
  // The second sketch sits on the block's top at z = 2 and the third on the boss's top at 2 + 3 =
  // 5, so the order of the lines matters: each face must exist before a sketch is attached to it.
  // The dimensions name the parameters width, height and bore, and bore and the depth of the hole
  // hang on the first two.
  CatalogAuthor() {
    EXPECT_OK(Replay(
        source,
        {LR"(RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)", L"NFxProfileCreateReq |; 11",
         LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "2 cm" | Operation = Int 1 |; 12)",
         LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
         L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @2,2,2 |; 21",
         L"RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 1 |; 22",
         LR"(RQxDiameterDimensionReq | Arc = UloRef 23.1 | Diameter = String "width = 2 cm" |; 23)",
         L"NFxProfileCreateReq |; 24",
         LR"(Create Extrusion | Profile = UloRef 25.1 | Distance = String "height = 3 cm" | Operation = Int 3 | )"
         LR"(Bodies = UloRefVect 13.2 |; 25)",
         LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
         L"RQxReattachPartSketchRequest | Sketch = UloRef 31.1 | Face = ENTITY @2,2,5 |; 31",
         L"RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 0.5 |; 32",
         LR"(RQxDiameterDimensionReq | Arc = UloRef 33.1 | Diameter = String "bore = width / 2" |; 33)",
         L"NFxProfileCreateReq |; 34",
         LR"(Create Extrusion | Profile = UloRef 35.1 | Distance = String "height / 2" | Reverse = Bool true | )"
         LR"(Operation = Int 2 | Bodies = UloRefVect 13.2 |; 35)"}));
    // The block has 4 · 4 · 2 = 32. B is a cylinder of π · width² · height / 4 less a hole of half
    // the width and half the height, π · width² · height / 32, which leaves 7/32. For 2 and 3 that
    // is 8.247.
    ExpectVolumes(source, {32 + B(2, 3)});
    const std::vector<UloRef<QNxFeature>> features = source->GetPart()->GetAllFeatures();
    // Starts at 1 to leave out the block, which is the first feature. The face the boss stood on
    // is thereby not part of what is extracted and becomes the input "Face1".
    for (size_t i = 1; i < features.size(); ++i) EXPECT_TRUE(context.AddFeature(features[i]));
    EXPECT_OK(context.IdentifyNodesToExtract());
  }
  // Runs without a transaction, as the source part itself isn't changed. The flag asks for a table
  // in the new document as well.
  HWxResult Author(bool table = false) {
    return source->ProcessNoTxnRequest(
        new KVxConsolidatedFeatureDocRequest(source->GetPart(), &context, file, L"Boss", table));
  }
  // Gives a reference into the context, so what a test sets on the item goes into the file with
  // the next call of Author.
  QNxTemplateInputItem& Input(const std::wstring& label) {
    const auto item = std::ranges::find(context.GetTemplateInputs(), label, &QNxTemplateInputItem::GetLabel);
    EXPECT_NE(item, context.GetTemplateInputs().end()) << HWxText::ToUtf8(label);
    return *item;
  }
  // Places the file with two texts and, if asked, a face. An empty text leaves the value the
  // author gave, so two empty ones make a boss of 2 by 3.
  HWxResult Place(KVxPartDoc* document, const WrgPoint3d& on, const std::wstring& width, const std::wstring& height) {
    TemplateInputs inputs{{L"width", {width, {}}}, {L"height", {height, {}}}};
    // A default point stands for "no face": Face1 is then not mentioned at all, and the bodies
    // aren't looked at, which lets the call work on a part that has none.
    if (ZOxFACE face; !(on == WrgPoint3d())) {
      face = FaceAt(document->GetPart()->GetBodies().front(), on);
      inputs[L"Face1"].entity = zox::NameOf(face);
    }
    // Held in a smart pointer, because the request is asked for the feature it made after the
    // document has processed it.
    SmartPtr<KVxCompositeCatalogPlaceRequest> request =
        new KVxCompositeCatalogPlaceRequest({.file = file, .inputs = inputs, .pasted = pasted});
    const HWxResult placing = document->ProcessChangeRequest(request);
    placed = request->GetFeature();
    return placing;
  }

  Part source;
  TestFolder folder;
  // Members are initialised in the order they are declared, so the folder has to stay above the
  // path made from it.
  std::wstring file = folder.File("boss.vqe");
  QNxFeatureExtractionContext context;
  UloRef<QNxFeature> placed;
  bool pasted = false;
};
}  // namespace

// Places two bosses on a block of 6 · 8 · 10 = 480, once with and once without the pasted flag.
// The first goes on the side at x = 3 with its own sizes, the second on the top at z = 5 with
// those of the author.
TEST_F(CatalogAuthor, ABossStandsOnTheFaceThatIsSelected) {
  Part other;
  ASSERT_OK(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 1, 1, 1)));
  ASSERT_OK(Author());
  ExpectVolumes(other, {1});  // it was not saved, so it stays open
  for (const bool single : {false, true}) {
    pasted = single;
    Part part;
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 6, 8, 10)));
    ExpectReplays(part, [&](KVxPartDoc* document) { return Place(document, {3, 0, 0}, L"3 cm", L"4 cm"); });
    ExpectVolumes(part, {480 + B(3, 4)});
    const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
    // Counted while there is one boss, to compare with once the second has been deleted again.
    const size_t nodes = fragment->GetNodes().size();
    ASSERT_OK(Place(part, {0, 0, 5}, L"", L""));
    ExpectVolumes(part, {480 + B(3, 4) + B(2, 3)});
    ExpectStored(part);
    if (single) continue;
    const auto features = part->GetPart()->GetAllFeatures();
    // The two placed features share a template. features[0] is the block and features[1] the first
    // boss, so the other one with that template is the second.
    const auto last = std::ranges::find_if(features, [&](const auto& feature) {
      return feature->GetTemplateGUID() == features[1]->GetTemplateGUID() && feature != features[1];
    });
    ASSERT_NE(last, features.end());
    EXPECT_OK(QNxFeatureUtil::SuppressFeatures(QNxNodeSet{*last}));
    ExpectVolumes(part, {480 + B(3, 4)});
    // Suppressing has already taken the second boss out of the volume, so deleting it changes
    // nothing there. That it is really gone shows in the number of nodes, which must be back to
    // that of one boss.
    QNxFeatureUtil::DeleteNodes(QNxNodeSet{*last}, true);
    EXPECT_OK(part->GetPart()->UpdateComponent(false, nullptr));
    ExpectVolumes(part, {480 + B(3, 4)});
    EXPECT_EQ(part->GetPart()->GetFragment()->GetNodes().size(), nodes);
  }
}

TEST_F(CatalogAuthor, WhatIsSaidAboutTheInputsHoldsWhenPlacing) {
  QNxInputNodeAttrInfo range(L"Diameter", L"25 mm", L"How wide?"), list(L"Height", L"", L"");
  range.SetLimit(QNxInputNodeAttrInfo::eRange);
  // The lower bound is open and the upper one closed: 1 cm is refused below, 3 cm is taken and
  // 3.01 cm is not.
  range.SetMinMax(L"1 cm", QNxTemplateArgRealRangeAttr::eLess, L"3 cm", QNxTemplateArgRealRangeAttr::eLessOrEqual);
  list.SetLimit(QNxInputNodeAttrInfo::eList);
  list.SetDiscreteList({L"3 cm", L"40 mm"});
  Input(L"width").info = range;
  Input(L"height").info = list;
  Input(L"height").isAsked = true;
  Input(L"height").order = 2;
  // Makes a missing face an error. In the tests that leave this off, the feature can be placed
  // without one.
  Input(L"Face1").isRequired = true;

  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  transcript.StartRecording();
  ASSERT_OK(Author(true));
  transcript.StopRecording();
  const std::vector<std::wstring> lines = transcript.RecordedLines();
  ASSERT_EQ(lines.size(), 1u);
  for (const wchar_t* key :
       {L"width:QNxReal:width:_0", L"height:QNxReal:height:_8", L"Face1:XTxName:_2", L"DefaultRow"}) {
    EXPECT_NE(lines.front().find(key), std::wstring::npos) << HWxText::ToUtf8(lines.front());
  }
  // The bore was left as it is in the context, and an input like that leaves no key on the line.
  EXPECT_EQ(lines.front().find(L"bore:"), std::wstring::npos) << "nothing is said about it";
  EXPECT_EQ(transcript.ReplayLines(lines, source).Code(), 0xE04BF03F) << "the file was there before";
  // Replay refuses to write over a file it finds, so the one from the recording has to go first.
  // The line is then given twice, and the second run meets the file the first has just written.
  ASSERT_TRUE(std::filesystem::remove(file));
  ASSERT_OK(transcript.ReplayLines({lines.front(), lines.front()}, source)) << "its own it may replace";

  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 6, 8, 10)));
  const struct {
    WrgPoint3d on;
    const wchar_t *width, *height;
    uint32_t error;
  } cases[] = {{{}, L"2 cm", L"3 cm", 0xE04BF21C},           {{3, 0, 0}, L"1 cm", L"3 cm", 0xE04BF21D},
               {{3, 0, 0}, L"3.01 cm", L"3 cm", 0xE04BF21D}, {{3, 0, 0}, L"3 cm", L"35 mm", 0xE04BF21D},
               {{3, 0, 0}, L"3 cm +", L"3 cm", 0xE04BF21A},  {{3, 0, 0}, L"3 cm", L"4 cm", 0}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.error);
    EXPECT_EQ(Place(part, test.on, test.width, test.height).Code(), test.error);
    ExpectVolumes(part, {test.error ? 480 : 480 + B(3, 4)});
  }

  // Here Face1 is named but has no entity, which must count the same as leaving it out.
  const TemplateInputs nothing{{L"Face1", {}}};
  const SmartPtr<GZxChangeRequest> unselected =
      new KVxCompositeCatalogPlaceRequest({.templateGuid = {}, .file = file, .inputs = nothing});
  EXPECT_EQ(part->ProcessChangeRequest(unselected).Code(), 0xE04BF21C);

  auto* document = dynamic_cast<KVxFeatureDoc*>(SVxUtil::GetDocManager()->OpenDocument(file));
  ASSERT_TRUE(document);
  UloRef<QNxDeselTable> table;
  // The table hangs on a node of its own, and casting a node of another kind gives an empty
  // reference.
  for (const UloRef<QNxNode>& node : document->GetPart()->GetFragment()->GetNodes()) {
    if (const UloRef<QNxDeselTableNode> one(node); one) table = one->Table();
  }
  ASSERT_TRUE(table);
  // The table keeps the text as the author wrote it, "40 mm" and not a converted value.
  EXPECT_EQ(table->GetField(2, 1), L"40 mm");
  document->SetQuiet(true);
  SVxUtil::GetDocManager()->CloseDocument(document);
}

// Though the part has parameters of the same names.
TEST_F(CatalogAuthor, ValuesNameParametersOfTheFeature) {
  Input(L"height").info = QNxInputNodeAttrInfo(L"Height", L"2 * width", L"");
  Input(L"height").info->SetLimit(QNxInputNodeAttrInfo::eRange);
  // The lower bound is an expression as well, and the empty text sets no upper bound. With a
  // height of twice the width it holds for both sizes below.
  Input(L"height").info->SetMinMax(L"width", QNxTemplateArgRealRangeAttr::eLess, L"", 0);
  ASSERT_OK(Author());
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 6, 8, 10)));
  double volume = 480;
  // Height is not given and follows the width of its own feature: 1 gives B(1, 2) and 3 gives B(3,
  // 6). If the second took the width of the first, its height would be 2.
  for (const auto& [width, text] : {std::pair(1., L"1 cm"), {3., L"3 cm"}}) {
    // The offsets 1 and 3 lie 2 apart, just the sum of the radii 0.5 and 1.5, so the bosses don't
    // overlap and their volumes add up.
    ASSERT_OK(part->ProcessChangeRequest(
        new KVxCompositeCatalogPlaceRequest({.file = file, .inputs = {{L"width", {text}}}, .offset = {width, 0}})));
    volume += B(width, 2 * width);
    ExpectVolumes(part, {volume});
  }
}

// "bore = width / 2" stays, though the part has another width.
TEST_F(CatalogAuthor, ADialogBeginsWithTheValuesOfTheFeature) {
  // The data is filled from the file anew in each round, and its bore is the expression rather
  // than its value. For a width of 4 the bore must be 2; read against the first boss it would be
  // 1, and the volume would be off.
  ASSERT_OK(Author());
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 20, 20, 20)));
  double volume = 8000;
  for (const wchar_t* width : {L"2 cm", L"4 cm"}) {
    YLxCatalogPlacementData data;
    ASSERT_TRUE(KVxPlaceCatalogSrvUtil::InitUKestrelCreate(file, data, false));
    EXPECT_EQ(data.inputs[L"width"].text, L"2 cm");
    EXPECT_EQ(data.inputs[L"bore"].text, L"width / 2");
    data.inputs[L"width"].text = width;
    // Moves the second boss by 5, more than the radii 1 and 2 together. The first character of the
    // text serves as the number of the width, so the texts must begin with a single digit.
    data.offset = {width[0] == L'2' ? 0. : 5., 0};
    ASSERT_OK(part->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest(data)));
    volume += B(width[0] - L'0', 3);
    ExpectVolumes(part, {volume});
  }
}

// A bare number of the author counts in millimetres, also in a part in inches.
TEST_F(CatalogAuthor, ADialogTellsTheUnits) {
  // Changed in the source before authoring, so that the file carries the bare 20 and the dialog
  // can show it as "20 mm".
  ASSERT_OK(Edit(source, L"width", L"20"));
  QNxInputNodeAttrInfo& height = Input(L"height").info.emplace(L"", L"30", L"");
  height.SetLimit(QNxInputNodeAttrInfo::eRange);
  height.SetMinMax(L"10", QNxTemplateArgRealRangeAttr::eLessOrEqual, L"50", QNxTemplateArgRealRangeAttr::eLessOrEqual);
  ASSERT_OK(Author());
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 20, 20, 20)));
  // From here on the part counts in inches. If 20 and 30 were read that way, the boss would be
  // 50.8 wide instead of 2, and the volume would tell.
  part->GetUnitMgr()->System()->CurrentUnitSystem()->SetUnit(QNxUnitInch());
  YLxCatalogPlacementData data;
  ASSERT_TRUE(KVxPlaceCatalogSrvUtil::InitUKestrelCreate(file, data, false));
  EXPECT_EQ(data.inputs[L"width"].text, L"20 mm");
  ASSERT_OK(part->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest(data)));
  ExpectVolumes(part, {8000 + B(2, 3)});
}

TEST_F(CatalogAuthor, InputsOfOneNameAreNumberedOnTheLine) {
  const UloRef<QNxNode> width(source->GetPart()->GetFragment()->FindVariable(L"width"));
  // Three items with the same label and the same node, of which the second has nothing set. The
  // writer has to tell them apart by their position.
  std::vector<QNxTemplateInputItem> inputs(3, QNxTemplateInputItem(L"L", width));
  inputs[0].isAsked = true;
  inputs[0].order = 1;
  inputs[2].order = 7;
  YLxLine line;
  TemplateInputLine written(line);
  // The second item writes no key but still uses up its number, so the third is numbered 2 and not
  // 1.
  for (QNxTemplateInputItem& input : inputs) written.Write(input);
  ASSERT_OK(line.Result());
  const std::wstring text = line.Text();
  EXPECT_NE(text.find(L"L:QNxReal:width:_0 "), text.npos) << HWxText::ToUtf8(text);
  EXPECT_EQ(text.find(L"L:QNxReal:width:1_0 "), text.npos) << "nothing is said about the second";
  EXPECT_NE(text.find(L"L:QNxReal:width:2_0 "), text.npos);

  YLxLine again(text);
  TemplateInputLine read(again);
  // Reading must go through the items in the order they were written, including the one without a
  // key, as the numbers are counted again. That one comes back with the values of a new item.
  for (const QNxTemplateInputItem& input : inputs) {
    QNxTemplateInputItem same(L"L", width);
    read.Read(same, true);
    EXPECT_EQ(same.isAsked, input.isAsked);
    EXPECT_EQ(same.order, input.order);
    EXPECT_FALSE(same.info);
  }
  EXPECT_OK(again.Result());
}

TEST_F(CatalogAuthor, TellsWhatIsMissing) {
  QNxFeatureExtractionContext incomplete;
  // This context gets just the hole and is never asked to identify its nodes, and authoring is
  // still expected to succeed.
  incomplete.AddFeature(source->GetPart()->GetAllFeatures().back());
  // The folder "none" isn't created, so the file can't be written there.
  const std::wstring nowhere = folder.File("none") + L"/boss.vqe";
  const struct {
    QNxFeatureExtractionContext* context;
    std::wstring file;
    // The last two cases succeed with the same path, so the fourth writes over the file of the
    // third.
    bool succeeds;
  } cases[] = {{nullptr, file, false}, {&context, nowhere, false}, {&incomplete, file, true}, {&context, file, true}};
  for (const auto& test : cases) {
    const HWxResult authored = source->ProcessNoTxnRequest(
        new KVxConsolidatedFeatureDocRequest(source->GetPart(), test.context, test.file, L"Boss", false));
    EXPECT_EQ(authored.IsOk(), test.succeeds) << authored.Text().size();
  }
  Part part;
  // A request without any data fails with a code of its own. The file exists by the time of the
  // next check, so the error there comes from the empty part.
  EXPECT_EQ(part->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest).Code(), 0xE04B29B6);
  EXPECT_EQ(Place(part, {}, L"", L"").Code(), 0xE04BF219) << "there is no body";
}

// As a part does, though the document keeps no list of what is sick.
TEST_F(CatalogAuthor, ItsDocumentTellsWhatCannotBeComputed) {
  ASSERT_OK(Author());
  GZxSceneDoc* catalog = SVxUtil::GetDocManager()->OpenDocument(file);
  // The same edit goes to the source and to the opened catalog document, since a height of 0
  // leaves no boss in either, and both must report it.
  for (auto* document : {source.Get(), dynamic_cast<KVxPartDoc*>(catalog)}) {
    EXPECT_FALSE(Edit(document, L"height", L"0 cm").IsOk()) << (document == catalog);
  }
  catalog->SetQuiet(true);
  EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(catalog));
}

TEST_F(CatalogAuthor, ADimensionThatIsChangedInItsDocumentIsPlaced) {
  ASSERT_OK(Author());
  auto* catalog = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->OpenDocument(file));
  ASSERT_TRUE(catalog);
  ExpectUndone(catalog, [](KVxPartDoc* document) { return Edit(document, L"height", L"4 cm"); });
  // Height is tied to width first, so the edit that follows changes both: a width of 1 gives a
  // height of 2.
  ASSERT_OK(Edit(catalog, L"height", L"2 * width"));
  ASSERT_OK(Edit(catalog, L"width", L"1 cm"));
  // Placing works from the file, so the edits have to be saved before the document is closed. The
  // request names no inputs and gets the saved values, hence B(1, 2).
  ASSERT_OK(catalog->Save(file, GZxSceneDoc::E_Save));
  EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(catalog));
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 6, 8, 10)));
  ASSERT_OK(part->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest({.file = file})));
  ExpectVolumes(part, {480 + B(1, 2)});
}

TEST_F(CatalogAuthor, WhatIsSaidAboutTheInputsIsChanged) {
  ASSERT_OK(Author());
  auto* catalog = dynamic_cast<KVxFeatureDoc*>(SVxUtil::GetDocManager()->OpenDocument(file));
  ASSERT_TRUE(catalog);
  const double before = Volumes(catalog).front();
  QNxFeatureExtractionContext definition;
  UloRef<QNxPrimaryGUIDAttribute> named;
  // The GUID is remembered because an edit gives the document a new template in place of the old
  // one.
  const HWxGUID old = catalog->GetCatalogTemplateGuid(named);
  definition.InitializeFromTemplate(UloTemplateMgr::Get()->GetTemplate(old));
  const auto item = std::ranges::find(definition.GetTemplateInputs(), L"height", &QNxTemplateInputItem::GetLabel);
  ASSERT_NE(item, definition.GetTemplateInputs().end());
  item->info = QNxInputNodeAttrInfo(L"Height", L"4 cm", L"How high?");
  item->isAsked = true;

  // Hands over the definition as it is at the moment of the call, so later changes to it take
  // effect with the next edit.
  const auto edit = [&](KVxPartDoc* document) {
    return document->ProcessChangeRequest(new KVxCatalogEditReq(&definition, L"High boss"));
  };
  ExpectUndone(catalog, edit);
  const std::wstring line = RecordedLines(catalog, edit).back();
  // The new default of 4 cm is also the height in the document itself. The volume grows by 7π · 2²
  // · (4 − 3) / 32 = 2.749.
  EXPECT_NEAR(Volumes(catalog).front(), before + B(2, 4) - B(2, 3), 1e-6);
  const UloRef<QNxTemplate> now = UloTemplateMgr::Get()->GetTemplate(catalog->GetCatalogTemplateGuid(named));
  EXPECT_NE(now->GetGUID(), old);
  EXPECT_EQ(now->GetName(), L"High boss");
  // Takes the edit back and gets it again from the recorded line alone, which must therefore carry
  // the whole change. The height stays 4 for what follows.
  EXPECT_TRUE(catalog->Undo());
  EXPECT_NEAR(Volumes(catalog).front(), before, 1e-6);
  ASSERT_OK(SVxUtil::GetTranscriptMgr()->ReplayLines({line}, catalog));
  EXPECT_NEAR(Volumes(catalog).front(), before + B(2, 4) - B(2, 3), 1e-6);

  // Of a punch the document tells the depth.
  const auto depth = [&] {
    double found = 0;
    for (const UloRef<QNxFeature>& feature : catalog->GetPart()->GetAllFeatures()) {
      // The depth is the last value of the feature that has a placement attribute. With no such
      // feature it stays 0.
      const QNxStates states = feature->GetStates();
      if (feature->FindAttribute<QNxPlacementAttribute>()) found = feature->Value(states.size() - 1);
    }
    return found;
  };
  definition.SetIsPunch(true);
  // The expression is worked out in the document, where the height is now 4, so half of it is 2.
  // An empty text stands for no depth.
  for (const auto& [text, value] : {std::pair(L"height / 2", 2.), {L"1 cm", 1.}, {L"", 0.}}) {
    definition.SetDepthExpression(text);
    ASSERT_OK(edit(catalog));
    EXPECT_NEAR(depth(), value, 1e-9);
  }
  // No parameter has this name, so the edit must fail.
  definition.SetDepthExpression(L"hight");
  EXPECT_FALSE(edit(catalog).IsOk());
  catalog->SetQuiet(true);
  EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(catalog));
}

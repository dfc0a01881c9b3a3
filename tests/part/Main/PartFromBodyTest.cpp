/*
 * Tests making a new part document from a given body, and adding further base features to a part.
 * FromBody goes through KVxPartDoc::CreateNewDocument, and Made closes the resulting document at
 * the end of its scope. MakeBase calls KVxInit::InitializeBaseBody directly on a document that is
 * already open. The tests look at the resulting geometry and features, and also at shared state
 * such as preferences, transcript and the list of open documents, which a creation must leave as
 * it was, even when it fails.
 */
#include <limits>

#include "Main/Document/KVxInit.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/PartFixture.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSVxClientContext.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloDatabase.h"
#include "yl/YLxCommandCtx.h"

namespace {

// Closes with its scope.
struct Made {
  explicit Made(KVxPartDoc* document) : document(document) {}
  // A copy would close the same document a second time.
  Made(const Made&) = delete;
  Made& operator=(const Made&) = delete;
  ~Made() {
    // A creation that fails yields null, and then there is nothing to close.
    if (!document) return;
    // A part made from a body counts as modified, so it is made quiet first to close without a
    // question.
    document->SetQuiet(true);
    SVxUtil::GetDocManager()->CloseDocument(document);
  }
  KVxPartDoc* operator->() const { return document; }
  KVxPartDoc* document;
};

// Scaling keeps the point (1, 0, 0) in place. The result is null on failure; otherwise the caller
// has to close the document, usually through Made.
KVxPartDoc* FromBody(const ZOxBODY& body, double scale = 1, bool checkQuality = false,
                     const std::wstring& templatePath = {}) {
  return KVxPartDoc::CreateNewDocument(body, false, scale, {1, 0, 0}, QNxBase::g_guid, checkQuality, templatePath);
}

// A nodeId of 0 means that no id is prescribed; the flag passed before it is derived from that.
UloRef<QNxFeature> MakeBase(KVxPartDoc* document, bool newResult, bool rmm, unsigned long nodeId = 0) {
  return KVxInit::InitializeBaseBody(document, Block(1, 1, 1), QNxBase::g_guid, newResult, nullptr, false, rmm,
                                     nodeId != 0, nodeId);
}

// Gives the same context for whichever document asks, so a test can read the camera after a
// document has set it.
struct Screen : TQxSVxClientContext {
  TQxGraphicsContext* GetGraphicsContext(GZxSceneDoc*) override { return &context; }
  TQxGraphicsContext context;
};

}  // namespace

TEST(PartFromBody, HoldsTheBodyScaledAboutAPoint) {
  Part other;  // sees to the applet
  // The block has volume 8 and its centre at x = 0. Scaling by s about x = 1 gives the volume 8 *
  // s^3 and the centre 1 - s, so 2 leads to 64 and -1, and 0.5 to 1 and 0.5. The factor 1 + 1e-11
  // changes the volume by about 2.4e-10, which is within the tolerance.
  const struct { double scale, volume, x; } cases[] = {{1, 8, 0}, {1 + 1e-11, 8, 0}, {2, 64, -1}, {0.5, 1, 0.5}};
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.scale);
    Made part(FromBody(Block(2, 2, 2), expected.scale));
    ASSERT_TRUE(part.document);
    const zox::Measures measures = MeasuresOf(part->GetPart()->GetStoredSolidBody());
    EXPECT_NEAR(measures.volume, expected.volume, 1e-9);
    EXPECT_NEAR(measures.centre.x, expected.x, 1e-9);
    EXPECT_TRUE(KVxInit::FirstRMMFeature(part.document));
    EXPECT_EQ(part->GetUloDb()->Title(), part->GetTitle());
    EXPECT_TRUE(part->IsTransacting());
    EXPECT_FALSE(part->IsEmpty());
  }
}

TEST(PartFromBody, NeitherBeginsASketchNorATranscriptLine) {
  Part other;
  GZxSketchPreferences& preferences = SVxUtil::GetPreferences()->GetSketchPreferences();
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // An empty body is accepted too and gives a part without features.
  for (const ZOxBODY& body : {ZOxBODY(), Block(1, 2, 3)}) {
    transcript->StartRecording();
    Made part(FromBody(body));
    transcript->StopRecording();
    ASSERT_TRUE(part.document);
    EXPECT_TRUE(transcript->RecordedLines().empty());
    // The preferences are shared, so a flag left on would also suppress the base sketch of parts
    // made later.
    EXPECT_FALSE(preferences.IsFlagOn(GZxSketchPreferences::E_NoBaseSketch));
    EXPECT_FALSE(part->GetBaseSketch());
    EXPECT_FALSE(part->GetCommandCtx(true)->IsEnabled());
    EXPECT_EQ(part->GetPart()->GetAllFeatures().size(), body ? 1u : 0u);
    EXPECT_FALSE(part->ControlledInitialization());
  }
}

TEST(PartFromBody, IsKeptAsItWasMade) {
  Part other;
  TestFolder folder;
  const std::wstring file = folder.File("made.vqe");
  {
    // The inner scope closes the document before its file is opened again, so what is checked
    // below comes from the file.
    Made part(FromBody(Block(1, 2, 3)));
    ASSERT_TRUE(part.document);
    EXPECT_TRUE(part->IsModified()) << "the user is asked before it is closed";
    EXPECT_TRUE(part->Save(file, GZxSceneDoc::E_SaveAs).IsOk());
  }
  Made opened(dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->OpenDocument(file)));
  ASSERT_TRUE(opened.document);
  EXPECT_FALSE(opened->GetBaseSketch()) << "sketching stays off";
  EXPECT_FALSE(opened->IsModified());
  // The temporary lives until the end of the statement, so the document is still open while it is
  // asked.
  EXPECT_FALSE(Made(FromBody(ZOxBODY()))->IsModified()) << "there is nothing to lose";
}

TEST(PartFromBody, IsNotMadeInAnotherSizeThanAskedFor) {
  Part other;
  const size_t open = SVxUtil::GetDocManager()->Documents().size();
  EXPECT_FALSE(FromBody(Block(1, 2, 3), 0));
  // NaN compares false with every number, so a check such as scale <= 0 would not stop it.
  EXPECT_FALSE(FromBody(Block(1, 2, 3), std::numeric_limits<double>::quiet_NaN()));
  EXPECT_EQ(SVxUtil::GetDocManager()->Documents().size(), open);
}

TEST(PartFromBody, NotesTheQualityOnlyWhenAsked) {
  Part other;
  for (bool check : {false, true}) {
    Made part(FromBody(Block(1, 2, 3), 1, check));
    const auto info = part->GetPart()->GetStoredSolidBody()->FindAttribute<QNxBodyInfoAttr>();
    ASSERT_EQ(!!info, check);
    // Without the check the body has no attribute, and info must not be dereferenced.
    if (!check) continue;
    EXPECT_TRUE(info->IsInfoOn(QNxBodyInfoAttr::kSourceUnknown));
    EXPECT_FALSE(info->IsSickBody());
  }
}

TEST(PartFromBody, TakesTheContentsOfATemplate) {
  Part model;
  // The template needs a feature of its own, so that its contents can be told from the body added
  // later.
  ASSERT_TRUE(MakeBase(model, true, false));
  ASSERT_TRUE(model->GetPart()->UpdateComponent(false, nullptr).IsOk());
  model.Save();
  {
    Made part(FromBody(Block(2, 2, 2), 1, false, model.File()));
    ASSERT_TRUE(part.document);
    EXPECT_TRUE(part->GetPathName().empty());
    EXPECT_NE(part->GetUloDb()->GetGuid(), model->GetUloDb()->GetGuid());
    // One feature comes from the template and one from the given body.
    EXPECT_EQ(part->GetPart()->GetAllFeatures().size(), 2u);
    EXPECT_FALSE(KVxInit::FirstRMMFeature(part.document));
  }
  GZxDocManager* manager = SVxUtil::GetDocManager();
  const size_t open = manager->Documents().size();
  // A failed creation must also undo its preparations: no document stays listed, none is marked as
  // opening and the sketch preference is off.
  EXPECT_FALSE(FromBody(Block(2, 2, 2), 1, false, model.File() + L".missing"));
  EXPECT_EQ(manager->Documents().size(), open);
  EXPECT_FALSE(manager->OpeningDocument());
  EXPECT_FALSE(SVxUtil::GetPreferences()->GetSketchPreferences().IsFlagOn(GZxSketchPreferences::E_NoBaseSketch));
}

TEST(PartFromBody, IsSeenWhole) {
  Part other;
  Screen screen;
  HQxWorldCamera* camera = screen.context.GetCamera();
  auto expectView = [&](double nearest, double farthest, double width, double height) {
    EXPECT_NEAR(camera->Nearest(), nearest, 1e-6);
    EXPECT_NEAR(camera->Farthest(), farthest, 1e-6);
    EXPECT_NEAR(camera->Width(), width, 1e-6);
    EXPECT_NEAR(camera->Height(), height, 1e-6);
  };
  Made part(KVxPartDoc::CreateNewDocument(Block(2, 4, 6), true, 1, {}, QNxBase::g_guid, false, {}));
  EXPECT_TRUE(part->HasView());
  // Each value is one and a half times an edge of the block: width 3 from 2, height 6 from 4, and
  // depth 9 and -9 from 6.
  expectView(9, -9, 3, 6);
  KVxInit::FitCameraToBox(camera, BBox());
  expectView(0, 0, 0, 0);
}

TEST(PartFromBody, GetsBaseFeaturesForFurtherBodies) {
  Part part;
  const UloRef<QNxPart> component = part->GetPart();
  const UloRef<QNxFeature> first = MakeBase(part, false, true);
  // Without a new result the body becomes the part's stored solid body. With one, as below, it
  // stays a body of its own under the prescribed id.
  EXPECT_EQ(first->State<QNxBody>(1), component->GetStoredSolidBody());
  EXPECT_TRUE(KVxInit::FirstRMMFeature(part));

  const UloRef<QNxFeature> second = MakeBase(part, true, false, 4711);
  const UloRef<QNxBody> result = second->State<QNxBody>(1);
  EXPECT_NE(result, component->GetStoredSolidBody());
  EXPECT_EQ(result->GetNodeId(), 4711u);
  EXPECT_EQ(component->GetBody(4711), result);
  EXPECT_TRUE(second->FindAttribute<QNxBaseFeatureNamingAttribute>()->IsFlagOn(0x40));
  // The first feature is still there, but beside a second one it no longer counts.
  EXPECT_FALSE(KVxInit::FirstRMMFeature(part));
  const UloRef<KVxBodyNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(result);
  ASSERT_TRUE(node);
  EXPECT_EQ(node->GetNodeId(), 4711u);

  ASSERT_TRUE(component->UpdateComponent(false, nullptr).IsOk());
  // Both volumes stay 1 after the update, so the two blocks have not been merged into one body of
  // volume 2.
  EXPECT_NEAR(MeasuresOf(component->GetStoredSolidBody()).volume, 1, 1e-9);
  EXPECT_NEAR(MeasuresOf(result).volume, 1, 1e-9);
  EXPECT_TRUE(UloRef<QNxTSplineBody>(
      KVxInit::InitializeBaseBody(part, Block(1, 1, 1), QNxBase::g_guid, true, nullptr, true, true, false, 0)
          ->State<QNxBody>(0)));
}

/*
 * Checks what a part document holds right after its creation, and how the creation reacts to
 * preferences, to a document sub type and to a segment name that is already taken. Part creates an
 * ordinary document; where a sub type matters, NewOfSubType goes through the two steps of creation
 * itself and the test closes the document. The sketch preferences outlive a test, so the tests
 * that change them also set them back. The last tests send a new part through storing, undoing and
 * replaying.
 */
#include <gtest/gtest.h>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Segments/KVxAppData.h"
#include "browser/model/KVxFolderEntry.h"
#include "browser/model/KVxPartDocEntry.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxStringResource.h"
#include "hwx/HWxUtil.h"
#include "others/ow/OWxPropertyManager.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxUnitManager.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxSceneNodeUtil.h"
#include "ulo/UloDatabase.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {

// Gives the first node of the fragment whose meta object is that of QNxBrowserFolder, or an empty
// reference when there is none, so callers have to check the result before they use it.
UloRef<QNxBrowserFolder> OriginFolder(KVxPartDoc* document) {
  for (const UloRef<QNxNode>& node : document->GetPart()->GetFragment()->GetNodes()) {
    if (node->GetMeta() == QNxBrowserFolder::Meta()) return UloRef<QNxBrowserFolder>(node);
  }
  return {};
}

// Has the signature that ExpectUndone and ExpectReplays take, so it can be handed to them by name
// as well as called directly. Its three different sizes keep the directions apart.
HWxResult MakeBlock(KVxPartDoc* document) {
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 1, 2, 3));
}

// The sub type is set between creating and filling, because filling is the step that acts on it.
// The caller has to close the document that it gets, as no Part looks after it.
KVxPartDoc* NewOfSubType(const HWxGUID& subType) {
  GZxSceneDoc* document = SVxUtil::GetDocManager()->Templates().front()->CreateNewDocument();
  document->SetDocSubType(subType);
  // After a failed FillNew the document is gone, so the cast must stay in the branch that runs on
  // success. Null therefore means that the filling failed or that the first template makes another
  // kind of document.
  return GZxDocManager::FillNew(document, {}) ? dynamic_cast<KVxPartDoc*>(document) : nullptr;
}

}  // namespace

TEST(NewPart, HasTheOriginInItsFolder) {
  Part part;
  UloRef<QNxBrowserFolder> folder = OriginFolder(part);
  ASSERT_TRUE(folder);
  EXPECT_EQ(folder->GetBrowserLabel(), HWxUtil::LoadHWxMessage(0x604B601C));
  QNxNodes nodes;
  QNxBrowserUtil::GetBrowserChildren(folder, nodes);
  // The loop below relies on this order: 0 to 2 are planes, 3 to 5 are lines, and 6 is the one
  // that is left and the only one that does not resize itself.
  ASSERT_EQ(nodes.size(), 7u);

  // The labels follow the order of the children and not that of their numbers: 0x604B2CEE is the
  // lowest but belongs to the third child.
  const uint32_t labels[] = {0x604B2CEF, 0x604B2CF0, 0x604B2CEE, 0x604B2CF1, 0x604B2CF2, 0x604B2CF3, 0x604B2CF4};
  const WrgVector3d axes[] = {WrgVector3d::kXAxis, WrgVector3d::kYAxis, WrgVector3d::kZAxis};
  std::wstring requestId;
  for (size_t i = 0; i < nodes.size(); ++i) {
    SCOPED_TRACE(i);
    EXPECT_EQ(nodes[i]->GetBrowserLabel(), HWxUtil::LoadHWxMessage(labels[i]));
    UloRef<QNxGeometry3> feature(nodes[i]);
    ASSERT_TRUE(feature);
    EXPECT_TRUE(feature->IsGeomFlagOn(QNxGeometry::kBase));
    EXPECT_TRUE(feature->IsWorkGeometry());
    EXPECT_EQ(feature->IsAutoResizable(), i < 6);
    UloRef<TQxSceneNode> scene = TQxDataUtil::GetSceneTagMap()->GetScene<TQxSceneNode>(nodes[i]);
    // A scene node has to exist for each of them although the user does not see it yet; a missing
    // one fails here just as a visible one does.
    EXPECT_TRUE(scene && !YLxSceneNodeUtil::IsNodeUserVisible(scene));

    // Later lines of the transcript name them by one request and their place.
    std::wstring line;
    ASSERT_TRUE(SVxUtil::GetTranscriptMgr()->PutUloRef(line, L"node", nodes[i]).IsOk());
    // Takes what follows the last space. In a line without a space rfind gives npos, and adding 1
    // wraps round to 0, so the whole line would be taken.
    const std::wstring reference = line.substr(line.rfind(L' ') + 1);
    const size_t dot = reference.find(L'.');
    ASSERT_NE(dot, reference.npos);
    if (i == 0) requestId = reference.substr(0, dot);
    // The first node supplies the part before the dot and the others must repeat it. Places count
    // from 1, so index 0 ends in ".1" and index 6 in ".7".
    EXPECT_EQ(reference, requestId + L'.' + std::to_wstring(i + 1));

    if (i < 3) {
      EXPECT_TRUE(UloRef<QNxPlane>(nodes[i])->GetPlane().normal().isEqualTo(axes[i]));
    } else if (i < 6) {
      const WrgLineSeg3d line3 = UloRef<QNxLine3>(nodes[i])->GetLine3();
      // The difference of the end points tells direction and length but not position. For i = 4 it
      // is compared with axes[1] * 2, a line of length 2 along Y.
      EXPECT_TRUE((line3.endPoint() - line3.startPoint()).isEqualTo(axes[i - 3] * 2));
    }
  }
}

TEST(NewPart, HasTheRootsOfItsSegments) {
  Part part;
  struct Root {
    const wchar_t* segment;
    uint16_t index;
    HWxGUID key;  // when it has no index
    std::string_view type;
  };
  const Root roots[] = {
      {L"KvGraphicsSegment", 0, {}, "TQxGroupNode"},
      {L"KvGraphicsSegment", 0, KVxPartDoc::RootPartNodeGuid(), "KVxPartNode"},
      {L"KvResultSegment", 0, {}, "XTxBodyManager"},
      {L"KvBRepSegment", 0, {}, "UloKernelEntityContainer"},
      {L"KvBRepSegment", 1, {}, "ZOxBrepComponent"},
      {L"KvRVSegment", 0, {}, "QNxPart"},
      {L"KvBrowserSegment", 0, {}, "LHxDocManager"},
      {L"KvBrowserSegment", 1, {}, "KVxEntryManager"},
      {L"KvBrowserSegment", 0, KVxPartDoc::RootPartEntryGuid(), "KVxPartEntry"},
      {L"KvAppSegment", 0, {}, "KVxAppData"},
      {L"KvAppSegment", 1, {}, "QNxUnitManager"},
      {L"KvAppSegment", 2, {}, "OWxLocalStylesManager"},
      {L"KvAppSegment", 0, KVxPartDoc::GetGlobalBOMGuid(), "XJxBOM"},
      {L"KvAppSegment", 0, KVxPartDoc::GetRepresentationManagerGuid(), "KVxPartRepresentationMgr"},
      {L"KvAppSegment", 0, KVxPartDoc::GetFlatPatternOrientationManagerGuid(), "KVxFlatPatternOrientationMgr"},
      {L"KvAppSegment", 0, KVxPartDoc::GetFlatPatternBendOrderManagerGuid(), "KVxFlatPatternBendOrderMgr"},
      {L"DesignViewSegment", 0, {}, "GZxDesignViewManager"},
  };
  // A missing segment ends the test, because it is used in the next line. A wrong root is only
  // noted, with its expected type, so that one run shows every row that differs.
  for (const Root& expected : roots) {
    UloSegment* segment = part->GetUloDb()->FindSegment(expected.segment);
    ASSERT_TRUE(segment);
    // In the rows with a key the index 0 is just a filler: the segment is asked at which index it
    // keeps that key. KVxPartNode and TQxGroupNode thus share a segment and the number 0 in the
    // table without meaning the same root.
    const uint16_t index = expected.key.IsNull() ? expected.index : segment->RootIndex(expected.key, false);
    UloRef<UloIDed> root = segment->GetRoot(index);
    EXPECT_TRUE(root && root->GetMeta()->Name() == expected.type) << expected.type;
  }
  EXPECT_FALSE(part->GetUloDb()->FindSegment(L"OyDataSegment"));

  UloRef<KVxAppData> data = part->GetAppData();
  EXPECT_TRUE(data->sketchGridSettings.Get() && data->sketch3dSettings.Get() && data->standardManager.Get() &&
              data->lineStyleManager.Get() && data->textStyleManager.Get() && data->modelingSettings.Get() &&
              data->documentSettings.Get() && data->displaySettings.Get());
  // These two are absent from a new part, in contrast to the eight settings above, which have to
  // be there from the start.
  EXPECT_TRUE(!data->stlMeshSettings.Get() && !data->print3dManager.Get());
}

// The base sketch is decided while the part is created, so each half has a Part in a scope of its
// own. The flag is set only after the first half, which needs it to be off.
TEST(NewPart, BeginsWithASketchUnlessThePreferencesSayNo) {
  {
    Part part;
    ASSERT_TRUE(part->GetBaseSketch());
    EXPECT_TRUE(part->GetCommandCtx(true)->IsEnabled());
  }
  GZxSketchPreferences& preferences = SVxUtil::GetPreferences()->GetSketchPreferences();
  preferences.SetFlag(GZxSketchPreferences::E_NoBaseSketch);
  {
    Part part;
    EXPECT_FALSE(part->GetBaseSketch());
    EXPECT_FALSE(part->GetCommandCtx(true)->IsEnabled());
  }
  preferences.ClearFlag(GZxSketchPreferences::E_NoBaseSketch);
}

TEST(NewPart, HasItsFirstSketchOnThePreferredPlane) {
  GZxSketchPreferences& preferences = SVxUtil::GetPreferences()->GetSketchPreferences();
  // The flag 0 sets no preference and must lead to the same plane as asking for Z. It is also the
  // one case in which the origin is not projected.
  const std::pair<uint32_t, WrgVector3d> cases[] = {{0, WrgVector3d::kZAxis},
                                                    {GZxSketchPreferences::E_PlaneNormalX, WrgVector3d::kXAxis},
                                                    {GZxSketchPreferences::E_PlaneNormalY, WrgVector3d::kYAxis},
                                                    {GZxSketchPreferences::E_PlaneNormalZ, WrgVector3d::kZAxis}};
  for (const auto& [flag, normal] : cases) {
    preferences.SetFlag(flag);
    preferences.projectOrigin = flag != 0;
    Part part;
    // The flag is needed only while the part is being created. Clearing it before the first ASSERT
    // keeps it from reaching later tests when that one fails.
    preferences.ClearFlag(flag);
    ASSERT_TRUE(part->GetBaseSketch());
    const WrgMatrix3d place = part->GetBaseSketch()->GetTransform()->GetTransform();
    // Subtracting the image of the origin removes the translation of the sketch, so that what is
    // left is the direction in which its own Z axis points.
    EXPECT_TRUE((place * WrgPoint3d(0, 0, 1) - place * WrgPoint3d()).isEqualTo(normal));
    // With projectOrigin on, the projected origin is the single geometry of the new sketch; with
    // it off the sketch is empty.
    EXPECT_EQ(part->GetBaseSketch()->GetGeometries().size(), preferences.projectOrigin ? 1u : 0u);
  }
  preferences.projectOrigin = false;
}

TEST(NewPart, WritesOneLineOfATranscript) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  transcript->StartRecording();
  Part part;
  // Recording ends while the part is still open, so closing it cannot add to the lines that are
  // counted.
  transcript->StopRecording();
  ASSERT_EQ(transcript->RecordedLines().size(), 1u);
  EXPECT_NE(transcript->RecordedLines()[0].find(L"NewPart"), std::wstring::npos);
}

// A name that is taken makes the filling fail at different segments, and each time the half made
// document must vanish from the manager, from its template and from the list of databases. The
// other part stays open, which shows that the counts return to what they were and not to zero.
TEST(NewPart, ThatCannotBeFilledIsGone) {
  Part other;
  GZxDocManager* manager = SVxUtil::GetDocManager();
  GZxDocTemplate* parts = manager->Templates().front().get();
  const size_t open = manager->Documents().size(), openParts = parts->Documents().size();
  for (const wchar_t* segment : {L"KvGraphicsSegment", L"KvBrowserSegment", L"DesignViewSegment"}) {
    GZxSceneDoc* document = parts->CreateNewDocument();
    ASSERT_TRUE(document->GetUloDb()->CreateSegment(segment, nullptr));  // its place is taken
    // The id has to be copied before FillNew, since afterwards the document may no longer be
    // touched.
    const HWxGUID database = document->GetUloDb()->GetGuid();
    EXPECT_FALSE(manager->FillNew(document, {}));
    EXPECT_EQ(manager->Documents().size(), open);
    EXPECT_EQ(parts->Documents().size(), openParts);
    EXPECT_FALSE(manager->OpeningDocument());
    EXPECT_FALSE(UloDatabase::Find(database));
  }
}

// For this sub type the root of the browser is an entry for the document, and the part entry comes
// one level below it. The origin folder is looked for under the part entry, not under the root.
TEST(NewPart, OfSheetMetalStandsBelowItsDocument) {
  Part other;
  KVxPartDoc* document = NewOfSubType(KVxFlatPatternSubTypeCLSID);
  ASSERT_TRUE(document);
  const UloRef<KVxPartDocEntry> top(document->GetBrowserRoot());
  ASSERT_TRUE(top);
  const KVx::Entries below = KVx::Children(document, top);
  const auto part = KVx::FirstOf<KVxPartEntry>(below);
  ASSERT_TRUE(part);
  EXPECT_EQ(part->Part(), document->GetPart());
  EXPECT_TRUE(KVx::FirstOf<KVxFolderEntry>(KVx::Children(document, part))) << "the origin is the part's";
  EXPECT_TRUE(part->FindViewRepFolderEntry());
  document->SetQuiet(true);
  SVxUtil::GetDocManager()->CloseDocument(document);
}

TEST(NewPart, OfTheContentLibraryIsLocked) {
  Part plain;
  EXPECT_EQ(plain->GetLockInfo(), 0xFFFFFFFF);
  KVxPartDoc* document = NewOfSubType(HWxGUID(L"{9C88D3AF-C3EB-11D3-B79E-0060B0F159EF}"));
  ASSERT_TRUE(document);
  // The value differs from that of a plain part in three bits, together 0x241.
  EXPECT_EQ(document->GetLockInfo(), 0xFFFFFDBE);
  EXPECT_TRUE(document->GetOWxPropertyManager({})->PropertySet(HWxGUID(L"{B9600981-DEE8-4547-8D7C-E525B3A1727A}")));
  // The lock belongs to the creation. Once it has been taken off, a final initialization as after
  // opening must leave the document unlocked and not put 0xFFFFFDBE back.
  document->SetLockInfo(0xFFFFFFFF);
  document->OnFinalInitialize(false);  // as when it is opened again
  EXPECT_EQ(document->GetLockInfo(), 0xFFFFFFFF);
  document->SetQuiet(true);
  SVxUtil::GetDocManager()->CloseDocument(document);
}

TEST(NewPart, HasAGroundPlaneInItsOwnUnits) {
  const struct {
    QNxUnit length;
    // A minor distance of -1 is replaced by one that suits the length unit: 2 for millimetres and
    // 2.54 for inches, which is the number of centimetres in an inch. A distance of 0 is a value
    // in its own right and stays 0.
    double before, minor;
  } cases[] = {{QNxUnitMeter(0.001), -1, 2}, {QNxUnitInch(), -1, 2.54}, {QNxUnitInch(), 0, 0}};
  Part part;
  const UloRef<OWxLocalStylesManager> styles = part->GetLocalStylesManager();
  for (const auto& expected : cases) {
    UloRef<QNxUnitSystem> units = part->GetUnitMgr()->System()->CurrentUnitSystem();
    units->SetUnit(expected.length);
    OWxSceneOptions options;
    options.SetGroundPlaneMinor(expected.before);
    styles->SetSceneOptions(options);
    // One part serves all cases, because the initialization reads the unit and the options anew
    // each time. Both must be set before this call.
    part->OnFinalInitialize(false);
    EXPECT_EQ(styles->GetSceneOptions().GetGroundPlaneMinor(), expected.minor);
    EXPECT_EQ(styles->GetSceneOptions().GetGroundPlaneMajor(), 10);
  }
}

TEST(NewPart, IsTheSameWhenItIsOpenedAgain) {
  Part part;
  // Stored twice: first with nothing but what the creation made, then with a body and the feature
  // that made it.
  ExpectStored(part);
  ASSERT_TRUE(MakeBlock(part).IsOk());
  ExpectStored(part);
}

TEST(NewPart, TakesRequestsThatUndoAndReplay) {
  Part part, other;
  ExpectUndone(part, MakeBlock);
  // A height of 0 goes through the same check, so the part must also be as before after a request
  // with nothing sensible to build.
  ExpectUndone(part, [](KVxPartDoc* document) {  // a block without a height
    return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 1, 2, 0));
  });
  ExpectReplays(part, MakeBlock);
}

/*
 * Checks how bodies are hidden, shown and made translucent, by requests on one occurrence, on a
 * list of nodes or on the occurrences of a pattern. The fixture builds a solid and a surface, and
 * the tests look at what a request leaves behind: attributes on the scene root, flags on the body
 * nodes, the answers of views and browser entries, and transcript lines. Solid and Surface find
 * their body by position, so they rely on the order in which the fixture makes the two.
 */
#include "Request/Appearance/OccurrenceVisibilityReq.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "lh/KVxEntryBase.h"
#include "lh/KVxEntryIconMapper.h"
#include "lh/LHxAbsPath.h"
#include "lh/LHxContext.h"
#include "others/ifx/IFxPartDesignViewUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
UloRef<KVxBodyNode> NodeOf(const UloRef<QNxBody>& body) {
  return TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
}

// A solid and a surface body.
struct SceneVisibility : testing::Test {
  // GoogleTest's fatal assertions can't be used in a constructor, so a failure here is reported
  // but doesn't end the test.
  SceneVisibility() {
    EXPECT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 1, 1)));
    EXPECT_OK(part->ProcessChangeRequest(new RQxBaseCreateRequest(::Block(2, 2, 2), part->GetPart(), false)));
  }
  static UloRef<QNxBody> Solid(KVxPartDoc* document) { return document->GetPart()->GetBodies()[0]; }
  static UloRef<QNxBody> Surface(KVxPartDoc* document) { return document->GetPart()->GetBodies()[1]; }
  // Counts by class: an attribute of another kind converts to a null reference. Whether an
  // attribute hides or shows isn't asked, so a leftover one that shows would count too. A root
  // without a stack gives 0.
  size_t CountHidden() const {
    const auto stack = part->GetSceneRoot()->GetAttributeStack();
    return stack ? static_cast<size_t>(std::ranges::count_if(
                       stack->GetAttributes(), [](const auto& one) { return !!UloRef<YLxBodyVisibilityAttr>(one); }))
                 : 0;
  }
  Part part;
};

HWxResult Show(KVxPartDoc* document, const UloRef<QNxBody>& body, bool visible) {
  return document->ProcessChangeRequest(new RQxBodyVisibilityRequest(TQxScenePath::To(NodeOf(body)), visible));
}
}  // namespace

TEST_F(SceneVisibility, HidesEachOccurrenceOnce) {
  // Showing what is already shown must not leave an attribute behind.
  ASSERT_OK(Show(part, Solid(part), true));
  EXPECT_EQ(CountHidden(), 0u);
  // The second hide must not add an attribute beside the first, so the count is 1 and not 2.
  for (int i = 0; i < 2; ++i) ASSERT_OK(Show(part, Solid(part), false));
  EXPECT_EQ(CountHidden(), 1u);
  const auto hides = part->GetSceneRoot()->GetAttributeStack()->Find<YLxBodyVisibilityAttr>();
  EXPECT_TRUE(hides->IsTransient() && hides->IsDocSpecific() && !hides->IsVisible());
  EXPECT_EQ(hides->GetOccurrencePath(), TQxScenePath({part->GetRootPartNode(), NodeOf(Solid(part))}));
  ASSERT_OK(Show(part, Surface(part), true));
  EXPECT_EQ(CountHidden(), 1u);
  ASSERT_OK(Show(part, Solid(part), true));
  EXPECT_EQ(CountHidden(), 0u);
  ASSERT_TRUE(part->Undo());
  EXPECT_EQ(CountHidden(), 1u);
  // An empty path names no occurrence: the request succeeds and the hide of the solid stays.
  EXPECT_OK(part->ProcessChangeRequest(new RQxBodyVisibilityRequest(TQxScenePath(), false)));
  EXPECT_EQ(CountHidden(), 1u);
}

TEST_F(SceneVisibility, OfAnOccurrenceHasOneAnswer) {
  auto& views = *Ulo::StaticInterfaceSet()->Find<IFxPartDesignViewUtil>(HWxGuidForIFxPartDesignViewUtil());
  const UloRef<QNxBody> body = Solid(part);
  const UloRef<KVxEntryBase> entry(part->GetEntryOf(body));
  ASSERT_TRUE(entry);
  const LHxAbsPath path(part->GetDefaultArrangement(), {part->GetBrowserRoot(), entry});
  // The view, the browser entry and the entry's icon have to agree. GetIconIndex takes the flag
  // the other way round, hence the negation.
  const auto expectShown = [&](bool shown) {
    EXPECT_EQ(views.IsEntityVisibleInView(body, {}, body, L""), shown);
    EXPECT_EQ(views.IsEntryVisible(path), shown);
    EXPECT_EQ(entry->Icon(LHxContext(path)), KVxEntryIconMapper::GetIconIndex(entry->GetIconGuid(), !shown));
  };
  const UloRef<GZxDesignViewManager> manager = part->GetDesignViewMgr();
  // The first round ends with the body shown, so the second, with the view "front" active, starts
  // from the same state.
  for (const bool withView : {false, true}) {
    SCOPED_TRACE(withView);
    if (withView) manager->ActivateDesignView(manager->CreateDesignView(L"front"));
    ASSERT_OK(Show(part, body, false));
    expectShown(false);
    ASSERT_OK(part->ProcessChangeRequest(new RQxShowHideRequest({body}, true)));
    expectShown(true);  // whoever is asked to show it does
    // Takes back the show request alone, so the hide before it counts again.
    ASSERT_TRUE(part->Undo());
    expectShown(false);
    ASSERT_OK(Show(part, body, true));
    expectShown(true);
  }
}

TEST_F(SceneVisibility, IsReplayedAlsoFromOlderLines) {
  ExpectReplays(part, [](KVxPartDoc* document) { return Show(document, Solid(document), false); });
  EXPECT_EQ(CountHidden(), 1u);

  // The solid is hidden at this point. The line put together here names its node, where the
  // request above was given a path, and asks for visible, so the count falls from 1 to 0.
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  std::wstring line;
  ASSERT_OK(transcript.BeginDocRequest(line, part));
  ASSERT_OK(transcript.PutDocRequestName(line, RQxBodyVisibilityRequest::kName));
  ASSERT_OK(transcript.PutBool(line, L"Visible", true));
  ASSERT_OK(transcript.PutUloRef(line, L"SurfaceBody Node", NodeOf(Solid(part))));
  ASSERT_OK(transcript.EndDocRequest(line));
  ASSERT_OK(transcript.ReplayLines({line}, part));
  EXPECT_EQ(CountHidden(), 0u);
}

TEST_F(SceneVisibility, MakesOnlySurfacesTranslucent) {
  // The nodes are looked up in the document handed in, so the lambda isn't tied to part. The null
  // among them must be passed over without an error.
  const auto run = [](KVxPartDoc* document) {
    return document->ProcessChangeRequest(
        new RQxTranslucencyRequest({NodeOf(Solid(document)), NodeOf(Surface(document)), nullptr}, true));
  };
  ExpectUndone(part, run);
  ExpectReplays(part, run);
  EXPECT_TRUE(NodeOf(Solid(part))->IsOpaque());
  EXPECT_FALSE(NodeOf(Surface(part))->IsOpaque());

  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  transcript.StartRecording();
  ASSERT_OK(part->ProcessChangeRequest(new RQxTranslucencyRequest({NodeOf(Solid(part))}, true)));
  transcript.StopRecording();
  // A solid stays opaque, so a request that names nothing else is recorded without either of these
  // node arguments.
  EXPECT_FALSE(transcript.ArgumentExists(transcript.RecordedLines().back(), L"QN Nodes"));
  EXPECT_FALSE(transcript.ArgumentExists(transcript.RecordedLines().back(), L"COLLECTORS"));
}

TEST_F(SceneVisibility, ChangesAllOccurrencesOfAPattern) {
  using Data = AllOccurrenceVisibilityData;
  // This pattern is put together by hand and has no template. What the requests need is its
  // occurrence collection, which names the features of both bodies.
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  const auto pattern = QNx::Make<QNxRectangularPattern>(fragment, UloRef<QNxTemplate>(), -2);
  pattern->SetOccurrences(std::vector<WrgMatrix3d>(2), 2);
  const UloRef<QNxFeature> surface = part->GetPart()->GetAllFeatures()[1];
  ASSERT_TRUE(surface->IsSurfaceFeature());
  pattern->GetOccurrenceCollection()->SetOccurrenceNodes(2, {part->GetPart()->GetAllFeatures()[0], surface});
  // The parameter is a copy that lives until the request has been processed, so the pointer to it
  // stays valid for that long.
  const auto run = [&](Data data) { return part->ProcessChangeRequest(new RQxAllOccurrenceVisibilityRequest(&data)); };
  ASSERT_OK(run(Data(pattern, false, Data::SurfaceBodyVisibility)));
  EXPECT_FALSE(NodeOf(Surface(part))->IsVisible());
  EXPECT_TRUE(NodeOf(Solid(part))->IsVisible());
  ASSERT_OK(run(Data(pattern, false, Data::SurfaceBodyOpacity)));
  EXPECT_FALSE(NodeOf(Surface(part))->IsOpaque());
  EXPECT_TRUE(NodeOf(Solid(part))->IsOpaque());
  // Data without a pattern and data with a change type of 3 are refused with the same code.
  EXPECT_EQ(run(Data(nullptr, true, Data::SurfaceBodyOpacity)).Code(), 0xE04B63BA);
  EXPECT_EQ(run(Data(pattern, true, Data::VisibilityChangeType(3))).Code(), 0xE04B63BA);
}

// Its occurrences are in the body of the original.
TEST_F(SceneVisibility, HidesAPatternedSurface) {
  // The sheet is a square of 2 by 2 with area 4. Three of them at a spacing of 5 don't overlap, so
  // the area below is 3 × 4 = 12.
  ASSERT_OK(Replay(
      part, {L"RQxBaseCreateRequest | Shape = String \"Polygon\" | Size = DoubleVect 0 0 0 2 0 0 2 2 0 0 2 0 |; 10",
             LR"(Create Rectangular Pattern | Features = UloRefVect 11.2 | Origin Direction = String "X Axis" | )"
             LR"(Count = String "3" | Spacing = String "5 cm" |; 20)"}));
  const UloRef<QNxPattern> pattern(part->GetPart()->GetAllFeatures().back());
  const UloRef<QNxBody> sheet = part->GetPart()->GetBodies().back();
  EXPECT_NEAR(MeasuresOf(sheet).area, 12, 1e-6);
  for (const bool visible : {false, true}) {
    AllOccurrenceVisibilityData data(pattern, visible, AllOccurrenceVisibilityData::SurfaceBodyVisibility);
    ASSERT_OK(part->ProcessChangeRequest(new RQxAllOccurrenceVisibilityRequest(&data)));
    EXPECT_EQ(sheet->IsVisible(), visible);
  }
}

/*
 * Checks where rows stand in the part browser once a client feature takes other features as its
 * elements. The fixture begins with three blocks and a client feature without elements; the tests
 * call AddElement or RemoveElement and then ask a body's entry through AlreadyChild, or print the
 * tree. The expectations rest on one rule: a body lists the outermost owner of the feature that
 * made it, not that feature itself.
 */
#include "browser/features/KVxClientFeatureEntry.h"

#include "BodyViewTest.h"
#include "Request/SuppressReq.h"
#include "browser/features/DecalEntry.h"
#include "gz/GZxIFxDocument.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/sketch/QNxSketch.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"

namespace {
// Three blocks, and an add-in's feature that begins without elements.
struct ClientFeatureEntry : BodyView {
  ClientFeatureEntry() {
    // ASSERT_TRUE cannot be used in a constructor because it returns from its function, so a block
    // that fails is recorded and the test still runs.
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(AddBlock(part).IsOk());
    feature = NewFeature(L"Gear");
  }
  UloRef<QNxClientFeature> NewFeature(const wchar_t* label) {
    const auto made = Make<QNxClientFeature>(L"AddIn", L"Kind", false);
    QNxBrowserUtil::MakeBrowserVisible(made, nullptr, label, nullptr, QNxBrowserUtil::eAfter);
    return made;
  }
  // An overload declared here hides those of BodyView, so the using declaration below is needed
  // for calls with other nodes.
  UloRef<KVxClientFeatureEntry> EntryOf(const UloRef<QNxClientFeature>& node) const {
    return UloRef<KVxClientFeatureEntry>(part->GetEntryOf(node));
  }
  using BodyView::EntryOf;

  UloRef<QNxClientFeature> feature;
};
}  // namespace

TEST_F(ClientFeatureEntry, StandsForItsElementsBelowTheBodies) {
  const UloRef<QNxFeature> first = Feature(0), second = Feature(1);
  EXPECT_FALSE(EntryOf(feature)->CanExpand(anywhere));
  // The third argument decides whether the element's row shows, the fourth goes with renaming:
  // first gets true, false and is shown but cannot be renamed; second gets false, true and is not
  // shown.
  feature->AddElement(first, false, true, false, true);
  feature->AddElement(second, false, false, true, true);
  const UloRef<KVxClientFeatureEntry> entry = EntryOf(feature);
  for (size_t i = 0; i < 2; ++i) {
    EXPECT_TRUE(EntryOf(Body(i))->AlreadyChild(entry)) << i;
    EXPECT_FALSE(EntryOf(Body(i))->AlreadyChild(EntryOf(Feature(i)))) << i;
  }
  EXPECT_FALSE(EntryOf(Body(2))->AlreadyChild(entry));
  ASSERT_TRUE(entry->FindElementDef(second));
  EXPECT_FALSE(entry->FindElementDef(feature));

  const LHxContext below = Below(entry);
  EXPECT_TRUE(below.Row(EntryOf(first)).ShouldDisplay);
  EXPECT_FALSE(below.Row(EntryOf(first)).CanRename);
  EXPECT_FALSE(below.Row(EntryOf(second)).ShouldDisplay);
  EXPECT_TRUE(entry->CanExpand(anywhere));

  const auto shown = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(Body(0));
  for (bool hidden : {true, false}) {
    // The flag must follow the scene node without a Touch. The order true, false leaves the body
    // visible for the steps below.
    shown->SetVisible(!hidden);
    EXPECT_EQ(EntryOf(first)->StateFlagIsSet(KVxFeatureEntry::E_BodiesHidden), hidden);
  }

  feature->RemoveElement(first);
  // The removed feature is made a top level node again by hand; its entry then has to hang itself
  // below body 0 without a Touch.
  QNxBrowserUtil::MakeTopLevelBrowserNode(first, nullptr);
  EXPECT_TRUE(EntryOf(Body(0))->AlreadyChild(EntryOf(first))) << "released, it finds its place again";
  EXPECT_FALSE(EntryOf(Body(0))->AlreadyChild(entry));
  EXPECT_FALSE(entry->CanExpand(anywhere)) << "what is left does not show";

  const UloRef<QNxPlanarSketch> sketch = part->GetBaseSketch();
  feature->AddElement(sketch, false, false, true, true);
  EXPECT_FALSE(below.Row(part->GetEntryOf(sketch)).ShouldDisplay) << "nor do others than features";
}

TEST_F(ClientFeatureEntry, AnElementLeavesItsPlaceToItsOwner) {
  const auto inner = NewFeature(L"Tooth");
  const UloRef<QNxFeature> element = Feature(0);
  inner->AddElement(element, false, true, true, true);
  EXPECT_TRUE(EntryOf(Body(0))->AlreadyChild(EntryOf(inner)));
  feature->AddElement(inner, false, true, true, true);
  EXPECT_FALSE(EntryOf(Body(0))->AlreadyChild(EntryOf(inner)));
  EXPECT_TRUE(EntryOf(Body(0))->AlreadyChild(EntryOf(feature)));
  // Taking feature in would close a circle, since inner is already one of its elements, so
  // AddElement has to return false.
  EXPECT_FALSE(inner->AddElement(feature, false, true, true, true)) << "it is below";

  const auto end = part->GetPart()->GetStopNode();
  // First and last are both the stop node, so the end of the part moves to just before feature.
  // The element is not named in the call, yet it must count as below the end.
  ASSERT_TRUE(QNxBrowserUtil::DoReorderSurgery(part->GetPart(), end, end, feature, QNxBrowserUtil::eBefore).IsOk());
  EXPECT_TRUE(EntryOf(element)->StateFlagIsSet(KVxEntryBase::kBelowStopNode)) << "with its owner";
}

TEST_F(ClientFeatureEntry, HoldsAFeatureThatUsesUpABodyOfItsOwn) {
  // The blocks are features 0 to 2, so the combine is Feature(3). It uses up body 1, which leaves
  // two of three bodies and the heading Solid Bodies(2).
  ASSERT_TRUE(Join(part, 0, 1).IsOk());
  const std::vector<UloRef<QNxFeature>> elements = {Feature(0), Feature(1), Feature(3)};
  for (const UloRef<QNxFeature>& element : elements) feature->AddElement(element, false, true, true, true);
  for (const UloRef<QNxFeature>& element : elements) EXPECT_TRUE(EntryOf(feature)->AlreadyChild(EntryOf(element)));
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Tree(), R"(
Solid Bodies(2)
  Solid3
    Base3
  Solid1
    Gear
      Base1
      [Base2]
      Combine1
        Solid2
Base3)");
}

TEST_F(ClientFeatureEntry, ShowsWhatAnElementUsesUpAfterItWasSwitchedOff) {
  ASSERT_TRUE(Join(part, 0, 1).IsOk());
  feature->AddElement(Feature(3), false, true, true, true);
  ASSERT_TRUE(Update().IsOk());
  const std::string before = Tree();
  // Ten spaces are five levels of two: Base2 must stand below Solid Bodies, Solid1, Gear, Combine1
  // and Solid2.
  EXPECT_NE(before.find("[Solid2]\n          [Base2]"), std::string::npos) << before;
  SuppressData data({UloRef<QNxNode>(feature)});
  ASSERT_TRUE(part->ProcessChangeRequest(new RQxSuppressRequest(&data)).IsOk());
  // Without this difference the last comparison would also pass if suppressing did nothing.
  EXPECT_NE(Tree(), before);
  ASSERT_TRUE(part->ProcessChangeRequest(new RQxUnsuppressRequest(&data)).IsOk());
  EXPECT_EQ(Tree(), before);
}

TEST_F(ClientFeatureEntry, TheDocumentLearnsWhichAddInIsMeant) {
  // The text is dropped; the call is made for its effect, and the document must afterwards name
  // the add-in that NewFeature passed.
  EntryOf(feature)->IconTooltip(anywhere);
  const auto* document = Ulo::InterfaceSet(feature)->Find<GZxIFxDocument>(HWxGuidForIFxDocument());
  ASSERT_TRUE(document);
  EXPECT_EQ(document->NamedAddIn(), L"AddIn");
}

TEST_F(ClientFeatureEntry, ADecalStandsBelowTheBodyThatItLiesOn) {
  const UloRef<QNxFeature> base = Feature(0);
  const auto decal = Make<QNxDecalFeature>(base->GetTemplate(), nullptr, false, nullptr, nullptr);
  QNxBrowserUtil::MakeBrowserVisible(decal, nullptr, L"Logo", nullptr, QNxBrowserUtil::eAfter);
  // The decal takes over states 0 and 1 of the block's feature, which is how its entry finds body
  // 0.
  for (size_t i : {0, 1}) decal->SetState(i, base->GetStates()[i]);
  ASSERT_TRUE(Update().IsOk());
  const UloRef<DecalEntry> entry(part->GetEntryOf(decal));
  EXPECT_EQ(EntryOf(Body(0))->Children(anywhere), (LHxEntry::Entries{EntryOf(base), entry}));
  feature->AddElement(decal, false, true, true, true);
  EXPECT_FALSE(entry->Touch(manager.Get(), KVxEntryBase::E_All)) << "its owner places it";
}

/*
 * Puts parts into the state that older data had, passes them through OpenOlder and checks what the
 * migrators add, remove or leave alone. Each test builds its objects in a new part, strips or
 * leaves out what the migration should supply, and then looks the results up again by node id,
 * attribute or root. Most run a contrasting case as well, so that a migrator that does too much
 * fails just like one that does too little.
 */
#include <gtest/gtest.h>

#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/imported/KVx3daFolderEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "hwx/HWxStringResource.h"
#include "lh/LHxContext.h"
#include "others/ev/EVxEntries.h"
#include "others/yr/YRxDimStates.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "support/OlderForm.h"
#include "yl/feature/RQxFeatureDimUtil.h"
#include "zo/entities/Bodies.h"

namespace {

const std::wstring kCore = L"KvRVSegment", kBrowser = L"KvBrowserSegment";

}  // namespace

TEST(OldParts, ExtrusionsShowTheirTaper) {
  Part part;
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  auto real = [&fragment](const QNxUnitComplex& unit) {
    const auto made = QNx::Make<QNxReal>(fragment, 0.5, true);
    made->SetUnitType(unit);
    return made;
  };
  // The counts are numbers of dimension infos before and after the migration; isAngle selects the
  // unit of state 5 and whether a drawn dimension is expected.
  struct Case {
    HWxGUID kind;
    size_t before, after;
    bool isAngle;
  };
  // An extrusion with one dimension gets a second, but only an angle is drawn as well. Two
  // dimensions stay two and none stay none. The revolution shows that other features keep their
  // single one.
  const Case cases[] = {{QNxExtrusion::g_guid, 1, 2, true},
                        {QNxExtrusion::g_guid, 1, 2, false},
                        {QNxExtrusion::g_guid, 2, 2, false},
                        {QNxExtrusion::g_guid, 0, 0, false},
                        {QNxRevolution::g_guid, 1, 1, false}};
  std::vector<uint32_t> ids;
  for (const Case& one : cases) {
    const auto feature = QNx::Make<QNxFeature>(fragment, UloTemplateMgr::Get()->GetTemplate(one.kind), -2);
    const auto dimensions = QNx::Make<QNxFeatureDimInfoState>(fragment);
    for (size_t i = 0; i < one.before; ++i) dimensions->AddDimInfo({0, real(QNxUnitMeter())});
    // States 5 and 15 are the places that the checks below read again: the value and the list of
    // its dimensions.
    feature->SetState(5, real(one.isAngle ? QNxUnitComplex(QNxUnitRadian()) : QNxUnitComplex(QNxUnitMeter())));
    feature->SetState(15, dimensions);
    // The node ids are used to find the features again in the fragment after OpenOlder.
    ids.push_back(feature->GetNodeId());
  }
  // An extrusion with neither state. The migration has to pass over it without making a dimension
  // list.
  const auto plain = QNx::Make<QNxFeature>(fragment, UloTemplateMgr::Get()->GetTemplate(QNxExtrusion::g_guid), -2);
  ids.push_back(plain->GetNodeId());

  OpenOlder(part, {{kCore, {{"QNxFeature", 23}}, 107}});
  const UloRef<QNxFragment> now = part->GetPart()->GetFragment();
  for (size_t i = 0; i < std::size(cases); ++i) {
    SCOPED_TRACE(i);
    const UloRef<QNxFeature> feature(now->GetNode(ids[i]));
    const auto dimensions = feature->State<QNxFeatureDimInfoState>(15);
    EXPECT_EQ(dimensions->GetDimInfos().size(), cases[i].after);
    const auto drawn = feature->FindAttribute<YLxFeatureDimensionStateAttr>();
    ASSERT_EQ(!drawn.IsNull(), cases[i].isAngle);
    if (!drawn) continue;
    const UloRef<YRxAngDimState> angle(drawn->GetState());
    ASSERT_TRUE(angle && angle->GetArrowHead());
    // The drawn dimension has to show the feature's own value of state 5, so that the two cannot
    // drift apart.
    EXPECT_EQ(angle->GetBox()->GetValue(), feature->State<QNxReal>(5));
  }
  EXPECT_FALSE(UloRef<QNxFeature>(now->GetNode(ids.back()))->State<QNxFeatureDimInfoState>(15));
}

TEST(OldParts, AnnotationsAreListedByTheBrowser) {
  for (const bool hasAnnotations : {true, false}) {
    Part part;
    const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
    const auto view = QNx::Make<YRx3daView>(fragment);
    const auto rep = QNx::Make<YRx3daViewBrowserRep>(fragment);
    view->SetBrowserRep(0, rep);
    Ulo::New<YRx3daViewAttr>(part->GetRVSegment(), part->GetPart(), view);
    std::vector<uint32_t> ids;
    // Without annotations the loop does not run and ids stays empty, so only the view and its
    // browser node are there.
    for (int i = 0; hasAnnotations && i < 2; ++i) ids.push_back(QNx::Make<YRx3DAnnotation>(fragment)->GetNodeId());
    const uint32_t viewId = view->GetNodeId(), repId = rep->GetNodeId();

    OpenOlder(part, {{kCore, {}, 288}});
    const UloRef<QNxFragment> now = part->GetPart()->GetFragment();
    // A view with nothing to list is removed along with its attribute, and no folder is made for
    // it.
    EXPECT_EQ(!!now->GetNode(viewId), hasAnnotations);
    EXPECT_EQ(!!part->GetPart()->FindAttribute<YRx3daViewAttr>(), hasAnnotations);
    EXPECT_EQ(!!KVx3daFolderEntry::FindFolderEntry(part, IFx3daUtils::E_Annotations, {}), hasAnnotations);
    for (uint32_t id : ids) {
      // The annotations were made without a browser parent; they now hang below the view's browser
      // node.
      EXPECT_EQ(QNxBrowserUtil::GetBrowserParent(now->GetNode(id)), now->GetNode(repId));
    }
  }
}

TEST(OldParts, ConstructionEnvironmentsGetTheirGroups) {
  for (const bool isEmpty : {false, true}) {
    SCOPED_TRACE(isEmpty);
    Part part;
    ASSERT_TRUE(part->InitializeExplicitEnvr());
    OYxRef added;
    ZOxBODY body;
    ASSERT_TRUE(zox::make_cuboid(1, 2, 3, body).IsOk());
    if (!isEmpty) {
      ASSERT_TRUE(part->GetExplicitEnvrDataSegRoot()->AddGeometry(body, added).IsOk());
    }
    // The empty label and the missing root 1 are the gaps to be filled, as the label and the data
    // analyst root are checked below.
    part->GetExplicitEnvrDataSegRoot()->SetBrowserLabel(L"");
    part->GetExplicitEnvrDataSeg()->SetRoot(1, UloRefBase());
    for (const UloRef<UloIDed>& object : part->GetBrowserSegment()->Objects()) {
      // Only the groups are deleted. The bucket itself stays and has to get new ones.
      if (UloRef<EVxSubGroupEntry>(object)) Ulo::Delete(object);
    }
    OpenOlder(part, {{kBrowser, {{"YLxBucketEntry", 0}}, 1000}, {L"OyDataSegment", {{"OYxCollector", 1}}, 99}});

    const UloRef<OYxCollector> collector = part->GetExplicitEnvrDataSegRoot();
    ASSERT_TRUE(collector && part->GetOYDataSegDataAnalystRoot());
    EXPECT_EQ(collector->GetBrowserLabel(), HWxUtil::LoadHWxMessage(0x604B3083));
    EXPECT_TRUE(collector->IsFlagOn(OYxCollector::kShown));
    UloRef<YLxBucketEntry> bucket;
    for (const UloRef<UloIDed>& object : part->GetBrowserSegment()->Objects()) {
      if (UloRef<YLxBucketEntry>(object)) bucket = UloRef<YLxBucketEntry>(object);
    }
    ASSERT_TRUE(bucket);
    EXPECT_EQ(bucket->GetBucketState(), YLxBucketEntry::E_Grouped | YLxBucketEntry::E_Shown);
    const LHxEntry::Entries groups = bucket->Children(LHxContext());
    ASSERT_EQ(groups.size(), 4u);
    // The order of the groups matters, because the loop compares them by index.
    const std::string_view classes[] = {"EVxSolidEntry", "EVxSurfaceEntry", "EVxWireEntry", "EVxDiagEntry"};
    for (size_t i = 0; i < 4; ++i) {
      const UloRef<EVxSubGroupEntry> group(groups[i]);
      EXPECT_EQ(group->GetMeta()->Name(), classes[i]);
      // The cuboid counts as one solid, so group 0 has 1 and the others 0. In the empty case all
      // four have 0.
      EXPECT_EQ(group->GetCount(), !isEmpty && i == 0 ? 1u : 0u);
      EXPECT_EQ(group->IsEntryFlagOn(EVxSubGroupEntry::kNoGeometry), group->GetCount() == 0);
      // This flag speaks of the whole collector, the one before of the single group. With the
      // cuboid present, the surface group has no geometry, yet its collector is not empty.
      EXPECT_EQ(group->IsEntryFlagOn(EVxSubGroupEntry::kCollectorEmpty), isEmpty);
      EXPECT_TRUE(group->IsEntryFlagOn(EVxSubGroupEntry::kShown));
    }
  }
}

TEST(OldParts, DesignViewsComeFromThePrimaryRepresentation) {
  for (const bool hasRepresentations : {true, false}) {
    Part part;
    // Removes the design view manager's root in both rounds, so that the migration has to supply
    // it.
    part->GetDesignViewSegment()->SetRoot(0, UloRefBase());
    UloSegment* app = part->GetAppSegment();
    const uint16_t manager = app->RootIndex(KVxPartDoc::GetRepresentationManagerGuid(), false);
    if (!hasRepresentations) app->SetRoot(manager, UloRefBase());
    OpenOlder(part, {{kBrowser, {}, 107}});
    const UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
    ASSERT_TRUE(views);
    if (hasRepresentations) {
      // The manager must be the one that the primary representation already has. Without
      // representations it is enough that there is one.
      EXPECT_EQ(views, part->GetRepresentationManager()->GetPrimaryRepresentation()->GetDesignViewMgr());
    }
  }
}

/*
 * Switches features off and on again and checks which bodies remain, what happens to dependents,
 * and what undo, replay and storing make of it. Most tests start from a plate with a bore, a
 * pattern that repeats the bore to eight, and a pin in a body of its own; Off and On send the
 * requests for them. Groups and imported files are also switched through the feature property
 * request, by status or by a condition. The last tests replay transcript lines to build parts in
 * which the order of suppressing and editing matters.
 */
#include "Request/SuppressReq.h"

#include <functional>

#include "Request/FeaturePropRequest.h"
#include "Request/Promote/ImportFileObjectReq.h"
#include "lh/KVxEntryBase.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Cover.h"
#include "support/Family.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/WorkFeatureRequests.h"

namespace {
// The requests get a pointer to the SuppressData, which therefore lives on the stack until the
// document has processed them.
struct Suppress : Cover {
  static HWxResult Off(KVxPartDoc* document, const QNxNodeSet& features) {
    SuppressData data(features);
    return document->ProcessChangeRequest(new RQxSuppressRequest(&data));
  }
  static HWxResult On(KVxPartDoc* document, const QNxNodeSet& features) {
    SuppressData data(features);
    return document->ProcessChangeRequest(new RQxUnsuppressRequest(&data));
  }
};
}  // namespace

// Without the pattern one bore is left, so the plate has kPlate - kBore. Without the bore the
// plate is whole, and switching on just the bore has to bring its pattern back as well. An empty
// set is accepted and changes nothing.
TEST_F(Suppress, FeaturesGoAndComeBackWithWhatDependsOnThem) {
  const struct {
    QNxNodeSet features;
    std::vector<double> volumes;
  } cases[] = {
      {{Pattern()}, {kPlate - kBore, kPin}},
      {{Bore()}, {kPlate, kPin}},  // its pattern has nothing to repeat
      {{Bore(), Pattern(), Pin()}, {kPlate}},
      {{}, {kPlate - 8 * kBore, kPin}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(testing::PrintToString(test.volumes));
    ASSERT_OK(Off(part, test.features));
    ExpectVolumes(part, test.volumes);
    ASSERT_OK(On(part, test.features));
    ExpectVolumes(part, {kPlate - 8 * kBore, kPin});
  }
}

// A bore doesn't depend on the feature that made its body: it fails as long as the body isn't there.
TEST_F(Suppress, TheFirstFeatureCanBeSwitchedOff) {
  ASSERT_OK(Off(part, {Plate()}));
  ExpectVolumes(part, {kPin});
  // The bore is comatose, not suppressed, so it recovers by itself once the plate is back.
  EXPECT_TRUE(Bore()->IsComatose());
  ExpectStored(part);
  ASSERT_OK(On(part, {Plate()}));
  ExpectVolumes(part, {kPlate - 8 * kBore, kPin});
  EXPECT_TRUE(Bore()->IsHealthy());
}

TEST_F(Suppress, SketchesGoGreyWithTheirPlane) {
  // The smart pointers keep the requests alive after processing, because the plane and the sketch
  // are fetched from them.
  const SmartPtr<FixedPlaneReq> plane = new FixedPlaneReq(part->GetPart(), {0, 0, 1}, {1, 0, 0}, {0, 1, 0});
  ASSERT_OK(part->ProcessChangeRequest(plane));
  const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part->GetPart(), plane->GetPlane());
  ASSERT_OK(part->ProcessChangeRequest(sketch));
  const UloRef<KVxEntryBase> row(part->GetEntryOf(sketch->GetSketch()));
  ASSERT_TRUE(row);
  // Only the plane is named in the request; the sketch on it must turn inactive in its browser row
  // and active again with the plane.
  ASSERT_OK(Off(part, {plane->GetPlane()}));
  EXPECT_TRUE(row->StateFlagIsSet(KVxEntryBase::kInactive));
  ASSERT_OK(On(part, {plane->GetPlane()}));
  EXPECT_FALSE(row->StateFlagIsSet(KVxEntryBase::kInactive));
}

TEST_F(Suppress, IsUndoneReplayedAndStored) {
  ExpectUndone(part, [&](KVxPartDoc* document) { return Off(document, {Bore()}); });
  // The first check leaves the bore on, and this one switches it off for good. The pin goes and
  // returns, so the plate without bores and the pin remain at the end.
  ExpectReplays(part, [&](KVxPartDoc* document) {
    HWX_TRY(Off(document, {Bore(), Pin()}));
    return On(document, {Pin()});
  });
  ExpectStored(part);
  ExpectVolumes(part, {kPlate, kPin});
}

TEST_F(Suppress, WhatFollowsItsFileStays) {
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  const auto copier =
      QNx::Make<QNxDerivedCopier>(fragment, UloRef<QNxComponentDef>(), QNx::Make<QNxTransform>(fragment));
  // As a child of an associative import the pin can't be suppressed.
  QNx::Make<QNxAssociativeImportedCollector>(fragment, copier)->AddChild(Pin());
  const StoredForm before(*part->GetUloDb());
  // The bore alone could be switched off, but the request is refused as a whole. The stored form
  // from before shows that the bore wasn't touched either.
  const HWxResult refused = Off(part, {Bore(), Pin()});
  EXPECT_EQ(refused.Code(), 0xE04B5DE8);
  EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
}

TEST_F(Suppress, BodiesBehindAMidSurfaceAreShownWithoutIt) {
  const UloRef<QNxBody> plate = Plate()->GetOutputBody();
  const auto surface = QNx::Make<QNxFeature>(part->GetPart()->GetFragment(),
                                             UloTemplateMgr::Get()->GetTemplate(QNxMidSurface::g_guidSrf), -2);
  part->GetPart()->MakeBrowserVisible(surface, nullptr, nullptr, QNxBrowserUtil::eAfter);
  // The feature is put together by hand: its state names the plate as its body, and the plate is
  // hidden separately. Suppressing the feature then has to show the plate again.
  surface->SetState(0, FeatureVerbs::NameBodies(surface, {plate}));
  YLxDesignViewUtil::SetEntityVisible(plate, false);
  ASSERT_OK(Off(part, {surface}));
  EXPECT_TRUE(TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(plate)->IsVisible());
}

TEST_F(Suppress, GroupsTakeTheirFeaturesAlong) {
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  const auto client = QNx::Make<QNxClientFeature>(fragment, L"AddIn", L"Kind", false);
  const auto direct = QNx::Make<QNxDirectFeature>(fragment);
  for (const UloRef<QNxNode>& group : QNxNodes{client, direct}) {
    QNxBrowserUtil::MakeBrowserVisible(group, nullptr, L"Group", nullptr, QNxBrowserUtil::eAfter);
  }
  ASSERT_TRUE(client->AddElement(Pin(), false, true, true, true));
  direct->AddChild(Pattern(), QNxDirectFeatureChildAttr::kMoveBody);
  // The client feature holds the pin, so the plate with all eight bores is left without it. The
  // direct feature holds the pattern, so one bore and the pin are left.
  const std::pair<UloRef<QNxNode>, std::vector<double>> cases[] = {{client, {kPlate - 8 * kBore}},
                                                                   {direct, {kPlate - kBore, kPin}}};
  for (const auto& [group, volumes] : cases) {
    ASSERT_OK(Off(part, {group}));
    ExpectVolumes(part, volumes);
    ASSERT_OK(On(part, {group}));
    ExpectVolumes(part, {kPlate - 8 * kBore, kPin});
    // Takes the way through the property request, where status 1 switches the group off and 0
    // switches it on. It must give the same volumes as Off and On.
    const auto set = [&, group = group](int status) {
      return part->ProcessChangeRequest(new KVxFeaturePropRequest(group, SuppressStatus{status}, {}, false, nullptr, {},
                                                                  QNxConditionalSuppressInfo::E_Equal));
    };
    ASSERT_OK(set(1));
    ExpectVolumes(part, volumes);
    ASSERT_OK(set(0));
    ExpectVolumes(part, {kPlate - 8 * kBore, kPin});
  }
}

// The solids of an imported file lie in a group of their own below it.
TEST_F(Suppress, AnImportedFileTakesItsSolidsAlong) {
  // The block of 4 x 4 x 2 is the third body, with a volume of 32, and its feature is then made
  // part of an imported file.
  ASSERT_OK(ReplayNext(LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 4 2 |; 90)"));
  const SmartPtr<SRExMakeIFORequest> made =
      new SRExMakeIFORequest({part->GetPart()->GetAllFeatures().back()}, L"a.stp", nullptr, false);
  ASSERT_OK(part->ProcessChangeRequest(made));
  const UloRef<QNxNode> file = made->GetIFOCollector();
  const UloRef<QNxReal> thickness(part->GetPart()->GetFragment()->FindVariable(L"thickness"));
  const auto set = [&](int status, const std::wstring& value = {}) {
    return part->ProcessChangeRequest(new KVxFeaturePropRequest(file, SuppressStatus{status}, {}, false, thickness,
                                                                value, QNxConditionalSuppressInfo::E_Less));
  };
  // Each pair switches the file off and on: by request, by status, and by a condition. With status
  // 2 the file is off while the thickness is less than the given value, so 1 m switches it off and
  // 1 mm switches it on.
  const std::function<HWxResult()> ways[][2] = {{[&] { return Off(part, {file}); }, [&] { return On(part, {file}); }},
                                                {[&] { return set(1); }, [&] { return set(0); }},
                                                {[&] { return set(2, L"1 m"); }, [&] { return set(2, L"1 mm"); }}};
  for (const auto& [off, on] : ways) {
    ASSERT_OK(off());
    ExpectVolumes(part, {kPlate - 8 * kBore, kPin});
    ASSERT_OK(on());
    ExpectVolumes(part, {kPlate - 8 * kBore, kPin, 32});
  }
}

TEST_F(Suppress, AFeatureThatAMemberOfAFamilyGetsIsOnlyIts) {
  const UloRef<QNxDeselTable> table = MakeFamily(part, {L"Closed", L"Open"});
  // While the scope is 1, a change applies to one member of the family. The new shell thus gets a
  // column in the table, computed in row 1 and suppressed in row 2.
  YLxPartDeselUtil::SetEditScope(1, false);
  const HWxResult made = ReplayNext(
      LR"(Create Shell | Thickness = String "1 mm" | Type = Int 0 | Blank bodies = UloRefVect "KvRVSegment":5)"
      L" | RemovedFaces = ENTITYVect  | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 90");
  // The scope is set back before the result is asserted, since a failing ASSERT leaves the test
  // and the scope would stay in force for later tests.
  YLxPartDeselUtil::SetEditScope(0, false);
  ASSERT_OK(made);
  const int column = table->FindColumn(part->GetPart()->GetAllFeatures().back()->GetBrowserLabel());
  ASSERT_EQ(column, 1);
  EXPECT_EQ(table->GetField(1, 1), L"Compute");
  EXPECT_EQ(table->GetField(2, 1), L"Suppress");
}

TEST_F(Suppress, AMemberOfAFamilyRemembersIt) {
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  auto* table = Ulo::New<QNxDeselTable>(Ulo::SegmentOf(fragment));
  // Row 0 holds the headings, so the members are rows 1 and 2, and row 1 becomes the default.
  for (const wchar_t* name : {L"Member", L"Closed", L"Open"}) table->AppendRow({name});
  table->SetDefaultRow(1);
  QNx::Make<QNxDeselTableNode>(fragment, nullptr, QNxDeselTableNode::kTable)->SetTable(UloRef<QNxDeselTable>(table));
  YLxPartDeselUtil::SetEditScope(1, false);
  const HWxResult suppressed = Off(part, {Bore()});
  YLxPartDeselUtil::SetEditScope(0, false);
  ASSERT_OK(suppressed);
  const int column = table->FindColumn(Bore()->GetBrowserLabel());
  ASSERT_EQ(column, 1);
  // Only the member in row 1 loses the bore; the other one is told to compute it, so that it keeps
  // what it had.
  EXPECT_EQ(table->GetField(1, 1), L"Suppress");
  EXPECT_EQ(table->GetField(2, 1), L"Compute");
}

// A pin that is mirrored at a plane, and whose sketch lies on that, too: two ways lead from the plane to the mirror.
TEST(SuppressedPlane, GivesBackWhatNeedsItTwice) {
  Part part;
  ASSERT_OK(Replay(
      part, {LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "30 mm" |; 10)",
             LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
             L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 1 |; 21", L"NFxProfileCreateReq |; 22",
             LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "1 cm" | Operation = Int 1 |; 23)",
             L"Create Mirror | Features = UloRefVect 24.1 | Plane = UloRef 11.1 |; 30",
             L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Plane = UloRef 11.1 |; 40"}));
  const std::vector<double> volumes = Volumes(part);
  for (const wchar_t* request : {L"Suppress", L"Unsuppress"}) {
    ASSERT_OK(ReplayNext(request + std::wstring(L" Feature | Feature Set = UloRefVect 11.1 |; 50")));
  }
  // Each feature has to be on again, whichever of the two ways reached it.
  for (const UloRef<QNxFeature>& feature : part->GetPart()->GetAllFeatures()) EXPECT_TRUE(feature->IsUnsuppressed());
  ExpectVolumes(part, volumes);
}

// An extrusion that is edited while it is off joins a block in place of beginning a body.
static void ExpectEditedAndBack(bool opensAgain) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 4 2 | Position = Point3 0,0,0 |; 5)",
       LR"(FixedPlaneReq | Origin = Point3 0,0,1 | X Axis = Point3 1,0,0 | Y Axis = Point3 0,1,0 |; 7)",
       L"RQxSketchOnWorkplaneReq | Plane = UloRef 8.1 |; 12",
       L"RQxPolylineReq | Sketch = UloRef 13.1 | Points = DoubleVect 0 0 1 0 1 1 0 1 0 0 |; 13",
       L"NFxProfileCreateReq |; 14",
       LR"(Create Extrusion | Profile = UloRef 15.1 | Distance = String "1 cm" | Operation = Int 1 |; 15)",
       L"Suppress Feature | Feature Set = UloRefVect 16.1 |; 16",
       LR"(Edit Extrusion | Feature = UloRef 16.1 | Profile = UloRef 15.1 | Distance = String "1 cm" | Taper = String "0 deg" | Reverse = Bool false | Operation = Int 3 | Bodies = UloRefVect 6.3 |; 17)"}));
  // Reopening shows that the edit is stored with the suppressed feature. The feature is looked up
  // only afterwards, in the document as it is then.
  if (opensAgain) {
    part.Save();
    part.Close();
    part.Open();
  }
  SuppressData data{QNxNodeSet{UloRef<QNxNode>(part->GetPart()->GetAllFeatures().back())}};
  EXPECT_OK(part->ProcessChangeRequest(new RQxUnsuppressRequest(&data)));
  // One body of 32 + 1 proves that the edited operation counts. The old one would leave two
  // bodies.
  ExpectVolumes(part, {33});
}
TEST(SuppressedFeature, IsEditedAndComesBack) { ExpectEditedAndBack(false); }
TEST(SuppressedFeature, IsEditedStoredAndComesBack) { ExpectEditedAndBack(true); }

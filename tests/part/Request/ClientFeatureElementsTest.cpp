/*
 * Groups features into client features and checks what nesting, suppression, conditions,
 * reordering and deletion do to the elements. AddInFeature replays an extruded square of volume 1
 * and a block of volume 8; its tests group them through Make and change them with requests.
 * Volumes and the shown tree tell the outcome, since an element that is suppressed or lies beyond
 * the end of the part has no body. The last two tests use other parts, one where the order of a
 * cut and a join shows in the volume, and one with a pin in a bored plate.
 */
#include <numbers>

#include "Request/ClientFeature/ClientFeatureElementReq.h"
#include "Request/ClientFeature/ClientFeatureReq.h"
#include "Request/Delete/DeleteRequest.h"
#include "Request/FeaturePropRequest.h"
#include "Request/PartRequests.h"
#include "Request/RebuildAllReq.h"
#include "Request/SuppressReq.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Cover.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/PartFixture.h"
#include "support/ShownTree.h"

namespace {
struct AddInFeature : testing::Test {
  // The square defines the parameter size and is as high as that, so its volume follows it: 1 at 1
  // cm, 3 at 3 cm. The block has fixed sizes and stands apart at x = 5, so the two remain separate
  // bodies. In features the square is 0 and the block is 1.
  AddInFeature() {
    EXPECT_OK(Replay(
        part,
        {L"RQxPolylineReq | Points = DoubleVect 0 0 1 0 1 1 0 1 0 0 |; 10", L"NFxProfileCreateReq |; 11",
         LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "size = 1 cm" | Operation = Int 1 |; 12)",
         LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 2 2 2 | Position = Point3 5,0,0 |; 13)"}));
    features = part->GetPart()->GetAllFeatures();
  }
  // The smart pointer keeps the request alive after it has run, because the new client feature is
  // read from it. The order of the elements is the order in which they are inserted.
  UloRef<QNxClientFeature> Make(const QNxNodes& elements) {
    ClientFeatureData data(part->GetPart());
    for (const UloRef<QNxNode>& element : elements) data.InsertElementDef(element, true, true);
    const SmartPtr<RQxClientFeatureCreateRequest> request = new RQxClientFeatureCreateRequest(&data);
    EXPECT_OK(part->ProcessChangeRequest(request));
    return request->GetClientFeature();
  }
  HWxResult Switch(const UloRef<QNxNode>& node, bool on) {
    SuppressData data({node});
    if (on) return part->ProcessChangeRequest(new RQxUnsuppressRequest(&data));
    return part->ProcessChangeRequest(new RQxSuppressRequest(&data));
  }
  Part part;
  std::vector<UloRef<QNxFeature>> features;
};
}  // namespace
// An element need not stand at the top level, only beside the client feature.
TEST_F(AddInFeature, ANestedClientFeatureTakesItsNeighbour) {
  // The block begins as an element of the outer client feature, next to inner, and moves into
  // inner, which then has two children instead of one.
  const auto inner = Make({features[0]});
  Make({inner, features[1]});
  EXPECT_OK(part->ProcessChangeRequest(new RQxClientFeatureAddElementRequest(inner, {features[1], true, true, true})));
  EXPECT_EQ(inner->GetChildren().size(), 2u);
}
// Bodies of one client feature are listed in the order of its elements, also when one of these comes from further
// below.
TEST_F(AddInFeature, AnElementThatComesBackHasItsBodyInItsOldRow) {
  const auto inner = Make({features[0]});
  Make({inner, features[1]});
  // The check in the middle shows that the release really changed the tree; without it the final
  // comparison would prove nothing.
  const std::string rows = ShownTree(part);
  ASSERT_OK(part->ProcessChangeRequest(new RQxClientFeatureRemoveElementRequest(inner, features[0], {})));
  ASSERT_NE(ShownTree(part), rows);
  ASSERT_OK(part->ProcessChangeRequest(new RQxClientFeatureAddElementRequest(inner, {features[0], true, true, true})));
  EXPECT_EQ(ShownTree(part), rows);
}
// Who needs a parameter of an add-in is counted.
TEST_F(AddInFeature, ADeletedClientFeatureNeedsNoParameter) {
  const UloRef<QNxNode> size(part->GetPart()->GetFragment()->FindVariable(L"size"));
  // This attribute on size keeps the count. The dependency raises it to 1, and deleting gear has
  // to give that use back although the parameter itself stays.
  const auto made = UloRef(Ulo::New<APICreatedParamAttr>(Ulo::SegmentOf(size), UloRef<QNxObject>(size)));
  const auto gear = Make({features[1]});
  ASSERT_OK(part->ProcessChangeRequest(new RQxClientFeatureObjectDependencyRequest(gear, QNxNodeSet{size}, true)));
  ASSERT_EQ(made->GetUseCount(), 1u);
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(QNxNodeSet{gear})));
  EXPECT_EQ(made->GetUseCount(), 0u);
}
// The mark of what is being created goes when it is made.
TEST_F(AddInFeature, IsNotBeingCreatedAfterwards) {
  const auto gear = Make({features[0]});
  EXPECT_FALSE(gear->IsFlagOn(0x20) || gear->GetClientFeatureCopier()->IsFlagOn(0x20));
}

// What was released belongs no more to the time of the client feature that comes next.
TEST_F(AddInFeature, LeavesWhatItReleasesAboveTheEnd) {
  // Adds two cylinders of radius 1 and height size, each of volume pi, as features 2 and 3. The
  // number goes into the step numbers and the references alike: 2 gives the steps 20 to 23, the
  // profile 23.1 and the centre at y = 20.
  for (const std::wstring number : {L"2", L"3"}) {
    for (const std::wstring& line :
         {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; )" + number + L"0",
          L"RQxCircByCtrReq | Center = DoubleVect 0 " + number + L"0 | Radius = Double 1 |; " + number + L"1",
          L"NFxProfileCreateReq |; " + number + L"2",
          L"Create Extrusion | Profile = UloRef " + number +
              L"3.1 | Distance = String \"size\" | Operation = Int 1 |; " + number + L"3"}) {
      ASSERT_OK(ReplayNext(line));
    }
  }
  features = part->GetPart()->GetAllFeatures();
  const auto inner = Make({features[1], features[2]}), outer = Make({inner, features[3]});
  for (const auto& [owner, element] : {std::pair(outer, UloRef<QNxNode>(inner)), {inner, features[2]}}) {
    ASSERT_OK(part->ProcessChangeRequest(new RQxClientFeatureRemoveElementRequest(owner, element, {})));
  }
  // The end of the part moves behind the block and then behind the first cylinder. The second
  // cylinder stays beyond it, so pi is expected once beside 1 and 8. A released cylinder that
  // still counted as part of outer would be missing here.
  for (const UloRef<QNxFeature>& above : {features[1], features[2]}) {
    const SmartPtr<RQxDoBrowserReorderSurgery> move = new RQxDoBrowserReorderSurgery;
    const UloRef<QNxNode> end = part->GetPart()->GetStopNode();
    move->SetRequestData(part->GetPart(), end, end, above, QNxBrowserUtil::eAfter);
    ASSERT_OK(part->ProcessChangeRequest(move));
  }
  ASSERT_OK(part->ProcessChangeRequest(new KVxRebuildAllRequest(part->GetPart())));
  ExpectVolumes(part, {1, 8, std::numbers::pi});
}

// A condition on an element decides when its client feature is back, or has released it.
TEST_F(AddInFeature, AnElementWaitsForItsOwnCondition) {
  const auto suppressAbove = [&](const UloRef<QNxNode>& node, const wchar_t* parameter, const wchar_t* value) {
    const UloRef<QNxReal> compared(part->GetPart()->GetFragment()->FindVariable(parameter));
    return part->ProcessChangeRequest(new KVxFeaturePropRequest(node, eConditionallySuppressed, {}, false, compared,
                                                                value, QNxConditionalSuppressInfo::E_Greater));
  };
  const auto gear = Make({features[1]});
  ASSERT_OK(suppressAbove(features[1], L"size", L"2 cm"));
  ASSERT_OK(suppressAbove(gear, L"d1", L"1 deg"));  // the taper of the first feature
  // Now both conditions come to hold, first that of gear, then that of the block. Back at 0 deg
  // gear returns, but the block still waits for size, so the square with 1 * 1 * 3 is the only
  // body.
  ASSERT_OK(Edit(part, L"d1", L"2 deg"));
  ASSERT_OK(Edit(part, L"size", L"3 cm"));
  ASSERT_OK(Edit(part, L"d1", L"0 deg"));
  ExpectVolumes(part, {3});
  ASSERT_OK(Edit(part, L"size", L"1 cm"));
  ExpectVolumes(part, {1, 8});
  // gear goes off again and takes the block along. With a taper the square no longer has the
  // volume 1, so the bodies are counted instead.
  ASSERT_OK(Edit(part, L"d1", L"2 deg"));
  ASSERT_EQ(Volumes(part).size(), 1u);
  // Once released, the block follows its own condition alone. That is size above 2 cm, which does
  // not hold at 1 cm, so the block returns while gear is still off.
  ASSERT_OK(part->ProcessChangeRequest(new RQxClientFeatureRemoveElementRequest(gear, features[1], {})));
  EXPECT_NEAR(Volumes(part).back(), 8, 1e-6) << "no longer an element";
}

TEST_F(AddInFeature, AnElementIsOffWithTheClientFeatureThatItJoins) {
  const auto gear = Make({features[0]});
  // The block was on until it joins, and goes off with gear at once. Released later from the
  // suppressed gear, it comes back alone with its 8.
  ASSERT_OK(Switch(gear, false));
  ASSERT_OK(part->ProcessChangeRequest(new RQxClientFeatureAddElementRequest(gear, {features[1], true, true, true})));
  ExpectVolumes(part, {});
  ASSERT_OK(Switch(gear, true));
  ExpectVolumes(part, {1, 8});
  ASSERT_OK(Switch(gear, false));
  ASSERT_OK(part->ProcessChangeRequest(new RQxClientFeatureRemoveElementRequest(gear, features[1], {})));
  ExpectVolumes(part, {8});
}

// A cut of 1 through a block of 2, and a join that fills it again
TEST(ClientFeatureOrder, MovesItsElementsInTime) {
  const std::wstring square = L"RQxPolylineReq | Points = DoubleVect 0 0 1 0 1 1 0 1 0 0 |; ";
  Part part;
  // The block is 4 * 4 * 2 = 32 and stands on the XY plane, as its centre is at z = 1. The cut
  // takes 1 * 1 * 2 and the join puts half of it back: 32 - 2 + 1 = 31.
  ASSERT_OK(Replay(
      part,
      {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 4 2 | Position = Point3 0,0,1 |; 10)",
       LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)", square + L"21",
       L"NFxProfileCreateReq |; 22",
       LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "2 cm" | Operation = Int 2 | Bodies = UloRefVect 11.3 |; 23)",
       LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)", square + L"31",
       L"NFxProfileCreateReq |; 32",
       LR"(Create Extrusion | Profile = UloRef 33.1 | Distance = String "1 cm" | Operation = Int 3 | Bodies = UloRefVect 11.3 |; 33)"}));
  const std::vector<UloRef<QNxFeature>> features = part->GetPart()->GetAllFeatures();
  ClientFeatureData data(part->GetPart());
  data.InsertElementDef(features[1], true, true);
  const SmartPtr<RQxClientFeatureCreateRequest> gear = new RQxClientFeatureCreateRequest(&data);
  ASSERT_OK(part->ProcessChangeRequest(gear));
  ExpectVolumes(part, {31});
  const SmartPtr<RQxDoBrowserReorderSurgery> move = new RQxDoBrowserReorderSurgery;
  const UloRef<QNxNode> row = gear->GetClientFeature();
  // Moving the row has to take the cut along. The join then meets solid material and adds nothing,
  // and the cut takes its 2 afterwards, so 30 remain; 31 would mean that the cut had kept its old
  // place.
  move->SetRequestData(part->GetPart(), row, row, features[2], QNxBrowserUtil::eAfter);
  ASSERT_OK(part->ProcessChangeRequest(move));
  ExpectVolumes(part, {30});
}

// A condition means on a client feature what its direct suppression means.
struct ClientCondition : Cover {};
TEST_F(ClientCondition, SwitchesItsElementsOff) {
  ClientFeatureData data(part->GetPart());
  data.SetClientId(L"{Gears}");
  data.SetFeatureType(L"Gear");
  data.InsertElementDef(Pin(), true, false);
  const SmartPtr<RQxClientFeatureCreateRequest> made = new RQxClientFeatureCreateRequest(&data);
  ASSERT_OK(part->ProcessChangeRequest(made));
  const UloRef<QNxReal> thickness(part->GetPart()->GetFragment()->FindVariable(L"thickness"));
  // The parameter is compared with itself, so the condition holds at whatever thickness and the
  // status alone decides. Statuses 1 and 2 leave the same volume, which is why the direct
  // suppression is asked for separately after the last one.
  const auto set = [&](int status) {
    return part->ProcessChangeRequest(new KVxFeaturePropRequest(made->GetClientFeature(), SuppressStatus{status}, {},
                                                                false, thickness, L"thickness",
                                                                QNxConditionalSuppressInfo::E_Equal));
  };
  ASSERT_OK(set(1));
  ExpectVolumes(part, {kPlate - 8 * kBore});
  ASSERT_OK(set(0));
  ExpectVolumes(part, {kPlate - 8 * kBore, kPin});
  ASSERT_OK(set(2));
  EXPECT_TRUE(made->GetClientFeature()->IsDirectlySuppressed());
  ExpectVolumes(part, {kPlate - 8 * kBore});
}

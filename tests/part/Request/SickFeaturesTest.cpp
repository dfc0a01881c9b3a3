/*
 * Checks how a part treats a feature that can no longer be computed, using three overlapping
 * blocks and two combinations of them. The fixture builds this chain, then breaks it by changing
 * the input body of a block without a request. The tests send edits and a deletion, and look at
 * the sick feature and at its entry in the hospital. Features are addressed by their order of
 * creation: 0 to 2 are the blocks, 3 is the join and 4 the intersection.
 */
#include "Request/CombineRequest.h"
#include "Request/Delete/DeleteRequest.h"
#include "qn/compute/HWxHospital.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "support/Bodies.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/entities/Bodies.h"

namespace {
// Three blocks side by side, each over half of the next. The first is joined to the second, and cut down to what it has
// in common with the third.
struct SickFeatures : testing::Test {
  SickFeatures() {
    for (const double x : {0, 1, 2}) {
      EXPECT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 1, 1, {x, 0, 0})));
    }
    for (const auto& [tool, operation] : {std::pair(1, CombineData::E_Join), {2, CombineData::E_Intersect}}) {
      CombineData data = Combination(tool, operation);
      EXPECT_OK(part->ProcessChangeRequest(new RQxCombineCreateRequest(&data)));
    }
  }
  // Both combinations name the body of feature 0 as their blank, so the second works on the result
  // of the first: a joined bar 3 long shares 1 × 1 × 1 with the third block.
  CombineData Combination(size_t tool, int operation) const {
    CombineData data(part->GetPart());
    data.SetBlankBody(Feature(0)->GetOutputBody());
    data.SetToolBodies({Feature(tool)->GetOutputBody()});
    data.SetOperation(operation);
    return data;
  }
  HWxResult Edit(size_t feature, size_t tool, int operation) const {
    CombineData data = Combination(tool, operation);
    data.SetFeature(Feature(feature));
    return part->ProcessChangeRequest(new RQxCombineEditRequest(&data, Feature(feature)));
  }
  // Swaps the block's body for one at x = 9, out of reach of the others, so that the intersection
  // is empty and the update has to fail. The commit keeps that failed state for the test.
  void MoveAway(size_t feature) const {
    UloTransaction transaction(L"Move");
    const ZOxBODY away = Block(1, 1, 1);
    ASSERT_OK(zox::translate_body(away, {9, 0, 0}));
    Feature(feature)->State<QNxBody>(QNxBase::kInput)->SetModelerBody(away);
    EXPECT_FALSE(part->GetPart()->UpdateComponent(false, nullptr).IsOk());
    transaction.Commit();
  }
  UloRef<QNxFeature> Feature(size_t at) const { return part->GetPart()->GetAllFeatures().at(at); }

  Part part;
};
}  // namespace

TEST_F(SickFeatures, StopOnlyRequestsThatAreToCureThem) {
  ExpectVolumes(part, {1});
  EXPECT_FALSE(part->GetHospital());
  MoveAway(2);
  const UloRef<QNxFeature> sick = Feature(4);
  ASSERT_TRUE(sick->IsComatose());
  const std::wstring reason = part->GetHospital()->GetTooltip(sick);
  EXPECT_FALSE(reason.empty());

  ASSERT_OK(Edit(3, 1, CombineData::E_Cut)) << "computes the sick one again";
  EXPECT_TRUE(sick->IsComatose());
  EXPECT_EQ(part->GetHospital()->GetTooltip(sick), reason);
  // An edit aimed at the sick feature itself is refused if it leaves it sick. The join that
  // follows needs nothing in common and heals it.
  ExpectUndone(part, [&](KVxPartDoc*) {
    const HWxResult refused = Edit(4, 2, CombineData::E_Intersect);
    EXPECT_FALSE(refused.IsOk());
    return refused;
  });
  ASSERT_OK(Edit(4, 2, CombineData::E_Join));
  EXPECT_TRUE(sick->IsHealthy());
  EXPECT_EQ(part->GetHospital()->GetTooltip(sick), L"");
}

TEST_F(SickFeatures, LeaveNothingBehindWhenTheyAreDeleted) {
  MoveAway(2);
  ASSERT_TRUE(Feature(4)->IsComatose());
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({Feature(4)})));
  EXPECT_TRUE(part->GetHospital()->GetPatients().empty());
  ExpectStored(part);
}

/*
 * Gives a feature other bodies to work on and checks the resulting volumes, undo, replay and the
 * refusals, using the parts of the Cover fixture.
 */
#include "Request/EditFeatureBodyReq.h"

#include "support/Cover.h"
#include "support/RequestChecks.h"

namespace {
struct EditFeatureBody : Cover {
  HWxResult Edit(const UloRef<QNxFeature>& feature, const std::vector<UloRef<QNxBody>>& bodies) {
    const EditFeatureBodyData data(feature, bodies);
    return part->ProcessChangeRequest(new RQxEditFeatureBodyRequest(&data));
  }
};
}  // namespace

TEST_F(EditFeatureBody, TheFeatureWorksOnOtherBodies) {
  const UloRef<QNxBody> plate = Plate()->GetOutputBody(), pin = Pin()->GetOutputBody();
  ASSERT_OK(Edit(Bore(), {plate, pin}));
  // The set of bodies is kept as state 7 of the feature, in the order in which it was passed.
  EXPECT_EQ(Bore()->State<QNxBodyStateSet>(7)->GetBodies(), (std::vector{plate, pin}));
  ASSERT_OK(Edit(Bore(), {plate}));
  // Once the pin is taken out of the set it has its full volume again, and the bores are missing
  // from the plate alone.
  ExpectVolumes(part, {kPlate - 8 * kBore, kPin});
  ExpectUndone(part, [&](KVxPartDoc*) { return Edit(Bore(), {pin}); });
  ExpectReplays(part, [&](KVxPartDoc*) { return Edit(Bore(), {Plate()->GetOutputBody()}); });
}

TEST_F(EditFeatureBody, RefusesWhatCannotBe) {
  const UloRef<QNxBody> plate = Plate()->GetOutputBody();
  const struct {
    UloRef<QNxFeature> feature;
    std::vector<UloRef<QNxBody>> bodies;
    uint32_t error;
  } cases[] = {
      {nullptr, {plate}, 0xE04B63F6},         {Bore(), {}, 0xE04B63F7},
      {Bore(), {plate, nullptr}, 0xE04B63F5}, {Plate(), {plate}, 0xE04B63F5},  // makes a body of its own
      {Pattern(), {plate}, 0xE04B63F5},                                        // takes the bodies of its features
  };
  for (const auto& test : cases) EXPECT_EQ(Edit(test.feature, test.bodies).Code(), test.error);
  // A request without data gives the general code, not the one for a missing feature.
  EXPECT_EQ(part->ProcessChangeRequest(new RQxEditFeatureBodyRequest).Code(), 0xE04B63F5);
}

/*
 * Checks freeform features, which shape a body through a copy that they keep. Make sends the
 * request for the first body of the part; the tests then add a second such feature, change the
 * copy, edit an earlier feature, or give inputs that must be refused. The end of the file offers
 * the same request as a random step.
 */
#include "Request/VarekFreeformRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxValueState.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "yl/feature/ExtrudeRequest.h"
#include "yl/feature/RQxBaseCreateRequest.h"

using namespace QNxFreeformState;

namespace {
// Needs a part with at least one body, as it takes the first. The request is held in a SmartPtr so
// that the feature can be read after the processing, which happens even when the result is a
// failure.
HWxResult Make(KVxPartDoc* document, UloRef<QNxFeature>* feature = nullptr) {
  const UloRef<QNxBody> body = document->GetPart()->GetBodies().front();
  SmartPtr<RQxVarekFreeformRequest> request = new RQxVarekFreeformRequest(document->GetPart(), body, false);
  const HWxResult result = document->ProcessChangeRequest(request);
  if (feature) *feature = request->GetFeature();
  return result;
}
}  // namespace

TEST(Freeform, ShapesABodyByACopy) {
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 2, 2)));
  ExpectUndone(part, [](KVxPartDoc* document) { return Make(document); });
  UloRef<QNxFeature> feature;
  // Leaves its feature in the part, unlike the undone one before. The next Make is therefore the
  // second freeform feature, which is why two inputs are expected below.
  ExpectReplays(part, [&](KVxPartDoc* document) { return Make(document); });
  ASSERT_OK(Make(part, &feature));
  ExpectVolumes(part, {8});
  const auto inputs = feature->State<QNxVarekFreeformInputFeaturesState>(kInputFeatures)->GetFeatures();
  EXPECT_EQ(inputs.size(), 2u) << "the base feature and the first freeform feature";

  const UloRef<QNxBody> copy = feature->State<QNxBody>(kEdited);
  EXPECT_EQ(copy->GetType(), OWx::eSolid);
  // Swaps the shape of the copy alone, from volume 8 to 1. The part follows after the update, so
  // its shape comes from the copy and not from the block.
  copy->SetModelerBody(Block(1, 1, 1));
  ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
  ExpectVolumes(part, {1});
  ExpectStored(part);
}

// What a boss was made of becomes a body beside the shaped one: a pick on either stays there.
TEST(Freeform, HasFacesOfItsOwn) {
  Part part;
  ASSERT_OK(Replay(
      part, {L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
             LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "1 cm" | Operation = Int 1 |; 12)",
             LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
             L"RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 1 |; 21", L"NFxProfileCreateReq |; 22",
             LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "2 cm" | Operation = Int 3 | )"
             LR"(Bodies = UloRefVect 13.2 |; 23)"}));
  // Fetched before Make, which puts its own feature at the end of the list.
  const UloRef<QNxFeature> boss = part->GetPart()->GetAllFeatures().back();
  ASSERT_OK(Make(part));
  ExtrudeData data(part->GetPart());
  // The data are read from the boss first, so that only its operation differs in the edit: no
  // longer joined to the plate, the cylinder becomes a second body.
  ASSERT_OK(part->ProcessNoTxnRequest(new KVxExtrudeReadDataRequest(boss, &data)));
  data.SetOperation(QNxOperationEnum::E_Base);
  ASSERT_OK(part->ProcessChangeRequest(new KVxExtrudeEditRequest(&data)));
  const std::vector<UloRef<QNxBody>> bodies = part->GetPart()->GetSolidBodies();
  ASSERT_EQ(bodies.size(), 2u);
  // Looks up each name of the new body in the shaped one, for with a common name a pick could land
  // on the wrong body.
  for (const zox::Face& face : bodies.back()->Present()->Faces()) {
    EXPECT_EQ(bodies.front()->Present()->Find(zox::EntityKind::Face, face.name), zox::kNoIndex);
  }
}

TEST(Freeform, NeedsOneBodyWithAShape) {
  Part part;
  const UloRef<QNxPart> model = part->GetPart();
  const UloRef<QNxBody> several = QNx::Make<QNxMultiBody>(model->GetFragment(), ZOxBODY(), 0, true, true, false);
  // In turn: no part, no body, the stored body of a part in which nothing was made, and a
  // multi-body built from an empty ZOxBODY.
  const std::pair<UloRef<QNxPart>, UloRef<QNxBody>> cases[] = {
      {nullptr, model->GetStoredSolidBody()}, {model, nullptr}, {model, model->GetStoredSolidBody()}, {model, several}};
  for (const auto& [of, body] : cases) {
    ExpectUndone(part, [&](KVxPartDoc* document) {
      const HWxResult result = document->ProcessChangeRequest(new RQxVarekFreeformRequest(of, body, true));
      EXPECT_EQ(result.Code(), 0xE04B2A21);
      return result;
    });
  }
}

namespace {
struct RandomFreeform : RandomSteps {
  using RandomSteps::RandomSteps;

  void Freeform() { Do(new RQxVarekFreeformRequest(part_->GetPart(), AnyBody(), false)); }
};
const RandomStep kRandom[] = {{"freeform", 1, &RandomFreeform::Freeform}};
}  // namespace

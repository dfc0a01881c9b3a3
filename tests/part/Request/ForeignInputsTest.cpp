/*
 * Sends requests to one part with inputs taken from a second part and checks that they are turned
 * down. Each test builds both parts, fills requests for the first with something that belongs to
 * the second, and compares the result code or, in the last test, just success or failure. Where
 * ExpectUndone is used, a lambda sends the request and hands its result back. The last test also
 * sends a coil and a draft made wholly of own inputs, which must succeed, so that a refusal there
 * can be put down to the one input that was exchanged.
 */
#include "Request/Coil/CoilRequest.h"
#include "Request/FillDrain/FillDrainReq.h"
#include "Request/Partition/PartitionRequest.h"
#include "Request/ReplaceFace/ReplaceFaceRequest.h"
#include "Request/Split/SplitRequest.h"
#include "Request/Taper/FaceDraftRequest.h"
#include "support/Bodies.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "yl/feature/QNxUseEdgeReq.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/SketchPlaceRequests.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "yl/select/YLxWorkGeometrySelection.h"

// Two parts with a block each. What a feature takes from the other part would be gone when that is closed.
TEST(ForeignInputs, AreRefused) {
  Part part, other;
  // The block is centred on the origin: with height 2 its top lies at z = 1, where FaceAt looks
  // for it below.
  const auto makeBlock = [](Part& in, double height) {
    EXPECT_TRUE(in->ProcessChangeRequest(RQxBaseCreateRequest::Block(in->GetPart(), 4, 4, height)).IsOk());
    return in->GetPart()->GetSolidBodies().front();
  };
  const UloRef<QNxBody> block = makeBlock(part, 2), foreign = makeBlock(other, 1);
  const UloRef<QNxPlane> plane = other.Origin<QNxPlane>(L"XY Plane");

  // Holds both foreign tools at once. The loop below chooses with SetSplitTool which of them is
  // meant, so the plane and the body are tried in turn on the same data.
  PartingLineData split(part->GetPart());
  split.SetSplitMethod(PartingLineData::E_TwoBodies);
  split.SetBlankBody(block);
  split.SetWorkplane(plane);
  split.SetToolBody(foreign);
  ReplaceFaceData replace(part->GetPart());
  replace.SetBlankBody(block);
  replace.GetExistingFaces() = {FaceAt(block, {0, 0, 1})};
  replace.GetNewPlanes() = {plane};
  // The other way round from the two before: here the body to be worked on is foreign, and the
  // limit is the part's own.
  FillDrainData drain(part->GetPart());
  drain.SetFillOperation(false);
  drain.SetBlankBody(foreign);
  drain.AddLimitEntityObject()->SetLimitEntity(block);

  for (const auto tool : {PartingLineData::E_WorkPlane, PartingLineData::E_ToolBody}) {
    split.SetSplitTool(tool);
    ExpectUndone(part, [&](KVxPartDoc* document) {
      const HWxResult result = document->ProcessChangeRequest(new KVxPartingLineCreateRequest(&split));
      EXPECT_EQ(result.Code(), 0xE04B63AA);
      return result;
    });
  }
  EXPECT_EQ(part->ProcessChangeRequest(new RQxReplaceFaceCreateRequest(&replace)).Code(), 0xE04B639E);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxFillDrainCreateRequest(&drain)).Code(), 0xE04B63BF);
  // 4 x 4 x 2 = 32 and 4 x 4 x 1 = 16, so neither the part that was asked nor the one that lent
  // its inputs has changed in volume.
  ExpectVolumes(part, {32});
  ExpectVolumes(other, {16});
}

TEST(ForeignInputs, AreRefusedForWorkFeaturesAndSketches) {
  Part part, other;
  for (Part* each : {&part, &other}) {
    ASSERT_OK((*each)->ProcessChangeRequest(RQxBaseCreateRequest::Block((*each)->GetPart(), 4, 4, 4)));
  }
  const UloRef<QNxPart> own = part->GetPart();
  const UloRef<QNxBody> block = own->GetSolidBodies().front(), foreign = other->GetPart()->GetSolidBodies().front();
  const UloRef<QNxPlane> plane = other.Origin<QNxPlane>(L"XY Plane"), ownPlane = part.Origin<QNxPlane>(L"XY Plane");
  const UloRef<QNxLine3> axis = other.Origin<QNxLine3>(L"X Axis");
  const ZOxFACE face = FaceAt(foreign, {0, 0, 2});
  // Makes three points that do not lie on one line, so that together they determine a plane. Each
  // request is kept in a SmartPtr because its point is read after the document has processed it.
  const auto points = [](Part& in) {
    std::vector<UloRef<QNxPoint3>> made;
    for (const WrgPoint3d& at : {WrgPoint3d(0, 0, 0), WrgPoint3d(1, 0, 0), WrgPoint3d(0, 1, 0)}) {
      const SmartPtr<FixedPointReq> point = new FixedPointReq(in->GetPart(), at);
      EXPECT_OK(in->ProcessChangeRequest(point));
      made.push_back(point->GetPoint());
    }
    return made;
  };
  const std::vector<UloRef<QNxPoint3>> three = points(other);
  // An own sketch on an own plane, needed by two rows of the table: one moves it to the foreign
  // plane, the other brings a foreign point into it.
  const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(own, ownPlane);
  ASSERT_OK(part->ProcessChangeRequest(sketch));
  // Each partition has one foreign input: the plane, the face or the body. The requests in the
  // table get the addresses of these data, so the data are declared first and live longer than the
  // table.
  PartitionData onPlane(own), onFace(own), ofBody(own);
  onPlane.SetBody(block);
  onPlane.SetBasePlane(plane);
  onFace.SetBody(block);
  onFace.SetBasePlane(face);
  onFace.SetOffset(L"-1 cm");
  ofBody.SetBody(foreign);
  ofBody.SetBasePlane(ownPlane);

  // Each row has a request and the code it must give: one code for work features and sketches,
  // another for partitions. Where a request takes two references, as the angled planes do, one is
  // own and one foreign, so each place is tried separately.
  const struct {
    const char* name;
    SmartPtr<GZxChangeRequest> request;
    std::uint32_t code;
  } cases[] = {
      {"offset plane", new PlaneOffsetPlaneReq(own, plane, L"1 cm"), 0xE04BF03B},
      {"angle to a plane", new AnglePlaneReq(own, part.Origin<QNxLine3>(L"X Axis"), plane, L"30 deg"), 0xE04BF03B},
      {"angle about an axis", new AnglePlaneReq(own, axis, ownPlane, L"30 deg"), 0xE04BF03B},
      {"plane on a face", new PlanarFacePlaneReq(own, foreign, face, L"0 cm"), 0xE04BF03B},
      {"plane through points", new PointsPlaneReq(own, three), 0xE04BF03B},
      {"axis through points", new PointsAxisReq(own, {three[0], three[1]}), 0xE04BF03B},
      {"sketch", new RQxSketchOnWorkplaneReq(own, plane), 0xE04BF03B},
      {"sketch moved to a plane",
       new RQxReattachPartSketchRequest(own, {}, sketch->GetSketch(), plane, {}, false, {}, false, false, false),
       0xE04BF03B},
      {"point in a sketch", new QNxUseEdgeReq(sketch->GetSketch(), own, three[0]), 0xE04BF03B},
      {"partition on a plane", new KVxCreatePartitionRequest(&onPlane), 0xE04B640B},
      {"partition on a face", new KVxCreatePartitionRequest(&onFace), 0xE04B640B},
      {"partition of a body", new KVxCreatePartitionRequest(&ofBody), 0xE04B640B},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    ExpectUndone(part, [&](KVxPartDoc* document) {
      const HWxResult result = document->ProcessChangeRequest(test.request);
      EXPECT_EQ(result.Code(), test.code) << std::hex << result.Code();
      return result;
    });
  }
}

// Each input of a coil and of a draft in turn comes from the other part.
TEST(ForeignInputs, AreRefusedForCoilsAndDrafts) {
  Part part, other;
  // What a coil or a draft takes, made in one part. It is built once for each part, so that a
  // member of own can be exchanged for the same member of foreign. The order of the steps matters:
  // the sketch needs the plane, and the polyline and the profile need the sketch.
  struct Inputs {
    explicit Inputs(Part& in) : model(in->GetPart()) {
      EXPECT_OK(in->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 4, 4, 4)));
      body = model->GetSolidBodies().front();
      plane = in.Origin<QNxPlane>(L"XY Plane");
      axis = in.Origin<QNxLine3>(L"Y Axis");
      const SmartPtr<RQxSketchOnWorkplaneReq> drawn = new RQxSketchOnWorkplaneReq(model, plane);
      EXPECT_OK(in->ProcessChangeRequest(drawn));
      sketch = drawn->GetSketch();
      // A closed triangle from x = 5 to 5.2, clear of the block, whose side is at x = 2.
      EXPECT_OK(in->ProcessChangeRequest(new RQxPolylineReq(sketch, {{5, 0}, {5.2, 0}, {5.2, 0.2}, {5, 0}})));
      const SmartPtr<NFxProfileCreateReq> made = new NFxProfileCreateReq;
      made->SetSketch(sketch);
      EXPECT_OK(in->ProcessChangeRequest(made));
      profile = made->GetProfile();
    }
    UloRef<QNxPart> model;
    UloRef<QNxBody> body;
    UloRef<QNxPlane> plane;
    UloRef<QNxLine3> axis;
    UloRef<QNxPlanarSketch> sketch;
    UloRef<QNxProfile> profile;
  };
  const Inputs own(part), foreign(other);

  // Serves the accepted requests as well: fits tells which outcome is expected, and only success
  // or failure is compared, not the code.
  const auto refuse = [&](const char* name, const SmartPtr<GZxChangeRequest>& request, bool fits) {
    SCOPED_TRACE(name);
    ExpectUndone(part, [&](KVxPartDoc* document) {
      const HWxResult result = document->ProcessChangeRequest(request);
      EXPECT_EQ(result.IsOk(), fits) << std::hex << result.Code();
      return result;
    });
  };
  const char* coils[] = {"coil", "profile of a coil", "axis of a coil", "body of a coil"};
  // Round 0 uses own inputs only and must succeed. Each later round exchanges the one input that
  // coils[i] names: in round 2 the profile is own and the axis foreign. Another name needs a
  // larger bound and a condition on its i.
  for (int i = 0; i < 4; ++i) {
    CoilData coil(own.model);
    coil.SetProfile((i == 1 ? foreign : own).profile);
    coil.GetAxisSelSet()->Add(new YLxWorkaxisSelection({(i == 2 ? foreign : own).axis}, {}));
    if (i == 3) coil.SetBoolOp(QNxOperationEnum::E_Join), coil.SetSelectedBody(foreign.body);
    coil.SetPitchValue(L"1 cm");
    refuse(coils[i], new RQxCoilCreateRequest(&coil), i == 0);
  }
  const char* drafts[] = {"draft", "face of a draft", "fixed plane", "pull", "parting surface"};
  for (int i = 0; i < 5; ++i) {
    FaceDraftData draft(part, own.model);
    // The middle of the side at x = 2 of a block that is 4 wide about the origin.
    draft.AddFace(FaceAt((i == 1 ? foreign : own).body, {2, 0, 0}));
    draft.SetDraftType(FaceDraftData::E_FixedPlane);
    draft.AddFixedObject((i == 2 ? foreign : own).plane);
    // Overwrites the type set above, because in this round the foreign body is given as the
    // surface of a parting line and not as a fixed plane.
    if (i == 4) {
      draft.SetDraftType(FaceDraftData::E_PartingLine);
      draft.SetSplitTool(FaceDraftData::E_Face);
      draft.SetSplitSurface(foreign.body);
    }
    const SmartPtr<YLxGetVectorReq> pull = new YLxGetVectorReq(own.model);
    pull->SetAxis(UloRef<QNxLine3>(YLxWorkFeature::FindInOrigin((i == 3 ? foreign : own).model, L"Z Axis")));
    draft.SetVectorReq(pull);
    refuse(drafts[i], new RQxCreateTaperEdgeRequest(&draft), i == 0);
  }
}

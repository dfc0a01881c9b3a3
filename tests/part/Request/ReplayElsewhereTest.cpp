#include "Request/Shell/ShellRequest.h"
#include "Request/Taper/FaceDraftRequest.h"
#include "Request/Thicken/ThickenRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/EntityNames.h"

// Transcripts on a part that has something already. Entities are named after features, which have other ids there.
namespace {
constexpr double kBlock = 8;  // of 2 by 2 by 2, on the ground

HWxResult AddBlock(KVxPartDoc* document, double x) {
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 2, 2, 2, {x, 0, 1}));
}

HWxResult Shell(KVxPartDoc* document, const UloRef<QNxBody>& body, double x) {
  ShellUIData data(document->GetPart());
  data.SetBlankBodies({body});
  data.SetDefaultThickness(L"1 mm");
  data.GetRemovedFacesSelectionSet()->Add(Picks::Of(document->GetPart(), FaceAt(body, {x, 0, 2})));
  return document->ProcessChangeRequest(new RQxCreateShellRequest(&data));
}

HWxResult Thicken(KVxPartDoc* document, const UloRef<QNxBody>& body, double x) {
  ThickenData data(document->GetPart());
  auto* set = new ThickenFacesOffset(document->GetPart());
  set->SetFaces({FaceAt(body, {x, 0, 2})});
  set->SetOffset(L"5 mm");
  data.AddFacesSet(set);
  data.SetBoolOp(3);
  return document->ProcessChangeRequest(new RQxCreateThickenRequest(&data));
}

HWxResult Draft(KVxPartDoc* document, const UloRef<QNxBody>& body, double x) {
  FaceDraftData data(document, document->GetPart());
  const SmartPtr<YLxGetVectorReq> pull = new YLxGetVectorReq(document->GetPart());
  pull->SetAxis(UloRef<QNxLine3>(YLxWorkFeature::FindInOrigin(document->GetPart(), L"Z Axis")));
  data.SetVectorReq(pull);
  data.AddFace(FaceAt(body, {x + 1, 0, 1}));
  data.SetDraftType(FaceDraftData::E_FixedPlane);
  data.AddFixedObject(UloRef<QNxPlane>(YLxWorkFeature::FindInOrigin(document->GetPart(), L"XY Plane")));
  data.SetDraftAngle1(L"5 deg");
  return document->ProcessChangeRequest(new RQxCreateTaperEdgeRequest(&data));
}
}  // namespace

TEST(ReplayElsewhere, TakesTheSameBodiesAndFaces) {
  const struct {
    const char* name;
    HWxResult (*change)(KVxPartDoc* document, const UloRef<QNxBody>& body, double x);
  } cases[] = {{"shell", Shell}, {"thicken", Thicken}, {"draft", Draft}};
  for (const auto& test : cases) {
    for (const double apart : {5, 0}) {
      SCOPED_TRACE(testing::Message() << test.name << ' ' << apart);
      Part recorded, other;
      ASSERT_OK(AddBlock(other, 9));
      GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
      transcript->StartRecording();
      for (const double x : {0.0, apart}) ASSERT_OK(AddBlock(recorded, x));
      ASSERT_OK(test.change(recorded, recorded->GetPart()->GetBodies().back(), apart));
      transcript->StopRecording();

      std::vector<double> volumes = Volumes(recorded);
      ASSERT_EQ(volumes.size(), 2u);
      EXPECT_NE(std::abs(volumes[1] - kBlock) > 1e-3, std::abs(volumes[0] - kBlock) > 1e-3);
      volumes.insert(volumes.begin(), kBlock);
      ASSERT_OK(transcript->ReplayLines(transcript->RecordedLines(), other));
      ExpectVolumes(other, volumes);
    }
  }
}

// A face that was gone when its line was written has no place, which is not the origin.
TEST(ReplayElsewhere, TakesNoFaceForOneWithoutAPlace) {
  const auto shell = [](const wchar_t* face, double x) {
    Part part;
    EXPECT_OK(Replay(part, {L"RQxBaseCreateRequest | Shape = String \"Cylinder\" | Size = DoubleVect 2 3 | Position = "
                            L"Point3 " +
                            std::to_wstring(x) + L",0,0 |; 10"}));
    const double whole = Volumes(part).front();
    const HWxResult done = ReplayNext(
        L"Create Shell | Thickness = String \"2 mm\" | Type = Int 0 | Blank bodies = UloRefVect 11.3 | RemovedFaces = "
        L"ENTITYVect " +
        std::wstring(face) + L" | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 20");
    EXPECT_EQ(done.IsOk(), Volumes(part).front() < whole - 1);
    return done.IsOk();
  };
  EXPECT_FALSE(shell(L"5.7.4/99:11.3", 9));
  EXPECT_FALSE(shell(L"5.7.4@0,0,0/99:11.3", 9));  // from earlier releases
  EXPECT_TRUE(shell(L"5.7.4@0,0,0/99:11.3", 0));
  EXPECT_TRUE(shell(L"@0,0,0", 0));

  Part part;
  ASSERT_OK(Replay(
      part, {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 2 2 2 | Position = "
             L"Point3 0,0,1 |; 10",
             L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 20",
             L"RQxPolylineReq | Points = DoubleVect -2 -2 2 -2 2 2 -2 2 -2 -2 |; 21", L"NFxProfileCreateReq |; 22"}));
  const ZOxFACE bottom = FaceAt(part->GetPart()->GetBodies().front(), {0, 0, 0});
  EXPECT_TRUE(zox::HasPoint(zox::NameOf(bottom)));
  ASSERT_OK(
      ReplayNext(L"Create Extrusion | Profile = UloRef 23.1 | Distance = String \"5 mm\" | Operation = Int 2 | "
                 L"Bodies = UloRefVect 11.3 |; 23"));
  EXPECT_FALSE(zox::HasPoint(zox::NameOf(bottom)));
}

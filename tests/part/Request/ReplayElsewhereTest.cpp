/*
 * Records requests in one part and replays their lines in another, where the same ids belong to
 * other things, to check that bodies, faces and features are still found. Shell, Thicken, Draft
 * and ReplaceTop make one kind of change each and share a signature, so that a table can run them.
 * A case typically records into recorded, replays into other and compares the volumes. The
 * transcript manager is shared by the documents, so what is done outside StartRecording and
 * StopRecording is in no line. Lengths without a unit are in centimetres: 5 mm on a 2 by 2 face
 * adds 2 * 2 * 0.5 = 2.
 */
#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/CopyPaste/CopyPasteFeatureRequest.h"
#include "Request/ReplaceFace/ReplaceFaceRequest.h"
#include "Request/Shell/ShellRequest.h"
#include "Request/SuppressReq.h"
#include "Request/Taper/FaceDraftRequest.h"
#include "Request/Thicken/ThickenRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "support/Bodies.h"
#include "support/InLine.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "zo/entities/Entities.h"

// Transcripts on a part that has something already. Entities are named after features, which have other ids there.
namespace {
constexpr double kBlock = 8;  // of 2 by 2 by 2, on the ground

// The position is the middle of the block, so z = 1 puts its foot on z = 0 and its top on z = 2,
// where the helpers below look for it.
HWxResult AddBlock(KVxPartDoc* document, double x) {
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 2, 2, 2, {x, 0, 1}));
}

// Finds the top by the point {x, 0, 2} in its middle, so the body must still be 2 high when this
// is called.
HWxResult Shell(KVxPartDoc* document, const UloRef<QNxBody>& body, double x) {
  ShellUIData data(document->GetPart());
  data.SetBlankBodies({body});
  data.SetDefaultThickness(L"1 mm");
  data.GetRemovedFacesSelectionSet()->Add(Picks::Of(document->GetPart(), FaceAt(body, {x, 0, 2})));
  return document->ProcessChangeRequest(new RQxCreateShellRequest(&data));
}

// Needs a block that is still 2 high. The new layer becomes part of the body instead of a second
// one: 8 grows to 10.
HWxResult Thicken(KVxPartDoc* document, const UloRef<QNxBody>& body, double x) {
  ThickenData data(document->GetPart());
  auto* set = new ThickenFacesOffset(document->GetPart());
  set->SetFaces({FaceAt(body, {x, 0, 2})});
  set->SetOffset(L"5 mm");
  data.AddFacesSet(set);
  data.SetBoolOp(3);
  return document->ProcessChangeRequest(new RQxCreateThickenRequest(&data));
}

// Leans the side at x + 1 about its foot, as the fixed plane is the ground. Over a height of 2 the
// upper edge moves by 2 * tan(5 deg) = 0.175, which changes the volume by about 0.35, far more
// than the 1e-3 that the test looks for.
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

// Over the replaced face, which other things than the feature have changed since.
HWxResult ReplaceTop(KVxPartDoc* document, const UloRef<QNxBody>& body, double x) {
  // Measured and not taken as 2, since one test thickens the block first and the top is then at
  // 2.5.
  const double top = zox::get_entity_box(body->GetModelerBody()).Max().z;
  const UloRef<QNxPart> part = document->GetPart();
  // Makes a level plane by a request of its own, so it has its own line in the transcript. The
  // lambda has to return a plane, so a failure is noted by EXPECT_OK and not handed on.
  const auto planeAt = [&](double height) {
    const SmartPtr<FixedPlaneReq> request = new FixedPlaneReq(part, {0, 0, height}, {1, 0, 0}, {0, 1, 0});
    EXPECT_OK(document->ProcessChangeRequest(request));
    return request->GetPlane();
  };
  ReplaceFaceData data(part);
  data.SetBlankBody(body);
  data.GetExistingFaces() = {FaceAt(body, {x, 0, top})};
  data.GetNewPlanes() = {planeAt(3)};
  // Held here because its feature is asked for after the request has run.
  const SmartPtr<RQxReplaceFaceCreateRequest> create = new RQxReplaceFaceCreateRequest(&data);
  HWX_TRY(document->ProcessChangeRequest(create));
  ReplaceFaceData edited(part);
  edited.SetFeature(create->GetFeature());
  // The query fills edited from the feature, so that the edit differs from it in the new plane
  // alone.
  HWX_TRY(document->ProcessQueryRequest(new RQxReplaceFaceQueryRequest(&edited)));
  edited.GetNewPlanes() = {planeAt(4)};
  HWX_TRY(document->ProcessChangeRequest(new RQxReplaceFaceEditRequest(&edited)));
  // With the face as it is now
  ReplaceFaceData again(part);
  again.SetFeature(create->GetFeature());
  HWX_TRY(document->ProcessQueryRequest(new RQxReplaceFaceQueryRequest(&again)));
  // The first edit has moved the top to 4, so the face is picked there and no longer at its first
  // height. With the plane at 5, a block of 2 by 2 ends with a volume of 20.
  again.GetExistingFaces() = {FaceAt(body, {x, 0, 4})};
  again.GetNewPlanes() = {planeAt(5)};
  return document->ProcessChangeRequest(new RQxReplaceFaceEditRequest(&again));
}
}  // namespace

TEST(ReplayElsewhere, TakesTheSameBodiesAndFaces) {
  const struct {
    const char* name;
    HWxResult (*change)(KVxPartDoc* document, const UloRef<QNxBody>& body, double x);
  } cases[] = {{"shell", Shell}, {"thicken", Thicken}, {"draft", Draft}, {"replace face", ReplaceTop}};
  for (const auto& test : cases) {
    // At 5 the blocks stand apart and a place is enough to tell them from each other. At 0 they
    // fill the same space, so a point on a face of one is on its twin as well, and the body has to
    // be told in another way.
    for (const double apart : {5, 0}) {
      SCOPED_TRACE(testing::Message() << test.name << ' ' << apart);
      Part recorded, other;
      // Made before recording starts, so it is in no line, yet it takes the first ids in other.
      // What the lines make there gets other ids than in recorded.
      ASSERT_OK(AddBlock(other, 9));
      GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
      transcript->StartRecording();
      for (const double x : {0.0, apart}) ASSERT_OK(AddBlock(recorded, x));
      ASSERT_OK(test.change(recorded, recorded->GetPart()->GetBodies().back(), apart));
      transcript->StopRecording();

      std::vector<double> volumes = Volumes(recorded);
      ASSERT_EQ(volumes.size(), 2u);
      // Exactly one of the two blocks may differ from 8. Equal sides would mean that the change
      // hit both of them or did nothing.
      EXPECT_NE(std::abs(volumes[1] - kBlock) > 1e-3, std::abs(volumes[0] - kBlock) > 1e-3);
      // The block at 9 was in other first and has to keep its volume.
      volumes.insert(volumes.begin(), kBlock);
      ASSERT_OK(transcript->ReplayLines(transcript->RecordedLines(), other));
      ExpectVolumes(other, volumes);
    }
  }
}

// The side that is nearest to the old top is no top.
TEST(ReplayElsewhere, ThickensNoSideOfAHigherBlock) {
  Part recorded, other;
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  ASSERT_OK(AddBlock(recorded, 0));
  transcript->StartRecording();
  ASSERT_OK(Thicken(recorded, recorded->GetPart()->GetBodies().front(), 0));
  transcript->StopRecording();
  // The old top was at z = 2. In this block, which goes from 0 to 10, a side is 1 away from that
  // point and the real top 8.
  ASSERT_OK(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 2, 2, 10, {0, 0, 5})));
  // Both outcomes are accepted: a refusal leaves 2 * 2 * 10 = 40, and thickening the top gives 42.
  // A side taken by mistake would give 40 + 2 * 10 * 0.5 = 50.
  const bool isDone = transcript->ReplayLines(transcript->RecordedLines(), other).IsOk();
  ExpectVolumes(other, {isDone ? 42. : 40.});
  EXPECT_EQ(isDone, !!FaceAt(other->GetPart()->GetBodies().front(), {0, 0, 10.5}));
}

// Flat patterns take over parameters when a part is saved or shown, for which no line is written.
TEST(ReplayElsewhere, FindsFacesThoughFeaturesGotOtherNumbersSinceTheirBodyWasMade) {
  Part recorded, other;
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  transcript->StartRecording();
  ASSERT_OK(AddBlock(recorded, 0));
  // Splits the transcript: the lines up to here make the block, the later ones build on it.
  const size_t made = transcript->RecordedLines().size();
  const UloRef<QNxBody> body = recorded->GetPart()->GetBodies().front();
  ASSERT_OK(Thicken(recorded, body, 0));
  ASSERT_OK(ReplaceTop(recorded, body, 0));
  transcript->StopRecording();
  // A copy of its own, so that the iterators into it stay good when recording starts again.
  const std::vector<std::wstring> lines = transcript->RecordedLines();
  const auto rest = lines.begin() + static_cast<std::ptrdiff_t>(made);
  transcript->StartRecording();  // keeps what the first lines make
  ASSERT_OK(transcript->ReplayLines({lines.begin(), rest}, other));
  // Uses up seven ids between the two halves, so that later features get other numbers than in
  // recorded, while the body keeps the one it has.
  for (int i = 0; i < 7; ++i) other->GetPart()->GetFragment()->TakeNodeId();
  EXPECT_OK(transcript->ReplayLines({rest, lines.end()}, other));
  transcript->StopRecording();
  ExpectVolumes(other, Volumes(recorded));
}

// What a catalog feature consists of is copied, suppressed and moved by later lines.
TEST(ReplayElsewhere, FindsFeaturesThatWerePlaced) {
  const TestFolder folder;
  const std::wstring file = folder.File("block.vqe");
  {
    // In a scope of its own, so that this part is gone before its file is placed.
    Part source;
    ASSERT_OK(AddBlock(source, 0));
    ASSERT_OK(Thicken(source, source->GetPart()->GetBodies().front(), 0));
    QNxFeatureExtractionContext context;
    for (const UloRef<QNxFeature>& feature : source->GetPart()->GetAllFeatures()) context.AddFeature(feature);
    ASSERT_OK(context.IdentifyNodesToExtract());
    ASSERT_OK(source->ProcessNoTxnRequest(
        new KVxConsolidatedFeatureDocRequest(source->GetPart(), &context, file, L"Block", false)));
  }
  for (const bool pasted : {false, true}) {
    SCOPED_TRACE(pasted);
    Part recorded, other;
    ASSERT_OK(AddBlock(other, 9));
    GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
    transcript->StartRecording();
    ASSERT_OK(recorded->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest({.file = file, .pasted = pasted})));
    // The thickening was made last in source, so it is taken as the last feature of what was
    // placed.
    const UloRef<QNxNode> thicken(recorded->GetPart()->GetAllFeatures().back());
    KVxPasteBufferServer& buffer = *KVxPasteBufferServer::PasteBufferServer();
    KVxPasteBufferItem* copied = buffer.AddItemAndObserver(KVxPasteBufferItem::BuildItem(QNxNodes{thicken}), false);
    ASSERT_OK(recorded->ProcessChangeRequest(new KVxPasteFeatureRequest(copied, KVxPasteBufferItem::eSelected, {})));
    SuppressData data({thicken});
    ASSERT_OK(recorded->ProcessChangeRequest(new RQxSuppressRequest(&data)));
    transcript->StopRecording();
    // Clears the shared buffer, so that the replay has to get the copied feature from its lines
    // and not from what the recording left behind. The shutdown at the end does the same for the
    // next round.
    KVxPasteBufferServer::Shutdown();
    std::vector<double> volumes = Volumes(recorded);
    volumes.insert(volumes.begin(), kBlock);
    EXPECT_OK(transcript->ReplayLines(transcript->RecordedLines(), other)) << transcript->FailedLine();
    ExpectVolumes(other, volumes);
    KVxPasteBufferServer::Shutdown();
  }
}

// A face that was gone when its line was written has no place, which is not the origin.
TEST(ReplayElsewhere, TakesNoFaceForOneWithoutAPlace) {
  // Makes a cylinder at x, shells it with the face written as given and tells whether that was
  // done. Success must go with a loss of more than 1 in volume, so a refusal that changed the body
  // fails here, as does a success that did nothing.
  const auto shell = [](const wchar_t* face, double x) {
    Part part;
    EXPECT_OK(Replay(part, {L"RQxBaseCreateRequest | Shape = String \"Cylinder\" | Size = DoubleVect 2 3 | Position = "
                            L"Point3 " +
                            InLine(x) + L",0,0 |; 10"}));
    const double whole = Volumes(part).front();
    // ReplayNext is given no document, so it depends on the Replay before it.
    const HWxResult done = ReplayNext(
        L"Create Shell | Thickness = String \"2 mm\" | Type = Int 0 | Blank bodies = UloRefVect 11.3 | RemovedFaces = "
        L"ENTITYVect " +
        std::wstring(face) + L" | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 20");
    EXPECT_EQ(done.IsOk(), Volumes(part).front() < whole - 1);
    return done.IsOk();
  };
  EXPECT_FALSE(shell(L"5.7.4/99:11.3", 9));
  // At 9 the cylinder is away from the origin, so the place matches none of its faces. The same
  // text is accepted at 0.
  EXPECT_FALSE(shell(L"5.7.4@0,0,0/99:11.3", 9));  // from earlier releases
  EXPECT_TRUE(shell(L"5.7.4@0,0,0/99:11.3", 0));
  EXPECT_TRUE(shell(L"@0,0,0", 0));

  Part part;
  ASSERT_OK(Replay(
      part, {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 2 2 2 | Position = "
             L"Point3 0,0,1 |; 10",
             L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 20",
             L"RQxPolylineReq | Points = DoubleVect -2 -2 2 -2 2 2 -2 2 -2 -2 |; 21", L"NFxProfileCreateReq |; 22"}));
  // Kept past the cut below, because its name is asked for again once the face is gone.
  const ZOxFACE bottom = FaceAt(part->GetPart()->GetBodies().front(), {0, 0, 0});
  EXPECT_TRUE(zox::NameOf(bottom).HasPoint());
  // The 4 by 4 square covers the whole foot of the block, so a cut 0.5 deep takes the bottom face
  // away entirely.
  ASSERT_OK(
      ReplayNext(L"Create Extrusion | Profile = UloRef 23.1 | Distance = String \"5 mm\" | Operation = Int 2 | "
                 L"Bodies = UloRefVect 11.3 |; 23"));
  _GeomId name = zox::NameOf(bottom);
  EXPECT_FALSE(name.HasPoint());

  // Back when it is needed, it has one again.
  name.SetName(zox::get_all_faces(part->GetPart()->GetBodies().front()->GetModelerBody()).front().Name());
  PickList picks(zox::EntityKind::Face);
  picks.SetNames({name});
  std::vector<ZOxENTITY> found;
  ASSERT_OK(picks.Find(part->GetPart(), found));
  // Find has put the point into the names that the list keeps.
  EXPECT_TRUE(picks.Names().front().HasPoint());
}

#include "Request/Promote/PromoteRequest.h"

#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/Promote/RemoveEntitiesReq.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "others/ev/EVxNodes.h"
#include "qn/part/QNxAssembly.h"
#include "support/AssemblyFixture.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/entities/Entities.h"

using enum PromoteData::EOption;

// The part that follows stands twice in the assembly. An edit links it again from its other place: it must follow from
// there, not be torn between both.

TEST(LinkedTwice, FollowsFromThePlaceOfTheLastEdit) {
  Part source, target;
  ASSERT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 1, 1, 1)));
  source.Save();
  target.Save();
  Assembly assembly;
  const auto insert = [&](const Part& part, double x) {
    const auto instance = assembly.Insert(part.File(), WrgMatrix3d::translation({x, 0, 0}));
    return PromoteData::Occurrence{assembly->GetAssembly(), QNxPassiveOccPath(std::vector{instance->GetNodeId()})};
  };
  const auto from = insert(source, 0);
  for (const double x : {-10, -20}) {
    const auto into = insert(target, x);
    const std::vector<UloRef<QNxFeature>> features = target->GetPart()->GetAllFeatures();
    PromoteData data(target->GetPart());
    data.SetTargetOccurrence(into);
    data.AddQNxBodyTransf(source->GetPart()->GetBodies().back(), WrgMatrix3d::translation({-x, 0, 0}));
    data.AddBodyOccurrence(source->GetPart()->GetBodies().back(), from);
    data.Set(E_Promote | E_CrossPart | E_KeepOriginal | E_Associative);
    data.Set(E_Editing, !features.empty());
    if (!features.empty()) data.SetFeature(features.front());
    ASSERT_OK(target->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, true, false)));
  }
  UloTransaction update(L"Update");
  ASSERT_OK(assembly->GetAssembly()->UpdateComponent(false, nullptr));
  update.Commit();
  EXPECT_NEAR(MeasuresOf(target->GetPart()->GetBodies().back()).centre.x, 20, 1e-6);
  EXPECT_TRUE(target->GetPart()->GetAllFeatures().front()->IsHealthy());
}

// A linked copy shows the colours of its source. It gets a new one only when the shape changes, too.

TEST(LinkedColour, Follows) {
  Part source, target;
  AddStyles(source);
  ASSERT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 1, 1, 1)));
  source.Save();
  target.Save();
  Assembly assembly;
  const auto insert = [&](const Part& part) {
    return PromoteData::Occurrence{assembly->GetAssembly(), QNxPassiveOccPath(std::vector{assembly.Insert(part.File())->GetNodeId()})};
  };
  PromoteData data(target->GetPart());
  data.SetTargetOccurrence(insert(target));
  data.AddQNxBodyTransf(source->GetPart()->GetBodies().back(), {});
  data.AddBodyOccurrence(source->GetPart()->GetBodies().back(), insert(source));
  data.Set(E_Promote | E_CrossPart | E_KeepOriginal | E_Associative);
  ASSERT_OK(target->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, false, false)));
  ASSERT_OK(ColorFeature(source, source->GetPart()->GetAllFeatures().back(), L"Green"));
  UloTransaction update(L"Update");
  ASSERT_OK(assembly->GetAssembly()->UpdateComponent(false, nullptr));
  update.Commit();
  EXPECT_EQ(ShownColors(target, target->GetPart()->GetBodies().back()), "Green 6");
}

// A base feature of several bodies, joined or side by side, can be copied and pasted as one of a single body can.

TEST(CopiedBase, HasAllItsBodies) {
  for (const bool isComposite : {false, true}) {
    SCOPED_TRACE(isComposite);
    Part part;
    PromoteData data(part->GetPart());
    data.Set(E_Promote);
    data.Set(E_AsComposite, isComposite);
    data.AddBody(Block(1, 1, 1));
    ZOxBODY beside;
    ASSERT_OK(zox::make_cuboid(1, 1, 1, beside, {5, 0, 0}));
    data.AddBody(beside);
    ASSERT_OK(part->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, false, true)));
    QNxFeatureExtractionContext context;
    context.AddFeature(part->GetPart()->GetAllFeatures().back());
    ASSERT_OK(context.IdentifyNodesToExtract());
    const TestFolder folder;
    const std::wstring file = folder.File("copied.vqe");
    ASSERT_OK(part->ProcessNoTxnRequest(new KVxConsolidatedFeatureDocRequest(part->GetPart(), &context, file, L"Copied", false)));
    EXPECT_OK(part->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest({.file = file, .pasted = true})));
    ExpectVolumes(part, {2, 2});
  }
}

// A block is split into two solids, then loses its top: what is listed as a solid is closed, or the request is refused.

TEST(HalvesOfABase, AreNoOpenSolids) {
  Part part;
  ASSERT_OK(Replay(part, {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 3 2 |; 10)",
                          LR"(Create Split Feature | Split Method = Int 3 | Split Tool = Int 1)"
                          LR"( | Origin Work Plane = String "YZ Plane" | Blank Body = UloRef 11.3 |; 20)"}));
  PromoteData data(part->GetPart());
  data.AddFace(FaceAt(part->GetPart()->GetBodies().back(), {-1, 0, 1}));
  (void)part->ProcessChangeRequest(new RQxRemoveEntitiesCmdRequest(&data, part->GetPart()->GetAllFeatures().front()));
  for (const UloRef<QNxBody>& body : part->GetPart()->GetBodies()) {
    EXPECT_TRUE(!body->Present() || body->Present()->IsSolid() == (body->GetType() == OWx::eSolid));
  }
}

// Surfaces to stitch may come as bodies, without references to a collector: the stitched one goes into the collector of
// the request.

TEST(Stitched, AreAlsoSurfacesThatComeAsBodies) {
  Part part, source;
  const UloRef<OYxCollector> collector = part->AddConstructionGroup({});
  PromoteData data(part->GetPart());
  data.Set(PromoteData::E_Stitch);
  for (const double x : {0, 4}) {
    ASSERT_OK(source->ProcessChangeRequest(
        RQxBaseCreateRequest::Polygon(source->GetPart(), {{x, 0, 0}, {x + 4, 0, 0}, {x + 4, 4, 0}, {x, 4, 0}})));
    data.AddBody(zox::make_body(source->GetPart()->GetBodies().back()->Present()));
  }
  EXPECT_OK(part->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, collector, false, false)));
  EXPECT_EQ(collector->GetNumAllSurfs(), 1u);
}

// The same part comes twice into the construction environment. A face of the second body is promoted: a replay must take
// it from there, too.

TEST(CollectedBodies, AreToldApartInAReplay) {
  Part source, part;
  ASSERT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 1, 1, 1)));
  const auto collected = [](KVxPartDoc* document) {
    std::vector<UloRef<OYxCollector>> collectors;
    if (const auto all = document->GetExplicitEnvrInstanceNode()) all->GetCollectors(collectors);
    return collectors.empty() ? nullptr : collectors.front();
  };
  for (const double x : {0, 5}) {
    PromoteData data(part->GetPart());
    data.Set(E_Promote | E_CrossPart | E_KeepOriginal | E_ToCE);
    data.AddQNxBodyTransf(source->GetPart()->GetBodies().back(), WrgMatrix3d::translation({x, 0, 0}));
    data.SetDestination(UloRef<UloIDed>(collected(part)));
    ASSERT_OK(part->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, false, false)));
  }
  ExpectReplays(part, [&](KVxPartDoc* document) {
    std::vector<OYxRef> bodies;
    collected(document)->GetAllGeometries(bodies);
    PromoteData data(document->GetPart());
    data.Set(E_Promote);
    for (const OYxRef& body : bodies) data.AddOYRef(body);
    data.AddFace(FaceAt(bodies.back().GetTarget(), {5, 0, 0.5}));
    return document->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, false, false));
  });
  EXPECT_NEAR(MeasuresOf(part->GetPart()->GetBodies().back()).centre.x, 5, 1e-6);
}

// Bodies of two parts are promoted and recorded. When one of the parts is closed, a replay must fail, not bring in half,
// nor what another part has there.

TEST(ReplayedPromote, FailsWithoutOneOfItsParts) {
  Part first, second, part;
  PromoteData data(part->GetPart());
  data.Set(E_Promote | E_CrossPart | E_KeepOriginal | E_AsMultiSolids);
  for (Part* source : {&first, &second}) {
    ASSERT_OK((*source)->ProcessChangeRequest(RQxBaseCreateRequest::Block((*source)->GetPart(), 1, 1, 1)));
    source->Save();
    data.AddQNxBodyTransf((*source)->GetPart()->GetBodies().back(), {});
  }
  part.Save();
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  transcript.StartRecording();
  ASSERT_OK(part->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, false, false)));
  transcript.StopRecording();
  const std::vector<std::wstring> lines = transcript.RecordedLines();
  ExpectVolumes(part, {1, 1});
  part.Close();
  part.Open();
  second.Close();
  Part other;
  ASSERT_OK(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 2, 1, 1)));
  EXPECT_FALSE(transcript.ReplayLines(lines, part).IsOk());
  ExpectVolumes(part, {});
}

// Faces are taken from a solid that was joined of two: what was picked goes, nothing else, and nothing comes to light.

namespace {
void Join(Part& part, const ZOxBODY& a, const ZOxBODY& b) {
  PromoteData data(part->GetPart());
  data.Set(PromoteData::E_Promote);
  data.AddBody(a);
  data.AddBody(b);
  ASSERT_OK(part->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, false, false)));
}
HWxResult Remove(Part& part, const std::vector<ZOxFACE>& faces) {
  PromoteData data(part->GetPart());
  for (const ZOxFACE& face : faces) data.AddFace(face);
  return part->ProcessChangeRequest(new RQxRemoveEntitiesCmdRequest(&data, part->GetPart()->GetAllFeatures().back()));
}
}  // namespace

// Two blocks make a box of 8 x 3 x 2, whose sides run over both. All but the left side of 3 x 2 goes.
TEST(JoinedSolid, KeepsOnlyTheFaceThatWasNotPicked) {
  Part part;
  ZOxBODY left, right;
  ASSERT_OK(zox::make_cuboid(4, 3, 2, left, {2, 0, 0}));
  ASSERT_OK(zox::make_cuboid(4, 3, 2, right, {6, 0, 0}));
  Join(part, left, right);
  const UloRef<QNxBody> box = part->GetPart()->GetBodies().back();
  ASSERT_EQ(box->Present()->Faces().size(), 6u);
  std::vector<ZOxFACE> faces;
  for (const WrgPoint3d& at : std::vector<WrgPoint3d>{{8, 0, 0}, {4.1, 0, 1}, {4.1, 0, -1}, {4.1, 1.5, 0}, {4.1, -1.5, 0}}) {
    faces.push_back(FaceAt(box, at));
  }
  ASSERT_OK(Remove(part, faces));
  EXPECT_NEAR(MeasuresOf(box).area, 6, 1e-6);
  EXPECT_NEAR(MeasuresOf(box).volume, 0, 1e-6) << "half of the box is still there";
}

TEST(JoinedSolid, ShowsNothingWhenAllOfItsFacesGo) {
  Part part;
  Join(part, Block(4, 4, 4), Block(1, 1, 1));  // the second lies within the first
  ASSERT_OK(Remove(part, zox::get_all_faces(part->GetPart()->GetBodies().back()->GetModelerBody())));
  ExpectVolumes(part, {});
}

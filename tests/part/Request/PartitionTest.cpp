/*
 * Cuts a block in two with a plane, joins the halves by tapered posts and matching holes, and
 * checks the result chiefly by volumes. Inputs fills a PartitionData, Create runs the request and
 * puts the new feature into that data, Read gets the stored inputs back and Edit sends changed
 * ones, so Read and Edit need a feature from an earlier Create. Sizes go in as text with units and
 * are checked in centimetres: a post of "4 mm" has a radius of 0.2. RandomPartition makes, edits
 * and takes apart partitions by random choice.
 */
#include <numbers>

#include "Request/CombineRequest.h"
#include "Request/PartRequests.h"
#include "Request/Partition/PartitionRequest.h"
#include "Request/Thicken/ThickenRequest.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxUpdate.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/node/QNxUserActionRestrictionsAttr.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Bodies.h"
#include "support/InLine.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "support/StoredForm.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// Of a post or hole.
double Peg(double radius, double depth, double taper = -5) {
  // The volume of a cone cut off at the top: the taper, in degrees, narrows the radius over the
  // depth. Peg(0.2, 0.5) has a top radius of about 0.156 and a volume of about 0.050.
  const double top = radius + depth * std::tan(taper * std::numbers::pi / 180);
  return std::numbers::pi * depth / 3 * (radius * radius + radius * top + top * top);
}

// A block of 10 × 6 × 4 about the origin.
struct Partition : testing::Test {
  Partition() { EXPECT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 6, 4))); }

  // The points are given at z = 0 and SetOffset then carries them to the plane at z = 0.5. Points
  // that a test adds after that are given on the plane itself.
  static PartitionData Inputs(KVxPartDoc* document) {
    PartitionData data(document->GetPart());
    data.SetBody(document->GetPart()->GetSolidBodies().front());
    data.SetBasePlane(UloRef<QNxPlane>(YLxWorkFeature::FindInOrigin(document->GetPart(), L"XY Plane")));
    data.SetPostDiameter(L"4 mm");
    data.SetDepth(L"5 mm");
    data.AddPoint({3, 2, 0}, {});
    data.AddPoint({-3, 2, 0}, {});
    data.AddPoint({0, -2, 0}, {});
    data.SetOffset(L"5 mm");
    return data;
  }
  static HWxResult Create(KVxPartDoc* document, PartitionData& data) {
    // The smart pointer keeps the request alive past its run, since the new feature is fetched
    // from it. On failure HWX_TRY returns first and the data gets no feature.
    SmartPtr<KVxCreatePartitionRequest> request = new KVxCreatePartitionRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(request));
    data.SetPartitionFeature(request->GetFeature());
    return {};
  }
  static PartitionData Read(KVxPartDoc* document, const UloRef<QNxPartitionFeature>& partition) {
    PartitionData data(document->GetPart());
    data.SetPartitionFeature(partition);
    EXPECT_OK(document->ProcessNoTxnRequest(new KVxPartitionReadDataRequest(&data)));
    return data;
  }
  static HWxResult Edit(KVxPartDoc* document, PartitionData& data) {
    return document->ProcessChangeRequest(new KVxEditPartitionRequest(&data));
  }
  // Of the front half, with holes, and the one behind it, with posts.
  void ExpectHalves(double height, int pegs, double radius = 0.2, double depth = 0.5) {
    // The base area is 10 * 6 = 60 and the block spans z from -2 to 2, so a cut at 0.5 gives 90
    // and 150. Holes are 1.05 times the posts in radius and in depth.
    ExpectVolumes(part, {60 * (2 - height) - pegs * Peg(1.05 * radius, 1.05 * depth),
                         60 * (2 + height) + pegs * Peg(radius, depth)});
  }

  Part part;
};
}  // namespace

TEST_F(Partition, CutsABodyIntoHalvesThatFit) {
  PartitionData data = Inputs(part);
  EXPECT_EQ(data.GetPoints().front().point, WrgPoint3d(3, 2, 0.5));
  EXPECT_EQ(data.GetHoleDiameter(), L"4.200 mm");
  ASSERT_OK(Create(part, data));
  ExpectHalves(0.5, 3);
  const UloRef<QNxPartitionFeature> partition = data.GetPartitionFeature();
  EXPECT_TRUE(partition->GetPlane() && partition->GetSketch() && partition->GetSplit());
  EXPECT_TRUE(partition->GetPost() && partition->GetHole());
  EXPECT_EQ(ShownTree(part).find("Split"), std::string::npos) << "stands below the partition, unseen";
  ExpectStored(part);
}

TEST_F(Partition, StandsOnAFaceToo) {
  PartitionData data = Inputs(part);
  const ZOxFACE top = FaceAt(data.GetBody(), {1, 1, 2});
  data.SetBasePlane(top);
  EXPECT_FALSE(data.GetInputPlane());
  // From the top face at z = 2 the offset of -15 mm leads to the same plane, z = 0.5. Flipping
  // gives the posts to the front half and the holes to the one behind.
  data.SetOffset(L"-15 mm");
  data.SetFlipped(true);
  ASSERT_OK(Create(part, data));
  ExpectVolumes(part, {90 + 3 * Peg(0.2, 0.5), 150 - 3 * Peg(0.21, 0.525)});

  PartitionData read = Read(part, data.GetPartitionFeature());
  EXPECT_FALSE(read.GetInputPlane());
  WrgPlane plane;
  ASSERT_TRUE(read.GetPlane(plane));
  EXPECT_NEAR(plane.pointOnPlane().z, 0.5, 1e-9);
  EXPECT_TRUE(read.IsFlipped());
  EXPECT_EQ(read.GetBody(), data.GetBody());
  ASSERT_EQ(read.GetPoints().size(), 3u);
  EXPECT_EQ(read.GetPoints().front().point, WrgPoint3d(3, 2, 0.5));
}

TEST_F(Partition, IsEdited) {
  PartitionData data = Inputs(part);
  data.GetPoints().clear();
  ASSERT_OK(Create(part, data));
  ExpectVolumes(part, {90, 150});
  const UloRef<QNxPartitionFeature> partition = data.GetPartitionFeature();
  EXPECT_FALSE(partition->GetSketch());

  data.AddPoint({3, 2, 0.5}, {});
  data.AddPoint({-3, 2, 0.5}, {});
  ASSERT_OK(Edit(part, data)) << "the first posts";
  ExpectHalves(0.5, 2);

  // Read anew before each edit from here on, since the data would otherwise carry over what a
  // refused edit had set.
  data = Read(part, partition);
  data.SetOffset(L"0 mm");
  data.SetDepth(L"4 mm");
  data.SetPostDiameter(L"6 mm");
  ASSERT_OK(Edit(part, data)) << "other sizes";
  ExpectHalves(0, 2, 0.3, 0.4);

  data = Read(part, partition);
  data.GetPoints().front().point = {4, 0, 0};
  data.AddPoint({0, 0, 0}, {});
  ASSERT_OK(Edit(part, data)) << "one moves, one comes";
  ExpectHalves(0, 3, 0.3, 0.4);
  EXPECT_TRUE(FaceAt(partition->GetSplit()->GetOutputBodies()[1], {4, 0, 0.4}));

  data = Read(part, partition);
  data.GetPoints().front().point = {40, 0, 0};
  EXPECT_EQ(Edit(part, data).Code(), 0xE04B640D) << "one would stand beside the body";
  data = Read(part, partition);
  // Posts 4 cm across need that much room, but the centres at (-3, 2) and (0, 0) are about 3.6
  // apart.
  data.SetPostDiameter(L"4 cm");
  EXPECT_EQ(Edit(part, data).Code(), 0xE04B640F) << "they would meet";
  ExpectHalves(0, 3, 0.3, 0.4);

  data = Read(part, partition);
  // The next edit changes the diameter once more, to show that the posts left still follow it
  // without the one erased here.
  data.GetPoints().erase(data.GetPoints().begin());
  ASSERT_OK(Edit(part, data)) << "the one with the dimensions goes";
  ExpectHalves(0, 2, 0.3, 0.4);
  data = Read(part, partition);
  data.SetPostDiameter(L"5 mm");
  ASSERT_OK(Edit(part, data));
  ExpectHalves(0, 2, 0.25, 0.4);

  data = Read(part, partition);
  data.SetFlipped(true);
  ASSERT_OK(Edit(part, data));
  ExpectVolumes(part, {120 + 2 * Peg(0.25, 0.4), 120 - 2 * Peg(0.2625, 0.42)});

  data = Read(part, partition);
  data.GetPoints().clear();
  const std::string withPosts = ShownTree(part);
  ASSERT_OK(Edit(part, data)) << "none is left";
  ExpectVolumes(part, {120, 120});
  EXPECT_FALSE(partition->GetPost());
  EXPECT_EQ(ShownTree(part), withPosts) << "the sketch stays below the partition";

  data = Read(part, partition);
  data.SetFlipped(false);
  data.AddPoint({1, 1, 0}, {});
  data.SetPostDiameter(L"6 mm");
  data.SetDepth(L"4 mm");
  ASSERT_OK(Edit(part, data)) << "one comes back";
  ExpectHalves(0, 1, 0.3, 0.4);
  EXPECT_EQ(ShownTree(part), withPosts);
  ExpectStored(part);
}

// What stands on it may be lost, but never goes on to another post.
TEST_F(Partition, APostThatGoesLeavesTheOthersWhatStandsOnThem) {
  // Puts a disc on each post in turn and tries the removal of each post, nine pairs in all.
  // Removing another post must succeed and leave the disc healthy. Removing the one below may fail
  // or leave the disc null, but a disc that remains must be in its old place.
  PartitionData data = Inputs(part);
  ASSERT_OK(Create(part, data));
  const UloRef<QNxPart> model = part->GetPart();
  const UloRef<QNxPartitionFeature> partition = data.GetPartitionFeature();
  const UloRef<QNxBody> half = partition->GetSplit()->GetOutputBodies()[1];
  const size_t count = data.GetPoints().size();
  for (size_t stands = 0; stands < count; ++stands) {
    const WrgPoint3d top = data.GetPoints()[stands].point + WrgVector3d(0, 0, 0.5);
    ThickenData thicken(model);
    auto* faces = new ThickenFacesOffset(model);
    faces->SetFaces({FaceAt(half, top)});
    faces->SetOffset(L"1 mm");
    thicken.AddFacesSet(faces);
    thicken.SetBoolOp(QNxOperationEnum::E_Base);
    const SmartPtr<RQxCreateThickenRequest> made = new RQxCreateThickenRequest(&thicken);
    ASSERT_OK(part->ProcessChangeRequest(made));
    const UloRef<QNxBody> disc = made->GetFeature()->GetOutputBody();
    for (size_t goes = 0; goes < count; ++goes) {
      SCOPED_TRACE(testing::Message() << "on post " << stands << ", without " << goes);
      PartitionData read = Read(part, partition);
      read.GetPoints().erase(read.GetPoints().begin() + static_cast<std::ptrdiff_t>(goes));
      const bool isDone = Edit(part, read).IsOk();
      if (stands != goes) {
        EXPECT_TRUE(isDone && made->GetFeature()->IsHealthy());
      }
      // The disc is 1 mm thick, so its centre is 0.05 above the face that it stands on.
      const WrgPoint3d middle = MeasuresOf(disc).centre, then = top + WrgVector3d(0, 0, 0.05);
      EXPECT_TRUE(disc->IsNull() || middle.isEqualTo(then, {1e-6, 1e-6})) << middle.x << ", " << middle.y;
      // A refused edit left nothing to undo; an undo here would take away the disc instead.
      if (isDone) {
        ASSERT_TRUE(part->Undo());
      }
    }
    ASSERT_TRUE(part->Undo());
  }
}

// Above all that the partition is made of, which has no rows of its own.
TEST_F(Partition, FeaturesMoveToThePlaceAboveIt) {
  const UloRef<QNxPart> model = part->GetPart();
  const UloRef<QNxBody> body = model->GetSolidBodies().front();
  // The bar is 9 tall and sticks out of the block, which is 4 tall, so the cut goes right through.
  // It misses the posts, which stand outside its 1 by 1 section.
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 1, 1, 9)));
  CombineData cut(model);
  cut.SetBlankBody(body);
  cut.SetToolBodies({model->GetSolidBodies().back()});
  cut.SetOperation(CombineData::E_Cut);
  const SmartPtr<RQxCombineCreateRequest> combine = new RQxCombineCreateRequest(&cut);
  ASSERT_OK(part->ProcessChangeRequest(combine));
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 1, 1, 1, {20, 0, 0})));
  // Taken before the partition is made, so it is the small block. The cut is to be moved right
  // behind it, which is just above the partition.
  const UloRef<QNxFeature> last = model->GetAllFeatures().back();
  PartitionData data = Inputs(part);
  ASSERT_OK(Create(part, data));
  const std::vector<double> volumes = Volumes(part);
  ASSERT_EQ(volumes.size(), 3u);
  const SmartPtr<RQxDoBrowserReorderSurgery> move = new RQxDoBrowserReorderSurgery;
  move->SetRequestData(model, combine->GetFeature(), combine->GetFeature(), last, QNxBrowserUtil::eAfter);
  ASSERT_OK(part->ProcessChangeRequest(move));
  ExpectVolumes(part, volumes);
  ExpectStored(part);
}

TEST_F(Partition, GetsItsFirstPostsThoughAHalfIsUsedUpSince) {
  PartitionData first = Inputs(part);
  const std::vector<PartitionData::PointData> points = first.GetPoints();
  first.GetPoints().clear();
  ASSERT_OK(Create(part, first));
  PartitionData second = Inputs(part);
  // The second partition cuts the rear half, z from -2 to 0.5, at -0.5. That leaves 60 * 1 in the
  // middle and 60 * 1.5 behind, next to the 90 in front.
  second.SetBody(first.GetPartitionFeature()->GetSplit()->GetOutputBodies()[1]);
  second.GetPoints().clear();
  second.SetOffset(L"-5 mm");
  ASSERT_OK(Create(part, second));
  ExpectVolumes(part, {90, 60, 90});
  const std::string before = ShownTree(part);

  first.GetPoints() = points;
  ASSERT_OK(Edit(part, first));
  ExpectVolumes(part, {90 - 3 * Peg(0.21, 0.525), 60 + 3 * Peg(0.2, 0.5), 90});
  // The posts belong to a half that the second partition has already cut, so what is new has to
  // stand above Partition2, and the rows from there on must be the same as before.
  const std::string tree = ShownTree(part);
  EXPECT_LT(tree.rfind("Partition1"), tree.rfind("Partition2"));
  EXPECT_TRUE(tree.ends_with(before.substr(before.rfind("Partition2")))) << tree;
  ExpectStored(part);
}

TEST_F(Partition, ComesApart) {
  PartitionData data = Inputs(part);
  ASSERT_OK(Create(part, data));
  const UloRef<QNxArc2> hole = data.GetPartitionFeature()->GetHoleCircles().front();
  // While the partition stands, the circles of the holes carry a restriction on user actions;
  // taking it apart has to lift that but leave the bodies alone.
  EXPECT_TRUE(hole->FindAttribute<QNxUserActionRestrictionsAttr>());
  const std::vector<UloRef<QNxPartitionFeature>> none;
  EXPECT_EQ(part->ProcessChangeRequest(new KVxExplodePartitionRequest(none)).Code(), 0xE04B640B);
  ASSERT_OK(part->ProcessChangeRequest(new KVxExplodePartitionRequest({data.GetPartitionFeature()})));
  EXPECT_FALSE(data.GetPartitionFeature().HasTarget());
  EXPECT_FALSE(hole->FindAttribute<QNxUserActionRestrictionsAttr>());
  ExpectHalves(0.5, 3);
  const std::string tree = ShownTree(part);
  EXPECT_TRUE(tree.ends_with(R"(
  Work Plane1
  Sketch2
  Split1
    Solid1
  Extrusion1
  Extrusion2
  End of Part)"))
      << tree;
  ExpectStored(part);
}

TEST_F(Partition, IsUndoneAndReplayed) {
  ExpectUndone(part, [](KVxPartDoc* document) {
    PartitionData data = Inputs(document);
    return Create(document, data);
  });
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    PartitionData data = Inputs(document);
    data.SetBasePlane(FaceAt(data.GetBody(), {1, 1, 2}));
    // From the top face at z = 2 the cut comes to z = 1, so the points given below have that
    // height. Create makes three posts and the edit adds one, hence four at the end.
    data.SetOffset(L"-10 mm");
    HWX_TRY(Create(document, data));
    data = Read(document, data.GetPartitionFeature());
    data.GetPoints().front().point = {4, 0, 1};
    data.AddPoint({0, 0, 1}, {});
    HWX_TRY(Edit(document, data));
    return document->ProcessChangeRequest(new KVxExplodePartitionRequest({data.GetPartitionFeature()}));
  });
  ExpectHalves(1, 4);
}

TEST_F(Partition, RefusesWhatItCannotDo) {
  // Several cases share the code 0xE04B640B, so the place, compared with Line() of the result,
  // tells them apart. The block ends at z = 2, so an offset of 5 cm misses it; x = 9 is beyond its
  // end at 5; and x = 3.3 is 0.3 from the post at 3, less than their width of 0.4.
  const struct {
    const char* name;
    void (*change)(PartitionData& data);
    std::uint32_t code;
    int place;
  } cases[] = {
      {"no base plane", [](PartitionData& data) { data.SetBasePlane(UloRef<QNxPlane>()); }, 0xE04B640B, 304},
      {"no body", [](PartitionData& data) { data.SetBody({}); }, 0xE04B640B, 289},
      {"plane beside the body", [](PartitionData& data) { data.SetOffset(L"5 cm"); }, 0xE04B640E, 343},
      {"no such parameter", [](PartitionData& data) { data.SetPostDiameter(L"width"); }, 0xE04B640B, 1246},
      {"no number", [](PartitionData& data) { data.SetTolerance(L"1 mm"); }, 0xE04B640B, 1216},
      {"a post that stands off",
       [](PartitionData& data) {
         data.AddPoint({9, 0, 0.5}, {});
       },
       0xE04B640D, 1357},
      {"posts that meet",
       [](PartitionData& data) {
         data.AddPoint({3.3, 2, 0.5}, {});
       },
       0xE04B640F, 1250},
  };
  // Taken once ahead of the loop: a refused create must leave the database just as it was.
  const StoredForm before(*part->GetUloDb());
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    PartitionData data = Inputs(part);
    test.change(data);
    const HWxResult result = Create(part, data);
    EXPECT_EQ(result.Code(), test.code) << std::hex << result.Code();
    EXPECT_EQ(result.Line(), test.place);
    EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
  }
  PartitionData nothing(part->GetPart());
  EXPECT_EQ(part->ProcessNoTxnRequest(new KVxPartitionReadDataRequest(&nothing)).Line(), 473);
  EXPECT_EQ(Edit(part, nothing).Line(), 639);
}

TEST_F(Partition, KeepsTheDiameterOfItsHolesUpToDate) {
  // The hole is the post times the tolerance: 10 * 1.05 = 10.5, then 10 * 1.1 = 11. A text that
  // cannot be worked out is kept as the post diameter, while the hole stays at its last good
  // value.
  PartitionData data(part->GetPart());
  EXPECT_EQ(data.GetPostDiameter(), L"10 mm");
  EXPECT_EQ(data.GetHoleDiameter(), L"10.500 mm");
  data.SetTolerance(L"1.1");
  EXPECT_EQ(data.GetHoleDiameter(), L"11.000 mm");
  data.SetPostDiameter(L"width");  // there is none
  EXPECT_EQ(data.GetPostDiameter(), L"width");
  EXPECT_EQ(data.GetHoleDiameter(), L"11.000 mm");
  data.SetPostDiameter(L"0 mm");
  EXPECT_EQ(data.GetHoleDiameter(), L"0.000 mm");
  data.SetPostDiameter(L"20 mm");
  data.SetTolerance(L"0");
  data.SetPostDiameter(L"0 mm");
  EXPECT_EQ(data.GetHoleDiameter(), L"0.000 mm");
  // With a base plane the points follow the offset; there is none here, so this one stays where it
  // was put.
  data.AddPoint({1, 1, 1}, {});
  WrgPlane plane;
  EXPECT_FALSE(data.GetBasePlane(plane));
  data.SetOffset(L"1 cm");
  EXPECT_EQ(data.GetPoints().front().point, WrgPoint3d(1, 1, 1)) << "nowhere to stand on";
}

// It shows what there is.
TEST_F(Partition, IsPreviewedWhateverIsMissing) {
  // Takes a pointer so that null data can be tried as well. In a preview a post off the body or a
  // missing body is no error, though the same inputs are refused in RefusesWhatItCannotDo.
  const auto preview = [&](PartitionData* data) {
    const SmartPtr<KVxCreatePartitionRequest> request = new KVxCreatePartitionRequest(data);
    request->SetExecutingForPreview(true);
    return part->ProcessChangeRequest(request);
  };
  PartitionData data = Inputs(part);
  EXPECT_OK(preview(&data));
  ExpectHalves(0.5, 3);
  ASSERT_TRUE(part->Undo());
  data.AddPoint({9, 0, 0.5}, {});
  EXPECT_OK(preview(&data)) << "with a post that stands off";
  ASSERT_TRUE(part->Undo());
  data.SetBody({});
  EXPECT_OK(preview(&data));
  EXPECT_OK(preview(nullptr));
  EXPECT_EQ(part->ProcessChangeRequest(new KVxCreatePartitionRequest).Line(), 174);
  EXPECT_EQ(part->ProcessChangeRequest(new KVxEditPartitionRequest).Line(), 639);
}

TEST_F(Partition, LeavesNothingToUpdate) {
  PartitionData data = Inputs(part);
  ASSERT_OK(part->ProcessChangeRequest(new KVxCreatePartitionRequest(&data)));
  EXPECT_FALSE(part->Interfaces()->Find<IFxUpdate>(HWxGuidForIFxUpdate())->NeedsUpdate());
}

namespace {
struct RandomPartition : RandomSteps {
  using RandomSteps::RandomSteps;

  void Partition() {
    PartitionData data(part_->GetPart());
    data.SetBody(AnyBody());
    data.SetBasePlane(InOrigin<QNxPlane>(L"XY Plane"));
    Choose(data);
    Do(new KVxCreatePartitionRequest(&data));
  }

  void EditPartition() {
    std::vector<UloRef<QNxPartitionFeature>> partitions;
    for (const UloRef<QNxNode>& node : part_->GetPart()->GetFragment()->GetNodes()) {
      if (const UloRef<QNxPartitionFeature> partition(node); partition) partitions.push_back(partition);
    }
    lacksFeature_ = partitions.empty();
    PartitionData data(part_->GetPart());
    data.SetPartitionFeature(Any(partitions));
    if (!partitions.empty()) (void)part_->ProcessQueryRequest(new KVxPartitionReadDataRequest(&data));
    Choose(data);
    // The partition is taken apart when Below(4) gives 0 and there is one; without one the edit is
    // sent even so.
    Below(4) || partitions.empty() ? Do(new KVxEditPartitionRequest(&data))
                                   : Do(new KVxExplodePartitionRequest({data.GetPartitionFeature()}));
  }

 private:
  // Some posts come, some go.
  void Choose(PartitionData& data) {
    const WrgPoint3d middle = MiddleOf(data.GetBody());
    if (!data.GetPoints().empty() && Below(2)) data.GetPoints().pop_back();
    // Posts are 0, 0.4 or 0.8 from the middle and at most 3 mm wide, so neighbours fit side by
    // side, but two may land on the same spot.
    for (int post = Below(3); post > 0; --post) data.AddPoint(middle + WrgVector3d(0.4 * Below(3), 0, 0), {});
    // The offset counts from the XY plane, so starting from the height of the middle keeps the cut
    // close to the middle of the body.
    data.SetOffset(InLine(middle.z + 0.1 * Below(3)) + L" cm");
    data.SetPostDiameter(std::to_wstring(1 + Below(3)) + L" mm");
    data.SetDepth(std::to_wstring(1 + Below(3)) + L" mm");
    data.SetFlipped(Below(3) == 0);
  }
};
const RandomStep kRandom[] = {{"partition", 2, &RandomPartition::Partition},
                              {"edit partition", 1, &RandomPartition::EditPartition}};
}  // namespace

/*
 * Moves features that were placed from a catalog file to other faces, bodies, planes and axes, and
 * checks what comes along. The fixture authors two bosses to a file and places them on the first
 * of two cubes; a move sends the same kind of request again, with the placed feature in it and new
 * inputs instead of a file. Volumes show which body carries the bosses, and bounding boxes show
 * the direction in which they point. Several tests make their moves one after another on the same
 * part, so each starts where the last one ended. A random step at the end mixes such moves with
 * other requests.
 */
#include <numbers>

#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/CopyPaste/CopyPasteFeatureData.h"
#include "Request/SuppressReq.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/YLxWorkFeature.h"
#include "zo/entities/Entities.h"

namespace {
using Lines = std::vector<std::wstring>;

// A boss of 3 × 2 × 2 on a block, with a bore of 1 in its end and a second boss beside it along the X axis
const Lines kBosses = {
    L"RQxPolylineReq | Points = DoubleVect 0 0 9 0 9 6 0 6 0 0 |; 10",
    L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "4 cm" | Operation = Int 1 |; 12)",
    LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
    L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @4,3,4 |; 21",
    L"RQxPolylineReq | Points = DoubleVect 1 1 4 1 4 3 1 3 1 1 |; 22",
    L"NFxProfileCreateReq |; 23",
    LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "tall = 2 cm" | Operation = Int 3 | )"
    L"Bodies = UloRefVect 13.2 |; 24",
    LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
    L"RQxReattachPartSketchRequest | Sketch = UloRef 31.1 | Face = ENTITY @4,2,5 |; 31",
    L"RQxPolylineReq | Points = DoubleVect 1.5 4.5 2.5 4.5 2.5 5.5 1.5 5.5 1.5 4.5 |; 32",
    L"NFxProfileCreateReq |; 33",
    LR"(Create Extrusion | Profile = UloRef 34.1 | Distance = String "1 cm" | Reverse = Bool true | )"
    L"Operation = Int 2 | Bodies = UloRefVect 13.2 |; 34",
    LR"(Create Rectangular Pattern | Features = UloRefVect 25.1 | Origin Direction = String "X Axis" | )"
    LR"(Count = String "2" | Spacing = String "4 cm" |; 40)"};

// The members below are initialised before the constructor body runs, and file needs folder, so
// their order matters. The checks are EXPECT because ASSERT cannot be used in a constructor.
struct CatalogMove : testing::Test {
  CatalogMove() {
    Part source;
    EXPECT_OK(Replay(source, kBosses));
    // The block has 9 × 6 × 4 = 216. The bored boss adds 12 - 1 and its neighbour 12, as the
    // pattern repeats the extrusion without the bore: 23 in all.
    ExpectVolumes(source, {216 + 23});
    QNxFeatureExtractionContext context;
    const auto features = source->GetPart()->GetAllFeatures();
    // Counting from 1 leaves out the block. The bosses then lack the face they stand on, and the
    // file asks for it as an input.
    for (size_t i = 1; i < features.size(); ++i) EXPECT_TRUE(context.AddFeature(features[i]));
    EXPECT_OK(context.IdentifyNodesToExtract());
    EXPECT_OK(source->ProcessNoTxnRequest(
        new KVxConsolidatedFeatureDocRequest(source->GetPart(), &context, file, L"Bosses", false)));
    // Two cubes, with the bosses on top of the first
    for (const double x : {0., 30.}) {
      EXPECT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 20, 20, 20, {x, 0, 0})));
    }
    EXPECT_OK(part->ProcessChangeRequest(
        new KVxCompositeCatalogPlaceRequest({.file = file, .inputs = On(part, 0, {0, 0, 10})})));
    // Each cube has 20 × 20 × 20 = 8000, and the bosses add their 23 to the first.
    ExpectVolumes(part, {8023, 8000});
  }
  static TemplateInputs On(KVxPartDoc* document, size_t body, const WrgPoint3d& face) {
    // An input can hold an expression, a node or the name of an entity. Only the last is filled
    // here, under the label that the file uses for the face.
    return {{L"Face1", {{}, {}, zox::NameOf(FaceAt(document->GetPart()->GetBodies()[body], face))}}};
  }
  // Finds the first feature that carries the attribute of placed nodes. The result is null if
  // there is none, for instance while nothing is placed.
  static UloRef<QNxFeature> Placed(KVxPartDoc* document) {
    for (const UloRef<QNxFeature>& feature : document->GetPart()->GetAllFeatures()) {
      if (feature->FindAttribute<QNxPlacedNodesAttribute>()) return feature;
    }
    return {};
  }
  // Giving the feature turns placing into moving, and no file is needed then. Being static and
  // public, this also serves the tests outside the fixture.
  static HWxResult Move(KVxPartDoc* document, const TemplateInputs& inputs, const std::vector<double>& offset = {}) {
    return document->ProcessChangeRequest(
        new KVxCompositeCatalogPlaceRequest({.inputs = inputs, .offset = offset, .feature = Placed(document)}));
  }

  TestFolder folder;
  std::wstring file = folder.File("bosses.vqe");
  Part part;
};
}  // namespace

TEST_F(CatalogMove, APlacedFeatureGoesToAnotherFaceOrBody) {
  const struct {
    size_t body;
    WrgPoint3d face;
    // The offsets keep the bosses, which take up 7 × 2 of the face, inside its 20 × 20. Otherwise
    // the size checked below would grow.
    std::vector<double> offset;
  } cases[] = {{0, {10, 0, 0}, {}},
               {0, {0, -10, 0}, {-9, 0}},
               {1, {30, 0, 10}, {22, 1, 0.1}},
               {1, {20, 0, 0}, {0, 0}},
               {0, {0, 0, -10}, {}}};
  for (const auto& [body, face, offset] : cases) {
    SCOPED_TRACE(testing::Message() << face.x << ' ' << face.y << ' ' << face.z);
    // The face is looked up in the document that is passed in, so the same move can be made in
    // whichever document the helper uses.
    const auto move = [&](KVxPartDoc* document) { return Move(document, On(document, body, face), offset); };
    ExpectUndone(part, move);
    ExpectReplays(part, move);
    // The 23 must have left the old body completely and reached the chosen one.
    ExpectVolumes(part, {body == 0 ? 8023. : 8000., body == 0 ? 8000. : 8023.});
    const BBox box = zox::get_entity_box(part->GetPart()->GetBodies()[body]->GetModelerBody());
    const WrgVector3d size = box.Max() - box.Min();
    // Bosses of height 2 stick out on exactly one side, so the three sizes add up to 20 + 20 + 22
    // = 62 whichever face was chosen. The third offset value of 0.1 must not change that.
    EXPECT_NEAR(size.x + size.y + size.z, 62, 1e-6);
    ExpectStored(part);
  }
}

// What dialogs do with a feature that is only looked at
TEST_F(CatalogMove, StaysWhenNothingElseIsSelected) {
  ASSERT_OK(Move(part, On(part, 0, {10, 0, 0}), {1, 2}));
  YLxCatalogPlacementData data;
  // The data is read back from the feature itself and sent again unchanged, so the offset of the
  // move before has to be in it.
  ASSERT_TRUE(KVxPlaceCatalogSrvUtil::InitUKestrelEdit(Placed(part), data, false));
  EXPECT_EQ(data.offset, (std::vector<double>{1, 2}));
  const BBox before = zox::get_entity_box(part->GetPart()->GetBodies()[0]->GetModelerBody());
  ASSERT_OK(part->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest(data)));
  const BBox after = zox::get_entity_box(part->GetPart()->GetBodies()[0]->GetModelerBody());
  // Volumes would not show a shift on the same face, so the corners of the box are compared.
  EXPECT_TRUE(before.Min().isEqualTo(after.Min()) && before.Max().isEqualTo(after.Max()));
}

TEST_F(CatalogMove, CannotStandOnItself) {
  ExpectUndone(part, [](KVxPartDoc* document) {
    // The cube ends at z = 10 and the boss is 2 high, so this point lies on the end of the boss
    // itself. The move has to fail with this code and leave the part as it was.
    const HWxResult moved = Move(document, On(document, 0, {2.5, 2, 12}));
    EXPECT_EQ(moved.Code(), 0xE04BF2B3u);
    return moved;
  });
}

// With its body, and also when one of its features is selected beside it. One that is switched off would be missing
// without a word.
TEST_F(CatalogMove, IsCopiedAsAWhole) {
  const UloRef<QNxNode> block(part->GetPart()->GetAllFeatures().front()),
      pattern(part->GetPart()->GetAllFeatures().back());
  EXPECT_EQ(KVxPasteBufferItem::BuildItem(QNxNodes{block})->GetDependentNodes().size(), 4u);
  QNxFeatureExtractionContext alone, beside;
  EXPECT_TRUE(alone.AddFeature(Placed(part)));
  EXPECT_TRUE(beside.AddFeature(pattern) && beside.AddFeature(Placed(part)));
  // The pattern belongs to the placed feature already, so selecting both must give the same
  // features as selecting the placed one alone.
  EXPECT_EQ(beside.GetFeatures(), alone.GetFeatures());
  SuppressData data({pattern});
  ASSERT_OK(part->ProcessChangeRequest(new RQxSuppressRequest(&data)));
  // One suppressed member is enough for the whole placed feature to be refused.
  EXPECT_FALSE(QNxFeatureExtractionContext().AddFeature(Placed(part)));
}

// A peg on a boss keeps its face, as long as that stays on the same body.
TEST_F(CatalogMove, TakesAlongWhatStandsOnIt) {
  ASSERT_OK(Replay(
      part, {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
             L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @2.5,2,12 |; 21",
             L"RQxPolylineReq | Points = DoubleVect 2 1 3 1 3 2 2 2 2 1 |; 22", L"NFxProfileCreateReq |; 23",
             LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "5 cm" | Operation = Int 1 |; 24)"}));
  for (const WrgPoint3d& face : {WrgPoint3d{0, 10, 0}, {10, 0, 0}, {0, 0, 10}}) {
    // The face is again looked up on the first cube, so the bosses travel around one body and the
    // peg can follow. The last face is the one where they started.
    ASSERT_OK(Move(part, On(part, 0, face)));
    ExpectVolumes(part, {8023, 8000, 5});
    const WrgPoint3d end = zox::get_entity_box(part->GetPart()->GetBodies()[2]->GetModelerBody()).Max();
    // The peg is 5 long and stands on a boss of 2 on a face 10 from the centre, so it ends at 17.
    // Multiplied with the face vector of length 10, this gives 170. Only faces on the positive
    // sides are used, because the far corner of the box is taken.
    EXPECT_NEAR((end - WrgPoint3d()).dot(face - WrgPoint3d()), 170, 1e-6);
    ExpectStored(part);
  }
  // On the other cube the peg would lose its body, so after this attempt the volumes have to be
  // the same as before.
  ExpectUndone(part, [](KVxPartDoc* document) { return Move(document, On(document, 1, {40, 0, 0})); });
  ExpectVolumes(part, {8023, 8000, 5});
}

// A boss that was rounded at its foot is round on its new face, too.
TEST_F(CatalogMove, TakesItsRoundFootAlong) {
  ASSERT_OK(Replay(part, {L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @2.5,1,10 @2.5,3,10 | "
                          L"Radius0 = String \"4 mm\" |; 20"}));
  const double volume = Volumes(part).front();
  // A fillet of radius 0.4 in an inner corner adds 0.16 × (1 - π/4) per length. Two edges of
  // length 3 add about 0.206 to the 8023.
  EXPECT_NEAR(volume, 8023 + 2 * 3 * 0.16 * (1 - std::numbers::pi / 4), 1e-6);
  for (const WrgPoint3d& face : {WrgPoint3d{0, 10, 0}, {10, 0, 0}, {0, 0, 10}}) {
    const auto move = [&](KVxPartDoc* document) { return Move(document, On(document, 0, face)); };
    ExpectUndone(part, move);
    ExpectReplays(part, move);
    ExpectVolumes(part, {volume, 8000});
  }
}

// The face that it stands on went, and it with it.
TEST_F(CatalogMove, FindsANewPlaceWhenItsOldOneIsGone) {
  Part other;
  ASSERT_OK(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 20, 20, 20)));
  ASSERT_OK(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 30, 30, 30, {50, 0, 0})));
  // The larger cube is centred at x = 50, so its near side lies at x = 35.
  ASSERT_OK(other->ProcessChangeRequest(
      new KVxCompositeCatalogPlaceRequest({.file = file, .inputs = On(other, 1, {35, 0, 0})})));
  ExpectVolumes(other, {8000, 27023});
  // The same data is used below to switch the cube on again. By then the bosses stand elsewhere,
  // so it comes back with its plain 30 × 30 × 30 = 27000.
  SuppressData data({UloRef<QNxNode>(other->GetPart()->GetAllFeatures()[1])});
  ASSERT_OK(other->ProcessChangeRequest(new RQxSuppressRequest(&data)));
  ExpectVolumes(other, {8000});
  ASSERT_OK(Move(other, On(other, 0, {0, 0, 10})));
  ExpectVolumes(other, {8023});
  ASSERT_OK(other->ProcessChangeRequest(new RQxUnsuppressRequest(&data)));
  ExpectVolumes(other, {8023, 27000});
}

// Two blocks along an axis, drawn on a plane
TEST(CatalogMoves, FollowOtherWorkGeometry) {
  const TestFolder folder;
  const std::wstring file = folder.File("blocks.vqe");
  {
    Part source;
    ASSERT_OK(Replay(
        source, {L"RQxPolylineReq | Points = DoubleVect 0 0 1 0 1 1 0 1 0 0 |; 10", L"NFxProfileCreateReq |; 11",
                 LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "3 cm" | Operation = Int 1 |; 12)",
                 LR"(Create Rectangular Pattern | Features = UloRefVect 13.1 | Origin Direction = String "X Axis" | )"
                 LR"(Count = String "2" | Spacing = String "4 cm" |; 40)"}));
    QNxFeatureExtractionContext context;
    for (const UloRef<QNxFeature>& feature : source->GetPart()->GetAllFeatures()) context.AddFeature(feature);
    ASSERT_OK(context.IdentifyNodesToExtract());
    ASSERT_OK(source->ProcessNoTxnRequest(
        new KVxConsolidatedFeatureDocRequest(source->GetPart(), &context, file, L"Blocks", false)));
  }
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(new KVxCompositeCatalogPlaceRequest({.file = file})));
  const auto expect = [&](const WrgVector3d& size) {
    ExpectVolumes(part, {6});
    const BBox box = zox::get_entity_box(part->GetPart()->GetBodies().front()->GetModelerBody());
    EXPECT_TRUE((box.Max() - box.Min()).isEqualTo(size));
  };
  // Two blocks of 1 × 1 × 3 at a distance of 4 reach from 0 to 5 along X. They are one body with a
  // volume of 6.
  expect({5, 1, 3});
  // The moves add up, and each names one label while the other keeps its last choice. The first
  // turns the row to Y, the second lets the blocks rise along X with the row still on Y, and the
  // third turns the row to Z.
  const struct {
    const wchar_t *label, *selected;
    WrgVector3d size;
  } cases[] = {
      {L"X Axis", L"Y Axis", {1, 5, 3}}, {L"XY Plane", L"YZ Plane", {3, 5, 1}}, {L"X Axis", L"Z Axis", {3, 1, 5}}};
  for (const auto& test : cases) {
    const auto move = [&](KVxPartDoc* document) {
      return CatalogMove::Move(document,
                               {{test.label, {{}, YLxWorkFeature::FindInOrigin(document->GetPart(), test.selected)}}});
    };
    ExpectUndone(part, move);
    ExpectReplays(part, move);
    expect(test.size);
    ExpectStored(part);
  }

  // A plane made from a face of the placed body depends on that body. Drawing the blocks on it
  // would close a circle, so the move is refused with a code of its own.
  const UloRef<QNxBody> body = part->GetPart()->GetBodies().front();
  const SmartPtr<PlanarFacePlaneReq> own =
      new PlanarFacePlaneReq(part->GetPart(), body, zox::get_all_faces(body->GetModelerBody()).front(), L"1 cm");
  ASSERT_OK(part->ProcessChangeRequest(own));
  EXPECT_EQ(CatalogMove::Move(part, {{L"XY Plane", {{}, own->GetPlane()}}}).Code(), 0xE04BF2B2);
}

namespace {
struct RandomPlaced : RandomSteps {
  using RandomSteps::RandomSteps;

  void Move() {
    std::vector<UloRef<QNxFeature>> placed = part_->GetPart()->GetAllFeatures();
    // Only features with the attribute of placed nodes can be moved, so the others are dropped
    // before one is picked.
    std::erase_if(placed, [](const auto& feature) {
      return feature->template FindAttribute<QNxPlacedNodesAttribute>().IsNull();
    });
    YLxCatalogPlacementData data;
    // The data starts out as what the feature has now. Whatever is not changed below is therefore
    // sent back as it was.
    lacksFeature_ = !KVxPlaceCatalogSrvUtil::InitUKestrelEdit(Any(placed), data, false);
    if (lacksFeature_) return;
    for (auto& [label, input] : data.inputs) {
      // Only labels of faces get a new entity; planes, axes and lengths keep their inputs. The
      // face can belong to any body, including the one that carries the feature.
      if (label.starts_with(L"Face") && Below(2)) input.entity = zox::NameOf(AnyFace(AnyBody()));
    }
    if (Below(2)) data.offset = {0.5 * Below(3), 0.5 * Below(3), 0.5 * Below(2)};
    Do(new KVxCompositeCatalogPlaceRequest(data));
  }
};
const RandomStep kRandom[] = {{"move placed", 3, &RandomPlaced::Move}};
}  // namespace

/*
 * Checks that the scene follows the model: nodes for bodies, work features, sketches, pictures and
 * printers appear, stay the same objects through updates, and go when their source goes. The tests
 * change the model and let the graphics learn of it by updating the component, by making a node
 * visible in the browser or by raising a node event. They then look up the scene node of the
 * object with Shown. Counts of children and of invalidations tell whether something was added
 * twice or drawn again without need.
 */
#include <gtest/gtest.h>

#include "Main/Derived/KVxDerivedWorkFeature.h"
#include "others/ifx/IFxDerivedPartUtil.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxEvents.h"
#include "qn/node/QNxNamedNodes.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "sheetmetal/FlatPattern.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloTransaction.h"
#include "zo/entities/Bodies.h"

namespace {

// Asks the scene tag map, which ties objects of the model to their scene nodes. The result is
// empty when the object has no scene node, which some tests expect.
template <class SceneNode>
UloRef<SceneNode> Shown(const UloRefBase& object) {
  return TQxDataUtil::GetSceneTagMap()->GetScene<SceneNode>(object);
}

// Each test gets a new part. The member fragment is initialized from part, so part has to stay
// declared before it.
struct NodeGraphics : testing::Test {
  // A base feature with a body of its own.
  UloRef<QNxFeature> Cuboid(double size) {
    ZOxBODY shape;
    // This is an EXPECT because an ASSERT returns without a value and cannot be used in a function
    // that returns one.
    EXPECT_TRUE(zox::make_cuboid(size, size, size, shape).IsOk());
    const auto feature = QNx::Make<QNxFeature>(fragment, UloTemplateMgr::Get()->GetTemplate(QNxBase::g_guid), -2);
    part->GetPart()->MakeBrowserVisible(feature, nullptr, nullptr, QNxBrowserUtil::eAfter);
    // State 0 carries the cuboid, while state 1 starts with an empty shape. Tests reach them by
    // these numbers, so the order matters.
    feature->SetState(0, QNx::Make<QNxBody>(fragment, shape, OWx::eSolid, true, false, false));
    feature->SetState(1, QNx::Make<QNxBody>(fragment, ZOxBODY(), OWx::eSolid, true, true, false));
    return feature;
  }
  HWxResult Update() { return part->GetPart()->UpdateComponent(false, nullptr); }
  template <class Node>
  UloRef<Node> Visible(const UloRef<Node>& node) {
    // Returning the node lets a test create it, show it and keep it in one expression. Calling
    // this again for a node that is already shown is allowed and used below.
    part->GetPart()->MakeBrowserVisible(node, nullptr, nullptr, QNxBrowserUtil::eAfter);
    return node;
  }
  UloRef<QNxPlanarSketch> Sketch() { return QNx::Make<QNxPlanarSketch>(fragment, QNx::Make<QNxTransform>(fragment)); }
  UloRef<KVxPartNode> Node() { return part->GetRootPartNode(); }

  Part part;
  UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
};

}  // namespace

TEST_F(NodeGraphics, FollowTheBodies) {
  const size_t before = Node()->GetBodyNodes().size();
  UloRef<QNxFeature> feature;
  // Runs twice, first inside ExpectUndone and then to keep its result. The feature is captured by
  // reference, so afterwards it names the one from the last run and not the one that was undone.
  const auto make = [&](KVxPartDoc*) -> HWxResult {
    UloTransaction transaction(L"Make");
    feature = Cuboid(2);
    HWX_TRY(Update());
    transaction.Commit();
    return {};
  };
  ExpectUndone(part, make);
  EXPECT_EQ(Node()->GetBodyNodes().size(), before);
  ASSERT_TRUE(make(part).IsOk());
  const UloRef<QNxBody> body = feature->GetOutputBody();
  const auto shown = Shown<KVxBodyNode>(body);
  ASSERT_TRUE(shown);
  EXPECT_EQ(Node()->GetBodyNodes().size(), before + 1);
  // The cuboid lies around the origin: a size of 2 reaches from -1 to 1, and the size of 4 below
  // from -2 to 2.
  EXPECT_EQ(shown->GetBoundingBox(), BBox({-1, -1, -1}, {1, 1, 1}));

  ZOxBODY larger;
  ASSERT_TRUE(zox::make_cuboid(4, 4, 4, larger).IsOk());
  feature->State<QNxBody>(0)->SetModelerBody(larger);
  // The feature has to be marked after its shape is exchanged and before the update, so that the
  // update takes it up and the box of the scene node grows with it.
  feature->MarkEdited(true);
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Shown<KVxBodyNode>(body), shown) << "it is the same one";
  EXPECT_EQ(shown->GetBoundingBox(), BBox({-2, -2, -2}, {2, 2, 2}));
  // A further event for a body that is already shown must find its scene node and not add a second
  // one, so the count stays at before + 1.
  QNxNodeEvent::Raise(body, QNx::kNodeComputed);
  EXPECT_EQ(Node()->GetBodyNodes().size(), before + 1);

  const XTxBodyManager* bodies = XTxPartResultUtil::GetBodyManager(part->GetUloDb(), true);
  // The id is read ahead, because the body manager is asked for it inside the transaction, after
  // the body itself has been deleted.
  const uint32_t id = body->GetNodeId();
  EXPECT_TRUE(bodies->HasBody(id));
  ExpectUndone(part, [&](KVxPartDoc*) -> HWxResult {
    UloTransaction transaction(L"Delete");
    QNxFeatureUtil::DeleteNodes({feature, body}, true);
    // The reference turns empty as soon as its object is deleted, even before the transaction is
    // committed.
    EXPECT_FALSE(shown);
    EXPECT_FALSE(bodies->HasBody(id));
    EXPECT_EQ(Node()->GetBodyNodes().size(), before);
    transaction.Commit();
    return {};
  });
  // Undoing has to bring back the scene node that was there and tie it to the body again, not make
  // a new one.
  EXPECT_EQ(Shown<KVxBodyNode>(body), shown);
  ExpectStored(part);
}

TEST_F(NodeGraphics, ComeWithTheNodesOfTheBrowser) {
  const auto plane = Visible(QNx::Make<QNxPlane>(fragment, WrgPlane()));
  const auto axis = Visible(QNx::Make<QNxLine3>(fragment, WrgLineSeg3d({0, 0, 0}, {1, 0, 0})));
  const auto point = Visible(QNx::Make<QNxPoint3>(fragment, WrgPoint3d()));
  const auto sketch = Visible(Sketch());
  const auto sketch3d = Visible(QNx::Make<QNxSketch3d>(fragment));
  const auto block = Visible(QNx::Make<QNxSketchRigidSetDef>(fragment));
  EXPECT_TRUE(Shown<YLxWorkplaneNode>(plane) && Shown<YLxWorkaxisNode>(axis) && Shown<YLxWorkpointNode>(point));
  EXPECT_TRUE(Shown<NFxSketchNode>(sketch) && Shown<H4xSketch3dNode>(sketch3d));
  // The attribute on the part node lists what is hidden by its path in the scene. The path of the
  // block is the one expected there, although the block has a scene node like any sketch.
  EXPECT_EQ(Node()->GetAttributeStack()->Find<TQxSceneVisibilityAttr>()->GetOccurrencePath(),
            TQxScenePath({Shown<NFxSketchNode>(block)}))
      << "a block is hidden where it is defined";

  const UloRef<QNxPicture> picture(Ulo::New<QNxPicture>(Ulo::SegmentOf(sketch), sketch));
  Visible(picture);
  // The image is found as a child of the node of its sketch, so the picture has to be created with
  // the sketch as its owner.
  EXPECT_EQ(Shown<NFxSketchNode>(sketch)->FindChild<NFxImageNode>(), Shown<NFxImageNode>(picture));

  // Both numbers are taken after the first showing. Showing everything again may raise the
  // invalidations but not the number of children.
  const size_t children = Node()->GetChildren().size();
  const uint32_t drawn = Shown<YLxWorkplaneNode>(plane)->Invalidations();
  for (const UloRef<QNxNode>& node : QNxNodes{plane, axis, point, sketch, sketch3d, block, picture}) Visible(node);
  EXPECT_EQ(Node()->GetChildren().size(), children) << "each once";
  EXPECT_GT(Shown<YLxWorkplaneNode>(plane)->Invalidations(), drawn);

  Ulo::Delete(plane);
  EXPECT_EQ(Node()->GetChildren().size(), children - 1);
}

TEST_F(NodeGraphics, OfAnotherPartAreItsOwnAffair) {
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  const UloRef<QNxFragment> other = flat->GetPart()->GetFragment();
  const auto sketch = QNx::Make<QNxPlanarSketch>(other, QNx::Make<QNxTransform>(other));
  // The event names the main part of the document, while the sketch lies in the fragment of the
  // flat pattern. The test depends on this mismatch, so the two must not be made to agree.
  const auto tell = [&] {
    UloNotifier::NotifyOf(QNxNodeEvent(part->GetPart(), sketch, sketch.TypeOf(), QNx::kNodeComputed),
                          UloNotifier::kPost);
  };
  tell();
  EXPECT_FALSE(Shown<NFxSketchNode>(sketch));
  // The flag alone makes the difference: the same event was ignored before, and now gives the
  // sketch a scene node below the part node of the flat pattern.
  sketch->SetFlag(QNxSketch::kFlatPatternCopy);
  tell();
  const auto shown = Shown<NFxSketchNode>(sketch);
  ASSERT_TRUE(shown);
  EXPECT_EQ(shown->GetParents().front(), UloRef<TQxGroupNode>(flat->GetPartNode()));

  const uint32_t drawn = shown->Invalidations();
  // Nothing has changed since the last event, so nothing may be drawn again. Only a copied block,
  // added below, is a reason for that.
  tell();
  EXPECT_EQ(shown->Invalidations(), drawn);
  const UloRef<QNxRigidSetInstance2> block(
      Ulo::New<QNxRigidSetInstance2>(Ulo::SegmentOf(sketch), sketch, QNx::Make<QNxSketchRigidSetDef>(other)));
  block->SetGeomFlag(QNxGeometry::kCopied);
  tell();
  EXPECT_GT(shown->Invalidations(), drawn) << "its blocks were copied anew";
}

TEST_F(NodeGraphics, AShrinkWrapIsOpaque) {
  const UloRef<QNxFeature> feature = Cuboid(1);
  const UloRef<QNxBody> body = feature->State<QNxBody>(1);
  // The property is kept in the body manager under the id of the body. The scene node learns of it
  // through the event that follows, so the order of the two lines matters.
  XTxPartResultUtil::GetBodyManager(part->GetUloDb(), true)->SetBody(body->GetNodeId(), {.shrinkwrap = true});
  QNxNodeEvent::Raise(body, QNx::kNodeComputed);
  const auto shown = Shown<KVxBodyNode>(body);
  EXPECT_TRUE(shown->IsShrinkWrap() && shown->IsOpaque());
}

TEST_F(NodeGraphics, APrinterHasABedAndWalls) {
  const auto device = QNx::Make<QNx3DPrinterDevice>(fragment, 200.0, 100.0, 50.0);
  EXPECT_TRUE(Shown<YLHost3DPrinterDeviceNode>(device));
  // Counts on kBottom being the first side and kTop the last. The bottom is the bed and the only
  // visible one; every other side, the top included, is a hidden wall.
  for (int side = QNx3DPrinterDevice::kBottom; side <= QNx3DPrinterDevice::kTop; ++side) {
    const auto plane = Shown<YLxWorkplaneNode>(device->GetPlane(static_cast<QNx3DPrinterDevice::ESide>(side)));
    ASSERT_TRUE(plane);
    const bool isBed = side == QNx3DPrinterDevice::kBottom;
    EXPECT_EQ(plane->GetPrinterSide(), isBed ? YLxWorkplaneNode::E_PrinterBed : YLxWorkplaneNode::E_PrinterWall);
    EXPECT_EQ(plane->IsVisible(), isBed);
  }
}

TEST_F(NodeGraphics, DerivedWorkFeaturesAreAsLargeAsTheirSource) {
  // Answers the questions of the graphics about derived nodes with whatever the test has put into
  // its fields. One pair of derived node and source is known at a time, and any other node has no
  // source.
  struct Derived final : UloStaticInterfaceOf<IFxDerivedPartUtil> {
    Derived() : UloStaticInterfaceOf(HWxGuidForIFxDerivedPartUtil()) {}
    UloRef<QNxNode> GetSource(const UloRef<QNxNode>& node) override { return node == derived ? source : nullptr; }
    // The occurrence stays null until the second round of the loop below, which is how the test
    // gets a derived plane without and then with an occurrence.
    bool GetCollector(const UloRef<QNxNode>&, UloRef<QNxDerivedCollector>& found, QNxBodyOccKeyBuilder*& key) override {
      found = collector;
      key = occurrence;
      return true;
    }
    UloRef<QNxDerivedCollector> GetDerivedComponent(const UloRef<QNxNode>&) override { return collector; }
    bool IsDerived(const UloRef<QNxFeature>&) override { return false; }
    bool IsPlaced(const UloRef<QNxFeature>&) override { return false; }
    bool KeepsPlace(const UloRef<QNxFeature>&) override { return false; }
    bool HasBrokenLink(const UloRef<QNxNode>&) override { return false; }
    UloRef<QNxNode> derived, source;
    UloRef<QNxDerivedCollector> collector;
    QNxBodyOccKeyBuilder* occurrence = nullptr;
  } util;

  const auto moved = [&](double x) { return WrgMatrix3d::translation({x, 0, 0}); };
  const auto copier = QNx::Make<QNxDerivedPartCopier>(fragment, UloRef<QNxComponentDef>(),
                                                      QNx::Make<QNxTransform>(fragment, moved(10)));
  util.collector = QNx::Make<QNxDerivedCollector>(fragment, copier);
  const auto source = Visible(QNx::Make<QNxPlane>(fragment, WrgPlane()));
  Shown<YLxWorkplaneNode>(source)->UpdateBox({-1, -2, 0}, {3, 4, 0});
  const auto plane = QNx::Make<QNxPlane>(fragment, WrgPlane({7, 0, 0}, WrgVector3d::kXAxis, WrgVector3d::kYAxis));
  util.derived = plane;
  util.source = source;
  QNxBodyOccKeyBuilder occurrence(moved(100));
  // The collector moves the source by 10 and the derived plane has its own origin at x = 7, which
  // leaves 10 - 7 = 3. With the occurrence it is 100 more, 103. The source box from -1 to 3 thus
  // comes out from 2 to 6, and then from 102 to 106.
  for (const double by : {3.0, 103.0}) {
    if (by > 100) util.occurrence = &occurrence;
    Visible(plane);
    EXPECT_EQ(Shown<YLxWorkplaneNode>(plane)->GetBoundingBox(), BBox({by - 1, -2, 0}, {by + 3, 4, 0}));
  }

  const auto sourceAxis = Visible(QNx::Make<QNxLine3>(fragment, WrgLineSeg3d({0, 0, 0}, {1, 0, 0})));
  const auto axis = QNx::Make<QNxLine3>(fragment, WrgLineSeg3d({0, 0, 0}, {1, 0, 0}));
  util.derived = axis;
  util.source = sourceAxis;
  WrgPoint3d from, to;
  EXPECT_FALSE(GetDerivedWorkFeatureExtents(axis, from, to)) << "its source has no boundary yet";
  Shown<YLxWorkaxisNode>(sourceAxis)->SetDisplayBoundary({-5, 0, 0}, {5, 0, 0});
  Visible(axis);
  EXPECT_TRUE(Shown<YLxWorkaxisNode>(axis)->GetDisplayBoundary(from, to));
  // The boundary from -5 to 5 is moved by the 10 of the collector. The occurrence from the loop
  // above is still set, and would have led to 105 and 115 if it counted for axes.
  EXPECT_TRUE(from.isEqualTo({5, 0, 0}) && to.isEqualTo({15, 0, 0})) << "the occurrence does not count";
  // GetSource knows only the derived axis by now, so the plane it is asked about has no source and
  // no extents.
  EXPECT_FALSE(GetDerivedWorkFeatureExtents(source, from, to));
}

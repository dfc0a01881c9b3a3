/*
 * Puts blocks, sketches, planes and other client features into client features and checks who owns
 * them, where the browser shows them and what happens when they are released, deleted or
 * suppressed. The fixture lists two blocks, then gear, then tooth, and this order matters to the
 * tests about neighbours and sketches. Elements come in through InsertElement of the interface or
 * directly through AddElement of the feature, and nesting tooth in gear gives the two levels that
 * many queries climb. Ownership and the place in the browser are checked together, as both have to
 * change in step.
 */
#include "others/ifx/IFxClientFeature.h"

#include "Request/Delete/DeleteRequest.h"
#include "browser/features/KVxClientFeatureEntry.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/dy/DYxBaseFlange.h"
#include "part/browser/BodyViewTest.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "tq/TQxCustomGraphicsNode.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/IFxInterfaceSet.h"

namespace {
using Node = UloRef<QNxNode>;

// Two blocks and two client features without elements.
struct ClientFeatures : BodyView {
  // The blocks are Feature(0) and Feature(1). Gear and tooth are listed after them in this order,
  // so the top level starts out as block, block, gear, tooth.
  ClientFeatures() {
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(AddBlock(part).IsOk());
    gear = NewFeature(L"Gear");
    tooth = NewFeature(L"Tooth");
  }
  // Only makes and lists the feature. It has no elements until a test adds some.
  UloRef<QNxClientFeature> NewFeature(const wchar_t* label) {
    const auto made = Make<QNxClientFeature>(L"AddIn", L"Kind", false);
    QNxBrowserUtil::MakeBrowserVisible(made, nullptr, label, nullptr, QNxBrowserUtil::eAfter);
    return made;
  }
  QNxNodes TopLevel() const {
    QNxNodes nodes;
    QNxBrowserUtil::GetTopLevelBrowserNodes(part->GetPart()->GetFragment(), nodes);
    return nodes;
  }
  // Reads the top level anew on each call, so it can be used right after a change.
  bool IsAtTop(const Node& node) const {
    const QNxNodes nodes = TopLevel();
    return std::ranges::find(nodes, node) != nodes.end();
  }

  // Looked up on the model of the part and not on the document. The part is there already because
  // the base class is built first.
  IFxClientFeature& api = *Ulo::InterfaceSet(part->GetPart())->Find<IFxClientFeature>(HWxGuidForIFxClientFeature());
  UloRef<QNxClientFeature> gear, tooth;
};
}  // namespace

TEST_F(ClientFeatures, KnowWhoseElementANodeIs) {
  const Node block = Feature(0), other = Feature(1);
  // The results below show what the three flags mean: visible, editable and highlighted with the
  // feature. Tooth is in gear as visible but not editable, block is in tooth as visible and
  // editable but not highlighted.
  EXPECT_TRUE(api.InsertElement(gear, tooth, nullptr, true, false, true));
  EXPECT_TRUE(api.InsertElement(tooth, block, nullptr, true, true, false));
  EXPECT_EQ(api.GetParentClientFeature(block), tooth);
  EXPECT_EQ(api.GetBrowserClientFeature(block), tooth);
  EXPECT_EQ(api.GetTopClientFeature(block), gear);
  EXPECT_EQ(api.GetTopClientFeature(gear), gear);
  EXPECT_FALSE(api.GetTopClientFeature(other) || api.GetTopClientFeature(nullptr) || api.GetParentClientFeature(other));

  // The search climbs as long as the flag is set. Both steps are visible, so it reaches gear, but
  // tooth isn't editable within gear, so the search for that flag stops at tooth.
  EXPECT_EQ(api.GetTopClientFeatureWithFlag(block, IFxClientFeature::E_Visible), gear);
  EXPECT_EQ(api.GetTopClientFeatureWithFlag(block, IFxClientFeature::E_Editable), tooth);
  for (uint32_t flag : {1u, 6u, 8u, 16u}) EXPECT_FALSE(api.GetTopClientFeatureWithFlag(block, flag)) << flag;
  Node owner;
  // The owner is given even when the answer is no. For a node that is no element it is emptied,
  // which shows because it still held tooth from the call before.
  EXPECT_FALSE(api.IsElementHighlightedWithFeature(block, owner));
  EXPECT_EQ(owner, tooth);
  EXPECT_FALSE(api.IsElementVisible(other, owner) || owner);

  // The expected value changes with every query, from false to true, false and true again, so a
  // call that left the flag alone would be noticed. Without an owner the flag becomes true.
  bool flag = false;
  const auto entryOf = [&](const Node& node) { return part->GetEntryOf(node); };
  EXPECT_EQ(api.GetElementVisibility(entryOf(tooth), entryOf(block), flag), tooth);
  EXPECT_TRUE(flag);
  // Block itself may be edited within tooth. The no comes from one level higher, so gear is
  // returned as the feature that forbids it.
  EXPECT_EQ(api.GetElementEditability(entryOf(tooth), entryOf(block), flag), gear);
  EXPECT_FALSE(flag) << "its owner can't be edited";
  EXPECT_FALSE(api.GetElementHighlighting(entryOf(other), entryOf(block), flag));
  EXPECT_TRUE(flag);

  QNxNodeSet all, nested;
  api.GetAllClientFeatures(part->GetPart()->GetFragment(), all);
  EXPECT_EQ(all.Nodes(), (QNxNodes{gear, tooth}));
  // Tooth holds only a block, and it doesn't count as nested in itself.
  api.GetNestedClientFeatures(tooth, nested);
  EXPECT_TRUE(nested.IsEmpty());
  EXPECT_TRUE(api.IsClientFeatureGroup({tooth}) && api.IsClientFeatureGroup({gear, tooth}));
  // An element may come along with the client feature that directly holds it. Block with gear
  // fails, being two levels apart, and so do all three together.
  EXPECT_TRUE(api.IsClientFeatureGroup({block, tooth}));
  EXPECT_FALSE(api.IsClientFeatureGroup({}) || api.IsClientFeatureGroup({block}) ||
               api.IsClientFeatureGroup({gear, block}) || api.IsClientFeatureGroup({gear, tooth, block}));
  // Without a common client feature a dependency is refused in both directions. Inside, tooth may
  // depend on gear, and block on the copier of its own client feature.
  EXPECT_FALSE(api.IsDependencyAllowed(other, gear) || api.IsDependencyAllowed(gear, other));
  EXPECT_TRUE(api.IsDependencyAllowed(tooth, gear) && api.IsDependencyAllowed(block, tooth->GetClientFeatureCopier()));

  EXPECT_TRUE(api.ReleaseElement(tooth, block, nullptr));
  EXPECT_FALSE(api.GetParentClientFeature(block));
  EXPECT_TRUE(IsAtTop(block));
  // A missing element is refused, and so is a call with the two swapped, as a block can't hold
  // anything.
  EXPECT_FALSE(api.ReleaseElement(tooth, nullptr, nullptr) || api.ReleaseElement(block, tooth, nullptr));
}

TEST_F(ClientFeatures, TakeElementsFromBelowTheEndOfThePart) {
  ASSERT_OK(Join(part, 0, 1));
  const auto model = part->GetPart();
  const Node end = model->GetStopNode(), join = Feature(2);
  // Moves the end of the part in front of the join. The update then leaves the join out, so the
  // second body has its shape again.
  ASSERT_OK(QNxBrowserUtil::DoReorderSurgery(model, end, end, join, QNxBrowserUtil::eBefore));
  ASSERT_OK(Update());
  const UloRef<QNxBody> tool = model->GetSolidBodies()[1];
  ASSERT_FALSE(tool->IsNull());
  // The new client feature stands above the end and takes the join up with it. The next update
  // runs the join again, which uses up the second body.
  EXPECT_TRUE(NewFeature(L"Pair")->AddElement(join, false, true, true, true));
  ASSERT_OK(Update());
  EXPECT_TRUE(tool->IsNull()) << "it is joined again";
}

TEST_F(ClientFeatures, AreMadeOfNeighbours) {
  const auto fragment = part->GetPart()->GetFragment();
  const auto plane = Make<QNxPlane>(WrgPlane({0, 0, 1}, WrgVector3d::kZAxis));
  // Listed last, so the plane is the neighbour of tooth.
  QNxBrowserUtil::MakeBrowserVisible(plane, nullptr, L"Plane", nullptr, QNxBrowserUtil::eAfter);
  const auto can = [&](const QNxNodes& nodes) {
    std::vector<ClientFeatureElementDef> elements;
    for (const Node& node : nodes) elements.emplace_back(node, true, true, true);
    return api.CanCreateClientFeature(fragment, elements);
  };
  // An empty list is fine, and so are neighbours in browser order, such as the second block, gear
  // and tooth.
  EXPECT_TRUE(can({}) && can({Feature(0), Feature(1)}) && can({Feature(1), gear, tooth}));
  // The blocks fail in reverse order, the first block and gear fail because the second block
  // stands between them, and a null node fails as well.
  EXPECT_FALSE(can({Feature(1), Feature(0)}) || can({Feature(0), gear}) || can({nullptr}));
  EXPECT_FALSE(can({plane})) << "it is no work plane yet";
  plane->MarkAsWorkPlane(true, nullptr);
  EXPECT_TRUE(can({tooth, plane}));
  // Being a work plane isn't enough: base geometry is refused again, and so is the end of the
  // part.
  plane->MarkAsBaseGeometry(true);
  EXPECT_FALSE(can({plane}));
  EXPECT_FALSE(can({part->GetPart()->GetStopNode()}));
}

TEST_F(ClientFeatures, ShowTheirElementsInTheirOrder) {
  const Node first = Feature(0), second = Feature(1);
  // Compares the feature's own list with its children in the browser, since the two are separate
  // and must agree after each step.
  const auto expectOrder = [&](const QNxNodes& expected) {
    QNxNodes elements, shown;
    api.GetElements(gear, elements);
    QNxBrowserUtil::GetBrowserChildren(gear, shown);
    EXPECT_EQ(elements, expected);
    EXPECT_EQ(shown, expected);
  };
  EXPECT_TRUE(api.InsertElement(gear, second, nullptr, true, true, true));
  // The third argument is the element to insert before. With [second] in place, first goes in
  // front of it and gives [first, second].
  EXPECT_TRUE(api.InsertElement(gear, first, second, true, true, true));
  expectOrder({first, second});
  EXPECT_TRUE(api.InsertElement(gear, tooth, second, true, true, true));
  expectOrder({first, tooth, second});
  // An element that is already there is moved and not added twice: second goes from the end to the
  // place before first.
  EXPECT_TRUE(api.InsertElement(gear, second, first, true, true, true));
  expectOrder({second, first, tooth});
  // A feature has one owner at a time, so inserting first into tooth also takes it out of gear and
  // leaves [second, tooth].
  EXPECT_TRUE(api.InsertElement(tooth, first, nullptr, true, false, true)) << "which takes it over";
  expectOrder({second, tooth});
  EXPECT_EQ(api.GetParentClientFeature(first), tooth);
  ExpectStored(part);
}

TEST_F(ClientFeatures, TakeNothingOfAnotherDocument) {
  Part other;
  EXPECT_OK(AddBlock(other));
  const UloRef<QNxFragment> there = other->GetPart()->GetFragment();
  const Node block = other->GetPart()->GetAllFeatures().front();
  // Made in the fragment of the other part, so the sketch belongs to that document, like the
  // block.
  const auto sketch = QNx::Make<QNxPlanarSketch>(there, QNx::Make<QNxTransform>(there));
  EXPECT_FALSE(api.InsertElement(gear, block, nullptr, true, true, true));
  EXPECT_FALSE(api.Consume(gear, sketch));
  EXPECT_FALSE(api.Release(gear, sketch));
  // The refused calls must not have done half their work: the sketch is unused and the block has
  // no owner.
  EXPECT_FALSE(sketch->IsConsumed() || api.GetParentClientFeature(block));
  EXPECT_FALSE(api.ReleaseElement(gear, block, nullptr));
  ExpectStored(part);
  ExpectStored(other);
}

TEST_F(ClientFeatures, TakeSketchesAndGiveThemBack) {
  const UloRef<QNxPlanarSketch> sketch = Make<QNxPlanarSketch>(Make<QNxTransform>());
  // Listed directly before gear. That nothing stands between them decides how gear can consume it.
  QNxBrowserUtil::MakeBrowserVisible(sketch, nullptr, L"Sketch", gear, QNxBrowserUtil::eBefore);
  // A block is no sketch, a missing feature can't consume, and what was never consumed can't be
  // released.
  EXPECT_FALSE(api.Consume(gear, Feature(0)) || api.Consume(nullptr, sketch) || api.Release(gear, sketch));

  // The neighbour takes the sketch for itself: it leaves the top level, becomes a child of gear
  // and isn't shared. Releasing undoes all of this and shows it again.
  EXPECT_TRUE(api.Consume(gear, sketch));
  EXPECT_TRUE(api.IsConsumed(gear, sketch));
  EXPECT_FALSE(sketch->IsShared() || IsAtTop(sketch)) << "nobody else can use it";
  EXPECT_EQ(QNxBrowserUtil::GetBrowserParent(sketch), gear);
  EXPECT_TRUE(api.Release(gear, sketch));
  EXPECT_TRUE(IsAtTop(sketch) && sketch->IsVisible());
  EXPECT_EQ(QNxBrowserUtil::GetBrowserParent(sketch), part->GetPart());

  // Gear stands between the sketch and tooth, so the sketch can't move below tooth. It stays at
  // the top and is shared instead.
  EXPECT_TRUE(api.Consume(tooth, sketch));
  EXPECT_TRUE(sketch->IsShared() && IsAtTop(sketch)) << "others stand between them";
  EXPECT_TRUE(api.Consume(gear, sketch));
  // Gear has consumed it too by now, so the release by tooth ends only one of two uses and the
  // sketch stays shared.
  EXPECT_TRUE(api.Release(tooth, sketch));
  EXPECT_TRUE(sketch->IsShared()) << "it is still used";
  // Deleting the last user frees the sketch without a call to Release.
  Ulo::Delete(gear);
  EXPECT_FALSE(sketch->IsConsumed());
  EXPECT_TRUE(IsAtTop(sketch));
}

TEST_F(ClientFeatures, AreDeletedAndSuppressedWithTheirElements) {
  const Node block = Feature(0), other = Feature(1);
  // Block is in tooth and tooth in gear, so whatever is done to gear has to pass through two
  // levels.
  gear->AddElement(tooth, false, true, true, true);
  tooth->AddElement(block, false, true, true, true);
  const auto width = QNx::Make<QNxReal>(gear->GetFragment(), L"width", 1.0, false, false);
  const auto uses = UloRef(Ulo::New<APICreatedParamAttr>(Ulo::SegmentOf(width), UloRef<QNxObject>(width)));
  // Two uses, so that after one is given up the parameter is still needed by somebody else.
  uses->SetUseCount(2);
  width->SetVisible(false);
  gear->SetHiddenParameters({width});
  gear->SetParameters({width});

  QNxNodeSet more;
  // With true at the end only the nodes are collected: gear's own nested elements, without gear.
  // The hidden parameter and its count of 2 stay as they are.
  EXPECT_TRUE(api.ExtendDeleteSet({gear}, more, true, true));
  EXPECT_EQ(more.Nodes(), (QNxNodes{tooth, block}));
  EXPECT_FALSE(width->IsVisible());
  EXPECT_EQ(uses->GetUseCount(), 2u);
  // With false at the end the parameters are dealt with as well. Gear gives up its use, 2 - 1 = 1,
  // and the one that is left becomes visible.
  EXPECT_TRUE(api.ExtendDeleteSet({gear, other}, more, true, false));
  EXPECT_TRUE(width->IsVisible());
  EXPECT_EQ(uses->GetUseCount(), 1u);

  QNxNodeSet suppressed;
  // The set has the elements of both levels and the copiers of both client features. Neither gear
  // nor the second block is in it, as they were given.
  EXPECT_TRUE(api.PropagateSuppression({gear, other}, suppressed, true));
  EXPECT_EQ(suppressed.Nodes(),
            (QNxNodes{gear->GetClientFeatureCopier(), tooth, tooth->GetClientFeatureCopier(), block}));
  Node owner;
  // This holds before any node is marked, so the call above has already noted who suppresses the
  // block.
  EXPECT_TRUE(api.IsSuppressedByClientFeature(block, owner));
  // The call only named the nodes, so the test marks them itself, and gear too, before it asks for
  // the way back.
  for (const Node& node : suppressed) node->SetDirectlySuppressed();
  gear->SetDirectlySuppressed();

  QNxNodeSet back;
  // A plain block passes nothing on, which counts as success with an empty set.
  EXPECT_TRUE(api.PropagateSuppression({other}, back, false));
  EXPECT_TRUE(back.IsEmpty());
  EXPECT_TRUE(api.PropagateSuppression({gear}, back, false));
  for (const Node& node : QNxNodes{gear, tooth, block}) EXPECT_TRUE(back.Contains(node));
  EXPECT_FALSE(api.IsSuppressedByClientFeature(block, owner));
}

TEST_F(ClientFeatures, CountThePlateOfABaseFlangeAsTheirFeature) {
  const auto flange = Make<DYxBaseFlangeFeature>(), empty = Make<DYxBaseFlangeFeature>();
  flange->SetPlate(UloRef<QNxFeature>(Feature(0)));
  // The plate itself is not added. It can come into the result only through the flange that refers
  // to it.
  for (const Node& element : QNxNodes{flange, empty, Feature(1)}) gear->AddElement(element, false, true, true, true);
  QNxNodeSet features;
  api.CollectDependents(gear, features, false, true);
  // The flange is replaced by its plate, and the one without a plate adds nothing, so three
  // elements give two features.
  EXPECT_EQ(features.Nodes(), (QNxNodes{Feature(0), Feature(1)}));
  ExpectStored(part);
}

TEST_F(ClientFeatures, HaveTheGraphicsOfTheirAddIn) {
  gear->AddElement(tooth, false, true, true, true);
  std::vector<UloRef<TQxCustomGraphicsGroupDLNode>> graphics;
  // Builds the scene node of the feature and puts one group of custom graphics below it, which is
  // what the query looks for.
  const auto draw = [&](const UloRef<QNxClientFeature>& feature) {
    const UloRef<TQxGroupNode> node = YLxClientFeatureNode::BuildSceneNode(part->GetPart(), feature);
    return TQx::MakeChild<TQxCustomGraphicsGroupDLNode>(TQx::MakeChild<TQxCustomGraphicsNode>(node));
  };
  const auto first = draw(gear);
  // Gear has a group already, but that isn't enough while the nested tooth has none.
  EXPECT_FALSE(api.GetClientGraphics(gear, graphics)) << "its element shows nothing";
  const auto second = draw(tooth);
  // Emptied because the failed call may have left something in it, and the next check compares the
  // whole list.
  graphics.clear();
  EXPECT_TRUE(api.GetClientGraphics(gear, graphics));
  // The feature's own graphics come first, then those of its element.
  EXPECT_EQ(graphics, (std::vector{first, second}));
  EXPECT_FALSE(api.GetClientGraphics(Feature(0), graphics) || api.GetClientGraphics(nullptr, graphics));
}

// The client feature has a combine of two blocks, and a third one that needs neither.
TEST_F(ClientFeatures, LoseOnlyWhatDependsOnADeletedFeature) {
  const Node plate = Feature(0), block = Feature(1);
  ASSERT_TRUE(Join(part, 0, 1, true).IsOk());
  // The reference is taken before the deletion. It reads as empty once its object is gone, which
  // the checks below rely on.
  const Node joined = Feature(2);
  ASSERT_TRUE(AddBlock(part).IsOk());
  for (const Node& element : {joined, Node(Feature(3))}) {
    EXPECT_TRUE(api.InsertElement(gear, element, nullptr, true, true, true));
  }
  // Only the first block is deleted by name. The join needs it and goes too, so of four features
  // the second and the third block are left, and gear survives with a smaller content.
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(QNxNodeSet{plate})));
  EXPECT_FALSE(joined);
  EXPECT_TRUE(block && gear);
  EXPECT_EQ(part->GetPart()->GetAllFeatures().size(), 2u);
}

TEST_F(ClientFeatures, ReleaseWhatWorksOnABodyBelowThemselves) {
  ASSERT_TRUE(Join(part, 0, 1).IsOk());
  const Node block = Feature(0), joined = Feature(2);
  for (const Node& element : {block, joined}) {
    EXPECT_TRUE(api.InsertElement(gear, element, nullptr, true, true, true));
  }
  ASSERT_OK(Update());
  // The two calls answer differently: CanRelease says no, yet ReleaseElement succeeds.
  EXPECT_FALSE(api.CanRelease(joined)) << "it changes the block";
  EXPECT_TRUE(api.ReleaseElement(gear, joined, nullptr));
  // The join ends up below gear, and so still comes after the block that it changes and that stays
  // inside.
  EXPECT_TRUE(QNxBrowserUtil::IsAnyNode1BelowAnyNode2(joined, gear));
}

TEST_F(ClientFeatures, ListNothingThatWasTakenOut) {
  const Node block = Feature(0);
  EXPECT_TRUE(api.InsertElement(gear, block, nullptr, true, true, true));
  // Removing has to clear both sides, the owner that the browser reports and the place below gear,
  // or the block would be listed nowhere.
  EXPECT_TRUE(api.RemoveElement(gear, block));
  EXPECT_FALSE(api.GetBrowserClientFeature(block));
  EXPECT_TRUE(IsAtTop(block));
}

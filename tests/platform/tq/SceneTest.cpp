/*
 * Checks scene nodes that are persistent objects: finding the node of an object, children, boxes,
 * attributes and display lists, through deletion, undo and saving. The Scene fixture supplies a
 * graphics segment with a root group, and an object in a segment of its own, so that counts and
 * saved bytes of the graphics concern nodes and what belongs to them. Several tests compare the
 * bytes from UloLoader::Save before and after a change. Segments that are read back go into the
 * second database, copy.
 */
#include <gtest/gtest.h>

#include "tq/KVxInstanceNodes.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxDisplayList.h"
#include "tq/TQxPrimAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloLoader.h"
#include "ulo/UloTransaction.h"

namespace {
struct Scene : testing::Test {
  Scene() { database.StartTransacting(); }

  // Empty when the object has no node or its node is of an unrelated class.
  template <class Node>
  static UloRef<Node> Of(const UloRefBase& object) {
    return TQxDataUtil::GetSceneTagMap()->GetScene<Node>(object);
  }
  // The segment as another document reads it.
  UloSegment* Reloaded() {
    HWxResult partial;
    UloSegment* segment = copy.CreateSegment(L"graphics", nullptr);
    // EXPECT rather than ASSERT, which needs a function that returns void; after a failed load the
    // segment is returned all the same.
    EXPECT_TRUE(UloLoader::Load(*segment, UloLoader::Save(*graphics), partial).IsOk());
    return segment;
  }

  // Has to stay ahead of the members below, whose initialisers use it. They are made in this
  // order, before the constructor body starts transacting.
  UloDatabase database, copy;
  UloSegment* graphics = database.CreateSegment(L"graphics", nullptr);
  UloRef<TQxGroupNode> root{Ulo::New<TQxGroupNode>(graphics)};
  UloRef<UloIDed> object{Ulo::New<TQxPrimAttrStack>(database.CreateSegment(L"objects", nullptr))};  // any will do
};

// Logs groups and other nodes alike in the order of the walk; a node reached through two parents
// is logged twice.
struct Order : TQxVisitor {
  void Visit(TQxSceneNode& node) override { seen.emplace_back(&node); }
  void VisitGroup(TQxGroupNode& node) override { seen.emplace_back(&node); }
  std::vector<UloRef<TQxSceneNode>> seen;
};
}  // namespace

TEST_F(Scene, NodesAreFoundAsLongAsTheyLive) {
  UloTransaction made(L"make");
  UloRef<YLxPeloEntityNode> node(Ulo::New<YLxPeloEntityNode>(graphics, object));
  EXPECT_EQ(Of<YLxPeloEntityNode>(object), node);
  EXPECT_EQ(Of<TQxSceneNode>(object), node) << "asked for by a base class";
  EXPECT_FALSE(Of<YLxWorkplaneNode>(object));
  // The lookup leads from an object to its node; the node itself is no key.
  EXPECT_FALSE(Of<TQxSceneNode>(node));
  made.Commit();
  UloTransaction::Undo(&database);
  EXPECT_FALSE(Of<TQxSceneNode>(object));
  UloTransaction::Redo(&database);
  // Redo brings back the same node, so the reference taken before Undo still equals it.
  EXPECT_EQ(Of<TQxSceneNode>(object), node);

  {
    UloTransaction deletion(L"delete");
    Ulo::Delete(node);
    EXPECT_FALSE(Of<TQxSceneNode>(object));
  }
  // The deletion was not committed, so the end of its scope restored the node and its entry in the
  // map.
  EXPECT_EQ(Of<TQxSceneNode>(object), node);
  database.Clear(graphics);
  EXPECT_FALSE(Of<TQxSceneNode>(object));
}

TEST_F(Scene, ANodeMayStandUnderSeveralParents) {
  UloRef<TQxGroupNode> other(Ulo::New<TQxGroupNode>(graphics));
  UloRef<YLxWorkplaneNode> first(Ulo::New<YLxWorkplaneNode>(graphics)), second(Ulo::New<YLxWorkplaneNode>(graphics));
  // first is added twice but becomes a child once. Adding root to itself below has no effect
  // either.
  for (const auto& child : {first, second, first}) root->AddChild(child);
  other->AddChild(second);
  root->AddChild(other);
  root->AddChild(root);
  const auto before = UloLoader::Save(*graphics);

  Order order;
  root->Accept(&order);
  EXPECT_EQ(order.seen, (std::vector<UloRef<TQxSceneNode>>{root, first, second, other, second}));
  {
    UloTransaction deletion(L"delete");
    Ulo::Delete(second);
    // Deleting a node takes it out of both parents at once.
    EXPECT_EQ(root->GetChildren(), (std::vector<UloRef<TQxSceneNode>>{first, other}));
    EXPECT_TRUE(other->GetChildren().empty());
    Ulo::Delete(other);
    EXPECT_EQ(root->GetChildren().size(), 1);
  }
  // Without Commit the deletions are undone, and equal bytes mean that the children are back in
  // their old places too.
  EXPECT_EQ(UloLoader::Save(*graphics), before);
}

TEST_F(Scene, BoxesFollowTheMatricesOfTheTree) {
  UloRef<KVxCatalogIntermediateNode> placed(Ulo::New<KVxCatalogIntermediateNode>(graphics));
  placed->SetMatrix(WrgMatrix3d::translation(WrgVector3d(10, 0, 0)));
  UloRef<YLxWorkplaneNode> plane(Ulo::New<YLxWorkplaneNode>(graphics));
  plane->UpdateBox(WrgPoint3d(0, 0, 0), WrgPoint3d(1, 2, 0));
  placed->AddChild(plane);
  root->AddChild(placed);
  // The box of the plane, from (0, 0, 0) to (1, 2, 0), is moved by 10 along x on its way up
  // through placed.
  EXPECT_EQ(root->GetBoundingBox(), BBox(WrgPoint3d(10, 0, 0), WrgPoint3d(11, 2, 0)));
}

TEST_F(Scene, TransientAttributesAreNotSaved) {
  UloRef<TQxAttributeStack> stack(Ulo::New<TQxAttributeStack>(graphics));
  root->SetAttributeStack(stack);
  // The reloaded segment is entered through this root; GetRoot(0) below relies on it.
  graphics->SetRoot(0, root);
  const auto before = UloLoader::Save(*graphics);

  UloRef<YLxBodyVisibilityAttr> hidden(Ulo::New<YLxBodyVisibilityAttr>(graphics, TQxAttributePriority(2), false));
  hidden->SetTransient(true);
  hidden->SetPendingPath(TQxScenePath({root}));
  stack->Push(hidden);
  stack->Push(hidden);
  UloRef<KVxPartDrawAttr> kept(Ulo::New<KVxPartDrawAttr>(graphics));
  stack->Push(kept);
  // The second Push of hidden added no second entry, and kept stands ahead of it although it was
  // pushed later.
  EXPECT_EQ(stack->GetAttributes(), (std::vector<UloRef<TQxOccSpecAttribute>>{kept, hidden}));
  EXPECT_EQ(stack->Find<YLxBodyVisibilityAttr>()->GetOccurrencePath(), TQxScenePath({root}));

  UloSegment* reloaded = Reloaded();
  UloRef<TQxGroupNode> loaded(reloaded->GetRoot(0));
  EXPECT_EQ(loaded->GetAttributeStack()->GetAttributes().size(), 1);
  EXPECT_TRUE(loaded->GetAttributeStack()->Find<KVxPartDrawAttr>());
  EXPECT_EQ(UloLoader::Save(*reloaded), UloLoader::Save(*graphics));
  // Shows that the save does react to attributes: kept is in it, while hidden is left out.
  EXPECT_NE(UloLoader::Save(*graphics), before);

  const size_t objects = graphics->CountObjects();
  Ulo::Delete(root);
  // The four are root, its stack, kept and hidden; being transient keeps hidden out of the file,
  // not out of the count.
  EXPECT_EQ(graphics->CountObjects(), objects - 4) << "the attributes go with their node";
}

TEST_F(Scene, DisplayListsOwnTheirItemsAndAttributes) {
  UloRef<KVxCatalogFeatureNode> node(Ulo::New<KVxCatalogFeatureNode>(graphics));
  UloRef<TQxDisplayList> outer = node->GetDisplayList(), inner(Ulo::New<TQxDisplayList>(graphics));
  outer->SetXform(WrgMatrix3d::translation(WrgVector3d(1, 0, 0)));
  inner->SetXform(WrgMatrix3d::translation(WrgVector3d(0, 1, 0)));
  outer->Add(inner);
  UloRef<TQxDisplayList> item(Ulo::New<TQxDisplayList>(graphics));
  inner->Add(item);
  // The net transform combines those of the lists around the item: (1, 0, 0) from outer and (0, 1,
  // 0) from inner bring the origin to (1, 1, 0).
  EXPECT_TRUE((item->GetNetXform() * WrgPoint3d()).isEqualTo(WrgPoint3d(1, 1, 0)));

  outer->GetAttributes()->Push(UloRef<TQxTextureTypePrimAttr>(Ulo::New<TQxTextureTypePrimAttr>(graphics, 1)));
  EXPECT_TRUE(outer->GetAttributes()->Find(TQxTextureTypePrimAttr::kType));
  const size_t objects = graphics->CountObjects();
  Ulo::Delete(item);
  EXPECT_TRUE(inner->GetItems().empty());
  outer->GetAttributes()->Remove(TQxTextureTypePrimAttr::kType);
  // Two fewer: the deleted item and the attribute, which Remove deletes as well as detaches.
  EXPECT_EQ(graphics->CountObjects(), objects - 2);
  Ulo::Delete(node);
  // outer, inner and the attribute stack went with the node that held them.
  EXPECT_EQ(graphics->CountObjects(), 1) << "the root";
}

// Of a damaged file; whoever follows its nodes comes to an end.
TEST_F(Scene, ARingIsOpened) {
  const UloRef<TQxGroupNode> inner(Ulo::New<TQxGroupNode>(graphics));
  root->AddChild(inner);
  inner->AddChild(root);
  graphics->SetRoot(0, root);
  HWxResult partial;
  UloSegment* segment = copy.CreateSegment(L"graphics", nullptr);
  ASSERT_TRUE(UloLoader::Load(*segment, UloLoader::Save(*graphics), partial).IsOk());
  // The load as a whole succeeds; that something was dropped is told through partial.
  EXPECT_EQ(partial.Code(), 0xE04BF001u);
  const UloRef<TQxGroupNode> read(segment->GetRoot(0));
  Order order;
  // Where the ring is cut is left open, so the root may be missing. A walk may see the two groups
  // once each at most.
  if (read) read->Accept(&order);
  EXPECT_LE(order.seen.size(), 2u);
}

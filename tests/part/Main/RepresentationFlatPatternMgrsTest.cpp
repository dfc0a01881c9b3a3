/*
 * These tests pin down how a part keeps its bend orders and orientations for the flat pattern.
 * Both managers hold named entries under GUIDs with one of them active, but they answer the same
 * calls differently. A change of the active entry is written on into nodes of the data model, in
 * the unfolded part and for orientations in the folded one too. The last tests turn a part that
 * has no orientations into one with a default entry, which takes over the face, flips and
 * alignment that were there.
 */
#include <gtest/gtest.h>

#include "Main/Representations/KVxFlatPatternMgrs.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateChooser.h"
#include "qn/node/QNxAttributes.h"
#include "sheetmetal/FlatPattern.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"

namespace {

// The members are built in the order in which they stand: the flat pattern needs the part, and
// both managers are fetched once it has been added.
struct FlatPatternMgrs : testing::Test {
  // Makes a key node with a null GUID and an attribute on it, in the same segment. As the key
  // starts out null, a test can see whether a manager has written to it.
  template <class Attribute>
  UloRef<QNxGUID> Follower(const UloRef<QNxPart>& owner) {
    const auto key = QNx::Make<QNxGUID>(owner->GetFragment(), HWxGUID());
    Ulo::New<Attribute>(Ulo::SegmentOf(key), key);
    return key;
  }
  // Goes through all nodes and keeps the latest that casts to Node, so the result is null if there
  // is none. Callers have to check it before use.
  template <class Node>
  static UloRef<Node> Last(const UloRef<QNxFragment>& fragment) {
    UloRef<Node> last;
    for (const UloRef<QNxNode>& node : fragment->GetNodes()) {
      if (UloRef<Node> one(node); one) last = one;
    }
    return last;
  }

  Part part;
  UloRef<KVxVQKFlatPatternPartRepresentation> flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  UloRef<KVxFlatPatternBendOrderMgr> orders = part->GetFlatPatternBendOrderManager();
  UloRef<KVxFlatPatternOrientationMgr> orientations = part->GetFlatPatternOrientationManager();
};

}  // namespace

TEST_F(FlatPatternMgrs, KeepNamedEntriesOfWhichOneIsActive) {
  EXPECT_FALSE(orders->BendOrderExists(orders->GetActiveBendOrder()));
  // The first entry becomes active by itself, and the second leaves it so. Two entries may share a
  // name but not a GUID, so the next call is refused although its name is new.
  const HWxGUID first = orders->AddBendOrder(L"first"), given = HWxGUID::New();
  EXPECT_TRUE(orders->AddBendOrder(given, L"first"));
  EXPECT_FALSE(orders->AddBendOrder(given, L"again"));
  EXPECT_EQ(orders->GetActiveBendOrder(), first);
  // Of two entries with the same name the earlier one is found. Case counts, and a name that is
  // not there gives a null GUID.
  EXPECT_EQ(orders->GetBendOrderByName(L"first"), first);
  EXPECT_EQ(orders->GetBendOrderByName(L"First"), HWxGUID());
  EXPECT_EQ(orders->GetBendOrder(1), given);
  // With entries at 0 and 1, index 2 is the first one past the end. It gives a null GUID and an
  // empty name.
  EXPECT_EQ(orders->GetBendOrder(2), HWxGUID());
  EXPECT_EQ(orders->GetBendOrderName(2), L"");
  ExpectStored(part);
  // Fetched anew after the part went through ExpectStored, to look at the manager that the part
  // has now.
  orders = part->GetFlatPatternBendOrderManager();
  EXPECT_EQ(orders->GetBendOrderName(1), L"first");
  EXPECT_TRUE(orders->RemoveAll());
  EXPECT_EQ(orders->GetActiveBendOrder(), first);
  ExpectStored(part);
}

TEST_F(FlatPatternMgrs, DifferInWhatTheyRefuse) {
  const HWxGUID unknown = HWxGUID::New();
  const HWxGUID order = orders->AddBendOrder(L"a"), orientation = orientations->AddOrientation(L"a");
  // Neither manager gives up its only entry, so a second one is needed before the removals below.
  EXPECT_FALSE(orders->RemoveBendOrder(order));
  EXPECT_FALSE(orientations->RemoveOrientation(orientation));
  const HWxGUID order2 = orders->AddBendOrder(L"b"), orientation2 = orientations->AddOrientation(L"b");

  // Index 1 is "b". Bend orders take the name "a" although index 0 has it, while orientations keep
  // "b" without a word and accept only the free name "c".
  orders->SetBendOrderName(1, L"a");
  orientations->SetOrientationName(1, L"a");
  EXPECT_EQ(orders->GetBendOrderName(1), L"a");
  EXPECT_EQ(orientations->GetOrientationName(1), L"b");
  orientations->SetOrientationName(1, L"c");
  EXPECT_EQ(orientations->GetOrientationName(1), L"c");

  // Removing a GUID that has no entry counts as success for bend orders and as failure for
  // orientations. When the active entry itself goes, the one that is left becomes active in both.
  EXPECT_TRUE(orders->RemoveBendOrder(unknown));
  EXPECT_FALSE(orientations->RemoveOrientation(unknown));
  EXPECT_TRUE(orders->RemoveBendOrder(order));
  EXPECT_TRUE(orientations->RemoveOrientation(orientation));
  EXPECT_EQ(orders->GetActiveBendOrder(), order2);
  EXPECT_EQ(orientations->GetActiveOrientation(), orientation2);

  // A bend order without an entry can be made active, and its GUID is then kept as it is. Removing
  // that GUID leads back to order2, not to the newer "c".
  EXPECT_TRUE(orders->SetActiveBendOrder(unknown));
  EXPECT_FALSE(orientations->SetActiveOrientation(unknown));
  EXPECT_EQ(orders->GetActiveBendOrder(), unknown);
  orders->AddBendOrder(L"c");
  EXPECT_TRUE(orders->RemoveBendOrder(unknown));
  EXPECT_EQ(orders->GetActiveBendOrder(), order2);
}

TEST_F(FlatPatternMgrs, TheDataModelFollowsTheActiveEntry) {
  const auto order = Follower<QNxFPBendOrderMgrNodeAttribute>(flat->GetPart());
  const auto foldedOrder = Follower<QNxFPBendOrderMgrNodeAttribute>(part->GetPrimaryPart());
  const auto orientation = Follower<QNxFPOrientationMgrNodeAttribute>(flat->GetPart());
  const auto foldedOrientation = Follower<QNxFPOrientationMgrNodeAttribute>(part->GetPrimaryPart());
  orders->AddBendOrder(L"a");
  orientations->AddOrientation(L"a");
  const HWxGUID active = orders->AddBendOrder(L"b"), lies = orientations->AddOrientation(L"b");
  // Adding the first entries may already have written to the keys. With the marks cleared,
  // IsEdited tells only what the two calls below have done.
  for (const auto& node : {order, foldedOrder, orientation, foldedOrientation}) node->MarkEdited(false);
  EXPECT_TRUE(orders->SetActiveBendOrder(active));
  EXPECT_TRUE(orientations->SetActiveOrientation(lies));
  EXPECT_EQ(order->GetValue(), active);
  // Bend orders reach the key in the unfolded part alone, and the one in the folded part is
  // neither set nor marked. Orientations reach both.
  EXPECT_EQ(foldedOrder->GetValue(), HWxGUID());
  EXPECT_EQ(orientation->GetValue(), lies);
  EXPECT_EQ(foldedOrientation->GetValue(), lies);
  EXPECT_TRUE(order->IsEdited());
  EXPECT_FALSE(foldedOrder->IsEdited());
}

TEST_F(FlatPatternMgrs, PartsWithoutOrientationsGetTheDefaultOne) {
  const UloRef<QNxFragment> folded = part->GetPrimaryPart()->GetFragment(), unfolded = flat->GetPart()->GetFragment();
  const auto unfolds = flat->GetPart()->FindAttribute<DYxFlatPatternPartAttribute>()->GetVQKFlatPatternConstraint();
  const auto face = QNx::Make<QNxMatchedFace>(folded);
  unfolds->SetStartFace(face);
  const auto horizontal = QNx::Make<QNxBool>(unfolded, true);
  // One entry that differs from a new matrix is enough to show further down that the matrix was
  // carried over.
  WrgMatrix3d matrix;
  matrix(0, 3) = 7;
  const auto aligner =
      QNx::Make<DYxVQKFlatPatternAligner>(unfolded, horizontal, UloRef<QNxBool>(), UloRef<QNxEdgeId>(),
                                          QNx::Make<QNxMatchedVertex>(unfolded), QNx::Make<QNxMatchedVertex>(unfolded));
  aligner->SetMatrix(matrix);
  // The flat pattern is made active first, so that the check after the initialization shows a real
  // switch back to the folded part.
  EXPECT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));

  EXPECT_TRUE(part->InitializeFlatPatternOrientationMgr(nullptr));
  EXPECT_FALSE(part->InitializeFlatPatternOrientationMgr(nullptr)) << "once";
  EXPECT_EQ(part->GetPart(), part->GetPrimaryPart()) << "the folded part is worked on";
  // A failed search gives a null GUID, which could equal a null active one. The check for null
  // below rules that out.
  const HWxGUID usual = orientations->GetOrientationByName(KVxFlatPatternOrientationMgr::GetDefaultStr());
  EXPECT_EQ(orientations->GetActiveOrientation(), usual);
  EXPECT_FALSE(usual.IsNull());

  // The start face is now a new one, made from the old: going back from it leads to a
  // DYxOppositeFace node, and from there to the face that was set above.
  EXPECT_NE(unfolds->GetStartFace(), face);
  const UloRef<QNxNode> opposite =
      folded->GetImmediateTypePredecessor(unfolds->GetStartFace(), DYxOppositeFace::Meta());
  ASSERT_TRUE(opposite);
  EXPECT_EQ(folded->GetImmediateTypePredecessor(opposite, QNxMatchedFace::Meta()), face);
  QNxNodeSet followers;
  orientations->GetAllManagedNodes(&followers);
  ASSERT_EQ(followers.Count(), 2u);
  for (const UloRef<QNxNode>& key : followers) EXPECT_EQ(UloRef<QNxGUID>(key)->GetValue(), usual);

  // The reference turns null because the old aligner has been deleted. A named aligner with its
  // matrix and a data node with its inputs stand in its place.
  EXPECT_FALSE(aligner);
  const auto named = Last<DYxVQKFlatPatternNamedAligner>(unfolded);
  const auto data = Last<DYxVQKFlatPatternAlignerData>(unfolded);
  ASSERT_TRUE(named && data);
  EXPECT_EQ(named->GetMatrix(), matrix);
  // The aligner was given a horizontal flag and two vertices, without flip or edge, so the data
  // has one member more than was handed over.
  ASSERT_EQ(data->Members().size(), 4u);
  EXPECT_EQ(data->Members().front(), horizontal);
  EXPECT_EQ(data->FindAttribute<QNxGUIDKeyAttribute>()->GetHWxGUID(), usual);
}

TEST_F(FlatPatternMgrs, TheDefaultOneTakesOverHowThePatternLies) {
  const UloRef<QNxFragment> folded = part->GetPrimaryPart()->GetFragment(), unfolded = flat->GetPart()->GetFragment();
  const auto unfolds = flat->GetPart()->FindAttribute<DYxFlatPatternPartAttribute>()->GetVQKFlatPatternConstraint();
  const auto turned = QNx::Make<QNxBool>(folded, true);
  const auto face = QNx::Make<QNxMatchedFace>(folded), other = QNx::Make<QNxMatchedFace>(folded);
  // Here the start face already comes from an opposite face, so the migration has to keep it and
  // not turn it over a second time.
  QNx::Make<DYxOppositeFace>(folded, face, other, turned);
  unfolds->SetStartFace(other);
  const auto horizontal = QNx::Make<QNxBool>(unfolded, true), flip = QNx::Make<QNxBool>(unfolded, true);
  const auto edge = QNx::Make<QNxMatchedEdge>(unfolded);
  const auto name = QNx::Make<QNxEdgeId>(unfolded, UloRef<QNxBody>(), ZOxENTITY(), edge, 0, nullptr, 1);
  QNx::Make<DYxVQKFlatPatternAligner>(unfolded, horizontal, flip, name, nullptr, nullptr);
  // Without a constraint there is nothing to take over, and no default orientation is made. The
  // second call does the work.
  orientations->InitFromPartDataAndMigrateDataModel(nullptr);
  EXPECT_EQ(orientations->NumOrientations(), 0u);
  orientations->InitFromPartDataAndMigrateDataModel(unfolds);

  EXPECT_EQ(unfolds->GetStartFace(), other);
  // The flag that turns the face is now fed by a chooser, which in turn reads a flag for the
  // default orientation. That one has the former value, true, and carries the GUID of its entry.
  const UloRef<QNxBoolChooser> chooser(folded->GetImmediateTypePredecessor(turned, QNxBoolChooser::Meta()));
  ASSERT_TRUE(chooser);
  const UloRef<QNxBool> usual(folded->GetImmediateTypePredecessor(chooser, QNxBool::Meta()));
  ASSERT_TRUE(usual);
  EXPECT_TRUE(usual->GetValue());
  EXPECT_EQ(usual->FindAttribute<QNxGUIDKeyAttribute>()->GetHWxGUID(), orientations->GetActiveOrientation());
  const auto data = Last<DYxVQKFlatPatternAlignerData>(unfolded);
  ASSERT_TRUE(data);
  // The matched edge is listed itself, not the name node around it, and the two missing vertices
  // leave no gaps: three members.
  EXPECT_EQ(data->Members(), (QNxNodes{horizontal, flip, edge}));
}

TEST_F(FlatPatternMgrs, ASegmentOfTheFirstVersionIsMigrated) {
  // No orientation was added to this part, so the one that is counted comes from opening the older
  // form.
  OpenOlder(part, {{L"KvRVSegment", {{"DYxVQKFlatPattern", 0}}, 224}});
  EXPECT_EQ(part->GetFlatPatternOrientationManager()->NumOrientations(), 1u);
}

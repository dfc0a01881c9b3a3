/*
 * Checks the order in which a part lists its nodes, and what that order means for computing. Nodes
 * are placed through QNxBrowserUtil relative to a parent and an anchor; the tree is then compared
 * as text and the chrono ids of the top level are checked to rise from row to row. The stop node
 * takes part in the order like other nodes and marks where updates end. The last tests therefore
 * move it and look at which bodies are computed or emptied.
 */
#include "Parts.h"
#include "Sums.h"
#include "qn/node/QNxEvents.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloObjectObserver.h"

namespace {
using Ref = UloRef<QNxNode>;
using Util = QNxBrowserUtil;

struct BrowserOrder : testing::Test, TestPart {
  // The labels from the top, children in brackets behind their parent.
  std::wstring Tree(const Ref& parent) const {
    QNxNodes children;
    Util::GetBrowserChildren(parent, children);
    std::wstring text;
    for (const Ref& child : children) {
      // The stop node is written as a dot whatever its label, and only nodes with visible children
      // get brackets. A node with two parents appears once below each.
      text += (text.empty() ? L"" : L" ") + (child == Ref(part->GetStopNode()) ? L"." : child->GetBrowserLabel());
      if (const std::wstring below = Tree(child); !below.empty()) text += L"(" + below + L")";
    }
    return text;
  }
  std::wstring Tree() const { return Tree(part); }
  // A null parent means the top level. Without an anchor the node goes to the end but still above
  // the stop node, so a and b give "a b .".
  UloRef<Number> New(const wchar_t* label, const Ref& parent = nullptr, const Ref& anchor = nullptr,
                     Util::EInsertionLocationType location = Util::eAfter) {
    const auto node = QNx::Make<Number>(fragment, 0);
    Util::MakeBrowserVisible(node, parent, label, anchor, location);
    return node;
  }
  HWxResult Move(const Ref& first, const Ref& last, const Ref& anchor, Util::EInsertionLocationType location) {
    return Util::DoReorderSurgery(part, first, last, anchor, location);
  }
  // Ids must rise strictly, so two equal neighbours fail too. Starting at 1 makes an empty or
  // single-row list pass.
  void ExpectRisingChronoIds() const {
    QNxNodes top;
    Util::GetTopLevelBrowserNodes(fragment, top);
    for (size_t i = 1; i < top.size(); ++i) EXPECT_LT(top[i - 1]->GetChronoId(), top[i]->GetChronoId()) << i;
  }
};

struct Listener : UloObjectObserver {
  // Keeps the codes of node events in the order they arrive and skips events of other kinds.
  bool OnEvent(const UloEvent* event) override {
    if (auto* node = dynamic_cast<const QNxNodeEvent*>(event)) codes.push_back(node->Event());
    return false;
  }
  std::vector<uint32_t> codes;
};
}  // namespace

TEST_F(BrowserOrder, PlacesNodesByTheirAnchor) {
  const auto a = New(L"a"), b = New(L"b");
  EXPECT_EQ(Tree(), L"a b .") << "the stop node stays last";
  New(L"c", nullptr, a);
  New(L"d", nullptr, a, Util::eBefore);
  New(L"e", nullptr, part->GetStopNode(), Util::eBefore);
  const auto f = New(L"f", b);
  // With eLastChild the anchor itself becomes the parent, although the parent argument is null.
  New(L"g", nullptr, b, Util::eLastChild);
  New(L"h", b, f, Util::eBefore);
  New(L"i", nullptr, part->GetStopNode());
  EXPECT_EQ(Tree(), L"d a c b(h f g) e . i");
  ExpectRisingChronoIds();
  EXPECT_GT(f->GetChronoId(), b->GetChronoId());

  EXPECT_TRUE(Util::IsAnyNode1AboveAnyNode2(a, f));
  // A parent counts as above its own children, while a node is neither above nor below itself.
  EXPECT_TRUE(Util::IsAnyNode1AboveAnyNode2(b, f));
  EXPECT_FALSE(Util::IsAnyNode1AboveAnyNode2(f, f));
  // One pair is enough: f is below a, even though f is in the set as well.
  EXPECT_TRUE(Util::IsAnyNode1BelowAnyNode2(f, QNxNodes{a, f}));
  EXPECT_EQ(Util::GetBrowserParent(f), Ref(b));
  EXPECT_EQ(Util::GetBrowserParent(b), Ref(part));
  // The node made just before f is e, whose id is one lower, and e is the last row above the stop
  // node.
  EXPECT_TRUE(Util::IsNodeJustAboveStopNode(Util::GetTopLevelBrowserParent(fragment->GetNode(f->GetNodeId() - 1))));
  QNxNodeSet mixed{f, b, a};
  Util::SortInBrowserOrder(mixed);
  EXPECT_EQ(mixed.Nodes(), (QNxNodes{a, b, f}));
}

TEST_F(BrowserOrder, NestsHidesAndReleases) {
  const auto a = New(L"a"), b = New(L"b"), c = New(L"c");
  Util::AppendNestedBrowserChild(c, a);
  Util::AppendNestedBrowserChild(c, b);
  EXPECT_EQ(Tree(), L"c(a b) .");
  // Adds a link instead of moving the node, so a is now listed below both c and b.
  Util::MakeBrowserInfoAttribute(a, b, true);
  EXPECT_EQ(Tree(), L"c(a b(a)) .") << "a second parent";
  QNxNodeSet parents;
  Util::GetBrowserParents(a, parents);
  EXPECT_EQ(parents.Nodes(), (QNxNodes{c, b}));

  Util::HideBrowserChild(c, b);
  // Hiding b also takes the second row of a out of sight, since that row is below b.
  EXPECT_EQ(Tree(), L"c(a) .");
  EXPECT_EQ(Util::GetBrowserParent(b), Ref(c)) << "the link stays";
  // Without a parent, a is taken from both places at once, so a second call finds nothing and
  // answers false.
  EXPECT_TRUE(Util::RemoveBrowserChild(nullptr, a));
  EXPECT_FALSE(Util::RemoveBrowserChild(nullptr, a));
  EXPECT_FALSE(a->IsBrowserVisible());
  // Answers the former parent and puts the node directly above it, which gives "b c .".
  EXPECT_EQ(Util::MakeTopLevelBrowserNode(b, nullptr), Ref(c));
  EXPECT_EQ(Tree(), L"b c .");
  Ulo::Delete(b);
  EXPECT_EQ(Tree(), L"c .");
  const auto d = New(L"d");
  Util::HideBrowserChild(c, d);
  EXPECT_EQ(Tree(), L"c .");
  EXPECT_EQ(Util::GetBrowserParent(d), Ref(c)) << "from the top level";
  ExpectRisingChronoIds();
}

TEST_F(BrowserOrder, MovesRunsButNotAboveTheirInputs) {
  const auto a = New(L"a"), b = New(L"b"), c = New(L"c"), d = New(L"d"), e = New(L"e");
  // The two links limit the moves below: d may not go above b, and because x travels with d, d may
  // not go above a either.
  d->DependOn(b);
  const auto below = New(L"x", d);
  below->DependOn(a);
  struct {
    Ref first, last, anchor;
    Util::EInsertionLocationType location;
    bool moves;
    const wchar_t* tree;
  } const cases[] = {
      {c, c, a, Util::eBefore, true, L"c a b d(x) e ."},        {d, d, a, Util::eAfter, false, L"c a b d(x) e ."},
      {d, d, b, Util::eAfter, true, L"c a b d(x) e ."},         {c, a, b, Util::eAfter, true, L"b c a d(x) e ."},
      {a, a, e, Util::eAfter, false, L"b c a d(x) e ."},        {d, e, c, Util::eAfter, false, L"b c a d(x) e ."},
      {d, e, a, Util::eAfter, true, L"b c a d(x) e ."},         {e, e, b, Util::eBefore, true, L"e b c a d(x) ."},
      {below, below, a, Util::eAfter, false, L"e b c a d(x) ."}};
  for (const auto& move : cases) {
    EXPECT_EQ(Move(move.first, move.last, move.anchor, move.location).IsOk(), move.moves) << move.tree;
    EXPECT_EQ(Tree(), move.tree);
    ExpectRisingChronoIds();
  }
}

// Nodes always come into the same gap, with the end of the part in the middle.
TEST_F(BrowserOrder, ThereIsAlwaysRoom) {
  const auto first = New(L"a"), last = New(L"z");
  const auto body = NewBody();
  Util::SyncBodyChronoId(last, body);  // as below a partition
  ASSERT_TRUE(Move(part->GetStopNode(), part->GetStopNode(), first, Util::eAfter).IsOk());
  // Every third node goes directly behind a and the others directly above the stop node, so all
  // 3000 squeeze in between these two from both ends.
  for (int i = 0; i < 3000; ++i) New(i % 2 ? L"m" : L"n", nullptr, i % 3 ? Ref() : Ref(first));
  ExpectRisingChronoIds();
  QNxNodes top;
  Util::GetTopLevelBrowserNodes(fragment, top);
  // The 3000 new nodes, a, z and the stop node.
  EXPECT_EQ(top.size(), 3003u);
  EXPECT_EQ(top.back(), Ref(last));
  // The body shares the chrono id of z, so it has to follow if z is given another one to make
  // room.
  EXPECT_EQ(body->GetChronoId(), last->GetChronoId());
  EXPECT_TRUE(part->IsTruncated(last));
  EXPECT_FALSE(part->IsTruncated(top[1000]));
}

TEST_F(BrowserOrder, GivesLabelsAndTellsOfChanges) {
  Listener listener;
  UloNotifier::NotifyOnEventTo(part, UloEventSet(UloNotifier::kPost), &listener);
  const auto first = NewFeature(QNxCombine::g_guid);
  EXPECT_EQ(listener.codes, (std::vector<uint32_t>{2, 9, 2}));
  // Cutting off one character is enough here because the first number, 1, has a single digit.
  const std::wstring prefix = first->GetBrowserLabel().substr(0, first->GetBrowserLabel().size() - 1);
  EXPECT_EQ(first->GetBrowserLabel(), prefix + L"1");
  first->SetBrowserLabel(prefix + L"2");
  // Number 1 is free after the renaming, but counting goes on from there, and 2 is taken by the
  // new label.
  EXPECT_EQ(NewFeature(QNxCombine::g_guid)->GetBrowserLabel(), prefix + L"3") << "the next one that is free";
  EXPECT_TRUE(Util::DoesBrowserLabelExist(fragment, prefix + L"2"));
  EXPECT_FALSE(Util::DoesBrowserLabelExist(fragment, prefix + L"1"));
  // The listener is local to this test while the part lives on in the fixture, so it must be
  // removed before it goes out of scope.
  UloNotifier::EraseObserverOf(part, &listener);
}

TEST_F(BrowserOrder, WhatIsBelowTheStopNodeIsNotComputed) {
  const auto a = Cuboid(solid), b = Cuboid(NewBody(), 5);
  const auto body = b->State<QNxBody>(1);
  ASSERT_TRUE(Update().IsOk());
  const Ref stop = part->GetStopNode();
  ASSERT_TRUE(Move(stop, stop, a, Util::eAfter).IsOk());
  EXPECT_TRUE(part->IsTruncated(b));
  QNxNodeSet below;
  EXPECT_TRUE(fragment->GetAllDependents(stop, below).IsOk());
  // The feature has no input link to the stop node. Standing below it is enough to count as its
  // dependent, and that keeps it out of updates.
  EXPECT_TRUE(below.Contains(b));
  EXPECT_FALSE(below.Contains(a));
  ASSERT_TRUE(Update().IsOk());
  EXPECT_TRUE(body->IsNull());
  EXPECT_EQ(part->GetAllFeatures().size(), 2u);
  // The stop node between the two is passed over, since only features count here.
  EXPECT_EQ(b->GetPrevious(), a);

  const auto c = Cuboid(NewBody(), 9);
  EXPECT_FALSE(part->IsTruncated(c)) << "new features come above the end";
  // Even an edit does not bring a truncated feature back; its body stays empty until the stop node
  // moves below it.
  b->MarkEdited(true);
  ASSERT_TRUE(Update().IsOk());
  EXPECT_TRUE(body->IsNull());
  ASSERT_TRUE(Move(stop, stop, b, Util::eAfter).IsOk());
  ASSERT_TRUE(Update().IsOk());
  EXPECT_FALSE(body->IsNull());
}

// A surface that was stitched later, or a solid that a client feature took, may have been used in between.
TEST_F(BrowserOrder, WhatALaterFeatureTookBelowItselfKeepsItsTime) {
  const auto a = Cuboid(solid), b = Cuboid(NewBody(), 5), c = Cuboid(NewBody(), 9), d = Cuboid(NewBody(), 7);
  ASSERT_TRUE(Update().IsOk());
  for (const auto& taken : {a, c}) {
    d->DependOn(taken);
    // Both taken features now stand below d, so their row no longer tells when they were made.
    // What counts is their own time: a came before b, and c came right before d.
    Util::AppendNestedBrowserChild(d, taken);
  }
  const Ref stop = part->GetStopNode();
  ASSERT_TRUE(Move(stop, stop, b, Util::eAfter).IsOk());
  // A partial and a full update must agree on what lies behind the end.
  for (const bool all : {false, true}) {
    ASSERT_TRUE(part->UpdateComponent(all, nullptr).IsOk());
    EXPECT_FALSE(a->GetOutputBody()->IsNull() || part->IsTruncated(a)) << "it came before the end";
    EXPECT_TRUE(c->State<QNxBody>(1)->IsNull() && part->IsTruncated(c)) << "made just before what took it";
  }
  Util::MakeTopLevelBrowserNode(a, nullptr);
  QNxNodes top;
  Util::GetTopLevelBrowserNodes(fragment, top);
  // Back at the top level, a returns to the place of its own time, above b, and not next to d.
  EXPECT_EQ(top, (QNxNodes{a, b, stop, d}));
}

TEST_F(BrowserOrder, ASuppressedFeatureForgetsABodyThatIsDeleted) {
  const auto body = NewBody();
  const auto a = Cuboid(body);
  ASSERT_TRUE(Update().IsOk());
  a->SetDirectlySuppressed();
  // The update is run while the feature is suppressed, so it must drop the deleted body without
  // being computed again.
  ASSERT_TRUE(Update().IsOk());
  Ulo::Delete(body);
  EXPECT_TRUE(a->GetOutputBodies().empty());
}

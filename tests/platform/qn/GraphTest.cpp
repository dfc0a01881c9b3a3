/*
 * Checks the dependency graph of a fragment with numbers and sums: a sum takes numbers as inputs
 * and writes to an output number, which can feed further sums. The tests ask for neighbours and
 * order, then change values and update to see what is computed again. They also cover failures,
 * very long chains, circles, suppression and deletion.
 */
#include "Parts.h"
#include "Sums.h"
#include "qn/compute/QNxComputeContext.h"

namespace {
using Ref = UloRef<QNxNode>;

struct Graph : testing::Test, TestPart {
  UloRef<Number> New(int value) { return QNx::Make<Number>(fragment, value); }
  UloRef<Sum> Add(std::initializer_list<Ref> terms, const UloRef<Number>& output) {
    return QNx::Make<Sum>(fragment, terms, output);
  }
};
}  // namespace

TEST_F(Graph, AnswersNeighboursInTheirOrder) {
  const auto a = New(1), b = New(2), c = New(0), d = New(0);
  // The first sum names b twice and a null on purpose; the second takes its result, so that d
  // depends on both sums.
  const auto first = Add({b, a, b, nullptr}, c), second = Add({c, a}, d);

  const auto type = Number::Meta(), sum = Sum::Meta();
  QNxNodes inputs, users;
  QNxNodeSet above, below;
  EXPECT_TRUE(fragment->GetImmediateDependencies(first, inputs).IsOk());
  EXPECT_EQ(inputs, (QNxNodes{b, a})) << "each once, null left out";
  EXPECT_TRUE(fragment->GetImmediateDependents(a, users).IsOk());
  EXPECT_EQ(users, (QNxNodes{first, second}));
  EXPECT_TRUE(fragment->GetAllDependencies(d, above).IsOk());
  // The walk goes level by level: from d to the sum, then to its inputs c and a, then on through c
  // to the first sum and to b. Each node is listed once, where it is first met.
  EXPECT_EQ(above.Nodes(), (QNxNodes{second, c, a, first, b}));
  EXPECT_TRUE(fragment->GetAllDependents(b, below).IsOk());
  EXPECT_EQ(below.Nodes(), (QNxNodes{first, c, second, d}));

  EXPECT_EQ(fragment->GetImmediateTypePredecessor(first, type), Ref(b));
  // A search by type wants the exact class, so the base class finds nothing. The kind-of searches
  // accept derived classes.
  EXPECT_EQ(fragment->GetImmediateTypePredecessor(first, QNxState::Meta()), Ref()) << "exactly the class";
  QNxNodeSet states;
  fragment->GetImmediateKindOfPredecessors(first, QNxState::Meta(), states);
  EXPECT_EQ(states.Count(), 2u);
  EXPECT_EQ(fragment->GetImmediateKindOfSuccessor(a, QNxConstraint::Meta()), Ref(first));
  Ref found;
  EXPECT_TRUE(fragment->GetFirstTypePredecessor(d, type, found));
  EXPECT_EQ(found, Ref(c)) << "the nearest";
  // Refuses c only once it holds 1 + 2 = 3, so the update has to run before the search. With c
  // refused, b is never reached through it, but a is a direct input and is found.
  const auto noC = [](const Ref& input, const Ref&) { return UloRef<Number>(input)->value != 3; };
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(c->value, 3);
  found = nullptr;
  EXPECT_TRUE(fragment->GetFirstTypePredecessor(second, type, found, noC));
  EXPECT_EQ(found, Ref(a)) << "what the filter refuses hides what lies behind it";
  EXPECT_FALSE(fragment->GetFirstTypeSuccessor(d, sum, found));

  QNxNodes sorted{d, second, c, first, a, b};
  fragment->SortNodesComputeOrder(sorted);
  EXPECT_EQ(sorted, (QNxNodes{a, b, first, c, second, d}));
}

TEST_F(Graph, UpdatesWhatDependsOnAnEdit) {
  const auto a = New(1), b = New(2), c = New(0), d = New(0), e = New(0);
  Add({a, b}, c);
  const auto second = Add({c, a}, d), apart = Add({b}, e);
  // The counter is shared by all sums and keeps its value between tests, so it starts from zero
  // here.
  Sum::computed = 0;
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(d->value, 4);
  EXPECT_EQ(Sum::computed, 3) << "each once, inputs first";
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(Sum::computed, 3);

  a->value = 10;
  // The value is written directly, so the update learns of the change only through this mark.
  a->MarkEdited(true);
  QNxComputeContext context;
  ASSERT_TRUE(part->UpdateComponent(false, &context).IsOk());
  // c becomes 10 + 2 = 12, and d becomes 12 + 10 = 22.
  EXPECT_EQ(d->value, 22);
  EXPECT_EQ(context.ComputedNodes().size(), 5u) << "a, c, d and their sums, not what depends on b alone";
  EXPECT_EQ(context.ComputedNodes().back(), Ref(d));

  // A failure is told, but what does not depend on it goes on.
  b->value = Sum::kTooMuch;
  b->MarkEdited(true);
  EXPECT_EQ(Update(), 0xE0000001u);
  // A single term of this size still passes through the sum to e. Only adding a to it fails.
  EXPECT_EQ(e->value, Sum::kTooMuch);
  EXPECT_TRUE(apart->IsHealthy());
  EXPECT_EQ(hospital->GetPatients().size(), 1u);
  b->value = 1;
  b->MarkEdited(true);
  EXPECT_TRUE(Update().IsOk());
  EXPECT_TRUE(hospital->GetPatients().empty());
  EXPECT_TRUE(second->IsHealthy());
  // With b at 1 again, c is 10 + 1 = 11 and d is 11 + 10 = 21.
  EXPECT_EQ(d->value, 21);
}

TEST_F(Graph, LongChainsAndCirclesEnd) {
  auto last = New(1);
  const auto first = last;
  // The chain is long enough that a walk with one nested call for each node could run out of
  // stack.
  for (int i = 0; i < 20000; ++i) {
    const auto next = New(0);
    Add({last}, next);
    last = next;
  }
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(last->value, 1);
  first->value = 5;
  first->MarkEdited(true);
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(last->value, 5);

  // Closes the circle from the last number to the first. What matters is that the update returns
  // at all and that the fragment reports the state.
  Add({last}, first);
  static_cast<void>(Update());
  EXPECT_EQ(fragment->GetFragmentState(), 1);
}

TEST_F(Graph, SuppressionFollowsTheConnections) {
  const auto a = New(1), b = New(1), c = New(0), d = New(0);
  Add({a, b}, c);
  Add({c}, d);
  ASSERT_TRUE(Update().IsOk());
  a->SetDirectlySuppressed();
  EXPECT_TRUE(a->IsDirectlySuppressed());
  EXPECT_TRUE(d->IsIndirectlySuppressed());
  b->SetDirectlySuppressed();
  a->SetUnsuppressed();
  EXPECT_TRUE(d->IsIndirectlySuppressed()) << "one input is still suppressed";
  // Written while suppressed: c keeps 1 + 1 = 2 until b is released, and then becomes 1 + 7 = 8.
  b->value = 7;
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(c->value, 2) << "not computed";
  b->SetUnsuppressed();
  EXPECT_TRUE(d->IsUnsuppressed());
  ASSERT_TRUE(Update().IsOk());
  EXPECT_EQ(d->value, 8);
}

TEST_F(Graph, DeletionCutsTheNodeOut) {
  const auto a = New(1), b = New(2), c = New(0);
  const auto sum = Add({a, b}, c);
  const uint32_t id = a->GetNodeId();
  const auto before = Stored();
  {
    UloTransaction deletion(L"delete");
    Ulo::Delete(a);
    EXPECT_EQ(sum->Inputs(), QNxNodes{Ref(b)});
    EXPECT_FALSE(fragment->GetNode(id));
    ASSERT_TRUE(Update().IsOk());
    EXPECT_EQ(c->value, 2);
    // The new number is made inside the transaction, so the undo below has to remove it as well as
    // bring a back.
    EXPECT_GT(New(0)->GetNodeId(), id) << "ids are not used again";
    deletion.Commit();
  }
  UloTransaction::Undo(&database);
  EXPECT_EQ(Stored(), before);
  // The node returns to its old place before b, and the reference a, which was empty after the
  // deletion, finds it again.
  EXPECT_EQ(sum->Inputs(), (QNxNodes{Ref(a), Ref(b)}));
}

TEST_F(Graph, ANodeThatMissesSomethingFailsAlone) {
  const auto a = New(1), lost = New(0), kept = New(0);
  const auto bad = Add({a}, lost), good = Add({a}, kept);
  ASSERT_TRUE(Update().IsOk());
  // The sum loses its output, not an input, so it has nowhere to write. The other sum has the same
  // input and must still be computed.
  Ulo::Delete(lost);
  a->value = 2;
  a->MarkEdited(true);
  EXPECT_EQ(Update().Code(), 0xE04BF003u);
  EXPECT_TRUE(bad->IsComatose());
  EXPECT_TRUE(good->IsHealthy());
  EXPECT_EQ(kept->value, 2);
}

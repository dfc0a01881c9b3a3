/*
 * Tests the browser's entries as a graph: an entry may stand under several parents, so its place
 * is told by paths from the arrangement. The tests cover the order of children, events to
 * observers, undo, chained deletion, and what a row shows once the entries above it have had their
 * say. Each test gets a new database and root from the fixture, so the order of tests does not
 * matter.
 */
#include "Browser.h"
#include "lh/LHxExternalEntry.h"
#include "lh/LHxVisitor.h"

using Entries = LHxEntry::Entries;

TEST_F(Browser, ChildrenStandWhereTheAnchorSays) {
  // Without an anchor a child goes to the end; with one it goes before it, or after it if the last
  // argument is false. So c lands before b and d after it.
  const UloRef<LHxEntry> a = Make(root), b = Make(root), c = Make(root, b), d = Make(root, b, false), e = Make(a);
  EXPECT_EQ(root->Children(LHxContext()), (Entries{a, c, b, d}));
  root->AddChild(e, d);
  // Changes nothing, since e already stands under root; the new anchor does not move it.
  root->AddChild(e, a);
  EXPECT_EQ(root->Children(LHxContext()), (Entries{a, c, b, e, d})) << "a child stands once";
  EXPECT_EQ(e->Parents(), (Entries{a, root}));
  root->AddChild(root);
  // The child goes after the second argument and before the third; null leaves that side open.
  // From a c b e d this gives a c d b e, then the same again, as a is already first, then a d b e
  // c. Adding root to itself left no trace.
  root->MoveChild(d, c, b);
  root->MoveChild(a, nullptr, c);
  root->MoveChild(c, e, nullptr);
  EXPECT_EQ(root->Children(LHxContext()), (Entries{a, d, b, e, c}));

  std::vector<Entries> paths;
  for (const LHxAbsPath& path : e->BuildPaths()) paths.push_back(path.GetEntries());
  EXPECT_EQ(paths, (std::vector<Entries>{{root, a, e}, {root, e}}));
  EXPECT_EQ(e->BuildPaths().front().Arrangement(), arrangement);
  // Five ways lead down to a childless entry: e through a, and d, b, e and c directly.
  EXPECT_EQ(root->BuildPathsDownwards().size(), 5);
}

TEST_F(Browser, ObserversHearOfChildrenWhenTheyAreComplete) {
  root->StartObservingEntry(root);
  const UloRef<NodeEntry> child = Make(root);
  root->RemoveChild(child);
  root->AddChild(child);
  // Code 1 is for an added child, 4 for a removed one. NodeEntry as the class shows that the first
  // event came after the constructor had finished, not from within a base class.
  EXPECT_EQ(root->heard,
            (decltype(root->heard){{1, NodeEntry::Meta()}, {4, NodeEntry::Meta()}, {1, NodeEntry::Meta()}}));
  EXPECT_EQ(root->gone, (Entries{child}));
  root->StopObservingEntry();
  Ulo::Delete(child);
  EXPECT_EQ(root->heard.size(), 3) << "a deletion raises no event of its own";
  // GoodbyeChild is called on removal and on deletion alike, and needs no observation.
  EXPECT_EQ(root->gone.size(), 2);
}

TEST_F(Browser, UndoRestoresLinksAndObservations) {
  const UloRef<NodeEntry> a = Make(root), b = Make(a);
  b->StartObservingEntry(a);
  const auto before = Stored();
  {
    // Ends without a commit, so leaving the block takes everything back.
    UloTransaction aborted(L"aborted");
    root->AddChild(b, a);
    Make(b)->StartObservingSubject();
    b->StopObservingEntry();
    Ulo::Delete(a);
    // Deleting a does not take b along, because b has root as a second parent by now.
    EXPECT_EQ(root->Children(LHxContext()), (Entries{b}));
    EXPECT_EQ(b->Parents(), (Entries{root}));
    root->SetSubject(nullptr);
  }
  // Compares the stored bytes, so links, their order and observations must all be back.
  EXPECT_EQ(Stored(), before);
  Make(a);
  // Nothing above gave a new child to a, so this is the first event b hears.
  EXPECT_EQ(b->heard.size(), 1) << "hears of its parent again";
}

TEST_F(Browser, AnEntryLeavesWithWhatItObserves) {
  const UloRef<NodeEntry> above = Make(root), child = Make(above), mirror = Make(root);
  // The subject of an entry may itself be an entry, so deletions can run in a chain: child takes
  // mirror along, and mirror takes follower.
  mirror->SetSubject(child);
  mirror->StartObservingSubject();
  const UloRef<NodeEntry> follower = Make(root);
  follower->StartObservingEntry(mirror);
  Ulo::Delete(child);
  // A reference to a deleted object tests false.
  EXPECT_FALSE(mirror);
  EXPECT_FALSE(follower) << "one after the other, each inside the notification of the last";
  EXPECT_EQ(root->Children(LHxContext()), (Entries{above}));
}

namespace {
struct Shade final : LHxPassThruModifier {
  Shade(const LHxContext& context, std::wstring by) : LHxPassThruModifier(context), by(std::move(by)) {}
  std::wstring Text(std::wstring text, const Path& path, const LHxEntry*) const override {
    // Adds its name and the length of the path, so that a row's text shows which modifiers ran, in
    // which order and on what path.
    return text + by + std::to_wstring(path.size());
  }
  std::wstring by;
};

struct Shading final : LHxExternalEntry {
  using LHxExternalEntry::LHxExternalEntry;
  // Constructing it is enough: the base class gets the context, and no pointer is kept here.
  void CreateModifiers(const LHxContext& context) const override { new Shade(context, Name()); }
};

// Writes the walk down as text: brackets around children, a full stop after each finished entry.
struct Tour final : LHxVisitor {
  void VisitEntry(const LHxContext& context, UloRef<LHxEntry> entry) override { told += entry->Text(context); }
  bool ShouldVisitChildren(const LHxContext&, UloRef<LHxEntry> entry) override { return entry != closed; }
  void OnPreVisitFirstChild(const LHxContext&) override { told += L"("; }
  void OnPostVisitLastChild(const LHxContext&) override { told += L")"; }
  void OnPostVisit(const LHxContext&, UloRef<LHxEntry>) override { told += L"."; }
  UloRef<LHxEntry> closed;
  std::wstring told;
};
}  // namespace

TEST_F(Browser, RowsAreChangedByTheEntriesAboveThem) {
  const UloRef<LHxEntry> x(Ulo::New<Shading>(segment, L"x", L"", root)), y(Ulo::New<Shading>(segment, L"y", L"", x)),
      z(Ulo::New<Shading>(segment, L"z", L"", y)), top(Ulo::New<Shading>(segment, L"t", L"", arrangement));
  EXPECT_TRUE(LHxExternalEntry::PathExists(L"x", root));
  EXPECT_FALSE(LHxExternalEntry::PathExists(L"x", arrangement));
  LHxAbsPath path(arrangement, {root, x, y});
  // The modifiers run from the top down, x before y, each with the three entries of the path: z
  // becomes zx3, then zx3y3.
  EXPECT_EQ(LHxContext(path).Row(z).Text, L"zx3y3");
  EXPECT_EQ(LHxContext(path.Shortened()).Row(y).Text, L"yx2");
  EXPECT_TRUE(path.Shortened().IsOnlyStartOf(path));
  // A path does not count as a start of itself.
  EXPECT_FALSE(path.IsOnlyStartOf(path));

  Tour tour;
  root->KVxEntryBase::Text(L"r");
  tour.closed = y;
  LHxContext(LHxAbsPath(arrangement)).Traverse(&tour);
  // y is visited but not entered, so z is missing. The names carry no suffix because Text, unlike
  // Row, is asked of the entry itself.
  EXPECT_EQ(tour.told, L"r(x(y.).).t.") << "the root entry first";
  tour.told.clear();
  LHxContext(LHxAbsPath(arrangement, {root, x})).Traverse(&tour);
  // A walk tells only what lies below its path, with no brackets for the starting entry.
  EXPECT_EQ(tour.told, L"y.");
}

TEST_F(Browser, FactsAnswerForTheClass) {
  const UloRef<NodeEntry> entry = Make(root);
  const LHxContext context((LHxAbsPath(arrangement, {root})));
  EXPECT_TRUE(entry->ShouldDisplay(context));
  arrangement->SetFiltered(NodeEntry::kFilter, true);
  EXPECT_FALSE(entry->ShouldDisplay(context));
  // A filter belongs to an arrangement; a context without one hides nothing.
  EXPECT_TRUE(entry->ShouldDisplay(LHxContext()));
  EXPECT_EQ(entry->GetHowToHelp(), L"KV_Node");
  // The entry has no node, so the icon comes from its node class.
  EXPECT_EQ(entry->GetIconGuid(), QNxNode::Meta()->GetID());

  struct Row {
    const wchar_t* text;
    bool matches;
    int number;
    const wchar_t* rest;
  };
  // The number must follow the prefix at the start of the text, without leading zeros, and fit a
  // short: 99999 exceeds 32767. Whatever follows the digits is the rest, so Hole7:2 gives 7 and
  // :2.
  for (const Row& row : {Row{L"Hole12", true, 12, L""}, Row{L"Hole0", true, 0, L""}, Row{L"Hole7:2", true, 7, L":2"},
                         Row{L"Hole", false, 0, L""}, Row{L"Hole012", false, 0, L""}, Row{L"Hole99999", false, 0, L""},
                         Row{L"A Hole1", false, 0, L""}}) {
    short number = 0;
    std::wstring rest;
    EXPECT_EQ(entry->MatchesPrefix(row.text, L"Hole", &number, &rest), row.matches)
        << std::string(row.text, row.text + wcslen(row.text));
    if (row.matches) {
      // Splitting and joining are inverse, which is why Hole012 must not match: it would come back
      // as Hole12.
      EXPECT_EQ(LHxEntry::MakeFromPrefix(L"Hole", row.number, row.rest), row.text);
    }
    EXPECT_EQ(number, row.number);
  }
}

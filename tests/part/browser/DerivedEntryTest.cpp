/*
 * Checks the rows of parts and assemblies that are derived from other files, and of the bodies and
 * occurrences that came with them. The fixture builds a link from a component definition, a copier
 * and a transform; the tests set flags on the link and read icon, tooltip, colour and place from
 * its entry. DerivedOccurrence adds an occurrence that shares the states of a real block, so that
 * there is a body to stand below. Flags stay on a link until they are cleared, so the tables reset
 * them before each case.
 */
#include "BodyViewTest.h"
#include "browser/imported/KVxDerivedAssemblyEntry.h"
#include "gz/GZxDocManager.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "lh/YLxBrowserIcons.h"
#include "others/ufr/UFRx.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/sketch/QNxGeometry3.h"
#include "support/RequestChecks.h"
#include "ulo/UloDatabase.h"
#include "yl/RQxOpenBaseComponentRequest.h"
#include "yl/select/KVxPartSelection.h"

namespace {
using Link = QNxDerivedCollector;

struct Derived : BodyView {
  UloRef<QNxComponentDef> Define(KVxPartDoc* source, const std::wstring& file) const {
    const UloRef<UFRxInstance> instance(part->GetUFRxRep()->AddInstance(HWxPathLocation(HWxPath(file))));
    // Without a source the component is null while the instance still names the file. A test can
    // thus build a link to a file that does not exist.
    const UloRef<QNxComponent> component(source ? source->GetPart() : nullptr);
    return UloRef<QNxComponentDef>(Ulo::New<QNxComponentDef>(part->GetRVSegment(), component, instance));
  }
  // Derives a part or an assembly, as the last one in the browser.
  template <class Node, class Copier>
  UloRef<Node> Derive(const UloRef<QNxComponentDef>& definition = {}) const {
    // An empty definition gives a link without a source, which is enough for the tests that set
    // flags and read the row.
    const auto derived = Make<Node>(Make<Copier>(definition, Make<QNxTransform>()));
    QNxBrowserUtil::MakeBrowserVisible(derived, nullptr, L"Source", nullptr, QNxBrowserUtil::eAfter);
    return derived;
  }
  UloRef<QNxDerivedPart> DerivePart(const UloRef<QNxComponentDef>& definition = {}) const {
    return Derive<QNxDerivedPart, QNxDerivedPartCopier>(definition);
  }
  UloRef<QNxDerivedAssembly> DeriveAssembly(const UloRef<QNxComponentDef>& definition = {}) const {
    return Derive<QNxDerivedAssembly, QNxDerivedAssemblyCopier>(definition);
  }
  LHxRow Row(const UloRef<QNxNode>& node) const { return Below(root).Row(part->GetEntryOf(node)); }
};
}  // namespace

TEST_F(Derived, TheIconTellsWhatBecameOfTheBodies) {
  using Icons = KVxIconKeys<KVxDerivedPartEntry>;
  // The part comes first and the assembly second; the loop compares with derived[0] to choose the
  // expected icon.
  const UloRef<QNxDerivedCollector> derived[] = {DerivePart(), DeriveAssembly()};
  // Both flags together lead to the icons of a disabled link.
  constexpr uint32_t off = Link::kSuppressed | Link::kDisabled;
  // Several flags can be set at once, and the rows show which one wins. A pending update replaces
  // the other icons, but not on a broken link, which keeps its plain one. Shrinkwrap with
  // composite and without bodies has an icon of its own for an assembly, while a part falls back
  // to joined bodies with seams.
  const struct {
    uint32_t flags;
    bool includesBodies;
    HWxGUID ofPart, ofAssembly;
  } cases[] = {
      {0, true, Icons::guidIncludeBodies, Icons::guidIncludeBodies},
      {off, true, Icons::guidIncludeBodiesDisabledLink, Icons::guidIncludeBodiesDisabledLink},
      {Link::kComposite, true, Icons::guidDerivedWorkBodies, Icons::guidDerivedComposite},
      {Link::kComposite | off, true, Icons::guidDerivedWorkBodiesDisabledLink, Icons::guidDerivedCompositeDisabledLink},
      {Link::kMergedFaces, false, Icons::guidJoinBodiesMergeFaces, Icons::guidJoinBodiesMergeFaces},
      {0, false, Icons::guidJoinBodiesKeepSeams, Icons::guidJoinBodiesKeepSeams},
      {Link::kShrinkwrap | Link::kComposite | off, false, Icons::guidJoinBodiesKeepSeamsDisabledLink,
       Icons::guidShrinkwrapCompositeDisabledLink},
      {Link::kUpdatePending, true, Icons::guidUpdateRequired, Icons::guidUpdateRequired},
      {Link::kUpdatePending | Link::kBroken, true, Icons::guidIncludeBodies, Icons::guidIncludeBodies},
  };
  for (const auto& test : cases) {
    // The difference of the two addresses is the index of the row, which a failure then reports.
    SCOPED_TRACE(&test - cases);
    for (const UloRef<QNxDerivedCollector>& one : derived) {
      // All flags are cleared first, because the second call adds its bits and would leave those
      // of the previous row standing.
      one->SetDerivedFlag(0xFFFFFFFF, false);
      one->SetDerivedFlag(test.flags, true);
      one->GetDerivedCopier()->SetOptions(test.includesBodies);
      const UloRef<KVxEntryBase> entry(part->GetEntryOf(one));
      EXPECT_EQ(entry->GetIconGuid(), one == derived[0] ? test.ofPart : test.ofAssembly);
      EXPECT_EQ(Row(one).Icon, KVxEntryIconMapper::GetIconIndex(entry->GetIconGuid(), false));
    }
  }
  // An assembly without a copier offers nothing to choose an icon by, and the answer is the id of
  // the derived part type, even though this is an assembly.
  const auto alone = Make<QNxDerivedAssembly>(UloRef<QNxDerivedCopier>());
  EXPECT_EQ(Ask(alone)->GetIconGuid(), QNxDerivedPart::Meta()->GetID());
}

TEST_F(Derived, TheStateIconTellsWhatIsWrongWithTheLink) {
  using namespace YLxBrowserUtil;
  const UloRef<QNxDerivedCollector> derived[] = {DerivePart(), DeriveAssembly()};
  const std::wstring lost = L"The linked file cannot be found.",
                     cyclic = L"The link is cyclic: the source file itself depends on this part.",
                     incompatible =
                         L"The linked file was saved by an incompatible version. Save it again and update the link.",
                     sick = L"The feature was computed with warnings.";
  // The rows give the order of precedence: unresolved comes before cyclic, cyclic before broken,
  // broken before suppressed, and disabled before merely suppressed. Icon and tooltip can differ
  // in what they tell: when a link is both incompatible and sick, part and assembly show the same
  // warning icon, but the part speaks of the computation and the assembly of the file.
  const struct {
    uint32_t flags;
    bool isSick;
    uint32_t icon;
    std::wstring ofPart, ofAssembly;
  } cases[] = {
      {0, false, LHx::kNoIcon, L"", L""},
      {Link::kUnresolved | Link::kCyclic | Link::kBroken, false, UnresolvedIcon(), lost, L""},
      {Link::kCyclic | Link::kBroken, false, CyclicIcon(), cyclic, cyclic},
      {Link::kBroken | Link::kSuppressed, false, BreakLinkIcon(), L"", L""},
      {Link::kSuppressed, false, SuppressLinkIcon(), L"", L""},
      {Link::kSuppressed | Link::kDisabled, false, DisableLinkIcon(), L"", L""},
      {Link::kIncompatible, true, WarningIcon(), sick, incompatible},
      {0, true, WarningIcon(), sick, L""},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    for (const UloRef<QNxDerivedCollector>& one : derived) {
      one->SetDerivedFlag(0xFFFFFFFF, false);
      one->SetDerivedFlag(test.flags, true);
      // Sickness is no link flag, so clearing the flags does not reset it and it has to be set
      // either way for each row.
      test.isSick ? one->SetSick() : one->SetHealthy();
      EXPECT_EQ(Row(one).StateIcon, test.icon);
      EXPECT_EQ(Row(one).StateIconTooltip, one == derived[0] ? test.ofPart : test.ofAssembly);
      // The font depends on kCyclic alone. In the row with unresolved, cyclic and broken the icon
      // tells of the lost file, and the font still tells of the cycle.
      EXPECT_EQ(Row(one).FontStyle == 8, (test.flags & Link::kCyclic) != 0);
    }
  }
  // The assembly of the table has no definition and gets an empty tooltip when unresolved. This
  // one has a definition that names a file without a component, and so it can say that the file is
  // lost.
  const UloRef<QNxDerivedAssembly> gone = DeriveAssembly(Define(nullptr, L"gone.vqa"));
  gone->SetDerivedFlag(true);
  EXPECT_EQ(Row(gone).StateIconTooltip, lost);
}

TEST_F(Derived, ActivatingAPartOpensItsSource) {
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  Part source;
  source.Save();
  const UloRef<QNxDerivedPart> derived = DerivePart(Define(source, source.File()));
  // The part is made active before each attempt, so the returned document tells whether the
  // activation opened something. Activate must report success even when it opens nothing.
  const auto activate = [&] {
    documents.SetActiveDocument(part);
    EXPECT_TRUE(part->GetEntryOf(derived)->Activate(anywhere).IsOk());
    return documents.GetActiveDocument();
  };
  // Each flag is set alone and cleared again, which shows that any one of the four is enough to
  // keep the source from opening, and leaves a working link for the next step.
  for (const uint32_t flag : {Link::kUnresolved, Link::kSuppressed, Link::kUpdatePending, Link::kBroken}) {
    derived->SetDerivedFlag(flag, true);
    EXPECT_EQ(activate(), part.Get()) << flag;
    derived->SetDerivedFlag(flag, false);
  }
  // Opening the source must not add a step to the undo list of the part.
  const size_t steps = part->GetUloDb()->UndoNames().size();
  EXPECT_EQ(activate(), source.Get());
  EXPECT_EQ(part->GetUloDb()->UndoNames().size(), steps);
  // Called for its side effect: with true the part gets a printing context, and from then on
  // activating the link leaves the part in front.
  part->Get3DPrintCtx(true);
  EXPECT_EQ(activate(), part.Get()) << "a document for printing";

  // The node is found again by its id, because the references from before do not serve after the
  // part was closed and read anew.
  const uint32_t id = derived->GetNodeId();
  part.Save();
  part.Close();
  // The source is closed before the part is opened again, so its file exists but is not loaded;
  // the tooltip must tell this from a lost file.
  source.Close();
  part.Open();
  const UloRef<QNxDerivedPart> read(part->GetPart()->GetFragment()->GetNode(id));
  read->SetDerivedFlag(true);
  EXPECT_EQ(Row(read).StateIconTooltip, L"The linked file is not open. It was found at: " + source.File());
}

TEST_F(Derived, AReplayOpensTheSourceAgain) {
  Part source;
  source.Save();
  // The request goes to the document that is handed in, not to part, so that the same step can be
  // repeated on whichever document the replay uses.
  ExpectReplays(part, [&source](KVxPartDoc* document) {
    return document->ProcessChangeRequest(new RQxOpenBaseComponentRequest(source->GetPart()));
  });
  EXPECT_EQ(SVxDocUtil::GetActiveDocument(), source.Get());
}

TEST_F(Derived, ABodyListsWhatItWasDerivedBy) {
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  const std::string before = Tree();
  // Everything up to Commit is one step, so a single Undo further down takes away the collector
  // together with the new place of its feature.
  UloTransaction transaction(L"derive");
  const auto collector = Make<QNxDerivedBodyCollector>(0u);
  collector->AddChild(Feature(0));
  QNxBrowserUtil::MakeBrowserVisible(collector, nullptr, L"Housing", nullptr, QNxBrowserUtil::eAfter);
  QNxBrowserUtil::AppendNestedBrowserChild(collector, Feature(0));
  transaction.Commit();
  // Solid1 now comes after Solid2: a body is listed by the place of what made it, and its feature
  // moved into the collector at the end. For the same reason Base1 is no longer a row at the top
  // level.
  const std::string after = Tree();
  EXPECT_EQ(after, R"(
Solid Bodies(2)
  Solid2
    Base2
  Solid1
    Housing
      Base1
Base2)")
      << "the collector is the last one in the part";
  EXPECT_TRUE(part->Undo());
  EXPECT_EQ(Tree(), before);
  EXPECT_TRUE(part->Redo());
  EXPECT_EQ(Tree(), after);
  const UloRef<KVxEntryBase> entry(part->GetEntryOf(collector));
  EXPECT_TRUE(entry->CanRename(anywhere));
  // The row is picked below a body, and the selection must then be that body and not the
  // collector.
  const auto selection = entry->BuildSelection(Below(EntryOf(Body(0))));
  const auto* picked = dynamic_cast<const KVxBodySelection*>(selection.Get());
  ASSERT_TRUE(picked);
  EXPECT_EQ(picked->GetBody(), Body(0));
  ExpectStored(part);
}

TEST_F(Derived, ABodyLeavesItToTheClientFeatureThatOwnsTheLink) {
  ASSERT_TRUE(AddBlock(part).IsOk());
  const auto assembly = DeriveAssembly();
  const auto collector = Make<QNxDerivedBodyCollector>(0u);
  // The feature hangs two levels below the link, through the collector. The same nesting is built
  // twice, once as children and once in the browser.
  assembly->AddChild(collector);
  collector->AddChild(Feature(0));
  QNxBrowserUtil::MakeBrowserVisible(collector, assembly, L"Housing", nullptr, QNxBrowserUtil::eLastChild);
  QNxBrowserUtil::AppendNestedBrowserChild(collector, Feature(0));
  const auto client = Make<QNxClientFeature>(L"AddIn", L"Kind", false);
  QNxBrowserUtil::MakeBrowserVisible(client, nullptr, L"Gear", nullptr, QNxBrowserUtil::eAfter);
  const auto listed = [this] {
    const std::string tree = Tree();
    // Keeps the heading, the body and its first child. Levels are two spaces deep, so six spaces
    // mark the fourth one, where the text is cut; "Solid1\n    Gear\n      Source" ends after
    // Gear.
    return tree.substr(0, tree.find("\n      "));
  };
  EXPECT_EQ(listed(), "\nSolid Bodies(1)\n  Solid1\n    Housing");
  // The client feature takes in the link and not the collector, yet it must replace the collector
  // below the body, since it is now the outermost owner.
  client->AddElement(assembly, false, true, true, true);
  // The entry of the feature is touched so that it looks for its place again under the new owner.
  EntryOf(Feature(0))->Touch(manager.Get(), KVxEntryBase::E_All);
  EXPECT_EQ(listed(), "\nSolid Bodies(1)\n  Solid1\n    Gear");
  client->RemoveElement(assembly);
  QNxBrowserUtil::MakeTopLevelBrowserNode(assembly, nullptr);
  EXPECT_EQ(listed(), "\nSolid Bodies(1)\n  Solid1\n    Housing");
}

namespace {
// A block that came by an occurrence of an assembly.
struct DerivedOccurrence : Derived {
  DerivedOccurrence() {
    EXPECT_TRUE(AddBlock(part).IsOk());
    const UloRef<QNxFeature> base = Feature(0);
    feature = Make<QNxDerivedOccFeature>(base->GetTemplate(), -2);
    // By taking over all states of the block, the new feature refers to the same body, and a
    // change of that body reaches its entry.
    for (size_t i = 0; i < base->GetStates().size(); ++i) feature->SetState(i, base->GetStates()[i]);
    data = UloRef<QNxDerivedOccDataCollector>(
        Ulo::New<QNxDerivedOccDataCollector>(part->GetRVSegment(), assembly, feature));
    // The nesting goes from the outside in: data must have its place below the assembly before the
    // feature can be placed below data.
    QNxBrowserUtil::MakeBrowserVisible(data, assembly, L"Wheel:1", nullptr, QNxBrowserUtil::eLastChild);
    QNxBrowserUtil::MakeBrowserVisible(feature, data, L"Wheel", nullptr, QNxBrowserUtil::eLastChild);
    EXPECT_TRUE(Update().IsOk());
  }
  // Without a using declaration this overload hides those of BodyView in the tests below.
  UloRef<KVxEntryBase> EntryOf(const UloRef<QNxNode>& node) const {
    return UloRef<KVxEntryBase>(part->GetEntryOf(node));
  }

  // This initializer runs before the constructor body, so the link exists before the block is
  // added and before data and feature are hung below it.
  UloRef<QNxDerivedAssembly> assembly = DeriveAssembly();
  UloRef<QNxDerivedOccFeature> feature;
  UloRef<QNxDerivedOccDataCollector> data;
};
}  // namespace

TEST_F(DerivedOccurrence, TheStateDecidesOnItsIcon) {
  using Feature = KVxIconKeys<KVxDerivedOccFeatureEntry>;
  using Data = KVxIconKeys<KVxDerivedOccurrenceDataEntry>;
  // The order counts: state 3 has no icon of its own and shows that of state 12 before it. After
  // state 11 it would have to show the cut instead.
  for (const auto& [state, icon] :
       std::initializer_list<std::pair<uint16_t, HWxGUID>>{{10, Feature::guidDerivedOccJoin},
                                                           {11, Feature::guidDerivedOccCut},
                                                           {13, Feature::guidDerivedOccIntersect},
                                                           {0, Data::guidDerivedOccUnSpecified},
                                                           {12, Feature::guidDerivedOccBBox},
                                                           {3, Feature::guidDerivedOccBBox}}) {  // keeps the last one
    feature->SetOccState(state);
    EXPECT_EQ(EntryOf(feature)->GetIconGuid(), icon) << state;
  }
  // A composite takes the body away from the occurrence unless its node has reduced memory. With
  // kOneBody it depends on the copier: the occurrence has a body as long as bodies are included,
  // and none otherwise.
  const struct {
    uint32_t flags;
    bool includesBodies, isReduced;
    HWxGUID icon;
  } cases[] = {
      {0, false, false, Data::guidDerivedOccUnSpecified},
      {Link::kComposite, true, false, Feature::guidDerivedOccNoBody},
      {Link::kComposite, true, true, Data::guidDerivedOccUnSpecified},
      {Link::kOneBody, true, false, Data::guidDerivedOccUnSpecified},
      {Link::kOneBody, false, false, Feature::guidDerivedOccNoBody},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    assembly->SetDerivedFlag(0xFFFFFFFF, false);
    assembly->SetDerivedFlag(test.flags, true);
    assembly->GetDerivedCopier()->SetOptions(test.includesBodies);
    // Set for each row, because it is stored on data and clearing the link flags does not reset
    // it.
    data->SetReducedMemoryBodyNode(test.isReduced);
    EXPECT_EQ(EntryOf(data)->GetIconGuid(), test.icon);
  }
  ExpectStored(part);
}

TEST_F(DerivedOccurrence, IsFirstCalledAfterItsFile) {
  Part source;
  source.Save();
  // No occurrence is set, so there is no file to take a name from and the label is empty.
  const auto joined = Make<QNxDerivedOccFeature>(UloTemplateMgr::Get()->GetTemplate(QNxDerivedOccBoolean::g_guid), -2);
  EXPECT_EQ(Ask(joined)->Label(), L"");
  // A second feature is used, so that each of the two is asked for its label for the first time.
  const auto other = Make<QNxDerivedOccFeature>(joined->GetTemplate(), -2);
  other->SetOcc(Ulo::New<QNxOccurrence>(part->GetRVSegment(), QNxOccurrencePath(), source->GetPart()));
  EXPECT_EQ(Ask(other)->Label(), L"part.vqe");
}

TEST_F(DerivedOccurrence, StandsBelowItsBodyUnlessThatIsOfAll) {
  const UloRef<LHxEntry> body = part->GetEntryOf(Body(0));
  // The entry moves when it is touched in full, so each question is preceded by such a touch. The
  // answers match the icon table: an occurrence with the icon for no body is not listed below one.
  const auto isBelowBody = [&] {
    EntryOf(feature)->Touch(manager.Get(), KVxEntryBase::E_All);
    return body->AlreadyChild(EntryOf(feature));
  };
  EXPECT_TRUE(isBelowBody());
  assembly->SetDerivedFlag(Link::kComposite, true);
  EXPECT_FALSE(isBelowBody());
  data->SetReducedMemoryBodyNode(true);
  EXPECT_TRUE(isBelowBody());
  // Both settings of the first half are undone, so that kOneBody is tested without the composite.
  data->SetReducedMemoryBodyNode(false);
  assembly->SetDerivedFlag(Link::kComposite, false);
  assembly->SetDerivedFlag(Link::kOneBody, true);
  EXPECT_TRUE(isBelowBody()) << "the assembly includes its bodies";
  assembly->GetDerivedCopier()->SetOptions(0);
  EXPECT_FALSE(isBelowBody());
  // kOneBody is still set and bodies are still left out, which kept the feature away a line
  // before; being comatose outweighs both.
  feature->SetComatose();
  EXPECT_TRUE(isBelowBody()) << "it was not joined";
}

TEST_F(DerivedOccurrence, IsNotListedInASubstitute) {
  const auto isListed = [&](const UloRef<QNxNode>& node) { return EntryOf(node)->ShouldDisplay(anywhere); };
  EXPECT_TRUE(isListed(data) && isListed(assembly));
  // The setting belongs to the whole document. It hides the occurrence, while the row of the
  // assembly has to stay.
  part->GetUFRxRep()->SetSubstitute(true);
  EXPECT_FALSE(isListed(data));
  EXPECT_TRUE(isListed(assembly));
}

TEST_F(DerivedOccurrence, IsGreyWithItsBody) {
  const auto isGrey = [&](const UloRef<QNxNode>& node) {
    return EntryOf(node)->ForegroundColor(anywhere) == GetSysColor(COLOR_GRAYTEXT);
  };
  EXPECT_FALSE(isGrey(feature) || isGrey(data));
  // Only the body is changed and no entry is touched, so the colour has to be worked out from the
  // body when it is asked for, for the feature and for its data alike.
  Body(0)->SetVisible(false);
  EXPECT_TRUE(isGrey(feature) && isGrey(data));
  Body(0)->SetVisible(true);
  EXPECT_FALSE(isGrey(feature) || isGrey(data));
}

/*
 * Checks the entries of a part, of its document and of the end marker below the part, and the
 * shading of rows while a sketch is edited or a flat pattern is active. Tests that need a second
 * representation add a flat pattern and build a part entry for it by hand, as a child of the entry
 * under test. Names, icons and colours are read through a context, because the path to an entry
 * can change the answer. The last test compares the whole tree as text across undo and redo.
 */
#include "EntryTestBase.h"
#include "browser/model/KVxDeselTableEntry.h"
#include "browser/model/KVxEndOfComputeEntry.h"
#include "browser/model/KVxFolderEntry.h"
#include "browser/model/KVxPartDocEntry.h"
#include "hwx/HWxStringResource.h"
#include "lh/KVxEntryIconMapper.h"
#include "others/ufr/UFRx.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxIFxDesel.h"
#include "qn/part/QNxIFxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "sheetmetal/FlatPattern.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "ulo/UloNotifier.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
constexpr uint32_t kFlatPatterns = 0x604B2BCB;

// Gives the first child that is an end marker, or an empty reference if there is none. Callers
// that use the result at once rely on the part entry having one.
UloRef<KVxEndOfComputeEntry> EndOf(const UloRef<LHxEntry>& entry) {
  for (const UloRef<LHxEntry>& child : entry->Children({})) {
    if (UloRef<KVxEndOfComputeEntry> end{child}) return end;
  }
  return {};
}
}  // namespace

TEST_F(Entries, APartIsCalledAfterItsDocumentUntilItHasALabel) {
  EXPECT_EQ(root->Text(anywhere), part->GetTitle());
  const LHxEntry::Entries children = root->Children(anywhere);
  part->GetPart()->SetBrowserLabel(L"Bracket");
  EXPECT_EQ(root->Text(anywhere), L"Bracket");
  EXPECT_EQ(root->Children(anywhere), children) << "in the same order";
  // An empty label counts as none, so the title of the document comes back.
  part->GetPart()->SetBrowserLabel({});
  EXPECT_EQ(root->Text(anywhere), part->GetTitle());
}

TEST_F(Entries, APartShowsWhatItStandsFor) {
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  // Made directly below the root entry, so the flag that marks it as a representation has to be
  // set by hand too.
  const UloRef<KVxPartEntry> ofFlat(Ulo::New<KVxPartEntry>(Ulo::SegmentOf(root), root, flat->GetPart()));
  ofFlat->SetStateFlag(KVxPartEntry::E_Representation);
  // The filter has to be off here, because each round first expects the entry to be shown.
  part->GetDefaultArrangement()->SetFiltered(kFlatPatterns, false);
  struct Case {
    UloRef<KVxPartEntry> entry;
    bool folded;
    std::wstring text, end, help;
    HWxGUID key;
    bool renamed, filtered;
  };
  const std::wstring end = HWxUtil::LoadHWxMessage(0x604B5F50);
  // The unfolded root must come before the folded one: folding is switched on in the loop and not
  // taken back until after it. The key of the first row is read while the table is built, so it is
  // that of the unfolded part.
  const Case cases[] = {
      {root, false, part->GetTitle(), end, L"KV_Part", root->GetIconGuid(), true, false},
      {root, true, HWxUtil::LoadHWxMessage(0x602605BD), HWxUtil::LoadHWxMessage(0x602605BE), L"KV_Folded_Model",
       KVxPartPartRepresentation::GetPPRBrowserGuid(), false, false},
      {ofFlat, false, HWxUtil::LoadHWxMessage(0x6026059A), HWxUtil::LoadHWxMessage(0x602605BF), L"KV_Flat_Pattern",
       KVxVQKFlatPatternPartRepresentation::GetVQKFPBrowserGuid(), false, true},
  };
  const LHxContext context(LHxAbsPath(part->GetDefaultArrangement()));
  for (const Case& c : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(c.help));
    if (c.folded) c.entry->SetFoldedRep(true);
    EXPECT_EQ(c.entry->Text(context), c.text);
    // It is the same end marker in each round. Its text depends on the part entry above it in the
    // path, so the flat pattern's wording appears although the marker is a child of the root
    // entry.
    EXPECT_EQ(EndOf(root)->Text(Below(c.entry)), c.end);
    EXPECT_EQ(c.entry->GetHowToHelp(), c.help);
    EXPECT_EQ(c.entry->GetIconGuid(), c.key);
    c.entry->RefreshIcon();
    EXPECT_NE(c.entry->Icon(context), LHx::kNoIcon);
    EXPECT_EQ(c.entry->CanRename(context), c.renamed);
    EXPECT_TRUE(c.entry->ShouldDisplay(context));
    part->GetDefaultArrangement()->SetFiltered(kFlatPatterns, true);
    EXPECT_EQ(c.entry->ShouldDisplay(context), !c.filtered);
    // The end marker is hidden along with flat patterns, whichever entry the round is about.
    EXPECT_FALSE(EndOf(root)->ShouldDisplay(context));
    part->GetDefaultArrangement()->SetFiltered(kFlatPatterns, false);
  }
  root->SetFoldedRep(false);
  EXPECT_EQ(root->GetHowToHelp(), L"KV_Part");
}

TEST_F(Entries, TheIconOfAPartTellsWhatBodiesItHas) {
  auto icon = [](const HWxGUID& key) { return KVxEntryIconMapper::GetIconIndex(key, KVxEntryIconMapper::E_Normal); };
  const uint32_t plain = root->Icon(anywhere);
  EXPECT_EQ(plain, icon(KVxPartEntry::guidPart));
  // The checks below compare icon indexes, and two keys without an image would compare equal. This
  // rules that out first.
  for (const HWxGUID& key : {KVxPartEntry::guidPart, QNxIFxPart::guidMultiSolidPart, QNxIFxPart::guidSurfacePart,
                             QNxIFxDesel::guidFactoryStandardIcon, QNxIFxDesel::guidMemberStandardIcon}) {
    EXPECT_NE(icon(key), LHx::kNoIcon);
  }
  auto add = [&] { return part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 2, 3)).IsOk(); };
  ASSERT_TRUE(add());
  EXPECT_EQ(root->Icon(anywhere), plain);
  ASSERT_TRUE(add());
  EXPECT_EQ(root->Icon(anywhere), icon(QNxIFxPart::guidMultiSolidPart));
  // Takes back the second block alone. One body is left, so the plain icon is right again.
  ASSERT_TRUE(part->Undo());
  EXPECT_EQ(root->Icon(anywhere), plain);
}

TEST_F(Entries, APartThatStandsForAnAssemblySaysSo) {
  const std::wstring simplified = HWxUtil::LoadHWxMessage(0x604B5F5F);
  // Makes sure that the tooltip is not there from the start, or the check after the change would
  // prove nothing.
  EXPECT_NE(root->IconTooltip(anywhere), simplified);
  part->GetUFRxRep()->SetSubstitute(true);
  EXPECT_EQ(root->IconTooltip(anywhere), simplified);
}

TEST_F(Entries, TheEndOfThePartIsMadeOnce) {
  const UloRef<KVxEndOfComputeEntry> end = EndOf(root);
  ASSERT_TRUE(end);
  const size_t children = root->Children({}).size();
  // A touch brings the entry up to date and must find the existing end marker instead of adding
  // another, so the number of children stays the same.
  root->Touch(manager.Get(), KVxEntryBase::E_All);
  EXPECT_EQ(root->Children({}).size(), children);
  EXPECT_EQ(end->StopNode(), part->GetPart()->GetStopNode());
}

TEST_F(Entries, RowsOutsideTheEditedSketchAreShaded) {
  const Entry inside = Ask(Make<QNxBrowserFolder>()), outside = Ask(Make<QNxBrowserFolder>());
  // Having the edited sketch as its subject is what sets this folder apart from the other one.
  inside->SetSubject(part->GetBaseSketch());
  const UloRef<KVxFolderEntry> below(UloRef<LHxEntry>(Ask(Make<QNxBrowserFolder>(), nullptr, inside)));
  const LHxContext atTop(LHxAbsPath(part->GetDefaultArrangement()));
  // The three colour bytes are equal, so the order of red and blue in a COLORREF makes no
  // difference.
  const COLORREF usual = GetSysColor(COLOR_WINDOW), shaded = 0xD5D5D5;
  ASSERT_TRUE(part->GetCommandCtx(false)->IsEnabled());
  EXPECT_EQ(atTop.Row(root).BackgroundColor, shaded);
  EXPECT_EQ(Below(root).Row(inside).BackgroundColor, usual);
  EXPECT_EQ(Below(root).Row(outside).BackgroundColor, shaded);
  // This folder has no sketch of its own. It keeps the usual colour because the path to it leads
  // through the folder that has one.
  EXPECT_EQ(LHxContext(Below(root).Path().Extended(inside)).Row(below).BackgroundColor, usual);

  part->GetCommandCtx(false)->Detach(false);
  EXPECT_EQ(atTop.Row(root).BackgroundColor, usual);
  EXPECT_EQ(Below(root).Row(outside).BackgroundColor, usual);
}

TEST_F(Entries, RowsOutsideTheFlatPatternAreShaded) {
  // Ends the sketch editing that a new part starts with, which would shade rows in its own way as
  // the test above shows.
  part->GetCommandCtx(false)->Detach(false);
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  ASSERT_TRUE(part->DemotePartEntry());
  // After the demotion the browser has another root, so it is asked for again. The fixture's root
  // is now one of its children.
  const Entry top(part->GetBrowserRoot()), folder = Ask(Make<QNxBrowserFolder>(), nullptr, top);
  Ask(Make<QNxDeselTableNode>(UloRef<QNxNode>(), QNxDeselTableNode::kTable), nullptr, top);
  Ulo::New<KVxPartEntry>(Ulo::SegmentOf(root), top, flat->GetPart());
  // Collects in the order of the children, so the comparison below fixes the order as well as the
  // choice of rows. The flat pattern's own entry must be missing from it, being the active one.
  const auto shaded = [&] {
    LHxEntry::Entries rows;
    for (const UloRef<LHxEntry>& entry : top->Children(anywhere)) {
      if (Below(top).Row(entry).BackgroundColor == GetSysColor(COLOR_BTNFACE)) rows.push_back(entry);
    }
    return rows;
  };
  ASSERT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
  EXPECT_EQ(shaded(), (LHxEntry::Entries{root, folder})) << "not the table of members";
}

TEST_F(Entries, TheDocumentsEntryFollowsItsRepresentations) {
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  const UloRef<QNxPart> model = part->GetPart();
  const UloRef<KVxPartDocEntry> top(
      Ulo::New<KVxPartDocEntry>(Ulo::SegmentOf(root), part->GetDefaultArrangement(), model));
  const UloRef<KVxPartEntry> ofFlat(Ulo::New<KVxPartEntry>(Ulo::SegmentOf(root), top, flat->GetPart()));
  // Sends the events directly, so the entries react to them without a real change of
  // representation behind it.
  auto tell = [&](const UloEvent& event) { UloNotifier::NotifyOf(event, UloNotifier::kPost); };

  tell(QNxPartEvent(model, 30, ofFlat));
  EXPECT_TRUE(ofFlat->IsFlatPattern());
  EXPECT_EQ(top->Text(anywhere), part->GetTitle());
  part.Save();
  tell(QNxComponentEvent(model, 20, model));
  EXPECT_EQ(top->Text(anywhere), L"part.vqe");
  tell(QNxPartEvent(model, 31, flat->GetPart()));
  // The reference becomes empty once its entry is deleted, which is how the test sees that the
  // event removed it.
  EXPECT_FALSE(ofFlat);
  EXPECT_TRUE(top->Children({}).empty());
  EXPECT_FALSE(top->Touch(manager.Get(), KVxEntryBase::E_All));
}

TEST_F(Entries, TheTreeIsTheSameAfterUndoRedoAndReading) {
  // Works on the document it is handed and captures nothing, so ExpectReplays can apply it to a
  // document of its choice.
  auto change = [](KVxPartDoc* document) {
    return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 1, 2, 3));
  };
  const std::string before = ShownTree(part);
  ASSERT_TRUE(change(part).IsOk());
  const std::string after = ShownTree(part);
  ASSERT_TRUE(part->Undo());
  EXPECT_EQ(ShownTree(part), before);
  ASSERT_TRUE(part->Redo());
  EXPECT_EQ(ShownTree(part), after);
  ExpectStored(part);
  ExpectReplays(part, change);
}

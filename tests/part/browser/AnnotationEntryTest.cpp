/*
 * Checks how a part's browser lists annotations below their folders and follows the events raised
 * for them. The Annotations fixture gives the part a view with one browser rep for each folder
 * type. A test makes items, links them to their parents and posts events with Tell, then compares
 * the rows as indented text or asks the entry itself. Each test that lists items has the
 * annotations folder made first. The later tests cover the interface for other libraries, a flat
 * pattern with folders of its own, and documents opened from older forms.
 */
#include "EntryTestBase.h"
#include "browser/imported/KVx3daEntry.h"
#include "browser/imported/KVx3daFolderEntry.h"
#include "lh/YLxBrowserIcons.h"
#include "sheetmetal/FlatPattern.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "tq/TQxAttributes.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloSegmentType.h"

namespace {
constexpr auto kAnnotations = IFx3daUtils::E_Annotations, kNotes = IFx3daUtils::E_Notes;
constexpr const wchar_t* kBrowser = L"KvBrowserSegment";
using Event = YRx3DAnnotationEvent;

// A part with a view for annotations. The module that makes them raises the events.
struct Annotations : Entries {
  // The member view is declared last in the struct, but its initialiser runs before this body and
  // after the Entries base is complete, so it can be used here. Without the browser reps no folder
  // would be given, as the first test shows for a view that has none.
  Annotations() {
    for (const auto type : {kAnnotations, kNotes}) view->SetBrowserRep(type, Make<YRx3daViewBrowserRep>());
    Ulo::New<YRx3daViewAttr>(part->GetRVSegment(), part->GetPart(), view);
  }
  // Posts the event to the rep for annotations, whatever the kind of item. It tells of a change
  // without making one: after E_Deleted the item itself still exists, which is why a test can send
  // that event twice for the same item.
  void Tell(Event::EKind kind, const UloRef<YRx3daItem>& item) const {
    UloNotifier::NotifyOf(Event(view->GetBrowserRep(kAnnotations), kind, item), UloNotifier::kPost);
  }
  // The event is what brings the item into the browser, so whatever decides its place, such as the
  // parent feature, is set before this call. The item is returned with its own type, to be used as
  // the parent of a later one.
  template <class Item>
  UloRef<Item> List(const UloRef<Item>& item, const wchar_t* label) const {
    item->SetBrowserLabel(label);
    Tell(Event::E_Added, item);
    return item;
  }
  // Gives an empty reference if the item has no entry or one of another type.
  UloRef<KVx3daEntry> EntryOf(const UloRef<YRx3daItem>& item) const {
    return UloRef<KVx3daEntry>(UloRef<KVxEntryBase>(manager->FindBrowserEntry(item)));
  }
  // Makes the folder if there is none yet, whereas FindFolderEntry only looks for it. The result
  // is empty if the view has no browser rep for the type.
  UloRef<KVx3daFolderEntry> Folder(IFx3daUtils::EFolderType type = kAnnotations) const {
    return KVx3daFolderEntry::GetFolderEntry(part, type);
  }
  std::string Rows() const { return ShownBelow(Below(root), Folder()); }
  // The folders for annotations and what stands in front of the first.
  std::string Folders() const {
    // The class name of the preceding child is put in front of the first folder only, while rows
    // is still empty. With a KVxViewRepFolderEntry followed by the two folders the result is
    // "KVxViewRepFolderEntry", "\nAnnotations" and "\nNotes" joined together, since each shown row
    // begins with its own line break.
    std::string rows, previous;
    for (const UloRef<LHxEntry>& child : root->Children(anywhere)) {
      if (UloRef<KVx3daFolderEntry>(child)) rows += (rows.empty() ? previous : "") + ShownBelow(anywhere, child);
      previous = ClassOf(UloRef<KVxEntryBase>(child));
    }
    return rows;
  }

  UloRef<YRx3daView> view = Make<YRx3daView>();
};
}  // namespace

TEST_F(Entries, APartWithoutAnnotationsHasNoFolderForThem) {
  EXPECT_FALSE(KVx3daFolderEntry::GetFolderEntry(nullptr, kAnnotations));
  EXPECT_FALSE(KVx3daFolderEntry::GetFolderEntry(part, kAnnotations));
  // A view alone is not enough: this one is attached to the part but has no browser rep.
  const auto view = Make<YRx3daView>();
  Ulo::New<YRx3daViewAttr>(part->GetRVSegment(), part->GetPart(), view);
  EXPECT_FALSE(KVx3daFolderEntry::GetFolderEntry(part, kAnnotations));
}

TEST_F(Annotations, FoldersStandBehindTheDesignViews) {
  const std::string expected = "KVxViewRepFolderEntry\nAnnotations\nNotes";
  // The two passes make the folders in opposite order and expect the same rows, so the place of a
  // folder must not depend on which was made first. Both are deleted at the end of a pass;
  // otherwise the second would find them instead of making them.
  for (const auto first : {kAnnotations, kNotes}) {
    SCOPED_TRACE(first);
    const UloRef<KVx3daFolderEntry> folder = Folder(first), other = Folder(first == kNotes ? kAnnotations : kNotes);
    ASSERT_TRUE(folder && other);
    EXPECT_EQ(Folder(first), folder);
    EXPECT_EQ(KVx3daFolderEntry::FindFolderEntry(part, first, part->GetPart()), folder);
    EXPECT_EQ(Folders(), expected);
    // A new label for the part and an invisible rep are changes that could make the browser place
    // its rows again.
    part->GetPart()->SetBrowserLabel(L"Bracket");
    view->GetBrowserRep(first)->SetVisible(false);
    EXPECT_EQ(Folders(), expected) << "they keep their place";
    Ulo::Delete(folder);
    Ulo::Delete(other);
  }
}

TEST_F(Annotations, AreListedBelowWhatTheyBelongTo) {
  ASSERT_TRUE(Folder());
  const auto flatness = List(Make<YRx3daToleranceFeature>(), L"Plane1");
  const auto nested = Make<YRx3daToleranceFeature>();
  nested->SetParentFeature(flatness);
  List(nested, L"Plane2");
  const auto size = Make<YRx3DAnnotation>();
  size->SetParentFeature(flatness);
  List(size, L"Size");
  const auto note = List(Make<YRx3DAnnotation>(), L"Note");
  List(Make<YRx3DSymbol>(note), L"Weld");
  List(Make<YRx3DSymbol>(), L"Surface");
  List(Make<YRx3DAnnotation>(uint32_t{YRx3daItem::E_Unlisted}), L"Unlisted");
  List(Make<YRx3daDRF>(), L"A");
  List(Make<YRx3DAnnotation>(), L"Last");
  List(Make<YRx3daDRF>(), L"B");
  // The rows are not simply in the order of the events. B is added after Last but stands directly
  // behind A, so the two YRx3daDRF items stay together in front of Last. The item made with
  // E_Unlisted gets no row although its event was sent.
  const std::string expected = R"(
Annotations
  Plane1
    Plane2
    Size
  Note
    Weld
  Surface
  A
  B
  Last)";
  EXPECT_EQ(Rows(), expected);
  ExpectStored(part);
  // Rows starts from the member root, so it has to be taken from the document again after the part
  // was stored.
  root = UloRef<KVxPartEntry>(part->GetBrowserRoot());
  EXPECT_EQ(Rows(), expected);
}

TEST_F(Annotations, FollowTheEventsOfTheirFolder) {
  ASSERT_TRUE(Folder());
  const auto feature = List(Make<YRx3daToleranceFeature>(), L"Plane");
  const auto size = Make<YRx3DAnnotation>();
  size->SetParentFeature(feature);
  List(size, L"Size");
  const auto note = List(Make<YRx3DAnnotation>(), L"Note");
  Tell(Event::E_Hidden, feature);
  EXPECT_EQ(Rows(), "\nAnnotations\n  [Plane]\n    [Size]\n  Note") << "with all that stands below";
  Tell(Event::E_Shown, feature);
  EXPECT_EQ(Rows(), "\nAnnotations\n  Plane\n    Size\n  Note");
  // Taken before the event, so that the reference can be seen to become empty when the entry is
  // deleted.
  const UloRef<KVx3daEntry> entry = EntryOf(size);
  Tell(Event::E_Deleted, size);
  EXPECT_FALSE(entry);
  // The second event finds no entry for the item and must leave the other rows alone.
  Tell(Event::E_Deleted, size);
  EXPECT_EQ(Rows(), "\nAnnotations\n  Plane\n  Note");
  // Here the object itself is deleted and no event is told; its row has to go all the same.
  Ulo::Delete(note);
  EXPECT_EQ(Rows(), "\nAnnotations\n  Plane");
}

TEST_F(Annotations, ShowTheirState) {
  ASSERT_TRUE(Folder());
  const auto base = Make<YRx3DAnnotation>();
  const auto size = Make<YRx3DAnnotation>(uint32_t{3});
  // The suppressed column acts on base, not on size, so the cases also show that suppression
  // reaches an annotation through what it depends on.
  size->DependOn(base);
  size->SetText(L"12 mm");
  const UloRef<KVx3daEntry> entry = EntryOf(List(size, L"Size"));
  const LHxContext context = Below(root);
  const uint32_t lit = entry->Icon(context);
  // The order of the cases matters, because each one must differ from the one before it for the
  // entry to be marked as modified. The last two have the same text and no state icon, but the
  // font style changes from 8 to 0. The table also shows which state wins: a suppressed or rolled
  // out item loses its error icon, while the warning icon stays on a suppressed one.
  const struct {
    bool sick, comatose, suppressed, rolledOut;
    uint32_t icon;
    const wchar_t* text;
  } cases[] = {
      {false, false, false, false, LHx::kNoIcon, L"Size (12 mm)"},
      {true, false, false, false, YLxBrowserUtil::WarningIcon(), L"Size (12 mm)"},
      {true, false, true, false, YLxBrowserUtil::WarningIcon(), L"Size (12 mm) (Suppressed)"},
      {false, true, false, false, YLxBrowserUtil::ErrorIcon(), L"Size (12 mm)"},
      {false, true, true, false, LHx::kNoIcon, L"Size (12 mm) (Suppressed)"},
      {false, true, false, true, LHx::kNoIcon, L"Size (12 mm) (Suppressed)"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    test.suppressed ? base->SetDirectlySuppressed() : base->SetUnsuppressed();
    // Clears what the previous case has set, since sick and comatose are set but never reset one
    // by one.
    size->SetHealthy();
    if (test.sick) size->SetSick();
    if (test.comatose) size->SetComatose();
    size->SetRolledOut(test.rolledOut);
    entry->ClearModified();
    UloNotifier::NotifyOf(Event(size, Event::E_StateChanged), UloNotifier::kPost);
    // The first case repeats the state in which the item was listed, so nothing changes there and
    // the entry stays unmarked.
    EXPECT_EQ(entry->IsModified(), &test != cases);
    EXPECT_EQ(entry->StateIcon(context), test.icon);
    EXPECT_EQ(entry->Text(context), test.text);
    EXPECT_EQ(entry->EditableText(context), L"Size");
    EXPECT_EQ(entry->FontStyle(context), test.suppressed ? 8u : 0u);
    EXPECT_EQ(entry->Icon(context) != lit, test.suppressed || test.rolledOut);
  }
}

TEST_F(Annotations, AreGreyWhileTheSceneHidesThem) {
  ASSERT_TRUE(Folder());
  const auto size = List(Make<YRx3DAnnotation>(), L"Size");
  const auto ofActive = List(Make<YRx3DAnnotation>(uint32_t{YRx3daItem::E_OfActiveDocument}), L"Edited");
  const auto viewNode = YLx3daViewNode::BuildSceneNode(part->GetPart(), view);
  const auto node = TQx::MakeChild<YLx3DAnnotationNode>(viewNode, size);
  const auto isGrey = [&](const UloRef<YRx3daItem>& item) {
    // The entry has to take its state again before it is asked, because the test changes only the
    // scene and posts no event.
    EntryOf(item)->Touch(manager.Get(), KVxEntryBase::E_State);
    return EntryOf(item)->IsGreyed(Below(root));
  };
  EXPECT_FALSE(isGrey(size));
  // Hiding the annotation's own node or the view node above it must have the same effect. Each is
  // shown again before the next is tried.
  for (const UloRef<TQxSceneNode>& hidden : {UloRef<TQxSceneNode>(node), UloRef<TQxSceneNode>(viewNode)}) {
    hidden->SetVisible(false);
    EXPECT_TRUE(isGrey(size));
    hidden->SetVisible(true);
    EXPECT_FALSE(isGrey(size));
  }
  EXPECT_FALSE(isGrey(ofActive));
  const UloRef<TQxAttributeStack> attributes = part->GetSceneRoot()->MakeAttributeStack();
  // Pushed at the root of the scene, the attribute with false greys the annotation although its
  // nodes are visible. A tolerance feature is not affected.
  attributes->Push(UloRef<TQxOccSpecAttribute>(Ulo::New<YLx3dAnnoNodeVisAttribute>(attributes.Segment(), false)));
  EXPECT_TRUE(isGrey(size));
  EXPECT_FALSE(isGrey(List(Make<YRx3daToleranceFeature>(), L"Plane")));
  {
    Part other;  // is the active one now
    EXPECT_TRUE(isGrey(ofActive));
  }
}

TEST_F(Annotations, OtherLibrariesAskForThem) {
  auto& util = *GZx::InterfaceSet(part.Get())->Find<IFx3daUtils>(HWxGuidForIFx3daUtils());
  EXPECT_EQ(util.Get3daViewAsQNxNode(part->GetPart()), view);
  // Must come before GetFolderEntry, since it shows that looking for a folder does not make one.
  EXPECT_FALSE(util.Get3daViewAsQNxNode(nullptr) || util.FindFolderEntry(part, kNotes));
  const UloRef<LHxEntry> folder = util.GetFolderEntry(part, kNotes);
  ASSERT_TRUE(folder);
  EXPECT_EQ(util.FindFolderEntry(part, kNotes), folder);
  EXPECT_EQ(util.FindFolderEntry(part->GetPart(), kNotes), folder);
  EXPECT_FALSE(util.FindFolderEntry(UloRef<QNxComponent>(), kNotes));
  EXPECT_TRUE(util.IsAnnotationFolder(folder) && !util.IsAnnotationEntry(folder));

  ASSERT_TRUE(util.GetFolderEntry(part, kAnnotations));
  const auto size = List(Make<YRx3DAnnotation>(), L"Size");
  const UloRef<KVx3daEntry> entry = EntryOf(size);
  // Names the questions that are answered with yes, in a fixed order, so that one comparison also
  // catches an answer that should have been no.
  const auto state = [&](const UloRef<UloIDed>& asked) {
    std::string on;
    if (util.IsShown(asked)) on += "shown ";
    if (util.IsSuppressed(asked)) on += "suppressed ";
    if (util.IsRolledOut(asked)) on += "rolled out ";
    if (util.HasWarning(asked)) on += "warning ";
    if (util.HasError(asked)) on += "error ";
    if (util.IsToleranceFeature(asked)) on += "tolerance ";
    return on;
  };
  const auto afterEvent = [&] {
    UloNotifier::NotifyOf(Event(size, Event::E_StateChanged), UloNotifier::kPost);
    return state(entry);
  };
  EXPECT_TRUE(util.IsAnnotationEntry(entry) && !util.IsAnnotationFolder(entry));
  EXPECT_EQ(state(entry), "shown ");
  size->SetSick();
  EXPECT_EQ(afterEvent(), "shown warning ");
  size->SetComatose();
  size->SetRolledOut(true);
  // The error has replaced the warning. It is still reported for a rolled out item, although
  // ShowTheirState expects no icon for one.
  EXPECT_EQ(afterEvent(), "shown rolled out error ");
  // Set on the entry itself, so no event is needed before asking again.
  entry->SetHidden(true);
  EXPECT_EQ(state(entry), "rolled out error ");
  EXPECT_EQ(state(EntryOf(List(Make<YRx3daToleranceFeature>(), L"Plane"))), "shown tolerance ");
  EXPECT_EQ(state(folder), "shown ");
  // A null reference is answered like the folder: shown, and nothing else.
  EXPECT_EQ(state(nullptr), "shown ");
}

TEST_F(Annotations, AFolderOfTheViewIsGivenItsOwnNode) {
  // This folder is made from the view itself and not from a browser rep. The same folder must be
  // found while the view has no rep, and must take the rep as its subject once there is one,
  // instead of a second folder being made.
  const UloRef<KVx3daFolderEntry> folder(UloRef<LHxEntry>(Ask(view)));
  ASSERT_TRUE(folder);
  EXPECT_EQ(folder->Subject(), view);
  const auto rep = view->GetBrowserRep(kAnnotations);
  view->SetBrowserRep(kAnnotations, {});
  EXPECT_EQ(Folder(), folder);
  EXPECT_EQ(folder->Subject(), view);
  view->SetBrowserRep(kAnnotations, rep);
  EXPECT_EQ(Folder(), folder);
  EXPECT_EQ(folder->Subject(), rep);
  EXPECT_TRUE(EntryOf(List(Make<YRx3DAnnotation>(), L"Size")));
}

TEST_F(Annotations, AFlatPatternHasFoldersOfItsOwn) {
  part->SetDocSubType(KVxFlatPatternSubTypeCLSID);
  ASSERT_TRUE(part->DemotePartEntry());
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  // The view and its rep are made in the fragment of the flat pattern, not in that of the part as
  // Make would do.
  const UloRef<QNxFragment> fragment = flat->GetPart()->GetFragment();
  const auto flatView = QNx::Make<YRx3daView>(fragment);
  const auto rep = QNx::Make<YRx3daViewBrowserRep>(fragment);
  flatView->SetBrowserRep(kAnnotations, rep);
  Ulo::New<YRx3daViewAttr>(part->GetRVSegment(), flat->GetPart(), flatView);
  EXPECT_FALSE(KVx3daFolderEntry::CreateFolderEntry(part, kAnnotations, flat->GetPart())) << "no entry to stand below";

  const UloRef<LHxEntry> top = part->GetBrowserRoot();
  // Gives the flat pattern an entry below the top one. The same call that failed before can now
  // place its folder there.
  const UloRef<KVxPartEntry> ofFlat(Ulo::New<KVxPartEntry>(Ulo::SegmentOf(top), top, flat->GetPart()));
  const auto folder = KVx3daFolderEntry::CreateFolderEntry(part, kAnnotations, flat->GetPart());
  ASSERT_TRUE(folder);
  EXPECT_TRUE(ofFlat->AlreadyChild(folder));
  EXPECT_EQ(flat->GetEntryManager()->FindBrowserEntry(rep), folder.Get());
  EXPECT_EQ(KVx3daFolderEntry::FindFolderEntry(part, kAnnotations, flat->GetPart()), folder);
  // An empty component stands for the part itself, whose folder does not exist until Folder asks
  // for it in the next line.
  EXPECT_FALSE(KVx3daFolderEntry::FindFolderEntry(part, kAnnotations, {}));
  EXPECT_TRUE(root->AlreadyChild(Folder()));
}

TEST_F(Annotations, OlderEntriesLearnWhatTheyShow) {
  ASSERT_TRUE(Folder());
  const auto size = Make<YRx3DAnnotation>(uint32_t{5});
  size->SetText(L"12 mm");
  // The entry is looked up by its id later, as the document is opened again in between.
  const uint32_t id = EntryOf(List(size, L"Size"))->GetObjectId();
  const uint32_t version = part->GetBrowserSegment()->GetType()->HighestVersion();
  OpenOlder(part, {{kBrowser, {{"KVx3daEntry", 0}}, version}, {L"KvRVSegment", {}, 297}});
  const UloRef<KVx3daEntry> read(part->GetBrowserSegment()->Find(id));
  ASSERT_TRUE(read);
  EXPECT_EQ(read->GetType(), 5u);
  EXPECT_EQ(read->Text(anywhere), L"Size (12 mm)");
}

TEST_F(Annotations, FoldersOfTheFirstRevisionGiveWayToNewOnes) {
  ASSERT_TRUE(Folder());
  List(Make<YRx3DAnnotation>(), L"Size");
  const std::string rows = Rows();
  const uint32_t id = Folder()->GetObjectId();
  const uint32_t version = part->GetBrowserSegment()->GetType()->HighestVersion();
  OpenOlder(part, {{kBrowser, {{"KVx3daFolderEntry", 0}}, version}, {L"KvRVSegment", {}, 288}});
  EXPECT_FALSE(part->GetBrowserSegment()->Find(id).HasTarget());
  root = UloRef<KVxPartEntry>(part->GetBrowserRoot());
  // Looks without making, so the new folder must have come from opening the document.
  EXPECT_TRUE(KVx3daFolderEntry::FindFolderEntry(part, kAnnotations, {}));
  EXPECT_EQ(Rows(), rows);
}

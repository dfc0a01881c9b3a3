/*
 * Checks that the body folders of a part's browser keep up with its features through joins,
 * suppression, moves, deletion, undo and storage. A test builds its part with AddBlock and Join,
 * changes it, and compares the text from Tree with the rows it expects. Moves and deletions made
 * directly on the model are followed by Update before the rows are read, while change requests and
 * suppression are not. Where a test changes a node or the order of the rows by hand, it touches
 * the entry with E_State to have it brought up to date.
 */
#include "BodyViewTest.h"

#include <random>

#include "Request/Delete/DeleteRequest.h"
#include "browser/model/KVxBodyView.h"
#include "gz/GZxDesignViewManager.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxPartUtil.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Ok.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/browser/YLxDesignViewUtil.h"

TEST_F(BodyView, BodiesListTheirFeaturesInOrder) {
  EXPECT_EQ(Tree(), "") << "folders without bodies are hidden";
  ASSERT_TRUE(AddBlock(part).IsOk());
  const std::string one = R"(
Solid Bodies(1)
  Solid1
    Base1
Base1)";
  EXPECT_EQ(Tree(), one);
  ASSERT_TRUE(AddBlock(part).IsOk());
  ASSERT_TRUE(Join(part, 0, 1).IsOk());
  const std::string joined = R"(
Solid Bodies(1)
  Solid1
    Base1
    Combine1
      [Solid2]
        [Base2]
Base1
[Base2]
Combine1
  Solid2)";
  EXPECT_EQ(Tree(), joined) << "the body that was used up stands below its feature";

  // One step takes back the join and one the second block, so the first block is left.
  EXPECT_TRUE(part->Undo());
  EXPECT_TRUE(part->Undo());
  EXPECT_EQ(Tree(), one);
  EXPECT_TRUE(part->Redo());
  EXPECT_TRUE(part->Redo());
  EXPECT_EQ(Tree(), joined);
  ExpectStored(part);
  EXPECT_EQ(Tree(), joined);
}

// A body with two features, one of which consumes a surface and a sketch, a second body, and a pattern.
TEST_F(BodyView, EverythingHasItsPlace) {
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  // The shape of the first block serves as the source of a surface body. That request makes the
  // third feature and the join the fourth, which is what the indexes 2 and 3 below rely on.
  const ZOxBODY shape = Body(0)->GetModelerBody();
  ASSERT_TRUE(part->ProcessChangeRequest(new RQxBaseCreateRequest(shape, part->GetPart(), false)).IsOk());
  ASSERT_TRUE(Join(part, 0, 1, true).IsOk());
  const UloRef<QNxFeature> surface = Feature(2), join = Feature(3);
  const UloRef<QNxPlanarSketch> sketch = part->GetBaseSketch();
  // This marks the sketch as used by the join; the next call puts the rows of the sketch and the
  // surface below it.
  sketch->SetConsumed(join, false);
  QNxFeatureUtil::ConsumeFeaturesInBrowser(join, QNxNodeSet{surface, sketch}, nullptr);
  const auto pattern = Make<QNxPolarPattern>(UloTemplateMgr::Get()->GetTemplate(QNxPolarArray::g_guid), -2);
  pattern->SetParticipants({Feature(0)});
  // Two matrices give the two Occurrence rows expected at the end.
  pattern->SetOccurrences(std::vector<WrgMatrix3d>(2), 2);
  QNxBrowserUtil::MakeBrowserVisible(pattern, nullptr, nullptr, QNxBrowserUtil::eAfter);
  Body(1)->SetBrowserLabel(L"Hub");
  EXPECT_EQ(Tree(), R"(
Solid Bodies(2)
  Solid1
    Base1
    Combine1
      Base Surface1
      Sketch1
  Hub
    [Base2]
Surface Bodies(1)
  Surface1
    Base Surface1
Base1
[Base2]
Combine1
  Base Surface1
  Sketch1
Circular Pattern1
  Originals
    Base1
  Occurrence
  Occurrence)")
      << "a body that the join has kept is hidden";
}

TEST_F(BodyView, AReplayGivesTheSameBrowser) {
  // The steps work on the document they are handed and capture nothing from the fixture. HWX_TRY
  // leaves at the first step that fails and passes its result on.
  ExpectReplays(part, [](KVxPartDoc* document) {
    HWX_TRY(AddBlock(document));
    HWX_TRY(AddBlock(document));
    return Join(document, 0, 1);
  });
}

// Suppressed, moved and deleted features, each from the same start.
TEST_F(BodyView, BodiesFollowTheirFeatures) {
  for (int i = 0; i < 3; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  ASSERT_TRUE(Join(part, 0, 1).IsOk());
  // Held as references, because the cases move and delete features and indexes into the list would
  // then no longer name the same ones.
  const auto first = Feature(0), second = Feature(1), third = Feature(2), join = Feature(3);
  const struct {
    const char* name;
    std::function<HWxResult()> change;
    const char* bodies;
  } cases[] = {
      {"suppressed", [&] { return QNxFeatureUtil::SuppressFeatures({join}); }, R"(
Solid Bodies(3)
  Solid1
    Base1
    [Combine1 (Suppressed)]
  Solid2
    Base2
  Solid3
    Base3)"},
      {"moved",
       [&] {
         // The body follows its feature: with Base3 in front of Base1, Solid3 comes before Solid1.
         HWX_TRY(QNxBrowserUtil::DoReorderSurgery(part->GetPart(), third, third, first, QNxBrowserUtil::eBefore));
         return Update();
       },
       R"(
Solid Bodies(2)
  Solid3
    Base3
  Solid1
    Base1
    Combine1
      [Solid2]
        [Base2])"},
      {"moved while it is suppressed",
       [&] {
         // A suppressed feature still decides the place of its body, which also stays in the count
         // of the folder.
         HWX_TRY(QNxFeatureUtil::SuppressFeatures({third}));
         HWX_TRY(QNxBrowserUtil::DoReorderSurgery(part->GetPart(), third, third, first, QNxBrowserUtil::eBefore));
         return Update();
       },
       R"(
Solid Bodies(2)
  Solid3
    [Base3 (Suppressed)]
  Solid1
    Base1
    Combine1
      [Solid2]
        [Base2])"},
      {"moved with what it consumes, suppressed, too",
       [&] {
         HWX_TRY(AddBlock(part));
         // The block just added is the fifth feature, after three blocks and the join.
         const UloRef<QNxFeature> last = Feature(4);
         HWX_TRY(QNxFeatureUtil::SuppressFeatures({third}));
         // Base3 now stands below Base4, so moving Base4 takes it along. Solid4 and Solid3 both
         // end up in front of Solid1, in the order of their features.
         QNxFeatureUtil::ConsumeFeaturesInBrowser(last, {third}, nullptr);
         HWX_TRY(QNxBrowserUtil::DoReorderSurgery(part->GetPart(), last, last, first, QNxBrowserUtil::eBefore));
         return Update();
       },
       R"(
Solid Bodies(3)
  Solid4
    Base4
      [Base3 (Suppressed)]
  Solid3
    [Base3 (Suppressed)]
  Solid1
    Base1
    Combine1
      [Solid2]
        [Base2])"},
      {"below the end of the part, one suppressed, and another one before it",
       [&] {
         HWX_TRY(QNxFeatureUtil::SuppressFeatures({third}));
         const auto stop = part->GetPart()->GetStopNode();
         // With the stop node in front of Base2, Base2 and Base3 lie below the end of the part.
         // The block added last goes in before them, and it takes over Solid1, the body that the
         // deleted Base1 has left.
         HWX_TRY(QNxBrowserUtil::DoReorderSurgery(part->GetPart(), stop, stop, second, QNxBrowserUtil::eBefore));
         QNxFeatureUtil::DeleteNodes({first, join}, true);
         HWX_TRY(Update());
         return AddBlock(part);
       },
       R"(
Solid Bodies(3)
  Solid1
    Base4
  [Solid2]
    [Base2]
  [Solid3]
    [Base3 (Suppressed)])"},
      {"below the end of the part",
       [&] {
         const auto stop = part->GetPart()->GetStopNode();
         // The join comes after Base3, so it falls below the end of the part as well. Solid2 is
         // therefore no longer used up and stands in the folder again, which makes three bodies.
         HWX_TRY(QNxBrowserUtil::DoReorderSurgery(part->GetPart(), stop, stop, third, QNxBrowserUtil::eBefore));
         return Update();
       },
       R"(
Solid Bodies(3)
  Solid1
    Base1
    [Combine1]
  Solid2
    Base2
  [Solid3]
    [Base3])"},
      {"deleted",
       [&] {
         QNxFeatureUtil::DeleteNodes({join, third}, true);
         return Update();
       },
       R"(
Solid Bodies(2)
  Solid1
    Base1
  Solid2
    Base2)"},
      {"deleted while they are suppressed or below the end of the part",
       [&] {
         HWX_TRY(QNxFeatureUtil::SuppressFeatures({second, join}));
         const auto stop = part->GetPart()->GetStopNode();
         // Base2 and the join are suppressed already; the stop node in front of Base3 now puts
         // Base3 and the join below the end. The deletion thus meets a feature in each of these
         // states and one in both.
         HWX_TRY(QNxBrowserUtil::DoReorderSurgery(part->GetPart(), stop, stop, third, QNxBrowserUtil::eBefore));
         HWX_TRY(Update());
         QNxFeatureUtil::DeleteNodes({second, third, join}, true);
         return Update();
       },
       R"(
Solid Bodies(1)
  Solid1
    Base1)"},
      {"all deleted",
       [&] {
         QNxFeatureUtil::DeleteNodes({first, second, third, join}, true);
         return Update();
       },
       ""},
  };
  const std::string before = Tree();
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // Gathers the several steps of a case, so that one Undo returns to the common start for the
    // next case.
    UloTransaction transaction(L"change");
    EXPECT_TRUE(test.change().IsOk());
    const std::string tree = Tree();
    // Keeps only the rows of the body folders. Feature rows at the top level follow a line break
    // directly, while those below a body are indented and do not match. If neither pattern is
    // found, both searches give npos and the whole text is compared, as in the last case, where it
    // is empty.
    EXPECT_EQ(tree.substr(0, std::min(tree.find("\nBase"), tree.find("\n[Base"))), test.bodies);
    transaction.Commit();
    EXPECT_TRUE(part->Undo());
    EXPECT_EQ(Tree(), before);
  }
}

TEST_F(BodyView, AnEditedFeatureReleasesItsFormerBodies) {
  for (int i = 0; i < 3; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  ASSERT_TRUE(Join(part, 0, 1).IsOk());
  CombineData data = Joined(part, 0, 2);
  // The data is filled in anew from the numbers of the bodies, so it has to be told which existing
  // feature it is meant for.
  data.SetFeature(Feature(3));
  ASSERT_TRUE(part->ProcessChangeRequest(new RQxCombineEditRequest(&data, Feature(3))).IsOk());
  EXPECT_EQ(Tree(), R"(
Solid Bodies(2)
  Solid1
    Base1
    Combine1
      [Solid3]
        [Base3]
  Solid2
    Base2
Base1
Base2
[Base3]
Combine1
  Solid3)");

  // Solid3, until now the tool, becomes the body that is kept, and Solid1 is used up in its place.
  // Solid2 has no part in this and keeps its row.
  data = Joined(part, 2, 0);
  data.SetFeature(Feature(3));
  ASSERT_TRUE(part->ProcessChangeRequest(new RQxCombineEditRequest(&data, Feature(3))).IsOk());
  const std::string bodies = Tree();
  EXPECT_TRUE(bodies.starts_with(R"(
Solid Bodies(2)
  Solid2
    Base2
  Solid3
    Base3
    Combine1
      [Solid1]
        [Base1]
)")) << "the blank and the tool change places"
     << bodies;

  QNxFeatureUtil::DeleteNodes({Feature(0), Feature(1), Feature(2), Feature(3)}, true);
  ASSERT_TRUE(Update().IsOk());
  ASSERT_TRUE(AddBlock(part).IsOk());
  // The numbering of features goes on with Base4, but the body is Solid1 again. It must not list
  // any of the features it had before.
  EXPECT_EQ(Tree(), R"(
Solid Bodies(1)
  Solid1
    Base4
Base4)")
      << "a body that is used again begins anew";
}

TEST_F(BodyView, AFolderGoesWithItsLastBody) {
  ASSERT_TRUE(AddBlock(part).IsOk());
  ASSERT_TRUE(QNxFeatureUtil::SuppressFeatures({Feature(0)}).IsOk());
  QNxFeatureUtil::DeleteNodes({Feature(0)}, true);
  ASSERT_TRUE(Update().IsOk());
  // A row left over from the suppressed feature would still show up here as a folder with one
  // body.
  EXPECT_EQ(Tree(), "");
}

TEST_F(BodyView, ABodyMovesToTheFolderOfItsKind) {
  for (int i = 0; i < 3; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  // Finds the folder in the model and not among the entries, so that both sides can be checked
  // after a move. The result is -1 if the body stands in no folder.
  const auto folderNode = [&](const UloRef<QNxBody>& body) {
    QNxNodeSet parents;
    QNxBrowserUtil::GetBrowserParents(body, parents);
    for (const UloRef<QNxNode>& parent : parents) {
      if (const UloRef<QNxBodyFolder> folder(parent); folder) return folder->GetType();
    }
    return -1;
  };
  // The middle one of three, so that coming back shows whether it finds its place between the
  // others and is not just added at the end.
  const UloRef<QNxBody> body = Body(1);
  const UloRef<KVxBodyEntry> entry = EntryOf(body);
  const std::string solids = Tree();
  body->SetType(OWx::eSurface);
  EXPECT_EQ(Tree(), solids) << "until its state is brought up to date";
  entry->Touch(manager.Get(), KVxEntryBase::E_State);
  EXPECT_EQ(Tree(), R"(
Solid Bodies(2)
  Solid1
    Base1
  Solid3
    Base3
Surface Bodies(1)
  Solid2
    Base2
Base1
Base2
Base3)");
  EXPECT_EQ(entry->GetIconGuid(), KVxBodyEntry::guidSurfaceBody);
  EXPECT_EQ(folderNode(body), OWx::eSurface);
  body->SetType(OWx::eSolid);
  entry->Touch(manager.Get(), KVxEntryBase::E_State);
  EXPECT_EQ(Tree(), solids) << "back between its neighbours";
  EXPECT_EQ(folderNode(body), OWx::eSolid);
}

TEST_F(BodyView, BodiesOfASheetMetalPartStandBelowItsModel) {
  part->SetDocSubType(KVxFlatPatternSubTypeCLSID);
  ASSERT_TRUE(part->DemotePartEntry());
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  Body(1)->SetType(OWx::eSurface);
  EntryOf(Body(1))->Touch(manager.Get(), KVxEntryBase::E_State);
  // Tree looks only at the direct children of the top entry. Here the folders stand deeper, so the
  // whole browser is searched for them.
  const std::string tree = ShownTree(part);
  EXPECT_NE(tree.find(R"(
    Solid Bodies(1)
      Solid1
        Base1
    Surface Bodies(1)
      Solid2
        Base2)"),
            tree.npos)
      << tree;
}

TEST_F(BodyView, OnlyWhatShowsTheChangeIsTouched) {
  for (int i = 0; i < 3; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  // Entries read from the file do not carry the marks left from making the blocks, so any mark
  // found below comes from the suppression.
  part.Save();
  part.Close();
  part.Open();
  EXPECT_TRUE(QNxFeatureUtil::SuppressFeatures({Feature(1)}).IsOk());
  for (size_t i = 0; i < 3; ++i) {
    EXPECT_EQ(EntryOf(Feature(i))->IsModified(), i == 1) << i;
    EXPECT_EQ(EntryOf(Body(i))->IsModified(), i == 1) << i;
  }
}

TEST_F(BodyView, BodiesStayInOrderWhateverHappens) {
  // The seed is fixed, so that a run that fails can be repeated.
  std::mt19937 random(501);
  for (int i = 0; i < 5; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  const UloRef<QNxPart> model = part->GetPart();
  // Takes the number of features afresh each time, as joins add to it. The two features of a move
  // may turn out to be the same one.
  const auto any = [&] { return Feature(random() % model->GetAllFeatures().size()); };
  const auto change = [&]() -> HWxResult {
    const UloRef<QNxFeature> one = any(), other = any();
    switch (random() % 4) {
      case 0:
        return QNxFeatureUtil::SuppressFeatures({one});
      case 1:
        return QNxFeatureUtil::UnsuppressFeatures({one});
      case 2:
        HWX_TRY(QNxBrowserUtil::DoReorderSurgery(model, one, one, other, QNxBrowserUtil::eBefore));
        return Update();
      default:
        return Join(part, random() % 5, random() % 5);
    }
  };
  // Stops at the first failure, because each change builds on the result of the ones before it.
  for (int i = 0; i < 150 && !HasFailure(); ++i) {
    UloTransaction transaction(L"change");
    // A change picked at random may well be refused. Aborting takes back whatever it had done up
    // to then.
    change().IsOk() ? transaction.Commit() : transaction.Abort();
    const std::string shown = Tree();
    // Touching the folder makes it sort its bodies. If they are in order already, as they should
    // be after each change, the rows stay as they were.
    KVxBodyEntry::FindBodyFolder(model, KVxBodyFolderEntry::E_Solids)->Touch(manager.Get(), KVxEntryBase::E_State);
    EXPECT_EQ(Tree(), shown) << "after change " << i;
  }
}

TEST_F(BodyView, AFolderBringsItsBodiesIntoOrder) {
  for (int i = 0; i < 4; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  const std::string sorted = Tree();
  const UloRef<KVxBodyFolderEntry> folder = KVxBodyEntry::FindBodyFolder(part->GetPart(), KVxBodyFolderEntry::E_Solids);
  ASSERT_TRUE(folder);
  // The first child is looked up again in each pass, since the move before may have changed it.
  // The check below makes sure that the rows really are out of order before the folder has to mend
  // them.
  for (int i = 0; i < 3; ++i) folder->MoveChild(EntryOf(Body(i)), nullptr, folder->Children(anywhere).front());
  ASSERT_NE(Tree(), sorted);
  EXPECT_EQ(folder->FindInsertAnchor(EntryOf(Body(1)), true), EntryOf(Body(2)));
  EXPECT_EQ(folder->FindInsertAnchor(EntryOf(Body(1)), false), EntryOf(Body(0)));
  folder->Touch(manager.Get(), KVxEntryBase::E_State);
  EXPECT_EQ(Tree(), sorted);
}

TEST_F(BodyView, HandsOutOnlyBodiesThatAreLeft) {
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  ASSERT_TRUE(Join(part, 0, 1).IsOk());
  auto& util = *Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  const LHxAbsPath top(part->GetDefaultArrangement(), {part->GetBrowserRoot()});
  IFxPartUtil::Selections selections;
  EXPECT_TRUE(util.CollectBodySelections(selections, &top));
  // The join has used up the second body, so only one of the two may be handed out, both as a
  // selection and as an entry.
  EXPECT_EQ(selections.size(), 1u);
  IFxPartUtil::Entries entries;
  util.GetBodyEntries(part, entries);
  EXPECT_EQ(entries.size(), 1u);
}

TEST_F(BodyView, AToolIsShownAgainInEachView) {
  for (int i = 0; i < 2; ++i) ASSERT_OK(AddBlock(part));
  const auto views = part->GetDesignViewMgr();
  const UloRef<GZxDesignView> a = views->CreateDesignView(L"a"), b = views->CreateDesignView(L"b");
  views->ActivateDesignView(a);
  // The tool is kept, so it goes on existing as a body and is merely hidden, here in view a, which
  // is the active one.
  ASSERT_OK(Join(part, 0, 1, true));
  EXPECT_FALSE(YLxDesignViewUtil::IsEntityVisible(part, {}, Body(1), a));
  views->ActivateDesignView(b);
  // The third feature is the join. It is deleted while b is active, yet the tool must reappear in
  // a, where it was hidden.
  DeleteData data(QNxNodeSet{Feature(2)});
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(&data)));
  EXPECT_TRUE(YLxDesignViewUtil::IsEntityVisible(part, {}, Body(1), b));
  EXPECT_TRUE(YLxDesignViewUtil::IsEntityVisible(part, {}, Body(1), a));
}

// "Solid Bodies(2)", and the icon of a part with several solids
TEST_F(BodyView, RowsAboveTheBodiesAreMarkedWhenTheyChange) {
  for (int i = 0; i < 2; ++i) ASSERT_OK(AddBlock(part));
  const UloRef<LHxEntry> folder = EntryOf(Body(0))->Parents().front(), top = part->GetEntryOf(part->GetPart());
  const auto expectMarked = [&](const char* when) {
    for (const UloRef<LHxEntry>& row : {folder, top}) {
      EXPECT_TRUE(row->IsModified()) << when;
      // Cleared after each look, so that the next step has to set the mark itself.
      row->ClearModified();
    }
  };
  expectMarked("made");
  ASSERT_OK(Join(part, 0, 1));
  expectMarked("joined");
  EXPECT_TRUE(part->Undo());
  expectMarked("undone");
}

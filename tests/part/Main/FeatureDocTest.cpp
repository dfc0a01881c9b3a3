/*
 * Checks what sets a feature document apart from a plain part: it offers no sketching, shows its
 * feature below a node that places it, knows the ids of its template, and remembers an item as
 * placement help. The fixture gives each test a new document from the document manager and can
 * save and reopen it, which replaces the document object. The placement help is kept as a name and
 * looked up among the current items on each request, so the tests rename, clone and reload items
 * to see what the name leads to.
 */
#include "Main/Document/KVxFeatureDoc.h"

#include <gtest/gtest.h>

#include "Main/Document/KVxIFxExtractedFeature.h"
#include "Main/KVxApplet.h"
#include "afx/CArchive.h"
#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "lh/LHxAbsPath.h"
#include "lh/LHxArrangement.h"
#include "support/PartFixture.h"
#include "tq/KVxInstanceNodes.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxScenePath.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxCommandCtx.h"

namespace {

struct FeatureDoc : testing::Test {
  FeatureDoc() {
    GZxDocManager* manager = SVxUtil::GetDocManager();
    // Relies on the second template being the one that makes feature documents. For any other kind
    // the cast gives null.
    document = dynamic_cast<KVxFeatureDoc*>(manager->NewDocument(manager->Templates()[1].get()));
  }
  // The body of the destructor runs before the members are destroyed, so the document is closed
  // while the part and the folder still exist.
  ~FeatureDoc() override { Close(); }
  void Close() {
    if (!document) return;
    document->SetQuiet(true);
    // The member is cleared before the manager closes the document, so a second call, such as that
    // of the destructor, returns at once.
    EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(std::exchange(document, nullptr)));
  }
  // Nodes and items taken from the document before this call belong to the closed one and have to
  // be fetched anew.
  void Reopen() {
    const std::wstring file = folder.File("feature.vqe");
    EXPECT_TRUE(document->Save(file, GZxSceneDoc::E_Save).IsOk());
    Close();
    document = dynamic_cast<KVxFeatureDoc*>(SVxUtil::GetDocManager()->OpenDocument(file));
    ASSERT_TRUE(document);
  }
  // What the requests that fill the document do: the part goes below a node that places it.
  UloRef<KVxCatalogIntermediateNode> PlacePart() {
    const UloRef<TQxGroupNode> root = document->GetSceneRoot();
    const UloRef<KVxCatalogIntermediateNode> above(Ulo::New<KVxCatalogIntermediateNode>(Ulo::SegmentOf(root)));
    const UloRef<KVxPartNode> node = document->GetRootPartNode();
    // Taken off the root first, so that the node does not hang below two parents.
    root->RemoveChild(node);
    root->AddChild(above);
    above->AddChild(node);
    return above;
  }
  bool FindsHelp(const GZxOleClientItem* expected) {
    GZxOleClientItem* found = nullptr;
    return document->GetPlacementHelpClientItem(found) == 1 && found == expected;
  }

  Part part;  // the library is ready as soon as there is one
  TestFolder folder;
  KVxFeatureDoc* document;
};

}  // namespace

TEST_F(FeatureDoc, NeverSketches) {
  ASSERT_TRUE(document);
  // The first pass looks at a new document, the second at one read from its file.
  for (int time = 0; time < 2; ++time) {
    EXPECT_FALSE(document->GetBaseSketch());
    EXPECT_FALSE(document->GetCommandCtx(true)->IsEnabled());
    EXPECT_FALSE(document->MakeHospital());
    Reopen();
  }
}

TEST_F(FeatureDoc, ShowsItsFeatureBelowTheNodeThatPlacesIt) {
  EXPECT_FALSE(document->FeatureNode());
  document->PrepareForReplay();
  const UloRef<KVxPartNode> node = document->GetRootPartNode();
  EXPECT_FALSE(node->IsActive()) << "it is not placed";

  const UloRef<KVxCatalogIntermediateNode> above = PlacePart();
  // The placing node alone is not enough: a feature node has to stand below it.
  EXPECT_FALSE(document->FeatureNode());
  const UloRef<KVxCatalogFeatureNode> feature(Ulo::New<KVxCatalogFeatureNode>(Ulo::SegmentOf(above)));
  above->AddChild(feature);
  EXPECT_EQ(document->IntermediateNode(), above);
  EXPECT_EQ(document->FeatureNode(), feature);
  // The same call that left the unplaced node inactive has to activate it now that a node places
  // it.
  document->PrepareForReplay();
  EXPECT_TRUE(node->IsActive());

  TQxScenePath scene;
  // The empty path stands for the part itself. Its scene path has to include the placing node, so
  // it has three nodes and not two.
  document->TranslateHierPath(LHxAbsPath(), typeid(LHxAbsPath), scene, typeid(TQxScenePath));
  EXPECT_EQ(scene, TQxScenePath({document->GetSceneRoot(), above, node}));
}

TEST_F(FeatureDoc, KnowsItsTemplateAndFeature) {
  UloRef<QNxPrimaryGUIDAttribute> attribute;
  EXPECT_FALSE(document->GetCatalogTemplateGuid(attribute).IsNull());
  EXPECT_FALSE(attribute);
  auto* extracted = document->Interfaces()->Find<IFxExtractedFeature>(HWxGuidForIFxExtractedFeature());
  ASSERT_TRUE(extracted);
  EXPECT_FALSE(extracted->GetExtractedFeature());

  const UloRef<QNxPart> held = document->GetPart();
  const HWxGUID guid = HWxGUID::New();
  // Making the attributes is enough: they attach themselves to the part given as their owner, and
  // the lookups below find them there.
  Ulo::New<QNxPrimaryGUIDAttribute>(Ulo::SegmentOf(held), held, guid);
  Ulo::New<QNxPrimaryInstanceAttribute>(Ulo::SegmentOf(held), held, UloRef<QNxNode>(held));
  EXPECT_EQ(document->GetCatalogTemplateGuid(attribute), guid);
  EXPECT_TRUE(attribute);
  EXPECT_EQ(extracted->GetExtractedFeature(), held);
  EXPECT_FALSE(part->Interfaces()->Find(HWxGuidForIFxExtractedFeature())) << "of a plain part";
}

TEST_F(FeatureDoc, FindsThePlacementHelpByItsName) {
  GZxOleClientItem* embedded = document->AddClientItem(GZxOleClientItem::E_Embedded);
  GZxOleClientItem* linked = document->AddClientItem(GZxOleClientItem::E_Link);
  GZxOleClientItem elsewhere(7, GZxOleClientItem::E_Link);
  document->AddRefdFile(std::make_unique<GZxRefdFile>(L"Guide", &elsewhere));

  // Starts as a real item to show the two ways of finding nothing. With no help set the argument
  // is left alone, while a name that matches no item, as below, sets it to null.
  GZxOleClientItem* untouched = linked;
  EXPECT_EQ(document->SetPlacementHelpClientItem(nullptr), 1);
  EXPECT_EQ(document->GetPlacementHelpClientItem(untouched), 0);
  EXPECT_EQ(untouched, linked);

  struct Case {
    const wchar_t* name;
    GZxOleClientItem* found;
  };
  // A name can match a display name, the name of a referenced file, or the kind of an item with
  // its number. The embedded item has number 1 and the linked one number 2, so "Linking 2" is
  // found but "Linking 1" is not. Upper and lower case count, so "manual" finds nothing.
  for (const Case& one : {Case{L"Manual", linked}, Case{L"Embedding 1", embedded}, Case{L"Linking 2", linked},
                          Case{L"Linking 7", &elsewhere}, Case{L"Guide", &elsewhere}, Case{L"Linking 1", nullptr},
                          Case{L"manual", nullptr}}) {
    // The item carries the name only while it is set as the help, then becomes "Manual" again.
    // What is found later therefore depends on the remembered name, not on the item that was
    // passed.
    linked->SetDisplayName(one.name, true);
    document->SetPlacementHelpClientItem(linked);
    linked->SetDisplayName(L"Manual", true);
    if (one.found) {
      EXPECT_TRUE(FindsHelp(one.found)) << testing::PrintToString(one.name);
    } else {
      EXPECT_EQ(document->GetPlacementHelpClientItem(untouched), 0);
      EXPECT_EQ(untouched, nullptr);
    }
  }
}

TEST_F(FeatureDoc, StoresTheNameOfThePlacementHelp) {
  GZxOleClientItem named(3, GZxOleClientItem::E_Embedded);
  named.SetDisplayName(L"Embedding 1 \u00e9", true);
  document->SetPlacementHelpClientItem(&named);
  // Takes number 1, so that the help becomes item 2 and has to be told from another item after
  // loading.
  document->AddClientItem(GZxOleClientItem::E_Link);
  GZxOleClientItem* help = document->AddClientItem(GZxOleClientItem::E_Embedded);
  // The clone takes over the display name, by which the reopened document finds it.
  EXPECT_TRUE(help->CreateCloneFrom(&named));
  help->SetUloDbId(5);
  const HWxGUID classId = HWxGUID::New();
  help->SetClassId(classId);
  Reopen();
  GZxOleClientItem* found = nullptr;
  ASSERT_EQ(document->GetPlacementHelpClientItem(found), 1);
  EXPECT_EQ(found, document->GetCntrItem(2));
  EXPECT_EQ(found->GetType(), GZxOleClientItem::E_Embedded);
  EXPECT_EQ(found->GetUloDbId(), 5);
  EXPECT_EQ(found->GetClassId(), classId);
  // Numbering goes on after the items that were loaded, so a new item cannot share a number with
  // them.
  EXPECT_EQ(document->AddClientItem(GZxOleClientItem::E_Link)->GetItemNumber(), 3);

  // Neither archive yields a usable name. Reading them has to drop the name held so far instead of
  // keeping it.
  for (const CArchive::Bytes& earlierOrCut : {CArchive::Bytes{}, CArchive::Bytes{200, 'a'}}) {
    CArchive archive(earlierOrCut);
    document->Serialize(archive);
    EXPECT_EQ(document->GetPlacementHelpClientItem(found), 0);
  }
}
